using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The inventory table of the account load, and the item tables of replies: changed, added and deleted rows.
public partial class KQ_AccountCtrl
{
    /// <summary>Replaces every character's inventory. A row that cannot be applied is passed over.</summary>
    public virtual bool LoadITEMs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var character in Characters)
            character.ClearInventory();
        foreach (var row in vDATA)
        {
            if (OwnerOrLog(row, "inventory") is { } owner)
                AddItem(owner, row, isNew: false);
        }
        return true;
    }

    /// <summary>The reply of every step that changes items in place.</summary>
    public void OnAPI_ITEM_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE)
            && OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE)
            && ApplyItemReply(vRESULT["table1"], vRESULT["table2"], vRESULT["table3"]))
            m_eSTEP = Next;
    }

    /// <summary>Changes items of the current character. False when the retry box is open.</summary>
    public bool OnAPI_ITEM_UPDATE(JsonNode? vDATA, bool bERROR, string? strERROR, bool bReleaseAll, long lReleaseGUID, STEP eSTEP)
    {
        if (vDATA is not { Count: > 0 })
            return PassOrRetry(false, eSTEP);

        KQ_CharacterDB? owner = null;
        foreach (var row in vDATA)
        {
            if ((owner = OwnerOf(row)) == null)
                return PassOrRetry(false, eSTEP);
            if (GetItem(KQ_JSONCtrl.GetLONG(row, KQ_ItemBase.m_strGUIDKEY)) is not KQ_GearItem { a_vItemData: { } data } item)
                continue;

            if (m_eSTEP == API_ITEM_EQUIP)
                ReleaseReplacedGear(owner, data.a_eEquipPartID, row, bReleaseAll, lReleaseGUID);
            ReadItem(owner, item, row);
            ReportChangedItem(item, data, isLastRow: row == vDATA[vDATA.Count - 1]);
        }

        owner?.AncientActiveCheck(owner);
        return true;
    }

    /// <summary>Hands new items to the characters that their rows name. False when the retry box is open.</summary>
    public bool OnAPI_ITEM_ADD(JsonNode? vDATA, bool bERROR, string? strERROR, STEP eSTEP)
    {
        if (vDATA is not { Count: > 0 })
            return PassOrRetry(false, eSTEP);

        KQ_ShiftItemMGR.a_inst.ClearCache();
        foreach (var row in vDATA)
        {
            if (OwnerOf(row) is not { } owner)
                return PassOrRetry(false, eSTEP);
            if (AddItem(owner, row, isNew: true) is not { } item)
                continue;

            KQ_MissionMGR.a_inst.AddMissionValue(item);
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(item);
        }
        return true;
    }

    /// <summary>Removes items of the current character; never fails.</summary>
    public bool OnAPI_ITEM_DELETE(JsonNode? vDATA, bool bERROR, string? strERROR)
    {
        foreach (var row in vDATA ?? JsonNode.Array())
        {
            long serial = KQ_JSONCtrl.GetLONG(row, "Delete GUID");
            KQ_InventoryUI.Current?.RemoveSellItemList(serial);
            DeleteItem(serial);
        }
        return true;
    }

    private static KQ_GearItem? AddItem(KQ_CharacterDB owner, JsonNode row, bool isNew)
    {
        int itemId = KQ_JSONCtrl.GetINT(row, m_strItemIDKEY);
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(itemId)) is not { } item)
        {
            Log.Warning($"Item {itemId} is passed over: the item table has no gear of that id.");
            return null;
        }

        owner.AddITEM(item, isNew);
        ReadItem(owner, item, row);
        return item;
    }

    // Wearing sums up a set's stats, so the item's own are made first.
    private static void ReadItem(KQ_CharacterDB owner, KQ_GearItem item, JsonNode row)
    {
        item.FromJSON(row);
        item.CreateItemSkill();
        item.UpdateSTATs();
        foreach (var set in KQ_CharacterDB.GearSets)
        {
            if (WornFlag(row, set) == 1)
                owner.EquipGEAR(item, set);
        }
    }

    private static byte WornFlag(JsonNode row, KQ_GearSetType set) => KQ_JSONCtrl.GetBYTE(row, m_strGearSetKEY + (int)set);

    private static void ReleaseReplacedGear(KQ_CharacterDB owner, KQ_EquipPart part, JsonNode row, bool everySet, long releasedSerial)
    {
        foreach (var set in KQ_CharacterDB.GearSets)
        {
            bool released = everySet || (set == owner.a_eGearSetID && WornFlag(row, set) == 0);
            if (released && owner.GetGearItem(part, set)?.a_lGUID == releasedSerial)
                owner.ReleaseGEAR(part, set);
        }
    }

    private bool ApplyItemReply(JsonNode? first, JsonNode? second, JsonNode? third)
    {
        if (m_eSTEP is API_ITEM_GROW or API_ITEM_TRANS or API_ITEM_MIX or API_ITEM_ADVANCE or API_ITEM_EQUIP or API_ITEM_RATE_MIX)
            OnAPI_RESOURCE_UPDATE(first);

        return m_eSTEP switch
        {
            API_ITEM_GROW or API_ITEM_TRANS => UpdateItems(second) && OnAPI_ITEM_DELETE(third, false, null),
            API_ITEM_ADVANCE => UpdateItems(second),
            API_ITEM_EQUIP => UpdateItems(
                second,
                releaseAll: KQ_JSONCtrl.GetBYTE(third?[0], KQ_Constant.m_strResultKEY) == 1,
                releasedSerial: KQ_JSONCtrl.GetLONG(third?[0], m_strReleaseGUIDKEY)),
            API_ITEM_MIX or API_ITEM_RATE_MIX => ApplyMix(second, third),
            API_ITEM_EQUIP_AUTO => WearListedItems(first),
            _ => false,
        };
    }

    private bool UpdateItems(JsonNode? rows, bool releaseAll = false, long releasedSerial = 0) =>
        OnAPI_ITEM_UPDATE(rows, false, null, releaseAll, releasedSerial, API_BEGIN_UPDATE);

    private bool ApplyMix(JsonNode? result, JsonNode? consumed)
    {
        long serial = KQ_JSONCtrl.GetLONG(result?[0], KQ_ItemBase.m_strGUIDKEY);
        bool madeNewItem = m_eSTEP == API_ITEM_MIX;

        // A mix left to chance that fails answers with an item that the character has already.
        if (m_eSTEP == API_ITEM_RATE_MIX && result is { Count: > 0 })
            KQ_MixItemCtrl.a_IsSuccess = madeNewItem = GetItem(serial) == null;
        if (madeNewItem && !OnAPI_ITEM_ADD(result, false, null, API_BEGIN_UPDATE))
            return false;

        KQ_MixItemCtrl.a_lResultNewSerialNo = serial;
        return OnAPI_ITEM_DELETE(consumed, false, null);
    }

    private bool WearListedItems(JsonNode? rows)
    {
        if (rows is not { Count: > 0 } || GetCharDB(m_btSlotIndex) is not { } character)
            return true;

        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            character.ReleaseGEAR(part);
        foreach (var row in rows)
        {
            var item = GetItem(KQ_JSONCtrl.GetLONG(row, KQ_Constant.m_strSerialKEY)) as KQ_GearItem;
            item?.CreateItemSkill();
            item?.UpdateSTATs();
            character.EquipGEAR(item);
        }

        character.AncientActiveCheck(character);
        return true;
    }

    private void ReportChangedItem(KQ_GearItem item, KQ_ItemData data, bool isLastRow)
    {
        if (m_eSTEP == API_ITEM_GROW)
            KQ_MissionMGR.a_inst.AddGrownItem(item);
        else if (m_eSTEP == API_ITEM_ADVANCE)
            KQ_MissionMGR.a_inst.AddAdvancedItem(item);
        else if (m_eSTEP == API_ITEM_EQUIP && isLastRow && data.a_vUseSTATs is [var mainStat, ..]
            && Screen is { } screen)
        {
            screen.a_vDirectValueData.m_lAfterValue = GetCharDB(m_btSlotIndex)?.GetSTAT(mainStat) ?? 0;
            screen.AddDirectValueCtrl(KQ_DirectShowType.count);
        }
    }
}
