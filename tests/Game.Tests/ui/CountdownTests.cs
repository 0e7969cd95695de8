namespace Orvane.Game.Tests;

/// <summary>Tests labels that show how much time is left. Their layout says in which form.</summary>
public sealed class CountdownTests : IDisposable
{
    private readonly ScreenClient client = new();

    public void Dispose() => client.Dispose();

    /// <summary>The remaining time is given as days.hours:minutes:seconds.</summary>
    [Theory]
    [InlineData("form='clock'", "00:04:09", "04:09")]
    [InlineData("form='clock'", "1.01:04:09", "25:04:09")]
    [InlineData("form='seconds'", "00:00:04.2", "5")] // Seconds are rounded up.
    // Units that are 0 are left out.
    [InlineData("form='units' key='text_key_remain_time'", "1.00:00:30", "1d 30s left")]
    // This form shows seconds only in the last hour, but then always.
    [InlineData("form='unitsToLastHour'", "01:02:05", "1h 2m")]
    [InlineData("form='unitsToLastHour'", "00:02:00", "2m 0s")]
    [InlineData("form='minutes' key='text_key_remain_time'", "2.03:05:59", "2d 3h 5m left")]
    [InlineData("form='minutes'", "00:00:59", "<1m")]
    public void A_countdown_shows_the_remaining_time_in_the_form_of_its_layout(
        string layout,
        string remainingTime,
        string text
    )
    {
        CreateCountdown(layout).RunFor(TimeSpan.Parse(remainingTime).TotalSeconds);

        Assert.Equal(text, client.TextOf("time"));
    }

    [Theory]
    // This text has no place for the hour.
    [InlineData("minutes seconds", "text_key_ui_ranking_refresh_time_format", "01:02:05", "Updates in 2m 5s")]
    [InlineData(
        "hours minutes seconds",
        "text_key_ui_ranking_refresh_time_format2",
        "1.01:01:01",
        "Updates in 1h 1m 1s"
    )]
    // The time has been over for three seconds. This text leaves out the hours if they are 0.
    [InlineData("hours minutes seconds", "text_key_ui_ranking_refresh_time_format3", "-00:00:03", "Updates in 0m 0s")]
    [InlineData("days hours minutes", "text_key_ui_format_weekly_reward_time", "5.12:29:59", "Rewards in 5d 12h 29m")]
    // Here, the hour counts as 60 minutes.
    [InlineData("allMinutes seconds", "text_key_format_exit_timer", "01:02:05", "62m 5s left")]
    public void A_countdown_puts_the_values_that_its_layout_names_into_a_text(
        string values,
        string textKey,
        string remainingTime,
        string text
    )
    {
        var countdown = CreateCountdown($"values='{values}' key='{textKey}'");

        countdown.RunFor(TimeSpan.Parse(remainingTime).TotalSeconds);

        Assert.Equal(text, client.TextOf("time"));
    }

    [Fact]
    public void A_countdown_reports_its_end_once()
    {
        var countdown = CreateCountdown("");
        countdown.Finished.Add(client.CallbackNamed("over"));

        countdown.RunFor(3);
        client.Wait(2.9f);
        Assert.Empty(client.CallbacksThatRan);

        client.Wait(1);
        Assert.Equal(["over"], client.CallbacksThatRan);
    }

    /// <summary>Each new text is garbage later. In every frame, this would make the game stutter.</summary>
    [Fact]
    public void A_countdown_creates_a_new_text_only_once_a_second()
    {
        var countdown = CreateCountdown("");
        var label = countdown.Owner.Get<Label>()!;
        countdown.RunFor(3);

        // Two equal texts count twice if they are different objects.
        var texts = new HashSet<string>(ReferenceEqualityComparer.Instance);
        for (int frame = 0; frame < 240; frame++)
        {
            texts.Add(label.Text);
            client.Step();
        }

        Assert.Equal(["00:03", "00:02", "00:01", "00:00"], texts);
    }

    [Fact]
    public void A_countdown_allocates_nothing_while_its_text_stays_the_same()
    {
        CreateCountdown("values='minutes seconds' key='text_key_format_exit_timer'").RunFor(3600);

        // These frames are so short that no second ends in them.
        Assert.Equal(0, client.BytesAllocatedInFrames(secondsPerFrame: 0.001f));
    }

    /// <param name="attributes">Attributes of the countdown in the layout.</param>
    private CountdownLabel CreateCountdown(string attributes) =>
        client
            .CreateFromLayout(
                $"""<label name="time"><CountdownLabel {attributes} /></label>""",
                client.Screen.a_vRootUI
            )
            .Get<CountdownLabel>()!;
}
