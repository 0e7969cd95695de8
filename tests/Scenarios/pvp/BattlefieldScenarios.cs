using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the battlefield, on which two teams fight over a boss. Hits of the first player's team lower the boss's
/// health, and hits of the other team raise it. The boss begins with half of its health, so both teams are equally far
/// from a victory. The battlefield opens at 11:05. New bosses appear until 11:50, the last fight is decided at 11:55,
/// and all players have to leave at 11:58.
/// </summary>
public sealed class BattlefieldScenarios : IDisposable
{
    private const int Easy = StageIds.Battlefield;
    private const int Normal = StageIds.Battlefield + 100;
    private const int BossId = 10301;
    private const int FameOfBoss = 40;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>Plays a whole round alone, from the menu before the opening to the drops of the boss in town.</summary>
    [Fact]
    public void A_single_player_can_beat_the_battlefield_boss_and_collect_its_drops_in_town()
    {
        // The menu is already open before the battlefield opens. It can switch invitations off.
        var ada = OpenMenu(scenario.StartInTown("Ada", level: 23));
        ada.WaitForText("Opens at 11:05");
        ada.Tap("invitesOn");
        Assert.False(KQ_ResMGR.a_inst.a_BattleFieldInviteOption);
        ada.Picture("closed");

        // Harder battlefields are still locked.
        ada.Tap("lock2");
        ada.Agree("Unlocks after you clear");

        scenario.AdvanceTo(11, 5);
        ada.WaitFor(() => ada.CanTap("fieldEnter") && ada.Find("battlefield/open") != null);
        ada.Picture("open");
        ada.StopAutoPlay().Enters(Easy, () => ada.Tap("fieldEnter"));
        var openingTime = scenario.Service.Now;
        ada.Picture("arrival", afterSeconds: 0.6f);

        // With automatic play, the hero kills guards and hits the boss, which has begun with half of its health.
        ada.Fight(() => FindBoss(ada)?.a_iHP < FindBoss(ada)?.a_iMaxHP * 0.49, seconds: 90)
            .Picture("boss", afterSeconds: 0);
        Assert.True(ada.HeroInStage.a_iMonsterKILL > 0);
        ada.StopAutoPlay();

        // Fury doubles all damage after five minutes. After ten minutes, damage is five times as high as at first. The
        // clock moves to six seconds before each of these moments.
        WaitForFury(secondsAfterOpening: 294, damageFactor: 2);
        WaitForFury(secondsAfterOpening: 594, damageFactor: 5);

        // Kill the boss with luck: the first draw chooses the element of the halcons (a material for gear), and 0 in
        // the second one wins a ticket as the jackpot.
        scenario.Rig(() => LocalRandom.Range(0, 5) >= 0 && LocalRandom.Range(0, 5) == 0);
        HitBoss(ada, shareOfVictory: 1);
        ada.WaitForText("Collect the boss's drops in town");
        ada.Picture("won", afterSeconds: 0.6f);
        ada.WaitFor(() => ada.Find("popup_jackpot_ui") != null);
        ada.Picture("jackpot");
        ada.WaitFor(() => ada.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(fame) == FameOfBoss);
        long oldFame = ada.AmountOf(fame);

        // Die before the drops are collected. The result window doesn't list them, and the hero revives for free.
        ada.HeroInStage.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            btAttackType: 0,
            lAttackHost: BossId,
            iDamage: 1_000_000,
            btTeam: 0,
            DamageType: null,
            DamageValue: null,
            fFreeFightAttackRate: 1,
            bSendNOW: false
        );
        ada.WaitFor(() => ada.CanTap("revive"));
        ada.Picture("death_with_drops", afterSeconds: 1);
        Assert.Null(ada.Stage.a_vResultUI!.Owner.Find<KQ_ItemCtrl>());
        ada.WaitFor(() => !ada.HeroInStage.IsDie() && ada.CanTap("pause"), frames: 400, Player.FightFrame);

        // Leave, and collect the drops in town.
        ada.Back();
        ada.Picture("pause");
        ada.WaitAndTap("exit");
        ada.Picture("leaving");
        ada.WaitFor(() => ada.IsInTown, frames: 1000, Player.FightFrame);
        ada.SettleInTown().WaitAndTap("battlefieldRewards");
        ada.WaitFor(() => ada.CanTap("free"));
        ada.Picture("drops");
        ada.Tap("free");
        ada.Agree("Collect now?");
        ada.Agree("Drops collected.");
        ada.WaitFor(() => ada.AmountOf(fame) == oldFame + FameOfBoss);
        ada.AssertInSync();

        // The chat has announced everything that has happened since the start, also the Free Fight at 10:30.
        WaitForChat(ada, "The battlefield opens in");
        WaitForChat(ada, "The battlefield is open!");
        WaitForChat(ada, "The next boss appears in 1 minute.");
        WaitForChat(ada, "The Free Fight has begun");
        WaitForChat(ada, "The Free Fight is over");

        void WaitForFury(int secondsAfterOpening, float damageFactor)
        {
            // The client only learns the battlefield's age when it connects, so reconnect after moving the clock.
            scenario.Advance(openingTime.AddSeconds(secondsAfterOpening) - scenario.Service.Now);
            scenario.Disconnect(ada);
            ada.WaitFor(() => ada.DamageFactor == damageFactor, frames: 600, Player.FightFrame);
            ada.WaitForText("All damage");
            ada.Picture($"fury_{damageFactor}", afterSeconds: 0.9f);
        }
    }

    [Fact]
    public void A_boss_killed_shortly_before_the_end_is_announced_as_the_last_one()
    {
        scenario.AdvanceTo(11, 49);
        var ada = Join("Ada");

        // This hit kills the boss. The next one would appear a minute later, but there are no new ones after 11:50.
        HitBoss(ada, shareOfVictory: 1);

        ada.WaitFor(() => FindBoss(ada) == null);
        WaitForChat(ada, "That was the last boss of this battle.");
        Assert.True(ada.HasNotRead("text_key_battlefield_next_boss"));
    }

    /// <summary>
    /// Fury doubles all damage after five minutes, and raises it again after ten. But for players who see the first
    /// boss die, it grows no further.
    /// </summary>
    [Fact]
    public void Latecomers_have_the_same_fury_as_the_players_who_killed_the_first_boss()
    {
        const float FactorAfterFiveMinutes = 2;

        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");
        var bo = Join("Bo", slot: 1);
        ada.WaitFor(() => FindBoss(ada) != null);

        // The clients only learn the battlefield's age when they connect, so reconnect after moving the clock.
        scenario.Advance(TimeSpan.FromMinutes(5));
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => HasFury(ada) && ada.Stage.a_bOBJReady, frames: 600, Player.FightFrame);
        bo.WaitFor(() => HasFury(bo) && bo.Stage.a_bOBJReady, frames: 600, Player.FightFrame);

        // Ada kills the boss while Bo's game is frozen. If the boss were still alive, damage would increase again after
        // ten minutes, when Cy arrives.
        bo.Client.SetPaused(true);
        ada.Strike(FindBoss(ada)!);
        ada.WaitFor(() => FindBoss(ada) == null, frames: 1200, Player.FightFrame);
        scenario.Advance(TimeSpan.FromMinutes(6));
        var latecomer = Join("Cy", slot: 2);
        bo.Client.SetPaused(false);
        bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM) && bo.Stage.a_bOBJReady, frames: 1200, Player.FightFrame);
        latecomer.Wait(2);

        Assert.Equal(FactorAfterFiveMinutes, ada.DamageFactor);
        Assert.Equal(FactorAfterFiveMinutes, bo.DamageFactor);
        Assert.Equal(FactorAfterFiveMinutes, latecomer.DamageFactor);

        static bool HasFury(Player player) => player.DamageFactor == FactorAfterFiveMinutes;
    }

    /// <summary>
    /// Hits of the red team lower the boss's health, and hits of the blue team raise it. The boss begins with half of
    /// its health, so both teams are equally far from a victory.
    /// </summary>
    [Fact]
    public void Two_teams_fight_over_the_boss_and_the_winner_is_decided_when_time_runs_out()
    {
        const byte RedTeam = 1;
        const byte BlueTeam = 0;

        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var red = Join("Ada");
        var blue = Join("Bo", slot: 1);
        Assert.Equal(RedTeam, red.HeroInStage.m_btTEAM);
        Assert.Equal(BlueTeam, blue.HeroInStage.m_btTEAM);

        // Both look at the boss from their own end of the battlefield.
        Assert.Equal(180, MathF.Abs(red.Stage.a_vCamera3D!.a_fDIR - blue.Stage.a_vCamera3D!.a_fDIR));

        // Red hits the boss first. Blue's hits raise its health again, until Blue is ahead.
        HitBoss(red, shareOfVictory: 0.125f);
        blue.Fight(
            () => blue.HeroInStage.a_lDAMAGE != 0 && FindBoss(blue)!.a_iHP > FindBoss(blue)!.a_iMaxHP * 0.44,
            seconds: 90
        );
        blue.StopAutoPlay();
        HitBoss(blue, shareOfVictory: 0.5f);

        // Cy joins the red team after five minutes, and sees Red's share of the damage, the fury (which doubles all
        // damage) and the boss's health.
        scenario.Advance(TimeSpan.FromMinutes(5));
        var latecomer = Join("Cy", slot: 2);
        latecomer.WaitForText("12%");
        Assert.Equal(2, latecomer.DamageFactor);
        Assert.Equal(FindBoss(red)!.a_iHP, FindBoss(latecomer)!.a_iHP);
        Assert.Equal(FindBoss(red)!.a_iMaxHP, FindBoss(latecomer)!.a_iMaxHP);
        latecomer.Picture("latecomer", afterSeconds: 3);

        // The fifth kill of a player is announced on the battlefield. Cy revives for free at the own end of it.
        blue.HeroInStage.a_iKILL = 4;
        KillLatecomer();
        latecomer.WaitFor(() => latecomer.Stage.a_vResultUI.Exists());
        latecomer.Picture("death", afterSeconds: 1);
        WaitForChat(red, "Bo has defeated 5 enemies!");
        latecomer.WaitFor(
            () => !latecomer.HeroInStage.IsDie() && !latecomer.Stage.a_vResultUI.Exists(),
            frames: 400,
            Player.FightFrame
        );
        AssertIsAtOwnEnd(latecomer);

        // The tenth kill is also announced in town. This time, Cy pays to revive at once.
        var townsman = scenario.StartInTown("Di", level: 23);
        long oldOdin = latecomer.Account.a_lOdin;
        blue.HeroInStage.a_iKILL = 9;
        KillLatecomer();
        latecomer.WaitAndTap("revive");
        latecomer.WaitFor(() => !latecomer.HeroInStage.IsDie() && !FindLatecomer().IsDie());
        const int PriceOfRevival = 10;
        Assert.Equal(oldOdin - PriceOfRevival, latecomer.Account.a_lOdin);
        AssertIsAtOwnEnd(latecomer);
        WaitForChat(townsman, "Battlefield: Bo has defeated 10 enemies!");

        // The time runs out while Blue is ahead, so Blue wins the boss.
        scenario.AdvanceTo(11, 50);
        blue.WaitForText("The battle ends in");
        scenario.AdvanceTo(11, 55);
        blue.WaitFor(() =>
            blue.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0 && FindBoss(blue) == null && FindBoss(red) == null
        );

        // In town, the list of drops shows no remaining time.
        townsman.WaitAndTap("battlefieldRewards");
        townsman.WaitForText("Anything left at the end");
        townsman.Picture("collecting");
        Assert.True(townsman.Hides("text_key_format_exit_timer"));

        // When the battlefield closes, a short absence doesn't take the result window away.
        scenario.AdvanceTo(11, 58);
        blue.WaitForText("The battle is over");
        blue.Picture("over", afterSeconds: 2);
        blue.Client.SetPaused(true);
        blue.Client.SetPaused(false);
        blue.Wait(1);
        Assert.True(blue.CanTap("lobby"));
        red.WaitForText("No items found.");
        red.Picture("lost", afterSeconds: 2);
        blue.LeaveStage().AssertInSync();

        // Only the winner gets the drops, by mail because nobody has collected them.
        Assert.True(HasFameInMail(blue));
        Assert.False(HasFameInMail(red));
        Assert.False(HasFameInMail(latecomer));

        KQ_CharacterCtrl FindLatecomer() => blue.Stage.FindCHAR(latecomer.Account.a_lSerialNO)!;

        void KillLatecomer() => blue.Strike(FindLatecomer(), 1_000_000);

        static void AssertIsAtOwnEnd(Player player) => Assert.InRange(player.HeroInStage.Owner.Position.X, 28, 32);

        bool HasFameInMail(Player player)
        {
            long account = player.Account.a_lSerialNO;
            var mails = scenario.InService(service => Mailbox.GetMails(service, account));
            return mails.Any(mail => mail is { Resource: fame, Count: FameOfBoss });
        }
    }

    [Fact]
    public void The_countdown_for_leaving_disappears_when_the_battlefield_closes()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");
        scenario.AdvanceTo(11, 57);

        // Ada leaves by the pause menu, which starts a countdown.
        ada.WaitFor(() => ada.CanTap("pause"));
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");

        // The battlefield closes before the countdown has ended.
        scenario.AdvanceTo(11, 58);
        ada.WaitForText("The battle is over");
        ada.Wait(0.5f);

        // Instead of the countdown, there is a window with a button to the town.
        Assert.True(ada.Hides("text_key_ui_format_end_waitting"));
        Assert.True(ada.CanTap("lobby"));
    }

    /// <summary>On the battlefield, players fight against a boss and its guards.</summary>
    [Fact]
    public void Auto_play_walks_to_the_boss_if_no_enemy_is_nearby()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");
        ada.WaitFor(() => FindBoss(ada) != null && FindGuards(ada).Count > 3);
        var hero = ada.HeroInStage;
        var boss = FindBoss(ada)!;

        // At first, the boss is far away from the hero.
        Assert.InRange(Vector3.Distance(hero.Owner.Position, boss.Owner.Position), 25, 35);

        // Kill all guards, so that nothing is left near the hero.
        ada.WaitFor(() =>
        {
            FindGuards(ada).ForEach(guard => ada.Strike(guard, 100_000));
            return FindGuards(ada).Count == 0;
        });

        // Switch automatic play on. The hero walks to the boss.
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        ada.WaitFor(
            () => Vector3.Distance(hero.Owner.Position, boss.Owner.Position) < 8,
            frames: 100,
            Player.FightFrame
        );

        // The camera has followed the hero.
        Assert.InRange(Vector3.Distance(ada.Stage.a_vCamera3D!.Owner.Position, hero.Owner.Position), 5, 20);
    }

    /// <summary>The winner continues with automatic play. Only guards are left until the next boss appears.</summary>
    /// <param name="slotOfWinner">Slot of the hero, which also decides the hero's class.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Auto_play_does_not_attack_idle_players_in_their_camp_after_the_boss_is_dead(byte slotOfWinner)
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var winner = Join("Ada", slotOfWinner);
        var idlePlayer = Join("Bo", slot: 1);

        // Wait until both players are there. Then Ada kills the boss.
        winner.WaitFor(
            () => FindBoss(winner) != null && winner.Stage.a_vDicCHARs.Count == 2,
            frames: 1800,
            Player.FightFrame
        );
        winner.Strike(FindBoss(winner)!);
        winner.WaitFor(() => FindBoss(winner) == null, frames: 1200, Player.FightFrame);

        // Fight for 90 seconds, or until the idle hero is hit.
        const int FramesOfFight = 2700;
        var hero = winner.HeroInStage;
        var idleHero = idlePlayer.HeroInStage;
        float shortestDistance = float.MaxValue;
        int frames = 0;
        winner.Fight(() =>
        {
            float distance = Vector3.Distance(hero.Owner.Position, idleHero.Owner.Position);
            shortestDistance = Math.Min(shortestDistance, distance);
            frames++;
            return idleHero.a_iHP < idleHero.a_iMaxHP || frames > FramesOfFight;
        });

        // The hero has been to the guards in front of the camp, but never close enough to see the idle player.
        const float DistanceOfGuardsFromCamp = 22;
        Assert.InRange(shortestDistance, hero.GetSeekRange() + 1, DistanceOfGuardsFromCamp);
        Assert.Equal(idleHero.a_iMaxHP, idleHero.a_iHP);
    }

    [Fact]
    public void Monsters_and_teams_have_different_health_bar_colours()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");
        var enemy = Join("Bo", slot: 1);
        ada.WaitFor(
            () => FindGuards(ada).Count > 3 && ada.Stage.a_vDicCHARs.Count == 2,
            frames: 1800,
            Player.FightFrame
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

    /// <summary>
    /// Players can start a vote about a teammate who has not attacked for a minute. Players who don't vote within ten
    /// seconds agree.
    /// </summary>
    [Fact]
    public void An_idle_teammate_can_be_kicked_by_vote_until_the_battlefield_opens_again()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");

        // Bo is in the other team, so only Ada can vote.
        Join("Bo", slot: 1);

        // While nothing happens, the battlefield allocates nothing. That is no part of the vote, but it can be measured
        // here, because both players are idle.
        Assert.Equal(0, ada.BytesOfFrames(20));

        // Ada invites a friend into her team, who then does nothing.
        var cy = StartFriendOf(ada, "Cy", slot: 2);
        ada.WaitAndTap("inviteAllies");
        ada.WaitForText("Cy");
        ada.Picture("invite");
        ada.TapInRow("Cy", "invite");
        ada.Tap("showTeam");
        cy.Enters(Easy, () => cy.Agree("Ada invites you"));

        // Start a vote. An attack by gamepad is no vote, and Select keeps Cy. Then Cy has another minute to attack.
        const float SecondsUntilIdle = 60;
        StartVote();
        Assert.True(ada.CanTap("spare"));
        ada.Press(Key.PadWest);
        ada.Picture("ballot by pad", afterSeconds: 0);
        ada.Press(Key.PadSelect);
        ada.WaitForText("The vote to kick failed.");
        ada.Picture("spared");
        Assert.InRange(FindCy()!.a_fNOTATTACKTIME, SecondsUntilIdle - 5, SecondsUntilIdle);

        // Start another vote and don't vote. Cy is sent to town.
        StartVote();
        cy.WaitFor(() => KQ_ResMGR.a_inst.a_bKickState, frames: 400, Player.FightFrame);
        cy.WaitFor(() => cy.IsInTown, Player.FramesToAScene);
        cy.Agree("The other players voted to kick you");

        // Cy can't come back until the battlefield opens again.
        OpenMenu(cy.SettleInTown()).Tap("fieldEnter");
        cy.WaitFor(() => cy.IsInStage, Player.FramesToAScene);
        cy.Agree("Your team voted to kick you");
        cy.SettleInTown().AssertInSync();
        scenario.AdvanceTo(13, 5);
        cy.EnterStage(Easy);

        KQ_CharacterCtrl? FindCy() => ada.Stage.FindCHAR(cy.Account.a_lSerialNO);

        void StartVote()
        {
            ada.WaitFor(() => FindCy() != null);
            Assert.False(ada.CanTap("kick"));

            // Let almost a minute pass, for the service and for Ada's game.
            scenario.Advance(TimeSpan.FromSeconds(59));
            FindCy()!.a_fNOTATTACKTIME -= 58.5f;
            ada.WaitAndTap("kick");
            ada.WaitForText("Cy is idle");
            ada.Picture("ballot");
        }
    }

    /// <summary>On the battlefield, two teams fight over a boss.</summary>
    [Fact]
    public void An_invited_friend_joins_the_hosts_team_even_if_one_of_them_is_away()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var host = Join("Ada");
        var friend = StartFriendOf(host, "Bo", slot: 1);

        // The host invites the friend.
        host.WaitAndTap("inviteAllies");
        host.WaitForText("Bo");
        host.TapInRow("Bo", "invite");

        // The friend accepts, and arrives while the host is away.
        friend.Enters(Easy, () =>
        {
            friend.Agree("Ada invites you");

            // Wait until the friend has left the town. From then on, the host's game is frozen.
            friend.WaitFor(() => Scenes.Current != KQ_Constant.m_strSceneTown);
            host.Client.SetPaused(true);
        });
        host.Client.SetPaused(false);
        AssertTeams(areSame: true, host, friend);

        // The host's game crashes. Some time later, the host comes back, and is in the same team as the friend again.
        host = scenario.Restart(host, afterCrash: true).ReturnToTown();
        scenario.Advance(TimeSpan.FromSeconds(20));
        AssertTeams(areSame: true, host.EnterStage(Easy), friend);
    }

    /// <summary>On the battlefield, two teams fight over a boss. If it survives, the team that is ahead wins.</summary>
    [Fact]
    public void A_victory_counts_for_missions_even_if_the_player_has_restarted_the_game()
    {
        const int WinOneBoss = 20403;

        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");

        // Ada's team is ahead from now on.
        HitBoss(ada, shareOfVictory: 0.5f);

        // Restart the game, with a mission for a victory, and don't go back to the battlefield.
        long account = ada.Account.a_lSerialNO;
        var mission = new StoredMission(
            Guid: WinOneBoss,
            Id: WinOneBoss,
            Complete: false,
            Rewarded: false,
            Created: 0,
            Progress: 0
        );
        scenario.InService(service => Missions.Store(service.Db, account, mission));
        ada = scenario.Restart(ada).ReturnToTown();

        // At 11:55, the team that is ahead wins the boss.
        scenario.AdvanceTo(11, 55);
        ada.WaitFor(() =>
            KQ_MissionMGR
                .a_inst.GetMission(KQ_MissionType.challenge, WinOneBoss)!
                .a_vProgressCondition!.a_iProgressValue == 1
        );
    }

    /// <summary>On the battlefield, two teams fight over a boss.</summary>
    [Fact]
    public void The_first_two_players_join_opposing_teams_even_if_one_is_away()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada");

        // Ada's game is frozen while Bo arrives.
        ada.Client.SetPaused(true);

        var bo = Join("Bo", slot: 1);

        ada.Client.SetPaused(false);
        AssertTeams(areSame: false, ada, bo);
    }

    [Fact]
    public void An_average_hero_can_kill_the_boss_alone_in_five_to_eight_minutes()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = scenario.StartInTown("Ada", level: 21).EnterStage(Easy);
        ada.WaitFor(() => !ada.HasRunningCall);
        var countedMinutesAndVictories = ada.Count(
            KQ_MissionConditionType.warzone_try,
            KQ_MissionConditionType.battlefield_item_acquisition
        );

        // The fight is over when the drops of the boss have arrived.
        ada.Fight(() => ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0, seconds: 480);

        Assert.InRange(ada.Stage.a_vGamePanel!.a_fTimer, 300, 480);

        // When the game reports what the hero has earned, five full minutes and one victory count for missions.
        ada.StopAutoPlay().Run(ada.Stage.SaveEarnings(onFinish: null));
        Assert.Equal([5, 1], countedMinutesAndVictories());
    }

    [Fact]
    public void A_stronger_hero_enters_a_harder_battlefield_and_can_change_the_channel()
    {
        // The battlefield opens at 11:05.
        scenario.AdvanceTo(11, 10);
        var ada = scenario.StartInTown("Ada", level: 66).StopAutoPlay();

        // For a hero of this level, the menu leads to the normal battlefield instead of the easy one.
        OpenMenu(ada).Enters(Normal, () => ada.Tap("fieldEnter"));

        // Change to the second channel, in which both teams still have 0 players.
        ada.WaitAndTap("channel");
        ada.WaitForText("Channel 2");
        ada.Tap("Channel 2 (0:0)");
        ada.Picture("channels");
        ada.Enters(Normal, () => ada.Press(Key.Enter));

        ada.WaitFor(() => FindBoss(ada) != null && ada.TextOf("channel") == "Channel 2");
    }

    /// <summary>A tutorial explains the battlefield to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void The_battlefield_tutorial_ends_on_the_battlefield()
    {
        var ada = StartTutorial();

        // Read the texts, and click what the tutorial highlights. The last click leads to the battlefield.
        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Battlefield);

        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.battlefield },
            Player.FramesToAScene
        );
    }

    /// <summary>
    /// A tutorial explains the battlefield to heroes who have cleared a certain stage. It would lead there if it could.
    /// </summary>
    [Fact]
    public void The_battlefield_tutorial_ends_in_the_menu_if_the_battlefield_is_closed()
    {
        var ada = StartTutorial();

        // The battlefield closes while the player is in the tutorial.
        scenario.AdvanceTo(12, 15);

        // Read the texts, and click what the tutorial highlights.
        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Battlefield);

        // The menu says when the battlefield opens again. There is no message that the player can't enter it now.
        ada.Wait(1);
        ada.WaitForText("Opens ");
        Assert.True(ada.Hides("text_key_ui_deny_insert_battle_field"));
    }

    [Fact]
    public void Entering_a_battlefield_that_has_just_closed_shows_a_message()
    {
        var ada = scenario.StartInTown("Ada", level: 23);

        // It is 10:10, and the battlefield is closed. First, the game notices that only when the player pays.
        ada.Run(
            ada.Account.DoAPI_STAGE_START(
                Easy,
                bGoldBoost: false,
                bEXPBoost: false,
                bItemBoost: false,
                iSuppBoost: 0,
                iHPCost: 0,
                iAPCost: 0,
                iDPCost: 0,
                bTutorial: false,
                onFinish: null
            )
        );
        ada.Agree("This place is closed");

        // Then, the game notices it only after the stage was loaded. This object loads the stage without a payment.
        var door = ada.Ask(() => new SceneObject("door"));
        ada.Ask(() => door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() })).LoadStage(Easy);
        ada.WaitForText("This place is closed");
        ada.Picture("closed_on_arrival");
        ada.Agree("This place is closed");
        ada.SettleInTown().AssertInSync();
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
        player.OpenContent("battlefield", "battlefield_prepare_popup").CloseHelp("battlefield.html");

    /// <summary>Hits the boss for the player's team, and waits until its health has changed.</summary>
    /// <param name="shareOfVictory">1 if this hit alone would win the boss.</param>
    private static void HitBoss(Player player, float shareOfVictory)
    {
        player.WaitFor(() => FindBoss(player) != null);
        var boss = FindBoss(player)!;
        int oldHealth = boss.a_iHP;
        bool raisesHealth = player.HeroInStage.m_btTEAM == 0;
        int damage = (int)(boss.a_iMaxHP / 2 * shareOfVictory);
        player.Strike(boss, raisesHealth ? -damage : damage);
        player.WaitFor(() => Math.Abs(boss.a_iHP - oldHealth) > boss.a_iMaxHP / 20);
    }

    private static void AssertTeams(bool areSame, Player one, Player other)
    {
        one.WaitFor(() => one.Stage.a_vDicCHARs.Count == 2, frames: 1800, Player.FightFrame);
        Assert.Equal(areSame, one.HeroInStage.m_btTEAM == other.HeroInStage.m_btTEAM);
    }

    private static void WaitForChat(Player player, string words) =>
        player.WaitFor(() => player.HasRead(words), what: $"the chat message \"{words}\"");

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
    /// Starts the game while the battlefield is open, with a hero who has just cleared the stage before its tutorial.
    /// </summary>
    private Player StartTutorial()
    {
        const int RequiredStage = 20800;
        scenario.Meets = Meets.Tutorials;
        scenario.AdvanceTo(11, 15);
        int level = scenario.InService(_ => StageRun.FindStageData(RequiredStage)!.a_iCoreLevel) + 1;
        var player = scenario.StartHero(level: level, prepare: TutorialScenarios.Owing(KQ_TutorialTYPE.Battlefield));
        player.SettleInTown().GoTo(KQ_Constant.m_strSceneStage).GoTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);
        return player;
    }
}
