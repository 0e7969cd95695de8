using System.Diagnostics;
using System.Text.Json;
using Orvane.Game;
using Orvane.Peer;
using Xunit.Abstractions;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

public class TerritoryTests(ITestOutputHelper output) : RunningService(new() { Timetable = true })
{
    private const int FirstStage = StageIds.Territory;

    private readonly Dictionary<BarePlayer, long> heroes = [];

    [Fact]
    public void A_territory_battle_needs_guild_members_as_teammates_its_price_and_opening_hours()
    {
        var (ada, bo, stranger, loner) = (Member("Ada"), Member("Bo"), Member("Cy", "Dusk"), Member("Di", null));
        Assert.Equal(
            [-1, -1, -1, -1, -1, 0, 0, 0, 0, 0],
            new[]
            {
                Join(loner),
                Join(ada, mates: [stranger]),
                Join(ada, mates: [bo, bo]),
                Join(ada, mates: [ada]),
                Join(ada, stage: 10100),
                // A client that repeats the same request has not received the reply, so the player pays only once.
                Join(ada, mates: [bo]),
                Join(ada),
                Join(ada),
                Join(ada, mates: [bo]),
                Join(ada),
            }.Select(BarePlayer.ResultOf)
        );

        // A player who starts again with other teammates before they receive the reply gets the first key back.
        Assert.Equal(Amount(bo, Territory_key) - 1, Amount(ada, Territory_key));
        InService(() => LedgerOf(ada).TryCharge(Territory_key, LedgerOf(ada).AmountOf(Territory_key)));
        InService(() => LedgerOf(ada).TryCharge(odin, LedgerOf(ada).AmountOf(odin) - 59));
        Finish(ada, 0);
        Assert.Equal([-102, 0], new[] { Join(ada), Join(ada, withOdin: true) }.Select(BarePlayer.ResultOf));
        Finish(ada, 0);
        Assert.Equal((-101, 29), (BarePlayer.ResultOf(Join(ada, withOdin: true)), Amount(ada, odin)));

        InService(() => LedgerOf(ada).Pay(Territory_key, 1));
        Join(ada);
        Service.Advance(TimeSpan.FromHours(8));
        Assert.Equal(
            (KQ_AccountCtrl.StageClosed, 0),
            (BarePlayer.ResultOf(Join(bo)), BarePlayer.ResultOf(Finish(ada, 100)))
        );
    }

    [Theory]
    [InlineData(-500, 0, 0)]
    [InlineData(99, 0, 0)]
    [InlineData(100, 1, 3)]
    [InlineData(299, 2, 4)]
    [InlineData(int.MaxValue, 3, 5)]
    public void A_territory_result_pays_the_rewards_of_its_own_run_by_waves_and_only_once(
        int points,
        int waves,
        int items
    )
    {
        var ada = Member("Ada");
        var plan = Join(ada, FirstStage + 1);
        var stone = KQ_ResourceData.GetResourceType((KQ_ShopGoodsType)Number(plan, "table2", "GoodsType")[0]);
        long before = Amount(ada, stone);
        Assert.Equal(5, plan.Rows("table3").Count);
        Assert.Equal(KQ_AccountCtrl.NoTerritoryRun, BarePlayer.ResultOf(Finish(ada, 300, FirstStage + 5)));

        var paid = Finish(ada, points, FirstStage + 1);
        Assert.Equal(KQ_AccountCtrl.NoTerritoryRun, BarePlayer.ResultOf(Finish(ada, 300, FirstStage + 1)));
        Assert.Equal(Number(plan, "table3", "Item ID").Take(items), Number(paid, "table2", "Item ID"));
        Assert.Equal(before + waves * Number(plan, "table2", "Count")[0], Amount(ada, stone));
        Assert.Equal(waves, InService(() => Guild.FindByMember(Service, ada.Account)!.Honour));
        Assert.Equal([0, waves * 100, 0, 0, 0, 0], Number(Info(ada), "table1", "Point"));
    }

    [Fact]
    public void Waves_are_paid_when_won_and_the_result_adds_the_rest_and_lists_every_item()
    {
        var ada = Member("Ada");
        var plan = Join(ada);
        var stone = KQ_ResourceData.GetResourceType((KQ_ShopGoodsType)Number(plan, "table2", "GoodsType")[0]);
        var (before, wave) = (Amount(ada, stone), Number(plan, "table2", "Count")[0]);
        Assert.Equal(
            [(1, 3), (1, 3), (2, 4)],
            new[] { 100, 100, 200 }.Select(points =>
            {
                ada.Call(
                    CallTable.Find("kq_guild_territory_wave")!.Value,
                    1,
                    ada.Account,
                    heroes[ada],
                    FirstStage,
                    points
                );
                return ((int)(Amount(ada, stone) - before) / wave, Pieces());
            })
        );

        Assert.Equal(Number(plan, "table3", "Item ID"), Number(Finish(ada, 300), "table2", "Item ID"));
        Assert.Equal((before + 3 * wave, 5), (Amount(ada, stone), Pieces()));
        Assert.Equal(3, InService(() => Guild.FindByMember(Service, ada.Account)!.Honour));
        Assert.Equal([300, 0, 0, 0, 0, 0], Number(Info(ada), "table1", "Point"));

        int Pieces() =>
            InService(() =>
                Service.Db.QueryScalar<int>(
                    $"SELECT count(*) FROM ledger_entry WHERE account = {ada.Account} AND kind = {EntryKind.Item} AND reason LIKE 'kq_guild%'"
                )
            );
    }

    [Fact]
    public void Saved_territory_data_keeps_the_property_names_of_earlier_versions()
    {
        Join(Member("Ada"));
        string terms = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;
        using var stored = JsonDocument.Parse(terms);
        Assert.Equal(
            ["Guild", "Stone", "StonesAWave", "Pieces", "Waves", "Granted"],
            stored.RootElement.EnumerateObject().Select(member => member.Name)
        );
    }

    [Fact]
    public void A_running_battle_still_counts_for_the_guild_after_its_fighter_was_kicked()
    {
        var (ada, bo) = (Member("Ada"), Member("Bo"));
        Join(bo, FirstStage + 1);
        Service.RunInTransaction(() => Guild.FindByMember(Service, bo.Account)!.RemoveMember(bo.Account));
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(Finish(bo, 300, FirstStage + 1)));
        Assert.Equal(3, InService(() => Guild.FindByMember(Service, ada.Account)!.Honour));
        Assert.Equal([0, 300, 0, 0, 0, 0], Number(Info(ada), "table1", "Point"));
    }

    [Fact]
    public void The_territory_ranking_has_pages_of_twenty_and_can_show_neighbouring_ranks()
    {
        var ada = Member("Ada");
        Rivals(45, territory: 1, rank => 5000 - 100 * rank);
        Assert.Equal([43, 44, 45], Ranks(-1));
        Score(ada, 1, 2550);
        Assert.Equal(
            [(20, 1), (20, 21), (6, 41), (0, 0), (20, 22)],
            ((int[])[0, 1, 2, int.MaxValue, -1]).Select(page => (Ranks(page).Length, Ranks(page).FirstOrDefault()))
        );
        Assert.Equal(
            (25, 2600),
            (Number(Info(ada), "table1", "Rank")[0], Number(Info(ada), "table1", "UpperPoint")[0])
        );
        Assert.Equal(6, Info(Member("Di", null)).Rows("table3").Count);

        int[] Ranks(int page) =>
            Number(ada.Call(KQ_API.kq_guild_load_territoryrank, 1, ada.Account, 1, page), "table1", "Rank");
    }

    [Fact]
    public void Only_the_guild_master_sets_targets_and_the_first_one_gets_the_plunder_points()
    {
        var (ada, bo) = (Member("Ada"), Member("Bo"));
        Rivals(2, territory: 2, _ => 900);
        Array.ForEach([(2, 800), (5, 100), (4, 200)], one => Score(ada, one.Item1, one.Item2));
        Assert.Equal(
            [
                [0, 0],
                [0, 0],
                [0, 0],
                [0, 6],
                [4, 5],
            ],
            new[] { Aim(bo, 1, 2), Aim(ada, 3, 3), Aim(ada, 7, 0), Aim(ada, 0, 6), Aim(ada, -1, -1) }
        );
        Service.RunInTransaction(() => WarStandings.AddPointsToTarget(Guild.FindByMember(Service, ada.Account)!, 30));
        Service.Restart();
        Assert.Equal([0, 800, 0, 230, 100, 0], Number(Info(ada), "table1", "Point"));
        Assert.Equal([4], Number(bo.Call(KQ_API.kq_guild_load, 1, bo.Account), "table1", "Terri1"));

        int[] Aim(BarePlayer who, int first, int second) =>
            who.Call(KQ_API.kq_guild_save_recommandterritory, 1, who.Account, first, second) is var reply
                ? [Number(reply, "table0", "Terri1")[0], Number(reply, "table0", "Terri2")[0]]
                : [];
    }

    [Fact]
    public void Weekly_territory_rewards_are_paid_once_and_rank_the_members_for_a_smithy_bonus()
    {
        var (ada, bo, idle) = (Member("Ada"), Member("Bo"), Member("Cy"));
        Rivals(10, territory: 2, _ => 900);
        Rivals(10, territory: 3, _ => 900);
        Array.ForEach([(ada, 1, 400), (bo, 1, 200), (bo, 2, 300), (bo, 3, 200)], one =>
            Score(one.Item1, one.Item2, one.Item3)
        );
        Service.RunInTransaction(() =>
            WarStandings.AddPlunder(Service, Guild.FindByMember(Service, ada.Account)!.Id, ada.Account, 5, plunders: 1)
        );
        Assert.Equal(
            [
                [400, 200],
                [700, 405],
                [],
            ],
            ((int[])[1, 0, 255]).Select(Fighters)
        );

        Service.Advance(TimeSpan.FromDays(6));
        Service.Restart();
        Assert.Equal(
            [
                [],
                [700, 405],
            ],
            ((int[])[0, 255]).Select(Fighters)
        );
        Assert.Equal(
            ["fame 200, gold 10000, fame 10", "fame 200, gold 7500, fame 10", "fame 200, fame 10"],
            new[] { ada, bo, idle }.Select(Paid)
        );
        Assert.Equal([600, 900, 900], Number(Info(ada), "table0", "Point"));
        Assert.Equal([2], Number(ada.Call(KQ_API.kq_guild_load, 1, ada.Account), "table0", "WeeklyRank"));
        Assert.Equal([15, 0], new[] { ada, idle }.Select(Bonus));

        using var chat = ada.LogIn().Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var notice = chat.Next<CS_TERRITORYREWARD_ACK>();
        Assert.Equal([(1, 1), (2, 11)], notice.lstTerritory.Zip(notice.lstRank, (land, rank) => ((int)land, rank)));

        InService(() => Guilds.JoinOrCreate(Service, bo.Account, "Dusk"));
        Assert.Equal(0, Bonus(bo));
        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal(("fame 200, fame 10", 0, 0), (Paid(idle), Bonus(ada), Info(ada).Rows("table0").Count));
        using var unpaid = bo.LogIn().Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        Assert.Empty(unpaid.Next<CS_TERRITORYREWARD_ACK>().lstTerritory);

        int[] Fighters(int land) =>
            Number(ada.Call(KQ_API.kq_guild_load_terrimemberrank, 1, land, 1), "table0", "Point");

        string Paid(BarePlayer who) =>
            string.Join(
                ", ",
                InService(() => Mailbox.GetMails(Service, who.Account))
                    .Where(mail => mail.Heading.StartsWith("text_key_mail_territory"))
                    .Select(mail => $"{mail.Resource} {mail.Count}")
            );

        float Bonus(BarePlayer who) =>
            InService(() =>
            {
                var asked = new GrowthBonusRequested(Hero.FindCurrent(Service, who.Account)!, default);
                Events.Raise(asked);
                return asked.Bonus.Territory;
            });
    }

    [Fact]
    public void A_month_offline_pays_each_of_two_hundred_guilds_once()
    {
        Rivals(200, territory: 1, rank => 30_000 - 100 * rank);
        var watch = Stopwatch.StartNew();
        Service.Advance(TimeSpan.FromDays(30));
        output.WriteLine($"30 days with 200 guilds: {watch.ElapsedMilliseconds} ms");
        Assert.Equal(
            (200, 1100 + 190 * 10),
            InService(() =>
                Service.Db.Query(
                    $"SELECT count(*) AS mails, sum(count) AS fame FROM mail WHERE heading = 'text_key_mail_territory_fame'",
                    row => (row.Int("mails"), row.Int("fame"))
                )[0]
            )
        );
    }

    private static int[] Number(JsonNode reply, string table, string column) =>
        [.. reply.Rows(table).Select(row => KQ_JSONCtrl.GetINT(row, column))];

    private static JsonNode Info(BarePlayer who) => who.Call(KQ_API.kq_guild_load_territoryinfo, 1, who.Account, 0);

    private BarePlayer Member(string name, string? guild = "Dawn")
    {
        var player = LogInWithHero(name, level: 20);
        long hero = player.Hero;
        heroes[player] = hero;
        if (guild != null)
            InService(() => Guilds.JoinOrCreate(Service, player.Account, guild));
        return player;
    }

    private void Rivals(int count, int territory, Func<int, int> pointsAt) =>
        Service.RunInTransaction(() =>
        {
            foreach (int rank in Enumerable.Range(1, count))
            {
                long owner = Veterans
                    .CreatePlayer(Service, $"Rival{territory}x{rank}", 1, $"rival{territory}x{rank}")
                    .Account;
                WarStandings.AddBattle(
                    Service,
                    Guilds.JoinOrCreate(Service, owner, $"Foe{territory}x{rank}").Id,
                    owner,
                    territory,
                    pointsAt(rank)
                );
            }
        });

    private void Score(BarePlayer who, int territory, int points) =>
        Service.RunInTransaction(() =>
            WarStandings.AddBattle(
                Service,
                Guild.FindByMember(Service, who.Account)!.Id,
                who.Account,
                territory,
                points
            )
        );

    private Ledger LedgerOf(BarePlayer who) => new(Service, who.Account, "test");

    private long Amount(BarePlayer who, KQ_ResourceType type) => InService(() => LedgerOf(who).AmountOf(type));

    private JsonNode Update(BarePlayer who, KQ_API call, params object[] values) =>
        who.Change(call, [1, who.Name, who.Account, heroes[who], .. values]);

    private JsonNode Join(BarePlayer who, int stage = FirstStage, bool withOdin = false, BarePlayer[]? mates = null) =>
        Update(
            who,
            KQ_API.kq_guild_territory_join,
            [
                stage,
                withOdin ? 1 : 0,
                .. Enumerable.Range(0, 5).Select(at => (object)(mates?.ElementAtOrDefault(at)?.Account ?? 0)),
            ]
        );

    // The service ignores which territory the result names.
    private JsonNode Finish(BarePlayer who, int points, int stage = FirstStage) =>
        Update(who, KQ_API.kq_guild_territory_result, stage, 6, points, 0);
}
