using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>
/// A mesh that a place holds once and shows many times. Details are left out at the low quality levels.
/// </summary>
internal sealed record Prop(string Name, Shape Shape, bool IsDetail);

/// <summary>
/// A place being built. The building blocks of Kit model round the origin with their front to the south, where the
/// camera is, into <see cref="Brush"/>; the site puts them on the land and keeps figures out of them.
/// </summary>
internal sealed partial class Site
{
    private readonly string name;
    private readonly Random dice;
    private readonly WalkableGround walkable;
    private readonly Shape built = new();
    private readonly List<(Prop Prop, Vector3 Position, Quaternion Turn, float Scale)> planted = [];
    private readonly List<(Prop Prop, Matrix4x4 Placement, XElement Mover)> moving = [];
    private readonly List<(Prop Prop, XElement Mover)> lively = [];
    private readonly List<XElement> fittings = [];
    private readonly List<XElement> lamps = [];

    public Site(string name, Palette palette, Polygon outline, int seed)
    {
        (this.name, Palette, walkable, dice) = (name, palette, new WalkableGround(outline), new Random(seed));
        Brush = built;
    }

    public Palette Palette { get; }

    public Shape Brush { get; private set; }

    /// <summary>Land and paving: it takes shadows and throws none.</summary>
    public Shape Floor { get; } = new();

    /// <summary>What is too far away for shadows of any kind.</summary>
    public Shape Horizon { get; } = new();

    /// <summary>Water, lava and cloud, which have no grain.</summary>
    public Shape Liquid { get; } = new();

    /// <summary>Light in the air. The openness of its corners is their brightness.</summary>
    public Shape Shine { get; } = new();

    public Func<Vector2, float> Height { get; init; } = _ => 0;

    /// <summary>The height at which figures walk.</summary>
    public Func<Vector2, float> Level { get; init; } = _ => 0;

    /// <summary>Where players arrive.</summary>
    public Vector2 Start { get; init; } = new(0, -7);

    public float Roll(float least = 0, float most = 1) => float.Lerp(least, most, dice.NextSingle());

    public T Pick<T>(params IReadOnlyList<T> choices) => choices[dice.Next(choices.Count)];

    /// <summary>No two stones have quite the same colour.</summary>
    public Paint AnyStone() =>
        Palette.Stone.Towards(Palette.OtherStone, Roll() * Roll(0.3f, 1.3f)) * Roll(0.93f, 1.05f);

    public bool IsFree(Vector2 spot, float radius) => walkable.IsFree(spot, radius);

    /// <summary>More ground, which may lie behind a gate.</summary>
    public void AddGround(Polygon outline) => walkable.Add(outline);

    /// <summary>Models an obstacle on the land.</summary>
    public void Put(Vector2 spot, float bearing, Action model, float scale = 1)
    {
        int start = Brush.Corners.Length;
        At(spot.Lifted(Height(spot)), bearing, model, scale);
        walkable.Block(Brush.Corners[start..], Height(spot), bearing);
    }

    /// <summary>The same, so far from the middle of the place and facing it.</summary>
    public void PutFacing(float bearing, float distance, Action model, float scale = 1) =>
        Put(Polar(bearing, distance), bearing, model, scale);

    /// <summary>Models a part of something, or a thing that is in nobody's way.</summary>
    public void At(Vector3 position, float bearing, Action model, float scale = 1) =>
        Brush.Placed(position, Turns.Euler(0, bearing), scale, model);

    /// <summary>
    /// Models as if on level land, and then lifts each corner of floor and buildings. Lamps and fittings stay.
    /// </summary>
    public void Raised(Func<Vector2, float> height, Action model)
    {
        Corner Lift(Corner corner) => corner with { Position = corner.Position + Up(height(corner.Position.Spot())) };
        Floor.Changed(() => built.Changed(model, Lift), Lift);
    }

    public void Into(Shape shape, Action model)
    {
        var before = Brush;
        Brush = shape;
        model();
        Brush = before;
    }

    public Prop Prop(string propName, Action model, bool isDetail = false)
    {
        var prop = new Prop(propName, new Shape(), isDetail);
        Into(prop.Shape, model);
        return prop;
    }

    public Prop[] Props(string propName, int count, Action model, bool isDetail = false) =>
        [.. Enumerable.Range(1, count).Select(number => Prop($"{propName}_{number}", model, isDetail))];

    /// <summary>Stands a prop on the land as an obstacle.</summary>
    public void Plant(Prop prop, Vector2 spot, float scale = 1, float? bearing = null)
    {
        float turn = bearing ?? Roll(0, 360);
        Hang(prop, spot.Lifted(Height(spot)), scale, Turns.Euler(0, turn));
        var placed = new Shape();
        placed.Placed(planted[^1].Position, planted[^1].Turn, scale, () => placed.Add(prop.Shape));
        walkable.Block(placed.Corners, Height(spot), turn);
    }

    /// <summary>Lays a prop along the slope of the land, to be walked through.</summary>
    public void Sow(Prop prop, Vector2 spot, float scale = 1)
    {
        float Fall(Vector2 way) => Height(spot - way / 2) - Height(spot + way / 2);
        var up = new Vector3(Fall(Vector2.UnitX), 1, Fall(Vector2.UnitY));
        Hang(prop, spot.Lifted(Height(spot)), scale, Turns.Along(up, Polar(Roll(0, 360), 1).Lifted(0)));
    }

    public void Hang(Prop prop, Vector3 position, float scale = 1, Quaternion? turn = null) =>
        planted.Add((prop, position, turn ?? Turns.Euler(0, Roll(0, 360)), scale));

    /// <summary>Moves all copies of a prop together.</summary>
    public void Enliven(Prop prop, XElement mover) => lively.Add((prop, mover));

    /// <summary>Up to so many spots between two distances from the middle that suit and have that much room.</summary>
    public IEnumerable<Vector2> Scatter(
        int count,
        float nearest,
        float furthest,
        float room,
        Func<Vector2, bool>? suits = null
    )
    {
        var found = new List<Vector2>();
        for (int tries = count * 30; tries > 0 && found.Count < count; tries--)
        {
            var spot = Polar(Roll(0, 360), Roll(nearest, furthest));
            if (
                suits?.Invoke(spot) == false
                || found.Exists(other => Vector2.Distance(other, spot) < room * 2)
                || !IsFree(spot, room)
            )
            {
                continue;
            }
            found.Add(spot);
            yield return spot;
        }
    }

    /// <summary>
    /// A part of what is being modelled that turns about a point of it, by these degrees in so many seconds.
    /// </summary>
    public void Turning(string partName, Vector3 hub, Vector3 degrees, float seconds, Action model) =>
        Move(
            partName,
            hub,
            model,
            XElement.Parse(
                $"""<TurnTween to="{Text(degrees)}" duration="{(int)seconds}" ease="linear" style="loop" />"""
            )
        );

    /// <summary>A part that drifts so many metres to the east and up, at so many a second, and back.</summary>
    public void Drifting(string partName, Vector3 point, Vector2 metres, Vector2 speed, Action model) =>
        Move(
            partName,
            point,
            model,
            new XElement(
                "Rulemovement",
                Number("x_length", metres.X),
                Number("x_speed", speed.X),
                Number("y_length", metres.Y),
                Number("y_speed", speed.Y)
            )
        );

    /// <summary>Cloth through which waves run, six of its own metres long: model it larger than it stands.</summary>
    public void Billowing(string partName, Vector3 point, int speed, Action model) =>
        Move(partName, point, model, new XElement("Cloth", Number("scale", 1), Number("speed", speed)));

    public void Lamp(Vector3 point, int colour, float range, float intensity = 1, float halo = 0.9f) =>
        lamps.Add(
            new XElement(
                "light",
                Position(point),
                new XAttribute("colour", $"#{colour:X6}"),
                Number("range", range),
                Number("intensity", intensity),
                Number("halo", halo)
            )
        );

    /// <summary>A lamp that flickers, no two neighbours in step.</summary>
    public void Flame(Vector3 point, int colour, float range, float intensity, float halo)
    {
        Lamp(point, colour, range, intensity, halo);
        lamps[^1]
            .Add(
                new XElement(
                    "Lighting",
                    new XAttribute("flashingFlg", true),
                    Number("lighting", intensity * (0.9f + lamps.Count * 0.37f % 0.8f)),
                    Number("minLight", intensity * 0.82f),
                    Number("maxLight", intensity * 1.06f)
                )
            );
    }

    /// <summary>Places one of the templates of Prefabs/Ambience, such as a fire.</summary>
    public void Fit(string template, Vector3 point, float bearing = 0) =>
        fittings.Add(
            new XElement(
                "use",
                new XAttribute("template", $"Prefabs/Ambience/{template}"),
                Position(point),
                Rotation(bearing)
            )
        );

    /// <summary>An empty object by which scenes find a spot and the way to face there.</summary>
    public void Mark(string id, Vector3 point, float bearing) =>
        fittings.Add(new XElement("object", new XAttribute("id", id), Position(point), Rotation(bearing)));

    private void Move(string partName, Vector3 point, Action model, XElement mover) =>
        moving.Add((Prop(partName, model), Matrix4x4.CreateTranslation(point) * Brush.Placement, mover));

    private static XAttribute Number(string key, float value) => new(key, MathF.Round(value, 2));

    private static XAttribute Rotation(float bearing) => new("rotation", Text(Up(bearing)));

    private static string Text(Vector3 point) =>
        string.Join(
            ' ',
            new[] { point.X, point.Y, point.Z }.Select(value =>
                (Math.Round(value, 4) + 0).ToString(System.Globalization.CultureInfo.InvariantCulture)
            )
        );

    private XAttribute Position(Vector3 point) => new("position", Text(Vector3.Transform(point, Brush.Placement)));
}
