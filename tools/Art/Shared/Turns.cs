namespace Orvane.Art;

/// <summary>Rotations in the game's space: left-handed, y up, +z forward, in degrees.</summary>
public static class Turns
{
    /// <summary>
    /// Roll first, then pitch (positive tips the front down), then yaw (positive turns the front to +x).
    /// </summary>
    public static Quaternion Euler(float pitch, float yaw = 0, float roll = 0) =>
        Quaternion.CreateFromYawPitchRoll(
            float.DegreesToRadians(yaw),
            float.DegreesToRadians(pitch),
            float.DegreesToRadians(roll)
        );

    /// <summary>The shortest turn from one direction to another.</summary>
    public static Quaternion Between(Vector3 from, Vector3 to)
    {
        (from, to) = (Vector3.Normalize(from), Vector3.Normalize(to));
        var turn = new Quaternion(Vector3.Cross(from, to), 1 + Vector3.Dot(from, to));
        return turn.LengthSquared() > 1e-10f
            ? Quaternion.Normalize(turn)
            : Along(to, Vector3.UnitZ) * Quaternion.Conjugate(Along(from, Vector3.UnitZ));
    }

    /// <summary>Takes +y to <paramref name="up"/>, and +z as near to <paramref name="front"/> as it can.</summary>
    public static Quaternion Along(Vector3 up, Vector3 front)
    {
        var y = Vector3.Normalize(up);
        var z = front - y * Vector3.Dot(front, y);
        z = Vector3.Normalize(
            z.LengthSquared() > 1e-6f ? z : Vector3.Cross(y, MathF.Abs(y.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY)
        );
        var x = Vector3.Cross(y, z);
        return Quaternion.CreateFromRotationMatrix(
            new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1)
        );
    }
}
