/*
 * Maps skill ids to drawing recipes, each a function that takes a pen and chains drawing calls on
 * it. Nothing is drawn while the table is built; the shapes reach a sheet only when a recipe is
 * run with that sheet's pen. A recipe lays down a coloured disc first and then stacks its motif on
 * it, so the order of the calls is the order of depth, from back to front. The four shared
 * materials tie the icons into groups, and the private pen extensions hold the longer drawings so
 * that their entries stay short.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Coordinates are relative to the middle of the picture, with y growing downwards. On an SvgSheet
/// of the default 64 by 64 the pen starts at (32, 32), so -32 and 32 are the edges, and a mark at
/// (0, -18) lands at (32, 14) on the sheet. A motif that comes near 32 in any direction has little
/// room left for its outline.
/// </summary>
internal static class TalentIcons
{
    /// <summary>
    /// Four RGB colours that run from light to dark; keep that order when changing them, as in the
    /// three materials below. It colours the disc behind five recipes, so one edit here changes all
    /// five icons together.
    /// </summary>
    private static readonly IconMaterial Offence = new(0xE06A78, 0x9A2A48, 0x501634, 0x220A1C);
    /// <summary>
    /// The blue disc of five recipes. Motifs on it are mostly pale, such as steel, ivory and rose,
    /// which stand out against the dark end of this range.
    /// </summary>
    private static readonly IconMaterial Defence = new(0x7FB4FF, 0x3462C4, 0x1C3078, 0x0C1438);
    /// <summary>
    /// The green disc of five recipes. One of them, skill_second_wind, passes zero rays, which
    /// leaves the ground plain behind its two large gusts.
    /// </summary>
    private static readonly IconMaterial Support = new(0x9AE08A, 0x38944E, 0x16503A, 0x08241E);
    /// <summary>
    /// The violet disc of seven recipes: the three item skills and the four ancient ones. The
    /// ancient ones also ask for 12 rays, which sets them apart from the item skills on the same
    /// colour.
    /// </summary>
    private static readonly IconMaterial Ancient = new(0xD59BFF, 0x8538D8, 0x40148A, 0x1A0840);

    /// <summary>
    /// Each read builds a new table, so a caller that needs many icons should keep the result.
    /// Entries are set by key, not added, so with a dictionary a repeated id would replace the
    /// earlier recipe without an error. Some shapes depend on a count: in skill_arcane_veil a rib
    /// ends at (9.5, -5.5), which is 11 from the middle and 60 degrees from its own bend at (0,
    /// -11). With six copies each rib therefore ends at the bend of the next, and the ribs close
    /// into a hexagon; another count would leave gaps.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["skill_giants_strength"] = pen =>
                pen.Disc(Offence)
                    .Burst(0, -6, size: 27, material: Fire)
                    .Fist(Bronze)
                    .RoundedPart(Box(-13, 16, width: 26, height: 9), Steel),
            ["skill_iron_skin"] = pen =>
                pen.Disc(Defence)
                    .FacetedPart(Symmetric("M0 -15 8 -21 22 -16 24 -4 16 -2 13 20 0 24"), Steel)
                    .Crease("M-16 -3Q-7 3 0 -2Q7 3 16 -3M-11 8H11M-10 15H10")
                    .Spark(-12, -12, size: 7),
            ["skill_second_wind"] = pen =>
                pen.Disc(Support, rays: 0)
                    .DrawAround(2, gust => gust.Slash(radius: 27, from: -70, to: 90, material: Teal))
                    .At(0, 1, scale: 0.7f)
                    .FacetedPart(Motifs.HeartShape, Red)
                    .Line("M-17 -2H-8L-4 -9 2 9 6 -2H17", White, thickness: 3.6f),
            ["skill_keen_edge"] = pen =>
                pen.Disc(Offence)
                    .DrawCopies(sabre => sabre.Sabre(), (-6, 7, Scale: 1.15f, Turn: 28))
                    .Spark(5, -14, size: 15)
                    .Spark(16, 6, size: 6),
            ["skill_wind_step"] = pen =>
                pen.Disc(Defence)
                    .Line("M-28 10H-14M-24 18H-10", colour: White, thickness: 2.6f, opacity: 0.8f)
                    .At(2, 0, scale: 1, turn: 14)
                    .RoundedPart("M-9 -19H8L6 3Q20 6 21 17H-10Z", Teal)
                    .Trim(Box(-12, 13, width: 36, height: 6), Ivory)
                    .Trim(Box(-12, -21, width: 24, height: 7), Ivory)
                    .At(-3, -1, scale: 0.8f)
                    .Mirrored.Wing(Ivory),
            ["skill_bloodthirst"] = pen =>
                pen.Disc(Support)
                    .DrawCopies(drop => drop.RoundedPart(Motifs.DropShape, Red), (0, -14, Scale: 0.5f, Turn: 0))
                    .RoundedPart(Oval(0, -1, wide: 18, high: 4.5f), Red)
                    .FacetedPart(Symmetric("M0 2Q12 2 18 -1Q17 13 3.5 16V20L11 24V26"), Gold)
                    .Jewel(0, 9, size: 4, material: Red),
            ["skill_element_mastery"] = pen =>
                pen.Disc(Offence)
                    .Line(Circle(0, 0, radius: 18), Gold.Bright, thickness: 2.4f)
                    .Spark(0, 0, size: 10)
                    .Ball(0, -18, radius: 8, material: Fire)
                    .Ball(17, -6, radius: 8, material: Ice)
                    .Ball(11, 15, radius: 8, material: Blue)
                    .Ball(-11, 15, radius: 8, material: Green)
                    .Ball(-17, -6, radius: 8, material: Violet),
            ["skill_arcane_veil"] = pen =>
                pen.Disc(Defence)
                    .RoundedPart(RegularPolygon(corners: 6, radius: 26), Violet)
                    .Trim(RegularPolygon(corners: 6, radius: 20), Obsidian)
                    .DrawAround(6, rib => rib.Line("M0 -20V-11L9.5 -5.5", Violet.Bright, thickness: 1.8f))
                    .Halo(0, 0, radius: 13, colour: 0xEBC8FF)
                    .Spark(0, 0, size: 9),
            ["skill_piercing_insight"] = pen =>
                pen.Disc(Support)
                    .Turned(45)
                    .ThickLine("M0 4V29", Leather, thickness: 3.6f)
                    .RoundedPart(Oval(0, 4, wide: 21, high: 9), Steel)
                    .Fill(Oval(0, 4, wide: 7, high: 3), Ink)
                    .ThickLine("M0 3V-12", Leather, thickness: 3.6f)
                    .FacetedPart(Symmetric("M0 -29 9 -10 0 -13"), Gold),
            ["skill_weapon_training"] = pen =>
                pen.Disc(Offence)
                    .BothSides(side => side.InFront().At(0, 0, scale: 0.88f, turn: 42).Sword(Leather, Iron)),
            ["skill_killer_instinct"] = pen =>
                pen.Disc(Offence)
                    .Line(Circle(0, 0, radius: 23), Gold.Bright, thickness: 2.6f)
                    .DrawAround(4, tick => tick.Line("M0 -29V-20", Gold.Light, thickness: 3))
                    .At(0, 0, scale: 0.8f)
                    .Skull()
                    .Rivets(Red.Bright, (-9, 1), (9, 1)),
            ["skill_armour_training"] = pen =>
                pen.Disc(Defence)
                    .At(0, 1, scale: 0.92f)
                    .Shield(Steel, Leather)
                    .Trim(Symmetric("M0 -9 18 3V11L0 -1"), Gold),
            ["skill_composure"] = pen =>
                pen.Disc(Defence)
                    .Line(Oval(0, 17, wide: 22, high: 5), colour: Ice.Bright, thickness: 2, opacity: 0.8f)
                    .At(0, 15)
                    .DrawCopies(
                        petal => petal.FacetedPart(Symmetric("M0 -32C13 -20 11 -6 0 0"), Rose),
                        (0, 0, Scale: 0.8f, Turn: -68),
                        (0, 0, Scale: 0.8f, Turn: 68),
                        (0, 0, Scale: 0.95f, Turn: -34),
                        (0, 0, Scale: 0.95f, Turn: 34)
                    )
                    .FacetedPart(Symmetric("M0 -36C13 -22 11 -6 0 0"), Ivory),
            ["skill_vigour"] = pen =>
                pen.Disc(Support)
                    .DrawCopies(heart => heart.FacetedPart(Motifs.HeartShape, Red), (0, 2, Scale: 0.92f, Turn: 0))
                    .At(0, 0, scale: 0.95f)
                    .Arrow(Sunlight),
            ["skill_hawk_eye"] = pen =>
                pen.Disc(Support)
                    .RoundedPart("M-26 24C-26 -4 -18 -21 2 -20Q13 -19 15 -9L8 8Q4 18 8 32H-20Z", Leather)
                    .Trim("M-30 22 -16 12 -13 18 -4 4 12 0V34H-30Z", Ivory)
                    .RoundedPart("M10 -11C22 -12 28 -2 23 10Q20 3 5 4Z", Gold)
                    .Ball(-1, -7, radius: 5, material: Gold)
                    .Fill(Circle(0, -7, radius: 2.4f), Ink)
                    .Line("M-9 -14 8 -9", Ink, thickness: 3),

            ["skill_b_item"] = pen =>
                pen.Disc(Ancient)
                    .Burst(11, -11, size: 21, material: Sunlight)
                    .At(0, 0, scale: 0.92f, turn: 45)
                    .Sword(Gold, Violet)
                    .Jewel(0, 11, size: 5, material: Teal),
            ["skill_a_item"] = pen =>
                pen.Disc(Ancient)
                    .Slash(radius: 28, from: -80, to: 80, material: Sunlight)
                    .DrawCopies(
                        sabre => sabre.Sabre(Gold),
                        (-9, 6, Scale: 0.7f, Turn: -42),
                        (9, 6, Scale: 0.7f, Turn: 26),
                        (0, 3, Scale: 0.78f, Turn: -8)
                    ),
            ["skill_w_item"] = pen =>
                pen.Disc(Ancient)
                    .Burst(0, -8, size: 26, material: Teal)
                    .ThickLine("M0 4V34", Gold, thickness: 5)
                    .BothSides(side => side.RoundedPart("M0 10Q18 6 15 -15Q11 0 0 2Z", Gold))
                    .At(0, -10, scale: 0.6f)
                    .Crystal(Teal),

            ["skill_ancient_andarasa"] = pen => pen.Disc(Ancient, rays: 12).Horns(),
            ["skill_ancient_britrah"] = pen => pen.Disc(Ancient, rays: 12).Serpent(),
            ["skill_ancient_legend"] = pen => pen.Disc(Ancient, rays: 12).FiveBlades(),
            ["skill_ancient_final"] = pen =>
                pen.Disc(Ancient, rays: 12)
                    .Halo(0, -4, radius: 30, colour: 0xFFF0B0)
                    .BothSides(side => side.At(4, 5, scale: 0.88f, turn: 6).Wing(Gold))
                    .InFront()
                    .Gem(Symmetric("M0 -22 11 -2 0 24"), Teal)
                    .Spark(-3, -9, size: 7),
        };

    /// <summary>
    /// The horns come first so that the mask covers their roots. One horn and one eye are enough,
    /// because BothSides draws the other side as a mirror image; the mask and the jewel sit on the
    /// axis and are drawn once. The eyes must follow the mask or it would hide them.
    /// </summary>
    private static void Horns(this Pen pen) =>
        pen.BothSides(side => side.RoundedPart(AncientSigns.Horn, Ivory))
            .FacetedPart(AncientSigns.Mask, Gold)
            .BothSides(side => side.Fill(AncientSigns.MaskEye, Ink))
            .Jewel(0, -5, size: 4.5f, material: Red);

    /// <summary>
    /// The head is painted after the coil and so lies on top of it, and the eye must follow the
    /// head for the same reason. The green ball goes last, a little below the middle at (0, 4), in
    /// front of the coils.
    /// </summary>
    private static void Serpent(this Pen pen) =>
        pen.RoundedPart(AncientSigns.Coil, Gold)
            .RoundedPart(AncientSigns.SerpentHead, Gold)
            .Fill(AncientSigns.SerpentEye, Red.Dark)
            .Ball(0, 4, radius: 6, material: Green);

    /// <summary>
    /// Draws one blade pointing up, with its gold guard, and repeats the pair five times, 72
    /// degrees apart. The guard reaches from y -13 to -5, while the red ball has a radius of 6.5,
    /// so the ball overlaps the inner edge of each guard by 1.5 and hides the place where the five
    /// arms meet. It has to be drawn last for that.
    /// </summary>
    private static void FiveBlades(this Pen pen) =>
        pen.DrawAround(5, arm =>
                arm.FacetedPart(AncientSigns.Blade, Steel).Trim(Box(-10, -13, width: 20, height: 8), Gold)
            )
            .Ball(0, 0, radius: 6.5f, material: Red);
}
