using static Orvane.Engine.RigidBodyConstraints;

namespace Orvane.Engine;

/// <summary>
/// Axes of the world along which a <see cref="RigidBody"/> cannot move, or around which it cannot rotate.
/// </summary>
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
/// Makes an object fly and fall, until it lies on walkable ground or on a collider that is no trigger. Bodies pass
/// through each other.
/// </summary>
public sealed class RigidBody : RegisteredComponent<RigidBody>
{
    private const float Gravity = 9.81f;

    /// <summary>Share of its speed that a body on the ground keeps in each fixed step.</summary>
    private const float GroundFriction = 0.85f;

    /// <summary>Speed in metres per second.</summary>
    public Vector3 Velocity;

    /// <summary>Rotation in degrees per second, around the axes of the world.</summary>
    public Vector3 Spin;

    public bool UsesGravity = true;
    public RigidBodyConstraints Constraints;

    /// <summary>Mass of the body. A push changes the speed of a heavy body less.</summary>
    public float Mass = 1;

    /// <summary>Share of its speed that the body loses per second in the air.</summary>
    public float Drag;

    public void Push(Vector3 impulse) => Velocity += impulse / Mass;

    /// <summary>Moves and rotates the body for one fixed step, and lets it rest on the ground.</summary>
    internal void Step(float seconds)
    {
        if (UsesGravity)
            Velocity.Y -= Gravity * seconds;
        float speedFactor = MathF.Max(1 - Drag * seconds, 0);
        Velocity *= GetFreeAxes(PositionX, PositionY, PositionZ) * speedFactor;
        Spin *= GetFreeAxes(RotationX, RotationY, RotationZ) * speedFactor;

        if (Spin != Vector3.Zero)
            Owner.Rotation = Quaternion.Normalize(Rotations.FromEuler(Spin * seconds) * Owner.Rotation);
        if (Velocity == Vector3.Zero)
            return;

        var movement = Velocity * seconds;
        bool isFalling = UsesGravity && movement.Y < 0;
        float? distanceToGround = isFalling ? FindDistanceToGround(within: -movement.Y) : null;
        if (distanceToGround != null)
        {
            movement.Y = -distanceToGround.Value;
            Velocity *= new Vector3(GroundFriction, 0, GroundFriction);
            Spin *= GroundFriction;
        }

        Owner.Position += movement;
    }

    /// <summary>Returns 1 for each axis whose constraint is not set, and 0 for the others.</summary>
    private Vector3 GetFreeAxes(RigidBodyConstraints x, RigidBodyConstraints y, RigidBodyConstraints z) =>
        new((Constraints & x) == 0 ? 1 : 0, (Constraints & y) == 0 ? 1 : 0, (Constraints & z) == 0 ? 1 : 0);

    /// <summary>
    /// Returns the distance from the lowest point of the body to what is below it, or null if that is further away. The
    /// distance is below 0 if the body is already slightly in the ground.
    /// </summary>
    private float? FindDistanceToGround(float within)
    {
        // The search begins a little above the lowest point. Otherwise a body that lies on something would not find it.
        const float startHeight = 0.1f;
        float rayLength = within + startHeight;
        var lowestPoint = Owner.Position;
        var ownCollider = Owner.Get<Collider>().OrNull();
        if (ownCollider != null)
            lowestPoint.Y = ownCollider.Bounds.Min.Y;

        float? groundHeight = Navigation.HeightUnder(lowestPoint, rayLength);
        float? distance = lowestPoint.Y - groundHeight;

        var down = new Ray(lowestPoint + Vector3.UnitY * startHeight, -Vector3.UnitY);
        foreach (var collider in ComponentRegistry<Collider>.Shown)
        {
            if (collider.IsTrigger)
                continue;

            bool isBody = collider.Owner.FindAbove<RigidBody>().Exists();
            if (isBody)
                continue;

            if (collider.Raycast(down, rayLength, out var hit))
                distance = MathF.Min(distance ?? within, hit.Distance - startHeight);
        }

        return distance <= within ? distance : null;
    }
}
