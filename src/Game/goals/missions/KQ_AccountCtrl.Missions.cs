namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadMISSIONs(JsonNode? vDATA) => KQ_MissionMGR.a_inst.LoadMISSIONs(vDATA);

    /// <summary>Sends the missions that have changed; <paramref name="onFinish"/> runs however that ended.</summary>
    public IEnumerator DoAPI_MISSIONS_UPDATE(Callback? onFinish)
    {
        var vChanged = KQ_MissionMGR.a_inst.Missions.Where(vMission => vMission.a_bUpdate);
        var vRows = JsonNode.Array(vChanged.Select(vMission => AddSender(vMission.ToAPI())));
        if (vRows.Count > 0)
            yield return APIUpdate(STEP.API_MISSIONS_UPDATE, null, Uri.EscapeDataString(vRows.ToString()));

        ExecDelegate(onFinish);
    }

    public void OnAPI_MISSIONS_UPDATE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE, STEP.API_COMMIT_UPDATE_MISSION);

    public void OnAPI_COMMIT_UPDATE_MISSION(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (
            !OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
            || !OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
            || !PassOrRetry(vRESULT.Rows("table1").Count > 0, STEP.API_BEGIN_UPDATE)
        )
        {
            return;
        }

        KQ_MissionMGR.a_inst.ApplyRows(vRESULT.Rows("table1"), bAnswersUpdate: true);
        m_eSTEP = STEP.Next;
    }

    /// <summary>Has the service pay a mission, which also moves on whatever waited for it.</summary>
    /// <param name="btElementIndex">The chosen element of a bundle, counted from 1.</param>
    /// <param name="onPaid">Runs as soon as the reward is the player's.</param>
    public IEnumerator DoAPI_MISSION_GETREWARD(KQ_MissionBase vMission, byte btElementIndex, Action onPaid)
    {
        var (vMissions, vData) = (KQ_MissionMGR.a_inst, vMission.a_vMissionData);
        vMissions.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);

        // The update may have been given up, or have brought a correction.
        if (vMission is not { a_bClaimable: true, a_bUpdate: false } || GetCharacterDB() is not { } vCharacter)
            yield break;

        if (vData.a_eRewardType == KQ_MissionRewardType.item && vCharacter.IsFullInventory(vData.a_iRewardValue))
        {
            OfferRoomForReward(vData.a_iRewardValue);
            yield break;
        }

        yield return APIUpdate(
            STEP.API_MISSION_GETREWARD,
            null,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            vMission.a_lGUID,
            vCharacter.a_lSerialNO,
            btElementIndex
        );

        // After an answer that could not be read, the account has been loaded afresh, and what was paid is not known.
        if (!WasAccepted)
            yield break;

        onPaid();
        vMissions.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);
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
    /// It comes between one claim and the next, or as the player arrives, so nobody is led to the bag by striking on.
    /// </summary>
    public SceneObject? OfferRoomForReward(int iPieces)
    {
        var vBox = PopupFullInventory(iPieces);
        vBox.OrNull()?.Add<MisclickGuard>();
        return vBox;
    }

    /// <summary>Deals what the last reward has brought as cards, if it was gear or drawn by chance.</summary>
    public void Mission_GetReward()
    {
        var vShop = KQ_ShopMGR.a_inst;
        vShop.a_vPurchaseGearGUID.Clear();
        vShop.a_vPurchaseGearGUID.AddRange(KQ_MissionCtrl.a_vLIST);
        if (Math.Max(vShop.a_vPurchaseGearGUID.Count, vShop.a_vRandResourceItem.Count) is > 0 and var iCount)
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mission, SHOW_ACTION_TYPE.Achieve, iCount);
    }

    private void ReadRewardCards(JsonNode? vItems, JsonNode? vDrawn, STEP eRetry)
    {
        KQ_MissionCtrl.a_vLIST.Clear();
        KQ_ShopMGR.a_inst.a_vRandResourceItem.Clear();
        if (vItems is { Count: > 0 } && OnAPI_ITEM_ADD(vItems, false, null, eRetry))
            KQ_MissionCtrl.a_vLIST.AddRange(vItems.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)));

        if (vDrawn != null)
        {
            var vResource = new KQ_RandomResourceItem();
            vResource.FromJSON(vDrawn);
            KQ_ShopMGR.a_inst.a_vRandResourceItem.Add(vResource);
        }
    }
}
