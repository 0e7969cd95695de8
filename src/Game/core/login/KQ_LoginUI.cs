namespace Orvane.Game;

/// <summary>
/// The login screen. It signs the player in, lets them choose a server, checks the version of the game, loads the
/// tables and the account, and then opens the next screen.
/// </summary>
public partial class KQ_LoginUI : KQ_UIBase
{
    [TextKey]
    public const string m_strLoadServerKEY = "text_key_loading_server_list";

    [TextKey]
    public const string m_strLoadChartKEY = "text_key_loading_chart_data";

    [TextKey]
    public const string m_strLoadUserKEY = "text_key_loading_user_data";

    [TextKey]
    public const string m_strLoginKEY = "text_key_loading_login";

    // Result codes of the version check. All others mean that the version is right.
    private const int ServiceClosed = 0;
    private const int ServiceInMaintenance = 1;
    private const int GameOutdated = -1;

    /// <summary>Shows the progress of loading.</summary>
    public ProgressBar? m_vProgressBar;

    /// <summary>Names what is being loaded.</summary>
    public LocalizedLabel? m_vProgressLabel;

    /// <summary>Shows the progress in percent.</summary>
    public Label? m_vProgressNUM;

    /// <summary>Shows the version of the game.</summary>
    public Label? m_vVersionNUM;

    /// <summary>Loads the next scene. Null once that has begun.</summary>
    public KQ_SceneLoader? m_vSceneLoader;

    /// <summary>Starts the intro stage. If the layout sets none, one is created.</summary>
    public KQ_StageCtrl? m_vStageCTRL;

    private bool m_bEnableBackButton;
    private bool m_bAccountLoaded;

    /// <summary>Asks the server whether it is open and accepts this version of the game.</summary>
    public void CheckAppVER()
    {
        // The three values are replaced by the reply, the error flag and the error text.
        var onFinish = CreateEventDelegate(this, nameof(OnFinishCheckAppVER), null, false, null)!;
        KQ_APICtrl.Exec(
            KQ_API.kq_check_app_version,
            onFinish,
            KQ_ResMGR.a_iTrialNO,
            KQ_ResMGR.a_iMainVersion,
            KQ_ResMGR.a_iSubVersion
        );
    }

    /// <summary>
    /// Loads the tables if the server accepts this version of the game. Otherwise tells the player why not.
    /// </summary>
    public void OnFinishCheckAppVER(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!KQ_AccountCtrl.IsValidReply(vRESULT, bERROR))
        {
            OfferRetry(nameof(CheckAppVER));
            return;
        }

        switch (KQ_AccountCtrl.GetResultCode(vRESULT, ServiceClosed))
        {
            case ServiceClosed:
                OfferRetry(nameof(CheckAppVER), "text_key_error_closed");
                break;
            case ServiceInMaintenance:
                DoMaintenanceMSG();
                break;
            case GameOutdated:
                DoVersionErrorMSG();
                break;
            default:
                InitCHART();
                break;
        }
    }

    /// <summary>Loads the game's tables.</summary>
    public void InitCHART()
    {
        ShowProgressLabel(m_strLoadChartKEY, bShow: true);
        ResetProgressValue(0);
        KQ_GlobalChartMGR.a_inst.Initialize(
            CreateEventDelegate(this, nameof(OnFinishInitCHART)),
            CreateEventDelegate(this, nameof(OnFailInitCHART))
        );
    }

    public void OnFailInitCHART() => KQ_ResMGR.a_inst.ReportDamagedContent();

    public void OnFinishInitCHART() => Start(GoToNEXT());

    /// <summary>
    /// While the server list is shown, the back key closes what is open: the question whether to quit, or the drop-down
    /// list. If nothing is open, it asks whether to quit.
    /// </summary>
    public override void OnTouchBackButton()
    {
        if (!m_bEnableBackButton || !Input.Back)
            return;

        var bIsListOpen = m_bToggle;
        if (m_vQuitMsgUI.Exists())
        {
            DestroyUI(m_vQuitMsgUI);
            CloseQuitMsgUI();
        }
        else if (bIsListOpen)
        {
            EnableList(false);
        }
        else
        {
            OnQuitApplication();
        }
    }

    /// <summary>Resets what an earlier player has left behind, and begins to sign in.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        ResetVersionLabel();
        DisableServerList();

        var vResMGR = KQ_ResMGR.a_inst;
        vResMGR.a_vNetworkCtrl.CloseAllSession();

        // The hero of the earlier player may have been hired out as a mercenary.
        vResMGR.InitMercenaryDATA(KQ_MercenaryType.None);
        vResMGR.a_bSubjugateMercenaryReward = false;

        // The player may have been disconnected while the game repeated a stage automatically. Without this, it would
        // go on with that as soon as they open the world map.
        KQ_GameMGR.a_bConsecutivelyFlag = false;

        ShowProgressLabel(m_strLoginKEY, bShow: true);
        KQ_AccountMGR.a_inst.InitMGR(CreateEventDelegate(this, nameof(OnFinishFireBaseLogin)));
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vProgressBar.OrNull() is not { Owner.Active: true } vBar)
            return;

        // The bar is full a little early, because players take a bar that stops just before its end for a hang.
        var fProgress = Math.Clamp(KQ_Progress.a_inst.a_fValue * 1.1f, 0, 1);
        if (fProgress != vBar.Value)
            ResetProgressValue(fProgress);
    }

    /// <summary>Loads the account and the shared objects at the same time, and then opens the next screen.</summary>
    private IEnumerator GoToNEXT()
    {
        if (m_vSceneLoader.OrNull() is not { } vLoader)
            yield break;

        ShowProgressLabel(m_strLoadUserKEY, bShow: true);
        var vLoadAccount = Start(LoadAccountDATA());
        var vLoadGlobals = Start(KQ_ResMGR.a_inst.InitGlobalOBJs());
        yield return vLoadAccount;
        yield return vLoadGlobals;
        m_vProgressBar.OrNull()?.Owner.SetActive(false);
        ShowProgressLabel(strKEY: null, bShow: false);
        if (vLoadAccount.Failed || !m_bAccountLoaded)
        {
            // OnFinishInitCHART starts this method again.
            OfferRetry(nameof(OnFinishInitCHART));
            yield break;
        }

        LoadNextScene(vLoader);
        m_vSceneLoader = null;
    }

    private IEnumerator LoadAccountDATA()
    {
        m_bAccountLoaded = false;
        yield return Account.Load(CreateEventDelegate(this, nameof(OnAccountLoaded)));
        if (m_bAccountLoaded)
        {
            KQ_GlobalChartMGR.a_inst.InitFCM();
            yield return KQ_MissionMGR.a_inst.CreateArchive();
            KQ_TutorialMGR.a_inst.ResetExecFLAGs();
        }
    }

    private void OnAccountLoaded() => m_bAccountLoaded = true;

    /// <summary>
    /// Opens the first screen of play: hero creation if the account has no hero, the intro stage if the player has not
    /// played it yet, and otherwise the town.
    /// </summary>
    private void LoadNextScene(KQ_SceneLoader vLoader)
    {
        if (!Account.IsValidSLOT(Account.a_btSlotIndex))
        {
            // There is one slot for the hero of each class. A random one is selected at first.
            Account.ResetSlotIndex((byte)KQ_Util.Random(KQ_AccountCtrl.m_btSlotCount));
            vLoader.a_strTargetScene = KQ_ResMGR.CharacterScene;
            vLoader.LoadScene();
            return;
        }

        if (KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            vLoader.a_strLoadingScene = "ui_scene_load";
            var vIntro = m_vStageCTRL.OrNull() ?? KQ_StageCtrl.ForIntro(Owner, vLoader);
            vIntro.LoadScene();
            return;
        }

        vLoader.a_strTargetScene = KQ_Constant.m_strSceneTown;
        vLoader.LoadScene();
    }

    private void ShowProgressLabel(string? strKEY, bool bShow)
    {
        m_vProgressLabel.OrNull()?.Owner.SetActive(bShow && !string.IsNullOrEmpty(strKEY));
        ResetLocalizeKEY(m_vProgressLabel, strKEY);
    }

    private void ResetVersionLabel() => m_vVersionNUM.OrNull()?.Text = KQ_ResMGR.a_strAppVersion;

    private void ResetProgressValue(float fValue)
    {
        m_vProgressBar.OrNull()?.Owner.SetActive(true);
        ProgressDisplay.Show(m_vProgressBar, m_vProgressNUM, fValue);
    }

    /// <summary>Shows an error with the choice to retry or to quit.</summary>
    /// <param name="strRetry">The method of this screen that Retry calls.</param>
    private void OfferRetry(string strRetry, string strKEY = "text_key_error_connect") =>
        AskOrQuit(strKEY, "text_key_ui_popup_retry", CreateEventDelegate(this, strRetry));
}
