namespace Orvane.Game;

/// <summary>Table row of an action in a level script. It runs when its trigger is complete.</summary>
[ChartRow(KQ_ChartType.Action)]
public partial class KQ_ActionData : KQ_ChartData
{
    private KQ_ActionType m_eType;
    private int[]? m_vParam;
    private float m_fResetDelay;
    private float m_fLoopDelay;
    private bool m_bIsLocalAction;
    private bool m_bAutoReset;
    private bool m_bAutoLoop;
    private int m_iParamCount;
    private int m_iTriggerID;

    public KQ_ActionType a_eType => m_eType;
    public int[]? a_vParam => m_vParam;

    /// <summary>
    /// Seconds until an action with <see cref="a_bAutoReset"/> ends, so that its trigger can start it again.
    /// </summary>
    public float a_fResetDelay => m_fResetDelay;

    /// <summary>Seconds between two runs of an action with <see cref="a_bAutoLoop"/>.</summary>
    public float a_fLoopDelay => m_fLoopDelay;

    /// <summary>True if the unit that has completed the trigger runs the action, and not the stage.</summary>
    public bool a_bIsLocalAction => m_bIsLocalAction;

    public bool a_bAutoReset => m_bAutoReset;
    public bool a_bAutoLoop => m_bAutoLoop;
    public int a_iParamCount => m_iParamCount;
    public int a_iTriggerID => m_iTriggerID;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vParam = NullIfEmpty(ReadInts(vData, "iParam", m_iParamCount));
    }
}
