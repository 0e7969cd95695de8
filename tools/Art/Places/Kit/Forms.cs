namespace Orvane.Art.Places;

/// <summary>The solids that places are made of, beyond those that figures need too.</summary>
internal static class Forms
{
    /// <summary>
    /// A box with worn edges. Its bevels borrow the normals of its faces, so it has no more corners than a plain one.
    /// </summary>
    public static void Block(
        this Shape shape,
        Vector3 centre,
        Vector3 size,
        Quaternion? turn = null,
        float bevel = 0.05f
    )
    {
        var block = new Shape { Paint = shape.Paint };
        block.Changed(
            () => block.Box(default, size, null, bevel),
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
        shape.Placed(centre, turn ?? Quaternion.Identity, 1, () => shape.Add(block));
    }

    public static void Beam(this Shape shape, Vector3 from, Vector3 to, float width, float? depth = null) =>
        shape.Box(
            (from + to) / 2,
            new(width, Vector3.Distance(from, to), depth ?? width),
            Turns.Along(to - from, Vector3.UnitZ)
        );

    /// <summary>
    /// Turns a profile about the vertical: round all the way, and crisp from one stretch to the next.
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

    public static void Facets(this Shape shape, Action model)
    {
        bool before = shape.Faceted;
        shape.Faceted = true;
        model();
        shape.Faceted = before;
    }

    /// <summary>Models, and paints what was added by where each corner lies in the model's own space.</summary>
    public static void Shaded(this Shape shape, Action model, Func<Vector3, Paint, Paint> paintAt)
    {
        Matrix4x4.Invert(shape.Placement, out var back);
        shape.Changed(model, corner =>
            corner with
            {
                Paint = paintAt(Vector3.Transform(corner.Position, back), corner.Paint),
            }
        );
    }

    /// <summary>A flat face, clockwise as it is seen.</summary>
    public static void Face(this Shape shape, params Vector3[] points)
    {
        for (int i = 2; i < points.Length; i++)
            shape.Triangle(shape.At(points[0]), shape.At(points[i - 1]), shape.At(points[i]));
    }

    /// <summary>Models upright and facing south what is written as if it lay on the ground, north being up.</summary>
    public static void Upright(this Shape shape, Vector3 centre, Action model) =>
        shape.Placed(centre, Turns.Euler(-90), 1, model);

    /// <summary>A star lying on the ground, with one flank of each ray darker.</summary>
    public static void Star(this Shape shape, Vector3 centre, int rays, float outer, float inner, float first = 0)
    {
        var paint = shape.Paint;
        foreach (float bearing in Around(rays, first))
        {
            var tip = centre + Polar(bearing, outer).Lifted(0);
            shape.With(paint * 0.8f).Face(centre, tip, centre + Polar(bearing + 180f / rays, inner).Lifted(0));
            shape.With(paint).Face(centre, centre + Polar(bearing - 180f / rays, inner).Lifted(0), tip);
        }
    }

    /// <summary>A ring lying on the ground.</summary>
    public static void Band(this Shape shape, Vector3 centre, float radius, float width, int sides = 48) =>
        shape.Lathe(centre, sides, (radius + width / 2, 0), (radius - width / 2, 0));

    /// <summary>A line lying on the ground.</summary>
    public static void Stroke(this Shape shape, Vector3 from, Vector3 to, float width)
    {
        var side = Polygon.Outwards(from.Spot(), to.Spot()).Lifted(0) * width / 2;
        shape.Face(from + side, to + side, to - side, from - side);
    }
}
