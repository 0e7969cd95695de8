namespace Orvane.Service;

/// <summary>The skills of the characters, learned or not.</summary>
public static class Skills
{
    public const string Tables = """
        CREATE TABLE skill (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            skill_id INTEGER NOT NULL,
            learned INTEGER NOT NULL,
            equipped INTEGER NOT NULL,
            level0 INTEGER NOT NULL DEFAULT 1,
            level1 INTEGER NOT NULL DEFAULT 1,
            level2 INTEGER NOT NULL DEFAULT 1,
            PRIMARY KEY (character, skill_id))
        """;

    public static List<Row> Of(Database db, long account) => db.Rows(
        $"""
        SELECT slot AS "Slot Index", skill_id AS "Skill ID", learned AS Learning, equipped AS IsEquip,
            level0 AS StatLevel0, level1 AS StatLevel1, level2 AS StatLevel2
        FROM skill JOIN character ON serial = character WHERE account = {account} ORDER BY skill.rowid
        """);

    public static void Add(Database db, KQ_CharacterDB character, KQ_CharSkillBase skill) => db.Execute(
        $"""
        INSERT INTO skill (character, skill_id, learned, equipped)
        VALUES ({character.a_lSerialNO}, {skill.a_vCharSkillData!.a_iID}, {skill.a_IsLearning}, {character.IsEquippedSkills(skill)})
        """);
}
