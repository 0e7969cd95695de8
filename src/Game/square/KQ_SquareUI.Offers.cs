using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// What the town shows of the shop: advertisements, the next free item, and the mystery box.
public partial class KQ_SquareUI
{
    /// <summary>
    /// Icons beside the price of the mystery box. [0] if the player has keys for it, [1] if they would have to pay
    /// odin.
    /// </summary>
    public SceneObject?[]? m_vMysteryBoxPriceICONs;

    // True if advertisements were shown since the player came to the town.
    private bool m_bAdvertised;

    // Advertisements that are loaded, but not shown yet.
    private readonly List<KQ_ADScreenItemDATA> m_vLoadedAdverts = [];

    /// <summary>True until advertisements have been shown for the first time since the game was started.</summary>
    public static bool a_bGameFirstStart => Visits.m_bGameFirstStart;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private IEnumerator LoadRemoteTexts(SceneObject? vWaitUI) =>
        Shop.LoadRemoteFiles<TextAsset>(Shop.a_vLocalization is { } vTexts ? [vTexts] : [], vWaitUI, (_, vText) =>
            Localization.Load(vText.Bytes)
        );

    /// <summary>
    /// Loads texts that the shop has on its web server, and shows advertisements once after the game was started. Then
    /// shows when the shop has its next free item.
    /// </summary>
    public IEnumerator LoadRemoteAssets(SceneObject? vWaitUI, bool bNoTutorial)
    {
        yield return LoadRemoteTexts(vWaitUI);

        if (a_bGameFirstStart && bNoTutorial)
        {
            yield return LoadAdvertisements(vWaitUI);
            ShowAdvertisements();
        }

        ResetFreePickTime();
    }

    /// <summary>Shows when the shop has its next free item. Hidden if the shop has no free items at all.</summary>
    public void ResetFreePickTime()
    {
        var dtFree = Shop
            .a_dicShop.GetValueOrDefault(KQ_ShopTabType.gear)
            ?.Where(vEntry => vEntry.a_vShopData is { a_bEnable: true, a_ePriceType: KQ_ShopPriceType.none })
            .Min(vEntry => (DateTime?)vEntry.a_dtEnableBuyTime);
        ShowPart(Free_label, dtFree != null);
        if (dtFree == null)
            return;

        if (dtFree > Account.GetServerDateNow())
            UpdateFreeItemTime(dtFree.Value);
        else
            ShowFreeItemNow();
    }

    private void ShowFreeItemNow()
    {
        PartOf<CountdownLabel>(Free_label).OrNull()?.Stop();
        ResetFormatKEY(PartOf<Label>(Free_label), "text_key_ui_free_item_ticket");
    }

    public void UpdateFreeItemTime(DateTime dtFree) => PartOf<CountdownLabel>(Free_label).OrNull()?.RunUntil(dtFree);

    /// <summary>
    /// Shows how many keys for the mystery box the player has, or its price in odin if they have none.
    /// </summary>
    public void ResetMysteryBoxLabel()
    {
        const int iKeyIcon = 0;
        const int iOdinIcon = 1;

        var lKeys = Account.GetResources(KQ_ResourceType.mysterybox_key);
        var bHasKeys = lKeys > 0;
        m_vMysteryBoxPriceICONs.ShowOnly(bHasKeys ? iKeyIcon : iOdinIcon);

        // The price is unknown until the goods of the shop are loaded.
        long? lPrice = Shop.GetShopData(KQ_MysteryBoxCtrl.m_iMysteryBoxOdinID)?.a_iPriceValue;
        var lNumber = bHasKeys ? lKeys : lPrice;
        if (lNumber == null)
            return;

        ShowPart(mysterybox_outline, bHasKeys);
        ResetFormatKEY(PartOf<Label>(mysterybox_price_label), "text_key_ui_format_magnification_val_k", lNumber.Value);
    }

    private static bool IsForClassOf(KQ_CharacterDB? vHero, KQ_WebDownData vEntry) =>
        vHero?.CheckClassCode(KQ_WebPopupData.Of(vEntry.a_iLinkIndex).a_iClassCode) == true;

    /// <summary>Loads the pictures of all advertisements for the selected hero.</summary>
    private IEnumerator LoadAdvertisements(SceneObject? vWaitUI)
    {
        var vHero = Account.GetCharacterDB();
        var vForHero = Shop.a_vTownPopup.FindAll(vEntry => IsForClassOf(vHero, vEntry));

        // The last two lists lead to web pages. The one for VIP players is empty for everybody else.
        foreach (var vEntries in new[] { vForHero, Shop.a_vTownPackage, Shop.a_vVipURL, Shop.a_vNormalURL })
        {
            yield return Shop.LoadRemoteFiles<Texture>(vEntries, vWaitUI, (vEntry, vPicture) =>
                m_vLoadedAdverts.Add(new(vEntry, vPicture))
            );
        }
    }

    /// <summary>Shows the loaded advertisements in a popup, if there are any.</summary>
    private void ShowAdvertisements()
    {
        if (m_vLoadedAdverts.Count == 0)
            return;

        Visits.m_bGameFirstStart = false;
        m_bAdvertised = true;
        CreatePackagePopup([.. m_vLoadedAdverts]);
        m_vLoadedAdverts.Clear();
    }
}
