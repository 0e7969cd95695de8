namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>Adds the missions of a type with their progress.</summary>
    public void AddMissions(KQ_MissionType eType)
    {
        foreach (var vMission in KQ_MissionMGR.a_inst.GetMissionBase(eType))
            AddMission(vMission);
    }

    public void AddMission(KQ_MissionBase vMission)
    {
        Add(vMission.a_lGUID);
        Add(vMission.a_vMissionData.a_iID);
        Add(vMission.a_lCreateTick);
        Add(vMission.a_iProgressValue);
        Add(vMission.a_bComplete);
        Add(vMission.a_bRewarded);
    }

    /// <summary>Adds all missions with their progress.</summary>
    public void AddMissions()
    {
        for (var eType = KQ_MissionType.daily; eType < KQ_MissionType.count; eType++)
            AddMissions(eType);
    }
}
