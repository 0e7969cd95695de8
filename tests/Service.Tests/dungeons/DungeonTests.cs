using System.Text.Json;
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

    /// <summary>Daily dungeons, floors of the tower and raids are all started with the same request.</summary>
    [Fact]
    public void Neither_locked_dungeons_nor_other_kinds_of_stages_can_be_started()
    {
        const int HarderDailyDungeon = DailyDungeon + 1;
        const int NextFloor = Tower + 1;
        const int HarderRaid = Raid + 1;
        const int WeaponCardOfHarderRaid = WeaponCard + 1;

        // The player has not won the stages before these.
        Assert.Equal(StartResult.Refused, TryStart(HarderDailyDungeon, reward: 1));
        Assert.Equal(StartResult.Refused, TryStart(NextFloor, reward: 1));
        Assert.Equal(StartResult.Refused, TryStart(HarderRaid, reward: WeaponCardOfHarderRaid));

        // This is a stage of the adventure, which needs another request.
        Assert.Equal(StartResult.Refused, TryStart(StageIds.Intro, reward: 1));
    }

    [Fact]
    public void Only_rewards_that_a_dungeon_has_can_be_chosen()
    {
        const int EasiestRaid = Raid;
        const int WeaponCardOfHardestRaid = WeaponCard + 4;

        // For a daily dungeon, players choose by how much the reward is multiplied, from 1 to 10.
        Assert.Equal(StartResult.Refused, TryStart(DailyDungeon, reward: 0));
        Assert.Equal(StartResult.Refused, TryStart(DailyDungeon, reward: 11));

        // For a raid, they choose a card.
        Assert.Equal(StartResult.Refused, TryStart(EasiestRaid, reward: WeaponCardOfHardestRaid));
    }

    [Fact]
    public void Players_who_cannot_pay_the_price_of_a_dungeon_cannot_start_it()
    {
        SetAmount(player, odin, 0);
        SetAmount(player, kaya_key, 0);
        SetAmount(player, raid_key, 0);

        // Players pay odin to double the reward of a daily dungeon. The tower and raids cost a key.
        Assert.Equal(StartResult.NotEnoughOdin, TryStart(DailyDungeon, reward: 2));
        Assert.Equal(StartResult.NotEnoughKeys, TryStart(Tower, reward: 1));
        Assert.Equal(StartResult.NotEnoughKeys, TryStart(Raid, WeaponCard));
    }

    /// <summary>Before a raid, players choose a card, and see which item they can win with it.</summary>
    [Fact]
    public void A_raid_pays_the_item_shown_at_its_start_once_and_only_after_a_victory()
    {
        Start(Raid, ArmourCard);
        Assert.Empty(ItemsFrom(Finish(Raid, isVictory: false)));

        var shownItem = Assert.Single(ItemsShownBy(Start(Raid, ArmourCard)));
        var paidItem = Assert.Single(ItemsFrom(Finish(Raid, isVictory: true)));
        Assert.Equal(KQ_JSONCtrl.GetINT(shownItem, "Item ID"), KQ_JSONCtrl.GetINT(paidItem, "Item ID"));
        Assert.Equal(KQ_JSONCtrl.GetINT(shownItem, "Grade"), KQ_JSONCtrl.GetINT(paidItem, "Grade"));

        // The game reports the same victory again.
        Assert.Empty(ItemsFrom(Finish(Raid, isVictory: true)));
    }

    /// <summary>In a raid, a companion who is played by an AI fights beside the player.</summary>
    [Fact]
    public void A_companion_can_be_revived_only_during_a_raid()
    {
        Assert.Equal(ResultCode.Refused, ReviveCompanion());

        Start(Raid, WeaponCard);
        Assert.Equal(ResultCode.Success, ReviveCompanion());

        int ReviveCompanion() => ResultOf(player.CallInUpdate(kq_bot_rivival, "01", player.Name, player.Account, 0L));
    }

    [Fact]
    public void A_hard_raid_pays_two_items_and_a_ticket_once_even_if_the_service_restarts()
    {
        const int RaidBeforeHardRaid = Raid + 2;
        const int HardRaid = Raid + 3;
        const int WeaponCardOfHardRaid = WeaponCard + 3;

        // This victory unlocks the hard raid.
        Win(RaidBeforeHardRaid);

        // At the start, the game shows what the player can win.
        Assert.Equal(2, ItemsShownBy(Start(HardRaid, WeaponCardOfHardRaid)).Count);

        Service.Restart();
        Assert.Equal(2, ItemsFrom(Finish(HardRaid)).Count);

        // The game reports the same victory again.
        Service.Restart();
        Assert.Empty(ItemsFrom(Finish(HardRaid)));

        // The ticket comes by mail.
        Assert.Single(LoadMails(), mail => mail.Resource == ticket_P);
    }

    /// <summary>
    /// The service saves the reward of each run as JSON. If players install a new version of the game during a run, it
    /// can pay the reward only if these names are still the same.
    /// </summary>
    [Fact]
    public void A_saved_reward_keeps_the_property_names_of_earlier_versions()
    {
        Start(DailyDungeon, reward: 1);

        string savedReward = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;

        using var json = JsonDocument.Parse(savedReward);
        Assert.Equal(["Goods", "Pieces"], NamesIn(json.RootElement));
        Assert.Equal(["Kind", "Count"], NamesIn(json.RootElement.GetProperty("Goods")[0]));

        static IEnumerable<string> NamesIn(JsonElement element) =>
            element.EnumerateObject().Select(property => property.Name);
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

    /// <summary>In a live raid, heroes get a buff for each boss that they defeat.</summary>
    [Fact]
    public void The_buffs_of_live_raids_cannot_be_started_elsewhere()
    {
        // The service also says this if a hero cannot have a buff, because the game then shows no error.
        const int AlreadyActive = -10;

        // The game asks for the buff of the first boss, but the hero is in no raid.
        var reply = player.Call(kq_save_buffs, "01", player.Account, player.Hero, (int)KQ_BuffID.RealTimeRaid1);

        Assert.Equal(AlreadyActive, ResultOf(reply));
        Assert.Empty(ActiveBuffsIn(reply));
    }

    /// <summary>Each day, one of the daily dungeons costs a key. All others cost odin.</summary>
    [Fact]
    public void Players_who_start_a_daily_dungeon_just_after_midnight_still_pay_the_price_that_they_have_seen()
    {
        int dungeonOfToday = FindDailyDungeonOfToday();
        long odinBefore = AmountOf(player.Account, odin);

        // The player sees the price just before midnight, and starts the dungeon just after it.
        var midnight = Service.Now.Date.AddDays(1);
        Service.AdvanceClock(midnight.AddSeconds(2) - Service.Now);
        Assert.Equal(ResultCode.Success, ResultOf(Start(dungeonOfToday, reward: 1)));
        Assert.Equal(odinBefore, AmountOf(player.Account, odin));
        Finish(dungeonOfToday, isVictory: false);

        // Some seconds later, the prices of the new day count. Now another dungeon costs a key, and this one odin.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));
        Start(dungeonOfToday, reward: 1);
        Assert.True(AmountOf(player.Account, odin) < odinBefore);
    }

    /// <summary>
    /// A trial pays for the time since its start. If the clock goes back, as at the end of summer time, the start can
    /// be in the future. The player must be paid even then.
    /// </summary>
    [Fact]
    public void A_trial_pays_even_if_the_clock_has_gone_back_since_its_start()
    {
        const int EarnedGold = 500;
        long goldBefore = AmountOf(player.Account, gold);
        long experience = InService(() => Hero.FindById(Service, player.Hero)!.Experience);

        InService(() =>
        {
            var hero = Hero.FindById(Service, player.Hero)!;
            StageRun.StartWithoutCharging(hero, StageRun.FindStageData(StageIds.Trial)!);

            // This has the same effect as a clock that has gone back by an hour.
            Service.Db.Execute($"UPDATE stage_run SET started = {Service.Now.AddHours(1)}");
        });

        // At the end of the trial, the game reports how much gold the player should have now.
        long newGold = goldBefore + EarnedGold;
        player.CallInUpdate(kq_save_stageresource_result, "01", player.Account, player.Hero, experience, newGold, 0);

        Assert.Equal(newGold, AmountOf(player.Account, gold));
    }

    /// <summary>Returns the items that the game shows as the reward of a run that has just started.</summary>
    private static IReadOnlyList<JsonNode> ItemsShownBy(JsonNode start) => start.Rows("table2");

    /// <summary>Returns the items that the hero got with the result of a run.</summary>
    private static IReadOnlyList<JsonNode> ItemsFrom(JsonNode result) => result.Rows("table3");

    private static IReadOnlyList<JsonNode> ActiveBuffsIn(JsonNode reply) => reply.Rows("table1");

    /// <summary>Returns the easy daily dungeon that costs a key today.</summary>
    private int FindDailyDungeonOfToday() =>
        InService(() =>
        {
            // Each daily dungeon rewards a halcon, which is a stone of one element.
            var halconOfToday = Hero.FindById(Service, player.Hero)!.Record.GetTodayReward(Service.Now);
            return KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
                .First(stage =>
                    stage is { a_eType: KQ_StageType.daily, a_eDifficulty: KQ_Difficulty.easy }
                    && stage.a_iAddRewardID == (int)halconOfToday
                )
                .a_iID;
        });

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
        player.CallInUpdate(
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
        player.CallInUpdate(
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
