namespace Orvane.Art;

/// <summary>Rotations in the coordinate system of the game, which is left-handed, with y up and +z forwards.</summary>
public static class Turns
{
    /// <summary>
    /// Creates a rotation from angles in degrees. A positive pitch lowers the front, a positive yaw turns the front to
    /// +x, and a positive roll raises the right side (+x).
    /// </summary>
    public static Quaternion Euler(float pitch, float yaw = 0, float roll = 0) =>
        Quaternion.CreateFromYawPitchRoll(
            float.DegreesToRadians(yaw),
            float.DegreesToRadians(pitch),
            float.DegreesToRadians(roll)
        );

    public static Quaternion FromTo(Vector3 from, Vector3 to)
    {
        from = Vector3.Normalize(from);
        to = Vector3.Normalize(to);
        var rotation = new Quaternion(Vector3.Cross(from, to), 1 + Vector3.Dot(from, to));
        bool areOpposite = rotation.LengthSquared() <= 1e-10f;
        return areOpposite
            ? Along(to, Vector3.UnitZ) * Quaternion.Conjugate(Along(from, Vector3.UnitZ))
            : Quaternion.Normalize(rotation);
    }

    /// <summary>
    /// Returns the rotation that turns the y axis to "up", and the z axis as close to "front" as possible.
    /// </summary>
    public static Quaternion Along(Vector3 up, Vector3 front)
    {
        var y = Vector3.Normalize(up);
        var z = front - y * Vector3.Dot(front, y);
        bool isFrontParallelToUp = z.LengthSquared() <= 1e-6f;
        if (isFrontParallelToUp)
            z = Vector3.Cross(y, MathF.Abs(y.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY);
        z = Vector3.Normalize(z);
        var x = Vector3.Cross(y, z);
        return Quaternion.CreateFromRotationMatrix(
            new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1)
        );
    }
}
