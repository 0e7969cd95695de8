namespace Orvane.Service;

/// <summary>What all paged rankings have in common.</summary>
public static class RankPage
{
    public const int Length = KQ_Constant.m_iRankPageLength;

    /// <summary>How many rows lie before the page that a call asks for.</summary>
    public static long Offset(WebCall call) => Math.Max(0L, call.Int("iPage")) * Length;

    public static int SecondsToHour(DateTime now) =>
        (int)Math.Ceiling((now.Date.AddHours(now.Hour + 1) - now).TotalSeconds);
}
