namespace Orvane.Engine;

/// <summary>
/// Finds what weapons and missiles hit (see <see cref="Collider.Sweeps"/>). They can move very fast and be active for
/// less than a frame, so their whole way is tested. Hits are reported once per frame, after all objects have moved and
/// before drawing.
/// </summary>
internal sealed class ContinuousCollisions
{
    private const int MaxSteps = 24;

    private readonly List<(Collider Weapon, Collider Target)> hits = new(256);

    /// <summary>All colliders that sweep and are shown.</summary>
    public List<Collider> ShownColliders { get; } = new(32);

    /// <summary>Returns true if the object or anything below it has an active weapon.</summary>
    public bool HasWeaponBelow(SceneObject owner)
    {
        foreach (var collider in ShownColliders)
        {
            if (collider.Owner.IsInside(owner))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Tests the way of weapons since their last test. The animator calls this after each pose, so that the way is an
    /// arc.
    /// </summary>
    /// <param name="below">Tests only the weapons of this object, or all weapons if it is null.</param>
    public void TestWeapons(SceneObject? below)
    {
        foreach (var collider in ShownColliders)
        {
            if (!below.Exists() || collider.Owner.IsInside(below))
                TestWay(collider);
        }
    }

    /// <summary>Tests all weapons, and calls the contact hooks for all hits of this frame.</summary>
    public void Step()
    {
        TestWeapons(below: null);
        foreach (var (weapon, target) in hits)
        {
            // The hook of an earlier hit may have removed a missile or its target. A weapon that was only switched off
            // in this frame still counts.
            bool isWeaponThere = weapon.Exists() && weapon.Owner.ActiveInTree;
            if (!isWeaponThere || !target.IsShown)
                continue;
            target.Owner.CallWorldHook(WorldHook.ContactEnter, weapon);
            weapon.Owner.CallWorldHook(WorldHook.ContactEnter, target);
        }

        hits.Clear();
    }

    /// <summary>Finds the targets that a weapon has touched since its last test.</summary>
    private void TestWay(Collider weapon)
    {
        var end = weapon.GetWorldShape();
        var start = weapon.LastTestedShape ?? end;
        weapon.LastTestedShape = end;

        var boundsOfWay = end.Bounds.Including(start.Bounds);
        int steps = Math.Clamp(end.CountStepsFrom(start), 1, MaxSteps);
        foreach (var target in ComponentRegistry<Collider>.Shown)
        {
            if (target.Sweeps || target.Owner == weapon.Owner)
                continue;
            var targetShape = target.GetWorldShape();
            if (!targetShape.Bounds.Overlaps(boundsOfWay) || weapon.AlreadyHit!.Contains(target))
                continue;

            if (TouchesOnWay(start, end, steps, targetShape))
            {
                weapon.AlreadyHit.Add(target);
                hits.Add((weapon, target));
            }
        }
    }

    private static bool TouchesOnWay(in ColliderShape start, in ColliderShape end, int steps, in ColliderShape target)
    {
        // Begins at the end of the way, where a hit is most likely.
        for (int step = steps; step > 0; step--)
        {
            if (end.InterpolateFrom(start, (float)step / steps).Touches(target))
                return true;
        }

        return false;
    }
}
