namespace Orvane.Game;

public partial class KQ_UIBase
{
    private const int MailPreviewSeconds = 5;
    protected KQ_MailPreviewMsgCtrl? m_vMailPreviewCTRL;
    protected KQ_LetterBoxCtrl? m_vLetterBoxCTRL;
    protected KQ_SendItemtoPlayerCtrl? m_SendGoldCTRL;
    protected KQ_RecevieItemToPlayerConfirmCtrl? m_vReceiveGoldCTRL;

    public KQ_LetterBoxCtrl? a_vLetterBoxCTRL => m_vLetterBoxCTRL.OrNull();

    public KQ_SendItemtoPlayerCtrl? a_SendGoldCTRL => m_SendGoldCTRL.OrNull();

    public KQ_RecevieItemToPlayerConfirmCtrl? a_vReceiveGoldCTRL => m_vReceiveGoldCTRL.OrNull();

    /// <summary>Opens the popup that sends gold to another player.</summary>
    public virtual void OpenSendGoldCTRL(Callback? vOnClose)
    {
        if (m_SendGoldCTRL.Exists())
            return;

        m_SendGoldCTRL = AddPopupUnchecked<KQ_SendItemtoPlayerCtrl>(KQ_Constant.m_strSendItemToPlayerPopupUI);
        m_SendGoldCTRL.OrNull()?.ResetCTRL(vOnClose);
    }

    public virtual void CloseSendGoldCTRL() => ClosePopup(ref m_SendGoldCTRL);

    /// <summary>
    /// Opens the popup in which the player accepts or returns gold from another player. The mailbox is hidden until the
    /// popup closes.
    /// </summary>
    /// <param name="vRow">Row of the mail in the mailbox.</param>
    public virtual void OpenReceiveGoldCTRL(KQ_LetterBoxListItemCtrl? vRow)
    {
        if (m_vReceiveGoldCTRL.Exists() || !m_vLetterBoxCTRL.Exists())
            return;

        m_vReceiveGoldCTRL = AddPopupUnchecked<KQ_RecevieItemToPlayerConfirmCtrl>(
            KQ_Constant.m_strReceiveItemToPlayerpopupUI
        );
        if (!m_vReceiveGoldCTRL.Exists())
            return;

        // This hides the mailbox.
        m_vLetterBoxCTRL.Owner.Get<KQ_GameObjCtrl>().OrNull()?.Disable();

        // This shows the mailbox again. If the player accepts or returns the gold, the popup replaces NoMail with the
        // number of the mail.
        var onExit = CreateEventDelegate(
            m_vLetterBoxCTRL,
            nameof(KQ_LetterBoxCtrl.DoRecevieGoldInfoPopupClose),
            KQ_RecevieItemToPlayerConfirmCtrl.NoMail
        );
        m_vReceiveGoldCTRL.ResetCTRL(onExit, vRow.OrNull()?.a_vMail, m_vLetterBoxCTRL);
    }

    /// <summary>Shows the hint about new rewards at the mail button, if the top bar has that button now.</summary>
    public virtual void OpenMailPreviewCTRL()
    {
        if (m_vMailPreviewCTRL.Exists())
            return;

        var vMailButton = a_vCurrentUI.OrNull()?.a_vTopMenu.OrNull()?.GetMailTransform().OrNull();
        if (vMailButton == null)
            return;

        m_vMailPreviewCTRL = AddPopupUnchecked<KQ_MailPreviewMsgCtrl>(KQ_Constant.m_strMailPreviewPopupUI, vMailButton);
        m_vMailPreviewCTRL.OrNull()?.ResetCTRL(Account.a_iLevelupMail, MailPreviewSeconds);
    }

    public void CloseMailPreviewCTRL() => DestroyUI(m_vMailPreviewCTRL.OrNull()?.Owner);

    /// <summary>Loads the mail and then opens the mailbox.</summary>
    public void OpenMail()
    {
        Start(Account.DoAPI_LOAD_MAIL(CreateEventDelegate(this, nameof(OnLoadMailComplete))));
        CloseMailPreviewCTRL();
    }

    public void OnLoadMailComplete()
    {
        if (!m_vLetterBoxCTRL.Exists())
            m_vLetterBoxCTRL = AddPopupUnchecked<KQ_LetterBoxCtrl>(KQ_Constant.m_strLetterBoxPopupUI);
    }

    public void OnCloseLetterBox() => ClosePopup(ref m_vLetterBoxCTRL);
}
