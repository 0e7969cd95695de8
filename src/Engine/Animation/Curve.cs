namespace Orvane.Engine;

/// <summary>A point of a curve with the slopes at which the curve arrives and leaves.</summary>
public readonly record struct CurveKey(float Time, float Value, float SlopeIn = 0, float SlopeOut = 0);

/// <summary>A smooth line through keys, held at its ends. Layouts write "time value [in out]; time value …".</summary>
public sealed class Curve(params CurveKey[] keys) : ISharedValue
{
    private readonly CurveKey[] keys = [.. keys.OrderBy(key => key.Time)];

    public static Curve Parse(string text) =>
        new([
            .. text.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries).Select(ParseKey),
        ]);

    public float Evaluate(float time)
    {
        if (keys.Length == 0)
            return 0;
        int next = 0;
        while (next < keys.Length && keys[next].Time <= time)
            next++;
        if (next == 0 || next == keys.Length)
            return keys[Math.Max(next - 1, 0)].Value;

        var (from, to) = (keys[next - 1], keys[next]);
        float span = to.Time - from.Time;
        float done = (time - from.Time) / span;
        float left = 1 - done;
        return float.Lerp(from.Value, to.Value, done * done * (3 - 2 * done))
            + span * done * left * (from.SlopeOut * left - to.SlopeIn * done);
    }

    private static CurveKey ParseKey(string text) =>
        Array.ConvertAll(text.Split(' ', StringSplitOptions.RemoveEmptyEntries), float.Parse) switch
        {
            [var time, var value] => new CurveKey(time, value),
            [var time, var value, var slopeIn, var slopeOut] => new CurveKey(time, value, slopeIn, slopeOut),
            _ => throw new FormatException($"\"{text}\" is no key: write time and value, and both slopes or none"),
        };
}
