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
    private readonly SceneObject volley;

    public EffectTargetTests()
    {
        caster = Place("caster", KQ_RelationType.alliance, x: 0, z: 0);
        caster.m_vColliderHost = caster.Owner.Add(new KQ_ColliderHostCtrl { m_vHostUnit = caster });
        caster.Skill = new Bolt();
        volley = game.AddLayouts(
                (
                    "volley",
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
            .Load<SceneObject>("volley")!;
    }

    private IDictionary<int, KQ_UnitBase> HitUnits => caster.m_vColliderHost!.a_dicHIT;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Each_missile_aims_at_another_enemy_beginning_with_the_nearest()
    {
        // The caster stands at the origin and looks along z.
        Place("far", KQ_RelationType.enemy, x: 0, z: 9);
        Place("near", KQ_RelationType.enemy, x: 1, z: 3);

        // There are three missiles, but only two enemies.
        Assert.Equal(["near", "far", null], TargetsOfMissiles());
    }

    [Fact]
    public void Missiles_aim_only_at_enemies_in_reach_in_front_of_the_caster_that_the_skill_has_not_hit_yet()
    {
        // The caster stands at the origin, looks along z, and reaches ten metres.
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

        // The caster stands at the origin and reaches ten metres. The centre of the giant is too far away, but not its
        // edge.
        giant.m_fRadius = 1;

        Assert.Equal(["giant", null, null], TargetsOfMissiles());
    }

    [Fact]
    public void A_skill_without_a_direction_turns_to_the_nearest_enemy()
    {
        Place("ahead", KQ_RelationType.enemy, x: 0, z: 9);
        var behind = Place("behind", KQ_RelationType.enemy, x: 0, z: -2);

        // The skill gets neither a position nor a direction.
        var targets = caster.PickTargets<Fighter>(
            KQ_UIBaseEx.a_vCurrent3D,
            caster.Skill,
            vPOS: default,
            vDIR: default,
            fRangeMIN: 0,
            fRangeMAX: 10,
            bCheckAdvRate: false,
            dicEXCEPT: null
        );

        // The caster has turned round to the nearest enemy, so the other one is behind the caster now.
        Assert.Equal([behind], targets);
    }

    [Fact]
    public void An_effect_that_needs_a_target_appears_only_if_the_skill_reaches_one()
    {
        caster.m_vColliderHost!.m_bNeedTarget = true;

        // The enemy is far out of reach, and then comes nearer.
        var enemy = Place("enemy", KQ_RelationType.enemy, x: 0, z: 50);
        Assert.False(caster.InvokeFX(volley).Exists());

        enemy.Owner.Position = new Vector3(0, 0, 5);
        Assert.True(caster.InvokeFX(volley).Exists());

        // Only skills have targets.
        caster.Skill = null;
        Assert.False(caster.InvokeFX(volley).Exists());
    }

    [Fact]
    public void Other_effects_appear_without_a_target()
    {
        // No skill is being used, and these effects do not need a target.
        caster.Skill = null;

        Assert.True(caster.InvokeFX(volley).Exists());
    }

    [Fact]
    public void An_effect_keeps_the_skill_and_the_hits_of_the_moment_when_it_appeared()
    {
        const int HitBefore = 7;
        const int HitLater = 8;
        var skill = caster.Skill;

        // Only the numbers of the units that were hit matter here, not the units themselves.
        HitUnits[HitBefore] = caster;
        var effect = caster.InvokeFX(volley)!;

        // The caster continues with another skill.
        caster.Skill = new Bolt();
        HitUnits[HitLater] = caster;

        // The effect still belongs to the first skill, and knows only what that has hit before.
        var record = caster.GetColliderHostCtrl(effect.Find<Collider>())!;
        Assert.Equal(caster, record.a_vHostUnit);
        Assert.Equal(skill, record.a_vActiveSkill);
        Assert.Equal([HitBefore], record.a_dicHIT.Keys);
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
        var missiles = caster.InvokeFX(volley)!.FindAll<KQ_MissileCtrl>();
        return missiles.Select(missile => missile.a_vTarget?.Owner.Name);
    }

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
