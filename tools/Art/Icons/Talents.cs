/*
 * Holds the drawing recipes of the passive skills, weapon powers and ancient forces, looked up by
 * skill id. A recipe is a function over a pen: it runs when it is handed one, and every call in
 * its chain passes a pen on to the next. The chain starts with the disc and ends with the
 * highlights, because later marks cover earlier ones. Materials declared at the top give related
 * skills the same ground, while the extensions at the bottom draw the larger ancient signs and are
 * called from the table.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>The skills that are not chosen for a fight: passives, powers of weapons, and the ancient forces.</summary>
internal static class Talents
{
    /// <summary>
    /// The red ground of five recipes. The constructor takes its colours from the lightest to the
    /// darkest, here from 0xE06A78 down to 0x220A1C, and the other grounds follow the same order.
    /// </summary>
    private static readonly Stuff Offence = new(0xE06A78, 0x9A2A48, 0x501634, 0x220A1C);
    /// <summary>
    /// The blue ground of five recipes, among them the veil, the boot and the shield.
    /// </summary>
    private static readonly Stuff Defence = new(0x7FB4FF, 0x3462C4, 0x1C3078, 0x0C1438);
    /// <summary>
    /// The green ground of five recipes. The second argument of Disc is left out in four of them
    /// and is 0 in skill_second_wind.
    /// </summary>
    private static readonly Stuff Support = new(0x9AE08A, 0x38944E, 0x16503A, 0x08241E);
    /// <summary>
    /// The violet ground of seven recipes. It is shared by the item skills and the ancient forces,
    /// so a change of colour here touches both groups.
    /// </summary>
    private static readonly Stuff Ancient = new(0xD59BFF, 0x8538D8, 0x40148A, 0x1A0840);

    /// <summary>
    /// The property creates the whole table again on each read, though without drawing anything.
    /// Arguments go by position: a placement in Each is x, y, scale and turn in degrees, so (-6, 7,
    /// 1.15f, 28) moves the sabre left and down, enlarges it and turns it by 28. Positions that
    /// belong together are written out by hand: the five balls of skill_element_mastery lie about
    /// 18 from the middle, on the circle of radius 18 (17 and -6 give 18.03). If that circle
    /// changes, the balls must be moved as well.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["skill_giants_strength"] = pen =>
                pen.Disc(Offence).Burst(0, -6, 27, Fire).Fist(Bronze).Soft(Box(-13, 16, 26, 9), Steel),
            ["skill_iron_skin"] = pen =>
                pen.Disc(Defence)
                    .Part(Even("M0 -15 8 -21 22 -16 24 -4 16 -2 13 20 0 24"), Steel)
                    .Crease("M-16 -3Q-7 3 0 -2Q7 3 16 -3M-11 8H11M-10 15H10")
                    .Spark(-12, -12, 7),
            ["skill_second_wind"] = pen =>
                pen.Disc(Support, 0)
                    .Around(2, gust => gust.Slash(27, -70, 90, Teal))
                    .At(0, 1, 0.7f)
                    .Part(Motifs.HeartShape, Red)
                    .Line("M-17 -2H-8L-4 -9 2 9 6 -2H17", White, 3.6f),
            ["skill_keen_edge"] = pen =>
                pen.Disc(Offence).Each(sabre => sabre.Sabre(), (-6, 7, 1.15f, 28)).Spark(5, -14, 15).Spark(16, 6, 6),
            ["skill_wind_step"] = pen =>
                pen.Disc(Defence)
                    .Line("M-28 10H-14M-24 18H-10", White, 2.6f, 0.8f)
                    .At(2, 0, 1, 14)
                    .Soft("M-9 -19H8L6 3Q20 6 21 17H-10Z", Teal)
                    .Trim(Box(-12, 13, 36, 6), Ivory)
                    .Trim(Box(-12, -21, 24, 7), Ivory)
                    .At(-3, -1, 0.8f)
                    .Mirrored.Wing(Ivory),
            ["skill_bloodthirst"] = pen =>
                pen.Disc(Support)
                    .Each(drop => drop.Soft(Motifs.DropShape, Red), (0, -14, 0.5f, 0))
                    .Soft(Oval(0, -1, 18, 4.5f), Red)
                    .Part(Even("M0 2Q12 2 18 -1Q17 13 3.5 16V20L11 24V26"), Gold)
                    .Jewel(0, 9, 4, Red),
            ["skill_element_mastery"] = pen =>
                pen.Disc(Offence)
                    .Line(Circle(0, 0, 18), Gold.Bright, 2.4f)
                    .Spark(0, 0, 10)
                    .Ball(0, -18, 8, Fire)
                    .Ball(17, -6, 8, Ice)
                    .Ball(11, 15, 8, Blue)
                    .Ball(-11, 15, 8, Green)
                    .Ball(-17, -6, 8, Violet),
            ["skill_arcane_veil"] = pen =>
                pen.Disc(Defence)
                    .Soft(Regular(6, 26), Violet)
                    .Trim(Regular(6, 20), Obsidian)
                    .Around(6, rib => rib.Line("M0 -20V-11L9.5 -5.5", Violet.Bright, 1.8f))
                    .Halo(0, 0, 13, 0xEBC8FF)
                    .Spark(0, 0, 9),
            ["skill_piercing_insight"] = pen =>
                pen.Disc(Support)
                    .Turned(45)
                    .Cord("M0 4V29", Leather, 3.6f)
                    .Soft(Oval(0, 4, 21, 9), Steel)
                    .Flat(Oval(0, 4, 7, 3), Ink)
                    .Cord("M0 3V-12", Leather, 3.6f)
                    .Part(Even("M0 -29 9 -10 0 -13"), Gold),
            ["skill_weapon_training"] = pen =>
                pen.Disc(Offence).Both(side => side.InFront().At(0, 0, 0.88f, 42).Sword(Leather, Iron)),
            ["skill_killer_instinct"] = pen =>
                pen.Disc(Offence)
                    .Line(Circle(0, 0, 23), Gold.Bright, 2.6f)
                    .Around(4, tick => tick.Line("M0 -29V-20", Gold.Light, 3))
                    .At(0, 0, 0.8f)
                    .Skull()
                    .Rivets(Red.Bright, (-9, 1), (9, 1)),
            ["skill_armour_training"] = pen =>
                pen.Disc(Defence).At(0, 1, 0.92f).Shield(Steel, Leather).Trim(Even("M0 -9 18 3V11L0 -1"), Gold),
            ["skill_composure"] = pen =>
                pen.Disc(Defence)
                    .Line(Oval(0, 17, 22, 5), Ice.Bright, 2, 0.8f)
                    .At(0, 15)
                    .Each(
                        petal => petal.Part(Even("M0 -32C13 -20 11 -6 0 0"), Rose),
                        (0, 0, 0.8f, -68),
                        (0, 0, 0.8f, 68),
                        (0, 0, 0.95f, -34),
                        (0, 0, 0.95f, 34)
                    )
                    .Part(Even("M0 -36C13 -22 11 -6 0 0"), Ivory),
            ["skill_vigour"] = pen =>
                pen.Disc(Support)
                    .Each(heart => heart.Part(Motifs.HeartShape, Red), (0, 2, 0.92f, 0))
                    .At(0, 0, 0.95f)
                    .Arrow(Sunlight),
            ["skill_hawk_eye"] = pen =>
                pen.Disc(Support)
                    .Soft("M-26 24C-26 -4 -18 -21 2 -20Q13 -19 15 -9L8 8Q4 18 8 32H-20Z", Leather)
                    .Trim("M-30 22 -16 12 -13 18 -4 4 12 0V34H-30Z", Ivory)
                    .Soft("M10 -11C22 -12 28 -2 23 10Q20 3 5 4Z", Gold)
                    .Ball(-1, -7, 5, Gold)
                    .Flat(Circle(0, -7, 2.4f), Ink)
                    .Line("M-9 -14 8 -9", Ink, 3),

            ["skill_b_item"] = pen =>
                pen.Disc(Ancient)
                    .Burst(11, -11, 21, Sunlight)
                    .At(0, 0, 0.92f, 45)
                    .Sword(Gold, Violet)
                    .Jewel(0, 11, 5, Teal),
            ["skill_a_item"] = pen =>
                pen.Disc(Ancient)
                    .Slash(28, -80, 80, Sunlight)
                    .Each(sabre => sabre.Sabre(Gold), (-9, 6, 0.7f, -42), (9, 6, 0.7f, 26), (0, 3, 0.78f, -8)),
            ["skill_w_item"] = pen =>
                pen.Disc(Ancient)
                    .Burst(0, -8, 26, Teal)
                    .Cord("M0 4V34", Gold, 5)
                    .Both(side => side.Soft("M0 10Q18 6 15 -15Q11 0 0 2Z", Gold))
                    .At(0, -10, 0.6f)
                    .Crystal(Teal),

            ["skill_ancient_andarasa"] = pen => pen.Disc(Ancient, 12).Horns(),
            ["skill_ancient_britrah"] = pen => pen.Disc(Ancient, 12).Serpent(),
            ["skill_ancient_legend"] = pen => pen.Disc(Ancient, 12).FiveBlades(),
            ["skill_ancient_final"] = pen =>
                pen.Disc(Ancient, 12)
                    .Halo(0, -4, 30, 0xFFF0B0)
                    .Both(side => side.At(4, 5, 0.88f, 6).Wing(Gold))
                    .InFront()
                    .Gem(Even("M0 -22 11 -2 0 24"), Teal)
                    .Spark(-3, -9, 7),
        };

    /// <summary>
    /// Painted from back to front: horns, mask, eyes, jewel. The mask hides the lower ends of the
    /// horns, and the eyes would vanish under it if they came earlier. Both mirrors its part about
    /// the vertical axis, so Horn and MaskEye need to describe one side only.
    /// </summary>
    private static void Horns(this Pen pen) =>
        pen.Both(side => side.Soft(Signs.Horn, Ivory))
            .Part(Signs.Mask, Gold)
            .Both(side => side.Flat(Signs.MaskEye, Ink))
            .Jewel(0, -5, 4.5f, Red);

    /// <summary>
    /// Coil and head share one material, so only the order and the outlines separate them: the head
    /// goes over the coil, then the eye over the head. The ball comes last and covers whatever part
    /// of the coil lies around (0, 4).
    /// </summary>
    private static void Serpent(this Pen pen) =>
        pen.Soft(Signs.Coil, Gold).Soft(Signs.SerpentHead, Gold).Flat(Signs.SerpentEye, Red.Dark).Ball(0, 4, 6, Green);

    /// <summary>
    /// Around repeats the arm at steps of 360 / 5 = 72 degrees, with the blade and its guard drawn
    /// together in each step. The guard is a box from x -10 to 10 and y -13 to -5. The final ball,
    /// of radius 6.5, reaches past its inner edge and covers the joint, so a smaller ball than 5
    /// would leave a hole in the middle.
    /// </summary>
    private static void FiveBlades(this Pen pen) =>
        pen.Around(5, arm => arm.Part(Signs.Blade, Steel).Trim(Box(-10, -13, 20, 8), Gold)).Ball(0, 0, 6.5f, Red);
}
