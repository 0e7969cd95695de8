namespace Orvane.Game;

/// <summary>Which unit a level places where.</summary>
[ChartRow(KQ_ChartType.Spawn)]
public class KQ_SpawnData : KQ_ChartData
{
    public const int m_iNoUseGaugeHP = 255;

    private KQ_SpawnGroupData? m_vSpawnGroup;
    private KQ_PositionType m_ePositionType;
    private KQ_RelationType m_eRelationType = KQ_RelationType.none;
    private KQ_SpawnType m_eType;
    private Vector3 m_vSpawnPOS;
    private Vector3 m_vSpawnROT;
    private int m_iSpawnAnimID = 100;
    private int m_iSpawnBlend;
    private int m_iGroupID;
    private int m_iUnitID;
    private int m_iRate;
    private int m_iAdvRate;
    private int m_iGaugeHP = m_iNoUseGaugeHP;
    private float m_fSpawnDelay;
    private float m_fRadius;
    private KQ_Squad m_eSquad;

    public KQ_SpawnGroupData? a_vSpawnGroup { get => m_vSpawnGroup; set => m_vSpawnGroup = value; }
    public KQ_PositionType a_ePositionType => m_ePositionType;
    public KQ_RelationType a_eRelationType => m_eRelationType;
    public KQ_SpawnType a_eType => m_eType;
    public Vector3 a_vSpawnPOS => m_vSpawnPOS;
    public Vector3 a_vSpawnROT => m_vSpawnROT;
    public int a_iSpawnAnimID => m_iSpawnAnimID;
    public int a_iSpawnBlend => m_iSpawnBlend;
    public int a_iGroupID => m_iGroupID;
    public int a_iUnitID => m_iUnitID;
    public int a_iRate => m_iRate;
    public int a_iAdvRate => m_iAdvRate;
    public int a_iGaugeHP => m_iGaugeHP;
    public float a_fSpawnDelay => m_fSpawnDelay;
    public float a_fRadius => m_fRadius;
    public KQ_Squad a_eSquad => m_eSquad;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_ePositionType = (KQ_PositionType)KQ_JSONCtrl.GetBYTE(vData, "btPosType", (byte)m_ePositionType);
        m_eRelationType = (KQ_RelationType)KQ_JSONCtrl.GetBYTE(vData, "btRelationType", (byte)m_eRelationType);
        m_eType = (KQ_SpawnType)KQ_JSONCtrl.GetBYTE(vData, "btType", (byte)m_eType);
        m_vSpawnPOS = ReadVector(vData, "fPos");
        m_vSpawnROT = ReadVector(vData, "fRot");
        m_iSpawnAnimID = KQ_JSONCtrl.GetINT(vData, "iSpawnAnim", m_iSpawnAnimID);
        m_iSpawnBlend = KQ_JSONCtrl.GetINT(vData, "iSpawnBlend", m_iSpawnBlend);
        m_iGroupID = KQ_JSONCtrl.GetINT(vData, "iGroupID", m_iGroupID);
        m_iUnitID = KQ_JSONCtrl.GetINT(vData, "iUnitID", m_iUnitID);
        m_iRate = KQ_JSONCtrl.GetINT(vData, "iRate", m_iRate);
        m_iAdvRate = KQ_JSONCtrl.GetINT(vData, "iAdvRate", m_iAdvRate);
        m_iGaugeHP = KQ_JSONCtrl.GetINT(vData, "igaugeHP", m_iGaugeHP);
        m_fSpawnDelay = KQ_JSONCtrl.GetFLOAT(vData, "fSpawnDelay", m_fSpawnDelay);
        m_fRadius = KQ_JSONCtrl.GetFLOAT(vData, "fRadius", m_fRadius);
        m_eSquad = (KQ_Squad)KQ_JSONCtrl.GetBYTE(vData, "btSquad", (byte)m_eSquad);
    }

    public virtual Vector3 PickPOS(Vector3 vHostPOS) =>
        KQ_Util.Pick(m_ePositionType == KQ_PositionType.local ? vHostPOS + m_vSpawnPOS : m_vSpawnPOS, m_fRadius);
}
