using System.Text.RegularExpressions;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests what players can buy in the shop. The daily supply is an offer that lasts for fifteen days. The challenge
/// rewards a hero for reaching certain levels.
/// </summary>
public sealed class ShopTests : RunningService
{
    // IDs of shop rows.
    private const int FreeDraw = 1001;
    private const int GoldDraw = 1003;
    private const int RoyalDraw = 1005;
    private const int TenRoyalDraws = 1006;
    private const int IceHalcons = 2022;
    private const int AdventurePoints = 3001;
    private const int SweepTickets = 4001;
    private const int GoldBoosts = 5001;
    private const int KeyBox = 5101;
    private const int OdinBox = 5102;
    private const int SmithPackage = 6020;
    private const int DailySupply = 6030;
    private const int Challenge = 6050;
    private const int DailyGift = 7001;

    private const int OdinAtStart = 5000;

    // The tests begin on Wednesday, 9 January. The week of the shop ends on Tuesday.
    private const string EndOfDay = "2030-01-10 00:00";
    private const string EndOfWeek = "2030-01-15 00:00";

    private readonly Caller ada;

    public ShopTests()
        : base(new ServiceSetup { Timetable = true })
    {
        ada = new Caller(Service, "Ada");
        SetAmount(ada.Player, odin, OdinAtStart);
        SetAmount(ada.Player, gold, 500_000);
        SetAmount(ada.Player, fame, 1000);
    }

    private enum PurchaseResult
    {
        Bought = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughFame = -20,
        PriceHasRisen = -21,
    }

    private enum BoxResult
    {
        Opened = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughOdin = -11,
        NotEnoughKeys = -12,
    }

    [Fact]
    public void Shop_rows_that_are_not_for_sale_cannot_be_bought()
    {
        var notForSale = new Dictionary<string, int>
        {
            ["a bundle, of which players buy one choice"] = 2010,
            ["a mystery box, which has its own call"] = OdinBox,
            ["a part of a package"] = 6012,
            ["a reward of the challenge"] = 6055,
            ["a reward that is sent by mail"] = 201005,
            ["a choice of a bundle that is sent by mail"] = 201011,
            ["the row of a mailed item"] = Mail.ItemMailShopId,
            ["no row of the shop"] = 4711,
        };
        // The ledger has an entry for everything that is paid or granted.
        long entriesBefore = CountLedgerEntries();

        Assert.All(notForSale.Values, row => Assert.Equal(PurchaseResult.Refused, Buy(row)));

        Assert.Equal(entriesBefore, CountLedgerEntries());
    }

    [Fact]
    public void A_purchase_gives_the_amount_with_its_bonus()
    {
        long halconsBefore = Amount(ice_halcon);
        int price = PriceOf(IceHalcons);

        Assert.Equal(PurchaseResult.Bought, Buy(IceHalcons));

        // Halcons are stones. This row of the shop sells 100 of them, with a bonus of 10.
        Assert.Equal(halconsBefore + 100 + 10, Amount(ice_halcon));
        Assert.Equal(OdinAtStart - price, Amount(odin));
    }

    [Fact]
    public void A_purchase_needs_its_full_price()
    {
        // The tickets cost fame, and the boosts odin.
        SetAmount(ada.Player, fame, PriceOf(SweepTickets) - 1);
        SetAmount(ada.Player, odin, PriceOf(GoldBoosts) - 1);

        Assert.Equal(PurchaseResult.NotEnoughFame, Buy(SweepTickets));

        // A lack of odin has no error code of its own.
        Assert.Equal(PurchaseResult.Refused, Buy(GoldBoosts));
    }

    [Fact]
    public void Items_can_be_bought_only_if_the_bag_has_room_for_all_of_them()
    {
        // Ten items need ten free slots.
        FillBag(freeSlots: 9);

        Assert.Equal(PurchaseResult.Refused, Buy(TenRoyalDraws));

        // Nothing was paid.
        Assert.Equal(OdinAtStart, Amount(odin));
    }

    /// <summary>Players can buy some offers only a certain number of times each day or each week.</summary>
    [Theory]
    [InlineData(FreeDraw, 1, EndOfDay)]
    [InlineData(DailyGift, 1, EndOfDay)]
    [InlineData(AdventurePoints, 5, EndOfDay)]
    [InlineData(SmithPackage, 1, EndOfWeek)]
    public void A_purchase_limit_lasts_until_the_time_shown_in_the_shop(int row, int limit, string expectedEnd)
    {
        // Buy as often as possible, and then once more.
        for (int purchase = 1; purchase <= limit; purchase++)
            Assert.Equal(PurchaseResult.Bought, Buy(row));
        Assert.Equal(PurchaseResult.Refused, Buy(row));

        // The shop shows when the limit ends.
        var shownEnd = KQ_JSONCtrl.GetDateTime(LoadRow("table2", row), "EnableTime");
        Assert.Equal(expectedEnd, $"{shownEnd:yyyy-MM-dd HH:mm}");

        // The limit still applies one second before that time.
        Service.AdvanceClock(shownEnd - Service.Now - TimeSpan.FromSeconds(1));
        Assert.Equal(PurchaseResult.Refused, Buy(row));

        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        Assert.Equal(PurchaseResult.Bought, Buy(row));
    }

    [Fact]
    public void The_daily_supply_sends_one_mail_for_each_of_its_fifteen_days()
    {
        const string Heading = "text_key_mail_package_daily";

        // The first mail comes at once.
        Assert.Equal(PurchaseResult.Bought, Buy(DailySupply));
        Assert.Single(FindMails(Heading));

        // The clock jumps, as if the service had been off for four days. Their mails come, too.
        Service.AdvanceClock(TimeSpan.FromDays(4));
        Assert.Equal(1 + 4, FindMails(Heading).Count);

        // After the last day, there are no more mails.
        Service.AdvanceClock(TimeSpan.FromDays(60));
        Assert.Equal(15, FindMails(Heading).Count);
    }

    [Fact]
    public void The_daily_supply_can_be_bought_again_only_after_its_last_day()
    {
        Assert.Equal(PurchaseResult.Bought, Buy(DailySupply));
        Assert.Equal(PurchaseResult.Refused, Buy(DailySupply));

        // The shop shows how many days remain. The present day counts, too.
        Service.AdvanceClock(TimeSpan.FromDays(4));
        int remainingDays = LoadNumber("table2", DailySupply, "DailyBuyCount");
        Assert.Equal(15 - 4, remainingDays);

        Service.AdvanceClock(TimeSpan.FromDays(60));
        Assert.Equal(PurchaseResult.Bought, Buy(DailySupply));
    }

    [Fact]
    public void The_challenge_mails_the_reward_of_each_level_once()
    {
        // The hero has level 30, so the rewards for the levels 10 and 25 come at once.
        Assert.Equal(PurchaseResult.Bought, Buy(Challenge));
        Assert.Equal(["10", "25"], FindRewardedLevels());

        // The next reward is for level 50.
        LevelUpHero(to: 50);
        Assert.Equal(["10", "25", "50"], FindRewardedLevels());

        IEnumerable<string> FindRewardedLevels() => FindMails("text_key_mail_package_level").Select(mail => mail.Title);
    }

    [Fact]
    public void The_shop_shows_the_next_level_that_the_challenge_rewards()
    {
        // The hero has level 30, and there are rewards for the levels 25 and 50.
        Buy(Challenge);

        int nextLevel = LoadNumber("table2", Challenge, "PackageLevel");
        Assert.Equal(50, nextLevel);
    }

    [Fact]
    public void The_challenge_also_gives_the_hero_a_buff()
    {
        const int BuffOfChallenge = 5;

        Buy(Challenge);

        var activeBuffs = ada.ChangeAccount((hero, _) => Buffs.GetActiveSince(hero, Service.Now));
        Assert.Contains(activeBuffs, buff => buff.a_iID == BuffOfChallenge);
    }

    /// <summary>The challenge lasts for a week.</summary>
    [Fact]
    public void The_challenge_can_be_bought_only_once_even_after_it_has_ended()
    {
        const int DaysOfChallenge = 7;
        Assert.Equal(PurchaseResult.Bought, Buy(Challenge));

        Service.AdvanceClock(TimeSpan.FromDays(DaysOfChallenge + 1));

        Assert.Equal(PurchaseResult.Refused, Buy(Challenge));

        // The shop also shows that it is not available.
        const int NotAvailable = 0;
        Assert.Equal(NotAvailable, LoadNumber("table1", Challenge, "Enable"));
    }

    [Fact]
    public void Each_week_another_offer_is_on_sale()
    {
        int inFirstWeek = FindOnlyRowOnSale().Id;
        Service.AdvanceClock(TimeSpan.FromDays(7));
        int inSecondWeek = FindOnlyRowOnSale().Id;
        Service.AdvanceClock(TimeSpan.FromDays(7));
        int inThirdWeek = FindOnlyRowOnSale().Id;

        Assert.Distinct([inFirstWeek, inSecondWeek, inThirdWeek]);
    }

    [Fact]
    public void The_tab_of_the_shop_that_has_the_sale_is_marked()
    {
        for (int week = 1; week <= 3; week++)
        {
            var shop = LoadShop();
            var offers = shop.Rows("table1");
            var tabs = shop.Rows("table5");

            int tabWithSale = KQ_JSONCtrl.GetINT(offers.Single(IsOnSale), "TabIndex");
            var markedTab = Assert.Single(tabs, tab => KQ_JSONCtrl.GetINT(tab, "Active") == 1);
            Assert.Equal(tabWithSale, KQ_JSONCtrl.GetINT(markedTab, "TabID"));

            Service.AdvanceClock(TimeSpan.FromDays(7));
        }
    }

    [Fact]
    public void The_shop_charges_the_sale_price_that_it_shows()
    {
        for (int week = 1; week <= 3; week++)
        {
            var offer = FindOnlyRowOnSale();
            var currency = offer.Currency!.Value;
            long balanceBefore = Amount(currency);

            // In a sale, everything is 20 % cheaper.
            int salePrice = offer.Price * 80 / 100;
            Assert.Equal(salePrice, PriceOf(offer.Id));

            Assert.Equal(PurchaseResult.Bought, Buy(offer));
            Assert.Equal(balanceBefore - salePrice, Amount(currency));

            Service.AdvanceClock(TimeSpan.FromDays(7));
        }
    }

    [Fact]
    public void After_a_sale_the_full_price_is_charged_only_if_the_player_has_seen_it()
    {
        var offer = FindOnlyRowOnSale();
        var currency = offer.Currency!.Value;
        long balanceBefore = Amount(currency);

        // The sale ends on Tuesday, while Ada has the shop open. She still sees the sale price, so she cannot buy.
        var endOfSale = new DateTime(2030, 1, 15);
        Service.AdvanceClock(endOfSale - Service.Now);
        Assert.Equal(PurchaseResult.PriceHasRisen, Buy(offer));
        Assert.Equal(balanceBefore, Amount(currency));

        // Her game loads the shop again, and so shows the full price.
        LoadShop();
        Assert.Equal(PurchaseResult.Bought, Buy(offer));
        Assert.Equal(balanceBefore - offer.Price, Amount(currency));
    }

    /// <summary>The shop sells items that are drawn at random. Its cards say how likely each grade is.</summary>
    [Theory]
    [InlineData(GoldDraw)]
    [InlineData(RoyalDraw)]
    [InlineData(TenRoyalDraws)]
    public void Item_draws_have_the_odds_stated_on_their_cards(int rowId)
    {
        var row = InService(() => Catalogue.Find(Service, rowId)!);
        double[] drawnPercentages = DrawManyItems(row);

        // The card has one text for each language. All of them list the grades in the same order, the lowest first.
        foreach (int[] statedPercentages in ReadPercentagesOnCard(row))
        {
            Assert.Equal(statedPercentages.Length, drawnPercentages.Length);
            foreach (var (stated, drawn) in statedPercentages.Zip(drawnPercentages))
                Assert.Equal(stated, drawn, tolerance: 0.5);
        }
    }

    [Fact]
    public void The_first_of_ten_royal_draws_always_gives_at_least_an_ancient_item()
    {
        foreach (var items in DrawTenRoyalItems(times: 30))
        {
            Assert.Equal(10, items.Count);
            Assert.True(items[0].a_eGrade >= KQ_ItemGradeType.ancient);
        }
    }

    [Fact]
    public void Royal_draws_give_only_items_for_the_class_of_the_hero()
    {
        var items = DrawTenRoyalItems(times: 30).SelectMany(items => items);

        var heroRecord = ada.ChangeAccount((hero, _) => hero.Record);
        Assert.All(items, item => Assert.True(heroRecord.CheckClassCode(item.a_vItemData!.a_iClassCode)));
    }

    [Fact]
    public void Only_drawn_items_of_the_ancient_grade_or_higher_belong_to_a_set()
    {
        foreach (var item in DrawTenRoyalItems(times: 30).SelectMany(items => items))
        {
            bool belongsToSet = item.a_vItemData!.a_iSetGroup > 0;
            Assert.Equal(item.a_eGrade >= KQ_ItemGradeType.ancient, belongsToSet);
        }
    }

    [Fact]
    public void A_mystery_box_shows_four_prizes_and_grants_only_the_last_one()
    {
        SetAmount(ada.Player, mysterybox_key, 1);
        long entriesBefore = CountLedgerEntries();

        var shownPrizes = ada.Send(KQ_API.kq_mystery_reward, new { iShopID = KeyBox }).Rows("table1");

        const int Fake = 1;
        const int Real = 0;
        Assert.Equal([Fake, Fake, Fake, Real], shownPrizes.Select(prize => KQ_JSONCtrl.GetINT(prize, "Fake")));

        // The ledger has one new entry for the key that was paid, and one for the prize.
        Assert.Equal(entriesBefore + 2, CountLedgerEntries());
    }

    [Fact]
    public void A_mystery_box_needs_its_full_price()
    {
        // One box costs a key, and the other 50 odin.
        SetAmount(ada.Player, mysterybox_key, 0);
        SetAmount(ada.Player, odin, 49);

        Assert.Equal(BoxResult.NotEnoughKeys, OpenBox(KeyBox));
        Assert.Equal(BoxResult.NotEnoughOdin, OpenBox(OdinBox));
    }

    [Fact]
    public void A_mystery_box_needs_room_in_the_bag()
    {
        FillBag(freeSlots: 0);

        Assert.Equal(BoxResult.Refused, OpenBox(OdinBox));
    }

    [Fact]
    public void Other_offers_of_the_shop_cannot_be_opened_like_a_mystery_box()
    {
        Assert.Equal(BoxResult.Refused, OpenBox(FreeDraw));
    }

    private PurchaseResult Buy(int row) =>
        (PurchaseResult)BarePlayer.ResultOf(ada.Send(KQ_API.kq_shop_purchase, new { iShopID = row }));

    /// <summary>Buys a row of the shop. If it is a bundle, players choose one part, and this takes the first.</summary>
    private PurchaseResult Buy(ShopRow row) => Buy(row.IsBundle ? row.Id + 1 : row.Id);

    private BoxResult OpenBox(int row) =>
        (BoxResult)BarePlayer.ResultOf(ada.Send(KQ_API.kq_mystery_reward, new { iShopID = row }));

    /// <summary>Loads the shop, as the game does when the player opens it.</summary>
    private JsonNode LoadShop() => ada.Send(KQ_API.kq_load_shop);

    private JsonNode LoadRow(string table, int id) =>
        LoadShop().Rows(table).Single(row => KQ_JSONCtrl.GetINT(row, "ID") == id);

    private int LoadNumber(string table, int id, string column) => KQ_JSONCtrl.GetINT(LoadRow(table, id), column);

    private int PriceOf(int id) => LoadNumber("table1", id, "PriceValue");

    private static bool IsOnSale(JsonNode row) =>
        KQ_JSONCtrl.GetINT(row, "SaleRate") > 0 && KQ_JSONCtrl.GetINT(row, "Enable") == 1;

    private ShopRow FindOnlyRowOnSale()
    {
        int id = KQ_JSONCtrl.GetINT(Assert.Single(LoadShop().Rows("table1"), IsOnSale), "ID");
        return InService(() => Catalogue.Find(Service, id)!);
    }

    /// <summary>
    /// Draws items from a row of the shop, and returns how many per cent had each grade, the lowest grade first.
    /// </summary>
    private double[] DrawManyItems(ShopRow row)
    {
        const int DrawCount = 100_000;
        var drawnGrades = InService(() =>
        {
            var prizes = Prize.GetGroup(Service, row.Draw);
            return Enumerable.Range(0, DrawCount).Select(_ => Prize.DrawOne(prizes).Grade!.Value).ToList();
        });
        return
        [
            .. drawnGrades
                .CountBy(grade => grade)
                .OrderBy(group => group.Key)
                .Select(group => 100.0 * group.Value / DrawCount),
        ];
    }

    /// <summary>Returns the percentages in the text of a row's card, for each of the two languages.</summary>
    private static IEnumerable<int[]> ReadPercentagesOnCard(ShopRow row)
    {
        string texts = File.ReadLines(Path.Combine(Repository.Root, "content/text/shop_goods.csv"))
            .Single(line => line.StartsWith(row.Contents + ",", StringComparison.Ordinal));
        int[] percentages = [.. Regex.Matches(texts, @"(\d+)%").Select(match => int.Parse(match.Groups[1].Value))];
        return percentages.Chunk(percentages.Length / 2);
    }

    /// <summary>
    /// Draws the ten items of a purchase several times, because they are random. Returns the items of each purchase.
    /// </summary>
    private List<List<KQ_GearItem>> DrawTenRoyalItems(int times) =>
        ada.ChangeAccount(
            (hero, _) =>
            {
                var row = Catalogue.Find(Service, TenRoyalDraws)!;
                return Enumerable
                    .Range(0, times)
                    .Select(_ => Catalogue.DrawPrizes(hero, row).ConvertAll(prize => prize.Item!))
                    .ToList();
            }
        );

    private void LevelUpHero(int to) =>
        ada.ChangeAccount(
            (hero, ledger) =>
            {
                while (hero.Level < to)
                    ledger.AddExperience(hero, 10_000);
            }
        );

    private long Amount(KQ_ResourceType type) => AmountOf(ada.Account, type);

    /// <summary>Counts everything that was ever paid or granted, except for resources that recharge.</summary>
    private long CountLedgerEntries() =>
        InService(() => Service.Db.QueryScalar<long>($"SELECT count(*) FROM ledger_entry WHERE reason <> 'recharge'"));

    private List<Mail> FindMails(string heading) =>
        InService(() => Mailbox.GetMails(Service, ada.Account).FindAll(mail => mail.Heading == heading));

    private void FillBag(int freeSlots) =>
        ada.ChangeAccount(
            (hero, ledger) =>
            {
                var anyItem = hero.Record.a_vITEMs[0].a_vItemData!;
                while (!hero.Record.IsFullInventory(freeSlots + 1))
                    ledger.GrantItem(hero, Items.CreateItem(anyItem, KQ_ItemGradeType.normal));
            }
        );
}
