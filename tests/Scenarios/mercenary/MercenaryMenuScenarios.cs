using Orvane.Service;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Scenarios;

public sealed class MercenaryMenuScenarios
{
    [Fact]
    public void The_best_mercenary_of_the_week_gets_a_reward_and_a_title_that_survives_a_restart()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, _) => MercenaryPoints.Add(hero, Selection, 750));
        var bo = scenario.StartInTown("Bo", slot: 1);
        ada.OpenMercenaryMenu().Picture("menu");
        Assert.Equal(
            ["1", "750", "Ada", "Sellsword", "500"],
            Texts(ada, "rank0", "points0", "bestName", "title2", "reward")
        );
        ada.Tap("rewardList");
        ada.Picture("rewards");
        Assert.Equal(["Top 10%", "Top 100%", "10,000"], Texts(ada, "band0", "band4", "value7"));
        ada.Back();
        ada.WaitAndTap("ranking");
        ada.WaitForText("Mercenary points 750");
        ada.Picture("ranking");
        ada.Back();
        ada.WaitAndTap("help");
        ada.CloseHelp("mercenary.html").Tap("command");
        ada.WaitFor(() => ada.TextOf("points0") == "0");
        ada.Picture("command");
        Assert.Equal(["-", "-", "10,000"], Texts(ada, "rank0", "title2", "reward"));
        Assert.Null(ada.Find("register"));
        Wear(ada, "Sellsword");
        bo.WaitForText("Sellsword");
        ada.Back();

        scenario.Advance(TimeSpan.FromDays(5) + TimeSpan.FromHours(14));
        ada.WaitFor(() => ada.Account.GetCharacterDB()!.a_vMercenaryTitleDatas.Count == 1);
        long account = ada.Account.a_lSerialNO;
        Assert.Contains(scenario.InService(service => Mailbox.GetMails(service, account)), mail =>
            mail is { Heading: "text_key_mail_mercenary_selection", Resource: KQ_ResourceType.odin, Count: 500 }
        );
        string weekly = Localization.Get("text_key_mercenary_week_selection_8");
        ada.SettleInTown().OpenMercenaryMenu().Picture("new_week");
        Assert.Equal(["0", "750"], Texts(ada, "points0", "points2"));
        Wear(ada, weekly);

        ada = scenario.Restart(ada).ReturnToTown();
        ada.WaitForText(weekly);
        bo.WaitForText(weekly);
        ada.Picture("title");

        // After a reload, the town creates Ada's name plate before the room has sent Ada's ranks again.
        ada.Account.OnSyncAPI();
        ada.Step();
        ada.WaitFor(() => ada.Account.IsIdle && ada.Account.IsSyncAPI());
        var town = ada.Town;
        town.GoToTown();
        ada.WaitFor(() => !town.Exists());
        ada.SettleInTown().WaitForText(weekly);
        Wear(ada.OpenMercenaryMenu(), "None");
        bo.WaitFor(() => !bo.Shows(weekly));
    }

    [Fact]
    public void The_open_mercenary_menu_shows_zero_points_after_the_weekly_reset()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario
            .StartInTown(level: 30, prepare: (hero, _) => MercenaryPoints.Add(hero, Selection, 1))
            .OpenMercenaryMenu();
        Assert.Equal("1", player.TextOf("points0"));

        scenario.Advance(TimeSpan.FromDays(5) + TimeSpan.FromHours(14));
        player.WaitFor(() => player.TextOf("points0") == "0");
        Assert.Empty(player.Account.GetCharacterDB()!.a_vMercenaryTitleDatas);
    }

    [Fact]
    public void Mercenary_tabs_work_after_a_failed_load_and_players_can_see_the_log_and_resign()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown().OpenMercenaryMenu();
        scenario.Faults.Fail(KQ_API.kq_load_mercenary_info, Fault.Refused, 99);
        player.Tap("command");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        scenario.Faults.ClearFaults();
        player.WaitAndTap("selection");
        player.WaitFor(() => player.TextOf("points0") == "0");
        player.Back();

        player.RegisterAsMercenary("friendsOnly").Picture("registered");
        Assert.Equal(KQ_MercenaryType.Community, KQ_ResMGR.a_inst.a_eMercenaryType);
        player.Town.OpenMercenaryExitMenu();
        player.Picture("exit_menu");
        player.Tap("showLog");
        player.WaitForText("No one has hired you yet. Wait in town for an offer.");
        player.Picture("empty_log");
        player.Tap("standing");
        player.Picture("menu_on_duty");
        Assert.Null(player.Find("register"));
        player.Back();
        player.Wait(0.3f);
        player.Back();
        player.Town.OpenMercenaryExitMenu();
        player.Wait(0.4f);
        player.Tap("resign");
        player.WaitFor(() => player.CanTap("mercenaryOff"));
        Assert.Null(player.Find("training"));
    }

    private static string[] Texts(Player player, params string[] names) => Array.ConvertAll(names, player.TextOf);

    private static void Wear(Player player, string title)
    {
        player.Tap("titles");
        player.Picture("titles");
        player.TapInRow(title);
        player.Wait(0.3f);
        Assert.Equal(title, player.TextOf("worn"));
    }
}
