using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.ResultCode;
using static Orvane.Wire.KQ_API;
using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Service.Tests;

/// <summary>
/// The game draws missions, counts their progress, and sends both to the service. The service stores only what is
/// possible, and makes sure that each mission pays once. An account has a few places for daily missions, and each day
/// other missions take these places. All other missions have a place of their own.
/// </summary>
public sealed class MissionCallTests : RunningService
{
    // Daily missions, by their ID in the mission table.
    private const int ClaimDailyMissions = 101;
    private const int KillMonsters = 102;
    private const int ClearAdventures = 103;
    private const int EarnGold = 104;
    private const int ClearDailyDungeon = 111;
    private const int TryTower = 113;
    private const int ClearTower = 114;

    private const int KillsNeeded = 100;

    // The places of the first two daily missions.
    private const int FirstPlace = 101;
    private const int SecondPlace = 102;

    private const int WeeklyClaimDailyMissions = 202;

    // Achievements: the second one of each kind follows the first one.
    private const int MonsterKiller = 2001;
    private const int NextMonsterKiller = 2002;

    // Days of the attendance calendar.
    private const int FirstDay = 50001;
    private const int SecondLastDay = 50027;
    private const int LastDay = 50028;

    private const int Stage = StageIds.Adventure;
    private const int Exploration = 10001;

    // What a request contains instead of a choice, if the reward has none.
    private const int NoChoice = 255;

    private readonly Caller caller;

    public MissionCallTests() => caller = new Caller(Service, "Ada");

    private long Today => Service.Now.Date.Ticks;

    /// <summary>Each mission of a player has a place, which is a number.</summary>
    [Fact]
    public void A_mission_can_only_be_in_a_place_for_its_kind()
    {
        const int UnknownMission = 999999;
        const int SixthPlace = 106;
        const int FirstWeeklyPlace = 201;

        // There are only five places for daily missions, and other kinds of missions have their own.
        Assert.Equal(Refused, SendToPlace(FirstPlace, UnknownMission));
        Assert.Equal(Refused, SendToPlace(SixthPlace, KillMonsters));
        Assert.Equal(Refused, SendToPlace(FirstWeeklyPlace, KillMonsters));
        Assert.Equal(Refused, SendToPlace(NextMonsterKiller, MonsterKiller));

        // Each hero explores each stage. There are only three heroes, from 0 to 2.
        const int UnknownStage = 99999;
        Assert.Equal(Refused, SendToPlace(ExplorationPlace(Stage, hero: 3), Exploration));
        Assert.Equal(Refused, SendToPlace(ExplorationPlace(UnknownStage, hero: 0), Exploration));

        Assert.Equal(KillMonsters, SendAndCommit(Daily(FirstPlace, KillMonsters, progress: 9)).Id);

        int SendToPlace(long place, int mission) =>
            ResultOf(Send(new(place, mission, Complete: true, Rewarded: false, Created: 0, Progress: 9)));
    }

    [Fact]
    public void A_mission_is_complete_when_its_goal_is_reached_whatever_the_game_says()
    {
        // The game says that the mission is complete, although one kill is missing.
        var almostDone = Daily(FirstPlace, KillMonsters, progress: KillsNeeded - 1, isComplete: true);
        Assert.False(SendAndCommit(almostDone).Complete);
        Assert.Equal(Refused, Claim(FirstPlace));

        // Kills beyond the goal don't count.
        var done = SendAndCommit(almostDone with { Progress = 500 });
        Assert.True(done.Complete);
        Assert.Equal(KillsNeeded, done.Progress);
        Assert.Equal(Success, Claim(FirstPlace));
    }

    /// <summary>Daily missions have fixed places. On the next day, other missions take these places.</summary>
    [Fact]
    public void A_mission_can_be_claimed_once_and_stays_claimed_until_the_next_day()
    {
        var mission = Daily(FirstPlace, KillMonsters, KillsNeeded, isComplete: true);
        SendAndCommit(mission);
        Assert.Equal(Success, Claim(FirstPlace));
        Assert.Equal(Refused, Claim(FirstPlace));
        var claimedMission = mission with { Rewarded = true };

        // The game sends the mission as unclaimed, but the service keeps it as claimed.
        Assert.Equal(claimedMission, SendAndCommit(mission));

        // The game sends the mission of the next day too early, so it does not replace the claimed one.
        var nextMission = Daily(FirstPlace, ClearAdventures, progress: 5) with
        {
            Created = Today + TimeSpan.TicksPerDay,
        };
        Assert.Equal(claimedMission, SendAndCommit(nextMission));

        // The game sends the same mission again in another place, which would pay it twice.
        Send(mission with { Guid = SecondPlace });
        Assert.Equal(Refused, ResultOf(caller.Send(kq_commit_update_mission)));

        // On the next day, the new mission takes the place.
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(ClearAdventures, SendAndCommit(nextMission).Id);
        Assert.False(Find(FirstPlace).Rewarded);
    }

    /// <summary>Daily missions have fixed places. On the next day, other missions take these places.</summary>
    [Fact]
    public void Completed_but_unclaimed_missions_are_mailed_when_others_take_their_places()
    {
        const int ThirdPlace = 103;
        const int FourthPlace = 104;

        // The first two missions are unclaimed, the third one is claimed, and the last one is not complete.
        Store(
            Daily(FirstPlace, EarnGold, progress: 9, isComplete: true),
            Daily(SecondPlace, ClearDailyDungeon, progress: 9, isComplete: true),
            Daily(ThirdPlace, KillMonsters, KillsNeeded, isComplete: true) with
            {
                Rewarded = true,
            },
            Daily(FourthPlace, ClearAdventures, progress: 0)
        );

        // On the next day, other missions take all four places.
        Service.Advance(TimeSpan.FromDays(1));
        SendAndCommit(Daily(FirstPlace, TryTower, progress: 0));
        SendAndCommit(Daily(SecondPlace, ClearTower, progress: 0));
        SendAndCommit(Daily(ThirdPlace, id: 115, progress: 0));
        SendAndCommit(Daily(FourthPlace, id: 116, progress: 0));

        // Sending missions again doesn't send the mail again.
        SendAndCommit(Daily(FirstPlace, TryTower, progress: 0));
        SendAndCommit(Daily(SecondPlace, ClearTower, progress: 0));

        var mails = LoadMissionMails();
        Assert.Equal(2, mails.Count);
        // The mission to earn gold pays five potions.
        Assert.Equal(hp_potion, mails[0].Resource);
        Assert.Equal(5, mails[0].Count);

        // The dungeon pays a random halcon, which is a row of the shop.
        const int RandomHalcon = 201006;
        Assert.Equal(RandomHalcon, mails[1].ShopId);
        Assert.Equal(1, mails[1].Count);
    }

    /// <summary>Daily missions have fixed places. On the next day, other missions take these places.</summary>
    [Fact]
    public void A_late_reward_is_either_claimed_or_mailed()
    {
        Store(
            Daily(FirstPlace, EarnGold, progress: 9, isComplete: true),
            Daily(SecondPlace, ClearDailyDungeon, progress: 9, isComplete: true)
        );

        // The player claims only one of the missions before the game draws new ones.
        Service.Advance(TimeSpan.FromDays(3));
        Assert.Equal(Success, Claim(FirstPlace));
        SendAndCommit(Daily(FirstPlace, TryTower, progress: 0));
        SendAndCommit(Daily(SecondPlace, ClearTower, progress: 0));

        // Only the unclaimed reward is mailed, and neither can be claimed again.
        Assert.Single(LoadMissionMails());
        Assert.Equal(Refused, Claim(FirstPlace));
        Assert.Equal(Refused, Claim(SecondPlace));
    }

    [Fact]
    public void An_achievement_can_be_claimed_only_after_the_one_before_it()
    {
        // The second achievement is complete, but the first one has not been claimed.
        SendAndCommit(Achievement(NextMonsterKiller, progress: 1000, isComplete: true));
        Assert.Equal(Refused, Claim(NextMonsterKiller));
    }

    [Fact]
    public void Achievements_for_a_level_need_a_hero_of_this_class_and_level()
    {
        const int Level30 = 1009;
        const int Level35 = 1010;
        const int LevelOfAnotherClass = 1101;
        SendAndCommit(Achievement(Level30, progress: 30, isComplete: true) with { Rewarded = true });
        SendAndCommit(Achievement(Level35, progress: 35, isComplete: true));
        SendAndCommit(Achievement(LevelOfAnotherClass, progress: 30, isComplete: true));

        // The hero has level 30, whatever the game says.
        Assert.Equal(Refused, Claim(Level35));
        Assert.Equal(Refused, Claim(LevelOfAnotherClass));

        // This one has already been claimed.
        Assert.Equal(Refused, Claim(Level30));
    }

    [Fact]
    public void Every_kind_of_mission_reward_can_be_paid()
    {
        // Take one mission for each kind of reward, and only missions that belong to no stage.
        var missions = InService(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(row => row.a_eMissionType == KQ_MissionType.challenge && row.a_iStageID == 0)
                .DistinctBy(row => (row.a_eRewardType, row.a_iRewardGroupID))
                .ToList()
        );
        Assert.Equal((int)KQ_MissionRewardType.count, missions.DistinctBy(row => row.a_eRewardType).Count());

        foreach (var mission in missions)
        {
            StoreAsClaimable(mission);

            // Players choose what a bundle contains. All other rewards are claimed without a choice.
            bool hasChoice = mission.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle;
            const int AnyChoice = 2;
            int choice = hasChoice ? AnyChoice : NoChoice;
            int wrongChoice = hasChoice ? NoChoice : AnyChoice;
            Assert.Equal(Refused, Claim(mission.a_iID, wrongChoice));

            var reply = CallClaim(mission.a_iID, choice);

            var changedResources = reply.Rows("table1");
            var newItems = reply.Rows("table3");
            var drawnResources = reply.Rows("table4");
            if (mission.a_eRewardType == KQ_MissionRewardType.item)
            {
                Assert.Empty(changedResources);
                Assert.Equal(mission.a_iRewardValue, newItems.Count);
            }
            else
            {
                Assert.Single(changedResources);
                Assert.Empty(newItems);
            }

            bool isDrawn = mission.a_eRewardType == KQ_MissionRewardType.halcon_random;
            Assert.Equal(isDrawn ? 1 : 0, drawnResources.Count);
        }
    }

    [Fact]
    public void Players_choose_the_halcon_that_a_bundle_pays()
    {
        // Halcons are stones, and each belongs to an element. The game sends the number of the element that the player
        // has chosen.
        const int IceHalcon = 2;

        // Find a mission that pays such a bundle and needs no certain stage.
        var mission = InService(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .First(row => row.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle && row.a_iStageID == 0)
        );
        StoreAsClaimable(mission);
        long halconsBefore = AmountOf(caller.Account, ice_halcon);

        Assert.Equal(Success, Claim(mission.a_iID, IceHalcon));

        Assert.Equal(halconsBefore + mission.a_iRewardValue, AmountOf(caller.Account, ice_halcon));
    }

    [Fact]
    public void The_attendance_calendar_pays_one_day_at_a_time_and_begins_again_the_day_after_its_last()
    {
        // The player has claimed all days before the second last one. Two of them are enough for this test.
        Store(
            CalendarDay(FirstDay) with
            {
                Rewarded = true,
            },
            CalendarDay(SecondLastDay - 1) with
            {
                Rewarded = true,
            },
            CalendarDay(SecondLastDay)
        );

        // Today, only the second last day can be claimed.
        Assert.False(SendAndCommit(CalendarDay(LastDay)).Complete);
        Assert.Equal(Success, Claim(SecondLastDay));
        Assert.False(SendAndCommit(CalendarDay(LastDay)).Complete);

        // Tomorrow, the player claims the last day. The first day stays claimed.
        Service.Advance(TimeSpan.FromDays(1));
        Assert.True(SendAndCommit(CalendarDay(LastDay)).Complete);
        Assert.Equal(Success, Claim(LastDay));
        Assert.True(SendAndCommit(CalendarDay(FirstDay)).Rewarded);

        // One day later, the calendar begins again.
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(CalendarDay(FirstDay) with { Created = Today }, SendAndCommit(CalendarDay(FirstDay)));

        // The new last day has no date yet, because the days before it come first.
        var lastDay = SendAndCommit(CalendarDay(LastDay));
        Assert.False(lastDay.Complete);
        Assert.Equal(0, lastDay.Created);
    }

    /// <summary>An exploration is a mission to win a certain stage several times.</summary>
    [Fact]
    public void An_exploration_counts_only_real_runs_and_continues_with_those_beyond_its_goal()
    {
        const int RunsNeeded = 3;
        long place = ExplorationPlace(Stage, hero: 0);
        var exploration = new StoredMission(
            place,
            Exploration,
            Complete: true,
            Rewarded: false,
            Created: 0,
            Progress: RunsNeeded + 1
        );

        // The game reports four runs, but there has not been any.
        Assert.Equal(0, SendAndCommit(exploration).Progress);

        // Three runs are needed, and the fourth one counts for the next exploration.
        for (int run = 0; run < RunsNeeded + 1; run++)
            ClearStage();
        SendAndCommit(exploration);
        Assert.Equal(Success, Claim(place));

        var nextExploration = Find(place);
        Assert.Equal(1, nextExploration.Progress);
        Assert.False(nextExploration.Complete);
        Assert.False(nextExploration.Rewarded);

        // The game claims that the next exploration is complete, too.
        SendAndCommit(nextExploration with { Complete = true });
        Assert.Equal(nextExploration, Find(place));
        Assert.Equal(Refused, Claim(place));
    }

    [Fact]
    public void Claimed_daily_missions_count_for_the_missions_to_claim_daily_missions()
    {
        // One daily and one weekly mission ask the player to claim other daily missions.
        Store(
            Daily(FirstPlace, ClaimDailyMissions, progress: 3),
            Daily(SecondPlace, KillMonsters, KillsNeeded, isComplete: true),
            Daily(WeeklyClaimDailyMissions, WeeklyClaimDailyMissions, progress: 5)
        );

        // The claimed mission counts for the daily one and for the weekly one.
        Assert.Equal(Success, Claim(SecondPlace));
        Assert.Equal(4, Find(FirstPlace).Progress);
        Assert.Equal(5 + 1, Find(WeeklyClaimDailyMissions).Progress);

        // The daily one is complete now. It counts for the weekly one, but not for itself.
        Assert.Equal(Success, Claim(FirstPlace));
        Assert.Equal(4, Find(FirstPlace).Progress);
        Assert.Equal(5 + 2, Find(WeeklyClaimDailyMissions).Progress);
    }

    [Fact]
    public void The_next_achievement_begins_with_the_progress_of_the_claimed_one()
    {
        const int Kills = 1230;
        Store(Achievement(MonsterKiller, Kills, isComplete: true), Achievement(NextMonsterKiller, progress: 0));

        Assert.Equal(Success, Claim(MonsterKiller));

        Assert.Equal(Kills, Find(NextMonsterKiller).Progress);

        // These kills are enough for the next one, too.
        Assert.True(Find(NextMonsterKiller).Complete);
    }

    [Fact]
    public void The_next_achievement_for_a_winning_streak_begins_with_the_longest_streak()
    {
        const int FirstStreak = 2111;
        const int SecondStreak = 2112;
        const int ThirdStreak = 2113;
        const int LongestStreak = 3;
        InService(() =>
        {
            var standing = ArenaStandings.GetStanding(Service.Db, Hero.FindById(Service, caller.HeroSerial)!);
            ArenaStandings.Save(Service.Db, standing with { Streak = LongestStreak });
        });

        // This progress is the sum of several streaks.
        Store(
            Achievement(FirstStreak, progress: 9, isComplete: true),
            Achievement(SecondStreak, progress: 0),
            Achievement(ThirdStreak, progress: 0)
        );

        Assert.Equal(Success, Claim(FirstStreak));
        Assert.Equal(Success, Claim(SecondStreak));
        Assert.Equal(LongestStreak, Find(ThirdStreak).Progress);

        // The third achievement needs a longer streak.
        Assert.False(Find(ThirdStreak).Complete);
    }

    [Fact]
    public void The_stage_of_a_tutorial_is_free_until_one_run_of_it_has_ended()
    {
        const int Price = 3;
        long pointsBefore = AmountOf(caller.Account, adv_point);

        // The first run was interrupted, so the player starts again.
        StartInTutorial();
        StartInTutorial();
        Assert.Equal(pointsBefore, AmountOf(caller.Account, adv_point));
        Assert.Equal(0, LoadFinishedTutorials());

        // A lost run ends the tutorial, too.
        var lostRun = new
        {
            iStageID = Stage,
            btSuccess = 0,
            iRepeatCount = 1,
        };
        caller.Send(kq_stage_result, lostRun);

        // Each bit of this number stands for a finished tutorial.
        Assert.Equal(1 << (int)KQ_TutorialTYPE.Adventure, LoadFinishedTutorials());

        StartInTutorial();
        Assert.Equal(pointsBefore - Price, AmountOf(caller.Account, adv_point));

        int LoadFinishedTutorials() => GetINT(caller.Send(kq_load_acc)["table0"]![0], "Lessons");

        void StartInTutorial()
        {
            var reply = caller.Send(kq_stage_start, new { iStageID = Stage, btTutorial = 1 });
            Assert.Equal(Success, ResultOf(reply));
        }
    }

    private static int ResultOf(JsonNode reply) => GetINT(reply["table0"]![0], "Result");

    /// <summary>Creates a daily or weekly mission that was drawn today.</summary>
    private StoredMission Daily(long place, int id, int progress, bool isComplete = false) =>
        new(place, id, isComplete, Rewarded: false, Today, progress);

    private static StoredMission Achievement(int id, int progress, bool isComplete = false) =>
        new(Guid: id, id, isComplete, Rewarded: false, Created: 0, progress);

    /// <summary>Creates a day of the calendar that could be claimed long ago.</summary>
    private static StoredMission CalendarDay(int id) =>
        new(Guid: id, id, Complete: true, Rewarded: false, Created: 1, Progress: 0);

    private static long ExplorationPlace(int stage, int hero) => stage * 10 + hero;

    /// <summary>Wins a run of the stage, as the service sees it.</summary>
    private void ClearStage() =>
        caller.Arrange(
            (hero, ledger) =>
                StageRun.StartWithoutCharging(hero, StageRun.FindStageData(Stage)!).End(ledger, KQ_StageResult.Good)
        );

    private int Claim(long place, int choice = NoChoice) => ResultOf(CallClaim(place, choice));

    private JsonNode CallClaim(long place, int choice) =>
        caller.Send(kq_mission_getreward, new { lSerialNo = place, btElementIndex = choice });

    /// <summary>Stores missions directly, without the checks for what the game sends.</summary>
    private void Store(params StoredMission[] missions) =>
        InService(() => Array.ForEach(missions, mission => Missions.Store(Service.Db, caller.Account, mission)));

    private void StoreAsClaimable(KQ_MissionData row)
    {
        var missionBefore = Achievement(row.a_iLinkMission, progress: 0, isComplete: true) with { Rewarded = true };
        Store(missionBefore, Achievement(row.a_iID, progress: 0, isComplete: true));
    }

    private StoredMission Find(long place) =>
        InService(() => Missions.Load(Service.Db, caller.Account).Single(mission => mission.Guid == place));

    private List<Mail> LoadMissionMails() =>
        InService(() => Mailbox.GetMails(Service, caller.Account))
            .FindAll(mail => mail.Heading == "text_key_mail_mission");

    /// <summary>Sends a mission as the game does. The service keeps it only after the commit.</summary>
    private JsonNode Send(StoredMission mission) =>
        caller.Send(
            kq_mission_update,
            new
            {
                DATA = Caller.Rows(
                    new
                    {
                        v3 = caller.Account,
                        v4 = mission.Guid,
                        v5 = mission.Id,
                        v6 = mission.Complete ? 1 : 0,
                        v7 = mission.Rewarded ? 1 : 0,
                        v8 = mission.Created,
                        v9 = mission.Progress,
                    }
                ),
            }
        );

    /// <summary>Sends a mission, and returns what the service has stored for it.</summary>
    private StoredMission SendAndCommit(StoredMission mission)
    {
        Send(mission);
        var row = caller.Send(kq_commit_update_mission)["table1"]![0];
        return new(
            GetLONG(row, "GUID"),
            GetINT(row, "Mission ID"),
            GetINT(row, "Complete") == 1,
            GetINT(row, "Rewarded") == 1,
            GetLONG(row, "CreateTick"),
            GetINT(row, "Progress")
        );
    }
}
