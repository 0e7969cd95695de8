/*
 * Builds the head ornaments of chief monsters from simple solids such as tubes, spikes, balls and
 * lofts. An ornament method opens the monster's head with On, hands over a callback that draws in
 * head coordinates, and passes a size as the last argument. Inside the callback, Use chooses a
 * paint that stays in force for later calls on Body, Thorn and Leaf, so the order of the
 * statements decides the colours. Mushroom does not open the head itself and draws wherever its
 * caller is drawing. Hand and Hoop lay out what is round and faces forwards, such as petals, rays,
 * spokes and clock marks.
 */
using Orvane.Art.Monsters;
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Chiefs;

/// <summary>What a chief has on his head, or instead of it.</summary>
internal static class Headgear
{
    private static readonly Paint Bolt = Paint.Glowing(0xF0C030, 0.6f);

    /// <summary>Somebody once took the other one. Nobody has seen him since.</summary>
    public static void BrokenHorn(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                on.Use(0x42182A)
                    .Spike(
                        new(14, 20, 4),
                        new(34, 40, -34),
                        new(34, 86, -44),
                        11,
                        11,
                        tipPaint: Ivory,
                        steps: 5,
                        sides: 6
                    );
                // The stump starts where the whole horn's root would be if mirrored, at x -14, and
                // breaks off early. Body goes on with the dark paint that Use chose above.
                on.Body.Tube([Round(new(-14, 20, 4), 11), Round(new(-22, 32, -12), 9.5f)], 6);
                on.Use(Ivory * 0.8f);
                // The second argument is a way from the root and not a point, so the splinters
                // start around the broken end and lean on from there.
                on.Thorn(new(-18, 34, -14), new(-3, 20, -8), 5);
                on.Thorn(new(-25, 32, -14), new(-6, 10, -6), 5);
                // The band's radius of 12 clears the stump's 11 to 9.5, and its two centres lie
                // nearly on the stump's axis. If the stump moves, the band must follow.
                on.Use(Gold).Tube([Round(new(-17, 25, -2), 12), Round(new(-20, 29, -7), 12)], 8);
            },
            1.2f
        );

    /// <summary>He has worn it since he hatched.</summary>
    public static void Eggshell(this Monster on) =>
        on.On("head", () => on.Body.Placed(new(0, 12, -4), Turns.Euler(-24), 1, () =>
                {
                    const int columns = 14;
                    Paint shell = 0xF2E6CC,
                        spot = 0xC8602C;
                    on.Use(shell)
                        .Sheet(
                            columns,
                            4,
                            (column, row) =>
                            {
                                // Column 14 becomes 0 and so gets the same place, edge and paint
                                // as the first column, which closes the shell without a seam.
                                column %= columns;
                                // Degrees from the crown. Rows 0 to 3 lie at 0, 25, 50 and 75. Row
                                // 4 is the broken edge: even columns hang down to 106, odd ones
                                // stop at 84, 79 or 74. Column 5, for example, gives 84 - 2 * 5 =
                                // 74.
                                float down =
                                    row < 4 ? row * 25
                                    : column % 2 == 0 ? 106
                                    : 84 - column % 3 * 5;
                                // At 0 degrees reach is 0, so the whole first row meets in one
                                // point at height 48. Past 90 degrees the cosine is negative, and
                                // 106 degrees gives a height of about -8.
                                var (reach, height) = MathF.SinCos(float.DegreesToRadians(down));
                                var (z, x) = MathF.SinCos(column * -MathF.Tau / columns);
                                // One column in seven gets a spot, and the rows are shifted
                                // against each other: columns 0 and 7 in row 0, columns 5 and 12
                                // in row 1.
                                var paint = (column * 5 + row * 3) % 7 == 0 ? spot : shell;
                                return on.Body.At(new(x * reach * 38, 4 + height * 44, z * reach * 38), paint: paint);
                            },
                            bothSides: true
                        );
                }), 1.2f);

    /// <summary>A miner's lamp that burns green, on a stalk before his eyes.</summary>
    public static void Lure(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                Paint stalk = 0x4C5020,
                    flame = Paint.Glowing(0x90F020, 0.9f);
                // The stalk rises, bends forwards and thins from 6 to 2. The lamp hangs from its
                // last point, and the lamp's parts are centred on the same x 0 and z 70, so they
                // have to move together.
                on.Use(stalk)
                    .Tube(
                        [
                            Round(new(0, 20, 16), 6),
                            Round(new(0, 58, 10), 4.5f),
                            Round(new(0, 82, 32), 3.5f),
                            Round(new(0, 80, 62), 2.5f),
                            Round(new(0, 70, 70), 2),
                        ],
                        5
                    );
                on.Use(Iron * 0.6f).Rod(new(0, 70, 70), new(0, 64, 70), 6, 13);
                on.Body.Rod(new(0, 36, 70), new(0, 32, 70), 12);
                // The flame reaches 14 up and down from y 50, so it just fills the space from the
                // base at 36 to the lid at 64.
                on.Use(flame).Ball(new(0, 50, 70), new(9, 14, 9), 6, 4);
                on.Body.Mirrored(() =>
                {
                    // Two bars, each mirrored, make the four corners of the cage, 9 to either side
                    // of the lamp's axis. The iron is chosen again because the flame's paint is
                    // still in force.
                    on.Use(Iron * 0.6f).Rod(new(9, 64, 79), new(9, 34, 79), 1.6f, sides: 3);
                    on.Body.Rod(new(9, 64, 61), new(9, 34, 61), 1.6f, sides: 3);
                    on.Use(stalk).Spike(new(12, -8, 66), new(34, -20, 70), new(38, -58, 56), 4, 4, tipPaint: flame);
                    on.Body.Spike(new(16, 18, 0), new(44, 26, -16), new(62, 8, -44), 10, 4);
                });
            },
            1.2f
        );

    /// <summary>The sickle that has been missing from the sky.</summary>
    public static void Moon(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                const int steps = 12;
                on.Use(Paint.Glowing(0xC8D0FF, 0.5f))
                    .Tube(
                        [
                            .. Enumerable
                                .Range(0, steps + 1)
                                .Select(step =>
                                {
                                    // The arc runs from 150 to 390 degrees, 20 a step, through 270
                                    // at the bottom, so the sickle opens upwards with a gap of 120
                                    // degrees. The cast keeps step / steps from being cut to a
                                    // whole number.
                                    var (y, x) = MathF.SinCos(
                                        float.DegreesToRadians(float.Lerp(150, 390, (float)step / steps))
                                    );
                                    // This is about 0 at both horns and 1 at step 6, so the sickle
                                    // is thickest at its lowest point, (0, 42, -16).
                                    float size = MathF.Sin(step * MathF.PI / steps);
                                    return new Ring(new(x * 34, 76 + y * 34, -16), 4 * size, 10 * size, 10 * size);
                                }),
                        ],
                        4,
                        Vector3.UnitZ
                    );
            },
            1.2f
        );

    /// <summary>A bolt that struck him and stayed, on either side.</summary>
    public static void Lightning(this Monster on)
    {
        // A drake's skull is twice as wide as a dead man's.
        float size = on.Name == "drake" ? 2 : 1.35f;
        on.On(
            "head",
            () =>
                on.Body.Mirrored(() =>
                    on.Faceted(() =>
                    {
                        // Height rises from point to point while x goes out and back (6, 19, 12,
                        // 31, 25, 46), which makes the zigzag. The last radius of 0 ends it in a
                        // point.
                        on.Use(Bolt)
                            .Tube(
                                [
                                    Round(new(6, 11, 0), 3),
                                    Round(new(19, 30, -5), 4.4f),
                                    Round(new(12, 33, -8), 4),
                                    Round(new(31, 52, -14), 3.4f),
                                    Round(new(25, 55, -16), 3),
                                    Round(new(46, 78, -22), 0),
                                ],
                                4
                            );
                        on.Body.Spike(new(20, 44, -10), new(28, 44, -8), new(40, 54, -6), 2.6f, 2.6f, steps: 1);
                    })
                ),
            size
        );
    }

    /// <summary>Her head is the heart of a flower.</summary>
    public static void Petals(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                Paint rose = 0xE03C80,
                    pale = 0xFFD0E4;
                // This has to stay a float, or petal / petals would be a whole-number division and
                // put all petals at share 0.
                const float petals = 14;
                for (int petal = 0; petal < petals; petal++)
                {
                    var (isInner, share) = (petal % 2 == 1, petal / petals);
                    // Odd petals form the inner ring and even ones the outer. The count has to be
                    // even, or two outer petals would meet where the round closes.
                    var (reach, back) = isInner ? (56, 20) : (78, 34);
                    on.Use(isInner ? rose : rose * 0.8f);
                    // A petal bows back in the middle and its tip comes 12 forwards again. Its z
                    // runs -8, -34, -22 in the outer ring and -8, -20, -8 in the inner one.
                    on.Leaf(
                        Hand(share, 16) - Vector3.UnitZ * 8,
                        Hand(share, reach * 0.7f) - Vector3.UnitZ * back,
                        Hand(share, reach) - Vector3.UnitZ * (back - 12),
                        isInner ? 20 : 25,
                        3,
                        Vector3.UnitZ,
                        pale
                    );
                }

                on.Body.Mirrored(() =>
                {
                    on.Use(0x5C8030).Spike(new(9, 22, 24), new(16, 64, 34), new(44, 76, 52), 3, 3, steps: 4);
                    on.Use(Paint.Glowing(0xFFD040, 0.5f)).Ball(new(43, 75, 51), new(6), 5, 3);
                });
            },
            1.2f
        );

    /// <summary>It was he who lit it.</summary>
    public static void Sun(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                const int rays = 12;
                Vector3 hub = new(0, 14, -24);
                Paint fire = Paint.Glowing(0xE86810, 0.5f),
                    bright = Paint.Glowing(0xFFD860, 0.7f);
                // With a radius of 48 and a thickness of 5, the hoop covers the roots of the rays,
                // which start at 50.
                on.Use(Gold).Hoop(hub, 48, 5);
                on.Use(fire);
                for (int ray = 0; ray < rays; ray++)
                {
                    var (share, isLong) = ((float)ray / rays, ray % 2 == 0);
                    // Root and tip share one direction, but the middle is turned on by 0.03 of a
                    // round, about 11 degrees, which bends the rays the same way, like flames.
                    on.Leaf(
                        hub + Hand(share, 50),
                        hub + Hand(share + 0.03f, 76),
                        hub + Hand(share, isLong ? 112 : 88),
                        isLong ? 12 : 9,
                        4,
                        Vector3.UnitZ,
                        bright
                    );
                }
            },
            1.2f
        );

    /// <summary>It grew on what he drank.</summary>
    public static void Toadstool(this Monster on) =>
        on.On(
            "head",
            () => on.Body.Placed(new(0, 40, -4), Turns.Euler(-10, 0, 6), 1, () => on.Mushroom(Vector3.Zero, 46)),
            1.3f
        );

    /// <summary>
    /// The numbers inside are shares of size, because the frame is scaled by it, while foot is
    /// measured in the caller's frame.
    /// </summary>
    public static void Mushroom(this Monster on, Vector3 foot, float size)
    {
        Paint cap = 0xA82C48,
            gill = 0xE8D4A8;
        on.Body.Placed(foot, Quaternion.Identity, size, () =>
        {
            on.Use(gill).Rod(Vector3.Zero, new(0, 0.3f, 0), 0.3f, 0.24f);
            on.Use(gill * 0.8f).Rod(new(0, 0.18f, 0), new(0, 0.3f, 0), 1, 0.2f, 9);
            on.Use(cap).Ball(new(0, 0.2f, 0), new(1.06f, 0.72f, 1.06f), 9, 3, lowest: 0);
            on.Use(gill * 1.1f);
            // The limit itself counts as small: Toadstool's 46 gets seven spots, a size of exactly
            // 40 gets three.
            for (int spot = 0; spot < (size > 40 ? 7 : 3); spot++)
            {
                // 2.4 radians is about 137.5 degrees, the golden angle, which spreads three spots
                // as well as seven without lining them up.
                var (z, x) = MathF.SinCos(spot * 2.4f + 0.6f);
                // Both pairs lie close to the cap's surface. At reach 0.86 the cap is 0.2 + 0.72 *
                // sqrt(1 - (0.86 / 1.06)^2) high, about 0.62. New radii for the cap need new
                // pairs, or the spots will float or sink in.
                var (reach, height) = spot % 2 == 0 ? (0.86f, 0.62f) : (0.5f, 0.85f);
                on.Body.Ball(new(x * reach, height, z * reach), new(0.16f, 0.12f, 0.16f), 6, 3);
            }
        });
    }

    /// <summary>Mammoth's teeth, and a beard that has never thawed.</summary>
    public static void Tusks(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                on.Body.Mirrored(() =>
                    on.Use(0xC8B890)
                        .Spike(
                            new(20, -4, 22),
                            new(76, -62, 70),
                            new(34, 30, 96),
                            10,
                            10,
                            tipPaint: Ivory,
                            steps: 6,
                            sides: 6
                        )
                );
                on.Use(Paint.Glowing(0xA0E0FF, 0.2f));
                for (int icicle = -2; icicle <= 2; icicle++)
                {
                    float x = icicle * 9;
                    // The middle icicle is the longest: the tips lie at y -58, then -46, then -34
                    // to either side. A third pair would end at -22, above its own bend at -24.
                    on.Body.Spike(
                        new(x, -12, 32),
                        new(x, -24, 36),
                        new(x * 0.9f, Math.Abs(icicle) * 12 - 58, 32),
                        6,
                        5,
                        steps: 2
                    );
                }
            },
            1.15f
        );

    /// <summary>Nobody is in there.</summary>
    public static void Hood(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                Paint cloth = 0x4A2C84;
                // A dark ball stands in for the face. The eyes reach less than a unit out of its
                // front, so a slightly bigger ball would swallow them.
                on.Use(Ink).Ball(new(0, 11, 0), new(19, 26, 20.5f), 10, 5);
                on.Body.Mirrored(() =>
                    on.Use(Paint.Glowing(0xE060FF))
                        .Ball(new(6.5f, 15, 18), new(3.6f, 2.4f, 1.8f), 5, 3, Turns.Euler(0, 0, 18))
                );
                foreach (bool inside in (bool[])[false, true])
                {
                    // The span from 126 to 414 degrees covers 288 and leaves 72 open for the face.
                    // The lining can be seen through that opening, so the same cuts are drawn a
                    // second time with inside set and the cloth darkened.
                    on.Use(inside ? cloth * 0.35f : cloth)
                        .Loft(
                            [
                                Cut(-20, -2, 31, 26, 24),
                                Cut(-6, -1, 25, 24, 23),
                                Cut(14, 0, 24, 24, 23),
                                Cut(32, -3, 20, 23, 22),
                                Cut(44, -8, 12, 20, 16),
                            ],
                            10,
                            false,
                            false,
                            (126, 414),
                            inside
                        );
                }

                // The peak starts at height 30, below the open part's top at 44, so the two
                // overlap. Its cuts move back from z -2 to -32, which lets the point hang behind
                // the head.
                on.Use(cloth)
                    .Loft(
                        [
                            Cut(30, -2, 20.5f, 24, 23),
                            Cut(42, -6, 15, 20, 19),
                            Cut(54, -16, 8, 12, 12),
                            Cut(62, -32, 0.5f, 0.5f, 0.5f),
                        ],
                        10
                    );
            },
            1.35f
        );

    /// <summary>Not a face.</summary>
    public static void Mask(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                on.Use(new Paint(Paint.Rgb(0xE8E4F0), Gloss: 0.6f))
                    .Loft(
                        [Cut(-8, 4, 5, 9, 8), Cut(0, 2, 12, 14, 14), Cut(12, 1, 16, 17, 15), Cut(26, 1, 16, 16, 15)],
                        12
                    );
                // This thin crooked line is the only mark on the mask. Its z follows the mask's
                // front, so other cuts above need other depths here.
                on.Use(Ink)
                    .Tube(
                        [
                            Round(new(3, 25, 16.5f), 0.9f),
                            Round(new(0, 17, 17.5f), 1.2f),
                            Round(new(4, 12, 17.5f), 1.1f),
                            Round(new(1, 1, 15.5f), 0.5f),
                        ],
                        4
                    );
            },
            1.35f
        );

    /// <summary>The wheel of a ship that went down with her city.</summary>
    public static void Wheel(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                Vector3 hub = new(0, 34, -26);
                on.Use(Wood).Hoop(hub, 62, 6);
                // 0.125 is exact in binary, so share is exactly 1 after eight spokes and the loop
                // ends. With a step such as 0.1, rounding could add a spoke.
                for (float share = 0; share < 1; share += 0.125f)
                {
                    on.Use(Wood * 0.8f).Rod(hub + Hand(share, 20), hub + Hand(share, 78), 4, sides: 4);
                    on.Use(Gold).Rod(hub + Hand(share, 76), hub + Hand(share, 94), 4.5f, 6.5f, 5);
                }
            },
            1.15f
        );

    /// <summary>An iron cap with the bars of a cell.</summary>
    public static void Visor(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                var iron = Iron * 0.55f;
                on.Use(iron).Ball(new(0, 36, 0), new(29, 24, 28), 10, 3, lowest: 0);
                on.Body.Tube([Round(new(0, 32, 0), 31), Round(new(0, 40, 0), 31)], 10);
                on.Body.Spike(new(0, 56, 0), new(0, 70, 0), new(0, 88, 0), 7, 7, tipPaint: Steel, steps: 2, sides: 5);
                on.Use(Steel * 0.7f);
                for (int bar = -2; bar <= 2; bar++)
                {
                    // The upper ends follow the brim of radius 31: at x 0, 9.5 and 19 their z is
                    // 31, 29 and 23, which stays within about 1.2 of it. The lower ends stand 2
                    // further forwards.
                    on.Body.Rod(
                        new(bar * 9.5f, 36, 31 - bar * bar * 2),
                        new(bar * 9.5f, 2, 33 - bar * bar * 2),
                        1.9f,
                        sides: 4
                    );
                }
                // The rail bends back at x 12 to stay with the bars: at x 19 it is at z 24, next
                // to the outer bar's 25.
                on.Body.Tube(
                    [
                        .. ((Vector3[])[new(-26, 4, 16), new(-12, 3, 32), new(12, 3, 32), new(26, 4, 16)]).Select(
                            point => Round(point, 2.4f)
                        ),
                    ],
                    4
                );
            },
            1.3f
        );

    /// <summary>High, white and gold, with the clock that he stopped behind it.</summary>
    public static void Mitre(this Monster on) =>
        on.On(
            "head",
            () =>
            {
                Vector3 hub = new(0, 24, -20);
                Paint linen = 0xE8ECF8;
                // The gold cut at 29 and the linen cut at 30 have the same outline, so the colour
                // changes within one unit instead of fading up the whole hat.
                on.Use(linen)
                    .Loft(
                        [
                            Cut(24, 0, 15.5f, 15.5f, 15.5f, Gold),
                            Cut(29, 0, 16, 16, 16, Gold),
                            Cut(30, 0, 16, 16, 16),
                            Cut(48, 0, 20, 12, 12),
                            Cut(64, 0, 13, 6, 6),
                            Cut(78, 0, 0.5f, 0.5f, 0.5f, Gold),
                        ],
                        10
                    );
                on.Use(Gold).Ball(new(0, 46, 12.5f), new(8, 8, 2.5f), 8, 2);
                // The thorns start on the clasp's edge, and Hand also gives their direction, so
                // they point outwards. Gold stays in force for the clock below.
                for (float share = 0; share < 1; share += 0.125f)
                    on.Thorn(new Vector3(0, 46, 12) + Hand(share, 8), Hand(share, 6), 2);
                on.Body.Hoop(hub, 58, 3.2f);
                for (int hour = 0; hour < 12; hour++)
                {
                    // 12f avoids a whole-number division that would give 0 for all hours. Hours 0,
                    // 3, 6 and 9 get the longer, thicker marks.
                    var (share, isQuarter) = (hour / 12f, hour % 3 == 0);
                    on.Body.Rod(
                        hub + Hand(share, 58),
                        hub + Hand(share, isQuarter ? 78 : 68),
                        isQuarter ? 3.4f : 2.2f,
                        0.8f,
                        4
                    );
                }
            },
            1.35f
        );

    /// <summary>A ring that faces the front.</summary>
    public static void Hoop(this Shape shape, Vector3 hub, float radius, float thickness) =>
        shape.Tube(
            [.. Enumerable.Range(0, 17).Select(step => new Ring(hub + Hand(step / 16f, radius), thickness))],
            4,
            Vector3.UnitZ,
            false,
            false
        );

    /// <summary>Where a clock's hand of that length points after a share of its round.</summary>
    private static Vector3 Hand(float share, float length)
    {
        // Sine goes to x and cosine to y, unlike in the other circles here, so share 0 points
        // straight up and Hand(0.25f, 50) is about (50, 0, 0). Callers add the depth themselves,
        // as z stays 0.
        var (x, y) = MathF.SinCos(share * MathF.Tau);
        return new Vector3(x, y, 0) * length;
    }
}
