using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Closes the client properly when the system wants to end the process: on shutdown, when the player signs out or
/// closes the terminal, and after Ctrl+C. Nothing is lost then. If the client does not end in time, the process is
/// ended.
/// </summary>
public sealed class EndSignals : IDisposable
{
    private static readonly TimeSpan MaxClosingTime = TimeSpan.FromSeconds(5);
    private static readonly PosixSignal[] Signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];

    private readonly Client client;
    private readonly CancellationTokenSource forcedEnd = new();
    private readonly PosixSignalRegistration[] registrations;
    private readonly SessionWindow? sessionWindow;

    /// <summary>True on Windows once a signal has arrived. Its handler then runs until the process ends.</summary>
    private volatile bool isHandlerBlocked;

    public EndSignals(Client client)
    {
        this.client = client;
        forcedEnd.Token.Register(() => Environment.Exit(1));
        registrations = Array.ConvertAll(Signals, signal => PosixSignalRegistration.Create(signal, OnSignal));
        sessionWindow = OperatingSystem.IsWindows() ? new SessionWindow(CloseClient) : null;
    }

    public void Dispose()
    {
        // Windows can't remove a handler while it runs, so removing a blocked one would wait for ever.
        if (!isHandlerBlocked)
            Array.ForEach(registrations, registration => registration.Dispose());
        sessionWindow?.Dispose();
        forcedEnd.Dispose();
    }

    private void OnSignal(PosixSignalContext signal)
    {
        // Without this, the runtime would end the process at once.
        signal.Cancel = true;
        CloseClient();
    }

    private void CloseClient()
    {
        isHandlerBlocked = OperatingSystem.IsWindows();
        client.Post(client.RequestQuit);
        forcedEnd.CancelAfter(MaxClosingTime);

        // Windows ends the process as soon as this method returns, so it waits here while the client closes.
        if (isHandlerBlocked)
            Thread.Sleep(Timeout.Infinite);
    }
}
