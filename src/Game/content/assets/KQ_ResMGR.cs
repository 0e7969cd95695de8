namespace Orvane.Game;

/// <summary>
/// Knows the game's paths and versions, keeps the player's options, finds assets by their path, and changes scenes. It
/// lives as long as the game.
/// </summary>
public partial class KQ_ResMGR : KQ_SimpleMGR
{
    public const int m_iTrialNO = 9;
    public const long m_lLocalNotiTime24H = 86400;
    public const long m_lLocalNotiTime6H = 21600;
    public const int m_iLocalNoti24H = 0;
    public const int m_iLocalNoti6H = 1;

    [TextKey]
    public const string m_strLocalNoti24H = "text_key_local_noti_24h";

    [TextKey]
    public const string m_strLocalNoti6H = "text_key_local_noti_6h";

    /// <summary>Version of the content that is installed with the game.</summary>
    private const int BuiltInBundleVersion = 92;

    /// <summary>Devices with a lower API level get simpler graphics.</summary>
    private const int LowestFullApiLevel = 22;
    private const string FileScheme = "file:///";

    /// <summary>The version of the program, which Directory.Build.props sets.</summary>
    private static readonly Version ProgramVersion = typeof(KQ_ResMGR).Assembly.GetName().Version!;

    private int m_iBundleVersion = BuiltInBundleVersion;
    private string m_strStoreURL = "";

    /// <summary>The build and service from which the installed content comes.</summary>
    private string m_strContentSource = "";

    public static KQ_ResMGR a_inst => KQ_SingletonOBJ<KQ_ResMGR>.a_inst;

    public static int a_iMainVersion => ProgramVersion.Major;

    public static int a_iSubVersion => ProgramVersion.Minor;

    /// <summary>Version of the installed content. 0 before the first update.</summary>
    public static int a_iBundleVersion => a_inst.m_iBundleVersion;

    public static int a_iTrialNO => m_iTrialNO;

    /// <summary>Id of the row in the language table with the languages that players can select.</summary>
    public static int a_iLanguageIndex => 2;

    /// <summary>Name and version of the program, without the version of the content.</summary>
    public static string a_strClientVersion => $"Orvane {a_iMainVersion}.{a_iSubVersion}";

    public static string a_strAppVersion => $"Ver {a_iMainVersion}.{a_iSubVersion}.{a_iBundleVersion}";

    public static string a_strStoreURL => a_inst.m_strStoreURL;

    public static string a_strDataPath => Device.Current.DataFolder;

    public static string a_strDataURL => FileScheme + a_strDataPath;

    public static string a_strStreamingAssetsURL => FileScheme + Device.Current.ShippedFolder;

    public static string a_strConfigPath => a_strDataPath + "/Config.quib";

    public static string a_strShopBannerPath => a_strDataPath + "/Banner/";

    public static string a_strWebCachePath => a_strDataPath + "/WebCache";

    public KQ_NetworkCtrl a_vNetworkCtrl { get; private set; } = null!;

    /// <summary>Loads the texts and the configuration when the game starts.</summary>
    public void Initialize()
    {
        LoadLocalConfig();
        m_strStoreURL = Localization.Get("text_key_url_google_store");
    }

    /// <summary>
    /// Schedules two notifications of the device. They invite the player to come back after six hours and after a day.
    /// </summary>
    public void SetLocalNotification()
    {
        CancelAlarm();
        SetAlarm(m_strLocalNoti24H, m_iLocalNoti24H, m_lLocalNotiTime24H);
        SetAlarm(m_strLocalNoti6H, m_iLocalNoti6H, m_lLocalNotiTime6H);
    }

    /// <summary>Schedules a notification of the device.</summary>
    /// <param name="lTime">Seconds until it appears.</param>
    public void SetAlarm(string strTextKey, int iMessageID, long lTime)
    {
        var vReminder = new Notification(iMessageID, TimeSpan.FromSeconds(lTime), "", Localization.Get(strTextKey));
        Device.Current.Notifications.Schedule(vReminder with { Light = true, SmallIcon = "push_icon" });
    }

    public void CancelAlarm(int iMessageID) => Device.Current.Notifications.Cancel(iMessageID);

    public void CancelAlarm()
    {
        CancelAlarm(m_iLocalNoti24H);
        CancelAlarm(m_iLocalNoti6H);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        a_vNetworkCtrl = Owner.GetOrAdd<KQ_NetworkCtrl>();
        a_bIsLowDevice = Device.Current.ApiLevel < LowestFullApiLevel;
        if (a_bIsLowDevice)
            Quality.LowestTier = true;

        Device.Current.Notifications.Start();
    }

    /// <summary>
    /// When the player leaves the game, closes its connections, saves a running mini game and schedules the
    /// notifications.
    /// </summary>
    protected override void OnAppPause(bool paused)
    {
        base.OnAppPause(paused);
        if (!paused)
        {
            UpdateNotifications();
            return;
        }

        // The screen waits for the room until the player is back. a_bCanWaitForNET is false if the screen has no room,
        // or does not need it any more behind a result window.
        bool isInRoom = a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { a_bConnect: true };
        if (KQ_UIBase.a_bCanWaitForNET && isInRoom)
            CurrentScreen?.BeginNetworkWaitUI();

        // A running stage keeps the chat connection. It tells the stage if another window takes over the account, so
        // that the stage can submit what the player has earned.
        if (Stage is { a_bGameStarted: true })
            a_vNetworkCtrl.CloseForPauseAPP(GROUP_TYPE.GAME_ROOM);
        else
            a_vNetworkCtrl.CloseAllForPauseAPP();

        Account.SaveMiniGameIfPlayed();
        SetLocalNotification();
    }

    protected override void OnMinimise(bool minimised)
    {
        base.OnMinimise(minimised);
        UpdateNotifications();
    }

    protected override void OnAppQuit()
    {
        base.OnAppQuit();
        SetLocalNotification();
        Device.Current.Notifications.Release();
    }

    /// <summary>Schedules the notifications while the window is minimised, and cancels them otherwise.</summary>
    private void UpdateNotifications()
    {
        if (Client.Current.IsMinimised)
            SetLocalNotification();
        else
            CancelAlarm();
    }
}
