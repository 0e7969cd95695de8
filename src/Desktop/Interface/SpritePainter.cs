using SkiaSharp;
using Key = (Orvane.Engine.Drawing Drawing, int Width, int Height, Orvane.Engine.SpriteEffect Effect);

namespace Orvane.Desktop;

/// <summary>Draws sprites from their drawings, each painted at the very size in pixels that it has on screen.</summary>
internal sealed class SpritePainter
{
    private const int LargestSide = 4096;
    private const long MostScreensOfLarge = 14;
    private const float OutlineWidth = 2f;

    /// <summary>
    /// Of a bar that has nearly run out, or whoever lives with the last of his life would seem to have none.
    /// </summary>
    private const float LeastShown = 3f;

    private static readonly float[] Greying =
    [
        0.24f,
        0.47f,
        0.09f,
        0f,
        0f,
        0.24f,
        0.47f,
        0.09f,
        0f,
        0f,
        0.24f,
        0.47f,
        0.09f,
        0f,
        0f,
        0f,
        0f,
        0f,
        1f,
        0f,
    ];

    private readonly Gl gl;
    private readonly QuadBatch batch;
    private readonly TextureAtlas atlas;
    private readonly Dictionary<Key, Painted> known = [];
    private readonly Dictionary<Key, LargePicture> large = [];
    private long frames;

    public SpritePainter(Gl gl, QuadBatch batch, TextureAtlas atlas)
    {
        this.gl = gl;
        this.batch = batch;
        this.atlas = atlas;
        atlas.Cleared += known.Clear;
    }

    /// <summary>
    /// Has a large picture painted on other threads, to be at hand when it is first drawn. False for any other sprite.
    /// </summary>
    public bool PaintAhead(Sprite sprite, in PixelFrame frame) =>
        sprite.Drawing is { } drawing
        && drawing.Slice == Vector4.Zero
        && FindLarge(KeyOf(drawing, frame.ToPixels(sprite.Bounds).Size, sprite.ShownEffect), frame.Density) != null;

    /// <summary>
    /// Takes a strip of what was painted ahead to the graphics card, and lets go of what is long out of sight.
    /// </summary>
    public void EndFrame()
    {
        (Key Key, LargePicture? Picture) oldest = default;
        LargePicture? ready = null;
        long pixels = 0;
        foreach (var (key, picture) in large)
        {
            pixels += picture.Pixels;
            ready = picture.HasStripReady && !(ready?.Wanted > picture.Wanted) ? picture : ready;
            oldest = picture.Wanted < (oldest.Picture?.Wanted ?? frames) ? (key, picture) : oldest;
        }

        if (
            pixels > MostScreensOfLarge * Screen.Width * Screen.Height
            && oldest.Picture != null
            && large.Remove(oldest.Key)
        )
        {
            oldest.Picture.Dispose();
        }
        else
        {
            ready?.TakeStrip();
        }
        frames++;
    }

    public void ForgetLarge()
    {
        foreach (var picture in large.Values)
            picture.Dispose();
        large.Clear();
    }

    public void Draw(Sprite sprite, in PixelFrame frame, float alpha)
    {
        if (sprite.Drawing is not { } drawing || sprite.Fill <= 0f)
            return;

        // Both stay nearly solid for most of a fade, or what lies behind would show through halfway.
        var (former, left) = sprite.Former;
        if (former != null)
            Draw(sprite, former, frame, alpha * left * (2 - left), adds: false);
        Draw(sprite, drawing, frame, alpha * (1 - left * left), adds: false);
        if (sprite.Sheen > 0)
            Draw(sprite, drawing, frame, alpha * sprite.Sheen, adds: true);
    }

    public void Draw(Drawing drawing, Rect box, float alpha, in PixelFrame frame)
    {
        var painted = Find(drawing, box.Size, SpriteEffect.None, frame.Density);
        batch.Add(painted.Texture, box, painted.Uv, PixelFrame.Pack(Colour.White, alpha), frame.Transform);
    }

    private void Draw(Sprite sprite, Drawing drawing, in PixelFrame frame, float alpha, bool adds)
    {
        var box = frame.ToPixels(sprite.Bounds);
        if (box.IsEmpty)
            return;
        var effect = sprite.ShownEffect;
        uint colour = Tint(sprite.Colour, adds ? SpriteEffect.Glow : effect, alpha);
        var shown = ShownShare(sprite);
        if (drawing.Slice != Vector4.Zero && sprite.FillStyle != FillStyle.Radial)
        {
            DrawSliced(drawing, effect, box, Rect.Between(box.At(shown.Min), box.At(shown.Max)), colour, frame);
            return;
        }

        bool isPie = sprite.FillStyle == FillStyle.Radial && sprite.Fill < 1f;
        if (!isPie && FindLarge(KeyOf(drawing, box.Size, effect), frame.Density) is { } picture)
        {
            picture.Draw(batch, box, shown, colour, frame.Transform);
            return;
        }

        var painted = Find(drawing, box.Size, effect, frame.Density);
        if (isPie)
        {
            DrawPie(painted, box, sprite.Fill, colour, frame);
            return;
        }

        var uv = Rect.Between(painted.Uv.At(shown.Min), painted.Uv.At(shown.Max));
        batch.Add(painted.Texture, Rect.Between(box.At(shown.Min), box.At(shown.Max)), uv, colour, frame.Transform);
    }

    private static uint Tint(Colour colour, SpriteEffect effect, float alpha)
    {
        float grey = 0.3f * colour.R + 0.59f * colour.G + 0.11f * colour.B;
        uint packed = PixelFrame.Pack(effect == SpriteEffect.Grey ? new Colour(grey, grey, grey, 1f) : colour, alpha);

        // With premultiplied colours, light that covers nothing is added.
        return effect == SpriteEffect.Glow ? packed & 0x00FFFFFF : packed;
    }

    private static Rect ShownShare(Sprite sprite)
    {
        var share = Vector2.Min(
            Vector2.One,
            Vector2.Max(new Vector2(sprite.Fill), new Vector2(LeastShown) / sprite.Size)
        );
        return sprite.FillStyle switch
        {
            FillStyle.FromLeft => Rect.Between(Vector2.Zero, new(share.X, 1f)),
            FillStyle.FromRight => Rect.Between(new(1f - share.X, 0f), Vector2.One),
            FillStyle.FromTop => Rect.Between(Vector2.Zero, new(1f, share.Y)),
            FillStyle.FromBottom => Rect.Between(new(0f, 1f - share.Y), Vector2.One),
            _ => Rect.Between(Vector2.Zero, Vector2.One),
        };
    }

    private void DrawSliced(
        Drawing drawing,
        SpriteEffect effect,
        Rect whole,
        Rect box,
        uint colour,
        in PixelFrame frame
    )
    {
        // A drawing that is sliced one way only keeps the shape of its ends.
        var slice = drawing.Slice;
        float zoom =
            slice.Y + slice.W == 0f ? whole.Size.Y / drawing.Size.Y
            : slice.X + slice.Z == 0f ? whole.Size.X / drawing.Size.X
            : frame.Density;
        var painted = Find(drawing, drawing.Size * zoom, effect, frame.Density);
        var near = PixelFrame.Ceiling(new Vector2(slice.X, slice.Y) * zoom);
        var far = PixelFrame.Ceiling(new Vector2(slice.Z, slice.W) * zoom);
        var squeeze = Vector2.Min(Vector2.One, box.Size / Vector2.Max(near + far, Vector2.One));
        var texel = painted.Uv.Size / painted.Size;
        ReadOnlySpan<Vector2> edges = [box.Min, box.Min + near * squeeze, box.Max - far * squeeze, box.Max];
        ReadOnlySpan<Vector2> uvs =
        [
            painted.Uv.Min,
            painted.Uv.Min + near * texel,
            painted.Uv.Max - far * texel,
            painted.Uv.Max,
        ];
        for (int y = 0; y < 3; y++)
        {
            for (int x = 0; x < 3; x++)
            {
                var part = Rect.Between(new(edges[x].X, edges[y].Y), new(edges[x + 1].X, edges[y + 1].Y));
                var uv = Rect.Between(new(uvs[x].X, uvs[y].Y), new(uvs[x + 1].X, uvs[y + 1].Y));
                if (!part.IsEmpty)
                    batch.Add(painted.Texture, part, uv, colour, frame.Transform);
            }
        }
    }

    /// <summary>Shows the sector that a clock's hand has yet to sweep, an eighth of the square at a time.</summary>
    private void DrawPie(in Painted painted, Rect box, float fill, uint colour, in PixelFrame frame)
    {
        for (int eighth = 0; eighth < fill * 8f; eighth++)
        {
            var end = OnRim(MathF.Min(fill, (eighth + 1) / 8f));
            ReadOnlySpan<Vector2> shares = [new(0.5f), OnRim(eighth / 8f), end, end];
            var quad = batch.Reserve(painted.Texture);
            for (int i = 0; i < quad.Length; i++)
            {
                quad[i] = new QuadVertex(
                    Vector2.Transform(box.At(shares[i]), frame.Transform),
                    painted.Uv.At(shares[i]),
                    colour
                );
            }
        }
    }

    private static Vector2 OnRim(float turn)
    {
        var (sin, cos) = float.SinCosPi(turn * 2f);
        return new Vector2(0.5f) - new Vector2(sin, cos) * (0.5f / MathF.Max(MathF.Abs(sin), MathF.Abs(cos)));
    }

    private static Key KeyOf(Drawing drawing, Vector2 size, SpriteEffect effect)
    {
        var pixels = Vector2.Clamp(Vector2.Round(size), Vector2.One, new Vector2(LargestSide));
        return (drawing, (int)pixels.X, (int)pixels.Y, effect);
    }

    private Painted Find(Drawing drawing, Vector2 size, SpriteEffect effect, float density)
    {
        var key = KeyOf(drawing, size, effect);
        return known.TryGetValue(key, out var painted) ? painted : known[key] = Paint(key, density, atlas.Paint);
    }

    private LargePicture? FindLarge(Key key, float density)
    {
        if (!TextureAtlas.IsLarge(key.Width, key.Height))
            return null;
        if (!large.TryGetValue(key, out var picture))
            large[key] = picture = Begin(gl, key, density);
        picture.Wanted = frames;
        return picture;

        static LargePicture Begin(Gl gl, Key key, float density) =>
            new(gl, key.Width, key.Height, Task.Run(() => Paint(key, density, TextureAtlas.PaintLarge)));
    }

    private static T Paint<T>(Key key, float density, Func<int, int, Action<SKCanvas>, T> onto)
    {
        var (drawing, pixels, effect) = (key.Drawing, new Vector2(key.Width, key.Height), key.Effect);
        using var picture = SKPicture.Deserialize(drawing.Strokes);
        using var grey = effect == SpriteEffect.Grey ? SKColorFilter.CreateColorMatrix(Greying) : null;
        using var paint = new SKPaint { ColorFilter = grey };
        float rim = effect == SpriteEffect.Outline ? MathF.Round(OutlineWidth * density) : 0f;
        var zoom = (pixels - new Vector2(2f * rim)) / drawing.Size;
        var fit = SKMatrix.CreateScaleTranslation(zoom.X, zoom.Y, rim, rim);
        return onto(key.Width, key.Height, canvas =>
        {
            if (rim > 0f)
                DrawSilhouette(canvas, picture, fit, rim);
            canvas.DrawPicture(picture, in fit, grey is null ? null : paint);
        });
    }

    private static void DrawSilhouette(SKCanvas canvas, SKPicture picture, in SKMatrix fit, float rim)
    {
        using var white = SKColorFilter.CreateBlendMode(SKColors.White, SKBlendMode.SrcIn);
        using var wider = SKImageFilter.CreateDilate(rim, rim);
        using var paint = new SKPaint { ColorFilter = white, ImageFilter = wider };
        canvas.SaveLayer(paint);
        canvas.DrawPicture(picture, in fit);
        canvas.Restore();
    }
}
