namespace Orvane.Game.Tests;

public sealed class EffectTargetTests : IDisposable
{
    private readonly ScreenClient game = new(nameof(KQ_UIBaseEx));
    private readonly Fighter caster;
    private readonly SceneObject volley;

    public EffectTargetTests()
    {
        caster = Place("caster", KQ_RelationType.alliance, 0, 0);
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

    public void Dispose() => game.Dispose();

    [Fact]
    public void Missiles_target_the_best_enemies_in_range_and_in_front_that_are_not_yet_hit()
    {
        Place("at the rim", KQ_RelationType.enemy, 0, 11).m_fRadius = 1;
        Place("near", KQ_RelationType.enemy, 1, 3);
        Place("too far", KQ_RelationType.enemy, 0, 10.5f);
        Place("behind", KQ_RelationType.enemy, 0, -2);
        Place("friend", KQ_RelationType.alliance, 0, 2);
        var struck = Place("struck", KQ_RelationType.enemy, 0, 2);
        caster.m_vColliderHost!.a_dicHIT[struck.a_iID] = struck;

        var missiles = caster.InvokeFX(volley)!.FindAll<KQ_MissileCtrl>();

        Assert.Equal(["near", "at the rim", null], missiles.Select(missile => missile.a_vTarget?.Owner.Name));
    }

    [Fact]
    public void A_skill_without_a_direction_aims_its_cone_at_the_best_target()
    {
        Place("ahead", KQ_RelationType.enemy, 0, 9);
        var behind = Place("behind", KQ_RelationType.enemy, 0, -2);

        Assert.Equal(
            [behind],
            caster.PickTargets<Fighter>(KQ_UIBaseEx.a_vCurrent3D, caster.Skill, default, default, 0, 10, false, null)
        );
    }

    [Theory]
    [InlineData(true, 5, true, true)]
    [InlineData(true, 5, false, false)]
    [InlineData(true, 50, true, false)]
    [InlineData(false, 50, false, true)]
    public void An_effect_that_needs_a_target_is_not_spawned_without_one(
        bool needsTarget,
        float distance,
        bool hasSkill,
        bool spawns
    )
    {
        Place("enemy", KQ_RelationType.enemy, 0, distance);
        caster.m_vColliderHost!.m_bNeedTarget = needsTarget;
        caster.Skill = hasSkill ? caster.Skill : null;

        Assert.Equal(spawns, caster.InvokeFX(volley).Exists());
    }

    [Fact]
    public void An_effect_keeps_the_skill_and_the_hits_of_the_moment_it_was_spawned()
    {
        var (skill, hits) = (caster.Skill, caster.m_vColliderHost!.a_dicHIT);
        hits[7] = caster;
        var record = caster.GetColliderHostCtrl(caster.InvokeFX(volley)!.Find<Collider>())!;
        caster.Skill = new Bolt();
        hits[8] = caster;

        Assert.Equal((caster, skill), (record.a_vHostUnit, record.a_vActiveSkill));
        Assert.Equal([7], record.a_dicHIT.Keys);
    }

    private static Fighter Place(string name, KQ_RelationType side, float x, float z)
    {
        var unit = new SceneObject(name) { Position = new Vector3(x, 0, z) }.Add(
            new Fighter { a_eRelationType = side }
        );
        unit.RegUNIT(0);
        return unit;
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
