using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests real processes: the service that clients start for themselves, and clients with another locale.
/// </summary>
public sealed class ServiceProcessTests : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(90);

    private readonly TempFolder folder = new();
    private readonly List<Process> peers = [];

    private string RunningService => File.ReadAllText(Path.Combine(folder.Path, "running")).Split()[2];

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
        var (ada, bo) = (StartPeer(), StartPeer());
        string[] addresses = await Task.WhenAll(
            Order(ada, $"join|{folder.Path}|{Repository.BuiltContent}|Ada"),
            Order(bo, $"join|{folder.Path}|{Repository.BuiltContent}|Bo")
        );
        Assert.Equal(addresses[0], addresses[1]);
        await Meet(ada, bo);

        KillService();
        await Task.WhenAll(Order(ada, "await close"), Order(bo, "await close"));
        await Meet(bo, ada);

        ada.Kill();
        bo.StandardInput.Close();
        Assert.True(
            SpinWait.SpinUntil(() => !Listens(new Uri(addresses[0]).Port), Patience),
            "The service outlives its clients."
        );
    }

    [Fact]
    public async Task Games_that_start_at_the_same_moment_share_one_service()
    {
        var games = Enumerable.Range(0, 6).Select(_ => ServiceLease.Join(folder.Path, Repository.BuiltContent));
        var leases = await Task.WhenAll(games);
        Assert.Single(leases.Select(lease => lease.Address).Distinct());
        Array.ForEach(leases, lease => lease.Dispose());
    }

    // Closing a terminal sends HUP to the game and to the service that the game has started.
    [UnixTheory("No process there can send another a signal")]
    [InlineData("TERM")]
    [InlineData("HUP")]
    public async Task A_service_told_to_end_first_answers_the_last_calls_of_its_clients(string signal)
    {
        var lease = await ServiceLease.Join(folder.Path, Repository.BuiltContent);
        string told = RunningService;
        using (var kill = Process.Start("kill", [$"-{signal}", told]))
            kill.WaitForExit();
        Thread.Sleep(1000);
        Assert.NotEqual(0, new BarePlayer(lease.Address, "Ada").LogIn().Account);
        Assert.Equal(told, RunningService);
        lease.Dispose();
        Assert.True(
            SpinWait.SpinUntil(() => !Listens(new Uri(lease.Address).Port), Patience),
            "The service does not end."
        );
    }

    [Theory]
    [InlineData(0, 100)]
    [InlineData(8192, 20000)]
    [InlineData(0, 0)]
    public async Task A_damaged_database_is_reported_and_kept_and_the_backup_restores_the_accounts(int from, int length)
    {
        long account;
        using (var lease = await ServiceLease.Join(folder.Path, Repository.BuiltContent))
        {
            new BarePlayer(lease.Address, "First").LogIn();
            account = new BarePlayer(lease.Address, "Ada").LogIn().Account;
        }

        string file = Path.Combine(folder.Path, "service.db");
        Assert.True(SpinWait.SpinUntil(HasEnded, Patience));
        byte[] damaged = length == 0 ? [] : File.ReadAllBytes(file);
        damaged.AsSpan(from, length).Fill(0x55);
        File.WriteAllBytes(file, damaged);

        var failure = await Assert.ThrowsAsync<ServiceException>(() =>
            ServiceLease.Join(folder.Path, Repository.BuiltContent)
        );
        Assert.Equal((ServiceError.DamagedData, true), (failure.Error, failure.Message.Contains(file)));
        new AccountStore(folder.Path).RestoreBackup();

        using var again = await ServiceLease.Join(folder.Path, Repository.BuiltContent);
        Assert.Equal(account, new BarePlayer(again.Address, "Ada").LogIn().Account);
        Assert.Equal(
            damaged,
            File.ReadAllBytes(Path.Combine(Directory.GetDirectories(folder.Path, "damaged-*").Single(), "service.db"))
        );
    }

    [Fact]
    public async Task A_service_that_cannot_restart_is_reported_until_its_accounts_are_repaired()
    {
        using var lease = await ServiceLease.Join(folder.Path, Repository.BuiltContent);
        new BarePlayer(lease.Address, "First").LogIn();
        var (file, spare) = (Path.Combine(folder.Path, "service.db"), Path.Combine(folder.Path, "spare.db"));
        Assert.True(SpinWait.SpinUntil(() => File.Exists(spare), Patience));
        string[] logs = Directory.GetFiles(Path.Combine(folder.Path, "logs"));
        KillService();

        // Delete the write-ahead log, because SQLite could repair the database file from it.
        File.Delete(file + "-wal");
        File.WriteAllText(file, "torn");
        Assert.True(SpinWait.SpinUntil(() => lease.Failure is { Error: ServiceError.DamagedData }, Patience));
        var store = new AccountStore(folder.Path);
        Assert.NotNull(store.BackupDate);

        // A damaged backup cannot be restored, so it is not offered.
        File.WriteAllText(spare, "torn too");
        Assert.Null(store.BackupDate);
        lease.RetryNow();
        Assert.True(SpinWait.SpinUntil(() => lease.Failure != null, Patience));
        Assert.Equal(logs, Directory.GetFiles(Path.Combine(folder.Path, "logs")));

        store.StartOver();
        lease.RetryNow();
        Assert.True(SpinWait.SpinUntil(() => lease.IsHeld, Patience));
        Assert.Null(lease.Failure);
        Assert.NotEqual(0, new BarePlayer(lease.Address, "Ada").LogIn().Account);
        string aside = Directory.GetDirectories(folder.Path, "damaged-*").Single();
        Assert.Equal(
            ["torn", "torn too"],
            new[] { "service.db", "spare.db" }.Select(name => File.ReadAllText(Path.Combine(aside, name)))
        );
    }

    [Fact]
    public async Task A_service_that_keeps_crashing_after_its_start_is_reported_at_the_fourth_crash()
    {
        using var lease = await ServiceLease.Join(folder.Path, Repository.BuiltContent);
        for (int life = 1; life <= 4; life++)
        {
            Assert.True(SpinWait.SpinUntil(() => lease.IsHeld, Patience));
            Assert.Null(lease.Failure);
            KillService();
            Assert.True(SpinWait.SpinUntil(() => !lease.IsHeld, Patience));
        }

        Assert.True(SpinWait.SpinUntil(() => lease.Failure != null || lease.IsHeld, Patience));
        Assert.NotNull(lease.Failure);
    }

    [UnixFact("No socket there stands for a file that can't be opened")]
    public async Task A_read_only_data_folder_is_reported_at_once()
    {
        // A socket exists but cannot be opened as a file, just like a file on a read-only disk.
        using var obstacle = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        obstacle.Bind(new UnixDomainSocketEndPoint(Path.Combine(folder.Path, "lock")));
        var joining = ServiceLease.Join(folder.Path, Repository.BuiltContent).WaitAsync(TimeSpan.FromSeconds(30));
        Assert.Equal(
            ServiceError.CannotWrite,
            ServiceException.ErrorOf(await Assert.ThrowsAnyAsync<IOException>(() => joining))
        );
    }

    [Fact]
    public async Task Another_program_on_the_old_ports_is_not_mistaken_for_the_service()
    {
        using var stranger = new TcpListener(IPAddress.Loopback, 0);
        stranger.Start();
        int port = ((IPEndPoint)stranger.LocalEndpoint).Port;
        folder.Write("running", $"{port} {port} 1");
        _ = Task.Run(async () =>
        {
            while (true)
            {
                using var caller = await stranger.AcceptSocketAsync();
                await caller.ReceiveAsync(new byte[4096]);
                await caller.SendAsync("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"u8.ToArray());
            }
        });

        using var lease = await ServiceLease.Join(folder.Path, Repository.BuiltContent);
        using var session = new BarePlayer(lease.Address, "Ada").LogIn().Enter();
        Assert.Equal(0, session.Login.nResult);
    }

    [Fact]
    public async Task A_client_waits_for_an_ending_service_that_resets_every_connection()
    {
        using var ending = new TcpListener(IPAddress.Loopback, 0);
        ending.Start();
        int port = ((IPEndPoint)ending.LocalEndpoint).Port;
        folder.Write("running", $"{port} {port} 1");
        var sole = new FileStream(
            Path.Combine(folder.Path, "lock"),
            FileMode.Create,
            FileAccess.ReadWrite,
            FileShare.None
        );
        var joining = ServiceLease.Join(folder.Path, Repository.BuiltContent);
        for (int calls = 0; calls < 300; calls++)
        {
            var accepting = ending.AcceptSocketAsync();
            if (await Task.WhenAny(accepting, joining) == joining)
                break;
            using var caller = await accepting;
            caller.LingerState = new LingerOption(true, 0);
            if (calls % 3 > 0)
                await caller.ReceiveAsync(new byte[calls % 3 == 1 ? 1 : 4096]);
        }

        Assert.False(joining.IsCompleted, $"{joining.Exception}");
        ending.Stop();
        sole.Dispose();
        using var lease = await joining;
        Assert.NotEqual(0, new BarePlayer(lease.Address, "Ada").LogIn().Account);
    }

    [Fact]
    public async Task Saved_files_are_read_and_written_the_same_way_under_another_locale()
    {
        string file = Path.Combine(folder.Path, "Config.quib");
        var document = JsonNode.Parse("""{"plain": 1.25}""")!;
        KQ_JSONCtrl.Set(document, "rate", 0.75f);
        KQ_JSONCtrl.Set(document, "day", new DateTime(2027, 1, 2));
        KQ_JSONCtrl.SaveToFile(file, document);

        await Order(StartPeer(), $"double|{file}");

        var back = KQ_JSONCtrl.LoadFromFile(file);
        Assert.Equal(
            ("1.25", "1.5", "2027-01-03 00:00:00"),
            (back["plain"]?.Text, KQ_JSONCtrl.Get(back, "rate"), KQ_JSONCtrl.Get(back, "day"))
        );
    }

    // On Windows, other processes cannot open the files of the service until it has ended.
    private void KillService()
    {
        using var service = Process.GetProcessById(int.Parse(RunningService));
        service.Kill();
        service.WaitForExit();
    }

    private bool HasEnded()
    {
        using var sole = Orvane.Engine.LockFile.TryHold(Path.Combine(folder.Path, "lock"));
        return sole != null;
    }

    private static async Task Meet(Process speaker, Process listener)
    {
        Assert.Equal(["0", "0"], await Task.WhenAll(Order(speaker, "enter"), Order(listener, "enter")));
        await Order(speaker, "say|hello");
        await Order(speaker, "act|42");
        foreach (var peer in new[] { speaker, listener })
        {
            Assert.EndsWith(": hello", await Order(peer, "hear"));
            Assert.Equal("42", await Order(peer, "see"));
        }
    }

    private static async Task<string> Order(Process peer, string order)
    {
        await peer.StandardInput.WriteLineAsync(order);
        return await peer.StandardOutput.ReadLineAsync().WaitAsync(Patience)
            ?? throw new TestFailure($"\"{order}\" failed: {await peer.StandardError.ReadToEndAsync()}");
    }

    private static bool Listens(int port)
    {
        Thread.Sleep(100);
        using var probe = new TcpClient();
        return Record.Exception(() => probe.Connect(LocalService.Host, port)) == null;
    }

    private Process StartPeer()
    {
        peers.Add(
            Process.Start(
                new ProcessStartInfo("dotnet", [typeof(BarePlayer).Assembly.Location])
                {
                    RedirectStandardInput = true,
                    RedirectStandardOutput = true,
                    RedirectStandardError = true,
                    Environment = { ["LC_ALL"] = "de_DE.UTF-8" },
                }
            )!
        );
        return peers[^1];
    }
}
