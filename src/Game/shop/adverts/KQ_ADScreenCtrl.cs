using static Orvane.Game.KQ_WebDownloadType;

namespace Orvane.Game;

/// <summary>One page for the carousel, which takes over its picture.</summary>
public class KQ_ADScreenItemDATA(KQ_WebDownData vDATA, Texture? vTexture)
{
    public KQ_WebDownData a_vDATA => vDATA;

    public Texture? a_vTexture => vTexture;

    public KQ_WebDownloadType a_eType => vDATA.a_eType;
}

/// <summary>The carousel of advertisements.</summary>
public class KQ_ADScreenCtrl : KQ_Component
{
    [Needed]
    public PageStrip m_vStrip = null!;

    /// <summary>The seconds for which a page stays.</summary>
    public float m_fRefreshTime = 5;

    /// <summary>
    /// Links come first and in their order; the rest is shuffled, without what can't be bought today.
    /// </summary>
    public void CreateADItem(List<KQ_ADScreenItemDATA> vITEMs)
    {
        var vPages = vITEMs.FindAll(vItem => vItem.a_eType == vip_url);
        vPages.AddRange(vITEMs.Where(vItem => vItem.a_eType == normal_url));
        var vPopups = vITEMs
            .Except(vPages)
            .Where(vItem => vItem.a_eType == town_popup || IsOnOffer(vItem.a_vDATA.a_iLinkIndex))
            .ToList();
        vPages.AddRange(
            KQ_Util.Pick([.. vPopups.Select(_ => 1), 0], vPopups.Count)?.Select(iPlace => vPopups[iPlace]) ?? []
        );

        vITEMs.Except(vPages).ToList().ForEach(vItem => vItem.a_vTexture.OrNull()?.Destroy());
        foreach (var vPage in vPages.Where(vItem => vItem.a_vTexture.Exists()))
        {
            KQ_UIBase
                .a_vCurrentUI.OrNull()
                ?.AddItem<KQ_ADScreenItemCtrl>(KQ_Constant.m_strADScreenItem, m_vStrip.m_vPages.Owner)
                ?.ResetITEM(vPage.a_vDATA, vPage.a_vTexture!);
        }
    }

    /// <summary>Closes the carousel if it has no page.</summary>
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
        m_vStrip.m_vScroll.TurnBy(0);
    }

    public void OnDragFinish() => PauseScroll(false);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vStrip.m_vScroll.DragFinished.Add(new Callback(this, nameof(OnDragFinish)));
    }

    private static bool IsOnOffer(int iShopID) =>
        KQ_ShopMGR.a_inst.GetShopItem(iShopID) is { a_iDailyBuyCount: < 1, a_vShopData.a_bEnable: true };
}

/// <summary>One page of the carousel: a picture that asks before it leads somewhere.</summary>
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

    public void OnClickITEM(KQ_SceneLoader vBookLoader, KQ_SceneLoader vShopLoader)
    {
        PauseADScroll(true);
        var (strQuestion, onOK) = m_vDATA.a_eType switch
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
                CreateEventDelegate(this, nameof(OnOpenBannerURL), m_vDATA.a_strLabelKey)
            ),
            shop_popup => ("text_key_shop_popup_package", CreateEventDelegate(this, nameof(OnShopPopup))),
            _ => (null, null),
        };
        if (strQuestion != null)
        {
            CurrentScreen?.AskToConfirm(
                Localization.Get(strQuestion),
                onOK,
                onNo: CreateEventDelegate(this, nameof(PauseADScroll), false)
            );
        }
    }

    public void PauseADScroll(bool bPause) => CurrentScreen?.a_vADScreenCTRL?.PauseScroll(bPause);

    [Harmless]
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
            KQ_ItemAtlasUI.a_vWebPopupData = KQ_WebPopupData.Of(m_vDATA.a_iLinkIndex);
            KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        }

        vLoader.LoadScene();
    }

    [Harmless]
    public void OnShopPopup()
    {
        if (CurrentScreen is KQ_ShopUI vShop)
        {
            vShop.ShowPackage(m_vDATA.a_iLinkIndex);
            vShop.DestroyUI(vShop.a_vADScreenCTRL?.Owner);
        }
    }

    /// <summary>The address is the service's text, so only the web is opened with it.</summary>
    [Harmless]
    public void OnOpenBannerURL(string strURL)
    {
        if (PageAddress.IsWeb(strURL, out _))
            Device.Current.Browser.Open(strURL);
        else
            Log.Warning("An advertisement's link is no web address.");
    }
}

/// <summary>Shows a downloaded picture under its caption, and releases the picture when it goes itself.</summary>
public class WebPicture : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vSprite = null!;
    public Label? m_vTitle;
    public Label? m_vLine;

    /// <summary>A picture whose caption this game has no text for speaks for itself.</summary>
    public void Show(KQ_WebDownData vDATA, Texture vPicture)
    {
        m_vSprite.Texture = vPicture;
        Caption(m_vTitle, vDATA.CaptionKey);
        Caption(m_vLine, $"{vDATA.CaptionKey}_help");
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_vSprite.Texture.OrNull() is { } vPicture)
            KQ_ShopMGR.a_inst.Start(Release(vPicture));
    }

    /// <summary>Its window is still seen while it closes.</summary>
    private static IEnumerator Release(Texture vPicture)
    {
        yield return Wait.UnscaledSeconds(Theme.Motions["close"].Seconds);
        vPicture.Destroy();
    }

    private void Caption(Label? vLabel, string strKEY)
    {
        if (Localization.Has(strKEY))
            ResetFormatKEY(vLabel, strKEY);
    }
}
