namespace Orvane.Game;

/// <summary>What an automatic repeat run has earned so far.</summary>
public sealed class KQ_ContinuityReward
{
    public readonly int[] m_iGradeCount = new int[8];

    public long m_lExp;
    public long m_lBonusExp;
    public long m_lGold;
    public long m_lBonusGold;
    public long m_lItemSellGold;
    public int m_iMinGrade;
    public int m_iMaxGrade;
}
