using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// Reads and writes models in the game's own binary format. Arrays are stored as they are in memory, so that loading a
/// model is little more than copying.
/// </summary>
public static class ModelFile
{
    /// <summary>The first bytes of each file: "ORM" and the version of the format.</summary>
    private const uint Signature = 0x014D524F;

    /// <summary>Returns the content of a model file. <see cref="Read"/> reads the parts in the same order.</summary>
    public static byte[] Write(Model model)
    {
        var stream = new MemoryStream();
        var file = new BinaryWriter(stream);
        file.Write(Signature);
        file.WriteItems(model.Textures, texture =>
        {
            file.Write(texture.Name);
            file.WriteArray<byte>(texture.ToBytes());
        });
        file.WriteItems(model.Materials, material => WriteMaterial(file, material, model));
        file.WriteItems(model.Meshes, mesh => WriteMesh(file, mesh, model));
        file.WriteItems(model.Nodes, node =>
        {
            file.Write(node.Name);
            file.WriteArray([node.Parent, node.Mesh, (int)node.Marks]);
            file.WriteArray([node.Rest]);
        });
        file.WriteItems(model.Clips, clip => WriteClip(file, clip));
        file.WriteItems(model.Ground, polygon => file.WriteArray<Vector3>(polygon));
        return stream.ToArray();
    }

    /// <summary>Reads a model file. Throws an exception if it is damaged or has another version.</summary>
    public static Model Read(byte[] bytes)
    {
        var file = new BinaryReader(new MemoryStream(bytes, writable: false));
        if (file.ReadUInt32() != Signature)
            throw new InvalidDataException("This is no model, or one of another version: build the content again");

        var textures = file.ReadItems(() => SetName(file.ReadString(), Texture.FromBytes(file.ReadArray<byte>())));
        var materials = file.ReadItems(() => ReadMaterial(file, textures));
        return new Model
        {
            Textures = textures,
            Materials = materials,
            Meshes = file.ReadItems(() => ReadMesh(file, materials)),
            Nodes = file.ReadItems(() => ReadNode(file)),
            Clips = file.ReadItems(() => ReadClip(file)),
            Ground = file.ReadItems(file.ReadArray<Vector3>),
        };
    }

    private static void WriteMaterial(BinaryWriter file, Material material, Model model)
    {
        file.Write(material.Name);
        file.Write((byte)material.Shading);
        file.Write(material.TwoSided);
        file.WriteArray([material.Colour]);
        file.Write(Array.IndexOf(model.Textures, material.OwnTexture));
        file.WriteArray(material.Values);
    }

    /// <summary>Reads a material, which refers to its texture by an index.</summary>
    private static Material ReadMaterial(BinaryReader file, Texture[] textures)
    {
        var material = SetName(file.ReadString(), new Material((Shading)file.ReadByte()));
        material.TwoSided = file.ReadBoolean();
        material.Colour = file.ReadArray<Colour>()[0];

        // The index is -1 for a material without texture.
        int textureIndex = file.ReadInt32();
        material.Texture = textures.ElementAtOrDefault(textureIndex);

        float[] values = file.ReadArray<float>();
        for (int i = 0; i < values.Length; i++)
            material[(MaterialProperty)i] = values[i];
        return material;
    }

    /// <summary>Writes a mesh, which refers to its materials by their indexes.</summary>
    private static void WriteMesh(BinaryWriter file, Mesh mesh, Model model)
    {
        file.Write(mesh.Name);
        file.WriteItems(mesh.Chunks, chunk =>
        {
            file.Write(chunk.MaterialSlot);
            file.WriteItems(chunk.Levels, level =>
            {
                file.WriteArray<Vertex>(level.Vertices);
                file.WriteArray<ushort>(level.Indices);
                file.Write(level.Error);
            });
        });
        int[] materialIndexes = Array.ConvertAll(mesh.Materials, material => Array.IndexOf(model.Materials, material));
        file.WriteArray<int>(materialIndexes);
        file.WriteItems(mesh.BoneNames, file.Write);
        file.WriteArray<Matrix4x4>(mesh.BindPoses);
        file.Write(mesh.BlendsManyBones);
    }

    /// <summary>Reads a mesh, which refers to its materials by their indexes.</summary>
    private static Mesh ReadMesh(BinaryReader file, Material[] materials)
    {
        string name = file.ReadString();
        var chunks = file.ReadItems(() =>
        {
            int materialSlot = file.ReadInt32();
            return new MeshChunk(materialSlot, file.ReadItems(() => ReadGeometry(file)));
        });
        return new Mesh(chunks)
        {
            Name = name,
            Materials = Array.ConvertAll(file.ReadArray<int>(), materials.ElementAtOrDefault),
            BoneNames = file.ReadItems(file.ReadString),
            BindPoses = file.ReadArray<Matrix4x4>(),
            BlendsManyBones = file.ReadBoolean(),
        };
    }

    /// <summary>Reads the triangles of a level of detail, and checks them.</summary>
    private static Geometry ReadGeometry(BinaryReader file)
    {
        var vertices = file.ReadArray<Vertex>();
        ushort[] indices = file.ReadArray<ushort>();
        float error = file.ReadSingle();

        // The graphics driver reads memory wherever an index points, so a wrong index in a damaged file could crash the
        // game.
        bool hasVertices = vertices.Length is > 0 and <= Geometry.MaxVertices;
        bool hasWholeTriangles = indices.Length % 3 == 0;
        bool isValid =
            hasVertices
            && hasWholeTriangles
            && !indices.AsSpan().ContainsAnyExceptInRange<ushort>(0, (ushort)(vertices.Length - 1));
        if (!isValid)
            throw new InvalidDataException("The model's triangles name corners that it lacks");
        return new Geometry(vertices, indices, error);
    }

    private static ModelNode ReadNode(BinaryReader file)
    {
        string name = file.ReadString();
        int[] numbers = file.ReadArray<int>();
        var rest = file.ReadArray<LocalTransform>()[0];
        return new ModelNode(name, Parent: numbers[0], rest, Mesh: numbers[1], Marks: (NodeMarks)numbers[2]);
    }

    /// <summary>Writes an animation with its tracks and events.</summary>
    private static void WriteClip(BinaryWriter file, Clip clip)
    {
        file.Write(clip.Name);
        file.Write(clip.Length);
        file.WriteItems(clip.Tracks, track =>
        {
            file.Write(track.Node);
            file.WriteArray<Vector3>(track.Positions);
            file.WriteArray<Quaternion>(track.Rotations);
            file.WriteArray<Vector3>(track.Scales);
        });
        file.WriteItems(clip.Events, clipEvent =>
        {
            file.Write(clipEvent.Time);
            file.Write(clipEvent.Call.ToString());
        });
    }

    /// <summary>Reads an animation with its tracks and events.</summary>
    private static Clip ReadClip(BinaryReader file)
    {
        string name = file.ReadString();
        float length = file.ReadSingle();
        var tracks = file.ReadItems(() =>
        {
            int node = file.ReadInt32();
            var positions = file.ReadArray<Vector3>();
            var rotations = file.ReadArray<Quaternion>();
            var scales = file.ReadArray<Vector3>();
            return new ClipTrack(node, positions, rotations, scales);
        });
        var events = file.ReadItems(() =>
        {
            float time = file.ReadSingle();
            return new ClipEvent(time, NamedCall.Parse(file.ReadString()));
        });
        return new Clip(name, length, tracks, events);
    }

    private static T SetName<T>(string name, T asset)
        where T : Asset
    {
        asset.Name = name;
        return asset;
    }

    /// <summary>Writes the number of items, and then each item with the given method.</summary>
    private static void WriteItems<T>(this BinaryWriter file, T[] items, Action<T> write)
    {
        file.Write(items.Length);
        Array.ForEach(items, write);
    }

    private static T[] ReadItems<T>(this BinaryReader file, Func<T> read)
    {
        var items = new T[file.ReadCount(minBytesPerItem: 1)];
        for (int i = 0; i < items.Length; i++)
            items[i] = read();
        return items;
    }

    /// <summary>Writes the number of values, and then their memory in one piece.</summary>
    private static void WriteArray<T>(this BinaryWriter file, ReadOnlySpan<T> values)
        where T : unmanaged
    {
        file.Write(values.Length);
        file.Write(MemoryMarshal.AsBytes(values));
    }

    private static T[] ReadArray<T>(this BinaryReader file)
        where T : unmanaged
    {
        var values = new T[file.ReadCount(minBytesPerItem: Unsafe.SizeOf<T>())];
        file.BaseStream.ReadExactly(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }

    /// <summary>
    /// Reads the length of an array. Throws an exception if the rest of the file is too short for it, because a damaged
    /// file could otherwise request gigabytes of memory.
    /// </summary>
    private static int ReadCount(this BinaryReader file, int minBytesPerItem)
    {
        int count = file.ReadInt32();
        long bytesLeft = file.BaseStream.Length - file.BaseStream.Position;
        bool isPossible = count >= 0 && (long)count * minBytesPerItem <= bytesLeft;
        if (!isPossible)
            throw new InvalidDataException("The model is cut short");
        return count;
    }
}
