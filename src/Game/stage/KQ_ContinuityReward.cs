namespace Orvane.Game;

/// <summary>Earnings of all runs of an automatically repeated adventure.</summary>
public sealed class KQ_ContinuityReward
{
    /// <summary>Number of items of each grade.</summary>
    public readonly int[] m_iGradeCount = new int[8];

    /// <summary>All items of the runs, including those that were sold automatically.</summary>
    public readonly List<KQ_ItemBase> m_vItems = [];

    public long m_lExp;
    public long m_lBonusExp;
    public long m_lGold;
    public long m_lBonusGold;
    public long m_lItemSellGold;
    public int m_iMinGrade;
    public int m_iMaxGrade;

    /// <summary>Adds the earnings and items of a run to the totals of an automatic repetition.</summary>
    /// <param name="vHero">Hero with the earnings of the run.</param>
    /// <param name="vDrops">Items of the run.</param>
    /// <param name="lSold">Gold for the items that were sold automatically.</param>
    public void Add(KQ_CharacterDB vHero, IEnumerable<KQ_ItemBase> vDrops, long lSold)
    {
        m_lGold += vHero.a_lStageGold;
        m_lBonusGold += vHero.a_lBonusGold;
        m_lExp += vHero.a_lStageEXP;
        m_lBonusExp += vHero.a_lBonusEXP;
        m_lItemSellGold += lSold;
        foreach (var vItem in vDrops)
        {
            m_iGradeCount[(int)vItem.a_eGrade]++;
            m_vItems.Add(vItem);
        }
    }
}
