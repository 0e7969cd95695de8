namespace Orvane.Service;

/// <summary>Stores the pieces and materials that each hero has given to the ancient sets.</summary>
public static class AncientForce
{
    [Migration("ancient_force")]
    internal const string Tables = """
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

    /// <summary>Returns a reply row for each ancient set to which the hero has given something.</summary>
    public static List<ReplyRow> RowsOf(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", character AS "Serial No", set_id AS SetGroupID, applying AS Applying, parts AS RegPart,
                fed0 AS Resource0, fed1 AS Resource1, fed2 AS Resource2, liberated AS Liberate
            FROM ancient_force WHERE character = {hero.Serial} ORDER BY rowid
            """
        );

    /// <summary>
    /// Returns the ancient set of a class in one of the four categories and five elements, or null if there is none.
    /// </summary>
    public static KQ_ItemGroupData? FindSet(KQ_ClassData classRow, KQ_InfluenceType category, int element)
    {
        if (category == KQ_InfluenceType.None)
            return null;

        var setsOfCategory = KQ_ItemGroupData.a_dicCategoryDATA.GetValueOrDefault(category);
        return setsOfCategory?.Find(set => (int)set.a_eElement == element && classRow.CheckClassCode(set.a_iClassCode));
    }

    /// <summary>
    /// Gives an ancient set all pieces and materials that it lacks, liberates it, and returns the skill that the hero
    /// learns by this. The caller has to save the hero.
    /// </summary>
    public static KQ_CharSkillBase Liberate(KQ_CharacterDB record, int set)
    {
        bool isApplied = record.GetAncientProgress(set).a_bApplying;
        var force = new KQ_AncientForce(set, isApplied, bLiberate: true) { a_eRegPart = AncientSets.AllParts };
        for (int material = 0; material < force.a_lResources.Length; material++)
            force.a_lResources[material] = (int)force.GetMissingAmount(material);

        record.m_dicAncientForce[set] = force;
        return LearnSkill(record, KQ_AncientForce.GetActiveSkillID(set));
    }

    /// <summary>
    /// Unlocks the passive skill of a category without a check, and returns it. The caller has to save the hero.
    /// </summary>
    public static KQ_CharSkillBase UnlockPassive(KQ_CharacterDB record, KQ_InfluenceType category)
    {
        record.a_eAncientPassive |= record.AncientPassiveFlag(category);
        return LearnSkill(record, AncientSets.GetPassiveSkillID(category));
    }

    /// <summary>Reads the ancient sets of a hero from the database into the hero's record.</summary>
    internal static void LoadInto(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero))
            record.ParseAncientForceData(row.Node);
        record.AncientActiveCheck(record);
    }

    /// <summary>Returns the statement that writes one ancient set of a hero to the database.</summary>
    internal static FormattableString CreateSaveStatement(KQ_CharacterDB record, KQ_AncientForce force) =>
        $"""
            INSERT INTO ancient_force (character, set_id, applying, parts, fed0, fed1, fed2, liberated)
            VALUES ({record.a_lSerialNO}, {force.a_iSetGroupID}, {force.a_bApplying}, {force.a_eRegPart},
                {force.a_lResources[0]}, {force.a_lResources[1]}, {force.a_lResources[2]}, {force.a_bLiberate})
            ON CONFLICT DO UPDATE SET (applying, parts, fed0, fed1, fed2, liberated) =
                (excluded.applying, excluded.parts, excluded.fed0, excluded.fed1, excluded.fed2, excluded.liberated)
            """;

    private static KQ_CharSkillBase LearnSkill(KQ_CharacterDB record, int skillId)
    {
        var skill = record.GetOrAddAncientSkill(skillId) ?? throw new Refusal();
        skill.a_IsLearning = true;
        record.AncientActiveCheck(record);
        return skill;
    }
}
