namespace Orvane.Game;

/// <summary>How many cards are shown.</summary>
public enum KQ_ShopResultItemType : byte
{
    /// <summary>A single large card.</summary>
    One = 0,

    /// <summary>Up to ten small cards.</summary>
    Ten = 1,
    Count = 2,
    None = 255,
}

/// <summary>From where the player has got the items on the cards.</summary>
public enum KQ_RewardType
{
    Shop,
    Mission,
    Raid,
    Mail,
    Count,
}

public enum KQ_CardCurrentState
{
    /// <summary>The cards are flying in.</summary>
    ing,

    /// <summary>All cards have arrived, and the player can turn them.</summary>
    arrive,

    /// <summary>At least one card has been turned.</summary>
    open,
}

/// <summary>
/// Popup that shows what the player has got on cards, which the player turns. The items are in the inventory already,
/// so nothing is lost if the popup closes early.
/// </summary>
public partial class KQ_ShopResultItemCtrl : KQ_Component
{
    /// <summary>The background. It is hidden in the shop, which shows the cards on its own background.</summary>
    public SceneObject? m_vBackGround;

    /// <summary>Parents of the cards. The index is a <see cref="KQ_ShopResultItemType"/>.</summary>
    public SceneObject?[]? m_vResultCardType;

    /// <summary>The cards: [0] to [9] small ones, [10] the large one.</summary>
    [Needed]
    public RewardCard[] m_vCards = [];

    public SceneObject? m_vAllOpenButton;
    public SceneObject? m_vCloseButton;
    public Label? m_vOpenButtonText;

    /// <summary>Says how many items have no card, because there are more than ten.</summary>
    public Label? m_vOtherItems;

    /// <summary>Cards of items above this grade have a silver back.</summary>
    public KQ_ItemGradeType m_eNormalGradeType = KQ_ItemGradeType.none;

    /// <summary>Cards of items above this grade have a golden back.</summary>
    public KQ_ItemGradeType m_eRareGradeType = KQ_ItemGradeType.none;

    private const int SmallCardCount = 10;
    private const int LargeCard = 10;
    private const int PlainBack = 0;
    private const int SilverBack = 1;
    private const int GoldenBack = 2;

    /// <summary>Seconds between two cards, when they fly in and when they are turned one after the other.</summary>
    private const float SecondsBetweenCards = 0.07f;

    /// <summary>The cards that are shown.</summary>
    private readonly List<RewardCard> m_vShownCards = [];

    /// <summary>How the player has got the items. The chat mentions it when it announces a rare item.</summary>
    private SHOW_ACTION_TYPE m_eShowOffType = SHOW_ACTION_TYPE.Pick;
    private KQ_RewardType m_eCurrentRewardType = KQ_RewardType.Count;

    /// <summary>Callbacks that run in this order when the popup closes.</summary>
    public List<Callback?> a_vCloseEvents { get; } = [];

    [NotContent]
    public KQ_CardCurrentState a_eCurrentCardState { get; set; }

    /// <summary>For items from a mail: the mailbox, which continues when the popup closes.</summary>
    [NotContent]
    public KQ_LetterBoxCtrl? a_vMailCtrl { get; set; }

    /// <summary>For items from a raid: the items themselves, because they are not in the inventory yet.</summary>
    [NotContent]
    public List<KQ_ItemBase> a_vResultItem { private get; set; } = [];

    /// <summary>Opens the popup on the current screen: with one large card, or up to ten small ones.</summary>
    /// <param name="iCount">Number of items.</param>
    /// <param name="prepare">Runs before the cards are shown. Sets what the source of the items needs, or null.</param>
    public static KQ_ShopResultItemCtrl? Open(
        KQ_RewardType eSource,
        SHOW_ACTION_TYPE eAction,
        int iCount,
        Action<KQ_ShopResultItemCtrl>? prepare = null
    )
    {
        var vPopup = CurrentScreen?.AddPopup<KQ_ShopResultItemCtrl>(KQ_Constant.m_strShopResultItemUI).OrNull();
        if (vPopup == null)
            return null;

        CurrentScreen!.a_vShopResultCTRL = vPopup;
        prepare?.Invoke(vPopup);
        var eType = iCount > 1 ? KQ_ShopResultItemType.Ten : KQ_ShopResultItemType.One;
        vPopup.ResetShopResultItem(eType, eSource, eAction, iCount);
        vPopup.OnHideMenu(true);
        return vPopup;
    }

    /// <summary>Lets the cards fly in.</summary>
    public void ResetShopResultItem(
        KQ_ShopResultItemType eType,
        KQ_RewardType eSource,
        SHOW_ACTION_TYPE eAction,
        int iCount
    )
    {
        m_eCurrentRewardType = eSource;
        m_eShowOffType = eAction;
        bool isSingle = eType == KQ_ShopResultItemType.One;
        m_vResultCardType.ShowOnly((int)eType);
        m_vBackGround.OrNull()?.SetActive(CurrentScreen is not KQ_ShopUI);
        ResetFormatKEY(m_vOpenButtonText, isSingle ? "text_key_ui_open" : "text_key_all_open");
        ShowOnlyButton(vButton: null);

        // The popup can be closed only after a card has arrived, so there is always at least one.
        if (isSingle)
            m_vShownCards.Add(m_vCards[LargeCard]);
        else
            m_vShownCards.AddRange(m_vCards.Take(Math.Clamp(iCount, 1, SmallCardCount)));

        int iOtherItems = iCount - m_vShownCards.Count;
        if (iOtherItems > 0)
            ResetFormatKEY(m_vOtherItems, "text_key_other_items", iOtherItems);

        foreach (var (i, vCard) in m_vShownCards.Index())
        {
            var vItem = FindItem(i);
            var vResource = isSingle ? FindResource() : null;
            bool isLast = i == m_vShownCards.Count - 1;
            vCard.Deal(
                this,
                vItem,
                vResource,
                GetBack(vItem, vResource),
                fDelay: i * SecondsBetweenCards,
                onArrived: isLast ? CreateEventDelegate(this, nameof(OnLastItemTweenFinished)) : null
            );
        }
    }

    public void OnHideMenu(bool bHide) => CurrentScreen?.HideMenu(bHide);

    public void OnLastItemTweenFinished()
    {
        ResetCurrentCardState();
        ShowOnlyButton(m_vAllOpenButton);
    }

    /// <summary>Goes on to the next state, unless the last one has been reached.</summary>
    public void ResetCurrentCardState()
    {
        if (a_eCurrentCardState < KQ_CardCurrentState.open)
            a_eCurrentCardState++;
    }

    /// <summary>Turns a card that the player has clicked, if all cards have arrived.</summary>
    public void PickCard(RewardCard vCard)
    {
        if (a_eCurrentCardState != KQ_CardCurrentState.ing)
            vCard.Turn(fDelay: 0);
    }

    /// <summary>Turns all remaining cards, one shortly after the other.</summary>
    public void OnAllOpenBtnClicked()
    {
        foreach (var (i, vCard) in m_vShownCards.FindAll(vCard => !vCard.IsTurned).Index())
            vCard.Turn(i * SecondsBetweenCards);
    }

    /// <summary>
    /// Called when a card has been turned. The chat announces a rare item, and after the last card the popup can be
    /// closed.
    /// </summary>
    public void OnRotationFinished(RewardCard vCard)
    {
        ResetCurrentCardState();
        if (vCard.Item is { } vItem)
            KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, m_eShowOffType, (int)vItem.a_eGrade, vItem);
        else if (vCard.Resource != null)
            KQ_ShopMGR.a_inst.a_vRandResourceItem.Clear();

        if (m_vShownCards.TrueForAll(vShownCard => vShownCard.IsOpen))
            ShowOnlyButton(m_vCloseButton);
    }

    /// <summary>
    /// Called by the "Close" button and the Escape key. Turns all cards if none has been turned yet, otherwise closes
    /// the popup.
    /// </summary>
    public void CheckShowPopup()
    {
        bool isNoneTurned = a_eCurrentCardState == KQ_CardCurrentState.arrive;
        bool isAnyTurned = a_eCurrentCardState == KQ_CardCurrentState.open;
        if (isNoneTurned)
            OnAllOpenBtnClicked();
        else if (isAnyTurned && !Owner.IsPendingDestroy)
            Close();
    }

    /// <summary>Closes the popup, and continues with what had to wait for it.</summary>
    private void Close()
    {
        CurrentScreen?.a_vShopResultCTRL = null;
        CurrentScreen?.DestroyUI(Owner);
        OnCloseBtnClicked();
        OnMessageBox();
    }

    public void OnCloseBtnClicked()
    {
        OnHideMenu(false);
        ExecDelegates(a_vCloseEvents);
    }

    /// <summary>Called when the popup has closed.</summary>
    public void OnMessageBox()
    {
        switch (m_eCurrentRewardType)
        {
            case KQ_RewardType.Mail:
                // The first call writes the text about what the player has claimed, and the second one shows it.
                KQ_MailMGR.a_inst.ResetGetRewardApiResult();
                a_vMailCtrl.OrNull()?.OnGetMailRewardComplete();
                break;
            case KQ_RewardType.Shop:
                // If a new item is better than the equipped one, this suggests to equip it.
                KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl();
                break;
        }
    }

    /// <summary>Shows one of the two buttons, or none of them.</summary>
    private void ShowOnlyButton(SceneObject? vButton)
    {
        m_vAllOpenButton.OrNull()?.SetActive(vButton == m_vAllOpenButton);
        m_vCloseButton.OrNull()?.SetActive(vButton == m_vCloseButton);
    }

    /// <summary>Returns the index of the card's back, which hints at what is on the card.</summary>
    private int GetBack(KQ_ItemBase? vItem, KQ_RandomResourceItem? vResource)
    {
        if (vItem == null)
            return vResource == null ? PlainBack : SilverBack;
        if (vItem.a_eGrade > m_eRareGradeType)
            return GoldenBack;

        return vItem.a_eGrade > m_eNormalGradeType ? SilverBack : PlainBack;
    }

    /// <summary>Returns the item for a card, or null.</summary>
    private KQ_ItemBase? FindItem(int iCard)
    {
        if (m_eCurrentRewardType == KQ_RewardType.Raid)
            return a_vResultItem.ElementAtOrDefault(iCard);

        bool isFromMail = m_eCurrentRewardType == KQ_RewardType.Mail;
        var vSerials = isFromMail ? KQ_MailMGR.a_inst.a_vResultItemGUID : KQ_ShopMGR.a_inst.a_vPurchaseGearGUID;
        return iCard < vSerials.Count ? Account.GetItem(vSerials[iCard]) : null;
    }

    /// <summary>Returns the resource that the player has drawn instead of an item, or null.</summary>
    private KQ_RandomResourceItem? FindResource()
    {
        bool isResourcePossible = m_eCurrentRewardType is KQ_RewardType.Shop or KQ_RewardType.Mission;

        // If there are items, the resource comes from an earlier reward.
        bool hasItems = KQ_ShopMGR.a_inst.a_vPurchaseGearGUID.Count > 0;
        return isResourcePossible && !hasItems ? KQ_ShopMGR.a_inst.a_vRandResourceItem.FirstOrDefault() : null;
    }
}
