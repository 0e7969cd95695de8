namespace Orvane.Art.Monsters;

// Monsters are modelled in centimetres and posed in metres.
internal abstract partial class Monster
{
    public const float Centimetre = 0.01f;

    internal static readonly Paint Ink = 0x1C1020;
    internal static readonly Paint Gullet = 0x4A0F1C;
    internal static readonly Paint Ivory = new(Paint.Rgb(0xF6ECCF), Gloss: 0.35f);
    internal static readonly Paint Leather = 0x663C24;
    internal static readonly Paint Wood = 0x845430;
    internal static readonly Paint Iron = Paint.Metallic(0x6E7A94, 0.5f);
    internal static readonly Paint Steel = Paint.Metallic(0xA8BADA);
    internal static readonly Paint Gold = Paint.Metallic(0xF3B63E);

    internal Shape Body => figure.Body;

    /// <summary>A cross-section on the middle plane. In a tube that lies, front is above and back is below.</summary>
    internal static Ring Cut(float y, float z, float side, float front, float back, Paint? paint = null) =>
        new(new Vector3(0, y, z), side, front, back) { Paint = paint };

    internal static Ring Round(Vector3 centre, float radius, Paint? paint = null) =>
        new(centre, radius) { Paint = paint };

    protected static Vector3 Curve(Vector3 from, Vector3 bend, Vector3 to, float share) =>
        Vector3.Lerp(Vector3.Lerp(from, bend, share), Vector3.Lerp(bend, to, share), share);

    internal Vector3 Joint(string bone) => Bones.At(bone) / Centimetre;

    internal Shape Use(Paint paint, string? bone = null) =>
        Body.With(paint, bone == null ? null : (Binding?)Bones[bone]);

    internal void BothSides(Action modelRightHalf) => Body.Mirrored(modelRightHalf, Bones.Twin);

    /// <summary>Models on a bone, counting from its joint.</summary>
    internal void On(string bone, Action model, float scale = 1)
    {
        Body.Binding = Bones[bone];
        Body.Placed(Joint(bone), Quaternion.Identity, scale, model);
    }

    internal void Faceted(Action model)
    {
        Body.Faceted = true;
        model();
        Body.Faceted = false;
    }

    /// <summary>
    /// What is modelled follows a row of bones, and passes from one to the next within that distance of their joint.
    /// </summary>
    protected void Jointed(string[] row, float softness, Action model) => Body.Changed(model, corner =>
        {
            int at = Enumerable
                .Range(1, row.Length - 1)
                .MinBy(joint => Vector3.Distance(Bones.At(row[joint]), corner.Position));
            var way = Vector3.Normalize(Bones.At(row[Math.Min(at + 1, row.Length - 1)]) - Bones.At(row[at - 1]));
            float beyond = Vector3.Dot(corner.Position - Bones.At(row[at]), way) / (softness * Centimetre);
            return corner with { Binding = Bones.Between(row[at - 1], row[at], Math.Clamp(beyond / 2 + 0.5f, 0, 1)) };
        });

    /// <summary>
    /// Airbrushes all that is there so far, on both sides: full in the inner half of the ellipsoid, fading to its
    /// surface.
    /// </summary>
    protected void Spray(Paint paint, Vector3 centre, Vector3 radii, float strength = 1)
    {
        Matrix4x4.Invert(Body.Placement, out var back);
        foreach (ref var corner in Body.Corners)
        {
            var point = Vector3.Transform(corner.Position, back);
            float distance = ((point with { X = Math.Abs(point.X) } - centre) / radii).Length();
            corner.Paint = Paint.Mix(corner.Paint, paint, Math.Clamp(2 - 2 * distance, 0, 1) * strength);
        }
    }

    /// <summary>The foremost point of what is there so far, as seen from the front.</summary>
    protected Vector3 Front(float x, float y, float lift = 0)
    {
        Matrix4x4.Invert(Body.Placement, out var back);
        var spot = new Vector2(x, y);
        float foremost = float.MinValue;
        foreach (
            var points in Body.Corners.ToArray().Select(corner => Vector3.Transform(corner.Position, back)).Chunk(3)
        )
        {
            float Share(int i) =>
                Vector2.Cross(points[(i + 1) % 3].AsVector2() - spot, points[(i + 2) % 3].AsVector2() - spot);
            var shares = new Vector3(Share(0), Share(1), Share(2));
            shares /= Vector3.Sum(shares);
            if (Vector3.GreaterThanOrEqualAll(shares, new Vector3(-1e-4f)))
                foremost = Math.Max(foremost, Vector3.Dot(shares, new Vector3(points[0].Z, points[1].Z, points[2].Z)));
        }

        return foremost > float.MinValue
            ? new Vector3(x, y, foremost + lift)
            : throw new ArgumentException($"{name} has nothing at {spot}");
    }

    /// <summary>A flat mark laid onto the front. Its outline runs anticlockwise, with x to the right.</summary>
    protected void Mark(Paint paint, params (float X, float Y)[] outline)
    {
        const float clearance = 0.3f;
        Vector3[] points =
        [
            .. outline.Select(at => Front(at.X, at.Y)),
            Front(outline.Average(at => at.X), outline.Average(at => at.Y)),
        ];

        // Lifted by as much as the surface bulges between any two of its points.
        var halfways = points.SelectMany(one => points.Select(other => (one + other) / 2));
        var lift = Vector3.UnitZ * (halfways.Max(halfway => Front(halfway.X, halfway.Y).Z - halfway.Z) + clearance);
        int patch = Body.NewPatch();
        var middle = Body.At(points[^1] + lift, patch, paint);
        var rim = Array.ConvertAll(points[..^1], point => Body.At(point + lift, patch, paint));
        for (int i = 0; i < rim.Length; i++)
            Body.Triangle(middle, rim[i], rim[(i + 1) % rim.Length]);
    }

    /// <summary>A glaring right eye with a dark rim and a slit, under a brow that slants down to the nose.</summary>
    protected void Eye(Vector3 place, float size, Paint iris, Paint brow, float outwards = 20) =>
        Body.Placed(place, Turns.Euler(0, outwards, 16), size, () =>
        {
            Use(Ink).Ball(new(0, 0, -0.1f), new(1.22f, 0.4f, 0.95f), 8, 2, Turns.Euler(90));
            Use(iris).Ball(Vector3.Zero, new(1, 0.48f, 0.72f), 8, 2, Turns.Euler(90));
            Use(Ink).Ball(new(-0.12f, 0.05f, 0.4f), new(0.26f, 0.56f, 0.2f), 4, 2);
            Use(brow)
                .Tube(
                    [
                        Round(new(-1.35f, 0.45f, 0.1f), 0.3f),
                        Round(new(0, 0.85f, 0.2f), 0.42f),
                        Round(new(1.6f, 1, -0.5f), 0.16f),
                    ],
                    5
                );
        });

    /// <summary>A straight point of three faces: a tooth, a claw, a stud.</summary>
    internal void Thorn(Vector3 root, Vector3 way, float radius, int sides = 3) =>
        Body.Tube([Round(root, radius), Round(root + way, 0)], sides, capFirst: false, capLast: false);

    /// <summary>Narrow at the root, widest after a third, pointed: an ear, a tuft, a flame.</summary>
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
                new Ring(Curve(root, bend, tip, i / 3f), width * size, thickness * size, thickness * size)
                {
                    Paint = Paint.Mix(Body.Paint, tipPaint ?? Body.Paint, i / 3f),
                }
        );
        Body.Tube([.. rings], sides, front, capFirst: false, capLast: false);
    }

    /// <summary>A blade along +z with its edges above and below, which are brighter than its ridge.</summary>
    protected void Blade(Paint paint, float thickness, params (float Z, float Above, float Below)[] outline) =>
        Faceted(() =>
        {
            var rings = outline.Select(at => new Ring(
                new Vector3(0, 0, at.Z),
                at.Above + at.Below > 0 ? thickness : 0,
                at.Below,
                at.Above
            )
            {
                Turn = Turns.Euler(90),
            });
            Use(paint).Loft([.. rings], 4, arc: (0, 360));
        });

    /// <summary>Torn cloth that hangs from a line, bulging along its middle.</summary>
    internal void Rag(Vector3 left, Vector3 right, Vector3 fall, Vector3 bulge, int tatters = 2, float spread = 0.8f)
    {
        const int rows = 3;
        Body.Sheet(
            tatters * 2,
            rows,
            (column, row) =>
            {
                float across = (float)column / tatters - 1;
                float down =
                    row < rows ? (float)row / rows
                    : column % 2 == 0 ? 0.8f
                    : 1 + 0.08f * MathF.Sin(column * 2.3f);
                var top = Vector3.Lerp(left, right, 0.5f + across / 2 * float.Lerp(1, spread, down));
                float swell = 1 - across * across + column % 2 * down * 0.5f;
                return Body.At(top + fall * down + bulge * swell, paint: Body.Paint * (1.05f - 0.3f * down));
            },
            bothSides: true
        );
    }

    /// <summary>
    /// The right wing of a bat: an arm on "wing_r", and fingers with skin between them on "wingtip_r".
    /// </summary>
    protected void Wing(Paint spar, Paint skin, float thickness, Vector3 flank, params Vector3[] fingertips)
    {
        var (shoulder, wrist) = (Joint("wing_r"), Joint("wingtip_r"));
        var elbow = Vector3.Lerp(shoulder, wrist, 0.5f) + Vector3.Normalize(flank - shoulder) * thickness * 1.6f;
        Use(spar, "wing_r")
            .Tube([Round(shoulder, thickness * 1.4f), Round(elbow, thickness), Round(wrist, thickness * 1.1f)], 5);
        Use(Ivory);
        Thorn(wrist, Vector3.Normalize(wrist - flank) * thickness * 4.5f, thickness, 4);
        Vector3 Arch(Vector3 tip) => Vector3.Lerp(wrist, tip, 0.5f) + Vector3.Normalize(wrist - flank) * thickness * 2;
        foreach (var tip in fingertips)
        {
            Use(spar, "wingtip_r")
                .Tube(
                    [Round(wrist, thickness * 0.9f), Round(Arch(tip), thickness * 0.6f), Round(tip, thickness * 0.15f)],
                    4
                );
        }

        Vector3[] ribs = [.. fingertips, flank, shoulder];
        Body.Sheet(
            ribs.Length * 2 - 2,
            2,
            (column, row) =>
            {
                var (from, to) = (column / 2, (column + 1) / 2);
                Vector3 OnRib(int rib) =>
                    row == 0 ? wrist
                    : row == 2 ? ribs[rib]
                    : rib < fingertips.Length ? Arch(ribs[rib])
                    : (elbow + ribs[rib]) / 2;
                var point = Vector3.Lerp(
                    (OnRib(from) + OnRib(to)) / 2,
                    wrist,
                    from == to || to > fingertips.Length ? 0 : 0.2f
                );
                var binding =
                    from >= fingertips.Length
                        ? Bones["wing_r"]
                        : Bones.Between("wingtip_r", "wing_r", to == fingertips.Length ? 0.5f : 0);
                return Body.At(
                    point,
                    paint: Paint.Mix(spar, skin, row * (from == to ? 0.3f : 0.5f) + 0.1f),
                    binding: binding
                );
            },
            bothSides: true
        );
    }
}
