using System.Text.Json;

namespace Orvane.Service;

/// <summary>Web calls of the shop: loading its goods, buying them, and opening the mystery box.</summary>
internal static class ShopCalls
{
    /// <summary>Number of prizes of the mystery box that the client only shows.</summary>
    private const int FakePrizes = 3;

    [Migration("shop_shown")]
    internal const string Tables = """
        CREATE TABLE shop_shown (account INTEGER PRIMARY KEY REFERENCES account, sale INTEGER NOT NULL, percent INTEGER NOT NULL)
        """;

    // The price of each row as the client last loaded it. Nobody is charged more than that.
    [Migration("shop_shown.prices", After = "shop_shown")]
    internal const string ShownPrices = """
        ALTER TABLE shop_shown ADD COLUMN prices TEXT NOT NULL DEFAULT '{}';
        ALTER TABLE shop_shown DROP COLUMN sale;
        ALTER TABLE shop_shown DROP COLUMN percent
        """;

    /// <summary>
    /// Returns all goods of the shop, with their prices and the player's limits. Stores the prices, so that nobody pays
    /// more than the client has shown, for example if a sale ends in the meantime.
    /// </summary>
    [Answers(KQ_API.kq_load_shop)]
    public static Reply LoadShop(WebCall call)
    {
        var service = call.Service;
        long account = Account.GetForRead(call).Serial;
        var rows = Catalogue.Rows(service);
        var sale = Catalogue.FindSale(service);
        var purchases = PurchaseHistory.Load(call.Db, account);
        SaveShownPrices(call.Db, account, rows, sale);

        // Packages with a number of days give some goods on each of these days.
        var idsOfDailyPackages = rows.Where(row => row.Days > 0).Select(row => row.Id).ToHashSet();
        var goodsRows = rows.Select(row =>
            CreateGoodsRow(purchases.Get(row), idsOfDailyPackages, Catalogue.PercentOff(row, sale))
        );
        var limitRows = rows.Where(row => row.IsOnShopScreen).Select(row => purchases.Get(row).ToRow(service));
        var tabWithSale = rows.FirstOrDefault(row => row.Id == sale?.RowId)?.Tab;
        return new Reply()
            .AddTable(goodsRows)
            .AddTable(limitRows)
            .AddTable(CreateAmountRows(service))
            .AddTable(service.Tables.Rows<DungeonFee>().Select(CreateFeeRow))
            .AddTable(CreateTabRows(tabWithSale));
    }

    /// <summary>Charges the price of goods in the shop, and gives them to the player.</summary>
    [Answers(KQ_API.kq_shop_purchase)]
    public static Reply Buy(WebCall call)
    {
        var service = call.Service;
        var hero = Hero.GetForUpdate(call);
        var goods = Catalogue.Find(service, call.Int("iShopID")) ?? throw new Refusal();

        // A bundle itself is never sold. Players choose one of its parts, and the limits of the whole bundle count.
        var rowWithLimits = GetRowWithLimits(service, goods);
        var purchases = PurchaseHistory.Load(call.Db, hero.Account);
        var purchase = purchases.Get(rowWithLimits);
        bool isForSale = rowWithLimits.IsOnShopScreen && !goods.IsBundle;
        Refusal.ThrowUnless(isForSale && purchase.CanBuyAgain(call.Now));

        // The client only has a message for too little fame.
        var ledger = call.LedgerOf(hero.Account);
        bool costsFame = goods.PriceType == KQ_ShopPriceType.honorpoint;
        Charge(ledger, goods, costsFame ? KQ_AccountCtrl.NotEnoughFame : Refusal.UnspecifiedReason);

        purchase = Deliver(ledger, hero, goods, purchase.AddPurchase(call.Now));

        // Members of the club, which is a package of the shop, get more odin for the same price.
        PayClubBonus(ledger, goods, purchases);
        CountForMissions(ledger, goods);

        purchase.Save(call.Db, hero.Account);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(purchase.ToRow(service))
            .AddTable(ledger.GrantedItems)
            .AddTable(new ReplyRow { ["Levelup Mail"] = ledger.MailNotice });
    }

    /// <summary>
    /// Gives the player the goods. Returns the purchase, in which a package notes what it has given so far.
    /// </summary>
    private static Purchase Deliver(Ledger ledger, Hero hero, ShopRow goods, Purchase purchase)
    {
        if (goods.Tab == KQ_ShopTabType.package)
            return Packages.GiveContents(ledger, hero, purchase);

        Catalogue.Deliver(ledger, hero, goods);
        return purchase;
    }

    /// <summary>
    /// Returns the row whose limits count for a purchase. For a choice from a bundle, these are the limits of the
    /// bundle.
    /// </summary>
    private static ShopRow GetRowWithLimits(LocalService service, ShopRow row)
    {
        var bundleOrPackage = Catalogue.Find(service, row.PartOf);
        return bundleOrPackage is { IsBundle: true } ? bundleOrPackage : row;
    }

    /// <summary>
    /// Opens a mystery box. The client shows several random prizes, and the player gets the last one.
    /// </summary>
    [Answers(KQ_API.kq_mystery_reward)]
    public static Reply OpenBox(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var box = Catalogue.Find(call.Service, call.Int("iShopID"));
        Refusal.ThrowUnless(box is { Goods: KQ_ShopGoodsType.mysterybox } && !hero.Record.IsFullInventory());

        var ledger = call.LedgerOf(hero.Account);
        bool costsOdin = box.PriceType == KQ_ShopPriceType.odin;
        Charge(ledger, box, costsOdin ? KQ_AccountCtrl.NotEnoughOdinForBox : KQ_AccountCtrl.NotEnoughKeysForBox);

        var prizes = Catalogue.DrawPrizes(hero, box, times: FakePrizes + 1);
        prizes[^1].Give(ledger, hero);
        return new Reply()
            .AddTable(prizes.Select((prize, index) => CreatePrizeRow(prize, isFake: index < FakePrizes)))
            .AddTable(ledger.ChangedResources);
    }

    private static void SaveShownPrices(Database db, long account, IReadOnlyList<ShopRow> rows, Sale? sale)
    {
        var prices = rows.ToDictionary(row => row.Id, row => Catalogue.PriceOf(row, Catalogue.PercentOff(row, sale)));
        string json = JsonSerializer.Serialize(prices);
        db.Execute($"INSERT OR REPLACE INTO shop_shown (account, prices) VALUES ({account}, {json})");
    }

    private static Dictionary<int, int> LoadShownPrices(Database db, long account)
    {
        string? prices = db.QueryScalar<string>($"SELECT prices FROM shop_shown WHERE account = {account}");
        return JsonSerializer.Deserialize<Dictionary<int, int>>(prices ?? "{}")!;
    }

    /// <summary>
    /// Charges the present price of a row. Refuses if the price is higher than the client has shown. This happens if
    /// the sale ends while the shop is open, or after an update of the service.
    /// </summary>
    private static void Charge(Ledger ledger, ShopRow row, int notEnough)
    {
        if (row.Currency is not { } currency)
            return;

        var service = ledger.Service;
        int price = Catalogue.PriceOf(row, Catalogue.PercentOff(row, Catalogue.FindSale(service)));
        var shownPrices = LoadShownPrices(service.Db, ledger.Account);
        int shownPrice = shownPrices.GetValueOrDefault(row.Id, defaultValue: int.MaxValue);
        Refusal.ThrowUnless(price <= shownPrice, KQ_AccountCtrl.PriceHasChanged);
        ledger.Charge(currency, price, notEnough);
    }

    /// <summary>Pays members of the club a part of what they have bought on the odin tab once more.</summary>
    private static void PayClubBonus(Ledger ledger, ShopRow row, PurchaseHistory purchases)
    {
        if (row is not { Tab: KQ_ShopTabType.jewel, GrantedResource: { } resource })
            return;

        float bonusPercent = Packages.GetClubBonusPercent(ledger.Service, purchases);
        ledger.Grant(resource, (long)(row.Count * bonusPercent / 100));
    }

    /// <summary>Counts drawn gear for the missions that ask for it.</summary>
    private static void CountForMissions(Ledger ledger, ShopRow row)
    {
        if (row.Tab != KQ_ShopTabType.gear)
            return;

        var db = ledger.Service.Db;
        int itemCount = ledger.GrantedItems.Count;
        Missions.AddProgress(db, ledger.Account, KQ_MissionConditionType.gacha_try, itemCount);
        if (row.PriceType == KQ_ShopPriceType.odin)
            Missions.AddProgress(db, ledger.Account, KQ_MissionConditionType.gacha_cash, itemCount);
    }

    /// <summary>
    /// Creates the rows that tell the client how little and how much of a resource a random draw can bring. There is
    /// one row for each tab of the shop and group of prizes.
    /// </summary>
    private static IEnumerable<ReplyRow> CreateAmountRows(LocalService service)
    {
        var groups = Catalogue.Rows(service).Select(row => (row.Tab, PrizeGroup: row.Draw)).Distinct();
        foreach (var (tab, prizeGroup) in groups)
        {
            // Prizes with a grade are items.
            var resourcePrizes = Prize.GetGroup(service, prizeGroup).FindAll(prize => prize.Grade == null);
            if (resourcePrizes.Count == 0)
                continue;

            yield return new ReplyRow
            {
                ["TabIndex"] = (int)tab + 1,
                ["GambleGroupID"] = prizeGroup,
                ["CountMIN"] = resourcePrizes.Min(prize => prize.Least),
                ["CountMAX"] = resourcePrizes.Max(prize => prize.MaxAmount),
            };
        }
    }

    private static IEnumerable<ReplyRow> CreateTabRows(KQ_ShopTabType? tabWithSale)
    {
        for (var tab = (KQ_ShopTabType)0; tab < KQ_ShopTabType.count; tab++)
            yield return new ReplyRow { ["TabID"] = (int)tab + 1, ["Active"] = tab == tabWithSale };
    }

    private static ReplyRow CreateFeeRow(DungeonFee fee) =>
        new()
        {
            ["Difficulty"] = fee.Difficulty,
            ["Rate"] = fee.Rate,
            ["Price"] = fee.Price,
        };

    /// <summary>Creates the row from which the mystery box shows a prize.</summary>
    private static ReplyRow CreatePrizeRow(DrawnPrize prize, bool isFake)
    {
        const int resourceType = 0;
        const int itemType = 1;
        var row = prize.Item == null ? new ReplyRow() : Items.RowOf(prize.Item);
        row["HIT"] = prize.Prize.Hit;
        row["Fake"] = isFake;
        row["Count"] = prize.Count;
        row["Type"] = prize.Item == null ? resourceType : itemType;
        row["ID"] = prize.Item == null ? (int)prize.Prize.Resource : prize.Item.a_vItemData!.a_iID;
        return row;
    }

    /// <summary>
    /// Returns the id of the daily package that a row is, or is a part of. Returns 0 if there is none.
    /// </summary>
    private static int FindDailyPackage(ShopRow row, HashSet<int> idsOfDailyPackages)
    {
        if (idsOfDailyPackages.Contains(row.Id))
            return row.Id;
        return idsOfDailyPackages.Contains(row.PartOf) ? row.PartOf : 0;
    }

    /// <summary>
    /// Creates the row from which the client shows goods and their price. Clients count the tabs of the shop from 1.
    /// </summary>
    /// <param name="idsOfDailyPackages">
    /// The packages that give goods every day. The client shows their parts together.
    /// </param>
    private static ReplyRow CreateGoodsRow(Purchase purchase, HashSet<int> idsOfDailyPackages, int percentOff)
    {
        var row = purchase.Row;
        bool isOnSale = percentOff > 0;
        bool isFreeEachDay = row.Currency == null && row.PerDay > 0;

        // The client reads all of these columns, but does not use those that are always 0.
        return new ReplyRow
        {
            // What the goods are, and what they are a part of: PackageGroupID is only for packages that give goods
            // every day, and iUseClientGroup for all packages and bundles.
            ["ID"] = row.Id,
            ["TabIndex"] = (int)row.Tab + 1,
            ["PackageGroupID"] = FindDailyPackage(row, idsOfDailyPackages),
            ["GoodsType"] = row.Goods,
            ["iUseClientGroup"] = row.PartOf,

            // How they look in the shop.
            ["Name"] = row.Name,
            ["Contents"] = row.Contents,
            ["Icon"] = row.Icon,
            ["SubIcon"] = row.SubIcon,
            ["CostumeID"] = row.Costume,

            // What the player gets: a number of goods, or of random prizes from a group.
            ["GambleGroupID"] = row.Draw,
            ["Count"] = row.Count,
            ["iBonusCount"] = row.BonusCount,

            // The price, and how often the player can buy. "DailyLimit" is also the column for weekly limits. Only
            // goods that are free each day have a "ResetTime", in hours.
            ["PriceType"] = row.PriceType,
            ["PriceValue"] = Catalogue.PriceOf(row, percentOff),
            ["SaleRate"] = percentOff,
            ["DailyLimit"] = Math.Max(row.PerDay, row.PerWeek),
            ["PriceIcon"] = row.Currency is { } currency ? KQ_ResourceData.GetData(currency)?.a_strIconKey : "",
            ["ResetTime"] = isFreeEachDay ? 24 : 0,

            // Details of some kinds of goods, and whether they are for sale.
            ["Difficult"] = row.Difficulty,
            ["RateMax"] = 0,
            ["Rank"] = row.Rank,
            ["DiffDayPrice"] = 0,
            ["OnlyOnece"] = row.Once,
            ["Enable"] = row.IsListed && !purchase.IsUsedUp,
            ["BuffValue"] = row.BuffValue,
            ["BuffType"] = row.Buff,

            // The mark of the weekly sale.
            ["btEventCode"] = isOnSale
                ? KQ_ShopEventFlag.sale_event | KQ_ShopEventFlag.limited_time_event
                : KQ_ShopEventFlag.none,
            ["strEventKey"] = isOnSale ? "text_key_shop_sale_of_week" : "",
        };
    }
}
