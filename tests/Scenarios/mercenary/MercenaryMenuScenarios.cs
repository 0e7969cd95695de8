using Orvane.Service;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the mercenary menu. It has one ranking for mercenaries and one for those who command them. The best of each
/// week get a reward and a title, which everybody in town sees beside the name.
/// </summary>
public sealed class MercenaryMenuScenarios
{
    // Names of labels in the menu.
    private const string RankThisWeek = "rank0";
    private const string PointsThisWeek = "points0";
    private const string TotalPoints = "points2";
    private const string TitleForTotalPoints = "title2";

    // The best mercenary of a week gets odin, and the last ones get gold, which is worth much less.
    private const int OdinForFirstRank = 500;
    private const int GoldForLastRanks = 10_000;

    [Fact]
    public void The_mercenary_menu_shows_the_players_rank_and_reward_in_both_rankings()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario
            .StartInTown("Ada", level: 30, prepare: (hero, _) => AddMercenaryPoints(hero, 750))
            .OpenMercenaryMenu();

        // Ada has more points than the residents, who are simulated players.
        ada.Picture("menu");
        AssertStanding(ada, rank: "1", points: 750, title: "Sellsword", reward: OdinForFirstRank);
        Assert.Equal("Ada", ada.TextOf("bestName"));
        AssertListOfRewards(ada);
        LookAtWholeRankingAndHelp(ada, expectedPoints: 750);

        // Ada has never hired a mercenary, so she has no rank in the other ranking.
        OpenCommandTab(ada);
        AssertStanding(ada, rank: "-", points: 0, title: "-", reward: GoldForLastRanks);

        // Only the tab for mercenaries has the button to become one.
        Assert.Null(ada.Find("register"));
    }

    [Fact]
    public void The_best_mercenary_of_the_week_gets_a_reward_and_a_title_and_all_begin_again_with_zero_points()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario.StartInTown("Ada", level: 30, prepare: (hero, _) => AddMercenaryPoints(hero, 750));
        var bo = scenario.StartInTown("Bo", slot: 1, prepare: (hero, _) => AddMercenaryPoints(hero, 1));
        ada.OpenMercenaryMenu();
        Assert.Equal("750", ada.TextOf(PointsThisWeek));

        // The week ends while Ada's menu is open. The menu shows the new week at once.
        AdvanceToNextWeek(scenario);
        ada.WaitFor(() => ada.TextOf(PointsThisWeek) == "0");

        // Ada gets a title, and odin by mail. Bo has fewer points than the residents, who are simulated players.
        ada.WaitFor(() => CountWeeklyTitles(ada) == 1);
        Assert.Equal(OdinForFirstRank, ReadMailedOdin(scenario, ada));
        bo.Wait(1);
        Assert.Equal(0, CountWeeklyTitles(bo));

        // Ada's points still count for the ranking of all time.
        ada.ArriveInTown().OpenMercenaryMenu().Picture("new_week");
        Assert.Equal("0", ada.TextOf(PointsThisWeek));
        Assert.Equal("750", ada.TextOf(TotalPoints));
    }

    /// <summary>Mercenaries can select one of their titles, which then appears beside their name.</summary>
    [Fact]
    public void Everybody_in_town_sees_the_selected_mercenary_title_even_after_a_restart()
    {
        using var scenario = new Scenario();
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => AddMercenaryPoints(hero, 750));
        var bo = scenario.StartInTown("Bo", slot: 1);

        // Ada already has a title for her points.
        SelectTitle(ada.OpenMercenaryMenu(), "Sellsword");
        bo.WaitForText("Sellsword");

        // She selects another title, which she gets as the best mercenary of the week. It survives a restart.
        string titleOfTheWeek = WinTitleOfTheWeek(scenario, ada);
        SelectTitle(ada.ArriveInTown().OpenMercenaryMenu(), titleOfTheWeek);
        ada = scenario.RestartGame(ada).ReturnToTown();
        ada.WaitForText(titleOfTheWeek);
        bo.WaitForText(titleOfTheWeek);
        ada.Picture("title");
        AssertTitleSurvivesReload(ada, titleOfTheWeek);

        // Ada selects no title, so Bo sees none.
        SelectTitle(ada.OpenMercenaryMenu(), "None");
        bo.WaitFor(() => !bo.Shows(titleOfTheWeek));
    }

    /// <summary>
    /// The menu has a tab for mercenaries ("selection"), and one for players who hire them ("command").
    /// </summary>
    [Fact]
    public void If_one_tab_of_the_mercenary_menu_cannot_be_loaded_the_player_can_return_to_the_other()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown().OpenMercenaryMenu();

        // The service refuses to load the second tab, however often the game tries. The player ignores the error.
        scenario.Faults.Fail(KQ_API.kq_load_mercenary_info, Fault.Refused, times: 99);
        player.Tap("command");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        scenario.Faults.ClearFaults();

        player.WaitAndTap("selection");

        // The first tab has loaded the player's points. Without them, it would show "-".
        player.WaitFor(() => player.TextOf(PointsThisWeek) == "0");
    }

    /// <summary>Mercenaries wait in town until another player hires them.</summary>
    [Fact]
    public void A_registered_mercenary_can_read_the_log_and_resign()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown();

        // Become a mercenary whom only friends can hire.
        player.RegisterAsMercenary("friendsOnly").Picture("registered");
        Assert.Equal(KQ_MercenaryType.Community, KQ_ResMGR.a_inst.a_eMercenaryType);

        // The log says that nobody has hired the player yet.
        OpenLog(player);
        player.WaitForText("No one has hired you yet. Wait in town for an offer.");
        player.Picture("empty_log");
        LeaveLogThroughMercenaryMenu(player);

        // Resign. Only mercenaries can train, so that button disappears.
        player.Town.OpenMercenaryExitMenu();
        player.Wait(0.4f);
        player.Tap("resign");
        player.Tap("stay");
        player.WaitFor(() => player.CanTap("mercenaryOff"));
        Assert.Null(player.Find("training"));
    }

    /// <summary>Gives a hero points for work as a mercenary, and not for hiring others.</summary>
    private static void AddMercenaryPoints(Hero hero, int points) => MercenaryPoints.Add(hero, Selection, points);

    private static void AdvanceToNextWeek(Scenario scenario) =>
        scenario.AdvanceClock(TimeSpan.FromDays(5) + TimeSpan.FromHours(14));

    /// <summary>Checks the player's own line in the ranking that the mercenary menu shows.</summary>
    private static void AssertStanding(Player player, string rank, int points, string title, int reward)
    {
        Assert.Equal(rank, player.TextOf(RankThisWeek));
        Assert.Equal($"{points}", player.TextOf(PointsThisWeek));
        Assert.Equal(title, player.TextOf(TitleForTotalPoints));
        Assert.Equal($"{reward:N0}", player.TextOf("reward"));
    }

    /// <summary>Looks at the eight rewards: one for each of the first three ranks, and five for all others.</summary>
    private static void AssertListOfRewards(Player player)
    {
        player.Tap("rewardList");
        player.Picture("rewards");
        Assert.Equal("Top 10%", player.TextOf("band0"));
        Assert.Equal("Top 100%", player.TextOf("band4"));
        Assert.Equal($"{GoldForLastRanks:N0}", player.TextOf("value7"));
        player.PressEscape();
    }

    private static void OpenCommandTab(Player player)
    {
        player.Tap("command");
        player.WaitFor(() => player.TextOf(PointsThisWeek) == "0");
        player.Picture("command");
    }

    private static void LookAtWholeRankingAndHelp(Player player, int expectedPoints)
    {
        player.WaitAndTap("ranking");
        player.WaitForText($"Mercenary points {expectedPoints}");
        player.Picture("ranking");
        player.PressEscape();
        player.WaitAndTap("help");
        player.CloseHelp("mercenary.html");
    }

    /// <summary>Returns how much odin the player has got by mail as a mercenary.</summary>
    private static long ReadMailedOdin(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        var reward = Assert.Single(mails, mail => mail.Heading == "text_key_mail_mercenary_selection");
        Assert.Equal(KQ_ResourceType.odin, reward.Resource);
        return reward.Count;
    }

    /// <summary>Ends the week in which the player is the best mercenary, and returns the title for it.</summary>
    private static string WinTitleOfTheWeek(Scenario scenario, Player player)
    {
        AdvanceToNextWeek(scenario);
        player.WaitFor(() => CountWeeklyTitles(player) == 1);
        return Localization.Get("text_key_mercenary_week_selection_8");
    }

    private static void OpenLog(Player player)
    {
        player.Town.OpenMercenaryExitMenu();
        player.Picture("exit_menu");
        player.Tap("showLog");
    }

    /// <summary>
    /// The log leads back to the mercenary menu, which no longer offers to register. Closes both windows.
    /// </summary>
    private static void LeaveLogThroughMercenaryMenu(Player player)
    {
        player.Tap("standing");
        player.Picture("menu_on_duty");
        Assert.Null(player.Find("register"));
        player.PressEscape();
        player.Wait(0.3f);
        player.PressEscape();
    }

    /// <summary>Selects the title that everybody sees beside the player's name.</summary>
    private static void SelectTitle(Player player, string title)
    {
        player.Tap("titles");
        player.Picture("titles");
        player.TapInRow(title);
        player.Wait(0.3f);
        Assert.Equal(title, player.TextOf("worn"));
    }

    /// <summary>Returns how many titles the player has for a rank in the last week.</summary>
    private static int CountWeeklyTitles(Player player) =>
        player.Account.GetCharacterDB()!.a_vMercenaryTitleDatas.Count;

    /// <summary>
    /// Loads the account and the town again, and waits for the title. The town creates the player's name plate before
    /// the room has sent the ranks that the title depends on.
    /// </summary>
    private static void AssertTitleSurvivesReload(Player player, string title)
    {
        player.Account.OnSyncAPI();
        player.Step();
        player.WaitFor(() => player.Account.IsIdle && player.Account.IsSyncAPI());
        var oldTown = player.Town;
        oldTown.GoToTown();
        player.WaitFor(() => !oldTown.Exists());
        player.ArriveInTown();
        player.WaitForText(title);
    }
}
