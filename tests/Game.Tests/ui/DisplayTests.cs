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
    [InlineData(-2_000_000, "-2,000,000")]
    public void Amounts_from_a_million_on_are_shortened(long value, string text)
    {
        game.Screen.ResetWealthK(label, value);
        Assert.Equal(text, label.Text);

        // This method is for amounts beside an icon.
        game.Screen.ResetWealthXK(label, value);
        Assert.Equal(text, label.Text);
    }

    /// <summary>Floating-point numbers cannot store these numbers exactly.</summary>
    [Theory]
    [InlineData(16_777_217, 9_007_199_254_740_993)]
    [InlineData(5_000_000_003, 5_000_000_001)]
    public void A_number_that_counts_to_a_new_value_never_turns_back_and_ends_exactly_there(long start, long end)
    {
        var shownNumbers = CountOnLabel(start, end, seconds: 1);

        Assert.Equal(end, shownNumbers[^1]);

        // All numbers must be sorted.
        var inDirection = start < end ? shownNumbers.Order() : shownNumbers.OrderDescending();
        Assert.Equal(inDirection, shownNumbers);
    }

    [Fact]
    public void A_number_that_counts_for_no_time_changes_at_once() =>
        Assert.Equal([7], CountOnLabel(start: 0, end: 7, seconds: 0).Distinct());

    [Theory]
    [InlineData(3_725, "1h2m5s")]
    [InlineData(59, "59s")]
    [InlineData(3_600, "1h0s")]
    [InlineData(90_000, "1h0s")] // Whole days are left out.
    [InlineData(0, "0s")]
    public void Notices_show_durations_within_a_day(int seconds, string text) =>
        Assert.Equal(text, KQ_UIBase.GetTimeToFormat(seconds));

    [Theory]
    [InlineData(3_725, "1h2m5s")]
    [InlineData(59, "59s")]
    [InlineData(3_600, "1h0m0s")]
    [InlineData(93_900, "1d2h5m0s")]
    [InlineData(0, "No champion yet")]
    public void The_hall_of_honour_shows_for_how_long_somebody_has_been_champion(int seconds, string text) =>
        Assert.Equal(text, KQ_HallOfHonorItemCtrl.WordReign(seconds));

    [Fact]
    public void A_chat_message_with_a_later_time_than_now_is_new()
    {
        var now = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow();

        // Its age is zero, and never negative.
        Assert.Equal(TimeSpan.Zero, KQ_ChatInfo.AgeOf(now.AddHours(5)));
    }

    [Theory]
    [InlineData(3_12_15_07, new[] { 3, 12, 15, 7 })]
    [InlineData(0, new[] { 0, 0, 0, 0 })]
    public void The_code_of_a_link_consists_of_a_digit_and_three_pairs(int code, int[] parts) =>
        Assert.Equal(parts, KQ_UIBase.GetWebLinkData(code).Values);

    [Theory]
    [InlineData(new[] { false, false, true }, true)]
    [InlineData(new[] { true, true, false }, false)]
    [InlineData(new[] { true, true }, false)] // The list is too short.
    [InlineData(new[] { true, true, true, true }, false)] // The list is too long.
    public void A_screen_decides_for_each_type_of_unit_whether_it_has_a_health_bar(bool[] settings, bool hasHealthBar)
    {
        // The list has an entry for each of the three types of units.
        game.Screen.m_useDynamicGauge = settings;

        // Heroes are the third type.
        Assert.Equal(hasHealthBar, game.Screen.useDynamicGauge(KQ_UnitType.Char));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_menu_can_be_hidden_to_see_the_whole_scene(bool isChatOpen)
    {
        var menu = new SceneObject("menu");
        var wholeScene = new SceneObject("view");
        var chat = new SceneObject("chat");

        // The screen hides all objects of the list, in which a layout can leave a place empty. Instead, it shows the
        // view of the whole scene.
        game.Screen.m_vHideMenu = [menu, null];
        game.Screen.m_vHideCamera = wholeScene;
        game.Screen.a_vChattingCTRL = chat.Add<Chat>();
        chat.SetActive(isChatOpen);

        game.Screen.HideMenu(bHide: true);
        Assert.False(menu.Active);
        Assert.False(chat.Active);
        Assert.True(wholeScene.Active);

        // The chat appears again only if it was open before.
        game.Screen.HideMenu(bHide: false);
        Assert.True(menu.Active);
        Assert.Equal(isChatOpen, chat.Active);
        Assert.False(wholeScene.Active);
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

    private sealed class Chat : KQ_ChatCtrl
    {
        protected override void Initialize() { }
    }
}
