namespace Orvane.Service;

/// <summary>Stores the items of all heroes, and converts them to and from reply rows.</summary>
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

    /// <summary>Returns a reply row for each item of a hero.</summary>
    public static List<ReplyRow> RowsOf(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", guid AS GUID, item_id AS "Item ID", grade AS Grade, level AS Upgrade, exp AS EXP,
                transcendence AS Transcendence, reinforcement AS Reinforce, locked AS Lock,
                option0 AS OptionID0, rating0 AS OptionRateID0, option1 AS OptionID1, rating1 AS OptionRateID1,
                option2 AS OptionID2, rating2 AS OptionRateID2, worn0 AS "Gear SET0", worn1 AS "Gear SET1", worn2 AS "Gear SET2"
            FROM item WHERE character = {hero.Serial} ORDER BY guid
            """
        );

    /// <summary>
    /// Creates gear of level 1 with random options. It is not stored before <see cref="Ledger.GrantItem"/> gives it to
    /// a hero.
    /// </summary>
    public static KQ_GearItem CreateItem(KQ_ItemData row, KQ_ItemGradeType grade)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)
            ?? throw new ArgumentException($"Item {row.a_iID} is no gear.", nameof(row));
        item.a_eGrade = grade;
        item.CreateOption();
        item.CreateItemSkill();
        item.UpdateSTATs();
        return item;
    }

    /// <summary>Creates the reply row of an item, without the columns that depend on its owner.</summary>
    public static ReplyRow RowOf(KQ_ItemBase item) => new(item.ToJSON()!) { ["Item ID"] = item.a_vItemData!.a_iID };

    /// <summary>
    /// Creates an item from its reply row, or returns null if the game's tables no longer have this item.
    /// </summary>
    internal static KQ_GearItem? FromRow(JsonNode row)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(row, "Item ID")));
        item?.Parse(row);
        item?.CreateItemSkill();
        item?.UpdateSTATs();
        item?.a_bLock = KQ_JSONCtrl.GetBYTE(row, KQ_ItemBase.m_strLockKEY) == 1;
        return item;
    }

    /// <summary>Reads the items of a hero from the database into the hero's record, and equips them.</summary>
    internal static void LoadInto(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero).Select(row => row.Node))
        {
            // There is no item if the game's tables no longer have its ID.
            var item = FromRow(row);
            if (item == null)
                continue;

            record.AddITEM(item, bNew: false);
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                bool isEquipped = KQ_JSONCtrl.GetBYTE(row, KQ_CharacterDB.m_strGearSetKEY + (int)set) == 1;
                if (isEquipped)
                    record.EquipGEAR(item, set);
            }
        }
    }

    /// <summary>
    /// Returns the statement that writes an item of a hero to the database. Items have up to three options (random
    /// bonuses), and can be worn in each of the hero's three gear sets.
    /// </summary>
    internal static FormattableString CreateSaveStatement(KQ_CharacterDB record, KQ_ItemBase item)
    {
        var first = item.GetOptionIdAndRating(0);
        var second = item.GetOptionIdAndRating(1);
        var third = item.GetOptionIdAndRating(2);
        return $"""
            UPDATE item SET grade = {item.a_eGrade}, level = {item.a_iUpgrade}, exp = {item.a_lEXP},
                transcendence = {item.a_iTranscendence}, reinforcement = {item.a_iReinforce}, locked = {item.a_bLock},
                option0 = {first.Id}, rating0 = {first.Rating}, option1 = {second.Id}, rating1 = {second.Rating},
                option2 = {third.Id}, rating2 = {third.Rating},
                worn0 = {IsEquippedIn(0)}, worn1 = {IsEquippedIn(1)}, worn2 = {IsEquippedIn(2)}
            WHERE guid = {item.a_lGUID}
            """;

        bool IsEquippedIn(int set) => record.IsEquipped(item as KQ_GearItem, (KQ_GearSetType)set);
    }
}
