namespace Orvane.Art.Places;

/// <summary>
/// Methods that add basic shapes to a mesh. The methods named Build… run another method, and change all shapes that it
/// adds.
/// </summary>
internal static class ShapeExtensions
{
    /// <summary>
    /// Adds a box with bevelled edges. Each bevel is shaded smoothly from one face to the next, so that the edges look
    /// rounded.
    /// </summary>
    public static void BevelledBox(
        this Shape shape,
        Vector3 centre,
        Vector3 size,
        Quaternion? turn = null,
        float bevel = 0.05f
    )
    {
        var block = new Shape { Paint = shape.Paint };
        block.AddChanged(
            () => block.Box(Vector3.Zero, size, turn: null, bevel),
            corner =>
            {
                var inset = size / 2 - Vector3.Abs(corner.Position);
                var face =
                    inset.X < bevel / 2 ? Vector3.UnitX
                    : inset.Y < bevel / 2 ? Vector3.UnitY
                    : Vector3.UnitZ;
                return corner with { Normal = face * MathF.Sign(Vector3.Dot(face, corner.Position)) };
            }
        );
        shape.AddPlaced(centre, turn ?? Quaternion.Identity, scale: 1, () => shape.Add(block));
    }

    public static void Beam(this Shape shape, Vector3 from, Vector3 to, float width, float? depth = null) =>
        shape.Box(
            (from + to) / 2,
            new(width, Vector3.Distance(from, to), depth ?? width),
            Turns.Along(to - from, Vector3.UnitZ)
        );

    /// <summary>
    /// Adds a round shape by rotating a profile around a vertical axis. The surface is smooth around the axis, but has
    /// a sharp edge at each point of the profile.
    /// </summary>
    public static void Lathe(this Shape shape, Vector3 foot, int sides, params (float Radius, float Height)[] profile)
    {
        Ring[] rings = [.. profile.Select(point => new Ring(foot + Up(point.Height), point.Radius) { Squareness = 2 })];
        for (int i = 1; i < rings.Length; i++)
        {
            shape.Loft(
                [rings[i - 1], rings[i]],
                sides,
                capFirst: false,
                capLast: false,
                inside: profile[i].Height < profile[i - 1].Height
            );
        }
    }

    /// <summary>Runs a method that adds shapes, and gives these shapes flat faces instead of smooth shading.</summary>
    public static void BuildFaceted(this Shape shape, Action model)
    {
        bool before = shape.Faceted;
        shape.Faceted = true;
        model();
        shape.Faceted = before;
    }

    /// <summary>
    /// Runs a method that adds shapes, and then changes the paint of their vertices. <paramref name="paintAt"/> gets
    /// the position and the old paint of a vertex, and returns its new paint.
    /// </summary>
    public static void BuildPainted(this Shape shape, Action model, Func<Vector3, Paint, Paint> paintAt)
    {
        Matrix4x4.Invert(shape.Placement, out var back);
        shape.AddChanged(model, corner =>
            corner with
            {
                Paint = paintAt(Vector3.Transform(corner.Position, back), corner.Paint),
            }
        );
    }

    /// <summary>Adds a flat polygon. The corners must be clockwise, as seen from the visible side.</summary>
    public static void Face(this Shape shape, params Vector3[] points)
    {
        for (int i = 2; i < points.Length; i++)
            shape.Triangle(shape.VertexAt(points[0]), shape.VertexAt(points[i - 1]), shape.VertexAt(points[i]));
    }

    /// <summary>
    /// Runs a method that adds flat shapes on the ground, such as <see cref="FlatStar"/>, and then tilts these shapes
    /// up. They face south, and their northern edge is at the top.
    /// </summary>
    public static void BuildUpright(this Shape shape, Vector3 centre, Action model) =>
        shape.AddPlaced(centre, Turns.Euler(pitch: -90), scale: 1, model);

    /// <summary>
    /// Adds a flat star on the ground. One half of each ray is darker. "outer" is the distance from the centre to the
    /// tips, and "inner" the distance to the corners between the rays. "first" is the bearing of the first ray.
    /// </summary>
    public static void FlatStar(this Shape shape, Vector3 centre, int rays, float outer, float inner, float first = 0)
    {
        var paint = shape.Paint;
        foreach (float bearing in EvenBearings(rays, first))
        {
            var tip = centre + Polar(bearing, outer).AtHeight(0);
            shape.With(paint * 0.8f).Face(centre, tip, centre + Polar(bearing + 180f / rays, inner).AtHeight(0));
            shape.With(paint).Face(centre, centre + Polar(bearing - 180f / rays, inner).AtHeight(0), tip);
        }
    }

    public static void FlatRing(this Shape shape, Vector3 centre, float radius, float width, int sides = 48) =>
        shape.Lathe(centre, sides, (radius + width / 2, 0), (radius - width / 2, 0));

    public static void FlatLine(this Shape shape, Vector3 from, Vector3 to, float width)
    {
        var side = Polygon.OutwardNormal(from.XZ(), to.XZ()).AtHeight(0) * width / 2;
        shape.Face(from + side, to + side, to - side, from - side);
    }
}
