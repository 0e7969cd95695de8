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
        m_vClassData != null && eType is >= 0 and < KQ_StatType.BasicCount ? m_vClassData.a_vSTATs[(int)eType] : base.GetBASIC(eType);

    public override float GetStatRate(KQ_FormulaData? vFormula) => vFormula?.a_fCharRate ?? 0;

    public override int GetSTAT(KQ_StatType eType) => GetTotalSTAT(eType, m_eGearSetID);

    public virtual int GetTotalSTAT(KQ_StatType eType, KQ_GearSetType eSet) => GetItemStatIndex(eSet, eType) < 0
        ? 0
        : GetCharSTAT(eType) + GetItemSTAT(eType, eSet) + GetCharSkillSTAT(eType) + GetCostumeSTAT(eType, eSet);

    public virtual int GetCharSTAT(KQ_StatType eType) => base.GetSTAT(eType);
    public virtual int GetCharSkillSTAT(KQ_StatType eType) => At(m_vSkillSTATs, (int)eType);
    public virtual int GetItemSTAT(KQ_StatType eType, KQ_GearSetType eSet) => At(m_vItemSTATs, GetItemStatIndex(eSet, eType));
    public virtual int GetItemSTAT(KQ_StatType eType) => GetItemSTAT(eType, m_eGearSetID);
    public virtual int GetCostumeSTAT(KQ_StatType eType, KQ_GearSetType eSet) => At(m_vCostumeSTATs, GetItemStatIndex(eSet, eType));
    public virtual int GetCostumeSTAT(KQ_StatType eType) => GetCostumeSTAT(eType, m_eGearSetID);
    public virtual int GetElementAP(KQ_ElementType eElement, KQ_GearSetType eSet) => At(m_vElementAP, GetElementIndex(eSet, eElement));
    public override int GetElementAP(KQ_ElementType eElement) => GetElementAP(eElement, m_eGearSetID);
    public virtual int GetElementDP(KQ_ElementType eElement, KQ_GearSetType eSet) => At(m_vElementDP, GetElementIndex(eSet, eElement));
    public override int GetElementDP(KQ_ElementType eElement) => GetElementDP(eElement, m_eGearSetID);

    /// <summary>Rebuilds the level and every share for the current gear set; the other sets keep their last values.</summary>
    public override void UpdateSTATs()
    {
        m_vLevelData = KQ_LevelData.ExpToLevelData(m_lEXP);
        base.UpdateSTATs();
        UpdateSkillSTATs();
        UpdateItemSTATs();
        UpdateCostumeSTATs();
        m_vAverageRating = KQ_CoreLevelData.GetStatAverage(GetSTAT(KQ_StatType.AP), GetSTAT(KQ_StatType.DP), GetSTAT(KQ_StatType.HP));
    }

    public virtual void UpdateSkillSTATs()
    {
        Array.Clear(m_vSkillSTATs);
        foreach (var (_, skill) in m_dicSKILLs)
        {
            if (skill is { a_IsLearning: true, a_vCharSkillData: { a_eType: KQ_SkillType.passive, a_eUseSTATs: { } used } row })
                AddUsedStats(m_vSkillSTATs, skill, used, row.a_iUseStatCount);
        }
    }

    public virtual void UpdateItemSTATs() => UpdateItemSTATs(m_eGearSetID);

    /// <summary>Rebuilds a set's gear stats and element values; the chemistry that the record holds is this set's afterwards.</summary>
    public virtual void UpdateItemSTATs(KQ_GearSetType eSet)
    {
        SetCharChemiLineCount(eSet);
        SetCharItemRating(eSet);
        SetCharChemiSetSTAT();
        if (eSet >= KQ_GearSetType.count)
            return;

        var stats = m_vItemSTATs.AsSpan((int)eSet * StatCount, StatCount);
        for (int stat = 0; stat < StatCount; stat++)
            stats[stat] = GetCharChemiSetSTAT((KQ_StatType)stat);
        foreach (var gear in GearOf(eSet))
        {
            for (int stat = 0; gear != null && stat < StatCount; stat++)
                stats[stat] += gear.GetSTAT((KQ_StatType)stat);
        }

        UpdateElementValues(m_vElementAP, KQ_StatType.ElementAP, eSet);
        UpdateElementValues(m_vElementDP, KQ_StatType.ElementDP, eSet);
    }

    public virtual void UpdateCostumeSTATs() => UpdateCostumeSTATs(m_eGearSetID);

    public virtual void UpdateCostumeSTATs(KQ_GearSetType eSet)
    {
        if (eSet >= KQ_GearSetType.count)
            return;

        var stats = m_vCostumeSTATs.AsSpan((int)eSet * StatCount, StatCount);
        stats.Clear();
        foreach (var (_, costume) in m_dicSelectCOSTUMEs[(int)eSet])
            AddUsedStats(stats, costume, costume.a_vUseSTATs, costume.a_iUseSTATs);
    }

    private static void AddUsedStats(Span<int> sums, KQ_FormulaDB source, KQ_StatType[] used, int count)
    {
        for (int i = 0; i < Math.Min(count, used.Length); i++)
        {
            if (used[i] is >= 0 and < KQ_StatType.Count)
                sums[(int)used[i]] += source.GetSTAT(used[i]);
        }
    }

    private void UpdateElementValues(int[] allSets, KQ_StatType stat, KQ_GearSetType set)
    {
        var values = allSets.AsSpan((int)set * ElementCount, ElementCount);

        // The formula never gives less than 1, so 1 means that the class has no element stat of its own.
        int own = GetCharSTAT(stat);
        values.Fill(own > 1 ? own : 0);
        foreach (var gear in GearOf(set))
        {
            if (gear?.GetElementType(true, this) is < KQ_ElementType.Count and var element)
                values[(int)element] += gear.GetSTAT(stat);
        }

        for (int element = 0; element < ElementCount; element++)
        {
            if (values[element] > 0)
                values[element] += GetCharSkillSTAT(stat) + GetCharChemiElementSTAT(stat, (KQ_ElementType)element);
        }
    }
}
