using System.Text;
using HarfBuzzSharp;

namespace Orvane.Engine;

/// <summary>
/// Brings texts into the Unicode form NFC. Many letters can be stored in two ways that look the same: é as one
/// character, or as an e and an accent. Some systems use the first way and others the second, so names that players
/// type must be converted before they are compared. .NET cannot do this here, because the program runs with the
/// invariant culture.
/// </summary>
public static class UnicodeNormalization
{
    private static UnicodeFunctions Unicode => UnicodeFunctions.Default;

    /// <summary>
    /// Returns the text with each letter and its accents combined into one character, if there is one.
    /// </summary>
    public static string Compose(string text)
    {
        if (Ascii.IsValid(text))
            return text;

        // Letters are taken apart first, because the text may contain both forms, or accents in another order.
        List<uint> parts = [];
        foreach (var letter in text.EnumerateRunes())
            AddParts((uint)letter.Value, parts);

        var composed = new StringBuilder(text.Length);
        foreach (uint letter in CombineParts(parts))
            composed.Append(new Rune(letter));
        return composed.ToString();
    }

    /// <summary>Takes a letter apart, and adds the letter without accents and each accent to the list.</summary>
    private static void AddParts(uint letter, List<uint> parts)
    {
        if (Unicode.TryDecompose(letter, out uint first, out uint second))
        {
            AddParts(first, parts);
            if (second != 0)
                AddParts(second, parts);
            return;
        }

        // Accents above and below a letter can be typed in any order. Sorting them by their class makes all orders
        // equal.
        int index = parts.Count;
        int combiningClass = GetCombiningClass(letter);
        while (combiningClass > 0 && index > 0 && GetCombiningClass(parts[index - 1]) > combiningClass)
            index--;
        parts.Insert(index, letter);
    }

    /// <summary>
    /// Combines each letter with the accents behind it, as far as Unicode has a character for the result.
    /// </summary>
    private static List<uint> CombineParts(List<uint> parts)
    {
        List<uint> result = [];
        int baseIndex = -1;
        foreach (uint part in parts)
        {
            // An accent cannot be combined with its letter if another accent on the same side is between them.
            bool isNextToBase = baseIndex == result.Count - 1;
            bool canCombine =
                baseIndex >= 0 && (isNextToBase || GetCombiningClass(result[^1]) < GetCombiningClass(part));
            if (canCombine && Unicode.TryCompose(result[baseIndex], part, out uint combined))
            {
                result[baseIndex] = combined;
                continue;
            }

            if (GetCombiningClass(part) == 0)
                baseIndex = result.Count;
            result.Add(part);
        }

        return result;
    }

    /// <summary>
    /// Returns 0 for a letter, and for an accent a number that says on which side of the letter it is.
    /// </summary>
    private static int GetCombiningClass(uint letter) => (int)Unicode.GetCombiningClass(letter);
}
