using System.Text.RegularExpressions;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

public sealed class ShopTests : RunningService
{
    private const int FreeDraw = 1001;
    private const int TenRoyalDraws = 1006;
    private const int KeyBox = 5101;
    private const int OdinBox = 5102;
    private const int Supply = 6030;
    private const int Challenge = 6050;

    private readonly Caller ada;

    public ShopTests()
        : base(new ServiceSetup { Timetable = true })
    {
        ada = new Caller(Service, "Ada");
        Hold(odin, 5000);
        Hold(gold, 500_000);
        Hold(fame, 1000);
    }

    [Theory]
    [InlineData(2010, "a bundle itself")]
    [InlineData(OdinBox, "a box")]
    [InlineData(6012, "a part of a package")]
    [InlineData(6055, "a reward of the challenge")]
    [InlineData(201005, "a grant for mail")]
    [InlineData(201011, "a choice of a bundle for mail")]
    [InlineData(Mail.ItemMailShopId, "the row of a mailed item")]
    [InlineData(4711, "no row")]
    public void Shop_rows_that_are_not_for_sale_cannot_be_bought(int id, string what)
    {
        long entries = Entries();
        Assert.True(Buy(id) == -1 && Entries() == entries, what);
    }

    [Fact]
    public void A_purchase_needs_its_price_and_bag_slots_and_gives_the_amount_with_its_bonus()
    {
        long ice = Amount(ice_halcon);
        Assert.Equal(0, Buy(2022));
        Assert.Equal((ice + 110, 5000 - PriceOf(2022)), (Amount(ice_halcon), Amount(odin)));

        Hold(fame, 29);
        Hold(odin, 14);
        Assert.Equal((-20, -1), (Buy(4001), Buy(5001)));

        Hold(odin, 5000);
        FillBag(leaving: 9);
        Assert.Equal((-1, 5000), (Buy(TenRoyalDraws), Amount(odin)));
    }

    [Theory]
    [InlineData(FreeDraw, 1, "2030-01-10 00:00")]
    [InlineData(7001, 1, "2030-01-10 00:00")]
    [InlineData(3001, 5, "2030-01-10 00:00")]
    [InlineData(6020, 1, "2030-01-15 00:00")]
    public void A_purchase_limit_lasts_until_the_time_shown_in_the_shop(int id, int limit, string until)
    {
        Assert.Equal(
            [.. Enumerable.Repeat(0, limit), -1],
            Enumerable.Range(0, limit + 1).Select(_ => Buy(id)).ToList()
        );
        var next = KQ_JSONCtrl.GetDateTime(RowOf("table2", id), "EnableTime");
        Assert.Equal(DateTime.Parse(until, System.Globalization.CultureInfo.InvariantCulture), next);

        Service.Advance(next - Service.Now - TimeSpan.FromSeconds(1));
        Assert.Equal(-1, Buy(id));
        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(0, Buy(id));
    }

    [Fact]
    public void The_daily_supply_sends_fifteen_mails_even_for_days_when_the_service_was_off()
    {
        Assert.Equal((0, -1), (Buy(Supply), Buy(Supply)));
        Service.Advance(TimeSpan.FromDays(4));
        Assert.Equal(
            (5, 11),
            (MailOf("text_key_mail_package_daily").Count, KQ_JSONCtrl.GetINT(RowOf("table2", Supply), "DailyBuyCount"))
        );

        Service.Advance(TimeSpan.FromDays(60));
        Assert.Equal(15, MailOf("text_key_mail_package_daily").Count);
        Assert.Equal(0, Buy(Supply));
    }

    [Fact]
    public void The_challenge_is_sold_once_and_mails_each_level_s_reward_once()
    {
        Assert.Equal(0, Buy(Challenge));
        Assert.Equal(["10", "25"], MailOf("text_key_mail_package_level").Select(mail => mail.Title));
        Assert.Equal(50, KQ_JSONCtrl.GetINT(RowOf("table2", Challenge), "PackageLevel"));
        Assert.Contains(ada.Arrange((hero, _) => Buffs.GetActiveSince(hero, Service.Now)), buff => buff.a_iID == 5);

        ada.Arrange(
            (hero, ledger) =>
            {
                while (hero.Level < 51)
                    ledger.AddExperience(hero, 10_000);
            }
        );
        Assert.Equal(["10", "25", "50"], MailOf("text_key_mail_package_level").Select(mail => mail.Title));

        Service.Advance(TimeSpan.FromDays(8));
        Assert.Equal((-1, 0), (Buy(Challenge), KQ_JSONCtrl.GetINT(RowOf("table1", Challenge), "Enable")));
    }

    [Fact]
    public void One_shop_row_per_week_is_on_sale_at_the_price_that_is_charged()
    {
        HashSet<int> seen = [];
        for (int week = 0; week < 3; week++)
        {
            var catalogue = Load();
            var offer = Assert.Single(catalogue.Rows("table1"), row =>
                KQ_JSONCtrl.GetINT(row, "SaleRate") > 0 && KQ_JSONCtrl.GetINT(row, "Enable") == 1
            );
            var marked = Assert.Single(catalogue.Rows("table5"), tab => KQ_JSONCtrl.GetINT(tab, "Active") == 1);
            Assert.Equal(KQ_JSONCtrl.GetINT(offer, "TabIndex"), KQ_JSONCtrl.GetINT(marked, "TabID"));

            var row = InService(() => Catalogue.Find(Service, KQ_JSONCtrl.GetINT(offer, "ID"))!);
            long before = Amount(row.Currency!.Value);
            Assert.Equal(0, Buy(row.IsBundle ? row.Id + 1 : row.Id));
            Assert.Equal(
                (row.Price * 4 / 5, row.Price * 4 / 5),
                (PriceOf(row.Id), before - Amount(row.Currency.Value))
            );
            Assert.True(seen.Add(row.Id));
            Service.Advance(TimeSpan.FromDays(7));
        }
    }

    [Fact]
    public void A_price_shown_before_the_weekly_reset_is_refused_until_the_new_one_is_shown()
    {
        var offer = Load()
            .Rows("table1")
            .First(row => KQ_JSONCtrl.GetINT(row, "SaleRate") > 0 && KQ_JSONCtrl.GetINT(row, "Enable") == 1);
        var row = InService(() => Catalogue.Find(Service, KQ_JSONCtrl.GetINT(offer, "ID"))!);
        int id = row.IsBundle ? row.Id + 1 : row.Id;
        Service.Advance(new DateTime(2030, 1, 15) - Service.Now);
        long before = Amount(row.Currency!.Value);
        Assert.Equal((-21, before), (Buy(id), Amount(row.Currency.Value)));

        Load();
        Assert.Equal((0, before - row.Price), (Buy(id), Amount(row.Currency.Value)));
    }

    [Fact]
    public void Exchanging_odin_for_gold_and_back_never_makes_a_profit_even_with_the_club_bonus()
    {
        var (tab, club) = InService(() =>
            (
                Catalogue.Rows(Service).Where(row => row.Tab == KQ_ShopTabType.jewel).ToList(),
                1 + Catalogue.Rows(Service).Single(row => row.Goods == KQ_ShopGoodsType.bonus_odin).BuffValue / 100
            )
        );
        double goldForOdin = tab.Where(row => row.Currency == odin)
            .Max(row => (row.Count * club + row.BonusCount) / row.Price);
        double odinForGold = tab.Where(row => row.Currency == gold)
            .Max(row => (row.Count * club + row.BonusCount) / row.Price);
        Assert.InRange(goldForOdin * odinForGold, 0, 0.9);
    }

    [Theory]
    [InlineData(1003)]
    [InlineData(1005)]
    [InlineData(TenRoyalDraws)]
    public void Item_draws_have_the_odds_stated_on_their_cards(int id)
    {
        const int Draws = 100_000;
        var (row, grades) = InService(() =>
        {
            var offer = Catalogue.Find(Service, id)!;
            var prizes = Prize.GetGroup(Service, offer.Draw);
            return (
                offer,
                Enumerable
                    .Range(0, Draws)
                    .CountBy(_ => Prize.DrawOne(prizes).Grade!.Value)
                    .OrderBy(pair => pair.Key)
                    .ToList()
            );
        });
        string texts = File.ReadLines(Path.Combine(Repository.Root, "content/text/shop_goods.csv"))
            .Single(line => line.StartsWith(row.Contents + ",", StringComparison.Ordinal));
        int[] stated = [.. Regex.Matches(texts, @"(\d+)%").Select(match => int.Parse(match.Groups[1].Value))];

        // The text states each chance once per language.
        Assert.Equal(2 * grades.Count, stated.Length);
        Assert.All(stated.Index(), odds =>
            Assert.Equal(odds.Item, 100.0 * grades[odds.Index % grades.Count].Value / Draws, 0.5)
        );
    }

    [Fact]
    public void Drawn_gear_fits_the_heros_class_and_ten_royal_draws_start_with_an_ancient_item() =>
        ada.Arrange(
            (hero, _) =>
            {
                for (int purchase = 0; purchase < 30; purchase++)
                {
                    var items = Catalogue
                        .DrawPrizes(hero, Catalogue.Find(Service, TenRoyalDraws)!)
                        .ConvertAll(drawn => drawn.Item!);
                    Assert.True(items is { Count: 10 } and [{ a_eGrade: >= KQ_ItemGradeType.ancient }, ..]);
                    Assert.All(items, item => Assert.True(hero.Record.CheckClassCode(item.a_vItemData!.a_iClassCode)));
                    Assert.All(items, item =>
                        Assert.Equal(item.a_eGrade >= KQ_ItemGradeType.ancient, item.a_vItemData!.a_iSetGroup > 0)
                    );
                }
            }
        );

    [Fact]
    public void A_mystery_box_grants_its_one_real_prize_and_has_a_code_for_each_refusal()
    {
        Hold(mysterybox_key, 1);
        long entries = Entries();
        var rows = ada.Send(KQ_API.kq_mystery_reward, new { iShopID = KeyBox }).Rows("table1");
        Assert.Equal([1, 1, 1, 0], rows.Select(row => KQ_JSONCtrl.GetINT(row, "Fake")));
        Assert.Equal(entries + 2, Entries());

        Hold(odin, 49);
        Assert.Equal((-12, -11, -1), (OpenBox(KeyBox), OpenBox(OdinBox), OpenBox(FreeDraw)));
        Hold(odin, 50);
        FillBag(leaving: 0);
        Assert.Equal(-1, OpenBox(OdinBox));
    }

    private int Buy(int id) => BarePlayer.ResultOf(ada.Send(KQ_API.kq_shop_purchase, new { iShopID = id }));

    private int OpenBox(int id) => BarePlayer.ResultOf(ada.Send(KQ_API.kq_mystery_reward, new { iShopID = id }));

    private JsonNode Load() => ada.Send(KQ_API.kq_load_shop);

    private JsonNode RowOf(string table, int id) =>
        Load().Rows(table).Single(row => KQ_JSONCtrl.GetINT(row, "ID") == id);

    private int PriceOf(int id) => KQ_JSONCtrl.GetINT(RowOf("table1", id), "PriceValue");

    private long Amount(KQ_ResourceType type) => ada.Arrange((_, ledger) => ledger.AmountOf(type));

    private long Entries() =>
        InService(() => Service.Db.QueryScalar<long>($"SELECT count(*) FROM ledger_entry WHERE reason <> 'recharge'"));

    private List<Mail> MailOf(string heading) =>
        InService(() => Mailbox.GetMails(Service, ada.Account).FindAll(mail => mail.Heading == heading));

    private void Hold(KQ_ResourceType type, long amount) =>
        ada.Arrange(
            (_, ledger) =>
            {
                ledger.Charge(type, ledger.AmountOf(type));
                ledger.Pay(type, amount);
            }
        );

    private void FillBag(int leaving) =>
        ada.Arrange(
            (hero, ledger) =>
            {
                while (!hero.Record.IsFullInventory(leaving + 1))
                {
                    ledger.GrantItem(
                        hero,
                        Items.CreateItem(hero.Record.a_vITEMs[0].a_vItemData!, KQ_ItemGradeType.normal)
                    );
                }
            }
        );
}
