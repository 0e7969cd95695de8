namespace Orvane.Game;

/// <summary>A mission that the account holds.</summary>
public sealed class KQ_MissionBase
{
    /// <summary>The GUID of an exploration is its stage times this, plus the slot.</summary>
    public const int m_iDIV_ADVLOOP_GUID_ID = 10;

    public KQ_MissionBase(KQ_MissionData vData)
    {
        a_lGUID = vData.a_iID;
        Initialize(vData);
    }

    public KQ_MissionData a_vMissionData { get; private set; } = null!;

    public KQ_MissionConditionBase[] a_vCondition { get; private set; } = [];

    public KQ_MissionConditionBase? a_vProgressCondition { get; private set; }

    public long a_lGUID { get; set; }

    public bool a_bComplete { get; set; }

    public bool a_bRewarded { get; set; }

    /// <summary>The player has been asked about its reward, and knows where to find it.</summary>
    public bool a_bPutOff { get; set; }

    public long a_lCreateTick { get; set; }

    /// <summary>Changed since the service last confirmed it.</summary>
    public bool a_bUpdate { get; set; }

    public int a_iProgressValue => a_vProgressCondition?.a_iProgressValue ?? 0;

    public bool a_bFinished => a_bComplete && a_bRewarded;

    /// <summary>The mission before this one is done with, or there is none.</summary>
    public bool a_bLinkRewarded =>
        KQ_MissionMGR.a_inst.GetMission(a_vMissionData.a_eMissionType, a_vMissionData.a_iLinkMission)?.a_bFinished
        ?? true;

    public bool a_bClaimable => a_bComplete && !a_bRewarded && a_bLinkRewarded;

    /// <summary>The stage of an exploration.</summary>
    public int a_iStageID => (int)(a_lGUID / m_iDIV_ADVLOOP_GUID_ID);

    public int a_iRewardValue => a_vMissionData.GetRewardValue(Character?.GetStageDB(a_iStageID)?.a_vStageData);

    /// <summary>
    /// What the title's key is formatted with: the goal, or the ancient set that is collected, and then the filter.
    /// </summary>
    public object[] a_vTitleValues =>
        a_vMissionData.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null
            ? [Localization.Get(AncientSetKey()), a_vMissionData.a_iGoal]
            :
            [
                a_vMissionData.a_iGoal,
                Array.Find(a_vCondition, vOne => vOne != a_vProgressCondition)?.a_vConditionData.a_iGoalCount ?? 0,
            ];

    private static KQ_CharacterDB? Character => Account.GetCharacterDB();

    /// <summary>Makes it a mission of that row, with no progress.</summary>
    public void Initialize(KQ_MissionData vData)
    {
        a_vMissionData = vData;
        SetConditionData(vData.a_vCondition);
    }

    public void FromJSON(JsonNode vDATA)
    {
        a_lGUID = KQ_JSONCtrl.GetLONG(vDATA, "GUID");
        a_bComplete = KQ_JSONCtrl.GetBYTE(vDATA, "Complete") == 1;
        a_bRewarded = KQ_JSONCtrl.GetBYTE(vDATA, "Rewarded") == 1;
        a_lCreateTick = KQ_JSONCtrl.GetLONG(vDATA, "CreateTick");
        a_vProgressCondition?.a_iProgressValue = KQ_JSONCtrl.GetINT(vDATA, "Progress");

        // The date watch then sees a change of date if the set is not today's.
        if (a_vMissionData.a_eMissionType == KQ_MissionType.daily)
            KQ_MissionMGR.a_inst.ResetTimeNOW(a_lCreateTick);
    }

    /// <summary>Becomes what the service holds.</summary>
    /// <param name="bKeepsCount">The row may be behind what has been counted; that then waits to be sent.</param>
    public void Take(KQ_MissionData vData, JsonNode vRow, bool bKeepsCount)
    {
        if (vData != a_vMissionData)
            Initialize(vData);

        var (iProgress, bComplete, lTick) = (a_iProgressValue, a_bComplete, a_lCreateTick);
        FromJSON(vRow);
        a_bPutOff &= a_bComplete && !a_bRewarded;
        a_bUpdate = bKeepsCount && lTick == a_lCreateTick && iProgress > a_iProgressValue;
        if (a_bUpdate)
            (a_vProgressCondition!.a_iProgressValue, a_bComplete) = (iProgress, bComplete);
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

    private void SetConditionData(List<KQ_MissionConditionData> vRows)
    {
        a_vCondition = [.. vRows.Select(vRow => new KQ_MissionConditionBase(vRow))];
        a_vProgressCondition = Array.Find(a_vCondition, vOne =>
            vOne.a_vConditionData == a_vMissionData.a_vProgressCondition
        );
    }

    private static string AncientSetKey() =>
        KQ_ItemGroupData.GetItemGroupData(Character?.a_vAncientForce?.a_iSetGroupID ?? 0)?.a_strNameSetKey
        ?? "text_key_ui_ancient_sign";
}

/// <summary>
/// The order of a list: what can be claimed, what is furthest along, and at the end what is done with.
/// </summary>
public sealed class KQ_SortMISSION : IComparer<KQ_MissionBase>
{
    public int Compare(KQ_MissionBase? x, KQ_MissionBase? y) => x == null || y == null ? 0 : Rank(x).CompareTo(Rank(y));

    private static (bool, bool, int, int) Rank(KQ_MissionBase vMission) =>
        (vMission.a_bRewarded, !vMission.a_bComplete, -vMission.a_iProgressValue, vMission.a_vMissionData.a_iID);
}

/// <summary>How far one condition of a held mission has come.</summary>
public sealed class KQ_MissionConditionBase(KQ_MissionConditionData vData)
{
    public KQ_MissionConditionData a_vConditionData => vData;

    public int a_iProgressValue { get; set; }

    /// <summary>What has been counted since the last commit.</summary>
    public int a_iVirtualValue { get; set; }
}
