using SDL;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// The functions of OpenGL for the open window, and shortcuts for combinations that are often needed.
/// </summary>
internal sealed unsafe class Gl : GL
{
    public Gl()
        : base(new LamdaNativeContext(static name => SDL3.SDL_GL_GetProcAddress(name)))
    {
        string renderer = GetStringS(StringName.Renderer);
        string[] softwareRenderers = ["llvmpipe", "softpipe", "Software", "Basic Render"];
        IsSoftware = Array.Exists(softwareRenderers, renderer.Contains);
        DepthFunc(DepthFunction.Lequal);
    }

    /// <summary>True if there is no graphics card, so that the processor draws everything.</summary>
    public bool IsSoftware { get; }

    public void Viewport(int x, int y, int width, int height) => Viewport(x, y, (uint)width, (uint)height);

    public void Scissor(int x, int y, int width, int height) => Scissor(x, y, (uint)width, (uint)height);

    public void BindFramebuffer(uint framebuffer) => BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);

    /// <summary>Creates a buffer and leaves it bound.</summary>
    /// <param name="vertices">The content, or null for a buffer that is filled later.</param>
    /// <param name="size">Size in bytes.</param>
    /// <param name="changes">True if the content will change often.</param>
    public uint CreateVertexBuffer(void* vertices, int size, bool changes)
    {
        uint buffer = GenBuffer();
        var usage = changes ? BufferUsageARB.DynamicDraw : BufferUsageARB.StaticDraw;
        BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        BufferData(BufferTargetARB.ArrayBuffer, (nuint)size, vertices, usage);
        return buffer;
    }

    /// <summary>Creates the indices for the vertex array that is bound.</summary>
    public uint CreateIndexBuffer(ReadOnlySpan<ushort> indices)
    {
        uint buffer = GenBuffer();
        BindBuffer(BufferTargetARB.ElementArrayBuffer, buffer);
        BufferData(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StaticDraw);
        return buffer;
    }

    /// <summary>
    /// Creates the indices for quads. Each has four vertices in order around it, and consists of two triangles.
    /// </summary>
    public uint CreateQuadIndexBuffer(int quadCount)
    {
        const int cornersPerQuad = 4;
        ReadOnlySpan<int> cornersOfTriangles = [0, 1, 2, 0, 2, 3];
        var indices = new ushort[quadCount * cornersOfTriangles.Length];
        for (int i = 0; i < indices.Length; i++)
        {
            var (quad, corner) = Math.DivRem(i, cornersOfTriangles.Length);
            indices[i] = (ushort)(quad * cornersPerQuad + cornersOfTriangles[corner]);
        }

        return CreateIndexBuffer(indices);
    }

    /// <summary>Replaces a part of a buffer. Size and offset are in bytes.</summary>
    public void UpdateVertexBuffer(uint buffer, void* bytes, int size, int offset = 0)
    {
        BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        BufferSubData(BufferTargetARB.ArrayBuffer, offset, (nuint)size, bytes);
    }

    /// <summary>Describes the vertices of the vertex buffer and vertex array that are bound.</summary>
    /// <param name="members">
    /// The members of a vertex, in the order of the shader's locations. For integers, IsFraction is true if the shader
    /// gets them as numbers from 0 to 1. The offset is in bytes.
    /// </param>
    /// <param name="vertexSize">Size of a vertex in bytes.</param>
    public void DescribeVertices(
        ReadOnlySpan<(int Count, VertexAttribPointerType Type, bool IsFraction, int Offset)> members,
        int vertexSize
    )
    {
        for (int i = 0; i < members.Length; i++)
        {
            var (count, type, isFraction, offset) = members[i];
            VertexAttribPointer((uint)i, count, type, isFraction, (uint)vertexSize, offset);
            EnableVertexAttribArray((uint)i);
        }
    }

    /// <summary>Creates a texture and leaves it bound.</summary>
    /// <param name="pixels">The content, or null for a texture that is filled later.</param>
    /// <param name="shrinking">How pixels are chosen when the texture is drawn smaller than it is.</param>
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
        bool isColour = format == InternalFormat.Rgba8;
        var pixelFormat = isColour ? PixelFormat.Rgba : PixelFormat.DepthComponent;
        var pixelType = isColour ? PixelType.UnsignedByte : PixelType.UnsignedInt;
        TexImage2D(
            TextureTarget.Texture2D,
            level: 0,
            format,
            (uint)width,
            (uint)height,
            border: 0,
            pixelFormat,
            pixelType,
            pixels
        );
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)shrinking);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Linear);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)wrap);
        TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)wrap);
        return texture;
    }

    /// <summary>Lets shaders read a texture through the sampler with the given slot.</summary>
    public void BindTexture(int slot, uint texture)
    {
        ActiveTexture(TextureUnit.Texture0 + slot);
        BindTexture(TextureTarget.Texture2D, texture);
        ActiveTexture(TextureUnit.Texture0);
    }

    /// <summary>Compiles a program from the source code of its two shaders.</summary>
    /// <exception cref="NotSupportedException">The driver can't compile the shaders.</exception>
    public uint CreateProgram(string vertexShader, string fragmentShader)
    {
        uint program = CreateProgram();
        CompileAndAttach(program, ShaderType.VertexShader, vertexShader);
        CompileAndAttach(program, ShaderType.FragmentShader, fragmentShader);
        LinkProgram(program);
        if (GetProgram(program, ProgramPropertyARB.LinkStatus) == 0)
        {
            throw new NotSupportedException(
                $"The graphics driver refuses a program: {GetProgramInfoLog(program)}\n{fragmentShader}"
            );
        }

        return program;
    }

    /// <summary>Draws triangles of the vertex array that is bound, with the current program.</summary>
    /// <param name="indexCount">Number of indices: three for each triangle.</param>
    /// <param name="firstIndex">Index at which the first triangle begins.</param>
    public void DrawTriangles(int indexCount, int firstIndex = 0)
    {
        void* offset = (void*)(firstIndex * sizeof(ushort));
        DrawElements(PrimitiveType.Triangles, (uint)indexCount, DrawElementsType.UnsignedShort, offset);
    }

    private void CompileAndAttach(uint program, ShaderType type, string source)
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

        // The program keeps the shader until the program itself is deleted.
        AttachShader(program, shader);
        DeleteShader(shader);
    }
}
