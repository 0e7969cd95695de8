namespace Orvane.Game;

/// <summary>One player character: class, experience, three gear sets, and all that it owns and has learned.</summary>
public partial class KQ_CharacterDB : KQ_UnitBaseDB
{
    private const int SetCount = (int)KQ_GearSetType.count;
    private const int PartCount = (int)KQ_EquipPart.count;
    private const int CostumePartCount = (int)KQ_CostumePart.count;
    private const int StatCount = (int)KQ_StatType.Count;
    private const int ElementCount = (int)KQ_ElementType.Count;

    public long m_lEXP;

    /// <summary>The serial on the server; 0 for a character that does not exist there.</summary>
    public long m_lSerialNO;

    public KQ_GearSetType m_eGearSetID;

    /// <summary>Above 0, the core level that a stage imposes in place of the level's.</summary>
    public int m_iRevCoreLevel;

    public int m_iRevEXP;
    public int m_iChapterID = 1;
    public KQ_ClassData? m_vClassData;
    public KQ_BuffCMD m_vBuffCMD = new();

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
    /// The experience gained inside the current level. The last level stays full, however much is gained after it.
    /// </summary>
    public override long a_lLevelEXP =>
        m_vLevelData == null
            ? 0
            : Math.Min(m_lEXP + m_vLevelData.a_lEXP - m_vLevelData.a_lTotalEXP, m_vLevelData.a_lEXP);

    /// <summary>Builds a character from ready-made belongings, as bots and other players arrive.</summary>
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
        var vCharacter = CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData((KQ_ClassType)btClassID));
        vCharacter.m_eGearSetID = eGearSet;
        vCharacter.a_lEXP = lEXP;
        foreach (var vGear in vGEARs ?? [])
            vCharacter.EquipGEAR(vGear);
        foreach (var vSkill in vSKILLs ?? [])
            vCharacter.AddSKILL(vSkill, false);
        foreach (var vCostume in vCOSTUMEs?.OfType<KQ_CostumeItem>() ?? [])
            vCharacter.GiveCOSTUME(vCostume, false);
        foreach (var vAncient in vANCIENTs?.OfType<KQ_AncientForce>() ?? [])
            vCharacter.m_dicAncientForce[vAncient.a_iSetGroupID] = vAncient;
        vCharacter.UpdateSTATs();
        return vCharacter;
    }

    public override void Init(KQ_UnitBaseData? vData)
    {
        base.Init(vData);
        m_vClassData = vData as KQ_ClassData;
        ResetSelectedCostumes();
    }

    public override int GetCoreLevel() => m_iRevCoreLevel > 0 ? m_iRevCoreLevel : base.GetCoreLevel();

    public override float GetSelectWeight() => 1.2f;

    public virtual bool CheckClassCode(int iClassCode) => m_vClassData?.CheckClassCode(iClassCode) ?? false;

    /// <summary>True when the level went up.</summary>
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
    /// 0 when that much experience leaves the level as it is; else the experience with its event bonus, plus 1.
    /// </summary>
    public override int CanLevelup(float fEXP)
    {
        if (m_vLevelData == null)
            return 0;

        float fGained = GetEventEXP(fEXP) + fEXP;
        long lPending = (long)(m_fEXP + fGained);
        return lPending > 0 && m_lEXP + lPending >= m_vLevelData.a_lTotalEXP ? (int)fGained + 1 : 0;
    }

    public virtual void NormalizeChapterID() =>
        m_iChapterID = Math.Min(Math.Max(m_iChapterID, KQ_ChapterData.a_iChapterMIN), KQ_ChapterData.a_iChapterMAX);

    public virtual int GetElementIndex(KQ_GearSetType eSet, KQ_ElementType eElement) =>
        IndexInSet(eSet, (int)eElement, ElementCount);

    public virtual int GetGearIndex(KQ_GearSetType eSet, KQ_EquipPart ePart) => IndexInSet(eSet, (int)ePart, PartCount);

    public virtual int GetCostumeIndex(KQ_GearSetType eSet, KQ_CostumePart ePart) =>
        IndexInSet(eSet, (int)ePart, CostumePartCount);

    public virtual int GetItemStatIndex(KQ_GearSetType eSet, KQ_StatType eType) =>
        IndexInSet(eSet, (int)eType, StatCount);

    // Per-set arrays hold the three sets one after the other; -1 stands for "no such place".
    private static int IndexInSet(KQ_GearSetType eSet, int iPosition, int iSetLength) =>
        eSet < KQ_GearSetType.count && (uint)iPosition < iSetLength ? iPosition + (int)eSet * iSetLength : -1;

    private static T? At<T>(T[] vValues, int iIndex) => (uint)iIndex < vValues.Length ? vValues[iIndex] : default;

    private static void Put<T>(T[] vValues, int iIndex, T vValue)
    {
        if ((uint)iIndex < vValues.Length)
            vValues[iIndex] = vValue;
    }
}
