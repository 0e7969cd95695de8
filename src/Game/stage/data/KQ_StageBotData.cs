namespace Orvane.Game;

/// <summary>
/// Place and team of a bot in a stage. In stages with teams, each row is the place where one team starts.
/// </summary>
[ChartRow(KQ_ChartType.BotData)]
public partial class KQ_StageBotData : KQ_ChartData
{
    private int m_iStageID;
    private float m_fRange;

    [Column("fStart")]
    private Vector3 m_vPosition;

    [Column("fRot")]
    private Vector3 m_vRotation;

    [Column("btRelation", DefaultValue = 0)]
    private KQ_RelationType m_eReleation = KQ_RelationType.none;

    public int a_iStageID => m_iStageID;
    public float a_fRange => m_fRange;
    public Vector3 a_vPosition => m_vPosition;
    public Vector3 a_vRotation => m_vRotation;
    public KQ_RelationType a_eRelation => m_eReleation;
}
