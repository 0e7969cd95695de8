namespace Orvane.Engine;

/// <summary>
/// A shape that notices contacts and stops rays and taps. It follows its object's placement and scale.
/// </summary>
public abstract class Collider : RegisteredComponent<Collider>
{
    /// <summary>The shape's middle in the object's space.</summary>
    public Vector3 Centre;

    /// <summary>A contact needs a trigger on at least one side. Bodies come to rest on volumes that are none.</summary>
    public bool IsTrigger = true;

    /// <summary>
    /// For what strikes: it is tested along its whole way in every frame, instead of at fixed steps. It enters each
    /// other volume once while it is on, and never stays or leaves. Set it before the volume is created.
    /// </summary>
    public bool Sweeps;

    public Box3 Bounds => InWorld().Bounds;

    /// <summary>Rises whenever it is switched on, which makes every contact a new one.</summary>
    internal int Showing { get; private set; }

    internal ColliderShape? LastSwept { get; set; }

    /// <summary>What it has swept since it was switched on.</summary>
    internal List<Collider>? Met { get; private set; }

    /// <summary>A ray against this volume alone. One that starts inside does not hit.</summary>
    public bool Raycast(in Ray ray, float within, out RayHit hit)
    {
        bool found = InWorld().Cast(ray, out float distance) && distance <= within && IsShown;
        hit = found ? new RayHit(this, ray.At(distance), distance) : default;
        return found;
    }

    internal abstract ColliderShape InWorld();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Sweeps)
            Met = new List<Collider>(48);
    }

    protected override void OnShown()
    {
        base.OnShown();
        Showing++;
        if (!Sweeps)
            return;
        Met!.Clear();
        LastSwept = null;
        Client.State<ContinuousCollisions>().Shown.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (Sweeps)
            Client.State<ContinuousCollisions>().Shown.Remove(this);
    }

    private protected Vector3 Stretch()
    {
        ref readonly var matrix = ref Owner.WorldMatrix;
        return new Vector3(matrix.X.Length(), matrix.Y.Length(), matrix.Z.Length());
    }
}

public sealed class SphereCollider : Collider
{
    public float Radius = 0.5f;

    internal override ColliderShape InWorld()
    {
        var stretch = Stretch();
        return ColliderShape.Capsule(
            Owner.ToWorld(Centre),
            Vector3.Zero,
            Radius * MathF.Max(stretch.X, MathF.Max(stretch.Y, stretch.Z))
        );
    }
}

public enum CapsuleAxis
{
    X,
    Y,
    Z,
}

public sealed class CapsuleCollider : Collider
{
    public float Radius = 0.5f;

    /// <summary>From tip to tip.</summary>
    public float Height = 2;

    public CapsuleAxis Axis = CapsuleAxis.Y;

    internal override ColliderShape InWorld()
    {
        var stretch = Stretch();
        int axis = (int)Axis;
        float radius = Radius * MathF.Max(stretch[(axis + 1) % 3], stretch[(axis + 2) % 3]);
        float reach = Height / 2 - radius / MathF.Max(stretch[axis], 1e-6f);
        return ColliderShape.Capsule(
            Owner.ToWorld(Centre),
            Owner.WorldMatrix[axis].AsVector3() * MathF.Max(reach, 0),
            radius
        );
    }
}

public sealed class BoxCollider : Collider
{
    public Vector3 Size = Vector3.One;

    internal override ColliderShape InWorld() =>
        ColliderShape.Box(Owner.ToWorld(Centre), Vector3.Abs(Size) * Stretch(), Owner.Rotation);
}

public readonly record struct RayHit(Collider Collider, Vector3 Point, float Distance);
