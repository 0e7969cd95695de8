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
    public void A_button_runs_only_its_own_list_and_lets_play_go_on(KQ_MBType kind, string caption, string list)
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
    public void An_unanswered_box_runs_only_its_dismiss_list_and_fails_its_waiter(KQ_MBType kind, bool byBack, string? list)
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
    public void Enter_takes_the_first_button_and_the_focus_frame_reaches_the_others()
    {
        Open(KQ_MBType.TwoButton);
        game.Press(Key.Enter);
        Open(KQ_MBType.ThreeButton);
        game.Pass(0.5f);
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
    public void Only_a_one_button_box_answers_itself_and_only_while_time_runs(KQ_MBType kind, float timeScale, bool answersItself)
    {
        Time.Scale = timeScale;
        Open(kind, timer: true);
        Time.Scale = 1;
        Assert.Equal(!answersItself, game.CanTap("Yes"));

        game.Pass(3);

        Assert.Equal(answersItself ? ["0", "after 0"] : [], game.Ran);
    }

    [Fact]
    public void A_click_anywhere_sends_away_a_box_that_would_close_by_itself()
    {
        game.Screen.ShowBriefMessage("Three gold");
        game.Pass(0.5f);
        game.TapAt(new Vector2(500, -250));
        game.Step();
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void The_not_ready_box_has_its_own_speaker_and_closes_by_itself()
    {
        game.Screen.IsYetReady();
        game.Settle();
        Assert.NotNull(game.Seek("smith"));
        Assert.Null(game.Seek("herald"));

        game.Pass(3);
        Assert.Equal((0, true), (game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Fact]
    public void A_long_message_stays_clear_of_the_tick_and_the_buttons()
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
    [InlineData(60)]
    [InlineData(-60)]
    public void A_question_opens_with_its_yes_away_from_the_hand_that_clicks_on(int besides)
    {
        var hand = new Hand(game, "mouse", new Vector2(96 + besides, -64));
        hand.Press();
        Open(KQ_MBType.TwoButton);
        hand.StrikeOn(2, 4);
        Assert.True(game.CanTap("confirm"));
    }

    /// <summary>The same box asks for prices, where a stroke that goes on must not pay again.</summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void Who_has_only_just_paid_is_heard_at_once_by_a_question_that_costs_nothing(string way)
    {
        game.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(game, way);
        var onFree = new Callback(game.Screen, nameof(KQ_UIBase.CloseQuitMsgUI));
        foreach (var (onYes, isFree) in new (Callback?[], bool)[]
                 {
                     ([onFree], true), ([null], true), ([], true), ([game.Note("pays")], false), ([onFree, game.Note("pays")], false),
                 })
        {
            hand.Press();
            MisclickGuard.NotePayment();
            game.Screen.MessageBox(KQ_MBType.TwoButton, "Well?", Captions, [onYes]);
            game.Pass(0.4f);
            hand.Press();
            Assert.Equal(isFree ? 0 : 1, game.Popups);
            game.Pass(1.1f);
            if (!isFree)
                hand.Press();
            Assert.Equal(0, game.Popups);
        }
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void Who_strikes_on_answers_no_question_that_comes_unasked_though_it_costs_nothing(string way)
    {
        game.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(game, way);
        hand.Press();
        game.Screen.AskToConfirm("Well?", new Callback(game.Screen, nameof(KQ_UIBase.CloseQuitMsgUI)))!.Add<MisclickGuard>();
        hand.StrikeOn(2, 3);
        Assert.Equal(1, game.Popups);
        game.Pass(1.1f);
        hand.Press();
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void What_has_to_rest_first_shows_so_on_its_button_and_leaves_the_question_to_be_read()
    {
        game.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(game, "PadSouth");
        hand.Press();
        Open(KQ_MBType.TwoButton).Owner.Add<MisclickGuard>();
        hand.StrikeOn(1.5f, 2);
        game.Picture("resting", 0);

        Rect Place(string name) => game.Widget(name).Get<Widget>()!.ScreenBounds;
        Assert.Equal(Place("confirm"), Place("shade"));
    }

    [Fact]
    public void A_tick_not_to_ask_again_survives_a_restart()
    {
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain(3);
        game.Step();
        game.Tap("skipArena");

        using var restarted = new GameClient(game.DataFolder);
        Assert.True(KQ_ResMGR.a_inst.a_bArenaDoNotSeeAgain);
    }

    [Fact]
    public void A_reinforcement_tick_is_saved_for_its_own_cost_type_alone()
    {
        var options = KQ_ResMGR.a_inst;
        (options.a_btReinforce_Normal, options.a_btReinforce_Premium, options.a_btReinforce_Back) = (0, 0, 0);
        options.SaveLocalConfig(93);
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain((int)KQ_ReinforceCostType.premium);
        game.WaitAndTap("skipPremium");

        using var restarted = new GameClient(game.DataFolder);
        options = KQ_ResMGR.a_inst;
        Assert.Equal([0, 1, 0], [options.a_btReinforce_Normal, options.a_btReinforce_Premium, options.a_btReinforce_Back]);
    }

    [Fact]
    public void Signing_out_is_never_what_an_unanswered_question_means()
    {
        new SceneObject("button").Add<KQ_GameObjCtrl>().Signout();
        game.Settle();
        game.Back();
        game.Pass(1);

        Assert.Equal(("menu", 0, false), (Scenes.Current, game.Popups, KQ_ResMGR.a_inst.a_bIsSwitching));
    }

    private KQ_MessageBoxCtrl Open(KQ_MBType kind, bool timer = false)
    {
        var lists = Enumerable.Range(0, 4).Select(i => new[] { game.Note($"{i}"), null, game.Note($"after {i}") }).ToArray();
        var box = game.Screen.MessageBox(kind, "Well?", Captions, lists, timer)!;
        game.Settle();
        return box.Get<KQ_MessageBoxCtrl>()!;
    }
}
