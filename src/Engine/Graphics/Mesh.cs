namespace Orvane.Engine;

/// <summary>A 3D shape with the materials and bones that it was made for.</summary>
public sealed class Mesh : Asset
{
    /// <summary>Maximum number of bones. Every OpenGL 3.3 driver supports this many in one draw call.</summary>
    public const int MostBones = 64;

    public Mesh(params MeshChunk[] chunks)
    {
        Chunks = chunks;
        Bounds = chunks.Aggregate(Box3.Empty, (box, chunk) => box.Including(chunk.Bounds));
        VertexCount = chunks.Sum(chunk => chunk.Levels[0].Vertices.Length);
    }

    public MeshChunk[] Chunks { get; }

    public Box3 Bounds { get; private set; }

    public int VertexCount { get; }

    /// <summary>The default material of each slot. A <see cref="Renderer"/> can replace them.</summary>
    public Material?[] Materials { get; init; } = [];

    public string[] BoneNames { get; init; } = [];

    /// <summary>
    /// For each bone, the matrix from the space of the mesh to that of the bone in its rest position.
    /// </summary>
    public Matrix4x4[] BindPoses { get; init; } = [];

    /// <summary>True if any vertex follows more than two bones. Such a mesh takes longer to draw.</summary>
    public bool BlendsManyBones { get; init; }

    /// <summary>Returns a mesh whose vertices can be changed without changing this one.</summary>
    public Mesh Copy()
    {
        var chunks = Array.ConvertAll(Chunks, chunk =>
        {
            var original = chunk.Levels[0];
            return new MeshChunk(chunk.MaterialSlot, new Geometry([.. original.Vertices], original.Indices));
        });
        return new Mesh(chunks)
        {
            Name = Name,
            Materials = Materials,
            BoneNames = BoneNames,
            BindPoses = BindPoses,
            BlendsManyBones = BlendsManyBones,
        };
    }

    public Vector3[] GetPositions() =>
        [.. Chunks.SelectMany(chunk => chunk.Levels[0].Vertices).Select(vertex => vertex.Position)];

    /// <summary>Moves all vertices. The positions are in the same order as in <see cref="GetPositions"/>.</summary>
    public void SetPositions(ReadOnlySpan<Vector3> positions)
    {
        if (positions.Length != VertexCount)
            throw new ArgumentException($"{this} has {VertexCount} corners, not {positions.Length}", nameof(positions));

        Bounds = Box3.Empty;
        int nextPosition = 0;
        foreach (var chunk in Chunks)
        {
            // The simplified versions still have the old shape, so they are dropped.
            if (chunk.Levels.Length > 1)
                chunk.Levels = [chunk.Levels[0]];

            var geometry = chunk.Levels[0];
            for (int i = 0; i < geometry.Vertices.Length; i++)
            {
                geometry.Vertices[i].Position = positions[nextPosition];
                nextPosition++;
            }

            geometry.Version++;
            chunk.Bounds = geometry.Measure();
            Bounds = Bounds.Including(chunk.Bounds);
        }
    }

    public void RecalculateNormals()
    {
        foreach (var chunk in Chunks)
            chunk.Levels[0].RecalculateNormals();
    }
}
