/*
 * Defines the small standalone pictures of the map, such as clouds, stage badges and achievement
 * icons. MapGroup walks through All, makes a sheet of the given size for each entry, runs its Draw
 * with the pen and saves the result under its Name. Cloud, Horns and Badge are the shapes that
 * entries share or combine.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Maps;

internal static class MapSprites
{
    /// <summary>
    /// Builds a new array on each access. Names become file names, so renaming an entry renames its
    /// output. Drawings must fit around the origin: the cloud spans y -32 to 13, and the shift by
    /// 12 brings it to -20 to 25 on a sheet 60 high. In the boss entries Horns runs before Badge,
    /// so the badge covers the roots of the horns; the horns reach y -36, too far for a 64 sheet
    /// but within an 80 one.
    /// </summary>
    public static (string Name, int Width, int Height, Action<Pen> Draw)[] All =>
        [
            ("map_cloud", 220, 60, pen => Cloud(pen.At(0, 12), White, opacity: 1)),
            ("map_glint", 24, 24, pen =>
                pen.Halo(0, 0, radius: 9, White, opacity: 0.6f).Fill(Star(points: 4, outer: 11, inner: 2), White)
            ),
            ("map_mote", 16, 16, pen =>
                pen.Halo(0, 0, radius: 8, White, opacity: 0.7f).Fill(Circle(0, 0, radius: 2), White)
            ),
            ("map_bird", 28, 14, pen => pen.Fill("M-13 -4Q-5 -7 0 1Q5 -7 13 -4Q5 -2 0 6Q-5 -2 -13 -4Z", White)),
            ("map_sails", 80, 80, pen =>
                pen.DrawAround(count: 4, sail =>
                        sail.Fill(Box(1, -38, width: 10, height: 28), colour: 0xFFF8E8)
                            .Line("M0 0V-38M0 -19H11M0 " + "-29H11", colour: 0x6C3C22, thickness: 1.6f)
                    )
                    .Fill(Circle(0, 0, radius: 3), colour: 0x6C3C22)
            ),
            ("map_node", 64, 64, pen => Badge(pen, Gold, Blue)),
            ("map_node_boss", 80, 80, pen => Badge(Horns(pen).At(0, 0, scale: 1.08f), Gold, Red)),
            ("map_node_locked", 64, 64, pen => Badge(pen, Iron, Obsidian)),
            ("map_node_boss_locked", 80, 80, pen => Badge(Horns(pen).At(0, 0, scale: 1.08f), Iron, Obsidian)),
            ("map_pin", 64, 76, pen =>
                pen.FacetedPart(Symmetric("M0 10 14 16 0 35"), Gold)
                    .RoundedPart(
                        RegularPolygon(corners: 8, radius: 29)
                            .Transformed(Matrix3x2.CreateRotation(MathF.PI / 8) * Matrix3x2.CreateTranslation(0, -6)),
                        Gold
                    )
            ),
            ("achieve_weapon", 64, 64, pen =>
                pen.At(0, 0, scale: 0.92f).BothSides(side => side.Turned(42).Sword().InFront())
            ),
            ("achieve_sub_armor", 64, 64, pen => pen.Fist(Steel)),
            ("achieve_armor", 64, 64, pen =>
                pen.FacetedPart(Symmetric("M0 -16Q7 -16 9 -24L20 -21 27 -8 17 -3 16 12 20 23 0 27"), Steel)
                    .Trim(Box(-22, 10, width: 44, height: 6), Leather)
                    .Jewel(0, -3, size: 6, Blue)
            ),
            ("achieve_accessory", 64, 64, pen =>
                pen.ThickLine(Circle(0, 9, radius: 15), Gold, thickness: 6)
                    .InFront()
                    .Gem(Symmetric("M0 -26H9L15 -17 0 -2"), Violet)
                    .Spark(-6, -20, size: 5)
            ),
        ];

    /// <summary>
    /// The underside is a second fill over the first, 0.3 of the way to a blue-grey; for white,
    /// green drops from 255 to 217. With an opacity below 1, both layers show through where they
    /// overlap.
    /// </summary>
    public static void Cloud(Pen pen, int colour, float opacity) =>
        pen.Fill("M-104 8 -84 -2H-62L-48 -16H-26L-12 -32H24L38 -18H56L68 -4H88L106 8 70 13H-72Z", colour, opacity)
            .Fill("M-104 8 -40 3 10 -4 50 3 106 8 70 13H-72Z", colour: MapRegion.Mix(colour, 0x7880B8, 0.3f), opacity);

    /// <summary>
    /// Draws the right horn and lets BothSides mirror it, then returns the pen so that a badge can
    /// be chained on.
    /// </summary>
    private static Pen Horns(Pen pen) =>
        pen.BothSides(side => side.FacetedPart("M14 -22Q28 -22 29 -36Q40 -22 " + "26 -6Z", Ivory));

    /// <summary>
    /// The field has radius 22 on a rim of 28, which leaves a ring of 6 units.
    /// </summary>
    private static void Badge(Pen pen, IconMaterial rim, IconMaterial field)
    {
        // Half of the 45 degrees between two corners of an octagon. Both outlines need the same
        // turn to stay parallel.
        var turn = Matrix3x2.CreateRotation(MathF.PI / 8);
        pen.RoundedPart(RegularPolygon(corners: 8, radius: 28).Transformed(turn), rim)
            .Trim(
                RegularPolygon(corners: 8, radius: 22).Transformed(turn),
                new IconMaterial(field.Bright, field.Body, field.Dark, field.Dark)
            );
    }
}
