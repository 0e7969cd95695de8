namespace Orvane.Engine.Tests;

public class FocusTests : InterfaceTest
{
    /// <summary>A bag with a panel that opens beside it, and a message box that opens over both.</summary>
    private const string Bag = """
        <object id="bag" at="left" size="200 200">
          <button id="first" at="top" click="#ear.Hear(first)" />
          <button id="second" at="bottom" click="#ear.Hear(second); #panel.SetActive(true)" />
        </object>
        <window id="panel" at="right" size="400 200" active="false" close="#panel.SetActive(false)">
          <FocusStart controls="#wear" />
          <button id="sell" at="left" click="#ear.Hear(sell); #box.SetActive(true)" />
          <button id="wear" style="primary" at="right" click="#ear.Hear(wear)" />
        </window>
        <object id="box" active="false">
          <veil />
          <button id="no" at="center -100 0" click="#ear.Hear(no); #box.SetActive(false)" />
          <button id="yes" style="primary" at="center 100 0"
              click="#ear.Hear(yes); #box.SetActive(false); #panel.SetActive(false)" />
        </object>
        """;

    /// <summary>A menu that is hidden while a profile is open.</summary>
    private const string Ranks = """
        <object id="menu" size="600 400">
          <veil /><button at="top" click="#ear.Hear(row); #menu.SetActive(false); #profile.SetActive(true)" />
          <button id="start" style="primary" at="bottom"
              click="#ear.Hear(start); #start.SetActive(false); #cancel.SetActive(true)" />
          <button id="cancel" at="bottom" active="false" click="#ear.Hear(cancel)" />
        </object>
        <object id="profile" active="false">
          <button /><button at="top" shortcut="Escape" click="#profile.SetActive(false); #menu.SetActive(true)" />
        </object>
        """;

    [Theory]
    [InlineData("Tab Tab Enter Enter", "second wear")]
    [InlineData("Tab Tab Enter Left Enter Left Enter Enter", "second sell no sell")]
    [InlineData("Tab Tab Enter Left Enter Enter Enter", "second sell yes second")]
    [InlineData("Tab Tab Enter Escape Up Enter", "second first")]
    public void An_opened_window_focuses_its_default_button_and_returns_the_focus_when_closed(string keys, string heard)
    {
        Show(Bag);
        Press(keys);
        Assert.Equal(heard, Heard());
    }

    [Fact]
    public void The_focus_stays_on_the_selection_when_a_default_button_becomes_usable()
    {
        Show(
            """
            <button id="sword" at="left" click="#ear.Hear(sword)" />
            <button id="melt" style="primary" at="right" usable="false" click="#ear.Hear(melt)" />
            """
        );
        Press("Tab Enter");
        The<Button>("melt").Usable = true;
        Press("Enter Right Enter");
        Assert.Equal("sword sword melt", Heard());
    }

    [Fact]
    public void A_list_keeps_the_focus_when_its_row_disappears_and_scrolls_it_into_view()
    {
        Show(
            """
            <scroll id="list" size="300 200"><table id="rows">
              <button id="r1" size="200 80" click="#ear.Hear(r1)" />
              <button id="r2" size="200 80" click="#ear.Hear(r2); #r2.SetActive(false)" />
              <button id="r3" size="200 80" click="#ear.Hear(r3)" />
              <button id="r4" size="200 80" click="#ear.Hear(r4)" />
              <button id="r5" size="200 80" click="#ear.Hear(r5)" />
              <button id="r6" size="200 80" click="#ear.Hear(r6)" />
            </table></scroll>
            <button id="below" at="bottom" click="#ear.Hear(below)" />
            """
        );
        Press("Tab Down Enter Enter");
        Assert.Equal("r2 r3", Heard());

        Press("Down Down Down Enter");
        Player.Pass(1);
        Assert.Equal(232, The<ScrollView>("list").Offset, 1f);
        Press("Down Enter Up PageUp");
        Player.Pass(1);
        Press("Enter");
        Assert.Equal("r6 below r4", Heard());
    }

    [Theory]
    [InlineData("""<button style="tab" chosen="true" """, 1.2f)]
    [InlineData("""<toggle style="tab" group="pages" value="true" """, 0.1f)]
    public void The_focus_moves_to_the_next_row_after_the_last_default_button_of_a_list(string tab, float rests)
    {
        Show(
            $"""
            {tab} at="top" click="#ear.Hear(tab)" />
            <scroll size="300 300"><table>
              <object size="300 80"><button id="a" style="primary" size="60 40"
                  click="#ear.Hear(a); #a.SetActive(false)" /></object>
              <object size="300 80"><button id="b" style="primary" size="60 40"
                  click="#ear.Hear(b); #b.SetActive(false)" /></object>
              <object size="300 80"><button size="60 40" click="#ear.Hear(go)" /></object>
            </table></scroll>
            """
        );
        Press("Tab");
        for (int strike = 0; strike < 4; strike++)
        {
            Press("Enter");
            Player.Pass(rests);
        }

        Press("Down Enter");
        Assert.Equal("a b go go go", Heard());
    }

    [Fact]
    public void A_screen_opened_by_a_key_gets_the_focus_even_after_a_last_default_button()
    {
        const string Screen = """
            <scene><ui><UiCamera /><TouchEar id="ear" />{0}</ui></scene>
            """;
        Player.AddLayouts(
            (
                "scenes/one",
                Screen.Replace(
                    "{0}",
                    """
                    <object><button id="claim" style="primary" click="#ear.Hear(claim); #claim.SetActive(false)" />
                    <button at="left" /></object>
                    """
                )
            ),
            ("scenes/two", Screen.Replace("{0}", """<scroll size="300"><button click="#ear.Hear(row)" /></scroll>"""))
        );
        Scenes.Load("one");
        Player.Step();
        Press("Tab Enter");
        Scenes.Load("two");
        Player.Pass(0.6f);
        Press("Enter");
        Assert.Equal("claim row", Heard());
    }

    [Fact]
    public void Arrow_keys_enter_a_list_at_its_first_row_and_leave_it_to_the_panel_beside_it()
    {
        Show(
            """
            <button at="top-left" size="100 40" click="#ear.Hear(tab)" />
            <scroll at="left" size="600 300"><table>
              <object size="600 80"><button at="right" size="60 40" click="#ear.Hear(gift 1)" /></object>
              <object size="600 80"><button at="right" size="60 40" click="#ear.Hear(gift 2)" /></object>
            </table></scroll>
            <button at="bottom-left" size="100 40" click="#ear.Hear(sort)" />
            <button at="right" size="100 40" click="#ear.Hear(buy)" />
            """
        );
        Press("Tab Enter Down Enter Down Enter Down Enter Up Up Right Enter");
        Assert.Equal("tab gift 1 gift 2 sort buy", Heard());
    }

    [Fact]
    public void Arrow_keys_enter_tabs_at_the_open_one_and_reach_an_advert_only_upwards()
    {
        Show(
            """
            <object>
              <button style="tab" at="top -120 0" size="100 40" click="#ear.Hear(first)" />
              <button style="tab" chosen="true" at="top 0 0" size="100 40" click="#ear.Hear(open)" />
              <button style="tab" at="top 120 0" size="100 40" click="#ear.Hear(last)" />
            </object>
            <object><FocusOrder IsMinor="true" /><button at="top 0 80" size="400 60"
                click="#ear.Hear(advert)" /></object>
            <button at="bottom 0 0" size="100 40" click="#ear.Hear(buy)" />
            <button at="bottom 120 0" size="100 40" click="#ear.Hear(sell)" />
            """
        );
        Press("Tab Down Enter Right Enter Up Enter Up Enter");
        Assert.Equal("buy sell advert open", Heard());
    }

    [Fact]
    public void Down_follows_buttons_in_a_ring_instead_of_crossing_it()
    {
        Show(
            """
            <button at="center 0 -160" size="40" click="#ear.Hear(top)" />
            <button at="center 60 -80" size="40" click="#ear.Hear(right)" />
            <button at="center -60 80" size="40" click="#ear.Hear(left)" />
            <button at="center 0 160" size="40" click="#ear.Hear(bottom)" />
            """
        );
        Press("Tab Enter Down Enter");
        Assert.Equal("top right", Heard());
    }

    [Fact]
    public void A_text_field_shows_the_focus_for_keyboard_users_but_not_for_the_mouse()
    {
        Show(
            """
            <input id="name" width="300" /><button at="bottom" click="#box.SetActive(true)" />
            <object id="box" active="false"><veil /><input id="line" autoFocus="true" width="300" /></object>
            """
        );
        Press("Tab");
        Player.Type("Ada");
        Assert.NotNull(Player.Seek("focus"));
        Press("Down Enter");
        Player.Pass(0.6f);
        Assert.True(The<TextField>("line").HasFocus);
        Assert.NotNull(Player.Seek("focus"));
        Player.Tap("line");
        Assert.Null(Player.Seek("focus"));
    }

    [Theory]
    [InlineData("", "Right Enter", "search")]
    [InlineData("Ada", "Right Enter", "")]
    [InlineData("Ada", "Enter Right Enter", "sent search")]
    [InlineData("Ada", "Enter Left Right Right Enter", "sent search")]
    public void Right_moves_on_from_the_end_of_a_text_field_in_which_nobody_is_typing(
        string written,
        string keys,
        string heard
    )
    {
        Show(
            """
            <input id="line" size="300 40" submitted="#ear.Hear(sent)" />
            <button at="right" click="#ear.Hear(search)" />
            """
        );
        Press("Tab");
        if (written != "")
            Player.Type(written);
        Press(keys);
        Assert.StartsWith(heard, Heard());
        Assert.Equal(heard.Contains("search"), Player.Framed?.Get<Button>() != null);
    }

    [Theory]
    [InlineData("Down", "text")]
    [InlineData("Right", "text")]
    [InlineData("PadDown", "post")]
    [InlineData("PadRight", "post")]
    [InlineData("PadUp PadDown", "text")]
    public void A_gamepad_leaves_a_message_at_its_end_and_the_arrow_keys_only_move_the_caret(string keys, string framed)
    {
        Show(
            """
            <button at="top" />
            <input id="text" size="300 80" multiline="true" submitted="#ear.Hear(sent)" />
            <button id="post" at="bottom-right" />
            """
        );
        Press("Tab Down");
        Player.Type("One\nTwo");
        Press(keys);
        Assert.Equal(framed, Player.Framed?.Name);
    }

    [Fact]
    public void The_focus_highlight_fades_with_its_button()
    {
        Show("""<object id="page" size="200"><button id="claim" style="primary" /></object>""");
        Press("Tab");
        The<Widget>("page").Alpha = 0.25f;
        Player.Pass(0.3f);
        Assert.Equal(0.25f, Player.Widget("ui_overlay/focus").Get<Sprite>()!.Alpha);
    }

    [Fact]
    public void Down_reaches_a_shorter_last_grid_row_before_the_button_below()
    {
        Show(
            """
            <scroll size="300 200"><grid cell="60 60" columns="4">
              <button size="50" /><button size="50" /><button size="50" /><button size="50" click="#ear.Hear(4)" />
              <button size="50" click="#ear.Hear(5)" />
            </grid></scroll>
            <button at="bottom 60 8" size="300 40" click="#ear.Hear(sort)" />
            """
        );
        Press("Tab Right Right Right Enter Down Enter Down Enter");
        Assert.Equal("4 5 sort", Heard());
    }

    [Fact]
    public void Tab_visits_every_button_once_in_the_order_of_the_layout_including_disabled_ones_with_a_reason()
    {
        Localization.Load("key,English\nwhy,Not yet");
        Show(
            """
            <window size="600 400" close="#ear.Hear(close)">
              <object at="left" size="200">
                <button at="top" click="#ear.Hear(1)" />
                <button id="two" at="bottom" click="#ear.Hear(2)"><TouchArea Size="50" /></button>
              </object>
              <object at="right" size="200"><button at="top" click="#ear.Hear(3)" /><button at="bottom"
                  click="#ear.Hear(4)" /></object>
              <button at="bottom" usable="false" tooltip="why"
                  click="#ear.Hear(off)" /><button at="bottom-left" usable="false" />
              <button at="bottom-right" click="#ear.Hear(5)" />
            </window>
            """
        );
        Press("Tab Enter Tab Enter Tab Enter Tab Enter Tab Enter");
        Player.Pass(0.5f);
        Assert.Equal("1 2 3 4", Heard());
        Assert.Equal(["Not yet"], Player.Texts);

        Press("Tab Enter Tab Enter Tab Enter");
        Assert.Equal("5 close 1", Heard());
    }

    [Fact]
    public void Arrow_keys_follow_the_order_of_a_path_and_turn_the_page_at_its_end()
    {
        Show(
            """
            <object size="600 400">
              <FocusOrder IsPath="true" />
              <button size="60" at="bottom-left" shortcut="Enter" click="#ear.Hear(1)" />
              <button size="60" at="top" click="#ear.Hear(2)" />
              <button size="60" at="left" click="#ear.Hear(3)" />
            </object>
            <object at="bottom" size="50" touch="box"><KeyBinding key="Right" pressed="#ear.Hear(page)" /></object>
            """
        );
        Press("Right Tab Right Enter Right Enter Right Left Enter");
        Assert.Equal("page 2 3 page 2", Heard());
    }

    [Fact]
    public void The_focus_follows_a_page_that_turns_by_itself()
    {
        Show(
            """
            <scroll size="200" horizontal="true" bar="false" pageLength="200" turnsAfter="3"><grid cell="200 200"
                columns="0">
              <button size="180 60" click="#ear.Hear(1)" /><button size="180 60" click="#ear.Hear(2)" />
              <button size="180 60" click="#ear.Hear(3)" />
            </grid></scroll>
            """
        );
        Press("Tab Enter");
        Player.Pass(4.5f);
        Press("Enter Tab");
        Player.Pass(1);
        Press("Enter");
        Assert.Equal("1 2 3", Heard());
    }

    [Fact]
    public void A_page_with_a_declared_start_gets_the_focus_even_if_it_loads_first()
    {
        Show(
            """
            <object size="600 400">
              <object id="search"><button id="join" click="#ear.Hear(join); #search.SetActive(false)" /></object>
              <object id="guild" active="false">
                <FocusStart controls="#members" />
                <button id="members" style="tab" chosen="true" at="left" click="#ear.Hear(members)" />
              </object>
              <button at="bottom-right" click="#ear.Hear(help)" />
            </object>
            """
        );
        Press("Tab Enter");
        Player.Pass(0.4f);
        Root.FindDescendant("guild")!.SetActive(true);
        Player.Pass(0.1f);
        Press("Enter");
        Assert.Equal("join members", Heard());
    }

    [Fact]
    public void A_window_without_a_default_button_focuses_its_first_button_or_top_row()
    {
        Show(
            """
            <button id="open" at="bottom" click="#ear.Hear(open); #box.SetActive(true)" />
            <object id="box" active="false">
              <veil />
              <window size="600 300" close="#ear.Hear(close); #box.SetActive(false)">
                <button at="left" size="100 80" click="#ear.Hear(daily)" />
                <button at="right" size="100 80" click="#ear.Hear(weekly); #rows.SetActive(true)" />
              </window>
            </object>
            <object id="rows" active="false">
              <veil />
              <scroll size="300 200"><table>
                <button style="primary" size="200 80" click="#ear.Hear(claim 1)" />
                <button style="primary" size="200 80" click="#ear.Hear(claim 2)" />
              </table></scroll>
            </object>
            """
        );
        Press("Tab Enter");
        Player.Pass(0.4f);
        Press("Enter Right Enter Enter");
        Assert.Equal("open daily weekly claim 1", Heard());
    }

    [Fact]
    public void A_list_can_be_entered_from_the_side_at_any_height_and_left_from_its_last_row()
    {
        Show(
            """
            <button at="left 0 31" size="100 4" click="#ear.Hear(place)" />
            <scroll size="300 200" padding="6"><table>
              <button size="200 60" click="#ear.Hear(r1)" /><button size="200 60" click="#ear.Hear(r2)" />
              <button size="200 60" click="#ear.Hear(r3)" /><button size="200 60" click="#ear.Hear(r4)" />
            </table></scroll>
            <button at="bottom" size="100 40" click="#ear.Hear(below)" />
            """
        );
        Press("Tab Enter Right Enter Down Down Enter Down Enter");
        Assert.Equal("place r2 r4 below", Heard());
    }

    [Fact]
    public void Arrow_keys_do_not_skip_a_button_between_two_buttons_of_the_same_group()
    {
        Show(
            """
            <object size="600 400">
              <button at="top" size="200 60" click="#ear.Hear(slot)" />
              <button at="bottom" size="200 60" click="#ear.Hear(sell)" />
            </object>
            <object size="600 40"><button size="40" click="#ear.Hear(room)" /></object>
            """
        );
        Press("Tab Enter Down Enter Down Enter Up Enter Up Enter");
        Assert.Equal("slot room sell room slot", Heard());
    }

    [Fact]
    public void Arrow_keys_move_on_from_the_end_of_a_slider_and_below_the_last_row()
    {
        Show(
            """
            <slider id="volume" at="left" size="240 44" value="0.8" steps="11" />
            <button at="right" size="100 40" click="#ear.Hear(more)" />
            <button at="bottom-right 0 -160" size="100 40" click="#ear.Hear(close)" />
            """
        );
        Press("Tab Right Right Right Enter");
        Assert.Equal(1, The<Slider>("volume").Value);
        Press("Left Down Enter");
        Assert.Equal("more close", Heard());
    }

    [Fact]
    public void Arrow_keys_reach_the_panel_beside_a_row_of_buttons_at_any_height()
    {
        Show(
            """
            <sprite at="left" size="300 400">
              <button at="top" size="100 40" click="#ear.Hear(attack)" />
              <button at="top 0 60" size="100 40" click="#ear.Hear(defence)" />
            </sprite>
            <sprite at="right" size="300 400">
              <button at="bottom-left" size="100 40" click="#ear.Hear(strengthen)" />
              <button at="bottom-right 0 -60" size="100 40" click="#ear.Hear(passives)" />
            </sprite>
            """
        );
        Press("Tab Down Enter Right Enter Right Enter Left Enter");
        Assert.Equal("defence strengthen passives strengthen", Heard());
    }

    [Fact]
    public void The_start_button_reacts_to_Enter_before_there_is_a_focus_and_gets_it_in_a_window()
    {
        Show(
            """
            <button at="top" click="#ear.Hear(other)" />
            <FocusStart controls="#open" /><button id="open" click="#ear.Hear(open); #box.SetActive(true)" />
            <object id="box" active="false">
              <veil />
              <button style="tab" chosen="true" at="top" click="#ear.Hear(tab)" />
              <FocusStart controls="#invite" /><button id="invite" at="bottom" click="#ear.Hear(invite)" />
            </object>
            """
        );
        Press("Enter Enter");
        Assert.Equal("open invite", Heard());
    }

    [Theory]
    [InlineData("volume", "Enter", "")]
    [InlineData("volume", "PadSouth", "")]
    [InlineData("volume", "Enter", "apply")]
    [InlineData(null, "Enter", "")]
    public void Enter_never_changes_a_slider_and_only_clicks_the_default_button(
        string? framed,
        string key,
        string heard
    )
    {
        Show(
            $"""
            <FocusStart controls="#quality" /><slider id="quality" at="top" width="300" value="0.2" />
            <slider id="volume" width="300" value="0.2" />
            <button style="primary" at="bottom" active="{(heard != "" ? "true" : "false")}" click="#ear.Hear(apply)" />
            """
        );
        if (framed != null)
            Player.Framed = Player.Widget(framed);
        Press(key);
        Assert.Equal((0.2f, 0.2f, heard), (The<Slider>("quality").Value, The<Slider>("volume").Value, Heard()));
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void A_start_button_ignores_keys_pressed_before_its_window_was_visible(string way)
    {
        Show(
            """
            <object id="box" active="false"><veil /><FocusStart controls="#on" /><button id="on"
                click="#ear.Hear(on)" /></object>
            """
        );
        Player.Feed.ReactionSeconds = 0.35f;
        Root.FindDescendant("box")!.SetActive(true);
        Player.Pass(0.1f);
        var hand = new Hand(Player, way);
        hand.Press();
        Assert.Equal("", Heard());
        Player.Pass(0.5f);
        hand.Press();
        Assert.Equal("on", Heard());
    }

    [Theory]
    [InlineData("Enter Enter Enter Enter Enter", "element fire rate double go")]
    [InlineData("Tab Enter Enter Enter Enter Enter", "element fire rate double go")]
    [InlineData("Tab Enter Escape Enter", "element element")]
    [InlineData("Tab Enter Enter Up Enter Enter Enter", "element fire element fire element")]
    public void Enter_goes_through_the_unanswered_choices_in_order(string keys, string heard)
    {
        Show(
            """
            <object size="600 400">
              <FocusStart controls="#askElement #askRate #go" isChecklist="true" />
              <button at="top" click="#ear.Hear(element); #elements.SetActive(true)"><object id="askElement" /></button>
              <button click="#ear.Hear(rate); #rates.SetActive(true)"><object id="askRate" /></button>
              <button id="go" style="primary" at="bottom" active="false" click="#ear.Hear(go)" />
            </object>
            <object id="elements" active="false">
              <veil /><button at="top" shortcut="Escape" click="#elements.SetActive(false)" />
              <button style="primary" click="#ear.Hear(fire); #askElement.SetActive(false); #elements.SetActive(false)"
                  />
            </object>
            <object id="rates" active="false">
              <veil />
              <button style="primary"
                  click="#ear.Hear(double); #askRate.SetActive(false); #rates.SetActive(false); #go.SetActive(true)" />
            </object>
            """
        );
        Press(keys);
        Assert.Equal(heard, Heard());
    }

    [Fact]
    public void A_window_opened_by_a_key_gets_the_focus_automatically()
    {
        Show(
            """
            <button at="top" shortcut="L" click="#ear.Hear(open); #box.SetActive(true)" />
            <object id="box" active="false"><veil /><button click="#ear.Hear(first)" /></object>
            """
        );
        Press("L");
        Player.Pass(0.6f);
        Press("Enter");
        Assert.Equal("open first", Heard());
    }

    [Theory]
    [InlineData(Key.Left)]
    [InlineData(Key.PadLeft)]
    public void Movement_keys_do_not_close_a_notice_that_appears_while_the_hero_moves(Key way)
    {
        Show(
            """
            <button id="menu" />
            <object id="notice" active="false">
              <veil />
              <object size="4000" touch="box"><Button Shortcut="Enter"
                  Clicked="#ear.Hear(close); #notice.SetActive(false)" /></object>
            </object>
            """
        );
        new SceneObject("hero").Add<Steering>();
        Player.Framed = Root.FindDescendant("menu")!;
        Player.Step();
        Player.Press(Key.W);
        Assert.Null(Player.Framed);
        Player.Press(way);
        Root.FindDescendant("notice")!.SetActive(true);
        Player.Pass(0.6f);
        Player.Press(way);
        Assert.Equal("", Heard());
        Player.Press(Key.Enter);
        Assert.Equal("close", Heard());
    }

    [Fact]
    public void A_long_frame_does_not_count_as_time_to_see_the_new_focus()
    {
        Show(
            """
            <button at="top" click="#ear.Hear(map)" />
            <object id="box"><veil /><button style="primary" click="#ear.Hear(close); #box.SetActive(false)" /></object>
            """
        );
        Time.LongestStep = 0.1f;
        Press("Enter");
        Player.Step(2, 0.5f);
        Press("Enter");
        Assert.Equal("close", Heard());
    }

    [Fact]
    public void Enter_skips_an_animation_and_leaves_the_focus_in_its_place()
    {
        Show(
            """
            <button at="top" click="#ear.Hear(try); #show.SetActive(true)" />
            <button at="bottom" click="#ear.Hear(leave)" />
            <object id="show" size="4000" touch="box" active="false">
              <Button Shortcut="Enter" Clicked="#ear.Hear(hurry); #show.SetActive(false)" /><AlwaysTakesInput />
            </object>
            """
        );
        Press("Tab Enter");
        Player.Pass(1);
        Press("Enter Enter Enter Down Enter");
        Assert.Equal("try hurry try hurry leave", Heard());
    }

    [Theory]
    [InlineData(
        "a tab that opens a page keeps the frame",
        "Tab Enter Enter",
        "tab tab",
        """
            <button style="tab" at="top" click="#ear.Hear(tab); #page.SetActive(true)" />
            <object id="page" active="false"><button style="primary" click="#ear.Hear(buy)" /></object>
            """
    )]
    [InlineData(
        "a show that Enter hurries gets no frame beside it",
        "L . Enter",
        "open hurry",
        """
            <button at="top" shortcut="L" click="#ear.Hear(open); #box.SetActive(true)" />
            <object id="box" active="false">
              <veil /><object size="300" touch="box"><Button Shortcut="Enter" Clicked="#ear.Hear(hurry)" /></object>
              <button at="bottom" click="#ear.Hear(first)" />
            </object>
            """
    )]
    [InlineData(
        "a notice keeps the focus in its place until Enter closes the notice",
        "Tab Enter Down Enter Down Enter",
        "offer close leave",
        """
            <object size="600 400">
              <button at="top" click="#ear.Hear(offer); #box.SetActive(true)" />
              <button at="bottom" click="#ear.Hear(leave)" />
            </object>
            <object id="box" active="false">
              <veil /><object size="4000" touch="box"><Button Shortcut="Enter"
                  Clicked="#ear.Hear(close); #box.SetActive(false)" /></object>
            </object>
            """
    )]
    [InlineData(
        "a view that comes back has the frame where it was",
        "Tab Down Enter . Enter . Enter",
        "a2 b a2",
        """
            <object size="600 400">
              <object id="a" size="600 400">
                <button at="top" click="#ear.Hear(a1)" />
                <button at="bottom" click="#ear.Hear(a2); #a.SetActive(false); #b.SetActive(true)" />
              </object>
              <object id="b" active="false" size="600 400">
                <FocusStart controls="#leave" />
                <button id="leave" at="top" click="#ear.Hear(b); #b.SetActive(false); #a.SetActive(true)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "a panel that is closed gives it back to what has opened it",
        "Tab Enter Left Enter . Enter",
        "far no far",
        """
            <object size="1200 400">
              <object at="left" size="500 100">
                <button at="left" size="80 40" click="#ear.Hear(far); #panel.SetActive(true)" />
                <button at="right" size="80 40" click="#ear.Hear(near)" />
              </object>
              <object id="panel" at="right" size="500 100" active="false">
                <FocusStart controls="#yes" />
                <button at="left" size="80 40" click="#ear.Hear(no); #panel.SetActive(false)" />
                <button id="yes" style="primary" at="right" size="80 40" click="#ear.Hear(yes)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "who leads it back out of a panel goes on in the list",
        "Tab Enter Left Enter Enter",
        "a b c",
        """
            <object size="1200 600">
              <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
                <button style="row" size="280 50" click="#ear.Hear(a); #panel.SetActive(true)" />
                <button id="b" style="row" size="280 50" click="#ear.Hear(b); #b.SetActive(false)" />
                <button style="row" size="280 50" click="#ear.Hear(c)" />
              </grid></scroll>
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#yes" />
                <button id="yes" style="primary" shortcut="Enter" size="80 40" click="#ear.Hear(yes)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "a panel that he has led it into gives it back to its row",
        "Tab Down Down Enter Right Enter . Enter",
        "b no b",
        """
            <object size="1200 600">
              <button style="tab" chosen="true" at="top" click="#ear.Hear(tab)" />
              <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
                <button style="row" size="280 50" click="#ear.Hear(a)" />
                <button style="row" size="280 50" click="#ear.Hear(b); #panel.SetActive(true)" />
              </grid></scroll>
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#no" />
                <button id="no" size="80 40" click="#ear.Hear(no); #panel.SetActive(false)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "and so does one that another row has led into",
        "Tab Down Enter Left Down Right Down Enter . Enter",
        "a no b",
        """
            <object size="1200 600">
              <button style="tab" chosen="true" at="top" click="#ear.Hear(tab)" />
              <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
                <button style="row" size="280 50" click="#ear.Hear(a); #panel.SetActive(true)" />
                <button style="row" size="280 50" click="#ear.Hear(b)" />
              </grid></scroll>
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#first" />
                <button id="first" size="80 40" />
                <button at="bottom" size="80 40" click="#ear.Hear(no); #panel.SetActive(false)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "a page with a declared start gives it back to its opener",
        "Tab Down Enter . Escape . Enter",
        "a a",
        """
            <object size="1200 600">
              <object at="top" size="1200 300">
                <button style="tab" chosen="true" at="top" click="#ear.Hear(tab)" />
                <object id="own" at="bottom" size="600 60">
                  <button click="#ear.Hear(a); #own.SetActive(false); #view.SetActive(true)" />
                </object>
              </object>
              <object id="view" at="bottom" size="1200 300" active="false">
                <FocusStart controls="#leave" />
            <button id="leave" shortcut="Escape" click="#view.SetActive(false); #own.SetActive(true)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "an empty view has it on its mark",
        "Tab Enter Right Enter . Enter",
        "a grow back",
        """
            <object size="1200 600">
              <object at="left" size="300 400">
                <scroll at="top" size="300 180"><grid cell="300 60" columns="1">
                  <button id="a" style="row" size="280 50" click="#ear.Hear(a); #panel.SetActive(true)" />
                </grid></scroll>
                <button at="bottom" size="80 40" click="#ear.Hear(buy)" />
              </object>
              <object id="panel" at="right" size="300 600" active="false">
                <button size="80 40"
                    click="#ear.Hear(grow); #a.SetActive(false); #panel.SetActive(false); #view.SetActive(true)" />
              </object>
              <object id="view" at="right" size="300 600" active="false">
                <FocusStart controls="#back" /><button id="back" at="bottom" click="#ear.Hear(back)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "one step too far is taken back",
        "Tab Right Down Up Enter",
        "b",
        """
            <button at="left" size="80 40" click="#ear.Hear(a)" />
            <button at="right" size="80 40" click="#ear.Hear(b)" />
            <button at="bottom" size="900 40" />
            """
    )]
    [InlineData(
        "under a window it waits beside the button that has gone",
        "Tab Enter . Enter . Enter",
        "a ok b",
        """
            <object size="1200 600">
              <object at="left" size="300 600">
                <button id="a" at="top" click="#ear.Hear(a); #a.SetActive(false); #box.SetActive(true)" />
                <button at="top 0 100" click="#ear.Hear(b)" /><button at="bottom" click="#ear.Hear(c)" />
              </object>
              <object id="box" active="false" size="1200 600">
                <veil /><button at="bottom" click="#ear.Hear(ok); #box.SetActive(false)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "a row is entered at what it does",
        "Tab Down Enter Left Enter",
        "go picture",
        """
            <button at="top-left" size="100 40" />
            <object size="600 60">
              <sprite sprite="row" at="left" size="60 60"
                  click="#ear.Hear(picture)"><FocusOrder IsMinor="true" /></sprite>
              <button at="right" size="100 40" click="#ear.Hear(go)" />
            </object>
            """
    )]
    [InlineData(
        "the bar at the top comes after the tabs below it",
        "Tab Tab Up Enter",
        "tab",
        """
            <object at="top" size="1200 40"><FocusOrder IsMinor="true" />
              <button at="center 100 0" size="40 40" click="#ear.Hear(bar)" /></object>
            <button at="center 0 -100" size="100 40" click="#ear.Hear(tab)" /><button at="center 100 0" size="40 40" />
            """
    )]
    [InlineData(
        "but it comes before what stands in another corner",
        "Tab Tab Up Enter",
        "bar",
        """
            <object at="top" size="1200 40"><FocusOrder IsMinor="true" />
              <button at="center 400 0" size="40 40" click="#ear.Hear(bar)" /></object>
            <button at="center -180 -240" size="40 40"
                click="#ear.Hear(corner)" /><button at="center 400 200" size="200 60" />
            """
    )]
    [InlineData(
        "and so it does after the panel beside a list",
        "Tab Left Enter",
        "panel",
        """
            <object size="1200 600">
              <object at="top" size="1200 40"><FocusOrder IsMinor="true" />
                <button at="center -60 0" size="40 40" click="#ear.Hear(bar)" /></object>
              <object at="left" size="400 500"><button at="bottom" size="200 40" click="#ear.Hear(panel)" /></object>
              <scroll at="right" size="600 460"><grid cell="100 100" columns="1"><button size="80 80" /></grid></scroll>
            </object>
            """
    )]
    [InlineData(
        "a list that has scrolled is entered at what it shows",
        "Tab Right PageDown . Enter Left Enter",
        "beside r4",
        """
            <scroll at="left" size="300 180"><table>
              <button size="280 60" click="#ear.Hear(r1)" /><button size="280 60" click="#ear.Hear(r2)" />
              <button size="280 60" click="#ear.Hear(r3)" /><button size="280 60" click="#ear.Hear(r4)" />
              <button size="280 60" click="#ear.Hear(r5)" /><button size="280 60" click="#ear.Hear(r6)" />
            </table></scroll>
            <button at="right" size="100 40" click="#ear.Hear(beside)" />
            """
    )]
    [InlineData(
        "a page that turns takes it along, though it was on the default choice",
        "Tab N . Enter",
        "two",
        """
            <object size="600 400">
              <object id="one"><button style="primary" click="#ear.Hear(one)" /></object>
              <object id="two" active="false"><button click="#ear.Hear(two)" /></object>
              <button at="bottom" shortcut="N" click="#one.SetActive(false); #two.SetActive(true)" />
            </object>
            """
    )]
    [InlineData(
        "what a button turns into has it, and no tab",
        "Tab Enter . Enter",
        "start cancel",
        """
            <object size="600 400">
              <button style="tab" chosen="true" at="top" click="#ear.Hear(tab)" />
              <object id="ready"><button style="primary"
                  click="#ear.Hear(start); #ready.SetActive(false); #search.SetActive(true)" /></object>
              <object id="search" active="false"><button click="#ear.Hear(cancel)" /></object>
            </object>
            """
    )]
    [InlineData(
        "a panel's next step has it, and not what has opened the panel",
        "Tab Enter . Enter . Enter",
        "card learn raise",
        """
            <object size="1200 600">
              <button at="left" click="#ear.Hear(card); #panel.SetActive(true)" />
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#old" />
                <object id="old"><button style="primary"
                    click="#ear.Hear(learn); #old.SetActive(false); #new.SetActive(true)" /></object>
                <object id="new" active="false"><button style="primary" click="#ear.Hear(raise)" /></object>
              </object>
            </object>
            """
    )]
    [InlineData(
        "up from a panel's last button it stays in the panel",
        "Tab Tab Tab Up Enter",
        "lock",
        """
            <object size="1200 600">
              <object at="left" size="500 600"><button at="right 0 100" size="60" click="#ear.Hear(list)" /></object>
              <sprite sprite="row" at="right" size="500 600">
                <button at="bottom-left" size="60" /><button at="top-right" size="40" click="#ear.Hear(lock)" />
              </sprite>
            </object>
            """
    )]
    [InlineData(
        "in a new view it is where that begins",
        "Tab Enter . Shift . Down Enter . Right Enter . Enter",
        "equip row start",
        """
            <object size="1200 600">
              <object id="bag" size="fill">
                <button style="tab" chosen="true" at="top-left" size="200 40" />
                <button at="left" size="60" click="#ear.Hear(row); #details.SetActive(true)" />
                <button id="details" at="right" size="60" active="false"
                    click="#bag.SetActive(false); #smithy.SetActive(true)" />
              </object>
              <button id="equip" style="primary" at="bottom-right" size="280 60"
                  click="#ear.Hear(equip); #equip.SetActive(false)" />
              <object id="smithy" size="fill" active="false">
                <FocusStart controls="#start" />
                <object at="bottom-right" size="300 60"><button size="fill" click="#ear.Hear(leave)" /></object>
                <button id="start" style="primary" at="bottom-left" size="280 60" click="#ear.Hear(start)" />
              </object>
            </object>
            """
    )]
    [InlineData(
        "no tab on the other side is met for being open",
        "Tab Right Enter",
        "right",
        """
            <object id="tabs" at="top" size="900 60">
              <button style="tab" chosen="true" at="left" size="200 50" click="#ear.Hear(left)" />
              <button style="tab" at="right" size="200 50" click="#ear.Hear(right)" />
            </object>
            <button id="row" style="primary" at="top 0 30" size="200 60" click="#ear.Hear(row)" />
            """
    )]
    [InlineData(
        "pressing the open tab leaves the focus there",
        "Tab Left Up Enter . Enter",
        "tab tab",
        """
            <object at="top" size="900 60">
              <button style="tab" chosen="true" at="left" size="200 50" click="#ear.Hear(tab)" />
              <button style="tab" at="right" size="200 50" />
            </object>
            <button at="left" size="200 60" /><button style="primary" at="right" size="200 60"
                click="#ear.Hear(main)" />
            """
    )]
    [InlineData(
        "lists side by side are crossed like one",
        "Tab Down Right Enter",
        "b2",
        """
            <scroll at="left" size="300 180"><table>
              <button style="row" size="280 50" /><button style="row" size="280 50" />
            </table></scroll>
            <scroll size="300 180"><table>
              <button style="row" chosen="true" size="280 50" click="#ear.Hear(b1)" />
              <button style="row" size="280 50" click="#ear.Hear(b2)" />
            </table></scroll>
            """
    )]
    [InlineData(
        "pressing the chosen row leaves the focus there",
        "Tab Left Enter . Enter",
        "row row",
        """
            <scroll at="left" size="300 180"><table>
              <button style="row" chosen="true" size="280 50" click="#ear.Hear(row)" />
              <button style="row" size="280 50" />
            </table></scroll>
            <button style="primary" at="right" size="200 60" click="#ear.Hear(use)" />
            """
    )]
    [InlineData(
        "unless that opens a window",
        "Tab Left Enter . Escape . Enter",
        "row row",
        """
            <scroll at="left" size="300 180"><table>
              <button style="row" chosen="true" size="280 50" click="#ear.Hear(row); #box.SetActive(true)" />
            </table></scroll>
            <button style="primary" at="right" size="200 60" click="#ear.Hear(use)" />
            <object id="box" active="false"><veil /><button shortcut="Escape" click="#box.SetActive(false)" /></object>
            """
    )]
    [InlineData(
        "no window begins on what may be regretted",
        "L . Enter",
        "promote",
        """
            <button at="top" shortcut="L" click="#box.SetActive(true)" />
            <object id="box" active="false">
              <veil />
              <scroll size="600 200"><table>
                <object size="600 80">
                  <button style="danger" at="left" size="100 40" click="#ear.Hear(expel)" />
                  <button at="right" size="100 40" click="#ear.Hear(promote)" />
                </object>
              </table></scroll>
            </object>
            """
    )]
    [InlineData(
        "what Escape has closed it opens anew",
        "Escape . Left Left . Escape . Escape . Enter",
        "open resume open resume",
        """
            <button at="top" shortcut="Escape" click="#ear.Hear(open); #box.SetActive(true)" />
            <object id="box" active="false">
              <veil /><button at="left" click="#ear.Hear(exit)" />
              <button style="primary" at="right" click="#ear.Hear(resume); #box.SetActive(false)" />
              <button at="bottom" shortcut="Escape" click="#ear.Hear(resume); #box.SetActive(false)" />
            </object>
            """
    )]
    [InlineData(
        "a window that had made way has it where the player has left it",
        "Tab Up Enter . Escape . Enter",
        "row row",
        Ranks
    )]
    [InlineData(
        "and forgets that once he has led it on",
        "Tab Up Enter . Escape . Down Enter . Enter",
        "row start cancel",
        Ranks
    )]
    [InlineData(
        "an arrow leads to the button that turns a page and does not press it",
        "Right Enter Right Right Enter",
        "start page",
        """
            <button style="primary" click="#ear.Hear(start)" />
            <button at="right" shortcut="Right" click="#ear.Hear(page)" />
            """
    )]
    [InlineData(
        "nor does it leap over what stands between two corners of a bar",
        "Tab Left Enter",
        "chest",
        """
            <object size="fill">
              <button style="icon" at="top-left" size="60 60" click="#ear.Hear(portrait)" />
              <FocusStart controls="#start" /><button id="start" style="icon" at="top-right" size="60 60" />
            </object>
            <object size="fill"><button style="icon" at="top-right -100 0" size="60 60" click="#ear.Hear(chest)" />
            </object>
            """
    )]
    [InlineData(
        "nor does it go to a panel's corner rather than to what stands beside",
        "Tab Right Enter",
        "details",
        """
            <object at="left" size="280 400"><button style="row" size="280 60" /></object>
            <object at="right" size="600 400">
              <button at="right" size="100 40" click="#ear.Hear(details)" />
              <button style="icon" at="bottom-left" size="40 40" click="#ear.Hear(page)" />
            </object>
            """
    )]
    [InlineData(
        "a side panel keeps the focus when the focused button in it disappears",
        "Tab Tab Enter . Enter",
        "back send",
        """
            <object at="left" size="300 400">
              <FocusOrder IsSidePanel="true" />
              <button id="back" at="top" click="#ear.Hear(back); #back.SetActive(false)" />
              <button at="bottom" click="#ear.Hear(send)" />
            </object>
            <button at="right" click="#ear.Hear(upgrade)" />
            """
    )]
    [InlineData(
        "a page that is destroyed behind a popup returns the focus to the button that has opened the page",
        "Tab Enter . Enter . Enter . Enter . Enter",
        "open sell sold close open",
        """
            <object size="1200 400">
              <button at="left" size="80 40" click="#ear.Hear(open); #page.SetActive(true)" />
              <button at="center -300 0" size="80 40" click="#ear.Hear(near)" />
              <object id="page" size="80 40" active="false">
                <FocusStart controls="#sell" />
                <button id="sell" size="80 40" click="#ear.Hear(sell); #box.SetActive(true)" />
              </object>
            </object>
            <object id="box" active="false">
              <veil />
              <button id="sold" click="#ear.Hear(sold); #page.Destroy(); #sold.SetActive(false); #ok.SetActive(true)" />
              <button id="ok" active="false" click="#ear.Hear(close); #box.SetActive(false)" />
            </object>
            """
    )]
    [InlineData(
        "Enter shows no focus in an open popup, so that Space still clicks its own button there",
        "Enter . Space",
        "start strike",
        """
            <object>
              <veil /><button style="primary" at="left" size="200 60" click="#ear.Hear(start)" />
              <button at="right" size="200 60" shortcut="Space" click="#ear.Hear(strike)" />
            </object>
            """
    )]
    [InlineData(
        "Down leads out of a short list to the buttons below, not to the panel beside",
        "Tab Down Enter",
        "sort",
        """
            <scroll size="300 400"><table><button size="60" click="#ear.Hear(sword)" /></table></scroll>
            <button at="left 400 0" size="60" click="#ear.Hear(ring)" />
            <button at="bottom" size="100 40" click="#ear.Hear(sort)" />
            """
    )]
    public void The_focus_moves_where_the_player_expects_it(string what, string keys, string heard, string layout)
    {
        Show(layout);
        foreach (string part in keys.Split('.'))
        {
            Press(part.Trim());
            Player.Pass(0.6f);
        }

        Assert.Equal((what, heard), (what, Heard()));
    }

    [Fact]
    public void A_control_that_the_game_requests_behind_a_popup_gets_the_focus_when_the_player_closes_the_popup()
    {
        Show(
            """
            <object size="600 400">
              <button at="left" click="#ear.Hear(add); #box.SetActive(true)" />
              <button id="start" at="right" click="#ear.Hear(start)" />
            </object>
            <object id="box" active="false"><veil /><button click="#ear.Hear(ok); #box.SetActive(false)" /></object>
            """
        );
        Press("Tab Enter");
        Player.Pass(0.6f);
        FocusOrder.MoveFocusTo(Root.FindDescendant("start")!);
        Press("Enter");
        Player.Pass(0.6f);
        Press("Enter");
        Assert.Equal("add ok start", Heard());
    }

    [Fact]
    public void The_focus_stays_in_its_list_while_one_popup_replaces_another()
    {
        Show(
            """
            <object size="600 400">
              <object id="list" at="top" size="600 200">
                <button id="sword" at="left" click="#ear.Hear(sword)" />
                <button at="right" click="#ear.Hear(shield)" />
              </object>
              <button at="bottom" click="#ear.Hear(expand)" />
            </object>
            <object id="wait" active="false"><veil /></object>
            <object id="sold" active="false"><veil /></object>
            """
        );
        Press("Tab Enter");
        SetActive("wait", true);
        Player.Step(2);

        // All in one frame: the reply has come, and the list is being filled again behind the message.
        SetActive("wait", false);
        SetActive("sold", true);
        SetActive("list", false);
        Player.Step();
        SetActive("sword", false);
        SetActive("list", true);
        Player.Step();
        SetActive("sold", false);
        Player.Step();
        Press("Enter");
        Assert.Equal("sword shield", Heard());

        void SetActive(string name, bool isActive) => Root.FindDescendant(name)!.SetActive(isActive);
    }

    [Fact]
    public void A_button_disabled_by_its_own_press_keeps_the_focus()
    {
        Show(
            """
            <button at="bottom" shortcut="L" click="#box.SetActive(true)" />
            <object id="box" active="false">
              <veil /><button style="tab" chosen="true" at="top" /><button id="raise" style="primary" />
            </object>
            """
        );
        Press("L");
        Player.Pass(0.6f);
        Press("Enter");
        The<Button>("raise").Usable = false;
        Player.Pass(1.5f);
        Assert.Equal("raise", Player.Framed?.Name);
    }

    [Fact]
    public void The_focus_stays_on_a_start_button_that_can_no_longer_be_used_after_its_press()
    {
        Show(
            """
            <object size="1200 600">
              <FocusStart controls="#normal #premium" />
              <button id="normal" at="left" size="200 60" click="#ear.Hear(normal)" />
              <button id="premium" at="right" size="200 60" click="#ear.Hear(premium)" />
            </object>
            """
        );
        Press("Tab Enter");
        The<Button>("normal").Restyle("barred");
        Player.Pass(0.6f);
        Press("Enter");
        Assert.Equal("normal normal", Heard());
    }

    [Fact]
    public void Enter_skips_an_animation_while_the_focused_button_is_disabled()
    {
        Show(
            """
            <object id="show" active="false" size="fill" touch="box">
              <KeyBinding key="Enter" pressed="#ear.Hear(skip)" />
            </object>
            <button id="again" at="left" size="200 60" click="#ear.Hear(again); #show.SetActive(true)" />
            """
        );
        Press("Tab Enter");
        The<Button>("again").Usable = false;
        Player.Step(2);
        Press("Enter");
        Assert.Equal("again skip", Heard());
    }

    [Fact]
    public void Arrow_keys_work_in_a_window_at_once_even_if_the_hero_is_moving_behind_it()
    {
        Show(
            """
            <button at="top" click="#box.SetActive(true)" />
            <object id="box" active="false">
              <veil /><KeyBinding key="Left" pressed="#ear.Hear(page)" />
              <button at="left" click="#ear.Hear(leave)" /><button style="primary" at="right" click="#ear.Hear(stay)" />
            </object>
            """
        );
        new SceneObject("hero").Add<Steering>();
        Player.Feed.ReactionSeconds = 0.35f;
        Player.Pass(1);
        Press("Tab Enter");
        Player.Pass(0.2f);
        Press("Left");
        Player.Pass(1);
        Press("Enter");
        Assert.Equal("leave", Heard());
    }

    [Fact]
    public void The_highlight_does_not_flash_up_behind_two_popups_that_follow_each_other()
    {
        Show(
            """
            <button />
            <object id="first"><veil /><button /></object>
            <object id="second" active="false"><veil /><button /></object>
            """
        );
        Press("Tab");
        Player.Pass(0.3f);
        Assert.Equal(1, Highlight());

        Root.FindDescendant("first")!.SetActive(false);
        Player.Step(3);
        Assert.Equal((true, 0), (Player.HasFocus, Highlight()));

        Root.FindDescendant("second")!.SetActive(true);
        Player.Pass(0.3f);
        Assert.Equal(1, Highlight());

        float Highlight() => Player.Seek("focus")!.Get<Sprite>()!.Alpha;
    }

    [Fact]
    public void An_arrow_that_leads_nowhere_keeps_the_focus_and_does_not_move_the_hero()
    {
        Show("""<button id="a" at="top" /><button id="b" at="bottom" />""");
        new SceneObject("hero").Add<Steering>();
        Player.Step(3);
        Press("Tab");
        Player.Feed.KeyDown(Key.Up);
        Player.Step(3);
        Assert.Equal((0, "a"), (Input.Axis("Vertical"), Player.Framed?.Name));
    }

    [Fact]
    public void After_a_popup_over_a_fight_the_keys_belong_to_the_hero_again()
    {
        Show(
            """
            <button id="auto" />
            <object id="fallen" active="false">
              <veil /><button id="revive" style="primary" click="#fallen.SetActive(false); #auto.SetActive(true)" />
            </object>
            """
        );
        var hero = new SceneObject("hero").Add<Steering>();
        Player.Step(3);
        Press("Tab W");

        // The hero dies, and the revive popup appears a little later.
        hero.Enabled = false;
        Root.FindDescendant("auto")!.SetActive(false);
        Player.Step(5);
        Root.FindDescendant("fallen")!.SetActive(true);
        Player.Step(3);
        Assert.Equal("revive", Player.Framed?.Name);

        Press("Enter");
        hero.Enabled = true;
        Player.Step(3);
        Assert.Null(Player.Framed);
    }

    [Fact]
    public void After_a_cutscene_in_a_fight_the_keys_belong_to_the_hero_again()
    {
        Show("""<button id="attack" /><button id="skip" at="bottom" active="false" />""");
        var attack = Root.FindDescendant("attack")!;
        var skip = Root.FindDescendant("skip")!;
        var hero = new SceneObject("hero").Add<Steering>();
        Player.Step(3);
        Press("Tab W");

        // During the cutscene, "Skip" is the only button, and the hero can't walk.
        hero.Enabled = false;
        attack.SetActive(false);
        skip.SetActive(true);
        Player.Step(10);
        Assert.Equal("skip", Player.Framed?.Name);

        skip.SetActive(false);
        attack.SetActive(true);
        Player.Step(3);
        hero.Enabled = true;
        Player.Step(3);
        Assert.Null(Player.Framed);
    }

    [Fact]
    public void Players_who_move_the_focus_in_the_first_popup_also_see_it_on_the_screen_below()
    {
        Show(
            """
            <button id="enter" />
            <object id="box">
              <veil /><button at="left" /><button at="right" click="#box.SetActive(false)" />
            </object>
            """
        );
        Player.Step();
        Press("Left Right Enter");
        Player.Step(3);
        Assert.Equal("enter", Player.Framed?.Name);
    }

    [Theory]
    [InlineData("W", 1, "yes")]
    [InlineData("stick", 1, "yes")]
    [InlineData("Up", 0, "no")]
    [InlineData("PadUp", 0, "no")]
    public void A_window_over_a_fight_leaves_letter_keys_and_the_stick_to_the_hero(
        string way,
        float steers,
        string framed
    )
    {
        Show("""<object><veil /><button id="no" at="top" /><button id="yes" style="primary" at="bottom" /></object>""");
        new SceneObject("hero").Add<Steering>();
        Player.Step();
        Player.Press(Key.Tab);
        Player.Framed = Root.FindDescendant("yes")!;
        if (Enum.TryParse<Key>(way, out var key))
            Player.Feed.KeyDown(key);
        else
            Player.Feed.Stick = Vector2.UnitY;
        Player.Step(3);
        Assert.Equal((steers, framed), (Input.Axis("Vertical"), Player.Framed?.Name));
    }

    [Fact]
    public void The_interface_is_laid_out_once_per_frame_while_the_hero_moves_without_a_focus()
    {
        Show("""<button /><Laid />""");
        new SceneObject("hero").Add<Steering>();
        Player.Step();
        Press("Tab J");
        var laid = Root.Find<Laid>()!;
        int before = laid.Times;
        Player.Step(10);
        Assert.Equal((10, null), (laid.Times - before, Player.Framed));
    }

    [Fact]
    public void The_opposite_arrow_does_not_return_to_a_button_that_has_moved_away()
    {
        Show("""<button id="panel" at="right" /><button id="row" /><button id="last" at="right 0 -40" />""");
        Player.Framed = Root.FindDescendant("panel")!;
        Press("Left");
        Root.FindDescendant("panel")!.LocalPosition -= 1100 * Vector3.UnitX;
        Player.Step();
        Press("Right");
        Assert.Equal("last", Player.Framed?.Name);
    }

    [Fact]
    public void The_focus_moves_on_when_its_button_slides_off_the_screen()
    {
        Show(
            """
            <object size="1200 600">
              <object id="side" at="right" size="100 60"><button id="a" /></object><button id="more" at="right 0 100" />
              <button at="left" />
            </object>
            """
        );
        Press("Tab");
        Player.Framed = Root.FindDescendant("a")!;
        Root.FindDescendant("side")!.LocalPosition += 400 * Vector3.UnitX;
        Player.Step(2);
        Assert.Equal("more", Player.Framed?.Name);
    }

    [Fact]
    public void A_row_that_replaces_the_focused_row_gets_the_focus()
    {
        Show(
            """
            <scroll size="300 180"><grid cell="300 60" columns="1">
              <button style="row" size="280 50" click="#ear.Hear(first)" />
              <button id="gone" style="row" size="280 50" />
              <button id="next" active="false" style="row" size="280 50" click="#ear.Hear(next)" />
            </grid></scroll>
            """
        );
        Press("Tab Down");
        Root.FindDescendant("gone")!.SetActive(false);
        Root.FindDescendant("next")!.SetActive(true);
        Player.Step();
        Press("Enter");
        Assert.Equal("next", Heard());
    }

    [Fact]
    public void A_button_re_enabled_after_a_service_call_does_not_take_the_focus()
    {
        Show(
            """
            <object size="1200 600">
              <object id="list" at="left"><button id="item" click="#panel.SetActive(true)" /></object>
              <object id="panel" size="300" active="false">
                <FocusStart controls="#use" /><button id="use" click="#panel.SetActive(false); #page.SetActive(true)" />
              </object>
              <object id="page" at="right" size="300" active="false">
                <FocusStart controls="#tick" /><button id="tick" />
              </object>
            </object>
            """
        );
        Press("Tab Enter Enter");
        Assert.Equal("tick", Player.Framed?.Name);
        Player.Pass(1);
        foreach (bool on in (bool[])[false, true])
        {
            The<TouchArea>("item").Enabled = on;
            Root.Get<UiCamera>()!.Enabled = false;
            Player.Step();
        }

        Root.Get<UiCamera>()!.Enabled = true;
        Player.Step();
        Assert.Equal("tick", Player.Framed?.Name);
    }

    [Theory]
    [InlineData(true, "shop")]
    [InlineData(false, "bag")]
    public void The_focus_returns_if_the_player_goes_back_and_starts_again_if_they_open_the_screen_again(
        bool isGoingBack,
        string framed
    )
    {
        VisitAnotherScreen(key: Key.Enter, isGoingBack);
        Player.Pass(0.6f);
        Assert.Equal(framed, Player.Framed?.Name);
    }

    [Theory]
    [InlineData(Key.Enter, true, "shop")]
    [InlineData(Key.Enter, false, null)]
    [InlineData(Key.PadSouth, true, "shop")]
    public void The_focus_returns_to_a_screen_with_a_hero_if_the_player_goes_back(
        Key key,
        bool isGoingBack,
        string? framed
    )
    {
        VisitAnotherScreen(key, isGoingBack);
        new SceneObject("hero").Add<Steering>();
        Player.Pass(0.6f);
        Assert.Equal(framed, Player.Framed?.Name);
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("""<KeyBinding key="Escape" pressed="#ear.Hear(menu)" />""", false)]
    public void Escape_lets_the_arrow_keys_move_the_hero_again_unless_it_has_another_use(string binding, bool isFree)
    {
        Show($"""<button id="bag" /><object size="100" at="top" touch="box">{binding}</object>""");
        new SceneObject("hero").Add<Steering>();
        Player.Step(3);
        Press("Tab Escape");
        Player.Feed.KeyDown(Key.Up);
        Player.Step(3);
        Assert.Equal((isFree, isFree ? 1 : 0), (Player.Framed == null, Input.Axis("Vertical")));
    }

    [Fact]
    public void The_focus_returns_to_another_button_beside_a_hero_if_the_last_one_is_gone()
    {
        VisitAnotherScreen(Key.Enter, isGoingBack: true);
        Player.Seek("shop")!.SetActive(false);
        new SceneObject("hero").Add<Steering>();
        Player.Pass(0.6f);
        Assert.Equal("bag", Player.Framed?.Name);
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("""<sprite sprite="window" size="fill" />""", false)]
    public void The_highlight_stays_while_Enter_only_ends_an_animation_without_pictures(string picture, bool isShown)
    {
        Show(
            $"""
            <button /><object id="skip" size="400" touch="box" active="false"><Button Shortcut="Enter"
                />{picture}</object>
            """
        );
        Press("Tab");
        Root.FindDescendant("skip")!.SetActive(true);
        Player.Step(3);
        Assert.Equal(isShown, Player.Seek("focus") != null);
    }

    [Fact]
    public void An_automatic_focus_disappears_when_the_hero_uses_the_arrow_keys()
    {
        Player.AddLayouts(
            ("scenes/one", "<scene><ui><UiCamera /><button /></ui></scene>"),
            ("scenes/two", """<scene><ui><UiCamera /><button style="tab" chosen="true" /></ui></scene>""")
        );
        Scenes.Load("one");
        Player.Step();
        Press("Tab");
        Scenes.Load("two");
        Player.Pass(0.6f);
        Assert.NotNull(Player.Seek("focus"));
        new SceneObject("hero").Add<Steering>();
        Player.Step(2);
        Assert.Null(Player.Seek("focus"));
    }

    /// <summary>Uses the second button of a screen, opens another screen, and loads the first one again.</summary>
    private void VisitAnotherScreen(Key key, bool isGoingBack)
    {
        const string Town = """
            <scene><ui><UiCamera /><button id="bag" at="left" /><button id="shop" at="right" /></ui></scene>
            """;
        Player.AddLayouts(("scenes/town", Town), ("scenes/menu", "<scene><ui><UiCamera /><button /></ui></scene>"));
        Scenes.Load("town");
        Player.Step();
        Player.Press(Key.Tab);
        Player.Press(Key.Right);
        Player.Press(key);
        Scenes.Load("menu");
        Player.Pass(0.6f);
        if (!isGoingBack)
            FocusOrder.ForgetScreen("town");
        Scenes.Load("town");
    }

    [Theory]
    [InlineData("true", "named")]
    [InlineData("false", "nearest")]
    public void An_arrow_leads_to_the_control_that_the_layout_names_unless_it_is_hidden(string isShown, string framed)
    {
        Show(
            $"""
            <button id="first" at="top"><FocusOrder Down="#named" /></button>
            <button id="nearest" /><button id="named" at="bottom" active="{isShown}" />
            """
        );
        Press("Tab Down");
        Assert.Equal(framed, Player.Framed?.Name);
    }

    private void Press(string keys)
    {
        foreach (string key in keys.Split(' '))
            Player.Press(Enum.Parse<Key>(key));
    }
}
