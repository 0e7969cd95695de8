namespace Orvane.Engine;

/// <summary>Tests rays and clicks against colliders, and runs the physics in fixed steps.</summary>
public static class Physics
{
    /// <summary>Finds the nearest collider that a ray hits.</summary>
    /// <param name="within">Length of the ray in metres.</param>
    public static bool Raycast(in Ray ray, float within, out RayHit hit) =>
        Raycast(ray, within, seenBy: null, listenersOnly: false, out hit);

    /// <summary>
    /// Returns the nearest object at a point of the window that handles touches itself, like a widget, or null if there
    /// is none. Other objects in front of it are ignored.
    /// </summary>
    internal static SceneObject? ListenerAt(Vector2 windowPoint) => FindObjectAt(windowPoint, listenersOnly: true);

    /// <summary>
    /// Calls OnTouched of the nearest object at a point of the window. Used if the player has pressed there on no
    /// widget.
    /// </summary>
    internal static void Touch(Vector2 windowPoint) =>
        FindObjectAt(windowPoint, listenersOnly: false).OrNull()?.CallWorldHook(WorldHook.Touched);

    internal static void Step()
    {
        foreach (var body in ComponentRegistry<RigidBody>.Shown)
            body.Step(Time.FixedDelta);
        Client.State<Contacts>().Step();
    }

    private static SceneObject? FindObjectAt(Vector2 windowPoint, bool listenersOnly)
    {
        var camera = FindCameraAt(windowPoint);
        if (!camera.Exists())
            return null;
        bool isHit = Raycast(camera.RayAt(windowPoint), camera.Far, camera, listenersOnly, out var hit);
        return isHit ? hit.Collider.Owner : null;
    }

    /// <summary>
    /// Returns the camera whose picture the player sees at this point. Later cameras cover earlier ones.
    /// </summary>
    private static Camera? FindCameraAt(Vector2 windowPoint)
    {
        Camera? top = null;
        foreach (var camera in ComponentRegistry<Camera>.Shown)
        {
            if (!camera.Viewport.Contains(windowPoint))
                continue;
            if (!top.Exists() || camera.Order >= top.Order)
                top = camera;
        }

        return top;
    }

    /// <param name="seenBy">Only colliders that this camera draws count. Null for all.</param>
    /// <param name="listenersOnly">True if only objects with an <see cref="ITouchListener"/> count.</param>
    private static bool Raycast(in Ray ray, float within, Camera? seenBy, bool listenersOnly, out RayHit hit)
    {
        hit = default;
        float nearestDistance = within;
        foreach (var collider in ComponentRegistry<Collider>.Shown)
        {
            if (seenBy.Exists() && !seenBy.Sees(collider.Owner.Layer))
                continue;
            if (listenersOnly && collider.Owner.Get<ITouchListener>() == null)
                continue;
            if (collider.Raycast(ray, nearestDistance, out var nearerHit))
            {
                hit = nearerHit;
                nearestDistance = nearerHit.Distance;
            }
        }

        return hit.Collider.Exists();
    }
}
