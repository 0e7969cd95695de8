namespace Orvane.Service;

/// <summary>How far each character has come with the ancient sets.</summary>
public static class AncientForce
{
    public const string Tables = """
        CREATE TABLE ancient_force (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            set_id INTEGER NOT NULL,
            applying INTEGER NOT NULL DEFAULT 0,
            parts INTEGER NOT NULL DEFAULT 0,
            fed0 INTEGER NOT NULL DEFAULT 0,
            fed1 INTEGER NOT NULL DEFAULT 0,
            fed2 INTEGER NOT NULL DEFAULT 0,
            liberated INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (character, set_id))
        """;

    public static List<Row> Of(Database db, long account) => db.Rows(
        $"""
        SELECT slot AS "Slot Index", serial AS "Serial No", set_id AS SetGroupID, applying AS Applying, parts AS RegPart,
            fed0 AS Resource0, fed1 AS Resource1, fed2 AS Resource2, liberated AS Liberate
        FROM ancient_force JOIN character ON serial = character WHERE account = {account} ORDER BY ancient_force.rowid
        """);

    /// <summary>The set of a class in one of the four lineages and five elements; null for any other.</summary>
    public static KQ_ItemGroupData? FindSet(KQ_ClassData classRow, KQ_InfluenceType category, int element) =>
        category == KQ_InfluenceType.None
            ? null
            : KQ_ItemGroupData.a_dicCategoryDATA.GetValueOrDefault(category)
                ?.Find(set => (int)set.a_eElement == element && classRow.CheckClassCode(set.a_iClassCode));

    /// <summary>Makes a set the one that a new character works on.</summary>
    public static void Apply(Database db, long character, KQ_ItemGroupData set) =>
        db.Execute($"INSERT INTO ancient_force (character, set_id, applying) VALUES ({character}, {set.a_iID}, 1)");
}
