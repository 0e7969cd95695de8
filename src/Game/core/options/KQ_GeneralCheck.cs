namespace Orvane.Game;

/// <summary>The version and account labels, the pages that know the account, and the cache of web pictures.</summary>
[LayoutRecord]
public class KQ_GeneralCheck : KQ_OptionAttribute
{
    /// <summary>Off until the cache option has changed once.</summary>
    [NotContent]
    public bool m_bUseCacheWarning;

    public SceneObject? m_CouponButton;

    /// <summary>The version, then the account id.</summary>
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

    public void CustomerCenterLink(KQ_UrlCtrl? vLink) => OpenAccountPage(vLink, null);

    public void CouponRegist(KQ_UrlCtrl? vLink, Callback?[]? vOnClose) => OpenAccountPage(vLink, vOnClose);

    /// <summary>Stores and saves the toggle's state, and answers it.</summary>
    public bool UseCacheChange()
    {
        Store(m_UseCacheToggle, SaveUseCache);
        return Options.a_bUseCache;
    }

    /// <summary>The player has taken back the turning off.</summary>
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

    private static void OpenAccountPage(KQ_UrlCtrl? vLink, Callback?[]? vOnClose)
    {
        if (vLink.Exists())
        {
            var strID = Uri.EscapeDataString(Account.a_strAccountID);
            var strURL = string.Format(
                vLink.a_strURL,
                strID,
                (int)Account.a_eAccountType,
                Options.a_iWorldServerID,
                KQ_AccountCtrl.a_btPlatformID
            );
            KQ_UIBase.a_vCurrentUI.OrNull()?.OpenURL(strURL, vOnClose);
        }
    }
}
