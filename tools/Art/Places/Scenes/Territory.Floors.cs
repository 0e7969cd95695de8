/*
 * Paves the courtyard and the bridge of a territory and lays the round carpet with its emblem. A
 * Flooring says how to cut a ground into stones and how to paint them, and AddPaving does what the
 * styles have in common: a foundation, a backing sheet, then the stones. Functions such as
 * LongSlabs and Rings supply the stones and may run past the ground, because AddPaving cuts their
 * stones to it. The style's own decoration and the carpet come last.
 */
namespace Orvane.Art.Places;

internal static partial class Territory
{
    /// <param name="StonePaintAt">
    /// Returns the colour of the stone at a position, or null to leave the stone out.
    /// </param>
    /// <param name="EdgePaintAt">
    /// Returns the colour for the edges of the stone at a position. Without this function, the edges are a darker shade
    /// of the stone.
    /// </param>
    private sealed record Flooring(
        Func<Polygon, IEnumerable<Polygon>> DivideIntoStones,
        Func<Site, Vector2, Paint?> StonePaintAt,
        Func<Vector2, Paint> PaintBelowStonesAt,
        Func<Vector2, Paint>? EdgePaintAt = null
    )
    {
        /// <summary>
        /// The full gap between two stones. AddPaving takes half of it from the edge of either
        /// stone, 0.012 at the default.
        /// </summary>
        public Func<Vector2, float> GapWidthAt { get; init; } = _ => 0.024f;

        public Action<Site> AddDecoration { get; init; } = _ => { };
    }

    private static void AddPaving(Site site, TerritoryStyle style)
    {
        foreach (var ground in (Polygon[])[Courtyard, Bridge])
        {
            // Corners 0 and 2 are read as the lowest and the highest corner, so a ground must be a
            // rectangle along the axes that starts at its lowest corner. LongSlabs and
            // ReptileScales rely on the same order.
            var low = ground.Corners[0];
            var high = ground.Corners[2];
            // The box reaches from -3.06 up to -0.06, so it stays under the sheet at -0.035, which
            // is what shows between the stones.
            site.Floor.With(site.Palette.OtherStone * 0.5f)
                .Box(((low + high) / 2).AtHeight(-1.56f), new(high.X - low.X, 3, high.Y - low.Y));
            // Cells are about one unit wide and paint is set per vertex, so PaintBelowStonesAt
            // cannot show finer detail than that. A side shorter than 1 would give zero cells.
            int columns = (int)(high.X - low.X);
            int rows = (int)(high.Y - low.Y);
            site.Floor.Sheet(columns, rows, (column, row) =>
            {
                var spot = low + (high - low) * new Vector2((float)column / columns, (float)row / rows);
                return site.Floor.VertexAt(spot.AtHeight(-0.035f), paint: style.Floor.PaintBelowStonesAt(spot));
            });
            var stones = style
                .Floor.DivideIntoStones(ground)
                .Select(stone => stone.Intersect(ground).WithoutShortEdges(0.12f));
            foreach (var stone in stones)
            {
                // Cutting at the border can leave nothing or a sliver. Such stones are dropped
                // before StonePaintAt is asked for a colour.
                if (
                    stone.Corners.Length > 2
                    && stone.Area > 0.1f
                    && style.Floor.StonePaintAt(site, stone.Centre) is { } paint
                )
                {
                    site.AddPavingStone(
                        stone.Inset(style.Floor.GapWidthAt(stone.Centre) / 2),
                        paint,
                        style.Floor.EdgePaintAt?.Invoke(stone.Centre)
                    );
                }
            }
        }

        style.Floor.AddDecoration(site);
        AddCarpetWithEmblem(site, style);
    }

    private static void AddCarpetWithEmblem(Site site, TerritoryStyle style)
    {
        var floor = site.Floor;
        float height = Land.InlayHeight;
        floor.With(site.Palette.Cloth * 0.85f).Lathe(Up(height - 0.006f), sides: 40, (3.5f, 0), (0, 0));
        floor.With(Palette.Gold).FlatRing(Up(height), radius: 3.5f, width: 0.14f);
        // No paint is set here, so this ring keeps the gold of the call before. The runes at 4.12
        // lie between the two rings.
        floor.FlatRing(Up(height), radius: 4.7f, width: 0.07f);
        floor.AddEmblem(style.Emblem, Up(height), radius: 3);
        site.BuildInto(floor, () =>
        {
            foreach (float bearing in EvenBearings(20))
                site.AddRune(Polar(bearing, 4.12f).AtHeight(height), bearing, size: 0.65f);
        });
    }

    private static IEnumerable<Polygon> LongSlabs(Polygon ground)
    {
        var low = ground.Corners[0];
        var high = ground.Corners[2];
        // The rows share the depth evenly and are at least 1.3 deep: a depth of 10 gives 8 lines
        // and 7 rows of 1.43. A ground less than 1.3 deep gets no slabs.
        var lines = EvenlySpaced(low.Y, high.Y, count: (int)((high.Y - low.Y) / 1.3f) + 1).ToList();
        foreach (var (row, (near, far)) in lines.Zip(lines.Skip(1)).Index())
        {
            // Odd rows start half a slab earlier, so the joints of neighbouring rows do not line
            // up.
            for (float x = low.X - row % 2 * 0.9f; x < high.X; x += 1.8f)
                yield return Polygon.Rectangle(new(x, near), new(x + 1.8f, far));
        }
    }

    private static IEnumerable<Polygon> ReptileScales(Polygon ground)
    {
        const float half = 0.78f;
        const float tall = 0.92f;
        var low = ground.Corners[0];
        var high = ground.Corners[2];
        // Hexagons with a point at either end interlock when the rows are 1.5 * 0.92 = 1.38 apart
        // and odd rows shift by half a width. The loops run past the far sides so that the border
        // is covered too.
        for (int row = 0; row * tall * 1.5f < high.Y - low.Y + tall * 2; row++)
        {
            for (float x = low.X + row % 2 * half; x < high.X + half; x += half * 2)
            {
                var centre = new Vector2(x, low.Y + row * tall * 1.5f);
                yield return new Polygon([
                    .. new Vector2[]
                    {
                        new(0, -tall),
                        new(-half, -tall / 2),
                        new(-half, tall / 2),
                        new(0, tall),
                        new(half, tall / 2),
                        new(half, -tall / 2),
                    }.Select(corner => centre + corner),
                ]);
            }
        }
    }

    private static IEnumerable<Polygon> Diamonds(Polygon ground)
    {
        const float half = 1.25f;
        // The range is fixed and does not follow the ground's size. The centres cover |x| + |y| up
        // to 52 * 1.25 = 65 around the ground's centre, and a larger ground would stay bare at its
        // corners.
        for (int column = -26; column <= 26; column++)
        {
            for (int row = -26; row <= 26; row++)
            {
                var spot = ground.Centre + new Vector2(column - row, column + row) * half;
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
    /// Land.Flagstones lays its stones around zero, so they are moved to the ground's centre. The
    /// reach is half the diagonal plus 2, enough for the corners.
    /// </summary>
    private static IEnumerable<Polygon> Flagstones(Polygon ground, float size) =>
        Land.Flagstones(reach: (ground.Corners[2] - ground.Centre).Length() + 2, size)
            .Select(stone => new Polygon([.. stone.Corners.Select(corner => corner + ground.Centre)]));

    private static IEnumerable<Polygon> Rings(Polygon ground)
    {
        const float width = 1.35f;
        // The rings are centred on zero and not on the ground, so courtyard and bridge continue
        // the same circles. Ring 1 starts at 1.35, and the carpet covers the disc left open inside
        // it.
        for (int ring = 1; ring < 30; ring++)
        {
            // Half the inner circumference makes stones about 2 long: ring 3 gives 25.4 / 2, cut
            // to 12. Ring 1 would get 4, which the minimum raises to 8.
            int count = Math.Max(8, (int)(ring * width * MathF.Tau / 2));
            foreach (float first in EvenBearings(count, first: ring * 17))
            {
                float[] arc = [first, first + 360f / count];
                yield return new Polygon([
                    .. arc.Select(bearing => Polar(bearing, (ring + 1) * width)),
                    .. arc.Reverse().Select(bearing => Polar(bearing, ring * width)),
                ]);
            }
        }
    }
}
