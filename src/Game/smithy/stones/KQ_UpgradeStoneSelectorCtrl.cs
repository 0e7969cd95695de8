namespace Orvane.Game;

/// <summary>
/// Popup in which the player chooses the element of the halcons that they buy, claim from the mail, or get for a
/// mission.
/// </summary>
public class KQ_UpgradeStoneSelectorCtrl : KQ_SimpleComp
{
    /// <summary>Pictures of the halcons that the player owns, by <see cref="KQ_ElementType"/>.</summary>
    public Sprite?[]? m_vHoldingStoneICONs;

    /// <summary>Names of the halcons, by element.</summary>
    public LocalizedLabel?[]? m_vHoldingStoneNameLOCALIZEs;

    /// <summary>Numbers of halcons that the player owns, by element.</summary>
    public Label?[]? m_vHoldingStoneVALUEs;

    /// <summary>Parents of the buttons with which the player chooses an element.</summary>
    public SceneObject?[]? m_vSLOTs;

    /// <summary>Shown instead of the OK button until the player has chosen an element.</summary>
    public SceneObject? m_vNoSelect;
    public SceneObject? m_vOKBtn;

    /// <summary>Colour of the number that the selected halcons would raise.</summary>
    public Colour m_vCalcColor = Colour.White;

    /// <summary>Seconds for which this number counts up.</summary>
    public float m_fCalcTime = 0.25f;

    // The goods that the player can choose from, one for each element.
    private readonly List<KQ_ShopBase> m_vGoods = [];
    private KQ_UpgradeStoneItemCtrl? m_vCurrSelectItem;

    // The mission whose reward the player claims, and its row. Null if the halcons come from the shop or the mail.
    private (KQ_MissionCtrl Row, KQ_MissionBase Mission)? m_vMissionReward;

    // Lets the number of the selected halcons count up.
    private Coroutine? m_vCounting;

    // True while the player is asked to confirm the choice, and while the service has not replied yet.
    private bool m_bOkFlag;

    /// <summary>False while the service has not replied yet. The player cannot close the popup then.</summary>
    [NotContent]
    public bool a_bBackButtonFlag { get; private set; } = true;

    private KQ_ShopData? SelectedGoods => m_vCurrSelectItem.OrNull()?.a_vShopDATA;

    /// <summary>
    /// Fills the popup with halcons, the stones that upgrade items: one kind for each element. Closes it if the shop
    /// has none.
    /// </summary>
    /// <param name="iShopID">Id of the bundle that the player has bought or received.</param>
    /// <param name="eTabType">The tab of the shop that lists the halcons of each element.</param>
    /// <param name="vMission">The mission whose reward the player claims, or null.</param>
    public virtual void ResetCTRL(int iShopID, KQ_ShopTabType eTabType, KQ_MissionCtrl? vMission)
    {
        var vTab = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTabType) ?? [];
        m_vGoods.Clear();
        m_vGoods.AddRange(vTab.Where(vEntry => BelongsTo(iShopID, vEntry.a_vShopData)));
        if (m_vGoods.Count == 0)
        {
            CurrentScreen?.DestroyUI(Owner);
            return;
        }

        // Keep the mission as well as its row, which may show another one when the player has chosen.
        m_vMissionReward = null;
        if (vMission.Exists() && vMission.a_vMission != null)
            m_vMissionReward = (vMission, vMission.a_vMission);

        LockChoice(false);

        // Show how many halcons the player owns, and a button for each element.
        ResetHoldingSTONEs();
        ResetGoodsList();
    }

    /// <summary>True for a halcon that the player can choose when they have got these goods.</summary>
    private static bool BelongsTo(int iShopID, KQ_ShopData vHalcon) =>
        vHalcon.a_iUseClientGroup == iShopID && FindHalcon(vHalcon) != null;

    /// <summary>Shows how many halcons of each element the player owns.</summary>
    public void ResetHoldingSTONEs()
    {
        m_vCounting?.Stop();
        for (var iElement = 0; iElement < (int)KQ_ElementType.Count; iElement++)
        {
            var vRow = m_vHoldingStoneVALUEs.At(iElement).OrNull()?.Owner.Parent;
            vRow?.SetActive(iElement < m_vGoods.Count);
            ShowOwnedHalcons(iElement, KQ_ResourceType.fire_halcon + iElement, Colour.White);
        }
    }

    /// <summary>Called by the OK button. Asks the player to confirm the choice.</summary>
    public void OnOK()
    {
        var isChoiceLocked = m_bOkFlag;
        if (isChoiceLocked || SelectedGoods is not { } vSelected)
            return;

        // The choice must not change while the question is open. If the answer is no, the popup closes.
        LockChoice(true);
        var isForSale = vSelected.a_eTabType is KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost;
        if (isForSale)
        {
            Ask(Localization.Get("text_key_shop_purchase_check"), "text_key_ui_purchase", nameof(DoPurchase));
        }
        else if (vSelected.a_eTabType == KQ_ShopTabType.archive_mail)
        {
            // The only other tab with halcons has those that the player gets by mail or for a mission.
            var strOperation = m_vMissionReward != null ? nameof(DoMissionReward) : nameof(DoSelect);
            Ask(Localization.Get("text_key_ui_upgradestone_rec"), m_strOkKEY, strOperation);
        }
    }

    public void OnClose()
    {
        if (a_bBackButtonFlag)
            CurrentScreen?.DestroyUI(Owner);
    }

    /// <summary>Called when the purchase or the claim has succeeded.</summary>
    public void OnCloseTimeStart()
    {
        a_bBackButtonFlag = true;
        OnClose();
    }

    /// <summary>Returns the halcon that the goods contain, or null if they contain something else.</summary>
    private static KQ_ResourceType? FindHalcon(KQ_ShopData vEntry)
    {
        var eGoods = vEntry.a_eGoodsType;
        if (eGoods is < KQ_ShopGoodsType.UpgradeStone_fire or > KQ_ShopGoodsType.UpgradeStone_dark)
            return null;

        return KQ_ResourceType.fire_halcon + (eGoods - KQ_ShopGoodsType.UpgradeStone_fire);
    }

    /// <summary>Creates a button for each element.</summary>
    private void ResetGoodsList()
    {
        var iCount = Math.Min(m_vGoods.Count, m_vSLOTs?.Length ?? 0);
        for (var i = 0; i < iCount; i++)
        {
            var vButton = CurrentScreen
                ?.AddItem<KQ_UpgradeStoneItemCtrl>(KQ_UpgradeStoneItemCtrl.Template, m_vSLOTs![i])
                .OrNull();
            vButton?.ResetCTRL(m_vGoods[i].a_vShopData, i, CreateEventDelegate(this, nameof(OnSelector), vButton));
        }
    }

    /// <summary>
    /// Called when the player presses the button of an element. If it is selected already, the next step is the OK
    /// button.
    /// </summary>
    private void OnSelector(KQ_UpgradeStoneItemCtrl vButton)
    {
        var isChoiceLocked = m_bOkFlag;
        if (isChoiceLocked)
            return;

        if (vButton == m_vCurrSelectItem)
        {
            FocusOrder.MoveFocusTo(m_vOKBtn!);
            return;
        }

        ResetHoldingSTONEs();
        m_vCurrSelectItem.OrNull()?.a_vMark.SetActive(false);
        m_vCurrSelectItem = vButton;
        vButton.a_vMark.SetActive(true);

        // Shows how many stones the player would own.
        TemporaryHoldingSTONEs(vButton);
        UpdateOKButton();
    }

    /// <summary>Lets the number of halcons (upgrade stones) count up to what the player would own.</summary>
    private void TemporaryHoldingSTONEs(KQ_UpgradeStoneItemCtrl vButton)
    {
        if (CurrentScreen == null || vButton.a_vShopDATA is not { } vEntry || FindHalcon(vEntry) is not { } eHalcon)
            return;

        ShowOwnedHalcons(vButton.a_iIndex, eHalcon, m_vCalcColor);
        var lOwned = Account.GetResources(eHalcon);
        var vCounting = CurrentScreen.OnRealtimeChangeLabelValue(
            m_vHoldingStoneVALUEs.At(vButton.a_iIndex),
            "text_key_ui_format_wealth",
            lStart: lOwned,
            lGoal: lOwned + vEntry.a_iCount + vEntry.a_iBonusCount,
            m_fCalcTime
        );
        m_vCounting = Start(vCounting);
    }

    private void ShowOwnedHalcons(int iRow, KQ_ResourceType eHalcon, Colour vColour)
    {
        m_vHoldingStoneICONs.At(iRow).OrNull()?.SpriteName = KQ_ResourceData.GetIconKeyData(eHalcon);
        ResetLocalizeKEY(m_vHoldingStoneNameLOCALIZEs.At(iRow), KQ_ResourceData.GetNameKeyData(eHalcon));
        ResetWealth(m_vHoldingStoneVALUEs.At(iRow), Account.GetResources(eHalcon));
        m_vHoldingStoneVALUEs.At(iRow).OrNull()?.Colour = vColour;
    }

    /// <summary>Keeps the player from changing the choice, or lets them choose again.</summary>
    private void LockChoice(bool bLocked)
    {
        m_bOkFlag = bLocked;
        UpdateOKButton();
    }

    /// <summary>Shows the OK button if the player can confirm a choice, or asks them to choose first.</summary>
    private void UpdateOKButton()
    {
        m_vOKBtn.OrNull()?.SetActive(!m_bOkFlag && SelectedGoods != null);
        m_vNoSelect.OrNull()?.SetActive(SelectedGoods == null);
    }

    /// <summary>Asks the player to confirm the choice. The popup closes if the answer is no.</summary>
    private void Ask(string strText, string strYesKEY, string strOperation) =>
        CurrentScreen?.AskToConfirm(
            strText,
            CreateEventDelegate(this, strOperation),
            strYesKEY,
            onNo: CreateEventDelegate(this, nameof(DoPurchaseCancel))
        );

    private void DoPurchaseCancel() => CurrentScreen?.DestroyUI(Owner);

    private void DoPurchase()
    {
        if (SelectedGoods is not { } vSelected)
            return;

        KQ_ShopItemCtrl.m_iClickedShopID = vSelected.a_iID;
        a_bBackButtonFlag = false;
        var onBought = CreateEventDelegate(this, nameof(OnCloseTimeStart));
        Start(SendRequest(Account.DoAPI_SHOP_PURCHASE(vSelected.a_iID, onBought)));
    }

    /// <summary>Claims the mail with the selected halcons.</summary>
    private void DoSelect()
    {
        if (SelectedGoods is not { } vSelected)
            return;

        KQ_MailMGR.a_inst.a_iSelectID = vSelected.a_iID;
        var onClaimed = CreateEventDelegate(this, nameof(OnCloseTimeStart));
        Start(SendRequest(Account.DoAPI_MAIL_GETREWARD(CurrentScreen?.a_vLetterBoxCTRL, onClaimed)));
    }

    /// <summary>Claims the mission's reward with the selected halcons.</summary>
    private void DoMissionReward()
    {
        if (SelectedGoods is { } vSelected && m_vMissionReward is var (vRow, vMission))
            vRow.OrNull()?.ReceiveReward(vMission, m_vCurrSelectItem!.a_iIndex, vSelected.a_iCount);

        CurrentScreen?.DestroyUI(Owner);
    }

    /// <summary>Sends a web call. If it fails, the player can choose again.</summary>
    private IEnumerator SendRequest(IEnumerator vCall)
    {
        // The account runs the call, because the popup is destroyed when the call has succeeded.
        yield return Account.Start(vCall);
        a_bBackButtonFlag = true;
        LockChoice(!Account.m_bAPIResultFail);
    }
}
