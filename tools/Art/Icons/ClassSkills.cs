/*
 * Holds the drawing instructions for 24 skill pictures, as a table from key to a function that
 * takes a pen. Reading All runs none of these functions; a picture comes about when a caller
 * invokes one. Each function is a single chain that starts with Disc, in the material that matches
 * the middle word of the key, and then adds parts on top. A move by At or Turned lasts to the end
 * of its chain, but a move inside a lambda for Each, Around or Both lasts only for that lambda.
 * Knock, Launch, Stun, Arc and Ground are the pieces that several calls share.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The fighting skills. The ground tells what a skill does to its victim, the picture whose it is and how.
/// </summary>
internal static class ClassSkills
{
    /// <summary>
    /// Ground of the pictures with "knock" in their key, from light orange to a red that is nearly
    /// black. The colours are plain 0xRRGGBB numbers given by position, so two swapped values still
    /// compile and the mistake shows only in the picture.
    /// </summary>
    private static readonly Stuff Knock = new(0xFF9A3D, 0xC93A1E, 0x6A1420, 0x2A0812);
    /// <summary>
    /// Ground of the pictures with "air" in their key, so a search of the keys for "launch" finds
    /// nothing. The 0 that skill_b_air_1_2 and skill_a_air_1_2 pass to Disc after this material
    /// turns off the rays; the other air skills leave the argument out and get the default.
    /// </summary>
    private static readonly Stuff Launch = new(0x6FE0E0, 0x1C94A8, 0x0F4A66, 0x082238);
    /// <summary>
    /// Ground of the pictures with "stun" in their key. It runs from ochre and brown into purple,
    /// so violet halos, such as 0xE0A0FF in skill_a_stun_2_1, pick up its dark end, while Sunlight
    /// in the bursts picks up the light one.
    /// </summary>
    private static readonly Stuff Stun = new(0xE8B060, 0x9A5C34, 0x4A2650, 0x1E1030);
    /// <summary>
    /// A zigzag that strays at most 2 to either side. skill_w_stun_1_2 draws it twice for each bar,
    /// first 5.5 wide in half-clear blue and then 2.6 wide in bright Sunlight, which leaves a blue
    /// rim of (5.5 - 2.6) / 2 = 1.45 on each side. The order matters, as blue on top would dull the
    /// core. Sharing one outline keeps the core in the middle of its glow.
    /// </summary>
    private static readonly Outline Arc = "M0 -17 2 -10 -2 -5 2 2 -2 8 1 13 0 18";

    /// <summary>
    /// Numbers go by position: At and the tuples for Each take x, y, scale and turn in degrees, and
    /// Slash takes a radius and two angles. In skill_a_air_1_2 one flattened slash of radius 26 is
    /// scaled by 0.45, 0.75 and 1.05 at y 20, 9 and -5, so the radius grows upwards from 11.7 to
    /// 19.5 and 27.3 and the three form a funnel. In skill_w_stun_1_1 the line from -7 to 7 crosses
    /// the centre, so three turned copies give six arms, while the eight shards lie off the centre
    /// and give eight.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["skill_b_knock_1_2"] = pen =>
                pen.Disc(Knock).Burst(-7, 19, 27, Sunlight).Ground().At(2, -3, 0.98f, 32).Meteor(),
            ["skill_b_air_1_2"] = pen =>
                pen.Disc(Launch, 0).Around(4, arm => arm.At(7, 0).Slash(20, -70, 90, Ice)).At(0, 0, 0.76f, 60).Sword(),
            ["skill_b_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Line("M-30 -12H-12M-32 0H-14M-30 12H-10", Sunlight.Bright, 3, 0.8f)
                    .Burst(16, -3, 22, Sunlight)
                    .At(-1, 1, 0.84f, 14)
                    .Shield(Steel, Red)
                    .Ball(0, -1, 6, Gold),
            ["skill_b_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 6, 29, Sunlight)
                    .Each(sword => sword.Sword(), (0, -1, 0.95f, 215))
                    .InFront()
                    .At(-1, 7, 0.76f, -8)
                    .Skull(),
            ["skill_b_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .Burst(0, 22, 20, Sunlight)
                    .Both(side =>
                        side.Soft("M9 6Q6 -3 14 -4Q17 -13 25 -8Q36 -8 34 6Z", Ice)
                            .Line("M12 -14V-26", White, 2.4f, 0.7f)
                    )
                    .InFront()
                    .At(0, -3, 0.92f, 180)
                    .Sword(),
            ["skill_b_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Burst(0, 0, 30, Sunlight)
                    .Each(
                        half =>
                            half.Soft("M0 -23Q-9 -17 -19 -17C-20 4 -14 16 0 24L-5 10 3 2 -5 -8Z", Steel)
                                .Trim("M-14 -12H4V16Q-14 8 -14 -12Z", Blue),
                        (-5, 1, 1, -14)
                    )
                    .At(6, 2, 1, 16)
                    .Soft("M0 -23Q9 -17 19 -17C20 4 14 16 0 24L-5 10 3 2 -5 -8Z", Steel)
                    .Trim("M14 -12H-8V18Q14 12 14 -12Z", Blue),

            ["skill_a_knock_1_1"] = pen =>
                pen.Disc(Knock)
                    .Ground()
                    .Each(cut => cut.Stretched(1, 0.55f).Slash(30, 60, 300, Sunlight), (0, 7, 1, -6))
                    .At(0, -4, 0.88f, -112)
                    .Sabre(),
            ["skill_a_air_1_1"] = pen =>
                pen.Disc(Launch)
                    .Each(cut => cut.Slash(32, 110, 250, Ice), (0, -5, 1, 0))
                    .At(1, -2, 0.92f, 35)
                    .Soft(Even("M0 -9C10 -19 24 -12 29 6Q17 -4 0 5"), Steel)
                    .Part(Even("M0 -24 2 -20Q7 -16 5 -6L3 10 9 29 0 17"), Ivory)
                    .Trim(Even("M0 -26H8V-14L0 -10"), Red),
            ["skill_a_stun_1_1"] = pen =>
                pen.Disc(Stun)
                    .Line(Circle(10, -10, 15), Sunlight.Body, 2.4f, 0.8f)
                    .Burst(10, -10, 13, Sunlight)
                    .Line("M-24 4 -12 -8M-4 26 8 14", White, 2.2f, 0.7f)
                    .At(-9, 9, 0.85f, 32)
                    .Sabre(),
            ["skill_a_knock_1_2"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 20, 24, Sunlight)
                    .Ground()
                    .Both(side => side.InFront().At(-1, -5, 0.88f, 148).Mirrored.Sabre()),
            ["skill_a_air_1_2"] = pen =>
                pen.Disc(Launch, 0)
                    .Each(
                        gust => gust.Stretched(1, 0.42f).Slash(26, 40, 320, Ice),
                        (2, 20, 0.45f, -8),
                        (-2, 9, 0.75f, -8),
                        (0, -5, 1.05f, -8)
                    )
                    .Each(sabre => sabre.Sabre(), (-13, -9, 0.52f, -40), (12, -11, 0.52f, 30)),
            ["skill_a_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, -5, 28, 0xFFF0B0)
                    .Each(cut => cut.Streak(Sunlight), (0, -6, 1.1f, 72))
                    .Spark(2, -7, 22)
                    .At(0, 13, 0.8f, 72)
                    .Sabre(),
            ["skill_a_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .Each(
                        heart => heart.Part(Motifs.HeartShape, Obsidian).Crease("M0 -10 -5 2 3 9 0 22", 1),
                        (-4, 10, 0.8f, 0)
                    )
                    .Burst(-5, 9, 13, Sunlight)
                    .InFront()
                    .At(8, -10, 0.8f, 200)
                    .Sabre(),
            ["skill_a_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .Each(cut => cut.Streak(Ice), (-4, 8, 0.9f, 62), (0, 14, 0.8f, 106), (12, 4, 0.8f, 20))
                    .Both(side => side.At(3, -3, 0.8f, 8).Wing(Ivory))
                    .InFront()
                    .At(-1, -1, 0.72f, -4)
                    .Sabre(),
            ["skill_a_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, 30, 0xE0A0FF)
                    .Part(Even("M0 -25Q17 -18 17 2L26 22 0 34"), Obsidian)
                    .Flat(Even("M0 -14Q11 -9 10 2L0 11"), Ink)
                    .Both(side => side.Flat("M2 -1 9 -5 7 1Z", Teal.Bright))
                    .At(0, 13, 1, 68)
                    .Streak(Violet),

            ["skill_w_knock_1_1"] = pen =>
                pen.Disc(Knock, 0)
                    .At(-14, 0)
                    .Each(
                        wave => wave.Slash(24, 25, 155, Violet),
                        (15, 0, 1.15f, 0),
                        (8, 0, 0.95f, 0),
                        (2, 0, 0.72f, 0)
                    )
                    .Halo(0, 0, 17, 0xE0A0FF)
                    .Ball(0, 0, 10, Obsidian),
            ["skill_w_air_1_1"] = pen =>
                pen.Disc(Launch)
                    .Both(side => side.Cord("M8 30C8 14 24 16 23 4C22 -3 14 -1 16 5", Teal, 3.4f))
                    .Part(Even("M0 -27 15 -8 6 -9Q3 12 0 30"), Ice)
                    .Spark(-17, -14, 4)
                    .Spark(18, -15, 3),
            ["skill_w_stun_1_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, 31, 0x8FD2FF)
                    .Around(8, shard => shard.At(0, -20, 0.42f).Crystal(Ice))
                    .Cord(Circle(0, 0, 13), Ice, 4)
                    .Around(3, arm => arm.Line("M0 -7V7", White, 2.4f)),
            ["skill_w_knock_1_2"] = pen =>
                pen.Disc(Knock)
                    .Each(tail => tail.Streak(Sunlight), (13, -14, 0.9f, 42), (0, -17, 0.55f, 42), (17, 0, 0.55f, 42))
                    .Halo(-6, 8, 24, 0xFFF0B0)
                    .Spark(-17, -12, 4)
                    .At(-6, 8, 1, 14)
                    .Gem(Star(5, 19, 9), Gold, 0.02f),
            ["skill_w_air_1_2"] = pen =>
                pen.Disc(Launch)
                    .Halo(0, 4, 30, 0xFFC46A)
                    .Line(Oval(0, 21, 21, 6), Sunlight.Body, 2.6f)
                    .Soft(
                        "M-11 22Q-7 12 -15 0L-9 3Q-14 -10 -8 -20L-5 -13Q-5 -24 3 -31"
                            + "Q2 -20 7 -15L10 -21Q14 -8 9 1L15 -3Q8 12 11 22Q0 27 -11 22Z",
                        Fire
                    )
                    .Glow("M-5 22Q-7 0 0 -16Q7 0 5 22Z", Sunlight),
            ["skill_w_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, 34, 0x5A50FF, 1)
                    .Cord(Circle(0, -24, 4), Gold, 2.4f)
                    .Each(
                        bar => bar.Line(Arc, Blue.Light, 5.5f, 0.5f).Line(Arc, Sunlight.Bright, 2.6f),
                        (-15, 0, 1, 0),
                        (-5, 1, 1.05f, 0),
                        (5, 1, 1.05f, 0),
                        (15, 0, 1, 0)
                    )
                    .InFront()
                    .Part(Even("M0 -22 20 -15V-12"), Gold)
                    .Part(Even("M0 16H20V20L14 23"), Gold),
            ["skill_w_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 0, 33, Sunlight)
                    .Soft(Circle(0, 0, 19), Violet)
                    .Trim(Circle(0, 0, 15), Obsidian)
                    .Line("M0 -11 7 -3 0 5 -7 -3ZM-7 5 0 12 7 5", Sunlight.Bright, 2.6f),
            ["skill_w_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .Turned(45)
                    .Halo(0, -8, 26, 0xFFF6C2)
                    .Line(Oval(0, 9, 15, 4.5f) + Oval(0, 19, 10, 3), White, 2.2f, 0.85f)
                    .Cord("M0 0V34", Gold, 4)
                    .Part(Even("M0 -30 8 -9 4 -4 13 1 0 4"), Sunlight)
                    .Spark(-15, -10, 5)
                    .Spark(15, -12, 4),
            ["skill_w_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, 32, 0xC235FF)
                    .Turned(24)
                    .Soft(
                        "M0 -31 5 -19 12 -15 10 -6 17 1 9 9 10 17 3 20 0 31 -5 18 -12 14 -10 5 -17 -2 -9 -9 -9 -18 "
                            + "-3 -20Z",
                        Violet
                    )
                    .Flat(Even("M0 -22Q17 0 0 22"), Ink)
                    .Spark(1, -5, 5)
                    .Spark(-2, 7, 3, Violet.Bright),
        };

    /// <summary>
    /// Draws in the frame of the pen it gets, so the recipes call it before any At in their chain;
    /// after the At of the sabre in skill_a_knock_1_1 the earth would shrink and turn with the
    /// blade. Where there is a Burst near the ground, Ground follows it, so that the earth hides
    /// the lower part of the blast. The pen comes back for further calls.
    /// </summary>
    private static Pen Ground(this Pen pen) =>
        pen.Flat("M-32 22 -16 17 -7 22 1 18 11 22 20 17 32 22V32H-32Z", 0x4A1620)
            .Line("M-7 22 -10 29M11 22 14 29", 0xFFC04A, 2);
}
