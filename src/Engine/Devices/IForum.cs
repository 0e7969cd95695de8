namespace Orvane.Engine;

public enum ForumPage
{
    Home,
    Notices,
    Events,
    Menu,
}

/// <summary>The community forum. On phones, it can leave a small widget on the screen when it is closed.</summary>
public interface IForum
{
    bool ShowWidgetWhenClosed { get; set; }

    void Open(ForumPage page);

    void StopWidget();
}

/// <summary>Opens the forum in the browser, where there is no widget.</summary>
public sealed class BrowserForum : IForum
{
    public bool ShowWidgetWhenClosed { get; set; }

    /// <summary>Opens a page of the forum. Does nothing if the program's settings name no forum.</summary>
    public void Open(ForumPage page)
    {
        string home = Device.Current.Settings.ForumAddress;
        if (home.Length == 0)
            return;
        string subpage = page == ForumPage.Home ? "" : page.ToString().ToLowerInvariant();
        Device.Current.Browser.Open(home + subpage);
    }

    public void StopWidget() { }
}
