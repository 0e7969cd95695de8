namespace Orvane.Engine;

/// <summary>A point of a <see cref="Curve"/>, and how steep the curve is just before and after it.</summary>
public readonly record struct CurveKey(float Time, float Value, float SlopeIn = 0, float SlopeOut = 0);

/// <summary>
/// A value that changes smoothly over time. Before the first key and after the last one, it stays the same. Layouts
/// write a curve as "time value [slopeIn slopeOut]; time value …".
/// </summary>
public sealed class Curve(params CurveKey[] keys) : ISharedValue
{
    private readonly CurveKey[] keys = [.. keys.OrderBy(key => key.Time)];

    public static Curve Parse(string text)
    {
        var keyTexts = text.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        return new Curve(Array.ConvertAll(keyTexts, ParseKey));
    }

    public float Evaluate(float time)
    {
        if (keys.Length == 0)
            return 0;

        int next = 0;
        while (next < keys.Length && keys[next].Time <= time)
            next++;
        if (next == 0)
            return keys[0].Value;
        if (next == keys.Length)
            return keys[^1].Value;

        // A cubic Hermite spline between the two keys.
        var from = keys[next - 1];
        var to = keys[next];
        float seconds = to.Time - from.Time;
        float share = (time - from.Time) / seconds;
        float shareLeft = 1 - share;
        float valueWithoutSlopes = float.Lerp(from.Value, to.Value, Easing.SmoothStep(share));
        float effectOfSlopes = seconds * share * shareLeft * (from.SlopeOut * shareLeft - to.SlopeIn * share);
        return valueWithoutSlopes + effectOfSlopes;
    }

    private static CurveKey ParseKey(string text) =>
        Array.ConvertAll(text.Split(' ', StringSplitOptions.RemoveEmptyEntries), float.Parse) switch
        {
            [var time, var value] => new CurveKey(time, value),
            [var time, var value, var slopeIn, var slopeOut] => new CurveKey(time, value, slopeIn, slopeOut),
            _ => throw new FormatException($"\"{text}\" is no key: write time and value, and both slopes or none"),
        };
}
