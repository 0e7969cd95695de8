using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

// Finds missions whose reward can be claimed, and the player's current challenge.
public partial class KQ_MissionMGR
{
    public const int m_iSTART_CHALLENGE_MISSION_ID = 20001;
    public const int m_iCHALLENGE_CHAPTER_MAX = 9;
    public const int m_iCHALLENGE_MISSION_COUNT = 8;

    /// <summary>
    /// Index of the mission that rewards a whole chapter of challenges. It is the last one of its chapter.
    /// </summary>
    public const int PrizeIndex = m_iCHALLENGE_MISSION_COUNT - 1;

    // The IDs of challenges consist of the chapter, times the first number, and the index in the chapter, which is
    // below the second number.
    private const int m_iCHAPTER_DIV_COUNT = 100;
    private const int m_iCHALLENGE_DIV_COUNT = 10;

    /// <summary>The attendance calendar that the player sees. New players have a calendar of their own.</summary>
    public static KQ_MissionType a_eAttendType => KQ_AccountCtrl.IsNewbie ? newbie_attend : attend;

    /// <summary>
    /// ID of the player's current challenge. This is the first one whose reward was not claimed, or the last one if all
    /// are finished.
    /// </summary>
    public int a_iLastChallegeMissionID
    {
        get
        {
            var vChallenges = GetMissionBase(challenge);
            var vCurrent = vChallenges.Find(vMission => !vMission.a_bRewarded) ?? vChallenges.LastOrDefault();
            return vCurrent?.a_vMissionData.a_iID ?? m_iSTART_CHALLENGE_MISSION_ID;
        }
    }

    /// <summary>Chapter of the current challenge, beginning with 0.</summary>
    public int a_iChallengeChapter => GetChallengeChapter(a_iLastChallegeMissionID);

    /// <summary>Index of the current challenge in its chapter.</summary>
    public int a_iChallengeIndex => GetChallengeIndex(a_iLastChallegeMissionID);

    /// <summary>True while a reward is being claimed. Until that has ended, no other reward can be claimed.</summary>
    [NotContent]
    public bool a_bClaiming { get; set; }

    /// <summary>Returns the chapter of a challenge, beginning with 0.</summary>
    public static int GetChallengeChapter(int iID) => (iID - m_iSTART_CHALLENGE_MISSION_ID) / m_iCHAPTER_DIV_COUNT;

    /// <summary>Returns the index of a challenge in its chapter.</summary>
    public static int GetChallengeIndex(int iID) => (iID - m_iSTART_CHALLENGE_MISSION_ID) % m_iCHALLENGE_DIV_COUNT;

    /// <summary>Returns whether the attendance calendar has a reward to claim.</summary>
    public bool CheckAttendReward() =>
        GetMissionBase(a_eAttendType).Exists(vDay => vDay is { a_bComplete: true, a_bRewarded: false });

    /// <summary>
    /// Returns whether a mission is the next reward for the level of the selected hero. The hero may not have that
    /// level yet.
    /// </summary>
    public bool IsNextLevelReward(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        var bIsNext = !vMission.a_bFinished && vMission.a_bLinkRewarded;
        if (vData.a_eMissionType != loop || !bIsNext)
            return false;

        var bIsAboutLevels = vData.a_vCondition.Count > 0 && vData.a_vCondition.TrueForAll(IsAboutLevels);
        return bIsAboutLevels && vData.IsForSlot(Account.a_btSlotIndex);
    }

    /// <summary>Returns a mission whose reward for the hero's level can be claimed, or null.</summary>
    public KQ_MissionBase? GetCompleteLevelUpMission() =>
        GetMissionBase(loop).Find(vMission => vMission.a_bComplete && IsNextLevelReward(vMission));

    /// <summary>
    /// Returns the first achievement whose reward can be claimed, or null. Skips rewards for levels, which are claimed
    /// automatically.
    /// </summary>
    public KQ_MissionBase? GetCompleteLoopLoopMission() =>
        GetMissionBase(loop)
            .Find(vMission => vMission.a_bClaimable && !vMission.a_vMissionData.a_vCondition.Exists(IsAboutLevels));

    private static bool IsAboutLevels(KQ_MissionConditionData vCondition) =>
        vCondition.a_eConditionType is char_levelup or condition_class;
}
