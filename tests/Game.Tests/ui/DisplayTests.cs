namespace Orvane.Game.Tests;

/// <summary>Tests how screens show amounts, durations and other values, and how they hide their menu.</summary>
public sealed class DisplayTests : IDisposable
{
    private readonly ScreenClient game = new();
    private readonly Label label = new SceneObject("label").Add<Label>();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_000_000, "1,000K")]
    [InlineData(5_001_234_567, "5,001,234K")]
    [InlineData(-2_000_000, "-2,000,000")] // Negative amounts are never shortened.
    public void Amounts_from_a_million_on_are_shortened(long value, string text)
    {
        game.Screen.ResetWealthK(label, value);
        Assert.Equal(text, label.Text);

        // Amounts beside an icon have their own method, which must do the same.
        game.Screen.ResetWealthXK(label, value);
        Assert.Equal(text, label.Text);
    }

    /// <summary>These numbers are so large that floating-point numbers would round them.</summary>
    [Theory]
    [InlineData(16_777_217, 9_007_199_254_740_993)]
    [InlineData(5_000_000_003, 5_000_000_001)]
    public void A_number_that_counts_to_a_new_value_never_turns_back_and_ends_exactly_there(long start, long end)
    {
        var shownNumbers = CountOnLabel(start, end, seconds: 1);

        Assert.Equal(end, shownNumbers[^1]);

        // The number either only grows, or only shrinks.
        var inDirection = start < end ? shownNumbers.Order() : shownNumbers.OrderDescending();
        Assert.Equal(inDirection, shownNumbers);
    }

    [Fact]
    public void A_number_that_counts_for_no_time_changes_at_once() =>
        Assert.Equal([7], CountOnLabel(start: 0, end: 7, seconds: 0).Distinct());

    /// <summary>
    /// Notices announce only events within the next hours, so they need no days. Hours and minutes are left out if they
    /// are 0.
    /// </summary>
    [Theory]
    [InlineData("1:02:05", "1h2m5s")]
    [InlineData("0:00:59", "59s")]
    [InlineData("0:05:00", "5m0s")]
    [InlineData("0:00:00", "0s")]
    [InlineData("1.01:00:00", "1h0s")] // This is one day and one hour.
    public void Notices_show_a_duration_without_its_days(string duration, string text) =>
        Assert.Equal(text, KQ_UIBase.GetTimeToFormat((int)TimeSpan.Parse(duration).TotalSeconds));

    [Theory]
    [InlineData("1:02:05", "1h2m5s")]
    [InlineData("0:00:59", "59s")]
    [InlineData("1:00:00", "1h0m0s")]
    [InlineData("1.02:05:00", "1d2h5m0s")] // This is one day, two hours and five minutes.
    [InlineData("0:00:00", "No record yet")]
    public void The_hall_of_honour_shows_for_how_long_somebody_has_been_champion(string duration, string text) =>
        Assert.Equal(text, KQ_HallOfHonorItemCtrl.WordReign((int)TimeSpan.Parse(duration).TotalSeconds));

    [Theory]
    [InlineData(0, "0s")]
    [InlineData(120, "2m 0s")]
    [InlineData(3600, "1h 0m 0s")]
    public void The_clock_of_the_training_also_shows_zero_seconds(int seconds, string text) =>
        Assert.Equal(text, KQ_MiniGameCtrl.PlayTimeText(seconds));

    /// <summary>A message can seem to come from the future if a clock was wrong when it was written.</summary>
    [Fact]
    public void The_age_of_a_chat_message_is_never_negative()
    {
        var now = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow();

        Assert.Equal(TimeSpan.Zero, KQ_ChatInfo.AgeOf(now.AddHours(5)));
    }

    /// <summary>
    /// Advertisements can lead to a set in the item book. The code in their link has one digit for the category, and
    /// two digits each for the group, the set and the class.
    /// </summary>
    [Theory]
    [InlineData(3_12_15_07, 3, 12, 15, 7)]
    [InlineData(0, 0, 0, 0, 0)]
    public void The_link_of_an_advertisement_contains_the_place_of_a_set_in_the_item_book(
        int code,
        int category,
        int group,
        int set,
        int heroClass
    ) => Assert.Equal([category, group, set, heroClass], KQ_UIBase.GetWebLinkData(code).Values);

    /// <summary>A screen has one setting for each type of unit. The third one is for heroes.</summary>
    [Theory]
    [InlineData(new[] { false, false, true }, true)]
    [InlineData(new[] { true, true, false }, false)]
    public void A_screen_decides_whether_heroes_have_a_health_bar(bool[] settings, bool hasHealthBar)
    {
        game.Screen.m_useDynamicGauge = settings;

        Assert.Equal(hasHealthBar, game.Screen.useDynamicGauge(KQ_UnitType.Char));
    }

    [Theory]
    [InlineData(new[] { true, true })]
    [InlineData(new[] { true, true, true, true })]
    public void Heroes_have_no_health_bar_if_the_screen_has_too_few_or_too_many_settings(bool[] settings)
    {
        game.Screen.m_useDynamicGauge = settings;

        Assert.False(game.Screen.useDynamicGauge(KQ_UnitType.Char));
    }

    [Fact]
    public void The_menu_can_be_hidden_to_see_the_whole_scene()
    {
        var menu = new SceneObject("menu");
        var viewOfWholeScene = new SceneObject("view");

        // The layout names what disappears with the menu, and what appears instead. It can leave an entry empty.
        game.Screen.m_vHideMenu = [menu, null];
        game.Screen.m_vHideCamera = viewOfWholeScene;

        game.Screen.HideMenu(bHide: true);
        Assert.False(menu.Active);
        Assert.True(viewOfWholeScene.Active);

        game.Screen.HideMenu(bHide: false);
        Assert.True(menu.Active);
        Assert.False(viewOfWholeScene.Active);
    }

    /// <summary>Lets the label count, and returns the numbers that it has shown.</summary>
    private List<long> CountOnLabel(long start, long end, float seconds)
    {
        const string NumberAlone = "text_key_ui_format_val";
        var counting = game.Screen.Start(
            game.Screen.OnRealtimeChangeLabelValue(label, NumberAlone, start, end, seconds)
        );
        var shownNumbers = new List<long> { long.Parse(label.Text) };
        while (!counting.IsDone)
        {
            game.Step();
            shownNumbers.Add(long.Parse(label.Text));
        }

        return shownNumbers;
    }
}
