using System.Diagnostics;
using Microsoft.Data.Sqlite;
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// What a durable change costs, and what the residents and a long absence add to the service's start.
/// </summary>
public sealed class ServiceChanges : Topic
{
    private const string Device = "bench";

    public override void Run()
    {
        using var folder = new TempFolder();
        Starts(folder.Path);
        BareCommit(Path.Combine(folder.Path, "bare.db"));

        using var service = new LocalService(Path.Combine(folder.Path, "changes"), Repository.BuiltContent);
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device);
        string Call(KQ_API call, params object[] values) =>
            http.GetStringAsync(CallTable.Address(service.Address, call, values)).GetAwaiter().GetResult();

        long account = KQ_JSONCtrl.GetLONG(
            JsonNode.Parse(Call(KQ_API.kq_login, Device, 0, "android"))!["table0"]![0],
            "Serial No"
        );
        var hero = service.RunInTransaction(() => Veterans.CreateHero(service, account, 100));
        long Odin() =>
            service.RunInTransaction(() => new Ledger(service, account, "bench").AmountOf(KQ_ResourceType.odin));
        void Pay() =>
            service.Db.InTransaction(() => new Ledger(service, account, "bench").Pay(KQ_ResourceType.gold, 1));
        service.Run(() => Rate("a payment through the ledger, on the service's thread", Pay)).Wait();
        service.RunInTransaction(() => new Ledger(service, account, "bench").Pay(KQ_ResourceType.odin, 100_000_000));
        long before = Odin(),
            stamp = 0;
        Rate("the same as a web call, with its begin call and its stored answer", () =>
        {
            Call(KQ_API.kq_begin_update, "01", Device, account, ++stamp, 0);
            Call(KQ_API.kq_character_revival, "01", Device, account, 10200);
        });
        if (before - Odin() != stamp * service.RunInTransaction(() => StageRun.FindStageData(10200)!.a_iRevivalCost))
            throw new InvalidOperationException("The calls were refused.");
        Rate("beside it: a web call that changes nothing", () => Call(KQ_API.kq_load_acc, "01", Device, account));
        Measure(
            "loading a hero of level 100",
            () => service.RunInTransaction(() => Hero.FindById(service, hero.Serial)!.Record),
            10
        );
    }

    private static double Rate(string what, Action change)
    {
        double rate = 1000 / Measure(what, change);
        Report("", $"{rate, 9:N0} a second");
        return rate;
    }

    private static void BareCommit(string file)
    {
        using var connection = new SqliteConnection($"Data Source={file};Pooling=false");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText =
            "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE one (n); INSERT INTO one VALUES (0)";
        command.ExecuteNonQuery();
        command.CommandText = "UPDATE one SET n = n + 1";
        Rate("beside it: a bare SQLite commit", () => command.ExecuteNonQuery());
    }

    private static void Starts(string folder)
    {
        var peopled = new ServiceSetup { Residents = true, Timetable = true };
        Start("first start, empty and cold", "cold", new ServiceSetup());
        Start("first start with the residents of both worlds", "peopled", peopled);
        Start("beside it: without residents", "empty", new ServiceSetup());
        Start(
            "start after a year, until the first call",
            "peopled",
            peopled with
            {
                Date = ServiceSetup.TestDate.AddYears(1),
            }
        );

        void Start(string what, string name, ServiceSetup setup)
        {
            var watch = Stopwatch.StartNew();
            using var service = new LocalService(Path.Combine(folder, name), Repository.BuiltContent, setup);
            service.RunInTransaction(() => true);
            double ready = watch.Elapsed.TotalMilliseconds;
            service.Clock.CaughtUp.Wait();
            Report(what, $"{ready, 9:F0} ms, sign-in after {watch.Elapsed.TotalMilliseconds:F0} ms");
        }
    }
}
