using System.Diagnostics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

[StructLayout(LayoutKind.Sequential)]
internal readonly record struct QuadVertex(Vector2 Position, Vector2 Uv, uint Colour);

/// <summary>
/// Collects textured quads in window pixels (y down, premultiplied colours) and draws them with as few calls as it can.
/// </summary>
internal sealed unsafe class QuadBatch : IDisposable
{
    private const int Capacity = 8192;
    private const int Parcel = 48;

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

    // PERF: grey, outlines and glyphs are all painted into the atlas, so that a software renderer has next to nothing
    // to do per pixel.
    private const string FragmentShader = """
        #version 330
        in vec2 uv;
        flat in vec4 tint;
        uniform sampler2D picture;
        out vec4 colour;
        void main() { colour = texture(picture, uv) * tint; }
        """;

    private readonly QuadVertex[] vertices = new QuadVertex[Capacity * 4];
    private readonly Gl gl;
    private readonly uint program;
    private readonly uint layout;
    private readonly uint vertexBuffer;
    private readonly uint indexBuffer;
    private readonly int pixelLocation;
    private int count;
    private uint bound;
    private Vector2 size;
    private Rect scissor;

    public QuadBatch(Gl gl)
    {
        (this.gl, program, layout) = (gl, gl.CreateProgram(VertexShader, FragmentShader), gl.GenVertexArray());
        pixelLocation = gl.GetUniformLocation(program, "pixel");
        gl.BindVertexArray(layout);
        vertexBuffer = gl.CreateVertexBuffer(null, vertices.Length * sizeof(QuadVertex), changes: true);
        gl.DescribeVertices(
            [
                (2, VertexAttribPointerType.Float, false, 0),
                (2, VertexAttribPointerType.Float, false, 8),
                (4, VertexAttribPointerType.UnsignedByte, true, 16),
            ],
            sizeof(QuadVertex)
        );
        int[] corners = [0, 1, 2, 0, 2, 3];
        indexBuffer = gl.CreateIndexBuffer([
            .. Enumerable.Range(0, Capacity * 6).Select(i => (ushort)(i / 6 * 4 + corners[i % 6])),
        ]);
        gl.BindVertexArray(0);
    }

    public int DrawCalls { get; private set; }

    /// <summary>Spent in the calls that draw, since <see cref="Begin"/>.</summary>
    public TimeSpan DriverTime { get; private set; }

    public void Begin(int width, int height)
    {
        size = new Vector2(width, height);
        scissor = Rect.Between(Vector2.Zero, size);
        (DrawCalls, DriverTime) = (0, TimeSpan.Zero);
        gl.Viewport(0, 0, width, height);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.Enable(EnableCap.Blend);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
    }

    public void End()
    {
        Flush();
        gl.Disable(EnableCap.ScissorTest);
    }

    public void ClipTo(Rect clip)
    {
        clip = Rect.Between(Vector2.Round(clip.Min), Vector2.Round(clip.Max))
            .Intersect(Rect.Between(Vector2.Zero, size));
        if (clip != scissor)
        {
            Flush();
            scissor = clip;
            gl.Enable(EnableCap.ScissorTest);
            gl.Scissor(
                (int)clip.Min.X,
                (int)(size.Y - clip.Max.Y),
                (int)MathF.Max(0, clip.Width),
                (int)MathF.Max(0, clip.Height)
            );
        }
    }

    public void Add(uint texture, Rect box, Rect uv, uint colour, in Matrix3x2 transform)
    {
        var quad = Reserve(texture);
        quad[0] = new QuadVertex(Vector2.Transform(box.Min, transform), uv.Min, colour);
        quad[1] = new QuadVertex(
            Vector2.Transform(new(box.Min.X, box.Max.Y), transform),
            new(uv.Min.X, uv.Max.Y),
            colour
        );
        quad[2] = new QuadVertex(Vector2.Transform(box.Max, transform), uv.Max, colour);
        quad[3] = new QuadVertex(
            Vector2.Transform(new(box.Max.X, box.Min.Y), transform),
            new(uv.Max.X, uv.Min.Y),
            colour
        );
    }

    /// <summary>Room for the four corners of one quad, in order round it.</summary>
    public Span<QuadVertex> Reserve(uint texture)
    {
        if (texture != bound || count == Capacity)
        {
            Flush();
            bound = texture;
        }

        return vertices.AsSpan(count++ * 4, 4);
    }

    public void Flush()
    {
        if (count == 0)
            return;
        long start = Stopwatch.GetTimestamp();
        fixed (QuadVertex* first = vertices)
        {
            // PERF: a driver on a thread of its own takes small parcels at once, but finishes all before it for a large
            // one.
            for (int sent = 0; sent < count; sent += Parcel)
            {
                int bytes = Math.Min(Parcel, count - sent) * 4 * sizeof(QuadVertex);
                gl.UpdateVertexBuffer(vertexBuffer, first + sent * 4, bytes, sent * 4 * sizeof(QuadVertex));
            }
        }

        var pixel = new Vector2(2f) / size;
        gl.UseProgram(program);
        gl.Uniform2(pixelLocation, pixel);
        gl.BindTexture(0, bound);
        gl.BindVertexArray(layout);
        gl.DrawTriangles(count * 6);
        gl.BindVertexArray(0);
        gl.BindTexture(0, 0);
        gl.UseProgram(0);
        count = 0;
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
}
