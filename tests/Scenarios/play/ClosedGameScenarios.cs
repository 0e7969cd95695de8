using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Players who close the game in a fight, or whose computer falls asleep, keep what they have earned. In most tests,
/// Ada and Bo earn the same in a stage until the given moment. Then Ada leaves it normally, and Bo does not. The tests
/// of each mode check how much players earn.
/// </summary>
public sealed class ClosedGameScenarios : StageEnd
{
    /// <summary>What the service had saved of Bo's account before the stage.</summary>
    private string boBeforeStage = "";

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
    public void Closing_the_game_in_a_stage_keeps_the_same_rewards_as_leaving_the_stage(int stage, Moment moment)
    {
        var bo = PlayUntilAdaLeaves(stage, moment);

        scenario.QuitGame(bo);

        AssertBoHasSameRewardsAsAda();
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Battlefield, Moment.Fight)]
    [InlineData(LiveRaid, Moment.Death)]
    public void Closing_the_game_while_the_computer_falls_asleep_keeps_the_same_rewards_as_leaving_the_stage(
        int stage,
        Moment moment
    )
    {
        var bo = PlayUntilAdaLeaves(stage, moment);

        // The time in the game now stands still. Before the game closes, it must go on until the rewards are saved.
        bo.SuspendComputer();
        bo.Wait(1);
        scenario.QuitGame(bo);

        AssertBoHasSameRewardsAsAda();
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Tower, Moment.Victory)]
    public void Computer_sleep_in_a_stage_changes_no_rewards(int stage, Moment moment)
    {
        var bo = PlayUntilAdaLeaves(stage, moment);

        // The second sleep must not save the same rewards again.
        SleepTwice(bo);

        // This window shows the victory or, if the fight was not over, a pause. Bo can leave through both.
        bo.WaitFor(() => bo.HasResultWindow);
        bo.LeaveStage();
        AssertBoHasSameRewardsAsAda();
    }

    /// <summary>A trial is a shared fight, so it goes on meanwhile.</summary>
    [Fact]
    public void Computer_sleep_in_a_trial_changes_no_rewards()
    {
        var bo = PlayUntilAdaLeaves(Trial, Moment.Fight);

        // The game saves the rewards of a trial every minute, and must not save the same ones again after a sleep.
        SleepTwice(bo);

        bo.PauseStage();
        bo.LeaveStage();
        AssertBoHasSameRewardsAsAda();
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Victory)]
    [InlineData(Tower, Moment.ResultWindow)]
    [InlineData(Trial, Moment.Fight)]
    public void Signing_in_on_another_computer_during_a_stage_keeps_the_same_rewards_as_leaving_it(
        int stage,
        Moment moment
    )
    {
        var bo = PlayUntilAdaLeaves(stage, moment);

        var boOnOtherComputer = SignInOnAnotherComputer("Bo");

        // The first computer says that the account is now used elsewhere.
        bo.WaitForMessageBox("text_key_change_device_caution");
        boOnOtherComputer.AssertSameDataAsService();
        AssertBoHasSameRewardsAsAda();
    }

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
    )
    {
        var bo = PlayUntilAdaLeaves(stage, moment);

        bo.SuspendComputer();
        var boOnOtherComputer = SignInOnAnotherComputer("Bo");

        // The first computer wakes up, and says that the account is now used elsewhere.
        bo.ResumeComputer();
        bo.WaitForMessageBox("text_key_change_device_caution");
        boOnOtherComputer.AssertSameDataAsService();
        AssertBoHasSameRewardsAsAda();
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_that_could_not_be_saved_is_saved_when_the_game_closes(int stage)
    {
        var bo = WinWhileServiceIsDown(stage);

        // So far, the service has saved nothing.
        Assert.Equal(boBeforeStage, DescribeAccount("Bo"));

        scenario.QuitGame(bo);

        AssertBoHasSameRewardsAsAda();
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Daily)]
    public void A_victory_is_saved_if_the_player_quits_instead_of_answering_the_question_whether_to_retry(int stage)
    {
        var bo = WinWhileServiceIsDown(stage);

        // Bo wants to leave the stage, but the game asks whether to try again to save the victory.
        bo.Tap("lobby");
        bo.WaitForMessageBox("text_key_error_connect");
        Assert.Equal(boBeforeStage, DescribeAccount("Bo"));

        scenario.QuitGame(bo);

        AssertBoHasSameRewardsAsAda();
    }

    /// <summary>
    /// A player can hire another one as a mercenary for a fight. The mercenary's first hit on the boss brings points to
    /// both.
    /// </summary>
    [Fact]
    public void A_host_and_a_mercenary_keep_their_points_if_both_close_the_game()
    {
        const int PointsOfHost = 3;
        const int PointsOfMercenary = 5;
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada enters a trial, and invites Bo to fight for her there. Bo hits the boss.
        HireForTrial(host, mercenary);
        HitBoss(mercenary);
        host.WaitForText($"Command points {PointsOfHost}");

        // Both close the game in the middle of the fight, and start it again.
        host = scenario.RestartGame(host).ReturnToTown();
        mercenary = scenario.RestartGame(mercenary).ReturnToTown();

        Assert.Equal(PointsOfHost, host.MercenaryData.a_iCommandPoint);
        Assert.Equal(PointsOfMercenary, mercenary.MercenaryData.a_iWeekMercenaryPoint);
    }

    /// <summary>
    /// Guild members can fight for a territory. Each battle costs a key, and a victory brings five items.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_won_territory_battle_is_rewarded_even_if_the_game_then_closes_or_crashes(bool crashes)
    {
        const int RewardItems = 5;
        var player = scenario.StartInTown("Ada", level: 85, prepare: (hero, _) => hero.JoinGuild("Dawn Patrol"));
        player.OpenWarTab();
        long oldKeyCount = player.AmountOf(Territory_key);
        int oldItemCount = player.HeroRecord.a_vITEMs.Count;

        // Let the game choose guild members for the battle by their rating, and win it.
        player.Tap("ready");
        player.WaitUntilIdle().Tap("byRating");
        player.WaitUntilIdle().Tap("startBattle");
        player.WaitForScene("stage_keep_1").Fight();

        // The player sees the result for a moment. Then the game ends, and the player starts it again.
        player.Wait(2.5f);
        player = scenario.RestartGame(player, afterCrash: crashes).ReturnToTown();

        Assert.Equal(oldKeyCount - 1, player.AmountOf(Territory_key));
        Assert.Equal(oldItemCount + RewardItems, player.HeroRecord.a_vITEMs.Count);
    }

    [Fact]
    public void Closing_the_game_in_an_arena_match_counts_as_a_defeat()
    {
        var player = StartArenaMatch("Ada");

        scenario.QuitGame(player);

        AssertArenaResult("Ada", wins: 0, losses: 1);
    }

    [Fact]
    public void Closing_the_game_after_the_last_hit_of_an_arena_match_keeps_the_victory()
    {
        var player = StartArenaMatch("Ada");
        WinArenaMatch(player);

        scenario.QuitGame(player);

        AssertArenaResult("Ada", wins: 1, losses: 0);
    }

    [Fact]
    public void Signing_in_on_another_computer_during_an_arena_match_counts_as_a_defeat()
    {
        var player = StartArenaMatch("Ada");

        // The first computer falls asleep, so it can't end the match.
        player.SuspendComputer();
        SignInOnAnotherComputer("Ada").AssertSameDataAsService();

        AssertArenaResult("Ada", wins: 0, losses: 1);
    }

    [Fact]
    public void Signing_in_on_another_computer_after_the_last_hit_of_an_arena_match_keeps_the_victory()
    {
        var player = StartArenaMatch("Ada");
        WinArenaMatch(player);

        // The first computer falls asleep before it has shown the result.
        player.SuspendComputer();
        SignInOnAnotherComputer("Ada").AssertSameDataAsService();

        AssertArenaResult("Ada", wins: 1, losses: 0);
    }

    /// <summary>
    /// Lets Ada and Bo earn the same in a stage until this moment, and lets Ada leave it normally. Returns Bo, who is
    /// still in the stage.
    /// </summary>
    private Player PlayUntilAdaLeaves(int stage, Moment moment)
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        boBeforeStage = DescribeAccount("Bo");
        PlayAndLeave(ada, moment);
        return PlayUntil(moment, bo);
    }

    /// <summary>
    /// Lets Ada win the stage and leave it normally. Then lets Bo win it while the service is down for some seconds, as
    /// after a crash. Returns Bo, who is still in the stage.
    /// </summary>
    private Player WinWhileServiceIsDown(int stage)
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        PlayAndLeave(ada, Moment.ResultWindow);
        boBeforeStage = DescribeAccount("Bo");

        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 6);
        PlayUntil(Moment.ResultWindow, bo).Wait(1);
        return bo;
    }

    /// <summary>
    /// Checks that the service has saved the same for both players: resources, experience, items and stage results.
    /// </summary>
    private void AssertBoHasSameRewardsAsAda()
    {
        Assert.Equal(DescribeAccount("Ada"), DescribeAccount("Bo"));
        Assert.NotEqual(boBeforeStage, DescribeAccount("Bo"));
    }

    /// <summary>Lets the player's computer fall asleep twice, each time for more than a minute.</summary>
    private static void SleepTwice(Player player)
    {
        for (int sleep = 1; sleep <= 2; sleep++)
        {
            player.SuspendComputer();
            player.Wait(70);
            player.ResumeComputer();
            player.Wait(5);
        }
    }

    private static void HireForTrial(Player host, Player mercenary)
    {
        host.EnterAndHire(Trial, mercenary, "Bo");
        host.Tap("invitePlayers");
        mercenary.WaitFor(() => mercenary.HeroInStage.a_vMercenaryHost.Exists());
    }

    /// <summary>Waits for the boss of the trial, which appears after a minute, and hits it once.</summary>
    private void HitBoss(Player player)
    {
        const int Boss = 10301;
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        player.WaitFor(() => player.Stage.FindUnit<KQ_UnitBase>(Boss).Exists(), frames: 2000);
        player.ReportHit(player.Stage.FindUnit<KQ_UnitBase>(Boss)!, damage: 1);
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
        player.Stage.EndDuel(bWin: true, player.Stage);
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
        var player = scenario.StartGame("other");
        player.TapButton("text_key_ui_continue");
        player.WaitAndTap(nickname);
        return player.SignIn();
    }
}
