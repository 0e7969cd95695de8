using System.IO.Compression;
using System.Net;
using System.Text;

namespace Orvane.Engine;

/// <summary>Sends a request and returns the body of the reply. Throws an exception if there is none.</summary>
public delegate Task<byte[]> WebTransport(WebTransfer request, CancellationToken abort);

/// <summary>
/// Sends the requests of a <see cref="WebTransfer"/> over HTTP, or reads the file if its address is one.
/// </summary>
public static class Web
{
    private const string FileScheme = "file://";
    private const int ChunkSize = 64 * 1024;

    /// <summary>
    /// Most memory that is reserved before any data has arrived, in bytes. The server may announce a wrong size.
    /// </summary>
    private const int MaxReservedSize = 64 << 20;

    /// <summary>
    /// A smaller download is simply repeated after a failure, and not kept in a <see cref="PartFile"/>.
    /// </summary>
    private const int MinPartFileSize = 1 << 20;

    // There is no time limit, because the callers have their own. They measure it in the engine's time, which tests
    // control.
    private static readonly HttpClient RemoteClient = new() { Timeout = Timeout.InfiniteTimeSpan };
    private static readonly HttpClient LocalClient = new(new SocketsHttpHandler { UseProxy = false })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>Carries out all requests of the current client. Tests replace it with their own.</summary>
    public static WebTransport Transport
    {
        get => Client.State<Settings>().Transport;
        set => Client.State<Settings>().Transport = value;
    }

    private static Task<byte[]> Fetch(WebTransfer request, CancellationToken abort)
    {
        bool isFile = request.Address.StartsWith(FileScheme, StringComparison.Ordinal);
        return Task.Run(() => isFile ? ReadFile(request.Address, abort) : SendRequest(request, abort), abort);
    }

    private static Task<byte[]> ReadFile(string address, CancellationToken abort)
    {
        // "file:///folder/name" stands for "/folder/name", and "file:///C:/name" for "C:/name".
        string root = OperatingSystem.IsWindows() ? "" : "/";
        string path = root + address[FileScheme.Length..].TrimStart('/');

        // Special characters may be written as they are or as %20 and the like.
        if (!File.Exists(path))
            path = Uri.UnescapeDataString(path);
        return File.ReadAllBytesAsync(path, abort);
    }

    /// <summary>
    /// Sends the request and returns the body of the reply. If a <see cref="PartFile"/> has the beginning of the reply,
    /// only the rest is requested.
    /// </summary>
    private static async Task<byte[]> SendRequest(WebTransfer request, CancellationToken abort)
    {
        var address = new Uri(
            EscapeInvalidCharacters(request.Address),
            new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true }
        );

        // Requests contain the identity of the account, and their addresses come from replies. Without encryption,
        // other people in the same network could read it.
        if (address.Scheme != Uri.UriSchemeHttps && !address.IsLoopback)
            throw new HttpRequestException($"{address.Host} must be reached through HTTPS");

        using var message = CreateMessage(request, address);
        using var partFile = request.PartFile == null ? null : new PartFile(request.PartFile);
        byte[] existing = partFile?.ReadExisting() ?? [];
        if (existing.Length > 0)
            message.Headers.Range = new(existing.Length, to: null);

        var client = address.IsLoopback ? LocalClient : RemoteClient;
        using var response = await client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, abort);

        // With these codes, the server sends everything from the beginning, or the existing part does not fit the file
        // on the server.
        if (response.StatusCode is HttpStatusCode.OK or HttpStatusCode.RequestedRangeNotSatisfiable)
        {
            partFile?.Clear();
            existing = [];
        }

        response.EnsureSuccessStatusCode();
        return await ReadBody(response.Content, request, existing, partFile, abort);
    }

    /// <summary>Creates the HTTP request with its headers and body.</summary>
    private static HttpRequestMessage CreateMessage(WebTransfer request, Uri address)
    {
        // HttpClient would repeat a request without content by itself if the connection breaks. The caller decides
        // about that, so even a GET request gets an empty content.
        var method = request.Body == null ? HttpMethod.Get : HttpMethod.Post;
        var message = new HttpRequestMessage(method, address) { Content = new ByteArrayContent(request.Body ?? []) };
        foreach (var (name, value) in request.Headers)
        {
            // Some headers belong to the content, such as Content-Type.
            if (!message.Headers.TryAddWithoutValidation(name, value))
                message.Content.Headers.TryAddWithoutValidation(name, value);
        }

        if (IsWebCall(request))
            message.Headers.AcceptEncoding.Add(new("gzip"));
        return message;
    }

    /// <summary>
    /// Returns false for a download. A downloaded file can be a gzip archive itself, and must then not be unpacked.
    /// </summary>
    private static bool IsWebCall(WebTransfer request) => request.Headers.Count > 0;

    /// <summary>
    /// Reads the reply, reports the progress, and keeps a large download in its <see cref="PartFile"/>.
    /// </summary>
    /// <param name="existing">The beginning of the reply, if it was already downloaded earlier.</param>
    private static async Task<byte[]> ReadBody(
        HttpContent content,
        WebTransfer request,
        byte[] existing,
        PartFile? partFile,
        CancellationToken abort
    )
    {
        // The size of a compressed reply only becomes known at its end.
        bool isCompressed = IsWebCall(request) && content.Headers.ContentEncoding.Contains("gzip");
        long? size = isCompressed ? null : existing.Length + content.Headers.ContentLength;

        using var body = new MemoryStream((int)Math.Min(size ?? 0, MaxReservedSize));
        body.Write(existing);
        await using var received = await content.ReadAsStreamAsync(abort);
        await using var stream = isCompressed ? new GZipStream(received, CompressionMode.Decompress) : received;
        byte[] chunk = new byte[Math.Clamp(size ?? ChunkSize, 1, ChunkSize)];
        while (true)
        {
            int count = await stream.ReadAsync(chunk, abort);
            if (count == 0)
                break;
            body.Write(chunk, 0, count);
            if (size >= MinPartFileSize)
                partFile?.Add(chunk, count);

            // Callers give up if the progress does not rise. So it also rises if the size is unknown, but never reaches
            // 1.
            request.Progress = (float)body.Length / (size ?? body.Length + (1 << 20));
        }

        partFile?.Clear();

        // If the stream is exactly full, its array can be returned without a copy.
        return body.Length == body.Capacity ? body.GetBuffer() : body.ToArray();
    }

    /// <summary>
    /// Escapes only spaces, control characters and letters outside ASCII, which a request cannot contain. Everything
    /// else reaches the server as the caller has written it.
    /// </summary>
    private static string EscapeInvalidCharacters(string address)
    {
        if (!address.AsSpan().ContainsAnyExceptInRange('!', '~'))
            return address;

        var escaped = new StringBuilder();
        foreach (byte code in Encoding.UTF8.GetBytes(address))
        {
            bool isValid = code is >= (byte)'!' and <= (byte)'~';
            escaped.Append(isValid ? $"{(char)code}" : $"%{code:X2}");
        }

        return escaped.ToString();
    }

    private sealed class Settings
    {
        public WebTransport Transport { get; set; } = Fetch;
    }
}
