namespace Orvane.Game;

/// <summary>
/// The one object that every screen can reach: paths and versions, the player's options, assets by path and the change
/// of scenes.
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

    private const int BuiltInBundleVersion = 92;
    private const int LowestFullApiLevel = 22;
    private const string FileScheme = "file:///";

    private int m_iBundleVersion = BuiltInBundleVersion;
    private string m_strStoreURL = "";
    private string m_strContentSource = "";

    public static KQ_ResMGR a_inst => KQ_SingletonOBJ<KQ_ResMGR>.a_inst;

    public static int a_iMainVersion => 1;

    public static int a_iSubVersion => 104;

    /// <summary>The version of the installed content; 0 before the first patch.</summary>
    public static int a_iBundleVersion => a_inst.m_iBundleVersion;

    public static int a_iTrialNO => m_iTrialNO;

    /// <summary>The row of the language table that lists the languages on offer.</summary>
    public static int a_iLanguageIndex => 2;

    /// <summary>The program's name and version, whatever content is installed.</summary>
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

    public void Initialize()
    {
        LoadLocalConfig();
        m_strStoreURL = Localization.Get("text_key_url_google_store");
    }

    /// <summary>Reminds a player who stays away after six hours and after a day.</summary>
    public void SetLocalNotification()
    {
        CancelAlarm();
        SetAlarm(m_strLocalNoti24H, m_iLocalNoti24H, m_lLocalNotiTime24H);
        SetAlarm(m_strLocalNoti6H, m_iLocalNoti6H, m_lLocalNotiTime6H);
    }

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

    protected override void OnAppPause(bool paused)
    {
        base.OnAppPause(paused);
        if (!paused)
        {
            RemindUnlessSeen();
            return;
        }

        // A room that is over, as behind a result, does not come back.
        if (KQ_UIBase.a_bCanWaitForNET && a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { a_bConnect: true })
            CurrentScreen?.BeginNetworkWaitUI();

        // By the chat a stage hears that another window takes the account over, and must settle what was earned there.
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
        RemindUnlessSeen();
    }

    protected override void OnAppQuit()
    {
        base.OnAppQuit();
        SetLocalNotification();
        Device.Current.Notifications.Release();
    }

    private void RemindUnlessSeen()
    {
        if (Client.Current.IsMinimised)
            SetLocalNotification();
        else
            CancelAlarm();
    }
}
