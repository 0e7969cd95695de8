namespace Orvane.Game.Tests;

/// <summary>
/// Tests at which enemies the effects of a skill aim. The caster stands at the origin, looks along z, and reaches ten
/// metres.
/// </summary>
public sealed class EffectTargetTests : IDisposable
{
    private readonly ScreenClient game = new(nameof(KQ_UIBaseEx));
    private readonly Fighter caster;

    // An effect with three missiles. It also records what they hit.
    private readonly SceneObject missileEffect;

    public EffectTargetTests()
    {
        caster = Place("caster", KQ_RelationType.alliance, x: 0, z: 0);
        caster.m_vColliderHost = caster.Owner.Add(new KQ_ColliderHostCtrl { m_vHostUnit = caster });
        caster.Skill = new Bolt();
        missileEffect = game.AddLayouts(
                (
                    "missiles",
                    """
                    <object>
                      <KQ_GameObjCtrl id="own" />
                      <KQ_TimerCtrl><m_vTimer m_vDelegates="#own.Destroy()" /></KQ_TimerCtrl>
                      <KQ_ColliderHostCtrl id="record" />
                      <object><KQ_MissileCtrl /><SphereCollider /><KQ_ColliderCtrl m_vColliderHost="#record" /></object>
                      <object><KQ_MissileCtrl /></object>
                      <object><KQ_MissileCtrl /></object>
                    </object>
                    """
                )
            )
            .Load<SceneObject>("missiles")!;
    }

    private IDictionary<int, KQ_UnitBase> HitUnits => caster.m_vColliderHost!.a_dicHIT;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Each_missile_aims_at_another_enemy_beginning_with_the_nearest()
    {
        Place("far", KQ_RelationType.enemy, x: 0, z: 9);
        Place("near", KQ_RelationType.enemy, x: 1, z: 3);

        // There are three missiles, but only two enemies.
        Assert.Equal(["near", "far", null], TargetsOfMissiles());
    }

    [Fact]
    public void Missiles_ignore_friends_and_enemies_that_are_too_far_away_behind_the_caster_or_already_hit()
    {
        Place("too far", KQ_RelationType.enemy, x: 0, z: 10.5f);
        Place("behind", KQ_RelationType.enemy, x: 0, z: -2);
        Place("friend", KQ_RelationType.alliance, x: 0, z: 2);
        var alreadyHit = Place("already hit", KQ_RelationType.enemy, x: 0, z: 2);
        HitUnits[alreadyHit.a_iID] = alreadyHit;

        Assert.Equal([null, null, null], TargetsOfMissiles());
    }

    [Fact]
    public void An_enemy_is_in_reach_if_its_edge_is()
    {
        var giant = Place("giant", KQ_RelationType.enemy, x: 0, z: 11);

        // The centre of the giant is too far away, but not its edge.
        giant.m_fRadius = 1;

        Assert.Equal(["giant", null, null], TargetsOfMissiles());
    }

    [Fact]
    public void A_skill_without_a_direction_is_aimed_at_the_nearest_enemy()
    {
        // The caster looks at the far enemy, and the nearest one is behind them. The skill hits only the half circle
        // around the direction in which it is aimed.
        Place("far", KQ_RelationType.enemy, x: 0, z: 9);
        var nearest = Place("nearest", KQ_RelationType.enemy, x: 0, z: -2);

        var targets = PickTargets(direction: Vector3.Zero);

        Assert.Equal([nearest], targets);
    }

    [Fact]
    public void An_effect_that_needs_a_target_appears_only_if_an_enemy_is_in_reach()
    {
        caster.m_vColliderHost!.m_bNeedTarget = true;
        var enemy = Place("enemy", KQ_RelationType.enemy, x: 0, z: 50);
        Assert.False(caster.InvokeFX(missileEffect).Exists());

        // The enemy comes nearer.
        enemy.Owner.Position = new Vector3(0, 0, 5);
        Assert.True(caster.InvokeFX(missileEffect).Exists());
    }

    [Fact]
    public void An_effect_that_needs_a_target_does_not_appear_if_the_caster_uses_no_skill()
    {
        caster.m_vColliderHost!.m_bNeedTarget = true;

        // The enemy is in reach, but only a skill can have a target.
        Place("enemy", KQ_RelationType.enemy, x: 0, z: 5);
        caster.Skill = null;

        Assert.False(caster.InvokeFX(missileEffect).Exists());
    }

    [Fact]
    public void An_effect_that_needs_no_target_appears_even_if_the_caster_uses_no_skill()
    {
        caster.m_vColliderHost!.m_bNeedTarget = false;
        caster.Skill = null;

        Assert.True(caster.InvokeFX(missileEffect).Exists());
    }

    [Fact]
    public void An_effect_keeps_the_skill_and_the_hits_of_the_moment_when_it_appeared()
    {
        var firstSkill = caster.Skill;
        var hitBefore = Place("hit before", KQ_RelationType.enemy, x: 0, z: 3);
        var hitLater = Place("hit later", KQ_RelationType.enemy, x: 0, z: 4);

        HitUnits[hitBefore.a_iID] = hitBefore;
        var effect = caster.InvokeFX(missileEffect)!;

        // While the missiles still fly, the caster uses another skill, which hits the other enemy.
        caster.Skill = new Bolt();
        HitUnits[hitLater.a_iID] = hitLater;

        // The effect still belongs to the first skill, so the hit of the second one does not count for it.
        var recordOfEffect = caster.GetColliderHostCtrl(effect.Find<Collider>())!;
        Assert.Equal(caster, recordOfEffect.a_vHostUnit);
        Assert.Equal(firstSkill, recordOfEffect.a_vActiveSkill);
        Assert.Equal([hitBefore.a_iID], recordOfEffect.a_dicHIT.Keys);
    }

    private static Fighter Place(string name, KQ_RelationType side, float x, float z)
    {
        var owner = new SceneObject(name) { Position = new Vector3(x, 0, z) };
        var unit = owner.Add(new Fighter { a_eRelationType = side });
        unit.RegUNIT(0);
        return unit;
    }

    /// <summary>Lets the effect appear, and returns the names of the units at which its three missiles aim.</summary>
    private IEnumerable<string?> TargetsOfMissiles()
    {
        var missiles = caster.InvokeFX(missileEffect)!.FindAll<KQ_MissileCtrl>();
        return missiles.Select(missile => missile.a_vTarget?.Owner.Name);
    }

    /// <summary>Returns the enemies that the caster's skill can hit in a direction.</summary>
    private List<Fighter>? PickTargets(Vector3 direction) =>
        caster.PickTargets<Fighter>(
            KQ_UIBaseEx.a_vCurrent3D,
            caster.Skill,
            vPOS: default,
            vDIR: direction,
            fRangeMIN: 0,
            fRangeMAX: 10,
            bCheckAdvRate: false,
            dicEXCEPT: null
        );

    private sealed class Fighter : KQ_CharacterCtrl
    {
        public KQ_SkillBase? Skill { get; set; }

        public override KQ_SkillBase? a_vActiveSkill => Skill;

        public override bool CanAttack() => true;
    }

    /// <summary>A skill that reaches enemies up to ten metres away, in the half circle in front of its user.</summary>
    private sealed class Bolt : KQ_SkillBase
    {
        public override KQ_RelationType GetTargetType() => KQ_RelationType.enemy;

        public override float GetRangeMAX() => 10;

        public override float GetDirCosMAX() => 1;
    }
}
