namespace Orvane.Scenarios;

/// <summary>Fights in the stages of the adventure: the tutorial, bosses, automatic play, pauses and revivals.</summary>
public sealed class StageScenarios : IDisposable
{
    private const int StageWithLateMonsters = 10800;
    private const int UnclearedStage = 10300;
    private const int Boss = 10301;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_first_stage_teaches_the_controls_and_can_be_won_with_the_attack_key()
    {
        var player = scenario.StartHero();
        player.WaitForMovementTutorial().Picture("lesson");
        player.Press(Key.W);
        player.WaitForFight();

        // Enter closes tutorial messages, so it does not open the chat here.
        player.Press(Key.Enter);
        Assert.False(Scenes.Find<KQ_ChatCtrl>().Exists());

        // New players can't leave or use automatic play, but have potions.
        player.WaitAndTap("pause");
        player.WaitForText(Localization.Get("text_key_cannot_cancel_tutorial"));
        Assert.Null(player.Find("autoOff"));
        Assert.True(player.Account.a_iHPPotion > 0);

        // Press the attack key until the fight ends. Close each message that appears.
        player.Feed.KeyDown(Key.J);
        for (int press = 0; press < 400 && !player.HasResultWindow; press++)
        {
            player.Press(player.CanTap("next") ? Key.Enter : Key.J);
            player.Step(8, Player.FightFrame);
        }

        Assert.True(player.HasWonStage);
        const int GoldOfMonsters = 10 * 30;
        const int GoldOfBoss = 200;
        Assert.Equal(GoldOfMonsters + GoldOfBoss, player.HeroRecord.a_lStageGold);
        player.Picture("won", afterSeconds: 3);
    }

    [Fact]
    public void A_boss_has_an_entrance_that_stops_the_timer_and_is_shown_with_the_boss_in_view()
    {
        var player = EnterBossStage();
        player.Fight(until: () => IsCutscenePlaying(player));
        player.Step();
        float timeAtStart = player.Stage.a_vGamePanel!.a_fTimer;

        player.Picture("entrance", afterSeconds: 2.2f);

        Assert.Equal(timeAtStart, player.Stage.a_vGamePanel.a_fTimer);

        // Another camera shows the boss, who makes a gesture beside its name.
        Assert.False(player.Stage.a_vCamera3D!.Enabled);
        Assert.True(player.Shows(Localization.Get("text_key_monster_chief")));
        Assert.Equal(KQ_AnimatableUnit.m_iAnimEmote, FindBoss(player).a_iActiveAnimState);
    }

    [Fact]
    public void A_boss_calls_for_help_at_half_health_and_its_death_ends_the_stage()
    {
        const int GroupOfHelpers = 4;
        var player = EnterBossStage();
        player.Fight(until: () => IsCutscenePlaying(player));
        var boss = FindBoss(player);

        player.Fight(until: () => boss.a_iHP < boss.a_iMaxHP * 0.7);
        player.Picture("boss", afterSeconds: 0);
        Assert.True(boss.a_vGaugeHP!.Owner.ActiveInTree);

        // The boss still fights alone, and in its first way.
        Assert.Equal(0, boss.a_vUnitBaseDB!.a_iAI);
        Assert.False(player.Stage.ExistsAliveUnit(GroupOfHelpers));

        player.Fight(until: () => boss.a_iHP < boss.a_iMaxHP / 2).Step(2);
        // From half of its health on, it fights in another way and has helpers.
        Assert.Equal(1, boss.a_vUnitBaseDB.a_iAI);
        Assert.True(player.Stage.ExistsAliveUnit(GroupOfHelpers));

        // The hero cheers. Then only the hero is left.
        player.Fight(until: () => player.HeroInStage.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimEmote);
        player.Picture("victory");
        player.Fight().Picture("result", afterSeconds: 3);
        Assert.Single(player.Stage.a_dicUNIT);
    }

    [Fact]
    public void The_entrance_of_a_boss_can_only_be_skipped_after_the_first_victory()
    {
        var player = EnterBossStage();

        // The first time, there is no button to skip the entrance.
        player.Fight(until: () => IsCutscenePlaying(player)).Wait(2.2f);
        Assert.True(IsCutscenePlaying(player));
        Assert.Null(player.Find("skip"));
        player.WaitFor(() => !IsCutscenePlaying(player));
        player.WinStage();
        player.WaitFor(() => player.HasWonStage);

        // After the victory, Escape skips the entrance.
        player.LeaveStage().EnterStage(StageIds.AdventureWithBoss);
        player.Fight(until: () => player.Find("skip") != null).Step();
        player.Back();

        player.WaitFor(() => player.CanTap("pause") && !IsCutscenePlaying(player), frames: 5);
        Assert.True(player.Stage.a_vCamera3D!.Enabled);
    }

    [Fact]
    public void A_boss_entrance_is_shown_even_during_a_skill_cutscene()
    {
        var player = EnterBossStage();
        var skillCutscene = KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/Cutscene/ancient_burster");

        // Play the cutscene of a skill again and again, until the boss appears.
        player.Fight(until: () =>
        {
            if (player.HeroInStage.a_vCutsceneCtrl is { a_bPlaying: false } cutscenes)
                cutscenes.ExecCutscene(skillCutscene);
            return IsCutscenePlaying(player);
        });

        // The entrance has its own camera. After it, the usual camera returns.
        player.Step(2);
        Assert.False(player.Stage.a_vCamera3D!.Enabled);

        player.WaitFor(() => !IsCutscenePlaying(player));
        player.Wait(1);
        Assert.True(player.Stage.a_vCamera3D!.Enabled);
    }

    [Fact]
    public void Automatic_play_is_locked_in_a_stage_until_it_has_been_cleared()
    {
        var player = scenario.StartHero(level: 3).EnterStage(UnclearedStage);

        player.WaitAndTap("autoOff");

        player.WaitForText(Localization.Get("text_key_not_clear_stage"));
        player.Picture("locked");
        Assert.Equal(KQ_AutoPlayType.none, player.HeroRecord.a_eAutoType);
    }

    [Fact]
    public void Automatic_play_has_three_modes_and_stays_on_in_all_cleared_stages()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);

        // Each press leads to the next mode: all skills, only basic attacks, off.
        TapAutoPlay("autoOff", leadsTo: KQ_AutoPlayType.use_active);
        TapAutoPlay("autoSkills", leadsTo: KQ_AutoPlayType.only_basic);
        TapAutoPlay("autoBasic", leadsTo: KQ_AutoPlayType.none);
        TapAutoPlay("autoOff", leadsTo: KQ_AutoPlayType.use_active);

        // The key only turns it off and on.
        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.none, player.HeroRecord.a_eAutoType);
        player.Press(Key.T);
        Assert.Equal(KQ_AutoPlayType.use_active, player.HeroRecord.a_eAutoType);

        // It is still on in the next stage, if the hero has cleared that one before.
        player.EnterStage(StageIds.Adventure);
        Assert.True(player.HeroInStage.a_isAutoPlay);
        player.EnterStage(UnclearedStage);
        Assert.False(player.HeroInStage.a_isAutoPlay);

        void TapAutoPlay(string button, KQ_AutoPlayType leadsTo)
        {
            player.Wait(0.5f);
            player.Tap(button);
            Assert.Equal(leadsTo, player.HeroRecord.a_eAutoType);
        }
    }

    [Fact]
    public void Escape_computer_sleep_and_switching_windows_pause_the_fight_until_it_is_resumed()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageWithLateMonsters);

        // Interrupt the fight in four ways. Each time, its clock must stop, and the pause window must open.
        AssertPausesFight(player, pause: player.Back, goBack: () => { });
        AssertPausesFight(player, pause: () => player.FallAsleep(), goBack: () => player.WakeUp());
        AssertPausesFight(
            player,
            pause: () => player.Client.SetMinimised(true),
            goBack: () => player.Client.SetMinimised(false)
        );
        AssertPausesFight(
            player,
            pause: () => player.Client.SetFocused(false),
            goBack: () => player.Client.SetFocused(true)
        );

        // The monsters, who come a little later, have waited too.
        Assert.Single(player.Stage.a_dicUNIT);
        player.WaitFor(() => player.Stage.a_dicUNIT.Count > 1);
    }

    [Fact]
    public void A_fight_waits_while_another_window_is_active_and_goes_on_when_the_player_returns()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageWithLateMonsters).WaitForFight();

        // A notification of the system takes the focus for a moment. No pause window opens.
        player.Client.SetFocused(false);
        AssertFightIsWaiting(player);
        player.Client.SetFocused(true);
        AssertFightIsRunning(player);

        // Some systems don't return the focus. Then a key press in the game window shows that the player is back.
        player.Client.SetFocused(false);
        player.Wait(1);
        player.Press(Key.J);
        AssertFightIsRunning(player);

        // If the player stays away, the pause window opens.
        player.Client.SetFocused(true);
        player.Step();
        player.Client.SetFocused(false);
        player.WaitFor(() => player.HasResultWindow);
        player.Wait(1);
        player.Picture("left alone");
    }

    [Fact]
    public void Automatic_play_continues_while_another_window_is_active()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageWithLateMonsters).WaitForFight();
        player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;

        player.Client.SetFocused(false);

        AssertFightIsRunning(player);
    }

    [Fact]
    public void The_time_to_revive_the_hero_stops_while_another_window_is_active()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageWithLateMonsters).WaitForFight();
        player.Die();
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(1);

        // The player is away for longer than the time to revive the hero.
        player.Client.SetFocused(false);
        player.Wait(15);

        Assert.True(player.CanTap("giveUp"));
    }

    [Fact]
    public void Computer_sleep_during_a_cutscene_pauses_the_fight()
    {
        var player = EnterBossStage();
        player.Fight(until: () => IsCutscenePlaying(player));

        player.FallAsleep();
        player.WakeUp();

        // The pause window has replaced the cutscene. Escape continues the fight.
        player.WaitFor(() => player.HasResultWindow);
        Assert.False(IsCutscenePlaying(player));
        player.Back();
        player.WaitForFight();
    }

    [Fact]
    public void A_late_reply_to_a_revival_does_not_close_the_victory_window()
    {
        // In most tests, each frame waits until all replies have arrived. Here the fight must go on meanwhile.
        scenario.RealTime = true;
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("pause") && player.Account.IsSyncAPI());
        player.Die();
        player.WaitFor(() => player.CanTap("result_window/revive"));

        // Pay for the revival. The reply arrives only after the last monster has died.
        var replyCanArrive = HoldReplies();
        player.Tap("result_window/revive");
        foreach (var monster in player.Stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>().ToList())
            monster.Remove();
        player.WinStage();
        player.WaitFor(() => player.HasWonStage);

        replyCanArrive.SetResult();
        player.WaitFor(() => player.Account.IsSyncAPI());
        player.Wait(1);
        Assert.True(player.CanTap("lobby"));
        player.LeaveStage().AssertInSync();
    }

    [Fact]
    public void A_paid_revival_brings_the_hero_back_on_the_spot_and_the_fight_can_be_won()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);
        player.Fight(until: () => player.Stage.a_dicUNIT.Count > 1);
        var hero = player.HeroInStage;
        var getMissionProgress = player.Count(KQ_MissionConditionType.adv_try, KQ_MissionConditionType.adv_complete);
        int oldRevivalsLeft = player.Stage.a_iRevivalLimitCount;
        player.Die();
        player.WaitFor(() => player.HasResultWindow);
        player.Picture("fallen", afterSeconds: 2);

        // This window says nothing about rewards for levels.
        Assert.Null(player.Find("levelReward"));
        var placeOfDeath = hero.Owner.Position;

        // Enter clicks the button that revives the hero.
        player.Press(Key.Enter);
        player.WaitFor(() => !hero.IsDie());
        Assert.Equal(placeOfDeath, hero.Owner.Position);
        Assert.Equal(oldRevivalsLeft - 1, player.Stage.a_iRevivalLimitCount);

        player.WaitFor(() => player.CanTap("pause") && player.Stage.a_vCamera3D!.Enabled);
        player.Fight();
        Assert.True(player.HasWonStage);

        // Missions count one attempt and one victory.
        Assert.Equal([1, 1], getMissionProgress());
    }

    [Fact]
    public void The_camera_stays_with_the_hero_from_the_start()
    {
        var player = scenario.StartHero(level: 3).EnterStage(StageIds.Adventure);

        player.Step(30);

        var camera = player.Stage.a_vCamera3D!.Owner;

        // The camera is usually about nine metres away from the hero.
        Assert.InRange(Vector3.Distance(camera.Position, player.HeroInStage.Owner.Position), 7, 11);
    }

    private Player EnterBossStage() => scenario.StartHero(level: 4).EnterStage(StageIds.AdventureWithBoss);

    private static KQ_MonsterCtrl FindBoss(Player player) => player.Stage.FindUnit<KQ_MonsterCtrl>(Boss)!;

    private static bool IsCutscenePlaying(Player player) => !player.Stage.CutscenePopupCheck();

    /// <summary>
    /// Interrupts the fight for ten seconds, and checks that the pause window has opened and the clock has stopped.
    /// Then resumes the fight with Escape.
    /// </summary>
    private static void AssertPausesFight(Player player, Action pause, Action goBack)
    {
        var panel = player.Stage.a_vGamePanel!;
        float timeBefore = panel.a_fTimer;
        pause();
        player.Wait(10);
        goBack();
        player.WaitFor(() => player.HasResultWindow);
        float timeOfPause = panel.a_fTimer;
        Assert.InRange(timeOfPause - timeBefore, 0, 1);

        player.Picture("pause", afterSeconds: 3);
        Assert.Equal(timeOfPause, panel.a_fTimer);

        player.Back();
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
