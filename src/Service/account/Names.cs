using System.Globalization;

namespace Orvane.Service;

/// <summary>What holds for the names of players and guilds alike.</summary>
internal static class Names
{
    // Fillers of several scripts. Some of them count as letters.
    private const string Blanks = "\u034F\u115F\u1160\u17B4\u17B5\u180B\u180C\u180D\u180F\u2800\u3164\uFFA0";

    /// <summary>Letters that draw nothing would let one name pass for another, or for none.</summary>
    public static bool HasUnseen(string name) => name.Any(letter => letter is >= '\uFE00' and <= '\uFE0F' || Blanks.Contains(letter)
        || (letter != ' ' && char.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.Format
            or UnicodeCategory.SpaceSeparator or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator));
}
