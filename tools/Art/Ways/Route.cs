using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>An octagon of flat ground, on which players fight.</summary>
/// <param name="Radius">Distance from the centre to the middle of each edge, in metres.</param>
/// <param name="Heading">Direction in which players enter the clearing, in degrees clockwise from north.</param>
internal sealed record Clearing(
    Vector2 Centre,
    float Radius,
    float Heading,
    bool HasNoObstacles = false,
    float Height = 0
)
{
    public const float MaxObstacleRadius = 1.6f;

    public Polygon Outline => Polygon.Regular(sides: 8, Radius, Centre);

    public Vector2[] Obstacles => HasNoObstacles ? [] : [PointAt(-70, Radius * 0.56f), PointAt(115, Radius * 0.56f)];

    /// <param name="bearing">
    /// Direction from the centre, in degrees. For players who enter the clearing, 0 is ahead, and 90 is on the right.
    /// </param>
    /// <param name="distance">Distance from the centre, in metres.</param>
    public Vector2 PointAt(float bearing, float distance) => Centre + Polar(Heading + bearing, distance);

    /// <summary>Returns the distance from the edge of the clearing. Negative for positions inside.</summary>
    public float DistanceOutside(Vector2 spot)
    {
        var offset = Vector2.Abs(spot - Centre);
        float straightDistance = MathF.Max(offset.X, offset.Y);
        float diagonalDistance = (offset.X + offset.Y) / MathF.Sqrt(2);
        return MathF.Max(straightDistance, diagonalDistance) - Radius;
    }
}

/// <summary>A path, stairs or a bridge between two clearings. There is a gate near its start.</summary>
/// <param name="Bearing">Direction in which the passage leads, in degrees clockwise from north.</param>
/// <param name="Rise">How much higher the end is than the start, in metres.</param>
internal sealed record Passage(float Bearing, float Length, float Rise = 0, bool IsBridge = false)
{
    public const float HalfWidth = 1.8f;
    public const float GapStart = 0.4f;
    public const float GapEnd = 2;

    /// <summary>Where the slope of stairs or a bridge begins, in metres from the start of the passage.</summary>
    public const float SlopeStart = 2.2f;

    private const float LandingLength = 1.2f;

    private const float ArchHeight = 0.75f;

    public Vector2 Start { get; init; }

    public float StartHeight { get; init; }

    public Vector2 GatePosition => PointAt((GapStart + GapEnd) / 2);

    public float SlopeEnd => Length - LandingLength;

    public IEnumerable<Polygon> WalkableAreasBehindGate
    {
        get
        {
            int cutsOfSlope = IsBridge ? 7 : 2;
            float[] cuts = [GapEnd, .. EvenlySpaced(SlopeStart, SlopeEnd, cutsOfSlope), Length];
            return cuts.Zip(cuts.Skip(1), (from, to) => Section(from, to));
        }
    }

    public float DistanceAlong(Vector2 spot) => Vector2.Dot(spot - Start, Polar(Bearing, 1));

    public (float Across, float Along) DistanceFromCentre(Vector2 spot)
    {
        float across = Vector2.Dot(spot - Start, Polar(Bearing + 90, 1));
        float along = DistanceAlong(spot) - Length / 2;
        return (MathF.Abs(across), MathF.Abs(along));
    }

    /// <summary>Returns the distance from the edge of the passage. Negative for positions inside.</summary>
    public float DistanceOutside(Vector2 spot)
    {
        var fromCentre = DistanceFromCentre(spot);
        return MathF.Max(fromCentre.Across - HalfWidth, fromCentre.Along - Length / 2);
    }

    public float HeightAt(float along, bool withArch = true)
    {
        float share = Math.Clamp((along - SlopeStart) / (SlopeEnd - SlopeStart), 0, 1);
        float arch = IsBridge && withArch ? ArchHeight * 4 * share * (1 - share) : 0;
        return StartHeight + Rise * share + arch;
    }

    /// <summary>
    /// "along" is the distance from the start of the passage, and "across" the distance to the right of its middle
    /// line.
    /// </summary>
    public Vector2 PointAt(float along, float across = 0) =>
        Start + Polar(Bearing, along) + Polar(Bearing + 90, across);

    public Polygon Section(float from, float to) =>
        new(PointAt(from, -HalfWidth), PointAt(to, -HalfWidth), PointAt(to, HalfWidth), PointAt(from, HalfWidth));
}

/// <summary>Flat ground beside a clearing, for a landmark such as a giant rose.</summary>
/// <param name="Bearing">Direction from the centre of the clearing, in degrees clockwise from north.</param>
/// <param name="Distance">Distance from the edge of the clearing to the centre of the flat ground, in metres.</param>
internal sealed record LandmarkSpot(Clearing Clearing, float Bearing, float Distance = 2.4f)
{
    public const float Radius = 3.2f;

    public Vector2 Centre => Clearing.Centre + Polar(Bearing, Clearing.Radius + Distance);

    public float Height => Clearing.Height;

    public Polygon Footprint => new(CornerAt(-3.1f, -2), CornerAt(-3.1f, 2), CornerAt(3.1f, 2), CornerAt(3.1f, -2));

    public float DistanceOutside(Vector2 spot) => Vector2.Distance(Centre, spot) - Radius;

    private Vector2 CornerAt(float across, float along) => Centre + Polar(Bearing + 90, across) + Polar(Bearing, along);
}

/// <summary>
/// Clearings that are connected by passages. No passage may lead south, because the camera shows little of the land
/// south of the players.
/// </summary>
internal sealed class Route
{
    private const float FirstRadius = 7.5f;
    private const float MiddleRadius = 7;
    private const float LastRadius = 9;

    /// <summary>
    /// Only add new routes at the end. The index of a route is the seed of its random scenery, so a new route in the
    /// middle would change the scenery of all routes after it. All angles are in degrees clockwise from north.
    /// </summary>
    public static readonly Route[] All =
    [
        new("fields", "fields_a", cliff: -90, Stairs(45, rise: 1.8f), Bridge(0)),
        new("fields", "fields_b", cliff: 45, Path(-45), Bridge(-90), Stairs(0, rise: 2)),
        new("ice", "ice_a", cliff: 90, Bridge(-45), Stairs(0, rise: 2)),
        new("ice", "ice_b", cliff: -45, Bridge(90), Stairs(45, rise: 1.6f), Path(0)),
        new("ember", "ember_a", cliff: -90, Bridge(0), Stairs(45, rise: 2)),
        new("ember", "ember_b", cliff: 45, Path(-90), Bridge(-45), Stairs(0, rise: 2)),
        new("dungeon", "dungeon_a", cliff: 90, Stairs(0, rise: 1.6f), Bridge(-45)),
        new("dungeon", "dungeon_b", cliff: -90, Bridge(0), Stairs(90, rise: -1.8f), Bridge(0)),
        new("tower", "tower_a", cliff: -45, Stairs(45, rise: 2), Stairs(45, rise: 2)),
        new("tower", "tower_b", cliff: 90, Bridge(-45), Stairs(0, rise: 2), Stairs(45, rise: 2)),
        new("fields", "march_wheat", cliff: 90, Path(45), Bridge(-45)),
        new("fields", "march_hollow", cliff: 0, Stairs(90, rise: -1.8f), Path(45)),
        new("fields", "march_camp", cliff: -90, Bridge(0), Path(45)),
        new("fields", "march_mill", cliff: 90, Path(-45), Bridge(0)),
        new("fields", "march_wood", cliff: -45, Path(-90), Path(0)),
        new("fields", "march_stones", cliff: 90, Stairs(-45, rise: 1.8f), Stairs(0, rise: 2)),
    ];

    private Route(string place, string name, float cliff, params Passage[] passages)
    {
        Place = place;
        Name = name;
        CliffBearing = cliff;
        Clearings = CentredOnOrigin(CreateClearings(passages));
        Passages = [.. passages.Zip(Clearings, StartAtEdgeOf)];
        var firstLandmark = FindFirstLandmarkSpot();
        LandmarkSpots = IsOfFirstChapter ? [firstLandmark] : [firstLandmark, new(Clearings[^1], Bearing: 0)];
    }

    private Route(string place)
    {
        Place = place;
        Name = place;
        Clearings = [new(Vector2.Zero, Radius: 12, Heading: 0, HasNoObstacles: true)];
        Passages = [];
        LandmarkSpots = [new LandmarkSpot(Clearings[0], Bearing: -38, Distance: 0.3f)];
    }

    /// <summary>
    /// Landscape of the route, which also determines the music: "fields", "ice", "ember", "dungeon" or "tower".
    /// </summary>
    public string Place { get; }

    /// <summary>Name of the route and of its files, such as "fields_a".</summary>
    public string Name { get; }

    public Clearing[] Clearings { get; }

    /// <summary>Empty for an arena, which has only one clearing.</summary>
    public Passage[] Passages { get; }

    public LandmarkSpot[] LandmarkSpots { get; }

    public float CliffBearing { get; }

    /// <summary>The position at which players can push monsters into a chasm.</summary>
    public Vector2 CliffEdge => Clearings[1].Centre + Polar(CliffBearing, Clearings[1].Radius);

    public Vector2 ChasmCentre => CliffEdge + Polar(CliffBearing, 4.5f);

    public Vector2 Start => Clearings[0].PointAt(180, distance: Passages is [] ? 4 : 5);

    private bool IsOfFirstChapter => Name.StartsWith("march_", StringComparison.Ordinal);

    public float HeightAt(Vector2 spot)
    {
        var passage = Array.Find(Passages, passage => passage.DistanceOutside(spot) < 0.01f);
        return passage != null
            ? passage.HeightAt(passage.DistanceAlong(spot))
            : Clearings.MinBy(clearing => clearing.DistanceOutside(spot))!.Height;
    }

    /// <summary>Returns a route with a single clearing, in which players fight all waves.</summary>
    public static Route ForArena(string place) => new(place);

    public static Route Get(string name) =>
        Array.Find(All, route => route.Name == name) ?? throw new InvalidDataException($"There is no route \"{name}\"");

    private static Passage Path(float bearing) => new(bearing, Length: 6.5f);

    private static Passage Stairs(float bearing, float rise) => new(bearing, Length: 8.5f, rise);

    private static Passage Bridge(float bearing) => new(bearing, Length: 9.5f, IsBridge: true);

    private static List<Clearing> CreateClearings(Passage[] passages)
    {
        List<Clearing> clearings = [new(Vector2.Zero, FirstRadius, Heading: 0)];
        foreach (var passage in passages)
        {
            var previous = clearings[^1];
            bool isLast = clearings.Count == passages.Length;
            float radius = isLast ? LastRadius : MiddleRadius;
            var centre = previous.Centre + Polar(passage.Bearing, previous.Radius + passage.Length + radius);
            clearings.Add(new(centre, radius, passage.Bearing, HasNoObstacles: isLast, previous.Height + passage.Rise));
        }

        return clearings;
    }

    private static Clearing[] CentredOnOrigin(List<Clearing> clearings)
    {
        var lowCorner = clearings.Select(clearing => clearing.Centre).Aggregate(Vector2.Min);
        var highCorner = clearings.Select(clearing => clearing.Centre).Aggregate(Vector2.Max);
        var centre = Vector2.Round((lowCorner + highCorner) / 2);
        float lowest = clearings.Min(clearing => clearing.Height);
        return
        [
            .. clearings.Select(clearing =>
                clearing with
                {
                    Centre = clearing.Centre - centre,
                    Height = clearing.Height - lowest,
                }
            ),
        ];
    }

    private static Passage StartAtEdgeOf(Passage passage, Clearing clearing) =>
        passage with
        {
            Start = clearing.Centre + Polar(passage.Bearing, clearing.Radius),
            StartHeight = clearing.Height,
        };

    private LandmarkSpot FindFirstLandmarkSpot()
    {
        float[] bearings = [-45, 45, 0, -90];
        return bearings
            .Where(bearing => bearing != Passages[0].Bearing)
            .Select(bearing => new LandmarkSpot(Clearings[0], bearing))
            .First(spot => spot.DistanceOutside(ChasmCentre) > 7);
    }
}
