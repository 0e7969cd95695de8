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

    public virtual void OpenSendGoldCTRL(Callback? vOnClose)
    {
        if (!m_SendGoldCTRL.Exists())
        {
            m_SendGoldCTRL = AddPopupUnchecked<KQ_SendItemtoPlayerCtrl>(KQ_Constant.m_strSendItemToPlayerPopupUI);
            m_SendGoldCTRL.OrNull()?.ResetCTRL(vOnClose);
        }
    }

    public virtual void CloseSendGoldCTRL() => ClosePopup(ref m_SendGoldCTRL);

    /// <summary>Takes the place of the letter box, which closes this popup and comes back afterwards.</summary>
    public virtual void OpenReceiveGoldCTRL(KQ_LetterBoxListItemCtrl? vRow)
    {
        if (m_vReceiveGoldCTRL.Exists() || !m_vLetterBoxCTRL.Exists())
            return;

        m_vReceiveGoldCTRL = AddPopupUnchecked<KQ_RecevieItemToPlayerConfirmCtrl>(
            KQ_Constant.m_strReceiveItemToPlayerpopupUI
        );
        if (m_vReceiveGoldCTRL.Exists())
        {
            m_vLetterBoxCTRL.Owner.Get<KQ_GameObjCtrl>().OrNull()?.Disable();
            var vOnExit = CreateEventDelegate(
                m_vLetterBoxCTRL,
                nameof(KQ_LetterBoxCtrl.DoRecevieGoldInfoPopupClose),
                0L
            );
            m_vReceiveGoldCTRL.ResetCTRL(vOnExit, vRow.OrNull()?.a_vMail, m_vLetterBoxCTRL);
        }
    }

    /// <summary>Hangs the hint on the top bar's mail button, while that is shown.</summary>
    public virtual void OpenMailPreviewCTRL()
    {
        if (
            !m_vMailPreviewCTRL.Exists()
            && a_vCurrentUI.OrNull()?.a_vTopMenu.OrNull()?.GetMailTransform().OrNull() is { } vButton
        )
        {
            m_vMailPreviewCTRL = AddPopupUnchecked<KQ_MailPreviewMsgCtrl>(KQ_Constant.m_strMailPreviewPopupUI, vButton);
            m_vMailPreviewCTRL.OrNull()?.ResetCTRL(Account.a_iLevelupMail, MailPreviewSeconds);
        }
    }

    public void CloseMailPreviewCTRL() => DestroyUI(m_vMailPreviewCTRL.OrNull()?.Owner);

    /// <summary>The letter box opens once the mail has arrived.</summary>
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
