/*
 * Draws a stormy heath, a night valley and a plain with giant bones, and a tournament ground for
 * two teams with the shield, cup and crown that can be shown on it. The three landscapes are
 * backgrounds: Keep calls one of them first and then paints a castle over its middle, which is why
 * their trees and bones belong at the sides. TeamArena paints its own background from the colours
 * it is given and calls the optional emblem at the very end.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static partial class StagePictures
{
    /// <summary>
    /// The bolts start at y -66 and -68, inside the clouds painted before them, which reach down to
    /// about y -62. The rain is seven strokes with one offset, 8 left and 22 down; a new stroke
    /// should keep it, or the rain loses its direction. It comes last to fall in front of
    /// everything else. The path string is joined from pieces, and the space at the end of a piece
    /// keeps two numbers apart.
    /// </summary>
    private static void StormHeath(Pen pen) =>
        pen.Sky(0x141C3C, 0x3C5078, 0x8CA4A8, 0x8CA4A8)
            .DrawCopies(
                cloud => cloud.Cloud(0x202C50),
                (-120, -70, Scale: 2, Turn: 0),
                (-50, -80, Scale: 2.3f, Turn: 0),
                (36, -74, Scale: 2.2f, Turn: 0),
                (116, -72, Scale: 2.1f, Turn: 0)
            )
            .Halo(-92, -30, radius: 60, colour: 0xFFF0A0, opacity: 0.7f)
            .Halo(102, -40, radius: 50, colour: 0xFFF0A0, opacity: 0.6f)
            .DrawCopies(
                bolt => bolt.Fill("M4 0 -12 34 0 32 -10 66 18 24 5 26 16 0Z", colour: 0xFFF4B0),
                (-96, -66, Scale: 1, Turn: 4),
                (100, -68, Scale: 0.8f, Turn: -10)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0x546484, shade: 0x3C4868, cap: 0x8494AC),
                (-130, 22, Scale: 1, Turn: 0),
                (126, 22, Scale: 1.1f, Turn: 0),
                (60, 20, Scale: 0.6f, Turn: 0)
            )
            .VerticalGradient("M-160 18Q-60 6 20 14Q90 4 160 16V90H-160Z", 0x6C9070, 0x446858, 0x243C44)
            .DrawCopies(
                Pine,
                (-140, 46, Scale: 1.2f, Turn: 0),
                (-116, 36, Scale: 0.8f, Turn: 0),
                (134, 44, Scale: 1.1f, Turn: 0),
                (112, 34, Scale: 0.7f, Turn: 0)
            )
            .VerticalGradient("M-16 44H24C60 60 0 74 44 90H-50C-20 72 -40 60 -16 44Z", 0xA8A89C, 0x68706C)
            .Line(
                line: "M-150 -40 -158 -18M-60 -36 -68 -14M-20 -60 -28 -38M58 -34 50 -12M140 -30 132 -8M80 10 72 "
                    + "32M-84 20 "
                    + "-92 42",
                colour: White,
                thickness: 1.2f,
                opacity: 0.4f
            );

    /// <summary>
    /// Stars come before the moon because one of them, at (104, -58), is 16 units from the moon's
    /// centre, within its radius of 24, and has to be covered. The craters are joined with + into
    /// one outline and so share one fill. A lamp's glow scales with it: radius 14 becomes 9.8 at
    /// scale 0.7.
    /// </summary>
    private static void LongNight(Pen pen) =>
        pen.Sky(0x080C2C, 0x1C2460, 0x4C4C9C, 0x4C4C9C)
            .Stars()
            .Halo(96, -44, radius: 64, colour: 0xC8D4FF, opacity: 0.6f)
            .Fill(Circle(96, -44, radius: 24), colour: 0xE8ECFF)
            .Fill(
                Circle(90, -50, radius: 5) + Circle(104, -38, radius: 7) + Circle(88, -34, radius: 3),
                colour: 0xB8C0E8
            )
            .Fill("M-160 -54C-110 -84 -40 -22 44 -70C-20 -8 -100 -62 -160 -34Z", colour: 0x9C6CFF, opacity: 0.3f)
            .DrawCopies(
                peak => peak.Peak(lit: 0x4C5CA0, shade: 0x30407C, cap: 0xB8C4F0),
                (-122, 24, Scale: 1.1f, Turn: 0),
                (134, 24, Scale: 0.9f, Turn: 0),
                (-58, 22, Scale: 0.7f, Turn: 0)
            )
            .VerticalGradient("M-160 20Q-70 8 10 20Q90 10 160 20V90H-160Z", 0xA8B4E8, 0x6C7CC0, 0x3C4888)
            .DrawCopies(
                Fir,
                (-134, 56, Scale: 1.1f, Turn: 0),
                (-110, 40, Scale: 0.7f, Turn: 0),
                (142, 54, Scale: 1.1f, Turn: 0),
                (116, 40, Scale: 0.7f, Turn: 0)
            )
            .VerticalGradient("M-14 46H22C54 60 6 74 40 90H-46C-16 74 -36 60 -14 46Z", 0x7C8CD0, 0x4C5CA0)
            .DrawCopies(
                lamp =>
                    lamp.Halo(0, 0, radius: 14, colour: 0xFFC860).Fill(Circle(0, 0, radius: 2.6f), colour: 0xFFF0B0),
                (-50, 72, Scale: 1, Turn: 0),
                (52, 74, Scale: 1, Turn: 0),
                (-38, 60, Scale: 0.7f, Turn: 0),
                (40, 61, Scale: 0.7f, Turn: 0)
            );

    /// <summary>
    /// The rib path is stroked twice, 11 units wide in dark and then 7 in light, which leaves a
    /// dark rim of (11 - 7) / 2 = 2 units on both sides; the two strings must stay equal. From At
    /// onwards the numbers are in the skull's own frame, so scenery for the whole picture has to go
    /// before it.
    /// </summary>
    private static void WyrmsRest(Pen pen) =>
        pen.Sky(0x3C1C3C, 0xA8483C, 0xF0A858, 0xF0A858)
            .Halo(4, -10, radius: 110, colour: 0xFFD080, opacity: 0.7f)
            .DrawCopies(
                cloud => cloud.Cloud(0x74344C),
                (-116, -66, Scale: 1.4f, Turn: 0),
                (112, -70, Scale: 1.6f, Turn: 0)
            )
            .VerticalGradient("M-160 20Q-40 6 160 18V90H-160Z", 0xA8745C, 0x6C443C, 0x3C2430)
            .BothSides(side =>
                side.Line(
                        "M30 30C78 26 84 -40 26 -74M58 34C112 30 122 -22 74 -58M92 40C142 36 150 0 118 -30",
                        colour: 0x4C2830,
                        thickness: 11
                    )
                    .Line(
                        "M30 30C78 26 84 -40 26 -74M58 34C112 30 122 -22 74 -58M92 40C142 36 150 0 118 -30",
                        colour: 0xF0E0BC,
                        thickness: 7
                    )
            )
            .At(-116, 62, scale: 1.1f, turn: -6)
            .VerticalGradient("M-34 8Q-36 -18 -6 -20Q20 -20 40 2L36 12 10 10 -8 16Z", 0xF8ECD0, 0xB89C84)
            .Fill("M-12 -8 4 -10 0 0 -10 2Z", colour: 0x3C1C28)
            .Fill(Circle(-5, -4, radius: 2.4f), colour: 0xFF7030)
            .VerticalGradient("M-20 -16Q-42 -24 -48 -44Q-28 -36 -6 -20Z", 0xE8D4B0, 0x8C6C60)
            .Line("M12 10 14 16M20 10 22 16M28 11 30 16", colour: 0xF8ECD0, thickness: 2.4f);

    /// <summary>
    /// The rim is a stroke 4 units wide on radius 19, so its outer edge is at 19 + 2 = 21, the
    /// radius of the disc.
    /// </summary>
    private static void Shield(Pen pen) =>
        pen.VerticalGradient(Circle(0, 0, radius: 21), 0xC88850, 0x7C4828)
            .Line(Circle(0, 0, radius: 19), colour: 0xE8B070, thickness: 4)
            .Line("M-19 0H19M0 -19V19", colour: 0x5C3420, thickness: 2.4f)
            .VerticalGradient(Circle(0, 0, radius: 6), 0xFFD8A0, 0xB8683C);

    /// <summary>
    /// The handles come first so that the bowl covers their upper ends. The dark right half repeats
    /// the bowl's right-hand curve, so change both paths together.
    /// </summary>
    private static void Cup(Pen pen) =>
        pen.Line("M-16 -14C-32 -14 -28 8 -12 8M16 -14C32 -14 28 8 12 8", colour: 0x98A8C8, thickness: 4)
            .VerticalGradient("M-18 -20H18Q18 6 5 13V20H13V27H-13V20H-5V13Q-18 6 -18 -20Z", 0xF4F8FF, 0x8C9CBC)
            .Fill("M6 -20H18Q18 6 5 13Z", colour: 0x5C6C94, opacity: 0.5f)
            .Spark(-8, -10, size: 6);

    /// <summary>
    /// The band has to fit the outline's foot: both end at y 20 and reach x ±24. The stones at y 16
    /// sit inside the band, which starts at y 13.
    /// </summary>
    private static void Crown(Pen pen) =>
        pen.VerticalGradient("M-24 20 -29 -14 -14 2 0 -24 14 2 29 -14 24 20Z", 0xFFE890, 0xE89828)
            .Fill("M0 -24 14 2 29 -14 24 20H6Z", colour: 0xB86818, opacity: 0.4f)
            .Fill(Box(-24, 13, width: 48, height: 7), colour: 0xB86818)
            .Rivets(colour: 0xE83C58, (-14, 16), (0, 16), (14, 16));

    /// <summary>
    /// sky needs at least one colour, since sky[^1] throws on an empty array. A null emblem, as in
    /// picture_free_fight, leaves the crossed swords uncovered.
    /// </summary>
    private static void TeamArena(
        Pen pen,
        int[] sky,
        int turf,
        int leftColour,
        int rightColour,
        Action<Pen>? emblem = null
    )
    {
        // The last sky colour also tints the halo, so the glow fits the horizon. Passing turf
        // twice makes that gradient a flat colour.
        pen.Sky(sky)
            .Halo(0, -22, radius: 90, colour: sky[^1], opacity: 0.7f)
            .DrawCopies(
                cloud => cloud.Cloud(White),
                (-104, -62, Scale: 1.1f, Turn: 0),
                (112, -66, Scale: 1.2f, Turn: 0)
            )
            .VerticalGradient("M-160 2Q0 -14 160 2V90H-160Z", turf, turf)
            .Fill("M-160 50Q0 84 160 50V90H-160Z", colour: 0x141A36, opacity: 0.3f)
            .VerticalGradient("M-160 6Q0 -18 160 6V28Q0 0 -160 28Z", 0xD8CCB8, 0x8C8090)
            .Line("M-160 17Q0 -9 160 17", colour: 0x5C5468, thickness: 1.4f, opacity: 0.6f);
        // Index pairs each x with its position. The posts are listed from left to right, four per
        // side, so place < 4 below means the left team; a post added to one side would shift that
        // limit.
        foreach (var (place, x) in new[] { -138, -104, -70, -36, 36, 70, 104, 138 }.Index())
        {
            // Posts stand lower towards the edges to follow the curved band: x 36 gives 9.04 and x
            // 138 gives 23.2, where the band ends at about 14.7 and 24.4. Squaring x treats both
            // sides alike.
            float foot = 8 + x * x * 0.0008f;
            // Invariant formatting keeps the decimal point a point; a culture that writes a
            // decimal comma would spoil the path data.
            pen.Line(FormattableString.Invariant($"M{x} {foot}V{foot - 46}"), colour: 0x5C3C28, thickness: 2.6f);
            // The post is 46 units tall, so the banner hangs 1 unit below its top.
            pen.At(x, foot - 45)
                .VerticalGradient(
                    "M-10 0H10V30L0 24 -10 30Z",
                    place < 4 ? leftColour : rightColour,
                    place < 4 ? leftColour : rightColour
                )
                .Fill(Circle(0, 11, radius: 4), White, opacity: 0.8f);
        }

        // The sword is drawn once with a turn, and BothSides adds the mirrored one, so they cross
        // at (0, 22).
        pen.VerticalGradient(Oval(0, 54, wide: 124, high: 30), 0xF0DCB0, 0xC09C6C)
            .Line(Oval(0, 54, wide: 104, high: 24), leftColour, thickness: 3)
            .Line(Oval(0, 54, wide: 62, high: 14), rightColour, thickness: 3)
            .Fill(Oval(0, 56, wide: 40, high: 6), colour: 0x5C4030, opacity: 0.35f)
            .BothSides(side =>
                side.At(0, 22, scale: 1.25f, turn: 38)
                    .Fill("M-3.4 26V-34L0 -44 3.4 -34V26Z", colour: 0xF0F4FF)
                    .Fill("M0 -44 3.4 -34V26H0Z", colour: 0x8C9CBC)
                    .Line("M-11 26H11", colour: 0xE8A838, thickness: 4)
                    .Line("M0 27V40", colour: 0x6C4428, thickness: 4)
                    .Fill(Circle(0, 42, radius: 3.4f), colour: 0xE8A838)
            );
        // Comes last so that the emblem covers the crossing. When emblem is null, pen.At is not
        // evaluated either.
        emblem?.Invoke(pen.At(0, 18, scale: 1.15f));
    }
}
