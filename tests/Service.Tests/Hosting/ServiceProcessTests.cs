using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Orvane.Engine;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// The first game that starts also starts the service, as a process of its own. All games of the same data folder share
/// it. Each game holds a lease, and the service ends with the last one.
/// </summary>
public sealed class ServiceProcessTests : IDisposable
{
    /// <summary>How long the tests wait for another process.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(90);

    private readonly TempFolder folder = new();
    private readonly List<Process> peers = [];

    private string DatabaseFile => Path.Combine(folder.Path, "service.db");

    private string BackupFile => Path.Combine(folder.Path, "spare.db");

    /// <summary>The service holds this file open while it is running.</summary>
    private string LockFilePath => Path.Combine(folder.Path, "lock");

    /// <summary>Process id of the service, which is the third number in this file.</summary>
    private string ServiceProcessId => File.ReadAllText(Path.Combine(folder.Path, "running")).Split()[2];

    public void Dispose()
    {
        foreach (var peer in peers)
        {
            peer.Kill();
            peer.Dispose();
        }

        folder.Dispose();
    }

    [Fact]
    public async Task Two_clients_share_one_service_that_restarts_after_a_crash_and_ends_with_them()
    {
        var ada = StartPeer();
        var bo = StartPeer();

        // Both join the service of the same data folder, and return its address.
        string[] addresses = await Task.WhenAll(
            Tell(ada, $"join|{folder.Path}|{Repository.BuiltContent}|Ada"),
            Tell(bo, $"join|{folder.Path}|{Repository.BuiltContent}|Bo")
        );
        Assert.Equal(addresses[0], addresses[1]);
        // They enter the town, where they hear and see each other.
        await AssertCanMeet(ada, bo);

        // The service crashes, and the clients start it again.
        KillService();
        await Task.WhenAll(Tell(ada, "await close"), Tell(bo, "await close"));
        await AssertCanMeet(bo, ada);

        // One client crashes, and the other one ends normally.
        ada.Kill();
        bo.StandardInput.Close();
        AssertServiceEnds(addresses[0]);
    }

    [Fact]
    public async Task Games_that_start_at_the_same_moment_share_one_service()
    {
        // Each game that joins the service gets a lease, which contains the address.
        var leases = await Task.WhenAll(Enumerable.Range(0, 6).Select(_ => JoinService()));

        Assert.Single(leases.Select(lease => lease.Address).Distinct());
        Array.ForEach(leases, lease => lease.Dispose());
    }

    // Closing a terminal sends HUP to the game and to the service that the game has started.
    [UnixTheory("No process there can send another a signal")]
    [InlineData("TERM")]
    [InlineData("HUP")]
    public async Task A_service_told_to_end_first_answers_the_last_calls_of_its_clients(string signal)
    {
        // A game that has joined the service holds a lease.
        var lease = await JoinService();
        string processId = ServiceProcessId;
        using (var kill = Process.Start("kill", [$"-{signal}", processId]))
            kill.WaitForExit();

        // This is enough time to end, but the service still has a client.
        Thread.Sleep(1000);

        // The same service still answers.
        Assert.True(CanLogIn("Ada", lease));
        Assert.Equal(processId, ServiceProcessId);

        lease.Dispose();
        AssertServiceEnds(lease.Address);
    }

    // The first bytes are the header of the database. Behind it are the tables.
    [Theory]
    [InlineData(0, 100)]
    [InlineData(8192, 20000)]
    public Task A_damaged_database_is_reported_and_kept_and_the_backup_restores_the_accounts(int start, int length) =>
        AssertBackupHelpsAfter(content =>
        {
            // Overwrite this part of the file.
            content.AsSpan(start, length).Fill(0x55);
            return content;
        });

    /// <summary>The damage is reported, the file is kept, and the backup restores the accounts.</summary>
    [Fact]
    public Task An_empty_database_file_counts_as_damaged() => AssertBackupHelpsAfter(_ => []);

    [Fact]
    public async Task A_service_that_cannot_restart_is_reported_until_its_accounts_are_repaired()
    {
        // The lease connects a game with the service, and reports what is wrong with it.
        using var lease = await JoinService();
        new BarePlayer(lease.Address, "First").LogIn();
        WaitUntil(() => File.Exists(BackupFile));
        string[] logsBefore = FindLogs();
        KillService();

        // Delete the write-ahead log, because SQLite could repair the database file from it.
        File.Delete(DatabaseFile + "-wal");
        File.WriteAllText(DatabaseFile, "torn");
        WaitUntil(() => lease.Failure is { Error: ServiceError.DamagedData });
        var store = new AccountStore(folder.Path);
        Assert.NotNull(store.BackupDate);

        // A damaged backup cannot be restored, so it is not offered.
        File.WriteAllText(BackupFile, "torn too");
        Assert.Null(store.BackupDate);

        // Another attempt fails, too. The failed attempts leave no log files behind.
        lease.RetryNow();
        WaitUntil(() => lease.Failure != null);
        Assert.Equal(logsBefore, FindLogs());

        // The player begins again with new accounts. The damaged files are kept.
        store.StartOver();
        lease.RetryNow();
        WaitUntil(() => lease.IsHeld);
        Assert.Null(lease.Failure);
        Assert.True(CanLogIn("Ada", lease));
        Assert.Equal("torn", File.ReadAllText(Path.Combine(FolderOfDamagedFiles(), "service.db")));
        Assert.Equal("torn too", File.ReadAllText(Path.Combine(FolderOfDamagedFiles(), "spare.db")));

        string[] FindLogs() => Directory.GetFiles(Path.Combine(folder.Path, "logs"));
    }

    [Fact]
    public async Task A_service_that_keeps_crashing_after_its_start_is_reported_at_the_fourth_crash()
    {
        // The game holds its lease while the service is running. After each crash, it starts the service again.
        using var lease = await JoinService();
        for (int crash = 1; crash <= 4; crash++)
        {
            WaitUntil(() => lease.IsHeld);
            Assert.Null(lease.Failure);
            KillService();
            WaitUntil(() => !lease.IsHeld);
        }

        // After the fourth crash, the report comes before any other start.
        WaitUntil(() => lease.Failure != null || lease.IsHeld);
        Assert.NotNull(lease.Failure);
    }

    [UnixFact("No socket there stands for a file that can't be opened")]
    public async Task A_read_only_data_folder_is_reported_at_once()
    {
        // The service has to open its lock file. Here, this is a socket, which cannot be opened as a file, just like a
        // file on a read-only disk.
        using var socket = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        socket.Bind(new UnixDomainSocketEndPoint(LockFilePath));

        var failure = await Assert.ThrowsAnyAsync<IOException>(() => JoinService().WaitAsync(TimeSpan.FromSeconds(30)));

        Assert.Equal(ServiceError.CannotWrite, ServiceException.ErrorOf(failure));
    }

    [Fact]
    public async Task Another_program_on_the_old_ports_is_not_mistaken_for_the_service()
    {
        // The data folder still says that the service is running on these ports.
        using var otherProgram = ListenOnPortsOfService();

        // The other program accepts every request, but its replies are empty.
        _ = Task.Run(async () =>
        {
            while (true)
            {
                using var caller = await otherProgram.AcceptSocketAsync();
                await caller.ReceiveAsync(new byte[4096]);
                await caller.SendAsync("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"u8.ToArray());
            }
        });

        using var lease = await JoinService();

        using var session = new BarePlayer(lease.Address, "Ada").LogIn().Enter();
        Assert.Equal(RoomLogin.Accepted, session.LoginResult());
    }

    [Fact]
    public async Task A_client_waits_for_an_ending_service_that_resets_every_connection()
    {
        // The data folder still names the ports of a service that is about to end.
        using var endingService = ListenOnPortsOfService();

        // While the old service holds its lock, the client cannot start a new one.
        var lockOfEndingService = new FileStream(LockFilePath, FileMode.Create, FileAccess.ReadWrite, FileShare.None);
        var joining = JoinService();
        for (int call = 0; call < 300; call++)
        {
            var accepting = endingService.AcceptSocketAsync();
            if (await Task.WhenAny(accepting, joining) == joining)
                break;

            // Reset the connection at once, after the first byte, or after the whole request.
            using var caller = await accepting;
            caller.LingerState = new LingerOption(enable: true, seconds: 0);
            int bytesToRead = new[] { 0, 1, 4096 }[call % 3];
            if (bytesToRead > 0)
                await caller.ReceiveAsync(new byte[bytesToRead]);
        }

        Assert.False(joining.IsCompleted, $"{joining.Exception}");

        // Now the old service has ended, so the client starts a new one.
        endingService.Stop();
        lockOfEndingService.Dispose();
        using var lease = await joining;
        Assert.True(CanLogIn("Ada", lease));
    }

    [Fact]
    public async Task Saved_files_are_read_and_written_the_same_way_under_another_locale()
    {
        string file = Path.Combine(folder.Path, "Config.quib");
        var document = JsonNode.Parse("""{"plain": 1.25}""")!;
        KQ_JSONCtrl.Set(document, "rate", 0.75f);
        KQ_JSONCtrl.Set(document, "day", new DateTime(2027, 1, 2));
        KQ_JSONCtrl.SaveToFile(file, document);

        // The other process doubles the rate and adds a day. Its locale would write 1,5 and 03.01.2027.
        await Tell(StartPeer(), $"double|{file}");

        var changedDocument = KQ_JSONCtrl.LoadFromFile(file);
        Assert.Equal("1.25", changedDocument["plain"]?.Text);
        Assert.Equal("1.5", KQ_JSONCtrl.Get(changedDocument, "rate"));
        Assert.Equal("2027-01-03 00:00:00", KQ_JSONCtrl.Get(changedDocument, "day"));
    }

    private static void WaitUntil(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, Patience));

    /// <summary>Joins the service of the data folder, as a game does when it starts.</summary>
    private Task<ServiceLease> JoinService() => ServiceLease.Join(folder.Path, Repository.BuiltContent);

    private static bool CanLogIn(string player, ServiceLease lease) =>
        new BarePlayer(lease.Address, player).LogIn().Account != 0;

    /// <summary>Damages the database, and checks that its backup can replace it.</summary>
    /// <param name="damage">Receives the content of the database file, and returns the damaged content.</param>
    private async Task AssertBackupHelpsAfter(Func<byte[], byte[]> damage)
    {
        long account;
        using (var lease = await JoinService())
        {
            // Ada gets the second account. In a new database, she would get the first one.
            new BarePlayer(lease.Address, "First").LogIn();
            account = new BarePlayer(lease.Address, "Ada").LogIn().Account;
        }

        WaitUntil(HasServiceEnded);
        byte[] damagedContent = damage(File.ReadAllBytes(DatabaseFile));
        File.WriteAllBytes(DatabaseFile, damagedContent);

        var failure = await Assert.ThrowsAsync<ServiceException>(JoinService);
        Assert.Equal(ServiceError.DamagedData, failure.Error);
        Assert.Contains(DatabaseFile, failure.Message);

        new AccountStore(folder.Path).RestoreBackup();
        using var newLease = await JoinService();
        Assert.Equal(account, new BarePlayer(newLease.Address, "Ada").LogIn().Account);
        Assert.Equal(damagedContent, File.ReadAllBytes(Path.Combine(FolderOfDamagedFiles(), "service.db")));
    }

    private string FolderOfDamagedFiles() => Directory.GetDirectories(folder.Path, "damaged-*").Single();

    // On Windows, other processes cannot open the files of the service until it has ended.
    private void KillService()
    {
        using var service = Process.GetProcessById(int.Parse(ServiceProcessId));
        service.Kill();
        service.WaitForExit();
    }

    private bool HasServiceEnded()
    {
        using var ownLock = LockFile.TryHold(LockFilePath);
        return ownLock != null;
    }

    private static void AssertServiceEnds(string address)
    {
        int port = new Uri(address).Port;
        Assert.True(SpinWait.SpinUntil(() => !IsListening(port), Patience), "The service does not end.");
    }

    private static bool IsListening(int port)
    {
        Thread.Sleep(100);
        using var connection = new TcpClient();
        return Record.Exception(() => connection.Connect(LocalService.Host, port)) == null;
    }

    /// <summary>Listens where the data folder says that its service is running.</summary>
    private TcpListener ListenOnPortsOfService()
    {
        const int ProcessId = 1;
        var listener = new TcpListener(IPAddress.Loopback, port: 0);
        listener.Start();
        int port = ((IPEndPoint)listener.LocalEndpoint).Port;
        folder.Write("running", $"{port} {port} {ProcessId}");
        return listener;
    }

    /// <summary>Lets both players enter the town, and checks that each hears and sees the first one.</summary>
    private static async Task AssertCanMeet(Process speaker, Process listener)
    {
        const string Accepted = "0";
        string[] loginResults = await Task.WhenAll(Tell(speaker, "enter"), Tell(listener, "enter"));
        Assert.Equal([Accepted, Accepted], loginResults);

        await Tell(speaker, "say|hello");
        await Tell(speaker, "act|42");
        foreach (var player in new[] { speaker, listener })
        {
            Assert.EndsWith(": hello", await Tell(player, "hear"));
            Assert.Equal("42", await Tell(player, "see"));
        }
    }

    /// <summary>Sends a line to a peer, and returns the line that it replies.</summary>
    private static async Task<string> Tell(Process peer, string line)
    {
        await peer.StandardInput.WriteLineAsync(line);
        return await peer.StandardOutput.ReadLineAsync().WaitAsync(Patience)
            ?? throw new TestFailure($"\"{line}\" failed: {await peer.StandardError.ReadToEndAsync()}");
    }

    /// <summary>Starts a client without a window, which does what it is told.</summary>
    private Process StartPeer()
    {
        var peer = Process.Start(
            new ProcessStartInfo("dotnet", [typeof(BarePlayer).Assembly.Location])
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                Environment = { ["LC_ALL"] = "de_DE.UTF-8" },
            }
        )!;
        peers.Add(peer);
        return peer;
    }
}
