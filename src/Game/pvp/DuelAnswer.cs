namespace Orvane.Game;

/// <summary>What becomes of a challenge to a duel.</summary>
public static class DuelAnswer
{
    public const byte Accepted = 0;
    public const byte Refused = 1;

    /// <summary>The challenger has taken it back, or has left.</summary>
    public const byte Withdrawn = 2;
}
