using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// While it lives, the end of the desktop's session, a shutdown and Ctrl+C close the client as its window's own button does, so that
/// nothing is lost. A client that does not end by itself in time is ended.
/// </summary>
public sealed class EndSignals : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly PosixSignal[] Signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];

    private readonly Client client;
    private readonly CancellationTokenSource overdue = new();
    private readonly PosixSignalRegistration[] registrations;

    public EndSignals(Client client)
    {
        this.client = client;
        overdue.Token.Register(() => Environment.Exit(1));
        registrations = Array.ConvertAll(Signals, signal => PosixSignalRegistration.Create(signal, Close));
    }

    public void Dispose()
    {
        Array.ForEach(registrations, registration => registration.Dispose());
        overdue.Dispose();
    }

    private void Close(PosixSignalContext signal)
    {
        signal.Cancel = true;
        client.Post(client.RequestQuit);
        overdue.CancelAfter(Patience);
    }
}
