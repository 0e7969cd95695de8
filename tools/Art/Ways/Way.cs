using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>An octagon of ground, entered in the direction of its heading.</summary>
internal sealed record Clearing(Vector2 Middle, float Radius, float Heading, bool IsBare = false, float Level = 0)
{
    /// <summary>No part of what stands in a clearing reaches further from its spot.</summary>
    public const float ObstacleRadius = 1.6f;

    public Polygon Outline => Polygon.Regular(8, Radius, Middle);

    public Vector2[] Obstacles => IsBare ? [] : [At(-70, Radius * 0.56f), At(115, Radius * 0.56f)];

    /// <summary>By a bearing that counts from the heading.</summary>
    public Vector2 At(float bearing, float distance) => Middle + Polar(Heading + bearing, distance);

    public float Outside(Vector2 spot)
    {
        var off = Vector2.Abs(spot - Middle);
        return MathF.Max(MathF.Max(off.X, off.Y), (off.X + off.Y) / MathF.Sqrt(2)) - Radius;
    }
}

/// <summary>
/// The straight path, stairs or arched bridge from one clearing's edge to the next, with a gate near its start.
/// </summary>
internal sealed record Leg(float Bearing, float Length, float Rise = 0, bool IsBridge = false)
{
    public const float HalfWidth = 1.8f;

    /// <summary>The gap in the ground that only an open gate fills.</summary>
    public const float GapFrom = 0.4f,
        GapTo = 2;

    /// <summary>It is level through the gate, and again for the length of a landing at its end.</summary>
    public const float SlopeFrom = 2.2f,
        Landing = 1.2f;

    private const float Arch = 0.75f;

    public Vector2 From { get; init; }

    /// <summary>The height of its start.</summary>
    public float Level { get; init; }

    public Vector2 Gate => At((GapFrom + GapTo) / 2);

    public float SlopeTo => Length - Landing;

    /// <summary>The ground behind the gate, in pieces that are each as good as flat.</summary>
    public IEnumerable<Polygon> Ground
    {
        get
        {
            float[] cuts = [GapTo, .. Steps(SlopeFrom, SlopeTo, IsBridge ? 7 : 2), Length];
            return cuts.Zip(cuts.Skip(1), (from, to) => Stretch(from, to));
        }
    }

    public float Along(Vector2 spot) => Vector2.Dot(spot - From, Polar(Bearing, 1));

    /// <summary>How far a spot is from its middle, across and along it.</summary>
    public Vector2 Beside(Vector2 spot) =>
        Vector2.Abs(new(Vector2.Dot(spot - From, Polar(Bearing + 90, 1)), Along(spot) - Length / 2));

    public float Outside(Vector2 spot) => MathF.Max(Beside(spot).X - HalfWidth, Beside(spot).Y - Length / 2);

    public float LevelAt(float along, bool withArch = true)
    {
        float share = Math.Clamp((along - SlopeFrom) / (SlopeTo - SlopeFrom), 0, 1);
        return Level + Rise * share + (IsBridge && withArch ? Arch * 4 * share * (1 - share) : 0);
    }

    public Vector2 At(float along, float across = 0) => From + Polar(Bearing, along) + Polar(Bearing + 90, across);

    public Polygon Stretch(float from, float to, float half = HalfWidth) =>
        new(At(from, -half), At(to, -half), At(to, half), At(from, half));
}

/// <summary>Level ground beside a clearing, on which the chapter's landmark stands and faces the fight.</summary>
internal sealed record Plot(Clearing Clearing, float Bearing, float Beyond = 2.4f)
{
    public const float Radius = 3.2f;

    public Vector2 Middle => Clearing.Middle + Polar(Bearing, Clearing.Radius + Beyond);

    /// <summary>What a figure's middle keeps out of, where the plot lies on walkable ground.</summary>
    public Polygon Footprint => new(At(-3.1f, -2), At(-3.1f, 2), At(3.1f, 2), At(3.1f, -2));

    public float Level => Clearing.Level;

    public float Outside(Vector2 spot) => Vector2.Distance(Middle, spot) - Radius;

    private Vector2 At(float across, float along) => Middle + Polar(Bearing + 90, across) + Polar(Bearing, along);
}

/// <summary>
/// The ground plan of a route, which its scenery and its levels share. No leg leads south, towards the camera.
/// </summary>
internal sealed class Way
{
    private const float LastRadius = 9;

    public static readonly Way[] All =
    [
        new("fields", "a", drop: -90, Stairs(45, 1.8f), Bridge(0)),
        new("fields", "b", drop: 45, Path(-45), Bridge(-90), Stairs(0, 2)),
        new("ice", "a", drop: 90, Bridge(-45), Stairs(0, 2)),
        new("ice", "b", drop: -45, Bridge(90), Stairs(45, 1.6f), Path(0)),
        new("ember", "a", drop: -90, Bridge(0), Stairs(45, 2)),
        new("ember", "b", drop: 45, Path(-90), Bridge(-45), Stairs(0, 2)),
        new("dungeon", "a", drop: 90, Stairs(0, 1.6f), Bridge(-45)),
        new("dungeon", "b", drop: -90, Bridge(0), Stairs(90, -1.8f), Bridge(0)),
        new("tower", "a", drop: -45, Stairs(45, 2), Stairs(45, 2)),
        new("tower", "b", drop: 90, Bridge(-45), Stairs(0, 2), Stairs(45, 2)),
        March("wheat", drop: 90, Path(45), Bridge(-45)),
        March("hollow", drop: 0, Stairs(90, -1.8f), Path(45)),
        March("camp", drop: -90, Bridge(0), Path(45)),
        March("mill", drop: 90, Path(-45), Bridge(0)),
        March("wood", drop: -45, Path(-90), Path(0)),
        March("stones", drop: 90, Stairs(-45, 1.8f), Stairs(0, 2)),
    ];

    private Way(string place, string letter, float drop, params Leg[] legs)
    {
        (Place, Name, DropBearing) = (place, $"{place}_{letter}", drop);
        List<Clearing> clearings = [new(default, 7.5f, 0)];
        foreach (var leg in legs)
        {
            var (from, isLast) = (clearings[^1], clearings.Count == legs.Length);
            float radius = isLast ? LastRadius : 7;
            var middle = from.Middle + Polar(leg.Bearing, from.Radius + leg.Length + radius);
            clearings.Add(new(middle, radius, leg.Bearing, isLast, from.Level + leg.Rise));
        }

        var middles = clearings.Select(clearing => clearing.Middle).ToList();
        var centre = Vector2.Round((middles.Aggregate(Vector2.Min) + middles.Aggregate(Vector2.Max)) / 2);
        float lowest = clearings.Min(clearing => clearing.Level);
        Clearings =
        [
            .. clearings.Select(clearing =>
                clearing with
                {
                    Middle = clearing.Middle - centre,
                    Level = clearing.Level - lowest,
                }
            ),
        ];
        Legs =
        [
            .. legs.Zip(Clearings, (leg, from) =>
                leg with
                {
                    From = from.Middle + Polar(leg.Bearing, from.Radius),
                    Level = from.Level,
                }
            ),
        ];
        var gulf = Drop + Polar(drop, 4.5f);

        // Beside the fight rather than behind it, if there is room.
        Plot first = new float[] { -45, 45, 0, -90 }
            .Except([legs[0].Bearing])
            .Select(bearing => new Plot(Clearings[0], bearing))
            .First(plot => plot.Outside(gulf) > 7);
        Plots = place == "fields" && letter == "" ? [first] : [first, new Plot(Clearings[^1], 0)];
    }

    private Way(string place)
    {
        (Place, Name, Clearings, Legs) = (place, place, [new(default, 12, 0, IsBare: true)], []);
        Plots = [new Plot(Clearings[0], -38, Beyond: 0.3f)];
    }

    public string Place { get; }

    public string Name { get; private init; }

    public Clearing[] Clearings { get; }

    public Leg[] Legs { get; }

    /// <summary>
    /// By the first clearing and by the last: what stands further off is above the follow camera's picture. The first
    /// chapter's walks end at landmarks of their own.
    /// </summary>
    public Plot[] Plots { get; } = [];

    /// <summary>The edge of the second clearing over which monsters can be pushed.</summary>
    public float DropBearing { get; }

    public Vector2 Drop => Clearings[1].Middle + Polar(DropBearing, Clearings[1].Radius);

    public Vector2 Start => Clearings[0].At(180, Legs is [] ? 4 : 5);

    /// <summary>The height of the walkable ground.</summary>
    public float LevelAt(Vector2 spot) =>
        Array.Find(Legs, leg => leg.Outside(spot) < 0.01f) is { } leg
            ? leg.LevelAt(leg.Along(spot))
            : Clearings.MinBy(clearing => clearing.Outside(spot))!.Level;

    public static Way Arena(string place) => new(place);

    public static Way Named(string name) =>
        Array.Find(All, way => way.Name == name) ?? throw new InvalidDataException($"There is no route \"{name}\"");

    /// <summary>One of the first chapter's walks.</summary>
    private static Way March(string name, float drop, params Leg[] legs) =>
        new("fields", "", drop, legs) { Name = $"march_{name}" };

    private static Leg Path(float bearing) => new(bearing, 6.5f);

    private static Leg Stairs(float bearing, float rise) => new(bearing, 8.5f, rise);

    private static Leg Bridge(float bearing) => new(bearing, 9.5f, IsBridge: true);
}
