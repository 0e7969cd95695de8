using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A picture for meshes.</summary>
/// <param name="pixels">
/// Red, green, blue and alpha of each pixel, row by row from the top. Colours are not multiplied by alpha.
/// </param>
public sealed class Texture(int width, int height, Bytes4[] pixels) : Asset
{
    private const int HeaderBytes = 2 * sizeof(int);

    public int Width { get; } = width;

    public int Height { get; } = height;

    public Bytes4[] Pixels { get; } =
        pixels.Length == (long)width * height
            ? pixels
            : throw new InvalidDataException($"{pixels.Length} pixels do not make a picture of {width} x {height}");

    /// <summary>Reads width, height and pixels, as <see cref="ToBytes"/> writes them.</summary>
    public static Texture FromBytes(byte[] bytes)
    {
        int width = BitConverter.ToInt32(bytes);
        int height = BitConverter.ToInt32(bytes, sizeof(int));
        var pixels = MemoryMarshal.Cast<byte, Bytes4>(bytes.AsSpan(HeaderBytes));
        return new Texture(width, height, pixels.ToArray());
    }

    public byte[] ToBytes() =>
        [.. BitConverter.GetBytes(Width), .. BitConverter.GetBytes(Height), .. MemoryMarshal.AsBytes(Pixels.AsSpan())];
}
