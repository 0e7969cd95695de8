namespace Orvane.Art.Icons;

/// <summary>
/// Draws on a sheet from one place, y downwards. However it is turned or mirrored, the light comes from the top left of
/// the sheet and the ink keeps its width. Every stroke answers the pen, so that a recipe reads as one sentence.
/// </summary>
public sealed class Pen(Sheet sheet, Matrix3x2 place)
{
    private const float SeamWidth = 2.2f;

    /// <summary>The least size of a part with room for a gleam.</summary>
    private const float GleamingSize = 9;

    private static readonly Vector2 AwayFromLight = Vector2.Normalize(new(1, 0.9f));

    public Pen Mirrored => Stretched(-1, 1);

    private float Zoom => MathF.Sqrt(MathF.Abs(place.GetDeterminant()));

    /// <summary>A pen for something placed there; it turns clockwise, in degrees.</summary>
    public Pen At(float x, float y, float scale = 1, float turn = 0) =>
        new(
            sheet,
            Matrix3x2.CreateScale(scale)
                * Matrix3x2.CreateRotation(float.DegreesToRadians(turn))
                * Matrix3x2.CreateTranslation(x, y)
                * place
        );

    public Pen Turned(float degrees) => At(0, 0, 1, degrees);

    public Pen Stretched(float wide, float high) => new(sheet, Matrix3x2.CreateScale(wide, high) * place);

    public Pen Both(Action<Pen> draw)
    {
        draw(Mirrored);
        draw(this);
        return this;
    }

    public Pen Around(int count, Action<Pen> draw)
    {
        for (int i = 0; i < count; i++)
            draw(Turned(360f * i / count));
        return this;
    }

    /// <summary>Draws the same thing at several places.</summary>
    public Pen Each(Action<Pen> draw, params (float X, float Y, float Scale, float Turn)[] places)
    {
        foreach (var (x, y, scale, turn) in places)
            draw(At(x, y, scale, turn));
        return this;
    }

    /// <summary>What follows stands in front, with a full silhouette of its own.</summary>
    public Pen InFront()
    {
        sheet.NewLayer();
        return this;
    }

    /// <summary>From here on, whatever a recipe makes of the one stuff is made of the other.</summary>
    public Pen Dye(Stuff from, Stuff to)
    {
        sheet.Dyes[from] = to;
        return this;
    }

    public Pen Frame(Outline shape)
    {
        sheet.Frame(shape.By(place));
        return this;
    }

    /// <summary>A part with a ridge down its middle, whose far half is a darker facet.</summary>
    public Pen Part(Outline shape, Stuff stuff)
    {
        stuff = sheet.Dyed(stuff);
        var placed = Solid(shape, stuff);
        var (min, max) = shape.Bounds;
        var ridge = Vector2.Transform((min + max) / 2, place);
        var across = Vector2.Normalize(Vector2.TransformNormal(Vector2.UnitX, place));
        across *= Vector2.Dot(across, AwayFromLight) < 0 ? -0.3f : 0.3f;
        sheet.Fill(
            placed,
            sheet.Linear(ridge - across, ridge + across, [new(0, stuff.Dark, 0), new(1, stuff.Dark, 0.45f)])
        );
        return Gleam(placed);
    }

    /// <summary>A rounded part, shaded along its far edge.</summary>
    public Pen Soft(Outline shape, Stuff stuff)
    {
        stuff = sheet.Dyed(stuff);
        var placed = Solid(shape, stuff);
        sheet.Stroke(placed.By(Matrix3x2.CreateTranslation(-1, -1)), Sheet.Colour(stuff.Dark), 2.4f, 0.4f, placed);
        return Gleam(placed);
    }

    public Pen Ball(float x, float y, float radius, Stuff stuff)
    {
        stuff = sheet.Dyed(stuff);
        var placed = Inked(Outline.Circle(x, y, radius));
        sheet.Fill(placed, sheet.Radial(new(0.36f, 0.32f), 0.75f, Stop.Evenly(stuff.Colours)));
        var spot = Vector2.Transform(new(x, y), place) - AwayFromLight * radius * Zoom * 0.5f;
        sheet.Fill(Outline.Circle(spot.X, spot.Y, radius * Zoom * 0.2f), Sheet.Colour(Stuff.White), 0.85f);
        return this;
    }

    /// <summary>A cut stone: each side of the polygon is a face, lit by the way it looks.</summary>
    public Pen Gem(Outline polygon, Stuff stuff, float table = 0.5f)
    {
        stuff = sheet.Dyed(stuff);
        var placed = Inked(polygon);
        sheet.Fill(placed, Sheet.Colour(stuff.Body));
        var rim = placed.Corners.Distinct().ToArray();
        var middle = rim.Aggregate(Vector2.Add) / rim.Length;
        var top = Array.ConvertAll(rim, corner => Vector2.Lerp(middle, corner, table));
        for (int i = 0; i < rim.Length; i++)
        {
            int next = (i + 1) % rim.Length;
            float away = Vector2.Dot(Vector2.Normalize((rim[i] + rim[next]) / 2 - middle), AwayFromLight);
            sheet.Fill(
                Outline.Polygon([rim[i], rim[next], top[next], top[i]]),
                Sheet.Colour(stuff.At(0.5f + away / 2))
            );
        }

        sheet.Fill(Outline.Polygon(top), Shaded(placed, [stuff.Light, stuff.Bright, stuff.Body]));
        return this;
    }

    /// <summary>A line with body: a chain, a shaft, a hoop.</summary>
    public Pen Cord(Outline line, Stuff stuff, float thickness)
    {
        stuff = sheet.Dyed(stuff);
        var placed = line.By(place);
        thickness *= Zoom;
        sheet.Silhouette(placed, thickness);
        sheet.Stroke(placed, Sheet.Colour(Stuff.Ink), thickness + SeamWidth);
        sheet.Stroke(placed, Shaded(placed, [stuff.Bright, stuff.Body, stuff.Dark]), thickness);
        var lit = placed.By(Matrix3x2.CreateTranslation(AwayFromLight * thickness * -0.2f));
        sheet.Stroke(lit, Shaded(placed, [stuff.Light, stuff.Bright, stuff.Body]), thickness * 0.45f);
        return this;
    }

    /// <summary>A band or field on the last part, cut to it.</summary>
    public Pen Trim(Outline shape, Stuff stuff)
    {
        stuff = sheet.Dyed(stuff);
        var placed = shape.By(place);
        sheet.Stroke(placed, Sheet.Colour(Stuff.Ink), SeamWidth * 0.8f, 0.6f, sheet.LastPart);
        sheet.Fill(placed, Shaded(placed, stuff.Colours), 1, sheet.LastPart);
        return this;
    }

    /// <summary>A fold or joint on the last part, cut to it.</summary>
    public Pen Crease(Outline line, float opacity = 0.45f)
    {
        sheet.Stroke(line.By(place), Sheet.Colour(Stuff.Ink), 1.6f, opacity, sheet.LastPart);
        return this;
    }

    /// <summary>A shaded shape without ink: light, wind, an inlay.</summary>
    public Pen Glow(Outline shape, Stuff stuff, float opacity = 1)
    {
        stuff = sheet.Dyed(stuff);
        var placed = shape.By(place);
        sheet.Fill(placed, Shaded(placed, [stuff.Light, stuff.Bright, stuff.Body]), opacity);
        return this;
    }

    public Pen Flat(Outline shape, int colour, float opacity = 1)
    {
        sheet.Fill(shape.By(place), Sheet.Colour(colour), opacity);
        return this;
    }

    /// <summary>Fills with colours that run from top to bottom.</summary>
    public Pen Wash(Outline shape, params int[] colours)
    {
        var placed = shape.By(place);
        var (min, max) = placed.Bounds;
        sheet.Fill(placed, sheet.Linear(min, min with { Y = max.Y }, Stop.Evenly(colours)));
        return this;
    }

    /// <summary>Fills with colours that run from the middle outwards.</summary>
    public Pen Bloom(Outline shape, Stuff stuff)
    {
        Stop[] stops = [new(0, stuff.Light), new(0.45f, stuff.Bright), new(0.8f, stuff.Body), new(1, stuff.Dark)];
        sheet.Fill(shape.By(place), sheet.Radial(new(0.5f, 0.42f), 0.62f, stops));
        return this;
    }

    public Pen Halo(float x, float y, float radius, int colour, float opacity = 0.8f)
    {
        Stop[] stops = [new(0, colour, opacity), new(0.45f, colour, opacity / 2), new(1, colour, 0)];
        sheet.Fill(Outline.Circle(x, y, radius).By(place), sheet.Radial(new(0.5f), 0.5f, stops));
        return this;
    }

    public Pen Line(Outline line, int colour, float thickness, float opacity = 1)
    {
        sheet.Stroke(line.By(place), Sheet.Colour(colour), thickness * Zoom, opacity);
        return this;
    }

    private Outline Inked(Outline shape)
    {
        var placed = sheet.LastPart = shape.By(place);
        sheet.Silhouette(placed);
        sheet.Stroke(placed, Sheet.Colour(Stuff.Ink), SeamWidth);
        return placed;
    }

    private Outline Solid(Outline shape, Stuff stuff)
    {
        var placed = Inked(shape);
        sheet.Fill(placed, Shaded(placed, stuff.Colours));
        return placed;
    }

    // The edge again, moved inwards and fading, shows only along the top left.
    private Pen Gleam(Outline placed)
    {
        var (min, max) = placed.Bounds;
        if (MathF.Min(max.X - min.X, max.Y - min.Y) < GleamingSize)
            return this;
        string fading = sheet.Linear(min, max, [new(0.15f, Stuff.White, 0.8f), new(0.48f, Stuff.White, 0)]);
        sheet.Stroke(placed.By(Matrix3x2.CreateTranslation(1.3f, 1.3f)), fading, 1.3f, 1, placed);
        return this;
    }

    private string Shaded(Outline placed, int[] colours)
    {
        var (min, max) = placed.Bounds;
        var lean = (max - min) * new Vector2(0.12f, -0.04f);
        return sheet.Linear(min + lean, max - lean, Stop.Evenly(colours));
    }
}
