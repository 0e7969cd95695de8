namespace Orvane.Engine;

public enum ForumPage
{
    Home,
    Notices,
    Events,
    Menu,
}

/// <summary>The community forum and the small widget that it may leave on the screen.</summary>
public interface IForum
{
    bool ShowWidgetWhenClosed { get; set; }

    void Open(ForumPage page);

    void StopWidget();
}

/// <summary>On a desktop the forum is a site in the browser, and leaves no widget behind.</summary>
public sealed class BrowserForum : IForum
{
    public bool ShowWidgetWhenClosed { get; set; }

    public void Open(ForumPage page)
    {
        var home = Device.Current.Settings.ForumAddress;
        if (home.Length > 0)
            Device.Current.Browser.Open(page == ForumPage.Home ? home : home + page.ToString().ToLowerInvariant());
    }

    public void StopWidget() { }
}
