using System.Collections.Concurrent;
using System.Net.Sockets;
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The game's web service and real-time server on the loopback address, in the process that creates it.
/// </summary>
public sealed class LocalService : IDisposable
{
    public const int WorldCount = 2;
    public const string Host = "127.0.0.1";

    private const int ErrorsKept = 100;

    private readonly ConcurrentQueue<string> errors = new();
    private RulesThread rules = null!;
    private WebServer web = null!;

    /// <summary>Starts it.</summary>
    /// <param name="dataFolder">Where database and log are kept.</param>
    /// <param name="contentFolder">The built content: tables and patch files.</param>
    public LocalService(string dataFolder, string contentFolder, ServiceSetup? setup = null)
    {
        DataFolder = dataFolder;
        Patches = new PatchFiles(contentFolder);
        ContentFolder = contentFolder;
        Setup = setup ?? new ServiceSetup();
        Clock = new ServiceClock(this);
        (WebPort, RoomPort) = Setup.Ports;
        Start();
    }

    public string DataFolder { get; }

    public string ContentFolder { get; }

    public ServiceSetup Setup { get; }

    public ServiceClock Clock { get; }

    /// <summary>For the rules thread only.</summary>
    public Timetable Timetable { get; private set; } = null!;

    /// <summary>For the rules thread only.</summary>
    public ServiceTables Tables { get; private set; } = null!;

    public int WebPort { get; private set; }

    public int RoomPort { get; private set; }

    /// <summary>Where a client's first call goes.</summary>
    public string Address => AddressOf(1);

    public FaultInjection FaultInjection { get; } = new();

    public bool IsRunning { get; private set; }

    /// <summary>The errors that the service has logged.</summary>
    public IReadOnlyCollection<string> Errors => errors;

    /// <summary>For the rules thread only: in a handler, or through <see cref="Run"/>.</summary>
    public Database Db { get; private set; } = null!;

    public RoomServer RoomServer { get; private set; } = null!;

    /// <summary>The server's date and time, in whole seconds.</summary>
    public DateTime Now => Clock.Now;

    /// <summary>How many requests and messages wait for the rules thread.</summary>
    public int WorkWaiting => rules.Waiting;

    /// <summary>While it stays the same, the rules thread has been given nothing new to do.</summary>
    public long WorkPosted => rules.Posted;

    internal PatchFiles Patches { get; }

    internal int Leases => web.Leases;

    /// <summary>A client has crashed, and a room keeps its player's place.</summary>
    internal bool AwaitsReturn =>
        web.HasLostClient && Run(() => RoomServer.Rooms.Any(room => room.Party.Count > 0)).GetAwaiter().GetResult();

    /// <summary>Another build has come for the accounts.</summary>
    internal bool IsReplaced => web.IsReplaced;

    /// <summary>
    /// The database has been damaged while it was in use, and only a new start can tell how it goes on.
    /// </summary>
    internal bool IsDamaged { get; private set; }

    /// <summary>The base address of a server of the list, counted from 1.</summary>
    public string AddressOf(int world) => $"http://{Host}:{WebPort}{(world == 1 ? "" : $"/world{world}")}/function/";

    /// <summary>Runs work on the rules thread, where the database and the tables are.</summary>
    public Task<T> Run<T>(Func<T> work) => rules.Run(work);

    /// <summary>For tests and tools: runs work on the rules thread, in a transaction, and waits for it.</summary>
    public T RunInTransaction<T>(Func<T> work) => Run(() => Db.InTransaction(work)).GetAwaiter().GetResult();

    public void RunInTransaction(Action work) =>
        RunInTransaction(() =>
        {
            work();
            return true;
        });

    /// <summary>
    /// From any other thread: moves the clock forward, and returns when all that fell due has happened.
    /// </summary>
    public void Advance(TimeSpan span) =>
        Run(() =>
            {
                Clock.Advance(span);
                return true;
            })
            .GetAwaiter()
            .GetResult();

    /// <summary>Starts again after <see cref="Stop"/>, with the same data, switches and ports.</summary>
    public void Start()
    {
        if (IsRunning)
            return;
        rules = new RulesThread();
        web = new WebServer(this);
        RoomServer = new RoomServer(this, rules);
        Tables = new ServiceTables(ContentFolder);
        Timetable = new Timetable(this);
        IsRunning = true;
        try
        {
            var opening = rules.Run(OpenData);
            rules.Post(Prepare);
            RoomPort = Listen(RoomServer.Listen, RoomPort);
            WebPort = Listen(web.Listen, WebPort);
            opening.GetAwaiter().GetResult();
        }
        catch
        {
            Stop();
            throw;
        }
    }

    /// <summary>Breaks every connection and closes the database.</summary>
    public void Stop()
    {
        if (!IsRunning)
            return;
        IsRunning = false;
        web.Dispose();
        RoomServer.Dispose();
        rules.Post(CloseData);
        rules.Dispose();
    }

    public void Restart()
    {
        Stop();
        Start();
    }

    public void Dispose() => Stop();

    internal void Post(Action work) => rules.Post(work);

    private static int Listen(Func<int, int> listen, int wanted)
    {
        try
        {
            return listen(wanted);
        }
        catch (Exception failure) when (wanted != 0 && failure is IOException or SocketException)
        {
            return listen(0);
        }
    }

    private Database OpenData()
    {
        Directory.CreateDirectory(DataFolder);
        Client.Current.Log.Written += (level, message) =>
        {
            if (level == LogLevel.Error && errors.Count < ErrorsKept)
                errors.Enqueue(message);
        };
        Db = null!;
        Db = new AccountStore(DataFolder).Open();

        // Only now: whoever started a service that fails is told why, and the logs of the runs before it are worth more
        // than its own.
        Client.Current.Log.OpenFile(
            Path.Combine(DataFolder, "logs"),
            $"The service of {KQ_ResMGR.a_strClientVersion}",
            afterCrash: true
        );
        Db.Failed = Report;
        Clock.Start(rules);
        return Db;
    }

    private void CloseData()
    {
        if (Db == null)
            return;
        SafeCall.Run(Clock.Note, "last look at the clock");
        Db.Dispose();
    }

    private void Report(SqliteException failure)
    {
        var error = ServiceException.ErrorOf(failure);
        IsDamaged |= error == ServiceError.DamagedData;
        if (error == ServiceError.CannotWrite)
            web.TellClients(new ServiceException(error, failure.Message));
    }

    private void Prepare()
    {
        if (Db == null)
            return;
        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(ContentFolder, "Charts"));

        // Both generators belong to the rules thread's own client.
        LocalRandom.Seed(Setup.Seed ?? RandomNumberGenerator.GetInt32(int.MaxValue));
        KQ_Util.RandomSeed(LocalRandom.Range(0, int.MaxValue));
        if (Setup.Residents)
            SafeCall.Run(() => Residents.Settle(this), "arrival of the residents");
        Clock.Look();
    }
}
