using System.Diagnostics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Orvane.Desktop;

[StructLayout(LayoutKind.Sequential)]
internal readonly record struct QuadVertex(Vector2 Position, Vector2 Uv, uint Colour);

/// <summary>Collects textured quads in window pixels (y down, premultiplied colours) and draws them with as few calls as it can.</summary>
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

    // PERF: grey, outlines and glyphs are all painted into the atlas, so that a software renderer has next to nothing to do per pixel.
    private const string FragmentShader = """
        #version 330
        in vec2 uv;
        flat in vec4 tint;
        uniform sampler2D picture;
        out vec4 colour;
        void main() { colour = texture(picture, uv) * tint; }
        """;

    private readonly QuadVertex[] vertices = new QuadVertex[Capacity * 4];
    private readonly Shader shader = Raylib.LoadShaderFromMemory(VertexShader, FragmentShader);
    private readonly uint array = Rlgl.LoadVertexArray();
    private readonly uint vertexBuffer;
    private readonly uint indexBuffer;
    private readonly int pixelLocation;
    private int count;
    private uint bound;
    private Vector2 size;
    private Rect scissor;

    public QuadBatch()
    {
        pixelLocation = Raylib.GetShaderLocation(shader, "pixel");
        Rlgl.EnableVertexArray(array);
        vertexBuffer = Rlgl.LoadVertexBuffer(null, vertices.Length * sizeof(QuadVertex), true);
        Rlgl.SetVertexAttribute(0, 2, Rlgl.FLOAT, false, sizeof(QuadVertex), 0);
        Rlgl.SetVertexAttribute(1, 2, Rlgl.FLOAT, false, sizeof(QuadVertex), 8);
        Rlgl.SetVertexAttribute(2, 4, Rlgl.UNSIGNED_BYTE, true, sizeof(QuadVertex), 16);
        for (uint attribute = 0; attribute < 3; attribute++)
            Rlgl.EnableVertexAttribute(attribute);
        int[] corners = [0, 1, 2, 0, 2, 3];
        fixed (ushort* indices = Enumerable.Range(0, Capacity * 6).Select(i => (ushort)(i / 6 * 4 + corners[i % 6])).ToArray())
        {
            indexBuffer = Rlgl.LoadVertexBufferElement(indices, Capacity * 6 * sizeof(ushort), false);
        }

        Rlgl.DisableVertexArray();
    }

    public int DrawCalls { get; private set; }

    /// <summary>Spent in the calls that draw, since <see cref="Begin"/>.</summary>
    public TimeSpan DriverTime { get; private set; }

    public void Begin(int width, int height)
    {
        size = new Vector2(width, height);
        scissor = Rect.Between(Vector2.Zero, size);
        (DrawCalls, DriverTime) = (0, TimeSpan.Zero);
        Rlgl.Viewport(0, 0, width, height);
        Rlgl.SetBlendMode(BlendMode.AlphaPremultiply);
        Rlgl.EnableColorBlend();
        Rlgl.DisableDepthTest();
        Rlgl.DisableBackfaceCulling();
    }

    public void End()
    {
        Flush();
        Rlgl.DisableScissorTest();
        Rlgl.EnableBackfaceCulling();
        Rlgl.SetBlendMode(BlendMode.Alpha);
    }

    public void ClipTo(Rect clip)
    {
        clip = Rect.Between(Vector2.Round(clip.Min), Vector2.Round(clip.Max)).Intersect(Rect.Between(Vector2.Zero, size));
        if (clip != scissor)
        {
            Flush();
            scissor = clip;
            Rlgl.EnableScissorTest();
            Rlgl.Scissor((int)clip.Min.X, (int)(size.Y - clip.Max.Y), (int)MathF.Max(0, clip.Width), (int)MathF.Max(0, clip.Height));
        }
    }

    public void Add(uint texture, Rect box, Rect uv, uint colour, in Matrix3x2 transform)
    {
        var quad = Reserve(texture);
        quad[0] = new QuadVertex(Vector2.Transform(box.Min, transform), uv.Min, colour);
        quad[1] = new QuadVertex(Vector2.Transform(new(box.Min.X, box.Max.Y), transform), new(uv.Min.X, uv.Max.Y), colour);
        quad[2] = new QuadVertex(Vector2.Transform(box.Max, transform), uv.Max, colour);
        quad[3] = new QuadVertex(Vector2.Transform(new(box.Max.X, box.Min.Y), transform), new(uv.Max.X, uv.Min.Y), colour);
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
            // PERF: a driver on a thread of its own takes small parcels at once, but finishes all before it for a large one.
            for (int sent = 0; sent < count; sent += Parcel)
            {
                int bytes = Math.Min(Parcel, count - sent) * 4 * sizeof(QuadVertex);
                Rlgl.UpdateVertexBuffer(vertexBuffer, first + sent * 4, bytes, sent * 4 * sizeof(QuadVertex));
            }
        }

        var pixel = new Vector2(2f) / size;
        Rlgl.EnableShader(shader.Id);
        Rlgl.SetUniform(pixelLocation, &pixel, (int)ShaderUniformDataType.Vec2, 1);
        Rlgl.ActiveTextureSlot(0);
        Rlgl.EnableTexture(bound);
        Rlgl.EnableVertexArray(array);
        Rlgl.DrawVertexArrayElements(0, count * 6, null);
        Rlgl.DisableVertexArray();
        Rlgl.DisableTexture();
        Rlgl.DisableShader();
        count = 0;
        DrawCalls++;
        DriverTime += Stopwatch.GetElapsedTime(start);
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexBuffer(vertexBuffer);
        Rlgl.UnloadVertexBuffer(indexBuffer);
        Rlgl.UnloadVertexArray(array);
        Raylib.UnloadShader(shader);
    }
}
