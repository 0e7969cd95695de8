/*
 * Holds the state of an account's missions, pairing a row of the mission table with completion,
 * reward and progress. Construction builds the conditions from the row and picks the one whose
 * progress stands for the mission. FromJSON and ToAPI carry that state from and to the service,
 * with the progress of this one condition only; setting and clearing a_bUpdate is left to the
 * callers.
 */
namespace Orvane.Game;

/// <summary>A mission that the account holds.</summary>
public sealed class KQ_MissionBase
{
    public KQ_MissionBase(KQ_MissionData vData)
    {
        a_vMissionData = vData;
        a_lGUID = vData.a_iID;
        // Built once from the row, so the table's conditions must have been arranged before; a
        // later change to the row's list does not reach this mission.
        a_vCondition = [.. vData.a_vCondition.Select(vCondition => new KQ_MissionConditionBase(vCondition))];
        // The last condition flagged a_bProgress wins, otherwise the first is taken; a row without
        // conditions gives null, and progress then reads as 0.
        a_vProgressCondition = a_vCondition.LastOrDefault(vCondition => vCondition.a_vConditionData.a_bProgress)
            ?? a_vCondition.FirstOrDefault();
    }

    public KQ_MissionData a_vMissionData { get; }

    public IReadOnlyList<KQ_MissionConditionBase> a_vCondition { get; }

    public KQ_MissionConditionBase? a_vProgressCondition { get; }

    /// <summary>
    /// Starts as the table ID; a drawn set replaces it with a number built from type and place.
    /// </summary>
    public long a_lGUID { get; set; }

    public bool a_bComplete { get; set; }

    public bool a_bRewarded { get; set; }

    public long a_lCreateTick { get; set; }

    /// <summary>Changed since the service last confirmed it.</summary>
    public bool a_bUpdate { get; set; }

    public int a_iProgressValue => a_vProgressCondition?.a_iProgressValue ?? 0;

    /// <summary>The mission that comes before it, if there is one, is complete and rewarded.</summary>
    public bool a_bLinkRewarded => KQ_MissionMGR.a_inst.GetMission(a_vMissionData.a_eMissionType, a_vMissionData.a_iLinkMission)
        is null or { a_bComplete: true, a_bRewarded: true };

    public void FromJSON(JsonNode vDATA)
    {
        a_lGUID = KQ_JSONCtrl.GetLONG(vDATA, "GUID");
        a_bComplete = KQ_JSONCtrl.GetBYTE(vDATA, "Complete") == 1;
        a_bRewarded = KQ_JSONCtrl.GetBYTE(vDATA, "Rewarded") == 1;
        a_lCreateTick = KQ_JSONCtrl.GetLONG(vDATA, "CreateTick");
        // Skipped if there is no condition to hold it.
        a_vProgressCondition?.a_iProgressValue = KQ_JSONCtrl.GetINT(vDATA, "Progress");
    }

    public JsonNode ToAPI()
    {
        var vRow = JsonNode.Object();
        KQ_JSONCtrl.SetString(vRow, "v4", a_lGUID);
        KQ_JSONCtrl.SetString(vRow, "v5", a_vMissionData.a_iID);
        KQ_JSONCtrl.SetString(vRow, "v6", a_bComplete ? 1 : 0);
        KQ_JSONCtrl.SetString(vRow, "v7", a_bRewarded ? 1 : 0);
        KQ_JSONCtrl.SetString(vRow, "v8", a_lCreateTick);
        KQ_JSONCtrl.SetString(vRow, "v9", a_iProgressValue);
        return vRow;
    }
}

/// <summary>How far one condition of a held mission has come.</summary>
public sealed class KQ_MissionConditionBase(KQ_MissionConditionData vData)
{
    public KQ_MissionConditionData a_vConditionData => vData;

    public int a_iProgressValue { get; set; }

    /// <summary>What has been counted since the last commit.</summary>
    public int a_iVirtualValue { get; set; }
}
