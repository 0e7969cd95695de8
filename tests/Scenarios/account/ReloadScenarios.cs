using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>A change goes unheard, the player agrees to load the account again, and then presses the same button once more.</summary>
public sealed class ReloadScenarios : IDisposable
{
    private const int Ember = 21101;
    private const int Earthsplitter = 100011;
    private const int MeteorSlam = 100021;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_button_raises_the_stat_of_the_skill_that_was_chosen()
    {
        var player = scenario.StartHero("ui_scene_stage", gold: 1_000_000, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(29)!.a_lTotalEXP));
        player.WaitAndTap("prepareClose");
        player.Pass(1);
        player.Press(Key.K);
        player.WaitAndTap("takedown/second");
        player.WaitAndTap("learnGold/button");
        player.WaitAndTap("stat3/button");

        LoseAndReload(player, kq_skill_statup, "raiseGold/button");
        player.Tap("raiseGold/button");

        player.WaitFor(() => LevelsOf(player, MeteorSlam).Sum() + LevelsOf(player, Earthsplitter).Sum() == 7);
        Assert.Equal([1, 1, 2], LevelsOf(player, MeteorSlam));
    }

    [Fact]
    public void A_question_from_before_the_reload_is_withdrawn()
    {
        var player = scenario.StartHero("ui_scene_skill", prepare: (hero, ledger) =>
        {
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(11)!.a_lTotalEXP);
            ledger.Pay(KQ_ResourceType.odin, 5000);
        });
        player.WaitAndTap("airborne/second");
        player.WaitAndTap("learnOdin/button");
        player.WaitAndTap("raiseOdin/button");
        player.WaitFor(() => player.Seek("popup_msgbox") != null);
        player.Ask(() => player.Account.Start(player.Account.Load(null)));
        player.WaitFor(() => player.Account.a_iLoads == 2);
        player.Step(2);
        Assert.Null(player.Seek("popup_msgbox"));
        player.WaitFor(() => player.CanTap("raiseOdin/button"));
    }

    [Fact]
    public void The_button_raises_the_stat_of_the_ancient_skill_that_was_chosen()
    {
        var player = scenario.StartHero(KQ_Constant.m_strSceneAncientForce, 80, prepare: (hero, ledger) =>
        {
            hero.Service.Db.Execute($"DELETE FROM ancient_force WHERE character = {hero.Serial}");
            hero.Record.ClearAncient();
            hero.Record.m_dicAncientForce[Ember] = new KQ_AncientForce(Ember, bApplying: true);
            hero.Service.Db.Execute($"INSERT INTO ancient_force (character, set_id, applying) VALUES ({hero.Serial}, {Ember}, 1)");
            ledger.Pay(KQ_ResourceType.gold, 1_000_000);
            AncientForce.Liberate(hero.Record, Ember);
        });
        player.WaitAndTap("stat_1");

        LoseAndReload(player, kq_skill_statup, "btn_skill_up/button");
        player.Tap("btn_skill_up/button");

        player.WaitFor(() => LevelsOf(player, Ember * 10).Sum() == 3);
        Assert.Equal([1, 2], LevelsOf(player, Ember * 10));
    }

    [Fact]
    public void The_new_hero_still_gets_the_set_that_was_drawn()
    {
        var player = scenario.Start().SignIn().Choose("saber");
        player.Tap("otherSet");
        string drawn = player.TextOf("setName");

        LoseAndReload(player, kq_create_char, "start");

        Assert.Equal(("Create", drawn), (player.TextOf("start"), player.TextOf("setName")));
    }

    [Fact]
    public void What_was_chosen_for_a_run_stays_chosen()
    {
        var player = scenario.StartHero("ui_scene_stage", gold: 1_000_000);
        player.WaitAndTap("attack/slot");
        Assert.NotNull(player.Seek("attack/chosen"));

        LoseAndReload(player, kq_stage_start, "start");

        Assert.NotNull(player.Seek("attack/chosen"));
    }

    private static int[] LevelsOf(Player player, int skill) => player.Account.GetCharacterDB()!.a_dicSKILLs[skill].a_iSkillLevel!;

    private void LoseAndReload(Player player, KQ_API call, string button)
    {
        string ignore = Localization.Get("text_key_ui_ignore");
        scenario.Switches.Fail(call, Fault.Refused, 2);
        player.Tap(button);
        player.WaitFor(() => player.CanTap(ignore) || player.Shows(Localization.Get("text_key_error_connect_instability")));
        if (player.CanTap(ignore))
            player.Tap(ignore);
        else
            player.Back();

        player.WaitAndTap(button);
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(() => player.Account.IsSyncAPI());
        player.Pass(1);
        player.WaitFor(() => player.CanTap(button));
    }
}
