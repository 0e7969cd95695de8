using Raylib_cs;

namespace Orvane.Desktop;

internal record struct GeometryBuffer(uint Layout, uint Vertices, uint Indices, int Version);

/// <summary>The triangles of meshes on the graphics card.</summary>
internal sealed unsafe class GeometryBuffers : ResidentSet<Geometry, GeometryBuffer>
{
    // The fields of a vertex, in the order of the locations in mesh.vert.
    private static readonly (int Count, int Type, bool Fraction, int Offset)[] Attributes =
    [
        (3, Gl.Float, false, 0),
        (4, Gl.Byte, true, 12),
        (4, Gl.UnsignedByte, true, 16),
        (4, Gl.UnsignedByte, true, 20),
        (4, Gl.UnsignedByte, false, 24),
        (4, Gl.UnsignedByte, true, 28),
        (2, Gl.HalfFloat, false, 32),
    ];

    public static void Describe(ReadOnlySpan<(int Count, int Type, bool Fraction, int Offset)> attributes, int stride)
    {
        for (int i = 0; i < attributes.Length; i++)
        {
            Rlgl.SetVertexAttribute((uint)i, attributes[i].Count, attributes[i].Type, attributes[i].Fraction, stride, attributes[i].Offset);
            Rlgl.EnableVertexAttribute((uint)i);
        }
    }

    public void Draw(Geometry geometry)
    {
        ref var buffer = ref CopyOf(geometry);
        if (buffer.Version != geometry.Version)
        {
            buffer.Version = geometry.Version;
            fixed (Vertex* vertices = geometry.Vertices)
                Rlgl.UpdateVertexBuffer(buffer.Vertices, vertices, geometry.Vertices.Length * sizeof(Vertex), 0);
        }

        Rlgl.EnableVertexArray(buffer.Layout);
        Rlgl.DrawVertexArrayElements(0, geometry.Indices.Length, null);
    }

    protected override GeometryBuffer Upload(Geometry geometry)
    {
        var buffer = new GeometryBuffer { Layout = Rlgl.LoadVertexArray(), Version = geometry.Version };
        Rlgl.EnableVertexArray(buffer.Layout);
        fixed (Vertex* vertices = geometry.Vertices)
            buffer.Vertices = Rlgl.LoadVertexBuffer(vertices, geometry.Vertices.Length * sizeof(Vertex), geometry.Version > 0);
        fixed (ushort* indices = geometry.Indices)
            buffer.Indices = Rlgl.LoadVertexBufferElement(indices, geometry.Indices.Length * sizeof(ushort), false);
        Describe(Attributes, sizeof(Vertex));
        return buffer;
    }

    protected override void Free(GeometryBuffer buffer)
    {
        Rlgl.UnloadVertexArray(buffer.Layout);
        Rlgl.UnloadVertexBuffer(buffer.Vertices);
        Rlgl.UnloadVertexBuffer(buffer.Indices);
    }
}
