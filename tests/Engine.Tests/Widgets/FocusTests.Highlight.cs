namespace Orvane.Engine.Tests;

// The highlight that shows the player which control has the focus.
public partial class FocusTests
{
    [Fact]
    public void A_text_field_has_a_highlight_for_keyboard_users_but_not_after_a_click()
    {
        Show(
            """
            <input id="name" width="300" />
            <button id="open" at="bottom" click="#popup.SetActive(true)" />
            <object id="popup" active="false"><veil /><input id="message" autoFocus="true" width="300" /></object>
            """
        );
        Press("Tab", leadsTo: "name");
        Player.Type("Ada");
        Assert.True(IsHighlightShown);

        // The popup starts the typing by itself.
        Press("Down Enter", clicks: "open");
        Wait();
        Assert.True(The<TextField>("message").HasFocus);
        Assert.True(IsHighlightShown);

        // Players who click can see where the mouse is.
        Player.Tap("message");
        Assert.False(IsHighlightShown);
    }

    [Fact]
    public void The_highlight_fades_with_its_button()
    {
        Show("""<object id="page" size="200"><button style="primary" /></object>""");
        Press("Tab");

        // The page with the button becomes nearly transparent.
        The<Widget>("page").Alpha = 0.25f;
        Player.Wait(0.3f);

        // The highlight is as transparent as the page.
        Assert.Equal(0.25f, HighlightAlpha);
    }

    [Fact]
    public void The_highlight_does_not_flash_up_behind_two_popups_that_follow_each_other()
    {
        Show(
            """
            <button />
            <object id="firstPopup"><veil /><button /></object>
            <object id="secondPopup" active="false"><veil /><button /></object>
            """
        );
        Press("Tab");
        Player.Wait(0.3f);
        Assert.Equal(1, HighlightAlpha);

        // For a few frames, the button behind the popups has the focus, but its highlight would only distract.
        Disappear("firstPopup");
        Player.Step(3);
        Assert.True(Player.HasFocus);
        Assert.Equal(0, HighlightAlpha);

        Appear("secondPopup");
        Player.Wait(0.3f);
        Assert.Equal(1, HighlightAlpha);
    }

    [Theory]
    // The animation shows nothing there, or a window that covers the button.
    [InlineData("", true)]
    [InlineData("""<sprite sprite="window" size="fill" />""", false)]
    public void During_an_animation_the_highlight_stays_unless_there_are_pictures_in_front_of_it(
        string picture,
        bool isHighlightExpected
    )
    {
        Show(
            $"""
            <button />
            <object id="animation" size="400" touch="box" active="false"><Button Shortcut="Enter" />{picture}</object>
            """
        );
        Press("Tab");

        Appear("animation");
        Player.Step(3);

        Assert.Equal(isHighlightExpected, IsHighlightShown);
    }

    private bool IsHighlightShown => Player.Find("focus") != null;

    private float HighlightAlpha => Player.Widget("ui_overlay/focus").Get<Sprite>()!.Alpha;
}
