/*
 * Maps icon names to lambdas that draw rank icons and team marks with a pen. Each lambda runs only
 * when a caller invokes it, and paints its chain in order, so later calls cover earlier ones. The
 * crossed swords, the wings and the hanging banner recur in several recipes and are therefore
 * private extensions on Pen, which take the materials that set one grade apart from another.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The grades of mercenaries and of their commanders, each richer than the last, and the marks of the two teams.
/// </summary>
internal static class Ranks
{
    /// <summary>
    /// Numbers go by position, so two swapped values still compile and only the picture shows it.
    /// The tuples given to Each are x, y, scale and turn: (0, 3, 0.85f, 180) means 3 down, 85
    /// percent, upside down. Line takes a plain colour such as Ivory.Light, whereas Cord and Soft
    /// take a whole material. A Trim belongs right after the part it decorates: the strip of
    /// command grade 1 runs from y -24 to 6 and is cut to the flag.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["mercenary_grade_1"] = pen => pen.At(0, 0, 0.86f).Medal(Iron, Wood).At(0, 1, 0.8f).Sword(Iron, Leather),
            ["mercenary_grade_2"] = pen =>
                pen.At(0, 0, 0.94f).Shield(Bronze, Wood).At(0, 1, 0.78f).Sword(Steel, Bronze),
            ["mercenary_grade_3"] = pen =>
                pen.Swords(Bronze).At(0, 1, 0.76f).Shield(Bronze, Green).Trim(Even("M0 -8 18 3V11L0 0"), Ivory),
            ["mercenary_grade_4"] = pen =>
                pen.Swords(Steel).At(0, 1, 0.8f).Shield(Steel, Blue).Gem(Star(5, 12, 5.5f), Steel, 0.02f),
            ["mercenary_grade_5"] = pen =>
                pen.Swords(Gold).Laurel(Green).At(0, 0, 0.76f).Shield(Gold, Red).Gem(Star(5, 12, 5.5f), Gold, 0.02f),
            ["mercenary_grade_6"] = pen =>
                pen.Wings(Steel)
                    .Each(sword => sword.Sword(), (0, 0, 0.95f, 180))
                    .At(0, 3, 0.68f)
                    .Shield(Gold, Violet)
                    .Jewel(0, 0, 12, Teal),
            ["mercenary_grade_7"] = pen =>
                pen.Wings(Gold)
                    .Each(sword => sword.Sword(Sunlight), (0, 3, 0.85f, 180))
                    .Each(shield => shield.Shield(Gold, Red).Gem(Star(5, 13, 6), Sunlight, 0.02f), (0, 6, 0.7f, 0))
                    .InFront()
                    .At(0, -18, 0.6f)
                    .Crown(Red),

            ["command_grade_1"] = pen =>
                pen.Cord("M-14 -22V24", Wood, 4)
                    .Soft("M-12 -21Q4 -20 21 -9Q4 -4 -12 3Z", Ivory)
                    .Trim(Box(-6, -24, 5, 30), Leather),
            ["command_grade_2"] = pen =>
                pen.Cord("M-18 -22V27", Wood, 4)
                    .Ball(-18, -24, 3.8f, Bronze)
                    .Soft("M-16 -19Q-5 -23 4 -19Q14 -15 24 -19L16 -6 24 6Q14 10 4 6Q-5 2 -16 6Z", Green)
                    .Line("M-7 -3 0 -11 7 -1", Ivory.Light, 3.6f),
            ["command_grade_3"] = pen =>
                pen.Banner(Bronze, Teal).Line("M-7 -1 0 -7 7 -1M-7 8 0 2 7 8", Ivory.Light, 3.2f),
            ["command_grade_4"] = pen =>
                pen.Both(side => side.Cord("M20 -17V2", Steel, 2).Jewel(20, 5, 5, Steel))
                    .Banner(Steel, Blue)
                    .Gem(Star(5, 10, 4.6f), Steel, 0.02f),
            ["command_grade_5"] = pen => pen.Laurel(Green).Banner(Gold, Red).Gem(Star(5, 10, 4.6f), Gold, 0.02f),
            ["command_grade_6"] = pen => pen.Wings(Steel).Banner(Gold, Violet).Jewel(0, 0, 9, Teal),
            ["command_grade_7"] = pen =>
                pen.Wings(Gold)
                    .Each(banner => banner.Banner(Gold, Red).Gem(Star(8, 11, 5.5f), Sunlight, 0.02f), (0, 5, 0.95f, 0))
                    .InFront()
                    .At(0, -19, 0.6f)
                    .Crown(Red),

            ["battle_team_mark_01"] = pen =>
                pen.Part(Even("M0 -28 26 0 0 28"), Gold)
                    .Part(Even("M0 -21 19.5 0 0 21"), Red)
                    .At(0, -1, 0.48f)
                    .Glow(Motifs.FlameShape, Ivory),
            ["battle_team_mark_02"] = pen =>
                pen.Shield(Steel, Blue).Glow(Even("M0 -11H2.5V-7H5V-11H9V-3L6 0 7 11"), Ivory),
        };

    /// <summary>
    /// The caller's own pen keeps its frame, since the shift, scale and turn apply only inside
    /// Both. A following At therefore starts from the icon's middle, not from a tilted sword.
    /// </summary>
    private static Pen Swords(this Pen pen, Stuff hilt) =>
        pen.Both(side => side.At(0, 1, 1.08f, 42).Sword(Steel, hilt)).InFront();

    /// <summary>
    /// The wing is made narrower and taller, 0.82 by 1.15, before it is moved outwards. Callers use
    /// this first, so that the banner, shield or sword lies over the inner ends of the wings.
    /// </summary>
    private static Pen Wings(this Pen pen, Stuff stuff) =>
        pen.Both(side => side.Stretched(0.82f, 1.15f).At(9, 4).Wing(stuff));

    /// <summary>
    /// Painted from the tip down, with the crossbar last: the finial ends and the cloth begins at y
    /// -17, and the bar, 4 thick at that height, hides the seam. It reaches 19 to each side, 4
    /// beyond the cloth. Moving the cloth means moving the bar too.
    /// </summary>
    private static Pen Banner(this Pen pen, Stuff metal, Stuff cloth) =>
        pen.Part(Even("M0 -30 4.5 -22 0 -17"), metal)
            .Part(Even("M0 -17H15V16L0 27"), cloth)
            .Trim(Even("M0 21 17 9V18L0 30"), metal)
            .Cord("M-19 -17H19", metal, 4);
}
