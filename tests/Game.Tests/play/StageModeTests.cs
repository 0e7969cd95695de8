using System.Text;

namespace Orvane.Game.Tests;

public sealed class StageModeTests
{
    [Fact]
    public void Bots_make_a_stage_offline_use_its_core_level_and_walk_to_an_existing_marker()
    {
        using var game = new StageClient("btType=5 btUseNET=1 iLevelREV=30", () =>
            AddBots(KQ_ClassType.saber, KQ_ClassType.count)
        );
        var bot = game.Stage.GetBotChar(0)!;
        var mark = new SceneObject("mark").Add(new KQ_UnitBase { m_eUnitTYPE = KQ_UnitType.Scene });
        mark.Owner.Position = new Vector3(5, 0, 5);
        mark.RegUNIT(20007);

        game.Stage.MoveTo();

        Assert.Equal((false, true, null), (game.Stage.a_bUseNET, game.Stage.a_bGameStarted, game.Stage.GetBotChar(1)));
        Assert.Equal((30, 30, true), (game.Hero.GetCoreLevel(), bot.a_vCharacterDB!.GetCoreLevel(), bot.a_isAutoPlay));
        Assert.Equal(mark.Owner.Position, bot.a_vBasePOS);
        game.GoTo("dev_dialogs");
        Assert.Equal(1, game.Hero.GetCoreLevel());
    }

    [Fact]
    public void An_enemy_that_does_not_die_delays_the_exit_by_five_seconds_of_unpaused_play()
    {
        using var game = new StageClient();
        var spawn = TestTables.Make<KQ_SpawnData>("iID=1 btRelationType=1");
        spawn.a_vSpawnGroup = new KQ_SpawnGroupData();
        var enemy = new SceneObject("enemy").Add<Undying>();
        enemy.ResetDB(null, spawn, default, default, default, 0, 0);
        enemy.RegUNIT(10001);
        var box = game.Stage.MessageBox(KQ_MBType.NoneButton, "", null);

        game.Stage.Start(game.Stage.ExitMission(null, null));
        game.Skip(10);
        game.Stage.CloseUI(box);
        game.Skip(4);
        Assert.Null(game.Stage.a_vResultUI);
        game.Skip(2);

        Assert.True(game.Stage.a_vResultUI.Exists() && !enemy.Exists() && game.Stage.a_vUICamera!.Enabled);
    }

    [Fact]
    public void A_hero_killed_in_a_free_fight_sees_the_streak_and_revives_when_the_time_is_up()
    {
        using var game = new StageClient("btType=13 fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        var hero = game.Stage.a_vMainChar!;
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;
        hero.a_iContinuityKILL = 3;
        hero.SetHP(0);

        game.WaitForText("for a streak of 4");
        game.Picture("revival");
        game.Back();
        game.Skip(4);
        Assert.Equal((true, "0", null), (hero.IsDie(), game.TextOf("popup_revival/seconds"), game.Stage.a_vResultUI));
        game.Skip(3);

        Assert.Equal((1, 255), (hero.a_iRevival, game.Stage.a_iRevivalLimitCount));
    }

    [Fact]
    public void A_free_fight_revival_is_paid_once_and_the_countdown_waits_for_the_payment()
    {
        using var game = new StageClient("btType=13 fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        var (hero, paid, asked) = (game.Stage.a_vMainChar!, new TaskCompletionSource<byte[]>(), 0);
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        SampleGame.Account.a_bDBSync = true;
        KQ_APICtrl.SetURL("http://localhost/");
        Web.Transport = (request, _) =>
        {
            bool isRevival = request.Address.Contains(nameof(KQ_API.kq_character_revival));
            asked += isRevival ? 1 : 0;
            return isRevival ? paid.Task : Task.FromResult(Encoding.UTF8.GetBytes(AccountClient.Reply("Result=0", "")));
        };

        hero.SetHP(0);
        game.WaitFor(() => game.CanTap("revive"));
        game.Tap("revive");
        game.Stage.ExecRevival(true);
        game.Skip(7);
        Assert.True(hero.IsDie());

        paid.SetResult(
            Encoding.UTF8.GetBytes(AccountClient.Reply("Result=0", $"Type={(int)KQ_ResourceType.odin}, Count=5"))
        );
        game.WaitFor(() => !hero.IsDie());
        game.Skip(1);
        Assert.Equal((1, 1), (asked, hero.a_iRevival));
    }

    [Fact]
    public void A_cutscene_that_is_restarted_or_destroyed_resumes_play_and_finishes_at_most_once()
    {
        using var game = new StageClient();
        var scene = game.Make(
                """
                <object>
                  <KQ_CutsceneCtrl m_bPauseOnSingle="true" m_vCutsceneOBJ="Prefabs/Cutscene/Cutscene_death" />
                </object>
                """
            )
            .Get<KQ_CutsceneCtrl>()!;
        scene.m_vOnFinish = [new Callback(game.Hero, nameof(KQ_CharacterDB.AddPoint), 1L)];

        scene.ExecCutscene(scene.m_vCutsceneOBJ);
        Assert.True(KQ_UIBase.a_bCanPlay);
        scene.Execute();
        scene.Execute();
        Assert.Equal((false, 0), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));
        game.Wait(1);
        Assert.Equal((true, 1), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));

        scene.Execute();
        scene.Owner.Destroy();
        game.Step();
        Assert.Equal((true, 1), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));
    }

    [Theory]
    [InlineData(KQ_StageType.melee, 1, 4)]
    [InlineData(KQ_StageType.melee, 3, 0)]
    [InlineData(KQ_StageType.battlefield, 3, 0)]
    public void A_hero_moves_to_the_start_position_of_the_team_if_there_is_one(KQ_StageType kind, byte team, float x)
    {
        using var game = new StageClient($"btType={(int)kind}", () => AddPlaces("iID=1 fStartX=-4", "iID=2 fStartX=4"));

        game.Stage.ResetTeamProperty(team);

        Assert.Equal(x, game.Stage.a_vMainChar!.Owner.Position.X, 0.01f);
    }

    [Fact]
    public void Camera_stick_and_hero_face_the_boss_from_both_team_positions_of_a_battlefield()
    {
        using var game = new StageClient("btType=2 btUseNET=1", () => AddPlaces("iID=1", "iID=2 fRotY=180"));

        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!.OnLogin(1, btTEAM: 1);

        Assert.Equal((180, 0), (game.Stage.a_vCamera3D!.a_fDIR, game.Stage.a_vJoystickCtrl!.a_iLocalDIR));
    }

    [Fact]
    public void Plunder_defenders_have_no_revival_limit_and_can_be_on_the_same_team_as_monsters()
    {
        using var game = new StageClient("btType=8 btRevival=3");

        Assert.Equal((255, false), (game.Stage.a_iRevivalLimitCount, game.Stage.m_bCannotBeTeamWithMonster));
    }

    [Theory]
    [InlineData(KQ_StageType.subjugate, false, true)]
    [InlineData(KQ_StageType.subjugate, true, false)]
    [InlineData(KQ_StageType.mission, true, true)]
    public void A_hero_who_is_dead_at_the_end_of_a_field_gets_no_victory_scene(
        KQ_StageType kind,
        bool falls,
        bool cheers
    )
    {
        using var game = new StageClient($"btType={(int)kind} btRevival=3 fRevivalRemainSec=60");
        TestTables.LoadLevel(
            (KQ_ChartType.Unit, ["iID=9 strModel=Prefabs/Cutscene/battlefield_won fScale=1"]),
            (KQ_ChartType.SpawnGroup, ["iID=4 iCountMIN=1 iCountMAX=1 iRate=10000"]),
            (KQ_ChartType.Spawn, ["iID=5 iGroupID=4 iUnitID=9 iRate=100"])
        );
        if (falls)
            game.Stage.a_vMainChar!.SetHP(0);

        var end = TestTables.Make<KQ_ActionData>("iID=1 iParamCount=2 iParam0=1 iParam1=4");
        game.Stage.Start(game.Stage.ExitMission(new KQ_ActionExit(end, null), null));

        Assert.Equal(cheers, game.Stage.m_vRoot3D!.Children.Any(child => child.Name.StartsWith("battlefield_won")));
    }

    [Fact]
    public void Hitting_a_field_boss_earns_mercenary_points_by_its_squad()
    {
        using var game = new StageClient("btType=1", () =>
        {
            KQ_MercenaryExpData.a_dicMercenaryExpData[KQ_MercenaryKindType.Selection] =
            [
                TestTables.Make<KQ_MercenaryExpData>($"iStageType={StageClient.StageID} iBoss1=30"),
            ];
            KQ_ResMGR.a_inst.a_lMercenaryHost = 8;
        });
        var boss = new SceneObject("boss").Add<KQ_UnitBase>();
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(TestTables.Make<KQ_UnitData>("iID=11 iHP=100"));
        boss.ResetDB(
            record,
            TestTables.Make<KQ_SpawnData>("iID=301 btRelationType=1 btSquad=1"),
            default,
            default,
            default,
            0,
            0
        );
        boss.RegUNIT(10001);

        game.Stage.OnCC_ENTER(Bundle());
        game.Stage.OnCS_DEFEND_ACK(
            null!,
            new()
            {
                m_btAttackTYPE = (byte)KQ_UnitType.Char,
                m_lTargetID = 10001,
                m_iDamage = 1,
            }
        );

        Assert.Equal(30, game.Stage.a_iSelectionPoint);

        CC_ENTER Bundle()
        {
            var bundle = new CC_ENTER(new CC_UNIT_DATA { m_iHP = 100, m_lHostID = 8 }) { m_lUnitID = 8 };
            game.Hero.WriteToRecord(bundle);
            return bundle;
        }
    }

    private static void AddPlaces(params string[] rows)
    {
        var stage = TestTables.Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, StageClient.StageID)!;
        Array.ForEach(rows, row => stage.EntryBotData(TestTables.Make<KQ_StageBotData>(row)));
    }

    private static void AddBots(params KQ_ClassType[] classes)
    {
        foreach (var kind in classes)
        {
            KQ_ResMGR.a_inst.AddBOT(
                null,
                null,
                null,
                null,
                0,
                0,
                kind,
                "Kestrel",
                default,
                default,
                KQ_RelationType.alliance,
                0,
                "",
                -1
            );
        }
    }

    private sealed class Undying : KQ_UnitBase
    {
        public override bool DoDIE() => false;
    }
}
