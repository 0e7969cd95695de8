namespace Orvane.Engine;

/// <summary>A range to draw from. Layouts write "0.5 2", or one number for both ends.</summary>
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

    public float At(float share) => float.Lerp(Least, Most, share);
}
