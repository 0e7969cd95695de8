namespace Orvane.Engine.Tests;

// Screens with a hero, who moves with the arrow keys, letter keys or the stick of a gamepad. The focus must not take
// these keys away while the player needs them for the hero. Only while a control has the focus, the arrow keys are for
// the controls. A screen with a hero shows a focus only if the player has left it with one. The axis "Vertical" is 1
// while the hero walks forwards.
public partial class FocusTests
{
    /// <summary>A notice must stay until the player has read it.</summary>
    [Theory]
    [InlineData(Key.Left)]
    [InlineData(Key.PadLeft)]
    public void Keys_that_move_the_hero_do_not_close_a_notice_that_appears_while_the_hero_walks(Key moveKey)
    {
        Show(MenuButtonAndNotice);
        AddHero();
        Player.FocusedControl = Root.FindDescendant("menu")!;
        Player.Step();

        // The hero begins to walk, which hides the focus.
        Press("W");
        Assert.Null(Focused);

        // The notice appears while the player is steering the hero.
        Press($"{moveKey}");
        Appear("notice");
        Wait();

        // The next press is still for the hero. Only Enter closes the notice.
        Press($"{moveKey}", clicks: Nothing);
        Press("Enter", clicks: "tapToClose");
    }

    [Fact]
    public void In_a_new_popup_arrows_move_the_focus_even_before_keys_can_click_anything()
    {
        Show(
            """
            <button id="exit" at="top" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <button id="leave" at="left" />
              <button id="stay" style="primary" at="right" />
            </object>
            """
        );
        // Outside of the popup, the arrow keys move this hero.
        AddHero();
        Player.RequireReactionTime();
        Player.Wait(1);
        // This button opens the popup.
        Press("Tab Enter", clicks: "exit");

        // A click does not count so soon, but the focus can move.
        Player.Wait(0.2f);
        Press("Left", leadsTo: "leave");

        Player.Wait(1);
        Press("Enter", clicks: "leave");
    }

    [Fact]
    public void An_arrow_that_leads_nowhere_keeps_the_focus_and_does_not_move_the_hero()
    {
        Show("""<button id="top" at="top" /><button id="bottom" at="bottom" />""");
        AddHero();
        Player.Step(3);
        Press("Tab", leadsTo: "top");

        // There is no button above this one.
        Player.InputQueue.KeyDown(Key.Up);
        Player.Step(3);

        Assert.Equal("top", Focused);
        Assert.Equal(0, Input.Axis("Vertical"));
    }

    [Fact]
    public void When_a_popup_in_a_fight_has_closed_no_button_has_the_focus()
    {
        Show(AttackButtonAndDeathPopup);
        var hero = AddHero();
        Player.Step(3);

        // Tab tells the game that the player uses keys, so the popup will show a focus by itself. But first, W moves
        // the hero, which hides the focus.
        Press("Tab W");

        // The hero dies, and the popup appears a little later.
        hero.Enabled = false;
        Disappear("attack");
        Player.Step(5);
        Appear("deathPopup");
        Player.Step(3);
        Assert.Equal("revive", Focused);

        // The player revives the hero, and the fight goes on.
        Press("Enter", clicks: "revive");
        hero.Enabled = true;
        Player.Step(3);
        Assert.Null(Focused);
    }

    [Fact]
    public void When_a_cutscene_in_a_fight_has_ended_no_button_has_the_focus()
    {
        Show("""<button id="attack" /><button id="skip" at="bottom" active="false" />""");
        var hero = AddHero();
        Player.Step(3);

        // Tab tells the game that the player uses keys, so the cutscene will show a focus by itself. But first, W moves
        // the hero, which hides the focus.
        Press("Tab W");

        // During the cutscene, "skip" is the only button, and the hero can't walk.
        hero.Enabled = false;
        Disappear("attack");
        Appear("skip");
        Player.Step(10);
        Assert.Equal("skip", Focused);

        // The cutscene ends. The focus may move to "attack", but only until the hero can walk again.
        Disappear("skip");
        Appear("attack");
        Player.Step(3);
        hero.Enabled = true;
        Player.Step(3);
        Assert.Null(Focused);
    }

    [Fact]
    public void In_front_of_a_fight_a_popup_leaves_letter_keys_to_the_hero()
    {
        ShowPopupInFrontOfFight();

        Player.InputQueue.KeyDown(Key.W);
        Player.Step(3);

        Assert.Equal(1, Input.Axis("Vertical"));
        Assert.Equal("yes", Focused);
    }

    [Fact]
    public void In_front_of_a_fight_a_popup_leaves_the_stick_of_a_gamepad_to_the_hero()
    {
        ShowPopupInFrontOfFight();

        Player.InputQueue.Stick = Vector2.UnitY;
        Player.Step(3);

        Assert.Equal(1, Input.Axis("Vertical"));
        Assert.Equal("yes", Focused);
    }

    [Theory]
    [InlineData(Key.Up)]
    [InlineData(Key.PadUp)]
    public void In_front_of_a_fight_a_popup_takes_the_arrow_keys(Key arrow)
    {
        ShowPopupInFrontOfFight();

        Player.InputQueue.KeyDown(arrow);
        Player.Step(3);

        Assert.Equal(0, Input.Axis("Vertical"));
        Assert.Equal("no", Focused);
    }

    /// <summary>A search for the focus would need a second layout per frame, and slow down the fight.</summary>
    [Fact]
    public void While_no_button_has_the_focus_in_a_fight_the_interface_is_laid_out_once_per_frame()
    {
        Show("""<button /><LayoutCounter />""");
        AddHero();
        Player.Step();

        // Tab shows the focus, and an attack hides it again.
        Press("Tab J");

        var layoutCounter = Root.Find<LayoutCounter>()!;
        int countBefore = layoutCounter.LayoutCount;
        Player.Step(frames: 10);
        int newLayouts = layoutCounter.LayoutCount - countBefore;

        Assert.Equal(10, newLayouts);
        Assert.Null(Focused);
    }

    [Fact]
    public void Escape_returns_the_arrow_keys_to_the_hero()
    {
        Show("""<button id="bag" />""");
        AddHero();
        Player.Step(3);
        Press("Tab", leadsTo: "bag");

        Press("Escape");
        Player.InputQueue.KeyDown(Key.Up);
        Player.Step(3);

        Assert.Null(Focused);
        Assert.Equal(1, Input.Axis("Vertical"));
    }

    [Fact]
    public void After_Escape_Tab_starts_at_the_first_button_again()
    {
        Show("""<button id="bag" at="left" /><button id="shop" /><button id="smithy" at="right" />""");
        AddHero();
        Player.Step(3);
        Press("Tab", leadsTo: "bag");
        Press("Tab", leadsTo: "shop");

        // The player returns to the hero, so the game forgets where the focus was.
        Press("Escape");

        Press("Tab", leadsTo: "bag");
    }

    [Fact]
    public void Shift_and_Tab_lead_back_to_the_previous_button_even_beside_a_hero()
    {
        Show("""<button id="bag" at="left" /><button id="shop" /><button id="smithy" at="right" />""");
        AddHero();
        Player.Step(3);
        Press("Tab Tab Tab", leadsTo: "smithy");

        // Beside a hero, keys without a use for the buttons hide the focus. Shift must not, because Tab needs it.
        Player.Press(Key.Shift, Key.Tab);

        Assert.Equal("shop", Focused);
    }

    [Fact]
    public void Escape_does_not_return_the_arrow_keys_to_the_hero_if_it_opens_a_menu()
    {
        Show(
            """
            <button id="bag" />
            <object id="menu" size="100" at="top" touch="box"><KeyBinding key="Escape" /></object>
            """
        );
        AddHero();
        Player.Step(3);
        Press("Tab", leadsTo: "bag");

        Press("Escape", clicks: "menu");
        Player.InputQueue.KeyDown(Key.Up);
        Player.Step(3);

        // The arrow was for the focus, which has no other place to go, and not for the hero.
        Assert.Equal("bag", Focused);
        Assert.Equal(0, Input.Axis("Vertical"));
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSouth)]
    public void If_the_player_goes_back_to_a_screen_with_a_hero_the_focus_is_where_it_was(Key key)
    {
        // The player clicks "shop", opens another screen, and comes back.
        VisitAnotherScreen(key, isGoingBack: true);
        AddHero();

        Wait();
        Assert.Equal("shop", Focused);
    }

    [Fact]
    public void A_screen_with_a_hero_has_no_focus_if_the_player_opens_it_from_a_menu()
    {
        // The player clicks "shop", opens another screen, and chooses the first one in a menu instead of going back.
        VisitAnotherScreen(Key.Enter, isGoingBack: false);
        AddHero();

        Wait();
        Assert.Null(Focused);
    }

    [Fact]
    public void Beside_a_hero_the_focus_returns_to_another_button_if_the_last_one_is_gone()
    {
        VisitAnotherScreen(Key.Enter, isGoingBack: true);
        // Meanwhile, this button has disappeared. The only other one is "bag".
        Player.Find("shop")!.SetActive(false);
        AddHero();

        Wait();
        Assert.Equal("bag", Focused);
    }

    [Fact]
    public void A_focus_that_the_player_has_not_chosen_disappears_when_a_hero_needs_the_arrow_keys()
    {
        Player.AddLayouts(
            ("scenes/login", "<scene><ui><UiCamera /><button /></ui></scene>"),
            ("scenes/town", """<scene><ui><UiCamera /><button id="tab" style="tab" chosen="true" /></ui></scene>""")
        );
        OpenScreen("login");
        Player.Step();
        // The player uses the keyboard, so the next screen shows a focus by itself.
        Press("Tab");
        OpenScreen("town");
        Wait();
        Assert.Equal("tab", Focused);

        AddHero();
        Player.Step(2);

        Assert.Null(Focused);
    }

    /// <summary>Shows a popup with "no" above "yes", which has the focus, in front of a hero.</summary>
    private void ShowPopupInFrontOfFight()
    {
        Show(
            """
            <object>
              <veil />
              <button id="no" at="top" />
              <button id="yes" style="primary" at="bottom" />
            </object>
            """
        );
        AddHero();
        Player.Step();
        Press("Tab");
        Player.FocusedControl = Root.FindDescendant("yes")!;
    }

    /// <summary>A notice that covers the screen. A tap anywhere closes it, and so does Enter.</summary>
    private const string MenuButtonAndNotice = """
        <button id="menu" />
        <object id="notice" active="false">
          <veil />
          <object id="tapToClose" size="4000" touch="box">
            <Button Shortcut="Enter" Clicked="#notice.SetActive(false)" />
          </object>
        </object>
        """;

    /// <summary>"Revive" closes the popup, and shows the attack button again.</summary>
    private const string AttackButtonAndDeathPopup = """
        <button id="attack" />
        <object id="deathPopup" active="false">
          <veil />
          <button id="revive" style="primary" click="#deathPopup.SetActive(false); #attack.SetActive(true)" />
        </object>
        """;
}
