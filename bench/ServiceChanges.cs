using System.Diagnostics;
using Microsoft.Data.Sqlite;
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// How many changes the service can store in a second, and how long it takes to start: empty, with residents, and after
/// the player was away for a year.
/// </summary>
public sealed class ServiceChanges : Topic
{
    private const string Device = "bench";

    // A stage in which a hero can be revived for odin.
    private const int StageId = 10200;

    /// <summary>Measures the starts of the service, and then changes of different kinds.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        MeasureStarts(folder.Path);
        MeasureBareCommit(Path.Combine(folder.Path, "bare.db"));

        using var service = new LocalService(Path.Combine(folder.Path, "changes"), Repository.BuiltContent);
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device);

        long account = KQ_JSONCtrl.GetLONG(
            JsonNode.Parse(Call(KQ_API.kq_login, Device, 0, "android"))!["table0"]![0],
            "Serial No"
        );
        var hero = service.RunInTransaction(() => Veterans.CreateHero(service, account, level: 100));
        service
            .Run(() =>
            {
                MeasureRate("a payment through the ledger, on the service's thread", PayGold);
                return true;
            })
            .Wait();
        service.RunInTransaction(() => new Ledger(service, account, "bench").Grant(KQ_ResourceType.odin, 100_000_000));

        // The price of a revival shows whether the service has accepted all calls. Each change has a number of its own.
        long odinBefore = GetOdin();
        long changeNumber = 0;
        MeasureRate("the same as a web call, with its begin call and its stored answer", () =>
        {
            Call(KQ_API.kq_begin_update, "01", Device, account, ++changeNumber, 0);
            Call(KQ_API.kq_character_revival, "01", Device, account, StageId);
        });
        int revivalPrice = service.RunInTransaction(() => StageRun.FindStageData(StageId)!.a_iRevivalCost);
        if (odinBefore - GetOdin() != changeNumber * revivalPrice)
            throw new InvalidOperationException("The calls were refused.");

        MeasureRate("for comparison: a web call that changes nothing", () =>
            Call(KQ_API.kq_load_acc, "01", Device, account)
        );
        Measure(
            "loading a hero of level 100",
            () => service.RunInTransaction(() => Hero.FindById(service, hero.Serial)!.Record),
            callsPerRound: 10
        );

        string Call(KQ_API call, params object[] values) =>
            http.GetStringAsync(CallTable.Address(service.Address, call, values)).GetAwaiter().GetResult();

        long GetOdin() =>
            service.RunInTransaction(() => new Ledger(service, account, "bench").AmountOf(KQ_ResourceType.odin));

        void PayGold() =>
            service.Db.InTransaction(() => new Ledger(service, account, "bench").Grant(KQ_ResourceType.gold, 1));
    }

    /// <summary>Prints how long a change takes, and how many are possible in a second.</summary>
    private static void MeasureRate(string what, Action change)
    {
        double milliseconds = Measure(what, change);
        Report("", $"{1000 / milliseconds, 9:N0} a second");
    }

    /// <summary>For comparison: stores a single number in an SQLite file, as safely as the service does.</summary>
    private static void MeasureBareCommit(string file)
    {
        using var connection = new SqliteConnection($"Data Source={file};Pooling=false");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText =
            "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE one (n); INSERT INTO one VALUES (0)";
        command.ExecuteNonQuery();
        command.CommandText = "UPDATE one SET n = n + 1";
        MeasureRate("for comparison: an SQLite commit without the service", () => command.ExecuteNonQuery());
    }

    /// <summary>Measures the start of services with and without residents.</summary>
    private static void MeasureStarts(string folder)
    {
        var withResidents = new ServiceSetup { Residents = true, Timetable = true };
        MeasureStart("first start, empty and cold", "cold", new ServiceSetup());
        MeasureStart("first start with the residents of both worlds", "peopled", withResidents);
        MeasureStart("for comparison: without residents", "empty", new ServiceSetup());
        MeasureStart(
            "start after a year, until the first call",
            "peopled",
            withResidents with
            {
                Date = ServiceSetup.TestDate.AddYears(1),
            }
        );

        void MeasureStart(string what, string subfolder, ServiceSetup setup)
        {
            var watch = Stopwatch.StartNew();
            using var service = new LocalService(Path.Combine(folder, subfolder), Repository.BuiltContent, setup);
            service.RunInTransaction(() => true);
            Report(what, $"{watch.Elapsed.TotalMilliseconds, 9:F0} ms");
        }
    }
}
