using Gltf = SharpGLTF.Schema2;

namespace Orvane.Content;

public sealed partial class GltfReader
{
    private Mesh ReadMesh(Gltf.Node node)
    {
        string name = node.Mesh.Name ?? NameOf(node);
        var primitives = node.Mesh.Primitives;
        var slots = primitives.Select(primitive => primitive.Material).Distinct().ToList();

        var usedJoints = new List<int>();
        bool isFigure = node.Skin != null;
        var vertices = primitives
            .Select(primitive => ReadVertices(primitive, isFigure ? usedJoints : null, name))
            .ToList();
        if (usedJoints.Count > Mesh.MostBones)
        {
            throw new InvalidDataException(
                $"The mesh \"{name}\" has {usedJoints.Count} bones, but at most {Mesh.MostBones} are possible: split it"
            );
        }

        var parts = new List<(int Slot, Geometry Geometry)>();
        foreach (var (index, primitive) in primitives.Index())
        {
            int slot = slots.IndexOf(primitive.Material);
            foreach (var geometry in Split(primitive, vertices[index], name, isFigure))
                parts.Add((slot, geometry));
        }

        string[] bones = [.. usedJoints.Select(joint => NameOf(node.Skin!.GetJoint(joint).Joint))];
        var chunks = parts
            .AsParallel()
            .AsOrdered()
            .Select(part => new MeshChunk(part.Slot, MeshSimplifier.CreateLevels(part.Geometry, bones)));
        return new Mesh([.. chunks])
        {
            Name = name,
            Materials = [.. slots.Select(material => material == null ? null : materials[material.LogicalIndex])],
            BoneNames = bones,
            BindPoses = [.. usedJoints.Select(joint => Mirror(node.Skin!.GetJoint(joint).InverseBindMatrix))],

            // The weights of each vertex are sorted from the largest to the smallest. So if the third weight (Z) is
            // above 0, at least three bones move the vertex.
            BlendsManyBones = vertices.Exists(part => Array.Exists(part, vertex => vertex.Weights.Z > 0)),
        };
    }

    private static List<Geometry> Split(Gltf.MeshPrimitive primitive, Vertex[] vertices, string name, bool isFigure)
    {
        // The vertices are mirrored, so swap two corners of each triangle. Otherwise, the triangles would face inwards.
        var triangles = primitive
            .GetTriangleIndices()
            .Select(triangle => (triangle.A, triangle.C, triangle.B))
            .ToList();
        if (triangles.Count == 0)
            throw new InvalidDataException($"The mesh \"{name}\" has a part without triangles");

        var parts = MeshChunker.Split(vertices, triangles, isFigure).ToList();
        if (primitive.GetVertexAccessor("NORMAL") == null)
            parts.ForEach(part => part.RecalculateNormals());
        return parts;
    }

    /// <param name="usedJoints">
    /// The method fills this list with the bones that move the vertices. Null for a mesh without bones.
    /// </param>
    private static Vertex[] ReadVertices(Gltf.MeshPrimitive primitive, List<int>? usedJoints, string meshName)
    {
        var positions = primitive.GetVertexAccessor("POSITION").AsVector3Array();
        var normals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var colours = primitive.GetVertexAccessor("COLOR_0")?.AsColorArray();
        var surfaces = primitive.GetVertexAccessor("_SURFACE")?.AsVector4Array();
        var uvs = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var joints = primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
        var weights = primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();
        if (usedJoints != null && (joints == null || weights == null))
            throw new InvalidDataException($"The mesh \"{meshName}\" has a skin but no weights");

        var defaultSurface = SurfaceOf(primitive.Material);
        var vertices = new Vertex[positions.Count];
        for (int i = 0; i < vertices.Length; i++)
        {
            vertices[i] = new Vertex(Mirror(positions[i]))
            {
                Normal = Mirror(normals?[i] ?? Vector3.UnitY),
                Colour = Bytes4.FromFractions(ToSrgb(colours?[i] ?? Vector4.One)),
                Surface = Bytes4.FromFractions(surfaces?[i] ?? defaultSurface),
                U = (Half)(uvs?[i].X ?? 0),
                V = (Half)(uvs?[i].Y ?? 0),
            };
            if (usedJoints != null)
                SetBones(ref vertices[i], joints![i], weights![i], usedJoints);
        }

        return vertices;
    }

    private static Vector4 SurfaceOf(Gltf.Material? material)
    {
        if (material?.FindChannel("MetallicRoughness") is not { } surface)
            return Vector4.Zero;

        float smoothness = 1 - surface.GetFactor("RoughnessFactor");
        bool usesGltfDefaults = smoothness <= 0;
        float metallic = usesGltfDefaults ? 0 : surface.GetFactor("MetallicFactor");
        var emission = material.FindChannel("Emissive")?.Color ?? Vector4.Zero;
        float glow = MathF.Max(emission.X, MathF.Max(emission.Y, emission.Z));
        return new Vector4(metallic, smoothness, glow, w: 0);
    }

    private static void SetBones(ref Vertex vertex, Vector4 joints, Vector4 weights, List<int> usedJoints)
    {
        // Negate the weights, so that Sort puts the largest weight first.
        Span<float> negativeWeights = [-weights.X, -weights.Y, -weights.Z, -weights.W];
        Span<int> sortedJoints = [(int)joints.X, (int)joints.Y, (int)joints.Z, (int)joints.W];
        negativeWeights.Sort(sortedJoints);

        // The weights must add up to exactly 255, even after rounding. So calculate the first weight from the others.
        float sum = MathF.Max(Vector4.Sum(weights), 1e-6f);
        Span<byte> shares = [255, 0, 0, 0];
        for (int i = 1; i < 4; i++)
        {
            shares[i] = (byte)MathF.Round(-negativeWeights[i] / sum * 255);
            shares[0] -= shares[i];
        }

        Span<byte> bones = [0, 0, 0, 0];
        for (int i = 0; i < 4 && shares[i] > 0; i++)
        {
            if (!usedJoints.Contains(sortedJoints[i]))
                usedJoints.Add(sortedJoints[i]);
            bones[i] = (byte)usedJoints.IndexOf(sortedJoints[i]);
        }

        vertex.Bones = new Bytes4(bones[0], bones[1], bones[2], bones[3]);
        vertex.Weights = new Bytes4(shares[0], shares[1], shares[2], shares[3]);
    }
}
