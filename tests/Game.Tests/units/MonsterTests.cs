using static Orvane.Game.KQ_AnimatableUnit;

namespace Orvane.Game.Tests;

/// <summary>Tests how monsters behave on their own, and how they react to hits.</summary>
public sealed class MonsterTests : IDisposable
{
    private readonly Bout game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("stage_10100", 1, 0)]
    [InlineData("stage_10200", 2, 0)]
    [InlineData("stage_10500", 3, 0)]
    [InlineData("stage_10300", 4, 0)]
    [InlineData("stage_10900", 5, 0)]
    [InlineData("stage_10600", 6, 0)]
    [InlineData("stage_11000", 7, 0)]
    [InlineData("stage_10700", 8, 0)]
    [InlineData("stage_10800", 11, 1)]
    [InlineData("stage_11200", 12, 1)]
    [InlineData("tower_25", 13, 1)]
    public void A_monster_attacks_the_hero_uses_every_skill_of_its_set_and_dies_once(string level, int unit, int set)
    {
        var monster = game.Monster(level, unit, new Vector3(3, 0, 14), set);
        var record = monster.a_vUnitBaseDB!;
        var unused = record
            .GetActiveSKILLs()!
            .Select(skill => skill!.a_iID)
            .Concat(record.m_dicSERIES_SKILLs.Keys)
            .ToHashSet();
        var tally = new Arena.Tally(game.Hero);
        for (int frame = 0; frame < 3000 && (unused.Count > 0 || tally.Blows == 0); frame++)
        {
            game.Step(1, 1 / 30f);
            game.Hero.SetHP(game.Hero.a_iMaxHP);
            unused.Remove(monster.a_vActiveSkill?.a_iID ?? 0);
        }

        Assert.Empty(unused);
        Assert.NotEqual(0, tally.Blows);

        game.WaitFor(monster.CanAttack);
        monster.SetHP(1);
        for (int frame = 0; frame < 300 && monster.Exists(); frame++, game.Step())
            Bout.Strike(game.Hero, monster);

        Assert.False(monster.Exists());
        Assert.Equal((1, record.GetDropGold()), (game.Screen.Kills, game.Hero.a_vCharacterDB!.a_lStageGold));
    }

    [Theory]
    [InlineData("stage_10700", 4, 1.4f)]
    [InlineData("stage_10700", 8, 2.2f)]
    [InlineData("stage_10800", 11, 2.4f)]
    [InlineData("stage_10900", 6, 1.7f)]
    public void Large_monsters_surround_the_hero_without_overlapping_and_each_can_attack(
        string level,
        int unit,
        float apart
    )
    {
        var pack = Enumerable.Range(-2, 5).Select(x => game.Monster(level, unit, new Vector3(x, 0, 8))).ToList();
        var waiting = pack.ToHashSet();
        var gaps = new List<float>();
        for (int frame = 0; frame < 600; frame++)
        {
            game.Step(1, 1 / 30f);
            game.Hero.SetHP(game.Hero.a_iMaxHP);
            waiting.RemoveWhere(one => one.a_vActiveSkill != null);
            if (frame >= 150)
            {
                gaps.AddRange(
                    pack.Select(one =>
                        pack.Except([one]).Min(other => (one.Owner.Position - other.Owner.Position).Length())
                    )
                );
            }
        }

        Assert.Empty(waiting);
        Assert.InRange(gaps.Average(), apart, 9);
    }

    [Theory]
    [InlineData("stage_10800", 2)]
    [InlineData("stage_11000", 7)]
    public void A_ranged_monster_backs_away_from_a_close_hero_before_it_shoots(string level, int unit)
    {
        var shooter = game.Monster(level, unit, new Vector3(0, 0, 1.5f));

        game.WaitFor(() => shooter.a_vActiveSkill != null);

        Assert.InRange(shooter.Owner.Position.Z, 3, 7);
    }

    [Theory]
    [InlineData("stage_10800", 2)]
    [InlineData("stage_11000", 7)]
    public void A_ranged_monster_at_the_edge_shoots_a_close_hero_anyway(string level, int unit)
    {
        game.Hero.ResetPOS(new Vector3(0, 0, Bout.Edge - 2));
        game.Monster(level, unit, new Vector3(0, 0, Bout.Edge - 0.7f));
        var tally = new Arena.Tally(game.Hero);

        game.WaitFor(() => tally.Blows > 1);
    }

    [Fact]
    public void A_larger_monster_takes_fewer_steps_for_the_same_distance()
    {
        Assert.Equal(1.6f, Strides(1) / Strides(1.6f), 0.05f);

        float Strides(float scale)
        {
            var walker = game.Monster("stage_10100", 1, new Vector3(0, 0, 18));
            walker.ResetSCALE(scale);
            game.WaitFor(() => walker.a_iLazeAnimState == m_iAnimMove);
            float before = walker.Owner.Get<Animator>()!.Progress;
            game.Wait(1);
            return walker.Owner.Get<Animator>()!.Progress - before;
        }
    }

    [Fact]
    public void A_monster_returns_home_when_its_target_leaves_its_area()
    {
        var home = new Vector3(0, 0, 6);
        var sample = game.Monster("stage_10100", 1, home);
        var row = TestTables.Make<KQ_UnitData>("strModel=Prefabs/Units/goblin iHP=99 fRange=30 fReturn=8");
        row.a_dicAI[0] = sample.a_vUnitDB!.GetAIs(0)!;
        sample.Remove();
        var guard = game.Monster(row, home);
        game.WaitFor(() => guard.a_vActiveSkill != null);

        game.Hero.ResetPOS(new Vector3(0, 0, -12));

        game.WaitFor(() => Vector3.Distance(guard.Owner.Position, home) < 1.1f);
        game.Wait(3);
        Assert.InRange(Vector3.Distance(guard.Owner.Position, home), 0, 2);
    }

    [Theory]
    [InlineData(0, 30, 2)]
    [InlineData(0, 144, 2)]
    [InlineData(Bout.Edge - 1, 30, Bout.Edge)]
    public void A_hit_makes_a_monster_flinch_and_pushes_it_no_further_than_the_edge(
        float from,
        int framesASecond,
        float to
    )
    {
        game.Hero.ResetPOS(new Vector3(0, 0, from - 2));
        var foe = game.Dummy(new Vector3(0, 0, from), pushed: true);

        Bout.Strike(game.Hero, foe, Shove(8, 0.25f));
        game.Step(1, 1f / framesASecond);
        Assert.Equal(m_iAnimHit, foe.a_iActiveAnimState);
        game.Step(framesASecond, 1f / framesASecond);

        Assert.Equal(to, foe.Owner.Position.Z, 0.01f);
        Assert.True(foe.CanControl());
    }

    [Theory]
    [InlineData(6)]
    [InlineData(24)]
    public void A_monster_pushed_over_an_edge_falls_at_any_speed(float speed)
    {
        game.Hero.ResetPOS(new Vector3(15, 0, Bout.Edge - 3));
        var foe = game.Dummy(new Vector3(15, 0, Bout.Edge - 1), pushed: true);
        game.Step(3);

        Bout.Strike(game.Hero, foe, Shove(speed, 0.3f));

        game.WaitFor(() => foe.Owner.Position.Y < -1, frames: 90);
        Assert.Equal((true, 0), (foe.IsDead(), foe.a_iHP));
        game.WaitFor(() => !foe.Exists());
    }

    [Fact]
    public void A_hero_who_fell_off_the_edge_revives_on_the_edge()
    {
        var hero = game.Hero;
        hero.ResetPOS(new Vector3(15, 0, Bout.Edge - 1));
        var foe = game.Dummy(new Vector3(15, 0, Bout.Edge - 3));
        var shove = Shove(8, 0.3f);
        shove.m_iHitAnimState = m_iAnimPowerHit;
        Bout.Strike(foe, hero, shove);
        game.WaitFor(() => hero.Owner.Position.Y < -5);

        hero.Revival(1, hero);
        game.Wait(1);

        Assert.True(hero.CanControl());
        Assert.InRange(Vector3.Distance(hero.Owner.Position, new Vector3(15, 0, Bout.Edge)), 0, 0.1f);
    }

    [Fact]
    public void A_fight_allocates_nothing()
    {
        int[] kinds = [1, 1, 1, 2, 2, 4, 4, 11];
        var foes = kinds
            .Select((unit, i) => Arena.Field.AddMonster(new Pack { Level = "stage_10800", Unit = unit }, new(i, 0, 4)))
            .ToArray();
        foreach (var foe in foes)
        {
            foe.a_vUnitDB!.Init(
                TestTables.Make<KQ_UnitData>(
                    "iHP=9999999 iAP=300 iAL=300 iDL=100 fRange=30 btCanAttack=1 btCanPushed=1 lDropEXP=900"
                )
            );
            foe.ResetSTATs();
        }

        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.use_active;
        var tally = new Arena.Tally(game.Hero);
        Fight(seconds: 60);
        var (blows, life) = (tally.Blows, foes.Sum(foe => foe.a_iHP));

        // An effect pool may still grow now and then, but real garbage would be allocated in every round.
        Assert.Equal(0, Garbage.Of(() => Fight(seconds: 15), rounds: 6));
        Assert.True(tally.Blows > blows && foes.Sum(foe => foe.a_iHP) < life);

        void Fight(int seconds)
        {
            for (int frame = 0; frame < seconds * 30; frame++)
            {
                game.Hero.a_iHP = game.Hero.a_iMaxHP;
                game.Client.Frame(1 / 30f);
            }
        }
    }

    private static KQ_ColliderCtrl Shove(float speed, float seconds) =>
        new()
        {
            m_iHitAnimState = m_iAnimHit,
            m_ePushDIR = KQ_PushDIR.Radiate,
            m_fPushVelocity = speed,
            m_fPushTime = seconds,
        };
}
