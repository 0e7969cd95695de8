using System.Text;

namespace Orvane.Game.Tests;

/// <summary>Tests how web calls are sent, repeated and ended. The test itself plays the server.</summary>
public sealed class WebCallTests : IDisposable
{
    private const string ValidReply = """{"result":"MA=="}""";

    /// <summary>A call that changes something, so that the service must not carry it out twice.</summary>
    private const KQ_API SavingCall = KQ_API.kq_delete_account;

    /// <summary>A call that only reads something.</summary>
    private const KQ_API LoadingCall = KQ_API.kq_load_nick;

    private readonly GameClient client = new();
    private readonly List<SentRequest> requests = [];
    private readonly Caller caller;
    private readonly KQ_UIBase screen;

    public WebCallTests()
    {
        Web.Transport = (transfer, abort) =>
        {
            var request = new SentRequest(transfer, new TaskCompletionSource<byte[]>(), abort);
            requests.Add(request);
            return request.Reply.Task;
        };
        KQ_APICtrl.InitURL();
        KQ_APICtrl.SetURL("first/");
        screen = new SceneObject("screen").Add<KQ_UIBase>();
        caller = new SceneObject("caller").Add<Caller>();
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_failed_call_is_repeated_once()
    {
        Call(SavingCall);

        // The first request fails, and the second one gets a reply.
        Fail(requestIndex: 0);
        Reply(requestIndex: 1, ValidReply);
        WaitUntilIdle();

        Assert.Equal([$"reply {ValidReply}"], caller.Results);

        // Both requests are the same.
        Assert.Equal(requests[0].Transfer.Address, requests[1].Transfer.Address);
        Assert.Equal(requests[0].Transfer.Headers, requests[1].Transfer.Headers);
    }

    [Fact]
    public void After_two_failed_attempts_the_caller_gets_the_error()
    {
        Call(SavingCall);

        Fail(requestIndex: 0);
        Fail(requestIndex: 1);
        WaitUntilIdle();

        Assert.Equal(["error: broken"], caller.Results);
        // There was no third attempt.
        Assert.Equal(2, requests.Count);
    }

    [Theory]
    [InlineData(SavingCall, "1")]
    [InlineData(LoadingCall, "0")]
    public void A_request_contains_the_device_the_number_of_the_call_and_whether_it_saves_something(
        KQ_API call,
        string expectedSaveHeader
    )
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        Call(call);

        // The call is for the account 12.
        var request = Assert.Single(requests).Transfer;
        Assert.Equal($"first/{call}.html?lAccNo=12", request.Address);
        Assert.Equal(
            [new("Device-Id", Device.Current.Id), new("Packet-Seq", "4"), new("Packet-Save", expectedSaveHeader)],
            request.Headers
        );
    }

    [Fact]
    public void Only_a_successful_call_that_saves_something_uses_up_its_number()
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        Call(LoadingCall);
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();
        Assert.Equal(4, KQ_APICtrl.a_iSerialAPI);

        // The service may have carried out the call, so a repetition must have the same number.
        Call(SavingCall);
        Fail(requestIndex: 1);
        Fail(requestIndex: 2);
        WaitUntilIdle();
        Assert.Equal(4, KQ_APICtrl.a_iSerialAPI);

        Call(SavingCall);
        Reply(requestIndex: 3, ValidReply);
        WaitUntilIdle();
        Assert.Equal(5, KQ_APICtrl.a_iSerialAPI);
    }

    [Fact]
    public void After_the_highest_number_calls_are_counted_from_the_beginning_again()
    {
        KQ_APICtrl.a_iSerialAPI = int.MaxValue;

        Call(SavingCall);
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        Assert.Equal(1, KQ_APICtrl.a_iSerialAPI);
    }

    [Fact]
    public void A_call_address_lists_its_parameters_in_order_without_escaping_them()
    {
        const string alreadyEscaped = "a%20b";
        const string surplus = "surplus";

        // This call has five parameters. An empty value stays empty, and the surplus one is left out.
        string address = CallTable.Address(
            "h/",
            KQ_API.kq_mini_game_clear,
            alreadyEscaped,
            9007199254740993,
            null,
            -2,
            1f / 3,
            surplus
        );

        Assert.Equal(
            "h/kq_mini_game_clear.html?TOKEN=a%20b&lCharNo=9007199254740993&iMercenaryGrade=&iScore=-2&fTime=0.3333333",
            address
        );
    }

    /// <summary>This call needs an account number and a name.</summary>
    [Fact]
    public void A_call_with_too_few_values_has_no_address() =>
        Assert.Throws<ArgumentException>(() => CallTable.Address("h/", KQ_API.kq_save_nick, 1));

    [Fact]
    public void Every_call_has_parameters()
    {
        var callsWithoutParameters = Enum.GetValues<KQ_API>().Where(call => CallTable.ParametersOf(call).Count == 0);

        // The last entry is the number of calls, and no call itself.
        Assert.Equal([KQ_API.count], callsWithoutParameters);
    }

    [Fact]
    public void Each_attempt_of_a_call_times_out_after_twenty_seconds_even_while_paused()
    {
        Call(LoadingCall);
        Time.Scale = 0;

        // The first attempt still waits.
        client.Step(19, seconds: 1);
        Assert.Single(requests);

        // It has timed out, and the second attempt waits.
        client.Step(20, seconds: 1);
        Assert.Equal(2, requests.Count);
        Assert.True(requests[0].Abort.IsCancellationRequested);
        Assert.False(requests[1].Abort.IsCancellationRequested);

        // The second attempt has timed out, too.
        client.Step(3, seconds: 1);
        Assert.Equal(["error: "], caller.Results);
    }

    [Fact]
    public void Calls_run_one_at_a_time_and_keep_the_server_address_they_started_with()
    {
        // The first reply leads to a third call.
        caller.AfterResult = () =>
        {
            caller.AfterResult = null;
            Call(LoadingCall);
            Assert.Single(requests);
        };
        Call(LoadingCall);
        Call(LoadingCall);

        // The address changes while the first call runs and the second one waits.
        KQ_APICtrl.SetURL("moved/");

        for (int i = 0; i < 3; i++)
            Reply(i, ValidReply);
        client.WaitFor(() => caller.Results.Count == 3);

        // Only the third call began after the change.
        var servers = requests.Select(request => request.Transfer.Address.Split('/')[0]);
        Assert.Equal(["first", "first", "moved"], servers);
    }

    [Fact]
    public void A_reply_that_arrives_between_two_screens_waits_for_the_next_one()
    {
        screen.Owner.Destroy();
        client.Step();
        Call(LoadingCall);
        Reply(requestIndex: 0, ValidReply);
        client.WaitFor(() => requests[0].Transfer.IsDone);
        client.Step(5);

        // The reply has arrived, but no screen could react to it.
        Assert.Empty(caller.Results);

        new SceneObject("next screen").Add<KQ_UIBase>();
        client.Step();
        Assert.Equal([$"reply {ValidReply}"], caller.Results);
    }

    [Fact]
    public void A_call_whose_reply_nobody_wants_does_not_wait_for_a_screen()
    {
        // Without a screen, a reply with a callback would have to wait.
        screen.Owner.Destroy();
        client.Step();

        // This call has no callback for the reply.
        caller.Start(KQ_APICtrl.ExecAPI(LoadingCall, null, 12));

        Reply(requestIndex: 0, ValidReply);

        WaitUntilIdle();
    }

    [Fact]
    public void A_web_page_from_a_captive_portal_is_not_a_reply_and_appears_in_the_log()
    {
        Call(LoadingCall);

        Reply(requestIndex: 0, "<html>\n  <title>Welcome to the Grand Hotel</title>");
        WaitUntilIdle();

        // The caller gets an empty reply.
        Assert.Equal(["reply "], caller.Results);
        Assert.Contains(client.LogLines, line =>
            line.Contains("first/kq_load_nick") && line.Contains("<html> <title>Welcome")
        );
    }

    [Fact]
    public void A_call_with_too_few_values_is_logged_and_does_not_block_the_next_one()
    {
        client.ExpectError("takes 2 values");

        // This call needs an account number and a name, but gets only the number.
        Call(KQ_API.kq_save_nick);

        // Nothing was sent.
        Assert.Empty(requests);
        AssertNextCallIsSent();
    }

    [Fact]
    public void A_reply_that_is_cut_off_counts_as_an_error_and_does_not_block_the_next_call()
    {
        Call(LoadingCall);

        // Only the beginning of the reply arrives.
        Reply(requestIndex: 0, ValidReply[..9]);
        WaitUntilIdle();

        Assert.StartsWith("error: Malformed", Assert.Single(caller.Results));
        AssertNextCallIsSent();
    }

    [Fact]
    public void A_caller_that_fails_does_not_block_the_next_call()
    {
        client.ExpectError("handler broke");
        caller.AfterResult = () => throw new InvalidOperationException("handler broke");
        Call(LoadingCall);

        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        AssertNextCallIsSent();
    }

    [Fact]
    public void If_the_caller_is_destroyed_its_call_is_cancelled()
    {
        Call(LoadingCall);

        caller.Owner.Destroy();
        client.Step();

        Assert.True(requests[0].Abort.IsCancellationRequested);

        // This value means that no call is running.
        Assert.Equal(KQ_API.count, KQ_APICtrl.a_eAPI);
    }

    /// <summary>Starts a call whose only value is the account number 12.</summary>
    private void Call(KQ_API call) =>
        KQ_APICtrl.Exec(call, new Callback(caller, nameof(Caller.OnResult), null, false, null), 12);

    private void WaitUntilIdle() => client.WaitFor(() => KQ_APICtrl.a_eAPI == KQ_API.count, seconds: 0);

    private void Reply(int requestIndex, string text)
    {
        client.WaitFor(() => requests.Count > requestIndex, seconds: 0);
        requests[requestIndex].Reply.SetResult(Encoding.UTF8.GetBytes(text));
    }

    private void Fail(int requestIndex)
    {
        client.WaitFor(() => requests.Count > requestIndex, seconds: 0);
        requests[requestIndex].Reply.SetException(new IOException("broken"));
    }

    private void AssertNextCallIsSent()
    {
        int requestsBefore = requests.Count;
        Call(LoadingCall);
        client.WaitFor(() => requests.Count == requestsBefore + 1, seconds: 0);
    }

    /// <param name="Transfer">What the game has sent.</param>
    /// <param name="Reply">Set this to reply.</param>
    /// <param name="Abort">Cancelled when the game no longer waits for the reply.</param>
    private sealed record SentRequest(
        WebTransfer Transfer,
        TaskCompletionSource<byte[]> Reply,
        CancellationToken Abort
    );

    private sealed class Caller : Component
    {
        public List<string> Results { get; } = [];

        public Action? AfterResult { get; set; }

        public void OnResult(JsonNode? reply, bool hasFailed, string? error)
        {
            Results.Add(hasFailed ? $"error: {error}" : $"reply {reply}");
            AfterResult?.Invoke();
        }
    }
}
