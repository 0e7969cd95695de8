namespace Orvane.Engine.Tests;

// Which control has the focus when a screen, popup or page opens.
public partial class FocusTests
{
    [Fact]
    public void A_panel_with_a_declared_start_gets_the_focus_when_it_opens()
    {
        Show(BagWithPanel);

        Press("Tab Tab", leadsTo: "ring");
        // The ring opens a panel, which declares "equip" as its start.
        Press("Enter", clicks: "ring", leadsTo: "equip");
    }

    [Fact]
    public void A_popup_starts_at_its_default_button()
    {
        Show(BagWithPanel);
        Press("Tab Tab Enter", leadsTo: "equip");

        Press("Left", leadsTo: "sell");
        // This opens a question, whose default button is "yes".
        Press("Enter", clicks: "sell", leadsTo: "yes");
    }

    [Fact]
    public void A_popup_without_a_default_button_starts_at_its_first_button()
    {
        Show(
            """
            <button id="open" at="bottom" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <window size="600 300" close="#popup.SetActive(false)">
                <button id="daily" at="left" size="100 80" />
                <button id="weekly" at="right" size="100 80" />
              </window>
            </object>
            """
        );
        Press("Tab Enter", clicks: "open");

        Wait();
        // "Daily" is the first button, and "weekly" the second.
        Assert.Equal("daily", Focused);
    }

    [Fact]
    public void A_list_in_which_each_row_has_a_default_button_starts_at_its_first_row()
    {
        Show(
            """
            <button id="open" at="bottom" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <scroll size="300 200"><table>
                <button id="claim1" style="primary" size="200 80" />
                <button id="claim2" style="primary" size="200 80" />
              </table></scroll>
            </object>
            """
        );

        // The popup shows two rewards, each with a default button to claim it.
        Press("Tab Enter", clicks: "open", leadsTo: "claim1");
    }

    [Fact]
    public void A_popup_does_not_start_at_a_dangerous_button()
    {
        Show(
            """
            <button id="members" at="top" shortcut="L" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <scroll size="600 200"><table>
                <object size="600 80">
                  <button id="expel" style="danger" at="left" size="100 40" />
                  <button id="promote" at="right" size="100 40" />
                </object>
              </table></scroll>
            </object>
            """
        );
        Press("L", clicks: "members");

        Wait();
        // "Expel" comes first, but it is dangerous.
        Assert.Equal("promote", Focused);
    }

    [Fact]
    public void A_popup_that_a_key_has_opened_gets_the_focus_without_another_key()
    {
        Show(
            """
            <button id="open" at="top" shortcut="L" click="#popup.SetActive(true)" />
            <object id="popup" active="false"><veil /><button id="first" /></object>
            """
        );
        Press("L", clicks: "open");

        Wait();
        Assert.Equal("first", Focused);
    }

    [Fact]
    public void A_new_screen_gets_the_focus_even_if_the_focused_button_of_the_last_screen_has_disappeared()
    {
        Player.AddLayouts(
            (
                "scenes/rewards",
                """
                <scene><ui><UiCamera />
                  <object>
                    <button id="claim" style="primary" click="#claim.SetActive(false)" />
                    <button id="other" at="left" />
                  </object>
                </ui></scene>
                """
            ),
            ("scenes/list", """<scene><ui><UiCamera /><scroll size="300"><button id="row" /></scroll></ui></scene>""")
        );
        OpenScreen("rewards");
        Player.Step();
        // "Claim" disappears when it is clicked, so "other" gets the focus. If "claim" came back, the focus would, too.
        Press("Tab Enter", clicks: "claim");

        OpenScreen("list");
        Wait();

        // "Claim" can't come back on the new screen, so the focus starts at the row, and Enter clicks the row.
        Press("Enter", clicks: "row");
    }

    [Fact]
    public void If_the_player_closes_a_popup_by_keys_the_screen_behind_it_shows_the_focus_at_once()
    {
        // The popup is open from the start, so "enter" has never had the focus.
        Show(
            """
            <button id="enter" />
            <object id="popup">
              <veil />
              <button id="no" at="left" />
              <button id="yes" at="right" click="#popup.SetActive(false)" />
            </object>
            """
        );
        Player.Step();

        // Move the focus, and then answer with "yes", which closes the popup.
        Press("Left Right Enter", clicks: "yes");

        // The player uses keys, so no other key is necessary to show the focus.
        Player.Step(3);
        Assert.Equal("enter", Focused);
    }

    [Fact]
    public void Enter_clicks_the_declared_start_even_before_any_control_has_the_focus()
    {
        Show(
            """
            <button id="other" at="top" />
            <FocusStart controls="#open" />
            <button id="open" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <button id="tab" style="tab" chosen="true" at="top" />
              <FocusStart controls="#invite" />
              <button id="invite" at="bottom" />
            </object>
            """
        );
        Assert.Null(Focused);

        // "Other" comes first, but the layout declares "open" as the start.
        Press("Enter", clicks: "open");
        // The popup declares "invite" as its start, although its tab comes first.
        Press("Enter", clicks: "invite");
    }

    [Fact]
    public void Enter_clicks_the_default_button_without_giving_it_the_focus()
    {
        Show(
            """
            <object>
              <veil />
              <button id="start" style="primary" at="left" size="200 60" />
              <button id="attack" at="right" size="200 60" shortcut="Space" />
            </object>
            """
        );

        Press("Enter", clicks: "start");
        Wait();
        // Space is the key of "attack". If "start" had the focus, Space would click that instead.
        Press("Space", clicks: "attack");
    }

    [Fact]
    public void A_page_with_a_declared_start_gets_the_focus_even_if_it_appears_late()
    {
        Show(
            """
            <object size="600 400">
              <object id="search"><button id="join" click="#search.SetActive(false)" /></object>
              <object id="guild" active="false">
                <FocusStart controls="#members" />
                <button id="members" style="tab" chosen="true" at="left" />
              </object>
              <button id="help" at="bottom-right" />
            </object>
            """
        );
        // The player joins a guild. Until its page is loaded, "help" is the only button.
        Press("Tab Enter", clicks: "join", leadsTo: "help");
        Player.Wait(0.4f);

        // The page declares "members" as its start, so the focus must leave "help".
        Appear("guild");
        Player.Wait(0.1f);

        Assert.Equal("members", Focused);
    }

    [Fact]
    public void A_new_page_starts_at_its_declared_start_and_not_near_the_last_focus()
    {
        Show(
            """
            <object size="1200 600">
              <object id="bag" size="fill">
                <button id="upgrade" at="right" size="60" click="#bag.SetActive(false); #smithy.SetActive(true)" />
              </object>
              <button id="equip" style="primary" at="bottom-right" size="280 60" click="#equip.SetActive(false)" />
              <object id="smithy" size="fill" active="false">
                <FocusStart controls="#start" />
                <object at="bottom-right" size="300 60"><button id="leave" size="fill" /></object>
                <button id="start" style="primary" at="bottom-left" size="280 60" />
              </object>
            </object>
            """
        );
        // "Equip" disappears when it is clicked, so the focus moves on to "upgrade".
        Press("Tab Enter", clicks: "equip", leadsTo: "upgrade");
        // This replaces the bag with the smithy.
        Press("Enter", clicks: "upgrade");

        // When a button disappears, the focus usually moves to the nearest one, which is "leave" here. But the smithy
        // declares "start" as its start.
        Wait();
        Assert.Equal("start", Focused);
    }

    [Fact]
    public void A_new_page_gets_the_focus_when_the_clicked_row_and_its_panel_have_disappeared()
    {
        Show(BagWithPanelAndSmithy);
        // The sword is a row that opens a panel.
        Press("Tab Enter", clicks: "sword");
        // "Level up" hides the sword and the panel, and shows the smithy.
        Press("Right Enter", clicks: "levelUp");

        // Without a new page, the focus would return to where the panel was opened. "Buy" is the nearest button there.
        Wait();
        Assert.Equal("back", Focused);
    }

    [Theory]
    [InlineData("Enter")]
    // Tab only shows the focus first.
    [InlineData("Tab Enter")]
    public void Enter_leads_through_a_checklist_from_one_open_task_to_the_next(string firstKeys)
    {
        Show(Checklist);

        // Each task opens a popup, where Enter chooses something.
        Press(firstKeys, clicks: "chooseElement");
        Press("Enter", clicks: "fire");
        Press("Enter", clicks: "chooseWeapon");
        Press("Enter", clicks: "sword");
        // Both tasks are done.
        Press("Enter", clicks: "go");
    }

    [Fact]
    public void A_task_of_a_checklist_keeps_the_focus_if_the_player_has_cancelled_it()
    {
        Show(Checklist);
        Press("Tab Enter", clicks: "chooseElement");

        // Close the popup of this task without choosing anything.
        Press("Escape", leadsTo: "chooseElement");
    }

    [Fact]
    public void A_finished_task_of_a_checklist_can_be_done_again()
    {
        Show(Checklist);
        // Finish the first task.
        Press("Tab Enter Enter", leadsTo: "chooseWeapon");

        // Go back to it, and choose again.
        Press("Up", leadsTo: "chooseElement");
        Press("Enter", clicks: "chooseElement");
        // This time, the focus does not move on, because the player has left the order of the tasks.
        Press("Enter", clicks: "fire", leadsTo: "chooseElement");
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void The_start_button_of_a_popup_ignores_keys_until_the_player_could_see_it(string key)
    {
        Show(
            """
            <object id="popup" active="false">
              <veil /><FocusStart controls="#next" /><button id="next" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Appear("popup");

        Player.Wait(0.1f);
        Press(key, clicks: Nothing);

        Player.Wait(0.5f);
        Press(key, clicks: "next");
    }

    [Fact]
    public void Long_frames_give_players_no_time_to_see_that_the_focus_has_moved()
    {
        Show(
            """
            <object size="400">
              <button id="claim" at="top" click="#claim.SetActive(false)" />
              <button id="start" />
            </object>
            """
        );
        // From now on, a press counts only if the player had time to see what it clicks. This takes 0.35 seconds.
        Player.RequireReactionTime();
        // A frame counts as a tenth of a second at most, however long it takes.
        Time.LongestStep = 0.1f;
        Player.Wait(1);

        // "Claim" disappears when it is clicked, and the focus moves to "start".
        Player.FocusedControl = Root.FindDescendant("claim");
        Press("Enter", clicks: "claim");

        // The game stutters: a second passes, but the player sees only two frames. They count as 0.2 seconds, so the
        // player still means "claim".
        Player.Step(frames: 2, secondsPerFrame: 0.5f);
        Press("Enter", clicks: Nothing);

        Player.Wait(1);
        Press("Enter", clicks: "start");
    }

    /// <summary>
    /// Two tasks, and a button that appears when both are done. Each task opens a popup in which the player chooses
    /// something.
    /// </summary>
    private const string Checklist = """
        <object size="600 400">
          <FocusStart controls="#elementTask #weaponTask #go" isChecklist="true" />
          <button id="chooseElement" at="top" click="#elements.SetActive(true)"><object id="elementTask" /></button>
          <button id="chooseWeapon" click="#weapons.SetActive(true)"><object id="weaponTask" /></button>
          <button id="go" style="primary" at="bottom" active="false" />
        </object>
        <object id="elements" active="false">
          <veil />
          <button id="cancel" at="top" shortcut="Escape" click="#elements.SetActive(false)" />
          <button id="fire" style="primary" click="#elementTask.SetActive(false); #elements.SetActive(false)" />
        </object>
        <object id="weapons" active="false">
          <veil />
          <button id="sword" style="primary"
              click="#weaponTask.SetActive(false); #weapons.SetActive(false); #go.SetActive(true)" />
        </object>
        """;

    /// <summary>
    /// A list with a sword, and "buy" below it. The sword opens a panel, and "level up" there replaces both with the
    /// smithy, where the focus starts at "back".
    /// </summary>
    private const string BagWithPanelAndSmithy = """
        <object size="1200 600">
          <object at="left" size="300 400">
            <scroll at="top" size="300 180"><grid cell="300 60" columns="1">
              <button id="sword" style="row" size="280 50" click="#panel.SetActive(true)" />
            </grid></scroll>
            <button id="buy" at="bottom" size="80 40" />
          </object>
          <object id="panel" at="right" size="300 600" active="false">
            <button id="levelUp" size="80 40"
                click="#sword.SetActive(false); #panel.SetActive(false); #smithy.SetActive(true)" />
          </object>
          <object id="smithy" at="right" size="300 600" active="false">
            <FocusStart controls="#back" /><button id="back" at="bottom" />
          </object>
        </object>
        """;
}
