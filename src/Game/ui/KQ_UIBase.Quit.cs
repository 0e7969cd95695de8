namespace Orvane.Game;

// The ways out of the game: fatal errors, the quit question and the server's update notice.
public partial class KQ_UIBase
{
    [TextKey]
    private const string QuitKey = "text_key_ui_quit";

    protected SceneObject? m_vQuitMsgUI;
    protected KQ_AutoUpdateMsgCtrl? m_vAutoUpdateMsgCTRL;

    private SceneObject? m_vVersionErrorUI;
    private SceneObject? m_vLoginErrorUI;
    private string? m_strQuitURL;

    /// <summary>
    /// The restart that the service has announced. The client owes it, whatever becomes of the screen that told of it.
    /// </summary>
    [NotContent]
    public KQ_AutoUpdateMsgType a_eAutoUpdate
    {
        get => Shared.m_eAutoUpdate;
        set => Shared.m_eAutoUpdate = value;
    }

    /// <summary>It was put off to the end of a stage, so the next change of scene is the restart.</summary>
    internal static bool IsRestartDue => Shared.m_eAutoUpdate < KQ_AutoUpdateMsgType.General;

    public void DoVersionErrorMSG()
    {
        if (!m_vVersionErrorUI.Exists())
        {
            var vUpdate = CreateEventDelegate(this, nameof(QuitWithURL), KQ_ResMGR.a_strStoreURL);
            m_vVersionErrorUI = AskOrQuit("text_key_app_mismatch", "text_key_goto_app_update", vUpdate);
        }
    }

    /// <summary>Another device has taken the account. To take it back by accident would end the game there.</summary>
    public void DoLoginErrorMSG()
    {
        if (m_vLoginErrorUI.Exists())
            return;

        m_vLoginErrorUI = AskOrQuit(
            "text_key_change_device_caution",
            "text_key_ui_reconnect",
            CreateEventDelegate(this, nameof(ResetLoginErrorUI)),
            CreateEventDelegate(KQ_AccountMGR.a_inst, nameof(KQ_AccountMGR.GoToLogin))
        );
        m_vLoginErrorUI.OrNull()?.Add<MisclickGuard>();
    }

    public void ResetLoginErrorUI() => m_vLoginErrorUI = null;

    public void DoMaintenanceMSG()
    {
        var vDetails = CreateEventDelegate(this, nameof(QuitWithURL), Localization.Get("text_key_url_service_info"));
        AskOrQuit("text_key_error_maintenance", "text_key_ui_detail", vDetails);
    }

    /// <summary>
    /// A box that offers one way on, or quitting. Nothing can be done behind it, so Back leaves it open.
    /// </summary>
    public SceneObject? AskOrQuit(string strMessageKEY, string strCaptionKEY, params Callback?[] vGoOn)
    {
        Callback?[] vQuit = [CreateEventDelegate(this, nameof(QuitApplication))];
        var vBox = MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get(strMessageKEY),
            [strCaptionKEY, QuitKey],
            [vGoOn, vQuit]
        );
        KQ_MessageBoxCtrl.RequireAnswer(vBox);
        return vBox;
    }

    /// <summary>Quits and then opens the address in the system's browser.</summary>
    public void QuitWithURL(string? strURL)
    {
        m_strQuitURL = strURL;
        QuitApplication();
    }

    public virtual void QuitApplication() => Client.Current.RequestQuit();

    /// <summary>Asks whether to quit.</summary>
    public virtual void OnQuitApplication()
    {
        if (m_vQuitMsgUI.Exists())
            return;

        var vClose = CreateEventDelegate(this, nameof(CloseQuitMsgUI));
        m_vQuitMsgUI = MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get("text_key_ui_quit_game"),
            ["text_key_ui_continue", QuitKey],
            [
                [vClose],
                [vClose, CreateEventDelegate(this, nameof(QuitApplication))],
                [vClose],
            ]
        );
        StaysOpenWhile.Unanswered(m_vQuitMsgUI);
        if (m_vNetworkWaitUI.Exists())
            EnableINPUT(true);
    }

    [Harmless]
    public virtual void CloseQuitMsgUI()
    {
        if (m_vNetworkWaitUI.Exists())
            EnableINPUT(false);

        m_vQuitMsgUI = null;
    }

    /// <summary>Opens the notice that counts down to a restart.</summary>
    public virtual void BeginAutoUpdate(KQ_AutoExitType eType)
    {
        if (!m_vAutoUpdateMsgCTRL.Exists())
        {
            m_vAutoUpdateMsgCTRL = AddPopup<KQ_AutoUpdateMsgCtrl>(KQ_Constant.m_strAutoUpdateMsg);
            CountDownToRestart(eType);
        }
    }

    /// <summary>An open notice stops waiting for the end of the stage.</summary>
    public virtual void ForceAutoUpdate() => CountDownToRestart(KQ_AutoExitType.Maintenance);

    public void GoToTown() => KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);

    /// <summary>
    /// Counts down with that text and then goes to town, unless the fight ends first and shows the way itself.
    /// </summary>
    public void OnExitWaitingTown(string strKEY)
    {
        if (CreateWaitingPopup().OrNull() is not { } vCountdown)
            return;

        vCountdown.ResetData(strKEY, [CreateEventDelegate(this, nameof(GoToTown))]);
        StaysOpenWhile.Set(vCountdown.Owner, () => !Mode.IsOver);
    }

    protected override void OnAppQuit()
    {
        base.OnAppQuit();
        if (!string.IsNullOrEmpty(m_strQuitURL))
            Device.Current.Browser.Open(m_strQuitURL);
    }

    /// <summary>The notice went with the last screen, in the middle of its countdown.</summary>
    private void KeepRestartInSight()
    {
        if (a_eAutoUpdate != KQ_AutoUpdateMsgType.None)
            BeginAutoUpdate(KQ_AutoExitType.Maintenance);
    }

    private void CountDownToRestart(KQ_AutoExitType eType)
    {
        // Once the notice has run out, the close of the chat must neither start it over nor switch off the boxes of the
        // last save.
        if (m_vAutoUpdateMsgCTRL.Exists() && !m_vAutoUpdateMsgCTRL.a_bLeaving)
        {
            a_eAutoUpdate = KQ_AutoUpdateMsgType.General;
            EnableINPUT(false);
            m_vAutoUpdateMsgCTRL.ResetAutoUpdateMsg(eType);
        }
    }

    private sealed partial class AllScreens
    {
        public KQ_AutoUpdateMsgType m_eAutoUpdate = KQ_AutoUpdateMsgType.None;
    }
}
