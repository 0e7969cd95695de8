/*
 * Maps names of currency, progress, experience and melee icons to recipes, and holds the extension
 * methods that draw the motifs these recipes share. A recipe runs only when a caller invokes it
 * with a pen; reading `All` just builds a new table. Calls on a pen paint in order, so what is
 * drawn later covers what was drawn earlier. The chest icons depend on this: first the lid, then
 * the content, then the chest front, then loose pieces on the ground.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Apart from `Compass`, the helpers return a pen, so a recipe can go on drawing after them in the
/// same chain.
/// </summary>
internal static class CurrencyIcons
{
    /// <summary>Icons with higher numbers show larger amounts, from a few coins to a full chest.</summary>
    public static IconRecipes All =>
        new()
        {
            ["gold_1"] = pen =>
                pen.DrawCopies(
                    coin => coin.InFront().Coin(),
                    (8, -6, Scale: 0.62f, Turn: 12),
                    (-7, 6, Scale: 0.66f, Turn: -10)
                ),
            ["gold_2"] = pen => pen.Stack(-7, 16, coins: 5).InFront().At(13, 10, scale: 0.56f, turn: 10).Coin(),
            ["gold_3"] = pen =>
                pen.Stack(0, 10, coins: 7)
                    .Stack(-15, 19, coins: 4)
                    .Stack(15, 17, coins: 5)
                    .InFront()
                    .At(3, 17, scale: 0.48f)
                    .Coin(),
            ["gold_4"] = pen =>
                pen.Sack(Leather)
                    .DrawCopies(coin => coin.Coin(), (0, 9, Scale: 0.46f, Turn: 0))
                    .InFront()
                    .Stack(18, 23, coins: 2),
            ["gold_5"] = pen =>
                pen.DrawCopies(heap => heap.Heap(Gold), (0, -7, Scale: 1, Turn: 0))
                    .RoundedPart(Symmetric("M0 -2H21C29 14 21 25 0 25"), Iron)
                    .RoundedPart(Box(-25, -4, width: 50, height: 6), Iron)
                    .DrawCopies(coin => coin.Coin(), (0, 13, Scale: 0.36f, Turn: 0))
                    .Stack(-19, 25, coins: 2)
                    .Stack(19, 25, coins: 3)
                    .Spark(9, -18, size: 7),
            ["gold_6"] = pen =>
                pen.Lid(Red)
                    .Heap(Gold)
                    .Chest(Red, Gold)
                    .InFront()
                    .Stack(-19, 26, coins: 2)
                    .Stack(20, 26, coins: 3)
                    .Spark(18, -14, size: 7),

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
                    .Spark(17, -17, size: 6),
            ["odin_4"] = pen => pen.Sack(Blue).Brilliants((0, 10, 0.54f, 0)).InFront().Brilliants((20, 21, 0.38f, 20)),
            ["odin_5"] = pen =>
                pen.Brilliants((-13, -11, 0.48f, -25), (13, -11, 0.48f, 25), (0, -16, 0.58f, 0))
                    .FacetedPart(Symmetric("M0 -7H25Q23 10 5 13V19L15 24V27"), Gold)
                    .Trim(Box(-26, -8, width: 52, height: 5), Gold)
                    .Jewel(0, 4, size: 5.5f, material: Red)
                    .Spark(-8, -22, size: 6),
            ["odin_6"] = pen =>
                pen.Lid(Blue)
                    .Heap(Teal)
                    .Brilliants((-14, -3, 0.44f, -22), (14, -3, 0.44f, 22), (0, -8, 0.58f, 0))
                    .Chest(Blue, Gold)
                    .InFront()
                    .Brilliants((-21, 22, 0.38f, -20), (21, 22, 0.4f, 20))
                    .Spark(15, -16, size: 7),

            ["Progress_1"] = pen =>
                pen.ThickLine(Circle(0, -20, radius: 4.5f), Gold, thickness: 2.6f).At(0, 2, scale: 0.78f).Compass(),
            ["Progress_2"] = pen =>
                pen.DrawCopies(
                    compass => compass.InFront().Compass(),
                    (10, -9, Scale: 0.68f, Turn: 30),
                    (-8, 7, Scale: 0.76f, Turn: 0)
                ),
            ["Progress_3"] = pen =>
                pen.RoundedPart("M-27 -19 -9 -24 9 -19 27 -24V12L9 17 -9 12 -27 17Z", Ivory)
                    .Crease("M-9 -24V12M9 -19V17", opacity: 0.3f)
                    .Line("M-21 -9Q-10 -19 0 -11Q10 -5 19 -15", Red.Body, thickness: 2.4f)
                    .DrawCopies(
                        compass => compass.InFront().Compass(),
                        (13, 11, Scale: 0.58f, Turn: 30),
                        (-11, 12, Scale: 0.64f, Turn: 0)
                    ),
            ["Progress_4"] = pen =>
                pen.Lid(Green)
                    .DrawCopies(
                        compass => compass.Compass(),
                        (-14, -3, Scale: 0.48f, Turn: -30),
                        (14, -3, Scale: 0.48f, Turn: 30),
                        (0, -8, Scale: 0.6f, Turn: 0)
                    )
                    .Chest(Green, Gold),

            ["icon_exp"] = pen =>
                pen.Ball(0, 0, radius: 25, material: Blue)
                    .Halo(0, 0, radius: 22, colour: 0xD7F4FF)
                    .At(0, 1)
                    .Gem(Star(points: 5, outer: 18, inner: 8.5f), Sunlight, table: 0.02f),
            ["point_arena"] = pen => pen.Medal(Gold, Red).Laurel(Green).At(0, -1, scale: 0.72f).Sword(),
            ["point_melee_reward"] = pen =>
                pen.At(0, 0, scale: 1.1f).Medal(Gold, Obsidian).At(-5, 2, scale: 0.62f, turn: 12).Axe(),
            ["point_melee_grade"] = pen => pen.MeleeGrade(),
            ["content_melee"] = pen => pen.BothSides(side => side.InFront().At(0, 2, scale: 1, turn: 30).Axe()),
        };

    /// <summary>
    /// The same chevron is drawn twice: the red copy 11 units lower comes first, and the gold one
    /// goes over it. A change to the shape has to be made in both path strings, or the two edges no
    /// longer run parallel. The axe is drawn last, in front of both.
    /// </summary>
    public static Pen MeleeGrade(this Pen pen) =>
        pen.DrawCopies(chevron => chevron.FacetedPart(Symmetric("M0 8 22 -4V5L0 17"), Red), (0, 11, Scale: 1, Turn: 0))
            .FacetedPart(Symmetric("M0 8 22 -4V5L0 17"), Gold)
            .InFront()
            .DrawCopies(axe => axe.Axe(), (-4, -9, Scale: 0.7f, Turn: 12));

    /// <summary>
    /// The gathered neck is drawn before the body, so the body covers its lower edge at y = -13.
    /// The gold cord comes last because it has to hide the seam where the two parts meet.
    /// </summary>
    public static Pen Sack(this Pen pen, IconMaterial cloth) =>
        pen.RoundedPart("M-7 -13 -14 -25 -5 -23 0 -27 6 -23 14 -25 7 -13Z", cloth)
            .RoundedPart(Symmetric("M0 -14H7C20 -6 25 8 22 17Q19 25 0 25"), cloth)
            .Crease("M-5 -12 -10 -4M5 -12 10 -4")
            .ThickLine("M-8 -13H8L14 -8", Gold, thickness: 3.4f);

    /// <summary>
    /// Draws the open lid of a chest. Call this method before you draw the content of the chest, because the lid is
    /// behind the content.
    /// </summary>
    public static Pen Lid(this Pen pen, IconMaterial boards) =>
        pen.RoundedPart(Symmetric("M0 -26H18Q24 -25 25 -18L22 4"), Gold)
            .Trim(Symmetric("M0 -22H17Q21 -21 20 -16L18 4"), boards with { Light = boards.Dark });

    /// <summary>
    /// Draws only the front of the chest, so it must come after `Lid` and the content. The front
    /// starts at y = 3 and its upper band spans y = 1 to 6, so content stays visible only above
    /// that band. For example, the heap of `gold_6` has its flat base at y = 4, which the band
    /// hides.
    /// </summary>
    public static Pen Chest(this Pen pen, IconMaterial boards, IconMaterial bands) =>
        pen.RoundedPart(Symmetric("M0 3H25L23 25"), boards)
            .BothSides(side => side.Trim("M15 0H20L19 28H14Z", bands))
            .RoundedPart(Box(-26, 1, width: 52, height: 5), bands)
            .FacetedPart(Symmetric("M0 2H6V12L0 17"), bands)
            .Fill(Circle(0, 9, radius: 2), Ink);

    /// <summary>
    /// One outline gives the mass of the heap, and six loose pieces on it give the surface. Each
    /// piece is a dark oval with a light one 1.4 units above it, so the dark oval shows as a rim
    /// below. The base is flat at y = 4 and needs something in front of it: `gold_5` shifts the
    /// heap up by 7, which puts the base at -3, behind a box from -4 to 2.
    /// </summary>
    public static Pen Heap(this Pen pen, IconMaterial material) =>
        pen.RoundedPart("M-23 4Q-22 -8 -14 -10Q-9 -19 0 -18Q10 -19 14 -10Q22 -8 23 4Z", material)
            .DrawCopies(
                piece =>
                    piece
                        .Fill(Oval(0, 1.4f, wide: 5.6f, high: 3.2f), material.Dark)
                        .Fill(Oval(0, 0, wide: 5.6f, high: 3), material.Light),
                (0, -14, Scale: 1, Turn: 8),
                (-9, -8, Scale: 1, Turn: -22),
                (9, -8, Scale: 1, Turn: 20),
                (-15, -1, Scale: 1, Turn: -10),
                (0, -3, Scale: 1, Turn: 0),
                (15, -1, Scale: 1, Turn: 14)
            );

    /// <summary>
    /// Draws a pile of coins whose lowest coin is at (x, y). A count of zero or less draws nothing.
    /// The height grows with the count: 7 coins from y = 10 put the top coin at 10 - 6 * 4.8 =
    /// -18.8.
    /// </summary>
    public static Pen Stack(this Pen pen, float x, float y, int coins)
    {
        // Goes from the bottom coin to the top one, because each coin must cover the back of the
        // coin below it.
        for (int i = 0; i < coins; i++)
        {
            // Odd coins move 1 unit to the right, so that the pile looks uneven. Piles of fewer
            // than 4 coins are drawn at scale 0.8, but the step of 4.8 between coins stays the
            // same. The second coin of a pile at (13, 10) is therefore at (14, 5.2).
            pen.At(x + i % 2, y - i * 4.8f, coins < 4 ? 0.8f : 1)
                .RoundedPart(Symmetric("M0 -7Q12 -7 12 -2V1Q12 6 0 6"), Gold)
                .Glow(Oval(0, -2.4f, wide: 11.4f, high: 4.2f), Sunlight)
                .Line(Oval(0, -2.4f, wide: 6.5f, high: 2), Gold.Body, thickness: 1.2f);
        }

        // Returns the pen that came in, not the one moved to the last coin, so the next call in
        // the chain starts from the caller's own position.
        return pen;
    }

    /// <summary>
    /// Draws one cut gem at each place, given as position, scale and turn. Gems may overlap, so
    /// callers list the one that should be in front last, as `odin_2` does with its largest gem.
    /// The outline uses `Symmetric`, but the facets are written out for both sides because their
    /// tones differ: light on the left, dark on the right. All facets meet at the lower tip (0,
    /// 22), so a change to the outline must be repeated in them.
    /// </summary>
    public static Pen Brilliants(this Pen pen, params (float X, float Y, float Scale, float Turn)[] places) =>
        pen.DrawCopies(
            gem =>
                gem.FacetedPart(Symmetric("M0 -17H13L24 -5 0 22"), Teal)
                    .Fill("M-24 -5 -13 -17 -8 -5Z", Teal.Light)
                    .Fill("M0 -17 8 -5H-8Z", White, opacity: 0.8f)
                    .Fill("M-8 -5H8L0 22Z", Teal.Bright)
                    .Fill("M8 -5H24L0 22Z", Teal.Dark, opacity: 0.6f)
                    .Fill("M-24 -5H-8L0 22Z", Teal.Body),
            places
        );

    /// <summary>
    /// Returns nothing, so it can only end a chain or be the body of a drawing callback. The four
    /// ticks are drawn before `Turned(40)` and stay upright; only the two halves of the needle, and
    /// the round hub that hides their joint, come after the turn.
    /// </summary>
    public static void Compass(this Pen pen) =>
        pen.Medal(Gold, new IconMaterial(0x3FA878, 0x25845E, 0x17604A, 0x0E3E36))
            .DrawAround(4, tick => tick.Line("M0 -17V-13", Ivory.Bright, thickness: 2.4f))
            .Turned(40)
            .Fill("M0 -17 6 0H-6Z", Red.Bright)
            .Fill("M0 17 6 0H-6Z", Ivory.Bright)
            .Fill(Circle(0, 0, radius: 3), Gold.Bright);
}
