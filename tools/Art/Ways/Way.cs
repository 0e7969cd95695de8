using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>An octagon of ground, entered in the direction of its heading.</summary>
internal sealed record Clearing(Vector2 Middle, float Radius, float Heading, bool IsBare = false)
{
    /// <summary>No part of what stands in a clearing reaches further from its spot.</summary>
    public const float ObstacleRadius = 1.6f;

    public Polygon Outline => Polygon.Regular(8, Radius, Middle);

    public Vector2[] Obstacles => IsBare ? [] : [At(-70, Radius * 0.56f), At(115, Radius * 0.56f)];

    /// <summary>By a bearing that counts from the heading.</summary>
    public Vector2 At(float bearing, float distance) => Middle + Polar(Heading + bearing, distance);
}

/// <summary>The straight path or bridge from the edge of one clearing to that of the next, with a gate near its start.</summary>
internal sealed record Leg(Vector2 From, float Bearing, float Length, bool IsBridge)
{
    public const float HalfWidth = 1.8f;

    /// <summary>The gap in the ground that only an open gate fills.</summary>
    public const float GapFrom = 0.4f, GapTo = 2;

    public Vector2 Gate => At((GapFrom + GapTo) / 2);

    public Vector2 End => At(Length);

    public Vector2 At(float along, float across = 0) => From + Polar(Bearing, along) + Polar(Bearing + 90, across);

    public Polygon Stretch(float from, float to, float half = HalfWidth) =>
        new(At(from, -half), At(to, -half), At(to, half), At(from, half));
}

/// <summary>The ground plan of a route, which its scenery and its levels share. No leg leads south, towards the camera.</summary>
internal sealed class Way
{
    private const float LastRadius = 9;

    public static readonly Way[] All =
    [
        new("fields", "a", drop: -90, (45, 7, false), (0, 8, true)),
        new("fields", "b", drop: 45, (-45, 6, false), (-90, 7, true), (0, 6, false)),
        new("ice", "a", drop: 90, (-45, 7, false), (0, 8, true)),
        new("ice", "b", drop: -45, (90, 7, true), (45, 6, false), (0, 6, false)),
        new("ember", "a", drop: -90, (0, 7, true), (45, 7, false)),
        new("ember", "b", drop: 45, (-90, 6, false), (-45, 7, true), (0, 6, true)),
        new("dungeon", "a", drop: 90, (0, 7, false), (-45, 8, true)),
        new("dungeon", "b", drop: -90, (0, 6, true), (90, 6, false), (0, 7, true)),
        new("tower", "a", drop: -45, (45, 7, true), (45, 7, true)),
        new("tower", "b", drop: 90, (-45, 6, true), (0, 6, true), (45, 6, true)),
    ];

    private Way(string place, string letter, float drop, params (float Bearing, float Length, bool IsBridge)[] legs)
    {
        (Place, Name, DropBearing) = (place, $"{place}_{letter}", drop);
        List<Clearing> clearings = [new(default, 7.5f, 0)];
        foreach (var (bearing, length, _) in legs)
        {
            bool isLast = clearings.Count == legs.Length;
            float radius = isLast ? LastRadius : 7;
            clearings.Add(new(clearings[^1].Middle + Polar(bearing, clearings[^1].Radius + length + radius), radius, bearing, isLast));
        }

        var middles = clearings.Select(clearing => clearing.Middle).ToList();
        var centre = Vector2.Round((middles.Aggregate(Vector2.Min) + middles.Aggregate(Vector2.Max)) / 2);
        Clearings = [.. clearings.Select(clearing => clearing with { Middle = clearing.Middle - centre })];
        Legs = [.. legs.Zip(Clearings, (leg, from) =>
            new Leg(from.Middle + Polar(leg.Bearing, from.Radius), leg.Bearing, leg.Length, leg.IsBridge))];
    }

    private Way(string place) => (Place, Name, Clearings, Legs) = (place, place, [new(default, 12, 0, IsBare: true)], []);

    public string Place { get; }

    public string Name { get; }

    public Clearing[] Clearings { get; }

    public Leg[] Legs { get; }

    /// <summary>The edge of the second clearing over which monsters can be pushed.</summary>
    public float DropBearing { get; }

    public Vector2 Drop => Clearings[1].Middle + Polar(DropBearing, Clearings[1].Radius);

    public Vector2 Start => Clearings[0].At(180, Legs is [] ? 7 : 5);

    public static Way Arena(string place) => new(place);

    public static Way Named(string name) =>
        Array.Find(All, way => way.Name == name) ?? throw new InvalidDataException($"There is no route \"{name}\"");
}
