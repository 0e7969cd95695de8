using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

// Which rewards wait, and what a collected one sets going.
public partial class KQ_MissionMGR
{
    public const int m_iSTART_CHALLENGE_MISSION_ID = 20001;
    public const int m_iCHALLENGE_CHAPTER_MAX = 9;
    public const int m_iCHALLENGE_MISSION_COUNT = 8;

    /// <summary>The place of the challenge that rewards its whole chapter.</summary>
    public const int PrizeIndex = m_iCHALLENGE_MISSION_COUNT - 1;

    private const int m_iCHAPTER_DIV_COUNT = 100;
    private const int m_iCHALLENGE_DIV_COUNT = 10;

    /// <summary>
    /// The calendar that the account is on. A newcomer's eighth day is for what he has missed, if anything.
    /// </summary>
    public KQ_MissionType a_eAttendType =>
        KQ_AccountCtrl.IsNewbie
        && !(GetMissionBase(newbie_attend) is [.., { a_bRewarded: true } vLastDay] && HasRunOut(vLastDay))
            ? newbie_attend
            : attend;

    /// <summary>The challenge that the player is on: the first that has not paid, or else the last.</summary>
    public int a_iLastChallegeMissionID =>
        GetMissionBase(challenge) is [.., var vLast] vAll
            ? (vAll.Find(vMission => !vMission.a_bRewarded) ?? vLast).a_vMissionData.a_iID
            : m_iSTART_CHALLENGE_MISSION_ID;

    /// <summary>The chapter of that challenge, counted from 0.</summary>
    public int a_iChallengeChapter => GetChallengeChapter(a_iLastChallegeMissionID);

    /// <summary>Its place in the chapter, counted from 0.</summary>
    public int a_iChallengeIndex => GetChallengeIndex(a_iLastChallegeMissionID);

    /// <summary>A row's claim is under way, and no other may begin.</summary>
    [NotContent]
    public bool a_bClaiming { get; set; }

    /// <summary>Counted from 0.</summary>
    public static int GetChallengeChapter(int iID) => (iID - m_iSTART_CHALLENGE_MISSION_ID) / m_iCHAPTER_DIV_COUNT;

    /// <summary>The place in its chapter, counted from 0.</summary>
    public static int GetChallengeIndex(int iID) => (iID - m_iSTART_CHALLENGE_MISSION_ID) % m_iCHALLENGE_DIV_COUNT;

    public bool CheckAttendReward() =>
        GetMissionBase(a_eAttendType).Exists(vDay => vDay is { a_bComplete: true, a_bRewarded: false });

    /// <summary>Whether the mission rewards a level of the current class, and its turn has come.</summary>
    public bool IsNextLevelReward(KQ_MissionBase vMission) =>
        vMission is { a_vMissionData.a_eMissionType: loop, a_bFinished: false, a_bLinkRewarded: true }
        && vMission.a_vMissionData.a_vCondition is [_, ..] vConditions
        && vConditions.TrueForAll(IsAboutLevels)
        && vMission.a_vMissionData.IsForSlot(Account.a_btSlotIndex);

    public KQ_MissionBase? GetCompleteLevelUpMission() =>
        GetMissionBase(loop).Find(vMission => vMission.a_bComplete && IsNextLevelReward(vMission));

    /// <summary>The first achievement that waits for its claim, and of which the player may not have heard.</summary>
    public KQ_MissionBase? GetCompleteLoopLoopMission() =>
        GetMissionBase(loop)
            .Find(vMission =>
                vMission is { a_bClaimable: true, a_bPutOff: false }
                && !vMission.a_vMissionData.a_vCondition.Exists(IsAboutLevels)
            );

    private static bool IsAboutLevels(KQ_MissionConditionData vCondition) =>
        vCondition.a_eConditionType is char_levelup or condition_class;
}
