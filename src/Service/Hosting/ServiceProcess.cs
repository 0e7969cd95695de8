using System.Runtime.InteropServices;
using System.Text;

namespace Orvane.Service;

/// <summary>
/// The service as a process of its own: one for each data folder, for as long as some client holds a lease, or a room
/// keeps the place of a player whose game has crashed.
/// </summary>
internal static class ServiceProcess
{
    public const int AlreadyRunning = 3;

    private const uint AfterAllPrograms = 0x100;

    private static readonly TimeSpan WaitForFirstClient = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan WaitForNextClient = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan LookEvery = TimeSpan.FromMilliseconds(100);

    public static int Main(string[] arguments)
    {
        if (arguments is not [var dataFolder, var contentFolder])
        {
            Console.Error.WriteLine("The game starts this service by itself. Arguments: DATA-FOLDER CONTENT-FOLDER");
            return 2;
        }

        // Ctrl+C in the terminal of the client that started it must not take it away from the others, nor may that
        // terminal's end.
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, signal => signal.Cancel = true);
        using var hangUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal => signal.Cancel = true);

        // The end of a desktop's session reaches the clients too, and they still have a fight to settle, however slow
        // the machine is then.
        if (OperatingSystem.IsWindows())
            _ = SetProcessShutdownParameters(AfterAllPrograms, 0);
        using var ending = new CancellationTokenSource();
        using var end = PosixSignalRegistration.Create(PosixSignal.SIGTERM, signal =>
        {
            signal.Cancel = true;
            ending.Cancel();
        });
        try
        {
            return Serve(dataFolder, contentFolder, ending.Token);
        }
        catch (Exception failure)
        {
            Console.Error.WriteLine(failure.Message);
            return (int)ServiceException.ErrorOf(failure);
        }
    }

    /// <summary>
    /// The ports and process id of the service that runs, or ran last, on a data folder; 0 when there was none.
    /// </summary>
    public static (int Web, int Room, int Process) ReadPorts(string dataFolder)
    {
        try
        {
            return File.ReadAllText(PortsFile(dataFolder)).Split() is [var web, var room, var process]
                ? (ushort.Parse(web), ushort.Parse(room), int.Parse(process))
                : default;
        }
        catch (Exception failure)
            when (failure is IOException or UnauthorizedAccessException or FormatException or OverflowException)
        {
            return default;
        }
    }

    /// <summary>The lock that only one service can hold; null when another has it.</summary>
    /// <exception cref="IOException">The folder can't be written.</exception>
    public static FileStream? TryLock(string dataFolder)
    {
        Directory.CreateDirectory(dataFolder);
        return LockFile.TryHold(Path.Combine(dataFolder, "lock"));
    }

    private static string PortsFile(string dataFolder) => Path.Combine(dataFolder, "running");

    private static int Serve(string dataFolder, string contentFolder, CancellationToken end)
    {
        using var sole = TryLock(dataFolder);
        if (sole == null)
            return AlreadyRunning;

        // With the ports of the last run, clients that outlived it find the service where they left it.
        var (webPort, roomPort, _) = ReadPorts(dataFolder);
        using var service = new LocalService(
            dataFolder,
            contentFolder,
            ServiceSetup.Live with
            {
                Ports = (webPort, roomPort),
            }
        );
        AtomicFile.Write(
            PortsFile(dataFolder),
            Encoding.ASCII.GetBytes($"{service.WebPort} {service.RoomPort} {Environment.ProcessId}")
        );
        RenewSpare(service);
        for (var left = WaitForFirstClient; left > TimeSpan.Zero && !service.IsReplaced; )
        {
            Thread.Sleep(LookEvery);
            if (service.IsDamaged)
                return (int)ServiceError.DamagedData;
            bool isWanted =
                service.Leases > 0 || (end.IsCancellationRequested ? left > WaitForNextClient : service.AwaitsReturn);
            left = isWanted ? WaitForNextClient : left - LookEvery;
        }

        RenewSpare(service);
        return 0;
    }

    // At the start as well as at the end, since a machine that shuts down leaves no time for it. Stopping waits for the
    // copy.
    private static void RenewSpare(LocalService service) =>
        service.Post(() => new AccountStore(service.DataFolder).RenewSpare(service.Db));

    [DllImport("kernel32.dll")]
    private static extern int SetProcessShutdownParameters(uint level, uint flags);
}
