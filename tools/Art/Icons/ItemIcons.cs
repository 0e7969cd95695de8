/*
 * Supplies the pictures of items such as stones, ingots, relics, tickets and boxes as a table from
 * sprite name to drawing function. IconGroup reads All once per run, as one family of the "icon"
 * atlas, and calls each function with the pen of an empty 64 by 64 sheet. The key therefore
 * becomes the file name: "empty_box" is written to art/icon/empty_box.svg. The functions share no
 * state, so their order in the table has no effect on the pictures, but the order of the calls
 * inside a function does. Ingot and Ticket hold the shapes that several of them have in common.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Static, as C# demands of a class with extension methods. Two kinds of colour are in use here and
/// can't be swapped. Solid parts such as RoundedPart, FacetedPart, Gem and Trim take a whole
/// IconMaterial, with its four shades. Line, Fill, Halo and Rivets take a single colour as an int,
/// which is why they get Blue.Bright, Steel.Body, or the constants White and Ink. A new name must
/// also be free in the other families of the "icon" atlas, since they share one folder.
/// </summary>
internal static class ItemIcons
{
    /// <summary>
    /// Parts often run under a later one to hide a joint, so check the overlap before moving
    /// either. In "tribute_choice" the upper trim covers y from -4 to 2; the body starts at -1 and
    /// the lid ends at 1, so both edges vanish beneath it. The lower trim covers 16 to 22, and
    /// hides the body's end at 20 and the tops of the legs at 18. In "ancient_token" the arms reach
    /// 18 from the centre, and stay inside the inner octagon, whose sides are 21 * cos(22.5°), or
    /// about 19.4, away.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["stone_magic"] = pen =>
                pen.Gem("M-6 -26 14 -21 23 2 14 23 -12 25 -23 6 -19 -14Z", Blue, table: 0.7f)
                    .Halo(0, 0, radius: 17, colour: 0xD7F4FF, opacity: 0.6f)
                    .Line("M0 1C5 2 5 -5 0 -5C-9 -5 -9 9 0 9C13 9 14 -12 -2 -12", White, thickness: 3),
            ["stone_costume"] = pen =>
                pen.Gem(Symmetric("M0 -25H10L24 -11V11L10 25"), Rose, table: 0.68f)
                    .At(0, -2, scale: 1.05f)
                    .Bow(Ivory)
                    .Spark(-13, -14, size: 6),
            ["ingot_orichalcon"] = pen =>
                pen.DrawCopies(
                        bar => bar.Ingot(Fire),
                        (-7, 6, Scale: 0.78f, Turn: 0),
                        (8, 13, Scale: 0.78f, Turn: 0),
                        (0, -4, Scale: 0.78f, Turn: 0)
                    )
                    .Spark(-7, -8, size: 7),
            ["ingot_mithril"] = pen =>
                pen.At(0, 0, scale: 1.1f)
                    .Ingot(Ice)
                    .Line("M-6 -2 0 -9 10 -10 4 -3Z", Blue.Bright, thickness: 2)
                    .Spark(-15, -4, size: 7),
            ["ingot_thorium"] = pen =>
                pen.DrawCopies(bar => bar.Mirrored.Ingot(Green), (0, 9, Scale: 0.95f, Turn: 0))
                    .At(0, -6, scale: 0.95f)
                    .Ingot(Green)
                    .Rivets(Green.Body, (-5, -3), (2, -6), (9, -9)),
            ["halcon_bundle"] = pen =>
                pen.DrawCopies(stone => stone.Crystal(Ice), (-13, -11, Scale: 0.56f, Turn: -26))
                    .DrawCopies(stone => stone.Crystal(Violet), (13, -11, Scale: 0.56f, Turn: 26))
                    .DrawCopies(stone => stone.Crystal(Fire), (0, -13, Scale: 0.68f, Turn: 0))
                    .RoundedPart(Symmetric("M0 0H16C27 12 24 26 0 26"), Leather)
                    .RoundedPart(Symmetric("M0 -2 20 -5Q23 4 0 6"), Ivory)
                    .Jewel(0, 16, size: 6.5f, material: Green),

            ["ancient_bless"] = pen =>
                pen.BothSides(side => side.At(7, 4, scale: 0.78f, turn: 6).Wing(Ivory))
                    .ThickLine(Oval(0, -21, wide: 11, high: 3.6f), Gold, thickness: 3)
                    .At(0, 7, scale: 0.84f)
                    .RoundedPart(Motifs.DropShape, Gold)
                    .Spark(0, 8, size: 11),
            ["ancient_wreckage"] = pen =>
                pen.Gem("M-22 -18 -4 -26 3 -15 12 -17 8 -3 15 6 5 22 -22 24Z", Slate, table: 0.78f)
                    .Line("M-7 -11 3 0 -7 11 -16 0Z", Violet.Light, thickness: 2.6f)
                    .Fill(Circle(-7, 0, radius: 2.6f), Violet.Light)
                    .DrawCopies(
                        chip => chip.Rock(Slate),
                        (20, 19, Scale: 0.62f, Turn: 20),
                        (21, -8, Scale: 0.42f, Turn: 70)
                    ),
            ["ancient_soul"] = pen =>
                pen.RoundedPart(
                        "M4 -28C0 -18 20 -13 20 5C20 19 9 25 -1 25C-13 25 -21 16 -20 4Q-19 -4 -13 -11L-11 -4C-11 -16 "
                            + "-6 -24 4 -28Z",
                        Teal
                    )
                    .Halo(0, 9, radius: 16, colour: White)
                    .BothSides(side => side.Fill("M3 8 12 2Q13 12 6 12Z", Teal.Dark)),
            ["ancient_token"] = pen =>
                pen.RoundedPart(RegularPolygon(corners: 8, radius: 27), Bronze)
                    .Trim(RegularPolygon(corners: 8, radius: 21), Obsidian)
                    .DrawAround(4, arm => arm.Glow(Symmetric("M0 -18 5 -11 0 -8"), Gold))
                    .Jewel(0, 0, size: 8, material: Violet),
            ["ancient_force"] = pen =>
                pen.Ball(0, 0, radius: 18, material: Violet)
                    .Halo(0, 0, radius: 15, colour: White, opacity: 0.6f)
                    .DrawAround(3, arm => arm.RoundedPart(Sickle(radius: 27, thickness: 7.5f, from: -10, to: 95), Gold))
                    .Spark(0, 0, size: 13),
            ["ancient_crystal"] = pen =>
                pen.Gem(Symmetric("M0 -28 16 -8 0 24"), Rose, table: 0.42f)
                    .FacetedPart(Symmetric("M0 15 10 10 19 -2Q22 14 9 21L14 27"), Gold)
                    .Jewel(0, 20, size: 4.5f, material: Violet)
                    .Spark(-6, -12, size: 7),

            ["ticket_reinforce_c"] = pen => pen.Ticket(Bronze, Wood).At(0, 0, scale: 0.62f).Anvil(Steel),
            ["ticket_reinforce_b"] = pen =>
                pen.Ticket(Steel, Blue).Spark(-11, 7, size: 4).At(1, 0, scale: 0.62f).Anvil(Steel),
            ["ticket_reinforce"] = pen =>
                pen.Ticket(Gold, Red).Burst(0, -5, size: 14, material: Sunlight).At(0, 3, scale: 0.62f).Anvil(Gold),
            ["ticket_ancient"] = pen =>
                pen.Ticket(Violet, Obsidian)
                    .DrawAround(2, direction => direction.Glow("M-12 -7H4V-11L14 -5 4 " + "1V-3H-12Z", Sunlight)),
            ["ticket_free_fight"] = pen => pen.Ticket(Red, Obsidian).At(0, 0, scale: 0.66f).Fist(Ivory),
            ["card_silver"] = pen =>
                pen.Turned(8)
                    .RoundedPart(Symmetric("M0 -27H16L20 -23V23L16 27"), Steel)
                    .Trim(Symmetric("M0 -22H13L15 -20V20L13 22"), Iron)
                    .Line(Circle(0, 0, radius: 10.5f), Steel.Bright, thickness: 1.8f)
                    .Gem(Star(points: 4, outer: 18, inner: 6), Steel, table: 0.02f),

            ["tribute_choice"] = pen =>
                pen.BothSides(side => side.RoundedPart("M13 18H22L24 26H16Z", Gold))
                    .RoundedPart(Symmetric("M0 -1H23L20 20"), Violet)
                    .Trim(Box(-24, 16, width: 48, height: 6), Gold)
                    .FacetedPart(Symmetric("M0 -17H14L26 -3V1"), Violet)
                    .Trim(Box(-28, -4, width: 56, height: 6), Gold)
                    .DrawCopies(fire => fire.Flame(Gold, Sunlight), (0, -21, Scale: 0.34f, Turn: 0))
                    .RoundedPart(Circle(0, 3, radius: 8), Gold)
                    .Jewel(0, 3, size: 6, material: Teal),
            ["empty_box"] = pen =>
                pen.RoundedPart("M-16 -17H16L24 -4H-24Z", Wood)
                    .Fill("M-14 -14H14L19 -5H-19Z", Ink, opacity: 0.75f)
                    .RoundedPart("M-16 -17 -24 -25 -30 -13 -24 -4Z", Leather)
                    .RoundedPart("M16 -17 24 -25 30 -13 24 -4Z", Leather)
                    .RoundedPart(Box(-24, -4, width: 48, height: 27), Leather)
                    .Crease("M-24 5H24M-24 14H24")
                    .BothSides(side => side.Trim(Box(17, -5, width: 8, height: 30), Wood))
                    .Rivets(Steel.Body, (-20.5f, 0), (20.5f, 0), (-20.5f, 19), (20.5f, 19)),
        };

    /// <summary>
    /// Gives a bar its depth with two half-transparent faces over a solid outline: the light one on
    /// top, the dark one on the long side, and the bare material at the left end. The three paths
    /// repeat each other's corners, so they must be changed together. The outline is 50 wide, from
    /// -25 to 25, and callers choose scale and place by that. In "ingot_orichalcon" a scale of 0.78
    /// makes each bar 39 wide, so the copy at x = 8 reaches from -11.5 to 27.5, and three bars fit
    /// in one icon.
    /// </summary>
    private static Pen Ingot(this Pen pen, IconMaterial metal) =>
        pen.RoundedPart("M-21 -3 9 -17 21 -11 25 0 -9 18 -25 9Z", metal)
            .Fill("M-21 -3 9 -17 21 -11 -9 4Z", metal.Light, opacity: 0.8f)
            .Fill("M-9 4 21 -11 25 0 -9 18Z", metal.Dark, opacity: 0.45f);

    /// <summary>
    /// Draws an empty ticket, which is slightly rotated. Returns a pen with the same rotation, for the picture on the
    /// ticket.
    /// </summary>
    public static Pen Ticket(this Pen pen, IconMaterial paper, IconMaterial field) =>
        pen.Turned(-18)
            .RoundedPart(Symmetric("M0 -18H27V-6C20 -6 20 6 27 6V18"), paper)
            .Trim(Box(-17.5f, -13.5f, width: 35, height: 27), field);
}
