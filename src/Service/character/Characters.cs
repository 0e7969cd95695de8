namespace Orvane.Service;

/// <summary>The characters of an account: one a slot, of the class that belongs to the slot.</summary>
public static class Characters
{
    public const string Tables = """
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

    private const int Refused = -1;

    public static List<Row> Of(Database db, long account) => db.Query(
        $"""
        SELECT serial, slot, class, exp, gear_set, chapter, ancient_passive, inventory_level
        FROM character WHERE account = {account} ORDER BY slot
        """,
        row => WithInventory(row.GetInt32(7), new Row
        {
            ["Serial No"] = row.GetInt64(0),
            ["Slot Index"] = row.GetInt32(1),
            ["Class ID"] = row.GetInt32(2),
            ["EXP"] = row.GetInt64(3),
            ["Gear SET"] = row.GetInt32(4),
            ["Chapter ID"] = row.GetInt32(5),
            ["Ancient Passive"] = row.GetInt32(6),
        }));

    /// <summary>Asked for a slot that is filled, it names that character: the player may have given up on the first answer.</summary>
    [Answers(KQ_API.kq_create_char)]
    public static Reply Create(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        byte slot = call.Byte("btSlotID");
        long serial = InSlot(call.Db, account, slot) ?? CreateInSlot(call, account, slot);
        call.Db.Execute($"UPDATE account SET slot = {slot} WHERE serial = {account}");
        return new Reply(0, new Row { ["SerialNo"] = serial });
    }

    [Answers(KQ_API.kq_character_select)]
    public static Reply Select(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        byte slot = call.Byte("btSlotID");
        if (InSlot(call.Db, account, slot) == null)
            return new Reply(Refused);
        call.Db.Execute($"UPDATE account SET slot = {slot} WHERE serial = {account}");
        return new Reply().Table(new Row { ["Slot Index"] = slot });
    }

    private static long? InSlot(Database db, long account, byte slot) =>
        db.Scalar<long?>($"SELECT serial FROM character WHERE account = {account} AND slot = {slot}");

    private static long CreateInSlot(WebCall call, long account, byte slot)
    {
        var tables = KQ_GlobalChartMGR.a_inst;
        var classRow = slot < KQ_AccountCtrl.m_btSlotCount ? tables.GetData<KQ_ClassData>(KQ_ChartType.Class, slot + 1) : null;
        if (classRow == null
            || AncientForce.FindSet(classRow, (KQ_InfluenceType)call.Byte("btCategoryID"), call.Int("iElement")) is not { } ancientSet)
            throw new Refusal(Refused);

        var character = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow)!;
        tables.EquipStartPartsItem(character);
        tables.AddAllSkill(character);
        character.a_lSerialNO = call.Db.Insert(
            $"INSERT INTO character (account, slot, class) VALUES ({account}, {slot}, {classRow.a_iID})");
        foreach (var item in character.a_vITEMs)
            Items.Add(call.Db, character, item);
        foreach (var skill in character.a_dicSKILLs.Values)
            Skills.Add(call.Db, character, skill);
        AncientForce.Apply(call.Db, character.a_lSerialNO, ancientSet);
        return character.a_lSerialNO;
    }

    private static Row WithInventory(int level, Row row)
    {
        int size = KQ_InvenLevelData.GetInvenLevelData(level)?.a_iMAX ?? 0;
        var next = KQ_InvenLevelData.GetInvenLevelData(level + 1);
        row["Inven MAX"] = size;
        row["Inven Need Odin"] = next?.a_iNeedOdin ?? 0;
        row["Inven Next Count"] = next?.a_iMAX - size ?? 0;
        return row;
    }
}
