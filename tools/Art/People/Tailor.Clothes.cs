/*
 * Builds garments, armour, wings and hands around a figure as painted geometry in the shared
 * Shape. Close-fitting pieces go through Wrap, which takes a ring function such as Trunk, Arm or
 * Leg and stations of position, ease and paint. Hanging or sewn pieces go through Cloth, whose
 * callback gives each grid point a Stitch with its place and binding. Small pieces are modelled in
 * a bone's space by On, or follow Shape.Binding, which has to be set before they are modelled.
 * Limb pieces use the right side, and where a method does not call Both itself, its caller decides
 * whether the other side gets one too.
 */
namespace Orvane.Art.People;

internal sealed partial class Tailor
{
    /// <summary>
    /// The height at which Belt is centred and from which Skirt measures its drop. Moving it shifts
    /// both, but not the fixed heights in Tunic, Patch callers or Pouch.
    /// </summary>
    private const float BeltHeight = 1.02f;

    /// <summary>How far below the belt a skirt falls over the knees.</summary>
    private const float KneeDrop = 0.44f;

    /// <summary>The trunk from the seat to the neck, with a standing collar.</summary>
    public void Tunic(Paint paint, Paint seat, Paint collar) =>
        Wrap(
            Trunk,
            12,
            (0.8f, -0.05f, seat),
            (0.82f, 0, seat),
            (0.92f, 0, seat),
            (1.05f, 0, paint),
            (1.16f, 0, paint),
            (1.28f, 0, paint),
            (1.39f, 0, paint),
            (1.45f, 0, collar),
            (1.49f, 0.008f, collar)
        );

    /// <summary>Down to the wrists; below the puff of the sleeve comes the second paint, which may be skin.</summary>
    public void Sleeves(Paint upper, Paint lower, float puff = 0.01f) =>
        Both(() =>
            Wrap(
                Arm,
                8,
                (-0.17f, -0.03f, upper),
                (-0.12f, 0, upper),
                (0.08f, 0.006f, upper),
                (0.42f, puff, upper),
                (0.62f, puff * 0.6f, upper),
                (0.64f, 0, lower),
                (1, 0.003f, lower),
                (1.35f, 0, lower),
                (2.05f, 0, lower)
            )
        );

    /// <summary>
    /// Positions run down the leg with the knee at 1, so the puff is fullest at 0.8, just above it,
    /// and gone by 1.05. A puff of 0 leaves the thigh lying on the leg, and the negative eases at
    /// both ends sink the edges below its surface.
    /// </summary>
    public void Trousers(Paint paint, float puff = 0) =>
        Both(() =>
            Wrap(
                Leg,
                7,
                (-0.1f, -0.012f, paint),
                (0.35f, puff * 0.5f, paint),
                (0.8f, puff, paint),
                (1.05f, 0.003f, paint),
                (1.55f, -0.008f, paint)
            )
        );

    public void Belt(Palette palette, float width = 0.06f, Paint? paint = null)
    {
        var strap = paint ?? palette.Leather;
        // The strap is centred on the belt height: a width of 0.06 reaches from 0.99 to 1.05. The
        // last station, 0.006 higher with no ease, closes the ledge between strap and trunk.
        var (low, high) = (BeltHeight - width / 2, BeltHeight + width / 2);
        Wrap(Trunk, 12, (low, 0.026f, strap), (high, 0.026f, strap * 0.8f), (high + 0.006f, 0, strap));
        var ring = Trunk(BeltHeight, 0.03f);
        // Set before the brooch is modelled, so that the buckle moves with the trunk at belt
        // height. It stays set after the method returns.
        Shape.Binding = ring.Binding!.Value;
        Brooch(ring.PointAt(90), 0.055f, palette);
    }

    /// <summary>A cuirass from this height up, rimmed below and round the neck.</summary>
    public void Breastplate(Paint plate, Paint rim, float from = 1.15f, float swell = 0.03f) =>
        Wrap(
            Trunk,
            12,
            (from - 0.005f, 0, rim),
            (from, swell * 0.8f, rim),
            (from + 0.025f, swell * 0.8f, plate),
            (1.28f, swell, plate),
            (1.39f, swell * 0.8f, plate),
            (1.45f, 0.028f, rim),
            (1.475f, 0.026f, rim)
        );

    /// <summary>
    /// Something flat sewn onto the trunk, given by its bearing (90 is the front) for each share across and down.
    /// </summary>
    public void Patch(Paint paint, float ease, int columns, float top, float bottom, Func<float, float, float> degrees)
    {
        // It bends where the trunk does, or the trunk would show through.
        float[] rows =
        [
            0,
            .. trunkGirth.Select(row => Ramp(row.At, top, bottom)).Where(share => share is > 0 and < 1).Order(),
            1,
        ];
        // The rows are the heights of the trunk's own girth turned into shares from top to bottom.
        // A girth row at 1.24 between 1.44 and 1.04 falls at 0.5. The shares 0 and 1 are filtered
        // out because they are added by hand and would otherwise appear twice, and the order is
        // sorted because the table's heights need not run downwards.
        Cloth(
            Steps(columns),
            rows,
            (u, v) =>
            {
                var ring = Trunk(float.Lerp(top, bottom, v), ease);
                // Each point takes the binding of the trunk at its own height, so a long patch
                // bends with the body. Trunk must therefore return rings that have a binding, or
                // Value throws.
                return new(ring.PointAt(degrees(u, v)), ring.Binding!.Value);
            },
            (_, _) => paint
        );
    }

    /// <summary>From the left shoulder to the right hip, in front and behind.</summary>
    public void Baldric(Paint paint, float ease, float width = 20)
    {
        // The width is in degrees, not a length: 20 makes the top of the strap run from 118 to
        // 138, narrower in space where the trunk is slimmer.
        Patch(paint, ease, 1, 1.44f, 1.04f, (u, v) => float.Lerp(128, 48, v) + (u - 0.5f) * width);
        // These bearings are 360 minus those in front, so both halves cross the trunk at the same
        // slant and end at the same sides. Change the two lines together.
        Patch(paint, ease, 1, 1.44f, 1.04f, (u, v) => float.Lerp(232, 312, v) + (u - 0.5f) * width);
    }

    /// <summary>Two borders that meet in a V over the belt, and what shows between them.</summary>
    public void Lapels(Paint border, Paint shirt)
    {
        // The shirt spans 50 to 130 degrees at the top and 86 to 94 at the bottom.
        Patch(shirt, 0.006f, 2, 1.45f, 1.05f, (u, v) => 90 + (u * 2 - 1) * float.Lerp(40, 4, v));
        // The border's inner edge runs from 53 to 89 degrees, three degrees past the shirt's edge
        // all the way down, and its larger ease puts it on top. That overlap hides the shirt's
        // edge, so the bearings here and in the line above belong together.
        Both(() => Patch(border, 0.01f, 1, 1.45f, 1.05f, (u, v) => float.Lerp(40, 76, v) + u * 13));
    }

    /// <summary>
    /// The ease should match the garment underneath at this height, since a smaller one sinks the
    /// brooch into it. The whole brooch follows the chest bone, whatever the height.
    /// </summary>
    public void ChestBrooch(Palette palette, float ease, float size = 0.055f, float height = 1.3f)
    {
        Shape.Binding = skeleton["chest"];
        Brooch(Trunk(height, ease).PointAt(90), size, palette);
    }

    /// <summary>
    /// A panel or a whole skirt hanging from the belt between two bearings; a point makes its middle longer than its
    /// edges.
    /// </summary>
    public void Skirt(
        float from,
        float to,
        float length,
        Paint paint,
        Paint hem,
        float flare = 0.22f,
        float point = 0,
        float layer = 0
    )
    {
        bool closed = to - from >= 360;

        // It hangs as one, before what is under it.
        bool isApron = to - from <= 90 && Math.Abs(from + to - 180) < 1;
        // An even count, at least 2: 360 degrees give 12 columns, 90 give 4 and 20 give 2.
        // Evenness puts a column line at the middle, where a point is longest, and lets the folds
        // of a closed skirt meet in the same phase at the seam.
        int columns = Math.Max(2, (int)MathF.Round((to - from) / 60) * 2);
        // Seven degrees as a share of the span, 0.1 for a panel of 70. An open panel must span
        // more than 14 degrees, or the borders pass the middle column and the shares in across no
        // longer ascend.
        float border = closed ? 0 : 7 / (to - from);
        // A long skirt gets a row at the end of the waist blend, 0.12 down, and one at KneeDrop,
        // where SkirtBinding changes bones. A length of 0.8 gives 0, 0.15, 0.55, 0.93 and 1. Above
        // 0.53 the knee row stays clear of the hem row; shorter skirts use plain shares.
        float[] rows =
            length > 0.53f
                ? [0, 0.12f / length, KneeDrop / length, 1 - 0.055f / length, 1]
                : [0, 0.35f, 1 - 0.04f / length, 1];
        float[] across = closed ? Steps(columns) : [0, border, .. Steps(columns)[1..^1], 1 - border, 1];
        Cloth(
            across,
            rows,
            (u, v) => Place(u, v, 0),
            (u, v) => v > rows[^2] || u < border || u > 1 - border ? hem : paint
        );
        // The lining faces the other way and lies 0.006 further in. An open panel is lined from
        // the belt down, a closed skirt only from its third row from the end, which is the knee
        // row when it is long and the 0.35 row when it is short.
        Cloth(
            Steps(columns),
            [.. rows[(closed ? ^3 : 0)..^2], 1],
            (u, v) => Place(u, v, -0.006f),
            (_, _) => paint * 0.5f,
            reversed: true
        );

        Stitch Place(float u, float v, float inset)
        {
            float degrees = float.Lerp(from, to, u);
            // A point shortens the edges rather than lengthening the middle: length 0.5 with point
            // 0.1 gives 0.5 in the middle and 0.4 at both edges.
            float drop = v * (length - point * Math.Abs(u * 2 - 1));
            // The cosine is 1 and -1 on alternate column lines, so ridges and grooves fall exactly
            // on the vertices. Multiplying by the drop makes the folds start from nothing at the
            // belt. Short or two-column pieces stay flat.
            float fold = length > 0.45f && columns > 2 ? MathF.Cos(u * columns * MathF.PI) * drop : 0;
            // The trunk is sampled no lower than 0.92, so below that the skirt keeps the hip's
            // girth and widens by flare alone. A drop of 0.4 with flare 0.22 adds 0.088, and a
            // fold moves it by another 0.01 either way.
            var ring = Trunk(Math.Max(BeltHeight - drop, 0.92f), 0.016f + layer + inset + drop * flare + fold * 0.025f);
            var around = (ring with { Squareness = 2.3f + drop * 0.7f }).PointAt(degrees);
            // The height is written back because the ring may have been clamped at 0.92. A narrow
            // panel centred on the front asks for its binding as if all of it lay at 90 degrees,
            // so every column follows the middle strip of the apron and the panel does not spread
            // with the legs.
            return new(
                around with
                {
                    Y = BeltHeight - drop,
                },
                SkirtBinding(Towards(isApron ? 90 : degrees), drop),
                0.95f + fold * 0.2f
            );
        }
    }

    /// <summary>
    /// Hangs from the shoulders. <paramref name="cut"/> tells by how much it is shorter, from -1 at one edge to 1 at
    /// the other.
    /// </summary>
    public void Cape(Palette palette, float length, float width, Func<float, float> cut, Paint? hem = null)
    {
        const float top = 1.45f;
        // The shares ascend only while the length is above about 0.2, since the second row lies
        // 0.07 down and must come before 0.36.
        float[] rows = [0, 0.07f / length, 0.36f, 0.66f, 1 - 0.05f / length, 1];
        float[] across = hem == null ? Steps(8) : [0, 0.035f, .. Steps(8)[1..^1], 0.965f, 1];
        Cloth(
            across,
            rows,
            (u, v) => Place(u, v, 0),
            (u, v) => v > rows[^2] || u is < 0.035f or > 0.965f ? hem ?? palette.Cloth * 0.8f : palette.Cloth
        );
        // The lining starts one row below the neck edge. Its inset is positive, unlike the
        // skirt's, because here it is added to z and so moves the cloth forward, towards the body.
        Cloth(Steps(8), [.. rows[1..^2], 1], (u, v) => Place(u, v, 0.008f), (_, _) => palette.Lining, reversed: true);

        Stitch Place(float u, float v, float inset)
        {
            float side = u * 2 - 1;
            // The cut is weighted by the square of v, so it shapes the hem and hardly touches the
            // shoulders. With length 1 and a cut of 0.2, the drop is 0.45 at half way instead of
            // 0.5, and 0.8 at the hem.
            float drop = v * (length - cut(side) * v);
            // The 8 has to equal the column count in Steps(8), or the ridges miss the vertices.
            // The folds stop deepening at a drop of 0.6.
            float fold = MathF.Cos(u * 8 * MathF.PI) * Math.Min(drop, 0.6f);
            // The square of side brings both edges forward round the body, by 0.15 at a drop of 1.
            float curve = fold * 0.05f - side * side * (0.02f + drop * 0.13f);
            // The first row is drawn in close to the neck and the next ones stand off the back, so
            // the cape starts tucked in and then clears the shoulders.
            float back = v == 0 ? 0.1f * physique.Chest : 0.135f * physique.Chest + 0.03f + drop * 0.2f + curve;
            float half = v == 0 ? 0.11f : float.Lerp(0.17f * physique.Chest, width, MathF.Pow(v, 0.8f));
            // The limits lie where a blend has already finished and the next has not begun: at
            // 0.25 the first has reached cape_1 in full and the second starts only at 0.28. Keep
            // them in those gaps, or the cloth tears when the bones move.
            var binding =
                drop < 0.25f ? skeleton.Between("chest", "cape_1", Ramp(drop, 0.03f, 0.2f))
                : drop < 0.6f ? skeleton.Between("cape_1", "cape_2", Ramp(drop, 0.28f, 0.52f))
                : skeleton.Between("cape_2", "cape_3", Ramp(drop, 0.65f, 0.9f));
            return new(new(side * half, top - drop, inset - back), binding, 0.92f + fold * 0.26f);
        }
    }

    /// <summary>A roll of cloth or fur round the neck, lower in front.</summary>
    public void Scarf(Paint paint, float fullness = 0.04f)
    {
        // The turn of 10 degrees lowers the front. Ease counts a quarter more at the sides, so a
        // fuller scarf spreads over the shoulders. The negative ease of the last station draws the
        // top edge inside the neck.
        Ring Roll(float height, float ease) =>
            new(
                new(0, height, -0.005f),
                0.095f * physique.Chest + ease * 1.25f,
                0.085f * physique.Chest + ease,
                0.09f * physique.Chest + ease
            )
            {
                Turn = Turns.Euler(10),
                Binding = skeleton["chest"],
            };
        Wrap(
            Roll,
            10,
            (1.39f, fullness + 0.01f, paint),
            (1.44f, fullness + 0.022f, paint),
            (1.49f, fullness * 0.5f, paint),
            (1.505f, -0.04f, paint)
        );
    }

    public void ButterflyWings(Paint middle, Paint upper, Paint lower, Paint edge) =>
        Both(() =>
            On(
                "wing_r",
                () =>
                {
                    Lobe(38, 0.8f, upper);
                    // Each lobe fans over 76 degrees, so the upper covers 0 to 76 and the lower
                    // -70 to 6. The six degrees they share leave no gap at the root.
                    Lobe(-32, 0.56f, lower);

                    void Lobe(float degrees, float length, Paint paint)
                    {
                        Stitch Place(float u, float v)
                        {
                            // The reach is half at the lobe's two sides and full in its middle,
                            // which rounds it. Math.Abs is needed because the sine at u = 1 can
                            // come out just below zero, and its root would be NaN.
                            var way =
                                Towards(degrees + (u - 0.5f) * 76)
                                * (0.5f + 0.5f * MathF.Sqrt(Math.Abs(MathF.Sin(u * MathF.PI))));
                            // Towards gives a direction on the ground plane, so its z is moved to
                            // y to stand the wing upright. At v = 0 all the points meet at the
                            // root.
                            return new(new Vector3(way.X, way.Z, 0) * v * length, Shape.Binding, 0.7f + v * 0.3f);
                        }

                        // The wing is a sheet without thickness, so it is laid twice, once facing
                        // each way.
                        foreach (bool reversed in (bool[])[false, true])
                        {
                            // The rows at 0.42 and 0.9 are also the limits between the paints;
                            // move them together to keep the colour borders on an edge of the
                            // mesh.
                            Cloth(
                                [0, 0.08f, 0.28f, 0.5f, 0.72f, 0.92f, 1],
                                [0, 0.42f, 0.9f, 1],
                                Place,
                                (_, v) =>
                                    v < 0.42f ? middle
                                    : v < 0.9f ? paint
                                    : edge,
                                reversed
                            );
                        }
                    }
                },
                Turns.Euler(0, 30)
            )
        );

    /// <summary>A fan of shards that hover apart from the back.</summary>
    public void CrystalWings(Paint root, Paint body, Paint tips) =>
        Both(() =>
            On(
                "wing_r",
                () =>
                {
                    foreach (
                        var (degrees, length) in ((float, float)[])
                            [(62, 0.62f), (36, 0.9f), (10, 0.76f), (-16, 0.6f), (-42, 0.44f)]
                    )
                    {
                        var (rise, run) = MathF.SinCos(float.DegreesToRadians(degrees));
                        var way = new Vector3(run, rise, 0);
                        // The first rod starts 0.08 from the bone whatever the length, which keeps
                        // the shards apart from the back. Each rod begins with the radius the last
                        // one ended on, so the three read as one crystal. The length must exceed
                        // 0.2, or the first rod runs backwards.
                        Shape.With(root).Rod(way * 0.08f, way * length * 0.4f, 0.008f, 0.045f, sides: 4);
                        Shape.With(body).Rod(way * length * 0.4f, way * length * 0.72f, 0.045f, 0.075f, sides: 4);
                        Shape.With(tips).Rod(way * length * 0.72f, way * length, 0.075f, 0.002f, sides: 4);
                    }
                },
                Turns.Euler(0, 30)
            )
        );

    public void FeatheredWings(Paint root, Paint tips, Paint edge) =>
        Both(() =>
            On(
                "wing_r",
                () =>
                {
                    var wrist = new Vector3(0.36f, 0.36f, 0);
                    Lock(Vector3.Zero, new(0.12f, 0.36f, 0), new(0.62f, 0.5f, 0), 0.06f, -Vector3.UnitZ, edge);
                    foreach (float share in Steps(7))
                    {
                        // The feathers start along a line from the wrist to near the root, turning
                        // from 18 to -80 degrees and shortening as they go: half way along, one
                        // points to -31 and measures 0.52.
                        var from = Vector3.Lerp(wrist, new(0.05f, 0.08f, 0), share) + Vector3.UnitZ * 0.01f;
                        var (rise, run) = MathF.SinCos(float.DegreesToRadians(float.Lerp(18, -80, share)));
                        var way = new Vector3(run, rise, 0) * float.Lerp(0.62f, 0.42f, share);
                        Lock(
                            from,
                            from + way * 0.6f + new Vector3(0.03f, 0.03f, 0),
                            from + way,
                            0.075f,
                            -Vector3.UnitZ,
                            root,
                            tips,
                            0.15f
                        );
                    }
                },
                Turns.Euler(0, 32)
            )
        );

    /// <summary>
    /// A dome over the shoulder, and further plates down the arm; <paramref name="ornament"/> is modelled around the
    /// dome's base.
    /// </summary>
    public void Pauldron(float size, int plates, Paint paint, Paint rim, Action? ornament = null)
    {
        // Set before the dome, whose rings carry no binding of their own. The near-even blend lets
        // the plate follow a raised arm without leaving the chest.
        Shape.Binding = skeleton.Between("chest", "arm_r", 0.55f);
        Shape.Placed(skeleton.At("arm_r") + new Vector3(0.022f, 0, 0), Turns.Euler(0, 0, -26), size, () =>
        {
            // Inside this placement the numbers are shares of size: with 0.12, the rim's 1.06
            // becomes a radius of about 0.127. The zero radii close the dome at its underside and
            // its top.
            Wrap(
                Dome,
                10,
                (-0.08f, 0, rim * 0.4f),
                (-0.1f, 1.06f, rim),
                (0.14f, 1.02f, paint),
                (0.55f, 0.84f, paint),
                (0.84f, 0.48f, paint),
                (0.94f, 0, paint)
            );
            // Called inside the placement, so the ornament is scaled and tilted with the dome and
            // must also be given in shares of size.
            ornament?.Invoke();
        });
        for (int plate = 1; plate <= plates; plate++)
        {
            // Each plate lies closer to the arm than the one above: size 0.12 gives 0.041, then
            // 0.031. A plate starts 0.16 above the end of the last with its upper edge tucked in,
            // so they overlap like tiles. With plates at 0 there are none.
            float ease = size * (0.42f - plate * 0.08f);
            WrapArc(
                Arm,
                4,
                -105,
                105,
                (plate * 0.2f - 0.1f, ease - 0.018f, paint),
                (plate * 0.2f + 0.2f, ease, rim),
                (plate * 0.2f + 0.26f, ease, rim)
            );
        }

        static Ring Dome(float height, float radius) => new(Vector3.UnitY * height, radius);
    }

    /// <summary>A hand closed round its grip.</summary>
    public void Fist(Paint paint, Paint? back = null) =>
        On(
            "hand_r",
            () =>
            {
                Shape.With(paint).Ball(new(0, -0.055f, 0), new(0.047f, 0.066f, 0.058f), 6, 4, squareness: 3);
                Lock(
                    new(-0.015f, -0.015f, 0.03f),
                    new(-0.045f, -0.04f, 0.08f),
                    new(-0.04f, -0.105f, 0.045f),
                    0.027f,
                    Vector3.UnitZ,
                    paint,
                    depth: 0.9f
                );
                if (back is { } plate)
                {
                    Shape
                        .With(plate)
                        .Ball(new(0.026f, -0.05f, 0), new(0.06f, 0.034f, 0.058f), 6, 2, Turns.Euler(0, 0, -90), 0, 3);
                }
            },
            scale: 0.65f + physique.Limbs * 0.5f
        );

    /// <summary>The left hand, with its palm to the thigh.</summary>
    public void OpenHand(Paint paint) =>
        On(
            "hand_l",
            () =>
            {
                Shape.With(paint).Ball(new(0, -0.045f, 0), new(0.03f, 0.058f, 0.05f), 6, 4, squareness: 3);
                Lock(
                    new(0.008f, -0.025f, 0.03f),
                    new(0.015f, -0.04f, 0.075f),
                    new(0.025f, -0.095f, 0.09f),
                    0.02f,
                    Vector3.UnitZ,
                    paint,
                    depth: 1
                );
                // The fingers start inside the palm, so no gap shows. The outer two end at about
                // -0.149 and the inner two at -0.16, and the factor 1.25 spreads them towards the
                // tips.
                foreach (float z in (float[])[-0.033f, -0.011f, 0.011f, 0.033f])
                {
                    Shape.Rod(
                        new(0, -0.075f, z),
                        new(0.018f, -0.165f + Math.Abs(z) * 0.5f, z * 1.25f),
                        0.0145f,
                        0.012f,
                        4
                    );
                }
            },
            scale: 0.65f + physique.Limbs * 0.45f
        );

    /// <summary>From the wrist up the forearm, widening to its rim.</summary>
    public void Cuff(float from, float flare, Paint paint, Paint rim) =>
        Wrap(
            Arm,
            8,
            (from, 0, rim * 0.5f),
            (from - 0.02f, flare + 0.003f, rim),
            (from + 0.1f, flare, paint),
            (1.92f, 0.011f, rim),
            (2.04f, 0.016f, rim)
        );

    /// <summary>
    /// The last station goes back up the arm from 1.96 to 1.9 with no ease, so the lining closes
    /// the wide mouth from within.
    /// </summary>
    public void BellSleeve(Palette palette, float bell) =>
        Wrap(
            Arm,
            8,
            (1.15f, 0.004f, palette.Cloth),
            (1.55f, bell * 0.4f, palette.Cloth),
            (1.85f, bell, palette.Trim),
            (1.96f, bell + 0.01f, palette.Lining),
            (1.9f, 0, palette.Lining)
        );

    /// <summary>Up to a place on the leg, with a turned-down top. The toe may be capped, or curl up.</summary>
    public void Boot(float top, Paint paint, Paint rim, Paint toe, float flare = 0.025f, float curl = 0)
    {
        // A boot that begins above the knee needs a station there to bend with it; a lower one has
        // nothing to bend. With top 0.6 the shaft passes through 0.77, 1.05 and 1.4.
        Band[] knee = top < 0.9f ? [(1.05f, 0.012f, paint)] : [];
        Wrap(
            Leg,
            8,
            [
                (top + 0.02f, -0.005f, rim * 0.5f),
                (top, flare + 0.006f, rim),
                (top + 0.16f, flare, rim * 0.6f),
                (top + 0.17f, 0.012f, paint),
                .. knee,
                (Math.Max(top + 0.3f, 1.4f), 0.012f, paint),
                (1.86f, 0.008f, paint),
                (2.1f, 0.014f, paint),
            ]
        );
        float wide = 0.5f + physique.Limbs * 0.5f;
        // The ring is turned upright, so its front radius points down to the sole and its back
        // radius up to the instep. The sole's 0.036 holds until size falls below 0.5, which keeps
        // it flat while the foot narrows. A curl raises only what lies beyond z = 0.14.
        Ring Foot(float z, float size) =>
            new(
                new(0, -0.075f + curl * Ramp(z, 0.14f, 0.24f), z * wide),
                0.076f * wide * size,
                0.036f * Math.Min(1, size * 2),
                float.Lerp(0.125f, 0.055f, Ramp(z, 0.02f, 0.15f)) * size
            )
            {
                Turn = Turns.Euler(90),
                Squareness = 2.8f,
            };
        // A curl of 0.05 thins the toe from 0.78 to 0.48 and moves its tip from 0.22 to 0.27. It
        // must stay below 0.13 to keep that size positive.
        On("foot_r", () =>
            Wrap(
                Foot,
                8,
                (-0.082f, 0, paint),
                (-0.072f, 0.75f, paint),
                (0.03f, 0.92f, paint),
                (0.12f, 1.02f, toe),
                (0.195f, 0.78f - curl * 6, toe),
                (0.22f + curl, 0, toe)
            )
        );
    }

    public void KneeGuard(Paint paint, Paint? spike = null)
    {
        Shape.Binding = skeleton.Between("thigh_r", "shin_r", 0.7f);
        var centre = Leg(1, -0.012f).PointAt(90);
        Shape.With(paint).Ball(centre, new Vector3(0.066f, 0.052f, 0.08f) * physique.Limbs, 6, 2, Turns.Euler(90), 0);
        if (spike is { } tip)
        {
            Lock(
                centre + new Vector3(0, -0.03f, 0.04f),
                centre + new Vector3(0, 0.05f, 0.07f),
                centre + new Vector3(0, 0.17f, 0.06f),
                0.04f,
                Vector3.UnitZ,
                tip
            );
        }
    }

    public void Pouch(float degrees, Paint paint, float size = 1)
    {
        var centre = Trunk(0.94f, 0.05f).PointAt(degrees);
        // The turn points the pouch's thin side outwards: none at 90, the front, and a quarter
        // turn at 0, the right. Size scales it about its centre, so a larger pouch also reaches
        // further into the trunk.
        Shape
            .With(paint, skeleton["hips"])
            .Ball(centre, new Vector3(0.052f, 0.06f, 0.04f) * size, 6, 3, Turns.Euler(0, 90 - degrees), squareness: 3);
    }

    /// <summary>Its sides hang on the legs, its front and back on cloth of their own.</summary>
    private Binding SkirtBinding(Vector3 way, float drop)
    {
        float knee = Ramp(drop, KneeDrop, KneeDrop + 0.14f);
        string side = way.X > 0 ? "_r" : "_l";
        // This takes in the bearings within about 27 degrees of either side. Both branches give
        // the thigh alone at KneeDrop, so the cloth does not jump where they meet.
        if (Math.Abs(way.Z) <= 0.45f)
        {
            return drop <= KneeDrop
                ? skeleton.Between("hips", $"thigh{side}", Ramp(drop, 0, 0.3f))
                : skeleton.Between($"thigh{side}", $"shin{side}", knee * 0.6f);
        }

        string cloth = way.Z > 0 ? "apron" : "train";
        float waist = Ramp(drop, 0, 0.12f);
        float aside = Ramp(Math.Abs(way.X), 0, 0.5f);
        // A binding here blends only two bones, so between the middle strip and a side strip the
        // blend goes across, and the bone down the length is simply chosen: the second once the
        // knee blend passes half, at a drop of 0.51. At bearing 75 and a drop of 0.3 that is about
        // half apron_1 and half apron_1_r.
        if (aside is > 0.01f and < 0.99f && waist > 0.5f)
        {
            string part = knee > 0.5f ? "_2" : "_1";
            return skeleton.Between(cloth + part, cloth + part + side, aside);
        }

        string strip = aside < 0.5f ? "" : side;
        // Reached near the waist or squarely on one strip, where the blend runs down the length
        // instead. The first bone has taken over fully by a drop of 0.12.
        return drop <= KneeDrop
            ? skeleton.Between("hips", $"{cloth}_1{strip}", waist)
            : skeleton.Between($"{cloth}_1{strip}", $"{cloth}_2{strip}", knee);
    }
}
