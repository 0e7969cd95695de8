/*
 * Models the ornaments that cover or crown a boss's head, from an eggshell to a mitre with a
 * clock. Each one hands AttachTo the "head" bone, a callback that draws the shapes and a scale for
 * the whole ornament. Inside the callback x runs sideways, y up and z to the front. With sets the
 * paint, which stays in force for the boss.Body calls that follow, so moving a call can change its
 * colour. Toadstool leaves its drawing to Mushroom, and MitreAndClock uses Hoop and ClockHand from
 * the other part of the class.
 */
using Orvane.Art.Monsters;
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Chiefs;

internal static partial class HeadOrnaments
{
    public static void Eggshell(this Monster boss) =>
        boss.AttachTo(
            "head",
            () => boss.Body.AddPlaced(position: new(0, 12, -4), turn: Turns.Euler(-24), scale: 1, () =>
                {
                    // Must be even: the broken edge alternates between even and odd columns, and
                    // an odd count would put two even ones side by side at the seam.
                    const int columns = 14;
                    Paint shell = 0xF2E6CC,
                        spot = 0xC8602C;
                    boss.With(shell)
                        .Sheet(
                            columns,
                            rows: 4,
                            (column, row) =>
                            {
                                // Maps the closing column 14 to column 0, so that both edges of
                                // the sheet share position and paint.
                                column %= columns;
                                // Angle in degrees from the top of the egg. Rows 0 to 3 lie at 0,
                                // 25, 50 and 75. The last row is jagged: even columns hang down to
                                // 106, while odd ones stop at 84, 79 or 74, for example 79 for
                                // column 1 and 84 for column 3.
                                float down =
                                    row < 4 ? row * 25
                                    : column % 2 == 0 ? 106
                                    : 84 - column % 3 * 5;
                                // The sine gives the distance from the axis and the cosine the
                                // height. At 0 degrees the whole row meets in one point at y = 48;
                                // at 106 degrees the edge reaches about y = -8.
                                var (reach, height) = MathF.SinCos(float.DegreesToRadians(down));
                                var (z, x) = MathF.SinCos(column * -MathF.Tau / columns);
                                // Picks two opposite columns in each row, shifted from row to row:
                                // 0 and 7 in row 0, then 5 and 12 in row 1.
                                var paint = (column * 5 + row * 3) % 7 == 0 ? spot : shell;
                                return boss.Body.VertexAt(
                                    new(x * reach * 38, 4 + height * 44, z * reach * 38),
                                    paint: paint
                                );
                            },
                            bothSides: true
                        );
                }),
            scale: 1.2f
        );

    /// <summary>
    /// The outer placement moves and tilts the mushroom as a whole, which is why its foot stays at
    /// zero.
    /// </summary>
    public static void Toadstool(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
                boss.Body.AddPlaced(
                    position: new(0, 40, -4),
                    turn: Turns.Euler(pitch: -10, yaw: 0, roll: 6),
                    scale: 1,
                    () => boss.Mushroom(Vector3.Zero, capRadius: 46)
                ),
            scale: 1.3f
        );

    /// <summary>
    /// Draws in units of the cap radius, and the placement scales them up. With a radius of 46, the
    /// stem's 0.3 becomes 13.8. Change proportions here and sizes at the caller.
    /// </summary>
    public static void Mushroom(this Monster boss, Vector3 foot, float capRadius)
    {
        Paint cap = 0xA82C48,
            gill = 0xE8D4A8;
        boss.Body.AddPlaced(foot, turn: Quaternion.Identity, scale: capRadius, () =>
        {
            boss.With(gill).Rod(Vector3.Zero, to: new(0, 0.3f, 0), radius: 0.3f, endRadius: 0.24f);
            // A flat cone forms the underside. Its radius of 1 stays within the cap's 1.06, so the
            // cap overhangs it.
            boss.With(gill * 0.8f)
                .Rod(from: new(0, 0.18f, 0), to: new(0, 0.3f, 0), radius: 1, endRadius: 0.2f, sides: 9);
            boss.With(cap)
                .Ball(centre: new(0, 0.2f, 0), radii: new(1.06f, 0.72f, 1.06f), sides: 9, bands: 3, lowest: 0);
            boss.With(gill * 1.1f);
            // A cap radius above 40 gets seven spots, any other three. Toadstool passes 46 and
            // gets four outer spots and three inner ones.
            for (int spot = 0; spot < (capRadius > 40 ? 7 : 3); spot++)
            {
                // Steps of 2.4 radians, about 137 degrees, spread the spots around the cap without
                // lining them up.
                var (z, x) = MathF.SinCos(spot * 2.4f + 0.6f);
                // Both pairs lie close to the cap's surface, so they must be adapted if the cap's
                // centre or radii change.
                var (reach, height) = spot % 2 == 0 ? (0.86f, 0.62f) : (0.5f, 0.85f);
                boss.Body.Ball(
                    centre: new(x * reach, height, z * reach),
                    radii: new(0.16f, 0.12f, 0.16f),
                    sides: 6,
                    bands: 3
                );
            }
        });
    }

    public static void Hood(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                Paint cloth = 0x4A2C84;
                // A dark ball fills the hood in place of a face. The glowing eyes sit just under
                // its surface, about z = 19 at that spot, and reach out to 19.8.
                boss.With(Ink).Ball(centre: new(0, 11, 0), radii: new(19, 26, 20.5f), sides: 10, bands: 5);
                boss.Body.AddMirrored(() =>
                    boss.With(Paint.Glowing(0xE060FF))
                        .Ball(
                            centre: new(6.5f, 15, 18),
                            radii: new(3.6f, 2.4f, 1.8f),
                            sides: 5,
                            bands: 3,
                            turn: Turns.Euler(pitch: 0, yaw: 0, roll: 18)
                        )
                );
                // Draws the same open cloth twice, as an outer and a much darker inner side,
                // because one can look into the hood.
                foreach (bool inside in (bool[])[false, true])
                {
                    boss.With(inside ? cloth * 0.35f : cloth)
                        .Loft(
                            rings:
                            [
                                CrossSection(-20, -2, side: 31, front: 26, back: 24),
                                CrossSection(-6, -1, side: 25, front: 24, back: 23),
                                CrossSection(14, 0, side: 24, front: 24, back: 23),
                                CrossSection(32, -3, side: 20, front: 23, back: 22),
                                CrossSection(44, -8, side: 12, front: 20, back: 16),
                            ],
                            sides: 10,
                            capFirst: false,
                            capLast: false,
                            arc: (From: 126, To: 414),
                            inside
                        );
                }

                // The closed peak starts at height 30, below the cloth's upper edge at 44, so the
                // overlap hides the open end. Its rings move back to z = -32, which lets the tip
                // droop behind the head.
                boss.With(cloth)
                    .Loft(
                        [
                            CrossSection(30, -2, side: 20.5f, front: 24, back: 23),
                            CrossSection(42, -6, side: 15, front: 20, back: 19),
                            CrossSection(54, -16, side: 8, front: 12, back: 12),
                            CrossSection(62, -32, side: 0.5f, front: 0.5f, back: 0.5f),
                        ],
                        sides: 10
                    );
            },
            scale: 1.35f
        );

    public static void Mask(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                boss.With(new Paint(Paint.Rgb(0xE8E4F0), Gloss: 0.6f))
                    .Loft(
                        [
                            CrossSection(-8, 4, side: 5, front: 9, back: 8),
                            CrossSection(0, 2, side: 12, front: 14, back: 14),
                            CrossSection(12, 1, side: 16, front: 17, back: 15),
                            CrossSection(26, 1, side: 16, front: 16, back: 15),
                        ],
                        sides: 12
                    );
                // A jagged line down the front of the mask. Its centres lie just inside the
                // surface: at height 12 the mask reaches z = 18, and the line, at 17.5 with a
                // radius of 1.1, stands out to 18.6. Move both together.
                boss.With(Ink)
                    .Tube(
                        [
                            RoundSection(new(3, 25, 16.5f), radius: 0.9f),
                            RoundSection(new(0, 17, 17.5f), radius: 1.2f),
                            RoundSection(new(4, 12, 17.5f), radius: 1.1f),
                            RoundSection(new(1, 1, 15.5f), radius: 0.5f),
                        ],
                        sides: 4
                    );
            },
            scale: 1.35f
        );

    public static void Visor(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                var iron = Iron * 0.55f;
                boss.With(iron).Ball(centre: new(0, 36, 0), radii: new(29, 24, 28), sides: 10, bands: 3, lowest: 0);
                boss.Body.Tube(
                    [RoundSection(new(0, 32, 0), radius: 31), RoundSection(new(0, 40, 0), radius: 31)],
                    sides: 10
                );
                // The root at 56 is sunk into the dome, whose top is at 60, so that no gap shows.
                boss.Body.Spike(
                    root: new(0, 56, 0),
                    bend: new(0, 70, 0),
                    tip: new(0, 88, 0),
                    width: 7,
                    thickness: 7,
                    tipPaint: Steel,
                    steps: 2,
                    sides: 5
                );
                boss.With(Steel * 0.7f);
                // Five bars follow the curve of the helmet: the squared term sets their upper ends
                // at z = 31 in the middle, 29 beside it and 23 at the sides.
                for (int bar = -2; bar <= 2; bar++)
                {
                    boss.Body.Rod(
                        from: new(bar * 9.5f, 36, 31 - bar * bar * 2),
                        to: new(bar * 9.5f, 2, 33 - bar * bar * 2),
                        radius: 1.9f,
                        sides: 4
                    );
                }
                // This rail passes the lower ends of the bars and is thicker than they are, so it
                // joins them. Its points have to follow any change to the bars' curve.
                boss.Body.Tube(
                    [
                        .. ((Vector3[])[new(-26, 4, 16), new(-12, 3, 32), new(12, 3, 32), new(26, 4, 16)]).Select(
                            point => RoundSection(point, radius: 2.4f)
                        ),
                    ],
                    sides: 4
                );
            },
            scale: 1.3f
        );

    public static void MitreAndClock(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                Vector3 hub = new(0, 24, -20);
                Paint linen = 0xE8ECF8;
                // The rings at 29 and 30 have the same size and differ only in paint, which ends
                // the gold band sharply. Rings without a paint take the linen.
                boss.With(linen)
                    .Loft(
                        [
                            CrossSection(24, 0, side: 15.5f, front: 15.5f, back: 15.5f, paint: Gold),
                            CrossSection(29, 0, side: 16, front: 16, back: 16, paint: Gold),
                            CrossSection(30, 0, side: 16, front: 16, back: 16),
                            CrossSection(48, 0, side: 20, front: 12, back: 12),
                            CrossSection(64, 0, side: 13, front: 6, back: 6),
                            CrossSection(78, 0, side: 0.5f, front: 0.5f, back: 0.5f, paint: Gold),
                        ],
                        sides: 10
                    );
                boss.With(Gold).Ball(centre: new(0, 46, 12.5f), radii: new(8, 8, 2.5f), sides: 8, bands: 2);
                // The step of 0.125 is exact in a float, so this makes eight rays. Each starts at
                // the medallion's rim, 8 from its centre, and points 6 further out.
                for (float share = 0; share < 1; share += 0.125f)
                {
                    boss.Thorn(
                        new Vector3(0, 46, 12) + ClockHand(share, length: 8),
                        ClockHand(share, length: 6),
                        radius: 2
                    );
                }
                boss.Body.Hoop(hub, radius: 58, thickness: 3.2f);
                for (int hour = 0; hour < 12; hour++)
                {
                    // Dividing by 12f keeps the fraction. Hours 0, 3, 6 and 9 get longer and
                    // thicker marks, and all start on the centre line of the hoop.
                    var (share, isQuarter) = (hour / 12f, hour % 3 == 0);
                    boss.Body.Rod(
                        from: hub + ClockHand(share, length: 58),
                        to: hub + ClockHand(share, isQuarter ? 78 : 68),
                        radius: isQuarter ? 3.4f : 2.2f,
                        endRadius: 0.8f,
                        sides: 4
                    );
                }
            },
            scale: 1.35f
        );
}
