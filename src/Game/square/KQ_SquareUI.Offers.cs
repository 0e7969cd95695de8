using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// What the shop shows in the town: advertisements, the time to the next free item, and the mystery box.
public partial class KQ_SquareUI
{
    /// <summary>The first is shown while the player has keys for the box, the second while he would pay.</summary>
    public SceneObject?[]? m_vMysteryBoxPriceICONs;

    private bool m_bAdvertised;
    private bool m_bAdvertsWait;

    /// <summary>The advertisements have not yet been shown in this run of the game.</summary>
    public static bool a_bGameFirstStart => Visits.m_bGameFirstStart;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    public IEnumerator LoadRemoteAssets(SceneObject? vWaitUI, bool bNoTutorial)
    {
        yield return Shop.LoadPictures<TextAsset>(
            Shop.a_vLocalization is { } vTexts ? [vTexts] : [],
            vWaitUI,
            (_, vText) => Localization.Load(vText.Bytes)
        );

        // Over the day's attendance they would spring up under the click that is meant for it, so they wait their turn.
        m_bAdvertsWait = a_bGameFirstStart && m_vMissionCTRL.Exists();
        if (a_bGameFirstStart && bNoTutorial && !m_bAdvertsWait)
            yield return Advertise(vWaitUI);

        ResetFreePickTime();
    }

    /// <summary>Without a free entry in the shop there is nothing to wait for, and no label.</summary>
    public void ResetFreePickTime()
    {
        var dtFree = Shop
            .a_dicShop.GetValueOrDefault(KQ_ShopTabType.gear)
            ?.Where(vEntry => vEntry.a_vShopData is { a_bEnable: true, a_ePriceType: KQ_ShopPriceType.none })
            .Min(vEntry => (DateTime?)vEntry.a_dtEnableBuyTime);
        Show(Free_label, dtFree != null);
        if (dtFree > Account.GetServerDateNow())
        {
            UpdateFreeItemTime(dtFree.Value);
        }
        else
        {
            PartOf<CountdownLabel>(Free_label).OrNull()?.Stop();
            ResetFormatKEY(PartOf<Label>(Free_label), "text_key_ui_free_item_ticket");
        }
    }

    public void UpdateFreeItemTime(DateTime dtFree) => PartOf<CountdownLabel>(Free_label).OrNull()?.RunUntil(dtFree);

    public void ResetMysteryBoxLabel()
    {
        var lKeys = Account.GetResources(KQ_ResourceType.mysterybox_key);
        m_vMysteryBoxPriceICONs.ShowOnly(lKeys > 0 ? 0 : 1);
        if (
            (lKeys > 0 ? (long?)lKeys : Shop.GetShopData(KQ_MysteryBoxCtrl.m_iMysteryBoxOdinID)?.a_iPriceValue)
            is not { } lShown
        )
        {
            return;
        }

        Show(mysterybox_outline, lKeys > 0);
        ResetFormatKEY(PartOf<Label>(mysterybox_price_label), "text_key_ui_format_magnification_val_k", lShown);
    }

    // The pictures are read only for a visit that shows them.
    private IEnumerator Advertise(SceneObject? vWaitUI)
    {
        var vHero = Account.GetCharacterDB();
        var vForHero = Shop.a_vTownPopup.FindAll(vEntry =>
            vHero?.CheckClassCode(KQ_WebPopupData.Of(vEntry.a_iLinkIndex).a_iClassCode) == true
        );
        List<KQ_ADScreenItemDATA> vPages = [];
        foreach (var vEntries in new[] { vForHero, Shop.a_vTownPackage, Shop.a_vVipURL, Shop.a_vNormalURL })
        {
            yield return Shop.LoadPictures<Texture>(vEntries, vWaitUI, (vEntry, vPicture) =>
                vPages.Add(new(vEntry, vPicture))
            );
        }

        if (vPages.Count > 0)
        {
            (Visits.m_bGameFirstStart, m_bAdvertised) = (false, true);
            CreatePackagePopup(vPages);
        }
    }
}
