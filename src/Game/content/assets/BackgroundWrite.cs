namespace Orvane.Game;

/// <summary>
/// One write at a time, left to another thread unless its file is needed sooner. The client does not end before it.
/// </summary>
internal sealed class BackgroundWrite : IDisposable
{
    private readonly Lock gate = new();
    private Action? due;

    /// <summary>A refusal costs a line in the log, as with <see cref="Storage.Try"/>.</summary>
    public Job Start(string what, Action write)
    {
        var vClient = Client.Current;
        lock (gate)
        {
            Finish();
            due = () =>
            {
                try
                {
                    write();
                }
                catch (Exception failure) when (Storage.IsRefusal(failure))
                {
                    vClient.Post(() => Log.Warning($"Could not {what}: {failure.Message}"));
                }
            };
        }

        return Job.Run(Finish);
    }

    /// <summary>Holds the caller for at most the one write.</summary>
    public void Finish()
    {
        lock (gate)
            Interlocked.Exchange(ref due, null)?.Invoke();
    }

    public void Dispose() => Finish();
}
