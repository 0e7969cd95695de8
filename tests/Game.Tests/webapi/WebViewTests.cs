namespace Orvane.Game.Tests;

public sealed class WebViewTests : IDisposable
{
    private readonly AccountClient client = new(loaded: false);

    private static KQ_UIBase CurrentScreen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Opening_a_second_page_reuses_the_web_view_and_replaces_its_callbacks()
    {
        CurrentScreen.OpenURL("https://example.com/help", [client.Completion, client.Completion]);
        client.Step();
        Assert.Null(client.Find("back"));
        CurrentScreen.OpenURL("https://example.com/coupon?id=secret", [client.Completion]);
        client.WaitForText("example.com/coupon");

        client.WaitAndTap("back");
        client.WaitForText("example.com/help");
        Assert.Equal((false, true), (client.CanTap("back"), client.CanTap("forward")));
        client.Tap("done");
        client.Step();

        Assert.Equal((1, 3), (client.Completions, client.OpenedPages.Count));
        Assert.Null(client.Find("popup_inapp_webview"));
    }

    [Fact]
    public void A_web_page_is_sized_in_screen_pixels()
    {
        var page = new BrowserWebPage();
        Device.Current.CreateWebPage = () => page;
        Screen.Resize(1920, 1080);
        client.Step();

        CurrentScreen.OpenURL("https://example.com/", null);

        Assert.Equal((new Vector2(888, 636), new Vector2(0, -39), true), (page.Size, page.Centre, page.Visible));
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

        Assert.Empty(client.OpenedPages);
    }
}
