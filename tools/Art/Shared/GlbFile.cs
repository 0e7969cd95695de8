using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Transforms;

namespace Orvane.Art;

/// <summary>
/// A binary glTF file being written. Everything handed to it is in the game's space; it mirrors x, as content/MODELS.md
/// tells.
/// </summary>
public sealed class GlbFile
{
    private readonly ModelRoot root = ModelRoot.CreateModel();
    private Material? plain;

    /// <summary>A node below another or at the top. Flags are the extras "detail", "hidden" and the like.</summary>
    public Node AddNode(
        string name,
        Node? parent = null,
        Vector3 position = default,
        Quaternion? turn = null,
        float scale = 1,
        JsonObject? flags = null
    )
    {
        var node = parent?.CreateNode(name) ?? root.UseScene(0).CreateNode(name);
        node.LocalTransform = new AffineTransform(
            new Vector3(scale),
            Mirror(turn ?? Quaternion.Identity),
            Mirror(position)
        );
        node.Extras = flags;
        return node;
    }

    /// <summary>The bones, at rest as they stand now, in the order by which bindings count them.</summary>
    public Skin AddSkin(IEnumerable<Node> bones)
    {
        var skin = root.CreateSkin("skeleton");
        skin.BindJoints([.. bones]);
        return skin;
    }

    /// <summary>
    /// For what is not plain paint: water, beams, anything with extras such as "additive" or "_ScrollU".
    /// </summary>
    public Material AddMaterial(string name, bool seeThrough = false, bool twoSided = false, JsonObject? extras = null)
    {
        var material = root.CreateMaterial(name);
        material.InitializePBRMetallicRoughness();
        material.FindChannel("MetallicRoughness")?.SetFactor("MetallicFactor", 0);
        (material.Alpha, material.DoubleSided, material.Extras) = (
            seeThrough ? AlphaMode.BLEND : AlphaMode.OPAQUE,
            twoSided,
            extras
        );
        return material;
    }

    /// <summary>
    /// Welds the shape's equal corners. Give the mesh to any number of nodes, and a skinned one its skin there too.
    /// </summary>
    public Mesh AddMesh(string name, Shape shape, bool skinned = false, Material? material = null)
    {
        var places = new Dictionary<Packed, int>();
        int[] indices = Array.ConvertAll(shape.Finish().Corners.ToArray(), corner =>
        {
            var packed = Packed.Of(corner, skinned);
            return places.TryGetValue(packed, out int place) ? place : places[packed] = places.Count;
        });
        for (int i = 0; i < indices.Length; i += 3)
            (indices[i + 1], indices[i + 2]) = (indices[i + 2], indices[i + 1]);

        var mesh = root.CreateMesh(name);
        var primitive = mesh.CreatePrimitive();
        primitive.Material = material ?? (plain ??= AddMaterial("paint"));
        Attribute("POSITION", corner => corner.Position, new(DimensionType.VEC3));
        Attribute("NORMAL", corner => corner.Normal, new(DimensionType.VEC3));
        Attribute("COLOR_0", corner => corner.Colour, new(DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, true));
        Attribute("_SURFACE", corner => corner.Surface, new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, true));
        if (skinned)
        {
            Attribute("JOINTS_0", corner => corner.Bones, new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, false));
            Attribute("WEIGHTS_0", corner => corner.Weights, new(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, true));
        }

        bool small = places.Count < ushort.MaxValue;
        var order = root.CreateAccessor();
        order.SetIndexData(
            View(
                small ? Bytes(Array.ConvertAll(indices, index => (ushort)index)) : Bytes(indices),
                BufferMode.ELEMENT_ARRAY_BUFFER
            ),
            0,
            indices.Length,
            small ? IndexEncodingType.UNSIGNED_SHORT : IndexEncodingType.UNSIGNED_INT
        );
        primitive.SetIndexAccessor(order);
        return mesh;

        void Attribute<T>(string key, Func<Packed, T> pick, AttributeFormat format)
            where T : unmanaged
        {
            var accessor = root.CreateAccessor();
            accessor.SetVertexData(
                View(Bytes(places.Keys.Select(pick).ToArray()), BufferMode.ARRAY_BUFFER),
                0,
                places.Count,
                format
            );
            primitive.SetVertexAccessor(key, accessor);
        }
    }

    /// <summary>Events are calls such as "EnableWeapon(0)" at their seconds.</summary>
    public Animation AddClip(string name, params IEnumerable<(float Time, string Call)> events)
    {
        var clip = root.CreateAnimation(name);
        JsonNode[] list =
        [
            .. events.Select(each => new JsonObject { ["time"] = MathF.Round(each.Time, 3), ["call"] = each.Call }),
        ];
        clip.Extras = list.Length == 0 ? null : new JsonObject { ["events"] = new JsonArray(list) };
        return clip;
    }

    public static void AddTurns(Animation clip, Node node, IEnumerable<(float Time, Quaternion Turn)> keys) =>
        clip.CreateRotationChannel(
            node,
            keys.ToDictionary(key => key.Time, key => Quaternion.Normalize(Mirror(key.Turn)))
        );

    public static void AddMoves(Animation clip, Node node, IEnumerable<(float Time, Vector3 Position)> keys) =>
        clip.CreateTranslationChannel(node, keys.ToDictionary(key => key.Time, key => Mirror(key.Position)));

    public static void AddScales(Animation clip, Node node, IEnumerable<(float Time, Vector3 Scale)> keys) =>
        clip.CreateScaleChannel(node, keys.ToDictionary(key => key.Time, key => key.Scale));

    /// <summary>
    /// The library holds the file against the format's rules as it writes, so what comes out opens elsewhere too.
    /// </summary>
    public byte[] ToBytes() => [.. root.WriteGLB()];

    private static Vector3 Mirror(Vector3 point) => point with { X = 0 - point.X };

    private static Quaternion Mirror(Quaternion turn) => new(turn.X, -turn.Y, -turn.Z, turn.W);

    private static byte[] Bytes<T>(T[] values)
        where T : unmanaged => MemoryMarshal.AsBytes(values.AsSpan()).ToArray();

    private BufferView View(byte[] bytes, BufferMode mode) => root.UseBufferView(bytes, 0, null, 0, mode);

    /// <summary>A corner as the file holds it. Rounded, so that those which differ only by arithmetic weld.</summary>
    private readonly record struct Packed(
        Vector3 Position,
        Vector3 Normal,
        ulong Colour,
        uint Surface,
        uint Bones,
        uint Weights
    )
    {
        public static Packed Of(Corner corner, bool skinned)
        {
            var (paint, binding) = (corner.Paint, skinned ? corner.Binding : default);
            var linear = paint.Colour * paint.Colour;
            uint share = binding.Other == binding.Bone ? 0 : (uint)Level(binding.Share, byte.MaxValue);
            return new Packed(
                Mirror(Vector3.Round(corner.Position * 8192) / 8192),
                Mirror(Vector3.Normalize(Vector3.Round(corner.Normal * 100))),
                Pack(new Vector4(linear, MathF.Round(corner.Openness * 63) / 63), 16),
                (uint)Pack(new Vector4(paint.Metal, paint.Gloss, paint.Glow, paint.Sway), 8),
                (uint)(
                    share == 0 ? binding.Bone
                    : share == byte.MaxValue ? binding.Other
                    : binding.Bone | binding.Other << 8
                ),
                share is 0 or byte.MaxValue ? byte.MaxValue : byte.MaxValue - share | share << 8
            );
        }

        private static ulong Level(float share, int most) => (ulong)MathF.Round(Math.Clamp(share, 0, 1) * most);

        private static ulong Pack(Vector4 four, int bits)
        {
            int most = (1 << bits) - 1;
            return Level(four.X, most)
                | Level(four.Y, most) << bits
                | Level(four.Z, most) << 2 * bits
                | Level(four.W, most) << 3 * bits;
        }
    }
}
