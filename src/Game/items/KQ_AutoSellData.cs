namespace Orvane.Game;

/// <summary>A grade that the automatic sale offers; none is the choice "off".</summary>
[ChartRow(KQ_ChartType.AutoSell)]
public partial class KQ_AutoSellData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_ItemGradeType m_eSellGrade = KQ_ItemGradeType.none;

    public KQ_ItemGradeType a_eSellGrade => m_eSellGrade;
}
