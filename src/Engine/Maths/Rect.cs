namespace Orvane.Engine;

/// <summary>
/// A rectangle with horizontal and vertical edges. (X, Y) is the corner with the smallest coordinates.
/// </summary>
public readonly record struct Rect(float X, float Y, float Width, float Height)
{
    public Vector2 Min => new(X, Y);
    public Vector2 Max => new(X + Width, Y + Height);
    public Vector2 Size => new(Width, Height);
    public Vector2 Centre => Min + Size / 2;
    public bool IsEmpty => Width <= 0 || Height <= 0;

    /// <summary>Creates a rectangle from two opposite corners.</summary>
    public static Rect Between(Vector2 min, Vector2 max) => new(min.X, min.Y, max.X - min.X, max.Y - min.Y);

    public static Rect Around(Vector2 centre, Vector2 size) => Between(centre - size / 2, centre + size / 2);

    /// <summary>
    /// Returns a point by its share of width and height: (0, 0) is <see cref="Min"/>, (1, 1) is <see cref="Max"/>.
    /// </summary>
    public Vector2 At(Vector2 share) => Min + Size * share;

    /// <summary>Returns a rectangle that is larger by the margin on each of its four sides.</summary>
    public Rect Grown(float margin) => new(X - margin, Y - margin, Width + 2 * margin, Height + 2 * margin);

    public Rect Moved(Vector2 offset) => this with { X = X + offset.X, Y = Y + offset.Y };

    /// <summary>Returns the bounds of this rectangle after the transform, which may also rotate it.</summary>
    public Rect Transformed(in Matrix3x2 transform) =>
        Around(
            centre: Vector2.Transform(Centre, transform),
            size: Vector2.Abs(transform.X * Width) + Vector2.Abs(transform.Y * Height)
        );

    public bool Contains(Vector2 point) => point.X >= X && point.X < X + Width && point.Y >= Y && point.Y < Y + Height;

    /// <summary>
    /// Returns the area that both rectangles cover. If they don't overlap, the result <see cref="IsEmpty"/>.
    /// </summary>
    public Rect Intersect(Rect other) => Between(Vector2.Max(Min, other.Min), Vector2.Min(Max, other.Max));

    /// <summary>Returns the smallest rectangle that contains both.</summary>
    public Rect Union(Rect other) => Between(Vector2.Min(Min, other.Min), Vector2.Max(Max, other.Max));
}
