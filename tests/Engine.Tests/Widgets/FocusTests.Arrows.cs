namespace Orvane.Engine.Tests;

// To which control the arrow keys and Tab move the focus.
public partial class FocusTests
{
    [Fact]
    public void Tab_visits_all_controls_in_the_order_of_the_layout()
    {
        Show(
            """
            <window size="600 400" close="#window.SetActive(false)" id="window">
              <object at="left" size="200">
                <button id="first" at="top" />
                <button id="second" at="bottom"><TouchArea Size="50" /></button>
              </object>
              <object at="right" size="200">
                <button id="third" at="top" />
                <button id="fourth" at="bottom" />
              </object>
            </window>
            """
        );

        Press("Tab", leadsTo: "first");
        // This button has two touch areas, but Tab visits it only once.
        Press("Tab", leadsTo: "second");
        Press("Tab", leadsTo: "third");
        Press("Tab", leadsTo: "fourth");
        // The button that closes the window comes last. After it, Tab begins again.
        Press("Tab", leadsTo: "close");
        Press("Tab", leadsTo: "first");
    }

    [Fact]
    public void Tab_visits_a_disabled_button_only_if_it_has_a_tooltip_that_says_why()
    {
        Localization.Load("key,English\nwhy,Not yet");
        Show(
            """
            <button id="first" at="top" />
            <button id="disabledWithTooltip" usable="false" tooltip="why" />
            <button id="disabled" at="bottom-left" usable="false" />
            <button id="last" at="bottom" />
            """
        );

        Press("Tab", leadsTo: "first");
        Press("Tab", leadsTo: "disabledWithTooltip");
        // The button does nothing, but its tooltip says why.
        Press("Enter", clicks: Nothing);
        Player.Wait(0.5f);
        Assert.Equal(["Not yet"], Player.Texts);

        Press("Tab", leadsTo: "last");
    }

    [Fact]
    public void The_opposite_arrow_leads_back_to_the_previous_button()
    {
        Show(
            """
            <button id="left" at="left" size="80 40" />
            <button id="right" at="right" size="80 40" />
            <button id="wide" at="bottom" size="900 40" />
            """
        );
        Press("Tab Right", leadsTo: "right");

        Press("Down", leadsTo: "wide");
        // Both other buttons are above the wide one, but the player has come from the right one.
        Press("Up", leadsTo: "right");
    }

    [Fact]
    public void The_opposite_arrow_does_not_lead_back_to_a_button_that_has_moved_away()
    {
        Show(
            """
            <button id="moving" at="right" />
            <button id="middle" />
            <button id="other" at="right 0 -40" />
            """
        );
        Player.FocusedControl = Root.FindDescendant("moving")!;
        Press("Left", leadsTo: "middle");

        // The button slides to the left edge of the screen.
        Root.FindDescendant("moving")!.LocalPosition -= 1100 * Vector3.UnitX;
        Player.Step();

        // Usually, Right leads back to the button from which Left has come. But that one is not on the right any more.
        Press("Right", leadsTo: "other");
    }

    [Theory]
    [InlineData("true", "named")]
    // If the named button is hidden, the arrow leads to the nearest one.
    [InlineData("false", "nearest")]
    public void A_layout_can_name_the_button_to_which_an_arrow_leads(string isNamedButtonShown, string expectedFocus)
    {
        Show(
            $"""
            <button id="first" at="top"><FocusOrder Down="#named" /></button>
            <button id="nearest" />
            <button id="named" at="bottom" active="{isNamedButtonShown}" />
            """
        );

        Press("Tab Down", leadsTo: expectedFocus);
    }

    /// <summary>Players who move the focus with the arrow keys must not click anything by accident.</summary>
    [Fact]
    public void An_arrow_only_moves_the_focus_even_if_it_is_the_shortcut_of_a_button()
    {
        Show(
            """
            <button id="start" style="primary" />
            <button id="nextPage" at="right" shortcut="Right" />
            """
        );

        Press("Right", clicks: Nothing, leadsTo: "start");
        Press("Right", clicks: Nothing, leadsTo: "nextPage");
        // Even while the button has the focus, only Enter clicks it.
        Press("Right", clicks: Nothing, leadsTo: "nextPage");
        Press("Enter", clicks: "nextPage");
    }

    [Fact]
    public void Left_and_Right_follow_the_order_of_a_path_and_turn_the_page_at_its_end()
    {
        // The stages are a path, as on a map. In the layout, they are in the order of the path.
        Show(
            """
            <object size="600 400">
              <FocusOrder IsPath="true" />
              <button id="stage1" size="60" at="bottom-left" />
              <button id="stage2" size="60" at="top" />
              <button id="stage3" size="60" at="left" />
            </object>
            <object id="nextPage" at="bottom" size="50" touch="box"><KeyBinding key="Right" /></object>
            """
        );
        Press("Tab", leadsTo: "stage1");

        // Right leads to the next stage, wherever it is on the screen.
        Press("Right", leadsTo: "stage2");
        Press("Right", leadsTo: "stage3");

        // This was the last stage of the path, so Right turns the page.
        Press("Right", clicks: "nextPage", leadsTo: "stage3");

        Press("Left", leadsTo: "stage2");
    }

    [Fact]
    public void While_no_control_has_the_focus_an_arrow_can_turn_the_page()
    {
        Show(
            """
            <button id="stage" />
            <object id="nextPage" at="bottom" size="50" touch="box"><KeyBinding key="Right" /></object>
            """
        );

        // On a screen without pages, the arrow would give a control the focus.
        Press("Right", clicks: "nextPage");
        Assert.Null(Focused);
    }

    [Fact]
    public void Down_follows_buttons_in_a_ring_instead_of_crossing_it()
    {
        Show(
            """
            <button id="top" at="center 0 -160" size="40" />
            <button id="right" at="center 60 -80" size="40" />
            <button id="left" at="center -60 80" size="40" />
            <button id="bottom" at="center 0 160" size="40" />
            """
        );
        Press("Tab", leadsTo: "top");

        // "Bottom" is straight below, but on the other side of the ring.
        Press("Down", leadsTo: "right");
    }

    [Fact]
    public void Arrows_do_not_skip_a_button_between_two_buttons_of_another_panel()
    {
        Show(
            """
            <object size="600 400">
              <button id="slot" at="top" size="200 60" />
              <button id="sell" at="bottom" size="200 60" />
            </object>
            <object size="600 40"><button id="between" size="40" /></object>
            """
        );
        Press("Tab", leadsTo: "slot");

        // "Slot" and "sell" belong to one panel, and "between" belongs to another one in front of it.
        Press("Down", leadsTo: "between");
        Press("Down", leadsTo: "sell");
        Press("Up", leadsTo: "between");
        Press("Up", leadsTo: "slot");
    }

    [Fact]
    public void Left_and_Right_also_lead_to_buttons_that_are_higher_or_lower()
    {
        Show(
            """
            <sprite at="left" size="300 400">
              <button id="attack" at="top" size="100 40" />
              <button id="defence" at="top 0 60" size="100 40" />
            </sprite>
            <sprite at="right" size="300 400">
              <button id="strengthen" at="bottom-left" size="100 40" />
              <button id="passives" at="bottom-right 0 -60" size="100 40" />
            </sprite>
            """
        );
        Press("Tab Down", leadsTo: "defence");

        // All buttons of the panel on the right are lower than this one.
        Press("Right", leadsTo: "strengthen");
        // In that panel, the button on the right is higher than the one on the left.
        Press("Right", leadsTo: "passives");
        Press("Left", leadsTo: "strengthen");
    }

    [Fact]
    public void Right_leads_to_a_button_at_the_same_height_rather_than_to_a_nearer_one_below_it()
    {
        Show(
            """
            <object at="left" size="280 400"><button id="row" style="row" size="280 60" /></object>
            <object at="right" size="600 400">
              <button id="details" at="right" size="100 40" />
              <button id="below" style="icon" at="bottom-left" size="40 40" />
            </object>
            """
        );
        Press("Tab", leadsTo: "row");

        // Both buttons are on the right. "Below" is nearer, but it is not at the height of the row.
        Press("Right", leadsTo: "details");
    }

    [Fact]
    public void Left_leads_to_the_nearest_button_rather_than_to_another_one_of_the_same_bar()
    {
        Show(
            """
            <object size="fill">
              <button id="portrait" style="icon" at="top-left" size="60 60" />
              <FocusStart controls="#settings" />
              <button id="settings" style="icon" at="top-right" size="60 60" />
            </object>
            <object size="fill">
              <button id="chest" style="icon" at="top-right -100 0" size="60 60" />
            </object>
            """
        );
        // The layout declares "settings" as the start of the focus.
        Press("Tab", leadsTo: "settings");

        // "Portrait" belongs to the same bar, but is at its other end. "Chest" is right beside "settings".
        Press("Left", leadsTo: "chest");
    }

    [Fact]
    public void Up_does_not_lead_from_the_highest_button_to_a_lower_one_in_another_panel()
    {
        Show(
            """
            <object size="1200 600">
              <object at="left" size="500 600"><button id="list" at="right 0 100" size="60" /></object>
              <sprite sprite="row" at="right" size="500 600">
                <button id="bottom" at="bottom-left" size="60" />
                <button id="lock" at="top-right" size="40" />
              </sprite>
            </object>
            """
        );
        Player.FocusedControl = Root.FindDescendant("lock")!;

        // This is the highest button, so the focus must stay there.
        Press("Up", leadsTo: "lock");
    }

    [Fact]
    public void Right_moves_a_slider_to_its_end_before_it_leads_to_the_next_control()
    {
        Show(
            """
            <slider id="volume" at="left" size="240 44" value="0.8" steps="11" />
            <button id="more" at="right" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "volume");

        // Each press moves the slider by a tenth.
        Press("Right Right", leadsTo: "volume");
        Assert.Equal(1, Get<Slider>("volume").Value);

        // Now the slider is at its end.
        Press("Right", leadsTo: "more");
        Press("Left", leadsTo: "volume");
    }

    [Fact]
    public void A_held_arrow_moves_a_slider_to_its_end_and_does_not_leave_it()
    {
        Show(
            """
            <slider id="volume" at="left" size="240 44" value="0.8" steps="11" />
            <button id="more" at="right" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "volume");

        // After two steps, the slider is at its end, but the player is still holding the key.
        Player.InputQueue.KeyDown(Key.Right);
        Player.Step();
        for (int repeat = 0; repeat < 5; repeat++)
        {
            Player.InputQueue.KeyRepeat(Key.Right);
            Player.Step();
        }

        Assert.Equal(1, Get<Slider>("volume").Value);
        Assert.Equal("volume", Focused);

        // Only a new press leads on.
        Player.InputQueue.KeyUp(Key.Right);
        Player.Step();
        Press("Right", leadsTo: "more");
    }

    [Fact]
    public void Down_leads_from_a_slider_to_the_next_control_at_once()
    {
        Show(
            """
            <slider id="volume" at="left" size="240 44" value="0.8" />
            <button id="close" at="bottom-right 0 -160" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "volume");

        // Only Left and Right move the slider first.
        Press("Down", leadsTo: "close");
    }

    [Fact]
    public void Arrows_enter_a_group_of_tabs_at_the_open_one()
    {
        Show(
            """
            <object>
              <button id="firstTab" style="tab" at="top -120 0" size="100 40" />
              <button id="openTab" style="tab" chosen="true" at="top 0 0" size="100 40" />
              <button id="lastTab" style="tab" at="top 120 0" size="100 40" />
            </object>
            <button id="buy" at="bottom 0 0" size="100 40" />
            <button id="sell" at="bottom 120 0" size="100 40" />
            """
        );
        Press("Tab Down Right", leadsTo: "sell");

        // "Last tab" is straight above, but the open tab is more useful.
        Press("Up", leadsTo: "openTab");
    }

    [Fact]
    public void Right_leads_to_the_next_tab_even_if_an_open_tab_is_on_the_other_side()
    {
        Show(
            """
            <object at="top" size="900 60">
              <button id="leftTab" style="tab" chosen="true" at="left" size="200 50" />
              <button id="rightTab" style="tab" at="right" size="200 50" />
            </object>
            <button id="row" style="primary" at="top 0 30" size="200 60" />
            """
        );
        Press("Tab", leadsTo: "row");

        // Arrows usually enter a group of tabs at the open one. But that is on the left.
        Press("Right", leadsTo: "rightTab");
    }

    [Fact]
    public void Down_passes_an_advert_but_Up_leads_to_it()
    {
        Show(
            """
            <button id="tab" style="tab" at="top" size="100 40" />
            <object><FocusOrder IsMinor="true" /><button id="advert" at="top 0 80" size="400 60" /></object>
            <button id="buy" at="bottom 0 0" size="100 40" />
            <button id="sell" at="bottom 120 0" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "tab");

        // The advert is between the tab and "buy", but players seldom want it. Up must lead to it, because they could
        // not reach it otherwise.
        Press("Down", leadsTo: "buy");
        Press("Right", leadsTo: "sell");
        Press("Up", leadsTo: "advert");
    }

    [Fact]
    public void Up_leads_to_a_tab_rather_than_to_the_bar_at_the_top()
    {
        Show(
            """
            <object at="top" size="1200 40">
              <FocusOrder IsMinor="true" />
              <button id="bar" at="center 100 0" size="40 40" />
            </object>
            <button id="tab" at="center 0 -100" size="100 40" />
            <button id="start" at="center 100 0" size="40 40" />
            """
        );
        // The focus starts at "tab", because players seldom want the bar. The second Tab leads to the next button.
        Press("Tab Tab", leadsTo: "start");

        // The button of the bar is straight above, but the tab is a better target.
        Press("Up", leadsTo: "tab");
    }

    [Fact]
    public void Up_leads_to_the_bar_at_the_top_rather_than_to_another_corner()
    {
        Show(
            """
            <object at="top" size="1200 40">
              <FocusOrder IsMinor="true" />
              <button id="bar" at="center 400 0" size="40 40" />
            </object>
            <button id="otherCorner" at="center -180 -240" size="40 40" />
            <button id="start" at="center 400 200" size="200 60" />
            """
        );
        Press("Tab Tab", leadsTo: "start");

        // Players seldom want the bar, but it is straight above. The other button is far to the left.
        Press("Up", leadsTo: "bar");
    }

    [Fact]
    public void Left_leads_from_a_list_to_the_panel_beside_it_rather_than_to_the_bar_at_the_top()
    {
        Show(
            """
            <object size="1200 600">
              <object at="top" size="1200 40">
                <FocusOrder IsMinor="true" />
                <button id="bar" at="center -60 0" size="40 40" />
              </object>
              <object at="left" size="400 500"><button id="panel" at="bottom" size="200 40" /></object>
              <scroll at="right" size="600 460"><grid cell="100 100" columns="1">
                <button id="row" size="80 80" />
              </grid></scroll>
            </object>
            """
        );
        Player.FocusedControl = Root.FindDescendant("row")!;

        // Both buttons are on the left, but players seldom want the bar.
        Press("Left", leadsTo: "panel");
    }

    [Fact]
    public void Down_enters_a_row_at_its_main_button_and_Left_leads_to_its_picture()
    {
        Show(
            """
            <button id="above" at="top-left" size="100 40" />
            <object size="600 60">
              <sprite id="picture" sprite="row" at="left" size="60 60" click="#log.Add(picture)">
                <FocusOrder IsMinor="true" />
              </sprite>
              <button id="go" at="right" size="100 40" />
            </object>
            """
        );
        Press("Tab", leadsTo: "above");

        // The picture is nearer, but players seldom want to click it.
        Press("Down", leadsTo: "go");
        Press("Left", leadsTo: "picture");
    }

    [Fact]
    public void Up_and_Down_visit_every_row_of_a_list_and_Right_leaves_it_from_any_row()
    {
        Show(
            """
            <button id="tab" at="top-left" size="100 40" />
            <scroll at="left" size="600 300"><table>
              <object size="600 80"><button id="gift1" at="right" size="60 40" /></object>
              <object size="600 80"><button id="gift2" at="right" size="60 40" /></object>
            </table></scroll>
            <button id="sort" at="bottom-left" size="100 40" />
            <button id="buy" at="right" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "tab");

        // The tab is above the list, and "sort" is below it.
        Press("Down", leadsTo: "gift1");
        Press("Down", leadsTo: "gift2");
        Press("Down", leadsTo: "sort");
        Press("Up", leadsTo: "gift2");
        Press("Up", leadsTo: "gift1");

        // This button is beside the list.
        Press("Right", leadsTo: "buy");
    }

    [Fact]
    public void A_list_can_be_entered_from_the_side_even_at_the_gap_between_two_rows()
    {
        Show(
            """
            <button id="beside" at="left 0 31" size="100 4" />
            <scroll size="300 200" padding="6"><table>
              <button id="row1" size="200 60" />
              <button id="row2" size="200 60" />
              <button id="row3" size="200 60" />
              <button id="row4" size="200 60" />
            </table></scroll>
            """
        );
        Press("Tab", leadsTo: "beside");

        // This button is so flat that only the gap between the second and the third row is at the same height. The
        // second row is a little nearer.
        Press("Right", leadsTo: "row2");
    }

    [Fact]
    public void Down_leaves_a_list_only_after_it_has_scrolled_to_the_last_row()
    {
        Show(
            """
            <scroll size="300 200"><table>
              <button id="row1" size="200 60" />
              <button id="row2" size="200 60" />
              <button id="row3" size="200 60" />
              <button id="row4" size="200 60" />
            </table></scroll>
            <button id="below" at="bottom" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "row1");

        // At first, the last row is out of view.
        Press("Down Down Down", leadsTo: "row4");
        Press("Down", leadsTo: "below");
    }

    [Fact]
    public void Right_leads_from_a_list_to_the_panel_beside_it_rather_than_up_to_a_tab_of_the_list()
    {
        Show(
            """
            <object size="1200 600">
              <object at="left" size="600 600">
                <button id="openTab" style="tab" chosen="true" at="top-left" size="200 40" />
                <button id="otherTab" style="tab" at="top-right" size="200 40" />
                <scroll size="400 300"><grid cell="400 100" columns="1"><button id="row" size="80 80" /></grid></scroll>
              </object>
              <sprite sprite="row" at="right" size="500 600"><button id="help" at="top-right" size="40" /></sprite>
            </object>
            """
        );
        Press("Tab", leadsTo: "openTab");
        Press("Down", leadsTo: "row");

        // "Other tab" is also further to the right, but it is higher than the row.
        Press("Right", leadsTo: "help");
    }

    [Fact]
    public void A_scrolled_list_is_entered_at_a_row_that_is_in_view()
    {
        Show(
            """
            <scroll at="left" size="300 180"><table>
              <button id="row1" size="280 60" />
              <button id="row2" size="280 60" />
              <button id="row3" size="280 60" />
              <button id="row4" size="280 60" />
              <button id="row5" size="280 60" />
              <button id="row6" size="280 60" />
            </table></scroll>
            <button id="beside" at="right" size="100 40" />
            """
        );
        Press("Tab Right", leadsTo: "beside");

        // Page Down scrolls the list, although the focus is not there. The first two rows are then out of view.
        Press("PageDown");
        Wait();

        // The fourth row is now in the middle of the list, at the height of the button.
        Press("Left", leadsTo: "row4");
    }

    [Fact]
    public void From_list_to_list_Right_leads_to_the_row_at_the_same_height_and_not_to_the_selected_one()
    {
        Show(
            """
            <scroll at="left" size="300 180"><table>
              <button id="left1" style="row" size="280 50" />
              <button id="left2" style="row" size="280 50" />
            </table></scroll>
            <scroll size="300 180"><table>
              <button id="right1" style="row" chosen="true" size="280 50" />
              <button id="right2" style="row" size="280 50" />
            </table></scroll>
            """
        );
        Player.FocusedControl = Root.FindDescendant("left2")!;

        // Arrows usually enter a list at its selected row, which is the first one here. But the second one is at the
        // same height as the focus.
        Press("Right", leadsTo: "right2");
    }

    [Fact]
    public void Down_reaches_the_shorter_last_row_of_a_grid_before_the_button_below()
    {
        Show(
            """
            <scroll size="300 200"><grid cell="60 60" columns="4">
              <button id="item1" size="50" />
              <button id="item2" size="50" />
              <button id="item3" size="50" />
              <button id="item4" size="50" />
              <button id="item5" size="50" />
            </grid></scroll>
            <button id="sort" at="bottom 60 8" size="300 40" />
            """
        );
        Press("Tab Right Right Right", leadsTo: "item4");

        // The last row has only one item, which is further to the left than this one.
        Press("Down", leadsTo: "item5");
        Press("Down", leadsTo: "sort");
    }

    [Fact]
    public void Down_leads_out_of_a_short_list_to_the_button_below_rather_than_to_the_panel_beside_it()
    {
        Show(
            """
            <scroll size="300 400"><table><button id="sword" size="60" /></table></scroll>
            <button id="panel" at="left 400 0" size="60" />
            <button id="sort" at="bottom" size="100 40" />
            """
        );
        Press("Tab", leadsTo: "sword");

        // The list has only one row, so there is a lot of space between it and the button.
        Press("Down", leadsTo: "sort");
    }

    [Fact]
    public void A_list_scrolls_to_the_row_with_the_focus()
    {
        Show(
            """
            <scroll size="300 200"><table>
              <button id="row1" size="200 80" />
              <button id="row2" size="200 80" />
              <button id="row3" size="200 80" />
              <button id="row4" size="200 80" />
              <button id="row5" size="200 80" />
            </table></scroll>
            """
        );

        Press("Tab Down Down Down Down", leadsTo: "row5");
        Player.Wait(1);

        // Only rows in view can be tapped.
        Assert.True(Player.CanTap("row5"));
        Assert.False(Player.CanTap("row1"));
    }

    [Fact]
    public void If_Page_Up_scrolls_the_focused_row_out_of_view_a_visible_row_gets_the_focus()
    {
        Show(
            """
            <scroll size="300 200"><table>
              <button id="row1" size="200 80" />
              <button id="row2" size="200 80" />
              <button id="row3" size="200 80" />
              <button id="row4" size="200 80" />
              <button id="row5" size="200 80" />
            </table></scroll>
            """
        );
        Press("Tab Down Down Down Down", leadsTo: "row5");
        Player.Wait(1);

        Press("PageUp");
        Player.Wait(1);

        // This is now the lowest row in view, and so the nearest one to the old row.
        Assert.Equal("row3", Focused);
    }

    [Fact]
    public void Arrows_lead_through_an_empty_text_field()
    {
        Show("""<input id="name" size="300 40" /><button id="search" at="right" />""");
        Press("Tab", leadsTo: "name");

        // In a text, these keys would first move the caret.
        Press("Right", leadsTo: "search");
        Press("Left", leadsTo: "name");
    }

    /// <summary>Players who move the caret may press an arrow once too often.</summary>
    [Fact]
    public void While_the_player_types_Right_does_not_leave_the_text_field()
    {
        Show("""<input id="name" size="300 40" /><button id="search" at="right" />""");
        Press("Tab", leadsTo: "name");
        Player.Type("Ada");

        // The second key moves the caret back to the end of the text, and the others do nothing.
        Press("Left Right Right Right", leadsTo: "name");
    }

    /// <summary>While the player types, Right only moves the caret. Enter ends this.</summary>
    [Fact]
    public void After_a_text_was_sent_Right_leaves_its_field_from_the_end_of_the_text()
    {
        Show(
            """
            <input id="name" size="300 40" submitted="#log.Add(sent)" />
            <button id="search" at="right" />
            """
        );
        Press("Tab", leadsTo: "name");
        Player.Type("Ada");
        Press("Enter");
        Assert.Equal("sent", TakeRecordedEvents());

        // The caret is at the end of the text.
        Press("Right", leadsTo: "search");
        Press("Left", leadsTo: "name");

        // Left moves the caret away from the end, so the first Right only moves it back.
        Press("Left Right", leadsTo: "name");
        Press("Right", leadsTo: "search");
    }

    /// <summary>
    /// Players who write on a keyboard may press an arrow once too often, and can leave the text with Tab. A gamepad
    /// has no Tab key.
    /// </summary>
    [Theory]
    [InlineData("Down", "message")]
    [InlineData("Right", "message")]
    [InlineData("PadDown", "post")]
    [InlineData("PadRight", "post")]
    // The caret moves to the first line and back.
    [InlineData("PadUp PadDown", "message")]
    public void At_the_end_of_a_message_a_gamepad_moves_on_but_the_arrow_keys_do_not(string keys, string expectedFocus)
    {
        Show(
            """
            <button id="above" at="top" />
            <input id="message" size="300 80" multiline="true" />
            <button id="post" at="bottom-right" />
            """
        );
        Press("Tab Down", leadsTo: "message");
        Player.Type("One\nTwo");

        Press(keys, leadsTo: expectedFocus);
    }
}
