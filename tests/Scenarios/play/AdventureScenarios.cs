using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays every adventure stage with a hero of its level, who gets no better gear before the next boss.
/// </summary>
public sealed class AdventureScenarios(ITestOutputHelper output)
{
    /// <summary>Each case plays four stages, of which the last has a boss, with a hero of the usual level.</summary>
    [Theory]
    [InlineData(10100, 0, 2)]
    [InlineData(10500, 1, 6)]
    [InlineData(10900, 2, 10)]
    [InlineData(20100, 2, 14)]
    [InlineData(20500, 0, 18)]
    [InlineData(20900, 1, 22)]
    public void Automatic_play_wins_each_stage_up_to_the_next_boss_and_gets_all_rewards(
        int firstStage,
        byte heroClass,
        int level
    )
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: level, slot: heroClass);
        foreach (int stage in GetStagesUpToBoss(firstStage))
        {
            FightInStage(player, stage);
            Assert.False(player.Stage.a_vResultUI!.a_bDieUI, $"The hero has died in stage {stage}");
            LeaveWithAllRewards(player);
            Assert.True(player.HeroRecord.GetStageDB(stage)!.a_iStarCnt > 0, $"Stage {stage} is not cleared");
        }

        player.AssertSameDataAsService();
    }

    /// <summary>
    /// Returns the stage and the three after it, of which the last has a boss. Their numbers differ by 100.
    /// </summary>
    private static IEnumerable<int> GetStagesUpToBoss(int firstStage) =>
        Enumerable.Range(0, 4).Select(index => firstStage + 100 * index);

    /// <summary>Enters the stage, and fights with automatic play until the result window opens.</summary>
    private void FightInStage(Player player, int stage)
    {
        player.EnterStage(stage);
        TakePicturesOfFight(player, stage);
        player.Fight();
        Report(player, stage);
    }

    /// <summary>
    /// Leaves the stage, and checks that the player keeps all that was earned there. The service limits what a run can
    /// earn, but this must never affect an honest run.
    /// </summary>
    private static void LeaveWithAllRewards(Player player)
    {
        var hero = player.HeroRecord;
        long earnedGold = hero.GetTotalStageGold() + hero.a_lRewardGold;
        long expectedGold = player.Account.a_lGold + earnedGold;
        long expectedExperience = hero.a_lEXP;
        int expectedItems = hero.a_vITEMs.Count + hero.a_vStageITEMs.Values.Sum(drops => drops.Count);

        player.LeaveStage();

        Assert.Equal(expectedGold, player.Account.a_lGold);
        Assert.Equal(expectedExperience, hero.a_lEXP);
        Assert.Equal(expectedItems, hero.a_vITEMs.Count);
    }

    private static void TakePicturesOfFight(Player player, int stage)
    {
        player.Fight(until: () => player.Stage.a_vGamePanel!.a_fTimer > 6);
        player.Picture($"{stage}", afterSeconds: 0);

        // The boss of the intro has a tutorial instead of an entrance.
        bool hasEntrance =
            stage != KQ_TutorialMGR.IntroStageID && player.Stage.a_vStageDB!.a_vStageData!.a_vBossID[0] > 0;
        if (hasEntrance)
            player.Fight(until: () => !player.Stage.CutscenePopupCheck()).Picture($"{stage} boss", afterSeconds: 2.2f);
    }

    private void Report(Player player, int stage)
    {
        var hero = player.HeroInStage;
        float seconds = player.Stage.a_vGamePanel!.a_fTimer;
        output.WriteLine(
            $"{stage}: {seconds:F0} s of {player.Stage.a_vStageDB!.a_vStageData!.a_vTimeLimit[0]}, "
                + $"level {hero.a_vUnitBaseDB!.a_iLevel}, health {100 * hero.a_iHP / hero.a_iMaxHP} %"
        );
    }
}
