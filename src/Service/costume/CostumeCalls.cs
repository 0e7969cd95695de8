using static Orvane.Game.KQ_CostumeModifyType;

namespace Orvane.Service;

/// <summary>Buying, wearing, improving and selling costumes, for any of an account's heroes.</summary>
internal static class CostumeCalls
{
    [Answers(KQ_API.kq_load_costume)]
    public static Reply Load(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                Hero.GetAll(call.Service, Account.GetForRead(call).Serial).SelectMany(hero => Costumes.RowsOf(hero))
            );

    [Answers(KQ_API.kq_costume_purchase)]
    public static Reply Buy(WebCall call)
    {
        var (hero, row) = (Hero.GetForUpdate(call), Catalogue.Find(call.Service, call.Int("iShopID")));
        Refusal.ThrowUnless(row is { Tab: KQ_ShopTabType.costume, IsListed: true }, CostumeErrorCode.NotOffered);
        var kind = Costumes.KindsFor(hero).Find(one => one.a_iID == row.Costume)
            ?? throw new Refusal(CostumeErrorCode.NotOffered);
        Refusal.ThrowUnless(hero.Record.a_vCOSTUMEITEMs.Count < KQ_CostumeItem.MostOwned, CostumeErrorCode.NotOffered);

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, row.Price, CostumeErrorCode.LacksOdinToBuy);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(Costumes.RowsOf(hero, Costumes.Grant(hero, kind).a_lGUID));
    }

    [Answers(KQ_API.kq_costume_equip)]
    public static Reply Wear(WebCall call)
    {
        var (hero, worn, released) = Pair(call, "lEquipSerialNo");
        var set = ItemCalls.SetOf(call, "btGearSetID");
        Refusal.ThrowUnless(
            hero.Slot == call.Byte("btSlotIndex") && (worn != null || hero.Record.IsCostumeEquipped(released, set))
        );

        // What makes room is what is worn, whatever the device believes.
        if (worn != null)
        {
            released =
                hero.Record.GetCostumeItem(worn.a_vCostumeItemData!.a_eCostumePartID, set) is var old && old != worn
                    ? old
                    : null;
        }
        released?.a_bGearSet[(int)set] = false;
        worn?.a_bGearSet[(int)set] = true;
        hero.Save();
        return new Reply()
            .AddTable(new ReplyRow { ["Release GUID"] = released?.a_lGUID ?? 0 })
            .AddTable(Given(released, worn).SelectMany(one => Costumes.RowsOf(hero, one.a_lGUID)));
    }

    [Answers(KQ_API.kq_costume_select)]
    public static Reply Select(WebCall call)
    {
        var (hero, chosen, released) = Pair(call, "lSelectSerialNo");
        var (set, type) = ((int)ItemCalls.SetOf(call, "btIndex"), call.Byte("btSelectType"));
        Refusal.ThrowUnless(type is KQ_CostumeItem.SelectStats or KQ_CostumeItem.SelectElement && chosen != released);
        Refusal.ThrowUnless(released == null || released.FlagsOf(type)[set], CostumeErrorCode.NotApplied);

        var others = hero.Record.a_vCOSTUMEITEMs.FindAll(one => one != chosen && one.FlagsOf(type)[set]);
        if (type == KQ_CostumeItem.SelectElement)
        {
            released ??= others.FirstOrDefault();
        }
        else if (chosen != null)
        {
            Refusal.ThrowUnless(
                others.Count(one => one != released) < KQ_FormulaData.GetCostumeMaxCOUNT(),
                CostumeErrorCode.TooManyApplied
            );
        }
        released?.FlagsOf(type)[set] = false;
        chosen?.FlagsOf(type)[set] = true;
        hero.Save();

        var head = new ReplyRow
        {
            ["Select GUID"] = chosen?.a_lGUID ?? 0,
            ["Release GUID"] = released?.a_lGUID ?? 0,
            ["Select Type"] = type,
        };
        string key = type == KQ_CostumeItem.SelectStats ? "Selected" : "EquipElement";
        return new Reply()
            .AddTable(head)
            .AddTable(Given(released, chosen).Select(one => Numbered(Named(hero, one), key, one.FlagsOf(type), 1)));
    }

    [Answers(KQ_API.kq_costume_grow)]
    public static Reply Grow(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lBaseSerialNo"));
        var (levels, ledger) = (call.Int("iUpgrade"), call.LedgerOf(hero.Account));
        Refusal.ThrowUnless(levels >= 1 && levels <= KQ_CostumeItem.MaxLevel - costume.a_iUpgrade);
        ledger.Charge(
            KQ_ResourceType.costume_stone,
            costume.GradeRow!.a_iCostumeStone * levels,
            CostumeErrorCode.LacksCostumeStones
        );
        costume.a_iUpgrade += levels;
        hero.Save();
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["GUID"] = costume.a_lGUID, ["Upgrade"] = levels });
    }

    [Answers(KQ_API.kq_costume_advance)]
    public static Reply Advance(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lBaseSerialNo"));
        Refusal.ThrowUnless(costume.CanAdvance);
        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.gold, costume.AdvancementGold, CostumeErrorCode.LacksGold);
        ledger.Charge(costume.ElementStone, costume.GradeRow!.a_iGradeupItem, CostumeErrorCode.LacksElementStones);
        (costume.a_eGrade, costume.a_iUpgrade) = (costume.a_eGrade + 1, 1);
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(Costumes.RowsOf(hero, costume.a_lGUID));
    }

    [Answers(KQ_API.kq_costume_modify)]
    public static Reply Remodel(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lTargetID"));
        var (type, ledger) = (TypeOf(call), call.LedgerOf(hero.Account));
        ledger.Charge(KQ_ResourceType.odin, costume.ChangeCost(type), CostumeErrorCode.LacksOdinToRemodel);
        int[] former = costume.GetIDs(type),
            drawn;
        do drawn = Costumes.Draw(type);
        while (drawn.All(former.Contains));

        var row = Change(hero, costume, type, drawn, former);
        Numbered(row, $"Old {type}ID", former);
        return new Reply().AddTable(Numbered(row, $"New {type}ID", drawn)).AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Only what the last remodelling replaced comes back: believed, the ids would let a device choose any stats.
    /// </summary>
    [Answers(KQ_API.kq_costume_modify_rollback)]
    public static Reply RollBack(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lTargetID"));
        var (type, ledger) = (TypeOf(call), call.LedgerOf(hero.Account));
        int[] ids = [call.Int("ID1"), call.Int("ID2"), call.Int("ID3")];
        Refusal.ThrowUnless(
            string.Join(',', ids)
                == call.Db.QueryScalar<string>(
                    $"SELECT iif({type == Stat}, former_stats, former_parts) FROM costume WHERE guid = {costume.a_lGUID}"
                )
        );
        ledger.Charge(KQ_ResourceType.odin, costume.GradeRow!.a_iRollbackCost, CostumeErrorCode.LacksOdinToRemodel);
        return new Reply()
            .AddTable(Numbered(Change(hero, costume, type, ids, []), $"{type}ID", ids))
            .AddTable(ledger.ChangedResources);
    }

    /// <summary>One entry for each costume. A single one that cannot be sold refuses them all.</summary>
    [Answers(KQ_API.kq_costume_sell)]
    public static Reply Sell(WebCall call)
    {
        Refusal.ThrowUnless(call.Rows().Count > 0);
        var replies = new List<Reply>();
        Hero? hero = null;
        foreach (var row in call.Rows())
        {
            long guid = WebCall.Number(row, "v3");

            // PERF: a hundred costumes of one hero load him once.
            if (hero?.Record.GetCostume(guid) is not { } costume)
                (hero, costume) = Costumes.GetForUpdate(call, guid);
            Refusal.ThrowUnless(
                WebCall.Number(row, "v2") == hero.Account && !costume.a_bLock && !costume.a_bGearSet.Contains(true)
            );
            hero.Record.RemoveCOSTUME(costume);
            call.Db.Execute($"DELETE FROM costume WHERE guid = {guid}");
            var ledger = call.LedgerOf(hero.Account);
            ledger.Pay(KQ_ResourceType.costume_stone, costume.a_Price);
            replies.Add(
                new Reply().AddTable(ledger.ChangedResources).AddTable(new ReplyRow { ["Delete GUID"] = guid })
            );
        }

        return Reply.List(replies);
    }

    [Answers(KQ_API.kq_costume_lock)]
    public static Reply Lock(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lGUID"));
        costume.a_bLock = call.Byte("btLock") == 1;
        hero.Save();
        return new Reply().AddTable(Costumes.RowsOf(hero, costume.a_lGUID));
    }

    /// <summary>The game has no rule for mixing costumes.</summary>
    [Answers(KQ_API.kq_costume_mix)]
    public static Reply Mix(WebCall call) => throw new Refusal();

    /// <summary>The costume to take on and the one to release, of one hero; either may be missing.</summary>
    private static (Hero Hero, KQ_CostumeItem? Taken, KQ_CostumeItem? Released) Pair(
        WebCall call,
        string takenParameter
    )
    {
        var (taken, released) = (call.Long(takenParameter), call.Long("lReleaseSerialNo"));
        var (hero, _) = Costumes.GetForUpdate(call, taken != 0 ? taken : released);
        return (hero, Owned(taken), Owned(released));

        KQ_CostumeItem? Owned(long guid) => guid == 0 ? null : hero.Record.GetCostume(guid) ?? throw new Refusal();
    }

    private static IEnumerable<KQ_CostumeItem> Given(params KQ_CostumeItem?[] costumes) =>
        costumes.OfType<KQ_CostumeItem>();

    private static KQ_CostumeModifyType TypeOf(WebCall call) =>
        (KQ_CostumeModifyType)call.Byte("btModifyType") is (Part or Stat) and var type ? type : throw new Refusal();

    private static ReplyRow Change(
        Hero hero,
        KQ_CostumeItem costume,
        KQ_CostumeModifyType type,
        int[] ids,
        int[] former
    )
    {
        costume.SetIDs(type, ids);
        hero.Save();
        if (type == Stat)
        {
            hero.Service.Db.Execute(
                $"UPDATE costume SET former_stats = {string.Join(',', former)} WHERE guid = {costume.a_lGUID}"
            );
        }
        else
        {
            hero.Service.Db.Execute(
                $"UPDATE costume SET former_parts = {string.Join(',', former)} WHERE guid = {costume.a_lGUID}"
            );
        }
        var row = Named(hero, costume);
        row["ModifyType"] = type;
        return row;
    }

    private static ReplyRow Named(Hero hero, KQ_CostumeItem costume) =>
        new() { ["Slot Index"] = hero.Slot, ["GUID"] = costume.a_lGUID };

    private static ReplyRow Numbered<T>(ReplyRow row, string key, T[] values, int first = 0)
    {
        foreach (var (i, value) in values.Index())
            row[$"{key}{first + i}"] = value;
        return row;
    }
}
