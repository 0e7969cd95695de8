using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

// Where an account's missions come from: a drawn set for each period, and the whole table for the others.
public partial class KQ_MissionMGR
{
    public const int m_iMAX_MISSION = 5;
    public const int m_iATTEND_START_ID = 50001;
    public const int m_iATTEND_END_ID = 50028;
    public const int m_iNEWBIE_ATTEND_START_ID = 60001;

    private const int GUIDsOfASet = 100;
    private const int LastUngatedStageID = 40099;

    // The service's time in the last frame.
    private DateTime m_vDateTime;

    /// <summary>The GUID of a set's first mission; the others follow it.</summary>
    public static int FirstGUIDOf(KQ_MissionType eType) => ((int)eType + 1) * GUIDsOfASet + 1;

    public static long ExplorationGUID(int iSlot, int iStageID) =>
        (long)iStageID * KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID + iSlot;

    /// <summary>When the period of a list that is made on that day begins; a week's begins on its Tuesday.</summary>
    public static long ResetTicks(KQ_MissionType eType, DateTime dtNow) =>
        eType switch
        {
            daily or attend or newbie_attend => dtNow.Date.Ticks,
            weekly => dtNow.Date.AddDays(DayOfWeek.Tuesday - dtNow.DayOfWeek).Ticks,
            monthly => dtNow.Date.AddDays(1 - dtNow.Day).Ticks,
            _ => 0,
        };

    /// <summary>When a period that began at that tick is over. One that has not begun never is.</summary>
    public static DateTime EndOf(KQ_MissionType eType, long lCreateTick)
    {
        if (lCreateTick <= 0 || lCreateTick > DateTime.MaxValue.AddYears(-1).Ticks)
            return DateTime.MaxValue;

        var dtStart = new DateTime(lCreateTick);
        return eType switch
        {
            daily or attend or newbie_attend => dtStart.AddDays(1),
            weekly => dtStart.AddDays(7),
            monthly => new DateTime(dtStart.Year, dtStart.Month, 1).AddMonths(1),
            _ => DateTime.MaxValue,
        };
    }

    /// <summary>Creates the lists that the account lacks and has the service keep them.</summary>
    public IEnumerator CreateArchive()
    {
        var iHeld = m_vMissions.Count;
        foreach (var eType in Lacking(daily, weekly, monthly))
            ResetMission(eType);

        foreach (var eType in Lacking(loop, challenge, attend, newbie_attend))
            CreateMission(eType);

        // The last run may have ended between an exploration's reward and its next draw.
        GetMissionBase(advloop).FindAll(vMission => vMission.a_bRewarded).ForEach(ResetStageLoopMission);
        if (m_vMissions.Count > iHeld)
            yield return Account.DoAPI_MISSIONS_UPDATE(null);
    }

    /// <summary>Draws a new daily, weekly or monthly set.</summary>
    public void ResetMission(KQ_MissionType eType)
    {
        var vRows = RowsOf(eType).FindAll(vData => vData.a_vCondition.Count > 0);
        var vSet = vRows.FindAll(CountsOtherMissions);
        var vAdventures = vRows.Except(vSet).Where(vData => eType == daily && vData.a_btStageType == 0).ToList();
        var vCandidates = vRows.Except(vSet).Except(vAdventures).Where(IsWithinReach).ToList();
        if (vAdventures.Count > 0)
        {
            // The last of several is kept out of the draw.
            vSet.Add(vAdventures[KQ_Util.Random(vAdventures.Count - 1)]);
        }

        if (vSet.Count < m_iMAX_MISSION)
        {
            var vDrawn = KQ_Util.Pick([.. vCandidates.Select(vData => (int)vData.a_fRate)], m_iMAX_MISSION - vSet.Count)
                ?? [];
            vSet.AddRange(vDrawn.Select(iIndex => vCandidates[iIndex]));
        }

        foreach (var (iPlace, vMission) in Replace(eType, vSet).Index())
        {
            vMission.a_lGUID = FirstGUIDOf(eType) + iPlace;
            vMission.a_lCreateTick = ResetTicks(eType, Account.GetServerDateNow());
        }
    }

    /// <summary>Gives the account every mission of a type. A calendar begins with today's attendance.</summary>
    public void CreateMission(KQ_MissionType eType)
    {
        foreach (var vMission in Replace(eType, RowsOf(eType)))
        {
            if (eType == newbie_attend && !KQ_AccountCtrl.IsNewbie)
            {
                vMission.a_bComplete = vMission.a_bRewarded = true;
            }
            else if (vMission.a_vMissionData.a_iID is m_iATTEND_START_ID or m_iNEWBIE_ATTEND_START_ID)
            {
                vMission.a_bComplete = true;
                vMission.a_lCreateTick = ResetTicks(eType, Account.GetServerDateNow());
            }
        }
    }

    public void RemoveMissions(KQ_MissionType eType) => Replace(eType, []);

    /// <summary>Draws the mission that counts the clears of a stage.</summary>
    public void AddStageLoopMission(byte btSlot, int iStageID)
    {
        if (Account.GetCharacterDB()?.GetStageDB(iStageID)?.a_vStageData != null && DrawExploration() is { } vData)
        {
            m_vMissions.Add(new(vData) { a_lGUID = ExplorationGUID(btSlot, iStageID), a_bUpdate = true });
            Reindex();
        }
    }

    /// <summary>Draws the next goal of an exploration that has paid. The clears left over count towards it.</summary>
    public void ResetStageLoopMission(KQ_MissionBase vMission)
    {
        var iProgress = vMission.a_iProgressValue;
        vMission.Initialize(DrawExploration() ?? vMission.a_vMissionData);
        vMission.a_vProgressCondition?.a_iProgressValue = iProgress;
        (vMission.a_bComplete, vMission.a_bRewarded, vMission.a_bUpdate) = (
            iProgress >= vMission.a_vMissionData.a_iGoal,
            false,
            true
        );
        Reindex();
    }

    public void ResetTimeNOW(long lTicks) => m_vDateTime = new DateTime(Math.Clamp(lTicks, 0, DateTime.MaxValue.Ticks));

    /// <summary>
    /// Draws the sets whose time is up and counts the day's attendance. Both go out with the next update.
    /// </summary>
    public void CheckMissionResetTime()
    {
        foreach (var eType in (ReadOnlySpan<KQ_MissionType>)[daily, weekly, monthly])
        {
            if (GetMissionBase(eType).Exists(HasRunOut))
                ResetMission(eType);
        }

        if (GetMission(attend, m_iATTEND_END_ID) is { a_bRewarded: true } vLastDay && HasRunOut(vLastDay))
            CreateMission(attend);

        foreach (var eType in (ReadOnlySpan<KQ_MissionType>)[attend, newbie_attend])
        {
            if (GetMissionBase(eType).Find(vDay => !vDay.a_bComplete && HasRunOut(vDay)) is { } vToday)
                vToday.a_bComplete = vToday.a_bUpdate = true;
        }

        CheckCompleteArchive();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vMissions.Count == 0)
            return;

        var dtBefore = m_vDateTime;
        m_vDateTime = Account.GetServerDateNow();
        if (m_vDateTime.Date != dtBefore.Date)
            CheckMissionResetTime();
    }

    /// <summary>The service draws with it too, for an exploration that it has paid.</summary>
    public static KQ_MissionData? DrawExploration()
    {
        var vRows = RowsOf(advloop).FindAll(vData => vData.a_vCondition.Count > 0);
        return KQ_Util.Pick([.. vRows.Select(vData => (int)vData.a_fRate)], 1) is [var iIndex, ..]
            ? vRows[iIndex]
            : null;
    }

    private static List<KQ_MissionData> RowsOf(KQ_MissionType eType) =>
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(vData => vData.a_eMissionType == eType),
        ];

    private static bool CountsOtherMissions(KQ_MissionData vData) =>
        (vData.a_eMissionType, vData.a_vCondition[0].a_eConditionType)
            is
                (daily or weekly, dailymission_complete)
                or
                (weekly or monthly, weeklymission_complete);

    private static bool IsWithinReach(KQ_MissionData vData) =>
        vData.a_iStageID <= (vData.a_eMissionType == daily ? LastUngatedStageID : 0)
        || Account.GetCharDB(Account.a_btSlotIndex)?.a_dicSTAGEs.GetValueOrDefault(GateOf(vData))?.IsCleared == true;

    // For what leaves no record of a clear, the stage that opens it stands in.
    private static int GateOf(KQ_MissionData vData) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vData.a_iStageID)
            is { a_vRequired: { } vOpener } vStage
        && !StageMode.Get(vStage).RecordsClears
            ? vOpener.a_iID
            : vData.a_iStageID;

    private bool HasRunOut(KQ_MissionBase vMission) =>
        m_vDateTime >= EndOf(vMission.a_vMissionData.a_eMissionType, vMission.a_lCreateTick);

    private IEnumerable<KQ_MissionType> Lacking(params KQ_MissionType[] vTypes) =>
        vTypes.Where(eType => GetMissionBase(eType).Count == 0);

    private List<KQ_MissionBase> Replace(KQ_MissionType eType, List<KQ_MissionData> vRows)
    {
        var vList = vRows.ConvertAll(vData => new KQ_MissionBase(vData) { a_bUpdate = true });
        m_vMissions.RemoveAll(vMission => vMission.a_vMissionData.a_eMissionType == eType);
        m_vMissions.AddRange(vList);
        Reindex();
        return vList;
    }
}
