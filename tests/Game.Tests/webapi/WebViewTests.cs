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
        Assert.Null(client.Find("back"));

        CurrentScreen.OpenURL("https://example.com/coupon", vOnClose: null);
        client.WaitForText("example.com/coupon");

        client.WaitAndTap("back");
        client.WaitForText("example.com/help");
        Assert.False(client.CanTap("back"));
        Assert.True(client.CanTap("forward"));

        // The browser shows the pages, so going back has opened the first page there once more.
        Assert.Equal(3, client.OpenedPages.Count);
    }

    [Fact]
    public void The_web_view_shows_the_address_of_a_page_without_its_values_because_they_may_be_secret()
    {
        CurrentScreen.OpenURL("https://example.com/coupon?id=secret", vOnClose: null);

        client.WaitForText("example.com/coupon");
        Assert.DoesNotContain(client.Texts, text => text.Contains("secret"));
    }

    [Fact]
    public void Closing_the_web_view_runs_only_the_callbacks_of_the_last_page()
    {
        // The first page has two callbacks, and the last page has one.
        CurrentScreen.OpenURL("https://example.com/help", [client.CountedCallback, client.CountedCallback]);
        client.Step();
        CurrentScreen.OpenURL("https://example.com/coupon", [client.CountedCallback]);
        client.WaitForText("example.com/coupon");

        client.WaitAndTap("done");
        client.Step();

        Assert.Null(client.Find("popup_inapp_webview"));
        Assert.Equal(1, client.CallbackRuns);
    }

    /// <summary>The layout of the game has units of its own, but a web page is placed in pixels.</summary>
    [Fact]
    public void A_web_page_fills_the_frame_of_the_web_view_in_a_large_window()
    {
        var page = new BrowserWebPage();
        Device.Current.CreateWebPage = () => page;
        Screen.Resize(1920, 1080);
        client.Step();

        CurrentScreen.OpenURL("https://example.com/", vOnClose: null);

        Assert.True(page.Visible);

        // In this window, a unit of the layout has 1.5 pixels. The frame is a little above the centre of the screen,
        // because the Y axis of web pages points down.
        const float pixelsPerUnit = 1.5f;
        var sizeOfFrame = new Vector2(592, 424);
        var centreOfFrame = new Vector2(0, -26);
        Assert.Equal(sizeOfFrame * pixelsPerUnit, page.Size);
        Assert.Equal(centreOfFrame * pixelsPerUnit, page.Centre);
    }

    [Fact]
    public void A_page_that_fails_to_open_shows_a_message_and_runs_no_callback()
    {
        CurrentScreen.OpenURL("no address", [client.CountedCallback]);
        client.Step(2);

        Assert.True(client.Shows("no address"));
        Assert.Null(client.Find("popup_inapp_webview"));
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void A_link_to_one_of_the_games_own_pages_shows_its_text_in_the_game()
    {
        // This link leads to the page about maintenance. It finds the address in the texts of the game.
        var link = client
            .CreateFromLayout("""<object><KQ_UrlCtrl m_vUrlKEYs="text_key_url_service_info" /></object>""")
            .Get<KQ_UrlCtrl>()!;

        link.OpenURL();

        client.WaitForText("Maintenance doesn't affect them.");
        bool hasOpenedBrowser = client.OpenedPages.Count > 0;
        Assert.False(hasOpenedBrowser);
    }
}
