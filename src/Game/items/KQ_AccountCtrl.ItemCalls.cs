using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>Why the service refuses an item call.</summary>
public static class ItemErrorCode
{
    public const int LacksOdin = -20;
    public const int LargestBag = -10;
    public const int Locked = -31;
    public const int Worn = -32;
    public const int OtherClass = -33;
}

// Selling, wearing and locking items, the bag's size, the gear set, and another player's item.
public partial class KQ_AccountCtrl
{
    /// <summary>So many serials travel in one batch of a sale, from <see cref="FirstSerialOfSale"/> on.</summary>
    public const int SaleBatch = 10;

    public const int FirstSerialOfSale = 6;

    /// <param name="vSerials">Filled up with zeros to a multiple of ten; a rest is not sent.</param>
    public virtual IEnumerator DoAPI_ITEM_SELL(int iCount, IReadOnlyList<long> vSerials)
    {
        int iBatches = vSerials.Count / SaleBatch;
        if (iBatches == 0)
        {
            yield return null;
            yield break;
        }

        int iInLast = iCount % SaleBatch == 0 ? SaleBatch : iCount % SaleBatch;
        var vList = JsonNode.Array(
            vSerials
                .Chunk(SaleBatch)
                .Take(iBatches)
                .Select((vBatch, i) => SaleRow(vBatch, i == iBatches - 1 ? iInLast : SaleBatch))
        );
        yield return APIUpdate(API_ITEM_SELL, CompletionOf(API_ITEM_SELL), Uri.EscapeDataString(vList.ToString()));
    }

    public void OnAPI_ITEM_SELL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .WithoutResultCode()
            .OnError(ItemErrorCode.Locked, "text_key_error_sell_locked")
            .OnError(ItemErrorCode.Worn, "text_key_error_sell_worn")
            .RetryOnOtherErrors()
            .Apply(vReply =>
                PassOrRetry(vReply["DATA"] is { Count: > 0 } vBatches && vBatches.All(ApplySale), API_BEGIN_UPDATE)
            );

    /// <param name="bAllRelease">Takes the released item out of all three sets.</param>
    public virtual IEnumerator DoAPI_ITEM_EQUIP(bool bAllRelease, long lEquipSerialNo, long lReleaseSerialNo) =>
        APIUpdate(
            API_ITEM_EQUIP,
            CompletionOf(API_ITEM_EQUIP),
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetServerDateNow().Ticks,
            (byte)(GetCharacterDB()?.a_eGearSetID ?? 0),
            (byte)(bAllRelease ? 1 : 0),
            lEquipSerialNo,
            lReleaseSerialNo
        );

    public void OnAPI_ITEM_EQUIP(JsonNode? vRESULT, bool bERROR, string? strERROR) => OnWearReply(vRESULT, bERROR);

    /// <param name="strItemIDs">The serials of all that is to be worn, joined by commas.</param>
    public virtual IEnumerator DoAPI_ITEM_EQUIP_AUTO(string? strItemIDs)
    {
        if (string.IsNullOrEmpty(strItemIDs) || GetCharacterDB() is not { } vCharacter)
            yield break;

        yield return APIUpdate(
            API_ITEM_EQUIP_AUTO,
            CompletionOf(API_ITEM_EQUIP_AUTO),
            m_strGameDB,
            vCharacter.a_lSerialNO,
            (byte)vCharacter.a_eGearSetID,
            strItemIDs
        );
    }

    public void OnAPI_ITEM_EQUIP_AUTO(JsonNode? vRESULT, bool bERROR, string? strERROR) => OnWearReply(vRESULT, bERROR);

    /// <summary>Locks an unlocked item and unlocks a locked one.</summary>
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
                GetItem(KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY))?.a_bLock =
                    KQ_JSONCtrl.GetBYTE(vRow, "LOCK") == 1;
            });

    public virtual IEnumerator DoAPI_INVEN_LEVELUP(Callback? onFinish) =>
        APIUpdate(
            API_INVEN_LEVELUP,
            onFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0
        );

    public void OnAPI_INVEN_LEVELUP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(ItemErrorCode.LacksOdin, "text_key_error_odin_shortage")
            .OnError(ItemErrorCode.LargestBag, "text_key_ui_inven_levelup_error_max")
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

    public virtual IEnumerator DoAPI_GEARSET_CHANGE(byte btSetID, Callback? onFinish) =>
        DoAPI_GEARSET_CHANGE(btSetID, m_btSlotIndex, onFinish);

    public virtual IEnumerator DoAPI_GEARSET_CHANGE(byte btSetID, byte btSlot, Callback? onFinish)
    {
        if (GetCharDB(btSlot) is { a_lSerialNO: not 0 and var lCharNo })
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

    /// <summary>Opens the popup of another player's item.</summary>
    public virtual IEnumerator DoAPI_ITEM_INFO(string strGameDB, long lItemNo) =>
        LoadStepFromAPI(API_ITEM_INFO, null, strGameDB, lItemNo);

    public void OnAPI_ITEM_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                if (vReply["table0"] is { Count: > 0 } vRows)
                    ShowUserItem(vRows[0]!);
                else
                    ShowMessage("text_key_ui_rank_item_cant_get_info");
            });

    private static void ShowUserItem(JsonNode vRow)
    {
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(
            KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY))
        );
        if (vItem == null || KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        vItem.Parse(vRow);
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        vScreen.a_vUserItemInfoCTRL = vScreen.AddPopup<KQ_UserItemInfoCtrl>(KQ_Constant.m_strUserItemInfo);
        vScreen.a_vUserItemInfoCTRL.OrNull()?.ResetItemInfo(vItem, "");
    }

    private Callback? CompletionOf(STEP eSTEP) => CreateEventDelegate(this, nameof(OnAPIUpdateComplete), eSTEP, null);

    private JsonNode SaleRow(long[] vSerials, int iCount)
    {
        var vRow = JsonNode.Object();
        KQ_JSONCtrl.SetString(vRow, "v2", Device.Current.Id);
        KQ_JSONCtrl.SetString(vRow, "v3", m_lSerialNO);
        KQ_JSONCtrl.SetString(vRow, "v4", GetServerDateNow().Ticks);
        KQ_JSONCtrl.SetString(vRow, "v5", iCount);
        for (int i = 0; i < vSerials.Length; i++)
            KQ_JSONCtrl.SetString(vRow, $"v{FirstSerialOfSale + i}", vSerials[i]);
        return vRow;
    }

    private bool ApplySale(JsonNode vBatch)
    {
        if (GetResultCode(vBatch, -1) != 0)
            return false;

        OnAPI_RESOURCE_UPDATE(vBatch["table1"]);
        return OnAPI_ITEM_DELETE(vBatch["table2"], false, null);
    }

    private void OnWearReply(JsonNode? vRESULT, bool bERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(ItemErrorCode.OtherClass, "text_key_error_equip_class")
            .RetryOnOtherErrors()
            .Apply(vReply => ApplyItemReply(vReply["table1"], vReply["table2"], vReply["table3"]));
}
