using System.IO.Compression;
using System.Net;
using System.Text;

namespace Orvane.Engine;

/// <summary>Carries a request out and gives the answer's body; it fails by throwing.</summary>
public delegate Task<byte[]> WebTransport(WebTransfer request, CancellationToken abort);

/// <summary>The current client's way to the web.</summary>
public static class Web
{
    private const string FileScheme = "file://";
    private const int ChunkSize = 64 * 1024;
    private const int LargestSizeTakenOnTrust = 64 << 20;
    private const int SmallestSizeWorthKeeping = 1 << 20;

    // No time limit: callers run their own watchdogs, on the engine's clock.
    private static readonly HttpClient Remote = new() { Timeout = Timeout.InfiniteTimeSpan };
    private static readonly HttpClient Loopback = new(new SocketsHttpHandler { UseProxy = false })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>Tests put their own in.</summary>
    public static WebTransport Transport
    {
        get => Client.State<Choice>().Transport;
        set => Client.State<Choice>().Transport = value;
    }

    private static Task<byte[]> Fetch(WebTransfer request, CancellationToken abort) =>
        Task.Run(
            () =>
                request.Address.StartsWith(FileScheme, StringComparison.Ordinal)
                    ? ReadFile(request.Address, abort)
                    : Exchange(request, abort),
            abort
        );

    private static Task<byte[]> ReadFile(string address, CancellationToken abort)
    {
        string path = (OperatingSystem.IsWindows() ? "" : "/") + address[FileScheme.Length..].TrimStart('/');
        return File.ReadAllBytesAsync(File.Exists(path) ? path : Uri.UnescapeDataString(path), abort);
    }

    private static async Task<byte[]> Exchange(WebTransfer request, CancellationToken abort)
    {
        var address = new Uri(
            Printable(request.Address),
            new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true }
        );

        // Addresses come from replies, and calls carry the account's identity.
        if (address.Scheme != Uri.UriSchemeHttps && !address.IsLoopback)
            throw new HttpRequestException($"{address.Host} must be reached through HTTPS");

        // A request without any content would be sent again behind the caller's back when its answer is lost.
        using var message = new HttpRequestMessage(request.Body == null ? HttpMethod.Get : HttpMethod.Post, address)
        {
            Content = new ByteArrayContent(request.Body ?? []),
        };
        foreach (var (name, value) in request.Headers)
        {
            if (!message.Headers.TryAddWithoutValidation(name, value))
                message.Content.Headers.TryAddWithoutValidation(name, value);
        }

        // A downloaded file may itself be packed, which nobody must undo on the way. Calls have headers, and downloads
        // have none.
        if (request.Headers.Count > 0)
            message.Headers.AcceptEncoding.Add(new("gzip"));

        using var part = request.PartFile is { } file ? new PartFile(file) : null;
        byte[] known = part?.TakeUp() ?? [];
        if (known.Length > 0)
            message.Headers.Range = new(known.Length, null);

        using var response = await (address.IsLoopback ? Loopback : Remote).SendAsync(
            message,
            HttpCompletionOption.ResponseHeadersRead,
            abort
        );
        if (response.StatusCode is HttpStatusCode.OK or HttpStatusCode.RequestedRangeNotSatisfiable)
        {
            part?.Clear();
            known = [];
        }

        return await ReadBody(response.EnsureSuccessStatusCode().Content, request, known, part, abort);
    }

    private static async Task<byte[]> ReadBody(
        HttpContent content,
        WebTransfer request,
        byte[] known,
        PartFile? part,
        CancellationToken abort
    )
    {
        bool isPacked = request.Headers.Count > 0 && content.Headers.ContentEncoding.Contains("gzip");
        long? size = isPacked ? null : known.Length + content.Headers.ContentLength;
        using var body = new MemoryStream((int)Math.Min(size ?? 0, LargestSizeTakenOnTrust));
        body.Write(known);
        await using var arriving = await content.ReadAsStreamAsync(abort);
        await using var stream = isPacked ? new GZipStream(arriving, CompressionMode.Decompress) : arriving;
        var chunk = new byte[Math.Clamp(size ?? ChunkSize, 1, ChunkSize)];
        for (int count; (count = await stream.ReadAsync(chunk, abort)) > 0; )
        {
            body.Write(chunk, 0, count);
            if (size >= SmallestSizeWorthKeeping)
                part?.Add(chunk, count);

            // Of an answer of unknown size the progress still has to rise, or a watchdog would take it for stalled.
            request.Progress = (float)body.Length / (size ?? body.Length + (1 << 20));
        }

        part?.Clear();
        return body.Length == body.Capacity ? body.GetBuffer() : body.ToArray();
    }

    /// <summary>The address as given, except for what can't stand in a request line.</summary>
    private static string Printable(string address) =>
        !address.AsSpan().ContainsAnyExceptInRange('!', '~')
            ? address
            : string.Concat(
                Encoding
                    .UTF8.GetBytes(address)
                    .Select(code => code is > 0x20 and < 0x7F ? $"{(char)code}" : $"%{code:X2}")
            );

    private sealed class Choice
    {
        public WebTransport Transport { get; set; } = Fetch;
    }
}
