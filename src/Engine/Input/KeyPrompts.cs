using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>How a key is shown to the player, depending on the device that they use.</summary>
/// <param name="OnKeyboard">Returns what is printed on the key of a keyboard.</param>
/// <param name="OnPad">The gamepad button that does the same, or empty if there is none.</param>
/// <param name="OnScreen">The button on the screen that does the same, or empty if there is none.</param>
internal readonly record struct KeyPrompt(
    Func<KeyboardLayout, string> OnKeyboard,
    string OnPad = "",
    string OnScreen = ""
);

/// <summary>
/// Shows the player which key to press. Texts contain tags such as "[Attack]" or "[M]", and each player sees the key or
/// button of the device that they use. A tag is the name of an action in a fight, or the letter or word on an American
/// key.
/// </summary>
public static class KeyPrompts
{
    /// <summary>
    /// Some prompts are pictures. In a text, such a picture is a single character, beginning with this one for the
    /// first picture. These characters have no meaning in Unicode, so that no player can type them.
    /// </summary>
    private const char FirstPicture = '\uFDD3';

    /// <summary>
    /// Height of a picture compared with the size of the letters. If it were larger, the picture would touch the next
    /// line.
    /// </summary>
    private const float PictureHeight = 1.3f;

    private const int MaxTagLength = 14;

    /// <summary>
    /// Names of the drawings, and their widths compared with their heights. The buttons of the gamepad come first, in
    /// the order of the <see cref="Key"/>s from <see cref="Key.PadSouth"/> on. The buttons of the touch screen and the
    /// mouse are at the end.
    /// </summary>
    private static readonly (string Drawing, float Width)[] Pictures =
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
        ("mouse_left", 1),
    ];

    // PERF: created once, because keycaps read their prompt in each frame.
    private static readonly string LeftMouseButton = PictureOf("mouse_left");

    /// <summary>All prompts by the name in their tag.</summary>
    internal static FrozenDictionary<string, KeyPrompt> All { get; } = CreateAll();

    /// <summary>Returns the key with this name as the player sees it now.</summary>
    public static string Of(string name) => Show(All[name]);

    /// <summary>
    /// Reads a tag at the beginning of the text. Returns its length, or 0 if the text does not begin with a tag.
    /// </summary>
    /// <param name="shown">What the player sees instead of the tag.</param>
    public static int Read(ReadOnlySpan<char> text, out string shown)
    {
        shown = "";
        int length = FindTag(text, out var prompt, out bool isRemark);
        if (length == 0)
            return 0;

        // A remark only adds the key to a sentence, so nothing is left of it if there is no key.
        string key = Show(prompt);
        shown = isRemark && key != "" ? $" ({key})" : key;
        return length;
    }

    /// <summary>Returns true if the text begins with the tag of a key.</summary>
    public static bool IsTag(ReadOnlySpan<char> text) => FindTag(text, out _, out _) > 0;

    /// <summary>
    /// Returns the drawing that must be shown instead of this character, or null for an ordinary character.
    /// </summary>
    public static string? DrawingOf(char letter) => IsDrawn(letter) ? Pictures[letter - FirstPicture].Drawing : null;

    /// <summary>Returns the size of the picture that this character stands for, in a text of font size 1.</summary>
    public static Vector2 SizeOf(char letter) => new Vector2(Pictures[letter - FirstPicture].Width, 1) * PictureHeight;

    /// <summary>Returns true if the character stands for a picture.</summary>
    public static bool IsDrawn(char letter) => letter >= FirstPicture && letter < FirstPicture + Pictures.Length;

    /// <summary>
    /// Finds the prompt of the tag at the beginning of the text. Returns the length of the tag, or 0.
    /// </summary>
    /// <param name="isRemark">
    /// True for a tag such as "[(M)]". It adds the key in brackets to what has been said before.
    /// </param>
    private static int FindTag(ReadOnlySpan<char> text, out KeyPrompt prompt, out bool isRemark)
    {
        prompt = default;
        isRemark = false;
        if (!text.StartsWith('['))
            return 0;
        int end = text[..Math.Min(text.Length, MaxTagLength)].IndexOf(']');
        if (end < 0)
            return 0;

        var name = text[1..end];
        isRemark = name is ['(', .., ')'];
        if (isRemark)
            name = name[1..^1];

        // PERF: this lookup needs no string for the name.
        bool isKnown = All.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name, out prompt);
        return isKnown ? end + 1 : 0;
    }

    private static string Show(in KeyPrompt prompt)
    {
        if (Input.IsUsingGamepad)
            return prompt.OnPad;
        if (Input.IsUsingTouch)
            return prompt.OnScreen;
        return prompt.OnKeyboard(Device.Current.KeyboardLayout);
    }

    /// <summary>Creates the prompts of all names that can be in a tag.</summary>
    private static FrozenDictionary<string, KeyPrompt> CreateAll()
    {
        var all = new Dictionary<string, KeyPrompt>
        {
            ["Move"] = new(static layout => layout.Steering, PictureOf(Key.PadLeft), OnScreen: PictureOf(Key.PadLeft)),
            ["Auto"] = CreateForPosition(Key.T, Key.PadLeftThumb),
            ["Pause"] = CreateForWord("Esc", Key.PadStart),
            ["Esc"] = CreateForWord("Esc", Key.PadEast),
            ["Enter"] = CreateForWord("Enter", Key.PadSouth),
            ["Space"] = CreateForWord("Space", Key.PadSouth),

            // Clicks the default button of a popup during a fight, where the gamepad's A button is an action.
            ["Answer"] = CreateForWord("Enter", Key.PadSelect),

            // The stick and the cross have no key on a keyboard.
            ["Stick"] = CreateForWord("", Key.PadLeft),
            ["Cross"] = CreateForWord("", Key.PadRight),

            ["MouseLeft"] = new(static _ => LeftMouseButton),
        };

        AddActions(all);
        AddDigits(all);
        AddLetters(all);

        // N is the key of buttons that have no default button beside them, which the gamepad clicks with Select.
        all["N"] = all["N"] with { OnPad = PictureOf(Key.PadSelect) };
        return all.ToFrozenDictionary();
    }

    /// <summary>Adds the actions of a fight that have a key and a gamepad button.</summary>
    private static void AddActions(Dictionary<string, KeyPrompt> all)
    {
        foreach (var (name, keys) in Input.Buttons)
        {
            if (name != "Back" && keys.Length > 1)
                all[name] = CreateForPosition(keys[0], keys[1]) with { OnScreen = GetScreenButton(name) };
        }
    }

    /// <summary>Adds the digits that a gamepad button also presses in menus.</summary>
    private static void AddDigits(Dictionary<string, KeyPrompt> all)
    {
        for (var button = Key.PadSouth; button <= Key.PadSelect; button++)
        {
            var key = UiKeyboard.KeyboardKeyOf(button);
            if (key is >= Key.Digit1 and <= Key.Digit5)
                all[$"{key}"] = CreateForPosition(key, button);
        }
    }

    private static void AddLetters(Dictionary<string, KeyPrompt> all)
    {
        for (var key = Key.A; key <= Key.Z; key++)
        {
            var letter = key;
            all[$"{letter}"] = new(layout => layout.GetLabel(layout.FindKeyWithLetter(letter)));
        }
    }

    /// <summary>Creates the prompt of a key that is always at the same position, whatever is printed on it.</summary>
    private static KeyPrompt CreateForPosition(Key key, Key padButton) =>
        key switch
        {
            Key.Space => CreateForWord("Space", padButton),
            >= Key.Digit0 and <= Key.Digit9 => CreateForWord($"{key - Key.Digit0}", padButton),
            _ => new KeyPrompt(layout => layout.GetLabel(key), PictureOf(padButton)),
        };

    /// <summary>Creates the prompt of a key that is called the same on all keyboards.</summary>
    private static KeyPrompt CreateForWord(string word, Key padButton) => new(_ => word, PictureOf(padButton));

    /// <summary>Returns how the button of an action is shown to players with a touch screen.</summary>
    private static string GetScreenButton(string action) =>
        action switch
        {
            "Attack" => PictureOf("icon_sword"),
            "Dodge" => PictureOf("btn_dodge"),
            "Potion" => PictureOf("potion_hp"),

            // "Skill1" to "Skill4" are shown by their numbers.
            _ => action.StartsWith("Skill") ? action[^1..] : "",
        };

    /// <summary>Returns the character that stands for a drawing.</summary>
    private static string PictureOf(string drawing)
    {
        int index = Array.FindIndex(Pictures, picture => picture.Drawing == drawing);
        return $"{(char)(FirstPicture + index)}";
    }

    /// <summary>Returns the character that stands for the picture of a gamepad button.</summary>
    private static string PictureOf(Key padButton) => $"{(char)(FirstPicture + (padButton - Key.PadSouth))}";
}
