namespace Orvane.Game;

/// <summary>Buffs that the player can buy when they start a stage. They last for that run.</summary>
public static class KQ_StageConsumables
{
    /// <summary>Price of each buff in gold.</summary>
    public const int m_iPrice = 500;

    public const int m_iHealthBuff = 11;
    public const int m_iAttackBuff = 12;
    public const int m_iDefenceBuff = 13;

    /// <summary>
    /// True if a buff is one of these. It then ends with the run, whatever duration its table row has.
    /// </summary>
    public static bool Includes(int iBuffID) => iBuffID is >= m_iHealthBuff and <= m_iDefenceBuff;
}
