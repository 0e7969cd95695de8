namespace Orvane.Engine;

/// <summary>
/// Finds what sweeping volumes pass through, however fast they move and however briefly they are on. What is found
/// during a frame is told after its late hooks, so that it is seen in that frame and what it starts is there for the
/// next.
/// </summary>
internal sealed class ContinuousCollisions
{
    private const int MostSteps = 24;

    private readonly List<(Collider Sweeping, Collider Met)> found = new(256);

    public List<Collider> Shown { get; } = new(32);

    public bool AnyBelow(SceneObject owner)
    {
        foreach (var collider in Shown)
        {
            if (collider.Owner.IsInside(owner))
                return true;
        }

        return false;
    }

    /// <summary>Sweeps those below an object, or all, from where they last were to where they are now.</summary>
    public void Test(SceneObject? below)
    {
        foreach (var collider in Shown)
        {
            if (!below.Exists() || collider.Owner.IsInside(below))
                Test(collider);
        }
    }

    public void Step()
    {
        Test(below: null);
        foreach (var (sweeping, met) in found)
        {
            // An earlier contact may have used up the missile; a weapon that was merely switched off has still struck.
            if (!sweeping.Exists() || !sweeping.Owner.ActiveInTree || !met.IsShown)
                continue;
            met.Owner.Tell(WorldHook.ContactEnter, sweeping);
            sweeping.Owner.Tell(WorldHook.ContactEnter, met);
        }

        found.Clear();
    }

    private void Test(Collider collider)
    {
        var now = collider.InWorld();
        var before = collider.LastSwept ?? now;
        collider.LastSwept = now;
        var reach = now.Bounds.Including(before.Bounds);
        int steps = Math.Clamp(now.StepsFrom(before), 1, MostSteps);
        foreach (var other in ComponentRegistry<Collider>.Shown)
        {
            if (other.Sweeps || other.Owner == collider.Owner)
                continue;
            var solid = other.InWorld();
            if (!solid.Bounds.Overlaps(reach) || collider.Met!.Contains(other))
                continue;
            for (int step = steps; step > 0; step--)
            {
                if (!now.ComingFrom(before, (float)step / steps).Touches(solid))
                    continue;
                collider.Met.Add(other);
                found.Add((collider, other));
                break;
            }
        }
    }
}
