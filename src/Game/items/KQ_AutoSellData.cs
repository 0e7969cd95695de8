namespace Orvane.Game;

/// <summary>
/// An entry of the list "sell items below this grade" in the settings of the automatic sale. The grade "none" turns the
/// automatic sale off.
/// </summary>
[ChartRow(KQ_ChartType.AutoSell)]
public partial class KQ_AutoSellData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_ItemGradeType m_eSellGrade = KQ_ItemGradeType.none;

    public KQ_ItemGradeType a_eSellGrade => m_eSellGrade;
}
