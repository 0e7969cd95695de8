namespace Orvane.Game.Tests;

public sealed class DisplayTests : IDisposable
{
    private readonly ScreenClient game = new();
    private readonly Label label = new SceneObject("label").Add<Label>();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(999_999, "999,999", "999,999")]
    [InlineData(1_000_000, "1,000K", "1,000K")]
    [InlineData(5_001_234_567, "5,001,234K", "5,001,234K")]
    [InlineData(-2_000_000, "-2,000,000", "-2,000,000")]
    public void Amounts_are_shortened_from_one_million(long value, string amount, string count)
    {
        game.Screen.ResetWealthK(label, value);
        Assert.Equal(amount, label.Text);
        game.Screen.ResetWealthXK(label, value);
        Assert.Equal(count, label.Text);
    }

    [Theory]
    [InlineData(16_777_217, 9_007_199_254_740_993, 1)]
    [InlineData(5_000_000_003, 5_000_000_001, 1)]
    [InlineData(0, 7, 0)]
    public void A_counting_label_moves_in_one_direction_and_ends_on_the_exact_value(
        long start,
        long goal,
        float seconds
    )
    {
        var counting = game.Screen.Start(
            game.Screen.OnRealtimeChangeLabelValue(label, "text_key_ui_format_val", start, goal, seconds)
        );
        var shown = new List<long> { start, long.Parse(label.Text) };
        while (!counting.IsDone)
        {
            game.Step();
            shown.Add(long.Parse(label.Text));
        }

        Assert.Equal(goal, shown[^1]);
        Assert.Equal(start < goal ? shown.Order() : shown.OrderDescending(), shown);
    }

    [Theory]
    [InlineData(3_725, "1h2m5s", "1h2m5s")]
    [InlineData(59, "59s", "59s")]
    [InlineData(3_600, "1h0s", "1h0m0s")]
    [InlineData(90_000, "1h0s", "1d1h0m0s")]
    [InlineData(93_900, "2h5m0s", "1d2h5m0s")]
    [InlineData(0, "0s", "No champion yet")]
    public void Notices_and_the_hall_of_honour_format_times_with_different_units(
        int seconds,
        string notice,
        string reign
    ) => Assert.Equal((notice, reign), (KQ_UIBase.GetTimeToFormat(seconds), KQ_HallOfHonorItemCtrl.WordReign(seconds)));

    [Fact]
    public void Chat_lines_dated_in_the_future_have_an_age_of_zero() =>
        Assert.Equal(
            TimeSpan.Zero,
            KQ_ChatInfo.AgeOf(KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow().AddHours(5))
        );

    [Theory]
    [InlineData(3121507, new[] { 3, 12, 15, 7 })]
    [InlineData(0, new[] { 0, 0, 0, 0 })]
    public void A_link_code_splits_into_a_digit_and_three_pairs(int code, int[] parts) =>
        Assert.Equal(parts, KQ_UIBase.GetWebLinkData(code).Values);

    [Theory]
    [InlineData(new[] { false, false, true }, true)]
    [InlineData(new[] { true, true }, false)]
    [InlineData(new[] { true, true, true, true }, false)]
    public void Overhead_gauges_need_a_switch_for_their_unit_type_in_a_list_of_the_right_length(
        bool[] switches,
        bool used
    )
    {
        game.Screen.m_useDynamicGauge = switches;
        Assert.Equal(used, game.Screen.useDynamicGauge(KQ_UnitType.Char));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Hiding_the_menu_shows_the_full_view_and_later_restores_the_chat_only_if_it_was_open(bool chatOpen)
    {
        SceneObject menu = new("menu"),
            view = new("view"),
            chat = new("chat");
        (game.Screen.m_vHideMenu, game.Screen.m_vHideCamera, game.Screen.a_vChattingCTRL) = (
            [menu, null],
            view,
            chat.Add<Chat>()
        );
        chat.SetActive(chatOpen);

        game.Screen.HideMenu(true);
        Assert.Equal((false, true, false), (menu.Active, view.Active, chat.Active));
        game.Screen.HideMenu(false);
        Assert.Equal((true, false, chatOpen), (menu.Active, view.Active, chat.Active));
    }

    private sealed class Chat : KQ_ChatCtrl
    {
        protected override void Initialize() { }
    }
}
