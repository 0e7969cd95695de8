namespace Orvane.Game;

/// <summary>
/// A grade that players can select in the settings of the automatic sale. Items of this grade and lower ones are then
/// sold as soon as they are found. The grade "none" turns the automatic sale off.
/// </summary>
[ChartRow(KQ_ChartType.AutoSell)]
public partial class KQ_AutoSellData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_ItemGradeType m_eSellGrade = KQ_ItemGradeType.none;

    public KQ_ItemGradeType a_eSellGrade => m_eSellGrade;
}
