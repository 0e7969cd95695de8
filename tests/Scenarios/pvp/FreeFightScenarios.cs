using Orvane.Service;
using static Orvane.Game.KQ_FreeFightResuitItemCtrl;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the free fight, in which everybody fights against everybody for points. If there are few players, each of them
/// also brings a shadow: a bot that looks like the player's hero. A round lasts from 10:30 to 10:40, but players can
/// enter earlier.
/// </summary>
public sealed class FreeFightScenarios : MeleeTest
{
    [Fact]
    public void Hits_before_the_round_bring_no_points()
    {
        Scenario.AdvanceClockTo(10, 29);
        var ada = EnterFreeFight("Ada");
        var hero = ada.HeroInStage;

        // Wait until Ada's shadow has hit her.
        ada.WaitInFight(() => hero.a_iHP < hero.a_iMaxHP, seconds: 30);
        ada.Picture("ready");

        Assert.Equal(0, FindShadow(ada).a_iFreeFightPoint);
    }

    [Fact]
    public void All_damage_counts_half_also_for_players_who_enter_during_the_round()
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        ada.WaitInFight(() => ada.DamageFactor == 0.5f);

        var latecomer = EnterFreeFight("Bo", slot: 1);

        latecomer.WaitInFight(() => latecomer.DamageFactor == 0.5f);
    }

    [Fact]
    public void The_shadow_has_all_skills_that_the_players_hero_has_learned()
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);

        Assert.NotEmpty(LearnedSkills(ada.HeroRecord));
        Assert.Equal(LearnedSkills(ada.HeroRecord), LearnedSkills(FindShadow(ada).a_vCharacterDB!));

        static IEnumerable<KQ_SkillGroup> LearnedSkills(KQ_CharacterDB hero) =>
            hero.a_dicSKILLs.Values.Where(skill => skill.a_IsLearning).Select(skill => skill.GetSkillGROUP()).Order();
    }

    /// <summary>Four minutes after the beginning of a round, the leader becomes the king.</summary>
    [Fact]
    public void A_kill_brings_more_points_in_a_streak_and_to_the_king()
    {
        const int PointsForHitAndKill = 5 + 145;
        const int BonusPerKillInStreak = 5;
        const int KingsBuff = 106;
        var ada = EnterRoundAndStopOtherDamage();

        // Each kill takes one hit.
        Assert.Equal(PointsForHitAndKill + BonusPerKillInStreak, CountPointsOfKill(ada));
        Assert.Equal(PointsForHitAndKill + 2 * BonusPerKillInStreak, CountPointsOfKill(ada));

        // The king gets half as many points again, and the normal bonus for the streak.
        Scenario.AdvanceClockTo(10, 34);
        ada.WaitInFight(() => ada.HeroInStage.a_vBuffCMD.ContainsKey(KingsBuff));
        Assert.Equal(PointsForHitAndKill * 1.5 + 3 * BonusPerKillInStreak, CountPointsOfKill(ada));
        ada.Picture("king");
    }

    /// <summary>Players begin with grade F. Grade E needs 300 points, and the next one 1,200 more.</summary>
    [Fact]
    public void During_the_fight_players_see_their_last_points_best_streak_and_grade()
    {
        const int PointsForGradeE = 300;
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);

        // The first kill brings 150 points, and the second one in a row 155.
        KillShadow(ada);
        KillShadow(ada);

        Assert.Equal("+155", ada.TextOf("gain"));
        Assert.Equal("/ 2", ada.TextOf("best"));

        // The bar of grade E has replaced the one of grade F. It shows how far it is to the next grade.
        Assert.True(ada.Find("barE").Exists());
        Assert.False(ada.Find("barF").Exists());
        Assert.Equal($"{ada.HeroInStage.a_iFreeFightPoint - PointsForGradeE} / 1,200", ada.TextOf("points"));
        ada.Picture("kill");
    }

    [Fact]
    public void A_dead_shadow_returns_after_the_same_time_whenever_it_dies()
    {
        var ada = EnterRoundAndStopOtherDamage();

        float secondsAfterFirstDeath = KillAndMeasureReturn();
        float secondsAfterSecondDeath = KillAndMeasureReturn();

        Assert.Equal(secondsAfterFirstDeath, secondsAfterSecondDeath, 1f);

        float KillAndMeasureReturn()
        {
            KillShadow(ada);
            float timeOfDeath = Time.UnscaledNow;
            ada.WaitInFight(() => !FindShadow(ada).IsDie(), seconds: 60);
            return Time.UnscaledNow - timeOfDeath;
        }
    }

    /// <summary>Players bet tickets on buff cards. The first card is drawn at 10:31:30.</summary>
    [Fact]
    public void Players_can_bet_once_on_each_card_but_not_with_the_keys_for_dodging_and_talking()
    {
        const string Refusal = "You've already entered this draw.";
        var ada = EnterRoundAndStopOtherDamage(tickets: 1);
        WaitForFirstDraw(ada);

        // These keys let the hero dodge and talk, so they must not bet.
        ada.Press(Key.PadSouth);
        ada.Press(Key.Enter);
        ada.Wait(0.5f);
        Assert.True(ada.Shows("Entries: 0"));

        // The Select button of the gamepad bets. After that, a second bet is refused.
        ada.Press(Key.PadSelect);
        ada.WaitForText("Entries: 1");
        ada.Picture("betting");
        ada.Tap("bet");
        ada.WaitForText(Refusal);
        WinFirstCard(ada);

        // When the next card is offered, the game must not repeat the refusal.
        AdvanceToOfferOfSecondCard(ada);
        Assert.False(ada.Shows(Refusal));

        // Ada has no ticket left, so the button looks disabled and only says why.
        Assert.Equal("barred", ada.Widget("bet").Get<Button>()!.Style);
        ada.Press(Key.PadSelect);
        ada.WaitForText("You don't have a ticket.");
    }

    /// <summary>A dead hero revives for free after a while. Players who don't want to wait pay odin.</summary>
    [Fact]
    public void A_paid_revival_keeps_the_killing_streak_and_a_free_one_ends_it()
    {
        var ada = EnterRoundAndStopOtherDamage();
        var hero = ada.HeroInStage;

        // One kill begins a streak.
        KillShadow(ada);

        // The hero dies, and the player pays for the revival.
        LetShadowKillHero(ada);
        ada.Picture("fallen", afterSeconds: 1.6f);
        ada.WaitAndTap("revive");
        ada.WaitInFight(() => !hero.IsDie() && ada.CanTap("pause"));
        Assert.Equal(1, hero.a_iContinuityKILL);

        // The hero dies again, and the player waits for the free revival.
        LetShadowKillHero(ada);
        ada.WaitInFight(() => !hero.IsDie() && ada.CanTap("pause"));
        Assert.Equal(0, hero.a_iContinuityKILL);
    }

    /// <summary>Two kills bring grade E. Its reward consists of 400 melee points and a ticket.</summary>
    [Fact]
    public void After_the_round_the_points_are_counted_up_and_players_claim_the_reward_for_their_grade()
    {
        var ada = EnterBeforeEndAndKillTwice();

        // The player is looking at the standings when the round ends. The result must replace them.
        EndRoundWhileStandingsAreOpen(ada);

        // The result shows "?" until it is complete. Then the points are counted up, and Escape skips that.
        ada.WaitForText("Free Fight result");
        Assert.True(ada.Shows("?"));
        ada.WaitInFight(() => !ada.Shows("?"));
        ada.PressEscape();
        ada.Picture("final");

        ada.Tap("claim");
        ada.WaitForTown();
        Assert.Equal(400, ada.MercenaryData.a_iMeleePoint);
        Assert.Equal(1, ada.Account.a_lFreeFightBuffTicket);

        ada.AssertSameDataAsService();
    }

    [Fact]
    public void A_revival_still_costs_odin_if_the_player_leaves_before_the_payment_is_sent()
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);
        LetShadowKillHero(ada);

        // The payment is prepared in the fight, but only sent in town.
        long oldOdin = ada.Account.a_lOdin;
        var payment = ada.Account.DoAPI_CHARACTER_REVIVAL(StageIds.FreeFight);
        ada.GoTo(KQ_Constant.m_strSceneTown);
        ada.Account.Start(payment);
        ada.Wait(2);

        Assert.True(ada.Account.a_lOdin < oldOdin);

        ada.AssertSameDataAsService();
    }

    [Fact]
    public void Hits_by_other_players_and_by_the_own_shadow_cancel_the_countdown_for_leaving()
    {
        var (ada, bo) = EnterTogether();
        StartToLeave(ada);
        ada.WaitForText("Leaving in");
        ada.Picture("leaving");

        Hit(bo.HeroInStage, ada.HeroInStage, damage: 1);
        ada.WaitForText("You were hit");
        ada.Picture("hit");

        StartToLeave(ada);
        ada.WaitForText("Leaving in");
        Hit(FindShadow(ada), ada.HeroInStage, damage: 1);
        ada.WaitFor(() => !ada.Shows("Leaving in"), frames: 30);
    }

    /// <summary>Some hits do no damage, for example just after a revival.</summary>
    [Fact]
    public void A_hit_without_damage_also_cancels_the_countdown_for_leaving()
    {
        var (ada, bo) = EnterTogether();

        // Both shadows are defeated, so they don't attack for a few seconds.
        KillShadow(bo);
        KillShadow(ada);
        StartToLeave(ada);
        ada.WaitForText("Leaving in");

        Hit(bo.HeroInStage, ada.HeroInStage, damage: 0);

        ada.WaitForText("You were hit");
    }

    /// <summary>A defeated shadow stays away for a few seconds.</summary>
    [Fact]
    public void A_player_who_is_alone_with_their_shadow_can_leave_after_defeating_it()
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);
        KillShadow(ada);

        // A player needs some time to open the menu, click "exit" and confirm.
        ada.Wait(1.5f);
        StartToLeave(ada);
        ada.WaitForTown();
    }

    /// <summary>A key press is meant for the open window, and not for a revival window that opens behind it.</summary>
    [Theory]
    [InlineData(Key.Escape, Key.Enter)]
    [InlineData(Key.PadStart, Key.PadSelect)]
    public void The_revival_window_replaces_the_standings_but_opens_behind_a_question(Key menuKey, Key confirmKey)
    {
        var ada = EnterRoundAndRequireReactionTime(buttonToWaitFor: "pause");
        ada.Wait(0.5f);
        long oldOdin = ada.Account.a_lOdin;

        // First, the hero dies while the standings are open, with their button "resume".
        PressAndWait(ada, menuKey);
        Assert.True(ada.CanTap("resume"));
        LetShadowKillHero(ada, picture: $"standings {confirmKey}");
        Assert.False(ada.CanTap("resume"));
        Assert.True(ada.CanTap("revive"));

        // After a free revival, the hero dies again. This time, the game is just asking whether to leave.
        ReviveAndBeginToLeave(ada, menuKey);
        LetShadowKillHero(ada, picture: $"asked {confirmKey}");

        // The key still answers this question, and doesn't pay for a revival.
        ada.Press(confirmKey);
        ada.WaitForTown();
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
    }

    /// <summary>Players press the dodge button all the time, also when the hero dies and a window opens.</summary>
    [Theory]
    [InlineData("mouse", 3)]
    [InlineData("touch", 4)]
    [InlineData("Space", 3)]
    [InlineData("PadSouth", 2)]
    public void Repeated_presses_while_the_hero_dies_neither_pay_for_a_revival_nor_ask_to_leave(
        string input,
        float pressesPerSecond
    )
    {
        var ada = EnterRoundAndRequireReactionTime(buttonToWaitFor: "dodge");
        long oldOdin = ada.Account.a_lOdin;

        // The player starts to press the button. Then the hero dies, and the player goes on.
        var dodgeButton = ada.Widget("dodge").Get<Widget>()!.ScreenBounds.Centre;
        var hand = new Hand(ada, input, dodgeButton);
        hand.PressRepeatedly(pressesPerSecond, seconds: 1);
        HitDeadly(FindShadow(ada), ada.HeroInStage);
        hand.PressRepeatedly(pressesPerSecond, seconds: 3.5f);

        // The window is still open, and nothing has been clicked.
        Assert.True(ada.CanTap("revive"));
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
        Assert.True(ada.IsTextAbsent("text_key_ui_melee_exit_warning"));
    }

    /// <summary>
    /// While a player has no connection, their game removes all other fighters. For the final standings, it must get
    /// them back from the room.
    /// </summary>
    [Fact]
    public void A_player_whose_connection_breaks_twice_before_the_end_sees_everyone_in_the_final_standings()
    {
        var (ada, bo) = EnterTogether();

        // Bo gets points, which the standings must show later.
        HitDeadly(bo.HeroInStage, FindShadow(bo));
        ada.WaitInFight(() => FindHero(bo, viewer: ada)!.a_iFreeFightPoint > 0);

        // The connection breaks again while Ada's game is reconnecting. So it still has no other fighters at the end.
        Scenario.Disconnect(ada);
        ada.WaitInFight(() => !FindHero(bo, viewer: ada).Exists());
        Scenario.Disconnect(ada);

        Scenario.AdvanceClockTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.Picture("cut_twice");

        Assert.Contains("Ada", ada.Texts);
        Assert.Contains("Bo", ada.Texts);
        Assert.Contains("Shadow of Bo", ada.Texts);
        Assert.Contains($"{bo.HeroInStage.a_iFreeFightPoint}", ada.Texts);
    }

    [Fact]
    public void The_final_standings_include_players_who_leave_just_before_the_result_appears()
    {
        var (ada, bo) = EnterTogether();
        Scenario.AdvanceClockTo(10, 40);
        ada.WaitForText("Time's up!");

        // In this moment, Ada's game gets the message that Bo has left.
        var message = new CS_LEAVE_ACK { lUserID = bo.Account.a_lSerialNO };
        ada.Stage.OnCS_LEAVE_ACK(null!, message);

        ada.WaitForText("Free Fight result");
        Assert.Equal(["Ada", "Bo", "Shadow of Ada", "Shadow of Bo"], ListedFighters(ada));
    }

    /// <summary>Only the final standings lead to the reward, so they must not close by themselves.</summary>
    [Fact]
    public void The_final_standings_stay_open_for_a_player_whose_computer_was_asleep_at_the_end()
    {
        Scenario.AdvanceClockTo(10, 38);
        var ada = EnterFreeFight("Ada");

        // Ada's computer sleeps when the round ends at 10:40.
        ada.Client.SetPaused(true);
        Scenario.AdvanceClockTo(10, 40);
        ada.Client.SetPaused(false);

        ada.WaitForText("Free Fight result");

        ada.Wait(5);
        Assert.True(ada.CanTap("claim"));
    }

    [Fact]
    public void The_final_standings_stay_open_for_a_player_who_was_disconnected_at_the_end()
    {
        Scenario.AdvanceClockTo(10, 38);
        var ada = EnterFreeFight("Ada");

        // Ada has no connection when the round ends at 10:40.
        Scenario.Disconnect(ada);
        Scenario.AdvanceClockTo(10, 40);

        ada.WaitForText("Free Fight result");

        ada.Wait(5);
        Assert.True(ada.CanTap("claim"));
    }

    [Fact]
    public void The_reward_goes_to_the_hero_who_fought_even_if_another_is_selected_meanwhile()
    {
        Scenario.AdvanceClockTo(10, 31);
        var ada = EnterFreeFight("Ada");

        // Two kills of a bot bring enough points for a reward.
        WaitForShadow(ada, seconds: 60);
        KillShadow(ada);
        KillShadow(ada);
        long account = ada.Account.a_lSerialNO;
        long fighter = ada.Account.GetCharacterDB()!.a_lSerialNO;

        // The game crashes, and the player selects another hero before the round is over.
        Scenario.CrashGame(ada);
        Scenario.InService(service => Characters.SelectHero(Veterans.CreateHero(service, account, level: 5, slot: 1)));
        Scenario.AdvanceClockTo(10, 40);

        // The reward waits for the first hero, and not for the selected one.
        long rewardedHero = Scenario.InService(service =>
            service.Db.QueryScalar<long>($"SELECT character FROM melee_award")
        );
        Assert.Equal(fighter, rewardedHero);
    }

    [Fact]
    public void Two_players_see_the_same_scores_also_after_one_has_joined_late_or_reconnected()
    {
        // Bo joins when Ada already has points. Then both players and their shadows fight until all four have over 20.
        Scenario.AdvanceClockTo(10, 32);
        var ada = EnterFreeFight("Ada");
        ada.Fight(() => ada.HeroInStage.a_iFreeFightPoint > 0, seconds: 20);
        var bo = EnterFreeFight("Bo", slot: 1);
        bo.Fight(() => bo.Stage.a_vDicCHARs.Values.Count(fighter => fighter.a_iFreeFightPoint > 20) == 4, seconds: 40);
        bo.Picture("four");
        WaitForSameScores(ada, bo);

        // Bo loses the connection, and comes back with a new shadow.
        Scenario.Disconnect(bo);
        long oldShadow = FindShadow(bo).m_lUnitID;
        ada.WaitInFight(() => !ada.Stage.FindCHAR(oldShadow).Exists() && ada.Stage.a_vDicCHARs.Count == 4);
        WaitForSameScores(ada, bo);
    }

    /// <summary>300 points are enough for a reward of 400 melee points.</summary>
    [Fact]
    public void Only_players_who_stay_until_the_end_get_a_reward()
    {
        var (ada, bo) = EnterTogether();
        GetPointsForReward(ada);
        GetPointsForReward(bo);

        // Bo leaves, although the game warns him that he will get no reward.
        StartToLeave(bo);
        bo.WaitForTown();

        // Only Ada and her shadow are left. Bo's shadow has disappeared with him.
        ada.WaitInFight(() => ada.Stage.a_vDicCHARs.Count == 2);

        // Ada stays until the end. She gets the result even if a later round has already begun.
        Scenario.AdvanceClock(TimeSpan.FromHours(3));
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");
        ada.WaitForTown();

        Assert.True(LoadMeleePoints(ada) >= 400);
        Assert.Equal(0, LoadMeleePoints(bo));
    }

    [Fact]
    public void Maintenance_announced_in_a_free_fight_restarts_the_game_when_it_is_over()
    {
        Scenario.AdvanceClockTo(10, 38);
        var ada = EnterFreeFight("Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        // The fight ends at 10:40, and Ada claims her reward.
        Scenario.AdvanceClockTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");

        // The game goes back to its start screen, and not to the town.
        ada.WaitForScene(KQ_ResMGR.StartScene);
    }

    /// <summary>
    /// Each game counts kills and points by itself. After a pause, it must get the final ones from the room.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_final_places_and_kills_are_right_even_if_a_player_is_away_at_the_end(bool isLeaderAway)
    {
        // The leader is the only one who has killed somebody, so they have the most points.
        var (second, leader) = EnterTogether();
        HitDeadly(leader.HeroInStage, FindShadow(leader));
        second.WaitInFight(() => FindHero(leader, viewer: second)!.a_iKILL == 1);

        // One player's computer sleeps when the round ends at 10:40.
        var absentPlayer = isLeaderAway ? leader : second;
        var presentPlayer = isLeaderAway ? second : leader;
        absentPlayer.SuspendComputer();
        presentPlayer.Wait(1);
        Scenario.AdvanceClockTo(10, 40);
        presentPlayer.WaitForText("Free Fight result");
        absentPlayer.ResumeComputer();
        absentPlayer.WaitForText("Free Fight result");
        absentPlayer.Picture($"leader_away_{isLeaderAway}");

        Assert.Equal("1", leader.TextOf("own/place"));
        Assert.Equal("2", second.TextOf("own/place"));
        Assert.Equal(1, FindHero(leader, viewer: second)!.a_iKILL);
    }

    [Fact]
    public void A_player_disconnected_at_the_end_sees_the_same_fighters_and_points_as_the_others()
    {
        var (ada, bo) = EnterTogether();

        // Ada gets points.
        HitDeadly(ada.HeroInStage, FindShadow(ada));
        bo.WaitInFight(() => FindHero(ada, viewer: bo)!.a_iFreeFightPoint > 0);

        // Bo loses the connection just before the end.
        Scenario.Disconnect(bo);
        ada.WaitInFight(() => !FindHero(bo, viewer: ada).Exists());
        Scenario.AdvanceClockTo(10, 40);
        ada.WaitForText("Free Fight result");
        bo.WaitForText("Free Fight result");
        bo.Picture("cut_off_at_the_end");

        // Bo lost his shadow with the connection. Both lists contain him, but not his shadow.
        Assert.Equal(["Ada", "Bo", "Shadow of Ada"], ListedFighters(ada));
        Assert.Equal(["Ada", "Bo", "Shadow of Ada"], ListedFighters(bo));
        Assert.Contains($"{ada.HeroInStage.a_iFreeFightPoint}", bo.Texts);
    }

    /// <summary>
    /// Players bet tickets on a buff card. One of those who have bet gets it. If there are none, it is drawn from all
    /// fighters.
    /// </summary>
    [Fact]
    public void The_only_player_who_has_bet_gets_the_buff_card_even_if_disconnected()
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada", tickets: 1);
        EnterFreeFight("Bo", slot: 1, tickets: 1);

        // Both have a ticket, but only Ada bets.
        AdvanceToOfferOfFirstCard(ada);
        ada.WaitAndTap("bet");
        ada.WaitForText("Entries: 1");

        // She would not win if the card were drawn from all fighters, as if nobody had bet.
        MakeAdaLoseDrawAmongAllFighters();

        // She loses the connection just before the draw at 10:31:30.
        Scenario.Disconnect(ada);
        Scenario.AdvanceClock(TimeSpan.FromSeconds(15));

        ada.WaitInFight(() => ada.HeroInStage.a_vBuffCMD.GetBuffIDList().Exists(IsCard));
    }

    [Fact]
    public void All_other_fighters_have_the_health_bar_of_an_enemy()
    {
        var (ada, _) = EnterTogether();

        foreach (var fighter in ada.Stage.a_vDicCHARs.Values)
        {
            string expectedBar = fighter == ada.HeroInStage ? "gauge_hp" : "gauge_enemy";
            Assert.Equal(expectedBar, fighter.a_vDynamicGaugeCtrl!.m_vLifeBar!.SpriteName);
        }
    }

    /// <summary>Players can look at the standings during the fight. Their hero stays in danger.</summary>
    [Fact]
    public void Open_standings_take_the_gamepad_focus_but_the_hero_can_still_move()
    {
        Scenario.AdvanceClockTo(10, 32);
        var ada = EnterFreeFight("Ada");

        // From now on, the player uses a gamepad.
        ada.Press(Key.PadRight);

        // Start opens the standings. The directional buttons lead to "exit", and the south button clicks it. Then the
        // game asks whether to leave.
        Press(Key.PadStart, leadsTo: "resume");
        Press(Key.PadLeft, leadsTo: "settings");
        Press(Key.PadLeft, leadsTo: "exit");
        Press(Key.PadSouth, leadsTo: "confirm");

        void Press(Key key, string leadsTo)
        {
            ada.Press(key);
            ada.Wait(0.6f);
            Assert.Equal(leadsTo, ada.FocusedControl?.Name);
            AssertStickAndKeysMoveHero(ada);
        }
    }

    /// <summary>Hits and kills bring points. The standings begin with the fighter who has the most.</summary>
    [Fact]
    public void Open_standings_update_during_the_fight_and_keep_the_focus()
    {
        Scenario.AdvanceClockTo(10, 32);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);
        LetOnlyThisTestDoDamage(ada);

        // Ada's shadow, a bot, hits her once. So it has more points.
        Hit(FindShadow(ada), ada.HeroInStage, damage: 1000);

        // Open the standings, and move the focus to another button.
        ada.Press(Key.PadStart);
        ada.Wait(0.6f);
        ada.Press(Key.PadLeft);
        Assert.Equal("settings", ada.FocusedControl?.Name);

        // The shadow comes first. Ada's own row is marked.
        Assert.Equal(["Shadow of Ada: 0 kills", "Ada (marked): 0 kills"], DescribeStandings(ada));

        // The kill puts Ada in front.
        KillShadow(ada);
        ada.Picture("followed");

        Assert.Equal(["Ada (marked): 1 kills", "Shadow of Ada: 0 kills"], DescribeStandings(ada));
        Assert.Equal("1", ada.TextOf("own/kills"));
        Assert.Equal("settings", ada.FocusedControl?.Name);
    }

    /// <summary>Returns the shadow that this player's client controls.</summary>
    private static KQ_CharacterCtrl FindShadow(Player owner) => owner.Stage.GetBotChar(iIndex: 0)!;

    private static void WaitForShadow(Player owner, float seconds = 20) =>
        owner.WaitInFight(() => FindShadow(owner).Exists(), seconds);

    private static void KillShadow(Player player)
    {
        player.WaitInFight(() => !FindShadow(player).IsDie());
        HitDeadly(player.HeroInStage, FindShadow(player));
        player.WaitInFight(() => FindShadow(player).IsDie());
    }

    /// <summary>Lets the player's hero kill their shadow, and returns how many points that brings.</summary>
    private static int CountPointsOfKill(Player player)
    {
        int oldPoints = player.HeroInStage.a_iFreeFightPoint;
        KillShadow(player);
        return player.HeroInStage.a_iFreeFightPoint - oldPoints;
    }

    /// <summary>Lets the shadow kill the player's hero, and waits for the revival window.</summary>
    private static void LetShadowKillHero(Player player)
    {
        player.WaitInFight(() => !FindShadow(player).IsDie());
        HitDeadly(FindShadow(player), player.HeroInStage);
        player.WaitInFight(() => player.Stage.a_vRevivalUI.Exists());
    }

    private static void LetShadowKillHero(Player player, string picture)
    {
        LetShadowKillHero(player);
        player.Picture(picture, afterSeconds: 2);
    }

    /// <summary>Lets the hero hit their shadow so strongly that the points are enough for a reward.</summary>
    private static void GetPointsForReward(Player player)
    {
        const int PointsForReward = 300;
        LetOnlyThisTestDoDamage(player);
        player.WaitInFight(() => player.CanTap("pause") && !FindShadow(player).IsDie());
        Hit(player.HeroInStage, FindShadow(player), damage: 1, strength: 30);
        Hit(player.HeroInStage, FindShadow(player), damage: 1, strength: 30);
        player.WaitInFight(() => player.HeroInStage.a_iFreeFightPoint >= PointsForReward);
    }

    /// <summary>
    /// From now on, normal attacks do no damage on this client, but <see cref="MeleeTest.Hit"/> does.
    /// </summary>
    private static void LetOnlyThisTestDoDamage(Player viewer)
    {
        foreach (var fighter in viewer.Stage.a_vDicCHARs.Values)
        {
            fighter.EnableImmotal();
            fighter.m_vImmotalFX!.Get<KQ_TimerCtrl>()!.Enabled = false;
        }
    }

    /// <summary>Waits until 15 seconds before the first draw, when the game shows the button to bet.</summary>
    private void AdvanceToOfferOfFirstCard(Player player)
    {
        Scenario.AdvanceClockTo(10, 31);
        Scenario.AdvanceClock(TimeSpan.FromSeconds(15));
        player.WaitForText("Next card in 15s");
    }

    /// <summary>Waits until the player can bet on the first card.</summary>
    private void WaitForFirstDraw(Player player)
    {
        AdvanceToOfferOfFirstCard(player);
        player.Picture("notice");
        player.WaitFor(() => player.CanTap("bet") && player.Shows("Draw for"));
    }

    /// <summary>Skips most of the time until the draw. Ada is the only one who has bet, so she wins the card.</summary>
    private void WinFirstCard(Player ada)
    {
        Scenario.AdvanceClock(TimeSpan.FromSeconds(11));
        ada.WaitForText("Ada gets the buff");
        Assert.False(ada.CanTap("bet"));
        Assert.True(IsCard(Assert.Single(ada.HeroInStage.a_vBuffCMD.GetBuffIDList())));
        ada.Picture("card");
    }

    private void AdvanceToOfferOfSecondCard(Player player)
    {
        Scenario.AdvanceClockTo(10, 32);
        Scenario.AdvanceClock(TimeSpan.FromSeconds(45));
        player.WaitInFight(() => player.CanTap("bet"));
    }

    private void EndRoundWhileStandingsAreOpen(Player player)
    {
        player.PressEscape();
        player.WaitForText("Standings");
        Scenario.AdvanceClockTo(10, 40);
        player.WaitForText("Time's up!");
        player.Picture("over");
    }

    private static void PressAndWait(Player player, Key key)
    {
        player.Press(key);
        player.Wait(0.5f);
    }

    /// <summary>Waits for a free revival, and opens the question whether to leave the fight.</summary>
    private static void ReviveAndBeginToLeave(Player player, Key menuKey)
    {
        player.WaitInFight(() => !player.HeroInStage.IsDie() && player.CanTap("pause"));

        // The revival window has closed by itself. A press right after that would not count.
        player.Wait(0.5f);
        PressAndWait(player, menuKey);
        player.Tap("exit");
        player.WaitForText("won't get a reward for this round");
    }

    /// <summary>Returns whether a buff is one of those for which players bet.</summary>
    private static bool IsCard(int buff) => buff is >= 101 and <= 105;

    /// <summary>Leaves the fight by its menu, and agrees to get no reward. A countdown begins.</summary>
    private static void StartToLeave(Player player)
    {
        player.PressEscape();
        player.WaitAndTap("exit");
        player.WaitForText("won't get a reward for this round");
        var caption = player.Widget("popup_msgbox").FindAll<Label>().First(label => label.PlainText == "Quit");
        player.Tap(caption.Owner.FindAbove<Button>()!.Owner);
    }

    /// <summary>Returns the names of all fighters in the final standings, in alphabetical order.</summary>
    private static IEnumerable<string> ListedFighters(Player viewer) =>
        viewer.Texts.Where(text => text is "Ada" or "Bo" || text.StartsWith("Shadow of")).Distinct().Order();

    /// <summary>Waits until both players see the same points, kills and streaks of all four fighters.</summary>
    private static void WaitForSameScores(Player one, Player other)
    {
        // The messages about the last hits may still be on their way.
        int frames = 0;
        one.WaitInFight(() =>
        {
            frames++;
            return (DescribeScores(one) == DescribeScores(other) && other.Stage.a_vDicCHARs.Count == 4) || frames > 300;
        });
        Assert.Equal(DescribeScores(one), DescribeScores(other));
    }

    private static string DescribeScores(Player viewer)
    {
        var fighters = viewer.Stage.a_vDicCHARs.Values.OrderBy(fighter => fighter.m_lUnitID);
        return string.Join(
            ", ",
            fighters.Select(fighter =>
                $"{fighter.m_strNickName}: {fighter.a_iFreeFightPoint} points, {fighter.a_iKILL} kills, "
                + $"streak of {fighter.a_iContinuityKILL}"
            )
        );
    }

    /// <summary>Describes the rows of the open standings. The player's own row is marked.</summary>
    private static IEnumerable<string> DescribeStandings(Player viewer) =>
        viewer
            .Stage.a_vFreeFightResultCtrl!.m_vPlayListGrid.Owner.Children.Select(row =>
                row.Get<KQ_FreeFightResuitItemCtrl>()!
            )
            .Select(row =>
            {
                string name = row.GetLabel(LabelKind.name)!.PlainText;
                string kills = row.GetLabel(LabelKind.accumulate_kill_value)!.PlainText;
                bool isMarked = row.m_vBoard.SpriteName == "row_on";
                return $"{name}{(isMarked ? " (marked)" : "")}: {kills} kills";
            });

    private static void AssertStickAndKeysMoveHero(Player player)
    {
        // The game has a number for each direction.
        const int Forward = 0;
        const int Backward = 8;
        player.InputQueue.Stick = Vector2.UnitY;
        player.Step(3);
        Assert.Equal(Forward, player.Stage.a_vJoystickCtrl!.a_iDIR);
        player.InputQueue.Stick = default;

        player.InputQueue.KeyDown(Key.S);
        player.Step(3);
        Assert.Equal(Backward, player.Stage.a_vJoystickCtrl.a_iDIR);
        player.InputQueue.KeyUp(Key.S);
    }

    /// <summary>
    /// Seeds the service's random numbers so that Ada would not win the next card if it were drawn from all fighters.
    /// </summary>
    private void MakeAdaLoseDrawAmongAllFighters() => Scenario.SeedRandomSoThat(() => LocalRandom.Range(0, 3) == 1);

    private Player EnterFreeFight(string nickname, byte slot = 0, int tickets = 0) =>
        Enter(StageIds.FreeFight, nickname, slot, tickets);

    /// <summary>Lets Ada enter when a round begins. Only the hits of this test do damage there.</summary>
    private Player EnterRoundAndStopOtherDamage(int tickets = 0)
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada", tickets: tickets);
        WaitForShadow(ada);
        LetOnlyThisTestDoDamage(ada);
        return ada;
    }

    /// <summary>Lets Ada enter two minutes before the end of a round, and kill her shadow twice.</summary>
    private Player EnterBeforeEndAndKillTwice()
    {
        Scenario.AdvanceClockTo(10, 38);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);
        KillShadow(ada);
        KillShadow(ada);
        return ada;
    }

    /// <summary>
    /// Lets Ada enter when a round begins. As in the real game, her presses on something that has just appeared do not
    /// count.
    /// </summary>
    private Player EnterRoundAndRequireReactionTime(string buttonToWaitFor)
    {
        Scenario.AdvanceClockTo(10, 30);
        var ada = EnterFreeFight("Ada");
        ada.WaitInFight(() => FindShadow(ada).Exists() && ada.CanTap(buttonToWaitFor));
        ada.RequireReactionTime();
        return ada;
    }

    /// <summary>Lets Ada and Bo enter two minutes before the end, and waits for both and their shadows.</summary>
    private (Player Ada, Player Bo) EnterTogether()
    {
        Scenario.AdvanceClockTo(10, 38);
        var ada = EnterFreeFight("Ada");
        var bo = EnterFreeFight("Bo", slot: 1);
        ada.WaitInFight(() => ada.Stage.a_vDicCHARs.Count == 4);
        bo.WaitInFight(() => bo.Stage.a_vDicCHARs.Count == 4);
        return (ada, bo);
    }
}
