/*
 * Builds the table of stat icons, in which a key such as "stat_recovery" leads to a delegate that
 * draws the icon on a Pen. Reading All first fills in the recipes that are written out one by one,
 * then loops over Pairs and adds two more per entry: the bare symbol under an attack key, and the
 * same symbol shrunk onto a coloured shield under a guard key. Nothing is drawn while the table is
 * built; drawing starts when a recipe is invoked with a pen. Swift and Plus are drawing steps that
 * several of the written-out recipes share.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// The class has to stay static because Swift and Plus are extension methods, which lets them sit
/// in the middle of a Pen chain. Both are private, so chains outside this class cannot use them.
/// </summary>
internal static class StatIcons
{
    /// <summary>Each entry becomes two icons, such as "stat_critical_attack" and "stat_critical_guard".</summary>
    private static readonly (string Name, IconMaterial ShieldColour, Action<Pen> DrawSymbol)[] Pairs =
    [
        ("critical", Red, pen =>
            pen.FacetedPart(Star(points: 9, outer: 28, inner: 14), Fire)
                .Glow(Star(points: 9, outer: 16, inner: 8), Sunlight)
                .RoundedPart(Symmetric("M0 -14H4L2.5 4"), Red)
                .Ball(0, 10, radius: 3.4f, material: Red)
        ),
        ("element", Obsidian, pen =>
            pen.Ball(0, -16, radius: 10, material: Fire)
                .Ball(16, -4, radius: 10, material: Ice)
                .Ball(10, 15, radius: 10, material: Blue)
                .Ball(-10, 15, radius: 10, material: Green)
                .Ball(-16, -4, radius: 10, material: Violet)
        ),
        ("pierce", Teal, pen =>
            pen.Turned(45)
                .ThickLine("M0 0V32", Leather, thickness: 5)
                .RoundedPart(Oval(0, 8, wide: 20, high: 8), Iron)
                .ThickLine("M0 7V-12", Leather, thickness: 5)
                .FacetedPart(Symmetric("M0 -35 12 -9 0 -13"), Gold)
        ),
        ("drain", Ivory, pen =>
            pen.RoundedPart(Motifs.DropShape, Red).BothSides(side => side.RoundedPart("M2 2H11L7 17Z", Ivory))
        ),
        ("skill", Violet, pen =>
            pen.FacetedPart(Star(points: 4, outer: 28, inner: 10), Teal)
                .Turned(45)
                .FacetedPart(Star(points: 4, outer: 16, inner: 7), Sunlight)
        ),
        ("reflect", Blue, pen =>
            pen.ThickLine("M-22 -20 12 0 -12 15", Gold, thickness: 7)
                .RoundedPart(Box(14, -24, width: 10, height: 48), Ice)
                .At(-15, 17, scale: 1.1f, turn: -122)
                .Arrow(Gold)
        ),
        ("knockdown", Leather, pen =>
            pen.RoundedPart("M-27 16 -8 14 0 22 8 14 27 16V26H-27Z", Wood).At(0, -5, scale: 1.9f, turn: 180).Arrow(Fire)
        ),
        ("affliction", Green, pen =>
            pen.RoundedPart(Circle(0, 8, radius: 18), Violet)
                .RoundedPart(Box(-6, -22, width: 12, height: 15), Ice)
                .RoundedPart(Box(-9, -26, width: 18, height: 6), Wood)
                .At(0, 9, scale: 0.52f)
                .Skull()
        ),
        ("stun", Slate, pen =>
            pen.ThickLine(Oval(0, 2, wide: 23, high: 11), Ice, thickness: 4)
                .DrawCopies(
                    star => star.FacetedPart(Star(points: 5, outer: 12, inner: 6), Gold),
                    (-17, 9, Scale: 1, Turn: -12),
                    (16, 11, Scale: 1.1f, Turn: 14),
                    (2, -12, Scale: 1.15f, Turn: 0)
                )
        ),
        ("player", Rose, pen =>
            pen.RoundedPart("M-2 -18Q4 -32 22 -25Q12 -21 8 -13Z", Blue)
                .FacetedPart(Symmetric("M0 -19C13 -19 20 -11 20 1L18 19 0 27"), Steel)
                .Fill(Symmetric("M0 -3H15V3L3 6V24"), Ink)
        ),
        ("monster", Sunlight, pen =>
            pen.BothSides(side => side.RoundedPart("M10 -8Q26 -10 24 -27Q18 -17 8 -17Z", Ivory))
                .FacetedPart(Symmetric("M0 -18Q19 -18 19 2Q19 20 0 25"), Green)
                .BothSides(side => side.Fill("M3 2 14 -5 12 4Z", Ink).RoundedPart("M5 18 8 8 12 16Z", Ivory))
        ),
    ];

    /// <summary>
    /// Every read runs the getter again and returns a newly built table, so adding or replacing an
    /// entry in one result does not show up in the next. A caller that needs many icons should keep
    /// the result instead of reading the property for each one.
    /// </summary>
    public static IconRecipes All
    {
        get
        {
            // These stats have one icon each, so they are keyed by their full name instead of
            // going through Pairs. "stat_critical_chance" and "stat_critical_evasion" share a
            // prefix with generated keys but do not clash with them, because the loop only adds
            // the endings "_attack" and "_guard".
            var all = new IconRecipes
            {
                ["stat_evasion"] = pen =>
                    pen.DrawCopies(wing => wing.Wing(Ice), (-20, 12, Scale: 1.55f, Turn: 0))
                        .ThickLine("M-6 22H18", Teal, thickness: 3.4f),
                ["stat_attack_speed"] = pen => pen.Swift(Teal).At(4, 0, scale: 0.95f, turn: 30).Sabre(),
                ["stat_extra_speed"] = pen => pen.Swift(Fire).Plus().At(4, 0, scale: 0.95f, turn: 30).Sabre(Gold),
                ["stat_critical_chance"] = pen =>
                    pen.Medal(Red, Ivory)
                        .Ball(0, 0, radius: 10, material: Red)
                        .InFront()
                        .At(11, -11)
                        .FacetedPart(Star(points: 4, outer: 17, inner: 6), Gold),
                ["stat_critical_evasion"] = pen =>
                    pen.DrawCopies(
                            star => star.FacetedPart(Star(points: 9, outer: 17, inner: 9), Fire),
                            (11, 11, Scale: 1, Turn: 0)
                        )
                        .InFront()
                        .At(-22, 2, scale: 1.2f)
                        .Wing(Ivory),
                ["stat_extra_attack"] = pen => pen.DrawCopies(axe => axe.Axe(), (-6, 2, Scale: 1, Turn: 24)).Plus(),
                ["stat_extra_guard"] = pen =>
                    pen.DrawCopies(shield => shield.Shield(Bronze, Iron), (-4, -2, Scale: 1, Turn: 0)).Plus(),
                ["stat_extra_health"] = pen =>
                    pen.DrawCopies(heart => heart.FacetedPart(Motifs.HeartShape, Gold), (-3, -2, Scale: 1, Turn: 0))
                        .Plus(),
                ["stat_extra_move"] = pen =>
                    pen.Swift(Ice)
                        .RoundedPart("M-8 -24H9L7 0Q22 3 23 15H-9Z", Blue)
                        .Trim(Box(-12, -26, width: 24, height: 8), Ivory)
                        .Plus(),
                ["stat_recovery"] = pen =>
                    pen.FacetedPart(Motifs.HeartShape, Green)
                        .Line("M-17 -2H-8L-4 -9 2 9 6 -2H17", White, thickness: 3.6f),
            };
            // The deconstructed variables are new in each pass, so the guard delegate created
            // below keeps the colour and symbol of its own entry even though it runs after the
            // loop has ended.
            foreach (var (name, shieldColour, drawSymbol) in Pairs)
            {
                // The symbol is stored as it is, so it draws at whatever placement the caller's
                // pen has. The guard recipe calls the same delegate, and a change to an entry in
                // Pairs therefore alters both icons.
                all[$"stat_{name}_attack"] = drawSymbol;
                all[$"stat_{name}_guard"] = pen =>
                {
                    // The shield comes first so that the symbol lands on top of it. Both steps
                    // start from the pen passed in, so the symbol gets a scale of 0.52 by its own
                    // At call and does not continue the shield's chain at 1.15. The tip of
                    // "pierce", 35 units from the centre, ends up about 18 units out.
                    pen.At(0, 0, scale: 1.15f).Shield(Steel, shieldColour);
                    drawSymbol(pen.At(0, 0, scale: 0.52f));
                };
            }

            // With ten written-out recipes and two for each of the eleven pairs, the table holds
            // 10 + 22 = 32 icons.
            return all;
        }
    }

    /// <summary>
    /// Draws three horizontal strokes of uneven length, 21, 20 and 12 units, since H takes an
    /// absolute x. They all end at x = -4 or further left, which leaves the middle and right for
    /// the sabre or boot that follows in the chain.
    /// </summary>
    private static Pen Swift(this Pen pen, IconMaterial material) =>
        pen.ThickLine("M-25 -14H-4", material, thickness: 5)
            .ThickLine("M-28 -1H-8", material, thickness: 5)
            .ThickLine("M-26 12H-14", material, thickness: 5);

    /// <summary>
    /// Returns the pen it was given, not the one that comes out of InFront and At. In
    /// "stat_extra_speed" the sabre is chained after this call, so it is placed from the caller's
    /// pen and not from the plus sign's corner.
    /// </summary>
    private static Pen Plus(this Pen pen)
    {
        // The path holds only the half with x from 0 to 12, and Symmetric completes it to a cross
        // 24 units wide and high with arms 8 thick. Centred on (17, 16), it covers x 5 to 29 and y
        // 4 to 28.
        pen.InFront().At(17, 16).RoundedPart(Symmetric("M0 -12H4V-4H12V4H4V12"), Green);
        return pen;
    }
}
