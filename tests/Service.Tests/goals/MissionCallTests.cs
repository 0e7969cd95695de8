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
    private const int TryRaid = 115;
    private const int TryArena = 116;

    private const int KillsNeeded = 100;

    // The places of the first four daily missions.
    private const int FirstDailyPlace = 101;
    private const int SecondDailyPlace = 102;
    private const int ThirdDailyPlace = 103;
    private const int FourthDailyPlace = 104;

    // Achievements for killing monsters. The second one follows the first one.
    private const int KillAchievement = 2001;
    private const int NextKillAchievement = 2003;

    // Days of the attendance calendar.
    private const int FirstDay = 50001;
    private const int SecondLastDay = 50027;
    private const int LastDay = 50028;

    // A row of the shop, which is the reward of some missions.
    private const int RandomHalcon = 201006;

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
        const int FirstWeeklyPlace = 201;
        const int UnknownStage = 99999;
        Assert.Equal(Refused, SendToPlace(FirstDailyPlace, UnknownMission));

        // A daily mission needs one of the five places for daily missions.
        Assert.Equal(Refused, SendToPlace(FirstDailyPlace + 5, KillMonsters));
        Assert.Equal(Refused, SendToPlace(FirstWeeklyPlace, KillMonsters));

        // Each achievement has a place of its own, with the same number as the achievement.
        Assert.Equal(Refused, SendToPlace(NextKillAchievement, KillAchievement));

        // Explorations have a place for each stage and hero. The heroes have the numbers 0 to 2.
        Assert.Equal(Refused, SendToPlace(ExplorationPlace(Stage, hero: 3), Exploration));
        Assert.Equal(Refused, SendToPlace(ExplorationPlace(UnknownStage, hero: 0), Exploration));

        // Here, everything is right.
        Assert.Equal(KillMonsters, SendAndCommit(Daily(FirstDailyPlace, KillMonsters, progress: 9)).Id);

        int SendToPlace(long place, int mission) =>
            ResultOf(Send(new(place, mission, Complete: true, Rewarded: false, Created: 0, Progress: 9)));
    }

    /// <summary>The game first sends its missions, and then asks the service to store them.</summary>
    [Fact]
    public void Progress_that_the_game_sends_counts_only_after_the_commit()
    {
        Send(Achievement(KillAchievement, progress: 3));
        Assert.Null(LoadProgress());
        Commit();
        Assert.Equal(3, LoadProgress());

        Send(Achievement(KillAchievement, progress: 5));
        Assert.Equal(3, LoadProgress());
        Commit();
        Assert.Equal(5, LoadProgress());

        // Loads the account as a starting game does.
        int? LoadProgress()
        {
            var missions = caller.Send(kq_load_data).Rows("table11");
            var mission = missions.FirstOrDefault(row => GetINT(row, "GUID") == KillAchievement);
            return mission == null ? null : GetINT(mission, "Progress");
        }
    }

    [Fact]
    public void The_service_checks_whether_the_goal_of_a_mission_is_reached()
    {
        // The game says that the mission is complete, although one kill is missing.
        var mission = Daily(FirstDailyPlace, KillMonsters, progress: KillsNeeded - 1, isComplete: true);
        Assert.False(SendAndCommit(mission).Complete);
        Assert.Equal(Refused, Claim(FirstDailyPlace));

        // Kills beyond the goal don't count.
        var completeMission = SendAndCommit(mission with { Progress = KillsNeeded + 1 });
        Assert.True(completeMission.Complete);
        Assert.Equal(KillsNeeded, completeMission.Progress);
        Assert.Equal(Success, Claim(FirstDailyPlace));
    }

    [Fact]
    public void A_daily_mission_can_be_claimed_only_once_whatever_the_game_sends()
    {
        var mission = Daily(FirstDailyPlace, KillMonsters, KillsNeeded, isComplete: true);
        SendAndCommit(mission);
        Assert.Equal(Success, Claim(FirstDailyPlace));
        Assert.Equal(Refused, Claim(FirstDailyPlace));

        // The game sends the mission as unclaimed, but it stays claimed.
        Assert.Equal(mission with { Rewarded = true }, SendAndCommit(mission));

        // The game sends the same mission for a second place.
        Send(mission with { Guid = SecondDailyPlace });
        Assert.Equal(Refused, ResultOf(Commit()));
    }

    [Fact]
    public void A_daily_mission_is_replaced_only_when_the_next_day_has_begun()
    {
        var claimedMission = ClaimedDaily(FirstDailyPlace, KillMonsters, KillsNeeded);
        var nextMission = Daily(FirstDailyPlace, ClearAdventures, progress: 5) with
        {
            Created = Today + TimeSpan.TicksPerDay,
        };
        Store(claimedMission);

        // The game already sends the mission of the next day, which would bring a second reward today.
        Assert.Equal(claimedMission, SendAndCommit(nextMission));

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(ClearAdventures, SendAndCommit(nextMission).Id);
        Assert.False(Find(FirstDailyPlace).Rewarded);
    }

    [Fact]
    public void Completed_but_unclaimed_missions_are_mailed_when_others_take_their_places()
    {
        // Only the first two missions are complete and unclaimed.
        Store(
            Daily(FirstDailyPlace, EarnGold, progress: 9, isComplete: true),
            Daily(SecondDailyPlace, ClearDailyDungeon, progress: 9, isComplete: true),
            ClaimedDaily(ThirdDailyPlace, KillMonsters, KillsNeeded),
            Daily(FourthDailyPlace, ClearAdventures, progress: 0)
        );

        // The game sends the new missions twice, but the mail comes once.
        Service.AdvanceClock(TimeSpan.FromDays(1));
        SendFourNewMissions();
        SendFourNewMissions();
        var mails = LoadMissionMails();
        Assert.Equal(2, mails.Count);

        // The mission to earn gold pays five potions.
        Assert.Equal(hp_potion, mails[0].Resource);
        Assert.Equal(5, mails[0].Count);

        // The mission for the daily dungeon pays a random halcon, which is a row of the shop.
        Assert.Equal(RandomHalcon, mails[1].ShopId);
        Assert.Equal(1, mails[1].Count);
    }

    /// <summary>The game sends new daily missions when the player returns, which can be days later.</summary>
    [Fact]
    public void Rewards_of_an_earlier_day_can_be_claimed_until_new_missions_come_and_are_then_mailed()
    {
        Store(
            Daily(FirstDailyPlace, EarnGold, progress: 9, isComplete: true),
            Daily(SecondDailyPlace, ClearDailyDungeon, progress: 9, isComplete: true)
        );

        // The player returns and claims one of the two rewards before the new missions come.
        Service.AdvanceClock(TimeSpan.FromDays(3));
        Assert.Equal(Success, Claim(FirstDailyPlace));
        SendAndCommit(Daily(FirstDailyPlace, TryTower, progress: 0));
        SendAndCommit(Daily(SecondDailyPlace, ClearTower, progress: 0));

        // Only the other reward is mailed, and neither can be claimed again.
        Assert.Single(LoadMissionMails());
        Assert.Equal(Refused, Claim(FirstDailyPlace));
        Assert.Equal(Refused, Claim(SecondDailyPlace));
    }

    [Fact]
    public void Achievements_can_be_claimed_only_once_and_only_in_their_order()
    {
        const int KillsForBoth = 20_000;
        SendAndCommit(Achievement(KillAchievement, KillsForBoth, isComplete: true));
        SendAndCommit(Achievement(NextKillAchievement, KillsForBoth, isComplete: true));

        Assert.Equal(Refused, Claim(NextKillAchievement));
        Assert.Equal(Success, Claim(KillAchievement));
        Assert.Equal(Refused, Claim(KillAchievement));
        Assert.Equal(Success, Claim(NextKillAchievement));
    }

    [Fact]
    public void Achievements_for_a_level_need_a_hero_of_this_class_and_level()
    {
        const int Level30 = 1009;
        const int Level40 = 1010;
        const int LevelOfAnotherClass = 1104;

        // The player has claimed the achievement for level 30, so the next one is that for level 40.
        SendAndCommit(Achievement(Level30, progress: 30, isComplete: true) with { Rewarded = true });

        // The game says that the next one is complete, but the hero has only level 30.
        SendAndCommit(Achievement(Level40, progress: 40, isComplete: true));
        Assert.Equal(Refused, Claim(Level40));

        // The player has no hero of the other class.
        SendAndCommit(Achievement(LevelOfAnotherClass, progress: 30, isComplete: true));
        Assert.Equal(Refused, Claim(LevelOfAnotherClass));
    }

    [Fact]
    public void Every_kind_of_mission_reward_can_be_paid()
    {
        const int AnyChoice = 2;
        foreach (var mission in FindMissionsWithAllRewards())
        {
            StoreAsClaimable(mission);
            var reply = CallClaim(mission.a_iID, IsBundle(mission) ? AnyChoice : NoChoice);

            // A reward is either a number of items or an amount of one resource.
            var changedResources = reply.Rows("table1");
            var newItems = reply.Rows("table3");
            bool paysItems = mission.a_eRewardType == KQ_MissionRewardType.item;
            Assert.Equal(paysItems ? 0 : 1, changedResources.Count);
            Assert.Equal(paysItems ? mission.a_iRewardValue : 0, newItems.Count);

            // If the reward is random, the reply also says what was drawn.
            var drawnResources = reply.Rows("table4");
            bool isRandom = mission.a_eRewardType == KQ_MissionRewardType.halcon_random;
            Assert.Equal(isRandom ? 1 : 0, drawnResources.Count);
        }
    }

    /// <summary>Halcons are stones. If a mission pays a bundle of them, the player chooses one of the kinds.</summary>
    [Fact]
    public void Players_must_choose_a_halcon_if_the_reward_is_a_bundle_and_cannot_choose_other_rewards()
    {
        const int IceHalcon = 2;
        var missions = FindMissionsWithAllRewards();
        foreach (var mission in missions.Where(mission => !IsBundle(mission)))
        {
            StoreAsClaimable(mission);
            Assert.Equal(Refused, Claim(mission.a_iID, IceHalcon));
        }

        var missionWithBundle = missions.Single(IsBundle);
        StoreAsClaimable(missionWithBundle);
        long halconsBefore = AmountOf(caller.Account, ice_halcon);
        Assert.Equal(Refused, Claim(missionWithBundle.a_iID, NoChoice));
        Assert.Equal(Success, Claim(missionWithBundle.a_iID, IceHalcon));
        Assert.Equal(halconsBefore + missionWithBundle.a_iRewardValue, AmountOf(caller.Account, ice_halcon));
    }

    /// <summary>The attendance calendar has a reward for each day on which the player plays.</summary>
    [Fact]
    public void Only_one_reward_of_the_attendance_calendar_can_be_claimed_each_day()
    {
        // The player has claimed all but the last two rewards.
        Store(ClaimedCalendarDay(SecondLastDay - 1), CalendarDay(SecondLastDay));

        // After the reward of today, the player has to wait for the last one until tomorrow.
        Assert.False(CanClaimLastDay());
        Assert.Equal(Success, Claim(SecondLastDay));
        Assert.False(CanClaimLastDay());

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.True(CanClaimLastDay());
        Assert.Equal(Success, Claim(LastDay));

        // The game always sends the last day as complete, but the service decides.
        bool CanClaimLastDay() => SendAndCommit(CalendarDay(LastDay)).Complete;
    }

    /// <summary>A reward gets a date when it can be claimed.</summary>
    [Fact]
    public void The_attendance_calendar_begins_again_on_the_day_after_its_last_reward()
    {
        // The player has claimed all rewards except for the last one. The first and the second-last are enough here.
        Store(ClaimedCalendarDay(FirstDay), ClaimedCalendarDay(SecondLastDay), CalendarDay(LastDay));

        // On the day of the last reward, the first one still counts as claimed.
        Assert.Equal(Success, Claim(LastDay));
        Assert.True(SendAndCommit(CalendarDay(FirstDay)).Rewarded);

        // On the next day, the first reward can be claimed again, so its date is that day.
        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(CalendarDay(FirstDay) with { Created = Today }, SendAndCommit(CalendarDay(FirstDay)));

        // The last reward cannot be claimed before the others, so it has no date yet.
        var lastDay = SendAndCommit(CalendarDay(LastDay));
        Assert.False(lastDay.Complete);
        Assert.Equal(0, lastDay.Created);
    }

    /// <summary>An exploration is a mission to win a certain stage several times. Then the next one begins.</summary>
    [Fact]
    public void Only_real_runs_count_for_an_exploration_and_surplus_runs_count_for_the_next_one()
    {
        const int RunsNeeded = 3;
        const int Runs = 4;
        long place = ExplorationPlace(Stage, hero: 0);
        var exploration = new StoredMission(place, Exploration, Complete: true, Rewarded: false, Created: 0, Runs);

        // The game reports four runs, but there has not been any.
        Assert.Equal(0, SendAndCommit(exploration).Progress);

        // Now the player wins the stage four times.
        ClearStage(times: Runs);
        SendAndCommit(exploration);
        Assert.Equal(Success, Claim(place));

        // The exploration needed only three runs. The fourth one counts for the next exploration.
        var nextExploration = Find(place);
        Assert.Equal(Runs - RunsNeeded, nextExploration.Progress);
        Assert.False(nextExploration.Complete);
        Assert.False(nextExploration.Rewarded);

        // The game says that the next exploration is complete, too.
        SendAndCommit(nextExploration with { Complete = true });
        Assert.Equal(nextExploration, Find(place));
        Assert.Equal(Refused, Claim(place));
    }

    /// <summary>
    /// There is a daily mission to claim four other daily missions, and a weekly mission to claim even more of them.
    /// </summary>
    [Fact]
    public void Each_claimed_daily_mission_counts_for_the_missions_to_claim_several_of_them()
    {
        const int SecondWeeklyPlace = 202;
        const int ClaimDailyMissionsInWeek = 202;
        Store(
            Daily(FirstDailyPlace, ClaimDailyMissions, progress: 3),
            Daily(SecondDailyPlace, KillMonsters, KillsNeeded, isComplete: true),
            Weekly(SecondWeeklyPlace, ClaimDailyMissionsInWeek, progress: 5)
        );

        // The mission to kill monsters counts for both.
        Assert.Equal(Success, Claim(SecondDailyPlace));
        Assert.Equal(3 + 1, Find(FirstDailyPlace).Progress);
        Assert.Equal(5 + 1, Find(SecondWeeklyPlace).Progress);

        // With four claimed missions, the daily mission to claim others is complete. When it is claimed, it counts for
        // the weekly one, but not for itself.
        Assert.Equal(Success, Claim(FirstDailyPlace));
        Assert.Equal(3 + 1, Find(FirstDailyPlace).Progress);
        Assert.Equal(5 + 2, Find(SecondWeeklyPlace).Progress);
    }

    [Fact]
    public void The_next_achievement_begins_with_the_progress_of_the_claimed_one()
    {
        const int Kills = 20_230;
        Store(Achievement(KillAchievement, Kills, isComplete: true), Achievement(NextKillAchievement, progress: 0));

        Assert.Equal(Success, Claim(KillAchievement));

        Assert.Equal(Kills, Find(NextKillAchievement).Progress);

        // These kills are enough for the next one, too.
        Assert.True(Find(NextKillAchievement).Complete);
    }

    /// <summary>These achievements are for five, seven and ten wins in a row.</summary>
    [Fact]
    public void The_next_achievement_for_a_winning_streak_begins_with_the_longest_streak()
    {
        const int StreakOf5 = 2111;
        const int StreakOf7 = 2113;
        const int StreakOf10 = 2115;
        const int LongestStreak = 7;
        SetLongestStreak(LongestStreak);

        // The nine wins of the first achievement are from several streaks, so they must not count for the next ones.
        Store(
            Achievement(StreakOf5, progress: 9, isComplete: true),
            Achievement(StreakOf7, progress: 0),
            Achievement(StreakOf10, progress: 0)
        );

        Assert.Equal(Success, Claim(StreakOf5));

        // The longest streak is already enough for this one.
        Assert.Equal(Success, Claim(StreakOf7));

        Assert.Equal(LongestStreak, Find(StreakOf10).Progress);
        Assert.False(Find(StreakOf10).Complete);
    }

    [Fact]
    public void The_stage_of_a_tutorial_is_free_until_one_run_of_it_has_ended()
    {
        const int Price = 3;

        // Finished tutorials are stored as bits of a number.
        const int AdventureTutorial = 1 << (int)KQ_TutorialTYPE.Adventure;
        long pointsBefore = AmountOf(caller.Account, adv_point);

        // The first run was interrupted, so the player starts again.
        StartStageInTutorial();
        StartStageInTutorial();
        Assert.Equal(pointsBefore, AmountOf(caller.Account, adv_point));
        Assert.Equal(0, LoadFinishedTutorials());

        // A lost run ends the tutorial, too.
        LoseStage();
        Assert.Equal(AdventureTutorial, LoadFinishedTutorials());

        StartStageInTutorial();
        Assert.Equal(pointsBefore - Price, AmountOf(caller.Account, adv_point));
    }

    private static int ResultOf(JsonNode reply) => GetINT(reply["table0"]![0], "Result");

    private static bool IsBundle(KQ_MissionData mission) =>
        mission.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle;

    /// <summary>Creates a daily mission that was drawn today.</summary>
    private StoredMission Daily(long place, int id, int progress, bool isComplete = false) =>
        new(place, id, isComplete, Rewarded: false, Today, progress);

    private StoredMission ClaimedDaily(long place, int id, int progress) =>
        Daily(place, id, progress, isComplete: true) with
        {
            Rewarded = true,
        };

    /// <summary>Creates an incomplete weekly mission that was drawn today.</summary>
    private StoredMission Weekly(long place, int id, int progress) => Daily(place, id, progress);

    private static StoredMission Achievement(int id, int progress, bool isComplete = false) =>
        new(Guid: id, id, isComplete, Rewarded: false, Created: 0, progress);

    /// <summary>Creates a day of the calendar that could be claimed long ago.</summary>
    private static StoredMission CalendarDay(int id) =>
        new(Guid: id, id, Complete: true, Rewarded: false, Created: 1, Progress: 0);

    private static StoredMission ClaimedCalendarDay(int id) => CalendarDay(id) with { Rewarded = true };

    private static long ExplorationPlace(int stage, int hero) => stage * 10 + hero;

    /// <summary>Wins some runs of the stage, as the service sees it.</summary>
    private void ClearStage(int times)
    {
        for (int run = 0; run < times; run++)
        {
            caller.ChangeAccount(
                (hero, ledger) =>
                    StageRun.StartWithoutCharging(hero, StageRun.FindStageData(Stage)!).End(ledger, KQ_StageResult.Good)
            );
        }
    }

    private void StartStageInTutorial()
    {
        var reply = caller.Send(kq_stage_start, new { iStageID = Stage, btTutorial = 1 });
        Assert.Equal(Success, ResultOf(reply));
    }

    private void LoseStage()
    {
        var lostRun = new
        {
            iStageID = Stage,
            btSuccess = 0,
            iRepeatCount = 1,
        };
        caller.Send(kq_stage_result, lostRun);
    }

    private int LoadFinishedTutorials() => GetINT(caller.Send(kq_load_acc)["table0"]![0], "Lessons");

    /// <summary>Sets how often the hero has won in the arena without a defeat.</summary>
    private void SetLongestStreak(int wins) =>
        InService(() =>
        {
            var standing = ArenaStandings.GetStanding(Service.Db, Hero.FindById(Service, caller.HeroSerial)!);
            ArenaStandings.Save(Service.Db, standing with { Streak = wins });
        });

    private void SendFourNewMissions()
    {
        SendAndCommit(Daily(FirstDailyPlace, TryTower, progress: 0));
        SendAndCommit(Daily(SecondDailyPlace, ClearTower, progress: 0));
        SendAndCommit(Daily(ThirdDailyPlace, TryRaid, progress: 0));
        SendAndCommit(Daily(FourthDailyPlace, TryArena, progress: 0));
    }

    private int Claim(long place, int choice = NoChoice) => ResultOf(CallClaim(place, choice));

    private JsonNode CallClaim(long place, int choice) =>
        caller.Send(kq_mission_getreward, new { lSerialNo = place, btElementIndex = choice });

    /// <summary>Stores missions directly, without the checks for what the game sends.</summary>
    private void Store(params StoredMission[] missions) =>
        InService(() => Array.ForEach(missions, mission => Missions.Store(Service.Db, caller.Account, mission)));

    /// <summary>Returns missions that pay different rewards, with at least one for each kind of reward.</summary>
    private List<KQ_MissionData> FindMissionsWithAllRewards()
    {
        // The missions must not belong to a stage, which could change the reward.
        var missions = InService(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(row => row.a_eMissionType == KQ_MissionType.challenge && row.a_iStageID == 0)
                .DistinctBy(row => (row.a_eRewardType, row.a_iRewardGroupID))
                .ToList()
        );
        Assert.Equal((int)KQ_MissionRewardType.count, missions.DistinctBy(row => row.a_eRewardType).Count());
        return missions;
    }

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

    /// <summary>Asks the service to store the missions that were sent before.</summary>
    private JsonNode Commit() => caller.Send(kq_commit_update_mission);

    /// <summary>Sends a mission, and returns what the service has stored for it.</summary>
    private StoredMission SendAndCommit(StoredMission mission)
    {
        Send(mission);
        var row = Commit()["table1"]![0];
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
