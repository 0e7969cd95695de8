namespace Orvane.Engine;

/// <summary>A view of web pages inside the game. Its events are raised on the main thread.</summary>
public interface IWebPage
{
    /// <summary>The page's script sent a text.</summary>
    event Action<string> MessageReceived;

    /// <summary>A page could not be shown; the text is its address or the reason.</summary>
    event Action<string> Failed;

    /// <summary>The page with this address is shown.</summary>
    event Action<string> Loaded;

    bool Visible { get; set; }

    bool CanGoBack { get; }

    bool CanGoForward { get; }

    /// <summary>What to call the page that is shown; empty before the first.</summary>
    string Title { get; }

    /// <summary>What the page says, for a label. Null when it is shown somewhere else.</summary>
    string? Text { get; }

    /// <summary>The view's centre, in pixels from the screen's centre with y downwards.</summary>
    Vector2 Centre { get; set; }

    /// <summary>The view's size in pixels.</summary>
    Vector2 Size { get; set; }

    void Load(string address);

    void GoBack();

    void GoForward();
}

/// <summary>
/// The desktop's view keeps the history and reads the game's own pages out. Any other opens in the system's browser.
/// </summary>
public sealed class BrowserWebPage : IWebPage
{
    private readonly List<(string Address, string Name, string? Text)> history = [];
    private int position = -1;

    public event Action<string> MessageReceived
    {
        add { }
        remove { }
    }

    public event Action<string>? Failed;

    public event Action<string>? Loaded;

    public bool Visible { get; set; }

    public bool CanGoBack => position > 0;

    public bool CanGoForward => position < history.Count - 1;

    public string Title => position < 0 ? "" : history[position].Name;

    public string? Text => position < 0 ? null : history[position].Text;

    public Vector2 Centre { get; set; }

    public Vector2 Size { get; set; }

    public void Load(string address)
    {
        if (PageAddress.Resolve(address) is not { } page)
        {
            Failed?.Invoke(address);
            return;
        }

        history.RemoveRange(position + 1, history.Count - position - 1);
        history.Add((address, PageAddress.NameOf(page), PageAddress.TextOf(page)));
        Show(position + 1);
    }

    public void GoBack()
    {
        if (CanGoBack)
            Show(position - 1);
    }

    public void GoForward()
    {
        if (CanGoForward)
            Show(position + 1);
    }

    private void Show(int index)
    {
        position = index;
        var page = history[index];
        if (page.Text != null || Device.Current.Browser.Open(page.Address))
            Loaded?.Invoke(page.Address);
        else
            Failed?.Invoke(page.Name);
    }
}
