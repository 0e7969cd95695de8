using System.Text;
using HarfBuzzSharp;

namespace Orvane.Engine;

/// <summary>
/// A letter can be written whole or in its parts: a Hangul syllable as two or three letters, an é as an e and a mark.
/// Some systems store and copy all text in parts. Both look the same, so whatever a player writes is kept whole. The
/// runtime does not see to that, since it runs without cultures.
/// </summary>
public static class UnicodeNormalization
{
    private static UnicodeFunctions Letters => UnicodeFunctions.Default;

    public static string Compose(string text)
    {
        if (Ascii.IsValid(text))
            return text;

        List<uint> parts = [];
        foreach (var letter in text.EnumerateRunes())
            TakeApart((uint)letter.Value, parts);

        var whole = new StringBuilder(text.Length);
        foreach (uint letter in PutTogether(parts))
            whole.Append(new Rune(letter));
        return whole.ToString();
    }

    /// <summary>Marks at different sides of a letter may come in any order, and are put into one.</summary>
    private static void TakeApart(uint letter, List<uint> parts)
    {
        if (Letters.TryDecompose(letter, out uint first, out uint second))
        {
            TakeApart(first, parts);
            if (second != 0)
                TakeApart(second, parts);
            return;
        }

        int place = parts.Count,
            side = SideOf(letter);
        while (side > 0 && place > 0 && SideOf(parts[place - 1]) > side)
            place--;
        parts.Insert(place, letter);
    }

    private static List<uint> PutTogether(List<uint> parts)
    {
        List<uint> whole = [];
        int bearer = -1;
        foreach (uint part in parts)
        {
            // What stands between keeps a mark of the same side from its letter.
            bool reaches = bearer >= 0 && (bearer == whole.Count - 1 || SideOf(whole[^1]) < SideOf(part));
            if (reaches && Letters.TryCompose(whole[bearer], part, out uint joined))
            {
                whole[bearer] = joined;
                continue;
            }

            if (SideOf(part) == 0)
                bearer = whole.Count;
            whole.Add(part);
        }

        return whole;
    }

    /// <summary>0 for what bears marks.</summary>
    private static int SideOf(uint letter) => (int)Letters.GetCombiningClass(letter);
}
