using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>A picture on the graphics card that can be drawn into.</summary>
internal sealed unsafe class RenderTarget : IDisposable
{
    private readonly Gl gl;

    /// <summary>OpenGL's storage for multisampled colours, or 0.</summary>
    private uint multisampledColours;

    /// <summary>OpenGL's storage for depths that are not a texture, or 0.</summary>
    private uint depths;

    private RenderTarget(Gl gl, int width, int height)
    {
        this.gl = gl;
        Id = gl.GenFramebuffer();
        Width = Math.Max(width, 1);
        Height = Math.Max(height, 1);
    }

    /// <summary>OpenGL's number of the framebuffer.</summary>
    public uint Id { get; }

    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// The picture as a texture. For a shadow map, it contains depths instead of colours. 0 for a multisampled picture,
    /// which can only be copied.
    /// </summary>
    public uint Texture { get; private set; }

    public static RenderTarget Color(Gl gl, int width, int height, bool withDepth)
    {
        var target = new RenderTarget(gl, width, height);
        target.Texture = gl.CreateTexture(pixels: null, target.Width, target.Height);
        target.AttachTexture(FramebufferAttachment.ColorAttachment0);
        if (withDepth)
            target.depths = target.AttachDepths(samples: 0);
        return target;
    }

    /// <summary>Creates a picture with several samples for each pixel, which smooths edges.</summary>
    public static RenderTarget Multisampled(Gl gl, int width, int height, int samples)
    {
        var target = new RenderTarget(gl, width, height);
        target.multisampledColours = target.AttachStorage(
            FramebufferAttachment.ColorAttachment0,
            InternalFormat.Rgba8,
            samples
        );
        target.depths = target.AttachDepths(samples);
        return target;
    }

    /// <summary>Creates a picture of depths only. Shaders can compare a depth with it.</summary>
    public static RenderTarget ShadowMap(Gl gl, int size)
    {
        var target = new RenderTarget(gl, size, size)
        {
            Texture = gl.CreateTexture(pixels: null, size, size, InternalFormat.DepthComponent),
        };
        gl.TexParameter(
            TextureTarget.Texture2D,
            TextureParameterName.TextureCompareMode,
            (int)TextureCompareMode.CompareRefToTexture
        );
        target.AttachTexture(FramebufferAttachment.DepthAttachment);
        return target;
    }

    /// <summary>Lets OpenGL draw into this picture.</summary>
    public void Bind()
    {
        gl.BindFramebuffer(Id);
        gl.Viewport(0, 0, Width, Height);
    }

    /// <summary>
    /// Copies the colours into another framebuffer, stretched to its size. Leaves that framebuffer bound.
    /// </summary>
    public void CopyTo(uint framebuffer, int width, int height)
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, framebuffer);
        gl.BlitFramebuffer(
            srcX0: 0,
            srcY0: 0,
            srcX1: Width,
            srcY1: Height,
            dstX0: 0,
            dstY0: 0,
            dstX1: width,
            dstY1: height,
            ClearBufferMask.ColorBufferBit,
            BlitFramebufferFilter.Linear
        );
    }

    public void Dispose()
    {
        gl.DeleteFramebuffer(Id);
        gl.DeleteRenderbuffer(multisampledColours);
        gl.DeleteRenderbuffer(depths);
        gl.DeleteTexture(Texture);
    }

    private void AttachTexture(FramebufferAttachment attachment)
    {
        gl.BindFramebuffer(Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, attachment, TextureTarget.Texture2D, Texture, 0);
        gl.BindFramebuffer(0);
    }

    private uint AttachDepths(int samples) =>
        AttachStorage(FramebufferAttachment.DepthAttachment, InternalFormat.DepthComponent24, samples);

    /// <summary>Creates memory for colours or depths that can be drawn into, but not read by shaders.</summary>
    private uint AttachStorage(FramebufferAttachment attachment, InternalFormat format, int samples)
    {
        uint storage = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, storage);
        gl.RenderbufferStorageMultisample(
            RenderbufferTarget.Renderbuffer,
            (uint)samples,
            format,
            (uint)Width,
            (uint)Height
        );
        gl.BindFramebuffer(Id);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, attachment, RenderbufferTarget.Renderbuffer, storage);
        gl.BindFramebuffer(0);
        return storage;
    }
}
