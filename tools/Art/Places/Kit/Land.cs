namespace Orvane.Art.Places;

/// <summary>What lies underfoot and what closes the view.</summary>
internal static class Land
{
    /// <summary>The height of bare ground where figures walk; paving stands a little above it.</summary>
    public const float Level = -0.02f;

    /// <summary>By so much the land sinks under paving, which coarse meshes would else let it show through.</summary>
    public const float Bed = 0.07f;

    /// <summary>The height of patterns that are laid into paving.</summary>
    public const float Inlay = 0.035f;

    /// <summary>
    /// Whether something that high would stand between the follow camera and a figure at the southern edge.
    /// </summary>
    public static bool HidesPlay(Vector2 spot, float height) =>
        Steps(0, height * 1.7f, 4)
            .Any(ahead => spot.Y < 0 && (spot + new Vector2(0, ahead)).Length() < 17 + height * 0.3f);

    /// <summary>The land by the site's heights: fine where the fight is, and ever coarser out to about 100 m.</summary>
    public static void Terrain(this Site site, Func<Vector2, Paint> paintAt, float cell = 0.85f) =>
        Spread(site.Floor, cell, spot => site.Floor.At(spot.Lifted(site.Height(spot)), paint: paintAt(spot)));

    /// <summary>The same mesh for anything else that reaches the horizon.</summary>
    public static void Spread(Shape shape, float cell, Func<Vector2, Corner> cornerAt)
    {
        int fine = (int)(22 / cell);
        int half = fine + (int)(14 / cell);
        float Line(int index) =>
            MathF.Sign(index)
            * (Math.Abs(index) * cell + 0.2f * MathF.Pow(Math.Max(Math.Abs(index) - fine, 0) * cell, 2.25f));
        Vector2 Stray(int column, int row) =>
            new Vector2(Hash(column, row, 1) - 0.5f, Hash(column, row, 2) - 0.5f) * cell * 0.4f;
        var corners = new Corner?[half * 2 + 1, half * 2 + 1];
        shape.Sheet(half * 2, half * 2, (column, row) =>
            corners[column, row] ??= cornerAt(new Vector2(Line(column - half), Line(row - half)) + Stray(column, row))
        );
    }

    public static void Mountains(this Site site, float distance, float height, Paint foot, Paint peak)
    {
        const int columns = 80;
        float[] profile = [0, 0.3f, 0.62f, 1];
        site.Horizon.Facets(() => site.Horizon.Sheet(columns, profile.Length - 1, (column, row) =>
            {
                float bearing = 360f * (column % columns + Hash(column % columns, row, 5) * 0.7f) / columns;
                float ridge = 0.25f + 1.5f * MathF.Pow(Noise(Polar(bearing, distance), 30, (int)distance), 1.5f);
                float share = profile[row] * ridge * (0.85f + 0.3f * Hash(column % columns, row, 6));
                var spot = Polar(
                    bearing,
                    distance + height * (profile[row] * 1.1f + 0.25f * Hash(column % columns, row, 7))
                );
                return site.Horizon.At(
                    spot.Lifted(share * height - 3),
                    paint: foot.Towards(peak, Ramp(0.4f, 0.8f, share))
                );
            }));
    }

    /// <summary>One paving stone, whose rounded edge runs down into the joint.</summary>
    public static void Slab(this Site site, Polygon outline, Paint paint, Paint? joint = null, float bevel = 0.055f)
    {
        var (floor, face, middle) = (site.Floor, outline.Shrunk(bevel), outline.Middle);
        float top = site.Roll(0.005f, 0.022f);
        var up = Vector3.Normalize(Polar(site.Roll(0, 360), 0.035f).Lifted(1));
        var worn = Polar(site.Roll(0, 360), 0.035f);
        Corner Top(Vector2 spot) =>
            floor.At(spot.Lifted(top), paint: paint * (1 + Vector2.Dot(spot - middle, worn))) with
            {
                Normal = up,
            };
        Corner Foot(Vector2 spot) =>
            floor.At(spot.Lifted(-0.06f), paint: joint ?? paint * 0.5f) with
            {
                Normal = Vector3.Normalize(Vector2.Normalize(spot - middle).Lifted(0.6f)),
            };

        foreach (var (upper, lower) in face.Edges.Zip(outline.Edges))
        {
            floor.Triangle(Top(middle), Top(upper.From), Top(upper.To));
            floor.Quad(Top(upper.From), Foot(lower.From), Foot(lower.To), Top(upper.To));
        }
    }

    /// <summary>
    /// Rings of slabs between these radii. A slab is given its ring and middle, and is missing if it gets no paint.
    /// </summary>
    public static void PaveRings(
        this Site site,
        float[] radii,
        float length,
        Func<int, Vector2, Paint?> paintAt,
        Vector2 centre = default
    )
    {
        if (paintAt(0, centre) is { } heart)
            site.Slab(Polygon.Regular(20, radii[0], centre), heart);
        for (int ring = 1; ring < radii.Length; ring++)
        {
            int count = Math.Max((int)(MathF.PI * (radii[ring - 1] + radii[ring]) / length), 10);
            foreach (float first in Around(count, site.Roll(0, 360)))
            {
                var arc = Steps(first, first + 360f / count, 3).ToList();
                var outline = new Polygon([
                    .. arc.Select(bearing => centre + Polar(bearing, radii[ring])),
                    .. arc.Select(bearing => centre + Polar(bearing, radii[ring - 1])).Reverse(),
                ]);
                if (paintAt(ring, outline.Middle) is { } paint)
                    site.Slab(outline, paint);
            }
        }
    }

    /// <summary>Stones of uneven shape, about that wide, that fit together without a gap.</summary>
    public static IEnumerable<Polygon> Flagstones(float reach, float size)
    {
        Vector2 Seed(int column, int row) =>
            new Vector2(
                column + (row & 1) * 0.5f + Hash(column, row, 3) * 0.62f,
                (row + Hash(column, row, 4) * 0.62f) * 0.9f
            ) * size;

        int half = (int)(reach / size / 0.9f) + 1;
        var near = Enumerable
            .Range(0, 25)
            .Where(index => index != 12)
            .Select(index => (Across: index % 5 - 2, Along: index / 5 - 2))
            .ToList();
        return from row in Enumerable.Range(-half, half * 2)
            from column in Enumerable.Range(-half, half * 2)
            let seed = Seed(column, row)
            where seed.Length() < reach
            select near.Select(step => Seed(column + step.Across, row + step.Along))
                .Aggregate(Polygon.Regular(4, size * 2, seed), (cell, other) =>
                    cell.Cut(other - seed, Vector2.Dot(other - seed, (other + seed) / 2))
                )
                .WithoutEdgesUnder(size * 0.06f);
    }

    /// <summary>A letter of the old script, lying on the ground.</summary>
    public static void Rune(this Site site, Vector3 centre, float bearing, float size) =>
        site.At(
            centre,
            bearing,
            () =>
            {
                site.Brush.Stroke(new(0, 0, -0.5f), new(0, 0, 0.5f), 0.11f);
                foreach (float from in (float[])[0.45f, site.Pick(0.05f, -0.15f)])
                {
                    var elbow = new Vector3(site.Pick(-0.33f, 0.33f), 0, from - 0.27f);
                    site.Brush.Stroke(new(site.Pick(0, 0, -elbow.X), 0, from), elbow, 0.1f);
                    if (site.Roll() < 0.5f)
                        site.Brush.Stroke(elbow, new(0, 0, from - 0.5f), 0.1f);
                }
            },
            size
        );

    /// <summary>A slanting shaft of light that fades towards its edges and both ends.</summary>
    public static void Sunbeam(this Site site, Vector3 foot, Vector3 top, float width, Paint paint, float strength)
    {
        float[] along = [0, 1, 0.8f, 0];
        site.Shine.Sheet(2, 3, (column, row) =>
            site.Shine.At(
                Vector3.Lerp(foot, top, row * row / 9f) + Vector3.UnitX * (column - 1) * width,
                paint: paint
            ) with
            {
                Openness = column == 1 ? along[row] * strength : 0,
            }
        );
    }
}
