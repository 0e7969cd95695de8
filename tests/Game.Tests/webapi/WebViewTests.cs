namespace Orvane.Game.Tests;

/// <summary>Tests the window in which the game shows web pages.</summary>
public sealed class WebViewTests : IDisposable
{
    private readonly AccountClient client = new(loaded: false);

    private static KQ_UIBase CurrentScreen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_second_page_opens_in_the_same_web_view_and_players_can_go_back_to_the_first()
    {
        CurrentScreen.OpenURL("https://example.com/help", vOnClose: null);
        client.Step();

        // There is no earlier page yet.
        Assert.Null(client.Find("back"));

        // Values in an address may be secret, so they are not shown.
        CurrentScreen.OpenURL("https://example.com/coupon?id=secret", vOnClose: null);
        client.WaitForText("example.com/coupon");
        Assert.DoesNotContain(client.Texts, text => text.Contains("secret"));

        client.WaitAndTap("back");
        client.WaitForText("example.com/help");
        Assert.False(client.CanTap("back"));
        Assert.True(client.CanTap("forward"));

        // Going back has opened the first page again.
        Assert.Equal(3, client.OpenedPages.Count);

        client.Tap("done");
        client.Step();
        Assert.Null(client.Find("popup_inapp_webview"));
    }

    [Fact]
    public void Closing_the_web_view_runs_only_the_callbacks_of_the_last_page()
    {
        CurrentScreen.OpenURL("https://example.com/help", [client.Completion, client.Completion]);
        client.Step();
        CurrentScreen.OpenURL("https://example.com/coupon", [client.Completion]);
        client.WaitForText("example.com/coupon");

        client.WaitAndTap("done");
        client.Step();

        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void The_size_and_place_of_a_web_page_are_in_pixels_of_the_screen()
    {
        var page = new BrowserWebPage();
        Device.Current.CreateWebPage = () => page;
        // In this window, a unit of the layout has 1.5 pixels.
        Screen.Resize(1920, 1080);
        client.Step();

        CurrentScreen.OpenURL("https://example.com/", vOnClose: null);

        Assert.True(page.Visible);

        // The page fills the frame of the window. In the layout, this is 592 x 424 units large, and 26 below the centre
        // of the screen.
        Assert.Equal(new Vector2(888, 636), page.Size);
        Assert.Equal(new Vector2(0, -39), page.Centre);
    }

    [Fact]
    public void A_page_that_fails_to_open_shows_a_message_and_runs_no_callback()
    {
        CurrentScreen.OpenURL("no address", [client.Completion]);
        client.Step(2);

        Assert.True(client.Shows("no address"));
        Assert.Null(client.Find("popup_inapp_webview"));
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void A_link_to_one_of_the_games_own_pages_shows_its_text_in_the_game()
    {
        var link = client
            .Make("""<object><KQ_UrlCtrl m_vUrlKEYs="text_key_url_service_info" /></object>""")
            .Get<KQ_UrlCtrl>()!;

        link.OpenURL();

        client.WaitForText("Maintenance doesn't affect them.");

        // No browser has opened.
        Assert.Empty(client.OpenedPages);
    }
}
