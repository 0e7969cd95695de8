namespace Orvane.Game.Tests;

/// <summary>The empty fields with the shipped figures, tables and effects.</summary>
public sealed class Arena : GameClient
{
    public Arena()
    {
        // A fight takes another course when something loads for a frame longer.
        IsInLockstep = true;
        Stepped += _ => SpinWait.SpinUntil(() => !Client.HasBackgroundWork, TimeSpan.FromMinutes(1));
        GoTo("dev_arena");
        Step(2);
    }

    public static Brawl Field => Scenes.Find<Brawl>()!;

    /// <summary>In the middle, facing north. He does nothing by himself.</summary>
    public static KQ_CharacterCtrl Hero(KQ_ClassType kind = KQ_ClassType.burster)
    {
        var record = Brawl.CreateHeroRecord(kind);
        Array.Clear(record.a_vSkillSLOTs);
        Array.Clear(record.a_vLinkedskillSLOTs);
        return Field.AddHero(record, Vector3.Zero);
    }

    /// <summary>So far north of the hero, from rim to rim.</summary>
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

    /// <summary>From now on it uses only what it is told to.</summary>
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

        // Its slot tells the element; he would also use it again from there, once the cooldown is over.
        if (chosen.a_bAncient)
            hero.a_vCharacterDB.EquipSkill(chosen);
        hero.InvokeSkill(skill);
    }

    /// <summary>Counts the blows that reach a unit, whether the dice let them hurt or not.</summary>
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
