using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests how players start and finish the stages of the adventure. A sweep finishes several runs at once, without a
/// fight. What a run pays is tested in StageCallTests.Earnings.cs.
/// </summary>
public sealed partial class StageCallTests : RunningService
{
    private const int Intro = StageIds.Intro;
    private const int Cleared = StageIds.Adventure;
    private const int NotCleared = StageIds.AdventureWithBoss;
    private const int Locked = 10500;

    private const int AttackBuffPrice = KQ_StageConsumables.m_iPrice;

    // A sweep needs a ticket for each of its runs.
    private const KQ_ResourceType SweepTicket = suppress_boost;

    private const KQ_ExtraRewardTYPE Nothing = KQ_ExtraRewardTYPE.none;

    private BarePlayer player;

    // The player has cleared the first three stages, all with a perfect result.
    public StageCallTests() => player = LogInWithHero("Ada", level: 4);

    private enum StartResult
    {
        Started = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughAdventurePoints = -30,
        NotEnoughGold = -40,
        NotEnoughSweepTickets = -60,
    }

    private long Experience => InService(() => Hero.FindById(Service, player.Hero)!.Experience);

    [Fact]
    public void Only_unlocked_stages_can_be_started_and_only_cleared_ones_can_be_swept()
    {
        Assert.Equal(StartResult.Refused, TryStart(Locked));
        Assert.Equal(StartResult.Refused, TryStart(NotCleared, sweeps: 1));

        // A modified game could ask for a negative number of runs.
        Assert.Equal(StartResult.Refused, TryStart(Cleared, sweeps: -1));

        Assert.Equal(StartResult.Started, TryStart(NotCleared));
        Assert.Equal(StartResult.Started, TryStart(Cleared, sweeps: 1));
    }

    [Fact]
    public void A_start_needs_enough_sweep_tickets_adventure_points_and_gold()
    {
        // A sweep of two runs needs two tickets.
        SetAmount(player, SweepTicket, 1);
        Assert.Equal(StartResult.NotEnoughSweepTickets, TryStart(Cleared, sweeps: 2));
        SetAmount(player, SweepTicket, 2);

        // Each run costs several adventure points.
        SetAmount(player, adv_point, 1);
        Assert.Equal(StartResult.NotEnoughAdventurePoints, TryStart(Cleared, sweeps: 2));
        SetAmount(player, adv_point, 50);

        // An attack buff costs gold.
        SetAmount(player, gold, AttackBuffPrice - 1);
        Assert.Equal(StartResult.NotEnoughGold, TryStart(Cleared, attackBuffPrice: AttackBuffPrice));
    }

    /// <summary>
    /// Players can buy an attack buff for a run. Here, the game has shown a price of one gold, but the buff costs more.
    /// </summary>
    [Fact]
    public void A_start_is_refused_if_the_game_has_shown_a_wrong_price_for_a_buff() =>
        Assert.Equal(StartResult.Refused, TryStart(Cleared, attackBuffPrice: 1));

    /// <summary>If the reply to a start gets lost, the stage does not open, and the player starts it again.</summary>
    [Fact]
    public void A_run_that_the_player_has_to_start_twice_is_charged_once()
    {
        SetAmount(player, gold_boost, 5);
        long goldBefore = Amount(gold);
        long pointsBefore = Amount(adv_point);

        // Each start asks for a boost and an attack buff.
        Start(Cleared, attackBuffPrice: AttackBuffPrice, withBoosts: true);
        Start(Cleared, attackBuffPrice: AttackBuffPrice, withBoosts: true);

        Assert.Equal(4, Amount(gold_boost));
        Assert.Equal(goldBefore - AttackBuffPrice, Amount(gold));
        Assert.Equal(pointsBefore - RowOf(Cleared).a_lUseAdventurePoint, Amount(adv_point));
    }

    /// <summary>Boosts increase what a run pays.</summary>
    [Fact]
    public void A_sweep_charges_every_run_and_uses_boosts_while_they_last()
    {
        long pointsPerRun = RowOf(Cleared).a_lUseAdventurePoint;
        SetAmount(player, adv_point, 5 * pointsPerRun);
        SetAmount(player, SweepTicket, 5);
        SetAmount(player, exp_boost, 5);
        SetAmount(player, gold_boost, 2);

        var reply = Start(Cleared, sweeps: 3, withBoosts: true);

        // Three of five are used, but there were only two boosts of gold.
        Assert.Equal(2 * pointsPerRun, Amount(adv_point));
        Assert.Equal(2, Amount(SweepTicket));
        Assert.Equal(2, Amount(exp_boost));
        Assert.Equal(0, Amount(gold_boost));

        // The reply tells the game how many runs had a boost.
        Assert.Equal(3, Read(reply, table: 3, "Used Exp Boost"));
        Assert.Equal(2, Read(reply, table: 3, "Used Gold Boost"));
    }

    [Fact]
    public void Each_run_of_a_sweep_has_its_own_drops()
    {
        SetAmount(player, SweepTicket, 3);
        var stage = RowOf(Cleared);

        var drops = Start(Cleared, sweeps: 3).Rows("table2");

        // Each run has two drops. The game gets the number of the run for each of them.
        Assert.Equal(2, stage.a_iDropMAX);
        Assert.Equal([0, 0, 1, 1, 2, 2], drops.Select(drop => KQ_JSONCtrl.GetINT(drop, "Time Index")));
        Assert.All(drops, drop =>
            Assert.InRange(KQ_JSONCtrl.GetINT(drop, "Item Grade"), stage.a_iDropGradeMIN, stage.a_iDropGradeMAX)
        );
    }

    [Fact]
    public void Each_run_of_a_sweep_counts_as_a_perfect_result()
    {
        SetAmount(player, SweepTicket, 3);
        Start(Cleared, sweeps: 3);

        // A modified game could report more runs than it has started.
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Cleared, runs: 4)));
        var result = Finish(Cleared, runs: 3);

        // The player already had one perfect result in this stage.
        Assert.Equal(1 + 3, Read(result, table: 3, "Perfect"));
    }

    [Theory]
    [InlineData(0, "Perfect")]
    [InlineData(1, "Good")]
    public void A_result_is_perfect_up_to_the_first_time_limit(int secondsTooLate, string expectedRank)
    {
        int timeLimit = (int)RowOf(NotCleared).a_vTimeLimit[0];
        Start(NotCleared);

        var result = Finish(NotCleared, seconds: timeLimit + secondsTooLate);

        // The reply tells how often the player has had each result in this stage.
        Assert.Equal(1, Read(result, table: 3, expectedRank));
    }

    [Fact]
    public void The_extra_reward_of_a_stage_can_be_claimed_once_after_the_first_victory()
    {
        long odinBefore = Amount(odin);
        int rewardedOdin = RowOf(NotCleared).a_vExtraRewardDATA!.a_iRewardsCount;

        // The player has started a run, but has not won it yet.
        Start(NotCleared);
        Assert.Equal(Nothing, ClaimExtraReward(NotCleared));

        // After the victory, the reward waits until the player claims it.
        Finish(NotCleared);
        Assert.Equal(KQ_ExtraRewardSTATE.waiting, ExtraRewardStateOf(NotCleared));
        Assert.Equal(KQ_ExtraRewardTYPE.resource, ClaimExtraReward(NotCleared));
        Assert.Equal(KQ_ExtraRewardSTATE.complete, ExtraRewardStateOf(NotCleared));

        // A second victory brings no further extra reward.
        Start(NotCleared);
        Finish(NotCleared);
        Assert.Equal(Nothing, ClaimExtraReward(NotCleared));
        Assert.Equal(odinBefore + rewardedOdin, Amount(odin));
    }

    /// <summary>The first victory in a stage brings an extra reward. In this stage, it is an item.</summary>
    [Fact]
    public void An_extra_reward_that_is_an_item_waits_until_the_bag_has_room()
    {
        const int StageWithItem = 20600;
        WinForTheFirstTime(StageWithItem);
        FillBag();

        Assert.Equal(Nothing, ClaimExtraReward(StageWithItem));
        Assert.Equal(KQ_ExtraRewardSTATE.waiting, ExtraRewardStateOf(StageWithItem));

        RemoveOneItem();
        var claimedItems = CallClaimExtraReward(StageWithItem).Rows("table3");

        Assert.Single(claimedItems);
        Assert.Equal(KQ_ExtraRewardSTATE.complete, ExtraRewardStateOf(StageWithItem));
    }

    [Fact]
    public void A_revival_costs_odin_except_in_the_first_stages()
    {
        const int StageWithPrice = 10900;
        const int NotEnoughOdin = -18;

        // The player has enough odin for one revival.
        SetAmount(player, odin, RowOf(StageWithPrice).a_iRevivalCost);
        Assert.Equal(ResultCode.Success, ResultOf(Revive(StageWithPrice)));
        Assert.Equal(NotEnoughOdin, ResultOf(Revive(StageWithPrice)));

        // The intro is one of the first stages. There, the player can still revive without any odin.
        var freeRevival = Revive(Intro);
        Assert.Equal(ResultCode.Success, ResultOf(freeRevival));

        // The game revives a hero only if the reply contains the player's odin.
        Assert.Single(freeRevival.Rows("table1"));

        JsonNode Revive(int stage) =>
            player.CallInUpdate(kq_character_revival, "01", player.Name, player.Account, stage);
    }

    [Fact]
    public void A_buff_that_is_bought_for_a_run_ends_with_the_run()
    {
        Start(Cleared, attackBuffPrice: AttackBuffPrice);
        Assert.Equal([KQ_StageConsumables.m_iAttackBuff], LoadBuffs());

        Finish(Cleared);
        Assert.Empty(LoadBuffs());
    }

    /// <summary>Players must buy other buffs, or can start them only at certain places.</summary>
    [Fact]
    public void Players_can_start_the_buff_of_the_ancient_soul_every_two_hours_and_no_other_buff()
    {
        const int AncientSoul = (int)KQ_BuffID.AncientSoul;
        const int OtherBuff = 1;
        const int AlreadyActive = -10;

        Assert.Equal(ResultCode.Refused, StartBuff(OtherBuff));
        Assert.Equal(ResultCode.Refused, StartBuff(KQ_StageConsumables.m_iAttackBuff));
        Assert.Equal(ResultCode.Success, StartBuff(AncientSoul));
        Assert.Equal(AlreadyActive, StartBuff(AncientSoul));

        // One minute before the end, the buff is still active.
        Service.AdvanceClock(TimeSpan.FromMinutes(119));
        Assert.Equal(AlreadyActive, StartBuff(AncientSoul));
        Assert.Equal([AncientSoul], LoadBuffs());

        // One minute after the end, it can be started again.
        Service.AdvanceClock(TimeSpan.FromMinutes(2));
        Assert.Equal(ResultCode.Success, StartBuff(AncientSoul));
    }

    /// <summary>Reads a number from the first row of a table in a reply.</summary>
    private static long Read(JsonNode reply, int table, string column) =>
        KQ_JSONCtrl.GetLONG(reply[$"table{table}"]?[0], column, lDefault: -1);

    private KQ_StageData RowOf(int stage) => InService(() => StageRun.FindStageData(stage)!);

    private long Amount(KQ_ResourceType type) => AmountOf(player.Account, type);

    /// <summary>Changes the hero or the account directly, and saves the hero.</summary>
    private void Arrange(Action<Hero, Ledger> change) =>
        InService(() =>
        {
            var hero = Hero.FindById(Service, player.Hero)!;
            change(hero, new Ledger(Service, player.Account, "test"));
            hero.Save();
        });

    private List<int> LoadBuffs() =>
        [
            .. player
                .Call(kq_load_buffs, "01", player.Account, player.Hero)
                .Rows("table0")
                .Select(row => KQ_JSONCtrl.GetINT(row, "BuffID")),
        ];

    private int StartBuff(int buff)
    {
        // The other call keeps the service from treating a second start as a repeated request.
        LoadBuffs();
        return ResultOf(player.Call(kq_save_buffs, "01", player.Account, player.Hero, buff));
    }

    /// <summary>Records a first victory in the stage, whose extra reward then waits for the player.</summary>
    private void WinForTheFirstTime(int stage) =>
        Arrange(
            (hero, _) =>
            {
                var record = hero.Record.GetStageDB(stage)!;
                record.a_iSucceeded[(int)KQ_StageResult.Perfect] = 1;
                record.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            }
        );

    private void FillBag() =>
        Arrange(
            (hero, ledger) =>
            {
                var anyItem = hero.Record.a_vITEMs[0].a_vItemData!;
                while (!hero.Record.IsFullInventory())
                    ledger.GrantItem(hero, Items.CreateItem(anyItem, KQ_ItemGradeType.normal));
            }
        );

    private void RemoveOneItem() =>
        Arrange((hero, ledger) => ledger.RemoveItem(hero, (KQ_GearItem)hero.Record.a_vITEMs[^1]));

    private KQ_ExtraRewardSTATE ExtraRewardStateOf(int stage) =>
        InService(() => Hero.FindById(Service, player.Hero)!.Record.GetStageDB(stage)!.a_eExtraRewardSTATE);

    /// <summary>Claims the extra reward of a stage. Returns its type, or none if the player gets nothing.</summary>
    private KQ_ExtraRewardTYPE ClaimExtraReward(int stage) =>
        (KQ_ExtraRewardTYPE)Read(CallClaimExtraReward(stage), table: 2, "RewardsTYPE");

    private JsonNode CallClaimExtraReward(int stage) =>
        player.Call(kq_get_additional_rewards, "01", player.Account, player.Hero, stage);

    /// <summary>Starts a run with boosts. Checks that a refused start costs nothing and opens no run.</summary>
    private StartResult TryStart(int stage, int sweeps = 0, int attackBuffPrice = 0)
    {
        string resourcesBefore = DescribeResources();
        var result = (StartResult)ResultOf(Start(stage, sweeps, attackBuffPrice, withBoosts: true));
        if (result != StartResult.Started)
        {
            Assert.Equal(resourcesBefore, DescribeResources());
            Assert.Equal(ResultCode.Refused, ResultOf(Finish(stage, runs: Math.Max(1, sweeps))));
        }

        return result;
    }

    private string DescribeResources() =>
        InService(() =>
            string.Concat(new Ledger(Service, player.Account, "test").AllResources.Select(row => row.Node))
        );

    private JsonNode Start(int stage, int sweeps = 0, int attackBuffPrice = 0, bool withBoosts = false)
    {
        int goldAndExperienceBoost = withBoosts ? 1 : 0;
        const int ItemBoost = 0;
        const int EvasionBuffPrice = 0;
        const int DefenceBuffPrice = 0;
        const int Tutorial = 0;
        return player.CallInUpdate(
            kq_stage_start,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            goldAndExperienceBoost,
            goldAndExperienceBoost,
            ItemBoost,
            sweeps,
            EvasionBuffPrice,
            attackBuffPrice,
            DefenceBuffPrice,
            Tutorial
        );
    }

    private JsonNode Finish(
        int stage,
        long gold = 0,
        long experience = 0,
        bool isVictory = true,
        int seconds = 20,
        int runs = 1,
        int usedPotions = 0
    ) =>
        player.CallInUpdate(
            kq_stage_result,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            isVictory ? 1 : 0,
            seconds,
            gold,
            experience,
            2f,
            1.5f,
            1f,
            runs,
            0,
            usedPotions,
            0L
        );
}
