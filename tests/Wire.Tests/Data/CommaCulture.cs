using System.Globalization;

namespace Orvane.Wire.Tests;

/// <summary>
/// Gives the thread a locale with a decimal comma and the day before the month, whatever locales are installed.
/// </summary>
internal sealed class CommaCulture : IDisposable
{
    private readonly CultureInfo before = CultureInfo.CurrentCulture;

    public CommaCulture()
    {
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        (culture.NumberFormat.NumberDecimalSeparator, culture.NumberFormat.NumberGroupSeparator) = (",", ".");
        (culture.DateTimeFormat.ShortDatePattern, culture.DateTimeFormat.TimeSeparator) = ("dd.MM.yyyy", ".");
        CultureInfo.CurrentCulture = culture;
    }

    public void Dispose() => CultureInfo.CurrentCulture = before;
}
