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
            m_vMercenaryData = new KQ_MercenaryData(vData);
    }

    /// <summary>The text key of a title; empty when the tables have none for it.</summary>
    public string GetTitle(bool bWeek, KQ_MercenaryKindType eKindType, KQ_MercenaryGradeType eGrade)
    {
        if (!bWeek)
            return KQ_MercenaryGradeData.GetMercenaryGradeData(eKindType, eGrade)?.a_strGradeName ?? "";

        int rank = eKindType switch
        {
            KQ_MercenaryKindType.Selection => KQ_MercenaryGradeType.Selection_end - eGrade,
            KQ_MercenaryKindType.Command => KQ_MercenaryGradeType.Command_end - eGrade,
            _ => 0,
        };
        return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKindType, rank)?.a_strRankTitleKEY ?? "";
    }

    // PENDING(records): GetCurrentTitle
}
