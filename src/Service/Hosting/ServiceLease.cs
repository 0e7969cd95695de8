using System.Diagnostics;

namespace Orvane.Service;

/// <summary>
/// Keeps the service process running for a client. The client joins the process of its data folder, or starts it if
/// there is none. If the process ends, the lease starts it again, with growing pauses between failed attempts.
/// <para>
/// The lease is an HTTP request that stays open, so the service notices when the client ends, even after a crash.
/// </para>
/// </summary>
public sealed class ServiceLease : IDisposable
{
    private static readonly TimeSpan LongestStart = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan LongestResponseTime = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan AttemptInterval = TimeSpan.FromMilliseconds(15);
    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan LongestPause = TimeSpan.FromMinutes(1);

    /// <summary>
    /// A service that has run for less than this counts as failed. After <see cref="MaxShortRuns"/> of them in a row,
    /// the player is told.
    /// </summary>
    private static readonly TimeSpan ShortestGoodRun = TimeSpan.FromSeconds(30);
    private const int MaxShortRuns = 4;

    private readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false, MaxResponseDrainSize = 0 })
    {
        Timeout = LongestResponseTime,
    };
    private readonly CancellationTokenSource disposed = new();
    private readonly string dataFolder;
    private readonly string contentFolder;
    private volatile ServiceException? failure;
    private volatile bool isHeld;

    /// <summary>Completed by <see cref="RetryNow"/>, which ends the pause between two attempts.</summary>
    private TaskCompletionSource retryRequested = new();

    private ServiceLease(string dataFolder, string contentFolder)
    {
        this.dataFolder = Path.GetFullPath(dataFolder);
        this.contentFolder = Path.GetFullPath(contentFolder);
    }

    /// <summary>The address of the client's first web call.</summary>
    public string Address { get; private set; } = "";

    /// <summary>
    /// The folder with the content that the service delivers. It belongs to another copy of the game if that one has
    /// started the service.
    /// </summary>
    public string ContentFolder { get; private set; } = "";

    /// <summary>
    /// Why the service cannot be started or cannot save. Null while it works, and while it is being started again.
    /// </summary>
    public ServiceException? Failure => failure;

    /// <summary>True while the service is running and waits for this client to end.</summary>
    public bool IsHeld => isHeld;

    /// <summary>Joins the service that runs on a data folder, or starts it.</summary>
    /// <exception cref="IOException">
    /// The service cannot be started. <see cref="ServiceException.ErrorOf(Exception)"/> returns the reason.
    /// </exception>
    public static async Task<ServiceLease> Join(string dataFolder, string contentFolder)
    {
        var lease = new ServiceLease(dataFolder, contentFolder);
        var response = await Task.Run(lease.JoinOrStart).ConfigureAwait(false);
        _ = lease.KeepServiceRunning(response);
        return lease;
    }

    /// <summary>Ends the lease. If no other client has one, the service ends too.</summary>
    public void Dispose() => disposed.Cancel();

    /// <summary>Tries to start the service at once, without waiting for the end of the pause.</summary>
    public void RetryNow()
    {
        failure = null;
        Interlocked.Exchange(ref retryRequested, new()).TrySetResult();
    }

    /// <summary>
    /// True if the process could not start the service. Two exit codes are no failures: 0 means that no client came in
    /// time, so it can be started again. With InUse, another client has started the service at the same time.
    /// </summary>
    private static bool HasFailed(Process process) =>
        process.HasExited && process.ExitCode is not (0 or (int)ServiceError.InUse);

    private static async Task<ServiceException> ReadFailure(Process endedProcess)
    {
        string message = await endedProcess.StandardError.ReadToEndAsync().ConfigureAwait(false);
        return new ServiceException(ServiceException.ErrorOf(endedProcess.ExitCode), message.Trim());
    }

    /// <summary>
    /// Starts the service again whenever it ends, until this object is disposed. If it ends soon after each start, the
    /// pause before the next start gets longer each time.
    /// </summary>
    /// <param name="openResponse">
    /// The response of the service that has been joined already. The lease lasts as long as it is open.
    /// </param>
    private async Task KeepServiceRunning(HttpResponseMessage? openResponse)
    {
        int endsInARow = 0;
        while (!disposed.IsCancellationRequested)
        {
            var (runTime, errorMessage) = await HoldUntilEnd(openResponse).ConfigureAwait(false);

            // Only the first round holds a service that has been joined already. The next rounds start it again.
            openResponse = null;

            // After a long run, which shows that the service works, count from 1 again.
            endsInARow = runTime > ShortestGoodRun ? 1 : endsInARow + 1;
            if (endsInARow >= MaxShortRuns)
                ReportShortRuns(errorMessage);
            await PauseBeforeRestart(endsInARow).ConfigureAwait(false);
        }

        http.Dispose();
    }

    /// <summary>
    /// Tells the player that the service ends soon after each start, unless a more exact failure is known.
    /// <see cref="HoldUntilEnd"/> clears the failure when the service runs again.
    /// </summary>
    private void ReportShortRuns(string errorMessage) =>
        failure ??= new ServiceException(
            ServiceError.Other,
            $"The service in {dataFolder} ends soon after each start. {errorMessage}"
        );

    /// <summary>
    /// Waits before the service is started again. <see cref="RetryNow"/> ends this pause early. It also replaces
    /// <see cref="retryRequested"/>, so that later pauses have their full length.
    /// </summary>
    private Task PauseBeforeRestart(int endsInARow)
    {
        var pause = Task.Delay(PauseAfter(endsInARow), disposed.Token);
        return Task.WhenAny(retryRequested.Task, pause);
    }

    /// <summary>Returns the pause before the next start. Each one is twice as long as the one before.</summary>
    private static TimeSpan PauseAfter(int endsInARow) =>
        FirstPause * Math.Min(Math.Pow(2, endsInARow - 1), LongestPause / FirstPause);

    /// <summary>
    /// Starts or joins the service, and returns when it has ended. Returns how long it has run, which is 0 if it could
    /// not be started, and the message of the error that has ended it, if any.
    /// </summary>
    /// <param name="openResponse">The open response of a service that has been joined already.</param>
    private async Task<(TimeSpan RunTime, string ErrorMessage)> HoldUntilEnd(HttpResponseMessage? openResponse)
    {
        var runTime = new Stopwatch();
        string errorMessage = "";
        try
        {
            using var response = openResponse ?? await JoinOrStart().ConfigureAwait(false);
            failure = null;
            isHeld = true;
            runTime.Start();
            await ReadFailuresUntilEnd(response).ConfigureAwait(false);
        }
        catch (Exception exception)
        {
            // Catch everything, because the caller has to start the service again.
            errorMessage = exception.Message;
            failure = FailureOf(exception, wasRunning: runTime.IsRunning);
        }

        isHeld = false;
        return (runTime.Elapsed, errorMessage);
    }

    /// <summary>
    /// Returns the failure that an exception means for the player. If the service was running, other exceptions than
    /// its own only mean that the connection has ended, which is no failure.
    /// </summary>
    private static ServiceException? FailureOf(Exception exception, bool wasRunning)
    {
        if (exception is ServiceException serviceFailure)
            return serviceFailure;
        return wasRunning ? null : new ServiceException(ServiceException.ErrorOf(exception), exception.Message);
    }

    /// <summary>
    /// Reads from the open response until the service ends. Each line reports a problem of the running service.
    /// </summary>
    private async Task ReadFailuresUntilEnd(HttpResponseMessage response)
    {
        using var reader = new StreamReader(
            await response.Content.ReadAsStreamAsync(disposed.Token).ConfigureAwait(false)
        );
        while (await reader.ReadLineAsync(disposed.Token).ConfigureAwait(false) is { } line)
            failure = ServiceException.FromLine(line);
    }

    /// <summary>
    /// Connects to the service of the data folder, and starts it if none is running. Returns the response that stays
    /// open as long as the service runs.
    /// </summary>
    private async Task<HttpResponseMessage> JoinOrStart()
    {
        Process? process = null;
        try
        {
            var watch = Stopwatch.StartNew();
            while (watch.Elapsed < LongestStart)
            {
                if (process != null && HasFailed(process))
                    throw await ReadFailure(process);

                bool isRunning = process is { HasExited: false } || IsServiceRunning();
                if (isRunning)
                {
                    var response = await TryJoin();
                    if (response != null)
                        return response;
                }
                else
                {
                    // Start the first process, or another one if it has ended: because no client came in time, or
                    // because another service was still running, which has ended since.
                    process?.Dispose();
                    process = StartProcess();
                }

                await Task.Delay(AttemptInterval, disposed.Token);
            }

            throw new ServiceException(ServiceError.Other, $"The local service in {dataFolder} does not answer.");
        }
        finally
        {
            process?.Dispose();
        }
    }

    /// <summary>
    /// Waits until the service of another build has ended, because no other can start before that. It ends a second
    /// after its last game.
    /// </summary>
    /// <exception cref="ServiceException">It does not end, because somebody is playing.</exception>
    private void WaitUntilOtherBuildEnds()
    {
        bool hasEnded = SpinWait.SpinUntil(() => !IsServiceRunning(), LongestEnd);
        if (!hasEnded)
            throw new ServiceException(ServiceError.InUse, "Another version of the game is open.");
    }

    private bool IsServiceRunning()
    {
        using var serviceLock = ServiceProcess.TryLock(dataFolder);
        return serviceLock == null;
    }

    /// <summary>
    /// Requests a lease from the service of the data folder, and stores its address and content folder. Returns null if
    /// the caller has to try again: because the service is still starting, or because one of another build was running
    /// and has ended now.
    /// </summary>
    /// <exception cref="ServiceException">The service belongs to another build, and somebody is playing.</exception>
    private async Task<HttpResponseMessage?> TryJoin()
    {
        var (port, _, processId) = ServiceProcess.ReadPorts(dataFolder);
        bool hasEverRun = port != 0;
        if (!hasEverRun)
            return null;
        try
        {
            string server = $"http://{LocalService.Host}:{port}";
            string leaseAddress = $"{server}{WebServer.LeasePath}?folder={Uri.EscapeDataString(dataFolder)}";
            var response = await http.GetAsync(leaseAddress, HttpCompletionOption.ResponseHeadersRead, disposed.Token);

            bool hasStarted = IsFromProcess(response, processId);
            if (hasStarted && IsFromSameBuild(response))
            {
                Address = $"{server}/function/";
                ContentFolder = Uri.UnescapeDataString(ReadHeader(response, WebServer.ContentHeader)!);
                return response;
            }

            response.Dispose();
            if (hasStarted)
                WaitUntilOtherBuildEnds();
            return null;
        }
        catch (Exception exception) when (exception is not ServiceException && !disposed.IsCancellationRequested)
        {
            // A service that is ending can break the connection at any point, each time with another exception. The
            // caller tries again, unless another build stays open or this lease has been disposed.
            return null;
        }
    }

    /// <summary>
    /// True if a response comes from the process that the data folder names. A service writes its port and process id
    /// there when it has started. So with another id, the port now belongs to another program, or to a service that is
    /// still starting.
    /// </summary>
    private static bool IsFromProcess(HttpResponseMessage response, int processId) =>
        ReadHeader(response, WebServer.ProcessHeader) == $"{processId}";

    private bool IsFromSameBuild(HttpResponseMessage response) =>
        ReadHeader(response, WebServer.BuildHeader) == new PatchFiles(contentFolder).Build;

    private static string? ReadHeader(HttpResponseMessage response, string name) =>
        response.Headers.TryGetValues(name, out var values) ? values.First() : null;

    /// <summary>
    /// Starts the service with the files of this program. An installed game is a single program, which contains the
    /// service too.
    /// </summary>
    private Process StartProcess()
    {
        string thisProgram = Environment.ProcessPath!;

        // "dotnet" needs to know which DLL to run. The installed game needs the option that makes it the service.
        bool isDotnet = Path.GetFileNameWithoutExtension(thisProgram) == "dotnet";
        string firstArgument = isDotnet
            ? Path.Combine(AppContext.BaseDirectory, $"{typeof(ServiceLease).Assembly.GetName().Name}.dll")
            : ServiceProcess.Option;
        var start = new ProcessStartInfo(thisProgram, [firstArgument, dataFolder, contentFolder]);

        // Idle threads must sleep instead of spinning, because the game runs on the same machine.
        start.Environment["DOTNET_ThreadPool_UnfairSemaphoreSpinLimit"] = "0";
        start.WorkingDirectory = dataFolder;
        start.CreateNoWindow = true;

        // Otherwise the service would keep the streams of this client open after the client has ended.
        start.RedirectStandardInput = true;
        start.RedirectStandardOutput = true;
        start.RedirectStandardError = true;
        return Process.Start(start)!;
    }
}
