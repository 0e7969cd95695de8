namespace Orvane.Game.Tests;

/// <summary>A client on an empty field, with the shipped models, tables and effects.</summary>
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
    public static KQ_CharacterCtrl Hero(KQ_ClassType kind = KQ_ClassType.burster)
    {
        var record = Brawl.CreateHeroRecord(kind);
        Array.Clear(record.a_vSkillSLOTs);
        Array.Clear(record.a_vLinkedskillSLOTs);
        return Field.AddHero(record, Vector3.Zero);
    }

    /// <summary>Adds a monster north of the hero. The gap is the distance in metres between their edges.</summary>
    public static KQ_MonsterCtrl Monster(string level, int unit, float gap, int set = 0)
    {
        var monster = Field.AddMonster(
            new Pack
            {
                Level = level,
                Unit = unit,
                Set = set,
            },
            Vector3.UnitZ * 5
        );
        monster.ResetPOS(Vector3.UnitZ * (gap + 0.4f + monster.a_fRadius));
        return monster;
    }

    /// <summary>Removes the monster's active skills, so that it only uses skills that the test starts.</summary>
    public static KQ_MonsterCtrl Idle(KQ_MonsterCtrl monster)
    {
        Array.Clear(monster.a_vUnitBaseDB!.GetActiveSKILLs()!);
        return monster;
    }

    public static string StateOf(KQ_UnitBase unit) => unit.Owner.Get<Animator>()!.StateName;

    public static void Use(KQ_CharacterCtrl hero, int skill)
    {
        var chosen = Brawl.CreateSkill(skill);
        hero.a_vCharacterDB!.AddSKILL(chosen, true);

        // An ancient skill gets its element from its slot. Other skills are not equipped, because the hero would use
        // them again after the cooldown.
        if (chosen.a_bAncient)
            hero.a_vCharacterDB.EquipSkill(chosen);
        hero.InvokeSkill(skill);
    }

    /// <summary>Counts the attacks that reach a unit, both hits and misses.</summary>
    public sealed class Tally
    {
        public Tally(KQ_UnitBase unit)
        {
            var body = unit.Owner.FindChild("hull")!.Get<KQ_ColliderCtrl>()!;
            body.m_vHitDelegates = [.. body.m_vHitDelegates!, new Callback(this, nameof(Count))];
            body.m_vMissDelegates = [new Callback(this, nameof(Count))];
        }

        public int Blows { get; private set; }

        private void Count() => Blows++;
    }
}
