using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// Pages of the rankings in a world of 10,000 heroes in full gear, as web calls. Each should take under 20 ms.
/// </summary>
public sealed class RankingPages : Topic
{
    private const string Device = "bench";
    private const int Heroes = 10_000;
    private const int LastPage = Heroes / RankPage.Length - 1;

    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device);
        JsonNode Call(KQ_API call, params object[] values) =>
            JsonNode.Parse(
                http.GetStringAsync(CallTable.Address(service.Address, call, values)).GetAwaiter().GetResult()
            )!;

        long account = KQ_JSONCtrl.GetLONG(Call(KQ_API.kq_login, Device, 0, "android")["table0"]![0], "Serial No");
        long hero = service.RunInTransaction(() => People(service, account));
        Page("heroes, the first page, asked by the last of them", KQ_API.kq_ranking_character, "01", hero, 0, 0);
        Page("heroes, the last page", KQ_API.kq_ranking_character, "01", hero, 0, LastPage);
        Page("heroes of one class, a late page", KQ_API.kq_ranking_character, "01", hero, 1, LastPage / 4);
        Page("weapons, the first page", KQ_API.kq_ranking_equipment, "01", hero, 0, 0, 0);
        Page("rings, the last page", KQ_API.kq_ranking_equipment, "01", hero, 0, 9, LastPage);

        void Page(string what, KQ_API call, params object[] values)
        {
            if (Call(call, values)["table1"]?.Count != RankPage.Length)
                throw new InvalidOperationException($"No full page came for: {what}.");
            Measure(what, () => Call(call, values), 10);
        }
    }

    /// <summary>Copies of one veteran, with other experience and item levels. He himself ends up last.</summary>
    private static long People(LocalService service, long account)
    {
        var (db, hero) = (service.Db, Veterans.CreateHero(service, account, 60).Serial);
        db.Execute($"UPDATE account SET nickname = 'Last' WHERE serial = {account}");
        db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 2 UNION ALL SELECT i + 1 FROM n WHERE i < {Heroes})
            INSERT INTO account (world, login_type, nickname, device, created) SELECT 1, 0, 'Hero' || i, '', {service.Now} FROM n
            """
        );
        db.Execute(
            $"""
            INSERT INTO character (account, slot, class, exp)
            SELECT account.serial, account.serial % 3, account.serial % 3 + 1, exp + account.serial * 7919 % 100003
            FROM account, character WHERE character.serial = {hero} AND account.serial != {account}
            """
        );
        db.Execute(
            $"""
            INSERT INTO item (character, item_id, grade, level, worn0)
            SELECT serial, item_id, grade, 1 + serial % 5, 1 FROM character CROSS JOIN item
            WHERE item.character = {hero} AND worn0 AND serial != {hero}
            """
        );
        return hero;
    }
}
