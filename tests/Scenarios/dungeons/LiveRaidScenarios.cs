using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class LiveRaidScenarios : IDisposable
{
    private static readonly int[] Bosses = [10101, 10201, 10301, 10401];

    private readonly Scenario scenario = new();
    private Player ada = null!;
    private Player bo = null!;

    public enum Away
    {
        Asleep,
        Closed,
        Crashed,
    }

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_returning_from_sleep_get_the_victory_and_its_full_rewards(bool isLeftAlone)
    {
        Begin("Ada", "Bo");
        Slay(Bosses[0]);
        bo.Client.SetPaused(true);
        Array.ForEach(Bosses[1..], Slay);
        ada.WaitFor(() => ada.Stage.a_vResultUI.Exists(), 2400, Player.FightFrame);
        ada.Wait(1);
        Assert.Equal(2, ada.Stage.a_vResultUI!.m_vRealTimeRaidContributions.Count(row => row.Owner.Active));
        if (isLeftAlone)
            ada.GoTo(KQ_Constant.m_strSceneTown);
        bo.Client.SetPaused(false);

        bo.WaitFor(() => bo.Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect, 2400, Player.FightFrame);
        bo.Idle();
        Assert.Equal(GainsOf(ada), GainsOf(bo));
    }

    [Theory]
    [InlineData(Away.Asleep)]
    [InlineData(Away.Closed)]
    [InlineData(Away.Crashed)]
    public void Rejoining_during_a_boss_fight_continues_it_and_earns_the_same_rewards(Away how)
    {
        Begin("Ada", "Bo");
        Wound(bo, Bosses[0]);
        if (how == Away.Asleep)
            bo.Client.SetPaused(true);
        else
            bo = scenario.Restart(bo, afterCrash: how == Away.Crashed);
        Slay(Bosses[0]);
        Wound(ada, Bosses[1]);
        if (how == Away.Asleep)
            bo.Client.SetPaused(false);
        else
            bo.ReturnToTown().GatherForRaid();
        AwaitBoth();
        bo.WaitFor(() => Boss(bo, Bosses[1])?.a_iHP == Boss(ada, Bosses[1])!.a_iHP, 1200, Player.FightFrame);

        Array.ForEach(Bosses[1..], Slay);
        AssertWonAlike();
    }

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Rejoining_after_an_ally_has_won_the_raid_still_shows_the_victory(int slainBefore)
    {
        Begin("Ada", "Bo");
        Array.ForEach(Bosses[..slainBefore], Slay);
        bo = scenario.Restart(bo, afterCrash: true);
        Array.ForEach(Bosses[slainBefore..], Slay);
        ada.Wait(60);
        bo.ReturnToTown().GatherForRaid();
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI, Player.FramesToAScene, what: "Bo in the raid");
        AssertWonAlike();
    }

    [Fact]
    public void Reconnecting_just_as_a_boss_dies_still_earns_its_reward()
    {
        Begin("Ada", "Bo");
        foreach (int boss in Bosses)
        {
            bo.WaitFor(() => Boss(bo, boss) != null, 1800, Player.FightFrame);
            scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
            bo.WaitFor(() => !bo.IsOnline(GROUP_TYPE.GAME_ROOM));
            bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM));
            Slay(boss);
        }

        AssertWonAlike();
    }

    [Fact]
    public void The_next_boss_appears_for_a_player_who_returns_after_the_ally_has_left()
    {
        Begin("Ada", "Bo");
        bo.Client.SetPaused(true);
        Slay(Bosses[0]);
        ada.WaitFor(() => ada.Stage.a_eCurrRealTimeRaidReward == KQ_BuffID.RealTimeRaid1);
        ada.GoTo(KQ_Constant.m_strSceneTown);
        bo.Client.SetPaused(false);

        bo.WaitFor(() => Boss(bo, Bosses[1]) != null, 1200, Player.FightFrame);
    }

    [Fact]
    public void The_contribution_panel_includes_an_allys_damage_dealt_during_a_disconnect()
    {
        Begin("Ada", "Bo");
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        Slay(Bosses[0]);
        bo.WaitFor(() => bo.Stage.a_vDicCHARs.Count == 2 && bo.IsOnline(GROUP_TYPE.GAME_ROOM));
        bo.Wait(1);
        Assert.Equal(ada.Stage.a_vGamePanel!.a_fRaidContribution[0], bo.Stage.a_vGamePanel!.a_fRaidContribution[1]);
    }

    [Fact]
    public void A_player_with_a_dead_hero_sees_the_victory_and_is_not_sent_to_town()
    {
        Begin("Ada", "Bo");
        Array.ForEach(Bosses[..3], Slay);
        bo.Strike(bo.Stage.a_vMainChar!, 1_000_000);
        bo.WaitForText("Revive within");
        Slay(Bosses[3]);

        bo.WaitFor(() => bo.Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect, 2400, Player.FightFrame);
        bo.Wait(1);
        Assert.Single(bo.Stage.a_vPopupUIs!.FindAll<KQ_ResultCtrl>());
        bo.Wait(20);
        Assert.IsType<KQ_PlayUI>(KQ_UIBase.a_vCurrentUI);
        bo.LeaveStage().AssertInSync();
    }

    [Fact]
    public void A_player_without_revivals_left_is_told_so_and_returns_to_town()
    {
        Begin("Ada", "Bo");
        bo.Stage.a_iRevivalLimitCount = 0;
        bo.Strike(bo.Stage.a_vMainChar!, 1_000_000);
        bo.WaitForBox("text_key_ui_revival_limit_warning");
        bo.Picture("last_fall", 0.5f);
        bo.WaitForText("You can't revive");
        bo.RunTo(KQ_Constant.m_strSceneTown);

        // The player can wait for another raid while the first raid continues.
        bo.SettleInTown().GatherForRaid().Wait(1);
        Assert.True(bo.CanTap("startRaid"));
    }

    [Fact]
    public void An_allys_health_bar_survives_a_reconnect_while_this_client_is_frozen()
    {
        Begin("Ada", "Bo", "Cy");
        Assert.True(GaugeOfAlly());
        bo.Companions.Remove(ada);
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        bo.Wait(0.2f);
        bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM));
        bo.Wait(0.5f);
        ada.Wait(1);
        Assert.True(GaugeOfAlly());

        bool GaugeOfAlly() => ada.Ask(() => ada.Stage.a_vGamePanel!.m_vBotHP![0]!.Owner.Active);
    }

    [Fact]
    public void A_boss_killed_earlier_does_not_reappear_after_a_reconnect()
    {
        Begin("Ada", "Bo");
        Slay(Bosses[0]);
        ada.GoTo(KQ_Constant.m_strSceneTown);
        bo.WaitFor(() => Boss(bo, Bosses[1]) != null, 1200, Player.FightFrame);
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        bo.Wait(0.2f);
        bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM) && bo.Stage.a_bOBJReady);
        Assert.False(bo.Ask(() => bo.Stage.FindUnit<KQ_UnitBase>(Bosses[0]).Exists()));
    }

    [Fact]
    public void Auto_play_walks_to_the_boss_from_the_far_end_of_the_hall()
    {
        Begin("Ada", "Bo");
        bo.GoTo(KQ_Constant.m_strSceneTown);
        ada.WaitFor(() => Boss(ada, Bosses[0]) != null, 1200, Player.FightFrame);
        var (hero, boss) = (ada.Stage.a_vMainChar!, Boss(ada, Bosses[0])!);
        hero.ResetPOS(new(0, 0, -13));
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        ada.WaitFor(
            () =>
            {
                // Keep the boss in place, so that it does not walk towards the hero.
                boss.ResetPOS(new(0, 0, 8));
                return hero.Owner.Position.Z > 0;
            },
            400,
            Player.FightFrame
        );
    }

    private static KQ_UnitBase? Boss(Player viewer, int id) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(id).OrNull() is { } boss && !boss.IsDie() ? boss : null;

    [Fact]
    public void A_skill_change_with_a_lost_reply_is_in_sync_before_a_raid_begins()
    {
        ada = scenario.StartInTown("Ada", 45);
        var skill = ada.Ask(() =>
            ada.Account.GetCharacterDB()!.a_vSkillSLOTs.First(one => one?.GetSkillGROUP() == KQ_SkillGroup.Stun)!
        );
        scenario.Faults.Fail(KQ_API.kq_skill_equip, Fault.Lost, 2);
        ada.Account.Start(ada.Account.DoAPI_SKILL_EQUIP(skill, false));
        ada.WaitForBox("text_key_error_connect_instability").Back();

        ada.GatherForRaid().Idle().AssertInSync();
    }

    [Fact]
    public void A_sleeping_host_stays_the_raid_host_and_sleeping_members_join_after_the_start()
    {
        ada = scenario.StartInTown("Ada", 45).GatherForRaid();
        ada.Client.SetPaused(true);
        bo = scenario.StartInTown("Bo", 45, slot: 1).GatherForRaid();
        ada.Client.SetPaused(false);
        ada.WaitFor(() => ((KQ_RealTimeRaidUI)KQ_UIBase.a_vCurrentUI!).a_vDicCHARs.Count == 2, Player.FramesToAScene);
        ada.Wait(1);
        Assert.Equal((true, false), (ada.CanTap("startRaid"), bo.CanTap("startRaid")));

        bo.Client.SetPaused(true);
        ada.Wait(1);
        ada.WaitAndTap("startRaid");
        ada.Agree("alone");
        ada.Wait(1);
        bo.Client.SetPaused(false);
        AwaitBoth();
    }

    /// <summary>The countdown between the host's confirmation and the raid lasts five seconds.</summary>
    [Theory]
    [InlineData(0.5f, 0.5f)]
    [InlineData(1.5f, 2f)]
    public void A_player_asleep_during_the_raid_countdown_still_joins_the_fight(float after, float away)
    {
        (ada, bo) = (
            scenario.StartInTown("Ada", 45).GatherForRaid(),
            scenario.StartInTown("Bo", 45, slot: 1).GatherForRaid()
        );
        ada.WaitAndTap("startRaid");
        ada.Agree("with 2 players");
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_RealTimeRaidUI hall && hall.m_vStartCounterCtrl.Owner.Active);
        bo.Wait(after);
        bo.Client.SetPaused(true);
        ada.Wait(away);
        bo.Client.SetPaused(false);
        AwaitBoth();
    }

    [Fact]
    public void The_pause_button_appears_and_Escape_works_as_soon_as_the_raid_starts()
    {
        ada = scenario.StartInTown("Ada", 45).GatherForRaid();
        ada.WaitAndTap("startRaid");
        ada.Agree("alone");
        ada.WaitFor(() => ada.Find("popup_realtimeraid_ready") != null, Player.FramesToAScene);
        ada.Picture("counted_in", afterSeconds: 0.5f);
        Assert.Null(ada.Find("in_game_panel/pause"));
        ada.WaitFor(() => ada.Find("in_game_panel/pause") != null);
        ada.Wait(0.5f);
        ada.Press(Key.Escape);
        ada.WaitFor(() => ada.CanTap("resume"));
    }

    private string GainsOf(Player raider)
    {
        long account = raider.Account.a_lSerialNO;
        return scenario.InService(service =>
            $"{Buffs.GetActiveSince(Hero.FindCurrent(service, account)!, service.Now).Count} buffs, "
            + $"{new Ledger(service, account, "").AmountOf(KQ_ResourceType.gold)} gold, "
            + $"{Hero.FindCurrent(service, account)!.Experience}"
        );
    }

    private void AssertWonAlike()
    {
        Player[] raiders = [ada, bo];
        foreach (var raider in raiders)
        {
            raider.WaitFor(
                () => raider.Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect,
                3000,
                Player.FightFrame
            );
        }
        bo.Wait(1);
        Assert.Equal(
            ada.Stage.a_vGamePanel!.a_fRaidContribution[..2].Reverse(),
            bo.Stage.a_vGamePanel!.a_fRaidContribution[..2]
        );
        bo.Picture("won_raid");
        Assert.Equal("Answer", bo.Widget("result_window/exit").Find<Keycap>()?.Sign);
        foreach (var raider in raiders)
        {
            raider.LeaveStage();
            raider.AssertInSync();
        }

        Assert.Equal(GainsOf(ada), GainsOf(bo));
    }

    private void AwaitBoth() =>
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true, a_vDicCHARs.Count: 2 },
            Player.FramesToAScene,
            what: "Bo beside Ada in the raid"
        );

    private void Begin(params string[] names)
    {
        Player[] party = [.. names.Select((name, slot) => scenario.StartInTown(name, 45, (byte)slot).GatherForRaid())];
        (ada, bo) = (party[0], party[1]);
        if (party.Length < 3)
        {
            ada.WaitAndTap("startRaid");
            ada.Agree("with 2 players");
        }

        foreach (var member in party)
        {
            member.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage
                    && stage.a_vDicCHARs.Count == party.Length
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                Player.FramesToAScene
            );
            member.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        }
    }

    private void Slay(int boss)
    {
        ada.WaitFor(() => Boss(ada, boss) != null, 1200, Player.FightFrame);
        ada.Strike(Boss(ada, boss)!, Boss(ada, boss)!.a_iHP);
        ada.WaitFor(() => Boss(ada, boss) == null);
    }

    private static void Wound(Player raider, int boss)
    {
        raider.WaitFor(() => Boss(raider, boss) != null, 1200, Player.FightFrame);
        raider.Strike(Boss(raider, boss)!, Boss(raider, boss)!.a_iHP / 3);
        raider.Wait(0.5f);
    }
}
