using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests updates: requests that change the account. The game first sends kq_begin_update, and then the call of the
/// feature. After a failure, it asks the player whether to retry, and other updates wait until that is decided. The
/// callback of an update runs only after a success. Most tests select a hero, because that is the simplest update.
/// </summary>
public sealed class AccountUpdateTests : IDisposable
{
    // The service gives this reply if the account is being played on another device.
    private static readonly string TakenOver = Reply("Result=-2");

    // Tables of a reply with different amounts of gold, which is the resource of type 1.
    private const string SevenGold = "Type=1, Count=7";
    private const string EightGold = "Type=1, Count=8";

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
                { kq_begin_update, NoReply },
                { kq_begin_update, withoutTables },
                { kq_begin_update, Reply("Result=-1") },
                { kq_character_select, NoReply },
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
        var request = BeginToSelectHero();
        Assert.True(client.ShowsWaitPopup);

        client.WaitForEndOf(request);

        // The popup is gone in the next frame.
        client.Step();
        Assert.False(client.ShowsWaitPopup);
    }

    [Fact]
    public void An_update_is_announced_to_the_service_before_the_change_is_sent()
    {
        client.PlanReply(kq_character_select, Reply("Result=0", "Slot Index=2"));

        // Other requests have to wait until the update is complete.
        var request = BeginToSelectHero();
        Assert.False(Account.IsSyncAPI());
        client.WaitForEndOf(request);
        Assert.True(Account.IsSyncAPI());

        // The first call announces the update. Its type is 0 for all changes except those of missions.
        Assert.Equal(["kq_begin_update", "kq_character_select"], client.Calls);
        Assert.EndsWith("&btUpdateType=0", client.Requests[0]);

        // The second call has selected the hero in slot 2, as its reply says.
        Assert.Equal(2, Account.a_btSlotIndex);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(-5)]
    public void An_update_begins_with_any_result_code_except_minus_1_and_minus_2(int resultCode)
    {
        client.PlanReply(kq_begin_update, Reply($"Result={resultCode}", "File Version=9"));

        client.WaitForEndOf(BeginToSelectHero());

        // The update has succeeded, and the account has the new version from the reply.
        Assert.Equal(1, client.CallbackRuns);
        Assert.Equal(9, Account.m_lVerFILE);
    }

    /// <summary>The account has two version numbers, one for its file and one for the web calls.</summary>
    [Fact]
    public void A_version_that_the_service_does_not_mention_stays_the_same()
    {
        long oldVersion = Account.m_lVerAPI;
        client.PlanReply(kq_begin_update, Reply("Result=0", "File Version=9"));

        client.WaitForEndOf(BeginToSelectHero());

        Assert.Equal(oldVersion, Account.m_lVerAPI);
    }

    /// <summary>
    /// Each update has a number. A retry sends the same number, so that the service never makes a change twice.
    /// </summary>
    [Theory]
    [MemberData(nameof(Failures))]
    public void After_a_failure_nothing_is_sent_until_the_player_retries_the_same_update(KQ_API call, string badReply)
    {
        // The reply is missing, incomplete or reports an error, so the game asks the player whether to retry.
        var request = BeginUpdateThatFails(call, badReply);

        // While the question is open, the game sends nothing.
        int requestCount = client.Requests.Count;
        client.Wait(2);
        Assert.Equal(requestCount, client.Requests.Count);
        Assert.False(client.ShowsWaitPopup);

        client.TapButton(Retry);
        client.WaitForEndOf(request);

        // The first request of an update contains its number.
        string firstRequest = client.Requests[0];
        string firstRequestOfRetry = client.Requests[requestCount];
        Assert.Equal(firstRequest, firstRequestOfRetry);
        Assert.Equal(1, client.CallbackRuns);

        // The next update is no retry, so it has another number. It consists of two requests.
        client.WaitForEndOf(BeginToSelectHero());
        string firstRequestOfNextUpdate = client.Requests[^2];
        Assert.NotEqual(firstRequest, firstRequestOfNextUpdate);
    }

    [Fact]
    public void Each_update_has_a_number_of_its_own()
    {
        client.WaitForEndOf(BeginToSelectHero());
        client.WaitForEndOf(BeginToSelectHero());

        // Each update consists of two requests. The first one contains the number.
        string firstUpdate = client.Requests[0];
        string secondUpdate = client.Requests[2];
        Assert.NotEqual(firstUpdate, secondUpdate);
        Assert.Equal(2, client.CallbackRuns);
    }

    [Fact]
    public void After_the_player_ignores_a_failed_update_the_waiting_one_runs()
    {
        var failedUpdate = BeginUpdateThatFails();
        var updateOfSlot1 = BeginUpdateThatMustWait(slot: 1);

        client.TapButton(Ignore);
        client.WaitForEndOf(failedUpdate);
        client.WaitForEndOf(updateOfSlot1);

        Assert.EndsWith("btSlotID=1", client.Requests[^1]);
        Assert.True(Account.IsIdle);

        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void After_the_screen_of_a_failed_update_closes_the_waiting_one_runs()
    {
        var failedUpdate = BeginUpdateThatFails();
        var updateOfSlot1 = BeginUpdateThatMustWait(slot: 1);

        client.ChangeScene();
        client.WaitForEndOf(failedUpdate);
        client.WaitForEndOf(updateOfSlot1);

        Assert.EndsWith("btSlotID=1", client.Requests[^1]);
        Assert.True(Account.IsIdle);

        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void After_the_question_about_a_failed_update_is_destroyed_the_waiting_one_runs()
    {
        var failedUpdate = BeginUpdateThatFails();
        var updateOfSlot1 = BeginUpdateThatMustWait(slot: 1);

        KQ_UIBase.a_vCurrentUI!.DestroyUI(client.Widget("popup_msgbox"));
        client.WaitForEndOf(failedUpdate);
        client.WaitForEndOf(updateOfSlot1);

        Assert.EndsWith("btSlotID=1", client.Requests[^1]);
        Assert.True(Account.IsIdle);

        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void The_account_stays_in_sync_if_the_player_ignores_that_an_update_could_not_begin()
    {
        client.PlanReply(kq_begin_update, NoReply);
        var request = BeginToSelectHero();
        client.TapButton(Ignore);
        client.WaitForEndOf(request);

        // The change was never sent, so the service cannot have made it.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_is_out_of_sync_if_the_player_ignores_that_the_reply_to_a_change_was_lost()
    {
        client.PlanReply(kq_character_select, NoReply);
        var request = BeginToSelectHero();
        client.TapButton(Ignore);
        client.WaitForEndOf(request);

        // The service may have made the change.
        Assert.False(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_is_out_of_sync_if_a_change_without_a_reply_is_retried_but_the_retry_cannot_begin()
    {
        client.PlanReply(kq_character_select, NoReply);
        var request = BeginToSelectHero();
        client.WaitForMessageBox(ConnectionError);

        // The retry fails at its first call, and the player gives up.
        client.PlanReply(kq_begin_update, NoReply);
        client.TapButton(Retry);
        client.TapButton(Ignore);
        client.WaitForEndOf(request);

        // The service may have made the change at the first attempt.
        Assert.False(Account.IsSyncAPI());
    }

    [Fact]
    public void The_account_stays_in_sync_if_the_player_ignores_the_lost_reply_to_a_call_that_changes_nothing()
    {
        client.PlanReply(kq_load_resource, NoReply);
        var request = BeginUpdate(STEP.API_LOAD_RESOURCE);
        client.TapButton(Ignore);
        client.WaitForEndOf(request);

        // The game only wanted to read the resources.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void An_update_continues_after_its_screen_is_closed()
    {
        // The update runs on the screen, which closes before the reply arrives.
        KQ_UIBase.a_vCurrentUI!.Start(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.CountedCallback));
        client.ChangeScene();
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void An_update_fails_if_another_device_has_taken_the_account_over()
    {
        client.PlanReply(kq_begin_update, TakenOver);

        client.WaitForEndOf(BeginToSelectHero());
        client.WaitForMessageBox("text_key_change_device_caution");

        // To play on here, the player has to load the account again. That does not repeat the failed update.
        client.WaitForEndOf(client.StartCoroutine(Account.Load(onFinish: null)));
        Assert.True(Account.IsIdle);
        Assert.Equal(0, client.CallbackRuns);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    [Fact]
    public void The_game_stops_waiting_for_the_result_of_a_stage_if_another_device_has_taken_the_account_over()
    {
        client.PlanReply(kq_begin_update, TakenOver);

        // The hero has just finished a stage, and the game waits for its result.
        Account.m_bAPI_STAGE_RESULT = true;
        Assert.False(Account.IsIdle);

        // Any update can find out that another device has the account. Then the result will never arrive.
        client.WaitForEndOf(BeginToSelectHero());

        Assert.True(Account.IsIdle);
    }

    [Fact]
    public void Retry_loads_the_account_instead_of_repeating_a_change_whose_reply_makes_no_sense()
    {
        // The service has saved the progress of missions, but its reply contains no missions.
        client.PlanReply(kq_commit_update_mission, Reply("Result=0"));
        var request = BeginUpdate(STEP.API_COMMIT_UPDATE_MISSION);
        client.TapButton(Retry);
        client.WaitForEndOf(request);

        // If the game sent the change again, the service could make it twice.
        Assert.Single(client.Calls, "kq_commit_update_mission");
        Assert.Contains("kq_load_data", client.Calls);
        Assert.True(Account.IsSyncAPI());

        Assert.True(Account.m_bAPIResultFail);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void Retry_loads_the_account_instead_of_repeating_a_change_after_the_game_has_thrown_an_exception()
    {
        // The service creates a hero. But the selected slot does not exist, because heroes only have the slots 0 to 2.
        // So the game throws an exception when it handles the reply.
        const int MissingSlot = 3;
        Account.LoadAccount(Row($"API Version=1, Slot Index={MissingSlot}"));
        client.PlanReply(kq_create_char, Reply("Result=0, SerialNo=12"));
        client.ExpectError(nameof(KQ_AccountCtrl.OnAPI_CREATE_CHAR));

        var request = BeginUpdate(STEP.API_CREATE_CHAR);
        client.TapButton(Retry);
        client.WaitForEndOf(request);

        // If the game sent the call again, the service could create another hero.
        Assert.Single(client.Calls, "kq_create_char");
        Assert.Contains("kq_load_data", client.Calls);
        Assert.True(Account.IsSyncAPI());

        Assert.True(Account.m_bAPIResultFail);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void The_account_is_out_of_sync_if_the_player_ignores_that_the_reply_to_a_change_makes_no_sense()
    {
        // The service has saved the progress of missions, but its reply contains no missions.
        client.PlanReply(kq_commit_update_mission, Reply("Result=0"));
        var request = BeginUpdate(STEP.API_COMMIT_UPDATE_MISSION);
        client.TapButton(Ignore);
        client.WaitForEndOf(request);

        Assert.False(Account.IsSyncAPI());

        // The game has neither sent the change again nor loaded the account.
        Assert.Single(client.Calls, "kq_commit_update_mission");
        Assert.DoesNotContain("kq_load_data", client.Calls);

        Assert.True(Account.m_bAPIResultFail);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Theory]
    [InlineData("Result=-1, SerialNo=12")] // This result means a failure.
    [InlineData("Result=0, SerialNo=0")] // The hero has got no number.
    public void The_player_is_told_if_a_hero_could_not_be_created(string refusal)
    {
        client.PlanReply(kq_create_char, Reply(refusal));

        Account.ResetSlotIndex(1);
        client.Run(
            Account.DoAPI_CREATE_CHAR(btSlot: 1, KQ_InfluenceType.Deva, KQ_ElementType.Ice, client.CountedCallback)
        );

        client.WaitForMessageBox("text_key_ui_create_char_refused");
        Assert.Equal(0, client.CallbackRuns);

        // The hero has no number, so they do not exist for the service.
        Assert.Equal(0, Account.GetCharacterDB()!.a_lSerialNO);

        // The player can try it again.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void The_request_for_a_new_hero_contains_the_slot_the_origin_and_the_element()
    {
        Account.ResetSlotIndex(1);
        client.Run(
            Account.DoAPI_CREATE_CHAR(btSlot: 1, KQ_InfluenceType.Deva, KQ_ElementType.Ice, client.CountedCallback)
        );

        // The origin Deva has the number 3, and the element ice the number 1.
        string request = client.Requests.Single(request => request.StartsWith("kq_create_char"));
        Assert.EndsWith("btSlotID=1&btCategoryID=3&iElement=1", request);
    }

    [Theory]
    [InlineData(STEP.API_ITEM_MIX)]
    [InlineData(STEP.API_GUILD_LOAD_RANK)] // This brings no item.
    [InlineData(STEP.API_MISSION_GETREWARD)] // The reward waits.
    [InlineData(STEP.API_MAIL_GETREWARD)]
    public void With_a_full_bag_most_updates_are_not_sent(STEP step)
    {
        FillBag();

        client.Run(Account.APIUpdate(step, client.CountedCallback));

        client.WaitForMessageBox("text_key_error_inven_full");
        Assert.Empty(client.Requests);

        Assert.True(Account.m_bAPIResultFail);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Theory]
    [InlineData(STEP.API_ITEM_SELL)] // This makes room.
    [InlineData(STEP.API_STAGE_RESULT)] // The player has earned the rewards of the stage.
    [InlineData(STEP.API_CHARACTER_REVIVAL)] // The player has only seconds for this.
    public void A_full_bag_does_not_stop_updates_without_which_the_player_would_lose_something(STEP step)
    {
        FillBag();

        Assert.False(Account.IsFullInventory(step));
    }

    /// <summary>The player can let the game repeat a stage. It adds up the rewards of all runs.</summary>
    [Fact]
    public void The_game_stops_repeating_a_stage_when_a_reward_does_not_fit_into_the_bag()
    {
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_AccountMGR.a_inst.a_vContinuityReward = new();
        FillBag();

        client.Run(Account.APIUpdate(STEP.API_MYSTERY_LOAD_REWARD, client.CountedCallback));

        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);

        // The sum of the rewards is deleted, so that the next repetition begins with 0.
        Assert.Null(KQ_AccountMGR.a_inst.a_vContinuityReward);
    }

    [Fact]
    public void With_a_full_bag_the_player_can_still_select_a_hero()
    {
        FillBag();

        client.WaitForEndOf(BeginToSelectHero());

        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void An_account_that_is_out_of_sync_must_be_loaded_before_it_can_change()
    {
        // The player wants to select a hero, and is asked to load the account first.
        Account.a_bDBSync = false;
        client.WaitForEndOf(BeginToSelectHero());
        client.WaitForMessageBox("text_key_error_dbsync");
        Assert.Empty(client.Requests);

        client.TapButton("text_key_ui_continue");
        client.WaitFor(Account.IsSyncAPI);

        // The game has loaded everything, from the login to the chat groups.
        Assert.Equal("kq_login", client.Calls.First());
        Assert.Equal("kq_load_chat_group", client.Calls.Last());

        // But it has not selected the hero. The player has to do that again.
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void Changes_requested_during_a_reload_are_not_sent_and_open_no_second_question()
    {
        // The account is out of sync, so the player lets the game load it again.
        Account.a_bDBSync = false;
        client.WaitForEndOf(BeginToSelectHero());
        client.TapButton("text_key_ui_continue");

        // Before that is done, the player selects the hero again.
        client.WaitForEndOf(BeginToSelectHero());

        // The second request has failed without a question.
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(client.CanTap(Localization.Get("text_key_ui_continue")));
        client.WaitFor(Account.IsSyncAPI);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    /// <summary>The skill screen must not wait for a change that the player has given up.</summary>
    [Fact]
    public void The_skill_screen_is_told_if_the_player_does_not_want_to_load_the_account()
    {
        Account.a_bDBSync = false;
        client.WaitForEndOf(BeginToSelectHero());

        // The skill screen is disabled, because this test only needs its method for failures.
        var skillScreen = new SceneObject("skills").Add(new SkillScreenWithFailures { Enabled = false });

        client.TapButton("text_key_ui_cancel");

        Assert.Equal(1, skillScreen.FailureCount);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void Offline_updates_and_saves_complete_without_sending_anything()
    {
        KQ_ResMGR.a_inst.a_bOFFLINE = true;

        client.WaitForEndOf(BeginToSelectHero());
        Assert.Equal(1, client.CallbackRuns);

        client.Run(Account.Save(client.CountedCallback));
        Assert.Equal(2, client.CallbackRuns);

        Assert.Empty(client.Requests);
    }

    /// <summary>The progress of missions is not sent at once, but for example after a purchase.</summary>
    [Fact]
    public void After_a_purchase_the_progress_of_missions_is_sent_and_committed_in_one_update()
    {
        // The player has earned 30 gold, which counts for a mission.
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000));
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.earn_gold, 30);

        // The service will accept this progress. The mission has the GUID 101.
        const int Accepted = 0;
        client.PlanReply(kq_mission_update, ListReply(Accepted));
        client.PlanReply(kq_commit_update_mission, Reply("Result=0", "GUID=101, Progress=30"));

        // The player buys something.
        Account.OnAPIUpdateComplete(STEP.API_SHOP_PURCHASE);
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(["kq_begin_update", "kq_mission_update", "kq_commit_update_mission"], client.Calls);

        // Updates of missions have the type 1, and all others the type 0.
        Assert.EndsWith("&btUpdateType=1", client.Requests[0]);

        // The column v9 is the progress.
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

    /// <summary>
    /// Most replies begin with a result code. This one has none: its first table contains the resources.
    /// </summary>
    [Fact]
    public void Loading_resources_reads_the_first_table_of_the_reply()
    {
        client.PlanReply(kq_load_resource, Reply(SevenGold, EightGold));

        client.Run(Account.DoAPI_LOAD_RESOURCE(client.CountedCallback));

        Assert.Equal(7, Account.a_lGold);
        Assert.False(Account.m_bAPIResultFail);
        Assert.Equal(1, client.CallbackRuns);
    }

    /// <summary>Only the first table of this reply can contain resources.</summary>
    [Fact]
    public void Loading_resources_fails_and_keeps_the_old_amounts_if_the_first_table_is_empty()
    {
        long oldGold = Account.a_lGold;
        const string emptyTable = "";
        client.PlanReply(kq_load_resource, Reply(emptyTable, EightGold));

        client.Run(Account.DoAPI_LOAD_RESOURCE(client.CountedCallback));

        Assert.Equal(oldGold, Account.a_lGold);
        Assert.True(Account.m_bAPIResultFail);

        // This callback also runs after a failure.
        Assert.Equal(1, client.CallbackRuns);
    }

    private Coroutine BeginToSelectHero() =>
        client.StartCoroutine(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.CountedCallback));

    /// <summary>Begins an update whose call gets the value 1 for each of its parameters.</summary>
    private Coroutine BeginUpdate(STEP step)
    {
        var parameters = CallTable.ParametersOf(StepTable.Find(StepRoute.Update, step)!.Call);
        object[] values = [.. parameters.Select(name => name is "TOKEN" or "strDeviceID" ? "1" : (object)1)];
        return client.StartCoroutine(Account.APIUpdate(step, client.CountedCallback, values));
    }

    /// <summary>Fills the bag with the starting gear.</summary>
    private void FillBag()
    {
        var hero = Account.GetCharacterDB()!;
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(hero);
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count;
    }

    /// <summary>Begins an update that gets no reply, and waits until the game asks whether to retry.</summary>
    private Coroutine BeginUpdateThatFails() => BeginUpdateThatFails(kq_character_select, NoReply);

    /// <summary>Begins an update, and waits until the game asks whether to retry.</summary>
    private Coroutine BeginUpdateThatFails(KQ_API call, string badReply)
    {
        client.PlanReply(call, badReply);
        var update = BeginToSelectHero();
        client.WaitForMessageBox(ConnectionError);
        return update;
    }

    /// <summary>Begins to select another hero, without a callback, and checks that this sends nothing yet.</summary>
    private Coroutine BeginUpdateThatMustWait(byte slot)
    {
        int requestCount = client.Requests.Count;
        var update = client.StartCoroutine(Account.DoAPI_CHARACTER_SELECT(slot, onFinish: null));
        client.Step(5);
        Assert.Equal(requestCount, client.Requests.Count);
        return update;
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
