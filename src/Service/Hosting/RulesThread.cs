using System.Collections.Concurrent;
using System.Diagnostics;

namespace Orvane.Service;

/// <summary>The one thread on which calls and rooms run, one piece of work at a time. It has a client of its own for tables and log.</summary>
internal sealed class RulesThread : IDisposable
{
    private static readonly TimeSpan Beat = TimeSpan.FromMilliseconds(16);

    private readonly BlockingCollection<Action> queue = [];
    private readonly Stopwatch sinceBeat = Stopwatch.StartNew();
    private readonly Thread thread;
    private Action? dueAtBeat;

    public RulesThread()
    {
        thread = new Thread(Work) { Name = "Service rules", IsBackground = true };
        thread.Start();
    }

    /// <summary>False once the thread is ending.</summary>
    public bool Post(Action work)
    {
        lock (queue)
            return !queue.IsAddingCompleted && queue.TryAdd(work);
    }

    /// <summary>From the rules thread: runs an action right after the present work, but no more often than a client takes frames.</summary>
    public void AtNextBeat(Action action) => dueAtBeat += action;

    public Task<T> Run<T>(Func<T> work)
    {
        var outcome = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        if (!Post(Complete))
            outcome.SetCanceled();
        return outcome.Task;

        void Complete()
        {
            try
            {
                outcome.SetResult(work());
            }
            catch (Exception failure)
            {
                outcome.SetException(failure);
            }
        }
    }

    /// <summary>Finishes the work that is waiting.</summary>
    public void Dispose()
    {
        lock (queue)
            queue.CompleteAdding();
        thread.Join();
    }

    private void Work()
    {
        using var client = new Client();
        while (!queue.IsCompleted)
        {
            int wait = dueAtBeat == null ? Timeout.Infinite : Math.Max(0, (int)Math.Ceiling((Beat - sinceBeat.Elapsed).TotalMilliseconds));
            if (queue.TryTake(out var work, wait))
                Guard.Run(work, "service's work");
            if (sinceBeat.Elapsed < Beat || dueAtBeat is not { } due)
                continue;
            dueAtBeat = null;
            sinceBeat.Restart();
            Guard.Run(due, "service's beat");
        }
    }
}
