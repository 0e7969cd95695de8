namespace Orvane.Desktop;

/// <summary>
/// Finds the area in which each particle shape is visible, as a polygon with eight corners. Only this area is drawn.
/// Soft shapes are mostly transparent, and without a graphics card, transparent pixels take as long as all others.
/// </summary>
internal sealed class ParticleOutlines
{
    public const int CornerCount = 8;

    /// <summary>
    /// Number of outlines of each shape, because a faint particle is visible in a smaller area. Level n contains all
    /// pixels with an alpha of at least 2^n, out of 255.
    /// </summary>
    private const int Levels = 8;

    /// <summary>Pixels by which a shape can grow when the graphics card smooths and shrinks the picture.</summary>
    private const int MarginInPixels = 3;

    /// <summary>Smaller holes are drawn with the shape, because leaving them out would need more corners.</summary>
    private const float MinHole = 0.3f;

    /// <summary>
    /// The outlines of all shapes: all levels of the first shape, then those of the second, and so on. Hole is the size
    /// of its hole compared with the outline, or 0 if there is none.
    /// </summary>
    private readonly (Vector2[] Outline, float Hole)[] outlines = new (Vector2[], float)[
        Enum.GetValues<ParticleLook>().Length * Levels
    ];

    /// <param name="sheet">A square picture of all shapes. Each shape is in a square cell with an empty edge.</param>
    /// <param name="columns">Number of cells in each row.</param>
    public ParticleOutlines(Texture sheet, int columns)
    {
        foreach (var look in Enum.GetValues<ParticleLook>())
            CreateOutlines((int)look, sheet, columns);
    }

    /// <summary>
    /// Returns the outline of a particle. Its cell reaches from (-1, -1) to (1, 1), and the corners are in order around
    /// the shape. Returns no corners if the particle is too faint to be visible.
    /// </summary>
    /// <param name="hole">For a ring, the size of its hole compared with the outline. 0 for other shapes.</param>
    public ReadOnlySpan<Vector2> Of(ParticleLook look, float alpha, out float hole)
    {
        // A pixel is visible if it changes a colour by at least half a step of 255. Light can be one and a half times
        // as strong as its alpha. So this is the smallest alpha of a visible pixel in the picture, out of 255.
        float minVisibleAlpha = Math.Clamp(1 / (3 * alpha), 1, 1 << Levels - 1);
        int level = (int)MathF.Log2(minVisibleAlpha);
        (var outline, hole) = outlines[(int)look * Levels + level];
        return outline;
    }

    private static Vector2 DirectionOf(int side)
    {
        var (sin, cos) = MathF.SinCos(side * MathF.Tau / CornerCount);
        return new Vector2(cos, sin);
    }

    /// <summary>Creates the outlines of one shape for all levels.</summary>
    private void CreateOutlines(int look, Texture sheet, int columns)
    {
        // For each level, how far its pixels reach in each of the eight directions, and how close they are to the
        // middle.
        Span<float> reach = stackalloc float[Levels * CornerCount];
        Span<float> emptyRadius = stackalloc float[Levels];
        reach.Fill(float.MinValue);
        emptyRadius.Fill(1);
        int cellSize = sheet.Width / columns;
        MeasurePixels(look, sheet, columns, cellSize, reach, emptyRadius);

        float margin = 2f * MarginInPixels / cellSize;
        for (int level = Levels - 1; level >= 0; level--)
        {
            // A lower level also contains the pixels of the levels above.
            var reachOfLevel = reach.Slice(level * CornerCount, CornerCount);
            if (level < Levels - 1)
            {
                for (int side = 0; side < CornerCount; side++)
                    reachOfLevel[side] = MathF.Max(reachOfLevel[side], reach[(level + 1) * CornerCount + side]);
                emptyRadius[level] = MathF.Min(emptyRadius[level], emptyRadius[level + 1]);
            }

            bool hasPixels = reachOfLevel[0] != float.MinValue;
            var outline = hasPixels ? CornersOf(reachOfLevel, margin) : [];
            float outlineRadius = outline.Select(corner => corner.Length()).DefaultIfEmpty(1).Max();
            float hole = (emptyRadius[level] - margin) / outlineRadius;
            outlines[look * Levels + level] = (outline, hole < MinHole ? 0 : hole);
        }
    }

    /// <summary>Measures the pixels of one shape, for each level separately.</summary>
    private static void MeasurePixels(
        int look,
        Texture sheet,
        int columns,
        int cellSize,
        Span<float> reach,
        Span<float> emptyRadius
    )
    {
        Span<Vector2> directions = stackalloc Vector2[CornerCount];
        for (int side = 0; side < CornerCount; side++)
            directions[side] = DirectionOf(side);

        int left = look % columns * cellSize;
        int top = look / columns * cellSize;
        for (int y = 0; y < cellSize; y++)
        {
            for (int x = 0; x < cellSize; x++)
            {
                byte alpha = sheet.Pixels[(top + y) * sheet.Width + left + x].W;
                if (alpha == 0)
                    continue;
                int level = int.Log2(alpha);
                var position = (new Vector2(x, y) + new Vector2(0.5f)) * 2 / cellSize - Vector2.One;
                emptyRadius[level] = MathF.Min(emptyRadius[level], position.Length());
                var reachOfLevel = reach.Slice(level * CornerCount, CornerCount);
                for (int side = 0; side < CornerCount; side++)
                    reachOfLevel[side] = MathF.Max(reachOfLevel[side], Vector2.Dot(position, directions[side]));
            }
        }
    }

    /// <summary>Returns the corners of a polygon whose sides have the given distances from the middle.</summary>
    private static Vector2[] CornersOf(ReadOnlySpan<float> distances, float margin)
    {
        const int quarterTurn = CornerCount / 4;
        var corners = new Vector2[CornerCount];
        var (sin, cos) = MathF.SinCos(MathF.Tau / CornerCount);
        for (int side = 0; side < CornerCount; side++)
        {
            var outwards = DirectionOf(side);
            var alongSide = DirectionOf(side + quarterTurn);
            float distance = distances[side] + margin;
            float nextDistance = distances[(side + 1) % CornerCount] + margin;

            // Each corner is where a side meets the next one, so it has the right distance in both directions:
            // nextDistance = distance * cos + distanceAlongSide * sin.
            float distanceAlongSide = (nextDistance - distance * cos) / sin;
            corners[side] = outwards * distance + alongSide * distanceAlongSide;
        }

        return corners;
    }
}
