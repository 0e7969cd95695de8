namespace Orvane.Game;

/// <summary>
/// Table row of a trigger in a level script. The trigger counts events of one kind at one or more traps, such as deaths
/// in two spawn groups. It is complete when each trap has reached its count. Then the actions of the trigger run.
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

    /// <summary>Actions that run when the trigger is complete.</summary>
    public KQ_ActionData[]? a_vActions
    {
        get => m_vActions;
        set => m_vActions = value;
    }

    /// <summary>Index of each trap in <see cref="a_vTrap"/>, by its ID.</summary>
    public Dictionary<int, int> a_dicTRAP => m_dicTRAP;

    public KQ_TriggerType a_eType => m_eType;
    public KQ_TrapType a_eTrapType => m_eTrapType;
    public int[]? a_vParam => m_vParam;

    /// <summary>Number of events that each trap needs, in the order of <see cref="a_vTrap"/>.</summary>
    public int[]? a_vCount => m_vCount;

    /// <summary>IDs of the traps. <see cref="a_eTrapType"/> says whether they are spawn groups or actions.</summary>
    public int[]? a_vTrap => m_vTrap;

    public int a_iParamCount => m_iParamCount;
    public int a_iTrapCount => m_iTrapCount;
    public int a_iStep => m_iStep;

    /// <summary>True if each unit counts its own events. Otherwise the stage counts those of all units.</summary>
    public bool a_bIsLocalTrigger => m_bIsLocalTrigger;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vParam = NullIfEmpty(ReadInts(vData, "iParam", m_iParamCount));
        m_vCount = NullIfEmpty(ReadInts(vData, "iCount", m_iTrapCount));
        m_vTrap = NullIfEmpty(ReadInts(vData, "iTrap", m_iTrapCount));
        for (var i = 0; i < m_vTrap?.Length; i++)
            m_dicTRAP.TryAdd(m_vTrap[i], i);
    }
}
