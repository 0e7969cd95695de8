namespace Orvane.Game;

/// <summary>
/// Chooses the element of a bundle of upgrade stones, which is being bought, collected from the mail, or earned.
/// </summary>
public class KQ_UpgradeStoneSelectorCtrl : KQ_SimpleComp
{
    /// <summary>One for each element, fire first, like the other lists.</summary>
    public Sprite?[]? m_vHoldingStoneICONs;

    public LocalizedLabel?[]? m_vHoldingStoneNameLOCALIZEs;
    public Label?[]? m_vHoldingStoneVALUEs;
    public SceneObject?[]? m_vSLOTs;
    public SceneObject? m_vNoSelect;
    public SceneObject? m_vOKBtn;

    /// <summary>The colour of the amount that the choice would raise, and the seconds for which it counts up.</summary>
    public Colour m_vCalcColor = Colour.White;

    public float m_fCalcTime = 0.25f;

    private readonly List<KQ_ShopBase> m_vPICKs = [];
    private KQ_UpgradeStoneItemCtrl? m_vCurrSelectItem;
    private (KQ_MissionCtrl Row, KQ_MissionBase Mission)? m_vEarned;
    private Coroutine? m_vCalculation;
    private bool m_bOkFlag;

    /// <summary>False while a purchase runs, which Back must not walk away from.</summary>
    [NotContent]
    public bool a_bBackButtonFlag { get; private set; } = true;

    private KQ_ShopData? Choice => m_vCurrSelectItem.OrNull()?.a_vShopDATA;

    public virtual void ResetCTRL(int iShopID, KQ_ShopTabType eTabType, KQ_MissionCtrl? vMission)
    {
        m_vPICKs.Clear();
        m_vPICKs.AddRange(
            (KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTabType) ?? []).Where(vEntry =>
                vEntry.a_vShopData.a_iUseClientGroup == iShopID && StoneOf(vEntry.a_vShopData) != null
            )
        );
        if (m_vPICKs.Count == 0)
        {
            CurrentScreen?.DestroyUI(Owner);
            return;
        }

        m_vEarned = vMission.OrNull() is { a_vMission: { } vEarned } ? (vMission!, vEarned) : null;
        Lock(false);
        ResetHoldingSTONEs();
        ResetGoodsList();
    }

    public void ResetHoldingSTONEs()
    {
        m_vCalculation?.Stop();
        for (int i = 0; i < (int)KQ_ElementType.Count; i++)
        {
            m_vHoldingStoneVALUEs.At(i).OrNull()?.Owner.Parent?.SetActive(i < m_vPICKs.Count);
            ShowHolding(i, KQ_ResourceType.fire_halcon + i, Colour.White);
        }
    }

    public void OnOK()
    {
        if (m_bOkFlag || Choice is not { } vChoice)
            return;

        Lock(true);
        if (vChoice.a_eTabType is KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost)
        {
            Ask(KQ_ShopItemCtrl.Question(vChoice), "text_key_ui_purchase", nameof(DoPurchase));
        }
        else if (vChoice.a_eTabType == KQ_ShopTabType.archive_mail)
        {
            var strOperation = m_vEarned != null ? nameof(DoMissionReward) : nameof(DoSelect);
            Ask(Localization.Get("text_key_ui_upgradestone_rec"), m_strOkKEY, strOperation);
        }
    }

    public void OnClose()
    {
        if (a_bBackButtonFlag)
            CurrentScreen?.DestroyUI(Owner);
    }

    public void OnCloseTimeStart()
    {
        a_bBackButtonFlag = true;
        OnClose();
    }

    private static KQ_ResourceType? StoneOf(KQ_ShopData vEntry) =>
        vEntry.a_eGoodsType is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark
            ? KQ_ResourceType.fire_halcon + (vEntry.a_eGoodsType - KQ_ShopGoodsType.UpgradeStone_fire)
            : null;

    private void ResetGoodsList()
    {
        foreach (var (i, vPick) in m_vPICKs.Index().Take(m_vSLOTs?.Length ?? 0))
        {
            var vWidget = CurrentScreen
                ?.AddItem<KQ_UpgradeStoneItemCtrl>(KQ_UpgradeStoneItemCtrl.Template, m_vSLOTs![i])
                .OrNull();
            vWidget?.ResetCTRL(vPick.a_vShopData, i, CreateEventDelegate(this, nameof(OnSelector), vWidget));
        }
    }

    private void OnSelector(KQ_UpgradeStoneItemCtrl vWidget)
    {
        if (m_bOkFlag || vWidget == m_vCurrSelectItem)
            return;

        ResetHoldingSTONEs();
        m_vCurrSelectItem.OrNull()?.a_vMark.SetActive(false);
        m_vCurrSelectItem = vWidget;
        vWidget.a_vMark.SetActive(true);
        TemporaryHoldingSTONEs(vWidget);
        Lock(false);
    }

    private void TemporaryHoldingSTONEs(KQ_UpgradeStoneItemCtrl vWidget)
    {
        if (vWidget.a_vShopDATA is not { } vEntry || StoneOf(vEntry) is not { } eStone || CurrentScreen == null)
            return;

        ShowHolding(vWidget.a_iIndex, eStone, m_vCalcColor);
        long lHeld = Account.GetResources(eStone);
        m_vCalculation = Start(
            CurrentScreen.OnRealtimeChangeLabelValue(
                m_vHoldingStoneVALUEs.At(vWidget.a_iIndex),
                "text_key_ui_format_wealth",
                lHeld,
                lHeld + vEntry.a_iCount + vEntry.a_iBonusCount,
                m_fCalcTime
            )
        );
    }

    private void ShowHolding(int iRow, KQ_ResourceType eStone, Colour vColour)
    {
        m_vHoldingStoneICONs.At(iRow).OrNull()?.SpriteName = KQ_ResourceData.GetIconKeyData(eStone);
        ResetLocalizeKEY(m_vHoldingStoneNameLOCALIZEs.At(iRow), KQ_ResourceData.GetNameKeyData(eStone));
        ResetWealth(m_vHoldingStoneVALUEs.At(iRow), Account.GetResources(eStone));
        m_vHoldingStoneVALUEs.At(iRow).OrNull()?.Colour = vColour;
    }

    private void Lock(bool bLocked)
    {
        m_bOkFlag = bLocked;
        m_vOKBtn.OrNull()?.SetActive(!bLocked && Choice != null);
        m_vNoSelect.OrNull()?.SetActive(Choice == null);
    }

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
        if (Choice is not { } vChoice)
            return;

        KQ_ShopItemCtrl.m_iClickedShopID = vChoice.a_iID;
        a_bBackButtonFlag = false;
        Start(Request(Account.DoAPI_SHOP_PURCHASE(vChoice.a_iID, CreateEventDelegate(this, nameof(OnCloseTimeStart)))));
    }

    private void DoSelect()
    {
        if (Choice is not { } vChoice)
            return;

        KQ_MailMGR.a_inst.a_iSelectID = vChoice.a_iID;
        Start(
            Request(
                Account.DoAPI_MAIL_GETREWARD(
                    CurrentScreen?.a_vLetterBoxCTRL,
                    CreateEventDelegate(this, nameof(OnCloseTimeStart))
                )
            )
        );
    }

    private void DoMissionReward()
    {
        if (Choice is { } vChoice && m_vEarned is var (vRow, vMission))
            vRow.OrNull()?.ReceiveReward(vMission, m_vCurrSelectItem!.a_iIndex, vChoice.a_iCount);

        CurrentScreen?.DestroyUI(Owner);
    }

    // The request runs on the account, since its success destroys the selector.
    private IEnumerator Request(IEnumerator vCall)
    {
        yield return Account.Start(vCall);
        a_bBackButtonFlag = true;
        Lock(!Account.m_bAPIResultFail);
    }
}
