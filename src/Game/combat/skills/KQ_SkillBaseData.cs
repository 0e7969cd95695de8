namespace Orvane.Game;

/// <summary>Columns that the skill tables of heroes and monsters have in common.</summary>
[EnumColumn("btUseStat", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_SkillBaseData : KQ_ChartData
{
    /// <summary>Result of <see cref="IndexOfSTAT"/> for a stat that the skill doesn't use.</summary>
    public const int StatNotUsed = -1;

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

    /// <summary>Factors of the damage for the animations in <see cref="a_vBlends"/>, in the same order.</summary>
    public float[]? a_vBlendRates => m_vBlendRates;

    /// <summary>
    /// Variants of the skill's animation, as numbers that the animator knows. Each use plays one of them.
    /// </summary>
    public int[]? a_vBlends => m_vBlends;
    public KQ_RelationType a_eTargetType => m_eTargetType;
    public KQ_SkillType a_eType => m_eType;

    /// <summary>
    /// Animations that grab the target, with their index in <see cref="a_vBlends"/>. Null if the skill never grabs.
    /// </summary>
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
        m_dicGrabBlends = CreateGrabBlends();
        m_eUseSTATs = ReadUsedStats(vData);
    }

    /// <summary>
    /// Returns the index of a stat in <see cref="a_eUseSTATs"/>, or <see cref="StatNotUsed"/>. The values, rates and
    /// levels of the stats have the same index in their arrays.
    /// </summary>
    public int IndexOfSTAT(KQ_StatType eType) => Array.IndexOf(m_eUseSTATs, eType);

    /// <summary>
    /// Lists the animations that grab a target. Returns null if the skill never grabs. The keys are the numbers of the
    /// animations, and the values their indices in <see cref="m_vBlends"/>.
    /// </summary>
    private OrderedDictionary<int, int>? CreateGrabBlends()
    {
        if (m_iGrabCount < 1)
            return null;

        // The first animation shows the skill when it grabs nobody.
        const int iFirstGrab = 1;
        OrderedDictionary<int, int> dicIndexes = [];
        for (var i = iFirstGrab; i < m_iBlendCount; i++)
            dicIndexes.TryAdd(m_vBlends![i], i);

        return dicIndexes;
    }

    private KQ_StatType[] ReadUsedStats(JsonNode vData)
    {
        var vColumns = ReadRepeated(vData, "btUseStat", m_iUseStatCount, (vRow, strKey) =>
            (int)KQ_JSONCtrl.GetBYTE(vRow, strKey, 0)
        );

        // An empty column contains 0, so the table counts the stats from 1.
        var vFilledColumns = Array.FindAll(vColumns, iColumn => iColumn != 0);
        return Array.ConvertAll(vFilledColumns, iColumn => (KQ_StatType)(iColumn - 1));
    }
}
