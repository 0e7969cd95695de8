using static Orvane.Game.KQ_AnimatableUnit;
using static Orvane.Game.Tests.Bout;

namespace Orvane.Game.Tests;

/// <summary>Tests how monsters behave on their own, and how they react to hits.</summary>
public sealed class MonsterTests : IDisposable
{
    /// <summary>A low frame rate makes the long fights faster.</summary>
    private const int FramesPerSecond = 30;

    /// <summary>A place on the edge of the ground over which units can fall. The ground is south of it.</summary>
    private static readonly Vector3 OpenEdge = new(15, 0, NorthernEdge);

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
        var unusedSkills = SkillsOf(monster);

        // Let them fight until the monster has used each skill, but for at most 100 seconds.
        for (int frame = 0; frame < 3000 && unusedSkills.Count > 0; frame++)
        {
            FightForOneFrame();
            unusedSkills.Remove(monster.a_vActiveSkill?.a_iID ?? 0);
        }

        Assert.Empty(unusedSkills);
        game.WaitFor(() => attacksOnHero.Count > 0);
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
    public void More_hits_on_a_dying_monster_bring_no_second_kill_and_no_more_gold(MonsterKind kind)
    {
        var monster = game.AddMonster(kind, North(3));
        long goldOfMonster = monster.a_vUnitBaseDB!.GetDropGold();

        // The first hit kills the monster. The hero hits it again in each frame until it has disappeared.
        monster.SetHP(1);
        for (int frame = 0; frame < 300 && monster.Exists(); frame++)
        {
            Hit(game.Hero, monster);
            game.Step();
        }

        Assert.False(monster.Exists());
        Assert.Equal(1, game.Screen.Kills);
        Assert.Equal(goldOfMonster, game.Hero.a_vCharacterDB!.a_lStageGold);
    }

    [Theory]
    [InlineData(MonsterKind.Wolf, 1.4f)]
    [InlineData(MonsterKind.Spider, 1.7f)]
    [InlineData(MonsterKind.Golem, 2.2f)]
    [InlineData(MonsterKind.Ogre, 2.4f)]
    public void Five_large_monsters_keep_apart_around_the_hero_and_each_of_them_attacks(
        MonsterKind kind,
        float widthOfMonster
    )
    {
        // They begin in a row, eight metres away from the hero.
        int[] places = [-2, -1, 0, 1, 2];
        var monsters = Array.ConvertAll(places, x => game.AddMonster(kind, new Vector3(x, 0, 8)));
        var withoutAttack = monsters.ToHashSet();
        var distancesToNearest = new List<float>();

        // Let them fight for 20 seconds. In the first five, they run to the hero, so their distances don't count.
        for (int frame = 0; frame < 20 * FramesPerSecond; frame++)
        {
            FightForOneFrame();
            withoutAttack.RemoveWhere(monster => monster.a_vActiveSkill != null);
            if (frame >= 5 * FramesPerSecond)
                distancesToNearest.AddRange(monsters.Select(monster => DistanceToNearest(monster, monsters)));
        }

        Assert.Empty(withoutAttack);

        // On average, they don't overlap, but are still close enough to surround the hero.
        const float tooFarApart = 9;
        Assert.InRange(distancesToNearest.Average(), widthOfMonster, tooFarApart);
    }

    [Theory]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Wisp)]
    public void A_ranged_monster_backs_away_from_a_close_hero_before_it_shoots(MonsterKind kind)
    {
        // If the hero is closer than 2 metres, these monsters back away to about 3.5 metres.
        const float leastDistance = 3;
        const float rangeOfShots = 7;
        var shooter = game.AddMonster(kind, North(1.5f));

        game.WaitFor(() => shooter.a_vActiveSkill != null);

        // The hero is still at 0, so this is the distance between them.
        Assert.InRange(shooter.Owner.Position.Z, leastDistance, rangeOfShots);
    }

    /// <summary>Usually, ranged monsters back away from a close hero before they shoot.</summary>
    [Theory]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Wisp)]
    public void A_ranged_monster_that_cannot_back_away_shoots_at_a_close_hero_anyway(MonsterKind kind)
    {
        // The monster is between the hero and the edge of the ground.
        game.Hero.ResetPOS(North(NorthernEdge - 2));
        game.AddMonster(kind, North(NorthernEdge - 0.7f));
        var attacksOnHero = new AttackCounter(game.Hero);

        // It shoots again and again.
        game.WaitFor(() => attacksOnHero.Count > 1);
    }

    /// <summary>
    /// Goblins of all sizes walk at the same speed. With too many steps, the feet of a large one would slide.
    /// </summary>
    [Fact]
    public void A_goblin_of_twice_the_size_takes_half_as_many_steps()
    {
        float stepsOfNormalGoblin = MeasureSteps(scale: 1);
        float stepsOfLargeGoblin = MeasureSteps(scale: 2);

        Assert.Equal(2, stepsOfNormalGoblin / stepsOfLargeGoblin, 0.05f);

        // Returns how far the walking animation gets in a second.
        float MeasureSteps(float scale)
        {
            var goblin = game.AddMonster(MonsterKind.Goblin, North(18));
            goblin.ResetSCALE(scale);
            game.WaitFor(() => goblin.a_iLazeAnimState == m_iAnimMove);

            var animator = goblin.Owner.Get<Animator>()!;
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
    public void A_hit_pushes_a_monster_equally_far_at_any_frame_rate(int framesPerSecond)
    {
        const float metresPerSecond = 8;
        const float seconds = 0.25f;
        game.Hero.ResetPOS(North(-2));
        var monster = game.AddHarmlessMonster(North(0), canBePushed: true);

        // The hero hits the monster from the south, and pushes it to the north.
        Hit(game.Hero, monster, PushingHit(metresPerSecond, seconds));
        game.Step(framesPerSecond, 1f / framesPerSecond);

        Assert.Equal(metresPerSecond * seconds, monster.Owner.Position.Z, 0.01f);
    }

    [Theory]
    [InlineData(30)]
    [InlineData(144)]
    public void A_hit_makes_a_monster_flinch_for_less_than_a_second(int framesPerSecond)
    {
        var monster = game.AddHarmlessMonster(North(2), canBePushed: true);

        Hit(game.Hero, monster, PushingHit(metresPerSecond: 8, seconds: 0.25f));
        game.Step(1, 1f / framesPerSecond);
        Assert.Equal(m_iAnimHit, monster.a_iActiveAnimState);

        game.Step(framesPerSecond, 1f / framesPerSecond);
        Assert.NotEqual(m_iAnimHit, monster.a_iActiveAnimState);
        Assert.True(monster.CanControl());
    }

    [Fact]
    public void A_hit_pushes_a_monster_no_further_than_the_edge_of_the_ground()
    {
        game.Hero.ResetPOS(North(NorthernEdge - 3));
        var monster = game.AddHarmlessMonster(North(NorthernEdge - 1), canBePushed: true);

        // This hit would push the monster two metres to the north, but the ground ends after one metre.
        Hit(game.Hero, monster, PushingHit(metresPerSecond: 8, seconds: 0.25f));
        game.Wait(1);

        Assert.Equal(NorthernEdge, monster.Owner.Position.Z, 0.01f);
        Assert.True(monster.CanControl());
    }

    [Theory]
    [InlineData(6)]
    [InlineData(24)] // This push carries the monster far beyond the edge before it begins to fall.
    public void A_monster_that_is_pushed_over_an_edge_falls_and_dies(float metresPerSecond)
    {
        // The monster is one metre away from an edge over which units can fall. The hero hits it from the other side.
        game.Hero.ResetPOS(OpenEdge - North(3));
        var monster = game.AddHarmlessMonster(OpenEdge - North(1), canBePushed: true);
        game.Step(3);

        Hit(game.Hero, monster, PushingHit(metresPerSecond, seconds: 0.3f));

        game.WaitFor(() => monster.Owner.Position.Y < -1, frames: 90);
        Assert.True(monster.IsDead());
        Assert.Equal(0, monster.a_iHP);
        game.WaitFor(() => !monster.Exists());
    }

    /// <summary>Below the edge, there is no ground on which the hero could stand.</summary>
    [Fact]
    public void A_hero_who_fell_over_an_edge_revives_on_the_edge()
    {
        const int firstRevival = 1;
        var hero = game.Hero;
        hero.ResetPOS(OpenEdge - North(1));
        var enemy = game.AddHarmlessMonster(OpenEdge - North(3));

        // The enemy knocks the hero down and pushes them over the edge.
        var hit = PushingHit(metresPerSecond: 8, seconds: 0.3f);
        hit.m_iHitAnimState = m_iAnimPowerHit;
        Hit(enemy, hero, hit);
        game.WaitFor(() => hero.Owner.Position.Y < -5);

        hero.Revival(firstRevival, hero);
        game.Wait(1);

        Assert.True(hero.CanControl());
        Near.Equal(OpenEdge, hero.Owner.Position, within: 0.1f);
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void A_fight_allocates_nothing()
    {
        var monsters = AddImmortalMonsters();
        var attacksOnHero = new AttackCounter(game.Hero);

        // The hero fights automatically, and uses skills as well.
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.use_active;

        // In the first minute, the game creates the effects that it will use again.
        Fight(seconds: 60);
        int attacksBefore = attacksOnHero.Count;
        int healthBefore = monsters.Sum(monster => monster.a_iHP);

        // Now and then, the game may still need one more effect. So one round without new memory is enough.
        long fewestBytesInARound = Garbage.BytesAllocatedBy(() => Fight(seconds: 15), rounds: 12);
        Assert.Equal(0, fewestBytesInARound);

        // Both sides have really fought in the meantime.
        Assert.True(attacksOnHero.Count > attacksBefore);
        Assert.True(monsters.Sum(monster => monster.a_iHP) < healthBefore);
    }

    /// <summary>Adds monsters of several kinds that can be hurt, but have too much health to die.</summary>
    private static List<KQ_MonsterCtrl> AddImmortalMonsters()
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
                TestTables.CreateRow<KQ_UnitData>(
                    "iHP=9999999 iAP=300 iAL=300 iDL=100 fRange=30 btCanAttack=1 btCanPushed=1 lDropEXP=900"
                )
            );
            monster.ResetSTATs();
            monsters.Add(monster);
        }

        return monsters;
    }

    /// <summary>Runs a fight in which the hero cannot die. This method allocates nothing itself.</summary>
    private void Fight(int seconds)
    {
        for (int frame = 0; frame < seconds * FramesPerSecond; frame++)
        {
            game.Hero.a_iHP = game.Hero.a_iMaxHP;
            game.Client.Frame(1f / FramesPerSecond);
        }
    }

    /// <summary>Runs a frame of a fight in which the hero cannot die.</summary>
    private void FightForOneFrame()
    {
        game.Hero.SetHP(game.Hero.a_iMaxHP);
        game.Step(1, 1f / FramesPerSecond);
    }

    /// <summary>Returns the IDs of all skills of a monster, including those that only follow others.</summary>
    private static HashSet<int> SkillsOf(KQ_MonsterCtrl monster)
    {
        var record = monster.a_vUnitBaseDB!;
        return [.. record.GetActiveSKILLs()!.Select(skill => skill!.a_iID), .. record.m_dicSERIES_SKILLs.Keys];
    }

    private static float DistanceToNearest(KQ_MonsterCtrl monster, KQ_MonsterCtrl[] all)
    {
        var others = all.Where(other => other != monster);
        return others.Min(other => Vector3.Distance(monster.Owner.Position, other.Owner.Position));
    }

    /// <summary>Adds a goblin that follows its target only within an area around its home.</summary>
    private KQ_MonsterCtrl AddGuard(Vector3 home, int areaRadius)
    {
        var goblin = game.AddMonster(MonsterKind.Goblin, home);
        var row = TestTables.CreateRow<KQ_UnitData>(
            $"strModel=Prefabs/Units/goblin iHP=99 fRange=30 fReturn={areaRadius}"
        );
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
