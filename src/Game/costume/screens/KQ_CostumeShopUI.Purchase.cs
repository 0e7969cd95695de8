namespace Orvane.Game;

// The shop tab: the catalogue's costumes of the chosen class, trying them on, and buying one.
public partial class KQ_CostumeShopUI
{
    [Needed]
    public ListView m_vShopList = null!;

    /// <summary>Shows the entry that the button buys.</summary>
    [Needed]
    public KQ_CostumeCtrl m_vSelectCostume = null!;

    [Needed]
    public PriceButton m_vPurchaseBTN = null!;

    private KQ_ShopData? ChosenOffer => m_vSelectCostume.a_vShopBase?.a_vShopData;

    /// <summary>Dresses the preview; what it has tried on of the other parts stays.</summary>
    public void ShopItemSelectNotify(KQ_CostumeItem? vCostume, KQ_ShopBase? vEntry)
    {
        m_vSelectCostume.ResetITEM(m_vMainChar, vCostume, vEntry);
        m_vPurchaseBTN.Show(ChosenOffer?.a_iPriceValue, vEntry != null);
        WearerDB?.EquipCOSTUME(vCostume);
        m_vShopList.Refresh();
        m_vMainChar.OrNull()?.ResetGEARs();
    }

    public void DoPurchase()
    {
        if (ChosenOffer is not { } vOffer || !HasOdin(vOffer.a_iPriceValue))
            return;

        if (CreatedIn(m_btSelectCharIndex) is not { } vBuyer)
        {
            Notify("text_key_ui_after_create_char_purchase_costume");
        }
        else if (vBuyer.a_vCOSTUMEITEMs.Count >= KQ_CostumeItem.MostOwned)
        {
            Notify("text_key_ui_costume_too_many");
        }
        else
        {
            var onOK = CreateEventDelegate(this, nameof(TryPurchase));
            Confirm(Localization.Format("text_key_ui_costume_purchase_ask", vOffer.a_iPriceValue), onOK);
        }
    }

    public void TryPurchase() =>
        Send(
            a_vAccountCtrl.DoAPI_COSTUME_PURCHASE(
                ChosenOffer?.a_iID ?? 0,
                CreatedIn(m_btSelectCharIndex),
                CreateEventDelegate(this, nameof(PurchaseResponse))
            )
        );

    public void PurchaseResponse(KQ_CostumeItem? vItem)
    {
        if (vItem == null || Push<KQ_CostumeModifyCtrl>(KQ_CostumeModifyCtrl.Template) is not { } vPopup)
            return;

        GetTabNew(KQ_TabType.holding)?.SetActive(true);
        var onClose = CreateEventDelegate(this, nameof(ClosePurchaseResult), vPopup.Owner);
        vPopup.ResetCTRL(m_vMainChar, vItem, KQ_CostumeModifyType.PurchaseResult, onClose);
    }

    public void ClosePurchaseResult(SceneObject? vOBJ) => Pop(vOBJ);

    private void ShowOffers()
    {
        var vOffers = (
            from vEntry in KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.costume) ?? []
            let vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(
                KQ_ChartType.CostumeItem,
                vEntry.a_vShopData.a_iCostumeID
            )
            where vRow != null && WearerDB?.CheckClassCode(vRow.a_iClassCode) == true
            select (
                Costume: KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vRow)!.CopyAt(vRow.a_eBornGrade, 1),
                Entry: vEntry
            )
        ).ToList();
        (m_eCostumeCompareGearset, m_eCostumeCompareSortType) = (KQ_GearSetType.set_0, KQ_CostumeSortType.Descending);
        var vSorted = vOffers.OrderBy(vOffer => vOffer.Costume, Comparer<KQ_CostumeItem>.Create(CompareCostumeITEM));
        m_vShopList.Show(vSorted, (KQ_CostumeCtrl vRow, (KQ_CostumeItem Costume, KQ_ShopBase Entry) vOffer) =>
        {
            vRow.ResetITEM(m_vMainChar, vOffer.Costume, vOffer.Entry);
            vRow.Owner.Get<Button>()?.Chosen = vOffer.Entry == m_vSelectCostume.a_vShopBase;
            vRow.a_vBasicSelectNotify = CreateEventDelegate(
                this,
                nameof(ShopItemSelectNotify),
                vOffer.Costume,
                vOffer.Entry
            );
        });
        m_vShopList.Scroll.ResetToStart();
        ShopItemSelectNotify(vOffers.LastOrDefault().Costume, vOffers.LastOrDefault().Entry);
    }
}
