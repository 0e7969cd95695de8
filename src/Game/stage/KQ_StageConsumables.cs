namespace Orvane.Game;

/// <summary>What can be bought with the start of a stage. Each is a buff that lasts for that one run.</summary>
public static class KQ_StageConsumables
{
    /// <summary>The gold that each one costs.</summary>
    public const int m_iPrice = 500;

    public const int m_iEvasionBuff = 11;
    public const int m_iAttackBuff = 12;
    public const int m_iDefenceBuff = 13;

    /// <summary>Such a buff ends with the run, whatever its row says of its time.</summary>
    public static bool Includes(int iBuffID) => iBuffID is >= m_iEvasionBuff and <= m_iDefenceBuff;
}
