namespace Orvane.Engine;

/// <summary>Position, rotation and scale of an object relative to its parent.</summary>
public record struct LocalTransform(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    /// <summary>Creates a transform without rotation or scaling.</summary>
    public static LocalTransform At(Vector3 position) => new(position, Quaternion.Identity, Vector3.One);

    public static LocalTransform Of(SceneObject target) =>
        new(target.LocalPosition, target.LocalRotation, target.LocalScale);

    /// <summary>
    /// Returns a transform between two others: <paramref name="from"/> at 0, <paramref name="to"/> at
    /// 1.
    /// </summary>
    public static LocalTransform Blend(in LocalTransform from, in LocalTransform to, float share) =>
        new(
            Vector3.Lerp(from.Position, to.Position, share),
            LerpRotation(from.Rotation, to.Rotation, share),
            Vector3.Lerp(from.Scale, to.Scale, share)
        );

    /// <summary>Returns a rotation between two others, on the shorter way.</summary>
    public static Quaternion LerpRotation(Quaternion from, Quaternion to, float share)
    {
        var start = from.AsVector4();
        var end = to.AsVector4();

        // A quaternion and its negative are the same rotation. The one that is closer to the start gives the shorter
        // way.
        if (Vector4.Dot(start, end) < 0)
            end = -end;
        return Vector4.Normalize(Vector4.Lerp(start, end, share)).AsQuaternion();
    }

    public readonly void ApplyTo(SceneObject target) => target.SetLocal(Position, Rotation, Scale);

    public readonly Matrix4x4 ToMatrix()
    {
        var matrix = Matrix4x4.CreateScale(Scale) * Matrix4x4.CreateFromQuaternion(Rotation);
        matrix.Translation = Position;
        return matrix;
    }
}
