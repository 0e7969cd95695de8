using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>An octagon of ground, entered in the direction of its heading.</summary>
internal sealed record Clearing(
    Vector2 Centre,
    float Radius,
    float Heading,
    bool HasNoObstacles = false,
    float Height = 0
)
{
    /// <summary>No part of what stands in a clearing reaches further from its spot.</summary>
    public const float ObstacleRadius = 1.6f;

    public Polygon Outline => Polygon.Regular(sides: 8, Radius, Centre);

    public Vector2[] Obstacles =>
        HasNoObstacles
            ? []
            : [PointAt(bearing: -70, distance: Radius * 0.56f), PointAt(bearing: 115, distance: Radius * 0.56f)];

    /// <summary>By a bearing that counts from the heading.</summary>
    public Vector2 PointAt(float bearing, float distance) => Centre + Polar(Heading + bearing, distance);

    public float DistanceOutside(Vector2 spot)
    {
        var off = Vector2.Abs(spot - Centre);
        return MathF.Max(MathF.Max(off.X, off.Y), (off.X + off.Y) / MathF.Sqrt(2)) - Radius;
    }
}

/// <summary>
/// The straight path, stairs or arched bridge from one clearing's edge to the next, with a gate near its start.
/// </summary>
internal sealed record Passage(float Bearing, float Length, float Rise = 0, bool IsBridge = false)
{
    public const float HalfWidth = 1.8f;

    /// <summary>The gap in the ground that only an open gate fills.</summary>
    public const float GapStart = 0.4f,
        GapEnd = 2;

    /// <summary>It is level through the gate, and again for the length of a landing at its end.</summary>
    public const float SlopeStart = 2.2f,
        Landing = 1.2f;

    private const float ArchHeight = 0.75f;

    public Vector2 Start { get; init; }

    /// <summary>The height of its start.</summary>
    public float StartHeight { get; init; }

    public Vector2 GatePosition => PointAt((GapStart + GapEnd) / 2);

    public float SlopeEnd => Length - Landing;

    /// <summary>The ground behind the gate, in pieces that are each as good as flat.</summary>
    public IEnumerable<Polygon> WalkableAreas
    {
        get
        {
            float[] cuts = [GapEnd, .. EvenlySpaced(SlopeStart, SlopeEnd, count: IsBridge ? 7 : 2), Length];
            return cuts.Zip(cuts.Skip(1), (from, to) => Section(from, to));
        }
    }

    public float DistanceAlong(Vector2 spot) => Vector2.Dot(spot - Start, Polar(Bearing, 1));

    /// <summary>How far a spot is from its middle, across and along it.</summary>
    public Vector2 DistanceFromCentre(Vector2 spot) =>
        Vector2.Abs(new(Vector2.Dot(spot - Start, Polar(Bearing + 90, 1)), DistanceAlong(spot) - Length / 2));

    public float DistanceOutside(Vector2 spot) =>
        MathF.Max(DistanceFromCentre(spot).X - HalfWidth, DistanceFromCentre(spot).Y - Length / 2);

    public float HeightAt(float along, bool withArch = true)
    {
        float share = Math.Clamp((along - SlopeStart) / (SlopeEnd - SlopeStart), 0, 1);
        return StartHeight + Rise * share + (IsBridge && withArch ? ArchHeight * 4 * share * (1 - share) : 0);
    }

    public Vector2 PointAt(float along, float across = 0) =>
        Start + Polar(Bearing, along) + Polar(Bearing + 90, across);

    public Polygon Section(float from, float to, float half = HalfWidth) =>
        new(PointAt(from, across: -half), PointAt(to, across: -half), PointAt(to, half), PointAt(from, half));
}

/// <summary>Level ground beside a clearing, on which the chapter's landmark stands and faces the fight.</summary>
internal sealed record LandmarkSpot(Clearing Clearing, float Bearing, float Distance = 2.4f)
{
    public const float Radius = 3.2f;

    public Vector2 Centre => Clearing.Centre + Polar(Bearing, Clearing.Radius + Distance);

    /// <summary>What a figure's middle keeps out of, where the plot lies on walkable ground.</summary>
    public Polygon Footprint =>
        new(
            CornerAt(across: -3.1f, along: -2),
            CornerAt(across: -3.1f, along: 2),
            CornerAt(across: 3.1f, along: 2),
            CornerAt(across: 3.1f, along: -2)
        );

    public float Height => Clearing.Height;

    public float DistanceOutside(Vector2 spot) => Vector2.Distance(Centre, spot) - Radius;

    private Vector2 CornerAt(float across, float along) => Centre + Polar(Bearing + 90, across) + Polar(Bearing, along);
}

/// <summary>
/// The ground plan of a route, which its scenery and its levels share. No leg leads south, towards the camera.
/// </summary>
internal sealed class Route
{
    private const float LastRadius = 9;

    public static readonly Route[] All =
    [
        new("fields", "a", drop: -90, Stairs(bearing: 45, rise: 1.8f), Bridge(0)),
        new("fields", "b", drop: 45, Path(-45), Bridge(-90), Stairs(bearing: 0, rise: 2)),
        new("ice", "a", drop: 90, Bridge(-45), Stairs(bearing: 0, rise: 2)),
        new("ice", "b", drop: -45, Bridge(90), Stairs(bearing: 45, rise: 1.6f), Path(0)),
        new("ember", "a", drop: -90, Bridge(0), Stairs(bearing: 45, rise: 2)),
        new("ember", "b", drop: 45, Path(-90), Bridge(-45), Stairs(bearing: 0, rise: 2)),
        new("dungeon", "a", drop: 90, Stairs(bearing: 0, rise: 1.6f), Bridge(-45)),
        new("dungeon", "b", drop: -90, Bridge(0), Stairs(bearing: 90, rise: -1.8f), Bridge(0)),
        new("tower", "a", drop: -45, Stairs(bearing: 45, rise: 2), Stairs(bearing: 45, rise: 2)),
        new("tower", "b", drop: 90, Bridge(-45), Stairs(bearing: 0, rise: 2), Stairs(bearing: 45, rise: 2)),
        FirstChapterRoute("wheat", drop: 90, Path(45), Bridge(-45)),
        FirstChapterRoute("hollow", drop: 0, Stairs(bearing: 90, rise: -1.8f), Path(45)),
        FirstChapterRoute("camp", drop: -90, Bridge(0), Path(45)),
        FirstChapterRoute("mill", drop: 90, Path(-45), Bridge(0)),
        FirstChapterRoute("wood", drop: -45, Path(-90), Path(0)),
        FirstChapterRoute("stones", drop: 90, Stairs(bearing: -45, rise: 1.8f), Stairs(bearing: 0, rise: 2)),
    ];

    private Route(string place, string letter, float drop, params Passage[] legs)
    {
        (Place, Name, CliffBearing) = (place, $"{place}_{letter}", drop);
        List<Clearing> clearings = [new(Vector2.Zero, Radius: 7.5f, Heading: 0)];
        foreach (var leg in legs)
        {
            var from = clearings[^1];
            bool isLast = clearings.Count == legs.Length;
            float radius = isLast ? LastRadius : 7;
            var middle = from.Centre + Polar(leg.Bearing, from.Radius + leg.Length + radius);
            clearings.Add(new(middle, radius, leg.Bearing, isLast, Height: from.Height + leg.Rise));
        }

        var middles = clearings.Select(clearing => clearing.Centre).ToList();
        var centre = Vector2.Round((middles.Aggregate(Vector2.Min) + middles.Aggregate(Vector2.Max)) / 2);
        float lowest = clearings.Min(clearing => clearing.Height);
        Clearings =
        [
            .. clearings.Select(clearing =>
                clearing with
                {
                    Centre = clearing.Centre - centre,
                    Height = clearing.Height - lowest,
                }
            ),
        ];
        Passages =
        [
            .. legs.Zip(Clearings, (leg, from) =>
                leg with
                {
                    Start = from.Centre + Polar(leg.Bearing, from.Radius),
                    StartHeight = from.Height,
                }
            ),
        ];
        var gulf = CliffEdge + Polar(drop, 4.5f);

        // Beside the fight rather than behind it, if there is room.
        LandmarkSpot first = new float[] { -45, 45, 0, -90 }
            .Except([legs[0].Bearing])
            .Select(bearing => new LandmarkSpot(Clearings[0], bearing))
            .First(plot => plot.DistanceOutside(gulf) > 7);
        LandmarkSpots =
            place == "fields" && letter == "" ? [first] : [first, new LandmarkSpot(Clearings[^1], Bearing: 0)];
    }

    private Route(string place)
    {
        (Place, Name, Clearings, Passages) = (
            place,
            place,
            [new(Vector2.Zero, Radius: 12, Heading: 0, HasNoObstacles: true)],
            []
        );
        LandmarkSpots = [new LandmarkSpot(Clearings[0], Bearing: -38, Distance: 0.3f)];
    }

    public string Place { get; }

    public string Name { get; private init; }

    public Clearing[] Clearings { get; }

    public Passage[] Passages { get; }

    /// <summary>
    /// By the first clearing and by the last: what stands further off is above the follow camera's picture. The first
    /// chapter's walks end at landmarks of their own.
    /// </summary>
    public LandmarkSpot[] LandmarkSpots { get; } = [];

    /// <summary>The edge of the second clearing over which monsters can be pushed.</summary>
    public float CliffBearing { get; }

    public Vector2 CliffEdge => Clearings[1].Centre + Polar(CliffBearing, Clearings[1].Radius);

    public Vector2 Start => Clearings[0].PointAt(bearing: 180, distance: Passages is [] ? 4 : 5);

    /// <summary>The height of the walkable ground.</summary>
    public float HeightAt(Vector2 spot) =>
        Array.Find(Passages, leg => leg.DistanceOutside(spot) < 0.01f) is { } leg
            ? leg.HeightAt(leg.DistanceAlong(spot))
            : Clearings.MinBy(clearing => clearing.DistanceOutside(spot))!.Height;

    public static Route ForArena(string place) => new(place);

    public static Route Get(string name) =>
        Array.Find(All, way => way.Name == name) ?? throw new InvalidDataException($"There is no route \"{name}\"");

    /// <summary>One of the first chapter's walks.</summary>
    private static Route FirstChapterRoute(string name, float drop, params Passage[] legs) =>
        new("fields", "", drop, legs) { Name = $"march_{name}" };

    private static Passage Path(float bearing) => new(bearing, Length: 6.5f);

    private static Passage Stairs(float bearing, float rise) => new(bearing, Length: 8.5f, rise);

    private static Passage Bridge(float bearing) => new(bearing, Length: 9.5f, IsBridge: true);
}
