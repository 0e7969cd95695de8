/*
 * Models the head, its hair, face and headgear from one table of skull girths. Skull turns a
 * height and an ease into a ring, FaceRing widens it for the jaw, and Scalp picks a point on it,
 * so what is worn follows the same shape as the head beneath. Head enters the head's space by
 * itself through OnHead. The hair, beard, headband, temple wings and hat do not, so they belong
 * inside a call to OnHead, which sets both the binding they use and the origin at the chin.
 */
namespace Orvane.Art.People;

/// <summary>What makes one face differ from the next.</summary>
internal sealed record Features(Paint Skin, Paint Hair, Paint Iris)
{
    /// <summary>0 is a pointed chin, 1 a square one.</summary>
    public float Jaw { get; init; }

    /// <summary>Half the height of an eye.</summary>
    public float Eyes { get; init; } = 0.022f;

    /// <summary>How much lower the brows are at the nose: above 0 fierce, below kindly.</summary>
    public float Frown { get; init; }

    public float Brows { get; init; } = 0.0045f;

    public float Nose { get; init; } = 1;

    public float Smile { get; init; } = 0.005f;

    public bool Lashes { get; init; }

    /// <summary>
    /// Worked out on each read, so a copy made with another Hair gets the matching dark shade.
    /// </summary>
    public Paint DarkHair => Hair * 0.68f;
}

/// <summary>
/// Heads and all that sits on them are modelled in the head's own space, which begins under the chin.
/// </summary>
internal sealed partial class Tailor
{
    private const float FaceSquareness = 2.4f;

    /// <summary>
    /// Heights above the chin, each with its side, front and back radius. Keep them ascending,
    /// since Skull interpolates between neighbours and Head lofts the rows in this order. The zero
    /// row closes the crown.
    /// </summary>
    private static readonly (float At, Vector3 SideFrontBack)[] SkullGirth =
    [
        (0, new(0.032f, 0.098f, 0)),
        (0.026f, new(0.07f, 0.116f, 0.03f)),
        (0.066f, new(0.104f, 0.126f, 0.075f)),
        (0.115f, new(0.123f, 0.128f, 0.115f)),
        (0.17f, new(0.128f, 0.128f, 0.138f)),
        (0.228f, new(0.127f, 0.124f, 0.141f)),
        (0.282f, new(0.104f, 0.098f, 0.118f)),
        (0.318f, new(0.058f, 0.054f, 0.068f)),
        (0.33f, Vector3.Zero),
    ];

    public static Ring Skull(float height, float ease)
    {
        // The ease widens the ring in full up to 0.31 and fades to nothing at 0.33, while the
        // centre rises by up to the same ease. At 0.2 an ease of 0.02 only widens; at the crown it
        // leaves a point at 0.35, so a cap stays closed and still clears the skull.
        var girth = Along(SkullGirth, height, Vector3.Lerp) + new Vector3(ease * (1 - Ramp(height, 0.31f, 0.33f)));
        var centre = Vector3.UnitY * (height + ease * Ramp(height, 0.25f, 0.32f));
        return new Ring(centre, girth.X, girth.Y, girth.Z) { Squareness = FaceSquareness };
    }

    public static Vector3 Scalp(float degrees, float height, float ease = 0) => Skull(height, ease).PointAt(degrees);

    /// <summary>
    /// The binding stays on the head after this returns, so whatever is modelled next on another
    /// bone has to set its own.
    /// </summary>
    public void OnHead(Action model)
    {
        Shape.Binding = skeleton["head"];
        Shape.Placed(Physique.Chin, Quaternion.Identity, 1, model);
    }

    public void Head(Features face, Shape decals)
    {
        Ring Neck(float height, string bone) =>
            new(new(0, height, -0.012f), 0.056f * physique.Limbs) { Binding = skeleton[bone] };
        // The lower ring follows the chest and the upper one the head, so the neck bends between
        // them. It is given in body heights and therefore comes before OnHead.
        Shape.With(face.Skin * 0.9f).Loft([Neck(1.42f, "chest"), Neck(1.58f, "head")], 8, false, false);
        OnHead(() =>
        {
            // The blush is mixed in after the loft, corner by corner. By then the positions are in
            // the body's space, which is why the chin is taken off again. The arc from 90 to 450
            // puts the seam, and so a line of vertices, in the middle of the face.
            Shape.Changed(
                () =>
                    Shape
                        .With(face.Skin)
                        .Loft([.. SkullGirth.Select(row => FaceRing(row.At, face))], 16, true, false, (90, 450)),
                corner =>
                    corner with
                    {
                        Paint = Paint.Mix(corner.Paint, 0xF08A78, Blush(corner.Position - Physique.Chin)),
                    }
            );
            Both(() =>
                Shape
                    .With(face.Skin * 0.96f)
                    .Ball(new(0.13f, 0.122f, -0.005f), new(0.014f, 0.034f, 0.023f), 5, 3, Turns.Euler(-10, -25, -12))
            );
        });
        new FacePainter(decals, skeleton, face).PaintAll();

        // Taking the absolute X measures both cheeks against one point. The tint is 0.3 within
        // 0.01 of it and gone at 0.06.
        static float Blush(Vector3 point) =>
            0.3f
            * (1 - Ramp(Vector3.Distance(point with { X = Math.Abs(point.X) }, new(0.08f, 0.08f, 0.1f)), 0.01f, 0.06f));
    }

    /// <summary>The outline of the head at a height, with this face's jaw.</summary>
    public static Ring FaceRing(float height, Features face)
    {
        var ring = Skull(height, 0);
        // A jaw of 1 widens the ring at 0.026 from 0.07 to 0.096. The effect fades out by 0.115,
        // so ears and hair fit any face.
        return ring with { Side = ring.Side + face.Jaw * 0.026f * (1 - Ramp(height, 0.026f, 0.115f)) };
    }

    /// <summary>
    /// The hair that lies on the skull, down to these heights over the brow, at the ears and in the nape.
    /// </summary>
    public void HairCap(
        Paint paint,
        float brow = 0.245f,
        float ears = 0.16f,
        float nape = 0.07f,
        float ease = 0.016f
    ) =>
        Shape.Changed(
            () =>
                Cloth(
                    Steps(12),
                    [0, 0.1f, 0.32f, 0.62f, 0.94f, 1],
                    (u, v) =>
                    {
                        float front = Towards(u * 360).Z;
                        // The hairline runs from the ears' height to the brow's or the nape's and
                        // levels off before the exact front or back: at 0.83 of the way forward
                        // and 0.56 of the way back. By default that is 0.16 at the sides, 0.245 in
                        // front and 0.07 behind.
                        float line =
                            front > 0
                                ? float.Lerp(ears, brow, Math.Min(1, front * 1.2f))
                                : float.Lerp(ears, nape, Math.Min(1, -front * 1.8f));
                        // The last row sinks 0.002 into the skull, so the cap ends without an open
                        // rim.
                        return new(Scalp(u * 360, float.Lerp(0.33f, line, v), v == 1 ? -0.002f : ease), Shape.Binding);
                    },
                    (_, _) => paint
                ),
            corner =>
                corner with
                {
                    Paint = corner.Paint * float.Lerp(0.72f, 1, Ramp(corner.Position.Y - Physique.Chin.Y, 0.08f, 0.3f)),
                }
        );

    /// <summary>A lock that falls from the crown over the skull and ends at a bearing and height.</summary>
    public void Strand(Features face, float from, float to, float height, float width = 0.04f, float stand = 0.012f)
    {
        // Below 0.16 the skull narrows towards the chin. The bearing point is taken no lower than
        // that and only its height is changed, so a long strand hangs straight down instead of
        // curling in under the jaw.
        var tip = Scalp(to, Math.Max(height, 0.16f), stand) with { Y = height };
        // The middle is the plain mean of the two bearings, so they must not jump across 360: from
        // 350 to 10 would pass through 180, while 350 to 370 goes the short way.
        Lock(
            Scalp(from, 0.322f, 0.008f),
            Scalp((from + to) / 2, 0.27f, 0.066f),
            tip,
            width * 1.12f,
            Towards(to) + Vector3.UnitY * 0.5f,
            face.Hair * 1.08f,
            face.Hair * 0.82f,
            0.32f
        );
    }

    /// <summary>Along the jaw from ear to ear, hanging this far below the chin.</summary>
    public void Beard(Features face, float length, float fullness = 0.014f) =>
        Cloth(
            Steps(8),
            [0, 0.25f, 0.7f, 1],
            (u, v) =>
            {
                float degrees = u * 180;
                float front = Towards(degrees).Z;
                // The upper edge falls from 0.15 at the ears to 0.03 in front, the lower from 0.05
                // to the full length below the chin. Math.Max keeps a front of just under zero at
                // the far ear out of the power, which would give NaN.
                float height = float.Lerp(
                    float.Lerp(0.15f, 0.03f, MathF.Pow(Math.Max(front, 0), 0.7f)),
                    float.Lerp(0.05f, -length, front * front),
                    v
                );
                // Under the chin there is no face to follow, so the ring at 0.026 stands in. The
                // first and last rows sink into the skin to hide the beard's edges.
                var point =
                    FaceRing(Math.Max(height, 0.026f), face).PointAt(degrees)
                    + Towards(degrees) * (v is 0 or 1 ? -0.002f : fullness);
                // Below the chin the beard narrows and juts forward. With length 0.06 its tip
                // keeps half the width and comes 0.014 further out.
                return new(
                    new Vector3(
                        point.X * (1 - Ramp(-height, -0.02f, length + 0.08f)),
                        height,
                        point.Z + Math.Max(0, -height - 0.02f) * 0.35f
                    ),
                    Shape.Binding
                );
            },
            (_, v) => face.Hair * (0.9f - v * 0.1f)
        );

    public void Moustache(Features face, float reach, float droop) =>
        Both(() =>
            Lock(
                new(0, 0.074f, 0.134f),
                new(reach * 0.55f, 0.066f, 0.142f),
                new(reach, 0.07f - droop, 0.118f),
                0.016f,
                Vector3.UnitZ,
                face.Hair * 0.9f
            )
        );

    /// <summary>
    /// The default ease is above HairCap's 0.016, so the band lies over the hair. The stations
    /// without ease close it against the skull at both edges.
    /// </summary>
    public void Headband(Paint paint, float height = 0.215f, float width = 0.036f, float ease = 0.022f) =>
        Wrap(
            Skull,
            12,
            (height - 0.004f, 0, paint * 0.6f),
            (height, ease, paint),
            (height + width, ease, paint * 0.8f),
            (height + width + 0.004f, 0, paint)
        );

    /// <summary>A fan of feathers at each temple.</summary>
    public void TempleWings(int feathers, float length, Paint root, Paint tips) =>
        Both(() =>
        {
            for (int i = 0; i < feathers; i++)
            {
                var from = new Vector3(0.152f, 0.215f - i * 0.016f, 0.03f);
                // Each feather turns 27 degrees further, starts 0.016 lower and loses 16 percent
                // of the length: the third has 0.68 of it. Keep to seven or fewer, as the factor
                // is negative from the eighth on.
                var way =
                    Vector3.Transform(new Vector3(0.3f, 1, 0), Turns.Euler(-22 - i * 27)) * length * (1 - i * 0.16f);
                Lock(
                    from,
                    from + way * 0.5f + new Vector3(0.015f, 0, 0.02f),
                    from + way,
                    0.034f,
                    Vector3.UnitX,
                    root,
                    tips,
                    0.3f
                );
            }
        });

    /// <summary>Pushed back from the brow so that the face shows from above; its point bends over backwards.</summary>
    public void PointedHat(float brim, float height, Paint paint, Paint band, Paint edge, Action? ornament = null) =>
        Shape.Placed(new(0, 0.268f, -0.012f), Turns.Euler(-15, 0, -4), 1, () =>
        {
            static Ring Round(float level, float radius) => new(Vector3.UnitY * level, radius) { Squareness = 2 };
            Wrap(
                Round,
                12,
                (-0.002f, 0.12f, paint * 0.55f),
                (-0.03f, brim, edge),
                (-0.014f, brim - 0.018f, paint),
                (0.016f, 0.158f, band),
                (0.07f, 0.138f, band)
            );
            // The cone starts at 0.06, below the band's upper edge at 0.07, so its open end is
            // covered. The last point has no radius and lies lower than the one before, which
            // closes the tip and makes it droop.
            Shape
                .With(paint)
                .Tube(
                    [
                        new(new(0, 0.06f, 0), 0.142f),
                        new(new(0, height * 0.5f, -0.008f), 0.092f),
                        new(new(0.01f, height * 0.86f, -0.05f), 0.052f),
                        new(new(0.03f, height, -0.13f), 0.028f),
                        new(new(0.06f, height * 0.86f, -0.23f), 0),
                    ],
                    8,
                    capFirst: false,
                    capLast: false
                );
            // Called in the hat's own space, so the ornament tilts with it and measures its
            // heights from the brim.
            ornament?.Invoke();
        });
}
