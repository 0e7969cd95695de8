using System.Globalization;
using System.Text;

namespace Orvane.Service;

/// <summary>What holds for the names of players and guilds alike.</summary>
internal static class Names
{
    // Fillers of several scripts. Some of them count as letters.
    private const string Blanks = "\u034F\u115F\u1160\u17B4\u17B5\u180B\u180C\u180D\u180F\u2800\u3164\uFFA0";

    /// <summary>Letters that draw nothing would let one name pass for another, or for none.</summary>
    public static bool HasUnseen(string name) =>
        name.EnumerateRunes()
            .Any(letter =>
                letter.Value is >= 0xFE00 and <= 0xFE0F or >= 0xE0000 and <= 0xE0FFF
                || (letter.IsBmp && Blanks.Contains((char)letter.Value))
                || (
                    letter.Value != ' '
                    && Rune.GetUnicodeCategory(letter)
                        is UnicodeCategory.Control
                            or UnicodeCategory.Format
                            or UnicodeCategory.SpaceSeparator
                            or UnicodeCategory.LineSeparator
                            or UnicodeCategory.ParagraphSeparator
                )
            );
}
