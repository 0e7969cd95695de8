using static Orvane.Game.KQ_LetterBoxCtrl.eLetterTabType;

namespace Orvane.Game;

/// <summary>The popup with the player's mail, which is sorted into tabs by what it contains.</summary>
public class KQ_LetterBoxCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Number of mails that the mailbox shows. Further mail appears when some has been collected.</summary>
    public const int m_iLetterMaxCount = 300;

    private const int MaxGiftsInOneLine = 2;

    [Needed]
    public Label m_LetterCountLabel = null!;

    [Needed]
    public Button m_vAllGetButton = null!;

    [Needed]
    public ListView m_vGrid = null!;

    /// <summary>Tabs of the mailbox. The index is an <see cref="eLetterTabType"/>.</summary>
    [Needed]
    public LetterTab[] m_vTabs = [];

    private eLetterTabType m_eTabType = Letter_TabEnd;

    // Value of KQ_MailMGR.a_iArrivals when the mail was loaded.
    private int m_iLoadedArrivals;

    public enum eLetterTabType
    {
        Letter_TabBegin = 0,
        Letter_Present = 0,
        Letter_Mineral = 1,
        Letter_Tickets = 2,
        Letter_Coupon = 3,
        Letter_Summons = 4,
        Letter_Exchange = 5,
        Letter_TabEnd = 6,
    }

    private static KQ_MailMGR Mails => KQ_MailMGR.a_inst;

    private static ILookup<eLetterTabType, KQ_Mail> MailByTab => Mails.a_vMail.Take(m_iLetterMaxCount).ToLookup(TabFor);

    /// <summary>
    /// Returns the tab in which a mail is listed. <see cref="Letter_TabEnd"/> means that no tab lists the mail.
    /// </summary>
    public static eLetterTabType TabFor(KQ_Mail vMail)
    {
        // This mail contains goods of the shop, such as a box from which items are drawn ("summoned").
        if (vMail.a_iShopID > 0)
            return Letter_Summons;

        var bIsGoldFromPlayer =
            vMail.a_eMailType
            is KQ_MailType.Exchange_FeeCollect
                or KQ_MailType.Exchange_FeePayment
                or KQ_MailType.Exchange_Return_FeeCollect
                or KQ_MailType.Exchange_Return_FeePayment;
        if (bIsGoldFromPlayer)
            return Letter_Exchange;

        return vMail.GetResourceData()?.a_eKind switch
        {
            KQ_ResourceKind.wealth or KQ_ResourceKind.mineral or KQ_ResourceKind.etc or KQ_ResourceKind.ancientforce =>
                Letter_Present,
            KQ_ResourceKind.boost => Letter_Coupon,
            KQ_ResourceKind.key => Letter_Tickets,
            _ => Letter_TabEnd,
        };
    }

    public virtual void Initialize() => SelectTab(m_vTabs[(int)Letter_Present].m_Tab.Owner);

    /// <summary>Selects a tab and shows its mail from the start.</summary>
    public virtual void SelectTab(SceneObject vTab)
    {
        for (var eTab = Letter_TabBegin; eTab < Letter_TabEnd; eTab++)
        {
            var bIsSelected = m_vTabs[(int)eTab].m_Tab.Owner == vTab;
            TabSelect(eTab, bIsSelected);
        }

        InitGrid();
        m_vGrid.Scroll.ResetToStart();
    }

    /// <summary>
    /// Marks a tab as selected or not. The button that collects all mail is hidden on tabs whose mail needs a decision.
    /// </summary>
    public void TabSelect(eLetterTabType eTab, bool bSelect)
    {
        m_vTabs[(int)eTab].m_Tab.Chosen = bSelect;
        if (!bSelect)
            return;

        m_eTabType = eTab;
        m_vAllGetButton.Owner.SetActive(eTab is not (Letter_Summons or Letter_Exchange));
    }

    /// <summary>Shows or hides the mark on a tab that has mail.</summary>
    public void NewLetter(eLetterTabType eTab, bool bShow) => m_vTabs[(int)eTab].m_NewMark.SetActive(bShow);

    /// <summary>Lists the mail of the selected tab, and marks all tabs that have mail.</summary>
    public void InitGrid()
    {
        var vMailByTab = MailByTab;
        for (var eTab = Letter_TabBegin; eTab < Letter_TabEnd; eTab++)
            NewLetter(eTab, bShow: vMailByTab.Contains(eTab));

        m_vGrid.Show(vMailByTab[m_eTabType], (KQ_LetterBoxListItemCtrl vRow, KQ_Mail vMail) =>
            vRow.ResetItem(vMail, this)
        );
        m_vAllGetButton.Usable = m_vGrid.Count > 0;
        ResetLetterCount(Mails.a_vMail.Count);
    }

    public virtual void ResetLetterCount(int iCount) =>
        ResetFormatKEY(m_LetterCountLabel, "text_key_ui_format_val_per_val", iCount, m_iLetterMaxCount);

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Mails.a_iArrivals);
        foreach (var vMail in Mails.a_vMail)
        {
            hash.Add(vMail.a_lGUID);
            hash.Add(vMail.a_iCount);
        }
    }

    /// <summary>Lists the mail again, and loads it if new mail has arrived.</summary>
    public void Redraw()
    {
        InitGrid();
        if (m_iLoadedArrivals == Mails.a_iArrivals)
            return;

        m_iLoadedArrivals = Mails.a_iArrivals;
        Account.Start(Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_LOAD_MAIL, vWaitUI: null));
    }

    /// <summary>Collects all mail of the selected tab.</summary>
    public void GetAllMailReward()
    {
        Mails.Select(MailByTab[m_eTabType]);
        Collect(null);
    }

    /// <summary>Collects the mail that is selected in <see cref="KQ_MailMGR"/>.</summary>
    public void Collect(Callback? onFinish) =>
        CurrentScreen.OrNull()?.StartWithInputLocked(Account.DoAPI_MAIL_GETREWARD(this, onFinish));

    /// <summary>Shows what the collected mail contained, and lists the remaining mail.</summary>
    public void OnGetMailRewardComplete()
    {
        var vGifts = Mails.a_strResultMSG.Trim().Split('\n');
        var strGifts = string.Join(vGifts.Length <= MaxGiftsInOneLine ? ", " : "\n", vGifts);
        var strRewards = $"{strGifts}\n\n{Mails.a_strRefusal}".Trim();
        var strText = Localization.Format("text_key_mail_received", strRewards);
        CurrentScreen.OrNull()?.ShowGainMessage(strText, bLong: strRewards.Contains('\n'));
        Sounds.Play("ui_coin");
        InitGrid();
    }

    /// <summary>Opens the popup that sends gold to another player, in place of the mailbox.</summary>
    public void OnSendGold(KQ_GameObjCtrl vHolder)
    {
        vHolder.Disable();
        CurrentScreen.OrNull()?.OpenSendGoldCTRL(CreateEventDelegate(this, nameof(OnCloseSendGoldCTRL), vHolder));
    }

    /// <summary>Closes the popup that sends gold, and shows the mailbox again.</summary>
    public void OnCloseSendGoldCTRL(KQ_GameObjCtrl vHolder)
    {
        CurrentScreen.OrNull()?.CloseSendGoldCTRL();
        vHolder.Enable();
    }

    /// <summary>Shows the mailbox again after the player has decided about gold from another player.</summary>
    /// <param name="lMailID">The mail whose gold was accepted or returned. 0 if the player has cancelled.</param>
    public void DoRecevieGoldInfoPopupClose(long lMailID)
    {
        Owner.SetActive(true);
        Mails.DeleteMail(lMailID);
        InitGrid();
    }

    /// <summary>Closes the mailbox. Popups above it handle the Escape key before it does.</summary>
    public void CloseLetterbox() => CurrentScreen.OrNull()?.OnCloseLetterBox();

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iLoadedArrivals = Mails.a_iArrivals;
        Initialize();
    }

    [LayoutRecord]
    public sealed class LetterTab
    {
        public Button m_Tab = null!;

        /// <summary>Shown while the tab has mail.</summary>
        public SceneObject m_NewMark = null!;
    }
}

/// <summary>Hint at the mail button that there are rewards for a new level. It closes by itself.</summary>
public class KQ_MailPreviewMsgCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vMSG = null!;

    [Needed]
    public KQ_TimerCtrl m_vTimer = null!;

    /// <summary>Shows the hint about new mail for some seconds. It also makes an open mailbox load this mail.</summary>
    /// <param name="iMessageType">
    /// A <see cref="KQ_MailPreviewMsgType"/>. If there is nothing to tell, the hint closes.
    /// </param>
    /// <param name="iSeconds">Time until the hint closes.</param>
    public void ResetCTRL(int iMessageType, int iSeconds)
    {
        var eMessage = (KQ_MailPreviewMsgType)iMessageType;
        if (eMessage == KQ_MailPreviewMsgType.None)
        {
            Owner.DestroyNow();
            return;
        }

        var strKEY = eMessage switch
        {
            KQ_MailPreviewMsgType.Event => "text_key_ui_mail_preview_msg_02",
            KQ_MailPreviewMsgType.Package => "text_key_ui_mail_preview_msg_01",
            _ => "text_key_ui_mail_preview_msg_03",
        };
        ResetFormatKEY(m_vMSG, strKEY);
        m_vTimer.a_vTimer.m_fTime = iSeconds;
        m_vTimer.ResetTimer();

        // The account remembers which hint it has to show. This one has been shown.
        Account.a_iLevelupMail = (int)KQ_MailPreviewMsgType.None;
        KQ_MailMGR.a_inst.a_bNewMail = true;
    }
}
