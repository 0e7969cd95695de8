namespace Orvane.Service.Tests;

internal static class MercenarySamples
{
    [Sample(KQ_API.kq_save_mini_game)]
    public static object SaveTraining(Caller caller) => new { iScore = 500, fPlayTime = 12.5f };

    [Sample(KQ_API.kq_mini_game_clear, MovesClock = true)]
    public static object ClearTraining(Caller caller)
    {
        caller.Service.AdvanceClock(TimeSpan.FromSeconds(120));
        return new
        {
            iMercenaryGrade = 1,
            iScore = 20_000,
            fTime = 120f,
        };
    }

    /// <summary>
    /// The service grants only points that a room has seen, so this sample changes nothing. MercenaryTests covers a
    /// save that does.
    /// </summary>
    [Sample(KQ_API.kq_save_mercenary_point, ChangesNothing = true)]
    public static object SavePoints(Caller caller) =>
        new
        {
            iSavePoint = 5,
            iRate = 1,
            iStageID = StageIds.Trial,
        };
}
