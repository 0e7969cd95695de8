using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Service;

/// <summary>
/// A client's hold on the service process. The hold is an open request, so it ends with the client however that ends. A
/// service that dies meanwhile is started again, and one that can't be is tried after ever longer pauses.
/// </summary>
public sealed class ServiceLease : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan AnswerPatience = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan FarewellPatience = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan LookEvery = TimeSpan.FromMilliseconds(15);
    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan LongestPause = TimeSpan.FromMinutes(1);

    // A service that ends sooner than this after its start, and again and again, is of no more use than one that does
    // not start.
    private static readonly TimeSpan SoundLife = TimeSpan.FromSeconds(30);
    private const int MostShortLives = 4;

    private readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false, MaxResponseDrainSize = 0 })
    {
        Timeout = AnswerPatience,
    };
    private readonly CancellationTokenSource released = new();
    private readonly string dataFolder;
    private readonly string contentFolder;
    private volatile ServiceException? failure;
    private volatile bool held;
    private string leaseAddress = "";
    private TaskCompletionSource hurry = new();

    private ServiceLease(string dataFolder, string contentFolder) =>
        (this.dataFolder, this.contentFolder) = (Path.GetFullPath(dataFolder), Path.GetFullPath(contentFolder));

    /// <summary>The program that runs this process's runtime, wherever that is installed.</summary>
    public static string DotnetHost =>
        Path.GetFullPath(
            Path.Combine(
                RuntimeEnvironment.GetRuntimeDirectory(),
                "../../..",
                OperatingSystem.IsWindows() ? "dotnet.exe" : "dotnet"
            )
        );

    /// <summary>Where the client's first call goes.</summary>
    public string Address { get; private set; } = "";

    /// <summary>The content that the service delivers, which is another build's if that has started it.</summary>
    public string ContentFolder { get; private set; } = "";

    /// <summary>
    /// Why the service has gone and does not come back, or can't save; null while it works, and while it is being
    /// started again.
    /// </summary>
    public ServiceException? Failure => failure;

    public bool IsHeld => held;

    private string Build => field ??= new PatchFiles(contentFolder).Build;

    /// <summary>Joins the service that runs on a data folder, starting it if there is none.</summary>
    /// <exception cref="IOException">It can't be started; <see cref="ServiceException.ErrorOf"/> tells why.</exception>
    public static async Task<ServiceLease> Join(string dataFolder, string contentFolder)
    {
        var lease = new ServiceLease(dataFolder, contentFolder);
        _ = lease.Keep(await Task.Run(lease.Acquire).ConfigureAwait(false));
        return lease;
    }

    /// <summary>The service need not wait for this player, as it does after a crash.</summary>
    public void Dispose()
    {
        if (held && !released.IsCancellationRequested)
            SayFarewell();
        released.Cancel();
    }

    /// <summary>Tries again at once, and not only after the pause.</summary>
    public void Hurry()
    {
        failure = null;
        Interlocked.Exchange(ref hurry, new()).TrySetResult();
    }

    private static async Task<ServiceException> FailureOf(Process ended) =>
        new(
            ServiceException.ErrorOf(ended.ExitCode),
            (await ended.StandardError.ReadToEndAsync().ConfigureAwait(false)).Trim()
        );

    private void SayFarewell()
    {
        try
        {
            using var patience = new CancellationTokenSource(FarewellPatience);
            using var farewell = new HttpRequestMessage(HttpMethod.Delete, leaseAddress);
            http.Send(farewell, patience.Token).Dispose();
        }
        catch (Exception failure) when (failure is HttpRequestException or OperationCanceledException)
        {
            // It ends by itself a little later.
        }
    }

    private async Task Keep(HttpResponseMessage? hold)
    {
        int shortLives = 0;
        while (!released.IsCancellationRequested)
        {
            var life = new Stopwatch();
            string reason = "";
            try
            {
                using var current = hold ?? await Acquire().ConfigureAwait(false);
                (hold, failure, held) = (null, null, true);
                life.Start();
                using var news = new StreamReader(
                    await current.Content.ReadAsStreamAsync(released.Token).ConfigureAwait(false)
                );
                while (await news.ReadLineAsync(released.Token).ConfigureAwait(false) is { } line)
                    failure = ServiceException.FromLine(line);
            }
            catch (Exception exception)
            {
                // Whatever it is, without this loop there would never be a service again.
                reason = exception.Message;
                failure =
                    exception as ServiceException
                    ?? (life.IsRunning ? null : new(ServiceException.ErrorOf(exception), exception.Message));
            }

            held = false;
            shortLives = life.Elapsed > SoundLife ? 1 : shortLives + 1;
            if (shortLives >= MostShortLives)
            {
                failure ??= new(
                    ServiceError.Other,
                    $"The service in {dataFolder} ends soon after each start. {reason}"
                );
            }
            var pause = FirstPause * Math.Min(Math.Pow(2, shortLives - 1), LongestPause / FirstPause);
            await Task.WhenAny(hurry.Task, Task.Delay(pause, released.Token)).ConfigureAwait(false);
        }

        hold?.Dispose();
        http.Dispose();
    }

    private async Task<HttpResponseMessage> Acquire()
    {
        Process? started = null;
        FileStream? turn = null;
        bool hasOwnFiles = true;
        try
        {
            for (
                var waited = Stopwatch.StartNew();
                waited.Elapsed < Patience;
                await Task.Delay(LookEvery, released.Token)
            )
            {
                if (started is { HasExited: true, ExitCode: not (0 or ServiceProcess.AlreadyRunning) })
                {
                    // Some systems run nothing from a player's own folders, and a virus scanner may take part of it
                    // away.
                    var failure = await FailureOf(started);
                    if (!hasOwnFiles || failure.Error is ServiceError.DamagedData or ServiceError.NewerData)
                        throw failure;
                    started.Dispose();
                    (started, hasOwnFiles) = (null, false);
                }

                if (
                    started is not { HasExited: false }
                    && (turn ??= ServiceProgram.TakeTurn(dataFolder)) != null
                    && !IsServed()
                )
                {
                    started?.Dispose();
                    started = StartProcess(
                        hasOwnFiles ? new ServiceProgram(dataFolder, Build).Prepare() : ServiceProgram.Origin
                    );
                }
                else if (await TryHold() is { } hold)
                {
                    return hold;
                }
            }

            throw new ServiceException(ServiceError.Other, $"The local service in {dataFolder} does not answer.");
        }
        finally
        {
            started?.Dispose();
            turn?.Dispose();
        }
    }

    private bool IsServed()
    {
        using var sole = ServiceProcess.TryLock(dataFolder);
        return sole == null;
    }

    private async Task<HttpResponseMessage?> TryHold()
    {
        var (port, _, process) = ServiceProcess.ReadPorts(dataFolder);
        if (port == 0)
            return null;
        try
        {
            string origin = $"http://{LocalService.Host}:{port}";
            leaseAddress = $"{origin}{WebServer.LeasePath}?folder={Uri.EscapeDataString(dataFolder)}&build={Build}";
            var hold = await http.GetAsync(leaseAddress, HttpCompletionOption.ResponseHeadersRead, released.Token);

            // On the port of an earlier run may listen another program, or a service that is still starting and may yet
            // fail.
            if (
                !hold.Headers.TryGetValues(WebServer.ProcessHeader, out var answering)
                || answering.First() != $"{process}"
            )
            {
                hold.Dispose();
                return null;
            }

            Address = $"{origin}/function/";
            ContentFolder = hold.Headers.TryGetValues(WebServer.ContentHeader, out var served)
                ? Uri.UnescapeDataString(served.First())
                : contentFolder;
            return hold;
        }
        catch (Exception) when (!released.IsCancellationRequested)
        {
            // A service that is just ending breaks the connection off anywhere, and each place has an exception of its
            // own.
            return null;
        }
    }

    // With streams of its own it holds no pipe of the client's open after the client has ended.
    private Process StartProcess(string program) =>
        Process.Start(
            new ProcessStartInfo(DotnetHost, [program, dataFolder, contentFolder])
            {
                WorkingDirectory = dataFolder,
                CreateNoWindow = true,
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            }
        )!;
}
