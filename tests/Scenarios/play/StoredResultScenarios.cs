using System.Globalization;
using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// The service saves what a fight has earned as soon as the player sees it, so that a crash or a lost reply costs
/// nothing. A field, such as a trial, is a shared stage without an end.
/// </summary>
public sealed class StoredResultScenarios : StageEnd
{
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
    public void Rewards_shown_in_a_window_survive_a_crash(int stage, Moment momentOfCrash) =>
        AssertBothOwnTheSameAfterCrash(stage, momentOfCrash);

    [Fact]
    public void Rewards_shown_while_the_game_repeats_a_stage_survive_a_crash() =>
        AssertBothOwnTheSameAfterCrash(Adventure, Moment.ResultWindow, isRepeat: true);

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void Rewards_shown_after_a_defeat_survive_a_crash(int stage)
    {
        // For three seconds, the last attacks of a dead hero could still win. Only then is the defeat saved.
        AssertBothOwnTheSameAfterCrash(stage, Moment.GivenUp, secondsUntilCrash: 4);
    }

    [Theory]
    [InlineData(Moment.Pause, "resume")]
    [InlineData(Moment.Death, "revive")]
    public void Earnings_saved_during_an_interruption_are_not_paid_again_after_the_victory(
        Moment interruption,
        string buttonToContinue
    )
    {
        var ada = Enter("Ada", Adventure);
        var bo = Enter("Bo", Adventure);

        // Ada earns gold and experience before the interruption, and as much again after it.
        PlayAndAssertEarningsAreSavedAt(interruption, ada);
        ada.Tap(buttonToContinue);
        ada.WaitFor(() => !ada.HasResultWindow);
        PlayUntil(Moment.ResultWindow, ada);
        ada.LeaveStage();

        // Bo earns the same two amounts without an interruption.
        Earn(bo);
        PlayUntil(Moment.ResultWindow, bo);
        bo.LeaveStage();

        Assert.Equal(DescribeAccount("Bo"), DescribeAccount("Ada"));
        ada.AssertSameDataAsService();
    }

    [Fact]
    public void Earnings_are_saved_when_the_player_gives_up_and_are_not_paid_again_on_leaving()
    {
        var ada = Enter("Ada", Adventure);

        // Ada earns gold and experience, dies and gives up. The service saves the earnings at once.
        PlayAndAssertEarningsAreSavedAt(Moment.GivenUp, ada);
        long savedGold = GetSavedGold("Ada");

        ada.LeaveStage();

        Assert.Equal(savedGold, GetSavedGold("Ada"));
        ada.AssertSameDataAsService();
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Trial)]
    public void Earnings_are_not_counted_twice_if_the_account_reloads_during_a_pause(int stage)
    {
        var player = Enter("Ada", stage);

        // The hero earns gold and experience. Then the player pauses the fight.
        PlayUntil(Moment.Pause, player).Wait(1);
        long shownGold = player.Account.a_lGold;
        long shownExperience = player.HeroRecord.a_lEXP;

        // The reloaded account already contains the earnings.
        player.Run(player.Account.Load(onFinish: null));

        Assert.Equal(shownGold, player.Account.a_lGold);
        Assert.Equal(shownExperience, player.HeroRecord.a_lEXP);

        // Nor are they paid again when the player leaves.
        player.LeaveStage();
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Experience_counts_only_once_if_the_reply_to_its_save_is_lost_and_the_account_reloads()
    {
        var player = Enter("Ada", Adventure);

        // During the pause, the service saves what the hero has earned, but all its replies are lost.
        scenario.Faults.Fail("kq_stage_earned", Fault.Lost, times: 9);
        PlayUntil(Moment.Pause, player).Wait(1);
        long shownExperience = player.HeroRecord.a_lEXP;

        // The reloaded account already contains the experience.
        scenario.Faults.ClearFaults();
        player.Run(player.Account.Load(onFinish: null));

        Assert.Equal(shownExperience, player.HeroRecord.a_lEXP);
    }

    /// <summary>
    /// The game saves the earnings in a field once a minute, and when the player pauses. It can't do that while it
    /// waits for the reply to another save.
    /// </summary>
    [Fact]
    public void Pausing_in_a_field_saves_the_earnings_even_if_a_drop_is_still_being_saved()
    {
        var player = Enter("Ada", Trial);
        Earn(player);
        long oldGold = GetSavedGold("Ada");

        // The hero finds an item. The service needs half a second to save it.
        scenario.Faults.Delay = TimeSpan.FromSeconds(0.5);
        player.HeroInStage.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);

        // The pause window opens before the item is saved.
        player.Client.MakeCurrent();
        player.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
        var unsavedItems = player.Stage.a_vGamePanel!.a_dicSavePacket;
        Assert.NotEmpty(unsavedItems);

        // As soon as the item is saved, the game saves the gold.
        player.Wait(2);
        Assert.Equal(oldGold + EarnedGold, GetSavedGold("Ada"));
    }

    /// <summary>The fight in a field goes on behind the pause window.</summary>
    [Theory]
    [InlineData(Trial)]
    [InlineData(Battlefield)]
    public void New_earnings_behind_the_pause_window_of_a_field_are_saved_but_not_added_to_it(int stage)
    {
        var player = Enter("Ada", stage);
        long goldAtStart = GetSavedGold("Ada");

        // The hero has earned gold once before the pause.
        PlayUntil(Moment.Pause, player).Wait(1);
        Assert.Equal(goldAtStart + EarnedGold, GetSavedGold("Ada"));
        Assert.Equal(EarnedGold, ReadGoldInResultWindow(player));

        // The hero earns as much three more times.
        for (int i = 0; i < 3; i++)
        {
            Earn(player);
            player.Wait(0.7f);
        }

        // Some seconds later, all four amounts are saved. The window still shows the first one.
        player.Wait(4);
        Assert.Equal(goldAtStart + 4 * EarnedGold, GetSavedGold("Ada"));
        Assert.Equal(EarnedGold, ReadGoldInResultWindow(player));
    }

    [Fact]
    public void A_player_who_leaves_too_early_sees_a_wait_popup_until_the_victory_is_saved()
    {
        var player = Enter("Ada", Adventure);

        // The first two requests to save the victory get no reply. The game repeats them without telling the player.
        scenario.Faults.Fail(kq_stage_result, Fault.Lost, times: 2);
        PlayUntil(Moment.ResultWindow, player);
        player.WaitFor(() => scenario.Faults.CountOf(kq_stage_result) == 2 && player.CanTap("lobby"));
        Assert.Null(player.Find("popup_wait"));

        player.Tap("lobby");
        player.WaitFor(() => player.Find("popup_wait") != null, frames: 5);

        // The third request succeeds, so the player reaches the town.
        player.WaitForTown();
        Assert.Equal(3, scenario.Faults.CountOf(kq_stage_result));
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_counts_even_if_maintenance_restarts_the_game_during_the_result_window(int stage)
    {
        var player = Enter("Ada", stage);
        int oldVictories = CountSavedVictories("Ada", stage);
        PlayUntil(Moment.ResultWindow, player);

        // The player does nothing until the game restarts by itself.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForScene(KQ_ResMGR.StartScene);

        Assert.Equal(oldVictories + 1, CountSavedVictories("Ada", stage));
    }

    /// <summary>Players may fight in a field for a long time.</summary>
    [Theory]
    [InlineData(Trial)]
    [InlineData(LiveRaid)]
    public void In_a_field_the_earnings_are_saved_every_minute_in_case_of_a_crash(int stage)
    {
        var player = Enter("Ada", stage);
        Earn(player);
        string savedBefore = DescribeAccount("Ada");

        player.Wait(61);

        string savedAfterAMinute = DescribeAccount("Ada");
        Assert.NotEqual(savedBefore, savedAfterAMinute);
    }

    /// <summary>
    /// During a fight, the game regularly saves the progress of missions. If that fails, an error message would disturb
    /// the player.
    /// </summary>
    [Fact]
    public void A_failed_automatic_save_shows_no_error_until_the_player_pauses_the_fight()
    {
        var player = Enter("Ada", Trial);
        var mission = MakeProgressInAMission(player);

        // The game tries to save the progress again and again. After five failures, still no message covers the screen.
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 100);
        player.WaitFor(() => scenario.Faults.CountOf(kq_begin_update) >= 5, frames: 700, secondsPerFrame: 0.1f);
        Assert.True(player.CanTap("pause"));
        Assert.True(IsUnsaved());

        player.PauseStage();
        player.WaitForMessageBox("text_key_error_connect");

        // Now the service works again, and the player retries.
        scenario.Faults.ClearFaults();
        player.TapButton("text_key_ui_popup_retry");
        player.WaitFor(() => !IsUnsaved());

        bool IsUnsaved() => mission.a_bUpdate;
    }

    [Fact]
    public void A_dead_hero_can_revive_at_once_even_if_the_progress_of_missions_cannot_be_saved()
    {
        var player = Enter("Ada", Trial);
        MakeProgressInAMission(player);
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 100);

        PlayUntil(Moment.Death, player);

        // In the first second after the death, the game tries to save the progress. No error message covers the button.
        for (int frame = 0; frame < 60; frame++)
        {
            Assert.True(player.CanTap("revive"));
            player.Step();
        }

        int failedSaves = scenario.Faults.CountOf(kq_begin_update);
        Assert.NotEqual(0, failedSaves);
    }

    [Theory]
    [InlineData(Adventure, kq_stage_result)]
    [InlineData(Daily, kq_pve_stage_result)]
    [InlineData(Tower, kq_pve_stage_result)]
    [InlineData(Raid, kq_pve_stage_result)]
    public void Players_who_ignore_a_lost_reply_to_their_victory_keep_all_rewards(
        int stage,
        KQ_API requestWithoutReply
    ) => AssertBothOwnTheSameAfterLostReply(stage, Moment.Victory, requestWithoutReply);

    [Fact]
    public void Players_who_ignore_a_lost_reply_on_leaving_a_trial_keep_all_rewards() =>
        AssertBothOwnTheSameAfterLostReply(Trial, Moment.Pause, kq_save_stageresource_result);

    /// <summary>Ada and Bo earn the same. Ada leaves the stage normally, but Bo's game crashes.</summary>
    private void AssertBothOwnTheSameAfterCrash(
        int stage,
        Moment moment,
        bool isRepeat = false,
        float secondsUntilCrash = 1
    )
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        string beforeTheFight = DescribeAccount("Bo");
        foreach (var player in (Player[])[ada, bo])
        {
            player.InGame(() => KQ_GameMGR.a_bConsecutivelyFlag = isRepeat);
            PlayUntil(moment, player);
        }

        bo.Wait(secondsUntilCrash);
        scenario.CrashGame(bo);
        ada.LeaveStage();

        Assert.Equal(DescribeAccount("Ada"), DescribeAccount("Bo"));
        Assert.NotEqual(beforeTheFight, DescribeAccount("Bo"));
        scenario.StartGame("Bo").SignIn().AssertSameDataAsService();
    }

    /// <summary>Earns gold and experience, and checks that they are saved at the given moment of the stage.</summary>
    private void PlayAndAssertEarningsAreSavedAt(Moment moment, Player ada)
    {
        long oldGold = GetSavedGold("Ada");
        long oldExperience = GetSavedExperience("Ada");

        PlayUntil(moment, ada).Step(2);

        Assert.Equal(oldGold + EarnedGold, GetSavedGold("Ada"));
        Assert.Equal(oldExperience + EarnedExperience, GetSavedExperience("Ada"));
    }

    /// <summary>
    /// Ada and Bo earn the same. Ada leaves the stage normally. Bo gets no reply on leaving, and ignores the error
    /// message.
    /// </summary>
    private void AssertBothOwnTheSameAfterLostReply(int stage, Moment moment, KQ_API resultCall) =>
        AssertInterruptedPlayerKeepsRewards(stage, moment, player =>
        {
            player.WaitFor(() => player.HasResultWindow);
            scenario.Faults.Fail(resultCall, Fault.Lost, times: 2);
            LeaveAndIgnoreErrors(player);
            player.AssertSameDataAsService();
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
            player.AcceptReload();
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

    private int CountSavedVictories(string nickname, int stage) =>
        scenario.InService(service =>
            service.Db.QueryScalar<int>(
                $"""
                SELECT perfect + good + not_bad FROM stage_record JOIN character ON serial = character
                WHERE account = {Account.FindByNickname(service.Db, nickname)!.Serial} AND stage_id = {stage}
                """
            )
        );

    /// <summary>Returns the earned gold that the pause or result window shows.</summary>
    private static long ReadGoldInResultWindow(Player player) =>
        long.Parse(
            player.Stage.a_vResultUI!.GetLabels(KQ_ResultCtrl.eLabelGroups.gold)!.Text,
            NumberStyles.AllowThousands
        );
}
