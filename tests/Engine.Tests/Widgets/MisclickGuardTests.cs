namespace Orvane.Engine.Tests;

/// <summary>Tests the three rules against accidental presses, with every input device.</summary>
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
        <button id="buy" style="primary" size="300 60" click="#ear.Hear(buy)"><MisclickGuard />
        </button>
        """;

    /// <summary>Players may buy several things in a row, but mean a double click only once.</summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void A_guarded_button_counts_a_double_press_once_and_each_later_press(string way)
    {
        Show(Shop);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var hand = new Hand(Player, way);
        foreach (var (rest, bought) in ((float, string)[])[(0.1f, "buy"), (0.4f, ""), (0.4f, "buy"), (0.4f, "buy")])
        {
            hand.Press();
            Assert.Equal((rest, bought), (rest, Heard()));
            Player.Wait(rest);
        }
    }

    /// <summary>The next row takes the place of a row that disappears.</summary>
    [Theory]
    [InlineData("mouse", "", "first second")]
    [InlineData("Enter", "", "first second")]
    [InlineData("mouse", "<MisclickGuard />", "first")]
    [InlineData("Enter", "<MisclickGuard />", "first")]
    public void A_double_press_hits_two_rows_of_a_list_unless_they_have_guards(string way, string guard, string heard)
    {
        Show(
            $"""
            <scroll size="300 200"><table>
              <object id="a" size="300 80"><button name="claim" size="200 60"
                  click="#ear.Hear(first); #a.Destroy()">{guard}</button></object>
              <object size="300 80"><button name="claim" size="200 60"
                  click="#ear.Hear(second)">{guard}</button></object>
            </table></scroll>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var first = Root.FindDescendant("a")!.Find<Button>()!.Owner;
        if (way == "Enter")
            Player.FocusedControl = first;
        var hand = new Hand(Player, way, first.Get<Widget>()!.ScreenBounds.Centre);
        hand.Press();
        Player.Wait(0.15f);
        hand.Press();
        Assert.Equal(heard, Heard());
    }

    /// <summary>The player still presses the keys for attacks when the fight is over.</summary>
    [Theory]
    [InlineData("Space", "")]
    [InlineData("PadSouth", "")]
    [InlineData("Enter", "buy")]
    public void For_a_second_after_a_fight_its_keys_buy_nothing_but_Enter_does(string way, string bought)
    {
        Show(Shop);
        Player.RequireReactionTime();
        MisclickGuard.SetFighting(true);
        Player.Wait(0.4f);
        MisclickGuard.SetFighting(false);
        Player.FocusedControl = Root.FindDescendant("buy");
        var hand = new Hand(Player, way);
        Player.Wait(0.5f);
        hand.Press();
        Assert.Equal(bought, Heard());
        Player.Wait(0.6f);
        hand.Press();
        Assert.Equal("buy", Heard());
    }

    /// <summary>The player may have meant what the first click removed.</summary>
    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void The_second_click_of_a_double_click_does_not_hit_what_was_behind_a_window(string way)
    {
        Show(
            """
            <button style="primary" size="300 60" click="#ear.Hear(behind)" />
            <object id="window" touch="box">
              <veil /><button size="300 60" click="#ear.Hear(close); #window.SetActive(false)" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var hand = new Hand(Player, way);
        hand.Press();
        Player.Wait(0.1f);
        hand.Press();
        Assert.Equal("close", Heard());
        Player.Wait(0.4f);
        hand.Press();
        Assert.Equal("behind", Heard());
    }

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
        Player.RequireReactionTime();
        var hand = new Hand(Player, blow);
        foreach (var (pace, isFramed) in ((float, bool)[])[(0.7f, true), (3, false), (8, true)])
        {
            hand.PressRepeatedly(pace, 3);
            Root.FindDescendant("window")!.SetActive(true);
            if (isFramed)
                Player.FocusedControl = Root.FindDescendant("answer");
            hand.PressRepeatedly(pace, 5);
            Assert.Equal((pace, isFramed, ""), (pace, isFramed, Heard()));
            new Hand(Player, answer).Press();
            Assert.Equal((pace, isFramed, "answer"), (pace, isFramed, Heard()));
            Root.FindDescendant("window")!.SetActive(false);
            Player.Wait(0.4f);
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
        Player.RequireReactionTime();
        new Hand(Player, "mouse", new Vector2(0, 200)).Press();
        Root.FindDescendant("window")!.SetActive(true);
        Player.Wait(0.4f);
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
        Player.RequireReactionTime();
        var hand = new Hand(Player, way);
        hand.Hold();
        Player.Wait(1);
        Root.FindDescendant("window")!.SetActive(true);
        for (int i = 0; i < 60; i++)
        {
            if (!hand.IsPointer)
                Player.Feed.KeyRepeat(Enum.Parse<Key>(way));
            Player.Wait(0.05f);
        }

        hand.LetGo();
        Assert.DoesNotContain("answer", Heard());
        hand.Press();
        Assert.Equal("answer", Heard());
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
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Player.FocusedControl = Root.FindDescendant("raise");
        Player.Feed.KeyDown(Key.Enter);
        for (int i = 0; i < 12; i++)
        {
            Player.Wait(0.05f);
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
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var hand = new Hand(Player, way);
        hand.Hold();
        Player.Wait(3);
        hand.LetGo();
        Assert.Equal("a", Heard());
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
        Player.RequireReactionTime();
        Hand attack = new(Player, way),
            skill = new(Player, way, new Vector2(100, 0));
        for (int i = 0; i < 5; i++)
        {
            attack.PressRepeatedly(8, 0.1f);
            skill.PressRepeatedly(8, 0.1f);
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
        Player.RequireReactionTime();
        new Hand(Player, "mouse", new Vector2(0, 200)).Press();
        Player.Wait(2);
        new Hand(Player, "Enter").Press();
        Assert.Equal(taken, Heard());
    }

    [Fact]
    public void A_list_can_be_dragged_by_a_guarded_button()
    {
        string goods = """<button style="row" size="400 90" click="#ear.Hear(buy)"><MisclickGuard /></button>""";
        Show(
            $"""
            <scroll id="list" size="400 200"><grid cell="400 100" columns="1">
              {goods.Replace("<button", "<button id=\"goods\"")}{goods}{goods}{goods}
            </grid></scroll>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(0.4f);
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
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Player.Type("At ");
        Root.FindDescendant("window")!.SetActive(true);
        Player.Wait(2);
        Player.Type("nine");
        Player.Press(Key.Enter);
        Assert.Equal("sent", Heard());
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
        Player.RequireReactionTime();
        Player.Wait(1);
        Player.Press(Key.Tab);
        Player.Press(Key.Enter);
        Player.Wait(1);
        Assert.False(Player.HasFocus);

        hero.Enabled = false;
        Player.Step();
        Player.Press(Key.PadSouth);
        Assert.Equal(("", true), (Heard(), Player.HasFocus));
    }
}
