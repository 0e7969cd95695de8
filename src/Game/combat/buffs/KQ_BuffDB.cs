namespace Orvane.Game;

/// <summary>Record of a buff from the service, with the times at which the buff and its cooldown end.</summary>
public class KQ_BuffDB(JsonNode vData)
{
    private readonly DateTime m_dtCool = KQ_JSONCtrl.GetDateTime(vData, "Cool", bDefaultMax: false);
    private readonly DateTime m_dtDuration = KQ_JSONCtrl.GetDateTime(vData, "Duration", bDefaultMax: false);
    private readonly int m_iBuffID = KQ_JSONCtrl.GetINT(vData, "BuffID", 0);

    public DateTime a_dtCool => m_dtCool;
    public DateTime a_dtDuration => m_dtDuration;
    public int a_iBuffID => m_iBuffID;

    /// <summary>Returns the seconds until the buff ends.</summary>
    public double GetDuration() => SecondsUntil(m_dtDuration);

    /// <summary>Returns the seconds until the buff can be started again.</summary>
    public double GetCool() => SecondsUntil(m_dtCool);

    private static double SecondsUntil(DateTime dtEnd) =>
        Math.Max(0, (dtEnd - Account.GetServerDateNow()).TotalSeconds);
}
