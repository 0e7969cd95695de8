namespace Orvane.Game;

internal static class StageResults
{
    /// <summary>Returns true for the grades of a victory, and false for a defeat, a pause or no result.</summary>
    public static bool IsVictory(this KQ_StageResult eResult) => eResult < KQ_StageResult.Count;
}
