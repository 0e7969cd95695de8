namespace Orvane.Engine.Tests;

/// <summary>What costs something takes a press only from a player who can have meant it, whatever he presses with.</summary>
public class ProposalTests : InterfaceTest
{
    /// <summary>Whatever a hand strikes lies over what it struck before.</summary>
    private const string Fight = """
        <button style="primary" size="300 60" click="#ear.Hear(fight)" />
        <object id="window" active="false" touch="box">
          {0}<veil />
          <button style="primary" size="300 60" click="#ear.Hear(answer)"><Proposal IsRepeat="true" /></button>
          <button at="bottom" shortcut="Escape" click="#ear.Hear(answer)" />
        </object>
        """;

    /// <summary>Comes over what is struck without a look at it.</summary>
    private const string Question = """
        <object size="150" touch="box"><Struck /></object>
        <object id="window" active="false" touch="box">
          <veil /><button id="take" style="primary" shortcut="Enter" size="300 60" click="#ear.Hear(take)"><Proposal /></button>
        </object>
        """;

    /// <summary>How long it takes until a fallen hero is asked whether he rises again.</summary>
    private const float SecondsToFall = 1;

    [Theory]
    [MemberData(nameof(Hand.Ways), MemberType = typeof(Hand))]
    public void An_offer_that_comes_unasked_hears_nobody_who_strikes_on_but_whoever_has_paused_at_once(string way)
    {
        Show(Fight.Replace("{0}", "<Proposal />"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Player.Press(Key.Tab);
        foreach (float pace in Hand.Paces)
        {
            hand.StrikeOn(pace, 2);
            ComesMeanwhile("window", hand, pace, 5, "answer");
        }
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void What_has_only_just_come_under_a_hand_that_clicks_on_does_not_hear_it(string way)
    {
        Show("""
            <button id="claim" size="100" click="#ear.Hear(claim)" />
            <button id="go" size="100" active="false" click="#ear.Hear(go)" />
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        hand.Press();
        Player.Pass(0.25f);
        Root.Descendant("claim")!.SetActive(false);
        Root.Descendant("go")!.SetActive(true);
        Player.Pass(0.2f);
        hand.Press();
        Assert.Equal("claim", Heard());
        Player.Pass(0.4f);
        hand.Press();
        Assert.Equal("go", Heard());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Who_turns_from_his_strokes_to_an_offer_elsewhere_has_seen_it(string way)
    {
        Show("""
            <button at="center -300 0" size="100" click="#ear.Hear(hit)" />
            <button id="offer" at="center 300 0" size="100" active="false" click="#ear.Hear(take)"><Proposal /></button>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way, new Vector2(-300, 0));
        hand.StrikeOn(2, 2);
        Root.Descendant("offer")!.SetActive(true);
        hand.StrikeOn(2, 2);
        Heard();
        new Hand(Player, way, new Vector2(300, 0)).Press();
        Assert.Equal("take", Heard());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Escape")]
    public void The_press_that_brings_the_player_back_to_the_window_takes_no_offer(string way)
    {
        Show(Fight.Replace("{0}", "<Proposal />"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Root.Descendant("window")!.SetActive(true);
        Player.Client.SetFocused(false);
        Player.Pass(3);
        Player.Client.SetFocused(true);
        hand.Press();
        Assert.Equal("", Heard());

        Player.Pass(1);
        hand.Press();
        Assert.Equal("answer", Heard());
    }

    [Theory]
    [InlineData("Space")]
    [InlineData("touch")]
    public void Who_has_held_on_while_an_offer_came_does_not_take_it_by_his_next_stroke(string way)
    {
        Show(Fight.Replace("{0}", "<Proposal />"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Player.Press(Key.Tab);
        hand.Hold();
        Player.Pass(1);
        if (hand.IsPointer)
            new Hand(Player, "mouse", new Vector2(100, 0)).Press();
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(3);
        hand.LetGo();
        Heard();
        hand.Press();
        Assert.Equal("", Heard());

        Player.Pass(1);
        hand.Press();
        Assert.Equal("answer", Heard());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("touch")]
    public void Who_has_paid_pays_once_more_only_after_a_pause_and_never_waits_before_he_has_paid(string way)
    {
        Show("""<button id="buy" style="primary" size="300 60" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>""");
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, way);
        hand.Press();
        hand.Press();
        Assert.Equal("buy buy", Heard());

        Proposal.HoldPurse();
        hand.StrikeOn(2, 3);
        Assert.Equal("", Heard());
        Player.Pass(1);
        hand.Press();
        Assert.Equal("buy", Heard());
    }

    [Fact]
    public void What_was_paid_elsewhere_holds_back_no_first_purchase()
    {
        Show("""<object id="shop"><button style="primary" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button></object>""");
        Player.Feed.ReactionSeconds = 0.35f;
        Root.Descendant("shop")!.SetActive(false);
        Proposal.HoldPurse();
        Player.Pass(2);
        Root.Descendant("shop")!.SetActive(true);
        Player.Pass(0.4f);
        Player.Press(Key.Enter);
        Assert.Equal("buy", Heard());
    }

    [Theory]
    [InlineData("Enter", false)]
    [InlineData("Enter", true)]
    [InlineData("mouse", false)]
    [InlineData("touch", true)]
    public void Who_has_looked_at_what_he_got_and_strikes_on_pays_for_no_other(string way, bool hidesPage)
    {
        Show("""
            <object id="page">
              <button style="primary" size="160 400" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>
            </object>
            <object id="got" active="false" touch="box">
              <veil /><button at="bottom" size="100 60" />
              <button style="primary" at="center 0 160" size="300 60" click="#ear.Hear(ok); #got.SetActive(false); #page.SetActive(true)" />
            </object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Proposal.HoldPurse();
        Player.Pass(0.3f);
        Root.Descendant("page")!.SetActive(!hidesPage);
        Root.Descendant("got")!.SetActive(true);
        Player.Pass(4);
        Player.Press(Key.Down);
        Player.Press(Key.Up);
        var hand = new Hand(Player, way, new Vector2(0, -160));
        hand.StrikeOn(2, 4);
        Assert.Equal("ok", Heard());

        Player.Pass(1);
        hand.Press();
        Assert.Equal("buy", Heard());
    }

    [Theory]
    [InlineData("mouse", true)]
    [InlineData("touch", true)]
    [InlineData("mouse", false)]
    public void Who_strikes_on_in_a_fight_clicks_nothing_away_that_comes_over_it(string way, bool isReady)
    {
        Show("""
            <object id="attack" size="150" touch="box"><Struck /></object>
            <button at="center 0 100" size="100 60" click="#ear.Hear(drink)" />
            <object id="result" active="false" touch="box">
              <veil /><button style="primary" size="300 60" click="#ear.Hear(on)" />
            </object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        The<TouchArea>("attack").Enabled = isReady;
        var hand = new Hand(Player, way);
        foreach (float pace in Hand.Paces)
        {
            hand.StrikeOn(pace, 2);
            new Hand(Player, way, new Vector2(0, -100)).Press();
            Assert.Equal((pace, "drink"), (pace, Heard()));

            hand.StrikeOn(pace, 2);
            ComesMeanwhile("result", hand, pace, 2.5f, "on");
        }
    }

    /// <summary>A pause that is long for one player lies between any two blows of another.</summary>
    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("PadSouth")]
    [InlineData("Up", "Space")]
    [InlineData("PadWest", "PadSouth")]
    public void Who_fights_in_his_own_rhythm_takes_no_offer_that_comes_over_it_and_whoever_stops_takes_it_at_once(params string[] ways)
    {
        Show(Question);
        Player.Feed.ReactionSeconds = 0.35f;
        Hand[] hands = [.. ways.Select(way => new Hand(Player, way))];
        var answer = ways[^1] == "Space" ? new Hand(Player, "Enter") : hands[^1];
        foreach (float[] rhythm in (float[][])[[0.2f], [0.9f], [1.1f], [1.4f], [2], [0.2f, 0.2f, 1.2f], [0.3f, 1.7f]])
        {
            foreach (float comesAt in (float[])[6, 6.3f, 6.6f, 6.9f])
            {
                string run = $"{string.Join(' ', rhythm)}, {comesAt}";
                Fight(rhythm, comesAt, until: comesAt + 3);
                Assert.Equal((run, ""), (run, Heard()));
                Fight(rhythm, comesAt, until: comesAt + 3, runs: true);
                Assert.Equal((run, "running", ""), (run, "running", Heard()));
                Fight(rhythm, comesAt, until: comesAt - SecondsToFall);
                Player.Pass(1.1f);
                answer.Press();
                Assert.Equal((run, "take"), (run, Heard()));
            }
        }

        void Fight(float[] rhythm, float comesAt, float until, bool runs = false)
        {
            Root.Descendant("window")!.SetActive(false);
            Player.Pass(5);
            if (runs)
                Player.Feed.KeyDown(Key.W);
            float time = 0, next = 0;
            for (int blows = 0; time < MathF.Max(comesAt, until); time += 0.05f)
            {
                if (time >= comesAt - SecondsToFall)
                    Player.Feed.KeyUp(Key.W);
                if (time >= comesAt)
                    Root.Descendant("window")!.SetActive(true);
                if (time < next || time >= until)
                    Player.Step(3);
                else
                {
                    hands[blows % hands.Length].Press();
                    next += rhythm[blows++ % rhythm.Length];
                }
            }

            Root.Descendant("window")!.SetActive(true);
        }
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("PadWest", "PadSouth")]
    [InlineData("PadLeft", "PadSouth")]
    [InlineData("J", "Enter")]
    public void What_is_bright_hears_the_next_press_in_whatever_rhythm_it_comes(params string[] ways)
    {
        Hand[] hands = [.. ways.Select(way => new Hand(Player, way))];
        List<string> deaf = [];
        foreach (string isRepeat in (string[])["false", "true"])
        {
            Show(Question.Replace("<Proposal", $"<Proposal IsRepeat=\"{isRepeat}\""));
            Player.Feed.ReactionSeconds = 0.35f;
            foreach (float pace in (float[])[0.6f, 0.7f, 0.9f, 1.1f, 1.5f, 3])
            {
                for (int blows = 0; blows < 8 * pace; blows++)
                    hands[blows % hands.Length].StrikeOn(pace, 1 / pace);
                Root.Descendant("window")!.SetActive(true);
                Proposal.HoldPurse();
                Player.Step(3);
                for (int strokes = 0; strokes < 12 * pace; strokes++)
                {
                    bool isBright = The<Widget>("take").Alpha >= 1;
                    Heard();
                    hands[strokes % hands.Length].Press();
                    if (isBright && Heard() == "" && (strokes + 1) % hands.Length == 0)
                        deaf.Add($"repeat {isRepeat}, {pace} strokes a second: stroke {strokes}");
                    Player.Pass(1 / pace - 0.05f);
                }

                Root.Descendant("window")!.SetActive(false);
                Player.Pass(5);
            }
        }

        Assert.True(deaf.Count == 0, string.Join('\n', deaf));
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("PadSouth")]
    public void Who_fights_slowly_and_falls_again_after_his_first_blow_does_not_pay_twice(string way)
    {
        Show(Question.Replace("Hear(take)", "Hear(take); #window.SetActive(false)"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        hand.StrikeOn(0.7f, 5);
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(2.2f);
        hand.Press();
        Assert.Equal("take", Heard());

        Player.Pass(1.4f);
        hand.Press();
        Player.Pass(0.2f);
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(1.2f);
        hand.Press();
        Assert.Equal("", Heard());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("PadSouth")]
    public void Whoever_has_only_just_begun_to_fight_and_strikes_quickly_takes_an_offer_after_a_short_pause(string way)
    {
        Show(Question);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(5);
        var hand = new Hand(Player, way);
        hand.StrikeOn(3, 3);
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(1.1f);
        hand.Press();
        Assert.Equal("take", Heard());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void A_fight_hears_every_stroke_however_quickly_one_button_follows_another(string way)
    {
        Show("""
            <object size="80" touch="box"><Struck /><TouchEar /></object>
            <object at="center 100 0" size="80" touch="box"><Struck /><TouchEar /></object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Hand attack = new(Player, way), skill = new(Player, way, new Vector2(100, 0));
        for (int i = 0; i < 5; i++)
        {
            attack.StrikeOn(8, 0.1f);
            skill.StrikeOn(8, 0.1f);
        }

        Assert.Equal(10, Heard().Split(' ').Count(static word => word == "click"));
    }

    [Theory]
    [InlineData("mouse", "<Struck />", 100)]
    [InlineData("touch", "<Struck />", 300)]
    [InlineData("touch", "", 100)]
    [InlineData("mouse", "", null)]
    public void A_window_hears_whoever_has_opened_it_between_his_strokes_or_struck_at_nothing_before(string way, string before, int? opener)
    {
        Show($"""
            <object size="150" {(before == "" ? "" : "touch=\"box\"")}>{before}</object>
            <button at="center 0 {opener ?? 100}" size="100 40" click="#window.SetActive(true)" />
            <object id="window" active="false" touch="box">
              <veil /><button style="primary" at="center 0 50" size="300 160" click="#ear.Hear(on)" />
            </object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        hand.StrikeOn(2, 1);
        if (opener is { } below)
            new Hand(Player, way, new Vector2(0, -below)).Press();
        else
            Root.Descendant("window")!.SetActive(true);
        Player.Pass(0.4f);
        hand.Press();
        Assert.Equal("on", Heard());
    }

    [Fact]
    public void Whoever_goes_on_striking_at_what_does_not_hear_him_is_heard_in_the_end()
    {
        Show("""
            <object size="150" touch="box"><Struck /></object>
            <object id="result" active="false" touch="box">
              <veil /><button style="primary" size="300 60" click="#ear.Hear(on); #result.SetActive(false)" />
            </object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, "mouse");
        hand.StrikeOn(2, 1);
        Root.Descendant("result")!.SetActive(true);
        hand.StrikeOn(2, 5);
        Assert.Equal("on", Heard());
    }

    [Theory]
    [InlineData("", "close")]
    [InlineData("usable='false' tooltip='text_key_ui_ok'", "again")]
    public void Enter_takes_what_costs_nothing_beside_an_offer_if_that_can_be_pressed(string state, string taken)
    {
        Show($"""
            <button at="left" size="300 60" {state} click="#ear.Hear(close)" />
            <button style="primary" shortcut="Enter" at="right" size="300 60" click="#ear.Hear(again)"><Proposal /></button>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        new Hand(Player, "mouse", new Vector2(0, 200)).Press();
        Player.Pass(2);
        new Hand(Player, "Enter").Press();
        Assert.Equal(taken, Heard());
    }

    [Fact]
    public void Who_leads_the_frame_on_after_he_has_paid_may_buy_the_next_at_once()
    {
        Show("""
            <button id="a" at="left" size="300 60" click="#ear.Hear(a)"><Proposal IsRepeat="true" /></button>
            <button id="b" at="right" size="300 60" click="#ear.Hear(b)"><Proposal IsRepeat="true" /></button>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Press(Key.Tab);
        foreach (var onwards in (Key[])[Key.Right, Key.Left, Key.Right])
        {
            Player.Press(Key.Enter);
            Proposal.HoldPurse();
            Player.Pass(0.3f);
            Player.Press(Key.Enter);
            Player.Press(onwards);
            Player.Pass(0.3f);
        }

        Assert.Equal("a b a", Heard());
    }

    [Fact]
    public void An_offer_brightens_until_it_listens_and_stays_dim_while_the_player_strikes_on()
    {
        Show(Fight.Replace("{0}", "<Proposal />").Replace("at=\"bottom\"", "id=\"no\" at=\"bottom\""));
        Player.Feed.ReactionSeconds = 0.35f;
        float Light() => The<Widget>("no").Alpha;
        Root.Descendant("window")!.SetActive(true);
        Player.Step();
        Assert.InRange(Light(), 0, 0.5f);
        Player.Pass(0.2f);
        float dim = Light();
        Player.Pass(0.5f);
        Assert.InRange(Light(), dim + 0.1f, 0.9f);
        Player.Pass(0.5f);
        Assert.Equal((true, 1), (dim < 0.5f, Light()));

        Root.Descendant("window")!.SetActive(false);
        Player.Step(2);
        Root.Descendant("window")!.SetActive(true);
        new Hand(Player, "Enter").StrikeOn(4, 3);
        Assert.InRange(Light(), 0, 0.6f);
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Who_wants_to_buy_once_more_and_strikes_too_soon_reads_that_he_has_to_wait(string way)
    {
        Show("""<button style="primary" size="300 60" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>""");
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Press(Key.Tab);
        Proposal.HoldPurse();
        new Hand(Player, way).StrikeOn(1.5f, 3);
        Assert.Equal(("", "text_key_ui_please_wait"), (Heard(), Player.TextOf("tooltip")));
        Player.Pass(1);
        Assert.Null(Player.Seek("tooltip"));
    }

    [Fact]
    public void What_has_to_wait_under_a_window_does_not_speak_through_it()
    {
        Show("""
            <button style="primary" size="600 400"><Proposal IsRepeat="true" /></button>
            <object size="500 300" touch="box"><button id="ok" size="200 60" click="#ear.Hear(ok)" /></object>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Framed = Root.Descendant("ok");
        Proposal.HoldPurse();
        new Hand(Player, "Enter").StrikeOn(1.5f, 3);
        Assert.Equal(("ok", null), (Heard().Split(' ')[0], Player.Seek("tooltip")));
    }

    [Fact]
    public void A_button_that_comes_long_after_a_payment_is_dim_while_the_player_still_strikes_on()
    {
        Show("""<button id="buy" active="false" style="primary" size="300 60"><Proposal IsRepeat="true" /></button>""");
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, "Enter");
        hand.StrikeOn(3, 1);
        Proposal.HoldPurse();
        hand.StrikeOn(3, 2);
        Root.Descendant("buy")!.SetActive(true);
        hand.StrikeOn(3, 1);
        Assert.InRange(The<Widget>("buy").Alpha, 0, 0.6f);
        Player.Pass(1);
        Assert.Equal(1, The<Widget>("buy").Alpha);
    }

    [Fact]
    public void A_button_that_fades_in_long_after_a_payment_is_bright()
    {
        Show("""
            <panel id="page" size="600 300" active="false">
              <button id="buy" style="primary" size="300 60"><Proposal IsRepeat="true" /></button>
            </panel>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Proposal.HoldPurse();
        The<Panel>("page").Alpha = 0;
        Root.Descendant("page")!.SetActive(true);
        Player.Pass(1.2f);
        The<Panel>("page").Alpha = 1;
        Player.Pass(0.1f);
        Assert.Equal(1, The<Widget>("buy").Alpha);
    }

    [Fact]
    public void An_offer_is_bright_for_whoever_only_steers_on_since_it_hears_him()
    {
        Show(Fight.Replace("{0}", "<Proposal />").Replace("<button style=\"primary\" size=\"300 60\" click=\"#ear.Hear(answer)\"",
            "<button id=\"yes\" style=\"primary\" size=\"300 60\" click=\"#ear.Hear(answer)\""));
        Player.Feed.ReactionSeconds = 0.35f;
        new Hand(Player, "W").Hold();
        new Hand(Player, "touch", new Vector2(-500, -250)).Hold();
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(1.1f);
        Assert.Equal(1, The<Widget>("yes").Alpha);
        Heard();
        new Hand(Player, "Enter").Press();
        Assert.Equal("answer", Heard());
    }

    [Fact]
    public void A_list_can_be_dragged_by_what_does_not_listen_yet()
    {
        Show("""
            <scroll id="list" size="400 200"><grid cell="400 100" columns="1">
              <button id="goods" style="row" size="400 90" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>
              <button style="row" size="400 90" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>
              <button style="row" size="400 90" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>
              <button style="row" size="400 90" click="#ear.Hear(buy)"><Proposal IsRepeat="true" /></button>
            </grid></scroll>
            """);
        Player.Feed.ReactionSeconds = 0.35f;
        Proposal.HoldPurse();
        Player.Drag("goods", new Vector2(0, 100));
        Assert.Equal(("", true), (Heard(), The<ScrollView>("list").Offset > 50));
    }

    [Fact]
    public void The_frame_comes_to_rest_beside_an_offer_on_what_costs_nothing()
    {
        Show("""
            <button id="show" at="top" click="#ear.Hear(show); #end.SetActive(true)" />
            <object id="end" active="false">
              <veil />
              <button style="primary" at="right" click="#ear.Hear(again)"><Proposal /></button>
              <button at="center 100 0" click="#ear.Hear(close)" /><button at="left" click="#ear.Hear(help)" />
            </object>
            """);
        foreach (var key in (Key[])[Key.Tab, Key.Enter, Key.Enter, Key.Right, Key.Enter])
            Player.Press(key);
        Assert.Equal("show close again", Heard());
    }

    [Theory]
    [InlineData(1.5f)]
    [InlineData(2.5f)]
    [InlineData(5)]
    public void Who_strikes_Enter_on_after_his_line_answers_no_offer_that_has_come_over_it(float pace)
    {
        Show($"""<input id="line" autoFocus="true" at="top" submitted="#ear.Hear(sent)" />{Fight.Replace("{0}", "<Proposal />")}""");
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Type("At ");
        Root.Descendant("window")!.SetActive(true);
        Player.Pass(2);
        Player.Type("nine");
        new Hand(Player, "Enter").StrikeOn(pace, 4);
        Assert.Equal("sent", Heard());
    }

    [Theory]
    [MemberData(nameof(Hand.Ways), MemberType = typeof(Hand))]
    public void What_the_player_has_opened_himself_hears_him_strike_on(string way)
    {
        Show(Fight.Replace("{0}", ""));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Player.Press(Key.Tab);
        foreach (float pace in Hand.Paces)
        {
            hand.Press();
            Root.Descendant("window")!.SetActive(true);
            Heard();
            hand.StrikeOn(pace, 0.4f + 1.2f / pace);
            Assert.Contains("answer", Heard());
            Root.Descendant("window")!.SetActive(false);
            Player.Pass(1);
        }
    }

    /// <summary>Whoever strikes on for that long is not heard by what comes; whoever has paused then is, at once.</summary>
    private void ComesMeanwhile(string window, Hand hand, float pace, float seconds, string answer)
    {
        Root.Descendant(window)!.SetActive(true);
        Heard();
        hand.StrikeOn(pace, seconds);
        Assert.Equal((pace, ""), (pace, Heard()));

        Player.Pass(1);
        hand.Press();
        Assert.Equal((pace, answer), (pace, Heard()));
        Root.Descendant(window)!.SetActive(false);
        Player.Pass(1);
    }
}
