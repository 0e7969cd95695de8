namespace Orvane.Game;

/// <summary>A running buff, with its remaining seconds of real time.</summary>
public class KQ_Buff(KQ_BuffData? vData)
{
    private float m_fDuration;
    private float m_fCool;
    private readonly KQ_BuffData? m_vData = vData;

    public int a_iBuffID => m_vData?.a_iID ?? 0;
    public float a_fDuration { get => m_fDuration; set => m_fDuration = value; }
    public float a_fCool { get => m_fCool; set => m_fCool = value; }
    public KQ_BuffData? a_vData => m_vData;

    /// <summary>Lets time pass; true once the buff has run out.</summary>
    public bool Elapse(float fSeconds)
    {
        m_fCool -= m_fCool > 0 ? fSeconds : 0;
        m_fDuration -= m_fDuration > 0 ? fSeconds : 0;
        return m_fDuration <= 0;
    }
}
