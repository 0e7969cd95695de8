using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

// Creates the missions of the account. Daily, weekly and monthly missions are drawn at random. Of the other types, the
// account gets all missions in the table.
public partial class KQ_MissionMGR
{
    /// <summary>Number of daily, weekly or monthly missions in a set.</summary>
    public const int m_iMAX_MISSION = 5;
    public const int m_iATTEND_START_ID = 50001;
    public const int m_iATTEND_END_ID = 50028;
    public const int m_iNEWBIE_ATTEND_START_ID = 60001;

    // Distance between the IDs of two types of missions.
    private const int IDsPerType = 100;

    // Daily missions with a stage up to this ID can be drawn before the player has cleared that stage.
    private const int LastFreeStageID = 40099;

    // Server time in the last frame.
    private DateTime m_vDateTime;

    /// <summary>Returns the ID of the first mission in a set. The other missions have the next IDs.</summary>
    public static int FirstGUIDOf(KQ_MissionType eType) => ((int)eType + 1) * IDsPerType + 1;

    /// <summary>Returns the ID of the mission that counts a hero's clears of a stage.</summary>
    public static long ExplorationGUID(int iSlot, int iStageID) =>
        (long)iStageID * KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID + iSlot;

    /// <summary>
    /// Returns when the period of missions that are created now begins, in ticks. For weekly missions this is the
    /// Tuesday of the same week, which is still to come on a Sunday or Monday.
    /// </summary>
    public static long ResetTicks(KQ_MissionType eType, DateTime dtNow) =>
        eType switch
        {
            daily or attend or newbie_attend => dtNow.Date.Ticks,
            weekly => dtNow.Date.AddDays(DayOfWeek.Tuesday - dtNow.DayOfWeek).Ticks,
            monthly => dtNow.Date.AddDays(1 - dtNow.Day).Ticks,
            _ => 0,
        };

    /// <summary>
    /// Returns when the period of a mission ends. Returns the highest time for missions without an end, and for
    /// calendar days that have not begun.
    /// </summary>
    public static DateTime EndOf(KQ_MissionType eType, long lCreateTick)
    {
        // If the start is in the last year that a DateTime can have, adding a period to it could throw.
        var bHasStart = lCreateTick > 0;
        var bIsInLastYear = lCreateTick > DateTime.MaxValue.AddYears(-1).Ticks;
        if (!bHasStart || bIsInLastYear)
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

    /// <summary>
    /// Creates the types of missions that the account does not have yet, and sends them to the service.
    /// </summary>
    public IEnumerator CreateArchive()
    {
        var iOldCount = m_vMissions.Count;

        // Of these types, the account gets a few missions at random.
        foreach (var eType in WithoutMissions(daily, weekly, monthly))
            ResetMission(eType);

        // Of these types, the account gets all missions.
        foreach (var eType in WithoutMissions(loop, challenge, attend, newbie_attend))
            CreateMission(eType);

        // Draw the next goal of explorations whose reward was paid. Normally, this happens right after the claim, but
        // the game may have been closed before.
        foreach (var vMission in GetMissionBase(advloop).FindAll(vMission => vMission.a_bRewarded))
            ResetStageLoopMission(vMission);

        // Without new missions, the next update is early enough for the goals of explorations.
        if (m_vMissions.Count > iOldCount)
            yield return Account.DoAPI_MISSIONS_UPDATE(onFinish: null);
    }

    /// <summary>
    /// Draws a new set of daily, weekly or monthly missions. It contains the mission that counts the others, one
    /// adventure mission if it is a daily set, and missions that are drawn by their rates.
    /// </summary>
    public void ResetMission(KQ_MissionType eType)
    {
        // A mission without conditions could never be completed.
        var vRows = RowsOf(eType).FindAll(vData => vData.a_vCondition.Count > 0);
        var vSet = vRows.FindAll(CountsOtherMissions);
        var vOthers = vRows.Except(vSet).ToList();
        var vAdventures = eType == daily ? vOthers.FindAll(IsAdventure) : [];
        var vCandidates = vOthers.Except(vAdventures).Where(IsWithinReach).ToList();

        if (vAdventures.Count > 0)
            vSet.Add(DrawAdventure(vAdventures));

        if (vSet.Count < m_iMAX_MISSION)
            vSet.AddRange(DrawByRate(vCandidates, m_iMAX_MISSION - vSet.Count));

        BeginPeriod(eType, ReplaceMissions(eType, vSet));
    }

    /// <summary>
    /// Draws one of the adventure missions. It is a rule of the game that the last one is never drawn, unless it is the
    /// only one.
    /// </summary>
    private static KQ_MissionData DrawAdventure(List<KQ_MissionData> vAdventures)
    {
        // Random excludes its upper limit.
        var iLast = vAdventures.Count - 1;
        return vAdventures[KQ_Util.Random(iLast)];
    }

    /// <summary>Gives new missions their ids and the start of the current day, week or month.</summary>
    private static void BeginPeriod(KQ_MissionType eType, List<KQ_MissionBase> vMissions)
    {
        for (var i = 0; i < vMissions.Count; i++)
        {
            vMissions[i].a_lGUID = FirstGUIDOf(eType) + i;
            vMissions[i].a_lCreateTick = ResetTicks(eType, Account.GetServerDateNow());
        }
    }

    /// <summary>
    /// Gives the account all missions of a type. In an attendance calendar, the first day is complete at once. If the
    /// player is not new any more, the whole calendar for new players counts as claimed.
    /// </summary>
    public void CreateMission(KQ_MissionType eType)
    {
        var bIsMissedCalendar = eType == newbie_attend && !KQ_AccountCtrl.IsNewbie;
        foreach (var vMission in ReplaceMissions(eType, RowsOf(eType)))
        {
            var bIsFirstDay = vMission.a_vMissionData.a_iID is m_iATTEND_START_ID or m_iNEWBIE_ATTEND_START_ID;
            if (bIsMissedCalendar)
            {
                vMission.a_bComplete = true;
                vMission.a_bRewarded = true;
            }
            else if (bIsFirstDay)
            {
                // Its period is today. The other days get a period when they begin.
                vMission.a_bComplete = true;
                vMission.a_lCreateTick = ResetTicks(eType, Account.GetServerDateNow());
            }
        }
    }

    public void RemoveMissions(KQ_MissionType eType) => ReplaceMissions(eType, []);

    /// <summary>Draws an exploration, which counts the clears of a stage, for the hero in a slot.</summary>
    public void AddStageLoopMission(byte btSlot, int iStageID)
    {
        if (Account.GetCharacterDB()?.GetStageDB(iStageID)?.a_vStageData == null)
            return;

        var vData = DrawExploration();
        if (vData == null)
            return;

        m_vMissions.Add(new(vData) { a_lGUID = ExplorationGUID(btSlot, iStageID), a_bUpdate = true });
        Reindex();
    }

    /// <summary>
    /// Draws the next goal of an exploration after its reward was paid. Clears that were not needed for the last goal
    /// count for the next one.
    /// </summary>
    public void ResetStageLoopMission(KQ_MissionBase vMission)
    {
        var iProgress = vMission.a_iProgressValue;
        vMission.Initialize(DrawExploration() ?? vMission.a_vMissionData);
        vMission.a_vProgressCondition?.a_iProgressValue = iProgress;
        vMission.a_bComplete = iProgress >= vMission.a_vMissionData.a_iGoal;
        vMission.a_bRewarded = false;
        vMission.a_bUpdate = true;
        Reindex();
    }

    /// <summary>
    /// Sets the time that counts as the last frame. If that was on another day, <see cref="CheckMissionResetTime"/>
    /// runs in the next frame.
    /// </summary>
    public void ResetTimeNOW(long lTicks) => m_vDateTime = new DateTime(Math.Clamp(lTicks, 0, DateTime.MaxValue.Ticks));

    /// <summary>
    /// Runs when a new day has begun. Draws new missions if their period has ended, and completes today in the
    /// attendance calendars. The changes are sent with the next update.
    /// </summary>
    public void CheckMissionResetTime()
    {
        foreach (var eType in (ReadOnlySpan<KQ_MissionType>)[daily, weekly, monthly])
        {
            if (GetMissionBase(eType).Exists(HasRunOut))
                ResetMission(eType);
        }

        // The attendance calendar begins again on the day after its last reward was claimed.
        var vLastDay = GetMission(attend, m_iATTEND_END_ID);
        if (vLastDay is { a_bRewarded: true } && HasRunOut(vLastDay))
            CreateMission(attend);

        CompleteTodayIn(attend);
        CompleteTodayIn(newbie_attend);

        // Update the mark on the mission button.
        CheckCompleteArchive();
    }

    /// <summary>
    /// Completes the current day of an attendance calendar. The player has claimed the day before it, for example on a
    /// Monday, so this one is complete as soon as that Monday is over.
    /// </summary>
    private void CompleteTodayIn(KQ_MissionType eCalendar)
    {
        var vToday = GetMissionBase(eCalendar).Find(vDay => !vDay.a_bComplete && HasRunOut(vDay));
        if (vToday == null)
            return;

        vToday.a_bComplete = true;
        vToday.a_bUpdate = true;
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

    /// <summary>
    /// Draws the goal of an exploration. The service also uses this method, when it has paid the reward for the last
    /// goal.
    /// </summary>
    public static KQ_MissionData? DrawExploration()
    {
        var vRows = RowsOf(advloop).FindAll(vData => vData.a_vCondition.Count > 0);
        return DrawByRate(vRows, iCount: 1).FirstOrDefault();
    }

    /// <summary>Draws a number of missions. The higher the rate of a mission, the more likely it is drawn.</summary>
    private static IEnumerable<KQ_MissionData> DrawByRate(List<KQ_MissionData> vRows, int iCount)
    {
        var vRates = vRows.Select(vData => (int)vData.a_fRate).ToArray();
        var vDrawn = KQ_Util.Pick(vRates, iCount) ?? [];
        return vDrawn.Select(iIndex => vRows[iIndex]);
    }

    /// <summary>Returns all missions of a type in the table.</summary>
    private static List<KQ_MissionData> RowsOf(KQ_MissionType eType) =>
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(vData => vData.a_eMissionType == eType),
        ];

    /// <summary>Returns whether a mission counts how many other missions are finished.</summary>
    private static bool CountsOtherMissions(KQ_MissionData vData) =>
        vData.a_vCondition[0].a_eConditionType switch
        {
            dailymission_complete => vData.a_eMissionType is daily or weekly,
            weeklymission_complete => vData.a_eMissionType is weekly or monthly,
            _ => false,
        };

    /// <summary>Returns whether a daily mission is about stages of the adventure.</summary>
    private static bool IsAdventure(KQ_MissionData vData) => vData.a_btStageType == 0;

    /// <summary>
    /// Returns whether a mission can be drawn for the selected hero. Daily missions need a stage that the hero has
    /// cleared. For the others, there is enough time to get to a stage that the hero has never opened.
    /// </summary>
    private static bool IsWithinReach(KQ_MissionData vData)
    {
        var bIsDaily = vData.a_eMissionType == daily;
        if (vData.a_iStageID <= (bIsDaily ? LastFreeStageID : 0))
            return true;

        if (Account.GetCharDB(Account.a_btSlotIndex) is not { } vHero)
            return false;

        var vRecord = vHero.a_dicSTAGEs.GetValueOrDefault(RequiredStageOf(vData));
        return vRecord == null ? !bIsDaily : vRecord.IsCleared;
    }

    /// <summary>
    /// Returns the stage that a hero must have cleared before a mission can be drawn. Some stages do not record that
    /// they were cleared. For those, it is the stage that unlocks them.
    /// </summary>
    private static int RequiredStageOf(KQ_MissionData vData)
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vData.a_iStageID);
        var vUnlockedBy = vStage?.a_vRequired;
        if (vUnlockedBy == null || StageMode.Get(vStage!).RecordsClears)
            return vData.a_iStageID;

        return vUnlockedBy.a_iID;
    }

    /// <summary>Returns whether the period of a mission has ended.</summary>
    private bool HasRunOut(KQ_MissionBase vMission) =>
        m_vDateTime >= EndOf(vMission.a_vMissionData.a_eMissionType, vMission.a_lCreateTick);

    /// <summary>Returns those of the types of which the account has no missions.</summary>
    private IEnumerable<KQ_MissionType> WithoutMissions(params KQ_MissionType[] vTypes) =>
        vTypes.Where(eType => GetMissionBase(eType).Count == 0);

    /// <summary>Replaces all missions of a type with new ones, and returns them.</summary>
    private List<KQ_MissionBase> ReplaceMissions(KQ_MissionType eType, List<KQ_MissionData> vRows)
    {
        var vNew = vRows.ConvertAll(vData => new KQ_MissionBase(vData) { a_bUpdate = true });
        m_vMissions.RemoveAll(vMission => vMission.a_vMissionData.a_eMissionType == eType);
        m_vMissions.AddRange(vNew);
        Reindex();
        return vNew;
    }
}
