namespace Orvane.Art.Places;

/// <summary>
/// The ground on which heroes and monsters can walk: one or more areas, minus the footprints of the obstacles. Heroes
/// and monsters are treated as points, so each footprint is larger than its obstacle by <see cref="Clearance"/>.
/// </summary>
internal sealed class WalkableGround(Polygon mainArea)
{
    /// <summary>Smallest distance between the centre of a figure and an obstacle, in metres.</summary>
    private const float Clearance = 0.5f;

    /// <summary>Figures step over obstacles that are lower than this, in metres.</summary>
    private const float StepHeight = 0.25f;

    /// <summary>Figures walk below obstacles that begin above this height, in metres.</summary>
    private const float HeadHeight = 1.9f;

    private readonly List<Polygon> footprints = [];
    private readonly List<Polygon> extraAreas = [];

    /// <summary>
    /// Adds a walkable area. It is kept even if figures can't reach it from the start yet, for example because it is
    /// behind a closed gate.
    /// </summary>
    public void AddArea(Polygon area) => extraAreas.Add(area);

    /// <summary>Removes the inside of a polygon from the walkable ground.</summary>
    public void AddObstacle(Polygon footprint) => footprints.Add(footprint);

    /// <summary>
    /// Removes the ground below an obstacle from the walkable ground. The removed area is a rectangle around the
    /// obstacle. Its corners are cut off if they are empty, for example around a round obstacle.
    /// </summary>
    /// <param name="triangles">The mesh of the obstacle, three corners for each triangle.</param>
    /// <param name="floor">Height of the ground at the obstacle.</param>
    /// <param name="bearing">Clockwise rotation of the obstacle and of the rectangle, in degrees.</param>
    public void AddObstacle(ReadOnlySpan<Vertex> triangles, float floor, float bearing)
    {
        var spots = triangles
            .ToArray()
            .Select(corner => corner.Position)
            .Chunk(3)
            .Where(IsInTheWay)
            .SelectMany(triangle => triangle)
            .Select(point => point.XZ())
            .ToList();
        if (spots.Count == 0)
            return;

        var footprint = Polygon.Regular(sides: 4, radius: 60, spots[0]);
        float[] boxSides = [.. EvenBearings(4, bearing)];
        float[] boxCorners = [.. EvenBearings(4, bearing + 45)];
        foreach (float side in boxSides.Concat(boxCorners))
        {
            var direction = Polar(side, 1);
            float reach = spots.Max(spot => Vector2.Dot(spot, direction));
            var smaller = footprint.Clip(direction, limit: reach + Clearance);

            // Only cut off a corner if the footprint becomes clearly smaller. Each additional edge makes the navigation
            // mesh more complex.
            if (footprint.Area - smaller.Area > 0.3f)
                footprint = smaller;
        }

        footprints.Add(footprint);

        bool IsInTheWay(Vector3[] triangle) =>
            triangle.Max(point => point.Y) > floor + StepHeight && triangle.Min(point => point.Y) < floor + HeadHeight;
    }

    /// <summary>True if there is no obstacle within this radius of a position.</summary>
    public bool IsFree(Vector2 spot, float radius) =>
        footprints.TrueForAll(footprint => footprint.DistanceOutside(spot) > radius - Clearance);

    /// <summary>
    /// Returns the walkable ground as convex polygons. Leaves out ground that figures cannot reach from the start or
    /// from an extra area, such as gaps between obstacles.
    /// </summary>
    public List<Polygon> ReachableFrom(Vector2 start)
    {
        List<Polygon> pieces = [mainArea, .. extraAreas];
        foreach (var footprint in footprints)
            pieces = [.. pieces.SelectMany(piece => piece.Subtract(footprint))];

        var startingPoints = extraAreas.Select(area => area.Centre).Prepend(start);
        List<Polygon> reached =
        [
            .. startingPoints.Select(spot => pieces.MinBy(piece => piece.DistanceOutside(spot))!).Distinct(),
        ];

        // The list grows while the loop runs: each polygon in it adds its neighbours that are not in the list yet.
        for (int i = 0; i < reached.Count; i++)
            reached.AddRange([.. pieces.Except(reached).Where(reached[i].SharesEdgeWith)]);
        return reached;
    }
}
