namespace Orvane.Game;

/// <summary>
/// Popup where the player chooses which of the six kinds of tributes to buy. The shop lists them in the order of their
/// resource types.
/// </summary>
public class KQ_AncientTributeSelectorCtrl : KQ_SimpleComp
{
    /// <summary>A button for each tribute. It also shows how many of them the player has.</summary>
    public AncientLine[] m_vSlots = [];

    /// <summary>Colour of the numbers.</summary>
    public Colour m_vBaseColor = Colour.White;

    /// <summary>Colour of the number that the selected tributes would raise.</summary>
    public Colour m_vSelectColor = Colour.White;

    [Needed]
    public PriceButton m_vOkButton = null!;

    /// <summary>Shown instead of the OK button until the player has chosen a tribute.</summary>
    [Needed]
    public SceneObject m_vNoSelectLabel = null!;

    /// <summary>Seconds for which the number counts up.</summary>
    public float m_fCalcTime = 0.25f;

    /// <summary>Value of <see cref="m_iCurrentIndex"/> until the player has chosen a tribute.</summary>
    private const int NothingSelected = 100;

    private List<KQ_ShopData> m_vShopData = [];
    private int m_iCurrentIndex = NothingSelected;
    private bool m_bBackButtonFlag = true;
    private Coroutine? m_vCounting;

    /// <summary>False while the service has not replied yet. The player cannot close the popup then.</summary>
    public bool a_bBackButtonFlag => m_bBackButtonFlag;

    private bool IsBuying => !m_bBackButtonFlag;

    private KQ_ShopData? SelectedGoods => m_vShopData.ElementAtOrDefault(m_iCurrentIndex);

    private static KQ_ResourceType TributeOf(int iSlot) => KQ_ResourceType.ancient_bless + iSlot;

    /// <summary>
    /// Fills the popup with the tributes that the player can choose from. These are resources for ancient sets. Closes
    /// the popup if the shop has none.
    /// </summary>
    /// <param name="iBundleID">Id of the goods "any tribute", which the player has clicked in the shop.</param>
    /// <param name="eTabType">The tab of the shop that lists each kind of tribute.</param>
    public void ResetCTRL(int iBundleID, KQ_ShopTabType eTabType)
    {
        var vTab = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTabType) ?? [];
        m_vShopData = [.. vTab.Select(vEntry => vEntry.a_vShopData).Where(IsTributeOfBundle)];
        if (m_vShopData.Count == 0)
        {
            DoPurchaseCancel();
            return;
        }

        initSelectorICON();
        InitTributeCount();
        m_vNoSelectLabel.SetActive(true);
        m_vOkButton.Owner.SetActive(false);

        bool IsTributeOfBundle(KQ_ShopData vRow)
        {
            var isTribute =
                vRow.a_eGoodsType is >= KQ_ShopGoodsType.ancient_bless and <= KQ_ShopGoodsType.ancient_crystal;

            // This column has the id of the bundle in which the player can choose the tribute.
            return isTribute && vRow.a_iUseClientGroup == iBundleID;
        }
    }

    /// <summary>
    /// Called when the player presses the button of a tribute, which is a resource. Selects it and shows its price.
    /// </summary>
    public void OnSelect(KQ_IndexCtrl vIndex)
    {
        if (IsBuying || vIndex.a_iIndex == m_iCurrentIndex)
            return;

        // Remove the mark from the old selection, and then mark the new one.
        if (SelectedGoods != null)
            ResetTributeValueText(m_iCurrentIndex);
        m_iCurrentIndex = vIndex.a_iIndex;
        SetTributeValueText(m_iCurrentIndex);

        m_vNoSelectLabel.SetActive(false);
        m_vOkButton.Owner.SetActive(true);
        m_vOkButton.Show(SelectedGoods!.a_iPriceValue);
    }

    /// <summary>Called by the OK button. Asks the player to confirm the choice.</summary>
    public void OnOK()
    {
        if (SelectedGoods is { a_eTabType: KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost })
            Ask(Localization.Get("text_key_shop_purchase_check"), nameof(DoPurchase));
        else if (SelectedGoods?.a_eTabType == KQ_ShopTabType.archive_mail)
            Ask(Localization.Get("text_key_ui_Tribute_rec"), nameof(DoSelect));
    }

    /// <summary>
    /// Does nothing, because the service has no call that claims a tribute of the player's choice from the mail. The
    /// shop must not have such goods.
    /// </summary>
    public void DoSelect() { }

    /// <summary>Closes the popup, unless it waits for the service.</summary>
    public void DoPurchaseCancel()
    {
        if (!IsBuying)
            CurrentScreen?.DestroyUI(Owner);
    }

    /// <summary>Asks the player to confirm the choice. The popup closes if the answer is no.</summary>
    private void Ask(string strText, string strOperation) =>
        CurrentScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strText,
            [m_strOkKEY, "text_key_ui_cancel"],
            [
                [CreateEventDelegate(this, strOperation)],
                [CreateEventDelegate(this, nameof(DoPurchaseCancel))],
            ]
        );

    /// <summary>Shows a button for each tribute that the shop has.</summary>
    private void initSelectorICON()
    {
        for (var i = 0; i < m_vSlots.Length; i++)
        {
            var isForSale = i < m_vShopData.Count;
            m_vSlots[i].Owner.SetActive(isForSale);
            if (!isForSale)
                continue;

            var strIcon = KQ_ResourceData.GetIconKeyData(TributeOf(i));
            var strNameKEY = KQ_ResourceData.GetNameKeyData(TributeOf(i));
            m_vSlots[i].Show(strIcon, strNameKEY, bMarked: false);
        }
    }

    private void InitTributeCount()
    {
        for (int i = 0; i < m_vSlots.Length; i++)
            ResetTributeValueText(i);
    }

    /// <summary>Shows how many tributes of a kind the player has.</summary>
    private void ResetTributeValueText(int iSlot)
    {
        m_vCounting?.Stop();
        ShowSelection(iSlot, isSelected: false, m_vBaseColor);
        ResetWealth(m_vSlots[iSlot].m_vValue, Account.GetResources(TributeOf(iSlot)));
    }

    /// <summary>
    /// Marks the selected tribute, and lets its number count up to what the player would have after the purchase.
    /// </summary>
    private void SetTributeValueText(int iSlot)
    {
        ShowSelection(iSlot, isSelected: true, m_vSelectColor);
        if (CurrentScreen == null)
            return;

        var lOwned = Account.GetResources(TributeOf(iSlot));
        var iBought = m_vShopData[iSlot].a_iCount + m_vShopData[iSlot].a_iBonusCount;

        // This coroutine lets the number in the label count up.
        var vCounting = CurrentScreen.OnRealtimeChangeLabelValue(
            m_vSlots[iSlot].m_vValue,
            "text_key_ui_format_wealth",
            lStart: lOwned,
            lGoal: lOwned + iBought,
            m_fCalcTime
        );

        // Kept, because the number stops counting when the player selects another tribute.
        m_vCounting = Start(vCounting);
    }

    private void ShowSelection(int iSlot, bool isSelected, Colour vColour)
    {
        var vSlot = m_vSlots[iSlot];
        vSlot.Owner.Get<Button>()!.Chosen = isSelected;
        vSlot.m_vMark.SetActive(isSelected);
        vSlot.m_vValue.Colour = vColour;
    }

    private void DoPurchase() => Start(Purchase(SelectedGoods!.a_iID));

    /// <summary>Buys the tributes. The popup closes if that succeeds.</summary>
    private IEnumerator Purchase(int iShopID)
    {
        KQ_ShopItemCtrl.m_iClickedShopID = iShopID;
        m_bBackButtonFlag = false;
        m_vOkButton.m_vButton.Usable = false;

        // The account runs the call, because the popup is destroyed when the call has succeeded.
        var onBought = CreateEventDelegate(this, nameof(OnCloseTimeStart));
        yield return Account.Start(Account.DoAPI_SHOP_PURCHASE(iShopID, onBought));
        m_bBackButtonFlag = true;
        m_vOkButton.m_vButton.Usable = true;
    }

    /// <summary>Called when the purchase has succeeded. Closes the popup.</summary>
    private void OnCloseTimeStart()
    {
        m_bBackButtonFlag = true;
        DoPurchaseCancel();
    }
}
