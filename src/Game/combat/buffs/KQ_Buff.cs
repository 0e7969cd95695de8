namespace Orvane.Game;

/// <summary>Active buff. Its time also runs out during a pause, because it follows the clock of the service.</summary>
public class KQ_Buff(KQ_BuffData? vData)
{
    private readonly KQ_BuffData? m_vData = vData;
    private double m_dEndTime;
    private double m_dCooldownEndTime;

    public int a_iBuffID => m_vData?.a_iID ?? 0;

    /// <summary>Seconds until the buff ends.</summary>
    public float a_fDuration
    {
        get => SecondsUntil(m_dEndTime);
        set => m_dEndTime = Account.a_dServerSeconds + value;
    }

    /// <summary>Seconds until the buff can be started again.</summary>
    public float a_fCool
    {
        get => SecondsUntil(m_dCooldownEndTime);
        set => m_dCooldownEndTime = Account.a_dServerSeconds + value;
    }
    public KQ_BuffData? a_vData => m_vData;

    private static float SecondsUntil(double dTime) => (float)Math.Max(0, dTime - Account.a_dServerSeconds);
}
