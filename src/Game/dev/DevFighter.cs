namespace Orvane.Game;

/// <summary>One figure of the <see cref="DevFight"/>: walks up to the nearest enemy, strikes, falls and comes back.</summary>
public sealed class DevFighter : Component
{
    private const int NoRequest = -1, Attack = 200, Skill = 220, Hit = 300, Die = 400;
    private const float Reach = 1.7f;
    private const float SecondsDead = 2;

    private static readonly int AnimState = NameHash.Of("m_iAnimState");
    private static readonly int MoveState = NameHash.Of("m_iMoveState");
    private static readonly int Blend = NameHash.Of("m_fBlend");

    [Needed] public Animator Animator = null!;
    [Needed] public NavAgent Agent = null!;

    /// <summary>Moved onto the model's weapon.</summary>
    [Needed] public Trail Trail = null!;

    public ParticleEmitter[] HitEffect = [];
    public ParticleEmitter[] SkillEffect = [];
    public ParticleEmitter[] DeathEffect = [];
    [Needed] public Material HitLook = null!;
    [Needed] public Material DeathLook = null!;

    private DevFight fight = null!;
    private ProgressBar gauge = null!;
    private SceneObject plate = null!;
    private SceneObject? head;
    private DevFighter? target;
    private List<View> views = [];
    private Material[] struck = [];
    private Material[] dying = [];
    private Vector3 post;
    private bool isHero;
    private bool usesSkill;
    private float health = 1;
    private float busy;

    private bool IsStanding => health > 0;

    public void Join(DevFight brawl, bool hero, Vector3 place, string modelPath, SceneObject ownPlate)
    {
        (fight, isHero, post, plate, gauge) = (brawl, hero, place, ownPlate, ownPlate.Find<ProgressBar>()!);
        (struck, dying) = ([HitLook.Copy()], [DeathLook.Copy()]);
        Animator.Model = Assets.Find<Model>(modelPath);
        Animator.Model.OrNone()?.PlaceUnder(Owner);
        Trail.Owner.SetParent(Owner.Descendant("weapon").OrNone() ?? Owner);
        (head, views) = (Owner.Descendant("dock_head"), Owner.FindAll<View>());
        plate.Find<Label>()!.Text = char.ToUpperInvariant(Path.GetFileName(modelPath)[0]) + Path.GetFileName(modelPath)[1..];
        Agent.Priority = hero ? 10 : 50;
        Agent.Warp(place);
    }

    /// <summary>Called by the clips as a blow starts.</summary>
    public void EnableWeapon(int weapon)
    {
        Trail.Emitting = isHero;
        if (usesSkill)
            Play(SkillEffect);
        foreach (var other in fight.Fighters)
        {
            bool reached = other == target || usesSkill && other.isHero != isHero;
            if (reached && other.IsStanding && Vector3.Distance(other.Owner.Position, Owner.Position) < Reach * 1.5f)
                other.Suffer(isHero ? 0.17f : 0.02f);
        }
    }

    public void DisableWeapon(int weapon) => Trail.End();

    protected override void OnFrame()
    {
        base.OnFrame();
        busy -= Time.Delta;
        if (busy <= 0 && IsStanding)
            Decide();
        else if (busy <= 0)
            Return();
        Animator.SetInt(MoveState, Agent.HasPath ? 1 : 0);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (Animator.IsFading)
            Animator.SetInt(AnimState, NoRequest);
        plate.LocalPosition = DevFight.OnScreen(head.OrNone()?.Position ?? Owner.Position + Vector3.UnitY * 1.9f);
        gauge.Value = health;
    }

    private static void Play(ParticleEmitter[] effect)
    {
        foreach (var emitter in effect)
            emitter.Play();
    }

    private void Decide()
    {
        float nearest = float.MaxValue;
        foreach (var other in fight.Fighters)
        {
            float distance = Vector3.Distance(other.Owner.Position, Owner.Position);
            if (other.isHero != isHero && other.IsStanding && distance < nearest)
                (nearest, target) = (distance, other);
        }

        busy = Chance.Range(0.15f, 0.3f);
        if (!target.Exists())
            return;
        if (nearest > Reach)
        {
            // Heroes hold their ground, or the fight would gather in one heap.
            Agent.SetDestination(isHero ? Vector3.Lerp(post, target.Owner.Position, 0.3f) : target.Owner.Position);
            return;
        }

        usesSkill = isHero && Chance.Value < 0.2f;
        Owner.LookAt(target.Owner.Position with { Y = Owner.Position.Y });
        Animator.SetFloat(Blend, Chance.Range(0, 3));
        Act(usesSkill ? Skill : Attack, isHero ? Chance.Range(1f, 1.3f) : Chance.Range(1.6f, 2.4f));
    }

    private void Act(int state, float seconds)
    {
        Agent.ClearPath();
        Trail.End();
        Animator.SetInt(AnimState, state);
        busy = seconds;
    }

    private void Suffer(float damage)
    {
        health -= damage;
        Wear(IsStanding ? struck : dying, IsStanding ? 0 : 0.6f);
        if (!IsStanding)
        {
            Act(Die, SecondsDead);
            Play(DeathEffect);
        }

        if (isHero)
            return;
        Play(HitEffect);
        fight.ShowBlow(Owner.Position + Vector3.UnitY * 1.3f);
        if (IsStanding)
            Act(Hit, 0.5f);
    }

    private void Wear(Material[] look, float delay)
    {
        look[0][MaterialNumber.StartTime] = Time.SinceSceneLoad + delay;
        foreach (var view in views)
            view.Materials = look;
    }

    private void Return()
    {
        Owner.SetActive(false);
        Owner.Position = post;
        health = 1;
        Wear(struck, 0);
        Owner.SetActive(true);
    }
}
