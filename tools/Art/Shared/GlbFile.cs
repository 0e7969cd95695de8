/*
 * Collects nodes, skins, meshes, materials and animation clips in one SharpGLTF model and writes
 * them out as GLB bytes. AddMesh turns each corner of a shape into a PackedVertex, stores equal
 * ones once, and writes one buffer view per vertex attribute plus one for the indices. Positions,
 * normals and turns pass through the Mirror methods on their way in, so callers work in the game's
 * own coordinates throughout. Create bone nodes before AddSkin, and a clip before adding its keys.
 * Call the parameterless ToBytes last, since it writes the model as it stands at that moment.
 */
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Transforms;

namespace Orvane.Art;

/// <summary>
/// Creates a binary glTF file. The x axis is mirrored, because the game is left-handed and glTF is right-handed.
/// </summary>
public sealed class GlbFile
{
    private readonly ModelRoot root = ModelRoot.CreateModel();
    /// <summary>
    /// Created by the first AddMesh call without a material of its own, then shared by later such
    /// meshes. It stays null while each mesh brings its own.
    /// </summary>
    private Material? defaultMaterial;

    public Node AddNode(
        string name,
        Node? parent = null,
        Vector3 position = default,
        Quaternion? turn = null,
        float scale = 1,
        JsonObject? flags = null
    )
    {
        // Without a parent the node becomes a root of scene 0. The transform below is relative to
        // the parent. Mirroring at each level keeps the whole hierarchy consistent, and the
        // uniform scale needs no change.
        var node = parent?.CreateNode(name) ?? root.UseScene(0).CreateNode(name);
        node.LocalTransform = new AffineTransform(
            new Vector3(scale),
            Mirror(turn ?? Quaternion.Identity),
            Mirror(position)
        );
        node.Extras = flags;
        return node;
    }

    /// <param name="bones">The bones in their rest pose, in the order of <see cref="Skeleton.Bones"/>.</param>
    public Skin AddSkin(IEnumerable<Node> bones)
    {
        var skin = root.CreateSkin("skeleton");
        // The JOINTS_0 attribute holds bone numbers that glTF reads as positions in this list, so
        // another order would tie vertices to the wrong bones.
        skin.BindJoints([.. bones]);
        return skin;
    }

    /// <summary>Adds a material for a surface that <see cref="Paint"/> cannot describe, such as water.</summary>
    public Material AddMaterial(string name, bool seeThrough = false, bool twoSided = false, JsonObject? extras = null)
    {
        var material = root.CreateMaterial(name);
        material.InitializePBRMetallicRoughness();
        // The metallic factor of glTF is 1 by default, which would make the whole surface metal.
        material.FindChannel("MetallicRoughness")?.SetFactor("MetallicFactor", 0);
        material.Alpha = seeThrough ? AlphaMode.BLEND : AlphaMode.OPAQUE;
        material.DoubleSided = twoSided;
        material.Extras = extras;
        return material;
    }

    /// <summary>Adds a mesh. A node with a skinned mesh also needs a skin from <see cref="AddSkin"/>.</summary>
    public Mesh AddMesh(string name, Shape shape, bool skinned = false, Material? material = null)
    {
        // Maps each distinct vertex to its index, which is the count at the moment it is added.
        // AddAttribute writes the keys in enumeration order, so the indices are right only while
        // nothing is removed from the dictionary.
        var vertexIndices = new Dictionary<PackedVertex, int>();
        int[] indices = Array.ConvertAll(shape.AddMissingNormals().Vertices.ToArray(), corner =>
        {
            var vertex = PackedVertex.From(corner, skinned);
            vertexIndices.TryAdd(vertex, vertexIndices.Count);
            return vertexIndices[vertex];
        });
        // Mirroring the positions turned each triangle inside out, so the order of its corners
        // must be reversed as well.
        ReverseTriangles(indices);

        var mesh = root.CreateMesh(name);
        var primitive = mesh.CreatePrimitive();
        defaultMaterial ??= material == null ? AddMaterial("paint") : null;
        primitive.Material = material ?? defaultMaterial;
        AddAttribute("POSITION", vertex => vertex.Position, new(DimensionType.VEC3));
        AddAttribute("NORMAL", vertex => vertex.Normal, new(DimensionType.VEC3));
        // Four 16-bit values, read back as 0 to 1: linear red, green and blue, with openness in
        // the alpha channel.
        AddAttribute("COLOR_0", vertex => vertex.Colour, new(DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, true));
        // The leading underscore marks an application-specific attribute in glTF. Its bytes are
        // metal, gloss, glow and SwayOrDye, which the material factors do not carry.
        AddAttribute("_SURFACE", vertex => vertex.Surface, new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, true));
        if (skinned)
        {
            // Bone numbers must stay whole, so this format is not normalised. The weights below
            // are, so that 255 reads as 1.
            AddAttribute(
                "JOINTS_0",
                vertex => vertex.Bones,
                new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, nrm: false)
            );
            AddAttribute(
                "WEIGHTS_0",
                vertex => vertex.Weights,
                new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, nrm: true)
            );
        }
        primitive.SetIndexAccessor(AddIndices(indices, vertexIndices.Count));
        return mesh;

        void AddAttribute<T>(string key, Func<PackedVertex, T> valueOf, AttributeFormat format)
            where T : unmanaged
        {
            var accessor = root.CreateAccessor();
            var view = AddBufferView(ToBytes(vertexIndices.Keys.Select(valueOf).ToArray()), BufferMode.ARRAY_BUFFER);
            accessor.SetVertexData(view, 0, vertexIndices.Count, format);
            primitive.SetVertexAccessor(key, accessor);
        }
    }

    /// <param name="events">
    /// Methods that the game calls during the clip, such as "EnableWeapon(0)". Times are in seconds.
    /// </param>
    public Animation AddClip(string name, params IEnumerable<(float Time, string Call)> events)
    {
        JsonNode[] eventObjects =
        [
            .. events.Select(calledEvent => new JsonObject
            {
                ["time"] = MathF.Round(calledEvent.Time, 3),
                ["call"] = calledEvent.Call,
            }),
        ];
        var clip = root.CreateAnimation(name);
        // A clip without events gets no extras at all, instead of an empty list.
        if (eventObjects.Length > 0)
            clip.Extras = new JsonObject { ["events"] = new JsonArray(eventObjects) };
        return clip;
    }

    /// <summary>
    /// The turn is mirrored like that of a node, and normalised because glTF needs unit
    /// quaternions. Two keys with the same time throw, as they do in the two methods below.
    /// </summary>
    public static void AddRotationKeys(Animation clip, Node node, IEnumerable<(float Time, Quaternion Turn)> keys) =>
        clip.CreateRotationChannel(
            node,
            keys.ToDictionary(key => key.Time, key => Quaternion.Normalize(Mirror(key.Turn)))
        );

    public static void AddPositionKeys(Animation clip, Node node, IEnumerable<(float Time, Vector3 Position)> keys) =>
        clip.CreateTranslationChannel(node, keys.ToDictionary(key => key.Time, key => Mirror(key.Position)));

    /// <summary>
    /// Scales are sizes along the node's own axes, so they are not mirrored. Negating X would turn
    /// the node inside out.
    /// </summary>
    public static void AddScaleKeys(Animation clip, Node node, IEnumerable<(float Time, Vector3 Scale)> keys) =>
        clip.CreateScaleChannel(node, keys.ToDictionary(key => key.Time, key => key.Scale));

    public byte[] ToBytes() => [.. root.WriteGLB()];

    /// <summary>
    /// Subtracting from 0 keeps an X of 0 as plain 0, where a negation would give -0.
    /// </summary>
    private static Vector3 Mirror(Vector3 point) => point with { X = 0 - point.X };

    /// <summary>
    /// Mirroring x keeps a turn about the x axis and reverses turns about y and z. For example, 90
    /// degrees about y becomes -90 degrees.
    /// </summary>
    private static Quaternion Mirror(Quaternion turn) => new(turn.X, -turn.Y, -turn.Z, turn.W);

    /// <summary>
    /// Swaps two vertices of each triangle. Otherwise, mirrored triangles would be visible from the wrong side.
    /// </summary>
    private static void ReverseTriangles(int[] indices)
    {
        // Indices 0, 1, 2 become 0, 2, 1. The length must be a multiple of three.
        for (int i = 0; i < indices.Length; i += 3)
            Array.Reverse(indices, i + 1, 2);
    }

    /// <summary>
    /// Copies the values as they lie in memory. The packed integers of PackedVertex rely on
    /// little-endian order, which glTF also uses, to put their first value in the lowest byte.
    /// </summary>
    private static byte[] ToBytes<T>(T[] values)
        where T : unmanaged => MemoryMarshal.AsBytes(values.AsSpan()).ToArray();

    private Accessor AddIndices(int[] indices, int vertexCount)
    {
        // glTF reserves the highest index of each type, here 65535. With 65,534 vertices the last
        // index is 65533 and two bytes per index are enough; from 65,535 vertices on, four are
        // used.
        bool fitsInShort = vertexCount < ushort.MaxValue;
        byte[] bytes = fitsInShort ? ToBytes(Array.ConvertAll(indices, index => (ushort)index)) : ToBytes(indices);
        var encoding = fitsInShort ? IndexEncodingType.UNSIGNED_SHORT : IndexEncodingType.UNSIGNED_INT;
        var accessor = root.CreateAccessor();
        accessor.SetIndexData(AddBufferView(bytes, BufferMode.ELEMENT_ARRAY_BUFFER), 0, indices.Length, encoding);
        return accessor;
    }

    /// <summary>
    /// Each view holds tightly packed data for a single accessor, hence the offset and stride of 0.
    /// </summary>
    private BufferView AddBufferView(byte[] bytes, BufferMode mode) =>
        root.UseBufferView(bytes, 0, byteLength: null, 0, mode);

    /// <summary>
    /// One vertex exactly as it is stored. The record's value equality decides which corners
    /// AddMesh merges, so a field that differs slightly costs an extra vertex.
    /// </summary>
    private readonly record struct PackedVertex(
        Vector3 Position,
        Vector3 Normal,
        ulong Colour,
        uint Surface,
        uint Bones,
        uint Weights
    )
    {
        public static PackedVertex From(Vertex corner, bool skinned)
        {
            var paint = corner.Paint;
            // Without a skin the bones are left out of the comparison, so corners that differ only
            // in their binding still merge.
            var binding = skinned ? corner.Binding : default;
            var (bones, weights) = PackBinding(binding);

            // Squaring approximately converts a colour from sRGB to linear.
            var linearColour = paint.Colour * paint.Colour;
            // Only 64 levels remain, so that tiny differences in baked shade do not keep vertices
            // apart. For example, 0.5 becomes 32/63.
            float openness = MathF.Round(corner.Openness * 63) / 63;

            // Round positions and normals, so that nearly equal vertices become equal and are stored only once.
            return new PackedVertex(
                Mirror(Vector3.Round(corner.Position * 8192) / 8192),
                Mirror(Vector3.Normalize(Vector3.Round(corner.Normal * 100))),
                Colour: Pack(new Vector4(linearColour, openness), bitsPerValue: 16),
                Surface: (uint)Pack(
                    new Vector4(paint.Metal, paint.Gloss, paint.Glow, paint.SwayOrDye),
                    bitsPerValue: 8
                ),
                bones,
                weights
            );
        }

        /// <summary>
        /// Packs bone numbers and weights with the first bone in the lowest byte. Bone numbers must
        /// be from 0 to 255, or they would spill into the neighbouring byte.
        /// </summary>
        private static (uint Bones, uint Weights) PackBinding(Binding binding)
        {
            uint secondWeight = 0;
            if (binding.SecondBone != binding.Bone)
                secondWeight = (uint)Quantize(binding.SecondWeight, byte.MaxValue);

            // The two weights add up to exactly 255. A second weight of 0.25 becomes 64 and leaves
            // 191 for the first bone. At 0 or 255 only one bone is stored, so such a vertex equals
            // one bound to that bone alone.
            return secondWeight switch
            {
                0 => ((uint)binding.Bone, byte.MaxValue),
                byte.MaxValue => ((uint)binding.SecondBone, byte.MaxValue),
                _ => ((uint)(binding.Bone | binding.SecondBone << 8), byte.MaxValue - secondWeight | secondWeight << 8),
            };
        }

        private static ulong Quantize(float share, int max) => (ulong)MathF.Round(Math.Clamp(share, 0, 1) * max);

        /// <summary>
        /// Puts X in the lowest bits and W in the highest. With 8 bits, (1, 0, 0, 0.5) gives 255 in
        /// the lowest byte and 128 in the highest. The result then fits in 32 bits, which the cast
        /// for Surface relies on.
        /// </summary>
        private static ulong Pack(Vector4 values, int bitsPerValue)
        {
            int max = (1 << bitsPerValue) - 1;
            return Quantize(values.X, max)
                | Quantize(values.Y, max) << bitsPerValue
                | Quantize(values.Z, max) << 2 * bitsPerValue
                | Quantize(values.W, max) << 3 * bitsPerValue;
        }
    }
}
