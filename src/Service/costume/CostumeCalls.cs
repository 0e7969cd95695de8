using static Orvane.Game.KQ_CostumeModifyType;

namespace Orvane.Service;

/// <summary>
/// Web calls for the costumes of all heroes of an account: buying, wearing, applying, improving and selling them.
/// </summary>
internal static class CostumeCalls
{
    [Answers(KQ_API.kq_load_costume)]
    public static Reply Load(WebCall call)
    {
        var heroes = Hero.GetAll(call.Service, Account.GetForRead(call).Serial);
        return Reply.CreateWithoutResult().AddTable(heroes.SelectMany(hero => Costumes.RowsOf(hero)));
    }

    /// <summary>Buys a costume of the shop for odin (the paid currency), if the hero's class can wear it.</summary>
    [Answers(KQ_API.kq_costume_purchase)]
    public static Reply Buy(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var row = Catalogue.Find(call.Service, call.Int("iShopID"));
        Refusal.ThrowUnless(row is { Tab: KQ_ShopTabType.costume, IsListed: true }, CostumeErrorCode.NotOffered);
        var kind = Costumes.KindsFor(hero).Find(kind => kind.a_iID == row.Costume);
        bool hasRoom = hero.Record.a_vCOSTUMEITEMs.Count < KQ_CostumeItem.MaxOwned;
        Refusal.ThrowUnless(kind != null && hasRoom, CostumeErrorCode.NotOffered);

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, row.Price, CostumeErrorCode.NotEnoughOdinToBuy);
        var costume = Costumes.Grant(hero, kind);
        return new Reply().AddTable(ledger.ChangedResources).AddTable(Costumes.RowsOf(hero, costume.a_lGUID));
    }

    /// <summary>
    /// Puts on a costume and takes off the one that it replaces, or only takes one off. This changes one of the hero's
    /// gear sets, between which the player can switch.
    /// </summary>
    [Answers(KQ_API.kq_costume_equip)]
    public static Reply Wear(WebCall call)
    {
        // The request names a costume to put on, one to take off, or both. With both, the one to take off is ignored: a
        // new costume replaces the one that the hero really wears in its place.
        var (hero, newCostume, unwantedCostume) = ReadCostumes(call, "lEquipSerialNo");
        var set = ItemCalls.ReadGearSet(call, "btGearSetID");
        bool hasChange = newCostume != null || hero.Record.IsCostumeEquipped(unwantedCostume, set);
        Refusal.ThrowUnless(hero.Slot == call.Byte("btSlotIndex") && hasChange);

        var takenOffCostume = newCostume == null ? unwantedCostume : FindReplacedCostume(hero, newCostume, set);
        takenOffCostume?.a_bGearSet[(int)set] = false;
        newCostume?.a_bGearSet[(int)set] = true;
        hero.Save();

        var changedCostumes = WithoutNulls(takenOffCostume, newCostume);
        return new Reply()
            .AddTable(new ReplyRow { ["Release GUID"] = takenOffCostume?.a_lGUID ?? 0 })
            .AddTable(changedCostumes.SelectMany(costume => Costumes.RowsOf(hero, costume.a_lGUID)));
    }

    /// <summary>
    /// Returns the costume that the hero wears where a new one belongs. Returns null if there is none, or the new one
    /// is worn already.
    /// </summary>
    private static KQ_CostumeItem? FindReplacedCostume(Hero hero, KQ_CostumeItem newCostume, KQ_GearSetType set)
    {
        var wornCostume = hero.Record.GetCostumeItem(newCostume.a_vCostumeItemData!.a_eCostumePartID, set);
        return wornCostume == newCostume ? null : wornCostume;
    }

    /// <summary>
    /// Changes which costumes add their stats or their element to a gear set. These need not be the costumes that the
    /// hero wears. Several costumes can add stats, but only one can give its element.
    /// </summary>
    [Answers(KQ_API.kq_costume_select)]
    public static Reply Apply(WebCall call)
    {
        var (hero, newCostume, removedCostume) = ReadCostumes(call, "lSelectSerialNo");
        int set = (int)ItemCalls.ReadGearSet(call, "btIndex");
        byte type = call.Byte("btSelectType");
        bool isKnownType = type is KQ_CostumeItem.SelectStats or KQ_CostumeItem.SelectElement;

        // The request can name one costume or two. Without any, both are null.
        bool hasChange = newCostume != removedCostume;
        Refusal.ThrowUnless(isKnownType && hasChange);
        bool isRemovable = removedCostume == null || removedCostume.GetGearSetFlags(type)[set];
        Refusal.ThrowUnless(isRemovable, CostumeErrorCode.NotApplied);

        return type == KQ_CostumeItem.SelectStats
            ? ApplyStats(hero, set, newCostume, removedCostume)
            : ApplyElement(hero, set, newCostume, removedCostume);
    }

    /// <summary>
    /// Lets a costume add its stats to a gear set, or stops another one from doing so. Refuses the call if too many
    /// others add theirs.
    /// </summary>
    private static Reply ApplyStats(Hero hero, int set, KQ_CostumeItem? newCostume, KQ_CostumeItem? removedCostume)
    {
        if (newCostume != null)
        {
            int otherCostumes = hero.Record.a_vCOSTUMEITEMs.Count(costume =>
                costume != newCostume && costume != removedCostume && costume.m_bSelected[set]
            );
            bool hasPlace = otherCostumes < KQ_FormulaData.GetCostumeMaxCOUNT();
            Refusal.ThrowUnless(hasPlace, CostumeErrorCode.TooManyApplied);
        }

        removedCostume?.m_bSelected[set] = false;
        newCostume?.m_bSelected[set] = true;
        hero.Save();
        return CreateApplyReply(hero, KQ_CostumeItem.SelectStats, newCostume, removedCostume);
    }

    /// <summary>
    /// Lets a costume give its element to a gear set, instead of the one that has done so until now. Without a new
    /// costume, no costume gives its element any more.
    /// </summary>
    private static Reply ApplyElement(Hero hero, int set, KQ_CostumeItem? newCostume, KQ_CostumeItem? removedCostume)
    {
        // The client need not name the costume that the new one replaces.
        var formerCostume = removedCostume
            ?? hero.Record.a_vCOSTUMEITEMs.Find(costume => costume != newCostume && costume.m_bEquipElement[set]);
        formerCostume?.m_bEquipElement[set] = false;
        newCostume?.m_bEquipElement[set] = true;
        hero.Save();
        return CreateApplyReply(hero, KQ_CostumeItem.SelectElement, newCostume, formerCostume);
    }

    /// <summary>
    /// Creates the reply that tells the client in which gear sets the changed costumes now add their stats or element.
    /// </summary>
    private static Reply CreateApplyReply(
        Hero hero,
        byte type,
        KQ_CostumeItem? newCostume,
        KQ_CostumeItem? removedCostume
    )
    {
        var head = new ReplyRow
        {
            ["Select GUID"] = newCostume?.a_lGUID ?? 0,
            ["Release GUID"] = removedCostume?.a_lGUID ?? 0,
            ["Select Type"] = type,
        };
        string flagColumn = type == KQ_CostumeItem.SelectStats ? "Selected" : "EquipElement";
        var rows = WithoutNulls(removedCostume, newCostume)
            .Select(costume =>
                AddNumberedColumns(
                    CreateIdRow(hero, costume),
                    flagColumn,
                    costume.GetGearSetFlags(type),
                    firstNumber: 1
                )
            );
        return new Reply().AddTable(head).AddTable(rows);
    }

    /// <summary>Raises the level of a costume for costume stones.</summary>
    [Answers(KQ_API.kq_costume_grow)]
    public static Reply Grow(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lBaseSerialNo"));
        int levels = call.Int("iUpgrade");
        Refusal.ThrowUnless(levels >= 1 && levels <= KQ_CostumeItem.MaxLevel - costume.a_iUpgrade);

        var ledger = call.LedgerOf(hero.Account);
        int price = costume.GradeRow!.a_iCostumeStone * levels;
        ledger.Charge(KQ_ResourceType.costume_stone, price, CostumeErrorCode.NotEnoughCostumeStones);
        costume.a_iUpgrade += levels;
        hero.Save();

        // The client adds "Upgrade" to the level that it knows.
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["GUID"] = costume.a_lGUID, ["Upgrade"] = levels });
    }

    /// <summary>
    /// Raises a costume of the highest level to the next grade, where it begins at level 1 again. This costs gold and
    /// halcons (upgrade stones) of the costume's element.
    /// </summary>
    [Answers(KQ_API.kq_costume_advance)]
    public static Reply Advance(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lBaseSerialNo"));
        Refusal.ThrowUnless(costume.CanAdvance);

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.gold, costume.AdvancementGold, CostumeErrorCode.NotEnoughGold);
        ledger.Charge(costume.NeededHalcon, costume.GradeRow!.a_iGradeupItem, CostumeErrorCode.NotEnoughHalcons);
        costume.a_eGrade++;
        costume.a_iUpgrade = 1;
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(Costumes.RowsOf(hero, costume.a_lGUID));
    }

    /// <summary>
    /// Draws new stats for a costume at random, or the equipment parts to which it gives its element. The old ones are
    /// stored, so that the player can undo this.
    /// </summary>
    [Answers(KQ_API.kq_costume_modify)]
    public static Reply Remodel(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lTargetID"));
        var type = ReadRemodelType(call);
        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, costume.GetRedrawPrice(type), CostumeErrorCode.NotEnoughOdinToRedraw);

        // The ids are those of the stats or parts. Draw again until at least one of them is new.
        int[] oldIds = costume.GetIDs(type);
        int[] newIds = Costumes.DrawIds(type);
        while (newIds.All(oldIds.Contains))
            newIds = Costumes.DrawIds(type);

        SaveIds(hero, costume, type, newIds, undoIds: oldIds);
        var row = CreateRemodelRow(hero, costume, type);
        AddNumberedColumns(row, $"Old {type}ID", oldIds);
        AddNumberedColumns(row, $"New {type}ID", newIds);
        return new Reply().AddTable(row).AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Restores the stats or parts that the last remodelling has replaced. The request names them, but must match what
    /// is stored. Otherwise a modified client could choose any stats.
    /// </summary>
    [Answers(KQ_API.kq_costume_modify_rollback)]
    public static Reply UndoRemodel(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lTargetID"));
        var type = ReadRemodelType(call);
        int[] ids = [call.Int("ID1"), call.Int("ID2"), call.Int("ID3")];
        string? storedIds = call.Db.QueryScalar<string>(
            $"SELECT iif({type == Stat}, former_stats, former_parts) FROM costume WHERE guid = {costume.a_lGUID}"
        );
        bool isStored = string.Join(',', ids) == storedIds;
        Refusal.ThrowUnless(isStored);

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.odin, costume.GradeRow!.a_iRollbackCost, CostumeErrorCode.NotEnoughOdinToRedraw);
        SaveIds(hero, costume, type, ids, undoIds: []);
        var row = AddNumberedColumns(CreateRemodelRow(hero, costume, type), $"{type}ID", ids);
        return new Reply().AddTable(row).AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Sells costumes for costume stones. The request has one row for each costume. If one cannot be sold, none is.
    /// </summary>
    [Answers(KQ_API.kq_costume_sell)]
    public static Reply Sell(WebCall call)
    {
        // The client sends numbers instead of names for the columns.
        const string accountColumn = "v2";
        const string guidColumn = "v3";

        Refusal.ThrowUnless(call.Rows().Count > 0);
        var replies = new List<Reply>();
        Hero? hero = null;
        foreach (var row in call.Rows())
        {
            long account = WebCall.ParseNumber(row, accountColumn);
            (hero, var costume) = GetForSale(call, WebCall.ParseNumber(row, guidColumn), heroToReuse: hero);
            bool isWorn = costume.a_bGearSet.Contains(true);
            Refusal.ThrowUnless(hero.Account == account && !costume.a_bLock && !isWorn);
            replies.Add(SellCostume(call, hero, costume));
        }

        return Reply.CreateList(replies);
    }

    /// <summary>Returns a costume to sell, and the hero who owns it.</summary>
    private static (Hero Hero, KQ_CostumeItem Costume) GetForSale(WebCall call, long guid, Hero? heroToReuse)
    {
        // PERF: Loads the hero only once for several costumes.
        var costume = heroToReuse?.Record.GetCostume(guid);
        return costume != null ? (heroToReuse!, costume) : Costumes.GetForUpdate(call, guid);
    }

    private static Reply SellCostume(WebCall call, Hero hero, KQ_CostumeItem costume)
    {
        hero.Record.RemoveCOSTUME(costume);
        call.Db.Execute($"DELETE FROM costume WHERE guid = {costume.a_lGUID}");
        var ledger = call.LedgerOf(hero.Account);
        ledger.Grant(KQ_ResourceType.costume_stone, costume.a_Price);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["Delete GUID"] = costume.a_lGUID });
    }

    [Answers(KQ_API.kq_costume_lock)]
    public static Reply Lock(WebCall call)
    {
        var (hero, costume) = Costumes.GetForUpdate(call, call.Long("lGUID"));
        costume.a_bLock = call.Byte("btLock") == 1;
        hero.Save();
        return new Reply().AddTable(Costumes.RowsOf(hero, costume.a_lGUID));
    }

    /// <summary>Always refuses, because costumes cannot be mixed in this game.</summary>
    [Answers(KQ_API.kq_costume_mix)]
    public static Reply Mix(WebCall call) => throw new Refusal();

    /// <summary>
    /// Reads which costume a request adds and which one it removes. Both belong to the same hero. Either can be null,
    /// but not both.
    /// </summary>
    private static (Hero Hero, KQ_CostumeItem? Added, KQ_CostumeItem? Removed) ReadCostumes(
        WebCall call,
        string addedParameter
    )
    {
        long addedSerial = call.Long(addedParameter);
        long removedSerial = call.Long("lReleaseSerialNo");
        var (hero, _) = Costumes.GetForUpdate(call, addedSerial != 0 ? addedSerial : removedSerial);
        return (hero, FindOwned(addedSerial), FindOwned(removedSerial));

        KQ_CostumeItem? FindOwned(long guid) => guid == 0 ? null : hero.Record.GetCostume(guid) ?? throw new Refusal();
    }

    private static IEnumerable<KQ_CostumeItem> WithoutNulls(params KQ_CostumeItem?[] costumes) =>
        costumes.OfType<KQ_CostumeItem>();

    private static KQ_CostumeModifyType ReadRemodelType(WebCall call)
    {
        var type = (KQ_CostumeModifyType)call.Byte("btModifyType");
        Refusal.ThrowUnless(type is Part or Stat);
        return type;
    }

    /// <summary>
    /// Changes the stats or parts of a costume, and stores which ids the player can restore afterwards.
    /// </summary>
    private static void SaveIds(
        Hero hero,
        KQ_CostumeItem costume,
        KQ_CostumeModifyType type,
        int[] newIds,
        int[] undoIds
    )
    {
        costume.SetIDs(type, newIds);
        hero.Save();

        string storedIds = string.Join(',', undoIds);
        if (type == Stat)
            hero.Service.Db.Execute($"UPDATE costume SET former_stats = {storedIds} WHERE guid = {costume.a_lGUID}");
        else
            hero.Service.Db.Execute($"UPDATE costume SET former_parts = {storedIds} WHERE guid = {costume.a_lGUID}");
    }

    private static ReplyRow CreateIdRow(Hero hero, KQ_CostumeItem costume) =>
        new() { ["Slot Index"] = hero.Slot, ["GUID"] = costume.a_lGUID };

    private static ReplyRow CreateRemodelRow(Hero hero, KQ_CostumeItem costume, KQ_CostumeModifyType type)
    {
        var row = CreateIdRow(hero, costume);
        row["ModifyType"] = type;
        return row;
    }

    /// <summary>Adds a column for each value, whose name ends with its number, and returns the same row.</summary>
    private static ReplyRow AddNumberedColumns<T>(ReplyRow row, string name, T[] values, int firstNumber = 0)
    {
        foreach (var (index, value) in values.Index())
            row[$"{name}{firstNumber + index}"] = value;
        return row;
    }
}
