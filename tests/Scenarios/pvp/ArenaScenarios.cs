using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests ranked arena matches against copies of other players, which the AI controls. A match costs one arena key.
/// </summary>
public sealed class ArenaScenarios : IDisposable
{
    private const string SearchContinues = "The search continues while you're in town.";
    private const string TowerMenu = "tower_of_kaya_prepare_popup";

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_arena_menu_shows_ranking_and_rewards_and_the_weekly_reward_comes_by_mail()
    {
        const int OdinForFirstOfDiamondLeague = 180;

        // With these points, the player is the first of the diamond league.
        var player = StartInTown(points: 1390, streak: 3).OpenArena();

        // Wait until the ranking shows the levels of several heroes.
        player.WaitFor(() => player.Texts.Count(text => text.StartsWith("Lv. ")) > 5);
        player.Picture("menu");
        Assert.Equal("Diamond", player.TextOf("league"));
        Assert.Equal("1,390", player.TextOf("points"));
        Assert.Equal($"{OdinForFirstOfDiamondLeague}", player.TextOf("weekly"));

        // Look at the ranking of all leagues, in which somebody has 3,000 points, and at the profile of one of its
        // players.
        player.Tap("allTab");
        player.WaitForText("3,000 points");
        player.TapInRow("Ironvow");
        player.WaitFor(() => player.Town.ShowsProfile);
        player.Wait(0.5f);
        player.Back();

        // The list of rewards marks the player's own league. Another league can be selected.
        player.WaitAndTap("arenaRewards");
        player.WaitForText("Rank 10 and below");
        player.Picture("rewards");
        Assert.True(player.Shows("You"));
        player.Tap("master");

        // The best player of the master league gets 500 odin.
        player.WaitForText("500");
        player.Back();
        player.Wait(0.3f);
        player.CloseArena();

        // The week ends, and the reward is in the mailbox.
        long account = player.Account.a_lSerialNO;
        scenario.Advance(TimeSpan.FromDays(7));
        var mail = scenario.InService(service =>
            Mailbox.GetMails(service, account).Single(one => one.Heading == "text_key_mail_arena_reward")
        );
        Assert.Equal(odin, mail.Resource);
        Assert.Equal(OdinForFirstOfDiamondLeague, mail.Count);
    }

    /// <summary>
    /// The opponent is a copy of another player's hero, which the game controls. Points decide about the ranking, and
    /// each win in a row brings more of them.
    /// </summary>
    [Fact]
    public void The_AI_opponent_fights_back_and_a_lost_win_streak_can_be_restored_for_Odin()
    {
        // Keep the achievements, because one of them counts victories in a row.
        scenario.Meets = Meets.Achievements;
        var player = StartInTown().OpenArena();
        long oldKeys = player.AmountOf(arena_key);
        long oldFame = player.AmountOf(fame);
        long oldOdin = player.AmountOf(odin);

        // A search can be cancelled. The second one leads to a match, and only that costs a key.
        player.Tap("arenaStart");
        player.WaitForText("Looking for an opponent");
        player.Picture("searching");
        player.Tap("cancelMatch");
        player.WaitAndTap("arenaStart");
        player.WaitForDuel().Picture("fight_call");
        Assert.Equal(oldKeys - 1, player.AmountOf(arena_key));
        Assert.True(player.Shows("AI opponent"));

        // The player only watches. The opponent attacks, and also uses skills.
        var hero = player.HeroInStage;
        player.WaitFor(
            () =>
                hero.a_iHP < hero.a_iMaxHP
                && player.Opponent.a_vActiveSkill is { } skill
                && skill.GetSkillGROUP() != KQ_SkillGroup.Basic,
            frames: 900,
            Player.FightFrame
        );
        player.Picture("fight");

        // Win this match and the next one, which completes the achievement for victories in a row. Escape cancels the
        // first search for the next opponent.
        player.Opponent.SetHP(1);
        player.Fight().WaitForDuelResult().Picture("victory", afterSeconds: 1.5f);
        Assert.True(player.Shows("Victory"));
        player.Tap("fightAgain");
        player.WaitForText("Looking for an opponent");
        player.Picture("retry");
        player.Back();
        player.WaitAndTap("fightAgain");
        player.EndMatch(won: true).WaitForText("2 wins in a row");
        const int WinStreakMission = 2111;
        Assert.True(player.Missions.GetMission(KQ_MissionType.loop, WinStreakMission)!.a_bComplete);

        // Lose the third match. The hero is to the left of the result window, and the fight is over.
        player.Tap("fightAgain");
        player.WaitForDuel().GiveUp();
        player.WaitForDuelResult().Picture("broken", afterSeconds: 1.5f);
        float heroX = player.Ask(() => Camera.Main!.WorldToViewport(player.HeroInStage.Owner.Position).X);
        Assert.InRange(heroX, 0.1f, 0.35f);
        int health = player.HeroInStage.a_iHP;
        player.Wait(3);
        Assert.Equal(health, player.HeroInStage.a_iHP);
        Assert.Null(player.Opponent.a_vActiveSkill);

        // The victories have brought 20 and 25 points, and the defeat 10. It ends the streak, and with it the bonus of
        // five points.
        Assert.Equal("55", player.TextOf("verdict/points"));
        Assert.Equal("5 › 0", player.TextOf("bonus"));

        // Pay to keep the streak. The bonus comes back too.
        player.Tap("keepStreak");
        player.WaitForText("2-win streak kept");
        Assert.Equal("60", player.TextOf("verdict/points"));
        const int PriceOfStreak = 100;
        Assert.Equal(oldOdin - PriceOfStreak, player.AmountOf(odin));

        // Each victory has brought 20 fame, and the defeat 10.
        Assert.Equal(oldFame + 20 + 20 + 10, player.AmountOf(fame));

        // The window shows the new amount of odin.
        player.Step();
        Assert.Equal($"{player.AmountOf(odin):N0}", player.TextOf("wallet/odin"));
        player.WaitForDuelResult().Tap("done");
        player.SettleInTown().AssertInSync();

        // All this is still true after a restart.
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown().OpenArena();
        Assert.Equal("60", player.TextOf("points"));
        Assert.Equal("2W 1L", player.TextOf("record"));
        Assert.Equal("2", player.TextOf("streak"));
    }

    /// <summary>
    /// Start asks whether to give up. The buttons that fight must not answer that question, whether the player presses
    /// them fast or slowly.
    /// </summary>
    [Theory]
    [InlineData(0.2f)]
    [InlineData(1.2f)]
    public void Attacks_and_dodges_by_gamepad_do_not_confirm_giving_up(float secondsBetweenPresses)
    {
        var player = StartInTown().OpenArena();
        player.Tap("arenaStart");
        player.WaitForDuel().RequireReactionTime();

        // Press Start in the middle of the fight, and keep attacking and dodging.
        AttackAndDodge(presses: 4);
        player.Press(Key.PadStart);
        player.WaitForText("Give up?");
        AttackAndDodge(presses: 8);

        // Even after a pause, the button for dodging does not agree.
        player.Wait(3);
        player.Press(Key.PadSouth);
        player.Wait(1);
        Assert.True(player.Shows("Give up?"));

        // Only Select gives up.
        player.Press(Key.PadSelect);
        player.WaitFor(() => player.Stage.a_vResultUI.Exists(), frames: 60);

        void AttackAndDodge(int presses)
        {
            for (int press = 0; press < presses; press++)
            {
                // The hero must survive until the end of the test.
                player.HeroInStage.SetHP(player.HeroInStage.a_iMaxHP);

                // PadWest attacks, and PadSouth dodges.
                player.Press(press % 2 == 0 ? Key.PadWest : Key.PadSouth);
                player.Wait(secondsBetweenPresses);
            }
        }
    }

    /// <summary>A premium battle costs odin instead of an arena key, and pays more fame and potions.</summary>
    [Fact]
    public void A_premium_battle_costs_Odin_and_pays_its_premium_even_after_a_defeat()
    {
        var player = StartInTown().OpenArena();
        long oldKeys = player.AmountOf(arena_key);
        long oldOdin = player.AmountOf(odin);
        player.Tap("premium");
        player.Picture("premium_warning");
        player.Answer("text_key_premium_battle_warning", "text_key_ui_ok");

        // Start the match, which counts for missions, and lose it.
        var countedMatches = player.Count(KQ_MissionConditionType.arena_try);
        player.WaitAndTap("arenaStart");
        player.WaitFor(() => countedMatches() is [1]);
        player.WaitForDuel().HeroInStage.SetHP(1);
        player.WaitForDuelResult().Picture("defeat", afterSeconds: 1.5f);
        Assert.True(player.Shows("Defeat"));

        // An ordinary defeat brings only 10 fame and no potions. The match has cost 20 odin instead of a key.
        Assert.Equal("30", player.TextOf("fameGain"));
        Assert.Equal("5", player.TextOf("potionGain"));
        Assert.Equal(oldOdin - 20, player.AmountOf(odin));
        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The game has reported the result only once.
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_result));

        // There was no streak that the player could keep.
        Assert.False(player.CanTap("keepStreak/button"));
    }

    [Fact]
    public void Failed_arena_requests_never_leave_the_player_stuck()
    {
        var player = StartInTown();

        // Close the menu before its data has arrived. It must not open afterwards.
        player.BeginToOpenArena();
        KQ_ArenaPrepareSubCtrl.Current!.OnClose();
        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_info) == 1 && !player.HasRunningCall);
        Assert.False(player.Town.a_bShowsPopup);

        // The game repeats each failed request once by itself, so two failures are needed until it asks the player.
        // First the request for the price fails, and the player repeats it.
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_check_fee, Fault.Refused, times: 2);
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Refused, times: 2);
        player.OpenArena().Tap("arenaStart");
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        player.WaitForText("Looking for an opponent");

        // When an opponent is found, the payment fails. The player ignores that, and can start another search.
        player.Wait(5);
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitFor(() => player.CanTap("arenaStart"));

        // Loading the account again doesn't leave the player stuck either.
        player.Run(player.Account.Load(onFinish: null), Player.FramesToAScene);

        // A full bag doesn't matter, because a match brings no items.
        var bag = player.Account.GetCharacterDB()!.a_vITEMs;
        int oldItemCount = bag.Count;
        const int MoreThanFitsIn = 500;
        bag.AddRange(Enumerable.Repeat(bag[0], MoreThanFitsIn));
        player.WaitAndTap("arenaStart");
        player.WaitForDuel();
        bag.RemoveRange(oldItemCount, MoreThanFitsIn);

        // Change the number of the match, so that the service doesn't know the match whose result the game reports.
        player.Account.GetCharacterDB()!.a_iArenaSerialNo += 9;
        player.EndMatch(won: true).WaitForText("couldn't be confirmed");
        player.Tap("done");
        player.SettleInTown();
    }

    /// <summary>
    /// A match costs an arena key. Players who lose can pay odin to keep their number of wins in a row.
    /// </summary>
    [Fact]
    public void Lost_replies_cost_no_extra_keys_or_Odin_and_do_not_end_the_win_streak()
    {
        const int PriceOfStreak = 100;
        var player = StartInTown(points: 100, streak: 3).OpenArena();
        long oldKeys = player.AmountOf(arena_key);
        long oldOdin = player.AmountOf(odin);

        // Neither the reply to the payment nor that to the automatic retry arrives. The service has charged a key, but
        // the player never gets into the match. So the key comes back when the account is reloaded.
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Lost, times: 2);
        player.Tap("arenaStart");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("arenaStart");
        ReloadAccount();
        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The streak of three wins continues with the next match, and is lost with the one after that.
        player.SettleInTown().OpenArena().Tap("arenaStart");
        player.EndMatch(won: true).WaitForText("4 wins in a row");
        player.Tap("fightAgain");
        player.EndMatch(won: false);

        // Pay to keep the streak. The reply is lost, the second attempt only reloads the account, and the third one
        // succeeds.
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_win_maintain, Fault.Lost, times: 2);
        player.Tap("keepStreak");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("keepStreak");
        ReloadAccount();
        player.WaitAndTap("keepStreak");
        player.WaitForText("4-win streak kept");

        // The streak was paid for once, and so were the two matches.
        Assert.Equal(oldOdin - PriceOfStreak, player.AmountOf(odin));
        Assert.Equal(oldKeys - 2, player.AmountOf(arena_key));

        void ReloadAccount()
        {
            // The game notices that it has missed a reply, and asks to load the account again.
            player.Answer("text_key_error_dbsync", "text_key_ui_continue");
            player.WaitFor(player.Account.IsSyncAPI);
        }
    }

    [Fact]
    public void The_reward_for_a_match_lost_by_a_crash_appears_at_the_next_search()
    {
        var player = StartInTown().OpenArena();
        long oldFame = player.AmountOf(fame);
        player.Tap("arenaStart");
        player.WaitForDuel();

        // The crash ends the match with a defeat, which brings 10 points and 10 fame. The game shows them after the
        // next search.
        player = scenario.Restart(player, afterCrash: true);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown().OpenArena().SearchForOpponent();
        player.Tap("cancelMatch");
        player.WaitFor(() => player.TextOf("points") == "10");

        Assert.Equal(oldFame + 10, player.AmountOf(fame));
        player.AssertInSync();
    }

    [Fact]
    public void Minimising_the_game_in_a_match_asks_whether_to_give_up_but_never_gives_up()
    {
        var player = StartInTown().OpenArena();
        player.Tap("arenaStart");
        player.WaitForDuel();
        for (int time = 1; time <= 3; time++)
        {
            // The player leaves the game, and comes back to the question. "yield" is its button for giving up.
            player.Client.SetMinimised(true);
            player.Client.SetMinimised(false);
            player.Wait(0.5f);
            Assert.True(player.CanTap("yield"), $"There is no question after minimising {time} times.");
        }

        // Escape closes the question, and the match goes on.
        player.Back();
        player.WaitFor(() => player.CanTap("leave"));
    }

    [Fact]
    public void The_search_for_an_opponent_continues_after_the_menu_is_closed()
    {
        var player = StartInTown().OpenArena().SearchForOpponent();

        player.CloseArena();

        // The search goes on. A message says so, and after a while the match begins.
        Assert.True(player.Town.CheckArenaMatching());
        player.WaitForText(SearchContinues);
        player.Picture("goes_on");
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
        player.WaitFor(() => player.Town.CheckArenaMatching());
    }

    [Fact]
    public void Closing_the_menu_does_not_announce_a_search_that_is_being_cancelled()
    {
        // In real time, the game goes on while it waits for a reply.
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
        player.WaitFor(() => !player.Town.CheckArenaMatching());
    }

    [Fact]
    public void Entering_the_tower_just_as_an_opponent_is_found_costs_no_arena_key()
    {
        // The first visit to the menu of the tower opens its help. Close that before the search begins.
        var player = StartInTown().OpenContent("kaya", TowerMenu).CloseHelp("kaya.html");
        long oldTowerKeys = player.AmountOf(kaya_key);
        long oldArenaKeys = player.AmountOf(arena_key);

        // Open the tower's menu while the search continues, and enter as soon as the game asks for an opponent.
        player.OpenArena().SearchForOpponent();
        player.CloseArena();
        player.OpenContent("kaya", TowerMenu);
        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_bot) == 1);
        player.Enters(StageIds.TowerFloor, () => player.Press(Key.Enter)).Wait(3);

        // The player has only paid for the tower.
        Assert.Equal(oldTowerKeys - 1, player.AmountOf(kaya_key));
        Assert.Equal(oldArenaKeys, player.AmountOf(arena_key));
    }

    [Fact]
    public void The_large_arena_window_shows_the_weekly_reward_and_the_time_left()
    {
        const float SecondsInHalfAWeek = 302_400;
        const float SecondsUntilNextRankings = 3725;
        var player = StartInTown();
        var hero = player.Account.GetCharacterDB()!;
        hero.a_eArenaleague = KQ_ArenaLeagueType.Gold;

        // A hero who has not fought this week can expect the lowest reward of the league.
        const string LowestRewardOfGoldLeague = "14,000";
        hero.a_eArenaRewardGrade = 0;
        hero.a_fArenaRewardRemainTime = SecondsInHalfAWeek;

        // Open the window with empty rankings.
        var window = player.Town.AddPopup<KQ_ArenaPrepareCtrl>(KQ_Constant.m_strArenaPreparePopup)!;
        window.SetRankList(vLeague: null, vAll: null, fRefreshSeconds: SecondsUntilNextRankings);
        player.Picture("full_window");

        // Half of the week is over, so the gauge for the time is half full.
        Assert.Equal("3d 12h left", player.TextOf("left"));
        Assert.Equal(0.5f, window.m_vWeeklyRewardGauge.Value);
        Assert.Equal(LowestRewardOfGoldLeague, player.TextOf("weekly"));
        Assert.True(player.Shows("No matches in this league yet"));

        // A button opens the list of all rewards.
        player.Tap("arenaRewards");
        player.WaitForText("Rank 10 and below");
        player.Picture("weekly_popup");

        // A newer service could send a league that this game doesn't know.
        const KQ_ArenaLeagueType UnknownLeague = (KQ_ArenaLeagueType)9;
        hero.a_eArenaleague = UnknownLeague;
        window.ResetArenaPrepare();
        Assert.Equal("", window.m_vTierName.Text);
        Assert.Equal("0", window.m_vRewardValue.Text);
    }

    [Fact]
    public void The_arena_tutorial_ends_with_a_free_unrated_match_against_a_copy_of_the_hero()
    {
        var player = StartBeforeTutorial();
        player.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);
        long oldKeys = player.AmountOf(arena_key);

        // Read the texts, and click what the tutorial highlights. The last click leads into a match.
        TutorialScenarios.Follow(player, KQ_TutorialTYPE.Arena);

        // The opponent has the same name as the player's hero.
        Assert.Contains("Aldric", player.WaitForDuel().Opponent.a_strNickName);
        player.EndMatch(won: true).WaitForText("Victory");

        // The victory brings fame, but no points for the ranking. It has cost no key.
        Assert.Equal("0", player.TextOf("verdict/points"));
        Assert.Equal("20", player.TextOf("fameGain"));
        Assert.Equal(oldKeys, player.AmountOf(arena_key));

        // The tutorial has explained the arena, so its help page doesn't open.
        Assert.Null(player.Find("popup_inapp_webview"));
    }

    /// <summary>The tutorial leads into an arena match. Other matches cost a key.</summary>
    [Fact]
    public void The_arena_tutorial_needs_no_keys_and_does_not_return_once_it_is_finished()
    {
        // The hero has spent all arena keys.
        var player = StartBeforeTutorial(prepare: ledger => ledger.Charge(arena_key, ledger.AmountOf(arena_key)));
        FollowTutorialIntoMatch();

        // After a crash during the match, the tutorial begins again. Closing the window would count as giving up.
        player = scenario.Restart(player, afterCrash: true);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        FollowTutorialIntoMatch();

        // The tutorial is finished with the match, even if the player loses.
        player.EndMatch(won: false);

        // After another restart, it is no longer available.
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown();
        bool canTutorialStart = KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Arena];
        Assert.False(canTutorialStart);

        void FollowTutorialIntoMatch()
        {
            player.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);

            // Read the texts, and click what the tutorial highlights. The last click leads into a match.
            TutorialScenarios.Follow(player, KQ_TutorialTYPE.Arena);
            player.WaitForDuel();
        }
    }

    /// <summary>Holds back the service's replies to a call until the returned source has its result.</summary>
    private static TaskCompletionSource DelayReply(Player player, KQ_API call)
    {
        var transport = player.Ask(() => Web.Transport);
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

    /// <summary>Starts the game with a hero who has just cleared the stage that the arena tutorial requires.</summary>
    private Player StartBeforeTutorial(Action<Ledger>? prepare = null)
    {
        const int RequiredStage = 10900;
        scenario.Meets = Meets.Tutorials;
        int level = scenario.InService(_ => StageRun.FindStageData(RequiredStage)!.a_iCoreLevel) + 1;
        return scenario.StartHero(level: level, prepare: (hero, ledger) =>
        {
            TutorialScenarios.Owing(KQ_TutorialTYPE.Arena)(hero, ledger);
            prepare?.Invoke(ledger);
        });
    }
}
