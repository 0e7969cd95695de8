namespace Orvane.Game;

// A stat is the sum of four values: from class and level, from gear with its chemistry, from passive skills, and from
// selected costumes. Units read stats at every hit, so these values are stored, and only calculated again after a
// change. Arrays with a value for each gear set contain all values of the first set, then those of the second and the
// third.
public partial class KQ_CharacterDB
{
    /// <summary>Stats from gear and chemistry, for each gear set.</summary>
    public readonly int[] m_vItemSTATs = new int[SetCount * StatCount];

    /// <summary>Stats from selected costumes, for each gear set.</summary>
    public readonly int[] m_vCostumeSTATs = new int[SetCount * StatCount];

    /// <summary>Stats from passive skills.</summary>
    public readonly int[] m_vSkillSTATs = new int[StatCount];

    /// <summary>Attack by element, for each gear set.</summary>
    public readonly int[] m_vElementAP = new int[SetCount * ElementCount];

    /// <summary>Defence by element, for each gear set.</summary>
    public readonly int[] m_vElementDP = new int[SetCount * ElementCount];

    /// <summary>The core level that the hero's attack, defence and health have on average.</summary>
    public KQ_CoreLevelData? m_vAverageRating;

    public KQ_CoreLevelData? a_vAverageRating => m_vAverageRating;

    /// <summary>Returns the value of a basic stat at level 1, which the class decides.</summary>
    public override float GetBASIC(KQ_StatType eType) =>
        m_vClassData != null && eType is >= 0 and < KQ_StatType.BasicCount
            ? m_vClassData.a_vSTATs[(int)eType]
            : base.GetBASIC(eType);

    public override float GetStatRate(KQ_FormulaData? vFormula) => vFormula?.a_fCharRate ?? 0;

    public override int GetSTAT(KQ_StatType eType) => GetTotalSTAT(eType, m_eGearSetID);

    /// <summary>Returns the full value of a stat with the gear and the costumes of a gear set.</summary>
    public virtual int GetTotalSTAT(KQ_StatType eType, KQ_GearSetType eSet)
    {
        if (GetItemStatIndex(eSet, eType) < 0)
            return 0;

        return GetCharSTAT(eType) + GetItemSTAT(eType, eSet) + GetCharSkillSTAT(eType) + GetCostumeSTAT(eType, eSet);
    }

    /// <summary>Returns how much class and level add to a stat.</summary>
    public virtual int GetCharSTAT(KQ_StatType eType) => base.GetSTAT(eType);

    /// <summary>Returns how much passive skills add to a stat.</summary>
    public virtual int GetCharSkillSTAT(KQ_StatType eType) => At(m_vSkillSTATs, (int)eType);

    /// <summary>Returns how much gear and chemistry of a gear set add to a stat.</summary>
    public virtual int GetItemSTAT(KQ_StatType eType, KQ_GearSetType eSet) =>
        At(m_vItemSTATs, GetItemStatIndex(eSet, eType));

    public virtual int GetItemSTAT(KQ_StatType eType) => GetItemSTAT(eType, m_eGearSetID);

    /// <summary>Returns how much the selected costumes of a gear set add to a stat.</summary>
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
    /// Calculates the level, all stats, and the core level that attack, defence and health have on average. Stats from
    /// gear and costumes are only updated for the current gear set.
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

    /// <summary>Adds up what the learned passive skills give.</summary>
    public virtual void UpdateSkillSTATs()
    {
        Array.Clear(m_vSkillSTATs);
        foreach (var (_, vSkill) in m_dicSKILLs)
        {
            var vRow = vSkill.a_vCharSkillData;
            if (!vSkill.a_IsLearning || vRow is not { a_eType: KQ_SkillType.passive, a_eUseSTATs: not null })
                continue;

            AddUsedStats(m_vSkillSTATs, vSkill, vRow.a_eUseSTATs, vRow.a_iUseStatCount);
        }
    }

    public virtual void UpdateItemSTATs() => UpdateItemSTATs(m_eGearSetID);

    /// <summary>
    /// Calculates the stats that a gear set gives: from its items, and from chemistry, the bonus for items that match.
    /// The chemistry is only stored for one gear set, so it is that of this set after the call.
    /// </summary>
    public virtual void UpdateItemSTATs(KQ_GearSetType eSet)
    {
        UpdateChemistry(eSet);

        var bIsGearSet = eSet < KQ_GearSetType.count;
        if (!bIsGearSet)
            return;

        AddUpGear(eSet);
        UpdateElementValues(m_vElementAP, KQ_StatType.ElementAP, eSet);
        UpdateElementValues(m_vElementDP, KQ_StatType.ElementDP, eSet);
    }

    private void UpdateChemistry(KQ_GearSetType eSet)
    {
        SetCharChemiLineCount(eSet);
        SetCharItemRating(eSet);

        // The bonus depends on the lines and the rating, so it comes last.
        SetCharChemiSetSTAT();
    }

    /// <summary>Adds up the stats of all items of a gear set, and the bonus for items of the same set.</summary>
    private void AddUpGear(KQ_GearSetType eSet)
    {
        // Each sum begins with the bonus for items of the same set.
        var vStats = m_vItemSTATs.AsSpan((int)eSet * StatCount, StatCount);
        for (var iStat = 0; iStat < StatCount; iStat++)
            vStats[iStat] = GetCharChemiSetSTAT((KQ_StatType)iStat);

        foreach (var vGear in GetEquippedGear(eSet))
        {
            if (vGear == null)
                continue;

            for (var iStat = 0; iStat < StatCount; iStat++)
                vStats[iStat] += vGear.GetSTAT((KQ_StatType)iStat);
        }
    }

    public virtual void UpdateCostumeSTATs() => UpdateCostumeSTATs(m_eGearSetID);

    /// <summary>Adds up what the selected costumes of a gear set give.</summary>
    public virtual void UpdateCostumeSTATs(KQ_GearSetType eSet)
    {
        if (eSet >= KQ_GearSetType.count)
            return;

        var vStats = m_vCostumeSTATs.AsSpan((int)eSet * StatCount, StatCount);
        vStats.Clear();
        foreach (var (_, vCostume) in m_dicSelectCOSTUMEs[(int)eSet])
            AddUsedStats(vStats, vCostume, vCostume.a_vUseSTATs, vCostume.a_iUseSTATs);
    }

    /// <summary>Adds the stats of a skill or costume to the sums.</summary>
    /// <param name="vUsedStats">The stats that the skill or costume has.</param>
    /// <param name="iCount">How many of them are in use.</param>
    private static void AddUsedStats(Span<int> vSums, KQ_FormulaDB vSource, KQ_StatType[] vUsedStats, int iCount)
    {
        for (var i = 0; i < Math.Min(iCount, vUsedStats.Length); i++)
        {
            var eStat = vUsedStats[i];
            if (eStat is >= 0 and < KQ_StatType.Count)
                vSums[(int)eStat] += vSource.GetSTAT(eStat);
        }
    }

    /// <summary>Returns how much class and level add to a stat, or 0 if the class does not have this stat.</summary>
    private int GetClassValue(KQ_StatType eStat)
    {
        // The formula returns at least 1, even without the stat.
        var iValue = GetCharSTAT(eStat);
        return iValue > 1 ? iValue : 0;
    }

    /// <summary>
    /// Calculates attack or defence of all elements for a gear set. An element only gets the bonus from skills and
    /// chemistry if the class or an item gives a value to it.
    /// </summary>
    /// <param name="vAllSets">The array to update.</param>
    /// <param name="eStat">The stat for attack or defence of elements.</param>
    private void UpdateElementValues(int[] vAllSets, KQ_StatType eStat, KQ_GearSetType eSet)
    {
        // The value of the class counts for every element.
        var vValues = vAllSets.AsSpan((int)eSet * ElementCount, ElementCount);
        vValues.Fill(GetClassValue(eStat));
        foreach (var vGear in GetEquippedGear(eSet))
        {
            if (vGear == null)
                continue;

            var eElement = vGear.GetElementType(bCostumeApplied: true, this);
            var bHasElement = eElement < KQ_ElementType.Count;
            if (bHasElement)
                vValues[(int)eElement] += vGear.GetSTAT(eStat);
        }

        for (var iElement = 0; iElement < ElementCount; iElement++)
        {
            if (vValues[iElement] > 0)
                vValues[iElement] += GetCharSkillSTAT(eStat) + GetCharChemiElementSTAT(eStat, (KQ_ElementType)iElement);
        }
    }
}
