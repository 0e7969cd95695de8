using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// While it lives, the end of the desktop's session, a shutdown, a terminal that closes and Ctrl+C close the client as
/// its window's own button does, so that nothing is lost. A client that does not end by itself in time is ended.
/// </summary>
public sealed class EndSignals : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly PosixSignal[] Signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];

    private readonly Client client;
    private readonly CancellationTokenSource overdue = new();
    private readonly PosixSignalRegistration[] registrations;
    private readonly SessionWindow? session;
    private volatile bool isHolding;

    public EndSignals(Client client)
    {
        this.client = client;
        overdue.Token.Register(() => Environment.Exit(1));
        registrations = Array.ConvertAll(Signals, signal => PosixSignalRegistration.Create(signal, Close));
        session = OperatingSystem.IsWindows() ? new SessionWindow(Close) : null;
    }

    public void Dispose()
    {
        // Windows takes no handler back while one runs, and this one runs until the process has ended.
        if (!isHolding)
            Array.ForEach(registrations, registration => registration.Dispose());
        session?.Dispose();
        overdue.Dispose();
    }

    private void Close(PosixSignalContext signal)
    {
        signal.Cancel = true;
        Close();
    }

    private void Close()
    {
        isHolding = OperatingSystem.IsWindows();
        client.Post(client.RequestQuit);
        overdue.CancelAfter(Patience);

        // Windows ends the process as soon as it gets an answer.
        if (isHolding)
            Thread.Sleep(Timeout.Infinite);
    }
}
