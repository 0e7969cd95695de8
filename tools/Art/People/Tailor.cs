namespace Orvane.Art.People;

/// <summary>The materials of one look.</summary>
internal sealed record Palette(Paint Cloth, Paint Under, Paint Metal, Paint Trim, Paint Leather, Paint Glow)
{
    public static readonly Paint Gold = new(Paint.Rgb(0xC88A30), 0.85f, 0.6f);
    public static readonly Paint Bronze = new(Paint.Rgb(0xA06A38), 0.8f, 0.5f);
    public static readonly Paint Iron = new(Paint.Rgb(0x667490), 0.85f, 0.55f);
    public static readonly Paint Silver = new(Paint.Rgb(0x8C9EC4), 0.9f, 0.7f);
    public static readonly Paint Ivory = 0xD8D0C0;
    public static readonly Paint Wood = 0x7A4E2E;

    public Paint Lining => Cloth * 0.95f;

    /// <summary>The same, with marks for the dyes of the ancient sets; see _SURFACE in content/MODELS.md.</summary>
    public Palette Dyeable =>
        this with
        {
            Cloth = Cloth with { Sway = 1 },
            Glow = Glow with { Sway = 1 },
            Metal = Metal with { Sway = 0.5f },
        };

    /// <summary>For a weapon, whose blade takes the colour of the cloth.</summary>
    public Palette Forged => this with { Metal = Metal with { Sway = Cloth.Sway } };
}

/// <summary>
/// A place along the trunk (its height) or a limb (0 to 2), how far the cloth stands off there, and the paint from
/// there on.
/// </summary>
internal readonly record struct Band(float At, float Ease, Paint Paint)
{
    public static implicit operator Band((float At, float Ease, Paint Paint) band) =>
        new(band.At, band.Ease, band.Paint);
}

/// <summary>A point of a piece of cloth; it is darker in a fold.</summary>
internal readonly record struct Stitch(Vector3 Point, Binding Binding, float Shade = 1);

/// <summary>
/// Models onto one person's measures. What has a left and a right is modelled for the right, inside <see cref="Both"/>.
/// </summary>
internal sealed partial class Tailor(Shape shape, Skeleton skeleton, Physique physique)
{
    private static readonly (float At, float Radius)[] ArmGirth =
    [
        (-0.2f, 0.03f),
        (0, 0.066f),
        (0.45f, 0.064f),
        (1, 0.05f),
        (1.35f, 0.055f),
        (2, 0.04f),
    ];
    private static readonly (float At, float Radius)[] LegGirth =
    [
        (0, 0.088f),
        (0.35f, 0.092f),
        (1, 0.064f),
        (1.35f, 0.068f),
        (2, 0.05f),
    ];

    private readonly (float At, Vector3 SideFrontBack)[] trunkGirth =
    [
        (0.8f, new Vector3(0.13f, 0.04f, 0.06f) * physique.Hips),
        (0.92f, new Vector3(0.172f, 0.108f, 0.125f) * physique.Hips),
        (1.05f, new Vector3(0.14f, 0.105f * Math.Max(1, physique.Waist * 0.9f), 0.1f) * physique.Waist),
        (
            1.16f,
            new Vector3(0.155f, 0.115f * Math.Max(1, physique.Waist * 0.9f), 0.105f)
                * (physique.Waist + physique.Chest)
                / 2
        ),
        (1.28f, new Vector3(0.182f, 0.135f + physique.Bust, 0.118f) * physique.Chest),
        (1.39f, new Vector3(0.19f, 0.1f, 0.108f) * physique.Chest),
        (1.455f, new Vector3(0.075f, 0.06f, 0.072f) * physique.Limbs),
        (1.6f, new Vector3(0.075f, 0.06f, 0.072f) * physique.Limbs),
    ];

    public Shape Shape { get; } = shape;

    public static Vector3 Towards(float degrees) =>
        new(MathF.Cos(float.DegreesToRadians(degrees)), 0, MathF.Sin(float.DegreesToRadians(degrees)));

    /// <summary>So many even steps from 0 to 1.</summary>
    public static float[] Steps(int count) => [.. Enumerable.Range(0, count + 1).Select(step => (float)step / count)];

    /// <summary>
    /// Sunlight makes paint brighter and gaudier than it is mixed; and a figure that darkens towards its feet stands
    /// more firmly.
    /// </summary>
    public static void Weather(Figure figure)
    {
        foreach (var shape in figure.Parts.Values.SelectMany(looks => looks).Append(figure.Body).Append(figure.Decals))
        {
            foreach (ref var corner in shape.Corners)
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
                        Colour = calmer * float.Lerp(0.8f, 0.98f, Ramp(corner.Position.Y, 0.2f, 1.4f)),
                    };
                }
            }
        }
    }

    public int Bone(string name) => skeleton[name];

    public void Both(Action right) => Shape.Mirrored(right, skeleton.Twin);

    /// <summary>Models around a bone's joint, moving with that bone.</summary>
    public void On(string bone, Action model, Quaternion? turn = null, float scale = 1)
    {
        Shape.Binding = skeleton[bone];
        Shape.Placed(skeleton.At(bone), turn ?? Quaternion.Identity, scale, model);
    }

    public Ring Trunk(float height, float ease)
    {
        var girth = Along(trunkGirth, height, Vector3.Lerp) + new Vector3(ease);
        return new Ring(Vector3.UnitY * height, girth.X, girth.Y, girth.Z)
        {
            Squareness = 2.3f,
            Binding =
                height < 1.1f
                    ? skeleton.Between("hips", "spine", Ramp(height, 0.98f, 1.1f))
                    : skeleton.Between("spine", "chest", Ramp(height, 1.1f, 1.24f)),
        };
    }

    public Ring Arm(float at, float ease) =>
        OnLimb("arm_r", "forearm_r", "hand_r", at, Along(ArmGirth, at, float.Lerp) * physique.Limbs + ease);

    public Ring Leg(float at, float ease) =>
        OnLimb(
            "thigh_r",
            "shin_r",
            "foot_r",
            at,
            Along(LegGirth, at, float.Lerp) * (physique.Limbs + physique.Hips) / 2 + ease
        );

    /// <summary>A skin round the trunk, a limb or the head, with a crisp edge wherever the paint changes.</summary>
    public void Wrap(Func<float, float, Ring> body, int sides, params Band[] bands) =>
        WrapArc(body, sides, 90, 450, bands);

    public void WrapArc(Func<float, float, Ring> body, int sides, float from, float to, params Band[] bands)
    {
        var rings = Array.ConvertAll(bands, band => body(band.At, band.Ease));
        bool downwards =
            Vector3.Dot(rings[^1].Centre - rings[0].Centre, Vector3.Transform(Vector3.UnitY, rings[0].Turn)) < 0;
        for (int i = 0, patch = 0; i + 1 < rings.Length; i++)
        {
            patch = i > 0 && bands[i].Paint == bands[i - 1].Paint ? patch : Shape.NewPatch();
            Corner At(int ring, int side) =>
                Shape.At(
                    rings[ring].PointAt(float.Lerp(from, to, (float)side / sides)),
                    patch,
                    bands[i].Paint,
                    rings[ring].Binding
                );
            for (int side = 0; side < sides; side++)
            {
                var (left, right) = downwards ? (side + 1, side) : (side, side + 1);
                Shape.Quad(At(i, left), At(i + 1, left), At(i + 1, right), At(i, right));
            }
        }
    }

    /// <summary>
    /// A piece of cloth over a grid of shares across and down. Each cell asks for its paint by its middle.
    /// </summary>
    public void Cloth(
        float[] across,
        float[] down,
        Func<float, float, Stitch> place,
        Func<float, float, Paint> paint,
        bool reversed = false
    )
    {
        int patch = Shape.NewPatch();
        foreach (var (top, bottom) in down.Zip(down.Skip(1)))
        {
            foreach (var (from, to) in across.Zip(across.Skip(1)))
            {
                var colour = paint((from + to) / 2, (top + bottom) / 2);
                Corner At(Stitch stitch) => Shape.At(stitch.Point, patch, colour * stitch.Shade, stitch.Binding);
                var (first, second) = reversed ? (to, from) : (from, to);
                Shape.Quad(
                    At(place(first, top)),
                    At(place(second, top)),
                    At(place(second, bottom)),
                    At(place(first, bottom))
                );
            }
        }
    }

    /// <summary>
    /// A lock of hair, a feather, a horn: widest near its root, ridged towards <paramref name="outwards"/>, ending in a
    /// point.
    /// </summary>
    public void Lock(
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
        (float Share, float Size)[] taper = [(0, 0.7f), (0.35f, 1), (0.7f, 0.7f), (1, 0)];
        var rings = Array.ConvertAll(taper, step =>
        {
            var (near, far) = (Vector3.Lerp(root, bend, step.Share), Vector3.Lerp(bend, tip, step.Share));
            float size = width * step.Size;
            return new Ring(Vector3.Lerp(near, far, step.Share), size, size * depth, size * depth)
            {
                Turn = Turns.Along(far - near, outwards),
                Paint = Paint.Mix(paint, tipPaint ?? paint, step.Share),
            };
        });
        Shape.Loft(rings, 3, capFirst: false, capLast: false, arc: (90, 450));
    }

    /// <summary>Eight facets; the size is counted from the middle.</summary>
    public void Gem(Vector3 centre, Vector3 size, Paint paint)
    {
        var lift = Vector3.UnitY * size.Y;
        Shape.Faceted = true;
        Shape
            .With(paint)
            .Loft(
                [new(centre - lift, 0), new(centre, size.X, size.Z, size.Z), new(centre + lift, 0)],
                4,
                false,
                false,
                (0, 360)
            );
        Shape.Faceted = false;
    }

    /// <summary>A stone in its setting, facing the front.</summary>
    public void Brooch(Vector3 centre, float size, Palette palette)
    {
        Gem(centre, new Vector3(0.85f, 1.1f, 0.3f) * size, palette.Trim);
        Gem(centre + Vector3.UnitZ * size * 0.15f, new Vector3(0.5f, 0.68f, 0.4f) * size, palette.Glow);
    }

    private static float Ramp(float value, float from, float to) => Math.Clamp((value - from) / (to - from), 0, 1);

    private static T Along<T>((float At, T Value)[] table, float at, Func<T, T, float, T> mix)
    {
        int last = Math.Clamp(Array.FindLastIndex(table, row => row.At <= at), 0, table.Length - 2);
        return mix(table[last].Value, table[last + 1].Value, Ramp(at, table[last].At, table[last + 1].At));
    }

    private Ring OnLimb(string upper, string lower, string end, float at, float radius)
    {
        var (top, joint, tip) = (skeleton.At(upper), skeleton.At(lower), skeleton.At(end));
        return new Ring(at < 1 ? Vector3.Lerp(top, joint, at) : Vector3.Lerp(joint, tip, at - 1), radius)
        {
            Turn = Turns.Along(top - tip, Vector3.UnitZ),
            Binding =
                at < 0.3f
                    ? new Binding(skeleton.Bones[skeleton[upper]].Parent, skeleton[upper], Ramp(at, -0.45f, 0.2f))
                    : skeleton.Between(upper, lower, Ramp(at, 0.8f, 1.2f)),
        };
    }
}
