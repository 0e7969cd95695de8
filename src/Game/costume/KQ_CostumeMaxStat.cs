namespace Orvane.Game;

/// <summary>What the costumes of a hero give to a stat, and the most that they could give.</summary>
public class KQ_CostumeMaxStat(int iMaximumSTAT = 0)
{
    public int m_iTotalSTAT;
    public readonly int m_iMaximumSTAT = iMaximumSTAT;

    public int a_iTotalSTAT
    {
        get => m_iTotalSTAT;
        set => m_iTotalSTAT = value;
    }
    public int a_iMaximumSTAT => m_iMaximumSTAT;
}
