/*
 * Adds compound forms to a Shape, along with wrappers that run a modelling action and place, facet
 * or repaint what it adds. Solid forms and the flat ring end in Box or Loft, while the flat star
 * and line end in Face, which makes the triangles.
 */
namespace Orvane.Art.Places;

internal static class ShapeExtensions
{
    public static void BevelledBox(
        this Shape shape,
        Vector3 centre,
        Vector3 size,
        Quaternion? turn = null,
        float bevel = 0.05f
    )
    {
        // Built around the origin in a shape of its own, so that corner positions below are
        // relative to the middle of the box.
        var block = new Shape { Paint = shape.Paint };
        block.AddChanged(
            () => block.Box(Vector3.Zero, size, turn: null, bevel),
            corner =>
            {
                var inset = size / 2 - Vector3.Abs(corner.Position);
                // A corner takes the normal of the side it nearly touches. With size 1 and bevel
                // 0.05, a corner at (0.5, 0.45, 0.45) has inset (0, 0.05, 0.05), so X wins because
                // 0 is below 0.025.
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
    /// Adds a round object, such as a vase. "profile" lists its radius at several heights. Each entry becomes a sharp
    /// edge around the object.
    /// </summary>
    public static void Lathe(this Shape shape, Vector3 foot, int sides, params (float Radius, float Height)[] profile)
    {
        Ring[] rings = [.. profile.Select(point => new Ring(foot + Up(point.Height), point.Radius) { Squareness = 2 })];
        // Each band is lofted alone, so neighbouring bands share no rings and the edge between
        // them stays sharp. A band that descends is seen from inside, like the inner wall of a
        // vase.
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

    public static void BuildFaceted(this Shape shape, Action model)
    {
        // Restoring the old value, rather than false, lets these calls nest.
        bool before = shape.Faceted;
        shape.Faceted = true;
        model();
        shape.Faceted = before;
    }

    public static void BuildPainted(this Shape shape, Action model, Func<Vector3, Paint, Paint> paintAt)
    {
        // Corners arrive already placed, so this takes them back to the coordinates that the model
        // action uses.
        Matrix4x4.Invert(shape.Placement, out var back);
        shape.AddChanged(model, corner =>
            corner with
            {
                Paint = paintAt(Vector3.Transform(corner.Position, back), corner.Paint),
            }
        );
    }

    /// <summary>The points must be clockwise, as seen from the visible side.</summary>
    public static void Face(this Shape shape, params Vector3[] points)
    {
        // A fan around the first point: four points give two triangles, and fewer than three give
        // none. An outline with a dent can spill over its edge.
        for (int i = 2; i < points.Length; i++)
            shape.Triangle(shape.VertexAt(points[0]), shape.VertexAt(points[i - 1]), shape.VertexAt(points[i]));
    }

    public static void BuildUpright(this Shape shape, Vector3 centre, Action model) =>
        shape.AddPlaced(centre, Turns.Euler(pitch: -90), scale: 1, model);

    public static void FlatStar(this Shape shape, Vector3 centre, int rays, float outer, float inner, float first = 0)
    {
        var paint = shape.Paint;
        foreach (float bearing in EvenBearings(rays, first))
        {
            var tip = centre + Polar(bearing, outer).AtHeight(0);
            shape.With(paint * 0.8f).Face(centre, tip, centre + Polar(bearing + 180f / rays, inner).AtHeight(0));
            // This half lies on the other side of the tip, so its points run in the opposite order
            // to face the same way.
            shape.With(paint).Face(centre, centre + Polar(bearing - 180f / rays, inner).AtHeight(0), tip);
        }
    }

    /// <summary>
    /// With both heights equal, the order of the radii decides which side is visible. Radius 2 and
    /// width 0.5 give 2.25 and 1.75.
    /// </summary>
    public static void FlatRing(this Shape shape, Vector3 centre, float radius, float width, int sides = 48) =>
        shape.Lathe(centre, sides, (radius + width / 2, 0), (radius - width / 2, 0));

    public static void FlatLine(this Shape shape, Vector3 from, Vector3 to, float width)
    {
        var side = Polygon.OutwardNormal(from.XZ(), to.XZ()).AtHeight(0) * width / 2;
        shape.Face(from + side, to + side, to - side, from - side);
    }
}
