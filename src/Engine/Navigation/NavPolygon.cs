namespace Orvane.Engine;

/// <summary>
/// A convex part of the walkable ground, and the portals that lead to its neighbours. Most calculations see the ground
/// from above, and use only x and z.
/// </summary>
internal sealed class NavPolygon
{
    /// <summary>Edges of two polygons are connected if they are this close, in metres.</summary>
    private const float EdgeTolerance = 0.02f;

    /// <summary>Highest step between two connected polygons, in metres.</summary>
    private const float MaxStepHeight = 0.5f;

    // Counter-clockwise, so that the inside is on the left of every edge.
    private readonly Vector2[] outline;
    private readonly float[] heights;

    public NavPolygon(int index, ReadOnlySpan<Vector3> corners)
    {
        Index = index;
        var orderedCorners = corners.ToArray();
        bool isClockwise = SignedArea(orderedCorners) < 0f;
        if (isClockwise)
            Array.Reverse(orderedCorners);
        outline = [.. orderedCorners.Select(ToFlat)];
        heights = [.. orderedCorners.Select(corner => corner.Y)];
        Bounds = orderedCorners.Aggregate(Box3.Empty, (box, corner) => box.Including(corner));
    }

    /// <summary>Number of the polygon in its <see cref="NavMap"/>.</summary>
    public int Index { get; }

    public Box3 Bounds { get; }

    public List<NavPortal> Portals { get; } = [];

    /// <summary>Returns a point as seen from above.</summary>
    public static Vector2 ToFlat(Vector3 point) => new(point.X, point.Z);

    /// <summary>
    /// Returns the cross product of two directions. It is positive if the second one points to the left of the first,
    /// and negative if it points to the right.
    /// </summary>
    public static float Cross(Vector2 first, Vector2 second) => first.X * second.Y - first.Y * second.X;

    /// <summary>Returns true if the corners form a polygon that has an area and never bends inwards.</summary>
    public static bool IsConvex(ReadOnlySpan<Vector3> corners)
    {
        float area = SignedArea(corners);
        if (MathF.Abs(area) <= 1e-6f)
            return false;

        // All corners must be on the same side of each edge.
        int insideSign = MathF.Sign(area);
        for (int i = 0; i < corners.Length; i++)
        {
            var edge = ToFlat(corners[(i + 1) % corners.Length] - corners[i]);
            if (edge == Vector2.Zero)
                return false;
            var direction = Vector2.Normalize(edge);
            foreach (var corner in corners)
            {
                float distanceInside = Cross(direction, ToFlat(corner - corners[i])) * insideSign;
                if (distanceInside < -EdgeTolerance)
                    return false;
            }
        }

        return true;
    }

    /// <summary>Returns the point between two ends that is nearest to a point.</summary>
    public static Vector2 NearestOnSegment(Vector2 point, Vector2 start, Vector2 end)
    {
        var edge = end - start;
        float share = Math.Clamp(Vector2.Dot(point - start, edge) / edge.LengthSquared(), 0f, 1f);
        return start + edge * share;
    }

    /// <summary>Returns the point of this polygon that is nearest when seen from above.</summary>
    public Vector3 FindNearest(Vector3 point)
    {
        var flatPoint = ToFlat(point);
        var nearest = flatPoint;
        float nearestDistance = float.MaxValue;
        for (int i = 0; i < outline.Length; i++)
        {
            // Only edges that have the point on their outside can be nearest. If there are none, the point itself is
            // inside.
            var start = outline[i];
            var end = outline[(i + 1) % outline.Length];
            bool isOutside = Cross(end - start, flatPoint - start) < 0f;
            if (!isOutside)
                continue;

            var candidate = NearestOnSegment(flatPoint, start, end);
            float distance = Vector2.DistanceSquared(candidate, flatPoint);
            if (distance < nearestDistance)
            {
                nearestDistance = distance;
                nearest = candidate;
            }
        }

        return AddHeight(nearest);
    }

    /// <summary>
    /// Adds the height of the ground to a point. The corners of the polygon can have different heights.
    /// </summary>
    public Vector3 AddHeight(Vector2 point)
    {
        // Divides the polygon into triangles that all begin at the first corner, and uses the plane of the one with the
        // point.
        var offset = point - outline[0];
        float height = heights[0];
        for (int i = 1; i + 1 < outline.Length; i++)
        {
            var firstEdge = outline[i] - outline[0];
            var secondEdge = outline[i + 1] - outline[0];
            float area = Cross(firstEdge, secondEdge);
            if (area < 1e-6f)
                continue;

            float firstRise = heights[i] - heights[0];
            float secondRise = heights[i + 1] - heights[0];
            float rise = Cross(offset, secondEdge) * firstRise + Cross(firstEdge, offset) * secondRise;
            height = heights[0] + rise / area;

            bool isBeforeSecondEdge = Cross(secondEdge, offset) <= 0f;
            if (isBeforeSecondEdge)
                break;
        }

        return new Vector3(point.X, height, point.Y);
    }

    /// <summary>
    /// Returns where a line leaves this polygon: 0 at its start, 1 at its end. Also returns 1 if it ends inside.
    /// </summary>
    /// <param name="line">Way from the start to the end of the line.</param>
    /// <param name="wall">Direction of the edge that the line crosses.</param>
    public float FindExit(Vector2 start, Vector2 line, out Vector2 wall)
    {
        float exit = 1f;
        wall = default;
        for (int i = 0; i < outline.Length; i++)
        {
            var edge = Vector2.Normalize(outline[(i + 1) % outline.Length] - outline[i]);

            // Distances from the edge: positive inside the polygon, negative outside.
            float startDistance = Cross(edge, start - outline[i]);
            float distanceTowardsEdge = -Cross(edge, line);
            float endDistance = startDistance - distanceTowardsEdge;

            // Because of rounding errors, a line that is parallel to the edge or ends on it must count as inside.
            bool isParallelOrAway = distanceTowardsEdge <= 1e-6f;
            bool endsInside = endDistance > -1e-4f;
            if (isParallelOrAway || endsInside)
                continue;

            float crossing = MathF.Max(startDistance, 0f) / distanceTowardsEdge;
            if (crossing < exit)
            {
                exit = crossing;
                wall = edge;
            }
        }

        return exit;
    }

    /// <summary>
    /// Adds a portal to another polygon wherever two edges meet. The edges can have different lengths: the portal is
    /// the part that they share.
    /// </summary>
    public void Connect(NavPolygon other)
    {
        for (int i = 0; i < outline.Length; i++)
        {
            var start = outline[i];
            var end = outline[(i + 1) % outline.Length];
            float length = Vector2.Distance(start, end);
            var direction = (end - start) / length;
            for (int k = 0; k < other.outline.Length; k++)
            {
                // Both polygons are counter-clockwise, so the other edge runs in the opposite direction.
                var otherEnd = other.outline[k] - start;
                var otherStart = other.outline[(k + 1) % other.outline.Length] - start;
                bool areOnOneLine =
                    MathF.Abs(Cross(direction, otherStart)) <= EdgeTolerance
                    && MathF.Abs(Cross(direction, otherEnd)) <= EdgeTolerance;
                if (!areOnOneLine)
                    continue;

                float sharedStart = MathF.Max(Vector2.Dot(otherStart, direction), 0f);
                float sharedEnd = MathF.Min(Vector2.Dot(otherEnd, direction), length);
                if (sharedEnd - sharedStart < EdgeTolerance)
                    continue;

                var middle = start + direction * ((sharedStart + sharedEnd) * 0.5f);
                float stepHeight = MathF.Abs(AddHeight(middle).Y - other.AddHeight(middle).Y);
                if (stepHeight > MaxStepHeight)
                    continue;
                Portals.Add(
                    new NavPortal(other, Left: start + direction * sharedEnd, Right: start + direction * sharedStart)
                );
            }
        }
    }

    /// <summary>Returns the area of a polygon seen from above. It is negative if the corners are clockwise.</summary>
    private static float SignedArea(ReadOnlySpan<Vector3> corners)
    {
        float doubleArea = 0f;
        for (int i = 1; i + 1 < corners.Length; i++)
            doubleArea += Cross(ToFlat(corners[i] - corners[0]), ToFlat(corners[i + 1] - corners[0]));
        return doubleArea * 0.5f;
    }
}

/// <summary>A part of an edge through which one can walk to the neighbouring polygon.</summary>
/// <param name="Left">The end that is on the left of somebody who walks through.</param>
/// <param name="Right">The end that is on the right of somebody who walks through.</param>
internal readonly record struct NavPortal(NavPolygon Target, Vector2 Left, Vector2 Right);

/// <summary>A point on the walkable ground, and the polygon in which it is.</summary>
internal readonly record struct NavSpot(NavPolygon Polygon, Vector3 Point);
