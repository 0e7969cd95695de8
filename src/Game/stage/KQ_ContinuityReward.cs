namespace Orvane.Game;

/// <summary>What an automatic repeat run has earned so far.</summary>
public sealed class KQ_ContinuityReward
{
    public readonly int[] m_iGradeCount = new int[8];

    /// <summary>All that was found, also what was sold at once.</summary>
    public readonly List<KQ_ItemBase> m_vItems = [];

    public long m_lExp;
    public long m_lBonusExp;
    public long m_lGold;
    public long m_lBonusGold;
    public long m_lItemSellGold;
    public int m_iMinGrade;
    public int m_iMaxGrade;

    /// <summary>Counts a run that the service has paid.</summary>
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
