namespace Orvane.Art.Places;

/// <summary>More basic shapes for places, and methods that change what is built.</summary>
internal static class ShapeExtensions
{
    /// <summary>
    /// Adds a box with bevelled edges. The bevels are shaded like the faces beside them, so the box needs no more
    /// corners than one without bevels.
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

    /// <summary>Adds a rectangular beam between two points.</summary>
    public static void Beam(this Shape shape, Vector3 from, Vector3 to, float width, float? depth = null) =>
        shape.Box(
            (from + to) / 2,
            new(width, Vector3.Distance(from, to), depth ?? width),
            Turns.Along(to - from, Vector3.UnitZ)
        );

    /// <summary>
    /// Turns a profile around a vertical axis. The result is smooth all the way round, but has an edge at each point of
    /// the profile.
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

    /// <summary>Runs the model with flat shading, which shows each triangle.</summary>
    public static void BuildFaceted(this Shape shape, Action model)
    {
        bool before = shape.Faceted;
        shape.Faceted = true;
        model();
        shape.Faceted = before;
    }

    /// <summary>Runs the model, and then changes the paint of each corner that it has added. <paramref name="paintAt"/>
    /// gets the position of the corner, in the coordinates of the model, and its paint.</summary>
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

    /// <summary>Adds a flat polygon. Its corners are clockwise, seen from the visible side.</summary>
    public static void Face(this Shape shape, params Vector3[] points)
    {
        for (int i = 2; i < points.Length; i++)
            shape.Triangle(shape.VertexAt(points[0]), shape.VertexAt(points[i - 1]), shape.VertexAt(points[i]));
    }

    /// <summary>
    /// Runs a model that lies on the ground, such as a <see cref="FlatStar"/>, and tilts it up so that it faces south.
    /// Its north becomes the top.
    /// </summary>
    public static void BuildUpright(this Shape shape, Vector3 centre, Action model) =>
        shape.AddPlaced(centre, Turns.Euler(pitch: -90), scale: 1, model);

    /// <summary>Adds a star that lies on the ground. One half of each ray is darker.</summary>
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

    /// <summary>Adds a ring that lies on the ground.</summary>
    public static void FlatRing(this Shape shape, Vector3 centre, float radius, float width, int sides = 48) =>
        shape.Lathe(centre, sides, (radius + width / 2, 0), (radius - width / 2, 0));

    /// <summary>Adds a straight line that lies on the ground.</summary>
    public static void FlatLine(this Shape shape, Vector3 from, Vector3 to, float width)
    {
        var side = Polygon.OutwardNormal(from.XZ(), to.XZ()).AtHeight(0) * width / 2;
        shape.Face(from + side, to + side, to - side, from - side);
    }
}
