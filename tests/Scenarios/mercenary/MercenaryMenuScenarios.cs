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

    /// <summary>
    /// The menu has a tab with the ranking of all mercenaries, and one with the ranking of the players who hire them.
    /// </summary>
    [Fact]
    public void The_mercenary_menu_shows_the_players_rank_and_reward_in_both_rankings()
    {
        const int PointsOfAda = 750;

        // The best mercenary gets odin, and the last ones get gold, which is worth much less.
        const string RewardForFirstRank = "500";
        const string RewardForLastRanks = "10,000";
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario
            .StartInTown("Ada", level: 30, prepare: (hero, _) => AddMercenaryPoints(hero, PointsOfAda))
            .OpenMercenaryMenu();

        // Ada has more points than the residents, who are simulated players. She also has a title for her points.
        ada.Picture("menu");
        Assert.Equal("1", ada.TextOf(RankThisWeek));
        Assert.Equal($"{PointsOfAda}", ada.TextOf(PointsThisWeek));
        Assert.Equal("Ada", ada.TextOf("bestName"));
        Assert.Equal("Sellsword", ada.TextOf(TitleForTotalPoints));
        Assert.Equal(RewardForFirstRank, ada.TextOf("reward"));

        // Look at the list of the eight rewards: one for each of the first three ranks, and five for all others.
        ada.Tap("rewardList");
        ada.Picture("rewards");
        Assert.Equal("Top 10%", ada.TextOf("band0"));
        Assert.Equal("Top 100%", ada.TextOf("band4"));
        Assert.Equal(RewardForLastRanks, ada.TextOf("value7"));
        ada.PressEscape();

        // Look at the whole ranking and the help.
        ada.WaitAndTap("ranking");
        ada.WaitForText($"Mercenary points {PointsOfAda}");
        ada.Picture("ranking");
        ada.PressEscape();
        ada.WaitAndTap("help");
        ada.CloseHelp("mercenary.html");

        // Ada has never hired a mercenary, so she has no rank in the other ranking.
        ada.Tap("command");
        ada.WaitFor(() => ada.TextOf(PointsThisWeek) == "0");
        ada.Picture("command");
        Assert.Equal("-", ada.TextOf(RankThisWeek));
        Assert.Equal("-", ada.TextOf(TitleForTotalPoints));
        Assert.Equal(RewardForLastRanks, ada.TextOf("reward"));

        // Only the tab for mercenaries has the button to become one.
        Assert.Null(ada.Find("register"));
    }

    [Fact]
    public void The_best_mercenary_of_the_week_gets_a_reward_and_a_title_and_all_begin_again_with_zero_points()
    {
        const int PointsOfAda = 750;
        const int RewardForFirstRank = 500;
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario.StartInTown("Ada", level: 30, prepare: (hero, _) => AddMercenaryPoints(hero, PointsOfAda));
        var bo = scenario.StartInTown("Bo", slot: 1, prepare: (hero, _) => AddMercenaryPoints(hero, 1));
        ada.OpenMercenaryMenu();
        Assert.Equal($"{PointsOfAda}", ada.TextOf(PointsThisWeek));

        // The week ends while Ada's menu is open.
        AdvanceToNextWeek(scenario);

        // The menu shows the new week at once.
        ada.WaitFor(() => ada.TextOf(PointsThisWeek) == "0");

        // Ada gets a title, and a reward by mail.
        ada.WaitFor(() => CountWeeklyTitles(ada) == 1);
        long account = ada.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        var reward = Assert.Single(mails, mail => mail.Heading == "text_key_mail_mercenary_selection");
        Assert.Equal(KQ_ResourceType.odin, reward.Resource);
        Assert.Equal(RewardForFirstRank, reward.Count);

        // Only the first three ranks bring a title. With a single point, Bo was behind the residents, who are simulated
        // players.
        bo.Wait(1);
        Assert.Equal(0, CountWeeklyTitles(bo));

        // Ada's points still count for the ranking of all time.
        ada.ArriveInTown().OpenMercenaryMenu().Picture("new_week");
        Assert.Equal("0", ada.TextOf(PointsThisWeek));
        Assert.Equal($"{PointsOfAda}", ada.TextOf(TotalPoints));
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

        // She gets another title as the best mercenary of the week.
        AdvanceToNextWeek(scenario);
        ada.WaitFor(() => CountWeeklyTitles(ada) == 1);
        string titleOfTheWeek = Localization.Get("text_key_mercenary_week_selection_8");
        SelectTitle(ada.ArriveInTown().OpenMercenaryMenu(), titleOfTheWeek);

        // The title is still there after a restart.
        ada = scenario.RestartGame(ada).ReturnToTown();
        ada.WaitForText(titleOfTheWeek);
        bo.WaitForText(titleOfTheWeek);
        ada.Picture("title");

        // It is also there after Ada's game has loaded her account and the town again.
        ReloadAccountAndTown(ada);
        ada.WaitForText(titleOfTheWeek);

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
        player.Town.OpenMercenaryExitMenu();
        player.Picture("exit_menu");
        player.Tap("showLog");
        player.WaitForText("No one has hired you yet. Wait in town for an offer.");
        player.Picture("empty_log");

        // It leads back to the mercenary menu, which no longer offers to register.
        player.Tap("standing");
        player.Picture("menu_on_duty");
        Assert.Null(player.Find("register"));
        player.PressEscape();
        player.Wait(0.3f);
        player.PressEscape();

        // Resign. Only mercenaries can train, so that button disappears.
        player.Town.OpenMercenaryExitMenu();
        player.Wait(0.4f);
        player.Tap("resign");
        player.WaitFor(() => player.CanTap("mercenaryOff"));
        Assert.Null(player.Find("training"));
    }

    /// <summary>Gives a hero points for work as a mercenary, and not for hiring others.</summary>
    private static void AddMercenaryPoints(Hero hero, int points) => MercenaryPoints.Add(hero, Selection, points);

    private static void AdvanceToNextWeek(Scenario scenario) =>
        scenario.AdvanceClock(TimeSpan.FromDays(5) + TimeSpan.FromHours(14));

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
    /// Loads the account and the town again. The town then creates the player's name plate before the room has sent the
    /// ranks that the title depends on.
    /// </summary>
    private static void ReloadAccountAndTown(Player player)
    {
        player.Account.OnSyncAPI();
        player.Step();
        player.WaitFor(() => player.Account.IsIdle && player.Account.IsSyncAPI());
        var oldTown = player.Town;
        oldTown.GoToTown();
        player.WaitFor(() => !oldTown.Exists());
        player.ArriveInTown();
    }
}
