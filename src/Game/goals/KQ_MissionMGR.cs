/*
 * Keeps the account's missions in memory and takes player actions through three stages: count,
 * commit, send. AddMissionValue only writes a pending amount on a condition. ProgressMission moves
 * that amount into the progress, sets completion and marks the mission for DoAPI_MISSIONS_UPDATE,
 * which picks marked missions only. AddMissionCheck runs all three stages in that order. A
 * mission's link to a predecessor decides whether it may count and whether its reward is
 * announced.
 */
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>Holds the account's missions and counts what the player does towards them.</summary>
public partial class KQ_MissionMGR : KQ_Manager
{
    private readonly List<KQ_MissionBase> m_vMissions = [];

    public static KQ_MissionMGR a_inst => KQ_SingletonOBJ<KQ_MissionMGR>.a_inst;

    /// <summary>
    /// This is the live list, not a copy, so a loop over it fails if LoadMISSIONs runs in the
    /// meantime.
    /// </summary>
    public IReadOnlyList<KQ_MissionBase> Missions => m_vMissions;

    /// <summary>The level with which the character entered the last stage.</summary>
    public int a_iStageStartPrevCharLv { get; set; }

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    public virtual bool LoadMISSIONs(JsonNode? vDATA)
    {
        // Null leaves the loaded missions as they are. An empty reply gets past this check and
        // clears them.
        if (vDATA == null)
            return false;

        m_vMissions.Clear();
        foreach (var vRow in vDATA)
        {
            var iID = KQ_JSONCtrl.GetINT(vRow, KQ_AccountCtrl.m_strMissionIDKEY);
            // A row whose ID is not in the mission table is skipped, and the load still returns
            // true.
            if (KQ_GlobalChartMGR.a_inst.GetData<KQ_MissionData>(KQ_ChartType.Mission, iID) is { } vData)
            {
                m_vMissions.Add(new(vData));
                // The constructor must have built the conditions first, because FromJSON writes
                // the progress into one of them. It also replaces the GUID, which started as the
                // table ID.
                m_vMissions[^1].FromJSON(vRow);
            }
        }

        return true;
    }

    public KQ_MissionBase? GetMission(long lGUID) => m_vMissions.Find(vMission => vMission.a_lGUID == lGUID);

    /// <summary>
    /// Searches by table ID within one type, so a link that matches no mission gives null, which
    /// the callers treat as no predecessor.
    /// </summary>
    public KQ_MissionBase? GetMission(KQ_MissionType eType, int iID) =>
        m_vMissions.Find(vMission => vMission.a_vMissionData.a_eMissionType == eType && vMission.a_vMissionData.a_iID == iID);

    /// <summary>Counts towards the missions that have this one condition. It shows once <see cref="ProgressMission"/> has run.</summary>
    public void AddMissionValue(KQ_MissionConditionType eType, int iValue)
    {
        foreach (var vMission in m_vMissions)
        {
            // The pattern needs exactly one condition, so missions with an extra filter such as a
            // class are not counted here.
            if (vMission.a_vCondition is [var vCondition]
                && vCondition.a_vConditionData.a_eConditionType == eType
                && vMission.a_vMissionData.a_eMissionType != advloop
                && !IsHeldBack(vMission.a_vMissionData))
                vCondition.a_iVirtualValue = PendingAfter(vCondition, iValue);
        }
    }

    /// <summary>Counts, commits and sends, unless every mission of the type with such a condition is complete already.</summary>
    public void AddMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType, int iValue)
    {
        // The mission type only decides whether to go on. The count then reaches fitting missions
        // of other types too.
        if (!CompleteMissionCheck(eMissionType, eType))
        {
            AddMissionValue(eType, iValue);
            ProgressMission();
            Start(Account.DoAPI_MISSIONS_UPDATE(null));
        }
    }

    /// <summary>True when no mission of the type with such a condition is left to complete.</summary>
    public bool CompleteMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType) =>
        !m_vMissions.Exists(vMission => !vMission.a_bComplete
            && vMission.a_vMissionData.a_eMissionType == eMissionType
            && vMission.a_vMissionData.a_vCondition.Exists(vCondition => vCondition.a_eConditionType == eType));

    /// <summary>Turns what was counted into progress.</summary>
    public void ProgressMission()
    {
        foreach (var vMission in m_vMissions)
        {
            var eType = vMission.a_vMissionData.a_eMissionType;
            // A pending value of zero or less is not committed, so progress does not fall.
            if (eType is attend or newbie_attend || vMission.a_vProgressCondition is not { a_iVirtualValue: > 0 } vCondition)
                continue;

            var iGoal = vCondition.a_vConditionData.a_iGoalCount;
            var iProgress = vCondition.a_iProgressValue + vCondition.a_iVirtualValue;
            // With a goal of 10, progress 8 plus 5 pending is stored as 13 for loop and advloop,
            // and as 10 for the others.
            vCondition.a_iProgressValue = eType is loop or advloop ? iProgress : Math.Min(iProgress, iGoal);
            vCondition.a_iVirtualValue = 0;
            vMission.a_bComplete |= iProgress >= iGoal;
            vMission.a_bUpdate = true;
        }

        CheckCompleteArchive();
    }

    /// <summary>Tells the account whether a reward waits to be collected.</summary>
    public void CheckCompleteArchive() => Account.a_bMissionArchive = m_vMissions.Exists(IsRewardWaiting);

    /// <summary>Whether the mission rewards a level of the current class, and its turn has come.</summary>
    public bool IsNextLevelReward(KQ_MissionBase vMission) =>
        vMission.a_vMissionData is { a_eMissionType: loop, a_iLinkMission: var iLink }
        && vMission is not { a_bComplete: true, a_bRewarded: true }
        && vMission.a_vProgressCondition?.a_vConditionData.a_eConditionType == char_levelup
        && (iLink < 1 || GetMission(loop, iLink) is { a_bComplete: true, a_bRewarded: true })
        && vMission.a_vMissionData.a_vCondition.TrueForAll(vCondition =>
            vCondition.a_eConditionType != condition_class || vCondition.a_iGoalCount == Account.a_btSlotIndex + 1);

    private static int PendingAfter(KQ_MissionConditionBase vCondition, int iValue)
    {
        var (iPending, iGoal) = (vCondition.a_iVirtualValue, vCondition.a_vConditionData.a_iGoalCount);
        // For arena_winstreak with goal 3 and progress 4, the remainder is 1, so a streak of 2
        // adds one and a streak of 1 adds nothing. The goal check prevents division by zero. For
        // kaya_floor the value is a total: progress 12 and value 15 leave 3 pending, and reporting
        // 15 again does not double it.
        return vCondition.a_vConditionData.a_eConditionType switch
        {
            arena_winstreak => iGoal > 0 && vCondition.a_iProgressValue % iGoal < iValue ? iPending + 1 : iPending,
            challenge_complete => iGoal == iValue ? iValue : iPending,
            kaya_floor => iValue - vCondition.a_iProgressValue,
            _ => iPending + iValue,
        };
    }

    /// <summary>
    /// Without a cleared stage the chapter counts as 1. Slots begin with 0 and class goals with 1,
    /// hence the added 1.
    /// </summary>
    private static bool FitsCharacter(KQ_MissionConditionData vCondition) => vCondition.a_eConditionType switch
    {
        condition_chapter =>
            vCondition.a_iGoalCount <= (Account.GetCharDB(Account.a_btSlotIndex)?.GetFinalClearStageDB()?.a_vStageData?.a_iChapter ?? 1),
        condition_class => vCondition.a_iGoalCount == Account.a_btSlotIndex + 1,
        _ => true,
    };

    private bool IsRewardWaiting(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        return vMission is { a_bComplete: true, a_bRewarded: false }
            && vData.a_eMissionType is not (advloop or attend or newbie_attend)
            && !IsOpen(vData.a_eMissionType, vData.a_iLinkMission)
            && vData.a_vCondition.TrueForAll(FitsCharacter);
    }

    private bool IsHeldBack(KQ_MissionData vData)
    {
        // These missions ignore an unfinished challenge as predecessor, but an unfinished loop
        // mission still holds them back.
        var bSkipsChallenge = vData is { a_eMissionType: challenge, a_bRewardRate: true } or { a_eMissionType: loop, a_bLoop: false };
        return (!bSkipsChallenge && IsOpen(challenge, vData.a_iLinkMission)) || IsOpen(loop, vData.a_iLinkMission);
    }

    /// <summary>
    /// A predecessor that is complete but not yet rewarded is still open. One that is not in the
    /// list is not.
    /// </summary>
    private bool IsOpen(KQ_MissionType eType, int iID) =>
        GetMission(eType, iID) is { } vMission && !(vMission.a_bComplete && vMission.a_bRewarded);
}
