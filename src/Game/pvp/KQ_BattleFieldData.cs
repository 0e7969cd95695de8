namespace Orvane.Game;

/// <summary>The rules of one battlefield stage.</summary>
[ChartRow(KQ_ChartType.BattleFieldData)]
public class KQ_BattleFieldData : KQ_ChartData
{
    private int m_iStageID;
    private float m_fMaxBuff;
    private byte m_btMaxKill;
    private byte m_btExpulsion;
    private float m_fNoActionTime;
    private byte m_btDeath;
    private float m_fLimitTime;
    private float m_fRate;

    public int a_iStageID => m_iStageID;
    public float a_fMaxBuff => m_fMaxBuff;
    public byte a_btMaxKill => m_btMaxKill;
    public byte a_btExpulsion => m_btExpulsion;
    public float a_fNoActionTime => m_fNoActionTime;
    public byte a_btDeath => m_btDeath;
    public float a_fLimitTime => m_fLimitTime;
    public float a_fRate => m_fRate;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iStageID = KQ_JSONCtrl.GetINT(vData, "iStageID", m_iStageID);
        m_fMaxBuff = KQ_JSONCtrl.GetFLOAT(vData, "fMaxBuff", m_fMaxBuff);
        m_btMaxKill = KQ_JSONCtrl.GetBYTE(vData, "btMaxKill", m_btMaxKill);
        m_btExpulsion = KQ_JSONCtrl.GetBYTE(vData, "btExpulsion", m_btExpulsion);
        m_fNoActionTime = KQ_JSONCtrl.GetFLOAT(vData, "fNoActionTime", m_fNoActionTime);
        m_btDeath = KQ_JSONCtrl.GetBYTE(vData, "btDeath", m_btDeath);
        m_fLimitTime = KQ_JSONCtrl.GetFLOAT(vData, "fLimitTime", m_fLimitTime);
        m_fRate = KQ_JSONCtrl.GetFLOAT(vData, "fRate", m_fRate);
    }
}
