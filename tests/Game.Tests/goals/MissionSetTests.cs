using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests which missions an account gets. Daily, weekly and monthly missions are drawn from the mission table. Each test
/// defines the rows of that table.
/// </summary>
public sealed class MissionSetTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>The missions of the account, by their ID in the mission table.</summary>
    private static IEnumerable<int> MissionIds => Missions.Missions.Select(mission => mission.a_vMissionData.a_iID);

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_daily_set_begins_with_the_mission_that_counts_the_others_and_one_adventure_mission()
    {
        const int Ordinary = 1;
        const int Adventure = 2;
        const int CountsOthers = 3;
        DefineMissions(
            new Row(Ordinary),
            new Row(Adventure) { IsAdventure = true },
            new Row(CountsOthers) { Condition = dailymission_complete }
        );

        Missions.ResetMission(daily);

        Assert.Equal([CountsOthers, Adventure, Ordinary], MissionIds);
    }

    /// <summary>
    /// Each daily set contains one adventure mission, which is drawn at random. The draw leaves out the last one of
    /// the table, which is only a reserve.
    /// </summary>
    [Fact]
    public void The_last_adventure_mission_of_the_table_is_never_drawn_if_there_are_others()
    {
        const int Adventure = 1;
        const int LastAdventure = 2;
        DefineMissions(new Row(Adventure) { IsAdventure = true }, new Row(LastAdventure) { IsAdventure = true });

        Missions.ResetMission(daily);

        Assert.Equal([Adventure], MissionIds);
    }

    /// <summary>The higher the rate of a mission, the more likely it is drawn. Decimals are ignored.</summary>
    [Fact]
    public void Missions_with_a_rate_below_1_are_never_drawn()
    {
        const int Ordinary = 1;
        const int WithLowRate = 2;
        DefineMissions(new Row(Ordinary), new Row(WithLowRate) { Rate = 0.9f });

        Missions.ResetMission(daily);

        Assert.Equal([Ordinary], MissionIds);
    }

    [Fact]
    public void Daily_missions_can_be_about_uncleared_stages_only_before_chapter_4()
    {
        const int AboutEarlyStage = 1;
        const int AboutLateStage = 2;

        // The ID of a stage begins with its chapter, and 40100 is the first stage of chapter 4.
        DefineMissions(new Row(AboutEarlyStage) { StageId = 40099 }, new Row(AboutLateStage) { StageId = 40100 });

        // The hero has not cleared any stage.
        Missions.ResetMission(daily);

        Assert.Equal([AboutEarlyStage], MissionIds);
    }

    /// <summary>A week is long enough to reach a new stage, but not to win where the hero keeps losing.</summary>
    [Theory]
    [InlineData(weekly)]
    [InlineData(monthly)]
    public void Weekly_and_monthly_missions_can_be_about_new_stages_but_not_about_lost_ones(KQ_MissionType type)
    {
        const int AboutNewStage = 1;
        const int AboutLostStage = 2;
        const int LostStage = 10600;
        TestTables.ReplaceTable(KQ_ChartType.Stage, $"iID={LostStage}");
        client.Account.GetCharacterDB()!.GetStageDB(LostStage)!.a_eResult = KQ_StageResult.Failed;
        DefineMissions(
            new Row(AboutNewStage, type) { StageId = 11200 },
            new Row(AboutLostStage, type) { StageId = LostStage }
        );

        Missions.ResetMission(type);

        Assert.Equal([AboutNewStage], MissionIds);
    }

    [Fact]
    public void New_daily_missions_are_numbered_from_101_and_belong_to_the_current_day()
    {
        DefineMissions(new Row(1), new Row(2), new Row(3));
        client.Account.SetServerDateNow(new DateTime(2030, 1, 1, 12, 0, 0));

        Missions.ResetMission(daily);

        Assert.Equal([101, 102, 103], Missions.Missions.Select(mission => mission.a_lGUID));
        long startOfDay = new DateTime(2030, 1, 1).Ticks;
        Assert.All(Missions.Missions, mission => Assert.Equal(startOfDay, mission.a_lCreateTick));
    }

    [Fact]
    public void An_account_gets_the_types_of_missions_that_it_lacks_and_keeps_the_others()
    {
        const int Daily = 1;
        const int Weekly = 2;
        DefineMissions(new Row(Daily), new Row(Weekly, weekly));

        // The account only has a daily mission.
        client.Account.LoadMISSIONs(Table($"Mission ID={Daily}, GUID=101, Progress=4"));

        CreateMissingMissions();

        // A new daily mission would have no progress.
        Assert.Equal([Daily, Weekly], MissionIds);
        Assert.Equal(4, Assert.Single(Missions.GetMissionBase(daily)).a_iProgressValue);
    }

    [Fact]
    public void A_weekly_set_has_five_missions_that_are_numbered_from_201()
    {
        var eightRows = Enumerable.Range(1, 8).Select(id => new Row(id, weekly));
        DefineMissions([.. eightRows]);

        CreateMissingMissions();

        Assert.Equal([201, 202, 203, 204, 205], Missions.Missions.Select(mission => mission.a_lGUID));
    }

    /// <summary>The calendar rewards players for each day on which they play. The first day is today.</summary>
    [Fact]
    public void Only_the_first_day_of_a_new_attendance_calendar_is_complete_at_once()
    {
        const int FirstDay = 50001;
        const int SecondDay = 50002;
        DefineMissions(new Row(FirstDay, attend), new Row(SecondDay, attend));

        CreateMissingMissions();

        var calendar = Missions.GetMissionBase(attend);
        Assert.Equal([FirstDay, SecondDay], calendar.Select(day => day.a_lGUID));
        Assert.Equal([true, false], calendar.Select(day => day.a_bComplete));
    }

    [Fact]
    public void New_missions_are_sent_to_the_service_only_once()
    {
        DefineMissions(new Row(1), new Row(2));

        // The account has no missions yet, so it gets new ones.
        CreateMissingMissions();

        // Now no missions are missing, so there is nothing to send.
        CreateMissingMissions();

        // One update consists of these three calls.
        Assert.Equal(["kq_begin_update", "kq_mission_update", "kq_commit_update_mission"], client.Calls);
    }

    private void CreateMissingMissions()
    {
        // The service confirms the new missions. The second reply must name at least one.
        client.PlanReply(kq_mission_update, ListReply(0));
        client.PlanReply(kq_commit_update_mission, Reply("Result=0", "GUID=201"));
        client.Run(Missions.CreateArchive());
    }

    /// <summary>Replaces all rows of the mission table.</summary>
    private static void DefineMissions(params Row[] rows)
    {
        TestTables.ReplaceTable(KQ_ChartType.Mission, [.. rows.Select(row => row.ToText())]);
        foreach (var row in rows)
        {
            var mission = TestTables.Charts.GetData<KQ_MissionData>(KQ_ChartType.Mission, row.Id)!;
            mission.a_vCondition.Add(
                TestTables.CreateRow<KQ_MissionConditionData>($"btConditionType={(int)row.Condition} lGoalCount=10")
            );
        }
    }

    /// <summary>A row of the mission table. By default, this is a daily mission that can always be drawn.</summary>
    private sealed record Row(int Id, KQ_MissionType Type = daily)
    {
        private const byte AdventureType = 0;
        private const byte OtherType = 255;

        /// <summary>How likely the mission is drawn.</summary>
        public float Rate { get; init; } = 5;

        /// <summary>The stage that the mission is about, or 0.</summary>
        public int StageId { get; init; }

        public bool IsAdventure { get; init; }

        /// <summary>What the player has to do.</summary>
        public KQ_MissionConditionType Condition { get; init; } = earn_gold;

        public string ToText() =>
            $"iID={Id} btType={(int)Type} fRate={Rate} iStageID={StageId} "
            + $"btStageType={(IsAdventure ? AdventureType : OtherType)}";
    }
}
