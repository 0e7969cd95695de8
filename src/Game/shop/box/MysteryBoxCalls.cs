namespace Orvane.Game;

public partial class KQ_UIBase
{
    private const int PriceOfUnlistedBox = 99999;

    public void OnClickItemChest()
    {
        var eType = KQ_MysteryBoxCtrl.PriceType;
        var strQuestion =
            eType == KQ_MysteryBoxPriceType.Key
                ? Localization.Format("text_key_ui_format_mystery_box_ask_open_key", 1)
                : Localization.Format(
                    "text_key_ui_format_mystery_box_ask_open_odin",
                    KQ_MysteryBoxCtrl.EntryOf(eType)?.a_iPriceValue ?? PriceOfUnlistedBox
                );
        AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(SendMysteryBoxAPI), eType));
    }

    /// <summary>The box itself chooses how it is paid for.</summary>
    public void SendMysteryBoxAPI(KQ_MysteryBoxPriceType eType)
    {
        m_vMysteryBoxCTRL = AddPopup<KQ_MysteryBoxCtrl>(KQ_Constant.m_strMysteryBoxPopupUI);
        m_vMysteryBoxCTRL.OrNull()?.BeginBOX();
    }

    public void TellMysteryBoxShortage(KQ_MysteryBoxPriceType eType)
    {
        if (eType == KQ_MysteryBoxPriceType.Key)
            ShowMessage(Localization.Get("text_key_error_mysterybox_key_shortage"));
        else
            OfferOdin();
    }
}

public partial class KQ_AccountCtrl
{
    private const int BoxOdinShort = -11;
    private const int BoxKeysShort = -12;

    public IEnumerator DoAPI_MYSTERY_LOAD_REWARD(int iShopID)
    {
        if (iShopID < 1 || KQ_ShopMGR.a_inst.GetShopData(iShopID) == null)
            yield break;

        yield return APIUpdate(
            STEP.API_MYSTERY_LOAD_REWARD,
            null,
            m_strGameDB,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iShopID
        );
        var vBox = CurrentScreen?.a_vMysteryBoxCTRL;
        if (vBox?.CanStart() == true)
            vBox.StartBOX();
        else
            vBox?.CloseBOX();
    }

    public void OnAPI_MYSTERY_LOAD_REWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(BoxKeysShort, () => CurrentScreen?.TellMysteryBoxShortage(KQ_MysteryBoxPriceType.Key))
            .OnError(BoxOdinShort, () => CurrentScreen?.TellMysteryBoxShortage(KQ_MysteryBoxPriceType.Odin))
            .OnError(ShopPriceRisen, TellPriceRisen)
            .RetryOnOtherErrors()
            .Apply(ReadMysteryBox);

    // The prize has been paid for, whether or not there still is a box to show it.
    private void ReadMysteryBox(JsonNode vReply)
    {
        var vResults = vReply.Rows("table1").Select(MysteryResult.Read).OfType<MysteryResult>().ToList();
        foreach (var vItem in vResults.Where(vOne => !vOne.IsFake).Select(vOne => vOne.Item).OfType<KQ_GearItem>())
        {
            GetCharacterDB()?.AddITEM(vItem, true);
            KQ_MissionMGR.a_inst.AddMissionValue(vItem);
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
        }

        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        CurrentScreen?.a_vMysteryBoxCTRL?.ResetRESULTs(vResults);
    }
}
