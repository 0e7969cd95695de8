/*
 * Draws amulets, earrings and rings from cords, plates and gems, with one recipe per sprite name.
 * All hands out the table, and a caller runs a recipe by giving it a pen. Each recipe stands alone
 * and starts with the cord, hook or band, or with a pair of copies, so that the ornaments come to
 * lie over the ends and joints of what holds them.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>Amulets, earrings and rings, in the three looks of the armour.</summary>
internal static class Jewellery
{
    /// <summary>
    /// Ornaments are placed by the numbers of the band or hoop behind them, so a changed radius
    /// means moving them as well. The band of "item_ring_3" has its centre at y = 10 and a radius
    /// of 15.5, so it runs from -5.5 to 25.5: the small jewel at 25 sits on its lowest point, and
    /// the gold setting, from -12 to 3, covers its top. The hoop in "item_earring_1" runs from -5
    /// to 15, between the hook's end at -6 and the ball at 16. Of the two earrings, the smaller
    /// copy is drawn first, as the one further back.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["item_amulet_1"] = pen =>
                pen.Cord("M0 2C-26 -8 -22 -24 0 -24C22 -24 26 -8 0 2", Leather, 3.2f)
                    .Both(side => side.Ball(11, -3, 4, Red))
                    .Soft("M-7 3H7C8 15 4 23 -6 28Q-3 16 -7 3Z", Ivory)
                    .Soft(Box(-8, -1, 16, 7), Bronze),
            ["item_amulet_2"] = pen =>
                pen.Cord("M-20 -25Q-19 -8 0 -3Q19 -8 20 -25", Steel, 3.2f)
                    .Both(side => side.At(15, -4, 1, -30).Part(Even("M0 -6Q8 2 0 11"), Steel))
                    .Part(Even("M0 -6C18 0 15 17 0 29"), Steel)
                    .Part(Even("M0 -1C11 4 9 14 0 22"), Green)
                    .Crease("M-5 7 0 12 5 7")
                    .Ball(0, -5, 3.5f, Steel),
            ["item_amulet_3"] = pen =>
                pen.Cord("M-17 -26Q-17 -12 0 -6Q17 -12 17 -26", Gold, 3.6f)
                    .Both(side => side.At(7, 8, 0.8f, 14).Wing(Gold))
                    .At(0, 10)
                    .Part(Star(8, 19, 12), Gold)
                    .Gem(Regular(6, 10.5f), Blue)
                    .Spark(-4, -5, 5),

            ["item_earring_1"] = pen =>
                pen.Each(
                    hoop =>
                        hoop.Cord("M0 -6V-14C0 -22 -9 -22 -9 -16", Iron, 2.6f)
                            .Cord(Circle(0, 5, 10), Bronze, 4.2f)
                            .Ball(0, 16, 4.2f, Ivory),
                    (13, -5, 0.95f, 0),
                    (-11, 5, 1, 0)
                ),
            ["item_earring_2"] = pen =>
                pen.Each(
                    drop =>
                        drop.Cord("M0 -8V-17C0 -25 -9 -25 -9 -19", Steel, 2.6f)
                            .Part(Even("M0 -8C14 0 10 15 0 25"), Green)
                            .Crease("M-7 3 0 8 7 3M-6 11 0 16 6 11")
                            .Ball(0, -8, 4.2f, Steel),
                    (13, -3, 0.92f, -8),
                    (-11, 3, 1, 8)
                ),
            ["item_earring_3"] = pen =>
                pen.Cord("M0 -12V-21C0 -29 -10 -29 -10 -23", Gold, 3)
                    .Both(side => side.Cord("M17 -2V8", Gold, 2).Jewel(17, 13, 7.5f, Ice))
                    .Cord("M0 0V10", Gold, 2)
                    .Gem(Even("M0 6 8 17 6 24 0 29"), Blue)
                    .Part(Even("M0 -15Q6 -4 23 -12Q21 3 0 4"), Gold)
                    .Ball(0, -3, 4.6f, Blue),

            ["item_ring_1"] = pen =>
                pen.Turned(-28)
                    .Cord(Oval(0, 3, 17, 15), Bronze, 7.5f)
                    .Soft(Oval(0, -12, 12, 8), Bronze)
                    .Trim(Oval(0, -12, 7.5f, 4.5f), Iron),
            ["item_ring_2"] = pen =>
                pen.Cord(Circle(0, 8, 16), Steel, 6)
                    .Both(side => side.At(13, -11, 1, 68).Part(Even("M0 -12Q10 0 0 8"), Steel))
                    .Soft(Oval(0, -12, 11, 13), Steel)
                    .Soft(Oval(0, -12, 7.5f, 9.5f), Green)
                    .Spark(-2, -16, 4.5f),
            ["item_ring_3"] = pen =>
                pen.Cord(Circle(0, 10, 15.5f), Gold, 7)
                    .Both(side => side.At(8, -6, 0.68f, 14).Wing(Gold))
                    .Jewel(0, 25, 5, Ice)
                    .Part(Even("M0 -12H14L8 3"), Gold)
                    .Gem(Even("M0 -26H7L13 -19V-10L7 -3"), Blue)
                    .Spark(-6, -20, 6),
        };
}
