using static Orvane.Game.KQ_LetterBoxCtrl.eLetterTabType;

namespace Orvane.Game;

/// <summary>The mailbox, sorted into tabs.</summary>
public class KQ_LetterBoxCtrl : KQ_SimpleComp, ILiveView
{
    public const int m_iLetterMaxCount = 300;

    [Needed]
    public Label m_LetterCountLabel = null!;

    [Needed]
    public Button m_vAllGetButton = null!;

    [Needed]
    public ListView m_vGrid = null!;

    /// <summary>By <see cref="eLetterTabType"/>.</summary>
    [Needed]
    public LetterTab[] m_vTabs = [];

    private eLetterTabType m_eTabType = Letter_TabEnd;
    private int m_iArrivals;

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

    private static ILookup<eLetterTabType, KQ_Mail> ByTab => Mails.a_vMail.Take(m_iLetterMaxCount).ToLookup(TabOf);

    public static eLetterTabType TabOf(KQ_Mail vMail) =>
        vMail.a_iShopID > 0 ? Letter_Summons
        : vMail.a_eMailType is >= KQ_MailType.Exchange_FeeCollect and <= KQ_MailType.Exchange_Return_FeePayment
            ? Letter_Exchange
        : vMail.GetResourceData()?.a_eKind switch
        {
            KQ_ResourceKind.wealth or KQ_ResourceKind.mineral or KQ_ResourceKind.etc or KQ_ResourceKind.ancientforce =>
                Letter_Present,
            KQ_ResourceKind.boost => Letter_Coupon,
            KQ_ResourceKind.key => Letter_Tickets,
            _ => Letter_TabEnd,
        };

    public virtual void Initialize() => SelectTab(m_vTabs[(int)Letter_Present].m_Tab.Owner);

    public virtual void SelectTab(SceneObject vTab)
    {
        for (var eTab = Letter_TabBegin; eTab < Letter_TabEnd; eTab++)
            TabSelect(eTab, m_vTabs[(int)eTab].m_Tab.Owner == vTab);
        InitGrid();
        m_vGrid.Scroll.ResetToStart();
    }

    public void TabSelect(eLetterTabType eTab, bool bSelect)
    {
        m_vTabs[(int)eTab].m_Tab.Chosen = bSelect;
        if (!bSelect)
            return;
        m_eTabType = eTab;
        m_vAllGetButton.Owner.SetActive(eTab is not (Letter_Summons or Letter_Exchange));
    }

    public void NewLetter(eLetterTabType eTab, bool bShow) => m_vTabs[(int)eTab].m_NewMark.SetActive(bShow);

    public void InitGrid()
    {
        var vByTab = ByTab;
        for (var eTab = Letter_TabBegin; eTab < Letter_TabEnd; eTab++)
            NewLetter(eTab, vByTab.Contains(eTab));
        m_vGrid.Show(vByTab[m_eTabType], (KQ_LetterBoxListItemCtrl vRow, KQ_Mail vMail) => vRow.ResetItem(vMail, this));
        m_vAllGetButton.Usable = m_vGrid.Count > 0;
        ResetLetterCount(Mails.a_vMail.Count);
    }

    public virtual void ResetLetterCount(int iCount) =>
        ResetFormatKEY(m_LetterCountLabel, "text_key_ui_format_val_per_val", iCount, m_iLetterMaxCount);

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Mails.a_iArrivals);
        foreach (var vMail in Mails.a_vMail)
            hash.Add(vMail.a_lGUID);
    }

    public void Redraw()
    {
        InitGrid();
        if (m_iArrivals == Mails.a_iArrivals)
            return;

        m_iArrivals = Mails.a_iArrivals;
        Account.Start(Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_LOAD_MAIL, null));
    }

    public void GetAllMailReward()
    {
        Mails.Select(ByTab[m_eTabType]);
        Collect(null);
    }

    /// <summary>Collects the mail manager's selection.</summary>
    public void Collect(Callback? onFinish) =>
        CurrentScreen.OrNull()?.StartWithInputLocked(Account.DoAPI_MAIL_GETREWARD(this, onFinish));

    /// <summary>Tells what a collection has brought, and shows the list anew.</summary>
    public void OnGetMailRewardComplete()
    {
        var strText = $"{Mails.a_strResultMSG}\n\n{Mails.a_strRefusal}".Trim();
        CurrentScreen
            .OrNull()
            ?.ShowGainMessage(Localization.Format("text_key_mail_received", strText), bLong: strText.Contains('\n'));
        Sounds.Play("ui_coin");
        InitGrid();
    }

    public void OnSendGold(KQ_GameObjCtrl vHolder)
    {
        vHolder.Disable();
        CurrentScreen.OrNull()?.OpenSendGoldCTRL(CreateEventDelegate(this, nameof(OnCloseSendGoldCTRL), vHolder));
    }

    public void OnCloseSendGoldCTRL(KQ_GameObjCtrl vHolder)
    {
        CurrentScreen.OrNull()?.CloseSendGoldCTRL();
        vHolder.Enable();
    }

    /// <param name="lMailID">The mail that was accepted or returned; 0 for none.</param>
    public void DoRecevieGoldInfoPopupClose(long lMailID)
    {
        Owner.SetActive(true);
        Mails.DeleteMail(lMailID);
        InitGrid();
    }

    /// <summary>Whatever lies over the letter box takes Back by itself.</summary>
    public void CloseLetterbox() => CurrentScreen.OrNull()?.OnCloseLetterBox();

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iArrivals = Mails.a_iArrivals;
        Initialize();
    }

    [LayoutRecord]
    public sealed class LetterTab
    {
        public Button m_Tab = null!;

        /// <summary>Shown while the tab lists any mail.</summary>
        public SceneObject m_NewMark = null!;
    }
}

/// <summary>The hint at the mail button that level-up rewards are waiting.</summary>
public class KQ_MailPreviewMsgCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vMSG = null!;

    [Needed]
    public KQ_TimerCtrl m_vTimer = null!;

    public void ResetCTRL(int iLevelupMail, int iSeconds)
    {
        if (iLevelupMail == (int)KQ_MailPreviewMsgType.None)
        {
            Owner.DestroyNow();
            return;
        }

        ResetFormatKEY(
            m_vMSG,
            (KQ_MailPreviewMsgType)iLevelupMail switch
            {
                KQ_MailPreviewMsgType.Event => "text_key_ui_mail_preview_msg_02",
                KQ_MailPreviewMsgType.Package => "text_key_ui_mail_preview_msg_01",
                _ => "text_key_ui_mail_preview_msg_03",
            }
        );
        m_vTimer.a_vTimer.m_fTime = iSeconds;
        m_vTimer.ResetTimer();
        Account.a_iLevelupMail = 0;
        KQ_MailMGR.a_inst.a_bNewMail = true;
    }
}
