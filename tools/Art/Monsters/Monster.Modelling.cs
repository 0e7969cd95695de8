namespace Orvane.Art.Monsters;

// All lengths in this file are in centimetres.
internal abstract partial class Monster
{
    public const float Centimetre = 0.01f;

    internal static readonly Paint Ink = 0x1C1020;
    internal static readonly Paint Gullet = 0x4A0F1C;
    internal static readonly Paint Ivory = new(Paint.Rgb(0xF6ECCF), Gloss: 0.35f);
    internal static readonly Paint Leather = 0x663C24;
    internal static readonly Paint Wood = 0x845430;
    internal static readonly Paint Iron = Paint.Metallic(rgb: 0x6E7A94, gloss: 0.5f);
    internal static readonly Paint Steel = Paint.Metallic(0xA8BADA);
    internal static readonly Paint Gold = Paint.Metallic(0xF3B63E);

    internal Shape Body => figure.Body;

    internal static Ring CrossSection(float y, float z, float side, float front, float back, Paint? paint = null) =>
        new(Centre: new Vector3(0, y, z), side, front, back) { Paint = paint };

    internal static Ring RoundSection(Vector3 centre, float radius, Paint? paint = null) =>
        new(centre, radius) { Paint = paint };

    protected static Vector3 CurvePoint(Vector3 from, Vector3 bend, Vector3 to, float share) =>
        Vector3.Lerp(Vector3.Lerp(from, bend, share), Vector3.Lerp(bend, to, share), share);

    internal Vector3 JointPosition(string bone) => Bones.PositionOf(bone) / Centimetre;

    internal Shape With(Paint paint, string? bone = null) =>
        Body.With(paint, bone == null ? null : (Binding?)Bones[bone]);

    internal void BothSides(Action modelRightHalf) => Body.AddMirrored(modelRightHalf, Bones.MirroredBone);

    internal void AttachTo(string bone, Action modelRelativeToBone, float scale = 1)
    {
        Body.Binding = Bones[bone];
        Body.AddPlaced(JointPosition(bone), turn: Quaternion.Identity, scale, modelRelativeToBone);
    }

    internal void WithFacets(Action model)
    {
        Body.Faceted = true;
        model();
        Body.Faceted = false;
    }

    protected void AlongBones(string[] bones, float softness, Action model)
    {
        Body.AddChanged(model, vertex => vertex with { Binding = BindingAt(vertex.Position) });

        Binding BindingAt(Vector3 position)
        {
            int joint = Enumerable
                .Range(1, bones.Length - 1)
                .MinBy(i => Vector3.Distance(Bones.PositionOf(bones[i]), position));
            var previousJoint = Bones.PositionOf(bones[joint - 1]);
            var nextJoint = Bones.PositionOf(bones[Math.Min(joint + 1, bones.Length - 1)]);
            var direction = Vector3.Normalize(nextJoint - previousJoint);
            float distanceBeyondJoint = Vector3.Dot(position - Bones.PositionOf(bones[joint]), direction);
            float share = distanceBeyondJoint / (softness * Centimetre) / 2 + 0.5f;
            return Bones.Blend(bones[joint - 1], bones[joint], Math.Clamp(share, 0, 1));
        }
    }

    /// <summary>
    /// Paints the part of the body that is inside an ellipsoid. Place the ellipsoid on the right side of the body: the
    /// left side gets the same paint.
    /// </summary>
    protected void Spray(Paint paint, Vector3 centre, Vector3 radii, float strength = 1)
    {
        Matrix4x4.Invert(Body.Placement, out var toLocal);
        foreach (ref var vertex in Body.Vertices)
        {
            var point = Vector3.Transform(vertex.Position, toLocal);
            var pointOnRightSide = point with { X = Math.Abs(point.X) };
            float distance = ((pointOnRightSide - centre) / radii).Length();
            float share = Math.Clamp(2 - 2 * distance, 0, 1) * strength;
            vertex.Paint = Paint.Mix(vertex.Paint, paint, share);
        }
    }

    /// <summary>Returns the foremost point of the model at x and y, moved forwards by "lift".</summary>
    protected Vector3 FrontPoint(float x, float y, float lift = 0)
    {
        Matrix4x4.Invert(Body.Placement, out var toLocal);
        var spot = new Vector2(x, y);
        float foremost = float.MinValue;
        foreach (var vertices in Body.Vertices.ToArray().Chunk(3))
        {
            var a = Vector3.Transform(vertices[0].Position, toLocal);
            var b = Vector3.Transform(vertices[1].Position, toLocal);
            var c = Vector3.Transform(vertices[2].Position, toLocal);

            var cornerWeights = new Vector3(AreaBetween(b, c), AreaBetween(c, a), AreaBetween(a, b));
            cornerWeights /= Vector3.Sum(cornerWeights);
            bool isInTriangle = Vector3.GreaterThanOrEqualAll(cornerWeights, new Vector3(-1e-4f));
            if (isInTriangle)
                foremost = Math.Max(foremost, Vector3.Dot(cornerWeights, new Vector3(a.Z, b.Z, c.Z)));
        }

        if (foremost == float.MinValue)
            throw new ArgumentException($"{name} has nothing at {spot}");
        return new Vector3(x, y, foremost + lift);

        float AreaBetween(Vector3 first, Vector3 second) =>
            Vector2.Cross(first.AsVector2() - spot, second.AsVector2() - spot);
    }

    /// <summary>
    /// Adds a flat polygon on the front of the body, such as a mouth. List its corners anticlockwise, as seen from the
    /// front.
    /// </summary>
    protected void FlatMark(Paint paint, params (float X, float Y)[] corners)
    {
        const float clearance = 0.3f;
        var rimPoints = Array.ConvertAll(corners, corner => FrontPoint(corner.X, corner.Y));
        var middlePoint = FrontPoint(corners.Average(corner => corner.X), corners.Average(corner => corner.Y));
        Vector3[] points = [.. rimPoints, middlePoint];

        var halfways = points.SelectMany(point => points.Select(other => (point + other) / 2));
        float bodyBulge = halfways.Max(halfway => FrontPoint(halfway.X, halfway.Y).Z - halfway.Z);
        var lift = Vector3.UnitZ * (bodyBulge + clearance);

        int smoothingGroup = Body.NewSmoothingGroup();
        var middle = Body.VertexAt(middlePoint + lift, smoothingGroup, paint);
        var rim = Array.ConvertAll(rimPoints, point => Body.VertexAt(point + lift, smoothingGroup, paint));
        for (int i = 0; i < rim.Length; i++)
            Body.Triangle(middle, rim[i], rim[(i + 1) % rim.Length]);
    }

    /// <summary>
    /// Adds the monster's right eye with an angry eyebrow. Call this inside <see cref="BothSides"/> to add both eyes.
    /// </summary>
    /// <param name="outwards">Direction of the eye in degrees: 0 is straight ahead, and 90 is to the side.</param>
    protected void Eye(Vector3 position, float size, Paint iris, Paint brow, float outwards = 20) =>
        Body.AddPlaced(position, turn: Turns.Euler(0, outwards, roll: 16), scale: size, () =>
        {
            With(Ink)
                .Ball(
                    centre: new(0, 0, -0.1f),
                    radii: new(1.22f, 0.4f, 0.95f),
                    sides: 8,
                    bands: 2,
                    turn: Turns.Euler(90)
                );
            With(iris).Ball(Vector3.Zero, radii: new(1, 0.48f, 0.72f), sides: 8, bands: 2, turn: Turns.Euler(90));
            With(Ink).Ball(centre: new(-0.12f, 0.05f, 0.4f), radii: new(0.26f, 0.56f, 0.2f), sides: 4, bands: 2);
            With(brow)
                .Tube(
                    [
                        RoundSection(new(-1.35f, 0.45f, 0.1f), radius: 0.3f),
                        RoundSection(new(0, 0.85f, 0.2f), radius: 0.42f),
                        RoundSection(new(1.6f, 1, -0.5f), radius: 0.16f),
                    ],
                    sides: 5
                );
        });

    internal void Thorn(Vector3 root, Vector3 direction, float radius, int sides = 3) =>
        Body.Tube(
            rings: [RoundSection(root, radius), RoundSection(root + direction, radius: 0)],
            sides,
            capFirst: false,
            capLast: false
        );

    internal void Leaf(
        Vector3 root,
        Vector3 bend,
        Vector3 tip,
        float width,
        float thickness,
        Vector3 front,
        Paint? tipPaint = null,
        int sides = 4
    )
    {
        float[] sizes = [0.55f, 1, 0.68f, 0];
        var rings = sizes.Select(
            (size, i) =>
                new Ring(
                    CurvePoint(root, bend, to: tip, share: i / 3f),
                    Side: width * size,
                    Front: thickness * size,
                    Back: thickness * size
                )
                {
                    Paint = Paint.Mix(Body.Paint, tipPaint ?? Body.Paint, i / 3f),
                }
        );
        Body.Tube(rings: [.. rings], sides, front, capFirst: false, capLast: false);
    }

    protected void Blade(Paint paint, float thickness, params (float Z, float Above, float Below)[] outline) =>
        WithFacets(() =>
        {
            var rings = outline.Select(at => new Ring(
                Centre: new Vector3(0, 0, at.Z),
                Side: at.Above + at.Below > 0 ? thickness : 0,
                Front: at.Below,
                Back: at.Above
            )
            {
                Turn = Turns.Euler(90),
            });
            With(paint).Loft([.. rings], sides: 4, arc: (From: 0, To: 360));
        });

    /// <summary>Adds a piece of torn cloth that hangs from a line between the points "left" and "right".</summary>
    /// <param name="fall">Vector from the upper edge to the lower edge.</param>
    /// <param name="bulge">Vector by which the middle of the cloth is pushed out.</param>
    /// <param name="tatters">Number of tips at the torn lower edge.</param>
    /// <param name="spread">Width of the lower edge, as a multiple of the width of the upper edge.</param>
    internal void TornCloth(
        Vector3 left,
        Vector3 right,
        Vector3 fall,
        Vector3 bulge,
        int tatters = 2,
        float spread = 0.8f
    )
    {
        const int rows = 3;
        Body.Sheet(tatters * 2, rows, VertexAt, bothSides: true);

        Vertex VertexAt(int column, int row)
        {
            bool isTip = column % 2 == 1;
            float across = (float)column / tatters - 1;
            float down = (float)row / rows;
            if (row == rows)
                down = isTip ? 1 + 0.08f * MathF.Sin(column * 2.3f) : 0.8f;

            var top = Vector3.Lerp(left, right, 0.5f + across / 2 * float.Lerp(1, spread, down));
            float bulgeShare = 1 - across * across + (isTip ? 1 : 0) * down * 0.5f;
            return Body.VertexAt(top + fall * down + bulge * bulgeShare, paint: Body.Paint * (1.05f - 0.3f * down));
        }
    }

    /// <summary>Adds the right wing of a bat. The skeleton must have the bones "wing_r" and "wingtip_r".</summary>
    /// <param name="flank">Point of the body to which the skin of the wing is attached.</param>
    protected void BatWing(Paint armPaint, Paint skinPaint, float thickness, Vector3 flank, params Vector3[] fingertips)
    {
        var shoulder = JointPosition("wing_r");
        var wrist = JointPosition("wingtip_r");
        var elbow = Vector3.Lerp(shoulder, wrist, 0.5f) + Vector3.Normalize(flank - shoulder) * thickness * 1.6f;
        With(armPaint, "wing_r")
            .Tube(
                [
                    RoundSection(shoulder, thickness * 1.4f),
                    RoundSection(elbow, thickness),
                    RoundSection(wrist, thickness * 1.1f),
                ],
                sides: 5
            );
        With(Ivory);
        Thorn(wrist, Vector3.Normalize(wrist - flank) * thickness * 4.5f, thickness, sides: 4);
        foreach (var tip in fingertips)
        {
            With(armPaint, "wingtip_r")
                .Tube(
                    [
                        RoundSection(wrist, thickness * 0.9f),
                        RoundSection(MiddleOfFinger(tip), thickness * 0.6f),
                        RoundSection(tip, thickness * 0.15f),
                    ],
                    sides: 4
                );
        }

        Vector3[] ribEnds = [.. fingertips, flank, shoulder];
        Body.Sheet(ribEnds.Length * 2 - 2, rows: 2, SkinVertexAt, bothSides: true);

        Vector3 MiddleOfFinger(Vector3 tip) =>
            Vector3.Lerp(wrist, tip, 0.5f) + Vector3.Normalize(wrist - flank) * thickness * 2;

        Vector3 PointOnRib(int rib, int row)
        {
            if (row == 0)
                return wrist;
            if (row == 2)
                return ribEnds[rib];
            return rib < fingertips.Length ? MiddleOfFinger(ribEnds[rib]) : (elbow + ribEnds[rib]) / 2;
        }

        Vertex SkinVertexAt(int column, int row)
        {
            int rib = column / 2;
            int nextRib = (column + 1) / 2;
            bool isOnRib = rib == nextRib;

            // Pull the skin between two fingers towards the wrist, so that its edge curves inwards.
            float drawnIn = isOnRib || nextRib > fingertips.Length ? 0 : 0.2f;
            var point = Vector3.Lerp((PointOnRib(rib, row) + PointOnRib(nextRib, row)) / 2, wrist, drawnIn);
            var paint = Paint.Mix(armPaint, skinPaint, row * (isOnRib ? 0.3f : 0.5f) + 0.1f);
            Binding binding = Bones["wing_r"];
            if (rib < fingertips.Length)
                binding = Bones.Blend("wingtip_r", "wing_r", nextRib == fingertips.Length ? 0.5f : 0);
            return Body.VertexAt(point, paint: paint, binding: binding);
        }
    }
}
