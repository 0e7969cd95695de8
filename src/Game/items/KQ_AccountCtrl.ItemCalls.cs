using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>Result codes with which the service refuses an item call.</summary>
public static class ItemErrorCode
{
    public const int NotEnoughOdin = -20;

    /// <summary>The inventory has its largest size already.</summary>
    public const int InventoryAtLargestSize = -10;
}

// Web calls that sell, equip, lock and show items, extend the inventory, and change the gear set.
public partial class KQ_AccountCtrl
{
    /// <summary>Number of serial numbers in each batch of a sale.</summary>
    public const int ItemsPerSaleBatch = 10;

    /// <summary>A batch has its serial numbers in the members "v6" to "v15".</summary>
    public const int FirstSerialMember = 6;

    /// <summary>Sells items. They are sent in batches of <see cref="ItemsPerSaleBatch"/>.</summary>
    /// <param name="iCount">Number of items to sell.</param>
    /// <param name="vSerials">
    /// Serial numbers of the items. Zeros must fill up the last batch, because incomplete batches are not sent.
    /// </param>
    public virtual IEnumerator DoAPI_ITEM_SELL(int iCount, IReadOnlyList<long> vSerials)
    {
        var vBatches = CreateSaleBatches(iCount, vSerials);
        if (vBatches.Count == 0)
            yield break;

        string strBatches = JsonNode.Array(vBatches).ToString();
        yield return APIUpdate(
            API_ITEM_SELL,
            CreateCompletionCallback(API_ITEM_SELL),
            Uri.EscapeDataString(strBatches)
        );
    }

    private List<JsonNode> CreateSaleBatches(int iCount, IReadOnlyList<long> vSerials)
    {
        var vBatches = new List<JsonNode>();
        var vCompleteBatches = vSerials.Chunk(ItemsPerSaleBatch).Where(vBatch => vBatch.Length == ItemsPerSaleBatch);
        foreach (var (iBatch, vBatch) in vCompleteBatches.Index())
        {
            int iItemsLeft = iCount - iBatch * ItemsPerSaleBatch;
            vBatches.Add(CreateSaleBatch(vBatch, iItemCount: Math.Min(iItemsLeft, ItemsPerSaleBatch)));
        }

        return vBatches;
    }

    public void OnAPI_ITEM_SELL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).WithoutResultCode().RetryOnOtherErrors().Apply(ApplySale);

    /// <summary>Equips an item, or takes one off. The service expects the serial number 0 for "no item".</summary>
    /// <param name="bAllRelease">True to take the released item out of all three gear sets.</param>
    public virtual IEnumerator DoAPI_ITEM_EQUIP(bool bAllRelease, long lEquipSerialNo, long lReleaseSerialNo) =>
        APIUpdate(
            API_ITEM_EQUIP,
            CreateCompletionCallback(API_ITEM_EQUIP),
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            (byte)(GetCharacterDB()?.a_eGearSetID ?? 0),
            (byte)(bAllRelease ? 1 : 0),
            lEquipSerialNo,
            lReleaseSerialNo
        );

    public void OnAPI_ITEM_EQUIP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Replaces the whole gear set of the current hero.</summary>
    /// <param name="strSerials">
    /// One serial number for each <see cref="KQ_EquipPart"/>, separated by commas; 0 leaves a part empty.
    /// </param>
    public virtual IEnumerator DoAPI_ITEM_EQUIP_AUTO(string? strSerials)
    {
        if (string.IsNullOrEmpty(strSerials) || GetCharacterDB() is not { } vCharacter)
            yield break;

        yield return APIUpdate(
            API_ITEM_EQUIP_AUTO,
            CreateCompletionCallback(API_ITEM_EQUIP_AUTO),
            m_strGameDB,
            vCharacter.a_lSerialNO,
            (byte)vCharacter.a_eGearSetID,
            strSerials
        );
    }

    public void OnAPI_ITEM_EQUIP_AUTO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_ITEM_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>Locks an unlocked item, or unlocks a locked one.</summary>
    /// <param name="vPanel">Shows the result after the call.</param>
    /// <param name="vOBJ">The slot that shows the item. It is passed on to the panel.</param>
    public virtual IEnumerator DoAPI_ITEM_LOCK(KQ_DetailinfoCtrl? vPanel, SceneObject? vOBJ, KQ_GearItem vItem) =>
        APIUpdate(
            API_ITEM_LOCK,
            CreateEventDelegate(vPanel, nameof(KQ_DetailinfoCtrl.OnLockComplete), vOBJ, vItem),
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            vItem.a_lGUID
        );

    public void OnAPI_ITEM_LOCK(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                var vRow = vReply["table1"]?[0];
                var vItem = GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY));
                vItem?.a_bLock = KQ_JSONCtrl.GetBYTE(vRow, "LOCK") == 1;
            });

    /// <summary>Buys the next larger size of the current hero's inventory.</summary>
    public virtual IEnumerator DoAPI_INVEN_LEVELUP(Callback? onFinish) =>
        APIUpdate(
            API_INVEN_LEVELUP,
            onFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0
        );

    /// <summary>Takes over the new size of the inventory, and the price and size of the next extension.</summary>
    public void OnAPI_INVEN_LEVELUP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(ItemErrorCode.NotEnoughOdin, "text_key_error_odin_shortage")
            .OnError(ItemErrorCode.InventoryAtLargestSize, "text_key_ui_inven_levelup_error_max")
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                if (GetCharacterDB() is not { } vCharacter)
                    return;

                var vRow = vReply["table2"]?[0];
                vCharacter.a_iInvenCountMAX = KQ_JSONCtrl.GetINT(vRow, "Inven MAX", vCharacter.a_iInvenCountMAX);
                vCharacter.a_iInvenNeedOdin = KQ_JSONCtrl.GetINT(vRow, "Inven Need Odin", vCharacter.a_iInvenNeedOdin);
                vCharacter.a_iInvenNextCount = KQ_JSONCtrl.GetINT(
                    vRow,
                    "Inven Next Count",
                    vCharacter.a_iInvenNextCount
                );
            });

    /// <summary>Makes another of the current hero's three gear sets the current one.</summary>
    public virtual IEnumerator DoAPI_GEARSET_CHANGE(byte btSetID, Callback? onFinish) =>
        DoAPI_GEARSET_CHANGE(btSetID, m_btSlotIndex, onFinish);

    /// <summary>Changes the gear set of the hero in a slot of the account. Does nothing if the slot is empty.</summary>
    public virtual IEnumerator DoAPI_GEARSET_CHANGE(byte btSetID, byte btSlot, Callback? onFinish)
    {
        long lCharNo = GetCharDB(btSlot)?.a_lSerialNO ?? 0;
        if (lCharNo != 0)
            yield return APIUpdate(API_GEARSET_CHANGE, onFinish, m_strGameDB, lCharNo, btSetID);
    }

    public void OnAPI_GEARSET_CHANGE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                var vRow = vReply["table0"]?[0];
                if (GetCharDB(KQ_JSONCtrl.GetBYTE(vRow, "SlotID")) is not { } vCharacter)
                    return;

                vCharacter.a_eGearSetID = (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vRow, "SetID");
                vCharacter.AncientActiveCheck(vCharacter);
            });

    /// <summary>Loads an item of any player, and opens a popup that describes it.</summary>
    public virtual IEnumerator DoAPI_ITEM_INFO(string strGameDB, long lItemNo) =>
        LoadStepFromAPI(API_ITEM_INFO, vWaitUI: null, strGameDB, lItemNo);

    public void OnAPI_ITEM_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                if (vReply["table0"] is { Count: > 0 } vRows)
                    OpenItemPopup(vRows[0]!);
                else
                    ShowMessage("text_key_ui_rank_item_cant_get_info");
            });

    /// <summary>Opens the popup that describes another player's item.</summary>
    /// <param name="vRow">The item as the service sends it.</param>
    private static void OpenItemPopup(JsonNode vRow)
    {
        var vItemData = KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY));
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(vItemData);
        if (vItem == null || KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        vItem.Parse(vRow);
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        vScreen.a_vUserItemInfoCTRL = vScreen.AddPopup<KQ_UserItemInfoCtrl>(KQ_Constant.m_strUserItemInfo);
        vScreen.a_vUserItemInfoCTRL.OrNull()?.ResetItemInfo(vItem, strNickName: "");
    }

    /// <summary>Creates the callback that tells the current screen which update has succeeded.</summary>
    private Callback? CreateCompletionCallback(STEP eSTEP) =>
        CreateEventDelegate(this, nameof(OnAPIUpdateComplete), eSTEP, null);

    /// <summary>Creates one batch of a sale.</summary>
    /// <param name="vSerials">Serial numbers of the items. Zeros fill the places behind the last item.</param>
    /// <param name="iItemCount">Number of serial numbers that are not zero.</param>
    private JsonNode CreateSaleBatch(long[] vSerials, int iItemCount)
    {
        var vBatch = JsonNode.Object();
        KQ_JSONCtrl.SetString(vBatch, "v2", Device.Current.Id);
        KQ_JSONCtrl.SetString(vBatch, "v3", m_lSerialNO);
        KQ_JSONCtrl.SetString(vBatch, "v4", GetServerDateNow().Ticks);
        KQ_JSONCtrl.SetString(vBatch, "v5", iItemCount);
        for (int i = 0; i < vSerials.Length; i++)
            KQ_JSONCtrl.SetString(vBatch, $"v{FirstSerialMember + i}", vSerials[i]);
        return vBatch;
    }

    /// <summary>Applies the reply of a sale, or offers to retry if a batch has failed.</summary>
    private void ApplySale(JsonNode vReply)
    {
        bool isApplied = vReply["DATA"] is { Count: > 0 } vBatches && TryApplySaleBatches(vBatches);
        CheckOrOfferRetry(isApplied);
    }

    /// <summary>
    /// Pays the gold and removes the sold items of each batch, up to the first batch that has failed.
    /// </summary>
    private bool TryApplySaleBatches(JsonNode vBatches)
    {
        foreach (var vBatch in vBatches)
        {
            if (GetResultCode(vBatch) != 0)
                return false;

            OnAPI_RESOURCE_UPDATE(vBatch["table1"]);
            OnAPI_ITEM_DELETE(vBatch["table2"], bERROR: false, strERROR: null);
        }
        return true;
    }
}
