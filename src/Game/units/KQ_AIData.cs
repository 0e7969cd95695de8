namespace Orvane.Game;

/// <summary>
/// Table row that tells how a monster uses a skill. The rows of a monster are divided into AI sets. Only one set is
/// active at a time.
/// </summary>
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

    /// <summary>Cooldown in seconds.</summary>
    public float a_fReuseTime => m_fReuseTime;

    /// <summary>Metres further than the minimum range that a retreating monster goes.</summary>
    public float a_fReviseMIN => m_fReviseMIN;

    /// <summary>Metres closer than the maximum range that an approaching monster goes.</summary>
    public float a_fReviseMAX => m_fReviseMAX;

    public float a_fRangeMIN => m_fRangeMIN;
    public float a_fRangeMAX => m_fRangeMAX;

    /// <summary>Seconds for which the monster waits after the skill, in addition to its usual delay.</summary>
    public float a_fDelay => m_fDelay;

    public int a_iParamCount => m_iParamCount;
    public int a_iUnitID => m_iUnitID;

    /// <summary>ID of the row that follows in a series of skills, or 0.</summary>
    public int a_iNextID => m_iNextID;

    public int a_iSetID => m_iSetID;
    public int a_iSkill => m_iSkill;

    /// <summary>Weight of the skill when the monster draws one of the skills that are ready.</summary>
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
