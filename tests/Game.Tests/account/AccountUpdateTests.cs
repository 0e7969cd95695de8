using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

public sealed class AccountUpdateTests : IDisposable
{
    private const string Retry = "text_key_ui_popup_retry";
    private const string Ignore = "text_key_ui_ignore";
    private const string ConnectError = "text_key_error_connect";

    private readonly AccountClient client = new();

    public static TheoryData<KQ_API, string> Failures =>
        new()
        {
            { kq_begin_update, Lost },
            { kq_begin_update, Reply() },
            { kq_begin_update, Reply("Result=-1") },
            { kq_character_select, Lost },
            { kq_character_select, Row("result=1").ToString() },
            { kq_character_select, Reply("") },
            { kq_character_select, Reply("Result=0")[..20] },
        };

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(-5)]
    public void An_update_shows_the_wait_popup_until_it_completes(int beginResult)
    {
        client.Plan(kq_begin_update, Reply($"Result={beginResult}", "File Version=9"));
        client.Plan(kq_character_select, Reply("Result=0", "Slot Index=2"));

        var request = Select();
        Assert.NotNull(client.Find("popup_wait"));
        Assert.False(Account.IsSyncAPI());
        client.Finish(request);
        client.Step();

        Assert.Equal(["kq_begin_update", "kq_character_select"], client.Calls);
        Assert.EndsWith("&btUpdateType=0", client.Requests[0]);
        Assert.Equal(1, client.Completions);
        Assert.Equal(2, (int)Account.a_btSlotIndex);
        Assert.Equal(9L, Account.m_lVerFILE);
        Assert.Equal(1L, Account.m_lVerAPI);
        Assert.Null(client.Find("popup_wait"));
        Assert.True(Account.IsSyncAPI());
    }

    [Theory]
    [MemberData(nameof(Failures))]
    public void A_failed_call_waits_for_the_player_and_retry_repeats_the_same_update(KQ_API call, string answer)
    {
        client.Plan(call, answer);
        var request = Select();
        client.WaitForBox(ConnectError);
        int sent = client.Requests.Count;
        client.Wait(2);
        Assert.Equal(sent, client.Requests.Count);
        Assert.Null(client.Find("popup_wait"));

        client.TapButton(Retry);
        client.Finish(request);
        client.Finish(Select());

        Assert.Equal(client.Requests[0], client.Requests[sent]);
        Assert.NotEqual(client.Requests[0], client.Requests[^2]);
        Assert.Equal(2, client.Completions);
    }

    [Theory]
    [InlineData("ignored")]
    [InlineData("scene changed")]
    [InlineData("box destroyed")]
    public void An_abandoned_request_never_completes_but_the_next_queued_one_runs(string how)
    {
        client.Plan(kq_character_select, Lost);
        var first = Select();
        client.WaitForBox(ConnectError);
        var second = client.Begin(Account.DoAPI_CHARACTER_SELECT(1, null));
        client.Step(5);
        Assert.Equal(3, client.Requests.Count);

        if (how == "ignored")
            client.TapButton(Ignore);
        else if (how == "scene changed")
            client.ChangeScene();
        else
            KQ_UIBase.a_vCurrentUI!.DestroyUI(client.Widget("popup_msgbox"));
        client.Finish(first);
        client.Finish(second);

        Assert.EndsWith("btSlotID=1", client.Requests[^1]);
        Assert.Equal((0, false), (client.Completions, Account.m_bAPIProcess));
    }

    [Theory]
    [InlineData(STEP.API_CHARACTER_SELECT, new[] { kq_begin_update }, true)]
    [InlineData(STEP.API_CHARACTER_SELECT, new[] { kq_character_select }, false)]
    [InlineData(STEP.API_CHARACTER_SELECT, new[] { kq_character_select, kq_begin_update }, false)]
    [InlineData(STEP.API_LOAD_RESOURCE, new[] { kq_load_resource }, true)]
    public void Ignoring_an_error_keeps_the_account_in_sync_only_if_nothing_can_have_changed(
        STEP step,
        KQ_API[] lostInTurn,
        bool inSync
    )
    {
        client.Plan(lostInTurn[0], Lost);
        var request = client.Begin(Account.APIUpdate(step, null, ValuesFor(step)));
        client.WaitForBox(ConnectError);
        foreach (var call in lostInTurn.Skip(1))
        {
            client.Plan(call, Lost);
            client.TapButton(Retry);
        }

        client.TapButton(Ignore);
        client.Finish(request);

        Assert.Equal(inSync, Account.IsSyncAPI());
    }

    [Fact]
    public void A_request_continues_after_its_screen_is_closed()
    {
        KQ_UIBase.a_vCurrentUI!.Start(Account.DoAPI_CHARACTER_SELECT(0, client.Completion));
        client.ChangeScene();
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void A_request_fails_when_another_device_takes_over_and_does_not_disturb_the_next_load()
    {
        client.Plan(kq_begin_update, Reply("Result=-2"));
        Account.m_bAPI_STAGE_RESULT = true;
        client.Finish(Select());
        client.WaitForBox("text_key_change_device_caution");
        Assert.Equal((false, false), (Account.m_bAPIProcess, Account.m_bAPI_STAGE_RESULT));

        var load = client.Begin(Account.Load(null));
        client.WaitFor(() => !Account.m_bAPIProcess);

        Assert.True(load.IsDone);
        Assert.Equal(0, client.Completions);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    [Theory]
    [InlineData(Retry, false)]
    [InlineData(Retry, true)]
    [InlineData(Ignore, false)]
    public void Changes_made_by_the_service_are_not_requested_again_if_the_client_cannot_apply_them(
        string button,
        bool handlerThrows
    )
    {
        // Without a current slot, the handler for character creation throws. The handler for mission updates rejects a
        // reply without rows.
        var (step, call) = handlerThrows
            ? (STEP.API_CREATE_CHAR, kq_create_char)
            : (STEP.API_COMMIT_UPDATE_MISSION, kq_commit_update_mission);
        Account.LoadAccount(Row("API Version=1, Slot Index=3"));
        client.Plan(call, Reply("Result=0, SerialNo=12"));
        if (handlerThrows)
            client.ExpectError(nameof(KQ_AccountCtrl.OnAPI_CREATE_CHAR));

        var request = client.Begin(Account.APIUpdate(step, client.Completion, ValuesFor(step)));
        client.TapButton(button);
        client.Finish(request);

        Assert.Single(client.Calls, $"{call}");
        Assert.Equal((button == Retry, button == Retry), (client.Calls.Contains("kq_load_data"), Account.IsSyncAPI()));
        Assert.Equal((0, true), (client.Completions, Account.m_bAPIResultFail));
    }

    [Theory]
    [InlineData("Result=-1, SerialNo=12")]
    [InlineData("Result=0, SerialNo=0")]
    public void A_refused_hero_creation_shows_a_message(string row)
    {
        client.Plan(kq_create_char, Reply(row));
        Account.ResetSlotIndex(1);

        client.Run(Account.DoAPI_CREATE_CHAR(1, KQ_InfluenceType.Deva, KQ_ElementType.Ice, client.Completion));

        client.WaitForBox("text_key_ui_create_char_refused");
        Assert.EndsWith("btSlotID=1&btCategoryID=3&iElement=1", client.Requests[1]);
        Assert.Equal((0, 0, true), (client.Completions, Account.GetCharacterDB()!.a_lSerialNO, Account.IsSyncAPI()));
    }

    [Fact]
    public void A_full_bag_refuses_item_rewards_and_stops_repeated_runs()
    {
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(Account.GetCharacterDB());
        Account.GetCharacterDB()!.a_iInvenCountMAX = Account.GetCharacterDB()!.a_vITEMs.Count;
        client.Finish(Select());
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_AccountMGR.a_inst.a_vContinuityReward = new();

        client.Run(Account.APIUpdate(STEP.API_MYSTERY_LOAD_REWARD, client.Completion));

        client.WaitForBox("text_key_error_inven_full");
        Assert.Equal((1, 2, true), (client.Completions, client.Requests.Count, Account.m_bAPIResultFail));
        Assert.Equal((false, null), (KQ_GameMGR.a_bConsecutivelyFlag, KQ_AccountMGR.a_inst.a_vContinuityReward));
    }

    [Fact]
    public void A_request_while_out_of_sync_offers_to_reload_the_account()
    {
        Account.a_bDBSync = false;
        client.Finish(Select());
        client.WaitForBox("text_key_error_dbsync");
        Assert.Empty(client.Requests);

        client.TapButton("text_key_ui_continue");
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(
            ("kq_login", "kq_load_chat_group", 0),
            (client.Calls.First(), client.Calls.Last(), client.Completions)
        );
    }

    [Fact]
    public void Changes_requested_during_a_reload_are_not_sent_and_open_no_second_question()
    {
        Account.a_bDBSync = false;
        client.Finish(Select());
        client.TapButton("text_key_ui_continue");
        client.Finish(Select());
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(client.CanTap(Localization.Get("text_key_ui_continue")));

        client.WaitFor(Account.IsSyncAPI);
        Assert.DoesNotContain("kq_character_select", client.Calls);
    }

    [Fact]
    public void Offline_requests_complete_without_sending_anything()
    {
        KQ_ResMGR.a_inst.a_bOFFLINE = true;

        client.Finish(Select());
        client.Run(Account.Save(client.Completion));

        Assert.Equal((2, 0), (client.Completions, client.Requests.Count));
    }

    [Fact]
    public void Mission_progress_is_sent_and_committed_in_one_update()
    {
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000));
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.earn_gold, 30);
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=101, Progress=30"));

        Account.OnAPIUpdateComplete(STEP.API_SHOP_PURCHASE);
        client.WaitFor(Account.IsSyncAPI);

        Assert.Equal(["kq_begin_update", "kq_mission_update", "kq_commit_update_mission"], client.Calls);
        Assert.EndsWith("&btUpdateType=1", client.Requests[0]);
        Assert.Contains("\"v9\":\"30\"", Uri.UnescapeDataString(client.Requests[1]));
        Assert.False(KQ_MissionMGR.a_inst.Missions[0].a_bUpdate);
    }

    [Fact]
    public void Completions_are_delivered_only_to_screens_with_a_handler_for_the_step()
    {
        var screen = new SceneObject("skills").Add<SkillScreen>();

        foreach (var step in new[] { STEP.API_SKILL_LEARN, STEP.API_ITEM_GROW, STEP.API_MISSIONS_UPDATE })
            Account.OnAPIUpdateComplete(step);

        Assert.Equal(1, screen.Learned);
    }

    [Theory]
    [InlineData("Type=1, Count=7", 7, false)]
    [InlineData("", 100, true)]
    public void The_resource_reload_reads_the_first_table(string rows, int gold, bool failed)
    {
        client.Plan(kq_load_resource, Reply(rows, "Type=1, Count=8"));

        client.Run(Account.DoAPI_LOAD_RESOURCE(client.Completion));

        Assert.Equal((gold, failed, 1), (Account.a_lGold, Account.m_bAPIResultFail, client.Completions));
    }

    [Fact]
    public void Declining_the_reload_counts_as_a_failed_update_on_the_skill_screen()
    {
        Account.ResetSTEP(KQ_AccountCtrl.STEP.Completed);
        client.Finish(Select());
        var screen = new SceneObject("skills").Add(new FailingSkillScreen { Enabled = false });

        client.TapButton("text_key_ui_cancel");

        Assert.Equal((1, 0), (screen.Failed, client.Completions));
    }

    private static object[] ValuesFor(STEP step) =>
        [
            .. CallTable
                .ParametersOf(StepTable.Find(StepRoute.Update, step)!.Call)
                .Select(name => name is "TOKEN" or "strDeviceID" ? "1" : (object)1),
        ];

    private Coroutine Select() => client.Begin(Account.DoAPI_CHARACTER_SELECT(0, client.Completion));

    private sealed class SkillScreen : KQ_UIBase
    {
        public int Learned { get; private set; }

        public void OnAPI_SKILL_LEARN_COMPLETE() => Learned++;
    }

    private sealed class FailingSkillScreen : KQ_SkillUI
    {
        public int Failed { get; private set; }

        public override void OnAPI_SKILL_UPDATE_FAILED() => Failed++;
    }
}
