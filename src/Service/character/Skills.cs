namespace Orvane.Service;

/// <summary>Stores the skills of the heroes, including those that have not been learned yet.</summary>
public static class Skills
{
    [Migration("skill")]
    internal const string Tables = """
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

    /// <summary>Returns the rows with which a reply lists the skills of a hero.</summary>
    public static List<ReplyRow> RowsOf(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", skill_id AS "Skill ID", learned AS Learning, equipped AS IsEquip,
                level0 AS StatLevel0, level1 AS StatLevel1, level2 AS StatLevel2
            FROM skill WHERE character = {hero.Serial} ORDER BY rowid
            """
        );

    /// <summary>Adds a hero's stored skills to the record, and equips them.</summary>
    internal static void LoadInto(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero).Select(row => row.Node))
        {
            int skillId = KQ_JSONCtrl.GetINT(row, "Skill ID");
            var data = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, skillId);
            var skill = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(data);

            // The table of skills may have lost the skill since it was stored.
            if (skill == null)
                continue;

            record.AddSKILL(skill, bOverwrite: true);
            skill.FromJSON(row);
            if (KQ_JSONCtrl.GetBYTE(row, "IsEquip") == 1)
                record.EquipSkill(skill);
            skill.UpdateSTATs();
        }
    }

    /// <summary>Returns the SQL statement that stores a skill as it is in the record.</summary>
    internal static FormattableString CreateSaveStatement(KQ_CharacterDB record, KQ_CharSkillBase skill)
    {
        // The skill of an ancient set is equipped by wearing the set, so it is not stored as equipped.
        bool equipped = record.IsEquippedSkills(skill) && skill.GetSkillGROUP() != KQ_SkillGroup.Active_Ancient;
        return $"""
            INSERT INTO skill (character, skill_id, learned, equipped, level0, level1, level2)
            VALUES ({record.a_lSerialNO}, {skill.a_vCharSkillData!.a_iID}, {skill.a_IsLearning}, {equipped},
                {Level(0)}, {Level(1)}, {Level(2)})
            ON CONFLICT DO UPDATE SET (learned, equipped, level0, level1, level2) =
                (excluded.learned, excluded.equipped, excluded.level0, excluded.level1, excluded.level2)
            """;

        // A skill has a level for each stat that it uses, and some use fewer than three. Levels begin at 1.
        int Level(int stat) => stat < skill.a_iSkillLevel?.Length ? skill.a_iSkillLevel[stat] : 1;
    }
}
