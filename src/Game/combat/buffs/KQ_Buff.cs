namespace Orvane.Game;

/// <summary>A running buff, with its remaining seconds of real time.</summary>
public class KQ_Buff(KQ_BuffData? vData)
{
    // A float would lose the frames of a buff that runs for days.
    private double m_dDuration, m_dCool;
    private readonly KQ_BuffData? m_vData = vData;

    public int a_iBuffID => m_vData?.a_iID ?? 0;
    public float a_fDuration { get => (float)m_dDuration; set => m_dDuration = value; }
    public float a_fCool { get => (float)m_dCool; set => m_dCool = value; }
    public KQ_BuffData? a_vData => m_vData;

    /// <summary>Lets time pass; true once the buff has run out.</summary>
    public bool Elapse(float fSeconds)
    {
        m_dCool -= m_dCool > 0 ? fSeconds : 0;
        m_dDuration -= m_dDuration > 0 ? fSeconds : 0;
        return m_dDuration <= 0;
    }
}
