using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>Something painted for the window's present scale, and where it lies on the graphics card.</summary>
internal readonly record struct Painted(uint Texture, Rect Uv, Vector2 Size);

/// <summary>
/// Holds sprites and glyphs on shared pages, each painted when first needed; large pictures get a texture of their own.
/// When all that has grown too much, everything is forgotten, and what is still on screen is painted again.
/// </summary>
internal sealed unsafe class TextureAtlas(Gl gl, QuadBatch batch) : IDisposable
{
    private const int Side = 2048;
    private const int LargestShared = 512;
    private const int BandHeight = 192;
    private const long MostPixels = 32_000_000;
    private const int Parcel = 4096;
    private const int MostParcels = 8;

    private readonly uint parcels = gl.CreateVertexBuffer(null, Parcel * MostParcels, changes: true);
    private readonly List<uint> textures = [];
    private Skyline room = new(0);
    private uint page;
    private long pixelsHeld;

    /// <summary>Every <see cref="Painted"/> handed out so far has become void.</summary>
    public event Action? Cleared;

    public static bool IsLarge(int width, int height) => Math.Max(width, height) > LargestShared;

    /// <summary>
    /// Paints a large picture in bands, on all cores. Any thread may call this, and the painter is called by several.
    /// </summary>
    public static SKBitmap PaintLarge(int width, int height, Action<SKCanvas> paint)
    {
        var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        Parallel.For(0, (height + BandHeight - 1) / BandHeight, band =>
        {
            int top = band * BandHeight;
            var rows = bitmap.Info.WithSize(width, Math.Min(BandHeight, height - top));
            using var surface = SKSurface.Create(rows, bitmap.GetPixels() + top * bitmap.RowBytes, bitmap.RowBytes);
            surface.Canvas.Clear();
            surface.Canvas.Translate(0, -top);
            paint(surface.Canvas);
        });
        return bitmap;
    }

    public Painted Paint(int width, int height, Action<SKCanvas> paint)
    {
        // A clear rim keeps neighbours from bleeding in.
        int rim = IsLarge(width, height) ? 0 : 1;
        using var bitmap = new SKBitmap(
            new SKImageInfo(width + 2 * rim, height + 2 * rim, SKColorType.Rgba8888, SKAlphaType.Premul)
        );
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear();
            canvas.Translate(rim, rim);
            canvas.ClipRect(new SKRect(0, 0, width, height));
            paint(canvas);
        }

        var size = new Vector2(width, height);
        if (IsLarge(width, height))
        {
            return new Painted(
                AddTexture((void*)bitmap.GetPixels(), width, height),
                Rect.Between(Vector2.Zero, Vector2.One),
                size
            );
        }
        var (x, y) = FindRoom(bitmap.Width, bitmap.Height);
        Send(bitmap, x, y);
        var corner = new Vector2(x + rim, y + rim);
        return new Painted(page, Rect.Between(corner / Side, (corner + size) / Side), size);
    }

    public void Clear()
    {
        batch.Flush();
        textures.ForEach(gl.DeleteTexture);
        textures.Clear();
        room = new Skyline(0);
        pixelsHeld = 0;
        Cleared?.Invoke();
    }

    public void Dispose()
    {
        Clear();
        gl.DeleteBuffer(parcels);
    }

    // PERF: a driver on a thread of its own finishes the whole picture before it takes pixels, unless they come by way
    // of a buffer.
    private void Send(SKBitmap bitmap, int x, int y)
    {
        var pixels = (byte*)bitmap.GetPixels();
        bool aside = gl.IsSoftware && bitmap.ByteCount <= Parcel * MostParcels;
        for (int sent = 0; aside && sent < bitmap.ByteCount; sent += Parcel)
            gl.UpdateVertexBuffer(parcels, pixels + sent, Math.Min(Parcel, bitmap.ByteCount - sent), sent);
        gl.BindBuffer(BufferTargetARB.PixelUnpackBuffer, aside ? parcels : 0);
        gl.BindTexture(TextureTarget.Texture2D, page);
        gl.TexSubImage2D(
            TextureTarget.Texture2D,
            0,
            x,
            y,
            (uint)bitmap.Width,
            (uint)bitmap.Height,
            PixelFormat.Rgba,
            PixelType.UnsignedByte,
            aside ? null : pixels
        );
        gl.BindBuffer(BufferTargetARB.PixelUnpackBuffer, 0);
    }

    private uint AddTexture(void* pixels, int width, int height)
    {
        if (pixelsHeld > MostPixels)
            Clear();
        pixelsHeld += width * height;
        textures.Add(gl.CreateTexture(pixels, width, height));
        return textures[^1];
    }

    private (int X, int Y) FindRoom(int width, int height)
    {
        if (room.Place(width, height) is { } place)
            return place;
        page = AddTexture(null, Side, Side);
        room = new Skyline(Side);
        return room.Place(width, height)!.Value;
    }
}
