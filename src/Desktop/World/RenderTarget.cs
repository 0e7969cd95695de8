using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>A picture on the graphics card that can be drawn into.</summary>
internal sealed unsafe class RenderTarget : IDisposable
{
    private readonly Gl gl;
    private uint colorSamples,
        depth;

    private RenderTarget(Gl gl, int width, int height)
    {
        (this.gl, Id) = (gl, gl.GenFramebuffer());
        Width = Math.Max(width, 1);
        Height = Math.Max(height, 1);
    }

    public uint Id { get; }

    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// The colour, or the depth of a shadow map; 0 for a multisampled target, which can only be copied.
    /// </summary>
    public uint Texture { get; private set; }

    public static RenderTarget Color(Gl gl, int width, int height, bool withDepth)
    {
        var target = new RenderTarget(gl, width, height);
        target.Texture = gl.CreateTexture(null, target.Width, target.Height);
        target.AttachTexture(FramebufferAttachment.ColorAttachment0);
        if (withDepth)
        {
            target.depth = target.AttachStorage(
                FramebufferAttachment.DepthAttachment,
                InternalFormat.DepthComponent24,
                0
            );
        }
        return target;
    }

    public static RenderTarget Multisampled(Gl gl, int width, int height, int samples)
    {
        var target = new RenderTarget(gl, width, height);
        target.colorSamples = target.AttachStorage(
            FramebufferAttachment.ColorAttachment0,
            InternalFormat.Rgba8,
            samples
        );
        target.depth = target.AttachStorage(
            FramebufferAttachment.DepthAttachment,
            InternalFormat.DepthComponent24,
            samples
        );
        return target;
    }

    public static RenderTarget ShadowMap(Gl gl, int size)
    {
        var target = new RenderTarget(gl, size, size)
        {
            Texture = gl.CreateTexture(null, size, size, InternalFormat.DepthComponent),
        };
        gl.TexParameter(
            TextureTarget.Texture2D,
            TextureParameterName.TextureCompareMode,
            (int)TextureCompareMode.CompareRefToTexture
        );
        target.AttachTexture(FramebufferAttachment.DepthAttachment);
        return target;
    }

    public void Bind()
    {
        gl.BindFramebuffer(Id);
        gl.Viewport(0, 0, Width, Height);
    }

    public void CopyTo(uint framebuffer, int width, int height)
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, framebuffer);
        gl.BlitFramebuffer(
            0,
            0,
            Width,
            Height,
            0,
            0,
            width,
            height,
            ClearBufferMask.ColorBufferBit,
            BlitFramebufferFilter.Linear
        );
    }

    public void Dispose()
    {
        gl.DeleteFramebuffer(Id);
        gl.DeleteRenderbuffer(colorSamples);
        gl.DeleteRenderbuffer(depth);
        gl.DeleteTexture(Texture);
    }

    private void AttachTexture(FramebufferAttachment role)
    {
        gl.BindFramebuffer(Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, role, TextureTarget.Texture2D, Texture, 0);
        gl.BindFramebuffer(0);
    }

    private uint AttachStorage(FramebufferAttachment role, InternalFormat format, int samples)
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
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, role, RenderbufferTarget.Renderbuffer, storage);
        gl.BindFramebuffer(0);
        return storage;
    }
}
