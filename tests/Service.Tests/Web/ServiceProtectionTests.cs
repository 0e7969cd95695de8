using System.Net;
using Microsoft.Data.Sqlite;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests requests and messages with which web pages, damaged data or manipulated games could harm the service.
/// </summary>
public class ServiceProtectionTests : RunningService
{
    /// <summary>How many messages the service reads at once, if they have only a header.</summary>
    private const int MaxMessagesInOneRead = CPacket.MaxSize / CPacket.m_wHeaderSize;

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);
    private static readonly HttpClient Http = new(new SocketsHttpHandler { UseProxy = false });

    /// <summary>A browser sends these headers if a web page tries to reach the service.</summary>
    [Theory]
    [InlineData("Host", "evil.example")]
    [InlineData("Host", "127.0.0.1.evil.example")] // This only begins like the address of the service.
    [InlineData("Origin", "http://127.0.0.1")] // The game itself never sends an origin.
    [InlineData("Origin", "null")] // Browsers send this for pages without an address, such as local files.
    public void Requests_from_web_pages_are_refused_and_logged(string header, string value)
    {
        Assert.Equal(HttpStatusCode.Forbidden, SendWithHeader(header, value));
        Assert.Single(Warnings);
    }

    [Fact]
    public void The_service_can_be_reached_as_localhost()
    {
        // This header contains the address that the caller has used.
        Assert.Equal(HttpStatusCode.OK, SendWithHeader("Host", "localhost:80"));
        Assert.Empty(Warnings);
    }

    /// <summary>
    /// While a game runs, it keeps a request to the service open, its lease. There it reads of serious problems.
    /// </summary>
    [Fact]
    public async Task Running_games_are_told_if_the_disk_is_full()
    {
        using var lease = await OpenLeaseAsync();

        // Let the database grow beyond a limit. It reports the same error as on a full disk.
        Assert.Throws<SqliteException>(() =>
            Service.RunInTransaction(() =>
            {
                Service.Db.Execute($"PRAGMA max_page_count = 1");
                Service.Db.Execute($"CREATE TABLE big AS SELECT randomblob(9000000)");
            })
        );

        string? line = await lease.ReadLineAsync().WaitAsync(Patience);
        Assert.Equal(ServiceError.CannotWrite, ServiceException.FromLine(line!)?.Error);
    }

    [Fact]
    public void Lists_with_too_many_rows_are_refused()
    {
        var ada = LogIn("Ada");

        // The reply has a result for each row, or none if the service refuses the list.
        Assert.Equal(WebCall.MostRows, UploadSkills(WebCall.MostRows).Rows("DATA").Count);
        Assert.Null(UploadSkills(WebCall.MostRows + 1)["DATA"]);

        JsonNode UploadSkills(int rowCount)
        {
            // The service reads only the account of each row.
            string row = $$"""{"v3":"{{ada.Account}}"}""";
            string list = $"[{string.Join(',', Enumerable.Repeat(row, rowCount))}]";
            return ada.Call(KQ_API.kq_save_skill, 1, Uri.EscapeDataString(list));
        }
    }

    [Fact]
    public void Refused_texts_do_not_appear_in_the_log()
    {
        var ada = LogIn("Ada");
        string tooLongText = "secret" + new string('x', WebCall.LongestText);

        // The first call registers the game for notifications, and the second one signs in. Both refuse the long text.
        Assert.Null(ada.Call(KQ_API.kq_fcm, ada.Account, tooLongText, 1)["table0"]);
        Assert.Null(ada.Call(KQ_API.kq_login, tooLongText, 1, "android")["table0"]);

        Assert.Equal(2, Warnings.Count);
        Assert.All(Warnings, line => Assert.DoesNotContain("secret", line));
    }

    [Fact]
    public void Truncated_messages_are_dropped_and_each_kind_is_logged_once()
    {
        var ada = LogIn("Ada").EnterRoom();

        AssertOnlyCompleteMessageArrives(ada, new CS_BROADCASTING(new CC_CHAT { m_strMSG = "hello" }));
        AssertOnlyCompleteMessageArrives(
            ada,
            new CS_DEFENDLIST_REQ([new CS_DEFEND_REQ { m_lTargetID = 7, m_iDamage = 5 }])
        );

        // Many messages were truncated, but they were of two kinds.
        Assert.Equal(2, Warnings.Count);
    }

    [Fact]
    public void Unknown_messages_are_dropped_and_logged_once()
    {
        var ada = LogIn("Ada").EnterRoom();

        ada.Send(CreateUnknownMessage());
        ada.Send(CreateUnknownMessage());

        Assert.Empty(ada.ReadWaitingMessages());
        Assert.Single(Warnings);
    }

    /// <summary>
    /// If too many messages of a player are waiting, the service reads no more from the player's socket. Otherwise they
    /// could fill its memory.
    /// </summary>
    [Fact]
    public void A_flood_of_messages_waits_in_the_senders_socket_and_does_not_block_the_service()
    {
        var flooder = LogIn("Ada").EnterRoom();
        var bystander = LogIn("Bo").EnterRoom();

        // The service is busy until the gate opens. Meanwhile, it gets a flood of messages.
        using var gate = new ManualResetEventSlim();
        Service.Run(() => gate.Wait(Patience));
        SendFlood(flooder);
        int waitingMessages = Service.PendingWorkCount;
        gate.Set();

        // After 64 waiting messages, the service must not read again. A small first read can stay below this limit, so
        // there can be two reads, but no more.
        Assert.InRange(waitingMessages, 0, 2 * MaxMessagesInOneRead);

        // The service replies to both players again, or these calls would fail.
        Assert.Empty(bystander.ReadWaitingMessages());
        Assert.Empty(flooder.ReadWaitingMessages());
    }

    private static CPacket CreateUnknownMessage() => new(31000);

    /// <summary>Sends many messages, and gives the service time to read as much as it wants.</summary>
    private static void SendFlood(BareSession sender)
    {
        for (int count = 0; count < 10_000; count++)
            sender.Send(CreateUnknownMessage());
        Thread.Sleep(300);
    }

    /// <summary>
    /// Sends the beginning of a message in every length, and then the whole message. Everybody in the room gets that,
    /// also the sender.
    /// </summary>
    private static void AssertOnlyCompleteMessageArrives(BareSession sender, CS_MESSAGE message)
    {
        var packet = message.ToPacket();
        int fullSize = packet.GetSize();
        for (int size = CPacket.m_wHeaderSize; size < fullSize; size++)
        {
            SendFirstBytes(sender, packet, size);
            Assert.Empty(sender.ReadWaitingMessages());
        }

        SendFirstBytes(sender, packet, fullSize);
        Assert.Single(sender.ReadWaitingMessages());
    }

    private static void SendFirstBytes(BareSession sender, CPacket packet, int size)
    {
        var truncated = new CPacket();
        truncated.Copy(packet);
        truncated.SetSize((ushort)size);
        sender.Send(truncated);
    }

    /// <summary>Opens the request that a running game keeps open, and returns its reply, which has no end.</summary>
    private async Task<StreamReader> OpenLeaseAsync()
    {
        string folder = Uri.EscapeDataString(Service.DataFolder);
        return new(await Http.GetStreamAsync($"http://{LocalService.Host}:{Service.WebPort}/lease?folder={folder}"));
    }

    private HttpStatusCode SendWithHeader(string header, string value)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, $"{Service.Address}{SignInCalls.Current}.html");
        request.Headers.Add(header, value);
        using var reply = Http.Send(request);
        return reply.StatusCode;
    }
}
