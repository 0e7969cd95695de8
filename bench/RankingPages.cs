/*
 * Starts a service in a temporary folder, logs in over HTTP and fills the database directly with
 * copies of one hero. The pages are then fetched as web calls, so a time covers the request, the
 * service's answer and the parsing of its JSON. MeasurePage tries each query once before timing
 * it.
 */
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// Web calls for pages of the rankings, in a world with 10,000 heroes in full gear. Each should take less than 20 ms.
/// </summary>
public sealed class RankingPages : Topic
{
    private const string Device = "bench";
    private const int HeroCount = 10_000;
    /// <summary>
    /// Pages count from 0, so the last is one less than their number. The division drops a
    /// remainder, which keeps this page a full one, as MeasurePage demands.
    /// </summary>
    private const int LastPage = HeroCount / RankPage.Length - 1;

    /// <summary>Creates the heroes, and measures pages of the rankings of heroes and items.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device);

        long account = KQ_JSONCtrl.GetLONG(Call(KQ_API.kq_login, Device, 0, "android")["table0"]![0], "Serial No");
        long hero = service.RunInTransaction(() => CreateHeroes(service, account));
        MeasurePage("heroes, the first page, asked by the last of them", KQ_API.kq_ranking_character, "01", hero, 0, 0);
        MeasurePage("heroes, the last page", KQ_API.kq_ranking_character, "01", hero, 0, LastPage);
        // A class has about a third of the heroes, so a page a quarter of the way through the
        // whole ranking is still full.
        MeasurePage("heroes of one class, a late page", KQ_API.kq_ranking_character, "01", hero, 1, LastPage / 4);
        MeasurePage("weapons, the first page", KQ_API.kq_ranking_equipment, "01", hero, 0, 0, 0);
        MeasurePage("rings, the last page", KQ_API.kq_ranking_equipment, "01", hero, 0, 9, LastPage);

        JsonNode Call(KQ_API call, params object[] values)
        {
            string address = CallTable.Address(service.Address, call, values);
            return JsonNode.Parse(http.GetStringAsync(address).GetAwaiter().GetResult())!;
        }

        void MeasurePage(string what, KQ_API call, params object[] values)
        {
            // A short or empty page could give a flattering time, so it stops the run instead.
            int rowCount = Call(call, values).Rows("table1").Count;
            if (rowCount != RankPage.Length)
                throw new InvalidOperationException($"No full page came for: {what}.");

            Measure(what, () => Call(call, values), callsPerRound: 10);
        }
    }

    /// <summary>
    /// Creates a hero and many copies with other experience and item levels. Returns the hero, who is the last one of
    /// the ranking.
    /// </summary>
    private static long CreateHeroes(LocalService service, long account)
    {
        var db = service.Db;
        long hero = Veterans.CreateHero(service, account, level: 60).Serial;
        db.Execute($"UPDATE account SET nickname = 'Last' WHERE serial = {account}");
        // Counts from 2 to 10,000, which adds 9,999 accounts to the one that logged in.
        db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 2 UNION ALL SELECT i + 1 FROM n WHERE i < {HeroCount})
            INSERT INTO account (world, login_type, nickname, device, created) SELECT 1, 0, 'Hero' || i, '', {service.Now} FROM n
            """
        );
        // Gives the other accounts a copy of the hero. The product is reduced modulo 100003 before
        // it is added: serial 13 gives 102947, so 2944 more experience. The remainder is above 0
        // for these serials, which ranks the copies ahead of the hero.
        db.Execute(
            $"""
            INSERT INTO character (account, slot, class, exp)
            SELECT account.serial, account.serial % 3, account.serial % 3 + 1, exp + account.serial * 7919 % 100003
            FROM account, character WHERE character.serial = {hero} AND account.serial != {account}
            """
        );
        // Must follow the insertion of the heroes, since it pairs each copy with the items the
        // first hero wears. Levels go from 1 to 5: serial 7 gives 3.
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
