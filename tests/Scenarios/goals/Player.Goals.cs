namespace Orvane.Scenarios;

/// <summary>What opens by itself when a player arrives on a screen, and so would stand in the way of every other test.</summary>
[Flags]
public enum Meets
{
    Nothing = 0,
    Tutorials = 1,
    Attendance = 2,

    /// <summary>The rewards for levels, and the box that announces an achievement.</summary>
    Achievements = 4,
    Everything = Tutorials | Attendance | Achievements,
}

public partial class Player
{
    public KQ_MissionMGR Missions => Ask(() => KQ_MissionMGR.a_inst);

    private static void LeaveOut(Meets unwanted)
    {
        if (unwanted.HasFlag(Meets.Tutorials) && Scenes.Find<KQ_TutorialMGR>() is { } tutorials)
            Array.Clear(tutorials.a_vCanEXEC);
        if (Scenes.Find<KQ_MissionMGR>() is not { } missions)
            return;

        if (unwanted.HasFlag(Meets.Achievements))
            missions.RemoveMissions(KQ_MissionType.loop);
        if (unwanted.HasFlag(Meets.Attendance))
            missions.RemoveMissions(KQ_MissionMGR.a_eAttendType);
    }
}
