/*
 * Pairs seven tier names with lambdas that build a league icon from the motifs and from gems and
 * faceted parts. A chain draws from back to front, and InFront starts a new layer with its own
 * dark outline, which sets a crown or hexagon off from what lies behind. At returns a moved pen,
 * so scales multiply along a chain unless a step is wrapped in BothSides or DrawCopies.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Each league has an icon with its own outline, so that players can tell the icons apart without seeing colours.
/// </summary>
internal static class LeagueIcons
{
    /// <summary>
    /// In tier_gold the sword is drawn at 0.52 * 0.7 = 0.364 of its size, because it follows the
    /// medal's At. In tier_master DrawCopies shrinks only the medal, so the crown keeps its full
    /// 0.62.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["tier_bronze"] = pen => pen.Medal(Bronze, Wood).At(0, 1, scale: 0.68f).Sword(Bronze, Leather),
            ["tier_silver"] = pen => pen.At(0, 0, scale: 1.08f).Shield(Steel, Iron).At(0, 1, scale: 0.72f).Sword(),
            ["tier_gold"] = pen =>
                pen.Gem(Star(points: 5, outer: 30, inner: 16), Gold, table: 0.02f)
                    .At(0, 0, scale: 0.52f)
                    .Medal(Gold, Red)
                    .At(0, 1, scale: 0.7f)
                    .Sword(),
            ["tier_diamond"] = pen =>
                pen.FacetedPart(Symmetric("M0 -22H17L29 -7 0 28"), Steel)
                    .Gem(Symmetric("M0 -17H14.5L22.5 -7 0 20"), Ice, table: 0.45f)
                    .Spark(-13, -12, size: 7),
            ["tier_platinum"] = pen =>
                pen.BothSides(side => side.At(0, 0, scale: 1.1f, turn: 45).Sword())
                    .InFront()
                    .FacetedPart(RegularPolygon(corners: 6, radius: 22), Steel)
                    .Gem(RegularPolygon(corners: 6, radius: 15), Teal, table: 0.5f),
            ["tier_legend"] = pen =>
                pen.BothSides(side => side.Scaled(wide: 0.82f, high: 1.15f).At(9, 2).Wing(Gold))
                    .FacetedPart(Symmetric("M0 -28 16 -2 0 28"), Gold)
                    .Gem(Symmetric("M0 -19 10.5 -2 0 18"), Violet, table: 0.4f),
            ["tier_master"] = pen =>
                pen.Gem(Star(points: 12, outer: 31, inner: 22), Fire, table: 0.02f)
                    .Laurel(Gold)
                    .DrawCopies(medal => medal.Medal(Gold, Red), (0, 0, Scale: 0.76f, Turn: 0))
                    .InFront()
                    .At(0, -1, scale: 0.62f)
                    .Crown(Teal),
        };
}
