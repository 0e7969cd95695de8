using System.Text;

namespace Orvane.Game.Tests;

public sealed class WebCallTests : IDisposable
{
    private const string Fine = """{"result":"MA=="}""";

    private readonly GameClient client = new();
    private readonly List<(
        WebTransfer Request,
        TaskCompletionSource<byte[]> Answer,
        CancellationToken Abort
    )> requests = [];
    private readonly Caller caller;
    private readonly KQ_UIBase screen;

    public WebCallTests()
    {
        Web.Transport = (request, abort) =>
        {
            requests.Add((request, new TaskCompletionSource<byte[]>(), abort));
            return requests[^1].Answer.Task;
        };
        KQ_APICtrl.InitURL();
        KQ_APICtrl.SetURL("first/");
        screen = new SceneObject("screen").Add<KQ_UIBase>();
        caller = new SceneObject("caller").Add<Caller>();
    }

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(KQ_API.kq_delete_account, 0, 0, "1", 1)]
    [InlineData(KQ_API.kq_delete_account, 0, 1, "1", 1)]
    [InlineData(KQ_API.kq_delete_account, 0, 2, "1", 0)]
    [InlineData(KQ_API.kq_delete_account, int.MaxValue, 0, "1", 1)]
    [InlineData(KQ_API.kq_load_nick, 4, 1, "0", 4)]
    public void A_call_is_tried_twice_and_its_number_advances_only_after_a_saving_call_succeeds(
        KQ_API call,
        int before,
        int failures,
        string save,
        int after
    )
    {
        KQ_APICtrl.a_iSerialAPI = before;
        Call(call, "kept");
        for (int attempt = 0; attempt < Math.Min(failures + 1, 2); attempt++)
            Answer(attempt, attempt < failures ? null : Fine);
        WaitUntilIdle();

        Assert.Equal([failures < 2 ? $"{Fine} False  kept" : " True broken kept"], caller.Heard);
        Assert.Equal(after, KQ_APICtrl.a_iSerialAPI);
        Assert.Equal(Math.Min(failures + 1, 2), requests.Count);
        Assert.All(requests.Select(sent => sent.Request), request =>
        {
            Assert.Equal($"first/{call}.html?lAccNo=12", request.Address);
            Assert.Equal(
                [new("Device-Id", Device.Current.Id), new("Packet-Seq", $"{before}"), new("Packet-Save", save)],
                request.Headers
            );
        });
    }

    [Fact]
    public void A_call_address_lists_its_parameters_in_order_without_escaping_them()
    {
        Assert.Equal(
            "h/kq_mini_game_clear.html?TOKEN=a%20b&lCharNo=9007199254740993&iMercenaryGrade=&iScore=-2&fTime=0.3333333",
            CallTable.Address("h/", KQ_API.kq_mini_game_clear, "a%20b", 9007199254740993, null, -2, 1f / 3, "surplus")
        );
        Assert.Throws<ArgumentException>(() => CallTable.Address("h/", KQ_API.kq_save_nick, 1));
        Assert.Equal([KQ_API.count], Enum.GetValues<KQ_API>().Where(call => CallTable.ParametersOf(call).Count == 0));
    }

    [Fact]
    public void Each_attempt_of_a_call_times_out_after_twenty_seconds_even_while_paused()
    {
        Call(KQ_API.kq_load_nick, "");
        Time.Scale = 0;
        client.Step(19, 1);
        Assert.Single(requests);
        client.Step(20, 1);
        Assert.Equal([true, false], requests.Select(sent => sent.Abort.IsCancellationRequested));
        client.Step(3, 1);
        Assert.Equal([" True  "], caller.Heard);
    }

    [Fact]
    public void Calls_run_one_at_a_time_and_keep_the_server_address_they_started_with()
    {
        caller.Afterwards = () =>
        {
            caller.Afterwards = null;
            Call(KQ_API.kq_load_nick, "third");
            Assert.Single(requests);
        };
        Call(KQ_API.kq_load_nick, "first");
        Call(KQ_API.kq_load_nick, "second");
        KQ_APICtrl.SetURL("moved/");
        for (int i = 0; i < 3; i++)
            Answer(i, Fine);
        client.WaitFor(() => caller.Heard.Count == 3);

        Assert.Equal(["first", "first", "moved"], requests.Select(sent => sent.Request.Address.Split('/')[0]));
    }

    [Fact]
    public void A_reply_between_two_screens_waits_for_the_next_one_if_it_has_a_listener()
    {
        screen.Owner.Destroy();
        caller.Start(KQ_APICtrl.ExecAPI(KQ_API.kq_load_nick, null, 12));
        Call(KQ_API.kq_load_nick, "");
        Answer(0, Fine);
        Answer(1, "no document");
        client.WaitFor(() => requests[1].Request.IsDone);
        client.Step(5);
        Assert.Empty(caller.Heard);

        new SceneObject("next screen").Add<KQ_UIBase>();
        client.Step();
        Assert.Equal([" False  "], caller.Heard);
    }

    [Fact]
    public void A_web_page_from_a_captive_portal_is_not_a_reply_and_appears_in_the_log()
    {
        Call(KQ_API.kq_load_nick, "");
        Answer(0, "<html>\n  <title>Welcome to the Grand Hotel</title>");
        WaitUntilIdle();

        Assert.Equal([" False  "], caller.Heard);
        Assert.Contains(client.LogLines, line =>
            line.Contains("first/kq_load_nick") && line.Contains("<html> <title>Welcome")
        );
    }

    [Fact]
    public void A_call_frees_the_channel_however_it_ends()
    {
        client.ExpectError("takes 2 values");
        Call(KQ_API.kq_save_nick, "too few values");
        Assert.Empty(requests);

        Call(KQ_API.kq_load_nick, "cut");
        Answer(0, Fine[..9]);
        WaitUntilIdle();
        Assert.StartsWith(" True Malformed", Assert.Single(caller.Heard));

        client.ExpectError("handler broke");
        caller.Afterwards = () => throw new InvalidOperationException("handler broke");
        Call(KQ_API.kq_load_nick, "failing");
        Answer(1, Fine);
        WaitUntilIdle();

        Call(KQ_API.kq_load_nick, "orphan");
        caller.Owner.Destroy();
        client.Step();
        Assert.Equal((KQ_API.count, true), (KQ_APICtrl.a_eAPI, requests[2].Abort.IsCancellationRequested));
    }

    private void Call(KQ_API call, string bound) =>
        KQ_APICtrl.Exec(call, new Callback(caller, nameof(Caller.OnReply), null, false, null, bound), 12);

    private void WaitUntilIdle() => client.WaitFor(() => KQ_APICtrl.a_eAPI == KQ_API.count, seconds: 0);

    private void Answer(int request, string? text)
    {
        client.WaitFor(() => requests.Count > request, seconds: 0);
        if (text == null)
            requests[request].Answer.SetException(new IOException("broken"));
        else
            requests[request].Answer.SetResult(Encoding.UTF8.GetBytes(text));
    }

    private sealed class Caller : Component
    {
        public List<string> Heard { get; } = [];

        public Action? Afterwards { get; set; }

        public void OnReply(JsonNode? reply, bool failed, string? error, string bound)
        {
            Heard.Add($"{reply} {failed} {error} {bound}");
            Afterwards?.Invoke();
        }
    }
}
