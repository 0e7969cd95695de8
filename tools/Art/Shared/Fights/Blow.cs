namespace Orvane.Art;

/// <summary>A round piece of ground, seen from a figure that faces +z.</summary>
public readonly record struct Disc(float X, float Z, float Radius);

/// <summary>
/// The ground that a blow covers. Its volumes, its effect and its warning are all made from these discs.
/// </summary>
public sealed record Zone(params Disc[] Discs)
{
    /// <summary>Metres from the figure's middle to the far edge.</summary>
    public float Reach => Discs.Max(disc => disc.Z + disc.Radius);

    public static Zone Around(float radius) => Ahead(0, radius);

    public static Zone Ahead(float distance, float radius) => new(new Disc(0, distance, radius));

    /// <summary>All that lies before the figure, from flank to flank.</summary>
    public static Zone Arc(float reach) =>
        new(
            new(0, reach / 2, reach / 2),
            new(-reach * 0.43f, reach * 0.25f, reach / 2),
            new(reach * 0.43f, reach * 0.25f, reach / 2)
        );

    public static Zone Lane(float reach, float width) => Cone(width / 2, reach, width, width);

    public static Zone Cone(float first, float reach, float nearWidth, float farWidth)
    {
        float last = reach - farWidth / 2;
        int steps = Math.Max(1, (int)MathF.Ceiling((last - first) / ((nearWidth + farWidth) * 0.33f)));
        return new([
            .. Enumerable
                .Range(0, steps + 1)
                .Select(step => (float)step / steps)
                .Select(share => new Disc(
                    0,
                    float.Lerp(first, last, share),
                    float.Lerp(nearWidth, farWidth, share) / 2
                )),
        ]);
    }

    public Zone With(Zone other) => new([.. Discs, .. other.Discs]);
}

/// <summary>
/// What a blow does to whom it strikes: the state that he plays, how far he is pushed, and what is seen and heard on
/// him.
/// </summary>
public sealed record Impact(int State, int Blend, float Metres, string Effect = "fx_hit")
{
    private const int Hit = 300,
        PowerHit = 305,
        SecondPowerHit = 306;

    public static readonly Impact Scratch = new(Hit, 0, 0, "fx_hit_light");
    public static readonly Impact Flinch = new(Hit, 0, 0.35f);
    public static readonly Impact Shove = new(Hit, 0, 1.1f, "fx_hit_heavy");
    public static readonly Impact KnockDown = new(PowerHit, 0, 1.2f, "fx_hit_heavy");
    public static readonly Impact Launch = new(PowerHit, 1, 0.4f, "fx_hit_heavy");
    public static readonly Impact Stun = new(PowerHit, 2, 0.25f, "fx_hit_heavy");

    /// <summary>Holds a hero to the ground for a moment. Others lack the clip and are knocked down.</summary>
    public static readonly Impact Pin = new(PowerHit, 3, 0, "fx_hit_heavy");

    /// <summary>For one who is down already, and would refuse the state that he is in.</summary>
    public static readonly Impact Finish = new(SecondPowerHit, 0, 1.6f, "fx_hit_heavy");
}

/// <summary>What a clip does in a fight. The times come from the clip's <see cref="Motion.Strike"/>.</summary>
public sealed record Blow(Zone Zone, Impact Impact, params Flair[] Flairs)
{
    public Tint Tint { get; init; } = Tint.Steel;

    public string? Sound { get; init; }

    /// <summary>
    /// Metres that the figure moves into the blow. From two on it is a charge, which strikes all along its way.
    /// </summary>
    public float Travel { get; init; }

    public int Hits { get; init; } = 1;

    /// <summary>Its ground is marked from the start of the clip.</summary>
    public bool Warns { get; init; }

    /// <summary>Degrees by which the camera nods.</summary>
    public float Jolt { get; init; }

    /// <summary>A template in Prefabs/FX that strikes in place of the zone.</summary>
    public string? Missile { get; init; }

    /// <summary>It is shown in the element of the hero's ancient skill.</summary>
    public bool IsAncient { get; init; }

    public bool Charges => Travel >= 2;

    /// <summary>All the ground that it covers, seen from where it begins.</summary>
    public Zone Covered => Charges ? Zone.Lane(Zone.Reach + Travel, Zone.Discs[0].Radius * 2) : Zone;

    public static Blow Shot(string missile) => new(new Zone(), Impact.Flinch) { Missile = missile };
}

/// <summary>The two colours of an effect: its hot core and its body.</summary>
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
