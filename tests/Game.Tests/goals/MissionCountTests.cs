using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game.Tests;

public sealed class MissionCountTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(mon_kill, 10, 8, new[] { 3, 3 }, 10)]
    [InlineData(arena_winstreak, 3, 2, new[] { 2 }, 2)]
    [InlineData(arena_winstreak, 3, 2, new[] { 3 }, 3)]
    [InlineData(arena_winstreak, 5, 0, new[] { 7 }, 1)]
    [InlineData(kaya_floor, 20, 12, new[] { 10 }, 12)]
    [InlineData(kaya_floor, 20, 12, new[] { 15 }, 15)]
    [InlineData(challenge_complete, 4, 0, new[] { 3, 5 }, 0)]
    [InlineData(char_levelup, 30, 25, new[] { 27, 28, 20 }, 28)]
    [InlineData(earn_gold, int.MaxValue, int.MaxValue - 1, new[] { 5 }, int.MaxValue)]
    public void Mission_conditions_add_up_replace_or_keep_the_best_value_depending_on_their_type(
        KQ_MissionConditionType type,
        int goal,
        int before,
        int[] reports,
        int after
    )
    {
        client.GiveMissions((type, goal));
        var mission = Missions.Missions[0];
        mission.a_vProgressCondition!.a_iProgressValue = before;
        foreach (int value in reports)
        {
            if (type == char_levelup)
                Missions.AddMissionValue(new Report { [type] = value });
            else
                Missions.AddMissionValue(type, value);
        }

        Missions.ProgressMission();

        Assert.Equal((after, after == goal), (mission.a_iProgressValue, mission.a_bComplete));
    }

    [Theory]
    [InlineData(2, 0)]
    [InlineData(3, 1)]
    [InlineData(5, 1)]
    [InlineData(6, 0)]
    public void A_two_digit_grade_goal_means_a_range_of_item_grades(int grade, int counted)
    {
        client.GiveMissions((earn_gear, 5));
        Missions
            .Missions[0]
            .a_vMissionData.a_vCondition.Add(
                TestTables.Make<KQ_MissionConditionData>($"btConditionType={(int)condition_itemgrade} lGoalCount=35")
            );
        client.Account.LoadMISSIONs(JsonNode.Array());
        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=101; Mission ID=77, GUID=102"));

        Missions.AddMissionValue(earn_gear, 1);
        Missions.AddMissionValue(new Report { [earn_gear] = 1, [condition_itemgrade] = grade });
        Missions.ProgressMission();

        Assert.Equal(counted, Assert.Single(Missions.Missions).a_iProgressValue);
    }

    [Fact]
    public void Mission_progress_survives_a_reload_of_the_account()
    {
        client.GiveMissions((earn_gold, 9));
        var mission = Missions.Missions[0];
        Missions.AddMissionValue(earn_gold, 3);
        Missions.ProgressMission();
        Missions.AddMissionValue(earn_gold, 2);

        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=101, Progress=1"));
        Assert.Same(mission, Missions.GetMission(101));
        Assert.Equal((3, true), (mission.a_iProgressValue, mission.a_bUpdate));
        Missions.ProgressMission();
        Assert.Equal(5, mission.a_iProgressValue);

        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=101, Progress=1, CreateTick=7"));
        Assert.Equal((1, false), (mission.a_iProgressValue, mission.a_bUpdate));
    }

    [Fact]
    public void Only_pieces_of_the_applied_ancient_set_count_whether_found_or_upgraded()
    {
        TestTables.Fill(KQ_ChartType.Mission, "iID=1 btType=5");
        TestTables
            .Charts.GetData<KQ_MissionData>(KQ_ChartType.Mission, 1)!
            .a_vCondition.Add(
                TestTables.Make<KQ_MissionConditionData>(
                    $"btConditionType={(int)liberate_ancient_item_acquisition} lGoalCount=9"
                )
            );
        client.Account.LoadMISSIONs(Table("Mission ID=1, GUID=1"));
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;
        int set = item.a_vItemData!.a_iSetGroup;
        foreach (int applied in (int[])[set + 1, set])
        {
            client.Account.GetCharacterDB()!.a_dicAncientForce.Clear();
            client.Account.GetCharacterDB()!.a_dicAncientForce[applied] = new(applied, bApplying: true);
            Missions.AddMissionValue(item);
            Missions.AddAdvancedItem(item);
        }

        Missions.ProgressMission();

        Assert.Equal(2, Missions.Missions[0].a_iProgressValue);
    }

    [Fact]
    public void Mission_progress_made_during_an_update_survives_its_reply()
    {
        client.GiveMissions((mon_kill, 5));
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=101, Progress=2"));
        Kill(2);
        var update = client.Begin(client.Account.DoAPI_MISSIONS_UPDATE(null));
        client.WaitFor(() => client.Calls.Any());
        Kill(3);

        client.Finish(update);

        Assert.True(Missions.Missions[0] is { a_iProgressValue: 5, a_bComplete: true, a_bUpdate: true });

        static void Kill(int count)
        {
            Missions.AddMissionValue(mon_kill, count);
            Missions.ProgressMission();
        }
    }

    [Fact]
    public void Counting_kills_and_checking_the_date_allocates_nothing()
    {
        client.GiveMissions([
            .. Enumerable.Range(0, 600).Select(place => ((KQ_MissionConditionType)(place % 30), 1_000_000)),
        ]);
        Assert.Equal(0, client.BytesOfFrames());

        var missions = Missions;
        missions.AddMissionValue(mon_kill, 1);
        Assert.Equal(0, Garbage.Of(() => missions.AddMissionValue(mon_kill, 1)));
    }
}
