using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// Marks the modes in which the player has daily missions to do, and shows their current challenge.
public partial class KQ_SquareUI
{
    // The first challenges guide new players. The town reports this to its panel, which shows all of them alike.
    private const int GuidedChallenges = 3;

    /// <summary>
    /// Highlights of the modes' buttons. The index is a <see cref="KQ_StageType"/>. Several modes can have the same
    /// button.
    /// </summary>
    public SceneObject?[]? m_vOutlineIcon;

    /// <summary>Marks with the number of runs, in the same order.</summary>
    public SceneObject?[]? m_vOutlineIconCount;

    /// <summary>Numbers of runs that the daily missions still need, in the same order.</summary>
    public Label?[]? m_vOutlineIconCountLabel;

    /// <summary>
    /// Marks each mode with a daily mission that is not complete. If there are daily missions but none marks a button,
    /// shows the compass instead, which suggests other things to do.
    /// </summary>
    public void DailyMissionCheck()
    {
        var vMissions = KQ_MissionMGR.a_inst.GetMissionBase(KQ_MissionType.daily);
        MarkModesOf(vMissions.Where(vMission => !vMission.a_bComplete));

        // Several modes can have the same button.
        var iMarkedButtons = m_vOutlineIcon?.Distinct().Count(vMark => vMark.OrNull()?.Active == true) ?? 0;
        ShowNumberOnBattleButton(iMarkedButtons);

        var bShowsCompass = vMissions.Count > 0 && iMarkedButtons == 0;
        ShowPart(compass_icon, bShowsCompass);
        if (bShowsCompass)
            CheckContentsMove(); // Highlights the compass, but only if the player can pay for a run.
    }

    /// <summary>
    /// Marks the modes of these missions, and unmarks all others. Each mark has a number: what its mission still needs.
    /// If a mode has several missions, that is the number of the last one.
    /// </summary>
    private void MarkModesOf(IEnumerable<KQ_MissionBase> vMissions)
    {
        foreach (var vMark in (m_vOutlineIcon ?? []).Concat(m_vOutlineIconCount ?? []))
            vMark.OrNull()?.SetActive(false);

        foreach (var vMission in vMissions)
        {
            int iMode = vMission.a_vMissionData.a_btStageType;
            m_vOutlineIcon.At(iMode).OrNull()?.SetActive(true);
            m_vOutlineIconCount.At(iMode).OrNull()?.SetActive(true);
            ResetFormatKEY(m_vOutlineIconCountLabel.At(iMode), PlainValueKey, StillNeeded(vMission));
        }
    }

    /// <summary>Shows on the button that unfolds the modes how many of them are marked.</summary>
    private void ShowNumberOnBattleButton(int iMarkedModes)
    {
        ResetFormatKEY(PartOf<Label>(Battle_label), PlainValueKey, iMarkedModes);
        ShowPart(Battle_label, iMarkedModes > 0);
        ShowPart(Battle_new_icon, iMarkedModes > 0);
        ShowPart(Battle_outline, iMarkedModes > 0);
    }

    /// <summary>Shows the player's current challenge, or hides its panel if there is none.</summary>
    public void ResetChallengeUI()
    {
        var vPanel = PartOf<KQ_SimpleChallengeCtrl>(challenge_show).OrNull();
        var vChallenges = KQ_MissionMGR.a_inst.GetMissionBase(KQ_MissionType.challenge);
        var iCurrent = vChallenges.FindIndex(IsNextChallenge);
        if (vPanel == null || iCurrent < 0)
        {
            ShowPart(challenge_show, false);
            return;
        }

        ShowPart(challenge_show, true);
        var vCurrent = vChallenges[iCurrent];
        var bGuidesNewPlayer = iCurrent < GuidedChallenges;
        vPanel.ResetItem(vCurrent, bGuidesNewPlayer, bComplete: StillNeeded(vCurrent) == 0);
    }

    /// <summary>Returns how much progress a mission still needs.</summary>
    private static int StillNeeded(KQ_MissionBase vMission) =>
        (vMission.a_vProgressCondition?.a_vConditionData.a_iGoalCount ?? 0) - vMission.a_iProgressValue;

    /// <summary>Returns whether the player can work on a challenge now, or claim its reward.</summary>
    private static bool IsNextChallenge(KQ_MissionBase vMission)
    {
        var bIsPreviousDone = vMission.a_bLinkRewarded;
        if (!bIsPreviousDone || vMission.a_bFinished)
            return false;

        // Some rewards need one challenge for each class.
        return !BelongsToGroup(vMission) || vMission.a_vMissionData.a_vCondition.TrueForAll(FitsClass);
    }

    /// <summary>
    /// Returns whether a challenge shares its reward with others. The table has the number of the group where other
    /// missions have their stage.
    /// </summary>
    private static bool BelongsToGroup(KQ_MissionBase vChallenge) => vChallenge.a_vMissionData.a_iStageID != 0;

    private static bool FitsClass(KQ_MissionConditionData vCondition)
    {
        // Each class has its own slot. Slots are numbered from 0, and classes from 1.
        var iClass = Account.a_btSlotIndex + 1;
        return vCondition.a_eConditionType != KQ_MissionConditionType.condition_class
            || vCondition.a_iGoalCount == iClass;
    }
}
