namespace Orvane.Game;

/// <summary>Table row of a hero skill.</summary>
[ChartRow(KQ_ChartType.CharSkill)]
public partial class KQ_CharSkillData : KQ_SkillBaseData
{
    [NoColumn]
    private bool m_isLearning;
    private KQ_CharSkillLevelData[]? m_vSkillLevelData;

    [Column("strExplain")]
    private string? m_strExplainKey;
    private string? m_strIconSprite;
    private string? m_strNameKey;
    private float m_fReuseTime;
    private float m_fReviseMIN;
    private float m_fReviseMAX;
    private float m_fRangeMIN;
    private float m_fRangeMAX;
    private float m_fCoreINC;

    [Column("fOverForceTime")]
    private float m_fOverforceChargingTime;

    [Column("fOverForceChargingRate")]
    private float m_fOverforceChargingRate;

    [Column("fOverForceFinalRate")]
    private float m_fOverforceFinalRate;
    private int m_iCanLearnLevel;
    private int m_iUseGoldLearn;
    private int m_iUseOdinLearn;
    private int m_iParamCount;

    [Column("iClass")]
    private int m_iClassCode;
    private int m_iCoreLevel;
    private int m_iNextID;
    private int m_iLastID;
    private int m_iRate;
    private bool m_bNeedLastHIT;
    private bool m_bReTarget;
    private float[] m_vSTATs = new float[(int)KQ_StatType.BasicCount];
    private float[]? m_fSTATRates;
    private int[]? m_vParam;

    [Column("btGroupType")]
    private KQ_SkillGroup m_eGroup = KQ_SkillGroup.None;

    public bool a_IsLearning
    {
        get => m_isLearning;
        set => m_isLearning = value;
    }

    /// <summary>Prices and requirements of the levels, from level 1 on.</summary>
    public KQ_CharSkillLevelData[]? a_vSkillLevelData
    {
        get => m_vSkillLevelData;
        set => m_vSkillLevelData = value;
    }
    public string? a_strExplainKey => m_strExplainKey;
    public string? a_strIconSprite => m_strIconSprite;
    public string? a_strNameKey => m_strNameKey;
    public float a_fReuseTime => m_fReuseTime;
    public float a_fReviseMIN => m_fReviseMIN;
    public float a_fReviseMAX => m_fReviseMAX;
    public float a_fRangeMIN => m_fRangeMIN;
    public float a_fRangeMAX => m_fRangeMAX;
    public float a_fCoreINC => m_fCoreINC;
    public int a_iCanLearnLevel => m_iCanLearnLevel;
    public int a_iUseGoldLearn => m_iUseGoldLearn;
    public int a_iUseOdinLearn => m_iUseOdinLearn;
    public int a_iParamCount => m_iParamCount;
    public int a_iClassCode => m_iClassCode;
    public int a_iCoreLevel => m_iCoreLevel;
    public int a_iNextID => m_iNextID;

    /// <summary>
    /// ID of the weapon skill that can follow the last attack of an attack chain, if the hero has it. 0 for no skill.
    /// </summary>
    public int a_iLastID => m_iLastID;

    public int a_iRate => m_iRate;
    public bool a_bNeedLastHIT => m_bNeedLastHIT;
    public bool a_bReTarget => m_bReTarget;
    public float[] a_vSTATs => m_vSTATs;

    /// <summary>
    /// Shares of the stats in <see cref="KQ_SkillBaseData.a_eUseSTATs"/> that the skill adds, in the same order.
    /// </summary>
    public float[]? a_fSTATRates => m_fSTATRates;

    public int[]? a_vParam => m_vParam;
    public KQ_SkillGroup a_eGroup => m_eGroup;

    /// <summary>True if the skill belongs to the ancient force. The skill menu doesn't offer such skills.</summary>
    public bool a_bOfAncientForce =>
        m_eGroup is KQ_SkillGroup.Active_Ancient or KQ_SkillGroup.Passive_Ancient_1 or KQ_SkillGroup.Passive_Ancient_2;

    public override float a_fOverforceChargingTime => m_fOverforceChargingTime;
    public override float a_fOverforceChargingRate => m_fOverforceChargingRate;
    public override float a_fOverforceFinalRate => m_fOverforceFinalRate;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_isLearning = KQ_JSONCtrl.GetINT(vData, "IsLearning", 0) == 1;
        m_vSTATs = ReadFloats(vData, "fStat", (int)KQ_StatType.BasicCount);
        m_fSTATRates = NullIfEmpty(ReadFloats(vData, "fStatRate", a_iUseStatCount));
        m_vParam = NullIfEmpty(ReadInts(vData, "iParam", m_iParamCount));
    }

    public int getMaximumSkillLevel() => m_vSkillLevelData?.Length ?? 0;

    public int getCostGold(int iLevel) => FindLevelRow(iLevel)?.a_iGoldCost ?? 0;

    public int getCostOdin(int iLevel) => FindLevelRow(iLevel)?.a_iOdinCost ?? 0;

    public int getNeedCharLevel(int iLevel) => FindLevelRow(iLevel)?.a_iNeedCharLevel ?? 0;

    /// <summary>
    /// Returns the first skill level that requires a higher hero level than the given one, or the highest skill level
    /// if the hero can learn all.
    /// </summary>
    public int CharLevelToSkillLevel(int iCharLevel)
    {
        var iSkillLevel = 0;
        foreach (var vLevel in m_vSkillLevelData ?? [])
        {
            iSkillLevel = vLevel.a_iLevel;
            if (vLevel.a_iNeedCharLevel > iCharLevel)
                break;
        }

        return iSkillLevel;
    }

    private KQ_CharSkillLevelData? FindLevelRow(int iLevel)
    {
        var hasRow = iLevel >= 1 && iLevel <= m_vSkillLevelData?.Length;
        return hasRow ? m_vSkillLevelData![iLevel - 1] : null;
    }
}
