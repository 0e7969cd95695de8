namespace Orvane.Game;

/// <summary>
/// The screen that updates the game's content at each start. It asks for the permission to write files, checks the
/// network, asks the service which files are new, downloads them, and opens the content. Then it goes on to the login.
/// </summary>
[OptionalColumns("URL", Call = KQ_API.kq_service_status)]
[OptionalColumns("iVersion", "strLocalPath", "strRemotePath", Call = KQ_API.kq_get_patch_list)]
public partial class KQ_PatchUI : KQ_UIBase
{
    [TextKey]
    public const string m_strPermissionMSG = "text_key_permission_req";

    [TextKey]
    public const string m_strPermissionDeniedMSG = "text_key_permission_denied";

    [TextKey]
    public const string m_strDownloadPatch = "text_key_download_patch";

    [TextKey]
    public const string m_strLoadABs = "text_key_loading_base_asset";

    [TextKey]
    private const string CannotConnect = "text_key_error_connect";

    [TextKey]
    private const string Offline = "text_key_ui_network_state1";

    [TextKey]
    private const string Retry = "text_key_ui_popup_retry";

    [TextKey]
    private const string Quit = "text_key_ui_quit";
    private const string m_strPatchRoot = "Android";

    /// <summary>
    /// Status of a service that is closed. Every other status except maintenance means that it is open.
    /// </summary>
    private const int StatusClosed = 0;
    private const int StatusMaintenance = 1;

    private static readonly IReadOnlyList<string> m_strSDWritePermission =
    [
        "android.permission.WRITE_EXTERNAL_STORAGE",
    ];

    /// <summary>Runs when the screen starts. The layout must list <see cref="CheckRuntimePermission"/>.</summary>
    public List<Callback> m_vOnStartUI = [];

    /// <summary>The version of the game and its content.</summary>
    public Label? m_vVersionNUM;

    /// <summary>Opens the login scene. It is shown when the content is ready.</summary>
    [Needed]
    public SceneObject? m_vFinishCtrl;

    /// <summary>Shown while the screen waits for a reply of the service.</summary>
    public SceneObject? m_vCheckingCtrl;

    /// <summary>Web address of the folder with the files of the update.</summary>
    private string m_strPathURL = "";

    /// <summary>The version of the content on the service.</summary>
    private int m_iStorageVersion;

    /// <summary>The version that the installed content has after the files that have been downloaded so far.</summary>
    private int m_iLatestVersion;

    public enum STEP
    {
        CheckPermission = 0,
        CheckNetwork = 1,
        DownloadPatch = 2,
        LoadABs = 3,
        LoadLoginUI = 4,
        Count = 5,
    }

    public STEP a_eSTEP { get; private set; } = STEP.Count;

    public void StartUI() => m_vOnStartUI.Run();

    public void PlayMovie() { }

    /// <summary>Starts the update. On some devices, the player must first allow the game to write files.</summary>
    public void CheckRuntimePermission()
    {
        a_eSTEP = STEP.CheckPermission;
        Device.Current.Permissions.Check(
            m_strSDWritePermission,
            CreateAction(nameof(OnRPGranted)),
            CreateAction(nameof(OnCheckRPDenied))
        );
    }

    public void OnCheckRPDenied() => ShowQuestion(m_strPermissionMSG, ("text_key_ui_ok", Call(nameof(RequestRP))));

    public void RequestRP() =>
        Device.Current.Permissions.Request(
            m_strSDWritePermission,
            CreateAction(nameof(OnRPGranted)),
            CreateAction(nameof(OnRequestRPDenied))
        );

    public void OnRequestRPDenied() => AskRetryOrQuit(m_strPermissionDeniedMSG, Call(nameof(RequestRP)));

    public void OnRPGranted() => CheckNetworkConnect();

    public void CheckNetworkConnect()
    {
        a_eSTEP = STEP.CheckNetwork;
        if (Device.Current.Network.Reachability == Reachability.None)
            AskRetryOrQuit(Offline, Call(nameof(CheckNetworkConnect)));
        else
            CheckService();
    }

    /// <summary>Asks the service whether it is open.</summary>
    public void CheckService()
    {
        m_vCheckingCtrl.OrNull()?.SetActive(true);
        KQ_APICtrl.Exec(KQ_API.kq_service_status, Call(nameof(OnFinishCheckService)), KQ_ResMGR.a_iTrialNO);
    }

    /// <summary>Continues if the service is open. Otherwise tells the player why they cannot play.</summary>
    public void OnFinishCheckService(JsonNode? vData, bool bError, string? strError)
    {
        m_vCheckingCtrl.OrNull()?.SetActive(false);
        if (!IsSuccess(vData, bError))
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(CheckService)));
            return;
        }

        var vStatus = vData?["table0"]?[0];
        int iStatus = KQ_JSONCtrl.GetINT(vStatus, "Result");
        if (iStatus == StatusMaintenance)
        {
            DoMaintenanceMSG();
            return;
        }

        if (iStatus == StatusClosed)
        {
            AskRetryOrQuit("text_key_error_closed", Call(nameof(CheckService)));
            return;
        }

        if (FindTrustedAddress(vStatus) is not { } strAddress)
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(CheckService)));
            return;
        }

        KQ_APICtrl.SetURL(strAddress);
        GetPatchList();
    }

    /// <summary>Asks the service which files are newer than the installed content.</summary>
    public void GetPatchList()
    {
        a_eSTEP = STEP.CheckNetwork;
        m_vCheckingCtrl.OrNull()?.SetActive(true);
        KQ_APICtrl.Exec(
            KQ_API.kq_get_patch_list,
            Call(nameof(OnPatchList)),
            KQ_ResMGR.a_iBundleVersion,
            KQ_ResMGR.a_iMainVersion,
            KQ_ResMGR.a_iSubVersion
        );
    }

    /// <summary>Downloads the listed files. If there are none, opens the installed content.</summary>
    public void OnPatchList(JsonNode? vData, bool bError, string? strError)
    {
        m_vCheckingCtrl.OrNull()?.SetActive(false);
        if (!IsSuccess(vData, bError))
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(GetPatchList)));
            return;
        }

        var vHead = vData?["table0"]?[0];
        var vFiles = vData?.Rows("table1") ?? [];
        bool isVersionAccepted = KQ_JSONCtrl.GetINT(vHead, "Result") == 0;
        if (!isVersionAccepted)
        {
            OnAppVersionMismatch();
            return;
        }

        if (vFiles.Count == 0)
        {
            LoadGlobalAssetBundles();
            return;
        }

        if (FindFileFolder(vHead) is not { } strFolder)
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(GetPatchList)));
            return;
        }

        m_strPathURL = strFolder;
        m_iStorageVersion = KQ_JSONCtrl.GetINT(vHead, "ibundleVersion");

        // The installed content can be newer than the service, for example after a change to another service. The
        // service has listed all its files then.
        if (m_iStorageVersion < KQ_ResMGR.a_iBundleVersion)
            ForgetInstalledContent();
        ListFiles(vFiles);
        DownloadAfterNetworkScan();
    }

    /// <summary>Tells the player that the service needs a newer version of the game.</summary>
    public void OnAppVersionMismatch()
    {
        Time.Scale = 0;
        DoVersionErrorMSG();
    }

    /// <summary>Starts the download. If the player pays for mobile data, asks before.</summary>
    public void DownloadAfterNetworkScan()
    {
        var onAgain = Call(nameof(DownloadAfterNetworkScan));
        switch (Device.Current.Network.Reachability)
        {
            case Reachability.LocalNetwork:
                DoStartPatch();
                break;
            case Reachability.CarrierData:
                ShowQuestion(
                    "text_key_ui_network_state2",
                    (Retry, onAgain),
                    ("text_key_ui_continue", Call(nameof(DoStartPatch))),
                    (Quit, Call(nameof(QuitApplication)))
                );
                break;
            default:
                AskRetryOrQuit(Offline, onAgain);
                break;
        }
    }

    public void LoadGlobalAssetBundles() => Start(LoadGlobalABs());

    /// <summary>
    /// Opens the content after the update, and then goes on to the login. If a file is damaged, offers to download it
    /// again.
    /// </summary>
    public IEnumerator LoadGlobalABs()
    {
        var vResources = KQ_ResMGR.a_inst;

        // The update is complete, so the next start of the game has no download to continue.
        yield return vResources.SaveLocalConfigInBackground(m_iLatestVersion);
        m_vJournal.Clear();
        ResetVersionLabel();
        Log.Info($"The content is up to date: {KQ_ResMGR.a_strAppVersion}");

        vResources.ResetContentDamaged();
        foreach (var vOpening in StartOpeningContent())
            yield return vOpening;

        KQ_Progress.a_inst.Clear();
        EnableProgressBar(false);
        if (vResources.a_bContentDamaged)
        {
            OfferRepair();
            yield break;
        }

        m_vFinishCtrl.OrNull()?.SetActive(true);
        a_eSTEP = STEP.LoadLoginUI;
    }

    /// <summary>Opens the bundles that all scenes need and the directory of all others, at the same time.</summary>
    private Coroutine[] StartOpeningContent()
    {
        var vResources = KQ_ResMGR.a_inst;
        var vDirectory = Start(vResources.InitializeAssetBundle());

        // The progress bar begins only here, so that it does not count the directory.
        KQ_Progress.a_inst.Init();
        EnableProgressBar(true);
        ResetFormatKEY(m_vProgressLabel, m_strLoadABs);
        a_eSTEP = STEP.LoadABs;
        return
        [
            Start(vResources.InitAtlasAsset()),
            Start(vResources.ReloadBaseAsset()),
            Start(vResources.InitDefaultAsset()),
            Start(vResources.InitSoundAsset()),
            Start(vResources.InitFXAsset()),
            Start(vResources.InitUIAsset()),
            Start(vResources.InitLoadUIAsset()),
            vDirectory,
        ];
    }

    public void ResetVersionLabel() => m_vVersionNUM.OrNull()?.Text = KQ_ResMGR.a_strAppVersion;

    /// <summary>
    /// Runs in every frame. During a download, the "Back" key asks whether to quit. Pressed again, it closes the
    /// question. The question also closes when the download ends.
    /// </summary>
    public override void OnTouchBackButton()
    {
        bool isDownloading = a_eSTEP == STEP.DownloadPatch && !m_bStopped;
        bool isBackPressed = isDownloading && Input.Back;
        if (!m_vQuitMsgUI.Exists())
        {
            if (isBackPressed)
                OnQuitApplication();
        }
        else if (isBackPressed || !isDownloading)
        {
            DestroyUI(m_vQuitMsgUI);
            CloseQuitMsgUI();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iLatestVersion = KQ_ResMGR.a_iBundleVersion;
        a_eAutoUpdate = KQ_AutoUpdateMsgType.None;
        KQ_APICtrl.InitURL();
        ResetVersionLabel();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        StartUI();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        ShowProgress();
    }

    private static bool IsSuccess(JsonNode? vReply, bool bFailed) =>
        !bFailed && KQ_JSONCtrl.GetINT(vReply, "result", iDefault: -1) == 0;

    /// <summary>
    /// Returns the web address in a row, or null if it is not safe. Only an encrypted connection, or one to this
    /// computer, is safe. With any other, others could read the account's data or replace the content.
    /// </summary>
    private static string? FindTrustedAddress(JsonNode? vRow)
    {
        if (KQ_JSONCtrl.Get(vRow, "URL") is not { } strText || !PageAddress.IsWeb(strText, out var vAddress))
            return null;

        bool isSafe = vAddress.Scheme == Uri.UriSchemeHttps || vAddress.IsLoopback;
        return isSafe ? strText : null;
    }

    /// <summary>
    /// Returns the web address of the folder with the files of the update, or null if it is not safe.
    /// </summary>
    private static string? FindFileFolder(JsonNode? vHead)
    {
        if (FindTrustedAddress(vHead) is not { } strServer)
            return null;

        string strSubfolder = KQ_JSONCtrl.Get(vHead, "PathTail", "");
        string strPath = $"{strServer}{m_strPatchRoot}/";
        return strSubfolder.Length > 0 ? $"{strPath}{strSubfolder}/" : strPath;
    }

    /// <summary>Makes the update download all files again.</summary>
    private void ForgetInstalledContent()
    {
        KQ_ResMGR.a_inst.ForgetInstalledContent();
        m_iLatestVersion = KQ_ResMGR.a_iBundleVersion;
        ResetVersionLabel();
    }

    private void OfferRepair()
    {
        ForgetInstalledContent();
        a_eSTEP = STEP.CheckNetwork;
        AskRetryOrQuit("text_key_error_content", Call(nameof(GetPatchList)));
    }

    private void AskRetryOrQuit(string strMessageKey, Callback onRetry) => AskOrQuit(strMessageKey, Retry, onRetry);

    /// <summary>
    /// Shows a question. The player must press one of the buttons, because nothing else on this screen can be used.
    /// </summary>
    private void ShowQuestion(string strMessageKey, params (string CaptionKey, Callback OnClick)[] vButtons)
    {
        var vBox = MessageBox(
            (KQ_MBType)(vButtons.Length - 1),
            Localization.Get(strMessageKey),
            [.. vButtons.Select(vButton => vButton.CaptionKey)],
            [.. vButtons.Select(vButton => new[] { vButton.OnClick })]
        );
        KQ_MessageBoxCtrl.RequireAnswer(vBox);
    }

    /// <summary>Creates a callback that calls a method of this screen.</summary>
    private Callback Call(string strOperation) => new(this, strOperation);

    /// <summary>
    /// Creates an action for the device that calls a method of this screen. Does nothing if the screen has been closed.
    /// </summary>
    private Action CreateAction(string strOperation) => () => Call(strOperation).Run();
}
