using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// What the shop shows in the town: advertisements, the time to the next free item, and the mystery box.
public partial class KQ_SquareUI
{
    /// <summary>The first is shown while the player has keys for the box, the second while he would pay.</summary>
    public SceneObject?[]? m_vMysteryBoxPriceICONs;

    private readonly List<KQ_ADScreenItemDATA> m_lstADScreenDATA = [];
    private bool m_bVersionRaised;

    /// <summary>The advertisements have not yet been shown in this run of the game.</summary>
    public static bool a_bGameFirstStart => Visits.m_bGameFirstStart;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    public IEnumerator LoadRemoteAssets(SceneObject? vWaitUI, bool bNoTutorial)
    {
        m_lstADScreenDATA.Clear();
        yield return LoadKind<TextAsset>(
            Shop.a_vLocalization is { } vTexts ? [vTexts] : [], vWaitUI, (_, vText) => Localization.Load(vText.Bytes));

        var vHero = Account.GetCharacterDB();
        var vForHero = Shop.a_vTownPopup.FindAll(vEntry =>
            vHero?.CheckClassCode(GetWebLinkData(vEntry.a_iLinkIndex).GetValueOrDefault(KQ_WebLinkDataType.class_code)) == true);
        foreach (var vEntries in new[] { vForHero, Shop.a_vTownPackage, Shop.a_vVipURL, Shop.a_vNormalURL })
            yield return LoadKind<Texture>([.. vEntries], vWaitUI, AddAdvertisement);

        if (a_bGameFirstStart && bNoTutorial && m_lstADScreenDATA.Count > 0)
        {
            Visits.m_bGameFirstStart = false;
            CreatePackagePopup([.. m_lstADScreenDATA]);
            m_lstADScreenDATA.Clear();
        }

        ResetFreePickTime();
        if (m_bVersionRaised)
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    /// <summary>Without a free entry in the shop there is nothing to wait for, and no label.</summary>
    public void ResetFreePickTime()
    {
        var dtFree = Shop.a_dicShop.GetValueOrDefault(KQ_ShopTabType.gear)
            ?.Where(vEntry => vEntry.a_vShopData is { a_bEnable: true, a_ePriceType: KQ_ShopPriceType.none })
            .Min(vEntry => (DateTime?)vEntry.a_dtEnableBuyTime);
        Show(Free_label, dtFree != null);
        if (dtFree > Account.GetServerDateNow())
            UpdateFreeItemTime(dtFree.Value);
        else
        {
            PartOf<CountdownLabel>(Free_label).OrNone()?.Stop();
            ResetFormatKEY(PartOf<Label>(Free_label), "text_key_ui_free_item_ticket");
        }
    }

    public void UpdateFreeItemTime(DateTime dtFree) => PartOf<CountdownLabel>(Free_label).OrNone()?.RunUntil(dtFree);

    public void ResetMysteryBoxLabel()
    {
        var lKeys = Account.GetResources(KQ_ResourceType.mysterybox_key);
        m_vMysteryBoxPriceICONs.ShowOnly(lKeys > 0 ? 0 : 1);
        if ((lKeys > 0 ? (long?)lKeys : Shop.GetShopData(KQ_MysteryBoxCtrl.m_iMysteryBoxOdinID)?.a_iPriceValue) is not { } lShown)
            return;

        Show(mysterybox_outline, lKeys > 0);
        ResetFormatKEY(PartOf<Label>(mysterybox_price_label), "text_key_ui_format_magnification_val_k", lShown);
    }

    private void AddAdvertisement(KQ_WebDownData vEntry, Texture vPicture) => m_lstADScreenDATA.Add(new()
    {
        a_vDATA = vEntry,
        a_vTexture = vPicture,
        a_vDic = vEntry.a_eType == KQ_WebDownloadType.town_popup ? GetWebLinkData(vEntry.a_iLinkIndex) : null,
        a_eType = vEntry.a_eType,
    });

    /// <summary>Every entry is held against the version that was stored before the first of them.</summary>
    private IEnumerator LoadKind<T>(List<KQ_WebDownData> vEntries, SceneObject? vWaitUI, Action<KQ_WebDownData, T> take)
    {
        var vResources = KQ_ResMGR.a_inst;
        var iStored = vEntries is [var vFirst, ..] ? Shop.GetWebDownVER(vFirst.a_eType) : 0;
        foreach (var vEntry in vEntries)
        {
            List<EngineObject?> vAssets = [];
            var strName = vResources.GetRemoteAssetName(vEntry.a_strFileName, vEntry.a_eType);
            yield return Start(iStored >= vEntry.a_iVersion && File.Exists(Storage.Resolve(KQ_ResMGR.a_strShopBannerPath, strName))
                ? vResources.LoadRemoteAssetFromLocal(vAssets, vEntry)
                : vResources.LoadRemoteAssetFromWWW(vAssets, vEntry, vWaitUI));

            if (vAssets.Count > 0 && iStored < vEntry.a_iVersion)
            {
                Shop.SetWebDownVER(vEntry.a_eType, vEntry.a_iVersion);
                m_bVersionRaised = true;
            }

            if (vAssets is [T vAsset, ..])
                take(vEntry, vAsset);
        }
    }
}
