using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>Leads to the missions, the achievements and the challenges, and marks where a reward waits.</summary>
public class KQ_ArchivePopupCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="KQ_NewObjects"/>.</summary>
    public SceneObject?[]? m_vNewObjects;

    public enum KQ_NewObjects
    {
        Mission,
        Archieve,
        Challenge,
        Count,
    }

    public void OnOpenMissionPopup()
    {
        CurrentScreen?.OpenMissionPopup();
        OnDestroyPopup();
    }

    public void OnOpenArchivePopup()
    {
        CurrentScreen?.OpenMissionArchivePopup();
        OnDestroyPopup();
    }

    public void OnOpenChallengeMissionPopup()
    {
        CurrentScreen?.OpenChallengeMissionPopup();
        OnDestroyPopup();
    }

    public void OnDestroyPopup() => CurrentScreen?.OnCloseArchive();

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_MissionMGR.a_inst.ProgressMission();
        Mark(KQ_NewObjects.Mission, daily, weekly, monthly);
        Mark(KQ_NewObjects.Archieve, loop);
        Mark(KQ_NewObjects.Challenge, challenge);
    }

    private void Mark(KQ_NewObjects eMark, params KQ_MissionType[] vTypes) =>
        m_vNewObjects.At((int)eMark).OrNull()?.SetActive(vTypes.Any(KQ_MissionMGR.a_inst.IsCompleteArchive));
}
