namespace Orvane.Game;

/// <summary>What a sweep costs. Its button shows these prices, and the service charges them.</summary>
public static class SweepPrice
{
    /// <summary>Returns the number of sweep tickets.</summary>
    public static long GetTickets(long lRuns) => lRuns;

    /// <summary>Returns the number of adventure points.</summary>
    public static long GetPoints(KQ_StageData vStage, long lRuns) => lRuns * vStage.a_lUseAdventurePoint;
}
