using System.Runtime.InteropServices;
using System.Text;

namespace Orvane.Service;

/// <summary>
/// The process of the service. There is one for each data folder. It ends a second after the last client, so it runs as
/// long as anybody has a <see cref="ServiceLease"/>.
/// </summary>
public static class ServiceProcess
{
    /// <summary>The game's program starts the service instead if this is its first argument.</summary>
    public const string Option = "--local-service";

    private const int WrongArguments = 2;

    /// <summary>
    /// A level for SetProcessShutdownParameters that is below that of all normal programs, so this process ends after
    /// them.
    /// </summary>
    private const uint LastShutdownLevel = 0x100;

    private static readonly TimeSpan FirstClientTimeout = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan NextClientTimeout = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan CheckInterval = TimeSpan.FromMilliseconds(100);

    /// <summary>Starts the service, and returns the exit code when it has ended.</summary>
    public static int Main(string[] arguments)
    {
        if (arguments.Length != 2)
        {
            Console.Error.WriteLine("The game starts this service by itself. Arguments: DATA-FOLDER CONTENT-FOLDER");
            return WrongArguments;
        }

        // Other clients may use the service too. So it ignores Ctrl+C in the terminal of the client that has started
        // it, and the end of that terminal.
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, signal => signal.Cancel = true);
        using var hangUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal => signal.Cancel = true);

        // When the system shuts down, the clients still submit the earnings of their fights. So the service ignores
        // this signal too, and ends by itself after the last client.
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, signal => signal.Cancel = true);
        if (OperatingSystem.IsWindows())
            _ = SetProcessShutdownParameters(LastShutdownLevel, 0);
        try
        {
            return Run(dataFolder: arguments[0], contentFolder: arguments[1]);
        }
        catch (Exception exception)
        {
            Console.Error.WriteLine(exception.Message);
            return (int)ServiceException.ErrorOf(exception);
        }
    }

    /// <summary>
    /// Returns the ports and the process id of the service that is running, or was running last, on a data folder. All
    /// are 0 if there was none.
    /// </summary>
    public static (int Web, int Room, int Process) ReadPorts(string dataFolder)
    {
        try
        {
            string[] numbers = File.ReadAllText(PortsFile(dataFolder)).Split();
            return numbers.Length == 3
                ? (ushort.Parse(numbers[0]), ushort.Parse(numbers[1]), int.Parse(numbers[2]))
                : (0, 0, 0);
        }
        catch (Exception exception)
            when (exception is IOException or UnauthorizedAccessException or FormatException or OverflowException)
        {
            return (0, 0, 0);
        }
    }

    /// <summary>
    /// Locks the data folder, so that no other service can use it. Returns null if another service has locked it.
    /// </summary>
    /// <exception cref="IOException">The folder cannot be written.</exception>
    public static FileStream? TryLock(string dataFolder)
    {
        Directory.CreateDirectory(dataFolder);
        return LockFile.TryHold(Path.Combine(dataFolder, "lock"));
    }

    private static string PortsFile(string dataFolder) => Path.Combine(dataFolder, "running");

    /// <summary>Runs the service until nobody needs it any more, and returns the exit code.</summary>
    private static int Run(string dataFolder, string contentFolder)
    {
        using var folderLock = TryLock(dataFolder);
        if (folderLock == null)
            return (int)ServiceError.InUse;

        // With the same ports as last time, clients that are still running find the service again after it has crashed.
        var (webPort, roomPort, _) = ReadPorts(dataFolder);
        var setup = ServiceSetup.Live with { Ports = (webPort, roomPort) };
        using var service = new LocalService(dataFolder, contentFolder, setup);
        AtomicFile.Write(
            PortsFile(dataFolder),
            Encoding.ASCII.GetBytes($"{service.WebPort} {service.RoomPort} {Environment.ProcessId}")
        );

        // The backup is made at the start as well, because there may be no time for it when the machine shuts down.
        UpdateBackup(service);

        // Each running game holds a lease. End a moment after the last one, or if no game comes at all.
        var remainingTime = FirstClientTimeout;
        while (remainingTime > TimeSpan.Zero)
        {
            Thread.Sleep(CheckInterval);
            if (service.IsDamaged)
                return (int)ServiceError.DamagedData;
            remainingTime = service.LeaseCount > 0 ? NextClientTimeout : remainingTime - CheckInterval;
        }

        UpdateBackup(service);
        return 0;
    }

    /// <summary>Copies the database. When the service is disposed, it waits until the copy is complete.</summary>
    private static void UpdateBackup(LocalService service) =>
        service.Post(() => new AccountStore(service.DataFolder).UpdateBackup(service.Db));

    [DllImport("kernel32.dll")]
    private static extern int SetProcessShutdownParameters(uint level, uint flags);
}
