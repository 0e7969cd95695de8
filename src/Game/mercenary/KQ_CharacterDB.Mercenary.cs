namespace Orvane.Game;

// A character's mercenary points, and the title they put over its head.
public partial class KQ_CharacterDB
{
    public KQ_MercenaryData m_vMercenaryData = new();
    public readonly List<KQ_MercenaryTitleData> m_vMercenaryTitleDatas = [];

    public KQ_MercenaryData a_vMercenaryData => m_vMercenaryData;
    public List<KQ_MercenaryTitleData> a_vMercenaryTitleDatas => m_vMercenaryTitleDatas;

    public virtual void ParseMercenaryData(JsonNode? vData)
    {
        if (IsOwnRow(vData, "mercenary"))
            m_vMercenaryData.Load(vData, bTrains: Account.Trainee == this);
    }

    /// <summary>The text key of a title; empty when the tables have none for it.</summary>
    public string GetTitle(bool bWeek, KQ_MercenaryKindType eKindType, KQ_MercenaryGradeType eGrade)
    {
        if (!bWeek)
            return KQ_MercenaryGradeData.GetMercenaryGradeData(eKindType, eGrade)?.a_strGradeName ?? "";

        int iRank = eKindType switch
        {
            KQ_MercenaryKindType.Selection => KQ_MercenaryGradeType.Selection_end - eGrade,
            KQ_MercenaryKindType.Command => KQ_MercenaryGradeType.Command_end - eGrade,
            _ => 0,
        };
        return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKindType, iRank)?.a_strRankTitleKEY ?? "";
    }

    /// <summary>
    /// The text key of the title to show for the account's current character: the chosen one, or the remembered choice
    /// brought up to date with the latest ranks and points. <paramref name="bChange"/> is cleared when the chosen title
    /// is shown already.
    /// </summary>
    public string GetCurrentTitle(ref bool bChange, KQ_MercenaryTitleData? vChosen)
    {
        var vResources = KQ_ResMGR.a_inst;
        byte btSlot = Account.a_btSlotIndex;
        if (!vResources.a_bTitleSET || btSlot >= vResources.a_eTitleMercenaryType.Length)
            return "";

        var eKind = vResources.a_eTitleMercenaryType[btSlot];
        bool bWeekly = vResources.a_bTitleMercenaryWeek[btSlot];
        if (
            vChosen?.a_eKindType == eKind
            && vChosen.a_bWeek == bWeekly
            && vChosen.a_eGradeType == vResources.a_eTitleMercenaryGradeType[btSlot]
        )
        {
            bChange = false;
        }

        if (
            (vChosen ?? m_vMercenaryTitleDatas.Find(vHeld => vHeld.a_bWeek == bWeekly && vHeld.a_eKindType == eKind)) is
            { } vTitle
        )
        {
            vResources.SaveMercenaryTitle(btSlot, vTitle.a_eKindType, vTitle.a_bWeek, vTitle.a_eGradeType);
            return GetTitle(vTitle.a_bWeek, vTitle.a_eKindType, vTitle.a_eGradeType);
        }

        // A weekly title goes with its rank; a total one falls back to what the points give.
        if (bWeekly)
        {
            vResources.SaveMercenaryTitle(btSlot, KQ_MercenaryKindType.None, false, KQ_MercenaryGradeType.None);
            return "";
        }

        int iPoints =
            eKind == KQ_MercenaryKindType.Selection
                ? m_vMercenaryData.a_iMercenaryPoint
                : m_vMercenaryData.a_iCommandPoint;
        if (KQ_MercenaryGradeData.GetMercenaryGradeData(eKind, iPoints) is not { } vGrade)
            return "";

        vResources.SaveMercenaryTitle(btSlot, eKind, false, vGrade.a_eGrade);
        return vGrade.a_strGradeName;
    }
}
