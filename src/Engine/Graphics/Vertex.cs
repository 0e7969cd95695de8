using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// A vertex of a mesh. Model files and the graphics card use exactly this memory layout, so don't change the fields or
/// their order.
/// </summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
public record struct Vertex
{
    public Vector3 Position;

    /// <summary>The normal as three signed bytes. Use <see cref="Normal"/> to read and write it.</summary>
    public Bytes4 PackedNormal;

    /// <summary>
    /// Red, green and blue in sRGB, and the ambient occlusion (0 in a crack, 255 under the open sky).
    /// </summary>
    public Bytes4 Colour;

    /// <summary>Metallic, smoothness, glow, and sway in the wind.</summary>
    public Bytes4 Surface;

    /// <summary>Up to four bones that the vertex follows.</summary>
    public Bytes4 Bones;

    /// <summary>How strongly the vertex follows each of its bones. The sum is 255.</summary>
    public Bytes4 Weights;

    /// <summary>Texture coordinates.</summary>
    public Half U;
    public Half V;

    /// <summary>Creates a white, matte vertex that follows the first bone.</summary>
    public Vertex(Vector3 position)
    {
        Position = position;
        Normal = Vector3.UnitY;
        Colour = new Bytes4(255, 255, 255, 255);
        Weights = new Bytes4(255, 0, 0, 0);
    }

    public Vector3 Normal
    {
        readonly get => new Vector3((sbyte)PackedNormal.X, (sbyte)PackedNormal.Y, (sbyte)PackedNormal.Z) / 127f;
        set
        {
            var scaled = Vector3.Round(value * 127f);
            PackedNormal = new Bytes4((byte)(sbyte)scaled.X, (byte)(sbyte)scaled.Y, (byte)(sbyte)scaled.Z, 0);
        }
    }
}

/// <summary>Four bytes that belong together, such as a colour or the bones of a vertex.</summary>
public readonly record struct Bytes4(byte X, byte Y, byte Z, byte W)
{
    public byte this[int index] => (byte)(Unsafe.BitCast<Bytes4, uint>(this) >> (index * 8));

    /// <summary>
    /// Converts four numbers from 0 to 1 to bytes from 0 to 255. Other numbers are limited to that range.
    /// </summary>
    public static Bytes4 FromFractions(Vector4 value)
    {
        var scaled = Vector4.Clamp(value, Vector4.Zero, Vector4.One) * 255f + new Vector4(0.5f);
        return new Bytes4((byte)(int)scaled.X, (byte)(int)scaled.Y, (byte)(int)scaled.Z, (byte)(int)scaled.W);
    }

    public Vector4 ToFractions() => new Vector4(X, Y, Z, W) / 255f;
}
