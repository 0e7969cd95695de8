using System.Text;
using System.Text.RegularExpressions;

namespace Orvane.Art.Icons;

/// <summary>
/// A shape or line that is written as SVG path data, such as "M0 0L10 5". Only the commands M, L, H, V, Q, C and Z are
/// supported.
/// </summary>
public sealed partial class Outline
{
    private readonly SubPath[] runs;

    private Outline(IEnumerable<SubPath> runs) => this.runs = [.. runs];

    /// <summary>Start and end points of all lines and curves, without their control points.</summary>
    public Vector2[] Corners => [.. runs.SelectMany(run => run.Points.Where((_, i) => i % 3 == 0))];

    public (Vector2 Min, Vector2 Max) Bounds
    {
        get
        {
            var points = runs.SelectMany(run => run.PointsForMeasuring()).ToList();
            return (points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max));
        }
    }

    public static implicit operator Outline(string data) =>
        new(RunData().Matches(data).Select(match => SubPath.Parse(match.Value)));

    public static Outline operator +(Outline first, Outline second) => new([.. first.runs, .. second.runs]);

    /// <summary>
    /// Returns a symmetric shape. "half" is its right half, drawn from top to bottom. The left half is a mirror image.
    /// </summary>
    public static Outline Symmetric(Outline half)
    {
        var right = half.runs.Single().Points;
        Vector2[] left = [.. Enumerable.Reverse(right).Select(point => point with { X = -point.X })];
        return new([new SubPath([.. right, right[^1], left[0], .. left], Closed: true)]);
    }

    public static Outline Polygon(IEnumerable<Vector2> corners) =>
        new([
            new SubPath(
                [.. corners.SelectMany(corner => new[] { corner, corner, corner }).Skip(1).SkipLast(1)],
                Closed: true
            ),
        ]);

    public static Outline Box(float x, float y, float width, float height) =>
        Polygon([new(x, y), new(x + width, y), new(x + width, y + height), new(x, y + height)]);

    public static Outline Oval(float x, float y, float wide, float high) =>
        Symmetric("M0 -1C.5523 -1 1 -.5523 1 0C1 .5523 .5523 1 0 1")
            .Transformed(Matrix3x2.CreateScale(wide, high) * Matrix3x2.CreateTranslation(x, y));

    public static Outline Circle(float x, float y, float radius) => Oval(x, y, wide: radius, high: radius);

    public static Outline RegularPolygon(int corners, float radius) =>
        Polygon(Enumerable.Range(0, corners).Select(i => Towards(360f * i / corners) * radius));

    public static Outline Star(int points, float outer, float inner) =>
        Polygon(Enumerable.Range(0, points * 2).Select(i => Towards(180f * i / points) * (i % 2 == 0 ? outer : inner)));

    /// <summary>
    /// Returns a crescent. Its outer edge follows a circle from the angle "from" to the angle "to", in degrees
    /// clockwise from the top. "thickness" is the width of the crescent in its middle.
    /// </summary>
    public static Outline Sickle(float radius, float thickness, float from, float to)
    {
        const int steps = 24;
        var shares = Enumerable.Range(0, steps + 1).Select(i => (float)i / steps).ToList();
        Vector2 At(float share, float depth) =>
            Towards(float.Lerp(from, to, share)) * (radius - depth * float.SinPi(share));
        return Polygon([
            .. shares.Select(share => At(share, depth: 0)),
            .. shares.Select(share => At(1 - share, thickness)),
        ]);
    }

    public Outline Transformed(Matrix3x2 change) =>
        new(
            runs.Select(run => run with { Points = [.. run.Points.Select(point => Vector2.Transform(point, change))] })
        );

    /// <summary>Returns SVG path data.</summary>
    public override string ToString()
    {
        var data = new StringBuilder();
        foreach (var (points, closed) in runs)
        {
            data.Append($"M{Text(points[0])}");
            for (int i = 3; i < points.Length; i += 3)
            {
                var start = points[i - 3];
                var firstControl = points[i - 2];
                var secondControl = points[i - 1];
                var end = points[i];
                bool isCurve = firstControl != start || secondControl != end;
                if (isCurve)
                    data.Append($"C{Text(firstControl)} {Text(secondControl)} {Text(end)}");
                else if (end != start)
                    data.Append($"L{Text(end)}");
            }

            data.Append(closed ? "Z" : "");
        }

        return data.ToString();
    }

    private static string Text(Vector2 point) => $"{point.X:0.##} {point.Y:0.##}";

    private static Vector2 Towards(float degrees) => new(float.SinPi(degrees / 180), -float.CosPi(degrees / 180));

    [GeneratedRegex("M[^M]*")]
    private static partial Regex RunData();

    [GeneratedRegex("[A-Za-z][^A-Za-z]*")]
    private static partial Regex Command();

    /// <summary>
    /// Connected Bézier curves. The first point is the start, and each curve adds two control points and its end.
    /// </summary>
    private sealed record SubPath(Vector2[] Points, bool Closed)
    {
        public static SubPath Parse(string data)
        {
            List<Vector2> points = [];
            foreach (string command in Command().Matches(data).Select(match => match.Value))
            {
                char letter = command[0];
                var numbers = command[1..].Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(float.Parse);

                // A command can have the values of several segments. For example, "L1 2 3 4" draws two lines.
                foreach (float[] values in numbers.Chunk(ValueCount(letter)))
                {
                    if (points.Count == 0)
                        points.Add(new(values[0], values[1]));
                    else
                        points.AddRange(ParseSegment(letter, points[^1], values));
                }
            }

            return new SubPath([.. points], data.Contains('Z'));
        }

        private static int ValueCount(char command) =>
            command switch
            {
                'C' => 6,
                'Q' => 4,
                'H' or 'V' => 1,
                _ => 2,
            };

        public IEnumerable<Vector2> PointsForMeasuring()
        {
            yield return Points[0];
            for (int i = 3; i < Points.Length; i += 3)
            {
                for (float t = 0.125f; t <= 1; t += 0.125f)
                {
                    float s = 1 - t;
                    yield return s * s * s * Points[i - 3]
                        + 3 * s * t * (s * Points[i - 2] + t * Points[i - 1])
                        + t * t * t * Points[i];
                }
            }
        }

        /// <summary>
        /// Converts a line or curve of an SVG path to a cubic Bézier curve. Returns the two control points and the end
        /// of the Bézier curve.
        /// </summary>
        private static Vector2[] ParseSegment(char command, Vector2 from, float[] values) =>
            (command, values) switch
            {
                ('M' or 'L', [var x, var y]) => [from, new(x, y), new(x, y)],
                ('H', [var x]) => [from, new(x, from.Y), new(x, from.Y)],
                ('V', [var y]) => [from, new(from.X, y), new(from.X, y)],
                ('Q', [var a, var b, var x, var y]) =>
                [
                    (from + 2 * new Vector2(a, b)) / 3,
                    new Vector2(x + 2 * a, y + 2 * b) / 3,
                    new(x, y),
                ],
                ('C', [var a, var b, var c, var d, var x, var y]) => [new(a, b), new(c, d), new(x, y)],
                _ => throw new FormatException($"\"{command}{string.Join(' ', values)}\" is no piece of an outline"),
            };
    }
}
