using System.Globalization;
using System.Text;

namespace Orvane.Wire;

/// <summary>How values are spelt in addresses, replies and files. Never depends on the system's locale.</summary>
public static class FieldText
{
    public const string DateFormat = "yyyy-MM-dd HH:mm:ss";

    /// <summary>Floats carry at most 7 significant digits, doubles 15; null is the empty text.</summary>
    public static string Format(object? value) =>
        value switch
        {
            null => "",
            float number => number.ToString("G7", CultureInfo.InvariantCulture),
            double number => number.ToString("G15", CultureInfo.InvariantCulture),
            DateTime date => date.ToString(DateFormat, CultureInfo.InvariantCulture),
            _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
        };

    public static string Encode(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));

    /// <summary>The text behind an encoded scalar; null when it is not valid base64.</summary>
    public static string? Decode(string encoded)
    {
        Span<byte> bytes = encoded.Length <= 256 ? stackalloc byte[256] : new byte[encoded.Length];
        return Convert.TryFromBase64String(encoded, bytes, out var length)
            ? Encoding.UTF8.GetString(bytes[..length])
            : null;
    }
}
