namespace Orvane.Engine;

/// <summary>Rays and taps against volumes, and the fixed step that moves bodies and reports contacts.</summary>
public static class Physics
{
    /// <summary>The nearest volume along a ray.</summary>
    public static bool Raycast(in Ray ray, float within, out RayHit hit) => Raycast(ray, within, null, false, out hit);

    /// <summary>
    /// The nearest object under a window point that listens to touches, as widgets do; other volumes hide nothing.
    /// </summary>
    internal static SceneObject? ListenerAt(Vector2 windowPoint) => Pick(windowPoint, listenersOnly: true);

    /// <summary>A touch went down on no widget: the nearest object under it gets its touch hook.</summary>
    internal static void Touch(Vector2 windowPoint) =>
        Pick(windowPoint, listenersOnly: false).OrNull()?.Tell(WorldHook.Touched);

    internal static void Step()
    {
        foreach (var body in ComponentRegistry<RigidBody>.Shown)
            body.Step(Time.FixedDelta);
        Client.State<Contacts>().Step();
    }

    private static SceneObject? Pick(Vector2 windowPoint, bool listenersOnly)
    {
        Camera? top = null;
        foreach (var camera in ComponentRegistry<Camera>.Shown)
        {
            if (camera.Viewport.Contains(windowPoint) && (!top.Exists() || camera.Order >= top.Order))
                top = camera;
        }

        return top.Exists() && Raycast(top.RayAt(windowPoint), top.Far, top, listenersOnly, out var hit)
            ? hit.Collider.Owner
            : null;
    }

    private static bool Raycast(in Ray ray, float within, Camera? seenBy, bool listenersOnly, out RayHit hit)
    {
        hit = default;
        foreach (var collider in ComponentRegistry<Collider>.Shown)
        {
            if (
                seenBy.Exists() && !seenBy.Sees(collider.Owner.Layer)
                || listenersOnly && collider.Owner.Get<ITouchListener>() == null
            )
            {
                continue;
            }
            if (collider.Raycast(ray, within, out var nearer))
                (hit, within) = (nearer, nearer.Distance);
        }

        return hit.Collider.Exists();
    }
}
