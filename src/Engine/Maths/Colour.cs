using System.Globalization;

namespace Orvane.Engine;

/// <summary>A colour in sRGB with red, green, blue and alpha from 0 to 1.</summary>
public readonly record struct Colour(float R, float G, float B, float A = 1)
{
    public static Colour White => new(1, 1, 1);
    public static Colour Black => new(0, 0, 0);

    /// <summary>Fully transparent.</summary>
    public static Colour Clear => new(0, 0, 0, 0);

    public static Colour operator *(Colour a, Colour b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static Colour FromBytes(int r, int g, int b, int a = 255) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    /// <summary>Creates an opaque colour from a number like 0xRRGGBB.</summary>
    public static Colour FromRgb(uint rgb) => FromRgba(rgb << 8 | 0xFF);

    /// <summary>Creates a colour from a number like 0xRRGGBBAA.</summary>
    public static Colour FromRgba(uint rgba) =>
        FromBytes((byte)(rgba >> 24), (byte)(rgba >> 16), (byte)(rgba >> 8), (byte)rgba);

    public static Colour Lerp(Colour from, Colour to, float share)
    {
        var mixed = Vector4.Lerp(from.ToVector(), to.ToVector(), share);
        return new Colour(mixed.X, mixed.Y, mixed.Z, mixed.W);
    }

    /// <summary>Reads a text like RRGGBB or RRGGBBAA, with or without a leading #.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, out Colour colour)
    {
        var digits = text.TrimStart('#');
        colour = default;
        if (digits.Length is not (6 or 8))
            return false;
        if (!uint.TryParse(digits, NumberStyles.AllowHexSpecifier, null, out uint number))
            return false;

        colour = digits.Length == 6 ? FromRgb(number) : FromRgba(number);
        return true;
    }

    public static Colour Parse(string text) =>
        TryParse(text, out var colour)
            ? colour
            : throw new FormatException($"\"{text}\" is no colour: write #RRGGBB or #RRGGBBAA");

    public Vector4 ToVector() => new(R, G, B, A);

    /// <summary>Returns a number like 0xRRGGBBAA.</summary>
    public uint ToRgba() => ToByte(R) << 24 | ToByte(G) << 16 | ToByte(B) << 8 | ToByte(A);

    /// <summary>Returns the colour as RRGGBBAA, as it is written in the colour tags of texts.</summary>
    public override string ToString() => ToRgba().ToString("X8");

    private static uint ToByte(float channel) => (uint)MathF.Round(Math.Clamp(channel, 0, 1) * 255);
}
