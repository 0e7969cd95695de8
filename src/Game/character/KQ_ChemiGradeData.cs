namespace Orvane.Game;

/// <summary>The level at which chemistry works for one item rating; the id is the rating plus 1.</summary>
[ChartRow(KQ_ChartType.ChemiGrade)]
public partial class KQ_ChemiGradeData : KQ_ChartData
{
    public int m_iPerformLevel;

    public int a_iPerformLevel => m_iPerformLevel;
}
