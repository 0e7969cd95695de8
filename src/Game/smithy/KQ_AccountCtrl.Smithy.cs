using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// The smithy's calls.
public partial class KQ_AccountCtrl
{
    private int m_iFedMaterials;

    // The reply of a reinforcement names no item.
    private long m_lReinforcedGUID;

    /// <param name="vMatSerialNo">Exactly ten, with 0 in the empty places; with any other count nothing is
    /// sent.</param>
    public virtual IEnumerator DoAPI_ITEM_GROW(
        bool bCash,
        bool bTutorial,
        long lBaseSerialNo,
        int iMatCnt,
        IReadOnlyList<long> vMatSerialNo
    )
    {
        m_iFedMaterials = iMatCnt;
        if (vMatSerialNo.Count == Growth.MostMaterials)
        {
            yield return Improve(
                API_ITEM_GROW,
                [AsByte(bCash), AsByte(bTutorial), lBaseSerialNo, (byte)iMatCnt, .. vMatSerialNo]
            );
        }
    }

    public void OnAPI_ITEM_GROW(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <param name="strMatIDs">Any number of serials, joined by commas.</param>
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
            AsByte(bCash),
            AsByte(bTutorial),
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
                if (OnAPI_ITEM_UPDATE(vReply["table2"], false, null, false, 0, API_ITEM_GROW_NEW))
                    OnAPI_ITEM_DELETE(vReply["table3"], false, null);
            });

    public virtual IEnumerator DoAPI_ITEM_MIX(long lBaseSerialNo, long lMatSerialNo) =>
        Improve(API_ITEM_MIX, lBaseSerialNo, lMatSerialNo);

    public void OnAPI_ITEM_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    public virtual IEnumerator DoAPI_ITEM_RATE_MIX(long lBaseSerialNo, long lMatSerialNo, bool useSafe) =>
        Improve(API_ITEM_RATE_MIX, lBaseSerialNo, lMatSerialNo, AsByte(useSafe));

    public void OnAPI_ITEM_RATE_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    public virtual IEnumerator DoAPI_ITEM_ADVANCE(long lBaseSerialNo) => Improve(API_ITEM_ADVANCE, lBaseSerialNo);

    public void OnAPI_ITEM_ADVANCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    public virtual IEnumerator DoAPI_ITEM_TRANS(long lBaseSerialNo, long lMatSerialNo) =>
        Improve(API_ITEM_TRANS, lBaseSerialNo, lMatSerialNo);

    public void OnAPI_ITEM_TRANS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    public virtual IEnumerator DoAPI_SHIFTITEM_EQUIP(long lEquipSerialNo, long lReleaseSerialNo, Callback? vFinish) =>
        APIUpdate(
            API_ITEM_EQUIP,
            vFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            (byte)(GetCharacterDB()?.a_eGearSetID ?? 0),
            (byte)0,
            lEquipSerialNo,
            lReleaseSerialNo
        );

    public virtual IEnumerator DoAPI_OPTION_TRANS(
        long lBaseSerialNo,
        long lMatSerialNo,
        byte btBaseOption,
        byte btMatOption
    ) =>
        APIUpdate(
            API_OPTION_TRANS,
            null,
            m_strGameDB,
            m_lSerialNO,
            lBaseSerialNo,
            lMatSerialNo,
            btBaseOption,
            btMatOption
        );

    public void OnAPI_OPTION_TRANS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(OptionTransferResult.LacksOdin, "text_key_error_odin_shortage")
            .OnError(OptionTransferResult.HeldTwice, "text_key_ui_option_no_change")
            .OnError(OptionTransferResult.Unfit, "text_key_ui_chart_data_fail")
            .OnError(OptionTransferResult.NotOwned, "text_key_ui_system_fail")
            .TreatAsSuccess(OptionTransferResult.Failed)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                var vRow = vReply["table2"]?[0];
                if (
                    vRow == null
                    || GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)) is not KQ_GearItem vItem
                )
                {
                    m_bAPIResultFail = true;
                    return;
                }

                vItem.ParseOptions(vRow);
                GetCharacterDB()?.UpdateSTATs();
                OnAPI_ITEM_DELETE(vReply["table3"], false, null);
                KQ_InventoryUI.Current?.ReceiveOptionChangeResult(GetResultCode(vReply, 0), vItem);
            });

    public virtual IEnumerator DoAPI_REINFORCE(long lGUID, int iTicket1, int iTicket2, byte btBack)
    {
        m_lReinforcedGUID = lGUID;
        yield return APIUpdate(
            API_REINFORCE,
            null,
            m_strGameDB,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            lGUID,
            iTicket1,
            iTicket2,
            btBack
        );
    }

    public void OnAPI_REINFORCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                int iChange = KQ_JSONCtrl.GetINT(vReply["table0"]?[0], "Changed");
                if (GetItem(m_lReinforcedGUID) is { } vItem)
                {
                    vItem.a_iReinforce += iChange;
                    vItem.UpdateSTATs();
                }

                KQ_InventoryUI.Current?.CompleteReinforceUI(iChange);
            });

    /// <summary>Shows in the missions what the service has counted towards them already.</summary>
    private void CountSmithing(STEP eSTEP)
    {
        ReadOnlySpan<KQ_MissionConditionType> vDeeds = eSTEP switch
        {
            API_ITEM_GROW => [gear_levelup],
            API_ITEM_MIX or API_ITEM_RATE_MIX => [gear_mix, gear_mixadv],
            API_ITEM_ADVANCE => [gear_advanced, gear_mixadv],
            API_ITEM_TRANS => [gear_transcend],
            _ => [],
        };
        foreach (var eDeed in vDeeds)
            KQ_MissionMGR.a_inst.AddMissionValue(eDeed, eSTEP == API_ITEM_GROW ? m_iFedMaterials : 1);

        if (vDeeds.Length > 0)
            KQ_MissionMGR.a_inst.ProgressMission();
    }

    private static byte AsByte(bool bValue) => (byte)(bValue ? 1 : 0);

    private IEnumerator Improve(STEP eSTEP, params object?[] vPARAMs) =>
        APIUpdate(
            eSTEP,
            CompletionOf(eSTEP),
            [m_strGameDB, Device.Current.Id, m_lSerialNO, GetServerDateNow().Ticks, .. vPARAMs]
        );
}
