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
        var ada = StartClient();
        var bo = StartClient();

        // Both need the service of the same data folder at the same time. They must not start two of them.
        string[] addresses = await Task.WhenAll(JoinService(ada, "Ada"), JoinService(bo, "Bo"));
        Assert.Equal(addresses[0], addresses[1]);
        await AssertCanMeetInTown(ada, bo);

        // The service crashes, and the clients start it again.
        KillService();
        await AwaitLostConnection(ada);
        await AwaitLostConnection(bo);
        await AssertCanMeetInTown(bo, ada);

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

    /// <summary>
    /// During an update, the old version can still be open. Its service has other rules, and layouts that do not fit
    /// the new program.
    /// </summary>
    [SkipOnWindowsFact("Links to files need special rights there")]
    public async Task An_updated_game_waits_for_the_end_of_the_old_version_and_its_service()
    {
        var oldGame = await JoinService();
        string oldService = ServiceProcessId;
        string updatedContent = CreateUpdatedContent();

        // The old game is still open.
        var failure = await Assert.ThrowsAsync<ServiceException>(() => ServiceLease.Join(folder.Path, updatedContent));
        Assert.Equal(ServiceError.InUse, failure.Error);

        // The player closes it and tries again at once, when its service has not ended yet.
        oldGame.Dispose();
        using var updatedGame = await ServiceLease.Join(folder.Path, updatedContent);
        Assert.NotEqual(oldService, ServiceProcessId);
        Assert.Equal(updatedContent, updatedGame.ContentFolder);
    }

    /// <summary>
    /// The system can tell a process to end with a signal: TERM at a shutdown, and HUP when its terminal is closed.
    /// </summary>
    [SkipOnWindowsTheory("No process there can send another a signal")]
    [InlineData("TERM")]
    [InlineData("HUP")]
    public async Task A_service_told_to_end_waits_for_its_last_client(string signal)
    {
        var client = await JoinService();
        string processId = ServiceProcessId;

        SendSignal(signal, processId);

        // Without a client, the service would end within this time.
        Thread.Sleep(1000);
        Assert.True(CanLogIn("Ada", client));
        Assert.Equal(processId, ServiceProcessId);

        client.Dispose();
        AssertServiceEnds(client.Address);
    }

    [Theory]
    [InlineData("header of the file")]
    [InlineData("tables")]
    [InlineData("whole content")]
    public async Task A_damaged_database_is_reported_and_kept_and_the_backup_restores_the_accounts(string damagedPart)
    {
        // In a new database, Ada would get the first account.
        long secondAccount = await CreateSecondAccount("Ada");

        // The service makes a backup at its end. The database gets damaged after that.
        WaitUntil(HasServiceEnded);
        byte[] damagedContent = DamageDatabase(damagedPart);

        // The next start of the game reports the damaged file.
        var failure = await Assert.ThrowsAsync<ServiceException>(JoinService);
        Assert.Equal(ServiceError.DamagedData, failure.Error);
        Assert.Contains(DatabaseFile, failure.Message);

        new AccountStore(folder.Path).RestoreBackup();
        using var newLease = await JoinService();
        Assert.Equal(secondAccount, new BarePlayer(newLease.Address, "Ada").LogIn().Account);

        // The damaged file has only been moved away.
        Assert.Equal(damagedContent, File.ReadAllBytes(FindDamagedFile("service.db")));
    }

    /// <summary>If the database is damaged, the game offers to restore the backup, and shows its date.</summary>
    [Fact]
    public void Only_an_undamaged_backup_has_a_date()
    {
        var store = new AccountStore(folder.Path);

        new Database(BackupFile, []).Dispose();
        Assert.NotNull(store.BackupDate);

        File.WriteAllText(BackupFile, "This is no database.");
        Assert.Null(store.BackupDate);
    }

    /// <summary>If the service ends, the lease starts it again, or says why that fails.</summary>
    [Fact]
    public async Task A_service_without_a_usable_database_is_reported_until_the_player_starts_over()
    {
        using var lease = await JoinService();
        WaitUntil(() => File.Exists(BackupFile));
        string[] logsBefore = FindLogs();

        // The service crashes, and cannot start again with these files.
        KillService();
        DamageDatabaseAndBackup();
        WaitUntil(() => lease.Failure is { Error: ServiceError.DamagedData });

        // The player tries again, which fails, too. These attempts leave no log files behind.
        lease.RetryNow();
        WaitUntil(() => lease.Failure != null);
        Assert.Equal(logsBefore, FindLogs());

        // The player starts over with an empty database.
        new AccountStore(folder.Path).StartOver();
        lease.RetryNow();
        WaitUntil(() => lease.IsHeld);
        Assert.Null(lease.Failure);
        Assert.True(CanLogIn("Ada", lease));
        AssertDamagedFilesAreKept();
    }

    /// <summary>
    /// If the service crashes, the lease starts it again. The player is told only if that happens several times in a
    /// row.
    /// </summary>
    [Fact]
    public async Task A_service_that_keeps_crashing_after_its_start_is_reported_at_the_fourth_crash()
    {
        using var lease = await JoinService();
        for (int crash = 1; crash <= 4; crash++)
        {
            // The service is running again, and nothing has been reported yet.
            WaitUntil(() => lease.IsHeld);
            Assert.Null(lease.Failure);

            KillService();
            WaitUntil(() => !lease.IsHeld);
        }

        WaitUntil(() => lease.Failure != null);
        // The lease has not started the service once more before the report.
        Assert.False(lease.IsHeld);
    }

    [SkipOnWindowsFact("No socket there stands for a file that can't be opened")]
    public async Task A_read_only_data_folder_is_reported_at_once()
    {
        // On a read-only disk, the service cannot open its lock file. Here, it cannot either, because there is a socket
        // with the name of that file.
        using var socket = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        socket.Bind(new UnixDomainSocketEndPoint(LockFilePath));

        var failure = await Assert.ThrowsAnyAsync<IOException>(() => JoinService().WaitAsync(TimeSpan.FromSeconds(30)));

        Assert.Equal(ServiceError.CannotWrite, ServiceException.ErrorOf(failure));
    }

    /// <summary>
    /// The data folder says on which ports the service was running last. Another program can use them by now.
    /// </summary>
    [Fact]
    public async Task Another_program_on_the_old_ports_is_not_mistaken_for_the_service()
    {
        using var otherProgram = ListenOnPortsOfService();
        _ = SendEmptyReplies(otherProgram);

        // The game notices that, and starts the service on other ports.
        using var lease = await JoinService();

        // Ada can call the service and enter a room.
        using var session = new BarePlayer(lease.Address, "Ada").LogIn().EnterRoom();
        Assert.Equal(RoomLogin.Accepted, session.LoginResult());
    }

    /// <summary>
    /// While a service is ending, it can break connections at any moment. It still holds its lock, so that no other
    /// service can start on the same data folder.
    /// </summary>
    [Fact]
    public async Task A_client_waits_for_an_ending_service_that_resets_every_connection()
    {
        using var endingService = ListenOnPortsOfService();
        var lockOfEndingService = new FileStream(LockFilePath, FileMode.Create, FileAccess.ReadWrite, FileShare.None);

        // The client tries to connect again and again, and must not give up.
        var joining = JoinService();
        await ResetConnections(endingService, count: 300, until: joining);
        Assert.False(joining.IsCompleted, $"{joining.Exception}");

        // When the old service has ended, the client starts a new one.
        endingService.Stop();
        lockOfEndingService.Dispose();
        using var lease = await joining;
        Assert.True(CanLogIn("Ada", lease));
    }

    /// <summary>
    /// Some languages write numbers and dates as 1,5 and 03.01.2027. Saved files must not depend on that.
    /// </summary>
    [Fact]
    public async Task Saved_files_are_read_and_written_the_same_way_under_another_locale()
    {
        string file = Path.Combine(folder.Path, "Config.quib");
        var document = JsonNode.Parse("""{"unchanged": 1.25}""")!;
        KQ_JSONCtrl.Set(document, "rate", 0.75f);
        KQ_JSONCtrl.Set(document, "day", new DateTime(2027, 1, 2));
        KQ_JSONCtrl.SaveToFile(file, document);

        // A process with such a language loads the file, doubles the rate, adds a day, and saves the file again.
        await Tell(StartClient(), $"double|{file}");

        var changedDocument = KQ_JSONCtrl.LoadFromFile(file);
        Assert.Equal("1.25", changedDocument["unchanged"]?.Text);
        Assert.Equal("1.5", KQ_JSONCtrl.Get(changedDocument, "rate"));
        Assert.Equal("2027-01-03 00:00:00", KQ_JSONCtrl.Get(changedDocument, "day"));
    }

    private static void WaitUntil(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, Patience));

    /// <summary>Joins the service of the data folder, as a game does when it starts.</summary>
    private Task<ServiceLease> JoinService() => ServiceLease.Join(folder.Path, Repository.BuiltContent);

    private static bool CanLogIn(string player, ServiceLease lease) =>
        new BarePlayer(lease.Address, player).LogIn().Account != 0;

    /// <summary>Lets two players sign in, each for the first time. Returns the account of the second one.</summary>
    private async Task<long> CreateSecondAccount(string player)
    {
        using var lease = await JoinService();
        new BarePlayer(lease.Address, "First").LogIn();
        return new BarePlayer(lease.Address, player).LogIn().Account;
    }

    /// <summary>Creates a content folder with other versions of the game's files. Returns its path.</summary>
    private string CreateUpdatedContent()
    {
        folder.Write("content/patchlist.txt", "1 0 Assets/new\n");
        string content = Path.Combine(folder.Path, "content");
        foreach (string name in (string[])["Charts", "service-tables.json"])
            File.CreateSymbolicLink(Path.Combine(content, name), Path.Combine(Repository.BuiltContent, name));
        return content;
    }

    private string[] FindLogs() => Directory.GetFiles(Path.Combine(folder.Path, "logs"));

    private static void SendSignal(string signal, string processId)
    {
        using var kill = Process.Start("kill", [$"-{signal}", processId]);
        kill.WaitForExit();
    }

    /// <summary>Overwrites a part of the database file, or empties the file. Returns its new content.</summary>
    private byte[] DamageDatabase(string part)
    {
        const byte Damage = 0x55;
        byte[] content = File.ReadAllBytes(DatabaseFile);
        switch (part)
        {
            case "header of the file":
                content.AsSpan(0, 100).Fill(Damage);
                break;
            case "tables":
                content.AsSpan(8192, 20000).Fill(Damage);
                break;
            default:
                content = [];
                break;
        }

        File.WriteAllBytes(DatabaseFile, content);
        return content;
    }

    private void DamageDatabaseAndBackup()
    {
        // SQLite could repair the database from the write-ahead log.
        File.Delete(DatabaseFile + "-wal");
        File.WriteAllText(DatabaseFile, "damaged database");
        File.WriteAllText(BackupFile, "damaged backup");
    }

    /// <summary>The game only moves damaged files, because somebody may still be able to repair them.</summary>
    private void AssertDamagedFilesAreKept()
    {
        Assert.Equal("damaged database", File.ReadAllText(FindDamagedFile("service.db")));
        Assert.Equal("damaged backup", File.ReadAllText(FindDamagedFile("spare.db")));
    }

    /// <summary>Returns where a damaged file has been moved.</summary>
    private string FindDamagedFile(string name) =>
        Path.Combine(Directory.GetDirectories(folder.Path, "damaged-*").Single(), name);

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

    /// <summary>Accepts every connection, and answers each request without any content.</summary>
    private static async Task SendEmptyReplies(TcpListener program)
    {
        while (true)
        {
            using var caller = await program.AcceptSocketAsync();
            await caller.ReceiveAsync(new byte[4096]);
            await caller.SendAsync("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"u8.ToArray());
        }
    }

    /// <summary>
    /// Resets each connection at once, after the first byte, or after the whole request. Ends early if the task is
    /// completed.
    /// </summary>
    private static async Task ResetConnections(TcpListener service, int count, Task until)
    {
        for (int connection = 0; connection < count; connection++)
        {
            var accepting = service.AcceptSocketAsync();
            if (await Task.WhenAny(accepting, until) == until)
                return;

            using var caller = await accepting;
            caller.LingerState = new LingerOption(enable: true, seconds: 0);
            int bytesToRead = new[] { 0, 1, 4096 }[connection % 3];
            if (bytesToRead > 0)
                await caller.ReceiveAsync(new byte[bytesToRead]);
        }
    }

    /// <summary>Lets a client join the service of the data folder. Returns the address of the service.</summary>
    private Task<string> JoinService(Process peer, string player) =>
        Tell(peer, $"join|{folder.Path}|{Repository.BuiltContent}|{player}");

    private static Task AwaitLostConnection(Process peer) => Tell(peer, "await close");

    /// <summary>Lets both players enter the town, and checks that each hears and sees the first one.</summary>
    private static async Task AssertCanMeetInTown(Process speaker, Process listener)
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
    private Process StartClient()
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
