namespace Orvane.Game;

/// <summary>What one level of a player skill costs and requires.</summary>
[ChartRow(KQ_ChartType.CharSkillLevel)]
public class KQ_CharSkillLevelData : KQ_ChartData
{
    private int m_iSkillID;
    private int m_iLevel;
    private int m_iGoldCost;
    private int m_iOdinCost;
    private int m_iNeedCharLevel;

    public int a_iSkillID => m_iSkillID;
    public int a_iLevel => m_iLevel;
    public int a_iGoldCost => m_iGoldCost;
    public int a_iOdinCost => m_iOdinCost;
    public int a_iNeedCharLevel => m_iNeedCharLevel;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iSkillID = KQ_JSONCtrl.GetINT(vData, "iSkillID", m_iSkillID);
        m_iLevel = KQ_JSONCtrl.GetINT(vData, "iLevel", m_iLevel);
        m_iGoldCost = KQ_JSONCtrl.GetINT(vData, "iGoldCost", m_iGoldCost);
        m_iOdinCost = KQ_JSONCtrl.GetINT(vData, "iOdinCost", m_iOdinCost);
        m_iNeedCharLevel = KQ_JSONCtrl.GetINT(vData, "iNeedLevel", m_iNeedCharLevel);
    }
}
