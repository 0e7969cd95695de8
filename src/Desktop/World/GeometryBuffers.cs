using Silk.NET.OpenGL;

namespace Orvane.Desktop;

internal record struct GeometryBuffer(uint Layout, uint Vertices, uint Indices, int Version);

/// <summary>The triangles of meshes on the graphics card.</summary>
internal sealed unsafe class GeometryBuffers(Gl gl) : GpuCache<Geometry, GeometryBuffer>
{
    // The fields of a vertex, in the order of the locations in mesh.vert.
    private static readonly (int Count, VertexAttribPointerType Type, bool Fraction, int Offset)[] Attributes =
    [
        (3, VertexAttribPointerType.Float, false, 0),
        (4, VertexAttribPointerType.Byte, true, 12),
        (4, VertexAttribPointerType.UnsignedByte, true, 16),
        (4, VertexAttribPointerType.UnsignedByte, true, 20),
        (4, VertexAttribPointerType.UnsignedByte, false, 24),
        (4, VertexAttribPointerType.UnsignedByte, true, 28),
        (2, VertexAttribPointerType.HalfFloat, false, 32),
    ];

    public void Draw(Geometry geometry)
    {
        ref var buffer = ref CopyOf(geometry);
        if (buffer.Version != geometry.Version)
        {
            buffer.Version = geometry.Version;
            fixed (Vertex* vertices = geometry.Vertices)
                gl.UpdateVertexBuffer(buffer.Vertices, vertices, geometry.Vertices.Length * sizeof(Vertex));
        }

        gl.BindVertexArray(buffer.Layout);
        gl.DrawTriangles(geometry.Indices.Length);
    }

    protected override GeometryBuffer Upload(Geometry geometry)
    {
        var buffer = new GeometryBuffer { Layout = gl.GenVertexArray(), Version = geometry.Version };
        gl.BindVertexArray(buffer.Layout);
        fixed (Vertex* vertices = geometry.Vertices)
        {
            buffer.Vertices = gl.CreateVertexBuffer(
                vertices,
                geometry.Vertices.Length * sizeof(Vertex),
                changes: geometry.Version > 0
            );
        }
        buffer.Indices = gl.CreateIndexBuffer(geometry.Indices);
        gl.DescribeVertices(Attributes, sizeof(Vertex));
        return buffer;
    }

    protected override void Free(GeometryBuffer buffer)
    {
        gl.DeleteVertexArray(buffer.Layout);
        gl.DeleteBuffer(buffer.Vertices);
        gl.DeleteBuffer(buffer.Indices);
    }
}
