namespace Orvane.Game;

/// <summary>Price and required hero level of one level of a hero skill.</summary>
[ChartRow(KQ_ChartType.CharSkillLevel)]
public partial class KQ_CharSkillLevelData : KQ_ChartData
{
    private int m_iSkillID;
    private int m_iLevel;
    private int m_iGoldCost;
    private int m_iOdinCost;

    [Column("iNeedLevel")]
    private int m_iNeedCharLevel;

    public int a_iSkillID => m_iSkillID;
    public int a_iLevel => m_iLevel;
    public int a_iGoldCost => m_iGoldCost;
    public int a_iOdinCost => m_iOdinCost;
    public int a_iNeedCharLevel => m_iNeedCharLevel;
}
