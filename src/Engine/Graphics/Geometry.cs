using System.Buffers;

namespace Orvane.Engine;

/// <summary>Triangles that are drawn in one go. For corners a, b, c, cross(b - a, c - a) points outwards.</summary>
/// <param name="error">How far, in the mesh's own units, these triangles stray from the original that they
/// simplify.</param>
public sealed class Geometry(Vertex[] vertices, ushort[] indices, float error = 0f)
{
    public const int MaxVertices = ushort.MaxValue;

    public Vertex[] Vertices { get; } = vertices;

    public ushort[] Indices { get; } = indices;

    public float Error { get; } = error;

    /// <summary>Rises whenever the corners were rewritten, so that the drawing side sends them anew.</summary>
    public int Version { get; internal set; }

    public Box3 Measure()
    {
        var bounds = Box3.Empty;
        foreach (ref readonly var vertex in Vertices.AsSpan())
            bounds = bounds.Including(vertex.Position);
        return bounds;
    }

    /// <summary>Gives every corner the mean direction of the triangles that share it.</summary>
    public void RecalculateNormals()
    {
        var sums = ArrayPool<Vector3>.Shared.Rent(Vertices.Length);
        Array.Clear(sums);
        for (int i = 0; i < Indices.Length; i += 3)
        {
            var first = Vertices[Indices[i]].Position;
            var facing = Vector3.Cross(
                Vertices[Indices[i + 1]].Position - first,
                Vertices[Indices[i + 2]].Position - first
            );
            foreach (ushort corner in Indices.AsSpan(i, 3))
                sums[corner] += facing;
        }

        for (int i = 0; i < Vertices.Length; i++)
            Vertices[i].Normal = sums[i].LengthSquared() > 0 ? Vector3.Normalize(sums[i]) : Vector3.UnitY;
        ArrayPool<Vector3>.Shared.Return(sums);
        Version++;
    }
}

/// <summary>A piece of a mesh with one material, small enough to be culled and simplified by itself.</summary>
public sealed class MeshChunk
{
    public MeshChunk(int materialSlot, params Geometry[] levels)
    {
        MaterialSlot = materialSlot;
        Levels = levels;
        Bounds = levels[0].Measure();
    }

    public int MaterialSlot { get; }

    /// <summary>The original first, then ever coarser forms of it.</summary>
    public Geometry[] Levels { get; internal set; }

    public Box3 Bounds { get; internal set; }

    /// <summary>The coarsest form that strays no further than the given distance.</summary>
    public Geometry Within(float error)
    {
        var level = Levels.Length - 1;
        while (level > 0 && Levels[level].Error > error)
            level--;
        return Levels[level];
    }
}
