namespace Orvane.Game;

// Chemistry is a bonus for gear that matches. The chemistry table pairs the parts of the gear. If both items of a pair
// have the same element, they form a line, which gives attack and defence of that element. If they also belong to the
// same item set, they form a set line, which gives the stats of the set.
public partial class KQ_CharacterDB
{
    /// <summary>Highest <see cref="m_iItemRating"/>.</summary>
    private const int MaxItemRating = 8;

    /// <summary>Number of lines, by element.</summary>
    public readonly int[] m_vChemiLines = new int[ElementCount];

    /// <summary>Number of set lines, by the id of the item set.</summary>
    public readonly OrderedDictionary<int, int> m_vChemiSetLines = [];

    /// <summary>Element of the first set line, by the id of the item set.</summary>
    public readonly Dictionary<int, KQ_ElementType> m_vChemiSetElements = [];

    /// <summary>Bonus that all set lines together give to a stat.</summary>
    public readonly OrderedDictionary<KQ_StatType, int> m_dicChemiSetSTATs = [];

    /// <summary>Average grade of the equipped gear. With a higher rating, each line gives more.</summary>
    public int m_iItemRating;

    /// <summary>
    /// Ids of the item sets whose stats are used for lines without a set. The index is the class id minus 1.
    /// </summary>
    public static ReadOnlySpan<int> m_vStdChemiGroupID =>
        [KQ_ItemGroupData.BursterChemiGroupID, KQ_ItemGroupData.SaberChemiGroupID, KQ_ItemGroupData.BladeChemiGroupID];

    public int[] a_vChemiLines => m_vChemiLines;
    public OrderedDictionary<KQ_StatType, int> a_dicChemiSetSTATs => m_dicChemiSetSTATs;
    public int a_iItemRating => m_iItemRating;

    /// <summary>Part by which a complete ancient set raises the chemistry, such as 0.3.</summary>
    private static float AncientChemiFactor => KQ_FormulaData.GetChemiStatByAncientForce(iIndex: 1);

    private int StandardChemiGroup
    {
        get
        {
            var iIndex = (m_vClassData?.a_iID ?? 0) - 1;
            return m_vStdChemiGroupID[Math.Clamp(iIndex, 0, m_vStdChemiGroupID.Length - 1)];
        }
    }

    /// <summary>The selected ancient set, if the hero has equipped all of its ten parts. Otherwise null.</summary>
    private KQ_ItemGroupData? CompleteAncientSet
    {
        get
        {
            if (a_vAncientForce is not { } vSelected || !HasWholeAncientSet)
                return null;

            return KQ_ItemGroupData.GetItemGroupData(vSelected.a_iSetGroupID);
        }
    }

    /// <summary>
    /// Counts the lines and set lines of a gear set. A line connects two parts whose items have the same element, and a
    /// set line two items of the same set. Both raise stats, which the game calls chemistry.
    /// </summary>
    public void SetCharChemiLineCount(KQ_GearSetType eSet)
    {
        m_dicChemiSetSTATs.Clear();
        m_vChemiSetLines.Clear();
        m_vChemiSetElements.Clear();
        Array.Clear(m_vChemiLines);

        // Each entry begins with a part of the gear. The parts that follow are paired with it.
        foreach (var vParts in KQ_ItemChemiData.GetChemiData())
        {
            var vGear = GetGearItem((KQ_EquipPart)vParts[0], eSet);
            for (var i = 1; i < vParts.Length; i++)
                CountLine(vGear, GetGearItem((KQ_EquipPart)vParts[i], eSet));
        }
    }

    /// <summary>
    /// Calculates the average grade of the gear set. An item that was transcended in the smithy counts one grade more,
    /// and an empty part counts nothing.
    /// </summary>
    public void SetCharItemRating(KQ_GearSetType eSet)
    {
        var iSum = 0;
        foreach (var vGear in GetEquippedGear(eSet))
        {
            if (vGear == null)
                continue;

            iSum += (int)vGear.a_eGrade;
            if (vGear.a_iTranscendence > 0)
                iSum++;
        }

        m_iItemRating = Math.Min(iSum / PartCount, MaxItemRating);
    }

    /// <summary>
    /// Adds up the bonuses of all set lines, which connect equipped items of the same set. Each set raises two stats.
    /// The sums were cleared before, when the lines were counted.
    /// </summary>
    public virtual void SetCharChemiSetSTAT()
    {
        foreach (var (iGroupID, _) in m_vChemiSetLines)
        {
            if (KQ_ItemGroupData.GetItemGroupData(iGroupID) is not { } vGroup)
                continue;

            AddSetLineBonus(vGroup.a_eSetStat1, iGroupID);
            AddSetLineBonus(vGroup.a_eSetStat2, iGroupID);
        }

        // A complete ancient set raises the sums, so this comes last.
        AncientChemiSubOption();
    }

    private void AddSetLineBonus(KQ_StatType eStat, int iGroupID)
    {
        int iSumSoFar = GetCharChemiSetSTAT(eStat);
        m_dicChemiSetSTATs[eStat] = iSumSoFar + GetChemiSetSTAT(eStat, iGroupID);
    }

    /// <summary>Raises the two stats of the selected ancient set, if all of its parts are equipped.</summary>
    public void AncientChemiSubOption()
    {
        if (CompleteAncientSet is not { } vGroup)
            return;

        foreach (var eStat in (ReadOnlySpan<KQ_StatType>)[vGroup.a_eSetStat1, vGroup.a_eSetStat2])
        {
            if (m_dicChemiSetSTATs.ContainsKey(eStat))
                m_dicChemiSetSTATs[eStat] += (int)(GetChemiSetSTAT(eStat, vGroup.a_iID) * AncientChemiFactor);
        }
    }

    /// <summary>Returns how much all set lines together add to a stat.</summary>
    public virtual int GetCharChemiSetSTAT(KQ_StatType eType) =>
        m_dicChemiSetSTATs.TryGetValue(eType, out int iValue) ? iValue : 0;

    /// <summary>
    /// Returns how much the lines and set lines of an element add to a stat. A complete ancient set of this element
    /// raises the value.
    /// </summary>
    public int GetCharChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        float fValue = GetChemiLineSTAT(eType, eElement) + GetChemiElementSTAT(eType, eElement);
        if (CompleteAncientSet?.a_eElement == eElement)
            fValue += fValue * AncientChemiFactor;

        return (int)fValue;
    }

    /// <summary>Returns how much the lines of an element add to a stat.</summary>
    public int GetChemiLineSTAT(KQ_StatType eType, KQ_ElementType eElement) =>
        GetStatOfLines(eType, StandardChemiGroup, At(m_vChemiLines, (int)eElement));

    /// <summary>Returns how much the set lines of an element add to a stat.</summary>
    public int GetChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        var iSum = 0;
        foreach (var (iGroupID, eSetElement) in m_vChemiSetElements)
        {
            if (eSetElement == eElement)
                iSum += GetChemiSetSTAT(eType, iGroupID);
        }

        return iSum;
    }

    /// <summary>Returns how much the set lines of an item set add to a stat.</summary>
    public int GetChemiSetSTAT(KQ_StatType eType, int iGroupID) =>
        GetStatOfLines(eType, iGroupID, m_vChemiSetLines.GetValueOrDefault(iGroupID));

    /// <summary>
    /// Returns how much chemistry, the bonus for gear that matches, adds to a stat. It grows with the average grade of
    /// the gear.
    /// </summary>
    /// <param name="iGroupID">Id of the item set that has the stats.</param>
    /// <param name="fLineFactor">
    /// Grows with the number of lines between matching items. The chemistry table has it.
    /// </param>
    public int GetChemiSTAT(KQ_StatType eType, int iGroupID, float fLineFactor)
    {
        var vGroup = KQ_ItemGroupData.GetItemGroupData(iGroupID);

        // m_iItemRating is the average grade. It begins at 0, but the rows of the table at 1.
        var vGradeRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_ChemiGradeData>(KQ_ChartType.ChemiGrade, m_iItemRating + 1);
        var vFormula = KQ_FormulaData.GetFormulaData(eType);
        if (vGroup == null || vGradeRow == null || vFormula == null)
            return 0;

        // The bonus is a part of the set's basic stat, such as attack. It grows with the level that belongs to the
        // average grade.
        var fBasicStat = At(vGroup.a_vSTATs, (int)vFormula.a_eBasicSTAT);
        var fPart = vFormula.a_fChemiRate * fLineFactor;
        return vFormula.CalcValue(fBasicStat, fPart, vGradeRow.a_iPerformLevel);
    }

    private int GetStatOfLines(KQ_StatType eStat, int iGroupID, int iLineCount)
    {
        var vRow = KQ_ItemChemiData.GetData(iLineCount);
        if (eStat >= KQ_StatType.Count || vRow == null)
            return 0;

        return GetChemiSTAT(eStat, iGroupID, vRow.a_fChemiRate);
    }

    /// <summary>
    /// Two items with the same element form a line, which raises stats. If they also belong to the same item set, they
    /// form a set line, too. Counts both.
    /// </summary>
    private void CountLine(KQ_GearItem? vFirst, KQ_GearItem? vSecond)
    {
        if (vFirst?.a_vItemData == null || vSecond?.a_vItemData == null)
            return;

        var eElement = vFirst.GetElementType(bCostumeApplied: true, this);
        var eSecondElement = vSecond.GetElementType(bCostumeApplied: true, this);
        var bHasElement = eElement < KQ_ElementType.Count;
        if (!bHasElement || eElement != eSecondElement)
            return;

        m_vChemiLines[(int)eElement]++;

        // Items without a set count as those of set 0. That adds nothing to the stats, because there is no such set.
        var iGroupID = vFirst.a_vItemData.a_iSetGroup;
        if (iGroupID != vSecond.a_vItemData.a_iSetGroup)
            return;

        m_vChemiSetLines[iGroupID] = m_vChemiSetLines.GetValueOrDefault(iGroupID) + 1;
        m_vChemiSetElements.TryAdd(iGroupID, eElement);
    }
}
