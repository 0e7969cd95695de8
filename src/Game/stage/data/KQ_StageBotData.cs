namespace Orvane.Game;

/// <summary>Where an AI-played character starts in a stage, and on which side.</summary>
[ChartRow(KQ_ChartType.BotData)]
public class KQ_StageBotData : KQ_ChartData
{
    private int m_iStageID;
    private float m_fRange;
    private Vector3 m_vPosition;
    private Vector3 m_vRotation;
    private KQ_RelationType m_eReleation = KQ_RelationType.none;

    public int a_iStageID => m_iStageID;
    public float a_fRange => m_fRange;
    public Vector3 a_vPosition => m_vPosition;
    public Vector3 a_vRotation => m_vRotation;
    public KQ_RelationType a_eRelation => m_eReleation;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iStageID = KQ_JSONCtrl.GetINT(vData, "iStageID", m_iStageID);
        m_fRange = KQ_JSONCtrl.GetFLOAT(vData, "fRange", m_fRange);
        m_vPosition = ReadVector(vData, "fStart");
        m_vRotation = ReadVector(vData, "fRot");
        m_eReleation = (KQ_RelationType)KQ_JSONCtrl.GetBYTE(vData, "btRelation", 0);
    }
}
