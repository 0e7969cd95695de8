namespace Orvane.Game;

/// <summary>
/// Chooses which of the six tributes to buy. The catalogue lists them in the order of their resource types.
/// </summary>
public class KQ_AncientTributeSelectorCtrl : KQ_SimpleComp
{
    /// <summary>Each is a button too, and shows the amount that is held.</summary>
    public AncientLine[] m_vSlots = [];

    public Colour m_vBaseColor = Colour.White,
        m_vSelectColor = Colour.White;

    [Needed]
    public PriceButton m_vOkButton = null!;

    [Needed]
    public SceneObject m_vNoSelectLabel = null!;
    public float m_fCalcTime = 0.25f;

    private const int NothingPicked = 100;

    private List<KQ_ShopData> m_vShopData = [];
    private int m_iCurrentIndex = NothingPicked;
    private bool m_bBackButtonFlag = true;
    private Coroutine? m_vCounting;

    /// <summary>False while a purchase runs.</summary>
    public bool a_bBackButtonFlag => m_bBackButtonFlag;

    private KQ_ShopData? Picked => m_vShopData.ElementAtOrDefault(m_iCurrentIndex);

    public void ResetCTRL(int iShopID, KQ_ShopTabType eTabType)
    {
        m_vShopData =
        [
            .. (KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTabType) ?? [])
                .Select(vEntry => vEntry.a_vShopData)
                .Where(vRow =>
                    vRow.a_iUseClientGroup == iShopID
                    && vRow.a_eGoodsType is >= KQ_ShopGoodsType.ancient_bless and <= KQ_ShopGoodsType.ancient_crystal
                ),
        ];
        if (m_vShopData.Count == 0)
        {
            DoPurchaseCancel();
            return;
        }

        initSelectorICON();
        InitTributeCount();
        m_vNoSelectLabel.SetActive(true);
        m_vOkButton.Owner.SetActive(false);
    }

    public void OnSelect(KQ_IndexCtrl vIndex)
    {
        if (!m_bBackButtonFlag || vIndex.a_iIndex == m_iCurrentIndex)
            return;

        if (Picked != null)
            ResetTributeValueText(m_iCurrentIndex);

        m_iCurrentIndex = vIndex.a_iIndex;
        SetTributeValueText(m_iCurrentIndex);
        m_vNoSelectLabel.SetActive(false);
        m_vOkButton.Owner.SetActive(true);
        m_vOkButton.Show(Picked!.a_iPriceValue);
    }

    public void OnOK()
    {
        if (Picked is { a_eTabType: KQ_ShopTabType.upgrade_stone or KQ_ShopTabType.boost } vChoice)
            Ask(KQ_ShopItemCtrl.Question(vChoice), nameof(DoPurchase));
        else if (Picked?.a_eTabType == KQ_ShopTabType.archive_mail)
            Ask(Localization.Get("text_key_ui_Tribute_rec"), nameof(DoSelect));
    }

    /// <summary>
    /// The service has no call that grants a mailed choice of tribute, so the catalogue must not offer one.
    /// </summary>
    public void DoSelect() { }

    public void DoPurchaseCancel()
    {
        if (m_bBackButtonFlag)
            CurrentScreen?.DestroyUI(Owner);
    }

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

    private void initSelectorICON()
    {
        foreach (var (i, vSlot) in m_vSlots.Index())
        {
            var eType = KQ_ResourceType.ancient_bless + i;
            vSlot.Owner.SetActive(i < m_vShopData.Count);
            vSlot.Show(KQ_ResourceData.GetIconKeyData(eType), KQ_ResourceData.GetNameKeyData(eType), false);
        }
    }

    private void InitTributeCount()
    {
        for (int i = 0; i < m_vSlots.Length; i++)
            ResetTributeValueText(i);
    }

    private void ResetTributeValueText(int iSlot)
    {
        m_vCounting?.Stop();
        Mark(iSlot, false, m_vBaseColor);
        ResetWealth(m_vSlots[iSlot].m_vValue, Account.GetResources(KQ_ResourceType.ancient_bless + iSlot));
    }

    /// <summary>Counts up to what the player would hold after the purchase.</summary>
    private void SetTributeValueText(int iSlot)
    {
        Mark(iSlot, true, m_vSelectColor);
        long lHeld = Account.GetResources(KQ_ResourceType.ancient_bless + iSlot);
        long lAfter = lHeld + m_vShopData[iSlot].a_iCount + m_vShopData[iSlot].a_iBonusCount;
        if (CurrentScreen != null)
        {
            m_vCounting = Start(
                CurrentScreen.OnRealtimeChangeLabelValue(
                    m_vSlots[iSlot].m_vValue,
                    "text_key_ui_format_wealth",
                    lHeld,
                    lAfter,
                    m_fCalcTime
                )
            );
        }
    }

    private void Mark(int iSlot, bool bPicked, Colour vColour)
    {
        var vSlot = m_vSlots[iSlot];
        vSlot.Owner.Get<Button>()!.Chosen = bPicked;
        vSlot.m_vMark.SetActive(bPicked);
        vSlot.m_vValue.Colour = vColour;
    }

    private void DoPurchase() => Start(Purchase(Picked!.a_iID));

    // The request runs on the account, since its success destroys the selector.
    private IEnumerator Purchase(int iShopID)
    {
        KQ_ShopItemCtrl.m_iClickedShopID = iShopID;
        (m_bBackButtonFlag, m_vOkButton.m_vButton.Usable) = (false, false);
        yield return Account.Start(
            Account.DoAPI_SHOP_PURCHASE(iShopID, CreateEventDelegate(this, nameof(OnCloseTimeStart)))
        );
        (m_bBackButtonFlag, m_vOkButton.m_vButton.Usable) = (true, true);
    }

    private void OnCloseTimeStart()
    {
        m_bBackButtonFlag = true;
        DoPurchaseCancel();
    }
}
