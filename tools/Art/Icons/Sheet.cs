namespace Orvane.Art.Icons;

/// <summary>
/// One SVG file in the making. It keeps the ink silhouette under the parts, and fits a free-standing thing into its
/// square.
/// </summary>
public sealed class Sheet(int width = 64, int height = 64)
{
    private const float InkWidth = 5;
    private const float Margin = 3.5f;

    private readonly List<string> definitions = [];
    private readonly List<string> marks = [];
    private Vector2 min = new(float.MaxValue);
    private Vector2 max = new(float.MinValue);
    private int? silhouetteAt;
    private string? frame;

    /// <summary>The part that trims are cut to.</summary>
    public Outline? LastPart { get; set; }

    /// <summary>A pen whose origin is the middle of the sheet.</summary>
    public Pen Pen => new(this, Matrix3x2.CreateTranslation(width / 2f, height / 2f));

    public Dictionary<Stuff, Stuff> Dyes { get; } = [];

    public Stuff Dyed(Stuff stuff) => Dyes.GetValueOrDefault(stuff, stuff);

    public static string Colour(int colour) => $"#{colour:X6}";

    /// <summary>Cuts everything to this shape and leaves it where it is drawn.</summary>
    public void Frame(Outline shape) => frame = Clip(shape);

    public void Fill(Outline shape, string paint, float opacity = 1, Outline? within = null) =>
        Add($"<path d=\"{shape}\" fill=\"{paint}\"{Opacity(opacity)}/>", within);

    public void Stroke(Outline line, string paint, float thickness, float opacity = 1, Outline? within = null) =>
        Add(
            $"<path d=\"{line}\" fill=\"none\" stroke=\"{paint}\" "
                + $"stroke-width=\"{thickness:0.##}\"{Opacity(opacity)}/>",
            within
        );

    /// <summary>Adds a shape, or a line of that thickness, to the silhouette.</summary>
    public void Silhouette(Outline shape, float thickness = 0)
    {
        silhouetteAt ??= marks.Count;
        marks.Insert(
            silhouetteAt.Value,
            $"<path d=\"{shape}\" fill=\"none\" stroke=\"{Colour(Stuff.Ink)}\" "
                + $"stroke-width=\"{InkWidth + thickness:0.##}\"/>"
        );
        var bounds = shape.Bounds;
        min = Vector2.Min(min, bounds.Min - new Vector2(thickness / 2));
        max = Vector2.Max(max, bounds.Max + new Vector2(thickness / 2));
    }

    /// <summary>What follows gets a silhouette of its own, over all that is there.</summary>
    public void NewLayer() => silhouetteAt = null;

    public string Linear(Vector2 from, Vector2 to, IEnumerable<Stop> stops) =>
        Define(
            "linearGradient",
            $" gradientUnits=\"userSpaceOnUse\" x1=\"{from.X:0.##}\" y1=\"{from.Y:0.##}\" x2=\"{to.X:0.##}\" "
                + $"y2=\"{to.Y:0.##}\"",
            string.Concat(stops)
        );

    /// <summary>Centre and radius are shares of the box around the shape that it fills.</summary>
    public string Radial(Vector2 centre, float radius, IEnumerable<Stop> stops) =>
        Define(
            "radialGradient",
            $" cx=\"{centre.X:0.##}\" cy=\"{centre.Y:0.##}\" r=\"{radius:0.##}\"",
            string.Concat(stops)
        );

    public override string ToString() =>
        $"""
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {width} {height}" width="{width}" height="{height}">
            <defs>
            {string.Join(
                '\n',
                definitions.Select(
                    (definition, i) => definition.Insert(definition.IndexOfAny([' ', '>']), $" id=\"d{i}\"")
                )
            )}
            </defs>
            <g {(frame is null ? Fit() : $"clip-path=\"{frame}\"")} stroke-linejoin="round" stroke-linecap="round">
            {string.Join('\n', marks)}
            </g>
            </svg>

            """;

    private static string Opacity(float opacity) => opacity < 1 ? $" opacity=\"{opacity:0.##}\"" : "";

    // Never larger than drawn: a few coins must look fewer than a chest of them.
    private string Fit()
    {
        var size = new Vector2(width, height);
        var room = (size - new Vector2(2 * Margin)) / (max - min);
        float zoom = MathF.Min(1, MathF.Min(room.X, room.Y));
        var shift = size / 2 - (min + max) / 2 * zoom;
        return $"transform=\"translate({shift.X:0.##} {shift.Y:0.##}) scale({zoom:0.###})\"";
    }

    private void Add(string mark, Outline? within) =>
        marks.Add(within is null ? mark : $"<g clip-path=\"{Clip(within)}\">{mark}</g>");

    private string Clip(Outline shape) => Define("clipPath", "", $"<path d=\"{shape}\"/>");

    private string Define(string kind, string attributes, string inside)
    {
        string definition = $"<{kind}{attributes}>{inside}</{kind}>";
        if (!definitions.Contains(definition))
            definitions.Add(definition);
        return $"url(#d{definitions.IndexOf(definition)})";
    }
}

/// <summary>One colour of a gradient.</summary>
public readonly record struct Stop(float Share, int Colour, float Opacity = 1)
{
    public static IEnumerable<Stop> Evenly(params int[] colours) =>
        colours.Select((colour, i) => new Stop(i / (colours.Length - 1f), colour));

    public override string ToString() =>
        $"<stop offset=\"{Share:0.##}\" "
        + $"stop-color=\"{Sheet.Colour(Colour)}\"{(Opacity < 1 ? $" stop-opacity=\"{Opacity:0.##}\"" : "")}/>";
}
