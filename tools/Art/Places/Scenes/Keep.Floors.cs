/*
 * Lays the floor of a keep, from the bed up to the emblem in the middle. Paving takes the flooring
 * from the look, asks its Stones function to divide the court and then the bridge, and trims and
 * paints what comes back. Courses, Scales, Diamonds, Flags and Rings are such dividers: they may
 * run over the edge of the ground, because Paving cuts each stone to it. The inlay and the round
 * seal come last, on top of the stones.
 */
namespace Orvane.Art.Places;

// What is underfoot: players see more of it than of anything else.
internal static partial class Keep
{
    /// <summary>
    /// How a ground is divided into stones, with the paint of each and of its joint. Without any, the bed lies bare.
    /// </summary>
    private sealed record Flooring(
        Func<Polygon, IEnumerable<Polygon>> Stones,
        Func<Site, Vector2, Paint?> Stone,
        Func<Vector2, Paint> Bed,
        Func<Vector2, Paint>? Joint = null
    )
    {
        /// <summary>Between two stones, in metres.</summary>
        public Func<Vector2, float> Gap { get; init; } = _ => 0.024f;

        /// <summary>Patterns let into it, all over the court.</summary>
        public Action<Site> Inlay { get; init; } = _ => { };
    }

    private static void Paving(Site site, Look look)
    {
        foreach (var ground in (Polygon[])[Court, Bridge])
        {
            // Corners 0 and 2 must be the lowest and highest of an upright rectangle; the sizes
            // below are their differences and would turn negative otherwise.
            var (low, high) = (ground.Corners[0], ground.Corners[2]);
            // The box is 3 high and centred at -1.56, so its top is at -0.06, below the bed at
            // -0.035, and does not show through it.
            site.Floor.With(site.Palette.OtherStone * 0.5f)
                .Box(((low + high) / 2).Lifted(-1.56f), new(high.X - low.X, 3, high.Y - low.Y));
            // Rounded down, so a cell of the bed measures one metre or slightly more.
            int columns = (int)(high.X - low.X),
                rows = (int)(high.Y - low.Y);
            site.Floor.Sheet(columns, rows, (column, row) =>
            {
                var spot = low + (high - low) * new Vector2((float)column / columns, (float)row / rows);
                return site.Floor.At(spot.Lifted(-0.035f), paint: look.Floor.Bed(spot));
            });
            foreach (
                var stone in look.Floor.Stones(ground).Select(stone => stone.Within(ground).WithoutEdgesUnder(0.12f))
            )
            {
                // Trimming can leave nothing or a mere scrap, and both are dropped. The paint is
                // asked for last, so scraps use up no random rolls. A null paint leaves the bed
                // bare at that place.
                if (stone.Corners.Length > 2 && stone.Area > 0.1f && look.Floor.Stone(site, stone.Middle) is { } paint)
                {
                    site.Slab(
                        stone.Shrunk(look.Floor.Gap(stone.Middle) / 2),
                        paint,
                        look.Floor.Joint?.Invoke(stone.Middle)
                    );
                }
            }
        }

        // Runs once, after both grounds, so a pattern may cross from one to the other.
        look.Floor.Inlay(site);
        var (floor, height) = (site.Floor, Land.Inlay);
        // The cloth disc lies 0.006 lower than the gold and the emblem, so that they do not
        // flicker against it.
        floor.With(site.Palette.Cloth * 0.85f).Lathe(Up(height - 0.006f), 40, (3.5f, 0), (0, 0));
        floor.With(Palette.Gold).Band(Up(height), 3.5f, 0.14f);
        floor.Band(Up(height), 4.7f, 0.07f);
        floor.Emblem(look.Emblem, Up(height), 3);
        site.Into(floor, () =>
        {
            foreach (float bearing in Around(20))
                site.Rune(Polar(bearing, 4.12f).Lifted(height), bearing, 0.65f);
        });
    }

    /// <summary>Long slabs across the way.</summary>
    private static IEnumerable<Polygon> Courses(Polygon ground)
    {
        var (low, high) = (ground.Corners[0], ground.Corners[2]);
        // Rounding down keeps rows at 1.3 or a little deeper: a depth of 20 gives 16 lines, hence
        // 15 rows of about 1.33.
        var lines = Steps(low.Y, high.Y, (int)((high.Y - low.Y) / 1.3f) + 1).ToList();
        foreach (var (row, (near, far)) in lines.Zip(lines.Skip(1)).Index())
        {
            // Odd rows start half a slab early, which staggers the joints.
            for (float x = low.X - row % 2 * 0.9f; x < high.X; x += 1.8f)
                yield return Polygon.Between(new(x, near), new(x + 1.8f, far));
        }
    }

    /// <summary>Stones like the scales of a wyrm, or with equal sides the cells of a comb.</summary>
    private static IEnumerable<Polygon> Scales(Polygon ground)
    {
        const float half = 0.78f,
            tall = 0.92f;
        var (low, high) = (ground.Corners[0], ground.Corners[2]);
        // Rows are 1.5 times tall apart because the points of one row fit between those of the
        // next. Going on past the far edge by twice tall leaves no notches there.
        for (int row = 0; row * tall * 1.5f < high.Y - low.Y + tall * 2; row++)
        {
            for (float x = low.X + row % 2 * half; x < high.X + half; x += half * 2)
            {
                var middle = new Vector2(x, low.Y + row * tall * 1.5f);
                yield return new Polygon([
                    .. new Vector2[]
                    {
                        new(0, -tall),
                        new(-half, -tall / 2),
                        new(-half, tall / 2),
                        new(0, tall),
                        new(half, tall / 2),
                        new(half, -tall / 2),
                    }.Select(corner => middle + corner),
                ]);
            }
        }
    }

    private static IEnumerable<Polygon> Diamonds(Polygon ground)
    {
        const float half = 1.25f;
        for (int column = -26; column <= 26; column++)
        {
            for (int row = -26; row <= 26; row++)
            {
                // Turns the grid by 45 degrees. With 26 steps each way it covers all spots whose X
                // and Y distances from the middle add up to 65 or less; a larger ground needs more
                // steps.
                var spot = ground.Middle + new Vector2(column - row, column + row) * half;
                yield return new Polygon(
                    spot - Vector2.UnitX * half,
                    spot + Vector2.UnitY * half,
                    spot + Vector2.UnitX * half,
                    spot - Vector2.UnitY * half
                );
            }
        }
    }

    /// <summary>
    /// Flagstones are laid round the origin, so the reach is measured from the middle to a corner,
    /// with 2 to spare, and each stone is then moved to the middle of the ground.
    /// </summary>
    private static IEnumerable<Polygon> Flags(Polygon ground, float size) =>
        Land.Flagstones((ground.Corners[2] - ground.Middle).Length() + 2, size)
            .Select(stone => new Polygon([.. stone.Corners.Select(corner => corner + ground.Middle)]));

    /// <summary>Rings round the seal.</summary>
    private static IEnumerable<Polygon> Rings(Polygon ground)
    {
        const float width = 1.35f;
        // Ring 0 is left out, as the seal covers the centre. The rings go round the origin and not
        // the middle of the ground, so they run on unbroken from court to bridge.
        for (int ring = 1; ring < 30; ring++)
        {
            // Stones are about 2 long on their inner side, but never fewer than 8 to a ring: ring
            // 1 works out at 4 and gets 8, ring 3 gets 12.
            int count = Math.Max(8, (int)(ring * width * MathF.Tau / 2));
            // Each ring starts 17 degrees further round than the last, so the joints do not line
            // up.
            foreach (float first in Around(count, ring * 17))
            {
                float[] arc = [first, first + 360f / count];
                // The inner arc is taken backwards, so that the outline goes round the stone and
                // does not cross itself.
                yield return new Polygon([
                    .. arc.Select(bearing => Polar(bearing, (ring + 1) * width)),
                    .. arc.Reverse().Select(bearing => Polar(bearing, ring * width)),
                ]);
            }
        }
    }
}
