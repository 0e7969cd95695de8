namespace Orvane.Game;

// The tab where the player tries on costumes and buys them.
public partial class KQ_CostumeShopUI
{
    [Needed]
    public ListView m_vShopList = null!;

    /// <summary>Shows the costume that the button buys.</summary>
    [Needed]
    public KQ_CostumeCtrl m_vSelectCostume = null!;

    [Needed]
    public PriceButton m_vPurchaseBTN = null!;

    private KQ_ShopData? SelectedGoods => m_vSelectCostume.a_vShopBase?.a_vShopData;

    /// <summary>
    /// Called when the player clicks a costume in the list. Selects it. The hero tries it on, together with those of
    /// other parts that were tried on before.
    /// </summary>
    public void ShopItemSelectNotify(KQ_CostumeItem? vCostume, KQ_ShopBase? vEntry)
    {
        m_vSelectCostume.ResetITEM(m_vMainChar, vCostume, vEntry);
        m_vPurchaseBTN.Show(SelectedGoods?.a_iPriceValue, vEntry != null);
        ShownHero?.EquipCOSTUME(vCostume);
        m_vShopList.Refresh();
        m_vMainChar.OrNull()?.ResetGEARs();
    }

    /// <summary>
    /// Called by the button. Asks whether to buy the selected costume, or tells why that is not possible. If the hero
    /// owns it already, the question says so, and the focus starts on "Cancel".
    /// </summary>
    public void DoPurchase()
    {
        if (SelectedGoods is not { } vGoods)
            return;

        // Costumes cost odin, the game's premium currency.
        if (!HasOdinOrOfferIt(vGoods.a_iPriceValue))
            return;

        var vBuyer = FindCreatedHero(m_btSelectCharIndex);
        if (vBuyer == null)
        {
            ShowCostumeMessage("text_key_ui_after_create_char_purchase_costume");
            return;
        }

        if (vBuyer.a_vCOSTUMEITEMs.Count >= KQ_CostumeItem.MaxOwned)
        {
            ShowCostumeMessage("text_key_ui_costume_too_many");
            return;
        }

        var strQuestion = Localization.Format("text_key_ui_costume_purchase_ask", vGoods.a_iPriceValue);
        var isOwned = vBuyer.a_vCOSTUMEITEMs.Exists(vOwned => vOwned.a_vCostumeItemData?.a_iID == vGoods.a_iCostumeID);
        if (isOwned)
            strQuestion = $"{Localization.Get("text_key_ui_costume_owned")}\n{strQuestion}";

        var vBox = AskPlayer(strQuestion, CreateEventDelegate(this, nameof(TryPurchase)));
        if (isOwned)
            KQ_MessageBoxCtrl.StartOnSecondButton(vBox);
    }

    public void TryPurchase() =>
        SendCostumeCall(
            a_vAccountCtrl.DoAPI_COSTUME_PURCHASE(
                SelectedGoods?.a_iID ?? 0,
                FindCreatedHero(m_btSelectCharIndex),
                CreateEventDelegate(this, nameof(PurchaseResponse))
            )
        );

    /// <summary>Called when the player has bought a costume. Shows its random stats and parts.</summary>
    public void PurchaseResponse(KQ_CostumeItem? vItem)
    {
        if (vItem == null)
            return;

        if (OpenCostumePopup<KQ_CostumeModifyCtrl>(KQ_CostumeModifyCtrl.Template) is not { } vPopup)
            return;

        GetTabNew(KQ_TabType.holding)?.SetActive(true);
        var onClose = CreateEventDelegate(this, nameof(ClosePurchaseResult), vPopup.Owner);
        vPopup.ResetCTRL(m_vMainChar, vItem, KQ_CostumeModifyType.PurchaseResult, onClose);
    }

    public void ClosePurchaseResult(SceneObject? vOBJ) => CloseCostumePopup(vOBJ);

    /// <summary>Lists the costumes that the shop has for the hero's class, and selects one.</summary>
    private void ShowGoods()
    {
        var vGoods = FindGoodsForHero();
        var vOrder = CreateOrder(KQ_GearSetType.set_0, KQ_CostumeSortType.Descending);
        var vSorted = vGoods.OrderBy(vPair => vPair.Costume, vOrder);
        m_vShopList.Show<KQ_CostumeCtrl, (KQ_CostumeItem, KQ_ShopBase)>(vSorted, FillGoodsRow);
        m_vShopList.Scroll.ResetToStart();

        var (vCostume, vEntry) = vGoods.LastOrDefault();
        ShopItemSelectNotify(vCostume, vEntry);
    }

    /// <summary>Returns the shop's costumes for the hero's class, each with a sample to show it.</summary>
    private List<(KQ_CostumeItem Costume, KQ_ShopBase Entry)> FindGoodsForHero()
    {
        var vGoods = new List<(KQ_CostumeItem, KQ_ShopBase)>();
        foreach (var vEntry in KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.costume) ?? [])
        {
            var iCostumeID = vEntry.a_vShopData.a_iCostumeID;
            var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, iCostumeID);
            if (vRow == null || ShownHero?.CheckClassCode(vRow.a_iClassCode) != true)
                continue;

            var vSample = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vRow)!.CopyAt(vRow.a_eBornGrade, iUpgrade: 1);
            vGoods.Add((vSample, vEntry));
        }

        return vGoods;
    }

    /// <summary>Shows a costume that the player can buy in a row of the list.</summary>
    private void FillGoodsRow(KQ_CostumeCtrl vRow, (KQ_CostumeItem Costume, KQ_ShopBase Entry) vGoods)
    {
        vRow.ResetITEM(m_vMainChar, vGoods.Costume, vGoods.Entry);

        var isSelected = vGoods.Entry == m_vSelectCostume.a_vShopBase;
        vRow.a_vSelect = isSelected;
        vRow.Owner.Get<Button>()?.Chosen = isSelected;
        vRow.a_vBasicSelectNotify = CreateEventDelegate(
            this,
            nameof(ShopItemSelectNotify),
            vGoods.Costume,
            vGoods.Entry
        );
    }
}
