using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class ArenaScenarios : IDisposable
{
    private const string GoesOn = "The search continues while you're in town.";

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_arena_menu_shows_ranking_and_rewards_and_the_weekly_reward_comes_by_mail()
    {
        var player = Enter(points: 1390, streak: 3).OpenArena();
        player.WaitFor(() => player.Texts.Count(text => text.StartsWith("Lv. ")) > 5);
        player.Picture("menu");
        Assert.Equal(
            ("Diamond", "1,390", "180"),
            (player.TextOf("league"), player.TextOf("points"), player.TextOf("weekly"))
        );

        player.Tap("allTab");
        player.WaitForText("3,000 points");
        player.TapInRow("Ironvow");
        player.WaitFor(() => player.Town.ShowsProfile);
        player.Wait(0.5f);
        player.Back();
        player.WaitAndTap("arenaRewards");
        player.WaitForText("Rank 10 and below");
        player.Picture("rewards");
        Assert.True(player.Shows("You"));
        player.Tap("master");
        player.WaitForText("500");
        player.Back();
        player.Wait(0.3f);
        player.Back();
        player.WaitFor(() => player.Find("arenaLeague") == null);

        long account = player.Account.a_lSerialNO;
        scenario.Advance(TimeSpan.FromDays(7));
        var mail = scenario.InService(service =>
            Mailbox.GetMails(service, account).Single(one => one.Heading == "text_key_mail_arena_reward")
        );
        Assert.Equal((odin, 180), (mail.Resource, mail.Count));
    }

    [Fact]
    public void The_AI_opponent_fights_back_and_a_lost_win_streak_can_be_restored_for_Odin()
    {
        scenario.Meets = Meets.Achievements;
        var player = Enter().OpenArena();
        long Held(KQ_ResourceType type) => player.Account.GetResources(type);
        var (keys, fameBefore, odinBefore) = (Held(arena_key), Held(fame), Held(odin));
        player.Tap("arenaStart");
        player.WaitForText("Looking for an opponent");
        player.Picture("searching");
        player.Tap("cancelMatch");
        player.WaitAndTap("arenaStart");
        player.ReachTheRing().Picture("fight_call");
        Assert.Equal(keys - 1, Held(arena_key));
        Assert.True(player.Shows("AI opponent"));

        var hero = player.Stage.a_vMainChar!;
        player.WaitFor(
            () =>
                hero.a_iHP < hero.a_iMaxHP
                && player.Opponent.a_vActiveSkill is { } skill
                && skill.GetSkillGROUP() != KQ_SkillGroup.Basic,
            900,
            Player.FightFrame
        );
        player.Picture("fight");
        player.Opponent.SetHP(1);
        player.Fight().AwaitVerdict().Picture("victory", 1.5f);
        Assert.True(player.Shows("Victory"));

        player.Tap("fightAgain");
        player.WaitForText("Looking for an opponent");
        player.Picture("retry");
        player.Back();
        player.WaitAndTap("fightAgain");
        player.EndMatch(won: true).WaitForText("2 wins in a row");
        Assert.True(player.Missions.GetMission(KQ_MissionType.loop, 2111)!.a_bComplete);

        player.Tap("fightAgain");
        player.ReachTheRing().GiveUp();
        player.AwaitVerdict().Picture("broken", 1.5f);
        Assert.InRange(
            player.Ask(() => Camera.Main!.WorldToViewport(player.Stage.a_vMainChar!.Owner.Position).X),
            0.1f,
            0.35f
        );
        int life = player.Stage.a_vMainChar!.a_iHP;
        player.Wait(3);
        Assert.Equal((life, null), (player.Stage.a_vMainChar.a_iHP, player.Opponent.a_vActiveSkill));
        Assert.Equal(("55", "5 › 0"), (player.TextOf("verdict/points"), player.TextOf("bonus")));
        player.Tap("keepStreak");
        player.WaitForText("2-win streak kept");
        Assert.Equal(
            ("60", odinBefore - 100, fameBefore + 50),
            (player.TextOf("verdict/points"), Held(odin), Held(fame))
        );
        player.Step();
        Assert.Equal($"{Held(odin):N0}", player.TextOf("wallet/odin"));
        player.AwaitVerdict().Tap("done");
        player.SettleInTown().AssertInSync();

        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown().OpenArena();
        Assert.Equal(("60", "2W 1L", "2"), (player.TextOf("points"), player.TextOf("record"), player.TextOf("streak")));
    }

    [Theory]
    [InlineData(0.2f)]
    [InlineData(1.2f)]
    public void Attacks_and_dodges_by_gamepad_do_not_confirm_giving_up(float pause)
    {
        var player = Enter().OpenArena();
        player.Tap("arenaStart");
        player.ReachTheRing().RequireReactionTime();
        Strike(4);
        player.Press(Key.PadStart);
        player.WaitForText("Give up?");
        Strike(8);
        player.Wait(3);
        player.Press(Key.PadSouth);
        player.Wait(1);
        Assert.True(player.Shows("Give up?"));

        player.Press(Key.PadSelect);
        player.WaitFor(() => player.Stage.a_vResultUI.Exists(), frames: 60);

        void Strike(int blows)
        {
            for (int blow = 0; blow < blows; blow++)
            {
                player.Stage.a_vMainChar!.SetHP(player.Stage.a_vMainChar.a_iMaxHP);
                player.Press(blow % 2 == 0 ? Key.PadWest : Key.PadSouth);
                player.Wait(pause);
            }
        }
    }

    [Fact]
    public void A_premium_battle_costs_Odin_and_pays_its_premium_even_after_a_defeat()
    {
        var player = Enter().OpenArena();
        var (keys, odinBefore) = (player.Account.GetResources(arena_key), player.Account.a_lOdin);
        player.Tap("premium");
        player.Picture("premium_warning");
        player.Answer("text_key_premium_battle_warning", "text_key_ui_ok");
        var tries = player.Count(KQ_MissionConditionType.arena_try);
        player.WaitAndTap("arenaStart");
        player.WaitFor(() => tries() is [1]);
        player.ReachTheRing().Stage.a_vMainChar!.SetHP(1);
        player.AwaitVerdict().Picture("defeat", 1.5f);

        Assert.Equal(
            ("30", "5", true),
            (player.TextOf("fameGain"), player.TextOf("potionGain"), player.Shows("Defeat"))
        );
        Assert.Equal((keys, odinBefore - 20), (player.Account.GetResources(arena_key), player.Account.a_lOdin));
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_result));
        Assert.False(player.CanTap("keepStreak/button"));
    }

    [Fact]
    public void Failed_arena_requests_never_leave_the_player_stuck()
    {
        var player = Enter();
        player.Ask(() => KQ_ResMGR.a_inst.a_CheckArenaExplanation = true);
        player.Town.ArenaPrepareBegin();
        KQ_ArenaPrepareSubCtrl.Current!.OnClose();
        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_info) == 1 && !player.Account.m_bAPIProcess);
        Assert.False(player.Town.a_bShowsPopup);

        scenario.Faults.Fail(KQ_API.kq_1vs1arena_check_fee, Fault.Refused, 2);
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Refused, 2);
        player.OpenArena().Tap("arenaStart");
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        player.WaitForText("Looking for an opponent");
        player.Wait(5);
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitFor(() => player.CanTap("arenaStart"));
        player.Run(player.Account.Load(null), Player.FramesToAScene);

        var bag = player.Account.GetCharacterDB()!.a_vITEMs;
        int held = bag.Count;
        bag.AddRange(Enumerable.Repeat(bag[0], 500));
        player.WaitAndTap("arenaStart");
        player.ReachTheRing();
        bag.RemoveRange(held, 500);
        player.Account.GetCharacterDB()!.a_iArenaSerialNo += 9;
        player.EndMatch(won: true).WaitForText("couldn't be confirmed");
        player.Tap("done");
        player.SettleInTown();
    }

    [Fact]
    public void Lost_replies_cost_no_extra_keys_or_Odin_and_do_not_end_the_win_streak()
    {
        var player = Enter(points: 100, streak: 3).OpenArena();
        long keys = player.Account.GetResources(arena_key),
            odinBefore = player.Account.a_lOdin;
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_start_payment, Fault.Lost, 2);
        player.Tap("arenaStart");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("arenaStart");
        LoadAgain();
        Assert.Equal(keys, player.Account.GetResources(arena_key));
        player.SettleInTown().OpenArena().Tap("arenaStart");
        player.EndMatch(won: true).WaitForText("4 wins in a row");

        player.Tap("fightAgain");
        player.EndMatch(won: false);
        scenario.Faults.Fail(KQ_API.kq_1vs1arena_win_maintain, Fault.Lost, 2);
        player.Tap("keepStreak");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("keepStreak");
        LoadAgain();
        player.WaitAndTap("keepStreak");
        player.WaitForText("4-win streak kept");
        Assert.Equal((keys - 2, odinBefore - 100), (player.Account.GetResources(arena_key), player.Account.a_lOdin));

        void LoadAgain()
        {
            player.Answer("text_key_error_dbsync", "text_key_ui_continue");
            player.WaitFor(player.Account.IsSyncAPI);
        }
    }

    [Fact]
    public void The_reward_for_a_match_lost_by_a_crash_appears_at_the_next_search()
    {
        var player = Enter().OpenArena();
        long fameBefore = player.Account.GetResources(fame);
        player.Tap("arenaStart");
        player.ReachTheRing();
        player = scenario.Restart(player, afterCrash: true);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown().OpenArena().Tap("arenaStart");
        player.WaitForText("Looking for an opponent");
        player.Tap("cancelMatch");
        player.WaitFor(() => player.TextOf("points") == "10");

        Assert.Equal(fameBefore + 10, player.Account.GetResources(fame));
        player.AssertInSync();
    }

    [Fact]
    public void Minimising_the_game_in_a_match_asks_whether_to_give_up_but_never_gives_up()
    {
        var player = Enter().OpenArena();
        player.Tap("arenaStart");
        player.ReachTheRing();
        for (int time = 0; time < 3; time++)
        {
            player.Client.SetMinimised(true);
            player.Client.SetMinimised(false);
            player.Wait(0.5f);
            Assert.True(player.CanTap("yield"), $"after {time} times");
        }

        player.Back();
        player.WaitFor(() => player.CanTap("leave"));
    }

    [Fact]
    public void The_search_for_an_opponent_continues_after_the_menu_is_closed()
    {
        var player = Enter().OpenArena();
        player.Tap("arenaStart");
        player.WaitForText("Looking for an opponent");
        player.Back();
        player.WaitFor(() => player.Find("arenaLeague") == null);
        Assert.True(player.Town.CheckArenaMatching());
        player.WaitForText(GoesOn);
        player.Picture("goes_on");
        player.ReachTheRing();
    }

    [Theory]
    [InlineData(KQ_API.kq_1vs1arena_check_fee, true)]
    [InlineData(KQ_API.kq_1vs1arena_cancel, false)]
    public void Closing_the_menu_announces_a_search_that_is_starting_but_not_a_cancelled_one(KQ_API call, bool isTold)
    {
        scenario.RealTime = true;
        var player = Enter().OpenArena();
        var (transport, late) = (player.Ask(() => Web.Transport), new TaskCompletionSource());
        Web.Transport = async (request, abort) =>
        {
            if (request.Address.Contains($"/{call}."))
                await late.Task;
            return await transport(request, abort);
        };
        player.Tap("arenaStart");
        if (call == KQ_API.kq_1vs1arena_cancel)
            player.WaitAndTap("cancelMatch");
        player.Back();
        player.WaitFor(() => player.Find("arenaLeague") == null);
        player.Step(2);
        Assert.Equal(isTold, player.Shows(GoesOn));

        late.SetResult();
        player.WaitFor(() => player.Town.CheckArenaMatching() == isTold);
    }

    [Fact]
    public void Entering_the_tower_just_as_an_opponent_is_found_costs_no_arena_key()
    {
        var player = Enter().OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
        var (floors, matches) = (player.Account.GetResources(kaya_key), player.Account.GetResources(arena_key));
        player.OpenArena().Tap("arenaStart");
        player.WaitForText("Looking for an opponent");
        player.Back();
        player.WaitFor(() => player.Find("arenaLeague") == null);
        player.OpenContent("kaya", "tower_of_kaya_prepare_popup");
        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_bot) == 1);
        player.Enters(StageIds.TowerFloor, () => player.Press(Key.Enter)).Wait(3);
        Assert.Equal(
            (floors - 1, matches),
            (player.Account.GetResources(kaya_key), player.Account.GetResources(arena_key))
        );
    }

    [Fact]
    public void The_large_arena_window_shows_the_weekly_reward_and_the_time_left()
    {
        var player = Enter();
        var hero = player.Account.GetCharacterDB()!;
        (hero.a_eArenaleague, hero.a_eArenaRewardGrade, hero.a_fArenaRewardRemainTime) = (
            KQ_ArenaLeagueType.Gold,
            0,
            302_400
        );
        var window = player.Town.AddPopup<KQ_ArenaPrepareCtrl>(KQ_Constant.m_strArenaPreparePopup)!;
        window.SetRankList(null, null, 3725);
        player.Picture("full_window");
        Assert.Equal(
            (0.5f, "3d 12h left", "14,000"),
            (window.m_vWeeklyRewardGauge.Value, player.TextOf("left"), player.TextOf("weekly"))
        );
        Assert.True(player.Shows("No matches in this league yet"));
        player.Tap("arenaRewards");
        player.WaitForText("Rank 10 and below");
        player.Picture("weekly_popup");

        hero.a_eArenaleague = (KQ_ArenaLeagueType)9;
        window.ResetArenaPrepare();
        Assert.Equal(("", "0"), (window.m_vTierName.Text, window.m_vRewardValue.Text));
    }

    [Fact]
    public void The_arena_tutorial_ends_with_a_free_unrated_match_against_a_copy_of_the_hero()
    {
        scenario.Meets = Meets.Tutorials;
        int level = scenario.InService(_ => StageRun.FindStageData(10900)!.a_iCoreLevel) + 1;
        var player = scenario.StartHero(level: level, prepare: TutorialScenarios.Owing(KQ_TutorialTYPE.Arena));
        player.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);
        long keys = player.Account.GetResources(arena_key);
        TutorialScenarios.Follow(player, KQ_TutorialTYPE.Arena);

        Assert.Contains("Aldric", player.ReachTheRing().Opponent.a_strNickName);
        player.EndMatch(won: true).WaitForText("Victory");
        Assert.Equal(("0", "20"), (player.TextOf("verdict/points"), player.TextOf("fameGain")));
        Assert.Equal(keys, player.Account.GetResources(arena_key));
        Assert.Null(player.Find("popup_inapp_webview"));
    }

    [Fact]
    public void The_arena_tutorial_needs_no_keys_and_does_not_return_once_it_is_finished()
    {
        scenario.Meets = Meets.Tutorials;
        int level = scenario.InService(_ => StageRun.FindStageData(10900)!.a_iCoreLevel) + 1;
        var player = scenario.StartHero(level: level, prepare: (hero, ledger) =>
        {
            TutorialScenarios.Owing(KQ_TutorialTYPE.Arena)(hero, ledger);
            ledger.Charge(arena_key, ledger.AmountOf(arena_key));
        });
        for (int time = 0; time < 2; time++)
        {
            player.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);
            TutorialScenarios.Follow(player, KQ_TutorialTYPE.Arena);
            player.ReachTheRing();
            if (time > 0)
                break;

            // Closing the window would count as giving up, so simulate a crash instead.
            player = scenario.Restart(player, afterCrash: true);
            player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        }

        player.EndMatch(won: false);
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown();
        Assert.False(KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Arena]);
    }

    private Player Enter(int points = 0, int streak = 0) => scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            if (points > 0)
            {
                ArenaStandings.Save(
                    hero.Service.Db,
                    new ArenaStanding(hero.Serial, hero.Account, points, streak, 1, streak)
                );
            }
        });
}
