using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests mercenaries. They wait in town until another player, the host, hires them for a trial or a raid. There, the AI
/// controls their hero, until they take back control. Both get points when the mercenary hits a boss: the mercenary
/// mercenary points, and the host command points.
/// </summary>
public sealed class MercenaryHireScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int HardestTrial = 1010102;
    private const int TrialBoss = 10301;

    // What the first hit on a trial's boss brings.
    private const int MercenaryPointsForBoss = 5;
    private const int CommandPointsForBoss = 3;

    /// <summary>Result of the last draw for a boss that wins a ticket.</summary>
    private const int Jackpot = 0;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>Mercenaries can train while they wait in town for a host.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Hiring_a_mercenary_interrupts_their_training_and_saves_its_score(bool isRaid)
    {
        var host = scenario.StartInTown("Ada", level: 45);
        var mercenary = scenario.StartInTown("Bo", level: 45, slot: 2).RegisterAsMercenary();
        long account = IdOf(mercenary);
        OpenInvitations(host, isRaid);
        host.WaitForText("Bo");

        // Bo trains until his first hit has brought points. Then Ada hires him.
        mercenary.OpenTraining().StartTraining().TrainUntil(() => mercenary.MercenaryData.a_iMiniGameScore > 0);
        host.TapInRow("Bo", "invite");
        mercenary.WaitForText("Moving to your next fight");
        mercenary.Picture("called");
        Assert.False(mercenary.Training.a_bIsPlaying);

        mercenary.WaitFor(() => !mercenary.IsInTown && !mercenary.HasUnsavedTraining, Player.FramesToAScene);
        mercenary.WaitUntilIdle();
        int savedScore = scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).Score);
        Assert.Equal(mercenary.MercenaryData.a_iMiniGameScore, savedScore);

        // A single hit scores from 100 to 600 points.
        Assert.InRange(savedScore, 100, 600);
    }

    [Fact]
    public void Only_the_host_can_forbid_a_mercenary_to_use_skills()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        HireForTrial(host, mercenary, "Bo");

        // The command to use no skills has no effect if it comes from a player who is not the host.
        const long Stranger = 999;
        mercenary.Stage.OnCC_MERCENARY_SKILL_STATE(
            new()
            {
                lUnitID = Stranger,
                lTargetID = IdOf(mercenary),
                bMercenarySKILL = false,
                bReply = true,
            }
        );
        Assert.True(mercenary.HeroInStage.a_bUseMercenarySKILL);

        ForbidSkills(host);
        Assert.False(mercenary.HeroInStage.a_bUseMercenarySKILL);
    }

    [Fact]
    public void A_mercenary_in_a_trial_earns_points_for_the_first_hit_on_the_boss_and_later_collects_its_drops()
    {
        const int TokensOfBoss = 30;
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        HireForTrial(host, mercenary, "Bo");
        mercenary.WaitForText("Mercenary points 0");

        // The mercenary hits the boss twice. Only the first hit brings points, however strong the second one is.
        WaitForBoss(host, mercenary);
        mercenary.ReportHit(FindBoss(mercenary)!, damage: 1);
        mercenary.ReportHit(FindBoss(mercenary)!, FindBoss(mercenary)!.a_iMaxHP / 2);
        host.WaitForText($"Command points {CommandPointsForBoss}");
        KillBossAndWinJackpot(host, mercenary);
        LeaveAndSendMercenaryHome(host, mercenary);
        AssertPoints(host.ArriveInTown(), mercenaryPoints: 0, commandPoints: CommandPointsForBoss);
        AssertPoints(mercenary.ArriveInTown(), mercenaryPoints: MercenaryPointsForBoss, commandPoints: 0);

        // In town, the mercenary also collects what the boss has dropped. The log of this work counts it.
        CollectDropsAndOpenLog(mercenary);
        Assert.Equal(TokensOfBoss, KQ_ResMGR.a_inst.a_dicMercenaryReward[KQ_ResourceType.ancient_token]);
        mercenary.Picture("log_trial");
    }

    /// <summary>Another channel has another room for the same trial. The host's points so far are not lost.</summary>
    [Fact]
    public void A_host_keeps_the_command_points_after_changing_the_channel()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        HireForTrial(host, mercenary, "Bo");
        EarnPointsForHittingBoss(host, mercenary);

        ChangeChannel(host, "Channel 2");
        Leave(host);

        AssertPoints(host.ArriveInTown(), mercenaryPoints: 0, CommandPointsForBoss);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_invitation_can_be_repeated_after_the_mercenary_declines_and_ends_when_they_quit(bool isRaid)
    {
        var host = scenario.StartInTown("Ada", level: 45);
        var mercenary = scenario.StartInTown("Bo", level: 45).RegisterAsMercenary();
        OpenInvitations(host, isRaid);

        InviteAndDecline();
        InviteAndDecline();

        // The list shows Bo as invited, until he closes his game.
        scenario.QuitGame(mercenary);
        host.WaitFor(() => !host.Shows("Invited"));

        void InviteAndDecline()
        {
            Invite(host, "Bo");
            host.WaitForText("Invited");
            mercenary.WaitForText("Moving to your next fight");
            mercenary.PressEscape();

            // A host has to wait 15 seconds before they can invite the same player again.
            scenario.AdvanceClock(TimeSpan.FromSeconds(16));
        }
    }

    [Fact]
    public void If_two_hosts_hire_a_mercenary_the_second_no_longer_sees_the_mercenary_listed()
    {
        var firstHost = scenario.StartInTown("Ada", level: 30);
        var secondHost = scenario.StartInTown("Cy", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();
        OpenInvitations(firstHost);
        firstHost.WaitForText("Bo");
        OpenInvitations(secondHost);
        secondHost.WaitForText("Bo");

        // Both try to hire Bo. The second host was too late. Bo disappears from their list even if his game is too busy
        // to answer, so run no frames of his game meanwhile.
        firstHost.TapInRow("Bo", "invite");
        secondHost.TapInRow("Bo", "invite");
        secondHost.WaitForText("Invited");
        scenario.Freeze(mercenary);
        secondHost.WaitFor(() => !secondHost.Shows("Invited"), frames: 360);

        // When Bo's game runs again, he arrives in the trial of the first host.
        mercenary.WaitForScene("stage_valour");
    }

    [Fact]
    public void When_the_host_leaves_the_mercenary_stops_fighting_and_stays_visible_beside_the_result_window()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        host.EnterAndHire(Trial, mercenary, "Bo");
        mercenary.Fight(() => mercenary.HeroInStage.a_iMonsterKILL > 0, seconds: 60);

        Leave(host);
        mercenary.WaitForText("Your host has left");

        // An attack that has already started may still hit. After that, the number of killed monsters stays the same.
        mercenary.Wait(2);
        int oldKills = mercenary.HeroInStage.a_iMonsterKILL;
        mercenary.Wait(3);
        Assert.Equal(oldKills, mercenary.HeroInStage.a_iMonsterKILL);

        // The result window is on the right of the screen, so the hero must be on the left. The left edge is 0, and the
        // right one is 1.
        var camera = mercenary.Stage.a_vCamera3D!.Owner.Get<Camera>()!;
        float positionOnScreen = camera.WorldToViewport(mercenary.HeroInStage.Owner.Position).X;
        Assert.InRange(positionOnScreen, 0.05f, 0.42f);
    }

    [Fact]
    public void A_mercenary_sees_no_victory_if_the_host_leaves_the_raid_early()
    {
        var host = scenario.StartInTown("Ada", level: 45);
        var mercenary = scenario.StartInTown("Bo", level: 45).RegisterAsMercenary();
        StartRaidWithBo(host, mercenary);

        // The host leaves while the first boss is still alive.
        Leave(host);

        // Bo sees the same result window as after a victory, but it must only say why his work ends.
        mercenary.WaitForText("Your host has left", frames: 1200);
        Assert.True(mercenary.IsTextAbsent("text_key_ui_result_cleared"));
        mercenary.Picture("host_left", afterSeconds: 2);
    }

    [Fact]
    public void A_dead_mercenary_returning_from_sleep_is_told_that_the_host_has_left()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        host.EnterAndHire(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => IsHired(mercenary));

        // Bo's hero dies. A dead hero is soon sent home, so there is little time for the message.
        mercenary.DieInRoom();
        mercenary.WaitFor(() => mercenary.HeroInStage.IsDie());

        // The host leaves while Bo's computer sleeps, so his game doesn't hear of it.
        mercenary.SuspendComputer();
        Leave(host);
        host.ArriveInTown();
        mercenary.ResumeComputer();

        mercenary.WaitForText("Your host has left", frames: 1200);
    }

    [Fact]
    public void A_mercenary_keeps_fighting_while_the_host_reconnects()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        host.EnterAndHire(Trial, mercenary, "Bo");

        // The host loses the connection for a moment. A mercenary would stop after five seconds without a host.
        scenario.Disconnect(host);
        mercenary.Wait(7);

        Assert.True(mercenary.IsTextAbsent("text_key_mercenary_host_gone"));
        Assert.Equal(IdOf(host), mercenary.HeroInStage.a_vMercenaryHost!.m_lUnitID);
    }

    [Fact]
    public void Mercenaries_who_cannot_enter_the_stage_are_not_listed()
    {
        const string TooWeak = "Brenna";
        const string StrongEnough = "Cyrus";
        var host = scenario.StartInTown("Ada", level: 80);
        scenario.StartInTown(TooWeak, level: 30, slot: 1).RegisterAsMercenary();
        scenario.StartInTown(StrongEnough, level: 80, slot: 2).RegisterAsMercenary();

        // The host enters a trial for which one of the mercenaries has too low a level.
        host.EnterStage(HardestTrial).WaitAndTap("invitePlayers");

        host.WaitForText(StrongEnough);
        Assert.False(host.Shows(TooWeak));
    }

    [Fact]
    public void Raid_mercenaries_earn_points_until_the_end_or_until_they_take_back_control()
    {
        // What the four bosses of a raid bring.
        const int MercenaryPointsForRaid = 5 + 10 + 20 + 40;
        const int CommandPointsForRaid = 3 + 6 + 12 + 24;
        var host = scenario.StartInTown("Ada", level: 45);
        var loyal = scenario.StartInTown("Bo", level: 60, slot: 1).RegisterAsMercenary();
        var independent = scenario.StartInTown("Cy", level: 45, slot: 2).RegisterAsMercenary();
        StartRaidWithBoAndCy(host, loyal, independent);
        AssertRaidMercenaryObeys(host, independent);

        // Both mercenaries fight, until one of them takes back control. The host keeps the points earned by then.
        int pointsFromIndependent = FightUntilMercenaryTakesBackControl(host, independent);

        // The other one serves until the end.
        WinRaid(host, loyal, independent);
        int commandPoints = CommandPointsForRaid + pointsFromIndependent;
        Assert.Equal($"{commandPoints}", host.TextOf("servedPoints"));
        Assert.Equal($"{MercenaryPointsForRaid}", loyal.TextOf("servedPoints"));
        host.Tap("exit");
        AssertPoints(host.ArriveInTown(), mercenaryPoints: 0, commandPoints);
        AssertPoints(loyal.ArriveInTown(), MercenaryPointsForRaid, commandPoints: 0);
        AssertLogShowsRaidUntilResignation(loyal, MercenaryPointsForRaid);
    }

    [Fact]
    public void A_mercenary_stays_hired_after_a_revival_a_disconnect_and_a_service_restart()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        HireForTrial(host, mercenary, "Bo");

        // Bo must obey this command, too, until the end.
        ForbidSkills(host);

        DieAndRevive(mercenary);
        AssertFightsForHostWithoutSkills(host, mercenary);

        scenario.Disconnect(mercenary);
        host.WaitFor(() => !host.Stage.FindCHAR(IdOf(mercenary)).Exists());
        AssertFightsForHostWithoutSkills(host, mercenary);

        EarnPointsForHittingBoss(host, mercenary);
        RestartService(host, mercenary);
        AssertFightsForHostWithoutSkills(host, mercenary);

        // Bo doesn't pay for a second revival, and therefore returns to town with the points earned so far.
        mercenary.DieInRoom();
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrameSeconds);
        AssertPoints(mercenary.ArriveInTown(), MercenaryPointsForBoss, commandPoints: 0);
        AssertHasServedOnceAndCanBeInvited(host, mercenary);
    }

    [Fact]
    public void Mercenaries_for_friends_only_are_listed_only_for_friends_and_guildmates()
    {
        const string Friend = "Fritha";
        const string Guildmate = "Gilda";
        const string Stranger = "Stig";
        var host = scenario.StartGuildMember("Ada", "Dawnwatch");
        long hostAccount = IdOf(host);
        var friend = scenario.StartInTown(Friend, level: 30, prepare: (hero, _) =>
            Friends.AddFriendship(hero.Service, hostAccount, hero.Account)
        );
        friend.RegisterAsMercenary("friendsOnly");
        scenario.StartGuildMember(Guildmate, "Dawnwatch").RegisterAsMercenary("friendsOnly");
        scenario.StartInTown(Stranger, level: 30).RegisterAsMercenary("friendsOnly");

        // All three work only for friends. Fritha is a friend of Ada, and Gilda belongs to her guild.
        OpenInvitations(host);
        host.WaitForText(Friend);
        host.Picture("friends_and_guild");
        Assert.True(host.Shows(Guildmate));
        Assert.False(host.Shows(Stranger));

        // A listed mercenary can also be hired, and follows into the trial.
        friend.EnterStageBy(Trial, () => host.TapInRow(Friend, "invite"));
        host.WaitForText("Command points 0");
    }

    [Fact]
    public void A_mercenary_whose_hire_failed_plays_the_next_stage_independently()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        OpenInvitations(host);
        Invite(host, "Bo");

        // The host closes the game before the mercenary arrives.
        mercenary.WaitForText("Moving to your next fight");
        scenario.QuitGame(host);
        mercenary.WaitForText("You can't join that player right now.");
        mercenary.Wait(3);

        // Then Bo plays a floor of the tower, where players fight alone.
        mercenary.WaitUntilIdle().OpenTower().CloseHelp("kaya.html");
        mercenary.EnterStageBy(StageIds.TowerFloor, () => mercenary.Press(Key.Enter));

        // He controls his own hero, so there is a button for automatic play, which hired mercenaries do not have.
        Assert.Contains(mercenary.Stage.a_vGamePanel!.m_vAutoPlay!, button => button!.Active);

        // A hired mercenary would be sent home a few seconds after the victory.
        mercenary.FightAndWin();
        mercenary.Wait(9);
        Assert.True(mercenary.IsInStage);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_mercenary_returns_to_town_if_the_host_quits_during_the_arrival(bool isRaid)
    {
        var host = scenario.StartInTown("Ada", level: 45);
        var mercenary = scenario.StartInTown("Bo", level: 45, slot: 2).RegisterAsMercenary();

        OpenInvitations(host, isRaid);
        Invite(host, "Bo");

        // The host closes the game as soon as the mercenary has left the town.
        mercenary.WaitFor(() => !mercenary.IsInTown);

        scenario.QuitGame(host);

        // The mercenary first arrives where the host was.
        mercenary.WaitFor(
            () => mercenary.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO,
            Player.FramesToAScene
        );
        Assert.False(mercenary.IsInTown);
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrameSeconds);
    }

    [Fact]
    public void A_mercenary_who_changes_channel_is_no_longer_hired()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        host.EnterAndHire(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => IsHired(mercenary));

        ChangeChannel(mercenary, "Channel 2");

        // A hired mercenary would be sent home after 20 seconds without a host. But Bo controls his own hero now.
        mercenary.WaitLong(25);
        AssertControlsOwnHero(mercenary);
        Assert.False(mercenary.Stage.a_vResultUI.Exists());

        // Bo returns to the host's channel. The host can't command his hero any more.
        ChangeChannel(mercenary, "Channel 1");
        host.WaitFor(() => host.Stage.FindCHAR(IdOf(mercenary)).Exists());
        bool canCommand = host.Stage.a_dicIsCommanded[IdOf(mercenary)];
        Assert.False(canCommand);
    }

    [Fact]
    public void A_mercenary_who_leaves_for_the_shop_plays_the_next_adventure_independently()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        host.EnterAndHire(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => mercenary.CanTap("takeBack"));

        // Bo leaves the trial for the shop, opens the map there, and enters a stage. In the real game, a hint in the
        // result window leads to the shop, and a mission to the map.
        mercenary.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneStage).EnterStage(StageIds.Adventure);
        mercenary.Wait(1);

        // Bo is not a mercenary in this stage, so nobody else controls his hero.
        AssertControlsOwnHero(mercenary);
    }

    [Fact]
    public void A_mercenary_arriving_after_the_trial_has_closed_returns_to_town()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        OpenInvitations(host);
        Invite(host, "Bo");
        mercenary.WaitFor(() => !mercenary.IsInTown);

        // The trial closes at 10:55, while the mercenary is on the way. Now it is 11:00.
        scenario.AdvanceClock(TimeSpan.FromMinutes(50));

        // The mercenary still arrives, and is sent home from there.
        mercenary.WaitFor(() => mercenary.IsInStage, Player.FramesToAScene);
        mercenary.Picture("late", afterSeconds: 3);
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrameSeconds);
    }

    [Fact]
    public void A_mercenary_who_takes_back_control_can_hire_another_mercenary_and_earn_both_kinds_of_points()
    {
        var ada = scenario.StartInTown("Ada", level: 30);
        var bo = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        var cy = scenario.StartInTown("Cy", level: 30, slot: 1).RegisterAsMercenary();

        // Ada hires Bo, who gets mercenary points for hitting the boss.
        HireForTrial(ada, bo, "Bo");
        WaitForBoss(ada, bo);
        HitBossForMercenaryPoints(bo);

        // Bo has no button for automatic play until he takes back control. Then he hires Cy in the same trial.
        Assert.False(AutoPlayButton(bo).Active);
        TakeBackControl(bo);
        HireCyInCurrentTrial(bo, cy);

        // Cy also hits the boss, which brings command points for Bo.
        cy.ReportHit(FindBoss(cy)!, damage: 1);
        bo.WaitForText($"Command points {CommandPointsForBoss}");
        Leave(bo);
        AssertPoints(bo.ArriveInTown(), MercenaryPointsForBoss, CommandPointsForBoss);
    }

    /// <summary>
    /// Makes the same random draws as the trial does for each player who is rewarded for the boss, and returns the
    /// result of the last one.
    /// </summary>
    private static int DrawPrizes()
    {
        LocalRandom.Range(0, 2);
        LocalRandom.Range(0, 5);
        return LocalRandom.Range(0, 10);
    }

    private static long IdOf(Player player) => player.Account.a_lSerialNO;

    private static bool IsHired(Player mercenary) => mercenary.HeroInStage.a_vMercenaryHost.Exists();

    private static SceneObject AutoPlayButton(Player player) => player.Stage.a_vGamePanel!.m_vAutoPlay![0]!;

    /// <summary>Returns the living boss of the trial as this player sees it, or null if there is none.</summary>
    private static KQ_UnitBase? FindBoss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNull() is { } boss && !boss.IsDie() ? boss : null;

    /// <summary>Returns whether the current player is in a raid whose countdown is over.</summary>
    private static bool HasRaidBegun() =>
        KQ_UIBase.a_vCurrentUI is KQ_PlayUI && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0;

    private static void ChangeChannel(Player player, string channel)
    {
        player.WaitAndTap("channel");
        player.WaitForText(channel);
        player.TapInRow(channel);
        player.EnterStageBy(Trial, () => player.Press(Key.Enter));
    }

    /// <summary>Leaves the fight by the pause menu.</summary>
    private static void Leave(Player player)
    {
        player.PressEscape();
        player.WaitAndTap("exit");
    }

    /// <summary>Enters a trial or the waiting room of a raid, and opens the list of mercenaries there.</summary>
    private static void OpenInvitations(Player host, bool isRaid = false)
    {
        if (!isRaid)
        {
            host.EnterStage(Trial).WaitAndTap("invitePlayers");
            return;
        }

        host.OpenTownWindow("raid", "popup_raid_select").Tap("inviteOnly");
        host.Tap("liveRaid");
        host.WaitForScene(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        host.WaitAndTap("invitePlayers");
        host.WaitAndTap("mercenaries");
    }

    private static void Invite(Player host, string mercenary)
    {
        host.WaitForText(mercenary);
        host.TapInRow(mercenary, "invite");
    }

    /// <summary>
    /// Hires the mercenary for a trial, closes the list of mercenaries, and waits until the AI controls their hero.
    /// </summary>
    private static void HireForTrial(Player host, Player mercenary, string name)
    {
        host.EnterAndHire(Trial, mercenary, name);
        host.Tap("invitePlayers");
        mercenary.WaitFor(() => IsHired(mercenary) && mercenary.CanTap("takeBack"));
    }

    /// <summary>Hires Cy for the trial in which the host already fights, and waits until both see the boss.</summary>
    private static void HireCyInCurrentTrial(Player host, Player cy)
    {
        // The same button opens and closes the list of mercenaries.
        host.WaitAndTap("invitePlayers");
        host.WaitForText("Cy");
        cy.EnterStageBy(Trial, () => host.TapInRow("Cy", "invite"));
        host.Tap("invitePlayers");
        cy.WaitFor(() => FindBoss(cy) != null && FindBoss(host) != null && IsHired(cy), frames: 2000);
    }

    /// <summary>Hires Bo for a raid, and starts it with only two players.</summary>
    private static void StartRaidWithBo(Player host, Player bo)
    {
        OpenInvitations(host, isRaid: true);
        Invite(host, "Bo");
        bo.WaitForScene(KQ_Constant.m_strSceneRTRaid);
        host.Wait(2);
        host.PressEscape();
        host.WaitAndTap("startRaid");
        host.ConfirmMessageBox("with 2 players");

        // Wait until Bo's hero fights for the host.
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vMainChar.a_vMercenaryHost: not null },
            Player.FramesToAScene
        );
        host.WaitFor(HasRaidBegun, Player.FramesToAScene);
        host.Wait(1);
    }

    /// <summary>Hires both for a raid. With three players, it starts by itself.</summary>
    private static void StartRaidWithBoAndCy(Player host, Player bo, Player cy)
    {
        OpenInvitations(host, isRaid: true);
        Invite(host, "Bo");
        bo.WaitForScene(KQ_Constant.m_strSceneRTRaid);
        Invite(host, "Cy");
        foreach (var player in (Player[])[host, bo, cy])
            player.WaitFor(() => HasRaidBegun() && player.Stage.a_vDicCHARs.Count == 3, frames: 6000);
        Assert.Equal(2, host.Stage.a_vGamePanel!.GetMercenaryCount(KQ_StageType.realtimeraid));
    }

    /// <summary>
    /// Lets all fight in a raid until the host has some points. Then a mercenary takes back control. Returns the points
    /// that the host has got for this mercenary.
    /// </summary>
    private static int FightUntilMercenaryTakesBackControl(Player host, Player mercenary)
    {
        var buttonsForCommands = GetRaidCommands(host, mercenary);
        host.Fight(() => host.Stage.a_iMercenaryPoint >= 6).Picture("raid_host", afterSeconds: 0.1f);

        // A mercenary who dies and revives is still hired.
        DieAndRevive(mercenary);
        host.WaitFor(() => buttonsForCommands.Active);

        // After this, the host can't command the hero any more.
        TakeBackControl(mercenary);
        Assert.Null(mercenary.Find("mercenaryPoints"));
        host.WaitFor(() => !buttonsForCommands.Active);
        return host.Stage.a_dicCommandPoint[IdOf(mercenary)];
    }

    private static void TakeBackControl(Player mercenary)
    {
        mercenary.Tap("takeBack");
        mercenary.ConfirmMessageBox("You're back in control.");
        AssertControlsOwnHero(mercenary);
    }

    /// <summary>Wins the raid with a mercenary and a player who is no longer one.</summary>
    private static void WinRaid(Player host, Player mercenary, Player ally)
    {
        ally.Tap(AutoPlayButton(ally));
        host.FightAndWin().Picture("raid_host_result");
        mercenary.WaitFor(() => mercenary.Find("leaving") != null);
        mercenary.Picture("raid_mercenary_result");
    }

    private static void HitBossForMercenaryPoints(Player mercenary)
    {
        mercenary.ReportHit(FindBoss(mercenary)!, damage: 1);
        mercenary.WaitFor(
            () => mercenary.MercenaryData.a_iWeekMercenaryPoint == MercenaryPointsForBoss,
            frames: 3000,
            Player.FightFrameSeconds
        );
    }

    /// <summary>The host leaves the trial, and this sends the mercenary home. Both see their points.</summary>
    private static void LeaveAndSendMercenaryHome(Player host, Player mercenary)
    {
        host.PressEscape();
        host.WaitFor(() =>
            host.Find("servedPoints") != null && host.TextOf("servedPoints") == $"{CommandPointsForBoss}"
        );
        host.WaitAndTap("exit");
        mercenary.WaitFor(() => mercenary.Find("leaving") != null, frames: 3000);
        mercenary.Picture("sent_home", afterSeconds: 1.5f);
        Assert.Equal($"{MercenaryPointsForBoss}", mercenary.TextOf("servedPoints"));
    }

    /// <summary>Collects the drops of a trial in town, and opens the log of the mercenary's work.</summary>
    private static void CollectDropsAndOpenLog(Player mercenary)
    {
        mercenary.WaitAndTap("valorRewards");
        mercenary.WaitAndTap("free");
        mercenary.ConfirmMessageBox("Collect now?");
        mercenary.ConfirmMessageBox("Drops collected.");
        mercenary.ArriveInTown().TapSideButton("mercenaryOn");
        mercenary.WaitForText("1 total");
    }

    /// <summary>Lets the host of a trial command the mercenary to use only the basic attack.</summary>
    private static void ForbidSkills(Player host)
    {
        host.WaitAndTap("usesSkills");
        host.WaitFor(() => host.Find("usesBasic") != null);
    }

    /// <summary>Lets the mercenary's hero die, and revives it with the default button of the window.</summary>
    private static void DieAndRevive(Player mercenary)
    {
        var hero = mercenary.HeroInStage;
        mercenary.ReportHit(hero, hero.a_iMaxHP * 2);
        mercenary.WaitFor(() => hero.IsDie() && mercenary.Stage.a_vResultUI.Exists());
        mercenary.Picture("fallen", afterSeconds: 0.5f);
        mercenary.Press(Key.Enter);
        mercenary.WaitFor(
            () => !hero.IsDie() && hero.a_isAutoPlay && mercenary.CanTap("takeBack"),
            frames: 1200,
            Player.FightFrameSeconds
        );
    }

    /// <summary>Returns the buttons with which the host of a raid commands this mercenary.</summary>
    private static SceneObject GetRaidCommands(Player host, Player mercenary)
    {
        int slot = host.Stage.FindCHAR(IdOf(mercenary))!.a_iMercenaryIndex;
        return host.Stage.a_vGamePanel!.m_vMercenarySkillRoot![slot]!;
    }

    private static void AssertControlsOwnHero(Player player)
    {
        Assert.True(AutoPlayButton(player).Active);
        Assert.Null(player.Find("takeBack"));
    }

    /// <summary>Checks that the AI controls the mercenary's hero, and obeys the command to use no skills.</summary>
    private static void AssertFightsForHostWithoutSkills(Player host, Player mercenary)
    {
        // The button "usesBasic" shows that the hero uses no skills.
        host.WaitFor(() => host.Stage.FindCHAR(IdOf(mercenary)).Exists() && host.CanTap("usesBasic"), frames: 3000);
        mercenary.WaitFor(() =>
            IsHired(mercenary) && mercenary.HeroInStage.a_isAutoPlay && mercenary.CanTap("takeBack")
        );
        long oldDamage = mercenary.HeroInStage.a_lDAMAGE;
        mercenary.Fight(() => mercenary.HeroInStage.a_lDAMAGE > oldDamage, seconds: 60);
    }

    /// <summary>Checks that the mercenary's log counts one run, and that the host can invite somebody again.</summary>
    private static void AssertHasServedOnceAndCanBeInvited(Player host, Player mercenary)
    {
        var log = mercenary.InGame(() => KQ_ResMGR.a_inst.a_dicMercenaryLOG);
        Assert.Equal(1, log[KQ_StageType.mercenary]);
        host.Tap("invitePlayers");
        host.WaitFor(() => host.CanTap("invite") && host.Shows("Mercenary"));
    }

    private static void AssertPoints(Player player, int mercenaryPoints, int commandPoints)
    {
        Assert.Equal(mercenaryPoints, player.MercenaryData.a_iWeekMercenaryPoint);
        Assert.Equal(commandPoints, player.MercenaryData.a_iCommandPoint);
        player.AssertSameDataAsService();
    }

    /// <summary>Checks that the mercenary's log shows what the raid has brought, and is deleted on resigning.</summary>
    private static void AssertLogShowsRaidUntilResignation(Player mercenary, int points)
    {
        mercenary.TapSideButton("mercenaryOn");
        mercenary.Picture("log_raid");
        foreach (string text in (string[])["Times hired", "Mercenary points", $"{points}", "Gold"])
            Assert.True(mercenary.Shows(text), text);
        Assert.True(KQ_ResMGR.a_inst.a_lMercenaryEXP > 0);

        mercenary.Tap("resign");
        mercenary.WaitFor(() => mercenary.CanTap("mercenaryOff") && mercenary.Find("training") == null);
        Assert.Empty(KQ_ResMGR.a_inst.a_dicMercenaryLOG);
    }

    /// <summary>
    /// Moves the clock to the time when the trial's boss appears, and waits until both players see it.
    /// </summary>
    private void WaitForBoss(Player host, Player mercenary)
    {
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        mercenary.WaitFor(() => FindBoss(host) != null && FindBoss(mercenary) != null, frames: 2000);
    }

    /// <summary>Lets the mercenary hit the boss of a trial, and waits until the host has got points for that.</summary>
    private void EarnPointsForHittingBoss(Player host, Player mercenary)
    {
        WaitForBoss(host, mercenary);
        mercenary.ReportHit(FindBoss(mercenary)!, damage: 1);
        host.WaitForText($"Command points {CommandPointsForBoss}");
    }

    /// <summary>Restarts the service, and waits until both are connected again.</summary>
    private void RestartService(Player host, Player mercenary)
    {
        scenario.Service.Restart();
        mercenary.WaitFor(() => !mercenary.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        mercenary.WaitFor(
            () => mercenary.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && host.IsConnectedTo(GROUP_TYPE.GAME_ROOM),
            frames: 3000
        );
    }

    /// <summary>
    /// Lets the host of a trial kill the boss and win a ticket in the draw that follows. A popup announces it.
    /// </summary>
    private void KillBossAndWinJackpot(Player host, Player mercenary)
    {
        host.Picture("trial_host");
        mercenary.Picture("trial_mercenary");
        // The first draw is for the mercenary, who hit the boss first. The second one is for the host.
        scenario.SeedRandomSoThat(() => DrawPrizes() >= 0 && DrawPrizes() == Jackpot);
        host.ReportHit(FindBoss(host)!, FindBoss(host)!.a_iHP);
        host.WaitFor(() => host.Find("popup_jackpot_ui") != null);
        host.Picture("jackpot");
        host.Wait(1.7f);
        Assert.Null(host.Find("popup_jackpot_ui"));
    }

    /// <summary>
    /// Checks that the host of a raid can forbid the mercenary to use skills. Until the mercenary's game has replied,
    /// no button for such commands works.
    /// </summary>
    private void AssertRaidMercenaryObeys(Player host, Player mercenary)
    {
        var panel = host.Stage.a_vGamePanel!;
        int slot = host.Stage.FindCHAR(IdOf(mercenary))!.a_iMercenaryIndex;
        scenario.Faults.Delay = TimeSpan.FromMilliseconds(50);
        host.Tap(panel.m_vMercenarySkillRoot![slot]!.Children.Single(button => button.Name == "basic"));
        Assert.True(panel.m_vMercenaryAutoSkill![slot]!.Active);
        Assert.All(panel.m_vMercenarySkillCollider!, touchArea => Assert.False(touchArea!.Enabled));

        scenario.Faults.Delay = TimeSpan.Zero;
        host.WaitFor(() => panel.m_vMercenaryOnlyBasic![slot]!.Active && !panel.m_vMercenaryAutoSkill[slot]!.Active);
        Assert.False(mercenary.HeroInStage.a_bUseMercenarySKILL);
    }
}
