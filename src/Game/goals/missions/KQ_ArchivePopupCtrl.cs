using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>
/// Popup with buttons for the missions, the achievements and the challenges. A mark shows where a reward can be
/// claimed.
/// </summary>
public class KQ_ArchivePopupCtrl : KQ_SimpleComp
{
    /// <summary>Marks of the buttons. The index is a <see cref="KQ_NewObjects"/>.</summary>
    public SceneObject?[]? m_vNewObjects;

    /// <summary>Buttons of the popup.</summary>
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
        ShowMark(KQ_NewObjects.Mission, daily, weekly, monthly);
        ShowMark(KQ_NewObjects.Archieve, loop);
        ShowMark(KQ_NewObjects.Challenge, challenge);
    }

    /// <summary>Shows the mark of a button if a mission of one of these types has a reward to claim.</summary>
    private void ShowMark(KQ_NewObjects eMark, params KQ_MissionType[] vTypes) =>
        m_vNewObjects.At((int)eMark).OrNull()?.SetActive(vTypes.Any(KQ_MissionMGR.a_inst.IsCompleteArchive));
}
