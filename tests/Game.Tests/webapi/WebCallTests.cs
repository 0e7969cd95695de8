using System.Text;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how web calls are sent, repeated and ended. They are numbered, so that a service can recognize a call that is
/// sent again. The test itself plays the server.
/// </summary>
public sealed class WebCallTests : IDisposable
{
    private const string Server = "server/";
    private const string ValidReply = """{"result":"MA=="}""";

    /// <summary>A call that changes something, so that the service must not carry it out twice.</summary>
    private const KQ_API SavingCall = KQ_API.kq_delete_account;

    /// <summary>A call that only reads something.</summary>
    private const KQ_API LoadingCall = KQ_API.kq_load_nick;

    private readonly GameClient client = new();
    private readonly List<SentRequest> requests = [];
    private readonly Caller caller;
    private readonly KQ_UIBase screen;

    /// <summary>True while a call is being sent. Otherwise the game names the number of calls instead.</summary>
    private static bool IsCallRunning => KQ_APICtrl.a_eAPI != KQ_API.count;

    public WebCallTests()
    {
        Web.Transport = (transfer, abort) =>
        {
            var request = new SentRequest(transfer, new TaskCompletionSource<byte[]>(), abort);
            requests.Add(request);
            return request.Reply.Task;
        };
        KQ_APICtrl.InitURL();
        KQ_APICtrl.SetURL(Server);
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

    [Fact]
    public void A_call_that_fails_in_a_crash_of_the_local_service_is_repeated_when_the_service_is_back()
    {
        bool isRestarting = true;
        Device.Current.IsServiceRestarting = () => isRestarting;
        Call(SavingCall);

        Fail(requestIndex: 0);
        client.Step(frames: 50);
        Assert.Single(requests);

        isRestarting = false;
        Reply(requestIndex: 1, ValidReply);
        WaitUntilIdle();
        Assert.Equal([$"reply {ValidReply}"], caller.Results);
    }

    /// <summary>Calls are numbered, so that a service can recognize a call that is sent again.</summary>
    [Theory]
    [InlineData(SavingCall)]
    [InlineData(LoadingCall)]
    public void The_headers_of_a_request_contain_the_device_and_the_number_of_the_call(KQ_API call)
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        Call(call);

        var headers = Assert.Single(requests).Transfer.Headers;
        Assert.Equal(Device.Current.Id, headers["Device-Id"]);
        Assert.Equal("4", headers["Packet-Seq"]);
    }

    [Theory]
    [InlineData(SavingCall, "1")]
    [InlineData(LoadingCall, "0")]
    public void The_headers_of_a_request_say_whether_the_call_saves_something(KQ_API call, string expectedHeader)
    {
        Call(call);

        var headers = Assert.Single(requests).Transfer.Headers;
        Assert.Equal(expectedHeader, headers["Packet-Save"]);

        // The other two are the device and the number of the call.
        Assert.Equal(3, headers.Count);
    }

    [Theory]
    [InlineData(SavingCall)]
    [InlineData(LoadingCall)]
    public void The_address_of_a_request_contains_the_server_the_call_and_its_values(KQ_API call)
    {
        Call(call, accountNumber: 12);

        Assert.Equal($"{Server}{call}.html?lAccNo=12", Assert.Single(requests).Transfer.Address);
    }

    [Fact]
    public void After_a_successful_call_that_saves_something_the_next_one_has_the_next_number()
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        Call(SavingCall);
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        Assert.Equal(5, KQ_APICtrl.a_iSerialAPI);
    }

    /// <summary>
    /// A service may have saved something before the connection was lost. With the same number, it can recognize that
    /// the player repeats the call.
    /// </summary>
    [Fact]
    public void After_a_failed_call_the_next_one_has_the_same_number()
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        // The client itself has repeated the call once.
        Call(SavingCall);
        Fail(requestIndex: 0);
        Fail(requestIndex: 1);
        WaitUntilIdle();

        Assert.Equal(4, KQ_APICtrl.a_iSerialAPI);
    }

    /// <summary>A service may carry out a call twice if it only loads something.</summary>
    [Fact]
    public void After_a_call_that_only_loads_something_the_next_one_has_the_same_number()
    {
        KQ_APICtrl.a_iSerialAPI = 4;

        Call(LoadingCall);
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        Assert.Equal(4, KQ_APICtrl.a_iSerialAPI);
    }

    /// <summary>Only the first call after the start of the game has the number 0.</summary>
    [Fact]
    public void After_the_call_with_the_highest_possible_number_the_next_one_has_the_number_1()
    {
        KQ_APICtrl.a_iSerialAPI = int.MaxValue;

        Call(SavingCall);
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        Assert.Equal(1, KQ_APICtrl.a_iSerialAPI);
    }

    [Fact]
    public void The_address_of_a_call_contains_its_values_in_the_order_of_its_parameters()
    {
        string address = CallTable.Address("h/", KQ_API.kq_mini_game_clear, "abc", 7, null, -2, 1f / 3);

        Assert.Equal(
            "h/kq_mini_game_clear.html?TOKEN=abc&lCharNo=7&iMercenaryGrade=&iScore=-2&fTime=0.3333333",
            address
        );
    }

    /// <summary>Callers escape their texts. If they were escaped again, the service would read "a%20b".</summary>
    [Fact]
    public void A_text_that_is_already_escaped_stays_the_same_in_the_address_of_a_call()
    {
        const string escapedText = "a%20b";

        string address = CallTable.Address("h/", KQ_API.kq_load_nick, escapedText);

        Assert.EndsWith($"={escapedText}", address);
    }

    /// <summary>As a double, this number would lose its last digit.</summary>
    [Fact]
    public void A_large_number_keeps_all_its_digits_in_the_address_of_a_call()
    {
        string address = CallTable.Address("h/", KQ_API.kq_load_nick, 9_007_199_254_740_993);

        Assert.EndsWith("=9007199254740993", address);
    }

    [Fact]
    public void The_address_of_a_call_leaves_out_values_for_which_the_call_has_no_parameter()
    {
        // This call needs only an account number.
        string address = CallTable.Address("h/", KQ_API.kq_load_nick, 12, "surplus");

        Assert.Equal("h/kq_load_nick.html?lAccNo=12", address);
    }

    /// <summary>This call needs an account number and a name.</summary>
    [Fact]
    public void A_call_with_too_few_values_has_no_address() =>
        Assert.Throws<ArgumentException>(() => CallTable.Address("h/", KQ_API.kq_save_nick, 1));

    /// <summary>A call that is missing in the table could not be sent.</summary>
    [Fact]
    public void The_call_table_lists_the_parameters_of_every_call()
    {
        var allCalls = Enum.GetValues<KQ_API>();

        var missingCalls = allCalls.Where(call => CallTable.ParametersOf(call).Count == 0);

        // This last value is the number of calls, and no call itself.
        Assert.Equal([KQ_API.count], missingCalls);
    }

    /// <summary>A call that fails is sent a second time.</summary>
    [Fact]
    public void Each_attempt_of_a_call_times_out_after_twenty_seconds_even_while_the_game_is_paused()
    {
        Call(LoadingCall);
        Time.Scale = 0;

        // After 19 seconds, the first attempt still waits for a reply.
        WaitSeconds(19);
        Assert.Single(requests);

        // After 39 seconds, the first attempt has timed out, and the second one waits.
        WaitSeconds(20);
        Assert.Equal(2, requests.Count);
        Assert.True(requests[0].Abort.IsCancellationRequested);
        Assert.False(requests[1].Abort.IsCancellationRequested);

        // After 42 seconds, both have timed out. The caller gets an error without a text.
        WaitSeconds(3);
        Assert.Equal(["error: "], caller.Results);

        void WaitSeconds(int seconds) => client.Step(frames: seconds, secondsPerFrame: 1);
    }

    [Fact]
    public void A_call_is_not_sent_until_the_reply_to_the_previous_call_has_been_handled()
    {
        int requestsWhileReplyIsHandled = 0;
        caller.AfterResult = () => requestsWhileReplyIsHandled = requests.Count;
        Call(LoadingCall);
        Call(LoadingCall);

        Reply(requestIndex: 0, ValidReply);
        client.WaitFor(() => requests.Count == 2);

        Assert.Equal(1, requestsWhileReplyIsHandled);
    }

    /// <summary>Each call waits until the previous one has ended. They must not wait for each other forever.</summary>
    [Fact]
    public void A_caller_can_start_another_call_while_it_handles_a_reply()
    {
        caller.AfterResult = () =>
        {
            // Start only one more call, and not one after each reply.
            caller.AfterResult = null;
            Call(LoadingCall);
        };
        Call(LoadingCall);

        Reply(requestIndex: 0, ValidReply);
        Reply(requestIndex: 1, ValidReply);

        client.WaitFor(() => caller.Results.Count == 2);
    }

    [Fact]
    public void Calls_that_have_begun_keep_their_server_when_the_game_moves_to_another_one()
    {
        // The second call waits until the first one has ended.
        KQ_APICtrl.SetURL("old/");
        Call(LoadingCall);
        Call(LoadingCall);

        KQ_APICtrl.SetURL("new/");
        Call(LoadingCall);
        for (int i = 0; i < 3; i++)
            Reply(i, ValidReply);

        var servers = requests.Select(request => request.Transfer.Address.Split('/')[0]);
        Assert.Equal(["old", "old", "new"], servers);
    }

    /// <summary>Callers often react to a reply with a popup, which needs a screen.</summary>
    [Fact]
    public void A_reply_that_arrives_between_two_screens_waits_for_the_next_screen()
    {
        screen.Owner.Destroy();
        client.Step();

        Call(LoadingCall);
        Reply(requestIndex: 0, ValidReply);
        client.WaitFor(() => requests[0].Transfer.IsDone);
        client.Step(5);
        Assert.Empty(caller.Results);

        new SceneObject("next screen").Add<KQ_UIBase>();
        client.Step();
        Assert.Equal([$"reply {ValidReply}"], caller.Results);
    }

    /// <summary>Usually, a call ends only when a screen can show its result.</summary>
    [Fact]
    public void Without_a_screen_a_call_can_still_end_if_nobody_wants_its_result()
    {
        screen.Owner.Destroy();
        client.Step();

        caller.Start(KQ_APICtrl.ExecAPI(LoadingCall, onFinish: null, 12));
        Reply(requestIndex: 0, ValidReply);
        WaitUntilIdle();

        AssertNextCallIsSent();
    }

    /// <summary>In a hotel, the network may reply to each request with its own login page.</summary>
    [Fact]
    public void The_login_page_of_a_hotel_counts_as_an_empty_reply_and_appears_in_the_log()
    {
        Call(LoadingCall);

        Reply(requestIndex: 0, "<html>\n  <title>Welcome to the Grand Hotel</title>");
        WaitUntilIdle();

        const string emptyReply = "reply ";
        Assert.Equal([emptyReply], caller.Results);
        Assert.Contains(client.LogLines, line =>
            line.Contains($"{Server}{LoadingCall}") && line.Contains("<html> <title>Welcome")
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
        Assert.False(IsCallRunning);
    }

    /// <summary>Starts a call whose only value is the account number.</summary>
    private void Call(KQ_API call, long accountNumber = 12) =>
        KQ_APICtrl.Exec(call, new Callback(caller, nameof(Caller.OnResult), null, false, null), accountNumber);

    private void WaitUntilIdle() => client.WaitFor(() => !IsCallRunning, secondsPerFrame: 0);

    private void Reply(int requestIndex, string text)
    {
        client.WaitFor(() => requests.Count > requestIndex, secondsPerFrame: 0);
        requests[requestIndex].Reply.SetResult(Encoding.UTF8.GetBytes(text));
    }

    private void Fail(int requestIndex)
    {
        client.WaitFor(() => requests.Count > requestIndex, secondsPerFrame: 0);
        requests[requestIndex].Reply.SetException(new IOException("broken"));
    }

    private void AssertNextCallIsSent()
    {
        int requestsBefore = requests.Count;
        Call(LoadingCall);
        client.WaitFor(() => requests.Count == requestsBefore + 1, secondsPerFrame: 0);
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
