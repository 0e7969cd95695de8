/*
 * Maps icon names to recipes that draw gold, gems, contest points and progress marks on a Pen. A
 * recipe is run for its effect on the pen, so its result is not used and a chain may end in
 * Compass, which answers nothing. The extension methods below are the larger motifs that the
 * recipes combine, such as a sack, a chest or a column of coins. The order of calls is the order
 * of layers: a chest recipe draws Lid, then the contents, then Chest, so that the front hides the
 * lower edge of both.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// Amounts of gold, gems and adventure points, from a handful to a hoard, and the points of the contests.
/// </summary>
internal static class Wealth
{
    /// <summary>
    /// Each read builds a new set of recipes, while a recipe's own body runs only when it is
    /// called. Names are set through the indexer. The four numbers of a place are x, y, scale and
    /// turn, and y grows downwards, so -26 is near the top of an icon. Even takes only the right
    /// half of an outline, from x = 0 back to x = 0.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["gold_1"] = pen => pen.Each(coin => coin.InFront().Coin(), (8, -6, 0.62f, 12), (-7, 6, 0.66f, -10)),
            ["gold_2"] = pen => pen.Stack(-7, 16, 5).InFront().At(13, 10, 0.56f, 10).Coin(),
            ["gold_3"] = pen =>
                pen.Stack(0, 10, 7).Stack(-15, 19, 4).Stack(15, 17, 5).InFront().At(3, 17, 0.48f).Coin(),
            ["gold_4"] = pen =>
                pen.Sack(Leather).Each(coin => coin.Coin(), (0, 9, 0.46f, 0)).InFront().Stack(18, 23, 2),
            ["gold_5"] = pen =>
                pen.Each(heap => heap.Heap(Gold), (0, -7, 1, 0))
                    .Soft(Even("M0 -2H21C29 14 21 25 0 25"), Iron)
                    .Soft(Box(-25, -4, 50, 6), Iron)
                    .Each(coin => coin.Coin(), (0, 13, 0.36f, 0))
                    .Stack(-19, 25, 2)
                    .Stack(19, 25, 3)
                    .Spark(9, -18, 7),
            ["gold_6"] = pen =>
                pen.Lid(Red).Heap(Gold).Chest(Red, Gold).InFront().Stack(-19, 26, 2).Stack(20, 26, 3).Spark(18, -14, 7),

            ["odin_1"] = pen => pen.Brilliants((10, -4, 0.52f, 18), (-7, 4, 0.68f, -12)),
            ["odin_2"] = pen => pen.Brilliants((-14, -6, 0.54f, -22), (14, -6, 0.54f, 22), (0, 7, 0.76f, 0)),
            ["odin_3"] = pen =>
                pen.Brilliants(
                        (0, -15, 0.56f, 0),
                        (-15, -1, 0.54f, -24),
                        (15, -1, 0.54f, 24),
                        (-14, 17, 0.5f, -10),
                        (14, 17, 0.5f, 10),
                        (0, 11, 0.7f, 0)
                    )
                    .Spark(17, -17, 6),
            ["odin_4"] = pen => pen.Sack(Blue).Brilliants((0, 10, 0.54f, 0)).InFront().Brilliants((20, 21, 0.38f, 20)),
            ["odin_5"] = pen =>
                pen.Brilliants((-13, -11, 0.48f, -25), (13, -11, 0.48f, 25), (0, -16, 0.58f, 0))
                    .Part(Even("M0 -7H25Q23 10 5 13V19L15 24V27"), Gold)
                    .Trim(Box(-26, -8, 52, 5), Gold)
                    .Jewel(0, 4, 5.5f, Red)
                    .Spark(-8, -22, 6),
            ["odin_6"] = pen =>
                pen.Lid(Blue)
                    .Heap(Teal)
                    .Brilliants((-14, -3, 0.44f, -22), (14, -3, 0.44f, 22), (0, -8, 0.58f, 0))
                    .Chest(Blue, Gold)
                    .InFront()
                    .Brilliants((-21, 22, 0.38f, -20), (21, 22, 0.4f, 20))
                    .Spark(15, -16, 7),

            ["Progress_1"] = pen => pen.Cord(Circle(0, -20, 4.5f), Gold, 2.6f).At(0, 2, 0.78f).Compass(),
            ["Progress_2"] = pen =>
                pen.Each(compass => compass.InFront().Compass(), (10, -9, 0.68f, 30), (-8, 7, 0.76f, 0)),
            ["Progress_3"] = pen =>
                pen.Soft("M-27 -19 -9 -24 9 -19 27 -24V12L9 17 -9 12 -27 17Z", Ivory)
                    .Crease("M-9 -24V12M9 -19V17", 0.3f)
                    .Line("M-21 -9Q-10 -19 0 -11Q10 -5 19 -15", Red.Body, 2.4f)
                    .Each(compass => compass.InFront().Compass(), (13, 11, 0.58f, 30), (-11, 12, 0.64f, 0)),
            ["Progress_4"] = pen =>
                pen.Lid(Green)
                    .Each(compass => compass.Compass(), (-14, -3, 0.48f, -30), (14, -3, 0.48f, 30), (0, -8, 0.6f, 0))
                    .Chest(Green, Gold),

            ["icon_exp"] = pen =>
                pen.Ball(0, 0, 25, Blue).Halo(0, 0, 22, 0xD7F4FF).At(0, 1).Gem(Star(5, 18, 8.5f), Sunlight, 0.02f),
            ["point_arena"] = pen => pen.Medal(Gold, Red).Laurel(Green).At(0, -1, 0.72f).Sword(),
            ["point_melee_reward"] = pen => pen.At(0, 0, 1.1f).Medal(Gold, Obsidian).At(-5, 2, 0.62f, 12).Axe(),
            ["point_melee_grade"] = pen => pen.MeleeGrade(),
            ["content_melee"] = pen => pen.Both(side => side.InFront().At(0, 2, 1, 30).Axe()),
        };

    /// <summary>
    /// Both bands use the same outline, and the red one is drawn first, 11 lower. At the middle the
    /// gold band runs from y = 8 to 17 and the red one from 19 to 28, which leaves a gap of 2
    /// between them. InFront comes after the bands, so it applies to the axe alone.
    /// </summary>
    public static Pen MeleeGrade(this Pen pen) =>
        pen.Each(chevron => chevron.Part(Even("M0 8 22 -4V5L0 17"), Red), (0, 11, 1, 0))
            .Part(Even("M0 8 22 -4V5L0 17"), Gold)
            .InFront()
            .Each(axe => axe.Axe(), (-4, -9, 0.7f, 12));

    /// <summary>
    /// The neck ends at y = -13 and the body starts at -14. The gold cord is drawn last along y =
    /// -13 and covers that joint, so the three have to move together.
    /// </summary>
    public static Pen Sack(this Pen pen, Stuff cloth) =>
        pen.Soft("M-7 -13 -14 -25 -5 -23 0 -27 6 -23 14 -25 7 -13Z", cloth)
            .Soft(Even("M0 -14H7C20 -6 25 8 22 17Q19 25 0 25"), cloth)
            .Crease("M-5 -12 -10 -4M5 -12 10 -4")
            .Cord("M-8 -13H8L14 -8", Gold, 3.4f);

    /// <summary>The open lid, behind what a chest holds.</summary>
    public static Pen Lid(this Pen pen, Stuff boards) =>
        pen.Soft(Even("M0 -26H18Q24 -25 25 -18L22 4"), Gold)
            .Trim(Even("M0 -22H17Q21 -21 20 -16L18 4"), boards with { Light = boards.Dark });

    /// <summary>
    /// Layers run from the boards to the straps, the band along the top, the lock plate and the
    /// keyhole, each over the one before. The band covers y = 1 to 6, which hides the foot of a Lid
    /// (y = 4) and of a Heap (also y = 4) drawn earlier.
    /// </summary>
    public static Pen Chest(this Pen pen, Stuff boards, Stuff bands) =>
        pen.Soft(Even("M0 3H25L23 25"), boards)
            .Both(side => side.Trim("M15 0H20L19 28H14Z", bands))
            .Soft(Box(-26, 1, 52, 5), bands)
            .Part(Even("M0 2H6V12L0 17"), bands)
            .Flat(Circle(0, 9, 2), Ink);

    /// <summary>
    /// Each loose piece is two ovals, the dark one 1.4 lower than the light one, so that a dark
    /// edge shows beneath it. The mound and its pieces share one Stuff, which lets the same shape
    /// serve for gold or for gems.
    /// </summary>
    public static Pen Heap(this Pen pen, Stuff stuff) =>
        pen.Soft("M-23 4Q-22 -8 -14 -10Q-9 -19 0 -18Q10 -19 14 -10Q22 -8 23 4Z", stuff)
            .Each(
                piece => piece.Flat(Oval(0, 1.4f, 5.6f, 3.2f), stuff.Dark).Flat(Oval(0, 0, 5.6f, 3), stuff.Light),
                (0, -14, 1, 8),
                (-9, -8, 1, -22),
                (9, -8, 1, 20),
                (-15, -1, 1, -10),
                (0, -3, 1, 0),
                (15, -1, 1, 14)
            );

    /// <summary>
    /// Builds a column upwards from its lowest coin, whose place is (x, y). With no coins it draws
    /// nothing and still answers the pen.
    /// </summary>
    public static Pen Stack(this Pen pen, float x, float y, int coins)
    {
        // Counts from the bottom up, because each coin has to cover the top of the one below.
        for (int i = 0; i < coins; i++)
        {
            // Each place is worked out afresh from x and y, so At must leave the pen itself
            // unmoved. The odd coins sit 1 to the right, which makes the column uneven. Stack(-7,
            // 16, 5) puts coins at (-7, 16), (-6, 11.2), (-7, 6.4), (-6, 1.6) and (-7, -3.2).
            // Stacks of fewer than 4 get smaller coins, but the step of 4.8 stays the same.
            pen.At(x + i % 2, y - i * 4.8f, coins < 4 ? 0.8f : 1)
                .Soft(Even("M0 -7Q12 -7 12 -2V1Q12 6 0 6"), Gold)
                .Glow(Oval(0, -2.4f, 11.4f, 4.2f), Sunlight)
                .Line(Oval(0, -2.4f, 6.5f, 2), Gold.Body, 1.2f);
        }

        // Answers the pen it was given, not that of the last coin, so the next call in a chain
        // starts from the caller's own origin.
        return pen;
    }

    /// <summary>
    /// The whole outline is filled first and the facets are laid over it, so the two parts of the
    /// crown that no facet covers keep the base fill. The three lower facets meet at (0, 22) and
    /// darken to the right, as if lit from the left. A gem is 48 wide before scaling, so a scale of
    /// 0.5 gives 24. Callers list the largest gem last, to lie over its neighbours.
    /// </summary>
    public static Pen Brilliants(this Pen pen, params (float, float, float, float)[] places) =>
        pen.Each(
            gem =>
                gem.Part(Even("M0 -17H13L24 -5 0 22"), Teal)
                    .Flat("M-24 -5 -13 -17 -8 -5Z", Teal.Light)
                    .Flat("M0 -17 8 -5H-8Z", White, 0.8f)
                    .Flat("M-8 -5H8L0 22Z", Teal.Bright)
                    .Flat("M8 -5H24L0 22Z", Teal.Dark, 0.6f)
                    .Flat("M-24 -5H-8L0 22Z", Teal.Body),
            places
        );

    /// <summary>
    /// Ends a chain, since it answers nothing. The ticks come before Turned(40), so they stay
    /// square to the dial while the needle slants. The two halves of the needle share the base from
    /// x = -6 to 6, and the gold pin goes on last, over the middle of that seam.
    /// </summary>
    public static void Compass(this Pen pen) =>
        pen.Medal(Gold, new Stuff(0x3FA878, 0x25845E, 0x17604A, 0x0E3E36))
            .Around(4, tick => tick.Line("M0 -17V-13", Ivory.Bright, 2.4f))
            .Turned(40)
            .Flat("M0 -17 6 0H-6Z", Red.Bright)
            .Flat("M0 17 6 0H-6Z", Ivory.Bright)
            .Flat(Circle(0, 0, 3), Gold.Bright);
}
