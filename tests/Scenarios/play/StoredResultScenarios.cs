using System.Globalization;
using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// The service saves what a fight has earned as soon as the player sees it, so that a crash or a lost reply costs
/// nothing.
/// </summary>
public sealed class StoredResultScenarios : StageEnd
{
    /// <summary>Two players earn the same. The game of one crashes, and the other leaves the stage normally.</summary>
    [Theory]
    [InlineData(Adventure, Moment.ResultWindow)]
    [InlineData(Daily, Moment.ResultWindow)]
    [InlineData(Tower, Moment.ResultWindow)]
    [InlineData(Raid, Moment.ResultWindow)]
    [InlineData(Trial, Moment.ResultWindow)]
    [InlineData(Trial, Moment.Death)]
    [InlineData(Trial, Moment.Pause)]
    [InlineData(Battlefield, Moment.ResultWindow)]
    [InlineData(LiveRaid, Moment.ResultWindow)]
    public void Rewards_shown_in_a_window_survive_a_crash(int stage, Moment moment) =>
        AssertCrashKeepsRewards(stage, moment);

    /// <summary>Two players earn the same. The game of one crashes, and the other leaves the stage normally.</summary>
    [Fact]
    public void Rewards_shown_during_a_repeat_survive_a_crash() =>
        AssertCrashKeepsRewards(Adventure, Moment.ResultWindow, isRepeat: true);

    /// <summary>Two players earn the same. The game of one crashes, and the other leaves the stage normally.</summary>
    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void Rewards_shown_after_a_defeat_survive_a_crash(int stage) =>
        AssertCrashKeepsRewards(stage, Moment.GivenUp, secondsUntilCrash: 4);

    [Theory]
    [InlineData(Moment.Pause, "resume")]
    [InlineData(Moment.Death, "revive")]
    public void Earnings_are_saved_when_a_fight_is_interrupted_and_are_not_paid_again_after_the_victory(
        Moment interruption,
        string buttonToContinue
    )
    {
        var ada = Enter("Ada", Adventure);
        var bo = Enter("Bo", Adventure);

        // Ada earns gold and experience. They are saved as soon as the fight is interrupted.
        AssertEarningsAreSavedAt(interruption, ada);

        // Ada continues, earns the same again, and wins.
        ada.Tap(buttonToContinue);
        ada.WaitFor(() => !ada.HasResultWindow);
        PlayUntil(Moment.ResultWindow, ada);
        ada.LeaveStage();

        // Bo earns as much without an interruption.
        Earn(bo);
        PlayUntil(Moment.ResultWindow, bo);
        bo.LeaveStage();

        Assert.Equal(DescribeAccount("Bo"), DescribeAccount("Ada"));
        ada.AssertInSync();
    }

    [Fact]
    public void Earnings_are_saved_when_the_player_gives_up_and_are_not_paid_again_on_leaving()
    {
        var ada = Enter("Ada", Adventure);

        // Ada earns gold and experience, dies and gives up. The service saves the earnings at once.
        AssertEarningsAreSavedAt(Moment.GivenUp, ada);
        long savedGold = GetSavedGold("Ada");

        ada.LeaveStage();

        Assert.Equal(savedGold, GetSavedGold("Ada"));
        ada.AssertInSync();
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Trial)]
    public void Gold_and_experience_stay_the_same_if_the_account_reloads_during_a_pause(int stage)
    {
        var player = Enter("Ada", stage);
        PlayUntil(Moment.Pause, player).Wait(1);
        long shownGold = player.Account.a_lGold;
        long shownExperience = player.HeroRecord.a_lEXP;

        // The account already contains what the hero has earned so far. It must not be added again.
        player.Run(player.Account.Load(onFinish: null));

        Assert.Equal(shownGold, player.Account.a_lGold);
        Assert.Equal(shownExperience, player.HeroRecord.a_lEXP);
        player.LeaveStage();
        player.AssertInSync();
    }

    [Fact]
    public void Experience_saved_with_a_lost_reply_counts_once_after_the_account_reloads()
    {
        var player = Enter("Ada", Adventure);

        // During the pause, the service saves the experience, but the game gets no reply.
        scenario.Faults.Fail("kq_stage_earned", Fault.Lost, times: 9);
        PlayUntil(Moment.Pause, player).Wait(1);
        long shownExperience = player.HeroRecord.a_lEXP;

        scenario.Faults.ClearFaults();
        player.Run(player.Account.Load(onFinish: null));

        Assert.Equal(shownExperience, player.HeroRecord.a_lEXP);
    }

    [Fact]
    public void Pausing_in_a_field_saves_the_earnings_at_once_even_while_a_drop_is_being_saved()
    {
        // A field, such as this trial, is a shared stage without an end. Its fight goes on behind the pause window.
        var player = Enter("Ada", Trial);
        Earn(player);

        // The hero finds an item, and the room takes half a second to save it.
        scenario.Faults.Delay = TimeSpan.FromSeconds(0.5);
        player.HeroInStage.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);

        // Open the pause window in the meantime.
        player.Client.MakeCurrent();
        player.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
        Assert.NotEmpty(player.Stage.a_vGamePanel!.a_dicSavePacket);
        long oldGold = GetSavedGold("Ada");

        // The earnings are saved right after the item. Without the pause, that could take a minute.
        player.Wait(2);

        Assert.Equal(oldGold + EarnedGold, GetSavedGold("Ada"));
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(Battlefield)]
    public void Earnings_made_during_a_pause_in_a_field_are_shown_once_they_are_saved(int stage)
    {
        // A field is a shared stage without an end. Its fight goes on behind the pause window.
        var player = Enter("Ada", stage);
        long goldAtStart = GetSavedGold("Ada");
        PlayUntil(Moment.Pause, player).Wait(1);
        Assert.Equal(EarnedGold, GetEarnedGold());
        Assert.Equal(EarnedGold, GetShownGold());

        // The fight goes on behind the window. At no time does the window promise more than the service has saved.
        for (int i = 0; i < 3; i++)
        {
            Earn(player);
            for (int frame = 0; frame < 40; frame++)
            {
                Assert.InRange(GetShownGold(), EarnedGold, GetEarnedGold());
                player.Step();
            }
        }

        // Some seconds later, the window shows what the hero has earned before the pause, and three times during it.
        player.Wait(4);
        Assert.Equal(4 * EarnedGold, GetEarnedGold());
        Assert.Equal(4 * EarnedGold, GetShownGold());

        long GetEarnedGold() => GetSavedGold("Ada") - goldAtStart;

        long GetShownGold() =>
            long.Parse(
                player.Stage.a_vResultUI!.GetLabels(KQ_ResultCtrl.eLabelGroups.gold)!.Text,
                NumberStyles.AllowThousands
            );
    }

    [Fact]
    public void Leaving_while_a_victory_is_being_saved_shows_a_wait_popup_and_then_continues()
    {
        var player = Enter("Ada", Adventure);

        // The first two attempts to save the victory fail. The player doesn't notice it.
        scenario.Faults.Fail(kq_stage_result, Fault.Lost, times: 2);
        PlayUntil(Moment.ResultWindow, player);
        player.WaitFor(() => scenario.Faults.CountOf(kq_stage_result) == 2 && player.CanTap("lobby"));
        Assert.Null(player.Find("popup_wait"));

        player.Tap("lobby");
        player.WaitFor(() => player.Find("popup_wait") != null, frames: 5);

        // The third attempt succeeds.
        player.WaitForTown();
        Assert.Equal(3, scenario.Faults.CountOf(kq_stage_result));
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_counts_even_if_the_server_restarts_during_the_result_window(int stage)
    {
        var player = Enter("Ada", stage);
        int oldVictories = CountVictories();
        PlayUntil(Moment.ResultWindow, player);

        // The player does not close the window before the game restarts for the maintenance.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);

        Assert.Equal(oldVictories + 1, CountVictories());

        int CountVictories() =>
            scenario.InService(service =>
                service.Db.QueryScalar<int>(
                    $"""
                    SELECT perfect + good + not_bad FROM stage_record JOIN character ON serial = character
                    WHERE account = {Account.FindByNickname(service.Db, "Ada")!.Serial} AND stage_id = {stage}
                    """
                )
            );
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(LiveRaid)]
    public void A_field_saves_the_earnings_every_minute_in_case_of_a_crash(int stage)
    {
        // A field is a shared stage without an end, so players may stay there for long.
        var player = Enter("Ada", stage);
        Earn(player);
        string accountBefore = DescribeAccount("Ada");

        player.Wait(61);

        Assert.NotEqual(accountBefore, DescribeAccount("Ada"));
    }

    [Fact]
    public void A_failed_automatic_save_is_retried_and_shows_no_error_until_the_fight_pauses()
    {
        var player = Enter("Ada", Trial);
        var mission = MakeProgressInAMission(player);

        // The game tries to save the progress again and again. Meanwhile the player can go on fighting.
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 100);
        player.WaitFor(
            () => !player.CanTap("pause") || scenario.Faults.CountOf(kq_begin_update) > 4,
            frames: 700,
            seconds: 0.1f
        );

        // No message covers the button, although the progress is still not saved.
        Assert.True(player.CanTap("pause"));
        Assert.True(mission.a_bUpdate);

        player.PauseStage();
        player.WaitForBox("text_key_error_connect");

        scenario.Faults.ClearFaults();
        player.TapButton("text_key_ui_popup_retry");
        player.WaitFor(() => !mission.a_bUpdate);
    }

    [Fact]
    public void A_dead_hero_can_revive_at_once_even_if_the_earnings_cannot_be_saved()
    {
        var player = Enter("Ada", Trial);
        MakeProgressInAMission(player);
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 100);

        PlayUntil(Moment.Death, player);

        // No error message covers the button, although the save fails during this second.
        for (int frame = 0; frame < 60; frame++)
        {
            Assert.True(player.CanTap("revive"));
            player.Step();
        }

        Assert.NotEqual(0, scenario.Faults.CountOf(kq_begin_update));
    }

    /// <summary>
    /// Two players earn the same. One gets no reply on leaving the stage, and ignores the error message.
    /// </summary>
    [Theory]
    [InlineData(Adventure, kq_stage_result)]
    [InlineData(Daily, kq_pve_stage_result)]
    [InlineData(Tower, kq_pve_stage_result)]
    [InlineData(Raid, kq_pve_stage_result)]
    public void Ignoring_a_lost_reply_to_a_victory_keeps_the_same_rewards_as_leaving_normally(
        int stage,
        KQ_API resultCall
    ) => AssertIgnoredReplyKeepsRewards(stage, Moment.Victory, resultCall);

    /// <summary>
    /// Two players earn the same. One gets no reply on leaving the stage, and ignores the error message.
    /// </summary>
    [Fact]
    public void Ignoring_a_lost_reply_on_leaving_a_trial_keeps_the_same_rewards_as_leaving_normally() =>
        AssertIgnoredReplyKeepsRewards(Trial, Moment.Pause, kq_save_stageresource_result);

    /// <summary>Two players earn the same. The game of one crashes, and the other leaves the stage normally.</summary>
    private void AssertCrashKeepsRewards(int stage, Moment moment, bool isRepeat = false, float secondsUntilCrash = 1)
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        string beforeTheFight = DescribeAccount("Bo");
        foreach (var player in (Player[])[ada, bo])
        {
            player.Ask(() => KQ_GameMGR.a_bConsecutivelyFlag = isRepeat);
            PlayUntil(moment, player);
        }

        bo.Wait(secondsUntilCrash);
        scenario.Kill(bo);
        ada.LeaveStage();

        Assert.Equal(DescribeAccount("Ada"), DescribeAccount("Bo"));
        Assert.NotEqual(beforeTheFight, DescribeAccount("Bo"));
        scenario.Start("Bo").SignIn().AssertInSync();
    }

    private void AssertEarningsAreSavedAt(Moment moment, Player ada)
    {
        long oldGold = GetSavedGold("Ada");
        long oldExperience = GetSavedExperience("Ada");

        PlayUntil(moment, ada).Step(2);

        Assert.Equal(oldGold + EarnedGold, GetSavedGold("Ada"));
        Assert.Equal(oldExperience + EarnedExperience, GetSavedExperience("Ada"));
    }

    private void AssertIgnoredReplyKeepsRewards(int stage, Moment moment, KQ_API resultCall) =>
        AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            player.WaitFor(() => player.HasResultWindow);
            scenario.Faults.Fail(resultCall, Fault.Lost, times: 2);
            LeaveAndIgnoreErrors(player);
            player.AssertInSync();
        });

    /// <summary>
    /// Leaves the stage, and answers each error message with the button that goes on without a retry.
    /// </summary>
    private static void LeaveAndIgnoreErrors(Player player)
    {
        var stage = player.Stage;
        string ignore = Localization.Get("text_key_ui_ignore");
        string goOn = Localization.Get("text_key_ui_continue");
        player.WaitFor(
            () =>
            {
                if (!stage.Exists())
                    return true;

                bool isIdle = player.Account.IsIdle && !KQ_ResMGR.a_inst.a_bIsSwitching;
                if (player.CanTap(ignore))
                {
                    player.Tap(ignore);
                }
                else if (player.CanTap(goOn))
                {
                    player.Tap(goOn);
                }
                else if (isIdle && stage.a_vResultUI is { IsClosing: false } window)
                {
                    var loader = new KQ_SceneLoader { a_strTargetScene = KQ_ResMGR.CharacterScene };
                    window.OnFinishStage(stage.Owner.Add(loader));
                }
                return false;
            },
            Player.FramesToAScene
        );
        player.WaitFor(() => player.Account.IsIdle && !KQ_ResMGR.a_inst.a_bIsSwitching);

        // After an ignored error, the game loads the account again before the next change.
        if (!player.Account.a_bDBSync)
            player.LoadAgain();
    }

    /// <summary>Makes progress in a mission, which the game has to save.</summary>
    private static KQ_MissionBase MakeProgressInAMission(Player player)
    {
        var mission = player.Missions.Missions.First(mission =>
            mission is { a_bComplete: false, a_vProgressCondition: not null }
        );
        mission.a_vProgressCondition!.a_iVirtualValue = 1;
        return mission;
    }

    private long GetSavedGold(string nickname) =>
        scenario.InService(service =>
        {
            var account = Account.FindByNickname(service.Db, nickname)!;
            return new Ledger(service, account.Serial, "").AmountOf(KQ_ResourceType.gold);
        });

    private long GetSavedExperience(string nickname) =>
        scenario.InService(service =>
        {
            var account = Account.FindByNickname(service.Db, nickname)!;
            return Hero.FindCurrent(service, account.Serial)!.Experience;
        });
}
