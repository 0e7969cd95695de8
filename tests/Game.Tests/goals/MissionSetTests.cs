using static Orvane.Game.KQ_MissionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class MissionSetTests : IDisposable
{
    // The test login returns Tuesday, 1 January 2030, as the current date.
    private static readonly long Today = new DateTime(2030, 1, 1).Ticks;

    private readonly AccountClient client = new();

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Daily_missions_include_a_counter_one_adventure_and_only_reachable_stages()
    {
        Fill(
            "iID=1 fRate=5",
            "iID=2 btStageType=0",
            "iID=3 btStageType=0",
            "iID=4 fRate=5 iStageID=40100",
            "iID=5 fRate=0.9",
            "iID=6",
            "iID=7 fRate=5 iStageID=40099"
        );
        RowOf(6).a_vCondition[0] = Condition(KQ_MissionConditionType.dailymission_complete);

        Missions.ResetMission(daily);

        Assert.Equal(
            [(6, 101L), (2, 102), (1, 103), (7, 104)],
            Missions.Missions.Select(mission => (mission.a_vMissionData.a_iID, mission.a_lGUID))
        );
        Assert.All(Missions.Missions, mission => Assert.Equal(Today, mission.a_lCreateTick));
    }

    [Theory]
    [InlineData(weekly)]
    [InlineData(monthly)]
    public void Weekly_and_monthly_missions_never_need_a_mode_the_hero_has_not_unlocked(KQ_MissionType type)
    {
        Fill($"iID=1 btType={(int)type} fRate=5", $"iID=2 btType={(int)type} fRate=5 iStageID=10600");

        Missions.ResetMission(type);

        Assert.Equal(1, Assert.Single(Missions.Missions).a_vMissionData.a_iID);
    }

    [Fact]
    public void Missing_mission_lists_are_created_and_sent_only_once()
    {
        Fill([
            .. Enumerable.Range(1, 8).Select(id => $"iID={id} btType=1 fRate=1"),
            "iID=9",
            "iID=50001 btType=6",
            "iID=50002 btType=6",
        ]);
        client.Account.LoadMISSIONs(Table("Mission ID=9, GUID=101, Progress=4"));
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=201"));

        client.Run(Missions.CreateArchive());
        client.Run(Missions.CreateArchive());

        Assert.Equal(
            [101, 201, 202, 203, 204, 205, 50001, 50002],
            Missions.Missions.Select(mission => mission.a_lGUID)
        );
        Assert.Equal(4, Missions.GetMission(101)!.a_iProgressValue);
        Assert.Equal(50001, Assert.Single(Missions.Missions, mission => mission.a_bComplete).a_lGUID);
        Assert.Equal(["kq_begin_update", "kq_mission_update", "kq_commit_update_mission"], client.Calls);
    }

    private static KQ_MissionData RowOf(int id) => TestTables.Charts.GetData<KQ_MissionData>(KQ_ChartType.Mission, id)!;

    private static KQ_MissionConditionData Condition(KQ_MissionConditionType type) =>
        TestTables.Make<KQ_MissionConditionData>($"btConditionType={(int)type} lGoalCount=10");

    private static void Fill(params string[] rows)
    {
        TestTables.Fill(KQ_ChartType.Mission, rows);
        foreach (var row in TestTables.Charts.GetRows<KQ_MissionData>(KQ_ChartType.Mission))
            row.a_vCondition.Add(Condition(KQ_MissionConditionType.earn_gold));
    }
}
