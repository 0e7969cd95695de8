namespace Orvane.Art.Places;

/// <summary>
/// The arithmetic of laying out land. A spot is x and z; a bearing is in degrees, 0 north (+z) and 90 east (+x).
/// </summary>
internal static class Measures
{
    public static Vector2 Polar(float bearing, float distance)
    {
        var (east, north) = MathF.SinCos(float.DegreesToRadians(bearing));
        return new Vector2(east, north) * distance;
    }

    public static float BearingOf(Vector2 spot) => float.RadiansToDegrees(MathF.Atan2(spot.X, spot.Y));

    public static Vector3 Lifted(this Vector2 spot, float height) => new(spot.X, height, spot.Y);

    public static Vector2 Spot(this Vector3 point) => new(point.X, point.Z);

    public static Vector3 Up(float height) => new(0, height, 0);

    /// <summary>Rises softly from 0 at one value to 1 at the other, which may be the lower.</summary>
    public static float Ramp(float zero, float one, float value)
    {
        float share = Math.Clamp((value - zero) / (one - zero), 0, 1);
        return share * share * (3 - 2 * share);
    }

    /// <summary>Blotches of about that size in metres, from 0 to 1 and mostly near the middle.</summary>
    public static float Noise(Vector2 spot, float size, int seed) =>
        0.58f * Swell(spot / size, seed)
        + 0.28f * Swell(spot / size * 2.1f, seed + 1)
        + 0.14f * Swell(spot / size * 4.3f, seed + 2);

    /// <summary>From 0 to 1, and always the same for the same cell.</summary>
    public static float Hash(int column, int row, int seed)
    {
        uint bits = (uint)(column * 73856093 ^ row * 19349663 ^ seed * 83492791) + 0x9E3779B9;
        bits = (bits ^ bits >> 15) * 0x2C1B3C6D;
        bits = (bits ^ bits >> 12) * 0x297A2D39;
        return ((bits ^ bits >> 15) >> 8) / 16777216f;
    }

    /// <summary>So many values from the first to the last, evenly apart.</summary>
    public static IEnumerable<float> Steps(float first, float last, int count) =>
        Enumerable
            .Range(0, count)
            .Select(step => float.Lerp(first, last, count == 1 ? 0.5f : (float)step / (count - 1)));

    /// <summary>So many bearings all the way round.</summary>
    public static IEnumerable<float> Around(int count, float first = 0) =>
        Steps(first, first + 360, count + 1).Take(count);

    public static ReadOnlySpan<int> BothSides => [-1, 1];

    /// <summary>Turns the paint towards another by a share.</summary>
    public static Paint Towards(this Paint paint, Paint other, float share) =>
        Paint.Mix(paint, other, Math.Clamp(share, 0, 1));

    public static Paint Blend(Paint one, Paint other, float share) => one.Towards(other, share);

    private static float Swell(Vector2 at, int seed)
    {
        var (column, row) = ((int)MathF.Floor(at.X), (int)MathF.Floor(at.Y));
        float Along(int line) =>
            float.Lerp(Hash(column, line, seed), Hash(column + 1, line, seed), Ramp(0, 1, at.X - column));
        return float.Lerp(Along(row), Along(row + 1), Ramp(0, 1, at.Y - row));
    }
}
