namespace Orvane.Game;

public partial struct Reading
{
    /// <summary>Every mission, and how far it has come.</summary>
    public void Missions()
    {
        foreach (var vMission in KQ_MissionMGR.a_inst.Missions)
        {
            Add(vMission.a_lGUID);
            Add(vMission.a_iProgressValue);
            Add(vMission.a_bComplete);
            Add(vMission.a_bRewarded);
        }
    }
}
