using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests live raids, in which two or three players kill four bosses, one after the other. Each boss pays every player
/// gold, experience and a buff, also those who are disconnected when it dies. <see cref="LiveRaidHallScenarios"/> tests
/// how players gather for a raid.
/// </summary>
public sealed class LiveRaidScenarios : IDisposable
{
    /// <summary>The bosses in the order in which they appear.</summary>
    private static readonly int[] Bosses = [10101, 10201, 10301, 10401];

    private readonly Scenario scenario = new();
    private readonly List<Player> party = [];
    private Player ada = null!;
    private Player bo = null!;

    public enum Absence
    {
        ComputerSleeps,
        GameIsClosed,
        GameCrashes,
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_player_whose_computer_sleeps_until_the_victory_still_sees_it_and_gets_all_rewards()
    {
        StartRaid("Ada", "Bo");
        KillBossesWhileBoSleeps();

        // Bo returns after the end of the fight.
        bo.ResumeComputer();

        bo.WaitInFight(() => bo.SeesVictory, seconds: 80);
        bo.WaitUntilIdle();

        Assert.Equal(DescribeRewards(ada), DescribeRewards(bo));
    }

    [Fact]
    public void A_player_whose_computer_sleeps_until_the_victory_gets_all_rewards_even_if_the_ally_has_left()
    {
        StartRaid("Ada", "Bo");
        KillBossesWhileBoSleeps();
        ada.GoTo(KQ_Constant.m_strSceneTown);

        // Bo returns after the end of the fight, when nobody else is in the raid.
        bo.ResumeComputer();

        bo.WaitInFight(() => bo.SeesVictory, seconds: 80);
        bo.WaitUntilIdle();

        Assert.Equal(DescribeRewards(ada), DescribeRewards(bo));
    }

    [Theory]
    [InlineData(Absence.ComputerSleeps)]
    [InlineData(Absence.GameIsClosed)]
    [InlineData(Absence.GameCrashes)]
    public void Players_who_return_during_a_boss_fight_continue_it_and_earn_the_same_rewards(Absence absence)
    {
        StartRaid("Ada", "Bo");

        // Bo hits the first boss, and then has to leave.
        WoundBoss(bo, Bosses[0]);
        BeginAbsenceOfBo(absence);

        // Without him, Ada kills the first boss, and hits the second one.
        KillBoss(Bosses[0]);
        WoundBoss(ada, Bosses[1]);

        // When Bo is back, he sees the second boss with the same health as Ada.
        EndAbsenceOfBo(absence);
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
        bo.WaitInFight(() => bo.FindLiving(Bosses[1])?.a_iHP == ada.FindLiving(Bosses[1])!.a_iHP, seconds: 40);

        // Ada kills the other three bosses.
        Array.ForEach(Bosses[1..], KillBoss);
        AssertBothWinTheSameRewards();
    }

    /// <summary>Players who enter the hall for live raids return to the raid that they have not finished.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Players_who_return_after_the_ally_has_won_still_see_the_victory(int bossesKilledBeforeCrash)
    {
        StartRaid("Ada", "Bo");
        Array.ForEach(Bosses[..bossesKilledBeforeCrash], KillBoss);

        // Bo's game crashes, and Ada kills the other bosses without him.
        bo = scenario.RestartGame(bo, afterCrash: true);
        Array.ForEach(Bosses[bossesKilledBeforeCrash..], KillBoss);

        // Bo returns a minute later. For two minutes after the victory, the raid still lets him in.
        ada.WaitLong(60);
        bo.ReturnToTown().EnterRaidHall();
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI, Player.FramesToAScene, what: "Bo in the raid");

        AssertBothWinTheSameRewards();
    }

    [Fact]
    public void Players_who_reconnect_just_as_a_boss_dies_still_earn_its_reward()
    {
        StartRaid("Ada", "Bo");

        foreach (int boss in Bosses)
        {
            // Bo's connection breaks when the boss is there. As soon as it is back, Ada kills the boss.
            bo.WaitForBoss(boss);
            DisconnectAndReconnectBo();
            KillBoss(boss);
        }

        AssertBothWinTheSameRewards();
    }

    [Fact]
    public void The_next_boss_appears_for_a_player_who_returns_after_the_ally_has_left()
    {
        StartRaid("Ada", "Bo");

        // While Bo's computer sleeps, Ada kills the first boss.
        bo.SuspendComputer();
        KillBoss(Bosses[0]);

        // She leaves the raid as soon as she has the buff that the boss pays.
        ada.WaitFor(() => ada.Stage.a_eCurrRealTimeRaidReward == KQ_BuffID.RealTimeRaid1);
        ada.GoTo(KQ_Constant.m_strSceneTown);

        // Usually the next boss appears when a game sees the death of the last one, but Bo's game has missed that.
        bo.ResumeComputer();
        bo.WaitForBoss(Bosses[1]);
    }

    [Fact]
    public void A_boss_killed_earlier_does_not_reappear_after_a_reconnect()
    {
        StartRaid("Ada", "Bo");

        // Ada kills the first boss, and leaves. Bo already sees the second one.
        KillBoss(Bosses[0]);
        ada.GoTo(KQ_Constant.m_strSceneTown);
        bo.WaitForBoss(Bosses[1]);

        DisconnectAndReconnectBo();

        // After a reconnect, the game asks again who is in the raid. The dead boss must not come back with the others.
        bo.WaitFor(() => bo.Stage.a_bOBJReady);
        Assert.False(bo.InGame(() => bo.Stage.FindUnit<KQ_UnitBase>(Bosses[0]).Exists()));
    }

    /// <summary>The panel shows how much each player has contributed to the fight.</summary>
    [Fact]
    public void The_contribution_panel_includes_an_allys_damage_dealt_during_a_disconnect()
    {
        StartRaid("Ada", "Bo");

        scenario.Disconnect(bo);
        KillBoss(Bosses[0]);
        bo.WaitFor(() => bo.Stage.a_vDicCHARs.Count == 2 && bo.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        bo.Wait(1);

        // Each panel lists the player's own share first, so Ada's is the second one in Bo's panel.
        float adasShareInHerPanel = ada.RaidContributions[0];
        float adasShareInBosPanel = bo.RaidContributions[1];
        Assert.Equal(adasShareInHerPanel, adasShareInBosPanel);
    }

    [Fact]
    public void An_ally_who_reconnects_while_the_players_game_is_frozen_still_has_a_health_bar()
    {
        StartRaid("Ada", "Bo", "Cy");
        Assert.True(AdaSeesHealthOfBo());

        // While Ada's game runs no frames, Bo's connection breaks and is restored.
        scenario.Freeze(ada);
        DisconnectAndReconnectBo();
        bo.Wait(0.5f);

        // Ada's game runs again.
        ada.Wait(1);
        Assert.True(AdaSeesHealthOfBo());

        // Bo is Ada's first ally, and Cy the second one.
        bool AdaSeesHealthOfBo() => ada.InGame(() => ada.Stage.a_vGamePanel!.m_vBotHP![0]!.Owner.Active);
    }

    /// <summary>Players whose heroes die can revive them for some seconds, and are sent to town afterwards.</summary>
    [Fact]
    public void A_player_with_a_dead_hero_sees_the_victory_and_is_not_sent_to_town()
    {
        StartRaid("Ada", "Bo");
        Array.ForEach(Bosses[..3], KillBoss);

        // Bo's hero dies when only the last boss is left. Then Ada kills this boss.
        bo.DieInRoom();
        bo.WaitForText("Revive within");
        KillBoss(Bosses[3]);

        // The victory replaces the window that offers a revival, so there is only one result window.
        bo.WaitInFight(() => bo.SeesVictory, seconds: 80);
        bo.Wait(1);
        Assert.Single(bo.Stage.a_vPopupUIs!.FindAll<KQ_ResultCtrl>());

        // The time for a revival runs out, but Bo is still in the raid.
        bo.WaitLong(20);
        Assert.IsType<KQ_PlayUI>(KQ_UIBase.a_vCurrentUI);
        bo.LeaveStage().AssertSameDataAsService();
    }

    [Fact]
    public void Players_can_revive_three_times_and_then_return_to_town()
    {
        StartRaidAlone();
        long oldOdin = ada.Account.a_lOdin;
        for (int revival = 1; revival <= 3; revival++)
            DieAndRevive(ada);
        Assert.True(ada.Account.a_lOdin < oldOdin, "The revivals were free.");

        // After the fourth death, there is no button to revive.
        DieAlone(ada);
        Assert.False(ada.CanTap("revive"));

        // The game leads back to town by itself.
        ada.WaitInFight(() => ada.IsInTown, seconds: 33);
        ada.ArriveInTown().AssertSameDataAsService();
    }

    [Fact]
    public void A_player_without_revivals_left_is_sent_to_town_and_can_start_another_raid()
    {
        StartRaid("Ada", "Bo");

        // Bo has already used all revivals of this raid, and dies again.
        bo.Stage.a_iRevivalLimitCount = 0;
        bo.DieInRoom();

        // A brief message and the result window tell him that he can't revive. Then the game leads to town.
        bo.WaitForMessageBox("text_key_ui_revival_limit_warning");
        bo.Picture("last_fall", afterSeconds: 0.5f);
        bo.WaitForText("You can't revive");
        bo.WaitForTown();

        // Ada still fights in the first raid, but Bo can already start another one.
        bo.ArriveInTown().EnterRaidHall().Wait(1);
        Assert.True(bo.CanTap("startRaid"));
    }

    [Fact]
    public void Three_players_win_a_live_raid_on_auto_play_though_two_lose_their_connection()
    {
        StartRaid("Ada", "Bo", "Cy");
        var cy = party[2];
        long oldGold = bo.Account.a_lGold;
        party.ForEach(player => player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active);

        // After the first boss, Bo and Cy lose their connections. Their games connect again by themselves.
        ada.Fight(() => ada.Stage.a_eCurrRealTimeRaidReward == KQ_BuffID.RealTimeRaid1);
        scenario.Disconnect(bo);
        LoseConnectionByFreezing(cy);
        ada.WaitInFight(() => cy.IsConnectedTo(GROUP_TYPE.GAME_ROOM), seconds: 33);

        // In spite of that, all three win.
        TakePictureOfLastBoss(ada);
        party.ForEach(player => Assert.Equal(KQ_StageResult.Perfect, player.Fight().Stage.a_vResultUI!.a_eResult));
        AssertResultShowsFinalTime(ada);

        // The shares of the three players add up to the whole damage, which is 1, apart from rounding.
        Assert.InRange(ada.RaidContributions.Sum(), 0.9f, 1.001f);

        // Bo has got gold and the buffs of all bosses.
        bo.Press(Key.Enter);
        bo.ArriveInTown().AssertSameDataAsService();
        Assert.True(bo.Account.a_lGold > oldGold);
        Assert.StartsWith($"{Bosses.Length} buffs", DescribeRewards(bo));
    }

    [Fact]
    public void Auto_play_walks_to_the_boss_from_the_far_end_of_the_hall()
    {
        // StartRaid needs two players. Only Ada's hero is tested, so Bo leaves at once.
        StartRaid("Ada", "Bo");
        bo.GoTo(KQ_Constant.m_strSceneTown);
        var boss = ada.WaitForBoss(Bosses[0]);
        var hero = ada.HeroInStage;

        // Put the hero at the end of the hall that is farthest from the boss.
        hero.ResetPOS(new(0, 0, -13));

        // Switch automatic play on. The hero has to walk past the middle of the hall, where Z is 0.
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;

        ada.WaitInFight(
            () =>
            {
                // The boss would walk towards the hero, so put it back in each frame.
                boss.ResetPOS(new(0, 0, 8));

                bool hasPassedMiddle = hero.Owner.Position.Z > 0;
                return hasPassedMiddle;
            },
            seconds: 13
        );
    }

    [Fact]
    public void A_live_raid_can_be_paused_as_soon_as_the_countdown_is_over()
    {
        ada = scenario.StartInTown("Ada", level: 45).EnterRaidHall();
        ada.WaitAndTap("startRaid");
        ada.ConfirmMessageBox("alone");

        // During the countdown there is no pause button.
        ada.WaitFor(() => ada.Find("popup_realtimeraid_ready") != null, Player.FramesToAScene);
        ada.Picture("counted_in", afterSeconds: 0.5f);
        Assert.Null(ada.Find("in_game_panel/pause"));

        // When the countdown is over, the button is there, and Escape pauses the raid.
        ada.WaitFor(() => ada.Find("in_game_panel/pause") != null);
        ada.Wait(0.5f);
        ada.Press(Key.Escape);
        ada.WaitFor(() => ada.CanTap("resume"));
        ada.Picture("live_pause");

        ada.Tap("resume");
        ada.WaitFor(() => !ada.CanTap("resume"));
    }

    /// <summary>
    /// Starts a raid with two or three players, who have auto-play off. The third player starts it by entering the
    /// hall.
    /// </summary>
    private void StartRaid(params string[] names)
    {
        foreach (var (slot, name) in names.Index())
            party.Add(scenario.StartInTown(name, level: 45, (byte)slot).EnterRaidHall());
        ada = party[0];
        bo = party[1];
        if (party.Count == 2)
        {
            ada.WaitAndTap("startRaid");
            ada.ConfirmMessageBox("with 2 players");
        }

        foreach (var player in party)
        {
            player.WaitFor(() => player.IsInLiveRaid(party.Count), Player.FramesToAScene);
            player.StopAutoPlay();
        }
    }

    /// <summary>Ada starts a raid without allies.</summary>
    private void StartRaidAlone()
    {
        ada = scenario.StartInTown("Ada", level: 45).EnterRaidHall();
        ada.WaitAndTap("startRaid");
        ada.ConfirmMessageBox("alone");
        ada.WaitFor(() => ada.IsInLiveRaid(playerCount: 1), Player.FramesToAScene);
        ada.StopAutoPlay();
    }

    private void KillBoss(int boss) => ada.KillBoss(boss);

    /// <summary>Takes a third of the boss's health.</summary>
    private static void WoundBoss(Player player, int id)
    {
        var boss = player.WaitForBoss(id);
        player.ReportHit(boss, boss.a_iHP / 3);
        player.Wait(0.5f);
    }

    private void KillBossesWhileBoSleeps()
    {
        KillBoss(Bosses[0]);
        bo.SuspendComputer();
        Array.ForEach(Bosses[1..], KillBoss);
        ada.WaitInFight(() => ada.Stage.a_vResultUI.Exists(), seconds: 80);
        ada.Wait(1);

        // Ada's result only lists players who are there.
        Assert.Single(ada.Stage.a_vResultUI!.m_vRealTimeRaidContributions, row => row.Owner.Active);
    }

    private void BeginAbsenceOfBo(Absence absence)
    {
        if (absence == Absence.ComputerSleeps)
            bo.SuspendComputer();
        else
            bo = scenario.RestartGame(bo, afterCrash: absence == Absence.GameCrashes);
    }

    private void EndAbsenceOfBo(Absence absence)
    {
        if (absence == Absence.ComputerSleeps)
            bo.ResumeComputer();
        else
            bo.ReturnToTown().EnterRaidHall();
    }

    private static void DieAndRevive(Player player)
    {
        player.DieInRoom();
        player.WaitAndTap("revive");
        player.WaitFor(() => !player.HeroInStage.IsDie() && !player.Stage.a_vResultUI.Exists());
    }

    /// <summary>Lets the hero of a player without allies die, and waits for the window with the result.</summary>
    private static void DieAlone(Player player)
    {
        player.DieInRoom();
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.Picture("live_failed", afterSeconds: 1.5f);

        // With allies, the window would say that they fight on.
        Assert.True(player.IsTextAbsent("text_key_ui_rtr_allies"));
    }

    private void DisconnectAndReconnectBo()
    {
        scenario.Disconnect(bo);
        bo.WaitFor(() => !bo.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        bo.WaitFor(() => bo.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }

    /// <summary>
    /// Gives the player's game so many unread messages at once that it gives up the connection. This happens when its
    /// window freezes for some seconds, for example while the player drags it.
    /// </summary>
    private static void LoseConnectionByFreezing(Player player)
    {
        const int TooManyMessages = 202;
        var network = player.InGame(() => KQ_ResMGR.a_inst.a_vNetworkCtrl);
        for (int message = 0; message < TooManyMessages; message++)
            network.OnSESSION_MSG(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ));
        Assert.False(player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }

    /// <summary>Lets the player fight until the last boss has lost some health, and takes a picture.</summary>
    private static void TakePictureOfLastBoss(Player player) =>
        player
            .Fight(() => player.FindLiving(Bosses[3]) is { } lastBoss && lastBoss.a_iHP < lastBoss.a_iMaxHP * 0.7)
            .Picture("live_fight", afterSeconds: 0);

    /// <summary>Checks that the time in the result window has stopped.</summary>
    private static void AssertResultShowsFinalTime(Player player)
    {
        player.Picture("live_result", afterSeconds: 2);
        string time = player.TextOf("time");
        player.Wait(1.5f);
        Assert.Equal(time, player.TextOf("time"));
    }

    /// <summary>Describes what the service has paid a player.</summary>
    private string DescribeRewards(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service =>
        {
            var hero = Hero.FindCurrent(service, account)!;
            int buffs = Buffs.GetActiveSince(hero, service.Now).Count;
            long gold = new Ledger(service, account, "").AmountOf(KQ_ResourceType.gold);
            return $"{buffs} buffs, {gold} gold, {hero.Experience} experience";
        });
    }

    private void AssertBothWinTheSameRewards()
    {
        ada.WaitInFight(() => ada.SeesVictory, seconds: 100);
        bo.WaitInFight(() => bo.SeesVictory, seconds: 100);
        bo.Wait(1);

        // Both see the same contributions, each with their own in the first row.
        Assert.Equal(ada.RaidContributions[0], bo.RaidContributions[1]);
        Assert.Equal(ada.RaidContributions[1], bo.RaidContributions[0]);

        // The answer key presses the button that leaves the stage.
        bo.Picture("won_raid");
        Assert.Equal("Answer", bo.Widget("result_window/exit").Find<Keycap>()?.Sign);

        ada.LeaveStage().AssertSameDataAsService();
        bo.LeaveStage().AssertSameDataAsService();
        Assert.Equal(DescribeRewards(ada), DescribeRewards(bo));
    }
}
