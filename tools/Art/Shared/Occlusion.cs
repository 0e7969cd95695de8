/*
 * Measures how open each corner of a shape is to its surroundings and answers whether something
 * blocks a ray. The constructor flattens the blockers into one triangle array, and Split sorts
 * that array into a tree of boxes. Bake sends a dome of rays from each distinct corner through
 * Cast, which walks the tree and returns the nearest hit. After construction the tree and
 * triangles are only read, which lets Bake work on many corners in parallel.
 */
namespace Orvane.Art;

/// <summary>
/// Bakes into each corner how much of the sky it sees, by casting rays against a tree of boxes around the triangles.
/// </summary>
public sealed class Occlusion
{
    private const int LeafSize = 4;
    /// <summary>
    /// Rays start this far off the surface, so that they do not hit the triangles they start from.
    /// </summary>
    private const float Lift = 0.004f;

    private readonly Triangle[] triangles;
    /// <summary>
    /// Starts with a placeholder at index 0 for the root, which Split fills in.
    /// </summary>
    private readonly List<Branch> branches = [default];

    /// <summary>These shapes are what stands in the way.</summary>
    public Occlusion(params IEnumerable<Shape> blockers)
    {
        triangles =
        [
            .. blockers
                .SelectMany(shape => shape.Corners.ToArray().Chunk(3))
                .Select(three => new Triangle(
                    three[0].Position,
                    three[1].Position - three[0].Position,
                    three[2].Position - three[0].Position
                )),
        ];
        Split(0, 0, triangles.Length);
    }

    /// <summary>What is further away than <paramref name="reach"/> casts no shade. A ground at that height shades
    /// too.</summary>
    public void Bake(Shape shape, float reach, int rays = 24, float ground = float.NegativeInfinity)
    {
        // Corners with the same position and normal share one result. Finish must come first,
        // because the normals steer the rays and are part of the lookup key below.
        var spots = shape
            .Finish()
            .Corners.ToArray()
            .Select(corner => (corner.Position, corner.Normal))
            .Distinct()
            .ToArray();
        var openness = spots
            .AsParallel()
            .ToDictionary(spot => spot, spot => OpennessAt(spot.Position, spot.Normal, reach, rays, ground));
        foreach (ref var corner in shape.Corners)
            corner.Openness = openness[(corner.Position, corner.Normal)];
    }

    /// <summary>Whether anything stands within reach that way.</summary>
    public bool IsHidden(Vector3 point, Vector3 way, float reach) => Cast(point, way, reach) < reach;

    private float OpennessAt(Vector3 point, Vector3 normal, float reach, int rays, float ground)
    {
        const float goldenAngle = 2.39996f;
        var turn = Turns.Along(normal, Vector3.UnitZ);
        float sum = 0;
        for (int i = 0; i < rays; i++)
        {
            // Spread evenly over a disc and lifted onto the dome, so that steep light counts for more.
            float outwards = MathF.Sqrt((i + 0.5f) / rays);
            var (z, x) = MathF.SinCos(i * goldenAngle);
            var way = Vector3.Transform(
                new Vector3(x * outwards, MathF.Sqrt(1 - outwards * outwards), z * outwards),
                turn
            );
            // A falling ray ends at the ground: from height 1 with way.Y = -0.5 and ground 0,
            // after 2 units. The default ground of minus infinity gives plus infinity, which is
            // clamped to reach. A point below the ground gets 0.
            float free = Cast(
                point + normal * Lift,
                way,
                way.Y < 0 ? Math.Clamp((ground - point.Y) / way.Y, 0, reach) : reach
            );
            // A blocker at half the reach still leaves 0.66 of the light, so shade deepens mainly
            // close to a blocker.
            sum += MathF.Pow(free / reach, 0.6f);
        }

        return sum / rays;
    }

    private float Cast(Vector3 from, Vector3 way, float nearest)
    {
        // Holds the branches still to visit, beginning with the zeroed first entry, the root.
        // Split halves by count, so the tree is at most about 30 levels deep and 64 entries
        // suffice.
        Span<int> open = stackalloc int[64];
        var slowness = Vector3.One / way;
        for (int count = 1; count > 0; )
        {
            var branch = branches[open[--count]];
            var (one, two) = ((branch.Low - from) * slowness, (branch.High - from) * slowness);
            var (enter, leave) = (Vector3.MinNative(one, two), Vector3.MaxNative(one, two));
            // The ray misses the box if it enters one pair of sides after leaving another. Because
            // "nearest" shrinks with each hit, boxes beyond the closest hit are skipped too.
            if (
                Math.Max(Math.Max(enter.X, enter.Y), Math.Max(enter.Z, 0))
                > Math.Min(Math.Min(leave.X, leave.Y), Math.Min(leave.Z, nearest))
            )
            {
                continue;
            }
            if (branch.Count > LeafSize)
            {
                (open[count++], open[count++]) = (branch.First, branch.First + 1);
            }
            else
            {
                foreach (ref var triangle in triangles.AsSpan(branch.First, branch.Count))
                    nearest = Math.Min(nearest, triangle.Distance(from, way));
            }
        }

        return nearest;
    }

    private void Split(int index, int first, int count)
    {
        var (low, high) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        foreach (var (a, toB, toC) in triangles.AsSpan(first, count))
        {
            low = Vector3.Min(low, a + Vector3.Min(Vector3.Zero, Vector3.Min(toB, toC)));
            high = Vector3.Max(high, a + Vector3.Max(Vector3.Zero, Vector3.Max(toB, toC)));
        }

        // The halves take the next two free slots. They are added before the recursion, which
        // appends its own branches, so that they stay side by side as Cast expects.
        int halves = branches.Count;
        branches[index] = new Branch(low, high, count > LeafSize ? halves : first, count);
        if (count <= LeafSize)
            return;

        var size = high - low;
        int axis =
            size.X > size.Y && size.X > size.Z ? 0
            : size.Y > size.Z ? 1
            : 2;
        float[] middles = Array.ConvertAll(triangles[first..(first + count)], triangle =>
            (triangle.A + (triangle.ToB + triangle.ToC) / 3)[axis]
        );
        // Orders the triangles by their middles along the longest side of the box. Each half is
        // then one unbroken range, which a branch can describe with First and Count.
        middles.AsSpan().Sort(triangles.AsSpan(first, count));
        branches.AddRange(default(Branch), default(Branch));
        Split(halves, first, count / 2);
        Split(halves + 1, first + count / 2, count - count / 2);
    }

    /// <summary>
    /// With few enough triangles a leaf, and First is the first of them; else First is the first of its two halves.
    /// </summary>
    private readonly record struct Branch(Vector3 Low, Vector3 High, int First, int Count);

    private readonly record struct Triangle(Vector3 A, Vector3 ToB, Vector3 ToC)
    {
        /// <summary>
        /// Finds the hit with the Möller–Trumbore test, from either side of the triangle. A miss
        /// gives float.MaxValue, which never wins the minimum in Cast.
        /// </summary>
        public float Distance(Vector3 from, Vector3 way)
        {
            var across = Vector3.Cross(way, ToC);
            float scale = 1 / Vector3.Dot(ToB, across);
            float u = Vector3.Dot(from - A, across) * scale;
            // Written as a negation so that NaN, which a ray parallel to the triangle can give,
            // also counts as a miss.
            if (!(u is >= 0 and <= 1))
                return float.MaxValue;
            var other = Vector3.Cross(from - A, ToB);
            float v = Vector3.Dot(way, other) * scale;
            float distance = Vector3.Dot(ToC, other) * scale;
            // Hits behind the start or closer than 0.0001 are ignored.
            return v >= 0 && u + v <= 1 && distance > 1e-4f ? distance : float.MaxValue;
        }
    }
}
