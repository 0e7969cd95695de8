namespace Orvane.Engine.Tests;

/// <summary>
/// Tests which control has the keyboard focus: the one that Enter clicks, and from which the arrow keys move on. Each
/// test shows a small layout and presses keys. The first Tab or arrow only shows the focus.
/// </summary>
/// <remarks>
/// In the layouts, "veil" makes an object a popup, "FocusStart" declares where the focus starts, and "primary" is the
/// style of the default button, which Enter clicks while no control has the focus. Usually, the focus also starts
/// there. "IsMinor" marks controls that players seldom want, such as adverts and the bar at the top.
/// </remarks>
public partial class FocusTests : InterfaceTest
{
    // This part tests what happens to the focus when something closes, disappears or changes.

    /// <summary>
    /// A bag with two items. The ring opens a panel beside the bag, and "sell" there asks a question in front of both.
    /// "No" only closes the question, and "yes" also closes the panel.
    /// </summary>
    private const string BagWithPanel = """
        <object at="left" size="200 200">
          <button id="sword" at="top" />
          <button id="ring" at="bottom" click="#panel.SetActive(true)" />
        </object>
        <window id="panel" at="right" size="400 200" active="false" close="#panel.SetActive(false)">
          <FocusStart controls="#equip" />
          <button id="sell" at="left" click="#question.SetActive(true)" />
          <button id="equip" style="primary" at="right" />
        </window>
        <object id="question" active="false">
          <veil />
          <button id="no" at="center -100 0" click="#question.SetActive(false)" />
          <button id="yes" style="primary" at="center 100 0"
              click="#question.SetActive(false); #panel.SetActive(false)" />
        </object>
        """;

    /// <summary>
    /// A ranking with one player. Their profile hides the ranking until it closes. "Start" turns into "cancel".
    /// </summary>
    private const string RankingWithProfile = """
        <object id="ranking" size="600 400">
          <veil />
          <button id="player" at="top" click="#ranking.SetActive(false); #profile.SetActive(true)" />
          <button id="start" style="primary" at="bottom" click="#start.SetActive(false); #cancel.SetActive(true)" />
          <button id="cancel" at="bottom" active="false" />
        </object>
        <object id="profile" active="false">
          <button id="invite" />
          <button id="close" at="top" shortcut="Escape" click="#profile.SetActive(false); #ranking.SetActive(true)" />
        </object>
        """;

    [Fact]
    public void When_a_panel_closes_the_focus_returns_to_the_button_that_has_opened_it()
    {
        Show(BagWithPanel);
        Press("Tab Tab Enter", clicks: "ring", leadsTo: "equip");

        // Escape closes the panel.
        Press("Escape", leadsTo: "ring");
        // The sword is above the ring, so the arrow keys start at the ring again.
        Press("Up", leadsTo: "sword");
    }

    [Fact]
    public void When_a_question_closes_the_focus_returns_to_the_button_that_has_asked_it()
    {
        Show(BagWithPanel);
        Press("Tab Tab Enter", clicks: "ring", leadsTo: "equip");
        Press("Left Enter", clicks: "sell", leadsTo: "yes");

        Press("Left Enter", clicks: "no", leadsTo: "sell");
    }

    [Fact]
    public void When_a_question_closes_together_with_its_panel_the_focus_returns_to_the_opener_of_the_panel()
    {
        Show(BagWithPanel);
        Press("Tab Tab Enter", clicks: "ring", leadsTo: "equip");
        Press("Left Enter", clicks: "sell", leadsTo: "yes");

        Press("Enter", clicks: "yes", leadsTo: "ring");
    }

    [Fact]
    public void When_a_panel_closes_the_focus_returns_to_its_opener_even_if_another_button_is_nearer()
    {
        Show(
            """
            <object size="1200 400">
              <object at="left" size="500 100">
                <button id="open" at="left" size="80 40" click="#panel.SetActive(true)" />
                <button id="nearer" at="right" size="80 40" />
              </object>
              <object id="panel" at="right" size="500 100" active="false">
                <FocusStart controls="#yes" />
                <button id="no" at="left" size="80 40" click="#panel.SetActive(false)" />
                <button id="yes" style="primary" at="right" size="80 40" />
              </object>
            </object>
            """
        );
        Press("Tab Enter", clicks: "open", leadsTo: "yes");

        // "No" closes the panel. The button "nearer" is beside it.
        Press("Left Enter", clicks: "no");

        Wait();
        Assert.Equal("open", Focused);
    }

    [Fact]
    public void When_a_panel_closes_the_focus_returns_to_its_row_in_a_list_rather_than_to_the_open_tab()
    {
        Show(
            """
            <object size="1200 600">
              <button id="tab" style="tab" chosen="true" at="top" />
              <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
                <button id="sword" style="row" size="280 50" />
                <button id="ring" style="row" size="280 50" click="#panel.SetActive(true)" />
              </grid></scroll>
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#close" />
                <button id="close" size="80 40" click="#panel.SetActive(false)" />
              </object>
            </object>
            """
        );
        // Go from the tab to the second row, which opens a panel.
        Press("Tab Down Down Enter", clicks: "ring", leadsTo: "close");

        // This closes the panel. The focus started at the open tab, but must not do so again.
        Press("Enter", clicks: "close");

        Wait();
        Assert.Equal("ring", Focused);
    }

    [Fact]
    public void When_a_panel_closes_the_focus_returns_to_the_row_from_which_the_player_has_entered_it()
    {
        Show(TabAndRowsWithPanel);
        // Go from the tab to the first row, which opens a panel.
        Press("Tab Down Enter", clicks: "sword", leadsTo: "equip");

        // Go back to the list, and enter the open panel again from the other row.
        Press("Left", leadsTo: "ring");
        Press("Right", leadsTo: "equip");
        Press("Down Enter", clicks: "close");

        Wait();
        Assert.Equal("ring", Focused);
    }

    [Fact]
    public void When_an_old_page_is_shown_again_the_focus_returns_there_rather_than_to_the_open_tab()
    {
        Show(
            """
            <object size="1200 600">
              <object at="top" size="1200 300">
                <button id="tab" style="tab" chosen="true" at="top" />
                <object id="oldPage" at="bottom" size="600 60">
                  <button id="open" click="#oldPage.SetActive(false); #newPage.SetActive(true)" />
                </object>
              </object>
              <object id="newPage" at="bottom" size="1200 300" active="false">
                <FocusStart controls="#leave" />
                <button id="leave" shortcut="Escape" click="#newPage.SetActive(false); #oldPage.SetActive(true)" />
              </object>
            </object>
            """
        );
        // This button replaces its own page with a new one.
        Press("Tab Down Enter", clicks: "open");
        Wait();

        // Escape brings the old page back. The focus started at the open tab, but must not do so again.
        Press("Escape", clicks: "leave");

        Wait();
        Assert.Equal("open", Focused);
    }

    [Fact]
    public void When_a_page_is_destroyed_behind_a_popup_the_focus_returns_to_the_opener_of_the_page()
    {
        Show(PageWithPopup);
        // Open the page, and then a popup in front of it.
        Press("Tab Enter", clicks: "open", leadsTo: "sell");
        Press("Enter", clicks: "sell", leadsTo: "yes");

        // "Yes" destroys the page. The popup stays open, with another button.
        Press("Enter", clicks: "yes", leadsTo: "close");

        // The page is gone when the popup closes. "Nearer" is the nearest button, but "open" has opened the page.
        Press("Enter", clicks: "close", leadsTo: "open");
    }

    [Fact]
    public void A_page_that_is_shown_again_has_the_focus_where_it_was()
    {
        Show(
            """
            <object size="600 400">
              <object id="bag" size="600 400">
                <button id="sell" at="top" />
                <button id="smithy" at="bottom" click="#bag.SetActive(false); #anvil.SetActive(true)" />
              </object>
              <object id="anvil" active="false" size="600 400">
                <FocusStart controls="#leave" />
                <button id="leave" at="top" click="#anvil.SetActive(false); #bag.SetActive(true)" />
              </object>
            </object>
            """
        );
        // The smithy replaces the bag.
        Press("Tab Down Enter", clicks: "smithy");
        Wait();

        // Go back to the bag.
        Press("Enter", clicks: "leave");

        Wait();
        // The player has left the bag with this button.
        Assert.Equal("smithy", Focused);
    }

    [Fact]
    public void A_popup_that_was_hidden_by_another_one_has_the_focus_where_it_was()
    {
        Show(RankingWithProfile);
        // The profile of the player hides the ranking.
        Press("Tab Up Enter", clicks: "player");
        Wait();

        Press("Escape", clicks: "close");

        Wait();
        Assert.Equal("player", Focused);
    }

    [Fact]
    public void The_focus_does_not_return_to_an_old_place_once_the_player_has_moved_it()
    {
        Show(RankingWithProfile);
        // Look at the profile of a player, and come back to the ranking.
        Press("Tab Up Enter", clicks: "player");
        Wait();
        Press("Escape", clicks: "close");
        Wait();

        // Now the player moves the focus, and clicks another button.
        Press("Down Enter", clicks: "start");

        // The focus stays at this place, and does not return to "player".
        Wait();
        Assert.Equal("cancel", Focused);
    }

    [Fact]
    public void A_popup_that_Escape_has_closed_starts_again_at_its_default_button()
    {
        Show(
            """
            <button id="menu" at="top" shortcut="Escape" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <button id="exit" at="left" />
              <button id="resume" style="primary" at="right" click="#popup.SetActive(false)" />
              <button id="close" at="bottom" shortcut="Escape" click="#popup.SetActive(false)" />
            </object>
            """
        );
        Press("Escape", clicks: "menu");
        Wait();
        // The first arrow shows the focus at the default button, and the second one moves it away from there.
        Press("Left", leadsTo: "resume");
        Press("Left", leadsTo: "exit");
        Wait();
        Press("Escape", clicks: "close");
        Wait();

        // Open the popup again. The player had finished with it, so the focus does not return to "exit".
        Press("Escape", clicks: "menu");

        Wait();
        Assert.Equal("resume", Focused);
    }

    [Fact]
    public void A_control_that_the_game_requests_behind_a_popup_gets_the_focus_when_the_popup_closes()
    {
        Show(
            """
            <object size="600 400">
              <button id="add" at="left" click="#popup.SetActive(true)" />
              <button id="start" at="right" />
            </object>
            <object id="popup" active="false"><veil /><button id="ok" click="#popup.SetActive(false)" /></object>
            """
        );
        Press("Tab Enter", clicks: "add");
        Wait();

        // The game wants the focus to be at "start", but the popup is still in front.
        FocusOrder.MoveFocusTo(Root.FindDescendant("start")!);
        Press("Enter", clicks: "ok");

        Wait();
        Assert.Equal("start", Focused);
    }

    [Fact]
    public void When_a_row_disappears_the_next_row_gets_the_focus()
    {
        Show(
            """
            <scroll size="300 200"><table>
              <button id="row1" size="200 80" />
              <button id="row2" size="200 80" click="#row2.SetActive(false)" />
              <button id="row3" size="200 80" />
            </table></scroll>
            <button id="below" at="bottom" />
            """
        );
        Press("Tab Down", leadsTo: "row2");

        Press("Enter", clicks: "row2", leadsTo: "row3");
    }

    [Fact]
    public void When_a_row_disappears_the_next_row_gets_the_focus_rather_than_an_open_panel()
    {
        Show(
            """
            <object size="1200 600">
              <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
                <button id="sword" style="row" size="280 50" click="#panel.SetActive(true)" />
                <button id="potion" style="row" size="280 50" click="#potion.SetActive(false)" />
                <button id="ring" style="row" size="280 50" />
              </grid></scroll>
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#equip" />
                <button id="equip" style="primary" shortcut="Enter" size="80 40" />
              </object>
            </object>
            """
        );
        Press("Tab Enter", clicks: "sword", leadsTo: "equip");
        // Leave the panel open, and go back to the list. "Potion" is at the same height as "equip".
        Press("Left", leadsTo: "potion");

        // "Equip" is the default button, but the player is using the list.
        Press("Enter", clicks: "potion", leadsTo: "ring");
    }

    [Fact]
    public void A_row_that_replaces_the_focused_row_gets_the_focus()
    {
        Show(
            """
            <scroll size="300 180"><grid cell="300 60" columns="1">
              <button id="first" style="row" size="280 50" />
              <button id="old" style="row" size="280 50" />
              <button id="new" active="false" style="row" size="280 50" />
            </grid></scroll>
            """
        );
        Press("Tab Down", leadsTo: "old");

        // One row replaces the other within a single frame.
        Disappear("old");
        Appear("new");
        Player.Step();

        Assert.Equal("new", Focused);
    }

    /// <summary>The player claims the rewards by pressing Enter slowly or quickly.</summary>
    [Theory]
    [InlineData(1.2f)]
    [InlineData(0.1f)]
    public void When_all_rewards_of_a_list_are_claimed_the_focus_stays_in_the_list(float secondsBetweenKeys)
    {
        // Above the list are two open tabs. The focus must not go there.
        Show(TabsAndListWithTwoRewards);
        Press("Tab", leadsTo: "claim1");

        Press("Enter", clicks: "claim1");
        Player.Wait(secondsBetweenKeys);
        Press("Enter", clicks: "claim2");
        Player.Wait(secondsBetweenKeys);

        // All rewards are claimed. "Go" is no default button, but the only one that is left in the list.
        Press("Enter", clicks: "go");
        Player.Wait(secondsBetweenKeys);
        // The focus is still there, so the next Enter clicks the same button.
        Press("Enter", clicks: "go", leadsTo: "go");
        // Nothing is below this button.
        Press("Down", leadsTo: "go");
    }

    [Fact]
    public void A_side_panel_keeps_the_focus_when_the_focused_button_in_it_disappears()
    {
        Show(
            """
            <object at="left" size="300 400">
              <FocusOrder IsSidePanel="true" />
              <button id="back" at="top" click="#back.SetActive(false)" />
              <button id="send" at="bottom" />
            </object>
            <button id="upgrade" at="right" />
            """
        );
        // The focus does not start in a side panel, such as the chat, but the second Tab leads there.
        Press("Tab Tab", leadsTo: "back");

        // The focus must not leave the panel for "upgrade".
        Press("Enter", clicks: "back");

        Wait();
        Assert.Equal("send", Focused);
    }

    [Fact]
    public void Under_a_popup_the_focus_moves_on_from_a_button_that_has_disappeared()
    {
        Show(
            """
            <object size="1200 600">
              <object at="left" size="300 600">
                <button id="claim" at="top" click="#claim.SetActive(false); #popup.SetActive(true)" />
                <button id="next" at="top 0 100" />
                <button id="last" at="bottom" />
              </object>
              <object id="popup" active="false" size="1200 600">
                <veil />
                <button id="ok" at="bottom" click="#popup.SetActive(false)" />
              </object>
            </object>
            """
        );
        Press("Tab Enter", clicks: "claim");
        Wait();

        // The focus then moves on to the button below the old one.
        Press("Enter", clicks: "ok");

        Wait();
        Assert.Equal("next", Focused);
    }

    [Fact]
    public void A_button_that_replaces_the_clicked_one_gets_the_focus()
    {
        Show(
            """
            <object size="600 400">
              <button id="tab" style="tab" chosen="true" at="top" />
              <object id="ready">
                <button id="start" style="primary" click="#ready.SetActive(false); #searching.SetActive(true)" />
              </object>
              <object id="searching" active="false"><button id="cancel" /></object>
            </object>
            """
        );
        // The focus must not move to the open tab.
        Press("Tab Enter", clicks: "start");

        Wait();
        Assert.Equal("cancel", Focused);
    }

    [Fact]
    public void The_next_step_of_a_panel_gets_the_focus_rather_than_the_opener_of_the_panel()
    {
        Show(
            """
            <object size="1200 600">
              <button id="skill" at="left" click="#panel.SetActive(true)" />
              <object id="panel" at="right" size="300 600" active="false">
                <FocusStart controls="#step1" />
                <object id="step1">
                  <button id="learn" style="primary" click="#step1.SetActive(false); #step2.SetActive(true)" />
                </object>
                <object id="step2" active="false"><button id="levelUp" style="primary" /></object>
              </object>
            </object>
            """
        );
        Press("Tab Enter", clicks: "skill");
        Wait();

        Press("Enter", clicks: "learn");

        Wait();
        Assert.Equal("levelUp", Focused);
    }

    [Fact]
    public void When_a_page_turns_the_focus_moves_to_the_new_page()
    {
        Show(
            """
            <object size="600 400">
              <object id="page1"><button id="buy1" style="primary" /></object>
              <object id="page2" active="false"><button id="buy2" /></object>
              <button id="nextPage" at="bottom" shortcut="N" click="#page1.SetActive(false); #page2.SetActive(true)" />
            </object>
            """
        );
        Press("Tab", leadsTo: "buy1");

        Press("N", clicks: "nextPage");

        Wait();
        Assert.Equal("buy2", Focused);
    }

    [Fact]
    public void When_a_banner_turns_its_page_by_itself_the_focus_moves_to_the_new_page()
    {
        Show(
            """
            <scroll size="200" horizontal="true" bar="false" pageLength="200" turnsAfter="3">
              <grid cell="200 200" columns="0">
                <button id="advert1" size="180 60" />
                <button id="advert2" size="180 60" />
                <button id="advert3" size="180 60" />
              </grid>
            </scroll>
            """
        );
        Press("Tab", leadsTo: "advert1");

        // The banner turns its page after three seconds, and again after six.
        Player.Wait(4.5f);
        Assert.Equal("advert2", Focused);

        // Tab turns the page before the banner does.
        Press("Tab");
        Player.Wait(1);
        Assert.Equal("advert3", Focused);
    }

    [Fact]
    public void The_focus_moves_on_when_its_button_slides_off_the_screen()
    {
        Show(
            """
            <object size="1200 600">
              <object id="panel" at="right" size="100 60"><button id="close" /></object>
              <button id="nearest" at="right 0 100" />
              <button id="other" at="left" />
            </object>
            """
        );
        // Show the focus, and then move it to the panel.
        Press("Tab");
        Player.FocusedControl = Root.FindDescendant("close")!;

        // The panel is at the right edge, and slides further to the right.
        Root.FindDescendant("panel")!.LocalPosition += 400 * Vector3.UnitX;
        Player.Step(2);

        // "Nearest" is the button nearest to the old place of the panel.
        Assert.Equal("nearest", Focused);
    }

    [Fact]
    public void When_an_item_is_sold_the_next_item_gets_the_focus_even_if_the_list_is_hidden_for_a_moment()
    {
        // The list contains a sword and a shield.
        Show(ListWithSalePopups);
        Press("Tab", leadsTo: "sword");

        // The player sells the sword, and waits for the service.
        Appear("waitPopup");
        Player.Step(2);

        // The service has replied. A message appears, and the list is hidden while it is filled again.
        Disappear("waitPopup");
        Appear("soldMessage");
        Disappear("list");
        Player.Step();

        // The list is back without the sword, and the message closes.
        Disappear("sword");
        Appear("list");
        Player.Step();
        Disappear("soldMessage");
        Player.Step();

        Assert.Equal("shield", Focused);
    }

    [Fact]
    public void An_item_that_was_hidden_for_a_moment_has_the_focus_again_even_after_keys_were_pressed_in_a_popup()
    {
        // The list contains a sword and a shield.
        Show(ListWithSalePopups + """<object id="offer" active="false"><veil /><button id="no" /></object>""");
        Press("Tab", leadsTo: "sword");

        // The sword disappears while it is updated, and a popup opens.
        Disappear("sword");
        Player.Step();
        Appear("offer");
        Wait();
        Press("Enter", clicks: "no");

        Disappear("offer");
        Appear("sword");
        Wait();

        Assert.Equal("sword", Focused);
    }

    [Fact]
    public void A_selected_item_keeps_the_focus_when_a_default_button_becomes_usable()
    {
        // The focus usually starts at a default button, but "melt" is disabled until an item is selected.
        Show(
            """
            <button id="sword" at="left" />
            <button id="melt" style="primary" at="right" usable="false" />
            """
        );
        Press("Tab Enter", clicks: "sword");
        Get<Button>("melt").Usable = true;

        // The player is still using the items, and moves on to "melt" with an arrow.
        Press("Enter", clicks: "sword");
        Press("Right", leadsTo: "melt");
    }

    [Fact]
    public void A_tab_keeps_the_focus_when_it_opens_a_page_with_a_default_button()
    {
        // Usually, the focus starts at the default button of a new page.
        Show(
            """
            <button id="tab" style="tab" at="top" click="#page.SetActive(true)" />
            <object id="page" active="false"><button id="buy" style="primary" /></object>
            """
        );

        Press("Tab Enter", clicks: "tab", leadsTo: "tab");
    }

    [Fact]
    public void The_open_tab_keeps_the_focus_when_it_is_clicked_again()
    {
        Show(
            """
            <object at="top" size="900 60">
              <button id="openTab" style="tab" chosen="true" at="left" size="200 50" />
              <button id="otherTab" style="tab" at="right" size="200 50" />
            </object>
            <button id="row" at="left" size="200 60" />
            <button id="main" style="primary" at="right" size="200 60" />
            """
        );
        Press("Tab Left Up", leadsTo: "openTab");

        // The focus must not return to the default button now.
        Press("Enter", clicks: "openTab");

        Wait();
        Assert.Equal("openTab", Focused);
    }

    [Theory]
    [InlineData("Q", "E")]
    [InlineData("PadLeftShoulder", "PadRightShoulder")]
    public void When_a_key_opens_another_tab_the_focus_starts_on_its_default_button(string previousTab, string nextTab)
    {
        Show(
            """
            <object at="top" size="900 60">
              <button id="first" style="tab" at="left" size="200 50" click="#register.SetActive(true)" />
              <button id="open" style="tab" chosen="true" size="200 50" />
              <button id="last" style="tab" at="right" size="200 50" click="#register.SetActive(false)" />
            </object>
            <button id="title" size="200 60" />
            <button id="register" style="primary" at="bottom" size="200 60" />
            """
        );
        Press("Tab", leadsTo: "register");

        // This tab has no default button.
        Press(nextTab, clicks: "last", leadsTo: "open");

        Press(previousTab, clicks: "first", leadsTo: "register");
        Press("Enter", clicks: "register");
    }

    [Fact]
    public void The_selected_row_keeps_the_focus_when_it_is_clicked_again()
    {
        Show(
            """
            <scroll at="left" size="300 180"><table>
              <button id="selected" style="row" chosen="true" size="280 50" />
              <button id="other" style="row" size="280 50" />
            </table></scroll>
            <button id="use" style="primary" at="right" size="200 60" />
            """
        );
        Press("Tab Left", leadsTo: "selected");

        Press("Enter", clicks: "selected");

        Wait();
        Assert.Equal("selected", Focused);
    }

    [Fact]
    public void The_selected_row_has_the_focus_again_after_its_popup_has_closed()
    {
        Show(
            """
            <scroll at="left" size="300 180"><table>
              <button id="selected" style="row" chosen="true" size="280 50" click="#popup.SetActive(true)" />
            </table></scroll>
            <button id="use" style="primary" at="right" size="200 60" />
            <object id="popup" active="false">
              <veil /><button id="close" shortcut="Escape" click="#popup.SetActive(false)" />
            </object>
            """
        );
        Press("Tab Left Enter", clicks: "selected");
        Wait();

        // The focus must not start at the default button again.
        Press("Escape", clicks: "close");

        Wait();
        Assert.Equal("selected", Focused);
    }

    [Fact]
    public void A_button_that_is_disabled_by_its_own_click_keeps_the_focus()
    {
        Show(
            """
            <button id="skills" at="bottom" shortcut="L" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <button id="tab" style="tab" chosen="true" at="top" />
              <button id="levelUp" style="primary" />
            </object>
            """
        );
        Press("L", clicks: "skills");
        Wait();

        // The skill reaches its highest level, so the button is disabled. If the focus moved to the tab, the player's
        // next Enter would click that.
        Press("Enter", clicks: "levelUp");
        Get<Button>("levelUp").Usable = false;

        Wait();
        Assert.Equal("levelUp", Focused);
    }

    /// <summary>Otherwise, the next Enter would click a button that the player has not chosen.</summary>
    [Fact]
    public void A_button_that_can_no_longer_be_used_after_its_click_keeps_the_focus()
    {
        Show(
            """
            <object size="1200 600">
              <FocusStart controls="#normal #premium" />
              <button id="normal" at="left" size="200 60" />
              <button id="premium" at="right" size="200 60" />
            </object>
            """
        );
        Press("Tab Enter", clicks: "normal");

        // The style "barred" means that a click only explains why the button can't be used.
        Get<Button>("normal").Restyle("barred");

        Wait();
        Assert.Equal("normal", Focused);
    }

    [Fact]
    public void A_button_that_is_enabled_again_after_a_service_call_does_not_take_the_focus()
    {
        Show(ItemWithPanelAndPage);
        Press("Tab Enter", clicks: "item", leadsTo: "use");
        Press("Enter", clicks: "use", leadsTo: "grade");
        Player.Wait(1);

        // During a service call, the whole interface takes no input, and the item is disabled for a frame.
        var wholeInterface = Root.Get<UiCamera>()!;
        wholeInterface.Enabled = false;
        Get<TouchArea>("item").Enabled = false;
        Player.Step();
        Get<TouchArea>("item").Enabled = true;
        Player.Step();
        wholeInterface.Enabled = true;
        Player.Step();

        // The item had the focus earlier, but the player has moved on.
        Assert.Equal("grade", Focused);
    }

    [Theory]
    // The player has clicked "shop" on this screen. "Bag" is its first button.
    [InlineData(true, "shop")]
    [InlineData(false, "bag")]
    public void A_screen_has_the_focus_where_it_was_only_if_the_player_goes_back_to_it(
        bool isGoingBack,
        string expectedFocus
    )
    {
        VisitAnotherScreen(Key.Enter, isGoingBack);

        Wait();
        Assert.Equal(expectedFocus, Focused);
    }

    /// <summary>
    /// Shows a screen with the buttons "bag" and "shop". Clicks "shop" with a key, opens another screen, and then the
    /// first one again.
    /// </summary>
    /// <param name="isGoingBack">False if the player opens the first screen again, for example from a menu.</param>
    private void VisitAnotherScreen(Key key, bool isGoingBack)
    {
        Player.AddLayouts(
            (
                "scenes/town",
                """
                <scene><ui><UiCamera /><button id="bag" at="left" /><button id="shop" at="right" /></ui></scene>
                """
            ),
            ("scenes/menu", "<scene><ui><UiCamera /><button /></ui></scene>")
        );
        OpenScreen("town");
        Player.Step();
        Press("Tab Right", leadsTo: "shop");
        Press($"{key}", clicks: "shop");

        OpenScreen("menu");
        Wait();
        if (!isGoingBack)
            FocusOrder.ForgetScreen("town");
        OpenScreen("town");
    }

    /// <summary>
    /// An open tab above two rows. The sword opens a panel, in which the focus starts at "equip", above "close".
    /// </summary>
    private const string TabAndRowsWithPanel = """
        <object size="1200 600">
          <button id="tab" style="tab" chosen="true" at="top" />
          <scroll at="left" size="300 180"><grid cell="300 60" columns="1">
            <button id="sword" style="row" size="280 50" click="#panel.SetActive(true)" />
            <button id="ring" style="row" size="280 50" />
          </grid></scroll>
          <object id="panel" at="right" size="300 600" active="false">
            <FocusStart controls="#equip" />
            <button id="equip" size="80 40" />
            <button id="close" at="bottom" size="80 40" click="#panel.SetActive(false)" />
          </object>
        </object>
        """;

    /// <summary>
    /// "Open" shows a page, and "sell" on this page a popup. "Yes" destroys the page, and turns into "close". The
    /// button "nearer" is closer to the page than "open".
    /// </summary>
    private const string PageWithPopup = """
        <object size="1200 400">
          <button id="open" at="left" size="80 40" click="#page.SetActive(true)" />
          <button id="nearer" at="center -300 0" size="80 40" />
          <object id="page" size="80 40" active="false">
            <FocusStart controls="#sell" />
            <button id="sell" size="80 40" click="#popup.SetActive(true)" />
          </object>
        </object>
        <object id="popup" active="false">
          <veil />
          <button id="yes" click="#page.Destroy(); #yes.SetActive(false); #close.SetActive(true)" />
          <button id="close" active="false" click="#popup.SetActive(false)" />
        </object>
        """;

    /// <summary>
    /// Two open tabs, of both kinds that exist, above a list. A claimed reward has no button any more, and the last row
    /// has a button that stays.
    /// </summary>
    private const string TabsAndListWithTwoRewards = """
        <button id="tab" style="tab" chosen="true" at="top -120 0" />
        <toggle id="toggleTab" style="tab" group="pages" value="true" at="top 120 0" />
        <scroll size="300 300"><table>
          <object size="300 80">
            <button id="claim1" style="primary" size="60 40" click="#claim1.SetActive(false)" />
          </object>
          <object size="300 80">
            <button id="claim2" style="primary" size="60 40" click="#claim2.SetActive(false)" />
          </object>
          <object size="300 80"><button id="go" size="60 40" /></object>
        </table></scroll>
        """;

    /// <summary>
    /// A list with two items, and a button below it. The two popups appear while an item is sold, and after that.
    /// </summary>
    private const string ListWithSalePopups = """
        <object size="600 400">
          <object id="list" at="top" size="600 200">
            <button id="sword" at="left" />
            <button id="shield" at="right" />
          </object>
          <button id="expand" at="bottom" />
        </object>
        <object id="waitPopup" active="false"><veil /></object>
        <object id="soldMessage" active="false"><veil /></object>
        """;

    /// <summary>The item opens a panel. "Use" replaces it with a page, where the focus starts at "grade".</summary>
    private const string ItemWithPanelAndPage = """
        <object size="1200 600">
          <object id="list" at="left"><button id="item" click="#panel.SetActive(true)" /></object>
          <object id="panel" size="300" active="false">
            <FocusStart controls="#use" />
            <button id="use" click="#panel.SetActive(false); #page.SetActive(true)" />
          </object>
          <object id="page" at="right" size="300" active="false">
            <FocusStart controls="#grade" /><button id="grade" />
          </object>
        </object>
        """;
}
