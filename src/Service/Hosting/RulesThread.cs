using System.Diagnostics;

namespace Orvane.Service;

/// <summary>
/// The one thread on which calls and rooms run, one piece of work at a time. It has a client of its own for tables and
/// log.
/// </summary>
internal sealed class RulesThread : IDisposable
{
    private readonly Queue<Action> queue = [];
    private readonly PriorityQueue<Action, TimeSpan> timed = new();
    private readonly Stopwatch clock = Stopwatch.StartNew();
    private readonly Thread thread;
    private bool ending;

    public RulesThread()
    {
        thread = new Thread(Work) { Name = "Service rules", IsBackground = true };
        thread.Start();
    }

    public TimeSpan Uptime => clock.Elapsed;

    public int Waiting
    {
        get
        {
            lock (queue)
                return queue.Count;
        }
    }

    /// <summary>How much work it has been given so far.</summary>
    public long Posted { get; private set; }

    /// <summary>False once the thread is ending.</summary>
    public bool Post(Action work)
    {
        lock (queue)
        {
            if (!ending)
                queue.Enqueue(work);
            Posted++;
            Monitor.Pulse(queue);
            return !ending;
        }
    }

    /// <summary>From the rules thread: runs work once <see cref="Uptime"/> has reached a time.</summary>
    public void PostAt(TimeSpan due, Action work) => timed.Enqueue(work, due);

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
        {
            ending = true;
            Monitor.Pulse(queue);
        }

        thread.Join();
    }

    private void Work()
    {
        using var client = new Client();
        client.TakeThread();
        while (Next() is { } work)
            SafeCall.Run(work, "service's work");
    }

    private Action? Next()
    {
        lock (queue)
        {
            while (true)
            {
                bool anyTimed = timed.TryPeek(out _, out var due);
                var left = due - Uptime;
                if (anyTimed && left <= TimeSpan.Zero)
                    return timed.Dequeue();
                if (queue.TryDequeue(out var work) || ending)
                    return work;
                Monitor.Wait(queue, anyTimed ? (int)Math.Ceiling(left.TotalMilliseconds) : Timeout.Infinite);
            }
        }
    }
}
