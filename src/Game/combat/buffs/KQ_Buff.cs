namespace Orvane.Game;

/// <summary>A running buff, with its remaining seconds by the service's clock, which no pause stops.</summary>
public class KQ_Buff(KQ_BuffData? vData)
{
    private readonly KQ_BuffData? m_vData = vData;
    private double m_dEnd,
        m_dCoolEnd;

    public int a_iBuffID => m_vData?.a_iID ?? 0;
    public float a_fDuration
    {
        get => Until(m_dEnd);
        set => m_dEnd = Account.a_dServerSeconds + value;
    }
    public float a_fCool
    {
        get => Until(m_dCoolEnd);
        set => m_dCoolEnd = Account.a_dServerSeconds + value;
    }
    public KQ_BuffData? a_vData => m_vData;

    private static float Until(double dEnd) => (float)Math.Max(0, dEnd - Account.a_dServerSeconds);
}
