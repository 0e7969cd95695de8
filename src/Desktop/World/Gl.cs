using SDL;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>The OpenGL of the window that is open, and what the game often asks of it.</summary>
internal sealed unsafe class Gl : GL
{
    public Gl()
        : base(new LamdaNativeContext(static name => SDL3.SDL_GL_GetProcAddress(name)))
    {
        string name = GetStringS(StringName.Renderer);
        IsSoftware = Array.Exists(["llvmpipe", "softpipe", "Software", "Basic Render"], name.Contains);
        DepthFunc(DepthFunction.Lequal);
    }

    /// <summary>Whether the processor draws, for want of a graphics card.</summary>
    public bool IsSoftware { get; }

    public void Viewport(int x, int y, int width, int height) => Viewport(x, y, (uint)width, (uint)height);

    public void Scissor(int x, int y, int width, int height) => Scissor(x, y, (uint)width, (uint)height);

    public void BindFramebuffer(uint framebuffer) => BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);

    /// <summary>Leaves the buffer bound.</summary>
    /// <param name="vertices">None for a buffer that is filled later.</param>
    public uint CreateVertexBuffer(void* vertices, int size, bool changes)
    {
        uint buffer = GenBuffer();
        BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        BufferData(
            BufferTargetARB.ArrayBuffer,
            (nuint)size,
            vertices,
            changes ? BufferUsageARB.DynamicDraw : BufferUsageARB.StaticDraw
        );
        return buffer;
    }

    /// <summary>For the layout that is bound.</summary>
    public uint CreateIndexBuffer(ReadOnlySpan<ushort> indices)
    {
        uint buffer = GenBuffer();
        BindBuffer(BufferTargetARB.ElementArrayBuffer, buffer);
        BufferData(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StaticDraw);
        return buffer;
    }

    public void UpdateVertexBuffer(uint buffer, void* bytes, int size, int offset = 0)
    {
        BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        BufferSubData(BufferTargetARB.ArrayBuffer, offset, (nuint)size, bytes);
    }

    /// <summary>Of the buffer and layout that are bound, in the order of the shader's locations.</summary>
    public void DescribeVertices(
        ReadOnlySpan<(int Count, VertexAttribPointerType Type, bool Fraction, int Offset)> fields,
        int stride
    )
    {
        for (int i = 0; i < fields.Length; i++)
        {
            var (count, type, fraction, offset) = fields[i];
            VertexAttribPointer((uint)i, count, type, fraction, (uint)stride, offset);
            EnableVertexAttribArray((uint)i);
        }
    }

    /// <summary>Leaves the texture bound.</summary>
    public uint CreateTexture(
        void* pixels,
        int width,
        int height,
        InternalFormat format = InternalFormat.Rgba8,
        TextureMinFilter shrinking = TextureMinFilter.Linear,
        TextureWrapMode wrap = TextureWrapMode.ClampToEdge
    )
    {
        uint texture = GenTexture();
        BindTexture(TextureTarget.Texture2D, texture);
        var (order, type) =
            format == InternalFormat.Rgba8
                ? (PixelFormat.Rgba, PixelType.UnsignedByte)
                : (PixelFormat.DepthComponent, PixelType.UnsignedInt);
        TexImage2D(TextureTarget.Texture2D, 0, format, (uint)width, (uint)height, 0, order, type, pixels);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)shrinking);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Linear);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)wrap);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)wrap);
        return texture;
    }

    public void BindTexture(int slot, uint texture)
    {
        ActiveTexture(TextureUnit.Texture0 + slot);
        BindTexture(TextureTarget.Texture2D, texture);
        ActiveTexture(TextureUnit.Texture0);
    }

    /// <exception cref="NotSupportedException">The driver refuses the shaders.</exception>
    public uint CreateProgram(string vertexShader, string fragmentShader)
    {
        uint program = CreateProgram();
        Attach(program, ShaderType.VertexShader, vertexShader);
        Attach(program, ShaderType.FragmentShader, fragmentShader);
        LinkProgram(program);
        if (GetProgram(program, ProgramPropertyARB.LinkStatus) == 0)
        {
            throw new NotSupportedException(
                $"The graphics driver refuses a program: {GetProgramInfoLog(program)}\n{fragmentShader}"
            );
        }
        return program;
    }

    /// <summary>Of the layout and program that are bound.</summary>
    public void DrawTriangles(int corners, int first = 0) =>
        DrawElements(
            PrimitiveType.Triangles,
            (uint)corners,
            DrawElementsType.UnsignedShort,
            (void*)(first * sizeof(ushort))
        );

    private void Attach(uint program, ShaderType type, string source)
    {
        uint shader = CreateShader(type);
        ShaderSource(shader, source);
        CompileShader(shader);
        if (GetShader(shader, ShaderParameterName.CompileStatus) == 0)
        {
            throw new NotSupportedException(
                $"The graphics driver refuses a shader: {GetShaderInfoLog(shader)}\n{source}"
            );
        }
        AttachShader(program, shader);
        DeleteShader(shader);
    }
}
