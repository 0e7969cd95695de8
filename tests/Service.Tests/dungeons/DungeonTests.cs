using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Daily dungeons, the tower and raids cost a key or odin. Players choose the reward when they start: for a daily
/// dungeon its multiplier, and for a raid a card. The rooms in which players gather for raids are tested in
/// DungeonTests.Rooms.cs.
/// </summary>
public sealed partial class DungeonTests : RunningService
{
    private const int DailyDungeon = StageIds.DailyDungeon;
    private const int Tower = StageIds.TowerFloor;
    private const int Raid = StageIds.Raid;

    // Cards of the easiest raid.
    private const int WeaponCard = 103000;
    private const int ArmourCard = 103100;

    private readonly BarePlayer player;

    public DungeonTests() => player = LogInWithHero("Ada", level: 20);

    private enum StartResult
    {
        Started = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughKeys = -30,
        NotEnoughOdin = -50,
    }

    [Fact]
    public void Only_unlocked_dungeons_can_be_started()
    {
        const int HarderDailyDungeon = DailyDungeon + 1;
        const int NextFloor = Tower + 1;
        const int HarderRaid = Raid + 1;
        const int WeaponCardOfHarderRaid = WeaponCard + 1;

        // These three are still locked.
        Assert.Equal(StartResult.Refused, TryStart(HarderDailyDungeon, reward: 1));
        Assert.Equal(StartResult.Refused, TryStart(NextFloor, reward: 1));
        Assert.Equal(StartResult.Refused, TryStart(HarderRaid, WeaponCardOfHarderRaid));

        // Adventures have their own call.
        Assert.Equal(StartResult.Refused, TryStart(StageIds.Intro, reward: 1));
    }

    [Fact]
    public void Only_rewards_that_a_dungeon_has_can_be_chosen()
    {
        const int WeaponCardOfHardestRaid = WeaponCard + 4;

        // The rewards of daily dungeons can be multiplied by 1 to 10.
        Assert.Equal(StartResult.Refused, TryStart(DailyDungeon, reward: 0));
        Assert.Equal(StartResult.Refused, TryStart(DailyDungeon, reward: 11));

        // This is the easiest raid.
        Assert.Equal(StartResult.Refused, TryStart(Raid, WeaponCardOfHardestRaid));
    }

    [Fact]
    public void A_dungeon_needs_its_price()
    {
        SetAmount(player, odin, 0);
        SetAmount(player, kaya_key, 0);
        SetAmount(player, raid_key, 0);

        // This daily dungeon costs odin, here for twice the usual reward. The other two cost a key.
        Assert.Equal(StartResult.NotEnoughOdin, TryStart(DailyDungeon, reward: 2));
        Assert.Equal(StartResult.NotEnoughKeys, TryStart(Tower, reward: 1));
        Assert.Equal(StartResult.NotEnoughKeys, TryStart(Raid, WeaponCard));
    }

    [Fact]
    public void A_raid_pays_the_item_shown_at_its_start_once_and_only_after_a_victory()
    {
        // Players choose the reward by a card, here the one for armour. The first run is lost.
        Start(Raid, ArmourCard);
        Assert.Empty(ItemsFrom(Finish(Raid, isVictory: false)));

        var shownItem = Assert.Single(ItemsShownBy(Start(Raid, ArmourCard)));
        var paidItem = Assert.Single(ItemsFrom(Finish(Raid)));
        Assert.Equal(KQ_JSONCtrl.GetINT(shownItem, "Item ID"), KQ_JSONCtrl.GetINT(paidItem, "Item ID"));
        Assert.Equal(KQ_JSONCtrl.GetINT(shownItem, "Grade"), KQ_JSONCtrl.GetINT(paidItem, "Grade"));

        // The game reports the victory again.
        Assert.Empty(ItemsFrom(Finish(Raid)));
    }

    /// <summary>In a raid, a companion who is played by an AI fights beside the player.</summary>
    [Fact]
    public void A_companion_can_be_revived_only_during_a_raid()
    {
        Assert.Equal(ResultCode.Refused, ReviveCompanion());

        Start(Raid, WeaponCard);
        Assert.Equal(ResultCode.Success, ReviveCompanion());

        int ReviveCompanion() => ResultOf(player.Change(kq_bot_rivival, "01", player.Name, player.Account, 0L));
    }

    [Fact]
    public void A_hard_raid_pays_its_items_and_a_ticket_once_even_if_the_service_restarts()
    {
        const int HardRaid = Raid + 3;
        const int WeaponCardOfHardRaid = WeaponCard + 3;

        // This victory unlocks the hard raid.
        Win(HardRaid - 1);
        // The reward of a hard raid has two items.
        Assert.Equal(2, ItemsShownBy(Start(HardRaid, WeaponCardOfHardRaid)).Count);

        Service.Restart();
        Assert.Equal(2, ItemsFrom(Finish(HardRaid)).Count);
        Service.Restart();
        Assert.Empty(ItemsFrom(Finish(HardRaid)));

        // The ticket comes by mail.
        Assert.Single(LoadMails(), mail => mail.Resource == ticket_P);
    }

    [Fact]
    public void The_tutorial_of_the_daily_dungeon_is_free_until_one_run_has_ended()
    {
        string resourcesBefore = DescribeResources();

        // The first run was interrupted, so the player starts again.
        Start(DailyDungeon, reward: 1, isTutorial: true);
        Start(DailyDungeon, reward: 1, isTutorial: true);
        Assert.Equal(resourcesBefore, DescribeResources());

        // A lost run ends the tutorial, too.
        Finish(DailyDungeon, isVictory: false);
        var nextStart = Start(DailyDungeon, reward: 1, isTutorial: true);
        Assert.Equal(ResultCode.Success, ResultOf(nextStart));
        Assert.NotEqual(resourcesBefore, DescribeResources());
    }

    [Fact]
    public void The_buffs_of_live_raids_are_not_allowed_elsewhere()
    {
        var buffRequest = InService(() =>
        {
            var request = new BuffRequested(Hero.FindById(Service, player.Hero)!, (int)KQ_BuffID.RealTimeRaid1);
            Events.Raise(request);
            return request;
        });

        Assert.False(buffRequest.IsAllowed);

        // The game gets the same reply as for a buff that is still active, and shows no error.
        Assert.True(buffRequest.IsSpent);
    }

    /// <summary>
    /// Each daily dungeon rewards a halcon, a stone of one element. The dungeon of today's element costs a key. All
    /// others cost odin.
    /// </summary>
    [Fact]
    public void A_daily_dungeon_that_was_shown_for_a_key_at_midnight_costs_no_odin()
    {
        int dungeonOfToday = InService(() =>
        {
            var halconOfToday = Hero.FindById(Service, player.Hero)!.Record.GetTodayReward(Service.Now);
            return KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
                .First(stage =>
                    stage is { a_eType: KQ_StageType.daily, a_eDifficulty: KQ_Difficulty.easy }
                    && stage.a_iAddRewardID == (int)halconOfToday
                )
                .a_iID;
        });
        long odinBefore = AmountOf(player.Account, odin);
        var midnight = Service.Now.Date.AddDays(1);

        // The player has seen the price just before midnight, and starts two seconds after it.
        Service.Advance(midnight.AddSeconds(2) - Service.Now);
        Assert.Equal(ResultCode.Success, ResultOf(Start(dungeonOfToday, reward: 1)));
        Assert.Equal(odinBefore, AmountOf(player.Account, odin));
        Finish(dungeonOfToday, isVictory: false);

        // A little later, the dungeon costs odin, because it is no longer that of the day.
        Service.Advance(TimeSpan.FromSeconds(10));
        Start(dungeonOfToday, reward: 1);
        Assert.True(AmountOf(player.Account, odin) < odinBefore);
    }

    [Fact]
    public void A_trial_pays_even_if_the_clock_has_gone_back()
    {
        long goldBefore = AmountOf(player.Account, gold);
        long experience = InService(() => Hero.FindById(Service, player.Hero)!.Experience);

        // The clock has gone back by an hour, so the run seems to begin in the future.
        InService(() =>
        {
            var hero = Hero.FindById(Service, player.Hero)!;
            StageRun.StartWithoutCharging(hero, StageRun.FindStageData(StageIds.Trial)!);
            Service.Db.Execute($"UPDATE stage_run SET started = {Service.Now.AddHours(1)}");
        });

        // The game reports what the player should own now.
        long expectedGold = goldBefore + 500;
        player.Change(kq_save_stageresource_result, "01", player.Account, player.Hero, experience, expectedGold, 0);

        Assert.Equal(expectedGold, AmountOf(player.Account, gold));
    }

    /// <summary>Returns the items that the game shows as the reward of a run that has just started.</summary>
    private static IReadOnlyList<JsonNode> ItemsShownBy(JsonNode start) => start.Rows("table2");

    /// <summary>Returns the items that the hero got with the result of a run.</summary>
    private static IReadOnlyList<JsonNode> ItemsFrom(JsonNode result) => result.Rows("table3");

    private List<Mail> LoadMails() => InService(() => Mailbox.GetMails(Service, player.Account));

    private string DescribeResources() =>
        InService(() =>
            string.Concat(new Ledger(Service, player.Account, "test").AllResources.Select(row => row.Node))
        );

    /// <summary>Wins a stage without a price and a reward, which unlocks the next one.</summary>
    private void Win(int stage) =>
        InService(() =>
        {
            var hero = Hero.FindById(Service, player.Hero)!;
            StageRun.StartWithoutCharging(hero, StageRun.FindStageData(stage)!);
            StageRun.Find(hero, stage)!.End(new Ledger(Service, player.Account, "test"), KQ_StageResult.Perfect);
        });

    /// <summary>Starts a run. Checks that a refused start costs nothing, and that it leaves no reward.</summary>
    private StartResult TryStart(int stage, int reward)
    {
        string resourcesBefore = DescribeResources();
        var result = (StartResult)ResultOf(Start(stage, reward));
        if (result != StartResult.Started)
        {
            Assert.Equal(ResultCode.Success, ResultOf(Finish(stage)));
            Assert.Equal(resourcesBefore, DescribeResources());
        }

        return result;
    }

    /// <param name="reward">The multiplier of a daily dungeon, or the card of a raid. The tower has only one.</param>
    private JsonNode Start(int stage, int reward, bool isTutorial = false) =>
        player.Change(
            kq_pve_stage_start,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            0,
            reward,
            isTutorial ? 1 : 0
        );

    private JsonNode Finish(int stage, bool isVictory = true) =>
        player.Change(
            kq_pve_stage_result,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            isVictory ? 1 : 0,
            0,
            0L
        );
}
