/*
 * Pairs seven tier names with lambdas that compose an emblem on the pen they are given. Reading
 * the table only builds it; the drawing happens when a lambda is called. The backmost shape comes
 * first in a chain and the sword, spark, gem or crown that lies on top comes last, so reordering
 * calls changes what is covered.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The emblems of the arena's leagues. Each has an outline of its own, so that colour is not needed to tell them apart.
/// </summary>
internal static class Leagues
{
    /// <summary>
    /// Each read builds a new table. At takes x, y and scale, and scales multiply: in tier_silver
    /// the sword follows the shield's 1.08, so its 0.72 gives about 0.78.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["tier_bronze"] = pen => pen.Medal(Bronze, Wood).At(0, 1, 0.68f).Sword(Bronze, Leather),
            ["tier_silver"] = pen => pen.At(0, 0, 1.08f).Shield(Steel, Iron).At(0, 1, 0.72f).Sword(),
            ["tier_gold"] = pen =>
                pen.Gem(Star(5, 30, 16), Gold, 0.02f).At(0, 0, 0.52f).Medal(Gold, Red).At(0, 1, 0.7f).Sword(),
            ["tier_diamond"] = pen =>
                pen.Part(Even("M0 -22H17L29 -7 0 28"), Steel)
                    .Gem(Even("M0 -17H14.5L22.5 -7 0 20"), Ice, 0.45f)
                    .Spark(-13, -12, 7),
            ["tier_platinum"] = pen =>
                pen.Both(side => side.At(0, 0, 1.1f, 45).Sword())
                    .InFront()
                    .Part(Regular(6, 22), Steel)
                    .Gem(Regular(6, 15), Teal, 0.5f),
            ["tier_legend"] = pen =>
                pen.Both(side => side.Stretched(0.82f, 1.15f).At(9, 2).Wing(Gold))
                    .Part(Even("M0 -28 16 -2 0 28"), Gold)
                    .Gem(Even("M0 -19 10.5 -2 0 18"), Violet, 0.4f),
            ["tier_master"] = pen =>
                pen.Gem(Star(12, 31, 22), Fire, 0.02f)
                    .Laurel(Gold)
                    .Each(medal => medal.Medal(Gold, Red), (0, 0, 0.76f, 0))
                    .InFront()
                    .At(0, -1, 0.62f)
                    .Crown(Teal),
        };
}
