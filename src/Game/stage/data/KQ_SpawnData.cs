namespace Orvane.Game;

/// <summary>Row of a level's spawn table: places one unit.</summary>
[ChartRow(KQ_ChartType.Spawn)]
public partial class KQ_SpawnData : KQ_ChartData
{
    /// <summary>Value of the gauge for units without a gauge on the in-game display.</summary>
    public const int m_iNoUseGaugeHP = 255;

    private KQ_SpawnGroupData? m_vSpawnGroup;

    [Column("btPosType")]
    private KQ_PositionType m_ePositionType;
    private KQ_RelationType m_eRelationType = KQ_RelationType.none;
    private KQ_SpawnType m_eType;

    [Column("fPos")]
    private Vector3 m_vSpawnPOS;

    [Column("fRot")]
    private Vector3 m_vSpawnROT;

    [Column("iSpawnAnim")]
    private int m_iSpawnAnimID = 100;
    private int m_iSpawnBlend;
    private int m_iGroupID;
    private int m_iUnitID;
    private int m_iRate;
    private int m_iAdvRate;

    [Column("igaugeHP")]
    private int m_iGaugeHP = m_iNoUseGaugeHP;
    private float m_fSpawnDelay;
    private float m_fRadius;
    private KQ_Squad m_eSquad;

    public KQ_SpawnGroupData? a_vSpawnGroup
    {
        get => m_vSpawnGroup;
        set => m_vSpawnGroup = value;
    }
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

    /// <summary>
    /// Chooses a random place within the row's radius. Positions can be relative to the object that has caused the
    /// spawn.
    /// </summary>
    public virtual Vector3 PickPOS(Vector3 vHostPOS) =>
        KQ_Util.Pick(m_ePositionType == KQ_PositionType.local ? vHostPOS + m_vSpawnPOS : m_vSpawnPOS, m_fRadius);
}
