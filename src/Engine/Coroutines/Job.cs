namespace Orvane.Engine;

/// <summary>
/// Work on a pool thread that a routine can wait for. It counts as done once the main thread has taken its outcome.
/// </summary>
public abstract class Job : IHasProgress
{
    public bool IsDone { get; private protected set; }

    public float Progress => IsDone ? 1 : ShareDone?.Invoke() ?? 0;

    /// <summary>What the work threw. It is not logged: the waiter knows better what it means.</summary>
    public Exception? Error { get; private protected set; }

    internal Func<float>? ShareDone { get; set; }

    /// <summary>
    /// The work has no current client, so it can't touch scene objects, the clock or <see cref="Log"/>.
    /// </summary>
    public static Job<T> Run<T>(Func<T> work) => Run(work, static result => result);

    public static Job Run(Action work) =>
        Run(() =>
        {
            work();
            return true;
        });

    /// <summary>With a last step that runs on the main thread.</summary>
    public static Job<T> Run<TRaw, T>(Func<TRaw> work, Func<TRaw, T> finish)
    {
        var client = Client.Current;
        var job = new Job<T>();
        client.BeginBackgroundWork();
        ThreadPool.QueueUserWorkItem(_ =>
        {
            try
            {
                var raw = work();
                client.Post(() => job.Finish(() => finish(raw)));
            }
            catch (Exception failure)
            {
                client.Post(() => job.Fail(failure));
            }

            client.EndBackgroundWork();
        });
        return job;
    }
}

public sealed class Job<T> : Job
{
    /// <summary>The default until it is done, and after a failure.</summary>
    public T? Value { get; private set; }

    internal void Finish(Func<T> make)
    {
        try
        {
            Value = make();
            IsDone = true;
        }
        catch (Exception failure)
        {
            Fail(failure);
        }
    }

    internal void Fail(Exception failure) => (Error, IsDone) = (failure, true);
}
