using System.Text.Json;

namespace Orvane.Service;

/// <summary>The catalogue as a player sees it, the purchase, and the mystery box.</summary>
internal static class ShopCalls
{
    private const int FameShort = -20;
    private const int PriceRisen = -21;
    private const int BoxOdinShort = -11;
    private const int BoxKeysShort = -12;
    private const int Fakes = 3;

    [Migration("shop_shown")]
    internal const string Tables = """
        CREATE TABLE shop_shown (account INTEGER PRIMARY KEY REFERENCES account, sale INTEGER NOT NULL, percent INTEGER NOT NULL)
        """;

    // Each row's, as the account has last been shown them: nobody is charged more.
    [Migration("shop_shown.prices", After = "shop_shown")]
    internal const string ShownPrices = """
        ALTER TABLE shop_shown ADD COLUMN prices TEXT NOT NULL DEFAULT '{}';
        ALTER TABLE shop_shown DROP COLUMN sale;
        ALTER TABLE shop_shown DROP COLUMN percent
        """;

    [Answers(KQ_API.kq_load_shop)]
    public static Reply LoadCatalogue(WebCall call)
    {
        var (service, account) = (call.Service, Account.GetForRead(call).Serial);
        var (rows, sale, purchases) = (
            Catalogue.Rows(service),
            Catalogue.Sale(service),
            Purchase.AllOf(call.Db, account)
        );
        string prices = JsonSerializer.Serialize(rows.ToDictionary(row => row.Id, row => PriceNow(service, row)));
        call.Db.Execute($"INSERT OR REPLACE INTO shop_shown (account, prices) VALUES ({account}, {prices})");
        var running = rows.Where(row => row.Days > 0).Select(row => row.Id).ToHashSet();
        var marked = rows.FirstOrDefault(row => row.Id == sale?.Id)?.Tab;
        return new Reply()
            .AddTable(rows.Select(row => RowOf(purchases(row), running, Catalogue.PercentOff(row, sale))))
            .AddTable(
                rows.Where(row => row.IsListed && row.Tab < KQ_ShopTabType.count)
                    .Select(row => purchases(row).ToRow(service))
            )
            .AddTable(DrawRanges(service))
            .AddTable(
                service
                    .Tables.Rows<DungeonFee>()
                    .Select(fee => new ReplyRow
                    {
                        ["Difficulty"] = fee.Difficulty,
                        ["Rate"] = fee.Rate,
                        ["Price"] = fee.Price,
                    })
            )
            .AddTable(
                Enumerable
                    .Range(0, (int)KQ_ShopTabType.count)
                    .Select(tab => new ReplyRow { ["TabID"] = tab + 1, ["Active"] = tab == (int?)marked })
            );
    }

    [Answers(KQ_API.kq_shop_purchase)]
    public static Reply Buy(WebCall call)
    {
        var (service, hero) = (call.Service, Hero.GetForUpdate(call));
        var row = Catalogue.Find(service, call.Int("iShopID")) ?? throw new Refusal();

        // A choice is sold under the limits of its bundle.
        var offer = Catalogue.Find(service, row.PartOf) is { IsBundle: true } bundle ? bundle : row;
        var purchases = Purchase.AllOf(call.Db, hero.Account);
        Refusal.ThrowUnless(
            offer is { IsListed: true, Tab: < KQ_ShopTabType.count }
                && !row.IsBundle
                && purchases(offer).IsOpen(call.Now)
        );

        var (ledger, bought) = (call.LedgerOf(hero.Account), purchases(offer).Again(call.Now));
        Charge(ledger, row, row.PriceType == KQ_ShopPriceType.honorpoint ? FameShort : Refusal.UnspecifiedReason);
        if (row.Tab == KQ_ShopTabType.package)
            bought = Packages.Open(ledger, hero, bought);
        else
            Catalogue.Deliver(ledger, hero, row);
        if (row is { Tab: KQ_ShopTabType.jewel, GrantedResource: { } type })
            ledger.Pay(type, (long)(row.Count * Packages.ClubShare(service, purchases) / 100));

        if (row.Tab == KQ_ShopTabType.gear)
        {
            Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.gacha_try, ledger.GrantedItems.Count);
            if (row.PriceType == KQ_ShopPriceType.odin)
                Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.gacha_cash, ledger.GrantedItems.Count);
        }

        bought.Save(call.Db, hero.Account);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(bought.ToRow(service))
            .AddTable(ledger.GrantedItems)
            .AddTable(new ReplyRow { ["Levelup Mail"] = ledger.MailNotice });
    }

    [Answers(KQ_API.kq_mystery_reward)]
    public static Reply OpenBox(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var box = Catalogue.Find(call.Service, call.Int("iShopID"));
        Refusal.ThrowUnless(box is { Goods: KQ_ShopGoodsType.mysterybox } && !hero.Record.IsFullInventory());

        var ledger = call.LedgerOf(hero.Account);
        Charge(ledger, box, box.PriceType == KQ_ShopPriceType.odin ? BoxOdinShort : BoxKeysShort);
        var drawn = Catalogue.Draw(hero, box, Fakes + 1);
        drawn[^1].Give(ledger, hero);
        return new Reply()
            .AddTable(drawn.Select((one, place) => RowOf(one, isFake: place < Fakes)))
            .AddTable(ledger.ChangedResources);
    }

    private static int PriceNow(LocalService service, ShopRow row) =>
        Catalogue.PriceOf(row, Catalogue.PercentOff(row, Catalogue.Sale(service)));

    private static Dictionary<int, int> ShownTo(long account, Database db) =>
        JsonSerializer.Deserialize<Dictionary<int, int>>(
            db.QueryScalar<string>($"SELECT prices FROM shop_shown WHERE account = {account}") ?? "{}"
        )!;

    private static void Charge(Ledger ledger, ShopRow row, int whenShort)
    {
        if (row.Currency is not { } currency)
            return;

        // The week may have turned under an open shop, or the service have come back with new prices.
        int price = PriceNow(ledger.Service, row);
        Refusal.ThrowUnless(
            price <= ShownTo(ledger.Account, ledger.Service.Db).GetValueOrDefault(row.Id, int.MaxValue),
            PriceRisen
        );
        ledger.Charge(currency, price, whenShort);
    }

    private static IEnumerable<ReplyRow> DrawRanges(LocalService service) =>
        from draw in Catalogue.Rows(service).Select(row => (row.Tab, row.Draw)).Distinct()
        let amounts = Prize.Of(service, draw.Draw).FindAll(prize => prize.Grade == null)
        where amounts.Count > 0
        select new ReplyRow
        {
            ["TabIndex"] = (int)draw.Tab + 1,
            ["GambleGroupID"] = draw.Draw,
            ["CountMIN"] = amounts.Min(prize => prize.Least),
            ["CountMAX"] = amounts.Max(prize => Math.Max(prize.Least, prize.Most)),
        };

    private static ReplyRow RowOf(Drawn drawn, bool isFake)
    {
        var row = drawn.Item == null ? new ReplyRow() : Items.RowOf(drawn.Item);
        (row["HIT"], row["Fake"], row["Count"]) = (drawn.Prize.Hit, isFake, drawn.Count);
        (row["Type"], row["ID"]) = drawn.Item is { a_vItemData: { } item }
            ? (1, item.a_iID)
            : (0, (int)drawn.Prize.Resource);
        return row;
    }

    private static ReplyRow RowOf(Purchase purchase, HashSet<int> runningPackages, int percentOff)
    {
        var row = purchase.Row;
        return new ReplyRow
        {
            ["ID"] = row.Id,
            ["TabIndex"] = (int)row.Tab + 1,
            ["PackageGroupID"] =
                row.Days > 0 ? row.Id
                : runningPackages.Contains(row.PartOf) ? row.PartOf
                : 0,
            ["GoodsType"] = row.Goods,
            ["iUseClientGroup"] = row.PartOf,
            ["Name"] = row.Name,
            ["Contents"] = row.Contents,
            ["Icon"] = row.Icon,
            ["SubIcon"] = row.SubIcon,
            ["CostumeID"] = row.Costume,
            ["GambleGroupID"] = row.Draw,
            ["Count"] = row.Count,
            ["iBonusCount"] = row.BonusCount,
            ["PriceType"] = row.PriceType,
            ["PriceValue"] = Catalogue.PriceOf(row, percentOff),
            ["SaleRate"] = percentOff,
            ["DailyLimit"] = Math.Max(row.PerDay, row.PerWeek),
            ["PriceIcon"] = row.Currency is { } currency ? KQ_ResourceData.GetData(currency)?.a_strIconKey : "",
            ["ResetTime"] = row.Currency == null && row.PerDay > 0 ? 24 : 0,
            ["Difficult"] = row.Difficulty,
            ["RateMax"] = 0,
            ["Rank"] = row.Rank,
            ["DiffDayPrice"] = 0,
            ["OnlyOnece"] = row.Once,
            ["Enable"] = row.IsListed && !purchase.IsUsedUp,
            ["BuffValue"] = row.BuffValue,
            ["BuffType"] = row.Buff,
            ["btEventCode"] =
                percentOff > 0
                    ? KQ_ShopEventFlag.sale_event | KQ_ShopEventFlag.limited_time_event
                    : KQ_ShopEventFlag.none,
            ["strEventKey"] = percentOff > 0 ? "text_key_shop_sale_of_week" : "",
        };
    }
}
