using static Orvane.Game.KQ_WebDownloadType;

namespace Orvane.Game;

/// <summary>An advertisement with its picture. The popup destroys the picture when it is no longer needed.</summary>
public class KQ_ADScreenItemDATA(KQ_WebDownData vDATA, Texture? vTexture)
{
    public KQ_WebDownData a_vDATA => vDATA;

    public Texture? a_vTexture => vTexture;

    public KQ_WebDownloadType a_eType => vDATA.a_eType;
}

/// <summary>Popup with advertisements. It turns to the next page by itself.</summary>
public class KQ_ADScreenCtrl : KQ_Component
{
    [Needed]
    public PageStrip m_vStrip = null!;

    /// <summary>Seconds until the next page is shown.</summary>
    public float m_fRefreshTime = 5;

    /// <summary>
    /// Adds a page for each advertisement. Web pages come first. All others follow in a random order, without packages
    /// that the player cannot buy now.
    /// </summary>
    public void CreateADItem(List<KQ_ADScreenItemDATA> vITEMs)
    {
        var vPages = vITEMs.FindAll(vItem => vItem.a_eType == vip_url);
        vPages.AddRange(vITEMs.Where(vItem => vItem.a_eType == normal_url));

        var vOthers = vITEMs.Except(vPages).Where(IsAvailable).ToList();
        vPages.AddRange(Shuffle(vOthers));

        var vHidden = vITEMs.Except(vPages);
        foreach (var vItem in vHidden)
            vItem.a_vTexture.OrNull()?.Destroy();

        foreach (var vItem in vPages)
        {
            if (vItem.a_vTexture.Exists())
                AddPage(vItem.a_vDATA, vItem.a_vTexture);
        }
    }

    /// <summary>Adds the points below the pages. Closes the popup if there is no page.</summary>
    public void AddPackagePoint()
    {
        m_vStrip.AddPoints();
        PauseScroll(false);
        if (m_vStrip.Count == 0)
            Owner.DestroyNow();
    }

    public void PauseScroll(bool bPause)
    {
        m_vStrip.m_vScroll.TurnsAfter = bPause ? 0 : m_fRefreshTime;

        // Scrolls back to the current page, if the player has dragged it a little.
        m_vStrip.m_vScroll.TurnBy(0);
    }

    public void OnDragFinish() => PauseScroll(false);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vStrip.m_vScroll.DragFinished.Add(new Callback(this, nameof(OnDragFinish)));
    }

    private void AddPage(KQ_WebDownData vDATA, Texture vPicture)
    {
        var vPage = CurrentScreen?.AddItem<KQ_ADScreenItemCtrl>(KQ_Constant.m_strADScreenItem, m_vStrip.m_vPages.Owner);
        vPage?.ResetITEM(vDATA, vPicture);
    }

    private static List<KQ_ADScreenItemDATA> Shuffle(List<KQ_ADScreenItemDATA> vItems)
    {
        // Asked for as many numbers as there are weights, Pick would return them in their order. The additional weight
        // prevents this, and is never drawn because it is 0.
        int[] vWeights = [.. vItems.Select(_ => 1), 0];
        int[] vOrder = KQ_Util.Pick(vWeights, vItems.Count) ?? [];
        return [.. vOrder.Select(i => vItems[i])];
    }

    /// <summary>Returns false if the advertised package cannot be bought now.</summary>
    private static bool IsAvailable(KQ_ADScreenItemDATA vItem)
    {
        // These lead to the item book.
        if (vItem.a_eType == town_popup)
            return true;

        return KQ_ShopMGR.a_inst.GetShopItem(vItem.a_vDATA.a_iLinkIndex)
            is { a_iDailyBuyCount: < 1, a_vShopData.a_bEnable: true };
    }
}

/// <summary>A page of the popup with advertisements. A click on the picture asks whether to follow its link.</summary>
public class KQ_ADScreenItemCtrl : KQ_SimpleComp
{
    [Needed]
    public WebPicture m_vTexture = null!;

    private KQ_WebDownData m_vDATA = new() { m_eType = count };

    public void ResetITEM(KQ_WebDownData vDATA, Texture vPicture)
    {
        m_vDATA = vDATA;
        m_vTexture.Show(vDATA, vPicture);
    }

    /// <summary>
    /// Called by a click on the picture. The popup stops turning its pages by itself until the player declines or drags
    /// a page.
    /// </summary>
    public void OnClickITEM(KQ_SceneLoader vBookLoader, KQ_SceneLoader vShopLoader)
    {
        PauseADScroll(true);
        var (strQuestionKey, onYes) = m_vDATA.a_eType switch
        {
            town_popup => (
                "text_key_ui_ask_set_package",
                CreateEventDelegate(this, nameof(OnSendContents), vBookLoader)
            ),
            town_package => (
                "text_key_ui_move_shop_msg",
                CreateEventDelegate(this, nameof(OnSendContents), vShopLoader)
            ),
            vip_url or normal_url => (
                "text_key_open_banner_url",
                CreateEventDelegate(this, nameof(OnOpenBannerURL), m_vDATA.LinkedPage)
            ),
            shop_popup => ("text_key_shop_popup_package", CreateEventDelegate(this, nameof(OnShopPopup))),
            _ => (null, null),
        };
        if (strQuestionKey == null)
            return;

        CurrentScreen?.AskToConfirm(
            Localization.Get(strQuestionKey),
            onYes,
            onNo: CreateEventDelegate(this, nameof(PauseADScroll), false)
        );
    }

    public void PauseADScroll(bool bPause) => CurrentScreen?.a_vADScreenCTRL?.PauseScroll(bPause);

    /// <summary>Follows a link in town: to a package in the shop, or to a set in the item book.</summary>
    public void OnSendContents(KQ_SceneLoader vLoader)
    {
        if (m_vDATA.a_eType == town_package)
        {
            var vShop = KQ_ShopMGR.a_inst;
            vShop.a_iShopPakegeIndex = m_vDATA.a_iLinkIndex;
            vShop.a_eShopCallTabType = vShop.GetShopData(m_vDATA.a_iLinkIndex)?.a_eTabType ?? KQ_ShopTabType.package;
        }
        else
        {
            // The item book opens its view for packages, and there the set.
            KQ_ItemAtlasUI.a_vWebPopupData = KQ_WebPopupData.Of(m_vDATA.a_iLinkIndex);
            KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        }

        vLoader.LoadScene();
    }

    /// <summary>Follows a link in the shop: turns to the advertised package, and closes the advertisements.</summary>
    public void OnShopPopup()
    {
        if (CurrentScreen is KQ_ShopUI vShop)
        {
            vShop.ShowPackage(m_vDATA.a_iLinkIndex);
            vShop.DestroyUI(vShop.a_vADScreenCTRL?.Owner);
        }
    }

    /// <summary>
    /// Opens a web page in the browser. Ignores all other addresses, such as files, because the text comes from the
    /// service.
    /// </summary>
    public void OnOpenBannerURL(string strURL)
    {
        if (PageAddress.IsWeb(strURL, out _))
            Device.Current.Browser.Open(strURL);
        else
            Log.Warning("An advertisement's link is no web address.");
    }
}

/// <summary>Shows a downloaded picture with a caption. Destroys the picture when it is destroyed itself.</summary>
public class WebPicture : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vSprite = null!;
    public Label? m_vTitle;
    public Label? m_vLine;

    /// <summary>Shows a picture. If this version of the game has no text for its caption, there is none.</summary>
    public void Show(KQ_WebDownData vDATA, Texture vPicture)
    {
        m_vSprite.Texture = vPicture;
        ShowCaption(m_vTitle, vDATA.CaptionKey);
        ShowCaption(m_vLine, $"{vDATA.CaptionKey}_help");
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_vSprite.Texture.OrNull() is { } vPicture)
            KQ_ShopMGR.a_inst.Start(DestroyAfterClosing(vPicture));
    }

    /// <summary>Destroys the picture after a moment, because it is still visible while its popup closes.</summary>
    private static IEnumerator DestroyAfterClosing(Texture vPicture)
    {
        yield return Wait.UnscaledSeconds(Theme.Motions["close"].Seconds);
        vPicture.Destroy();
    }

    private void ShowCaption(Label? vLabel, string strKEY)
    {
        if (Localization.Has(strKEY))
            ResetFormatKEY(vLabel, strKEY);
    }
}
