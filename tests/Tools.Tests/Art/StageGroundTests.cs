using System.Runtime.CompilerServices;
using System.Xml.Linq;
using Orvane.Art;
using Orvane.Game;

namespace Orvane.Tools.Tests;

public sealed class StageGroundTests : IDisposable
{
    private const float StageRadius = 14;

    private static readonly string[] Kinds = ["fields", "ice", "ember", "dungeon", "tower"];

    /// <summary>Names of the routes in the first chapter.</summary>
    private static readonly string[] Walks = ["wheat", "hollow", "camp", "mill", "wood", "stones"];

    /// <summary>Offset from the hero's feet to the follow camera, at the pitch that stages use.</summary>
    private static readonly Vector3 ToCamera = new(0, 7.3f, -9.4f);

    private readonly TestClient client = new();

    static StageGroundTests() => RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);

    public static TheoryData<string> Stages => [.. Kinds];

    /// <summary>
    /// Each arena with the routes of its kind, and the battlefield, which the two teams see from opposite ends.
    /// </summary>
    public static TheoryData<string> Grounds =>
        [
            .. Kinds.SelectMany(kind => new[] { kind, $"{kind}_a", $"{kind}_b" }),
            .. Walks.Select(walk => $"march_{walk}"),
            "battlefield",
        ];

    public static TheoryData<string> Places => ["town", "fields", "ice", "ember", "dungeon", "tower"];

    public void Dispose() => client.Dispose();

    [Theory]
    [MemberData(nameof(Stages))]
    public void A_stage_has_walkable_ground_wherever_the_tables_place_units(string name)
    {
        var start = Show(name).FindDescendant("start")!.Position;
        var levels = Table("stage.csv")
            .Where(stage => stage["strScenePath"] == $"stage_{name}")
            .ToDictionary(stage => stage["strChartPath"]);
        var spawns = Table("levels/spawn.csv").Where(spawn => levels.ContainsKey(spawn["level"])).ToList();
        var spots = spawns
            .SelectMany(spawn =>
                Circle(new(Number(spawn["fPosX"]), 0, Number(spawn["fPosZ"])), Number(spawn["fRadius"]))
            )
            .Concat(levels.Values.Select(stage => Vector3.UnitZ * Number(stage["fStartZ"])))
            .Concat(Circle(Vector3.Zero, StageRadius));

        // The other arenas are used only by generated levels. The table rules check the spawns of those levels.
        Assert.True(name != "fields" || spawns.Count > 0);
        Assert.All(spots, spot =>
            Assert.False(Navigation.IsBlocked(start, spot, out var stop) || Vector3.Distance(stop, spot) > 0.01f)
        );
    }

    [Theory]
    [MemberData(nameof(Places))]
    public void All_ground_can_be_reached_from_the_start(string name)
    {
        var start = Show(name).FindDescendant("start")!.Position;
        var path = new NavPath();
        var spots = Enumerable
            .Range(1, 44)
            .SelectMany(ring => Circle(Vector3.Zero, ring * 0.5f))
            .Where(spot => IsOnGround(spot, 0.001f))
            .ToList();

        Assert.InRange(spots.Count, 1000, 4000);
        Assert.All(spots, spot =>
            Assert.True(Navigation.TryFindPath(start, spot, path) && path.Result == NavPathResult.Complete)
        );
    }

    [Theory]
    [MemberData(nameof(Places))]
    public void No_solid_object_stands_on_the_walkable_ground(string name)
    {
        var solid = Show(name).FindAll<MeshRenderer>().Where(IsSolid);

        var inTheWay = solid.SelectMany(renderer =>
            PointsOn(renderer)
                .Where(point => point.Y is > 0.35f and < 1.7f && IsOnGround(point, 0.3f))
                .Take(1)
                .Select(point => $"{renderer.Owner.Name} at {point}")
        );

        Assert.Empty(inTheWay);
    }

    [Theory]
    [MemberData(nameof(Grounds))]
    public void Knocked_down_units_are_almost_never_hidden_by_scenery(string name)
    {
        var scenery = new Shape();
        foreach (var renderer in Show($"{name}_land").FindAll<MeshRenderer>().Where(IsSolid))
        {
            foreach (var corners in renderer.Mesh!.Chunks.SelectMany(chunk => TrianglesOf(renderer, chunk)))
            {
                scenery.Triangle(
                    scenery.VertexAt(corners[0]),
                    scenery.VertexAt(corners[1]),
                    scenery.VertexAt(corners[2])
                );
            }
        }

        var blockers = new AmbientOcclusion(scenery);
        var body = Vector3.UnitY * 0.35f;
        var cameras = (name == "battlefield" ? new[] { 90, 270 } : [0])
            .Select(yaw => Vector3.Transform(ToCamera, Rotations.FromEuler(new Vector3(0, yaw, 0))))
            .ToList();
        var spots = GroundOf(name).ToList();
        var hidden = spots.FindAll(spot =>
            cameras.Exists(camera => blockers.IsHidden(spot + body, Vector3.Normalize(camera - body), camera.Length()))
        );

        // An obstacle in a clearing may hide a body directly behind it.
        Assert.InRange(spots.Count, 500, 5000);
        Assert.True(
            hidden.Count <= spots.Count * 0.003f,
            $"{hidden.Count} of {spots.Count}, such as {hidden.FirstOrDefault()}"
        );
    }

    /// <summary>All territories share one battle plan, so their ground must be the same.</summary>
    [Fact]
    public void All_territories_have_the_same_walkable_ground() =>
        Assert.Single(
            Enumerable
                .Range(1, 6)
                .Select(number =>
                    XElement.Load(
                        Path.Combine(
                            Repository.Root,
                            "content",
                            "generated",
                            "templates",
                            "Prefabs",
                            "Places",
                            $"keep_{number}_land.xml"
                        )
                    )
                )
                .Select(land => (string?)land.Element("NavSurface")!.Attribute("Polygons"))
                .Distinct()
        );

    [Fact]
    public void The_town_has_a_position_for_every_NPC_and_for_the_statue()
    {
        var town = Show("town");

        foreach (
            var kind in Enum.GetValues<KQ_ContentsMoveNPCType>().Where(kind => kind != KQ_ContentsMoveNPCType.count)
        )
        {
            Assert.True(IsOnGround(town.FindDescendant($"npc_{kind}")!.Position, 0.001f), kind.ToString());
        }
        Assert.False(IsOnGround(town.FindDescendant("sculpture_pos")!.Position, 1));
    }

    private static bool IsOnGround(Vector3 point, float within) =>
        Navigation.TryFindNearest(point with { Y = 0 }, within, out _);

    private static bool IsSolid(MeshRenderer renderer) =>
        !renderer.IsDetail && renderer.Materials[0]!.Shading == Shading.Lit;

    /// <summary>
    /// Returns a point every half metre. In an arena, the points reach as far out as figures are placed.
    /// </summary>
    private static IEnumerable<Vector3> GroundOf(string name) =>
        from column in Enumerable.Range(-60, 121)
        from row in Enumerable.Range(-80, 161)
        let spot = new Vector3(column, 0, row) / 2
        where name.Contains('_') || name == "battlefield" || spot.Length() < StageRadius
        select HeightsAt(spot) into heights
        where heights.Count > 0
        select heights[0];

    private static List<Vector3> HeightsAt(Vector3 spot)
    {
        List<Vector3> found = [];
        for (int height = 0; height < 5; height++)
        {
            if (
                Navigation.TryFindNearest(spot + Vector3.UnitY * height, 0.6f, out var at)
                && Vector3.Distance(at, spot with { Y = at.Y }) < 0.01f
            )
            {
                found.Add(at);
            }
        }

        return found;
    }

    private static IEnumerable<Vector3[]> TrianglesOf(MeshRenderer renderer, MeshChunk chunk) =>
        chunk.Levels[0].Indices.Select(index => renderer.ToWorld(chunk.Levels[0].Vertices[index])).Chunk(3);

    private static float Number(string cell) => cell == "" ? 0 : float.Parse(cell);

    private static IEnumerable<Vector3> Circle(Vector3 centre, float radius) =>
        Enumerable
            .Range(0, 90)
            .Select(step =>
                centre + new Vector3(MathF.Sin(step * MathF.Tau / 90), 0, MathF.Cos(step * MathF.Tau / 90)) * radius
            );

    // Returns points along the edges too, because a pole has corners only at the ground and above the head.
    private static IEnumerable<Vector3> PointsOn(MeshRenderer renderer) =>
        from chunk in renderer.Mesh!.Chunks
        where chunk.Bounds.Transformed(renderer.Owner.WorldMatrix).DistanceTo(Vector3.Zero) < 25
        from triangle in TrianglesOf(renderer, chunk)
        from step in Enumerable.Range(0, 12)
        select Vector3.Lerp(triangle[step / 4], triangle[(step / 4 + 1) % 3], step % 4 / 4f);

    private static List<Dictionary<string, string>> Table(string file)
    {
        var lines = File.ReadLines(Path.Combine(Repository.Root, "content", "tables", file))
            .Where(line => line[0] != '#')
            .ToList();
        return [.. lines.Skip(1).Select(line => lines[0].Split(',').Zip(line.Split(',')).ToDictionary())];
    }

    // Shows a place while no bundle of another place is open, as in the game.
    private SceneObject Show(string name)
    {
        string kind = name.Split('_')[0];
        string own = Kinds.Contains(kind) || kind == "march" ? $"place_{kind}" : $"stage_{kind}";
        foreach (string bundle in (string[])["default", "sound", .. name == "town" ? [] : new[] { own }])
            Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", bundle));
        var place = Assets.Find<SceneObject>($"Prefabs/Places/{name}")!.Clone();
        client.Step();
        return place;
    }
}
