namespace Orvane.Art.Places;

/// <summary>
/// Methods for positions on the ground, in metres. The X axis of these positions points east, and the Y axis north. A
/// bearing is an angle in degrees, clockwise from north: 90 is east.
/// </summary>
internal static class GroundMath
{
    public static ReadOnlySpan<int> BothSides => [-1, 1];

    public static Vector2 Polar(float bearing, float distance)
    {
        var (east, north) = MathF.SinCos(float.DegreesToRadians(bearing));
        return new Vector2(east, north) * distance;
    }

    public static float BearingOf(Vector2 spot) => float.RadiansToDegrees(MathF.Atan2(spot.X, spot.Y));

    public static Vector3 AtHeight(this Vector2 spot, float height) => new(spot.X, height, spot.Y);

    public static Vector2 XZ(this Vector3 point) => new(point.X, point.Z);

    public static Vector3 Up(float height) => new(0, height, 0);

    public static float SmoothStep(float zeroAt, float oneAt, float value)
    {
        float share = Math.Clamp((value - zeroAt) / (oneAt - zeroAt), 0, 1);
        return share * share * (3 - 2 * share);
    }

    public static float Noise(Vector2 spot, float size, int seed) =>
        0.58f * ValueNoise(spot / size, seed)
        + 0.28f * ValueNoise(spot / size * 2.1f, seed + 1)
        + 0.14f * ValueNoise(spot / size * 4.3f, seed + 2);

    /// <summary>
    /// Returns a random number from 0 to 1 for a cell of a grid. The same arguments always give the same number.
    /// </summary>
    public static float CellRandom(int column, int row, int seed)
    {
        uint bits = (uint)(column * 73856093 ^ row * 19349663 ^ seed * 83492791) + 0x9E3779B9;
        bits = (bits ^ bits >> 15) * 0x2C1B3C6D;
        bits = (bits ^ bits >> 12) * 0x297A2D39;
        return ((bits ^ bits >> 15) >> 8) / 16777216f;
    }

    public static IEnumerable<float> EvenlySpaced(float first, float last, int count) =>
        Enumerable
            .Range(0, count)
            .Select(step => float.Lerp(first, last, count == 1 ? 0.5f : (float)step / (count - 1)));

    public static IEnumerable<float> EvenBearings(int count, float first = 0) =>
        EvenlySpaced(first, first + 360, count + 1).Take(count);

    public static Paint MixedWith(this Paint paint, Paint other, float share) =>
        Paint.Mix(paint, other, Math.Clamp(share, 0, 1));

    public static Paint Blend(Paint first, Paint second, float share) => first.MixedWith(second, share);

    private static float ValueNoise(Vector2 point, int seed)
    {
        int column = (int)MathF.Floor(point.X);
        int row = (int)MathF.Floor(point.Y);
        float shareAcross = SmoothStep(0, 1, point.X - column);
        float shareAlong = SmoothStep(0, 1, point.Y - row);
        float near = float.Lerp(CellRandom(column, row, seed), CellRandom(column + 1, row, seed), shareAcross);
        float far = float.Lerp(CellRandom(column, row + 1, seed), CellRandom(column + 1, row + 1, seed), shareAcross);
        return float.Lerp(near, far, shareAlong);
    }
}
