namespace Orvane.Game;

// Sells one item from its panel, or all items that the player has selected in the selling mode.
public partial class KQ_InventoryUI
{
    /// <summary>Opens the selling mode.</summary>
    [Needed]
    public SceneObject m_vBulkSellButton = null!;

    /// <summary>The panel of the selling mode.</summary>
    private KQ_ItemSellCtrl? SellPanel =>
        GetInventoryTabList(KQ_InventoryTabType.sell_all)?.Get<KQ_ItemSellCtrl>().OrNull();

    private IEnumerable<KQ_ItemBase> ItemsSelectedForSale =>
        SellPanel?.a_vSellItemList.Select(vSlot => vSlot.a_vItem).OfType<KQ_ItemBase>() ?? [];

    /// <summary>Returns true if the player is warned before the item is sold.</summary>
    public static bool IsItemRare(KQ_ItemBase vItem) => vItem.a_eGrade > KQ_ItemGradeType.ancient;

    /// <summary>
    /// Called by the "Sell" button of an item's panel. Asks for confirmation, and before that warns if the item is
    /// valuable.
    /// </summary>
    public void OnItemSell(SceneObject? vSlot)
    {
        if (FindItemIn(vSlot) is not { } vItem)
            return;

        m_vTargetItem = vItem;

        // The price depends on the item's core level. Without a price, the item cannot be sold.
        bool hasPrice = KQ_CoreLevelData.GetCoreLevelData(vItem.GetItemCoreLevel(bComplete: true)) != null;
        if (!hasPrice)
            return;

        if (vItem.a_bLock)
        {
            ShowMessage(Localization.Get("text_key_sell_error_lock"));
        }
        else if (vItem.a_bEquip != KQ_EquipType.none)
        {
            ShowMessage(Localization.Get("text_key_sell_error_equip"));
        }
        else if (IsItemRare(vItem))
        {
            InventoryMessageBox(
                Localization.Get("text_key_sell_warn_rare"),
                CreateEventDelegate(this, nameof(OnItemSellRareOK))
            );
        }
        else
        {
            // Ask for confirmation at once, as after the warning about a rare item.
            OnItemSellRareOK();
        }
    }

    /// <summary>
    /// Asks whether to sell the target item for its price. If the item is rare, a warning comes before this question.
    /// </summary>
    public void OnItemSellRareOK()
    {
        if (m_vTargetItem is not { } vItem)
            return;

        string strQuestion = TextFormatter.QuestionAbout(
            GetNameWithReinforcement(vItem),
            GetPriceQuestion(vItem.SalePrice)
        );
        InventoryMessageBox(strQuestion, CreateEventDelegate(this, nameof(OnItemSellOK)));
    }

    public void OnItemSellOK()
    {
        CloseItemPopups();
        DoAPI_ITEM_SELL(bMany: false);
    }

    /// <summary>Sells items. The player has confirmed it before.</summary>
    /// <param name="bMany">True to sell all selected items, false to sell the target item.</param>
    public void DoAPI_ITEM_SELL(bool bMany)
    {
        var vSerials = new List<long>();
        if (bMany)
            vSerials.AddRange(ItemsSelectedForSale.Select(vItem => vItem.a_lGUID));
        else if (m_vTargetItem != null)
            vSerials.Add(m_vTargetItem.a_lGUID);

        // The call sends only complete batches, so zeros fill the last one.
        int iItemCount = vSerials.Count;
        while (vSerials.Count % KQ_AccountCtrl.ItemsPerSaleBatch != 0)
            vSerials.Add(0);
        Start(Account.DoAPI_ITEM_SELL(iItemCount, vSerials));
    }

    /// <summary>Opens the selling mode, in which the player selects several items.</summary>
    public void OnItemSellAll()
    {
        // After a cancelled sale there is still a target item, and the list does not contain the target item.
        m_vTargetItem = null;
        SetActiveAllDetailPopup(false);
        InitInventoryType(KQ_InventoryType.sell_all, CreateEventDelegate(this, nameof(SetInitialFocus)));
    }

    public void OnClickSellAllItem(KQ_ItemCtrl vCtrl) => SellPanel?.ToggleItem(vCtrl);

    /// <summary>Asks whether to sell all selected items.</summary>
    /// <param name="strObstacle">Why the items cannot be sold, or an empty text.</param>
    /// <param name="bRare">True if the player must be warned because an item is valuable.</param>
    /// <param name="lPrice">Gold for all items.</param>
    public void OnItemAllSell(string strObstacle, bool bRare, long lPrice)
    {
        if (strObstacle != "")
        {
            ShowMessage(strObstacle);
            return;
        }

        string strQuestion = bRare ? Localization.Get("text_key_sell_warn_rare") : GetPriceQuestion(lPrice);

        // If one of the items is better than what the hero has equipped, the question names it.
        strQuestion = SmithyTexts.AskAboutLoss(ItemsSelectedForSale, strQuestion);
        InventoryMessageBox(strQuestion, CreateEventDelegate(this, nameof(OnItemSellAllOK)));
    }

    public void OnItemSellAllOK() => DoAPI_ITEM_SELL(bMany: true);

    public void OnItemAllSellCancel() => OnReturnInventoryEquip();

    public void OnAPI_ITEM_SELL_COMPLETE() => Start(OnAPI_MISSION_UPDATE(KQ_InventoryTabType.sell_all));

    public void OnAPIItemSellComplete()
    {
        Sounds.Play("ui_coin");
        m_vTargetItem = null;
        ShowMessage(Localization.Get("text_key_sell_item_complete"));
        Start(InitScrollView(onFinish: null));
    }

    private static string GetPriceQuestion(long lPrice)
    {
        string strPrice = Localization.Format("text_key_ui_format_wealth", lPrice);
        return Localization.Get("text_key_sell_item").Replace("%1", strPrice);
    }
}
