using Orvane.Game;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// Counting an event for 600 active missions, such as a killed monster. Counting and storing the progress must take
/// less than 0.1 ms.
/// </summary>
internal sealed class MissionCounts : Topic
{
    private const int MissionCount = 600;

    /// <summary>Creates the missions, and measures counting an event and storing the progress.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        var rows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission).ToList();
        var missions = KQ_MissionMGR.a_inst;
        var activeMissions = JsonNode.Array();
        for (int i = 0; i < MissionCount; i++)
        {
            var mission = JsonNode.Object();
            KQ_JSONCtrl.Set(mission, KQ_AccountCtrl.m_strMissionIDKEY, rows[i % rows.Count].a_iID);
            activeMissions.Add(mission);
        }

        missions.LoadMISSIONs(activeMissions);

        Measure("a kill reported", () => missions.AddMissionValue(KQ_MissionConditionType.mon_kill, 1));
        Measure("reported and committed", () =>
        {
            missions.AddMissionValue(KQ_MissionConditionType.adv_try, 1);
            missions.ProgressMission();
        });
    }
}
