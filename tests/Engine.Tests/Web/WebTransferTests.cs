using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests requests against a small web server. It gives the same response to every request until the test changes it.
/// </summary>
public sealed class WebTransferTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly TcpListener server = new(IPAddress.Loopback, 0);

    /// <summary>The first line of each request that the server has received.</summary>
    private readonly List<string> requestLines = [];

    /// <summary>The "Range" headers that the server has received.</summary>
    private readonly List<string> rangeHeaders = [];

    private volatile string response = "";

    public WebTransferTests()
    {
        server.Start();
        Task.Run(AnswerRequests);
    }

    private string Origin => $"http://{server.LocalEndpoint}";

    public void Dispose()
    {
        server.Dispose();
        client.Dispose();
    }

    [Fact]
    public void A_successful_transfer_has_the_body_of_the_response_and_no_error()
    {
        response = CreateResponse("200 OK", "ok");

        var transfer = Finish(new WebTransfer($"{Origin}/"));

        Assert.Null(transfer.Error);
        Assert.Equal("ok"u8.ToArray(), transfer.ResponseBody);
        // 1 means that everything has arrived.
        Assert.Equal(1, transfer.Progress);
    }

    [Fact]
    public void Only_spaces_and_letters_outside_ASCII_are_encoded_in_an_address()
    {
        response = CreateResponse("200 OK", "");

        // The server must get this part as the game has written it. .NET would remove "folder/..", for example.
        const string Unchanged = "/folder/../file?kept=%7b%41[1]+2";

        Finish(new WebTransfer($"{Origin}{Unchanged}&encoded=한 "));

        Assert.Equal([$"GET {Unchanged}&encoded=%ED%95%9C%20 HTTP/1.1"], requestLines);
    }

    [Fact]
    public void A_line_break_in_an_address_cannot_add_a_header_to_the_request()
    {
        response = CreateResponse("200 OK", "");

        // Players could enter such a name.
        Finish(new WebTransfer($"{Origin}/?name=Ada\r\nEvil: 1"));

        Assert.Equal(["GET /?name=Ada%0D%0AEvil:%201 HTTP/1.1"], requestLines);
    }

    /// <summary>Only the code that has sent a request knows whether it is safe to send it again.</summary>
    [Theory]
    // The server closes the connection without a response.
    [InlineData("")]
    // The server refuses the request.
    [InlineData("HTTP/1.1 503 Busy\r\nContent-Length: 2\r\n\r\nno")]
    // The connection ends after 4 of 9 bytes.
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf")]
    public void A_failed_request_is_an_error_and_is_not_repeated(string badResponse)
    {
        response = badResponse;

        var transfer = Finish(new WebTransfer($"{Origin}/"));

        Assert.NotEmpty(transfer.Error!);
        Assert.Empty(transfer.ResponseBody);
        Assert.Single(requestLines);
    }

    /// <summary>A downloaded file can be an archive itself, and must then stay as it is.</summary>
    [Fact]
    public void A_compressed_response_is_unpacked_for_web_calls_but_not_for_downloads()
    {
        byte[] text = "words words words"u8.ToArray();
        byte[] compressedText = Compress(text);
        response = CreateResponse("200 OK", Encoding.Latin1.GetString(compressedText), "Content-Encoding: gzip");

        // A request with headers is a web call, and one without headers is a download.
        var webCall = Finish(new WebTransfer($"{Origin}/", headers: [new("Device-Id", "1")]));
        var download = Finish(new WebTransfer($"{Origin}/"));

        Assert.Equal(text, webCall.ResponseBody);
        Assert.Equal(compressedText, download.ResponseBody);
    }

    [Fact]
    public void An_interrupted_large_download_continues_where_it_stopped()
    {
        using var folder = new TempFolder();
        // This file keeps the first part until the download is complete.
        string partFile = Path.Combine(folder.Path, "parts", "large");
        // Small downloads start again from the beginning. This one has 200,000 numbers of 6 bytes each.
        string content = string.Concat(Enumerable.Range(100_000, 200_000));
        const int ReceivedBytes = 1_000_000;
        string rest = content[ReceivedBytes..];

        // The connection breaks before the rest has arrived.
        response = CreateResponse("200 OK", content).Replace(rest, "");
        var interrupted = Finish(new WebTransfer($"{Origin}/", partFile: partFile));
        Assert.NotNull(interrupted.Error);

        // The next transfer asks only for the rest.
        response = CreateResponse("206 Partial Content", rest);
        var continued = Finish(new WebTransfer($"{Origin}/", partFile: partFile));
        Assert.Equal([$"Range: bytes={ReceivedBytes}-"], rangeHeaders);
        Assert.Equal(content, Encoding.ASCII.GetString(continued.ResponseBody));
        Assert.False(File.Exists(partFile));
    }

    [Fact]
    public void If_a_server_cannot_be_reached_the_error_names_its_address()
    {
        server.Stop();

        var transfer = Finish(new WebTransfer($"{Origin}/"));

        Assert.Contains($"{server.LocalEndpoint}", transfer.Error);
    }

    [Fact]
    public void A_local_file_can_be_read_by_its_plain_or_encoded_address()
    {
        using var folder = new TempFolder();
        string file = folder.Write("a b.txt", "content");
        // The game simply puts "file:///" in front of a path.
        string plainAddress = $"file:///{file}";
        // Here, "%20" replaces the space.
        string encodedAddress = new Uri(file).AbsoluteUri;

        Assert.Equal("content"u8.ToArray(), Finish(new WebTransfer(plainAddress)).ResponseBody);
        Assert.Equal("content"u8.ToArray(), Finish(new WebTransfer(encodedAddress)).ResponseBody);
    }

    [Fact]
    public void Reading_a_missing_file_is_an_error()
    {
        using var folder = new TempFolder();

        var transfer = Finish(new WebTransfer($"file://{folder.Path}/missing.txt"));

        Assert.NotNull(transfer.Error);
    }

    /// <summary>Requests contain the identity of the account, which nobody in between may read.</summary>
    [Fact]
    public void Other_machines_are_only_contacted_with_HTTPS()
    {
        // This address begins with "http:" and not "https:", so the transfer fails without a connection.
        var transfer = Finish(new WebTransfer("http://example.invalid/"));

        Assert.Contains("HTTPS", transfer.Error);
    }

    private static byte[] Compress(byte[] content)
    {
        using var stream = new MemoryStream();
        using (var compressor = new GZipStream(stream, CompressionLevel.Fastest, leaveOpen: true))
            compressor.Write(content);
        return stream.ToArray();
    }

    private static string CreateResponse(string status, string body, string header = "Server: Test")
    {
        // Without "Connection: close", the next request could be sent over this connection while the server closes it.
        string[] lines =
        [
            $"HTTP/1.1 {status}",
            header,
            "Connection: close",
            $"Content-Length: {body.Length}",
            "",
            body,
        ];
        return string.Join("\r\n", lines);
    }

    private WebTransfer Finish(WebTransfer transfer)
    {
        client.WaitFor(() => transfer.IsDone);
        return transfer;
    }

    private async Task AnswerRequests()
    {
        while (true)
        {
            using var stream = new NetworkStream(await server.AcceptSocketAsync(), ownsSocket: true);
            var reader = new StreamReader(stream);
            requestLines.Add(await reader.ReadLineAsync() ?? "");
            while (await reader.ReadLineAsync() is { Length: > 0 } header)
            {
                if (header.StartsWith("Range", StringComparison.Ordinal))
                    rangeHeaders.Add(header);
            }

            await stream.WriteAsync(Encoding.Latin1.GetBytes(response));
        }
    }
}
