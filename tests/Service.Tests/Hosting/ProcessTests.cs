using System.Diagnostics;
using System.Net.Sockets;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Real processes: the service that clients start for themselves, and clients under another locale.</summary>
public sealed class ProcessTests : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(90);

    private readonly TempFolder folder = new();
    private readonly List<Process> peers = [];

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
    public async Task Two_clients_share_one_service_survive_its_death_and_take_it_with_them()
    {
        var (ada, bo) = (StartPeer(), StartPeer());
        string[] addresses = await Task.WhenAll(
            Order(ada, $"join|{folder.Path}|{Repository.BuiltContent}|Ada"), Order(bo, $"join|{folder.Path}|{Repository.BuiltContent}|Bo"));
        Assert.Equal(addresses[0], addresses[1]);
        await Meet(ada, bo);

        Process.GetProcessById(int.Parse(File.ReadAllText(Path.Combine(folder.Path, "running")).Split()[2])).Kill();
        await Task.WhenAll(Order(ada, "await close"), Order(bo, "await close"));
        await Meet(bo, ada);

        ada.Kill();
        bo.StandardInput.Close();
        Assert.True(SpinWait.SpinUntil(() => !Listens(new Uri(addresses[0]).Port), Patience), "The service outlives its clients.");
    }

    [Fact]
    public async Task A_service_that_cannot_start_says_why()
    {
        folder.Write("service.db", "This is no database, though it is long enough to pass for the start of one.");
        var failure = await Assert.ThrowsAsync<IOException>(() => ServiceLease.Join(folder.Path, Repository.BuiltContent));
        Assert.Contains("not a database", failure.Message);
    }

    [Fact]
    public async Task A_file_is_read_and_written_alike_by_a_process_with_another_locale()
    {
        string file = Path.Combine(folder.Path, "Config.quib");
        var document = JsonNode.Parse("""{"plain": 1.25}""")!;
        KQ_JSONCtrl.Set(document, "rate", 0.75f);
        KQ_JSONCtrl.Set(document, "day", new DateTime(2027, 1, 2));
        KQ_JSONCtrl.SaveToFile(file, document);

        await Order(StartPeer(), $"double|{file}");

        var back = KQ_JSONCtrl.LoadFromFile(file);
        Assert.Equal(
            ("1.25", "1.5", "2027-01-03 00:00:00"), (back["plain"]?.Text, KQ_JSONCtrl.Get(back, "rate"), KQ_JSONCtrl.Get(back, "day")));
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
        peers.Add(Process.Start(new ProcessStartInfo(ServiceLease.DotnetHost, [typeof(BarePlayer).Assembly.Location])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            Environment = { ["LC_ALL"] = "de_DE.UTF-8" },
        })!);
        return peers[^1];
    }
}
