namespace Orvane.Engine.Tests;

// The highlight that shows the player which control has the focus.
public partial class FocusTests
{
    [Fact]
    public void A_text_field_keeps_the_highlight_while_the_player_types()
    {
        Show("""<input id="name" width="300" />""");
        Press("Tab", leadsTo: "name");

        Player.Type("Ada");

        Assert.True(IsHighlightShown);
    }

    [Fact]
    public void A_text_field_has_the_highlight_until_the_player_clicks_it()
    {
        Show(
            """
            <button id="open" at="bottom" click="#popup.SetActive(true)" />
            <object id="popup" active="false"><veil /><input id="message" autoFocus="true" width="300" /></object>
            """
        );

        // In this popup, the player can type at once.
        Press("Tab Enter", clicks: "open");
        Wait();
        Assert.True(Get<TextField>("message").HasFocus);
        Assert.True(IsHighlightShown);

        // The highlight is only for players who use keys, and not the mouse.
        Player.Tap("message");
        Assert.False(IsHighlightShown);
    }

    [Fact]
    public void The_highlight_fades_with_its_button()
    {
        Show("""<object id="page" size="200"><button style="primary" /></object>""");
        Press("Tab");

        // The page with the button becomes nearly transparent.
        Get<Widget>("page").Alpha = 0.25f;
        Player.Wait(0.3f);

        // The highlight is as transparent as the page.
        Assert.Equal(0.25f, HighlightAlpha);
    }

    [Fact]
    public void When_one_popup_follows_another_the_highlight_does_not_flash_up_behind_them()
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

        // For three frames, no popup is open, so the button behind them has the focus. But its highlight would only
        // appear after a tenth of a second.
        Disappear("firstPopup");
        Player.Step(3);
        Assert.True(Player.HasFocus);
        Assert.Equal(0, HighlightAlpha);

        Appear("secondPopup");
        Player.Wait(0.3f);
        Assert.Equal(1, HighlightAlpha);
    }

    /// <summary>
    /// The highlight is drawn in front of everything. If a picture covered its button, players would see a highlight
    /// around nothing.
    /// </summary>
    [Theory]
    // The animation draws nothing in front of the button.
    [InlineData("", true)]
    // The animation draws a window that covers the button.
    [InlineData("""<sprite sprite="window" size="fill" />""", false)]
    public void During_an_animation_the_highlight_stays_unless_a_picture_covers_its_button(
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
