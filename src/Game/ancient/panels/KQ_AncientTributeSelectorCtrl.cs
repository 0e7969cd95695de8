namespace Orvane.Game;

/// <summary>Chooses which of the six tributes to buy. The catalogue lists them in the order of their resource types.</summary>
public class KQ_AncientTributeSelectorCtrl : KQ_SimpleComp
{
    /// <summary>Each is a button too, and shows the amount that is held.</summary>
    public AncientLine[] m_vSlots = [];

    public Colour m_vBaseColor = Colour.White, m_vSelectColor = Colour.White;
    [Needed] public PriceButton m_vOkButton = null!;
    [Needed] public SceneObject m_vNoSelectLabel = null!;
    public float m_fCalcTime = 0.25f;

    private List<KQ_ShopData> m_vShopData = [];
    private KQ_ShopData? m_vChoice;
    private Routine? m_vCounting;

    /// <summary>False while a purchase runs.</summary>
    [NotContent] public bool a_bBackButtonFlag { get; private set; } = true;

    public void ResetCTRL(int iShopID, KQ_ShopTabType eTabType)
    {
        m_vShopData =
        [
            .. (KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTabType) ?? []).Select(vEntry => vEntry.a_vShopData).Where(vRow =>
                vRow.a_iUseClientGroup == iShopID
                    && vRow.a_eGoodsType is >= KQ_ShopGoodsType.ancient_bless and <= KQ_ShopGoodsType.ancient_crystal),
        ];
        if (m_vShopData.Count == 0)
            DoPurchaseCancel();
        else
            Pick(-1);
    }

    public void OnSelect(KQ_IndexCtrl vIndex)
    {
        if (a_bBackButtonFlag && m_vShopData[vIndex.a_iIndex] != m_vChoice)
            Pick(vIndex.a_iIndex);
    }

    public void OnOK()
    {
        if (m_vChoice?.a_eTabType is KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost)
            Ask("text_key_shop_purchase_check", nameof(DoPurchase));
        else if (m_vChoice?.a_eTabType == KQ_ShopTabType.archive_mail)
            Ask("text_key_ui_Tribute_rec", nameof(DoSelect));
    }

    /// <summary>The service has no call that grants a mailed choice of tribute, so the catalogue must not offer one.</summary>
    public void DoSelect()
    {
    }

    public void DoPurchaseCancel()
    {
        if (a_bBackButtonFlag)
            Screen?.DestroyUI(Owner);
    }

    private void Ask(string strKEY, string strOperation) => Screen?.MessageBox(
        KQ_MBType.TwoButton, Localization.Get(strKEY), [m_strOkKEY, "text_key_ui_cancel"],
        [[CreateEventDelegate(this, strOperation)], [CreateEventDelegate(this, nameof(DoPurchaseCancel))]]);

    private void Pick(int iPicked)
    {
        m_vCounting?.Stop();
        m_vChoice = m_vShopData.ElementAtOrDefault(iPicked);
        foreach (var (i, vSlot) in m_vSlots.Index())
        {
            var eType = KQ_ResourceType.ancient_bless + i;
            vSlot.Owner.SetActive(i < m_vShopData.Count);
            vSlot.Owner.Get<Button>()!.Chosen = i == iPicked;
            vSlot.Show(KQ_ResourceData.GetIconKeyData(eType), KQ_ResourceData.GetNameKeyData(eType), i == iPicked);
            ResetTributeValueText(i);
        }

        m_vNoSelectLabel.SetActive(m_vChoice == null);
        m_vOkButton.Owner.SetActive(m_vChoice != null);
        if (m_vChoice == null)
            return;

        m_vOkButton.Show(m_vChoice.a_iPriceValue);
        SetTributeValueText(iPicked);
    }

    private void ResetTributeValueText(int iSlot)
    {
        ResetWealth(m_vSlots[iSlot].m_vValue, Account.GetResources(KQ_ResourceType.ancient_bless + iSlot));
        m_vSlots[iSlot].m_vValue.Colour = m_vBaseColor;
    }

    /// <summary>Counts up to what the player would hold after the purchase.</summary>
    private void SetTributeValueText(int iSlot)
    {
        long lHeld = Account.GetResources(KQ_ResourceType.ancient_bless + iSlot);
        long lAfter = lHeld + m_vShopData[iSlot].a_iCount + m_vShopData[iSlot].a_iBonusCount;
        var vLabel = m_vSlots[iSlot].m_vValue;
        vLabel.Colour = m_vSelectColor;
        if (Screen != null)
            m_vCounting = Start(Screen.OnRealtimeChangeLabelValue(vLabel, "text_key_ui_format_wealth", lHeld, lAfter, m_fCalcTime));
    }

    private void DoPurchase() => Start(Purchase(m_vChoice!.a_iID));

    // The request runs on the account, since its success destroys the selector.
    private IEnumerator Purchase(int iShopID)
    {
        KQ_ShopItemCtrl.m_iClickedShopID = iShopID;
        (a_bBackButtonFlag, m_vOkButton.m_vButton.Usable) = (false, false);
        yield return Account.Start(Account.DoAPI_SHOP_PURCHASE(iShopID, CreateEventDelegate(this, nameof(OnCloseTimeStart))));
        (a_bBackButtonFlag, m_vOkButton.m_vButton.Usable) = (true, true);
    }

    private void OnCloseTimeStart()
    {
        a_bBackButtonFlag = true;
        DoPurchaseCancel();
    }
}
