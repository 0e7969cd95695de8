namespace Orvane.Game;

/// <summary>The town's panel of the challenge that the player is on.</summary>
public class KQ_SimpleChallengeCtrl : KQ_SimpleComp
{
    public ProgressBar? m_vBar;
    public Label? m_vTitleLocalize,
        m_vCountLabel;

    /// <summary>Pulses while the reward waits.</summary>
    public SceneObject? m_vReady;

    /// <param name="bTouch">One of the first challenges; the panel looks the same for all.</param>
    public void ResetItem(KQ_MissionBase vMission, bool bTouch, bool bComplete)
    {
        var (iDone, iGoal) = (vMission.a_iProgressValue, vMission.a_vMissionData.a_iGoal);
        ResetFormatKEY(m_vTitleLocalize, vMission.a_vMissionData.a_strTitleKey, vMission.a_vTitleValues);
        ResetFormatKEY(
            m_vCountLabel,
            bComplete ? "text_key_ui_complete_challenge0" : "text_key_ui_mission_progress",
            iDone,
            iGoal
        );
        m_vBar.OrNull()?.Value = iDone / (float)Math.Max(1, iGoal);
        m_vReady.OrNull()?.SetActive(bComplete);
    }

    public void Open() => CurrentScreen?.OpenChallengeMissionPopup();
}
