using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>Keeps the account's missions, and counts what the player does for them.</summary>
public partial class KQ_MissionMGR : KQ_Manager
{
    private readonly List<KQ_MissionBase> m_vMissions = [];

    // The same missions, by type, by the condition that counts their progress, and by their ID in the table. Reindex
    // updates them. PERF: there are about 600 missions, and each defeated monster counts.
    private readonly List<KQ_MissionBase>[] m_vByType = CreateLists((int)KQ_MissionType.count + 1);
    private readonly List<KQ_MissionBase>[] m_vByCondition = CreateLists((int)KQ_MissionConditionType.count + 1);
    private readonly Dictionary<(KQ_MissionType, int), KQ_MissionBase> m_dicByID = [];

    // PERF: kept, because a new delegate for each defeated monster would have to be collected as garbage.
    private Func<KQ_MissionType, int, bool>? m_isOpen;

    public static KQ_MissionMGR a_inst => KQ_SingletonOBJ<KQ_MissionMGR>.a_inst;

    public IReadOnlyList<KQ_MissionBase> Missions => m_vMissions;

    /// <summary>Level of the hero when they entered the last stage.</summary>
    public int a_iStageStartPrevCharLv { get; set; }

    /// <summary>
    /// Returns whether the selected hero has the class and has reached the chapter that a mission requires.
    /// </summary>
    public static bool FitsCharacter(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        if (!vData.IsForSlot(Account.a_btSlotIndex))
            return false;

        var vChapter = vData.GetCondition(condition_chapter);
        if (vChapter == null)
            return true;

        var vLastCleared = Account.GetCharDB(Account.a_btSlotIndex)?.GetFinalClearStageDB();
        var iReachedChapter = vLastCleared?.a_vStageData?.a_iChapter ?? 1;
        return vChapter.a_iGoalCount <= iReachedChapter;
    }

    /// <summary>
    /// Replaces the missions with those that the service has sent. When an account is loaded again, perhaps during a
    /// stage, missions that still exist stay the same objects. So an open list can go on showing them, and progress
    /// that was not sent yet is kept. Returns false if the service has sent nothing.
    /// </summary>
    public virtual bool LoadMISSIONs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        // ToDictionary would throw if the service had sent a mission twice.
        var dicOld = m_vMissions.DistinctBy(vMission => vMission.a_lGUID).ToDictionary(vMission => vMission.a_lGUID);
        m_vMissions.Clear();
        foreach (var vRow in vDATA)
        {
            var vData = MissionDataOf(vRow);
            if (vData == null)
                continue;

            var bIsKnown = dicOld.Remove(KQ_JSONCtrl.GetLONG(vRow, "GUID"), out var vOld);
            var vMission = bIsKnown ? vOld! : new KQ_MissionBase(vData);
            var bHasUnsentProgress = vMission.a_bUpdate;
            vMission.ApplyRow(vData, vRow, bKeepsCount: bHasUnsentProgress);
            m_vMissions.Add(vMission);
        }

        Reindex();
        return true;
    }

    /// <summary>Updates some missions with what the service has sent.</summary>
    /// <param name="bAnswersUpdate">
    /// True if the rows answer an update from this client. It may have counted more since it has sent that update.
    /// </param>
    public void ApplyRows(IEnumerable<JsonNode> vRows, bool bAnswersUpdate)
    {
        foreach (var vRow in vRows)
        {
            var vMission = GetMission(KQ_JSONCtrl.GetLONG(vRow, "GUID"));
            if (vMission == null)
                continue;

            var vOldData = vMission.a_vMissionData;
            vMission.ApplyRow(MissionDataOf(vRow) ?? vOldData, vRow, bAnswersUpdate);
            if (vMission.a_vMissionData != vOldData)
                Reindex();
        }
    }

    /// <summary>Returns all missions of a type. Do not change this list, because the manager uses it itself.</summary>
    public List<KQ_MissionBase> GetMissionBase(KQ_MissionType eType) =>
        m_vByType[Math.Min((int)eType, m_vByType.Length - 1)];

    public List<KQ_MissionBase> GetConditionTypeMission(KQ_MissionType eType, KQ_MissionConditionType eCondition) =>
        GetMissionBase(eType).FindAll(vMission => vMission.a_vMissionData.GetCondition(eCondition) != null);

    /// <summary>Finds a mission by its own ID.</summary>
    public KQ_MissionBase? GetMission(long lGUID) => m_vMissions.Find(vMission => vMission.a_lGUID == lGUID);

    /// <summary>Finds a mission by its type and its ID in the table.</summary>
    public KQ_MissionBase? GetMission(KQ_MissionType eType, int iID) => m_dicByID.GetValueOrDefault((eType, iID));

    /// <summary>Finds the exploration that counts a hero's clears of a stage.</summary>
    public KQ_MissionBase? GetMission(KQ_MissionType eType, byte btSlot, int iStageID) =>
        GetMissionBase(eType).Find(vMission => vMission.a_lGUID == ExplorationGUID(btSlot, iStageID));

    /// <summary>Finds the mission that follows after another one.</summary>
    public KQ_MissionBase? GetNextMission(KQ_MissionType eType, int iID) =>
        GetMissionBase(eType).Find(vMission => vMission.a_vMissionData.a_iLinkMission == iID);

    /// <summary>
    /// Returns true if a mission with a single condition does not count yet, because the player has to finish the
    /// previous mission first.
    /// </summary>
    /// <param name="isOpen">Returns whether the account has a mission, by type and ID, that is not finished.</param>
    public static bool WaitsForPrevious(KQ_MissionData vData, Func<KQ_MissionType, int, bool> isOpen)
    {
        var iPrevious = vData.a_iLinkMission;
        if (isOpen(loop, iPrevious))
            return true;

        var bIsEarlyChallenge = vData.a_eMissionType == challenge && vData.a_bRewardRate;
        var bIsSingleAchievement = vData.a_eMissionType == loop && !vData.a_bLoop;
        return !bIsEarlyChallenge && !bIsSingleAchievement && isOpen(challenge, iPrevious);
    }

    /// <summary>
    /// Counts something that the player has done, for missions that have only this condition. The progress changes when
    /// <see cref="ProgressMission"/> runs.
    /// </summary>
    public void AddMissionValue(KQ_MissionConditionType eType, int iValue)
    {
        foreach (var vMission in MissionsCounting(eType))
        {
            if (!CountsEverywhere(vMission) || WaitsForPrevious(vMission.a_vMissionData))
                continue;

            var vCondition = vMission.a_vCondition[0];
            vCondition.a_iVirtualValue = CountedValue(vCondition, iValue);
        }
    }

    /// <summary>
    /// Returns whether a mission has only one condition, so that it does not matter where the player fulfils it.
    /// Explorations count only in their own stage.
    /// </summary>
    private static bool CountsEverywhere(KQ_MissionBase vMission) =>
        vMission.a_vCondition.Length == 1 && vMission.a_vMissionData.a_eMissionType != advloop;

    /// <summary>
    /// Counts something that the player has done and sends the progress at once. Does nothing if all missions of the
    /// type with this condition are complete.
    /// </summary>
    public void AddMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType, int iValue)
    {
        if (CompleteMissionCheck(eMissionType, eType))
            return;

        AddMissionValue(eType, iValue);
        ProgressMission();
        Start(Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
    }

    /// <summary>
    /// Includes the missions that count a condition in the next update, so that its reply contains their progress. Call
    /// this if the service may have counted something that this client does not know.
    /// </summary>
    public void LoadProgressWithNextUpdate(KQ_MissionConditionType eType)
    {
        foreach (var vMission in MissionsCounting(eType))
            vMission.a_bUpdate |= !vMission.a_bFinished;
    }

    /// <summary>
    /// Loads the progress of missions about bosses in fields. The service also counts bosses that were defeated after
    /// the player has left the field.
    /// </summary>
    public void AskForFields()
    {
        LoadProgressWithNextUpdate(subjugate_complete);
        LoadProgressWithNextUpdate(battlefield_item_acquisition);
        if (Account.a_bDBSync)
            Start(Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
    }

    /// <summary>Returns true if all missions of a type that have this condition are complete.</summary>
    public bool CompleteMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType)
    {
        foreach (var vMission in GetMissionBase(eMissionType))
        {
            if (!vMission.a_bComplete && vMission.a_vMissionData.GetCondition(eType) != null)
                return false;
        }

        return true;
    }

    /// <summary>Adds what was counted since the last call to the progress of all missions.</summary>
    public void ProgressMission()
    {
        foreach (var vMission in m_vMissions)
        {
            // The days of the attendance calendars count nothing.
            var bIsCalendarDay = vMission.a_vMissionData.a_eMissionType is attend or newbie_attend;
            if (vMission.a_vProgressCondition is { a_iVirtualValue: > 0 } vCondition && !bIsCalendarDay)
                AddProgress(vMission, vCondition);
        }

        CheckCompleteArchive();
    }

    /// <summary>Adds what was counted to the progress of a mission, which may complete it.</summary>
    private static void AddProgress(KQ_MissionBase vMission, KQ_MissionConditionBase vCondition)
    {
        var iNewlyCounted = vCondition.a_iVirtualValue;
        vCondition.a_iVirtualValue = 0;

        var iGoal = vCondition.a_vConditionData.a_iGoalCount;
        var iProgress = AddCapped(vCondition.a_iProgressValue, iNewlyCounted);

        // Some missions count beyond their goal, because the progress also counts for the next mission.
        if (!vMission.a_vMissionData.a_bCountsOn)
            iProgress = Math.Min(iProgress, iGoal);

        // A complete mission may already be at its highest progress. Then there is nothing new to send.
        var bStaysTheSame = vMission.a_bComplete && iProgress == vCondition.a_iProgressValue;
        vMission.a_bUpdate |= !bStaysTheSame;
        vMission.a_bComplete |= iProgress >= iGoal;
        vCondition.a_iProgressValue = iProgress;
    }

    /// <summary>Updates whether any mission has a reward to claim, which marks the mission button.</summary>
    public void CheckCompleteArchive() => Account.a_bMissionArchive = m_vMissions.Exists(HasRewardToClaim);

    /// <summary>Returns whether a mission of a type has a reward to claim.</summary>
    public bool IsCompleteArchive(KQ_MissionType eType) => GetMissionBase(eType).Exists(HasRewardToClaim);

    private static List<KQ_MissionBase>[] CreateLists(int iCount) =>
        [.. Enumerable.Range(0, iCount).Select(_ => new List<KQ_MissionBase>())];

    /// <summary>
    /// Adds two numbers. If the sum is too high for an int, as for a lifetime's gold, returns the highest int.
    /// </summary>
    private static int AddCapped(int iFirst, int iSecond) => (int)Math.Min((long)iFirst + iSecond, int.MaxValue);

    /// <summary>Finds the rules of the mission that is in a row from the service.</summary>
    private static KQ_MissionData? MissionDataOf(JsonNode vRow)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, KQ_AccountCtrl.m_strMissionIDKEY);
        return KQ_GlobalChartMGR.a_inst.GetData<KQ_MissionData>(KQ_ChartType.Mission, iID);
    }

    /// <summary>
    /// Returns what is counted for a condition, including a new value. <see cref="AddProgress"/> later adds this to the
    /// progress. Most values are added up, but some conditions have rules of their own.
    /// </summary>
    private static int CountedValue(KQ_MissionConditionBase vCondition, int iValue)
    {
        var iCounted = vCondition.a_iVirtualValue;
        switch (vCondition.a_vConditionData.a_eConditionType)
        {
            case arena_winstreak:
                // The value is the number of wins in a row. This adds the last win, if it counts.
                return CountsForWinStreak(vCondition, iWinsInRow: iValue) ? iCounted + 1 : iCounted;
            case challenge_complete:
                // The goal is the number of a chapter. Counting that whole number completes the mission at once.
                var iChapter = vCondition.a_vConditionData.a_iGoalCount;
                return iValue == iChapter ? iChapter : iCounted;
            case kaya_floor:
                // The value is the highest floor, which the progress must become. So the difference replaces what was
                // counted before.
                return iValue - vCondition.a_iProgressValue;
            default:
                return AddCapped(iCounted, iValue);
        }
    }

    /// <summary>
    /// Returns whether a win makes the player's streak longer than it was already counted for the next reward.
    /// </summary>
    private static bool CountsForWinStreak(KQ_MissionConditionBase vCondition, int iWinsInRow)
    {
        var iWinsForReward = vCondition.a_vConditionData.a_iGoalCount;
        if (iWinsForReward <= 0)
            return false;

        // The progress is the sum for all rewards. With 3 wins for each reward and a progress of 4, one win is counted
        // for the next reward. So a second win in a row counts, but the first win of a new streak does not.
        var iWinsSinceReward = vCondition.a_iProgressValue % iWinsForReward;
        return iWinsInRow > iWinsSinceReward;
    }

    /// <summary>
    /// Returns whether the mission windows have a reward to claim for a mission. Explorations and calendar days have
    /// buttons of their own.
    /// </summary>
    private static bool HasRewardToClaim(KQ_MissionBase vMission)
    {
        var bHasOwnButton = vMission.a_vMissionData.a_eMissionType is advloop or attend or newbie_attend;
        return vMission.a_bClaimable && !bHasOwnButton && FitsCharacter(vMission);
    }

    /// <summary>Returns the missions whose progress is counted by a condition.</summary>
    private List<KQ_MissionBase> MissionsCounting(KQ_MissionConditionType eType) =>
        m_vByCondition[Math.Min((int)eType, m_vByCondition.Length - 1)];

    private bool WaitsForPrevious(KQ_MissionData vData) => WaitsForPrevious(vData, m_isOpen ??= IsOpen);

    /// <summary>Returns whether the account has a mission that is not finished.</summary>
    private bool IsOpen(KQ_MissionType eType, int iID) => GetMission(eType, iID) is { a_bFinished: false };

    /// <summary>
    /// Sorts the missions into the lists by type and condition. Call this after every change of the missions.
    /// </summary>
    private void Reindex()
    {
        foreach (var vList in m_vByType)
            vList.Clear();
        foreach (var vList in m_vByCondition)
            vList.Clear();
        m_dicByID.Clear();

        foreach (var vMission in m_vMissions)
        {
            var vData = vMission.a_vMissionData;
            GetMissionBase(vData.a_eMissionType).Add(vMission);
            m_dicByID.TryAdd((vData.a_eMissionType, vData.a_iID), vMission);
            if (vMission.a_vProgressCondition is { } vCondition)
                MissionsCounting(vCondition.a_vConditionData.a_eConditionType).Add(vMission);
        }

        GetMissionBase(challenge).Sort((vFirst, vSecond) => vFirst.a_vMissionData.a_iID - vSecond.a_vMissionData.a_iID);
    }
}
