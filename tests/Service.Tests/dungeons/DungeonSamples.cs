/*
 * Builds the request values for starting and finishing a raid and for reviving a companion in it.
 */
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class DungeonSamples
{
    private const int Raid = StageIds.Raid;

    /// <summary>
    /// For a raid, iRate carries the chosen card, here a weapon card, not a multiplier.
    /// </summary>
    [Sample(kq_pve_stage_start)]
    public static object Start(Caller caller) => new { iStageID = Raid, iRate = 103000 };

    [Sample(kq_pve_stage_result)]
    public static object Finish(Caller caller)
    {
        caller.Send(kq_pve_stage_start, Start(caller));
        return new
        {
            iStageID = Raid,
            btSuccess = 1,
            iUsePotionCount = 1,
        };
    }

    [Sample(kq_bot_rivival)]
    public static object Revive(Caller caller)
    {
        // A revival is refused unless a raid is running.
        caller.Send(kq_pve_stage_start, Start(caller));
        return new { lOdin = 0L };
    }
}
