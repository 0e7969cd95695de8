namespace Orvane.Engine;

/// <summary>
/// An invisible shape on an object. It detects when it overlaps other colliders, and stops rays and clicks. The shape
/// moves, turns and grows with its object.
/// </summary>
public abstract class Collider : RegisteredComponent<Collider>
{
    /// <summary>Centre of the shape, in the space of the object.</summary>
    public Vector3 Centre;

    /// <summary>
    /// True if objects can pass through the shape. Overlaps are only reported if at least one of the two colliders is a
    /// trigger. A <see cref="RigidBody"/> comes to rest on colliders that are none.
    /// </summary>
    public bool IsTrigger = true;

    /// <summary>
    /// True for weapons and missiles. The collider is then tested along its whole way in every frame, so that it hits
    /// thin targets at any speed. It reports each other collider once after it has been switched on, and never the end
    /// of the overlap. Set this before the collider is created.
    /// </summary>
    public bool Sweeps;

    /// <summary>Bounds of the shape in the world.</summary>
    public Box3 Bounds => GetWorldShape().Bounds;

    /// <summary>
    /// Rises whenever the collider is shown. After it was hidden and shown again, overlaps count as new ones.
    /// </summary>
    internal int ShownCount { get; private set; }

    /// <summary>Where the shape was when its way was last tested (see <see cref="Sweeps"/>).</summary>
    internal ColliderShape? LastTestedShape { get; set; }

    /// <summary>Colliders that this one has hit since it was shown. Null unless <see cref="Sweeps"/> is set.</summary>
    internal List<Collider>? AlreadyHit { get; private set; }

    /// <summary>Returns true if a ray hits this collider. A ray that starts inside the shape does not.</summary>
    /// <param name="within">Length of the ray in metres.</param>
    public bool Raycast(in Ray ray, float within, out RayHit hit)
    {
        bool isHit = GetWorldShape().Raycast(ray, out float distance) && distance <= within && IsShown;
        hit = isHit ? new RayHit(this, ray.At(distance), distance) : default;
        return isHit;
    }

    internal abstract ColliderShape GetWorldShape();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Sweeps)
            AlreadyHit = new List<Collider>(48);
    }

    protected override void OnShown()
    {
        base.OnShown();
        ShownCount++;
        if (!Sweeps)
            return;
        AlreadyHit!.Clear();
        LastTestedShape = null;
        Client.State<ContinuousCollisions>().ShownColliders.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (Sweeps)
            Client.State<ContinuousCollisions>().ShownColliders.Remove(this);
    }

    /// <summary>Returns the scale of the object in the world, along its own axes.</summary>
    private protected Vector3 GetWorldScale()
    {
        ref readonly var matrix = ref Owner.WorldMatrix;
        return new Vector3(matrix.X.Length(), matrix.Y.Length(), matrix.Z.Length());
    }
}

public sealed class SphereCollider : Collider
{
    public float Radius = 0.5f;

    internal override ColliderShape GetWorldShape()
    {
        var scale = GetWorldScale();
        float largestScale = MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z));
        return ColliderShape.Capsule(Owner.ToWorld(Centre), toEnd: Vector3.Zero, Radius * largestScale);
    }
}

/// <summary>A cylinder with round ends. It stands upright in the space of its object.</summary>
public sealed class CapsuleCollider : Collider
{
    public float Radius = 0.5f;

    /// <summary>Length from tip to tip.</summary>
    public float Height = 2;

    internal override ColliderShape GetWorldShape()
    {
        var scale = GetWorldScale();
        float worldRadius = Radius * MathF.Max(scale.X, scale.Z);

        // The round ends have the same radius in all directions, whatever the height's scale is.
        float localRadius = worldRadius / MathF.Max(scale.Y, 1e-6f);
        float halfLengthWithoutEnds = MathF.Max(Height / 2 - localRadius, 0);
        var toEnd = Owner.WorldMatrix[1].AsVector3() * halfLengthWithoutEnds;
        return ColliderShape.Capsule(Owner.ToWorld(Centre), toEnd, worldRadius);
    }
}

public sealed class BoxCollider : Collider
{
    public Vector3 Size = Vector3.One;

    internal override ColliderShape GetWorldShape() =>
        ColliderShape.Box(Owner.ToWorld(Centre), Vector3.Abs(Size) * GetWorldScale(), Owner.Rotation);
}

/// <summary>Where a ray has hit a collider.</summary>
/// <param name="Distance">Distance from the start of the ray, in metres.</param>
public readonly record struct RayHit(Collider Collider, Vector3 Point, float Distance);
