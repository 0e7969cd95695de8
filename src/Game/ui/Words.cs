namespace Orvane.Game;

/// <summary>Spans of time, large amounts and questions, in the one way that all screens put them.</summary>
public static class Words
{
    /// <summary>Stands where there is no rank, price or value.</summary>
    public const string None = "–";

    [TextKey] private const string FullKey = "text_key_ui_format_wealth";
    [TextKey] private const string ThousandsKey = "text_key_format_damge_unit";

    /// <summary>With thousands separators, and from a million on in thousands.</summary>
    public static string Amount(long lAmount, long lShortenedFrom = 1_000_000) =>
        lAmount < lShortenedFrom ? Localization.Format(FullKey, lAmount) : Localization.Format(ThousandsKey, lAmount / 1000);

    /// <summary>A question, such as that for a price, under the name of the thing that it is about.</summary>
    public static string AskAbout(string strThing, string strQuestion) => $"[FBE2A8FF]{strThing}[-]\n{strQuestion}";

    /// <summary>By the largest unit that is not zero, and the next one unless that is: "5d 13h", "39m 43s", "10m".</summary>
    public static string Span(TimeSpan vSpan) => Join(LargestOf(vSpan, 2));

    /// <summary>By the largest unit alone: "5d".</summary>
    public static string LargestUnit(TimeSpan vSpan) => Join(LargestOf(vSpan, 1));

    /// <summary>Days, hours and whole minutes, without those that are zero: "5d 13h 49m".</summary>
    public static string SpanToMinutes(TimeSpan vSpan) =>
        vSpan.TotalMinutes < 1 ? Localization.Get("text_key_minute_under") : Join(UnitsOf(vSpan)[..3]);

    /// <summary>How long ago, by one unit, and never by a single hour or day: "33 hours ago".</summary>
    public static void ShowAgo(Label? vLabel, TimeSpan vAge)
    {
        var (strKEY, iCount) = vAge switch
        {
            { TotalHours: < 2 } => ("text_key_Logout_minute", (int)vAge.TotalMinutes),
            { TotalDays: < 2 } => ("text_key_Logout_hour", (int)vAge.TotalHours),
            _ => ("text_key_Logout_day", vAge.Days),
        };
        vLabel.OrNone()?.SetNumbers(strKEY, iCount);
    }

    /// <summary>When a player was last seen; 0 is now.</summary>
    public static void ShowLastSeen(Label? vLabel, int iSeconds)
    {
        if (iSeconds == 0)
            vLabel.OrNone()?.SetFormat("text_key_Login_current");
        else
            ShowAgo(vLabel, TimeSpan.FromSeconds(iSeconds));
    }

    /// <summary>When something opens. That is worked out from two clocks, whose odd fraction must not cost a minute.</summary>
    public static string Clock(DateTime dtTime) => $"{dtTime.AddSeconds(30):HH:mm}";

    private static (string Key, int Count)[] UnitsOf(TimeSpan vSpan) =>
    [
        ("text_key_days", vSpan.Days), ("text_key_hours", vSpan.Hours), ("text_key_minutes", vSpan.Minutes),
        ("text_key_seconds", vSpan.Seconds),
    ];

    private static IEnumerable<(string Key, int Count)> LargestOf(TimeSpan vSpan, int iUnits) =>
        UnitsOf(vSpan).SkipWhile(vUnit => vUnit.Count <= 0).Take(iUnits);

    private static string Join(IEnumerable<(string Key, int Count)> vUnits)
    {
        var strSpan = string.Join(' ', vUnits.Where(vUnit => vUnit.Count > 0).Select(vUnit => Localization.Format(vUnit.Key, vUnit.Count)));
        return strSpan != "" ? strSpan : Localization.Get("text_key_minute_under");
    }
}
