using System.Globalization;
using System.Text;

namespace Orvane.Service;

/// <summary>Rules for the names of players and guilds.</summary>
internal static class Names
{
    // Invisible characters of several scripts that Unicode does not list as spaces. Some of them even count as letters.
    private const string InvisibleLetters = "\u034F\u115F\u1160\u17B4\u17B5\u180B\u180C\u180D\u180F\u2800\u3164\uFFA0";

    /// <summary>
    /// True if a name has invisible characters other than normal spaces. They are not allowed, because two names could
    /// then look the same, or a name could look empty.
    /// </summary>
    public static bool HasInvisibleLetters(string name) => name.EnumerateRunes().Any(IsInvisible);

    /// <summary>
    /// Returns true for letters that players cannot see. With these, two names could look the same. Normal spaces are
    /// allowed.
    /// </summary>
    private static bool IsInvisible(Rune letter)
    {
        if (letter.Value == ' ')
            return false;

        // Variation selectors and tags change how the letter before them is drawn.
        if (letter.Value is (>= 0xFE00 and <= 0xFE0F) or (>= 0xE0000 and <= 0xE0FFF))
            return true;
        if (letter.IsBmp && InvisibleLetters.Contains((char)letter.Value))
            return true;
        return Rune.GetUnicodeCategory(letter)
            is UnicodeCategory.Control
                or UnicodeCategory.Format
                or UnicodeCategory.SpaceSeparator
                or UnicodeCategory.LineSeparator
                or UnicodeCategory.ParagraphSeparator;
    }
}
