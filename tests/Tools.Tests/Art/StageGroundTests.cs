using System.Runtime.CompilerServices;
using System.Xml.Linq;
using Orvane.Art;
using Orvane.Game;

namespace Orvane.Tools.Tests;

/// <summary>Tests the walkable ground of the generated places, and what stands on it.</summary>
public sealed class StageGroundTests : IDisposable
{
    // An arena is a circle around the origin.
    private const float ArenaRadius = 14;

    private static readonly string[] ArenaNames = ["fields", "ice", "ember", "dungeon", "tower"];

    private static readonly string[] RoutesOfFirstChapter = ["wheat", "hollow", "camp", "mill", "wood", "stones"];

    private readonly TestClient client = new();

    static StageGroundTests() => RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);

    public static TheoryData<string> Arenas => [.. ArenaNames];

    public static TheoryData<string> TownAndArenas => ["town", .. ArenaNames];

    /// <summary>The arenas, the two routes that belong to each of them, and other places where heroes fight.</summary>
    public static TheoryData<string> FightingPlaces =>
        [
            .. ArenaNames.SelectMany(arena => new[] { arena, $"{arena}_a", $"{arena}_b" }),
            .. RoutesOfFirstChapter.Select(route => $"march_{route}"),
            "battlefield",
        ];

    public void Dispose() => client.Dispose();

    [Theory]
    [MemberData(nameof(Arenas))]
    public void Heroes_can_walk_straight_to_the_edge_of_an_arena(string name)
    {
        var start = Show(name).FindDescendant("start")!.Position;
        var edge = PointsOnCircle(centre: Vector3.Zero, ArenaRadius);

        Assert.All(edge, point => AssertCanWalkStraight(start, point));
    }

    /// <summary>The stages in these arenas are written by hand. The build checks all others.</summary>
    [Theory]
    [InlineData("fields")]
    [InlineData("dungeon")]
    public void Heroes_can_walk_straight_to_all_units_of_a_stage(string name)
    {
        var start = Show(name).FindDescendant("start")!.Position;
        var stages = ReadTable("stage.csv").FindAll(stage => stage["strScenePath"] == $"stage_{name}");

        // In some stages, the heroes begin at another place of the arena.
        Assert.All(stages, stage => AssertCanWalkStraight(start, FindFirstPlaceOfHero(stage)));

        var placesOfUnits = FindPlacesOfUnits(stages);
        Assert.NotEmpty(placesOfUnits);
        Assert.All(placesOfUnits, place => AssertCanWalkStraight(start, place));
    }

    [Theory]
    [MemberData(nameof(TownAndArenas))]
    public void All_ground_can_be_reached_from_the_start(string name)
    {
        var start = Show(name).FindDescendant("start")!.Position;
        var ground = FindPointsOnGround();

        // Make sure that the test has found the ground at all.
        Assert.True(ground.Count >= 1000);

        var path = new NavPath();
        Assert.All(ground, point =>
        {
            Assert.True(Navigation.TryFindPath(start, point, path));
            Assert.Equal(NavPathResult.Complete, path.Result);
        });
    }

    /// <summary>Heroes can go everywhere on the walkable ground, so they would walk through such an object.</summary>
    [Theory]
    [MemberData(nameof(TownAndArenas))]
    public void No_solid_object_stands_on_the_walkable_ground(string name)
    {
        foreach (var solidObject in Show(name).FindAll<MeshRenderer>().Where(IsSolid))
        {
            var pointInTheWay = FindPointInTheWay(solidObject);
            Assert.True(pointInTheWay == null, $"{solidObject.Owner.Name} stands at {pointInTheWay}.");
        }
    }

    [Theory]
    [MemberData(nameof(FightingPlaces))]
    public void Units_that_lie_on_the_ground_are_almost_never_hidden_by_scenery(string name)
    {
        var scenery = Show($"{name}_land");
        var places = FindPlacesForUnits(name).ToList();
        var hiddenPlaces = FindHiddenPlaces(name, places, scenery);

        // There is one place every half metre. Fewer or more than this would mean that the test looks at a wrong area.
        Assert.InRange(places.Count, 500, 5000);

        // A tree or a rock may hide a unit that lies directly behind it, but only 0.3 % of all places.
        float hiddenShare = (float)hiddenPlaces.Count / places.Count;
        Assert.True(hiddenShare <= 0.003f, $"{hiddenShare:P1} are hidden, such as {hiddenPlaces.FirstOrDefault()}");
    }

    /// <summary>In all territories, units appear at the same places, so there must be ground for them.</summary>
    [Fact]
    public void All_six_territories_have_the_same_walkable_ground()
    {
        string? firstGround = ReadGround(territory: 1);

        Assert.NotNull(firstGround);
        for (int territory = 2; territory <= 6; territory++)
            Assert.Equal(firstGround, ReadGround(territory));
    }

    [Fact]
    public void Every_NPC_of_the_town_stands_on_walkable_ground()
    {
        var town = Show("town");

        // The last value of the enumeration is the number of NPCs, and no NPC itself.
        var npcs = Enum.GetValues<KQ_ContentsMoveNPCType>().Where(npc => npc != KQ_ContentsMoveNPCType.count);
        foreach (var npc in npcs)
        {
            var position = town.FindDescendant($"npc_{npc}")!.Position;
            Assert.True(IsOnGround(position, tolerance: 0.001f), $"{npc} does not stand on the ground.");
        }
    }

    [Fact]
    public void Nobody_can_walk_into_the_statue_of_the_town()
    {
        var statue = Show("town").FindDescendant("sculpture_pos")!;

        // There is no walkable ground within a metre of its middle.
        Assert.False(IsOnGround(statue.Position, tolerance: 1));
    }

    private static void AssertCanWalkStraight(Vector3 start, Vector3 end)
    {
        bool isBlocked = Navigation.IsBlocked(start, end, out var stop);
        Assert.False(isBlocked, $"The way to {end} is blocked at {stop}.");
        Near.Equal(end, stop, within: 0.01f);
    }

    private static bool IsOnGround(Vector3 point, float tolerance) =>
        Navigation.TryFindNearest(point with { Y = 0 }, tolerance, out _);

    /// <summary>Returns where the heroes are when a stage begins.</summary>
    private static Vector3 FindFirstPlaceOfHero(Dictionary<string, string> stage) =>
        new(0, 0, ParseNumber(stage["fStartZ"]));

    /// <summary>Units appear at random places in circles. Returns points on the edges of these circles.</summary>
    private static List<Vector3> FindPlacesOfUnits(List<Dictionary<string, string>> stages)
    {
        var levels = stages.Select(stage => stage["strChartPath"]).ToHashSet();
        return ReadTable("levels/spawn.csv")
            .Where(spawn => levels.Contains(spawn["level"]))
            .SelectMany(spawn =>
            {
                var centre = new Vector3(ParseNumber(spawn["fPosX"]), 0, ParseNumber(spawn["fPosZ"]));
                return PointsOnCircle(centre, ParseNumber(spawn["fRadius"]));
            })
            .ToList();
    }

    /// <summary>Returns points of the walkable ground that are up to 22 metres away from the middle.</summary>
    private static List<Vector3> FindPointsOnGround()
    {
        var points = new List<Vector3>();
        for (float radius = 0.5f; radius <= 22; radius += 0.5f)
            points.AddRange(PointsOnCircle(Vector3.Zero, radius).Where(point => IsOnGround(point, tolerance: 0.001f)));
        return points;
    }

    /// <summary>
    /// Returns a point of the object that is above walkable ground, or null if there is none. Heroes can step over low
    /// objects, and walk under high ones.
    /// </summary>
    private static Vector3? FindPointInTheWay(MeshRenderer renderer)
    {
        foreach (var point in PointsOnEdges(renderer))
        {
            if (point.Y is > 0.35f and < 1.7f && IsOnGround(point, tolerance: 0.3f))
                return point;
        }

        return null;
    }

    /// <summary>Returns the places at which the scenery hides a lying unit from the camera.</summary>
    private static List<Vector3> FindHiddenPlaces(string name, List<Vector3> places, SceneObject scenery)
    {
        // The camera looks north from behind the hero. On the battlefield, the teams look from the east and the west.
        var toCamera = new Vector3(0, 7.3f, -9.4f);
        int[] cameraAngles = name == "battlefield" ? [90, 270] : [0];
        var directions = cameraAngles
            .Select(angle => Vector3.Transform(toCamera, Rotations.FromEuler(new Vector3(0, angle, 0))))
            .ToList();
        var middleOfBody = new Vector3(0, 0.35f, 0);
        var obstacles = new AmbientOcclusion(CopySolidObjects(scenery));
        return places.FindAll(IsHidden);

        bool IsHidden(Vector3 place) =>
            directions.Exists(direction =>
                obstacles.IsHidden(
                    place + middleOfBody,
                    Vector3.Normalize(direction - middleOfBody),
                    direction.Length()
                )
            );
    }

    /// <summary>Returns the walkable ground of a territory as it is written in its layout.</summary>
    private static string? ReadGround(int territory)
    {
        string folder = Path.Combine(Repository.Root, "content", "generated", "templates", "Prefabs", "Places");
        var land = XElement.Load(Path.Combine(folder, $"keep_{territory}_land.xml"));
        return (string?)land.Element("NavSurface")!.Attribute("Polygons");
    }

    /// <summary>True if heroes cannot walk through the object.</summary>
    private static bool IsSolid(MeshRenderer renderer) =>
        !renderer.IsDetail && renderer.Materials[0]!.Shading == Shading.Lit;

    /// <summary>Copies all triangles of solid objects into one shape.</summary>
    private static Shape CopySolidObjects(SceneObject place)
    {
        var shape = new Shape();
        foreach (var renderer in place.FindAll<MeshRenderer>().Where(IsSolid))
        {
            foreach (var corners in renderer.Mesh!.Chunks.SelectMany(chunk => TrianglesOf(renderer, chunk)))
                shape.Triangle(shape.VertexAt(corners[0]), shape.VertexAt(corners[1]), shape.VertexAt(corners[2]));
        }

        return shape;
    }

    /// <summary>
    /// Returns a point of the ground every half metre. In an arena, units appear only inside of the circle.
    /// </summary>
    private static IEnumerable<Vector3> FindPlacesForUnits(string name)
    {
        bool isArena = ArenaNames.Contains(name);
        for (float x = -30; x <= 30; x += 0.5f)
        {
            for (float z = -40; z <= 40; z += 0.5f)
            {
                var point = new Vector3(x, 0, z);
                bool isInside = !isArena || point.Length() < ArenaRadius;
                if (isInside && TryFindGroundAbove(point, out var ground))
                    yield return ground;
            }
        }
    }

    /// <summary>Searches the ground up to a height of 4 m, because some routes lead uphill.</summary>
    private static bool TryFindGroundAbove(Vector3 point, out Vector3 ground)
    {
        for (int height = 0; height < 5; height++)
        {
            bool isNear = Navigation.TryFindNearest(point + new Vector3(0, height, 0), within: 0.6f, out ground);
            bool isExactlyAbove = isNear && Vector3.Distance(ground, point with { Y = ground.Y }) < 0.01f;
            if (isExactlyAbove)
                return true;
        }

        ground = default;
        return false;
    }

    private static IEnumerable<Vector3[]> TrianglesOf(MeshRenderer renderer, MeshChunk chunk) =>
        chunk.Levels[0].Indices.Select(index => renderer.ToWorld(chunk.Levels[0].Vertices[index])).Chunk(3);

    /// <summary>
    /// Returns the corners of all triangles within 25 m, and points between them. A pole has corners only at the ground
    /// and above the head.
    /// </summary>
    private static IEnumerable<Vector3> PointsOnEdges(MeshRenderer renderer)
    {
        const int PointsPerEdge = 4;
        foreach (var chunk in renderer.Mesh!.Chunks)
        {
            if (chunk.Bounds.Transformed(renderer.Owner.WorldMatrix).DistanceTo(Vector3.Zero) >= 25)
                continue;

            foreach (var corners in TrianglesOf(renderer, chunk))
            {
                for (int corner = 0; corner < 3; corner++)
                {
                    for (int point = 0; point < PointsPerEdge; point++)
                    {
                        var nextCorner = corners[(corner + 1) % 3];
                        yield return Vector3.Lerp(corners[corner], nextCorner, (float)point / PointsPerEdge);
                    }
                }
            }
        }
    }

    private static IEnumerable<Vector3> PointsOnCircle(Vector3 centre, float radius)
    {
        const int PointCount = 90;
        for (int i = 0; i < PointCount; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / PointCount);
            yield return centre + new Vector3(sin, 0, cos) * radius;
        }
    }

    private static float ParseNumber(string cell) => cell == "" ? 0 : float.Parse(cell);

    /// <summary>Returns the rows of a table, each with its cells by the names of their columns.</summary>
    private static List<Dictionary<string, string>> ReadTable(string file)
    {
        string path = Path.Combine(Repository.Root, "content", "tables", file);
        var lines = File.ReadLines(path).Where(line => !line.StartsWith('#')).Select(line => line.Split(',')).ToList();
        string[] columns = lines[0];
        return lines.Skip(1).Select(cells => columns.Zip(cells).ToDictionary()).ToList();
    }

    /// <summary>Creates a place. Only the bundles that the game opens for it are open.</summary>
    private SceneObject Show(string name)
    {
        OpenBundle("default");
        OpenBundle("sound");
        string group = name.Split('_')[0];
        if (group != "town")
        {
            bool belongsToCampaign = ArenaNames.Contains(group) || group == "march";
            OpenBundle(belongsToCampaign ? $"place_{group}" : $"stage_{group}");
        }

        var place = Assets.Find<SceneObject>($"Prefabs/Places/{name}")!.Clone();
        client.Step();
        return place;
    }

    private static void OpenBundle(string name) => Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", name));
}
