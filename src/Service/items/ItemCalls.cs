namespace Orvane.Service;

/// <summary>Selling, wearing and locking items, the bag's size, the gear set, and a look at anybody's item.</summary>
internal static class ItemCalls
{
    /// <summary>
    /// One entry for each batch. A single item that cannot be sold refuses them all; one that is gone counts as sold.
    /// </summary>
    [Answers(KQ_API.kq_item_sell)]
    private static Reply Sell(WebCall call)
    {
        var batches = call.Rows();
        Refusal.ThrowUnless(batches.Count > 0);
        long account = WebCall.Number(batches[0], "v3");
        var hero = HeldCurrentHero(call, account);
        call.Rows(most: 1 + hero.Record.GetInventoryMaxCount() / KQ_AccountCtrl.SaleBatch);
        var replies = new List<Reply>();
        var named = new HashSet<long>();
        foreach (var batch in batches)
        {
            Refusal.ThrowUnless(WebCall.Number(batch, "v3") == account);
            var ledger = call.LedgerOf(account);
            long gold = 0;
            var gone = new List<ReplyRow>();
            for (int place = 0; place < KQ_AccountCtrl.SaleBatch; place++)
            {
                if (WebCall.Number(batch, $"v{KQ_AccountCtrl.FirstSerialOfSale + place}") is not (not 0 and var guid))
                    continue;
                Refusal.ThrowUnless(named.Add(guid));
                if (call.Db.QueryScalar<long>($"SELECT COUNT(*) FROM item WHERE guid = {guid}") == 0)
                {
                    gone.Add(new ReplyRow { ["Delete GUID"] = guid });
                    continue;
                }

                var item = hero.Item(guid);
                ledger.Remove(hero, item, item.a_bLock ? ItemErrorCode.Locked : ItemErrorCode.Worn);
                gold += item.SalePrice;
            }

            ledger.Pay(KQ_ResourceType.gold, gold);
            replies.Add(new Reply().AddTable(ledger.ChangedResources).AddTable(ledger.RemovedItems.Concat(gone)));
        }

        return Reply.List(replies);
    }

    [Answers(KQ_API.kq_item_equip)]
    private static Reply Equip(WebCall call)
    {
        var hero = HeldCurrentHero(call, call.Long("lAccNo"));
        var (record, set, fromAllSets) = (hero.Record, SetOf(call, "btGearSetID"), call.Byte("btAllRelease") == 1);
        var equipped = call.Long("lEquipSerialNo") is not 0 and var toWear ? hero.Item(toWear) : null;
        var released = call.Long("lReleaseSerialNo") is not 0 and var toRelease ? hero.Item(toRelease) : null;
        if (equipped != null)
        {
            Refusal.ThrowUnless(Fits(record, equipped), ItemErrorCode.OtherClass);
            Refusal.ThrowUnless(!fromAllSets);

            // What makes room is what is worn, whatever the device believes.
            released = record.GetGearItem(PartOf(equipped), set);
        }

        Refusal.ThrowUnless(equipped != null || released != null);
        foreach (var each in KQ_CharacterDB.GearSets)
        {
            if ((fromAllSets || each == set) && record.IsEquipped(released, each))
                record.ReleaseGEAR(PartOf(released!), each);
        }

        record.EquipGEAR(equipped, set);
        hero.Save();
        KQ_GearItem?[] changed = [released, equipped];
        return new Reply()
            .AddTable()
            .AddTable(changed.OfType<KQ_GearItem>().Distinct().Select(hero.RowOf))
            .AddTable(new ReplyRow { ["Result"] = fromAllSets, ["Release GUID"] = released?.a_lGUID ?? 0 });
    }

    /// <summary>One serial for each part, in their order, replaces the whole set; 0 leaves a part bare.</summary>
    [Answers(KQ_API.kq_item_equip_auto)]
    private static Reply EquipAll(WebCall call)
    {
        var (hero, set) = (Hero.GetForUpdate(call), SetOf(call, "btGearSetID"));
        long[] serials = call.Longs("strItemIDs");
        Refusal.ThrowUnless(serials.Length == (int)KQ_EquipPart.count);
        foreach (var (part, guid) in serials.Index())
        {
            var item = guid == 0 ? null : hero.Item(guid);
            Refusal.ThrowUnless(item == null || (Fits(hero.Record, item) && PartOf(item) == (KQ_EquipPart)part));
            hero.Record.ReleaseGEAR((KQ_EquipPart)part, set);
            hero.Record.EquipGEAR(item, set);
        }

        hero.Save();
        var worn = hero.Record.a_vITEMs.Where(item => hero.Record.IsEquipped(item as KQ_GearItem, set));
        return new Reply().AddTable(worn.Select(item => new ReplyRow { [KQ_Constant.m_strSerialKEY] = item.a_lGUID }));
    }

    [Answers(KQ_API.kq_item_lock)]
    private static Reply Lock(WebCall call)
    {
        var (hero, item) = Hero.GetItemForUpdate(call, "lSerialNo");
        item.a_bLock = !item.a_bLock;
        hero.Save();
        return new Reply().AddTable(new ReplyRow { ["GUID"] = item.a_lGUID, ["LOCK"] = item.a_bLock });
    }

    [Answers(KQ_API.kq_inven_levelup)]
    private static Reply ExtendBag(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        int level = call.Db.QueryScalar<int>($"SELECT inventory_level FROM character WHERE serial = {hero.Serial}") + 1;
        var size = KQ_InvenLevelData.GetInvenLevelData(level) ?? throw new Refusal(ItemErrorCode.LargestBag);
        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, size.a_iNeedOdin, ItemErrorCode.LacksOdin);
        call.Db.Execute($"UPDATE character SET inventory_level = {level} WHERE serial = {hero.Serial}");
        return new Reply().AddTable(ledger.ChangedResources).AddTable(hero.ToRow());
    }

    [Answers(KQ_API.kq_gearset_change)]
    private static Reply ChangeGearSet(WebCall call)
    {
        var (hero, set) = (Hero.GetForUpdate(call), SetOf(call, "btSetID"));
        hero.Record.a_eGearSetID = set;
        hero.Save();
        return new Reply(new ReplyRow { ["SetID"] = set, ["SlotID"] = hero.Slot });
    }

    /// <summary>No row for an item that is gone.</summary>
    [Answers(KQ_API.kq_iteminfo)]
    private static Reply Describe(WebCall call)
    {
        long guid = call.Long("lItemNo");
        var owner = Hero.FindById(
            call.Service,
            call.Db.QueryScalar<long>($"SELECT character FROM item WHERE guid = {guid}")
        );
        return Reply
            .CreateWithoutResult()
            .AddTable(owner?.Record.a_vITEMs.Where(item => item.a_lGUID == guid).Select(Items.RowOf) ?? []);
    }

    private static Hero HeldCurrentHero(WebCall call, long account) =>
        Hero.GetForUpdate(call, Hero.FindCurrent(call.Service, account)?.Serial ?? 0);

    public static KQ_GearSetType SetOf(WebCall call, string parameter) =>
        (KQ_GearSetType)call.Byte(parameter) is < KQ_GearSetType.count and var set ? set : throw new Refusal();

    private static KQ_EquipPart PartOf(KQ_GearItem item) => item.a_vItemData!.a_eEquipPartID;

    private static bool Fits(KQ_CharacterDB record, KQ_GearItem item) =>
        PartOf(item) < KQ_EquipPart.count && record.CheckClassCode(item.a_vItemData!.a_iClassCode);
}
