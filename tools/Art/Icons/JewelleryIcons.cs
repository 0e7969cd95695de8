/*
 * Pairs nine item names, three each for amulets, earrings and rings, with lambdas that draw the
 * item on a pen. Reading the table draws nothing; a lambda draws when it is called with a pen. Its
 * chain runs from back to front, so a later call covers an earlier one. Trim and Crease are
 * clipped to the part drawn last, which parts, balls and gems set but ThickLine does not, so their
 * place in the chain matters. At and Turned return a new pen, and the rest of the chain then uses
 * its coordinates.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// BothSides, DrawCopies, Jewel and Spark hand back the pen they were called on, so a move made
/// inside them ends there. In item_amulet_3 the wings start 7 to either side of the middle, and the
/// later At(0, 10) moves only the star, gem and spark, so the spark lands at (-4, 5). Shading is
/// worked out in sheet coordinates, so a mirrored half is still lit from the upper left.
/// </summary>
internal static class JewelleryIcons
{
    /// <summary>
    /// Each read builds a new table. In item_earring_1 the copy at (-11, 5) is listed last and so
    /// lies in front of the one at (13, -5). In item_earring_2 Crease must stay before Ball, or its
    /// lines would be clipped to the ball. The two ovals of item_ring_2 leave a steel rim of 3.5
    /// all round: 11 - 7.5 and 13 - 9.5.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["item_amulet_1"] = pen =>
                pen.ThickLine("M0 2C-26 -8 -22 -24 0 -24C22 -24 26 -8 0 2", Leather, thickness: 3.2f)
                    .BothSides(side => side.Ball(11, -3, radius: 4, material: Red))
                    .RoundedPart("M-7 3H7C8 15 4 23 -6 28Q-3 16 -7 3Z", Ivory)
                    .RoundedPart(Box(-8, -1, width: 16, height: 7), Bronze),
            ["item_amulet_2"] = pen =>
                pen.ThickLine("M-20 -25Q-19 -8 0 -3Q19 -8 20 -25", Steel, thickness: 3.2f)
                    .BothSides(side =>
                        side.At(15, -4, scale: 1, turn: -30).FacetedPart(Symmetric("M0 -6Q8 2 0 11"), Steel)
                    )
                    .FacetedPart(Symmetric("M0 -6C18 0 15 17 0 29"), Steel)
                    .FacetedPart(Symmetric("M0 -1C11 4 9 14 0 22"), Green)
                    .Crease("M-5 7 0 12 5 7")
                    .Ball(0, -5, radius: 3.5f, material: Steel),
            ["item_amulet_3"] = pen =>
                pen.ThickLine("M-17 -26Q-17 -12 0 -6Q17 -12 17 -26", Gold, thickness: 3.6f)
                    .BothSides(side => side.At(7, 8, scale: 0.8f, turn: 14).Wing(Gold))
                    .At(0, 10)
                    .FacetedPart(Star(points: 8, outer: 19, inner: 12), Gold)
                    .Gem(RegularPolygon(corners: 6, radius: 10.5f), Blue)
                    .Spark(-4, -5, size: 5),

            ["item_earring_1"] = pen =>
                pen.DrawCopies(
                    hoop =>
                        hoop.ThickLine("M0 -6V-14C0 -22 -9 -22 -9 -16", Iron, thickness: 2.6f)
                            .ThickLine(Circle(0, 5, radius: 10), Bronze, thickness: 4.2f)
                            .Ball(0, 16, radius: 4.2f, material: Ivory),
                    (13, -5, Scale: 0.95f, Turn: 0),
                    (-11, 5, Scale: 1, Turn: 0)
                ),
            ["item_earring_2"] = pen =>
                pen.DrawCopies(
                    drop =>
                        drop.ThickLine("M0 -8V-17C0 -25 -9 -25 -9 -19", Steel, thickness: 2.6f)
                            .FacetedPart(Symmetric("M0 -8C14 0 10 15 0 25"), Green)
                            .Crease("M-7 3 0 8 7 3M-6 11 0 16 6 11")
                            .Ball(0, -8, radius: 4.2f, material: Steel),
                    (13, -3, Scale: 0.92f, Turn: -8),
                    (-11, 3, Scale: 1, Turn: 8)
                ),
            ["item_earring_3"] = pen =>
                pen.ThickLine("M0 -12V-21C0 -29 -10 -29 -10 -23", Gold, thickness: 3)
                    .BothSides(side =>
                        side.ThickLine("M17 -2V8", Gold, thickness: 2).Jewel(17, 13, size: 7.5f, material: Ice)
                    )
                    .ThickLine("M0 0V10", Gold, thickness: 2)
                    .Gem(Symmetric("M0 6 8 17 6 24 0 29"), Blue)
                    .FacetedPart(Symmetric("M0 -15Q6 -4 23 -12Q21 3 0 4"), Gold)
                    .Ball(0, -3, radius: 4.6f, material: Blue),

            ["item_ring_1"] = pen =>
                pen.Turned(-28)
                    .ThickLine(Oval(0, 3, wide: 17, high: 15), Bronze, thickness: 7.5f)
                    .RoundedPart(Oval(0, -12, wide: 12, high: 8), Bronze)
                    .Trim(Oval(0, -12, wide: 7.5f, high: 4.5f), Iron),
            ["item_ring_2"] = pen =>
                pen.ThickLine(Circle(0, 8, radius: 16), Steel, thickness: 6)
                    .BothSides(side =>
                        side.At(13, -11, scale: 1, turn: 68).FacetedPart(Symmetric("M0 -12Q10 0 0 8"), Steel)
                    )
                    .RoundedPart(Oval(0, -12, wide: 11, high: 13), Steel)
                    .RoundedPart(Oval(0, -12, wide: 7.5f, high: 9.5f), Green)
                    .Spark(-2, -16, size: 4.5f),
            ["item_ring_3"] = pen =>
                pen.ThickLine(Circle(0, 10, radius: 15.5f), Gold, thickness: 7)
                    .BothSides(side => side.At(8, -6, scale: 0.68f, turn: 14).Wing(Gold))
                    .Jewel(0, 25, size: 5, material: Ice)
                    .FacetedPart(Symmetric("M0 -12H14L8 3"), Gold)
                    .Gem(Symmetric("M0 -26H7L13 -19V-10L7 -3"), Blue)
                    .Spark(-6, -20, size: 6),
        };
}
