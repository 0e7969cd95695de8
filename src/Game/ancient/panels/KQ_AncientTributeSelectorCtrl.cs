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

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private static KQ_UIBase? Screen => KQ_UIBase.a_vCurrentUI.OrNone();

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
        if (m_vChoice?.a_eTabType is not (KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost))
            return;

        Screen?.MessageBox(
            KQ_MBType.TwoButton, Localization.Get("text_key_shop_purchase_check"), [m_strOkKEY, "text_key_ui_cancel"],
            [[CreateEventDelegate(this, nameof(DoPurchase))], [CreateEventDelegate(this, nameof(DoPurchaseCancel))]]);
    }

    public void DoPurchaseCancel()
    {
        if (a_bBackButtonFlag)
            Screen?.DestroyUI(Owner);
    }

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
            ResetWealth(vSlot.m_vValue, Account.GetResources(eType));
            vSlot.m_vValue.Colour = i == iPicked ? m_vSelectColor : m_vBaseColor;
        }

        m_vNoSelectLabel.SetActive(m_vChoice == null);
        m_vOkButton.Owner.SetActive(m_vChoice != null);
        if (m_vChoice == null || Screen == null)
            return;

        long lHeld = Account.GetResources(KQ_ResourceType.ancient_bless + iPicked);
        m_vOkButton.Show(m_vChoice.a_iPriceValue);
        m_vCounting = Start(Screen.OnRealtimeChangeLabelValue(
            m_vSlots[iPicked].m_vValue, "text_key_ui_format_wealth", lHeld, lHeld + m_vChoice.a_iCount + m_vChoice.a_iBonusCount,
                m_fCalcTime));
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
