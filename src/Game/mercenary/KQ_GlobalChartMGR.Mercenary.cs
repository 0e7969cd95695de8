namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    private void ArrangeMiniGameIconData() => Index(KQ_ChartType.MiniGameIcon, (KQ_MiniGameIconData row) => row.a_eIconType);

    private void ArrangeMercenaryGradeData() => Index(KQ_ChartType.MercenaryGrade, (KQ_MercenaryGradeData row) => row.a_eMercenaryType);

    private void ArrangeWeekMercenaryGradeData() =>
        Index(KQ_ChartType.WeekMercenaryGrade, (KQ_WeekMercenaryGradeData row) => row.a_eMercenaryType);

    private void ArrangeMercenaryExpData() => Index(KQ_ChartType.MercenaryExp, (KQ_MercenaryExpData row) => row.a_eMercenaryType);
}
