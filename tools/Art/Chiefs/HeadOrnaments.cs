/*
 * Models horns, lamps, wheels and other ornaments that rise from or surround a boss's head, and
 * holds the two helpers for round shapes. As in the other part of the class, each ornament is a
 * callback given to AttachTo for the "head" bone. Symmetrical pieces are drawn for positive x
 * within AddMirrored, which supplies the other side. Wheels and rays take a hub and add ClockHand
 * offsets, which lie flat in the x-y plane, so the hub alone decides how far behind the head they
 * stand.
 */
using Orvane.Art.Monsters;
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Chiefs;

internal static partial class HeadOrnaments
{
    private static readonly Paint Bolt = Paint.Glowing(rgb: 0xF0C030, glow: 0.6f);

    /// <summary>
    /// The two sides differ, so nothing is mirrored: a whole horn stands at positive x and a stump
    /// at negative x.
    /// </summary>
    public static void BrokenHorn(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                boss.With(0x42182A)
                    .Spike(
                        root: new(14, 20, 4),
                        bend: new(34, 40, -34),
                        tip: new(34, 86, -44),
                        width: 11,
                        thickness: 11,
                        tipPaint: Ivory,
                        steps: 5,
                        sides: 6
                    );
                // The stump keeps the dark paint of the whole horn and ends at height 32.
                boss.Body.Tube(
                    [RoundSection(new(-14, 20, 4), radius: 11), RoundSection(new(-22, 32, -12), radius: 9.5f)],
                    sides: 6
                );
                boss.With(Ivory * 0.8f);
                // Two pale splinters of different length start near the end of the stump and make
                // it look broken off.
                boss.Thorn(new(-18, 34, -14), new(-3, 20, -8), radius: 5);
                boss.Thorn(new(-25, 32, -14), new(-6, 10, -6), radius: 5);
                // The band's centres lie on the line of the stump, and its radius of 12 exceeds
                // the stump's 11 to 9.5, so it encloses the stump. Move both together.
                boss.With(Gold)
                    .Tube(
                        [RoundSection(new(-17, 25, -2), radius: 12), RoundSection(new(-20, 29, -7), radius: 12)],
                        sides: 8
                    );
            },
            scale: 1.2f
        );

    public static void AnglerLamp(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                Paint stalk = 0x4C5020,
                    flame = Paint.Glowing(rgb: 0x90F020, glow: 0.9f);
                // The stalk rises, bends forward and ends at (0, 70, 70), where the lantern's roof
                // begins. All lantern parts repeat this axis of x = 0 and z = 70, so shift them
                // together.
                boss.With(stalk)
                    .Tube(
                        [
                            RoundSection(new(0, 20, 16), radius: 6),
                            RoundSection(new(0, 58, 10), radius: 4.5f),
                            RoundSection(new(0, 82, 32), radius: 3.5f),
                            RoundSection(new(0, 80, 62), radius: 2.5f),
                            RoundSection(new(0, 70, 70), radius: 2),
                        ],
                        sides: 5
                    );
                boss.With(Iron * 0.6f).Rod(from: new(0, 70, 70), to: new(0, 64, 70), radius: 6, endRadius: 13);
                boss.Body.Rod(new(0, 36, 70), new(0, 32, 70), radius: 12);
                // The flame reaches 14 up and down from height 50, which just fills the space
                // between the base at 36 and the roof at 64.
                boss.With(flame).Ball(centre: new(0, 50, 70), radii: new(9, 14, 9), sides: 6, bands: 4);
                boss.Body.AddMirrored(() =>
                {
                    // Bars stand 9 in front of and 9 behind the lantern's axis, and mirroring
                    // makes them four. At about 12.7 from the axis they still meet the roof's
                    // edge, whose radius is 13.
                    boss.With(Iron * 0.6f).Rod(from: new(9, 64, 79), to: new(9, 34, 79), radius: 1.6f, sides: 3);
                    boss.Body.Rod(from: new(9, 64, 61), to: new(9, 34, 61), radius: 1.6f, sides: 3);
                    boss.With(stalk)
                        .Spike(
                            root: new(12, -8, 66),
                            bend: new(34, -20, 70),
                            tip: new(38, -58, 56),
                            width: 4,
                            thickness: 4,
                            tipPaint: flame
                        );
                    // Takes the stalk's paint, which the spike before it has set.
                    boss.Body.Spike(
                        root: new(16, 18, 0),
                        bend: new(44, 26, -16),
                        tip: new(62, 8, -44),
                        width: 10,
                        thickness: 4
                    );
                });
            },
            scale: 1.2f
        );

    public static void Moon(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                // Twelve steps need thirteen rings, as both ends of the arc count.
                const int steps = 12;
                boss.With(Paint.Glowing(rgb: 0xC8D0FF, glow: 0.5f))
                    .Tube(
                        [
                            .. Enumerable
                                .Range(0, steps + 1)
                                .Select(step =>
                                {
                                    // The arc covers 240 degrees, from 150 through 270 at the
                                    // bottom to 390. The 120 degrees left open are at the top, so
                                    // the tips of the crescent point up. The cast prevents an
                                    // integer division, which would give 0 for all steps but the
                                    // last.
                                    var (y, x) = MathF.SinCos(
                                        float.DegreesToRadians(float.Lerp(150, 390, (float)step / steps))
                                    );
                                    // Thickness follows half a sine wave: 0 at the first tip,
                                    // about 0.71 at step 3, 1 at step 6 and practically 0 again at
                                    // step 12.
                                    float size = MathF.Sin(step * MathF.PI / steps);
                                    return new Ring(
                                        Centre: new(x * 34, 76 + y * 34, -16),
                                        Side: 4 * size,
                                        Front: 10 * size,
                                        Back: 10 * size
                                    );
                                }),
                        ],
                        sides: 4,
                        Vector3.UnitZ
                    );
            },
            scale: 1.2f
        );

    public static void LightningHorns(this Monster boss)
    {
        // The name is that of the monster without its element, so this choice holds for each
        // elemental variant of the drake as well.
        float scale = boss.Name == "drake" ? 2 : 1.35f;
        boss.AttachTo(
            "head",
            () =>
                boss.Body.AddMirrored(() =>
                    boss.WithFacets(() =>
                    {
                        // The points climb steadily, but x falls back from 19 to 12 and from 31 to
                        // 25, which gives the kinks of a lightning bolt. The radius of 0 closes it
                        // in a sharp point.
                        boss.With(Bolt)
                            .Tube(
                                [
                                    RoundSection(new(6, 11, 0), radius: 3),
                                    RoundSection(new(19, 30, -5), radius: 4.4f),
                                    RoundSection(new(12, 33, -8), radius: 4),
                                    RoundSection(new(31, 52, -14), radius: 3.4f),
                                    RoundSection(new(25, 55, -16), radius: 3),
                                    RoundSection(new(46, 78, -22), radius: 0),
                                ],
                                sides: 4
                            );
                        // The side branch starts inside the second long stroke and keeps the Bolt
                        // paint. Change the stroke and the root together, or the branch will
                        // float.
                        boss.Body.Spike(
                            root: new(20, 44, -10),
                            bend: new(28, 44, -8),
                            tip: new(40, 54, -6),
                            width: 2.6f,
                            thickness: 2.6f,
                            steps: 1
                        );
                    })
                ),
            scale
        );
    }

    public static void Petals(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                Paint rose = 0xE03C80,
                    pale = 0xFFD0E4;
                // A float, although it is a count, so that petal / petals keeps its fraction.
                const float petals = 14;
                for (int petal = 0; petal < petals; petal++)
                {
                    // Odd petals form the inner ring and even ones the outer, seven each. The
                    // count has to stay even for the rings to alternate all the way round.
                    var (isInner, share) = (petal % 2 == 1, petal / petals);
                    var (reach, back) = isInner ? (56, 20) : (78, 34);
                    boss.With(isInner ? rose : rose * 0.8f);
                    // Petals sweep back and then curl forward by 12 at the tip. An outer one goes
                    // from z = -8 through -34 to -22, an inner one from -8 through -20 to -8.
                    boss.Leaf(
                        root: ClockHand(share, length: 16) - Vector3.UnitZ * 8,
                        bend: ClockHand(share, reach * 0.7f) - Vector3.UnitZ * back,
                        tip: ClockHand(share, reach) - Vector3.UnitZ * (back - 12),
                        width: isInner ? 20 : 25,
                        thickness: 3,
                        front: Vector3.UnitZ,
                        tipPaint: pale
                    );
                }

                boss.Body.AddMirrored(() =>
                {
                    boss.With(0x5C8030)
                        .Spike(
                            root: new(9, 22, 24),
                            bend: new(16, 64, 34),
                            tip: new(44, 76, 52),
                            width: 3,
                            thickness: 3,
                            steps: 4
                        );
                    // The glowing ball is centred almost on the tip of the feeler at (44, 76, 52)
                    // and covers it.
                    boss.With(Paint.Glowing(rgb: 0xFFD040, glow: 0.5f))
                        .Ball(centre: new(43, 75, 51), radii: new(6), sides: 5, bands: 3);
                });
            },
            scale: 1.2f
        );

    public static void Sun(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                const int rays = 12;
                Vector3 hub = new(0, 14, -24);
                Paint fire = Paint.Glowing(rgb: 0xE86810, glow: 0.5f),
                    bright = Paint.Glowing(rgb: 0xFFD860, glow: 0.7f);
                boss.With(Gold).Hoop(hub, radius: 48, thickness: 5);
                boss.With(fire);
                // Even rays are long and odd ones short. All start at 50 from the hub, within the
                // thickness of the hoop, so no gap shows.
                for (int ray = 0; ray < rays; ray++)
                {
                    var (share, isLong) = ((float)ray / rays, ray % 2 == 0);
                    boss.Leaf(
                        root: hub + ClockHand(share, length: 50),
                        bend: hub + ClockHand(share + 0.03f, length: 76),
                        tip: hub + ClockHand(share, isLong ? 112 : 88),
                        width: isLong ? 12 : 9,
                        thickness: 4,
                        front: Vector3.UnitZ,
                        tipPaint: bright
                    );
                }
            },
            scale: 1.2f
        );

    public static void Tusks(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                // Each tusk first goes out and down to y = -62, then turns in and up to a tip at y
                // = 30 in front of the face.
                boss.Body.AddMirrored(() =>
                    boss.With(0xC8B890)
                        .Spike(
                            root: new(20, -4, 22),
                            bend: new(76, -62, 70),
                            tip: new(34, 30, 96),
                            width: 10,
                            thickness: 10,
                            tipPaint: Ivory,
                            steps: 6,
                            sides: 6
                        )
                );
                boss.With(Paint.Glowing(rgb: 0xA0E0FF, glow: 0.2f));
                for (int icicle = -2; icicle <= 2; icicle++)
                {
                    // Places five icicles at x = -18 to 18.
                    float x = icicle * 9;
                    boss.Body.Spike(
                        root: new(x, -12, 32),
                        bend: new(x, -24, 36),
                        tip: new(x * 0.9f, Math.Abs(icicle) * 12 - 58, 32),
                        width: 6,
                        thickness: 5,
                        steps: 2
                    );
                }
            },
            scale: 1.15f
        );

    public static void ShipsWheel(this Monster boss) =>
        boss.AttachTo(
            "head",
            () =>
            {
                Vector3 hub = new(0, 34, -26);
                boss.With(Wood).Hoop(hub, radius: 62, thickness: 6);
                // Eighths are exact in a float, so the loop ends after eight spokes. A step that
                // has to be rounded could add or lose one.
                for (float share = 0; share < 1; share += 0.125f)
                {
                    boss.With(Wood * 0.8f)
                        .Rod(
                            from: hub + ClockHand(share, length: 20),
                            to: hub + ClockHand(share, length: 78),
                            radius: 4,
                            sides: 4
                        );
                    // The handle starts at 76, inside the spoke that ends at 78, so the two
                    // overlap. It widens outwards to 6.5.
                    boss.With(Gold)
                        .Rod(
                            from: hub + ClockHand(share, length: 76),
                            to: hub + ClockHand(share, length: 94),
                            radius: 4.5f,
                            endRadius: 6.5f,
                            sides: 5
                        );
                }
            },
            scale: 1.15f
        );

    /// <summary>
    /// Draws in the paint that is in force, so callers choose it first through With. The 17 rings
    /// make 16 segments: the last ring returns to the place of the first and closes the circle,
    /// which is why neither end needs a cap.
    /// </summary>
    public static void Hoop(this Shape shape, Vector3 hub, float radius, float thickness) =>
        shape.Tube(
            rings:
            [
                .. Enumerable.Range(0, 17).Select(step => new Ring(hub + ClockHand(step / 16f, radius), thickness)),
            ],
            sides: 4,
            front: Vector3.UnitZ,
            capFirst: false,
            capLast: false
        );

    /// <summary>
    /// Returns the tip of a clock hand that starts at the origin. A share of 0 points to 12 o'clock, and 0.25 to 3
    /// o'clock.
    /// </summary>
    private static Vector3 ClockHand(float share, float length)
    {
        // Sine goes to x and cosine to y, the reverse of the usual order, so the angle starts at
        // the top and runs clockwise. For a share of 0.25 and a length of 58 the result is about
        // (58, 0, 0).
        var (x, y) = MathF.SinCos(share * MathF.Tau);
        return new Vector3(x, y, 0) * length;
    }
}
