namespace Orvane.Art.Places;

internal static class Land
{
    /// <summary>Height of the ground where there is no paving, in metres.</summary>
    public const float GroundHeight = -0.02f;

    /// <summary>
    /// Metres by which the terrain is lowered under paving, so that the terrain does not show between the stones.
    /// </summary>
    public const float PavingDepth = 0.07f;

    /// <summary>Height of patterns on paving, such as stars and runes, in metres.</summary>
    public const float InlayHeight = 0.035f;

    /// <summary>
    /// Returns true if an object at this position would hide fighters from the camera, which is in the south.
    /// </summary>
    /// <param name="height">Height of the object in metres.</param>
    public static bool WouldHideFighters(Vector2 spot, float height) =>
        EvenlySpaced(first: 0, last: height * 1.7f, count: 4)
            .Any(ahead => spot.Y < 0 && (spot + new Vector2(0, ahead)).Length() < 17 + height * 0.3f);

    public static void AddTerrain(this Site site, Func<Vector2, Paint> paintAt, float cell = 0.85f) =>
        AddTerrainMesh(site.Floor, cell, spot =>
            site.Floor.VertexAt(spot.AtHeight(site.TerrainHeight(spot)), paint: paintAt(spot))
        );

    /// <summary>Adds a large surface, such as land or water, that consists of squares.</summary>
    /// <param name="cell">
    /// Width in metres of the squares near the centre. Distant squares are larger, because players never come close.
    /// </param>
    public static void AddTerrainMesh(Shape shape, float cell, Func<Vector2, Vertex> cornerAt)
    {
        int fine = (int)(22 / cell);
        int half = fine + (int)(14 / cell);
        float Line(int index) =>
            MathF.Sign(index)
            * (Math.Abs(index) * cell + 0.2f * MathF.Pow(Math.Max(Math.Abs(index) - fine, 0) * cell, 2.25f));
        Vector2 Stray(int column, int row) =>
            new Vector2(CellRandom(column, row, seed: 1) - 0.5f, CellRandom(column, row, seed: 2) - 0.5f) * cell * 0.4f;
        var corners = new Vertex?[half * 2 + 1, half * 2 + 1];
        shape.Sheet(columns: half * 2, rows: half * 2, (column, row) =>
            corners[column, row] ??= cornerAt(new Vector2(Line(column - half), Line(row - half)) + Stray(column, row))
        );
    }

    public static void AddMountains(this Site site, float distance, float height, Paint foot, Paint peak)
    {
        const int columns = 80;
        float[] profile = [0, 0.3f, 0.62f, 1];
        site.Horizon.BuildFaceted(() => site.Horizon.Sheet(columns, rows: profile.Length - 1, (column, row) =>
            {
                float bearing =
                    360f * (column % columns + CellRandom(column: column % columns, row, seed: 5) * 0.7f) / columns;
                float ridge =
                    0.25f + 1.5f * MathF.Pow(Noise(Polar(bearing, distance), size: 30, seed: (int)distance), 1.5f);
                float share =
                    profile[row] * ridge * (0.85f + 0.3f * CellRandom(column: column % columns, row, seed: 6));
                var spot = Polar(
                    bearing,
                    distance
                        + height * (profile[row] * 1.1f + 0.25f * CellRandom(column: column % columns, row, seed: 7))
                );
                return site.Horizon.VertexAt(
                    spot.AtHeight(share * height - 3),
                    paint: foot.MixedWith(peak, SmoothStep(0.4f, 0.8f, share))
                );
            }));
    }

    public static void AddPavingStone(
        this Site site,
        Polygon outline,
        Paint paint,
        Paint? edgePaint = null,
        float bevel = 0.055f
    )
    {
        var floor = site.Floor;
        var face = outline.Inset(bevel);
        var centre = outline.Centre;
        float top = site.RandomFloat(0.005f, 0.022f);
        var up = Vector3.Normalize(Polar(site.RandomFloat(0, 360), 0.035f).AtHeight(1));
        var worn = Polar(site.RandomFloat(0, 360), 0.035f);
        Vertex TopCorner(Vector2 spot) =>
            floor.VertexAt(spot.AtHeight(top), paint: paint * (1 + Vector2.Dot(spot - centre, worn))) with
            {
                Normal = up,
            };
        Vertex FootCorner(Vector2 spot) =>
            floor.VertexAt(spot.AtHeight(-0.06f), paint: edgePaint ?? paint * 0.5f) with
            {
                Normal = Vector3.Normalize(Vector2.Normalize(spot - centre).AtHeight(0.6f)),
            };

        foreach (var (upper, lower) in face.Edges.Zip(outline.Edges))
        {
            floor.Triangle(TopCorner(centre), TopCorner(upper.From), TopCorner(upper.To));
            floor.Quad(TopCorner(upper.From), FootCorner(lower.From), FootCorner(lower.To), TopCorner(upper.To));
        }
    }

    /// <summary>Adds a round paving stone in the centre, and rings of stones around it.</summary>
    /// <param name="radii">Outer radius of the central stone, and then of each ring.</param>
    /// <param name="length">Length of the stones in the rings.</param>
    /// <param name="paintAt">
    /// Gets the number of the ring (0 for the central stone) and the position of a stone. Returns the paint of the
    /// stone, or null to leave the stone out.
    /// </param>
    public static void AddPavingRings(
        this Site site,
        float[] radii,
        float length,
        Func<int, Vector2, Paint?> paintAt,
        Vector2 centre = default
    )
    {
        if (paintAt(0, centre) is { } heart)
            site.AddPavingStone(Polygon.Regular(sides: 20, radii[0], centre), heart);
        for (int ring = 1; ring < radii.Length; ring++)
        {
            int count = Math.Max((int)(MathF.PI * (radii[ring - 1] + radii[ring]) / length), 10);
            foreach (float first in EvenBearings(count, first: site.RandomFloat(0, 360)))
            {
                var arc = EvenlySpaced(first, last: first + 360f / count, count: 3).ToList();
                var outline = new Polygon([
                    .. arc.Select(bearing => centre + Polar(bearing, radii[ring])),
                    .. arc.Select(bearing => centre + Polar(bearing, radii[ring - 1])).Reverse(),
                ]);
                if (paintAt(ring, outline.Centre) is { } paint)
                    site.AddPavingStone(outline, paint);
            }
        }
    }

    /// <summary>
    /// Returns irregular paving stones without gaps. They cover a circle around the origin with the radius "reach".
    /// </summary>
    public static IEnumerable<Polygon> Flagstones(float reach, float size)
    {
        Vector2 Seed(int column, int row) =>
            new Vector2(
                column + (row & 1) * 0.5f + CellRandom(column, row, seed: 3) * 0.62f,
                (row + CellRandom(column, row, seed: 4) * 0.62f) * 0.9f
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
            select near.Select(step => Seed(column: column + step.Across, row: row + step.Along))
                .Aggregate(Polygon.Regular(sides: 4, radius: size * 2, seed), (cell, other) =>
                    cell.Clip(other - seed, limit: Vector2.Dot(other - seed, (other + seed) / 2))
                )
                .WithoutShortEdges(size * 0.06f);
    }

    public static void AddRune(this Site site, Vector3 centre, float bearing, float size) =>
        site.BuildAt(
            centre,
            bearing,
            () =>
            {
                site.Shape.FlatLine(new(0, 0, -0.5f), new(0, 0, 0.5f), width: 0.11f);
                foreach (float from in (float[])[0.45f, site.PickRandom(0.05f, -0.15f)])
                {
                    var elbow = new Vector3(site.PickRandom(-0.33f, 0.33f), 0, from - 0.27f);
                    site.Shape.FlatLine(new(site.PickRandom(0, 0, -elbow.X), 0, from), elbow, width: 0.1f);
                    if (site.RandomFloat() < 0.5f)
                        site.Shape.FlatLine(elbow, new(0, 0, from - 0.5f), width: 0.1f);
                }
            },
            size
        );

    public static void AddLightShaft(
        this Site site,
        Vector3 foot,
        Vector3 top,
        float width,
        Paint paint,
        float strength
    )
    {
        float[] along = [0, 1, 0.8f, 0];
        site.LightShafts.Sheet(columns: 2, rows: 3, (column, row) =>
            site.LightShafts.VertexAt(
                Vector3.Lerp(foot, top, row * row / 9f) + Vector3.UnitX * (column - 1) * width,
                paint: paint
            ) with
            {
                Openness = column == 1 ? along[row] * strength : 0,
            }
        );
    }
}
