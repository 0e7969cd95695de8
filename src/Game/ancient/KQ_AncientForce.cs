namespace Orvane.Game;

/// <summary>A character's progress on one ancient set. Replies replace the record whole.</summary>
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
    public KQ_AncientPartFlag a_eRegPart
    {
        get => m_eRegPart;
        set => m_eRegPart = value;
    }

    /// <summary>This set is the character's applied ancient force.</summary>
    public bool a_bApplying => m_bApplying;

    /// <summary>How much of each material of the set's liberation row has been fed.</summary>
    public int[] a_lResources => m_lResources;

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

    /// <summary>The id of a set's active skill.</summary>
    public static int ActiveSkillID(int iSetGroupID) => iSetGroupID * m_iAncientActiveSkillBaseID;

    /// <summary>How much of a material of the set's liberation row is still needed.</summary>
    public long GetMissingAmount(int iMaterial) =>
        Math.Max(
            0,
            (AncientSets.FindLiberationCosts(m_iSetGroupID)?.a_lNeeds.ElementAtOrDefault(iMaterial) ?? 0)
                - m_lResources[iMaterial]
        );

    public bool IsFullyFed() => Enumerable.Range(0, m_lResources.Length).All(i => GetMissingAmount(i) == 0);

    public bool CanBeLiberated() => !m_bLiberate && m_eRegPart == AncientSets.AllParts && IsFullyFed();

    public static bool IsRegPart(KQ_EquipPart ePart, KQ_AncientPartFlag eParts) =>
        (eParts & EquipPartToAncientPartFlag(ePart)) != 0;

    public static KQ_AncientPartFlag EquipPartToAncientPartFlag(KQ_EquipPart ePart) =>
        ePart < KQ_EquipPart.count ? (KQ_AncientPartFlag)(1 << (int)ePart) : KQ_AncientPartFlag.none;
}
