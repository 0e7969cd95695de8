using System.Xml.Linq;
using Svg.Skia;

namespace Orvane.Content;

/// <summary>
/// Turns SVG art into recorded strokes, so that the game can paint it at any size without parsing it.
/// </summary>
internal sealed class DrawingImporter : Importer
{
    public override string Ending => "drawing";

    public override bool Takes(string name) =>
        name.StartsWith("art/", StringComparison.Ordinal) && Path.GetExtension(name) == ".svg";

    public override byte[] Convert(SourceFile source)
    {
        string text = File.ReadAllText(source.FullPath);
        string slice = (string?)XElement.Parse(text, LoadOptions.SetLineInfo).Attribute("data-slice") ?? "0 0 0 0";
        float[] margins = [.. slice.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(float.Parse)];
        if (margins.Length != 4)
            throw new InvalidDataException("data-slice takes four margins: left, top, right, bottom");

        using var svg = new SKSvg();
        if (svg.FromSvg(text) is not { CullRect.IsEmpty: false } picture)
            throw new InvalidDataException("This drawing has no size: give its <svg> a width and a height");
        using var strokes = picture.Serialize();
        return new Drawing(
            new Vector2(picture.CullRect.Width, picture.CullRect.Height),
            new Vector4(margins),
            strokes.ToArray()
        ).ToBytes();
    }
}
