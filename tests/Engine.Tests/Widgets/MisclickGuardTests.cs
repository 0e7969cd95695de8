namespace Orvane.Engine.Tests;

/// <summary>Tests that buttons with a cost accept only deliberate presses, from every input device.</summary>
public class MisclickGuardTests : InterfaceTest
{
    /// <summary>A fight button, and a window that opens with another button in the same place.</summary>
    private const string Fight = """
        <button style="primary" size="300 60" click="#ear.Hear(fight)" />
        <object id="window" active="false" touch="box">
          {0}<veil />
          <button style="primary" size="300 60" click="#ear.Hear(answer)" />
          <button at="bottom" shortcut="Escape" click="#ear.Hear(answer)" />
        </object>
        """;

    private const string Shop = """
        <button id="buy" style="primary" size="300 60" click="#ear.Hear(buy)"><MisclickGuard IsExpected="true" />
        </button>
        """;

    /// <summary>Seconds between the presses of players who press repeatedly.</summary>
    private static readonly float[] Rhythms = [0.2f, 0.5f, 0.65f];

    [Theory]
    [InlineData("J", "Enter")]
    [InlineData("Space", "Enter")]
    [InlineData("Digit1", "Enter")]
    [InlineData("PadSouth", "PadSelect")]
    [InlineData("PadEast", "PadSelect")]
    [InlineData("PadWest", "PadSelect")]
    [InlineData("PadRightTrigger", "PadSelect")]
    public void A_window_over_a_fight_ignores_fight_keys_but_accepts_a_first_press_of_its_own_key(
        string blow,
        string answer
    )
    {
        Show(
            """
            <object id="window" active="false" touch="box">
              <MisclickGuard /><veil />
              <button id="answer" style="primary" size="300 60" click="#ear.Hear(answer)" />
              <button at="bottom" shortcut="Escape" click="#ear.Hear(leave)" />
            </object>
            """
        );
        MisclickGuard.SetFighting(true);
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, blow);
        foreach (var person in Hand.People)
        {
            foreach (bool isFramed in (bool[])[false, true])
            {
                hand.StrikeAs(person, 3);
                Root.FindDescendant("window")!.SetActive(true);
                if (isFramed)
                    Player.Framed = Root.FindDescendant("answer");
                hand.StrikeAs(person, 8);
                Assert.Equal((person.Who, isFramed, ""), (person.Who, isFramed, Heard()));
                new Hand(Player, answer).Press();
                Assert.Equal((person.Who, isFramed, "answer"), (person.Who, isFramed, Heard()));
                Root.FindDescendant("window")!.SetActive(false);
                Player.Pass(0.4f);
            }
        }
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSelect)]
    public void A_key_that_was_pressed_again_and_again_before_the_hero_died_buys_no_revival_until_a_pause(Key key)
    {
        Show(
            """
            <object id="revival" active="false">
              <MisclickGuard /><veil /><button style="primary" click="#ear.Hear(revive)" />
            </object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        MisclickGuard.SetFighting(true);
        Press(times: 4);
        MisclickGuard.SetFighting(false);
        Root.FindDescendant("revival")!.SetActive(true);
        Press(times: 10);
        Assert.Equal("", Heard());
        Player.Pass(1.1f);
        Press(times: 1);
        Assert.Equal("revive", Heard());

        void Press(int times)
        {
            for (int i = 0; i < times; i++)
            {
                Player.Press(key);
                Player.Pass(0.2f);
            }
        }
    }

    /// <summary>Enter is not a fight key, so it works immediately after a fight.</summary>
    [Theory]
    [InlineData("Space", false)]
    [InlineData("PadSouth", false)]
    [InlineData("Enter", true)]
    public void Repeated_fight_keys_after_a_fight_buy_nothing_until_a_pause_but_Enter_works_at_once(
        string way,
        bool isHeard
    )
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        var (buy, hand) = (Root.FindDescendant("buy")!, new Hand(Player, way));
        foreach (var person in Hand.People.Where(static person => person.Rests < 0.5f))
        {
            buy.SetActive(false);
            MisclickGuard.SetFighting(true);
            new Hand(Player, way == "Enter" ? "Space" : way).StrikeAs(person, 6);
            MisclickGuard.SetFighting(false);
            buy.SetActive(true);
            Player.Framed = buy;
            hand.StrikeAs(person, 5);
            Assert.Equal((person.Who, isHeard), (person.Who, Heard() != ""));
            Player.Pass(1.1f);
            hand.Press();
            Player.Pass(0.3f);
            hand.Press();
            Assert.Equal((person.Who, "buy buy"), (person.Who, Heard()));
        }
    }

    [Theory]
    [MemberData(nameof(Hand.Ways), MemberType = typeof(Hand))]
    public void An_unexpected_question_ignores_repeated_presses_in_any_rhythm_until_a_pause(string way)
    {
        Show(Fight.Replace("{0}", "<MisclickGuard />"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Player.Press(Key.Tab);
        foreach (float rhythm in Rhythms)
        {
            for (int seed = 0; seed < 20; seed++)
            {
                var run = (way, rhythm, seed);
                var dice = new Random(seed);
                Root.FindDescendant("window")!.SetActive(false);
                Player.Pass(0.4f);
                Strike(seconds: 3);
                Root.FindDescendant("window")!.SetActive(true);
                Heard();
                Strike(seconds: 20);
                Assert.Equal((run, ""), (run, Heard()));
                Assert.Equal((run, "answer"), (run, Insist(hand)));

                void Strike(float seconds)
                {
                    for (float left = seconds; left > 0; )
                    {
                        float rest = rhythm * (0.6f + 0.8f * dice.NextSingle()),
                            held = MathF.Min(0.25f, rest / 2) * dice.NextSingle();
                        hand.Hold();
                        Player.Pass(held);
                        hand.LetGo();
                        Player.Pass(rest - held);
                        left -= rest;
                    }
                }
            }
        }
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("Escape")]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("PadSouth")]
    [InlineData("PadEast")]
    public void A_guarded_button_accepts_the_first_press_once_it_was_visible_long_enough(string way)
    {
        Show(Fight.Replace("{0}", "<MisclickGuard />"));
        Player.Feed.ReactionSeconds = 0.35f;
        new Hand(Player, "mouse", new Vector2(0, 200)).Press();
        Root.FindDescendant("window")!.SetActive(true);
        Player.Pass(0.4f);
        new Hand(Player, way).Press();
        Assert.Equal("answer", Heard());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("touch")]
    public void A_guarded_button_ignores_a_key_held_since_before_it_appeared(string way)
    {
        Show(Fight.Replace("{0}", "<MisclickGuard />"));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        hand.Hold();
        Player.Pass(1);
        Root.FindDescendant("window")!.SetActive(true);
        for (int i = 0; i < 60; i++)
        {
            if (!hand.IsPointer)
                Player.Feed.KeyRepeat(Enum.Parse<Key>(way));
            Player.Pass(0.05f);
        }

        hand.LetGo();
        Assert.DoesNotContain("answer", Heard());
        Assert.Equal("answer", Insist(hand));
    }

    [Fact]
    public void A_focused_guarded_button_accepts_Enter_while_the_hero_moves_and_the_key_repeats()
    {
        Show(
            """
            <button id="raise" size="100" click="#ear.Hear(raise)"><MisclickGuard /></button>
            <button at="left" style="primary" size="100" click="#ear.Hear(other)" />
            """
        );
        new SceneObject("hero").Add<Steering>();
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Framed = Root.FindDescendant("raise");
        Player.Feed.KeyDown(Key.Enter);
        for (int i = 0; i < 12; i++)
        {
            Player.Pass(0.05f);
            Player.Feed.KeyRepeat(Key.Enter);
        }

        Assert.Equal("raise", Heard());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void A_held_press_clicks_one_guarded_button_and_not_the_one_that_replaces_it(string way)
    {
        Show(
            """
            <button id="a" style="primary" size="300 60" click="#ear.Hear(a); #a.SetActive(false); #b.SetActive(true)">
              <MisclickGuard />
            </button>
            <button id="b" active="false" style="primary" size="300 60" click="#ear.Hear(b)"><MisclickGuard /></button>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, way);
        hand.Hold();
        Player.Pass(3);
        hand.LetGo();
        Assert.Equal("a", Heard());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("mouse")]
    public void A_blocked_button_shows_how_soon_it_will_accept_a_press(string way)
    {
        Show("""<button style="primary" size="300 60" click="#ear.Hear(take)"><MisclickGuard /></button>""");
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, way);
        hand.Press();
        hand.Press();
        Assert.Equal("take", Heard());
        Player.Pass(0.4f);
        Assert.InRange(Player.Widget("ui_overlay/shade").Get<Sprite>()!.Fill, 0.4f, 0.5f);
        Player.Pass(0.45f);
        Assert.Null(Player.Seek("ui_overlay/shade"));
        hand.Press();
        Assert.Equal("take", Heard());
    }

    [Fact]
    public void Repeated_Enter_clicks_nothing_after_a_text_field_has_disappeared_while_the_player_was_writing()
    {
        Show(
            """
            <object id="box"><input autoFocus="true" /></object>
            <button style="primary" at="top" size="300 60" click="#ear.Hear(pay)"><MisclickGuard /></button>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Type("a");
        Root.FindDescendant("box")!.SetActive(false);
        var hand = new Hand(Player, "Enter");
        hand.StrikeOn(5, 3);
        Assert.Equal("", Heard());

        Player.Pass(1.1f);
        hand.StrikeOn(5, 3);
        Assert.Equal("pay", Heard());
    }

    [Fact]
    public void Repeated_Escape_on_a_question_shades_only_its_button_and_not_the_whole_screen()
    {
        Show(
            """
            <object size="fill" touch="box">
              <MisclickGuard /><KeyBinding pressed="#ear.Hear(no)" /><veil />
              <button style="primary" size="300 60" click="#ear.Hear(yes)" />
            </object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        new Hand(Player, "Escape").StrikeOn(5, 0.5f);
        Assert.Equal(("no", 300), (Heard(), Player.Widget("ui_overlay/shade").Get<Sprite>()!.Width));
    }

    /// <summary>
    /// Players who buy the same item several times pause between purchases. A double press has no such pause.
    /// </summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Purchases_accept_one_press_after_each_pause_and_no_repeated_presses(string way)
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, way);
        foreach (float rhythm in Rhythms)
        {
            for (int bought = 0; bought < 4; bought++)
            {
                hand.Press();
                Assert.Equal((rhythm, bought, "buy"), (rhythm, bought, Heard()));
                MisclickGuard.NotePayment();
                Player.Pass(MathF.Max(rhythm, 1.1f));
            }

            if (rhythm > 0.8f)
                continue;
            hand.Press();
            MisclickGuard.NotePayment();
            Heard();
            hand.StrikeOn(1 / rhythm, 20);
            Assert.Equal((rhythm, ""), (rhythm, Heard()));
            Assert.Equal("buy", Insist(hand));
            Player.Pass(1.1f);
        }
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Repeated_long_presses_pay_only_once(string way)
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, way);
        var person = Hand.People.Single(static person => person.Who == "holding");
        hand.StrikeOnce(person);
        Assert.Equal("buy", Heard());
        MisclickGuard.NotePayment();
        hand.StrikeAs(person, 10);
        Assert.Equal("", Heard());
    }

    /// <summary>Earlier payments, and payments elsewhere, do not delay later purchases.</summary>
    [Fact]
    public void A_purchase_and_its_question_react_without_delay_after_a_pause()
    {
        Show(
            """
            <button style="primary" size="300 60" click="#ask.SetActive(true)"><MisclickGuard IsExpected="true" />
            </button>
            <object id="ask" active="false" touch="box">
              <veil />
              <button style="primary" size="300 60" click="#ear.Hear(buy); #ask.SetActive(false)">
                <MisclickGuard IsExpected="true" />
              </button>
            </object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, "Enter");
        for (int bought = 0; bought < 3; bought++)
        {
            hand.Press();
            Player.Pass(0.4f);
            hand.Press();
            Assert.Equal((bought, "buy"), (bought, Heard()));
            MisclickGuard.NotePayment();
            hand.StrikeOn(2.5f, 3);
            Assert.Equal((bought, ""), (bought, Heard()));
            Player.Pass(1.1f);
        }
    }

    [Fact]
    public void After_a_payment_pressing_once_a_second_works_each_time()
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        var hand = new Hand(Player, "Enter");
        for (int i = 0; i < 4; i++)
        {
            hand.Press();
            MisclickGuard.NotePayment();
            Player.Pass(0.9f);
        }

        Assert.Equal("buy buy buy buy", Heard());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void A_payment_that_arrives_while_the_player_holds_a_button_does_not_undo_the_press(string way)
    {
        Show("<button size='300 60' click='#ear.Hear(go)'><MisclickGuard IsExpected='true' /></button>");
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Press(Key.Tab);
        Player.Pass(1.1f);
        var hand = new Hand(Player, way);
        hand.Hold();
        Player.Step(2);
        MisclickGuard.NotePayment();
        hand.LetGo();
        Assert.Equal("go", Heard());
    }

    [Fact]
    public void An_arrow_that_leads_nowhere_does_not_undo_a_pause()
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Press(Key.Tab);
        Player.Press(Key.Enter);
        MisclickGuard.NotePayment();
        Player.Pass(0.5f);
        Player.Press(Key.Enter);
        Assert.Equal("buy", Heard());

        Player.Pass(2);
        Player.Press(Key.Left);
        Player.Pass(0.1f);
        Assert.Null(Player.Seek("ui_overlay/shade"));
        Player.Press(Key.Enter);
        Assert.Equal("buy", Heard());
    }

    [Theory]
    [InlineData("", 2, false)]
    [InlineData("IsExpected='true'", 2, true)]
    [InlineData("IsExpected='true'", 6, false)]
    [InlineData("LeadsOn='true'", 6, true)]
    public void Repeated_presses_work_as_fast_as_the_guard_allows(string attribute, float pace, bool works)
    {
        Show($"""<button size="300 60" click="#ear.Hear(go)"><MisclickGuard {attribute} /></button>""");
        Player.Feed.ReactionSeconds = 0.35f;
        foreach (string way in (string[])["mouse", "touch", "Enter", "PadSouth"])
        {
            Player.Pass(1.1f);
            Player.Press(Key.Tab);
            new Hand(Player, way).StrikeOn(pace, 3);

            // The first press always works.
            int clicks = Heard().Split(' ').Length;
            Assert.Equal((way, works), (way, clicks > 1));
        }
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("touch", true)]
    public void Repeated_clicks_that_close_a_reward_window_buy_nothing_below_it(string way, bool paysAgain = false)
    {
        Show(
            $"""
            {Shop}
            <object id="got" active="false" touch="box">
              <veil /><button style="primary" size="300 60" click="#ear.Hear(ok); #got.SetActive(false)" />
            </object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        new Hand(Player, way, new Vector2(100, 0)).Press();
        MisclickGuard.NotePayment();
        Root.FindDescendant("got")!.SetActive(true);
        Player.Pass(4);
        if (paysAgain)
        {
            MisclickGuard.NotePayment();
            Player.Pass(4);
        }

        new Hand(Player, way, new Vector2(-100, 0)).StrikeOn(2, 4);
        Assert.Equal("buy ok", Heard());
    }

    [Fact]
    public void Moving_the_focus_or_mouse_to_another_item_allows_buying_it_with_one_press()
    {
        Show(
            """
            <button id="a" at="left" size="300 60" click="#ear.Hear(a)"><MisclickGuard IsExpected="true" /></button>
            <button id="b" at="right" size="300 60" click="#ear.Hear(b)"><MisclickGuard IsExpected="true" /></button>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Press(Key.Tab);
        foreach (var onwards in (Key[])[Key.Right, Key.Left, Key.Right])
        {
            Player.Press(Key.Enter);
            MisclickGuard.NotePayment();
            Player.Pass(0.3f);
            Player.Press(Key.Enter);
            Player.Press(onwards);
            Player.Pass(0.3f);
            Assert.Null(Player.Seek("ui_overlay/shade"));
        }

        Assert.Equal("a b a", Heard());
        foreach (string id in (string[])["a", "b", "a"])
        {
            new Hand(Player, "mouse", The<Widget>(id).ScreenBounds.Centre).Press();
            MisclickGuard.NotePayment();
            Player.Pass(0.3f);
        }

        Assert.Equal("a b a", Heard());

        // Repeated presses beside the buttons do not block the purchases either.
        Player.Pass(2);
        foreach (string id in (string[])["a", "b"])
        {
            new Hand(Player, "touch", The<Widget>(id).ScreenBounds.Centre).Press();
            MisclickGuard.NotePayment();
            for (int i = 0; i < 10; i++)
            {
                Player.Pass(0.2f);
                new Hand(Player, "touch", new Vector2(0, 200)).Press();
            }
        }

        Assert.Equal("a b", Heard());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void A_button_that_just_appeared_under_the_pointer_ignores_repeated_clicks(string way)
    {
        Show(
            """
            <button id="claim" size="100" click="#ear.Hear(claim)" />
            <button id="go" size="100" active="false" click="#ear.Hear(go)" />
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        hand.Press();
        Player.Pass(0.25f);
        Root.FindDescendant("claim")!.SetActive(false);
        Root.FindDescendant("go")!.SetActive(true);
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
    public void Fight_buttons_react_to_every_press_however_quickly_they_alternate(string way)
    {
        Show(
            """
            <object size="80" touch="box"><TouchEar /></object>
            <object at="center 100 0" size="80" touch="box"><TouchEar /></object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Hand attack = new(Player, way),
            skill = new(Player, way, new Vector2(100, 0));
        for (int i = 0; i < 5; i++)
        {
            attack.StrikeOn(8, 0.1f);
            skill.StrikeOn(8, 0.1f);
        }

        Assert.Equal(10, Heard().Split(' ').Count(static word => word == "click"));
    }

    [Theory]
    [InlineData("", "close")]
    [InlineData("usable='false' tooltip='text_key_ui_ok'", "again")]
    public void Without_a_default_button_Enter_clicks_the_first_usable_control_that_is_declared_as_the_start(
        string state,
        string taken
    )
    {
        Show(
            $"""
            <FocusStart controls="#close #again" />
            <button id="close" at="left" size="300 60" {state} click="#ear.Hear(close)" />
            <button id="again" style="primary" shortcut="None" at="right" size="300 60"
                click="#ear.Hear(again)"><MisclickGuard /></button>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        new Hand(Player, "mouse", new Vector2(0, 200)).Press();
        Player.Pass(2);
        Assert.Equal(taken, Insist(new Hand(Player, "Enter")));
    }

    [Theory]
    [InlineData("<MisclickGuard />")]
    [InlineData("""<MisclickGuard IsExpected="true" />""")]
    public void A_list_can_be_dragged_by_a_guarded_button(string mark)
    {
        string goods = $"""<button style="row" size="400 90" click="#ear.Hear(buy)">{mark}</button>""";
        Show(
            $"""
            <scroll id="list" size="400 200"><grid cell="400 100" columns="1">
              {goods.Replace("<button", "<button id=\"goods\"")}{goods}{goods}{goods}
            </grid></scroll>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        MisclickGuard.NotePayment();
        Player.Drag("goods", new Vector2(0, 100));
        Assert.Equal(("", true), (Heard(), The<ScrollView>("list").Offset > 50));
    }

    [Fact]
    public void The_focus_starts_on_the_declared_button_beside_a_guarded_one()
    {
        Show(
            """
            <button id="show" at="top" click="#ear.Hear(show); #end.SetActive(true)" />
            <object id="end" active="false">
              <veil /><FocusStart controls="#close" />
              <button style="primary" at="right" click="#ear.Hear(again)"><MisclickGuard /></button>
              <button id="close" at="center 100 0" click="#ear.Hear(close)" /><button at="left"
                  click="#ear.Hear(help)" />
            </object>
            """
        );
        foreach (var key in (Key[])[Key.Tab, Key.Enter, Key.Enter, Key.Right, Key.Enter])
            Player.Press(key);
        Assert.Equal("show close again", Heard());
    }

    [Fact]
    public void Finishing_a_text_line_does_not_answer_a_question_that_appeared_over_it()
    {
        Show(
            """<input id="line" autoFocus="true" at="top" submitted="#ear.Hear(sent)" />"""
                + Fight.Replace("{0}", "<MisclickGuard />")
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Type("At ");
        Root.FindDescendant("window")!.SetActive(true);
        Player.Pass(2);
        Player.Type("nine");
        Player.Press(Key.Enter);
        Assert.Equal("sent", Heard());
    }

    [Theory]
    [InlineData("PadSouth")]
    [InlineData("Enter")]
    public void A_suggested_text_is_accepted_after_a_pause_but_not_by_repeated_presses(string way)
    {
        Show(
            """
            <object id="window" active="false" touch="box">
              <MisclickGuard /><veil /><input id="name" autoFocus="true" />
              <button id="ok" style="primary" at="bottom" size="300 60" click="#ear.Hear(taken)" />
            </object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        foreach (float rests in Rhythms)
        {
            hand.Press();
            Player.Pass(rests / 2);
            Root.FindDescendant("window")!.SetActive(true);
            The<TextField>("name").Suggest("Rowan123");
            for (float seen = rests / 2; seen < 1; seen += rests)
            {
                Player.Pass(seen == rests / 2 ? seen : rests);
                hand.Press();
            }

            Assert.Equal((rests, ""), (rests, Heard()));
            Player.Pass(1.1f);
            hand.Press();
            Assert.Equal((rests, "taken"), (rests, Heard()));
            Root.FindDescendant("window")!.SetActive(false);
        }
    }

    [Theory]
    [InlineData("touch", "touch", 120, 0)]
    [InlineData("Enter", "Escape")]
    [InlineData("PadSouth", "PadEast")]
    public void Alternating_two_keys_or_fingers_after_a_payment_pays_only_once(
        string way,
        string other,
        float x = 0,
        float y = 0
    )
    {
        Show(Shop);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(0.4f);
        Player.Press(Key.Tab);
        Hand buying = new(Player, way),
            drumming = new(Player, other, new Vector2(x, y));
        buying.Press();
        MisclickGuard.NotePayment();
        for (int i = 0; i < 10; i++)
        {
            Player.Pass(0.2f);
            (i % 2 == 0 ? drumming : buying).Press();
        }

        Assert.Equal("buy", Heard());
    }

    [Theory]
    [MemberData(nameof(Hand.Ways), MemberType = typeof(Hand))]
    public void A_window_opened_by_the_player_reacts_to_repeated_presses(string way)
    {
        Show(Fight.Replace("{0}", ""));
        Player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(Player, way);
        Player.Press(Key.Tab);
        foreach (float pace in Hand.Paces)
        {
            hand.Press();
            Root.FindDescendant("window")!.SetActive(true);
            Heard();
            hand.StrikeOn(pace, 0.4f + 1.2f / pace);
            Assert.Contains("answer", Heard());
            Root.FindDescendant("window")!.SetActive(false);
            Player.Pass(1);
        }
    }

    private string Insist(Hand hand)
    {
        Player.Insist(hand.Press);
        return Heard();
    }

    [Fact]
    public void A_key_for_the_hero_does_not_click_a_button_that_gets_the_focus_when_a_cutscene_starts()
    {
        Show(
            """
            <button click="#ear.Hear(auto)" />
            <object id="box"><veil /><button style="primary" click="#box.SetActive(false)" /></object>
            """
        );
        var hero = new SceneObject("hero").Add<Steering>();
        MisclickGuard.SetFighting(true);
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(1);
        Player.Press(Key.Tab);
        Player.Press(Key.Enter);
        Player.Pass(1);
        Assert.False(Player.HasFocus);

        hero.Enabled = false;
        Player.Step();
        Player.Press(Key.PadSouth);
        Assert.Equal(("", true), (Heard(), Player.HasFocus));
    }

    [Theory]
    [InlineData(Key.X)]
    [InlineData(Key.W)]
    public void If_the_focus_jumps_to_a_price_drumming_on_two_keys_buys_nothing_until_a_pause(Key otherKey)
    {
        Show(
            """
            <button id="free" at="top" size="300 60" />
            <button id="buy" size="300 60" click="#ear.Hear(buy)"><MisclickGuard IsExpected="true" /></button>
            <button at="bottom" size="300 60" shortcut="X" click="#ear.Hear(x)" />
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(1);
        Player.Press(Key.Tab);
        Drum(times: 3);
        Root.FindDescendant("free")!.SetActive(false);
        Drum(times: 10);
        Assert.DoesNotContain("buy", Heard());
        Player.Pass(1.1f);
        Player.Press(Key.Enter);
        Assert.Equal("buy", Heard());

        void Drum(int times)
        {
            for (int i = 0; i < times; i++)
            {
                Player.Press(Key.Enter);
                Player.Pass(0.1f);
                Player.Press(otherKey);
                Player.Pass(0.1f);
            }
        }
    }
}
