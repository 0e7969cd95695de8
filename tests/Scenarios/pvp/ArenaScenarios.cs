using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests ranked arena matches against copies of other players, which the AI controls. A match costs one arena key. A
/// victory brings 20 points and 20 fame, and a defeat 10 of each. Each further win in a row brings five points more.
/// After a defeat, players can pay odin to keep this streak. Players are in leagues with rankings and weekly rewards.
/// The search for a live opponent goes on while the menu is closed, and a message says so. The game repeats a failed
/// request once, and then asks the player what to do.
/// </summary>
public sealed class ArenaScenarios : IDisposable
{
    private const string SearchContinues = "The arena keeps looking for another player.";
    private const string TowerMenu = "tower_of_kaya_prepare_popup";

    private const int PriceOfStreak = 100;
    private const string LowestRewardOfGoldLeague = "14,000";

    // Buttons of a gamepad.
    private const Key Attack = Key.PadWest;
    private const Key Dodge = Key.PadSouth;
    private const Key Confirm = Key.PadSelect;

    // The points of the first player in the diamond league, and the reward for that rank.
    private const int PointsOfDiamondLeader = 1390;
    private const int OdinForDiamondLeader = 180;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_arena_menu_shows_the_players_standing_the_ranking_and_the_rewards_of_all_leagues()
    {
        var player = StartInTown(points: PointsOfDiamondLeader, streak: 3).OpenArena();

        // First, the menu shows the player's standing, their reward for this week, and the ranking of their league.
        WaitForRanking(player);
        player.Picture("menu");
        Assert.Equal("Diamond", player.TextOf("league"));
        Assert.Equal($"{PointsOfDiamondLeader}", player.TextOf("points"));
        Assert.Equal($"{OdinForDiamondLeader}", player.TextOf("weekly"));

        LookAtRankingOfAllLeagues(player);

        // The list of rewards first shows the player's own league. "You" marks the reward for the player's rank.
        OpenListOfRewards(player, picture: "rewards");
        Assert.True(player.Shows("You"));

        // The player can look at another league too. Its best player gets 500 odin.
        player.Tap("master");
        player.WaitForText("500");
        CloseListAndMenu(player);
    }

    [Fact]
    public void The_weekly_arena_reward_comes_by_mail()
    {
        var player = StartInTown(points: PointsOfDiamondLeader, streak: 3);
        long account = player.Account.a_lSerialNO;

        scenario.AdvanceClock(TimeSpan.FromDays(7));

        var mail = scenario.InService(service =>
            Mailbox.GetMails(service, account).Single(mail => mail.Heading == "text_key_mail_arena_reward")
        );
        Assert.Equal(odin, mail.Resource);
        Assert.Equal(OdinForDiamondLeader, mail.Count);
    }

    [Fact]
    public void A_match_costs_a_key_and_its_AI_opponent_attacks_until_the_player_gives_up()
    {
        // After two wins, the opponent uses skills.
        var player = StartInTown(points: 40, streak: 2).OpenArena();
        long oldKeys = player.AmountOf(arena_key);

        // The player cancels the first search, which costs nothing. The second one leads to a match.
        player.SearchForOpponent().Picture("searching");
        player.Tap("cancelMatch");
        player.WaitAndTap("arenaStart");
        player.WaitForDuel().Picture("fight_call");
        Assert.Equal(oldKeys - 1, player.AmountOf(arena_key));
        Assert.True(player.Shows("AI opponent"));

        WatchUntilOpponentAttacks(player);
        player.GiveUp();
        player.WaitForDuelResult().Picture("given_up", afterSeconds: 1.5f);

        // The match is over, so the opponent must stop attacking, and the hero must not lose any more health.
        int healthAtTheEnd = player.HeroInStage.a_iHP;
        player.Wait(3);
        Assert.True(player.HeroInStage.a_iHP >= healthAtTheEnd);
        Assert.Null(player.Opponent.a_vActiveSkill);
        AssertHeroIsLeftOfResultWindow(player);
    }

    [Fact]
    public void A_lost_win_streak_can_be_restored_for_odin()
    {
        const int PointsOfMatches = 20 + 25 + 10;
        const int BonusOfStreak = 5;
        var player = StartWithAchievementPopups().OpenArena();
        long oldOdin = player.AmountOf(odin);
        long oldFame = player.AmountOf(fame);

        // The defeat brings no bonus, because it ends the streak.
        WinTwiceAndLose(player);
        Assert.Equal($"{PointsOfMatches}", player.TextOf("verdict/points"));
        Assert.Equal($"{BonusOfStreak} › 0", player.TextOf("bonus"));

        // The player pays to keep the streak, and also gets the bonus for it.
        PayForStreakOfTwo(player);
        Assert.Equal($"{PointsOfMatches + BonusOfStreak}", player.TextOf("verdict/points"));
        Assert.Equal(oldOdin - PriceOfStreak, player.AmountOf(odin));

        Assert.Equal(oldFame + 20 + 20 + 10, player.AmountOf(fame));

        // The streak is still there after a restart.
        player = LeaveMatchAndRestart(player).OpenArena();
        Assert.Equal("2", player.TextOf("streak"));
        Assert.Equal($"{PointsOfMatches + BonusOfStreak}", player.TextOf("points"));
        Assert.Equal("2W 1L", player.TextOf("record"));
    }

    /// <summary>Start asks whether to give up. Players who go on fighting must not agree by accident.</summary>
    [Theory]
    [InlineData(0.2f)]
    [InlineData(1.2f)]
    public void Attacks_and_dodges_by_gamepad_do_not_confirm_giving_up(float secondsBetweenPresses)
    {
        var player = StartMatchAndRequireReactionTime();

        // Press Start in the middle of the fight, and go on fighting.
        AttackAndDodge(player, presses: 4, secondsBetweenPresses);
        player.Press(Key.PadStart);
        player.WaitForText("Give up?");
        AttackAndDodge(player, presses: 8, secondsBetweenPresses);

        // Even when the player has had time to read the question, the button for dodging does not agree.
        player.Wait(3);
        player.Press(Dodge);
        player.Wait(1);
        Assert.True(player.Shows("Give up?"));

        player.Press(Confirm);
        player.WaitFor(() => player.HasResultWindow, frames: 60);
    }

    /// <summary>A premium battle costs odin instead of an arena key, and pays more fame and potions.</summary>
    [Fact]
    public void A_premium_battle_costs_odin_and_pays_its_premium_even_after_a_defeat()
    {
        var player = StartInTown().OpenArena();
        long oldKeys = player.AmountOf(arena_key);
        long oldOdin = player.AmountOf(odin);

        int shownPrice = StartPremiumBattle(player);
        LoseWithWeakenedHero(player);

        // An ordinary match brings no potions.
        Assert.Equal("30", player.TextOf("fameGain"));
        Assert.Equal("5", player.TextOf("potionGain"));
        Assert.Equal(oldOdin - shownPrice, player.AmountOf(odin));
        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The player has not won before, so there is no win streak to pay for.
        Assert.False(player.CanTap("keepStreak/button"));

        // The game has reported the defeat only once.
        Assert.Equal(1, CountRequests(KQ_API.kq_1vs1arena_result));
    }

    [Fact]
    public void The_arena_menu_does_not_open_after_the_player_has_closed_it_while_it_was_loading()
    {
        var player = StartInTown();

        // The player closes the menu while it is still requesting its data.
        player.BeginToOpenArena();
        KQ_ArenaPrepareSubCtrl.Current!.OnClose();

        // Even when the data has arrived, the menu stays closed.
        player.WaitFor(() => CountRequests(KQ_API.kq_1vs1arena_info) == 1 && !player.HasRunningCall);
        Assert.False(player.Town.a_bShowsPopup);
    }

    [Fact]
    public void Failed_arena_requests_never_leave_the_player_stuck()
    {
        var player = StartInTown().OpenArena();
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_check_fee, Fault.Refused, times: 2);
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Refused, times: 2);

        // The game can't load the price of a match. The player retries, and the search begins.
        player.Tap("arenaStart");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");
        player.WaitForText("Looking for an opponent");

        // An opponent is found, but the payment fails. The player ignores that, and the game loads the account again.
        player.Wait(5);
        IgnoreErrorAndReloadAccount(player);

        // The next search leads to a match. The game reports the result for another match, so the service refuses it.
        player.WaitAndTap("arenaStart");
        player.WaitForDuel();
        player.HeroRecord.a_iArenaSerialNo += 9;
        player.EndMatch(won: true).WaitForText("couldn't be confirmed");
        player.Tap("done");
        player.ArriveInTown();
    }

    /// <summary>With a full bag, players can't enter stages in which they could find items.</summary>
    [Fact]
    public void An_arena_match_can_begin_with_a_full_bag_because_it_brings_no_items()
    {
        const int MoreThanFitsIn = 500;
        var player = StartInTown().OpenArena();
        var bag = player.HeroRecord.a_vITEMs;
        bag.AddRange(Enumerable.Repeat(bag[0], MoreThanFitsIn));

        player.Tap("arenaStart");

        player.WaitForDuel();
    }

    /// <summary>The service charges an arena key as soon as an opponent is found.</summary>
    [Fact]
    public void A_key_paid_for_a_match_that_never_began_comes_back_and_the_win_streak_continues()
    {
        var player = StartInTown(points: 100, streak: 3).OpenArena();
        long oldKeys = player.AmountOf(arena_key);

        // The service charges the key, but its reply is lost. The player ignores that, and stays in town.
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Lost, times: 2);
        player.Tap("arenaStart");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // Before the next search, the game loads the account again. The key is back.
        player.WaitAndTap("arenaStart");
        AgreeToReloadAccount(player);
        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The match that never began was no defeat, so the streak goes on.
        player.ArriveInTown().OpenArena().Tap("arenaStart");
        player.EndMatch(won: true).WaitForText("4 wins in a row");
        Assert.Equal(oldKeys - 1, player.AmountOf(arena_key));
    }

    /// <summary>Without a key, another match costs odin. Nobody should pay that with one Enter too many.</summary>
    [Fact]
    public void After_a_match_with_the_last_key_the_default_button_leads_to_the_town()
    {
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) => hero.SetAmount(arena_key, 1)).OpenArena();
        player.Tap("arenaStart");

        player.EndMatch(won: true).Picture("arena_without_keys", afterSeconds: 1.5f);

        Assert.Equal("done", DungeonScenarios.DefaultButtonOfResult());
    }

    [Fact]
    public void A_win_streak_is_paid_for_only_once_even_if_the_replies_are_lost()
    {
        var player = StartInTown(points: 100, streak: 4).OpenArena();
        long oldOdin = player.AmountOf(odin);
        player.Tap("arenaStart");
        player.EndMatch(won: false);

        // The service charges the odin, but its reply is lost. The player ignores that.
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_win_maintain, Fault.Lost, times: 2);
        player.Tap("keepStreak");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // The next click only loads the account again, because the game has missed a reply.
        player.WaitAndTap("keepStreak");
        AgreeToReloadAccount(player);

        // The player clicks once more. The service knows that the streak has been paid for.
        player.WaitAndTap("keepStreak");
        player.WaitForText("4-win streak kept");

        Assert.Equal(oldOdin - PriceOfStreak, player.AmountOf(odin));
    }

    /// <summary>A match that has never ended becomes a defeat when the player searches for the next one.</summary>
    [Fact]
    public void The_reward_for_a_match_lost_by_a_crash_appears_at_the_next_search()
    {
        var player = StartInTown().OpenArena();
        long oldFame = player.AmountOf(fame);
        player.Tap("arenaStart");
        player.WaitForDuel();

        // The game crashes during the match.
        player = scenario.RestartGame(player, afterCrash: true);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);

        // The player gets the reward by starting a search, even if they cancel it.
        player.ArriveInTown().OpenArena().SearchForOpponent();
        player.Tap("cancelMatch");
        player.WaitFor(() => player.CanTap("arenaStart"));

        // The menu shows the new points when it is opened again.
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().OpenArena();
        player.WaitFor(() => player.TextOf("points") == "10");

        Assert.Equal(oldFame + 10, player.AmountOf(fame));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Minimising_the_game_in_a_match_asks_whether_to_give_up_but_never_gives_up()
    {
        var player = StartInTown().OpenArena();
        player.Tap("arenaStart");
        player.WaitForDuel();

        // The question must wait for an answer, however often the player leaves the game and comes back.
        for (int time = 1; time <= 3; time++)
        {
            player.Client.SetMinimised(true);
            player.Client.SetMinimised(false);
            player.Wait(0.5f);

            // The question has a button for giving up.
            Assert.True(player.CanTap("yield"), $"There is no question after minimising {time} times.");
        }

        // Escape closes the question, and the match goes on.
        player.PressEscape();
        player.WaitFor(() => player.CanTap("leave"));
    }

    [Fact]
    public void The_search_for_an_opponent_only_ends_with_a_copy_while_the_menu_is_open()
    {
        var player = StartInTown().OpenArena().SearchForOpponent();

        player.CloseArena();

        // Meanwhile, others can invite or challenge the player.
        Assert.False(player.Town.CheckArenaMatching());
        player.WaitForText(SearchContinues);
        player.Picture("goes_on");

        // With an open menu, the game would ask for a copy after five seconds.
        player.Wait(10);
        Assert.Equal(0, CountRequests(KQ_API.kq_1vs1arena_bot));

        player.OpenArena();
        Assert.True(player.Shows("Looking for an opponent"));
        player.WaitForDuel();
    }

    [Fact]
    public void Closing_the_menu_announces_a_search_that_is_still_starting()
    {
        // In real time, the game goes on while it waits for a reply.
        scenario.RealTime = true;
        var player = StartInTown().OpenArena();

        // The player starts the search, and closes the menu before the service has replied.
        var delayedReply = DelayReply(player, KQ_API.kq_1vs1arena_check_fee);
        player.Tap("arenaStart");

        player.CloseArena();
        player.Step(2);
        Assert.True(player.Shows(SearchContinues));

        // Now the reply arrives, and the search begins.
        delayedReply.SetResult();
        player.WaitFor(() => KQ_ArenaPrepareSubCtrl.Current!.IsMatching());
    }

    [Fact]
    public void Closing_the_menu_does_not_announce_a_search_that_is_being_cancelled()
    {
        scenario.RealTime = true;
        var player = StartInTown().OpenArena();

        // The player cancels the search, and closes the menu before the service has replied.
        var delayedReply = DelayReply(player, KQ_API.kq_1vs1arena_cancel);
        player.Tap("arenaStart");
        player.WaitAndTap("cancelMatch");

        player.CloseArena();
        player.Step(2);
        Assert.False(player.Shows(SearchContinues));

        // Now the reply arrives, and the search is over.
        delayedReply.SetResult();
        player.WaitFor(() => !KQ_ArenaPrepareSubCtrl.Current!.IsMatching());
    }

    /// <summary>If the player enters a stage before the search ends, there is no match to pay for.</summary>
    [Fact]
    public void Entering_the_tower_just_as_an_opponent_is_found_costs_no_arena_key()
    {
        // The first visit to the menu of the tower opens its help. Close that before the search begins.
        var player = StartInTown().OpenTownWindow("kaya", TowerMenu).CloseHelp("kaya.html");
        long oldTowerKeys = player.AmountOf(kaya_key);
        long oldArenaKeys = player.AmountOf(arena_key);

        // Search for an opponent, and open the menu of the tower meanwhile.
        player.OpenArena().SearchForOpponent();
        player.CloseArena();
        player.OpenTownWindow("kaya", TowerMenu);

        // Another player's search finds the player. At this moment, Enter clicks the button that leads into the tower.
        var opponent = scenario.StartInTown("Brenna", level: 30, slot: 1).OpenArena();
        opponent.Tap("arenaStart");
        player.EnterStageBy(StageIds.TowerFloor, () => player.Press(Key.Enter)).Wait(3);
        opponent.WaitFor(() => opponent.HeroRecord.a_iArenaSerialNo > 0);

        // The player has only paid for the tower.
        Assert.Equal(oldTowerKeys - 1, player.AmountOf(kaya_key));
        Assert.Equal(oldArenaKeys, player.AmountOf(arena_key));
    }

    [Fact]
    public void The_large_arena_window_shows_the_weekly_reward_and_the_time_left()
    {
        const float HalfAWeek = 3.5f * 24 * 60 * 60;
        var player = StartInTown();
        var window = OpenLargeWindow(player, KQ_ArenaLeagueType.Gold, secondsLeft: HalfAWeek);
        Assert.True(player.Shows("No matches in this league yet"));

        // The first match of the week would bring the lowest reward of the league.
        Assert.Equal(LowestRewardOfGoldLeague, player.TextOf("weekly"));

        // Half of the week is left.
        Assert.Equal("3d 12h left", player.TextOf("left"));
        Assert.Equal(0.5f, window.m_vWeeklyRewardGauge.Value);
        OpenListOfRewards(player, picture: "weekly_popup");

        // In a league that the game doesn't know, the window shows no reward. A newer service could send that.
        player.HeroRecord.a_eArenaleague = (KQ_ArenaLeagueType)9;
        window.ResetArenaPrepare();
        Assert.Equal("", window.m_vTierName.Text);
        Assert.Equal("0", window.m_vRewardValue.Text);
    }

    [Fact]
    public void The_arena_tutorial_ends_in_the_menu_which_can_be_used_at_once()
    {
        var player = StartBeforeTutorial().ArriveInTown().OpenTownWindow("arena", "arena_prepare_popup_01");

        TutorialScenarios.Follow(player, KQ_TutorialTYPE.Arena);

        player.Wait(0.5f);
        player.Picture("after_tutorial");
        long oldKeys = player.AmountOf(arena_key);
        player.Tap("arenaStart");
        player.WaitForDuel();
        Assert.Equal(oldKeys - 1, player.AmountOf(arena_key));
    }

    [Fact]
    public void The_arena_tutorial_can_begin_a_free_unrated_match_against_a_copy_of_the_hero()
    {
        var player = StartBeforeTutorial();
        long oldKeys = player.AmountOf(arena_key);

        BeginMatchOfTutorial(player);

        // The opponent has the same name as the player's hero.
        Assert.Contains("Aldric", player.Opponent.a_strNickName);

        // A victory brings fame, but no points for the ranking.
        player.EndMatch(won: true).WaitForText("Victory");
        Assert.Equal("20", player.TextOf("fameGain"));
        Assert.Equal("0", player.TextOf("verdict/points"));

        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The help page of the arena, which usually opens at the first visit, is not needed after the tutorial.
        Assert.Null(player.Find("popup_inapp_webview"));
    }

    /// <summary>If the arena tutorial begins a match, it is finished when this match has ended.</summary>
    [Fact]
    public void The_arena_tutorial_returns_after_a_crash_but_not_after_its_match_was_lost()
    {
        // Take all arena keys from the hero, because the match of the tutorial must be free.
        var player = StartBeforeTutorial(prepare: ledger => ledger.Charge(arena_key, ledger.AmountOf(arena_key)));
        BeginMatchOfTutorial(player);

        // The game crashes during the match, so the tutorial begins again.
        player = scenario.RestartGame(player, afterCrash: true);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        BeginMatchOfTutorial(player);

        player.EndMatch(won: false);

        // After another restart, the tutorial is not available any more.
        player = scenario.RestartGame(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.ArriveInTown();
        bool canTutorialStart = KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Arena];
        Assert.False(canTutorialStart);
    }

    /// <summary>Waits for the rows of the ranking, each of which has a level.</summary>
    private static void WaitForRanking(Player player) =>
        player.WaitFor(() => player.Texts.Count(text => text.StartsWith("Lv. ")) > 5);

    /// <summary>Opens the tab with this ranking. Ironvow leads it with 3,000 points, and has a profile.</summary>
    private static void LookAtRankingOfAllLeagues(Player player)
    {
        player.Tap("allTab");
        player.WaitForText("3,000 points");
        player.TapInRow("Ironvow");
        player.WaitFor(() => player.Town.ShowsProfile);
        player.Wait(0.5f);
        player.PressEscape();
    }

    private static void OpenListOfRewards(Player player, string picture)
    {
        player.WaitAndTap("arenaRewards");
        player.WaitForText("Rank 10 and below");
        player.Picture(picture);
    }

    /// <summary>Presses Escape twice, which first closes the list of rewards, and then the menu.</summary>
    private static void CloseListAndMenu(Player player)
    {
        player.PressEscape();
        player.Wait(0.3f);
        player.CloseArena();
    }

    /// <summary>Opens the window with empty rankings, for a player who has not fought yet this week.</summary>
    private static KQ_ArenaPrepareCtrl OpenLargeWindow(Player player, KQ_ArenaLeagueType league, float secondsLeft)
    {
        const int NoRankYet = 0;
        const float AnHour = 60 * 60;
        var hero = player.HeroRecord;
        hero.a_eArenaleague = league;
        hero.a_eArenaRewardGrade = NoRankYet;
        hero.a_fArenaRewardRemainTime = secondsLeft;
        var window = player.Town.AddPopup<KQ_ArenaPrepareCtrl>(KQ_Constant.m_strArenaPreparePopup)!;
        window.SetRankList(vLeague: null, vAll: null, fRefreshSeconds: AnHour);
        player.Picture("full_window");
        return window;
    }

    /// <summary>Waits without acting, until the opponent has hit the hero and uses a skill.</summary>
    private static void WatchUntilOpponentAttacks(Player player)
    {
        var hero = player.HeroInStage;
        player.WaitFor(
            () => hero.a_iHP < hero.a_iMaxHP && IsOpponentUsingSkill(),
            frames: 900,
            Player.FightFrameSeconds
        );
        player.Picture("fight");

        bool IsOpponentUsingSkill() =>
            player.Opponent.a_vActiveSkill is { } skill && skill.GetSkillGROUP() != KQ_SkillGroup.Basic;
    }

    /// <summary>
    /// Checks that the hero is in the left third of the screen, where the result window does not hide them.
    /// </summary>
    private static void AssertHeroIsLeftOfResultWindow(Player player)
    {
        var hero = player.HeroInStage;
        float heroX = player.InGame(() => Camera.Main!.WorldToViewport(hero.Owner.Position).X);
        Assert.InRange(heroX, 0.1f, 0.35f);
    }

    /// <summary>
    /// Presses the buttons for attacking and dodging in turn. Heals the hero meanwhile, who must survive until the end
    /// of the test.
    /// </summary>
    private static void AttackAndDodge(Player player, int presses, float secondsBetweenPresses)
    {
        for (int press = 0; press < presses; press++)
        {
            player.HeroInStage.SetHP(player.HeroInStage.a_iMaxHP);
            player.Press(press % 2 == 0 ? Attack : Dodge);
            player.Wait(secondsBetweenPresses);
        }
    }

    /// <summary>Wins two matches, and loses one. The achievement for wins in a row counts them.</summary>
    private static void WinTwiceAndLose(Player player)
    {
        const int AchievementForWinsInARow = 2111;
        player.Tap("arenaStart");
        player.EndMatch(won: true).Tap("fightAgain");
        player.EndMatch(won: true).WaitForText("2 wins in a row");
        Assert.Equal(2, player.Missions.GetMission(KQ_MissionType.loop, AchievementForWinsInARow)!.a_iProgressValue);
        player.Tap("fightAgain");
        player.EndMatch(won: false).Picture("broken", afterSeconds: 1.5f);
    }

    /// <summary>Pays to keep the streak, and checks that the result window shows how much odin is left.</summary>
    private static void PayForStreakOfTwo(Player player)
    {
        player.Tap("keepStreak");
        player.WaitForText("2-win streak kept");
        player.Step();
        Assert.Equal($"{player.AmountOf(odin):N0}", player.TextOf("wallet/odin"));
    }

    private Player LeaveMatchAndRestart(Player player)
    {
        player.WaitForDuelResult().Tap("done");
        player.ArriveInTown().AssertSameDataAsService();
        player = scenario.RestartGame(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        return player.ArriveInTown();
    }

    /// <summary>
    /// Chooses a premium battle, and starts it. It counts for the mission to fight in the arena, like any other match.
    /// </summary>
    /// <summary>Starts a match for odin, and returns the price that the start button has shown.</summary>
    private static int StartPremiumBattle(Player player)
    {
        player.Tap("premium");
        player.Picture("premium_warning");
        player.AnswerMessageBox("text_key_premium_battle_warning", "text_key_ui_ok");
        int shownPrice = int.Parse(player.TextOf("arenaStart/amount"));
        var getMissionProgress = player.TrackMissionProgress(KQ_MissionConditionType.arena_try);
        player.WaitAndTap("arenaStart");
        player.WaitFor(() => getMissionProgress() is [1]);
        return shownPrice;
    }

    private static void LoseWithWeakenedHero(Player player)
    {
        player.WaitForDuel().HeroInStage.SetHP(1);
        player.WaitForDuelResult().Picture("defeat", afterSeconds: 1.5f);
        Assert.True(player.Shows("Defeat"));
    }

    private static void IgnoreErrorAndReloadAccount(Player player)
    {
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        player.WaitFor(() => player.CanTap("arenaStart"));
        player.Run(player.Account.Load(onFinish: null), Player.FramesToAScene);
    }

    /// <summary>Returns how often the service has received this request.</summary>
    private int CountRequests(KQ_API request) => scenario.Faults.CountOf(request);

    /// <summary>Holds back the service's replies to a call until the returned source has its result.</summary>
    private static TaskCompletionSource DelayReply(Player player, KQ_API call)
    {
        var transport = player.InGame(() => Web.Transport);
        var released = new TaskCompletionSource();
        Web.Transport = async (request, abort) =>
        {
            if (request.Address.Contains($"/{call}."))
                await released.Task;
            return await transport(request, abort);
        };
        return released;
    }

    /// <summary>Starts the game with a hero of level 30, who has these points and wins in a row in the arena.</summary>
    private Player StartInTown(int points = 0, int streak = 0) => scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            if (points > 0)
            {
                var standing = new ArenaStanding(
                    hero.Serial,
                    hero.Account,
                    points,
                    Wins: streak,
                    Losses: 1,
                    Streak: streak
                );
                ArenaStandings.Save(hero.Service.Db, standing);
            }
        });

    /// <summary>As in the real game, a press doesn't count on something that has only just appeared.</summary>
    private Player StartMatchAndRequireReactionTime()
    {
        var player = StartInTown().OpenArena();
        player.Tap("arenaStart");
        player.WaitForDuel().RequireReactionTime();
        return player;
    }

    private Player StartWithAchievementPopups()
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        return StartInTown();
    }

    /// <summary>Starts the game with a hero for whom the arena has just been unlocked.</summary>
    private Player StartBeforeTutorial(Action<Ledger>? prepare = null)
    {
        scenario.AutomaticPopups = AutomaticPopups.Tutorials;
        return scenario.StartHero(level: 9, prepare: (_, ledger) => prepare?.Invoke(ledger));
    }

    /// <summary>Opens the arena with its tutorial, and clicks the spot that leads into a match.</summary>
    private static void BeginMatchOfTutorial(Player player)
    {
        player.ArriveInTown().OpenTownWindow("arena", "arena_prepare_popup_01");
        TutorialScenarios.ClickUnusedSpot(player, "arenaStartSpot");
        player.WaitForDuel();
    }

    /// <summary>Answers the question that opens after an ignored error, because the game has missed a reply.</summary>
    private static void AgreeToReloadAccount(Player player)
    {
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
    }
}
