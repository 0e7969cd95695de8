using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// What a key looks like on any keyboard, and on the gamepad; empty where that has no such key. Whoever touches the
/// screen is shown the button that does the same, and no key.
/// </summary>
internal readonly record struct KeyPrompt(
    Func<KeyboardLayout, string> OnKeyboard,
    string OnPad = "",
    string OnScreen = ""
);

/// <summary>
/// What a key looks like to this player now: as his keyboard has it or, while he plays by gamepad or finger, as the
/// button there that does the same. Whatever shows a key asks here, and calls it by what it does in a fight ("Attack")
/// or by what a keycap says ("M", "Esc").
/// </summary>
public static class KeyPrompts
{
    /// <summary>
    /// Stands in a text for the first sign that is drawn; the others follow it. No player can write them.
    /// </summary>
    private const char FirstDrawn = '\uFDD3';

    /// <summary>In a text, by the size of its letters: as high as it can be without touching the next line.</summary>
    private const float Height = 1.3f;

    private const int LongestTag = 12;

    /// <summary>
    /// With the widths by the height. First in the order of the gamepad's keys, the stick before the cross, and then
    /// what a finger finds.
    /// </summary>
    private static readonly (string Drawing, float Width)[] Drawn =
    [
        ("pad_a", 1),
        ("pad_b", 1),
        ("pad_x", 1),
        ("pad_y", 1),
        ("pad_lb", 1.25f),
        ("pad_rb", 1.25f),
        ("pad_lt", 1.25f),
        ("pad_rt", 1.25f),
        ("pad_start", 2),
        ("pad_select", 2.25f),
        ("pad_ls", 1),
        ("pad_stick", 1),
        ("pad_cross", 1),
        ("icon_sword", 1),
        ("btn_dodge", 1),
        ("potion_hp", 1),
    ];

    internal static FrozenDictionary<string, KeyPrompt> All { get; } = List();

    public static string Of(string name) => Show(All[name]);

    /// <summary>The length of the key's tag that the text starts with, or 0.</summary>
    public static int Read(ReadOnlySpan<char> text, out string shown)
    {
        shown = "";
        int length = Find(text, out var sign, out bool isRemark);
        if (length == 0 || Show(sign) is not { Length: > 0 } key)
            return length;
        shown =
            !isRemark ? key
            : IsDrawn(key[0]) ? $" {key}"
            : $" ({key})";
        return length;
    }

    /// <summary>Whether the text starts with a key's tag.</summary>
    public static bool IsTag(ReadOnlySpan<char> text) => Find(text, out _, out _) > 0;

    /// <summary>The sign that the letter stands for, which is drawn in its place.</summary>
    public static string? DrawingOf(char letter) => IsDrawn(letter) ? Drawn[letter - FirstDrawn].Drawing : null;

    /// <summary>The room that such a sign takes among letters of size 1.</summary>
    public static Vector2 SizeOf(char letter) => new Vector2(Drawn[letter - FirstDrawn].Width, 1) * Height;

    public static bool IsDrawn(char letter) => letter >= FirstDrawn && letter < FirstDrawn + Drawn.Length;

    /// <summary>"[(M)]" tells the key of what was said before it, and nothing where there is none.</summary>
    private static int Find(ReadOnlySpan<char> text, out KeyPrompt sign, out bool isRemark)
    {
        (sign, isRemark) = (default, false);
        int end = text.StartsWith('[') ? text[..Math.Min(text.Length, LongestTag)].IndexOf(']') : -1;
        if (end < 0)
            return 0;
        var name = text[1..end];
        isRemark = name is ['(', .., ')'];
        return All.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(isRemark ? name[1..^1] : name, out sign)
            ? end + 1
            : 0;
    }

    private static string Show(in KeyPrompt sign) =>
        Input.IsUsingGamepad ? sign.OnPad
        : Input.IsUsingTouch ? sign.OnScreen
        : sign.OnKeyboard(Device.Current.KeyboardLayout);

    private static FrozenDictionary<string, KeyPrompt> List()
    {
        var all = new Dictionary<string, KeyPrompt>
        {
            ["Move"] = new(static keys => keys.Steering, OnPad(Key.PadLeft), OnScreen: OnPad(Key.PadLeft)),
            ["Auto"] = Struck(Key.T, Key.PadLeftThumb),
            ["Pause"] = Word("Esc", Key.PadStart),
            ["Esc"] = Word("Esc", Key.PadEast),
            ["Enter"] = Word("Enter", Key.PadSouth),
            ["Space"] = Word("Space", Key.PadSouth),

            // What presses the amber button over a fight, since a gamepad's A strikes.
            ["Answer"] = Word("Enter", Key.PadSelect),
            ["Stick"] = Word("", Key.PadLeft),
            ["Cross"] = Word("", Key.PadRight),
        };
        foreach (var (name, keys) in Input.Buttons)
        {
            if (keys is [var key, >= Key.PadSouth and var button])
                all[name] = Struck(key, button) with { OnScreen = OnScreen(name) };
        }

        for (var button = Key.PadSouth; button <= Key.PadSelect; button++)
        {
            if (UiKeyboard.KeyboardKeyOf(button) is >= Key.Digit1 and <= Key.Digit5 and var digit)
                all[$"{digit}"] = Struck(digit, button);
        }

        for (var letter = Key.A; letter <= Key.Z; letter++)
        {
            var called = letter;
            all[$"{letter}"] = new(keys => keys.SignOn(keys.FindKeyWithLetter(called)));
        }

        // It is for buttons that have no amber one beside them.
        all["N"] = all["N"] with { OnPad = OnPad(Key.PadSelect) };
        return all.ToFrozenDictionary();
    }

    /// <summary>A key that hands find by its place.</summary>
    private static KeyPrompt Struck(Key key, Key button = Key.None) =>
        key switch
        {
            Key.Space => Word("Space", button),
            >= Key.Digit0 and <= Key.Digit9 => Word($"{key - Key.Digit0}", button),
            _ => new(keys => keys.SignOn(key), OnPad(button)),
        };

    private static KeyPrompt Word(string word, Key button = Key.None) => new(_ => word, OnPad(button));

    // The skills are told apart by their numbers.
    private static string OnScreen(string name) =>
        name switch
        {
            "Attack" => LetterOf("icon_sword"),
            "Dodge" => LetterOf("btn_dodge"),
            "Potion" => LetterOf("potion_hp"),
            _ => name.StartsWith("Skill") ? name[^1..] : "",
        };

    private static string LetterOf(string drawing) =>
        $"{(char)(FirstDrawn + Array.FindIndex(Drawn, one => one.Drawing == drawing))}";

    private static string OnPad(Key button) =>
        button == Key.None ? "" : $"{(char)(FirstDrawn + (button - Key.PadSouth))}";
}
