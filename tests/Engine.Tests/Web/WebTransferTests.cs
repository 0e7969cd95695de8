using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Orvane.Engine.Tests;

public sealed class WebTransferTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly TcpListener server = new(IPAddress.Loopback, 0);
    private readonly List<string> requestLines = [];
    private readonly List<string> ranges = [];
    private volatile string answer = "";

    public WebTransferTests() => server.Start();

    private string Origin => $"http://{server.LocalEndpoint}";

    public void Dispose()
    {
        server.Dispose();
        client.Dispose();
    }

    [Fact]
    public void The_request_address_is_sent_unchanged_but_cannot_inject_headers()
    {
        Serve("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
        var transfer = Finish(new WebTransfer($"{Origin}/a/../b.html?x=%7b%41[1]+2&y=한 \r\nEvil: 1"));

        Assert.Equal(["GET /a/../b.html?x=%7b%41[1]+2&y=%ED%95%9C%20%0D%0AEvil:%201 HTTP/1.1"], requestLines);
        Assert.Equal(
            (null, "ok", 1f),
            (transfer.Error, Encoding.UTF8.GetString(transfer.ResponseBody), transfer.Progress)
        );
    }

    [Theory]
    [InlineData("")]
    [InlineData("HTTP/1.1 503 Busy\r\nContent-Length: 2\r\n\r\nno")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf")]
    public void A_lost_failed_or_truncated_response_is_an_error_and_is_not_requested_again(string answer)
    {
        Serve(answer);
        var transfer = Finish(new WebTransfer($"{Origin}/"));

        Assert.NotEmpty(transfer.Error!);
        Assert.Empty(transfer.ResponseBody);
        Assert.Single(requestLines);
    }

    [Fact]
    public void Calls_accept_compressed_responses_and_downloads_stay_unchanged()
    {
        using var packed = new MemoryStream();
        using (var packer = new GZipStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            packer.Write("words words words"u8);
        string bytes = Encoding.Latin1.GetString(packed.ToArray());
        Serve($"HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: {packed.Length}\r\n\r\n{bytes}");

        Assert.Equal(
            "words words words"u8.ToArray(),
            Finish(new WebTransfer($"{Origin}/", headers: [new("Device-Id", "1")])).ResponseBody
        );
        Assert.Equal(packed.ToArray(), Finish(new WebTransfer($"{Origin}/")).ResponseBody);
    }

    [Fact]
    public void An_interrupted_large_download_resumes_where_it_stopped()
    {
        using var folder = new TempFolder();
        string part = Path.Combine(folder.Path, "parts", "large");
        string whole = string.Concat(Enumerable.Range(0, 300_000).Select(i => $"{i % 10_000:0000} "));
        Serve($"HTTP/1.1 200 OK\r\nContent-Length: {whole.Length}\r\n\r\n{whole[..1_000_000]}");
        Assert.NotNull(Finish(new WebTransfer($"{Origin}/", partFile: part)).Error);

        answer =
            $"HTTP/1.1 206 Partial Content\r\nContent-Length: {whole.Length - 1_000_000}\r\n\r\n{whole[1_000_000..]}";
        Assert.Equal(
            whole,
            Encoding.ASCII.GetString(Finish(new WebTransfer($"{Origin}/", partFile: part)).ResponseBody)
        );
        Assert.Equal(["Range: bytes=1000000-"], ranges);
        Assert.False(File.Exists(part));
    }

    [Fact]
    public void A_refused_connection_error_names_the_server_address()
    {
        server.Stop();
        Assert.Contains($"{server.LocalEndpoint}", Finish(new WebTransfer($"{Origin}/")).Error);
    }

    [Fact]
    public void Files_can_be_read_and_plain_HTTP_only_works_on_this_machine()
    {
        using var folder = new TempFolder();
        string file = folder.Write("a b.txt", "local");

        Assert.Equal("local"u8.ToArray(), Finish(new WebTransfer("file:///" + file)).ResponseBody);
        Assert.Equal("local"u8.ToArray(), Finish(new WebTransfer(new Uri(file).AbsoluteUri)).ResponseBody);
        Assert.NotNull(Finish(new WebTransfer($"file://{file}.missing")).Error);
        Assert.Contains("HTTPS", Finish(new WebTransfer("http://example.invalid/")).Error);
    }

    private WebTransfer Finish(WebTransfer transfer)
    {
        client.WaitFor(() => transfer.IsDone);
        return transfer;
    }

    private void Serve(string first) =>
        Task.Run(async () =>
        {
            answer = first;
            while (true)
            {
                using var stream = new NetworkStream(await server.AcceptSocketAsync(), ownsSocket: true);
                var reader = new StreamReader(stream);
                requestLines.Add(await reader.ReadLineAsync() ?? "");
                while (await reader.ReadLineAsync() is { Length: > 0 } header)
                {
                    if (header.StartsWith("Range", StringComparison.Ordinal))
                        ranges.Add(header);
                }

                await stream.WriteAsync(Encoding.Latin1.GetBytes(answer));
            }
        });
}
