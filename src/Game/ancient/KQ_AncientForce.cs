namespace Orvane.Game;

/// <summary>
/// A hero's progress with an ancient set. The player registers the ten parts of the set and offers tributes. Then they
/// can unlock the skill of the set. Each reply of the service creates a new object.
/// </summary>
public class KQ_AncientForce
{
    public const string m_strGroupIDKEY = "SetGroupID";
    public const string m_strRegPartKEY = "RegPart";
    public const string m_strApplyingKEY = "Applying";
    public const string m_strResourceKEY = "Resource";
    public const string m_strLiberateKEY = "Liberate";

    private const int m_iAncientActiveSkillBaseID = 10;

    public readonly int m_iSetGroupID;
    public KQ_AncientPartFlag m_eRegPart;
    public readonly bool m_bApplying;
    public readonly int[] m_lResources = new int[KQ_Constant.m_iAncientMaterialCount];
    public readonly bool m_bLiberate;

    public int a_iSetGroupID => m_iSetGroupID;

    /// <summary>The parts that the player has registered.</summary>
    public KQ_AncientPartFlag a_eRegPart
    {
        get => m_eRegPart;
        set => m_eRegPart = value;
    }

    /// <summary>True for the set that the player has selected for the hero.</summary>
    public bool a_bApplying => m_bApplying;

    /// <summary>
    /// Tributes that the player has offered, in the order of the set's <see cref="KQ_AncientSkillLiberateData"/>.
    /// </summary>
    public int[] a_lResources => m_lResources;

    /// <summary>True if the skill of the set is unlocked.</summary>
    public bool a_bLiberate => m_bLiberate;

    public KQ_AncientForce(int iSetGroupID, bool bApplying = false, bool bLiberate = false)
    {
        m_iSetGroupID = iSetGroupID;
        m_bApplying = bApplying;
        m_bLiberate = bLiberate;
    }

    public KQ_AncientForce(JsonNode vData)
    {
        m_iSetGroupID = KQ_JSONCtrl.GetINT(vData, m_strGroupIDKEY);
        m_bApplying = KQ_JSONCtrl.GetBYTE(vData, m_strApplyingKEY) == 1;
        m_eRegPart = (KQ_AncientPartFlag)KQ_JSONCtrl.GetINT(vData, m_strRegPartKEY);
        for (int i = 0; i < m_lResources.Length; i++)
            m_lResources[i] = KQ_JSONCtrl.GetINT(vData, m_strResourceKEY + i);
        m_bLiberate = KQ_JSONCtrl.GetBYTE(vData, m_strLiberateKEY) == 1;
    }

    /// <summary>Returns the id of the active skill that belongs to a set.</summary>
    public static int GetActiveSkillID(int iSetGroupID) => iSetGroupID * m_iAncientActiveSkillBaseID;

    /// <summary>Returns how many more tributes of a kind the set needs.</summary>
    /// <param name="iMaterial">Index of the tribute, see <see cref="a_lResources"/>.</param>
    public long GetMissingAmount(int iMaterial)
    {
        var vCosts = AncientSets.FindLiberationCosts(m_iSetGroupID);
        var lNeeded = vCosts?.a_lNeeds.ElementAtOrDefault(iMaterial) ?? 0;
        return Math.Max(0, lNeeded - m_lResources[iMaterial]);
    }

    /// <summary>Returns true if the player has offered all tributes.</summary>
    public bool HasAllTributes() => Enumerable.Range(0, m_lResources.Length).All(i => GetMissingAmount(i) == 0);

    /// <summary>Returns true if the player can unlock the skill of the set.</summary>
    public bool CanBeLiberated() => !m_bLiberate && m_eRegPart == AncientSets.AllParts && HasAllTributes();

    /// <summary>Returns true if a part is among the registered ones.</summary>
    public static bool IsRegPart(KQ_EquipPart ePart, KQ_AncientPartFlag eParts) =>
        (eParts & EquipPartToAncientPartFlag(ePart)) != 0;

    public static KQ_AncientPartFlag EquipPartToAncientPartFlag(KQ_EquipPart ePart) =>
        ePart < KQ_EquipPart.count ? (KQ_AncientPartFlag)(1 << (int)ePart) : KQ_AncientPartFlag.none;
}
