namespace Orvane.Game;

/// <summary>
/// The condition half of a level script: which traps must be hit how often, and by what kind of event.
/// </summary>
[ChartRow(KQ_ChartType.Trigger)]
public partial class KQ_TriggerData : KQ_ChartData
{
    private KQ_ActionData[]? m_vActions;
    private readonly Dictionary<int, int> m_dicTRAP = [];
    private KQ_TriggerType m_eType;
    private KQ_TrapType m_eTrapType;
    private int[]? m_vParam;
    private int[]? m_vCount;
    private int[]? m_vTrap;
    private int m_iParamCount;
    private int m_iTrapCount;
    private int m_iStep;
    private bool m_bIsLocalTrigger;

    public KQ_ActionData[]? a_vActions
    {
        get => m_vActions;
        set => m_vActions = value;
    }
    public Dictionary<int, int> a_dicTRAP => m_dicTRAP;
    public KQ_TriggerType a_eType => m_eType;
    public KQ_TrapType a_eTrapType => m_eTrapType;
    public int[]? a_vParam => m_vParam;
    public int[]? a_vCount => m_vCount;
    public int[]? a_vTrap => m_vTrap;
    public int a_iParamCount => m_iParamCount;
    public int a_iTrapCount => m_iTrapCount;
    public int a_iStep => m_iStep;
    public bool a_bIsLocalTrigger => m_bIsLocalTrigger;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vParam = NullIfEmpty(ReadInts(vData, "iParam", m_iParamCount));
        m_vCount = NullIfEmpty(ReadInts(vData, "iCount", m_iTrapCount));
        m_vTrap = NullIfEmpty(ReadInts(vData, "iTrap", m_iTrapCount));
        for (int i = 0; i < m_vTrap?.Length; i++)
            m_dicTRAP.TryAdd(m_vTrap[i], i);
    }
}
