using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// The pictures that lie between the cameras and the window at one quality level and window size; there may be none.
/// </summary>
internal sealed class PictureChain : IDisposable
{
    private readonly Gl gl;
    private readonly RenderTarget? picture;
    private readonly RenderTarget? multisampled;
    private readonly Bloom? bloom;
    private readonly int fullWidth,
        fullHeight;

    public PictureChain(Gl gl, QualityProfile quality, int windowWidth, int windowHeight)
    {
        (this.gl, WindowWidth, WindowHeight) = (gl, windowWidth, windowHeight);
        fullHeight = Math.Min((int)(windowHeight * quality.Oversize), quality.MostRows);
        fullWidth = windowWidth * fullHeight / windowHeight;
        if (quality.Blooms || Height != windowHeight)
            picture = RenderTarget.Color(gl, Width, Height, withDepth: quality.Samples == 1);
        if (quality.Samples > 1)
            multisampled = RenderTarget.Multisampled(gl, Width, Height, quality.Samples);
        if (quality.Blooms)
            bloom = new Bloom(gl, Width, Height);
        if (quality.ShadowSize > 0)
            ShadowMap = RenderTarget.ShadowMap(gl, quality.ShadowSize);
    }

    public int WindowWidth { get; }

    public int WindowHeight { get; }

    /// <summary>Of the picture that the cameras draw.</summary>
    public int Width => (int)(fullWidth * Share);

    public int Height => (int)(fullHeight * Share);

    /// <summary>Less than 1 draws a smaller picture and enlarges it. Only where there is bloom.</summary>
    public float Share { get; set; } = 1;

    public RenderTarget? ShadowMap { get; }

    private Bloom.Area Drawn => new(picture!, Width, Height);

    public void BindForCameras(uint window) => gl.BindFramebuffer((multisampled ?? picture)?.Id ?? window);

    /// <summary>Before the cameras draw.</summary>
    public void Begin(WorldPrograms programs, float bloomThreshold) => bloom?.Begin(programs, Drawn, bloomThreshold);

    public void Present(WorldPrograms programs, uint window, float bloomThreshold)
    {
        if (picture == null)
            return;
        multisampled?.CopyTo(picture.Id, Width, Height);
        if (bloom == null)
            picture.CopyTo(window, WindowWidth, WindowHeight);
        else
            bloom.Apply(programs, Drawn, bloomThreshold, window, WindowWidth, WindowHeight);
    }

    public void Dispose()
    {
        picture?.Dispose();
        multisampled?.Dispose();
        bloom?.Dispose();
        ShadowMap?.Dispose();
    }
}
