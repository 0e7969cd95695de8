using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// The pictures that the cameras draw into before the result is copied into the window. Which ones there are depends on
/// the quality and on the size of the window. At the lowest qualities, the cameras can draw into the window directly.
/// </summary>
internal sealed class PictureChain : IDisposable
{
    private readonly Gl gl;

    /// <summary>The finished picture, or null if the cameras draw into the window.</summary>
    private readonly RenderTarget? picture;

    /// <summary>A picture with several samples for each pixel, which smooths edges. Null at lower qualities.</summary>
    private readonly RenderTarget? multisampled;

    private readonly Bloom? bloom;
    private readonly int fullWidth,
        fullHeight;

    /// <summary>Creates the pictures that the quality needs, for a window of the given size.</summary>
    public PictureChain(Gl gl, QualityProfile quality, int windowWidth, int windowHeight)
    {
        this.gl = gl;
        WindowWidth = windowWidth;
        WindowHeight = windowHeight;
        fullHeight = Math.Min((int)(windowHeight * quality.Oversize), quality.MaxRows);
        fullWidth = windowWidth * fullHeight / windowHeight;
        if (quality.HasBloom || Height != windowHeight)
            picture = RenderTarget.Color(gl, Width, Height, withDepth: quality.Samples == 1);
        if (quality.Samples > 1)
            multisampled = RenderTarget.Multisampled(gl, Width, Height, quality.Samples);
        if (quality.HasBloom)
            bloom = new Bloom(gl, Width, Height);
        if (quality.ShadowSize > 0)
            ShadowMap = RenderTarget.ShadowMap(gl, quality.ShadowSize);
    }

    public int WindowWidth { get; }

    public int WindowHeight { get; }

    /// <summary>Width of the picture that the cameras draw.</summary>
    public int Width => (int)(fullWidth * Scale);

    /// <summary>Height of the picture that the cameras draw.</summary>
    public int Height => (int)(fullHeight * Scale);

    /// <summary>
    /// Size of the picture compared with its full size. A smaller picture is drawn faster, and enlarged in the window.
    /// Only change this at qualities with bloom.
    /// </summary>
    public float Scale { get; set; } = 1;

    /// <summary>What the sun sees, which tells where shadows are. Null at lower qualities.</summary>
    public RenderTarget? ShadowMap { get; }

    private Bloom.DrawnArea DrawnArea => new(picture!, Width, Height);

    public void BindForCameras(uint window) => gl.BindFramebuffer((multisampled ?? picture)?.Id ?? window);

    /// <summary>Call this before the cameras draw.</summary>
    public void Begin(WorldPrograms programs, float bloomThreshold) =>
        bloom?.PrepareGlow(programs, DrawnArea, bloomThreshold);

    /// <summary>Copies the picture into the window, with bloom if the quality has it.</summary>
    public void CopyToWindow(WorldPrograms programs, uint window, float bloomThreshold)
    {
        if (picture == null)
            return;
        multisampled?.CopyTo(picture.Id, Width, Height);
        if (bloom == null)
            picture.CopyTo(window, WindowWidth, WindowHeight);
        else
            bloom.Apply(programs, DrawnArea, bloomThreshold, window, WindowWidth, WindowHeight);
    }

    public void Dispose()
    {
        picture?.Dispose();
        multisampled?.Dispose();
        bloom?.Dispose();
        ShadowMap?.Dispose();
    }
}
