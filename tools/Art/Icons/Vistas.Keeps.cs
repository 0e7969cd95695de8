/*
 * Paints wide landscape scenes and the emblems that can stand in them, all on a pen whose origin
 * is the middle of the picture. A scene is one chain of calls from far to near: sky, lights and
 * clouds, peaks, ground, then the road and details, since later marks cover earlier ones. Ground
 * shapes run from x -160 to 160 and down to y 90, which are the edges a new scene must fill as
 * well. The territory scenes keep their middle open for a keep, while Ring takes its colours and
 * its central prize from the caller.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

// The lands of the later territories, which a keep is set into, and the rings of the free fight.
internal static partial class Vistas
{
    /// <summary>
    /// Each bolt has a halo behind it: the left one runs from y -66 to 0 and its halo is centred at
    /// -30, so the two must be moved together. The road starts 40 wide at y 44 and is 94 wide at
    /// the bottom, which gives depth and leads to the open middle. The rain is a single path of
    /// seven strokes, each going 8 left and 22 down, and comes last so that it falls in front of
    /// the land.
    /// </summary>
    private static void StormHeath(Pen pen) =>
        pen.Sky(0x141C3C, 0x3C5078, 0x8CA4A8, 0x8CA4A8)
            .Each(
                cloud => cloud.Cloud(0x202C50),
                (-120, -70, 2, 0),
                (-50, -80, 2.3f, 0),
                (36, -74, 2.2f, 0),
                (116, -72, 2.1f, 0)
            )
            .Halo(-92, -30, 60, 0xFFF0A0, 0.7f)
            .Halo(102, -40, 50, 0xFFF0A0, 0.6f)
            .Each(
                bolt => bolt.Flat("M4 0 -12 34 0 32 -10 66 18 24 5 26 16 0Z", 0xFFF4B0),
                (-96, -66, 1, 4),
                (100, -68, 0.8f, -10)
            )
            .Each(
                peak => peak.Peak(0x546484, 0x3C4868, 0x8494AC),
                (-130, 22, 1, 0),
                (126, 22, 1.1f, 0),
                (60, 20, 0.6f, 0)
            )
            .Wash("M-160 18Q-60 6 20 14Q90 4 160 16V90H-160Z", 0x6C9070, 0x446858, 0x243C44)
            .Each(Pine, (-140, 46, 1.2f, 0), (-116, 36, 0.8f, 0), (134, 44, 1.1f, 0), (112, 34, 0.7f, 0))
            .Wash("M-16 44H24C60 60 0 74 44 90H-50C-20 72 -40 60 -16 44Z", 0xA8A89C, 0x68706C)
            .Line(
                "M-150 -40 -158 -18M-60 -36 -68 -14M-20 -60 -28 -38M58 -34 50 -12M140 -30 132 -8M80 10 72 32M-84 20 "
                    + "-92 42",
                White,
                1.2f,
                0.4f
            );

    /// <summary>
    /// The moon's three craters are joined with + into one outline and painted in one go; all lie
    /// within the moon's radius of 24, and must move with it. The faint violet band is drawn before
    /// the peaks so that it stays in the sky. The lamps follow the road, so their glow falls on it,
    /// and the farther pair is scaled to 0.7.
    /// </summary>
    private static void LongNight(Pen pen) =>
        pen.Sky(0x080C2C, 0x1C2460, 0x4C4C9C, 0x4C4C9C)
            .Stars()
            .Halo(96, -44, 64, 0xC8D4FF, 0.6f)
            .Flat(Circle(96, -44, 24), 0xE8ECFF)
            .Flat(Circle(90, -50, 5) + Circle(104, -38, 7) + Circle(88, -34, 3), 0xB8C0E8)
            .Flat("M-160 -54C-110 -84 -40 -22 44 -70C-20 -8 -100 -62 -160 -34Z", 0x9C6CFF, 0.3f)
            .Each(
                peak => peak.Peak(0x4C5CA0, 0x30407C, 0xB8C4F0),
                (-122, 24, 1.1f, 0),
                (134, 24, 0.9f, 0),
                (-58, 22, 0.7f, 0)
            )
            .Wash("M-160 20Q-70 8 10 20Q90 10 160 20V90H-160Z", 0xA8B4E8, 0x6C7CC0, 0x3C4888)
            .Each(Fir, (-134, 56, 1.1f, 0), (-110, 40, 0.7f, 0), (142, 54, 1.1f, 0), (116, 40, 0.7f, 0))
            .Wash("M-14 46H22C54 60 6 74 40 90H-46C-16 74 -36 60 -14 46Z", 0x7C8CD0, 0x4C5CA0)
            .Each(
                lamp => lamp.Halo(0, 0, 14, 0xFFC860).Flat(Circle(0, 0, 2.6f), 0xFFF0B0),
                (-50, 72, 1, 0),
                (52, 74, 1, 0),
                (-38, 60, 0.7f, 0),
                (40, 61, 0.7f, 0)
            );

    /// <summary>The ribs and the skull of a wyrm, in whose lap the keep was built.</summary>
    private static void WyrmsRest(Pen pen) =>
        pen.Sky(0x3C1C3C, 0xA8483C, 0xF0A858, 0xF0A858)
            .Halo(4, -10, 110, 0xFFD080, 0.7f)
            .Each(cloud => cloud.Cloud(0x74344C), (-116, -66, 1.4f, 0), (112, -70, 1.6f, 0))
            .Wash("M-160 20Q-40 6 160 18V90H-160Z", 0xA8745C, 0x6C443C, 0x3C2430)
            .Both(side =>
                side.Line(
                        "M30 30C78 26 84 -40 26 -74M58 34C112 30 122 -22 74 -58M92 40C142 36 150 0 118 -30",
                        0x4C2830,
                        11
                    )
                    .Line(
                        "M30 30C78 26 84 -40 26 -74M58 34C112 30 122 -22 74 -58M92 40C142 36 150 0 118 -30",
                        0xF0E0BC,
                        7
                    )
            )
            .At(-116, 62, 1.1f, -6)
            .Wash("M-34 8Q-36 -18 -6 -20Q20 -20 40 2L36 12 10 10 -8 16Z", 0xF8ECD0, 0xB89C84)
            .Flat("M-12 -8 4 -10 0 0 -10 2Z", 0x3C1C28)
            .Flat(Circle(-5, -4, 2.4f), 0xFF7030)
            .Wash("M-20 -16Q-42 -24 -48 -44Q-28 -36 -6 -20Z", 0xE8D4B0, 0x8C6C60)
            .Line("M12 10 14 16M20 10 22 16M28 11 30 16", 0xF8ECD0, 2.4f);

    private static void Shield(Pen pen) =>
        pen.Wash(Circle(0, 0, 21), 0xC88850, 0x7C4828)
            .Line(Circle(0, 0, 19), 0xE8B070, 4)
            .Line("M-19 0H19M0 -19V19", 0x5C3420, 2.4f)
            .Wash(Circle(0, 0, 6), 0xFFD8A0, 0xB8683C);

    /// <summary>
    /// The handles go first so that the bowl covers their upper ends, which start at x 16, inside
    /// the rim at x 18. The shade on the right repeats the bowl's curve from (18, -20) to (5, 13);
    /// change both together.
    /// </summary>
    private static void Cup(Pen pen) =>
        pen.Line("M-16 -14C-32 -14 -28 8 -12 8M16 -14C32 -14 28 8 12 8", 0x98A8C8, 4)
            .Wash("M-18 -20H18Q18 6 5 13V20H13V27H-13V20H-5V13Q-18 6 -18 -20Z", 0xF4F8FF, 0x8C9CBC)
            .Flat("M6 -20H18Q18 6 5 13Z", 0x5C6C94, 0.5f)
            .Spark(-8, -10, 6);

    /// <summary>
    /// The shade reuses the points of the crown's right half, so it must follow any change to the
    /// outline. The band covers y 13 to 20, and the jewels at y 16 sit on it.
    /// </summary>
    private static void Crown(Pen pen) =>
        pen.Wash("M-24 20 -29 -14 -14 2 0 -24 14 2 29 -14 24 20Z", 0xFFE890, 0xE89828)
            .Flat("M0 -24 14 2 29 -14 24 20H6Z", 0xB86818, 0.4f)
            .Flat(Box(-24, 13, 48, 7), 0xB86818)
            .Rivets(0xE83C58, (-14, 16), (0, 16), (14, 16));

    /// <summary>Two teams' banners round a ring of sand, crossed swords, and what a league fights for.</summary>
    private static void Ring(Pen pen, int[] sky, int turf, int one, int other, Action<Pen>? prize = null)
    {
        // The sky needs at least one colour, because its last one also tints the glow at the
        // horizon; an empty array makes sky[^1] throw. The turf colour is passed twice to give an
        // even ground without shading.
        pen.Sky(sky)
            .Halo(0, -22, 90, sky[^1], 0.7f)
            .Each(cloud => cloud.Cloud(White), (-104, -62, 1.1f, 0), (112, -66, 1.2f, 0))
            .Wash("M-160 2Q0 -14 160 2V90H-160Z", turf, turf)
            .Flat("M-160 50Q0 84 160 50V90H-160Z", 0x141A36, 0.3f)
            .Wash("M-160 6Q0 -18 160 6V28Q0 0 -160 28Z", 0xD8CCB8, 0x8C8090)
            .Line("M-160 17Q0 -9 160 17", 0x5C5468, 1.4f, 0.6f);
        // Eight banners, four on each side, with the gap from -36 to 36 left free for the swords
        // and the prize. The index picks the team, so the places must stay sorted from left to
        // right.
        foreach (var (place, x) in new[] { -138, -104, -70, -36, 36, 70, 104, 138 }.Index())
        {
            // The feet follow a parabola, because the sand band curves down towards the sides. At
            // x 36 the foot is at about 9.0, and at x 138 it is at 8 + 19044 * 0.0008 = 23.2,
            // still inside the band, which ends near 24.4 there.
            float foot = 8 + x * x * 0.0008f;
            // Formatted with the invariant culture, because a comma separates numbers in path
            // data: a culture that writes 23,2 would turn one coordinate into two.
            pen.Line(FormattableString.Invariant($"M{x} {foot}V{foot - 46}"), 0x5C3C28, 2.6f);
            // The cloth starts 1 below the top of the pole. Only this chain uses the moved pen;
            // the next pole is again placed by its full x on the pen that was passed in.
            pen.At(x, foot - 45)
                .Wash("M-10 0H10V30L0 24 -10 30Z", place < 4 ? one : other, place < 4 ? one : other)
                .Flat(Circle(0, 11, 4), White, 0.8f);
        }

        // The arena is drawn after the banners and so lies in front of them. Its rings share the
        // centre (0, 54) and are flattened about four to one, like circles seen from a low angle,
        // with one ring for each team. A single sword turned by 38 degrees becomes a crossed pair
        // through Both.
        pen.Wash(Oval(0, 54, 124, 30), 0xF0DCB0, 0xC09C6C)
            .Line(Oval(0, 54, 104, 24), one, 3)
            .Line(Oval(0, 54, 62, 14), other, 3)
            .Flat(Oval(0, 56, 40, 6), 0x5C4030, 0.35f)
            .Both(side =>
                side.At(0, 22, 1.25f, 38)
                    .Flat("M-3.4 26V-34L0 -44 3.4 -34V26Z", 0xF0F4FF)
                    .Flat("M0 -44 3.4 -34V26H0Z", 0x8C9CBC)
                    .Line("M-11 26H11", 0xE8A838, 4)
                    .Line("M0 27V40", 0x6C4428, 4)
                    .Flat(Circle(0, 42, 3.4f), 0xE8A838)
            );
        // Runs last, so the prize stands in front of the swords. When prize is null the call is
        // skipped and the pen is not even moved; otherwise the action draws around (0, 18),
        // enlarged by 1.15.
        prize?.Invoke(pen.At(0, 18, 1.15f));
    }
}
