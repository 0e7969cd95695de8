/*
 * Adds ready-made surfaces to a shape as quads and triangles. Rod and Spike describe their form as
 * rings and hand them to Tube, which turns each ring along the path and passes them to Loft. Ball
 * builds its own rings and calls Loft directly, while Box and Sheet add their faces without rings.
 * Vertices take the shape's current Paint and Binding unless a ring or the caller's vertex says
 * otherwise, so set those before the call.
 */
namespace Orvane.Art;

public sealed partial class Shape
{
    /// <summary>Adds a surface that connects a row of cross-sections.</summary>
    /// <param name="inside">True to make the surface visible from inside instead of from outside.</param>
    public void Loft(
        IReadOnlyList<Ring> rings,
        int sides,
        bool capFirst = true,
        bool capLast = true,
        (float From, float To)? arc = null,
        bool inside = false
    )
    {
        int smoothingGroup = NewSmoothingGroup();
        // Half a step of offset puts flat sides, not edges, on the axes. With 4 sides the corners
        // lie at 45, 135, 225 and 315 degrees. An arc is used as given and leaves the rest of the
        // circle open.
        var (fromDegrees, toDegrees) = arc ?? (From: 180f / sides, To: 360 + 180f / sides);
        // The order of the corners below faces outwards only if the rings advance along their own
        // y axis. Only the first ring is checked, so the rest should run the same way.
        bool runsDownwards = Vector3.Dot(Vector3.Transform(Vector3.UnitY, rings[0].Turn), FirstDirection(rings)) < 0;
        for (int side = 0; side < sides; side++)
        {
            // Each condition flips the faces once, so both together cancel out. Swapping left and
            // right flips the walls and the caps alike.
            bool isReversed = runsDownwards ^ inside;
            int left = isReversed ? side + 1 : side;
            int right = isReversed ? side : side + 1;
            for (int i = 0; i + 1 < rings.Count; i++)
            {
                Quad(
                    OnRing(rings[i], left),
                    OnRing(rings[i + 1], left),
                    OnRing(rings[i + 1], right),
                    OnRing(rings[i], right)
                );
            }
            // Each side adds one slice from the centre of the ring. The two caps list their
            // corners in opposite order, because they face opposite ways.
            if (capFirst)
                Triangle(MiddleOf(rings[0]), OnRing(rings[0], left), OnRing(rings[0], right));
            if (capLast)
                Triangle(MiddleOf(rings[^1]), OnRing(rings[^1], right), OnRing(rings[^1], left));
        }

        Vertex OnRing(Ring ring, int side)
        {
            float degrees = float.Lerp(fromDegrees, toDegrees, (float)side / sides);
            return VertexAt(ring.PointAt(degrees), smoothingGroup, ring.Paint, ring.Binding);
        }

        Vertex MiddleOf(Ring ring) => VertexAt(ring.Centre, smoothingGroup, ring.Paint, ring.Binding);
    }

    /// <summary>
    /// Like Loft, but works out the turn of each ring from the path through the centres and
    /// overwrites any turn the rings had. "front" steers which way the front of the rings points.
    /// </summary>
    public void Tube(
        IReadOnlyList<Ring> rings,
        int sides,
        Vector3? front = null,
        bool capFirst = true,
        bool capLast = true
    )
    {
        var turnedRings = rings.Select(
            (ring, i) => ring with { Turn = Turns.Along(DirectionAt(i), front ?? Vector3.UnitZ) }
        );
        Loft([.. turnedRings], sides, capFirst, capLast);

        Vector3 DirectionAt(int i)
        {
            // Adds the unit directions of the pieces before and after the ring, so that a joint is
            // cut halfway through the bend. For a path that goes up and then right, (0, 1, 0) +
            // (1, 0, 0) tilts the ring by 45 degrees. End rings have only one piece.
            var direction = DirectionFrom(i - 1) + DirectionFrom(i);
            // The sum is zero if the neighbours share this centre or the path doubles straight
            // back. The general direction of the path then stands in.
            return direction != Vector3.Zero ? direction : FirstDirection(rings);
        }

        Vector3 DirectionFrom(int i)
        {
            // Outside the path, or between two rings at the same centre, there is no direction.
            // Normalising a zero vector would give NaN.
            bool hasNext = i >= 0 && i + 1 < rings.Count;
            if (!hasNext || rings[i].Centre == rings[i + 1].Centre)
                return Vector3.Zero;
            return Vector3.Normalize(rings[i + 1].Centre - rings[i].Centre);
        }
    }

    public void Rod(Vector3 from, Vector3 to, float radius, float? endRadius = null, int sides = 6) =>
        Tube([new Ring(from, radius), new Ring(to, endRadius ?? radius)], sides);

    /// <summary>Adds a bent spike, such as a horn or a claw. "bend" is the control point of its Bézier curve.</summary>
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
        var rings = new Ring[steps + 1];
        for (int step = 0; step <= steps; step++)
        {
            float share = (float)step / steps;
            // Falls from 1 at the root to 0 at the tip. With 3 steps the sizes are 1, 0.74, 0.44
            // and 0, so the spike stays fuller than a straight cone.
            float size = MathF.Pow(1 - share, 0.75f);
            // Halfway along, the centre is a quarter root, half bend and a quarter tip, so the
            // curve leans towards "bend" without reaching it. "steps" must be at least 1, or the
            // share becomes 0/0.
            var centre = Vector3.Lerp(Vector3.Lerp(root, bend, share), Vector3.Lerp(bend, tip, share), share);
            rings[step] = new Ring(centre, Side: width * size, Front: thickness * size, Back: thickness * size)
            {
                Paint = Paint.Mix(Paint, tipPaint ?? Paint, share),
            };
        }
        // The last ring has shrunk to a point and needs no cap. The root stays open, so it should
        // sit inside another surface.
        Tube(rings, sides, front, capFirst: false, capLast: false);
    }

    /// <param name="bands">Number of rows of faces from bottom to top.</param>
    /// <param name="lowest">
    /// Latitude in degrees at which the surface begins: -90 for a whole ball, and 0 for a dome.
    /// </param>
    /// <param name="squareness">2 for a round ball, and 4 for a shape that is nearly a box.</param>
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
        var rotation = turn ?? Quaternion.Identity;
        var rings = new Ring[bands + 1];
        for (int band = 0; band <= bands; band++)
        {
            float degrees = float.Lerp(lowest, 90, (float)band / bands);
            var (height, width) = MathF.SinCos(float.DegreesToRadians(degrees));
            // The cosine of 90 degrees comes out as a tiny negative number in floats. An exact 0
            // makes all corners of a pole ring fall on one point.
            width = width < 1e-4f ? 0 : width;
            var middle = centre + Vector3.Transform(Vector3.UnitY * radii.Y * height, rotation);
            rings[band] = new Ring(middle, Side: radii.X * width, Front: radii.Z * width, Back: radii.Z * width)
            {
                Turn = rotation,
                Squareness = squareness,
            };
        }
        // The poles close themselves because their rings are points. With "lowest" above -90 the
        // ball stays open at the bottom.
        Loft(rings, sides, capFirst: false, capLast: false);
    }

    /// <param name="bevel">
    /// How much of each face is cut off along its edges, in metres. A box with a bevel has 44 triangles instead of 12.
    /// </param>
    public void Box(Vector3 centre, Vector3 size, Quaternion? turn = null, float bevel = 0)
    {
        // Visits each of the 6 faces once, and with each face only its two edges along the next
        // axis, which gives all 12 edges without repeats.
        for (int axis = 0; axis < 3; axis++)
        {
            int nextAxis = (axis + 1) % 3;
            var u = UnitAxis(nextAxis);
            var v = UnitAxis((axis + 2) % 3);
            foreach (int sign in (int[])[-1, 1])
            {
                var face = UnitAxis(axis) * sign;
                AddFace(
                    CornerOfFace(face - u - v, axis),
                    CornerOfFace(face + u - v, axis),
                    CornerOfFace(face + u + v, axis),
                    CornerOfFace(face - u + v, axis)
                );

                foreach (var edge in (Vector3[])[face - u, face + u])
                {
                    AddFace(
                        CornerOfFace(edge - v, axis),
                        CornerOfFace(edge - v, nextAxis),
                        CornerOfFace(edge + v, nextAxis),
                        CornerOfFace(edge + v, axis)
                    );

                    // Each corner touches a face of all three axes. Adding its triangle only for
                    // the x axis gives 8 triangles instead of 24.
                    bool hasCornerTriangles = axis != 0;
                    if (hasCornerTriangles)
                        continue;
                    foreach (var corner in (Vector3[])[edge - v, edge + v])
                        AddFace(CornerOfFace(corner, 0), CornerOfFace(corner, 1), CornerOfFace(corner, 2));
                }
            }
        }

        // Finds where a corner of the box meets one face: full size along the axis of that face,
        // pulled in by the bevel along the others. With size 2 and bevel 0.1, corner (1, 1, 1) on
        // the x face is (1, 0.9, 0.9). With bevel 0 the three points coincide, so edge and corner
        // faces have no area. The bevel should not exceed half the shortest side.
        Vector3 CornerOfFace(Vector3 cornerSigns, int faceAxis) =>
            cornerSigns * (size / 2 - new Vector3(bevel) + UnitAxis(faceAxis) * bevel);

        void AddFace(params Vector3[] points)
        {
            var normal = Vector3.Cross(points[1] - points[0], points[2] - points[0]);
            // The points are still relative to the middle of the box, so the sum of two opposite
            // ones points outwards. Callers can therefore list the points in either direction
            // around the face.
            bool facesInwards = Vector3.Dot(normal, points[0] + points[2]) < 0;
            if (facesInwards)
                Array.Reverse(points);

            var vertices = Array.ConvertAll(points, point =>
                VertexAt(centre + Vector3.Transform(point, turn ?? Quaternion.Identity))
            );
            for (int i = 2; i < vertices.Length; i++)
                Triangle(vertices[0], vertices[i - 1], vertices[i]);
        }
    }

    /// <summary>
    /// Builds a grid of cells from "cornerAt", which is asked for columns 0 to "columns" and rows 0
    /// to "rows", both included. Neighbouring cells ask for the same corner again, so it must give
    /// the same answer each time. The smoothing group it returns is replaced.
    /// </summary>
    public void Sheet(int columns, int rows, Func<int, int, Vertex> cornerAt, bool bothSides = false)
    {
        int frontGroup = NewSmoothingGroup();
        int backGroup = NewSmoothingGroup();
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                var a = cornerAt(column, row);
                var b = cornerAt(column, row + 1);
                var c = cornerAt(column + 1, row + 1);
                var d = cornerAt(column + 1, row);
                AddCell(a, b, c, d, frontGroup);
                // The reversed order makes the cell face the other way. The back has its own
                // group, because opposite normals at the same positions would otherwise be
                // smoothed together.
                if (bothSides)
                    AddCell(a, d, c, b, backGroup);
            }
        }

        void AddCell(Vertex a, Vertex b, Vertex c, Vertex d, int group)
        {
            a.SmoothingGroup = group;
            b.SmoothingGroup = group;
            c.SmoothingGroup = group;
            d.SmoothingGroup = group;
            Quad(a, b, c, d);
        }
    }

    private static Vector3 UnitAxis(int axis) =>
        axis switch
        {
            0 => Vector3.UnitX,
            1 => Vector3.UnitY,
            _ => Vector3.UnitZ,
        };

    /// <summary>
    /// Steps from the first ring to the nearest later one with a different centre, and is not
    /// normalised. Rings that all share one centre, such as a flat disc, count as running upwards.
    /// </summary>
    private static Vector3 FirstDirection(IReadOnlyList<Ring> rings) =>
        rings.Select(ring => ring.Centre - rings[0].Centre).FirstOrDefault(step => step != Vector3.Zero, Vector3.UnitY);
}
