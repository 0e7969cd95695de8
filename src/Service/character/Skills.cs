namespace Orvane.Service;

/// <summary>The skills of the characters, learned or not.</summary>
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

    public static List<ReplyRow> Of(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", skill_id AS "Skill ID", learned AS Learning, equipped AS IsEquip,
                level0 AS StatLevel0, level1 AS StatLevel1, level2 AS StatLevel2
            FROM skill WHERE character = {hero.Serial} ORDER BY rowid
            """
        );

    internal static void Load(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in Of(hero).Select(row => row.Node))
        {
            var data = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(
                KQ_ChartType.CharSkill,
                KQ_JSONCtrl.GetINT(row, "Skill ID")
            );
            if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(data) is not { } skill)
                continue;
            record.AddSKILL(skill, true);
            skill.FromJSON(row);
            if (KQ_JSONCtrl.GetBYTE(row, "IsEquip") == 1)
                record.EquipSkill(skill);
            skill.UpdateSTATs();
        }
    }

    internal static FormattableString Store(KQ_CharacterDB record, KQ_CharSkillBase skill)
    {
        // The ancient slot follows from the gear that is worn.
        bool equipped = record.IsEquippedSkills(skill) && skill.GetSkillGROUP() != KQ_SkillGroup.Active_Ancient;
        return $"""
            INSERT INTO skill (character, skill_id, learned, equipped, level0, level1, level2)
            VALUES ({record.a_lSerialNO}, {skill.a_vCharSkillData!.a_iID}, {skill.a_IsLearning}, {equipped},
                {Level(0)}, {Level(1)}, {Level(2)})
            ON CONFLICT DO UPDATE SET (learned, equipped, level0, level1, level2) =
                (excluded.learned, excluded.equipped, excluded.level0, excluded.level1, excluded.level2)
            """;

        int Level(int stat) => stat < skill.a_iSkillLevel?.Length ? skill.a_iSkillLevel[stat] : 1;
    }
}
