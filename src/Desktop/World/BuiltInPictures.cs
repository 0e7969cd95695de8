namespace Orvane.Desktop;

/// <summary>
/// Paints the two pictures that the 3D scene always needs: noise for surfaces and clouds, and the shapes of particles.
/// The numbers in the formulas were chosen by eye.
/// </summary>
internal static class BuiltInPictures
{
    /// <summary>Number of shapes in each row of the particle sheet.</summary>
    public const int Columns = 5;

    /// <summary>Width and height of the noise in pixels.</summary>
    private const int NoiseSize = 256;

    /// <summary>Width and height of a particle shape in pixels.</summary>
    private const int CellSize = 192;

    /// <summary>
    /// Paints noise that can be repeated without visible seams. Red is fine noise for surfaces, and green is coarse
    /// noise for clouds.
    /// </summary>
    public static Texture Noise()
    {
        var pixels = new Bytes4[NoiseSize * NoiseSize];
        for (int i = 0; i < pixels.Length; i++)
        {
            var position = new Vector2(i % NoiseSize, i / NoiseSize) / NoiseSize;
            float surface = LayeredNoise(position, cells: 8, layers: 5, strengthOfNext: 0.8f);
            float clouds = LayeredNoise(position, cells: 4, layers: 6, strengthOfNext: 0.55f);

            // Layered noise is mostly grey, so its contrast is increased.
            var contrast = new Vector2(surface, clouds) * 1.9f - new Vector2(0.45f);
            pixels[i] = Bytes4.FromFractions(new Vector4(contrast, 0f, 1f));
        }

        return new Texture(NoiseSize, NoiseSize, pixels);
    }

    /// <summary>
    /// Paints the shapes of all particles into one square picture, in the order of <see cref="ParticleLook"/>. The
    /// colours are multiplied by their alpha.
    /// </summary>
    public static Texture ParticleSheet()
    {
        const int side = CellSize * Columns;
        var pixels = new Bytes4[side * side];
        Parallel.ForEach(Enum.GetValues<ParticleLook>(), look =>
        {
            int left = (int)look % Columns * CellSize;
            int top = (int)look / Columns * CellSize;
            for (int y = 0; y < CellSize; y++)
            {
                for (int x = 0; x < CellSize; x++)
                    pixels[(top + y) * side + left + x] = ParticlePixel(look, x, y);
            }
        });
        return new Texture(side, side, pixels);
    }

    private static Bytes4 ParticlePixel(ParticleLook look, int x, int y)
    {
        // From (-1, -1) to (1, 1).
        var position = (new Vector2(x, y) + new Vector2(0.5f)) * (2f / CellSize) - Vector2.One;

        // The edge of each cell stays empty, so that its neighbours don't show there.
        float distanceToEdge = 0.98f - MathF.Max(MathF.Abs(position.X), MathF.Abs(position.Y));
        float alpha =
            Saturate(AlphaOf(look, position.X, position.Y, position.Length())) * Saturate(distanceToEdge * 24f);
        return Bytes4.FromFractions(new Vector4(new Vector3(BrightnessOf(look, position) * alpha), alpha));
    }

    /// <summary>
    /// Returns how opaque a shape is at a position. Values above 1 are allowed, so a large factor makes edges sharp.
    /// X and Y reach from -1 to 1, and long shapes point towards positive X.
    /// </summary>
    private static float AlphaOf(ParticleLook look, float x, float y, float radius) =>
        look switch
        {
            ParticleLook.Glow => Falloff(radius, 2.2f) + 0.8f * Falloff(radius * 3.2f, 1.5f),
            ParticleLook.Spot => Saturate(Falloff(radius, 1.4f) * 1.7f),
            ParticleLook.Mote => Falloff(radius, 1.5f) * 1.6f,
            ParticleLook.Streak => Falloff(MathF.Abs(y) * (1.2f + 1.2f * MathF.Max(-x, 0f)), 2f)
                * Falloff(MathF.Abs(x), 0.7f)
                * 1.4f,
            ParticleLook.Star => Falloff(radius, 2f) * RaysOfStar(MathF.Atan2(y, x)) + Falloff(radius * 2.4f, 1.2f),
            ParticleLook.Puff => SmoothStep((1f - radius) * 1.9f - (1f - Lumps(x, y)) * 0.75f),
            ParticleLook.Ring => SoftLine(radius, 0.86f, 0.045f) + 0.4f * SoftLine(radius, 0.76f, 0.12f),
            ParticleLook.Rune => Rune(x, y, radius),
            ParticleLook.Slash => Slash(along: (x + 1f) * 0.5f, across: (y + 1f) * 0.5f),
            ParticleLook.Crescent => Crescent(x, y, radius),
            ParticleLook.Leaf => (0.42f * (0.9f - x * x) - MathF.Abs(y)) * 30f,
            ParticleLook.Shard => (0.92f - MathF.Abs(x) - MathF.Abs(y) * 2.8f) * 16f,
            ParticleLook.Flame => Flame(x, y),
            ParticleLook.Beam => Falloff(MathF.Abs(x), 2f)
                * Falloff((y + 1f) * 0.5f, 1.3f)
                * Saturate((y + 1f) * 6f)
                * 1.3f,
            ParticleLook.Bolt => Bolt(x, y),
            ParticleLook.Cross => (0.26f - MathF.Min(MathF.Abs(x), MathF.Abs(y)))
                * 12f
                * Saturate((0.8f - radius) * 12f),
            ParticleLook.Arrow => DepthInArrow(x, y, halfWidth: 0.36f) * 16f * Saturate((0.86f - MathF.Abs(y)) * 10f),
            _ => 0f,
        };

    /// <summary>Returns how bright a shape is at a position. Most shapes are white everywhere.</summary>
    private static float BrightnessOf(ParticleLook look, Vector2 position)
    {
        var (x, y) = (position.X, position.Y);
        return look switch
        {
            ParticleLook.Puff => Saturate(0.7f + 0.4f * Lumps(x, y) + 0.12f * y),
            ParticleLook.Leaf or ParticleLook.Shard => y < 0f ? 0.72f : 1f,

            // The arrow is white inside. Its dark edge keeps it visible on bright ground.
            ParticleLook.Arrow => 0.15f + 0.85f * Saturate(DepthInArrow(x, y, halfWidth: 0.25f) * 16f),
            _ => 1f,
        };
    }

    private static float RaysOfStar(float angle) =>
        1.2f * MathF.Pow(MathF.Abs(MathF.Cos(angle * 4f)), 26f)
        + 0.8f * MathF.Pow(MathF.Abs(MathF.Cos(angle * 2.5f + 0.7f)), 40f);

    /// <summary>A magic circle: rings, a star of two squares, and short marks between the outer rings.</summary>
    private static float Rune(float x, float y, float radius)
    {
        float angle = MathF.Atan2(y, x);
        float uprightSquare = SoftLine(MathF.Max(MathF.Abs(x), MathF.Abs(y)), 0.5f, 0.016f);
        float turnedSquare = SoftLine(MathF.Abs(x) + MathF.Abs(y), 0.71f, 0.022f);
        float innerRing = SoftLine(radius, 0.26f, 0.016f);
        float outerRings = SoftLine(radius, 0.92f, 0.02f) + SoftLine(radius, 0.72f, 0.018f);
        float marks = SoftLine(radius, 0.82f, 0.04f) * Saturate(MathF.Sin(angle * 18f) * 4f);
        float glow = SoftLine(radius, 0.75f, 0.25f);
        return outerRings + (uprightSquare + turnedSquare + innerRing) * 0.8f + marks * 0.7f + 0.14f * glow;
    }

    /// <summary>The trail of a blade.</summary>
    /// <param name="along">From 0 at the end of the trail to 1 at the blade.</param>
    /// <param name="across">From 0 at the handle to 1 at the tip of the blade.</param>
    private static float Slash(float along, float across)
    {
        float streaks = 0.35f + 0.65f * ValueNoise(new Vector2(across * 24f + 24f, along * 1.5f), period: 64);
        float body = MathF.Pow(along, 1.8f) * MathF.Pow(Saturate(across * 1.1f), 2.2f) * streaks * 0.7f;
        float brightEdge = SoftLine(across, 0.88f, 0.04f) * MathF.Pow(along, 0.8f);
        return (body + brightEdge) * Saturate((0.98f - across) * 20f);
    }

    /// <summary>The trail of a blade that has swung through a half circle.</summary>
    private static float Crescent(float x, float y, float radius)
    {
        if (x <= -0.2f)
            return 0f;
        float along = Falloff(MathF.Abs(MathF.Atan2(y, x)) / 1.7f, 0.6f);
        return Slash(along, across: radius * 2f - 0.95f);
    }

    private static float Flame(float x, float y)
    {
        // The flame is narrower at the top.
        float radius = new Vector2(x / (0.5f - 0.3f * y), y).Length();
        return SmoothStep((1f - radius) * 1.8f - (1f - Lumps(x, y * 0.5f)) * 0.5f);
    }

    /// <summary>A vertical bolt of lightning.</summary>
    private static float Bolt(float x, float y)
    {
        float noise = LayeredNoise(new Vector2(0.3f, y * 0.5f + 0.5f), cells: 5, layers: 3, strengthOfNext: 0.6f);
        float distance = MathF.Abs(x - (noise - 0.5f) * 1.3f);
        float core = Falloff(distance * 14f, 1f) * 1.5f;
        float glow = 0.35f * Falloff(distance * 3f, 2f);
        return (core + glow) * Saturate((1f - MathF.Abs(y)) * 5f);
    }

    /// <summary>
    /// Returns how deep a position is inside the two lines of an arrowhead, or a negative number outside of them.
    /// </summary>
    /// <param name="halfWidth">Half the width of the lines at the tip. They get thinner towards their ends.</param>
    private static float DepthInArrow(float x, float y, float halfWidth)
    {
        float distanceToMiddleOfLine = MathF.Abs(x + 0.75f * MathF.Abs(y) - 0.35f);
        return halfWidth - 0.14f * MathF.Abs(y) - distanceToMiddleOfLine;
    }

    /// <summary>Returns noise that looks like the surface of smoke. X and Y reach from -1 to 1.</summary>
    private static float Lumps(float x, float y) =>
        LayeredNoise(new Vector2(x + 1f, y + 1f) * 0.5f, cells: 5, layers: 3, strengthOfNext: 0.5f);

    private static float Saturate(float value) => Math.Clamp(value, 0f, 1f);

    private static float SmoothStep(float value) => Saturate(value) * Saturate(value) * (3f - 2f * Saturate(value));

    /// <summary>Returns 1 at distance 0, and 0 from distance 1 on.</summary>
    private static float Falloff(float distance, float power) => MathF.Pow(Saturate(1f - distance), power);

    /// <summary>Returns 1 if the value is in the middle of a line, and less the further it is away.</summary>
    private static float SoftLine(float value, float middle, float width) =>
        MathF.Exp(-(value - middle) * (value - middle) / (width * width));

    /// <summary>Returns the mean of several layers of noise. Each layer is twice as fine as the one before.</summary>
    /// <param name="cells">Number of bright and dark spots across the picture in the first layer.</param>
    /// <param name="strengthOfNext">Strength of each layer compared with the one before.</param>
    private static float LayeredNoise(Vector2 position, int cells, int layers, float strengthOfNext)
    {
        float sum = 0f;
        float totalStrength = 0f;
        float strength = 1f;
        for (int layer = 0; layer < layers; layer++)
        {
            sum += strength * ValueNoise(position * cells, period: cells);
            totalStrength += strength;
            strength *= strengthOfNext;
            cells *= 2;
        }

        return sum / totalStrength;
    }

    /// <summary>Returns smooth noise: random values at whole numbers, and a soft transition between them.</summary>
    /// <param name="period">The noise repeats after this distance.</param>
    private static float ValueNoise(Vector2 position, int period)
    {
        int x = (int)MathF.Floor(position.X);
        int y = (int)MathF.Floor(position.Y);
        float shareX = SmoothStep(position.X - x);
        float shareY = SmoothStep(position.Y - y);
        float lower = float.Lerp(RandomValue(x, y, period), RandomValue(x + 1, y, period), shareX);
        float upper = float.Lerp(RandomValue(x, y + 1, period), RandomValue(x + 1, y + 1, period), shareX);
        return float.Lerp(lower, upper, shareY);
    }

    /// <summary>Returns a value from 0 to 1 that looks random, but is always the same for the same numbers.</summary>
    private static float RandomValue(int x, int y, int period)
    {
        uint hash = (uint)(x % period * 73856093 ^ y % period * 19349663 ^ period * 83492791);
        hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
        hash = (hash ^ hash >> 12) * 0x297A2D39;
        return (hash >> 8) / 16777216f;
    }
}
