namespace Orvane.Engine;

// Position, rotation and scale. Local values are relative to the parent, all others are in world space.
public sealed partial class SceneObject
{
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;
    private Matrix4x4 worldMatrix;
    private bool isWorldMatrixOutdated = true;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set => SetLocal(value, localRotation, localScale);
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set => SetLocal(localPosition, value, localScale);
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set => SetLocal(localPosition, localRotation, value);
    }

    /// <summary>Local rotation as pitch, yaw and roll in degrees.</summary>
    public Vector3 LocalEuler
    {
        get => Rotations.ToEuler(localRotation);
        set => LocalRotation = Rotations.FromEuler(value);
    }

    public Vector3 Position
    {
        get => Parent == null ? localPosition : WorldMatrix.Translation;
        set => LocalPosition = Parent?.ToLocal(value) ?? value;
    }

    public Quaternion Rotation
    {
        get => Parent == null ? localRotation : Parent.Rotation * localRotation;
        set => LocalRotation = Parent == null ? value : Quaternion.Inverse(Parent.Rotation) * value;
    }

    /// <summary>World rotation as pitch, yaw and roll in degrees.</summary>
    public Vector3 Euler
    {
        get => Rotations.ToEuler(Rotation);
        set => Rotation = Rotations.FromEuler(value);
    }

    /// <summary>
    /// Product of the scales of this object and its parents. This is not exact if a parent has different scales for its
    /// axes and a child is rotated.
    /// </summary>
    public Vector3 WorldScale => Parent == null ? localScale : Parent.WorldScale * localScale;

    public Vector3 Forward
    {
        get => Vector3.Transform(Vector3.UnitZ, Rotation);
        set => Rotation = Rotations.LookAlong(value);
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    /// <summary>
    /// Converts points from the space of this object to world space. Vectors are rows: multiply them from the left.
    /// </summary>
    public ref readonly Matrix4x4 WorldMatrix
    {
        get
        {
            if (isWorldMatrixOutdated)
            {
                var local = Matrix4x4.CreateScale(localScale) * Matrix4x4.CreateFromQuaternion(localRotation);
                local.Translation = localPosition;
                worldMatrix = Parent == null ? local : local * Parent.WorldMatrix;
                isWorldMatrixOutdated = false;
            }

            return ref worldMatrix;
        }
    }

    /// <summary>Sets position, rotation and scale relative to the parent.</summary>
    public void SetLocal(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        localPosition = position;
        localRotation = rotation;
        localScale = scale;
        MarkMoved();
    }

    public Vector3 ToWorld(Vector3 localPoint) => Vector3.Transform(localPoint, WorldMatrix);

    /// <summary>
    /// Converts a world point to the space of this object. Returns the origin if the object's scale is 0, because all
    /// its points are then in the same place.
    /// </summary>
    public Vector3 ToLocal(Vector3 worldPoint) =>
        Matrix4x4.Invert(WorldMatrix, out var worldToLocal)
            ? Vector3.Transform(worldPoint, worldToLocal)
            : Vector3.Zero;

    /// <summary>Turns the object so that its front points at this world position.</summary>
    public void LookAt(Vector3 worldPoint) => Forward = worldPoint - Position;

    private void PlaceInWorld(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        Position = position;
        Rotation = rotation;

        // Below a parent that is scaled to 0, no local scale can restore the old size.
        var parentScale = Parent?.WorldScale ?? Vector3.One;
        bool canDivide = parentScale.X * parentScale.Y * parentScale.Z != 0;
        if (canDivide)
            LocalScale = scale / parentScale;
    }

    /// <summary>Makes this object and everything below it calculate their world matrices again when needed.</summary>
    private void MarkMoved()
    {
        // If this matrix is already outdated, those of all children are, too: calculating theirs would have updated
        // this one.
        if (isWorldMatrixOutdated)
            return;
        isWorldMatrixOutdated = true;
        foreach (var child in ChildSpan)
            child.MarkMoved();
    }
}
