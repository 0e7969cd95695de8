namespace Orvane.Game.Tests;

/// <summary>Tests rules of a stage that depend on its mode.</summary>
public sealed class StageModeTests
{
    private const KQ_StageType Adventure = KQ_StageType.mission;
    private const KQ_StageType Trial = KQ_StageType.subjugate;

    private static bool IsPaused => !KQ_UIBase.a_bCanPlay;

    /// <summary>Bots are heroes that the game itself plays.</summary>
    [Fact]
    public void A_stage_with_bots_needs_no_room_and_starts_at_once()
    {
        // "btUseNET=1" means that other players can join the stage in a room. With bots, the player is alone.
        using var game = new StageClient(KQ_StageType.raid, "btUseNET=1", AddBot);

        Assert.False(game.Stage.a_bUseNET);
        Assert.True(game.Stage.a_bGameStarted);
        Assert.True(game.Stage.GetBotChar(iIndex: 0)!.a_isAutoPlay);
    }

    [Fact]
    public void A_bot_with_an_unknown_class_is_left_out()
    {
        const KQ_ClassType unknownClass = KQ_ClassType.count;

        using var game = new StageClient(KQ_StageType.raid, prepare: () => StageClient.AddBot(unknownClass));

        Assert.Null(game.Stage.GetBotChar(iIndex: 0));
    }

    /// <summary>The core level determines how strong a hero is. A stage can set the same level for everybody.</summary>
    [Fact]
    public void The_core_level_of_a_stage_replaces_that_of_heroes_and_bots_until_the_stage_ends()
    {
        const int ownLevel = 1;
        const int levelOfStage = 30;
        using var game = new StageClient(KQ_StageType.raid, $"iLevelREV={levelOfStage}", AddBot);

        Assert.Equal(levelOfStage, game.Hero.GetCoreLevel());
        Assert.Equal(levelOfStage, game.Stage.GetBotChar(iIndex: 0)!.a_vCharacterDB!.GetCoreLevel());

        // The hero leaves the stage.
        game.GoTo("dev_dialogs");
        Assert.Equal(ownLevel, game.Hero.GetCoreLevel());
    }

    /// <summary>A stage can contain markers. They are places to which bots go when they have no enemy.</summary>
    [Fact]
    public void A_stage_sends_its_bots_to_a_marker()
    {
        using var game = new StageClient(KQ_StageType.raid, prepare: AddBot);
        var placeOfMarker = new Vector3(5, 0, 5);
        AddMarker(placeOfMarker);

        game.Stage.MoveTo();

        var destinationOfBot = game.Stage.GetBotChar(iIndex: 0)!.a_vBasePOS;
        Assert.Equal(placeOfMarker, destinationOfBot);
    }

    /// <summary>At the end of a stage, the game waits until all enemies have died. Pauses do not count.</summary>
    [Fact]
    public void The_result_appears_after_five_seconds_even_if_an_enemy_does_not_die()
    {
        using var game = new StageClient();
        var enemy = AddImmortalEnemy();

        // The stage ends while an open message pauses the game. These ten seconds do not count.
        var message = game.Stage.MessageBox(KQ_MBType.NoneButton, strMSG: "", vKEYs: null);
        game.Stage.Start(game.Stage.ExitMission(vAction: null, vHost: null));
        game.SkipSeconds(10);
        game.Stage.CloseUI(message);

        // Four seconds after the pause, the stage still waits for the enemy.
        game.SkipSeconds(4);
        Assert.Null(game.Stage.a_vResultUI);

        // After six seconds, the enemy has been removed, and the player can use the result window.
        game.SkipSeconds(2);
        Assert.False(enemy.Exists());
        Assert.True(game.Stage.a_vResultUI.Exists());
        Assert.True(game.Stage.a_vUICamera!.Enabled);
    }

    /// <summary>A streak is the number of kills without a death. Players who pay for the revival keep it.</summary>
    [Fact]
    public void The_revival_window_of_a_free_fight_says_how_long_the_streak_would_be_after_the_next_kill()
    {
        using var game = StartFreeFight();
        var hero = game.Stage.a_vMainChar!;

        // The hero dies after three kills.
        hero.a_iContinuityKILL = 3;
        hero.SetHP(0);

        game.WaitForText("One more for a streak of 4!");
        game.Picture("revival");
    }

    [Fact]
    public void A_hero_killed_in_a_free_fight_revives_when_the_time_is_up()
    {
        using var game = StartFreeFight();
        var hero = game.Stage.a_vMainChar!;
        hero.SetHP(0);
        game.WaitFor(() => game.CanTap("revive"));

        // Escape neither closes the revival window nor stops its countdown.
        game.PressEscape();

        // The countdown began with the death, but the window opened only a second later. So after four more seconds,
        // less than one of the six is left.
        game.SkipSeconds(4);
        Assert.True(hero.IsDie());
        Assert.Equal("0", game.TextOf("popup_revival/seconds"));
        Assert.Null(game.Stage.a_vResultUI);

        // Now the time is up, and the hero has revived once.
        game.SkipSeconds(3);
        Assert.Equal(1, hero.a_iRevival);

        // This stage has no limit for revivals, so the first one has not reduced their number.
        const int unlimited = 255;
        Assert.Equal(unlimited, game.Stage.a_iRevivalLimitCount);
    }

    [Fact]
    public void While_a_revival_is_being_paid_the_countdown_stops_and_no_second_payment_is_possible()
    {
        using var game = StartFreeFight();
        var hero = game.Stage.a_vMainChar!;
        var replyToPayment = new TaskCompletionSource<string>();
        game.AnswerCalls(KQ_API.kq_character_revival, replyToPayment.Task);
        hero.SetHP(0);
        game.WaitFor(() => game.CanTap("revive"));

        // The player pays, but the service does not reply yet.
        game.Tap("revive");

        // This is what a second press would do.
        game.Stage.ExecRevival(bPay: true);

        // After six seconds, the hero would have revived without a payment.
        game.SkipSeconds(7);
        Assert.True(hero.IsDie());

        // The service accepts the payment, and says that the player has 5 odin left. So the hero revives.
        replyToPayment.SetResult(AccountClient.Reply("Result=0", $"Type={(int)KQ_ResourceType.odin}, Count=5"));
        game.WaitFor(() => !hero.IsDie());

        // The second press has caused no second revival, and no second payment.
        game.SkipSeconds(1);
        Assert.Equal(1, hero.a_iRevival);
        Assert.Single(game.Calls, nameof(KQ_API.kq_character_revival));
    }

    /// <summary>A cutscene pauses the game while it plays.</summary>
    [Fact]
    public void A_cutscene_that_is_started_twice_plays_only_once()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out var finishedCutscenes);

        cutscene.Execute();
        cutscene.Execute();

        Assert.True(IsPaused);
        Assert.Empty(finishedCutscenes);

        // The cutscene takes less than a second.
        game.Wait(1);
        Assert.False(IsPaused);
        Assert.Single(finishedCutscenes);
    }

    [Fact]
    public void A_cutscene_that_is_destroyed_lets_the_game_go_on_and_does_not_finish()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out var finishedCutscenes);
        cutscene.Execute();

        cutscene.Owner.Destroy();
        game.Step();

        Assert.False(IsPaused);
        Assert.Empty(finishedCutscenes);
    }

    [Fact]
    public void An_event_of_an_animation_starts_no_cutscene_unless_this_is_allowed()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out _);
        cutscene.m_bUseAnimEvent = false;

        // Events of animations call this method.
        cutscene.ExecCutscene(cutscene.m_vCutsceneOBJ);

        // A cutscene would pause the game.
        Assert.False(IsPaused);
    }

    [Fact]
    public void A_hero_moves_to_the_start_position_of_their_team()
    {
        const byte secondTeam = 1;
        using var game = new StageClient(KQ_StageType.melee, prepare: () =>
            AddStartPositions("fStartX=-4", "fStartX=4")
        );

        game.Stage.ResetTeamProperty(secondTeam);

        Assert.Equal(4, game.Stage.a_vMainChar!.Owner.Position.X, 0.01f);
    }

    [Theory]
    [InlineData(KQ_StageType.melee)]
    [InlineData(KQ_StageType.battlefield)]
    public void A_hero_whose_team_has_no_start_position_does_not_move(KQ_StageType type)
    {
        // Only the first two teams have a start position.
        const byte fourthTeam = 3;
        using var game = new StageClient(type, prepare: () => AddStartPositions("fStartX=-4", "fStartX=4"));

        game.Stage.ResetTeamProperty(fourthTeam);

        // The hero is still in the middle, where the stage has begun.
        Assert.Equal(0, game.Stage.a_vMainChar!.Owner.Position.X, 0.01f);
    }

    /// <summary>The teams of a battlefield start on opposite sides of a boss.</summary>
    [Fact]
    public void The_second_team_of_a_battlefield_starts_with_the_camera_towards_the_boss()
    {
        const byte secondTeam = 1;
        const int opposite = 180;
        using var game = new StageClient(KQ_StageType.battlefield, "btUseNET=1", () =>
            AddStartPositions("fRotY=0", $"fRotY={opposite}")
        );

        // The room puts the player into the second team.
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!.OnLogin(iGroupID: 1, secondTeam);

        // With the direction of the first team, the camera would look away from the boss.
        Assert.Equal(opposite, game.Stage.a_vCamera3D!.a_fDIR);

        // The hero looks to the boss, too. Their direction is relative to the camera, and 0 is forwards.
        Assert.Equal(0, game.Stage.a_vJoystickCtrl!.a_iLocalDIR);
    }

    [Fact]
    public void Defenders_in_a_plunder_can_revive_as_often_as_they_like()
    {
        const int unlimited = 255;

        // Without a room, the player is on the first team, which defends. The table would allow only three revivals.
        using var game = new StageClient(KQ_StageType.plunder, "btRevival=3");

        Assert.Equal(unlimited, game.Stage.a_iRevivalLimitCount);
    }

    /// <summary>In a plunder, monsters help the defenders. No other mode allows this.</summary>
    [Fact]
    public void In_a_plunder_heroes_and_monsters_can_be_on_the_same_team()
    {
        using var game = new StageClient(KQ_StageType.plunder);

        Assert.False(game.Stage.m_bCannotBeTeamWithMonster);
    }

    /// <summary>
    /// In a trial, the other players have won without the dead hero. In an adventure, the player is alone, so the
    /// victory is theirs in any case.
    /// </summary>
    [Theory]
    [InlineData(Trial, false, true)]
    [InlineData(Trial, true, false)]
    [InlineData(Adventure, true, true)]
    public void A_player_whose_hero_is_dead_at_the_end_of_a_trial_sees_no_victory_scene(
        KQ_StageType type,
        bool isHeroDead,
        bool hasVictoryScene
    )
    {
        // A dead hero could still revive, so the death alone does not end the stage.
        using var game = new StageClient(type, "btRevival=3 fRevivalRemainSec=60");
        if (isHeroDead)
            game.Stage.a_vMainChar!.SetHP(0);

        const string victoryScene = "battlefield_won";
        EndWithVictory(game.Stage, victoryScene);

        var models = game.Stage.m_vRoot3D!.Children.Select(child => child.Name);
        Assert.Equal(hasVictoryScene, models.Any(name => name.StartsWith(victoryScene)));
    }

    /// <summary>A mercenary is a hero who fights for another player, the employer.</summary>
    [Fact]
    public void A_mercenary_earns_points_for_a_hit_on_the_first_boss_of_a_trial()
    {
        const int boss = 10001;
        const int pointsForFirstBoss = 30;
        const long employer = 8;
        using var game = new StageClient(Trial, prepare: () =>
        {
            DefineMercenaryPoints(pointsForFirstBoss);
            KQ_ResMGR.a_inst.a_lMercenaryHost = employer;
        });
        AddFieldBoss(boss);

        // The hero serves as a mercenary as soon as the employer is in the same stage.
        LetHeroEnter(game, employer);

        // One point of damage is enough.
        ReceiveHitByHero(game, target: boss, damage: 1);

        int pointsOfMercenary = game.Stage.a_iSelectionPoint;
        Assert.Equal(pointsForFirstBoss, pointsOfMercenary);
    }

    private static void AddBot() => StageClient.AddBot(KQ_ClassType.saber);

    private static void AddMarker(Vector3 place)
    {
        // Objects of the scene have IDs above 20,000.
        const int id = 20007;
        var marker = new SceneObject("marker") { Position = place };
        marker.Add(new KQ_UnitBase { m_eUnitTYPE = KQ_UnitType.Scene }).RegUNIT(id);
    }

    private static ImmortalUnit AddImmortalEnemy()
    {
        var spawn = TestTables.CreateRow<KQ_SpawnData>("iID=1 btRelationType=1");
        spawn.a_vSpawnGroup = new KQ_SpawnGroupData();
        var enemy = new SceneObject("enemy").Add<ImmortalUnit>();
        enemy.ResetDB(vDB: null, spawn, default, default, default, 0, 0);
        enemy.RegUNIT(10001);
        return enemy;
    }

    /// <summary>
    /// Starts a free fight in which a dead hero revives after six seconds, or at once for 20 odin. There is no limit
    /// for revivals.
    /// </summary>
    private static StageClient StartFreeFight()
    {
        var game = new StageClient(KQ_StageType.freefight, "fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;
        return game;
    }

    /// <summary>Ends the stage with an action that names the spawn group of a victory scene.</summary>
    private static void EndWithVictory(KQ_PlayUI stage, string victoryScene)
    {
        TestTables.LoadLevel(
            (KQ_ChartType.Unit, [$"iID=9 strModel=Prefabs/Cutscene/{victoryScene} fScale=1"]),
            (KQ_ChartType.SpawnGroup, ["iID=4 iCountMIN=1 iCountMAX=1 iRate=10000"]),
            (KQ_ChartType.Spawn, ["iID=5 iGroupID=4 iUnitID=9 iRate=100"])
        );
        var endOfStage = TestTables.CreateRow<KQ_ActionData>("iID=1 iParamCount=2 iParam0=1 iParam1=4");
        stage.Start(stage.ExitMission(new KQ_ActionExit(endOfStage, vCtrl: null), vHost: null));
    }

    private static void DefineMercenaryPoints(int forFirstBoss) =>
        KQ_MercenaryExpData.a_dicMercenaryExpData[KQ_MercenaryKindType.Selection] = [
            TestTables.CreateRow<KQ_MercenaryExpData>($"iStageType={StageClient.StageID} iBoss1={forFirstBoss}"),
        ];

    /// <summary>Defines where each team of the stage starts.</summary>
    private static void AddStartPositions(params string[] cellsOfTeams)
    {
        var stage = TestTables.Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, StageClient.StageID)!;
        foreach (var (index, cells) in cellsOfTeams.Index())
            stage.EntryBotData(TestTables.CreateRow<KQ_StageBotData>($"iID={index + 1} {cells}"));
    }

    /// <summary>Adds a short cutscene. The list gets an entry each time the cutscene finishes.</summary>
    private static KQ_CutsceneCtrl AddCutscene(StageClient game, out List<int> finishedCutscenes)
    {
        var cutscene = game.CreateFromLayout(
                """
                <object>
                  <KQ_CutsceneCtrl m_bPauseOnSingle="true" m_vCutsceneOBJ="Prefabs/Cutscene/Cutscene_death" />
                </object>
                """
            )
            .Get<KQ_CutsceneCtrl>()!;
        finishedCutscenes = [];
        cutscene.m_vOnFinish = [new Callback(finishedCutscenes, nameof(finishedCutscenes.Add), 1)];
        return cutscene;
    }

    private static void AddFieldBoss(int id)
    {
        var boss = new SceneObject("boss").Add<KQ_UnitBase>();
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(TestTables.CreateRow<KQ_UnitData>("iID=11 iHP=100"));
        var spawn = TestTables.CreateRow<KQ_SpawnData>("iID=301 btRelationType=1 btSquad=1");
        boss.ResetDB(record, spawn, vBasePOS: default, vPOS: default, vROT: default, iSpawnAnimID: 0, iSpawnBlend: 0);
        boss.RegUNIT(id);
    }

    /// <summary>Lets the hero of another player enter the stage.</summary>
    private static void LetHeroEnter(StageClient game, long id)
    {
        var record = new CC_ENTER(new CC_UNIT_DATA { m_iHP = 100, m_lHostID = id }) { m_lUnitID = id };
        game.Hero.WriteToRecord(record);
        game.Stage.OnCC_ENTER(record);
    }

    /// <summary>Receives a report of the room that the player's hero has hit a unit.</summary>
    private static void ReceiveHitByHero(StageClient game, long target, int damage)
    {
        var hit = new CS_DEFEND_ACK
        {
            m_btAttackTYPE = (byte)KQ_UnitType.Char,
            m_lAttackHost = SampleGame.Account.a_lSerialNO,
            m_lTargetID = target,
            m_iDamage = damage,
        };
        game.Stage.OnCS_DEFEND_ACK(null!, hit);
    }

    private sealed class ImmortalUnit : KQ_UnitBase
    {
        public override bool DoDIE() => false;
    }
}
