using System.Runtime.InteropServices;

namespace Orvane.Art;

/// <summary>
/// A mesh in the making, in the game's space: a list of triangles, three vertices each. Seen from outside, the vertices
/// run so that cross(b - a, c - a) points outwards. Paint, binding and placement apply to everything that is added
/// after they are set.
/// </summary>
public sealed partial class Shape
{
    private readonly List<Vertex> vertices = [];
    private int smoothingGroups;

    public Paint Paint { get; set; } = 0xCCCCCC;

    /// <summary>The bones that new vertices follow.</summary>
    public Binding Binding { get; set; }

    /// <summary>Moves, turns and scales everything that is added.</summary>
    public Matrix4x4 Placement { get; set; } = Matrix4x4.Identity;

    /// <summary>True if new solids have flat faces instead of smooth shading.</summary>
    public bool Faceted { get; set; }

    /// <summary>
    /// All vertices, three for each triangle. To change what is added later, remember the length and change what
    /// follows.
    /// </summary>
    public Span<Vertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    public int TriangleCount => vertices.Count / 3;

    /// <summary>
    /// Sets the paint, and the binding if one is given, and returns this shape to add something in them.
    /// </summary>
    public Shape With(Paint paint, Binding? binding = null)
    {
        Paint = paint;
        Binding = binding ?? Binding;
        return this;
    }

    /// <summary>
    /// Returns a number for a new smooth surface, or 0 if it must have flat faces. Each solid gets one automatically.
    /// </summary>
    public int NewSmoothingGroup() => Faceted ? 0 : ++smoothingGroups;

    /// <summary>Creates a vertex at a point of the current placement. It is not added yet.</summary>
    public Vertex VertexAt(Vector3 point, int smoothingGroup = 0, Paint? paint = null, Binding? binding = null) =>
        new(Vector3.Transform(point, Placement), paint ?? Paint, binding ?? Binding, smoothingGroup);

    /// <summary>Adds a triangle, unless it has no area.</summary>
    public void Triangle(Vertex a, Vertex b, Vertex c)
    {
        if (Vector3.Cross(b.Position - a.Position, c.Position - a.Position).LengthSquared() > 1e-16f)
            vertices.AddRange(a, b, c);
    }

    public void Quad(Vertex a, Vertex b, Vertex c, Vertex d)
    {
        Triangle(a, b, c);
        Triangle(a, c, d);
    }

    /// <summary>Moves, turns and scales everything that <paramref name="model"/> adds.</summary>
    public void AddPlaced(Vector3 position, Quaternion turn, float scale, Action model)
    {
        var outerPlacement = Placement;
        Placement =
            Matrix4x4.CreateScale(scale)
            * Matrix4x4.CreateFromQuaternion(turn)
            * Matrix4x4.CreateTranslation(position)
            * outerPlacement;
        model();
        Placement = outerPlacement;
    }

    /// <summary>Adds the right half of something, and its mirror image.</summary>
    /// <param name="mirroredBoneOf">Returns the bone on the other side, if the two sides follow different
    /// bones.</param>
    public void AddMirrored(Action modelRightHalf, Func<int, int>? mirroredBoneOf = null)
    {
        int start = vertices.Count;
        modelRightHalf();
        int end = vertices.Count;

        mirroredBoneOf ??= bone => bone;
        Matrix4x4.Invert(Placement, out var toLocal);
        var mirror = toLocal * Matrix4x4.CreateScale(-1, 1, 1) * Placement;
        var mirroredGroups = new Dictionary<int, int> { [0] = 0 };

        // Mirrored triangles would face inwards, so their vertices are added in the opposite order.
        for (int i = start; i < end; i += 3)
            vertices.AddRange(MirrorVertex(vertices[i]), MirrorVertex(vertices[i + 2]), MirrorVertex(vertices[i + 1]));

        Vertex MirrorVertex(Vertex vertex)
        {
            if (!mirroredGroups.TryGetValue(vertex.SmoothingGroup, out int group))
            {
                group = ++smoothingGroups;
                mirroredGroups[vertex.SmoothingGroup] = group;
            }
            return vertex with
            {
                Position = Vector3.Transform(vertex.Position, mirror),
                Normal = Vector3.TransformNormal(vertex.Normal, mirror),
                Binding = vertex.Binding with
                {
                    Bone = mirroredBoneOf(vertex.Binding.Bone),
                    SecondBone = mirroredBoneOf(vertex.Binding.SecondBone),
                },
                SmoothingGroup = group,
            };
        }
    }

    /// <summary>Adds something, and changes each of its vertices.</summary>
    public void AddChanged(Action model, Func<Vertex, Vertex> change)
    {
        int start = vertices.Count;
        model();
        foreach (ref var vertex in Vertices[start..])
            vertex = change(vertex);
    }

    /// <summary>Adds a copy of another shape at the current placement.</summary>
    public void Add(Shape other)
    {
        foreach (var vertex in other.vertices)
        {
            var normal = vertex.Normal;
            if (normal != Vector3.Zero)
                normal = Vector3.Normalize(Vector3.TransformNormal(normal, Placement));
            vertices.Add(
                vertex with
                {
                    Position = Vector3.Transform(vertex.Position, Placement),
                    Normal = normal,
                    SmoothingGroup = vertex.SmoothingGroup == 0 ? 0 : vertex.SmoothingGroup + smoothingGroups,
                }
            );
        }

        smoothingGroups += other.smoothingGroups;
    }

    /// <summary>
    /// Computes all normals that are not set. Flat faces get their own direction. Where triangles of a smooth surface
    /// meet, they share the average, in which wider angles count more.
    /// </summary>
    public Shape AddMissingNormals()
    {
        var all = Vertices;
        var normalSums = new Dictionary<(Vector3, int), Vector3>();
        for (int i = 0; i < all.Length; i++)
        {
            bool needsSmoothNormal = all[i].Normal == Vector3.Zero && all[i].SmoothingGroup != 0;
            if (!needsSmoothNormal)
                continue;
            ref var sum = ref CollectionsMarshal.GetValueRefOrAddDefault(normalSums, MeetingPoint(all[i]), out _);
            sum += FaceNormal(all, i) * AngleAt(all, i);
        }

        for (int i = 0; i < all.Length; i++)
        {
            if (all[i].Normal != Vector3.Zero)
                continue;
            var sum = normalSums.GetValueOrDefault(MeetingPoint(all[i]));
            all[i].Normal = sum.LengthSquared() > 1e-8f ? Vector3.Normalize(sum) : FaceNormal(all, i);
        }

        return this;
    }

    /// <summary>
    /// Returns the same value for vertices that share their normal: those of one surface at the same quarter of a
    /// millimetre.
    /// </summary>
    private static (Vector3, int) MeetingPoint(in Vertex vertex)
    {
        // Adding zero turns -0 into 0, so that both count as the same point.
        var rounded = Vector3.Round(vertex.Position * 4000) + Vector3.Zero;
        return (rounded, vertex.SmoothingGroup);
    }

    /// <summary>Returns the edge from a vertex to the next one of its triangle, or to the one after that.</summary>
    private static Vector3 EdgeFrom(Span<Vertex> all, int vertex, int steps)
    {
        int firstOfTriangle = vertex - vertex % 3;
        int other = firstOfTriangle + (vertex + steps) % 3;
        return all[other].Position - all[vertex].Position;
    }

    private static Vector3 FaceNormal(Span<Vertex> all, int vertex)
    {
        int firstOfTriangle = vertex - vertex % 3;
        var normal = Vector3.Cross(EdgeFrom(all, firstOfTriangle, steps: 1), EdgeFrom(all, firstOfTriangle, steps: 2));
        return normal.LengthSquared() > 1e-24f ? Vector3.Normalize(normal) : Vector3.UnitY;
    }

    private static float AngleAt(Span<Vertex> all, int vertex)
    {
        var toNext = EdgeFrom(all, vertex, steps: 1);
        var toPrevious = EdgeFrom(all, vertex, steps: 2);
        return MathF.Atan2(Vector3.Cross(toNext, toPrevious).Length(), Vector3.Dot(toNext, toPrevious));
    }
}
