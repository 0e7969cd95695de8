namespace Orvane.Game;

public enum KQ_WebViewPageButton
{
    Back = 0,
    Forward = 1,
    Close = 2,
    Count = 3,
}

/// <summary>The panel in which web pages open over the current screen.</summary>
public class KQ_InAppWebViewCtrl : KQ_SimpleComp
{
    /// <summary>The widget whose rectangle the page covers.</summary>
    public Widget? m_vWebArea;

    /// <summary>Names the page that is shown.</summary>
    public Label? m_vTitle;

    /// <summary>Reads the page out, unless the browser shows it, which the other object then tells.</summary>
    public Label? m_vText;

    public SceneObject? m_vElsewhere;

    /// <summary>
    /// Takes the place of the text at a first visit: a picture, and what stands above the page's first heading.
    /// </summary>
    public SceneObject? m_vIntroduction;

    public Sprite? m_vPicture;
    public Label? m_vFirstWords;

    /// <summary>The back, forward and close buttons, in this order.</summary>
    public SceneObject?[] m_vMovePageButtons = [];

    private IWebPage? m_vWebViewObject;
    private IReadOnlyList<Callback?>? m_vOnClose;

    public void ResetWebView(string? strURL, IReadOnlyList<Callback?>? vOnClose)
    {
        if (!m_vWebArea.Exists() || string.IsNullOrEmpty(strURL))
            return;

        m_vWebViewObject ??= CreateView();
        m_vWebArea.UpdateAnchor();
        var vCentre = Owner.LocalPosition + m_vWebArea.Owner.Parent!.LocalPosition + m_vWebArea.Owner.LocalPosition;
        m_vWebViewObject.Centre = new Vector2(vCentre.X, -vCentre.Y) * Engine.Screen.Scale;
        m_vWebViewObject.Size = m_vWebArea.Bounds.Size * Engine.Screen.Scale;
        m_vWebViewObject.Visible = true;
        m_vOnClose = vOnClose;
        m_vWebViewObject.Load(strURL);
    }

    /// <summary>Shows no more than the page's beginning until the player asks for the rest.</summary>
    public void Introduce(string strPicture)
    {
        m_vPicture.OrNull()?.SpriteName = strPicture;
        m_vIntroduction.OrNull()?.SetActive(m_vWebViewObject?.Text != null);
    }

    public void ReadOn() => m_vIntroduction.OrNull()?.SetActive(false);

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
        var strText = Localization.Format("text_key_ui_webview_failed", strMSG);
        vScreen?.ShowBriefMessage(strText);
        vScreen?.CloseUI(Owner);
    }

    public void ResetButtons()
    {
        m_vTitle.OrNull()?.Text = m_vWebViewObject?.Title ?? "";
        m_vText.OrNull()?.Text = m_vWebViewObject?.Text ?? "";
        m_vFirstWords.OrNull()?.Text = m_vWebViewObject?.Text?.Split("\n\n")[0] ?? "";
        m_vElsewhere.OrNull()?.SetActive(m_vWebViewObject?.Text == null);
        if (m_vMovePageButtons.Length > (int)KQ_WebViewPageButton.Forward)
        {
            m_vMovePageButtons[(int)KQ_WebViewPageButton.Back].OrNull()?.SetActive(m_vWebViewObject?.CanGoBack == true);
            m_vMovePageButtons[(int)KQ_WebViewPageButton.Forward]
                .OrNull()
                ?.SetActive(m_vWebViewObject?.CanGoForward == true);
        }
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
