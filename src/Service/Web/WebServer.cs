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
/// The HTTP side: calls, patch files, leases and orders. It uses the bare server, which starts much faster than a whole
/// web host.
/// </summary>
internal sealed partial class WebServer(LocalService service) : IHttpApplication<HttpContext>, IDisposable
{
    public const string PatchPath = "/patch/";
    public const string BannerFolder = "banner";
    public const string PagePath = "/pages/";
    public const string LeasePath = "/lease";
    public const string ProcessHeader = "Service-Process";
    public const string ContentHeader = "Service-Content";
    public const string OrderPath = "/order";

    /// <summary>
    /// Names the service's data folder. A web page can send a request to this machine, but not with such a header.
    /// </summary>
    public const string FolderHeader = "Service-Folder";

    // A save carries whole tables in its address.
    private const int LongestRequestLine = 1 << 20;
    private const int LongestDeviceId = 200;

    // A game on this machine sends its request in one go.
    private static readonly TimeSpan LongestArrival = TimeSpan.FromSeconds(5);

    private const int LongestLoggedPath = 100;
    private const long Never = long.MinValue / 2;

    private KestrelServer? server;
    private TaskCompletionSource<string> news = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly string build = service.Patches.Build;
    private int leases;
    private int farewells;
    private long lostAt = Never;

    public int Leases => Volatile.Read(ref leases);

    /// <summary>It has ended without a word, a moment ago.</summary>
    public bool HasLostClient => service.Clock.Elapsed.Ticks - Volatile.Read(ref lostAt) < Room.ReconnectTime.Ticks;

    public bool IsReplaced { get; private set; }

    /// <summary>Gives the port, which the system chooses for 0.</summary>
    public int Listen(int port)
    {
        var options = new KestrelServerOptions { AddServerHeader = false };
        options.Limits.MaxRequestLineSize = LongestRequestLine;
        options.Limits.MaxRequestBufferSize = 2 * LongestRequestLine;
        options.Limits.RequestHeadersTimeout = LongestArrival;
        options.Listen(IPAddress.Loopback, port);
        var sockets = new SocketTransportOptions { MaxReadBufferSize = 2 * LongestRequestLine };
        server?.Dispose();
        server = new KestrelServer(
            Options.Create(options),
            new SocketTransportFactory(Options.Create(sockets), NullLoggerFactory.Instance),
            new BadRequestLog(service)
        );
        Task.Run(() => server.StartAsync(this, CancellationToken.None)).GetAwaiter().GetResult();
        return new Uri(server.Features.GetRequiredFeature<IServerAddressesFeature>().Addresses.Single()).Port;
    }

    /// <summary>On every lease, as a line of its own.</summary>
    public void TellClients(ServiceException failure) =>
        Interlocked
            .Exchange(ref news, new(TaskCreationOptions.RunContinuationsAsynchronously))
            .SetResult(failure.ToLine());

    public HttpContext CreateContext(IFeatureCollection contextFeatures) => new DefaultHttpContext(contextFeatures);

    public void DisposeContext(HttpContext context, Exception? exception) { }

    public Task ProcessRequestAsync(HttpContext context)
    {
        string path = context.Request.Path.Value ?? "";
        if (Objection(context.Request) is { } objection)
            return TurnAway(context, StatusCodes.Status403Forbidden, objection);
        if (path == LeasePath && context.Request.Query["folder"] == service.DataFolder)
            return context.Request.Method == HttpMethods.Delete ? TakeFarewell() : HoldLease(context);
        if (path == OrderPath && context.Request.Headers[FolderHeader] == Uri.EscapeDataString(service.DataFolder))
            return TakeOrder(context);
        if (
            path.StartsWith(PatchPath, StringComparison.Ordinal)
            && service.Patches.Find(path[PatchPath.Length..]) is { } file
        )
        {
            return Respond(context, FaultInjection.PatchFile, "application/gzip", () =>
                Task.FromResult(StoredGzip.Of(file))
            );
        }
        if (path.Split('/') is ["", BannerFolder, var name] && service.Patches.FindBanner(name) is { } banner)
            return Respond(context, FaultInjection.Banner, "application/zip", () => File.ReadAllBytesAsync(banner));
        if (FindPage(context.Request, path) is { } page)
        {
            return Respond(context, PagePath, $"text/{Path.GetExtension(page)[1..]}", () =>
                File.ReadAllBytesAsync(page)
            );
        }
        if (ReadCall(context, path) is { } call)
            return Respond(context, call.Name, "application/json", () => Answer(call));
        return TurnAway(context, StatusCodes.Status404NotFound, "There is no such call or file.");
    }

    public void Dispose() => Task.Run(() => server?.Dispose()).GetAwaiter().GetResult();

    [GeneratedRegex(@"^(?:/world(?<world>[2-9]))?/function/(?<name>\w+)\.html$")]
    private static partial Regex CallPath();

    // A page refers to its style one folder up.
    [GeneratedRegex(@"^/(?:pages/(?<page>\w+\.html)|page\.css)\z")]
    private static partial Regex OwnPage();

    // A page in a browser can reach this port too: across origins, or under a name of its own that it has pointed at
    // this machine.
    private static string? Objection(HttpRequest request) =>
        request.Host.Host is not (LocalService.Host or "localhost") ? "It is addressed to another host."
        : request.Headers.Origin.Count > 0 ? "It comes from a web page."
        : request.Headers[CallTable.DeviceHeader].ToString().Length > LongestDeviceId ? "Its device id is too long."
        : null;

    /// <summary>How much the client has of an answer that broke off, and asks only the rest of.</summary>
    private static long KnownBeginning(HttpRequest request, long size) =>
        request.GetTypedHeaders().Range?.Ranges is { Count: 1 } ranges
        && ranges.First() is { From: { } from, To: null }
        && from < size
            ? from
            : 0;

    private Task TurnAway(HttpContext context, int status, string why)
    {
        string path = string.Concat(context.Request.Path.ToUriComponent().Take(LongestLoggedPath));
        service.Post(() => Log.Warning($"The request {path} is turned away: {why}"));
        context.Response.StatusCode = status;
        return Task.CompletedTask;
    }

    /// <summary>One of the game's own pages, in the browser's language.</summary>
    private string? FindPage(HttpRequest request, string path)
    {
        if (OwnPage().Match(path) is not { Success: true, Groups: var parts })
            return null;
        string language = request.Headers.AcceptLanguage.ToString().StartsWith("ko", StringComparison.Ordinal)
            ? "ko"
            : "en";
        string name = parts["page"].Success ? $"{language}/{parts["page"].Value}" : path;
        return Path.Join(service.ContentFolder, PageAddress.OwnFolder, name) is var file && File.Exists(file)
            ? file
            : null;
    }

    private WebCall? ReadCall(HttpContext context, string path)
    {
        var parts = CallPath().Match(path).Groups;
        int world = parts["world"].Success ? parts["world"].Value[0] - '0' : 1;
        if (world > LocalService.WorldCount || !CallRouter.Knows(parts["name"].Value))
            return null;
        string device = context.Request.Headers[CallTable.DeviceHeader].ToString();
        return new WebCall(
            service,
            world,
            parts["name"].Value,
            $"{context.Request.QueryString}",
            device,
            $"{context.Connection.RemoteIpAddress}"
        );
    }

    private async Task<byte[]> Answer(WebCall call)
    {
        // A game that starts for the first time can fetch its content while the service is still moving its residents
        // in.
        if (CallRouter.MarkOf(call.Name).BeforeSignIn)
            return Encoding.UTF8.GetBytes(CallRouter.AnswerAtOnce(call));
        await service.Clock.CaughtUp;
        return Encoding.UTF8.GetBytes(await service.Run(() => CallRouter.Answer(call)));
    }

    private async Task TakeOrder(HttpContext context)
    {
        string order = context.Request.Query["words"].ToString();
        try
        {
            string? answer = await service.Run(() => ServiceCommands.Execute(service, order));
            context.Response.StatusCode = answer == null ? StatusCodes.Status400BadRequest : StatusCodes.Status200OK;
            await context.Response.WriteAsync(answer ?? "");
        }
        catch (SqliteException failure)
        {
            context.Response.StatusCode = StatusCodes.Status500InternalServerError;
            await context.Response.WriteAsync(failure.Message);
        }
    }

    /// <summary>The client will end its lease in order.</summary>
    private Task TakeFarewell()
    {
        Interlocked.Increment(ref farewells);
        return Task.CompletedTask;
    }

    private async Task HoldLease(HttpContext context)
    {
        // Whoever has crashed may come back with an update.
        if (IsReplaced || (Leases == 0 && HasLostClient && context.Request.Query["build"] != build))
        {
            IsReplaced = true;
            return;
        }

        // A farewell that came after its lease had broken off stands for no other.
        if (Interlocked.Increment(ref leases) == 1)
            (lostAt, farewells) = (Never, 0);
        try
        {
            context.Response.Headers[ProcessHeader] = $"{Environment.ProcessId}";
            context.Response.Headers[ContentHeader] = Uri.EscapeDataString(service.ContentFolder);
            await context.Response.Body.FlushAsync();
            while (true)
            {
                await context.Response.WriteAsync(
                    await news.Task.WaitAsync(context.RequestAborted),
                    context.RequestAborted
                );
            }
        }
        catch (OperationCanceledException)
        {
            // The client has gone.
        }
        finally
        {
            if (Interlocked.Decrement(ref farewells) < 0)
            {
                Interlocked.Increment(ref farewells);
                Volatile.Write(ref lostAt, service.Clock.Elapsed.Ticks);
            }

            Interlocked.Decrement(ref leases);
        }
    }

    private Task Respond(HttpContext context, string name, string contentType, Func<Task<byte[]>> answer) =>
        Respond(context, name, contentType, async () =>
        {
            byte[] body = await answer();
            return (body.Length, [body]);
        });

    private async Task Respond(
        HttpContext context,
        string name,
        string contentType,
        Func<Task<(long Size, IEnumerable<ReadOnlyMemory<byte>> Pieces)>> answer
    )
    {
        var response = context.Response;
        var fault = service.FaultInjection.Meet(name);
        if (fault == Fault.Refused)
        {
            response.StatusCode = StatusCodes.Status503ServiceUnavailable;
            return;
        }

        var (size, pieces) = await answer();
        if (fault == Fault.Slow)
            await Task.Delay(service.FaultInjection.Slowness, context.RequestAborted);
        long known = KnownBeginning(context.Request, size),
            rest = size - known;
        if (known > 0)
        {
            response.StatusCode = StatusCodes.Status206PartialContent;
            response.Headers.ContentRange = $"bytes {known}-{size - 1}/{size}";
        }

        long left = fault is Fault.Cut or Fault.Lost or Fault.Stalled ? rest / 2 : rest;
        response.ContentType = contentType;
        response.ContentLength = fault == Fault.Cut ? left : rest;
        foreach (var whole in pieces)
        {
            var piece = whole[(int)Math.Min(whole.Length, known)..];
            known -= whole.Length - piece.Length;
            int count = (int)Math.Min(piece.Length, left);
            await response.Body.WriteAsync(piece[..count]);
            if ((left -= count) == 0 || context.RequestAborted.IsCancellationRequested)
                break;
        }

        if (fault == Fault.Stalled)
        {
            await Task.Delay(Timeout.Infinite, context.RequestAborted)
                .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
        if (fault == Fault.Lost)
            context.Abort();
    }
}
