namespace Orvane.Game;

/// <summary>
/// The screen that brings the content up to date at every start: permission, network, service, download, bundles.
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
    private const int Closed = 0;
    private const int Maintenance = 1;

    private static readonly IReadOnlyList<string> m_strSDWritePermission =
    [
        "android.permission.WRITE_EXTERNAL_STORAGE",
    ];

    /// <summary>Run when the screen starts; one of them must be <see cref="CheckRuntimePermission"/>.</summary>
    public List<Callback> m_vOnStartUI = [];

    /// <summary>Shows the client's version.</summary>
    public Label? m_vVersionNUM;

    /// <summary>Shown when everything is done; it leads on to the login scene.</summary>
    [Needed]
    public SceneObject? m_vFinishCtrl;

    /// <summary>Shown while the service is being asked, before there is any progress to show.</summary>
    public SceneObject? m_vCheckingCtrl;

    private string m_strPathURL = "";
    private int m_iStorageVersion;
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

    public void CheckRuntimePermission()
    {
        a_eSTEP = STEP.CheckPermission;
        Device.Current.Permissions.Check(
            m_strSDWritePermission,
            Answer(nameof(OnRPGranted)),
            Answer(nameof(OnCheckRPDenied))
        );
    }

    public void OnCheckRPDenied() => Ask(m_strPermissionMSG, ("text_key_ui_ok", Call(nameof(RequestRP))));

    public void RequestRP() =>
        Device.Current.Permissions.Request(
            m_strSDWritePermission,
            Answer(nameof(OnRPGranted)),
            Answer(nameof(OnRequestRPDenied))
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

    public void CheckService()
    {
        m_vCheckingCtrl.OrNull()?.SetActive(true);
        KQ_APICtrl.Exec(KQ_API.kq_service_status, Call(nameof(OnFinishCheckService)), KQ_ResMGR.a_iTrialNO);
    }

    public void OnFinishCheckService(JsonNode? vData, bool bError, string? strError)
    {
        m_vCheckingCtrl.OrNull()?.SetActive(false);
        if (!Succeeded(vData, bError))
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(CheckService)));
            return;
        }

        var vStatus = vData?["table0"]?[0];
        switch (KQ_JSONCtrl.GetINT(vStatus, "Result"))
        {
            case Maintenance:
                DoMaintenanceMSG();
                break;
            case Closed:
                AskRetryOrQuit("text_key_error_closed", Call(nameof(CheckService)));
                break;
            case var _ when TrustedAddress(vStatus) is { } strAddress:
                KQ_APICtrl.SetURL(strAddress);
                GetPatchList();
                break;
            default:
                AskRetryOrQuit(CannotConnect, Call(nameof(CheckService)));
                break;
        }
    }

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

    public void OnPatchList(JsonNode? vData, bool bError, string? strError)
    {
        m_vCheckingCtrl.OrNull()?.SetActive(false);
        var vHead = vData?["table0"]?[0];
        var vFiles = vData?.Rows("table1") ?? [];
        if (!Succeeded(vData, bError))
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(GetPatchList)));
        }
        else if (KQ_JSONCtrl.GetINT(vHead, "Result") != 0)
        {
            OnAppVersionMismatch();
        }
        else if (vFiles.Count == 0)
        {
            LoadGlobalAssetBundles();
        }
        else if (FileFolderOf(vHead) is { } strFolder)
        {
            m_strPathURL = strFolder;
            m_iStorageVersion = KQ_JSONCtrl.GetINT(vHead, "ibundleVersion");
            if (m_iStorageVersion < KQ_ResMGR.a_iBundleVersion)
                ForgetInstalledContent();
            ListFiles(vFiles);
            DownloadAfterNetworkScan();
        }
        else
        {
            AskRetryOrQuit(CannotConnect, Call(nameof(GetPatchList)));
        }
    }

    public void OnAppVersionMismatch()
    {
        Time.Scale = 0;
        DoVersionErrorMSG();
    }

    public void DownloadAfterNetworkScan()
    {
        var onAgain = Call(nameof(DownloadAfterNetworkScan));
        switch (Device.Current.Network.Reachability)
        {
            case Reachability.LocalNetwork:
                DoStartPatch();
                break;
            case Reachability.CarrierData:
                Ask(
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

    public IEnumerator LoadGlobalABs()
    {
        var vResources = KQ_ResMGR.a_inst;
        yield return vResources.SaveLocalConfigInBackground(m_iLatestVersion);
        m_vJournal.Clear();
        ResetVersionLabel();
        Log.Info($"The content is up to date: {KQ_ResMGR.a_strAppVersion}");

        vResources.ResetContentDamaged();
        var vDirectory = Start(vResources.InitializeAssetBundle());
        KQ_Progress.a_inst.Init(0, 1, 0, 1);
        EnableProgressBar(true);
        ResetFormatKEY(m_vProgressLabel, m_strLoadABs);
        a_eSTEP = STEP.LoadABs;
        Coroutine[] vOpenings =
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
        foreach (var vOpening in vOpenings)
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

    public void ResetVersionLabel() => m_vVersionNUM.OrNull()?.Text = KQ_ResMGR.a_strAppVersion;

    /// <summary>
    /// Only a running download can be left by the back key, and only through the question whether to quit.
    /// </summary>
    public override void OnTouchBackButton()
    {
        var bDownloading = a_eSTEP == STEP.DownloadPatch;
        var bBack = bDownloading && Input.Back;
        if (m_vQuitMsgUI.Exists() && (bBack || !bDownloading || m_bStopped))
        {
            DestroyUI(m_vQuitMsgUI);
            CloseQuitMsgUI();
        }
        else if (bBack && !m_bStopped)
        {
            OnQuitApplication();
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

    private static bool Succeeded(JsonNode? vAnswer, bool bFailed) =>
        !bFailed && KQ_JSONCtrl.GetINT(vAnswer, "result", -1) == 0;

    /// <summary>
    /// The row's address, if the account's calls and the game's content can't be read or swapped on the way there.
    /// </summary>
    private static string? TrustedAddress(JsonNode? vRow) =>
        KQ_JSONCtrl.Get(vRow, "URL") is { } strText
        && PageAddress.IsWeb(strText, out var vAddress)
        && (vAddress.Scheme == Uri.UriSchemeHttps || vAddress.IsLoopback)
            ? strText
            : null;

    private static string? FileFolderOf(JsonNode? vHead)
    {
        var strTail = KQ_JSONCtrl.Get(vHead, "PathTail", "");
        return TrustedAddress(vHead) is { } strServer
            ? $"{strServer}{m_strPatchRoot}/{(strTail.Length > 0 ? strTail + "/" : "")}"
            : null;
    }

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

    // Nothing can be done behind any box of this screen, so Back leaves it open.
    private void Ask(string strMessageKey, params (string Caption, Callback Action)[] vButtons) =>
        KQ_MessageBoxCtrl.RequireAnswer(
            MessageBox(
                (KQ_MBType)(vButtons.Length - 1),
                Localization.Get(strMessageKey),
                [.. vButtons.Select(vButton => vButton.Caption)],
                [.. vButtons.Select(vButton => new[] { vButton.Action })]
            )
        );

    private Callback Call(string strOperation) => new(this, strOperation);

    // The system may answer after the screen has gone, and a callback does nothing then.
    private Action Answer(string strOperation) => () => Call(strOperation).Run();
}
