namespace Orvane.Game;

/// <summary>How a countdown writes the remaining time.</summary>
public enum CountdownForm
{
    /// <summary>04:09, and with hours 01:04:09.</summary>
    Clock,

    /// <summary>Only the number of seconds.</summary>
    Seconds,

    /// <summary>All units that are not zero: 2d 3h 4m 9s.</summary>
    Units,

    /// <summary>
    /// Like <see cref="Units"/>, but seconds only appear while the hours are zero: 2d 3h 4m, later 4m 9s.
    /// </summary>
    UnitsToLastHour,

    /// <summary>Days, hours and minutes without seconds: 2d 3h 4m. During the last minute: &lt;1m.</summary>
    Minutes,
}

/// <summary>A part of the remaining time, as a number in a text.</summary>
public enum TimeValue
{
    Days,
    Hours,
    Minutes,
    Seconds,

    /// <summary>All minutes that are left, including those of the hours and days.</summary>
    AllMinutes,
}

/// <summary>Shows a countdown on the label of its object.</summary>
public sealed class CountdownLabel : Component
{
    // Null while no countdown runs.
    private Func<double>? m_secondsLeft;

    // What the label shows now. The text is created again only when one of them changes.
    private long m_lShownSeconds;
    private string? m_strShownLanguage;

    public CountdownForm Form { get; set; }

    /// <summary>
    /// Text key with the time as "{0}", such as "{0} left". If it is empty, the label shows only the time.
    /// </summary>
    [TextKey]
    public string? Key { get; set; }

    /// <summary>
    /// Numbers that replace "{0}", "{1}" and so on in the text of <see cref="Key"/>. If it is empty, "{0}" is the time.
    /// </summary>
    public TimeValue[] Values { get; set; } = [];

    /// <summary>
    /// Runs once when the countdown reaches zero. If the label is hidden then, runs when it is shown again.
    /// </summary>
    public List<Callback> Finished { get; } = [];

    public bool IsRunning => m_secondsLeft != null;

    /// <summary>Counts down to a date of the service's clock.</summary>
    public void RunUntil(DateTime dtEnd) => Run(() => (dtEnd - Account.GetServerDateNow()).TotalSeconds);

    /// <summary>
    /// Counts down for a number of seconds. They are seconds of the service's clock, which a pause does not stop.
    /// </summary>
    public void RunFor(double dSeconds)
    {
        var dEnd = Account.a_dServerSeconds + dSeconds;
        Run(() => dEnd - Account.a_dServerSeconds);
    }

    /// <summary>Counts down by any other clock. The function is called in every frame.</summary>
    public void Run(Func<double> secondsLeft)
    {
        m_secondsLeft = secondsLeft;
        m_lShownSeconds = 0;
        m_strShownLanguage = null;
        UpdateText(secondsLeft());
    }

    /// <summary>Stops the countdown. The label keeps its text.</summary>
    public void Stop() => m_secondsLeft = null;

    /// <summary>Updates the text, and ends the countdown at zero.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_secondsLeft == null)
            return;

        var dLeft = m_secondsLeft();
        UpdateText(dLeft);
        if (dLeft <= 0)
        {
            Stop();
            Finished.Run();
        }
    }

    /// <summary>Shows the remaining time, if that changes the text.</summary>
    private void UpdateText(double dLeft)
    {
        // Rounded up, so that the label shows zero only when the time is over. An error of a millisecond must not add a
        // whole second.
        const double dTolerance = 0.001;
        var lSeconds = (long)Math.Ceiling(Math.Max(0, dLeft) - dTolerance);
        if (Form == CountdownForm.Minutes)
            lSeconds -= lSeconds % TimeSpan.SecondsPerMinute;

        if (lSeconds == m_lShownSeconds && Localization.Language == m_strShownLanguage)
            return;

        m_lShownSeconds = lSeconds;
        m_strShownLanguage = Localization.Language;
        Show(Owner.Get<Label>(), TimeSpan.FromSeconds(lSeconds));
    }

    /// <summary>Shows the remaining time in the text of <see cref="Key"/>, or alone if there is no key.</summary>
    private void Show(Label? vLabel, TimeSpan vLeft)
    {
        if (string.IsNullOrEmpty(Key))
        {
            vLabel.OrNull()?.Text = FormatTime(vLeft);
            return;
        }

        object[] vValues =
            Values.Length == 0 ? [FormatTime(vLeft)] : [.. Values.Select(eValue => GetValue(eValue, vLeft))];
        vLabel.OrNull()?.SetFormat(Key, vValues);
    }

    private string FormatTime(TimeSpan vLeft) =>
        Form switch
        {
            CountdownForm.Seconds => FieldText.Format((long)vLeft.TotalSeconds),
            CountdownForm.Units => TextFormatter.Duration(vLeft),
            CountdownForm.UnitsToLastHour => TextFormatter.DurationWithLastSeconds(vLeft),
            CountdownForm.Minutes => TextFormatter.DurationInMinutes(vLeft),
            _ => FormatClock(vLeft),
        };

    private static string FormatClock(TimeSpan vLeft)
    {
        if (vLeft.TotalHours < 1)
            return Localization.Format("text_key_ui_playtime_value", vLeft.Minutes, vLeft.Seconds);

        var lHours = (long)vLeft.TotalHours;
        return Localization.Format("text_key_ui_playtime2_value", lHours, vLeft.Minutes, vLeft.Seconds);
    }

    private static object GetValue(TimeValue eValue, TimeSpan vLeft) =>
        eValue switch
        {
            TimeValue.Days => vLeft.Days,
            TimeValue.Hours => vLeft.Hours,
            TimeValue.Minutes => vLeft.Minutes,
            TimeValue.AllMinutes => (int)vLeft.TotalMinutes,
            _ => vLeft.Seconds,
        };
}
