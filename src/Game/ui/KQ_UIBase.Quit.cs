namespace Orvane.Game;

// Quitting and restarting the game: fatal errors, the question whether to quit, and maintenance of the server.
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
    /// The restart that the service has announced. All screens share this value, because the game must restart even if
    /// the player goes to another screen.
    /// </summary>
    [NotContent]
    public KQ_AutoUpdateMsgType a_eAutoUpdate
    {
        get => Shared.m_eAutoUpdate;
        set => Shared.m_eAutoUpdate = value;
    }

    /// <summary>
    /// True if the game waits for the end of the stage before it restarts. It then restarts when the next scene loads.
    /// </summary>
    internal static bool IsRestartPending => Shared.m_eAutoUpdate < KQ_AutoUpdateMsgType.General;

    /// <summary>Tells the player that this version of the game is too old, and offers to open the store.</summary>
    public void DoVersionErrorMSG()
    {
        if (!m_vVersionErrorUI.Exists())
        {
            var vUpdate = CreateEventDelegate(this, nameof(QuitWithURL), KQ_ResMGR.a_strStoreURL);
            m_vVersionErrorUI = AskOrQuit("text_key_app_mismatch", "text_key_goto_app_update", vUpdate);
        }
    }

    /// <summary>
    /// Tells the player that the account is being played on another device, and offers to sign in here again.
    /// </summary>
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
    }

    public void ResetLoginErrorUI() => m_vLoginErrorUI = null;

    /// <summary>Tells the player that the server is in maintenance, and offers to open a page about it.</summary>
    public void DoMaintenanceMSG()
    {
        var vDetails = CreateEventDelegate(this, nameof(QuitWithURL), Localization.Get("text_key_url_service_info"));
        AskOrQuit("text_key_error_maintenance", "text_key_ui_detail", vDetails);
    }

    /// <summary>
    /// Shows a message that the player can only answer by continuing or by quitting the game. The back key does not
    /// close it.
    /// </summary>
    /// <param name="strCaptionKEY">The caption of the button that continues.</param>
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

    /// <summary>Quits the game, and then opens a web page in the browser.</summary>
    public void QuitWithURL(string? strURL)
    {
        m_strQuitURL = strURL;
        QuitApplication();
    }

    public virtual void QuitApplication() => Client.Current.RequestQuit();

    /// <summary>Asks the player whether to quit the game.</summary>
    public virtual void OnQuitApplication()
    {
        if (m_vQuitMsgUI.Exists())
            return;

        var vClose = CreateEventDelegate(this, nameof(CloseQuitMsgUI));
        Callback?[] vOnContinue = [vClose];
        Callback?[] vOnQuit = [vClose, CreateEventDelegate(this, nameof(QuitApplication))];
        Callback?[] vOnNoAnswer = [vClose];
        m_vQuitMsgUI = MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get("text_key_ui_quit_game"),
            ["text_key_ui_continue", QuitKey],
            [vOnContinue, vOnQuit, vOnNoAnswer]
        );

        // While the screen connects to its room, the input is off. The player needs it to answer.
        if (m_vNetworkWaitUI.Exists())
            EnableINPUT(true);
    }

    /// <summary>Runs when the player has answered whether to quit, or has closed the question.</summary>
    public virtual void CloseQuitMsgUI()
    {
        if (m_vNetworkWaitUI.Exists())
            EnableINPUT(false);

        m_vQuitMsgUI = null;
    }

    /// <summary>Announces that the game will restart because of maintenance, and starts the countdown.</summary>
    public virtual void BeginAutoUpdate(KQ_AutoExitType eType)
    {
        if (!m_vAutoUpdateMsgCTRL.Exists())
        {
            m_vAutoUpdateMsgCTRL = AddPopup<KQ_AutoUpdateMsgCtrl>(KQ_Constant.m_strAutoUpdateMsg);
            CountDownToRestart(eType);
        }
    }

    /// <summary>Starts the countdown of a restart that has been waiting for the end of the stage.</summary>
    public virtual void ForceAutoUpdate() => CountDownToRestart(KQ_AutoExitType.Maintenance);

    public void GoToTown() => KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);

    /// <summary>
    /// Shows a countdown and then takes the player to town. If the fight ends before that, the countdown closes,
    /// because the result window has its own buttons for leaving.
    /// </summary>
    /// <param name="strKEY">Text key with the remaining seconds as "{0}".</param>
    public void OnExitWaitingTown(string strKEY)
    {
        var vCountdown = CreateWaitingPopup();
        if (!vCountdown.Exists())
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

    /// <summary>
    /// Announces the restart again if the message was open on the previous screen, where its countdown had not ended.
    /// </summary>
    private void ReopenRestartMessage()
    {
        if (a_eAutoUpdate != KQ_AutoUpdateMsgType.None)
            BeginAutoUpdate(KQ_AutoExitType.Maintenance);
    }

    private void CountDownToRestart(KQ_AutoExitType eType)
    {
        // After the countdown, the game saves and then restarts. Another call must not start the countdown again, or
        // switch off the input that the player needs if the save fails.
        if (!m_vAutoUpdateMsgCTRL.Exists() || m_vAutoUpdateMsgCTRL.IsRestarting)
            return;

        a_eAutoUpdate = KQ_AutoUpdateMsgType.General;
        EnableINPUT(false);
        m_vAutoUpdateMsgCTRL.ResetAutoUpdateMsg(eType);
    }

    private sealed partial class AllScreens
    {
        public KQ_AutoUpdateMsgType m_eAutoUpdate = KQ_AutoUpdateMsgType.None;
    }
}
