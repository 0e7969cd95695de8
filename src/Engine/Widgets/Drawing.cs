namespace Orvane.Engine;

/// <summary>A picture as recorded strokes and fills, which the window paints at whatever size it needs.</summary>
public sealed class Drawing(Vector2 size, Vector4 slice, byte[] strokes) : Asset
{
    /// <summary>The size it was designed at.</summary>
    public Vector2 Size { get; } = size;

    /// <summary>The margins that are not stretched: left, top, right, bottom.</summary>
    public Vector4 Slice { get; } = slice;

    public byte[] Strokes { get; } = strokes;

    public static Drawing FromBytes(byte[] bytes)
    {
        const int header = 6 * sizeof(float);
        using var reader = new BinaryReader(new MemoryStream(bytes));
        var size = new Vector2(reader.ReadSingle(), reader.ReadSingle());
        var slice = new Vector4(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle());
        return new Drawing(size, slice, bytes[header..]);
    }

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

    public Drawing? Find(string? spriteName) => Assets.Find<Drawing>($"art/{Name}/{spriteName}");
}
