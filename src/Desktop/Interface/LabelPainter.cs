using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>
/// Draws labels from glyphs that are painted at their exact pixel size, in four positions within a pixel.
/// </summary>
internal sealed class LabelPainter
{
    private const int Quarters = 4;

    /// <summary>From this size in pixels on, the eye no longer misses the positions between whole pixels.</summary>
    private const float LargeSize = 32f;

    private readonly QuadBatch batch;
    private readonly TextureAtlas atlas;
    private readonly TextShaper shaper;
    private readonly SpritePainter sprites;
    private readonly Dictionary<GlyphKey, (Painted Picture, Vector2 Offset)> known = [];
    private (float Left, float Right) lane;

    public LabelPainter(QuadBatch batch, TextureAtlas atlas, TextShaper shaper, SpritePainter sprites)
    {
        this.sprites = sprites;
        this.batch = batch;
        this.atlas = atlas;
        this.shaper = shaper;
        atlas.Cleared += known.Clear;
    }

    public void Draw(Label label, in PixelFrame frame, in PlacedWidget placed)
    {
        float alpha = placed.Alpha;
        lane = (float.NegativeInfinity, float.PositiveInfinity);
        if (label.SoftEnds > 0f && Matrix3x2.Invert(placed.ToScreen, out var back))
        {
            var (clip, own) = (placed.Clip.Transformed(back), label.Bounds);
            lane = (
                own.X < clip.X - 1 ? frame.ToPixels(clip.Min).X : lane.Left,
                own.Max.X > clip.Max.X + 1 ? frame.ToPixels(clip.Max).X : lane.Right
            );
        }

        if (label.Shadow > 0f)
        {
            DrawLayer(
                label,
                frame,
                alpha * 0.85f,
                label.EffectColour,
                label.Outline,
                MathF.Round(label.Shadow * frame.Density)
            );
        }
        if (label.Outline > 0f)
        {
            // Outlines overlap each other, so they must fade faster than the letters to look as if they faded with
            // them.
            DrawLayer(label, frame, alpha * alpha, label.EffectColour, label.Outline, 0f);
        }

        DrawLayer(label, frame, alpha, null, 0f, 0f);
    }

    private void DrawLayer(Label label, in PixelFrame frame, float alpha, Colour? ink, float outline, float drop)
    {
        var block = label.Block;
        float size = label.FontSize * frame.Density;
        uint ownColour = PixelFrame.Pack(ink ?? label.Colour, alpha);
        for (int i = 0; i < block.Lines.Length; i++)
        {
            var line = block.Lines[i];
            var start = frame.ToPixels(label.BaselineStart(i));
            foreach (var glyph in shaper.Shape(block.Letters.Slice(line.Start, line.Length), block.Face))
            {
                if (glyph.Font is not { } font)
                {
                    if (ink == null)
                    {
                        DrawSign(
                            (char)glyph.Id,
                            start + new Vector2(glyph.Position.X, -Label.CapitalShare / 2) * size,
                            size,
                            alpha,
                            frame
                        );
                    }
                    continue;
                }

                float x =
                    size >= LargeSize
                        ? MathF.Round(start.X + glyph.Position.X * size)
                        : start.X + glyph.Position.X * size;
                var pen = new Vector2(MathF.Floor(x), MathF.Floor(start.Y - glyph.Position.Y * size + 0.5f) + drop);
                var key = new GlyphKey(
                    font,
                    glyph.Id,
                    InQuarters(size),
                    InQuarters(outline * frame.Density),
                    (int)((x - pen.X) * Quarters)
                );
                uint colour = block.Colours[line.Start + glyph.Letter] is { } tag
                    ? PixelFrame.Pack(ink ?? tag, alpha * tag.A)
                    : ownColour;
                if (
                    label.SoftEnds > 0f
                    && MathF.Min(x - lane.Left, lane.Right - x) / (label.SoftEnds * frame.Density) is < 1f and var fade
                )
                {
                    colour = PixelFrame.Pack(
                        ink ?? block.Colours[line.Start + glyph.Letter] ?? label.Colour,
                        alpha * fade
                    );
                }
                DrawGlyph(key, pen, colour, frame);
            }
        }
    }

    private void DrawSign(char sign, Vector2 left, float size, float alpha, in PixelFrame frame)
    {
        var room = Vector2.Round(KeyPrompts.SizeOf(sign) * size);
        var corner = Vector2.Round(left - new Vector2(0, room.Y / 2));
        if (Assets.Find<Drawing>(KeyPrompts.DrawingOf(sign)).OrNull() is { } drawing)
            sprites.Draw(drawing, Rect.Between(corner, corner + room), alpha, frame);
    }

    private static int InQuarters(float pixels) => (int)MathF.Round(pixels * Quarters);

    private void DrawGlyph(in GlyphKey key, Vector2 pen, uint colour, in PixelFrame frame)
    {
        if (!known.TryGetValue(key, out var glyph))
            known[key] = glyph = Paint(key);
        if (glyph.Picture.Texture != 0)
        {
            var corner = pen + glyph.Offset;
            batch.Add(
                glyph.Picture.Texture,
                Rect.Between(corner, corner + glyph.Picture.Size),
                glyph.Picture.Uv,
                colour,
                frame.Transform
            );
        }
    }

    private (Painted, Vector2) Paint(GlyphKey key)
    {
        using var font = new SKFont(key.Font.Typeface, key.Size / (float)Quarters)
        {
            Edging = SKFontEdging.Antialias,
            Subpixel = true,
            Hinting = SKFontHinting.Slight,
            LinearMetrics = true,
        };
        using var path = font.GetGlyphPath(key.Id);
        if (path is null || path.IsEmpty)
            return default;
        float outline = key.Outline / (float)Quarters;
        var bounds = SKRectI.Ceiling(SKRect.Inflate(path.TightBounds, outline + 1f, outline + 1f), outwards: true);
        using var builder = new SKTextBlobBuilder();
        builder.AddRun([key.Id], font);
        using var blob = builder.Build();
        using var fill = new SKPaint { IsAntialias = true, Color = SKColors.White };
        using var stroke = new SKPaint
        {
            IsAntialias = true,
            Color = SKColors.White,
            IsStroke = true,
            StrokeWidth = outline * 2f,
            StrokeJoin = SKStrokeJoin.Round,
        };
        var picture = atlas.Paint(bounds.Width, bounds.Height, canvas =>
        {
            canvas.Translate(key.Shift / (float)Quarters - bounds.Left, -bounds.Top);
            canvas.DrawText(blob, 0f, 0f, fill);
            if (outline > 0f)
                canvas.DrawPath(path, stroke);
        });
        return (picture, new Vector2(bounds.Left, bounds.Top));
    }

    /// <summary>Size, outline and shift are in quarters of a pixel.</summary>
    private readonly record struct GlyphKey(FontFile Font, ushort Id, int Size, int Outline, int Shift);
}
