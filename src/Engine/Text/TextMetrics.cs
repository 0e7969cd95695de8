namespace Orvane.Engine;

/// <summary>One cut of the game's type family: weight 600, 700 or 800, normal or condensed.</summary>
public readonly record struct FontFace(int Weight, bool Condensed);

/// <summary>Knows how wide text is. The window answers from the real fonts.</summary>
public interface ITextMetrics
{
    /// <summary>
    /// Writes the advance of each character at font size 1; a cluster's width goes to its first character.
    /// </summary>
    void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances);
}

/// <summary>Text widths without a window: close enough to the real fonts for wrapping to come out alike.</summary>
public sealed class EstimatedTextMetrics : ITextMetrics
{
    private const char FirstFullWidth = '\u1100';

    public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances)
    {
        float stretch = (face.Condensed ? 0.74f : 1f) * (1f + (face.Weight - 600) * 0.0005f);
        for (int i = 0; i < text.Length; i++)
        {
            advances[i] =
                KeyPrompts.IsDrawn(text[i]) ? KeyPrompts.SizeOf(text[i]).X
                : text[i] >= FirstFullWidth && text[i] != '…' ? 0.92f
                : LatinWidth(text[i]) * stretch;
        }
    }

    private static float LatinWidth(char letter) =>
        letter switch
        {
            ' ' or 'i' or 'j' or 'l' or '.' or ',' or ':' or ';' or '!' or '\'' or 'I' => 0.28f,
            'f' or 'r' or 't' or '(' or ')' or '-' or '/' => 0.4f,
            'm' or 'w' or 'M' or 'W' or '%' or '…' => 0.89f,
            >= 'A' and <= 'Z' => 0.65f,
            _ => 0.58f,
        };
}
