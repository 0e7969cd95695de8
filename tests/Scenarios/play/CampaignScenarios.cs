using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>The stages that are made from the plan: every route, every pattern, champions and bosses.</summary>
public sealed class CampaignScenarios(ITestOutputHelper output)
{
    [Theory]
    [InlineData(0, 30100, 30200, 30900, 31000)]
    [InlineData(1, 40100, 40200, 40500, 40800)]
    [InlineData(2, 40600, 40700, 50500, 51200)]
    public void Automatic_play_follows_the_way_to_its_end(byte slot, params int[] stages)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 70, slot: slot);
        foreach (int id in stages)
        {
            bool Shows(string name) => player.Stage.a_dicUNIT.Values.Any(unit => unit.Owner.Name == name);
            player.EnterStage(id).Fight(() => player.Stage.a_vGamePanel!.a_fTimer > 2.5f).Picture($"{id} 1", 0);
            var row = player.Stage.a_vStageDB!.a_vStageData!;
            if (Shows("gate"))
            {
                player.Fight(() => Shows("mark")).Picture($"{id} 2", 1.4f);
                player.Fight(() => !Shows("mark")).Picture($"{id} 3", 2);
            }

            if (row.a_vBossID[0] > 0)
                player.Fight(() => !player.Stage.CutscenePopupCheck()).Picture($"{id} 4", 2.2f);
            player.Fight(seconds: 120);
            output.WriteLine($"{id} {row.a_strScenePath}: {player.Stage.a_vGamePanel!.a_fTimer:F0} s of {row.a_vTimeLimit[0]}");
            Assert.False(player.Stage.a_vResultUI!.a_bDieUI || Shows("gate") || Shows("mark"), $"Stage {id} was not played to its end");
            player.LeaveStage();
        }
    }
}
