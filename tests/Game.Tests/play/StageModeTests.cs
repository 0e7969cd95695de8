using System.Text;

namespace Orvane.Game.Tests;

public sealed class StageModeTests
{
    [Fact]
    public void Companions_make_a_stage_offline_take_its_core_level_and_head_for_a_mark_that_is_there()
    {
        using var game = new StageClient("btType=5 btUseNET=1 iLevelREV=30", () => AddBots(KQ_ClassType.saber, KQ_ClassType.count));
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
    public void An_enemy_that_will_not_die_holds_the_exit_for_five_seconds_of_play_only()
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
    public void A_free_fighter_is_told_his_streak_and_stands_up_by_himself_when_the_time_is_over()
    {
        using var game = new StageClient("btType=13 fRevivalRemainSec=6 iRevivalCost=20 btRevival=255");
        var hero = game.Stage.a_vMainChar!;
        KQ_AccountCtrl.a_eFreeFightStatus = KQ_FreeFightStatusType.start;
        hero.a_iContinuityKILL = 3;
        hero.SetHP(0);

        game.WaitForText("makes 4 in a row");
        game.Picture("revival");
        game.Back();
        game.Skip(5);
        Assert.Equal((true, "0", null), (hero.IsDie(), game.TextOf("popup_revival/seconds"), game.Stage.a_vResultUI));
        game.Skip(3);

        Assert.Equal((1, 255), (hero.a_iRevival, game.Stage.a_iRevivalLimitCount));
    }

    [Fact]
    public void A_free_fighter_pays_once_for_his_revival_and_his_countdown_waits_for_it()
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

        paid.SetResult(Encoding.UTF8.GetBytes(AccountClient.Reply("Result=0", $"Type={(int)KQ_ResourceType.odin}, Count=5")));
        game.WaitFor(() => !hero.IsDie());
        game.Skip(1);
        Assert.Equal((1, 1), (asked, hero.a_iRevival));
    }

    [Fact]
    public void A_cutscene_that_is_restarted_or_destroyed_gives_play_back_and_finishes_at_most_once()
    {
        using var game = new StageClient();
        var scene = game.Make("""
            <object>
              <KQ_CutsceneCtrl m_bPauseOnSingle="true" m_vCutsceneOBJ="Prefabs/Cutscene/Cutscene_death" />
            </object>
            """).Get<KQ_CutsceneCtrl>()!;
        scene.m_vOnFinish = [new Callback(game.Hero, nameof(KQ_CharacterDB.AddPoint), 1L)];

        scene.ExecCutscene(scene.m_vCutsceneOBJ);
        Assert.True(KQ_UIBase.a_bCanPlay);
        scene.Execute();
        scene.Execute();
        Assert.Equal((false, 0), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));
        game.Pass(1);
        Assert.Equal((true, 1), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));

        scene.Execute();
        scene.Owner.Destroy();
        game.Step();
        Assert.Equal((true, 1), (KQ_UIBase.a_bCanPlay, game.Hero.a_lTerritoryPoint));
    }

    private static void AddBots(params KQ_ClassType[] classes)
    {
        foreach (var kind in classes)
            KQ_ResMGR.a_inst.AddBOT(null, null, null, null, 0, 0, kind, "Kestrel", default, default, KQ_RelationType.alliance, 0, "", -1);
    }

    private sealed class Undying : KQ_UnitBase
    {
        public override bool DoDIE() => false;
    }
}
