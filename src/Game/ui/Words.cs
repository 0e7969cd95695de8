namespace Orvane.Game;

/// <summary>Spans of time and large amounts, as the screens put them.</summary>
public static class Words
{
    [TextKey] private const string FullKey = "text_key_ui_format_wealth";
    [TextKey] private const string ThousandsKey = "text_key_format_damge_unit";

    /// <summary>With thousands separators, and from a million on in thousands.</summary>
    public static string Amount(long lAmount, long lShortenedFrom = 1_000_000) =>
        lAmount < lShortenedFrom ? Localization.Format(FullKey, lAmount) : Localization.Format(ThousandsKey, lAmount / 1000);

    /// <summary>Days, hours, minutes and seconds, without those that are zero.</summary>
    public static string Span(TimeSpan vSpan) => Join(UnitsOf(vSpan).Where(vUnit => vUnit.Count > 0));

    public static string SpanToMinutes(TimeSpan vSpan) => Span(TimeSpan.FromMinutes((long)vSpan.TotalMinutes));

    /// <summary>So many units from the largest that is not zero, and at least the seconds.</summary>
    public static string LargestUnits(TimeSpan vSpan, int iMost = 4) =>
        Join(UnitsOf(vSpan).SkipWhile((vUnit, i) => vUnit.Count <= 0 && i < 3).Take(iMost));

    /// <summary>When something opens. That is worked out from two clocks, whose odd fraction must not cost a minute.</summary>
    public static string Clock(DateTime dtTime) => $"{dtTime.AddSeconds(30):HH:mm}";

    private static (string Key, int Count)[] UnitsOf(TimeSpan vSpan) =>
    [
        ("text_key_days", vSpan.Days), ("text_key_hours", vSpan.Hours), ("text_key_minutes", vSpan.Minutes),
        ("text_key_seconds", vSpan.Seconds),
    ];

    private static string Join(IEnumerable<(string Key, int Count)> vUnits) =>
        string.Join(' ', vUnits.Select(vUnit => Localization.Format(vUnit.Key, vUnit.Count)));
}
