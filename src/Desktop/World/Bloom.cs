using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// Adds a soft light around glowing pixels, and darkens the corners of the picture. The light comes from small, blurred
/// copies of the picture.
/// </summary>
/// <param name="width">Width of the picture in pixels.</param>
/// <param name="height">Height of the picture in pixels.</param>
internal sealed class Bloom(Gl gl, int width, int height) : IDisposable
{
    /// <summary>The glowing pixels, hardly blurred. Lights up the close surroundings.</summary>
    private readonly RenderTarget narrowGlow = RenderTarget.Color(gl, width / 8, height / 8, withDepth: false);

    private readonly RenderTarget blurredGlow = RenderTarget.Color(gl, width / 16, height / 16, withDepth: false);

    /// <summary>The glowing pixels, blurred twice. Lights up a larger area.</summary>
    private readonly RenderTarget wideGlow = RenderTarget.Color(gl, width / 16, height / 16, withDepth: false);

    private long lastFrame = long.MinValue;

    /// <summary>True if the copies for the next call of <see cref="Apply"/> are already finished.</summary>
    private bool isGlowReady;

    /// <summary>
    /// Creates the glow in advance if that saves waiting. Call this before the next picture replaces the last one.
    /// </summary>
    /// <param name="picture">The picture of the last frame.</param>
    /// <param name="threshold">Brightness on the screen, from 0 to 1, above which any pixel glows.</param>
    public void PrepareGlow(WorldPrograms programs, in DrawnArea picture, float threshold)
    {
        // PERF: A software renderer must finish a picture before it can read it, and the game would wait for that. So
        // each step uses the result that the previous step had in the last frame. Nobody notices that a soft light is
        // late by up to three frames. The order of the steps is reversed, because each one overwrites the source of the
        // next.
        isGlowReady = gl.IsSoftware && lastFrame == Time.Frame - 1;
        lastFrame = Time.Frame;
        if (!isGlowReady)
            return;
        Blur(programs, source: blurredGlow, target: wideGlow);
        Blur(programs, source: narrowGlow, target: blurredGlow);
        CollectGlow(programs, picture, threshold);
    }

    /// <summary>Draws the picture with its bloom into a framebuffer of any size.</summary>
    public void Apply(
        WorldPrograms programs,
        in DrawnArea picture,
        float threshold,
        uint framebuffer,
        int framebufferWidth,
        int framebufferHeight
    )
    {
        if (!isGlowReady)
        {
            CollectGlow(programs, picture, threshold);
            Blur(programs, source: narrowGlow, target: blurredGlow);
            Blur(programs, source: blurredGlow, target: wideGlow);
        }

        isGlowReady = false;
        gl.BindFramebuffer(framebuffer);
        gl.Viewport(0, 0, framebufferWidth, framebufferHeight);
        gl.BindTexture(ShaderProgram.NarrowGlowSlot, narrowGlow.Texture);
        gl.BindTexture(ShaderProgram.WideGlowSlot, wideGlow.Texture);
        bool hasSameSize = framebufferWidth == picture.Width && framebufferHeight == picture.Height;
        var program = hasSameSize ? programs.FinishExact : programs.Finish;
        RunProgram(programs, program, picture.Target.Texture, step: default, picture.Share, picture.LastPixel);
    }

    public void Dispose()
    {
        narrowGlow.Dispose();
        blurredGlow.Dispose();
        wideGlow.Dispose();
    }

    /// <summary>Copies the glowing pixels of the picture.</summary>
    private void CollectGlow(WorldPrograms programs, in DrawnArea picture, float threshold)
    {
        narrowGlow.Bind();
        var step = new Vector4(1f / picture.Target.Width, 1f / picture.Target.Height, MathF.Sqrt(threshold), 0);
        RunProgram(programs, programs.Gather, picture.Target.Texture, step, picture.Share, picture.LastPixel);
    }

    private void Blur(WorldPrograms programs, RenderTarget source, RenderTarget target)
    {
        target.Bind();
        var step = new Vector4(1f / target.Width, 1f / target.Height, 0, 0);
        RunProgram(programs, programs.Blur, source.Texture, step, share: Vector2.One, lastPixel: Vector2.One);
    }

    /// <summary>Runs a program over all pixels of the bound framebuffer.</summary>
    /// <param name="step">
    /// Distance between two pixels that the program reads, compared with the size of the source. For collecting the
    /// glow, Z is the threshold.
    /// </param>
    /// <param name="share">The part of the source that is used, from the lower left corner.</param>
    /// <param name="lastPixel">The upper right pixel of that part.</param>
    private void RunProgram(
        WorldPrograms programs,
        ShaderProgram program,
        uint source,
        Vector4 step,
        Vector2 share,
        Vector2 lastPixel
    )
    {
        gl.BindTexture(ShaderProgram.PictureSlot, source);
        program.Use();
        program.SetLook(step, new Vector4(share, lastPixel.X, lastPixel.Y));
        programs.CoverViewport();
    }

    /// <summary>The part of a render target that contains the picture, from the lower left corner.</summary>
    /// <param name="Width">Width of the picture in pixels.</param>
    /// <param name="Height">Height of the picture in pixels.</param>
    public readonly record struct DrawnArea(RenderTarget Target, int Width, int Height)
    {
        private Vector2 TargetSize => new(Target.Width, Target.Height);

        /// <summary>Size of the picture compared with the render target.</summary>
        public Vector2 Share => new Vector2(Width, Height) / TargetSize;

        /// <summary>
        /// The middle of the upper right pixel, from (0, 0) to (1, 1). Pixels beyond it belong to older pictures and
        /// must not be read.
        /// </summary>
        public Vector2 LastPixel => new Vector2(Width - 0.5f, Height - 0.5f) / TargetSize;
    }
}
