using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>A place to fight on a route: an octagon of flat ground.</summary>
/// <param name="Centre">Position of its centre.</param>
/// <param name="Radius">Distance from the centre to the edges.</param>
/// <param name="Heading">Bearing in which players walk when they enter the clearing.</param>
/// <param name="HasNoObstacles">True if nothing stands inside that players have to walk around.</param>
/// <param name="Height">Height of the ground.</param>
internal sealed record Clearing(
    Vector2 Centre,
    float Radius,
    float Heading,
    bool HasNoObstacles = false,
    float Height = 0
)
{
    /// <summary>Radius of the largest obstacle that can stand in a clearing.</summary>
    public const float ObstacleRadius = 1.6f;

    public Polygon Outline => Polygon.Regular(sides: 8, Radius, Centre);

    /// <summary>Positions of the two obstacles inside the clearing.</summary>
    public Vector2[] Obstacles => HasNoObstacles ? [] : [PointAt(-70, Radius * 0.56f), PointAt(115, Radius * 0.56f)];

    /// <summary>
    /// Returns the position at this bearing and distance from the centre. The bearing is relative to
    /// <see cref="Heading"/>: at 180 is the side from which players have come.
    /// </summary>
    public Vector2 PointAt(float bearing, float distance) => Centre + Polar(Heading + bearing, distance);

    /// <summary>Returns how far a position is outside of the octagon. Negative values are inside.</summary>
    public float DistanceOutside(Vector2 spot)
    {
        var offset = Vector2.Abs(spot - Centre);
        float straightDistance = MathF.Max(offset.X, offset.Y);
        float diagonalDistance = (offset.X + offset.Y) / MathF.Sqrt(2);
        return MathF.Max(straightDistance, diagonalDistance) - Radius;
    }
}

/// <summary>
/// The straight path, stairs or arched bridge from the edge of one clearing to the next. Near its start is a gate.
/// </summary>
/// <param name="Bearing">Direction in which it leads.</param>
/// <param name="Length">Length in metres.</param>
/// <param name="Rise">Height of its end above its start.</param>
/// <param name="IsBridge">True if it is an arch with a chasm below.</param>
internal sealed record Passage(float Bearing, float Length, float Rise = 0, bool IsBridge = false)
{
    /// <summary>Half of the walkable width, in metres.</summary>
    public const float HalfWidth = 1.8f;

    /// <summary>
    /// The walkable ground has a gap at the gate, from this many metres after the start of the passage. An open gate
    /// brings the ground that fills the gap.
    /// </summary>
    public const float GapStart = 0.4f;

    /// <summary>Where the gap at the gate ends, in metres after the start.</summary>
    public const float GapEnd = 2;

    /// <summary>Where the slope begins, in metres after the start. The ground is level until then.</summary>
    public const float SlopeStart = 2.2f;

    /// <summary>Length of the level ground at the end of the passage.</summary>
    private const float LandingLength = 1.2f;

    /// <summary>Height of the middle of a bridge above its ends.</summary>
    private const float ArchHeight = 0.75f;

    /// <summary>Position where the passage begins, at the edge of the clearing before.</summary>
    public Vector2 Start { get; init; }

    public float StartHeight { get; init; }

    public Vector2 GatePosition => PointAt((GapStart + GapEnd) / 2);

    /// <summary>Where the slope ends, in metres after the start.</summary>
    public float SlopeEnd => Length - LandingLength;

    /// <summary>The ground behind the gate. It is divided so that each piece is nearly flat.</summary>
    public IEnumerable<Polygon> WalkableAreas
    {
        get
        {
            int cutsOfSlope = IsBridge ? 7 : 2;
            float[] cuts = [GapEnd, .. EvenlySpaced(SlopeStart, SlopeEnd, cutsOfSlope), Length];
            return cuts.Zip(cuts.Skip(1), (from, to) => Section(from, to));
        }
    }

    /// <summary>Returns how many metres after the start of the passage a position is.</summary>
    public float DistanceAlong(Vector2 spot) => Vector2.Dot(spot - Start, Polar(Bearing, 1));

    /// <summary>
    /// Returns the distance of a position from the middle of the passage: x is across it, y along it.
    /// </summary>
    public Vector2 DistanceFromCentre(Vector2 spot)
    {
        float across = Vector2.Dot(spot - Start, Polar(Bearing + 90, 1));
        return Vector2.Abs(new(across, DistanceAlong(spot) - Length / 2));
    }

    /// <summary>Returns how far a position is outside of the walkable rectangle. Negative values are inside.</summary>
    public float DistanceOutside(Vector2 spot)
    {
        var fromCentre = DistanceFromCentre(spot);
        return MathF.Max(fromCentre.X - HalfWidth, fromCentre.Y - Length / 2);
    }

    /// <summary>Returns the height of the ground at this many metres after the start.</summary>
    public float HeightAt(float along, bool withArch = true)
    {
        float share = Math.Clamp((along - SlopeStart) / (SlopeEnd - SlopeStart), 0, 1);
        float arch = IsBridge && withArch ? ArchHeight * 4 * share * (1 - share) : 0;
        return StartHeight + Rise * share + arch;
    }

    /// <summary>Returns the position this many metres after the start, and to the right of the middle line.</summary>
    public Vector2 PointAt(float along, float across = 0) =>
        Start + Polar(Bearing, along) + Polar(Bearing + 90, across);

    /// <summary>Returns the rectangle between two distances from the start.</summary>
    public Polygon Section(float from, float to) =>
        new(PointAt(from, -HalfWidth), PointAt(to, -HalfWidth), PointAt(to, HalfWidth), PointAt(from, HalfWidth));
}

/// <summary>Flat ground beside a clearing, on which the chapter's landmark stands. It faces the fight.</summary>
/// <param name="Clearing">The clearing beside which it is.</param>
/// <param name="Bearing">Direction from the centre of the clearing.</param>
/// <param name="Distance">Distance of its centre from the edge of the clearing.</param>
internal sealed record LandmarkSpot(Clearing Clearing, float Bearing, float Distance = 2.4f)
{
    public const float Radius = 3.2f;

    public Vector2 Centre => Clearing.Centre + Polar(Bearing, Clearing.Radius + Distance);

    public float Height => Clearing.Height;

    /// <summary>The obstacle that the landmark is for players, if it stands on walkable ground.</summary>
    public Polygon Footprint => new(CornerAt(-3.1f, -2), CornerAt(-3.1f, 2), CornerAt(3.1f, 2), CornerAt(3.1f, -2));

    /// <summary>Returns how far a position is outside of the flat ground. Negative values are inside.</summary>
    public float DistanceOutside(Vector2 spot) => Vector2.Distance(Centre, spot) - Radius;

    private Vector2 CornerAt(float across, float along) => Centre + Polar(Bearing + 90, across) + Polar(Bearing, along);
}

/// <summary>
/// The ground plan of a route, on which both its scenery and the levels of the campaign are based: clearings that are
/// connected by passages. No passage leads south, because players would walk towards the camera.
/// </summary>
internal sealed class Route
{
    private const float FirstRadius = 7.5f;
    private const float MiddleRadius = 7;
    private const float LastRadius = 9;

    /// <summary>
    /// All routes. The first argument is the kind of place. The cliff is the bearing of <see cref="CliffEdge"/>. The
    /// position in this list is the seed of a route's scenery, so add new routes at the end.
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
        Clearings = CentredOnOrigin(ConnectClearings(passages));
        Passages = [.. passages.Zip(Clearings, StartAtEdgeOf)];
        var firstLandmark = FindFirstLandmarkSpot();
        LandmarkSpots = IsOfFirstChapter ? [firstLandmark] : [firstLandmark, new(Clearings[^1], Bearing: 0)];
    }

    /// <summary>Creates a route that is a single arena.</summary>
    private Route(string place)
    {
        Place = place;
        Name = place;
        Clearings = [new(Vector2.Zero, Radius: 12, Heading: 0, HasNoObstacles: true)];
        Passages = [];
        LandmarkSpots = [new LandmarkSpot(Clearings[0], Bearing: -38, Distance: 0.3f)];
    }

    /// <summary>The kind of place: "fields", "ice", "ember", "dungeon" or "tower".</summary>
    public string Place { get; }

    /// <summary>Name of the route's model and templates.</summary>
    public string Name { get; }

    public Clearing[] Clearings { get; }

    /// <summary>The passages between the clearings, one fewer than these. Empty for an arena.</summary>
    public Passage[] Passages { get; }

    /// <summary>
    /// Where the landmark of a chapter is shown: beside the first clearing and behind the last one. Further away, it
    /// would be above the picture of the follow camera. Routes of the first chapter end at landmarks of their own, so
    /// they only have the first one.
    /// </summary>
    public LandmarkSpot[] LandmarkSpots { get; }

    /// <summary>Bearing of <see cref="CliffEdge"/> from the centre of the second clearing.</summary>
    public float CliffBearing { get; }

    /// <summary>The edge of the second clearing where players can push monsters into a chasm.</summary>
    public Vector2 CliffEdge => Clearings[1].Centre + Polar(CliffBearing, Clearings[1].Radius);

    /// <summary>The centre of the chasm behind <see cref="CliffEdge"/>.</summary>
    public Vector2 ChasmCentre => CliffEdge + Polar(CliffBearing, 4.5f);

    /// <summary>Position at which players arrive.</summary>
    public Vector2 Start => Clearings[0].PointAt(180, distance: Passages is [] ? 4 : 5);

    private bool IsOfFirstChapter => Name.StartsWith("march_", StringComparison.Ordinal);

    /// <summary>Returns the height of the walkable ground at a position.</summary>
    public float HeightAt(Vector2 spot)
    {
        var passage = Array.Find(Passages, passage => passage.DistanceOutside(spot) < 0.01f);
        return passage != null
            ? passage.HeightAt(passage.DistanceAlong(spot))
            : Clearings.MinBy(clearing => clearing.DistanceOutside(spot))!.Height;
    }

    /// <summary>
    /// Returns the ground plan of the arena in this kind of place, where all waves come to one clearing.
    /// </summary>
    public static Route ForArena(string place) => new(place);

    public static Route Get(string name) =>
        Array.Find(All, route => route.Name == name) ?? throw new InvalidDataException($"There is no route \"{name}\"");

    private static Passage Path(float bearing) => new(bearing, Length: 6.5f);

    private static Passage Stairs(float bearing, float rise) => new(bearing, Length: 8.5f, rise);

    private static Passage Bridge(float bearing) => new(bearing, Length: 9.5f, IsBridge: true);

    /// <summary>Places a clearing at the end of each passage, beginning with a first one at the origin.</summary>
    private static List<Clearing> ConnectClearings(Passage[] passages)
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

    /// <summary>
    /// Moves all clearings so that the route is centred on the origin and its lowest ground has height 0.
    /// </summary>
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

    /// <summary>
    /// Chooses a side of the first clearing that leads neither to the first passage nor into the chasm. Sides beside
    /// the fight are better than the one behind it.
    /// </summary>
    private LandmarkSpot FindFirstLandmarkSpot()
    {
        float[] bearings = [-45, 45, 0, -90];
        return bearings
            .Where(bearing => bearing != Passages[0].Bearing)
            .Select(bearing => new LandmarkSpot(Clearings[0], bearing))
            .First(spot => spot.DistanceOutside(ChasmCentre) > 7);
    }
}
