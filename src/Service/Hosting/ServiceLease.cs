using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Service;

/// <summary>
/// A client's hold on the service process. The hold is an open request, so it ends with the client however that ends.
/// A service that dies meanwhile is started again.
/// </summary>
public sealed class ServiceLease : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan AnswerPatience = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan LookEvery = TimeSpan.FromMilliseconds(15);

    private readonly HttpClient http =
        new(new SocketsHttpHandler { UseProxy = false, MaxResponseDrainSize = 0 }) { Timeout = AnswerPatience };
    private readonly CancellationTokenSource released = new();
    private readonly string dataFolder;
    private readonly string contentFolder;

    private ServiceLease(string dataFolder, string contentFolder) =>
        (this.dataFolder, this.contentFolder) = (Path.GetFullPath(dataFolder), Path.GetFullPath(contentFolder));

    /// <summary>The program that runs this process's runtime, wherever that is installed.</summary>
    public static string DotnetHost => Path.GetFullPath(
        Path.Combine(RuntimeEnvironment.GetRuntimeDirectory(), "../../..", OperatingSystem.IsWindows() ? "dotnet.exe" : "dotnet"));

    /// <summary>Where the client's first call goes.</summary>
    public string Address { get; private set; } = "";

    /// <summary>Joins the service that runs on a data folder, starting it if there is none.</summary>
    /// <exception cref="IOException">It can't be started; <see cref="ServiceFailure.TroubleOf"/> tells why.</exception>
    public static async Task<ServiceLease> Join(string dataFolder, string contentFolder)
    {
        var lease = new ServiceLease(dataFolder, contentFolder);
        _ = lease.Keep(await Task.Run(lease.Acquire).ConfigureAwait(false));
        return lease;
    }

    public void Dispose() => released.Cancel();

    private async Task Keep(HttpResponseMessage? hold)
    {
        while (!released.IsCancellationRequested)
        {
            try
            {
                using var held = hold ?? await Acquire().ConfigureAwait(false);
                hold = null;
                await held.Content.CopyToAsync(Stream.Null, released.Token).ConfigureAwait(false);
            }
            catch (Exception failure) when (failure is IOException or HttpRequestException or OperationCanceledException)
            {
                await Task.Delay(TimeSpan.FromSeconds(0.5), released.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            }
        }

        hold?.Dispose();
        http.Dispose();
    }

    private async Task<HttpResponseMessage> Acquire()
    {
        Process? started = null;
        try
        {
            for (var waited = Stopwatch.StartNew(); waited.Elapsed < Patience; await Task.Delay(LookEvery, released.Token))
            {
                if (started is { HasExited: true, ExitCode: not (0 or ServiceProcess.AlreadyRunning) })
                    throw new ServiceFailure((ServiceTrouble)started.ExitCode, (await started.StandardError.ReadToEndAsync()).Trim());
                if (started is not { HasExited: false } && !IsServed())
                {
                    started?.Dispose();
                    started = StartProcess();
                }
                else if (await TryHold() is { } hold)
                    return hold;
            }

            throw new ServiceFailure(ServiceTrouble.Other, $"The local service in {dataFolder} does not answer.");
        }
        finally
        {
            started?.Dispose();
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
            string address = $"{origin}{WebFront.LeasePath}?folder={Uri.EscapeDataString(dataFolder)}";
            var hold = await http.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, released.Token);

            // On the port of an earlier run may listen another program, or a service that is still starting and may yet fail.
            if (!hold.Headers.TryGetValues(WebFront.ProcessHeader, out var answering) || answering.First() != $"{process}")
            {
                hold.Dispose();
                return null;
            }

            Address = $"{origin}/function/";
            return hold;
        }
        catch (Exception failure) when (failure is HttpRequestException or TaskCanceledException)
        {
            return null;
        }
    }

    private Process StartProcess()
    {
        // With streams of its own it holds no pipe of the client's open after the client has ended.
        return Process.Start(new ProcessStartInfo(DotnetHost, [typeof(ServiceLease).Assembly.Location, dataFolder, contentFolder])
        {
            CreateNoWindow = true,
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        })!;
    }
}
