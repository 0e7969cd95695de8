using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// Our own form of a model: its arrays as they lie in memory, so that loading is little more than copying.
/// </summary>
public static class ModelFile
{
    /// <summary>"ORM" and the number of the form.</summary>
    private const uint Signature = 0x014D524F;

    public static byte[] Write(Model model)
    {
        var stream = new MemoryStream();
        var file = new BinaryWriter(stream);
        file.Write(Signature);
        file.Each(model.Textures, texture =>
        {
            file.Write(texture.Name);
            file.Block<byte>(texture.ToBytes());
        });
        file.Each(model.Materials, material => Write(file, material, model));
        file.Each(model.Meshes, mesh => Write(file, mesh, model));
        file.Each(model.Nodes, node =>
        {
            file.Write(node.Name);
            file.Block([node.Parent, node.Mesh, (int)node.Marks]);
            file.Block([node.Rest]);
        });
        file.Each(model.Clips, clip => Write(file, clip));
        file.Each(model.Ground, polygon => file.Block<Vector3>(polygon));
        return stream.ToArray();
    }

    public static Model Read(byte[] bytes)
    {
        var file = new BinaryReader(new MemoryStream(bytes, writable: false));
        if (file.ReadUInt32() != Signature)
            throw new InvalidDataException("This is no model, or one of another version: build the content again");
        var textures = file.Each(() => Named(file.ReadString(), Texture.FromBytes(file.Block<byte>())));
        var materials = file.Each(() => ReadMaterial(file, textures));
        return new Model
        {
            Textures = textures,
            Materials = materials,
            Meshes = file.Each(() => ReadMesh(file, materials)),
            Nodes = file.Each(() => ReadNode(file)),
            Clips = file.Each(() => ReadClip(file)),
            Ground = file.Each(file.Block<Vector3>),
        };
    }

    private static void Write(BinaryWriter file, Material material, Model model)
    {
        file.Write(material.Name);
        file.Write((byte)material.Shading);
        file.Write(material.TwoSided);
        file.Block([material.Colour]);
        file.Write(Array.IndexOf(model.Textures, material.OwnTexture));
        file.Block(material.Numbers);
    }

    private static Material ReadMaterial(BinaryReader file, Texture[] textures)
    {
        var material = Named(file.ReadString(), new Material((Shading)file.ReadByte()));
        material.TwoSided = file.ReadBoolean();
        material.Colour = file.Block<Colour>()[0];
        material.Texture = textures.ElementAtOrDefault(file.ReadInt32());
        foreach (var (number, value) in file.Block<float>().Index())
            material[(MaterialProperty)number] = value;
        return material;
    }

    private static void Write(BinaryWriter file, Mesh mesh, Model model)
    {
        file.Write(mesh.Name);
        file.Each(mesh.Chunks, chunk =>
        {
            file.Write(chunk.MaterialSlot);
            file.Each(chunk.Levels, level =>
            {
                file.Block<Vertex>(level.Vertices);
                file.Block<ushort>(level.Indices);
                file.Write(level.Error);
            });
        });
        file.Block<int>(Array.ConvertAll(mesh.Materials, material => Array.IndexOf(model.Materials, material)));
        file.Each(mesh.BoneNames, file.Write);
        file.Block<Matrix4x4>(mesh.BindPoses);
        file.Write(mesh.BlendsManyBones);
    }

    private static Mesh ReadMesh(BinaryReader file, Material[] materials)
    {
        string name = file.ReadString();
        return new Mesh(file.Each(() => new MeshChunk(file.ReadInt32(), file.Each(() => ReadGeometry(file)))))
        {
            Name = name,
            Materials = Array.ConvertAll(file.Block<int>(), materials.ElementAtOrDefault),
            BoneNames = file.Each(file.ReadString),
            BindPoses = file.Block<Matrix4x4>(),
            BlendsManyBones = file.ReadBoolean(),
        };
    }

    private static Geometry ReadGeometry(BinaryReader file)
    {
        var geometry = new Geometry(file.Block<Vertex>(), file.Block<ushort>(), file.ReadSingle());
        bool whole = geometry.Indices.Length % 3 == 0 && geometry.Vertices.Length is > 0 and <= Geometry.MaxVertices;

        // The graphics driver reads wherever an index points.
        if (
            !whole
            || geometry.Indices.AsSpan().ContainsAnyExceptInRange<ushort>(0, (ushort)(geometry.Vertices.Length - 1))
        )
        {
            throw new InvalidDataException("The model's triangles name corners that it lacks");
        }
        return geometry;
    }

    private static ModelNode ReadNode(BinaryReader file)
    {
        var (name, numbers) = (file.ReadString(), file.Block<int>());
        return new ModelNode(name, numbers[0], file.Block<LocalTransform>()[0], numbers[1], (NodeMarks)numbers[2]);
    }

    private static void Write(BinaryWriter file, Clip clip)
    {
        file.Write(clip.Name);
        file.Write(clip.Length);
        file.Each(clip.Tracks, track =>
        {
            file.Write(track.Node);
            file.Block<Vector3>(track.Positions);
            file.Block<Quaternion>(track.Rotations);
            file.Block<Vector3>(track.Scales);
        });
        file.Each(clip.Events, happening =>
        {
            file.Write(happening.Time);
            file.Write(happening.Call.ToString());
        });
    }

    private static Clip ReadClip(BinaryReader file) =>
        new(
            file.ReadString(),
            file.ReadSingle(),
            file.Each(() =>
                new ClipTrack(file.ReadInt32(), file.Block<Vector3>(), file.Block<Quaternion>(), file.Block<Vector3>())
            ),
            file.Each(() => new ClipEvent(file.ReadSingle(), NamedCall.Parse(file.ReadString())))
        );

    private static T Named<T>(string name, T asset)
        where T : Asset
    {
        asset.Name = name;
        return asset;
    }

    private static void Each<T>(this BinaryWriter file, T[] items, Action<T> write)
    {
        file.Write(items.Length);
        Array.ForEach(items, write);
    }

    private static T[] Each<T>(this BinaryReader file, Func<T> read)
    {
        var items = new T[file.Count(leastBytesEach: 1)];
        for (int i = 0; i < items.Length; i++)
            items[i] = read();
        return items;
    }

    private static void Block<T>(this BinaryWriter file, ReadOnlySpan<T> values)
        where T : unmanaged
    {
        file.Write(values.Length);
        file.Write(MemoryMarshal.AsBytes(values));
    }

    private static T[] Block<T>(this BinaryReader file)
        where T : unmanaged
    {
        var values = new T[file.Count(Unsafe.SizeOf<T>())];
        file.BaseStream.ReadExactly(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }

    private static int Count(this BinaryReader file, int leastBytesEach)
    {
        int count = file.ReadInt32();
        long left = file.BaseStream.Length - file.BaseStream.Position;
        return count >= 0 && (long)count * leastBytesEach <= left
            ? count
            : throw new InvalidDataException("The model is cut short");
    }
}
