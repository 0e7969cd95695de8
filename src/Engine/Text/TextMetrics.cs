namespace Orvane.Engine;

/// <summary>A font of the game's type family.</summary>
/// <param name="Weight">600, 700 or 800. Higher numbers are bolder.</param>
/// <param name="Condensed">True for narrow letters.</param>
public readonly record struct FontFace(int Weight, bool Condensed);

public interface ITextMetrics
{
    /// <summary>
    /// Writes the width of each character at font size 1. If several characters are drawn as one, the first gets the
    /// whole width, and the others get 0.
    /// </summary>
    void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances);
}

/// <summary>
/// Estimates the widths of letters for a client without a window. Lines then break at almost the same places as with
/// the real fonts.
/// </summary>
public sealed class EstimatedTextMetrics : ITextMetrics
{
    private const char FirstFullWidthLetter = '\u1100';
    private const float FullWidth = 0.92f;

    /// <summary>Estimates the widths from the kinds of letters.</summary>
    public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances)
    {
        float stretch = (face.Condensed ? 0.74f : 1f) * (1f + (face.Weight - 600) * 0.0005f);
        for (int i = 0; i < text.Length; i++)
        {
            char letter = text[i];
            bool isFullWidth = letter >= FirstFullWidthLetter && letter != '…';
            if (KeyPrompts.IsDrawn(letter))
                advances[i] = KeyPrompts.SizeOf(letter).X;
            else if (isFullWidth)
                advances[i] = FullWidth;
            else
                advances[i] = GetLatinWidth(letter) * stretch;
        }
    }

    private static float GetLatinWidth(char letter) =>
        letter switch
        {
            ' ' or 'i' or 'j' or 'l' or '.' or ',' or ':' or ';' or '!' or '\'' or 'I' => 0.28f,
            'f' or 'r' or 't' or '(' or ')' or '-' or '/' => 0.4f,
            'm' or 'w' or 'M' or 'W' or '%' or '…' => 0.89f,
            >= 'A' and <= 'Z' => 0.65f,
            _ => 0.58f,
        };
}
