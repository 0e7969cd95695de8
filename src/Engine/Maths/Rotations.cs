namespace Orvane.Engine;

/// <summary>
/// Rotations in degrees, for a left-handed space with y up and +z forward. Positive pitch looks down; yaw turns last.
/// </summary>
public static class Rotations
{
    /// <summary>From pitch (x), yaw (y) and roll (z).</summary>
    public static Quaternion FromEuler(Vector3 degrees)
    {
        var radians = Vector3.DegreesToRadians(degrees);
        return Quaternion.CreateFromYawPitchRoll(radians.Y, radians.X, radians.Z);
    }

    /// <summary>Pitch, yaw and roll, each from 0 up to 360.</summary>
    public static Vector3 ToEuler(Quaternion rotation)
    {
        var m = Matrix4x4.CreateFromQuaternion(rotation);
        float level = MathF.Sqrt(m.M31 * m.M31 + m.M33 * m.M33);
        float pitch = MathF.Atan2(-m.M32, level);

        // Straight up or down, yaw and roll are one and the same turn.
        bool upright = level < 1e-4f;
        float yaw = upright ? MathF.Atan2(-m.M13, m.M11) : MathF.Atan2(m.M31, m.M33);
        float roll = upright ? 0 : MathF.Atan2(m.M12, m.M22);
        return new Vector3(Wrapped(pitch), Wrapped(yaw), Wrapped(roll));
    }

    public static Quaternion LookAlong(Vector3 direction)
    {
        float level = MathF.Sqrt(direction.X * direction.X + direction.Z * direction.Z);
        return Quaternion.CreateFromYawPitchRoll(
            MathF.Atan2(direction.X, direction.Z),
            MathF.Atan2(-direction.Y, level),
            0
        );
    }

    /// <summary>The shortest turn from one direction to another.</summary>
    public static Quaternion Between(Vector3 from, Vector3 to)
    {
        var turn = new Quaternion(Vector3.Cross(from, to), from.Length() * to.Length() + Vector3.Dot(from, to));
        if (turn.LengthSquared() > 1e-12f)
            return Quaternion.Normalize(turn);
        return Vector3.Dot(from, to) < 0
            ? new Quaternion(Vector3.Transform(Vector3.UnitY, LookAlong(from)), 0)
            : Quaternion.Identity;
    }

    public static float Bearing(Vector3 direction) => float.RadiansToDegrees(MathF.Atan2(direction.X, direction.Z));

    private static float Wrapped(float radians)
    {
        float degrees = float.RadiansToDegrees(radians);
        return degrees < -1e-3f ? degrees + 360 : MathF.Max(degrees, 0);
    }
}
