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

    /// <summary>Each of the three waves brings 100 points.</summary>
    private const int PointsOfWonBattle = 300;

    private enum BattleResult
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughOdin = -101,
        NotEnoughKeys = -102,
        NoBattle = -103,
        Closed = -70,
    }

    [Fact]
    public void Only_guild_members_can_start_a_battle_for_a_territory()
    {
        var member = LogInMember("Ada");
        var withoutGuild = LogInWithHero("Di", level: 20);

        Assert.Equal(BattleResult.Success, Start(member));
        Assert.Equal(BattleResult.Refused, Start(withoutGuild));
    }

    [Fact]
    public void Players_can_bring_only_other_members_of_their_guild_to_a_battle()
    {
        var ada = LogInMember("Ada", guild: "Dawn");
        var memberOfOtherGuild = LogInMember("Cy", guild: "Dusk");

        Assert.Equal(BattleResult.Refused, Start(ada, companions: [memberOfOtherGuild]));
        Assert.Equal(BattleResult.Refused, Start(ada, companions: [ada]));
    }

    [Fact]
    public void Players_can_bring_each_guild_member_to_a_battle_only_once()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");

        Assert.Equal(BattleResult.Refused, Start(ada, companions: [bo, bo]));
        Assert.Equal(BattleResult.Success, Start(ada, companions: [bo]));
    }

    [Fact]
    public void A_battle_can_start_only_in_the_stage_of_a_territory()
    {
        Assert.Equal(BattleResult.Refused, Start(LogInMember("Ada"), StageIds.Adventure));
    }

    /// <summary>If the game receives no reply to the start of a battle, the player can start it again.</summary>
    [Fact]
    public void Starting_a_battle_again_before_it_has_begun_costs_no_second_key()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        SetAmount(ada, Territory_key, 5);

        Start(ada);
        Start(ada);

        // This time, she also brings a companion.
        Start(ada, companions: [bo]);

        // She had five keys, and only the first start has cost one.
        Assert.Equal(4, AmountOf(ada.Account, Territory_key));
    }

    [Fact]
    public void Players_without_a_key_can_pay_30_odin_for_a_battle()
    {
        var ada = LogInMember("Ada");
        SetAmount(ada, Territory_key, 0);
        Assert.Equal(BattleResult.NotEnoughKeys, Start(ada));

        SetAmount(ada, odin, 29);
        Assert.Equal(BattleResult.NotEnoughOdin, Start(ada, withOdin: true));

        SetAmount(ada, odin, 30);
        Assert.Equal(BattleResult.Success, Start(ada, withOdin: true));
        Assert.Equal(0, AmountOf(ada.Account, odin));
    }

    [Fact]
    public void During_the_plunder_no_battle_can_start_but_a_running_one_can_end()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        Start(ada);

        // The plunder, another fight between guilds, begins at 18:00.
        AdvanceClockTo(18);

        Assert.Equal(BattleResult.Closed, Start(bo));
        Assert.Equal(BattleResult.Success, Finish(ada, points: 100));
    }

    [Theory]
    [InlineData(-500, 0)]
    [InlineData(99, 0)] // The first wave is not finished.
    [InlineData(100, 1)]
    [InlineData(299, 2)] // The third wave is not finished.
    [InlineData(int.MaxValue, 3)] // There are only three waves.
    public void Each_100_points_of_a_battle_count_as_a_won_wave(int reportedPoints, int wonWaves)
    {
        var ada = LogInMember("Ada");
        var reward = StartAndReadReward(ada, SecondTerritory);
        SetAmount(ada, reward.Stone, 0);

        Finish(ada, reportedPoints, SecondTerritory);

        // A won wave brings the player stones, and the guild one point of honour and 100 points in the territory.
        Assert.Equal(wonWaves * reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(wonWaves, HonourOfGuild(ada));
        Assert.Equal(wonWaves * 100, PointsOfGuild(ada, territory: 2));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(100, 3)]
    [InlineData(200, 4)]
    [InlineData(300, 5)]
    public void The_first_wave_of_a_battle_brings_three_items_and_each_other_wave_one(int points, int itemCount)
    {
        var ada = LogInMember("Ada");
        var reward = StartAndReadReward(ada, FirstTerritory);
        Assert.Equal(5, reward.Items.Count);

        var reply = CallFinish(ada, points);

        var wonItems = reward.Items.Take(itemCount);
        Assert.Equal(wonItems, Numbers(reply, "table2", "Item ID"));
    }

    [Fact]
    public void A_battle_can_be_finished_only_in_its_own_territory()
    {
        var ada = LogInMember("Ada");
        Start(ada, SecondTerritory);

        Assert.Equal(BattleResult.NoBattle, Finish(ada, PointsOfWonBattle, FirstTerritory));
        Assert.Equal(BattleResult.Success, Finish(ada, PointsOfWonBattle, SecondTerritory));
    }

    [Fact]
    public void A_battle_can_be_finished_only_once()
    {
        var ada = LogInMember("Ada");
        Start(ada);

        Assert.Equal(BattleResult.Success, Finish(ada, PointsOfWonBattle));
        Assert.Equal(BattleResult.NoBattle, Finish(ada, PointsOfWonBattle));
    }

    /// <summary>If the game crashes, players keep what they have won so far.</summary>
    [Fact]
    public void A_wave_is_paid_as_soon_as_it_is_won_and_only_once()
    {
        var ada = LogInMember("Ada");
        var reward = StartAndReadReward(ada, FirstTerritory);
        SetAmount(ada, reward.Stone, 0);
        int itemsBefore = CountItems(ada);

        // The game reports the first wave twice.
        ReportWonWave(ada, totalPoints: 100);
        ReportWonWave(ada, totalPoints: 100);

        Assert.Equal(reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));

        // The first wave brings three items.
        Assert.Equal(itemsBefore + 3, CountItems(ada));
    }

    [Fact]
    public void The_end_of_a_battle_pays_only_the_waves_that_have_not_been_paid_yet()
    {
        var ada = LogInMember("Ada");
        var reward = StartAndReadReward(ada, FirstTerritory);
        SetAmount(ada, reward.Stone, 0);
        int itemsBefore = CountItems(ada);

        ReportWonWave(ada, totalPoints: 100);
        var reply = CallFinish(ada, PointsOfWonBattle);

        // Together, this is the reward for three waves.
        Assert.Equal(3 * reward.StonesPerWave, AmountOf(ada.Account, reward.Stone));
        Assert.Equal(itemsBefore + reward.Items.Count, CountItems(ada));
        Assert.Equal(3, HonourOfGuild(ada));
        Assert.Equal(300, PointsOfGuild(ada, territory: 1));

        // The result window shows the items of all waves.
        Assert.Equal(reward.Items, Numbers(reply, "table2", "Item ID"));
    }

    [Fact]
    public void A_battle_still_counts_for_the_guild_if_its_fighter_is_expelled_before_the_end()
    {
        var owner = LogInMember("Ada");
        var fighter = LogInMember("Bo");
        Start(fighter);

        InService(() => Guild.FindByMember(Service, fighter.Account)!.RemoveMember(fighter.Account));

        Assert.Equal(BattleResult.Success, Finish(fighter, PointsOfWonBattle));

        // A battle has three waves. Each brings the guild one point of honour and 100 points in the territory.
        Assert.Equal(3, HonourOfGuild(owner));
        Assert.Equal(300, PointsOfGuild(owner, territory: 1));
    }

    /// <summary>
    /// The service saves each running battle as JSON. If players install a new version of the game during a battle, it
    /// can read the battle only if these names are still the same.
    /// </summary>
    [Fact]
    public void A_saved_battle_keeps_the_property_names_of_earlier_versions()
    {
        Start(LogInMember("Ada"));

        string savedBattle = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;

        using var json = JsonDocument.Parse(savedBattle);
        Assert.Equal(
            ["Guild", "Stone", "StonesAWave", "Pieces", "Waves", "Granted"],
            json.RootElement.EnumerateObject().Select(property => property.Name)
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
        return player.CallInUpdate(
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

    /// <summary>Reports that the player has won a wave of the battle in the first territory.</summary>
    private static void ReportWonWave(BarePlayer player, int totalPoints)
    {
        var call = CallTable.Find("kq_guild_territory_wave")!.Value;
        player.Call(call, 1, player.Account, player.Hero, FirstTerritory, totalPoints);
    }

    private int CountItems(BarePlayer player) =>
        InService(() => Hero.FindById(Service, player.Hero)!.Record.a_vITEMs.Count);

    private static BattleResult Finish(BarePlayer player, int points, int stage = FirstTerritory) =>
        (BattleResult)BarePlayer.ResultOf(CallFinish(player, points, stage));

    private static JsonNode CallFinish(BarePlayer player, int points, int stage = FirstTerritory)
    {
        // The service knows the territory from the stage, and ignores this one.
        const int WrongTerritory = 6;
        const int Potions = 0;
        return player.CallInUpdate(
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
