/*
 * Builds a table of 24 skill icons, each a key with a function that draws the icon on a given pen.
 * Reading All draws nothing: the work starts when a caller picks a recipe and runs it with a pen.
 * Each recipe is one chain of calls, in which Disc lays the background first and the parts follow.
 * At and Turned move whatever comes after them in the chain, while moves made inside a lambda for
 * DrawCopies, DrawAround or BothSides end with that lambda. The recipes share the materials, Arc
 * and Ground, none of which changes after start-up.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// The background colour of an icon shows what the skill does to its target: knock it down, launch it into the air, or
/// stun it.
/// </summary>
internal static class ClassSkillIcons
{
    /// <summary>
    /// Background of the recipes with "knock" in their key. The four colours go from the lightest,
    /// 0xFF9A3D, to the darkest, 0x2A0812, and Launch and Stun keep that order as well; a set
    /// written the other way round would swap light and shade. Ground does not read this material
    /// but has fixed colours of its own, so after a change here the broken earth in
    /// skill_b_knock_1_2, skill_a_knock_1_1 and skill_a_knock_1_2 has to be matched by hand.
    /// </summary>
    private static readonly IconMaterial Knock = new(0xFF9A3D, 0xC93A1E, 0x6A1420, 0x2A0812);
    /// <summary>
    /// Background of the recipes whose key says "air"; no key contains the word "launch". Nothing
    /// checks that key and background agree, since each recipe names its material itself in the
    /// call of Disc. A recipe copied from a knock skill therefore keeps the orange ground until
    /// that argument is changed. skill_b_air_1_2 and skill_a_air_1_2 also pass rays: 0, because
    /// their slashes and gusts already circle the middle and rays behind them would blur the shape.
    /// </summary>
    private static readonly IconMaterial Launch = new(0x6FE0E0, 0x1C94A8, 0x0F4A66, 0x082238);
    /// <summary>
    /// Background of the recipes with "stun" in their key. The hue changes on the way down:
    /// 0xE8B060 and 0x9A5C34 are ochre and brown, 0x4A2650 and 0x1E1030 are purple. Each recipe on
    /// this ground also draws a Burst or a Halo, which sets the main part off from these muted
    /// colours. A new stun icon without either would look flatter than its neighbours.
    /// </summary>
    private static readonly IconMaterial Stun = new(0xE8B060, 0x9A5C34, 0x4A2650, 0x1E1030);
    /// <summary>
    /// One bar of the cage in skill_w_stun_1_2: a zigzag of seven points from y -17 to 18. Its
    /// length fits the gold caps that are drawn after it. The lower cap begins at y 16, while the
    /// outer bars end at 18 and the inner ones, moved by 1 and scaled by 1.05, end at 1 + 18 * 1.05
    /// = 19.9, so the cap hides all four ends. Shorten the zigzag by more than 2 and the outer bars
    /// no longer reach the cap.
    /// </summary>
    private static readonly Outline Arc = "M0 -17 2 -10 -2 -5 2 2 -2 8 1 13 0 18";

    /// <summary>
    /// Each read builds a new table, so a caller that needs many icons should read it once.
    /// Placements add up along a chain: skill_w_knock_1_1 moves to x -14, so the waves placed at
    /// 15, 8 and 2 end up at 1, -6 and -12, and the ball at 0 sits at -14. DrawCopies with a single
    /// placement, as for the left half in skill_b_stun_2_1, puts down a part without moving the
    /// rest of the chain. Both shield halves there contain the same break, -5 10, 3 2, -5 -8, so a
    /// change to it belongs in both.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["skill_b_knock_1_2"] = pen =>
                pen.Disc(Knock)
                    .Burst(-7, 19, size: 27, material: Sunlight)
                    .Ground()
                    .At(2, -3, scale: 0.98f, turn: 32)
                    .Meteor(),
            ["skill_b_air_1_2"] = pen =>
                pen.Disc(Launch, rays: 0)
                    .DrawAround(4, arm => arm.At(7, 0).Slash(radius: 20, from: -70, to: 90, material: Ice))
                    .At(0, 0, scale: 0.76f, turn: 60)
                    .Sword(),
            ["skill_b_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Line("M-30 -12H-12M-32 0H-14M-30 12H-10", colour: Sunlight.Bright, thickness: 3, opacity: 0.8f)
                    .Burst(16, -3, size: 22, material: Sunlight)
                    .At(-1, 1, scale: 0.84f, turn: 14)
                    .Shield(Steel, Red)
                    .Ball(0, -1, radius: 6, material: Gold),
            ["skill_b_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 6, size: 29, material: Sunlight)
                    .DrawCopies(sword => sword.Sword(), (0, -1, Scale: 0.95f, Turn: 215))
                    .InFront()
                    .At(-1, 7, scale: 0.76f, turn: -8)
                    .Skull(),
            ["skill_b_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .Burst(0, 22, size: 20, material: Sunlight)
                    .BothSides(side =>
                        side.RoundedPart("M9 6Q6 -3 14 -4Q17 -13 25 -8Q36 -8 34 6Z", Ice)
                            .Line("M12 -14V-26", colour: White, thickness: 2.4f, opacity: 0.7f)
                    )
                    .InFront()
                    .At(0, -3, scale: 0.92f, turn: 180)
                    .Sword(),
            ["skill_b_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Burst(0, 0, size: 30, material: Sunlight)
                    .DrawCopies(
                        half =>
                            half.RoundedPart("M0 -23Q-9 -17 -19 -17C-20 4 -14 16 0 24L-5 10 3 2 -5 -8Z", Steel)
                                .Trim("M-14 -12H4V16Q-14 8 -14 -12Z", Blue),
                        (-5, 1, Scale: 1, Turn: -14)
                    )
                    .At(6, 2, scale: 1, turn: 16)
                    .RoundedPart("M0 -23Q9 -17 19 -17C20 4 14 16 0 24L-5 10 3 2 -5 -8Z", Steel)
                    .Trim("M14 -12H-8V18Q14 12 14 -12Z", Blue),

            ["skill_a_knock_1_1"] = pen =>
                pen.Disc(Knock)
                    .Ground()
                    .DrawCopies(
                        cut =>
                            cut.Scaled(wide: 1, high: 0.55f).Slash(radius: 30, from: 60, to: 300, material: Sunlight),
                        (0, 7, Scale: 1, Turn: -6)
                    )
                    .At(0, -4, scale: 0.88f, turn: -112)
                    .Sabre(),
            ["skill_a_air_1_1"] = pen =>
                pen.Disc(Launch)
                    .DrawCopies(
                        cut => cut.Slash(radius: 32, from: 110, to: 250, material: Ice),
                        (0, -5, Scale: 1, Turn: 0)
                    )
                    .At(1, -2, scale: 0.92f, turn: 35)
                    .RoundedPart(Symmetric("M0 -9C10 -19 24 -12 29 6Q17 -4 0 5"), Steel)
                    .FacetedPart(Symmetric("M0 -24 2 -20Q7 -16 5 -6L3 10 9 29 0 17"), Ivory)
                    .Trim(Symmetric("M0 -26H8V-14L0 -10"), Red),
            ["skill_a_stun_1_1"] = pen =>
                pen.Disc(Stun)
                    .Line(Circle(10, -10, radius: 15), colour: Sunlight.Body, thickness: 2.4f, opacity: 0.8f)
                    .Burst(10, -10, size: 13, material: Sunlight)
                    .Line("M-24 4 -12 -8M-4 26 8 14", colour: White, thickness: 2.2f, opacity: 0.7f)
                    .At(-9, 9, scale: 0.85f, turn: 32)
                    .Sabre(),
            ["skill_a_knock_1_2"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 20, size: 24, material: Sunlight)
                    .Ground()
                    .BothSides(side => side.InFront().At(-1, -5, scale: 0.88f, turn: 148).Mirrored.Sabre()),
            ["skill_a_air_1_2"] = pen =>
                pen.Disc(Launch, rays: 0)
                    .DrawCopies(
                        gust => gust.Scaled(wide: 1, high: 0.42f).Slash(radius: 26, from: 40, to: 320, material: Ice),
                        (2, 20, Scale: 0.45f, Turn: -8),
                        (-2, 9, Scale: 0.75f, Turn: -8),
                        (0, -5, Scale: 1.05f, Turn: -8)
                    )
                    .DrawCopies(
                        sabre => sabre.Sabre(),
                        (-13, -9, Scale: 0.52f, Turn: -40),
                        (12, -11, Scale: 0.52f, Turn: 30)
                    ),
            ["skill_a_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, -5, radius: 28, colour: 0xFFF0B0)
                    .DrawCopies(cut => cut.Streak(Sunlight), (0, -6, Scale: 1.1f, Turn: 72))
                    .Spark(2, -7, size: 22)
                    .At(0, 13, scale: 0.8f, turn: 72)
                    .Sabre(),
            ["skill_a_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .DrawCopies(
                        heart =>
                            heart.FacetedPart(Motifs.HeartShape, Obsidian).Crease("M0 -10 -5 2 3 9 0 22", opacity: 1),
                        (-4, 10, Scale: 0.8f, Turn: 0)
                    )
                    .Burst(-5, 9, size: 13, material: Sunlight)
                    .InFront()
                    .At(8, -10, scale: 0.8f, turn: 200)
                    .Sabre(),
            ["skill_a_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .DrawCopies(
                        cut => cut.Streak(Ice),
                        (-4, 8, Scale: 0.9f, Turn: 62),
                        (0, 14, Scale: 0.8f, Turn: 106),
                        (12, 4, Scale: 0.8f, Turn: 20)
                    )
                    .BothSides(side => side.At(3, -3, scale: 0.8f, turn: 8).Wing(Ivory))
                    .InFront()
                    .At(-1, -1, scale: 0.72f, turn: -4)
                    .Sabre(),
            ["skill_a_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, radius: 30, colour: 0xE0A0FF)
                    .FacetedPart(Symmetric("M0 -25Q17 -18 17 2L26 22 0 34"), Obsidian)
                    .Fill(Symmetric("M0 -14Q11 -9 10 2L0 11"), Ink)
                    .BothSides(side => side.Fill("M2 -1 9 -5 7 1Z", Teal.Bright))
                    .At(0, 13, scale: 1, turn: 68)
                    .Streak(Violet),

            ["skill_w_knock_1_1"] = pen =>
                pen.Disc(Knock, rays: 0)
                    .At(-14, 0)
                    .DrawCopies(
                        wave => wave.Slash(radius: 24, from: 25, to: 155, material: Violet),
                        (15, 0, Scale: 1.15f, Turn: 0),
                        (8, 0, Scale: 0.95f, Turn: 0),
                        (2, 0, Scale: 0.72f, Turn: 0)
                    )
                    .Halo(0, 0, radius: 17, colour: 0xE0A0FF)
                    .Ball(0, 0, radius: 10, material: Obsidian),
            ["skill_w_air_1_1"] = pen =>
                pen.Disc(Launch)
                    .BothSides(side => side.ThickLine("M8 30C8 14 24 16 23 4C22 -3 14 -1 16 5", Teal, thickness: 3.4f))
                    .FacetedPart(Symmetric("M0 -27 15 -8 6 -9Q3 12 0 30"), Ice)
                    .Spark(-17, -14, size: 4)
                    .Spark(18, -15, size: 3),
            ["skill_w_stun_1_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, radius: 31, colour: 0x8FD2FF)
                    .DrawAround(8, shard => shard.At(0, -20, scale: 0.42f).Crystal(Ice))
                    .ThickLine(Circle(0, 0, radius: 13), Ice, thickness: 4)
                    .DrawAround(3, arm => arm.Line("M0 -7V7", White, thickness: 2.4f)),
            ["skill_w_knock_1_2"] = pen =>
                pen.Disc(Knock)
                    .DrawCopies(
                        tail => tail.Streak(Sunlight),
                        (13, -14, Scale: 0.9f, Turn: 42),
                        (0, -17, Scale: 0.55f, Turn: 42),
                        (17, 0, Scale: 0.55f, Turn: 42)
                    )
                    .Halo(-6, 8, radius: 24, colour: 0xFFF0B0)
                    .Spark(-17, -12, size: 4)
                    .At(-6, 8, scale: 1, turn: 14)
                    .Gem(Star(points: 5, outer: 19, inner: 9), Gold, table: 0.02f),
            ["skill_w_air_1_2"] = pen =>
                pen.Disc(Launch)
                    .Halo(0, 4, radius: 30, colour: 0xFFC46A)
                    .Line(Oval(0, 21, wide: 21, high: 6), Sunlight.Body, thickness: 2.6f)
                    .RoundedPart(
                        "M-11 22Q-7 12 -15 0L-9 3Q-14 -10 -8 -20L-5 -13Q-5 -24 3 -31"
                            + "Q2 -20 7 -15L10 -21Q14 -8 9 1L15 -3Q8 12 11 22Q0 27 -11 22Z",
                        Fire
                    )
                    .Glow("M-5 22Q-7 0 0 -16Q7 0 5 22Z", Sunlight),
            ["skill_w_stun_1_2"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, radius: 34, colour: 0x5A50FF, opacity: 1)
                    .ThickLine(Circle(0, -24, radius: 4), Gold, thickness: 2.4f)
                    .DrawCopies(
                        bar =>
                            bar.Line(Arc, colour: Blue.Light, thickness: 5.5f, opacity: 0.5f)
                                .Line(Arc, Sunlight.Bright, thickness: 2.6f),
                        (-15, 0, Scale: 1, Turn: 0),
                        (-5, 1, Scale: 1.05f, Turn: 0),
                        (5, 1, Scale: 1.05f, Turn: 0),
                        (15, 0, Scale: 1, Turn: 0)
                    )
                    .InFront()
                    .FacetedPart(Symmetric("M0 -22 20 -15V-12"), Gold)
                    .FacetedPart(Symmetric("M0 16H20V20L14 23"), Gold),
            ["skill_w_knock_2_1"] = pen =>
                pen.Disc(Knock)
                    .Burst(0, 0, size: 33, material: Sunlight)
                    .RoundedPart(Circle(0, 0, radius: 19), Violet)
                    .Trim(Circle(0, 0, radius: 15), Obsidian)
                    .Line("M0 -11 7 -3 0 5 -7 -3ZM-7 5 0 12 7 5", Sunlight.Bright, thickness: 2.6f),
            ["skill_w_air_2_1"] = pen =>
                pen.Disc(Launch)
                    .Turned(45)
                    .Halo(0, -8, radius: 26, colour: 0xFFF6C2)
                    .Line(
                        line: Oval(0, 9, wide: 15, high: 4.5f) + Oval(0, 19, wide: 10, high: 3),
                        colour: White,
                        thickness: 2.2f,
                        opacity: 0.85f
                    )
                    .ThickLine("M0 0V34", Gold, thickness: 4)
                    .FacetedPart(Symmetric("M0 -30 8 -9 4 -4 13 1 0 4"), Sunlight)
                    .Spark(-15, -10, size: 5)
                    .Spark(15, -12, size: 4),
            ["skill_w_stun_2_1"] = pen =>
                pen.Disc(Stun)
                    .Halo(0, 0, radius: 32, colour: 0xC235FF)
                    .Turned(24)
                    .RoundedPart(
                        "M0 -31 5 -19 12 -15 10 -6 17 1 9 9 10 17 3 20 0 31 -5 18 -12 14 -10 5 -17 -2 -9 -9 -9 -18 "
                            + "-3 -20Z",
                        Violet
                    )
                    .Fill(Symmetric("M0 -22Q17 0 0 22"), Ink)
                    .Spark(1, -5, size: 5)
                    .Spark(-2, 7, size: 3, colour: Violet.Bright),
        };

    /// <summary>
    /// Broken earth for knock skills, in coordinates where y grows downwards. It fills x -32 to 32
    /// from a jagged upper edge, between y 17 and 22, down to y 32. The two glowing cracks start at
    /// -7 22 and 11 22, which are low points of that edge, and end at y 29, still inside the earth.
    /// If the edge is changed, the cracks have to move with it, or they begin in the air or in the
    /// middle of the ground.
    /// </summary>
    private static Pen Ground(this Pen pen) =>
        pen.Fill("M-32 22 -16 17 -7 22 1 18 11 22 20 17 32 22V32H-32Z", colour: 0x4A1620)
            .Line("M-7 22 -10 29M11 22 14 29", colour: 0xFFC04A, thickness: 2);
}
