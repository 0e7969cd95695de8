using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// The marks of open daily missions on the contents, and the challenge to work on next.
public partial class KQ_SquareUI
{
    /// <summary>So many of the first challenges point the player to their panel.</summary>
    private const int GuidedChallenges = 3;

    /// <summary>
    /// By <see cref="KQ_StageType"/>: the glow on that content's button, and the badge with the count.
    /// </summary>
    public SceneObject?[]? m_vOutlineIcon,
        m_vOutlineIconCount;

    /// <summary>By <see cref="KQ_StageType"/>: how many runs the day still asks for.</summary>
    public Label?[]? m_vOutlineIconCountLabel;

    public void DailyMissionCheck()
    {
        foreach (var vMark in (m_vOutlineIcon ?? []).Concat(m_vOutlineIconCount ?? []))
            vMark.OrNull()?.SetActive(false);

        var vMissions = KQ_MissionMGR.a_inst.GetMissionBase(KQ_MissionType.daily) ?? [];
        foreach (var vMission in vMissions.Where(vMission => !vMission.a_bComplete))
        {
            int iType = vMission.a_vMissionData.a_btStageType;
            m_vOutlineIcon.At(iType).OrNull()?.SetActive(true);
            m_vOutlineIconCount.At(iType).OrNull()?.SetActive(true);
            ResetFormatKEY(m_vOutlineIconCountLabel.At(iType), m_strValueKEY, StillNeeded(vMission));
        }

        var iMarks = m_vOutlineIcon?.Distinct().Count(vMark => vMark.OrNull()?.Active == true) ?? 0;
        ResetFormatKEY(PartOf<Label>(Battle_label), m_strValueKEY, iMarks);
        Show(Battle_label, iMarks > 0);
        Show(Battle_new_icon, iMarks > 0);
        Show(Battle_outline, iMarks > 0);
        bool bAllDone = vMissions.Count > 0 && iMarks == 0;
        Show(compass_icon, bAllDone);
        if (bAllDone)
            CheckContentsMove();
    }

    public void ResetChallengeUI()
    {
        var vPanel = PartOf<KQ_SimpleChallengeCtrl>(challenge_show);
        var vMissions = KQ_MissionMGR.a_inst.GetMissionBase(KQ_MissionType.challenge) ?? [];
        var iNext = vPanel.Exists() ? vMissions.FindIndex(IsNextChallenge) : -1;
        Show(challenge_show, iNext >= 0);
        if (iNext >= 0)
            vPanel!.ResetItem(vMissions[iNext], iNext < GuidedChallenges, StillNeeded(vMissions[iNext]) == 0);
    }

    private static int StillNeeded(KQ_MissionBase vMission) =>
        (vMission.a_vProgressCondition?.a_vConditionData.a_iGoalCount ?? 0) - vMission.a_iProgressValue;

    private static bool IsNextChallenge(KQ_MissionBase vMission) =>
        vMission is { a_bLinkRewarded: true } and not { a_bComplete: true, a_bRewarded: true }
        && (
            vMission.a_vMissionData.a_iStageID == 0
            || vMission.a_vMissionData.a_vCondition.TrueForAll(vCondition =>
                vCondition.a_eConditionType != KQ_MissionConditionType.condition_class
                || vCondition.a_iGoalCount == Account.a_btSlotIndex + 1
            )
        );
}
