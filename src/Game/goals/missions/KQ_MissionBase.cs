namespace Orvane.Game;

/// <summary>A mission of the account, with its progress.</summary>
public sealed class KQ_MissionBase
{
    /// <summary>
    /// The ID of an exploration, which is a mission that counts the clears of one stage, is the ID of the stage times
    /// this, plus the slot of the hero.
    /// </summary>
    public const int m_iDIV_ADVLOOP_GUID_ID = 10;

    public KQ_MissionBase(KQ_MissionData vData)
    {
        a_lGUID = vData.a_iID;
        Initialize(vData);
    }

    public KQ_MissionData a_vMissionData { get; private set; } = null!;

    public KQ_MissionConditionBase[] a_vCondition { get; private set; } = [];

    /// <summary>
    /// The condition whose count is the progress of the mission. The other conditions only decide what is counted.
    /// </summary>
    public KQ_MissionConditionBase? a_vProgressCondition { get; private set; }

    public long a_lGUID { get; set; }

    public bool a_bComplete { get; set; }

    public bool a_bRewarded { get; set; }

    public long a_lCreateTick { get; set; }

    /// <summary>True if the progress must still be sent to the service.</summary>
    public bool a_bUpdate { get; set; }

    public int a_iProgressValue => a_vProgressCondition?.a_iProgressValue ?? 0;

    /// <summary>True if the mission is complete and its reward was claimed.</summary>
    public bool a_bFinished => a_bComplete && a_bRewarded;

    /// <summary>True if the previous mission is finished, or there is none.</summary>
    public bool a_bLinkRewarded
    {
        get
        {
            var vPrevious = KQ_MissionMGR.a_inst.GetMission(
                a_vMissionData.a_eMissionType,
                a_vMissionData.a_iLinkMission
            );
            return vPrevious == null || vPrevious.a_bFinished;
        }
    }

    /// <summary>True if the player can claim the reward now.</summary>
    public bool a_bClaimable => a_bComplete && !a_bRewarded && a_bLinkRewarded;

    /// <summary>The stage whose clears are counted. Only for explorations.</summary>
    public int a_iStageID => (int)(a_lGUID / m_iDIV_ADVLOOP_GUID_ID);

    public int a_iRewardValue => a_vMissionData.GetRewardValue(Character?.GetStageDB(a_iStageID)?.a_vStageData);

    /// <summary>
    /// Values for the title's format. These are the goal and the value of the second condition, such as a grade. If the
    /// mission is about an ancient set, they are the name of that set and the goal.
    /// </summary>
    public object[] a_vTitleValues
    {
        get
        {
            var bIsAboutAncientSet =
                a_vMissionData.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null;
            if (bIsAboutAncientSet)
                return [Localization.Get(AncientSetKey()), a_vMissionData.a_iGoal];

            var vFilter = Array.Find(a_vCondition, vCondition => vCondition != a_vProgressCondition);
            return [a_vMissionData.a_iGoal, vFilter?.a_vConditionData.a_iGoalCount ?? 0];
        }
    }

    private static KQ_CharacterDB? Character => Account.GetCharacterDB();

    /// <summary>Turns this into the mission of a row of the table, without any progress.</summary>
    public void Initialize(KQ_MissionData vData)
    {
        a_vMissionData = vData;
        SetConditionData(vData.a_vCondition);
    }

    /// <summary>Reads the state of the mission from a reply of the service.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        a_lGUID = KQ_JSONCtrl.GetLONG(vDATA, "GUID");
        a_bComplete = KQ_JSONCtrl.GetBYTE(vDATA, "Complete") == 1;
        a_bRewarded = KQ_JSONCtrl.GetBYTE(vDATA, "Rewarded") == 1;
        a_lCreateTick = KQ_JSONCtrl.GetLONG(vDATA, "CreateTick");
        a_vProgressCondition?.a_iProgressValue = KQ_JSONCtrl.GetINT(vDATA, "Progress");

        // The manager remembers this as the last day that it has seen. If today is another day, it draws new missions.
        if (a_vMissionData.a_eMissionType == KQ_MissionType.daily)
            KQ_MissionMGR.a_inst.ResetTimeNOW(a_lCreateTick);
    }

    /// <summary>Applies the state of the mission that the service has sent.</summary>
    /// <param name="bKeepsCount">
    /// True if this client may have counted more than the service knows. Then the higher progress stays, and is sent
    /// with the next update.
    /// </param>
    public void ApplyRow(KQ_MissionData vData, JsonNode vRow, bool bKeepsCount)
    {
        if (vData != a_vMissionData)
            Initialize(vData);

        var iOwnProgress = a_iProgressValue;
        var bOwnComplete = a_bComplete;
        var lOwnCreateTick = a_lCreateTick;
        FromJSON(vRow);

        // A mission of a new day has a new start time, and its count begins again.
        var bIsSamePeriod = lOwnCreateTick == a_lCreateTick;
        var bHasCountedMore = bKeepsCount && bIsSamePeriod && iOwnProgress > a_iProgressValue;
        a_bUpdate = bHasCountedMore;
        if (bHasCountedMore)
        {
            a_vProgressCondition!.a_iProgressValue = iOwnProgress;
            a_bComplete = bOwnComplete;
        }
    }

    /// <summary>
    /// Creates the row with which the progress is sent. The service names its columns "v2", "v3" and so on.
    /// <see cref="KQ_AccountCtrl"/> adds the first ones, which say who sends the row.
    /// </summary>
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
        a_vProgressCondition = Array.Find(a_vCondition, vCondition =>
            vCondition.a_vConditionData == a_vMissionData.a_vProgressCondition
        );
    }

    /// <summary>
    /// Returns the text key for the name of the hero's ancient set, or a general name if they have none.
    /// </summary>
    private static string AncientSetKey()
    {
        var iSetGroup = Character?.a_vAncientForce?.a_iSetGroupID ?? 0;
        return KQ_ItemGroupData.GetItemGroupData(iSetGroup)?.a_strNameSetKey ?? "text_key_ui_ancient_sign";
    }
}

/// <summary>
/// Sorts missions for a list: first those whose reward can be claimed, then the others by progress, and finished
/// missions last.
/// </summary>
public sealed class KQ_SortMISSION : IComparer<KQ_MissionBase>
{
    public int Compare(KQ_MissionBase? x, KQ_MissionBase? y) =>
        x == null || y == null ? 0 : SortKeyOf(x).CompareTo(SortKeyOf(y));

    // Values are compared from left to right. False comes before true.
    private static (bool, bool, int, int) SortKeyOf(KQ_MissionBase vMission) =>
        (vMission.a_bRewarded, !vMission.a_bComplete, -vMission.a_iProgressValue, vMission.a_vMissionData.a_iID);
}

/// <summary>Progress of one condition of a mission.</summary>
public sealed class KQ_MissionConditionBase(KQ_MissionConditionData vData)
{
    public KQ_MissionConditionData a_vConditionData => vData;

    public int a_iProgressValue { get; set; }

    /// <summary>
    /// What was counted since <see cref="KQ_MissionMGR.ProgressMission"/> last added it to the progress.
    /// </summary>
    public int a_iVirtualValue { get; set; }
}
