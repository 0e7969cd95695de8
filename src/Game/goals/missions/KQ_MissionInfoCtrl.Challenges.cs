using static Orvane.Game.KQ_MissionMGR;

namespace Orvane.Game;

// The window with the challenges, which shows one chapter at a time.
public partial class KQ_MissionInfoCtrl
{
    /// <summary>
    /// Rows for the challenges of a chapter. The last one is the mission that rewards the whole chapter.
    /// </summary>
    public KQ_MissionCtrl?[]? m_vChallengeMissionList;

    /// <summary>Buttons that turn to another chapter. [0] previous, [1] next.</summary>
    public SceneObject?[]? m_vSelectChallenge;

    // The shown chapter, beginning with 0.
    private int m_iChallengeNumber;

    private static List<KQ_MissionBase> Challenges => Missions.GetMissionBase(KQ_MissionType.challenge);

    private static int LastChapter =>
        Challenges is [.., var vLast] ? GetChallengeChapter(vLast.a_vMissionData.a_iID) : 0;

    /// <summary>Shows the chapter with the player's current challenge.</summary>
    public virtual void ResetChallengeINFO()
    {
        Missions.ProgressMission();
        ShowChapter(Missions.a_iChallengeChapter);
    }

    /// <summary>Turns to the previous or next chapter.</summary>
    /// <param name="iArrow">0 for the previous chapter, 1 for the next one.</param>
    public void ResetSelectChallengeINFO(int iArrow)
    {
        if (m_vSelectChallenge.At(iArrow).OrNull()?.Active == true)
            ShowChapter(m_iChallengeNumber + (iArrow == 0 ? -1 : 1));
    }

    /// <summary>Shows a chapter. If it is the last one and complete, a message congratulates the player.</summary>
    private void ShowChapter(int iChapter)
    {
        m_iChallengeNumber = iChapter;
        var bIsComplete = ShowSelectedChapter();
        var bIsLast = iChapter == m_iCHALLENGE_CHAPTER_MAX - 1;
        if (bIsComplete && bIsLast)
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_challenge_allcomplete"));
    }

    /// <summary>Shows the selected chapter. Returns true if all its challenges are finished.</summary>
    private bool ShowSelectedChapter()
    {
        var iChapter = m_iChallengeNumber;
        var vPreviousButton = m_vSelectChallenge.At(0).OrNull();
        var vNextButton = m_vSelectChallenge.At(1).OrNull();
        vPreviousButton?.SetActive(iChapter > 0);
        vNextButton?.SetActive(iChapter < LastChapter);

        // Some challenges are only for one class. Each hero has the same number of them in a chapter.
        var vChallenges = Challenges.FindAll(vMission =>
            GetChallengeChapter(vMission.a_vMissionData.a_iID) == iChapter
            && vMission.a_vMissionData.IsForSlot(Account.a_btSlotIndex)
        );
        foreach (var vMission in vChallenges)
        {
            var iRow = GetChallengeIndex(vMission.a_vMissionData.a_iID);
            Fill(m_vChallengeMissionList.At(iRow), vMission);
        }

        var iDone = vChallenges.Count(vMission => vMission.a_bFinished);
        ResetFormatKEY(m_vTitle, "text_key_ui_challenge_chapter", iChapter + 1, iDone, m_iCHALLENGE_MISSION_COUNT);
        return iDone == vChallenges.Count;
    }
}
