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

        // The browser has opened the help, the coupon, and then the help again.
        Assert.Equal(3, client.OpenedPages.Count);
    }

    [Fact]
    public void The_web_view_shows_the_address_of_a_page_without_its_values_because_they_may_be_secret()
    {
        CurrentScreen.OpenURL("https://example.com/coupon?id=secret", vOnClose: null);

        client.WaitForText("example.com/coupon");
        Assert.DoesNotContain(client.Texts, text => text.Contains("secret"));
    }

    /// <summary>Each new page replaces the previous one, which the player has not closed.</summary>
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

        // The layout has this frame a little above the centre of the screen. For web pages, that is a negative Y.
        var sizeOfFrame = new Vector2(592, 424);
        var centreOfFrame = new Vector2(0, -26);

        // In this window, a unit of the layout has 1.5 pixels.
        const float pixelsPerUnit = 1.5f;
        Assert.Equal(sizeOfFrame * pixelsPerUnit, page.Size);
        Assert.Equal(centreOfFrame * pixelsPerUnit, page.Centre);
    }

    [Fact]
    public void A_page_that_fails_to_open_shows_a_message_and_runs_no_callback()
    {
        const string invalidAddress = "no address";

        CurrentScreen.OpenURL(invalidAddress, [client.CountedCallback]);
        client.Step(2);

        // The message contains the address.
        Assert.True(client.Shows(invalidAddress));
        Assert.Null(client.Find("popup_inapp_webview"));
        Assert.Equal(0, client.CallbackRuns);
    }

    /// <summary>All other pages open in the browser.</summary>
    [Fact]
    public void A_link_to_one_of_the_games_own_pages_shows_its_text_in_the_game()
    {
        const string sentenceOnPage = "Maintenance doesn't affect them.";

        // The address of the page is a text, because each language has its own page.
        var link = client
            .CreateFromLayout("""<object><KQ_UrlCtrl m_vUrlKEYs="text_key_url_service_info" /></object>""")
            .Get<KQ_UrlCtrl>()!;

        link.OpenURL();

        client.WaitForText(sentenceOnPage);
        bool hasOpenedBrowser = client.OpenedPages.Count > 0;
        Assert.False(hasOpenedBrowser);
    }
}
