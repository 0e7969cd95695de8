using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>A sprite or glyph that was painted for the current size of the window.</summary>
/// <param name="Uv">Where the picture is in the texture, from (0, 0) to (1, 1).</param>
/// <param name="Size">Size of the picture in pixels.</param>
internal readonly record struct AtlasPicture(uint Texture, Rect Uv, Vector2 Size);

/// <summary>
/// Paints sprites and glyphs, and puts many of them into one texture, called a page. A large picture gets a texture of
/// its own. When the textures take too much memory, all of them are deleted, and visible pictures are painted again.
/// </summary>
internal sealed unsafe class TextureAtlas(Gl gl, QuadBatch batch) : IDisposable
{
    /// <summary>Width and height of a page in pixels.</summary>
    private const int PageSide = 2048;

    /// <summary>The largest width or height of a picture on a page.</summary>
    private const int MaxSideOnPage = 512;

    /// <summary>Height of the bands into which a large picture is divided, to paint them at the same time.</summary>
    private const int BandHeight = 192;

    private const long MaxPixels = 32_000_000;
    private const int BytesPerUpload = 4096;
    private const int MaxUploads = 8;

    private readonly uint uploadBuffer = gl.CreateVertexBuffer(null, BytesPerUpload * MaxUploads, changes: true);
    private readonly List<uint> textures = [];
    private Skyline freePlaces = new(0);
    private uint currentPage;
    private long pixelCount;

    /// <summary>Raised when all textures were deleted. Pictures from before must not be used any more.</summary>
    public event Action? Cleared;

    public static bool IsLarge(int width, int height) => Math.Max(width, height) > MaxSideOnPage;

    /// <summary>
    /// Paints a large picture in bands, on all cores. Any thread may call this method. Several threads call
    /// <paramref name="paint"/> at the same time.
    /// </summary>
    public static SKBitmap PaintLarge(int width, int height, Action<SKCanvas> paint)
    {
        var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        int bandCount = (height + BandHeight - 1) / BandHeight;
        Parallel.For(0, bandCount, band =>
        {
            int top = band * BandHeight;
            var bandInfo = bitmap.Info.WithSize(width, Math.Min(BandHeight, height - top));
            nint pixels = bitmap.GetPixels() + top * bitmap.RowBytes;
            using var surface = SKSurface.Create(bandInfo, pixels, bitmap.RowBytes);
            surface.Canvas.Clear();
            surface.Canvas.Translate(0, -top);
            paint(surface.Canvas);
        });
        return bitmap;
    }

    /// <summary>Paints a picture and uploads it to the graphics card.</summary>
    public AtlasPicture Paint(int width, int height, Action<SKCanvas> paint)
    {
        // Pictures on a page have a transparent border, so that colours of their neighbours don't show at their edges.
        bool isLarge = IsLarge(width, height);
        int border = isLarge ? 0 : 1;
        using var bitmap = new SKBitmap(
            new SKImageInfo(width + 2 * border, height + 2 * border, SKColorType.Rgba8888, SKAlphaType.Premul)
        );
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear();
            canvas.Translate(border, border);
            canvas.ClipRect(new SKRect(0, 0, width, height));
            paint(canvas);
        }

        var size = new Vector2(width, height);
        if (isLarge)
        {
            uint texture = AddTexture((void*)bitmap.GetPixels(), width, height);
            return new AtlasPicture(texture, Uv: Rect.Between(Vector2.Zero, Vector2.One), size);
        }

        var (page, x, y) = ReservePlace(bitmap.Width, bitmap.Height);
        UploadToPage(page, bitmap, x, y);
        var corner = new Vector2(x + border, y + border);
        return new AtlasPicture(page, Uv: Rect.Between(corner / PageSide, (corner + size) / PageSide), size);
    }

    /// <summary>Deletes all textures. Quads that use them are drawn first.</summary>
    public void Clear()
    {
        batch.Flush();
        textures.ForEach(gl.DeleteTexture);
        textures.Clear();
        freePlaces = new Skyline(0);
        pixelCount = 0;
        Cleared?.Invoke();
    }

    public void Dispose()
    {
        Clear();
        gl.DeleteBuffer(uploadBuffer);
    }

    /// <summary>Copies a picture to a position on a page.</summary>
    // PERF: Software renderers work on threads of their own. Before they change a texture, they finish the whole frame,
    // unless the new pixels come from a buffer. The buffer is filled in small steps for the same reason.
    private void UploadToPage(uint page, SKBitmap bitmap, int x, int y)
    {
        var pixels = (byte*)bitmap.GetPixels();
        int byteCount = bitmap.ByteCount;
        bool usesBuffer = gl.IsSoftware && byteCount <= BytesPerUpload * MaxUploads;
        if (usesBuffer)
        {
            for (int start = 0; start < byteCount; start += BytesPerUpload)
            {
                int size = Math.Min(BytesPerUpload, byteCount - start);
                gl.UpdateVertexBuffer(uploadBuffer, pixels + start, size, offset: start);
            }
        }

        gl.BindBuffer(BufferTargetARB.PixelUnpackBuffer, usesBuffer ? uploadBuffer : 0);
        gl.BindTexture(TextureTarget.Texture2D, page);
        gl.TexSubImage2D(
            TextureTarget.Texture2D,
            level: 0,
            x,
            y,
            (uint)bitmap.Width,
            (uint)bitmap.Height,
            PixelFormat.Rgba,
            PixelType.UnsignedByte,
            usesBuffer ? null : pixels
        );
        gl.BindBuffer(BufferTargetARB.PixelUnpackBuffer, 0);
    }

    private uint AddTexture(void* pixels, int width, int height)
    {
        if (pixelCount > MaxPixels)
            Clear();
        pixelCount += width * height;
        uint texture = gl.CreateTexture(pixels, width, height);
        textures.Add(texture);
        return texture;
    }

    /// <summary>Reserves a place on the current page, or on a new one if that is full.</summary>
    private (uint Page, int X, int Y) ReservePlace(int width, int height)
    {
        if (freePlaces.Place(width, height) is not { } place)
        {
            currentPage = AddTexture(pixels: null, PageSide, PageSide);
            freePlaces = new Skyline(PageSide);
            place = freePlaces.Place(width, height)!.Value;
        }

        return (currentPage, place.X, place.Y);
    }
}
