namespace Orvane.Game;

/// <summary>Panel in the town with the player's current challenge.</summary>
public class KQ_SimpleChallengeCtrl : KQ_SimpleComp
{
    public ProgressBar? m_vBar;
    public Label? m_vTitleLocalize,
        m_vCountLabel;

    /// <summary>Highlight that is shown while the reward can be claimed.</summary>
    public SceneObject? m_vReady;

    /// <summary>Shows a challenge with its progress.</summary>
    /// <param name="bGuidesNewPlayer">True for the first challenges. This makes no difference here.</param>
    /// <param name="bComplete">True if the reward can be claimed.</param>
    public void ResetItem(KQ_MissionBase vMission, bool bGuidesNewPlayer, bool bComplete)
    {
        var iDone = vMission.a_iProgressValue;
        var iGoal = vMission.a_vMissionData.a_iGoal;
        var strProgressKey = bComplete ? "text_key_ui_complete_challenge0" : "text_key_ui_mission_progress";
        ResetFormatKEY(m_vTitleLocalize, vMission.a_vMissionData.a_strTitleKey, vMission.a_vTitleValues);
        ResetFormatKEY(m_vCountLabel, strProgressKey, iDone, iGoal);
        m_vBar.OrNull()?.Value = iDone / (float)Math.Max(1, iGoal);
        m_vReady.OrNull()?.SetActive(bComplete);
    }

    public void Open() => CurrentScreen?.OpenChallengeMissionPopup();
}
