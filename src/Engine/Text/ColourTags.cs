using System.Text;

namespace Orvane.Engine;

/// <summary>
/// Colour tags in the texts of labels: "[RRGGBB]" or "[RRGGBBAA]" begins a colour, and "[-]" returns to the previous
/// one. The tags of keys belong to <see cref="KeyPrompts"/>.
/// </summary>
public static class ColourTags
{
    private const string ClosingTag = "[-]";
    private const int MaxTagLength = 10;
    private const float MinContrast = 4.5f;

    // These characters replace the brackets and braces in texts of players. Labels show them as brackets and braces,
    // but they cannot form tags or placeholders. They have no meaning in Unicode, so that no player can type them.
    private const char EscapedBracket = '\uFDD0';
    private const char EscapedOpeningBrace = '\uFDD1';
    private const char EscapedClosingBrace = '\uFDD2';

    /// <summary>Luminance of the dark background that most labels have.</summary>
    private static readonly float BackgroundLuminance = GetLuminance(Colour.FromRgb(0x232B45));

    /// <summary>
    /// Reads a colour tag at the beginning of the text. Returns its length, or 0 if the text does not begin with a tag.
    /// </summary>
    /// <param name="colour">The new colour, or null for the tag that ends a colour.</param>
    public static int Read(ReadOnlySpan<char> text, out Colour? colour)
    {
        colour = null;
        if (text.StartsWith(ClosingTag))
            return ClosingTag.Length;
        if (!text.StartsWith('['))
            return 0;

        int end = text[..Math.Min(text.Length, MaxTagLength)].IndexOf(']');
        if (end < 0 || text[1] == '#')
            return 0;
        if (!Colour.TryParse(text[1..end], out var parsedColour))
            return 0;
        colour = parsedColour;
        return end + 1;
    }

    /// <summary>
    /// Makes a player's text safe to be inserted into other texts: brackets and braces are shown as typed, and don't
    /// act as tags or placeholders.
    /// </summary>
    public static string Escape(string? words) =>
        (words ?? "").Replace('[', EscapedBracket).Replace('{', EscapedOpeningBrace).Replace('}', EscapedClosingBrace);

    /// <summary>Returns the text as a label shows it: without colour tags, and with the names of keys.</summary>
    public static string Strip(string text)
    {
        var plainText = new StringBuilder(text.Length);
        int position = 0;
        while (position < text.Length)
        {
            var rest = text.AsSpan(position);
            int colourTagLength = Read(rest, out _);
            if (colourTagLength > 0)
            {
                position += colourTagLength;
                continue;
            }

            int keyTagLength = KeyPrompts.Read(rest, out string shownKey);
            if (keyTagLength > 0)
            {
                plainText.Append(shownKey);
                position += keyTagLength;
                continue;
            }

            plainText.Append(Unescape(text[position]));
            position++;
        }

        return plainText.ToString();
    }

    /// <summary>
    /// Makes a colour opaque, and as much lighter as necessary to be readable on the dark background of labels.
    /// </summary>
    public static Colour MakeReadable(Colour colour)
    {
        const float whitePerStep = 0.05f;
        var opaqueColour = colour with { A = 1 };
        var result = opaqueColour;
        for (int step = 1; GetContrast(result) < MinContrast; step++)
            result = Colour.FromRgba(Colour.Lerp(opaqueColour, Colour.White, step * whitePerStep).ToRgba());
        return result;
    }

    /// <summary>
    /// Returns the bracket or brace that <see cref="Escape"/> has replaced, or any other character as it is.
    /// </summary>
    internal static char Unescape(char letter) =>
        letter switch
        {
            EscapedBracket => '[',
            EscapedOpeningBrace => '{',
            EscapedClosingBrace => '}',
            _ => letter,
        };

    /// <summary>Returns the contrast to the background of labels, as defined by WCAG.</summary>
    private static float GetContrast(Colour colour) => (GetLuminance(colour) + 0.05f) / (BackgroundLuminance + 0.05f);

    private static float GetLuminance(Colour colour) =>
        0.2126f * ToLinear(colour.R) + 0.7152f * ToLinear(colour.G) + 0.0722f * ToLinear(colour.B);

    /// <summary>Converts a channel from sRGB to linear light.</summary>
    private static float ToLinear(float channel) =>
        channel <= 0.04045f ? channel / 12.92f : MathF.Pow((channel + 0.055f) / 1.055f, 2.4f);
}
