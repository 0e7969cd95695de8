using HarfBuzzSharp;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>One font on disk, opened for shaping and, once a glyph is drawn, for painting.</summary>
internal sealed class FontFile : IDisposable
{
    private readonly string path;
    private SKTypeface? typeface;

    public FontFile(string path)
    {
        this.path = path;
        using var blob = Blob.FromFile(path);
        using var face = new Face(blob, 0);
        UnitsPerEm = face.UnitsPerEm;
        Shaper = new Font(face);
        Shaper.SetScale(UnitsPerEm, UnitsPerEm);
    }

    public Font Shaper { get; }

    public int UnitsPerEm { get; }

    public SKTypeface Typeface => typeface ??= SKTypeface.FromFile(path);

    public bool Has(int codePoint) => Shaper.TryGetNominalGlyph(codePoint, out _);

    public void Dispose()
    {
        Shaper.Dispose();
        typeface?.Dispose();
    }
}
