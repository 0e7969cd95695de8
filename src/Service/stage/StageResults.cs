namespace Orvane.Service;

internal static class StageResults
{
    /// <summary>True for the three grades of a victory.</summary>
    public static bool IsVictory(this KQ_StageResult result) =>
        result is KQ_StageResult.Perfect or KQ_StageResult.Good or KQ_StageResult.NotBad;
}
