using System.Text.RegularExpressions;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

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

        // This row of the shop sells 100 halcons, which are stones, and adds a bonus.
        const int Bonus = 10;
        Assert.Equal(halconsBefore + 100 + Bonus, Amount(ice_halcon));
        Assert.Equal(OdinAtStart - price, Amount(odin));
    }

    [Fact]
    public void A_purchase_needs_its_full_price()
    {
        SetAmount(ada.Player, fame, PriceOf(SweepTickets) - 1);
        SetAmount(ada.Player, odin, PriceOf(GoldBoosts) - 1);

        // The tickets cost fame, and the boosts odin. For odin, the service has no error code of its own.
        Assert.Equal(PurchaseResult.NotEnoughFame, Buy(SweepTickets));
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

    // The tests begin on Wednesday, 9 January. The week of the shop ends on Tuesday.
    [Theory]
    [InlineData(FreeDraw, 1, "2030-01-10 00:00")]
    [InlineData(DailyGift, 1, "2030-01-10 00:00")]
    [InlineData(AdventurePoints, 5, "2030-01-10 00:00")]
    [InlineData(SmithPackage, 1, "2030-01-15 00:00")]
    public void A_purchase_limit_lasts_until_the_time_shown_in_the_shop(int row, int limit, string expectedEnd)
    {
        for (int purchase = 1; purchase <= limit; purchase++)
            Assert.Equal(PurchaseResult.Bought, Buy(row));
        Assert.Equal(PurchaseResult.Refused, Buy(row));

        var shownEnd = KQ_JSONCtrl.GetDateTime(LoadRow("table2", row), "EnableTime");
        Assert.Equal(expectedEnd, $"{shownEnd:yyyy-MM-dd HH:mm}");

        Service.Advance(shownEnd - Service.Now - TimeSpan.FromSeconds(1));
        Assert.Equal(PurchaseResult.Refused, Buy(row));
        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(PurchaseResult.Bought, Buy(row));
    }

    [Fact]
    public void The_daily_supply_sends_fifteen_mails_even_for_days_when_the_service_was_off()
    {
        const string Heading = "text_key_mail_package_daily";
        Assert.Equal(PurchaseResult.Bought, Buy(DailySupply));
        Assert.Equal(PurchaseResult.Refused, Buy(DailySupply));

        // The first mail comes at once, and the next ones with each new day.
        Service.Advance(TimeSpan.FromDays(4));
        Assert.Equal(1 + 4, FindMails(Heading).Count);

        // The shop shows the remaining days, including the present one.
        Assert.Equal(15 - 4, LoadNumber("table2", DailySupply, "DailyBuyCount"));

        Service.Advance(TimeSpan.FromDays(60));
        Assert.Equal(15, FindMails(Heading).Count);
        Assert.Equal(PurchaseResult.Bought, Buy(DailySupply));
    }

    /// <summary>The challenge is an offer of the shop that rewards a hero for reaching certain levels.</summary>
    [Fact]
    public void The_challenge_mails_the_reward_of_each_level_once()
    {
        const string Heading = "text_key_mail_package_level";
        const int BuffOfChallenge = 5;

        // The hero has level 30, so the rewards for the levels 10 and 25 come at once.
        Assert.Equal(PurchaseResult.Bought, Buy(Challenge));
        Assert.Equal(["10", "25"], FindMails(Heading).Select(mail => mail.Title));
        const int NextLevelWithReward = 50;
        Assert.Equal(NextLevelWithReward, LoadNumber("table2", Challenge, "PackageLevel"));

        // The challenge also gives the hero a buff.
        var buffs = ada.Arrange((hero, _) => Buffs.GetActiveSince(hero, Service.Now));
        Assert.Contains(buffs, buff => buff.a_iID == BuffOfChallenge);

        ada.Arrange(
            (hero, ledger) =>
            {
                while (hero.Level <= NextLevelWithReward)
                    ledger.AddExperience(hero, 10_000);
            }
        );
        Assert.Equal(["10", "25", "50"], FindMails(Heading).Select(mail => mail.Title));
    }

    /// <summary>
    /// The challenge is an offer of the shop that rewards a hero for reaching certain levels. It lasts for a week.
    /// </summary>
    [Fact]
    public void The_challenge_can_be_bought_only_once_even_after_it_has_ended()
    {
        const int DaysOfChallenge = 7;
        Assert.Equal(PurchaseResult.Bought, Buy(Challenge));

        Service.Advance(TimeSpan.FromDays(DaysOfChallenge + 1));

        Assert.Equal(PurchaseResult.Refused, Buy(Challenge));
        Assert.Equal(0, LoadNumber("table1", Challenge, "Enable"));
    }

    [Fact]
    public void Each_week_another_row_is_on_sale_and_its_tab_is_marked()
    {
        HashSet<int> rowsOnSale = [];
        for (int week = 1; week <= 3; week++)
        {
            // The reply lists the rows of the shop, and then also its tabs.
            var shop = LoadShop();
            var rowOnSale = Assert.Single(shop.Rows("table1"), IsOnSale);
            var markedTab = Assert.Single(shop.Rows("table5"), tab => KQ_JSONCtrl.GetINT(tab, "Active") == 1);

            Assert.Equal(KQ_JSONCtrl.GetINT(rowOnSale, "TabIndex"), KQ_JSONCtrl.GetINT(markedTab, "TabID"));
            bool isNew = rowsOnSale.Add(KQ_JSONCtrl.GetINT(rowOnSale, "ID"));
            Assert.True(isNew);
            Service.Advance(TimeSpan.FromDays(7));
        }
    }

    [Fact]
    public void The_shop_charges_the_sale_price_that_it_shows()
    {
        for (int week = 1; week <= 3; week++)
        {
            var row = FindRowOnSale();
            long balanceBefore = Amount(row.Currency!.Value);

            // In a sale, everything is 20 % cheaper.
            int salePrice = row.Price * 80 / 100;

            Assert.Equal(salePrice, PriceOf(row.Id));
            // If the row is a bundle, the player buys one of its choices.
            Assert.Equal(PurchaseResult.Bought, Buy(ChoiceOf(row)));

            Assert.Equal(balanceBefore - salePrice, Amount(row.Currency.Value));
            Service.Advance(TimeSpan.FromDays(7));
        }
    }

    [Fact]
    public void After_a_sale_has_ended_the_full_price_is_charged_only_once_it_has_been_shown()
    {
        var row = FindRowOnSale();
        long balanceBefore = Amount(row.Currency!.Value);
        var endOfSale = new DateTime(2030, 1, 15);
        Service.Advance(endOfSale - Service.Now);

        // The player still sees the sale price.
        Assert.Equal(PurchaseResult.PriceHasRisen, Buy(ChoiceOf(row)));
        Assert.Equal(balanceBefore, Amount(row.Currency.Value));

        LoadShop();
        Assert.Equal(PurchaseResult.Bought, Buy(ChoiceOf(row)));
        Assert.Equal(balanceBefore - row.Price, Amount(row.Currency.Value));
    }

    [Theory]
    [InlineData(GoldDraw)]
    [InlineData(RoyalDraw)]
    [InlineData(TenRoyalDraws)]
    public void Item_draws_have_the_odds_stated_on_their_cards(int id)
    {
        const int DrawCount = 100_000;
        var row = InService(() => Catalogue.Find(Service, id)!);
        var drawnGrades = InService(() =>
        {
            var prizes = Prize.GetGroup(Service, row.Draw);
            return Enumerable.Range(0, DrawCount).Select(_ => Prize.DrawOne(prizes).Grade!.Value).ToList();
        });
        var percentages = drawnGrades
            .CountBy(grade => grade)
            .OrderBy(group => group.Key)
            .Select(group => 100.0 * group.Value / DrawCount)
            .ToList();

        // The text of the card names the chance of each grade, first in English, then in Korean.
        string textsOfCard = File.ReadLines(Path.Combine(Repository.Root, "content/text/shop_goods.csv"))
            .Single(line => line.StartsWith(row.Contents + ",", StringComparison.Ordinal));
        int[] statedPercentages =
        [
            .. Regex.Matches(textsOfCard, @"(\d+)%").Select(match => int.Parse(match.Groups[1].Value)),
        ];
        double[] expectedPercentages = [.. percentages, .. percentages];
        Assert.Equal(expectedPercentages.Length, statedPercentages.Length);
        for (int index = 0; index < statedPercentages.Length; index++)
            Assert.Equal(statedPercentages[index], expectedPercentages[index], tolerance: 0.5);
    }

    [Fact]
    public void Ten_royal_draws_start_with_an_ancient_item_and_all_items_fit_the_hero() =>
        ada.Arrange(
            (hero, _) =>
            {
                var row = Catalogue.Find(Service, TenRoyalDraws)!;
                for (int purchase = 0; purchase < 30; purchase++)
                {
                    var items = Catalogue.DrawPrizes(hero, row).ConvertAll(prize => prize.Item!);
                    Assert.Equal(10, items.Count);
                    Assert.True(items[0].a_eGrade >= KQ_ItemGradeType.ancient);
                    foreach (var item in items)
                    {
                        Assert.True(hero.Record.CheckClassCode(item.a_vItemData!.a_iClassCode));

                        // From the ancient grade on, all items belong to sets.
                        bool belongsToSet = item.a_vItemData.a_iSetGroup > 0;
                        Assert.Equal(item.a_eGrade >= KQ_ItemGradeType.ancient, belongsToSet);
                    }
                }
            }
        );

    [Fact]
    public void A_mystery_box_grants_only_one_of_the_four_prizes_that_it_shows()
    {
        SetAmount(ada.Player, mysterybox_key, 1);
        // The ledger has an entry for everything that is paid or granted.
        long entriesBefore = CountLedgerEntries();

        var shownPrizes = ada.Send(KQ_API.kq_mystery_reward, new { iShopID = KeyBox }).Rows("table1");

        // The first three are only shown, and the last one is the real prize.
        Assert.Equal([1, 1, 1, 0], shownPrizes.Select(prize => KQ_JSONCtrl.GetINT(prize, "Fake")));

        // One entry is the price, and the other the prize.
        Assert.Equal(entriesBefore + 2, CountLedgerEntries());
    }

    [Fact]
    public void A_mystery_box_needs_its_price_and_room_in_the_bag()
    {
        // One box costs a key, and the other 50 odin.
        SetAmount(ada.Player, mysterybox_key, 0);
        SetAmount(ada.Player, odin, 49);
        Assert.Equal(BoxResult.NotEnoughKeys, OpenBox(KeyBox));
        Assert.Equal(BoxResult.NotEnoughOdin, OpenBox(OdinBox));

        // This row of the shop is not a box.
        Assert.Equal(BoxResult.Refused, OpenBox(FreeDraw));

        SetAmount(ada.Player, odin, 50);
        FillBag(freeSlots: 0);
        Assert.Equal(BoxResult.Refused, OpenBox(OdinBox));
    }

    private PurchaseResult Buy(int row) =>
        (PurchaseResult)BarePlayer.ResultOf(ada.Send(KQ_API.kq_shop_purchase, new { iShopID = row }));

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

    private ShopRow FindRowOnSale()
    {
        int id = KQ_JSONCtrl.GetINT(LoadShop().Rows("table1").First(IsOnSale), "ID");
        return InService(() => Catalogue.Find(Service, id)!);
    }

    /// <summary>Returns what a player buys of a row: its first choice if it is a bundle, or the row itself.</summary>
    private static int ChoiceOf(ShopRow row) => row.IsBundle ? row.Id + 1 : row.Id;

    private long Amount(KQ_ResourceType type) => AmountOf(ada.Account, type);

    /// <summary>Counts everything that was ever paid or granted, except for resources that recharge.</summary>
    private long CountLedgerEntries() =>
        InService(() => Service.Db.QueryScalar<long>($"SELECT count(*) FROM ledger_entry WHERE reason <> 'recharge'"));

    private List<Mail> FindMails(string heading) =>
        InService(() => Mailbox.GetMails(Service, ada.Account).FindAll(mail => mail.Heading == heading));

    private void FillBag(int freeSlots) =>
        ada.Arrange(
            (hero, ledger) =>
            {
                var anyItem = hero.Record.a_vITEMs[0].a_vItemData!;
                while (!hero.Record.IsFullInventory(freeSlots + 1))
                    ledger.GrantItem(hero, Items.CreateItem(anyItem, KQ_ItemGradeType.normal));
            }
        );
}
