using System.Text;
using Buffer = HarfBuzzSharp.Buffer;

namespace Orvane.Desktop;

/// <summary>
/// A glyph of a shaped line at font size 1. <paramref name="Letter"/> is the index of its first character. A gamepad's
/// sign has no font.
/// </summary>
internal readonly record struct ShapedGlyph(FontFile? Font, ushort Id, int Letter, Vector2 Position, float Advance);

/// <summary>
/// Turns text into glyphs and remembers the result, so that a text that stays on screen is shaped once.
/// </summary>
internal sealed class TextShaper : ITextMetrics, IDisposable
{
    private const int MostRemembered = 4096;

    /// <summary>More than any language puts on one letter. A pile of them would reach across the screen.</summary>
    private const int MostAccents = 4;

    private readonly FontLibrary fonts = new();
    private readonly Buffer buffer = new();
    private readonly Dictionary<FontFace, Dictionary<string, ShapedGlyph[]>> shaped = [];
    private readonly List<ShapedGlyph> glyphs = [];

    public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances)
    {
        advances.Clear();
        foreach (var glyph in Shape(text, face))
            advances[glyph.Letter] += glyph.Advance;
    }

    public ShapedGlyph[] Shape(ReadOnlySpan<char> text, FontFace face)
    {
        if (!shaped.TryGetValue(face, out var known) || known.Count > MostRemembered)
            shaped[face] = known = [];
        var lookup = known.GetAlternateLookup<ReadOnlySpan<char>>();
        if (!lookup.TryGetValue(text, out var line))
            lookup[text] = line = ShapeAnew(text, face);
        return line;
    }

    public void Dispose()
    {
        buffer.Dispose();
        fonts.Dispose();
    }

    private ShapedGlyph[] ShapeAnew(ReadOnlySpan<char> text, FontFace face)
    {
        glyphs.Clear();
        float pen = 0f;
        for (int start = 0; start < text.Length; )
        {
            var font = FontAt(text[start..], face, out int length);
            int end = start + length;
            while (end < text.Length && FontAt(text[end..], face, out length) == font)
                end += length;
            if (font != null)
                ShapeRun(text, start, end, font, ref pen);
            else
                AddSigns(text, start, end, ref pen);
            start = end;
        }

        return [.. glyphs];
    }

    private FontFile? FontAt(ReadOnlySpan<char> text, FontFace face, out int length)
    {
        Rune.DecodeFromUtf16(text, out var rune, out length);
        return KeyPrompts.IsDrawn(text[0]) ? null : fonts.For(rune.Value, face);
    }

    private void AddSigns(ReadOnlySpan<char> text, int start, int end, ref float pen)
    {
        for (int i = start; i < end; i++)
        {
            float width = KeyPrompts.SizeOf(text[i]).X;
            glyphs.Add(new ShapedGlyph(null, text[i], i, new Vector2(pen, 0), width));
            pen += width;
        }
    }

    private void ShapeRun(ReadOnlySpan<char> text, int start, int end, FontFile font, ref float pen)
    {
        buffer.ClearContents();
        buffer.AddUtf16(text, start, end - start);
        buffer.GuessSegmentProperties();
        font.Shaper.Shape(buffer);
        var infos = buffer.GetGlyphInfoSpan();
        var places = buffer.GetGlyphPositionSpan();
        float unit = 1f / font.UnitsPerEm;
        int accents = 0;
        for (int i = 0; i < infos.Length; i++)
        {
            accents = i > 0 && infos[i].Cluster == infos[i - 1].Cluster && places[i].XAdvance == 0 ? accents + 1 : 0;
            if (accents > MostAccents)
                continue;
            var position = new Vector2(pen + places[i].XOffset * unit, places[i].YOffset * unit);
            glyphs.Add(
                new ShapedGlyph(
                    font,
                    (ushort)infos[i].Codepoint,
                    (int)infos[i].Cluster,
                    position,
                    places[i].XAdvance * unit
                )
            );
            pen += places[i].XAdvance * unit;
        }
    }
}
