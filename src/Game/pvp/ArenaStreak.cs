namespace Orvane.Game;

/// <summary>Wins in a row in the arena. A defeat ends them, unless the player pays to keep them.</summary>
public static class ArenaStreak
{
    public const int Price = 100;

    /// <summary>The points that a win adds for being that one of a streak.</summary>
    public static int BonusOf(int iWinCount) => Math.Max(0, iWinCount - 1) * 5;
}
