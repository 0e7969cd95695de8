using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Applies the item tables of replies: the inventories of an account load, and changed, added and deleted items.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Replaces the inventories of all heroes. Rows that cannot be applied are skipped.
    /// </summary>
    /// <returns>False if there is no table.</returns>
    public virtual bool LoadITEMs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vCharacter in Heroes)
            vCharacter.ClearInventory();

        foreach (var vRow in vDATA)
        {
            if (FindOwnerOrLog(vRow, "inventory") is { } vOwner)
                AddItem(vOwner, vRow, isNew: false);
        }
        return true;
    }

    /// <summary>
    /// Handles the reply of every step that changes existing items. If the reply is not valid, the game offers to
    /// retry.
    /// </summary>
    public void OnAPI_ITEM_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        bool isValid =
            OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE)
            && OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE);
        if (!isValid)
            return;

        bool isApplied = ApplyItemReply(vRESULT!["table1"], vRESULT["table2"], vRESULT["table3"]);
        if (isApplied)
            m_eSTEP = Next;
    }

    /// <summary>
    /// Updates items of the current hero. In an equip step, it also takes off the item that was replaced.
    /// </summary>
    /// <param name="bReleaseAll">True to take the released item out of all gear sets.</param>
    /// <param name="lReleaseGUID">Serial number of the released item, or 0.</param>
    /// <param name="eSTEP">The step that is repeated if the rows cannot be applied and the player retries.</param>
    /// <returns>False if the rows cannot be applied. The game then offers to retry.</returns>
    public bool OnAPI_ITEM_UPDATE(
        JsonNode? vDATA,
        bool bERROR,
        string? strERROR,
        bool bReleaseAll,
        long lReleaseGUID,
        STEP eSTEP
    )
    {
        if (vDATA is not { Count: > 0 })
            return CheckOrOfferRetry(bPassed: false, eSTEP);

        KQ_CharacterDB? vOwner = null;
        foreach (var vRow in vDATA)
        {
            vOwner = FindOwner(vRow);
            if (vOwner == null)
                return CheckOrOfferRetry(bPassed: false, eSTEP);

            var vItem = GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)) as KQ_GearItem;
            if (vItem?.a_vItemData is not { } vItemData)
                continue;

            if (m_eSTEP == API_ITEM_EQUIP)
                TakeOffReleasedItem(vOwner, vItemData.a_eEquipPartID, vRow, bReleaseAll, lReleaseGUID);
            ReadItemRow(vOwner, vItem, vRow);
            CountForMissions(vItem);
        }

        vOwner?.AncientActiveCheck(vOwner);
        return true;
    }

    /// <summary>
    /// Adds new items to the heroes that own them. They count for missions, and the game may suggest to equip them
    /// instead of those that it has found before.
    /// </summary>
    /// <param name="bERROR">Unused, like <paramref name="strERROR"/>: the callers have checked the reply.</param>
    /// <param name="eSTEP">The step that a retry repeats, unless the service has already made the change.</param>
    /// <returns>
    /// False if there are no rows, or one has no owner. The game then offers a retry. If the service has made the
    /// change, that loads the whole account again, so no item is added twice.
    /// </returns>
    public bool OnAPI_ITEM_ADD(JsonNode? vDATA, bool bERROR, string? strERROR, STEP eSTEP)
    {
        if (vDATA is not { Count: > 0 })
            return CheckOrOfferRetry(bPassed: false, eSTEP);

        KQ_ShiftItemMGR.a_inst.ClearCache();
        foreach (var vRow in vDATA)
        {
            if (FindOwner(vRow) is not { } vOwner)
                return CheckOrOfferRetry(bPassed: false, eSTEP);

            var vItem = AddItem(vOwner, vRow, isNew: true);
            if (vItem == null)
                continue;

            KQ_MissionMGR.a_inst.AddMissionValue(vItem);
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
        }
        return true;
    }

    /// <summary>
    /// Adds the new items that an update has brought. If that fails, returns false, and offers to retry the whole
    /// update.
    /// </summary>
    private bool AddNewItems(JsonNode? vRows) => OnAPI_ITEM_ADD(vRows, bERROR: false, strERROR: null, API_BEGIN_UPDATE);

    /// <summary>Removes items from the current hero's inventory. Always returns true.</summary>
    public bool OnAPI_ITEM_DELETE(JsonNode? vDATA, bool bERROR, string? strERROR)
    {
        foreach (var vRow in vDATA ?? JsonNode.Array())
            DeleteItem(KQ_JSONCtrl.GetLONG(vRow, "Delete GUID"));
        return true;
    }

    /// <summary>
    /// Adds the item of a row to its owner's inventory, and equips it in the gear sets that the row names.
    /// </summary>
    /// <returns>Null if the item table has no equipment with the row's item id.</returns>
    private static KQ_GearItem? AddItem(KQ_CharacterDB vOwner, JsonNode vRow, bool isNew)
    {
        int iItemId = KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY);
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iItemId));
        if (vItem == null)
        {
            Log.Warning($"Item {iItemId} is ignored: the item table has no equipment with this id.");
            return null;
        }

        vOwner.AddITEM(vItem, isNew);
        ReadItemRow(vOwner, vItem, vRow);
        return vItem;
    }

    /// <summary>Reads an item from a row, and equips it in the gear sets that the row names.</summary>
    private static void ReadItemRow(KQ_CharacterDB vOwner, KQ_GearItem vItem, JsonNode vRow)
    {
        vItem.FromJSON(vRow);

        // EquipGEAR adds up the stats of the gear set, so the item's own stats must be computed before.
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            if (IsEquippedInSet(vRow, eSet))
                vOwner.EquipGEAR(vItem, eSet);
        }
    }

    private static bool IsEquippedInSet(JsonNode vRow, KQ_GearSetType eSet) =>
        KQ_JSONCtrl.GetBYTE(vRow, m_strGearSetKEY + (int)eSet) == 1;

    /// <summary>Takes the item off that another item has replaced, or that the player has taken off.</summary>
    /// <param name="vRow">The row of an item on the same part. Its flags say in which sets this item is
    /// equipped.</param>
    /// <param name="bFromAllSets">True for all gear sets, false for the current one only.</param>
    /// <param name="lReleasedSerial">Serial number of the item to take off.</param>
    private static void TakeOffReleasedItem(
        KQ_CharacterDB vOwner,
        KQ_EquipPart ePart,
        JsonNode vRow,
        bool bFromAllSets,
        long lReleasedSerial
    )
    {
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            bool isReleasedHere = bFromAllSets || (eSet == vOwner.a_eGearSetID && !IsEquippedInSet(vRow, eSet));
            if (isReleasedHere && vOwner.GetGearItem(ePart, eSet)?.a_lGUID == lReleasedSerial)
                vOwner.ReleaseGEAR(ePart, eSet);
        }
    }

    /// <summary>Applies the tables of the reply to the step that is being handled.</summary>
    /// <param name="vTable1">The changed resources. Only API_ITEM_EQUIP_AUTO has the equipped items here.</param>
    /// <param name="vChangedItems">The changed or new items.</param>
    /// <param name="vRemovedItems">The used-up items. For API_ITEM_EQUIP, the item that was taken off.</param>
    /// <returns>False if a table cannot be applied. The game then offers to retry.</returns>
    private bool ApplyItemReply(JsonNode? vTable1, JsonNode? vChangedItems, JsonNode? vRemovedItems)
    {
        switch (m_eSTEP)
        {
            case API_ITEM_GROW or API_ITEM_TRANS:
                OnAPI_RESOURCE_UPDATE(vTable1);
                return UpdateItems(vChangedItems) && OnAPI_ITEM_DELETE(vRemovedItems, bERROR: false, strERROR: null);
            case API_ITEM_ADVANCE:
                OnAPI_RESOURCE_UPDATE(vTable1);
                return UpdateItems(vChangedItems);
            case API_ITEM_EQUIP:
                OnAPI_RESOURCE_UPDATE(vTable1);
                return EquipItem(vRows: vChangedItems, vReleased: vRemovedItems?[0]);
            case API_ITEM_MIX or API_ITEM_RATE_MIX:
                OnAPI_RESOURCE_UPDATE(vTable1);
                return ApplyCombination(vResult: vChangedItems, vMaterials: vRemovedItems);
            case API_ITEM_EQUIP_AUTO:
                EquipListedItems(vTable1);
                return true;
            default:
                return false;
        }
    }

    private bool UpdateItems(JsonNode? vRows, bool bReleaseAll = false, long lReleasedSerial = 0) =>
        OnAPI_ITEM_UPDATE(vRows, bERROR: false, strERROR: null, bReleaseAll, lReleasedSerial, API_BEGIN_UPDATE);

    /// <summary>Equips an item or takes one off, and shows how its main stat has changed the hero.</summary>
    /// <param name="vRows">The changed items. The newly equipped one comes last. If one was only taken off, it is the
    /// only row.</param>
    /// <param name="vReleased">
    /// Names the item that was taken off. Its result code is 1 if that was done in all gear sets.
    /// </param>
    private bool EquipItem(JsonNode? vRows, JsonNode? vReleased)
    {
        var vHero = GetCharDB(m_btSlotIndex);
        var vLastRow = vRows?[vRows.Count - 1];
        var vItem = GetItem(KQ_JSONCtrl.GetLONG(vLastRow, KQ_ItemBase.m_strGUIDKEY));
        var eMainStat = vItem?.a_vItemData?.a_vUseSTATs is [var eFirst, ..] ? eFirst : KQ_StatType.None;
        int iBefore = vHero?.GetSTAT(eMainStat) ?? 0;

        long lReleasedSerial = KQ_JSONCtrl.GetLONG(vReleased, m_strReleaseGUIDKEY);
        bool isReleasedFromAllSets = KQ_JSONCtrl.GetBYTE(vReleased, KQ_Constant.m_strResultKEY) == 1;
        if (!UpdateItems(vRows, isReleasedFromAllSets, lReleasedSerial))
            return false;

        if (vHero != null && eMainStat != KQ_StatType.None)
            ShowStatChange(eMainStat, iBefore, vHero.GetSTAT(eMainStat));
        return true;
    }

    private static void ShowStatChange(KQ_StatType eStat, int iBefore, int iAfter)
    {
        if (CurrentScreen is not { } vScreen)
            return;

        // This is what the popup shows that opens next.
        vScreen.a_vDirectValueData.a_strKey = KQ_FormulaData.GetStatTypename(eStat);
        vScreen.a_vDirectValueData.a_lBeforeValue = iBefore;
        vScreen.a_vDirectValueData.a_lAfterValue = iAfter;
        vScreen.AddDirectValueCtrl();
    }

    /// <summary>Adds the item that was made by combining two items, and removes the materials.</summary>
    /// <param name="vResult">
    /// The new item. After a failure, the first of the two items, because the hero keeps that one.
    /// </param>
    private bool ApplyCombination(JsonNode? vResult, JsonNode? vMaterials)
    {
        long lSerial = KQ_JSONCtrl.GetLONG(vResult?[0], KQ_ItemBase.m_strGUIDKEY);

        // Only a risky combination can fail. Then the service returns an item that the hero already has, or none.
        bool isRisky = m_eSTEP == API_ITEM_RATE_MIX;
        bool hasFailed = isRisky && (vResult is not { Count: > 0 } || GetItem(lSerial) != null);
        if (isRisky)
            KQ_MixItemCtrl.a_IsSuccess = !hasFailed;

        if (!hasFailed && !AddNewItems(vResult))
            return false;

        KQ_MixItemCtrl.a_lResultNewSerialNo = lSerial;

        // The second item is lost even after a failure.
        return OnAPI_ITEM_DELETE(vMaterials, bERROR: false, strERROR: null);
    }

    /// <summary>Replaces the current gear set by the listed items. Changes nothing if the list is empty.</summary>
    private void EquipListedItems(JsonNode? vRows)
    {
        if (vRows is not { Count: > 0 } || GetCharDB(m_btSlotIndex) is not { } vCharacter)
            return;

        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
            vCharacter.ReleaseGEAR(ePart);

        foreach (var vRow in vRows)
        {
            if (GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY)) is not KQ_GearItem vItem)
                continue;

            vItem.CreateItemSkill();
            vItem.UpdateSTATs();
            vCharacter.EquipGEAR(vItem);
        }

        // Equips or removes the skill of the ancient set, which needs the whole set.
        vCharacter.AncientActiveCheck(vCharacter);
    }

    /// <summary>Counts an item for missions if it has just been leveled up or upgraded.</summary>
    private void CountForMissions(KQ_GearItem vItem)
    {
        if (m_eSTEP == API_ITEM_GROW)
            KQ_MissionMGR.a_inst.AddGrownItem(vItem);
        else if (m_eSTEP == API_ITEM_ADVANCE)
            KQ_MissionMGR.a_inst.AddAdvancedItem(vItem);
    }
}
