namespace Orvane.Art.Icons;

/// <summary>
/// Draws on an SVG sheet, where y points down. Most methods return the pen, so that calls can be chained.
/// </summary>
public sealed class Pen(SvgSheet sheet, Matrix3x2 place)
{
    private const float SeamWidth = 2.2f;

    private const float MinSizeForHighlight = 9;

    private static readonly Vector2 AwayFromLight = Vector2.Normalize(new(1, 0.9f));

    public Pen Mirrored => Scaled(wide: -1, high: 1);

    private float Zoom => MathF.Sqrt(MathF.Abs(place.GetDeterminant()));

    public Pen At(float x, float y, float scale = 1, float turn = 0) =>
        new(
            sheet,
            Matrix3x2.CreateScale(scale)
                * Matrix3x2.CreateRotation(float.DegreesToRadians(turn))
                * Matrix3x2.CreateTranslation(x, y)
                * place
        );

    public Pen Turned(float degrees) => At(0, 0, scale: 1, turn: degrees);

    public Pen Scaled(float wide, float high) => new(sheet, Matrix3x2.CreateScale(wide, high) * place);

    public Pen BothSides(Action<Pen> draw)
    {
        draw(Mirrored);
        draw(this);
        return this;
    }

    public Pen DrawAround(int count, Action<Pen> draw)
    {
        for (int i = 0; i < count; i++)
            draw(Turned(360f * i / count));
        return this;
    }

    public Pen DrawCopies(Action<Pen> draw, params (float X, float Y, float Scale, float Turn)[] places)
    {
        foreach (var (x, y, scale, turn) in places)
            draw(At(x, y, scale, turn));
        return this;
    }

    /// <summary>Starts a new layer in front of everything so far. The layer has its own thick black outline.</summary>
    public Pen InFront()
    {
        sheet.NewLayer();
        return this;
    }

    /// <summary>Replaces one material by another in everything that is drawn later.</summary>
    public Pen ReplaceMaterial(IconMaterial from, IconMaterial to)
    {
        sheet.ReplacedMaterials[from] = to;
        return this;
    }

    public Pen Frame(Outline shape)
    {
        sheet.Frame(shape.Transformed(place));
        return this;
    }

    /// <summary>Draws a shape with a sharp ridge down its middle, such as the blade of a sword.</summary>
    public Pen FacetedPart(Outline shape, IconMaterial material)
    {
        material = sheet.ActualMaterial(material);
        var placed = FillPart(shape, material);

        var (min, max) = shape.Bounds;
        var ridge = Vector2.Transform((min + max) / 2, place);
        var across = Vector2.Normalize(Vector2.TransformNormal(Vector2.UnitX, place));
        bool pointsTowardsLight = Vector2.Dot(across, AwayFromLight) < 0;
        across *= pointsTowardsLight ? -0.3f : 0.3f;
        Stop[] shadow = [new(0, material.Dark, Opacity: 0), new(1, material.Dark, Opacity: 0.45f)];
        sheet.Fill(placed, sheet.Linear(ridge - across, ridge + across, shadow));
        return AddHighlight(placed);
    }

    public Pen RoundedPart(Outline shape, IconMaterial material)
    {
        material = sheet.ActualMaterial(material);
        var placed = FillPart(shape, material);
        sheet.Stroke(
            placed.Transformed(Matrix3x2.CreateTranslation(-1, -1)),
            paint: SvgSheet.Colour(material.Dark),
            thickness: 2.4f,
            opacity: 0.4f,
            within: placed
        );
        return AddHighlight(placed);
    }

    public Pen Ball(float x, float y, float radius, IconMaterial material)
    {
        material = sheet.ActualMaterial(material);
        var placed = OutlinePart(Outline.Circle(x, y, radius));
        sheet.Fill(placed, sheet.Radial(new(0.36f, 0.32f), radius: 0.75f, Stop.Evenly(material.Colours)));

        float radiusOnSheet = radius * Zoom;
        var highlight = Vector2.Transform(new(x, y), place) - AwayFromLight * radius * Zoom * 0.5f;
        var highlightShape = Outline.Circle(highlight.X, highlight.Y, radiusOnSheet * 0.2f);
        sheet.Fill(highlightShape, SvgSheet.Colour(IconMaterial.White), opacity: 0.85f);
        return this;
    }

    /// <param name="table">Width of the flat facet in the middle, as a share of the gem's width.</param>
    public Pen Gem(Outline polygon, IconMaterial material, float table = 0.5f)
    {
        material = sheet.ActualMaterial(material);
        var placed = OutlinePart(polygon);
        sheet.Fill(placed, SvgSheet.Colour(material.Body));

        var rim = placed.Corners.Distinct().ToArray();
        var middle = rim.Aggregate(Vector2.Add) / rim.Length;
        var tableCorners = Array.ConvertAll(rim, corner => Vector2.Lerp(middle, corner, table));
        for (int i = 0; i < rim.Length; i++)
        {
            int next = (i + 1) % rim.Length;
            var outwards = Vector2.Normalize((rim[i] + rim[next]) / 2 - middle);
            float shadow = 0.5f + Vector2.Dot(outwards, AwayFromLight) / 2;
            var face = Outline.Polygon([rim[i], rim[next], tableCorners[next], tableCorners[i]]);
            sheet.Fill(face, SvgSheet.Colour(material.At(shadow)));
        }

        var tableColours = ShadeAcross(placed, [material.Light, material.Bright, material.Body]);
        sheet.Fill(Outline.Polygon(tableCorners), tableColours);
        return this;
    }

    /// <summary>Draws a thick line with an outline and shading, such as a shaft or a hoop.</summary>
    public Pen ThickLine(Outline line, IconMaterial material, float thickness)
    {
        material = sheet.ActualMaterial(material);
        var placed = line.Transformed(place);
        thickness *= Zoom;
        sheet.Silhouette(placed, thickness);
        sheet.Stroke(placed, SvgSheet.Colour(IconMaterial.Ink), thickness + SeamWidth);
        sheet.Stroke(placed, ShadeAcross(placed, [material.Bright, material.Body, material.Dark]), thickness);

        // A thinner, lighter line on the lit side makes the thick line look round.
        var litSide = placed.Transformed(Matrix3x2.CreateTranslation(AwayFromLight * thickness * -0.2f));
        sheet.Stroke(litSide, ShadeAcross(placed, [material.Light, material.Bright, material.Body]), thickness * 0.45f);
        return this;
    }

    /// <summary>Draws a decoration, such as a band, and clips it to the part that was drawn last.</summary>
    public Pen Trim(Outline shape, IconMaterial material)
    {
        material = sheet.ActualMaterial(material);
        var placed = shape.Transformed(place);
        sheet.Stroke(
            placed,
            paint: SvgSheet.Colour(IconMaterial.Ink),
            thickness: SeamWidth * 0.8f,
            opacity: 0.6f,
            within: sheet.LastPart
        );
        sheet.Fill(placed, paint: ShadeAcross(placed, material.Colours), opacity: 1, within: sheet.LastPart);
        return this;
    }

    /// <summary>
    /// Draws a thin dark line, such as a fold in a cape. The line ends at the edge of the part that was drawn last.
    /// </summary>
    public Pen Crease(Outline line, float opacity = 0.45f)
    {
        sheet.Stroke(
            line.Transformed(place),
            paint: SvgSheet.Colour(IconMaterial.Ink),
            thickness: 1.6f,
            opacity,
            within: sheet.LastPart
        );
        return this;
    }

    /// <summary>
    /// Fills a shape with the three brightest colours of a material, so that the shape seems to glow. Draws no outline.
    /// </summary>
    public Pen Glow(Outline shape, IconMaterial material, float opacity = 1)
    {
        material = sheet.ActualMaterial(material);
        var placed = shape.Transformed(place);
        sheet.Fill(placed, ShadeAcross(placed, [material.Light, material.Bright, material.Body]), opacity);
        return this;
    }

    public Pen Fill(Outline shape, int colour, float opacity = 1)
    {
        sheet.Fill(shape.Transformed(place), SvgSheet.Colour(colour), opacity);
        return this;
    }

    public Pen VerticalGradient(Outline shape, params int[] colours)
    {
        var placed = shape.Transformed(place);
        var (min, max) = placed.Bounds;
        sheet.Fill(placed, sheet.Linear(min, min with { Y = max.Y }, Stop.Evenly(colours)));
        return this;
    }

    public Pen RadialGradient(Outline shape, IconMaterial material)
    {
        Stop[] stops =
        [
            new(0, material.Light),
            new(0.45f, material.Bright),
            new(0.8f, material.Body),
            new(1, material.Dark),
        ];
        sheet.Fill(shape.Transformed(place), sheet.Radial(new(0.5f, 0.42f), radius: 0.62f, stops));
        return this;
    }

    public Pen Halo(float x, float y, float radius, int colour, float opacity = 0.8f)
    {
        Stop[] stops = [new(0, colour, opacity), new(0.45f, colour, opacity / 2), new(1, colour, Opacity: 0)];
        sheet.Fill(Outline.Circle(x, y, radius).Transformed(place), sheet.Radial(new(0.5f), radius: 0.5f, stops));
        return this;
    }

    /// <summary>Draws a line without an outline or shading.</summary>
    public Pen Line(Outline line, int colour, float thickness, float opacity = 1)
    {
        sheet.Stroke(line.Transformed(place), paint: SvgSheet.Colour(colour), thickness: thickness * Zoom, opacity);
        return this;
    }

    private Outline OutlinePart(Outline shape)
    {
        var placed = sheet.LastPart = shape.Transformed(place);
        sheet.Silhouette(placed);
        sheet.Stroke(placed, SvgSheet.Colour(IconMaterial.Ink), SeamWidth);
        return placed;
    }

    private Outline FillPart(Outline shape, IconMaterial material)
    {
        var placed = OutlinePart(shape);
        sheet.Fill(placed, ShadeAcross(placed, material.Colours));
        return placed;
    }

    private Pen AddHighlight(Outline placed)
    {
        const float width = 1.3f;
        var (min, max) = placed.Bounds;
        bool isSmall = MathF.Min(max.X - min.X, max.Y - min.Y) < MinSizeForHighlight;
        if (isSmall)
            return this;

        Stop[] fading = [new(0.15f, IconMaterial.White, Opacity: 0.8f), new(0.48f, IconMaterial.White, Opacity: 0)];
        var movedInwards = placed.Transformed(Matrix3x2.CreateTranslation(width, width));
        sheet.Stroke(movedInwards, sheet.Linear(min, max, fading), width, opacity: 1, within: placed);
        return this;
    }

    private string ShadeAcross(Outline placed, int[] colours)
    {
        var (min, max) = placed.Bounds;
        var lean = (max - min) * new Vector2(0.12f, -0.04f);
        return sheet.Linear(min + lean, max - lean, Stop.Evenly(colours));
    }
}
