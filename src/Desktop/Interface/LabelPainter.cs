using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>
/// Draws labels. Each glyph is painted once for its exact size in pixels, and then drawn from the texture atlas.
/// </summary>
internal sealed class LabelPainter
{
    /// <summary>
    /// Glyphs can begin at a fraction of a pixel, so that the distances between letters look even. Each glyph is
    /// painted for up to four such positions.
    /// </summary>
    private const int StepsPerPixel = 4;

    /// <summary>
    /// Letters of this size in pixels or more begin at whole pixels, because nobody sees the difference.
    /// </summary>
    private const float LargeFontSize = 32f;

    /// <summary>Opacity of a shadow compared with its letters.</summary>
    private const float ShadowAlpha = 0.85f;

    private readonly QuadBatch batch;
    private readonly TextureAtlas atlas;
    private readonly TextShaper shaper;
    private readonly SpritePainter sprites;
    private readonly Dictionary<GlyphKey, (AtlasPicture Picture, Vector2 Offset)> paintedGlyphs = [];

    /// <summary>
    /// Where the panel cuts the text of the label that is being drawn, in pixels. Infinite on a side that is not cut.
    /// </summary>
    private float cutLeft,
        cutRight;

    public LabelPainter(QuadBatch batch, TextureAtlas atlas, TextShaper shaper, SpritePainter sprites)
    {
        this.sprites = sprites;
        this.batch = batch;
        this.atlas = atlas;
        this.shaper = shaper;
        atlas.Cleared += paintedGlyphs.Clear;
    }

    /// <summary>Draws the shadow of a label, then its outline, and its letters on top.</summary>
    public void Draw(Label label, in PixelFrame frame, in PlacedWidget placed)
    {
        float alpha = placed.Alpha;
        FindCuts(label, frame, placed);
        if (label.Shadow > 0f)
        {
            float offset = MathF.Round(label.Shadow * frame.Density);
            DrawLayer(label, frame, alpha * ShadowAlpha, label.EffectColour, label.Outline, offset);
        }

        if (label.Outline > 0f)
        {
            // Neighbouring outlines overlap, which makes them look more opaque than the letters. So they fade faster.
            float outlineAlpha = alpha * alpha;
            DrawLayer(label, frame, outlineAlpha, label.EffectColour, label.Outline, offset: 0f);
        }

        DrawLayer(label, frame, alpha, layerColour: null, outline: 0f, offset: 0f);
    }

    /// <summary>
    /// Finds the sides on which the surrounding panel cuts a label with soft ends, because letters fade out there.
    /// </summary>
    private void FindCuts(Label label, in PixelFrame frame, in PlacedWidget placed)
    {
        const float tolerance = 1f;
        cutLeft = float.NegativeInfinity;
        cutRight = float.PositiveInfinity;
        if (label.SoftEnds <= 0f || !Matrix3x2.Invert(placed.ToScreen, out var toLabel))
            return;

        var clip = placed.Clip.Transformed(toLabel);
        var bounds = label.Bounds;
        if (bounds.X < clip.X - tolerance)
            cutLeft = frame.ToPixels(clip.Min).X;
        if (bounds.Max.X > clip.Max.X + tolerance)
            cutRight = frame.ToPixels(clip.Max).X;
    }

    /// <summary>Draws all glyphs of a label once: as its shadow, its outline or its letters.</summary>
    /// <param name="layerColour">Colour of all glyphs, or null for the colours of the text.</param>
    /// <param name="outline">Width of the outline around each glyph, in units of the label; 0 for none.</param>
    /// <param name="offset">Distance in pixels by which the layer is moved down.</param>
    private void DrawLayer(
        Label label,
        in PixelFrame frame,
        float alpha,
        Colour? layerColour,
        float outline,
        float offset
    )
    {
        var block = label.Block;
        float fontSize = label.FontSize * frame.Density;
        int outlineSteps = ToSteps(outline * frame.Density);
        for (int lineIndex = 0; lineIndex < block.Lines.Length; lineIndex++)
        {
            var line = block.Lines[lineIndex];
            var start = frame.ToPixels(label.BaselineStart(lineIndex));
            foreach (var glyph in shaper.Shape(block.Letters.Slice(line.Start, line.Length), block.Face))
            {
                if (glyph.Font is not { } font)
                {
                    // Pictures of keys have no shadow or outline, so they are drawn with the letters only.
                    if (layerColour == null)
                        DrawKeyPicture((char)glyph.Id, start, glyph.Position.X, fontSize, alpha, frame);
                    continue;
                }

                float x = start.X + glyph.Position.X * fontSize;
                if (fontSize >= LargeFontSize)
                    x = MathF.Round(x);
                float baseline = MathF.Floor(start.Y - glyph.Position.Y * fontSize + 0.5f) + offset;
                var wholePixel = new Vector2(MathF.Floor(x), baseline);
                int shift = (int)((x - wholePixel.X) * StepsPerPixel);
                var key = new GlyphKey(font, glyph.Id, ToSteps(fontSize), outlineSteps, shift);

                var letterColour = block.Colours[line.Start + glyph.Letter];
                float letterAlpha = alpha * (letterColour?.A ?? 1f);
                if (label.SoftEnds > 0f)
                    letterAlpha *= VisibilityAt(x, fadeWidth: label.SoftEnds * frame.Density);
                uint colour = PixelFrame.PackColour(layerColour ?? letterColour ?? label.Colour, letterAlpha);
                DrawGlyph(key, wholePixel, colour, frame);
            }
        }
    }

    /// <summary>
    /// Returns 1 for a letter away from the cut ends of its line. Closer to a cut, the value sinks to 0.
    /// </summary>
    private float VisibilityAt(float x, float fadeWidth)
    {
        float distanceToCut = MathF.Min(x - cutLeft, cutRight - x);
        return Math.Clamp(distanceToCut / fadeWidth, 0f, 1f);
    }

    /// <summary>Draws the picture that stands for a key or button in a text.</summary>
    /// <param name="letter">The character that stands for the picture; see <see cref="KeyPrompts"/>.</param>
    /// <param name="lineStart">Start of the line's baseline, in pixels.</param>
    /// <param name="position">Distance from the start of the line, compared with the font size.</param>
    private void DrawKeyPicture(
        char letter,
        Vector2 lineStart,
        float position,
        float fontSize,
        float alpha,
        in PixelFrame frame
    )
    {
        // The picture is centred on the height of a capital letter.
        var middleLeft = lineStart + new Vector2(position, -Label.CapitalShare / 2) * fontSize;
        var size = Vector2.Round(KeyPrompts.SizeOf(letter) * fontSize);
        var corner = Vector2.Round(middleLeft - new Vector2(0, size.Y / 2));
        if (Assets.Find<Drawing>(KeyPrompts.DrawingOf(letter)).OrNull() is { } drawing)
            sprites.Draw(drawing, Rect.Between(corner, corner + size), alpha, frame);
    }

    private static int ToSteps(float pixels) => (int)MathF.Round(pixels * StepsPerPixel);

    /// <summary>Draws a glyph at a position on the baseline. Paints it first if this is its first use.</summary>
    private void DrawGlyph(in GlyphKey key, Vector2 position, uint colour, in PixelFrame frame)
    {
        if (!paintedGlyphs.TryGetValue(key, out var glyph))
        {
            glyph = PaintGlyph(key);
            paintedGlyphs[key] = glyph;
        }

        // A space has no picture.
        var picture = glyph.Picture;
        if (picture.Texture == 0)
            return;
        var corner = position + glyph.Offset;
        batch.Add(picture.Texture, Rect.Between(corner, corner + picture.Size), picture.Uv, colour, frame.Transform);
    }

    /// <summary>
    /// Paints a glyph in white into the atlas. Returns its picture, and where the picture's top left corner is as seen
    /// from the glyph's position on the baseline. The picture is empty for a glyph without a shape, such as a space.
    /// </summary>
    private (AtlasPicture Picture, Vector2 Offset) PaintGlyph(GlyphKey key)
    {
        using var font = new SKFont(key.Font.Typeface, key.SizeSteps / (float)StepsPerPixel)
        {
            Edging = SKFontEdging.Antialias,
            Subpixel = true,
            Hinting = SKFontHinting.Slight,
            LinearMetrics = true,
        };
        using var path = font.GetGlyphPath(key.Id);
        if (path is null || path.IsEmpty)
            return default;

        float outline = key.OutlineSteps / (float)StepsPerPixel;
        float margin = outline + 1f;
        var bounds = SKRectI.Ceiling(SKRect.Inflate(path.TightBounds, margin, margin), outwards: true);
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
            canvas.Translate(key.ShiftSteps / (float)StepsPerPixel - bounds.Left, -bounds.Top);
            canvas.DrawText(blob, 0f, 0f, fill);
            if (outline > 0f)
                canvas.DrawPath(path, stroke);
        });
        return (picture, new Vector2(bounds.Left, bounds.Top));
    }

    /// <summary>
    /// What makes the picture of a glyph unique. Lengths are rounded to steps, so that similar glyphs share a picture.
    /// </summary>
    /// <param name="SizeSteps">Font size in quarters of a pixel.</param>
    /// <param name="OutlineSteps">Width of the outline in quarters of a pixel.</param>
    /// <param name="ShiftSteps">Distance of the glyph from a whole pixel, in quarters of a pixel.</param>
    private readonly record struct GlyphKey(FontFile Font, ushort Id, int SizeSteps, int OutlineSteps, int ShiftSteps);
}
