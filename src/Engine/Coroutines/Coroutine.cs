namespace Orvane.Engine;

public enum CoroutineState
{
    Running,
    Finished,

    /// <summary>It threw, which has been logged.</summary>
    Failed,

    /// <summary>By its handle, or because its component died.</summary>
    Stopped,
}

/// <summary>
/// The handle of an iterator that runs across frames. Yield it to wait for its end, then ask how it ended.
/// </summary>
public sealed class Coroutine : IWaitable
{
    private readonly CoroutineRunner runner;
    private readonly Stack<IEnumerator> steps = new();
    private List<Coroutine>? waiters;
    private object? awaited;
    private double dueTime;
    private long since;
    private bool stepping;

    internal Coroutine(CoroutineRunner runner, Component owner, IEnumerator first)
    {
        this.runner = runner;
        Owner = owner;
        owner.RoutineCount++;
        steps.Push(first);
    }

    public CoroutineState State { get; private set; }

    public bool IsDone => State != CoroutineState.Running;

    /// <summary>Whether it ended in any other way than by running to its end.</summary>
    public bool Failed => State > CoroutineState.Finished;

    internal Component Owner { get; }

    /// <summary>Ends it and runs its <c>finally</c> blocks, the innermost first.</summary>
    public void Stop()
    {
        if (IsDone)
            return;
        State = CoroutineState.Stopped;

        // An iterator can't be disposed from inside itself: the running step cleans up when it returns.
        if (!stepping)
            CleanUp();
    }

    internal bool IsDueInFrame(Clock clock) =>
        !IsDone
        && awaited switch
        {
            null => clock.Frame > since,
            Wait wait => wait != Wait.EndOfFrame
                && clock.Frame > since
                && (wait.IsUnscaled ? clock.UnscaledNow : clock.Now) >= dueTime,
            _ => ((IWaitable)awaited).IsDone,
        };

    internal bool IsDueAtEndOfFrame => !IsDone && awaited == Wait.EndOfFrame && runner.EndOfFrameRound > since;

    internal void Resume()
    {
        stepping = true;
        try
        {
            RunToNextWait();
        }
        catch (Exception failure)
        {
            State = CoroutineState.Failed;
            Log.Error($"The routine {NameOf(steps.Peek())} of {Owner} failed", failure);
        }

        stepping = false;
        if (!IsDone)
            return;
        CleanUp();
        foreach (var waiter in waiters ?? [])
        {
            if (!waiter.IsDone && !waiter.stepping && waiter.awaited == this)
                waiter.Resume();
        }
    }

    private static string NameOf(IEnumerator iterator)
    {
        string name = iterator.GetType().Name;
        return name.StartsWith('<') ? name[1..name.LastIndexOf('>')] : name;
    }

    private void RunToNextWait()
    {
        while (!IsDone)
        {
            var top = steps.Peek();
            if (!top.MoveNext())
            {
                steps.Pop();
                if (steps.Count == 0 && !IsDone)
                    State = CoroutineState.Finished;
            }
            else if (top.Current is IEnumerator nested)
            {
                steps.Push(nested);
            }
            else if (BeginWait(top.Current))
            {
                return;
            }
        }
    }

    private bool BeginWait(object? what)
    {
        var clock = Client.Current.Clock;
        awaited = what;
        since = what == Wait.EndOfFrame ? runner.EndOfFrameRound : clock.Frame;
        switch (what)
        {
            case null:
                return true;
            case Wait wait:
                dueTime = (wait.IsUnscaled ? clock.UnscaledNow : clock.Now) + wait.Duration;
                return true;
            case Coroutine { IsDone: false } other:
                (other.waiters ??= []).Add(this);
                return true;
            case IWaitable waitable:
                return !waitable.IsDone;
            default:
                throw new InvalidOperationException(
                    $"A routine can't wait for a {what.GetType().Name}: see {nameof(Wait)}"
                );
        }
    }

    private void CleanUp()
    {
        Owner.RoutineCount--;
        awaited = null;
        while (steps.TryPop(out var iterator))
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
