namespace Orvane.Art.Icons;

/// <summary>Builds an SVG picture in layers. Each layer has a thick black outline.</summary>
public sealed class SvgSheet(int width = 64, int height = 64)
{
    private const float InkWidth = 5;
    private const float Margin = 3.5f;

    private readonly List<string> definitions = [];
    private readonly List<string> elements = [];
    private Vector2 min = new(float.MaxValue);
    private Vector2 max = new(float.MinValue);

    private int? layerOutlineIndex;
    private string? frame;

    public Outline? LastPart { get; set; }

    public Pen Pen => new(this, Matrix3x2.CreateTranslation(width / 2f, height / 2f));

    public Dictionary<IconMaterial, IconMaterial> ReplacedMaterials { get; } = [];

    public IconMaterial ActualMaterial(IconMaterial material) =>
        ReplacedMaterials.GetValueOrDefault(material, material);

    public static string Colour(int colour) => $"#{colour:X6}";

    /// <summary>Hides everything outside of a shape, such as a circle.</summary>
    public void Frame(Outline shape) => frame = DefineClip(shape);

    public void Fill(Outline shape, string paint, float opacity = 1, Outline? within = null) =>
        Add($"<path d=\"{shape}\" fill=\"{paint}\"{Opacity(opacity)}/>", within);

    public void Stroke(Outline line, string paint, float thickness, float opacity = 1, Outline? within = null) =>
        Add(
            $"<path d=\"{line}\" fill=\"none\" stroke=\"{paint}\" "
                + $"stroke-width=\"{thickness:0.##}\"{Opacity(opacity)}/>",
            within
        );

    public void Silhouette(Outline shape, float lineThickness = 0)
    {
        layerOutlineIndex ??= elements.Count;
        elements.Insert(
            layerOutlineIndex.Value,
            $"<path d=\"{shape}\" fill=\"none\" stroke=\"{Colour(IconMaterial.Ink)}\" "
                + $"stroke-width=\"{InkWidth + lineThickness:0.##}\"/>"
        );
        var bounds = shape.Bounds;
        min = Vector2.Min(min, bounds.Min - new Vector2(lineThickness / 2));
        max = Vector2.Max(max, bounds.Max + new Vector2(lineThickness / 2));
    }

    public void NewLayer() => layerOutlineIndex = null;

    /// <summary>
    /// Returns a paint for <see cref="Fill"/>: a colour gradient from one position on the sheet to another.
    /// </summary>
    public string Linear(Vector2 from, Vector2 to, IEnumerable<Stop> stops) =>
        Define(
            "linearGradient",
            $" gradientUnits=\"userSpaceOnUse\" x1=\"{from.X:0.##}\" y1=\"{from.Y:0.##}\" x2=\"{to.X:0.##}\" "
                + $"y2=\"{to.Y:0.##}\"",
            string.Concat(stops)
        );

    /// <summary>
    /// Returns a paint for <see cref="Fill"/>: a round colour gradient. A centre of (0.5, 0.5) is the middle of the
    /// filled shape, and a radius of 0.5 reaches its edge.
    /// </summary>
    public string Radial(Vector2 centre, float radius, IEnumerable<Stop> stops) =>
        Define(
            "radialGradient",
            $" cx=\"{centre.X:0.##}\" cy=\"{centre.Y:0.##}\" r=\"{radius:0.##}\"",
            string.Concat(stops)
        );

    public override string ToString()
    {
        var numberedDefinitions = definitions.Select(
            (definition, i) => definition.Insert(definition.IndexOfAny([' ', '>']), $" id=\"d{i}\"")
        );
        string placement = frame is null ? FitTransform() : $"clip-path=\"{frame}\"";
        string groupAttributes = $"{placement} stroke-linejoin=\"round\" stroke-linecap=\"round\"";
        return $"""
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {width} {height}" width="{width}" height="{height}">
            <defs>
            {string.Join('\n', numberedDefinitions)}
            </defs>
            <g {groupAttributes}>
            {string.Join('\n', elements)}
            </g>
            </svg>

            """;
    }

    private static string Opacity(float opacity) => opacity < 1 ? $" opacity=\"{opacity:0.##}\"" : "";

    /// <summary>
    /// Returns the SVG transform that centres the drawing, and shrinks it if it is too large for the picture. Small
    /// drawings are not enlarged, because a few coins must look smaller than a full chest.
    /// </summary>
    private string FitTransform()
    {
        var size = new Vector2(width, height);
        var room = (size - new Vector2(2 * Margin)) / (max - min);
        float zoom = MathF.Min(1, MathF.Min(room.X, room.Y));
        var shift = size / 2 - (min + max) / 2 * zoom;
        return $"transform=\"translate({shift.X:0.##} {shift.Y:0.##}) scale({zoom:0.###})\"";
    }

    private void Add(string mark, Outline? within) =>
        elements.Add(within is null ? mark : $"<g clip-path=\"{DefineClip(within)}\">{mark}</g>");

    private string DefineClip(Outline shape) => Define("clipPath", "", $"<path d=\"{shape}\"/>");

    private string Define(string kind, string attributes, string inside)
    {
        string definition = $"<{kind}{attributes}>{inside}</{kind}>";
        if (!definitions.Contains(definition))
            definitions.Add(definition);
        return $"url(#d{definitions.IndexOf(definition)})";
    }
}

/// <summary>A colour of an SVG gradient. "Share" is its position in the gradient, from 0 to 1.</summary>
public readonly record struct Stop(float Share, int Colour, float Opacity = 1)
{
    public static IEnumerable<Stop> Evenly(params int[] colours) =>
        colours.Select((colour, i) => new Stop(i / (colours.Length - 1f), colour));

    public override string ToString() =>
        $"<stop offset=\"{Share:0.##}\" "
        + $"stop-color=\"{SvgSheet.Colour(Colour)}\"{(Opacity < 1 ? $" stop-opacity=\"{Opacity:0.##}\"" : "")}/>";
}
