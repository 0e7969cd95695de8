using System.Buffers;

namespace Orvane.Engine;

/// <summary>
/// Triangles that are drawn in one call. The front of a triangle a, b, c is where cross(b - a, c - a) points.
/// </summary>
/// <param name="indices">Three for each triangle: the positions of its corners in <paramref name="vertices"/>.</param>
/// <param name="error">
/// For a simplified shape, the largest distance to the original surface, in the units of the mesh. Otherwise 0.
/// </param>
public sealed class Geometry(Vertex[] vertices, ushort[] indices, float error = 0f)
{
    public const int MaxVertices = ushort.MaxValue;

    public Vertex[] Vertices { get; } = vertices;

    public ushort[] Indices { get; } = indices;

    public float Error { get; } = error;

    /// <summary>
    /// Rises whenever the vertices have changed, so that the renderer sends them to the graphics card again.
    /// </summary>
    public int Version { get; internal set; }

    /// <summary>Returns the bounds of all vertices.</summary>
    public Box3 Measure()
    {
        var bounds = Box3.Empty;
        foreach (ref readonly var vertex in Vertices.AsSpan())
            bounds = bounds.Including(vertex.Position);
        return bounds;
    }

    /// <summary>
    /// Calculates the normal of each vertex as the average of the triangles that share it. Larger triangles count more.
    /// </summary>
    public void RecalculateNormals()
    {
        var sums = ArrayPool<Vector3>.Shared.Rent(Vertices.Length);
        Array.Clear(sums);
        for (int i = 0; i < Indices.Length; i += 3)
        {
            var a = Vertices[Indices[i]].Position;
            var b = Vertices[Indices[i + 1]].Position;
            var c = Vertices[Indices[i + 2]].Position;

            // The length of this vector is twice the area of the triangle.
            var triangleNormal = Vector3.Cross(b - a, c - a);
            foreach (ushort vertex in Indices.AsSpan(i, 3))
                sums[vertex] += triangleNormal;
        }

        for (int i = 0; i < Vertices.Length; i++)
            Vertices[i].Normal = sums[i].LengthSquared() > 0 ? Vector3.Normalize(sums[i]) : Vector3.UnitY;
        ArrayPool<Vector3>.Shared.Return(sums);
        Version++;
    }
}

/// <summary>
/// A part of a mesh with a single material. Large meshes have many small chunks, so that the renderer can skip those
/// that are out of sight and simplify those that are far away.
/// </summary>
public sealed class MeshChunk
{
    public MeshChunk(int materialSlot, params Geometry[] levels)
    {
        MaterialSlot = materialSlot;
        Levels = levels;
        Bounds = levels[0].Measure();
    }

    /// <summary>Index of the material in <see cref="Mesh.Materials"/>.</summary>
    public int MaterialSlot { get; }

    /// <summary>Levels of detail: [0] the original, then simpler and simpler versions.</summary>
    public Geometry[] Levels { get; internal set; }

    public Box3 Bounds { get; internal set; }

    /// <summary>Returns the simplest level whose surface is nowhere further than this from the original.</summary>
    public Geometry Within(float error)
    {
        int level = Levels.Length - 1;
        while (level > 0 && Levels[level].Error > error)
            level--;
        return Levels[level];
    }
}
