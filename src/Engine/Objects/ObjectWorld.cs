namespace Orvane.Engine;

/// <summary>
/// A client's living objects: the roots, who is due for which hook, and who goes at the end of the frame.
/// </summary>
internal sealed class ObjectWorld
{
    // Objects that make their own successors while they die would otherwise hold the frame for ever.
    private const int MostSweeps = 16;

    private readonly List<Component?>[] listed =
    [
        [],
        [],
        [],
    ];
    private readonly Queue<Component> awaitingFirstFrame = new();
    private readonly Queue<EngineObject> doomed = new();
    private readonly PriorityQueue<SceneObject, double> doomedLater = new();

    public List<SceneObject> Roots { get; } = [];

    public void AwaitFirstFrame(Component component) => awaitingFirstFrame.Enqueue(component);

    public void Doom(EngineObject victim) => doomed.Enqueue(victim);

    public void DoomAt(SceneObject victim, double time) => doomedLater.Enqueue(victim, time);

    public void SetListed(Component component, Hook hook, bool on)
    {
        var list = listed[(int)hook];
        if (on)
        {
            component.Places[(int)hook] = list.Count;
            list.Add(component);
        }
        else
        {
            list[component.Places[(int)hook]] = null;
        }
    }

    public void RunFirstFrames()
    {
        while (awaitingFirstFrame.TryDequeue(out var component))
            component.RunFirstFrame();
    }

    public void Run(Hook hook)
    {
        var list = listed[(int)hook];
        CloseGaps(list, hook);

        // Whoever is shown during the walk has his first turn in the next one.
        for (int i = 0, count = list.Count; i < count; i++)
            list[i].OrNull()?.Call(hook);
    }

    public void Notify(Hook hook)
    {
        var everyone = new List<Component>();
        foreach (var root in Roots)
            root.FindAll(everyone, alsoInactive: true);
        foreach (var component in everyone)
        {
            if (component.Lifecycle < Lifecycle.Dying)
                component.Call(hook);
        }
    }

    public void RemoveDoomed(double now)
    {
        while (doomedLater.TryPeek(out _, out double time) && time <= now)
            doomedLater.Dequeue().Destroy();
        while (doomed.TryDequeue(out var victim))
        {
            if (victim is SceneObject whole)
                whole.DestroyNow();
            else if (victim is Component part)
                part.Owner.RemoveNow(part);
        }
    }

    public void DestroyRoots(bool alsoKept)
    {
        for (int sweep = 0; sweep < MostSweeps; sweep++)
        {
            // The youngest go first: they are the ones that still call on the older managers.
            var victims = Roots.Where(root => alsoKept || !root.IsKept).Reverse().OrderBy(root => root.IsKept).ToList();
            if (victims.Count == 0)
                return;
            foreach (var root in victims)
                root.DestroyNow();
        }
    }

    private static void CloseGaps(List<Component?> list, Hook hook)
    {
        int kept = 0;
        for (int i = 0; i < list.Count; i++)
        {
            if (list[i].OrNull() is not { } component)
                continue;
            if (kept != i)
            {
                list[kept] = component;
                component.Places[(int)hook] = kept;
            }

            kept++;
        }

        list.RemoveRange(kept, list.Count - kept);
    }
}
