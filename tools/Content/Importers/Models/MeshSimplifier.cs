namespace Orvane.Content;

/// <summary>
/// Makes coarser forms of a geometry by pulling points onto their neighbours, the least noticeable first. Corners that
/// share a place move together but keep their own colour and normal, so trims and hard edges stay crisp.
/// </summary>
internal sealed class MeshSimplifier
{
    /// <summary>
    /// A change of colour from black to white counts like a bump of this share of the distance moved.
    /// </summary>
    private const float ColourWeight = 0.25f;

    private const int FewestTriangles = 24;

    /// <summary>
    /// What is rounded more tightly than this, in metres, is a tail, a horn or a rib, and keeps its form as faces do.
    /// </summary>
    private const float FineRadius = 0.06f;

    /// <summary>How many times a dent counts in a figure's face and its finest parts.</summary>
    private const float FineWeight = 2.2f;

    private readonly Vertex[] corners;
    private readonly Point[] pointOf;
    private readonly bool[] removed;
    private readonly List<Point> points = [];
    private readonly PriorityQueue<(Point From, Point To, int Stamp), (float Error, int Order)> moves = new();
    private int triangleCount;
    private int offered;
    private float worstError;

    private MeshSimplifier(Geometry original, string[] bones)
    {
        corners = [.. original.Indices.Select(index => original.Vertices[index])];
        pointOf = new Point[corners.Length];
        triangleCount = corners.Length / 3;
        removed = new bool[triangleCount];
        Weld();
        if (bones.Length > 0)
            WeighFineParts(bones);
        for (var triangle = 0; triangle < removed.Length; triangle++)
            AddPlanes(triangle);
        points.ForEach(OfferBestMove);
    }

    /// <summary>The original, followed by forms with ever fewer triangles.</summary>
    /// <param name="bones">The names of those that a figure's corners follow.</param>
    public static Geometry[] Levels(Geometry original, string[] bones)
    {
        var simplifier = new MeshSimplifier(original, bones);
        List<Geometry> levels = [original];

        // Figures come in crowds and take little room, so they get closer steps.
        var (most, twentieths) = bones.Length > 0 ? (7, 12) : (5, 9);
        while (levels.Count < most && simplifier.triangleCount >= FewestTriangles * 2)
        {
            var before = simplifier.triangleCount;
            simplifier.ReduceTo(before * twentieths / 20);
            if (
                simplifier.triangleCount is 0
                || simplifier.triangleCount > before * 0.85f
                || simplifier.Snapshot() is not { } level
            )
            {
                break;
            }
            levels.Add(level);
        }

        return [.. levels];
    }

    private static int Next(int corner) => corner % 3 == 2 ? corner - 2 : corner + 1;

    private static int Previous(int corner) => Next(Next(corner));

    private static float ColourGap(in Vertex first, in Vertex second) =>
        Vector4.Distance(first.Colour.ToFractions(), second.Colour.ToFractions()) * 0.5f;

    private static bool LookAlike(in Vertex first, in Vertex second) =>
        first.Colour == second.Colour && first.U == second.U && first.V == second.V;

    private void Weld()
    {
        var known = new Dictionary<(Vector3, Bytes4, Bytes4), Point>();
        for (var corner = 0; corner < corners.Length; corner++)
        {
            var vertex = corners[corner];
            var key = (Vector3.Round(vertex.Position * 10000f), vertex.Bones, vertex.Weights);
            if (!known.TryGetValue(key, out var point))
                points.Add(known[key] = point = new Point(vertex));
            pointOf[corner] = point;
        }

        for (var corner = 0; corner < corners.Length; corner++)
        {
            // Welding leaves nothing of the very thinnest triangles.
            var (point, next, previous) = (pointOf[corner], pointOf[Next(corner)], pointOf[Previous(corner)]);
            if (point == next || next == previous || previous == point)
                Remove(corner);
            else
                point.Corners.Add(corner);
        }
    }

    private void WeighFineParts(string[] bones)
    {
        for (var corner = 0; corner < corners.Length; corner++)
        {
            var isFace = bones[corners[corner].Bones.X] is "head" or "jaw";
            var weight = isFace ? FineWeight : WeightOfBend(corners[corner], corners[Next(corner)]);
            foreach (var point in (ReadOnlySpan<Point>)[pointOf[corner], pointOf[Next(corner)]])
                point.Weight = MathF.Max(point.Weight, weight);
        }
    }

    private static float WeightOfBend(in Vertex first, in Vertex second)
    {
        var turn = Vector3.Distance(first.Normal, second.Normal);
        var radius = Vector3.Distance(first.Position, second.Position) / MathF.Max(turn, 1e-3f);
        return Math.Clamp(FineRadius / MathF.Max(radius, 1e-3f), 1f, FineWeight);
    }

    private void Remove(int corner)
    {
        triangleCount -= removed[corner / 3] ? 0 : 1;
        removed[corner / 3] = true;
    }

    private void AddPlanes(int triangle)
    {
        var first = triangle * 3;
        var normal = Facing(first, pointOf[first].Position);
        if (removed[triangle] || normal.LengthSquared() < 1e-18f)
            return;
        var area = normal.Length();
        normal /= area;
        for (var corner = first; corner < first + 3; corner++)
        {
            var (point, next) = (pointOf[corner], pointOf[Next(corner)]);
            point.Planes.Add(normal, point.Position, area);
            if (!IsOutline(corner, normal))
                continue;

            // A wall on open borders and colour seams keeps them from wandering within the surface.
            var edge = next.Position - point.Position;
            var wall = Vector3.Normalize(Vector3.Cross(edge, normal));
            point.Planes.Add(wall, point.Position, edge.LengthSquared());
            next.Planes.Add(wall, point.Position, edge.LengthSquared());
        }
    }

    // The back of a leaf is no neighbour of its front.
    private bool IsOutline(int corner, Vector3 normal) =>
        !pointOf[corner]
            .Corners.Any(other =>
                pointOf[Previous(other)] == pointOf[Next(corner)]
                && LookAlike(corners[other], corners[corner])
                && Vector3.Dot(Vector3.Normalize(Facing(other, pointOf[other].Position)), normal) > -0.7f
            );

    private Vector3 Facing(int corner, Vector3 at) =>
        Vector3.Cross(pointOf[Next(corner)].Position - at, pointOf[Previous(corner)].Position - at);

    private void OfferBestMove(Point point)
    {
        point.Stamp++;
        point.Corners.RemoveAll(corner => removed[corner / 3]);
        (Point? To, float Error) best = (null, float.MaxValue);
        foreach (var corner in point.Corners)
        {
            foreach (var neighbour in (ReadOnlySpan<int>)[Next(corner), Previous(corner)])
            {
                var error = ErrorOf(corner, neighbour);
                if (error < best.Error && !Folds(point, pointOf[neighbour]))
                    best = (pointOf[neighbour], error);
            }
        }

        if (best.To != null)
            moves.Enqueue((point, best.To, point.Stamp), (best.Error, offered++));
    }

    private float ErrorOf(int corner, int onto)
    {
        var (from, to) = (pointOf[corner], pointOf[onto]);
        var distance = Vector3.Distance(from.Position, to.Position);
        var colour = ColourGap(corners[corner], corners[onto]) * ColourWeight;

        // A joint that looks straight at rest still needs its rings when it bends.
        var bend = from.Skin.Bones == to.Skin.Bones && from.Skin.Weights == to.Skin.Weights ? 0f : 0.08f;
        return (from.Planes.DistanceTo(to.Position) + distance * (colour + bend + 0.002f)) * from.Weight;
    }

    private bool Folds(Point from, Point to)
    {
        foreach (var corner in from.Corners)
        {
            if (pointOf[Next(corner)] == to || pointOf[Previous(corner)] == to)
                continue;
            var (before, after) = (Facing(corner, from.Position), Facing(corner, to.Position));
            if (Vector3.Dot(before, after) < 0.3f * before.Length() * after.Length())
                return true;
        }

        return false;
    }

    private void ReduceTo(int triangles)
    {
        while (triangleCount > triangles && moves.TryDequeue(out var move, out var cost))
        {
            if (move.Stamp != move.From.Stamp)
                continue;
            worstError = MathF.Max(worstError, cost.Error);
            Collapse(move.From, move.To);
        }
    }

    private void Collapse(Point from, Point to)
    {
        var touched = from
            .Corners.SelectMany(corner => new[] { pointOf[Next(corner)], pointOf[Previous(corner)] })
            .Distinct()
            .ToList();
        var heirs = new Dictionary<Vertex, Vertex>();
        foreach (
            var corner in from.Corners.Where(corner => pointOf[Next(corner)] == to || pointOf[Previous(corner)] == to)
        )
        {
            heirs[corners[corner]] = corners[pointOf[Next(corner)] == to ? Next(corner) : Previous(corner)];
            Remove(corner);
        }

        foreach (var corner in from.Corners.Where(corner => !removed[corner / 3]))
        {
            corners[corner] = heirs.TryGetValue(corners[corner], out var heir)
                ? heir
                : corners[corner] with
                {
                    Position = to.Position,
                    Bones = to.Skin.Bones,
                    Weights = to.Skin.Weights,
                };
            pointOf[corner] = to;
            to.Corners.Add(corner);
        }

        to.Planes.Add(from.Planes);
        from.Corners.Clear();
        from.Stamp++;
        touched.ForEach(OfferBestMove);
    }

    private Geometry? Snapshot()
    {
        var known = new OrderedDictionary<Vertex, ushort>();
        var indices = new List<ushort>();
        for (var corner = 0; corner < corners.Length; corner++)
        {
            if (removed[corner / 3])
                continue;
            known.TryAdd(corners[corner], (ushort)known.Count);
            indices.Add(known[corners[corner]]);
        }

        return known.Count > Geometry.MaxVertices ? null : new Geometry([.. known.Keys], [.. indices], worstError);
    }

    private sealed class Point(Vertex vertex)
    {
        public PlaneSum Planes;
        public int Stamp;
        public float Weight = 1f;

        public Vertex Skin { get; } = vertex;

        public Vector3 Position { get; } = vertex.Position;

        public List<int> Corners { get; } = [];
    }

    /// <summary>
    /// Weighted planes, folded into the ten numbers that give the mean square distance of any point to them.
    /// </summary>
    private struct PlaneSum
    {
        private double xx,
            xy,
            xz,
            xd,
            yy,
            yz,
            yd,
            zz,
            zd,
            dd,
            weight;

        public void Add(Vector3 normal, Vector3 through, double share)
        {
            double x = normal.X,
                y = normal.Y,
                z = normal.Z;
            var d = -(x * through.X + y * through.Y + z * through.Z);
            (xx, xy, xz, xd) = (xx + share * x * x, xy + share * x * y, xz + share * x * z, xd + share * x * d);
            (yy, yz, yd) = (yy + share * y * y, yz + share * y * z, yd + share * y * d);
            (zz, zd, dd, weight) = (zz + share * z * z, zd + share * z * d, dd + share * d * d, weight + share);
        }

        public void Add(in PlaneSum other)
        {
            (xx, xy, xz, xd) = (xx + other.xx, xy + other.xy, xz + other.xz, xd + other.xd);
            (yy, yz, yd) = (yy + other.yy, yz + other.yz, yd + other.yd);
            (zz, zd, dd, weight) = (zz + other.zz, zd + other.zd, dd + other.dd, weight + other.weight);
        }

        public readonly float DistanceTo(Vector3 point)
        {
            double x = point.X,
                y = point.Y,
                z = point.Z;
            var sum =
                xx * x * x
                + yy * y * y
                + zz * z * z
                + dd
                + 2 * (xy * x * y + xz * x * z + yz * y * z + xd * x + yd * y + zd * z);
            return weight > 0 ? (float)Math.Sqrt(Math.Max(sum, 0) / weight) : 0f;
        }
    }
}
