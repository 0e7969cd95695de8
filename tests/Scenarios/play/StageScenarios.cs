namespace Orvane.Scenarios;

public sealed class StageScenarios : IDisposable
{
    private const int BossStage = 10400;
    private const int Boss = 10301;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_first_stage_teaches_the_controls_cannot_be_left_and_can_be_won_by_hand()
    {
        var player = scenario.StartHero();
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        player.Picture("lesson");
        player.Press(Key.W);
        player.WaitFor(() => player.CanTap("pause"));
        player.Press(Key.Enter);
        Assert.False(Scenes.Find<KQ_ChatCtrl>().Exists());
        player.WaitAndTap("pause");
        player.WaitForText(Localization.Get("text_key_cannot_cancel_tutorial"));
        Assert.Null(player.Find("autoOff"));
        Assert.True(player.Account.a_iHPPotion > 0);

        player.Feed.KeyDown(Key.J);
        for (int beat = 0; beat < 400 && !player.Stage.a_vResultUI.Exists(); beat++)
        {
            player.Press(player.CanTap("next") ? Key.Enter : Key.J);
            player.Step(8, Player.FightFrame);
        }

        var hero = player.Account.GetCharacterDB()!;
        Assert.False(player.Stage.a_vResultUI!.a_bDieUI);
        Assert.Equal(10 * 30 + 200, hero.a_lStageGold);
        player.Picture("won", 3);
    }

    [Fact]
    public void A_boss_has_an_entrance_that_stops_the_timer_and_calls_for_help_at_half_health()
    {
        var player = scenario.StartHero(level: 4);
        player.EnterStage(BossStage).Fight(() => !player.Stage.CutscenePopupCheck());
        var (stage, panel) = (player.Stage, player.Stage.a_vGamePanel!);
        var boss = stage.FindUnit<KQ_MonsterCtrl>(Boss)!;
        player.Step();
        float time = panel.a_fTimer;
        player.Picture("entrance", 2.2f);
        Assert.False(stage.a_vCamera3D!.Enabled);
        Assert.True(player.Shows(Localization.Get("text_key_monster_chief")));
        Assert.Equal(
            (time, null, KQ_AnimatableUnit.m_iAnimEmote),
            (panel.a_fTimer, player.Find("skip"), boss.a_iActiveAnimState)
        );

        player.Fight(() => boss.a_iHP < boss.a_iMaxHP * 0.7);
        player.Picture("boss", 0);
        Assert.Equal((0, true), (boss.a_vUnitBaseDB!.a_iAI, boss.a_vGaugeHP!.Owner.ActiveInTree));
        player.Fight(() => boss.a_iHP < boss.a_iMaxHP / 2).Step(2);
        Assert.Equal((1, true), (boss.a_vUnitBaseDB.a_iAI, stage.ExistsAliveUnit(4)));

        player.Fight(() => stage.a_vMainChar!.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimEmote);
        player.Picture("victory");
        player.Fight().Picture("result", 3);
        Assert.Single(stage.a_dicUNIT);

        player.LeaveStage().EnterStage(BossStage).Fight(() => player.Find("skip") != null).Step();
        player.Back();
        player.WaitFor(() => player.CanTap("pause") && player.Stage.CutscenePopupCheck(), frames: 5);
        Assert.True(player.Stage.a_vCamera3D!.Enabled);
    }

    [Fact]
    public void A_boss_entrance_is_shown_even_during_a_skill_cutscene()
    {
        var player = scenario.StartHero(level: 4).EnterStage(BossStage);
        var (stage, leap) = (player.Stage, KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/Cutscene/ancient_burster"));
        player.Fight(() =>
        {
            if (stage.a_vMainChar!.a_vCutsceneCtrl is { a_bPlaying: false } scene)
                scene.ExecCutscene(leap);
            return !stage.CutscenePopupCheck();
        });

        player.Step(2);
        Assert.False(stage.a_vCamera3D!.Enabled);
        player.WaitFor(() => stage.CutscenePopupCheck());
        player.Wait(1);
        Assert.True(stage.a_vCamera3D!.Enabled);
    }

    [Fact]
    public void Auto_play_unlocks_after_the_first_clear_and_remembers_its_setting()
    {
        var player = scenario.StartHero(level: 3);
        var hero = player.EnterStage(10300).Account.GetCharacterDB()!;
        player.WaitAndTap("autoOff");
        player.WaitForText(Localization.Get("text_key_not_clear_stage"));
        player.Picture("locked");
        Assert.Equal(KQ_AutoPlayType.none, hero.a_eAutoType);

        player.EnterStage(StageIds.Adventure);
        foreach (
            var (button, type) in new[]
            {
                ("autoOff", KQ_AutoPlayType.use_active),
                ("autoSkills", KQ_AutoPlayType.only_basic),
                ("autoBasic", KQ_AutoPlayType.none),
                ("autoOff", KQ_AutoPlayType.use_active),
            }
        )
        {
            player.Wait(0.5f);
            player.Tap(button);
            Assert.Equal(type, hero.a_eAutoType);
        }

        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.none, hero.a_eAutoType);
        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.use_active, hero.a_eAutoType);

        Assert.True(player.EnterStage(StageIds.Adventure).Stage.a_vMainChar!.a_isAutoPlay);
        Assert.False(player.EnterStage(10300).Stage.a_vMainChar!.a_isAutoPlay);
    }

    [Fact]
    public void Escape_computer_sleep_and_switching_windows_pause_the_fight_until_it_is_resumed()
    {
        var player = scenario.StartHero(level: 8).EnterStage(10800);
        var stage = player.Stage;
        foreach (
            var pause in new Action[]
            {
                player.Back,
                () => player.Client.SetPaused(true),
                () => player.Client.SetMinimised(true),
                () => player.Client.SetFocused(false),
            }
        )
        {
            float time = stage.a_vGamePanel!.a_fTimer;
            pause();
            player.Wait(10);
            player.Client.SetPaused(false);
            player.Client.SetMinimised(false);
            player.Client.SetFocused(true);
            player.WaitFor(() => stage.a_vResultUI.Exists());
            Assert.InRange(stage.a_vGamePanel.a_fTimer - time, 0, 1);
            time = stage.a_vGamePanel.a_fTimer;
            player.Picture("pause", 3);
            Assert.Equal((time, 1), (stage.a_vGamePanel.a_fTimer, stage.a_dicUNIT.Count));

            player.Back();
            player.WaitFor(() => !stage.a_vResultUI.Exists() && stage.a_vGamePanel.a_fTimer > time);
        }

        player.WaitFor(() => stage.a_dicUNIT.Count > 1);
    }

    [Fact]
    public void Only_fights_without_auto_play_pause_while_another_window_is_active()
    {
        var player = scenario.StartHero(level: 8).EnterStage(10800);
        var (stage, hero) = (player.Stage, player.Account.GetCharacterDB()!);
        player.WaitFor(() => player.CanTap("pause"));

        // A system notification takes the focus in the same way.
        player.Client.SetFocused(false);
        Assert.Equal(0, Played(1));
        player.Client.SetFocused(true);
        Assert.InRange(Played(3), 2.9f, 3.1f);

        // If the system does not return the focus, a key press in the game window resumes the fight.
        player.Client.SetFocused(false);
        player.Wait(1);
        player.Press(Key.J);
        Assert.InRange(Played(3), 2.9f, 3.1f);

        player.Client.SetFocused(true);
        player.Step();
        player.Client.SetFocused(false);
        player.WaitFor(() => stage.a_vResultUI.Exists());
        player.Wait(1);
        player.Picture("left alone");
        player.Client.SetFocused(true);
        player.Back();
        player.WaitFor(() => player.CanTap("pause"));

        hero.a_eAutoType = KQ_AutoPlayType.use_active;
        player.Client.SetFocused(false);
        Assert.InRange(Played(3), 2.9f, 3.1f);

        hero.a_eAutoType = KQ_AutoPlayType.none;
        player.Client.SetFocused(true);
        stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(1);
        player.Client.SetFocused(false);
        player.Wait(15);
        Assert.True(player.CanTap("giveUp"));

        float Played(float seconds)
        {
            float before = stage.a_vGamePanel!.a_fTimer;
            player.Wait(seconds);
            return MathF.Abs(stage.a_vGamePanel.a_fTimer - before);
        }
    }

    [Fact]
    public void Computer_sleep_during_a_cutscene_pauses_the_fight_and_a_victory_ends_the_pause()
    {
        var player = scenario.StartHero(level: 8);
        var stage = player.EnterStage(BossStage).Fight(() => !player.Stage.CutscenePopupCheck()).Stage;
        player.Client.SetPaused(true);
        player.Client.SetPaused(false);
        player.WaitFor(() => stage.a_vResultUI.Exists());
        Assert.True(stage.CutscenePopupCheck());
        player.Back();
        player.WaitFor(() => player.CanTap("pause"));

        stage.a_vGamePanel!.OpenPopupPause();
        stage.Start(stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("lobby"));
        Assert.Equal(KQ_StageResult.Perfect, stage.a_vResultUI!.a_eResult);
    }

    [Fact]
    public void A_late_reply_to_a_revival_does_not_close_the_victory_window()
    {
        scenario.RealTime = true;
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        var stage = player.Stage;
        player.WaitFor(() => player.CanTap("pause") && player.Account.IsSyncAPI());
        stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("result_window/revive"));
        var (transport, won) = (Web.Transport, new TaskCompletionSource());
        Web.Transport = async (request, abort) =>
        {
            var answer = await transport(request, abort);
            await won.Task;
            return answer;
        };
        player.Tap("result_window/revive");
        foreach (var monster in stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>().ToList())
            monster.Remove();
        stage.Start(stage.ExitMission(null, null));
        player.WaitFor(() => stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect);

        won.SetResult();
        player.WaitFor(() => player.Account.IsSyncAPI());
        player.Wait(1);
        Assert.True(player.CanTap("lobby"));
        player.LeaveStage().AssertInSync();
    }

    [Fact]
    public void A_paid_revival_brings_the_hero_back_on_the_spot_and_the_fight_can_be_won()
    {
        var player = scenario
            .StartHero(level: 3)
            .EnterStage(StageIds.Adventure)
            .Fight(() => KQ_UIBaseEx.a_vCurrent3D!.a_dicUNIT.Count > 1);
        var (stage, hero) = (player.Stage, player.Stage.a_vMainChar!);
        var counted = player.Count(KQ_MissionConditionType.adv_try, KQ_MissionConditionType.adv_complete);
        hero.SetHP(0);
        player.WaitFor(() => stage.a_vResultUI.Exists());
        player.Picture("fallen", 2);
        Assert.Null(player.Find("levelReward"));
        var place = hero.Owner.Position;

        player.Press(Key.Enter);
        player.WaitFor(() => !hero.IsDie());
        Assert.Equal((2, place), (stage.a_iRevivalLimitCount, hero.Owner.Position));
        player.WaitFor(() => player.CanTap("pause") && stage.a_vCamera3D!.Enabled);
        Assert.False(player.Fight().Stage.a_vResultUI!.a_bDieUI);
        Assert.Equal([1, 1], counted());
    }

    [Fact]
    public void The_camera_stays_with_the_hero_from_the_start()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        player.Step(30);
        Assert.InRange(
            Vector3.Distance(player.Stage.a_vCamera3D!.Owner.Position, player.Stage.a_vMainChar!.Owner.Position),
            7,
            11
        );
    }
}
