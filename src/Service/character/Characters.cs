namespace Orvane.Service;

/// <summary>The characters of an account: one a slot, of the class that belongs to the slot.</summary>
public static class Characters
{
    [Migration("character")]
    internal const string Tables = """
        CREATE TABLE character (
            serial INTEGER PRIMARY KEY AUTOINCREMENT,
            account INTEGER NOT NULL REFERENCES account,
            slot INTEGER NOT NULL,
            class INTEGER NOT NULL,
            exp INTEGER NOT NULL DEFAULT 0,
            gear_set INTEGER NOT NULL DEFAULT 0,
            chapter INTEGER NOT NULL DEFAULT 1,
            inventory_level INTEGER NOT NULL DEFAULT 1,
            ancient_passive INTEGER NOT NULL DEFAULT 0,
            UNIQUE (account, slot))
        """;

    /// <summary>
    /// Asked for a slot that is filled, it names that character: the player may have given up on the first answer.
    /// </summary>
    [Answers(KQ_API.kq_create_char)]
    public static Reply Create(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        byte slot = call.Byte("btSlotID");
        var hero = Hero.FindInSlot(call.Service, account, slot)
            ?? Create(call.Service, account, slot, (KQ_InfluenceType)call.Byte("btCategoryID"), call.Int("iElement"));
        SelectHero(hero);
        return new Reply(new ReplyRow { ["SerialNo"] = hero.Serial });
    }

    [Answers(KQ_API.kq_character_select)]
    public static Reply Select(WebCall call)
    {
        var hero = Hero.FindInSlot(call.Service, Account.GetForUpdate(call).Serial, call.Byte("btSlotID"))
            ?? throw new Refusal();
        SelectHero(hero);
        return new Reply().AddTable(new ReplyRow { ["Slot Index"] = hero.Slot });
    }

    /// <summary>Makes it the hero that the account plays.</summary>
    public static void SelectHero(Hero hero) =>
        hero.Service.Db.Execute($"UPDATE account SET slot = {hero.Slot} WHERE serial = {hero.Account}");

    /// <summary>A hero of level 1 in an empty slot, who works on the ancient set of that lineage and element.</summary>
    public static Hero Create(LocalService service, long account, byte slot, KQ_InfluenceType lineage, int element)
    {
        var tables = KQ_GlobalChartMGR.a_inst;
        var classRow =
            slot < KQ_AccountCtrl.m_btSlotCount ? tables.GetData<KQ_ClassData>(KQ_ChartType.Class, slot + 1) : null;
        if (classRow == null || AncientForce.FindSet(classRow, lineage, element) is not { } ancientSet)
            throw new Refusal();

        long serial = service.Db.Insert(
            $"INSERT INTO character (account, slot, class) VALUES ({account}, {slot}, {classRow.a_iID})"
        );
        var hero = Hero.FindById(service, serial)!;
        var (record, ledger) = (hero.Record, new Ledger(service, account, "new hero"));
        var outfit = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        tables.EquipStartPartsItem(outfit);
        foreach (var gear in outfit.a_vITEMs.OfType<KQ_GearItem>())
        {
            ledger.Grant(hero, gear);
            record.EquipGEAR(gear);
        }

        tables.AddAllSkill(record);
        record.m_dicAncientForce[ancientSet.a_iID] = new KQ_AncientForce(ancientSet.a_iID, bApplying: true);
        hero.Save();
        return hero;
    }

    internal static ReplyRow RowOf(DatabaseRow row)
    {
        int bag = row.Int("inventory_level"),
            size = KQ_InvenLevelData.GetInvenLevelData(bag)?.a_iMAX ?? 0;
        var nextBag = KQ_InvenLevelData.GetInvenLevelData(bag + 1);
        return new ReplyRow
        {
            ["Serial No"] = row.Long("serial"),
            ["Slot Index"] = row.Int("slot"),
            ["Class ID"] = row.Int("class"),
            ["EXP"] = row.Long("exp"),
            ["Gear SET"] = row.Int("gear_set"),
            ["Chapter ID"] = row.Int("chapter"),
            ["Ancient Passive"] = row.Int("ancient_passive"),
            ["Inven MAX"] = size,
            ["Inven Need Odin"] = nextBag?.a_iNeedOdin ?? 0,
            ["Inven Next Count"] = nextBag?.a_iMAX - size ?? 0,
        };
    }
}
