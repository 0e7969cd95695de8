using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// A service on free ports and the players who use it, all in this process and in folders of their own. A step of one
/// player is a step of all. An error in the log of any of them, or of the service, fails the test.
/// </summary>
/// <example><code>
/// using var scenario = new Scenario();
/// var player = scenario.Start().RunTo("ui_scene_login");
/// </code></example>
public sealed partial class Scenario : IDisposable
{
    // Fixed, so that no test depends on the hour at which it runs; not zero, so that reading the wrong clock shows.
    private static readonly TimeSpan DeviceLag = new(1000, 1, 23, 0);

    // PERF: more than a hundred residents take half a second to move in.
    private static readonly Lazy<byte[]> SettledWorld = new(SettleWorld);

    private readonly TempFolder root = new();
    private readonly List<Player> players = [];
    private readonly List<string> announcedServiceErrors = [];

    /// <param name="ownContent">
    /// Service and players have copies of the built content, which the test may change or damage. Otherwise all tests
    /// share it.
    /// </param>
    /// <param name="setup">Asks for residents, the timetable or another date.</param>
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

    /// <summary>What the service delivers, and what the players have as their shipped copy.</summary>
    public ContentFolder Content { get; }

    /// <summary>What greets the players that are started from now on. Nothing does, unless a test asks.</summary>
    public Meets Meets { get; set; }

    public LocalService Service { get; }

    /// <summary>Sees to it that nothing that the players do depends on the machine's speed.</summary>
    public Lockstep Lockstep { get; }

    /// <summary>
    /// Leaves the players that are started from now on out of the <see cref="Lockstep"/>, so that their frames outrun
    /// their calls. Only for what needs a transfer to stay under way, or measures time.
    /// </summary>
    public bool RealTime { get; set; }

    public FaultInjection Faults => Service.FaultInjection;

    /// <summary>
    /// Asks or does something on the service's own thread, where its database and tables are, in one transaction.
    /// </summary>
    public T InService<T>(Func<LocalService, T> work) => Service.RunInTransaction(() => work(Service));

    public void InService(Action<LocalService> work) =>
        InService(service =>
        {
            work(service);
            return true;
        });

    /// <summary>Seeds the service's chance so that its next draws are lucky ones.</summary>
    /// <param name="areLucky">Makes the same draws as the rule will.</param>
    public void Rig(Func<bool> areLucky) =>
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
    /// Starts the game, which has not yet taken a frame. A new profile has the content already, to save the download.
    /// </summary>
    public Player Start(string profile = "first") => Launch(profile, install: !Directory.Exists(DataFolderOf(profile)));

    /// <summary>
    /// Starts the game on whatever the profile's folder holds: nothing, unless the test put something there.
    /// </summary>
    public Player StartFirstDay(string profile = "first") => Launch(profile, install: false);

    /// <summary>Ends a player's game in order, as closing the window does.</summary>
    public void Quit(Player player)
    {
        Lockstep.LetGo(player);
        player.Client.WindDown(TimeSpan.FromSeconds(20));
        Kill(player);
    }

    /// <summary>Ends a player's game at once, as a crash does.</summary>
    public void Kill(Player player)
    {
        Lockstep.LetGo(player);
        players.Remove(player);
        players.ForEach(other => other.Companions.Remove(player));
        player.Dispose();
        Lockstep.Remove(player);
    }

    /// <summary>Quits and starts again on the same data folder. Go on with the player that it answers.</summary>
    public Player Restart(Player player, bool afterCrash = false)
    {
        if (afterCrash)
            Kill(player);
        else
            Quit(player);
        return Launch(Path.GetFileName(player.DataFolder), install: false);
    }

    /// <summary>Announces errors in the service's log that contain this text.</summary>
    public void ExpectServiceError(string part) => announcedServiceErrors.Add(part);

    public void Dispose()
    {
        using (root)
        using (Service)
        {
            while (players.Count > 0)
                Quit(players[^1]);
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
        var player = new Player(DataFolderOf(profile), Content.Path, Service.Address, Meets) { Faults = Faults };
        Time.DeviceNow = Service.Now - DeviceLag;
        player.Companions.AddRange(players);
        players.ForEach(other => other.Companions.Add(player));
        players.Add(player);
        player.Stepped += seconds => PassFrame(player, seconds);
        if (!RealTime)
        {
            // What two players send in the same frame must not race to the service.
            player.CompanionStepped += Lockstep.Settle;
            Lockstep.Add(player);
        }

        if (install)
        {
            Content.CopyTo(player.DataFolder, forPlayer: true);
            KQ_ResMGR.a_inst.Initialize();
            KQ_ResMGR.a_inst.SaveLocalConfig(Content.Version);
        }

        // In the first frame, so that a test can still change the device.
        player.Client.Post(() => Scenes.Load(KQ_ResMGR.StartScene));
        return player;
    }
}
