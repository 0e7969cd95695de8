namespace Orvane.Game.Tests;

public sealed class MessageBoxTests : IDisposable
{
    private static readonly string[] Captions = ["text_key_ui_yes", "text_key_ui_no", "text_key_ui_cancel"];

    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(KQ_MBType.OneButton, "Yes", "0")]
    [InlineData(KQ_MBType.TwoButton, "Yes", "0")]
    [InlineData(KQ_MBType.TwoButton, "No", "1")]
    [InlineData(KQ_MBType.ThreeButton, "Yes", "0")]
    [InlineData(KQ_MBType.ThreeButton, "No", "1")]
    [InlineData(KQ_MBType.ThreeButton, "Cancel", "2")]
    public void A_button_runs_only_its_own_callbacks_and_resumes_play(KQ_MBType kind, string caption, string list)
    {
        var answer = Open(kind).AwaitAnswer();
        Assert.False(KQ_UIBase.a_bCanPlay);

        game.Tap(caption);

        Assert.Equal([list, $"after {list}"], game.Ran);
        Assert.Equal((CoroutineState.Finished, 0, true), (answer.State, game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Theory]
    [InlineData(KQ_MBType.OneButton, true, "1")]
    [InlineData(KQ_MBType.TwoButton, true, "2")]
    [InlineData(KQ_MBType.TwoButton, false, "2")]
    [InlineData(KQ_MBType.ThreeButton, false, "3")]
    [InlineData(KQ_MBType.NoneButton, true, null)]
    public void A_message_box_closed_without_an_answer_runs_only_its_dismiss_callbacks(
        KQ_MBType kind,
        bool byBack,
        string? list
    )
    {
        var answer = Open(kind).AwaitAnswer();

        if (byBack)
            game.Back();
        else
            Scenes.Load("elsewhere");

        Assert.Equal(list == null ? [] : [list, $"after {list}"], game.Ran);
        Assert.Equal((true, 0, true), (answer.Failed, game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Fact]
    public void Enter_clicks_the_first_button_and_the_arrow_keys_reach_the_others()
    {
        Open(KQ_MBType.TwoButton);
        game.Press(Key.Enter);
        Open(KQ_MBType.ThreeButton);
        game.Wait(0.5f);
        game.Press(Key.Left);
        game.Press(Key.Enter);

        Assert.Equal(["0", "after 0", "1", "after 1"], game.Ran);
    }

    [Fact]
    public void Two_fingers_on_two_buttons_give_one_answer()
    {
        Open(KQ_MBType.TwoButton);
        Vector2[] spots = [game.Widget("Yes").Position.AsVector2(), game.Widget("No").Position.AsVector2()];
        game.Feed.TouchDown(spots[0], finger: 1);
        game.Feed.TouchDown(spots[1], finger: 2);
        game.Step();
        game.Feed.TouchUp(spots[0], finger: 1);
        game.Feed.TouchUp(spots[1], finger: 2);
        game.Step(2);

        Assert.Equal(["0", "after 0"], game.Ran);
    }

    [Theory]
    [InlineData(KQ_MBType.OneButton, 1, true)]
    [InlineData(KQ_MBType.OneButton, 0, false)]
    [InlineData(KQ_MBType.TwoButton, 1, false)]
    public void Only_one_button_boxes_close_automatically_and_only_while_time_runs(
        KQ_MBType kind,
        float timeScale,
        bool answersItself
    )
    {
        Time.Scale = timeScale;
        Open(kind, timer: true);
        Time.Scale = 1;
        Assert.Equal(!answersItself, game.CanTap("Yes"));

        game.Wait(3);

        Assert.Equal(answersItself ? ["0", "after 0"] : [], game.Ran);
    }

    [Fact]
    public void A_click_anywhere_closes_a_message_that_would_close_by_itself()
    {
        game.Screen.ShowBriefMessage("Three gold");
        game.Wait(0.5f);
        game.TapAt(new Vector2(500, -250));
        game.Step();
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void The_not_ready_message_has_its_own_speaker_and_closes_by_itself()
    {
        game.Screen.IsYetReady();
        game.Settle();
        Assert.NotNull(game.Find("smith"));
        Assert.Null(game.Find("herald"));

        game.Wait(3);
        Assert.Equal((0, true), (game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Fact]
    public void A_long_message_does_not_overlap_the_checkbox_or_the_buttons()
    {
        var text = string.Join(' ', Enumerable.Repeat("stones and gold", 20));
        var box = game.Screen.MessageBox(KQ_MBType.TwoButton, text, Captions)!.Get<KQ_MessageBoxCtrl>()!;
        box.EnableDoNotSeeAgain(3);
        game.Settle();

        Rect Place(string name) => game.Widget(name).Get<Widget>()!.ScreenBounds;
        Assert.True(Place("message").Max.Y < Place("board").Max.Y);
        Assert.True(Place("message").Y >= Place("skipArena").Max.Y);
        Assert.True(Place("skipArena").Y >= Place("confirm").Max.Y);
    }

    [Theory]
    [InlineData(KQ_MBType.OneButton)]
    [InlineData(KQ_MBType.TwoButton)]
    [InlineData(KQ_MBType.ThreeButton)]
    public void A_message_in_a_fight_ignores_attacks_and_closes_with_Enter(KQ_MBType kind)
    {
        game.RequireReactionTime();
        MisclickGuard.SetFighting(true);
        Open(kind);

        foreach (var attackKey in (Key[])[Key.Space, Key.J, Key.PadSouth, Key.PadEast])
            game.Press(attackKey);
        Assert.Equal(1, game.Popups);

        game.Press(Key.Enter);
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void The_Do_not_ask_again_setting_survives_a_restart()
    {
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain(3);
        game.Step();
        game.Tap("skipArena");

        using var restarted = new GameClient(game.DataFolder);
        Assert.True(KQ_ResMGR.a_inst.a_bArenaDoNotSeeAgain);
    }

    [Fact]
    public void Do_not_ask_again_for_reinforcement_is_saved_per_cost_type()
    {
        var options = KQ_ResMGR.a_inst;
        (options.a_btReinforce_Normal, options.a_btReinforce_Premium, options.a_btReinforce_Back) = (0, 0, 0);
        options.SaveLocalConfig(93);
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain((int)KQ_ReinforceCostType.premium);
        game.WaitAndTap("skipPremium");

        using var restarted = new GameClient(game.DataFolder);
        options = KQ_ResMGR.a_inst;
        Assert.Equal(
            [0, 1, 0],
            [options.a_btReinforce_Normal, options.a_btReinforce_Premium, options.a_btReinforce_Back]
        );
    }

    [Fact]
    public void Dismissing_the_sign_out_question_does_not_sign_out()
    {
        new SceneObject("button").Add<KQ_GameObjCtrl>().Signout();
        game.Settle();
        game.Back();
        game.Wait(1);

        Assert.Equal(("menu", 0, false), (Scenes.Current, game.Popups, KQ_ResMGR.a_inst.a_bIsSwitching));
    }

    private KQ_MessageBoxCtrl Open(KQ_MBType kind, bool timer = false)
    {
        var lists = Enumerable
            .Range(0, 4)
            .Select(i => new[] { game.Note($"{i}"), null, game.Note($"after {i}") })
            .ToArray();
        var box = game.Screen.MessageBox(kind, "Well?", Captions, lists, timer)!;
        game.Settle();
        return box.Get<KQ_MessageBoxCtrl>()!;
    }
}
