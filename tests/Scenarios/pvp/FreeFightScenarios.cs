using Orvane.Service;
using static Orvane.Game.KQ_FreeFightResuitItemCtrl;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the free fight, in which everybody fights against everybody for points. If there are few players, each of them
/// also brings a shadow: a bot that looks like the player's hero. A round lasts from 10:30 to 10:40.
/// </summary>
public sealed class FreeFightScenarios : MeleeTest
{
    /// <summary>
    /// Plays a whole round, from 10:30 to 10:40. The shadow is a bot that looks like the player's hero. Players use
    /// tickets to bet on buff cards.
    /// </summary>
    [Fact]
    public void A_single_player_fights_a_shadow_and_can_win_a_card_the_crown_and_a_reward()
    {
        // Before the round begins, the shadow already attacks, but nobody gets points.
        Scenario.AdvanceTo(10, 29);
        var ada = EnterFreeFight("Ada", tickets: 1);
        var hero = ada.HeroInStage;
        ada.WaitInFight(() => hero.a_iHP < hero.a_iMaxHP, seconds: 30);
        Assert.Equal(0, FindShadow(ada).a_iFreeFightPoint);
        MakeInvulnerable(ada);
        ada.Picture("ready");

        // Kill the shadow twice. The second kill brings more points, because it continues a streak.
        const int PointsForHit = 5;
        const int PointsForFirstKill = 150;
        const int PointsForSecondKill = 155;
        Scenario.AdvanceTo(10, 30);
        KillShadow(ada);
        Assert.Equal(PointsForHit + PointsForFirstKill, hero.a_iFreeFightPoint);
        KillShadow(ada);
        int pointsAfterTwoKills = PointsForHit + PointsForFirstKill + PointsForHit + PointsForSecondKill;
        Assert.Equal(pointsAfterTwoKills, hero.a_iFreeFightPoint);
        Assert.Equal($"+{PointsForSecondKill}", ada.TextOf("gain"));
        Assert.Equal("Best 2", ada.TextOf("best"));

        // With 300 points, the hero has risen from grade F to E.
        Assert.True(ada.Find("barE").Exists());
        Assert.False(ada.Find("barF").Exists());
        Assert.Equal($"{pointsAfterTwoKills - 300} / 1,200", ada.TextOf("points"));
        ada.Picture("kill");

        BetOnCard();
        ada.WaitForText("Ada gets the buff");
        Assert.False(ada.CanTap("bet"));
        Assert.True(IsCard(Assert.Single(hero.a_vBuffCMD.GetBuffIDList())));
        ada.Picture("card");

        // The next card is offered, but the player has no more tickets. That is not an error.
        Scenario.AdvanceTo(10, 32);
        Scenario.Advance(TimeSpan.FromSeconds(45));
        ada.WaitInFight(() => ada.CanTap("bet"));
        Assert.Equal("0", ada.TextOf("tickets"));
        Assert.True(ada.Hides("text_key_ui_betting_error_notice_01"));

        // After four minutes, the leader becomes the king, who gets half as many points again for each hit and kill.
        const int KingsBuff = 106;
        const int PointsForThirdKillAsKing = 240;
        Scenario.AdvanceTo(10, 34);
        ada.WaitInFight(() => hero.a_vBuffCMD.ContainsKey(KingsBuff));
        KillShadow(ada);
        Assert.Equal(pointsAfterTwoKills + PointsForThirdKillAsKing, hero.a_iFreeFightPoint);
        ada.Picture("king");

        // Those who pay for a revival keep their killing streak. A free revival ends it.
        ada.WaitInFight(() => !FindShadow(ada).IsDie());
        DieAndRevive(pays: true);
        Assert.Equal(3, hero.a_iContinuityKILL);
        DieAndRevive(pays: false);
        Assert.Equal(0, hero.a_iContinuityKILL);

        // The standings can be opened at any time. When the round is over, the result shows "?" until it is complete.
        // Then the points are counted up, and Escape skips that.
        ada.Back();
        ada.WaitForText("Standings");
        ada.Picture("standings");
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Time's up!");
        ada.Picture("over");
        ada.WaitForText("Free Fight result");
        Assert.True(ada.Shows("?"));
        ada.WaitInFight(() => !ada.Shows("?"));
        ada.Back();
        ada.Picture("final");

        // The reward for grade E consists of 400 melee points and a new ticket.
        ada.Tap("claim");
        ada.WaitForTown();
        Assert.Equal(400, ada.MercenaryData.a_iMeleePoint);
        Assert.Equal(1, ada.Account.a_lFreeFightBuffTicket);
        ada.AssertInSync();

        void BetOnCard()
        {
            Scenario.AdvanceTo(10, 31);
            Scenario.Advance(TimeSpan.FromSeconds(15));
            ada.WaitForText("Next card in 15s");
            ada.Picture("notice");
            ada.WaitFor(() => ada.CanTap("bet") && ada.Shows("Draw for"));

            // Players press these keys to dodge and to talk, so they must not bet.
            ada.Press(Key.PadSouth);
            ada.Press(Key.Enter);
            ada.Wait(0.5f);
            Assert.True(ada.Shows("Entries: 0"));

            // Select bets, but only once for each card.
            ada.Press(Key.PadSelect);
            ada.WaitForText("Entries: 1");
            ada.Picture("betting");
            ada.Tap("bet");
            ada.WaitForText("You've already entered this draw.");
            Scenario.Advance(TimeSpan.FromSeconds(11));
        }

        void DieAndRevive(bool pays)
        {
            HitDeadly(FindShadow(ada), hero);
            ada.WaitInFight(() => ada.Stage.a_vRevivalUI.Exists());
            ada.Wait(1.6f);
            ada.Picture($"fallen_{pays}");
            if (pays)
                ada.WaitAndTap("revive");
            ada.WaitInFight(() => !hero.IsDie() && ada.CanTap("pause"));
        }
    }

    /// <summary>Players whose hero has died in a free fight can pay odin for a revival.</summary>
    [Fact]
    public void A_revival_is_paid_for_even_if_the_player_has_left_before_the_request_is_sent()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = EnterFreeFight("Ada");

        // Ada's shadow, a bot that looks like her hero, kills her.
        WaitForShadow(ada);
        HitDeadly(FindShadow(ada), ada.HeroInStage);
        ada.WaitInFight(() => ada.Stage.a_vRevivalUI.Exists());

        // The payment begins only after the player has returned to town.
        long oldOdin = ada.Account.a_lOdin;
        var payment = ada.Account.DoAPI_CHARACTER_REVIVAL(StageIds.FreeFight);
        ada.GoTo(KQ_Constant.m_strSceneTown);
        ada.Account.Start(payment);
        ada.Wait(2);

        // The revival has cost odin all the same, and the game shows the right amount.
        Assert.True(ada.Account.a_lOdin < oldOdin);
        ada.AssertInSync();
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void A_hit_cancels_the_countdown_for_leaving_and_a_distant_shadow_does_not_attack()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);

        // Ada wants to leave, but her shadow (a bot that looks like her hero) hits her before the countdown has ended.
        StartToLeave(ada);
        ada.WaitForText("A hit cancels the countdown");
        ada.Picture("leaving");
        Hit(FindShadow(ada), ada.HeroInStage, damage: 1);
        ada.WaitForText("You were hit");
        ada.Picture("hit");

        // Go to the opposite side of the arena. The shadow leaves the hero alone until the countdown has ended.
        ada.WaitInFight(() => ada.CanTap("pause"));
        var shadowPosition = FindShadow(ada).Owner.Position;
        ada.HeroInStage.ResetPOS(shadowPosition with { X = -shadowPosition.X, Z = -shadowPosition.Z });
        StartToLeave(ada);
        ada.WaitForText("A hit cancels the countdown");
        ada.WaitForTown();
    }

    /// <summary>
    /// The key that opens and closes the standings would leave the fight in the revival window. The key that agrees to
    /// leave would pay for a revival there.
    /// </summary>
    [Theory]
    [InlineData(Key.Enter, Key.Escape)]
    [InlineData(Key.PadSelect, Key.PadStart)]
    public void The_revive_window_opens_behind_a_window_that_is_already_open(Key agree, Key openAndClose)
    {
        Scenario.AdvanceTo(10, 30);
        var ada = EnterFreeFight("Ada");
        ada.WaitInFight(() => FindShadow(ada).Exists() && ada.CanTap("pause"));

        // From now on, presses on something that has just appeared do not count.
        ada.RequireReactionTime();
        long oldOdin = ada.Account.a_lOdin;

        // A bot kills the hero while the standings are open. They stay in front, and closing them shows the revival
        // window.
        ada.Wait(0.5f);
        ada.Press(openAndClose);
        ada.Wait(0.5f);
        HitDeadly(FindShadow(ada), ada.HeroInStage);
        ada.Wait(2);
        ada.Picture($"standings {agree}", afterSeconds: 0);

        // The button "resume" belongs to the standings, and "revive" to the revival window.
        Assert.True(ada.CanTap("resume"));
        Assert.False(ada.CanTap("revive"));
        ada.Press(openAndClose);
        ada.Wait(0.5f);
        Assert.False(ada.CanTap("resume"));
        Assert.True(ada.CanTap("revive"));

        // The hero dies while the player is asked whether to leave. Agreeing leaves, and pays for nothing.
        ada.WaitInFight(() => !ada.HeroInStage.IsDie() && ada.CanTap("pause"));
        ada.Press(openAndClose);
        ada.Wait(0.5f);
        ada.Tap("exit");
        ada.WaitForText("won't get a reward for this round");
        HitDeadly(FindShadow(ada), ada.HeroInStage);
        ada.Wait(2);
        ada.Picture($"asked {agree}", afterSeconds: 0);
        ada.Press(agree);
        ada.WaitForTown();
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
    }

    /// <summary>
    /// The player presses the dodge button all the time, with the mouse, a finger, a key or a gamepad.
    /// </summary>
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
        Scenario.AdvanceTo(10, 30);
        var ada = EnterFreeFight("Ada");
        ada.WaitInFight(() => FindShadow(ada).Exists() && ada.CanTap("dodge"));

        // From now on, presses on something that has just appeared do not count.
        ada.RequireReactionTime();
        long oldOdin = ada.Account.a_lOdin;
        var hand = new Hand(ada, input, ada.Widget("dodge").Get<Widget>()!.ScreenBounds.Centre);

        hand.PressRepeatedly(pressesPerSecond, seconds: 1);

        // A bot kills the hero, and the player goes on pressing the button.
        HitDeadly(FindShadow(ada), ada.HeroInStage);
        hand.PressRepeatedly(pressesPerSecond, seconds: 3.5f);

        // The game still offers a revival, but none was paid for, and nobody is asked whether to leave.
        Assert.True(ada.CanTap("revive"));
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
        Assert.True(ada.Hides("text_key_ui_melee_exit_warning"));
    }

    /// <summary>
    /// The round ends at 10:40. Each player has a shadow, a bot that is also in the standings. The second disconnect
    /// happens just before the end.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_reconnects_just_before_the_end_sees_everyone_in_the_final_standings(
        bool isDisconnectedAgain
    )
    {
        var (ada, bo) = EnterTogether();

        // Bo gets points, which the standings must show later.
        HitDeadly(bo.HeroInStage, FindShadow(bo));
        ada.WaitInFight(() => FindHero(bo, viewer: ada)!.a_iFreeFightPoint > 0);

        // Ada loses the connection, and her game removes the other fighters until she is back.
        Scenario.Disconnect(ada);
        ada.WaitInFight(() => !FindHero(bo, viewer: ada).Exists());
        if (isDisconnectedAgain)
            Scenario.Disconnect(ada);
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.Picture($"cut_{isDisconnectedAgain}");

        Assert.Contains("Ada", ada.Texts);
        Assert.Contains("Bo", ada.Texts);
        Assert.Contains("Shadow of Bo", ada.Texts);
        Assert.Contains($"{bo.HeroInStage.a_iFreeFightPoint}", ada.Texts);
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void The_final_standings_include_players_whose_client_has_already_left_the_room()
    {
        // The round ends at 10:40. Each player has a shadow, which is a bot that looks like their hero.
        var (ada, bo) = EnterTogether();
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Time's up!");

        // Ada's game hears that Bo has left, before it has shown the result.
        var message = new CS_LEAVE_ACK { lUserID = bo.Account.a_lSerialNO };
        ada.Ask(() =>
        {
            ada.Stage.OnCS_LEAVE_ACK(null!, message);
            return true;
        });

        // The result still lists Bo, and the shadow that he has brought.
        ada.WaitForText("Free Fight result");
        Assert.Equal(["Ada", "Bo", "Shadow of Ada", "Shadow of Bo"], ListedFighters(ada));
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void The_final_standings_stay_open_for_a_player_whose_computer_was_asleep_at_the_end()
    {
        Scenario.AdvanceTo(10, 38);
        var ada = EnterFreeFight("Ada");

        // Ada's computer sleeps when the round ends at 10:40.
        ada.Client.SetPaused(true);
        Scenario.AdvanceTo(10, 40);
        ada.Client.SetPaused(false);

        ada.WaitForText("Free Fight result");

        // Five seconds later, the button of the standings that claims the reward is still there.
        ada.Wait(5);
        Assert.True(ada.CanTap("claim"));
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void The_final_standings_stay_open_for_a_player_who_was_disconnected_at_the_end()
    {
        Scenario.AdvanceTo(10, 38);
        var ada = EnterFreeFight("Ada");

        // Ada has no connection when the round ends at 10:40.
        Scenario.Disconnect(ada);
        Scenario.AdvanceTo(10, 40);

        ada.WaitForText("Free Fight result");

        // Five seconds later, the button of the standings that claims the reward is still there.
        ada.Wait(5);
        Assert.True(ada.CanTap("claim"));
    }

    [Fact]
    public void The_reward_goes_to_the_hero_who_fought_even_if_another_is_selected_meanwhile()
    {
        Scenario.AdvanceTo(10, 31);
        var ada = EnterFreeFight("Ada");

        // Two kills of a bot bring enough points for a reward.
        WaitForShadow(ada, seconds: 60);
        KillShadow(ada);
        KillShadow(ada);
        long account = ada.Account.a_lSerialNO;
        long fighter = ada.Account.GetCharacterDB()!.a_lSerialNO;

        // The game crashes, and the player selects another hero before the round is over.
        Scenario.Kill(ada);
        Scenario.InService(service => Characters.SelectHero(Veterans.CreateHero(service, account, level: 5, slot: 1)));
        Scenario.AdvanceTo(10, 40);

        // The reward waits for the first hero, and not for the selected one.
        long rewardedHero = Scenario.InService(service =>
            service.Db.QueryScalar<long>($"SELECT character FROM melee_award")
        );
        Assert.Equal(fighter, rewardedHero);
    }

    /// <summary>Each player of a free fight has a shadow, which is a bot that looks like their hero.</summary>
    [Fact]
    public void Two_clients_show_the_same_scores_and_leaving_early_earns_nothing()
    {
        // Bo joins when Ada already has points. Then both fight, with their shadows.
        Scenario.AdvanceTo(10, 32);
        var ada = EnterFreeFight("Ada");
        ada.Fight(() => ada.HeroInStage.a_iFreeFightPoint > 0, seconds: 20);
        var bo = EnterFreeFight("Bo", slot: 1);
        bo.Fight(() => bo.Stage.a_vDicCHARs.Values.Count(fighter => fighter.a_iFreeFightPoint > 20) == 4, seconds: 40);
        bo.Picture("four");
        WaitForSameScores();

        // Bo loses the connection, and comes back with a new shadow.
        Scenario.Disconnect(bo);
        long oldShadow = FindShadow(bo).m_lUnitID;
        ada.WaitInFight(() => !ada.Stage.FindCHAR(oldShadow).Exists() && ada.Stage.a_vDicCHARs.Count == 4);
        WaitForSameScores();

        // Both get enough points for a reward. The strong attacks bring more of them than ordinary ones.
        const int PointsForReward = 300;
        foreach (var player in (Player[])[ada, bo])
        {
            player.StopAutoPlay();
            MakeInvulnerable(player);
            player.WaitInFight(() => player.CanTap("pause") && !FindShadow(player).IsDie());
            Hit(player.HeroInStage, FindShadow(player), damage: 1, strength: 30);
            Hit(player.HeroInStage, FindShadow(player), damage: 1, strength: 30);
        }

        // Bo leaves early, although the game warns that there is no reward then.
        bo.WaitInFight(() =>
            bo.HeroInStage.a_iFreeFightPoint >= PointsForReward && bo.CanTap("pause") && !bo.HeroInStage.IsDie()
        );
        StartToLeave(bo);
        bo.WaitForTown();
        ada.WaitInFight(() => ada.Stage.a_vDicCHARs.Count == 2);

        // Ada stays until the end. Move the clock to the middle of a later round.
        Scenario.Advance(TimeSpan.FromHours(3));
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");
        ada.WaitForTown();

        // Ada has got a reward of at least 400 points, and Bo none.
        Assert.True(StoredMeleePoints(ada) >= 400);
        Assert.Equal(0, StoredMeleePoints(bo));

        // The messages about the last hits may still be on their way.
        void WaitForSameScores()
        {
            int frames = 0;
            ada.WaitInFight(() =>
            {
                frames++;
                return (DescribeScores(ada) == DescribeScores(bo) && bo.Stage.a_vDicCHARs.Count == 4) || frames > 300;
            });
            Assert.Equal(DescribeScores(ada), DescribeScores(bo));
        }

        static string DescribeScores(Player viewer)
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
    }

    /// <summary>The service announces that it will be restarted for maintenance.</summary>
    [Fact]
    public void Maintenance_announced_in_a_free_fight_restarts_the_game_when_it_is_over()
    {
        Scenario.AdvanceTo(10, 38);
        var ada = EnterFreeFight("Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        // The fight ends at 10:40, and Ada claims her reward.
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");

        // The game goes back to its start screen, and not to the town.
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    /// <summary>The player with the most points is the leader. Kills and hits bring points.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_who_are_away_at_the_end_see_the_same_places_and_kills_as_the_others(bool isLeaderAway)
    {
        var (second, leader) = EnterTogether();
        var absentPlayer = isLeaderAway ? leader : second;
        var presentPlayer = isLeaderAway ? second : leader;

        // The leader has the only kill of the fight.
        HitDeadly(leader.HeroInStage, FindShadow(leader));
        second.WaitInFight(() => FindHero(leader, viewer: second)!.a_iKILL == 1);

        // One player's game is frozen when the fight ends at 10:40.
        absentPlayer.Client.SetPaused(true);
        presentPlayer.Wait(1);
        Scenario.AdvanceTo(10, 40);
        presentPlayer.WaitForText("Free Fight result");
        absentPlayer.Client.SetPaused(false);
        absentPlayer.WaitForText("Free Fight result");
        absentPlayer.Picture($"leader_away_{isLeaderAway}");

        Assert.Equal("1", leader.TextOf("own/place"));
        Assert.Equal("2", second.TextOf("own/place"));
        Assert.Equal(1, FindHero(leader, viewer: second)!.a_iKILL);
    }

    /// <summary>
    /// A shadow is a bot that looks like the player's hero. The room removes it when the player loses the connection.
    /// </summary>
    [Fact]
    public void A_player_disconnected_at_the_end_sees_the_same_fighters_as_the_others()
    {
        var (ada, bo) = EnterTogether();
        Scenario.Disconnect(bo);
        ada.WaitInFight(() => !FindHero(bo, viewer: ada).Exists());

        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        bo.WaitForText("Free Fight result");
        bo.Picture("cut_off_at_the_end");

        // Bo's shadow has disappeared with his connection, so it is in neither of the two lists.
        Assert.Equal(["Ada", "Bo", "Shadow of Ada"], ListedFighters(ada));
        Assert.Equal(["Ada", "Bo", "Shadow of Ada"], ListedFighters(bo));
    }

    /// <summary>
    /// In a free fight, players use tickets to bet on a buff card. One of those who have bet gets it.
    /// </summary>
    [Fact]
    public void The_only_player_who_has_bet_gets_the_buff_card_even_if_disconnected()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = EnterFreeFight("Ada", tickets: 1);
        EnterFreeFight("Bo", slot: 1, tickets: 1);

        // Both players have a ticket for a bet, but only Ada uses hers. The card is drawn at 10:31:30.
        Scenario.AdvanceTo(10, 31);
        Scenario.Advance(TimeSpan.FromSeconds(15));
        ada.WaitForText("Next card in 15s");
        ada.WaitAndTap("bet");
        ada.WaitForText("Entries: 1");

        // If the service drew from all fighters, Ada would not win with these random numbers.
        Scenario.Rig(() => LocalRandom.Range(0, 3) == 1);
        Scenario.Disconnect(ada);
        Scenario.Advance(TimeSpan.FromSeconds(15));

        ada.WaitInFight(() => ada.HeroInStage.a_vBuffCMD.GetBuffIDList().Exists(IsCard));
    }

    [Fact]
    public void A_shadow_is_named_in_the_viewers_language_and_every_enemy_has_an_enemy_health_bar()
    {
        // Each player has a shadow, a bot that looks like their hero.
        var (ada, bo) = EnterTogether();
        long shadowOfBo = FindShadow(bo).m_lUnitID;
        var oldShadow = ada.Stage.FindCHAR(shadowOfBo);

        // Bo's game now is Korean, and announces its shadow to everybody again.
        bo.Ask(() =>
        {
            Localization.Language = "한국어";
            bo.Stage.BotSendCC_ENTER(lTargetID: 0);
            return true;
        });

        // Ada's game, which is in English, creates the shadow again, and names it in English.
        ada.WaitInFight(() => ada.Stage.FindCHAR(shadowOfBo) is { } newShadow && newShadow != oldShadow);

        Assert.Equal("Shadow of Bo", ada.Stage.FindCHAR(shadowOfBo)!.m_strNickName);

        // Every other fighter is an enemy, so all have the health bar of an enemy.
        foreach (var fighter in ada.Stage.a_vDicCHARs.Values)
        {
            string expectedBar = fighter == ada.HeroInStage ? "gauge_hp" : "gauge_enemy";
            Assert.Equal(expectedBar, fighter.a_vDynamicGaugeCtrl!.m_vLifeBar!.SpriteName);
        }
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void The_standings_take_the_gamepad_focus_while_the_hero_can_still_move()
    {
        Scenario.AdvanceTo(10, 32);
        var ada = EnterFreeFight("Ada");

        // From now on, the player uses a gamepad.
        ada.Press(Key.PadRight);

        // Start opens the standings. The directional buttons lead to "exit", and A asks whether to leave.
        Press(Key.PadStart, leadsTo: "resume");
        Press(Key.PadLeft, leadsTo: "settings");
        Press(Key.PadLeft, leadsTo: "exit");
        Press(Key.PadSouth, leadsTo: "confirm");

        void Press(Key key, string leadsTo)
        {
            ada.Press(key);
            ada.Wait(0.6f);
            Assert.Equal(leadsTo, ada.FocusedControl?.Name);
            AssertHeroCanMove();
        }

        void AssertHeroCanMove()
        {
            // The stick and the keys still tell the hero where to walk. The game has a number for each direction.
            const int Forward = 0;
            const int Backward = 8;
            ada.Feed.Stick = Vector2.UnitY;
            ada.Step(3);
            Assert.Equal(Forward, ada.Stage.a_vJoystickCtrl!.a_iDIR);
            ada.Feed.Stick = default;

            ada.Feed.KeyDown(Key.S);
            ada.Step(3);
            Assert.Equal(Backward, ada.Stage.a_vJoystickCtrl.a_iDIR);
            ada.Feed.KeyUp(Key.S);
        }
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void Open_standings_update_during_the_fight()
    {
        // Ada's shadow, a bot, has hit her once. That has brought it points, so it is in front of her without a kill.
        Scenario.AdvanceTo(10, 32);
        var ada = EnterFreeFight("Ada");
        WaitForShadow(ada);
        MakeInvulnerable(ada);
        Hit(FindShadow(ada), ada.HeroInStage, damage: 1000);

        // Open the standings, and move the focus from the button where it begins to "settings".
        ada.Press(Key.PadStart);
        ada.Wait(0.6f);
        ada.Press(Key.PadLeft);
        Assert.Equal(["Shadow of Ada: 0 kills", "Ada (marked): 0 kills"], DescribeStandings());

        // The kill puts Ada in front. The focus stays where the player has moved it.
        KillShadow(ada);
        ada.Picture("followed");
        Assert.Equal(["Ada (marked): 1 kills", "Shadow of Ada: 0 kills"], DescribeStandings());
        Assert.Equal("1", ada.TextOf("own/kills"));
        Assert.Equal("settings", ada.FocusedControl?.Name);

        IEnumerable<string> DescribeStandings() =>
            ada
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

    /// <summary>Makes all fighters invulnerable on this client, except to <see cref="MeleeTest.Hit"/>.</summary>
    private static void MakeInvulnerable(Player viewer)
    {
        foreach (var fighter in viewer.Stage.a_vDicCHARs.Values)
        {
            fighter.EnableImmotal();
            fighter.m_vImmotalFX!.Get<KQ_TimerCtrl>()!.Enabled = false;
        }
    }

    /// <summary>Returns whether a buff is one of those for which players bet.</summary>
    private static bool IsCard(int buff) => buff is >= 101 and <= 105;

    /// <summary>Leaves the fight by its menu, and agrees to get no reward. A countdown begins.</summary>
    private static void StartToLeave(Player player)
    {
        player.Back();
        player.WaitAndTap("exit");
        player.WaitForText("won't get a reward for this round");
        var caption = player.Widget("popup_msgbox").FindAll<Label>().First(label => label.PlainText == "Quit");
        player.Tap(caption.Owner.FindAbove<Button>()!.Owner);
    }

    /// <summary>Returns the names of all fighters in the final standings, in alphabetical order.</summary>
    private static IEnumerable<string> ListedFighters(Player viewer) =>
        viewer.Texts.Where(text => text is "Ada" or "Bo" || text.StartsWith("Shadow of")).Distinct().Order();

    private Player EnterFreeFight(string nickname, byte slot = 0, int tickets = 0) =>
        Enter(StageIds.FreeFight, nickname, slot, tickets);

    /// <summary>Lets Ada and Bo enter two minutes before the end, and waits for both and their shadows.</summary>
    private (Player Ada, Player Bo) EnterTogether()
    {
        Scenario.AdvanceTo(10, 38);
        var ada = EnterFreeFight("Ada");
        var bo = EnterFreeFight("Bo", slot: 1);
        ada.WaitInFight(() => ada.Stage.a_vDicCHARs.Count == 4);
        return (ada, bo);
    }

    /// <summary>Returns the points that the player can exchange for rewards.</summary>
    private int StoredMeleePoints(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return Scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).MeleePoints);
    }
}
