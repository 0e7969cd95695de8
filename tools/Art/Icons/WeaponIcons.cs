/*
 * Maps icon names to recipes that draw sabres and staffs on a Pen. A sabre recipe describes one
 * upright weapon and hands it to Pair, which runs the description twice to show two of them. A
 * staff recipe first turns the pen by 42, through Shaft or directly, and then draws the head in
 * the turned space, where the pole is still vertical. Nothing is shared between recipes but these
 * two helpers, so a change to Pair or Shaft shows in all the icons that use it.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Shapes are given in the weapon's own space, where y grows downwards and a blade or staff head
/// points to negative y. Symmetric takes the right half of an outline, from x = 0 back to x = 0. In
/// that space a shaft runs from y = -10 to 30, its end piece from 28 to 39 and its collar from 2 to
/// 6. A head around (0, -22) therefore needs something that reaches down to about -10, or a gap
/// shows between it and the pole.
/// </summary>
internal static class WeaponIcons
{
    /// <summary>
    /// Each read builds a new set, and the bodies run only when a recipe is called. Each sabre
    /// draws its blade, then the grip, then the guard. The blade outlines start at (-4, 11) and
    /// come back to (4, 11), and the guard goes over that foot, so moving one means moving the
    /// other. At shifts the origin for the rest of its chain: in weapon_sabre_06 the star and the
    /// ball at (0, 0) both land at (0, 12), and in weapon_staff_06 the head is centred on (0, -22)
    /// the same way.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["weapon_sabre_01"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11C-6 -4 -6 -12 -4 -17L-1 -18 -2 -21Q1 -28 7 -31C7 -16 5 -4 4 11Z", Iron)
                        .Grip(Iron)
                        .RoundedPart(Box(-8, 9, width: 16, height: 5), Wood)
                ),
            ["weapon_sabre_02"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .ThickLine("M8 12Q13 22 1 26", Steel, thickness: 2.4f)
                        .RoundedPart("M-4 11C-8 -6 -5 -22 9 -34C9 -18 6 -4 4 11Z", Steel)
                        .Grip(Green)
                        .RoundedPart("M-10 14Q-9 9 0 9H9V14Z", Green)
                ),
            ["weapon_sabre_03"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11C-5 0 -10 -10 -8 -19Q-4 -30 9 -35L4 -22 8 -20Q3 -6 4 11Z", Ice)
                        .Trim("M1 12Q-3 -14 3 -26L14 -22 8 12Z", Blue)
                        .Grip(Blue)
                        .RoundedPart(Symmetric("M0 8 6 10 12 5 9 15 0 14"), Gold)
                ),
            ["weapon_sabre_04"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11C-10 -6 -7 -24 9 -35L5 -23 10 -22 4 -13 9 -10 3 -4 7 0 4 11Z", Teal)
                        .Line("M-1 7Q-4 -12 1 -24", colour: White, thickness: 1.6f, opacity: 0.8f)
                        .Grip(Gold)
                        .RoundedPart(Symmetric("M0 8H8L13 15 5 14"), Gold)
                        .Jewel(0, 11, size: 4, material: Teal)
                ),
            ["weapon_sabre_05"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11 -4 0C-16 -10 -12 -32 12 -33C0 -26 -2 -14 7 -5L4 0V11Z", Violet)
                        .Trim("M-20 0V-40H14Q-12 -26 -5 -2Z", Slate)
                        .Grip(Violet)
                        .RoundedPart(Symmetric("M0 7 5 9 12 2 10 14 0 16"), Obsidian)
                        .Jewel(0, 11, size: 4.5f, material: Rose)
                ),
            ["weapon_sabre_06"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart("M-4 11C-6 0 -12 -8 -10 -17Q-5 -31 10 -36Q3 -26 9 -18Q2 -14 4 11Z", Gold)
                        .Glow("M-1 8Q-7 -16 2 -27Q0 -10 1 8Z", Sunlight)
                        .Grip(Red)
                        .At(0, 12)
                        .FacetedPart(Star(points: 8, outer: 9.5f, inner: 6), Sunlight)
                        .Ball(0, 0, radius: 3.6f, material: Red)
                ),
            ["weapon_sabre_07"] = pen =>
                pen.Pair(sabre =>
                    sabre
                        .RoundedPart(
                            "M-4 11Q-12 2 -11 -7L-7 -4Q-13 -14 -8 -23L-5 -18Q-5 -31 10 -37C6 -24 10 " + "-10 4 11Z",
                            Fire
                        )
                        .Trim("M0 12Q4 -10 4 -26L14 -30V12Z", Red)
                        .Grip(Fire)
                        .BothSides(side => side.At(1, 13, scale: 0.38f, turn: 24).Wing(Gold))
                        .Jewel(0, 12, size: 5, material: Red)
                ),

            ["weapon_staff_01"] = pen =>
                pen.Turned(42)
                    .ThickLine("M0 33Q-3 14 1 -8C-14 -14 -11 -32 2 -31C12 -30 13 -19 5 -17", Wood, thickness: 6)
                    .RoundedPart(Box(-4.5f, 2, width: 8.5f, height: 10), Ivory)
                    .Crease("M-5 5 5 7M-5 9 5 11")
                    .Ball(0, -22, radius: 4.6f, material: Fire),
            ["weapon_staff_02"] = pen =>
                pen.Shaft(Leather, Steel)
                    .DrawCopies(stone => stone.Crystal(Green), (0, -25, Scale: 0.62f, Turn: 0))
                    .BothSides(side =>
                        side.RoundedPart("M0 -7Q13 -10 12 -27Q7 -16 0 -15Z", Leather)
                            .At(9, -6, scale: 1, turn: 70)
                            .RoundedPart(Symmetric("M0 -7Q6 0 0 6"), Green)
                    ),
            ["weapon_staff_03"] = pen =>
                pen.Shaft(Blue, Gold)
                    .ThickLine(Circle(0, -22, radius: 12), Steel, thickness: 4)
                    .Ball(0, -22, radius: 7, material: Blue)
                    .FacetedPart(Symmetric("M0 -42 4 -33 0 -31"), Gold)
                    .RoundedPart(Symmetric("M0 -13 8 -12 4 -5"), Gold),
            ["weapon_staff_04"] = pen =>
                pen.Shaft(Steel, Gold)
                    .BothSides(side => side.At(10, -21, scale: 0.46f, turn: 26).Crystal(Teal))
                    .DrawCopies(stone => stone.Crystal(Teal), (0, -26, Scale: 0.74f, Turn: 0))
                    .FacetedPart(Symmetric("M0 -14 14 -15 5 -4"), Gold),
            ["weapon_staff_05"] = pen =>
                pen.Shaft(Obsidian, Violet)
                    .BothSides(side => side.RoundedPart("M0 -5C20 -9 22 -29 7 -40C13 -27 11 -16 0 -13Z", Slate))
                    .Ball(0, -24, radius: 8, material: Violet)
                    .Jewel(0, -9, size: 5, material: Rose),
            ["weapon_staff_06"] = pen =>
                pen.Shaft(Ivory, Gold)
                    .At(0, -22)
                    .FacetedPart(Star(points: 10, outer: 19, inner: 11), Gold)
                    .RoundedPart(Circle(0, 0, radius: 10), Sunlight)
                    .Ball(0, 0, radius: 6, material: Red),
            ["weapon_staff_07"] = pen =>
                pen.Shaft(Red, Gold)
                    .BothSides(side => side.At(2, -14, scale: 0.72f, turn: 4).Wing(Gold))
                    .DrawCopies(fire => fire.Flame(Fire, Sunlight), (0, -27, Scale: 0.56f, Turn: 0))
                    .Jewel(0, -10, size: 6.5f, material: Red),
        };

    /// <summary>
    /// Runs the given drawing once for each place, so it must draw the same thing both times and
    /// must not count on being called once. The second sabre is larger (1.02 against 0.92), turned
    /// 10 further and drawn later, so it lies over the first. InFront is called on the pen of each
    /// copy, before any of its shapes, so that it applies to the sabre as a whole. The drawing is
    /// an Action, so the pen at the end of its chain is dropped, and a shift made inside it does
    /// not reach the caller.
    /// </summary>
    public static Pen Pair(this Pen pen, Action<Pen> sabre) =>
        pen.DrawCopies(one => sabre(one.InFront()), (-10, -4, Scale: 0.92f, Turn: 24), (9, 5, Scale: 1.02f, Turn: 34));

    /// <summary>
    /// Draws the slanted shaft of a staff. Use the returned pen to draw the head of the staff around the point
    /// (0, -22).
    /// </summary>
    public static Pen Shaft(this Pen pen, IconMaterial pole, IconMaterial fittings) =>
        pen.Turned(42)
            .ThickLine("M0 -10V30", pole, thickness: 5.4f)
            .FacetedPart(Symmetric("M0 28H4L3 34 0 39"), fittings)
            .RoundedPart(Box(-4, 2, width: 8, height: 4), fittings);
}
