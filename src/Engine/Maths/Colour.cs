using System.Globalization;

namespace Orvane.Engine;

/// <summary>Red, green, blue and alpha from 0 to 1, as they are shown.</summary>
public readonly record struct Colour(float R, float G, float B, float A = 1)
{
    public static Colour White => new(1, 1, 1);
    public static Colour Black => new(0, 0, 0);
    public static Colour Clear => new(0, 0, 0, 0);

    public static Colour operator *(Colour a, Colour b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static Colour FromBytes(int r, int g, int b, int a = 255) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    public static Colour FromRgb(uint rgb) => FromRgba(rgb << 8 | 0xFF);

    public static Colour FromRgba(uint rgba) =>
        FromBytes((byte)(rgba >> 24), (byte)(rgba >> 16), (byte)(rgba >> 8), (byte)rgba);

    public static Colour Lerp(Colour from, Colour to, float share)
    {
        var mixed = Vector4.Lerp(from.ToVector(), to.ToVector(), share);
        return new Colour(mixed.X, mixed.Y, mixed.Z, mixed.W);
    }

    /// <summary>Reads RRGGBB or RRGGBBAA, with or without a leading #.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, out Colour colour)
    {
        text = text.TrimStart('#');
        uint digits = 0;
        bool read = text.Length is 6 or 8 && uint.TryParse(text, NumberStyles.AllowHexSpecifier, null, out digits);
        colour = text.Length == 6 ? FromRgb(digits) : FromRgba(digits);
        return read;
    }

    public static Colour Parse(string text) =>
        TryParse(text, out var colour)
            ? colour
            : throw new FormatException($"\"{text}\" is no colour: write #RRGGBB or #RRGGBBAA");

    public Vector4 ToVector() => new(R, G, B, A);

    public uint ToRgba() => Byte(R) << 24 | Byte(G) << 16 | Byte(B) << 8 | Byte(A);

    /// <summary>RRGGBBAA, the form that colour tags in texts take.</summary>
    public override string ToString() => ToRgba().ToString("X8");

    private static uint Byte(float part) => (uint)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}
