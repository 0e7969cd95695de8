namespace Orvane.Scenarios;

/// <summary>The popups that open by themselves when a player enters a screen. Most tests switch them off.</summary>
[Flags]
public enum AutomaticPopups
{
    Nothing = 0,
    Tutorials = 1,
    Attendance = 2,

    /// <summary>
    /// The rewards for levels, and the popup that announces an achievement. Without this flag, players have no
    /// achievements.
    /// </summary>
    Achievements = 4,
    Everything = Tutorials | Attendance | Achievements,
}

public partial class Player
{
    public KQ_MissionMGR Missions => InGame(() => KQ_MissionMGR.a_inst);

    /// <summary>Counts something for all missions, as if the player had done it.</summary>
    public void AddMissionProgress(KQ_MissionConditionType type, int value)
    {
        Missions.AddMissionValue(type, value);
        Missions.ProgressMission();
    }

    /// <summary>
    /// Turns the reward cards, if there are any, and waits until the message with this text has appeared and closed.
    /// </summary>
    public void WaitForReward(string message)
    {
        for (int tries = 0; !Shows(message); tries++)
        {
            if (tries == 200)
                Fail($"No message says \"{message}\".");

            // The loop counts game time, which must not run out while the service is still answering.
            WaitFor(() => !Account.m_bAPIProcess || Shows(message));
            Wait(0.1f);
            KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL.OrNull()?.CheckShowPopup();
        }

        WaitFor(() => !Shows(message));
        Wait(0.3f);

        // Skip the suggestion to equip better gear.
        if (CanTap("skip"))
            Tap("skip");
        Wait(0.3f);
    }

    /// <summary>
    /// Replaces the missions by one for each condition until the scene changes. The returned function reads their
    /// counters.
    /// </summary>
    public Func<int[]> TrackMissionProgress(params KQ_MissionConditionType[] types)
    {
        var rows = InGame(() => KQ_GlobalChartMGR.a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission))
            .Where(row =>
                row is { a_eMissionType: KQ_MissionType.loop or KQ_MissionType.challenge, a_vCondition.Count: 1 }
            )
            .ToList();
        Missions.LoadMISSIONs(
            JsonNode.Array(
                types.Select(type =>
                {
                    int id = rows.First(row => row.GetCondition(type) != null).a_iID;
                    return new Service.StoredMission(id, id, Complete: false, Rewarded: false, Created: 0, Progress: 0)
                        .ToRow()
                        .Node;
                })
            )
        );
        var held = Missions.Missions.ToArray();
        return () => Array.ConvertAll(held, one => one.a_iProgressValue + one.a_vProgressCondition!.a_iVirtualValue);
    }

    private static void LeaveOut(AutomaticPopups unwanted)
    {
        if (unwanted.HasFlag(AutomaticPopups.Tutorials) && Scenes.Find<KQ_TutorialMGR>() is { } tutorials)
            Array.Clear(tutorials.a_vCanEXEC);
        if (Scenes.Find<KQ_MissionMGR>() is not { } missions)
            return;

        if (unwanted.HasFlag(AutomaticPopups.Achievements))
            missions.RemoveMissions(KQ_MissionType.loop);
        if (unwanted.HasFlag(AutomaticPopups.Attendance))
            missions.RemoveMissions(KQ_MissionMGR.a_eAttendType);
    }
}
