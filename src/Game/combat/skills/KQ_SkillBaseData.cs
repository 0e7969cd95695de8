namespace Orvane.Game;

/// <summary>What the skill rows of players and of monsters have in common.</summary>
public partial class KQ_SkillBaseData : KQ_ChartData
{
    private bool m_bFixDIR;

    [NoColumn]
    private bool m_bImmortal;
    private float m_fDirCosMIN;
    private float m_fDirCosMAX;
    private float m_fDirWeight;
    private int m_iBlendCount;
    private int m_iAnimID;
    private int m_iGrabCount;

    [Column("iStatCount")]
    private int m_iUseStatCount;
    private KQ_StatType[] m_eUseSTATs = [];
    private float[]? m_vBlendRates;
    private int[]? m_vBlends;
    private KQ_RelationType m_eTargetType = KQ_RelationType.none;
    private KQ_SkillType m_eType;
    private OrderedDictionary<int, int>? m_dicGrabBlends;

    public bool a_bFixDIR => m_bFixDIR;
    public bool a_bImmortal => m_bImmortal;
    public float a_fDirCosMIN => m_fDirCosMIN;
    public float a_fDirCosMAX => m_fDirCosMAX;
    public float a_fDirWeight => m_fDirWeight;
    public int a_iBlendCount => m_iBlendCount;
    public int a_iAnimID => m_iAnimID;
    public int a_iGrabCount => m_iGrabCount;
    public int a_iUseStatCount => m_iUseStatCount;
    public KQ_StatType[] a_eUseSTATs => m_eUseSTATs;
    public float[]? a_vBlendRates => m_vBlendRates;
    public int[]? a_vBlends => m_vBlends;
    public KQ_RelationType a_eTargetType => m_eTargetType;
    public KQ_SkillType a_eType => m_eType;
    public OrderedDictionary<int, int>? a_dicGrabBlends => m_dicGrabBlends;
    public KQ_ElementType a_eElementType => KQ_ElementType.None;
    public virtual float a_fOverforceChargingTime => 0;
    public virtual float a_fOverforceChargingRate => 0;
    public virtual float a_fOverforceFinalRate => 0;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_bImmortal = KQ_JSONCtrl.GetINT(vData, "btImmortal", 0) == 1;
        m_vBlendRates = NullIfEmpty(ReadFloats(vData, "fBlendRate", m_iBlendCount));
        m_vBlends = NullIfEmpty(ReadInts(vData, "iBlend", m_iBlendCount));
        m_dicGrabBlends = m_iGrabCount >= 1 ? [] : null;
        // The first blend is the one without a grab.
        for (int i = 1; i < m_iBlendCount; i++)
            m_dicGrabBlends?.TryAdd(m_vBlends![i], i);
        var vStats = ReadRepeated(vData, "btUseStat", m_iUseStatCount, (vRow, strKey) =>
            (int)KQ_JSONCtrl.GetBYTE(vRow, strKey, 0)
        );
        m_eUseSTATs = Array.ConvertAll(Array.FindAll(vStats, iStat => iStat != 0), iStat => (KQ_StatType)(iStat - 1));
    }

    /// <summary>
    /// The place of a stat among the used stats, or -1. Rates, values and levels pair with the stats by this place.
    /// </summary>
    public int IndexOfSTAT(KQ_StatType eType) => Array.IndexOf(m_eUseSTATs, eType);
}
