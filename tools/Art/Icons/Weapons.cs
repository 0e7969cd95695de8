/*
 * Maps icon names to recipes that draw sabres and staffs in a Pen's own units. Sabres go through
 * Pair, which places two copies of one upright drawing, and staffs are drawn on a pen turned by
 * 42, which most of them get from Shaft together with the pole. Calls in a chain are layers, so
 * the later ones cover the joints of the earlier: a guard covers the foot of its blade, and a
 * jewel lies over the guard. The recipes keep no state and can be run in any order.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>Sabres and staffs, in the colours of the greatsword with the same number.</summary>
internal static class Weapons
{
    /// <summary>
    /// A new set is built on each read. The pen inside Both or Each belongs to that side or copy,
    /// so an At there ends with the callback: in weapon_sabre_07 the wings are shifted by (1, 13),
    /// yet the jewel after them is still placed from the sabre's own origin. An At in the main
    /// chain moves all that follows it. Trim outlines run well past the blade they colour, as in
    /// weapon_sabre_05, where one reaches x = -20, and each comes after its blade and before the
    /// grip. weapon_staff_01 has a crooked pole of its own, so it calls Turned(42) itself.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["weapon_sabre_01"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11C-6 -4 -6 -12 -4 -17L-1 -18 -2 -21Q1 -28 7 -31C7 -16 5 -4 4 11Z", Iron)
                        .Grip(Iron)
                        .Soft(Box(-8, 9, 16, 5), Wood)
                ),
            ["weapon_sabre_02"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Cord("M8 12Q13 22 1 26", Steel, 2.4f)
                        .Soft("M-4 11C-8 -6 -5 -22 9 -34C9 -18 6 -4 4 11Z", Steel)
                        .Grip(Green)
                        .Soft("M-10 14Q-9 9 0 9H9V14Z", Green)
                ),
            ["weapon_sabre_03"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11C-5 0 -10 -10 -8 -19Q-4 -30 9 -35L4 -22 8 -20Q3 -6 4 11Z", Ice)
                        .Trim("M1 12Q-3 -14 3 -26L14 -22 8 12Z", Blue)
                        .Grip(Blue)
                        .Soft(Even("M0 8 6 10 12 5 9 15 0 14"), Gold)
                ),
            ["weapon_sabre_04"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11C-10 -6 -7 -24 9 -35L5 -23 10 -22 4 -13 9 -10 3 -4 7 0 4 11Z", Teal)
                        .Line("M-1 7Q-4 -12 1 -24", White, 1.6f, 0.8f)
                        .Grip(Gold)
                        .Soft(Even("M0 8H8L13 15 5 14"), Gold)
                        .Jewel(0, 11, 4, Teal)
                ),
            ["weapon_sabre_05"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11 -4 0C-16 -10 -12 -32 12 -33C0 -26 -2 -14 7 -5L4 0V11Z", Violet)
                        .Trim("M-20 0V-40H14Q-12 -26 -5 -2Z", Slate)
                        .Grip(Violet)
                        .Soft(Even("M0 7 5 9 12 2 10 14 0 16"), Obsidian)
                        .Jewel(0, 11, 4.5f, Rose)
                ),
            ["weapon_sabre_06"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11C-6 0 -12 -8 -10 -17Q-5 -31 10 -36Q3 -26 9 -18Q2 -14 4 11Z", Gold)
                        .Glow("M-1 8Q-7 -16 2 -27Q0 -10 1 8Z", Sunlight)
                        .Grip(Red)
                        .At(0, 12)
                        .Part(Star(8, 9.5f, 6), Sunlight)
                        .Ball(0, 0, 3.6f, Red)
                ),
            ["weapon_sabre_07"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .Soft("M-4 11Q-12 2 -11 -7L-7 -4Q-13 -14 -8 -23L-5 -18Q-5 -31 10 -37C6 -24 10 -10 4 11Z", Fire)
                        .Trim("M0 12Q4 -10 4 -26L14 -30V12Z", Red)
                        .Grip(Fire)
                        .Both(side => side.At(1, 13, 0.38f, 24).Wing(Gold))
                        .Jewel(0, 12, 5, Red)
                ),

            ["weapon_staff_01"] = pen =>
                pen.Turned(42)
                    .Cord("M0 33Q-3 14 1 -8C-14 -14 -11 -32 2 -31C12 -30 13 -19 5 -17", Wood, 6)
                    .Soft(Box(-4.5f, 2, 8.5f, 10), Ivory)
                    .Crease("M-5 5 5 7M-5 9 5 11")
                    .Ball(0, -22, 4.6f, Fire),
            ["weapon_staff_02"] = pen =>
                pen.Shaft(Leather, Steel)
                    .Each(stone => stone.Crystal(Green), (0, -25, 0.62f, 0))
                    .Both(side =>
                        side.Soft("M0 -7Q13 -10 12 -27Q7 -16 0 -15Z", Leather)
                            .At(9, -6, 1, 70)
                            .Soft(Even("M0 -7Q6 0 0 6"), Green)
                    ),
            ["weapon_staff_03"] = pen =>
                pen.Shaft(Blue, Gold)
                    .Cord(Circle(0, -22, 12), Steel, 4)
                    .Ball(0, -22, 7, Blue)
                    .Part(Even("M0 -42 4 -33 0 -31"), Gold)
                    .Soft(Even("M0 -13 8 -12 4 -5"), Gold),
            ["weapon_staff_04"] = pen =>
                pen.Shaft(Steel, Gold)
                    .Both(side => side.At(10, -21, 0.46f, 26).Crystal(Teal))
                    .Each(stone => stone.Crystal(Teal), (0, -26, 0.74f, 0))
                    .Part(Even("M0 -14 14 -15 5 -4"), Gold),
            ["weapon_staff_05"] = pen =>
                pen.Shaft(Obsidian, Violet)
                    .Both(side => side.Soft("M0 -5C20 -9 22 -29 7 -40C13 -27 11 -16 0 -13Z", Slate))
                    .Ball(0, -24, 8, Violet)
                    .Jewel(0, -9, 5, Rose),
            ["weapon_staff_06"] = pen =>
                pen.Shaft(Ivory, Gold)
                    .At(0, -22)
                    .Part(Star(10, 19, 11), Gold)
                    .Soft(Circle(0, 0, 10), Sunlight)
                    .Ball(0, 0, 6, Red),
            ["weapon_staff_07"] = pen =>
                pen.Shaft(Red, Gold)
                    .Both(side => side.At(2, -14, 0.72f, 4).Wing(Gold))
                    .Each(fire => fire.Flame(Fire, Sunlight), (0, -27, 0.56f, 0))
                    .Jewel(0, -10, 6.5f, Red),
        };

    /// <summary>Two sabres, side by side.</summary>
    public static Pen Pair(this Pen pen, Action<Pen> sabre) =>
        pen.Each(one => sabre(one.InFront()), (-10, -4, 0.92f, 24), (9, 5, 1.02f, 34));

    /// <summary>A slanting shaft. Answers the pen for its head, which sits around (0, -22).</summary>
    public static Pen Shaft(this Pen pen, Stuff pole, Stuff fittings) =>
        pen.Turned(42)
            .Cord("M0 -10V30", pole, 5.4f)
            .Part(Even("M0 28H4L3 34 0 39"), fittings)
            .Soft(Box(-4, 2, 8, 4), fittings);
}
