namespace Orvane.Engine;

/// <summary>A picture that consists of lines and areas instead of pixels, so it is sharp in any size.</summary>
public sealed class Drawing(Vector2 size, Vector4 slice, byte[] strokes) : Asset
{
    /// <summary>The size for which the picture was designed.</summary>
    public Vector2 Size { get; } = size;

    /// <summary>
    /// The width of the margins that keep their size when the picture is stretched: left, top, right, bottom.
    /// </summary>
    public Vector4 Slice { get; } = slice;

    /// <summary>The drawing commands in a binary format.</summary>
    public byte[] Strokes { get; } = strokes;

    /// <summary>Reads what <see cref="ToBytes"/> has written.</summary>
    public static Drawing FromBytes(byte[] bytes)
    {
        // The header contains two numbers of the size and four of the margins.
        const int headerLength = 6 * sizeof(float);
        using var reader = new BinaryReader(new MemoryStream(bytes));
        var size = new Vector2(reader.ReadSingle(), reader.ReadSingle());
        var slice = new Vector4(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle());
        return new Drawing(size, slice, bytes[headerLength..]);
    }

    /// <summary>Converts the drawing to the content of an asset file.</summary>
    public byte[] ToBytes()
    {
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        foreach (float number in (float[])[Size.X, Size.Y, Slice.X, Slice.Y, Slice.Z, Slice.W])
            writer.Write(number);
        writer.Write(Strokes);
        return bytes.ToArray();
    }
}

/// <summary>A folder of content/art, such as "icon".</summary>
public sealed record SpriteAtlas(string Name) : ISharedValue
{
    public static SpriteAtlas Parse(string name) => new(name);

    /// <summary>Returns a drawing of this folder, or null if there is none with this name.</summary>
    public Drawing? Find(string? spriteName) => Assets.Find<Drawing>($"art/{Name}/{spriteName}");
}
