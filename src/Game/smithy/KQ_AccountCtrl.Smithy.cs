using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// Web calls of the smithy. The selected hero's items are named by their serial numbers.
public partial class KQ_AccountCtrl
{
    // Number of materials of the last level-up, which is counted for missions.
    private int m_iUsedMaterials;

    // The item of the last reinforcement. The reply does not name it.
    private long m_lReinforcedGUID;

    /// <summary>Levels up an item with up to ten materials.</summary>
    /// <param name="bCash">True to pay with odin instead of gold.</param>
    /// <param name="bTutorial">True for the level-up that is free in the tutorial.</param>
    /// <param name="vMatSerialNo">
    /// Must have ten entries, with 0 in those that are not used. Otherwise, nothing is sent.
    /// </param>
    public virtual IEnumerator DoAPI_ITEM_GROW(
        bool bCash,
        bool bTutorial,
        long lBaseSerialNo,
        int iMatCnt,
        IReadOnlyList<long> vMatSerialNo
    )
    {
        m_iUsedMaterials = iMatCnt;
        if (vMatSerialNo.Count != Growth.MaxMaterials)
            yield break;

        yield return SendSmithyCall(
            API_ITEM_GROW,
            [ToByte(bCash), ToByte(bTutorial), lBaseSerialNo, (byte)iMatCnt, .. vMatSerialNo]
        );
    }

    public void OnAPI_ITEM_GROW(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Levels up an item with any number of materials. Used to make room in the inventory.</summary>
    /// <param name="strMatIDs">Serial numbers of the materials, separated by commas.</param>
    public virtual IEnumerator DoAPI_ITEM_GORW_NEW(
        bool bCash,
        bool bTutorial,
        long lBaseSerialNo,
        int iMatCnt,
        string strMatIDs,
        SceneObject? vWaitUI
    ) =>
        LoadStepFromAPI(
            API_ITEM_GROW_NEW,
            vWaitUI,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            ToByte(bCash),
            ToByte(bTutorial),
            lBaseSerialNo,
            (byte)iMatCnt,
            strMatIDs
        );

    public void OnAPI_ITEM_GROW_NEW(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                var bUpdated = OnAPI_ITEM_UPDATE(
                    vReply["table2"],
                    bERROR: false,
                    strERROR: null,
                    bReleaseAll: false,
                    lReleaseGUID: 0,
                    API_ITEM_GROW_NEW
                );
                if (bUpdated)
                    OnAPI_ITEM_DELETE(vReply["table3"], bERROR: false, strERROR: null);
            });

    /// <summary>Combines two items into a new one.</summary>
    public virtual IEnumerator DoAPI_ITEM_MIX(long lBaseSerialNo, long lMatSerialNo) =>
        SendSmithyCall(API_ITEM_MIX, lBaseSerialNo, lMatSerialNo);

    public void OnAPI_ITEM_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Combines two items in the version of the game in which that can fail.</summary>
    /// <param name="useSafe">True to pay more, so that it cannot fail.</param>
    public virtual IEnumerator DoAPI_ITEM_RATE_MIX(long lBaseSerialNo, long lMatSerialNo, bool useSafe) =>
        SendSmithyCall(API_ITEM_RATE_MIX, lBaseSerialNo, lMatSerialNo, ToByte(useSafe));

    public void OnAPI_ITEM_RATE_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Upgrades an item to the next grade.</summary>
    public virtual IEnumerator DoAPI_ITEM_ADVANCE(long lBaseSerialNo) =>
        SendSmithyCall(API_ITEM_ADVANCE, lBaseSerialNo);

    public void OnAPI_ITEM_ADVANCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Transcends an item, which uses up another one.</summary>
    public virtual IEnumerator DoAPI_ITEM_TRANS(long lBaseSerialNo, long lMatSerialNo) =>
        SendSmithyCall(API_ITEM_TRANS, lBaseSerialNo, lMatSerialNo);

    public void OnAPI_ITEM_TRANS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Equips a new item in the current gear set, in place of another one.</summary>
    /// <param name="lReleaseSerialNo">The item that was equipped before, or 0.</param>
    public virtual IEnumerator DoAPI_SHIFTITEM_EQUIP(long lEquipSerialNo, long lReleaseSerialNo, Callback? vFinish)
    {
        const byte KeepInOtherSets = 0;
        var btGearSet = (byte)(GetCharacterDB()?.a_eGearSetID ?? 0);
        return APIUpdate(
            API_ITEM_EQUIP,
            vFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            btGearSet,
            KeepInOtherSets,
            lEquipSerialNo,
            lReleaseSerialNo
        );
    }

    /// <summary>Moves an option from one item to another. The item that gives the option is used up.</summary>
    /// <param name="btBaseOption">Index of the option that is replaced.</param>
    /// <param name="btMatOption">Index of the option that is moved.</param>
    public virtual IEnumerator DoAPI_OPTION_TRANS(
        long lBaseSerialNo,
        long lMatSerialNo,
        byte btBaseOption,
        byte btMatOption
    ) =>
        APIUpdate(
            API_OPTION_TRANS,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            lBaseSerialNo,
            lMatSerialNo,
            btBaseOption,
            btMatOption
        );

    /// <summary>Updates the item that has got the option, deletes the material, and shows the result.</summary>
    public void OnAPI_OPTION_TRANS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(OptionTransferResult.NotEnoughOdin, "text_key_error_odin_shortage")
            .OnError(OptionTransferResult.StatAlreadyPresent, "text_key_ui_option_no_change")
            .OnError(OptionTransferResult.ItemsDoNotMatch, "text_key_ui_chart_data_fail")
            .OnError(OptionTransferResult.NotOwned, "text_key_ui_system_fail")
            .TreatAsSuccess(OptionTransferResult.Failed)
            .RetryOnOtherErrors()
            .Apply(ApplyOptionTransfer);

    /// <summary>
    /// Applies the reply to moving an option (a random bonus on a stat) from one item to another. The item that had it
    /// is used up, also if the attempt has failed.
    /// </summary>
    private void ApplyOptionTransfer(JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        var vRow = vReply["table2"]?[0];
        var vItem = vRow == null ? null : GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)) as KQ_GearItem;

        // Even after a failed attempt, the reply contains the item. Without it, the reply is not valid.
        if (vRow == null || vItem == null)
        {
            m_bAPIResultFail = true;
            return;
        }

        vItem.ParseOptions(vRow);
        GetCharacterDB()?.UpdateSTATs();
        OnAPI_ITEM_DELETE(vReply["table3"], bERROR: false, strERROR: null);
        KQ_InventoryUI.Current?.ReceiveOptionChangeResult(GetResultCode(vReply, iDefault: 0), vItem);
    }

    /// <summary>
    /// Tries to reinforce an item. <see cref="Reinforcement.GetTicketParameters"/> returns the last three parameters
    /// for each way to do that.
    /// </summary>
    /// <param name="iTicket1">The <see cref="KQ_ResourceType"/> of the tickets with which the player pays.</param>
    /// <param name="iTicket2">A second kind of tickets that it costs, or 0.</param>
    /// <param name="btBack">
    /// 1 to reforge the item, which raises or lowers its reinforcement (such as +5) at random. Otherwise 0.
    /// </param>
    public virtual IEnumerator DoAPI_REINFORCE(long lGUID, int iTicket1, int iTicket2, byte btBack)
    {
        m_lReinforcedGUID = lGUID;
        yield return APIUpdate(
            API_REINFORCE,
            onFinish: null,
            m_strGameDB,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            lGUID,
            iTicket1,
            iTicket2,
            btBack
        );
    }

    /// <summary>Changes the reinforcement of the item as the service has replied, and shows the result.</summary>
    public void OnAPI_REINFORCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);

                // Negative if the item has lost steps.
                var iChange = KQ_JSONCtrl.GetINT(vReply["table0"]?[0], "Changed");
                if (GetItem(m_lReinforcedGUID) is { } vItem)
                {
                    vItem.a_iReinforce += iChange;
                    vItem.UpdateSTATs();
                }

                KQ_InventoryUI.Current?.CompleteReinforceUI(iChange);
            });

    /// <summary>
    /// Counts the work of the smithy for the missions on the screen. The service has counted it already.
    /// </summary>
    private void CountSmithing(STEP eSTEP)
    {
        ReadOnlySpan<KQ_MissionConditionType> vConditions = eSTEP switch
        {
            API_ITEM_GROW => [gear_levelup],
            API_ITEM_MIX or API_ITEM_RATE_MIX => [gear_mix, gear_mixadv],
            API_ITEM_ADVANCE => [gear_advanced, gear_mixadv],
            API_ITEM_TRANS => [gear_transcend],
            _ => [],
        };
        if (vConditions.Length == 0)
            return;

        // The service, too, counts each material of a level-up.
        var iCount = eSTEP == API_ITEM_GROW ? m_iUsedMaterials : 1;
        foreach (var eCondition in vConditions)
            KQ_MissionMGR.a_inst.AddMissionValue(eCondition, iCount);

        KQ_MissionMGR.a_inst.ProgressMission();
    }

    private static byte ToByte(bool bValue) => (byte)(bValue ? 1 : 0);

    /// <param name="vPARAMs">The arguments that follow those that all these calls have in common.</param>
    private IEnumerator SendSmithyCall(STEP eSTEP, params object?[] vPARAMs) =>
        APIUpdate(
            eSTEP,
            CreateCompletionCallback(eSTEP),
            [m_strGameDB, Device.Current.Id, m_lSerialNO, GetServerDateNow().Ticks, .. vPARAMs]
        );
}
