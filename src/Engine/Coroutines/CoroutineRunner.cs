namespace Orvane.Engine;

/// <summary>Resumes a client's routines in the order of their start.</summary>
internal sealed class CoroutineRunner
{
    private readonly List<Coroutine> routines = [];
    private readonly Queue<(Component Owner, Action Action)> endOfFrameActions = new(256);

    /// <summary>Counts the frame ends begun, so that a wait begun during one lasts until the next.</summary>
    public long EndOfFrameRound { get; private set; }

    public Coroutine Start(Component owner, IEnumerator steps)
    {
        var coroutine = new Coroutine(this, owner, steps);
        if (owner.Lifecycle is Lifecycle.Template or Lifecycle.Destroyed)
        {
            coroutine.Stop();
            return coroutine;
        }

        routines.Add(coroutine);
        coroutine.Resume();
        if (owner.Lifecycle >= Lifecycle.Dying)
            coroutine.Stop();
        return coroutine;
    }

    public void StopAllOf(Component owner)
    {
        // The youngest first: a routine that waits for another one cleans up after it.
        for (int i = routines.Count - 1; i >= 0; i--)
        {
            if (routines[i].Owner == owner)
                routines[i].Stop();
        }
    }

    public void AtEndOfFrame(Component owner, Action action) => endOfFrameActions.Enqueue((owner, action));

    public void ResumeForFrame()
    {
        var clock = Client.Current.Clock;
        routines.RemoveAll(static coroutine => coroutine.IsDone);
        for (int i = 0, count = routines.Count; i < count; i++)
        {
            if (routines[i].IsDueInFrame(clock))
                routines[i].Resume();
        }
    }

    public void ResumeAtEndOfFrame()
    {
        EndOfFrameRound++;
        int dueActions = endOfFrameActions.Count;
        for (int i = 0, count = routines.Count; i < count; i++)
        {
            if (routines[i].IsDueAtEndOfFrame)
                routines[i].Resume();
        }

        for (; dueActions > 0; dueActions--)
        {
            var (owner, action) = endOfFrameActions.Dequeue();
            if (owner.Exists())
                SafeCall.Run(action, "end-of-frame action");
        }
    }
}
