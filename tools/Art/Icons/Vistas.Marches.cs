/*
 * Paints the scenes of the early walks, together with the small props that fill them. A scene
 * method covers the whole picture, from x -160 to 160 and down to y 90, and works from the sky
 * forwards, because each mark covers what was drawn before it. Most props have their origin at the
 * foot, so a scene can hand the method to Each and set it on the ground with a position, a scale
 * and a turn. Depth comes from those placements: things that are farther away stand higher, are
 * smaller and are drawn earlier.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

// The first walks, each with what its name promises.
internal static partial class Vistas
{
    /// <summary>
    /// The order builds the cave: rock, its shaded and lit faces, the dark mouth, then the eyes
    /// inside it. The faces reuse corner points of the rock, such as (60, -14) and (-8, -46), so
    /// they must change with it. The path begins on the line from (-30, 44) to (30, 44), where the
    /// mouth ends, which closes the seam between them. Two halos of opacity 0.25 come last and lie
    /// as mist over the ground, the stones and the skulls.
    /// </summary>
    private static void Hollow(Pen pen) =>
        pen.Sky(0x2C4878, 0x6C94B4, 0xC8DCD0, 0xC8DCD0)
            .Halo(84, -52, 60, 0xF0F4E0, 0.6f)
            .Flat(Circle(84, -52, 15), 0xFAF6E0)
            .Each(peak => peak.Peak(0x6C8CAC, 0x547494, 0x8CA8C0), (-112, 14, 1, 0), (128, 14, 1, 0), (60, 14, 0.6f, 0))
            .Wash("M-160 6Q0 -6 160 6V90H-160Z", 0x5C8C7C, 0x3C6C58, 0x24483C)
            .Each(
                Pine,
                (-146, 24, 1, 0),
                (-116, 18, 0.8f, 0),
                (-88, 16, 0.65f, 0),
                (92, 18, 0.7f, 0),
                (122, 22, 0.95f, 0),
                (150, 28, 1.2f, 0)
            )
            .Wash("M-78 42 -70 -4 -44 -34 -8 -46 34 -38 60 -14 74 42Z", 0x8C9CAC, 0x4C5C74)
            .Flat("M34 -38 60 -14 74 42H46L38 0 20 -22Z", 0x2C3C58, 0.5f)
            .Flat("M-44 -34 -8 -46 2 -30 -30 -20Z", 0xB4C4CC, 0.6f)
            .Wash("M-30 44Q-34 -10 0 -14Q34 -10 30 44Z", 0x0C1424, 0x1C2C44)
            .Each(Stare, (-10, 8, 1, 0), (13, 14, 0.8f, 0), (-2, 27, 0.65f, 0))
            .Wash("M-30 44H30C52 60 10 70 48 90H-64C-20 70 -46 58 -30 44Z", 0xB8C0B0, 0x7C9084)
            .Each(
                stone => stone.Boulder(0x94A4B0, 0x4C5C74),
                (-62, 54, 1, 0),
                (62, 56, 1.2f, 0),
                (-98, 74, 0.8f, 0),
                (106, 80, 1, 0)
            )
            .Each(Skull, (-36, 68, 0.8f, -8), (52, 78, 0.65f, 12))
            .Halo(-70, 60, 60, 0xC8E0E4, 0.25f)
            .Halo(80, 64, 60, 0xC8E0E4, 0.25f);

    /// <summary>
    /// The palisade is written for one side and mirrored. Its stakes grow from 0.8 at x 30 to 1.25
    /// at x 143 while their feet sink from y 26 to 39, so the fence seems to come towards the
    /// viewer. The rail follows the stakes and crosses in front of them. The fire is built upwards
    /// from ash, glow and crossed logs; the smaller Sunlight flame must come after the larger one,
    /// or it would be hidden as its bright core.
    /// </summary>
    private static void GoblinCamp(Pen pen) =>
        pen.Sky(0x6C5C94, 0xD88C7C, 0xFFC88C, 0xFFC88C)
            .Halo(0, -4, 100, 0xFFE0A0, 0.7f)
            .Each(cloud => cloud.Cloud(0xA8748C), (-104, -60, 1.2f, 0), (110, -66, 1, 0))
            .Each(peak => peak.Peak(0xB08C9C, 0x8C6C8C, 0xD8B0A0), (-60, 16, 0.7f, 0), (70, 16, 0.8f, 0))
            .Each(Tree, (-146, 18, 1, 0), (146, 18, 1.1f, 0))
            .Wash("M-160 10Q0 0 160 10V90H-160Z", 0xB09C58, 0x7C7C40, 0x4C5430)
            .Both(side =>
                side.Each(
                        Stake,
                        (30, 26, 0.8f, 0),
                        (44, 27, 0.85f, 0),
                        (58, 28, 0.9f, 0),
                        (73, 29, 0.95f, 0),
                        (89, 31, 1, 0),
                        (106, 33, 1.08f, 0),
                        (124, 36, 1.15f, 0),
                        (143, 39, 1.25f, 0)
                    )
                    .Line("M24 12H70L150 16", 0x5C3C28, 3)
            )
            .Each(Tipi, (-76, 62, 1.3f, 0), (82, 66, 1.4f, 0))
            .Line("M0 34V-40", 0x5C3C28, 4)
            .Each(Skull, (0, -42, 1.7f, 0))
            .Both(side =>
                side.Line("M7 -46Q22 -46 24 -62", 0xF0E4C8, 4).Flat("M1 -26 24 -20 22 2 12 -6 1 0Z", 0xD83C30)
            )
            .Flat(Oval(0, 66, 30, 7), 0x3C2C24, 0.6f)
            .Halo(0, 50, 60, 0xFF9C3C, 0.7f)
            .Line("M-20 68 20 60M20 68 -20 60", 0x6C4428, 6)
            .At(0, 52, 0.9f)
            .Glow(Motifs.FlameShape, Fire)
            .At(0, 8, 0.55f)
            .Glow(Motifs.FlameShape, Sunlight);

    /// <summary>
    /// The two whole sails turn about the hub at (0, -30), at 38 and -54 degrees, and two short
    /// lines from the same point are the broken arms. The hub is painted after them to cover the
    /// joint; if it moves, the sails and both lines must move too. The window bars cross at (0, 5),
    /// the middle of a box from y -2 to 12. Flames follow the mill so that they burn in front of
    /// it, and the sparks come last.
    /// </summary>
    private static void BurntMill(Pen pen) =>
        pen.Sky(0x4C4C74, 0xA07C84, 0xF0A878, 0xF0A878)
            .Halo(-6, 10, 100, 0xFF8C48, 0.6f)
            .Each(
                cloud => cloud.Cloud(0x4C4460),
                (24, -72, 2.1f, 0),
                (74, -84, 2.4f, 0),
                (-118, -62, 1.3f, 0),
                (4, -54, 1.1f, 0)
            )
            .Wash("M-160 14Q-40 -8 160 14V90H-160Z", 0x9C8450, 0x6C6040, 0x40402C)
            .Each(Stump, (-120, 30, 1, 0), (122, 26, 0.8f, 0), (94, 18, 0.5f, 0))
            .Wash("M-34 54 -22 -34H22L34 54Z", 0xC8B49C, 0x74645C)
            .Flat("M4 -34H22L34 54H8Z", 0x2C2434, 0.5f)
            .Flat("M-26 -32 -14 -52 -6 -42 4 -58 10 -44 26 -34 18 -30Z", 0x2C2028)
            .Flat("M-24 -34 -12 -28 -4 -34 6 -24 22 -34 26 -6 12 -16 2 -8 -10 -20 -28 -2Z", 0x2C2028, 0.75f)
            .Wash("M-9 54V30Q0 20 9 30V54Z", 0xFFD060, 0xE05A20)
            .Flat(Box(-6, -2, 12, 14), 0xFFB040)
            .Line("M0 -2V12M-6 5H6", 0x2C2028, 2)
            .Each(
                sail => sail.Line("M0 0V-58M-7 -14V-52H7V-14M-7 -26H7M-7 -39H7", 0x3C2820, 2.6f),
                (0, -30, 1, 38),
                (0, -30, 0.95f, -54)
            )
            .Line("M0 -30 28 -2M0 -30 -20 -12", 0x3C2820, 3.4f)
            .Flat(Circle(0, -30, 5), 0x5C4030)
            .Each(
                fire => fire.Glow(Motifs.FlameShape, Fire),
                (-16, -52, 0.5f, 0),
                (16, -50, 0.42f, 0),
                (-50, 52, 0.45f, 0),
                (48, 56, 0.4f, 0)
            )
            .Wash("M-10 54H10C40 66 6 76 34 90H-50C-12 74 -34 64 -10 54Z", 0xD8B488, 0x9C7C5C)
            .Each(stone => stone.Boulder(0x9C8C84, 0x4C4450), (-86, 74, 1.1f, 0), (84, 78, 1, 0))
            .Rivets(0xFFC46A, (-60, -20), (46, -34), (70, 4), (-88, 12), (-38, -70), (104, -30), (-104, -10));

    /// <summary>
    /// Split into several statements because of the loop over the webs. Each statement starts again
    /// from the pen that was passed in, so its positions are measured from the middle of the
    /// picture, and the order of the statements is still the order of depth.
    /// </summary>
    private static void WebbedWood(Pen pen)
    {
        // Two sets of trunks make the depth: pale, small ones stand behind the ground, and dark
        // ones of 1.7 and 1.8 are drawn after it. The near trunks run past the top of the picture:
        // with the foot at y 70, a height of 100 * 1.7 puts the upper end at -100. The leaf fringe
        // then covers the top edge.
        pen.Sky(0x12303C, 0x2C6468, 0x8CC8A8, 0x8CC8A8)
            .Halo(0, -4, 80, 0xD8FFD0, 0.6f)
            .Each(
                trunk => trunk.Trunk(0x4C8C84, 0x387470),
                (-58, 30, 0.7f, 0),
                (-22, 26, 0.5f, 0),
                (34, 28, 0.6f, 0),
                (70, 30, 0.75f, 0)
            )
            .Wash("M-160 26Q0 12 160 26V90H-160Z", 0x4C7C5C, 0x2C5448, 0x163430)
            .Wash("M-12 24C-40 44 40 52 -56 90H36C70 56 -4 44 12 24Z", 0xA8BC94, 0x5C8470)
            .Each(trunk => trunk.Trunk(0x2C4848, 0x142C34), (-112, 70, 1.7f, 0), (116, 74, 1.8f, 0))
            .Flat(
                "M-160 -90H160V-66Q130 -50 96 -64 70 -48 40 -66 4 -54 -30 -68 -70 -48 -100 -62 -134 -48 -160 -62Z",
                0x143430
            );
        // Position and size of each web. The loop comes after the trunks and leaves, so the
        // threads stay visible on them.
        foreach (var (x, y, size) in new[] { (-62, -26, 1f), (72, -32, 0.85f) })
        {
            // One spoke carries the threads that lead to the next one, and eight copies at 45
            // degrees close the web. The end points are worked out for that angle: a thread that
            // starts 12 from the middle ends at (8.5, -8.5), also 12 away, and the outer ones do
            // the same with 23 and 34. With another number of spokes these points must be
            // calculated again. The control points lie nearer to the middle, which makes the
            // threads sag inwards.
            pen.At(x, y, size)
                .Around(8, spoke =>
                    spoke
                        .Line("M0 0V-40", White, 0.8f, 0.7f)
                        .Line("M0 -12Q5 -8 8.5 -8.5M0 -23Q9 -15 16.3 -16.3M0 -34Q13 -22 24 -24", White, 0.9f, 0.8f)
                );
        }

        // The thread is drawn before the spider is placed, so it uses picture coordinates and
        // shares x 14 with the position that follows. Four legs on one side become eight through
        // Both. They come before the body, which hides their inner ends, and the eyes must follow
        // the head.
        pen.Line("M14 -70V-22", White, 1, 0.8f)
            .At(14, -10)
            .Both(side => side.Line("M4 -4 16 -14 22 -2M5 0 18 -3 23 10M5 4 16 8 18 20M3 7 10 15 9 25", 0x1C1428, 2.4f))
            .Wash(Oval(0, -3, 10, 12), 0x7C4C9C, 0x3C2454)
            .Flat(Circle(0, 9, 6), 0x2C1C40)
            .Rivets(0xFF6C5C, (-2.5f, 10), (2.5f, 10));
        // The cocoon's wrapping and its hanging thread are one path, so both get the same colour
        // and width. The origin is the middle of the cocoon, not its foot, and the thread rises to
        // 40 above it. The scattered lights are drawn last and float in front of everything else.
        pen.Each(
                cocoon =>
                    cocoon
                        .Wash(Oval(0, 0, 9, 17), 0xF0F4EC, 0x94ACA8)
                        .Line("M-8 -6 7 -10M-9 2 8 -3M-7 9 8 5M0 -17V-40", White, 1),
                (-92, 14, 1, 0),
                (98, 8, 0.8f, 0)
            )
            .Rivets(0xC8FFC0, (-30, 10), (44, 4), (-8, -44), (60, 50), (-74, 56), (30, 66), (-40, 40));
    }

    /// <summary>
    /// Shapes passed to Even give only the right half, from the axis outwards and back: the arch
    /// starts at (0, -74) and ends at (0, -55), and its mirror image completes it. The rings on the
    /// floor and the star share the centre y 62, so they move as a group. The club is drawn before
    /// the ogre, whose hand then covers the grip at (33, 26). Belt, horns, brow and eyes must
    /// follow the body, in front of which they lie.
    /// </summary>
    private static void OgresRing(Pen pen) =>
        pen.Sky(0x5C74AC, 0xDCA890, 0xFFDCA8, 0xFFDCA8)
            .Halo(0, -20, 96, 0xFFF0C8, 0.8f)
            .Each(cloud => cloud.Cloud(0xF4D8D0), (-112, -62, 1.1f, 0), (110, -68, 1.3f, 0))
            .Each(peak => peak.Peak(0xA89CB8, 0x8C84A8, 0xF0DCD4), (-84, 16, 0.8f, 0), (92, 16, 0.9f, 0))
            .Wash("M-160 14Q0 2 160 14V90H-160Z", 0xB0B860, 0x7C9448, 0x4C6838)
            .Each(Tree, (-134, 30, 1, 0), (138, 32, 1.1f, 0), (-96, 20, 0.6f, 0))
            .Wash(Even("M0 -74Q58 -70 58 -14V40H40V-12Q38 -52 0 -55"), 0xE4DCCC, 0x8C8490)
            .Both(side => side.Line("M42 6H57M41 -20 56 -26M30 -43 40 -57M12 -53 15 -71", 0x746C7C, 1.4f, 0.8f))
            .Wash(Oval(0, 62, 126, 27), 0xDCCCB0, 0xA08C78)
            .Line(Oval(0, 62, 100, 20), 0x7C6858, 1.8f, 0.7f)
            .Line(Oval(0, 62, 66, 12), 0x7C6858, 1.6f, 0.7f)
            .Flat("M0 52 9 60 40 62 9 64 0 73 -9 64 -40 62 -9 60Z", 0xF3B848)
            .Line("M33 26 52 -30", 0x5C3C28, 9)
            .Wash(
                Even("M0 -40Q12 -40 13 -29L11 -20Q33 -19 36 6L37 26H25L22 8 20 26 22 50H5L3 36H0"),
                0xA88CD0,
                0x54407C
            )
            .Flat(Even("M0 18H21L22 34 14 30 8 38H0"), 0x6C4428)
            .Both(side => side.Line("M10 -36Q19 -37 20 -49", 0xF4E8CC, 4).Line("M4 -21V-27", 0xF4E8CC, 2.4f))
            .Line("M-7 -20H7", 0x2C2040, 2)
            .Rivets(0xFFE060, (-5, -31), (5, -31))
            .Each(stone => stone.Boulder(0xB8ACA4, 0x6C6470), (-86, 80, 1, 0), (96, 84, 1.1f, 0), (70, 40, 0.5f, 0));

    /// <summary>
    /// The stones form a circle through the order of drawing. Four small ones, from 0.5 to 0.62,
    /// stand behind the floor and are drawn before it; four large ones, from 1.15 to 1.5, come
    /// after it and stand in front. Placing a small stone after the floor would break that depth.
    /// The glow in the middle has the same colour as the spirals on the stones, so change both
    /// together.
    /// </summary>
    private static void StandingStones(Pen pen) =>
        pen.Sky(0x6C7CC8, 0xC0A8DC, 0xFFD8D0, 0xFFD8D0)
            .Halo(0, -22, 90, 0xFFF0DC)
            .Each(cloud => cloud.Cloud(White), (-110, -58, 1.1f, 0), (116, -64, 1.3f, 0), (70, -30, 0.6f, 0))
            .Each(peak => peak.Peak(0xB4B4E0, 0x9C9CD0, White), (-128, 24, 0.9f, 0), (132, 24, 1, 0))
            .Wash("M-160 30Q-60 20 0 2Q60 20 160 30V90H-160Z", 0xA4BC84, 0x7CA064, 0x4C7448)
            .Each(Menhir, (-44, 18, 0.62f, -3), (44, 19, 0.6f, 4), (-16, 12, 0.5f, 0), (18, 12, 0.52f, 2))
            .Wash(Oval(0, 46, 66, 17), 0xD8D0DC, 0xA49CB8)
            .Line(Oval(0, 46, 48, 11), 0x7C74A0, 1.6f, 0.7f)
            .Halo(0, 44, 40, 0x9CF0FF, 0.6f)
            .Each(Menhir, (-84, 56, 1.15f, -4), (86, 58, 1.2f, 5), (-132, 84, 1.5f, 3), (136, 86, 1.4f, -4))
            .Wash("M-26 62H26C44 72 20 78 34 90H-46C-20 80 -38 72 -26 62Z", 0xF0E0C8, 0xC8A890)
            .Rivets(
                0xFFB8D0,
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
    /// The origin is the foot of the trunk. The tiers are drawn from the bottom up, each smaller
    /// and overlapping the one below: the first ends at -8 - 26 = -34, while the second already
    /// starts at -23. The top is at -36 - 26 * 0.6 = -51.6, which is the height to reckon with when
    /// a pine is placed. The shade covers only the right side, so the light seems to come from the
    /// left.
    /// </summary>
    private static void Pine(Pen pen) =>
        pen.Flat(Box(-3, -10, 6, 10), 0x3C3430)
            .Each(
                tier => tier.Wash(Even("M0 -26 20 0"), 0x4C9070, 0x245444).Flat("M0 -26 20 0H4Z", 0x143430, 0.35f),
                (0, -8, 1, 0),
                (0, -23, 0.8f, 0),
                (0, -36, 0.6f, 0)
            );

    /// <summary>
    /// A pair of eyes with the origin between them, mirrored from the right one. The halo goes
    /// under the slit so that the eye itself stays sharp.
    /// </summary>
    private static void Stare(Pen pen) =>
        pen.Both(side => side.Halo(5, 0, 6, 0xFFD040).Flat("M2 0 9 -4 8 2Z", 0xFFE880));

    /// <summary>
    /// The origin lies inside the skull, which reaches from y -13 to 7. On the pole of the goblin
    /// camp, at y -42 and scale 1.7, it therefore covers -64 to -30 and hides the top of the pole
    /// at -40.
    /// </summary>
    private static void Skull(Pen pen) =>
        pen.Flat("M-9 -4Q-9 -13 0 -13Q9 -13 9 -4L6 2V7H-6V2Z", 0xF0E8D4)
            .Both(side => side.Flat(Circle(4, -3, 2.5f), 0x2C2434))
            .Line("M-2 3V7M2 3V7", 0x8C8078, 1);

    /// <summary>
    /// Stands on its origin and is 50 high. The shade begins at (1, -48), a point exactly on the
    /// edge from the tip (0, -50) to (6, -38), so it stays within the wood; keep it there if the
    /// tip changes.
    /// </summary>
    private static void Stake(Pen pen) =>
        pen.Wash("M-6 0V-38L0 -50 6 -38V0Z", 0xA8744C, 0x6C442C).Flat("M1 0V-48L6 -38V0Z", 0x3C2428, 0.4f);

    /// <summary>
    /// The poles cross near y -53, just above the tip of the hide at -52, and come first so that
    /// the hide lies over them. The dark opening is a smaller triangle on top of the red one, which
    /// leaves the red visible as a border.
    /// </summary>
    private static void Tipi(Pen pen) =>
        pen.Flat(Oval(0, 0, 36, 6), 0x2C2424, 0.4f)
            .Line("M-6 -62 6 -44M7 -64 -5 -44", 0x5C3C28, 2.4f)
            .Wash("M-32 0 0 -52 32 0Z", 0xB0784C, 0x744830)
            .Flat("M0 -52 32 0H12Z", 0x3C2028, 0.35f)
            .Flat("M-14 0 0 -32 13 0Z", 0xC83028)
            .Flat("M-8 0 0 -22 8 0Z", 0x241824);

    /// <summary>
    /// A bare tree in one path, so its parts share one colour and width. The twig starts at (-9,
    /// -30), which lies on the left branch; if that branch moves, the twig would hang in the air.
    /// </summary>
    private static void Stump(Pen pen) => pen.Line("M0 0V-44M0 -20 -16 -38M0 -28 14 -46M-9 -30 -20 -30", 0x342830, 4);

    /// <summary>
    /// Takes its colours from the caller, so near and far trees can share one shape, and is
    /// therefore called from a lambda instead of being passed to Each directly. The branches use
    /// the shade colour and start inside the trunk, which leaves no gap at the joint.
    /// </summary>
    private static void Trunk(this Pen pen, int lit, int shade) =>
        pen.Wash("M-18 0Q-9 -10 -10 -40L-13 -100H13L9 -40Q9 -10 20 0Z", lit, shade)
            .Line("M-10 -56 -34 -76M9 -48 32 -70", shade, 5);

    /// <summary>
    /// The origin is at the foot and the top is at -62. The ground shadow is moved 4 to the right,
    /// on the same side as the dark face, so both agree about the light. The spiral is a chain of
    /// curves and must come last, because it runs across the edge of that face.
    /// </summary>
    private static void Menhir(Pen pen) =>
        pen.Flat(Oval(4, 0, 22, 4), 0x3C5440, 0.4f)
            .Wash("M-15 0 -13 -50 -3 -62 10 -56 15 0Z", 0xC8C4DC, 0x7C7CA4)
            .Flat("M-3 -62 10 -56 15 0H4Z", 0x44447C, 0.35f)
            .Line("M-2 -30Q-8 -32 -7 -38Q-4 -45 3 -42Q9 -36 4 -28Q-4 -20 -10 -26", 0x9CF0FF, 2);
}
