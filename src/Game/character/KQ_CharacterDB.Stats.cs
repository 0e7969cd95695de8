namespace Orvane.Game;

// A stat is the sum of four shares: class and level, gear with its chemistry, passive skills, selected costumes.
// Units read stats on every hit, so the shares are kept in flat arrays and rebuilt only after a change.
public partial class KQ_CharacterDB
{
    public readonly int[] m_vItemSTATs = new int[SetCount * StatCount];
    public readonly int[] m_vCostumeSTATs = new int[SetCount * StatCount];
    public readonly int[] m_vSkillSTATs = new int[StatCount];
    public readonly int[] m_vElementAP = new int[SetCount * ElementCount];
    public readonly int[] m_vElementDP = new int[SetCount * ElementCount];
    public KQ_CoreLevelData? m_vAverageRating;

    public KQ_CoreLevelData? a_vAverageRating => m_vAverageRating;

    public override float GetBASIC(KQ_StatType eType) =>
        m_vClassData != null && eType is >= 0 and < KQ_StatType.BasicCount
            ? m_vClassData.a_vSTATs[(int)eType]
            : base.GetBASIC(eType);

    public override float GetStatRate(KQ_FormulaData? vFormula) => vFormula?.a_fCharRate ?? 0;

    public override int GetSTAT(KQ_StatType eType) => GetTotalSTAT(eType, m_eGearSetID);

    public virtual int GetTotalSTAT(KQ_StatType eType, KQ_GearSetType eSet) =>
        GetItemStatIndex(eSet, eType) < 0
            ? 0
            : GetCharSTAT(eType) + GetItemSTAT(eType, eSet) + GetCharSkillSTAT(eType) + GetCostumeSTAT(eType, eSet);

    public virtual int GetCharSTAT(KQ_StatType eType) => base.GetSTAT(eType);

    public virtual int GetCharSkillSTAT(KQ_StatType eType) => At(m_vSkillSTATs, (int)eType);

    public virtual int GetItemSTAT(KQ_StatType eType, KQ_GearSetType eSet) =>
        At(m_vItemSTATs, GetItemStatIndex(eSet, eType));

    public virtual int GetItemSTAT(KQ_StatType eType) => GetItemSTAT(eType, m_eGearSetID);

    public virtual int GetCostumeSTAT(KQ_StatType eType, KQ_GearSetType eSet) =>
        At(m_vCostumeSTATs, GetItemStatIndex(eSet, eType));

    public virtual int GetCostumeSTAT(KQ_StatType eType) => GetCostumeSTAT(eType, m_eGearSetID);

    public virtual int GetElementAP(KQ_ElementType eElement, KQ_GearSetType eSet) =>
        At(m_vElementAP, GetElementIndex(eSet, eElement));

    public override int GetElementAP(KQ_ElementType eElement) => GetElementAP(eElement, m_eGearSetID);

    public virtual int GetElementDP(KQ_ElementType eElement, KQ_GearSetType eSet) =>
        At(m_vElementDP, GetElementIndex(eSet, eElement));

    public override int GetElementDP(KQ_ElementType eElement) => GetElementDP(eElement, m_eGearSetID);

    /// <summary>
    /// Rebuilds the level and every share for the current gear set; the other sets keep their last values.
    /// </summary>
    public override void UpdateSTATs()
    {
        m_vLevelData = KQ_LevelData.ExpToLevelData(m_lEXP);
        base.UpdateSTATs();
        UpdateSkillSTATs();
        UpdateItemSTATs();
        UpdateCostumeSTATs();
        m_vAverageRating = KQ_CoreLevelData.GetStatAverage(
            GetSTAT(KQ_StatType.AP),
            GetSTAT(KQ_StatType.DP),
            GetSTAT(KQ_StatType.HP)
        );
    }

    public virtual void UpdateSkillSTATs()
    {
        Array.Clear(m_vSkillSTATs);
        foreach (var (_, vSkill) in m_dicSKILLs)
        {
            if (
                vSkill is
                { a_IsLearning: true, a_vCharSkillData: { a_eType: KQ_SkillType.passive, a_eUseSTATs: { } vUsed } vRow }
            )
            {
                AddUsedStats(m_vSkillSTATs, vSkill, vUsed, vRow.a_iUseStatCount);
            }
        }
    }

    public virtual void UpdateItemSTATs() => UpdateItemSTATs(m_eGearSetID);

    /// <summary>
    /// Rebuilds a set's gear stats and element values; the chemistry that the record holds is this set's afterwards.
    /// </summary>
    public virtual void UpdateItemSTATs(KQ_GearSetType eSet)
    {
        SetCharChemiLineCount(eSet);
        SetCharItemRating(eSet);
        SetCharChemiSetSTAT();
        if (eSet >= KQ_GearSetType.count)
            return;

        var vStats = m_vItemSTATs.AsSpan((int)eSet * StatCount, StatCount);
        for (int iStat = 0; iStat < StatCount; iStat++)
            vStats[iStat] = GetCharChemiSetSTAT((KQ_StatType)iStat);
        foreach (var vGear in GearOf(eSet))
        {
            for (int iStat = 0; vGear != null && iStat < StatCount; iStat++)
                vStats[iStat] += vGear.GetSTAT((KQ_StatType)iStat);
        }

        UpdateElementValues(m_vElementAP, KQ_StatType.ElementAP, eSet);
        UpdateElementValues(m_vElementDP, KQ_StatType.ElementDP, eSet);
    }

    public virtual void UpdateCostumeSTATs() => UpdateCostumeSTATs(m_eGearSetID);

    public virtual void UpdateCostumeSTATs(KQ_GearSetType eSet)
    {
        if (eSet >= KQ_GearSetType.count)
            return;

        var vStats = m_vCostumeSTATs.AsSpan((int)eSet * StatCount, StatCount);
        vStats.Clear();
        foreach (var (_, vCostume) in m_dicSelectCOSTUMEs[(int)eSet])
            AddUsedStats(vStats, vCostume, vCostume.a_vUseSTATs, vCostume.a_iUseSTATs);
    }

    private static void AddUsedStats(Span<int> vSums, KQ_FormulaDB vSource, KQ_StatType[] vUsed, int iCount)
    {
        for (int i = 0; i < Math.Min(iCount, vUsed.Length); i++)
        {
            if (vUsed[i] is >= 0 and < KQ_StatType.Count)
                vSums[(int)vUsed[i]] += vSource.GetSTAT(vUsed[i]);
        }
    }

    private void UpdateElementValues(int[] vAllSets, KQ_StatType eStat, KQ_GearSetType eSet)
    {
        var vValues = vAllSets.AsSpan((int)eSet * ElementCount, ElementCount);

        // The formula never gives less than 1, so 1 means that the class has no element stat of its own.
        int iOwn = GetCharSTAT(eStat);
        vValues.Fill(iOwn > 1 ? iOwn : 0);
        foreach (var vGear in GearOf(eSet))
        {
            if (vGear?.GetElementType(true, this) is < KQ_ElementType.Count and var eElement)
                vValues[(int)eElement] += vGear.GetSTAT(eStat);
        }

        for (int iElement = 0; iElement < ElementCount; iElement++)
        {
            if (vValues[iElement] > 0)
                vValues[iElement] += GetCharSkillSTAT(eStat) + GetCharChemiElementSTAT(eStat, (KQ_ElementType)iElement);
        }
    }
}
