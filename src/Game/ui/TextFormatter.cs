namespace Orvane.Game;

/// <summary>
/// Spans of time, large amounts and questions. Which units a screen names is its choice, how they read is not.
/// </summary>
public static class TextFormatter
{
    /// <summary>Stands where there is no rank, price or value.</summary>
    public const string None = "-";

    [TextKey]
    private const string FullKey = "text_key_ui_format_wealth";

    [TextKey]
    private const string ThousandsKey = "text_key_format_damge_unit";

    /// <summary>With thousands separators, and from a million on in thousands.</summary>
    public static string Amount(long lAmount, long lShortenedFrom = 1_000_000) =>
        lAmount < lShortenedFrom
            ? Localization.Format(FullKey, lAmount)
            : Localization.Format(ThousandsKey, lAmount / 1000);

    /// <summary>A question, such as that for a price, under the name of the thing that it is about.</summary>
    public static string AskAbout(string strThing, string strQuestion) => $"[FBE2A8FF]{strThing}[-]\n{strQuestion}";

    /// <summary>All units that are not zero: "5d 13h 49m 7s", "1d 30s".</summary>
    public static string Span(TimeSpan vSpan) => Join(" ", Counted(UnitsOf(vSpan)));

    /// <summary>The same, with the seconds in the last hour only, but there always: "1h 2m", "2m 0s".</summary>
    public static string SpanToLastHour(TimeSpan vSpan) =>
        Join(" ", vSpan.Hours < 1 ? WithSeconds(UnitsOf(vSpan)) : Counted(UnitsOf(vSpan)[..3]));

    /// <summary>Days, hours and whole minutes, without those that are zero: "5d 13h 49m".</summary>
    public static string SpanToMinutes(TimeSpan vSpan) =>
        vSpan.TotalMinutes < 1 ? Localization.Get("text_key_minute_under") : Join(" ", Counted(UnitsOf(vSpan)[..3]));

    /// <summary>Hours and minutes that are not zero, and always the seconds: "1h2m5s", "1h0s".</summary>
    public static string SpanInDay(TimeSpan vSpan) => Join("", WithSeconds(UnitsOf(vSpan)[1..]));

    /// <summary>From the largest unit that is not zero down to the seconds: "1d1h0m0s".</summary>
    public static string FullSpan(TimeSpan vSpan) => Join("", FromLargest(vSpan));

    /// <summary>The largest unit that is not zero: "5d".</summary>
    public static string LargestUnit(TimeSpan vSpan) => Join("", FromLargest(vSpan).Take(1));

    /// <summary>How long ago something was, by the largest unit, each of which has a format of its own.</summary>
    public static void ShowAgo(
        Label? vLabel,
        TimeSpan vAge,
        string strDaysKEY,
        string strHoursKEY,
        string strMinutesKEY
    )
    {
        var (strKEY, iCount) = vAge switch
        {
            { Days: > 0 } => (strDaysKEY, vAge.Days),
            { Hours: > 0 } => (strHoursKEY, vAge.Hours),
            { Minutes: > 0 } => (strMinutesKEY, vAge.Minutes),
            _ => ("text_key_minute_under", 0),
        };
        vLabel.OrNull()?.SetNumbers(strKEY, iCount);
    }

    /// <summary>When a player was last seen; 0 is now.</summary>
    public static void ShowLastLogin(Label? vLabel, int iSeconds)
    {
        if (iSeconds == 0)
        {
            vLabel.OrNull()?.SetFormat("text_key_Login_current");
        }
        else
        {
            ShowAgo(
                vLabel,
                TimeSpan.FromSeconds(iSeconds),
                "text_key_Logout_day",
                "text_key_Logout_hour",
                "text_key_Logout_minute"
            );
        }
    }

    /// <summary>
    /// When something opens. That is worked out from two clocks, whose odd fraction must not cost a minute.
    /// </summary>
    public static string Clock(DateTime dtTime) => $"{dtTime.AddSeconds(30):HH:mm}";

    private static (string Key, int Count)[] UnitsOf(TimeSpan vSpan) =>
        [
            ("text_key_days", vSpan.Days),
            ("text_key_hours", vSpan.Hours),
            ("text_key_minutes", vSpan.Minutes),
            ("text_key_seconds", vSpan.Seconds),
        ];

    private static IEnumerable<(string Key, int Count)> Counted(IEnumerable<(string Key, int Count)> vUnits) =>
        vUnits.Where(vUnit => vUnit.Count > 0);

    private static IEnumerable<(string Key, int Count)> WithSeconds((string Key, int Count)[] vUnits) =>
        [.. Counted(vUnits[..^1]), vUnits[^1]];

    private static IEnumerable<(string Key, int Count)> FromLargest(TimeSpan vSpan) =>
        UnitsOf(vSpan).SkipWhile((vUnit, iUnit) => vUnit.Count <= 0 && iUnit < 3);

    private static string Join(string strGap, IEnumerable<(string Key, int Count)> vUnits) =>
        string.Join(strGap, vUnits.Select(vUnit => Localization.Format(vUnit.Key, vUnit.Count)));
}
