using Gltf = SharpGLTF.Schema2;

namespace Orvane.Content;

public sealed partial class GltfReader
{
    private Mesh ReadMesh(Gltf.Node node)
    {
        string name = node.Mesh.Name ?? NameOf(node);
        var primitives = node.Mesh.Primitives;
        var slots = primitives.Select(primitive => primitive.Material).Distinct().ToList();

        // Only the bones that this mesh follows are kept: a helmet sends one bone to the graphics card, not sixty.
        var joints = new List<int>();
        var corners = primitives
            .Select(primitive => ReadCorners(primitive, node.Skin == null ? null : joints, name))
            .ToList();
        if (joints.Count > Mesh.MostBones)
        {
            throw new InvalidDataException(
                $"The mesh \"{name}\" follows {joints.Count} bones, {Mesh.MostBones} at most are possible: split it"
            );
        }

        var pieces = primitives
            .SelectMany(
                (primitive, index) =>
                    Split(primitive, corners[index], name, isFigure: node.Skin != null)
                        .Select(piece => (Slot: slots.IndexOf(primitive.Material), Geometry: piece))
            )
            .ToList();
        string[] bones = [.. joints.Select(joint => NameOf(node.Skin!.GetJoint(joint).Joint))];
        return new Mesh([
            .. pieces
                .AsParallel()
                .AsOrdered()
                .Select(piece => new MeshChunk(piece.Slot, MeshSimplifier.Levels(piece.Geometry, bones))),
        ])
        {
            Name = name,
            Materials = [.. slots.Select(material => material == null ? null : materials[material.LogicalIndex])],
            BoneNames = bones,
            BindPoses = [.. joints.Select(joint => Mirrored(node.Skin!.GetJoint(joint).InverseBindMatrix))],
            BlendsManyBones = corners.Exists(vertices => Array.Exists(vertices, vertex => vertex.Weights.Z > 0)),
        };
    }

    private static List<Geometry> Split(Gltf.MeshPrimitive primitive, Vertex[] vertices, string name, bool isFigure)
    {
        var triangles = primitive
            .GetTriangleIndices()
            .Select(triangle => (triangle.A, triangle.C, triangle.B))
            .ToList();
        if (triangles.Count == 0)
            throw new InvalidDataException($"The mesh \"{name}\" has a part without triangles");
        var pieces = MeshChunker.Split(vertices, triangles, isFigure).ToList();
        if (primitive.GetVertexAccessor("NORMAL") == null)
            pieces.ForEach(piece => piece.RecalculateNormals());
        return pieces;
    }

    private static Vertex[] ReadCorners(Gltf.MeshPrimitive primitive, List<int>? joints, string name)
    {
        var positions = primitive.GetVertexAccessor("POSITION").AsVector3Array();
        var normals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var colours = primitive.GetVertexAccessor("COLOR_0")?.AsColorArray();
        var surfaces = primitive.GetVertexAccessor("_SURFACE")?.AsVector4Array();
        var uvs = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var bones = primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
        var weights = primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();
        if (joints != null && (bones == null || weights == null))
            throw new InvalidDataException($"The mesh \"{name}\" has a skin but no weights");

        var plainSurface = SurfaceOf(primitive.Material);
        var vertices = new Vertex[positions.Count];
        for (int i = 0; i < vertices.Length; i++)
        {
            vertices[i] = new Vertex(Mirrored(positions[i]))
            {
                Normal = Mirrored(normals?[i] ?? Vector3.UnitY),
                Colour = Bytes4.FromFractions(AsSeen(colours?[i] ?? Vector4.One)),
                Surface = Bytes4.FromFractions(surfaces?[i] ?? plainSurface),
                U = (Half)(uvs?[i].X ?? 0),
                V = (Half)(uvs?[i].Y ?? 0),
            };
            if (joints != null)
                (vertices[i].Bones, vertices[i].Weights) = PackSkin(bones![i], weights![i], joints);
        }

        return vertices;
    }

    private static Vector4 SurfaceOf(Gltf.Material? material)
    {
        if (material?.FindChannel("MetallicRoughness") is not { } finish)
            return Vector4.Zero;
        var glow = material.FindChannel("Emissive")?.Color ?? Vector4.Zero;
        float gloss = 1 - finish.GetFactor("RoughnessFactor");

        // A file that says nothing means fully rough metal, which no artist wants.
        return new Vector4(
            gloss > 0 ? finish.GetFactor("MetallicFactor") : 0,
            gloss,
            MathF.Max(glow.X, MathF.Max(glow.Y, glow.Z)),
            0
        );
    }

    // Heaviest first and adding up to exactly 255: a corner whose weights fall short is pulled towards the world's
    // origin.
    private static (Bytes4 Bones, Bytes4 Weights) PackSkin(Vector4 bones, Vector4 weights, List<int> joints)
    {
        Span<float> lightness = [-weights.X, -weights.Y, -weights.Z, -weights.W];
        Span<int> joint = [(int)bones.X, (int)bones.Y, (int)bones.Z, (int)bones.W];
        lightness.Sort(joint);
        Span<byte> places = stackalloc byte[4];
        Span<byte> shares = [255, 0, 0, 0];
        for (int i = 1; i < 4; i++)
        {
            shares[i] = (byte)MathF.Round(-lightness[i] / MathF.Max(Vector4.Sum(weights), 1e-6f) * 255);
            shares[0] -= shares[i];
        }

        for (int i = 0; i < 4 && shares[i] > 0; i++)
        {
            if (!joints.Contains(joint[i]))
                joints.Add(joint[i]);
            places[i] = (byte)joints.IndexOf(joint[i]);
        }

        return (
            new Bytes4(places[0], places[1], places[2], places[3]),
            new Bytes4(shares[0], shares[1], shares[2], shares[3])
        );
    }
}
