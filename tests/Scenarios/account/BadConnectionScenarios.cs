using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class BadConnectionScenarios : IDisposable
{
    private static readonly string[] SignInSteps = [SignInCalls.Current, SignInCalls.Choose, SignInCalls.Verify];

    // Every call from the sign-in to a saved character. The account data is loaded twice on the way.
    private static readonly KQ_API[] Chain =
    [
        kq_change_accid,
        kq_server_list,
        kq_check_app_version,
        kq_login,
        kq_load_nick,
        kq_save_nick,
        kq_load_acc,
        kq_load_data,
        kq_guild_load,
        kq_load_shop,
        kq_load_mail,
        kq_load_costume,
        kq_load_chat_group,
        kq_begin_update,
        kq_create_char,
        kq_character_select,
        kq_begin_save,
        kq_save_acc,
        kq_save_resource,
        kq_save_char,
        kq_save_item,
        kq_save_skill,
        kq_commit_save,
        kq_beforehand_load_firend,
        kq_save_char_ancient,
    ];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(Fault.Refused, 2, true)]
    [InlineData(Fault.Lost, 2, true)]
    [InlineData(Fault.Cut, 1, true)]
    [InlineData(Fault.Lost, 1, false)]
    [InlineData(Fault.Slow, 1, false)]
    public void A_fault_in_every_request_from_sign_in_to_saving_costs_only_retries(Fault fault, int times, bool asks)
    {
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        foreach (var call in Chain)
            scenario.Faults.Fail(call, fault, times);
        foreach (string call in asks ? SignInSteps : [])
            scenario.Faults.Fail(call, fault);

        var player = PlayTheChain(scenario.Start());

        Assert.Equal(asks ? Chain.Length + SignInSteps.Length : 0, player.Retries);
    }

    [Fact]
    public void Requests_that_arrive_twice_take_effect_once()
    {
        var player = scenario.Start();
        var transport = player.Ask(() => Web.Transport);
        Web.Transport = async (request, abort) =>
        {
            await transport(request, abort).ConfigureAwait(false);
            return await transport(request, abort).ConfigureAwait(false);
        };

        Assert.Equal(0, PlayTheChain(player).Retries);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Restarting_the_game_or_service_during_any_request_leaves_the_account_intact(bool sceneGoes)
    {
        var untried = Chain.ToHashSet();

        // This call is only sent after a hero creation that was not interrupted.
        untried.RemoveWhere(call => sceneGoes && call == kq_save_char_ancient);
        var player = scenario.Start();
        var transport = player.Ask(() => Web.Transport);
        Web.Transport = (request, abort) =>
        {
            if (untried.RemoveWhere(call => request.Address.Contains($"/{call}.")) > 0)
                player.Client.Post(sceneGoes ? () => KQ_ResMGR.a_inst.Restart() : scenario.Service.Restart);
            return transport(request, abort);
        };

        // A restart can end a round early, so later rounds test the remaining calls.
        for (int round = 0; round < Chain.Length && untried.Count > 0; round++)
        {
            var saving = player.SignIn().StartAndReturn("burster").Account.Start(player.Account.Save(null));
            player.AcceptQuestionsUntil(() => saving.IsDone);
            KQ_ResMGR.a_inst.Restart();
        }

        Assert.Empty(untried);
        Assert.Equal("Play", player.SignIn().Choose("burster").TextOf("start"));
        Assert.True(player.Account.IsSyncAPI());
        AssertOneOfEverything();
    }

    [Theory]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void An_account_takeover_succeeds_on_retry_after_a_lost_reply(Fault fault, int times)
    {
        var first = scenario.Start().SignIn();
        scenario.Faults.Fail(kq_chg_device, fault, times);
        var second = scenario.Start("second");
        second.TapButton("text_key_ui_continue");
        second.WaitAndTap("Aldric");

        second.SignIn().StartAndReturn("burster");

        first.WaitForBox("text_key_change_device_caution");
        Assert.Equal(1, second.Retries);
        AssertOneOfEverything();
    }

    [Fact]
    public void A_stalled_hero_creation_succeeds_after_the_service_restarts()
    {
        scenario.RealTime = true;
        var player = scenario.Start().SignIn();
        scenario.Faults.Fail(kq_create_char, Fault.Stalled, 2);
        player.Choose("burster").Tap("start");
        player.WaitFor(() => scenario.Faults.CountOf(kq_create_char) > 0);
        Time.LongestStep = 2;
        player.WaitFor(() => player.Shows(Localization.Get("text_key_error_connect")), seconds: 2);

        scenario.Service.Restart();
        player.AcceptQuestionsUntil(() => player.Account.GetCharDB(0)!.a_vITEMs.Count > 0);

        AssertOneOfEverything();
    }

    [Fact]
    public void Repeated_taps_send_one_request()
    {
        var player = scenario.Start().SignIn();
        player.Choose("burster");
        var buttons = new[] { "start", "start", "saber", "start" }
            .Select(name => player.Widget(name).Get<Button>()!)
            .ToList();

        // Several clicks can happen in the same frame, before a popup blocks them.
        buttons.ForEach(button => button.Clicked.ForEach(callback => callback.Run()));
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);

        Assert.Equal(1, scenario.Faults.CountOf(kq_create_char));
        AssertOneOfEverything();
    }

    [Fact]
    public void Creating_a_hero_again_after_a_lost_reply_loads_the_existing_one()
    {
        var player = scenario.Start().SignIn();
        scenario.Faults.Fail(kq_create_char, Fault.Lost, 2);
        player.Choose("burster").Tap("start");
        player.TapButton("text_key_ui_ignore");
        player.SignIn();
        Assert.Equal("Create", player.TextOf("start"));

        player.Choose("burster").Tap("start");
        player.WaitForBox("text_key_error_dbsync");
        player.AcceptQuestionsUntil(() => player.CanTap("start") && player.TextOf("start") == "Play");

        Assert.Equal(2, scenario.Faults.CountOf(kq_create_char));
        AssertOneOfEverything();
    }

    private Player PlayTheChain(Player player)
    {
        player.SignIn().StartAndReturn("burster").StartAndReturn("burster");
        foreach (var routine in new[] { player.Account.Save(null), player.Account.Load(null) })
        {
            var running = player.Account.Start(routine);
            player.AcceptQuestionsUntil(() => running.IsDone);
        }

        Assert.True(player.Account.IsSyncAPI());
        Assert.Equal(("Aldric", 10), (player.Account.a_strNickName, player.Account.GetCharacterDB()!.a_vITEMs.Count));
        AssertOneOfEverything();
        return player;
    }

    private void AssertOneOfEverything() =>
        Assert.Equal(
            "1 1 1 10",
            scenario
                .Service.Run(() =>
                    scenario.Service.Db.QueryScalar<string>(
                        $"""
                        SELECT concat_ws(' ', (SELECT count(*) FROM local_player), (SELECT count(*) FROM account),
                            (SELECT count(*) FROM character), (SELECT count(*) FROM item))
                        """
                    )
                )
                .Result
        );
}
