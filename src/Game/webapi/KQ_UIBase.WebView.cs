namespace Orvane.Game;

public partial class KQ_UIBase
{
    [AssetName(typeof(SceneObject))]
    private const string WebViewPanel = "Prefabs/UI/Common/popup_inapp_webview";

    private KQ_InAppWebViewCtrl? m_vWebViewCtrl;

    /// <summary>Shows a page in the screen's one web panel; the callbacks run when the player closes it.</summary>
    public void OpenURL(string? strURL, IReadOnlyList<Callback?>? vOnClose)
    {
        if (!m_vWebViewCtrl.Exists() || m_vWebViewCtrl.Owner.IsPendingDestroy)
        {
            var vPanel = AddDynamicUI(WebViewPanel, a_vPopupUIs, null);
            m_vWebViewCtrl = vPanel.OrNull()?.Get<KQ_InAppWebViewCtrl>();
            if (!m_vWebViewCtrl.Exists())
            {
                DestroyUI(vPanel);
                return;
            }
        }

        m_vWebViewCtrl.ResetWebView(strURL, vOnClose);
    }

    /// <summary>Shows how one of the game's own pages begins, under a picture.</summary>
    public void Introduce(string strURL, string strPicture)
    {
        OpenURL(strURL, null);
        m_vWebViewCtrl.OrNull()?.Introduce(strPicture);
    }

    public void CloseWebViewUI()
    {
        m_vWebViewCtrl.OrNull()?.DoCLOSE();
        m_vWebViewCtrl = null;
    }
}
