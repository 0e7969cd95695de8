namespace Orvane.Engine;

/// <summary>Runs the coroutines of a client, in the order in which they were started.</summary>
internal sealed class CoroutineRunner
{
    private readonly List<Coroutine> coroutines = [];
    private readonly Queue<(Component Owner, Action Action)> endOfFrameActions = new(256);

    /// <summary>
    /// Counts the frame ends. A coroutine that begins to wait for the end of a frame during a frame end continues at
    /// the next one.
    /// </summary>
    public long EndOfFrameRound { get; private set; }

    /// <summary>
    /// Starts a coroutine and runs it to its first wait. If the owner is a template or has been destroyed, the
    /// coroutine is stopped before its first step.
    /// </summary>
    public Coroutine Start(Component owner, IEnumerator steps)
    {
        var coroutine = new Coroutine(this, owner, steps);
        if (owner.Lifecycle is Lifecycle.Template or Lifecycle.Destroyed)
        {
            coroutine.Stop();
            return coroutine;
        }

        coroutines.Add(coroutine);
        coroutine.Resume();

        // A component that is being destroyed can run the beginning of a coroutine, but not wait in it.
        if (owner.Lifecycle >= Lifecycle.Dying)
            coroutine.Stop();
        return coroutine;
    }

    public void StopAllOf(Component owner)
    {
        // The newest coroutine goes first, because older ones may wait for it and clean up after it.
        for (int i = coroutines.Count - 1; i >= 0; i--)
        {
            if (coroutines[i].Owner == owner)
                coroutines[i].Stop();
        }
    }

    /// <summary>Runs the action once at the end of this frame, if the component still exists then.</summary>
    public void AtEndOfFrame(Component owner, Action action) => endOfFrameActions.Enqueue((owner, action));

    /// <summary>Continues all coroutines whose wait is over in this frame.</summary>
    public void ResumeForFrame()
    {
        coroutines.RemoveAll(static coroutine => coroutine.IsDone);

        // Coroutines that are started during this loop have already run to their first wait.
        var clock = Client.Current.Clock;
        int count = coroutines.Count;
        for (int i = 0; i < count; i++)
        {
            if (coroutines[i].IsDueInFrame(clock))
                coroutines[i].Resume();
        }
    }

    /// <summary>Continues the coroutines that wait for the end of the frame, and runs the actions for it.</summary>
    public void ResumeAtEndOfFrame()
    {
        EndOfFrameRound++;

        // Actions that are added from here on run at the end of the next frame.
        int actionCount = endOfFrameActions.Count;
        int coroutineCount = coroutines.Count;
        for (int i = 0; i < coroutineCount; i++)
        {
            if (coroutines[i].IsDueAtEndOfFrame)
                coroutines[i].Resume();
        }

        for (int i = 0; i < actionCount; i++)
        {
            var (owner, action) = endOfFrameActions.Dequeue();
            if (owner.Exists())
                SafeCall.Run(action, "end-of-frame action");
        }
    }
}
