namespace Orvane.Engine.Tests;

/// <summary>Tests what the game needs from the computer: its id, language, browser and notifications.</summary>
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
    public void Each_data_folder_has_a_device_id_of_its_own_that_stays_the_same()
    {
        // The arguments are the names of two data folders.
        string firstId = ReadOrCreateId("first");
        string secondId = ReadOrCreateId("second");

        Assert.NotEqual(firstId, secondId);
        Assert.Equal(firstId, ReadOrCreateId("first"));
    }

    [Fact]
    public void A_damaged_device_id_is_replaced()
    {
        // Only the beginning of this id has been saved. A complete id has 32 hexadecimal digits.
        folder.Write("data/device-id", "3f\0\0");

        Assert.Matches("^[0-9a-f]{32}$", ReadOrCreateId("data"));
    }

    [Fact]
    public void Only_one_game_at_a_time_can_use_a_data_folder()
    {
        using (var firstGame = DesktopDevice.Claim(folder.Path))
        {
            Assert.NotNull(firstGame);
            // A second game does not get the folder.
            Assert.Null(DesktopDevice.Claim(folder.Path));
        }

        // The first game has been closed.
        using var nextGame = DesktopDevice.Claim(folder.Path);
        Assert.NotNull(nextGame);
    }

    [Theory]
    [InlineData("ko_KR.UTF-8", DeviceLanguage.Korean)]
    // A list begins with the language that the player likes best.
    [InlineData("de:en", DeviceLanguage.German)]
    // This locale stands for no language, and null means that the system has no locale.
    [InlineData("C.UTF-8", DeviceLanguage.Unknown)]
    [InlineData(null, DeviceLanguage.Unknown)]
    public void The_language_comes_from_the_locale_of_the_system(string? locale, DeviceLanguage expectedLanguage)
    {
        Assert.Equal(expectedLanguage, DesktopDevice.LanguageOf(locale));
    }

    /// <summary>Addresses also come from the service. Opening a file could start a program.</summary>
    [Theory]
    [InlineData("file:///bin/true")]
    [InlineData("/bin/true")]
    [InlineData("")]
    public void The_browser_opens_only_web_pages(string address)
    {
        Assert.False(new SystemBrowser().Open(address));
        Assert.Contains(game.LogLines, line => line.Contains("Only http"));
    }

    [Fact]
    public void The_game_shows_its_own_pages_as_plain_text_without_a_browser()
    {
        UseShippedFolderWithPage(
            """
            <title>Help</title>
            <h1>Help</h1>
            <p>Up &amp;
            <code>away</code>.</p>
            <h2>[a]</h2>
            <ul><li>One</li></ul>
            """
        );

        var view = Device.Current.CreateWebPage();
        view.Load("Pages/en/help.html");

        Assert.Equal("Help", view.Title);
        // The first heading is left out, because it is the same as the title. The second one looks like a colour tag,
        // but is a text. Headings have a colour, which does not matter here.
        Assert.Equal("Up & away.\n\n[a]\n•  One", ColourTags.Strip(view.Text!));
        // The browser was not needed.
        Assert.Empty(game.OpenedPages);
    }

    /// <summary>Addresses can end with the id of the account, which the game's own pages do not need.</summary>
    [Fact]
    public void Parameters_in_the_address_of_the_games_own_pages_are_ignored()
    {
        UseShippedFolderWithPage("<title>Help</title>");

        var view = Device.Current.CreateWebPage();
        view.Load("Pages/en/help.html?account=secret");

        Assert.Equal("Help", view.Title);
    }

    /// <summary>Addresses also come from the service, and must not lead to other files of the player.</summary>
    [Fact]
    public void Only_files_from_the_folder_for_pages_can_be_opened()
    {
        string shippedFolder = UseShippedFolderWithPage("<title>Help</title>");
        File.WriteAllText(Path.Combine(shippedFolder, "outside.html"), "");
        Assert.NotNull(PageAddress.Resolve("Pages/en/help.html"));

        // These files exist, but are not in the folder "Pages".
        Assert.Null(PageAddress.Resolve("outside.html"));
        Assert.Null(PageAddress.Resolve("Pages/../outside.html"));

        // This file does not exist.
        Assert.Null(PageAddress.Resolve("Pages/en/missing.html"));

        // An absolute path is refused, even if it leads to a page.
        Assert.Null(PageAddress.Resolve(Path.Combine(shippedFolder, "Pages/en/help.html")));
    }

    [Fact]
    public void Web_pages_open_in_the_browser_also_when_the_player_goes_back()
    {
        var view = CreateWebPage();

        view.Load("https://help.example/first");
        view.Load("https://help.example/second");
        view.GoBack();
        view.Load("https://help.example/third");

        string[] expectedPages =
        [
            "https://help.example/first",
            "https://help.example/second",
            "https://help.example/first",
            "https://help.example/third",
        ];
        Assert.Equal(expectedPages, game.OpenedPages);
    }

    [Fact]
    public void Players_can_go_forward_after_they_went_back_until_they_open_a_new_page()
    {
        var view = CreateWebPage();
        view.Load("https://help.example/first");
        view.Load("https://help.example/second");
        Assert.True(view.CanGoBack);
        Assert.False(view.CanGoForward);

        // The player is on the first page now.
        view.GoBack();
        Assert.False(view.CanGoBack);
        Assert.True(view.CanGoForward);

        // The new page replaces the second one.
        view.Load("https://help.example/third");
        Assert.True(view.CanGoBack);
        Assert.False(view.CanGoForward);
    }

    /// <summary>The id of the account is a secret, but the title is visible.</summary>
    [Fact]
    public void The_title_of_a_web_page_is_its_address_without_the_id_of_the_account()
    {
        var view = CreateWebPage();

        view.Load("https://help.example/faq?account=secret");

        Assert.Equal("help.example/faq", view.Title);
    }

    [Fact]
    public void An_invalid_address_is_reported_and_the_current_page_stays()
    {
        var view = CreateWebPage();
        List<string> failures = [];
        view.Failed += failures.Add;
        view.Load("https://help.example/faq");

        // This is no address.
        view.Load("nonsense");

        Assert.Equal(["nonsense"], failures);
        Assert.Equal("help.example/faq", view.Title);
        Assert.Single(game.OpenedPages);
    }

    [Fact]
    public void Notifications_that_were_replaced_or_cancelled_do_not_appear()
    {
        List<string> shownMessages = [];
        var timers = new ManualTimers();
        var notifications = new DesktopNotifications(shown => shownMessages.Add(shown.Message), timers);

        // The first two notifications have the same id, so the second one replaces the first.
        notifications.Schedule(new Notification(Id: 0, TimeSpan.FromHours(1), Title: "", "replaced"));
        notifications.Schedule(new Notification(Id: 0, TimeSpan.FromHours(2), Title: "", "newest"));
        notifications.Schedule(new Notification(Id: 1, TimeSpan.FromHours(3), Title: "", "cancelled"));
        notifications.Cancel(id: 1);
        // Let the time of all notifications come.
        timers.FireAll();

        Assert.Equal(["newest"], shownMessages);
    }

    private string ReadOrCreateId(string dataFolder) =>
        DesktopDevice.ReadOrCreateId(Path.Combine(folder.Path, dataFolder));

    /// <summary>Creates a page whose addresses open in a browser that only records them.</summary>
    private IWebPage CreateWebPage()
    {
        game.UseDevice(folder.Path, folder.Path);
        return Device.Current.CreateWebPage();
    }

    /// <summary>
    /// Gives the game a folder with one page of its own, "Pages/en/help.html". Returns the folder, whose name contains
    /// characters that have a meaning in addresses.
    /// </summary>
    private string UseShippedFolderWithPage(string html)
    {
        string shippedFolder = Path.Combine(folder.Path, "a game #2");
        Directory.CreateDirectory(Path.Combine(shippedFolder, "Pages/en"));
        File.WriteAllText(Path.Combine(shippedFolder, "Pages/en/help.html"), html);
        game.UseDevice(folder.Path, shippedFolder);
        return shippedFolder;
    }

    /// <summary>Timers that fire when the test says so.</summary>
    private sealed class ManualTimers : TimeProvider
    {
        private readonly List<ManualTimer> running = [];

        public void FireAll() => running.ForEach(timer => timer.Callback(null));

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            var timer = new ManualTimer(callback, running);
            running.Add(timer);
            return timer;
        }
    }

    private sealed record ManualTimer(TimerCallback Callback, List<ManualTimer> Running) : ITimer
    {
        public bool Change(TimeSpan dueTime, TimeSpan period) => false;

        public void Dispose() => Running.Remove(this);

        public ValueTask DisposeAsync() => default;
    }
}
