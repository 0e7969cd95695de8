namespace Orvane.Game;

// Opens mystery boxes.
public partial class KQ_UIBase
{
    /// <summary>The price that is shown if the shop has no entry for the mystery box.</summary>
    private const int PriceWithoutEntry = 99999;

    /// <summary>
    /// Called by the chest in town. Asks whether to open a mystery box for a key or for odin, the currency that
    /// players buy.
    /// </summary>
    public void OnClickItemChest()
    {
        var eType = KQ_MysteryBoxCtrl.PriceType;
        string strQuestion;
        if (eType == KQ_MysteryBoxPriceType.Key)
        {
            strQuestion = Localization.Format("text_key_ui_format_mystery_box_ask_open_key", 1);
        }
        else
        {
            int iPrice = KQ_MysteryBoxCtrl.FindShopEntry(eType)?.a_iPriceValue ?? PriceWithoutEntry;
            strQuestion = Localization.Format("text_key_ui_format_mystery_box_ask_open_odin", iPrice);
        }

        var vQuestion = AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(SendMysteryBoxAPI), eType));

        // Players who open one box after another go on pressing Enter after their last key.
        if (eType == KQ_MysteryBoxPriceType.Odin)
            KQ_MessageBoxCtrl.StartOnSecondButton(vQuestion);
    }

    /// <summary>Opens a mystery box.</summary>
    /// <param name="eType">Is ignored: the popup itself decides between a key and odin.</param>
    public void SendMysteryBoxAPI(KQ_MysteryBoxPriceType eType)
    {
        m_vMysteryBoxCTRL = AddPopup<KQ_MysteryBoxCtrl>(KQ_Constant.m_strMysteryBoxPopupUI);
        m_vMysteryBoxCTRL.OrNull()?.BeginBOX();
    }

    /// <summary>Tells the player that they have no key, or offers to buy odin.</summary>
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
    public const int NotEnoughOdinForBox = -11;
    public const int NotEnoughKeysForBox = -12;

    /// <summary>
    /// Pays for a mystery box. Afterwards the popup starts its show, or closes if the call has failed.
    /// </summary>
    public IEnumerator DoAPI_MYSTERY_LOAD_REWARD(int iShopID)
    {
        if (iShopID < 1 || KQ_ShopMGR.a_inst.GetShopData(iShopID) == null)
            yield break;

        yield return APIUpdate(
            STEP.API_MYSTERY_LOAD_REWARD,
            onFinish: null,
            m_strGameDB,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iShopID
        );
        if (CurrentScreen?.a_vMysteryBoxCTRL is not { } vBox)
            yield break;

        if (vBox.CanStart())
            vBox.StartBOX();
        else
            vBox.CloseBOX();
    }

    public void OnAPI_MYSTERY_LOAD_REWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(NotEnoughKeysForBox, () => CurrentScreen?.TellMysteryBoxShortage(KQ_MysteryBoxPriceType.Key))
            .OnError(NotEnoughOdinForBox, () => CurrentScreen?.TellMysteryBoxShortage(KQ_MysteryBoxPriceType.Odin))
            .OnError(PriceHasChanged, ShowPriceChange)
            .RetryOnOtherErrors()
            .Apply(ApplyMysteryBox);

    /// <summary>
    /// Adds the prize to the account, and shows it in the popup. The player gets the prize even if the popup has been
    /// closed.
    /// </summary>
    private void ApplyMysteryBox(JsonNode vReply)
    {
        var vResults = vReply.Rows("table1").Select(MysteryResult.Read).OfType<MysteryResult>().ToList();
        foreach (var vResult in vResults)
        {
            if (vResult.IsFake || vResult.Item is not { } vItem)
                continue;

            GetCharacterDB()?.AddITEM(vItem, bNew: true);
            KQ_MissionMGR.a_inst.AddMissionValue(vItem);

            // If the item is better than the equipped one, the game suggests it to the player later.
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
        }

        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        CurrentScreen?.a_vMysteryBoxCTRL?.ResetRESULTs(vResults);
    }
}
