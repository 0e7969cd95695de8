using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests fights between two players who are both present: ranked arena matches, and duels after a challenge in town.
/// </summary>
public sealed class LiveMatchScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly Player aldric;
    private readonly Player brenna;

    public LiveMatchScenarios()
    {
        aldric = scenario.StartInTown("Aldric", level: 40);
        brenna = scenario.StartInTown("Brenna", level: 25, slot: 1);
        brenna.WaitFor(() => brenna.Town.a_vDicCHARs.Count == 2);
    }

    private Player[] BothPlayers => [aldric, brenna];

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Two_players_who_search_at_the_same_time_fight_live_and_can_have_a_rematch()
    {
        // A bot that is left over from an earlier raid must not become the opponent.
        aldric
            .Ask(() => KQ_ResMGR.a_inst)
            .AddBOT(
                vBotITEMs: null,
                vBOTSKILLs: null,
                vBOTCOSTUMEs: null,
                vANCIENT: null,
                lExp: 0,
                eGearSet: 0,
                KQ_ClassType.saber,
                strNicName: "Old",
                vPos: default,
                vRot: default,
                eRelationType: 0,
                fRange: 0,
                strGuildName: "",
                iGuildSymbolID: -1
            );
        SearchForEachOther();
        aldric.WaitFor(() => aldric.Find("popup_arena_ready/number") != null, Player.FramesToAScene, Player.FightFrame);
        aldric.Picture("ready");

        // Each player sees their own hero in front, and the opponent's health in another colour.
        Assert.All(BothPlayers, player => Assert.True(player.WaitForDuel().SeesBothFighters));
        Assert.All(BothPlayers, player => Assert.True(player.StandsBeforeOpponent));
        Assert.Equal("Brenna", aldric.Opponent.a_strNickName);
        Assert.True(aldric.Shows("Live"));
        brenna.WaitForDuel().Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        aldric.Fight(() => aldric.Opponent.a_iHP < aldric.Opponent.a_iMaxHP).Picture("live");
        brenna.Picture("live_across");
        Assert.All(BothPlayers, player => Assert.Equal("gauge_hp", player.Ask(() => OwnHealthBar(player))));
        Assert.All(BothPlayers, player => Assert.Equal("gauge_enemy", player.Ask(() => OpponentsHealthBar(player))));

        // Aldric has the higher level and wins. The clock stops.
        aldric.Fight().WaitForDuelResult().WaitForText("Victory");
        brenna.WaitForDuelResult().WaitForText("Defeat");
        brenna.Picture("live_defeat", afterSeconds: 1.5f);
        float timeAtTheEnd = brenna.Stage.a_vGamePanel!.a_fTimer;
        brenna.Wait(2);
        Assert.Equal(timeAtTheEnd, brenna.Stage.a_vGamePanel.a_fTimer);

        // Both want a rematch. This time Aldric gives up, so they are equal in the ranking.
        brenna.Tap("fightAgain");
        aldric.Tap("fightAgain");
        brenna.WaitForDuel();
        aldric.WaitForDuel().GiveUp();
        aldric.WaitForDuelResult().WaitForText("Defeat");
        brenna.WaitForDuelResult().WaitForText("Victory");

        // A victory brings 20 points, and a defeat 10.
        AssertStanding(aldric.Account.a_lSerialNO, wins: 1, losses: 1, points: 30);
        AssertStanding(brenna.Account.a_lSerialNO, wins: 1, losses: 1, points: 30);

        // Back in town, the game is connected to the room of the town.
        aldric.Tap("done");
        const int TownRoom = 0;
        Assert.Equal(TownRoom, aldric.SettleInTown().Room.a_iMapID);

        static string? OwnHealthBar(Player player) => player.Stage.a_vGamePanel!.m_vCharHP!.m_vGaugeUI![0]!.SpriteName;

        static string? OpponentsHealthBar(Player player) =>
            player.Stage.a_vGamePanel!.m_vRealTimeGaugeCtrl!.m_vBar!.m_vGaugeUI![0]!.SpriteName;
    }

    [Fact]
    public void A_live_match_waits_for_both_players_and_both_clients_apply_the_same_fury()
    {
        // Aldric's payment has to wait until another call has finished. This flag says that one is running.
        SearchForEachOther(meanwhile: () =>
            aldric.WaitFor(() => !aldric.HasRunningCall && (aldric.Account.m_bAPIProcess = true))
        );

        // Brenna is there first. Her hero must not move before Aldric arrives, even with automatic play.
        brenna.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        var waitingHero = brenna.HeroInStage;
        var startPosition = waitingHero.Owner.Position;
        brenna.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        brenna.Step(frames: 150, seconds: 0.1f);

        // The other call has finished. Aldric pays, arrives, and the countdown runs to its end.
        aldric.Account.m_bAPIProcess = false;
        brenna.WaitFor(
            () => brenna.Find("popup_arena_ready/number")?.Get<Label>()!.Text == "0",
            Player.FramesToAScene,
            Player.FightFrame
        );
        Assert.InRange(Vector3.Distance(startPosition, waitingHero.Owner.Position), 0, 0.1f);

        // Without a winner, fury changes the damage as time passes, for both in the same way. At first, the damage is
        // low. Then it is normal, and in the end three times as high.
        brenna.StopAutoPlay();
        aldric.WaitForDuel();
        AssertDamageFactor(afterSeconds: 40, expectedFactor: 0.14f);
        AssertDamageFactor(afterSeconds: 8, expectedFactor: 1);
        AssertDamageFactor(afterSeconds: 37, expectedFactor: 1);
        AssertDamageFactor(afterSeconds: 8, expectedFactor: 3);

        void AssertDamageFactor(int afterSeconds, float expectedFactor)
        {
            aldric.Step(frames: afterSeconds * 10, seconds: 0.1f);
            Assert.Equal(expectedFactor, aldric.DamageFactor);
            Assert.Equal(expectedFactor, brenna.DamageFactor);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Closing_the_game_or_losing_the_connection_lets_the_opponent_win(bool closesGame)
    {
        SearchForEachOther();
        aldric.WaitForDuel();
        brenna.WaitForDuel();
        long winner = aldric.Account.a_lSerialNO;
        long loser = brenna.Account.a_lSerialNO;

        if (closesGame)
        {
            scenario.Quit(brenna);
        }
        else
        {
            scenario.Disconnect(brenna);
            brenna.WaitForText("counts as a defeat", Player.FramesToAScene);
        }

        aldric.WaitForDuelResult().WaitForText("Victory");

        // A victory brings 20 points, and a defeat 10.
        AssertStanding(winner, wins: 1, losses: 0, points: 20);
        AssertStanding(loser, wins: 0, losses: 1, points: 10);
    }

    /// <summary>A match in the arena costs each player a key.</summary>
    [Fact]
    public void A_player_who_cannot_pay_stays_in_town_and_the_waiting_opponent_wins()
    {
        // Aldric loses all five arena keys while he searches.
        long account = aldric.Account.a_lSerialNO;
        SearchForEachOther(meanwhile: () =>
            scenario.InService(service => new Ledger(service, account, "test").Charge(KQ_ResourceType.arena_key, 5))
        );

        // The game tells Aldric that he has no key. He is still in town, whose room has the ID 0, and can search again.
        aldric.Answer("text_key_ui_warning_need_key", "text_key_ui_ok");
        aldric.WaitFor(() => aldric.CanTap("arenaStart") && aldric.Room is { a_iMapID: 0, a_bReady: true });

        // Brenna waits for him in the arena. After half a minute, she has won.
        brenna.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        brenna.Picture("waiting");
        scenario.Advance(TimeSpan.FromSeconds(30));
        brenna.WaitForDuelResult().WaitForText("Victory");
    }

    /// <summary>
    /// Either Brenna loses the connection, or Aldric cancels his search. So they never meet, and Brenna fights against
    /// a copy of Aldric.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_search_continues_if_the_opponent_disappears_and_only_one_match_is_paid_for(bool losesConnection)
    {
        long oldKeys = brenna.AmountOf(KQ_ResourceType.arena_key);

        // Messages take a second, so that Aldric can disappear after Brenna has got the number of their match.
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        SearchForEachOther();
        brenna.WaitFor(() => brenna.Account.GetCharacterDB()!.a_iArenaSerialNo > 0);
        if (losesConnection)
            scenario.Disconnect(brenna);
        else
            aldric.Tap("cancelMatch");

        // The match can't take place. So Brenna's game searches again, and finds a copy of Aldric, which is not marked
        // as a live opponent.
        brenna.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_waiting) == 1, frames: 1000);
        scenario.Faults.Delay = TimeSpan.Zero;
        brenna.WaitForText("Looking for an opponent");
        brenna.WaitForDuel();
        Assert.Equal("Aldric", brenna.Opponent.a_strNickName);
        Assert.True(brenna.Hides("text_key_ui_arena_matching_live"));

        // Only this match has cost a key.
        Assert.Equal(oldKeys - 1, brenna.AmountOf(KQ_ResourceType.arena_key));
        brenna.EndMatch(won: true).WaitForText("Victory");
        brenna.AssertInSync();
    }

    [Fact]
    public void A_live_duel_continues_during_a_pause_and_does_not_affect_the_ranking()
    {
        Challenge(aldric, brenna);
        brenna.Picture("challenge");
        brenna.Tap("Accept");

        // Brenna pauses, and Aldric goes on fighting.
        brenna.WaitForDuel().Back();
        brenna.WaitFor(() => brenna.CanTap("goOn"));
        brenna.Picture("duel_paused");
        aldric.WaitForDuel().Fight().WaitForDuelResult().WaitForText("Victory");
        aldric.Picture("duel_won", afterSeconds: 2.5f);

        // The button to close the result shows the key that presses it.
        Assert.Equal("Answer", aldric.Widget("done").Find<Keycap>()?.Sign);
        brenna.WaitForDuelResult().WaitForText("Defeat");

        // The service has not counted the duel as an arena match.
        foreach (var player in BothPlayers)
        {
            player.Tap("done");
            player.SettleInTown();
            AssertStanding(player.Account.a_lSerialNO, wins: 0, losses: 0, points: 0);
        }
    }

    [Fact]
    public void Losing_the_connection_in_a_live_duel_shows_that_it_counts_as_a_defeat()
    {
        Challenge(aldric, brenna);
        brenna.Tap("Accept");
        aldric.WaitForDuel();
        brenna.WaitForDuel();

        scenario.Disconnect(brenna);

        aldric.WaitForDuelResult().WaitForText("Victory");
        brenna.WaitForText("counts as a defeat", Player.FramesToAScene);
        brenna.Picture("duel_lost_by_connection");

        // She closes the message, and sees the result.
        brenna.Press(Key.Enter);
        brenna.WaitForDuelResult().WaitForText("Defeat");
    }

    [Fact]
    public void Declining_a_duel_does_not_withdraw_the_players_own_challenge()
    {
        long aldricsAccount = aldric.Account.a_lSerialNO;
        long brennasAccount = brenna.Account.a_lSerialNO;

        // Both challenge each other at the same time.
        aldric.Town.a_vTopMenu!.SendCS_RTDuel_Invite(brennasAccount);
        brenna.Town.a_vTopMenu!.SendCS_RTDuel_Invite(aldricsAccount);
        aldric.WaitForText("Brenna challenges you");
        brenna.WaitForText("Aldric challenges you");

        // Brenna declines Aldric's challenge.
        brenna.Town.AcceptRTDuelInvite(DuelAnswer.Refused, aldricsAccount, KQ_Constant.m_iRTDuelStageID);
        aldric.WaitForText("was declined or cancelled");
        aldric.Wait(3);
        aldric.Picture("both_challenged");

        // Brenna's own challenge is still there, and Aldric accepts it.
        aldric.Tap("Accept");
        aldric.WaitForDuel();
        brenna.WaitForDuel();
    }

    /// <summary>Lets both players search for an arena opponent, first Aldric and then Brenna.</summary>
    private void SearchForEachOther(Action? meanwhile = null)
    {
        aldric.OpenArena();
        brenna.OpenArena();
        aldric.SearchForOpponent();
        meanwhile?.Invoke();
        brenna.Tap("arenaStart");
    }

    private static void Challenge(Player challenger, Player challenged)
    {
        long account = challenged.Account.a_lSerialNO;
        challenger.Town.a_vTopMenu!.SendCS_RTDuel_Invite(account);
        challenged.WaitForText($"{challenger.Account.a_strNickName} challenges you");
    }

    /// <summary>Checks what the service has stored about a player's arena matches.</summary>
    private void AssertStanding(long account, int wins, int losses, int points)
    {
        var standing = scenario.InService(service =>
            ArenaStandings.GetStanding(service.Db, Hero.FindCurrent(service, account)!)
        );
        Assert.Equal(wins, standing.Wins);
        Assert.Equal(losses, standing.Losses);
        Assert.Equal(points, standing.Points);
    }
}
