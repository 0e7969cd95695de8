using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// What the player's keyboard has on the keys that may bear a letter. A <see cref="Key"/> is a place, named after what
/// an American keyboard has there. Hands find the keys of a fight by their place; a menu's letter stands for a word,
/// and is pressed where it is written.
/// </summary>
public sealed class KeyboardLayout
{
    /// <summary>An American keyboard, in the order of the keys from <see cref="Key.A"/>.</summary>
    public const string American = "ABCDEFGHIJKLMNOPQRSTUVWXYZ;',./[]\\";

    private static readonly FrozenSet<Key> OfFights = Input
        .Buttons.Values.SelectMany(static keys => keys)
        .Concat([Key.W, Key.A, Key.S, Key.D, Key.T])
        .ToFrozenSet();

    private readonly string letters;
    private readonly string[] signs;

    /// <param name="letters">In the order of <see cref="American"/>, the whole alphabet among them, and \0 for what is
    /// no letter.</param>
    public KeyboardLayout(string letters)
    {
        this.letters = letters;
        signs = [.. letters.Select(static (letter, i) => $"{(letter == '\0' ? American[i] : letter)}")];
        Steering = $"{SignOn(Key.W)} {SignOn(Key.A)} {SignOn(Key.S)} {SignOn(Key.D)}";
    }

    /// <summary>What stands on the four keys that steer.</summary>
    public string Steering { get; }

    /// <summary>
    /// Greek or Russian letters stand beside those of another layout, which the player has for all else.
    /// </summary>
    public static bool HasAlphabet(ReadOnlySpan<char> letters)
    {
        foreach (char letter in American.AsSpan(0, 26))
        {
            if (!letters.Contains(letter))
                return false;
        }

        return true;
    }

    /// <summary>
    /// The place of the key that a button calls by its letter. Where a fight has that key, the button takes the one
    /// that bears the American letter of the fight's key. No other button has that, so no two letters ever share a key.
    /// </summary>
    public Key FindKeyWithLetter(Key letter)
    {
        if (letter is < Key.A or > Key.Z || OfFights.Contains(letter))
            return letter;
        var place = BearerOf(letter);
        while (OfFights.Contains(place))
            place = BearerOf(place);
        return place;
    }

    /// <summary>What the player reads on the key in that place.</summary>
    public string SignOn(Key place) => signs[place - Key.A];

    /// <summary>The letter key that is written on a place, as orders like Control and C need it.</summary>
    public Key WrittenOn(Key place) =>
        place is >= Key.A and <= Key.Backslash ? Key.A + American.IndexOf(letters[place - Key.A]) : place;

    private Key BearerOf(Key letter) => Key.A + letters.IndexOf(American[letter - Key.A]);
}
