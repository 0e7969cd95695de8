using System.Runtime.InteropServices;

namespace Orvane.Art;

/// <summary>Bakes ambient occlusion, which darkens surfaces where other surfaces hide the sky.</summary>
public sealed class AmbientOcclusion
{
    private const int MaxTrianglesPerLeaf = 4;

    /// <summary>
    /// Rays start at this distance from a surface, in metres, so that they don't hit the surface itself.
    /// </summary>
    private const float RayOffset = 0.004f;

    private readonly Triangle[] triangles;

    // A tree of boxes around the triangles, so that each ray only has to test a few triangles.
    private readonly List<BoxNode> nodes = [default];

    public AmbientOcclusion(params IEnumerable<Shape> blockers)
    {
        triangles =
        [
            .. blockers
                .SelectMany(shape => shape.Vertices.ToArray().Chunk(3))
                .Select(corners => new Triangle(
                    corners[0].Position,
                    corners[1].Position - corners[0].Position,
                    corners[2].Position - corners[0].Position
                )),
        ];
        BuildNode(0, 0, triangles.Length);
    }

    /// <param name="reach">Surfaces further away than this, in metres, don't darken the shape.</param>
    /// <param name="ground">Height of an endless floor that also hides the sky. By default, there is no floor.</param>
    public void Bake(Shape shape, float reach, int rays = 24, float ground = float.NegativeInfinity)
    {
        var spots = shape
            .AddMissingNormals()
            .Vertices.ToArray()
            .Select(corner => (corner.Position, corner.Normal))
            .Distinct()
            .ToArray();
        var openness = spots
            .AsParallel()
            .ToDictionary(spot => spot, spot => OpennessAt(spot.Position, spot.Normal, reach, rays, ground));
        foreach (ref var corner in shape.Vertices)
            corner.Openness = openness[(corner.Position, corner.Normal)];
    }

    public bool IsHidden(Vector3 point, Vector3 direction, float reach) => DistanceTo(point, direction, reach) < reach;

    /// <summary>
    /// Returns how open the space above a surface is: 1 if nothing is within <paramref name="reach"/> metres, and close
    /// to 0 in a narrow gap.
    /// </summary>
    private float OpennessAt(Vector3 point, Vector3 normal, float reach, int rays, float ground)
    {
        const float goldenAngle = 2.39996f;
        var toSurface = Turns.Along(normal, Vector3.UnitZ);
        float sum = 0;
        for (int i = 0; i < rays; i++)
        {
            float radius = MathF.Sqrt((i + 0.5f) / rays);
            var (z, x) = MathF.SinCos(i * goldenAngle);
            var direction = Vector3.Transform(
                new Vector3(x * radius, MathF.Sqrt(1 - radius * radius), z * radius),
                toSurface
            );

            float distanceToGround = reach;
            if (direction.Y < 0)
                distanceToGround = Math.Clamp((ground - point.Y) / direction.Y, 0, reach);
            float freeDistance = DistanceTo(point + normal * RayOffset, direction, distanceToGround);
            sum += MathF.Pow(freeDistance / reach, 0.6f);
        }

        return sum / rays;
    }

    /// <summary>
    /// Returns how far a ray gets before it hits a triangle, but at most <paramref name="maxDistance"/>.
    /// </summary>
    private float DistanceTo(Vector3 from, Vector3 direction, float maxDistance)
    {
        float nearest = maxDistance;
        var inverseDirection = Vector3.One / direction;
        Span<int> waitingNodes = stackalloc int[64];
        int waitingCount = 1;
        while (waitingCount > 0)
        {
            waitingCount--;
            ref readonly var node = ref CollectionsMarshal.AsSpan(nodes)[waitingNodes[waitingCount]];
            if (!CrossesBox(node, from, inverseDirection, nearest))
                continue;

            if (node.TriangleCount > MaxTrianglesPerLeaf)
            {
                // PERF: The half that the ray reaches first is tested first. Its triangles often hide the other half.
                int nearerHalf = direction[node.Axis] < 0 ? 1 : 0;
                waitingNodes[waitingCount++] = node.FirstChild + 1 - nearerHalf;
                waitingNodes[waitingCount++] = node.FirstChild + nearerHalf;
                continue;
            }
            foreach (ref var triangle in triangles.AsSpan(node.FirstTriangle, node.TriangleCount))
                nearest = Math.Min(nearest, triangle.DistanceTo(from, direction));
        }

        return nearest;
    }

    private static bool CrossesBox(in BoxNode node, Vector3 from, Vector3 inverseDirection, float maxDistance)
    {
        var toMin = (node.Min - from) * inverseDirection;
        var toMax = (node.Max - from) * inverseDirection;
        var enter = Vector3.MinNative(toMin, toMax);
        var leave = Vector3.MaxNative(toMin, toMax);
        float entered = float.MaxNative(float.MaxNative(enter.X, enter.Y), float.MaxNative(enter.Z, 0));
        float left = float.MinNative(float.MinNative(leave.X, leave.Y), float.MinNative(leave.Z, maxDistance));
        return !(entered > left);
    }

    private void BuildNode(int node, int first, int count)
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (var (a, toB, toC) in triangles.AsSpan(first, count))
        {
            min = Vector3.Min(min, a + Vector3.Min(Vector3.Zero, Vector3.Min(toB, toC)));
            max = Vector3.Max(max, a + Vector3.Max(Vector3.Zero, Vector3.Max(toB, toC)));
        }

        if (count <= MaxTrianglesPerLeaf)
        {
            nodes[node] = new BoxNode(min, max, first, count);
            return;
        }

        int axis = LongestAxis(max - min);
        float[] middles = Array.ConvertAll(triangles[first..(first + count)], triangle =>
            (triangle.A + (triangle.ToB + triangle.ToC) / 3)[axis]
        );
        middles.AsSpan().Sort(triangles.AsSpan(first, count));

        int firstHalf = nodes.Count;
        int firstHalfCount = count / 2;
        nodes[node] = new BoxNode(min, max, first, count, axis, FirstChild: firstHalf);
        nodes.AddRange(default(BoxNode), default(BoxNode));
        BuildNode(firstHalf, first, firstHalfCount);
        BuildNode(firstHalf + 1, first + firstHalfCount, count - firstHalfCount);
    }

    private static int LongestAxis(Vector3 size)
    {
        if (size.X > size.Y && size.X > size.Z)
            return 0;
        return size.Y > size.Z ? 1 : 2;
    }

    private readonly record struct BoxNode(
        Vector3 Min,
        Vector3 Max,
        int FirstTriangle,
        int TriangleCount,
        int Axis = 0,
        int FirstChild = 0
    );

    private readonly record struct Triangle(Vector3 A, Vector3 ToB, Vector3 ToC)
    {
        /// <summary>
        /// Returns the distance from the start of a ray to the triangle, or float.MaxValue if the ray misses it.
        /// </summary>
        public float DistanceTo(Vector3 from, Vector3 direction)
        {
            // Find the point where the ray hits the triangle, with the Möller–Trumbore algorithm. u and v are the
            // barycentric coordinates of that point.
            var directionCrossC = Vector3.Cross(direction, ToC);
            float scale = 1 / Vector3.Dot(ToB, directionCrossC);
            float u = Vector3.Dot(from - A, directionCrossC) * scale;
            bool isBeside = !(u is >= 0 and <= 1);
            if (isBeside)
                return float.MaxValue;

            var fromCrossB = Vector3.Cross(from - A, ToB);
            float v = Vector3.Dot(direction, fromCrossB) * scale;
            float distance = Vector3.Dot(ToC, fromCrossB) * scale;
            return v >= 0 && u + v <= 1 && distance > 1e-4f ? distance : float.MaxValue;
        }
    }
}
