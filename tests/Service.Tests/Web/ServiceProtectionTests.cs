using System.Net;
using Microsoft.Data.Sqlite;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class ServiceProtectionTests : RunningService
{
    [Theory]
    [InlineData("Host", "evil.example", HttpStatusCode.Forbidden)]
    [InlineData("Host", "127.0.0.1.evil.example", HttpStatusCode.Forbidden)]
    [InlineData("Origin", "http://127.0.0.1", HttpStatusCode.Forbidden)]
    [InlineData("Origin", "null", HttpStatusCode.Forbidden)]
    [InlineData("Host", "localhost:80", HttpStatusCode.OK)]
    public void Requests_from_web_pages_are_refused(string header, string value, HttpStatusCode status)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var request = new HttpRequestMessage(HttpMethod.Get, $"{Service.Address}{SignInCalls.Current}.html");
        request.Headers.Add(header, value);
        Assert.Equal(status, http.Send(request).StatusCode);
        Assert.Equal(status == HttpStatusCode.OK ? 0 : 1, Warnings.Count);
    }

    [Fact]
    public async Task Clients_with_a_lease_are_told_about_a_full_disk()
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var news = new StreamReader(
            await http.GetStreamAsync(
                $"http://{LocalService.Host}:{Service.WebPort}/lease?folder={Uri.EscapeDataString(Service.DataFolder)}"
            )
        );
        Assert.Throws<SqliteException>(() =>
            Service.RunInTransaction(() =>
            {
                Service.Db.Execute($"PRAGMA max_page_count = 1");
                Service.Db.Execute($"CREATE TABLE big AS SELECT randomblob(9000000)");
            })
        );
        string? line = await news.ReadLineAsync().WaitAsync(TimeSpan.FromSeconds(60));
        Assert.Equal(ServiceError.CannotWrite, ServiceException.FromLine(line!)?.Error);
    }

    [Fact]
    public void Long_texts_and_lists_are_refused_with_a_log_line_without_secrets()
    {
        var ada = LogIn("Ada");
        string Rows(int count) =>
            Uri.EscapeDataString($"[{string.Join(',', Enumerable.Range(1, count).Select(Mission))}]");
        string Mission(int guid) =>
            $$"""{"v3":"{{ada.Account}}","v4":"{{guid}}","v5":"9","v6":"0","v7":"0","v8":"77","v9":"1"}""";

        Assert.Equal(1200, ada.Call(KQ_API.kq_save_skill, 1, Rows(1200)).Rows("DATA").Count);
        Assert.Null(ada.Call(KQ_API.kq_save_skill, 1, Rows(WebCall.MostRows + 1))["DATA"]);
        Assert.Null(ada.Call(KQ_API.kq_fcm, ada.Account, "secret" + new string('x', WebCall.LongestText), 1)["table0"]);
        Assert.Null(ada.Call(KQ_API.kq_login, "secret" + new string('x', WebCall.LongestText), 1, "android")["table0"]);
        Assert.Throws<HttpRequestException>(() => ada.Call(KQ_API.kq_save_skill, 1, new string('x', 1_100_000)));

        Assert.True(SpinWait.SpinUntil(() => Warnings.Count == 3, 30000), string.Join('\n', Warnings));
        Assert.All(Warnings, line => Assert.DoesNotContain("secret", line));
    }

    [Fact]
    public void A_truncated_record_or_unknown_message_is_dropped_and_logged_once()
    {
        var ada = LogIn("Ada").Enter();
        CS_MESSAGE[] messages =
        [
            new CS_BROADCASTING(new CC_CHAT { m_strMSG = "hello" }),
            new CS_DEFENDLIST_REQ([new CS_DEFEND_REQ { m_lTargetID = 7, m_iDamage = 5 }]),
        ];
        foreach (var whole in messages.Select(message => message.ToPacket()))
        {
            for (int size = CPacket.m_wHeaderSize; size <= whole.GetSize(); size++)
            {
                var cut = new CPacket();
                cut.Copy(whole);
                cut.SetSize((ushort)size);
                ada.Send(cut);
                ada.Send(new CPacket(31000));
                Assert.Equal(size == whole.GetSize() ? 1 : 0, ada.Drain().Count);
            }
        }

        Assert.Equal(3, Warnings.Count);
    }

    [Fact]
    public void A_flood_of_messages_waits_in_the_senders_socket_without_delaying_others()
    {
        var (flooder, bystander) = (LogIn("Ada").Enter(login => login.nGroupID = 2), LogIn("Bo").Enter());
        using var gate = new ManualResetEventSlim();
        Service.Run(() => gate.Wait(60000));
        for (int sent = 0; sent < 10000; sent++)
            flooder.Send(new CPacket(31000));

        // However long the service is busy, it may accept no more messages than fit into two reads.
        Thread.Sleep(300);
        int waiting = Service.PendingWorkCount;
        gate.Set();
        Assert.InRange(waiting, 0, 2 * CPacket.MaxSize / CPacket.m_wHeaderSize);
        Assert.All([bystander, flooder], session => Assert.Empty(session.Drain()));
    }
}
