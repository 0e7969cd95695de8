using System.Globalization;
using System.Text;

namespace Orvane.Wire;

/// <summary>
/// Converts values to the texts that web addresses, replies and files contain. The system's language has no influence.
/// </summary>
public static class FieldText
{
    public const string DateFormat = "yyyy-MM-dd HH:mm:ss";

    /// <summary>
    /// Converts a value to text. Null becomes an empty text, a float has at most 7 significant digits and a double 15.
    /// </summary>
    public static string Format(object? value) =>
        value switch
        {
            null => "",
            float number => number.ToString("G7", CultureInfo.InvariantCulture),
            double number => number.ToString("G15", CultureInfo.InvariantCulture),
            DateTime date => date.ToString(DateFormat, CultureInfo.InvariantCulture),
            _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
        };

    /// <summary>Encodes a text as base64.</summary>
    public static string Encode(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));

    /// <summary>Decodes a text from base64. Returns null if the base64 is not valid.</summary>
    public static string? Decode(string encoded)
    {
        const int maxLengthOnStack = 256;

        Span<byte> bytes =
            encoded.Length <= maxLengthOnStack ? stackalloc byte[maxLengthOnStack] : new byte[encoded.Length];
        return Convert.TryFromBase64String(encoded, bytes, out var length)
            ? Encoding.UTF8.GetString(bytes[..length])
            : null;
    }
}
