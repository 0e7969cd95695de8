using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>
/// A large picture of the interface, such as the background of a screen. Other threads paint the picture. It is then
/// uploaded as textures in strips. On computers without a graphics card, uploading the whole picture at once would stop
/// the game for several frames.
/// </summary>
/// <param name="painting">The task that paints the picture. This object disposes of the bitmap.</param>
internal sealed unsafe class LargePicture(Gl gl, int width, int height, Task<SKBitmap> painting) : IDisposable
{
    private const int PixelsPerStrip = 400_000;

    private readonly int stripHeight = Math.Max(1, PixelsPerStrip / width);
    private readonly List<uint> stripTextures = [];

    public long PixelCount => (long)width * height;

    /// <summary>Number of the frame in which the picture was last drawn or preloaded.</summary>
    public long LastUsedFrame { get; set; }

    /// <summary>True if the picture is painted, but not uploaded completely.</summary>
    public bool HasStripToUpload => !IsUploaded && painting.IsCompleted;

    private bool IsUploaded => stripTextures.Count * stripHeight >= height;

    /// <summary>Uploads the next strip to the graphics card. Waits until the picture is painted.</summary>
    public void UploadStrip()
    {
        var bitmap = painting.Result;
        var (top, bottom) = RowsOfStrip(stripTextures.Count);
        var firstPixel = (void*)(bitmap.GetPixels() + top * bitmap.RowBytes);
        stripTextures.Add(gl.CreateTexture(firstPixel, width, bottom - top));
        if (IsUploaded)
            bitmap.Dispose();
    }

    /// <summary>Draws the picture, or a part of it. Uploads it first if necessary.</summary>
    /// <param name="box">Where the whole picture would be, in pixels.</param>
    /// <param name="visibleShare">The part of the picture that is drawn, from (0, 0) to (1, 1).</param>
    public void Draw(QuadBatch batch, Rect box, Rect visibleShare, uint colour, in Matrix3x2 transform)
    {
        while (!IsUploaded)
            UploadStrip();
        for (int strip = 0; strip < stripTextures.Count; strip++)
        {
            float firstRow = MathF.Max(visibleShare.Min.Y * height, strip * stripHeight);
            float endRow = MathF.Min(visibleShare.Max.Y * height, (strip + 1) * stripHeight);
            if (firstRow >= endRow)
                continue;

            var (top, bottom) = RowsOfStrip(strip);
            float textureHeight = bottom - top;
            var uv = Rect.Between(
                new Vector2(visibleShare.Min.X, (firstRow - top) / textureHeight),
                new Vector2(visibleShare.Max.X, (endRow - top) / textureHeight)
            );
            var stripBox = Rect.Between(
                box.At(new Vector2(visibleShare.Min.X, firstRow / height)),
                box.At(new Vector2(visibleShare.Max.X, endRow / height))
            );
            batch.Add(stripTextures[strip], stripBox, uv, colour, transform);
        }
    }

    public void Dispose()
    {
        if (!IsUploaded)
            painting.ContinueWith(static painted => painted.Result.Dispose(), TaskScheduler.Default);
        stripTextures.ForEach(gl.DeleteTexture);
    }

    /// <summary>
    /// Returns the rows that the texture of a strip has. It also has one row of each neighbour. Otherwise lines would
    /// be visible between the strips when the picture is enlarged.
    /// </summary>
    private (int Top, int Bottom) RowsOfStrip(int strip)
    {
        int top = Math.Max(0, strip * stripHeight - 1);
        int bottom = Math.Min(height, (strip + 1) * stripHeight + 1);
        return (top, bottom);
    }
}
