namespace Orvane.Desktop;

/// <summary>
/// The eight corners within which each particle shows. Soft shapes are half air, and air costs as much to paint as
/// anything else.
/// </summary>
internal sealed class ParticleOutlines
{
    /// <summary>Of each outline. A ring takes as many quads, other shapes fewer.</summary>
    public const int Corners = 8;

    /// <summary>Each needs twice the cover of the one before.</summary>
    private const int Levels = 8;

    /// <summary>How many texels further a texel is seen when the graphics card smooths and shrinks the sheet.</summary>
    private const int Spread = 3;

    /// <summary>Smaller ones are not worth the corners round them.</summary>
    private const float SmallestHole = 0.3f;

    private readonly Vector2[][] outlines = new Vector2[Enum.GetValues<ParticleLook>().Length * Levels][];
    private readonly float[] holes = new float[Enum.GetValues<ParticleLook>().Length * Levels];

    /// <param name="sheet">Square, and so is each of its cells, whose edges are empty.</param>
    public ParticleOutlines(Texture sheet, int columns)
    {
        foreach (var look in Enum.GetValues<ParticleLook>())
            Outline((int)look, sheet, sheet.Width / columns, columns);
    }

    /// <summary>
    /// In order round the shape, from -1 to 1 across its cell; none when the particle is too faint to show.
    /// </summary>
    /// <param name="hole">Where the shape is a ring, the outline times this lies inside it; otherwise 0.</param>
    public ReadOnlySpan<Vector2> Of(ParticleLook look, float alpha, out float hole)
    {
        // Below half a step of a colour nothing shows, and light may be half as strong again as its alpha says.
        int level = (int)MathF.Log2(Math.Clamp(1 / (3 * alpha), 1, 1 << Levels - 1));
        hole = holes[(int)look * Levels + level];
        return outlines[(int)look * Levels + level];
    }

    private static Vector2 Direction(int side)
    {
        var (sin, cos) = MathF.SinCos(side * MathF.Tau / Corners);
        return new Vector2(cos, sin);
    }

    private void Outline(int look, Texture sheet, int size, int columns)
    {
        // How far the shape reaches to each side, from its strongest parts to its faintest.
        Span<float> reach = stackalloc float[Levels * Corners];
        reach.Fill(float.MinValue);
        Span<float> emptyWithin = stackalloc float[Levels];
        emptyWithin.Fill(1);
        Span<Vector2> directions = stackalloc Vector2[Corners];
        for (int side = 0; side < Corners; side++)
            directions[side] = Direction(side);
        for (int y = 0; y < size; y++)
        {
            for (int x = 0; x < size; x++)
            {
                byte cover = sheet.Pixels[(look / columns * size + y) * sheet.Width + look % columns * size + x].W;
                if (cover == 0)
                    continue;
                var at = (new Vector2(x, y) + new Vector2(0.5f)) * 2 / size - Vector2.One;
                ref float empty = ref emptyWithin[int.Log2(cover)];
                empty = MathF.Min(empty, at.Length());
                var reached = reach.Slice(int.Log2(cover) * Corners, Corners);
                for (int side = 0; side < Corners; side++)
                    reached[side] = MathF.Max(reached[side], Vector2.Dot(at, directions[side]));
            }
        }

        for (int level = Levels - 1; level >= 0; level--)
        {
            var reached = reach.Slice(level * Corners, Corners);
            for (int side = 0; side < Corners && level < Levels - 1; side++)
                reached[side] = MathF.Max(reached[side], reach[(level + 1) * Corners + side]);
            emptyWithin[level] = MathF.Min(emptyWithin[level], emptyWithin[Math.Min(level + 1, Levels - 1)]);
            var corners = reached[0] == float.MinValue ? [] : CornersOf(reached, 2f * Spread / size);
            outlines[look * Levels + level] = corners;
            float hole =
                (emptyWithin[level] - 2f * Spread / size)
                / corners.Select(corner => corner.Length()).DefaultIfEmpty(1).Max();
            holes[look * Levels + level] = hole < SmallestHole ? 0 : hole;
        }
    }

    private static Vector2[] CornersOf(ReadOnlySpan<float> reached, float margin)
    {
        var corners = new Vector2[Corners];
        var turn = Direction(1);
        for (int side = 0; side < Corners; side++)
        {
            // Where two neighbouring sides meet.
            var (outwards, sideways) = (Direction(side), Direction(side + Corners / 4));
            var (here, next) = (reached[side] + margin, reached[(side + 1) % Corners] + margin);
            corners[side] = outwards * here + sideways * (next - here * turn.X) / turn.Y;
        }

        return corners;
    }
}
