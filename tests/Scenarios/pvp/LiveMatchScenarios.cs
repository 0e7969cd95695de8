using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests fights between two players who are both present: ranked arena matches, and duels after a challenge in town.
/// Players who search for an arena match at the same time fight each other. If nobody else is searching, the opponent
/// is a copy of an absent player. A victory in the arena brings 20 points, and a defeat 10.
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
    public void Players_who_search_at_the_same_time_meet_live_and_see_their_own_hero_in_front()
    {
        // A bot that is left over from an earlier raid must not become the opponent.
        AddOldBot(aldric);
        SearchForEachOther();
        WaitForCountdownAndMatch();

        Assert.Equal("Brenna", aldric.Opponent.a_strNickName);
        Assert.True(aldric.Shows("Live"));

        foreach (var player in BothPlayers)
        {
            Assert.True(player.SeesBothFighters);
            Assert.True(player.StandsBeforeOpponent);

            // The health of the opponent has another colour.
            Assert.Equal("gauge_hp", OwnHealthBar(player).SpriteName);
            Assert.Equal("gauge_enemy", OpponentsHealthBar(player).SpriteName);
            Assert.Equal("gauge_hp", BarOver(player.HeroInStage).SpriteName);
            Assert.Equal("gauge_enemy", BarOver(player.Opponent).SpriteName);
        }
    }

    [Fact]
    public void After_a_live_match_both_players_can_have_a_rematch_which_also_counts_for_the_ranking()
    {
        SearchForEachOther();
        LetAldricWin();

        // Both want a rematch. This time, Aldric gives up.
        brenna.Tap("fightAgain");
        aldric.Tap("fightAgain");
        brenna.WaitForDuel();
        aldric.WaitForDuel().GiveUp();
        aldric.WaitForDuelResult().WaitForText("Defeat");
        brenna.WaitForDuelResult().WaitForText("Victory");

        // Now they are equal in the ranking.
        AssertStanding(aldric.Account.a_lSerialNO, wins: 1, losses: 1, points: 20 + 10);
        AssertStanding(brenna.Account.a_lSerialNO, wins: 1, losses: 1, points: 20 + 10);

        // Without another rematch, the player returns to town.
        aldric.Tap("done");
        aldric.ArriveInTown();
        Assert.True(IsConnectedToTown(aldric));
    }

    /// <summary>Both players pay for the match and load it. This can take one of them longer.</summary>
    [Fact]
    public void A_live_match_does_not_begin_before_both_players_have_arrived()
    {
        // A game only pays when no other request is running. Pretend that there is one, so that Aldric has to wait.
        SearchForEachOther(meanwhile: () =>
        {
            aldric.WaitFor(() => !aldric.HasRunningCall);
            aldric.Account.m_bAPIProcess = true;
        });

        // So Brenna arrives first. With automatic play, her hero would attack at once if the match had begun.
        brenna.WaitForStage();
        var waitingHero = brenna.HeroInStage;
        var startPosition = waitingHero.Owner.Position;
        brenna.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        brenna.Step(frames: 150, secondsPerFrame: 0.1f);

        // Aldric's game pays, and he arrives. The countdown runs to its end.
        aldric.Account.m_bAPIProcess = false;
        brenna.WaitFor(
            () => brenna.Find("popup_arena_ready/number")?.Get<Label>()!.Text == "0",
            Player.FramesToAScene,
            Player.FightFrameSeconds
        );

        // Until now, Brenna's hero has not moved.
        Assert.InRange(Vector3.Distance(startPosition, waitingHero.Owner.Position), 0, 0.1f);
    }

    /// <summary>
    /// At first, attacks do only 14% of their damage, so that a match is not over at once. After 45 seconds, they do
    /// their normal damage, and after 90 seconds three times as much.
    /// </summary>
    [Fact]
    public void In_a_live_match_damage_is_low_at_first_then_normal_and_finally_three_times_as_high_for_both()
    {
        SearchForEachOther();
        aldric.WaitForDuel().StopAutoPlay();
        brenna.WaitForDuel().StopAutoPlay();

        // The timer also counts the time in which the players have waited for each other.
        float startOfFight = aldric.Stage.a_vGamePanel!.a_fTimer;

        // Check shortly before and after each change.
        AssertDamageFactor(afterSeconds: 40, expectedFactor: 0.14f);
        AssertDamageFactor(afterSeconds: 48, expectedFactor: 1);
        AssertDamageFactor(afterSeconds: 85, expectedFactor: 1);
        AssertDamageFactor(afterSeconds: 93, expectedFactor: 3);

        void AssertDamageFactor(int afterSeconds, float expectedFactor)
        {
            aldric.WaitFor(
                () => aldric.Stage.a_vGamePanel!.a_fTimer >= startOfFight + afterSeconds,
                frames: 1000,
                secondsPerFrame: 0.1f
            );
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
            scenario.QuitGame(brenna);
        }
        else
        {
            // Brenna is still there, so her game tells her that she has lost.
            scenario.Disconnect(brenna);
            brenna.WaitForText("counts as a defeat", Player.FramesToAScene);
        }

        aldric.WaitForDuelResult().WaitForText("Victory");

        AssertStanding(winner, wins: 1, losses: 0, points: 20);
        AssertStanding(loser, wins: 0, losses: 1, points: 10);
    }

    /// <summary>A match in the arena costs each player a key.</summary>
    [Fact]
    public void A_player_who_cannot_pay_stays_in_town_and_the_waiting_opponent_wins()
    {
        // Aldric loses all his keys while he searches, so he can't pay when an opponent is found.
        SearchForEachOther(meanwhile: () => TakeArenaKeys(aldric));

        // He is told why. The message closes by itself, and he can search again.
        aldric.WaitForMessageBox("text_key_ui_warning_need_key");
        aldric.WaitFor(() => aldric.CanTap("arenaStart") && IsConnectedToTown(aldric));

        // Brenna waits for him in the arena. After half a minute, she has won.
        brenna.WaitForStage();
        brenna.Picture("waiting");
        scenario.AdvanceClock(TimeSpan.FromSeconds(30));
        brenna.WaitForDuelResult().WaitForText("Victory");
    }

    [Fact]
    public void A_player_whose_opponent_cancels_the_search_fights_a_copy_and_pays_for_one_match()
    {
        long oldKeys = brenna.AmountOf(KQ_ResourceType.arena_key);
        FindEachOtherOverSlowConnection();

        // Aldric cancels before the match has begun. It can't take place, so Brenna's game searches again.
        aldric.Tap("cancelMatch");
        WaitForSecondSearchOfBrenna();

        // This time, nobody else is searching. Brenna only pays for this match, and not for the first one.
        AssertFightsCopyOfAldric();
        Assert.Equal(oldKeys - 1, brenna.AmountOf(KQ_ResourceType.arena_key));
        brenna.EndMatch(won: true).WaitForText("Victory");
        brenna.AssertSameDataAsService();
    }

    [Fact]
    public void A_player_disconnected_before_a_live_match_fights_a_copy_and_pays_for_one_match()
    {
        long oldKeys = brenna.AmountOf(KQ_ResourceType.arena_key);
        FindEachOtherOverSlowConnection();

        // Brenna loses the connection before the match has begun. It can't take place, so her game searches again.
        scenario.Disconnect(brenna);
        WaitForSecondSearchOfBrenna();

        AssertFightsCopyOfAldric();
        Assert.Equal(oldKeys - 1, brenna.AmountOf(KQ_ResourceType.arena_key));
        brenna.EndMatch(won: true).WaitForText("Victory");
        brenna.AssertSameDataAsService();
    }

    [Fact]
    public void A_live_duel_continues_while_one_player_pauses_and_does_not_affect_the_ranking()
    {
        Challenge(aldric, brenna);
        brenna.Picture("challenge");
        brenna.Tap("Accept");

        // Brenna pauses. Aldric goes on fighting, and wins.
        brenna.WaitForDuel().PressEscape();
        brenna.WaitFor(() => brenna.CanTap("goOn"));
        brenna.Picture("duel_paused");
        aldric.WaitForDuel().Fight().WaitForDuelResult().WaitForText("Victory");
        aldric.Picture("duel_won", afterSeconds: 2.5f);
        brenna.WaitForDuelResult().WaitForText("Defeat");

        // Enter clicks the default button.
        Assert.Equal("primary", aldric.Widget("done").Get<Button>()?.Style);

        foreach (var player in BothPlayers)
        {
            player.Tap("done");
            player.ArriveInTown();
            AssertStanding(player.Account.a_lSerialNO, wins: 0, losses: 0, points: 0);
        }
    }

    [Fact]
    public void Losing_the_connection_in_a_live_duel_is_a_defeat_but_does_not_affect_the_ranking()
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

        AssertStanding(aldric.Account.a_lSerialNO, wins: 0, losses: 0, points: 0);
        AssertStanding(brenna.Account.a_lSerialNO, wins: 0, losses: 0, points: 0);
    }

    /// <summary>Each challenge needs its own answer.</summary>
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

    /// <summary>Waits for the countdown that runs before a match, and for the match.</summary>
    private void WaitForCountdownAndMatch()
    {
        aldric.WaitFor(
            () => aldric.Find("popup_arena_ready/number") != null,
            Player.FramesToAScene,
            Player.FightFrameSeconds
        );
        aldric.Picture("ready");
        aldric.WaitForDuel();
        brenna.WaitForDuel();
        aldric.Picture("live");
        brenna.Picture("live_across");
    }

    /// <summary>
    /// Lets both heroes fight automatically. Aldric's has the higher level and wins. Then the clock of the match must
    /// stop.
    /// </summary>
    private void LetAldricWin()
    {
        aldric.WaitForDuel();
        brenna.WaitForDuel();
        brenna.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        aldric.Fight().WaitForDuelResult().WaitForText("Victory");
        brenna.WaitForDuelResult().WaitForText("Defeat");
        brenna.Picture("live_defeat", afterSeconds: 1.5f);

        float timeAtTheEnd = brenna.Stage.a_vGamePanel!.a_fTimer;
        brenna.Wait(2);
        Assert.Equal(timeAtTheEnd, brenna.Stage.a_vGamePanel.a_fTimer);
    }

    /// <summary>
    /// Lets both players search until Brenna's game knows of their match. Messages take a second, so the match has not
    /// begun yet.
    /// </summary>
    private void FindEachOtherOverSlowConnection()
    {
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        SearchForEachOther();
        brenna.WaitFor(() => brenna.Account.GetCharacterDB()!.a_iArenaSerialNo > 0);
    }

    private void WaitForSecondSearchOfBrenna()
    {
        brenna.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_1vs1arena_waiting) == 1, frames: 1000);
        scenario.Faults.Delay = TimeSpan.Zero;
        brenna.WaitForText("Looking for an opponent");
    }

    /// <summary>Waits for Brenna's match, and checks that the opponent is Aldric, but not live.</summary>
    private void AssertFightsCopyOfAldric()
    {
        brenna.WaitForDuel();
        Assert.Equal("Aldric", brenna.Opponent.a_strNickName);
        Assert.True(brenna.IsTextAbsent("text_key_ui_arena_matching_live"));
    }

    /// <summary>Takes all keys that the player could pay for arena matches.</summary>
    private void TakeArenaKeys(Player player)
    {
        const int KeysAtStart = 5;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            new Ledger(service, account, "test").Charge(KQ_ResourceType.arena_key, KeysAtStart)
        );
    }

    private static bool IsConnectedToTown(Player player)
    {
        const int TownRoom = 0;
        return player.Room is { a_iMapID: TownRoom, a_bReady: true };
    }

    /// <summary>Adds a bot to the list of the fighters that the next stage creates.</summary>
    private static void AddOldBot(Player player) =>
        player
            .InGame(() => KQ_ResMGR.a_inst)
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

    private static Sprite OwnHealthBar(Player player) => player.Stage.a_vGamePanel!.m_vCharHP!.m_vGaugeUI![0]!;

    private static Sprite BarOver(KQ_CharacterCtrl hero) => hero.a_vDynamicGaugeCtrl!.m_vLifeBar!;

    private static Sprite OpponentsHealthBar(Player player) =>
        player.Stage.a_vGamePanel!.m_vRealTimeGaugeCtrl!.m_vBar!.m_vGaugeUI![0]!;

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
