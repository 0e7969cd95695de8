namespace Orvane.Game;

/// <summary>
/// The login screen: sign-in, server, version check, tables and account, and then the first scene of play.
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

    // The tables fill so much of the bar. The account's calls report nothing, so the rest creeps up with time and never
    // quite ends.
    private const float TablesShare = 0.7f;
    private const float MostShown = 0.99f;
    private const float UsualAccountSeconds = 1;

    /// <summary>How far the load has come.</summary>
    public ProgressBar? m_vProgressBar;

    /// <summary>Names the step under way.</summary>
    public LocalizedLabel? m_vProgressLabel;

    /// <summary>The progress in percent.</summary>
    public Label? m_vProgressNUM;

    /// <summary>The game's version.</summary>
    public Label? m_vVersionNUM;

    /// <summary>Loads the next scene; forgotten once used.</summary>
    public KQ_SceneLoader? m_vSceneLoader;

    /// <summary>Starts the intro stage; one is made when there is none.</summary>
    public KQ_StageCtrl? m_vStageCTRL;

    private bool m_bEnableBackButton;
    private bool m_bAccountLoaded;
    private float? m_fAccountSince;

    public void CheckAppVER()
    {
        var onFinish = CreateEventDelegate(this, nameof(OnFinishCheckAppVER), null, false, null)!;
        KQ_APICtrl.Exec(
            KQ_API.kq_check_app_version,
            onFinish,
            KQ_ResMGR.a_iTrialNO,
            KQ_ResMGR.a_iMainVersion,
            KQ_ResMGR.a_iSubVersion
        );
    }

    public void OnFinishCheckAppVER(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!KQ_AccountCtrl.IsValidReply(vRESULT, bERROR))
        {
            OfferRetry(nameof(CheckAppVER));
            return;
        }

        switch (KQ_AccountCtrl.GetResultCode(vRESULT, 0))
        {
            case 0:
                OfferRetry(nameof(CheckAppVER), "text_key_error_closed");
                break;
            case 1:
                DoMaintenanceMSG();
                break;
            case -1:
                DoVersionErrorMSG();
                break;
            default:
                InitCHART();
                break;
        }
    }

    public void InitCHART()
    {
        ShowProgressLabel(m_strLoadChartKEY, true);
        m_fAccountSince = null;
        ResetProgressValue(0);
        KQ_GlobalChartMGR.a_inst.Initialize(
            CreateEventDelegate(this, nameof(OnFinishInitCHART)),
            CreateEventDelegate(this, nameof(OnFailInitCHART))
        );
    }

    public void OnFailInitCHART() => KQ_ResMGR.a_inst.ReportDamagedContent();

    public void OnFinishInitCHART() => Start(GoToNEXT());

    public override void OnTouchBackButton()
    {
        if (!m_bEnableBackButton || !Input.Back)
            return;

        if (m_vQuitMsgUI.Exists())
        {
            DestroyUI(m_vQuitMsgUI);
            CloseQuitMsgUI();
        }
        else if (m_bToggle)
        {
            OnClickSelectCtrl();
        }
        else
        {
            OnQuitApplication();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        var vResMGR = KQ_ResMGR.a_inst;
        ResetVersionLabel();
        DisableServerList();
        vResMGR.a_vNetworkCtrl.CloseAllSession();
        vResMGR.InitMercenaryDATA(KQ_MercenaryType.None);
        vResMGR.a_bSubjugateMercenaryReward = false;

        // Whoever was thrown out in the middle of a repeat would else find the next run counting down on the map.
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        ShowProgressLabel(m_strLoginKEY, true);
        KQ_AccountMGR.a_inst.InitMGR(CreateEventDelegate(this, nameof(OnFinishFireBaseLogin)));
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vProgressBar.OrNull() is { Owner.Active: true } vBar)
        {
            var fValue = m_fAccountSince is { } fSince
                ? float.Lerp(MostShown, TablesShare, MathF.Exp((fSince - Time.UnscaledNow) / UsualAccountSeconds))
                : Math.Clamp(KQ_Progress.a_inst.a_fValue * 1.1f, 0, 1) * TablesShare;
            if (fValue != vBar.Value)
                ResetProgressValue(fValue);
        }
    }

    private IEnumerator GoToNEXT()
    {
        if (m_vSceneLoader.OrNull() is not { } vLoader)
            yield break;

        ShowProgressLabel(m_strLoadUserKEY, true);
        m_fAccountSince = Time.UnscaledNow;
        var vAccount = Start(LoadAccountDATA());
        var vGlobals = Start(KQ_ResMGR.a_inst.InitGlobalOBJs());
        yield return vAccount;
        yield return vGlobals;
        m_vProgressBar.OrNull()?.Owner.SetActive(false);
        ShowProgressLabel(null, false);
        if (vAccount.Failed || !m_bAccountLoaded)
        {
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

    private void LoadNextScene(KQ_SceneLoader vLoader)
    {
        if (!Account.IsValidSLOT(Account.a_btSlotIndex))
        {
            Account.ResetSlotIndex((byte)KQ_Util.Random(KQ_AccountCtrl.m_btSlotCount));
            vLoader.a_strTargetScene = KQ_ResMGR.CharacterScene;
        }
        else if (KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            vLoader.a_strLoadingScene = "ui_scene_load";
            (m_vStageCTRL.OrNull() ?? KQ_StageCtrl.ForIntro(Owner, vLoader)).LoadScene();
            return;
        }
        else
        {
            vLoader.a_strTargetScene = KQ_Constant.m_strSceneTown;
        }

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

    private void OfferRetry(string strRetry, string strKEY = "text_key_error_connect") =>
        AskOrQuit(strKEY, "text_key_ui_popup_retry", CreateEventDelegate(this, strRetry));
}
