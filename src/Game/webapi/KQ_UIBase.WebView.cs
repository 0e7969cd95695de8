namespace Orvane.Game;

// Opens web pages in a popup.
public partial class KQ_UIBase
{
    [AssetName(typeof(SceneObject))]
    private const string WebViewPanel = "Prefabs/UI/Common/popup_inapp_webview";

    private KQ_InAppWebViewCtrl? m_vWebViewCtrl;

    /// <summary>Shows a web page in a popup. If the popup is open already, it shows the new page.</summary>
    /// <param name="vOnClose">Callbacks that run when the player closes the popup.</param>
    public void OpenURL(string? strURL, IReadOnlyList<Callback?>? vOnClose)
    {
        if (!m_vWebViewCtrl.Exists() || m_vWebViewCtrl.Owner.IsPendingDestroy)
        {
            var vPanel = AddDynamicUI(WebViewPanel, a_vPopupUIs);
            m_vWebViewCtrl = vPanel.OrNull()?.Get<KQ_InAppWebViewCtrl>();
            if (!m_vWebViewCtrl.Exists())
            {
                DestroyUI(vPanel);
                return;
            }
        }

        m_vWebViewCtrl.ResetWebView(strURL, vOnClose);
    }

    public void CloseWebViewUI()
    {
        m_vWebViewCtrl.OrNull()?.DoCLOSE();
        m_vWebViewCtrl = null;
    }
}
