namespace Orvane.Game;

/// <summary>How one monster uses one skill in one of its AI sets.</summary>
[ChartRow(KQ_ChartType.AI)]
public partial class KQ_AIData : KQ_ChartData
{
    private KQ_UnitSkillData? m_vSkill;
    private float m_fReuseTime;
    private float m_fReviseMIN;
    private float m_fReviseMAX;
    private float m_fRangeMIN;
    private float m_fRangeMAX;
    private float m_fDelay;
    private int m_iParamCount;
    private int m_iUnitID;
    private int m_iNextID;
    private int m_iSetID;
    private int m_iSkill;
    private int m_iRate;
    private bool m_bNeedLastHIT;
    private bool m_bReTarget;
    private int[]? m_vParam;

    public KQ_UnitSkillData? a_vSkill
    {
        get => m_vSkill;
        set => m_vSkill = value;
    }
    public float a_fReuseTime => m_fReuseTime;
    public float a_fReviseMIN => m_fReviseMIN;
    public float a_fReviseMAX => m_fReviseMAX;
    public float a_fRangeMIN => m_fRangeMIN;
    public float a_fRangeMAX => m_fRangeMAX;
    public float a_fDelay => m_fDelay;
    public int a_iParamCount => m_iParamCount;
    public int a_iUnitID => m_iUnitID;
    public int a_iNextID => m_iNextID;
    public int a_iSetID => m_iSetID;
    public int a_iSkill => m_iSkill;
    public int a_iRate => m_iRate;
    public bool a_bNeedLastHIT => m_bNeedLastHIT;
    public bool a_bReTarget => m_bReTarget;
    public int[]? a_vParam => m_vParam;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vParam = NullIfEmpty(ReadInts(vData, "iParam", m_iParamCount));
    }
}
