namespace Orvane.Game;

// Message boxes, questions and short messages, which every feature can open on the current screen.
public partial class KQ_UIBase
{
    [TextKey]
    private const string NotReadyKey = "text_key_ui_isyetready";

    // Indices of the pictures that message boxes can show.
    private const int UsualPicture = 0;
    private const int NotReadyPicture = 3;

    protected SceneObject? m_vIsYetReadyMSG;
    protected KQ_MessageCtrl? m_vMsgCTRL;

    private KQ_SimpleMessageBoxCtrl? m_vToast;
    private SceneObject? m_vGainMessage;

    /// <summary>
    /// Opens a message box. Its first button is the default button: it is on the right, and Enter clicks it.
    /// </summary>
    /// <param name="strMSG">The text itself, not its key.</param>
    /// <param name="vKEYs">The text key of each button's caption.</param>
    /// <param name="vDelegates">
    /// A list of callbacks for each button, and behind them one that runs if the box closes without an answer: when the
    /// player presses Back, or when another scene loads.
    /// </param>
    /// <param name="bTimer">True if a box with one button has no visible button, and closes by itself after a
    /// moment.</param>
    public virtual SceneObject? MessageBox(
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates = null,
        bool bTimer = false
    ) => OpenMessageBox(UsualPicture, eType, strMSG, vKEYs, vDelegates, bTimer);

    /// <summary>Shows a message with an OK button.</summary>
    public SceneObject? ShowMessage(string? strText) => MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY]);

    /// <summary>Shows a message that closes by itself.</summary>
    public SceneObject? ShowBriefMessage(string? strText) =>
        MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY], vDelegates: null, bTimer: true);

    /// <summary>
    /// Announces a reward that the player has claimed. Players often claim several in a row, so the message appears at
    /// the top of the screen and covers nothing. When the last message closes, or the window in which the player has
    /// claimed, they are offered new gear that is better than their own.
    /// </summary>
    /// <param name="bLong">
    /// True if the text has several lines. It is then shown in a normal message box, and longer, so that the player can
    /// read it.
    /// </param>
    public void ShowGainMessage(string strText, bool bLong = false)
    {
        CloseUI(m_vGainMessage);
        m_vGainMessage = ShowBriefMessage(strText);
        var vBox = m_vGainMessage.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull();
        if (bLong)
            vBox?.CloseAfter(strText.Split('\n').Length);
        else
            vBox?.MoveToTop();

        m_vToast.OrNull()?.MoveDown();
        Start(OfferBetterGear());
    }

    /// <summary>Confirms a sale at the top of the screen, where the message covers nothing.</summary>
    public void ShowSaleMessage()
    {
        CloseUI(m_vGainMessage);
        m_vGainMessage = ShowBriefMessage(Localization.Get("text_key_sell_item_complete"));
        m_vGainMessage.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.MoveToTop();
    }

    /// <summary>Asks a question with two answers. Closing it without an answer means no.</summary>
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

    /// <summary>Tells the player that they have not enough odin, and offers to open the shop.</summary>
    public SceneObject? OfferOdin() =>
        AskToConfirm(Localization.Get("text_key_ui_odin_shortage"), CreateEventDelegate(this, nameof(OpenShopOdin)));

    /// <summary>Opens a message box with the picture for parts of the game that do not exist yet.</summary>
    public virtual SceneObject? MessageBox_IsyetReady(
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates
    ) => OpenMessageBox(NotReadyPicture, eType, strMSG, vKEYs, vDelegates, bTimer: true);

    /// <summary>Tells the player that this part of the game does not exist yet.</summary>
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

    /// <summary>Shows a line of text without buttons. It replaces an earlier toast.</summary>
    /// <param name="vDelegates">Callbacks that run when the text closes.</param>
    /// <param name="bTimer">True for a toast, which closes by itself. False to wait until the player clicks.</param>
    public virtual SceneObject? SimpleMessageBox(string? strMSG, Callback?[]? vDelegates = null, bool bTimer = true)
    {
        var vBox = AddPopup<KQ_SimpleMessageBoxCtrl>(KQ_Constant.m_strSimpleMessageBoxUI);
        if (!vBox.Exists())
            return null;

        vBox.SetMessageBox(strMSG, vDelegates, bTimer);

        // Other messages use the usual place of the text.
        if (m_vGainMessage.Exists() || m_vDirectValueCtrl.Exists())
            vBox.MoveDown();

        HideToast();
        m_vToast = bTimer ? vBox : null;
        return vBox.Owner;
    }

    /// <summary>Hides toasts and changed values, so that the player can go on at once.</summary>
    public void HideNotices()
    {
        HideToast();
        CloseUI(m_vDirectValueCtrl.OrNull()?.Owner);
    }

    /// <summary>Hides the toast, because its text is out of date.</summary>
    protected void HideToast() => m_vToast.OrNull()?.Hide();

    /// <summary>Asks the player to type a line of text. They cannot cancel.</summary>
    /// <param name="vEventOK">Its first argument becomes the label that contains the text.</param>
    /// <param name="strText">The text that the field contains at first.</param>
    public virtual void EditBox(
        string? strMSG,
        string? strKEY,
        [CallbackArguments(typeof(Label))] Callback? vEventOK,
        string? strTitleKEY = null,
        string strText = ""
    )
    {
        var vBox = AddPopup<KQ_EditBoxCtrl>(KQ_Constant.m_strEditBoxPopupUI);
        if (!vBox.Exists())
            return;

        var vClose = CreateEventDelegate(this, nameof(CloseEditBox), vBox.Owner);
        vBox.ResetEditBox(strMSG, strKEY, vEventOK, vClose);
        vBox.m_vInput.OrNull()?.Suggest(strText);
        if (strTitleKEY != null)
            ResetLocalizeKEY(vBox.m_vTitle, strTitleKEY);
    }

    /// <summary>
    /// Hides the box instead of destroying it, because callbacks may still read the text from its label.
    /// </summary>
    public virtual void CloseEditBox(SceneObject? vOBJ) => vOBJ.OrNull()?.SetActive(false);

    /// <summary>Returns the popup that explains something step by step. Opens it if necessary.</summary>
    public virtual KQ_MessageCtrl? CheckMsgCtrl()
    {
        // One explanation may start the next when it ends. The old popup still exists until the end of the frame then.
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
    /// True if the screen is still showing other things one after another, and will offer better gear itself after
    /// them. Also true if the player is on the way to something else. The next screen then offers the gear.
    /// </summary>
    protected virtual bool OffersGearLater => KQ_ResMGR.a_inst.a_bIsSwitching;

    /// <summary>
    /// Offers new gear that is better than the equipped one, unless the screen does that later. Waits while the player
    /// reads what they have got, and while they claim the next reward. If they close the window, their next press is
    /// already meant for something else.
    /// </summary>
    private IEnumerator OfferBetterGear()
    {
        var vWindow = m_vMissionCTRL.OrNull()?.Owner ?? m_vLetterBoxCTRL.OrNull()?.Owner;
        while (Account.m_bAPIProcess || (m_vGainMessage.Exists() && (vWindow == null || vWindow.Exists())))
            yield return null;

        if (!IsExtraRewardSTEP() && !OffersGearLater)
            KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(vFinish: null);
    }

    /// <summary>Destroys all objects in the grid.</summary>
    public void DestroyGridChild(ChildLayout? vGrid)
    {
        foreach (var vChild in vGrid.OrNull()?.Items.ToArray() ?? [])
            DestroyUI(vChild);
    }

    /// <summary>Opens a message box with a picture. See <see cref="MessageBox"/>.</summary>
    private SceneObject? OpenMessageBox(
        int iPicture,
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates,
        bool bTimer
    )
    {
        var vBox = AddPopup<KQ_MessageBoxCtrl>(KQ_Constant.m_strMessageBoxPopupUI);
        if (!vBox.Exists())
            return null;

        vBox.SetNPC(iPicture);
        vBox.ResetMessageBox(eType, strMSG, vKEYs, vDelegates);
        // During a pause, the timer would never close the box, so it keeps its button.
        var bClosesByItself = eType == KQ_MBType.OneButton && bTimer && Time.Scale > 0;
        if (bClosesByItself && vBox.Owner.Get<KQ_TimerCtrl>().OrNull() is { } vTimer)
        {
            vTimer.Enabled = true;
            vTimer.ResetTimer();
            vBox.ActiveOneButton(false);
        }

        return vBox.Owner;
    }
}
