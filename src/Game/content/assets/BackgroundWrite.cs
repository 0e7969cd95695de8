namespace Orvane.Game;

/// <summary>
/// Writes a file on another thread. There is only one write at a time. Code that needs the file calls
/// <see cref="Finish"/> first. When the client ends, it waits for the write.
/// </summary>
internal sealed class BackgroundWrite : IDisposable
{
    private readonly Lock gate = new();

    /// <summary>The write that has not begun yet, or null.</summary>
    private Action? pendingWrite;

    /// <summary>
    /// Starts a write on another thread, after the one before it has ended. If the disk refuses the write, a warning is
    /// logged.
    /// </summary>
    /// <param name="what">What is done, for the warning: "save the configuration".</param>
    public Job Start(string what, Action write)
    {
        var vClient = Client.Current;
        lock (gate)
        {
            // If the earlier write has not begun yet, this thread runs it now, so that none is lost.
            Finish();
            pendingWrite = () => WriteOrWarn(what, write, vClient);
        }

        // Finish runs the pending write, here on another thread.
        return Job.Run(Finish);
    }

    private static void WriteOrWarn(string strWhat, Action onWrite, Client vClient)
    {
        try
        {
            onWrite();
        }
        catch (Exception failure) when (Storage.IsDiskError(failure))
        {
            // This may run on another thread, so the warning is passed to that of the client.
            vClient.Post(() => Log.Warning($"Could not {strWhat}: {failure.Message}"));
        }
    }

    /// <summary>Waits for the write. If it has not begun yet, runs it on this thread.</summary>
    public void Finish()
    {
        lock (gate)
        {
            var vWrite = pendingWrite;
            pendingWrite = null;
            vWrite?.Invoke();
        }
    }

    public void Dispose() => Finish();
}
