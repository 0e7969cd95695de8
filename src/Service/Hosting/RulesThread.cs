using System.Collections.Concurrent;

namespace Orvane.Service;

/// <summary>The one thread on which calls and rooms run, one piece of work at a time. It has a client of its own for tables and log.</summary>
internal sealed class RulesThread : IDisposable
{
    private readonly BlockingCollection<Action> queue = [];
    private readonly Thread thread;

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
        foreach (var work in queue.GetConsumingEnumerable())
            Guard.Run(work, "service's work");
    }
}
