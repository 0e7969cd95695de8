using System.Text;
using Buffer = HarfBuzzSharp.Buffer;

namespace Orvane.Desktop;

/// <summary>A glyph of a line of text, at font size 1.</summary>
/// <param name="Font">The font, or null if this is the picture of a key or button.</param>
/// <param name="Id">Number of the glyph in its font. For a picture, the character that stands for it.</param>
/// <param name="Letter">Index of the first character of the text that this glyph shows.</param>
/// <param name="Position">Where the glyph begins, as seen from the beginning of the line.</param>
/// <param name="Advance">Distance to the beginning of the next glyph.</param>
internal readonly record struct ShapedGlyph(FontFile? Font, ushort Id, int Letter, Vector2 Position, float Advance);

/// <summary>
/// Turns lines of text into glyphs with positions. It remembers the results, so that a text that stays on the screen is
/// shaped only once.
/// </summary>
internal sealed class TextShaper : ITextMetrics, IDisposable
{
    private const int MaxRememberedLines = 4096;

    /// <summary>
    /// The most accents on one letter. No language needs more, and players could write letters that reach across the
    /// whole screen.
    /// </summary>
    private const int MaxAccents = 4;

    private readonly FontLibrary fonts = new();
    private readonly Buffer buffer = new();
    private readonly Dictionary<FontFace, Dictionary<string, ShapedGlyph[]>> shapedLines = [];
    private readonly List<ShapedGlyph> glyphs = [];

    /// <summary>Writes the width of each letter at font size 1.</summary>
    public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances)
    {
        advances.Clear();
        foreach (var glyph in Shape(text, face))
            advances[glyph.Letter] += glyph.Advance;
    }

    /// <summary>Returns the glyphs of a line of text.</summary>
    public ShapedGlyph[] Shape(ReadOnlySpan<char> text, FontFace face)
    {
        if (!shapedLines.TryGetValue(face, out var linesOfFace) || linesOfFace.Count > MaxRememberedLines)
        {
            linesOfFace = [];
            shapedLines[face] = linesOfFace;
        }

        // PERF: The lookup takes the text as a span, so that no string is allocated for a known line.
        var lookup = linesOfFace.GetAlternateLookup<ReadOnlySpan<char>>();
        if (!lookup.TryGetValue(text, out var line))
        {
            line = ShapeNewLine(text, face);
            lookup[text] = line;
        }

        return line;
    }

    public void Dispose()
    {
        buffer.Dispose();
        fonts.Dispose();
    }

    /// <summary>Divides a line into parts that need the same font, and shapes each part.</summary>
    private ShapedGlyph[] ShapeNewLine(ReadOnlySpan<char> text, FontFace face)
    {
        glyphs.Clear();
        float x = 0f;
        int start = 0;
        while (start < text.Length)
        {
            var font = FontOfFirstLetter(text[start..], face, out int letterLength);
            int end = start + letterLength;
            while (end < text.Length && FontOfFirstLetter(text[end..], face, out letterLength) == font)
                end += letterLength;

            if (font != null)
                AddGlyphs(text, start, end, font, ref x);
            else
                AddKeyPictures(text, start, end, ref x);
            start = end;
        }

        return [.. glyphs];
    }

    /// <summary>
    /// Returns the font for the first letter of a text, or null if this character stands for the picture of a key.
    /// </summary>
    /// <param name="length">Number of characters that the letter consists of, which is 1 or 2.</param>
    private FontFile? FontOfFirstLetter(ReadOnlySpan<char> text, FontFace face, out int length)
    {
        Rune.DecodeFromUtf16(text, out var letter, out length);
        return KeyPrompts.IsDrawn(text[0]) ? null : fonts.GetFont(letter.Value, face);
    }

    /// <param name="x">Where the first picture begins. Moved to the end of the last one.</param>
    private void AddKeyPictures(ReadOnlySpan<char> text, int start, int end, ref float x)
    {
        for (int i = start; i < end; i++)
        {
            float width = KeyPrompts.SizeOf(text[i]).X;
            glyphs.Add(new ShapedGlyph(Font: null, Id: text[i], Letter: i, new Vector2(x, 0), width));
            x += width;
        }
    }

    /// <summary>Adds the glyphs of a part of a line that is written in one font.</summary>
    /// <param name="x">Where the first glyph begins. Moved to the end of the last one.</param>
    private void AddGlyphs(ReadOnlySpan<char> text, int start, int end, FontFile font, ref float x)
    {
        buffer.ClearContents();
        buffer.AddUtf16(text, start, end - start);
        buffer.GuessSegmentProperties();
        font.Shaper.Shape(buffer);
        var infos = buffer.GetGlyphInfoSpan();
        var positions = buffer.GetGlyphPositionSpan();
        float unit = 1f / font.UnitsPerEm;
        int accentCount = 0;
        for (int i = 0; i < infos.Length; i++)
        {
            // An accent belongs to the same letter as the glyph before it, and has no width.
            bool isAccent = i > 0 && infos[i].Cluster == infos[i - 1].Cluster && positions[i].XAdvance == 0;
            accentCount = isAccent ? accentCount + 1 : 0;
            if (accentCount > MaxAccents)
                continue;

            var position = new Vector2(x + positions[i].XOffset * unit, positions[i].YOffset * unit);
            float advance = positions[i].XAdvance * unit;
            glyphs.Add(new ShapedGlyph(font, (ushort)infos[i].Codepoint, (int)infos[i].Cluster, position, advance));
            x += advance;
        }
    }
}
