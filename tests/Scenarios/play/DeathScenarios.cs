using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class DeathScenarios
{
    [Theory]
    [InlineData(10200, "Give up?", "or you'll lose")]
    [InlineData(StageIds.DailyDungeon, "Give up?", "or you'll lose")]
    [InlineData(StageIds.TowerFloor, "Give up?", "or you'll lose")]
    [InlineData(StageIds.Raid, "Give up?", "must win before time runs out")]
    [InlineData(StageIds.Trial, "Leave this stage?", "you'll leave the battle")]
    [InlineData(StageIds.Battlefield, null, "You'll revive for free when time runs out")]
    public void Escape_takes_a_dead_hero_out_of_the_stage_but_never_at_the_first_press(
        int stageId,
        string? question,
        string outcome
    )
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Timetable = true });
        var type = scenario.InService(_ => StageRun.FindStageData(stageId)!.a_eType);
        if (type == KQ_StageType.battlefield)
            scenario.AdvanceTo(11, 10);

        var player = scenario.StartHero(level: 25);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        if (type is KQ_StageType.daily or KQ_StageType.kaya or KQ_StageType.raid)
        {
            var door = player.Ask(() => new SceneObject("door"));
            var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId });
            player.Enters(stageId, gate.LoadScene);
        }
        else
        {
            player.EnterStage(stageId);
        }

        player.WaitFor(() => player.CanTap("pause"));
        var (hero, odin, isShared) = (player.Stage.a_vMainChar!, player.Account.a_lOdin, player.Stage.a_bUseNET);
        if (isShared)
            player.Strike(hero);
        else
            hero.SetHP(0);

        // During the death animation the key does nothing, but in a shared fight the revive countdown already runs.
        player.WaitFor(hero.IsDead);
        player.Wait(0.3f);
        player.Back();
        string button = isShared ? "leave" : "giveUp";
        player.WaitFor(() => player.CanTap(button));
        Assert.True(player.Shows(outcome));
        if (isShared)
        {
            Assert.InRange(
                hero.a_fRemainRevivalTime,
                1,
                player.Stage.a_vStageDB!.a_vStageData!.a_fRevivalRemainSec - 0.9f
            );
        }
        Ask();
        player.Back();
        player.WaitFor(() => player.CanTap(button));
        Ask();
        if (question != null)
            player.TapButton(isShared ? "text_key_ui_result_leave" : "text_key_ui_result_give_up");
        if (!isShared)
        {
            player.WaitFor(() => player.CanTap("lobby"));
            player.Back();
        }

        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), Player.FramesToAScene);
        Assert.Equal(odin, player.Account.a_lOdin);

        void Ask()
        {
            player.Back();
            player.WaitForText(question ?? "Leaving in");
            player.Picture($"question_{type}", 0.3f);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_boss_that_dies_after_the_hero_still_counts_as_a_victory(bool hasGivenUp)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 25);
        player.EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("pause") && Enemies().Count > 0);
        var (stage, hero, bag) = (
            player.Stage,
            player.Stage.a_vMainChar!,
            player.Account.GetCharacterDB()!.a_vITEMs.Count
        );
        hero.AddDropITEM(stage.a_vStageDB!.a_vStageData!.a_vDropGroup);
        hero.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        if (hasGivenUp)
            player.Tap("giveUp");
        else
            player.WaitFor(() => stage.a_vResultUI!.GetLabels(KQ_ResultCtrl.eLabelGroups.death_counter)!.Text == "1");

        stage.Start(stage.ExitMission(null, null));
        bool hasFailed = hasGivenUp;
        player.WaitFor(() =>
        {
            hasFailed |= player.CanTap("lobby") && stage.a_vResultUI!.a_eResult == KQ_StageResult.Failed;
            return stage.a_vResultUI.OrNull()?.a_eResult < KQ_StageResult.Count;
        });
        player.Picture($"won_{hasGivenUp}", 2);
        Assert.False(hero.IsDie() || hero.IsDead());
        player.LeaveStage();

        Assert.Equal((hasGivenUp, bag + 1), (hasFailed, player.Account.GetCharacterDB()!.a_vITEMs.Count));

        List<KQ_UnitBase> Enemies() =>
            player.Stage.GetUnitList<KQ_UnitBase>(
                player.Stage.a_vMainChar,
                KQ_RelationType.enemy,
                bCheckSpawnGroup: true,
                bExceptRelationNone: true
            ) ?? [];
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.4f)]
    public void A_hero_who_dies_together_with_the_last_enemy_is_revived_for_the_victory(float before)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("pause"));
        var (stage, hero) = (player.Stage, player.Stage.a_vMainChar!);
        hero.SetHP(0);
        player.Wait(before);

        var exit = KQ_GameMGR
            .a_inst.GetRows<KQ_ActionData>(KQ_ChartType.Action)
            .First(row => row.a_eType == KQ_ActionType.exit);
        stage.Start(stage.ExitMission(new KQ_ActionExit(exit, null), null));
        player.WaitFor(() => player.CanTap("lobby"));

        player.Picture($"won_{before}", 2);
        Assert.False(hero.IsDie() || hero.IsDead());
    }

    [Theory]
    [InlineData("skills")]
    [InlineData("shop")]
    [InlineData("bag")]
    public void The_skills_shop_and_bag_lead_back_to_the_first_fight_after_it_was_lost(string door)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero();
        player.WaitFor(() => Scenes.Find<KQ_MessageCtrl>() != null, Player.FramesToAScene);
        for (; Scenes.Find<KQ_MessageCtrl>() != null; player.Wait(0.5f))
            player.Press(Key.Enter);
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitAndTap("giveUp");
        player.WaitAndTap(door);
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI) && !KQ_ResMGR.a_inst.a_bIsSwitching,
            Player.FramesToAScene
        );
        player.Idle();

        player.Back();

        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bTutorialSTAGE: true, a_bGameStarted: true },
            Player.FramesToAScene
        );
    }

    [Fact]
    public void The_camera_follows_a_dead_hero_who_is_still_moving()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 25);
        player.EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("pause"));
        var (hero, camera) = (player.Stage.a_vMainChar!, player.Stage.a_vCamera3D!.Owner);
        hero.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(1.5f);
        var view = camera.Position - hero.Owner.Position;
        hero.Owner.Position += Vector3.UnitX * 3;
        player.Wait(2);
        Assert.Equal(0, Vector3.Distance(view, camera.Position - hero.Owner.Position), 0.1f);
    }
}
