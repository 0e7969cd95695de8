/*
 * Paints the stage pictures of a cave hollow, a goblin camp, a burnt mill, a webbed wood, an
 * ogre's ring and a stone circle, with small motifs such as pines, stakes and skulls. A picture
 * starts with Sky, which fills the whole canvas, and then layers hills, objects and foreground
 * over it, so the order of calls is the order of depth. Coordinates run from -160 to 160 across
 * and from -90 to 90 down, with y growing downwards. DrawCopies places a motif by its own origin,
 * which for standing motifs is the foot, so their placement's y is where they meet the ground.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static partial class StagePictures
{
    /// <summary>
    /// The peaks' feet at y 14 are hidden by the ground painted next, whose edge runs between y 0
    /// and 6. The cave is built as rock, dark right side, light upper side and then the mouth; the
    /// eyes follow the mouth, or it would cover them. The path's top edge, x -30 to 30 at y 44, is
    /// exactly the mouth's bottom edge, so move the two together. The two pale halos come last to
    /// lie over path and stones like mist.
    /// </summary>
    private static void Hollow(Pen pen) =>
        pen.Sky(0x2C4878, 0x6C94B4, 0xC8DCD0, 0xC8DCD0)
            .Halo(84, -52, radius: 60, colour: 0xF0F4E0, opacity: 0.6f)
            .Fill(Circle(84, -52, radius: 15), colour: 0xFAF6E0)
            .DrawCopies(
                peak => peak.Peak(lit: 0x6C8CAC, shade: 0x547494, cap: 0x8CA8C0),
                (-112, 14, Scale: 1, Turn: 0),
                (128, 14, Scale: 1, Turn: 0),
                (60, 14, Scale: 0.6f, Turn: 0)
            )
            .VerticalGradient("M-160 6Q0 -6 160 6V90H-160Z", 0x5C8C7C, 0x3C6C58, 0x24483C)
            .DrawCopies(
                Pine,
                (-146, 24, Scale: 1, Turn: 0),
                (-116, 18, Scale: 0.8f, Turn: 0),
                (-88, 16, Scale: 0.65f, Turn: 0),
                (92, 18, Scale: 0.7f, Turn: 0),
                (122, 22, Scale: 0.95f, Turn: 0),
                (150, 28, Scale: 1.2f, Turn: 0)
            )
            .VerticalGradient("M-78 42 -70 -4 -44 -34 -8 -46 34 -38 60 -14 74 42Z", 0x8C9CAC, 0x4C5C74)
            .Fill("M34 -38 60 -14 74 42H46L38 0 20 -22Z", colour: 0x2C3C58, opacity: 0.5f)
            .Fill("M-44 -34 -8 -46 2 -30 -30 -20Z", colour: 0xB4C4CC, opacity: 0.6f)
            .VerticalGradient("M-30 44Q-34 -10 0 -14Q34 -10 30 44Z", 0x0C1424, 0x1C2C44)
            .DrawCopies(
                Stare,
                (-10, 8, Scale: 1, Turn: 0),
                (13, 14, Scale: 0.8f, Turn: 0),
                (-2, 27, Scale: 0.65f, Turn: 0)
            )
            .VerticalGradient("M-30 44H30C52 60 10 70 48 90H-64C-20 70 -46 58 -30 44Z", 0xB8C0B0, 0x7C9084)
            .DrawCopies(
                stone => stone.Boulder(lit: 0x94A4B0, shade: 0x4C5C74),
                (-62, 54, Scale: 1, Turn: 0),
                (62, 56, Scale: 1.2f, Turn: 0),
                (-98, 74, Scale: 0.8f, Turn: 0),
                (106, 80, Scale: 1, Turn: 0)
            )
            .DrawCopies(Skull, (-36, 68, Scale: 0.8f, Turn: -8), (52, 78, Scale: 0.65f, Turn: 12))
            .Halo(-70, 60, radius: 60, colour: 0xC8E0E4, opacity: 0.25f)
            .Halo(80, 64, radius: 60, colour: 0xC8E0E4, opacity: 0.25f);

    /// <summary>
    /// The trees stand at y 18 but are painted before the ground, whose edge is at about y 9 there,
    /// so their lowest 9 units are hidden. The palisade is laid out for x &gt; 0 and repeated by
    /// BothSides; it starts at x 30 and leaves a gap round the pole. The two flames use chained At
    /// calls, the second counted from the first: y 52 + 8 × 0.9 = 59.2 and scale 0.9 × 0.55 =
    /// 0.495. Anything chained after them would land in that small frame.
    /// </summary>
    private static void GoblinCamp(Pen pen) =>
        pen.Sky(0x6C5C94, 0xD88C7C, 0xFFC88C, 0xFFC88C)
            .Halo(0, -4, radius: 100, colour: 0xFFE0A0, opacity: 0.7f)
            .DrawCopies(
                cloud => cloud.Cloud(0xA8748C),
                (-104, -60, Scale: 1.2f, Turn: 0),
                (110, -66, Scale: 1, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0xB08C9C, shade: 0x8C6C8C, cap: 0xD8B0A0),
                (-60, 16, Scale: 0.7f, Turn: 0),
                (70, 16, Scale: 0.8f, Turn: 0)
            )
            .DrawCopies(Tree, (-146, 18, Scale: 1, Turn: 0), (146, 18, Scale: 1.1f, Turn: 0))
            .VerticalGradient("M-160 10Q0 0 160 10V90H-160Z", 0xB09C58, 0x7C7C40, 0x4C5430)
            .BothSides(side =>
                side.DrawCopies(
                        Stake,
                        (30, 26, Scale: 0.8f, Turn: 0),
                        (44, 27, Scale: 0.85f, Turn: 0),
                        (58, 28, Scale: 0.9f, Turn: 0),
                        (73, 29, Scale: 0.95f, Turn: 0),
                        (89, 31, Scale: 1, Turn: 0),
                        (106, 33, Scale: 1.08f, Turn: 0),
                        (124, 36, Scale: 1.15f, Turn: 0),
                        (143, 39, Scale: 1.25f, Turn: 0)
                    )
                    .Line("M24 12H70L150 16", colour: 0x5C3C28, thickness: 3)
            )
            .DrawCopies(Tipi, (-76, 62, Scale: 1.3f, Turn: 0), (82, 66, Scale: 1.4f, Turn: 0))
            .Line("M0 34V-40", colour: 0x5C3C28, thickness: 4)
            .DrawCopies(Skull, (0, -42, Scale: 1.7f, Turn: 0))
            .BothSides(side =>
                side.Line("M7 -46Q22 -46 24 -62", colour: 0xF0E4C8, thickness: 4)
                    .Fill("M1 -26 24 -20 22 2 12 " + "-6 1 0Z", colour: 0xD83C30)
            )
            .Fill(Oval(0, 66, wide: 30, high: 7), colour: 0x3C2C24, opacity: 0.6f)
            .Halo(0, 50, radius: 60, colour: 0xFF9C3C, opacity: 0.7f)
            .Line("M-20 68 20 60M20 68 -20 60", colour: 0x6C4428, thickness: 6)
            .At(0, 52, scale: 0.9f)
            .Glow(Motifs.FlameShape, Fire)
            .At(0, 8, scale: 0.55f)
            .Glow(Motifs.FlameShape, Sunlight);

    /// <summary>
    /// The sails turn about their own origin, so both copies are placed at the hub (0, -30) and the
    /// two bare spars start from the same point. The hub disc comes after them to cover the joint;
    /// to move the hub, change placements, spars and disc alike. The window's cross is centred on
    /// its pane: the box runs from y -2 to 12, so the bar is at y 5. The path starts at y 54, the
    /// foot of the tower, and is painted after the flames.
    /// </summary>
    private static void BurntMill(Pen pen) =>
        pen.Sky(0x4C4C74, 0xA07C84, 0xF0A878, 0xF0A878)
            .Halo(-6, 10, radius: 100, colour: 0xFF8C48, opacity: 0.6f)
            .DrawCopies(
                cloud => cloud.Cloud(0x4C4460),
                (24, -72, Scale: 2.1f, Turn: 0),
                (74, -84, Scale: 2.4f, Turn: 0),
                (-118, -62, Scale: 1.3f, Turn: 0),
                (4, -54, Scale: 1.1f, Turn: 0)
            )
            .VerticalGradient("M-160 14Q-40 -8 160 14V90H-160Z", 0x9C8450, 0x6C6040, 0x40402C)
            .DrawCopies(
                Stump,
                (-120, 30, Scale: 1, Turn: 0),
                (122, 26, Scale: 0.8f, Turn: 0),
                (94, 18, Scale: 0.5f, Turn: 0)
            )
            .VerticalGradient("M-34 54 -22 -34H22L34 54Z", 0xC8B49C, 0x74645C)
            .Fill("M4 -34H22L34 54H8Z", colour: 0x2C2434, opacity: 0.5f)
            .Fill("M-26 -32 -14 -52 -6 -42 4 -58 10 -44 26 -34 18 -30Z", colour: 0x2C2028)
            .Fill(
                "M-24 -34 -12 -28 -4 -34 6 -24 22 -34 26 -6 12 -16 2 -8 -10 -20 " + "-28 -2Z",
                colour: 0x2C2028,
                opacity: 0.75f
            )
            .VerticalGradient("M-9 54V30Q0 20 9 30V54Z", 0xFFD060, 0xE05A20)
            .Fill(Box(-6, -2, width: 12, height: 14), colour: 0xFFB040)
            .Line("M0 -2V12M-6 5H6", colour: 0x2C2028, thickness: 2)
            .DrawCopies(
                sail => sail.Line("M0 0V-58M-7 -14V-52H7V-14M-7 -26H7M-7 -39H7", colour: 0x3C2820, thickness: 2.6f),
                (0, -30, Scale: 1, Turn: 38),
                (0, -30, Scale: 0.95f, Turn: -54)
            )
            .Line("M0 -30 28 -2M0 -30 -20 -12", colour: 0x3C2820, thickness: 3.4f)
            .Fill(Circle(0, -30, radius: 5), colour: 0x5C4030)
            .DrawCopies(
                fire => fire.Glow(Motifs.FlameShape, Fire),
                (-16, -52, Scale: 0.5f, Turn: 0),
                (16, -50, Scale: 0.42f, Turn: 0),
                (-50, 52, Scale: 0.45f, Turn: 0),
                (48, 56, Scale: 0.4f, Turn: 0)
            )
            .VerticalGradient("M-10 54H10C40 66 6 76 34 90H-50C-12 74 -34 64 -10 54Z", 0xD8B488, 0x9C7C5C)
            .DrawCopies(
                stone => stone.Boulder(lit: 0x9C8C84, shade: 0x4C4450),
                (-86, 74, Scale: 1.1f, Turn: 0),
                (84, 78, Scale: 1, Turn: 0)
            )
            .Rivets(colour: 0xFFC46A, (-60, -20), (46, -34), (70, 4), (-88, 12), (-38, -70), (104, -30), (-104, -10));

    /// <summary>
    /// Drawn as several chains that start again from pen. The code relies on At giving back a moved
    /// pen and leaving pen itself where it was, so the chains after the webs are in picture
    /// coordinates again.
    /// </summary>
    private static void WebbedWood(Pen pen)
    {
        // The pale far trunks go in before the ground and the path, the dark near ones after. A
        // trunk is 100 units tall, so the near ones at scale 1.7 and 1.8 reach y 70 - 170 = -100
        // and 74 - 180 = -106, past the top edge at -90, and their flat tops do not show. The leaf
        // fringe follows them so that it hangs in front.
        pen.Sky(0x12303C, 0x2C6468, 0x8CC8A8, 0x8CC8A8)
            .Halo(0, -4, radius: 80, colour: 0xD8FFD0, opacity: 0.6f)
            .DrawCopies(
                trunk => trunk.Trunk(lit: 0x4C8C84, shade: 0x387470),
                (-58, 30, Scale: 0.7f, Turn: 0),
                (-22, 26, Scale: 0.5f, Turn: 0),
                (34, 28, Scale: 0.6f, Turn: 0),
                (70, 30, Scale: 0.75f, Turn: 0)
            )
            .VerticalGradient("M-160 26Q0 12 160 26V90H-160Z", 0x4C7C5C, 0x2C5448, 0x163430)
            .VerticalGradient("M-12 24C-40 44 40 52 -56 90H36C70 56 -4 44 12 24Z", 0xA8BC94, 0x5C8470)
            .DrawCopies(
                trunk => trunk.Trunk(lit: 0x2C4848, shade: 0x142C34),
                (-112, 70, Scale: 1.7f, Turn: 0),
                (116, 74, Scale: 1.8f, Turn: 0)
            )
            .Fill(
                "M-160 -90H160V-66Q130 -50 96 -64 70 -48 40 -66 4 -54 -30 -68 -70 -48 -100 -62 -134 -48 -160 -62Z",
                colour: 0x143430
            );
        // Centre and scale of the two webs. Spokes are 40 units long, so the second web reaches 34
        // units from its centre.
        foreach (var (x, y, size) in new[] { (-62, -26, 1f), (72, -32, 0.85f) })
        {
            // DrawAround repeats one spoke with its three threads eight times, 45 degrees apart.
            // The threads start 12, 23 and 34 units up the spoke and have to end at the same
            // distance on the next one: 12 × cos 45° = 8.5 gives the end (8.5, -8.5), and 34 gives
            // (24, -24). Another number of spokes needs new end points, or the threads no longer
            // meet.
            pen.At(x, y, size)
                .DrawAround(8, spoke =>
                    spoke
                        .Line("M0 0V-40", colour: White, thickness: 0.8f, opacity: 0.7f)
                        .Line(
                            "M0 -12Q5 -8 8.5 -8.5M0 -23Q9 -15 16.3 -16.3M0 -34Q13 -22 " + "24 -24",
                            colour: White,
                            thickness: 0.9f,
                            opacity: 0.8f
                        )
                );
        }

        // The hanging thread is drawn in picture coordinates before At moves to the spider. It
        // ends at y -22 while the body's top is at -10 - 3 - 12 = -25, so the body, painted later,
        // covers its last 3 units. The legs come before the body so that it covers their inner
        // ends too.
        pen.Line("M14 -70V-22", colour: White, thickness: 1, opacity: 0.8f)
            .At(14, -10)
            .BothSides(side =>
                side.Line(
                    "M4 -4 16 -14 22 -2M5 0 18 -3 23 10M5 4 16 8 18 20M3 7 10 " + "15 9 25",
                    colour: 0x1C1428,
                    thickness: 2.4f
                )
            )
            .VerticalGradient(Oval(0, -3, wide: 10, high: 12), 0x7C4C9C, 0x3C2454)
            .Fill(Circle(0, 9, radius: 6), colour: 0x2C1C40)
            .Rivets(0xFF6C5C, (-2.5f, 10), (2.5f, 10));
        // Starts from pen again, since the chain before it ended in the spider's frame. A cocoon's
        // thread rises from the oval's top at y -17, so a change of the oval's height means moving
        // the start of the thread. The pale dots come last and lie over the whole scene.
        pen.DrawCopies(
                cocoon =>
                    cocoon
                        .VerticalGradient(Oval(0, 0, wide: 9, high: 17), 0xF0F4EC, 0x94ACA8)
                        .Line("M-8 -6 7 -10M-9 2 8 -3M-7 9 8 5M0 -17V-40", White, thickness: 1),
                (-92, 14, Scale: 1, Turn: 0),
                (98, 8, Scale: 0.8f, Turn: 0)
            )
            .Rivets(colour: 0xC8FFC0, (-30, 10), (44, 4), (-8, -44), (60, 50), (-74, 56), (30, 66), (-40, 40));
    }

    /// <summary>
    /// The arch's feet at y 40 reach about 3 units into the arena oval, which is painted later and
    /// hides them. The arena and its two rings share the centre (0, 62), so they move together. The
    /// club is drawn before the body, so its lower end at (33, 26) goes behind the arm, which spans
    /// x 25 to 37 at that height. Belt, tusks, brow and eyes follow the body because they lie on
    /// it.
    /// </summary>
    private static void OgresRing(Pen pen) =>
        pen.Sky(0x5C74AC, 0xDCA890, 0xFFDCA8, 0xFFDCA8)
            .Halo(0, -20, radius: 96, colour: 0xFFF0C8, opacity: 0.8f)
            .DrawCopies(
                cloud => cloud.Cloud(0xF4D8D0),
                (-112, -62, Scale: 1.1f, Turn: 0),
                (110, -68, Scale: 1.3f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0xA89CB8, shade: 0x8C84A8, cap: 0xF0DCD4),
                (-84, 16, Scale: 0.8f, Turn: 0),
                (92, 16, Scale: 0.9f, Turn: 0)
            )
            .VerticalGradient("M-160 14Q0 2 160 14V90H-160Z", 0xB0B860, 0x7C9448, 0x4C6838)
            .DrawCopies(
                Tree,
                (-134, 30, Scale: 1, Turn: 0),
                (138, 32, Scale: 1.1f, Turn: 0),
                (-96, 20, Scale: 0.6f, Turn: 0)
            )
            .VerticalGradient(Symmetric("M0 -74Q58 -70 58 -14V40H40V-12Q38 -52 0 -55"), 0xE4DCCC, 0x8C8490)
            .BothSides(side =>
                side.Line(
                    "M42 6H57M41 -20 56 -26M30 -43 40 -57M12 -53 15 -71",
                    colour: 0x746C7C,
                    thickness: 1.4f,
                    opacity: 0.8f
                )
            )
            .VerticalGradient(Oval(0, 62, wide: 126, high: 27), 0xDCCCB0, 0xA08C78)
            .Line(Oval(0, 62, wide: 100, high: 20), colour: 0x7C6858, thickness: 1.8f, opacity: 0.7f)
            .Line(Oval(0, 62, wide: 66, high: 12), colour: 0x7C6858, thickness: 1.6f, opacity: 0.7f)
            .Fill("M0 52 9 60 40 62 9 64 0 73 -9 64 -40 62 -9 60Z", colour: 0xF3B848)
            .Line("M33 26 52 -30", colour: 0x5C3C28, thickness: 9)
            .VerticalGradient(
                Symmetric("M0 -40Q12 -40 13 -29L11 -20Q33 -19 36 6L37 26H25L22 8 20 26 22 50H5L3 36H0"),
                0xA88CD0,
                0x54407C
            )
            .Fill(Symmetric("M0 18H21L22 34 14 30 8 38H0"), colour: 0x6C4428)
            .BothSides(side =>
                side.Line("M10 -36Q19 -37 20 -49", colour: 0xF4E8CC, thickness: 4)
                    .Line("M4 -21V-27", colour: 0xF4E8CC, thickness: 2.4f)
            )
            .Line("M-7 -20H7", colour: 0x2C2040, thickness: 2)
            .Rivets(0xFFE060, (-5, -31), (5, -31))
            .DrawCopies(
                stone => stone.Boulder(lit: 0xB8ACA4, shade: 0x6C6470),
                (-86, 80, Scale: 1, Turn: 0),
                (96, 84, Scale: 1.1f, Turn: 0),
                (70, 40, Scale: 0.5f, Turn: 0)
            );

    /// <summary>
    /// The ring gets its depth from two groups of stones: the four small ones at y 12 to 19 are
    /// painted before the floor oval and the four large ones at y 56 to 86 after it, so the floor
    /// lies between them. Scale runs from 0.5 at the back to 1.5 in front. The small turns, from -4
    /// to 5, keep copies of one shape from looking alike. The path starts at y 62, just above the
    /// floor's lower edge at 46 + 17 = 63, so no gap shows.
    /// </summary>
    private static void StandingStones(Pen pen) =>
        pen.Sky(0x6C7CC8, 0xC0A8DC, 0xFFD8D0, 0xFFD8D0)
            .Halo(0, -22, radius: 90, colour: 0xFFF0DC)
            .DrawCopies(
                cloud => cloud.Cloud(White),
                (-110, -58, Scale: 1.1f, Turn: 0),
                (116, -64, Scale: 1.3f, Turn: 0),
                (70, -30, Scale: 0.6f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(0xB4B4E0, shade: 0x9C9CD0, White),
                (-128, 24, Scale: 0.9f, Turn: 0),
                (132, 24, Scale: 1, Turn: 0)
            )
            .VerticalGradient("M-160 30Q-60 20 0 2Q60 20 160 30V90H-160Z", 0xA4BC84, 0x7CA064, 0x4C7448)
            .DrawCopies(
                Menhir,
                (-44, 18, Scale: 0.62f, Turn: -3),
                (44, 19, Scale: 0.6f, Turn: 4),
                (-16, 12, Scale: 0.5f, Turn: 0),
                (18, 12, Scale: 0.52f, Turn: 2)
            )
            .VerticalGradient(Oval(0, 46, wide: 66, high: 17), 0xD8D0DC, 0xA49CB8)
            .Line(Oval(0, 46, wide: 48, high: 11), colour: 0x7C74A0, thickness: 1.6f, opacity: 0.7f)
            .Halo(0, 44, radius: 40, colour: 0x9CF0FF, opacity: 0.6f)
            .DrawCopies(
                Menhir,
                (-84, 56, Scale: 1.15f, Turn: -4),
                (86, 58, Scale: 1.2f, Turn: 5),
                (-132, 84, Scale: 1.5f, Turn: 3),
                (136, 86, Scale: 1.4f, Turn: -4)
            )
            .VerticalGradient("M-26 62H26C44 72 20 78 34 90H-46C-20 80 -38 72 -26 62Z", 0xF0E0C8, 0xC8A890)
            .Rivets(
                colour: 0xFFB8D0,
                (-60, -20),
                (-20, -48),
                (34, -40),
                (62, -8),
                (100, -26),
                (-104, 2),
                (10, 74),
                (-70, 72),
                (74, 74)
            );

    /// <summary>
    /// Stands on its origin. One triangle, 26 units high, is drawn three times from the bottom up
    /// at shrinking scale, and the tiers overlap: the lowest spans y -34 to -8 and the next one
    /// starts at -23. The top is at -36 - 26 × 0.6 = -51.6, so a copy at scale 1.2 is about 62
    /// units tall. The trunk runs up to y -10, 2 units behind the first tier, which hides the join.
    /// </summary>
    private static void Pine(Pen pen) =>
        pen.Fill(Box(-3, -10, width: 6, height: 10), colour: 0x3C3430)
            .DrawCopies(
                tier =>
                    tier.VerticalGradient(Symmetric("M0 -26 20 0"), 0x4C9070, 0x245444)
                        .Fill("M0 -26 20 0H4Z", colour: 0x143430, opacity: 0.35f),
                (0, -8, Scale: 1, Turn: 0),
                (0, -23, Scale: 0.8f, Turn: 0),
                (0, -36, Scale: 0.6f, Turn: 0)
            );

    /// <summary>
    /// Draws one slanted eye over its glow on the right and lets BothSides add the left one. The
    /// origin lies midway between the eyes, so a placement sets the middle of the gaze.
    /// </summary>
    private static void Stare(Pen pen) =>
        pen.BothSides(side => side.Halo(5, 0, radius: 6, colour: 0xFFD040).Fill("M2 0 9 -4 8 2Z", colour: 0xFFE880));

    /// <summary>
    /// The origin is inside the skull, 13 units below its top and 7 above its jaw, so it is placed
    /// by its middle and not by a foot. In the goblin camp, at y -42 and scale 1.7, it spans about
    /// y -64 to -30 and covers the pole's top at -40.
    /// </summary>
    private static void Skull(Pen pen) =>
        pen.Fill("M-9 -4Q-9 -13 0 -13Q9 -13 9 -4L6 2V7H-6V2Z", colour: 0xF0E8D4)
            .BothSides(side => side.Fill(Circle(4, -3, radius: 2.5f), colour: 0x2C2434))
            .Line("M-2 3V7M2 3V7", colour: 0x8C8078, thickness: 1);

    /// <summary>
    /// A stake is 50 units tall, and scale changes height and width together. The palisade's tops
    /// therefore run from y 26 - 40 = -14 near the middle to 39 - 62.5 = -23.5 at the edge,
    /// although the feet get lower.
    /// </summary>
    private static void Stake(Pen pen) =>
        pen.VerticalGradient("M-6 0V-38L0 -50 6 -38V0Z", 0xA8744C, 0x6C442C)
            .Fill("M1 0V-48L6 -38V0Z", colour: 0x3C2428, opacity: 0.4f);

    /// <summary>
    /// The poles cross at about y -53, just above the cover's tip at -52, and are drawn before the
    /// cover so that they seem to come out of it. The red panel and the dark entrance are nested
    /// triangles, the wider one first, or the panel would hide the entrance.
    /// </summary>
    private static void Tipi(Pen pen) =>
        pen.Fill(Oval(0, 0, wide: 36, high: 6), colour: 0x2C2424, opacity: 0.4f)
            .Line("M-6 -62 6 -44M7 -64 -5 -44", colour: 0x5C3C28, thickness: 2.4f)
            .VerticalGradient("M-32 0 0 -52 32 0Z", 0xB0784C, 0x744830)
            .Fill("M0 -52 32 0H12Z", colour: 0x3C2028, opacity: 0.35f)
            .Fill("M-14 0 0 -32 13 0Z", colour: 0xC83028)
            .Fill("M-8 0 0 -22 8 0Z", colour: 0x241824);

    /// <summary>
    /// One stroked path in a single colour: a bare trunk and three branches. The last branch starts
    /// at (-9, -30), a point on the first branch, so the two have to move together.
    /// </summary>
    private static void Stump(Pen pen) =>
        pen.Line("M0 0V-44M0 -20 -16 -38M0 -28 14 -46M-9 -30 -20 -30", colour: 0x342830, thickness: 4);

    /// <summary>
    /// Takes its colours as arguments because the webbed wood needs pale trunks behind the path and
    /// dark ones in front. The branches are stroked in shade, so they match the trunk's lower end.
    /// </summary>
    private static void Trunk(this Pen pen, int lit, int shade) =>
        pen.VerticalGradient("M-18 0Q-9 -10 -10 -40L-13 -100H13L9 -40Q9 -10 20 0Z", lit, shade)
            .Line("M-10 -56 -34 -76M9 -48 32 -70", shade, thickness: 5);

    /// <summary>
    /// The shadow's centre lies 4 units right of the foot, and the stone's right side is darkened
    /// to fit the same light from the left. As the shadow belongs to the motif, a copy's Turn tilts
    /// it along with the stone, so a large turn would lift it off the ground.
    /// </summary>
    private static void Menhir(Pen pen) =>
        pen.Fill(Oval(4, 0, wide: 22, high: 4), colour: 0x3C5440, opacity: 0.4f)
            .VerticalGradient("M-15 0 -13 -50 -3 -62 10 -56 15 0Z", 0xC8C4DC, 0x7C7CA4)
            .Fill("M-3 -62 10 -56 15 0H4Z", colour: 0x44447C, opacity: 0.35f)
            .Line("M-2 -30Q-8 -32 -7 -38Q-4 -45 3 -42Q9 -36 4 -28Q-4 -20 -10 -26", colour: 0x9CF0FF, thickness: 2);
}
