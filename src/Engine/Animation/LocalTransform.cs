namespace Orvane.Engine;

/// <summary>Where something stands relative to its parent.</summary>
public record struct LocalTransform(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    public static LocalTransform At(Vector3 position) => new(position, Quaternion.Identity, Vector3.One);

    public static LocalTransform Of(SceneObject thing) =>
        new(thing.LocalPosition, thing.LocalRotation, thing.LocalScale);

    public static LocalTransform Blend(in LocalTransform from, in LocalTransform to, float share) =>
        new(
            Vector3.Lerp(from.Position, to.Position, share),
            Turn(from.Rotation, to.Rotation, share),
            Vector3.Lerp(from.Scale, to.Scale, share)
        );

    /// <summary>The short way round.</summary>
    public static Quaternion Turn(Quaternion from, Quaternion to, float share)
    {
        var (start, end) = (from.AsVector4(), to.AsVector4());
        return Vector4.Normalize(Vector4.Lerp(start, Vector4.Dot(start, end) < 0 ? -end : end, share)).AsQuaternion();
    }

    public readonly void ApplyTo(SceneObject thing) => thing.SetLocal(Position, Rotation, Scale);

    public readonly Matrix4x4 ToMatrix() =>
        (Matrix4x4.CreateScale(Scale) * Matrix4x4.CreateFromQuaternion(Rotation)) with
        {
            Translation = Position,
        };
}
