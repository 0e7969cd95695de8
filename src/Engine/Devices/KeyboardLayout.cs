using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// Knows which letters are printed on the player's keyboard. A <see cref="Key"/> is the position of a key, and is named
/// after the letter that an American keyboard has there. Fights use positions, because players find these keys without
/// looking. Buttons in menus use the first letter of a word, so players must press the key on which this letter is
/// printed.
/// </summary>
public sealed class KeyboardLayout
{
    /// <summary>
    /// What is printed on an American keyboard, in the order of the keys from <see cref="Key.A"/> on.
    /// </summary>
    public const string American = "ABCDEFGHIJKLMNOPQRSTUVWXYZ;',./[]\\";

    private const char NoLetter = '\0';

    private static readonly FrozenSet<Key> KeysOfFights = Input
        .Buttons.Values.SelectMany(static keys => keys)
        .Concat([Key.W, Key.A, Key.S, Key.D, Key.T])
        .ToFrozenSet();

    private readonly string letters;
    private readonly string[] labels;

    /// <param name="letters">
    /// The letters on the keys, in the order of <see cref="American"/>, and \0 for keys without a letter. All letters
    /// from A to Z must be among them.
    /// </param>
    public KeyboardLayout(string letters)
    {
        this.letters = letters;
        labels = new string[letters.Length];
        for (int i = 0; i < labels.Length; i++)
            labels[i] = (letters[i] == NoLetter ? American[i] : letters[i]).ToString();
        Steering = $"{GetLabel(Key.W)} {GetLabel(Key.A)} {GetLabel(Key.S)} {GetLabel(Key.D)}";
    }

    /// <summary>Letters on the four keys that move the hero, such as "W A S D".</summary>
    public string Steering { get; }

    /// <summary>
    /// Returns true if the letters contain the whole alphabet from A to Z. On a Greek or Russian keyboard they don't.
    /// Players there have a second layout with these letters.
    /// </summary>
    public static bool HasAlphabet(ReadOnlySpan<char> letters)
    {
        for (char letter = 'A'; letter <= 'Z'; letter++)
        {
            if (!letters.Contains(letter))
                return false;
        }

        return true;
    }

    /// <summary>Returns the position of the key that presses a button with this letter.</summary>
    /// <remarks>
    /// This is the key on which the letter is printed. If fights use that position, a fight key's American letter is
    /// searched instead. No other button can have that letter, so two buttons never get the same key.
    /// </remarks>
    public Key FindKeyWithLetter(Key letter)
    {
        bool isLetter = letter is >= Key.A and <= Key.Z;
        if (!isLetter || KeysOfFights.Contains(letter))
            return letter;

        var position = FindPrinted(letter);
        while (KeysOfFights.Contains(position))
            position = FindPrinted(position);
        return position;
    }

    /// <summary>Returns what is printed on the key at this position.</summary>
    public string GetLabel(Key position) => labels[position - Key.A];

    /// <summary>
    /// Returns the letter that is printed on the key at this position, for shortcuts such as Control and C. Returns
    /// None if an American keyboard has no such letter. Keys that never have letters are returned as they are.
    /// </summary>
    public Key WrittenOn(Key place)
    {
        bool canHaveLetter = place is >= Key.A and <= Key.Backslash;
        return canHaveLetter ? Key.A + American.IndexOf(letters[place - Key.A]) : place;
    }

    /// <summary>Returns the position of the key on which the player finds this letter.</summary>
    private Key FindPrinted(Key letter) => Key.A + letters.IndexOf(American[letter - Key.A]);
}
