using System.Globalization;

namespace Orvane.Engine;

/// <summary>Colour markup in label texts: "[RRGGBB]" or "[RRGGBBAA]" opens a colour, "[-]" closes the last one.</summary>
public static class ColourTags
{
    private const float LeastContrast = 4.5f;
    private static readonly float PlateLuminance = Luminance(new Colour(0x23 / 255f, 0x2B / 255f, 0x45 / 255f, 1f));

    /// <summary>The length of the tag that the text starts with, or 0. A closing tag gives no colour.</summary>
    public static int Read(ReadOnlySpan<char> text, out Colour? colour)
    {
        colour = null;
        if (text.StartsWith("[-]"))
            return 3;
        int digits = text.Length >= 8 && text[0] == '[' ? text[..Math.Min(text.Length, 10)].IndexOf(']') - 1 : 0;
        if (digits is not (6 or 8) || !uint.TryParse(text.Slice(1, digits), NumberStyles.AllowHexSpecifier, null, out uint value))
            return 0;
        uint rgba = digits == 6 ? value << 8 | 0xFF : value;
        colour = new Colour((rgba >> 24) / 255f, (rgba >> 16 & 0xFF) / 255f, (rgba >> 8 & 0xFF) / 255f, (rgba & 0xFF) / 255f);
        return digits + 2;
    }

    /// <summary>Whitens a colour in steps of 5 % until it can be read on the interface's plates.</summary>
    public static Colour Lift(Colour colour)
    {
        var lifted = colour;
        for (int step = 1; (Luminance(lifted) + 0.05f) / (PlateLuminance + 0.05f) < LeastContrast; step++)
        {
            float share = step * 0.05f;
            lifted = new Colour(float.Lerp(colour.R, 1f, share), float.Lerp(colour.G, 1f, share), float.Lerp(colour.B, 1f, share), colour.A);
        }

        return lifted;
    }

    private static float Luminance(Colour colour) => 0.2126f * Linear(colour.R) + 0.7152f * Linear(colour.G) + 0.0722f * Linear(colour.B);

    private static float Linear(float channel) => channel <= 0.04045f ? channel / 12.92f : MathF.Pow((channel + 0.055f) / 1.055f, 2.4f);
}
