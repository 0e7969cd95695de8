using System.Net;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace Orvane.Service;

/// <summary>
/// The HTTP server. It answers web calls, delivers files, and receives the leases and commands that control the service
/// process. It uses Kestrel without a web host, because that starts much faster.
/// </summary>
internal sealed partial class WebServer(LocalService service) : IHttpApplication<HttpContext>, IDisposable
{
    public const string PatchPath = "/patch/";
    public const string BannerFolder = "banner";
    public const string PagePath = "/pages/";
    public const string LeasePath = "/lease";
    public const string CommandPath = "/order";

    /// <summary>The header of a lease with the id of the service process.</summary>
    public const string ProcessHeader = "Service-Process";

    /// <summary>The header of a lease with the <see cref="PatchFiles.Build"/> of the service.</summary>
    public const string BuildHeader = "Service-Build";

    /// <summary>The header of a lease with the folder of the content that the service delivers.</summary>
    public const string ContentHeader = "Service-Content";

    /// <summary>
    /// The header of a command with the service's data folder. A web page in a browser can send requests to this
    /// machine, but not with this header, so it cannot send commands.
    /// </summary>
    public const string FolderHeader = "Service-Folder";

    // A save sends whole tables in the address of the request.
    private const int MaxRequestLineBytes = 1 << 20;
    private const int MaxDeviceIdLength = 200;
    private const int MaxLoggedPathLength = 100;

    /// <summary>A game on the same machine sends its request at once, so a slower one is no game.</summary>
    private static readonly TimeSpan LongestRequestTime = TimeSpan.FromSeconds(5);

    private KestrelServer? server;

    /// <summary>Completed with a line of text when all clients have to be told about a problem.</summary>
    private TaskCompletionSource<string> nextReport = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private int leaseCount;

    public int LeaseCount => Volatile.Read(ref leaseCount);

    /// <summary>
    /// Starts the server, and returns its port. For port 0, the system chooses a free one. The server is Kestrel, the
    /// one of ASP.NET Core, without the rest of that framework.
    /// </summary>
    public int Listen(int port)
    {
        var options = new KestrelServerOptions { AddServerHeader = false };
        options.Limits.MaxRequestLineSize = MaxRequestLineBytes;

        // A buffer must have room for the longest request line and for the headers.
        options.Limits.MaxRequestBufferSize = 2 * MaxRequestLineBytes;
        options.Limits.RequestHeadersTimeout = LongestRequestTime;
        options.Listen(IPAddress.Loopback, port);
        var sockets = new SocketTransportOptions { MaxReadBufferSize = 2 * MaxRequestLineBytes };
        server?.Dispose();
        server = new KestrelServer(
            Options.Create(options),
            new SocketTransportFactory(Options.Create(sockets), NullLoggerFactory.Instance),
            NullLoggerFactory.Instance
        );

        // Task.Run avoids a deadlock: otherwise the start could go on only on this thread, which waits for it.
        Task.Run(() => server.StartAsync(this, CancellationToken.None)).GetAwaiter().GetResult();
        return new Uri(server.Features.GetRequiredFeature<IServerAddressesFeature>().Addresses.Single()).Port;
    }

    /// <summary>Reports a problem of the service to all clients that have a lease.</summary>
    public void ReportToClients(ServiceException problem)
    {
        var report = Interlocked.Exchange(ref nextReport, new(TaskCreationOptions.RunContinuationsAsynchronously));
        report.SetResult(problem.ToLine());
    }

    public HttpContext CreateContext(IFeatureCollection contextFeatures) => new DefaultHttpContext(contextFeatures);

    public void DisposeContext(HttpContext context, Exception? exception) { }

    /// <summary>
    /// Answers a request. It can hold a lease (which keeps the service running), send a developer's command, load a
    /// file, or be one of the game's web calls. Leases and commands for another data folder are turned away.
    /// </summary>
    public Task ProcessRequestAsync(HttpContext context)
    {
        var request = context.Request;
        string path = request.Path.Value ?? "";
        string? objection = FindObjection(request);
        if (objection != null)
            return TurnAway(context, StatusCodes.Status403Forbidden, objection);

        bool isLeaseOfThisFolder = path == LeasePath && request.Query["folder"] == service.DataFolder;
        if (isLeaseOfThisFolder)
            return HoldLease(context);

        bool isCommandForThisFolder =
            path == CommandPath && request.Headers[FolderHeader] == Uri.EscapeDataString(service.DataFolder);
        if (isCommandForThisFolder)
            return ExecuteCommand(context);

        return FindFileResponse(context, path)
            ?? AnswerCall(context, path)
            ?? TurnAway(context, StatusCodes.Status404NotFound, "There is no such call or file.");
    }

    public void Dispose() => Task.Run(() => server?.Dispose()).GetAwaiter().GetResult();

    // Web calls, such as "/function/kq_login.html". Worlds after the first are in the path: "/world2/function/…".
    [GeneratedRegex(@"^(?:/world(?<world>[2-9]))?/function/(?<name>\w+)\.html$")]
    private static partial Regex CallPath();

    // Web pages, and their style sheet, which is one folder above them.
    [GeneratedRegex(@"^/(?:pages/(?<page>\w+\.html)|page\.css)\z")]
    private static partial Regex WebPagePath();

    /// <summary>
    /// Returns why a request cannot come from a game, or null if it can. Web pages in a browser can send requests to
    /// this machine too: directly, or through a host name that points to this machine.
    /// </summary>
    private static string? FindObjection(HttpRequest request)
    {
        if (request.Host.Host is not (LocalService.Host or "localhost"))
            return "It is addressed to another host.";
        if (request.Headers.Origin.Count > 0)
            return "It comes from a web page.";
        if (request.Headers[CallTable.DeviceHeader].ToString().Length > MaxDeviceIdLength)
            return "Its device id is too long.";
        return null;
    }

    /// <summary>
    /// Returns how many bytes the client has already, if it continues a download that has been interrupted. Otherwise
    /// 0.
    /// </summary>
    private static long GetResumePosition(HttpRequest request, long size)
    {
        var ranges = request.GetTypedHeaders().Range?.Ranges;
        if (ranges is not { Count: 1 })
            return 0;

        var range = ranges.First();
        bool isRestOfFile = range.From < size && range.To == null;
        return isRestOfFile ? range.From!.Value : 0;
    }

    private Task TurnAway(HttpContext context, int status, string reason)
    {
        string path = string.Concat(context.Request.Path.ToUriComponent().Take(MaxLoggedPathLength));
        service.Post(() => Log.Warning($"The request {path} is turned away: {reason}"));
        context.Response.StatusCode = status;
        return Task.CompletedTask;
    }

    /// <summary>
    /// Sends the patch file, advertising picture or web page of a path. Returns null if there is none.
    /// </summary>
    private Task? FindFileResponse(HttpContext context, string path) =>
        FindPatchResponse(context, path) ?? FindBannerResponse(context, path) ?? FindPageResponse(context, path);

    private Task? FindPatchResponse(HttpContext context, string path)
    {
        if (!path.StartsWith(PatchPath, StringComparison.Ordinal))
            return null;

        string? patchFile = service.Patches.Find(path[PatchPath.Length..]);
        if (patchFile == null)
            return null;
        return Respond(context, faultName: FaultInjection.PatchFile, "application/gzip", () =>
            Task.FromResult(StoredGzip.Pack(patchFile))
        );
    }

    private Task? FindBannerResponse(HttpContext context, string path)
    {
        if (path.Split('/') is not ["", BannerFolder, var bannerName])
            return null;

        string? banner = service.Patches.FindBanner(bannerName);
        if (banner == null)
            return null;
        return Respond(context, faultName: FaultInjection.Banner, "application/zip", () =>
            File.ReadAllBytesAsync(banner)
        );
    }

    private Task? FindPageResponse(HttpContext context, string path)
    {
        string? page = FindWebPage(context.Request, path);
        if (page == null)
            return null;
        string contentType = $"text/{Path.GetExtension(page)[1..]}";
        return Respond(context, faultName: PagePath, contentType, () => File.ReadAllBytesAsync(page));
    }

    /// <summary>Returns the file of a web page in the browser's language, or null if there is no such page.</summary>
    private string? FindWebPage(HttpRequest request, string path)
    {
        var match = WebPagePath().Match(path);
        if (!match.Success)
            return null;

        bool isKorean = request.Headers.AcceptLanguage.ToString().StartsWith("ko", StringComparison.Ordinal);
        var page = match.Groups["page"];
        string name = page.Success ? $"{(isKorean ? "ko" : "en")}/{page.Value}" : path;
        string file = Path.Join(service.ContentFolder, PageAddress.OwnFolder, name);
        return File.Exists(file) ? file : null;
    }

    /// <summary>Answers a web call. Returns null if the path is no known call.</summary>
    private Task? AnswerCall(HttpContext context, string path)
    {
        var match = CallPath().Match(path);
        if (!match.Success)
            return null;

        // A path without a world means the first one.
        string name = match.Groups["name"].Value;
        var worldGroup = match.Groups["world"];
        int world = worldGroup.Success ? int.Parse(worldGroup.Value) : 1;
        if (world > LocalService.WorldCount || !CallRouter.IsKnown(name))
            return null;

        var call = new WebCall(
            service,
            world,
            name,
            query: $"{context.Request.QueryString}",
            device: context.Request.Headers[CallTable.DeviceHeader].ToString(),
            senderAddress: $"{context.Connection.RemoteIpAddress}"
        );
        return Respond(context, name, "application/json", () => GetReply(call));
    }

    private async Task<byte[]> GetReply(WebCall call)
    {
        // These calls do not wait. So a new game can download its content while the service is still creating its
        // residents.
        if (CallRouter.AttributeOf(call.Name).BeforeSignIn)
            return Encoding.UTF8.GetBytes(CallRouter.AnswerBeforeSignIn(call));

        return Encoding.UTF8.GetBytes(await service.Run(() => CallRouter.Answer(call)));
    }

    /// <summary>Runs a developer's command on the service thread, and sends its answer.</summary>
    private async Task ExecuteCommand(HttpContext context)
    {
        string command = context.Request.Query["words"].ToString();
        try
        {
            string? answer = await service.Run(() => ServiceCommands.Execute(service, command));
            context.Response.StatusCode = answer == null ? StatusCodes.Status400BadRequest : StatusCodes.Status200OK;
            await context.Response.WriteAsync(answer ?? "");
        }
        catch (SqliteException exception)
        {
            context.Response.StatusCode = StatusCodes.Status500InternalServerError;
            await context.Response.WriteAsync(exception.Message);
        }
    }

    /// <summary>
    /// Answers the request with which a client keeps the service running, its lease. The response stays open until the
    /// client ends, and reports the service's problems in the meantime.
    /// </summary>
    private async Task HoldLease(HttpContext context)
    {
        Interlocked.Increment(ref leaseCount);
        try
        {
            context.Response.Headers[ProcessHeader] = $"{Environment.ProcessId}";
            context.Response.Headers[BuildHeader] = service.Patches.Build;
            context.Response.Headers[ContentHeader] = Uri.EscapeDataString(service.ContentFolder);
            await context.Response.Body.FlushAsync();
            while (true)
            {
                // ReportToClients replaces nextReport before it completes the old one, so each round waits for a new
                // report.
                string report = await nextReport.Task.WaitAsync(context.RequestAborted);
                await context.Response.WriteAsync(report, context.RequestAborted);
            }
        }
        catch (OperationCanceledException)
        {
            // The client has ended.
        }
        finally
        {
            Interlocked.Decrement(ref leaseCount);
        }
    }

    private Task Respond(HttpContext context, string faultName, string contentType, Func<Task<byte[]>> getBody) =>
        Respond(context, faultName, contentType, async () =>
        {
            byte[] body = await getBody();
            return (body.Length, [body]);
        });

    /// <summary>
    /// Sends a response, or the rest of it if the client continues a download. If a test has planned a fault for this
    /// request, only half of the response is sent.
    /// </summary>
    /// <param name="faultName">The name under which <see cref="FaultInjection"/> counts the request.</param>
    private async Task Respond(
        HttpContext context,
        string faultName,
        string contentType,
        Func<Task<(long Size, IEnumerable<ReadOnlyMemory<byte>> Pieces)>> getBody
    )
    {
        var response = context.Response;
        var fault = service.FaultInjection.TakeNextFault(faultName);
        if (fault == Fault.Refused)
        {
            response.StatusCode = StatusCodes.Status503ServiceUnavailable;
            return;
        }

        var (size, pieces) = await getBody();
        if (fault == Fault.Slow)
            await Task.Delay(service.FaultInjection.Slowness, context.RequestAborted);

        long start = GetResumePosition(context.Request, size);
        if (start > 0)
        {
            response.StatusCode = StatusCodes.Status206PartialContent;
            response.Headers.ContentRange = $"bytes {start}-{size - 1}/{size}";
        }

        long requestedBytes = size - start;
        long sentBytes = fault is Fault.Cut or Fault.Lost or Fault.Stalled ? requestedBytes / 2 : requestedBytes;
        response.ContentType = contentType;
        response.ContentLength = fault == Fault.Cut ? sentBytes : requestedBytes;
        await SendPieces(context, pieces, start, sentBytes);
        if (fault == Fault.Stalled)
        {
            await Task.Delay(Timeout.Infinite, context.RequestAborted)
                .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
        if (fault == Fault.Lost)
            context.Abort();
    }

    /// <summary>Sends a number of bytes from a list of pieces, and skips the first ones.</summary>
    private static async Task SendPieces(
        HttpContext context,
        IEnumerable<ReadOnlyMemory<byte>> pieces,
        long skippedBytes,
        long sentBytes
    )
    {
        foreach (var piece in pieces)
        {
            int skipped = (int)Math.Min(piece.Length, skippedBytes);
            int sent = (int)Math.Min(piece.Length - skipped, sentBytes);
            await context.Response.Body.WriteAsync(piece.Slice(skipped, sent));
            skippedBytes -= skipped;
            sentBytes -= sent;
            if (sentBytes == 0 || context.RequestAborted.IsCancellationRequested)
                return;
        }
    }
}
