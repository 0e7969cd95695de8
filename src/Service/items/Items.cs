namespace Orvane.Service;

/// <summary>The items that the characters own.</summary>
public static class Items
{
    [Migration("item")]
    internal const string Tables = """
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

    public static List<ReplyRow> Of(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", guid AS GUID, item_id AS "Item ID", grade AS Grade, level AS Upgrade, exp AS EXP,
                transcendence AS Transcendence, reinforcement AS Reinforce, locked AS Lock,
                option0 AS OptionID0, rating0 AS OptionRateID0, option1 AS OptionID1, rating1 AS OptionRateID1,
                option2 AS OptionID2, rating2 AS OptionRateID2, worn0 AS "Gear SET0", worn1 AS "Gear SET1", worn2 AS "Gear SET2"
            FROM item WHERE character = {hero.Serial} ORDER BY guid
            """
        );

    /// <summary>A piece of level 1 with freshly drawn options, which nobody owns yet.</summary>
    public static KQ_GearItem Make(KQ_ItemData row, KQ_ItemGradeType grade)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)
            ?? throw new ArgumentException($"Item {row.a_iID} is no gear.", nameof(row));
        item.a_eGrade = grade;
        item.CreateOption();
        item.CreateItemSkill();
        item.UpdateSTATs();
        return item;
    }

    /// <summary>The item as replies show it, without an owner.</summary>
    public static ReplyRow RowOf(KQ_ItemBase item) => new(item.ToJSON()!) { ["Item ID"] = item.a_vItemData!.a_iID };

    /// <summary>The reverse; null for a row whose item the table no longer has.</summary>
    internal static KQ_GearItem? FromRow(JsonNode row)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(row, "Item ID")));
        item?.Parse(row);
        item?.CreateItemSkill();
        item?.UpdateSTATs();
        item?.a_bLock = KQ_JSONCtrl.GetBYTE(row, KQ_ItemBase.m_strLockKEY) == 1;
        return item;
    }

    internal static void Load(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in Of(hero).Select(row => row.Node))
        {
            if (FromRow(row) is not { } item)
                continue;
            record.AddITEM(item, false);
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                if (KQ_JSONCtrl.GetBYTE(row, KQ_CharacterDB.m_strGearSetKEY + (int)set) == 1)
                    record.EquipGEAR(item, set);
            }
        }
    }

    internal static FormattableString Store(KQ_CharacterDB record, KQ_ItemBase item)
    {
        var (first, second, third) = (item.OptionAt(0), item.OptionAt(1), item.OptionAt(2));
        return $"""
            UPDATE item SET grade = {item.a_eGrade}, level = {item.a_iUpgrade}, exp = {item.a_lEXP},
                transcendence = {item.a_iTranscendence}, reinforcement = {item.a_iReinforce}, locked = {item.a_bLock},
                option0 = {first.Id}, rating0 = {first.Rating}, option1 = {second.Id}, rating1 = {second.Rating},
                option2 = {third.Id}, rating2 = {third.Rating}, worn0 = {Worn(0)}, worn1 = {Worn(1)}, worn2 = {Worn(2)}
            WHERE guid = {item.a_lGUID}
            """;

        bool Worn(int set) => record.IsEquipped(item as KQ_GearItem, (KQ_GearSetType)set);
    }
}
