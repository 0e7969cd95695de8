using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>A picture on the graphics card that can be drawn into.</summary>
internal sealed unsafe class FrameTarget : IDisposable
{
    private readonly Gl gl;
    private uint colorSamples;

    private FrameTarget(Gl gl, int width, int height)
    {
        this.gl = gl;
        Width = Math.Max(width, 1);
        Height = Math.Max(height, 1);
    }

    public uint Id { get; } = Rlgl.LoadFramebuffer();

    public int Width { get; }

    public int Height { get; }

    /// <summary>The colour, or the depth of a shadow map; 0 for a multisampled target, which can only be copied.</summary>
    public uint Texture { get; private set; }

    private bool IsShadowMap { get; init; }

    public static FrameTarget Color(Gl gl, int width, int height, bool withDepth)
    {
        var target = new FrameTarget(gl, width, height);
        target.Texture = Rlgl.LoadTexture(null, target.Width, target.Height, PixelFormat.UncompressedR8G8B8A8, 1);
        WorldTextures.SetSampling(gl, target.Texture, Gl.Linear, Gl.ClampToEdge);
        target.Attach(target.Texture, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D);
        if (withDepth)
            target.Attach(target.Storage(Gl.Depth24, 0), FramebufferAttachType.Depth, FramebufferAttachTextureType.Renderbuffer);
        return target;
    }

    public static FrameTarget Multisampled(Gl gl, int width, int height, int samples)
    {
        var target = new FrameTarget(gl, width, height);
        target.colorSamples = target.Storage(Gl.Rgba8, samples);
        target.Attach(target.colorSamples, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Renderbuffer);
        target.Attach(target.Storage(Gl.Depth24, samples), FramebufferAttachType.Depth, FramebufferAttachTextureType.Renderbuffer);
        return target;
    }

    public static FrameTarget ShadowMap(Gl gl, int size)
    {
        var target = new FrameTarget(gl, size, size) { IsShadowMap = true, Texture = Rlgl.LoadTextureDepth(size, size, false) };
        WorldTextures.SetSampling(gl, target.Texture, Gl.Linear, Gl.ClampToEdge);
        gl.TextureParameter(Gl.Texture2D, Gl.CompareMode, Gl.CompareToTexture);
        target.Attach(target.Texture, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D);
        return target;
    }

    public void Bind()
    {
        Rlgl.EnableFramebuffer(Id);
        Rlgl.Viewport(0, 0, Width, Height);
    }

    public void CopyTo(uint framebuffer, int width, int height)
    {
        Rlgl.BindFramebuffer(Gl.ReadFramebuffer, Id);
        Rlgl.BindFramebuffer(Gl.DrawFramebuffer, framebuffer);
        gl.Blit(0, 0, Width, Height, 0, 0, width, height, Gl.ColorBit, Gl.Linear);
    }

    public void Dispose()
    {
        // Unloading a framebuffer takes its depth with it, but not its colour.
        Rlgl.UnloadFramebuffer(Id);
        var samples = colorSamples;
        gl.DeleteRenderbuffers(1, &samples);
        if (Texture != 0 && !IsShadowMap)
            Rlgl.UnloadTexture(Texture);
    }

    private void Attach(uint storage, FramebufferAttachType role, FramebufferAttachTextureType kind) =>
        Rlgl.FramebufferAttach(Id, storage, role, kind, 0);

    private uint Storage(int format, int samples)
    {
        uint buffer;
        gl.GenRenderbuffers(1, &buffer);
        gl.BindRenderbuffer(Gl.Renderbuffer, buffer);
        gl.RenderbufferStorage(Gl.Renderbuffer, samples, format, Width, Height);
        gl.BindRenderbuffer(Gl.Renderbuffer, 0);
        return buffer;
    }
}
