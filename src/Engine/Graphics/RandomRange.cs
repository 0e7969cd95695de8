namespace Orvane.Engine;

/// <summary>
/// A range from which a random number is picked. Layouts write "0.5 2", or a single number that is always used.
/// </summary>
public readonly record struct RandomRange(float Least, float Most)
{
    public static implicit operator RandomRange(float value) => new(value, value);

    public static RandomRange Parse(string text) =>
        text.Split(' ', StringSplitOptions.RemoveEmptyEntries) switch
        {
            [var only] => float.Parse(only),
            [var least, var most] => new RandomRange(float.Parse(least), float.Parse(most)),
            _ => throw new FormatException($"\"{text}\" is no range: write one number or two"),
        };

    /// <summary>Returns a number of the range: the smallest for 0, the largest for 1.</summary>
    public float At(float share) => float.Lerp(Least, Most, share);
}
