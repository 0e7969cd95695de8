namespace Orvane.Game;

// Sends the progress of missions and claims their rewards.
public partial class KQ_AccountCtrl
{
    public virtual bool LoadMISSIONs(JsonNode? vDATA) => KQ_MissionMGR.a_inst.LoadMISSIONs(vDATA);

    /// <summary>Sends the progress of all missions that have changed.</summary>
    /// <param name="onFinish">Always runs at the end, even if the service has refused the update.</param>
    public IEnumerator DoAPI_MISSIONS_UPDATE(Callback? onFinish)
    {
        var vChanged = KQ_MissionMGR.a_inst.Missions.Where(vMission => vMission.a_bUpdate);
        var vRows = JsonNode.Array(vChanged.Select(vMission => AddSender(vMission.ToAPI())));
        if (vRows.Count > 0)
            yield return APIUpdate(STEP.API_MISSIONS_UPDATE, onFinish: null, Uri.EscapeDataString(vRows.ToString()));

        ExecDelegate(onFinish);
    }

    public void OnAPI_MISSIONS_UPDATE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE, STEP.API_COMMIT_UPDATE_MISSION);

    /// <summary>
    /// Handles the second reply to the progress, which contains the missions as the service has saved them.
    /// </summary>
    public void OnAPI_COMMIT_UPDATE_MISSION(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckUpdate(vRESULT, bERROR) || !CheckOrOfferRetry(bPassed: GetResultCode(vRESULT) == 0))
            return;

        var vRows = vRESULT.Rows("table1");
        if (!CheckOrOfferRetry(bPassed: vRows.Count > 0))
            return;

        KQ_MissionMGR.a_inst.ApplyRows(vRows, bAnswersUpdate: true);
        m_eSTEP = STEP.Next;
    }

    /// <summary>
    /// Claims the reward of a mission. The progress is sent before, because the service must know that the mission is
    /// complete. It is sent again afterwards, because the claim can also count for other missions.
    /// </summary>
    /// <param name="btElementIndex">
    /// The element that the player has chosen from a bundle, beginning with 1. Otherwise
    /// <see cref="KQ_MissionData.NoElement"/>.
    /// </param>
    /// <param name="onPaid">Runs when the player has got the reward.</param>
    public IEnumerator DoAPI_MISSION_GETREWARD(KQ_MissionBase vMission, byte btElementIndex, Action onPaid)
    {
        yield return SendProgress();

        // If sending has failed, the progress is still unsent. If the service has corrected it, the mission may not be
        // complete any more.
        var bHasUnsentProgress = vMission.a_bUpdate;
        if (bHasUnsentProgress || !vMission.a_bClaimable || GetCharacterDB() is not { } vCharacter)
            yield break;

        var vData = vMission.a_vMissionData;
        var bBringsItems = vData.a_eRewardType == KQ_MissionRewardType.item;
        if (bBringsItems && vCharacter.IsFullInventory(vData.a_iRewardValue))
        {
            PopupFullInventory(vData.a_iRewardValue);
            yield break;
        }

        yield return APIUpdate(
            STEP.API_MISSION_GETREWARD,
            onFinish: null,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            vMission.a_lGUID,
            vCharacter.a_lSerialNO,
            btElementIndex
        );

        // If the reply was lost, the account has been loaded again. Then the reward may have been paid, but this client
        // does not know what it was.
        if (!WasAccepted)
            yield break;

        onPaid();
        yield return SendProgress();
    }

    /// <summary>Adds to the progress of all missions what was counted until now, and sends it.</summary>
    private IEnumerator SendProgress()
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        return DoAPI_MISSIONS_UPDATE(onFinish: null);
    }

    public void OnAPI_MISSION_GETREWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                KQ_MissionMGR.a_inst.ApplyRows(vReply.Rows("table2"), bAnswersUpdate: false);
                ReadRewardCards(vReply["table3"], vReply["table4"]?[0], STEP.API_BEGIN_UPDATE);
            });

    /// <summary>
    /// Opens the window with the last reward, if that was an item or was drawn at random. Other rewards need no window.
    /// </summary>
    public void Mission_GetReward()
    {
        var vShop = KQ_ShopMGR.a_inst;
        vShop.a_vPurchaseGearGUID.Clear();
        vShop.a_vPurchaseGearGUID.AddRange(KQ_MissionCtrl.a_vLIST);

        var iCount = Math.Max(vShop.a_vPurchaseGearGUID.Count, vShop.a_vRandResourceItem.Count);
        if (iCount > 0)
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mission, SHOW_ACTION_TYPE.Achieve, iCount);
    }

    /// <summary>
    /// Adds the items of a reward to the account, and keeps what the window with the reward will show.
    /// </summary>
    /// <param name="vItems">Rows of the items, or null if there are none.</param>
    /// <param name="vDrawn">A resource that was drawn at random, or null.</param>
    /// <param name="eRetry">The step that is repeated if the items cannot be added and the player retries.</param>
    private void ReadRewardCards(JsonNode? vItems, JsonNode? vDrawn, STEP eRetry)
    {
        var vShownItems = KQ_MissionCtrl.a_vLIST;
        var vShownResources = KQ_ShopMGR.a_inst.a_vRandResourceItem;
        vShownItems.Clear();
        vShownResources.Clear();
        if (vItems is { Count: > 0 })
        {
            var bAreAdded = OnAPI_ITEM_ADD(vItems, bERROR: false, strERROR: null, eRetry);
            if (bAreAdded)
                vShownItems.AddRange(vItems.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)));
        }

        if (vDrawn != null)
        {
            var vResource = new KQ_RandomResourceItem();
            vResource.FromJSON(vDrawn);
            vShownResources.Add(vResource);
        }
    }
}
