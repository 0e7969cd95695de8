namespace Orvane.Game;

// Every change of screen is a change of scene, and runs through here.
public partial class KQ_ResMGR
{
    public const string StartScene = "ui_scene_start";
    public const string PatchScene = "ui_scene_patch";
    public const string LoginScene = "ui_scene_login";
    public const string CharacterScene = "ui_scene_character";
    public const string LoadingScene = "ui_scene_load";
    public const string LightLoadingScene = "ui_scene_load_l";

    private const int ScenesAFigureIsKept = 4;

    // The shares of the progress bar: bundle and level tables, then a stage's warm-up. The scene itself takes the rest.
    private const float BundleShare = 0.3f;
    private const float WarmUpShare = 0.3f;

    private string m_strCurrentScene = "";
    private SceneRequest? runningSwitch;
    private SceneRequest? waitingSwitch;

    /// <summary>Where "previous" leads.</summary>
    public string a_strPrevScene { get; set; } = "";

    /// <summary>Where "back" leads: the last scene whose screen is a hub.</summary>
    public string? a_strLastScene { get; set; }

    /// <summary>The way back has led to this scene, which can go on where the player has left it.</summary>
    public bool HasReturned { get; private set; }

    public bool a_bIsSwitching => runningSwitch != null;

    /// <summary>
    /// Changes to a scene, behind a loading scene if one is named; a stage also names its level tables and start pose.
    /// During a switch the request waits, and of several that wait the latest wins. An empty name is ignored.
    /// </summary>
    public void LoadScene(
        string? strTargetScene,
        string? strLoadingScene = null,
        string? strChartData = null,
        Vector3 vStartPOS = default,
        Vector3 vStartDIR = default,
        bool bReturns = false
    )
    {
        if (string.IsNullOrEmpty(strTargetScene) || WouldUndoRestart(strTargetScene))
            return;

        if (KQ_UIBase.IsRestartPending && strTargetScene is not (StartScene or PatchScene))
        {
            Restart();
            return;
        }

        var vRequest = new SceneRequest(
            strTargetScene,
            strLoadingScene ?? "",
            strChartData ?? "",
            vStartPOS,
            vStartDIR,
            bReturns
        );
        waitingSwitch = vRequest == runningSwitch ? null : vRequest;
        if (!a_bIsSwitching)
            Start(RunSwitches());
    }

    /// <summary>Runs the whole start-up again, the patcher included.</summary>
    public void Restart()
    {
        a_vNetworkCtrl.CloseAllSession();
        KQ_ChattingMGR.a_inst.a_vChatLog.Clear();
        Device.Current.Forum.StopWidget();
        LoadScene(StartScene, LoadingScene);
    }

    /// <summary>
    /// Tells the player that content is damaged. Retrying, like the next start, fetches everything anew.
    /// </summary>
    public void ReportDamagedContent()
    {
        ForgetInstalledContent();
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        vScreen?.EnableINPUT(true);
        vScreen?.AskOrQuit("text_key_error_content", "text_key_ui_popup_retry", new Callback(this, nameof(Restart)));
    }

    protected virtual IEnumerator LoadLevel(
        string strTargetScene,
        string strLoadingScene,
        string strChartData,
        Vector3 vStartPOS,
        Vector3 vStartDIR
    )
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        var vWaitPopup = vScreen?.BeginWaitUI(KQ_Constant.m_strWaitUI);
        vScreen?.CloseNetworkWaitUI();
        yield return Wait.EndOfFrame;
        yield return Start(a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        yield return ShowLoadingScene(strLoadingScene);

        KQ_Progress.a_inst.Init(0, BundleShare, 0, 0.5f);
        CachingDataClear(false);
        var vLevel = strChartData.Length > 0 ? KQ_GameMGR.a_inst : null;
        var vTables = vLevel.Exists() ? Start(vLevel.Load(strChartData, vStartPOS, vStartDIR)) : null;
        vLevel.OrNull()?.a_bDestroyOnLoad = false;
        yield return Start(PreLoadSceneBundle(strTargetScene));
        if (vTables != null)
            yield return vTables;

        KQ_Progress.a_inst.Clear();

        // PERF: the figures and places of a whole campaign are several hundred megabytes.
        m_vGlobalAssets[(int)BUNDLE_TYPE.Default].OrNull()?.Age(ScenesAFigureIsKept);
        ReclaimMemory();
        var bArrived = false;
        if (vTables is not { Failed: true } && vLevel.OrNull() is not { a_bLoadFailed: true })
            yield return LoadTarget(strTargetScene, vLevel, () => bArrived = true);

        vLevel.OrNull()?.a_bDestroyOnLoad = true;
        if (bArrived)
        {
            RememberScene(strTargetScene);
            yield break;
        }

        Log.Warning($"The scene \"{strTargetScene}\" or its level tables can't be loaded.");
        vScreen.OrNull()?.DestroyUI(vWaitPopup);
        ReportDamagedContent();
    }

    private static IEnumerator LoadTarget(string strScene, KQ_GameMGR? vLevel, Action onArrived)
    {
        var fDone = BundleShare;
        if (vLevel.Exists())
        {
            yield return vLevel.Start(vLevel.WarmingUP(fDone, WarmUpShare));
            fDone += WarmUpShare;
        }

        KQ_Progress.a_inst.Init(fDone, 1 - fDone, 0, 1);
        var vLoading = Scenes.LoadAsync(strScene);
        KQ_Progress.a_inst.Add(vLoading);
        yield return vLoading;
        KQ_Progress.a_inst.Clear();
        if (vLoading.Value)
            onArrived();
    }

    /// <summary>Without these the game can't be entered at all, so there is nowhere to lead back to.</summary>
    private static bool IsEssential(string strScene) =>
        strScene is StartScene or PatchScene or LoginScene or CharacterScene;

    // A restart that the service has forced must not give way to a button of the screen that it is leaving.
    private bool WouldUndoRestart(string strTarget) =>
        strTarget != PatchScene && (runningSwitch?.Target == StartScene || waitingSwitch?.Target == StartScene);

    private bool HasScene(string strScene) => m_dicSceneBundleDir.ContainsKey(strScene) || Scenes.Exists(strScene);

    private IEnumerator RunSwitches()
    {
        while (waitingSwitch is { } vRequest)
        {
            (runningSwitch, waitingSwitch, HasReturned) = (vRequest, null, vRequest.Returns);
            var vChange = Start(
                HasScene(vRequest.Target) || IsEssential(vRequest.Target)
                    ? LoadLevel(
                        vRequest.Target,
                        vRequest.LoadingScene,
                        vRequest.ChartData,
                        vRequest.Position,
                        vRequest.Direction
                    )
                    : LeadBackFrom(vRequest.Target)
            );
            yield return vChange;
            if (vChange.Failed)
                ReportDamagedContent();
        }

        runningSwitch = null;
    }

    // Through a real switch, because the screen that asked may already have hidden its menus or shut off its input.
    private IEnumerator LeadBackFrom(string strMissingScene)
    {
        Log.Warning($"There is no scene \"{strMissingScene}\"; going to the characters instead.");

        // Whoever has only just signed in did not ask for any place, so there is nothing to apologise for.
        var bWasAskedFor = Scenes.Current != LoginScene;
        yield return LoadLevel(CharacterScene, "", "", default, default);
        if (bWasAskedFor && Scenes.Current == CharacterScene)
            CurrentScreen?.ShowMessage(Localization.Get("text_key_error_scene_missing"));
    }

    private IEnumerator ShowLoadingScene(string strNamed)
    {
        KQ_Progress.a_inst.Init(0, 0, 0, 0);
        if (strNamed.Length > 0 || a_bIsLowDevice)
        {
            yield return Scenes.LoadAsync(strNamed.Length > 0 ? strNamed : LightLoadingScene);
            yield return Wait.EndOfFrame;
        }
    }

    private void RememberScene(string strScene)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (strScene != m_strCurrentScene)
        {
            if (m_strCurrentScene.Length > 0)
                a_strPrevScene = m_strCurrentScene;

            if (vScreen is { a_bUsePrev: true })
                m_strCurrentScene = strScene;
        }

        if (vScreen is { a_bUseBack: true })
            a_strLastScene = strScene;
    }

    private sealed record SceneRequest(
        string Target,
        string LoadingScene,
        string ChartData,
        Vector3 Position,
        Vector3 Direction,
        bool Returns
    );
}
