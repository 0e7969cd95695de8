namespace Orvane.Game;

/// <summary>
/// The general options: shows the version and the account id, opens web pages about the account, and switches the cache
/// for pictures from the web.
/// </summary>
[LayoutRecord]
public class KQ_GeneralCheck : KQ_OptionAttribute
{
    /// <summary>
    /// True once the player has switched the cache on or off. The first time shows no message about switching it on.
    /// </summary>
    [NotContent]
    public bool m_bUseCacheWarning;

    public SceneObject? m_CouponButton;

    /// <summary>[0] the version of the game, [1] the account id.</summary>
    public Label?[]? m_ClientINFOs;

    public Toggle? m_UseCacheToggle;

    public override void Reset()
    {
        m_ClientINFOs.At(0).OrNull()?.Text = KQ_ResMGR.a_strAppVersion;
        m_ClientINFOs.At(1).OrNull()?.Text = Account.a_strAccountID;
        SetActiveCouponButton(true);
        m_UseCacheToggle.OrNull()?.Owner.SetActive(false);
    }

    public void SetActiveCouponButton(bool bActive) => m_CouponButton.OrNull()?.SetActive(bActive);

    public void CustomerCenterLink(KQ_UrlCtrl? vLink) => OpenAccountPage(vLink, vOnClose: null);

    public void CouponRegist(KQ_UrlCtrl? vLink, Callback?[]? vOnClose) => OpenAccountPage(vLink, vOnClose);

    /// <summary>Saves the state of the toggle, and returns true if the cache is on.</summary>
    public bool UseCacheChange()
    {
        Store(m_UseCacheToggle, SaveUseCache);
        return Options.a_bUseCache;
    }

    /// <summary>Switches the cache on again, because the player doesn't want to delete the cached pictures.</summary>
    public void KeepCache()
    {
        m_UseCacheToggle.OrNull()?.Value = true;
        SaveUseCache(true);
    }

    private static void SaveUseCache(bool bOn)
    {
        Options.a_bUseCache = bOn;
        Options.SaveUseCache();
    }

    /// <summary>Opens a web page whose address contains the player's account, server and platform.</summary>
    private static void OpenAccountPage(KQ_UrlCtrl? vLink, Callback?[]? vOnClose)
    {
        if (!vLink.Exists())
            return;

        var strURL = string.Format(
            vLink.a_strURL,
            Uri.EscapeDataString(Account.a_strAccountID),
            (int)Account.a_eAccountType,
            Options.a_iWorldServerID,
            KQ_AccountCtrl.a_btPlatformID
        );
        KQ_UIBase.a_vCurrentUI.OrNull()?.OpenURL(strURL, vOnClose);
    }
}
