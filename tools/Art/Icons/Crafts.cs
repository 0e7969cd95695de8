/*
 * Maps icon names to recipes that draw the smith's actions and the element stones. Reading `All`
 * builds the table but draws nothing; a caller picks a recipe by its name and runs it on a pen.
 * The stone entries share `Stone` and differ only in the colour they pass to it.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>The five things that the smith does to an item, and the stones with which he advances it.</summary>
internal static class Crafts
{
    public static Recipes All =>
        new()
        {
            ["smith_grow"] = pen =>
                pen.Each(sword => sword.Sword(), (-8, 0, 0.95f, 0)).InFront().At(14, 8, 1.35f).Arrow(Green),
            ["smith_mix"] = pen =>
                pen.Each(gem => gem.Crystal(Blue), (-11, 2, 0.95f, 22))
                    .Each(gem => gem.Crystal(Rose), (11, 2, 0.95f, -22))
                    .Spark(0, -18, 11),
            ["smith_advance"] = pen => pen.Medal(Gold, Violet).At(0, -1, 1.25f).Arrow(Sunlight),
            ["smith_transcend"] = pen => pen.Both(side => side.At(6, 10, 0.85f).Wing(Gold)).InFront().Crystal(Fire),
            ["smith_reinforce"] = pen =>
                pen.Each(anvil => anvil.Anvil(Steel), (0, 7, 1, 0)).InFront().At(6, -16).Part(Star(6, 13, 5), Fire),
            ["It@Element_Stone_Red"] = pen => Stone(pen, Fire),
            ["It@Element_Stone_Gray"] = pen => Stone(pen, Ice),
            ["It@Element_Stone_Blue"] = pen => Stone(pen, Blue),
            ["It@Element_Stone_Green"] = pen => Stone(pen, Green),
            ["It@Element_Stone_Puple"] = pen => Stone(pen, Violet),
        };

    /// <summary>
    /// The two small shards mirror each other at x = -15 and x = 15. They are drawn before the
    /// central crystal of scale 1.2, so that the large one overlaps their inner edges.
    /// </summary>
    private static void Stone(Pen pen, Stuff stuff) =>
        pen.Each(shard => shard.Crystal(stuff), (-15, 9, 0.68f, -28), (15, 9, 0.68f, 28))
            .Each(heart => heart.InFront().Crystal(stuff), (0, 0, 1.2f, 0))
            .Spark(13, -17, 7);
}
