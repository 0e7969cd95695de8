namespace Orvane.Game;

// Chemistry rewards matching gear: two paired parts of one element form a line, and a set line when they share their
// set too.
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

    private int StandardChemiGroup =>
        m_vStdChemiGroupID[Math.Clamp((m_vClassData?.a_iID ?? 0) - 1, 0, m_vStdChemiGroupID.Length - 1)];

    /// <summary>The applied ancient set, as long as all ten of its parts are worn.</summary>
    private KQ_ItemGroupData? CompleteAncientSet =>
        a_vAncientForce is { } vApplied && AncientForceCheck(this)
            ? KQ_ItemGroupData.GetItemGroupData(vApplied.a_iSetGroupID)
            : null;

    public void SetCharChemiLineCount(KQ_GearSetType eSet)
    {
        m_dicChemiSetSTATs.Clear();
        m_vChemiSetLines.Clear();
        m_vChemiSetElements.Clear();
        Array.Clear(m_vChemiLines);
        foreach (int[] vParts in KQ_ItemChemiData.GetChemiData())
        {
            for (int iPartner = 1; iPartner < vParts.Length; iPartner++)
            {
                CountLine(
                    GetGearItem((KQ_EquipPart)vParts[0], eSet),
                    GetGearItem((KQ_EquipPart)vParts[iPartner], eSet)
                );
            }
        }
    }

    public void SetCharItemRating(KQ_GearSetType eSet)
    {
        int iSum = 0;
        foreach (var vGear in GearOf(eSet))
        {
            if (vGear != null)
                iSum += (int)vGear.a_eGrade + (vGear.a_iTranscendence > 0 ? 1 : 0);
        }
        m_iItemRating = Math.Min(iSum / PartCount, MaxItemRating);
    }

    public virtual void SetCharChemiSetSTAT()
    {
        foreach (var (iGroupId, _) in m_vChemiSetLines)
        {
            if (KQ_ItemGroupData.GetItemGroupData(iGroupId) is not { } vGroup)
                continue;

            foreach (var eStat in (ReadOnlySpan<KQ_StatType>)[vGroup.a_eSetStat1, vGroup.a_eSetStat2])
                m_dicChemiSetSTATs[eStat] = GetCharChemiSetSTAT(eStat) + GetChemiSetSTAT(eStat, iGroupId);
        }
        AncientChemiSubOption();
    }

    /// <summary>Adds the share of a complete ancient set to its two set stats.</summary>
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

    public virtual int GetCharChemiSetSTAT(KQ_StatType eType) =>
        m_dicChemiSetSTATs.TryGetValue(eType, out int iValue) ? iValue : 0;

    /// <summary>
    /// What lines and set lines of an element give, with the share of a complete ancient set of that element.
    /// </summary>
    public int GetCharChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        float fValue = GetChemiLineSTAT(eType, eElement) + GetChemiElementSTAT(eType, eElement);
        if (CompleteAncientSet?.a_eElement == eElement)
            fValue += fValue * AncientChemiFactor;
        return (int)fValue;
    }

    public int GetChemiLineSTAT(KQ_StatType eType, KQ_ElementType eElement) =>
        StatOfLines(eType, StandardChemiGroup, At(m_vChemiLines, (int)eElement));

    public int GetChemiElementSTAT(KQ_StatType eType, KQ_ElementType eElement)
    {
        int iSum = 0;
        foreach (var (iGroupId, eOfSet) in m_vChemiSetElements)
        {
            if (eOfSet == eElement)
                iSum += GetChemiSetSTAT(eType, iGroupId);
        }
        return iSum;
    }

    public int GetChemiSetSTAT(KQ_StatType eType, int iGroupID) =>
        StatOfLines(eType, iGroupID, m_vChemiSetLines.GetValueOrDefault(iGroupID));

    public int GetChemiSTAT(KQ_StatType eType, int iGroupID, float fRate)
    {
        var vGroup = KQ_ItemGroupData.GetItemGroupData(iGroupID);
        var vGrade = KQ_GlobalChartMGR.a_inst.GetData<KQ_ChemiGradeData>(KQ_ChartType.ChemiGrade, m_iItemRating + 1);
        if (vGroup == null || vGrade == null || KQ_FormulaData.GetFormulaData(eType) is not { } vFormula)
            return 0;

        return vFormula.CalcValue(
            At(vGroup.a_vSTATs, (int)vFormula.a_eBasicSTAT),
            vFormula.a_fChemiRate * fRate,
            vGrade.a_iPerformLevel
        );
    }

    private int StatOfLines(KQ_StatType eStat, int iGroupId, int iLines) =>
        eStat < KQ_StatType.Count && KQ_ItemChemiData.GetData(iLines) is { } vRow
            ? GetChemiSTAT(eStat, iGroupId, vRow.a_fChemiRate)
            : 0;

    private void CountLine(KQ_GearItem? vFirst, KQ_GearItem? vSecond)
    {
        if (vFirst?.a_vItemData == null || vSecond?.a_vItemData == null)
            return;

        var eElement = vFirst.GetElementType(true, this);
        if (eElement >= KQ_ElementType.Count || eElement != vSecond.GetElementType(true, this))
            return;

        m_vChemiLines[(int)eElement]++;
        int iGroupId = vFirst.a_vItemData.a_iSetGroup;
        if (iGroupId != vSecond.a_vItemData.a_iSetGroup)
            return;

        m_vChemiSetLines[iGroupId] = m_vChemiSetLines.GetValueOrDefault(iGroupId) + 1;
        m_vChemiSetElements.TryAdd(iGroupId, eElement);
    }
}
