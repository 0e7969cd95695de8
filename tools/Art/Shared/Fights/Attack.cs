namespace Orvane.Art;

/// <summary>A circle on the ground, measured in metres. The attacker is at the origin and faces +Z.</summary>
public readonly record struct Disc(float X, float Z, float Radius);

/// <summary>The area on the ground where an attack hits.</summary>
public sealed record Zone(params Disc[] Discs)
{
    public float Reach => Discs.Max(disc => disc.Z + disc.Radius);

    public static Zone Around(float radius) => Ahead(0, radius);

    public static Zone Ahead(float distance, float radius) => new(new Disc(0, distance, radius));

    /// <summary>Returns the zone of a wide swing, which hits in front of the attacker and on both sides.</summary>
    public static Zone Arc(float reach) =>
        new(
            new(0, reach / 2, reach / 2),
            new(-reach * 0.43f, reach * 0.25f, reach / 2),
            new(reach * 0.43f, reach * 0.25f, reach / 2)
        );

    public static Zone Strip(float reach, float width) =>
        Cone(firstCentre: width / 2, reach, nearWidth: width, farWidth: width);

    public static Zone Cone(float firstCentre, float reach, float nearWidth, float farWidth)
    {
        float lastCentre = reach - farWidth / 2;

        // The circles overlap, so that there are no gaps between them.
        int steps = Math.Max(1, (int)MathF.Ceiling((lastCentre - firstCentre) / ((nearWidth + farWidth) * 0.33f)));
        var discs = new Disc[steps + 1];
        for (int step = 0; step <= steps; step++)
        {
            float share = (float)step / steps;
            float distance = float.Lerp(firstCentre, lastCentre, share);
            float radius = float.Lerp(nearWidth, farWidth, share) / 2;
            discs[step] = new Disc(0, distance, radius);
        }
        return new(discs);
    }

    public Zone With(Zone other) => new([.. Discs, .. other.Discs]);
}

public sealed record HitReaction(int State, int Blend, float PushMetres, string Effect = "fx_hit")
{
    // Tags of the animation states in content/animators/unit.xml.
    private const int Hit = 300;
    private const int PowerHit = 305;
    private const int SecondPowerHit = 306;

    public static readonly HitReaction Scratch = new(Hit, Blend: 0, PushMetres: 0, Effect: "fx_hit_light");
    public static readonly HitReaction Flinch = new(Hit, Blend: 0, PushMetres: 0.35f);
    public static readonly HitReaction Shove = new(Hit, Blend: 0, PushMetres: 1.1f, Effect: "fx_hit_heavy");
    public static readonly HitReaction KnockDown = new(PowerHit, Blend: 0, PushMetres: 1.2f, Effect: "fx_hit_heavy");
    public static readonly HitReaction Launch = new(PowerHit, Blend: 1, PushMetres: 0.4f, Effect: "fx_hit_heavy");
    public static readonly HitReaction Stun = new(PowerHit, Blend: 2, PushMetres: 0.25f, Effect: "fx_hit_heavy");
    public static readonly HitReaction Pin = new(PowerHit, Blend: 3, PushMetres: 0, Effect: "fx_hit_heavy");

    /// <summary>
    /// Knocks the target down. A target that is already lying on the ground is thrown up, and falls down again.
    /// </summary>
    public static readonly HitReaction Finish = new(SecondPowerHit, Blend: 0, PushMetres: 1.6f, Effect: "fx_hit_heavy");
}

public sealed record Attack(Zone Zone, HitReaction Reaction, params EffectLayer[] Layers)
{
    public Tint Tint { get; init; } = Tint.Steel;

    public string? Sound { get; init; }

    public float TravelMetres { get; init; }

    public int HitCount { get; init; } = 1;

    /// <summary>True if a mark on the ground shows players in advance where the attack will hit.</summary>
    public bool HasWarning { get; init; }

    public float CameraShakeDegrees { get; init; }

    public string? Projectile { get; private init; }

    /// <summary>
    /// True for the ancient skill, which is a hero's strongest attack. Its effect shows the element of the skill, such
    /// as fire or ice.
    /// </summary>
    public bool IsAncient { get; init; }

    /// <summary>True if the attacker runs forwards and hits everyone on the way.</summary>
    public bool IsCharge => TravelMetres >= 2;

    /// <summary>The area that the attack hits, including the path of a charge.</summary>
    public Zone CoveredZone => IsCharge ? Zone.Strip(Zone.Reach + TravelMetres, Zone.Discs[0].Radius * 2) : Zone;

    public static Attack Shoot(string projectile) => new(new Zone(), HitReaction.Flinch) { Projectile = projectile };
}

/// <summary>Colours of an effect: "Light" in the middle, and "Deep" at the edge.</summary>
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
