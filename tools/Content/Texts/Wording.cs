using System.Text.RegularExpressions;

namespace Orvane.Content;

/// <summary>The one way to say things, as far as a single text shows it.</summary>
internal static partial class Wording
{
    /// <summary>What has a name of its own is written like this wherever it is named.</summary>
    private static readonly string[] Names =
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

    private static readonly (Regex Found, string Advice)[] Habits =
    [
        (
            TimesSign(),
            "An amount stands alone beside its icon, and a factor is written X2; × only parts a name from its count"
        ),
        (Dashes(), "Where there is no value stands -"),
        (LooseUnit(), "A unit of time follows its number at once, as in {0}s"),
        (FormerName(), "That is the bag, and the town (가방, 마을)"),
        (FormerKoreanName(), "용맹의 시련, 신비한 상자, 할콘"),
        (
            OpenParticle(),
            "Nobody knows how a name will end: find words that need no 은(는), 을(를) or 이(가) behind it"
        ),
        (
            BareKey(),
            "Players have other keyboards, or a gamepad: a key is written [Attack], [Enter] or [M], and (M) is [(M)]"
        ),
    ];

    public static string? FaultOf(string text) =>
        Names
            .SelectMany(name =>
                Regex
                    .Matches(text, $@"\b{name}", RegexOptions.IgnoreCase)
                    .Where(match => match.Value != name)
                    .Select(match => $"\"{match.Value}\" is written \"{name}\"")
            )
            .FirstOrDefault()
        ?? Tag()
            .Matches(text)
            .Select(tag => tag.Value)
            .Where(tag => ColourTags.Read(tag, out _) == 0 && !KeyPrompts.IsTag(tag))
            .Select(tag => $"{tag} is neither a colour nor a key")
            .FirstOrDefault()
        ?? Habits.FirstOrDefault(habit => habit.Found.IsMatch(text)).Advice;

    [GeneratedRegex(@"\[\(?\w+\)?\]")]
    private static partial Regex Tag();

    [GeneratedRegex(
        @"[^[]\([A-Z1-9]\)|W ?A ?S ?D|\b(Space|Esc|Escape)\b|(ress|old|ith) (Enter|[A-Z])\b|스페이스|엔터|[A-Z1-9] 키"
    )]
    private static partial Regex BareKey();

    [GeneratedRegex(@"^×|× |×\d")]
    private static partial Regex TimesSign();

    [GeneratedRegex("^[–—]+$")]
    private static partial Regex Dashes();

    [GeneratedRegex(@"\} (s|h|d|m|min)\b")]
    private static partial Regex LooseUnit();

    [GeneratedRegex(@"\b(inventory|lobby)\b|로비", RegexOptions.IgnoreCase)]
    private static partial Regex FormerName();

    [GeneratedRegex("용기의 시련|신비의 상자|속성석|광석|강화석")]
    private static partial Regex FormerKoreanName();

    [GeneratedRegex(@"은\(는\)|을\(를\)|이\(가\)|와\(과\)|과\(와\)|\(으\)로")]
    private static partial Regex OpenParticle();
}
