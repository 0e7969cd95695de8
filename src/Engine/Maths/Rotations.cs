namespace Orvane.Engine;

/// <summary>
/// Converts rotations between quaternions, Euler angles in degrees and directions. The space is left-handed: y points
/// up and z forward. Euler angles are pitch (x), yaw (y) and roll (z), and a positive pitch looks down.
/// </summary>
public static class Rotations
{
    /// <summary>Creates a rotation from pitch, yaw and roll in degrees.</summary>
    public static Quaternion FromEuler(Vector3 degrees)
    {
        var radians = Vector3.DegreesToRadians(degrees);
        return Quaternion.CreateFromYawPitchRoll(yaw: radians.Y, pitch: radians.X, roll: radians.Z);
    }

    /// <summary>Returns pitch, yaw and roll in degrees, each from 0 to less than 360.</summary>
    public static Vector3 ToEuler(Quaternion rotation)
    {
        // The third row of the matrix is the direction in which the rotated object looks.
        var m = Matrix4x4.CreateFromQuaternion(rotation);
        float horizontalLength = MathF.Sqrt(m.M31 * m.M31 + m.M33 * m.M33);
        float pitch = MathF.Atan2(-m.M32, horizontalLength);

        // When the object looks straight up or down, yaw and roll both turn it around the same axis. The whole turn is
        // then returned as yaw.
        bool looksStraightUpOrDown = horizontalLength < 1e-4f;
        float yaw = looksStraightUpOrDown ? MathF.Atan2(-m.M13, m.M11) : MathF.Atan2(m.M31, m.M33);
        float roll = looksStraightUpOrDown ? 0 : MathF.Atan2(m.M12, m.M22);
        return new Vector3(ToPositiveDegrees(pitch), ToPositiveDegrees(yaw), ToPositiveDegrees(roll));
    }

    /// <summary>Returns the rotation, without roll, of an object that looks in this direction.</summary>
    public static Quaternion LookAlong(Vector3 direction)
    {
        float horizontalLength = MathF.Sqrt(direction.X * direction.X + direction.Z * direction.Z);
        return Quaternion.CreateFromYawPitchRoll(
            yaw: MathF.Atan2(direction.X, direction.Z),
            pitch: MathF.Atan2(-direction.Y, horizontalLength),
            roll: 0
        );
    }

    /// <summary>Returns the shortest rotation that turns one direction into the other.</summary>
    public static Quaternion Between(Vector3 from, Vector3 to)
    {
        float dot = Vector3.Dot(from, to);
        var rotation = new Quaternion(Vector3.Cross(from, to), from.Length() * to.Length() + dot);
        if (rotation.LengthSquared() > 1e-12f)
            return Quaternion.Normalize(rotation);

        // The directions are opposite, so any half turn around an axis at right angles to them will do. If dot isn't
        // negative, one of the vectors has no length.
        bool areOpposite = dot < 0;
        if (!areOpposite)
            return Quaternion.Identity;
        var axis = Vector3.Transform(Vector3.UnitY, LookAlong(from));
        return new Quaternion(axis, 0);
    }

    /// <summary>Returns the compass direction in degrees: 0 along +z, 90 along +x.</summary>
    public static float Bearing(Vector3 direction) => float.RadiansToDegrees(MathF.Atan2(direction.X, direction.Z));

    private static float ToPositiveDegrees(float radians)
    {
        float degrees = float.RadiansToDegrees(radians);

        // Rounding errors just below 0 become 0 instead of almost 360.
        const float roundingError = 1e-3f;
        return degrees < -roundingError ? degrees + 360 : MathF.Max(degrees, 0);
    }
}
