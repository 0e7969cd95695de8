/*
 * Draws the icons of 15 costume pieces: body, wings, greatsword, sabre and staff, each in three
 * styles. All pairs every key with a function that runs when a caller hands it a pen, and Bow is
 * the helper that ties a ribbon in four of the recipes for style 1. The recipes draw only the
 * object, with no disc behind it. Greatswords are placed by an At at the start and sabres by Pair,
 * so ornaments added afterwards follow the weapon. Shared materials hold a style together: Rose
 * and Teal in 1, Violet, Gold and Red in 2, Ice and Teal in 3.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// The names of the icons end with the number of the costume: 1 is for a festival, 2 is royal, and 3 is for winter.
/// </summary>
internal static class CostumeIcons
{
    public static IconRecipes All =>
        new()
        {
            ["costume_body_1"] = pen =>
                pen.BothSides(side =>
                        side.RoundedPart("M9 -23 20 -19 29 4 16 9Z", Rose).Trim("M12 4 30 -2V12H12Z", Ivory)
                    )
                    .FacetedPart(Symmetric("M0 -21 10 -24 15 -16 12 2 20 26Q10 28 0 28"), Rose)
                    .Trim(Box(-22, 22, width: 44, height: 8), Gold)
                    .Trim("M-11 -26 -6 -26 0 -15 6 -26 11 -26 -3 0 -8 -1 -3 -10Z", Ivory)
                    .RoundedPart(Box(-13, -2, width: 26, height: 7), Teal)
                    .At(0, 2, scale: 0.9f)
                    .Bow(Gold),
            ["costume_body_2"] = pen =>
                pen.FacetedPart(Symmetric("M0 -20H17Q24 2 26 27"), Violet)
                    .Trim(Symmetric("M0 -20H6L11 30"), Ivory)
                    .Trim(Box(-3, -12, width: 6, height: 42), Red)
                    .Rivets(Ink, (-6, 6), (6, 6), (-7, 20), (7, 20))
                    .BothSides(side => side.Trim("M11 21H30V30H12Z", Gold))
                    .BothSides(side => side.RoundedPart("M10 -24Q25 -26 28 -11L24 -7 21 -11 17 -7 14 -11Z", Gold))
                    .RoundedPart(Symmetric("M0 -17 8 -28 14 -22Q12 -10 0 -7"), Ivory)
                    .Jewel(0, -7, size: 7, material: Red),
            ["costume_wing_1"] = pen =>
                pen.BothSides(side =>
                        side.RoundedPart("M1 2C22 -2 28 16 17 24C8 26 2 14 1 2Z", Teal)
                            .Fill(Circle(15, 15, radius: 3.6f), Gold.Light)
                            .RoundedPart("M1 2C3 -16 16 -27 28 -24C32 -8 22 4 1 2Z", Rose)
                            .Glow("M8 -3Q12 -17 23 -18Q23 -5 8 -3Z", Sunlight)
                    )
                    .Jewel(0, 2, size: 8, material: Gold),
            ["costume_wing_2"] = pen =>
                pen.BothSides(side => side.At(3, 13, scale: 0.85f, turn: 32).Wing(Violet))
                    .BothSides(side =>
                        side.Scaled(wide: 1, high: 1.25f)
                            .At(2, 1)
                            .Wing(Ivory)
                            .Trim("M-3 4C0 -14 14 -18 29 -28L27 -20C16 -12 7 -10 4 5Z", Gold)
                    )
                    .DrawCopies(crown => crown.Crown(Red), (0, 6, Scale: 0.42f, Turn: 0)),

            ["costume_greatsword_1"] = pen =>
                pen.At(0, 0, scale: 1.15f, turn: 45)
                    .FacetedPart(Symmetric("M0 -34Q10 -28 9 -18L7 10"), Ivory)
                    .Trim("M-12 -16 12 -28V-21L-12 -9ZM-12 -2 12 -14V-7L-12 5Z", Rose)
                    .Grip(Teal)
                    .At(0, 10, scale: 1.1f)
                    .Bow(Teal),
            ["costume_greatsword_2"] = pen =>
                pen.At(0, 0, scale: 1.15f, turn: 45)
                    .FacetedPart(Symmetric("M0 -35 9 -23 6 -16 8 8"), Gold)
                    .Trim(Symmetric("M0 -27 4 -21 3 10"), Violet)
                    .Grip(Red)
                    .At(0, 8, scale: 0.62f)
                    .Crown(Red),
            ["costume_sabre_1"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Sabre(Ivory)
                        .Glow("M-5 -3 5 -8 6 -13 -5 -8ZM-4 -15 7 -20 8 -25 -2 -21Z", Rose)
                        .At(0, 12, scale: 0.72f)
                        .Bow(Teal)
                ),
            ["costume_sabre_2"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11C-10 -6 -6 -24 10 -35C8 -18 7 -4 4 11Z", Gold)
                        .Trim("M0 12Q-1 -14 8 -30L14 -28V12Z", Violet)
                        .Grip(Red)
                        .At(0, 10, scale: 0.42f)
                        .Crown(Red)
                ),
            ["costume_staff_1"] = pen =>
                pen.Shaft(Ivory, Rose)
                    .RoundedPart(Oval(0, -23, wide: 14, high: 12), Rose)
                    .Trim(Oval(0, -23, wide: 6, high: 13), Sunlight)
                    .RoundedPart(Box(-6, -38, width: 12, height: 4.5f), Gold)
                    .At(0, -8, scale: 0.9f)
                    .Bow(Teal),
            ["costume_staff_2"] = pen =>
                pen.Shaft(Violet, Gold)
                    .Ball(0, -27, radius: 10, material: Violet)
                    .Jewel(0, -39, size: 5, material: Gold)
                    .At(0, -16, scale: 0.66f)
                    .Crown(Red),

            ["costume_body_3"] = pen =>
                pen.BothSides(side =>
                        side.RoundedPart("M9 -21 20 -17 28 8 17 11Z", Blue).Trim("M12 6 30 1V14H12Z", Ivory)
                    )
                    .FacetedPart(Symmetric("M0 -21 10 -22 14 -14 13 2 20 27H0"), Teal)
                    .Trim(Box(-22, 20, width: 44, height: 10), Ivory)
                    .RoundedPart(Box(-13, 0, width: 26, height: 6), Slate)
                    .RoundedPart(Symmetric("M0 -22Q10 -31 18 -22Q16 -11 0 -10"), Ivory)
                    .Jewel(0, -8, size: 8, material: Ice),
            ["costume_wing_3"] = pen =>
                pen.BothSides(side =>
                        side.DrawCopies(
                            shard => shard.Gem("M0 0 -4.5 -24 0 -34 4.5 -24Z", Ice),
                            (2, 8, Scale: 0.7f, Turn: 125),
                            (2, 6, Scale: 0.8f, Turn: 88),
                            (2, 4, Scale: 1.1f, Turn: 52),
                            (2, 3, Scale: 0.9f, Turn: 20)
                        )
                    )
                    .Jewel(0, 5, size: 9, material: Teal),
            ["costume_greatsword_3"] = pen =>
                pen.At(0, 0, scale: 1.15f, turn: 45)
                    .FacetedPart(Symmetric("M0 -36 8 -24 6 -14 9 -8 6 10"), Ice)
                    .Trim(Symmetric("M0 -26 2.5 -18 2 10"), Teal)
                    .Grip(Blue)
                    .Gem("M-14 10 0 5 14 10 0 15Z", Teal),
            ["costume_sabre_3"] = pen => pen.Pair(sabre => sabre.Sabre(Ice).Gem("M-9 12 0 8 9 12 0 16Z", Teal)),
            ["costume_staff_3"] = pen =>
                pen.Shaft(Blue, Steel)
                    .At(0, -22)
                    .DrawAround(6, flake => flake.Gem("M0 0 -4 -10 0 -17 4 -10Z", Ice))
                    .Jewel(0, 0, size: 7, material: Teal),
        };

    /// <summary>
    /// Ties the knot at the origin of the pen, so callers first use At to move to the place of the
    /// ribbon. BothSides repeats the right half on the left, with the loop after the tail so that
    /// it lies on top. Tails and loops begin at 0 0, and the ball of radius 3.2, drawn once at the
    /// end, covers the point where they meet. The space that ends the first piece of the loop's
    /// string is needed: without it 7 and 5 would join to 75 and the curve would lack a number.
    /// Unscaled, the bow reaches about 14 sideways and 15 down.
    /// </summary>
    public static Pen Bow(this Pen pen, IconMaterial ribbon) =>
        pen.BothSides(side =>
                side.RoundedPart("M0 0 10 11 5 11 3 15Z", ribbon)
                    .RoundedPart("M0 0C8 -10 15 -8 14 -1C14 6 7 " + "5 0 0Z", ribbon)
            )
            .Ball(0, 0, radius: 3.2f, material: ribbon);
}
