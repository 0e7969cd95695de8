using System.Text.RegularExpressions;

namespace Orvane.Content;

internal static partial class Wording
{
    /// <summary>Names that need exactly these capital letters in all texts. For example, "odin" is a mistake.</summary>
    private static readonly string[] ProperNames =
    [
        "Odin",
        "Adventure Point",
        "Friendship Point",
        "Sweep Ticket",
        "Sweep Point",
        "Mystery Box",
        "Costume Stone",
        "Plus Club",
        "Daily Dungeon",
        "Tower of Kaya",
        "Trial of Valour",
        "Live Raid",
        "Free Fight",
        "Territory War",
    ];

    private static readonly (Regex Pattern, string Advice)[] ForbiddenPatterns =
    [
        (
            TimesSign(),
            "Use × only between a name and its count. An amount beside an icon "
                + "has no sign, and a factor is written X2"
        ),
        (Dashes(), "Write - if there is no value"),
        (UnitAfterSpace(), "Write a unit of time directly after its number, as in {0}s"),
        (OldName(), "Write bag and town instead (가방, 마을)"),
        (OldKoreanName(), "Write 용맹의 시련, 신비한 상자 or 할콘 instead"),
        (
            DoubleParticle(),
            "The particle depends on the end of the name: "
                + "change the sentence so that it needs no 은(는), 을(를) or 이(가)"
        ),
        (
            KeyWithoutTag(),
            "Not all players have the same keys: write [Attack], [Enter] or [M], and [(M)] for a key in brackets"
        ),
    ];

    public static string? FindMistake(string text) =>
        FindMistakeInName(text)
        ?? FindUnknownTag(text)
        ?? ForbiddenPatterns.FirstOrDefault(rule => rule.Pattern.IsMatch(text)).Advice;

    private static string? FindMistakeInName(string text)
    {
        foreach (string name in ProperNames)
        {
            foreach (Match match in Regex.Matches(text, $@"\b{name}", RegexOptions.IgnoreCase))
            {
                if (match.Value != name)
                    return $"Write \"{name}\" instead of \"{match.Value}\"";
            }
        }

        return null;
    }

    private static string? FindUnknownTag(string text)
    {
        foreach (Match match in Tag().Matches(text))
        {
            string tag = match.Value;
            bool isColour = ColourTags.Read(tag, out _) != 0;
            if (!isColour && !KeyPrompts.IsTag(tag))
                return $"{tag} is neither a colour nor a key";
        }

        return null;
    }

    [GeneratedRegex(@"\[\(?\w+\)?\]")]
    private static partial Regex Tag();

    [GeneratedRegex(
        @"[^[]\([A-Z1-9]\)|W ?A ?S ?D|\b(Space|Esc|Escape)\b|(ress|old|ith) (Enter|[A-Z])\b|스페이스|엔터|[A-Z1-9] 키"
    )]
    private static partial Regex KeyWithoutTag();

    [GeneratedRegex(@"^×|× |×\d")]
    private static partial Regex TimesSign();

    [GeneratedRegex("^[–—]+$")]
    private static partial Regex Dashes();

    [GeneratedRegex(@"\} (s|h|d|m|min)\b")]
    private static partial Regex UnitAfterSpace();

    [GeneratedRegex(@"\b(inventory|lobby)\b|로비", RegexOptions.IgnoreCase)]
    private static partial Regex OldName();

    [GeneratedRegex("용기의 시련|신비의 상자|속성석|광석|강화석")]
    private static partial Regex OldKoreanName();

    [GeneratedRegex(@"은\(는\)|을\(를\)|이\(가\)|와\(과\)|과\(와\)|\(으\)로")]
    private static partial Regex DoubleParticle();
}
