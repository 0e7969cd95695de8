namespace Orvane.Engine.Tests;

// What Enter clicks while an animation or notice covers the screen, and on a slider.
public partial class FocusTests
{
    [Fact]
    public void Enter_skips_an_animation_and_leaves_the_focus_where_it_is()
    {
        Show(
            """
            <button id="draw" at="top" click="#animation.SetActive(true)" />
            <button id="leave" at="bottom" />
            <object id="animation" size="4000" touch="box" active="false">
              <Button Shortcut="Enter" Clicked="#animation.SetActive(false)" />
            </object>
            """
        );
        // This starts an animation that covers the screen.
        Press("Tab Enter", clicks: "draw");
        Player.Wait(1);

        // Enter skips the animation.
        Press("Enter", clicks: "animation", leadsTo: "draw");

        // So the player can use "draw" again, and moves on from there.
        Press("Enter", clicks: "draw");
        Press("Enter", clicks: "animation");
        Press("Down", leadsTo: "leave");
    }

    [Fact]
    public void Repeated_presses_of_Enter_click_a_button_skip_its_animation_and_click_it_again()
    {
        Show(
            """
            <button id="buy" at="right" size="200 60" click="#animation.SetActive(true)" />
            <object id="animation" active="false" size="fill" touch="box">
              <KeyBinding key="Enter" pressed="#animation.SetActive(false)" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Press("Tab", leadsTo: "buy");

        // Each click on "buy" starts an animation. The next Enter skips it, and must not make the focus leave "buy".
        foreach (string expectedClick in (string[])["buy", "animation", "buy", "animation"])
        {
            // The player waits long enough to see what has appeared.
            Player.Wait(0.5f);
            Press("Enter", clicks: expectedClick);
        }
    }

    [Fact]
    public void Enter_skips_an_animation_even_while_the_focused_button_is_disabled()
    {
        Show(
            """
            <object id="animation" active="false" size="fill" touch="box"><KeyBinding key="Enter" /></object>
            <button id="again" at="left" size="200 60" click="#animation.SetActive(true)" />
            """
        );
        Press("Tab Enter", clicks: "again");

        // The button that has started the animation is disabled until it ends.
        Get<Button>("again").Usable = false;
        Player.Step(2);

        Press("Enter", clicks: "animation");
    }

    [Fact]
    public void Enter_skips_the_animation_of_a_new_popup_before_it_clicks_a_button_there()
    {
        Show(
            """
            <button id="open" at="top" shortcut="L" click="#popup.SetActive(true)" />
            <object id="popup" active="false">
              <veil />
              <object id="animation" size="300" touch="box"><Button Shortcut="Enter" /></object>
              <button id="next" at="bottom" />
            </object>
            """
        );
        Press("L", clicks: "open");
        Wait();

        // The popup has the button "next", but its animation comes first.
        Press("Enter", clicks: "animation");
    }

    [Fact]
    public void A_notice_ignores_arrows_and_leaves_the_focus_where_it_is()
    {
        Show(
            """
            <object size="600 400">
              <button id="buy" at="top" click="#notice.SetActive(true)" />
              <button id="leave" at="bottom" />
            </object>
            <object id="notice" active="false">
              <veil />
              <object id="tapToClose" size="4000" touch="box">
                <Button Shortcut="Enter" Clicked="#notice.SetActive(false)" />
              </object>
            </object>
            """
        );
        Press("Tab Enter", clicks: "buy");

        // The notice is in front, so the arrow does nothing, and Enter closes it.
        Press("Down Enter", clicks: "tapToClose");

        // The focus is still at "buy", and moves on from there.
        Press("Down", leadsTo: "leave");
    }

    [Theory]
    [InlineData(Key.Enter)]
    // On a gamepad, this button does the same as Enter.
    [InlineData(Key.PadSouth)]
    public void Enter_does_not_change_a_slider_that_has_the_focus(Key key)
    {
        Show(TwoSliders);
        Player.FocusedControl = Root.FindDescendant("volume")!;

        // Only the arrow keys move a slider.
        Press($"{key}");

        AssertThatNoSliderHasMoved();
    }

    [Fact]
    public void Enter_does_not_change_a_slider_at_which_the_focus_would_start()
    {
        Show(TwoSliders);
        Assert.Null(Focused);

        // The focus would start at the upper slider. If this was a button, Enter would click it.
        Press("Enter");

        AssertThatNoSliderHasMoved();
    }

    [Fact]
    public void Enter_clicks_the_default_button_while_a_slider_has_the_focus()
    {
        Show(TwoSliders + """<button id="apply" style="primary" at="bottom" />""");
        Player.FocusedControl = Root.FindDescendant("volume")!;

        // Enter cannot click a slider, so it clicks the default button.
        Press("Enter", clicks: "apply");

        AssertThatNoSliderHasMoved();
    }

    /// <summary>Two sliders at 20 %. The focus starts at the upper one.</summary>
    private const string TwoSliders = """
        <FocusStart controls="#quality" />
        <slider id="quality" at="top" width="300" value="0.2" />
        <slider id="volume" width="300" value="0.2" />
        """;

    private void AssertThatNoSliderHasMoved()
    {
        Assert.Equal(0.2f, Get<Slider>("quality").Value);
        Assert.Equal(0.2f, Get<Slider>("volume").Value);
    }
}
