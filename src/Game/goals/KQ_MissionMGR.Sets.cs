/*
 * Fills the account's mission list from the mission table. CreateArchive finds the types without
 * any mission, has ResetMission draw the periodic sets and CreateMission copy all rows of the
 * others, and then sends the result. Both go through Replace, which swaps out a type's missions
 * and marks the new ones as changed; called alone, they send nothing. The table's conditions must
 * be arranged beforehand.
 */
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

// Where an account's missions come from: a drawn set for each period, and the whole table for the others.
public partial class KQ_MissionMGR
{
    private const int m_iMAX_MISSION = 5;
    private const int GUIDsOfASet = 100;
    private const int FirstAttendID = 50001;
    private const int FirstNewbieAttendID = 60001;
    private const int LastUngatedStageID = 40099;

    /// <summary>Creates the lists that the account lacks and has the service keep them.</summary>
    public IEnumerator CreateArchive()
    {
        var iHeld = m_vMissions.Count;
        foreach (var eType in Lacking(daily, weekly, monthly))
            ResetMission(eType);

        foreach (var eType in Lacking(loop, challenge, attend, newbie_attend))
            CreateMission(eType);

        if (m_vMissions.Count > iHeld)
            yield return Account.DoAPI_MISSIONS_UPDATE(null);
    }

    /// <summary>Draws a new daily, weekly or monthly set.</summary>
    public void ResetMission(KQ_MissionType eType)
    {
        // Rows without conditions are left out, because CountsOtherMissions reads the first one.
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
            // Fills the set up to five: with one counting mission and one adventure, three are
            // drawn. The cast drops fractions, so a rate of 2.9 weighs 2.
            var vDrawn = KQ_Util.Pick([.. vCandidates.Select(vData => (int)vData.a_fRate)], m_iMAX_MISSION - vSet.Count) ?? [];
            vSet.AddRange(vDrawn.Select(iIndex => vCandidates[iIndex]));
        }

        foreach (var (iPlace, vMission) in Replace(eType, vSet).Index())
        {
            // Numbers a set within its type's own range: a type of value 2 gets 301, 302 and so
            // on, without overlap up to 100 missions.
            vMission.a_lGUID = ((int)eType + 1) * GUIDsOfASet + iPlace + 1;
            vMission.a_lCreateTick = ResetTicks(eType);
        }
    }

    /// <summary>Gives the account every mission of a type. A calendar begins with today's attendance.</summary>
    public void CreateMission(KQ_MissionType eType)
    {
        foreach (var vMission in Replace(eType, RowsOf(eType)))
        {
            // For an account that is not a newbie the whole newbie calendar counts as done and
            // rewarded; otherwise only the first day is complete, with its reward still open.
            if (eType == newbie_attend && !KQ_AccountCtrl.IsNewbie)
                vMission.a_bComplete = vMission.a_bRewarded = true;
            else if ((eType, vMission.a_vMissionData.a_iID) is (attend, FirstAttendID) or (newbie_attend, FirstNewbieAttendID))
            {
                vMission.a_bComplete = true;
                vMission.a_lCreateTick = ResetTicks(eType);
            }
        }
    }

    /// <summary>When the period of a list that is made today begins; a week's begins on its Tuesday.</summary>
    public long ResetTicks(KQ_MissionType eType)
    {
        var dtToday = Account.GetServerDateNow().Date;
        // On a Thursday, 2 - 4 goes back two days; on the 15th, 1 - 15 leads back to the 1st. Loop
        // and challenge have no period and get 0.
        return eType switch
        {
            daily or attend or newbie_attend => dtToday.Ticks,
            weekly => dtToday.AddDays(DayOfWeek.Tuesday - dtToday.DayOfWeek).Ticks,
            monthly => dtToday.AddDays(1 - dtToday.Day).Ticks,
            _ => 0,
        };
    }

    private static List<KQ_MissionData> RowsOf(KQ_MissionType eType) =>
        [.. KQ_GlobalChartMGR.a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission).Where(vData => vData.a_eMissionType == eType)];

    private static bool CountsOtherMissions(KQ_MissionData vData) => (vData.a_eMissionType, vData.a_vCondition[0].a_eConditionType)
        is (daily or weekly, dailymission_complete) or (weekly or monthly, weeklymission_complete);

    private static bool IsWithinReach(KQ_MissionData vData)
    {
        var bDaily = vData.a_eMissionType == daily;
        if (bDaily ? vData.a_iStageID <= LastUngatedStageID : vData.a_iStageID == 0)
            return true;

        // The current character's records decide the rest: without them the answer is no, and a
        // stage that has no record rules out a daily mission but not a weekly or monthly one.
        return Account.GetCharDB(Account.a_btSlotIndex)?.a_dicSTAGEs is { } vRecords
            && (vRecords.TryGetValue(vData.a_iStageID, out var vRecord) ? vRecord.a_eResult <= KQ_StageResult.NotBad : !bDaily);
    }

    /// <summary>
    /// Evaluated type by type while the caller's loop is adding missions; this works because Exists
    /// has finished before each addition.
    /// </summary>
    private IEnumerable<KQ_MissionType> Lacking(params KQ_MissionType[] vTypes) =>
        vTypes.Where(eType => !m_vMissions.Exists(vMission => vMission.a_vMissionData.a_eMissionType == eType));

    private List<KQ_MissionBase> Replace(KQ_MissionType eType, List<KQ_MissionData> vRows)
    {
        // The returned list holds the same objects as m_vMissions, so GUIDs and ticks set by the
        // callers reach the account's missions.
        var vList = vRows.ConvertAll(vData => new KQ_MissionBase(vData) { a_bUpdate = true });
        m_vMissions.RemoveAll(vMission => vMission.a_vMissionData.a_eMissionType == eType);
        m_vMissions.AddRange(vList);
        return vList;
    }
}
