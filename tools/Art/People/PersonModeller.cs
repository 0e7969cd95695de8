namespace Orvane.Art.People;

internal sealed record Palette(Paint Cloth, Paint Under, Paint Metal, Paint Trim, Paint Leather, Paint Glow)
{
    public static readonly Paint Gold = new(Paint.Rgb(0xC88A30), Metal: 0.85f, Gloss: 0.6f);
    public static readonly Paint Bronze = new(Paint.Rgb(0xA06A38), Metal: 0.8f, Gloss: 0.5f);
    public static readonly Paint Iron = new(Paint.Rgb(0x667490), Metal: 0.85f, Gloss: 0.55f);
    public static readonly Paint Silver = new(Paint.Rgb(0x8C9EC4), Metal: 0.9f, Gloss: 0.7f);
    public static readonly Paint Ivory = 0xD8D0C0;
    public static readonly Paint Wood = 0x7A4E2E;

    private const float DyedAsCloth = 1;
    private const float DyedAsMetal = 0.5f;

    public Paint Lining => Cloth * 0.95f;

    public Palette Dyeable =>
        this with
        {
            Cloth = Cloth with { SwayOrDye = DyedAsCloth },
            Glow = Glow with { SwayOrDye = DyedAsCloth },
            Metal = Metal with { SwayOrDye = DyedAsMetal },
        };

    public Palette WithMetalDyedLikeCloth => this with { Metal = Metal with { SwayOrDye = Cloth.SwayOrDye } };
}

/// <summary>
/// A coloured band of clothes or armour around a body part. The band ends where the next band begins.
/// </summary>
/// <param name="Clearance">Distance from the skin in metres.</param>
internal readonly record struct WrapBand(float At, float Clearance, Paint Paint)
{
    public static implicit operator WrapBand((float At, float Clearance, Paint Paint) band) =>
        new(band.At, band.Clearance, band.Paint);
}

/// <param name="Shade">
/// Factor for the brightness of the cloth. 1 does not change the colour, and lower values darken it, such as in folds.
/// </param>
internal readonly record struct ClothPoint(Vector3 Point, Binding Binding, float Shade = 1);

/// <summary>
/// Adds the body, clothes and weapons of a person to a shape. Methods for a single arm, leg or shoulder model the right
/// one. Call them inside <see cref="BothSides"/> to add the left one too.
/// </summary>
internal sealed partial class PersonModeller(Shape shape, Skeleton skeleton, BodyShape bodyShape)
{
    /// <summary>"At" is 0 at the shoulder, 1 at the elbow and 2 at the wrist.</summary>
    private static readonly (float At, float Radius)[] ArmGirth =
    [
        (At: -0.2f, Radius: 0.03f),
        (At: 0, Radius: 0.066f),
        (At: 0.45f, Radius: 0.064f),
        (At: 1, Radius: 0.05f),
        (At: 1.35f, Radius: 0.055f),
        (At: 2, Radius: 0.04f),
    ];

    /// <summary>"At" is 0 at the hip, 1 at the knee and 2 at the ankle.</summary>
    private static readonly (float At, float Radius)[] LegGirth =
    [
        (At: 0, Radius: 0.088f),
        (At: 0.35f, Radius: 0.092f),
        (At: 1, Radius: 0.064f),
        (At: 1.35f, Radius: 0.068f),
        (At: 2, Radius: 0.05f),
    ];

    /// <summary>
    /// Distances from the centre of the trunk to its side, front and back, at several heights above the ground.
    /// </summary>
    private readonly (float At, Vector3 SideFrontBack)[] trunkGirth =
    [
        (At: 0.8f, new Vector3(0.13f, 0.04f, 0.06f) * bodyShape.Hips),
        (At: 0.92f, new Vector3(0.172f, 0.108f, 0.125f) * bodyShape.Hips),
        (At: 1.05f, new Vector3(0.14f, 0.105f * Math.Max(1, bodyShape.Waist * 0.9f), 0.1f) * bodyShape.Waist),
        (
            At: 1.16f,
            SideFrontBack: new Vector3(0.155f, 0.115f * Math.Max(1, bodyShape.Waist * 0.9f), 0.105f)
                * (bodyShape.Waist + bodyShape.Chest)
                / 2
        ),
        (At: 1.28f, new Vector3(0.182f, 0.135f + bodyShape.Bust, 0.118f) * bodyShape.Chest),
        (At: 1.39f, new Vector3(0.19f, 0.1f, 0.108f) * bodyShape.Chest),
        (At: 1.455f, new Vector3(0.075f, 0.06f, 0.072f) * bodyShape.Limbs),
        (At: 1.6f, new Vector3(0.075f, 0.06f, 0.072f) * bodyShape.Limbs),
    ];

    public Shape Shape { get; } = shape;

    /// <summary>
    /// Returns a horizontal direction: 0 degrees is to the right of the person, 90 forwards, and 180 to the left.
    /// </summary>
    public static Vector3 Direction(float degrees) =>
        new(MathF.Cos(float.DegreesToRadians(degrees)), 0, MathF.Sin(float.DegreesToRadians(degrees)));

    public static float[] EvenSteps(int count) =>
        [.. Enumerable.Range(0, count + 1).Select(step => (float)step / count)];

    /// <summary>
    /// Makes the colours of a figure paler, because the sunlight in the game makes them stronger. Also darkens the
    /// feet, so that the figure does not seem to float.
    /// </summary>
    public static void AdjustColours(Figure figure)
    {
        foreach (var shape in figure.Parts.Values.SelectMany(looks => looks).Append(figure.Body).Append(figure.Decals))
        {
            foreach (ref var corner in shape.Vertices)
            {
                var calmer = Vector3.Lerp(
                    corner.Paint.Colour,
                    new Vector3(Vector3.Dot(corner.Paint.Colour, new(0.3f, 0.55f, 0.15f))),
                    0.1f
                );
                if (corner.Paint.Glow == 0)
                {
                    corner.Paint = corner.Paint with
                    {
                        Colour = calmer * float.Lerp(0.8f, 0.98f, Ramp(corner.Position.Y, from: 0.2f, to: 1.4f)),
                    };
                }
            }
        }
    }

    public int Bone(string name) => skeleton[name];

    public void BothSides(Action modelRightSide) => Shape.AddMirrored(modelRightSide, skeleton.MirroredBone);

    public void AttachTo(string bone, Action modelRelativeToBone, Quaternion? turn = null, float scale = 1)
    {
        Shape.Binding = skeleton[bone];
        Shape.AddPlaced(skeleton.PositionOf(bone), turn: turn ?? Quaternion.Identity, scale, modelRelativeToBone);
    }

    /// <summary>
    /// Returns an outline around the trunk, "height" metres above the ground and "clearance" metres away from the skin.
    /// </summary>
    public Ring TrunkRing(float height, float clearance)
    {
        var girth = Interpolate(trunkGirth, height, Vector3.Lerp) + new Vector3(clearance);
        return new Ring(Centre: Vector3.UnitY * height, Side: girth.X, Front: girth.Y, Back: girth.Z)
        {
            Squareness = 2.3f,
            Binding =
                height < 1.1f
                    ? skeleton.Blend("hips", "spine", Ramp(height, from: 0.98f, to: 1.1f))
                    : skeleton.Blend("spine", "chest", Ramp(height, from: 1.1f, to: 1.24f)),
        };
    }

    /// <summary>
    /// Returns the outline of the right arm at a position: 0 is the shoulder, 1 the elbow and 2 the wrist.
    /// </summary>
    public Ring ArmRing(float at, float clearance) =>
        LimbRing(
            "arm_r",
            lower: "forearm_r",
            end: "hand_r",
            at,
            radius: Interpolate(ArmGirth, at, float.Lerp) * bodyShape.Limbs + clearance
        );

    /// <summary>Returns the outline of the right leg at a position: 0 is the hip, 1 the knee and 2 the ankle.</summary>
    public Ring LegRing(float at, float clearance) =>
        LimbRing(
            "thigh_r",
            lower: "shin_r",
            end: "foot_r",
            at,
            radius: Interpolate(LegGirth, at, float.Lerp) * (bodyShape.Limbs + bodyShape.Hips) / 2 + clearance
        );

    public void WrapAround(Func<float, float, Ring> ringAt, int sides, params WrapBand[] bands) =>
        WrapArc(ringAt, sides, from: 90, to: 450, bands);

    public void WrapArc(Func<float, float, Ring> ringAt, int sides, float from, float to, params WrapBand[] bands)
    {
        var rings = Array.ConvertAll(bands, band => ringAt(band.At, band.Clearance));
        bool downwards =
            Vector3.Dot(rings[^1].Centre - rings[0].Centre, Vector3.Transform(Vector3.UnitY, rings[0].Turn)) < 0;
        for (int i = 0, smoothingGroup = 0; i + 1 < rings.Length; i++)
        {
            smoothingGroup = i > 0 && bands[i].Paint == bands[i - 1].Paint ? smoothingGroup : Shape.NewSmoothingGroup();
            Vertex PointOnRing(int ring, int side) =>
                Shape.VertexAt(
                    rings[ring].PointAt(float.Lerp(from, to, (float)side / sides)),
                    smoothingGroup,
                    bands[i].Paint,
                    rings[ring].Binding
                );
            for (int side = 0; side < sides; side++)
            {
                var (left, right) = downwards ? (side + 1, side) : (side, side + 1);
                Shape.Quad(
                    PointOnRing(i, left),
                    PointOnRing(i + 1, left),
                    PointOnRing(i + 1, right),
                    PointOnRing(i, right)
                );
            }
        }
    }

    public void Cloth(
        float[] columnEdges,
        float[] rowEdges,
        Func<float, float, ClothPoint> pointAt,
        Func<float, float, Paint> paintAt,
        bool isInnerSide = false
    )
    {
        int smoothingGroup = Shape.NewSmoothingGroup();
        foreach (var (top, bottom) in rowEdges.Zip(rowEdges.Skip(1)))
        {
            foreach (var (from, to) in columnEdges.Zip(columnEdges.Skip(1)))
            {
                var colour = paintAt((from + to) / 2, (top + bottom) / 2);
                Vertex At(ClothPoint stitch) =>
                    Shape.VertexAt(stitch.Point, smoothingGroup, paint: colour * stitch.Shade, stitch.Binding);
                var (first, second) = isInnerSide ? (to, from) : (from, to);
                Shape.Quad(
                    At(pointAt(first, top)),
                    At(pointAt(second, top)),
                    At(pointAt(second, bottom)),
                    At(pointAt(first, bottom))
                );
            }
        }
    }

    /// <summary>
    /// Adds a lock of hair, a feather or a horn that ends in a point. Its cross-section is a triangle, with one corner
    /// in the direction "outwards".
    /// </summary>
    public void Tuft(
        Vector3 root,
        Vector3 bend,
        Vector3 tip,
        float width,
        Vector3 outwards,
        Paint paint,
        Paint? tipPaint = null,
        float depth = 0.55f
    )
    {
        (float Share, float Size)[] taper =
        [
            (Share: 0, Size: 0.7f),
            (Share: 0.35f, Size: 1),
            (Share: 0.7f, Size: 0.7f),
            (Share: 1, Size: 0),
        ];
        var rings = Array.ConvertAll(taper, step =>
        {
            var (near, far) = (Vector3.Lerp(root, bend, step.Share), Vector3.Lerp(bend, tip, step.Share));
            float size = width * step.Size;
            return new Ring(Vector3.Lerp(near, far, step.Share), Side: size, Front: size * depth, Back: size * depth)
            {
                Turn = Turns.Along(far - near, outwards),
                Paint = Paint.Mix(paint, tipPaint ?? paint, step.Share),
            };
        });
        Shape.Loft(rings, sides: 3, capFirst: false, capLast: false, arc: (From: 90, To: 450));
    }

    public void Gem(Vector3 centre, Vector3 halfSize, Paint paint)
    {
        var lift = Vector3.UnitY * halfSize.Y;
        Shape.Faceted = true;
        Shape
            .With(paint)
            .Loft(
                rings:
                [
                    new(centre - lift, radius: 0),
                    new(centre, Side: halfSize.X, Front: halfSize.Z, Back: halfSize.Z),
                    new(centre + lift, radius: 0),
                ],
                sides: 4,
                capFirst: false,
                capLast: false,
                arc: (From: 0, To: 360)
            );
        Shape.Faceted = false;
    }

    public void Brooch(Vector3 centre, float size, Palette palette)
    {
        Gem(centre, new Vector3(0.85f, 1.1f, 0.3f) * size, palette.Trim);
        Gem(centre + Vector3.UnitZ * size * 0.15f, new Vector3(0.5f, 0.68f, 0.4f) * size, palette.Glow);
    }

    private static float Ramp(float value, float from, float to) => Math.Clamp((value - from) / (to - from), 0, 1);

    /// <summary>The table must be sorted by "At".</summary>
    private static T Interpolate<T>((float At, T Value)[] table, float at, Func<T, T, float, T> mix)
    {
        int last = Math.Clamp(Array.FindLastIndex(table, row => row.At <= at), 0, table.Length - 2);
        return mix(table[last].Value, table[last + 1].Value, Ramp(at, table[last].At, table[last + 1].At));
    }

    private Ring LimbRing(string upper, string lower, string end, float at, float radius)
    {
        var (top, joint, tip) = (skeleton.PositionOf(upper), skeleton.PositionOf(lower), skeleton.PositionOf(end));
        return new Ring(at < 1 ? Vector3.Lerp(top, joint, at) : Vector3.Lerp(joint, tip, at - 1), radius)
        {
            Turn = Turns.Along(top - tip, Vector3.UnitZ),
            Binding =
                at < 0.3f
                    ? new Binding(
                        skeleton.Bones[skeleton[upper]].Parent,
                        skeleton[upper],
                        Ramp(at, from: -0.45f, to: 0.2f)
                    )
                    : skeleton.Blend(upper, lower, Ramp(at, from: 0.8f, to: 1.2f)),
        };
    }
}
