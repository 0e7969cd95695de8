using System.Globalization;

namespace Orvane.Game;

/// <summary>For labels that are given a plain number in every frame.</summary>
public static class NumberText
{
    private const int LongestNumber = 11;

    /// <summary>Makes a new text only when the label does not show that number yet.</summary>
    public static void Show(Label? vLabel, int iValue)
    {
        Span<char> vDigits = stackalloc char[LongestNumber];
        iValue.TryFormat(vDigits, out var iLength, provider: CultureInfo.InvariantCulture);
        if (vLabel.Exists() && !vDigits[..iLength].SequenceEqual(vLabel.Text))
        {
            // PERF: the framework keeps the texts of small numbers, so a countdown makes no garbage.
            vLabel.Text = iValue.ToString(CultureInfo.InvariantCulture);
        }
    }
}
