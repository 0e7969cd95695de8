using System.IO.MemoryMappedFiles;
using HarfBuzzSharp;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>
/// A font file. HarfBuzz chooses and positions its glyphs. Skia paints them, and opens the file only when it has to.
/// </summary>
internal sealed class FontFile : IDisposable
{
    private readonly Lazy<SKTypeface> typeface;

    public FontFile(string path)
    {
        typeface = new(() => SKTypeface.FromFile(path));
        using var blob = MapIntoMemory(path);
        using var face = new Face(blob, 0);
        UnitsPerEm = face.UnitsPerEm;
        Shaper = new Font(face);
        Shaper.SetScale(UnitsPerEm, UnitsPerEm);
    }

    /// <summary>The font as HarfBuzz uses it.</summary>
    public Font Shaper { get; }

    /// <summary>Font size in the units that <see cref="Shaper"/> returns.</summary>
    public int UnitsPerEm { get; }

    /// <summary>The font as Skia uses it.</summary>
    public SKTypeface Typeface => typeface.Value;

    public bool HasCharacter(int codePoint) => Shaper.TryGetNominalGlyph(codePoint, out _);

    /// <summary>
    /// Shapes and paints one letter, so that the font loads its data for the letter's script. The first text in that
    /// script then appears without a delay. Any thread may call this method.
    /// </summary>
    public void LoadScriptOf(char letter)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf16([letter]);
        buffer.GuessSegmentProperties();
        Shaper.Shape(buffer);
        using var font = new SKFont(Typeface);
        font.GetGlyphPath(font.GetGlyph(letter))?.Dispose();
    }

    public void Dispose()
    {
        Shaper.Dispose();
        if (typeface.IsValueCreated)
            typeface.Value.Dispose();
    }

    /// <summary>
    /// Maps the file into memory instead of reading it. A Korean font has many thousand letters, and players see only
    /// few of them.
    /// </summary>
    private static Blob MapIntoMemory(string path)
    {
        var file = MemoryMappedFile.CreateFromFile(
            path,
            FileMode.Open,
            mapName: null,
            capacity: 0,
            MemoryMappedFileAccess.Read
        );
        var view = file.CreateViewAccessor(offset: 0, size: 0, MemoryMappedFileAccess.Read);
        return new Blob(
            view.SafeMemoryMappedViewHandle.DangerousGetHandle(),
            (int)new FileInfo(path).Length,
            MemoryMode.ReadOnly,
            releaseDelegate: () =>
            {
                view.Dispose();
                file.Dispose();
            }
        );
    }
}
