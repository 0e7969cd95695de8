namespace Orvane.Engine;

/// <summary>Shows web pages inside the game. The events are raised on the main thread.</summary>
public interface IWebPage
{
    /// <summary>Raised when a script of the page sends a text to the game.</summary>
    event Action<string> MessageReceived;

    /// <summary>Raised with the address or the reason when a page cannot be shown.</summary>
    event Action<string> Failed;

    /// <summary>Raised with the address when a page is shown.</summary>
    event Action<string> Loaded;

    bool Visible { get; set; }

    bool CanGoBack { get; }

    bool CanGoForward { get; }

    /// <summary>Title of the current page, or empty if there is none yet.</summary>
    string Title { get; }

    /// <summary>
    /// Text of the current page if the game must show it itself, in a label. Null if the page is shown in another way.
    /// </summary>
    string? Text { get; }

    /// <summary>Centre of the view in pixels from the centre of the screen, with y pointing down.</summary>
    Vector2 Centre { get; set; }

    /// <summary>Size of the view in pixels.</summary>
    Vector2 Size { get; set; }

    void Load(string address);

    void GoBack();

    void GoForward();
}

/// <summary>
/// Shows the game's own pages as plain text, and opens all other pages in the browser. Used on desktops.
/// </summary>
public sealed class BrowserWebPage : IWebPage
{
    private const int NoPage = -1;

    private readonly List<(string Address, string Name, string? Text)> history = [];
    private int currentIndex = NoPage;

    public event Action<string> MessageReceived
    {
        add { }
        remove { }
    }

    public event Action<string>? Failed;

    public event Action<string>? Loaded;

    public bool Visible { get; set; }

    public bool CanGoBack => currentIndex > 0;

    public bool CanGoForward => currentIndex < history.Count - 1;

    public string Title => currentIndex == NoPage ? "" : history[currentIndex].Name;

    public string? Text => currentIndex == NoPage ? null : history[currentIndex].Text;

    public Vector2 Centre { get; set; }

    public Vector2 Size { get; set; }

    /// <summary>Shows a page, and adds it to the history.</summary>
    public void Load(string address)
    {
        var page = PageAddress.Resolve(address);
        if (page == null)
        {
            Failed?.Invoke(address);
            return;
        }

        // A new page replaces all pages to which the player could go forward.
        int nextIndex = currentIndex + 1;
        history.RemoveRange(nextIndex, history.Count - nextIndex);
        history.Add((address, PageAddress.NameOf(page), PageAddress.TextOf(page)));
        Show(nextIndex);
    }

    public void GoBack()
    {
        if (CanGoBack)
            Show(currentIndex - 1);
    }

    public void GoForward()
    {
        if (CanGoForward)
            Show(currentIndex + 1);
    }

    private void Show(int index)
    {
        currentIndex = index;
        var page = history[index];
        bool isShown = page.Text != null || Device.Current.Browser.Open(page.Address);
        if (isShown)
            Loaded?.Invoke(page.Address);
        else
            Failed?.Invoke(page.Name);
    }
}
