using static Orvane.Game.KQ_MissionMGR;

namespace Orvane.Game;

// The challenges, a chapter at a time.
public partial class KQ_MissionInfoCtrl
{
    /// <summary>By place in the chapter; the last is its prize.</summary>
    public KQ_MissionCtrl?[]? m_vChallengeMissionList;

    /// <summary>The arrows to the chapter before and to the next.</summary>
    public SceneObject?[]? m_vSelectChallenge;

    private int m_iChallengeNumber;

    private static List<KQ_MissionBase> Challenges => Missions.GetMissionBase(KQ_MissionType.challenge);

    private static int LastChapter =>
        Challenges is [.., var vLast] ? GetChallengeChapter(vLast.a_vMissionData.a_iID) : 0;

    /// <summary>Shows the chapter that the player is in.</summary>
    public virtual void ResetChallengeINFO()
    {
        Missions.ProgressMission();
        ShowChapter(Missions.a_iChallengeChapter);
    }

    /// <param name="iArrow">0 turns back, 1 on.</param>
    public void ResetSelectChallengeINFO(int iArrow)
    {
        if (m_vSelectChallenge.At(iArrow).OrNull()?.Active == true)
            ShowChapter(m_iChallengeNumber + (iArrow == 0 ? -1 : 1));
    }

    private void ShowChapter(int iChapter)
    {
        m_iChallengeNumber = iChapter;
        if (DrawChapter() && iChapter == m_iCHALLENGE_CHAPTER_MAX - 1)
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_challenge_allcomplete"));
    }

    /// <summary>True once all of it is done.</summary>
    private bool DrawChapter()
    {
        var iChapter = m_iChallengeNumber;
        m_vSelectChallenge.At(0).OrNull()?.SetActive(iChapter > 0);
        m_vSelectChallenge.At(1).OrNull()?.SetActive(iChapter < LastChapter);
        var vChapter = Challenges.FindAll(vMission =>
            GetChallengeChapter(vMission.a_vMissionData.a_iID) == iChapter
            && vMission.a_vMissionData.IsForSlot(Account.a_btSlotIndex)
        );
        foreach (var vMission in vChapter)
            Fill(m_vChallengeMissionList.At(GetChallengeIndex(vMission.a_vMissionData.a_iID)), vMission);

        var iDone = vChapter.Count(vMission => vMission.a_bFinished);
        ResetFormatKEY(m_vTitle, "text_key_ui_challenge_chapter", iChapter + 1, iDone, m_iCHALLENGE_MISSION_COUNT);
        return iDone == vChapter.Count;
    }
}
