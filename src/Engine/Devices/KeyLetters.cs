namespace Orvane.Engine;

/// <summary>
/// What the player's keyboard has on the keys that may bear a letter. A <see cref="Key"/> is a place, named after what an American keyboard
/// has there. Hands find the keys of a fight by their place; a menu's letter stands for a word, and is pressed where it is written.
/// </summary>
public sealed class KeyLetters
{
    /// <summary>An American keyboard, in the order of the keys from <see cref="Key.A"/>.</summary>
    public const string American = "ABCDEFGHIJKLMNOPQRSTUVWXYZ;',./[]";

    private const string OfFights = "WASDJQET";

    private readonly string letters;

    /// <param name="letters">In the order of <see cref="American"/>, which stands in for a keyboard without the whole alphabet.</param>
    public KeyLetters(string letters) =>
        this.letters = letters.Length == American.Length && American[..26].All(letters.Contains) ? letters : American;

    /// <summary>The place of the key that a button or a text calls by its American letter.</summary>
    public Key PlaceOf(Key key)
    {
        if (key is < Key.A or > Key.Z || IsOfFights(key))
            return key;
        var bearer = Key.A + letters.IndexOf(American[key - Key.A]);
        return IsOfFights(bearer) ? key : bearer;
    }

    /// <summary>The letter that the player finds on that key.</summary>
    public char Shown(char american) => letters[PlaceOf(Key.A + American.IndexOf(american)) - Key.A];

    /// <summary>The letter key that is written on a place, as orders like Control and C need it.</summary>
    public Key WrittenOn(Key place) =>
        place is >= Key.A and <= Key.RightBracket ? Key.A + American.IndexOf(letters[place - Key.A]) : place;

    private static bool IsOfFights(Key key) => key <= Key.Z && OfFights.Contains(American[key - Key.A]);
}
