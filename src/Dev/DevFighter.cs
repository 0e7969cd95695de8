namespace Orvane.Dev;

/// <summary>One figure of the <see cref="DevFight"/>: walks up to the nearest enemy, strikes, falls and comes back.</summary>
public sealed class DevFighter : Component
{
    private const int NoRequest = -1, Dodge = 10, Spawn = 100, Attack = 200, Skill = 220, Hit = 300, PowerHit = 305, Die = 400;
    private const float SteadfastRadius = 0.9f;
    private const float DodgeMetres = 3.5f, DodgeHaste = 1.7f;
    private const float SecondsDead = 2.6f;
    private const float SecondsBeforeDissolving = 1.1f;

    private static readonly int AnimState = NameHash.Of("m_iAnimState");
    private static readonly int MoveState = NameHash.Of("m_iMoveState");
    private static readonly int Blend = NameHash.Of("m_fBlend");

    [Needed] public Animator Animator = null!;
    [Needed] public NavAgent Agent = null!;
    [Needed] public GroundShadow Shadow = null!;

    /// <summary>Moved onto the model's weapon.</summary>
    [Needed] public Trail Trail = null!;

    [Needed] public Material HitLook = null!;
    [Needed] public Material DeathLook = null!;

    private DevFight fight = null!;
    private DevRole role = null!;
    private ProgressBar? gauge;
    private SceneObject? plate;
    private SceneObject? head;
    private SceneObject? chest;
    private DevFighter? target;
    private List<View> views = [];
    private Material[] struck = [];
    private Material[] dying = [];
    private Vector3 post;
    private bool usesSkill;
    private int attacks;
    private float health = 1;
    private float rest;

    public int BlowsTaken { get; private set; }

    public bool IsStanding => health > 0;

    public bool IsActing => Animator.StateName is not ("idle" or "move");

    private Vector3 Chest => chest.OrNone()?.Position ?? Owner.Position + Vector3.UnitY;

    public void Join(DevFight brawl, DevRole ownRole, Vector3 place, SceneObject? ownPlate)
    {
        (fight, role, post, plate) = (brawl, ownRole, place, ownPlate);
        gauge = role.Gauge.OrNone() ?? plate.OrNone()?.Find<ProgressBar>();
        plate.OrNone()?.Find<Label>()!.Text = role.Title;
        (struck, dying) = ([HitLook.Copy()], [DeathLook.Copy()]);
        Animator.Model = Assets.Find<Model>(role.Model);
        Animator.Model.OrNone()?.PlaceUnder(Owner);
        Trail.Owner.SetParent(Owner.Descendant("weapon").OrNone() ?? Owner);
        (Trail.Colour, Trail.EndColour) = (role.Trail, role.Trail);
        (head, chest, views) = (Owner.Descendant("dock_head"), Owner.Descendant("dock_hit"), Owner.FindAll<View>());
        (Agent.Speed, Agent.Radius, Shadow.Radius) = (role.Speed, role.Radius, role.Radius * 1.15f);
        Agent.Priority = role.Radius >= SteadfastRadius ? 0 : role.IsHero ? 10 : 50;
        Agent.Warp(place);
    }

    /// <summary>Runs that way over the ground until told otherwise; zero stops it.</summary>
    public void Run(Vector3 way)
    {
        Agent.Speed = role.Speed;
        if (way == Vector3.Zero)
            Agent.ClearPath();
        else
            Agent.SetDestination(Owner.Position + way);
    }

    /// <summary>Turns to the nearest enemy if that one is close.</summary>
    public void Strike(KQ_SkillBase skill)
    {
        if (ChooseTarget() < role.Reach * 2)
            Owner.LookAt(target!.Owner.Position with { Y = Owner.Position.Y });
        usesSkill = skill.GetAnimState() == Skill;
        Act(skill.GetAnimState(), usesSkill ? skill.GetBlend() : attacks++ % role.Attacks, 0);
    }

    public void Roll(Vector3 way)
    {
        Act(Dodge, 0, 0);
        Owner.Forward = way;
        Run(way * DodgeMetres);
        Agent.Speed *= DodgeHaste;
    }

    public void Fall()
    {
        health = 0;
        Wear(dying, SecondsBeforeDissolving);
        Act(Die, 0, SecondsDead);
    }

    /// <summary>Called by the clips as a blow starts.</summary>
    public void EnableWeapon(int weapon)
    {
        Trail.Emitting = role.Trail != Colour.Clear;
        ExecFX(usesSkill ? role.Cast : role.Swing);
        foreach (var other in fight.Fighters)
        {
            bool meant = other == target || usesSkill && other.role.IsHero != role.IsHero;
            if (meant && other.IsStanding && GapTo(other) < role.Reach + 0.8f)
                other.Suffer(role.Impact, usesSkill);
        }
    }

    public void DisableWeapon(int weapon) => Trail.End();

    public void ExecFX(SceneObject? template) => fight.Effects.Play(template, Owner, Chest);

    protected override void OnFrame()
    {
        base.OnFrame();
        rest -= IsStanding && IsActing ? 0 : Time.Delta;
        if (rest <= 0 && !IsStanding)
            Return();
        else if (rest <= 0 && !role.IsSteered)
            Decide();
        Animator.SetInt(MoveState, Agent.HasPath ? 1 : 0);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        Animator.SetInt(AnimState, NoRequest);
        plate.OrNone()?.SetActive(IsStanding);
        plate.OrNone()?.LocalPosition = DevFight.OnScreen(head.OrNone()?.Position ?? Chest);
        gauge.OrNone()?.Value = health;
    }

    private float GapTo(DevFighter other) => Vector3.Distance(other.Owner.Position, Owner.Position) - other.role.Radius;

    /// <summary>Answers how far the nearest enemy is.</summary>
    private float ChooseTarget()
    {
        float nearest = float.MaxValue;
        foreach (var other in fight.Fighters)
        {
            if (other.role.IsHero != role.IsHero && other.IsStanding && GapTo(other) < nearest)
                (nearest, target) = (GapTo(other), other);
        }

        return nearest;
    }

    private void Decide()
    {
        float nearest = ChooseTarget();
        rest = Chance.Range(0.1f, 0.2f);
        if (!target.Exists() || !target.IsStanding)
            return;
        if (nearest > role.Reach)
        {
            // Heroes hold their ground, or the fight would gather in one heap.
            Agent.StoppingDistance = role.IsHero ? 0.3f : (role.Reach + target.role.Radius) * 0.9f;
            Agent.SetDestination(role.IsHero ? Vector3.Lerp(post, target.Owner.Position, 0.4f) : target.Owner.Position);
            return;
        }

        usesSkill = role.Skills > 0 && Chance.Value < 0.25f;
        Owner.LookAt(target.Owner.Position with { Y = Owner.Position.Y });
        int blend = usesSkill ? Chance.Range(0, role.Skills) : attacks++ % role.Attacks;
        Act(usesSkill ? Skill : Attack, blend, role.IsHero ? 0.06f : Chance.Range(0.2f, 0.9f));
    }

    private void Act(int state, int blend, float secondsOfRest)
    {
        Agent.ClearPath();
        Trail.End();
        Animator.SetFloat(Blend, blend);
        Animator.SetInt(AnimState, state);
        rest = secondsOfRest;
    }

    private void Suffer(SceneObject? impact, bool heavily)
    {
        ExecFX(impact);
        BlowsTaken++;
        if (role.IsSteered)
            return;
        health -= (heavily ? 2 : 1) / role.Toughness;
        if (role.IsHero)
        {
            // They drink a potion in time, so that the fight never ends.
            health = health < 0.3f ? 1 : health;
            return;
        }

        fight.ShowBlow(Chest + Vector3.UnitY * 0.4f);
        Wear(struck, 0);
        if (!IsStanding)
            Fall();
        else if (role.Radius < SteadfastRadius && Animator.StateName != "power_hit")
            Act(heavily ? PowerHit : Hit, 0, 0.1f);
    }

    private void Wear(Material[] look, float delay)
    {
        look[0][MaterialNumber.StartTime] = Time.SinceSceneLoad + delay;
        foreach (var view in views)
            view.Materials = look;
    }

    private void Return()
    {
        Agent.Warp(post);
        health = 1;
        Wear(struck, 0);
        Act(Spawn, 0, 0.1f);
    }
}
