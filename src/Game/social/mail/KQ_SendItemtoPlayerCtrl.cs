namespace Orvane.Game;

public enum KQ_SendInnerFrame
{
    Setting,
    Select,
}

/// <summary>Sends gold to another player: first to whom, then how much.</summary>
public class KQ_SendItemtoPlayerCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="KQ_SendInnerFrame"/>.</summary>
    [Needed]
    public KQ_SendItemToPlayerInnerFrameBase[] m_vInnerFrame = [];

    [NotContent]
    public KQ_FriendRequestResponse? a_vSendTargetINFO { get; set; }

    public Callback? a_vExitDelegate { get; private set; }

    public void ResetCTRL(Callback? vOnClose)
    {
        a_vExitDelegate = vOnClose;
        DoInnerFrameChange(KQ_SendInnerFrame.Select);
    }

    public void DoInnerFrameChange(KQ_SendInnerFrame eFrame)
    {
        foreach (var (iFrame, vFrame) in m_vInnerFrame.Index())
            vFrame.Owner.SetActive(iFrame == (int)eFrame);
        m_vInnerFrame[(int)eFrame].ResetInnerFrame(this);
    }

    public KQ_SendItemToPlayerInnerFrameBase? GetCurrInnerFrame() =>
        Array.Find(m_vInnerFrame, vFrame => vFrame.Owner.Active);

    public void TryCancel() => GetCurrInnerFrame().OrNull()?.TryCancel();
}

/// <summary>A page of that popup. Its questions are boxes that take Back by themselves.</summary>
public class KQ_SendItemToPlayerInnerFrameBase : KQ_SimpleComp
{
    protected KQ_SendItemtoPlayerCtrl m_vParent = null!;

    public virtual void ResetInnerFrame(KQ_SendItemtoPlayerCtrl vParent) => m_vParent = vParent;

    public void TryCancel() =>
        CurrentScreen?.AskToConfirm(
            Localization.Get("text_key_ui_send_gold_msg_03"),
            CreateEventDelegate(this, nameof(OnCancel))
        );

    public void OnCancel() => ExecDelegate(m_vParent.a_vExitDelegate);
}

/// <summary>The page of receivers: the friends, or one player who was found by name.</summary>
public class KQ_SendGoldToPlayerInnerFrameSelect : KQ_SendItemToPlayerInnerFrameBase
{
    [Needed]
    public ListView m_vGrid = null!;

    [Needed]
    public TextField m_vSearchInput = null!;

    public override void ResetInnerFrame(KQ_SendItemtoPlayerCtrl vParent)
    {
        base.ResetInnerFrame(vParent);
        m_vSearchInput.Text = "";

        // Without friends no answer follows.
        DoEntryList([]);
        TryRequestFriendList();
    }

    public void TryRequestFriendList() =>
        Account.Start(Account.DoAPI_LOAD_SENDGOLD_TARGETS(CreateEventDelegate(this, nameof(DoEntryList))));

    public void TrySearchUser()
    {
        if (Account.NameToSearch(m_vSearchInput.Text, "text_key_ui_send_gold_msg_08") is { } strName)
        {
            Account.Start(
                Account.DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(
                    Account.a_strGameDB,
                    strName,
                    CreateEventDelegate(this, nameof(DoEntryList))
                )
            );
        }
    }

    public void DoEntryList(KQ_FriendRequestResponse[] vTargets)
    {
        m_vGrid.Show(vTargets, (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vTarget) =>
        {
            vRow.ButtonSetting(KQ_FriendMenuType.MENU_SENDGOLD);
            vRow.UpdateInfo(vTarget, CreateEventDelegate(this, nameof(OnSendGoldTartgetResponse), vTarget));
        });
        m_vGrid.Scroll.ResetToStart();
    }

    public void OnSendGoldTartgetResponse(KQ_FriendRequestResponse vTarget)
    {
        m_vParent.a_vSendTargetINFO = vTarget;
        m_vParent.DoInnerFrameChange(KQ_SendInnerFrame.Setting);
    }
}

/// <summary>The page for the amount, and for who pays the fee.</summary>
public class KQ_SendGoldToPlayerInnerFrameSetting : KQ_SendItemToPlayerInnerFrameBase
{
    [Needed]
    public Slider m_vGoldQuantitySlider = null!;

    [Needed]
    public Label m_vAmount = null!;

    [Needed]
    public Label m_vFee = null!;

    [Needed]
    public KQ_FriendItemCtrl m_vTarget = null!;

    /// <summary>On when the receiver pays.</summary>
    [Needed]
    public Toggle m_vCollectFee = null!;

    private int m_iNumberOfStep;
    private int m_iMaxSTEP = 1;

    public int a_iSendGoldQuantity => m_iNumberOfStep * KQ_Mail.GoldStep;

    public long a_iSendFee => KQ_Mail.FeeFor(a_iSendGoldQuantity);

    public bool a_isCollectFee => m_vCollectFee.Value;

    private bool LacksGold => a_iSendGoldQuantity > Account.a_lGold;

    private bool LacksOdin => !a_isCollectFee && a_iSendFee > Account.a_lOdin;

    public override void ResetInnerFrame(KQ_SendItemtoPlayerCtrl vParent)
    {
        base.ResetInnerFrame(vParent);
        m_iMaxSTEP = KQ_Mail.MostGoldSteps;
        m_vGoldQuantitySlider.Value = 0;
        ChangeQuantity(m_vGoldQuantitySlider);
        ResetTartgetInfo();
    }

    public void ResetTartgetInfo()
    {
        m_vTarget.ButtonSetting(KQ_FriendMenuType.MENU_COUNT);
        m_vTarget.UpdateInfo(m_vParent.a_vSendTargetINFO ?? new(), null);
    }

    public void DoRevert() => m_vParent.DoInnerFrameChange(KQ_SendInnerFrame.Select);

    public void IncreaseQuantity(Slider vSlider) => vSlider.Value = (m_iNumberOfStep + 1f) / m_iMaxSTEP;

    public void DecreaseQuantity(Slider vSlider) => vSlider.Value = (m_iNumberOfStep - 1f) / m_iMaxSTEP;

    public void ChangeQuantity(Slider vSlider)
    {
        m_iNumberOfStep = (int)(1 + (m_iMaxSTEP - 1) * vSlider.Value);
        vSlider.Value = (float)m_iNumberOfStep / m_iMaxSTEP;
        SendGoldUpdate();
    }

    public void SendGoldUpdate()
    {
        ShowPrice(m_vAmount, a_iSendGoldQuantity, LacksGold);
        ShowPrice(m_vFee, a_iSendFee, LacksOdin);
    }

    public void TrySend() =>
        CurrentScreen?.AskToConfirm(
            Localization.Format(
                a_isCollectFee ? "text_key_ui_send_gold_msg_02" : "text_key_ui_send_gold_msg_01",
                ColourTags.Escape(m_vTarget.a_strFriendName),
                a_iSendGoldQuantity,
                a_iSendFee
            ),
            CreateEventDelegate(this, nameof(OnSend))
        );

    public void OnSend()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        if (LacksGold)
        {
            vScreen.AskToConfirm(Localization.Get("text_key_ui_gold_shortage"), null);
        }
        else if (LacksOdin)
        {
            vScreen.OfferOdin();
        }
        else
        {
            vScreen.StartWithInputLocked(
                Account.DoAPI_SEND_GOLD(
                    a_isCollectFee ? KQ_MailType.Exchange_FeeCollect : KQ_MailType.Exchange_FeePayment,
                    Localization.Get("text_key_ui_send_gold_basic_msg"),
                    m_vTarget.a_lFriendID,
                    "",
                    "",
                    (int)KQ_ResourceType.gold,
                    0,
                    a_iSendGoldQuantity,
                    0,
                    CreateEventDelegate(this, nameof(OnSent))
                )
            );
        }
    }

    private void OnSent()
    {
        Sounds.Play("ui_coin");
        OnCancel();
        CurrentScreen?.SimpleMessageBox(
            Localization.Format("text_key_mail_gold_sent", ColourTags.Escape(m_vTarget.a_strFriendName))
        );
    }
}
