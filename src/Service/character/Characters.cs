namespace Orvane.Service;

/// <summary>
/// Creates and selects the heroes of an account. Each account has one slot for each class, so it can have one hero of
/// each.
/// </summary>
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
    /// Creates a hero in one of the account's slots and selects it. If the slot has a hero already, that one is
    /// selected: the reply to an earlier request may have been lost.
    /// </summary>
    [Answers(KQ_API.kq_create_char)]
    public static Reply Create(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        byte slot = call.Byte("btSlotID");
        var hero = Hero.FindInSlot(call.Service, account, slot);
        if (hero == null)
        {
            var lineage = (KQ_InfluenceType)call.Byte("btCategoryID");
            hero = Create(call.Service, account, slot, lineage, call.Int("iElement"));
        }

        SelectHero(hero);
        return new Reply(new ReplyRow { ["SerialNo"] = hero.Serial });
    }

    [Answers(KQ_API.kq_character_select)]
    public static Reply Select(WebCall call)
    {
        var account = Account.GetForUpdate(call);
        var hero = Hero.FindInSlot(call.Service, account.Serial, call.Byte("btSlotID"));
        if (hero == null)
            throw new Refusal();
        SelectHero(hero);
        return new Reply().AddTable(new ReplyRow { ["Slot Index"] = hero.Slot });
    }

    /// <summary>Makes a hero the one that the account plays with.</summary>
    public static void SelectHero(Hero hero) =>
        hero.Service.Db.Execute($"UPDATE account SET slot = {hero.Slot} WHERE serial = {hero.Account}");

    /// <summary>Creates a hero of level 1 in an empty slot, with the first gear and all skills of the class.</summary>
    /// <param name="lineage">
    /// A family of ancient sets. Together with the element, it decides which set the hero collects first.
    /// </param>
    public static Hero Create(LocalService service, long account, byte slot, KQ_InfluenceType lineage, int element)
    {
        Refusal.ThrowUnless(slot < KQ_AccountCtrl.m_btSlotCount);

        // Each slot is for one class. The ids of the classes begin at 1.
        int classId = slot + 1;
        var tables = KQ_GlobalChartMGR.a_inst;
        var classRow = tables.GetData<KQ_ClassData>(KQ_ChartType.Class, classId) ?? throw new Refusal();
        var ancientSet = AncientForce.FindSet(classRow, lineage, element) ?? throw new Refusal();

        long serial = service.Db.Insert(
            $"INSERT INTO character (account, slot, class) VALUES ({account}, {slot}, {classRow.a_iID})"
        );
        var hero = Hero.FindById(service, serial)!;
        GiveFirstGear(hero, classRow);
        tables.AddAllSkill(hero.Record);
        hero.Record.m_dicAncientForce[ancientSet.a_iID] = new KQ_AncientForce(ancientSet.a_iID, bApplying: true);
        hero.Save();
        return hero;
    }

    /// <summary>Grants a new hero the first gear of the class, and equips it.</summary>
    private static void GiveFirstGear(Hero hero, KQ_ClassData classRow)
    {
        // Create the gear on a template, and then grant it to the hero, who can only own items that the ledger has
        // granted. EquipStartPartsItem creates the gear and equips it at once.
        var template = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(template);
        var ledger = new Ledger(hero.Service, hero.Account, "new hero");
        foreach (var gear in template.a_vITEMs.OfType<KQ_GearItem>())
        {
            ledger.GrantItem(hero, gear);
            hero.Record.EquipGEAR(gear);
        }
    }

    /// <summary>Returns the row with which a reply describes a hero, from the hero's row in the database.</summary>
    internal static ReplyRow RowOf(DatabaseRow row)
    {
        int bagLevel = row.Int("inventory_level");
        int bagSize = KQ_InvenLevelData.GetInvenLevelData(bagLevel)?.a_iMAX ?? 0;

        // At the highest level, there is no larger bag, and the price and the number of additional places are 0.
        var nextBag = KQ_InvenLevelData.GetInvenLevelData(bagLevel + 1);
        int additionalPlaces = nextBag == null ? 0 : nextBag.a_iMAX - bagSize;
        return new ReplyRow
        {
            ["Serial No"] = row.Long("serial"),
            ["Slot Index"] = row.Int("slot"),
            ["Class ID"] = row.Int("class"),
            ["EXP"] = row.Long("exp"),
            ["Gear SET"] = row.Int("gear_set"),
            ["Chapter ID"] = row.Int("chapter"),
            ["Ancient Passive"] = row.Int("ancient_passive"),
            ["Inven MAX"] = bagSize,
            ["Inven Need Odin"] = nextBag?.a_iNeedOdin ?? 0,
            ["Inven Next Count"] = additionalPlaces,
        };
    }
}
