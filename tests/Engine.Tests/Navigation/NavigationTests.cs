namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how agents find their way over walkable ground, and how they avoid each other. Points are written as "x z", in
/// metres.
/// </summary>
public sealed class NavigationTests : IDisposable
{
    // Seen from above, with z pointing up:
    //
    //   10  ██      ██    ██   island
    //    8  ██      ██    ██
    //       ██      ██
    //    2  ██████████
    //    0  ██████████
    //       0 2     8 10  14 16
    private const string HorseshoeAndIsland = """
        0 0 0, 10 0 0, 10 0 2, 0 0 2;
        0 0 2, 2 0 2, 2 0 10, 0 0 10;
        8 0 10, 10 0 10, 10 0 2, 8 0 2;
        14 0 8, 16 0 8, 16 0 10, 14 0 10
        """;

    /// <summary>A square with sides of 40 metres around the origin.</summary>
    private const string Field = "-20 0 -20, 20 0 -20, 20 0 20, -20 0 20";

    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("1 1", "9 1", "1 1, 9 1")]
    // From one end of the horseshoe to the other, around its two inner corners.
    [InlineData("1 9", "9 9", "1 9, 2 2, 8 2, 9 9")]
    [InlineData("9 9", "1 1", "9 9, 8 2, 1 1")]
    [InlineData("2 2", "9 9", "2 2, 8 2, 9 9")]
    public void A_path_is_straight_except_at_the_corners_of_walls(string start, string goal, string expectedPath)
    {
        // Points are "x z". The ground is a horseshoe of 10 by 10 metres. Between its arms, from x = 2 to x = 8, it
        // ends at z = 2.
        AddGround(HorseshoeAndIsland);

        var path = FindPath(start, goal);

        Assert.Equal(NavPathResult.Complete, path.Result);
        Assert.Equal(expectedPath, Describe(path));
    }

    [Theory]
    // These goals are on the island, and outside of any ground.
    [InlineData("1 1", "15 9", "1 1, 8 2, 10 9")]
    [InlineData("1 1", "5 -9", "1 1, 5 0")]
    public void A_path_to_an_unreachable_goal_ends_at_the_nearest_reachable_point(
        string start,
        string goal,
        string expectedPath
    )
    {
        // Points are "x z". The ground is a horseshoe of 10 by 10 metres. Between its arms, from x = 2 to x = 8, it
        // ends at z = 2.
        AddGround(HorseshoeAndIsland);

        var path = FindPath(start, goal);

        Assert.Equal(NavPathResult.Partial, path.Result);
        Assert.Equal(expectedPath, Describe(path));
    }

    [Fact]
    public void There_is_no_path_from_a_start_far_from_any_ground()
    {
        AddGround(HorseshoeAndIsland);

        // All ground is between 0 and 16 on both axes.
        var path = FindPath("50 50", "1 1");

        Assert.Equal(NavPathResult.None, path.Result);
        Assert.Equal("", Describe(path));
    }

    [Theory]
    [InlineData("1 1", "1 9")]
    // Along the edge of the ground.
    [InlineData("0 0", "0 10")]
    public void A_straight_line_over_walkable_ground_is_free(string start, string end)
    {
        // Points are "x z". The ground is a horseshoe of 10 by 10 metres. Between its arms, from x = 2 to x = 8, it
        // ends at z = 2.
        AddGround(HorseshoeAndIsland);

        Assert.False(Navigation.IsBlocked(PointAt(start), PointAt(end), out var stop));
        Near.Equal(PointAt(end), stop);
    }

    [Theory]
    [InlineData("1 9", "9 9", "2 9")]
    [InlineData("5 1", "5 5", "5 2")]
    // These lines begin at a wall, and outside of the ground.
    [InlineData("5 2", "5 5", "5 2")]
    [InlineData("40 0", "1 1", "40 0")]
    public void A_straight_line_is_blocked_where_the_walkable_ground_ends(string start, string end, string expectedStop)
    {
        // Points are "x z". The ground is a horseshoe of 10 by 10 metres. Between its arms, from x = 2 to x = 8, it
        // ends at z = 2.
        AddGround(HorseshoeAndIsland);

        Assert.True(Navigation.IsBlocked(PointAt(start), PointAt(end), out var stop));
        Near.Equal(PointAt(expectedStop), stop);
    }

    [Fact]
    public void The_nearest_ground_can_be_above_or_below_a_point_but_not_too_far_away()
    {
        AddYardUnderBridge();

        // The ramp rises from 0 to 4 metres between x = 4 and x = 10, so it is 2 metres high here.
        Assert.True(Navigation.TryFindNearest(new Vector3(7, 2.5f, 1), within: 1, out var onRamp));
        Near.Equal(new Vector3(7, 2, 1), onRamp);

        // This point is 2 metres from the yard, and 2 metres from the bridge.
        var betweenYardAndBridge = new Vector3(1, 2, 3);
        Assert.False(Navigation.TryFindNearest(betweenYardAndBridge, within: 1.5f, out _));
    }

    [Fact]
    public void An_agent_under_a_bridge_walks_over_the_ramp_to_get_onto_it()
    {
        // The bridge is 4 metres above the yard, where the agent stands.
        AddYardUnderBridge();
        var agent = AddAgent("1 3");
        var pointOnBridge = new Vector3(1, 4, 3);

        agent.SetDestination(pointOnBridge);
        game.WaitFor(() => !agent.HasPath);

        Near.Equal(pointOnBridge, agent.Owner.Position, within: 0.05f);
    }

    [Fact]
    public void Ground_can_be_added_and_hidden_while_the_game_runs()
    {
        AddGround(HorseshoeAndIsland);
        // The gangway connects the horseshoe with the island, which begins at x = 14.
        var gangwayToIsland = AddGround("10 0 8, 14 0 8, 14 0 10, 10 0 10");
        Assert.False(Navigation.IsBlocked(PointAt("9 9"), PointAt("15 9"), out _));

        gangwayToIsland.SetActive(false);

        Assert.True(Navigation.IsBlocked(PointAt("9 9"), PointAt("15 9"), out _));
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 37)]
    [InlineData(3, 113)]
    public void Agents_reach_every_reachable_goal_in_a_random_maze_without_detours(int seed, float degreesOfMaze)
    {
        // The maze consists of square tiles with sides of one metre. About a quarter of them are missing.
        const int TilesPerSide = 14;
        var random = new Random(seed);
        List<(int X, int Z)> tiles = [];
        for (int i = 0; i < TilesPerSide * TilesPerSide; i++)
        {
            if (random.Next(100) < 72)
                tiles.Add((i % TilesPerSide, i / TilesPerSide));
        }

        var maze = AddGround(string.Join(';', tiles.Select(TwoTriangles)));
        maze.Euler = new Vector3(0, degreesOfMaze, 0);
        maze.Position = new Vector3(100, 3, -50);
        var agent = AddAgent("0 0");

        for (int trip = 0; trip < 60; trip++)
        {
            var startTile = tiles[random.Next(tiles.Count)];
            var goalTile = tiles[random.Next(tiles.Count)];
            var start = maze.ToWorld(CentreOf(startTile));
            var goal = maze.ToWorld(CentreOf(goalTile));
            int? tilesToCross = CountTilesBetween(tiles, startTile, goalTile);

            var path = new NavPath();
            Navigation.TryFindPath(start, goal, path);
            if (tilesToCross == null)
            {
                // There is no way between these tiles.
                Assert.Equal(NavPathResult.Partial, path.Result);
                continue;
            }

            Assert.Equal(NavPathResult.Complete, path.Result);
            // Let the agent walk from the start to the goal.
            agent.Warp(start);
            agent.SetDestination(goal);
            float secondsFromTileToTile = tilesToCross.Value / agent.Speed;
            // This time is only enough for the shortest way, with a little extra for starting and turning. After a
            // detour, the agent would not be at the goal yet.
            game.Wait(secondsFromTileToTile * 1.15f + 0.3f);
            Near.Equal(goal, agent.Owner.Position, within: 0.05f);
        }

        static Vector3 CentreOf((int X, int Z) tile) => new(tile.X + 0.5f, 0, tile.Z + 0.5f);

        static string TwoTriangles((int X, int Z) tile)
        {
            string nearLeft = $"{tile.X} 0 {tile.Z}";
            string nearRight = $"{tile.X + 1} 0 {tile.Z}";
            string farLeft = $"{tile.X} 0 {tile.Z + 1}";
            string farRight = $"{tile.X + 1} 0 {tile.Z + 1}";
            return $"{nearLeft}, {nearRight}, {farRight}; {nearLeft}, {farRight}, {farLeft}";
        }
    }

    [Fact]
    public void An_agent_walks_at_its_speed_and_looks_where_it_goes()
    {
        AddGround(Field);
        var agent = AddAgent("0 0");
        agent.Speed = 4;

        agent.SetDestination(PointAt("10 0"));
        game.Wait(1);

        // Starting takes a moment, so the agent may be a little behind.
        Assert.InRange(agent.Owner.Position.X, 3.8f, 4.1f);
        Near.Equal(Vector3.UnitX, agent.Owner.Forward);
    }

    [Fact]
    public void An_agent_stops_at_its_stopping_distance_from_the_goal()
    {
        AddGround(Field);
        var agent = AddAgent("0 0");
        agent.StoppingDistance = 2;

        agent.SetDestination(PointAt("10 0"));
        game.Wait(4);

        Assert.False(agent.HasPath);
        // The goal is at x = 10, so this is 2 metres before it.
        Near.Equal(PointAt("8 0"), agent.Owner.Position, within: 0.06f);
    }

    [Fact]
    public void An_agent_that_the_game_steers_against_a_wall_slides_along_it_and_then_stops()
    {
        AddGround(HorseshoeAndIsland);
        var agent = AddAgent("3 1");

        // Within a second, steer by 3 metres to the right and 3 metres forwards. The wall is at z = 2.
        Steer(agent, new Vector3(3, 0, 3), frames: 60);
        Near.Equal(PointAt("6 2"), agent.Owner.Position);

        // Without steering, the agent stops there.
        game.Wait(1);
        Near.Equal(PointAt("6 2"), agent.Owner.Position, within: 0.15f);
    }

    [Theory]
    // The wall is at z = 4. There, the bridge leads on from x = 3 to x = 5.
    [InlineData(3, 3)]
    [InlineData(4.7f, 4.7f)]
    // These run against the wall, less than a metre beside the bridge.
    [InlineData(2.1f, 3)]
    [InlineData(5.9f, 5)]
    public void An_agent_that_the_game_steers_towards_a_bridge_slides_around_its_corner(float startX, float expectedX)
    {
        AddYardWithBridge();
        var agent = AddAgent($"{startX} 2");

        // Steer straight ahead for two seconds, by 3 metres per second.
        Steer(agent, new Vector3(0, 0, 3), frames: 120);

        Assert.Equal(expectedX, agent.Owner.Position.X, 0.2f);
        Assert.True(agent.Owner.Position.Z > 6, "The agent is not on the bridge");
    }

    [Fact]
    public void An_agent_that_the_game_steers_against_a_wall_far_from_a_corner_stays_there()
    {
        AddYardWithBridge();
        var agent = AddAgent("1 2");

        // Steer straight ahead for two seconds, by 3 metres per second.
        Steer(agent, new Vector3(0, 0, 3), frames: 120);

        // The wall is at z = 4, and the bridge begins two metres beside this point.
        Near.Equal(PointAt("1 4"), agent.Owner.Position, within: 0.2f);
    }

    [Fact]
    public void Agents_that_meet_head_on_pass_each_other()
    {
        AddGround(Field);
        var left = AddAgent("-5 0");
        var right = AddAgent("5 0");
        // Each agent walks to the place of the other.
        left.SetDestination(PointAt("5 0"));
        right.SetDestination(PointAt("-5 0"));

        for (int frame = 0; frame < 220; frame++)
        {
            game.Step();
            // Each agent has a radius of half a metre.
            Assert.True(DistanceBetween(left, right) > 0.9f, "The agents walk through each other");
        }

        Near.Equal(PointAt("5 0"), left.Owner.Position, within: 0.05f);
    }

    [Fact]
    public void Agents_with_elbow_room_move_apart()
    {
        AddGround(Field);
        // Five agents stand close together in a row, and want more room.
        var agents = AddRowOfWideAgents(z: 0);

        game.Wait(3);

        foreach (var agent in agents)
        {
            // At first, neighbours were only one metre apart. They want twice as much.
            foreach (var other in agents.Where(other => other != agent))
                Assert.InRange(DistanceBetween(agent, other), 1.8f, 9);
        }
    }

    [Fact]
    public void Agents_with_elbow_room_still_get_through_a_narrow_door_one_after_another()
    {
        // Two rooms, and a door that is 1.6 metres wide.
        AddGround(
            """
            -6 0 -8, 6 0 -8, 6 0 0, -6 0 0;
            -0.8 0 0, 0.8 0 0, 0.8 0 1, -0.8 0 1;
            -6 0 1, 6 0 1, 6 0 9, -6 0 9
            """
        );
        // Five agents stand in a row in the first room, and want more room than the door has.
        var agents = AddRowOfWideAgents(z: -3);

        agents.ForEach(agent => agent.SetDestination(PointAt("0 5")));
        game.Wait(12);

        Assert.All(agents, agent => Assert.True(agent.Owner.Position.Z > 1, "An agent is not in the second room"));
    }

    [Fact]
    public void Only_the_agent_with_the_higher_priority_number_is_pushed_aside()
    {
        AddGround(Field);
        var firm = AddAgent("0 0");
        var yielding = AddAgent("0 0");
        // Agents have a higher number by default.
        firm.Priority = 0;

        game.Wait(1);

        Assert.Equal(Vector3.Zero, firm.Owner.Position);
        // Now the agents just touch each other.
        Assert.Equal(firm.Radius + yielding.Radius, yielding.Owner.Position.Length(), 0.01f);
    }

    /// <summary>In a shared fight, units must be at the same places in the games of all players.</summary>
    [Fact]
    public void Agents_on_the_same_spot_always_separate_in_the_same_way()
    {
        AddGround(Field);

        var places = SeparateThreeAgents();
        Assert.Equal(3, places.Distinct().Count());

        // The objects of another client have other numbers.
        _ = new SceneObject("another object");
        Assert.Equal(places, SeparateThreeAgents());

        Vector3[] SeparateThreeAgents()
        {
            NavAgent[] agents = [AddAgent("0 0"), AddAgent("0 0"), AddAgent("0 0")];
            game.Wait(1);
            Vector3[] newPlaces = [.. agents.Select(agent => agent.Owner.Position)];
            foreach (var agent in agents)
                agent.Owner.DestroyNow();
            return newPlaces;
        }
    }

    [Fact]
    public void An_agent_outside_the_walkable_ground_cannot_move()
    {
        AddGround(Field);
        // The field ends at x = 20.
        var agent = AddAgent("50 0");

        Assert.False(agent.IsOnGround);
        Assert.False(agent.SetDestination(PointAt("0 0")));
        // This point is not on the field either.
        Assert.False(agent.Warp(PointAt("40 0")));

        game.Step();
        Assert.Equal(PointAt("50 0"), agent.Owner.Position);
    }

    [Fact]
    public void An_agent_outside_the_walkable_ground_can_be_warped_to_its_edge()
    {
        AddGround(Field);
        var agent = AddAgent("50 0");

        // This point is a metre above the ground, and a metre beside it.
        Assert.True(agent.Warp(new Vector3(21, 1, 0)));

        Assert.True(agent.IsOnGround);
        Near.Equal(PointAt("20 0"), agent.Owner.Position);
    }

    [Fact]
    public void Walkable_ground_with_an_inward_corner_is_rejected()
    {
        // The third corner lies inside of the triangle that the others form.
        Assert.Throws<FormatException>(() => NavOutlines.Parse("0 0 0, 4 0 0, 1 0 1, 0 0 4"));
    }

    /// <summary>Adds walkable ground.</summary>
    /// <param name="polygons">Polygons, separated by semicolons. Each corner is written as "x y z".</param>
    private static SceneObject AddGround(string polygons) =>
        new SceneObject("ground").Add(new NavSurface { Polygons = NavOutlines.Parse(polygons) }).Owner;

    /// <summary>Adds a yard, and a bridge four metres above it that can only be reached over a ramp.</summary>
    private static void AddYardUnderBridge()
    {
        const string Yard = "0 0 0, 4 0 0, 4 0 4, 0 0 4";
        const string Ramp = "4 0 0, 10 4 0, 10 4 2, 4 0 2";
        const string Landing = "10 4 0, 12 4 0, 12 4 4, 10 4 4";
        const string Bridge = "0 4 2.1, 10 4 2.1, 10 4 4, 0 4 4";
        AddGround($"{Yard}; {Ramp}; {Landing}; {Bridge}");
    }

    /// <summary>
    /// Adds a yard from x = 0 to x = 8. At its far edge, at z = 4, a bridge leads on from x = 3 to x = 5.
    /// </summary>
    private static void AddYardWithBridge() => AddGround("0 0 0, 8 0 0, 8 0 4, 0 0 4; 3 0 4, 5 0 4, 5 0 12, 3 0 12");

    private static NavAgent AddAgent(string point) =>
        new SceneObject("agent") { Position = PointAt(point) }.Add<NavAgent>();

    /// <summary>Adds five agents in a row, one metre from each other, who want to be further apart.</summary>
    private static List<NavAgent> AddRowOfWideAgents(float z)
    {
        List<NavAgent> agents = [];
        for (int x = -2; x <= 2; x++)
        {
            var agent = AddAgent($"{x} {z}");
            agent.ElbowRoom = 1;
            agents.Add(agent);
        }

        return agents;
    }

    private static Vector3 PointAt(string point)
    {
        string[] coordinates = point.Split(' ');
        return new Vector3(float.Parse(coordinates[0]), 0, float.Parse(coordinates[1]));
    }

    private static NavPath FindPath(string start, string goal)
    {
        var path = new NavPath();
        Navigation.TryFindPath(PointAt(start), PointAt(goal), path);
        return path;
    }

    private static string Describe(NavPath path) =>
        string.Join(", ", path.Corners.ToArray().Select(corner => $"{corner.X:0.##} {corner.Z:0.##}"));

    private static float DistanceBetween(NavAgent first, NavAgent second) =>
        Vector3.Distance(first.Owner.Position, second.Owner.Position);

    /// <summary>
    /// Returns how many steps it takes to walk from tile to tile, or null if there is no way. Steps are not diagonal.
    /// </summary>
    private static int? CountTilesBetween(List<(int X, int Z)> tiles, (int X, int Z) start, (int X, int Z) goal)
    {
        var unvisited = tiles.ToHashSet();
        List<(int X, int Z)> current = [start];
        for (int steps = 0; current.Count > 0; steps++)
        {
            if (current.Contains(goal))
                return steps;

            List<(int X, int Z)> next = [];
            foreach (var (x, z) in current)
            {
                foreach (var neighbour in new[] { (x + 1, z), (x - 1, z), (x, z + 1), (x, z - 1) })
                {
                    if (unvisited.Remove(neighbour))
                        next.Add(neighbour);
                }
            }

            current = next;
        }

        return null;
    }

    private void Steer(NavAgent agent, Vector3 velocity, int frames)
    {
        for (int frame = 0; frame < frames; frame++)
        {
            agent.Velocity = velocity;
            game.Step();
        }
    }
}
