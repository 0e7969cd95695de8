using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>Holds the account's missions and counts what the player does towards them.</summary>
public partial class KQ_MissionMGR : KQ_Manager
{
    private readonly List<KQ_MissionBase> m_vMissions = [];

    // Three ways into that list, which Reindex keeps true. A kill must not walk through six hundred missions.
    private readonly List<KQ_MissionBase>[] m_vByType = Lists((int)KQ_MissionType.count + 1);
    private readonly List<KQ_MissionBase>[] m_vByCondition = Lists((int)KQ_MissionConditionType.count + 1);
    private readonly Dictionary<(KQ_MissionType, int), KQ_MissionBase> m_dicByID = [];

    // PERF: every kill asks for many missions, and a new delegate each time would be garbage.
    private Func<KQ_MissionType, int, bool>? m_isOpen;

    public static KQ_MissionMGR a_inst => KQ_SingletonOBJ<KQ_MissionMGR>.a_inst;

    public IReadOnlyList<KQ_MissionBase> Missions => m_vMissions;

    /// <summary>The level with which the character entered the last stage.</summary>
    public int a_iStageStartPrevCharLv { get; set; }

    /// <summary>Whether the current character's class and chapter are those that the mission asks for.</summary>
    public static bool FitsCharacter(KQ_MissionBase vMission) =>
        vMission.a_vMissionData.IsForSlot(Account.a_btSlotIndex)
        && (
            vMission.a_vMissionData.GetCondition(condition_chapter) is not { } vChapter
            || vChapter.a_iGoalCount
                <= (Account.GetCharDB(Account.a_btSlotIndex)?.GetFinalClearStageDB()?.a_vStageData?.a_iChapter ?? 1)
        );

    /// <summary>
    /// Takes over the account's missions. An account that is loaded again, perhaps in the middle of a run, keeps what
    /// has been counted and not been sent, and an open list goes on with the missions that it shows.
    /// </summary>
    public virtual bool LoadMISSIONs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        var dicHeld = m_vMissions.DistinctBy(vMission => vMission.a_lGUID).ToDictionary(vMission => vMission.a_lGUID);
        m_vMissions.Clear();
        foreach (var vRow in vDATA)
        {
            if (RowNamedBy(vRow) is { } vData)
            {
                var vMission = dicHeld.Remove(KQ_JSONCtrl.GetLONG(vRow, "GUID"), out var vSame) ? vSame : new(vData);
                vMission.Take(vData, vRow, bKeepsCount: vMission.a_bUpdate);
                m_vMissions.Add(vMission);
            }
        }

        Reindex();
        return true;
    }

    /// <summary>Takes over what the service holds.</summary>
    /// <param name="bAnswersUpdate">The rows echo what was sent, and may be behind what has been counted since.</param>
    public void ApplyRows(IEnumerable<JsonNode> vRows, bool bAnswersUpdate)
    {
        foreach (var vRow in vRows)
        {
            if (GetMission(KQ_JSONCtrl.GetLONG(vRow, "GUID")) is not { } vMission)
                continue;

            var vBefore = vMission.a_vMissionData;
            vMission.Take(RowNamedBy(vRow) ?? vBefore, vRow, bAnswersUpdate);
            if (vMission.a_vMissionData != vBefore)
                Reindex();
        }
    }

    /// <summary>The manager's own list of that type, which may be empty.</summary>
    public List<KQ_MissionBase> GetMissionBase(KQ_MissionType eType) =>
        m_vByType[Math.Min((int)eType, m_vByType.Length - 1)];

    public List<KQ_MissionBase> GetConditionTypeMission(KQ_MissionType eType, KQ_MissionConditionType eCondition) =>
        GetMissionBase(eType).FindAll(vMission => vMission.a_vMissionData.GetCondition(eCondition) != null);

    public KQ_MissionBase? GetMission(long lGUID) => m_vMissions.Find(vMission => vMission.a_lGUID == lGUID);

    public KQ_MissionBase? GetMission(KQ_MissionType eType, int iID) => m_dicByID.GetValueOrDefault((eType, iID));

    public KQ_MissionBase? GetMission(KQ_MissionType eType, byte btSlot, int iStageID) =>
        GetMissionBase(eType).Find(vMission => vMission.a_lGUID == ExplorationGUID(btSlot, iStageID));

    public KQ_MissionBase? GetNextMission(KQ_MissionType eType, int iID) =>
        GetMissionBase(eType).Find(vMission => vMission.a_vMissionData.a_iLinkMission == iID);

    /// <summary>Whether a mission that has but one condition must wait for the one before it.</summary>
    /// <param name="isOpen">Whether the account holds that mission and is not done with it.</param>
    public static bool IsHeldBack(KQ_MissionData vData, Func<KQ_MissionType, int, bool> isOpen)
    {
        var bSkipsChallenge =
            vData is { a_eMissionType: challenge, a_bRewardRate: true } or { a_eMissionType: loop, a_bLoop: false };
        return (!bSkipsChallenge && isOpen(challenge, vData.a_iLinkMission)) || isOpen(loop, vData.a_iLinkMission);
    }

    /// <summary>
    /// Counts towards the missions that have this one condition. It shows once <see cref="ProgressMission"/> has run.
    /// </summary>
    public void AddMissionValue(KQ_MissionConditionType eType, int iValue)
    {
        foreach (var vMission in Counting(eType))
        {
            if (
                vMission.a_vCondition is [var vCondition]
                && vMission.a_vMissionData.a_eMissionType != advloop
                && !IsHeldBack(vMission.a_vMissionData)
            )
            {
                vCondition.a_iVirtualValue = PendingAfter(vCondition, iValue);
            }
        }
    }

    /// <summary>
    /// Counts, commits and sends, unless every mission of the type with such a condition is complete already.
    /// </summary>
    public void AddMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType, int iValue)
    {
        if (!CompleteMissionCheck(eMissionType, eType))
        {
            AddMissionValue(eType, iValue);
            ProgressMission();
            Start(Account.DoAPI_MISSIONS_UPDATE(null));
        }
    }

    /// <summary>
    /// The next update brings what the service has counted, which may be more than this game has heard of.
    /// </summary>
    public void RequestUpdate(KQ_MissionConditionType eType) =>
        Counting(eType).ForEach(vMission => vMission.a_bUpdate |= !vMission.a_bFinished);

    /// <summary>The bosses of the fields fall also while he is elsewhere.</summary>
    public void AskForFields()
    {
        RequestUpdate(subjugate_complete);
        RequestUpdate(battlefield_item_acquisition);
        if (Account.a_bDBSync)
            Start(Account.DoAPI_MISSIONS_UPDATE(null));
    }

    /// <summary>True when no mission of the type with such a condition is left to complete.</summary>
    public bool CompleteMissionCheck(KQ_MissionType eMissionType, KQ_MissionConditionType eType) =>
        !GetMissionBase(eMissionType)
            .Exists(vMission => !vMission.a_bComplete && vMission.a_vMissionData.GetCondition(eType) != null);

    /// <summary>Turns what was counted into progress.</summary>
    public void ProgressMission()
    {
        foreach (var vMission in m_vMissions)
        {
            if (
                vMission.a_vProgressCondition is not { a_iVirtualValue: > 0 } vCondition
                || vMission.a_vMissionData.a_eMissionType is attend or newbie_attend
            )
            {
                continue;
            }

            var iGoal = vCondition.a_vConditionData.a_iGoalCount;
            var iProgress = Sum(vCondition.a_iProgressValue, vCondition.a_iVirtualValue);
            iProgress = vMission.a_vMissionData.a_bCountsOn ? iProgress : Math.Min(iProgress, iGoal);

            // What is done with would otherwise be sent again after every stage.
            vMission.a_bUpdate |= iProgress != vCondition.a_iProgressValue || !vMission.a_bComplete;
            (vCondition.a_iProgressValue, vCondition.a_iVirtualValue) = (iProgress, 0);
            vMission.a_bComplete |= iProgress >= iGoal;
        }

        CheckCompleteArchive();
    }

    /// <summary>Tells the account whether a reward waits to be collected.</summary>
    public void CheckCompleteArchive() => Account.a_bMissionArchive = m_vMissions.Exists(IsRewardWaiting);

    public bool IsCompleteArchive(KQ_MissionType eType) => GetMissionBase(eType).Exists(IsRewardWaiting);

    private static List<KQ_MissionBase>[] Lists(int iCount) =>
        [.. Enumerable.Range(0, iCount).Select(_ => new List<KQ_MissionBase>())];

    // A lifetime's gold outgrows the counter.
    private static int Sum(int iOne, int iOther) => (int)Math.Min((long)iOne + iOther, int.MaxValue);

    private static KQ_MissionData? RowNamedBy(JsonNode vRow) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_MissionData>(
            KQ_ChartType.Mission,
            KQ_JSONCtrl.GetINT(vRow, KQ_AccountCtrl.m_strMissionIDKEY)
        );

    private static int PendingAfter(KQ_MissionConditionBase vCondition, int iValue)
    {
        var (iPending, iGoal) = (vCondition.a_iVirtualValue, vCondition.a_vConditionData.a_iGoalCount);
        return vCondition.a_vConditionData.a_eConditionType switch
        {
            arena_winstreak => iGoal > 0 && vCondition.a_iProgressValue % iGoal < iValue ? iPending + 1 : iPending,
            challenge_complete => iGoal == iValue ? iValue : iPending,
            kaya_floor => iValue - vCondition.a_iProgressValue,
            _ => Sum(iPending, iValue),
        };
    }

    private static bool IsRewardWaiting(KQ_MissionBase vMission) =>
        vMission is { a_bClaimable: true, a_vMissionData.a_eMissionType: not (advloop or attend or newbie_attend) }
        && FitsCharacter(vMission);

    private List<KQ_MissionBase> Counting(KQ_MissionConditionType eType) =>
        m_vByCondition[Math.Min((int)eType, m_vByCondition.Length - 1)];

    private bool IsHeldBack(KQ_MissionData vData) => IsHeldBack(vData, m_isOpen ??= IsOpen);

    private bool IsOpen(KQ_MissionType eType, int iID) => GetMission(eType, iID) is { a_bFinished: false };

    private void Reindex()
    {
        Array.ForEach([.. m_vByType, .. m_vByCondition], vList => vList.Clear());
        m_dicByID.Clear();
        foreach (var vMission in m_vMissions)
        {
            var vData = vMission.a_vMissionData;
            GetMissionBase(vData.a_eMissionType).Add(vMission);
            m_dicByID.TryAdd((vData.a_eMissionType, vData.a_iID), vMission);
            if (vMission.a_vProgressCondition is { } vCondition)
                Counting(vCondition.a_vConditionData.a_eConditionType).Add(vMission);
        }

        GetMissionBase(challenge).Sort((vOne, vOther) => vOne.a_vMissionData.a_iID - vOther.a_vMissionData.a_iID);
    }
}
