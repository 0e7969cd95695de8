using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Players who close the game in a fight, or whose computer falls asleep, keep what they have earned. The tests of each
/// mode check how much that is.
/// </summary>
public sealed class ClosedGameScenarios : StageEnd
{
    /// <summary>
    /// Two players earn the same until this moment. One closes the game, and the other leaves the stage.
    /// </summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Death)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Adventure, Moment.ResultWindow)]
    [InlineData(Daily, Moment.Pause)]
    [InlineData(Daily, Moment.Victory)]
    [InlineData(Tower, Moment.Death)]
    [InlineData(Tower, Moment.Victory)]
    [InlineData(Raid, Moment.Victory)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Death)]
    [InlineData(Battlefield, Moment.Pause)]
    [InlineData(LiveRaid, Moment.Fight)]
    public void Closing_the_game_in_a_stage_keeps_the_same_rewards_as_leaving_the_stage(int stage, Moment moment) =>
        AssertInterruptedPlayerKeepsRewards(stage, moment, player => scenario.Quit(player));

    /// <summary>
    /// Two players earn the same until this moment. One closes the game, and the other leaves the stage.
    /// </summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Battlefield, Moment.Fight)]
    [InlineData(LiveRaid, Moment.Death)]
    public void Closing_the_game_while_the_computer_falls_asleep_keeps_the_same_rewards_as_leaving_the_stage(
        int stage,
        Moment moment
    ) => AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            player.FallAsleep();
            player.Wait(1);
            scenario.Quit(player);
        });

    /// <summary>Two players earn the same until this moment. The computer of one of them falls asleep.</summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Tower, Moment.Victory)]
    [InlineData(Trial, Moment.Fight)]
    public void A_run_interrupted_by_computer_sleep_is_rewarded_once(int stage, Moment moment) =>
        AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            // The computer falls asleep twice, each time for more than a minute.
            for (int sleep = 1; sleep <= 2; sleep++)
            {
                player.FallAsleep();
                player.Wait(70);
                player.WakeUp();
                player.Wait(5);
            }

            // Other stages are paused when the computer wakes up. A trial is not, because it has gone on meanwhile.
            if (stage == Trial)
                player.PauseStage();
            player.WaitFor(() => player.HasResultWindow);
            player.LeaveStage();
        });

    /// <summary>
    /// Two players earn the same until this moment. One signs in elsewhere, and the other leaves the stage.
    /// </summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Tower, Moment.ResultWindow)]
    [InlineData(Trial, Moment.Fight)]
    public void Signing_in_on_another_computer_during_a_stage_keeps_the_same_rewards_as_leaving_it(
        int stage,
        Moment moment
    ) => AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            var otherComputer = SignInOnAnotherComputer("Bo");
            player.WaitForBox("text_key_change_device_caution");
            otherComputer.AssertInSync();
        });

    /// <summary>
    /// Two players earn the same until this moment. One signs in elsewhere, and the other leaves the stage.
    /// </summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Death)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Daily, Moment.Pause)]
    [InlineData(Tower, Moment.ResultWindow)]
    [InlineData(Raid, Moment.Victory)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Death)]
    [InlineData(Battlefield, Moment.Fight)]
    public void Signing_in_on_another_computer_while_the_first_sleeps_keeps_the_same_rewards_as_leaving_the_stage(
        int stage,
        Moment moment
    ) => AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            player.FallAsleep();
            var otherComputer = SignInOnAnotherComputer("Bo");

            // The first computer wakes up, and learns that the account is used elsewhere.
            player.WakeUp();
            player.WaitForBox("text_key_change_device_caution");
            otherComputer.AssertInSync();
        });

    /// <summary>The service is down when the player wins, and works again when the game closes.</summary>
    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_that_could_not_be_saved_is_saved_when_the_game_closes(int stage) =>
        AssertUnsavedVictoryIsSavedOnQuit(stage, beforeQuitting: _ => { });

    /// <summary>The service is down when the player wins, and works again when the game closes.</summary>
    [Theory]
    [InlineData(Adventure)]
    [InlineData(Daily)]
    public void A_victory_is_saved_if_the_player_quits_instead_of_answering_the_question_whether_to_retry(int stage) =>
        AssertUnsavedVictoryIsSavedOnQuit(stage, beforeQuitting: player =>
        {
            player.Tap("lobby");
            player.WaitForBox("text_key_error_connect");
        });

    [Fact]
    public void A_host_and_a_mercenary_keep_their_points_if_both_close_the_game()
    {
        const int CommandPoints = 3;
        const int MercenaryPoints = 5;
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada enters a trial, and invites Bo to fight for her there.
        host.HireInto(Trial, mercenary, "Bo");
        host.Tap("invitePlayers");
        mercenary.WaitFor(() => mercenary.HeroInStage.a_vMercenaryHost.Exists());

        // The boss appears after a minute. The mercenary hits it once, which brings points to both.
        const int Boss = 10301;
        scenario.Advance(TimeSpan.FromMinutes(1));
        mercenary.WaitFor(() => mercenary.Stage.FindUnit<KQ_UnitBase>(Boss).Exists(), frames: 2000);
        mercenary.Strike(mercenary.Stage.FindUnit<KQ_UnitBase>(Boss)!, damage: 1);
        host.WaitForText($"Command points {CommandPoints}");

        host = scenario.Restart(host).ReturnToTown();
        mercenary = scenario.Restart(mercenary).ReturnToTown();

        // The service has saved the points of the host, and those that the mercenary has earned this week.
        Assert.Equal(CommandPoints, host.MercenaryData.a_iCommandPoint);
        Assert.Equal(MercenaryPoints, mercenary.MercenaryData.a_iWeekMercenaryPoint);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_won_territory_battle_is_rewarded_even_if_the_game_closes_or_crashes_at_once(bool crashes)
    {
        var player = scenario.StartInTown("Ada", level: 85, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol")
        );
        player.OpenWarTab();
        int oldItemCount = player.HeroRecord.a_vITEMs.Count;

        // Let the game choose guild members for the battle by their rating, and win it.
        player.Tap("ready");
        player.Idle().Tap("byRating");
        player.Idle().Tap("startBattle");
        player.RunTo("stage_keep_1").Fight().Wait(2.5f);

        player = scenario.Restart(player, afterCrash: crashes).ReturnToTown();

        // Two keys for further battles are left, and the battle has brought five items.
        Assert.Equal(2, player.AmountOf(Territory_key));
        Assert.Equal(oldItemCount + 5, player.HeroRecord.a_vITEMs.Count);
    }

    [Fact]
    public void Closing_the_game_in_an_arena_match_counts_as_a_defeat()
    {
        var player = StartArenaMatch("Ada");

        scenario.Quit(player);

        AssertArenaResult("Ada", wins: 0, losses: 1);
    }

    [Fact]
    public void Closing_the_game_after_the_last_hit_of_an_arena_match_keeps_the_victory()
    {
        var player = StartArenaMatch("Ada");
        WinArenaMatch(player);

        scenario.Quit(player);

        AssertArenaResult("Ada", wins: 1, losses: 0);
    }

    [Fact]
    public void Signing_in_on_another_computer_during_an_arena_match_counts_as_a_defeat()
    {
        var player = StartArenaMatch("Ada");

        player.FallAsleep();
        SignInOnAnotherComputer("Ada").AssertInSync();

        AssertArenaResult("Ada", wins: 0, losses: 1);
    }

    [Fact]
    public void Signing_in_on_another_computer_after_the_last_hit_of_an_arena_match_keeps_the_victory()
    {
        var player = StartArenaMatch("Ada");
        WinArenaMatch(player);

        player.FallAsleep();
        SignInOnAnotherComputer("Ada").AssertInSync();

        AssertArenaResult("Ada", wins: 1, losses: 0);
    }

    private void AssertUnsavedVictoryIsSavedOnQuit(int stage, Action<Player> beforeQuitting)
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        PlayAndLeave(ada, Moment.ResultWindow);
        string beforeTheFight = DescribeAccount("Bo");

        // The service is down for some seconds, as after a crash.
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 6);
        PlayUntil(Moment.ResultWindow, bo).Wait(1);
        beforeQuitting(bo);
        Assert.Equal(beforeTheFight, DescribeAccount("Bo"));

        scenario.Quit(bo);

        Assert.Equal(DescribeAccount("Ada"), DescribeAccount("Bo"));
    }

    private Player StartArenaMatch(string nickname)
    {
        var player = scenario.StartInTown(nickname, level: 30).OpenArena();
        player.Tap("arenaStart");
        return player.WaitForDuel();
    }

    /// <summary>Ends the match with a victory. The game has had no time yet to show the result window.</summary>
    private static void WinArenaMatch(Player player)
    {
        player.Stage.EndDuel(true, player.Stage);
        player.Wait(0.2f);
        Assert.False(player.HasResultWindow);
    }

    private void AssertArenaResult(string nickname, int wins, int losses)
    {
        string result = scenario.InService(service =>
        {
            long account = Account.FindByNickname(service.Db, nickname)!.Serial;
            return service.Db.QueryScalar<string>(
                $"SELECT wins || ' wins, ' || losses || ' losses' FROM arena_standing WHERE account = {account}"
            )!;
        });
        Assert.Equal($"{wins} wins, {losses} losses", result);
    }

    /// <summary>
    /// Signs in to the account from a new installation of the game, which takes the account over from the first one.
    /// </summary>
    private Player SignInOnAnotherComputer(string nickname)
    {
        var player = scenario.Start("other");
        player.TapButton("text_key_ui_continue");
        player.WaitAndTap(nickname);
        return player.SignIn();
    }
}
