/*
 * Recipes that draw the smith and element stone icons, keyed by icon name. A recipe gets a Pen and
 * chains calls on it; a chain paints from back to front, and At sets the place, size and turn for
 * the calls after it. The five stone icons go through one shared helper and differ just in
 * material.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static class SmithIcons
{
    /// <summary>
    /// Builds a new set on each read, so hold on to the result if it is needed repeatedly. The Red
    /// stone takes Fire and the Gray one Ice.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["smith_grow"] = pen =>
                pen.DrawCopies(sword => sword.Sword(), (-8, 0, Scale: 0.95f, Turn: 0))
                    .InFront()
                    .At(14, 8, scale: 1.35f)
                    .Arrow(Green),
            ["smith_mix"] = pen =>
                pen.DrawCopies(gem => gem.Crystal(Blue), (-11, 2, Scale: 0.95f, Turn: 22))
                    .DrawCopies(gem => gem.Crystal(Rose), (11, 2, Scale: 0.95f, Turn: -22))
                    .Spark(0, -18, size: 11),
            ["smith_advance"] = pen => pen.Medal(Gold, Violet).At(0, -1, scale: 1.25f).Arrow(Sunlight),
            ["smith_transcend"] = pen =>
                pen.BothSides(side => side.At(6, 10, scale: 0.85f).Wing(Gold)).InFront().Crystal(Fire),
            ["smith_reinforce"] = pen =>
                pen.DrawCopies(anvil => anvil.Anvil(Steel), (0, 7, Scale: 1, Turn: 0))
                    .InFront()
                    .At(6, -16)
                    .FacetedPart(Star(points: 6, outer: 13, inner: 5), Fire),
            ["It@Element_Stone_Red"] = pen => Stone(pen, Fire),
            ["It@Element_Stone_Gray"] = pen => Stone(pen, Ice),
            ["It@Element_Stone_Blue"] = pen => Stone(pen, Blue),
            ["It@Element_Stone_Green"] = pen => Stone(pen, Green),
            ["It@Element_Stone_Puple"] = pen => Stone(pen, Violet),
        };

    /// <summary>
    /// The side shards are drawn first so that the larger middle crystal overlaps them; their turns
    /// of -28 and 28 mirror each other about x = 0.
    /// </summary>
    private static void Stone(Pen pen, IconMaterial material) =>
        pen.DrawCopies(
                shard => shard.Crystal(material),
                (-15, 9, Scale: 0.68f, Turn: -28),
                (15, 9, Scale: 0.68f, Turn: 28)
            )
            .DrawCopies(heart => heart.InFront().Crystal(material), (0, 0, Scale: 1.2f, Turn: 0))
            .Spark(13, -17, size: 7);
}
