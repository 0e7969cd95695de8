namespace Orvane.Game;

/// <summary>The layouts of the cards.</summary>
public enum KQ_ShopResultItemType : byte
{
    One = 0,
    Ten = 1,
    Count = 2,
    None = 255,
}

/// <summary>Where the items on the cards come from.</summary>
public enum KQ_RewardType
{
    Shop,
    Mission,
    Raid,
    Mail,
    Count,
}

/// <summary>Cards are still arriving, lie ready, or the first has been turned.</summary>
public enum KQ_CardCurrentState
{
    ing,
    arrive,
    open,
}

/// <summary>
/// Deals received items as cards that the player turns. They are the player's already: this only shows them.
/// </summary>
public partial class KQ_ShopResultItemCtrl : KQ_Component
{
    /// <summary>Hidden in the shop, which has a stage of its own for the cards.</summary>
    public SceneObject? m_vBackGround;

    /// <summary>By <see cref="KQ_ShopResultItemType"/>.</summary>
    public SceneObject?[]? m_vResultCardType;

    /// <summary>The ten cards, and then the single one.</summary>
    [Needed]
    public RewardCard[] m_vCards = [];

    public SceneObject? m_vAllOpenButton;
    public SceneObject? m_vCloseButton;
    public Label? m_vOpenButtonText;

    /// <summary>A grade above this one has the second back.</summary>
    public KQ_ItemGradeType m_eNormalGradeType = KQ_ItemGradeType.none;

    /// <summary>A grade above this one has the third back.</summary>
    public KQ_ItemGradeType m_eRareGradeType = KQ_ItemGradeType.none;

    private const int m_iSingleCard = 10;
    private const float m_fDealInterval = 0.07f;
    private const float m_fSecondsToSee = 0.6f;

    private readonly List<RewardCard> m_vDealt = [];
    private SHOW_ACTION_TYPE m_eShowOffType = SHOW_ACTION_TYPE.Pick;
    private KQ_RewardType m_eCurrentRewardType = KQ_RewardType.Count;

    /// <summary>Run in order when the cards are put away.</summary>
    public List<Callback?> a_vCloseEvents { get; } = [];

    [NotContent]
    public KQ_CardCurrentState a_eCurrentCardState { get; set; }

    /// <summary>The mailbox that the items were collected from.</summary>
    [NotContent]
    public KQ_LetterBoxCtrl? a_vMailCtrl { get; set; }

    /// <summary>The items of a dungeon, which have no serials yet.</summary>
    [NotContent]
    public List<KQ_ItemBase> a_vResultItem { private get; set; } = [];

    /// <summary>Opens the cards on the current screen: one large card, or up to ten small ones.</summary>
    /// <param name="prepare">Hands over what the source needs before the cards are dealt.</param>
    public static KQ_ShopResultItemCtrl? Open(
        KQ_RewardType eSource,
        SHOW_ACTION_TYPE eAction,
        int iCount,
        Action<KQ_ShopResultItemCtrl>? prepare = null
    )
    {
        if (
            CurrentScreen?.AddPopup<KQ_ShopResultItemCtrl>(KQ_Constant.m_strShopResultItemUI).OrNull() is not { } vCards
        )
        {
            return null;
        }

        CurrentScreen!.a_vShopResultCTRL = vCards;
        prepare?.Invoke(vCards);
        vCards.ResetShopResultItem(
            iCount > 1 ? KQ_ShopResultItemType.Ten : KQ_ShopResultItemType.One,
            eSource,
            eAction,
            iCount
        );
        vCards.OnHideMenu(true);
        return vCards;
    }

    public void ResetShopResultItem(
        KQ_ShopResultItemType eType,
        KQ_RewardType eSource,
        SHOW_ACTION_TYPE eAction,
        int iCount
    )
    {
        (m_eCurrentRewardType, m_eShowOffType) = (eSource, eAction);
        var bSingle = eType == KQ_ShopResultItemType.One;
        m_vResultCardType.ShowOnly((int)eType);
        m_vBackGround.OrNull()?.SetActive(CurrentScreen is not KQ_ShopUI);
        ResetFormatKEY(m_vOpenButtonText, bSingle ? "text_key_ui_open" : "text_key_all_open");
        ShowButton(null);

        // Without a card nothing would ever arrive, and the popup could not be closed.
        m_vDealt.AddRange(bSingle ? [m_vCards[m_iSingleCard]] : m_vCards.Take(Math.Clamp(iCount, 1, m_iSingleCard)));
        foreach (var (iIndex, vCard) in m_vDealt.Index())
        {
            var vItem = ItemAt(iIndex);
            var vResource = bSingle ? DrawnResource() : null;
            var iBack =
                vItem == null ? (vResource == null ? 0 : 1)
                : vItem.a_eGrade > m_eRareGradeType ? 2
                : vItem.a_eGrade > m_eNormalGradeType || eSource == KQ_RewardType.Raid ? 1
                : 0;
            var onArrived =
                iIndex == m_vDealt.Count - 1 ? CreateEventDelegate(this, nameof(OnLastItemTweenFinished)) : null;
            vCard.Deal(this, vItem, vResource, iBack, iIndex * m_fDealInterval, onArrived);
        }
    }

    public void OnHideMenu(bool bHide) => CurrentScreen?.HideMenu(bHide);

    public void OnLastItemTweenFinished()
    {
        ResetCurrentCardState();
        ShowButton(m_vAllOpenButton);
    }

    public void ResetCurrentCardState()
    {
        if (a_eCurrentCardState < KQ_CardCurrentState.open)
            a_eCurrentCardState++;
    }

    public void PickCard(RewardCard vCard)
    {
        if (a_eCurrentCardState != KQ_CardCurrentState.ing)
            vCard.Turn(0);
    }

    public void OnAllOpenBtnClicked()
    {
        foreach (var (iIndex, vCard) in m_vDealt.FindAll(vCard => !vCard.IsTurned).Index())
            vCard.Turn(iIndex * m_fDealInterval);
    }

    public void OnRotationFinished(RewardCard vCard)
    {
        ResetCurrentCardState();
        if (vCard.Item is { } vItem)
            KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, m_eShowOffType, (int)vItem.a_eGrade, vItem);
        else if (vCard.Resource != null)
            KQ_ShopMGR.a_inst.a_vRandResourceItem.Clear();

        if (m_vDealt.TrueForAll(vDealt => vDealt.IsOpen))
            Start(LetGo());
    }

    /// <summary>
    /// For Back and the close button: turns the cards if none has been turned yet, and otherwise closes.
    /// </summary>
    public void CheckShowPopup()
    {
        if (a_eCurrentCardState == KQ_CardCurrentState.arrive)
        {
            OnAllOpenBtnClicked();
        }
        else if (a_eCurrentCardState == KQ_CardCurrentState.open && !Owner.IsPendingDestroy)
        {
            CurrentScreen?.a_vShopResultCTRL = null;
            CurrentScreen?.DestroyUI(Owner);
            OnCloseBtnClicked();
            OnMessageBox();
        }
    }

    public void OnCloseBtnClicked()
    {
        OnHideMenu(false);
        ExecDelegates(a_vCloseEvents);
    }

    /// <summary>What follows the cards.</summary>
    public void OnMessageBox()
    {
        switch (m_eCurrentRewardType)
        {
            case KQ_RewardType.Mail:
                KQ_MailMGR.a_inst.ResetGetRewardApiResult();
                a_vMailCtrl.OrNull()?.OnGetMailRewardComplete();
                break;
            case KQ_RewardType.Shop:
                KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
                break;
        }
    }

    /// <summary>Whoever hurries on is to see what he has drawn before he puts it away.</summary>
    private IEnumerator LetGo()
    {
        yield return Wait.Seconds(m_fSecondsToSee);
        ShowButton(m_vCloseButton);
    }

    private void ShowButton(SceneObject? vButton)
    {
        m_vAllOpenButton.OrNull()?.SetActive(vButton == m_vAllOpenButton);
        m_vCloseButton.OrNull()?.SetActive(vButton == m_vCloseButton);
    }

    private KQ_ItemBase? ItemAt(int iIndex)
    {
        if (m_eCurrentRewardType == KQ_RewardType.Raid)
            return a_vResultItem.ElementAtOrDefault(iIndex);

        var vSerials =
            m_eCurrentRewardType == KQ_RewardType.Mail
                ? KQ_MailMGR.a_inst.a_vResultItemGUID
                : KQ_ShopMGR.a_inst.a_vPurchaseGearGUID;
        return iIndex < vSerials.Count ? Account.GetItem(vSerials[iIndex]) : null;
    }

    // One may be left over from an earlier reward, and must not take the place of an item.
    private KQ_RandomResourceItem? DrawnResource() =>
        m_eCurrentRewardType is KQ_RewardType.Shop or KQ_RewardType.Mission
        && KQ_ShopMGR.a_inst.a_vPurchaseGearGUID.Count == 0
            ? KQ_ShopMGR.a_inst.a_vRandResourceItem.FirstOrDefault()
            : null;
}
