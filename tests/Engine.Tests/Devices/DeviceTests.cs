namespace Orvane.Engine.Tests;

public sealed class DeviceTests : IDisposable
{
    private readonly TempFolder folder = new();
    private readonly TestClient game = new();

    public void Dispose()
    {
        game.Dispose();
        folder.Dispose();
    }

    [Fact]
    public void Each_profile_has_its_own_device_ID_and_a_damaged_one_is_replaced()
    {
        string IdOf(string profile) => DesktopDevice.ReadOrCreateId(Path.Combine(folder.Path, profile));
        folder.Write("torn/device-id", "3f\0\0");

        Assert.Equal(IdOf("one"), IdOf("one"));
        Assert.NotEqual(IdOf("one"), IdOf("two"));
        Assert.Matches("^[0-9a-f]{32}$", IdOf("torn"));
    }

    [Fact]
    public void A_profile_is_open_in_one_window_at_a_time()
    {
        using (DesktopDevice.Claim(folder.Path))
            Assert.Null(DesktopDevice.Claim(folder.Path));
        using var next = DesktopDevice.Claim(folder.Path);
        Assert.NotNull(next);
    }

    [Theory]
    [InlineData("ko_KR.UTF-8", DeviceLanguage.Korean)]
    [InlineData("de:en", DeviceLanguage.German)]
    [InlineData("C.UTF-8", DeviceLanguage.Unknown)]
    [InlineData(null, DeviceLanguage.Unknown)]
    public void The_language_comes_from_the_locale(string? locale, DeviceLanguage language) =>
        Assert.Equal(language, DesktopDevice.LanguageOf(locale));

    [Theory]
    [InlineData("file:///bin/true")]
    [InlineData("/bin/true")]
    [InlineData("")]
    public void The_browser_opens_nothing_but_web_pages(string address)
    {
        Assert.False(new SystemBrowser().Open(address));
        Assert.Contains(game.LogLines, line => line.Contains("Only http"));
    }

    [Fact]
    public void The_games_own_pages_open_only_from_the_shipped_Pages_folder()
    {
        string shipped = Path.Combine(folder.Path, "a game #2");
        string page = Path.Combine(shipped, "Pages/en/help.html");
        Directory.CreateDirectory(Path.GetDirectoryName(page)!);
        File.WriteAllText(
            page,
            "<title>Help</title><h1>Help</h1><p>Up &amp;\n<code>away</code>.</p><h2>[a]</h2><ul><li>One</li></ul>"
        );
        File.WriteAllText(Path.Combine(shipped, "other.html"), "");
        game.UseDevice(folder.Path, shipped);

        var view = Device.Current.CreateWebPage();
        view.Load("Pages/en/help.html?account=secret");
        Assert.Equal(("Help", "Up & away.\n\n[a]\n•  One"), (view.Title, ColourTags.Strip(view.Text!)));
        Assert.Empty(game.OpenedPages);
        Assert.All(["Pages/en/none.html", "Pages/../other.html", "other.html", page], other =>
            Assert.Null(PageAddress.Resolve(other))
        );
    }

    [Fact]
    public void The_web_view_keeps_a_history_and_shows_its_pages_in_the_browser()
    {
        game.UseDevice(folder.Path, folder.Path);
        var view = Device.Current.CreateWebPage();
        var failures = new List<string>();
        view.Failed += failures.Add;
        view.Load("https://help.example/a");
        view.Load("https://help.example/b");
        view.GoBack();
        Assert.Equal((false, true), (view.CanGoBack, view.CanGoForward));

        view.Load("https://help.example/c?account=secret");
        view.Load("nonsense");
        Assert.Equal((true, false, "help.example/c"), (view.CanGoBack, view.CanGoForward, view.Title));
        Assert.Equal(["/a", "/b", "/a", "/c"], game.OpenedPages.Select(page => new Uri(page).AbsolutePath));
        Assert.Equal(["nonsense"], failures);
    }

    [Fact]
    public void Only_notifications_that_were_neither_replaced_nor_cancelled_appear()
    {
        var clock = new HeldTimers();
        var shown = new List<string>();
        var notifications = new DesktopNotifications(notification => shown.Add(notification.Message), clock);
        notifications.Schedule(new(0, TimeSpan.FromHours(1), "", "replaced"));
        notifications.Schedule(new(0, TimeSpan.FromHours(2), "", "due"));
        notifications.Schedule(new(1, TimeSpan.FromHours(3), "", "cancelled"));
        notifications.Cancel(1);
        clock.Running.ForEach(timer => timer.Ring(null));

        Assert.Equal(["due"], shown);
    }

    private sealed class HeldTimers : TimeProvider
    {
        public List<HeldTimer> Running { get; } = [];

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            Running.Add(new HeldTimer(this, callback));
            return Running[^1];
        }
    }

    private sealed record HeldTimer(HeldTimers Clock, TimerCallback Ring) : ITimer
    {
        public bool Change(TimeSpan dueTime, TimeSpan period) => false;

        public void Dispose() => Clock.Running.Remove(this);

        public ValueTask DisposeAsync() => default;
    }
}
