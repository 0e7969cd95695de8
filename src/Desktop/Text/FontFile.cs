using System.IO.MemoryMappedFiles;
using HarfBuzzSharp;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>One font on disk, opened for shaping and, once a glyph is drawn, for painting.</summary>
internal sealed class FontFile : IDisposable
{
    private readonly Lazy<SKTypeface> typeface;

    public FontFile(string path)
    {
        typeface = new(() => SKTypeface.FromFile(path));
        using var blob = Map(path);
        using var face = new Face(blob, 0);
        UnitsPerEm = face.UnitsPerEm;
        Shaper = new Font(face);
        Shaper.SetScale(UnitsPerEm, UnitsPerEm);
    }

    public Font Shaper { get; }

    public int UnitsPerEm { get; }

    public SKTypeface Typeface => typeface.Value;

    public bool Has(int codePoint) => Shaper.TryGetNominalGlyph(codePoint, out _);

    /// <summary>
    /// Reads the tables that the first text of this letter's script would wait for. Any thread may call it.
    /// </summary>
    public void Prepare(char letter)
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

    // Not read as a whole, since a player sees only a few of the many thousand letters of a Korean font.
    private static Blob Map(string path)
    {
        var file = MemoryMappedFile.CreateFromFile(path, FileMode.Open, null, 0, MemoryMappedFileAccess.Read);
        var view = file.CreateViewAccessor(0, 0, MemoryMappedFileAccess.Read);
        return new Blob(
            view.SafeMemoryMappedViewHandle.DangerousGetHandle(),
            (int)new FileInfo(path).Length,
            MemoryMode.ReadOnly,
            () =>
            {
                view.Dispose();
                file.Dispose();
            }
        );
    }
}
