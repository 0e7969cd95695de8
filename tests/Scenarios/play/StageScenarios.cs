namespace Orvane.Scenarios;

/// <summary>Fights in the stages of the adventure: the tutorial, bosses, automatic play, pauses and revivals.</summary>
public sealed class StageScenarios : IDisposable
{
    private const int StageWithLateMonsters = 10800;
    private const int UnclearedStage = 10300;
    private const int Boss = 10301;

    /// <summary>The spawn group of the monsters that help the boss.</summary>
    private const int GroupOfHelpers = 4;

    // How the boss fights.
    private const int BehaviourAtFirst = 0;
    private const int BehaviourWithHelpers = 1;

    /// <summary>Seconds from the beginning of a boss entrance until the boss and its name are visible.</summary>
    private const float MiddleOfEntrance = 2.2f;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void After_the_first_step_only_the_attack_key_and_Enter_are_needed_to_win_the_first_stage()
    {
        var player = scenario.StartHero();
        player.WaitForMovementTutorial().Picture("lesson");

        // The fight begins when the hero has moved.
        player.Press(Key.W);
        player.WaitForFight();

        // Enter closes the messages of the tutorial. Without a message, it would open the chat in other stages.
        player.Press(Key.Enter);
        Assert.False(Scenes.Find<KQ_ChatCtrl>().Exists());

        AttackAndCloseMessages(player);
        Assert.True(player.HasWonStage);
        player.Picture("won", afterSeconds: 3);

        // All ten monsters and the boss have dropped their gold.
        const int GoldOfMonsters = 10 * 30;
        const int GoldOfBoss = 200;
        Assert.Equal(GoldOfMonsters + GoldOfBoss, player.HeroRecord.a_lStageGold);
    }

    [Fact]
    public void The_entrance_of_a_boss_shows_the_boss_with_its_name_and_stops_the_clock()
    {
        var player = FightUntilBossAppears();
        player.Step();
        float timeAtStart = player.Stage.a_vGamePanel!.a_fTimer;

        player.Picture("entrance", afterSeconds: MiddleOfEntrance);

        // Another camera shows the boss, who makes a gesture.
        Assert.False(IsUsualCameraOn(player));
        Assert.Equal(KQ_AnimatableUnit.m_iAnimEmote, FindBoss(player).a_iActiveAnimState);
        Assert.True(player.Shows(Localization.Get("text_key_monster_chief")));

        Assert.Equal(timeAtStart, player.Stage.a_vGamePanel.a_fTimer);
    }

    [Fact]
    public void A_boss_calls_helpers_at_half_health_and_its_death_ends_the_stage()
    {
        var player = FightUntilBossAppears();
        var boss = FindBoss(player);

        // With 70 % of its health, the boss still fights alone.
        player.Fight(until: () => boss.a_iHP < boss.a_iMaxHP * 0.7);
        player.Picture("boss", afterSeconds: 0);
        Assert.True(IsHealthBarVisible(boss));
        Assert.Equal(BehaviourAtFirst, boss.a_vUnitBaseDB!.a_iAI);
        Assert.False(player.Stage.ExistsAliveUnit(GroupOfHelpers));

        // With less than half of it, the boss has helpers, and fights in another way.
        player.Fight(until: () => boss.a_iHP < boss.a_iMaxHP / 2).Step(2);
        Assert.Equal(BehaviourWithHelpers, boss.a_vUnitBaseDB.a_iAI);
        Assert.True(player.Stage.ExistsAliveUnit(GroupOfHelpers));

        // When the boss is dead, the hero cheers. In the end, the helpers are gone too, and only the hero is left.
        player.Fight(until: () => player.HeroInStage.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimEmote);
        player.Picture("victory");
        player.Fight().Picture("result", afterSeconds: 3);
        Assert.Single(player.Stage.a_dicUNIT);
    }

    [Fact]
    public void The_entrance_of_a_boss_can_only_be_skipped_after_the_first_victory()
    {
        // The first time, there is no button to skip the entrance.
        var player = FightUntilBossAppears();
        player.Wait(MiddleOfEntrance);
        Assert.True(IsEntrancePlaying(player));
        Assert.Null(player.Find("skip"));

        player.WaitFor(() => !IsEntrancePlaying(player));
        player.WinStage();
        player.WaitFor(() => player.HasWonStage);
        player.LeaveStage().EnterStage(StageIds.AdventureWithBoss);

        // Now there is a button, and Escape clicks it.
        player.Fight(until: () => player.Find("skip") != null).Step();
        player.PressEscape();

        // The fight goes on at once.
        player.WaitFor(() => player.CanTap("pause") && !IsEntrancePlaying(player), frames: 5);
        Assert.True(IsUsualCameraOn(player));
    }

    /// <summary>Some skills show a cutscene. The entrance of a boss is a cutscene too.</summary>
    [Fact]
    public void The_entrance_of_a_boss_is_shown_even_during_the_cutscene_of_a_skill()
    {
        var player = EnterBossStage();
        var skillCutscene = KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/Cutscene/ancient_burster");

        // Play the cutscene of a skill again and again, until the entrance of the boss begins.
        player.Fight(until: () =>
        {
            if (player.HeroInStage.a_vCutsceneCtrl is { a_bPlaying: false } cutscenes)
                cutscenes.ExecCutscene(skillCutscene);
            return IsEntrancePlaying(player);
        });

        // The entrance has its own camera.
        player.Step(2);
        Assert.False(IsUsualCameraOn(player));

        // The usual camera returns afterwards.
        player.WaitFor(() => !IsEntrancePlaying(player));
        player.Wait(1);
        Assert.True(IsUsualCameraOn(player));
    }

    [Fact]
    public void Automatic_play_stays_on_in_cleared_stages_but_is_locked_in_others()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);

        // T turns automatic play on. It is still on in another run of a cleared stage.
        player.Press(Key.T);
        player.EnterStage(StageIds.Adventure);
        Assert.True(player.HeroInStage.a_isAutoPlay);

        // It is off in a stage that the hero has not cleared yet.
        player.EnterStage(UnclearedStage);
        Assert.False(player.HeroInStage.a_isAutoPlay);

        // The button for it only shows a message that says why.
        player.WaitAndTap("autoOff");
        player.WaitForText(Localization.Get("text_key_not_clear_stage"));
        player.Picture("locked");
        Assert.Equal(KQ_AutoPlayType.none, player.HeroRecord.a_eAutoType);
    }

    [Fact]
    public void The_button_for_automatic_play_changes_its_mode_and_the_key_turns_it_off_and_on()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);

        // Each click leads to the next mode: all skills, only basic attacks, off.
        TapAutoPlay("autoOff", leadsTo: KQ_AutoPlayType.use_active);
        TapAutoPlay("autoSkills", leadsTo: KQ_AutoPlayType.only_basic);
        TapAutoPlay("autoBasic", leadsTo: KQ_AutoPlayType.none);
        TapAutoPlay("autoOff", leadsTo: KQ_AutoPlayType.use_active);

        // The key leaves out the mode with only basic attacks.
        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.none, player.HeroRecord.a_eAutoType);
        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.use_active, player.HeroRecord.a_eAutoType);

        void TapAutoPlay(string button, KQ_AutoPlayType leadsTo)
        {
            player.Wait(0.5f);
            player.Tap(button);
            Assert.Equal(leadsTo, player.HeroRecord.a_eAutoType);
        }
    }

    [Fact]
    public void Escape_computer_sleep_and_switching_windows_stop_the_clock_and_open_the_pause_window()
    {
        var player = EnterStageBeforeMonstersCome();

        AssertPausesFight(player, interrupt: player.PressEscape);
        AssertPausesFight(player, interrupt: player.SuspendComputer, comeBack: player.ResumeComputer);
        AssertPausesFight(
            player,
            interrupt: () => player.Client.SetMinimised(true),
            comeBack: () => player.Client.SetMinimised(false)
        );
        AssertPausesFight(
            player,
            interrupt: () => player.Client.SetFocused(false),
            comeBack: () => player.Client.SetFocused(true)
        );

        // The first monsters come after a few seconds of fight. They have waited too, so the hero is still alone.
        Assert.Single(player.Stage.a_dicUNIT);
        player.WaitFor(() => player.Stage.a_dicUNIT.Count > 1);
    }

    [Fact]
    public void A_short_look_at_another_window_only_stops_the_fight_and_a_long_one_opens_the_pause_window()
    {
        var player = EnterStageBeforeMonstersCome();

        // The fight stops while another window is active, and goes on as soon as the player returns.
        player.Client.SetFocused(false);
        AssertFightIsWaiting(player);
        player.Client.SetFocused(true);
        AssertFightIsRunning(player);

        // Some systems don't tell the game that its window is active again. A key press shows it too.
        player.Client.SetFocused(false);
        player.Wait(1);
        player.Press(Key.J);
        AssertFightIsRunning(player);
        player.Client.SetFocused(true);
        player.Step();

        // This time, the player stays away until the pause window opens.
        player.Client.SetFocused(false);
        player.WaitFor(() => player.HasResultWindow);
        player.Wait(1);
        player.Picture("left alone");
    }

    [Fact]
    public void Automatic_play_continues_while_another_window_is_active()
    {
        var player = EnterStageBeforeMonstersCome();
        player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;

        player.Client.SetFocused(false);

        // Without automatic play, the fight would stop now, because nobody controls the hero.
        AssertFightIsRunning(player);
    }

    [Fact]
    public void The_time_to_revive_the_hero_stops_while_another_window_is_active()
    {
        var player = EnterStageBeforeMonstersCome();
        player.Die();
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(1);

        // The player has ten seconds to revive the hero, but is away for longer.
        player.Client.SetFocused(false);
        player.Wait(15);

        // The player can still choose. After the ten seconds, this button would be gone.
        Assert.True(player.CanTap("giveUp"));
    }

    [Fact]
    public void Computer_sleep_during_the_entrance_of_a_boss_pauses_the_fight()
    {
        var player = FightUntilBossAppears();

        player.SuspendComputer();
        player.ResumeComputer();

        // The pause window has replaced the entrance. Escape continues the fight.
        player.WaitFor(() => player.HasResultWindow);
        Assert.False(IsEntrancePlaying(player));
        player.PressEscape();
        player.WaitForFight();
    }

    [Fact]
    public void A_late_reply_to_a_revival_does_not_close_the_victory_window()
    {
        // In real time, the fight goes on while the game waits for a reply.
        scenario.RealTime = true;
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("pause") && player.Account.IsSyncAPI());
        player.Die();

        // The player pays for the revival, but the reply doesn't arrive yet.
        player.WaitFor(() => player.CanTap("result_window/revive"));
        var replyCanArrive = HoldReplies();
        player.Tap("result_window/revive");

        // Meanwhile, all monsters die, so the stage is won.
        foreach (var monster in player.Stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>().ToList())
            monster.Remove();
        player.WinStage();
        player.WaitFor(() => player.HasWonStage);

        // Usually, this reply closes the window of the death.
        replyCanArrive.SetResult();
        player.WaitFor(() => player.Account.IsSyncAPI());
        player.Wait(1);

        // The window is still open, and leads out of the stage.
        Assert.True(player.CanTap("lobby"));
        player.LeaveStage().AssertSameDataAsService();
    }

    [Fact]
    public void A_revived_hero_continues_the_same_run_at_the_place_of_death_and_can_win_it()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        var hero = player.HeroInStage;
        int oldRevivalsLeft = player.Stage.a_iRevivalLimitCount;
        var getCountedRunsAndVictories = TrackRunsAndVictories(player);
        DieInFight(player);
        var placeOfDeath = hero.Owner.Position;

        // Enter clicks the button that revives the hero.
        player.Press(Key.Enter);
        player.WaitFor(() => !hero.IsDie());
        Assert.Equal(placeOfDeath, hero.Owner.Position);
        Assert.Equal(oldRevivalsLeft - 1, player.Stage.a_iRevivalLimitCount);

        // The hero wins.
        player.WaitFor(() => player.CanTap("pause") && IsUsualCameraOn(player));
        player.Fight();
        Assert.True(player.HasWonStage);

        // Missions count a run for the death and one for the victory.
        Assert.Equal([2, 1], getCountedRunsAndVictories());
    }

    /// <summary>At the start, the camera should not have to fly to the hero from somewhere else.</summary>
    [Fact]
    public void The_camera_is_near_the_hero_half_a_second_after_the_start_of_a_stage()
    {
        const float UsualDistance = 12;
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);

        player.Wait(0.5f);

        var camera = player.Stage.a_vCamera3D!.Owner;
        var hero = player.HeroInStage.Owner;
        Assert.Equal(UsualDistance, Vector3.Distance(camera.Position, hero.Position), tolerance: 2f);
    }

    /// <summary>Attacks until the fight ends, and closes each message that appears.</summary>
    private static void AttackAndCloseMessages(Player player)
    {
        const Key Attack = Key.J;
        for (int press = 0; press < 400 && !player.HasResultWindow; press++)
        {
            bool isMessageOpen = player.CanTap("next");
            player.Press(isMessageOpen ? Key.Enter : Attack);
            player.Step(8, Player.FightFrameSeconds);
        }
    }

    private static void DieInFight(Player player)
    {
        player.Fight(until: () => player.Stage.a_dicUNIT.Count > 1);
        player.Die();
        player.WaitFor(() => player.HasResultWindow);
        player.Picture("fallen", afterSeconds: 2);
    }

    /// <summary>Returns a function that returns how many runs and victories the missions have counted.</summary>
    private static Func<int[]> TrackRunsAndVictories(Player player) =>
        player.TrackMissionProgress(KQ_MissionConditionType.adv_try, KQ_MissionConditionType.adv_complete);

    private Player EnterBossStage() => scenario.StartHero(level: 4).EnterStage(StageIds.AdventureWithBoss);

    /// <summary>Enters a stage with a boss, and fights until the cutscene with the boss's entrance begins.</summary>
    private Player FightUntilBossAppears()
    {
        var player = EnterBossStage();
        return player.Fight(until: () => IsEntrancePlaying(player));
    }

    /// <summary>Enters a stage in which the first monsters come after some seconds, so that nobody attacks.</summary>
    private Player EnterStageBeforeMonstersCome() =>
        scenario.StartHero(level: 8).EnterStage(StageWithLateMonsters).WaitForFight();

    /// <summary>True if the stage shows the fight, and not a cutscene with its own camera.</summary>
    private static bool IsUsualCameraOn(Player player) => player.Stage.a_vCamera3D!.Enabled;

    private static KQ_MonsterCtrl FindBoss(Player player) => player.Stage.FindUnit<KQ_MonsterCtrl>(Boss)!;

    private static bool IsHealthBarVisible(KQ_MonsterCtrl monster) => monster.a_vGaugeHP!.Owner.ActiveInTree;

    /// <summary>True while the entrance of a boss plays. The cutscenes of skills don't count.</summary>
    private static bool IsEntrancePlaying(Player player) => !player.Stage.CutscenePopupCheck();

    /// <summary>
    /// Interrupts the fight for ten seconds, and checks that the pause window has opened and the clock has stopped.
    /// Then resumes the fight with Escape.
    /// </summary>
    private static void AssertPausesFight(Player player, Action interrupt, Action? comeBack = null)
    {
        var panel = player.Stage.a_vGamePanel!;
        float timeBefore = panel.a_fTimer;
        interrupt();
        player.Wait(10);
        comeBack?.Invoke();
        player.WaitFor(() => player.HasResultWindow);
        float timeOfPause = panel.a_fTimer;
        Assert.InRange(timeOfPause - timeBefore, 0, 1);

        player.Picture("pause", afterSeconds: 3);
        Assert.Equal(timeOfPause, panel.a_fTimer);

        player.PressEscape();
        player.WaitFor(() => !player.HasResultWindow && panel.a_fTimer > timeOfPause);
    }

    private static void AssertFightIsWaiting(Player player) => Assert.Equal(0, GetFightTime(player, seconds: 1));

    private static void AssertFightIsRunning(Player player) =>
        Assert.InRange(GetFightTime(player, seconds: 3), 2.9f, 3.1f);

    /// <summary>Waits, and returns by how many seconds the clock of the fight has advanced meanwhile.</summary>
    private static float GetFightTime(Player player, float seconds)
    {
        var panel = player.Stage.a_vGamePanel!;
        float before = panel.a_fTimer;
        player.Wait(seconds);
        return MathF.Abs(panel.a_fTimer - before);
    }

    /// <summary>
    /// Holds back all replies of the service to the current player, until the test sets the returned result.
    /// </summary>
    private static TaskCompletionSource HoldReplies()
    {
        var transport = Web.Transport;
        var canArrive = new TaskCompletionSource();
        Web.Transport = async (request, abort) =>
        {
            byte[] reply = await transport(request, abort);
            await canArrive.Task;
            return reply;
        };
        return canArrive;
    }
}
