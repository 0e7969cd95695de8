using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>What happens when the hero dies in a stage.</summary>
public sealed class DeathScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// After a death, the player has some seconds to revive the hero. In a raid, the rest of the party can still win.
    /// </summary>
    [Theory]
    [InlineData(StageIds.Adventure, "or you'll lose")]
    [InlineData(StageIds.DailyDungeon, "or you'll lose")]
    [InlineData(StageIds.TowerFloor, "or you'll lose")]
    [InlineData(StageIds.Raid, "Your party must win before time runs out")]
    public void Escape_does_nothing_after_a_death_but_the_player_can_give_up(int stageId, string warning)
    {
        var player = StartFight(stageId);
        long oldOdin = player.Account.a_lOdin;
        player.Die();
        PressEscapeAfterDeath(player, stillOpens: "giveUp");
        Assert.True(player.Shows(warning));

        player.Tap("giveUp");
        player.WaitAndTap("lobby");
        player.WaitUntilOutOfStage();

        // No press has paid odin to revive the hero.
        Assert.Equal(oldOdin, player.Account.a_lOdin);
    }

    /// <summary>In a trial, a dead hero revives for free after a countdown. The player can also leave.</summary>
    [Fact]
    public void The_player_can_take_a_dead_hero_out_of_a_trial()
    {
        var player = StartFight(StageIds.Trial);
        long oldOdin = player.Account.a_lOdin;
        player.DieInRoom();
        PressEscapeAfterDeath(player, stillOpens: "leave");
        Assert.True(player.Shows("you'll leave the battle"));
        AssertRevivalCountdownIsRunning(player);

        player.Tap("leave");
        player.WaitUntilOutOfStage();

        Assert.Equal(oldOdin, player.Account.a_lOdin);
    }

    /// <summary>A dead hero revives for free after a countdown. The player can also leave, after another one.</summary>
    [Fact]
    public void Escape_stops_the_countdown_that_takes_a_dead_hero_out_of_a_battlefield()
    {
        const string CountdownToLeave = "Leaving in";
        var player = StartFight(StageIds.Battlefield);
        long oldOdin = player.Account.a_lOdin;
        player.DieInRoom();
        PressEscapeAfterDeath(player, stillOpens: "leave");
        Assert.True(player.Shows("You'll revive for free when time runs out"));
        AssertRevivalCountdownIsRunning(player);

        player.Tap("leave");
        player.WaitForText(CountdownToLeave);
        player.PressEscape();
        player.WaitFor(() => player.CanTap("leave"));

        // Start it again, and wait until it ends.
        player.Tap("leave");
        player.WaitForText(CountdownToLeave);
        player.WaitUntilOutOfStage();

        Assert.Equal(oldOdin, player.Account.a_lOdin);
    }

    /// <summary>
    /// After the hero's death, the player has some seconds to revive the hero. Meanwhile, the last enemy can still die
    /// of poison, or by the hit of a companion.
    /// </summary>
    [Fact]
    public void The_stage_is_won_if_the_last_enemy_dies_just_before_the_time_to_revive_the_hero_ends()
    {
        var player = StartFightWithDrop(out int itemCountWithDrop);
        player.Die();
        player.WaitFor(() => player.CanTap("giveUp"));

        // The last enemy dies in the last second of the countdown.
        player.WaitFor(() => player.TextOf("deathCounter") == "1");
        player.WinStage();

        // The player sees the victory, and at no time a defeat.
        player.WaitFor(() =>
        {
            Assert.False(HasLostStage(player));
            return player.HasWonStage;
        });
        AssertHeroKeepsItems(player, itemCountWithDrop);
    }

    [Fact]
    public void The_stage_is_won_if_the_last_enemy_dies_just_after_the_player_has_given_up()
    {
        var player = StartFightWithDrop(out int itemCountWithDrop);
        player.Die();
        player.WaitAndTap("giveUp");

        // The last enemy dies before the player sees the defeat.
        player.WinStage();

        player.WaitFor(() => player.HasWonStage);
        AssertHeroKeepsItems(player, itemCountWithDrop);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.4f)]
    public void A_hero_who_dies_together_with_the_last_enemy_has_won(float secondsBeforeEnemy)
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure).WaitForFight();

        // The hero dies at the same time as the last enemy, or a moment before.
        player.Die();
        player.Wait(secondsBeforeEnemy);
        WinStageWithCutscene(player);

        player.WaitFor(() => player.CanTap("lobby"));
        player.Picture($"won_{secondsBeforeEnemy}", afterSeconds: 2);
        Assert.True(player.HasWonStage);
    }

    [Theory]
    [InlineData("skills")]
    [InlineData("shop")]
    [InlineData("bag")]
    public void After_a_defeat_in_the_first_fight_the_skills_the_shop_and_the_bag_lead_back_to_it(string button)
    {
        var player = scenario.StartHero();
        CloseTutorialMessages(player);
        player.Die();
        player.WaitAndTap("giveUp");

        // The result window suggests what the player can do before the next attempt.
        player.WaitAndTap(button);
        player.WaitUntilOutOfStage().WaitUntilIdle();

        // Escape leads back to the fight, and not to the town.
        player.PressEscape();

        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bTutorialSTAGE: true, a_bGameStarted: true },
            Player.FramesToAScene
        );
    }

    [Fact]
    public void The_camera_follows_a_dead_hero_who_is_still_moving()
    {
        var player = scenario.StartHero(level: 25).EnterStage(StageIds.Adventure).WaitForFight();
        var hero = player.HeroInStage.Owner;
        var camera = player.Stage.a_vCamera3D!.Owner;
        player.Die();
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(1.5f);
        var oldOffset = camera.Position - hero.Position;

        // A push moves the body by 3 metres.
        hero.Position += Vector3.UnitX * 3;
        player.Wait(2);

        // The camera has moved just as far.
        var newOffset = camera.Position - hero.Position;
        Assert.Equal(0, Vector3.Distance(oldOffset, newOffset), tolerance: 0.1f);
    }

    /// <summary>Starts a fight in which the hero of level 25 stands still.</summary>
    private Player StartFight(int stageId)
    {
        // The battlefield is open only at certain hours.
        if (stageId == StageIds.Battlefield)
            scenario.AdvanceClockTo(hour: 11, minute: 10);

        var player = scenario.StartHero(level: 25).StopAutoPlay();

        // These would cost a key.
        bool isDungeon = stageId is StageIds.DailyDungeon or StageIds.TowerFloor or StageIds.Raid;
        if (isDungeon)
            player.EnterStageForFree(stageId);
        else
            player.EnterStage(stageId);

        return player.WaitForFight();
    }

    private static bool HasLostStage(Player player) =>
        player.CanTap("lobby") && player.Stage.a_vResultUI!.a_eResult == KQ_StageResult.Failed;

    /// <summary>Ends the fight as the level's script does, which also plays the cutscene of the victory.</summary>
    private static void WinStageWithCutscene(Player player)
    {
        var rows = KQ_GameMGR.a_inst.GetRows<KQ_ActionData>(KQ_ChartType.Action);
        var exit = new KQ_ActionExit(rows.First(row => row.a_eType == KQ_ActionType.exit), vCtrl: null);
        player.Stage.Start(player.Stage.ExitMission(exit, vHost: null));
    }

    /// <summary>Presses Escape before and after the window of the death opens. The window must stay open.</summary>
    /// <param name="stillOpens">A button of that window.</param>
    private static void PressEscapeAfterDeath(Player player, string stillOpens)
    {
        player.WaitFor(player.HeroInStage.IsDead);
        player.Wait(0.3f);
        player.PressEscape();
        player.WaitFor(() => player.CanTap(stillOpens));

        player.Wait(0.5f);
        player.PressEscape();
        player.Wait(0.5f);
        Assert.True(player.CanTap(stillOpens));
    }

    /// <summary>Checks that the countdown to the free revival has begun with the death, not with the window.</summary>
    private static void AssertRevivalCountdownIsRunning(Player player)
    {
        float fullTime = player.Stage.a_vStageDB!.a_vStageData!.a_fRevivalRemainSec;
        Assert.InRange(player.HeroInStage.a_fRemainRevivalTime, 1, fullTime - 0.9f);
    }

    /// <summary>Starts a fight in which the hero has already found an item.</summary>
    private Player StartFightWithDrop(out int itemCountWithDrop)
    {
        var player = scenario.StartHero(level: 25).EnterStage(StageIds.Adventure).WaitForFight();
        player.WaitFor(() => player.Stage.a_dicUNIT.Values.Any(unit => unit is KQ_MonsterCtrl));
        itemCountWithDrop = player.HeroRecord.a_vITEMs.Count + 1;
        player.HeroInStage.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup);
        return player;
    }

    private static void AssertHeroKeepsItems(Player player, int itemCount)
    {
        player.Picture("won", afterSeconds: 2);
        player.LeaveStage();
        Assert.Equal(itemCount, player.HeroRecord.a_vITEMs.Count);
    }

    private static void CloseTutorialMessages(Player player)
    {
        player.WaitFor(() => Scenes.Find<KQ_MessageCtrl>() != null, Player.FramesToAScene);
        while (Scenes.Find<KQ_MessageCtrl>() != null)
        {
            player.Press(Key.Enter);
            player.Wait(0.5f);
        }
    }
}
