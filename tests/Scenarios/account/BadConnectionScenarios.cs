using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a bad connection or a restart at any moment between the first start and the first saved hero neither
/// loses nor duplicates anything.
/// </summary>
public sealed class BadConnectionScenarios : IDisposable
{
    private static readonly string[] SignInRequests = [SignInCalls.Current, SignInCalls.Choose, SignInCalls.Verify];

    /// <summary>All other requests that <see cref="CreateAndSaveHero"/> sends.</summary>
    private static readonly KQ_API[] GameRequests =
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

    /// <summary>Number of items with which a new hero begins.</summary>
    private const int StartItemCount = 10;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// The game repeats a request once by itself if the transfer fails. A reply that was cut off has arrived, but can't
    /// be read. Then the game asks the player at once whether to retry.
    /// </summary>
    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void Every_request_from_sign_in_to_saving_can_be_retried(Fault fault, int faultsUntilTheGameAsks)
    {
        foreach (var request in GameRequests)
            scenario.Faults.Fail(request, fault, faultsUntilTheGameAsks);

        // The game repeats none of these by itself.
        foreach (string request in SignInRequests)
            scenario.Faults.Fail(request, fault);

        var player = scenario.Start();
        CreateAndSaveHero(player);

        // The game has asked once about each request, and the player has agreed to retry.
        Assert.Equal(GameRequests.Length + SignInRequests.Length, player.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Theory]
    [InlineData(Fault.Lost)]
    [InlineData(Fault.Slow)]
    public void Requests_that_fail_only_once_or_take_longer_do_not_bother_the_player(Fault fault)
    {
        // Each request fails or is slow once. The game repeats a failed request by itself.
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        foreach (var request in GameRequests)
            scenario.Faults.Fail(request, fault);

        var player = scenario.Start();
        CreateAndSaveHero(player);

        // The game has never asked the player whether to retry.
        Assert.Equal(0, player.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Requests_that_arrive_twice_take_effect_once()
    {
        var player = scenario.Start();

        // Send each request twice, as if it had been repeated after a lost reply. The game gets only the second reply.
        var send = player.Ask(() => Web.Transport);
        Web.Transport = async (request, abort) =>
        {
            await send(request, abort).ConfigureAwait(false);
            return await send(request, abort).ConfigureAwait(false);
        };

        CreateAndSaveHero(player);

        // The game has never asked the player whether to retry.
        Assert.Equal(0, player.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Restarting_the_game_during_any_request_leaves_the_account_intact()
    {
        // This request is only sent after a hero creation that was not interrupted.
        var requests = GameRequests.Except([kq_save_char_ancient]);

        // Create a hero and save the account several times, until the game has restarted once during each request.
        RestartDuringEach(requests, restart: () => KQ_ResMGR.a_inst.Restart());
    }

    /// <summary>
    /// The player creates a hero and saves the account, until the service has restarted once during each request.
    /// </summary>
    [Fact]
    public void Restarting_the_service_during_any_request_leaves_the_account_intact() =>
        RestartDuringEach(GameRequests, restart: scenario.Service.Restart);

    [Theory]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void Moving_the_account_to_another_device_can_be_retried(Fault fault, int faultsUntilTheGameAsks)
    {
        var oldDevice = scenario.Start().SignIn();

        // The game repeats a lost request once by itself. A reply that was cut off can't be read, so the game asks the
        // player at once.
        scenario.Faults.Fail(kq_chg_device, fault, faultsUntilTheGameAsks);

        // Sign in on another device, as the same player.
        var newDevice = scenario.Start("second");
        newDevice.TapButton("text_key_ui_continue");
        newDevice.WaitAndTap("Aldric");
        newDevice.SignIn().StartAndReturn("burster");

        // The old device says that the account is in use elsewhere.
        oldDevice.WaitForBox("text_key_change_device_caution");

        // The player of the new device had to retry once.
        Assert.Equal(1, newDevice.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void A_stalled_hero_creation_succeeds_after_the_service_restarts()
    {
        // In most tests, each frame waits until all transfers have ended. Here one never ends.
        scenario.RealTime = true;
        var player = scenario.Start().SignIn();

        // The reply and that to the automatic repetition stop in the middle, and nothing more arrives.
        scenario.Faults.Fail(kq_create_char, Fault.Stalled, times: 2);
        player.Choose("burster").Tap("start");
        player.WaitFor(() => scenario.Faults.CountOf(kq_create_char) > 0);

        // Let time pass faster, until the game gives up waiting.
        Time.LongestStep = 2;
        player.WaitFor(() => player.Shows(Localization.Get("text_key_error_connect")), seconds: 2);

        scenario.Service.Restart();

        // Now the player agrees to retry, and the game gets the hero with their items.
        player.AcceptQuestionsUntil(() => player.Account.GetCharDB(btSlot: 0)!.a_vITEMs.Count > 0);

        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Several_clicks_in_one_frame_create_only_one_hero()
    {
        var player = scenario.Start().SignIn();
        player.Choose("burster");
        var start = player.Widget("start").Get<Button>()!;
        var otherClass = player.Widget("saber").Get<Button>()!;

        // Call the buttons directly, because a popup would block clicks from the next frame on.
        foreach (var button in new[] { start, start, otherClass, start })
            button.Clicked.ForEach(callback => callback.Run());
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);

        Assert.Equal(1, scenario.Faults.CountOf(kq_create_char));
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Creating_a_hero_again_after_a_lost_reply_loads_the_existing_one()
    {
        // The service creates the hero, but the game doesn't learn of it. The player ignores the error message.
        var player = scenario.Start().SignIn();
        scenario.Faults.Fail(kq_create_char, Fault.Lost, times: 2);
        player.Choose("burster").Tap("start");
        player.TapButton("text_key_ui_ignore");
        player.SignIn();
        Assert.Equal("Create", player.TextOf("start"));

        // At the second attempt, the game notices it and loads the account again.
        player.Choose("burster").Tap("start");
        player.WaitForBox("text_key_error_dbsync");
        player.AcceptQuestionsUntil(() => player.CanTap("start") && player.TextOf("start") == "Play");

        // Both requests belong to the first attempt, because the game repeats a failed request by itself.
        Assert.Equal(2, scenario.Faults.CountOf(kq_create_char));
        AssertServiceHasOneAccountWithOneHero();
    }

    /// <summary>Signs in as a new player, creates a hero, plays them, and saves and loads the account.</summary>
    private static void CreateAndSaveHero(Player player)
    {
        player.SignIn();

        // The first press creates the hero, and the second one selects them.
        player.StartAndReturn("burster");
        player.StartAndReturn("burster");

        var saving = player.Account.Start(player.Account.Save(onFinish: null));
        player.AcceptQuestionsUntil(() => saving.IsDone);
        var loading = player.Account.Start(player.Account.Load(onFinish: null));
        player.AcceptQuestionsUntil(() => loading.IsDone);

        Assert.True(player.Account.IsSyncAPI());
        Assert.Equal("Aldric", player.Account.a_strNickName);
        Assert.Equal(StartItemCount, player.Account.GetCharacterDB()!.a_vITEMs.Count);
    }

    /// <summary>
    /// Signs in, creates a hero and saves the account several times, until each request was interrupted by a restart.
    /// </summary>
    private void RestartDuringEach(IEnumerable<KQ_API> requests, Action restart)
    {
        var remaining = requests.ToHashSet();
        var player = scenario.Start();
        var send = player.Ask(() => Web.Transport);
        Web.Transport = (request, abort) =>
        {
            int interrupted = remaining.RemoveWhere(call => request.Address.Contains($"/{call}."));
            if (interrupted > 0)
                player.Client.Post(restart);
            return send(request, abort);
        };

        // A restart can end a round early, so later rounds test the remaining requests.
        for (int round = 0; round < GameRequests.Length && remaining.Count > 0; round++)
        {
            player.SignIn().StartAndReturn("burster");
            var saving = player.Account.Start(player.Account.Save(onFinish: null));
            player.AcceptQuestionsUntil(() => saving.IsDone);
            KQ_ResMGR.a_inst.Restart();
        }

        Assert.Empty(remaining);
        player.SignIn().Choose("burster");
        Assert.Equal("Play", player.TextOf("start"));
        Assert.True(player.Account.IsSyncAPI());
        AssertServiceHasOneAccountWithOneHero();
    }

    private void AssertServiceHasOneAccountWithOneHero()
    {
        Assert.Equal(1, Count($"SELECT count(*) FROM local_player"));
        Assert.Equal(1, Count($"SELECT count(*) FROM account"));
        Assert.Equal(1, Count($"SELECT count(*) FROM character"));
        Assert.Equal(StartItemCount, Count($"SELECT count(*) FROM item"));

        int Count(FormattableString query) => scenario.InService(service => service.Db.QueryScalar<int>(query));
    }
}
