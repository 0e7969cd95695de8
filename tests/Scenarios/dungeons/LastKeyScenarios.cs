using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class LastKeyScenarios : SharedStage
{
    [Fact]
    public void The_last_key_whose_start_went_unheard_still_opens_the_tower()
    {
        var player = Scenario.StartInTown(level: 14, prepare: (_, ledger) => ledger.Charge(kaya_key, 2));
        player.OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
        LoseTheStart(player, () => player.Press(Key.Enter));

        player.Enters(4000001, () => player.Press(Key.Enter));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(20)]
    public void The_days_key_whose_start_went_unheard_still_opens_the_daily_dungeon(int odinHeld)
    {
        var player = Scenario.StartInTown(level: 9, prepare: (_, ledger) => ledger.Charge(odin, (int)ledger.Amount(odin) - odinHeld));
        player.OpenContent("daily", "day_dungeon_prepare_popup").CloseHelp("daily.html");
        var today = KQ_DayDungeonCtrl.GetElementType(player.Account.GetCharacterDB()!.GetTodayReward());
        player.WaitAndTap("dailyElements");
        player.WaitAndTap(today.ToString().ToLowerInvariant());
        player.WaitAndTap("dailyRate");
        player.WaitAndTap("rate1");
        LoseTheStart(player, () => player.WaitAndTap("dailyStart"));

        player.Enters(3010100 + 100 * (int)today, () => player.WaitAndTap("dailyStart"));
    }

    private void LoseTheStart(Player player, Action start)
    {
        Scenario.Switches.Fail(KQ_API.kq_pve_stage_start, Fault.Lost, 2);
        start();
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.Pass(0.5f);
        start();
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Pass(0.5f);
    }
}
