using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class LiveMatchScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly Player aldric;
    private readonly Player brenna;

    public LiveMatchScenarios()
    {
        (aldric, brenna) = (scenario.StartInTown("Aldric", 40), scenario.StartInTown("Brenna", 25, slot: 1));
        brenna.WaitFor(() => brenna.Town.a_vDicCHARs.Count == 2);
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Two_players_who_search_at_the_same_time_fight_live_and_can_have_a_rematch()
    {
        // A bot that is left over from an earlier raid must not become the opponent.
        aldric
            .Ask(() => KQ_ResMGR.a_inst)
            .AddBOT(null, null, null, null, 0, 0, KQ_ClassType.saber, "Old", default, default, 0, 0, "", -1);
        Meet();
        aldric.WaitFor(() => aldric.Find("popup_arena_ready/number") != null, Player.FramesToAScene, Player.FightFrame);
        aldric.Picture("ready");
        Assert.All([aldric, brenna], one =>
            Assert.True(one.ReachTheRing() is { SeesBothFighters: true, StandsBeforeOpponent: true })
        );
        Assert.Equal("Brenna", aldric.ReachTheRing().Opponent.a_strNickName);
        Assert.True(aldric.Shows("Live"));
        brenna.ReachTheRing().Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        aldric.Fight(() => aldric.Opponent.a_iHP < aldric.Opponent.a_iMaxHP).Picture("live");
        brenna.Picture("live_across");
        Assert.All([aldric, brenna], one =>
            Assert.Equal(("gauge_hp", "gauge_enemy"), one.Ask(() => Bars(one.Stage.a_vGamePanel!)))
        );
        aldric.Fight().AwaitVerdict().WaitForText("Victory");
        brenna.AwaitVerdict().WaitForText("Defeat");
        brenna.Picture("live_defeat", 1.5f);
        float clock = brenna.Stage.a_vGamePanel!.a_fTimer;
        brenna.Wait(2);
        Assert.Equal(clock, brenna.Stage.a_vGamePanel.a_fTimer);

        brenna.Tap("fightAgain");
        aldric.Tap("fightAgain");
        brenna.ReachTheRing();
        aldric.ReachTheRing().GiveUp();
        aldric.AwaitVerdict().WaitForText("Defeat");
        brenna.AwaitVerdict().WaitForText("Victory");
        Assert.All([aldric, brenna], player => Assert.Equal((30, 1, 1), StandingOf(player)));
        aldric.Tap("done");
        Assert.Equal(0, aldric.SettleInTown().Room.a_iMapID);

        static (string?, string?) Bars(KQ_GamePanelCtrl panel) =>
            (
                panel.m_vCharHP!.m_vGaugeUI![0]!.SpriteName,
                panel.m_vRealTimeGaugeCtrl!.m_vBar!.m_vGaugeUI![0]!.SpriteName
            );
    }

    [Fact]
    public void A_live_match_waits_for_both_players_and_both_clients_apply_the_same_fury()
    {
        // Aldric's payment has to wait until another call has finished.
        Meet(meanwhile: () =>
            aldric.WaitFor(() => !aldric.Account.m_bAPIProcess && (aldric.Account.m_bAPIProcess = true))
        );
        brenna.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        var (eager, record) = (brenna.Stage.a_vMainChar!, brenna.Account.GetCharacterDB()!);
        var place = eager.Owner.Position;
        record.a_eAutoType = KQ_AutoPlayType.use_active;
        brenna.Step(150, 0.1f);
        aldric.Account.m_bAPIProcess = false;
        brenna.WaitFor(
            () => brenna.Find("popup_arena_ready/number")?.Get<Label>()!.Text == "0",
            Player.FramesToAScene,
            Player.FightFrame
        );
        Assert.InRange(Vector3.Distance(place, eager.Owner.Position), 0, 0.1f);

        record.a_eAutoType = KQ_AutoPlayType.none;
        aldric.ReachTheRing();
        List<(float, float)> rates = [];
        foreach (int seconds in (int[])[40, 8, 37, 8])
        {
            aldric.Step(seconds * 10, 0.1f);
            rates.Add((aldric.Stage.a_fDR, brenna.Stage.a_fDR));
        }

        Assert.Equal([(0.14f, 0.14f), (1, 1), (1, 1), (3, 3)], rates);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Closing_the_game_or_losing_the_connection_lets_the_opponent_win(bool closes)
    {
        Meet();
        aldric.ReachTheRing();
        long loser = brenna.Account.a_lSerialNO;
        if (closes)
        {
            scenario.Quit(brenna.ReachTheRing());
        }
        else
        {
            scenario.Service.RoomServer.Disconnect(brenna.ReachTheRing().Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
            brenna.WaitForText("counts as a defeat", Player.FramesToAScene);
        }

        aldric.AwaitVerdict().WaitForText("Victory");
        Assert.Equal([(20, 1, 0), (10, 0, 1)], [StandingOf(aldric), StandingOf(loser)]);
    }

    [Fact]
    public void A_player_who_cannot_pay_stays_in_town_and_the_waiting_opponent_wins()
    {
        var (absent, present) = (aldric, brenna);
        long account = absent.Account.a_lSerialNO;
        Meet(meanwhile: () =>
            scenario.InService(service => new Ledger(service, account, "test").Charge(KQ_ResourceType.arena_key, 5))
        );
        absent.Answer("text_key_ui_warning_need_key", "text_key_ui_ok");
        absent.WaitFor(() => absent.CanTap("arenaStart") && absent.Room is { a_iMapID: 0, a_bReady: true });
        present.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        present.Picture("waiting");
        scenario.Advance(TimeSpan.FromSeconds(30));
        present.AwaitVerdict().WaitForText("Victory");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_search_continues_if_the_opponent_disappears_and_only_one_match_is_paid_for(bool losesHisRoom)
    {
        long keys = brenna.Account.GetResources(KQ_ResourceType.arena_key);
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        Meet();
        brenna.WaitFor(() => brenna.Account.GetCharacterDB()!.a_iArenaSerialNo > 0);
        if (losesHisRoom)
            scenario.Service.RoomServer.Disconnect(brenna.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        else
            aldric.Tap("cancelMatch");

        brenna.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_waiting) == 1, 1000);
        scenario.Faults.Delay = TimeSpan.Zero;
        brenna.WaitForText("Looking for an opponent");
        brenna.ReachTheRing();
        Assert.Equal("Aldric", brenna.Opponent.a_strNickName);
        Assert.True(brenna.Hides("text_key_ui_arena_matching_live"));
        Assert.Equal(keys - 1, brenna.Account.GetResources(KQ_ResourceType.arena_key));
        brenna.EndMatch(won: true).WaitForText("Victory");
        brenna.AssertInSync();
    }

    [Fact]
    public void A_live_duel_continues_during_a_pause_and_does_not_affect_the_ranking()
    {
        long target = brenna.Account.a_lSerialNO;
        aldric.Town.a_vTopMenu!.SendCS_RTDuel_Invite(target);
        brenna.WaitForText("Aldric challenges you");
        brenna.Picture("challenge");
        brenna.Tap("Accept");
        brenna.ReachTheRing().Back();
        brenna.WaitFor(() => brenna.CanTap("goOn"));
        brenna.Picture("duel_paused");
        aldric.ReachTheRing().Fight().AwaitVerdict().WaitForText("Victory");
        aldric.Picture("duel_won", 2.5f);
        Assert.Equal("Answer", aldric.Widget("done").Find<Keycap>()?.Sign);
        brenna.AwaitVerdict().WaitForText("Defeat");
        foreach (var player in new[] { aldric, brenna })
        {
            player.Tap("done");
            Assert.Equal((0, 0, 0), StandingOf(player.SettleInTown()));
        }
    }

    [Fact]
    public void Losing_the_connection_in_a_live_duel_shows_that_it_counts_as_a_defeat()
    {
        long target = brenna.Account.a_lSerialNO;
        aldric.Town.a_vTopMenu!.SendCS_RTDuel_Invite(target);
        brenna.WaitForText("Aldric challenges you");
        brenna.Tap("Accept");
        aldric.ReachTheRing();
        scenario.Service.RoomServer.Disconnect(brenna.ReachTheRing().Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        aldric.AwaitVerdict().WaitForText("Victory");
        brenna.WaitForText("counts as a defeat", Player.FramesToAScene);
        brenna.Picture("duel_lost_by_connection");
        brenna.Press(Key.Enter);
        brenna.AwaitVerdict().WaitForText("Defeat");
    }

    [Fact]
    public void Declining_a_duel_does_not_withdraw_the_players_own_challenge()
    {
        var (one, other) = (aldric.Account.a_lSerialNO, brenna.Account.a_lSerialNO);
        aldric.Town.a_vTopMenu!.SendCS_RTDuel_Invite(other);
        brenna.Town.a_vTopMenu!.SendCS_RTDuel_Invite(one);
        aldric.WaitForText("Brenna challenges you");
        brenna.WaitForText("Aldric challenges you");
        brenna.Town.AcceptRTDuelInvite(DuelAnswer.Refused, one, KQ_Constant.m_iRTDuelStageID);
        aldric.WaitForText("was declined or cancelled");
        aldric.Wait(3);
        aldric.Picture("both_challenged");
        aldric.Tap("Accept");
        aldric.ReachTheRing();
        brenna.ReachTheRing();
    }

    private void Meet(Action? meanwhile = null)
    {
        aldric.OpenArena();
        brenna.OpenArena();
        aldric.Tap("arenaStart");
        aldric.WaitForText("Looking for an opponent");
        meanwhile?.Invoke();
        brenna.Tap("arenaStart");
    }

    private (int Points, int Wins, int Losses) StandingOf(Player player) => StandingOf(player.Account.a_lSerialNO);

    private (int Points, int Wins, int Losses) StandingOf(long account)
    {
        var standing = scenario.InService(service =>
            ArenaStandings.GetStanding(service.Db, Hero.FindCurrent(service, account)!)
        );
        return (standing.Points, standing.Wins, standing.Losses);
    }
}
