using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Tests that closing the game window ends a stage like any other way out.</summary>
public sealed class ClosedGameScenarios : StageEnd
{
    private const int TrialBoss = 10301;

    /// <summary>The tests of each mode check the rewards themselves.</summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Fall)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Adventure, Moment.Window)]
    [InlineData(Adventure, Moment.Fight, true)]
    [InlineData(Adventure, Moment.LastBlow, true)]
    [InlineData(Daily, Moment.Pause)]
    [InlineData(Daily, Moment.LastBlow)]
    [InlineData(Tower, Moment.Fall)]
    [InlineData(Tower, Moment.LastBlow)]
    [InlineData(Raid, Moment.LastBlow)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Fall)]
    [InlineData(Trial, Moment.Fight, true)]
    [InlineData(Battlefield, Moment.Pause)]
    [InlineData(Battlefield, Moment.Fight, true)]
    [InlineData(LiveRaid, Moment.Fight)]
    [InlineData(LiveRaid, Moment.Fall, true)]
    public void Closing_the_game_during_a_stage_keeps_the_same_rewards_as_leaving_the_stage(
        int stage,
        Moment moment,
        bool asleep = false
    )
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, closer) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(closer);
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment);
        bo.Client.SetPaused(asleep);
        bo.Wait(asleep ? 1 : 0);
        scenario.Quit(bo);

        Assert.Equal(Kept(leaver), Kept(closer));
        Assert.NotEqual(before, Kept(closer));
    }

    /// <summary>The failed calls simulate a crash of the service, which restarts within seconds.</summary>
    [Theory]
    [InlineData(Adventure)]
    [InlineData(Adventure, true)]
    [InlineData(Tower)]
    [InlineData(Daily, true)]
    public void A_victory_that_could_not_be_saved_is_saved_when_the_game_closes(int stage, bool isAsked = false)
    {
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, closer) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        LeaveByTheDoor(ada, Moment.Window);

        string before = Kept(closer);
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, 6);
        Reach(bo, Moment.Window).Wait(1);
        if (isAsked)
        {
            bo.Tap("lobby");
            bo.WaitForBox("text_key_error_connect");
        }

        Assert.Equal(before, Kept(closer));
        scenario.Quit(bo);
        Assert.Equal(Kept(leaver), Kept(closer));
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Tower, Moment.LastBlow)]
    [InlineData(Trial, Moment.Fight)]
    public void A_run_interrupted_by_computer_sleep_is_rewarded_once(int stage, Moment moment)
    {
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, sleeper) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment);
        for (int i = 0; i < 2; i++)
        {
            bo.Client.SetPaused(true);
            bo.Wait(70);
            bo.Client.SetPaused(false);
            bo.Wait(5);
        }

        // The room has continued without the sleeping player, so no pause window is open yet.
        if (stage == Trial)
            Pause(bo);
        bo.WaitFor(() => bo.Stage.a_vResultUI.Exists());
        bo.LeaveStage();
        Assert.Equal(Kept(leaver), Kept(sleeper));
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Fight, true)]
    [InlineData(Adventure, Moment.Fall, true)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Adventure, Moment.LastBlow, true)]
    [InlineData(Daily, Moment.Pause, true)]
    [InlineData(Tower, Moment.Window)]
    [InlineData(Tower, Moment.Window, true)]
    [InlineData(Raid, Moment.LastBlow, true)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Fight, true)]
    [InlineData(Trial, Moment.Fall, true)]
    [InlineData(Battlefield, Moment.Fight, true)]
    public void An_account_taken_over_during_a_stage_keeps_the_same_rewards_as_leaving_it(
        int stage,
        Moment moment,
        bool asleep = false
    )
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, taken) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(taken);
        LeaveByTheDoor(ada, moment);
        Reach(bo, moment);
        bo.Client.SetPaused(asleep);

        var other = TakeOver("Bo");

        bo.Client.SetPaused(false);
        bo.WaitForBox("text_key_change_device_caution");
        Assert.Equal(Kept(leaver), Kept(taken));
        Assert.NotEqual(before, Kept(taken));
        other.AssertInSync();
    }

    [Fact]
    public void A_host_and_a_mercenary_keep_their_points_if_both_close_the_game()
    {
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.HireInto(Trial, bo, "Bo");
        ada.Tap("invitePlayers");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists());
        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => bo.Stage.FindUnit<KQ_UnitBase>(TrialBoss).Exists(), 2000);
        bo.Strike(bo.Stage.FindUnit<KQ_UnitBase>(TrialBoss)!, 1);
        ada.WaitForText("Command points 3");

        ada = scenario.Restart(ada).ReturnToTown();
        bo = scenario.Restart(bo).ReturnToTown();
        Assert.Equal((3, 5), (ada.MercenaryData.a_iCommandPoint, bo.MercenaryData.a_iWeekMercenaryPoint));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_won_territory_battle_is_rewarded_even_if_the_game_closes_or_crashes_at_once(bool crashes)
    {
        var ada = scenario.StartInTown("Ada", 85, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol")
        );
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        int items = ada.Idle().Account.GetCharacterDB()!.a_vITEMs.Count;
        ada.Tap("ready");
        ada.Idle().Tap("byRating");
        ada.Idle().Tap("startBattle");
        ada.RunTo("stage_keep_1").Fight().Wait(2.5f);

        ada = scenario.Restart(ada, afterCrash: crashes).ReturnToTown();
        Assert.Equal(
            (2, items + 5),
            (ada.Account.GetResources(Territory_key), ada.Account.GetCharacterDB()!.a_vITEMs.Count)
        );
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void An_interrupted_arena_match_counts_as_a_defeat_unless_it_was_already_won(bool won, bool takenOver)
    {
        var ada = scenario.StartInTown("Ada", 30).OpenArena();
        ada.Tap("arenaStart");
        ada.WaitForDuel();
        if (won)
            ada.Stage.EndDuel(true, ada.Stage);
        ada.Wait(0.2f);
        Assert.False(ada.Stage.a_vResultUI.Exists());

        long account = ada.Account.a_lSerialNO;
        if (takenOver)
        {
            ada.Client.SetPaused(true);
            TakeOver("Ada").AssertInSync();
        }
        else
        {
            scenario.Quit(ada);
        }

        Assert.Equal(
            won ? (1, 0) : (0, 1),
            scenario
                .InService(service =>
                    service.Db.Query($"SELECT wins, losses FROM arena_standing WHERE account = {account}", row =>
                        (row.Int("wins"), row.Int("losses"))
                    )
                )
                .Single()
        );
    }

    private Player TakeOver(string nickname)
    {
        var other = scenario.Start("other");
        other.TapButton("text_key_ui_continue");
        other.WaitAndTap(nickname);
        return other.SignIn();
    }
}
