namespace Orvane.Engine;

/// <summary>
/// What a client knows of its machine and the services it may ask there. A new client reaches nothing outside the
/// process: the program puts the desktop's answers in (<see cref="DesktopDevice"/>), a test those it wants to watch.
/// </summary>
public sealed class Device
{
    public static Device Current => Client.State<Device>();

    /// <summary>Where this player's files are kept, without a trailing separator.</summary>
    public string DataFolder
    {
        get;
        set => field = Path.TrimEndingDirectorySeparator(value);
    } = "";

    /// <summary>Where the read-only content that came with the program lies, without a trailing separator.</summary>
    public string ShippedFolder
    {
        get;
        set => field = Path.TrimEndingDirectorySeparator(value);
    } = "";

    /// <summary>
    /// Whose content the service delivers: versions of one source say nothing of another's. Empty if nobody knows.
    /// </summary>
    public string ContentSource { get; set; } = "";

    /// <summary>Tells this profile from every other, and stays the same from run to run.</summary>
    public string Id { get; set; } = "";

    public DeviceLanguage Language { get; set; } = DeviceLanguage.English;

    public KeyboardLayout KeyboardLayout { get; set; } = new(KeyboardLayout.American);

    /// <summary>The level of the system's programming interface; a desktop has none.</summary>
    public int? ApiLevel { get; set; }

    /// <summary>Whether the game wants the screen to stay on while nobody touches it.</summary>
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
