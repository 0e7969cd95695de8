/*
 * Builds the mesh of the lich: skull and crown, ribs, layered robes, sleeves with bony hands,
 * staff and flame. ModelBody runs the parts in turn, and each one binds its shapes to joints that
 * LichBones creates. Parts placed with AttachTo use coordinates relative to their joint, whereas
 * robes and sleeves use those of the whole body. The paint and bone chosen by With stay in force
 * for later calls, so shapes that name neither depend on what ran before them. OmitsHeadgear
 * leaves out the crown and the collar.
 */
using static System.FormattableString;

namespace Orvane.Art.Monsters;

// All lengths in this file are in centimetres.
internal sealed partial class Lich
{
    protected override void ModelBody()
    {
        AttachTo(
            "head",
            () =>
            {
                // The copy made by "with" glows more strongly than the shared Flame paint, which
                // stays at 0.45 for the other parts.
                Skull(Flame with { Glow = 0.7f });
                if (!OmitsHeadgear)
                    Crown();
            },
            scale: 1.35f
        );
        Ribs(top: 208, gap: 9, 21, 23, 20);
        // Glows inside the rib cage and shows through the gap at the front of the robe.
        With(Flame, "chest").Ball(centre: new(0, 190, 12), radii: new(7, 9, 7), sides: 6, bands: 3);
        With(Bone).Rod(from: new(0, 205, -3), to: new(0, 232, 3), radius: 4.4f, sides: 5);
        Robes();
        BothSides(Sleeve);
        AttachTo("weapon", Staff);
        // The flame has its own joint instead of being part of Staff, so poses can stretch, swell
        // or shrink it without touching the staff. Its length runs along z, the axis that Flicker
        // scales.
        AttachTo("flame", () =>
        {
            With(Paint.Glowing(rgb: 0x7CF08A, glow: 0.6f)).Ball(Vector3.Zero, radii: new(10), sides: 6, bands: 4);
            With(Flame)
                .Spike(
                    root: new(0, 0, 2),
                    bend: new(0, -8, 22),
                    tip: new(0, 4, 40),
                    width: 11,
                    thickness: 11,
                    front: Vector3.UnitX,
                    sides: 6
                );
        });
    }

    /// <summary>
    /// Works in the local space of the head, which ModelBody enlarges by 1.35: the lower rim at 24
    /// ends up 32.4 above the head joint.
    /// </summary>
    private void Crown()
    {
        With(Gold, "head")
            .Loft(
                [
                    CrossSection(24, 0.5f, side: 15, front: 14.8f, back: 15),
                    CrossSection(29.5f, 0.5f, side: 15.6f, front: 15.2f, back: 15.6f),
                ],
                sides: 10,
                capLast: false
            );
        for (int point = -3; point <= 3; point++)
        {
            // Seven points, 48 degrees apart, from -144 to 144. Point 0 faces forwards, and a
            // wider gap of 72 degrees remains at the back.
            var outwards = Vector3.Transform(Vector3.UnitZ, Turns.Euler(0, point * 48));
            // The upward part of the direction shrinks from 21 at the front by 3.4 per point, to
            // 10.8 for the rearmost pair. The roots sit at radius 13.4, inside the band of about
            // 15, so no gap shows.
            WithFacets(() =>
                Thorn(
                    root: new Vector3(0, 28, 0.5f) + outwards * 13.4f,
                    direction: outwards * 4 + Vector3.UnitY * (21 - Math.Abs(point) * 3.4f),
                    radius: 4,
                    sides: 4
                )
            );
        }

        With(Flame).Ball(centre: new(0, 27.5f, 15.6f), radii: new(3, 4, 2), sides: 4, bands: 2);
    }

    private void Robes()
    {
        // The arc covers 296 degrees and leaves 58 to 122 open. Taking 90 degrees as the front, as
        // Skirt does, the gap reveals the ribs and the glow. The ends stay uncapped so that the
        // neck can pass through.
        AlongBones(["hips", "chest"], softness: 14, () =>
            With(Robe)
                .Loft(
                    rings:
                    [
                        CrossSection(146, 0, side: 21, front: 16, back: 17),
                        CrossSection(170, 0, side: 22, front: 17, back: 18),
                        CrossSection(196, 0, side: 29, front: 20, back: 20),
                        CrossSection(214, 0, side: 29, front: 16, back: 20),
                        CrossSection(221, 0, side: 14, front: 9, back: 13),
                    ],
                    sides: 10,
                    capFirst: false,
                    capLast: false,
                    arc: (From: 122, To: 418)
                )
        );
        // Starts at height 140, just below the top of the skirt at 142, and is wider there (23
        // against 21), so it hides the seam.
        With(Night, "hips")
            .Loft(
                [
                    CrossSection(140, 0, side: 23, front: 18, back: 19, paint: Gold),
                    CrossSection(146, 0, side: 22, front: 17, back: 18),
                    CrossSection(160, 0, side: 20, front: 15, back: 17),
                    CrossSection(182, 0, side: 15, front: 10, back: 12),
                ],
                sides: 10
            );
        // A square turned by 45 degrees into a diamond. It reaches from z = 16 to 20 while the
        // waist surface lies at 17, so it is partly sunk in.
        With(Gold)
            .Box(
                centre: new(0, 146, 18),
                size: new(13, 13, 4),
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: 45),
                bevel: 1.5f
            );
        AlongBones(["hips", "robe_1", "robe_2"], softness: 22, () =>
        {
            Skirt();
            // Needed only for the front panel below; Skirt paints each of its vertices itself.
            With(Lining);
            TornCloth(
                left: new(-9, 142, 18),
                right: new(9, 142, 18),
                fall: new(0, -96, 20),
                bulge: new(0, 0, 3),
                tatters: 1,
                spread: 1.5f
            );
        });
        With(Night * 1.25f);
        // The cloth falls from 216 to 46, about the height where the cape bones end (48). Change
        // the length together with those bones, or the hem will not swing properly.
        AlongBones(["cape_1", "cape_2", "cape_3"], softness: 26, () =>
            TornCloth(
                left: new(-32, 216, -13),
                right: new(32, 216, -13),
                fall: new(0, -170, -30),
                bulge: new(0, 0, -12),
                tatters: 4,
                spread: 1.8f
            )
        );

        // Only the collar comes after this. Anything added below is also left out for a lich
        // without headgear.
        if (OmitsHeadgear)
            return;

        // The collar has different colours on the inside and on the outside, so add a separate surface for each side.
        foreach (bool inside in (bool[])[false, true])
        {
            Body.Binding = Bones["chest"];
            // Nine columns of vertices, 26 degrees apart, centred on the back (column 4) and open
            // at the front. Negating the angle for the inside reverses the column order and so
            // turns the faces round. Heights depend only on the distance from column 4 and on
            // parity, so both surfaces keep the same outline.
            Body.Sheet(8, rows: 2, (column, row) =>
            {
                var (x, z) = MathF.SinCos(float.DegreesToRadians((column - 4) * (inside ? -26 : 26)));
                // The top row zigzags: even columns rise to 56 in the middle and 44 at the ends,
                // odd ones stay at 38.
                float height =
                    row < 2 ? row * 20
                    : column % 2 == 0 ? 56 - Math.Abs(column - 4) * 3
                    : 38;
                // The collar widens as it rises: at column 4 the inner radius grows from 19 to
                // 45.88. The outside lies 1 further out, which keeps the surfaces from coinciding.
                var point =
                    new Vector3(x, 0, -z * 0.85f) * (19 + height * 0.48f + (inside ? 0 : 1))
                    + Vector3.UnitY * (214 + height);
                return Body.VertexAt(
                    point,
                    paint: inside ? Lining * (0.6f + row * 0.25f)
                        : row == 2 ? Robe
                        : Night
                );
            });
        }
    }

    /// <summary>
    /// A closed ring of pleats. Column 16 meets column 0, which works because the number of columns
    /// is even: both have the same parity and therefore the same radius, hem and paint.
    /// </summary>
    private void Skirt() =>
        Body.Sheet(
            columns: 16,
            rows: 4,
            (column, row) =>
            {
                var (z, x) = MathF.SinCos(-column * MathF.Tau / 16);
                // Share of the full drop of 112. In the last row, even columns stop at 0.8 (height
                // 52.4), while odd ones hang as uneven tatters: column 1 reaches about 1.06, or
                // height 23.
                float down =
                    row < 4 ? row * 0.25f
                    : column % 2 == 0 ? 0.8f
                    : 1 + 0.07f * MathF.Sin(column * 2.1f);
                // The square root flares the cloth quickly below the waist and lets it fall more
                // steeply further down. Odd columns stand out by up to about 6 and form the folds.
                float radius = 21 + 21 * MathF.Sqrt(down) + column % 2 * down * 6;
                // The tips of the tatters glow. Elsewhere the cloth darkens downwards, but the
                // outer folds take only 40 % of that: in row 3 the mix is 0.3 on a fold and 0.75
                // between folds.
                var paint =
                    row == 4 && column % 2 == 1
                        ? Flame with
                        {
                            Glow = 0.3f,
                        }
                        : Paint.Mix(Robe, Night, down * (1 - column % 2 * 0.6f));
                return Body.VertexAt(
                    new Vector3(x * radius, 142 - down * 112, z * radius * 0.82f - down * 4),
                    paint: paint
                );
            },
            bothSides: true
        );

    private void Sleeve()
    {
        // The last section goes back from 1.76 to 1.6 and shrinks to an Ink disc, so the cuff
        // looks hollow. The sections at 1.62 and 1.64 nearly coincide to give the gold trim a
        // sharp edge.
        AlongBones(["arm_r", "forearm_r"], softness: 9, () =>
            With(Robe)
                .Tube(
                    [
                        RoundSection(ArmPoint(0), radius: 10),
                        RoundSection(ArmPoint(0.6f), radius: 9),
                        RoundSection(ArmPoint(1), radius: 9.5f),
                        new(ArmPoint(1.62f), Side: 13, Front: 11, Back: 21),
                        new(ArmPoint(1.64f), Side: 13.6f, Front: 11.6f, Back: 22) { Paint = Gold },
                        new(ArmPoint(1.76f), Side: 14, Front: 12, Back: 24) { Paint = Gold },
                        RoundSection(ArmPoint(1.6f), radius: 4, Ink),
                    ],
                    sides: 7
                )
        );
        // Starts at 1.4, behind the dark disc at 1.6, so the bare forearm seems to come out of the
        // sleeve.
        Shaft("forearm_r", from: ArmPoint(1.4f), to: ArmPoint(2), radius: 3);
        With(Bone, "hand_r")
            .Ball(centre: JointPosition("weapon") + Vector3.UnitY * 3, radii: new(4, 8, 7.5f), sides: 6, bands: 3);
        for (int finger = -1; finger <= 2; finger++)
        {
            // Finger 2 starts 5 higher than the others and serves as the thumb.
            var root = JointPosition("weapon") + new Vector3(1, finger == 2 ? 4 : -1, finger * 4 - 1);
            Body.Spike(
                root,
                bend: root + new Vector3(3, -13, finger * 4),
                tip: root + new Vector3(-11, -16, finger * 4),
                width: 2.4f,
                thickness: 2.4f,
                sides: 3
            );
        }

        // The shoulder piece is modelled around its own origin, then moved to the shoulder and
        // tilted. "lowest: 0" keeps only the upper half of the ball, as a dome inside the gold
        // rim.
        With(Gold, "arm_r")
            .AddPlaced(
                position: ArmPoint(0) + new Vector3(3, 2, 0),
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: -18),
                scale: 1,
                () =>
                {
                    Body.Loft(
                        [
                            CrossSection(-4, 0, side: 21, front: 18, back: 18),
                            CrossSection(0, 0, side: 20.5f, front: 17.5f, back: 17.5f),
                        ],
                        sides: 8
                    );
                    With(Night * 1.4f).Ball(Vector3.Zero, radii: new(19, 13, 16), sides: 8, bands: 2, lowest: 0);
                    With(Bone)
                        .Spike(
                            root: new(6, 7, 0),
                            bend: new(24, 10, 0),
                            tip: new(27, 34, 0),
                            width: 6,
                            thickness: 6,
                            sides: 5
                        );
                }
            );
    }

    /// <summary>
    /// The staff lies along z, through the hand at the origin; the poses set it upright by pitching
    /// the hand.
    /// </summary>
    private void Staff()
    {
        With(Night * 1.3f)
            .Tube(
                [
                    RoundSection(new(0, 0, -118), radius: 1),
                    RoundSection(new(0, 0, -90), radius: 3),
                    RoundSection(new(0, 0, 60), radius: 3.2f),
                    RoundSection(new(0, 0, 104), radius: 4),
                ],
                sides: 5,
                Vector3.UnitY
            );
        With(Gold).Ball(centre: new(0, 0, 104), radii: new(7, 7, 9), sides: 6, bands: 3);
        // One prong and its mirror image curve around the flame joint, which lies 132 along the
        // staff, between their roots at 106 and tips at 166.
        Body.AddMirrored(() =>
            With(Gold)
                .Spike(
                    root: new(2, 0, 106),
                    bend: new(38, 0, 124),
                    tip: new(12, 0, 166),
                    width: 5.4f,
                    thickness: 4,
                    front: Vector3.UnitY,
                    tipPaint: Bone,
                    steps: 5
                )
        );
    }
}
