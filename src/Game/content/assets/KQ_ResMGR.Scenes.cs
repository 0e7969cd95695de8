namespace Orvane.Game;

// Changes scenes. Each screen is a scene of its own.
public partial class KQ_ResMGR
{
    public const string StartScene = "ui_scene_start";
    public const string PatchScene = "ui_scene_patch";
    public const string LoginScene = "ui_scene_login";
    public const string CharacterScene = "ui_scene_character";
    public const string LoadingScene = "ui_scene_load";
    public const string LightLoadingScene = "ui_scene_load_l";

    /// <summary>Models that no scene has used stay in memory for so many changes of scene.</summary>
    private const int ScenesUntilModelIsUnloaded = 4;

    /// <summary>How much of the loading bar the bundle and the level tables fill.</summary>
    private const float BundleShare = 0.3f;

    /// <summary>For a stage: how much of the loading bar its monsters fill. The scene fills the rest.</summary>
    private const float WarmUpShare = 0.3f;

    /// <summary>
    /// Screens that the buttons of the top bar open. So players often open one again from the next screen.
    /// </summary>
    private static readonly string[] TopBarScreens =
    [
        KQ_Constant.m_strSceneInven,
        KQ_Constant.m_strSceneShop,
        "ui_scene_skill",
    ];

    /// <summary>Name of the current scene, or of the last one to which players can go back.</summary>
    private string m_strCurrentScene = "";

    /// <summary>The change of scene that is running, or null.</summary>
    private SceneRequest? m_vRunningRequest;

    /// <summary>The change of scene that follows the running one, or null.</summary>
    private SceneRequest? m_vNextRequest;

    /// <summary>The scene from which the player has come to the current one.</summary>
    public string a_strPrevScene { get; set; } = "";

    /// <summary>The scene of the last main screen, such as the town. The "Back" button leads there.</summary>
    public string? a_strLastScene { get; set; }

    /// <summary>
    /// True if a "Back" button has led to the current scene. Its screen can then show what the player has seen there
    /// last.
    /// </summary>
    public bool HasReturned { get; private set; }

    public bool a_bIsSwitching => m_vRunningRequest != null;

    /// <summary>
    /// Changes the scene. If another change is running, this one follows it. If several changes wait, only the last one
    /// is done.
    /// </summary>
    /// <param name="strTargetScene">The new scene. If it is null or empty, nothing happens.</param>
    /// <param name="strLoadingScene">The scene that is shown meanwhile, or null.</param>
    /// <param name="strChartData">For a stage: the file with the tables of its level.</param>
    /// <param name="vStartPOS">For a stage: the position of the hero at the beginning.</param>
    /// <param name="vStartDIR">For a stage: the rotation of the hero at the beginning, in degrees.</param>
    /// <param name="bReturns">True if a "Back" button leads to the scene. See <see cref="HasReturned"/>.</param>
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

        bool isStartUp = strTargetScene is StartScene or PatchScene;
        if (KQ_UIBase.IsRestartPending && !isStartUp)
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
        m_vNextRequest = vRequest == m_vRunningRequest ? null : vRequest;
        if (!a_bIsSwitching)
            Start(RunRequests());
    }

    /// <summary>Starts the game again from the first scene, including the update.</summary>
    public void Restart()
    {
        a_vNetworkCtrl.CloseAllSession();
        KQ_ChattingMGR.a_inst.a_vChatLog.Clear();
        Device.Current.Forum.StopWidget();
        LoadScene(StartScene, LoadingScene);
    }

    /// <summary>
    /// Opens the current menu again after the account was reloaded. If players cannot come back to this menu, opens the
    /// one before. A stage stays open.
    /// </summary>
    public void ReopenMenu()
    {
        if (Stage == null && !a_bIsSwitching)
            LoadScene(m_strCurrentScene, bReturns: true);
    }

    /// <summary>
    /// Tells the player that files are damaged, and offers to restart the game. The update then downloads everything
    /// again.
    /// </summary>
    public void ReportDamagedContent()
    {
        ForgetInstalledContent();
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        vScreen?.EnableINPUT(true);
        vScreen?.AskOrQuit("text_key_error_content", "text_key_ui_popup_retry", new Callback(this, nameof(Restart)));
    }

    /// <summary>
    /// Leaves the current scene and loads another one. If that fails, tells the player that files are damaged.
    /// </summary>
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

        KQ_Progress.a_inst.Init(fRANGE: BundleShare, fWWW_RANGE: 0.5f);
        CachingDataClear(bUnloadAll: false);

        // The tables of the level are loaded while the bundle of the scene is being opened.
        var vLevel = strChartData.Length > 0 ? KQ_GameMGR.a_inst : null;
        var vLoadingTables = vLevel.Exists() ? Start(vLevel.Load(strChartData, vStartPOS, vStartDIR)) : null;

        // The level must not be destroyed together with the old scene.
        vLevel.OrNull()?.a_bDestroyOnLoad = false;
        yield return Start(PreLoadSceneBundle(strTargetScene));
        if (vLoadingTables != null)
            yield return vLoadingTables;

        KQ_Progress.a_inst.Clear();

        // PERF: without this, the models and places of all stages would fill several hundred megabytes of memory.
        m_vGlobalAssets[(int)BUNDLE_TYPE.Default].OrNull()?.Age(ScenesUntilModelIsUnloaded);
        ReclaimMemory();

        bool isSceneLoaded = false;
        bool hasTablesFailed = vLoadingTables is { Failed: true } || vLevel.OrNull() is { a_bLoadFailed: true };
        if (!hasTablesFailed)
            yield return LoadTarget(strTargetScene, vLevel, onLoaded: () => isSceneLoaded = true);

        vLevel.OrNull()?.a_bDestroyOnLoad = true;
        if (isSceneLoaded)
        {
            RememberScene(strTargetScene);
            yield break;
        }

        Log.Warning($"The scene \"{strTargetScene}\" or its level tables can't be loaded.");
        vScreen.OrNull()?.DestroyUI(vWaitPopup);
        ReportDamagedContent();
    }

    /// <summary>Loads a scene, and for a stage before that its monsters.</summary>
    /// <param name="vLevel">The level of the stage. Null for other scenes.</param>
    /// <param name="onLoaded">Runs if the scene could be loaded.</param>
    private static IEnumerator LoadTarget(string strScene, KQ_GameMGR? vLevel, Action onLoaded)
    {
        // The bundle and the level tables are loaded already, and have filled this share of the loading bar.
        float fDone = BundleShare;
        if (vLevel.Exists())
        {
            yield return vLevel.Start(vLevel.WarmingUP(fDone, WarmUpShare));
            fDone += WarmUpShare;
        }

        KQ_Progress.a_inst.Init(fDone, fRANGE: 1 - fDone);
        var vLoading = Scenes.LoadAsync(strScene);
        KQ_Progress.a_inst.Add(vLoading);
        yield return vLoading;
        KQ_Progress.a_inst.Clear();
        if (vLoading.Value)
            onLoaded();
    }

    /// <summary>Returns true if the game cannot be played without this scene.</summary>
    private static bool IsEssential(string strScene) =>
        strScene is StartScene or PatchScene or LoginScene or CharacterScene;

    /// <summary>
    /// Returns true if a change of scene must be ignored because the game is restarting. Otherwise a button of the old
    /// screen could cancel a restart that the service has requested. Only the update can follow.
    /// </summary>
    private bool WouldUndoRestart(string strTarget)
    {
        bool isRestarting = m_vRunningRequest?.Target == StartScene || m_vNextRequest?.Target == StartScene;
        return isRestarting && strTarget != PatchScene;
    }

    private bool HasScene(string strScene) => m_dicSceneBundleDir.ContainsKey(strScene) || Scenes.Exists(strScene);

    /// <summary>Changes the scene, and again as long as there are further requests.</summary>
    private IEnumerator RunRequests()
    {
        while (m_vNextRequest is { } vRequest)
        {
            m_vRunningRequest = vRequest;
            m_vNextRequest = null;

            // After a "Back" button, the screen can show what the player has seen there last.
            HasReturned = vRequest.Returns;
            if (StartsWithNewFocus(vRequest))
                FocusOrder.ForgetScreen(vRequest.Target);

            var vChange = Start(RunRequest(vRequest));
            yield return vChange;

            // A damaged file makes loading end with an exception.
            if (vChange.Failed)
                ReportDamagedContent();
        }

        m_vRunningRequest = null;
    }

    /// <summary>
    /// Returns true if the keyboard focus begins at the default place of the requested screen, and not where it was
    /// when the player left that screen.
    /// </summary>
    private bool StartsWithNewFocus(SceneRequest vRequest)
    {
        // Players often open these screens again, to do something else there.
        bool bOpensFromTopBar = !vRequest.Returns && TopBarScreens.Contains(vRequest.Target);

        // From the town, players go to the map for their next stage, not for the one that they last looked at.
        bool bOpensMap =
            m_strCurrentScene == KQ_Constant.m_strSceneTown && vRequest.Target == KQ_Constant.m_strSceneStage;

        // The costume shop always starts with the first costume. If the focus were still on "Buy", the player could buy
        // the wrong one.
        bool bOpensCostumeShop = vRequest.Target == KQ_Constant.m_strSceneCostumeShop;
        return bOpensFromTopBar || bOpensMap || bOpensCostumeShop;
    }

    /// <summary>Loads the requested scene, or the screen of the heroes if that scene does not exist.</summary>
    private IEnumerator RunRequest(SceneRequest vRequest)
    {
        // An essential scene, such as the login, is loaded even if it is missing, so that the failure is reported.
        if (!HasScene(vRequest.Target) && !IsEssential(vRequest.Target))
            return OpenCharacterScene(vRequest.Target);

        return LoadLevel(
            vRequest.Target,
            vRequest.LoadingScene,
            vRequest.ChartData,
            vRequest.Position,
            vRequest.Direction
        );
    }

    /// <summary>
    /// Opens the screen of the heroes instead of a scene that does not exist, and tells the player. The current screen
    /// cannot just stay open, because it may have hidden its menus already.
    /// </summary>
    private IEnumerator OpenCharacterScene(string strMissingScene)
    {
        Log.Warning($"There is no scene \"{strMissingScene}\"; going to the characters instead.");

        // After the login, the player has not asked for any scene, so a message would only confuse them.
        bool isAfterLogin = Scenes.Current == LoginScene;
        yield return LoadLevel(CharacterScene, "", "", vStartPOS: default, vStartDIR: default);
        if (!isAfterLogin && Scenes.Current == CharacterScene)
            CurrentScreen?.ShowMessage(Localization.Get("text_key_error_scene_missing"));
    }

    /// <summary>Shows the requested loading scene. Weak devices show a simple one if none was requested.</summary>
    private IEnumerator ShowLoadingScene(string strLoadingScene)
    {
        KQ_Progress.a_inst.Init(0, 0, 0, 0);
        if (strLoadingScene.Length == 0 && a_bIsLowDevice)
            strLoadingScene = LightLoadingScene;
        if (strLoadingScene.Length == 0)
            yield break;

        yield return Scenes.LoadAsync(strLoadingScene);
        yield return Wait.EndOfFrame;
    }

    /// <summary>Remembers where the buttons "Back" and "Previous" lead.</summary>
    /// <param name="strScene">The scene that has just been loaded. The current screen belongs to it.</param>
    private void RememberScene(string strScene)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        bool isMainScreen = vScreen is { a_bUseBack: true };
        if (isMainScreen)
            a_strLastScene = strScene;

        if (strScene != m_strCurrentScene)
            RememberForPrevious(strScene, isReachable: vScreen is { a_bUsePrev: true });
    }

    /// <summary>Makes the button "Previous" of the new screen lead to the screen before it.</summary>
    /// <param name="isReachable">False if the button must never lead to the new screen.</param>
    private void RememberForPrevious(string strNewScene, bool isReachable)
    {
        if (m_strCurrentScene.Length > 0)
            a_strPrevScene = m_strCurrentScene;

        if (isReachable)
            m_strCurrentScene = strNewScene;
    }

    /// <summary>A requested change of scene. See <see cref="LoadScene"/>.</summary>
    private sealed record SceneRequest(
        string Target,
        string LoadingScene,
        string ChartData,
        Vector3 Position,
        Vector3 Direction,
        bool Returns
    );
}
