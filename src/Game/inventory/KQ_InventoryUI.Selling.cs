namespace Orvane.Game;

// Selling one item from its panel, or many in the bulk mode.
public partial class KQ_InventoryUI
{
    private KQ_ItemSellCtrl? SellPanel =>
        GetInventoryTabList(KQ_InventoryTabType.sell_all)?.Get<KQ_ItemSellCtrl>().OrNull();

    private IEnumerable<KQ_ItemBase> MarkedForSale =>
        SellPanel?.a_vSellItemList.Select(vSlot => vSlot.a_vItem).OfType<KQ_ItemBase>() ?? [];

    public static bool IsItemRare(KQ_ItemBase vItem) => vItem.a_eGrade > KQ_ItemGradeType.ancient;

    public void OnItemSell(SceneObject? vSlot)
    {
        if (ItemOf(vSlot) is not { } vItem)
            return;

        m_vTargetItem = vItem;
        if (KQ_CoreLevelData.GetCoreLevelData(vItem.GetItemCoreLevel(true)) == null)
            return;

        if (vItem.a_bLock || vItem.a_bEquip != KQ_EquipType.none)
        {
            ShowMessage(Localization.Get(vItem.a_bLock ? "text_key_sell_error_lock" : "text_key_sell_error_equip"));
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
            AskPriceOfTarget();
        }
    }

    public void OnItemSellRareOK() => AskPriceOfTarget();

    public void OnItemSellOK()
    {
        CloseItemPopups();
        DoAPI_ITEM_SELL(false);
    }

    public void DoAPI_ITEM_SELL(bool bMany)
    {
        var vItems = bMany ? MarkedForSale : new[] { m_vTargetItem }.OfType<KQ_ItemBase>();
        var vSerials = vItems.Select(vItem => vItem.a_lGUID).ToList();
        int iCount = vSerials.Count;
        while (vSerials.Count % KQ_AccountCtrl.SaleBatch != 0)
            vSerials.Add(0);
        Start(Account.DoAPI_ITEM_SELL(iCount, vSerials));
    }

    public void OnItemSellAll()
    {
        // The list leaves out the target, which a cancelled single sale has left behind.
        m_vTargetItem = null;
        SetActiveAllDetailPopup(false);
        InitInventoryType(KQ_InventoryType.sell_all, CreateEventDelegate(this, nameof(BeginList)));
    }

    public void OnClickSellAllItem(KQ_ItemCtrl vCtrl) => SellPanel?.Flip(vCtrl);

    /// <param name="strMSG">Why nothing can be sold; empty if all can.</param>
    public void OnItemAllSell(string strMSG, bool bRare, long lPrice)
    {
        if (strMSG != "")
        {
            ShowMessage(strMSG);
            return;
        }

        string strQuestion = bRare ? Localization.Get("text_key_sell_warn_rare") : PriceQuestion(lPrice);
        InventoryMessageBox(
            SmithyTexts.AskAboutLoss(MarkedForSale, strQuestion),
            CreateEventDelegate(this, nameof(OnItemSellAllOK))
        );
    }

    public void OnItemSellAllOK() => DoAPI_ITEM_SELL(true);

    public void OnItemAllSellCancel() => OnReturnInventoryEquip();

    public void OnAPI_ITEM_SELL_COMPLETE() => Start(OnAPI_MISSION_UPDATE(KQ_InventoryTabType.sell_all));

    public void OnAPIItemSellComplete()
    {
        Sounds.Play("ui_coin");
        m_vTargetItem = null;
        DoMessageBox(Localization.Get("text_key_sell_item_complete"));
        Start(InitScrollView(null));
    }

    private void AskPriceOfTarget()
    {
        if (m_vTargetItem is not { } vItem)
            return;

        string strQuestion = TextFormatter.QuestionAbout(NameWithStep(vItem), PriceQuestion(vItem.SalePrice));
        InventoryMessageBox(strQuestion, CreateEventDelegate(this, nameof(OnItemSellOK)));
    }

    private static string PriceQuestion(long lPrice) =>
        Localization.Get("text_key_sell_item").Replace("%1", Localization.Format("text_key_ui_format_wealth", lPrice));
}
