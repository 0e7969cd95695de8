namespace Orvane.Engine;

/// <summary>
/// Work that runs on another thread while a coroutine waits for it. The job is done when its result has arrived on the
/// main thread, at the start of a frame.
/// </summary>
public abstract class Job : IHasProgress
{
    public bool IsDone { get; private protected set; }

    /// <summary>
    /// Finished share of the work, from 0 to 1. Stays at 0 until the end if the work does not report it.
    /// </summary>
    public float Progress
    {
        get
        {
            if (IsDone)
                return 1;
            return MeasureProgress?.Invoke() ?? 0;
        }
    }

    /// <summary>
    /// The exception that the work threw, or null. The job does not log it, because only its caller knows whether that
    /// is a problem.
    /// </summary>
    public Exception? Error { get; private protected set; }

    /// <summary>Returns the finished share of the work while it runs.</summary>
    internal Func<float>? MeasureProgress { get; set; }

    /// <summary>
    /// Starts work on another thread. The work has no current client, so it cannot use scene objects,
    /// <see cref="Time"/> or <see cref="Log"/>.
    /// </summary>
    public static Job<T> Run<T>(Func<T> work) => Run(work, static result => result);

    public static Job Run(Action work) =>
        Run(() =>
        {
            work();
            return true;
        });

    /// <summary>
    /// Starts work on another thread, and passes its result to <paramref name="finish"/> on the main thread.
    /// </summary>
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
    /// <summary>
    /// Result of the work. The default value of the type until the job is done, and if it has failed.
    /// </summary>
    public T? Value { get; private set; }

    internal void Finish(Func<T> getValue)
    {
        try
        {
            Value = getValue();
            IsDone = true;
        }
        catch (Exception failure)
        {
            Fail(failure);
        }
    }

    internal void Fail(Exception failure)
    {
        Error = failure;
        IsDone = true;
    }
}
