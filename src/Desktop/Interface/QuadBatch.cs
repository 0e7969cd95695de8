using System.Diagnostics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>A corner of a quad, as the shader reads it.</summary>
/// <param name="Colour">Red, green, blue and alpha as bytes, red first. The alpha is multiplied into the
/// others.</param>
[StructLayout(LayoutKind.Sequential)]
internal readonly record struct QuadVertex(Vector2 Position, Vector2 Uv, uint Colour);

/// <summary>
/// Collects textured quads and draws them together, in as few draw calls as possible. Positions are pixels of the
/// window, with y pointing down.
/// </summary>
internal sealed unsafe class QuadBatch : IDisposable
{
    private const int MaxQuads = 8192;
    private const int QuadsPerUpload = 48;
    private const int CornersPerQuad = 4;

    /// <summary>A quad consists of two triangles.</summary>
    private const int IndicesPerQuad = 6;

    private const string VertexShader = """
        #version 330
        layout(location = 0) in vec2 position;
        layout(location = 1) in vec2 uvIn;
        layout(location = 2) in vec4 tintIn;
        uniform vec2 pixel;
        out vec2 uv;
        flat out vec4 tint;
        void main() {
            uv = uvIn;
            tint = tintIn;
            gl_Position = vec4(position.x * pixel.x - 1.0, 1.0 - position.y * pixel.y, 0.0, 1.0);
        }
        """;

    // PERF: Without a graphics card, work for each pixel is expensive. So this shader only tints. Effects such as
    // outlines and grey are painted into the textures.
    private const string FragmentShader = """
        #version 330
        in vec2 uv;
        flat in vec4 tint;
        uniform sampler2D picture;
        out vec4 colour;
        void main() { colour = texture(picture, uv) * tint; }
        """;

    private readonly QuadVertex[] vertices = new QuadVertex[MaxQuads * CornersPerQuad];
    private readonly Gl gl;
    private readonly uint program;
    private readonly uint layout;
    private readonly uint vertexBuffer;
    private readonly uint indexBuffer;
    private readonly int pixelLocation;
    private int quadCount;

    /// <summary>The texture of all quads that are waiting to be drawn.</summary>
    private uint batchTexture;

    private Vector2 windowSize;
    private Rect clipArea;

    /// <summary>Compiles the shaders and creates OpenGL's buffers. The window must be open.</summary>
    public QuadBatch(Gl gl)
    {
        this.gl = gl;
        program = gl.CreateProgram(VertexShader, FragmentShader);
        pixelLocation = gl.GetUniformLocation(program, "pixel");
        layout = gl.GenVertexArray();
        gl.BindVertexArray(layout);
        vertexBuffer = gl.CreateVertexBuffer(vertices: null, vertices.Length * sizeof(QuadVertex), changes: true);
        gl.DescribeVertices(
            [
                (2, VertexAttribPointerType.Float, false, 0),
                (2, VertexAttribPointerType.Float, false, 8),
                (4, VertexAttribPointerType.UnsignedByte, true, 16),
            ],
            sizeof(QuadVertex)
        );
        indexBuffer = gl.CreateQuadIndexBuffer(MaxQuads);
        gl.BindVertexArray(0);
    }

    /// <summary>Number of draw calls since <see cref="Begin"/>.</summary>
    public int DrawCalls { get; private set; }

    /// <summary>Time spent in draw calls since <see cref="Begin"/>.</summary>
    public TimeSpan DriverTime { get; private set; }

    /// <summary>
    /// Prepares OpenGL for drawing the interface. Call it once in each frame, before all other methods.
    /// </summary>
    /// <param name="width">Width of the window in pixels.</param>
    /// <param name="height">Height of the window in pixels.</param>
    public void Begin(int width, int height)
    {
        windowSize = new Vector2(width, height);
        clipArea = Rect.Between(Vector2.Zero, windowSize);
        DrawCalls = 0;
        DriverTime = TimeSpan.Zero;
        gl.Viewport(0, 0, width, height);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.Enable(EnableCap.Blend);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
    }

    /// <summary>Draws the quads that are left, and removes the clip area.</summary>
    public void End()
    {
        Flush();
        gl.Disable(EnableCap.ScissorTest);
    }

    /// <summary>Hides all parts of the following quads that are outside the given area of the window.</summary>
    public void ClipTo(Rect area)
    {
        var wholePixels = Rect.Between(Vector2.Round(area.Min), Vector2.Round(area.Max));
        var visibleArea = wholePixels.Intersect(Rect.Between(Vector2.Zero, windowSize));
        if (visibleArea == clipArea)
            return;

        Flush();
        clipArea = visibleArea;
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(
            (int)visibleArea.Min.X,
            (int)(windowSize.Y - visibleArea.Max.Y),
            (int)MathF.Max(0, visibleArea.Width),
            (int)MathF.Max(0, visibleArea.Height)
        );
    }

    /// <summary>Adds a rectangle that shows a part of a texture.</summary>
    /// <param name="transform">Converts positions of the box into pixels of the window.</param>
    public void Add(uint texture, Rect box, Rect uv, uint colour, in Matrix3x2 transform)
    {
        var bottomLeft = new Vector2(box.Min.X, box.Max.Y);
        var topRight = new Vector2(box.Max.X, box.Min.Y);
        var quad = AddQuad(texture);
        quad[0] = new QuadVertex(Vector2.Transform(box.Min, transform), uv.Min, colour);
        quad[1] = new QuadVertex(Vector2.Transform(bottomLeft, transform), new Vector2(uv.Min.X, uv.Max.Y), colour);
        quad[2] = new QuadVertex(Vector2.Transform(box.Max, transform), uv.Max, colour);
        quad[3] = new QuadVertex(Vector2.Transform(topRight, transform), new Vector2(uv.Max.X, uv.Min.Y), colour);
    }

    /// <summary>
    /// Adds a quad and returns its four corners. The caller must fill them, in the order around the quad.
    /// </summary>
    public Span<QuadVertex> AddQuad(uint texture)
    {
        if (texture != batchTexture || quadCount == MaxQuads)
        {
            Flush();
            batchTexture = texture;
        }

        var corners = vertices.AsSpan(quadCount * CornersPerQuad, CornersPerQuad);
        quadCount++;
        return corners;
    }

    /// <summary>Draws all quads that are waiting.</summary>
    public void Flush()
    {
        if (quadCount == 0)
            return;
        long start = Stopwatch.GetTimestamp();
        UploadVertices();
        gl.UseProgram(program);
        gl.Uniform2(pixelLocation, new Vector2(2f) / windowSize);
        gl.BindTexture(0, batchTexture);
        gl.BindVertexArray(layout);
        gl.DrawTriangles(quadCount * IndicesPerQuad);
        gl.BindVertexArray(0);
        gl.BindTexture(0, 0);
        gl.UseProgram(0);
        quadCount = 0;
        DrawCalls++;
        DriverTime += Stopwatch.GetElapsedTime(start);
    }

    public void Dispose()
    {
        gl.DeleteBuffer(vertexBuffer);
        gl.DeleteBuffer(indexBuffer);
        gl.DeleteVertexArray(layout);
        gl.DeleteProgram(program);
    }

    // PERF: Some drivers work on a thread of their own. They accept small uploads at once, but finish all earlier work
    // before they accept a large one.
    private void UploadVertices()
    {
        int bytesPerQuad = CornersPerQuad * sizeof(QuadVertex);
        fixed (QuadVertex* first = vertices)
        {
            for (int quad = 0; quad < quadCount; quad += QuadsPerUpload)
            {
                int bytes = Math.Min(QuadsPerUpload, quadCount - quad) * bytesPerQuad;
                gl.UpdateVertexBuffer(vertexBuffer, first + quad * CornersPerQuad, bytes, quad * bytesPerQuad);
            }
        }
    }
}
