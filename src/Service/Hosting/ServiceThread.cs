using System.Diagnostics;

namespace Orvane.Service;

/// <summary>
/// The thread on which all web calls and rooms run, one piece of work after the other. So their code needs no locks.
/// The thread has a <see cref="Client"/> of its own, which gives it the game's tables and a log.
/// </summary>
internal sealed class ServiceThread : IDisposable
{
    private readonly Queue<Action> queue = [];
    private readonly PriorityQueue<Action, TimeSpan> timedWork = new();
    private readonly Stopwatch clock = Stopwatch.StartNew();
    private readonly Thread thread;
    private bool isEnding;

    public ServiceThread()
    {
        thread = new Thread(RunAll) { Name = "Service", IsBackground = true };
        thread.Start();
    }

    public TimeSpan Uptime => clock.Elapsed;

    /// <summary>Number of pieces of work that are waiting.</summary>
    public int Waiting
    {
        get
        {
            lock (queue)
                return queue.Count;
        }
    }

    /// <summary>Number of pieces of work that have been posted since the start.</summary>
    public long Posted { get; private set; }

    /// <summary>
    /// Runs work when everything that was posted before is done. Returns false if the thread is ending.
    /// </summary>
    public bool Post(Action work)
    {
        lock (queue)
        {
            if (!isEnding)
                queue.Enqueue(work);
            Posted++;
            Monitor.Pulse(queue);
            return !isEnding;
        }
    }

    /// <summary>
    /// Runs work as soon as <see cref="Uptime"/> has reached a time. Only the service thread itself may call this.
    /// </summary>
    public void PostAt(TimeSpan due, Action work) => timedWork.Enqueue(work, due);

    /// <summary>
    /// Runs work on this thread. The task has its result or exception, and is cancelled if the thread is ending.
    /// </summary>
    public Task<T> Run<T>(Func<T> work)
    {
        var completion = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        bool isPosted = Post(RunAndComplete);
        if (!isPosted)
            completion.SetCanceled();
        return completion.Task;

        void RunAndComplete()
        {
            try
            {
                completion.SetResult(work());
            }
            catch (Exception exception)
            {
                completion.SetException(exception);
            }
        }
    }

    /// <summary>Ends the thread after the work that has been posted already.</summary>
    public void Dispose()
    {
        lock (queue)
        {
            isEnding = true;
            Monitor.Pulse(queue);
        }

        thread.Join();
    }

    private void RunAll()
    {
        using var client = new Client();
        client.TakeThread();
        while (WaitForWork() is { } work)
            SafeCall.Run(work, "service's work");
    }

    /// <summary>
    /// Returns the next piece of work, and waits for it if necessary. Timed work that is due comes first. Returns null
    /// if the thread has to end. Adding work and ending the thread both wake this method up.
    /// </summary>
    private Action? WaitForWork()
    {
        lock (queue)
        {
            while (true)
            {
                int longestWait = Timeout.Infinite;
                if (timedWork.TryPeek(out _, out var due))
                {
                    var remaining = due - Uptime;
                    if (remaining <= TimeSpan.Zero)
                        return timedWork.Dequeue();
                    longestWait = (int)Math.Ceiling(remaining.TotalMilliseconds);
                }

                if (queue.TryDequeue(out var work))
                    return work;
                if (isEnding)
                    return null;
                Monitor.Wait(queue, longestWait);
            }
        }
    }
}
