namespace Orvane.Game;

// The boxes that every feature opens on the current screen.
public partial class KQ_UIBase
{
    [TextKey]
    private const string NotReadyKey = "text_key_ui_isyetready";

    [TextKey]
    private const string AcceptKey = "text_key_friend_accept";

    [TextKey]
    private const string DeclineKey = "text_key_friend_refuse";

    private const int OrdinarySpeaker = 0;
    private const int NotReadySpeaker = 3;

    protected SceneObject? m_vIsYetReadyMSG;
    protected KQ_MessageCtrl? m_vMsgCTRL;

    private KQ_SimpleMessageBoxCtrl? m_vToast;
    private SceneObject? m_vGain;

    /// <summary>
    /// Opens a message box. Button 0 is the amber one on the right, which Enter takes. One with two buttons is a
    /// question: it falls with a reload of the account, which may show that what it asks about has been done already,
    /// or can be done no longer. What is not about the account names its own ground with <see cref="StaysOpenWhile"/>.
    /// </summary>
    /// <param name="strMSG">The text itself, not its key.</param>
    /// <param name="vKEYs">The key of each button's caption.</param>
    /// <param name="vDelegates">A list for each button, then the dismiss list: all that runs when Back or a scene
    /// change closes it.</param>
    /// <param name="bTimer">A one-button box hides its button and answers itself after a moment.</param>
    public virtual SceneObject? MessageBox(
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates = null,
        bool bTimer = false
    ) => OpenMessageBox(OrdinarySpeaker, eType, strMSG, vKEYs, vDelegates, bTimer);

    public SceneObject? ShowMessage(string? strText) => MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY]);

    /// <summary>A box that goes by itself.</summary>
    public SceneObject? ShowBriefMessage(string? strText) =>
        MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY], null, true);

    /// <summary>
    /// Tells what the player has got, while he goes on to the next. Once he has got the last, he is offered what of it
    /// beats his gear.
    /// </summary>
    /// <param name="bLong">More than a line takes longer to read than the notice stays, so this waits for him.</param>
    public void ShowGainMessage(string strText, bool bLong = false)
    {
        CloseUI(m_vGain);
        var onRead = CreateEventDelegate(this, nameof(OfferGain));
        m_vGain = MessageBox(
            KQ_MBType.OneButton,
            strText,
            [m_strOkKEY],
            [
                [onRead],
                [onRead],
            ],
            bTimer: !bLong
        );
        if (!bLong)
            m_vGain.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.StandAside();
        m_vToast.OrNull()?.MakeRoom();
    }

    /// <summary>A question with two answers. To dismiss it means No.</summary>
    public SceneObject? AskToConfirm(
        string? strText,
        Callback? onYes,
        string strYesKEY = m_strOkKEY,
        string strNoKEY = "text_key_ui_cancel",
        Callback? onNo = null
    ) =>
        MessageBox(
            KQ_MBType.TwoButton,
            strText,
            [strYesKEY, strNoKEY],
            [
                [onYes],
                [onNo],
                [onNo],
            ]
        );

    /// <summary>
    /// Puts another player's offer to this one, who has not asked for it. To dismiss it means to decline.
    /// </summary>
    public SceneObject? AskToAccept(string strText, Callback? onAccept, Callback? onDecline)
    {
        var vBox = MessageBox(
            KQ_MBType.TwoButton,
            strText,
            [AcceptKey, DeclineKey],
            [
                [onAccept],
                [onDecline],
                [onDecline],
            ]
        );
        vBox.OrNull()?.Add<MisclickGuard>();
        return vBox;
    }

    /// <summary>Says that the odin does not suffice, and offers the way to the shop.</summary>
    public SceneObject? OfferOdin() =>
        AskToConfirm(Localization.Get("text_key_ui_odin_shortage"), CreateEventDelegate(this, nameof(OpenShopOdin)));

    public virtual SceneObject? MessageBox_IsyetReady(
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates
    ) => OpenMessageBox(NotReadySpeaker, eType, strMSG, vKEYs, vDelegates, bTimer: true);

    public virtual void IsYetReady() =>
        m_vIsYetReadyMSG = MessageBox_IsyetReady(
            KQ_MBType.OneButton,
            Localization.Get(NotReadyKey),
            [m_strOkKEY],
            [
                [CreateEventDelegate(this, nameof(CloseIsYetReady))],
            ]
        );

    public virtual void CloseIsYetReady() => m_vIsYetReadyMSG = null;

    /// <summary>
    /// Timed, a toast that goes by itself; otherwise a line that waits for a touch. The callbacks run when it closes.
    /// </summary>
    public virtual SceneObject? SimpleMessageBox(string? strMSG, Callback?[]? vDelegates = null, bool bTimer = true)
    {
        var vBox = AddPopup<KQ_SimpleMessageBoxCtrl>(KQ_Constant.m_strSimpleMessageBoxUI);
        if (!vBox.Exists())
            return null;

        vBox.SetMessageBox(strMSG, vDelegates, bTimer);
        if (m_vGain.Exists() || m_vDirectValueCtrl.Exists())
            vBox.MakeRoom();
        HideToast();
        m_vToast = bTimer ? vBox : null;
        return vBox.Owner;
    }

    /// <summary>A lesson may point at what they cover.</summary>
    public void HideNotices()
    {
        HideToast();
        CloseUI(m_vDirectValueCtrl.OrNull()?.Owner);
    }

    /// <summary>What it says is no longer of the moment.</summary>
    protected void HideToast() => m_vToast.OrNull()?.GiveWay();

    /// <summary>Asks for a line of text. The first value of <paramref name="vEventOK"/> becomes the label that holds
    /// it.</summary>
    /// <param name="vEventCancel">With it the box can also be left by its second button and by Back.</param>
    /// <param name="strText">What the field begins with.</param>
    public virtual void EditBox(
        string? strMSG,
        string? strKEY,
        [CallbackArguments(typeof(Label))] Callback? vEventOK,
        Callback? vEventCancel = null,
        string? strTitleKEY = null,
        string strText = ""
    )
    {
        if (AddPopup<KQ_EditBoxCtrl>(KQ_Constant.m_strEditBoxPopupUI).OrNull() is not { } vBox)
            return;

        var vClose = CreateEventDelegate(this, nameof(CloseEditBox), vBox.Owner);
        vBox.ResetEditBox(strMSG, strKEY, vEventOK, vClose);
        vBox.m_vInput.OrNull()?.Suggest(strText);
        if (strTitleKEY != null)
            ResetLocalizeKEY(vBox.m_vTitle, strTitleKEY);

        if (vEventCancel != null)
            vBox.AllowCancel(vEventCancel, vClose);
    }

    /// <summary>Hides the box, so that whoever got its label can still read it.</summary>
    public virtual void CloseEditBox(SceneObject? vOBJ) => vOBJ.OrNull()?.SetActive(false);

    /// <summary>The popup of guided explanations, opened if need be.</summary>
    public virtual KQ_MessageCtrl? CheckMsgCtrl()
    {
        // The end of one explanation may start the next, while the old popup is still there for the rest of the frame.
        if (!m_vMsgCTRL.Exists() || m_vMsgCTRL.Owner.IsPendingDestroy)
            m_vMsgCTRL = AddPopup<KQ_MessageCtrl>(KQ_Constant.m_strMessageCtrlUI);

        return m_vMsgCTRL;
    }

    public virtual void CloseMsgCTRL()
    {
        CloseUI(m_vMsgCTRL.OrNull()?.Owner);
        m_vMsgCTRL = null;
    }

    /// <summary>
    /// Better gear has its turn among what the screen still has to show, and does not come up under a click before
    /// that.
    /// </summary>
    protected virtual bool a_bOffersGearLater => false;

    // What is being presented by now ends with an offer of its own.
    private void OfferGain()
    {
        if (!IsExtraRewardSTEP() && !a_bOffersGearLater)
            KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
    }

    public void DestroyGridChild(ChildLayout? vGrid)
    {
        foreach (var vChild in vGrid.OrNull()?.Items.ToArray() ?? [])
            DestroyUI(vChild);
    }

    private SceneObject? OpenMessageBox(
        int iSpeaker,
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates,
        bool bTimer
    )
    {
        if (AddPopup<KQ_MessageBoxCtrl>(KQ_Constant.m_strMessageBoxPopupUI).OrNull() is not { } vBox)
            return null;

        vBox.SetNPC(iSpeaker);
        vBox.ResetMessageBox(eType, strMSG, vKEYs, vDelegates);
        if (eType == KQ_MBType.TwoButton)
        {
            var iLoads = Account.a_iLoads;
            StaysOpenWhile.Set(vBox.Owner, () => Account.a_iLoads == iLoads);
        }

        // While time stands still the timer would never close the box.
        if (
            eType == KQ_MBType.OneButton
            && bTimer
            && Time.Scale > 0
            && vBox.Owner.Get<KQ_TimerCtrl>().OrNull() is { } vTimer
        )
        {
            vTimer.Enabled = true;
            vTimer.ResetTimer();
            vBox.ActiveOneButton(false);
        }

        return vBox.Owner;
    }
}
