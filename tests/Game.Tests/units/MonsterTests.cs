using static Orvane.Game.KQ_AnimatableUnit;
using static Orvane.Game.Tests.Bout;

namespace Orvane.Game.Tests;

/// <summary>Tests how monsters behave on their own, and how they react to hits.</summary>
public sealed class MonsterTests : IDisposable
{
    private readonly Bout game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(MonsterKind.Goblin)]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Imp)]
    [InlineData(MonsterKind.Wolf)]
    [InlineData(MonsterKind.Skeleton)]
    [InlineData(MonsterKind.Spider)]
    [InlineData(MonsterKind.Wisp)]
    [InlineData(MonsterKind.Golem)]
    [InlineData(MonsterKind.Ogre)]
    [InlineData(MonsterKind.Lich)]
    [InlineData(MonsterKind.Drake)]
    public void A_monster_finds_and_attacks_the_hero_and_uses_all_its_skills(MonsterKind kind)
    {
        // The monster begins more than eight metres away from the hero.
        var monster = game.AddMonster(kind, new Vector3(3, 0, 8));
        var attacksOnHero = new AttackCounter(game.Hero);
        var skills = monster.a_vUnitBaseDB!.GetActiveSKILLs()!.Select(skill => skill!.a_iID);

        // These skills only follow others, but the monster must use them as well.
        var followUpSkills = monster.a_vUnitBaseDB.m_dicSERIES_SKILLs.Keys;
        HashSet<int> unusedSkills = [.. skills, .. followUpSkills];

        // The hero cannot die. The fight ends when the monster has used each skill and has hit the hero.
        for (int frame = 0; frame < 3000 && (unusedSkills.Count > 0 || attacksOnHero.Count == 0); frame++)
        {
            game.Hero.SetHP(game.Hero.a_iMaxHP);
            game.Step(1, 1 / 30f);
            unusedSkills.Remove(monster.a_vActiveSkill?.a_iID ?? 0);
        }

        Assert.Empty(unusedSkills);
        Assert.NotEqual(0, attacksOnHero.Count);
    }

    [Theory]
    [InlineData(MonsterKind.Goblin)]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Imp)]
    [InlineData(MonsterKind.Wolf)]
    [InlineData(MonsterKind.Skeleton)]
    [InlineData(MonsterKind.Spider)]
    [InlineData(MonsterKind.Wisp)]
    [InlineData(MonsterKind.Golem)]
    [InlineData(MonsterKind.Ogre)]
    [InlineData(MonsterKind.Lich)]
    [InlineData(MonsterKind.Drake)]
    public void A_monster_that_is_hit_while_it_dies_counts_and_drops_gold_only_once(MonsterKind kind)
    {
        var monster = game.AddMonster(kind, North(3));
        long gold = monster.a_vUnitBaseDB!.GetDropGold();
        monster.SetHP(1);

        // The first hit is deadly. The next ones come until the monster disappears.
        for (int frame = 0; frame < 300 && monster.Exists(); frame++)
        {
            Hit(game.Hero, monster);
            game.Step();
        }

        Assert.False(monster.Exists());

        // The player has one kill, and the gold of one monster.
        Assert.Equal(1, game.Screen.Kills);
        Assert.Equal(gold, game.Hero.a_vCharacterDB!.a_lStageGold);
    }

    [Theory]
    [InlineData(MonsterKind.Wolf, 1.4f)]
    [InlineData(MonsterKind.Spider, 1.7f)]
    [InlineData(MonsterKind.Golem, 2.2f)]
    [InlineData(MonsterKind.Ogre, 2.4f)]
    public void Large_monsters_surround_the_hero_without_overlapping_and_each_can_attack(
        MonsterKind kind,
        float widthOfMonster
    )
    {
        var monsters = new List<KQ_MonsterCtrl>();
        for (int x = -2; x <= 2; x++)
            monsters.Add(game.AddMonster(kind, new Vector3(x, 0, 8)));

        // At 30 frames a second, they have 150 frames, or five seconds, to reach the hero. Then measure their distances
        // for fifteen seconds.
        var withoutAttack = monsters.ToHashSet();
        var distances = new List<float>();
        for (int frame = 0; frame < 600; frame++)
        {
            game.Step(1, 1 / 30f);
            game.Hero.SetHP(game.Hero.a_iMaxHP);
            withoutAttack.RemoveWhere(monster => monster.a_vActiveSkill != null);
            if (frame >= 150)
                distances.AddRange(monsters.Select(DistanceToNearestOther));
        }

        Assert.Empty(withoutAttack);

        // On average, they are at least as far apart as they are wide, but not scattered over the field.
        Assert.InRange(distances.Average(), widthOfMonster, 9);

        float DistanceToNearestOther(KQ_MonsterCtrl monster) =>
            monsters
                .Where(other => other != monster)
                .Min(other => Vector3.Distance(monster.Owner.Position, other.Owner.Position));
    }

    [Theory]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Wisp)]
    public void A_ranged_monster_backs_away_from_a_close_hero_before_it_shoots(MonsterKind kind)
    {
        var shooter = game.AddMonster(kind, North(1.5f));

        game.WaitFor(() => shooter.a_vActiveSkill != null);

        // It began at 1.5 metres from the hero, who is still at 0.
        Assert.InRange(shooter.Owner.Position.Z, 3, 7);
    }

    [Theory]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Wisp)]
    public void A_ranged_monster_that_cannot_back_away_shoots_a_close_hero_anyway(MonsterKind kind)
    {
        game.Hero.ResetPOS(North(NorthernEdge - 2));
        game.AddMonster(kind, North(NorthernEdge - 0.7f));
        var attacksOnHero = new AttackCounter(game.Hero);

        // The shooter has the edge of the ground behind it, so it cannot step back. It hits the hero from where it is.
        game.WaitFor(() => attacksOnHero.Count > 1);
    }

    [Fact]
    public void A_larger_monster_takes_fewer_steps_for_the_same_distance()
    {
        // A goblin of 1.6 times the usual size also makes steps of 1.6 times the usual length.
        Assert.Equal(1.6f, CountSteps(scale: 1) / CountSteps(scale: 1.6f), 0.05f);

        // Returns how far the walking animation gets in a second.
        float CountSteps(float scale)
        {
            var monster = game.AddMonster(MonsterKind.Goblin, North(18));
            monster.ResetSCALE(scale);
            game.WaitFor(() => monster.a_iLazeAnimState == m_iAnimMove);
            var animator = monster.Owner.Get<Animator>()!;
            float progressBefore = animator.Progress;
            game.Wait(1);
            return animator.Progress - progressBefore;
        }
    }

    [Fact]
    public void A_monster_returns_home_when_its_target_leaves_its_area()
    {
        const int areaRadius = 8;
        var home = North(6);
        var guard = AddGuard(home, areaRadius);
        game.WaitFor(() => guard.a_vActiveSkill != null);

        // While the guard is attacking, the hero escapes to a place outside of its area.
        game.Hero.ResetPOS(North(-12));

        game.WaitFor(() => Vector3.Distance(guard.Owner.Position, home) < 1.1f);

        // It stays there.
        game.Wait(3);
        Assert.InRange(Vector3.Distance(guard.Owner.Position, home), 0, 2);
    }

    [Theory]
    [InlineData(30)]
    [InlineData(144)]
    public void A_hit_makes_a_monster_flinch_and_pushes_it_equally_far_at_any_frame_rate(int framesPerSecond)
    {
        game.Hero.ResetPOS(North(-2));
        var monster = game.AddDummy(North(0), canBePushed: true);

        // The hit pushes the monster to the north for a quarter of a second.
        Hit(game.Hero, monster, PushingHit(metresPerSecond: 8, seconds: 0.25f));
        game.Step(1, 1f / framesPerSecond);
        Assert.Equal(m_iAnimHit, monster.a_iActiveAnimState);

        // A second later, the push is over, and the monster has recovered.
        game.Step(framesPerSecond, 1f / framesPerSecond);
        Assert.Equal(8 * 0.25f, monster.Owner.Position.Z, 0.01f);
        Assert.True(monster.CanControl());
    }

    [Fact]
    public void A_hit_pushes_a_monster_no_further_than_the_edge_of_the_ground()
    {
        game.Hero.ResetPOS(North(NorthernEdge - 3));
        var monster = game.AddDummy(North(NorthernEdge - 1), canBePushed: true);

        // This hit would push the monster two metres to the north, but the ground ends after one metre.
        Hit(game.Hero, monster, PushingHit(metresPerSecond: 8, seconds: 0.25f));
        game.Wait(1);

        Assert.Equal(NorthernEdge, monster.Owner.Position.Z, 0.01f);
        Assert.True(monster.CanControl());
    }

    [Theory]
    [InlineData(6)]
    [InlineData(24)]
    public void A_monster_pushed_into_a_fall_area_falls_and_dies_at_any_speed(float metresPerSecond)
    {
        // Here in the east, units that are pushed to the edge of the ground fall off it.
        var edgeOfFallArea = new Vector3(15, 0, NorthernEdge);
        game.Hero.ResetPOS(edgeOfFallArea - North(3));
        var monster = game.AddDummy(edgeOfFallArea - North(1), canBePushed: true);
        game.Step(3);

        // The monster is one metre away from the edge. Both speeds push it further than that.
        Hit(game.Hero, monster, PushingHit(metresPerSecond, seconds: 0.3f));

        game.WaitFor(() => monster.Owner.Position.Y < -1, frames: 90);
        Assert.True(monster.IsDead());
        Assert.Equal(0, monster.a_iHP);
        game.WaitFor(() => !monster.Exists());
    }

    [Fact]
    public void A_hero_who_fell_off_the_edge_revives_on_the_edge()
    {
        // Here in the east, units that are pushed to the edge of the ground fall off it.
        var edgeOfFallArea = new Vector3(15, 0, NorthernEdge);
        var hero = game.Hero;
        hero.ResetPOS(edgeOfFallArea - North(1));
        var enemy = game.AddDummy(edgeOfFallArea - North(3));

        // The enemy pushes the hero off the edge.
        var hit = PushingHit(metresPerSecond: 8, seconds: 0.3f);
        hit.m_iHitAnimState = m_iAnimPowerHit;
        Hit(enemy, hero, hit);
        game.WaitFor(() => hero.Owner.Position.Y < -5);

        // This is the first revival of the hero.
        hero.Revival(iRevival: 1, hero);
        game.Wait(1);

        Assert.True(hero.CanControl());
        Assert.InRange(Vector3.Distance(hero.Owner.Position, edgeOfFallArea), 0, 0.1f);
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void A_fight_allocates_nothing()
    {
        MonsterKind[] kinds =
        [
            MonsterKind.Goblin,
            MonsterKind.Goblin,
            MonsterKind.Goblin,
            MonsterKind.Archer,
            MonsterKind.Archer,
            MonsterKind.Wolf,
            MonsterKind.Wolf,
            MonsterKind.Ogre,
        ];
        var monsters = new List<KQ_MonsterCtrl>();
        foreach (var (x, kind) in kinds.Index())
        {
            // Leave out the grab of the ogre. It needs a little memory, but it happens rarely.
            var pack = kind.ToPack();
            pack.Set = 0;
            var monster = Arena.Field.AddMonster(pack, new Vector3(x, 0, 4));
            monster.a_vUnitDB!.Init(
                TestTables.Make<KQ_UnitData>(
                    "iHP=9999999 iAP=300 iAL=300 iDL=100 fRange=30 btCanAttack=1 btCanPushed=1 lDropEXP=900"
                )
            );
            monster.ResetSTATs();
            monsters.Add(monster);
        }
        // The hero fights automatically, and uses skills as well.
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.use_active;
        var attacksOnHero = new AttackCounter(game.Hero);

        // In the first minute, the game creates the effects that it will use again.
        Fight(seconds: 60);
        int attacksBefore = attacksOnHero.Count;
        int healthBefore = monsters.Sum(monster => monster.a_iHP);

        // An effect pool may still grow now and then, but real garbage would be allocated in every round.
        Assert.Equal(0, Garbage.Of(() => Fight(seconds: 15), rounds: 6));

        // Both sides have really fought in the meantime.
        Assert.True(attacksOnHero.Count > attacksBefore);
        Assert.True(monsters.Sum(monster => monster.a_iHP) < healthBefore);

        void Fight(int seconds)
        {
            for (int frame = 0; frame < seconds * 30; frame++)
            {
                game.Hero.a_iHP = game.Hero.a_iMaxHP;
                game.Client.Frame(1 / 30f);
            }
        }
    }

    /// <summary>Adds a goblin that follows its target only within an area around its home.</summary>
    private KQ_MonsterCtrl AddGuard(Vector3 home, int areaRadius)
    {
        var goblin = game.AddMonster(MonsterKind.Goblin, home);
        var row = TestTables.Make<KQ_UnitData>($"strModel=Prefabs/Units/goblin iHP=99 fRange=30 fReturn={areaRadius}");
        row.a_dicAI[0] = goblin.a_vUnitDB!.GetAIs(0)!;
        goblin.Remove();
        return game.AddMonster(row, home);
    }

    /// <summary>A hit that pushes its target away from the attacker.</summary>
    private static KQ_ColliderCtrl PushingHit(float metresPerSecond, float seconds) =>
        new()
        {
            m_iHitAnimState = m_iAnimHit,
            m_ePushDIR = KQ_PushDIR.Radiate,
            m_fPushVelocity = metresPerSecond,
            m_fPushTime = seconds,
        };
}
