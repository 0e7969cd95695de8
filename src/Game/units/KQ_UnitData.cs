namespace Orvane.Game;

/// <summary>Table row of a monster in a level: its stats, drops and AI sets.</summary>
[ChartRow(KQ_ChartType.Unit)]
public partial class KQ_UnitData : KQ_UnitBaseData
{
    private float m_fSelectWeight;

    [Column("fReturn")]
    private float m_fReturnRange;
    private bool m_bCanAttack;

    [Column(DefaultValue = false)]
    private bool m_bCanPushed = true;
    private long m_lDropGold;
    private long m_lDropEXP;

    [Column("iDropGroup")]
    private int m_iDropGroupID;
    private int m_iDropRate;
    private int m_iDropMAX;
    private int m_iCriticalAP;
    private int m_iCriticalDP;
    private int m_iCriticalAL;
    private int m_iCriticalDL;
    private int m_iElementAP;
    private int m_iElementDP;
    private int m_iPierceAP;
    private int m_iPierceDP;
    private int m_iBloodAP;
    private int m_iBloodDP;
    private int m_iExtraAP;
    private int m_iExtraDP;
    private int m_iRecoverHP;
    private int m_iHP;
    private int m_iAP;
    private int m_iDP;
    private int m_iAL;
    private int m_iDL;
    private readonly OrderedDictionary<int, KQ_AIData[]> m_dicAI = [];
    private KQ_ElementType m_eElementType = KQ_ElementType.None;
    private KQ_ItemGroupData? m_vDropGroup;

    /// <summary>Points that the monster gets when heroes choose their target.</summary>
    public float a_fSelectWeight => m_fSelectWeight;

    /// <summary>
    /// Distance of a target from the monster's base position at which the monster gives up. 0 for never.
    /// </summary>
    public float a_fReturnRange => m_fReturnRange;

    public bool a_bCanAttack => m_bCanAttack;
    public bool a_bCanPushed => m_bCanPushed;
    public long a_lDropGold => m_lDropGold;
    public long a_lDropEXP => m_lDropEXP;
    public int a_iDropGroupID => m_iDropGroupID;
    public int a_iDropRate => m_iDropRate;
    public int a_iDropMAX => m_iDropMAX;
    public int a_iCriticalAP => m_iCriticalAP;
    public int a_iCriticalDP => m_iCriticalDP;
    public int a_iCriticalAL => m_iCriticalAL;
    public int a_iCriticalDL => m_iCriticalDL;
    public int a_iElementAP => m_iElementAP;
    public int a_iElementDP => m_iElementDP;
    public int a_iPierceAP => m_iPierceAP;
    public int a_iPierceDP => m_iPierceDP;
    public int a_iBloodAP => m_iBloodAP;
    public int a_iBloodDP => m_iBloodDP;
    public int a_iExtraAP => m_iExtraAP;
    public int a_iExtraDP => m_iExtraDP;
    public int a_iRecoverHP => m_iRecoverHP;
    public int a_iHP => m_iHP;
    public int a_iAP => m_iAP;
    public int a_iDP => m_iDP;
    public int a_iAL => m_iAL;
    public int a_iDL => m_iDL;

    /// <summary>AI sets by their ID.</summary>
    public OrderedDictionary<int, KQ_AIData[]> a_dicAI => m_dicAI;
    public KQ_ElementType a_eElementType => m_eElementType;
    public KQ_ItemGroupData? a_vDropGroup => m_vDropGroup;

    public virtual void ArrangeData() =>
        m_vDropGroup = KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, m_iDropGroupID);

    /// <summary>Returns the rows of an AI set, or null if the monster doesn't have it.</summary>
    public KQ_AIData[]? GetAIs(int iSetID) => m_dicAI.TryGetValue(iSetID, out var vAIs) ? NullIfEmpty(vAIs) : null;
}
