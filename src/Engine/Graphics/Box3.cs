namespace Orvane.Engine;

/// <summary>A box in 3D space whose edges are parallel to the axes.</summary>
public readonly record struct Box3(Vector3 Min, Vector3 Max)
{
    /// <summary>A box without content. Including a point in it gives a box of just this point.</summary>
    public static Box3 Empty => new(new Vector3(float.MaxValue), new Vector3(float.MinValue));

    public Vector3 Centre => (Min + Max) * 0.5f;

    public Vector3 Size => Max - Min;

    public static Box3 Around(Vector3 centre, Vector3 size) => new(centre - size * 0.5f, centre + size * 0.5f);

    /// <summary>Returns the smallest box that contains this one and the point.</summary>
    public Box3 Including(Vector3 point) => new(Vector3.Min(Min, point), Vector3.Max(Max, point));

    /// <summary>Returns the smallest box that contains this one and the other one.</summary>
    public Box3 Including(in Box3 other) => new(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));

    /// <summary>Returns a box that is larger by the margin on each side.</summary>
    public Box3 Grown(float margin) => new(Min - new Vector3(margin), Max + new Vector3(margin));

    public bool Overlaps(in Box3 other) =>
        Vector3.LessThanOrEqualAll(Min, other.Max) && Vector3.LessThanOrEqualAll(other.Min, Max);

    /// <summary>Returns the distance from the point to the surface of the box, or 0 if the point is inside.</summary>
    public float DistanceTo(Vector3 point) => Vector3.Distance(point, Vector3.Min(Vector3.Max(point, Min), Max));

    /// <summary>Returns true if the straight line between two points touches the box.</summary>
    public bool IntersectsLine(Vector3 start, Vector3 end)
    {
        // For each axis, calculates where the line enters and leaves the space between the two faces of the box: 0 is
        // the start of the line, 1 its end. The line is in the box where it is between the faces of all three axes.
        var line = end - start;
        var atMin = (Min - start) / line;
        var atMax = (Max - start) / line;
        var entry = Vector3.Min(atMin, atMax);
        var exit = Vector3.Max(atMin, atMax);
        float lastEntry = MathF.Max(MathF.Max(entry.X, entry.Y), MathF.Max(entry.Z, 0));
        float firstExit = MathF.Min(MathF.Min(exit.X, exit.Y), MathF.Min(exit.Z, 1));
        return lastEntry <= firstExit;
    }

    /// <summary>Returns the bounds of this box after it was moved, rotated and scaled.</summary>
    public Box3 Transformed(in Matrix4x4 matrix)
    {
        var size = Size;
        var newSize = Vector4.Abs(matrix.X) * size.X + Vector4.Abs(matrix.Y) * size.Y + Vector4.Abs(matrix.Z) * size.Z;
        return Around(Vector3.Transform(Centre, matrix), newSize.AsVector3());
    }
}
