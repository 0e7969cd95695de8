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

    public bool a_bIsSwitching => runningSwitch != null;

    /// <summary>
    /// Changes to a scene, behind a loading scene if one is named; a stage also names its level tables and start pose.
    /// During a switch the request waits, and of several that wait the latest wins. An empty name is ignored.
    /// </summary>
    public void LoadScene(
        string? strTargetScene, string? strLoadingScene = null, string? strChartData = null, Vector3 vStartPOS = default,
        Vector3 vStartDIR = default)
    {
        if (string.IsNullOrEmpty(strTargetScene) || WouldUndoRestart(strTargetScene))
            return;

        var request = new SceneRequest(strTargetScene, strLoadingScene ?? "", strChartData ?? "", vStartPOS, vStartDIR);
        waitingSwitch = request == runningSwitch ? null : request;
        if (!a_bIsSwitching)
            Start(RunSwitches());
    }

    /// <summary>Runs the whole start-up again, the patcher included.</summary>
    public void Restart() => LoadScene(StartScene, LoadingScene);

    /// <summary>Tells the player that content is damaged. Retrying, like the next start, fetches everything anew.</summary>
    public void ReportDamagedContent()
    {
        ForgetInstalledContent();
        var screen = KQ_UIBase.a_vCurrentUI.OrNone();
        screen?.EnableINPUT(true);
        screen?.AskOrQuit("text_key_error_content", "text_key_ui_popup_retry", new Callback(this, nameof(Restart)));
    }

    protected virtual IEnumerator LoadLevel(
        string strTargetScene, string strLoadingScene, string strChartData, Vector3 vStartPOS, Vector3 vStartDIR)
    {
        var screen = KQ_UIBase.a_vCurrentUI.OrNone();
        var waitPopup = screen?.BeginWaitUI(KQ_Constant.m_strWaitUI);
        screen?.CloseNetworkWaitUI();
        yield return Wait.EndOfFrame;
        yield return Start(a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        yield return ShowLoadingScene(strLoadingScene);

        KQ_Progress.a_inst.Init(0, BundleShare, 0, 0.5f);
        CachingDataClear(false);
        var level = strChartData.Length > 0 ? KQ_GameMGR.a_inst : null;
        var tables = level.Exists() ? Start(level.Load(strChartData, vStartPOS, vStartDIR)) : null;
        level.OrNone()?.a_bDestroyOnLoad = false;
        yield return Start(PreLoadSceneBundle(strTargetScene));
        if (tables != null)
            yield return tables;

        KQ_Progress.a_inst.Clear();

        // PERF: the figures and places of a whole campaign are several hundred megabytes.
        m_vGlobalAssets[(int)BUNDLE_TYPE.Default].OrNone()?.Age(ScenesAFigureIsKept);
        ReclaimMemory();
        var arrived = false;
        if (tables is not { Failed: true } && level.OrNone() is not { a_bLoadFailed: true })
            yield return LoadTarget(strTargetScene, level, () => arrived = true);

        level.OrNone()?.a_bDestroyOnLoad = true;
        if (arrived)
        {
            RememberScene(strTargetScene);
            yield break;
        }

        Log.Warning($"The scene \"{strTargetScene}\" or its level tables can't be loaded.");
        screen.OrNone()?.DestroyUI(waitPopup);
        ReportDamagedContent();
    }

    private static IEnumerator LoadTarget(string scene, KQ_GameMGR? level, Action arrived)
    {
        var done = BundleShare;
        if (level.Exists())
        {
            yield return level.Start(level.WarmingUP(done, WarmUpShare));
            done += WarmUpShare;
        }

        KQ_Progress.a_inst.Init(done, 1 - done, 0, 1);
        var loading = Scenes.LoadAsync(scene);
        KQ_Progress.a_inst.Add(loading);
        yield return loading;
        KQ_Progress.a_inst.Clear();
        if (loading.Value)
            arrived();
    }

    /// <summary>Without these the game can't be entered at all, so there is nowhere to lead back to.</summary>
    private static bool IsEssential(string scene) => scene is StartScene or PatchScene or LoginScene or CharacterScene;

    // A restart that the service has forced must not give way to a button of the screen that it is leaving.
    private bool WouldUndoRestart(string target) =>
        target != PatchScene && (runningSwitch?.Target == StartScene || waitingSwitch?.Target == StartScene);

    private bool HasScene(string scene) => m_dicSceneBundleDir.ContainsKey(scene) || Scenes.Exists(scene);

    private IEnumerator RunSwitches()
    {
        while (waitingSwitch is { } request)
        {
            (runningSwitch, waitingSwitch) = (request, null);
            var change = Start(HasScene(request.Target) || IsEssential(request.Target)
                ? LoadLevel(request.Target, request.LoadingScene, request.ChartData, request.Position, request.Direction)
                : LeadBackFrom(request.Target));
            yield return change;
            if (change.Failed)
                ReportDamagedContent();
        }

        runningSwitch = null;
    }

    // Through a real switch, because the screen that asked may already have hidden its menus or shut off its input.
    private IEnumerator LeadBackFrom(string missingScene)
    {
        Log.Warning($"There is no scene \"{missingScene}\"; going to the characters instead.");

        // Whoever has only just signed in did not ask for any place, so there is nothing to apologise for.
        var wasAskedFor = Scenes.Current != LoginScene;
        yield return LoadLevel(CharacterScene, "", "", default, default);
        if (wasAskedFor && Scenes.Current == CharacterScene)
            Screen?.Tell(Localization.Get("text_key_error_scene_missing"));
    }

    private IEnumerator ShowLoadingScene(string named)
    {
        KQ_Progress.a_inst.Init(0, 0, 0, 0);
        if (named.Length > 0 || a_bIsLowDevice)
        {
            yield return Scenes.LoadAsync(named.Length > 0 ? named : LightLoadingScene);
            yield return Wait.EndOfFrame;
        }
    }

    private void RememberScene(string scene)
    {
        var screen = KQ_UIBase.a_vCurrentUI.OrNone();
        if (scene != m_strCurrentScene)
        {
            if (m_strCurrentScene.Length > 0)
                a_strPrevScene = m_strCurrentScene;

            if (screen is { a_bUsePrev: true })
                m_strCurrentScene = scene;
        }

        if (screen is { a_bUseBack: true })
            a_strLastScene = scene;
    }

    private sealed record SceneRequest(string Target, string LoadingScene, string ChartData, Vector3 Position, Vector3 Direction);
}
