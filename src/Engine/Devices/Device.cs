namespace Orvane.Engine;

/// <summary>
/// The computer on which a client runs, with its folders and services. Without further settings, a client has no access
/// to anything outside its process. <see cref="DesktopDevice"/> connects the real services, and tests their own.
/// </summary>
public sealed class Device
{
    public static Device Current => Client.State<Device>();

    /// <summary>Folder for the player's files, without a separator at its end.</summary>
    public string DataFolder
    {
        get;
        set => field = Path.TrimEndingDirectorySeparator(value);
    } = "";

    /// <summary>Folder with the read-only content of the program, without a separator at its end.</summary>
    public string ShippedFolder
    {
        get;
        set => field = Path.TrimEndingDirectorySeparator(value);
    } = "";

    /// <summary>
    /// Identifies where the service's content comes from, or is empty if that is unknown. Version numbers can only be
    /// compared if they have the same source.
    /// </summary>
    public string ContentSource { get; set; } = "";

    /// <summary>True while the local service is being started again after a crash.</summary>
    public Func<bool> IsServiceRestarting { get; set; } = () => false;

    /// <summary>Identifies the player's data folder. Stays the same each time the game is started.</summary>
    public string Id { get; set; } = "";

    public DeviceLanguage Language { get; set; } = DeviceLanguage.English;

    public KeyboardLayout KeyboardLayout { get; set; } = new(KeyboardLayout.American);

    /// <summary>Version of the system's programming interface on a phone. Null on a desktop.</summary>
    public int? ApiLevel { get; set; }

    /// <summary>True if the screen must stay on although the player presses nothing.</summary>
    public bool KeepScreenAwake { get; set; }

    public ProgramSettings Settings { get; set; } = new();

    public INetworkState Network { get; set; } = new FixedNetworkState(Reachability.LocalNetwork);

    public IPermissions Permissions { get; set; } = new GrantedPermissions();

    public INotifications Notifications { get; set; } = new NoNotifications();

    public IBrowser Browser { get; set; } = new NoBrowser();

    public IClipboard Clipboard { get; set; } = new PrivateClipboard();

    public IPushService Push { get; set; } = new NoPushService();

    public IForum Forum { get; set; } = new BrowserForum();

    public IInstallTracker InstallTracker { get; set; } = new NoInstallTracker();

    public ISignIn SignIn { get; set; } = new NoSignIn();

    public IAuthentication Authentication { get; set; } = new NoAuthentication();

    public Func<IWebPage> CreateWebPage { get; set; } = () => new BrowserWebPage();
}
