namespace Orvane.Engine;

/// <summary>Resumes a client's routines in the order of their start.</summary>
internal sealed class RoutineRunner
{
    private readonly List<Routine> routines = [];
    private readonly Queue<(Component Owner, Action Action)> endOfFrameActions = new(256);

    /// <summary>Counts the frame ends begun, so that a wait begun during one lasts until the next.</summary>
    public long EndOfFrameRound { get; private set; }

    public Routine Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine(this, owner, steps);
        if (owner.Life is Life.Template or Life.Destroyed)
        {
            routine.Stop();
            return routine;
        }

        routines.Add(routine);
        routine.Resume();
        if (owner.Life >= Life.Dying)
            routine.Stop();
        return routine;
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
        routines.RemoveAll(static routine => routine.IsDone);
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
                Guard.Run(action, "end-of-frame action");
        }
    }
}
