namespace Orvane.Game.Tests;

/// <summary>Tests rules of a stage that depend on its mode.</summary>
public sealed class StageModeTests
{
    [Fact]
    public void A_stage_with_bots_is_played_alone_and_starts_at_once()
    {
        using var game = new StageClient(KQ_StageType.raid, "btUseNET=1", AddBotAndUnknownClass);

        // The table says that this stage is played in a room, but not if there are bots.
        Assert.False(game.Stage.a_bUseNET);
        Assert.True(game.Stage.a_bGameStarted);
        Assert.True(game.Stage.GetBotChar(iIndex: 0)!.a_isAutoPlay);

        // The second bot has an unknown class, so it is left out.
        Assert.Null(game.Stage.GetBotChar(iIndex: 1));
    }

    [Fact]
    public void In_a_stage_with_a_core_level_the_hero_and_the_bots_fight_at_that_level()
    {
        // The core level determines how strong a unit is. With this value in the table, it is 30 for everybody.
        using var game = new StageClient(KQ_StageType.raid, "btUseNET=1 iLevelREV=30", AddBotAndUnknownClass);

        Assert.Equal(30, game.Hero.GetCoreLevel());
        Assert.Equal(30, game.Stage.GetBotChar(iIndex: 0)!.a_vCharacterDB!.GetCoreLevel());

        // After the stage, the hero has their own core level again.
        game.GoTo("dev_dialogs");
        Assert.Equal(1, game.Hero.GetCoreLevel());
    }

    [Fact]
    public void A_bot_walks_to_the_marker_of_the_stage()
    {
        using var game = new StageClient(KQ_StageType.raid, "btUseNET=1", AddBotAndUnknownClass);

        // Objects of the scene have IDs above 20,000.
        const int idOfMarker = 20007;
        var marker = new SceneObject("marker") { Position = new Vector3(5, 0, 5) };
        marker.Add(new KQ_UnitBase { m_eUnitTYPE = KQ_UnitType.Scene }).RegUNIT(idOfMarker);

        // The stage sends its bots to a marker. Here, there is only one.
        game.Stage.MoveTo();

        // This is the place to which the bot goes when it has no enemy.
        Assert.Equal(marker.Position, game.Stage.GetBotChar(iIndex: 0)!.a_vBasePOS);
    }

    [Fact]
    public void An_enemy_that_does_not_die_delays_the_exit_by_five_seconds_of_unpaused_play()
    {
        using var game = new StageClient();
        var spawn = TestTables.Make<KQ_SpawnData>("iID=1 btRelationType=1");
        spawn.a_vSpawnGroup = new KQ_SpawnGroupData();
        // At the end of a stage, all enemies die before the result appears. This one does not.
        var enemy = new SceneObject("enemy").Add<ImmortalUnit>();
        enemy.ResetDB(null, spawn, default, default, default, 0, 0);
        enemy.RegUNIT(10001);

        // The stage ends while an open message pauses the game.
        var message = game.Stage.MessageBox(KQ_MBType.NoneButton, strMSG: "", vKEYs: null);
        game.Stage.Start(game.Stage.ExitMission(vAction: null, vHost: null));
        game.Skip(10);
        game.Stage.CloseUI(message);

        // The time of the pause did not count, so the exit still waits for the enemy.
        game.Skip(4);
        Assert.Null(game.Stage.a_vResultUI);

        // After five seconds, the enemy is removed, and the result appears.
        game.Skip(2);
        Assert.True(game.Stage.a_vResultUI.Exists());
        Assert.False(enemy.Exists());

        // The player can use the buttons of the result window.
        Assert.True(game.Stage.a_vUICamera!.Enabled);
    }

    /// <summary>In this stage, a dead hero revives after six seconds, or at once for 20 odin, a currency.</summary>
    [Fact]
    public void A_hero_killed_in_a_free_fight_sees_the_streak_and_revives_when_the_time_is_up()
    {
        using var game = new StageClient(KQ_StageType.freefight, "fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        var hero = game.Stage.a_vMainChar!;
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;

        // The hero has defeated three others in a row, and then dies.
        hero.a_iContinuityKILL = 3;
        hero.SetHP(0);

        game.WaitForText("One more for a streak of 4!");
        game.Picture("revival");

        // Escape does not close the window, and the countdown goes on.
        game.Back();
        game.Skip(4);
        Assert.True(hero.IsDie());
        Assert.Equal("0", game.TextOf("popup_revival/seconds"));
        Assert.Null(game.Stage.a_vResultUI);

        // After six seconds, the hero revives without a payment.
        game.Skip(3);
        Assert.Equal(1, hero.a_iRevival);

        // In this stage, heroes can revive as often as they like.
        const int unlimited = 255;
        Assert.Equal(unlimited, game.Stage.a_iRevivalLimitCount);
    }

    /// <summary>In this stage, a dead hero revives after six seconds, or at once for 20 odin, a currency.</summary>
    [Fact]
    public void A_free_fight_revival_is_paid_once_and_the_countdown_waits_for_the_payment()
    {
        using var game = new StageClient(KQ_StageType.freefight, "fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        var hero = game.Stage.a_vMainChar!;
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;
        var replyToPayment = new TaskCompletionSource<string>();
        game.AnswerCalls(KQ_API.kq_character_revival, replyToPayment.Task);
        hero.SetHP(0);
        game.WaitFor(() => game.CanTap("revive"));

        // The player asks for a revival twice, and the reply takes longer than the countdown.
        game.Tap("revive");
        game.Stage.ExecRevival(bPay: true);
        game.Skip(7);
        Assert.True(hero.IsDie());

        // Now the reply arrives. It contains the odin that the player has left.
        replyToPayment.SetResult(AccountClient.Reply("Result=0", $"Type={(int)KQ_ResourceType.odin}, Count=5"));
        game.WaitFor(() => !hero.IsDie());
        game.Skip(1);
        Assert.Equal(1, hero.a_iRevival);
        Assert.Single(game.Calls, nameof(KQ_API.kq_character_revival));
    }

    [Fact]
    public void A_cutscene_that_is_started_twice_pauses_the_game_and_finishes_only_once()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out var finishes);

        cutscene.Execute();
        cutscene.Execute();

        // This is false while the game is paused.
        Assert.False(KQ_UIBase.a_bCanPlay);
        Assert.Empty(finishes);

        // Wait until the cutscene has ended.
        game.Wait(1);
        Assert.True(KQ_UIBase.a_bCanPlay);
        Assert.Single(finishes);
    }

    [Fact]
    public void A_cutscene_that_is_destroyed_lets_the_game_go_on_and_does_not_finish()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out var finishes);
        cutscene.Execute();

        cutscene.Owner.Destroy();
        game.Step();

        // The game is not paused any more.
        Assert.True(KQ_UIBase.a_bCanPlay);
        Assert.Empty(finishes);
    }

    [Fact]
    public void An_animation_cannot_start_a_cutscene_that_does_not_allow_it()
    {
        using var game = new StageClient();
        var cutscene = AddCutscene(game, out _);

        // Events of animations call this.
        cutscene.ExecCutscene(cutscene.m_vCutsceneOBJ);

        // A running cutscene would pause the game.
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Theory]
    [InlineData(KQ_StageType.melee, 1, 4)]
    [InlineData(KQ_StageType.melee, 3, 0)]
    [InlineData(KQ_StageType.battlefield, 3, 0)]
    public void A_hero_moves_to_the_start_position_of_the_team_if_there_is_one(
        KQ_StageType type,
        byte team,
        float expectedX
    )
    {
        // Teams are counted from 0, and only the first two have a position. Others stay at 0.
        using var game = new StageClient(type, prepare: () => AddStartPositions("fStartX=-4", "fStartX=4"));

        game.Stage.ResetTeamProperty(team);

        Assert.Equal(expectedX, game.Stage.a_vMainChar!.Owner.Position.X, 0.01f);
    }

    [Fact]
    public void The_second_team_of_a_battlefield_starts_with_camera_and_stick_towards_the_boss()
    {
        const int opposite = 180;
        using var game = new StageClient(KQ_StageType.battlefield, "btUseNET=1", () =>
            AddStartPositions("", $"fRotY={opposite}")
        );

        // Teams are counted from 0.
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!.OnLogin(iGroupID: 1, btTEAM: 1);

        Assert.Equal(opposite, game.Stage.a_vCamera3D!.a_fDIR);

        // The stick is relative to the camera, so "up" is still towards the boss.
        Assert.Equal(0, game.Stage.a_vJoystickCtrl!.a_iLocalDIR);
    }

    [Fact]
    public void Plunder_defenders_have_no_revival_limit_and_can_be_on_the_same_team_as_monsters()
    {
        const int unlimited = 255;
        using var game = new StageClient(KQ_StageType.plunder, "btRevival=3");

        // The table allows three revivals, but not for defenders.
        Assert.Equal(unlimited, game.Stage.a_iRevivalLimitCount);

        // In other stages, this is true.
        Assert.False(game.Stage.m_bCannotBeTeamWithMonster);
    }

    /// <summary>Trials ("subjugate") are fields. An adventure ("mission") has a victory scene in any case.</summary>
    [Theory]
    [InlineData(KQ_StageType.subjugate, false, true)]
    [InlineData(KQ_StageType.subjugate, true, false)]
    [InlineData(KQ_StageType.mission, true, true)]
    public void A_hero_who_is_dead_at_the_end_of_a_field_gets_no_victory_scene(
        KQ_StageType type,
        bool isHeroDead,
        bool hasVictoryScene
    )
    {
        const string victoryScene = "battlefield_won";
        using var game = new StageClient(type, "btRevival=3 fRevivalRemainSec=60");
        TestTables.LoadLevel(
            (KQ_ChartType.Unit, [$"iID=9 strModel=Prefabs/Cutscene/{victoryScene} fScale=1"]),
            (KQ_ChartType.SpawnGroup, ["iID=4 iCountMIN=1 iCountMAX=1 iRate=10000"]),
            (KQ_ChartType.Spawn, ["iID=5 iGroupID=4 iUnitID=9 iRate=100"])
        );
        if (isHeroDead)
            game.Stage.a_vMainChar!.SetHP(0);

        // The action that ends the stage names the spawn group of the scene.
        var endOfStage = TestTables.Make<KQ_ActionData>("iID=1 iParamCount=2 iParam0=1 iParam1=4");
        game.Stage.Start(game.Stage.ExitMission(new KQ_ActionExit(endOfStage, vCtrl: null), vHost: null));

        var models = game.Stage.m_vRoot3D!.Children.Select(child => child.Name);
        Assert.Equal(hasVictoryScene, models.Any(name => name.StartsWith(victoryScene)));
    }

    /// <summary>The player is a mercenary here. Another player has hired them, and is in the same stage.</summary>
    [Fact]
    public void Hitting_the_first_boss_of_a_field_earns_the_mercenary_points_for_that_boss()
    {
        const long employer = 8;
        const int boss = 10001;
        const int pointsForFirstBoss = 30;
        using var game = new StageClient(KQ_StageType.subjugate, prepare: () =>
        {
            KQ_MercenaryExpData.a_dicMercenaryExpData[KQ_MercenaryKindType.Selection] =
            [
                TestTables.Make<KQ_MercenaryExpData>($"iStageType={StageClient.StageID} iBoss1={pointsForFirstBoss}"),
            ];
            KQ_ResMGR.a_inst.a_lMercenaryHost = employer;
        });
        AddFieldBoss(boss);
        LetHeroEnter(game, employer);

        // One point of damage is enough.
        var hit = new CS_DEFEND_ACK
        {
            m_btAttackTYPE = (byte)KQ_UnitType.Char,
            m_lTargetID = boss,
            m_iDamage = 1,
        };
        game.Stage.OnCS_DEFEND_ACK(null!, hit);

        Assert.Equal(pointsForFirstBoss, game.Stage.a_iSelectionPoint);
    }

    private static void AddBotAndUnknownClass()
    {
        StageClient.AddBot(KQ_ClassType.saber);
        StageClient.AddBot(KQ_ClassType.count);
    }

    /// <summary>Defines where each team of the stage starts.</summary>
    private static void AddStartPositions(params string[] cellsOfTeams)
    {
        var stage = TestTables.Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, StageClient.StageID)!;
        foreach (var (index, cells) in cellsOfTeams.Index())
            stage.EntryBotData(TestTables.Make<KQ_StageBotData>($"iID={index + 1} {cells}"));
    }

    /// <summary>Adds a short cutscene. The list gets an entry each time the cutscene finishes.</summary>
    private static KQ_CutsceneCtrl AddCutscene(StageClient game, out List<int> finishes)
    {
        var cutscene = game.Make(
                """
                <object>
                  <KQ_CutsceneCtrl m_bPauseOnSingle="true" m_vCutsceneOBJ="Prefabs/Cutscene/Cutscene_death" />
                </object>
                """
            )
            .Get<KQ_CutsceneCtrl>()!;
        finishes = [];
        cutscene.m_vOnFinish = [new Callback(finishes, nameof(finishes.Add), 1)];
        return cutscene;
    }

    private static void AddFieldBoss(int id)
    {
        var boss = new SceneObject("boss").Add<KQ_UnitBase>();
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(TestTables.Make<KQ_UnitData>("iID=11 iHP=100"));
        var spawn = TestTables.Make<KQ_SpawnData>("iID=301 btRelationType=1 btSquad=1");
        boss.ResetDB(record, spawn, default, default, default, 0, 0);
        boss.RegUNIT(id);
    }

    /// <summary>Lets the hero of another player enter the stage.</summary>
    private static void LetHeroEnter(StageClient game, long id)
    {
        var record = new CC_ENTER(new CC_UNIT_DATA { m_iHP = 100, m_lHostID = id }) { m_lUnitID = id };
        game.Hero.WriteToRecord(record);
        game.Stage.OnCC_ENTER(record);
    }

    private sealed class ImmortalUnit : KQ_UnitBase
    {
        public override bool DoDIE() => false;
    }
}
