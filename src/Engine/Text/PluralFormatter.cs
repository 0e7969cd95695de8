using System.Globalization;

namespace Orvane.Engine;

/// <summary>
/// Writes the values of a text, and chooses between the singular and the plural of a word: {0:key|keys}.
/// </summary>
internal sealed class PluralFormatter : IFormatProvider, ICustomFormatter
{
    private const char Separator = '|';

    public static PluralFormatter Instance { get; } = new();

    /// <summary>Returns whether a placeholder's format is a singular and a plural.</summary>
    public static bool HasForms(ReadOnlySpan<char> format) => format.Contains(Separator);

    /// <summary>Returns the singular, which is before the separator, or the plural.</summary>
    public static ReadOnlySpan<char> ChooseForm(ReadOnlySpan<char> format, bool isOne)
    {
        int separatorIndex = format.IndexOf(Separator);
        return isOne ? format[..separatorIndex] : format[(separatorIndex + 1)..];
    }

    public object? GetFormat(Type? formatType) => formatType == typeof(ICustomFormatter) ? this : null;

    public string Format(string? format, object? arg, IFormatProvider? formatProvider)
    {
        string value = arg is IFormattable formattable
            ? formattable.ToString(HasForms(format) ? null : format, CultureInfo.InvariantCulture)
            : arg?.ToString() ?? "";
        return HasForms(format) ? ChooseForm(format, isOne: value == "1").ToString() : value;
    }
}
