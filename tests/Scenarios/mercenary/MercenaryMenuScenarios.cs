using Orvane.Service;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the mercenary menu. It has one ranking for mercenaries and one for those who command them. The best of each
/// week get a reward and a title, which everybody in town sees beside the name.
/// </summary>
public sealed class MercenaryMenuScenarios
{
    /// <summary>
    /// There is a ranking for mercenaries ("Selection") and one for those who hire them ("Command"). Both begin again
    /// every week.
    /// </summary>
    [Fact]
    public void The_best_mercenary_of_the_week_gets_a_reward_and_a_title_that_survives_a_restart()
    {
        const int PointsOfAda = 750;
        const int RewardForFirstRank = 500;
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario.StartInTown("Ada", level: 30, prepare: (hero, _) =>
            MercenaryPoints.Add(hero, Selection, PointsOfAda)
        );
        var bo = scenario.StartInTown("Bo", slot: 1);

        // Ada is the best mercenary so far, and already has a title for her points.
        ada.OpenMercenaryMenu().Picture("menu");
        Assert.Equal("1", ada.TextOf("rank0"));
        Assert.Equal($"{PointsOfAda}", ada.TextOf("points0"));
        Assert.Equal("Ada", ada.TextOf("bestName"));
        Assert.Equal("Sellsword", ada.TextOf("title2"));
        Assert.Equal($"{RewardForFirstRank}", ada.TextOf("reward"));

        // Look at the rewards, the ranking and the help.
        ada.Tap("rewardList");
        ada.Picture("rewards");
        Assert.Equal("Top 10%", ada.TextOf("band0"));
        Assert.Equal("Top 100%", ada.TextOf("band4"));
        Assert.Equal("10,000", ada.TextOf("value7"));
        ada.Back();
        ada.WaitAndTap("ranking");
        ada.WaitForText($"Mercenary points {PointsOfAda}");
        ada.Picture("ranking");
        ada.Back();
        ada.WaitAndTap("help");
        ada.CloseHelp("mercenary.html");

        // In the other ranking, Ada has no points, and can only expect the lowest reward. Players can't register there.
        ada.Tap("command");
        ada.WaitFor(() => ada.TextOf("points0") == "0");
        ada.Picture("command");
        Assert.Equal("-", ada.TextOf("rank0"));
        Assert.Equal("-", ada.TextOf("title2"));
        Assert.Equal("10,000", ada.TextOf("reward"));
        Assert.Null(ada.Find("register"));

        // Ada shows the title for her points, and Bo sees it.
        SelectTitle(ada, "Sellsword");
        bo.WaitForText("Sellsword");
        ada.Back();

        // The week ends. Ada gets the reward by mail, and a second title.
        AdvanceToNextWeek(scenario);
        ada.WaitFor(() => ada.Account.GetCharacterDB()!.a_vMercenaryTitleDatas.Count == 1);
        long account = ada.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        var reward = Assert.Single(mails, mail => mail.Heading == "text_key_mail_mercenary_selection");
        Assert.Equal(KQ_ResourceType.odin, reward.Resource);
        Assert.Equal(RewardForFirstRank, reward.Count);

        // The points of this week are 0 again, and those of last week are still there.
        string titleOfTheWeek = Localization.Get("text_key_mercenary_week_selection_8");
        ada.SettleInTown().OpenMercenaryMenu().Picture("new_week");
        Assert.Equal("0", ada.TextOf("points0"));
        Assert.Equal($"{PointsOfAda}", ada.TextOf("points2"));
        SelectTitle(ada, titleOfTheWeek);

        // The title is still there after a restart.
        ada = scenario.Restart(ada).ReturnToTown();
        ada.WaitForText(titleOfTheWeek);
        bo.WaitForText(titleOfTheWeek);
        ada.Picture("title");

        // After a reload, the town creates Ada's name plate before the room has sent Ada's ranks again.
        ada.Account.OnSyncAPI();
        ada.Step();
        ada.WaitFor(() => ada.Account.IsIdle && ada.Account.IsSyncAPI());
        var oldTown = ada.Town;
        oldTown.GoToTown();
        ada.WaitFor(() => !oldTown.Exists());
        ada.SettleInTown().WaitForText(titleOfTheWeek);

        // Without a title, nobody sees one.
        SelectTitle(ada.OpenMercenaryMenu(), "None");
        bo.WaitFor(() => !bo.Shows(titleOfTheWeek));
    }

    [Fact]
    public void The_open_mercenary_menu_shows_zero_points_after_the_weekly_reset()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });

        // The player has earned one point as a mercenary this week.
        var player = scenario
            .StartInTown(level: 30, prepare: (hero, _) => MercenaryPoints.Add(hero, Selection, 1))
            .OpenMercenaryMenu();
        Assert.Equal("1", player.TextOf("points0"));

        // The week ends while the menu is open.
        AdvanceToNextWeek(scenario);

        player.WaitFor(() => player.TextOf("points0") == "0");

        // A single point is not enough for a title.
        Assert.Empty(player.Account.GetCharacterDB()!.a_vMercenaryTitleDatas);
    }

    /// <summary>
    /// The menu has a tab for mercenaries ("selection"), and one for those who hire them ("command").
    /// </summary>
    [Fact]
    public void Mercenary_tabs_work_after_a_failed_load_and_players_can_see_the_log_and_resign()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown().OpenMercenaryMenu();

        // While the service refuses all requests for it, the second tab can't be loaded. The player can return to the
        // first one.
        scenario.Faults.Fail(KQ_API.kq_load_mercenary_info, Fault.Refused, times: 99);
        player.Tap("command");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        scenario.Faults.ClearFaults();
        player.WaitAndTap("selection");
        player.WaitFor(() => player.TextOf("points0") == "0");
        player.Back();

        // Register as a mercenary for friends only. The log is still empty.
        player.RegisterAsMercenary("friendsOnly").Picture("registered");
        Assert.Equal(KQ_MercenaryType.Community, KQ_ResMGR.a_inst.a_eMercenaryType);
        player.Town.OpenMercenaryExitMenu();
        player.Picture("exit_menu");
        player.Tap("showLog");
        player.WaitForText("No one has hired you yet. Wait in town for an offer.");
        player.Picture("empty_log");

        // The menu no longer offers to register.
        player.Tap("standing");
        player.Picture("menu_on_duty");
        Assert.Null(player.Find("register"));
        player.Back();
        player.Wait(0.3f);
        player.Back();

        // Resign. There is no more training.
        player.Town.OpenMercenaryExitMenu();
        player.Wait(0.4f);
        player.Tap("resign");
        player.WaitFor(() => player.CanTap("mercenaryOff"));
        Assert.Null(player.Find("training"));
    }

    private static void AdvanceToNextWeek(Scenario scenario) =>
        scenario.Advance(TimeSpan.FromDays(5) + TimeSpan.FromHours(14));

    /// <summary>Selects the title that everybody sees beside the player's name.</summary>
    private static void SelectTitle(Player player, string title)
    {
        player.Tap("titles");
        player.Picture("titles");
        player.TapInRow(title);
        player.Wait(0.3f);
        Assert.Equal(title, player.TextOf("worn"));
    }
}
