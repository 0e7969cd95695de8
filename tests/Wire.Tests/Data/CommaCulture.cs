using System.Globalization;

namespace Orvane.Wire.Tests;

/// <summary>
/// Sets a locale with a decimal comma and the day before the month for this thread, until it is disposed. The locale
/// needs no files of the operating system.
/// </summary>
internal sealed class CommaCulture : IDisposable
{
    private readonly CultureInfo previousCulture = CultureInfo.CurrentCulture;

    public CommaCulture()
    {
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        culture.NumberFormat.NumberDecimalSeparator = ",";
        culture.NumberFormat.NumberGroupSeparator = ".";
        culture.DateTimeFormat.ShortDatePattern = "dd.MM.yyyy";
        culture.DateTimeFormat.TimeSeparator = ".";
        CultureInfo.CurrentCulture = culture;
    }

    public void Dispose() => CultureInfo.CurrentCulture = previousCulture;
}
