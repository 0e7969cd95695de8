namespace Orvane.Game;

/// <summary>Popup in which the player accepts or returns gold from another player.</summary>
public class KQ_RecevieItemToPlayerConfirmCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>[0] sender, [1] amount of gold, [2] fee.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    /// <summary>Stands for a mail that the player has neither accepted nor returned.</summary>
    internal const long NoMail = 0;

    private Callback? m_vExitDelegate;
    private KQ_Mail m_vMail = new();
    private KQ_LetterBoxCtrl? m_vMailCtrl;

    private string Sender => ColourTags.Escape(m_vMail.a_strSendNickname);

    /// <summary>Shows the gold in a mail. Without a mail, the popup closes.</summary>
    /// <param name="vOnExit">
    /// Runs when the popup closes. Gets the number of the mail if its gold was accepted or returned, otherwise
    /// <see cref="NoMail"/>.
    /// </param>
    public void ResetCTRL(Callback? vOnExit, KQ_Mail? vMail, KQ_LetterBoxCtrl vLetterBox)
    {
        m_vExitDelegate = vOnExit;
        m_vMailCtrl = vLetterBox;
        if (vMail == null)
        {
            OnClosePopupUI(NoMail);
            return;
        }

        m_vMail = vMail;
        ResetInformation();
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddWealth();
        foreach (var vMail in KQ_MailMGR.a_inst.a_vMail)
            hash.Add(vMail.a_lGUID);
    }

    /// <summary>
    /// Shows the gold again. If the mail is gone, because it has expired or was collected already, the popup closes.
    /// </summary>
    public void Redraw()
    {
        if (KQ_MailMGR.a_inst.ContainsMail(m_vMail.a_lGUID))
            ResetInformation();
        else
            OnClosePopupUI(NoMail);
    }

    public void ResetInformation()
    {
        ResetFormatKEY(m_vLabel[0], PlainValueKey, Sender);
        ResetWealth(m_vLabel[1], m_vMail.a_iCount);
        ShowPrice(m_vLabel[2], m_vMail.Fee, m_vMail.Fee > Account.a_lOdin);
    }

    /// <summary>Asks whether to accept the gold. If the player has to pay the fee, the question names it.</summary>
    public void TryReceipt()
    {
        var bPlayerPaysFee = m_vMail.a_eMailType == KQ_MailType.Exchange_FeeCollect;
        var strKEY = bPlayerPaysFee ? "text_key_ui_send_gold_msg_06" : "text_key_ui_send_gold_msg_05";
        var strQuestion = Localization.Format(strKEY, Sender, m_vMail.a_iCount, m_vMail.Fee);
        AskYesOrNo(strQuestion, CreateEventDelegate(this, nameof(OnReceipt)));
    }

    /// <summary>Accepts the gold, or offers odin if the player has not enough for the fee.</summary>
    public void OnReceipt()
    {
        if (m_vMail.Fee > Account.a_lOdin)
        {
            CurrentScreen?.OfferOdin();
            return;
        }

        KQ_MailMGR.a_inst.Select(m_vMail);
        m_vMailCtrl.OrNull()?.Collect(CloseCallback(m_vMail.a_lGUID));
    }

    public void TryReturn() =>
        AskYesOrNo(Localization.Get("text_key_ui_send_gold_msg_07"), CreateEventDelegate(this, nameof(OnReturn)));

    /// <summary>Sends the gold back to its sender. That costs no fee.</summary>
    public void OnReturn()
    {
        // The returned gold has one of two types, depending on who had to pay the fee. The game treats both alike.
        var bReceiverHadToPay = m_vMail.a_eMailType == KQ_MailType.Exchange_FeeCollect;
        var eReturnType = bReceiverHadToPay
            ? KQ_MailType.Exchange_Return_FeeCollect
            : KQ_MailType.Exchange_Return_FeePayment;
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SEND_GOLD(
                eReturnType,
                strMailType: Localization.Get("text_key_ui_send_gold_return_msg"),
                lReceiveAccNo: m_vMail.a_lSendAccountNo,
                strTitle: "",
                strMessage: "",
                (int)KQ_ResourceType.gold,
                iShopID: 0,
                m_vMail.a_iCount,
                lMailNo: m_vMail.a_lGUID,
                CloseCallback(m_vMail.a_lGUID)
            )
        );
    }

    public void TryCancel() => AskYesOrNo(Localization.Get("text_key_ui_trade_cancel"), CloseCallback(NoMail));

    /// <summary>Closes the popup and shows the mailbox again.</summary>
    public void OnClosePopupUI(long lMailID)
    {
        CurrentScreen?.DestroyUI(Owner);
        m_vExitDelegate?.SetValue(0, lMailID);
        ExecDelegate(m_vExitDelegate);
    }

    /// <summary>Asks a question with the answers yes and no.</summary>
    private static void AskYesOrNo(string strText, Callback? onYes) =>
        CurrentScreen?.AskToConfirm(strText, onYes, "text_key_ui_yes", "text_key_ui_no");

    private Callback? CloseCallback(long lMailID) => CreateEventDelegate(this, nameof(OnClosePopupUI), lMailID);
}
