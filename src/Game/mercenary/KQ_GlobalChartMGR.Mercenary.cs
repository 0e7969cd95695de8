/*
 * Indexes the mini-game icon rows by icon type, and the rows of three mercenary charts by
 * mercenary type.
 */
namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    private void ArrangeMiniGameIconData() =>
        Index(KQ_ChartType.MiniGameIcon, (KQ_MiniGameIconData vRow) => vRow.a_eIconType);

    private void ArrangeMercenaryGradeData() =>
        Index(KQ_ChartType.MercenaryGrade, (KQ_MercenaryGradeData vRow) => vRow.a_eMercenaryType);

    private void ArrangeWeekMercenaryGradeData() =>
        Index(KQ_ChartType.WeekMercenaryGrade, (KQ_WeekMercenaryGradeData vRow) => vRow.a_eMercenaryType);

    /// <summary>
    /// The key is only the kind, so GetMercenaryExpData still searches that kind's list for the
    /// stage.
    /// </summary>
    private void ArrangeMercenaryExpData() =>
        Index(KQ_ChartType.MercenaryExp, (KQ_MercenaryExpData vRow) => vRow.a_eMercenaryType);
}
