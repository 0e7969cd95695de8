using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The calls that change costumes. The completions of equip, select and mix run after a failure too.
public partial class KQ_AccountCtrl
{
    public virtual IEnumerator DoAPI_COSTUME_EQUIP(
        KQ_GearSetType eGearSetType,
        long lEquipSerialNo,
        long lReleaseSerialNo,
        byte btSlotIndex,
        Callback? onFinish
    )
    {
        yield return APIUpdate(
            API_COSTUME_EQUIP,
            null,
            m_strGameDB,
            (byte)eGearSetType,
            (byte)0,
            lEquipSerialNo,
            lReleaseSerialNo,
            btSlotIndex
        );
        ExecDelegate(onFinish);
    }

    public void OnAPI_COSTUME_EQUIP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
                ChangeCostumes(vReply.Rows("table2"), (vCostume, vRow) =>
                    ReadFlags(vCostume.a_bGearSet, vRow, "Gear SET", 0)
                )
            );

    public virtual IEnumerator DoAPI_COSTUME_SELECT(
        byte btIndex,
        long lSelectSerialNo,
        long lReleaseSerialNo,
        byte btSelectType,
        Callback? onFinish
    )
    {
        yield return APIUpdate(
            API_COSTUME_SELECT,
            null,
            m_strGameDB,
            btIndex,
            lSelectSerialNo,
            lReleaseSerialNo,
            btSelectType
        );
        ExecDelegate(onFinish);
    }

    public void OnAPI_COSTUME_SELECT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        CheckCostumeSelectResult(vRESULT, bERROR)
            .Apply(vReply =>
            {
                m_bAPIResultFail = vReply.Rows("table1").Count == 0 || vReply.Rows("table2").Count == 0;
                if (
                    m_bAPIResultFail
                    || KQ_JSONCtrl.GetBYTE(vReply["table1"]![0], "Select Type") is not (<= 1 and var btType)
                )
                {
                    return;
                }

                string strKey = btType == KQ_CostumeItem.SelectStats ? "Selected" : "EquipElement";
                ChangeCostumes(vReply.Rows("table2"), (vCostume, vRow) =>
                    ReadFlags(vCostume.FlagsOf(btType), vRow, strKey, 1)
                );
            });

    public virtual IEnumerator DoAPI_COSTUME_GROW(int iUpgrade, long lSerialNo, Callback? vResponse) =>
        APIUpdate(API_COSTUME_GROW, null, m_strGameDB, m_lSerialNO, iUpgrade, lSerialNo, vResponse);

    public void OnAPI_COSTUME_GROW(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        CheckCostumeReinforce(vRESULT, bERROR)
            .Apply(
                vReply =>
                {
                    OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                    if (
                        vReply.Rows("table2") is [var vRow, ..]
                        && GetCostume(KQ_JSONCtrl.GetLONG(vRow, "GUID")) is { } vCostume
                    )
                    {
                        vCostume.a_iUpgrade += KQ_JSONCtrl.GetBYTE(vRow, "Upgrade");
                        vCostume.UpdateSTATs();
                    }
                },
                vResponse
            );

    public virtual IEnumerator DoAPI_COSTUME_MIX(long lBaseSerialNo, long lMatSerialNo, Callback? onFinish)
    {
        yield return APIUpdate(API_COSTUME_MIX, null, m_strGameDB, m_lSerialNO, lBaseSerialNo, lMatSerialNo);
        ExecDelegate(onFinish);
    }

    public void OnAPI_COSTUME_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) => Reply(vRESULT, bERROR).Apply();

    public virtual IEnumerator DoAPI_COSTUME_ADVANCE(long lBaseSerialNo, Callback? onFinish) =>
        APIUpdate(API_COSTUME_ADVANCE, onFinish, m_strGameDB, m_lSerialNO, lBaseSerialNo);

    public void OnAPI_COSTUME_ADVANCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        CostumeReply(vRESULT, bERROR, iCode => OnCostumeAPIErrorMSG($"ErrorCode: [{iCode}]\nCostume-advance"))
            .OnError(CostumeErrorCode.LacksElementStones, OfferStones)
            .OnError(CostumeErrorCode.LacksGold, () =>
                OnCostumeAPIErrorMSG(Localization.Get("text_key_ui_gold_shortage"))
            )
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                OnAPI_COSTUME_UPDATE(vReply["table2"]);
            });

    /// <param name="onFinish">Gets the ids that were sold.</param>
    public virtual IEnumerator DoAPI_COSTUME_SELL(
        IReadOnlyList<long> lBaseSerialNo,
        [CallbackArguments(typeof(List<long>))] Callback? onFinish
    )
    {
        if (lBaseSerialNo.Count == 0)
            yield break;

        var vList = JsonNode.Array(
            lBaseSerialNo.Select(lGUID =>
            {
                var vRow = JsonNode.Object();
                KQ_JSONCtrl.SetString(vRow, "v2", m_lSerialNO);
                KQ_JSONCtrl.SetString(vRow, "v3", lGUID);
                return vRow;
            })
        );
        yield return APIUpdate(API_COSTUME_SELL, null, m_strGameDB, Uri.EscapeDataString(vList.ToString()), onFinish);
    }

    public void OnAPI_COSTUME_SELL(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? onFinish) =>
        Reply(vRESULT, bERROR)
            .WithoutResultCode()
            .RetryOnOtherErrors()
            .Apply(
                vReply =>
                {
                    var vSales = vReply.Rows("DATA");
                    if (PassOrRetry(vSales.Count > 0, API_BEGIN_UPDATE) && vSales.All(ApplyCostumeSale))
                        onFinish?.SetValue(0, vSales.SelectMany(vSale => DeletedIDs(vSale["table2"])).ToList());

                    UpdateSTATs();
                },
                onFinish
            );

    /// <param name="vPurchaseResponse">Gets the new costume.</param>
    public virtual IEnumerator DoAPI_COSTUME_PURCHASE(
        int iShopID,
        KQ_CharacterDB? vCharDB,
        [CallbackArguments(typeof(KQ_CostumeItem))] Callback? vPurchaseResponse
    )
    {
        if (vCharDB?.a_vClassData is { } vClass && KQ_ShopMGR.a_inst.GetShopData(iShopID) != null)
        {
            yield return APIUpdate(
                API_COSTUME_PURCHASE,
                null,
                m_strGameDB,
                m_lSerialNO,
                vCharDB.a_lSerialNO,
                vClass.a_iClassCode,
                iShopID,
                vPurchaseResponse
            );
        }
    }

    public void OnAPI_COSTUME_PURCHASE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vPurchaseResponse) =>
        CostumeReply(vRESULT, bERROR, null)
            .OnError(CostumeErrorCode.NotOffered, () =>
                OnCostumeAPIErrorMSG($"ErrorCode:[{CostumeErrorCode.NotOffered}]\nCostume-purchase")
            )
            .OnError(CostumeErrorCode.LacksOdinToBuy, OfferOdinForCostume)
            .Apply(
                vReply =>
                {
                    OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                    var vAdded = OnAPI_COSTUME_ADD(vReply["table2"]);
                    vPurchaseResponse?.SetValue(0, vAdded?.FirstOrDefault());
                },
                vPurchaseResponse
            );

    public virtual IEnumerator DoAPI_COSTUME_LOCK(long lGUID, byte btLocked, Callback? vOnFinish) =>
        APIUpdate(API_COSTUME_LOCK, vOnFinish, m_strGameDB, m_lSerialNO, lGUID, btLocked);

    public void OnAPI_COSTUME_LOCK(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                if (HasOwners(vReply["table1"]))
                {
                    ChangeCostumes(vReply.Rows("table1"), (vCostume, vRow) =>
                        vCostume.a_bLock = KQ_JSONCtrl.GetBYTE(vRow, "Lock") == 1
                    );
                }
            });

    /// <param name="vResponse">Gets the three new ids.</param>
    public virtual IEnumerator DoAPI_COSTUME_MODIFY(
        long lTargetID,
        byte btModifyType,
        [CallbackArguments(typeof(int[]))] Callback? vResponse
    ) => APIUpdate(API_COSTUME_MODIFY, null, m_strGameDB, m_lSerialNO, lTargetID, btModifyType, vResponse);

    public void OnAPI_COSTUME_MODIFY(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        RemodelReply(vRESULT, bERROR)
            .Apply(
                vReply =>
                {
                    var vIDs = ReadRemodelling(vReply, "New ");
                    vResponse?.SetValue(0, vIDs);
                },
                vResponse
            );

    public virtual IEnumerator DoAPI_COSTUME_MODIFY_ROLLBACK(
        long lTargetID,
        byte btModifyType,
        int[]? iIDs,
        Callback? vResponse
    )
    {
        if (iIDs is [var iFirst, var iSecond, var iThird])
        {
            yield return APIUpdate(
                API_COSTUME_MODIFY_ROLLBACK,
                null,
                m_strGameDB,
                m_lSerialNO,
                lTargetID,
                btModifyType,
                iFirst,
                iSecond,
                iThird,
                vResponse
            );
        }
    }

    public void OnAPI_COSTUME_MODIFY_ROLLBACK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        RemodelReply(vRESULT, bERROR).Apply(vReply => ReadRemodelling(vReply, ""), vResponse);

    private static void ReadFlags(bool[] vFlags, JsonNode vRow, string strKey, int iFirst)
    {
        for (int iSet = 0; iSet < vFlags.Length; iSet++)
            vFlags[iSet] = KQ_JSONCtrl.GetBYTE(vRow, strKey + (iFirst + iSet)) == 1;
    }

    private static void OfferStones() =>
        CostumeScreen.OfferShop("text_key_ui_elemental_shortage", nameof(KQ_UIBase.OpenShopUpgradeStone));

    private static void OfferOdinForCostume() => KQ_UIBase.a_vCurrentUI.OrNull()?.OfferOdin();

    /// <summary>For the calls whose every status from 0 up is a success.</summary>
    private StepReply CostumeReply(JsonNode? vRESULT, bool bERROR, Action<int>? onOtherRefusal)
    {
        int iCode = GetResultCode(vRESULT, 0);
        var vReply = Reply(vRESULT, bERROR);
        return iCode >= 0 ? vReply.TreatAsSuccess(iCode) : vReply.OnError(iCode, () => onOtherRefusal?.Invoke(iCode));
    }

    private StepReply CheckCostumeSelectResult(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, iCode => OnCostumeAPIErrorMSG(
                iCode switch
                {
                    CostumeErrorCode.NotApplied => Localization.Get("text_key_ui_costume_api_error_003"),
                    CostumeErrorCode.TooManyApplied => Localization.Get("text_key_ui_costume_api_error_002"),
                    -1 => Localization.Get("text_key_ui_costume_api_error_001"),
                    _ => $"ErrorCode :[{iCode}]\nCostume-select",
                }
            ));

    private StepReply CheckCostumeReinforce(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, iCode =>
                OnCostumeAPIErrorMSG(Localization.Format("text_key_ui_costume_api_error_code", iCode))
            )
            .OnError(CostumeErrorCode.LacksCostumeStones, OfferStones);

    private StepReply RemodelReply(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, null)
            .WithoutResultCode()
            .OnError(CostumeErrorCode.LacksOdinToRemodel, OfferOdinForCostume);

    private bool ApplyCostumeSale(JsonNode vSale)
    {
        if (!PassOrRetry(GetResultCode(vSale, -1) == 0, API_BEGIN_UPDATE))
            return false;

        OnAPI_RESOURCE_UPDATE(vSale["table1"]);
        return OnAPI_COSTUME_DELETE(vSale["table2"]);
    }

    /// <summary>Applies a remodelling or its rollback, and answers the ids of its last row.</summary>
    private int[] ReadRemodelling(JsonNode vReply, string strPrefix)
    {
        var vIDs = new int[KQ_CostumeItem.m_iCOSTUME_STAT_COUNT];
        if (!HasOwners(vReply["table1"]))
            return vIDs;

        foreach (var vRow in vReply.Rows("table1"))
        {
            var eType = (KQ_CostumeModifyType)KQ_JSONCtrl.GetBYTE(vRow, "ModifyType", byte.MaxValue);
            bool bRollsBackUnknown = strPrefix == "" && GetCostume(KQ_JSONCtrl.GetLONG(vRow, "GUID")) == null;
            m_bAPIResultFail = eType > KQ_CostumeModifyType.Stat || bRollsBackUnknown;
            if (m_bAPIResultFail)
                return vIDs;

            for (int i = 0; i < vIDs.Length; i++)
                vIDs[i] = KQ_JSONCtrl.GetINT(vRow, $"{strPrefix}{eType}ID{i}");
            ChangeCostumes([vRow], (vCostume, _) => vCostume.SetIDs(eType, vIDs));
        }

        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        return vIDs;
    }
}
