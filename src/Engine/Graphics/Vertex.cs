using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>One corner of a mesh, laid out as the graphics card reads it and as model files store it.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
public record struct Vertex
{
    public Vector3 Position;

    /// <summary>Three signed bytes; read and written through <see cref="Normal"/>.</summary>
    public Bytes4 PackedNormal;

    /// <summary>Red, green and blue as seen on screen, then how open the corner lies to the sky.</summary>
    public Bytes4 Colour;

    /// <summary>Metal, gloss, glow and sway in the wind.</summary>
    public Bytes4 Surface;

    public Bytes4 Bones;
    public Bytes4 Weights;
    public Half U;
    public Half V;

    /// <summary>A white, matte corner that follows the first bone.</summary>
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

/// <summary>Four bytes that travel together: a colour, or the bones of a corner.</summary>
public readonly record struct Bytes4(byte X, byte Y, byte Z, byte W)
{
    public byte this[int index] => (byte)(Unsafe.BitCast<Bytes4, uint>(this) >> (index * 8));

    /// <summary>Packs four fractions; what lies outside 0 to 1 is cut off.</summary>
    public static Bytes4 FromFractions(Vector4 value)
    {
        var scaled = Vector4.Clamp(value, Vector4.Zero, Vector4.One) * 255f + new Vector4(0.5f);
        return new Bytes4((byte)(int)scaled.X, (byte)(int)scaled.Y, (byte)(int)scaled.Z, (byte)(int)scaled.W);
    }

    public Vector4 ToFractions() => new Vector4(X, Y, Z, W) / 255f;
}
