using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a bad connection or a restart at any moment between the first start and the first saved hero neither
/// loses nor duplicates anything. When a request fails, the game repeats it once by itself. If that fails too, it asks
/// the player whether to retry. After a reply that was cut off, it asks at once.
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

    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void Every_request_from_sign_in_to_saving_can_be_retried(Fault fault, int failuresUntilTheGameAsks)
    {
        foreach (var request in GameRequests)
            scenario.Faults.Fail(request, fault, times: failuresUntilTheGameAsks);

        // The game never repeats these requests by itself, so it asks after the first failure.
        foreach (string request in SignInRequests)
            scenario.Faults.Fail(request, fault, times: 1);

        // The player agrees to every retry.
        var player = scenario.StartGame();
        CreateAndSaveHero(player);

        // The game has asked once for each request.
        int requestCount = GameRequests.Length + SignInRequests.Length;
        Assert.Equal(requestCount, player.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Theory]
    [InlineData(Fault.Lost)]
    [InlineData(Fault.Slow)]
    public void The_player_does_not_notice_if_each_request_is_slow_or_fails_once(Fault fault)
    {
        // Many requests are slow, so short delays keep the test short.
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        foreach (var request in GameRequests)
            scenario.Faults.Fail(request, fault, times: 1);

        var player = scenario.StartGame();
        CreateAndSaveHero(player);

        // The game has repeated the failed requests by itself, without asking the player.
        Assert.Equal(0, player.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void If_each_request_arrives_twice_the_player_still_gets_only_one_hero()
    {
        var player = scenario.StartGame();

        // The game sends all requests with this function. Replace it with one that sends each of them twice.
        var sendOnce = player.InGame(() => Web.Transport);
        Web.Transport = async (request, abort) =>
        {
            await sendOnce(request, abort).ConfigureAwait(false);
            return await sendOnce(request, abort).ConfigureAwait(false);
        };

        CreateAndSaveHero(player);

        AssertServiceHasOneAccountWithOneHero();

        // The player has seen no error message.
        Assert.Equal(0, player.Retries);
    }

    [Fact]
    public void A_new_player_gets_one_hero_even_if_the_game_restarts_during_each_request()
    {
        // The game sends this request only right after it has created a hero. Here, it restarts during the creation,
        // and then finds the finished hero. So it never sends the request.
        var requests = GameRequests.Except([kq_save_char_ancient]);

        var player = CreateHeroWithRestarts(requests, restart: () => KQ_ResMGR.a_inst.Restart());

        AssertHeroCanPlay(player);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void A_new_player_gets_one_hero_even_if_the_service_restarts_during_each_request()
    {
        var player = CreateHeroWithRestarts(GameRequests, restart: scenario.Service.Restart);

        AssertHeroCanPlay(player);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Theory]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void Moving_the_account_to_another_device_can_be_retried(Fault fault, int failuresUntilTheGameAsks)
    {
        var oldDevice = scenario.StartGame().SignIn("Aldric").GoTo(KQ_Constant.m_strSceneTown);
        scenario.Faults.Fail(kq_chg_device, fault, times: failuresUntilTheGameAsks);

        // Sign in on another device, as the same player. Agree to move the account and to retry, and create a hero.
        var newDevice = scenario.StartGame("second");
        newDevice.TapButton("text_key_ui_continue");
        newDevice.WaitAndTap("Aldric");
        newDevice.SignIn().StartAndReturn("burster");

        // The old device says that the account has moved.
        oldDevice.WaitForMessageBox("text_key_change_device_caution");
        Assert.Equal(1, newDevice.Retries);
        AssertServiceHasOneAccountWithOneHero();
    }

    /// <summary>
    /// A stalled reply stops in the middle, but the connection stays open. So the game has to notice by itself that
    /// nothing more arrives.
    /// </summary>
    [Fact]
    public void A_hero_creation_with_a_stalled_reply_can_be_retried_after_the_service_restarts()
    {
        // Without this line, each frame would wait until all transfers have ended.
        scenario.RealTime = true;
        var player = scenario.StartGame().SignIn();

        // The game repeats the request once by itself, and this reply stalls too.
        scenario.Faults.Fail(kq_create_char, Fault.Stalled, times: 2);
        player.SelectHero("burster").Tap("start");
        player.WaitFor(() => scenario.Faults.CountOf(kq_create_char) > 0);

        // Each frame takes two seconds now, so that the game soon gives up waiting.
        player.WaitFor(() => player.Shows(Localization.Get("text_key_error_connect")), secondsPerFrame: 2);

        // Now the service restarts. Then the player agrees to retry, and gets the hero with their first items.
        scenario.Service.Restart();
        player.AcceptQuestionsUntil(() => player.Account.GetCharDB(btSlot: 0)!.a_vITEMs.Count > 0);
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Several_clicks_in_one_frame_create_only_one_hero()
    {
        var player = scenario.StartGame().SignIn();
        player.SelectHero("burster");
        var start = player.Widget("start").Get<Button>()!;
        var otherClass = player.Widget("saber").Get<Button>()!;

        // Click the start button three times, and also select another class. These calls take no time, so no popup can
        // open in between and block the clicks.
        Button[] clickedButtons = [start, start, otherClass, start];
        foreach (var button in clickedButtons)
            button.Clicked.ForEach(callback => callback.Run());

        // The game creates a hero, and then goes to the first stage.
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);
        Assert.Equal(1, scenario.Faults.CountOf(kq_create_char));
        AssertServiceHasOneAccountWithOneHero();
    }

    [Fact]
    public void Creating_a_hero_again_after_a_lost_reply_loads_the_existing_one()
    {
        var player = scenario.StartGame().SignIn();

        // The service creates the hero, but the game gets no reply, not even when it repeats the request by itself.
        // The player ignores the error message.
        scenario.Faults.Fail(kq_create_char, Fault.Lost, times: 2);
        player.SelectHero("burster").Tap("start");
        player.TapButton("text_key_ui_ignore");
        int requestsOfFirstAttempt = scenario.Faults.CountOf(kq_create_char);

        // So the game doesn't know the hero. When the character screen is ready again, it still offers to create one.
        player.SignIn();
        Assert.Equal("Create", player.TextOf("start"));

        // The player tries again. Now the game loads the account, and finds the hero.
        player.SelectHero("burster").Tap("start");
        player.WaitForMessageBox("text_key_error_dbsync");
        player.AcceptQuestionsUntil(() => player.CanTap("start") && player.TextOf("start") == "Play");

        // It has not asked the service for another hero.
        Assert.Equal(requestsOfFirstAttempt, scenario.Faults.CountOf(kq_create_char));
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
    /// Signs in as a new player, creates a hero and saves the account. Repeats this until each request was interrupted
    /// by a restart.
    /// </summary>
    private Player CreateHeroWithRestarts(IEnumerable<KQ_API> interruptedRequests, Action restart)
    {
        var remaining = interruptedRequests.ToHashSet();
        var player = scenario.StartGame();
        var send = player.InGame(() => Web.Transport);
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
        return player;
    }

    private static void AssertHeroCanPlay(Player player)
    {
        player.SignIn().SelectHero("burster");
        Assert.Equal("Play", player.TextOf("start"));
        Assert.True(player.Account.IsSyncAPI());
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
