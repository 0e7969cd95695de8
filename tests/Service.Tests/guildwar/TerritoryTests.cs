using System.Text.Json;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// Guilds fight for six territories. A battle has three waves of monsters, and each wave brings 100 points. The points
/// of a week decide which guild gets a territory (TerritoryTests.Week.cs).
/// </summary>
public partial class TerritoryTests() : RunningService(new() { Timetable = true })
{
    private const int FirstTerritory = StageIds.Territory;
    private const int SecondTerritory = StageIds.Territory + 1;

    private enum BattleResult
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughOdin = -101,
        NotEnoughKeys = -102,
        NoBattle = -103,
        Closed = -70,
    }

    /// <summary>Players fight battles for territories, and can bring other members of their guild.</summary>
    [Fact]
    public void Only_guild_members_can_start_a_battle_and_only_with_other_members()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        var withoutGuild = LogInWithHero("Di", level: 20);
        var stranger = LogInMember("Cy", guild: "Dusk");
        Assert.Equal(BattleResult.Refused, Start(withoutGuild));

        // Ada can bring neither a member of another guild nor herself, and nobody twice.
        Assert.Equal(BattleResult.Refused, Start(ada, companions: [stranger]));
        Assert.Equal(BattleResult.Refused, Start(ada, companions: [ada]));
        Assert.Equal(BattleResult.Refused, Start(ada, companions: [bo, bo]));
        Assert.Equal(BattleResult.Success, Start(ada, companions: [bo]));
    }

    [Fact]
    public void A_battle_needs_the_stage_of_a_territory()
    {
        // An adventure is not the stage of a territory.
        Assert.Equal(BattleResult.Refused, Start(LogInMember("Ada"), StageIds.Adventure));
    }

    /// <summary>A player who starts again without having fought has not received the reply.</summary>
    [Fact]
    public void Starting_a_battle_again_before_it_has_begun_costs_no_second_key()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        SetAmount(ada, Territory_key, 5);

        Start(ada);
        Start(ada);
        Start(ada, companions: [bo]);

        // She had five keys, and only the first start has cost one.
        Assert.Equal(4, AmountOf(ada.Account, Territory_key));
    }

    [Fact]
    public void A_battle_costs_a_key_or_odin()
    {
        const int Price = 30;
        var ada = LogInMember("Ada");
        SetAmount(ada, Territory_key, 0);
        SetAmount(ada, odin, Price);

        Assert.Equal(BattleResult.NotEnoughKeys, Start(ada));
        Assert.Equal(BattleResult.Success, Start(ada, withOdin: true));
        Assert.Equal(0, AmountOf(ada.Account, odin));

        // The first battle is over, and there is no odin left for a second one.
        Finish(ada, points: 0);
        Assert.Equal(BattleResult.NotEnoughOdin, Start(ada, withOdin: true));
    }

    [Fact]
    public void During_the_plunder_no_battle_can_start_but_a_running_one_can_end()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        Start(ada);

        // The plunder, another fight between guilds, begins at 18:00.
        AdvanceTo(18);

        Assert.Equal(BattleResult.Closed, Start(bo));
        Assert.Equal(BattleResult.Success, Finish(ada, points: 100));
    }

    [Theory]
    [InlineData(-500, 0, 0)]
    [InlineData(99, 0, 0)]
    [InlineData(100, 1, 3)]
    [InlineData(299, 2, 4)]
    [InlineData(int.MaxValue, 3, 5)]
    public void A_battle_pays_stones_and_items_for_each_won_wave(int points, int wonWaves, int items)
    {
        var ada = LogInMember("Ada");
        // A battle has three waves of monsters. Each won wave brings 100 points, so 299 points stand for two waves.
        var reward = StartAndReadReward(ada, SecondTerritory);

        // The first wave brings three of these items, and each of the other two waves one more.
        Assert.Equal(5, reward.Items.Count);
        long stonesBefore = AmountOf(ada.Account, reward.Stone);

        var reply = CallFinish(ada, points, SecondTerritory);

        Assert.Equal(reward.Items.Take(items), Numbers(reply, "table2", "Item ID"));
        Assert.Equal(stonesBefore + wonWaves * reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(wonWaves, HonourOfGuild(ada));
        Assert.Equal(wonWaves * 100, PointsOfGuild(ada, territory: 2));
    }

    [Fact]
    public void A_battle_can_be_finished_only_once_and_only_in_its_own_territory()
    {
        var ada = LogInMember("Ada");
        Start(ada, SecondTerritory);

        // All three waves are won, which makes 300 points.
        Assert.Equal(BattleResult.NoBattle, Finish(ada, points: 300, FirstTerritory));
        Assert.Equal(BattleResult.Success, Finish(ada, points: 300, SecondTerritory));
        Assert.Equal(BattleResult.NoBattle, Finish(ada, points: 300, SecondTerritory));
    }

    /// <summary>So players keep what they have won if the game crashes in the middle of the battle.</summary>
    [Fact]
    public void Each_wave_is_paid_as_soon_as_it_is_won_and_the_result_adds_only_the_rest()
    {
        var ada = LogInMember("Ada");
        var reward = StartAndReadReward(ada, FirstTerritory);
        SetAmount(ada, reward.Stone, 0);

        // The first wave brings three items, and each other wave one.
        WinWave(totalPoints: 100);
        Assert.Equal(reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(3, CountWonItems());

        // A repeated call pays nothing.
        WinWave(totalPoints: 100);
        Assert.Equal(reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(3, CountWonItems());

        // The result window shows the items of the whole battle.
        var reply = CallFinish(ada, points: 300);
        Assert.Equal(reward.Items, Numbers(reply, "table2", "Item ID"));
        Assert.Equal(3 * reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(5, CountWonItems());

        // Each wave brings the guild one point of honour and 100 points in the territory.
        Assert.Equal(3, HonourOfGuild(ada));
        Assert.Equal(300, PointsOfGuild(ada, territory: 1));

        void WinWave(int totalPoints)
        {
            var call = CallTable.Find("kq_guild_territory_wave")!.Value;
            ada.Call(call, 1, ada.Account, ada.Hero, FirstTerritory, totalPoints);
        }

        int CountWonItems() =>
            InService(() =>
                Service.Db.QueryScalar<int>(
                    $"SELECT count(*) FROM ledger_entry WHERE account = {ada.Account} AND kind = {EntryKind.Item} AND reason LIKE 'kq_guild%'"
                )
            );
    }

    [Fact]
    public void A_battle_still_counts_for_the_guild_if_its_fighter_is_expelled_before_the_end()
    {
        var owner = LogInMember("Ada");
        var fighter = LogInMember("Bo");
        Start(fighter);

        // The fighter is expelled during the battle.
        InService(() => Guild.FindByMember(Service, fighter.Account)!.RemoveMember(fighter.Account));

        Assert.Equal(BattleResult.Success, Finish(fighter, points: 300));

        // A battle has three waves. Each brings the guild one point of honour and 100 points in the territory.
        Assert.Equal(3, HonourOfGuild(owner));
        Assert.Equal(300, PointsOfGuild(owner, territory: 1));
    }

    /// <summary>Players can have a battle in the database when they install a new version.</summary>
    [Fact]
    public void Saved_battles_keep_the_property_names_of_earlier_versions()
    {
        Start(LogInMember("Ada"));

        string terms = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;
        using var json = JsonDocument.Parse(terms);

        // A new version could not read a saved battle if one of these names had changed.
        Assert.Equal(
            ["Guild", "Stone", "StonesAWave", "Pieces", "Waves", "Granted"],
            json.RootElement.EnumerateObject().Select(member => member.Name)
        );
    }

    private static List<int> Numbers(JsonNode reply, string table, string column) =>
        [.. reply.Rows(table).Select(row => KQ_JSONCtrl.GetINT(row, column))];

    /// <summary>Logs in a member of a guild. The first one is its owner.</summary>
    private BarePlayer LogInMember(string name, string guild = "Dawn")
    {
        var player = LogInWithHero(name, level: 20);
        InService(() => Guilds.JoinOrCreate(Service, player.Account, guild));
        return player;
    }

    private int HonourOfGuild(BarePlayer player) =>
        InService(() => Guild.FindByMember(Service, player.Account)!.Honour);

    /// <summary>Returns the points of the player's guild in a territory, from 1 to 6.</summary>
    private static int PointsOfGuild(BarePlayer player, int territory) =>
        Numbers(LoadTerritories(player), "table1", "Point")[territory - 1];

    private static JsonNode LoadTerritories(BarePlayer player) =>
        player.Call(KQ_API.kq_guild_load_territoryinfo, 1, player.Account, 0);

    private static BattleResult Start(
        BarePlayer player,
        int stage = FirstTerritory,
        bool withOdin = false,
        params BarePlayer[] companions
    ) => (BattleResult)BarePlayer.ResultOf(CallStart(player, stage, withOdin, companions));

    private static JsonNode CallStart(BarePlayer player, int stage, bool withOdin, BarePlayer[] companions)
    {
        const int MaxCompanions = 5;
        long[] accounts = new long[MaxCompanions];
        for (int index = 0; index < companions.Length; index++)
            accounts[index] = companions[index].Account;
        return player.Change(
            KQ_API.kq_guild_territory_join,
            1,
            player.Name,
            player.Account,
            player.Hero,
            stage,
            withOdin ? 1 : 0,
            accounts[0],
            accounts[1],
            accounts[2],
            accounts[3],
            accounts[4]
        );
    }

    /// <summary>Starts a battle, and returns what all its waves together can bring.</summary>
    private static Reward StartAndReadReward(BarePlayer player, int stage)
    {
        var reply = CallStart(player, stage, withOdin: false, companions: []);
        var stone = (KQ_ShopGoodsType)Numbers(reply, "table2", "GoodsType")[0];
        return new Reward(
            KQ_ResourceData.GetResourceType(stone),
            Numbers(reply, "table2", "Count")[0],
            Numbers(reply, "table3", "Item ID")
        );
    }

    private static BattleResult Finish(BarePlayer player, int points, int stage = FirstTerritory) =>
        (BattleResult)BarePlayer.ResultOf(CallFinish(player, points, stage));

    private static JsonNode CallFinish(BarePlayer player, int points, int stage = FirstTerritory)
    {
        // The service knows the territory from the stage, and ignores this one.
        const int WrongTerritory = 6;
        const int Potions = 0;
        return player.Change(
            KQ_API.kq_guild_territory_result,
            1,
            player.Name,
            player.Account,
            player.Hero,
            stage,
            WrongTerritory,
            points,
            Potions
        );
    }

    private sealed record Reward(KQ_ResourceType Stone, int StonesPerWave, List<int> Items);
}
