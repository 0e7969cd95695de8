using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the battlefield, on which two teams fight over a boss. Hits of the first player's team lower the boss's
/// health, and hits of the other team raise it. The boss begins with half of its health, so both teams are equally far
/// from a victory. New players join the smaller team, but invited friends join the host's. Fury doubles all damage
/// after five minutes, and raises it again after ten. A dead boss drops fame, which players collect in town, and a
/// minute later the next boss appears. The battlefield opens at 11:05. New bosses appear until 11:50, the last fight is
/// decided at 11:55, and all players have to leave at 11:58.
/// </summary>
public sealed class BattlefieldScenarios : IDisposable
{
    private const int Easy = StageIds.Battlefield;
    private const int Normal = StageIds.Battlefield + 100;
    private const int BossId = 10301;
    private const int FamePerBoss = 40;

    /// <summary>Fury multiplies all damage by this when a battle has taken five minutes.</summary>
    private const float FactorAfterFiveMinutes = 2;

    /// <summary>The X coordinate between the camps of the two teams.</summary>
    private const float MiddleOfBattlefield = 0;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>A free fight takes place from 10:30 to 10:40.</summary>
    [Fact]
    public void The_open_menu_and_the_chat_tell_players_in_town_when_battles_begin()
    {
        // The clock starts at 10:10.
        var ada = OpenMenu(scenario.StartInTown("Ada", level: 23));
        ada.WaitForText("Opens at 11:05");
        ada.Picture("closed");

        scenario.AdvanceClockTo(11, 5);

        // The menu is still open. Now it has a button to enter, and the town marks the battlefield as open.
        ada.WaitFor(() => ada.CanTap("fieldEnter") && ada.Find("battlefield/open") != null);
        ada.Picture("open");

        // The chat has announced everything that has begun or ended since 10:10.
        WaitForChat(ada, "Free Fight has begun: ");
        WaitForChat(ada, "The Free Fight is over");
        WaitForChat(ada, "Battlefield opens in ");
        WaitForChat(ada, "Battlefield is open: ");
    }

    [Fact]
    public void Players_can_turn_off_invitations_to_the_battlefield_in_its_menu()
    {
        var ada = OpenMenu(scenario.StartInTown("Ada", level: 23));
        Assert.True(KQ_ResMGR.a_inst.a_BattleFieldInviteOption);

        ada.Tap("invitesOn");

        Assert.False(KQ_ResMGR.a_inst.a_BattleFieldInviteOption);
    }

    [Fact]
    public void Fury_doubles_damage_after_five_minutes_and_makes_it_five_times_as_high_after_ten()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        var arrival = scenario.Service.Now;

        // Begin a little before each change, because the game must also notice it during the fight.
        MoveClockToSixSecondsBefore(minutesAfterArrival: 5);
        ada.WaitFor(() => ada.DamageFactor == 2, frames: 600, Player.FightFrameSeconds);
        ada.WaitForText("All damage");
        ada.Picture("fury_2", afterSeconds: 0.9f);

        MoveClockToSixSecondsBefore(minutesAfterArrival: 10);
        ada.WaitFor(() => ada.DamageFactor == 5, frames: 600, Player.FightFrameSeconds);
        ada.WaitForText("All damage");
        ada.Picture("fury_5", afterSeconds: 0.9f);

        void MoveClockToSixSecondsBefore(int minutesAfterArrival)
        {
            var change = arrival.AddMinutes(minutesAfterArrival);
            scenario.AdvanceClock(change.AddSeconds(-6) - scenario.Service.Now);

            // The game only learns how long the battlefield has been open when it connects, so let it reconnect.
            scenario.Disconnect(ada);
        }
    }

    [Fact]
    public void The_drops_of_the_boss_wait_in_town_even_if_the_hero_dies_on_the_battlefield()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        long oldFame = ada.AmountOf(fame);

        KillBoss(ada);
        ada.WaitForText("Collect the boss's drops in town");
        ada.Picture("won", afterSeconds: 0.6f);

        // Her own score stays, because its share of the damage also decides about the drops of the next boss.
        Assert.NotNull(ada.Find("score"));
        ada.WaitFor(() => ada.DroppedAmountOf(fame) == FamePerBoss);

        // The window of a dead hero doesn't list the drops, because they are safe.
        ada.ReportKill(ada.HeroInStage);
        ada.WaitFor(() => ada.CanTap("revive"));
        ada.Picture("death_with_drops", afterSeconds: 1);
        Assert.Null(ada.Stage.a_vResultUI!.Owner.Find<KQ_ItemCtrl>());

        ReviveAndLeave(ada);
        CollectDropsInTown(ada);
        ada.WaitFor(() => ada.AmountOf(fame) == oldFame + FamePerBoss);
        ada.AssertSameDataAsService();
    }

    /// <summary>With luck, the boss also drops a ticket.</summary>
    [Fact]
    public void A_ticket_dropped_by_the_boss_is_announced_as_a_jackpot()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        LetNextBossDropTicket();

        KillBoss(ada);

        ada.WaitFor(() => ada.Find("popup_jackpot_ui") != null);
        ada.Picture("jackpot");
    }

    [Fact]
    public void A_boss_killed_shortly_before_the_end_is_announced_as_the_last_one()
    {
        scenario.AdvanceClockTo(11, 49);
        var ada = Join("Ada");

        KillBoss(ada);

        WaitForChat(ada, "That was the last boss of this battle.");

        // The chat doesn't promise another boss.
        Assert.True(ada.IsTextAbsentFromChat("text_key_battlefield_next_boss"));
    }

    [Fact]
    public void When_the_first_boss_has_died_fury_stays_the_same_even_for_players_who_come_later()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        var sleeper = Join("Bo", slot: 1);
        ada.WaitFor(() => FindBoss(ada) != null);
        WaitFiveMinutesForFury(ada, sleeper);

        sleeper.SuspendComputer();
        KillBoss(ada);

        // Six minutes later, fury would have risen again if the boss were still alive. Now Cy arrives, and Bo is back.
        // Their games have not seen the boss die, but must know that fury has stayed the same.
        scenario.AdvanceClock(TimeSpan.FromMinutes(6));
        var latecomer = Join("Cy", slot: 2);
        WakeUp(sleeper);
        latecomer.Wait(2);

        Assert.Equal(FactorAfterFiveMinutes, ada.DamageFactor);
        Assert.Equal(FactorAfterFiveMinutes, sleeper.DamageFactor);
        Assert.Equal(FactorAfterFiveMinutes, latecomer.DamageFactor);
    }

    [Fact]
    public void Latecomers_see_the_health_of_the_boss_the_fury_and_how_much_their_team_has_done()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        Join("Bo", slot: 1);

        // Ada has done an eighth of the damage that a victory needs, which is 12%.
        HitBoss(ada, shareOfVictory: 0.125f);

        // Ada and Bo are in different teams. The third player joins Ada's, when fury has just begun.
        scenario.AdvanceClock(TimeSpan.FromMinutes(5));
        var latecomer = Join("Cy", slot: 2);

        latecomer.WaitForText("12%");
        Assert.Equal(2, latecomer.DamageFactor);
        Assert.Equal(FindBoss(ada)!.a_iHP, FindBoss(latecomer)!.a_iHP);
        Assert.Equal(FindBoss(ada)!.a_iMaxHP, FindBoss(latecomer)!.a_iMaxHP);
        latecomer.Picture("latecomer", afterSeconds: 3);
    }

    [Fact]
    public void A_players_fifth_kill_is_announced_on_the_battlefield_and_the_tenth_one_also_in_town()
    {
        const string FifthKill = "Bo has defeated 5 enemies!";
        OpenBattlefield();
        var victim = Join("Ada");
        var killer = Join("Bo", slot: 1);
        var townsman = scenario.StartInTown("Cy", level: 23, slot: 2);
        WaitForSecondHero(killer);

        // Bo has already defeated four enemies.
        killer.HeroInStage.a_iKILL = 4;
        KillVictim();
        WaitForChat(victim, FifthKill);

        // The victim pays to revive at once.
        victim.WaitAndTap("revive");
        killer.WaitFor(() => !FindVictim().IsDie());

        // Later, Bo has already defeated nine.
        killer.HeroInStage.a_iKILL = 9;
        KillVictim();
        WaitForChat(townsman, "Battlefield: Bo has defeated 10 enemies!");
        Assert.False(townsman.ChatContains(FifthKill));

        KQ_CharacterCtrl FindVictim() => FindHero(victim, viewer: killer)!;

        void KillVictim() => killer.ReportHit(FindVictim(), 1_000_000);
    }

    [Fact]
    public void A_dead_hero_revives_at_the_start_for_free_or_at_the_place_of_death_for_odin()
    {
        const int PriceOfRevival = 10;
        OpenBattlefield();
        var ada = Join("Ada");
        var hero = ada.HeroInStage;
        float start = hero.Owner.Position.X;
        long oldOdin = ada.Account.a_lOdin;

        // The hero dies in the middle of the battlefield, and revives when a countdown has ended.
        DieInTheMiddle(ada);
        WaitForFreeRevival(ada);
        Assert.Equal(start, hero.Owner.Position.X, tolerance: 2);
        Assert.Equal(oldOdin, ada.Account.a_lOdin);

        // This time, the player pays instead of waiting.
        DieInTheMiddle(ada);
        ada.WaitAndTap("revive");
        ada.WaitFor(() => !hero.IsDie());
        Assert.Equal(MiddleOfBattlefield, hero.Owner.Position.X, tolerance: 2);
        Assert.Equal(oldOdin - PriceOfRevival, ada.Account.a_lOdin);
    }

    [Fact]
    public void The_team_that_is_ahead_when_the_time_is_over_gets_the_drops_of_the_boss_by_mail()
    {
        OpenBattlefield();
        var red = Join("Ada");
        var blue = Join("Bo", slot: 1);

        // At first, Red is ahead. Blue's hero makes up for that with normal attacks, and then takes the lead.
        HitBoss(red, shareOfVictory: 0.125f);
        RaiseHealthOfBoss(blue);
        HitBoss(blue, shareOfVictory: 0.5f);

        // Cy joins the red team, which is already losing.
        var latecomer = Join("Cy", slot: 2);

        WaitForEndOfFight(winner: blue, loser: red);
        WaitForEndOfBattle(winner: blue, loser: red);
        blue.LeaveStage().AssertSameDataAsService();

        Assert.True(HasFameInMail(blue));
        Assert.False(HasFameInMail(red));
        Assert.False(HasFameInMail(latecomer));
    }

    /// <summary>The list of drops usually shows how long players can still fight.</summary>
    [Fact]
    public void After_the_last_fight_the_list_of_drops_in_town_shows_no_remaining_time()
    {
        var ada = scenario.StartInTown("Ada", level: 23);
        scenario.AdvanceClockTo(11, 55);

        ada.WaitAndTap("battlefieldRewards");
        ada.WaitForText("Anything left at the end");
        ada.Picture("collecting");

        Assert.True(ada.IsTextAbsent("text_key_format_exit_timer"));
    }

    [Fact]
    public void The_result_of_the_battle_stays_open_while_the_player_is_away_for_a_moment()
    {
        OpenBattlefield();
        var ada = Join("Ada");

        scenario.AdvanceClockTo(11, 58);
        ada.WaitForText("The battle is over");
        ada.Wait(2);

        // After a pause, a game usually returns to its room. That is no longer possible, but must not close the result.
        ada.SuspendComputer();
        ada.ResumeComputer();
        ada.Wait(1);

        // The result window has a button to the town.
        Assert.True(ada.CanTap("lobby"));
    }

    [Fact]
    public void Enter_leads_to_the_town_when_the_battle_is_over()
    {
        OpenBattlefield();
        var ada = Join("Ada");

        scenario.AdvanceClockTo(11, 58);
        ada.WaitForText("The battle is over");
        ada.Wait(2);
        ada.Press(Key.Enter);

        ada.WaitForScene(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_countdown_for_leaving_disappears_when_the_battlefield_closes()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        scenario.AdvanceClockTo(11, 57);

        // Ada leaves by the pause menu, which starts a countdown.
        ada.WaitFor(() => ada.CanTap("pause"));
        ada.PressEscape();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");

        // The battlefield closes before the countdown has ended.
        scenario.AdvanceClockTo(11, 58);
        ada.WaitForText("The battle is over");
        ada.Wait(0.5f);

        // Instead of the countdown, there is a window with a button to the town.
        Assert.True(ada.IsTextAbsent("text_key_ui_format_end_waitting"));
        Assert.True(ada.CanTap("lobby"));
    }

    [Fact]
    public void Auto_play_leads_the_hero_and_the_camera_to_the_boss_if_no_enemy_is_nearby()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        ada.WaitFor(() => FindBoss(ada) != null && FindGuards(ada).Count > 3);
        var hero = ada.HeroInStage;
        var boss = FindBoss(ada)!;

        // At first, the boss is about 30 metres away from the hero.
        Assert.InRange(Vector3.Distance(hero.Owner.Position, boss.Owner.Position), 25, 35);

        // Kill all guards, so that nothing is left near the hero.
        ada.WaitFor(() =>
        {
            FindGuards(ada).ForEach(guard => ada.ReportHit(guard, 100_000));
            return FindGuards(ada).Count == 0;
        });

        // With automatic play, the hero walks to the boss within four seconds.
        ada.Fight(() => Vector3.Distance(hero.Owner.Position, boss.Owner.Position) < 8, seconds: 4);

        // The camera has followed the hero, so it is not far from them.
        var camera = ada.Stage.a_vCamera3D!.Owner;
        Assert.InRange(Vector3.Distance(camera.Position, hero.Owner.Position), 5, 20);
    }

    /// <summary>Until the next boss appears, automatic play attacks the guards in front of the camp.</summary>
    /// <param name="slotOfWinner">Slot of the winner's hero. Each slot has a hero of another class.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Auto_play_does_not_attack_idle_players_in_their_camp_between_two_bosses(byte slotOfWinner)
    {
        OpenBattlefield();
        var winner = Join("Ada", slotOfWinner);
        var idlePlayer = Join("Bo", slot: 1);
        WaitForSecondHero(winner);

        KillBoss(winner);
        WaitForChat(winner, "The next boss appears in 1 minute.");
        var hero = winner.HeroInStage;
        var idleHero = idlePlayer.HeroInStage;
        float shortestDistance = FightUntilNextBossOrHitOn(idleHero, winner);

        // The hero has been to the guards in front of the camp, but never close enough to see the idle player.
        const float DistanceOfGuardsFromCamp = 22;
        Assert.InRange(shortestDistance, hero.GetSeekRange() + 1, DistanceOfGuardsFromCamp);
        Assert.Equal(idleHero.a_iMaxHP, idleHero.a_iHP);
    }

    [Fact]
    public void Monsters_and_teams_have_different_health_bar_colours()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        var enemy = Join("Bo", slot: 1);
        ada.WaitFor(
            () => FindGuards(ada).Count > 3 && ada.Stage.a_vDicCHARs.Count == 2,
            frames: 1800,
            Player.FightFrameSeconds
        );

        // All monsters have the same colour. Each of the two teams has another one.
        string? colourOfMonsters = Assert.Single(FindGuards(ada).Select(ColourOf).Distinct());
        string? colourOfOwnTeam = ColourOf(ada.HeroInStage);
        string? colourOfOtherTeam = ColourOf(ada.Stage.FindCHAR(enemy.Account.a_lSerialNO)!);
        Assert.NotEqual(colourOfMonsters, colourOfOwnTeam);
        Assert.NotEqual(colourOfMonsters, colourOfOtherTeam);
        Assert.NotEqual(colourOfOwnTeam, colourOfOtherTeam);

        static string? ColourOf(KQ_UnitBase unit) => unit.a_vDynamicGaugeCtrl!.m_vLifeBar!.SpriteName;
    }

    [Fact]
    public void The_battlefield_allocates_no_memory_while_nothing_happens()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        Join("Bo", slot: 1);
        WaitForSecondHero(ada);
        ada.Wait(1);

        Assert.Equal(0, ada.BytesAllocatedInFrames(20));
    }

    /// <summary>Players can start a vote about a teammate who has not attacked for a minute.</summary>
    [Fact]
    public void A_vote_by_gamepad_can_give_an_idle_teammate_another_minute_to_attack()
    {
        var (ada, idlePlayer) = JoinSameTeam();
        StartKickVote(ada, idlePlayer);

        // This button of the gamepad attacks, so it must not vote. Ada can still choose to spare her teammate.
        ada.Press(Key.PadWest);
        ada.Picture("ballot by pad", afterSeconds: 0);
        Assert.True(ada.CanTap("spare"));

        // Select does that.
        ada.Press(Key.PadSelect);
        ada.WaitForText("The vote to kick failed.");
        ada.Picture("spared");

        // The minute has just begun again. This value counts it down.
        float secondsUntilNextVote = FindHero(idlePlayer, viewer: ada)!.a_fNOTATTACKTIME;
        Assert.InRange(secondsUntilNextVote, 55, 60);
    }

    /// <summary>Players who don't vote within ten seconds agree.</summary>
    [Fact]
    public void A_teammate_who_was_kicked_by_vote_can_return_when_the_battlefield_opens_again()
    {
        var (ada, idlePlayer) = JoinSameTeam();

        // Ada starts a vote, and doesn't answer it herself. So the idle player is kicked, and returns to town.
        StartKickVote(ada, idlePlayer);
        idlePlayer.WaitFor(() => KQ_ResMGR.a_inst.a_bKickState, frames: 400, Player.FightFrameSeconds);
        idlePlayer.ConfirmMessageBox("Your team voted to kick you");
        idlePlayer.WaitFor(() => idlePlayer.IsInTown, Player.FramesToAScene);
        idlePlayer.ConfirmMessageBox("The other players voted to kick you");

        // As long as this battlefield is open, it sends the player back to town.
        OpenMenu(idlePlayer.ArriveInTown()).Tap("fieldEnter");
        idlePlayer.WaitFor(() => idlePlayer.IsInStage, Player.FramesToAScene);
        idlePlayer.ConfirmMessageBox("Your team voted to kick you");
        idlePlayer.ArriveInTown().AssertSameDataAsService();

        // The next one opens at 13:05.
        scenario.AdvanceClockTo(13, 5);
        idlePlayer.EnterStage(Easy);
    }

    [Fact]
    public void An_invited_friend_is_in_the_hosts_team_even_if_the_host_is_away_or_has_crashed()
    {
        OpenBattlefield();
        var host = Join("Ada");
        var friend = StartFriendOf(host, "Bo", slot: 1);
        Invite(host, friend);

        // The friend accepts. As soon as they have left the town, the host's computer sleeps.
        friend.EnterStageBy(Easy, () =>
        {
            friend.ConfirmMessageBox("Ada invites you");
            friend.WaitFor(() => Scenes.Current != KQ_Constant.m_strSceneTown);
            host.SuspendComputer();
        });
        host.ResumeComputer();
        WaitForSecondHero(host);
        Assert.Equal(TeamOf(host), TeamOf(friend));

        // The host's game crashes. Some time later, the host comes back, and must still be in the friend's team.
        host = scenario.RestartGame(host, afterCrash: true).ReturnToTown();
        scenario.AdvanceClock(TimeSpan.FromSeconds(20));
        host.EnterStage(Easy);
        WaitForSecondHero(host);
        Assert.Equal(TeamOf(host), TeamOf(friend));
    }

    [Fact]
    public void A_victory_counts_for_missions_even_if_the_player_has_restarted_the_game()
    {
        OpenBattlefield();
        var ada = Join("Ada");

        // Ada's team is ahead from now on.
        HitBoss(ada, shareOfVictory: 0.5f);

        // Ada restarts the game, and waits in town. She has a mission to win one boss.
        const int WinOneBoss = 20403;
        AddMission(ada, WinOneBoss);
        ada = scenario.RestartGame(ada).ReturnToTown();

        scenario.AdvanceClockTo(11, 55);

        ada.WaitFor(() => GetMissionProgress(WinOneBoss) == 1);
    }

    /// <summary>Players who are away for a moment still count in their team.</summary>
    [Fact]
    public void The_first_two_players_join_opposing_teams_even_if_one_is_away()
    {
        OpenBattlefield();
        var ada = Join("Ada");

        // Ada's computer sleeps while Bo arrives.
        ada.SuspendComputer();
        var bo = Join("Bo", slot: 1);
        ada.ResumeComputer();
        WaitForSecondHero(ada);

        Assert.Equal(KQ_TeamType.Red, TeamOf(ada));
        Assert.Equal(KQ_TeamType.Blue, TeamOf(bo));

        // Each of them has the other one in the list of enemies.
        Assert.Contains("Bo", TextsOfEnemyList(ada));
        Assert.Contains("Ada", TextsOfEnemyList(bo));

        // They look at the boss from opposite ends of the battlefield.
        float directionOfAda = ada.Stage.a_vCamera3D!.a_fDIR;
        float directionOfBo = bo.Stage.a_vCamera3D!.a_fDIR;
        Assert.Equal(180, MathF.Abs(directionOfAda - directionOfBo));
    }

    [Fact]
    public void An_average_hero_can_kill_the_boss_alone_in_five_to_eight_minutes_and_missions_count_that()
    {
        const int Minutes = 0;
        const int Victories = 1;
        OpenBattlefield();
        var ada = scenario.StartInTown("Ada", level: 21).EnterStage(Easy);
        ada.WaitFor(() => !ada.HasRunningCall);

        // The first mission is to spend some minutes on the battlefield, and the second one to win bosses.
        var getMissionProgress = ada.TrackMissionProgress(
            KQ_MissionConditionType.warzone_try,
            KQ_MissionConditionType.battlefield_item_acquisition
        );

        // With automatic play, the hero also fights against guards. Only the boss drops fame, when it dies.
        FightInLongFrames(ada, until: () => ada.DroppedAmountOf(fame) > 0, seconds: 480);
        Assert.True(ada.HeroInStage.a_iMonsterKILL > 0);
        Assert.InRange(ada.Stage.a_vGamePanel!.a_fTimer, 5 * 60, 8 * 60);

        // Missions count full minutes when the game submits what the hero has earned. Up to eight minutes would be
        // fine, but at present, this fight takes less than six.
        ada.StopAutoPlay().Run(ada.Stage.SaveEarnings(onFinish: null));
        int[] progress = getMissionProgress();
        Assert.Equal(5, progress[Minutes]);
        Assert.Equal(1, progress[Victories]);
    }

    /// <summary>There are three battlefields: easy, normal and hard.</summary>
    [Fact]
    public void The_menu_leads_to_the_hardest_battlefield_that_the_hero_has_unlocked()
    {
        OpenBattlefield();
        var ada = OpenMenu(scenario.StartInTown("Ada", level: 66).StopAutoPlay());

        // At level 66, a hero has unlocked the normal battlefield. The hard one is still locked, and says why.
        ada.Tap("lock2");
        ada.ConfirmMessageBox("Unlocks after you clear");

        ada.EnterStageBy(Normal, () => ada.Tap("fieldEnter"));
    }

    /// <summary>Each battlefield has several channels, so that more players can take part.</summary>
    [Fact]
    public void Players_can_change_the_channel_of_the_battlefield()
    {
        OpenBattlefield();
        var ada = Join("Ada");

        // The list shows how many players each team has in the channel.
        ada.WaitAndTap("channel");
        ada.WaitForText("Channel 2");
        ada.Tap("Channel 2 (0:0)");
        ada.Picture("channels");
        ada.EnterStageBy(Easy, () => ada.Press(Key.Enter));

        ada.WaitFor(() => FindBoss(ada) != null && ada.TextOf("channel") == "Channel 2");
    }

    /// <summary>The list may be out of date, so the room server decides whether there is a place.</summary>
    [Fact]
    public void Players_can_try_to_enter_a_channel_that_was_full_when_they_opened_the_list()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        int ownChannel = ada.Room.a_iGroupID;
        ada.WaitAndTap("channel");
        ada.WaitForText("Channel 2");

        ada.Widget("popup_channel_list")
            .Get<KQ_ChannelChangeCtrl>()!
            .ResetChannelCtrl(
                new CS_GAMEROOMLIST_ACK
                {
                    lstGroup = [ownChannel, ownChannel + 1],
                    lstTeam1 = [1, 30],
                    lstTeam2 = [0, 30],
                    lstCanEnter = [true, false],
                },
                ownChannel
            );
        ada.Tap("Channel 2 (30:30)");
        ada.EnterStageBy(Easy, () => ada.Tap("move"));

        ada.WaitFor(() => ada.TextOf("channel") == "Channel 2");
    }

    /// <summary>A tutorial explains the battlefield to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void The_battlefield_tutorial_ends_in_the_menu_which_can_be_used_at_once()
    {
        var ada = StartTutorial();

        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Battlefield);

        ada.WaitAndTap("fieldStart");
        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.battlefield },
            Player.FramesToAScene
        );
    }

    [Fact]
    public void After_its_tutorial_the_menu_says_if_the_battlefield_has_closed()
    {
        var ada = StartTutorial();

        // The battlefield closes while the player is in the tutorial.
        scenario.AdvanceClockTo(12, 15);

        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Battlefield);

        ada.Wait(1);
        ada.WaitForText("Opens ");
    }

    /// <summary>
    /// The battlefield can close while a player is on the way. To simulate that, it is closed during the whole test.
    /// </summary>
    [Fact]
    public void Players_who_come_too_late_for_the_battlefield_cannot_enter_or_return_to_town()
    {
        var ada = scenario.StartInTown("Ada", level: 23);

        // A player who comes too late to pay is refused at once.
        PayForBattlefield(ada);
        ada.ConfirmMessageBox("This place is closed");

        // A player who has paid in time, but comes too late to fight, is sent back when the stage has loaded.
        LoadBattlefieldWithoutPaying(ada);
        ada.ArriveInTown().AssertSameDataAsService();
    }

    /// <summary>Returns the living boss as this player sees it, or null if there is none.</summary>
    private static KQ_UnitBase? FindBoss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(BossId).OrNull() is { } boss && !boss.IsDead() ? boss : null;

    /// <summary>Returns the living monsters, except the boss.</summary>
    private static List<KQ_UnitBase> FindGuards(Player viewer)
    {
        var enemies = viewer.Stage.GetUnitList<KQ_UnitBase>(
            viewer.Stage.a_vMainChar,
            KQ_RelationType.enemy,
            bCheckAlive: true,
            bExceptRelationNone: true
        );
        return [.. (enemies ?? []).Where(unit => unit is not KQ_CharacterCtrl && unit != FindBoss(viewer))];
    }

    private static Player OpenMenu(Player player) =>
        player.OpenTownWindow("battlefield", "battlefield_prepare_popup").CloseHelp("battlefield.html");

    /// <summary>Hits the boss for the player's team, and waits until its health has changed.</summary>
    /// <param name="shareOfVictory">1 if this hit alone would win the boss.</param>
    private static void HitBoss(Player player, float shareOfVictory)
    {
        player.WaitFor(() => FindBoss(player) != null);
        var boss = FindBoss(player)!;
        int oldHealth = boss.a_iHP;
        bool raisesHealth = player.HeroInStage.m_btTEAM == 0;
        int damage = (int)(boss.a_iMaxHP / 2 * shareOfVictory);
        player.ReportHit(boss, raisesHealth ? -damage : damage);
        player.WaitFor(() => Math.Abs(boss.a_iHP - oldHealth) > boss.a_iMaxHP / 20);
    }

    /// <summary>Kills the boss with one hit. Only a player of the first team can do that.</summary>
    private static void KillBoss(Player player)
    {
        player.WaitFor(() => FindBoss(player) != null);
        player.ReportKill(FindBoss(player)!);
        player.WaitFor(() => FindBoss(player) == null, frames: 1200, Player.FightFrameSeconds);
    }

    /// <summary>Raises the boss's health above 44% with normal attacks of a hero from the blue team.</summary>
    private static void RaiseHealthOfBoss(Player blue)
    {
        blue.Fight(
            () => blue.HeroInStage.a_lDAMAGE != 0 && FindBoss(blue)!.a_iHP > FindBoss(blue)!.a_iMaxHP * 0.44,
            seconds: 90
        );
        blue.StopAutoPlay();
    }

    private void WaitForEndOfFight(Player winner, Player loser)
    {
        scenario.AdvanceClockTo(11, 50);
        winner.WaitForText("The battle ends in");
        scenario.AdvanceClockTo(11, 55);
        winner.WaitFor(() => winner.DroppedAmountOf(fame) > 0 && FindBoss(winner) == null && FindBoss(loser) == null);
    }

    private void WaitForEndOfBattle(Player winner, Player loser)
    {
        scenario.AdvanceClockTo(11, 58);
        winner.WaitForText("The battle is over");
        winner.Picture("over", afterSeconds: 2);
        loser.WaitForText("No items found.");
        loser.Picture("lost", afterSeconds: 2);
    }

    /// <summary>
    /// Lets five minutes pass, and waits until both players have fury. Their games only learn that when they connect,
    /// so this interrupts all connections.
    /// </summary>
    private void WaitFiveMinutesForFury(Player one, Player other)
    {
        scenario.AdvanceClock(TimeSpan.FromMinutes(5));
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        one.WaitFor(() => HasFury(one) && one.Stage.a_bOBJReady, frames: 600, Player.FightFrameSeconds);
        other.WaitFor(() => HasFury(other) && other.Stage.a_bOBJReady, frames: 600, Player.FightFrameSeconds);

        static bool HasFury(Player player) => player.DamageFactor == FactorAfterFiveMinutes;
    }

    /// <summary>Lets a sleeping computer go on, and waits until the player is back on the battlefield.</summary>
    private static void WakeUp(Player sleeper)
    {
        sleeper.ResumeComputer();
        sleeper.WaitFor(
            () => sleeper.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && sleeper.Stage.a_bOBJReady,
            frames: 1200,
            Player.FightFrameSeconds
        );
    }

    private static void DieInTheMiddle(Player player)
    {
        var hero = player.HeroInStage;
        hero.ResetPOS(hero.Owner.Position with { X = MiddleOfBattlefield });
        player.ReportKill(hero);
    }

    /// <summary>Waits until the countdown of a dead hero has ended.</summary>
    private static void WaitForFreeRevival(Player player)
    {
        var hero = player.HeroInStage;
        player.WaitFor(() => player.HasResultWindow);
        player.Picture("death", afterSeconds: 1);
        player.WaitFor(() => !hero.IsDie() && !player.HasResultWindow, frames: 400, Player.FightFrameSeconds);
    }

    /// <summary>Waits until a dead hero revives for free, and leaves the battlefield by the pause menu.</summary>
    private static void ReviveAndLeave(Player player)
    {
        player.WaitFor(
            () => !player.HeroInStage.IsDie() && player.CanTap("pause"),
            frames: 400,
            Player.FightFrameSeconds
        );
        player.PressEscape();
        player.Picture("pause");
        player.WaitAndTap("exit");
        player.Picture("leaving");
        player.WaitFor(() => player.IsInTown, frames: 1000, Player.FightFrameSeconds);
    }

    /// <summary>Collects the first drops of the day, which are free.</summary>
    private static void CollectDropsInTown(Player player)
    {
        player.ArriveInTown().WaitAndTap("battlefieldRewards");
        player.WaitFor(() => player.CanTap("free"));
        player.Picture("drops");
        player.Tap("free");
        player.ConfirmMessageBox("Collect now?");
        player.ConfirmMessageBox("Drops collected.");
    }

    /// <summary>
    /// Fights with automatic play until the next boss appears, or until the idle hero is hit. Returns the shortest
    /// distance between the two heroes.
    /// </summary>
    private static float FightUntilNextBossOrHitOn(KQ_CharacterCtrl idleHero, Player player)
    {
        var hero = player.HeroInStage;
        float shortestDistance = float.MaxValue;
        player.Fight(() =>
        {
            float distance = Vector3.Distance(hero.Owner.Position, idleHero.Owner.Position);
            shortestDistance = Math.Min(shortestDistance, distance);
            return FindBoss(player) != null || idleHero.a_iHP < idleHero.a_iMaxHP;
        });
        return shortestDistance;
    }

    /// <summary>
    /// Plays like <see cref="Player.Fight"/>, but with 20 frames per second. That saves a third of the time of a long
    /// fight.
    /// </summary>
    private static void FightInLongFrames(Player player, Func<bool> until, int seconds)
    {
        const int FramesPerSecond = 20;
        player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        player.WaitFor(until, seconds * FramesPerSecond, 1f / FramesPerSecond);
    }

    /// <summary>Returns a player's hero as another player sees it, or null if it is not there.</summary>
    private static KQ_CharacterCtrl? FindHero(Player owner, Player viewer) =>
        viewer.Stage.FindCHAR(owner.Account.a_lSerialNO);

    /// <summary>Waits until the player sees two heroes: their own and that of another player.</summary>
    private static void WaitForSecondHero(Player viewer) =>
        viewer.WaitFor(() => viewer.Stage.a_vDicCHARs.Count == 2, frames: 1800, Player.FightFrameSeconds);

    private static IEnumerable<string> TextsOfEnemyList(Player player) =>
        player.Widget("foes").FindAll<Label>().Select(label => label.Text);

    private static KQ_TeamType TeamOf(Player player) => (KQ_TeamType)player.HeroInStage.m_btTEAM;

    /// <summary>Returns how much of a challenge the current player has done.</summary>
    private static int GetMissionProgress(int mission) =>
        KQ_MissionMGR.a_inst.GetMission(KQ_MissionType.challenge, mission)!.a_vProgressCondition!.a_iProgressValue;

    /// <summary>Pays for the start of a stage, as the menu does before it loads the stage.</summary>
    private static void PayForBattlefield(Player player) => player.Run(player.Account.DoAPI_STAGE_START(Easy));

    private static void LoadBattlefieldWithoutPaying(Player player)
    {
        var door = player.InGame(() => new SceneObject("door"));
        player.InGame(() => door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() })).LoadStage(Easy);
    }

    /// <summary>Lets the player on the battlefield invite a friend from town.</summary>
    private static void Invite(Player host, Player friend)
    {
        string name = friend.Account.a_strNickName;
        host.WaitAndTap("inviteAllies");
        host.WaitForText(name);
        host.Picture("invite");
        host.TapInRow(name, "invite");
    }

    private static void WaitForChat(Player player, string words) =>
        player.WaitFor(() => player.ChatContains(words), what: $"the chat message \"{words}\"");

    /// <summary>
    /// Seeds the service's random numbers for the next boss. The first draw chooses an element. If the second one is 0,
    /// the boss drops a ticket.
    /// </summary>
    private void LetNextBossDropTicket() =>
        scenario.SeedRandomSoThat(() => LocalRandom.Range(0, 5) >= 0 && LocalRandom.Range(0, 5) == 0);

    private bool HasFameInMail(Player player)
    {
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        return mails.Any(mail => mail is { Resource: fame, Count: FamePerBoss });
    }

    /// <summary>Gives the player a challenge. Their game only learns of it when it starts.</summary>
    private void AddMission(Player player, int id)
    {
        long account = player.Account.a_lSerialNO;
        var mission = new StoredMission(id, id, Complete: false, Rewarded: false, Created: 0, Progress: 0);
        scenario.InService(service => Missions.Store(service.Db, account, mission));
    }

    /// <summary>Lets Ada enter the battlefield, and a friend join her team. Both heroes stand still.</summary>
    private (Player Ada, Player Friend) JoinSameTeam()
    {
        OpenBattlefield();
        var ada = Join("Ada");
        var friend = StartFriendOf(ada, "Cy", slot: 2);
        Invite(ada, friend);
        ada.Tap("showTeam");
        friend.EnterStageBy(Easy, () => friend.ConfirmMessageBox("Ada invites you"));
        return (ada, friend);
    }

    /// <summary>Lets a minute pass without an attack of the teammate, and starts a vote to kick them.</summary>
    private void StartKickVote(Player player, Player teammate)
    {
        player.WaitFor(() => FindHero(teammate, viewer: player) != null);
        Assert.False(player.CanTap("kick"));

        // The game counts the seconds by itself, so shorten that as well.
        scenario.AdvanceClock(TimeSpan.FromSeconds(59));
        FindHero(teammate, viewer: player)!.a_fNOTATTACKTIME -= 58.5f;
        player.WaitAndTap("kick");
        player.WaitForText($"{teammate.Account.a_strNickName} is idle");
        player.Picture("ballot");
    }

    /// <summary>Moves the clock to 11:10, five minutes after the battlefield has opened.</summary>
    private void OpenBattlefield() => scenario.AdvanceClockTo(11, 10);

    /// <summary>Enters the battlefield with a hero who only stands there.</summary>
    private Player Join(string nickname, byte slot = 0) =>
        scenario.StartInTown(nickname, level: 23, slot).StopAutoPlay().EnterStage(Easy);

    /// <summary>Starts the game for a friend of this player, whose hero stands still.</summary>
    private Player StartFriendOf(Player player, string nickname, byte slot)
    {
        long account = player.Account.a_lSerialNO;
        return scenario
            .StartInTown(nickname, level: 23, slot, (hero, _) =>
                Friends.AddFriendship(hero.Service, account, hero.Account)
            )
            .StopAutoPlay();
    }

    /// <summary>
    /// Opens the menu of the battlefield while it is open, with a hero who has just cleared the stage that unlocks it.
    /// </summary>
    private Player StartTutorial()
    {
        const int RequiredStage = 20400;
        scenario.AutomaticPopups = AutomaticPopups.Tutorials;
        scenario.AdvanceClockTo(11, 15);
        int level = scenario.InService(_ => StageRun.FindStageData(RequiredStage)!.a_iCoreLevel) + 1;
        return scenario
            .StartHero(level: level)
            .ArriveInTown()
            .OpenTownWindow("battlefield", "battlefield_prepare_popup");
    }
}
