/*
 * Models a person's head and what grows or sits on it, in metres from the chin. SkullRing turns
 * the girth table into outlines at any height, and hair, bands and the face are laid on these at
 * small clearances, so a change to the table moves them too. AttachToHead supplies the head's bone
 * and the move up to the chin, so the hair and hat methods belong inside its callback. Head makes
 * that call itself and is called directly.
 */
namespace Orvane.Art.People;

internal sealed record FaceFeatures(Paint Skin, Paint Hair, Paint Iris)
{
    /// <summary>
    /// Widens the jaw on each side by 26 mm per unit. Zero keeps the plain skull.
    /// </summary>
    public float JawWidth { get; init; }

    public float HalfEyeHeight { get; init; } = 0.022f;

    public float Frown { get; init; }

    public float BrowThickness { get; init; } = 0.0045f;

    public float NoseSize { get; init; } = 1;

    public float Smile { get; init; } = 0.005f;

    public bool HasLashes { get; init; }

    public Paint DarkHair => Hair * 0.68f;
}

// The positions of hair and hats are in metres from the chin.
internal sealed partial class PersonModeller
{
    /// <summary>
    /// SkullRing gives this to each ring, so hair and headbands follow the same rounded corners as
    /// the face.
    /// </summary>
    private const float FaceSquareness = 2.4f;

    /// <summary>
    /// Distances from the centre of the skull to its side, front and back, at several heights above the chin.
    /// </summary>
    private static readonly (float At, Vector3 SideFrontBack)[] SkullGirth =
    [
        (At: 0, new(0.032f, 0.098f, 0)),
        (At: 0.026f, new(0.07f, 0.116f, 0.03f)),
        (At: 0.066f, new(0.104f, 0.126f, 0.075f)),
        (At: 0.115f, new(0.123f, 0.128f, 0.115f)),
        (At: 0.17f, new(0.128f, 0.128f, 0.138f)),
        (At: 0.228f, new(0.127f, 0.124f, 0.141f)),
        (At: 0.282f, new(0.104f, 0.098f, 0.118f)),
        (At: 0.318f, new(0.058f, 0.054f, 0.068f)),
        (At: 0.33f, Vector3.Zero),
    ];

    /// <summary>
    /// Returns an outline around the skull. "height" is measured from the chin, and "clearance" from the skin.
    /// </summary>
    public static Ring SkullRing(float height, float clearance)
    {
        // The clearance fades out between 0.31 and 0.33, so that the ring still shrinks to a point
        // at the crown instead of leaving a hole.
        var girth =
            Interpolate(SkullGirth, height, Vector3.Lerp)
            + new Vector3(clearance * (1 - Ramp(height, from: 0.31f, to: 0.33f)));
        // Near the crown, the clearance lifts the ring instead of widening it. With a clearance of
        // 0.016, the topmost point is at 0.346 rather than 0.33.
        var centre = Vector3.UnitY * (height + clearance * Ramp(height, from: 0.25f, to: 0.32f));
        return new Ring(centre, Side: girth.X, Front: girth.Y, Back: girth.Z) { Squareness = FaceSquareness };
    }

    /// <param name="degrees">Direction from the middle of the head: 0 is the right side, and 90 the front.</param>
    public static Vector3 ScalpPoint(float degrees, float height, float clearance = 0) =>
        SkullRing(height, clearance).PointAt(degrees);

    /// <summary>
    /// Runs the callback with its origin at the chin.
    /// </summary>
    public void AttachToHead(Action modelRelativeToChin)
    {
        // Set this before the callback runs, because HairCap and Beard read Shape.Binding for
        // their points. It stays set afterwards.
        Shape.Binding = skeleton["head"];
        Shape.AddPlaced(BodyShape.Chin, turn: Quaternion.Identity, scale: 1, modelRelativeToChin);
    }

    public void Head(FaceFeatures face, Shape decals)
    {
        // Neck heights are measured in the body's coordinates, so the neck is built outside
        // AttachToHead. Its lower ring follows the chest and its upper ring the head, so the skin
        // between them stretches when the head turns.
        Ring Neck(float height, string bone) =>
            new(new(0, height, -0.012f), 0.056f * bodyShape.Limbs) { Binding = skeleton[bone] };
        Shape
            .With(face.Skin * 0.9f)
            .Loft(rings: [Neck(1.42f, "chest"), Neck(1.58f, "head")], sides: 8, capFirst: false, capLast: false);
        AttachToHead(() =>
        {
            // The arc starts and ends at 90 degrees, which puts the seam at the front. Only the
            // chin ring needs a cap, as the last ring is a point. The corners arrive here already
            // moved to the body's position, hence the subtraction of the chin.
            Shape.AddChanged(
                () =>
                    Shape
                        .With(face.Skin)
                        .Loft(
                            rings: [.. SkullGirth.Select(row => FaceRing(row.At, face))],
                            sides: 16,
                            capFirst: true,
                            capLast: false,
                            arc: (From: 90, To: 450)
                        ),
                corner =>
                    corner with
                    {
                        Paint = Paint.Mix(corner.Paint, to: 0xF08A78, Blush(corner.Position - BodyShape.Chin)),
                    }
            );
            // The ears, slightly sunk into the sides of the skull, which is about 0.123 wide
            // there.
            BothSides(() =>
                Shape
                    .With(face.Skin * 0.96f)
                    .Ball(
                        centre: new(0.13f, 0.122f, -0.005f),
                        radii: new(0.014f, 0.034f, 0.023f),
                        sides: 5,
                        bands: 3,
                        turn: Turns.Euler(pitch: -10, yaw: -25, roll: -12)
                    )
            );
        });
        new FacePainter(decals, skeleton, face).PaintAll();

        // Taking the absolute X lets one cheek point serve both sides. The blush is 0.3 up to 1 cm
        // from that point and fades to none at 6 cm.
        static float Blush(Vector3 point) =>
            0.3f
            * (
                1
                - Ramp(
                    Vector3.Distance(point with { X = Math.Abs(point.X) }, new(0.08f, 0.08f, 0.1f)),
                    from: 0.01f,
                    to: 0.06f
                )
            );
    }

    /// <summary>Returns the outline of a head with the given face, at a height in metres above the chin.</summary>
    public static Ring FaceRing(float height, FaceFeatures face)
    {
        var ring = SkullRing(height, clearance: 0);
        // The widening is complete up to 0.026 and gone at 0.115, so the ears and the skull above
        // keep their places. A JawWidth of 1 turns the side distance at 0.026 from 0.07 into
        // 0.096.
        return ring with { Side = ring.Side + face.JawWidth * 0.026f * (1 - Ramp(height, from: 0.026f, to: 0.115f)) };
    }

    /// <summary>
    /// Lays a cap from the crown down to a hairline whose height varies around the head. "brow",
    /// "ears" and "nape" are heights above the chin. The paint darkens towards the bottom, to 0.72
    /// at 0.08 and below.
    /// </summary>
    public void HairCap(
        Paint paint,
        float brow = 0.245f,
        float ears = 0.16f,
        float nape = 0.07f,
        float clearance = 0.016f
    ) =>
        Shape.AddChanged(
            () =>
                Cloth(
                    EvenSteps(12),
                    rowEdges: [0, 0.1f, 0.32f, 0.62f, 0.94f, 1],
                    (across, down) =>
                    {
                        // 1 at the front, 0 at the ears and -1 at the back. The factors below make
                        // the line reach the brow or nape before the exact middle. With the
                        // defaults, a value of 0.5 gives 0.6 of the way from ears to brow, a
                        // height of 0.211.
                        float front = Direction(across * 360).Z;
                        float line =
                            front > 0
                                ? float.Lerp(ears, brow, Math.Min(1, front * 1.2f))
                                : float.Lerp(ears, nape, Math.Min(1, -front * 1.8f));
                        // The last row goes 2 mm under the skin, so no gap shows between hair and
                        // head.
                        return new(
                            ScalpPoint(across * 360, float.Lerp(0.33f, line, down), down == 1 ? -0.002f : clearance),
                            Shape.Binding
                        );
                    },
                    (_, _) => paint
                ),
            corner =>
                corner with
                {
                    Paint =
                        corner.Paint
                        * float.Lerp(0.72f, 1, Ramp(corner.Position.Y - BodyShape.Chin.Y, from: 0.08f, to: 0.3f)),
                }
        );

    /// <summary>
    /// Adds a tuft from near the crown to "height", turning from one direction to the other. The
    /// bend uses the plain average of both angles, so pass 350 and 370 to cross the right side: 350
    /// and 10 would bend it at 180, on the left.
    /// </summary>
    public void HairStrand(
        FaceFeatures face,
        float from,
        float to,
        float height,
        float width = 0.04f,
        float stand = 0.012f
    )
    {
        // Below 0.16 the skull narrows towards the jaw. The tip keeps the horizontal position it
        // has at 0.16, so long strands hang straight down instead of curling under the chin.
        var tip = ScalpPoint(to, Math.Max(height, 0.16f), stand) with { Y = height };
        Tuft(
            ScalpPoint(from, height: 0.322f, clearance: 0.008f),
            bend: ScalpPoint((from + to) / 2, height: 0.27f, clearance: 0.066f),
            tip,
            width: width * 1.12f,
            outwards: Direction(to) + Vector3.UnitY * 0.5f,
            paint: face.Hair * 1.08f,
            tipPaint: face.Hair * 0.82f,
            depth: 0.32f
        );
    }

    /// <summary>The beard ends "length" metres below the chin.</summary>
    public void Beard(FaceFeatures face, float length, float fullness = 0.014f) =>
        Cloth(
            EvenSteps(8),
            rowEdges: [0, 0.25f, 0.7f, 1],
            (across, down) =>
            {
                // Half a turn, from the right side through the front to the left.
                float degrees = across * 180;
                float front = Direction(degrees).Z;
                // The first inner value is the upper edge and the second the lower one. For a
                // length of 0.1, the beard spans 0.15 to 0.05 at the sides and 0.03 to -0.1 at the
                // front.
                float height = float.Lerp(
                    float.Lerp(0.15f, 0.03f, MathF.Pow(Math.Max(front, 0), 0.7f)),
                    float.Lerp(0.05f, -length, front * front),
                    down
                );
                // There is no skull below the chin, so lower points borrow the jaw outline at
                // 0.026. The first and last rows are pulled in by 2 mm to hide the edges.
                var point =
                    FaceRing(Math.Max(height, 0.026f), face).PointAt(degrees)
                    + Direction(degrees) * (down is 0 or 1 ? -0.002f : fullness);
                // Below the chin, the beard narrows towards its end and moves forward by 0.35 m
                // per metre, which keeps it away from the neck and chest.
                return new(
                    new Vector3(
                        point.X * (1 - Ramp(-height, from: -0.02f, length + 0.08f)),
                        height,
                        point.Z + Math.Max(0, -height - 0.02f) * 0.35f
                    ),
                    Shape.Binding
                );
            },
            (_, down) => face.Hair * (0.9f - down * 0.1f)
        );

    /// <summary>
    /// Both halves start at the middle under the nose. "reach" is the sideways distance to each
    /// tip, and a negative "droop" turns the tips up.
    /// </summary>
    public void Moustache(FaceFeatures face, float reach, float droop) =>
        BothSides(() =>
            Tuft(
                root: new(0, 0.074f, 0.134f),
                bend: new(reach * 0.55f, 0.066f, 0.142f),
                tip: new(reach, 0.07f - droop, 0.118f),
                width: 0.016f,
                outwards: Vector3.UnitZ,
                paint: face.Hair * 0.9f
            )
        );

    /// <summary>
    /// "height" is the lower edge. The extra rings 4 mm beyond each edge lie on the skin and close
    /// the gap behind the band.
    /// </summary>
    public void Headband(Paint paint, float height = 0.215f, float width = 0.036f, float clearance = 0.022f) =>
        WrapAround(
            SkullRing,
            sides: 12,
            (At: height - 0.004f, Clearance: 0, Paint: paint * 0.6f),
            (height, clearance, paint),
            (height + width, clearance, Paint: paint * 0.8f),
            (At: height + width + 0.004f, Clearance: 0, paint)
        );

    /// <summary>
    /// Fans feathers out above each ear, each lower, shorter and leaning further back than the one
    /// before. Use at most seven: the seventh has 4% of the length, and an eighth would get a
    /// negative one.
    /// </summary>
    public void HeadFeathers(int feathers, float length, Paint root, Paint tips) =>
        BothSides(() =>
        {
            for (int i = 0; i < feathers; i++)
            {
                var from = new Vector3(0.152f, 0.215f - i * 0.016f, 0.03f);
                // The negative pitch leans the feather backwards. The fourth, for example, is
                // turned by -103 degrees, so it points back and slightly down, at 52% of the
                // length.
                var direction =
                    Vector3.Transform(new Vector3(0.3f, 1, 0), Turns.Euler(-22 - i * 27)) * length * (1 - i * 0.16f);
                Tuft(
                    from,
                    bend: from + direction * 0.5f + new Vector3(0.015f, 0, 0.02f),
                    tip: from + direction,
                    width: 0.034f,
                    outwards: Vector3.UnitX,
                    paint: root,
                    tipPaint: tips,
                    depth: 0.3f
                );
            }
        });

    /// <summary>
    /// "brim" is the radius of the brim, and "height" the level of the bend near the tip, both
    /// measured from the hat's own origin.
    /// </summary>
    public void PointedHat(float brim, float height, Paint paint, Paint band, Paint edge, Action? ornament = null) =>
        Shape.AddPlaced(
            position: new(0, 0.268f, -0.012f),
            // Tilt the hat backwards. Otherwise, its brim would hide the face from the camera above the person.
            turn: Turns.Euler(pitch: -15, yaw: 0, roll: -4),
            scale: 1,
            () =>
            {
                // WrapAround passes its clearance as the radius here, so the values below are
                // distances from the hat's axis, not from the head.
                static Ring Round(float level, float radius) => new(Vector3.UnitY * level, radius) { Squareness = 2 };
                // Goes from the dark underside out to the edge of the brim, back in over its top
                // and up the band. The brim must be wider than 0.176 for its top to slope outwards
                // from the band.
                WrapAround(
                    Round,
                    sides: 12,
                    (At: -0.002f, Clearance: 0.12f, Paint: paint * 0.55f),
                    (At: -0.03f, brim, edge),
                    (At: -0.014f, Clearance: brim - 0.018f, paint),
                    (At: 0.016f, Clearance: 0.158f, band),
                    (At: 0.07f, Clearance: 0.138f, band)
                );
                // The cone starts just below the top of the band, so the two meet without a gap.
                // After "height" the centres move back and down again, which folds the tip over.
                // The final radius of 0 closes it.
                Shape
                    .With(paint)
                    .Tube(
                        rings:
                        [
                            new(new(0, 0.06f, 0), radius: 0.142f),
                            new(new(0, height * 0.5f, -0.008f), radius: 0.092f),
                            new(new(0.01f, height * 0.86f, -0.05f), radius: 0.052f),
                            new(new(0.03f, height, -0.13f), radius: 0.028f),
                            new(new(0.06f, height * 0.86f, -0.23f), radius: 0),
                        ],
                        sides: 8,
                        capFirst: false,
                        capLast: false
                    );
                // Runs inside the hat's placement, so the ornament uses the hat's coordinates and
                // tilts with it.
                ornament?.Invoke();
            }
        );
}
