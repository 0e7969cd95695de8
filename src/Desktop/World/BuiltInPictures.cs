namespace Orvane.Desktop;

/// <summary>The two pictures that the world pass paints for itself: tiling noise and the shapes of particles.</summary>
internal static class BuiltInPictures
{
    public const int Columns = 5;

    private const int NoiseSize = 256;
    private const int CellSize = 192;

    /// <summary>Red is the grain of surfaces, green the clouds.</summary>
    public static Texture Noise()
    {
        var pixels = new Bytes4[NoiseSize * NoiseSize];
        for (var i = 0; i < pixels.Length; i++)
        {
            var at = new Vector2(i % NoiseSize, i / NoiseSize) / NoiseSize;
            var contrast = new Vector2(Layered(at, 8, 5, 0.8f), Layered(at, 4, 6, 0.55f)) * 1.9f - new Vector2(0.45f);
            pixels[i] = Bytes4.FromFractions(new Vector4(contrast, 0f, 1f));
        }

        return new Texture(NoiseSize, NoiseSize, pixels);
    }

    /// <summary>A square of cells in the order of <see cref="ParticleLook"/>, with premultiplied alpha.</summary>
    public static Texture ParticleSheet()
    {
        const int side = CellSize * Columns;
        var pixels = new Bytes4[side * side];
        Parallel.ForEach(Enum.GetValues<ParticleLook>(), look =>
        {
            var corner = (int)look / Columns * CellSize * side + (int)look % Columns * CellSize;
            for (var i = 0; i < CellSize * CellSize; i++)
            {
                var at = (new Vector2(i % CellSize, i / CellSize) + new Vector2(0.5f)) * (2f / CellSize) - Vector2.One;
                var margin = Saturate((0.98f - MathF.Max(MathF.Abs(at.X), MathF.Abs(at.Y))) * 24f);
                var alpha = Saturate(Cover(look, at.X, at.Y, at.Length())) * margin;
                var pixel = new Vector4(new Vector3(Brightness(look, at) * alpha), alpha);
                pixels[corner + i / CellSize * side + i % CellSize] = Bytes4.FromFractions(pixel);
            }
        });
        return new Texture(side, side, pixels);
    }

    // x and y run from -1 to 1; long shapes point along +x.
    private static float Cover(ParticleLook look, float x, float y, float radius) =>
        look switch
        {
            ParticleLook.Glow => Falloff(radius, 2.2f) + 0.8f * Falloff(radius * 3.2f, 1.5f),
            ParticleLook.Spot => Saturate(Falloff(radius, 1.4f) * 1.7f),
            ParticleLook.Mote => Falloff(radius, 1.5f) * 1.6f,
            ParticleLook.Streak => Falloff(MathF.Abs(y) * (1.2f + 1.2f * MathF.Max(-x, 0f)), 2f)
                * Falloff(MathF.Abs(x), 0.7f)
                * 1.4f,
            ParticleLook.Star => Falloff(radius, 2f) * Rays(MathF.Atan2(y, x)) + Falloff(radius * 2.4f, 1.2f),
            ParticleLook.Puff => Smooth((1f - radius) * 1.9f - (1f - Lumps(x, y)) * 0.75f),
            ParticleLook.Ring => Band(radius, 0.86f, 0.045f) + 0.4f * Band(radius, 0.76f, 0.12f),
            ParticleLook.Rune => Rune(x, y, radius),
            ParticleLook.Slash => Slash((x + 1f) * 0.5f, (y + 1f) * 0.5f),
            ParticleLook.Crescent => x > -0.2f
                ? Slash(Falloff(MathF.Abs(MathF.Atan2(y, x)) / 1.7f, 0.6f), radius * 2f - 0.95f)
                : 0f,
            ParticleLook.Leaf => (0.42f * (0.9f - x * x) - MathF.Abs(y)) * 30f,
            ParticleLook.Shard => (0.92f - MathF.Abs(x) - MathF.Abs(y) * 2.8f) * 16f,
            ParticleLook.Flame => Smooth(
                (1f - new Vector2(x / (0.5f - 0.3f * y), y).Length()) * 1.8f - (1f - Lumps(x, y * 0.5f)) * 0.5f
            ),
            ParticleLook.Beam => Falloff(MathF.Abs(x), 2f)
                * Falloff((y + 1f) * 0.5f, 1.3f)
                * Saturate((y + 1f) * 6f)
                * 1.3f,
            ParticleLook.Bolt => Bolt(x, y),
            ParticleLook.Cross => (0.26f - MathF.Min(MathF.Abs(x), MathF.Abs(y)))
                * 12f
                * Saturate((0.8f - radius) * 12f),
            ParticleLook.Arrow => (0.36f - 0.14f * MathF.Abs(y) - OffArrow(x, y))
                * 16f
                * Saturate((0.86f - MathF.Abs(y)) * 10f),
            _ => 0f,
        };

    private static float Brightness(ParticleLook look, Vector2 at) =>
        look switch
        {
            ParticleLook.Puff => Saturate(0.7f + 0.4f * Lumps(at.X, at.Y) + 0.12f * at.Y),
            ParticleLook.Leaf or ParticleLook.Shard => at.Y < 0f ? 0.72f : 1f,

            // Its dark rim shows on bright ground.
            ParticleLook.Arrow => 0.15f
                + 0.85f * Saturate((0.25f - 0.14f * MathF.Abs(at.Y) - OffArrow(at.X, at.Y)) * 16f),
            _ => 1f,
        };

    private static float Rays(float angle) =>
        1.2f * MathF.Pow(MathF.Abs(MathF.Cos(angle * 4f)), 26f)
        + 0.8f * MathF.Pow(MathF.Abs(MathF.Cos(angle * 2.5f + 0.7f)), 40f);

    private static float Rune(float x, float y, float radius)
    {
        var angle = MathF.Atan2(y, x);
        var square = Band(MathF.Max(MathF.Abs(x), MathF.Abs(y)), 0.5f, 0.016f);
        var star = square + Band(MathF.Abs(x) + MathF.Abs(y), 0.71f, 0.022f) + Band(radius, 0.26f, 0.016f);
        var marks = Band(radius, 0.82f, 0.04f) * Saturate(MathF.Sin(angle * 18f) * 4f);
        return Band(radius, 0.92f, 0.02f)
            + Band(radius, 0.72f, 0.018f)
            + star * 0.8f
            + marks * 0.7f
            + 0.14f * Band(radius, 0.75f, 0.25f);
    }

    // Along: 0 at the tail, 1 at the head. Across: 1 at the tip of the blade.
    private static float Slash(float along, float across)
    {
        var streaks = 0.35f + 0.65f * Value(new Vector2(across * 24f + 24f, along * 1.5f), 64);
        var body = MathF.Pow(along, 1.8f) * MathF.Pow(Saturate(across * 1.1f), 2.2f) * streaks * 0.7f;
        return (body + Band(across, 0.88f, 0.04f) * MathF.Pow(along, 0.8f)) * Saturate((0.98f - across) * 20f);
    }

    private static float Bolt(float x, float y)
    {
        var off = MathF.Abs(x - (Layered(new Vector2(0.3f, y * 0.5f + 0.5f), 5, 3, 0.6f) - 0.5f) * 1.3f);
        return (Falloff(off * 14f, 1f) * 1.5f + 0.35f * Falloff(off * 3f, 2f)) * Saturate((1f - MathF.Abs(y)) * 5f);
    }

    private static float OffArrow(float x, float y) => MathF.Abs(x + 0.75f * MathF.Abs(y) - 0.35f);

    private static float Lumps(float x, float y) => Layered(new Vector2(x + 1f, y + 1f) * 0.5f, 5, 3, 0.5f);

    private static float Saturate(float value) => Math.Clamp(value, 0f, 1f);

    private static float Smooth(float value) => Saturate(value) * Saturate(value) * (3f - 2f * Saturate(value));

    private static float Falloff(float distance, float power) => MathF.Pow(Saturate(1f - distance), power);

    private static float Band(float value, float middle, float width) =>
        MathF.Exp(-(value - middle) * (value - middle) / (width * width));

    private static float Layered(Vector2 at, int cells, int layers, float keep)
    {
        float sum = 0f,
            total = 0f,
            share = 1f;
        for (var layer = 0; layer < layers; layer++, cells *= 2, share *= keep)
        {
            sum += share * Value(at * cells, cells);
            total += share;
        }

        return sum / total;
    }

    private static float Value(Vector2 at, int period)
    {
        var (x, y) = ((int)MathF.Floor(at.X), (int)MathF.Floor(at.Y));
        var across = Smooth(at.X - x);
        var lower = float.Lerp(Knot(x, y), Knot(x + 1, y), across);
        return float.Lerp(lower, float.Lerp(Knot(x, y + 1), Knot(x + 1, y + 1), across), Smooth(at.Y - y));

        float Knot(int column, int row)
        {
            var hash = (uint)(column % period * 73856093 ^ row % period * 19349663 ^ period * 83492791);
            hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
            hash = (hash ^ hash >> 12) * 0x297A2D39;
            return (hash >> 8) / 16777216f;
        }
    }
}
