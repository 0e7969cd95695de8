namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    partial void ArrangeMercenaryGradeData() =>
        IndexByKind<KQ_MercenaryGradeData>(KQ_ChartType.MercenaryGrade, row => row.a_eMercenaryType);

    partial void ArrangeWeekMercenaryGradeData() =>
        IndexByKind<KQ_WeekMercenaryGradeData>(KQ_ChartType.WeekMercenaryGrade, row => row.a_eMercenaryType);

    partial void ArrangeMercenaryExpData() => IndexByKind<KQ_MercenaryExpData>(KQ_ChartType.MercenaryExp, row => row.a_eMercenaryType);

    private void IndexByKind<T>(KQ_ChartType table, Func<T, KQ_MercenaryKindType> kindOf) where T : KQ_ChartData =>
        RowsByKind<T>.Current.Lists = GetRows<T>(table).GroupBy(kindOf).ToDictionary(rows => rows.Key, rows => rows.ToList());
}

/// <summary>One client's rows of a mercenary table, by kind and in table order.</summary>
internal sealed class RowsByKind<T>
{
    public static RowsByKind<T> Current => Client.State<RowsByKind<T>>();

    public Dictionary<KQ_MercenaryKindType, List<T>> Lists = [];
}
