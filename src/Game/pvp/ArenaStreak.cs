namespace Orvane.Game;

/// <summary>Winning streak in the arena. A defeat ends it, unless the player pays to keep it.</summary>
public static class ArenaStreak
{
    /// <summary>Price in odin for keeping the streak.</summary>
    public const int Price = 100;

    /// <summary>Returns the additional points for a victory.</summary>
    /// <param name="iWinCount">Number of victories in a row, including this one.</param>
    public static int BonusOf(int iWinCount) => Math.Max(0, iWinCount - 1) * 5;
}
