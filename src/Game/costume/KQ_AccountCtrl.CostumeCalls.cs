using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Web calls that change costumes. Costumes are named by their serial numbers. The callbacks of the calls for equipping,
// applying and combining costumes also run after a failure.
public partial class KQ_AccountCtrl
{
    /// <summary>Equips a costume in a gear set, or removes one.</summary>
    /// <param name="lEquipSerialNo">The costume to equip, or 0.</param>
    /// <param name="lReleaseSerialNo">The costume to remove, or 0.</param>
    /// <param name="btSlotIndex">Slot of the hero.</param>
    public virtual IEnumerator DoAPI_COSTUME_EQUIP(
        KQ_GearSetType eGearSetType,
        long lEquipSerialNo,
        long lReleaseSerialNo,
        byte btSlotIndex,
        Callback? onFinish
    )
    {
        const byte KeepInOtherSets = 0;
        yield return APIUpdate(
            API_COSTUME_EQUIP,
            onFinish: null,
            m_strGameDB,
            (byte)eGearSetType,
            KeepInOtherSets,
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
                    ReadFlags(vCostume.a_bGearSet, vRow, "Gear SET", iFirst: 0)
                )
            );

    /// <summary>Applies the stats or the element of a costume to a gear set, or stops doing so.</summary>
    /// <param name="btIndex">The <see cref="KQ_GearSetType"/>.</param>
    /// <param name="lSelectSerialNo">The costume to apply, or 0.</param>
    /// <param name="lReleaseSerialNo">The costume that is no longer applied, or 0.</param>
    /// <param name="btSelectType">
    /// <see cref="KQ_CostumeItem.SelectStats"/> or <see cref="KQ_CostumeItem.SelectElement"/>.
    /// </param>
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
            onFinish: null,
            m_strGameDB,
            btIndex,
            lSelectSerialNo,
            lReleaseSerialNo,
            btSelectType
        );
        ExecDelegate(onFinish);
    }

    public void OnAPI_COSTUME_SELECT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        CheckCostumeSelectResult(vRESULT, bERROR).Apply(ApplyCostumeSelection);

    /// <summary>
    /// Applies the reply to <see cref="DoAPI_COSTUME_SELECT"/>. It contains the costumes that have changed, and which
    /// gear sets now get their stats or their element.
    /// </summary>
    private void ApplyCostumeSelection(JsonNode vReply)
    {
        var vCostumeRows = vReply.Rows("table2");
        m_bAPIResultFail = vReply.Rows("table1").Count == 0 || vCostumeRows.Count == 0;
        if (m_bAPIResultFail)
            return;

        // Each costume has a flag for each gear set, such as "Selected1" to "Selected3".
        var btType = KQ_JSONCtrl.GetBYTE(vReply["table1"]![0], "Select Type");
        var strFlag = btType switch
        {
            KQ_CostumeItem.SelectStats => "Selected",
            KQ_CostumeItem.SelectElement => "EquipElement",
            _ => null,
        };
        if (strFlag == null)
            return;

        ChangeCostumes(vCostumeRows, (vCostume, vRow) =>
            ReadFlags(vCostume.GetGearSetFlags(btType), vRow, strFlag, iFirst: 1)
        );
    }

    /// <summary>Levels up a costume.</summary>
    /// <param name="iUpgrade">Number of levels.</param>
    public virtual IEnumerator DoAPI_COSTUME_GROW(int iUpgrade, long lSerialNo, Callback? vResponse) =>
        APIUpdate(API_COSTUME_GROW, onFinish: null, m_strGameDB, m_lSerialNO, iUpgrade, lSerialNo, vResponse);

    public void OnAPI_COSTUME_GROW(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        CheckCostumeReinforce(vRESULT, bERROR).Apply(ApplyCostumeLevels, vResponse);

    /// <summary>Applies the reply to levelling up a costume.</summary>
    private void ApplyCostumeLevels(JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        var vRows = vReply.Rows("table2");
        if (vRows.Count == 0 || GetCostume(KQ_JSONCtrl.GetLONG(vRows[0], "GUID")) is not { } vCostume)
            return;

        // The row contains the number of new levels.
        vCostume.a_iUpgrade += KQ_JSONCtrl.GetBYTE(vRows[0], "Upgrade");
        vCostume.UpdateSTATs();
    }

    public virtual IEnumerator DoAPI_COSTUME_MIX(long lBaseSerialNo, long lMatSerialNo, Callback? onFinish)
    {
        yield return APIUpdate(API_COSTUME_MIX, onFinish: null, m_strGameDB, m_lSerialNO, lBaseSerialNo, lMatSerialNo);
        ExecDelegate(onFinish);
    }

    public void OnAPI_COSTUME_MIX(JsonNode? vRESULT, bool bERROR, string? strERROR) => Reply(vRESULT, bERROR).Apply();

    /// <summary>Upgrades a costume to the next grade.</summary>
    public virtual IEnumerator DoAPI_COSTUME_ADVANCE(long lBaseSerialNo, Callback? onFinish) =>
        APIUpdate(API_COSTUME_ADVANCE, onFinish, m_strGameDB, m_lSerialNO, lBaseSerialNo);

    public void OnAPI_COSTUME_ADVANCE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        CostumeReply(vRESULT, bERROR, iCode => OnCostumeAPIErrorMSG($"ErrorCode: [{iCode}]\nCostume-advance"))
            .OnError(CostumeErrorCode.NotEnoughHalcons, OfferHalcons)
            .OnError(CostumeErrorCode.NotEnoughGold, () =>
                OnCostumeAPIErrorMSG(Localization.Get("text_key_ui_gold_shortage"))
            )
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                OnAPI_COSTUME_UPDATE(vReply["table2"]);
            });

    /// <summary>Sells costumes.</summary>
    /// <param name="onFinish">Gets the serial numbers of the costumes that were sold.</param>
    public virtual IEnumerator DoAPI_COSTUME_SELL(
        IReadOnlyList<long> lBaseSerialNo,
        [CallbackArguments(typeof(List<long>))] Callback? onFinish
    )
    {
        if (lBaseSerialNo.Count == 0)
            yield break;

        var vList = JsonNode.Array();
        foreach (var lGUID in lBaseSerialNo)
        {
            var vRow = JsonNode.Object();
            KQ_JSONCtrl.SetString(vRow, "v2", m_lSerialNO);
            KQ_JSONCtrl.SetString(vRow, "v3", lGUID);
            vList.Add(vRow);
        }

        yield return APIUpdate(
            API_COSTUME_SELL,
            onFinish: null,
            m_strGameDB,
            Uri.EscapeDataString(vList.ToString()),
            onFinish
        );
    }

    public void OnAPI_COSTUME_SELL(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? onFinish) =>
        Reply(vRESULT, bERROR)
            .WithoutResultCode()
            .RetryOnOtherErrors()
            .Apply(
                vReply =>
                {
                    // The reply has a part for each sold costume.
                    var vSales = vReply.Rows("DATA");
                    var isApplied = CheckOrOfferRetry(vSales.Count > 0) && ApplyCostumeSales(vSales);
                    if (isApplied)
                        onFinish?.SetValue(0, vSales.SelectMany(vSale => DeletedIDs(vSale["table2"])).ToList());

                    UpdateSTATs();
                },
                onFinish
            );

    /// <summary>Buys a costume for a hero. Does nothing if the shop does not have it.</summary>
    /// <param name="vPurchaseResponse">Gets the new costume.</param>
    public virtual IEnumerator DoAPI_COSTUME_PURCHASE(
        int iShopID,
        KQ_CharacterDB? vCharDB,
        [CallbackArguments(typeof(KQ_CostumeItem))] Callback? vPurchaseResponse
    )
    {
        if (vCharDB?.a_vClassData is not { } vClass || KQ_ShopMGR.a_inst.GetShopData(iShopID) == null)
            yield break;

        yield return APIUpdate(
            API_COSTUME_PURCHASE,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            vCharDB.a_lSerialNO,
            vClass.a_iClassCode,
            iShopID,
            vPurchaseResponse
        );
    }

    public void OnAPI_COSTUME_PURCHASE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vPurchaseResponse) =>
        CostumeReply(vRESULT, bERROR, onOtherError: null)
            .OnError(CostumeErrorCode.NotOffered, () =>
                OnCostumeAPIErrorMSG($"ErrorCode:[{CostumeErrorCode.NotOffered}]\nCostume-purchase")
            )
            .OnError(CostumeErrorCode.NotEnoughOdinToBuy, OfferOdinForCostume)
            .Apply(
                vReply =>
                {
                    OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                    var vAdded = OnAPI_COSTUME_ADD(vReply["table2"]);
                    vPurchaseResponse?.SetValue(0, vAdded?.FirstOrDefault());
                },
                vPurchaseResponse
            );

    /// <param name="btLocked">1 to lock the costume, 0 to unlock it.</param>
    public virtual IEnumerator DoAPI_COSTUME_LOCK(long lGUID, byte btLocked, Callback? vOnFinish) =>
        APIUpdate(API_COSTUME_LOCK, vOnFinish, m_strGameDB, m_lSerialNO, lGUID, btLocked);

    public void OnAPI_COSTUME_LOCK(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                if (!AllBelongToHeroes(vReply["table1"]))
                    return;

                ChangeCostumes(vReply.Rows("table1"), (vCostume, vRow) =>
                    vCostume.a_bLock = KQ_JSONCtrl.GetBYTE(vRow, "Lock") == 1
                );
            });

    /// <summary>Draws the stats or parts of a costume again.</summary>
    /// <param name="btModifyType">The <see cref="KQ_CostumeModifyType"/>.</param>
    /// <param name="vResponse">Gets the ids of the three new stats or parts.</param>
    public virtual IEnumerator DoAPI_COSTUME_MODIFY(
        long lTargetID,
        byte btModifyType,
        [CallbackArguments(typeof(int[]))] Callback? vResponse
    ) => APIUpdate(API_COSTUME_MODIFY, onFinish: null, m_strGameDB, m_lSerialNO, lTargetID, btModifyType, vResponse);

    public void OnAPI_COSTUME_MODIFY(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        RemodelReply(vRESULT, bERROR)
            .Apply(
                vReply =>
                {
                    var vIDs = ApplyNewStatsOrParts(vReply, isUndone: false);
                    vResponse?.SetValue(0, vIDs);
                },
                vResponse
            );

    /// <summary>Undoes the last draw. Does nothing without three ids.</summary>
    /// <param name="iIDs">Ids of the three old stats or parts.</param>
    public virtual IEnumerator DoAPI_COSTUME_MODIFY_ROLLBACK(
        long lTargetID,
        byte btModifyType,
        int[]? iIDs,
        Callback? vResponse
    )
    {
        if (iIDs is not { Length: 3 })
            yield break;

        yield return APIUpdate(
            API_COSTUME_MODIFY_ROLLBACK,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            lTargetID,
            btModifyType,
            iIDs[0],
            iIDs[1],
            iIDs[2],
            vResponse
        );
    }

    public void OnAPI_COSTUME_MODIFY_ROLLBACK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        RemodelReply(vRESULT, bERROR).Apply(vReply => ApplyNewStatsOrParts(vReply, isUndone: true), vResponse);

    /// <summary>Reads a flag for each gear set.</summary>
    /// <param name="strKey">Name of the values, which a number follows.</param>
    /// <param name="iFirst">The number of the first gear set.</param>
    private static void ReadFlags(bool[] vFlags, JsonNode vRow, string strKey, int iFirst)
    {
        for (var iSet = 0; iSet < vFlags.Length; iSet++)
            vFlags[iSet] = KQ_JSONCtrl.GetBYTE(vRow, strKey + (iFirst + iSet)) == 1;
    }

    private static void OfferHalcons() =>
        CostumeScreen.OfferShop("text_key_ui_elemental_shortage", nameof(KQ_UIBase.OpenShopUpgradeStone));

    private static void OfferOdinForCostume() => KQ_UIBase.a_vCurrentUI.OrNull()?.OfferOdin();

    /// <summary>Begins to handle a reply for which all result codes from 0 on mean success.</summary>
    /// <param name="onOtherError">Gets error codes that the handler does not name. Null to ignore them.</param>
    private StepReply CostumeReply(JsonNode? vRESULT, bool bERROR, Action<int>? onOtherError)
    {
        var iCode = GetResultCode(vRESULT, iDefault: 0);
        var vReply = Reply(vRESULT, bERROR);
        return iCode >= 0 ? vReply.TreatAsSuccess(iCode) : vReply.OnError(iCode, () => onOtherError?.Invoke(iCode));
    }

    private StepReply CheckCostumeSelectResult(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, iCode => OnCostumeAPIErrorMSG(GetSelectErrorText(iCode)));

    /// <summary>Returns why the stats or the element of a costume could not be applied.</summary>
    private static string GetSelectErrorText(int iCode)
    {
        const int NotUsable = -1;
        return iCode switch
        {
            CostumeErrorCode.NotApplied => Localization.Get("text_key_ui_costume_api_error_003"),
            CostumeErrorCode.TooManyApplied => Localization.Get("text_key_ui_costume_api_error_002"),
            NotUsable => Localization.Get("text_key_ui_costume_api_error_001"),
            _ => $"ErrorCode :[{iCode}]\nCostume-select",
        };
    }

    private StepReply CheckCostumeReinforce(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, iCode =>
                OnCostumeAPIErrorMSG(Localization.Format("text_key_ui_costume_api_error_code", iCode))
            )
            .OnError(CostumeErrorCode.NotEnoughCostumeStones, OfferHalcons);

    private StepReply RemodelReply(JsonNode? vRESULT, bool bERROR) =>
        CostumeReply(vRESULT, bERROR, onOtherError: null)
            .WithoutResultCode()
            .OnError(CostumeErrorCode.NotEnoughOdinToRedraw, OfferOdinForCostume);

    /// <summary>
    /// Applies the sales one after another. Stops at the first one that has failed, asks whether to retry, and returns
    /// false.
    /// </summary>
    private bool ApplyCostumeSales(IEnumerable<JsonNode> vSales)
    {
        foreach (var vSale in vSales)
        {
            var isAccepted = GetResultCode(vSale) == 0;
            if (!CheckOrOfferRetry(isAccepted))
                return false;

            OnAPI_RESOURCE_UPDATE(vSale["table1"]);

            // This offers to retry if the reply does not list the sold costumes.
            var isDeleted = OnAPI_COSTUME_DELETE(vSale["table2"]);
            if (!isDeleted)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Applies the stats or parts that a costume has after they were drawn again, or after that draw was undone.
    /// </summary>
    /// <returns>The ids of the three stats or parts. They are 0 if the reply is not valid.</returns>
    private int[] ApplyNewStatsOrParts(JsonNode vReply, bool isUndone)
    {
        var vIDs = new int[KQ_CostumeItem.m_iCOSTUME_STAT_COUNT];
        if (!AllBelongToHeroes(vReply["table1"]))
            return vIDs;

        foreach (var vRow in vReply.Rows("table1"))
        {
            m_bAPIResultFail = !IsValidModification(vRow, isUndone);
            if (m_bAPIResultFail)
                return vIDs;

            // The names of the ids are "New StatID0" after a draw, and "StatID0" after it was undone.
            var eType = GetModifyType(vRow);
            var strName = isUndone ? $"{eType}ID" : $"New {eType}ID";
            for (var i = 0; i < vIDs.Length; i++)
                vIDs[i] = KQ_JSONCtrl.GetINT(vRow, strName + i);

            ChangeCostumes([vRow], (vCostume, _) => vCostume.SetIDs(eType, vIDs));
        }

        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        return vIDs;
    }

    private static KQ_CostumeModifyType GetModifyType(JsonNode vRow) =>
        (KQ_CostumeModifyType)KQ_JSONCtrl.GetBYTE(vRow, "ModifyType", byte.MaxValue);

    /// <summary>
    /// Returns false if the type is unknown. An undone draw must also have a known costume. After a draw, the row of an
    /// unknown costume is only ignored.
    /// </summary>
    private bool IsValidModification(JsonNode vRow, bool isUndone)
    {
        var isKnownType = GetModifyType(vRow) <= KQ_CostumeModifyType.Stat;
        var isCostumeMissing = isUndone && GetCostume(KQ_JSONCtrl.GetLONG(vRow, "GUID")) == null;
        return isKnownType && !isCostumeMissing;
    }
}
