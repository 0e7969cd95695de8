using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that the player's selection is kept if the reply to a change is lost and the account is reloaded.
/// </summary>
public sealed class SelectionAfterReloadScenarios : IDisposable
{
    private const int Ember = 21101;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_level_up_button_still_raises_the_selected_skill_stat_after_a_reload()
    {
        var player = scenario.StartHero(KQ_Constant.m_strSceneAncientForce, 80, prepare: (hero, ledger) =>
        {
            hero.Service.Db.Execute($"DELETE FROM ancient_force WHERE character = {hero.Serial}");
            hero.Record.ClearAncient();
            hero.Record.m_dicAncientForce[Ember] = new KQ_AncientForce(Ember, bApplying: true);
            hero.Service.Db.Execute(
                $"INSERT INTO ancient_force (character, set_id, applying) VALUES ({hero.Serial}, {Ember}, 1)"
            );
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
    public void The_ancient_set_rolled_for_a_new_hero_is_kept_after_a_reload()
    {
        var player = scenario.Start().SignIn().Choose("saber");
        player.Tap("otherSet");
        string drawn = player.TextOf("setName");

        LoseAndReload(player, kq_create_char, "start");

        Assert.Equal(("Create", drawn), (player.TextOf("start"), player.TextOf("setName")));
    }

    private static int[] LevelsOf(Player player, int skill) =>
        player.Account.GetCharacterDB()!.a_dicSKILLs[skill].a_iSkillLevel!;

    private void LoseAndReload(Player player, KQ_API call, string button)
    {
        string ignore = Localization.Get("text_key_ui_ignore");
        scenario.Faults.Fail(call, Fault.Refused, 2);
        player.Tap(button);
        player.WaitFor(() =>
            player.CanTap(ignore) || player.Shows(Localization.Get("text_key_error_connect_instability"))
        );
        if (player.CanTap(ignore))
            player.Tap(ignore);
        else
            player.Back();

        player.WaitAndTap(button);
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(() => player.Account.IsSyncAPI());
        player.Wait(1);
        player.WaitFor(() => player.CanTap(button));
    }
}
