namespace Orvane.Service;

/// <summary>What all rankings have in common that the client loads page by page.</summary>
public static class RankPage
{
    /// <summary>Number of rows on a page.</summary>
    public const int Length = KQ_Constant.m_iRankPageLength;

    /// <summary>Returns the index of the first row of the page that a call asks for.</summary>
    public static long Offset(WebCall call) => Math.Max(0L, call.Int("iPage")) * Length;

    /// <summary>Returns how long the client should wait before it loads a ranking again.</summary>
    public static int SecondsToNextHour(DateTime now)
    {
        var nextHour = now.Date.AddHours(now.Hour + 1);
        return (int)Math.Ceiling((nextHour - now).TotalSeconds);
    }
}
