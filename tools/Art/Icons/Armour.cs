/*
 * Maps eighteen item names, six kinds of gear with three looks each, to recipes that draw their
 * icons. A recipe is one chain of calls on a Pen, and it runs from the back of the picture to the
 * front, so moving a call changes what covers what. Turned and At change the frame for the calls
 * that follow them in the chain, while Both and Each keep a placement inside their own lambda. The
 * first two gauntlets share Hand as their base and lay their armour over it.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The burster's worn parts in three looks: leather, steel, gilded plate. <see cref="Gear"/> dyes their green and blue.
/// </summary>
internal static class Armour
{
    /// <summary>
    /// The place of a frame change matters. In item_gauntlet_3 the cuff comes before At(0, -9,
    /// 1.08f), so it keeps its size, while the fist, studs, band and jewel after it are enlarged
    /// and raised: the jewel's y of 18 becomes 18 * 1.08 - 9 = 10.44, before the turn of 12. In
    /// item_shoulder_1 the strap and buckle come before Turned(32) and stay unturned. Box starts
    /// from its left edge, so a centred one needs x at minus half its width, as in Box(-18, 9, 36,
    /// 6.5f).
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["item_armor_1"] = pen =>
                pen.Part(Even("M0 -14 8 -24 17 -22Q16 -9 22 -6L17 10 20 24 4 26 0 20"), Leather)
                    .Trim(Even("M0 -15 7 -27 12 -25 3 -9 3 10"), Wood)
                    .Line("M-4 -7 4 -2 -4 3M4 -7 -4 -2 4 3", Ivory.Bright, 1.6f)
                    .Soft(Box(-18, 9, 36, 6.5f), Wood)
                    .Soft(Box(-4.5f, 7.5f, 9, 9.5f), Iron)
                    .Flat(Box(-1.5f, 10.5f, 3, 3.5f), Ink),
            ["item_armor_2"] = pen =>
                pen.Part(Even("M0 -20 13 -23 28 -11 22 -1 16 -5 16 12 21 26 8 22 0 28"), Green)
                    .Part(Even("M0 -15 8 -22 15 -20Q13 -10 17 -6L13 11 0 14"), Steel)
                    .Crease("M-15 2Q0 8 15 2")
                    .Trim("M-16 -22 -10 -23 17 7 12 11Z", Leather)
                    .Soft(Box(-16, 10, 32, 6), Leather)
                    .Jewel(0, 13, 6, Gold),
            ["item_armor_3"] = pen =>
                pen.Part(Even("M0 10 10 10 8 24 0 29"), Blue)
                    .Both(side => side.Soft("M6 10 16 7 23 21 11 25Z", Steel).Trim("M8 20 24 16V28H8Z", Gold))
                    .Part(Even("M0 -18 9 -24 19 -18 19 -3 13 11 0 15"), Steel)
                    .Trim(Even("M0 -19 9 -27 14 -23 0 -11"), Gold)
                    .Trim(Even("M0 10 16 4 16 12 0 18"), Gold)
                    .Both(side => side.Soft("M13 -21Q24 -27 30 -10L19 -6Q18 -15 13 -21Z", Gold))
                    .Soft(Even("M0 -7 12 -9 6 0 0 6"), Gold)
                    .Jewel(0, -3, 6.5f, Blue),

            ["item_helmet_1"] = pen =>
                pen.Both(side => side.Soft("M12 0H22L21 17Q17 25 12 20Z", Leather).Rivets(Iron.Light, (17, 16)))
                    .Part(Even("M0 -23C14 -23 22 -13 22 2"), Leather)
                    .Trim(Box(-3.5f, -25, 7, 26), Iron)
                    .Soft(Box(-24, -3, 48, 8), Iron)
                    .Rivets(Steel.Bright, (-18, 1), (-9, 1), (9, 1), (18, 1))
                    .Part(Even("M0 -3H3.5V12L0 15"), Iron),
            ["item_helmet_2"] = pen =>
                pen.Soft("M11 -8C10 -21 19 -28 29 -28C29 -16 24 -8 11 -8Z", Red)
                    .Crease("M12 -8 25 -24")
                    .Part(Even("M0 -26C12 -21 21 -10 21 4Q21 12 26 20L0 28"), Green)
                    .Flat(Even("M0 -4H14Q15 13 0 21"), Ink)
                    .Part(Even("M0 -14 19 -5 17 12 11 17 11 2 3 2 0 10"), Steel)
                    .Jewel(0, -6, 5, Gold),
            ["item_helmet_3"] = pen =>
                pen.Both(side => side.At(13, -6, 0.72f, -18).Wing(Ivory))
                    .Part(Even("M0 -30Q9 -24 4 -14"), Blue)
                    .Part(Even("M0 -19C12 -19 18 -11 18 0L17 17 0 28"), Steel)
                    .Trim(Even("M0 -21H3V-6L20 -10V5L3 9V30"), Gold)
                    .Both(side => side.Flat("M2 -1 15 -4V1L2 4Z", Ink).Crease("M8 13V19M12 11V17", 0.8f))
                    .Jewel(0, -9, 5.5f, Blue),

            ["item_shoulder_1"] = pen =>
                pen.Cord("M-8 -8 -24 14", Wood, 6)
                    .Each(buckle => buckle.Soft(Box(-5, -4, 10, 8), Iron), (-20, 9, 1, 36))
                    .Turned(32)
                    .Soft(Even("M0 8H14L13 20Q7 26 0 26"), Leather)
                    .Soft(Even("M0 -2H18L17 10Q9 17 0 17"), Leather)
                    .Part(Even("M0 -23C15 -23 22 -13 22 -1Q11 7 0 7"), Leather)
                    .Trim(Even("M0 1Q12 1 24 -8V10"), Iron)
                    .Rivets(Steel.Light, (-15, -1), (-5, 3.5f), (5, 3.5f), (15, -1))
                    .Ball(0, -11, 4.5f, Iron),
            ["item_shoulder_2"] = pen =>
                pen.Turned(14)
                    .Each(
                        leaf => leaf.Part(Even("M0 -10H8Q10 6 0 15"), Green),
                        (-14, 9, 1, 24),
                        (14, 9, 1, -24),
                        (0, 13, 1, 0)
                    )
                    .Part(Even("M0 -10H23L22 5 0 13"), Steel)
                    .Part(Even("M0 -23Q22 -22 25 -5L0 4"), Steel)
                    .Trim(Even("M0 0 27 -10V-2L0 8"), Leather)
                    .Jewel(0, -10, 7, Green),
            ["item_shoulder_3"] = pen =>
                pen.Turned(14)
                    .Each(
                        spike => spike.Part(Even("M0 -14 5 4"), Gold),
                        (-16, -14, 1, -35),
                        (16, -14, 1, 35),
                        (0, -19, 1, 0)
                    )
                    .Part(Even("M0 5H17L15 20 0 28"), Blue)
                    .Part(Even("M0 0H22L21 13 0 21"), Steel)
                    .Trim(Even("M0 17 24 8V16L0 25"), Gold)
                    .Part(Even("M0 -19C14 -19 21 -12 23 -4L30 -5Q24 7 0 12"), Steel)
                    .Trim(Even("M0 7Q18 4 23 -5L33 -8 26 9 0 15"), Gold)
                    .Soft(Circle(0, -5, 8.5f), Gold)
                    .Ball(0, -5, 5, Blue),

            ["item_cape_1"] = pen =>
                pen.Part("M-10 -20H10Q19 -4 22 20L15 17 11 24 3 19 -3 25 -9 19 -15 23 -22 19Q-19 -4 -10 -20Z", Leather)
                    .Crease("M-5 -10 -9 19M5 -10 8 4")
                    .Trim("M6 6 15 5 16 13 7 14Z", Ivory)
                    .Soft(Even("M0 -21 12 -24Q18 -14 0 -10"), Wood)
                    .Line("M-5 -2 0 -12 5 -3", Ivory.Bright, 2)
                    .Ball(0, -13, 3, Iron),
            ["item_cape_2"] = pen =>
                pen.Part(Even("M0 -12H12Q23 2 26 22L15 19 10 26 0 22"), Green)
                    .Trim(Even("M0 -8 9 28"), Obsidian)
                    .Crease("M-13 0 -16 19M13 0 16 19")
                    .Part(Even("M0 -29Q14 -24 15 -10L19 -5 0 1"), Green)
                    .Flat(Even("M0 -21Q9 -17 8 -10L0 -4"), Ink)
                    .Jewel(0, -1, 6, Steel),
            ["item_cape_3"] = pen =>
                pen.Soft("M-17 -12Q-23 6 -22 25L-8 20 4 22 0 -12Z", Red)
                    .Soft("M-12 -16 8 -20Q14 -2 30 8Q26 16 18 17Q14 26 4 24Q-2 29 -11 27Q-8 6 -12 -16Z", Blue)
                    .Trim("M-14 22Q-3 24 3 19Q11 20 15 12Q23 11 27 3L34 10 20 34H-14Z", Gold)
                    .Crease("M-5 -6 -1 19M7 -6 17 10")
                    .Each(star => star.Glow(Star(4, 9, 3), Gold), (5, 6, 1, -15))
                    .Soft(
                        "M-22 -14Q-22 -24 -13 -27Q-5 -21 4 -28Q13 -25 14 -15L9 -13 6 -8 0 -11 -5 -7 -10 -11 -16 -8Z",
                        Ivory
                    )
                    .Soft(Circle(-5, -16, 6), Gold)
                    .Jewel(-5, -16, 4, Blue),

            ["item_gauntlet_1"] = pen =>
                pen.Turned(12)
                    .Hand(Leather)
                    .Crease("M-6 -2V6M1 -2V6M8 -2V6", 0.3f)
                    .Soft("M-12 12H14L16 25H-14Z", Wood)
                    .Trim(Box(-16, 16, 34, 5), Ivory),
            ["item_gauntlet_2"] = pen =>
                pen.Turned(12)
                    .Hand(Leather)
                    .Part("M-10 -8 2 -12 14 -8 12 8H-9Z", Steel)
                    .Part("M-11 10 1 5 13 10 17 28 1 24 -15 28Z", Green)
                    .Trim(Box(-18, 12, 36, 4.5f), Steel)
                    .Rivets(Steel.Dark, (-5, -4), (9, -4)),
            ["item_gauntlet_3"] = pen =>
                pen.Turned(12)
                    .Part(Even("M0 4H11L22 22 11 22 0 30"), Steel)
                    .Trim(Even("M0 25 10 17H24V32"), Gold)
                    .At(0, -9, 1.08f)
                    .Fist(Steel)
                    .Each(
                        stud => stud.Part(Even("M0 -7 4 2 0 4"), Gold),
                        (-12, -17, 1, -15),
                        (-4, -20, 1, 0),
                        (5, -20, 1, 0),
                        (13, -17, 1, 15)
                    )
                    .Soft(Box(-13, 14, 26, 6), Gold)
                    .Jewel(0, 18, 7, Blue),

            ["item_shoes_1"] = pen =>
                pen.Each(
                    shoe =>
                        shoe.Soft("M-16 -12H2L3 0Q19 3 20 14H-17Z", Leather)
                            .Soft(Box(-18, 13, 39, 4.5f), Wood)
                            .Soft("M-19 -17H5L4 -9H-18Z", Ivory)
                            .Line("M-2 -3H3M0 3 5 1M5 6 9 3", Ivory.Light, 1.8f),
                    (7, -6, 0.9f, 0),
                    (-3, 6, 1, 0)
                ),
            ["item_shoes_2"] = pen =>
                pen.Soft("M-17 -20H5L3 4Q10 12 25 11Q25 21 16 23H-17Q-13 4 -17 -20Z", Leather)
                    .Trim("M12 6Q7 16 10 26H30V6Z", Steel)
                    .Trim("M-20 2 6 0V5L-20 7Z", Wood)
                    .Soft("M-18 21H19L17 26H-3L-6 24 -8 27H-18Z", Wood)
                    .Soft("M-20 -26H8L10 -10 1 -14 -6 -6 -12 -14 -22 -10Z", Green)
                    .Soft(Box(-9, -1, 7, 8), Steel),
            ["item_shoes_3"] = pen =>
                pen.Each(wing => wing.Mirrored.Wing(Ivory), (-11, 4, 0.68f, 10))
                    .Soft("M-11 6H7Q15 14 29 23L27 27H-13Z", Steel)
                    .Crease("M10 9Q4 16 5 26M17 15Q12 19 13 26")
                    .Trim("M-15 23H22V14H32V30H-15Z", Gold)
                    .Part("M-14 -20H11L7 9 -2 13 -11 9Z", Steel)
                    .Trim("M-14 4 -2 8 10 4V16H-14Z", Gold)
                    .Part("M-16 -23 -7 -22 -1 -29 5 -22 14 -23 10 -12 -1 -7 -13 -12Z", Gold)
                    .Jewel(-1, -17, 6, Blue),
        };

    /// <summary>
    /// Draws a thumb and four fingers as thick strokes and then the palm over them. The order
    /// matters: the strokes start inside the palm, the fingers at y = -4 and the thumb at (-9, 6),
    /// so the palm hides their lower ends. With the palm's upper edge at y = -9, the longest
    /// finger, ending at -25, shows 16 units. The callers turn the pen first, so that hand and
    /// armour lean together, and they use the returned pen to lay cuffs and plates on top. These
    /// are placed to fit the numbers here, so moving the palm means moving them too.
    /// </summary>
    public static Pen Hand(this Pen pen, Stuff stuff) =>
        pen.Cord("M-9 6 -19 -5", stuff, 6.5f)
            .Cord("M12 -4 14 -18", stuff, 5.5f)
            .Cord("M6 -4 7 -23", stuff, 5.5f)
            .Cord("M-1 -4V-25", stuff, 5.5f)
            .Cord("M-7 -4 -8 -22", stuff, 5.5f)
            .Soft("M-11 -9H15Q16 5 12 14H-10Z", stuff);
}
