/*
 * Holds the drawing recipes for the rank icons of mercenaries and commanders and for two team
 * marks, each a lambda stored under the icon's name. Reading the table draws nothing: a caller
 * looks up a name and hands the lambda a pen, and the chain then paints from back to front. The
 * private extensions Swords, Wings and Banner bundle motifs that several grades share, and return
 * a pen so that they fit into the same chains. What differs between grades is passed to them as
 * materials.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static class RankIcons
{
    /// <summary>
    /// Builds a new table on each read. At works inside the frame the pen already has, so scales
    /// multiply along a chain: grade 1 draws its medal at 0.86 and its sword at 0.86 * 0.8, about
    /// 0.69. DrawCopies places things without moving the pen that goes on, so the crown of grade 7
    /// is placed from the icon's middle and not from the shield.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["mercenary_grade_1"] = pen =>
                pen.At(0, 0, scale: 0.86f).Medal(Iron, Wood).At(0, 1, scale: 0.8f).Sword(Iron, Leather),
            ["mercenary_grade_2"] = pen =>
                pen.At(0, 0, scale: 0.94f).Shield(Bronze, Wood).At(0, 1, scale: 0.78f).Sword(Steel, Bronze),
            ["mercenary_grade_3"] = pen =>
                pen.Swords(Bronze)
                    .At(0, 1, scale: 0.76f)
                    .Shield(Bronze, Green)
                    .Trim(Symmetric("M0 -8 18 3V11L0 0"), Ivory),
            ["mercenary_grade_4"] = pen =>
                pen.Swords(Steel)
                    .At(0, 1, scale: 0.8f)
                    .Shield(Steel, Blue)
                    .Gem(Star(points: 5, outer: 12, inner: 5.5f), Steel, table: 0.02f),
            ["mercenary_grade_5"] = pen =>
                pen.Swords(Gold)
                    .Laurel(Green)
                    .At(0, 0, scale: 0.76f)
                    .Shield(Gold, Red)
                    .Gem(Star(points: 5, outer: 12, inner: 5.5f), Gold, table: 0.02f),
            ["mercenary_grade_6"] = pen =>
                pen.Wings(Steel)
                    .DrawCopies(sword => sword.Sword(), (0, 0, Scale: 0.95f, Turn: 180))
                    .At(0, 3, scale: 0.68f)
                    .Shield(Gold, Violet)
                    .Jewel(0, 0, size: 12, material: Teal),
            ["mercenary_grade_7"] = pen =>
                pen.Wings(Gold)
                    .DrawCopies(sword => sword.Sword(Sunlight), (0, 3, Scale: 0.85f, Turn: 180))
                    .DrawCopies(
                        shield =>
                            shield.Shield(Gold, Red).Gem(Star(points: 5, outer: 13, inner: 6), Sunlight, table: 0.02f),
                        (0, 6, Scale: 0.7f, Turn: 0)
                    )
                    .InFront()
                    .At(0, -18, scale: 0.6f)
                    .Crown(Red),

            ["command_grade_1"] = pen =>
                pen.ThickLine("M-14 -22V24", Wood, thickness: 4)
                    .RoundedPart("M-12 -21Q4 -20 21 -9Q4 -4 -12 3Z", Ivory)
                    .Trim(Box(-6, -24, width: 5, height: 30), Leather),
            ["command_grade_2"] = pen =>
                pen.ThickLine("M-18 -22V27", Wood, thickness: 4)
                    .Ball(-18, -24, radius: 3.8f, material: Bronze)
                    .RoundedPart("M-16 -19Q-5 -23 4 -19Q14 -15 24 -19L16 -6 24 6Q14 10 4 6Q-5 2 -16 6Z", Green)
                    .Line("M-7 -3 0 -11 7 -1", Ivory.Light, thickness: 3.6f),
            ["command_grade_3"] = pen =>
                pen.Banner(Bronze, Teal).Line("M-7 -1 0 -7 7 -1M-7 8 0 2 7 8", Ivory.Light, thickness: 3.2f),
            ["command_grade_4"] = pen =>
                pen.BothSides(side =>
                        side.ThickLine("M20 -17V2", Steel, thickness: 2).Jewel(20, 5, size: 5, material: Steel)
                    )
                    .Banner(Steel, Blue)
                    .Gem(Star(points: 5, outer: 10, inner: 4.6f), Steel, table: 0.02f),
            ["command_grade_5"] = pen =>
                pen.Laurel(Green).Banner(Gold, Red).Gem(Star(points: 5, outer: 10, inner: 4.6f), Gold, table: 0.02f),
            ["command_grade_6"] = pen => pen.Wings(Steel).Banner(Gold, Violet).Jewel(0, 0, size: 9, material: Teal),
            ["command_grade_7"] = pen =>
                pen.Wings(Gold)
                    .DrawCopies(
                        banner =>
                            banner
                                .Banner(Gold, Red)
                                .Gem(Star(points: 8, outer: 11, inner: 5.5f), Sunlight, table: 0.02f),
                        (0, 5, Scale: 0.95f, Turn: 0)
                    )
                    .InFront()
                    .At(0, -19, scale: 0.6f)
                    .Crown(Red),

            ["battle_team_mark_01"] = pen =>
                pen.FacetedPart(Symmetric("M0 -28 26 0 0 28"), Gold)
                    .FacetedPart(Symmetric("M0 -21 19.5 0 0 21"), Red)
                    .At(0, -1, scale: 0.48f)
                    .Glow(Motifs.FlameShape, Ivory),
            ["battle_team_mark_02"] = pen =>
                pen.Shield(Steel, Blue).Glow(Symmetric("M0 -11H2.5V-7H5V-11H9V-3L6 0 7 11"), Ivory),
        };

    /// <summary>
    /// Draws one sword turned by 42 degrees together with its mirror image, so the two cross.
    /// Blades are Steel in each grade and only the hilt varies. InFront comes last so that whatever
    /// the caller adds gets an ink outline of its own over the blades instead of sharing theirs.
    /// </summary>
    private static Pen Swords(this Pen pen, IconMaterial hilt) =>
        pen.BothSides(side => side.At(0, 1, scale: 1.08f, turn: 42).Sword(Steel, hilt)).InFront();

    /// <summary>
    /// Scaled comes before At, so the offset is stretched along with the wing: (9, 4) ends up near
    /// (7.4, 4.6). There is no InFront at the end, so what follows stays in the wings' layer until
    /// the caller starts another, as both seventh grades do before the crown.
    /// </summary>
    private static Pen Wings(this Pen pen, IconMaterial material) =>
        pen.BothSides(side => side.Scaled(wide: 0.82f, high: 1.15f).At(9, 4).Wing(material));

    /// <summary>
    /// The hem must come straight after the cloth, because a trim is cut to the last part. It is
    /// drawn 17 wide to each side and down to y 30, while the cloth ends at 15 and 27, so the
    /// surplus disappears and an even metal edge about 6 high remains.
    /// </summary>
    private static Pen Banner(this Pen pen, IconMaterial metal, IconMaterial cloth) =>
        pen.FacetedPart(Symmetric("M0 -30 4.5 -22 0 -17"), metal)
            .FacetedPart(Symmetric("M0 -17H15V16L0 27"), cloth)
            .Trim(Symmetric("M0 21 17 9V18L0 30"), metal)
            .ThickLine("M-19 -17H19", metal, thickness: 4);
}
