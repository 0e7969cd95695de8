namespace Orvane.Game;

/// <summary>A hero: class, experience, three gear sets, and all items, skills, costumes and ancient sets.</summary>
public partial class KQ_CharacterDB : KQ_UnitBaseDB
{
    // Lengths of the arrays that have an entry for each gear set, part or stat.
    private const int SetCount = (int)KQ_GearSetType.count;
    private const int PartCount = (int)KQ_EquipPart.count;
    private const int CostumePartCount = (int)KQ_CostumePart.count;
    private const int StatCount = (int)KQ_StatType.Count;
    private const int ElementCount = (int)KQ_ElementType.Count;

    public long m_lEXP;

    /// <summary>Number of the hero in the service. 0 if the hero has not been created yet.</summary>
    public long m_lSerialNO;

    /// <summary>The gear set that the hero uses now.</summary>
    public KQ_GearSetType m_eGearSetID;

    /// <summary>
    /// Core level that a stage gives to all heroes, so that their levels make no difference. 0 if the stage does not.
    /// </summary>
    public int m_iRevCoreLevel;

    public int m_iRevEXP;
    public int m_iChapterID = 1;
    public KQ_ClassData? m_vClassData;
    public KQ_BuffCMD m_vBuffCMD = new();

    /// <summary>All three gear sets.</summary>
    public static ReadOnlySpan<KQ_GearSetType> GearSets =>
        [KQ_GearSetType.set_0, KQ_GearSetType.set_1, KQ_GearSetType.set_2];

    public override long a_lEXP
    {
        get => m_lEXP;
        set => m_lEXP = value;
    }
    public long a_lSerialNO
    {
        get => m_lSerialNO;
        set => m_lSerialNO = value;
    }
    public KQ_GearSetType a_eGearSetID
    {
        get => m_eGearSetID;
        set => m_eGearSetID = value;
    }
    public int a_iRevCoreLevel
    {
        get => m_iRevCoreLevel;
        set => m_iRevCoreLevel = value;
    }
    public int a_iRevEXP
    {
        get => m_iRevEXP;
        set => m_iRevEXP = value;
    }
    public int a_iChapterID
    {
        get => m_iChapterID;
        set => m_iChapterID = value;
    }
    public KQ_ClassData? a_vClassData => m_vClassData;
    public KQ_BuffCMD a_vBuffCMD => m_vBuffCMD;

    /// <summary>
    /// Experience since the last level-up. At the highest level, this is never more than the level needs.
    /// </summary>
    public override long a_lLevelEXP
    {
        get
        {
            if (m_vLevelData == null)
                return 0;

            var lLevelStart = m_vLevelData.a_lTotalEXP - m_vLevelData.a_lEXP;
            return Math.Min(m_lEXP - lLevelStart, m_vLevelData.a_lEXP);
        }
    }

    /// <summary>Creates a hero who has nothing yet.</summary>
    public static KQ_CharacterDB CreateDB(
        KQ_ClassType eClass,
        long lEXP = 0,
        KQ_GearSetType eGearSet = KQ_GearSetType.set_0
    ) => CreateDB(null, null, null, null, lEXP, (byte)eClass, eGearSet);

    /// <summary>
    /// Creates a hero with the given gear, skills, costumes and ancient sets. Used for bots, and for heroes of other
    /// players.
    /// </summary>
    /// <param name="btClassID">The class, as a <see cref="KQ_ClassType"/>.</param>
    /// <param name="eGearSet">The gear set that gets the gear.</param>
    public static KQ_CharacterDB CreateDB(
        KQ_GearItem?[]? vGEARs,
        KQ_CharSkillBase?[]? vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        long lEXP,
        byte btClassID,
        KQ_GearSetType eGearSet
    )
    {
        var vHero = CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData((KQ_ClassType)btClassID));
        vHero.m_eGearSetID = eGearSet;
        vHero.a_lEXP = lEXP;

        foreach (var vGear in vGEARs ?? [])
            vHero.EquipGEAR(vGear);

        foreach (var vSkill in vSKILLs ?? [])
            vHero.AddSKILL(vSkill, bOverwrite: false);

        foreach (var vCostume in vCOSTUMEs?.OfType<KQ_CostumeItem>() ?? [])
            vHero.AddAndApplyCostume(vCostume, bNew: false);

        foreach (var vAncientSet in vANCIENTs?.OfType<KQ_AncientForce>() ?? [])
            vHero.m_dicAncientForce[vAncientSet.a_iSetGroupID] = vAncientSet;

        vHero.UpdateSTATs();
        return vHero;
    }

    public override void Init(KQ_UnitBaseData? vData)
    {
        base.Init(vData);
        m_vClassData = vData as KQ_ClassData;
        ResetSelectedCostumes();
    }

    public override int GetCoreLevel() => m_iRevCoreLevel > 0 ? m_iRevCoreLevel : base.GetCoreLevel();

    public override float GetSelectWeight() => 1.2f;

    /// <summary>Returns true if the hero's class may use something.</summary>
    /// <param name="iClassCode">The classes that may use it, as a table contains them.</param>
    public virtual bool CheckClassCode(int iClassCode) => m_vClassData?.CheckClassCode(iClassCode) ?? false;

    /// <summary>Adds experience. Returns true if the hero has reached a new level.</summary>
    public virtual bool AddCharEXP(long lEXP)
    {
        if (m_vLevelData == null)
            return false;

        m_lEXP += lEXP;
        if (m_lEXP < m_vLevelData.a_lTotalEXP)
            return false;

        UpdateSTATs();
        return true;
    }

    /// <summary>
    /// Returns 0 if the hero stays at the same level with this much more experience. Otherwise, returns the experience
    /// with the bonus of events, plus 1.
    /// </summary>
    public override int CanLevelup(float fEXP)
    {
        if (m_vLevelData == null)
            return 0;

        var fGained = GetEventEXP(fEXP) + fEXP;
        var lGainedSinceSave = (long)(m_fEXP + fGained);
        var bReachesNextLevel = lGainedSinceSave > 0 && m_lEXP + lGainedSinceSave >= m_vLevelData.a_lTotalEXP;
        return bReachesNextLevel ? (int)fGained + 1 : 0;
    }

    /// <summary>Keeps the chapter within the chapters that exist.</summary>
    public virtual void NormalizeChapterID() =>
        m_iChapterID = Math.Min(Math.Max(m_iChapterID, KQ_ChapterData.a_iChapterMIN), KQ_ChapterData.a_iChapterMAX);

    // These methods return an index in an array that has values for all three gear sets, or -1 if there is none.
    public virtual int GetElementIndex(KQ_GearSetType eSet, KQ_ElementType eElement) =>
        IndexInSet(eSet, (int)eElement, ElementCount);

    public virtual int GetGearIndex(KQ_GearSetType eSet, KQ_EquipPart ePart) => IndexInSet(eSet, (int)ePart, PartCount);

    public virtual int GetCostumeIndex(KQ_GearSetType eSet, KQ_CostumePart ePart) =>
        IndexInSet(eSet, (int)ePart, CostumePartCount);

    public virtual int GetItemStatIndex(KQ_GearSetType eSet, KQ_StatType eType) =>
        IndexInSet(eSet, (int)eType, StatCount);

    private static int IndexInSet(KQ_GearSetType eSet, int iIndex, int iSetLength)
    {
        var bExists = eSet < KQ_GearSetType.count && iIndex >= 0 && iIndex < iSetLength;
        return bExists ? (int)eSet * iSetLength + iIndex : -1;
    }

    /// <summary>Returns the default value if the index is out of range.</summary>
    private static T? At<T>(T[] vValues, int iIndex) =>
        iIndex >= 0 && iIndex < vValues.Length ? vValues[iIndex] : default;

    /// <summary>Does nothing if the index is out of range.</summary>
    private static void SetAt<T>(T[] vValues, int iIndex, T vValue)
    {
        if (iIndex >= 0 && iIndex < vValues.Length)
            vValues[iIndex] = vValue;
    }
}
