namespace Orvane.Service;

/// <summary>A mission of an account, as it is stored.</summary>
/// <param name="Guid">Place of the mission in the account: the client replaces the mission of a place by another one
/// when its period has ended.</param>
/// <param name="Id">Row of the mission table.</param>
/// <param name="Complete">True if the player can claim the reward, or has done so.</param>
/// <param name="Rewarded">True if the player has claimed the reward.</param>
/// <param name="Created">When the period of the mission began, in ticks. 0 if it has not begun or has no end.</param>
public sealed record StoredMission(long Guid, int Id, bool Complete, bool Rewarded, long Created, int Progress)
{
    /// <summary>Table row of the mission, or null if the table no longer has it.</summary>
    public KQ_MissionData? Data => KQ_GlobalChartMGR.a_inst.GetData<KQ_MissionData>(KQ_ChartType.Mission, Id);

    public ReplyRow ToRow() =>
        new()
        {
            ["Mission ID"] = Id,
            ["GUID"] = Guid,
            ["Complete"] = Complete,
            ["Rewarded"] = Rewarded,
            ["CreateTick"] = Created,
            ["Progress"] = Progress,
        };

    /// <summary>
    /// Returns the mission with a new progress, which can only rise. Most missions stop counting when they reach their
    /// goal.
    /// </summary>
    public StoredMission RaiseProgressTo(int progress)
    {
        int countedProgress = Data!.a_bCountsOn ? progress : Math.Min(progress, Data.a_iGoal);
        int newProgress = Math.Max(Progress, countedProgress);
        return this with { Progress = newProgress, Complete = Complete || newProgress >= Data.a_iGoal };
    }
}
