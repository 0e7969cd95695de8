namespace Orvane.Engine;

/// <summary>A shape in chunks, with the materials and bones that it was made for.</summary>
public sealed class Mesh : Asset
{
    /// <summary>As many as every OpenGL 3.3 driver can hold in one draw.</summary>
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

    /// <summary>One for each material slot; a view shows them until it is given its own.</summary>
    public Material?[] Materials { get; init; } = [];

    public string[] BoneNames { get; init; } = [];

    /// <summary>For each bone, from the mesh's space into the bone's at rest.</summary>
    public Matrix4x4[] BindPoses { get; init; } = [];

    /// <summary>Whether any corner follows more than two bones, which costs more to draw.</summary>
    public bool BlendsManyBones { get; init; }

    /// <summary>
    /// A mesh with corners of its own, to be rewritten without touching the others that show this one.
    /// </summary>
    public Mesh Copy()
    {
        var chunks = Array.ConvertAll(Chunks, chunk => new MeshChunk(
            chunk.MaterialSlot,
            new Geometry([.. chunk.Levels[0].Vertices], chunk.Levels[0].Indices)
        ));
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

    /// <summary>Moves every corner, in the order of <see cref="GetPositions"/>.</summary>
    public void SetPositions(ReadOnlySpan<Vector3> positions)
    {
        if (positions.Length != VertexCount)
            throw new ArgumentException($"{this} has {VertexCount} corners, not {positions.Length}", nameof(positions));
        Bounds = Box3.Empty;
        foreach (var chunk in Chunks)
        {
            // The simplified forms still show the old shape.
            if (chunk.Levels.Length > 1)
                chunk.Levels = [chunk.Levels[0]];
            var geometry = chunk.Levels[0];
            for (int i = 0; i < geometry.Vertices.Length; i++)
                geometry.Vertices[i].Position = positions[i];
            positions = positions[geometry.Vertices.Length..];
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
