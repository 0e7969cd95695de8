namespace Orvane.Engine;

/// <summary>What a body may not do, in world axes.</summary>
[Flags]
public enum RigidBodyConstraints
{
    None = 0,
    PositionX = 2,
    PositionY = 4,
    PositionZ = 8,
    RotationX = 16,
    RotationY = 32,
    RotationZ = 64,
    Position = PositionX | PositionY | PositionZ,
    Rotation = RotationX | RotationY | RotationZ,
    All = Position | Rotation,
}

/// <summary>
/// Flies and falls in fixed steps, and comes to rest on walkable ground and solid volumes. Bodies pass through each
/// other.
/// </summary>
public sealed class RigidBody : RegisteredComponent<RigidBody>
{
    private const float Gravity = 9.81f;
    private const float GroundFriction = 0.85f;

    /// <summary>Metres a second.</summary>
    public Vector3 Velocity;

    /// <summary>Degrees a second round the world's axes.</summary>
    public Vector3 Spin;

    public bool UsesGravity = true;
    public RigidBodyConstraints Constraints;

    /// <summary>How little a push moves it.</summary>
    public float Mass = 1;

    /// <summary>How quickly it loses speed, per second.</summary>
    public float Drag;

    public void Push(Vector3 impulse) => Velocity += impulse / Mass;

    internal void Step(float seconds)
    {
        if (UsesGravity)
            Velocity.Y -= Gravity * seconds;
        float keep = MathF.Max(1 - Drag * seconds, 0);
        Velocity *= Free(RigidBodyConstraints.PositionX) * keep;
        Spin *= Free(RigidBodyConstraints.RotationX) * keep;
        if (Spin != Vector3.Zero)
            Owner.Rotation = Quaternion.Normalize(Rotations.FromEuler(Spin * seconds) * Owner.Rotation);
        if (Velocity == Vector3.Zero)
            return;

        var way = Velocity * seconds;
        if (UsesGravity && way.Y < 0 && RoomBelow(-way.Y) is { } room)
        {
            way.Y = -room;
            Velocity *= new Vector3(GroundFriction, 0, GroundFriction);
            Spin *= GroundFriction;
        }

        Owner.Position += way;
    }

    private Vector3 Free(RigidBodyConstraints first)
    {
        int frozen = (int)Constraints / (int)first;
        return new Vector3(~frozen & 1, ~frozen >> 1 & 1, ~frozen >> 2 & 1);
    }

    // Looks from a little above its lowest point, so that a body at rest still finds what it lies on.
    private float? RoomBelow(float within)
    {
        const float above = 0.1f;
        var foot = Owner.Position;
        if (Owner.Get<Collider>().OrNull() is { } own)
            foot.Y = own.Bounds.Min.Y;
        float? room = Navigation.HeightUnder(foot, within + above) is { } height ? foot.Y - height : null;
        var down = new Ray(foot + Vector3.UnitY * above, -Vector3.UnitY);
        foreach (var collider in ComponentRegistry<Collider>.Shown)
        {
            if (
                !collider.IsTrigger
                && !collider.Owner.FindAbove<RigidBody>().Exists()
                && collider.Raycast(down, within + above, out var hit)
            )
            {
                room = MathF.Min(room ?? within, hit.Distance - above);
            }
        }

        return room <= within ? room : null;
    }
}
