namespace Orvane.Game;

public partial struct Reading
{
    /// <summary>The missions of a kind, and how far each has come.</summary>
    public void Missions(KQ_MissionType eType)
    {
        foreach (var vMission in KQ_MissionMGR.a_inst.GetMissionBase(eType))
            Mission(vMission);
    }

    public void Mission(KQ_MissionBase vMission)
    {
        Add(vMission.a_lGUID);
        Add(vMission.a_vMissionData.a_iID);
        Add(vMission.a_lCreateTick);
        Add(vMission.a_iProgressValue);
        Add(vMission.a_bComplete);
        Add(vMission.a_bRewarded);
    }

    /// <summary>All missions.</summary>
    public void Missions()
    {
        for (var eType = KQ_MissionType.daily; eType < KQ_MissionType.count; eType++)
            Missions(eType);
    }
}
