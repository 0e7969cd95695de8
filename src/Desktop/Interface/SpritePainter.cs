using SkiaSharp;
using PictureKey = (Orvane.Engine.Drawing Drawing, int Width, int Height, Orvane.Engine.SpriteEffect Effect);

namespace Orvane.Desktop;

/// <summary>
/// Draws sprites. Each drawing is painted once for the exact size in pixels that it has on the screen.
/// </summary>
internal sealed class SpritePainter
{
    /// <summary>The largest width and height of a picture in pixels.</summary>
    private const int MaxPictureSide = 4096;

    /// <summary>
    /// Memory for large pictures, as a multiple of the window's size. Beyond it, those that were not used for the
    /// longest time are deleted.
    /// </summary>
    private const long MaxLargePicturesInScreens = 14;

    private const float OutlineWidth = 2f;

    /// <summary>
    /// Width of a bar that is nearly empty. If it were narrower, a hero with little health would seem to have none.
    /// </summary>
    private const float MinFilledWidth = 3f;

    /// <summary>How much red, green and blue add to the brightness of a grey picture.</summary>
    private static readonly float[] Brightness = [0.24f, 0.47f, 0.09f, 0f, 0f];

    private static readonly float[] GreyMatrix = [.. Brightness, .. Brightness, .. Brightness, 0f, 0f, 0f, 1f, 0f];

    private readonly Gl gl;
    private readonly QuadBatch batch;
    private readonly TextureAtlas atlas;
    private readonly Dictionary<PictureKey, AtlasPicture> atlasPictures = [];
    private readonly Dictionary<PictureKey, LargePicture> largePictures = [];
    private long frameNumber;

    public SpritePainter(Gl gl, QuadBatch batch, TextureAtlas atlas)
    {
        this.gl = gl;
        this.batch = batch;
        this.atlas = atlas;
        atlas.Cleared += atlasPictures.Clear;
    }

    /// <summary>
    /// Lets other threads paint the picture of a large sprite, so that it is ready when the sprite appears. Returns
    /// false for a sprite that is not large.
    /// </summary>
    public bool TryPreloadLarge(Sprite sprite, in PixelFrame frame)
    {
        if (sprite.Drawing is not { } drawing || IsSliced(drawing))
            return false;
        var key = KeyOf(drawing, frame.ToPixels(sprite.Bounds).Size, sprite.ShownEffect);
        return FindOrPaintLarge(key, frame.Density) != null;
    }

    /// <summary>
    /// Uploads a strip of a large picture that was painted ahead. If large pictures take too much memory, deletes the
    /// one that was not used for the longest time instead.
    /// </summary>
    public void EndFrame()
    {
        LargePicture? pictureToUpload = null;
        LargePicture? oldest = null;
        PictureKey oldestKey = default;
        long pixelCount = 0;
        foreach (var (key, picture) in largePictures)
        {
            pixelCount += picture.PixelCount;
            bool isUsedLater = pictureToUpload == null || picture.LastUsedFrame >= pictureToUpload.LastUsedFrame;
            if (picture.HasStripToUpload && isUsedLater)
                pictureToUpload = picture;

            // A picture that was drawn in this frame is never deleted.
            long oldestFrame = oldest?.LastUsedFrame ?? frameNumber;
            if (picture.LastUsedFrame < oldestFrame)
            {
                oldest = picture;
                oldestKey = key;
            }
        }

        bool takesTooMuchMemory = pixelCount > MaxLargePicturesInScreens * Screen.Width * Screen.Height;
        if (takesTooMuchMemory && oldest != null)
        {
            largePictures.Remove(oldestKey);
            oldest.Dispose();
        }
        else
        {
            pictureToUpload?.UploadStrip();
        }

        frameNumber++;
    }

    public void ClearLargePictures()
    {
        foreach (var picture in largePictures.Values)
            picture.Dispose();
        largePictures.Clear();
    }

    /// <summary>Draws a sprite. While its drawing changes, the old one fades out and the new one fades in.</summary>
    public void Draw(Sprite sprite, in PixelFrame frame, float alpha)
    {
        if (sprite.Drawing is not { } drawing || sprite.Fill <= 0f)
            return;

        var (oldDrawing, oldShare) = sprite.Former;
        if (oldDrawing != null)
            DrawSprite(sprite, oldDrawing, frame, alpha * FadingAlpha(oldShare), onlyAddsLight: false);
        DrawSprite(sprite, drawing, frame, alpha * FadingAlpha(1 - oldShare), onlyAddsLight: false);
        if (sprite.Sheen > 0)
            DrawSprite(sprite, drawing, frame, alpha * sprite.Sheen, onlyAddsLight: true);
    }

    /// <summary>Draws a drawing without a sprite, such as the picture of a key in a text.</summary>
    /// <param name="box">Position and size on the pixel grid of the frame.</param>
    public void Draw(Drawing drawing, Rect box, float alpha, in PixelFrame frame)
    {
        var picture = FindOrPaint(drawing, box.Size, SpriteEffect.None, frame.Density);
        uint colour = PixelFrame.PackColour(Colour.White, alpha);
        batch.Add(picture.Texture, box, picture.Uv, colour, frame.Transform);
    }

    /// <summary>
    /// Returns the alpha of a drawing that replaces another one or is replaced. In the middle of the change, both have
    /// 0.75 instead of 0.5. Otherwise the background would show through.
    /// </summary>
    /// <param name="share">Share of this drawing in the picture, from 0 to 1.</param>
    private static float FadingAlpha(float share) => share * (2 - share);

    private static bool IsSliced(Drawing drawing) => drawing.Slice != Vector4.Zero;

    /// <summary>Draws a drawing into the bounds of a sprite, with its colour, effect and fill.</summary>
    private void DrawSprite(Sprite sprite, Drawing drawing, in PixelFrame frame, float alpha, bool onlyAddsLight)
    {
        var box = frame.ToPixels(sprite.Bounds);
        if (box.IsEmpty)
            return;

        var effect = sprite.ShownEffect;
        uint colour = TintOf(sprite.Colour, onlyAddsLight ? SpriteEffect.Glow : effect, alpha);
        var filledShare = FilledShareOf(sprite);
        var filledBox = Rect.Between(box.At(filledShare.Min), box.At(filledShare.Max));
        if (IsSliced(drawing) && sprite.FillStyle != FillStyle.Radial)
        {
            DrawSliced(drawing, effect, box, filledBox, colour, frame);
            return;
        }

        bool isCooldown = sprite.FillStyle == FillStyle.Radial && sprite.Fill < 1f;
        if (!isCooldown && FindOrPaintLarge(KeyOf(drawing, box.Size, effect), frame.Density) is { } largePicture)
        {
            largePicture.Draw(batch, box, filledShare, colour, frame.Transform);
            return;
        }

        var picture = FindOrPaint(drawing, box.Size, effect, frame.Density);
        if (isCooldown)
        {
            DrawCooldown(picture, box, sprite.Fill, colour, frame);
            return;
        }

        var uv = Rect.Between(picture.Uv.At(filledShare.Min), picture.Uv.At(filledShare.Max));
        batch.Add(picture.Texture, filledBox, uv, colour, frame.Transform);
    }

    /// <summary>Returns the colour by which the pixels of a sprite are multiplied.</summary>
    private static uint TintOf(Colour colour, SpriteEffect effect, float alpha)
    {
        if (effect == SpriteEffect.Grey)
        {
            float grey = 0.3f * colour.R + 0.59f * colour.G + 0.11f * colour.B;
            colour = new Colour(grey, grey, grey, 1f);
        }

        // Colours are multiplied by their alpha. With an alpha of 0, they only add light to the background.
        const uint withoutAlpha = 0x00FFFFFF;
        uint packed = PixelFrame.PackColour(colour, alpha);
        return effect == SpriteEffect.Glow ? packed & withoutAlpha : packed;
    }

    /// <summary>Returns the part of a sprite that its fill leaves visible, from (0, 0) to (1, 1).</summary>
    private static Rect FilledShareOf(Sprite sprite)
    {
        var minShare = new Vector2(MinFilledWidth) / sprite.Size;
        var share = Vector2.Min(Vector2.One, Vector2.Max(new Vector2(sprite.Fill), minShare));
        return sprite.FillStyle switch
        {
            FillStyle.FromLeft => Rect.Between(Vector2.Zero, new Vector2(share.X, 1f)),
            FillStyle.FromRight => Rect.Between(new Vector2(1f - share.X, 0f), Vector2.One),
            FillStyle.FromTop => Rect.Between(Vector2.Zero, new Vector2(1f, share.Y)),
            FillStyle.FromBottom => Rect.Between(new Vector2(0f, 1f - share.Y), Vector2.One),
            _ => Rect.Between(Vector2.Zero, Vector2.One),
        };
    }

    /// <summary>
    /// Draws a drawing in nine parts: the corners keep their size, and the parts between them are stretched.
    /// </summary>
    /// <param name="fullBox">The bounds of the whole sprite.</param>
    /// <param name="box">The filled part of the sprite, into which the nine parts are fitted.</param>
    private void DrawSliced(
        Drawing drawing,
        SpriteEffect effect,
        Rect fullBox,
        Rect box,
        uint colour,
        in PixelFrame frame
    )
    {
        // The margins of the drawing: left, top, right, bottom.
        var slice = drawing.Slice;
        float zoom = SliceZoom(drawing, fullBox.Size, frame.Density);
        var picture = FindOrPaint(drawing, drawing.Size * zoom, effect, frame.Density);
        var topLeftMargin = PixelFrame.Ceiling(new Vector2(slice.X, slice.Y) * zoom);
        var bottomRightMargin = PixelFrame.Ceiling(new Vector2(slice.Z, slice.W) * zoom);

        // In a box that is smaller than its margins, the margins shrink.
        var shrinking = Vector2.Min(
            Vector2.One,
            box.Size / Vector2.Max(topLeftMargin + bottomRightMargin, Vector2.One)
        );
        var uvPerPixel = picture.Uv.Size / picture.Size;
        ReadOnlySpan<Vector2> edges =
        [
            box.Min,
            box.Min + topLeftMargin * shrinking,
            box.Max - bottomRightMargin * shrinking,
            box.Max,
        ];
        ReadOnlySpan<Vector2> uvs =
        [
            picture.Uv.Min,
            picture.Uv.Min + topLeftMargin * uvPerPixel,
            picture.Uv.Max - bottomRightMargin * uvPerPixel,
            picture.Uv.Max,
        ];
        for (int row = 0; row < 3; row++)
        {
            for (int column = 0; column < 3; column++)
            {
                var part = Rect.Between(
                    new Vector2(edges[column].X, edges[row].Y),
                    new Vector2(edges[column + 1].X, edges[row + 1].Y)
                );
                var uv = Rect.Between(
                    new Vector2(uvs[column].X, uvs[row].Y),
                    new Vector2(uvs[column + 1].X, uvs[row + 1].Y)
                );
                if (!part.IsEmpty)
                    batch.Add(picture.Texture, part, uv, colour, frame.Transform);
            }
        }
    }

    /// <summary>
    /// Returns the size at which a sliced drawing is painted, in pixels per unit of the drawing. If the drawing has
    /// margins on two opposite sides only, it fills the box in the other direction, so that its ends keep their shape.
    /// </summary>
    private static float SliceZoom(Drawing drawing, Vector2 boxSize, float density)
    {
        var slice = drawing.Slice;
        if (slice.Y + slice.W == 0f)
            return boxSize.Y / drawing.Size.Y;
        if (slice.X + slice.Z == 0f)
            return boxSize.X / drawing.Size.X;
        return density;
    }

    /// <summary>
    /// Draws a cooldown: the part of the picture that a clock's hand has not passed yet. Each quad covers up to an
    /// eighth of a full turn.
    /// </summary>
    /// <param name="fill">The share of the cooldown that is left, from 0 to 1.</param>
    private void DrawCooldown(in AtlasPicture picture, Rect box, float fill, uint colour, in PixelFrame frame)
    {
        var centre = new Vector2(0.5f);
        for (int eighth = 0; eighth < fill * 8f; eighth++)
        {
            var start = PointOnEdge(eighth / 8f);
            var end = PointOnEdge(MathF.Min(fill, (eighth + 1) / 8f));
            ReadOnlySpan<Vector2> triangle = [centre, start, end, end];
            var quad = batch.AddQuad(picture.Texture);
            for (int corner = 0; corner < quad.Length; corner++)
            {
                var position = Vector2.Transform(box.At(triangle[corner]), frame.Transform);
                quad[corner] = new QuadVertex(position, picture.Uv.At(triangle[corner]), colour);
            }
        }
    }

    /// <summary>
    /// Returns where a line from the middle of a square meets its edge. The square reaches from (0, 0) to (1, 1).
    /// </summary>
    /// <param name="turn">Direction of the line as a share of a full turn, anticlockwise from the top.</param>
    private static Vector2 PointOnEdge(float turn)
    {
        var (sin, cos) = float.SinCosPi(turn * 2f);
        float distance = 0.5f / MathF.Max(MathF.Abs(sin), MathF.Abs(cos));
        return new Vector2(0.5f) - new Vector2(sin, cos) * distance;
    }

    private static PictureKey KeyOf(Drawing drawing, Vector2 size, SpriteEffect effect)
    {
        var pixels = Vector2.Clamp(Vector2.Round(size), Vector2.One, new Vector2(MaxPictureSide));
        return (drawing, (int)pixels.X, (int)pixels.Y, effect);
    }

    /// <summary>Returns the picture of a drawing in the atlas. Paints it first if this is its first use.</summary>
    private AtlasPicture FindOrPaint(Drawing drawing, Vector2 size, SpriteEffect effect, float density)
    {
        var key = KeyOf(drawing, size, effect);
        if (!atlasPictures.TryGetValue(key, out var picture))
        {
            picture = Paint(key, density, atlas.Paint);
            atlasPictures[key] = picture;
        }

        return picture;
    }

    /// <summary>
    /// Returns a picture that is too large for the atlas, or null if the size is not that large. If the picture is new,
    /// other threads begin to paint it.
    /// </summary>
    private LargePicture? FindOrPaintLarge(PictureKey key, float density)
    {
        if (!TextureAtlas.IsLarge(key.Width, key.Height))
            return null;
        if (!largePictures.TryGetValue(key, out var picture))
        {
            picture = StartPaintingLarge(gl, key, density);
            largePictures[key] = picture;
        }

        picture.LastUsedFrame = frameNumber;
        return picture;
    }

    // PERF: The lambda is in a method of its own. Otherwise each search for a large picture would allocate memory for
    // it.
    private static LargePicture StartPaintingLarge(Gl gl, PictureKey key, float density)
    {
        var painting = Task.Run(() => Paint(key, density, TextureAtlas.PaintLarge));
        return new LargePicture(gl, key.Width, key.Height, painting);
    }

    /// <summary>Paints a drawing with its effect.</summary>
    /// <param name="createPicture">Creates a picture with a width and a height, and lets the given method paint
    /// it.</param>
    private static TPicture Paint<TPicture>(
        PictureKey key,
        float density,
        Func<int, int, Action<SKCanvas>, TPicture> createPicture
    )
    {
        using var strokes = SKPicture.Deserialize(key.Drawing.Strokes);
        using var greyFilter = key.Effect == SpriteEffect.Grey ? SKColorFilter.CreateColorMatrix(GreyMatrix) : null;
        using var paint = new SKPaint { ColorFilter = greyFilter };

        // An outline is inside the bounds of the sprite, so it makes the drawing smaller.
        float outline = key.Effect == SpriteEffect.Outline ? MathF.Round(OutlineWidth * density) : 0f;
        var zoom = (new Vector2(key.Width, key.Height) - new Vector2(2f * outline)) / key.Drawing.Size;
        var toPixels = SKMatrix.CreateScaleTranslation(zoom.X, zoom.Y, outline, outline);
        return createPicture(key.Width, key.Height, canvas =>
        {
            if (outline > 0f)
                PaintOutline(canvas, strokes, toPixels, outline);
            canvas.DrawPicture(strokes, in toPixels, greyFilter is null ? null : paint);
        });
    }

    /// <summary>
    /// Paints a drawing in white and larger by the width of its outline. The drawing itself covers most of it.
    /// </summary>
    private static void PaintOutline(SKCanvas canvas, SKPicture strokes, in SKMatrix toPixels, float width)
    {
        using var white = SKColorFilter.CreateBlendMode(SKColors.White, SKBlendMode.SrcIn);
        using var wider = SKImageFilter.CreateDilate(width, width);
        using var paint = new SKPaint { ColorFilter = white, ImageFilter = wider };
        canvas.SaveLayer(paint);
        canvas.DrawPicture(strokes, in toPixels);
        canvas.Restore();
    }
}
