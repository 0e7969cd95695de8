namespace Orvane.Engine.Tests;

public sealed class NavigationTests : IDisposable
{
    // A U-shaped area that opens towards +z, and an island. The arms of the U touch only parts of the bar's edge.
    private const string Horseshoe =
        "0 0 0, 10 0 0, 10 0 2, 0 0 2; 0 0 2, 2 0 2, 2 0 10, 0 0 10; 8 0 10, 10 0 10, 10 0 2, 8 0 2; 14 0 8, 16 0 8, "
        + "16 0 10, 14 0 10";

    private const string Field = "-20 0 -20, 20 0 -20, 20 0 20, -20 0 20";

    private readonly TestClient game = new();
    private readonly NavPath path = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(1, 1, 9, 1, NavPathResult.Complete, "1 1, 9 1")]
    [InlineData(1, 9, 9, 9, NavPathResult.Complete, "1 9, 2 2, 8 2, 9 9")]
    [InlineData(9, 9, 1, 1, NavPathResult.Complete, "9 9, 8 2, 1 1")]
    [InlineData(2, 2, 9, 9, NavPathResult.Complete, "2 2, 8 2, 9 9")]
    [InlineData(1, 1, 15, 9, NavPathResult.Partial, "1 1, 8 2, 10 9")]
    [InlineData(1, 1, 5, -9, NavPathResult.Partial, "1 1, 5 0")]
    [InlineData(50, 50, 1, 1, NavPathResult.None, "")]
    public void Paths_turn_only_at_walls(float x, float z, float toX, float toZ, NavPathResult result, string corners)
    {
        Lay(Horseshoe);
        Navigation.TryFindPath(new(x, 0, z), new(toX, 0, toZ), path);
        Assert.Equal(
            (result, corners),
            (
                path.Result,
                string.Join(", ", path.Corners.ToArray().Select(corner => $"{corner.X:0.##} {corner.Z:0.##}"))
            )
        );
    }

    [Theory]
    [InlineData(1, 1, 1, 9, false, 1, 9)]
    [InlineData(1, 9, 9, 9, true, 2, 9)]
    [InlineData(0, 0, 0, 10, false, 0, 10)]
    [InlineData(5, 1, 5, 5, true, 5, 2)]
    [InlineData(5, 2, 5, 5, true, 5, 2)]
    [InlineData(40, 0, 1, 1, true, 40, 0)]
    public void A_line_stops_where_it_leaves_the_walkable_ground(
        float x,
        float z,
        float toX,
        float toZ,
        bool blocked,
        float stopX,
        float stopZ
    )
    {
        Lay(Horseshoe);
        Assert.Equal(blocked, Navigation.IsBlocked(new(x, 0, z), new(toX, 0, toZ), out var stop));
        Near.Equal(new Vector3(stopX, 0, stopZ), stop);
    }

    [Fact]
    public void A_bridge_is_reached_over_its_ramp_and_not_from_below()
    {
        Lay(
            "0 0 0, 4 0 0, 4 0 4, 0 0 4; 4 0 0, 10 4 0, 10 4 2, 4 0 2; 10 4 0, 12 4 0, 12 4 4, 10 4 4; 0 4 2.1, 10 4 "
                + "2.1, 10 4 4, 0 4 4"
        );

        Assert.True(Navigation.TryFindNearest(new(7, 2.5f, 1), 1, out var onRamp));
        Near.Equal(new Vector3(7, 2, 1), onRamp);
        Assert.False(Navigation.TryFindNearest(new(1, 2, 3), 1.5f, out _));

        var agent = Agent(1, 3);
        agent.SetDestination(new(1, 4, 3));
        game.WaitFor(() => !agent.HasPath);
        Near.Equal(new Vector3(1, 4, 3), agent.Owner.Position, 0.05f);
    }

    [Fact]
    public void Hiding_a_navigation_surface_removes_its_walkable_ground()
    {
        Lay(Horseshoe);
        var gangway = Lay("10 0 8, 14 0 8, 14 0 10, 10 0 10");
        Assert.False(Navigation.IsBlocked(new(9, 0, 9), new(15, 0, 9), out _));
        gangway.SetActive(false);
        Assert.True(Navigation.IsBlocked(new(9, 0, 9), new(15, 0, 9), out _));
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 37)]
    [InlineData(3, 113)]
    public void Agents_reach_every_reachable_goal_in_a_random_maze(int seed, float turn)
    {
        const int side = 14;
        var random = new Random(seed);
        var tiles = Enumerable
            .Range(0, side * side)
            .Select(i => (X: i % side, Z: i / side))
            .Where(_ => random.Next(100) < 72)
            .ToList();
        var maze = new SceneObject("maze") { Euler = new Vector3(0, turn, 0), Position = new Vector3(100, 3, -50) };
        maze.Add(
            new NavSurface
            {
                Polygons = NavOutlines.Parse(
                    string.Join(
                        ';',
                        tiles.Select(t =>
                            $"{t.X} 0 {t.Z}, {t.X + 1} 0 {t.Z}, {t.X + 1} 0 {t.Z + 1}; {t.X} 0 {t.Z}, {t.X + 1} 0 "
                            + $"{t.Z + 1}, {t.X} 0 {t.Z + 1}"
                        )
                    )
                ),
            }
        );
        var agent = Agent(0, 0);
        for (int trip = 0; trip < 60; trip++)
        {
            var (from, to) = (tiles[random.Next(tiles.Count)], tiles[random.Next(tiles.Count)]);
            var (start, goal) = (
                maze.ToWorld(new(from.X + 0.5f, 0, from.Z + 0.5f)),
                maze.ToWorld(new(to.X + 0.5f, 0, to.Z + 0.5f))
            );
            int? steps = StepsBetween(tiles, from, to);
            Navigation.TryFindPath(start, goal, path);
            Assert.Equal(steps == null ? NavPathResult.Partial : NavPathResult.Complete, path.Result);
            if (steps == null)
                continue;

            agent.Warp(start);
            agent.SetDestination(goal);
            game.Wait(steps.Value / agent.Speed * 1.15f + 0.3f);
            Near.Equal(goal, agent.Owner.Position, 0.05f);
        }
    }

    [Fact]
    public void An_agent_walks_at_its_speed_faces_its_direction_and_stops_at_its_stopping_distance()
    {
        Lay(Field);
        var agent = Agent(0, 0);
        (agent.Speed, agent.StoppingDistance) = (4, 2);
        agent.SetDestination(new(10, 0, 0));
        game.Wait(1);
        Assert.InRange(agent.Owner.Position.X, 3.8f, 4.1f);
        Near.Equal(Vector3.UnitX, agent.Owner.Forward);

        game.Wait(2);
        Assert.False(agent.HasPath);
        Near.Equal(new Vector3(8, 0, 0), agent.Owner.Position, 0.06f);
    }

    [Fact]
    public void An_agent_with_a_given_velocity_slides_along_walls_and_slows_down()
    {
        Lay(Horseshoe);
        var agent = Agent(3, 1);
        for (int frame = 0; frame < 60; frame++)
        {
            agent.Velocity = new Vector3(3, 0, 3);
            game.Step();
        }

        Near.Equal(new Vector3(6, 0, 2), agent.Owner.Position);
        game.Wait(1);
        Near.Equal(new Vector3(6, 0, 2), agent.Owner.Position, 0.15f);
    }

    [Theory]
    [InlineData(3, 3)]
    [InlineData(4.7f, 4.7f)]
    [InlineData(2.1f, 3)]
    [InlineData(5.9f, 5)]
    [InlineData(1, 1)]
    public void An_agent_steered_into_a_corner_slides_around_it_but_not_along_a_whole_wall(float x, float throughAt)
    {
        // A bridge starts in the middle of a yard's edge.
        Lay("0 0 0, 8 0 0, 8 0 4, 0 0 4; 3 0 4, 5 0 4, 5 0 12, 3 0 12");
        var agent = Agent(x, 2);
        for (int frame = 0; frame < 120; frame++)
        {
            agent.Velocity = new Vector3(0, 0, 3);
            game.Step();
        }

        Assert.Equal(throughAt, agent.Owner.Position.X, 0.2f);
        Assert.Equal(throughAt != 1, agent.Owner.Position.Z > 6);
    }

    [Fact]
    public void Agents_that_meet_head_on_pass_each_other()
    {
        Lay(Field);
        var (left, right) = (Agent(-5, 0), Agent(5, 0));
        left.SetDestination(new(5, 0, 0));
        right.SetDestination(new(-5, 0, 0));
        for (int frame = 0; frame < 220; frame++)
        {
            game.Step();
            Assert.True(Vector3.Distance(left.Owner.Position, right.Owner.Position) > 0.9f);
        }

        Near.Equal(new Vector3(5, 0, 0), left.Owner.Position, 0.05f);
    }

    [Fact]
    public void Wide_agents_keep_their_distance_and_still_pass_a_door_one_after_another()
    {
        Lay("-6 0 -8, 6 0 -8, 6 0 0, -6 0 0; -0.8 0 0, 0.8 0 0, 0.8 0 1, -0.8 0 1; -6 0 1, 6 0 1, 6 0 9, -6 0 9");
        var agents = Enumerable.Range(0, 5).Select(i => Agent(i - 2, -3)).ToList();
        agents.ForEach(agent => agent.ElbowRoom = 1);
        game.Wait(3);
        Assert.All(agents.Index(), one =>
            Assert.All(agents.Skip(one.Index + 1), other =>
                Assert.InRange(Vector3.Distance(one.Item.Owner.Position, other.Owner.Position), 1.8f, 9)
            )
        );

        agents.ForEach(agent => agent.SetDestination(new(0, 0, 5)));
        game.Wait(12);
        Assert.All(agents, agent => Assert.InRange(agent.Owner.Position.Z, 1, 9));
    }

    [Fact]
    public void Only_the_agent_with_the_higher_priority_number_is_pushed_aside()
    {
        Lay(Field);
        var (firm, yielding) = (Agent(0, 0), Agent(0, 0));
        firm.Priority = 0;
        game.Wait(1);
        Assert.Equal(Vector3.Zero, firm.Owner.Position);
        Assert.Equal(1, yielding.Owner.Position.Length(), 0.01f);
    }

    [Fact]
    public void Agents_on_the_same_spot_always_separate_in_the_same_way()
    {
        Lay(Field);
        var first = Part();
        _ = new SceneObject("another client's");
        Assert.Equal(first, Part());
        Assert.Equal(3, first.Distinct().Count());

        Vector3[] Part()
        {
            NavAgent[] agents = [Agent(0, 0), Agent(0, 0), Agent(0, 0)];
            game.Wait(1);
            var places = Array.ConvertAll(agents, agent => agent.Owner.Position);
            Array.ForEach(agents, agent => agent.Owner.DestroyNow());
            return places;
        }
    }

    [Fact]
    public void An_agent_outside_the_walkable_ground_does_not_move_until_it_is_warped()
    {
        Lay(Field);
        var agent = Agent(50, 0);
        Assert.False(agent.IsOnGround || agent.SetDestination(Vector3.Zero) || agent.Warp(new(40, 0, 0)));
        game.Step();
        Assert.Equal(50, agent.Owner.Position.X);

        Assert.True(agent.Warp(new(21, 1, 0)) && agent.IsOnGround);
        Near.Equal(new Vector3(20, 0, 0), agent.Owner.Position);
    }

    [Fact]
    public void A_concave_navigation_polygon_is_rejected() =>
        Assert.Throws<FormatException>(() => NavOutlines.Parse("0 0 0, 4 0 0, 1 0 1, 0 0 4"));

    private static SceneObject Lay(string polygons) =>
        new SceneObject("ground").Add(new NavSurface { Polygons = NavOutlines.Parse(polygons) }).Owner;

    private static NavAgent Agent(float x, float z) =>
        new SceneObject("agent") { Position = new Vector3(x, 0, z) }.Add<NavAgent>();

    private static int? StepsBetween(List<(int X, int Z)> tiles, (int X, int Z) from, (int X, int Z) to)
    {
        var unseen = tiles.ToHashSet();
        List<(int X, int Z)> front = [from];
        for (int steps = 0; front.Count > 0; steps++)
        {
            if (front.Contains(to))
                return steps;
            front =
            [
                .. front
                    .SelectMany(t => new[] { (t.X + 1, t.Z), (t.X - 1, t.Z), (t.X, t.Z + 1), (t.X, t.Z - 1) })
                    .Where(unseen.Remove),
            ];
        }

        return null;
    }
}
