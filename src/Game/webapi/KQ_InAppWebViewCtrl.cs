namespace Orvane.Game;

/// <summary>The buttons of <see cref="KQ_InAppWebViewCtrl"/>.</summary>
public enum KQ_WebViewPageButton
{
    Back = 0,
    Forward = 1,
    Close = 2,
    Count = 3,
}

/// <summary>
/// A popup that shows a web page. The game's own pages are shown as text, and all others open in the browser.
/// </summary>
public class KQ_InAppWebViewCtrl : KQ_SimpleComp
{
    /// <summary>The widget that shows where the page is drawn.</summary>
    public Widget? m_vWebArea;

    /// <summary>Shows the title of the page.</summary>
    public Label? m_vTitle;

    /// <summary>Shows the text of the page.</summary>
    public Label? m_vText;

    /// <summary>Tells the player that the page was opened in the browser. Shown instead of the text.</summary>
    public SceneObject? m_vOpenedInBrowser;

    /// <summary>The buttons, by <see cref="KQ_WebViewPageButton"/>.</summary>
    public SceneObject?[] m_vMovePageButtons = [];

    private IWebPage? m_vWebViewObject;
    private IReadOnlyList<Callback?>? m_vOnClose;

    /// <summary>
    /// Adds up the positions of this popup, of its part with the area, and of the area. Each is relative to the one
    /// before.
    /// </summary>
    private Vector3 CentreOnScreen(Widget vArea) =>
        Owner.LocalPosition + vArea.Owner.Parent!.LocalPosition + vArea.Owner.LocalPosition;

    /// <summary>Loads a web page, and shows it in the area that the layout has for it.</summary>
    /// <param name="vOnClose">Callbacks that run when the player closes the popup.</param>
    public void ResetWebView(string? strURL, IReadOnlyList<Callback?>? vOnClose)
    {
        if (!m_vWebArea.Exists() || string.IsNullOrEmpty(strURL))
            return;

        m_vWebViewObject ??= CreateView();
        m_vWebArea.UpdateAnchor();

        // Web pages are placed in pixels of the window, and their Y axis points down.
        var vCentre = CentreOnScreen(m_vWebArea);
        m_vWebViewObject.Centre = new Vector2(vCentre.X, -vCentre.Y) * Engine.Screen.Scale;
        m_vWebViewObject.Size = m_vWebArea.Bounds.Size * Engine.Screen.Scale;
        m_vWebViewObject.Visible = true;
        m_vOnClose = vOnClose;
        m_vWebViewObject.Load(strURL);
    }

    public void DoBack()
    {
        m_vWebViewObject?.GoBack();
        ResetButtons();
    }

    public void DoForward()
    {
        m_vWebViewObject?.GoForward();
        ResetButtons();
    }

    public void DoCLOSE()
    {
        ExecDelegates(m_vOnClose);
        CurrentScreen?.CloseUI(Owner);
    }

    public void OnFromJS(string strMSG) => ResetButtons();

    public void OnLoaded(string strURL) => ResetButtons();

    public void OnError(string strMSG)
    {
        var vScreen = CurrentScreen;
        vScreen?.ShowBriefMessage(strMSG);
        vScreen?.CloseUI(Owner);
    }

    /// <summary>
    /// Shows the title and text of the page, and the buttons that work on it. Runs whenever a page has loaded.
    /// </summary>
    public void ResetButtons()
    {
        ShowPage();
        var vBackButton = m_vMovePageButtons.At((int)KQ_WebViewPageButton.Back);
        vBackButton?.SetActive(m_vWebViewObject?.CanGoBack == true);
        var vForwardButton = m_vMovePageButtons.At((int)KQ_WebViewPageButton.Forward);
        vForwardButton?.SetActive(m_vWebViewObject?.CanGoForward == true);
    }

    private void ShowPage()
    {
        var strText = m_vWebViewObject?.Text;
        m_vTitle.OrNull()?.Text = m_vWebViewObject?.Title ?? "";
        m_vText.OrNull()?.Text = strText ?? "";

        // Pages in the browser have no text here.
        m_vOpenedInBrowser.OrNull()?.SetActive(strText == null);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_vWebViewObject is { } vView)
        {
            vView.Visible = false;
            vView.MessageReceived -= OnFromJS;
            vView.Loaded -= OnLoaded;
            vView.Failed -= OnError;
        }
    }

    private IWebPage CreateView()
    {
        var vView = Device.Current.CreateWebPage();
        vView.MessageReceived += OnFromJS;
        vView.Loaded += OnLoaded;
        vView.Failed += OnError;
        return vView;
    }
}
