namespace Orvane.Game;

/// <summary>The effect half of a level script: what happens when a trigger completes.</summary>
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
    public float a_fResetDelay => m_fResetDelay;
    public float a_fLoopDelay => m_fLoopDelay;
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
