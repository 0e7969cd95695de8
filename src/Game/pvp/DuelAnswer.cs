namespace Orvane.Game;

/// <summary>Replies to a challenge to a duel.</summary>
public static class DuelAnswer
{
    public const byte Accepted = 0;
    public const byte Refused = 1;

    /// <summary>The challenger has withdrawn the challenge or has left.</summary>
    public const byte Withdrawn = 2;
}
