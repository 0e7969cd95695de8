namespace Orvane.Art;

public sealed partial class Shape
{
    /// <summary>
    /// A skin over rings. An arc in degrees (0 is +x, 90 the front) leaves it open; <paramref name="inside"/> turns it
    /// inside out.
    /// </summary>
    public void Loft(
        IReadOnlyList<Ring> rings,
        int sides,
        bool capFirst = true,
        bool capLast = true,
        (float From, float To)? arc = null,
        bool inside = false
    )
    {
        int patch = NewPatch();
        var (from, to) = arc ?? (180f / sides, 360 + 180f / sides);
        Corner On(Ring ring, int side) =>
            At(ring.PointAt(float.Lerp(from, to, (float)side / sides)), patch, ring.Paint, ring.Binding);

        bool downwards = (Vector3.Dot(Vector3.Transform(Vector3.UnitY, rings[0].Turn), FirstStep(rings)) < 0) ^ inside;
        for (int side = 0; side < sides; side++)
        {
            var (left, right) = downwards ? (side + 1, side) : (side, side + 1);
            for (int i = 0; i + 1 < rings.Count; i++)
                Quad(On(rings[i], left), On(rings[i + 1], left), On(rings[i + 1], right), On(rings[i], right));
            if (capFirst)
            {
                Triangle(
                    At(rings[0].Centre, patch, rings[0].Paint, rings[0].Binding),
                    On(rings[0], left),
                    On(rings[0], right)
                );
            }
            if (capLast)
            {
                Triangle(
                    At(rings[^1].Centre, patch, rings[^1].Paint, rings[^1].Binding),
                    On(rings[^1], right),
                    On(rings[^1], left)
                );
            }
        }
    }

    /// <summary>A loft whose rings are turned to follow the path of their centres, their fronts towards
    /// <paramref name="front"/>.</summary>
    public void Tube(
        IReadOnlyList<Ring> rings,
        int sides,
        Vector3? front = null,
        bool capFirst = true,
        bool capLast = true
    )
    {
        Vector3 Step(int i) =>
            i < 0 || i + 1 >= rings.Count || rings[i].Centre == rings[i + 1].Centre
                ? Vector3.Zero
                : Vector3.Normalize(rings[i + 1].Centre - rings[i].Centre);
        Vector3 Way(int i) => Step(i - 1) + Step(i) is var way && way != Vector3.Zero ? way : FirstStep(rings);
        Loft(
            [.. rings.Select((ring, i) => ring with { Turn = Turns.Along(Way(i), front ?? Vector3.UnitZ) })],
            sides,
            capFirst,
            capLast
        );
    }

    public void Rod(Vector3 from, Vector3 to, float radius, float? endRadius = null, int sides = 6) =>
        Tube([new Ring(from, radius), new Ring(to, endRadius ?? radius)], sides);

    /// <summary>
    /// A bent taper, for hair, horns, claws and leaves: it leaves its root towards <paramref name="bend"/> and ends in
    /// a point.
    /// </summary>
    public void Spike(
        Vector3 root,
        Vector3 bend,
        Vector3 tip,
        float width,
        float thickness,
        Vector3? front = null,
        Paint? tipPaint = null,
        int steps = 3,
        int sides = 4
    )
    {
        var rings = Enumerable
            .Range(0, steps + 1)
            .Select(step => (float)step / steps)
            .Select(share =>
            {
                float size = MathF.Pow(1 - share, 0.75f);
                var centre = Vector3.Lerp(Vector3.Lerp(root, bend, share), Vector3.Lerp(bend, tip, share), share);
                return new Ring(centre, width * size, thickness * size, thickness * size)
                {
                    Paint = Paint.Mix(Paint, tipPaint ?? Paint, share),
                };
            });
        Tube([.. rings], sides, front, capFirst: false, capLast: false);
    }

    /// <summary>An ellipsoid, or with <paramref name="lowest"/> above -90 degrees a dome.</summary>
    public void Ball(
        Vector3 centre,
        Vector3 radii,
        int sides = 8,
        int bands = 5,
        Quaternion? turn = null,
        float lowest = -90,
        float squareness = 2
    )
    {
        var rings = Enumerable
            .Range(0, bands + 1)
            .Select(band =>
            {
                var (height, reach) = MathF.SinCos(float.DegreesToRadians(float.Lerp(lowest, 90, (float)band / bands)));
                reach = reach < 1e-4f ? 0 : reach;
                var middle = centre + Vector3.Transform(Vector3.UnitY * radii.Y * height, turn ?? Quaternion.Identity);
                return new Ring(middle, radii.X * reach, radii.Z * reach, radii.Z * reach)
                {
                    Turn = turn ?? Quaternion.Identity,
                    Squareness = squareness,
                };
            });
        Loft([.. rings], sides, capFirst: false, capLast: false);
    }

    /// <summary>A box of 12 triangles, or with its edges bevelled, of 44.</summary>
    public void Box(Vector3 centre, Vector3 size, Quaternion? turn = null, float bevel = 0)
    {
        // The corner in that octant, on the face across that axis.
        Vector3 Point(Vector3 octant, int axis) => octant * (size / 2 - new Vector3(bevel) + Axis(axis) * bevel);

        void Face(params Vector3[] points)
        {
            if (Vector3.Dot(Vector3.Cross(points[1] - points[0], points[2] - points[0]), points[0] + points[2]) < 0)
                Array.Reverse(points);
            var placed = Array.ConvertAll(points, point =>
                At(centre + Vector3.Transform(point, turn ?? Quaternion.Identity))
            );
            for (int i = 2; i < placed.Length; i++)
                Triangle(placed[0], placed[i - 1], placed[i]);
        }

        for (int axis = 0; axis < 3; axis++)
        {
            int next = (axis + 1) % 3;
            foreach (int sign in (int[])[-1, 1])
            {
                var (face, u, v) = (Axis(axis) * sign, Axis(next), Axis((axis + 2) % 3));
                Face(
                    Point(face - u - v, axis),
                    Point(face + u - v, axis),
                    Point(face + u + v, axis),
                    Point(face - u + v, axis)
                );
                foreach (var edge in (Vector3[])[face - u, face + u])
                {
                    Face(Point(edge - v, axis), Point(edge - v, next), Point(edge + v, next), Point(edge + v, axis));
                    foreach (var octant in axis == 0 ? [edge - v, edge + v] : Array.Empty<Vector3>())
                        Face(Point(octant, 0), Point(octant, 1), Point(octant, 2));
                }
            }
        }
    }

    /// <summary>A surface over a grid. With columns running to +x and rows to +z it faces up.</summary>
    public void Sheet(int columns, int rows, Func<int, int, Corner> cornerAt, bool bothSides = false)
    {
        var (front, back) = (NewPatch(), NewPatch());
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                Corner[] cell =
                [
                    cornerAt(column, row),
                    cornerAt(column, row + 1),
                    cornerAt(column + 1, row + 1),
                    cornerAt(column + 1, row),
                ];
                Quad(
                    cell[0] with
                    {
                        Patch = front,
                    },
                    cell[1] with
                    {
                        Patch = front,
                    },
                    cell[2] with
                    {
                        Patch = front,
                    },
                    cell[3] with
                    {
                        Patch = front,
                    }
                );
                if (bothSides)
                {
                    Quad(
                        cell[0] with
                        {
                            Patch = back,
                        },
                        cell[3] with
                        {
                            Patch = back,
                        },
                        cell[2] with
                        {
                            Patch = back,
                        },
                        cell[1] with
                        {
                            Patch = back,
                        }
                    );
                }
            }
        }
    }

    private static Vector3 Axis(int axis) =>
        axis == 0 ? Vector3.UnitX
        : axis == 1 ? Vector3.UnitY
        : Vector3.UnitZ;

    private static Vector3 FirstStep(IReadOnlyList<Ring> rings) =>
        rings.Select(ring => ring.Centre - rings[0].Centre).FirstOrDefault(step => step != Vector3.Zero, Vector3.UnitY);
}
