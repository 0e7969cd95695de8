namespace Orvane.Game;

/// <summary>Accepts the gold that another player has sent, or gives it back.</summary>
public class KQ_RecevieItemToPlayerConfirmCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Sender, amount and fee.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    private Callback? m_vExitDelegate;
    private KQ_Mail m_vMail = new();
    private KQ_LetterBoxCtrl? m_vMailCtrl;

    private string Sender => ColourTags.Escape(m_vMail.a_strSendNickname);

    /// <param name="vOnExit">Gets the id of the mail if that has left the box, else 0.</param>
    public void ResetCTRL(Callback? vOnExit, KQ_Mail? vMail, KQ_LetterBoxCtrl vLetterBox)
    {
        (m_vExitDelegate, m_vMail, m_vMailCtrl) = (vOnExit, vMail ?? m_vMail, vLetterBox);
        if (vMail == null)
            OnClosePopupUI(0);
        else
            ResetInformation();
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddWealth();
        foreach (var vMail in KQ_MailMGR.a_inst.a_vMail)
            hash.Add(vMail.a_lGUID);
    }

    /// <summary>An offer that has run out, or whose answer was lost, leaves nothing to decide.</summary>
    public void Redraw()
    {
        if (KQ_MailMGR.a_inst.ContainsMail(m_vMail.a_lGUID))
            ResetInformation();
        else
            OnClosePopupUI(0);
    }

    public void ResetInformation()
    {
        ResetFormatKEY(m_vLabel[0], m_strValueKEY, Sender);
        ResetWealth(m_vLabel[1], m_vMail.a_iCount);
        ShowPrice(m_vLabel[2], m_vMail.Fee, m_vMail.Fee > Account.a_lOdin);
    }

    public void TryReceipt()
    {
        var strKEY =
            m_vMail.a_eMailType == KQ_MailType.Exchange_FeeCollect
                ? "text_key_ui_send_gold_msg_06"
                : "text_key_ui_send_gold_msg_05";
        Ask(
            Localization.Format(strKEY, Sender, m_vMail.a_iCount, m_vMail.Fee),
            CreateEventDelegate(this, nameof(OnReceipt))
        );
    }

    public void OnReceipt()
    {
        if (m_vMail.Fee > Account.a_lOdin)
        {
            CurrentScreen?.OfferOdin();
            return;
        }

        KQ_MailMGR.a_inst.Select(m_vMail);
        m_vMailCtrl.OrNull()?.Collect(CloseWith(m_vMail.a_lGUID));
    }

    public void TryReturn() =>
        Ask(Localization.Get("text_key_ui_send_gold_msg_07"), CreateEventDelegate(this, nameof(OnReturn)));

    public void OnReturn() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SEND_GOLD(
                m_vMail.a_eMailType == KQ_MailType.Exchange_FeeCollect
                    ? KQ_MailType.Exchange_Return_FeeCollect
                    : KQ_MailType.Exchange_Return_FeePayment,
                Localization.Get("text_key_ui_send_gold_return_msg"),
                m_vMail.a_lSendAccountNo,
                "",
                "",
                (int)KQ_ResourceType.gold,
                0,
                m_vMail.a_iCount,
                m_vMail.a_lGUID,
                CloseWith(m_vMail.a_lGUID)
            )
        );

    public void TryCancel() => Ask(Localization.Get("text_key_ui_trade_cancel"), CloseWith(0));

    public void OnClosePopupUI(long lMailID)
    {
        CurrentScreen?.DestroyUI(Owner);
        m_vExitDelegate?.SetValue(0, lMailID);
        ExecDelegate(m_vExitDelegate);
    }

    private static void Ask(string strText, Callback? onYes) =>
        CurrentScreen?.AskToConfirm(strText, onYes, "text_key_ui_yes", "text_key_ui_no");

    private Callback? CloseWith(long lMailID) => CreateEventDelegate(this, nameof(OnClosePopupUI), lMailID);
}
