using System.Xml.Linq;
using Svg.Skia;

namespace Orvane.Content;

/// <summary>
/// Converts SVG files into lists of drawing commands, because the game can read these lists faster than SVG files.
/// </summary>
internal sealed class DrawingImporter : Importer
{
    public override string Extension => "drawing";

    public override bool CanImport(string name) =>
        name.StartsWith("art/", StringComparison.Ordinal) && Path.GetExtension(name) == ".svg";

    public override byte[] Convert(SourceFile source)
    {
        string text = File.ReadAllText(source.FullPath);
        using var svg = new SKSvg();
        var margins = ReadMargins(text);
        if (svg.FromSvg(text) is not { CullRect.IsEmpty: false } picture)
            throw new InvalidDataException("This drawing has no size: give its <svg> a width and a height");
        using var strokes = picture.Serialize();
        var size = new Vector2(picture.CullRect.Width, picture.CullRect.Height);
        return new Drawing(size, margins, strokes.ToArray()).ToBytes();
    }

    /// <summary>
    /// Returns the widths of the left, top, right and bottom margins, in units of the SVG file. The margins keep these
    /// widths when the game stretches the drawing (nine-slice scaling).
    /// </summary>
    private static Vector4 ReadMargins(string svg)
    {
        const int marginCount = 4;
        string text = (string?)XElement.Parse(svg, LoadOptions.SetLineInfo).Attribute("data-slice") ?? "0 0 0 0";
        float[] margins = [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(float.Parse)];
        return margins.Length == marginCount
            ? new Vector4(margins)
            : throw new InvalidDataException("data-slice needs four margins: left, top, right, bottom");
    }
}
