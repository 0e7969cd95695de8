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

        var dicBefore = Heroes
            .SelectMany(vCharacter => vCharacter.a_vITEMs)
            .OfType<KQ_GearItem>()
            .DistinctBy(vItem => vItem.a_lGUID)
            .ToDictionary(vItem => (vItem.a_lGUID, vItem.a_vItemData!.a_iID));
        foreach (var vCharacter in Heroes)
            vCharacter.ClearInventory();
        foreach (var vRow in vDATA)
        {
            var vKey = (KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY), KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY));
            if (FindOwnerOrLog(vRow, "inventory") is { } vOwner)
                AddItem(vOwner, vRow, isNew: false, dicBefore.Remove(vKey, out var vHeld) ? vHeld : null);
        }
        return true;
    }

    /// <summary>The reply of every step that changes items in place.</summary>
    public void OnAPI_ITEM_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (
            OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE)
            && OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE)
            && ApplyItemReply(vRESULT["table1"], vRESULT["table2"], vRESULT["table3"])
        )
        {
            m_eSTEP = Next;
        }
    }

    /// <summary>Changes items of the current character. False when the retry box is open.</summary>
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
            return PassOrRetry(false, eSTEP);

        KQ_CharacterDB? vOwner = null;
        foreach (var vRow in vDATA)
        {
            if ((vOwner = FindOwner(vRow)) == null)
                return PassOrRetry(false, eSTEP);
            if (
                GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY))
                is not KQ_GearItem { a_vItemData: { } vData } vItem
            )
            {
                continue;
            }

            if (m_eSTEP == API_ITEM_EQUIP)
                ReleaseReplacedGear(vOwner, vData.a_eEquipPartID, vRow, bReleaseAll, lReleaseGUID);
            ReadItem(vOwner, vItem, vRow);
            ReportChangedItem(vItem);
        }

        vOwner?.AncientActiveCheck(vOwner);
        return true;
    }

    /// <summary>Hands new items to the characters that their rows name. False when the retry box is open.</summary>
    public bool OnAPI_ITEM_ADD(JsonNode? vDATA, bool bERROR, string? strERROR, STEP eSTEP)
    {
        if (vDATA is not { Count: > 0 })
            return PassOrRetry(false, eSTEP);

        foreach (var vRow in vDATA)
        {
            if (FindOwner(vRow) is not { } vOwner)
                return PassOrRetry(false, eSTEP);
            if (AddItem(vOwner, vRow, isNew: true) is not { } vItem)
                continue;

            KQ_MissionMGR.a_inst.AddMissionValue(vItem);
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
        }
        return true;
    }

    /// <summary>Removes items of the current character; never fails.</summary>
    public bool OnAPI_ITEM_DELETE(JsonNode? vDATA, bool bERROR, string? strERROR)
    {
        foreach (var vRow in vDATA ?? JsonNode.Array())
            DeleteItem(KQ_JSONCtrl.GetLONG(vRow, "Delete GUID"));
        return true;
    }

    /// <param name="vHeld">The item itself, if it was here before.</param>
    private static KQ_GearItem? AddItem(KQ_CharacterDB vOwner, JsonNode vRow, bool isNew, KQ_GearItem? vHeld = null)
    {
        int iItemId = KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY);
        if ((vHeld ?? KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iItemId))) is not { } vItem)
        {
            Log.Warning($"Item {iItemId} is passed over: the item table has no gear of that id.");
            return null;
        }

        vOwner.AddITEM(vItem, isNew);
        ReadItem(vOwner, vItem, vRow);
        return vItem;
    }

    // Wearing sums up a set's stats, so the item's own are made first.
    private static void ReadItem(KQ_CharacterDB vOwner, KQ_GearItem vItem, JsonNode vRow)
    {
        vItem.FromJSON(vRow);
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            if (WornFlag(vRow, eSet) == 1)
                vOwner.EquipGEAR(vItem, eSet);
        }
    }

    private static byte WornFlag(JsonNode vRow, KQ_GearSetType eSet) =>
        KQ_JSONCtrl.GetBYTE(vRow, m_strGearSetKEY + (int)eSet);

    private static void ReleaseReplacedGear(
        KQ_CharacterDB vOwner,
        KQ_EquipPart ePart,
        JsonNode vRow,
        bool bEverySet,
        long lReleasedSerial
    )
    {
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            bool bReleased = bEverySet || (eSet == vOwner.a_eGearSetID && WornFlag(vRow, eSet) == 0);
            if (bReleased && vOwner.GetGearItem(ePart, eSet)?.a_lGUID == lReleasedSerial)
                vOwner.ReleaseGEAR(ePart, eSet);
        }
    }

    private bool ApplyItemReply(JsonNode? vFirst, JsonNode? vSecond, JsonNode? vThird)
    {
        if (
            m_eSTEP
            is API_ITEM_GROW
                or API_ITEM_TRANS
                or API_ITEM_MIX
                or API_ITEM_ADVANCE
                or API_ITEM_EQUIP
                or API_ITEM_RATE_MIX
        )
        {
            OnAPI_RESOURCE_UPDATE(vFirst);
        }

        return m_eSTEP switch
        {
            API_ITEM_GROW or API_ITEM_TRANS => UpdateItems(vSecond) && OnAPI_ITEM_DELETE(vThird, false, null),
            API_ITEM_ADVANCE => UpdateItems(vSecond),
            API_ITEM_EQUIP => WearItem(vSecond, vThird?[0]),
            API_ITEM_MIX or API_ITEM_RATE_MIX => ApplyMix(vSecond, vThird),
            API_ITEM_EQUIP_AUTO => WearListedItems(vFirst),
            _ => false,
        };
    }

    private static IEnumerable<KQ_StatType> AllStats => Enumerable.Range(0, (int)KQ_StatType.Count).Cast<KQ_StatType>();

    private bool UpdateItems(JsonNode? vRows, bool bReleaseAll = false, long lReleasedSerial = 0) =>
        OnAPI_ITEM_UPDATE(vRows, false, null, bReleaseAll, lReleasedSerial, API_BEGIN_UPDATE);

    /// <summary>
    /// Shows what has become of the item's main stat or, if that is as it was, of the first that has risen.
    /// </summary>
    private bool WearItem(JsonNode? vRows, JsonNode? vHead)
    {
        var vHero = GetCharDB(m_btSlotIndex);
        int[] iBefore = [.. AllStats.Select(eStat => vHero?.GetSTAT(eStat) ?? 0)];
        if (
            !UpdateItems(
                vRows,
                KQ_JSONCtrl.GetBYTE(vHead, KQ_Constant.m_strResultKEY) == 1,
                KQ_JSONCtrl.GetLONG(vHead, m_strReleaseGUIDKEY)
            )
        )
        {
            return false;
        }

        if (
            GetItem(KQ_JSONCtrl.GetLONG(vRows?[vRows.Count - 1], KQ_ItemBase.m_strGUIDKEY))?.a_vItemData?.a_vUseSTATs
                is [var eMain, ..]
            && vHero != null
            && CurrentScreen is { } vScreen
        )
        {
            var eShown = GainOf(eMain) != 0 ? eMain : AllStats.FirstOrDefault(eStat => GainOf(eStat) > 0, eMain);
            vScreen.a_vDirectValueData.a_strKey = KQ_FormulaData.GetStatTypename(eShown);
            vScreen.a_vDirectValueData.a_lBeforeValue = iBefore[(int)eShown];
            vScreen.a_vDirectValueData.a_lAfterValue = vHero.GetSTAT(eShown);
            vScreen.AddDirectValueCtrl(KQ_DirectShowType.count);
        }

        return true;

        int GainOf(KQ_StatType eStat) => vHero.GetSTAT(eStat) - iBefore[(int)eStat];
    }

    private bool ApplyMix(JsonNode? vResult, JsonNode? vConsumed)
    {
        long lSerial = KQ_JSONCtrl.GetLONG(vResult?[0], KQ_ItemBase.m_strGUIDKEY);
        bool bMadeNewItem = m_eSTEP == API_ITEM_MIX;

        // A mix left to chance that fails answers with an item that the character has already.
        if (m_eSTEP == API_ITEM_RATE_MIX && vResult is { Count: > 0 })
            KQ_MixItemCtrl.a_IsSuccess = bMadeNewItem = GetItem(lSerial) == null;
        if (bMadeNewItem && !OnAPI_ITEM_ADD(vResult, false, null, API_BEGIN_UPDATE))
            return false;

        KQ_MixItemCtrl.a_lResultNewSerialNo = lSerial;
        return OnAPI_ITEM_DELETE(vConsumed, false, null);
    }

    private bool WearListedItems(JsonNode? vRows)
    {
        if (vRows is not { Count: > 0 } || GetCharDB(m_btSlotIndex) is not { } vCharacter)
            return true;

        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
            vCharacter.ReleaseGEAR(ePart);
        foreach (var vRow in vRows)
        {
            var vItem = GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY)) as KQ_GearItem;
            vItem?.CreateItemSkill();
            vItem?.UpdateSTATs();
            vCharacter.EquipGEAR(vItem);
        }

        vCharacter.AncientActiveCheck(vCharacter);
        return true;
    }

    private void ReportChangedItem(KQ_GearItem vItem)
    {
        if (m_eSTEP == API_ITEM_GROW)
            KQ_MissionMGR.a_inst.AddGrownItem(vItem);
        else if (m_eSTEP == API_ITEM_ADVANCE)
            KQ_MissionMGR.a_inst.AddAdvancedItem(vItem);
    }
}
