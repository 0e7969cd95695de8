namespace Orvane.Engine;

/// <summary>Rays and taps against volumes, and the fixed step that moves bodies and reports contacts.</summary>
public static class Physics
{
    /// <summary>The nearest volume along a ray.</summary>
    public static bool Cast(in Ray ray, float within, out RayHit hit) => Cast(ray, within, null, false, out hit);

    /// <summary>The nearest object under a window point that listens to touches, as widgets do; other volumes hide nothing.</summary>
    internal static SceneObject? ListenerAt(Vector2 windowPoint) => Pick(windowPoint, listenersOnly: true);

    /// <summary>A touch went down on no widget: the nearest object under it gets its touch hook.</summary>
    internal static void Touch(Vector2 windowPoint) => Pick(windowPoint, listenersOnly: false).OrNone()?.Tell(WorldHook.Touched);

    internal static void Step()
    {
        foreach (var body in Roster<Body>.Shown)
            body.Step(Time.FixedDelta);
        Client.State<Contacts>().Step();
    }

    private static SceneObject? Pick(Vector2 windowPoint, bool listenersOnly)
    {
        Camera? top = null;
        foreach (var camera in Roster<Camera>.Shown)
        {
            if (camera.Viewport.Contains(windowPoint) && (!top.Exists() || camera.Order >= top.Order))
                top = camera;
        }

        return top.Exists() && Cast(top.RayAt(windowPoint), top.Far, top, listenersOnly, out var hit) ? hit.Volume.Owner : null;
    }

    private static bool Cast(in Ray ray, float within, Camera? seenBy, bool listenersOnly, out RayHit hit)
    {
        hit = default;
        foreach (var volume in Roster<Volume>.Shown)
        {
            if (seenBy.Exists() && !seenBy.Sees(volume.Owner.Layer) || listenersOnly && volume.Owner.Get<ITouchListener>() == null)
                continue;
            if (volume.Cast(ray, within, out var nearer))
                (hit, within) = (nearer, nearer.Distance);
        }

        return hit.Volume.Exists();
    }
}
