using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays every adventure stage with a hero of its level, who gets no better gear before the next boss.
/// </summary>
public sealed class AdventureScenarios(ITestOutputHelper output)
{
    private const int StagesToABoss = 4;

    [Theory]
    [InlineData(10100, 0)]
    [InlineData(10500, 1)]
    [InlineData(10900, 2)]
    [InlineData(20100, 2)]
    [InlineData(20500, 0)]
    [InlineData(20900, 1)]
    public void Auto_play_clears_the_stages_up_to_the_next_boss(int first, byte slot)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 12 * (first / 10000 - 1) + first % 10000 / 100 + 1, slot: slot);
        for (int id = first; id < first + 100 * StagesToABoss; id += 100)
        {
            player.EnterStage(id).Fight(() => player.Stage.a_vGamePanel!.a_fTimer > 6);
            player.Picture($"{id}", 0);

            // The boss of the intro has a lesson instead of an entrance cutscene.
            if (id != KQ_TutorialMGR.IntroStageID && player.Stage.a_vStageDB!.a_vStageData!.a_vBossID[0] > 0)
                player.Fight(() => !player.Stage.CutscenePopupCheck()).Picture($"{id} boss", 2.2f);
            player.Fight();
            var (stage, hero) = (player.Stage, player.Stage.a_vMainChar!);
            output.WriteLine(
                $"{id}: {stage.a_vGamePanel!.a_fTimer:F0} s of {stage.a_vStageDB!.a_vStageData!.a_vTimeLimit[0]}, "
                    + $"level {hero.a_vUnitBaseDB!.a_iLevel}, life {100 * hero.a_iHP / hero.a_iMaxHP} %"
            );
            Assert.False(stage.a_vResultUI!.a_bDieUI, $"The hero fell in stage {id}");

            // The limits of the service must never reduce the earnings of an honest run.
            var run = hero.a_vCharacterDB!;
            var earned = (
                run.a_lEXP,
                player.Account.a_lGold + run.GetTotalStageGold() + run.a_lRewardGold,
                run.a_vITEMs.Count + run.a_vStageITEMs.Values.Sum(drops => drops.Count)
            );
            player.LeaveStage();
            Assert.Equal(earned, (run.a_lEXP, player.Account.a_lGold, run.a_vITEMs.Count));
            Assert.True(
                player.Account.GetCharacterDB()!.GetStageDB(id)!.a_iStarCnt > 0,
                $"Stage {id} does not count as cleared"
            );
        }

        // Select the next chapter, as the world map does when it opens.
        var record = player.Account.GetCharacterDB()!;
        var last = record.GetFinalClearStageDB()!.a_vStageData!;
        record.a_iChapterID = (last.a_vNext ?? last).a_iChapter;
        player.AssertInSync();
    }
}
