/*
 * Supplies drawing recipes for stats, keyed by names such as "stat_evasion", as delegates that
 * take a Pen. The All getter combines single recipes with a generated attack and guard recipe for
 * each row of Pairs, where the guard one puts the row's sign on a shield. The rows are created
 * once and shared, while the table around them is rebuilt on every read. Swift and Plus add speed
 * strokes and a plus sign to the single recipes that call them.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The stats beyond the six that are drawn by hand. What guards against an attack bears that attack's sign on a shield.
/// </summary>
internal static class Stats
{
    /// <summary>
    /// Name becomes the middle of both keys, Field is the shield's second material, and Sign does
    /// the drawing. A sign has to look right at full size and at 0.52 of it, so fine detail suffers
    /// on the shield: the ball of radius 3.4 in "critical" shrinks to about 1.8. To add a pair, add
    /// a row here; the loop in All needs no change.
    /// </summary>
    private static readonly (string Name, Stuff Field, Action<Pen> Sign)[] Pairs =
    [
        ("critical", Red, pen =>
            pen.Part(Star(9, 28, 14), Fire)
                .Glow(Star(9, 16, 8), Sunlight)
                .Soft(Even("M0 -14H4L2.5 4"), Red)
                .Ball(0, 10, 3.4f, Red)
        ),
        ("element", Obsidian, pen =>
            pen.Ball(0, -16, 10, Fire)
                .Ball(16, -4, 10, Ice)
                .Ball(10, 15, 10, Blue)
                .Ball(-10, 15, 10, Green)
                .Ball(-16, -4, 10, Violet)
        ),
        ("pierce", Teal, pen =>
            pen.Turned(45)
                .Cord("M0 0V32", Leather, 5)
                .Soft(Oval(0, 8, 20, 8), Iron)
                .Cord("M0 7V-12", Leather, 5)
                .Part(Even("M0 -35 12 -9 0 -13"), Gold)
        ),
        ("drain", Ivory, pen => pen.Soft(Motifs.DropShape, Red).Both(side => side.Soft("M2 2H11L7 17Z", Ivory))),
        ("skill", Violet, pen => pen.Part(Star(4, 28, 10), Teal).Turned(45).Part(Star(4, 16, 7), Sunlight)),
        ("reflect", Blue, pen =>
            pen.Cord("M-22 -20 12 0 -12 15", Gold, 7)
                .Soft(Box(14, -24, 10, 48), Ice)
                .At(-15, 17, 1.1f, -122)
                .Arrow(Gold)
        ),
        ("knockdown", Leather, pen =>
            pen.Soft("M-27 16 -8 14 0 22 8 14 27 16V26H-27Z", Wood).At(0, -5, 1.9f, 180).Arrow(Fire)
        ),
        ("affliction", Green, pen =>
            pen.Soft(Circle(0, 8, 18), Violet)
                .Soft(Box(-6, -22, 12, 15), Ice)
                .Soft(Box(-9, -26, 18, 6), Wood)
                .At(0, 9, 0.52f)
                .Skull()
        ),
        ("stun", Slate, pen =>
            pen.Cord(Oval(0, 2, 23, 11), Ice, 4)
                .Each(star => star.Part(Star(5, 12, 6), Gold), (-17, 9, 1, -12), (16, 11, 1.1f, 14), (2, -12, 1.15f, 0))
        ),
        ("player", Rose, pen =>
            pen.Soft("M-2 -18Q4 -32 22 -25Q12 -21 8 -13Z", Blue)
                .Part(Even("M0 -19C13 -19 20 -11 20 1L18 19 0 27"), Steel)
                .Flat(Even("M0 -3H15V3L3 6V24"), Ink)
        ),
        ("monster", Sunlight, pen =>
            pen.Both(side => side.Soft("M10 -8Q26 -10 24 -27Q18 -17 8 -17Z", Ivory))
                .Part(Even("M0 -18Q19 -18 19 2Q19 20 0 25"), Green)
                .Both(side => side.Flat("M3 2 14 -5 12 4Z", Ink).Soft("M5 18 8 8 12 16Z", Ivory))
        ),
    ];

    /// <summary>
    /// Builds a new table on each read, so callers do not share one instance and repeated reads
    /// repeat the work.
    /// </summary>
    public static Recipes All
    {
        get
        {
            // Stats without an attack and guard pair go here under their complete key. A key of
            // the form "stat_<name>_attack" or "stat_<name>_guard" would be assigned again by the
            // loop below if that name is also in Pairs.
            var all = new Recipes
            {
                ["stat_evasion"] = pen =>
                    pen.Each(wing => wing.Wing(Ice), (-20, 12, 1.55f, 0)).Cord("M-6 22H18", Teal, 3.4f),
                ["stat_attack_speed"] = pen => pen.Swift(Teal).At(4, 0, 0.95f, 30).Sabre(),
                ["stat_extra_speed"] = pen => pen.Swift(Fire).Plus().At(4, 0, 0.95f, 30).Sabre(Gold),
                ["stat_critical_chance"] = pen =>
                    pen.Medal(Red, Ivory).Ball(0, 0, 10, Red).InFront().At(11, -11).Part(Star(4, 17, 6), Gold),
                ["stat_critical_evasion"] = pen =>
                    pen.Each(star => star.Part(Star(9, 17, 9), Fire), (11, 11, 1, 0))
                        .InFront()
                        .At(-22, 2, 1.2f)
                        .Wing(Ivory),
                ["stat_extra_attack"] = pen => pen.Each(axe => axe.Axe(), (-6, 2, 1, 24)).Plus(),
                ["stat_extra_guard"] = pen => pen.Each(shield => shield.Shield(Bronze, Iron), (-4, -2, 1, 0)).Plus(),
                ["stat_extra_health"] = pen =>
                    pen.Each(heart => heart.Part(Motifs.HeartShape, Gold), (-3, -2, 1, 0)).Plus(),
                ["stat_extra_move"] = pen =>
                    pen.Swift(Ice).Soft("M-8 -24H9L7 0Q22 3 23 15H-9Z", Blue).Trim(Box(-12, -26, 24, 8), Ivory).Plus(),
                ["stat_recovery"] = pen =>
                    pen.Part(Motifs.HeartShape, Green).Line("M-17 -2H-8L-4 -9 2 9 6 -2H17", White, 3.6f),
            };
            // The tuple is taken apart by position, so ground receives Field and sign receives
            // Sign. Reordering the tuple's elements means reordering these names too.
            foreach (var (name, ground, sign) in Pairs)
            {
                all[$"stat_{name}_attack"] = sign;
                // This only stores a closure over ground and sign, for example Red and the star
                // for "stat_critical_guard". Each pass has its own variables, so later rows do not
                // change it.
                all[$"stat_{name}_guard"] = pen =>
                {
                    // The shield is drawn before the sign, which would otherwise be covered. The
                    // sign's At call starts again from the original pen, so 0.52 is set against
                    // that pen and not against the enlarged shield.
                    pen.At(0, 0, 1.15f).Shield(Steel, ground);
                    sign(pen.At(0, 0, 0.52f));
                };
            }

            return all;
        }
    }

    /// <summary>
    /// Unlike Plus, this returns the result of its last Cord call, so the chain carries on from
    /// there. The strokes stay between x = -28 and x = -4, to the left of what is drawn next.
    /// </summary>
    private static Pen Swift(this Pen pen, Stuff stuff) =>
        pen.Cord("M-25 -14H-4", stuff, 5).Cord("M-28 -1H-8", stuff, 5).Cord("M-26 12H-14", stuff, 5);

    /// <summary>
    /// Handing back the received pen keeps the move to the lower right out of the caller's chain,
    /// so steps after Plus are not placed relative to the sign.
    /// </summary>
    private static Pen Plus(this Pen pen)
    {
        // InFront comes before the shape so that the sign is not hidden by the icon it marks. Even
        // completes the half outline into a cross reaching 12 units each way from (17, 16).
        pen.InFront().At(17, 16).Soft(Even("M0 -12H4V-4H12V4H4V12"), Green);
        return pen;
    }
}
