namespace Orvane.Game;

// Chemistry rewards matching gear: two paired parts of one element form a line, and a set line when they share their set too.
public partial class KQ_CharacterDB
{
    private const int MaxItemRating = 8;

    public readonly int[] m_vChemiLines = new int[ElementCount];
    public readonly OrderedDictionary<int, int> m_vChemiSetLines = [];

    /// <summary>By set group, the element of its first set line.</summary>
    public readonly Dictionary<int, KQ_ElementType> m_vChemiSetElements = [];

    public readonly OrderedDictionary<KQ_StatType, int> m_dicChemiSetSTATs = [];
    public int m_iItemRating;

    /// <summary>By class id less 1, the item group whose stats the element lines use.</summary>
    public static ReadOnlySpan<int> m_vStdChemiGroupID =>
        [KQ_ItemGroupData.BursterChemiGroupID, KQ_ItemGroupData.SaberChemiGroupID, KQ_ItemGroupData.BladeChemiGroupID];

    public int[] a_vChemiLines => m_vChemiLines;
    public OrderedDictionary<KQ_StatType, int> a_dicChemiSetSTATs => m_dicChemiSetSTATs;
    public int a_iItemRating => m_iItemRating;

    private static float AncientChemiFactor => KQ_FormulaData.GetChemiStatByAncientForce(1);

    private int StandardChemiGroup => m_vStdChemiGroupID[Math.Clamp((m_vClassData?.a_iID ?? 0) - 1, 0, m_vStdChemiGroupID.Length - 1)];

    /// <summary>The applied ancient set, as long as all ten of its parts are worn.</summary>
    private KQ_ItemGroupData? CompleteAncientSet =>
        a_vAncientForce is { } applied && AncientForceCheck(this) ? KQ_ItemGroupData.GetItemGroupData(applied.a_iSetGroupID) : null;

    public void SetCharChemiLineCount(KQ_GearSetType eSet)
    {
        m_dicChemiSetSTATs.Clear();
        m_vChemiSetLines.Clear();
        m_vChemiSetElements.Clear();
        Array.Clear(m_vChemiLines);
        foreach (int[] parts in KQ_ItemChemiData.GetChemiData())
        {
            for (int partner = 1; partner < parts.Length; partner++)
                CountLine(GetGearItem((KQ_EquipPart)parts[0], eSet), GetGearItem((KQ_EquipPart)parts[partner], eSet));
        }
    }

    public void SetCharItemRating(KQ_GearSetType eSet)
    {
        int sum = 0;
        foreach (var gear in GearOf(eSet))
        {
            if (gear != null)
                sum += (int)gear.a_eGrade + (gear.a_iTranscendence > 0 ? 1 : 0);
        }
        m_iItemRating = Math.Min(sum / PartCount, MaxItemRating);
    }

    public virtual void SetCharChemiSetSTAT()
    {
        foreach (var (groupId, _) in m_vChemiSetLines)
        {
            if (KQ_ItemGroupData.GetItemGroupData(groupId) is not { } group)
                continue;

            foreach (var stat in (ReadOnlySpan<KQ_StatType>)[group.a_eSetStat1, group.a_eSetStat2])
                m_dicChemiSetSTATs[stat] = GetCharChemiSetSTAT(stat) + GetChemiSetSTAT(stat, groupId);
        }
        AncientChemiSubOption();
    }

    /// <summary>Adds the share of a complete ancient set to its two set stats.</summary>
    public void AncientChemiSubOption()
    {
        if (CompleteAncientSet is not { } group)
            return;

        foreach (var stat in (ReadOnlySpan<KQ_StatType>)[group.a_eSetStat1, group.a_eSetStat2])
        {
            if (m_dicChemiSetSTATs.ContainsKey(stat))
                m_dicChemiSetSTATs[stat] += (int)(GetChemiSetSTAT(stat, group.a_iID) * AncientChemiFactor);
        }
    }

    public virtual int GetCharChemiSetSTAT(KQ_StatType eType) => m_dicChemiSetSTATs.TryGetValue(eType, out int value) ? value : 0;

    /// <summary>What lines and set lines of an element give, with the share of a complete ancient set of that element.</summary>
    public int GetCharChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        float value = GetChemiLineSTAT(eType, eElement) + GetChemiElementSTAT(eType, eElement);
        if (CompleteAncientSet?.a_eElement == eElement)
            value += value * AncientChemiFactor;
        return (int)value;
    }

    public int GetChemiLineSTAT(KQ_StatType eType, KQ_ElementType eElement) =>
        StatOfLines(eType, StandardChemiGroup, At(m_vChemiLines, (int)eElement));

    public int GetChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        int sum = 0;
        foreach (var (groupId, element) in m_vChemiSetElements)
        {
            if (element == eElement)
                sum += GetChemiSetSTAT(eType, groupId);
        }
        return sum;
    }

    public int GetChemiSetSTAT(KQ_StatType eType, int iGroupID) =>
        StatOfLines(eType, iGroupID, m_vChemiSetLines.GetValueOrDefault(iGroupID));

    public int GetChemiSTAT(KQ_StatType eType, int iGroupID, float fRate)
    {
        var group = KQ_ItemGroupData.GetItemGroupData(iGroupID);
        var grade = KQ_GlobalChartMGR.a_inst.GetData<KQ_ChemiGradeData>(KQ_ChartType.ChemiGrade, m_iItemRating + 1);
        if (group == null || grade == null || KQ_FormulaData.GetFormulaData(eType) is not { } formula)
            return 0;

        return formula.CalcValue(At(group.a_vSTATs, (int)formula.a_eBasicSTAT), formula.a_fChemiRate * fRate, grade.a_iPerformLevel);
    }

    private int StatOfLines(KQ_StatType stat, int groupId, int lines) =>
        stat < KQ_StatType.Count && KQ_ItemChemiData.GetData(lines) is { } row ? GetChemiSTAT(stat, groupId, row.a_fChemiRate) : 0;

    private void CountLine(KQ_GearItem? first, KQ_GearItem? second)
    {
        if (first?.a_vItemData == null || second?.a_vItemData == null)
            return;

        var element = first.GetElementType(true, this);
        if (element >= KQ_ElementType.Count || element != second.GetElementType(true, this))
            return;

        m_vChemiLines[(int)element]++;
        int groupId = first.a_vItemData.a_iSetGroup;
        if (groupId != second.a_vItemData.a_iSetGroup)
            return;

        m_vChemiSetLines[groupId] = m_vChemiSetLines.GetValueOrDefault(groupId) + 1;
        m_vChemiSetElements.TryAdd(groupId, element);
    }
}
