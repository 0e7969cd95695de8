using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>
/// A backdrop or the like, which is painted on other threads and lies on the graphics card in strips: making one
/// texture of its size would cost a software renderer more than two frames.
/// </summary>
internal sealed unsafe class LargePicture(Gl gl, int width, int height, Task<SKBitmap> painting) : IDisposable
{
    private const int PixelsOfAStrip = 400_000;

    private readonly int stripHeight = Math.Max(1, PixelsOfAStrip / width);
    private readonly List<uint> strips = [];

    public long Pixels => (long)width * height;

    /// <summary>The frame in which it was last drawn or asked for.</summary>
    public long Wanted { get; set; }

    public bool HasStripReady => !IsWhole && painting.IsCompleted;

    private bool IsWhole => strips.Count * stripHeight >= height;

    /// <summary>Takes the next strip to the graphics card, and waits for the painting if need be.</summary>
    public void TakeStrip()
    {
        var (bitmap, (top, bottom)) = (painting.Result, RowsHeldBy(strips.Count));
        strips.Add(gl.CreateTexture((void*)(bitmap.GetPixels() + top * bitmap.RowBytes), width, bottom - top));
        if (IsWhole)
            bitmap.Dispose();
    }

    /// <param name="shown">The share of the picture, and of the box, that is drawn.</param>
    public void Draw(QuadBatch batch, Rect box, Rect shown, uint colour, in Matrix3x2 transform)
    {
        while (!IsWhole)
            TakeStrip();
        for (int i = 0; i < strips.Count; i++)
        {
            var (top, bottom) = RowsHeldBy(i);
            float from = MathF.Max(shown.Min.Y * height, i * stripHeight),
                to = MathF.Min(shown.Max.Y * height, (i + 1) * stripHeight);
            if (from >= to)
                continue;
            var uv = Rect.Between(
                new(shown.Min.X, (from - top) / (bottom - top)),
                new(shown.Max.X, (to - top) / (bottom - top))
            );
            var part = Rect.Between(box.At(new(shown.Min.X, from / height)), box.At(new(shown.Max.X, to / height)));
            batch.Add(strips[i], part, uv, colour, transform);
        }
    }

    public void Dispose()
    {
        if (!IsWhole)
            painting.ContinueWith(static done => done.Result.Dispose(), TaskScheduler.Default);
        strips.ForEach(gl.DeleteTexture);
    }

    // A row of each neighbour too, so that no seam shows when the picture is zoomed.
    private (int Top, int Bottom) RowsHeldBy(int strip) =>
        (Math.Max(0, strip * stripHeight - 1), Math.Min(height, (strip + 1) * stripHeight + 1));
}
