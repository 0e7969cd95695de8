using System.Net;
using Microsoft.Data.Sqlite;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests requests and messages with which web pages, damaged data or manipulated games could harm the service.
/// </summary>
public class ServiceProtectionTests : RunningService
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);

    /// <summary>A browser sends these headers if a web page tries to reach the service.</summary>
    [Theory]
    [InlineData("Host", "evil.example")]
    [InlineData("Host", "127.0.0.1.evil.example")] // This only begins like the address of the service.
    [InlineData("Origin", "http://127.0.0.1")] // The game itself never sends an origin.
    [InlineData("Origin", "null")] // Browsers send this for pages without an address, such as local files.
    public void Requests_from_web_pages_are_refused(string header, string value)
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
    /// A running game keeps a request open, its lease. The service writes to it what the player has to know.
    /// </summary>
    [Fact]
    public async Task Running_games_are_told_about_a_full_disk()
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        string folder = Uri.EscapeDataString(Service.DataFolder);
        using var lease = new StreamReader(
            await http.GetStreamAsync($"http://{LocalService.Host}:{Service.WebPort}/lease?folder={folder}")
        );

        // The database reports the same error if it has no more pages as on a full disk.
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

        // A long list of 1200 rows is accepted, and one that has a row more than the limit is not.
        Assert.Equal(1200, SaveSkills(rowCount: 1200).Rows("DATA").Count);
        Assert.Null(SaveSkills(WebCall.MostRows + 1)["DATA"]);

        // The web server does not even read such a long address.
        Assert.Throws<HttpRequestException>(() => ada.Call(KQ_API.kq_save_skill, 1, new string('x', 1_100_000)));

        JsonNode SaveSkills(int rowCount)
        {
            // Each row is about one skill: v3 is the account, and v4 the skill. The other values do not matter here.
            var rows = Enumerable
                .Range(1, rowCount)
                .Select(skill =>
                    $$"""{"v3":"{{ada.Account}}","v4":"{{skill}}","v5":"9","v6":"0","v7":"0","v8":"77","v9":"1"}"""
                );
            return ada.Call(KQ_API.kq_save_skill, 1, Uri.EscapeDataString($"[{string.Join(',', rows)}]"));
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
    public void A_truncated_message_is_dropped_and_each_kind_is_logged_once()
    {
        var ada = LogIn("Ada").Enter();
        CheckEveryLength(new CS_BROADCASTING(new CC_CHAT { m_strMSG = "hello" }));
        CheckEveryLength(new CS_DEFENDLIST_REQ([new CS_DEFEND_REQ { m_lTargetID = 7, m_iDamage = 5 }]));

        // Many messages of two kinds were truncated.
        Assert.Equal(2, Warnings.Count);

        void CheckEveryLength(CS_MESSAGE message)
        {
            var packet = message.ToPacket();
            int fullSize = packet.GetSize();
            for (int size = CPacket.m_wHeaderSize; size < fullSize; size++)
            {
                SendFirstBytes(packet, size);
                Assert.Empty(ada.Drain());
            }

            // Only the complete message arrives. Everybody in the room gets it, also the sender.
            SendFirstBytes(packet, fullSize);
            Assert.Single(ada.Drain());
        }

        void SendFirstBytes(CPacket packet, int size)
        {
            var truncated = new CPacket();
            truncated.Copy(packet);
            truncated.SetSize((ushort)size);
            ada.Send(truncated);
        }
    }

    [Fact]
    public void Unknown_messages_are_dropped_and_logged_once()
    {
        var ada = LogIn("Ada").Enter();

        ada.Send(CreateUnknownMessage());
        ada.Send(CreateUnknownMessage());

        Assert.Empty(ada.Drain());
        Assert.Single(Warnings);
    }

    [Fact]
    public void A_flood_of_messages_waits_in_the_senders_socket_without_delaying_others()
    {
        // They are in different channels, so Ada's messages are not for Bo.
        var flooder = LogIn("Ada").Enter(login => login.nGroupID = 2);
        var bystander = LogIn("Bo").Enter();

        // Keep the service busy until the gate opens.
        using var gate = new ManualResetEventSlim();
        Service.Run(() => gate.Wait(Patience));
        for (int count = 0; count < 10_000; count++)
            flooder.Send(CreateUnknownMessage());

        // Meanwhile, the service reads at most twice from Ada's socket. All other messages have to wait there.
        Thread.Sleep(300);
        int acceptedMessages = Service.PendingWorkCount;
        gate.Set();

        // These messages consist only of a header, so this is how many of them fit into two reads.
        Assert.InRange(acceptedMessages, 0, 2 * CPacket.MaxSize / CPacket.m_wHeaderSize);
        // Drain waits for a reply, so this also shows that the service answers both players again.
        Assert.Empty(bystander.Drain());
        Assert.Empty(flooder.Drain());
    }

    private static CPacket CreateUnknownMessage() => new(31000);

    private HttpStatusCode SendWithHeader(string header, string value)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var request = new HttpRequestMessage(HttpMethod.Get, $"{Service.Address}{SignInCalls.Current}.html");
        request.Headers.Add(header, value);
        using var reply = http.Send(request);
        return reply.StatusCode;
    }
}
