namespace Orvane.Art;

/// <summary>A circle on the ground, in metres. The figure stands at the origin and faces +z.</summary>
public readonly record struct Disc(float X, float Z, float Radius);

/// <summary>
/// The area on the ground where an attack hits. The colliders, the effect and the warning of the attack are all created
/// from its circles.
/// </summary>
public sealed record Zone(params Disc[] Discs)
{
    /// <summary>Distance in metres from the figure to the front edge of this area.</summary>
    public float Reach => Discs.Max(disc => disc.Z + disc.Radius);

    public static Zone Around(float radius) => Ahead(0, radius);

    /// <summary>Returns a circle in front of the figure.</summary>
    /// <param name="distance">Distance in metres from the figure to the centre of the circle.</param>
    public static Zone Ahead(float distance, float radius) => new(new Disc(0, distance, radius));

    /// <summary>
    /// Returns an area for a wide swing. It reaches about equally far to the front, to the left and to the right.
    /// </summary>
    public static Zone Arc(float reach) =>
        new(
            new(0, reach / 2, reach / 2),
            new(-reach * 0.43f, reach * 0.25f, reach / 2),
            new(reach * 0.43f, reach * 0.25f, reach / 2)
        );

    /// <summary>Returns a straight strip in front of the figure, for example for a thrust.</summary>
    public static Zone Strip(float reach, float width) =>
        Cone(first: width / 2, reach, nearWidth: width, farWidth: width);

    /// <summary>
    /// Returns a row of circles in front of the figure. Their diameters change from <paramref name="nearWidth"/> to
    /// <paramref name="farWidth"/>.
    /// </summary>
    /// <param name="first">Distance in metres to the centre of the first circle.</param>
    public static Zone Cone(float first, float reach, float nearWidth, float farWidth)
    {
        // The circles overlap, so that there are no gaps between them.
        float last = reach - farWidth / 2;
        int steps = Math.Max(1, (int)MathF.Ceiling((last - first) / ((nearWidth + farWidth) * 0.33f)));
        var discs = new Disc[steps + 1];
        for (int step = 0; step <= steps; step++)
        {
            float share = (float)step / steps;
            float distance = float.Lerp(first, last, share);
            float radius = float.Lerp(nearWidth, farWidth, share) / 2;
            discs[step] = new Disc(0, distance, radius);
        }
        return new(discs);
    }

    public Zone With(Zone other) => new([.. Discs, .. other.Discs]);
}

/// <summary>
/// What happens to a unit that an attack hits. "State" and "Blend" select the animation of the unit. "Effect" is the
/// name of an effect template that is shown on the unit.
/// </summary>
public sealed record HitReaction(int State, int Blend, float PushMetres, string Effect = "fx_hit")
{
    // Values of m_iHitAnimState, which selects the animation of the unit that is hit.
    private const int Hit = 300;
    private const int PowerHit = 305;
    private const int SecondPowerHit = 306;

    public static readonly HitReaction Scratch = new(Hit, Blend: 0, PushMetres: 0, Effect: "fx_hit_light");
    public static readonly HitReaction Flinch = new(Hit, Blend: 0, PushMetres: 0.35f);
    public static readonly HitReaction Shove = new(Hit, Blend: 0, PushMetres: 1.1f, Effect: "fx_hit_heavy");
    public static readonly HitReaction KnockDown = new(PowerHit, Blend: 0, PushMetres: 1.2f, Effect: "fx_hit_heavy");
    public static readonly HitReaction Launch = new(PowerHit, Blend: 1, PushMetres: 0.4f, Effect: "fx_hit_heavy");
    public static readonly HitReaction Stun = new(PowerHit, Blend: 2, PushMetres: 0.25f, Effect: "fx_hit_heavy");

    /// <summary>
    /// Holds a hero down on the ground for a moment. Monsters have no animation for this, so they are knocked down
    /// instead.
    /// </summary>
    public static readonly HitReaction Pin = new(PowerHit, Blend: 3, PushMetres: 0, Effect: "fx_hit_heavy");

    /// <summary>Throws units to the ground, even if an earlier hit has already knocked them down.</summary>
    public static readonly HitReaction Finish = new(SecondPowerHit, Blend: 0, PushMetres: 1.6f, Effect: "fx_hit_heavy");
}

/// <summary>
/// An attack in an animation clip: where it hits, how its targets react, and which effects are shown.
/// <see cref="Motion.HitWindow"/> sets when it hits.
/// </summary>
public sealed record Attack(Zone Zone, HitReaction Reaction, params EffectLayer[] Layers)
{
    public Tint Tint { get; init; } = Tint.Steel;

    public string? Sound { get; init; }

    /// <summary>
    /// Distance in metres that the figure moves forwards. An attack that moves two metres or more is a charge, which
    /// hits all enemies on its way.
    /// </summary>
    public float TravelMetres { get; init; }

    public int HitCount { get; init; } = 1;

    /// <summary>
    /// True if the hit zone is marked on the ground from the start of the clip, so that players can leave it in time.
    /// </summary>
    public bool HasWarning { get; init; }

    /// <summary>Strength of the camera shake, in degrees.</summary>
    public float CameraShakeDegrees { get; init; }

    /// <summary>
    /// Name of a projectile template in Prefabs/FX, or null. If it is set, the projectile does the damage and
    /// <see cref="Zone"/> is not used.
    /// </summary>
    public string? Projectile { get; init; }

    /// <summary>
    /// True for an ancient skill of a hero. Its effect looks different for each element, such as fire or ice.
    /// </summary>
    public bool IsAncient { get; init; }

    public bool IsCharge => TravelMetres >= 2;

    /// <summary>
    /// The area where the attack hits, including the path of a charge. It is relative to the position at which the
    /// figure starts.
    /// </summary>
    public Zone CoveredZone => IsCharge ? Zone.Strip(Zone.Reach + TravelMetres, Zone.Discs[0].Radius * 2) : Zone;

    /// <summary>
    /// Creates an attack that shoots a projectile. <paramref name="projectile"/> is the name of a template in
    /// Prefabs/FX.
    /// </summary>
    public static Attack Shoot(string projectile) => new(new Zone(), HitReaction.Flinch) { Projectile = projectile };
}

/// <summary>Two colours of an effect: a light one for its middle, and a deep one for its outer parts.</summary>
public sealed record Tint(string Light, string Deep)
{
    public static readonly Tint Steel = new("#FFF4DC", "#E8B070");
    public static readonly Tint Edge = new("#FFFFFF", "#A8C4EC");
    public static readonly Tint Amber = new("#FFC870", "#E84808");
    public static readonly Tint Gold = new("#FFE890", "#E08808");
    public static readonly Tint Wind = new("#A0FFE8", "#0890A0");
    public static readonly Tint Azure = new("#A0DCFF", "#0860E0");
    public static readonly Tint Blood = new("#FF5838", "#900408");
    public static readonly Tint Fire = new("#FF9818", "#C81804");
    public static readonly Tint Ice = new("#B0E4FF", "#1060E0");
    public static readonly Tint Thunder = new("#A8A0FF", "#3018E0");
    public static readonly Tint Poison = new("#58C030", "#065018");
    public static readonly Tint Dark = new("#A858FF", "#400898");
}
