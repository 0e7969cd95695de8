using Orvane.Game;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>Counting towards missions. Budget: 0.1 ms for a report and its commit over 600 of them.</summary>
internal sealed class MissionCounts : Topic
{
    public override void Run()
    {
        using var client = new TestClient();
        using var folder = new TempFolder();
        client.UseDevice(folder.Path, Repository.BuiltContent);
        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));
        var rows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission).ToList();
        var missions = KQ_MissionMGR.a_inst;
        missions.LoadMISSIONs(
            JsonNode.Array(
                Enumerable
                    .Range(0, 600)
                    .Select(place =>
                    {
                        var row = JsonNode.Object();
                        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strMissionIDKEY, rows[place % rows.Count].a_iID);
                        return row;
                    })
            )
        );

        Measure("a kill reported", () => missions.AddMissionValue(KQ_MissionConditionType.mon_kill, 1));
        Measure("reported and committed", () =>
        {
            missions.AddMissionValue(KQ_MissionConditionType.adv_try, 1);
            missions.ProgressMission();
        });
    }
}
