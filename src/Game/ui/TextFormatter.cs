namespace Orvane.Game;

/// <summary>Returns durations, large amounts and questions as texts in the player's language.</summary>
public static class TextFormatter
{
    /// <summary>Shown instead of a rank, price or value if there is none.</summary>
    public const string NoValue = "-";

    [TextKey]
    private const string FullKey = "text_key_ui_format_wealth";

    [TextKey]
    private const string ThousandsKey = "text_key_format_damge_unit";

    /// <summary>Returns an amount with thousands separators. Large amounts are given in thousands: "1,500K".</summary>
    /// <param name="lShortenedFrom">The lowest amount that is given in thousands.</param>
    public static string Amount(long lAmount, long lShortenedFrom = 1_000_000) =>
        lAmount < lShortenedFrom
            ? Localization.Format(FullKey, lAmount)
            : Localization.Format(ThousandsKey, lAmount / 1000);

    /// <summary>Returns a question with the name of what it is about on a line above it.</summary>
    public static string QuestionAbout(string strThing, string strQuestion) =>
        $"[FBE2A8FF]{strThing}[-]\n{strQuestion}";

    /// <summary>Returns all units that are not zero: "5d 13h 49m 7s", "1d 30s".</summary>
    public static string Duration(TimeSpan vSpan) => Join(" ", WithoutZeros(UnitsOf(vSpan)));

    /// <summary>
    /// Returns days, hours and minutes that are not zero: "1h 2m". While the hours are zero, adds the seconds: "2m 0s".
    /// </summary>
    public static string DurationWithLastSeconds(TimeSpan vSpan) =>
        vSpan.Hours < 1 ? Join(" ", WithSeconds(UnitsOf(vSpan))) : Join(" ", WithoutZeros(UnitsOf(vSpan)[..3]));

    /// <summary>Returns days, hours and minutes that are not zero: "5d 13h 49m".</summary>
    public static string DurationInMinutes(TimeSpan vSpan) =>
        vSpan.TotalMinutes < 1
            ? Localization.Get("text_key_minute_under")
            : Join(" ", WithoutZeros(UnitsOf(vSpan)[..3]));

    /// <summary>Returns hours and minutes that are not zero, and always the seconds: "1h2m5s", "1h0s".</summary>
    public static string DurationWithinDay(TimeSpan vSpan) => Join("", WithSeconds(UnitsOf(vSpan)[1..]));

    /// <summary>Returns all units from the largest that is not zero down to the seconds: "1d1h0m0s".</summary>
    public static string DurationFromLargestUnit(TimeSpan vSpan) => Join("", FromLargest(vSpan));

    /// <summary>Returns the largest unit that is not zero: "5d".</summary>
    public static string DurationInLargestUnit(TimeSpan vSpan) => Join("", FromLargest(vSpan).Take(1));

    /// <summary>
    /// Shows how long ago something was, in days, hours or minutes. Each of them has its own text key.
    /// </summary>
    public static void ShowAgo(
        Label? vLabel,
        TimeSpan vAge,
        string strDaysKEY,
        string strHoursKEY,
        string strMinutesKEY
    )
    {
        if (vAge.Days > 0)
            vLabel.OrNull()?.SetNumbers(strDaysKEY, vAge.Days);
        else if (vAge.Hours > 0)
            vLabel.OrNull()?.SetNumbers(strHoursKEY, vAge.Hours);
        else if (vAge.Minutes > 0)
            vLabel.OrNull()?.SetNumbers(strMinutesKEY, vAge.Minutes);
        else
            vLabel.OrNull()?.SetNumbers("text_key_minute_under", 0);
    }

    /// <summary>Shows when a player was last online.</summary>
    /// <param name="iSeconds">Seconds since then, or 0 if the player is online now.</param>
    public static void ShowLastLogin(Label? vLabel, int iSeconds)
    {
        if (iSeconds == 0)
        {
            vLabel.OrNull()?.SetFormat("text_key_Login_current");
            return;
        }

        ShowAgo(
            vLabel,
            TimeSpan.FromSeconds(iSeconds),
            "text_key_Logout_day",
            "text_key_Logout_hour",
            "text_key_Logout_minute"
        );
    }

    /// <summary>Returns the time of day, such as "18:00", at which something opens.</summary>
    /// <remarks>
    /// The time is calculated from two clocks and may be some seconds too early. So it is rounded to the nearest
    /// minute, or 18:00 could become 17:59.
    /// </remarks>
    public static string TimeOfDay(DateTime dtTime) => $"{dtTime.AddSeconds(30):HH:mm}";

    /// <summary>Returns days, hours, minutes and seconds, with the text key of each.</summary>
    private static (string Key, int Count)[] UnitsOf(TimeSpan vSpan) =>
        [
            ("text_key_days", vSpan.Days),
            ("text_key_hours", vSpan.Hours),
            ("text_key_minutes", vSpan.Minutes),
            ("text_key_seconds", vSpan.Seconds),
        ];

    private static IEnumerable<(string Key, int Count)> WithoutZeros(IEnumerable<(string Key, int Count)> vUnits) =>
        vUnits.Where(vUnit => vUnit.Count > 0);

    /// <summary>Leaves out units that are zero, but always keeps the last one, the seconds.</summary>
    private static IEnumerable<(string Key, int Count)> WithSeconds((string Key, int Count)[] vUnits) =>
        [.. WithoutZeros(vUnits[..^1]), vUnits[^1]];

    /// <summary>Leaves out units that are zero at the beginning, but always keeps the seconds.</summary>
    private static IEnumerable<(string Key, int Count)> FromLargest(TimeSpan vSpan) =>
        UnitsOf(vSpan).SkipWhile((vUnit, iUnit) => vUnit.Count <= 0 && iUnit < 3);

    private static string Join(string strGap, IEnumerable<(string Key, int Count)> vUnits) =>
        string.Join(strGap, vUnits.Select(vUnit => Localization.Format(vUnit.Key, vUnit.Count)));
}
