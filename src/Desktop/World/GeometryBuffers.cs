using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>OpenGL's objects for the triangles of a mesh.</summary>
/// <param name="Version">Version of the geometry that was uploaded last.</param>
internal record struct GeometryBuffer(uint Layout, uint Vertices, uint Indices, int Version);

/// <summary>Holds the triangles of meshes on the graphics card, and draws them.</summary>
internal sealed unsafe class GeometryBuffers(Gl gl) : GpuCache<Geometry, GeometryBuffer>
{
    /// <summary>The members of <see cref="Vertex"/>, in the order of the locations in mesh.vert.</summary>
    private static readonly (int Count, VertexAttribPointerType Type, bool IsFraction, int Offset)[] VertexMembers =
    [
        (3, VertexAttribPointerType.Float, false, 0),
        (4, VertexAttribPointerType.Byte, true, 12),
        (4, VertexAttribPointerType.UnsignedByte, true, 16),
        (4, VertexAttribPointerType.UnsignedByte, true, 20),
        (4, VertexAttribPointerType.UnsignedByte, false, 24),
        (4, VertexAttribPointerType.UnsignedByte, true, 28),
        (2, VertexAttribPointerType.HalfFloat, false, 32),
    ];

    /// <summary>
    /// Draws the triangles with the current program. Uploads them first if they are new or have changed.
    /// </summary>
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

    /// <summary>Copies the triangles of a geometry to the graphics card.</summary>
    protected override GeometryBuffer Upload(Geometry geometry)
    {
        var buffer = new GeometryBuffer { Layout = gl.GenVertexArray(), Version = geometry.Version };
        gl.BindVertexArray(buffer.Layout);

        // Geometry that has changed before will probably change again.
        bool changesOften = geometry.Version > 0;
        int byteCount = geometry.Vertices.Length * sizeof(Vertex);
        fixed (Vertex* vertices = geometry.Vertices)
            buffer.Vertices = gl.CreateVertexBuffer(vertices, byteCount, changesOften);
        buffer.Indices = gl.CreateIndexBuffer(geometry.Indices);
        gl.DescribeVertices(VertexMembers, sizeof(Vertex));
        return buffer;
    }

    protected override void Free(GeometryBuffer buffer)
    {
        gl.DeleteVertexArray(buffer.Layout);
        gl.DeleteBuffer(buffer.Vertices);
        gl.DeleteBuffer(buffer.Indices);
    }
}
