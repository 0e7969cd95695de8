using System.Runtime.InteropServices;

namespace Orvane.Art;

/// <summary>A mesh. New triangles get the current paint, binding and placement.</summary>
public sealed partial class Shape
{
    private readonly List<Vertex> vertices = [];
    private int smoothingGroups;

    public Paint Paint { get; set; } = 0xCCCCCC;

    public Binding Binding { get; set; }

    public Matrix4x4 Placement { get; set; } = Matrix4x4.Identity;

    /// <summary>
    /// True for flat shading, which shows the edges between the triangles of new surfaces. False for smooth shading,
    /// which hides these edges.
    /// </summary>
    public bool Faceted { get; set; }

    /// <summary>All vertices, three for each triangle. Don't add triangles while you use this span.</summary>
    public Span<Vertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    public int TriangleCount => vertices.Count / 3;

    public Shape With(Paint paint, Binding? binding = null)
    {
        Paint = paint;
        Binding = binding ?? Binding;
        return this;
    }

    public int NewSmoothingGroup() => Faceted ? 0 : ++smoothingGroups;

    /// <summary>
    /// Creates a vertex, but does not add it to the mesh. "point" is relative to the current <see cref="Placement"/>.
    /// </summary>
    public Vertex VertexAt(Vector3 point, int smoothingGroup = 0, Paint? paint = null, Binding? binding = null) =>
        new(Vector3.Transform(point, Placement), paint ?? Paint, binding ?? Binding, smoothingGroup);

    /// <summary>Adds a triangle. It is only visible from the side where a, b and c are in clockwise order.</summary>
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

    /// <summary>Adds the right half (+x) of an object, and then its mirror image as the left half.</summary>
    public void AddMirrored(Action modelRightHalf, Func<int, int>? leftBoneOf = null)
    {
        int start = vertices.Count;
        modelRightHalf();
        int end = vertices.Count;

        leftBoneOf ??= bone => bone;
        Matrix4x4.Invert(Placement, out var toLocal);
        var mirror = toLocal * Matrix4x4.CreateScale(-1, 1, 1) * Placement;
        var mirroredGroups = new Dictionary<int, int> { [0] = 0 };

        // Mirrored triangles would only be visible from inside, so add their vertices in the opposite order.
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
                    Bone = leftBoneOf(vertex.Binding.Bone),
                    SecondBone = leftBoneOf(vertex.Binding.SecondBone),
                },
                SmoothingGroup = group,
            };
        }
    }

    public void AddChanged(Action model, Func<Vertex, Vertex> change)
    {
        int start = vertices.Count;
        model();
        foreach (ref var vertex in Vertices[start..])
            vertex = change(vertex);
    }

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
    /// Calculates normals for vertices without one. Vertices at the same position share a normal if they have the same
    /// smoothing group. In group 0, each triangle is flat.
    /// </summary>
    public Shape AddMissingNormals()
    {
        var all = Vertices;
        var sharedNormals = new Dictionary<(Vector3, int), Vector3>();
        for (int i = 0; i < all.Length; i++)
        {
            bool isMissing = all[i].Normal == Vector3.Zero;
            if (!isMissing || all[i].SmoothingGroup == 0)
                continue;
            var key = SharedNormalKey(all[i]);
            sharedNormals[key] = sharedNormals.GetValueOrDefault(key) + FaceNormal(all, i) * AngleAt(all, i);
        }

        for (int i = 0; i < all.Length; i++)
        {
            bool isMissing = all[i].Normal == Vector3.Zero;
            if (!isMissing)
                continue;
            var key = SharedNormalKey(all[i]);
            bool isShared = sharedNormals.TryGetValue(key, out var normal) && normal.LengthSquared() > 1e-8f;
            all[i].Normal = isShared ? Vector3.Normalize(normal) : FaceNormal(all, i);
        }

        return this;
    }

    private static (Vector3, int) SharedNormalKey(in Vertex vertex)
    {
        // Round the position, because vertices that should be at the same position can differ slightly.
        var rounded = Vector3.Round(vertex.Position * 4000);
        return (rounded, vertex.SmoothingGroup);
    }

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
