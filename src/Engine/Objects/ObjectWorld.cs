namespace Orvane.Engine;

/// <summary>
/// All living objects of a client. Runs the frame hooks of their components, and destroys objects at the end of the
/// frame.
/// </summary>
internal sealed class ObjectWorld
{
    // Limits how often DestroyRoots begins again, in case objects always create new ones while they are destroyed.
    private const int MaxDestroyRounds = 16;

    // One list for each hook that runs in every frame. Components that leave a list become null until the next run.
    private readonly List<Component?>[] frameHookLists =
    [
        [],
        [],
        [],
    ];
    private readonly Queue<Component> awaitingFirstFrame = new();
    private readonly Queue<EngineObject> pendingDestroy = new();
    private readonly PriorityQueue<SceneObject, double> scheduledDestroy = new();

    /// <summary>All living objects without a parent, in the order in which they became roots.</summary>
    public List<SceneObject> Roots { get; } = [];

    public void AwaitFirstFrame(Component component) => awaitingFirstFrame.Enqueue(component);

    public void DestroyAtEndOfFrame(EngineObject target) => pendingDestroy.Enqueue(target);

    /// <summary>Destroys the object at the end of the first frame at or after this time.</summary>
    /// <param name="time">In game seconds, as in <see cref="Time.Now"/>.</param>
    public void DestroyAt(SceneObject target, double time) => scheduledDestroy.Enqueue(target, time);

    /// <summary>Starts or stops calling one of the three frame hooks of a component.</summary>
    public void SetFrameHook(Component component, Hook hook, bool isActive)
    {
        var list = frameHookLists[(int)hook];
        if (isActive)
        {
            component.IndexInFrameList[(int)hook] = list.Count;
            list.Add(component);
        }
        else
        {
            list[component.IndexInFrameList[(int)hook]] = null;
        }
    }

    /// <summary>Runs OnFirstFrame of all new components, also of those that are created meanwhile.</summary>
    public void RunFirstFrames()
    {
        while (awaitingFirstFrame.TryDequeue(out var component))
            component.RunFirstFrame();
    }

    /// <summary>Runs one of the three frame hooks on all components that override it and are shown.</summary>
    public void RunFrameHook(Hook hook)
    {
        var list = frameHookLists[(int)hook];
        RemoveEmptyEntries(list, hook);

        // Components that are shown during this loop are added at the end, and run for the first time in the next
        // frame.
        int count = list.Count;
        for (int i = 0; i < count; i++)
            list[i].OrNull()?.Call(hook);
    }

    /// <summary>Runs a hook on all components, including those of inactive objects.</summary>
    public void RunOnAll(Hook hook)
    {
        var allComponents = new List<Component>();
        foreach (var root in Roots)
            root.FindAll(allComponents, alsoInactive: true);

        foreach (var component in allComponents)
        {
            // An earlier component may have destroyed this one.
            if (component.Lifecycle < Lifecycle.Dying)
                component.Call(hook);
        }
    }

    /// <summary>
    /// Destroys the objects and components that were marked for it in this frame, or whose time has come.
    /// </summary>
    public void DestroyPending(double now)
    {
        while (scheduledDestroy.TryPeek(out _, out double time) && time <= now)
            scheduledDestroy.Dequeue().Destroy();

        while (pendingDestroy.TryDequeue(out var target))
        {
            if (target is SceneObject sceneObject)
                sceneObject.DestroyNow();
            else if (target is Component component)
                component.Owner.RemoveNow(component);
        }
    }

    /// <summary>Destroys all objects at once when a scene or the game ends.</summary>
    /// <param name="alsoKept">False to keep the objects that outlive their scene.</param>
    public void DestroyRoots(bool alsoKept)
    {
        // Objects can create new ones while they are destroyed, so repeat this until none are left.
        for (int round = 0; round < MaxDestroyRounds; round++)
        {
            // The newest objects go first, and kept ones last, because newer objects may still use older managers.
            var targets = Roots.Where(root => alsoKept || !root.IsKept).Reverse().OrderBy(root => root.IsKept).ToList();
            if (targets.Count == 0)
                return;
            foreach (var root in targets)
                root.DestroyNow();
        }
    }

    /// <summary>Moves the remaining components together, and updates the index that each of them remembers.</summary>
    private static void RemoveEmptyEntries(List<Component?> list, Hook hook)
    {
        int keptCount = 0;
        for (int i = 0; i < list.Count; i++)
        {
            var component = list[i].OrNull();
            if (component == null)
                continue;

            if (keptCount != i)
            {
                list[keptCount] = component;
                component.IndexInFrameList[(int)hook] = keptCount;
            }

            keptCount++;
        }

        list.RemoveRange(keptCount, list.Count - keptCount);
    }
}
