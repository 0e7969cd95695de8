namespace Orvane.Engine;

/// <summary>Rays and taps against volumes, and the fixed step that moves bodies and reports contacts.</summary>
public static class Physics
{
    /// <summary>The nearest volume along a ray.</summary>
    public static bool Cast(in Ray ray, float within, out RayHit hit) => Cast(ray, within, null, out hit);

    /// <summary>What lies under a window point, as the topmost camera there sees it.</summary>
    public static bool Pick(Vector2 windowPoint, out RayHit hit)
    {
        Camera? top = null;
        foreach (var camera in Roster<Camera>.Shown)
        {
            if (camera.Viewport.Contains(windowPoint) && (!top.Exists() || camera.Order >= top.Order))
                top = camera;
        }

        hit = default;
        return top.Exists() && Cast(top.RayAt(windowPoint), top.Far, top, out hit);
    }

    /// <summary>A touch that no widget took: the object under it gets its touch hook and is answered.</summary>
    public static SceneObject? Touch(Vector2 windowPoint)
    {
        if (!Pick(windowPoint, out var hit))
            return null;
        hit.Volume.Owner.Tell(WorldHook.Touched);
        return hit.Volume.Owner;
    }

    internal static void Step()
    {
        foreach (var body in Roster<Body>.Shown)
            body.Step(Time.FixedDelta);
        Client.State<Contacts>().Step();
    }

    private static bool Cast(in Ray ray, float within, Camera? seenBy, out RayHit hit)
    {
        hit = default;
        foreach (var volume in Roster<Volume>.Shown)
        {
            if ((!seenBy.Exists() || seenBy.Sees(volume.Owner.Layer)) && volume.Cast(ray, within, out var nearer))
                (hit, within) = (nearer, nearer.Distance);
        }

        return hit.Volume.Exists();
    }
}
