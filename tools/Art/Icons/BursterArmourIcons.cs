/*
 * Holds the drawing recipes for armour, helmets, shoulders, capes, gauntlets and shoes, three of
 * each, keyed by item name. A caller picks a recipe by its key and runs it with a Pen; the chain
 * of calls then paints from the rear parts to the front ones. Lambdas passed to BothSides and
 * DrawCopies draw a detail that is mirrored or placed elsewhere, without moving the rest of the
 * chain. Glove is the base of the first two gauntlets, and the third builds on Fist.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// The number at the end of a key sets the materials. Each recipe ending in 1 uses Leather, each
/// ending in 2 uses Green with Steel, and each ending in 3 uses Blue with Gold. Keep to this when
/// adding a piece, so that the parts of one look still match.
/// </summary>
internal static class BursterArmourIcons
{
    /// <summary>
    /// Some details depend on what lies beneath. In item_helmet_2 the Ink shape comes before the
    /// steel mask, whose half has a notch from x = 3 to 11 below y = 2; the dark face shows through
    /// it, and swapping the two calls would cover the mask. In item_shoes_1 the smaller, higher
    /// shoe is listed first, so that the full-sized one stands before it. The outer leaves of
    /// item_shoulder_2 are paired by hand, -14 with a turn of 24 and 14 with -24, so a change to
    /// one needs the opposite change in the other.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["item_armor_1"] = pen =>
                pen.FacetedPart(Symmetric("M0 -14 8 -24 17 -22Q16 -9 22 -6L17 10 20 24 4 26 0 20"), Leather)
                    .Trim(Symmetric("M0 -15 7 -27 12 -25 3 -9 3 10"), Wood)
                    .Line("M-4 -7 4 -2 -4 3M4 -7 -4 -2 4 3", Ivory.Bright, thickness: 1.6f)
                    .RoundedPart(Box(-18, 9, width: 36, height: 6.5f), Wood)
                    .RoundedPart(Box(-4.5f, 7.5f, width: 9, height: 9.5f), Iron)
                    .Fill(Box(-1.5f, 10.5f, width: 3, height: 3.5f), Ink),
            ["item_armor_2"] = pen =>
                pen.FacetedPart(Symmetric("M0 -20 13 -23 28 -11 22 -1 16 -5 16 12 21 26 8 22 0 28"), Green)
                    .FacetedPart(Symmetric("M0 -15 8 -22 15 -20Q13 -10 17 -6L13 11 0 14"), Steel)
                    .Crease("M-15 2Q0 8 15 2")
                    .Trim("M-16 -22 -10 -23 17 7 12 11Z", Leather)
                    .RoundedPart(Box(-16, 10, width: 32, height: 6), Leather)
                    .Jewel(0, 13, size: 6, material: Gold),
            ["item_armor_3"] = pen =>
                pen.FacetedPart(Symmetric("M0 10 10 10 8 24 0 29"), Blue)
                    .BothSides(side =>
                        side.RoundedPart("M6 10 16 7 23 21 11 25Z", Steel).Trim("M8 20 24 16V28H8Z", Gold)
                    )
                    .FacetedPart(Symmetric("M0 -18 9 -24 19 -18 19 -3 13 11 0 15"), Steel)
                    .Trim(Symmetric("M0 -19 9 -27 14 -23 0 -11"), Gold)
                    .Trim(Symmetric("M0 10 16 4 16 12 0 18"), Gold)
                    .BothSides(side => side.RoundedPart("M13 -21Q24 -27 30 -10L19 -6Q18 -15 13 -21Z", Gold))
                    .RoundedPart(Symmetric("M0 -7 12 -9 6 0 0 6"), Gold)
                    .Jewel(0, -3, size: 6.5f, material: Blue),

            ["item_helmet_1"] = pen =>
                pen.BothSides(side =>
                        side.RoundedPart("M12 0H22L21 17Q17 25 12 20Z", Leather).Rivets(Iron.Light, (17, 16))
                    )
                    .FacetedPart(Symmetric("M0 -23C14 -23 22 -13 22 2"), Leather)
                    .Trim(Box(-3.5f, -25, width: 7, height: 26), Iron)
                    .RoundedPart(Box(-24, -3, width: 48, height: 8), Iron)
                    .Rivets(Steel.Bright, (-18, 1), (-9, 1), (9, 1), (18, 1))
                    .FacetedPart(Symmetric("M0 -3H3.5V12L0 15"), Iron),
            ["item_helmet_2"] = pen =>
                pen.RoundedPart("M11 -8C10 -21 19 -28 29 -28C29 -16 24 -8 11 -8Z", Red)
                    .Crease("M12 -8 25 -24")
                    .FacetedPart(Symmetric("M0 -26C12 -21 21 -10 21 4Q21 12 26 20L0 28"), Green)
                    .Fill(Symmetric("M0 -4H14Q15 13 0 21"), Ink)
                    .FacetedPart(Symmetric("M0 -14 19 -5 17 12 11 17 11 2 3 2 0 10"), Steel)
                    .Jewel(0, -6, size: 5, material: Gold),
            ["item_helmet_3"] = pen =>
                pen.BothSides(side => side.At(13, -6, scale: 0.72f, turn: -18).Wing(Ivory))
                    .FacetedPart(Symmetric("M0 -30Q9 -24 4 -14"), Blue)
                    .FacetedPart(Symmetric("M0 -19C12 -19 18 -11 18 0L17 17 0 28"), Steel)
                    .Trim(Symmetric("M0 -21H3V-6L20 -10V5L3 9V30"), Gold)
                    .BothSides(side => side.Fill("M2 -1 15 -4V1L2 4Z", Ink).Crease("M8 13V19M12 11V17", opacity: 0.8f))
                    .Jewel(0, -9, size: 5.5f, material: Blue),

            ["item_shoulder_1"] = pen =>
                pen.ThickLine("M-8 -8 -24 14", Wood, thickness: 6)
                    .DrawCopies(
                        buckle => buckle.RoundedPart(Box(-5, -4, width: 10, height: 8), Iron),
                        (-20, 9, Scale: 1, Turn: 36)
                    )
                    .Turned(32)
                    .RoundedPart(Symmetric("M0 8H14L13 20Q7 26 0 26"), Leather)
                    .RoundedPart(Symmetric("M0 -2H18L17 10Q9 17 0 17"), Leather)
                    .FacetedPart(Symmetric("M0 -23C15 -23 22 -13 22 -1Q11 7 0 7"), Leather)
                    .Trim(Symmetric("M0 1Q12 1 24 -8V10"), Iron)
                    .Rivets(Steel.Light, (-15, -1), (-5, 3.5f), (5, 3.5f), (15, -1))
                    .Ball(0, -11, radius: 4.5f, material: Iron),
            ["item_shoulder_2"] = pen =>
                pen.Turned(14)
                    .DrawCopies(
                        leaf => leaf.FacetedPart(Symmetric("M0 -10H8Q10 6 0 15"), Green),
                        (-14, 9, Scale: 1, Turn: 24),
                        (14, 9, Scale: 1, Turn: -24),
                        (0, 13, Scale: 1, Turn: 0)
                    )
                    .FacetedPart(Symmetric("M0 -10H23L22 5 0 13"), Steel)
                    .FacetedPart(Symmetric("M0 -23Q22 -22 25 -5L0 4"), Steel)
                    .Trim(Symmetric("M0 0 27 -10V-2L0 8"), Leather)
                    .Jewel(0, -10, size: 7, material: Green),
            ["item_shoulder_3"] = pen =>
                pen.Turned(14)
                    .DrawCopies(
                        spike => spike.FacetedPart(Symmetric("M0 -14 5 4"), Gold),
                        (-16, -14, Scale: 1, Turn: -35),
                        (16, -14, Scale: 1, Turn: 35),
                        (0, -19, Scale: 1, Turn: 0)
                    )
                    .FacetedPart(Symmetric("M0 5H17L15 20 0 28"), Blue)
                    .FacetedPart(Symmetric("M0 0H22L21 13 0 21"), Steel)
                    .Trim(Symmetric("M0 17 24 8V16L0 25"), Gold)
                    .FacetedPart(Symmetric("M0 -19C14 -19 21 -12 23 -4L30 -5Q24 7 0 12"), Steel)
                    .Trim(Symmetric("M0 7Q18 4 23 -5L33 -8 26 9 0 15"), Gold)
                    .RoundedPart(Circle(0, -5, radius: 8.5f), Gold)
                    .Ball(0, -5, radius: 5, material: Blue),

            ["item_cape_1"] = pen =>
                pen.FacetedPart(
                        "M-10 -20H10Q19 -4 22 20L15 17 11 24 3 19 -3 25 -9 19 -15 23 -22 19Q-19 -4 " + "-10 -20Z",
                        Leather
                    )
                    .Crease("M-5 -10 -9 19M5 -10 8 4")
                    .Trim("M6 6 15 5 16 13 7 14Z", Ivory)
                    .RoundedPart(Symmetric("M0 -21 12 -24Q18 -14 0 -10"), Wood)
                    .Line("M-5 -2 0 -12 5 -3", Ivory.Bright, thickness: 2)
                    .Ball(0, -13, radius: 3, material: Iron),
            ["item_cape_2"] = pen =>
                pen.FacetedPart(Symmetric("M0 -12H12Q23 2 26 22L15 19 10 26 0 22"), Green)
                    .Trim(Symmetric("M0 -8 9 28"), Obsidian)
                    .Crease("M-13 0 -16 19M13 0 16 19")
                    .FacetedPart(Symmetric("M0 -29Q14 -24 15 -10L19 -5 0 1"), Green)
                    .Fill(Symmetric("M0 -21Q9 -17 8 -10L0 -4"), Ink)
                    .Jewel(0, -1, size: 6, material: Steel),
            ["item_cape_3"] = pen =>
                pen.RoundedPart("M-17 -12Q-23 6 -22 25L-8 20 4 22 0 -12Z", Red)
                    .RoundedPart("M-12 -16 8 -20Q14 -2 30 8Q26 16 18 17Q14 26 4 24Q-2 29 -11 27Q-8 6 -12 -16Z", Blue)
                    .Trim("M-14 22Q-3 24 3 19Q11 20 15 12Q23 11 27 3L34 10 20 34H-14Z", Gold)
                    .Crease("M-5 -6 -1 19M7 -6 17 10")
                    .DrawCopies(
                        star => star.Glow(Star(points: 4, outer: 9, inner: 3), Gold),
                        (5, 6, Scale: 1, Turn: -15)
                    )
                    .RoundedPart(
                        "M-22 -14Q-22 -24 -13 -27Q-5 -21 4 -28Q13 -25 14 -15L9 -13 6 -8 0 -11 -5 -7 -10 -11 -16 -8Z",
                        Ivory
                    )
                    .RoundedPart(Circle(-5, -16, radius: 6), Gold)
                    .Jewel(-5, -16, size: 4, material: Blue),

            ["item_gauntlet_1"] = pen =>
                pen.Turned(12)
                    .Glove(Leather)
                    .Crease("M-6 -2V6M1 -2V6M8 -2V6", opacity: 0.3f)
                    .RoundedPart("M-12 12H14L16 25H-14Z", Wood)
                    .Trim(Box(-16, 16, width: 34, height: 5), Ivory),
            ["item_gauntlet_2"] = pen =>
                pen.Turned(12)
                    .Glove(Leather)
                    .FacetedPart("M-10 -8 2 -12 14 -8 12 8H-9Z", Steel)
                    .FacetedPart("M-11 10 1 5 13 10 17 28 1 24 -15 28Z", Green)
                    .Trim(Box(-18, 12, width: 36, height: 4.5f), Steel)
                    .Rivets(Steel.Dark, (-5, -4), (9, -4)),
            ["item_gauntlet_3"] = pen =>
                pen.Turned(12)
                    .FacetedPart(Symmetric("M0 4H11L22 22 11 22 0 30"), Steel)
                    .Trim(Symmetric("M0 25 10 17H24V32"), Gold)
                    .At(0, -9, scale: 1.08f)
                    .Fist(Steel)
                    .DrawCopies(
                        stud => stud.FacetedPart(Symmetric("M0 -7 4 2 0 4"), Gold),
                        (-12, -17, Scale: 1, Turn: -15),
                        (-4, -20, Scale: 1, Turn: 0),
                        (5, -20, Scale: 1, Turn: 0),
                        (13, -17, Scale: 1, Turn: 15)
                    )
                    .RoundedPart(Box(-13, 14, width: 26, height: 6), Gold)
                    .Jewel(0, 18, size: 7, material: Blue),

            ["item_shoes_1"] = pen =>
                pen.DrawCopies(
                    shoe =>
                        shoe.RoundedPart("M-16 -12H2L3 0Q19 3 20 14H-17Z", Leather)
                            .RoundedPart(Box(-18, 13, width: 39, height: 4.5f), Wood)
                            .RoundedPart("M-19 -17H5L4 -9H-18Z", Ivory)
                            .Line("M-2 -3H3M0 3 5 1M5 6 9 3", Ivory.Light, thickness: 1.8f),
                    (7, -6, Scale: 0.9f, Turn: 0),
                    (-3, 6, Scale: 1, Turn: 0)
                ),
            ["item_shoes_2"] = pen =>
                pen.RoundedPart("M-17 -20H5L3 4Q10 12 25 11Q25 21 16 23H-17Q-13 4 -17 -20Z", Leather)
                    .Trim("M12 6Q7 16 10 26H30V6Z", Steel)
                    .Trim("M-20 2 6 0V5L-20 7Z", Wood)
                    .RoundedPart("M-18 21H19L17 26H-3L-6 24 -8 27H-18Z", Wood)
                    .RoundedPart("M-20 -26H8L10 -10 1 -14 -6 -6 -12 -14 -22 -10Z", Green)
                    .RoundedPart(Box(-9, -1, width: 7, height: 8), Steel),
            ["item_shoes_3"] = pen =>
                pen.DrawCopies(wing => wing.Mirrored.Wing(Ivory), (-11, 4, Scale: 0.68f, Turn: 10))
                    .RoundedPart("M-11 6H7Q15 14 29 23L27 27H-13Z", Steel)
                    .Crease("M10 9Q4 16 5 26M17 15Q12 19 13 26")
                    .Trim("M-15 23H22V14H32V30H-15Z", Gold)
                    .FacetedPart("M-14 -20H11L7 9 -2 13 -11 9Z", Steel)
                    .Trim("M-14 4 -2 8 10 4V16H-14Z", Gold)
                    .FacetedPart("M-16 -23 -7 -22 -1 -29 5 -22 14 -23 10 -12 -1 -7 -13 -12Z", Gold)
                    .Jewel(-1, -17, size: 6, material: Blue),
        };

    /// <summary>
    /// Paints the thumb, the four fingers and last the palm, in one material, so that they read as
    /// a single glove. The finger strokes are 5.5 thick and start at x = 12, 6, -1 and -7. That
    /// leaves gaps of only 0.5 to 1.5 between them at the root, so thicker strokes would run
    /// together. The fingers spread towards their tips. The pen comes back in the frame it was
    /// given, which lets item_gauntlet_2 place its plates in the same units and cover the knuckles
    /// near y = -9.
    /// </summary>
    public static Pen Glove(this Pen pen, IconMaterial material) =>
        pen.ThickLine("M-9 6 -19 -5", material, thickness: 6.5f)
            .ThickLine("M12 -4 14 -18", material, thickness: 5.5f)
            .ThickLine("M6 -4 7 -23", material, thickness: 5.5f)
            .ThickLine("M-1 -4V-25", material, thickness: 5.5f)
            .ThickLine("M-7 -4 -8 -22", material, thickness: 5.5f)
            .RoundedPart("M-11 -9H15Q16 5 12 14H-10Z", material);
}
