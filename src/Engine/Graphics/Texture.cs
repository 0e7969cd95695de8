using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A picture for meshes: rows from the top, with alpha not multiplied in.</summary>
public sealed class Texture(int width, int height, Bytes4[] pixels) : Asset
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public Bytes4[] Pixels { get; } =
        pixels.Length == (long)width * height
            ? pixels
            : throw new InvalidDataException($"{pixels.Length} pixels do not make a picture of {width} x {height}");

    public static Texture FromBytes(byte[] bytes) =>
        new(
            BitConverter.ToInt32(bytes),
            BitConverter.ToInt32(bytes, 4),
            MemoryMarshal.Cast<byte, Bytes4>(bytes.AsSpan(8)).ToArray()
        );

    public byte[] ToBytes() =>
        [.. BitConverter.GetBytes(Width), .. BitConverter.GetBytes(Height), .. MemoryMarshal.AsBytes(Pixels.AsSpan())];
}
