using System.Collections.Concurrent;
using System.Net.Sockets;
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The game's server: a web server and a room server on the loopback address, in the process that creates this object.
/// </summary>
public sealed class LocalService : IDisposable
{
    public const int WorldCount = 2;
    public const string Host = "127.0.0.1";

    private const int MaxStoredErrors = 100;

    private readonly ConcurrentQueue<string> errors = new();
    private ServiceThread thread = null!;
    private WebServer web = null!;

    /// <summary>Starts the service.</summary>
    /// <param name="dataFolder">The folder for the database and the log.</param>
    /// <param name="contentFolder">The folder with the built content: tables and patch files.</param>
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

    /// <summary>What opens when. Only for the service thread.</summary>
    public Timetable Timetable { get; private set; } = null!;

    /// <summary>The tables that only the service reads. Only for the service thread.</summary>
    public ServiceTables Tables { get; private set; } = null!;

    public int WebPort { get; private set; }

    public int RoomPort { get; private set; }

    /// <summary>The address of a client's first web call.</summary>
    public string Address => AddressOf(1);

    public FaultInjection FaultInjection { get; } = new();

    public bool IsRunning { get; private set; }

    /// <summary>The first errors that the service has logged.</summary>
    public IReadOnlyCollection<string> Errors => errors;

    /// <summary>
    /// The database. Only for the service thread: handlers run there, and everybody else has to use <see cref="Run"/>.
    /// </summary>
    public Database Db { get; private set; } = null!;

    public RoomServer RoomServer { get; private set; } = null!;

    /// <summary>The service's date and time, in whole seconds.</summary>
    public DateTime Now => Clock.Now;

    /// <summary>Number of requests and messages that wait for the service thread.</summary>
    public int PendingWorkCount => thread.Waiting;

    /// <summary>
    /// Number of requests and messages that the service thread has ever been given. As long as it stays the same, there
    /// has been nothing new to do.
    /// </summary>
    public long PostedWorkCount => thread.Posted;

    internal PatchFiles Patches { get; }

    /// <summary>Number of clients that need the service.</summary>
    internal int LeaseCount => web.LeaseCount;

    /// <summary>
    /// True if the database has been damaged while it was in use. The service then has to end, because the player can
    /// only choose what to do about that at the next start.
    /// </summary>
    internal bool IsDamaged { get; private set; }

    /// <summary>Returns the base address of the web calls to a world. Worlds are counted from 1.</summary>
    public string AddressOf(int world)
    {
        string worldPath = world == 1 ? "" : $"/world{world}";
        return $"http://{Host}:{WebPort}{worldPath}/function/";
    }

    /// <summary>Runs work on the service thread, where the database and the tables can be used.</summary>
    public Task<T> Run<T>(Func<T> work) => thread.Run(work);

    /// <summary>
    /// Runs work on the service thread, in a transaction, and waits for the result. For tests and tools.
    /// </summary>
    public T RunInTransaction<T>(Func<T> work) => Run(() => Db.InTransaction(work)).GetAwaiter().GetResult();

    public void RunInTransaction(Action work) =>
        RunInTransaction(() =>
        {
            work();
            return true;
        });

    /// <summary>
    /// Moves the clock forward, and returns when everything that became due has happened. Do not call this on the
    /// service thread.
    /// </summary>
    public void AdvanceClock(TimeSpan span) =>
        Run(() =>
            {
                Clock.Advance(span);
                return true;
            })
            .GetAwaiter()
            .GetResult();

    /// <summary>
    /// Starts the service: the thread on which everything runs, the web server and the room server. After
    /// <see cref="Stop"/>, it starts again with the same data, settings and ports.
    /// </summary>
    public void Start()
    {
        if (IsRunning)
            return;

        thread = new ServiceThread();
        web = new WebServer(this);
        RoomServer = new RoomServer(this, thread);
        Tables = new ServiceTables(ContentFolder);
        Timetable = new Timetable(this);
        IsRunning = true;
        try
        {
            // The servers start while the service thread opens the database. Requests wait until that is done.
            var openDatabase = thread.Run(OpenDatabase);
            thread.Post(PrepareWorlds);
            RoomPort = ListenOnFreePort(RoomServer.Listen, RoomPort);
            WebPort = ListenOnFreePort(web.Listen, WebPort);
            openDatabase.GetAwaiter().GetResult();
        }
        catch
        {
            Stop();
            throw;
        }
    }

    /// <summary>Breaks all connections and closes the database.</summary>
    public void Stop()
    {
        if (!IsRunning)
            return;
        IsRunning = false;
        web.Dispose();
        RoomServer.Dispose();
        thread.Post(CloseDatabase);
        thread.Dispose();
    }

    public void Restart()
    {
        Stop();
        Start();
    }

    public void Dispose() => Stop();

    internal void Post(Action work) => thread.Post(work);

    /// <summary>
    /// Starts a server on a port, or on a free one if another program uses that port. Returns the port.
    /// </summary>
    private static int ListenOnFreePort(Func<int, int> listen, int preferredPort)
    {
        try
        {
            return listen(preferredPort);
        }
        catch (Exception exception) when (preferredPort != 0 && exception is IOException or SocketException)
        {
            return listen(0);
        }
    }

    /// <summary>
    /// Opens the database, the log file and the clock on the service thread, before any request is answered.
    /// </summary>
    private Database OpenDatabase()
    {
        Directory.CreateDirectory(DataFolder);

        // The service thread has a Client object of its own, which has the service's log.
        Client.Current.Log.Written += KeepErrorForTests;

        // After a restart, this is still the old database, which is closed. PrepareWorlds must not use it if the new
        // one cannot be opened.
        Db = null!;
        Db = new AccountStore(DataFolder).Open();

        // If the database cannot be opened, the logs of earlier runs may show why. A new log file deletes the oldest
        // one, so it is only created now.
        Client.Current.Log.OpenFile(Path.Combine(DataFolder, "logs"), $"The service of {KQ_ResMGR.a_strClientVersion}");
        Db.Failed = HandleDatabaseError;
        Clock.Start(thread);
        return Db;
    }

    /// <summary>Keeps the first errors of the log in memory too, so that tests can fail if there are any.</summary>
    private void KeepErrorForTests(LogLevel level, string message)
    {
        if (level == LogLevel.Error && errors.Count < MaxStoredErrors)
            errors.Enqueue(message);
    }

    private void CloseDatabase()
    {
        if (Db == null)
            return;
        Db.Dispose();
    }

    /// <summary>Ends the service if the database is damaged, and tells the players if nothing can be saved.</summary>
    private void HandleDatabaseError(SqliteException exception)
    {
        var error = ServiceException.ErrorOf(exception);
        if (error == ServiceError.DamagedData)
            IsDamaged = true;
        if (error == ServiceError.CannotWrite)
            web.ReportToClients(new ServiceException(error, exception.Message));
    }

    /// <summary>Loads the game's tables, creates missing residents, and starts the clock's events.</summary>
    private void PrepareWorlds()
    {
        // If OpenDatabase has failed, the service does not start, and its client gets the error.
        bool isDatabaseOpen = Db != null;
        if (!isDatabaseOpen)
            return;

        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(ContentFolder, "Charts"));

        // The service thread has random generators of its own, so they must be seeded on this thread.
        LocalRandom.Seed(Setup.Seed ?? RandomNumberGenerator.GetInt32(int.MaxValue));
        KQ_Util.RandomSeed(LocalRandom.Range(0, int.MaxValue));

        // Adds the residents (simulated players) to a new world, and updates those of an older version.
        if (Setup.Residents)
            SafeCall.Run(() => Residents.RunMigrations(this), "arrival of the residents");
        Clock.RunDueWork();
    }
}
