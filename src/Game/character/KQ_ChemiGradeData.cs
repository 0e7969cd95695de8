namespace Orvane.Game;

/// <summary>
/// Says how strong chemistry is at an item rating. The id of the row is the item rating of the hero plus 1.
/// </summary>
[ChartRow(KQ_ChartType.ChemiGrade)]
public partial class KQ_ChemiGradeData : KQ_ChartData
{
    /// <summary>The core level for which the stats from chemistry are calculated.</summary>
    public int m_iPerformLevel;

    public int a_iPerformLevel => m_iPerformLevel;
}
