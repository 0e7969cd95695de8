namespace Orvane.Service;

/// <summary>
/// Web calls for items: selling, equipping and locking them, extending the bag, changing the gear set, and looking at
/// the item of another player.
/// </summary>
internal static class ItemCalls
{
    /// <summary>
    /// Sells items of the current hero. The request has one row for each batch of ten items. If one item cannot be
    /// sold, none is. Items that no longer exist count as sold, because the client still shows them.
    /// </summary>
    [Answers(KQ_API.kq_item_sell)]
    private static Reply Sell(WebCall call)
    {
        // The columns of a batch are only numbered. "v3" is the account, and the serials of the items follow.
        var batches = call.Rows();
        Refusal.ThrowUnless(batches.Count > 0);
        long account = WebCall.ParseNumber(batches[0], "v3");
        var hero = GetCurrentHeroForUpdate(call, account);

        // Now that the size of the bag is known, refuse a request with more batches than a full bag needs.
        int batchesOfFullBag = 1 + hero.Record.GetInventoryMaxCount() / KQ_AccountCtrl.ItemsPerSaleBatch;
        batches = call.Rows(most: batchesOfFullBag);

        var replies = new List<Reply>();
        var namedSerials = new HashSet<long>();
        foreach (var batch in batches)
        {
            Refusal.ThrowUnless(WebCall.ParseNumber(batch, "v3") == account);
            replies.Add(SellBatch(call, hero, batch, namedSerials));
        }

        return Reply.CreateList(replies);
    }

    /// <summary>
    /// Equips an item in one of the hero's gear sets, between which the player can switch. It replaces the item on the
    /// same part of the body. If the request names no new item, an item is taken off, in one set or in all of them.
    /// </summary>
    [Answers(KQ_API.kq_item_equip)]
    private static Reply Equip(WebCall call)
    {
        var hero = GetCurrentHeroForUpdate(call, call.Long("lAccNo"));
        var set = ReadGearSet(call, "btGearSetID");
        bool removeFromAllSets = call.Byte("btAllRelease") == 1;
        var newItem = FindItem(hero, call.Long("lEquipSerialNo"));
        var itemToTakeOff = FindItem(hero, call.Long("lReleaseSerialNo"));
        KQ_GearItem? removedItem;
        if (newItem != null)
        {
            Refusal.ThrowUnless(CanEquip(hero.Record, newItem) && !removeFromAllSets);

            // The new item replaces the one that is really equipped, even if the client names another one. If the
            // request is repeated, that is the new item itself.
            removedItem = Replace(hero.Record, newItem, set);
        }
        else
        {
            Refusal.ThrowUnless(itemToTakeOff != null);
            TakeOff(hero.Record, itemToTakeOff, removeFromAllSets ? KQ_CharacterDB.GearSets : [set]);
            removedItem = itemToTakeOff;
        }

        hero.Save();
        KQ_GearItem?[] changedItems = [removedItem, newItem];
        var changedRows = changedItems.OfType<KQ_GearItem>().Distinct().Select(hero.ItemRowOf);

        // The client reads from "Result" whether the item was taken off in all sets.
        var result = new ReplyRow { ["Result"] = removeFromAllSets, ["Release GUID"] = removedItem?.a_lGUID ?? 0 };

        // Clients expect the changed resources in the first table, but equipping costs nothing.
        return new Reply().AddTable().AddTable(changedRows).AddTable(result);
    }

    /// <summary>
    /// Replaces a whole gear set. The request has one item serial for each part of the body, in the order of the parts.
    /// A serial of 0 leaves the part empty.
    /// </summary>
    [Answers(KQ_API.kq_item_equip_auto)]
    private static Reply EquipWholeSet(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var set = ReadGearSet(call, "btGearSetID");
        long[] serials = call.Longs("strItemIDs");
        Refusal.ThrowUnless(serials.Length == (int)KQ_EquipPart.count);
        for (int i = 0; i < serials.Length; i++)
        {
            var part = (KQ_EquipPart)i;
            var item = FindItem(hero, serials[i]);
            bool isAllowed = item == null || (CanEquip(hero.Record, item) && PartOf(item) == part);
            Refusal.ThrowUnless(isAllowed);
            hero.Record.ReleaseGEAR(part, set);
            if (item != null)
                hero.Record.EquipGEAR(item, set);
        }

        hero.Save();
        var equippedItems = hero.Record.a_vITEMs.Where(item => hero.Record.IsEquipped(item as KQ_GearItem, set));
        return new Reply().AddTable(
            equippedItems.Select(item => new ReplyRow { [KQ_Constant.m_strSerialKEY] = item.a_lGUID })
        );
    }

    [Answers(KQ_API.kq_item_lock)]
    private static Reply ToggleLock(WebCall call)
    {
        var (hero, item) = Hero.GetItemForUpdate(call, "lSerialNo");
        item.a_bLock = !item.a_bLock;
        hero.Save();
        return new Reply().AddTable(new ReplyRow { ["GUID"] = item.a_lGUID, ["LOCK"] = item.a_bLock });
    }

    /// <summary>Makes the hero's bag one size larger, for odin (the paid currency).</summary>
    [Answers(KQ_API.kq_inven_levelup)]
    private static Reply ExtendBag(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        int level = call.Db.QueryScalar<int>($"SELECT inventory_level FROM character WHERE serial = {hero.Serial}");
        int nextLevel = level + 1;
        var nextSize = KQ_InvenLevelData.GetInvenLevelData(nextLevel)
            ?? throw new Refusal(ItemErrorCode.InventoryAtLargestSize);

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, nextSize.a_iNeedOdin, ItemErrorCode.NotEnoughOdin);
        call.Db.Execute($"UPDATE character SET inventory_level = {nextLevel} WHERE serial = {hero.Serial}");
        return new Reply().AddTable(ledger.ChangedResources).AddTable(hero.ToRow());
    }

    [Answers(KQ_API.kq_gearset_change)]
    private static Reply ChangeGearSet(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var set = ReadGearSet(call, "btSetID");
        hero.Record.a_eGearSetID = set;
        hero.Save();
        return new Reply(new ReplyRow { ["SetID"] = set, ["SlotID"] = hero.Slot });
    }

    /// <summary>
    /// Returns the row of any player's item, for example one that is shown in a ranking. If the item no longer exists,
    /// the table is empty.
    /// </summary>
    [Answers(KQ_API.kq_iteminfo)]
    private static Reply LoadItem(WebCall call)
    {
        long guid = call.Long("lItemNo");
        long ownerSerial = call.Db.QueryScalar<long>($"SELECT character FROM item WHERE guid = {guid}");
        var owner = Hero.FindById(call.Service, ownerSerial);
        var rows = owner?.Record.a_vITEMs.Where(item => item.a_lGUID == guid).Select(Items.RowOf) ?? [];
        return Reply.CreateWithoutResult().AddTable(rows);
    }

    /// <summary>Reads the number of a gear set from a parameter, and refuses one that does not exist.</summary>
    public static KQ_GearSetType ReadGearSet(WebCall call, string parameter)
    {
        var set = (KQ_GearSetType)call.Byte(parameter);
        Refusal.ThrowUnless(set < KQ_GearSetType.count);
        return set;
    }

    /// <summary>
    /// Sells up to ten items and pays their gold. Items that no longer exist count as sold for nothing. Refuses an item
    /// that is named twice or belongs to another hero.
    /// </summary>
    /// <param name="namedSerials">All items that the request has named so far.</param>
    private static Reply SellBatch(WebCall call, Hero hero, JsonNode batch, HashSet<long> namedSerials)
    {
        var ledger = call.LedgerOf(hero.Account);
        long gold = 0;
        var rowsOfMissingItems = new List<ReplyRow>();
        foreach (long guid in ReadSerials(batch))
        {
            bool isNew = namedSerials.Add(guid);
            Refusal.ThrowUnless(isNew);
            bool exists = call.Db.QueryScalar<long>($"SELECT COUNT(*) FROM item WHERE guid = {guid}") > 0;
            if (exists)
                gold += RemoveSoldItem(ledger, hero, guid);
            else
                rowsOfMissingItems.Add(new ReplyRow { ["Delete GUID"] = guid });
        }

        ledger.Grant(KQ_ResourceType.gold, gold);
        return new Reply().AddTable(ledger.ChangedResources).AddTable(ledger.RemovedItems.Concat(rowsOfMissingItems));
    }

    /// <summary>Returns the serials of the items in a batch, without its empty places.</summary>
    private static IEnumerable<long> ReadSerials(JsonNode batch)
    {
        const long emptyPlace = 0;
        for (int i = 0; i < KQ_AccountCtrl.ItemsPerSaleBatch; i++)
        {
            long guid = WebCall.ParseNumber(batch, $"v{KQ_AccountCtrl.FirstSerialMember + i}");
            if (guid != emptyPlace)
                yield return guid;
        }
    }

    /// <summary>Removes an item that the hero sells, and returns its price in gold.</summary>
    private static long RemoveSoldItem(Ledger ledger, Hero hero, long guid)
    {
        var item = hero.GetItem(guid);
        ledger.RemoveItem(hero, item);
        return item.SalePrice;
    }

    private static Hero GetCurrentHeroForUpdate(WebCall call, long account) =>
        Hero.GetForUpdate(call, Hero.FindCurrent(call.Service, account)?.Serial ?? 0);

    /// <summary>Equips an item. Returns the one that was equipped there before, or null if there was none.</summary>
    private static KQ_GearItem? Replace(KQ_CharacterDB record, KQ_GearItem newItem, KQ_GearSetType set)
    {
        var replacedItem = record.GetGearItem(PartOf(newItem), set);
        if (replacedItem != null)
            TakeOff(record, replacedItem, [set]);
        record.EquipGEAR(newItem, set);
        return replacedItem;
    }

    private static void TakeOff(KQ_CharacterDB record, KQ_GearItem item, ReadOnlySpan<KQ_GearSetType> sets)
    {
        foreach (var set in sets)
        {
            if (record.IsEquipped(item, set))
                record.ReleaseGEAR(PartOf(item), set);
        }
    }

    /// <summary>Returns one of the hero's items, or null for the serial 0. Refuses items that are not theirs.</summary>
    private static KQ_GearItem? FindItem(Hero hero, long guid) => guid == 0 ? null : hero.GetItem(guid);

    private static KQ_EquipPart PartOf(KQ_GearItem item) => item.a_vItemData!.a_eEquipPartID;

    private static bool CanEquip(KQ_CharacterDB record, KQ_GearItem item) =>
        PartOf(item) < KQ_EquipPart.count && record.CheckClassCode(item.a_vItemData!.a_iClassCode);
}
