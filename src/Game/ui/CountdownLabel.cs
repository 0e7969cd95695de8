namespace Orvane.Game;

public enum CountdownForm
{
    /// <summary>04:09, and from an hour on 01:04:09.</summary>
    Clock,

    /// <summary>The bare number of seconds.</summary>
    Seconds,

    /// <summary>All units that are not zero: 2d 3h 4m 9s.</summary>
    Units,

    /// <summary>The same, with the seconds in the last hour only: 2d 3h 4m, 4m 9s.</summary>
    UnitsToLastHour,

    /// <summary>Days, hours and whole minutes: 2d 3h 4m. The last minute is told in words.</summary>
    Minutes,
}

/// <summary>What is left of a time in a unit, beside the larger ones.</summary>
public enum TimeValue
{
    Days,
    Hours,
    Minutes,
    Seconds,

    /// <summary>With those of the hours and days.</summary>
    AllMinutes,
}

/// <summary>
/// Counts down to zero on the label of its object, and makes a new text only when it reads otherwise.
/// </summary>
public sealed class CountdownLabel : Component
{
    private Func<double>? m_secondsLeft;
    private (long Seconds, string? Language) m_vShown;

    public CountdownForm Form { get; set; }

    /// <summary>A format that takes the time as its one value, such as "{0} left"; empty for the time alone.</summary>
    [TextKey]
    public string? Key { get; set; }

    /// <summary>Numbers that <see cref="Key"/> takes in place of the time.</summary>
    public TimeValue[] Values { get; set; } = [];

    /// <summary>Run once when zero is reached, or when the label is next shown after that.</summary>
    public List<Callback> Finished { get; } = [];

    public bool IsRunning => m_secondsLeft != null;

    /// <summary>To a date of the service's clock.</summary>
    public void RunUntil(DateTime dtEnd) => Run(() => (dtEnd - Account.GetServerDateNow()).TotalSeconds);

    /// <summary>For so many seconds of the service's clock, whatever the time scale.</summary>
    public void RunFor(double dSeconds)
    {
        var dEnd = Account.a_dServerSeconds + dSeconds;
        Run(() => dEnd - Account.a_dServerSeconds);
    }

    /// <summary>By any other clock, which is asked in every frame.</summary>
    public void Run(Func<double> secondsLeft)
    {
        (m_secondsLeft, m_vShown) = (secondsLeft, default);
        Write(secondsLeft());
    }

    /// <summary>Leaves the label as it is, for the caller to write on.</summary>
    public void Stop() => m_secondsLeft = null;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_secondsLeft?.Invoke() is not { } dLeft)
            return;

        Write(dLeft);
        if (dLeft <= 0)
        {
            Stop();
            Finished.Run();
        }
    }

    private void Write(double dLeft)
    {
        // Rounded up, so that zero is seen only when the time is over.
        var lSeconds = (long)Math.Ceiling(Math.Max(0, dLeft) - 0.001);
        if (Form == CountdownForm.Minutes)
            lSeconds -= lSeconds % TimeSpan.SecondsPerMinute;

        if (m_vShown == (lSeconds, Localization.Language))
            return;

        m_vShown = (lSeconds, Localization.Language);
        Show(Owner.Get<Label>(), TimeSpan.FromSeconds(lSeconds));
    }

    private void Show(Label? vLabel, TimeSpan vLeft)
    {
        if (string.IsNullOrEmpty(Key))
        {
            vLabel.OrNull()?.Text = Word(vLeft);
        }
        else
        {
            vLabel
                .OrNull()
                ?.SetFormat(
                    Key,
                    Values.Length == 0 ? [Word(vLeft)] : [.. Values.Select(eValue => ValueOf(eValue, vLeft))]
                );
        }
    }

    private string Word(TimeSpan vLeft) =>
        Form switch
        {
            CountdownForm.Seconds => FieldText.Format((long)vLeft.TotalSeconds),
            CountdownForm.Units => TextFormatter.Span(vLeft),
            CountdownForm.UnitsToLastHour => TextFormatter.SpanToLastHour(vLeft),
            CountdownForm.Minutes => TextFormatter.SpanToMinutes(vLeft),
            _ when vLeft.TotalHours < 1 => Localization.Format(
                "text_key_ui_playtime_value",
                vLeft.Minutes,
                vLeft.Seconds
            ),
            _ => Localization.Format(
                "text_key_ui_playtime2_value",
                (long)vLeft.TotalHours,
                vLeft.Minutes,
                vLeft.Seconds
            ),
        };

    private static object ValueOf(TimeValue eValue, TimeSpan vLeft) =>
        eValue switch
        {
            TimeValue.Days => vLeft.Days,
            TimeValue.Hours => vLeft.Hours,
            TimeValue.Minutes => vLeft.Minutes,
            TimeValue.AllMinutes => (int)vLeft.TotalMinutes,
            _ => vLeft.Seconds,
        };
}
