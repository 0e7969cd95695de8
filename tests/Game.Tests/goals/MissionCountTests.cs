using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how missions count what the player does. Reports are collected, and change the missions when these progress.
/// </summary>
public sealed class MissionCountTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    private static KQ_MissionBase FirstMission => Missions.Missions[0];

    public void Dispose() => client.Dispose();

    [Fact]
    public void Most_missions_add_up_the_reported_values_until_their_goal()
    {
        GiveMission(mon_kill, goal: 10, progress: 2);

        // The player has killed two monsters before. Now they kill three, and then another three.
        ReportValues(mon_kill, 3, 3);
        Assert.Equal(2 + 3 + 3, FirstMission.a_iProgressValue);
        Assert.False(FirstMission.a_bComplete);

        ReportValues(mon_kill, 3);
        Assert.Equal(10, FirstMission.a_iProgressValue);
        Assert.True(FirstMission.a_bComplete);
    }

    [Fact]
    public void Gold_that_is_counted_for_a_lifetime_does_not_overflow()
    {
        GiveMission(earn_gold, goal: int.MaxValue, progress: int.MaxValue - 1);

        // The sum would be higher than the highest possible number.
        ReportValues(earn_gold, 5);

        Assert.Equal(int.MaxValue, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void A_win_streak_counts_only_wins_that_make_it_longer_than_before()
    {
        GiveMission(arena_winstreak, goal: 3, progress: 2);

        // The player has already won twice in a row before, so this is no progress.
        ReportValues(arena_winstreak, 2);
        Assert.Equal(2, FirstMission.a_iProgressValue);

        ReportValues(arena_winstreak, 3);
        Assert.Equal(3, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void Wins_before_a_mission_began_do_not_count_for_its_win_streak()
    {
        GiveMission(arena_winstreak, goal: 5, progress: 0);

        // This is the seventh win in a row, but the first one since the mission began.
        ReportValues(arena_winstreak, 7);

        Assert.Equal(1, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void A_mission_about_a_tower_floor_keeps_the_highest_one()
    {
        GiveMission(kaya_floor, goal: 20, progress: 12);

        // The player has reached floor 12 before, and now clears a lower one.
        ReportValues(kaya_floor, 10);
        Assert.Equal(12, FirstMission.a_iProgressValue);

        ReportValues(kaya_floor, 15);
        Assert.Equal(15, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void A_mission_about_a_chapter_ignores_all_other_chapters()
    {
        GiveMission(challenge_complete, goal: 4, progress: 0);

        // The goal is to clear chapter 4. The player clears the chapters before and after it.
        ReportValues(challenge_complete, 3, 5);

        Assert.Equal(0, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void A_mission_about_the_hero_level_keeps_the_highest_one()
    {
        GiveMission(char_levelup, goal: 30, progress: 25);

        ReportHeroLevel(27);
        ReportHeroLevel(28);

        // This is another hero of the same account.
        ReportHeroLevel(20);

        Missions.ProgressMission();
        Assert.Equal(28, FirstMission.a_iProgressValue);

        static void ReportHeroLevel(int level) => Missions.AddMissionValue(new Report { [char_levelup] = level });
    }

    [Theory]
    [InlineData(2, 0)]
    [InlineData(3, 1)]
    [InlineData(5, 1)]
    [InlineData(6, 0)]
    public void A_grade_goal_of_35_means_items_from_grade_3_to_5(int grade, int countedItems)
    {
        client.GiveMissions((earn_gear, 5));
        AddConditionToFirstMission(condition_itemgrade, goal: 35);

        // The player gets one item of this grade.
        Missions.AddMissionValue(new Report { [earn_gear] = 1, [condition_itemgrade] = grade });
        Missions.ProgressMission();

        Assert.Equal(countedItems, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void An_item_without_a_grade_does_not_count_for_a_mission_about_a_grade()
    {
        client.GiveMissions((earn_gear, 5));
        AddConditionToFirstMission(condition_itemgrade, goal: 3);

        ReportValues(earn_gear, 1);

        Assert.Equal(0, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void Missions_without_a_row_in_the_mission_table_are_not_loaded()
    {
        // Now the mission table has a single row, for mission 1.
        client.GiveMissions((earn_gear, 5));

        // The service also sends a mission 77, which the table does not contain.
        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=101; Mission ID=77, GUID=102"));

        Assert.Equal(101, Assert.Single(Missions.Missions).a_lGUID);
    }

    [Fact]
    public void Mission_progress_that_was_not_sent_yet_survives_a_reload_of_the_account()
    {
        GiveMission(earn_gold, goal: 9, progress: 0);
        var mission = FirstMission;
        ReportValues(earn_gold, 3);

        // The service only knows a progress of 1.
        ReloadMission("Progress=1");

        Assert.Same(mission, FirstMission);
        Assert.Equal(3, mission.a_iProgressValue);

        // The next update will send the progress.
        Assert.True(mission.a_bUpdate);
    }

    [Fact]
    public void What_was_reported_before_a_reload_of_the_account_still_counts_after_it()
    {
        GiveMission(earn_gold, goal: 9, progress: 0);
        ReportValues(earn_gold, 3);

        // The player earns 2 more, but the game has not added them to the progress yet when it loads the account.
        Missions.AddMissionValue(earn_gold, 2);
        ReloadMission("Progress=1");

        // Now it adds them.
        Missions.ProgressMission();

        Assert.Equal(3 + 2, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void If_the_service_has_started_a_mission_again_its_old_progress_is_lost()
    {
        GiveMission(earn_gold, goal: 9, progress: 0);
        ReportValues(earn_gold, 3);

        const string newStartTime = "CreateTick=7";
        ReloadMission($"Progress=1, {newStartTime}");

        Assert.Equal(1, FirstMission.a_iProgressValue);

        // The service knows this progress already, so there is nothing to send.
        Assert.False(FirstMission.a_bUpdate);
    }

    /// <summary>A hero can apply one ancient set at a time. The challenge is to get items of that set.</summary>
    [Fact]
    public void A_challenge_about_ancient_items_counts_found_and_upgraded_ones_of_the_applied_set()
    {
        GiveChallengeAboutAncientItems();
        var ancientRow = KQ_ItemData.a_vBookItemData[0];
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(ancientRow)!;
        int setOfItem = ancientRow.a_iSetGroup;
        int otherSet = setOfItem + 1;

        // With another set, the item does not count.
        ApplyAncientSet(otherSet);
        FindItem(item);
        UpgradeItem(item);
        Assert.Equal(0, FirstMission.a_iProgressValue);

        // With its own set, it counts once when it is found, and once when it is upgraded.
        ApplyAncientSet(setOfItem);
        FindItem(item);
        Assert.Equal(1, FirstMission.a_iProgressValue);
        UpgradeItem(item);
        Assert.Equal(2, FirstMission.a_iProgressValue);
    }

    [Fact]
    public void Mission_progress_made_during_an_update_survives_its_reply()
    {
        GiveMission(mon_kill, goal: 5, progress: 0);
        ReportValues(mon_kill, 2);

        // The game sends the first two kills. The service will accept them, and reply that the progress is 2.
        string acceptance = ListReply(0);
        string savedProgress = Reply("Result=0", "GUID=101, Progress=2");
        client.PlanReply(kq_mission_update, acceptance);
        client.PlanReply(kq_commit_update_mission, savedProgress);
        var update = client.StartCoroutine(client.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
        client.WaitFor(() => client.Calls.Any());

        // The player kills three more monsters before the reply arrives.
        ReportValues(mon_kill, 3);
        client.WaitForEndOf(update);

        Assert.Equal(2 + 3, FirstMission.a_iProgressValue);
        Assert.True(FirstMission.a_bComplete);

        // The next update will send the new progress.
        Assert.True(FirstMission.a_bUpdate);
    }

    /// <summary>Garbage would make the game stutter in a fight with many monsters.</summary>
    [Fact]
    public void Counting_a_kill_allocates_nothing()
    {
        GiveManyMissions();
        var manager = Missions;

        // The first kill is a warm-up.
        manager.AddMissionValue(mon_kill, 1);

        Assert.Equal(0, Garbage.BytesAllocatedBy(() => manager.AddMissionValue(mon_kill, 1)));
    }

    /// <summary>Daily missions end at midnight, so the game checks the date in each frame.</summary>
    [Fact]
    public void Checking_whether_missions_have_ended_allocates_nothing()
    {
        GiveManyMissions();

        Assert.Equal(0, client.BytesAllocatedInFrames());
    }

    /// <summary>Gives the account one mission that has already made progress.</summary>
    private void GiveMission(KQ_MissionConditionType condition, int goal, int progress)
    {
        client.GiveMissions((condition, goal));
        FirstMission.a_vProgressCondition!.a_iProgressValue = progress;
    }

    /// <summary>Gives the account as many missions as a real one has, with different conditions.</summary>
    private void GiveManyMissions()
    {
        const int missionCount = 600;
        const int conditionTypes = 30;
        var missions = Enumerable
            .Range(0, missionCount)
            .Select(number => ((KQ_MissionConditionType)(number % conditionTypes), Goal: 1_000_000));
        client.GiveMissions([.. missions]);
    }

    /// <summary>Loads the first mission of the account again.</summary>
    /// <param name="state">What the service knows about the mission.</param>
    private void ReloadMission(string state) => client.Account.LoadMISSIONs(Table($"Mission ID=1, GUID=101, {state}"));

    private void AddConditionToFirstMission(KQ_MissionConditionType condition, int goal)
    {
        FirstMission.a_vMissionData.a_vCondition.Add(CreateCondition(condition, goal));

        // Conditions are read when a mission is created, so create it again.
        client.Account.LoadMISSIONs(JsonNode.Array());
        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=101"));
    }

    private void GiveChallengeAboutAncientItems()
    {
        TestTables.ReplaceTable(KQ_ChartType.Mission, $"iID=1 btType={(int)KQ_MissionType.challenge}");
        var row = TestTables.Charts.GetData<KQ_MissionData>(KQ_ChartType.Mission, 1)!;
        row.a_vCondition.Add(CreateCondition(liberate_ancient_item_acquisition, goal: 9));
        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=1"));
    }

    private static KQ_MissionConditionData CreateCondition(KQ_MissionConditionType type, int goal) =>
        TestTables.CreateRow<KQ_MissionConditionData>($"btConditionType={(int)type} lGoalCount={goal}");

    private void ApplyAncientSet(int set)
    {
        var sets = client.Account.GetCharacterDB()!.a_dicAncientForce;
        sets.Clear();
        sets[set] = new KQ_AncientForce(set, bApplying: true);
    }

    /// <summary>Reports values of a condition, and lets the missions progress.</summary>
    private static void ReportValues(KQ_MissionConditionType condition, params int[] values)
    {
        foreach (int value in values)
            Missions.AddMissionValue(condition, value);
        Missions.ProgressMission();
    }

    private static void FindItem(KQ_GearItem item)
    {
        Missions.AddMissionValue(item);
        Missions.ProgressMission();
    }

    private static void UpgradeItem(KQ_GearItem item)
    {
        Missions.AddAdvancedItem(item);
        Missions.ProgressMission();
    }
}
