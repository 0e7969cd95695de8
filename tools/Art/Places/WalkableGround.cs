/*
 * Works out where a figure can walk, as flat polygons seen from above. AddArea and AddObstacle
 * collect ground and obstacle outlines; IsFree and ReachableFrom read them, so add everything
 * before asking. The outlines already include Clearance, so a figure can be treated as a point.
 */
namespace Orvane.Art.Places;

internal sealed class WalkableGround(Polygon mainArea)
{
    /// <summary>Smallest distance between the centre of a figure and an obstacle, in metres.</summary>
    private const float Clearance = 0.5f;

    private const float MaxStepHeight = 0.25f;
    private const float MinHeadroom = 1.9f;
    private const float MinCutArea = 0.3f;

    private readonly List<Polygon> footprints = [];
    private readonly List<Polygon> extraAreas = [];

    public void AddArea(Polygon area) => extraAreas.Add(area);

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
            // Keeps a cut only if it removes enough. The diagonal cuts would take about 0.04 m²
            // off each corner of a box in line with the bearing, so it stays a rectangle. Around a
            // cylinder of radius 1 they take about 0.39 and are kept.
            if (footprint.Area - smaller.Area > MinCutArea)
                footprint = smaller;
        }

        footprints.Add(footprint);

        // With the floor at 0, a triangle from 0.1 to 0.2 is stepped over, and one that starts at
        // 2 is walked under.
        bool IsInTheWay(Vector3[] triangle) =>
            triangle.Max(point => point.Y) > floor + MaxStepHeight
            && triangle.Min(point => point.Y) < floor + MinHeadroom;
    }

    /// <summary>
    /// The footprints have already grown by Clearance, so a radius of 0.8 needs only 0.3 more.
    /// </summary>
    public bool IsFree(Vector2 spot, float radius) =>
        footprints.TrueForAll(footprint => footprint.DistanceOutside(spot) > radius - Clearance);

    public List<Polygon> ReachableFrom(Vector2 start, Polygon[] extraObstacles)
    {
        List<Polygon> pieces = [mainArea, .. extraAreas];
        foreach (var footprint in footprints.Concat(extraObstacles))
            pieces = [.. pieces.SelectMany(piece => piece.Subtract(footprint))];

        // Extra areas are starting points too, so they count as reached even if they share no edge
        // with the main area.
        var startingPoints = extraAreas.Select(area => area.Centre).Prepend(start);
        List<Polygon> reached =
        [
            .. startingPoints.Select(spot => pieces.MinBy(piece => piece.DistanceOutside(spot))!).Distinct(),
        ];

        // The list grows during the loop, because each piece adds its neighbours.
        for (int i = 0; i < reached.Count; i++)
            reached.AddRange([.. pieces.Except(reached).Where(reached[i].SharesEdgeWith)]);
        return reached;
    }
}
