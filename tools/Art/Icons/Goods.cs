/*
 * Turns the name of each good into a lambda that draws it with a Pen. Reading All only builds the
 * table; nothing is drawn until a caller takes a recipe from it and hands it a pen. A recipe is
 * one chain of calls in which each call works on the pen that the one before it returned, so the
 * order of the calls is part of the picture: what lies at the back comes first, and details come
 * last. Ingot and Ticket extend Pen, so that several recipes can use them as a step of such a
 * chain.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>Stones, ingots, relics, tickets and boxes.</summary>
internal static class Goods
{
    /// <summary>
    /// Builds a new table at each read, so a caller that needs it often should keep the result. The
    /// entries are set through the indexer, so a name used twice would silently keep the later
    /// recipe. At and Turned change the pen for the rest of the chain, while Each, Both and Around
    /// hand a pen to a lambda and let the chain go on in its old place. In "halcon_bundle" the
    /// three crystals are placed through Each, so the leather and ivory parts still count from 0,0.
    /// They follow the crystals in order to cover their lower ends.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["stone_magic"] = pen =>
                pen.Gem("M-6 -26 14 -21 23 2 14 23 -12 25 -23 6 -19 -14Z", Blue, 0.7f)
                    .Halo(0, 0, 17, 0xD7F4FF, 0.6f)
                    .Line("M0 1C5 2 5 -5 0 -5C-9 -5 -9 9 0 9C13 9 14 -12 -2 -12", White, 3),
            ["stone_costume"] = pen =>
                pen.Gem(Even("M0 -25H10L24 -11V11L10 25"), Rose, 0.68f).At(0, -2, 1.05f).Bow(Ivory).Spark(-13, -14, 6),
            ["ingot_orichalcon"] = pen =>
                pen.Each(bar => bar.Ingot(Fire), (-7, 6, 0.78f, 0), (8, 13, 0.78f, 0), (0, -4, 0.78f, 0))
                    .Spark(-7, -8, 7),
            ["ingot_mithril"] = pen =>
                pen.At(0, 0, 1.1f).Ingot(Ice).Line("M-6 -2 0 -9 10 -10 4 -3Z", Blue.Bright, 2).Spark(-15, -4, 7),
            ["ingot_thorium"] = pen =>
                pen.Each(bar => bar.Mirrored.Ingot(Green), (0, 9, 0.95f, 0))
                    .At(0, -6, 0.95f)
                    .Ingot(Green)
                    .Rivets(Green.Body, (-5, -3), (2, -6), (9, -9)),
            ["halcon_bundle"] = pen =>
                pen.Each(stone => stone.Crystal(Ice), (-13, -11, 0.56f, -26))
                    .Each(stone => stone.Crystal(Violet), (13, -11, 0.56f, 26))
                    .Each(stone => stone.Crystal(Fire), (0, -13, 0.68f, 0))
                    .Soft(Even("M0 0H16C27 12 24 26 0 26"), Leather)
                    .Soft(Even("M0 -2 20 -5Q23 4 0 6"), Ivory)
                    .Jewel(0, 16, 6.5f, Green),

            ["ancient_bless"] = pen =>
                pen.Both(side => side.At(7, 4, 0.78f, 6).Wing(Ivory))
                    .Cord(Oval(0, -21, 11, 3.6f), Gold, 3)
                    .At(0, 7, 0.84f)
                    .Soft(Motifs.DropShape, Gold)
                    .Spark(0, 8, 11),
            ["ancient_wreckage"] = pen =>
                pen.Gem("M-22 -18 -4 -26 3 -15 12 -17 8 -3 15 6 5 22 -22 24Z", Slate, 0.78f)
                    .Line("M-7 -11 3 0 -7 11 -16 0Z", Violet.Light, 2.6f)
                    .Flat(Circle(-7, 0, 2.6f), Violet.Light)
                    .Each(chip => chip.Rock(Slate), (20, 19, 0.62f, 20), (21, -8, 0.42f, 70)),
            ["ancient_soul"] = pen =>
                pen.Soft(
                        "M4 -28C0 -18 20 -13 20 5C20 19 9 25 -1 25C-13 25 -21 16 -20 4Q-19 -4 -13 -11L-11 -4C-11 -16 "
                            + "-6 -24 4 -28Z",
                        Teal
                    )
                    .Halo(0, 9, 16, White)
                    .Both(side => side.Flat("M3 8 12 2Q13 12 6 12Z", Teal.Dark)),
            ["ancient_token"] = pen =>
                pen.Soft(Regular(8, 27), Bronze)
                    .Trim(Regular(8, 21), Obsidian)
                    .Around(4, arm => arm.Glow(Even("M0 -18 5 -11 0 -8"), Gold))
                    .Jewel(0, 0, 8, Violet),
            ["ancient_force"] = pen =>
                pen.Ball(0, 0, 18, Violet)
                    .Halo(0, 0, 15, White, 0.6f)
                    .Around(3, arm => arm.Soft(Sickle(27, 7.5f, -10, 95), Gold))
                    .Spark(0, 0, 13),
            ["ancient_crystal"] = pen =>
                pen.Gem(Even("M0 -28 16 -8 0 24"), Rose, 0.42f)
                    .Part(Even("M0 15 10 10 19 -2Q22 14 9 21L14 27"), Gold)
                    .Jewel(0, 20, 4.5f, Violet)
                    .Spark(-6, -12, 7),

            ["ticket_reinforce_c"] = pen => pen.Ticket(Bronze, Wood).At(0, 0, 0.62f).Anvil(Steel),
            ["ticket_reinforce_b"] = pen => pen.Ticket(Steel, Blue).Spark(-11, 7, 4).At(1, 0, 0.62f).Anvil(Steel),
            ["ticket_reinforce"] = pen => pen.Ticket(Gold, Red).Burst(0, -5, 14, Sunlight).At(0, 3, 0.62f).Anvil(Gold),
            ["ticket_ancient"] = pen =>
                pen.Ticket(Violet, Obsidian).Around(2, way => way.Glow("M-12 -7H4V-11L14 -5 4 1V-3H-12Z", Sunlight)),
            ["ticket_free_fight"] = pen => pen.Ticket(Red, Obsidian).At(0, 0, 0.66f).Fist(Ivory),
            ["card_silver"] = pen =>
                pen.Turned(8)
                    .Soft(Even("M0 -27H16L20 -23V23L16 27"), Steel)
                    .Trim(Even("M0 -22H13L15 -20V20L13 22"), Iron)
                    .Line(Circle(0, 0, 10.5f), Steel.Bright, 1.8f)
                    .Gem(Star(4, 18, 6), Steel, 0.02f),

            ["tribute_choice"] = pen =>
                pen.Both(side => side.Soft("M13 18H22L24 26H16Z", Gold))
                    .Soft(Even("M0 -1H23L20 20"), Violet)
                    .Trim(Box(-24, 16, 48, 6), Gold)
                    .Part(Even("M0 -17H14L26 -3V1"), Violet)
                    .Trim(Box(-28, -4, 56, 6), Gold)
                    .Each(fire => fire.Flame(Gold, Sunlight), (0, -21, 0.34f, 0))
                    .Soft(Circle(0, 3, 8), Gold)
                    .Jewel(0, 3, 6, Teal),
            ["empty_box"] = pen =>
                pen.Soft("M-16 -17H16L24 -4H-24Z", Wood)
                    .Flat("M-14 -14H14L19 -5H-19Z", Ink, 0.75f)
                    .Soft("M-16 -17 -24 -25 -30 -13 -24 -4Z", Leather)
                    .Soft("M16 -17 24 -25 30 -13 24 -4Z", Leather)
                    .Soft(Box(-24, -4, 48, 27), Leather)
                    .Crease("M-24 5H24M-24 14H24")
                    .Both(side => side.Trim(Box(17, -5, 8, 30), Wood))
                    .Rivets(Steel.Body, (-20.5f, 0), (20.5f, 0), (-20.5f, 19), (20.5f, 19)),
        };

    /// <summary>
    /// Draws a bar with three visible sides from one metal. The outline fills the whole shape with
    /// the metal, then a light face from -21,-3 to -9,4 goes over the top and a dark one over the
    /// long side. Both faces use the edge from -9,4 to 21,-11, and their other corners, except
    /// -9,4, are corners of the outline, so a corner moved in one path must be moved in the others
    /// too. The left end has no face of its own and shows the plain metal. Private, because the
    /// recipes above are its callers.
    /// </summary>
    private static Pen Ingot(this Pen pen, Stuff metal) =>
        pen.Soft("M-21 -3 9 -17 21 -11 25 0 -9 18 -25 9Z", metal)
            .Flat("M-21 -3 9 -17 21 -11 -9 4Z", metal.Light, 0.8f)
            .Flat("M-9 4 21 -11 25 0 -9 18Z", metal.Dark, 0.45f);

    /// <summary>Answers the pen for what is printed on it.</summary>
    public static Pen Ticket(this Pen pen, Stuff paper, Stuff field) =>
        pen.Turned(-18).Soft(Even("M0 -18H27V-6C20 -6 20 6 27 6V18"), paper).Trim(Box(-17.5f, -13.5f, 35, 27), field);
}
