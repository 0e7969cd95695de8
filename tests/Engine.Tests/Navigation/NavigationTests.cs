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
    private const string LetterUAndIsland = """
        0 0 0, 10 0 0, 10 0 2, 0 0 2;
        0 0 2, 2 0 2, 2 0 10, 0 0 10;
        8 0 10, 10 0 10, 10 0 2, 8 0 2;
        14 0 8, 16 0 8, 16 0 10, 14 0 10
        """;

    // Points on the letter U and the island.
    private const string LeftEnd = "1 9";
    private const string RightEnd = "9 9";
    private const string BottomLeft = "1 1";
    private const string BottomMiddle = "5 1";
    private const string BottomRight = "9 1";
    private const string Island = "15 9";

    // Corners and edges of the letter U.
    private const string LeftCorner = "2 2";
    private const string RightCorner = "8 2";
    private const string OuterBottomLeft = "0 0";
    private const string OuterTopLeft = "0 10";
    private const string InnerEdgeOfLeftEnd = "2 9";
    private const string InnerEdgeOfBottom = "5 2";
    private const string EdgeOppositeIsland = "10 9";

    private const string BetweenArms = "5 5";
    private const string GangwayToIsland = "10 0 8, 14 0 8, 14 0 10, 10 0 10";

    /// <summary>Two rooms. The door between them is 1.6 metres wide, and leads from z = 0 to z = 1.</summary>
    private const string TwoRoomsWithNarrowDoor = """
        -6 0 -8, 6 0 -8, 6 0 0, -6 0 0;
        -0.8 0 0, 0.8 0 0, 0.8 0 1, -0.8 0 1;
        -6 0 1, 6 0 1, 6 0 9, -6 0 9
        """;

    // The x coordinates of the bridge in AddYardWithBridge.
    private const float BridgeLeft = 3;
    private const float BridgeRight = 5;

    /// <summary>A square with sides of 40 metres around the origin, which ends at 20 on both axes.</summary>
    private const string Field = "-20 0 -20, 20 0 -20, 20 0 20, -20 0 20";

    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    // Both points are at the bottom of the U, so no wall is between them.
    [InlineData(BottomLeft, BottomRight, $"{BottomLeft}, {BottomRight}")]
    // From one end of the U to the other, around both inner corners.
    [InlineData(LeftEnd, RightEnd, $"{LeftEnd}, {LeftCorner}, {RightCorner}, {RightEnd}")]
    // From one end to the other side of the bottom, around one inner corner.
    [InlineData(RightEnd, BottomLeft, $"{RightEnd}, {RightCorner}, {BottomLeft}")]
    // The start is a corner itself.
    [InlineData(LeftCorner, RightEnd, $"{LeftCorner}, {RightCorner}, {RightEnd}")]
    public void A_path_is_straight_except_at_the_corners_of_walls(string start, string goal, string expectedPath)
    {
        AddGround(LetterUAndIsland);

        var path = FindPath(start, goal);

        Assert.Equal(NavPathResult.Complete, path.Result);
        Assert.Equal(expectedPath, Describe(path));
    }

    [Fact]
    public void A_path_to_an_unreachable_island_ends_at_the_nearest_reachable_point()
    {
        AddGround(LetterUAndIsland);

        var path = FindPath(BottomLeft, Island);

        // The path leads around the right inner corner of the U to the edge that is nearest to the island.
        Assert.Equal(NavPathResult.Partial, path.Result);
        Assert.Equal($"{BottomLeft}, {RightCorner}, {EdgeOppositeIsland}", Describe(path));
    }

    [Fact]
    public void A_path_to_a_goal_outside_of_the_ground_ends_at_the_nearest_reachable_point()
    {
        AddGround(Field);

        var path = FindPath("0 0", "29 0");

        Assert.Equal(NavPathResult.Partial, path.Result);
        Assert.Equal("0 0, 20 0", Describe(path));
    }

    [Fact]
    public void There_is_no_path_from_a_start_far_from_any_ground()
    {
        AddGround(Field);

        var path = FindPath("50 50", "0 0");

        Assert.Equal(NavPathResult.None, path.Result);
        Assert.Equal("", Describe(path));
    }

    [Theory]
    // Along the left arm of the U, once in its middle and once exactly at its outer edge.
    [InlineData(BottomLeft, LeftEnd)]
    [InlineData(OuterBottomLeft, OuterTopLeft)]
    public void A_straight_line_over_walkable_ground_is_not_blocked(string start, string end)
    {
        AddGround(LetterUAndIsland);

        Assert.False(Navigation.IsBlocked(PointAt(start), PointAt(end), out var stop));
        Near.Equal(PointAt(end), stop);
    }

    [Theory]
    // From the left end of the U to its right end, and from the middle of the bottom into the gap between the arms.
    [InlineData(LeftEnd, RightEnd, InnerEdgeOfLeftEnd)]
    [InlineData(BottomMiddle, BetweenArms, InnerEdgeOfBottom)]
    public void A_straight_line_is_blocked_where_the_walkable_ground_ends(string start, string end, string expectedStop)
    {
        AddGround(LetterUAndIsland);

        Assert.True(Navigation.IsBlocked(PointAt(start), PointAt(end), out var stop));
        Near.Equal(PointAt(expectedStop), stop);
    }

    [Theory]
    // This line leads from the edge of the field to the outside.
    [InlineData("20 0", "30 0")]
    // This one leads from far outside to the middle of the field.
    [InlineData("40 0", "0 0")]
    public void A_straight_line_is_blocked_at_once_if_its_first_step_is_outside_the_ground(string start, string end)
    {
        AddGround(Field);

        Assert.True(Navigation.IsBlocked(PointAt(start), PointAt(end), out var stop));
        Near.Equal(PointAt(start), stop);
    }

    [Fact]
    public void The_nearest_ground_of_a_point_above_a_ramp_is_on_the_ramp()
    {
        // The ramp rises from a height of 0 metres at x = 4 to 4 metres at x = 10. This point is in its middle.
        AddYardUnderBridge();
        var pointOnRamp = new Vector3(7, 2, 1);

        // Ground straight below a point counts as the nearest, even if the ramp beside it is a little closer.
        var pointAboveRamp = pointOnRamp + new Vector3(0, 0.5f, 0);
        Assert.True(Navigation.TryFindNearest(pointAboveRamp, within: 1, out var nearest));

        Near.Equal(pointOnRamp, nearest);
    }

    [Fact]
    public void Ground_that_is_too_far_above_or_below_a_point_is_not_found()
    {
        // The bridge is 4 metres above the yard, so this point is 2 metres from both.
        AddYardUnderBridge();
        var betweenYardAndBridge = new Vector3(1, 2, 3);

        Assert.False(Navigation.TryFindNearest(betweenYardAndBridge, within: 1.5f, out _));
    }

    [Fact]
    public void An_agent_under_a_bridge_walks_over_the_ramp_to_get_onto_it()
    {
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
        // There is water between the island and the rest of the ground.
        AddGround(LetterUAndIsland);
        Assert.True(Navigation.IsBlocked(PointAt(RightEnd), PointAt(Island), out _));

        // Now a gangway leads to the island.
        var gangway = AddGround(GangwayToIsland);
        Assert.False(Navigation.IsBlocked(PointAt(RightEnd), PointAt(Island), out _));

        gangway.SetActive(false);
        Assert.True(Navigation.IsBlocked(PointAt(RightEnd), PointAt(Island), out _));
    }

    /// <summary>Random mazes, some of them turned, contain cases that nobody would think of.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 37)]
    [InlineData(3, 113)]
    public void A_path_through_a_random_maze_is_complete_if_there_is_a_way_to_its_goal(int seed, float degreesOfMaze)
    {
        foreach (var trip in PlanTripsThroughRandomMaze(seed, degreesOfMaze))
        {
            var path = new NavPath();
            Navigation.TryFindPath(trip.Start, trip.Goal, path);

            Assert.Equal(trip.IsPossible ? NavPathResult.Complete : NavPathResult.Partial, path.Result);
        }
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 37)]
    [InlineData(3, 113)]
    public void An_agent_walks_through_a_random_maze_without_detours(int seed, float degreesOfMaze)
    {
        var trips = PlanTripsThroughRandomMaze(seed, degreesOfMaze);
        var agent = AddAgent("0 0");

        foreach (var trip in trips.Where(trip => trip.IsPossible))
        {
            agent.Warp(trip.Start);
            agent.SetDestination(trip.Goal);

            // This is only a little more time than the shortest way takes. After a detour, the agent would be late.
            game.Wait(trip.ShortestWay / agent.Speed * 1.15f + 0.3f);
            Near.Equal(trip.Goal, agent.Owner.Position, within: 0.05f);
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
    public void An_agent_that_is_steered_against_a_wall_slides_along_it_until_the_steering_ends()
    {
        // There is a wall at z = 2, one metre in front of the agent.
        AddGround(LetterUAndIsland);
        var agent = AddAgent("3 1");

        Steer(agent, new Vector3(3, 0, 3), frames: 60);

        // The agent has moved 3 metres to the right, but forwards only up to the wall.
        Near.Equal(PointAt("6 2"), agent.Owner.Position);

        // Without steering, the agent stops almost at once.
        game.Wait(1);
        Near.Equal(PointAt("6 2"), agent.Owner.Position, within: 0.15f);
    }

    /// <summary>Otherwise, players who miss the entrance of a bridge a little would get stuck beside it.</summary>
    [Theory]
    // The agent starts 1.4 metres to the left or to the right of the bridge.
    [InlineData(BridgeLeft - 1.4f, BridgeLeft)]
    [InlineData(BridgeRight + 1.4f, BridgeRight)]
    public void An_agent_that_is_steered_against_the_wall_close_to_a_bridge_slides_onto_the_bridge(
        float startX,
        float expectedX
    )
    {
        // The wall and the bridge begin at z = 4.
        AddYardWithBridge();
        var agent = AddAgent($"{startX} 2");

        Steer(agent, new Vector3(0, 0, 3), frames: 120);

        Assert.Equal(expectedX, agent.Owner.Position.X, 0.2f);
        Assert.True(agent.Owner.Position.Z > 6, "The agent is not on the bridge");
    }

    /// <summary>Only agents that would miss the bridge are led to its entrance.</summary>
    [Theory]
    // Exactly at the left edge of the bridge, and a little inside of its right edge.
    [InlineData(BridgeLeft)]
    [InlineData(BridgeRight - 0.3f)]
    public void An_agent_that_is_steered_straight_onto_a_bridge_does_not_move_sideways(float x)
    {
        // The bridge begins at z = 4.
        AddYardWithBridge();
        var agent = AddAgent($"{x} 2");

        Steer(agent, new Vector3(0, 0, 3), frames: 120);

        Assert.Equal(x, agent.Owner.Position.X, 0.2f);
        Assert.True(agent.Owner.Position.Z > 6, "The agent is not on the bridge");
    }

    [Fact]
    public void An_agent_that_is_steered_against_a_wall_far_from_a_bridge_stays_at_the_wall()
    {
        // The wall is at z = 4, and the bridge begins at x = 3.
        AddYardWithBridge();
        var agent = AddAgent("1 2");

        Steer(agent, new Vector3(0, 0, 3), frames: 120);

        Near.Equal(PointAt("1 4"), agent.Owner.Position, within: 0.2f);
    }

    [Fact]
    public void Agents_that_meet_head_on_walk_around_each_other()
    {
        AddGround(Field);
        var left = AddAgent("-5 0");
        var right = AddAgent("5 0");
        // Each agent walks to the place of the other.
        left.SetDestination(PointAt("5 0"));
        right.SetDestination(PointAt("-5 0"));

        // These frames are only a little more time than the agents would need without each other.
        for (int frame = 0; frame < 220; frame++)
        {
            game.Step();
            // Each agent has a radius of half a metre, so they touch at 1 metre. They may overlap a little.
            Assert.True(DistanceBetween(left, right) > 0.9f, "The agents walk through each other");
        }

        Near.Equal(PointAt("5 0"), left.Owner.Position, within: 0.05f);
        Near.Equal(PointAt("-5 0"), right.Owner.Position, within: 0.05f);
    }

    /// <summary>Elbow room is an additional distance that wide figures keep from each other.</summary>
    [Fact]
    public void Agents_with_elbow_room_move_apart()
    {
        // Five agents stand in a row, one metre from each other. With their elbow room, they want two metres.
        AddGround(Field);
        var agents = AddRowOfWideAgents(z: 0);

        game.Wait(3);

        var distances = GetDistancesBetweenAll(agents);
        Assert.True(distances.Min() > 1.8f, "Two agents are too close");
        // Between five agents, there are four gaps of 2 metres, so the whole row is about 8 metres long.
        Assert.True(distances.Max() < 9, "Two agents are too far apart");
    }

    [Fact]
    public void Agents_with_elbow_room_still_get_through_a_narrow_door_one_after_another()
    {
        // Five agents are in the first room. The door to the second room is 1.6 metres wide, but each agent wants to be
        // 2 metres away from the others.
        AddGround(TwoRoomsWithNarrowDoor);
        var agents = AddRowOfWideAgents(z: -3);

        agents.ForEach(agent => agent.SetDestination(PointAt("0 5")));
        game.Wait(12);

        // The second room begins at z = 1.
        Assert.All(agents, agent => Assert.True(agent.Owner.Position.Z > 1, "An agent is not in the second room"));
    }

    [Fact]
    public void An_important_agent_stays_in_place_and_pushes_a_less_important_one_aside()
    {
        // Both agents stand on the same spot, so at least one has to move.
        AddGround(Field);
        var important = AddAgent("0 0");
        var lessImportant = AddAgent("0 0");

        // The smaller number is the higher priority. By default, agents have 50.
        important.Priority = 0;

        game.Wait(1);

        Assert.Equal(Vector3.Zero, important.Owner.Position);
        // The agents only just touch each other now.
        Assert.Equal(important.Radius + lessImportant.Radius, DistanceBetween(important, lessImportant), 0.01f);
    }

    /// <summary>Bosses are often enlarged figures of other monsters.</summary>
    [Fact]
    public void An_agent_that_is_twice_as_large_needs_twice_as_much_room()
    {
        AddGround(Field);
        var boss = AddAgent("0 0");
        var hero = AddAgent("0 0");
        boss.Owner.LocalScale = new Vector3(2);

        game.Wait(1);

        // They only just touch each other now.
        Assert.Equal(2 * boss.Radius + hero.Radius, DistanceBetween(boss, hero), 0.01f);
    }

    /// <summary>In a shared fight, units must be at the same places in the games of all players.</summary>
    [Fact]
    public void Agents_on_the_same_spot_always_separate_in_the_same_way()
    {
        AddGround(Field);

        var places = SeparateThreeAgents();
        Assert.Equal(3, places.Distinct().Count());

        // In the game of another player, the agents have other ids, because more objects were created before them.
        _ = new SceneObject("another object");
        Assert.Equal(places, SeparateThreeAgents());

        Vector3[] SeparateThreeAgents()
        {
            NavAgent[] agents = [AddAgent("0 0"), AddAgent("0 0"), AddAgent("0 0")];
            game.Wait(1);
            Vector3[] newPlaces = [.. agents.Select(agent => agent.Owner.Position)];
            Array.ForEach(agents, agent => agent.Owner.DestroyNow());
            return newPlaces;
        }
    }

    [Fact]
    public void An_agent_outside_the_walkable_ground_cannot_walk()
    {
        AddGround(Field);
        var agent = AddAgent("50 0");

        Assert.False(agent.IsOnGround);
        Assert.False(agent.SetDestination(PointAt("0 0")));

        game.Step();
        Assert.Equal(PointAt("50 0"), agent.Owner.Position);
    }

    [Fact]
    public void An_agent_cannot_be_warped_to_a_place_far_from_walkable_ground()
    {
        AddGround(Field);
        var agent = AddAgent("0 0");

        Assert.False(agent.Warp(PointAt("40 0")));

        Assert.Equal(PointAt("0 0"), agent.Owner.Position);
    }

    [Fact]
    public void An_agent_that_is_warped_to_a_point_beside_the_walkable_ground_arrives_at_its_edge()
    {
        AddGround(Field);
        var agent = AddAgent("50 0");

        // This point is a metre beside the field, and a metre above it.
        Assert.True(agent.Warp(new Vector3(21, 1, 0)));

        Assert.True(agent.IsOnGround);
        Near.Equal(new Vector3(20, 0, 0), agent.Owner.Position);
    }

    /// <summary>The search for paths only works on convex polygons.</summary>
    [Fact]
    public void Walkable_ground_with_an_inward_corner_is_rejected()
    {
        // Seen from above, this polygon looks like an arrowhead. Its third corner points inwards.
        const string Arrowhead = "0 0 0, 4 0 0, 1 0 1, 0 0 4";

        Assert.Throws<FormatException>(() => NavOutlines.Parse(Arrowhead));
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

    /// <summary>
    /// Adds a maze that consists of square tiles with sides of one metre, about a quarter of which are missing. Returns
    /// random trips from tile to tile.
    /// </summary>
    private static List<Trip> PlanTripsThroughRandomMaze(int seed, float degreesOfMaze)
    {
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

        List<Trip> trips = [];
        for (int trip = 0; trip < 60; trip++)
        {
            var start = tiles[random.Next(tiles.Count)];
            var goal = tiles[random.Next(tiles.Count)];
            int? steps = CountTilesBetween(tiles, start, goal);
            trips.Add(new Trip(maze.ToWorld(CentreOf(start)), maze.ToWorld(CentreOf(goal)), steps));
        }

        return trips;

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

    /// <summary>Returns the distance from each agent to each other one.</summary>
    private static List<float> GetDistancesBetweenAll(List<NavAgent> agents)
    {
        List<float> distances = [];
        foreach (var agent in agents)
            distances.AddRange(agents.Where(other => other != agent).Select(other => DistanceBetween(agent, other)));

        return distances;
    }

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

    /// <summary>Steers an agent with a velocity in metres per second. A second has 60 frames.</summary>
    private void Steer(NavAgent agent, Vector3 velocity, int frames)
    {
        for (int frame = 0; frame < frames; frame++)
        {
            agent.Velocity = velocity;
            game.Step();
        }
    }

    /// <summary>A trip through a maze.</summary>
    /// <param name="Steps">Number of steps from tile to tile, or null if there is no way.</param>
    private sealed record Trip(Vector3 Start, Vector3 Goal, int? Steps)
    {
        public bool IsPossible => Steps != null;

        /// <summary>Length in metres. Each step is one metre long.</summary>
        public float ShortestWay => Steps!.Value;
    }
}
