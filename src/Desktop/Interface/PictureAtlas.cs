using Raylib_cs;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>Something painted for the window's present scale, and where it lies on the graphics card.</summary>
internal readonly record struct Painted(uint Texture, Rect Uv, Vector2 Size);

/// <summary>
/// Holds sprites and glyphs in one texture, on shelves, each painted when it is first needed; large pictures get a texture of their own.
/// When there is no room left everything is forgotten, and what is still on screen is painted again.
/// </summary>
internal sealed unsafe class PictureAtlas(QuadBatch batch) : IDisposable
{
    private const int Side = 2048;
    private const int LargestShared = 512;
    private const int ShelfStep = 8;
    private const long MostOwnPixels = 32_000_000;

    private readonly uint shared = CreateTexture(null, Side, Side);
    private readonly List<uint> own = [];
    private readonly Dictionary<int, (int X, int Y)> openShelves = [];
    private int nextShelf;
    private long ownPixels;

    /// <summary>Every <see cref="Painted"/> handed out so far has become void.</summary>
    public event Action? Cleared;

    public Painted Paint(int width, int height, Action<SKCanvas> paint)
    {
        bool isShared = Math.Max(width, height) <= LargestShared;

        // A clear rim keeps neighbours on the shelf from bleeding in.
        int rim = isShared ? 1 : 0;
        using var bitmap = new SKBitmap(new SKImageInfo(width + 2 * rim, height + 2 * rim, SKColorType.Rgba8888, SKAlphaType.Premul));
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear();
            canvas.Translate(rim, rim);
            canvas.ClipRect(new SKRect(0, 0, width, height));
            paint(canvas);
        }

        var size = new Vector2(width, height);
        if (!isShared)
            return new Painted(AddOwn(bitmap), Rect.Between(Vector2.Zero, Vector2.One), size);
        var (x, y) = FindRoom(bitmap.Width, bitmap.Height);
        Rlgl.UpdateTexture(shared, x, y, bitmap.Width, bitmap.Height, PixelFormat.UncompressedR8G8B8A8, (void*)bitmap.GetPixels());
        var corner = new Vector2(x + rim, y + rim);
        return new Painted(shared, Rect.Between(corner / Side, (corner + size) / Side), size);
    }

    public void Clear()
    {
        batch.Flush();
        own.ForEach(Rlgl.UnloadTexture);
        own.Clear();
        openShelves.Clear();
        nextShelf = 0;
        ownPixels = 0;
        Cleared?.Invoke();
    }

    public void Dispose()
    {
        Clear();
        Rlgl.UnloadTexture(shared);
    }

    private static uint CreateTexture(void* pixels, int width, int height)
    {
        uint texture = Rlgl.LoadTexture(pixels, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
        return texture;
    }

    private uint AddOwn(SKBitmap bitmap)
    {
        if (ownPixels > MostOwnPixels)
            Clear();
        ownPixels += bitmap.Width * bitmap.Height;
        own.Add(CreateTexture((void*)bitmap.GetPixels(), bitmap.Width, bitmap.Height));
        return own[^1];
    }

    private (int X, int Y) FindRoom(int width, int height)
    {
        int shelfHeight = (height + ShelfStep - 1) / ShelfStep * ShelfStep;
        if (!openShelves.TryGetValue(shelfHeight, out var place) || place.X + width > Side)
        {
            if (nextShelf + shelfHeight > Side)
                Clear();
            place = (0, nextShelf);
            nextShelf += shelfHeight;
        }

        openShelves[shelfHeight] = (place.X + width, place.Y);
        return place;
    }
}
