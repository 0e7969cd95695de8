namespace Orvane.Art.Places;

/// <summary>
/// The ground on which figures can walk: one or more areas, minus the footprints of all obstacles. A figure counts as
/// the point at its centre, so each footprint is larger than its obstacle by <see cref="Clearance"/>.
/// </summary>
internal sealed class WalkableGround(Polygon mainArea)
{
    /// <summary>How close the centre of a figure can come to an obstacle, in metres.</summary>
    private const float Clearance = 0.5f;

    /// <summary>Figures step over everything that is lower than this, in metres.</summary>
    private const float StepHeight = 0.25f;

    /// <summary>Figures walk below everything that begins higher than this, in metres.</summary>
    private const float HeadHeight = 1.9f;

    private readonly List<Polygon> footprints = [];
    private readonly List<Polygon> extraAreas = [];

    /// <summary>
    /// Adds an area that stays walkable even if no path leads there yet, such as the one behind a gate.
    /// </summary>
    public void AddArea(Polygon area) => extraAreas.Add(area);

    /// <summary>Makes the inside of a polygon impassable for the centres of figures.</summary>
    public void AddObstacle(Polygon footprint) => footprints.Add(footprint);

    /// <summary>
    /// Makes the ground below an obstacle impassable. The footprint is a box that is turned by the bearing. If the
    /// obstacle is round, the corners of the box are cut off.
    /// </summary>
    /// <param name="triangles">The mesh of the obstacle, three corners for each triangle.</param>
    /// <param name="floor">Height of the ground at the obstacle.</param>
    /// <param name="bearing">Bearing that one side of the box faces.</param>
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

            // Cuts that hardly save any ground would only add edges to the navigation mesh.
            if (footprint.Area - smaller.Area > 0.3f)
                footprint = smaller;
        }

        footprints.Add(footprint);

        bool IsInTheWay(Vector3[] triangle) =>
            triangle.Max(point => point.Y) > floor + StepHeight && triangle.Min(point => point.Y) < floor + HeadHeight;
    }

    /// <summary>True if no obstacle is closer to the position than the radius.</summary>
    public bool IsFree(Vector2 spot, float radius) =>
        footprints.TrueForAll(footprint => footprint.DistanceOutside(spot) > radius - Clearance);

    /// <summary>
    /// Returns the walkable ground as convex pieces. It leaves out gaps between obstacles that figures cannot reach
    /// from the start or from one of the extra areas.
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

        // The list grows while the loop runs: each piece adds the neighbours that have not been reached yet.
        for (int i = 0; i < reached.Count; i++)
            reached.AddRange([.. pieces.Except(reached).Where(reached[i].SharesEdgeWith)]);
        return reached;
    }
}
