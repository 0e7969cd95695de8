namespace Orvane.Game;

/// <summary>Pages of the popup that sends gold: the amount, and the choice of a player.</summary>
public enum KQ_SendInnerFrame
{
    Setting,
    Select,
}

/// <summary>
/// Popup that sends gold to another player. On the first page the player chooses who gets it, on the second how much.
/// </summary>
public class KQ_SendItemtoPlayerCtrl : KQ_SimpleComp
{
    /// <summary>Pages of the popup. The index is a <see cref="KQ_SendInnerFrame"/>.</summary>
    [Needed]
    public KQ_SendItemToPlayerInnerFrameBase[] m_vInnerFrame = [];

    /// <summary>The player who gets the gold.</summary>
    [NotContent]
    public KQ_FriendRequestResponse? a_vSendTargetINFO { get; set; }

    public Callback? a_vExitDelegate { get; private set; }

    public void ResetCTRL(Callback? vOnClose)
    {
        a_vExitDelegate = vOnClose;
        DoInnerFrameChange(KQ_SendInnerFrame.Select);
    }

    /// <summary>Shows a page.</summary>
    public void DoInnerFrameChange(KQ_SendInnerFrame eFrame)
    {
        for (var i = 0; i < m_vInnerFrame.Length; i++)
            m_vInnerFrame[i].Owner.SetActive(i == (int)eFrame);

        m_vInnerFrame[(int)eFrame].ResetInnerFrame(this);
    }

    public KQ_SendItemToPlayerInnerFrameBase? GetCurrInnerFrame() =>
        Array.Find(m_vInnerFrame, vFrame => vFrame.Owner.Active);

    /// <summary>Asks whether to close the popup without sending gold.</summary>
    public void TryCancel() => GetCurrInnerFrame().OrNull()?.TryCancel();
}

/// <summary>A page of the popup that sends gold.</summary>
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

/// <summary>
/// Page on which the player chooses who gets the gold: a friend, or a player whom they search for by name.
/// </summary>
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

        // Empty the list first. If the player has no friends, no reply would do that.
        DoEntryList([]);
        TryRequestFriendList();
    }

    /// <summary>Loads the player's friends.</summary>
    public void TryRequestFriendList() =>
        Account.Start(Account.DoAPI_LOAD_SENDGOLD_TARGETS(CreateEventDelegate(this, nameof(DoEntryList))));

    /// <summary>
    /// Searches for the player whose name is in the text field. NameToSearch returns null, and shows a message, if the
    /// field is empty or contains the player's own name.
    /// </summary>
    public void TrySearchUser()
    {
        var strName = Account.NameToSearch(m_vSearchInput.Text, strEmptyKEY: "text_key_ui_send_gold_msg_08");
        if (strName == null)
            return;

        Account.Start(
            Account.DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(
                Account.a_strGameDB,
                strName,
                CreateEventDelegate(this, nameof(DoEntryList))
            )
        );
    }

    /// <summary>Lists players who can get the gold.</summary>
    public void DoEntryList(KQ_FriendRequestResponse[] vTargets)
    {
        m_vGrid.Show(vTargets, (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vTarget) =>
        {
            vRow.ButtonSetting(KQ_FriendMenuType.MENU_SENDGOLD);
            vRow.UpdateInfo(vTarget, CreateEventDelegate(this, nameof(OnSendGoldTartgetResponse), vTarget));
        });
        m_vGrid.Scroll.ResetToStart();
    }

    /// <summary>Chooses a player and turns to the next page.</summary>
    public void OnSendGoldTartgetResponse(KQ_FriendRequestResponse vTarget)
    {
        m_vParent.a_vSendTargetINFO = vTarget;
        m_vParent.DoInnerFrameChange(KQ_SendInnerFrame.Setting);
    }
}

/// <summary>Page on which the player chooses how much gold to send, and who pays the fee.</summary>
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

    /// <summary>On if the player who gets the gold pays the fee.</summary>
    [Needed]
    public Toggle m_vCollectFee = null!;

    // Chosen and highest amount, as multiples of KQ_Mail.GoldStep.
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
        m_iMaxSTEP = KQ_Mail.MaxGoldSteps;
        m_vGoldQuantitySlider.Value = 0;
        ChangeQuantity(m_vGoldQuantitySlider);
        ResetTartgetInfo();
    }

    /// <summary>Shows the player who gets the gold.</summary>
    public void ResetTartgetInfo()
    {
        m_vTarget.ButtonSetting(KQ_FriendItemCtrl.ChosenPlayer);
        m_vTarget.UpdateInfo(m_vParent.a_vSendTargetINFO ?? new(), vAction: null);
    }

    public void DoRevert() => m_vParent.DoInnerFrameChange(KQ_SendInnerFrame.Select);

    public void IncreaseQuantity(Slider vSlider) => vSlider.Value = (m_iNumberOfStep + 1f) / m_iMaxSTEP;

    public void DecreaseQuantity(Slider vSlider) => vSlider.Value = (m_iNumberOfStep - 1f) / m_iMaxSTEP;

    /// <summary>Reads the amount from the slider, and moves the slider to the nearest step.</summary>
    public void ChangeQuantity(Slider vSlider)
    {
        m_iNumberOfStep = (int)(1 + (m_iMaxSTEP - 1) * vSlider.Value);
        vSlider.Value = (float)m_iNumberOfStep / m_iMaxSTEP;
        SendGoldUpdate();
    }

    /// <summary>Shows amount and fee, in red if the player cannot pay them.</summary>
    public void SendGoldUpdate()
    {
        ShowPrice(m_vAmount, a_iSendGoldQuantity, LacksGold);
        ShowPrice(m_vFee, a_iSendFee, LacksOdin);
    }

    /// <summary>Asks whether to send the gold.</summary>
    public void TrySend()
    {
        var strQuestion = Localization.Format(
            a_isCollectFee ? "text_key_ui_send_gold_msg_02" : "text_key_ui_send_gold_msg_01",
            ColourTags.Escape(m_vTarget.a_strFriendName),
            a_iSendGoldQuantity,
            a_iSendFee
        );
        CurrentScreen?.AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(OnSend)));
    }

    /// <summary>Sends the gold, if the player can pay it and the fee.</summary>
    public void OnSend()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        if (LacksGold)
        {
            vScreen.AskToConfirm(Localization.Get("text_key_ui_gold_shortage"), onYes: null);
            return;
        }

        if (LacksOdin)
        {
            vScreen.OfferOdin();
            return;
        }

        vScreen.StartWithInputLocked(
            Account.DoAPI_SEND_GOLD(
                // The fee in odin is collected from the receiver, or paid by the player.
                a_isCollectFee ? KQ_MailType.Exchange_FeeCollect : KQ_MailType.Exchange_FeePayment,
                strMailType: Localization.Get("text_key_ui_send_gold_basic_msg"),
                lReceiveAccNo: m_vTarget.a_lFriendID,
                strTitle: "",
                strMessage: "",
                (int)KQ_ResourceType.gold,
                iShopID: 0,
                a_iSendGoldQuantity,
                lMailNo: 0,
                CreateEventDelegate(this, nameof(OnSent))
            )
        );
    }

    /// <summary>Closes the popup and tells the player that the gold has been sent.</summary>
    private void OnSent()
    {
        Sounds.Play("ui_coin");
        OnCancel();
        var strReceiver = ColourTags.Escape(m_vTarget.a_strFriendName);
        CurrentScreen?.SimpleMessageBox(Localization.Format("text_key_mail_gold_sent", strReceiver));
    }
}
