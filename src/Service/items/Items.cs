namespace Orvane.Service;

/// <summary>The items that the characters own.</summary>
public static class Items
{
    public const string Tables = """
        CREATE TABLE item (
            guid INTEGER PRIMARY KEY AUTOINCREMENT,
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            item_id INTEGER NOT NULL,
            grade INTEGER NOT NULL,
            level INTEGER NOT NULL,
            exp INTEGER NOT NULL DEFAULT 0,
            transcendence INTEGER NOT NULL DEFAULT 0,
            reinforcement INTEGER NOT NULL DEFAULT 0,
            locked INTEGER NOT NULL DEFAULT 0,
            option0 INTEGER NOT NULL DEFAULT 0,
            rating0 REAL NOT NULL DEFAULT 0,
            option1 INTEGER NOT NULL DEFAULT 0,
            rating1 REAL NOT NULL DEFAULT 0,
            option2 INTEGER NOT NULL DEFAULT 0,
            rating2 REAL NOT NULL DEFAULT 0,
            worn0 INTEGER NOT NULL DEFAULT 0,
            worn1 INTEGER NOT NULL DEFAULT 0,
            worn2 INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX item_of_character ON item (character)
        """;

    public static List<Row> Of(Database db, long account) => db.Rows(
        $"""
        SELECT slot AS "Slot Index", guid AS GUID, item_id AS "Item ID", grade AS Grade, level AS Upgrade, item.exp AS EXP,
            transcendence AS Transcendence, reinforcement AS Reinforce, locked AS Lock,
            option0 AS OptionID0, rating0 AS OptionRateID0, option1 AS OptionID1, rating1 AS OptionRateID1,
            option2 AS OptionID2, rating2 AS OptionRateID2, worn0 AS "Gear SET0", worn1 AS "Gear SET1", worn2 AS "Gear SET2"
        FROM item JOIN character ON serial = character WHERE account = {account} ORDER BY guid
        """);

    /// <summary>Stores an item that has not been improved yet, and gives it its serial number.</summary>
    public static void Add(Database db, KQ_CharacterDB character, KQ_ItemBase item)
    {
        item.a_lGUID = db.Insert(
            $"""
            INSERT INTO item (character, item_id, grade, level, option0, rating0, option1, rating1, option2, rating2, worn0, worn1, worn2)
            VALUES ({character.a_lSerialNO}, {item.a_vItemData!.a_iID}, {item.a_eGrade}, {item.a_iUpgrade},
                {Option(0)}, {Rating(0)}, {Option(1)}, {Rating(1)}, {Option(2)}, {Rating(2)}, {Worn(0)}, {Worn(1)}, {Worn(2)})
            """);

        int Option(int index) => item.a_dicItemOptions.Values.ElementAtOrDefault(index)?.a_vItemOptionData?.a_iID ?? 0;

        float Rating(int index) => item.a_dicItemOptions.Values.ElementAtOrDefault(index)?.a_fOptionRating ?? 0;

        bool Worn(int set) => character.IsEquipped(item as KQ_GearItem, (KQ_GearSetType)set);
    }
}
