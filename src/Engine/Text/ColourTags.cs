using System.Text;

namespace Orvane.Engine;

/// <summary>
/// Markup in label texts: "[RRGGBB]" or "[RRGGBBAA]" opens a colour, "[-]" closes the last one. For keys there are
/// <see cref="KeyPrompts"/>.
/// </summary>
public static class ColourTags
{
    private const int LongestTag = 10;
    private const float LeastContrast = 4.5f;

    // These are shown as a bracket and as braces, but neither a tag nor a format knows them. No text may hold them
    // otherwise.
    private const char QuietBracket = '\uFDD0';
    private const char QuietOpeningBrace = '\uFDD1';
    private const char QuietClosingBrace = '\uFDD2';

    private static readonly float PlateLuminance = Luminance(Colour.FromRgb(0x232B45));

    /// <summary>The length of the tag that the text starts with, or 0. A closing tag gives no colour.</summary>
    public static int Read(ReadOnlySpan<char> text, out Colour? colour)
    {
        colour = null;
        if (text.StartsWith("[-]"))
            return 3;
        int end = text.StartsWith('[') ? text[..Math.Min(text.Length, LongestTag)].IndexOf(']') : -1;
        if (end < 0 || text[1] == '#' || !Colour.TryParse(text[1..end], out var parsed))
            return 0;
        colour = parsed;
        return end + 1;
    }

    /// <summary>
    /// A player's words, fit to be put into any text or format: a label shows their tags and braces as typed.
    /// </summary>
    public static string Escape(string? words) =>
        (words ?? "").Replace('[', QuietBracket).Replace('{', QuietOpeningBrace).Replace('}', QuietClosingBrace);

    public static string Strip(string text)
    {
        var plain = new StringBuilder(text.Length);
        for (int i = 0; i < text.Length; i++)
        {
            if (Read(text.AsSpan(i), out _) is > 0 and var length)
            {
                i += length - 1;
            }
            else if (KeyPrompts.Read(text.AsSpan(i), out string shown) is > 0 and var name)
            {
                plain.Append(shown);
                i += name - 1;
            }
            else
            {
                plain.Append(Unquoted(text[i]));
            }
        }

        return plain.ToString();
    }

    /// <summary>
    /// Makes a colour opaque, and whitens it in steps of 5 % until it can be read on the interface's plates.
    /// </summary>
    public static Colour MakeReadable(Colour colour)
    {
        colour = colour with { A = 1 };
        var lifted = colour;
        for (int step = 1; (Luminance(lifted) + 0.05f) / (PlateLuminance + 0.05f) < LeastContrast; step++)
            lifted = Colour.FromRgba(Colour.Lerp(colour, Colour.White, step * 0.05f).ToRgba());
        return lifted;
    }

    internal static char Unquoted(char letter) =>
        letter switch
        {
            QuietBracket => '[',
            QuietOpeningBrace => '{',
            QuietClosingBrace => '}',
            _ => letter,
        };

    private static float Luminance(Colour colour) =>
        0.2126f * Linear(colour.R) + 0.7152f * Linear(colour.G) + 0.0722f * Linear(colour.B);

    private static float Linear(float channel) =>
        channel <= 0.04045f ? channel / 12.92f : MathF.Pow((channel + 0.055f) / 1.055f, 2.4f);
}
