namespace Orvane.Engine;

public enum CoroutineState
{
    Running,
    Finished,

    /// <summary>The coroutine threw an exception, which has been logged.</summary>
    Failed,

    /// <summary>The coroutine was stopped by its handle, or its component was destroyed.</summary>
    Stopped,
}

/// <summary>
/// The handle of an iterator that runs across several frames. Other coroutines can yield it to wait until it is done,
/// and then check <see cref="State"/>.
/// </summary>
public sealed class Coroutine : IWaitable
{
    private readonly CoroutineRunner runner;

    // The iterator that runs now is on top. Below it are the iterators that have yielded it.
    private readonly Stack<IEnumerator> iterators = new();
    private List<Coroutine>? waitingCoroutines;
    private object? awaited;
    private double waitEndsAt;

    // Number of the frame in which the current wait began. For Wait.EndOfFrame, the value of EndOfFrameRound instead.
    private long waitBeganIn;
    private bool isRunningNow;

    internal Coroutine(CoroutineRunner runner, Component owner, IEnumerator first)
    {
        this.runner = runner;
        Owner = owner;
        owner.CoroutineCount++;
        iterators.Push(first);
    }

    public CoroutineState State { get; private set; }

    public bool IsDone => State != CoroutineState.Running;

    /// <summary>True if the coroutine threw an exception or was stopped before its end.</summary>
    public bool Failed => State > CoroutineState.Finished;

    internal Component Owner { get; }

    /// <summary>
    /// True if the coroutine waits for the end of a frame, and the current frame end is the right one.
    /// </summary>
    internal bool IsDueAtEndOfFrame => !IsDone && awaited == Wait.EndOfFrame && runner.EndOfFrameRound > waitBeganIn;

    /// <summary>Stops the coroutine and runs its <c>finally</c> blocks, the innermost first.</summary>
    public void Stop()
    {
        if (IsDone)
            return;
        State = CoroutineState.Stopped;

        // A coroutine can stop itself. Its iterator cannot be disposed while it runs, so Resume cleans up afterwards.
        if (!isRunningNow)
            CleanUp();
    }

    /// <summary>
    /// Returns true if what the coroutine waits for has happened, so that it can continue in this frame.
    /// </summary>
    internal bool IsDueInFrame(Clock clock)
    {
        if (IsDone)
            return false;

        bool isLaterFrame = clock.Frame > waitBeganIn;
        switch (awaited)
        {
            case null:
                return isLaterFrame;
            case Wait wait:
                double now = wait.IsUnscaled ? clock.UnscaledNow : clock.Now;
                return wait != Wait.EndOfFrame && isLaterFrame && now >= waitEndsAt;
            default:
                return ((IWaitable)awaited).IsDone;
        }
    }

    /// <summary>
    /// Runs the coroutine to its next wait or its end. At the end, coroutines that wait for it continue.
    /// </summary>
    internal void Resume()
    {
        isRunningNow = true;
        try
        {
            RunToNextWait();
        }
        catch (Exception failure)
        {
            State = CoroutineState.Failed;
            Log.Error($"The routine {NameOf(iterators.Peek())} of {Owner} failed", failure);
        }

        isRunningNow = false;
        if (!IsDone)
            return;

        CleanUp();
        foreach (var coroutine in waitingCoroutines ?? [])
        {
            // The coroutine may have been stopped since it began to wait.
            if (!coroutine.IsDone && !coroutine.isRunningNow && coroutine.awaited == this)
                coroutine.Resume();
        }
    }

    /// <summary>Returns the name of the method that created the iterator, for the log.</summary>
    private static string NameOf(IEnumerator iterator)
    {
        // The compiler names the class of an iterator "<Method>d__1".
        string name = iterator.GetType().Name;
        return name.StartsWith('<') ? name[1..name.LastIndexOf('>')] : name;
    }

    /// <summary>Runs the innermost iterator. When it ends, the one that has yielded it continues.</summary>
    private void RunToNextWait()
    {
        while (!IsDone)
        {
            var iterator = iterators.Peek();
            if (!iterator.MoveNext())
            {
                iterators.Pop();
                if (iterators.Count == 0 && !IsDone)
                    State = CoroutineState.Finished;
            }
            else if (iterator.Current is IEnumerator nested)
            {
                iterators.Push(nested);
            }
            else
            {
                bool mustWait = BeginWait(iterator.Current);
                if (mustWait)
                    return;
            }
        }
    }

    /// <summary>
    /// Remembers what the coroutine waits for. Returns false if it can continue at once, because a job or other
    /// coroutine that it would wait for is already done.
    /// </summary>
    /// <param name="yielded">The value that the iterator has yielded. Null waits for the next frame.</param>
    private bool BeginWait(object? yielded)
    {
        var clock = Client.Current.Clock;
        awaited = yielded;
        waitBeganIn = yielded == Wait.EndOfFrame ? runner.EndOfFrameRound : clock.Frame;
        switch (yielded)
        {
            case null:
                return true;
            case Wait wait:
                waitEndsAt = (wait.IsUnscaled ? clock.UnscaledNow : clock.Now) + wait.Duration;
                return true;
            case Coroutine { IsDone: false } other:
                other.waitingCoroutines ??= [];
                other.waitingCoroutines.Add(this);
                return true;
            case IWaitable waitable:
                return !waitable.IsDone;
            default:
                throw new InvalidOperationException(
                    $"A routine can't wait for a {yielded.GetType().Name}: see {nameof(Wait)}"
                );
        }
    }

    /// <summary>Disposes all iterators, which runs their <c>finally</c> blocks.</summary>
    private void CleanUp()
    {
        Owner.CoroutineCount--;
        awaited = null;
        while (iterators.TryPop(out var iterator))
        {
            try
            {
                (iterator as IDisposable)?.Dispose();
            }
            catch (Exception failure)
            {
                Log.Error($"Cleaning up the routine {NameOf(iterator)} of {Owner} failed", failure);
            }
        }
    }
}
