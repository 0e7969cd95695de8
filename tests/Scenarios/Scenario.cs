using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// A service on free ports and the players who use it. All of them run in this process, with separate data folders.
/// When one player steps, all players step. An error in the log of a player or of the service fails the test.
/// </summary>
/// <example><code>
/// using var scenario = new Scenario();
/// var player = scenario.Start().WaitForScene("ui_scene_login");
/// </code></example>
public sealed partial class Scenario : IDisposable
{
    // The difference between the clocks of the players' devices and of the service. The value is fixed, so that no test
    // depends on the time of day. It is not zero, so that code which reads the wrong clock fails.
    private static readonly TimeSpan DeviceLag = new(1000, 1, 23, 0);

    // PERF: creating more than a hundred residents takes half a second, so all tests share one prepared database.
    private static readonly Lazy<byte[]> SettledWorld = new(SettleWorld);

    private readonly TempFolder root = new();
    private readonly List<Player> players = [];
    private readonly List<string> announcedServiceErrors = [];

    /// <param name="ownContent">
    /// True to give the service and the players copies of the built content, which the test may change or damage.
    /// Otherwise all tests share the same content.
    /// </param>
    /// <param name="setup">Options of the service, such as residents, the timetable or another date.</param>
    public Scenario(bool ownContent = false, ServiceSetup? setup = null)
    {
        if (setup is { Residents: true } && setup.Date == ServiceSetup.TestDate)
            AtomicFile.Write(Path.Combine(root.Path, "service", "service.db"), SettledWorld.Value);
        Content = new ContentFolder(Repository.BuiltContent);
        if (ownContent)
            Content = Content.CopyTo(Path.Combine(root.Path, "content"));
        Service = new LocalService(Path.Combine(root.Path, "service"), Content.Path, setup);
        Lockstep = new Lockstep(Service);
    }

    /// <summary>The content that the service delivers and that the players' games are shipped with.</summary>
    public ContentFolder Content { get; }

    /// <summary>
    /// The tutorials and windows that open by themselves for players who start from now on. By default there are none.
    /// </summary>
    public AutomaticPopups AutomaticPopups { get; set; }

    public LocalService Service { get; }

    /// <summary>Keeps the players' games independent of the machine's speed.</summary>
    public Lockstep Lockstep { get; }

    /// <summary>
    /// True to start further players without the <see cref="Lockstep"/>, so that their frames don't wait for web calls.
    /// Use this only for tests that measure time or need a transfer that stays unfinished.
    /// </summary>
    public bool RealTime { get; set; }

    public FaultInjection Faults => Service.FaultInjection;

    /// <summary>
    /// Runs the function on the service's thread, in one transaction. Tests need this to use its database and tables.
    /// </summary>
    public T InService<T>(Func<LocalService, T> work) => Service.RunInTransaction(() => work(Service));

    public void InService(Action<LocalService> work) =>
        InService(service =>
        {
            work(service);
            return true;
        });

    /// <summary>Seeds the service's random numbers so that the next draws have the wanted result.</summary>
    /// <param name="areLucky">Makes the same draws as the game rule, and returns true if the result is wanted.</param>
    public void SeedRandomSoThat(Func<bool> areLucky) =>
        InService(_ =>
            LocalRandom.Seed(
                Enumerable
                    .Range(0, 10_000)
                    .First(seed =>
                    {
                        LocalRandom.Seed(seed);
                        return areLucky();
                    })
            )
        );

    public string DataFolderOf(string profile) => Path.Combine(root.Path, "players", profile);

    /// <summary>
    /// Starts the game without running its first frame. New profiles already contain the content, to save the download.
    /// </summary>
    public Player StartGame(string profile = "first") =>
        Launch(profile, install: !Directory.Exists(DataFolderOf(profile)));

    /// <summary>
    /// Starts the game without installing the content first. The profile's folder is empty unless the test fills it.
    /// </summary>
    public Player StartWithoutContent(string profile = "first") => Launch(profile, install: false);

    /// <summary>Shuts a player's game down properly, as closing the window does.</summary>
    public void QuitGame(Player player)
    {
        Lockstep.LetGo(player);
        player.Client.WindDown(TimeSpan.FromSeconds(20));
        CrashGame(player);
    }

    /// <summary>Ends a player's game at once, as a crash does.</summary>
    public void CrashGame(Player player)
    {
        Lockstep.LetGo(player);
        players.Remove(player);
        Freeze(player);
        player.Dispose();
        Lockstep.Remove(player);
    }

    /// <summary>From now on, the player's game runs no frames while the others run theirs.</summary>
    public void Freeze(Player player) => players.ForEach(other => other.Companions.Remove(player));

    /// <summary>From now on, the player's game runs a frame whenever another one does.</summary>
    public void Unfreeze(Player player) =>
        players.FindAll(other => other != player).ForEach(other => other.Companions.Add(player));

    /// <summary>Restarts a player's game with the same data folder. The returned player replaces the old one.</summary>
    public Player RestartGame(Player player, bool afterCrash = false)
    {
        if (afterCrash)
            CrashGame(player);
        else
            QuitGame(player);
        return Launch(Path.GetFileName(player.DataFolder), install: false);
    }

    /// <summary>Allows errors in the service's log that contain this text. They don't fail the test.</summary>
    public void ExpectServiceError(string part) => announcedServiceErrors.Add(part);

    public void Dispose()
    {
        using (root)
        using (Service)
        {
            while (players.Count > 0)
                QuitGame(players[^1]);
        }

        if (Service.Errors.FirstOrDefault(error => !announcedServiceErrors.Exists(error.Contains)) is { } unexpected)
            throw new TestFailure($"The service logged an error: {unexpected}");
    }

    private static byte[] SettleWorld()
    {
        using var folder = new TempFolder();
        using (
            var service = new LocalService(folder.Path, Repository.BuiltContent, new ServiceSetup { Residents = true })
        )
        {
            service.RunInTransaction(() => { });
        }
        return File.ReadAllBytes(Path.Combine(folder.Path, "service.db"));
    }

    private void PassFrame(Player stepped, float seconds)
    {
        if (!RealTime)
            Lockstep.Settle();
        Service.Clock.PassTime(TimeSpan.FromSeconds(seconds));
        if (RealTime)
            AwaitRooms(stepped);
        else
            Lockstep.Deliver(seconds);
    }

    private Player Launch(string profile, bool install)
    {
        var player = new Player(DataFolderOf(profile), Content.Path, Service.Address, AutomaticPopups)
        {
            Faults = Faults,
        };
        Time.DeviceNow = Service.Now - DeviceLag;
        player.Companions.AddRange(players);
        players.Add(player);
        Unfreeze(player);
        player.Stepped += seconds => PassFrame(player, seconds);
        if (!RealTime)
        {
            // Deliver one player's messages before the next player steps, so that they always arrive in the same order.
            player.CompanionStepped += Lockstep.Settle;
            Lockstep.Add(player);
        }

        if (install)
        {
            Content.CopyTo(player.DataFolder, forPlayer: true);
            KQ_ResMGR.a_inst.Initialize();
            KQ_ResMGR.a_inst.SaveLocalConfig(Content.Version);
        }

        // Load the start scene in the first frame and not now, so that the test can still change the device.
        player.Client.Post(() => Scenes.Load(KQ_ResMGR.StartScene));
        return player;
    }
}
