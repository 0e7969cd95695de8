using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests updates: requests that change the account. The game first sends kq_begin_update, and then the call of the
/// feature. Most tests select a hero, because that is the simplest update.
/// </summary>
public sealed class AccountUpdateTests : IDisposable
{
    private readonly AccountClient client = new();

    /// <summary>Replies after which the player has to decide whether to retry.</summary>
    public static TheoryData<KQ_API, string> Failures
    {
        get
        {
            string withoutTables = Reply();
            string withoutRows = Reply("");
            string serviceError = Row("result=1").ToString();
            string incomplete = Reply("Result=0")[..20];
            return new()
            {
                { kq_begin_update, Lost },
                { kq_begin_update, withoutTables },
                { kq_begin_update, Reply("Result=-1") },
                { kq_character_select, Lost },
                { kq_character_select, withoutRows },
                { kq_character_select, serviceError },
                { kq_character_select, incomplete },
            };
        }
    }

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_player_sees_a_wait_popup_until_the_update_is_complete()
    {
        client.Plan(kq_character_select, Reply("Result=0", "Slot Index=2"));

        var request = BeginToSelectHero();
        Assert.True(client.ShowsWaitPopup);
        Assert.False(Account.IsSyncAPI());

        client.Finish(request);
        client.Step();
        Assert.False(client.ShowsWaitPopup);
        Assert.True(Account.IsSyncAPI());

        // The update has selected the hero in slot 2, as the reply says.
        Assert.Equal(["kq_begin_update", "kq_character_select"], client.Calls);
        Assert.Equal(1, client.Completions);
        Assert.Equal(2, Account.a_btSlotIndex);

        // Type 0 marks all updates except those of missions.
        Assert.EndsWith("&btUpdateType=0", client.Requests[0]);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(-5)] // This code has no meaning.
    public void An_update_begins_with_any_result_code_that_does_not_mean_a_failure(int resultCode)
    {
        // This is the reply to the first call of an update.
        client.Plan(kq_begin_update, Reply($"Result={resultCode}", "File Version=9"));

        client.Finish(BeginToSelectHero());

        Assert.Equal(1, client.Completions);
        Assert.Equal(9, Account.m_lVerFILE);

        // The reply does not mention the other version, so that stays.
        Assert.Equal(1, Account.m_lVerAPI);
    }

    [Theory]
    [MemberData(nameof(Failures))]
    public void After_a_failure_nothing_is_sent_until_the_player_retries_the_same_update(KQ_API call, string reply)
    {
        // The game cannot use this reply, so it asks the player whether to retry.
        client.Plan(call, reply);
        var request = BeginToSelectHero();
        client.WaitForBox(ConnectionError);

        // While the question is open, the game sends nothing.
        int requestCount = client.Requests.Count;
        client.Wait(2);
        Assert.Equal(requestCount, client.Requests.Count);
        Assert.False(client.ShowsWaitPopup);

        client.TapButton(Retry);
        client.Finish(request);

        // The update has the same number as before. By that, the service knows whether it has made the change already.
        string firstBegin = client.Requests[0];
        string retriedBegin = client.Requests[requestCount];
        Assert.Equal(firstBegin, retriedBegin);
        Assert.Equal(1, client.Completions);

        // The next update has another number. It consists of two requests, and the first one contains the number.
        client.Finish(BeginToSelectHero());
        string nextBegin = client.Requests[^2];
        Assert.NotEqual(firstBegin, nextBegin);
        Assert.Equal(2, client.Completions);
    }

    /// <summary>
    /// After a failure, the game asks the player whether to retry. Until that is decided, other updates wait.
    /// </summary>
    [Fact]
    public void After_the_player_ignores_a_failed_update_the_next_one_in_the_queue_runs() =>
        CheckThatOnlyTheNextUpdateRunsAfter(() => client.TapButton(Ignore));

    /// <summary>
    /// After a failure, the game asks the player whether to retry. Until that is decided, other updates wait.
    /// </summary>
    [Fact]
    public void After_the_screen_of_a_failed_update_closes_the_next_one_in_the_queue_runs() =>
        CheckThatOnlyTheNextUpdateRunsAfter(client.ChangeScene);

    /// <summary>
    /// After a failure, the game asks the player whether to retry. Until that is decided, other updates wait.
    /// </summary>
    [Fact]
    public void After_the_message_about_a_failed_update_is_destroyed_the_next_one_in_the_queue_runs() =>
        CheckThatOnlyTheNextUpdateRunsAfter(() => KQ_UIBase.a_vCurrentUI!.DestroyUI(client.Widget("popup_msgbox")));

    [Fact]
    public void The_account_stays_in_sync_if_the_player_ignores_that_an_update_could_not_begin()
    {
        // An update begins with this call, which gets no reply.
        client.Plan(kq_begin_update, Lost);
        var request = BeginToSelectHero();
        client.TapButton(Ignore);
        client.Finish(request);

        // The change was never sent, so the service cannot have made it.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_is_out_of_sync_if_the_player_ignores_that_the_reply_to_a_change_was_lost()
    {
        // This call selects a hero. It gets no reply.
        client.Plan(kq_character_select, Lost);
        var request = BeginToSelectHero();
        client.TapButton(Ignore);
        client.Finish(request);

        // The service may have made the change.
        Assert.False(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_is_also_out_of_sync_if_a_retry_after_a_lost_reply_could_not_begin()
    {
        // This call selects a hero. It gets no reply.
        client.Plan(kq_character_select, Lost);
        var request = BeginToSelectHero();
        client.WaitForBox(ConnectionError);

        // The retry fails at its first call, and the player gives up.
        client.Plan(kq_begin_update, Lost);
        client.TapButton(Retry);
        client.TapButton(Ignore);
        client.Finish(request);

        // The service may have made the change at the first attempt.
        Assert.False(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_stays_in_sync_if_the_player_ignores_the_lost_reply_to_a_call_that_changes_nothing()
    {
        client.Plan(kq_load_resource, Lost);
        var request = BeginUpdate(STEP.API_LOAD_RESOURCE);
        client.TapButton(Ignore);
        client.Finish(request);

        // The game only wanted to read the resources.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void An_update_continues_after_its_screen_is_closed()
    {
        // The update runs on the screen, which closes before the reply arrives.
        KQ_UIBase.a_vCurrentUI!.Start(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.Completion));
        client.ChangeScene();
        client.WaitFor(Account.IsSyncAPI);

        // The update has succeeded, so its callback has run.
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void An_update_fails_if_another_device_has_taken_the_account_over()
    {
        const int PlayedOnOtherDevice = -2;
        client.Plan(kq_begin_update, Reply($"Result={PlayedOnOtherDevice}"));
        // The hero has just finished a stage, and the game waits for its result.
        Account.m_bAPI_STAGE_RESULT = true;

        client.Finish(BeginToSelectHero());

        client.WaitForBox("text_key_change_device_caution");
        Assert.False(Account.m_bAPIProcess);

        // The game no longer waits for the result of a stage.
        Assert.False(Account.m_bAPI_STAGE_RESULT);

        // The account can be loaded as usual, and that does not continue the update.
        var load = client.Begin(Account.Load(onFinish: null));
        client.WaitFor(() => !Account.m_bAPIProcess);
        Assert.True(load.IsDone);
        Assert.Equal(0, client.Completions);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    [Fact]
    public void Retry_loads_the_account_instead_of_repeating_a_change_whose_reply_makes_no_sense()
    {
        var request = BeginMissionUpdateWithReplyThatMakesNoSense();
        client.TapButton(Retry);
        client.Finish(request);

        // The service has made the change, so sending it again could make it twice.
        Assert.Single(client.Calls, "kq_commit_update_mission");
        Assert.Contains("kq_load_data", client.Calls);
        Assert.True(Account.IsSyncAPI());
        CheckThatTheRequestHasFailed();
    }

    [Fact]
    public void Retry_loads_the_account_instead_of_repeating_a_change_after_the_game_has_thrown_an_exception()
    {
        // The game cannot handle the reply because no hero slot is selected.
        Account.LoadAccount(Row("API Version=1, Slot Index=3"));
        client.Plan(kq_create_char, Reply("Result=0, SerialNo=12"));
        client.ExpectError(nameof(KQ_AccountCtrl.OnAPI_CREATE_CHAR));

        var request = BeginUpdate(STEP.API_CREATE_CHAR);
        client.TapButton(Retry);
        client.Finish(request);

        // The service has created the hero, so sending the call again could create another one.
        Assert.Single(client.Calls, "kq_create_char");
        Assert.Contains("kq_load_data", client.Calls);
        Assert.True(Account.IsSyncAPI());
        CheckThatTheRequestHasFailed();
    }

    [Fact]
    public void The_account_is_out_of_sync_if_the_player_ignores_that_the_reply_to_a_change_makes_no_sense()
    {
        var request = BeginMissionUpdateWithReplyThatMakesNoSense();
        client.TapButton(Ignore);
        client.Finish(request);

        // The change is not sent again, and the account is not loaded.
        Assert.Single(client.Calls, "kq_commit_update_mission");
        Assert.DoesNotContain("kq_load_data", client.Calls);
        Assert.False(Account.IsSyncAPI());
        CheckThatTheRequestHasFailed();
    }

    [Theory]
    [InlineData("Result=-1, SerialNo=12")] // This result means a failure.
    [InlineData("Result=0, SerialNo=0")] // The hero has got no number.
    public void The_player_is_told_if_a_hero_could_not_be_created(string refusal)
    {
        client.Plan(kq_create_char, Reply(refusal));
        // The player wants to create a hero in slot 1.
        Account.ResetSlotIndex(1);

        client.Run(Account.DoAPI_CREATE_CHAR(btSlot: 1, KQ_InfluenceType.Deva, KQ_ElementType.Ice, client.Completion));

        client.WaitForBox("text_key_ui_create_char_refused");

        // The request contained what the player had chosen: the slot 1, the origin Deva (3) and the element ice (1).
        Assert.EndsWith("btSlotID=1&btCategoryID=3&iElement=1", client.Requests[1]);

        // The hero has no number of the service, so they do not exist there. The player can go on.
        Assert.Equal(0, client.Completions);
        Assert.Equal(0, Account.GetCharacterDB()!.a_lSerialNO);
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void With_a_full_bag_an_item_reward_is_not_requested_and_repeated_runs_stop()
    {
        var hero = Account.GetCharacterDB()!;

        // The starting gear fills the bag.
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(hero);
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count;

        // The player lets the game repeat a stage, and it adds up the rewards of all runs.
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_AccountMGR.a_inst.a_vContinuityReward = new();

        // The player wants the reward of a mystery box, which can be an item.
        client.Run(Account.APIUpdate(STEP.API_MYSTERY_LOAD_REWARD, client.Completion));

        client.WaitForBox("text_key_error_inven_full");
        Assert.Empty(client.Requests);
        Assert.Equal(0, client.Completions);
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);
        Assert.Null(KQ_AccountMGR.a_inst.a_vContinuityReward);
    }

    [Fact]
    public void With_a_full_bag_updates_that_bring_no_item_still_work()
    {
        // The starting gear fills the bag.
        var hero = Account.GetCharacterDB()!;
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(hero);
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count;

        // Selecting a hero brings no item.
        client.Finish(BeginToSelectHero());

        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void An_account_that_is_out_of_sync_must_be_loaded_before_it_can_change()
    {
        // The player wants to select a hero, and is asked to load the account first.
        Account.a_bDBSync = false;
        client.Finish(BeginToSelectHero());
        client.WaitForBox("text_key_error_dbsync");
        Assert.Empty(client.Requests);

        client.TapButton("text_key_ui_continue");
        client.WaitFor(Account.IsSyncAPI);

        // The whole account was loaded, but the player has to repeat the change.
        Assert.Equal("kq_login", client.Calls.First());
        Assert.Equal("kq_load_chat_group", client.Calls.Last());
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void Changes_requested_during_a_reload_are_not_sent_and_open_no_second_question()
    {
        // The account is out of sync, so the player lets the game load it again.
        Account.a_bDBSync = false;
        client.Finish(BeginToSelectHero());
        client.TapButton("text_key_ui_continue");

        // Before that is done, the player selects the hero again.
        client.Finish(BeginToSelectHero());

        // The second request has failed without a question.
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(client.CanTap(Localization.Get("text_key_ui_continue")));
        client.WaitFor(Account.IsSyncAPI);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    [Fact]
    public void The_skill_screen_is_told_if_the_player_does_not_want_to_load_an_account_that_is_out_of_sync()
    {
        // This marks the account as out of sync. Then the player wants to change it.
        Account.ResetSTEP(STEP.Completed);
        client.Finish(BeginToSelectHero());
        var skillScreen = new SceneObject("skills").Add(new SkillScreenWithFailures { Enabled = false });

        // The game asks whether to load the account, and the player refuses.
        client.TapButton("text_key_ui_cancel");

        // Now the screen can let the player use its buttons again.
        Assert.Equal(1, skillScreen.FailureCount);
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void Offline_updates_and_saves_complete_without_sending_anything()
    {
        KQ_ResMGR.a_inst.a_bOFFLINE = true;

        client.Finish(BeginToSelectHero());
        Assert.Equal(1, client.Completions);

        client.Run(Account.Save(client.Completion));
        Assert.Equal(2, client.Completions);

        Assert.Empty(client.Requests);
    }

    [Fact]
    public void After_a_purchase_the_progress_of_missions_is_sent_and_committed_in_one_update()
    {
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000));
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.earn_gold, 30);
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=101, Progress=30"));

        // The player has earned 30 gold. The game sends that when the purchase is complete.
        Account.OnAPIUpdateComplete(STEP.API_SHOP_PURCHASE);
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(["kq_begin_update", "kq_mission_update", "kq_commit_update_mission"], client.Calls);

        // Type 1 marks an update of missions. The column v9 is the progress.
        Assert.EndsWith("&btUpdateType=1", client.Requests[0]);
        Assert.Contains("\"v9\":\"30\"", Uri.UnescapeDataString(client.Requests[1]));

        // Nothing is left to send.
        Assert.False(KQ_MissionMGR.a_inst.Missions[0].a_bUpdate);
    }

    [Fact]
    public void A_screen_is_told_only_about_completed_updates_for_which_it_has_a_method()
    {
        var screen = new SceneObject("skills").Add<ScreenForLearnedSkills>();

        // The screen only has a method for learned skills.
        Account.OnAPIUpdateComplete(STEP.API_SKILL_LEARN);
        Account.OnAPIUpdateComplete(STEP.API_ITEM_GROW);
        Account.OnAPIUpdateComplete(STEP.API_MISSIONS_UPDATE);

        Assert.Equal(1, screen.LearnedCount);
    }

    [Fact]
    public void Loading_resources_reads_the_first_table_of_the_reply()
    {
        // Each table has another amount of gold, which is the type 1.
        client.Plan(kq_load_resource, Reply("Type=1, Count=7", "Type=1, Count=8"));

        client.Run(Account.DoAPI_LOAD_RESOURCE(client.Completion));

        Assert.Equal(7, Account.a_lGold);
        Assert.False(Account.m_bAPIResultFail);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void Loading_resources_fails_and_keeps_the_old_amounts_if_the_first_table_is_empty()
    {
        long oldGold = Account.a_lGold;
        client.Plan(kq_load_resource, Reply("", "Type=1, Count=8"));

        client.Run(Account.DoAPI_LOAD_RESOURCE(client.Completion));

        Assert.Equal(oldGold, Account.a_lGold);
        Assert.True(Account.m_bAPIResultFail);

        // This callback also runs after a failure.
        Assert.Equal(1, client.Completions);
    }

    private Coroutine BeginToSelectHero() => client.Begin(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.Completion));

    /// <summary>Begins an update whose call gets the value 1 for each of its parameters.</summary>
    private Coroutine BeginUpdate(STEP step)
    {
        var parameters = CallTable.ParametersOf(StepTable.Find(StepRoute.Update, step)!.Call);
        object[] values = [.. parameters.Select(name => name is "TOKEN" or "strDeviceID" ? "1" : (object)1)];
        return client.Begin(Account.APIUpdate(step, client.Completion, values));
    }

    /// <summary>The service has committed the progress of missions, but its reply lacks the missions.</summary>
    private Coroutine BeginMissionUpdateWithReplyThatMakesNoSense()
    {
        client.Plan(kq_commit_update_mission, Reply("Result=0"));
        return BeginUpdate(STEP.API_COMMIT_UPDATE_MISSION);
    }

    private void CheckThatTheRequestHasFailed()
    {
        Assert.Equal(0, client.Completions);
        Assert.True(Account.m_bAPIResultFail);
    }

    /// <summary>
    /// Begins two updates. The first one fails. Then the test gives it up, which must start the second one.
    /// </summary>
    private void CheckThatOnlyTheNextUpdateRunsAfter(Action giveUp)
    {
        client.Plan(kq_character_select, Lost);
        var first = BeginToSelectHero();
        client.WaitForBox(ConnectionError);

        // The second update waits until the player has decided about the first one.
        var second = client.Begin(Account.DoAPI_CHARACTER_SELECT(btSlot: 1, onFinish: null));
        int requestCount = client.Requests.Count;
        client.Step(5);
        Assert.Equal(requestCount, client.Requests.Count);

        giveUp();
        client.Finish(first);
        client.Finish(second);

        // The last call belongs to the second update. The callback of the first one has not run.
        Assert.EndsWith("btSlotID=1", client.Requests[^1]);
        Assert.Equal(0, client.Completions);
        Assert.False(Account.m_bAPIProcess);
    }

    private sealed class ScreenForLearnedSkills : KQ_UIBase
    {
        public int LearnedCount { get; private set; }

        public void OnAPI_SKILL_LEARN_COMPLETE() => LearnedCount++;
    }

    private sealed class SkillScreenWithFailures : KQ_SkillUI
    {
        public int FailureCount { get; private set; }

        public override void OnAPI_SKILL_UPDATE_FAILED() => FailureCount++;
    }
}
