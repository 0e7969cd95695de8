using System.Globalization;
using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that the earnings of a fight are saved, even if the game or the service crashes or a reply is lost.
/// </summary>
public sealed class StoredResultScenarios : StageEnd
{
    /// <summary>Rewards that the player has seen must not be lost if the power fails.</summary>
    [Theory]
    [InlineData(Adventure, Moment.Window)]
    [InlineData(Adventure, Moment.Window, true)]
    [InlineData(Adventure, Moment.Defeat)]
    [InlineData(Daily, Moment.Window)]
    [InlineData(Tower, Moment.Window)]
    [InlineData(Tower, Moment.Defeat)]
    [InlineData(Raid, Moment.Window)]
    [InlineData(Trial, Moment.Window)]
    [InlineData(Trial, Moment.Fall)]
    [InlineData(Trial, Moment.Pause)]
    [InlineData(Battlefield, Moment.Window)]
    [InlineData(LiveRaid, Moment.Window)]
    public void Rewards_shown_in_a_result_window_survive_a_crash(int stage, Moment moment, bool repeats = false)
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, crashed) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(crashed);
        foreach (var player in (Player[])[ada, bo])
        {
            player.Ask(() => KQ_GameMGR.a_bConsecutivelyFlag = repeats);
            Reach(player, moment);
        }

        bo.Wait(moment == Moment.Defeat ? 4 : 1);
        scenario.Kill(bo);
        ada.LeaveStage();

        Assert.Equal(Kept(leaver), Kept(crashed));
        Assert.NotEqual(before, Kept(crashed));
        scenario.Start("Bo").SignIn().AssertInSync();
    }

    /// <summary>The run may still continue after these windows, so its result is only reported later.</summary>
    [Theory]
    [InlineData(Moment.Pause, "resume")]
    [InlineData(Moment.Fall, "revive")]
    [InlineData(Moment.Defeat, null)]
    public void Earnings_are_saved_when_a_pause_or_death_window_opens_and_paid_only_once(Moment moment, string? goOn)
    {
        var (ada, bo) = (Enter("Ada", Adventure), Enter("Bo", Adventure));
        var (open, straight) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        var before = Earned();
        Reach(ada, moment).Step(2);
        Assert.Equal((before.Gold + 30, before.Experience + 20), Earned());

        if (goOn != null)
        {
            ada.Tap(goOn);
            ada.WaitFor(() => !ada.Stage.a_vResultUI.Exists());
            Reach(ada, Moment.Window);
            Earn(bo);
        }

        Reach(bo, goOn == null ? moment : Moment.Window);
        ada.LeaveStage();
        bo.LeaveStage();
        Assert.Equal(Kept(straight), Kept(open));
        ada.AssertInSync();

        (long Gold, long Experience) Earned() =>
            scenario.InService(service =>
                (
                    service.Db.QueryScalar<long>(
                        $"SELECT amount FROM resource WHERE account = {open} AND type = {KQ_ResourceType.gold}"
                    ),
                    service.Db.QueryScalar<long>($"SELECT exp FROM character WHERE account = {open}")
                )
            );
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Trial)]
    public void Gold_and_experience_stay_the_same_if_the_account_reloads_during_a_pause(int stage)
    {
        var ada = Enter("Ada", stage);
        Reach(ada, Moment.Pause).Wait(1);
        var shown = Shown();
        ada.Run(ada.Account.Load(null));
        Assert.Equal(shown, Shown());
        ada.LeaveStage();
        ada.AssertInSync();

        (long Gold, long Experience) Shown() => (ada.Account.a_lGold, ada.Account.GetCharacterDB()!.a_lEXP);
    }

    [Fact]
    public void Experience_saved_with_a_lost_reply_counts_once_after_the_account_reloads()
    {
        var ada = Enter("Ada", Adventure);
        scenario.Faults.Fail(CallTable.Find("kq_stage_earned")!.Value, Fault.Lost, 9);
        Reach(ada, Moment.Pause).Wait(1);
        long shown = ada.Account.GetCharacterDB()!.a_lEXP;
        scenario.Faults.ClearFaults();
        ada.Run(ada.Account.Load(null));
        Assert.Equal(shown, ada.Account.GetCharacterDB()!.a_lEXP);
    }

    [Fact]
    public void Pausing_in_a_field_saves_the_earnings_at_once_even_while_a_drop_is_being_saved()
    {
        var ada = Enter("Ada", Trial);
        long account = ada.Account.a_lSerialNO;
        Earn(ada);
        scenario.Faults.Delay = TimeSpan.FromSeconds(0.5);
        ada.Stage.a_vMainChar!.AddDropITEM(ada.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);
        ada.Client.MakeCurrent();
        ada.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
        Assert.NotEmpty(ada.Stage.a_vGamePanel!.a_dicSavePacket);
        string before = Kept(account);
        ada.Wait(2);
        Assert.NotEqual(before.Split('\n')[0], Kept(account).Split('\n')[0]);
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(Battlefield)]
    public void Earnings_made_during_a_pause_in_a_field_are_shown_once_they_are_saved(int stage)
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var ada = Enter("Ada", stage);
        long account = ada.Account.a_lSerialNO;
        long before = Gold();
        Reach(ada, Moment.Pause).Wait(1);
        Assert.Equal((30, 30), (Gold() - before, Shown()));
        for (int i = 0; i < 3; i++)
        {
            Earn(ada);
            for (int step = 0; step < 40; step++, ada.Step())
                Assert.InRange(Shown(), 30, Gold() - before);
        }

        ada.Wait(4);
        Assert.Equal((120, 120), (Gold() - before, Shown()));

        long Gold() => scenario.InService(service => new Ledger(service, account, "").AmountOf(KQ_ResourceType.gold));

        long Shown() =>
            long.Parse(
                ada.Stage.a_vResultUI!.GetLabels(KQ_ResultCtrl.eLabelGroups.gold)!.Text,
                NumberStyles.AllowThousands
            );
    }

    [Fact]
    public void Leaving_while_a_victory_is_being_saved_shows_a_wait_popup_and_then_continues()
    {
        var ada = Enter("Ada", Adventure);
        scenario.Faults.Fail(kq_stage_result, Fault.Lost, 2);
        Reach(ada, Moment.Window);
        ada.WaitFor(() => scenario.Faults.CountOf(kq_stage_result) == 2 && ada.CanTap("lobby"));
        Assert.Null(ada.Find("popup_wait"));

        ada.Tap("lobby");
        ada.WaitFor(() => ada.Find("popup_wait") != null, frames: 5);
        ada.RunTo(KQ_Constant.m_strSceneTown);
        Assert.Equal(3, scenario.Faults.CountOf(kq_stage_result));
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_counts_even_if_the_server_restarts_during_the_result_window(int stage)
    {
        var ada = Enter("Ada", stage);
        long account = ada.Account.a_lSerialNO;
        int before = Clears();
        Reach(ada, Moment.Window);

        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.RunTo(KQ_ResMGR.StartScene);

        Assert.Equal(before + 1, Clears());

        int Clears() =>
            scenario.InService(service =>
                service.Db.QueryScalar<int>(
                    $"""
                    SELECT perfect + good + not_bad FROM stage_record JOIN character ON serial = character
                    WHERE account = {account} AND stage_id = {stage}
                    """
                )
            );
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(LiveRaid)]
    public void A_field_saves_the_earnings_every_minute_in_case_of_a_crash(int stage)
    {
        var ada = Enter("Ada", stage);
        Earn(ada);
        long account = ada.Account.a_lSerialNO;
        string before = Kept(account);
        ada.Wait(61);
        Assert.NotEqual(before, Kept(account));
    }

    [Fact]
    public void A_failed_automatic_save_is_retried_and_shows_no_error_until_the_fight_pauses()
    {
        var ada = Enter("Ada", Trial);
        var counted = ada.Missions.Missions.First(one => one is { a_bComplete: false, a_vProgressCondition: not null });
        counted.a_vProgressCondition!.a_iVirtualValue = 1;
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, 100);
        ada.WaitFor(() => !ada.CanTap("pause") || scenario.Faults.CountOf(kq_begin_update) > 4, 700, 0.1f);
        Assert.True(ada.CanTap("pause") && counted.a_bUpdate);

        Pause(ada);
        ada.WaitForBox("text_key_error_connect");
        scenario.Faults.ClearFaults();
        ada.TapButton("text_key_ui_popup_retry");
        ada.WaitFor(() => !counted.a_bUpdate);
    }

    [Fact]
    public void A_dead_hero_can_revive_at_once_even_if_the_earnings_cannot_be_saved()
    {
        var ada = Enter("Ada", Trial);
        ada
            .Missions.Missions.First(one => one is { a_bComplete: false, a_vProgressCondition: not null })
            .a_vProgressCondition!.a_iVirtualValue = 1;
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, 100);
        Reach(ada, Moment.Fall);
        for (int i = 0; i < 60; i++, ada.Step())
            Assert.True(ada.CanTap("revive"));
        Assert.NotEqual(0, scenario.Faults.CountOf(kq_begin_update));
    }

    [Theory]
    [InlineData(Adventure, kq_stage_result)]
    [InlineData(Daily, kq_pve_stage_result)]
    [InlineData(Tower, kq_pve_stage_result)]
    [InlineData(Raid, kq_pve_stage_result)]
    [InlineData(Trial, kq_save_stageresource_result)]
    public void Ignoring_a_lost_reply_to_a_result_keeps_the_same_rewards_as_leaving_normally(int stage, KQ_API call)
    {
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (heard, unheard) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(unheard);
        var moment = stage == Trial ? Moment.Pause : Moment.LastBlow;
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment).WaitFor(() => bo.Stage.a_vResultUI.Exists());
        scenario.Faults.Fail(call, Fault.Lost, 2);
        var left = bo.Stage;
        string[] buttons =
        [
            .. new[] { "text_key_ui_ignore", "text_key_ui_continue" }.Select(key =>
                bo.Ask(() => Localization.Get(key))
            ),
        ];
        bo.WaitFor(() => !left.Exists() || Leaves(), Player.FramesToAScene);
        bo.WaitFor(() => bo.Account.IsIdle && !KQ_ResMGR.a_inst.a_bIsSwitching);
        if (!bo.Account.a_bDBSync)
            bo.LoadAgain();

        Assert.Equal(Kept(heard), Kept(unheard));
        Assert.NotEqual(before, Kept(unheard));
        bo.AssertInSync();

        bool Leaves()
        {
            if (Array.Find(buttons, bo.CanTap) is { } button)
            {
                bo.Tap(button);
            }
            else if (
                !KQ_ResMGR.a_inst.a_bIsSwitching
                && bo.Account.IsIdle
                && left.a_vResultUI is { IsClosing: false } window
            )
            {
                window.OnFinishStage(
                    left.Owner.Add(new KQ_SceneLoader { a_strTargetScene = KQ_ResMGR.CharacterScene })
                );
            }
            return false;
        }
    }
}
