namespace Orvane.Game.Tests;

/// <summary>
/// A client on an empty field, with the game's models, tables and effects. North is the positive Z direction.
/// </summary>
public sealed class Arena : GameClient
{
    public Arena()
    {
        // A fight would run differently if a resource loaded a frame later, so every frame waits for background work.
        IsInLockstep = true;
        Stepped += _ => SpinWait.SpinUntil(() => !Client.HasBackgroundWork, TimeSpan.FromMinutes(1));
        GoTo("dev_arena");
        Step(2);
    }

    public static Brawl Field => Scenes.Find<Brawl>()!;

    /// <summary>
    /// Adds a hero in the middle of the field, facing north. The hero has no equipped skills and does nothing
    /// automatically.
    /// </summary>
    public static KQ_CharacterCtrl AddHero(KQ_ClassType kind = KQ_ClassType.burster) => AddHero(kind, Vector3.Zero);

    public static KQ_CharacterCtrl AddHero(KQ_ClassType kind, Vector3 place)
    {
        var record = Brawl.CreateHeroRecord(kind);
        Array.Clear(record.a_vSkillSLOTs);
        Array.Clear(record.a_vLinkedskillSLOTs);
        return Field.AddHero(record, place);
    }

    /// <summary>Adds a monster north of the middle of the field.</summary>
    /// <param name="metresToHero">Distance between the monster's edge and that of a hero in the middle.</param>
    public static KQ_MonsterCtrl AddMonster(MonsterKind kind, float metresToHero) =>
        AddMonster(kind.ToPack(), metresToHero);

    /// <inheritdoc cref="AddMonster(MonsterKind, float)"/>
    public static KQ_MonsterCtrl AddMonster(Pack pack, float metresToHero)
    {
        const float heroRadius = 0.4f;
        var monster = Field.AddMonster(pack, Vector3.UnitZ * 5);
        monster.ResetPOS(Vector3.UnitZ * (metresToHero + heroRadius + monster.a_fRadius));
        return monster;
    }

    /// <summary>Adds a monster that only uses skills that the test starts.</summary>
    /// <inheritdoc cref="AddMonster(MonsterKind, float)"/>
    public static KQ_MonsterCtrl AddPassiveMonster(MonsterKind kind, float metresToHero) =>
        MakePassive(AddMonster(kind, metresToHero));

    public static KQ_MonsterCtrl AddPassiveMonster(MonsterKind kind, Vector3 place) =>
        MakePassive(Field.AddMonster(kind.ToPack(), place));

    /// <summary>Removes the monster's active skills, so that it only uses skills that the test starts.</summary>
    public static KQ_MonsterCtrl MakePassive(KQ_MonsterCtrl monster)
    {
        Array.Clear(monster.a_vUnitBaseDB!.GetActiveSKILLs()!);
        return monster;
    }

    public static void UseSkill(KQ_CharacterCtrl hero, int id)
    {
        var skill = Brawl.CreateSkill(id);
        hero.a_vCharacterDB!.AddSKILL(skill, bOverwrite: true);

        // An ancient skill gets its element from its slot. Other skills are not equipped, because the hero would use
        // them again after the cooldown.
        if (skill.a_bAncient)
            hero.a_vCharacterDB.EquipSkill(skill);
        hero.InvokeSkill(id);
    }

    /// <summary>
    /// Returns the IDs of all skills that heroes of a class can start, and of the ancient skill of one element.
    /// </summary>
    public static IEnumerable<int> SkillsOf(KQ_ClassType kind, KQ_ElementType element)
    {
        int[] skillsOfEachClass = [1, 11, 12, 13, 21, 22, 23, 31, 32, 33, 901];
        int ancientSet = 21001 + (int)kind * 100 + (int)element;
        return skillsOfEachClass.Select(id => (int)kind * 100_000 + id).Append(ancientSet * 10);
    }
}
