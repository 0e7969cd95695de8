using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>A mesh that is stored once and shown at many positions.</summary>
/// <param name="IsDetail">True if the game hides the prop at low quality levels.</param>
internal sealed record Prop(string Name, Shape Shape, bool IsDetail);

/// <summary>
/// Creates the model of a place, such as the town. Each object is modelled at the origin, with its front to the south,
/// and then moved to its position.
/// </summary>
internal sealed partial class Site
{
    private readonly string name;
    private readonly Random random;
    private readonly WalkableGround walkableGround;
    private readonly Shape buildings = new();

    private readonly List<PlacedProp> placedProps = [];
    private readonly List<MovingPart> movingParts = [];
    private readonly List<AnimatedProp> animatedProps = [];
    private readonly List<XElement> effectsAndMarkers = [];

    private readonly List<XElement> lamps = [];

    /// <param name="outline">The walkable ground before obstacles are added.</param>
    public Site(string name, Palette palette, Polygon outline, int seed)
    {
        this.name = name;
        Palette = palette;
        walkableGround = new WalkableGround(outline);
        random = new Random(seed);
        Shape = buildings;
    }

    public Palette Palette { get; }

    public Shape Shape { get; private set; }

    /// <summary>Land and paving, which don't cast shadows.</summary>
    public Shape Floor { get; } = new();

    /// <summary>Distant scenery, such as mountains. It casts no shadows.</summary>
    public Shape Horizon { get; } = new();

    /// <summary>Water, lava and clouds.</summary>
    public Shape Liquid { get; } = new();

    public Shape LightShafts { get; } = new();

    public Func<Vector2, float> TerrainHeight { get; init; } = _ => 0;

    /// <summary>Height of the surface on which figures walk, including paving and bridges.</summary>
    public Func<Vector2, float> WalkHeight { get; init; } = _ => 0;

    /// <summary>Position at which players arrive.</summary>
    public Vector2 Start { get; init; } = new(0, -7);

    public float RandomFloat(float min = 0, float max = 1) => float.Lerp(min, max, random.NextSingle());

    public T PickRandom<T>(params IReadOnlyList<T> choices) => choices[random.Next(choices.Count)];

    public Paint RandomStonePaint()
    {
        float otherStoneShare = RandomFloat() * RandomFloat(0.3f, 1.3f);
        return Palette.Stone.MixedWith(Palette.OtherStone, otherStoneShare) * RandomFloat(0.93f, 1.05f);
    }

    public bool IsFree(Vector2 spot, float radius) => walkableGround.IsFree(spot, radius);

    /// <summary>Adds more walkable ground. It can be out of reach at first, for example behind a closed gate.</summary>
    public void AddWalkableArea(Polygon outline) => walkableGround.AddArea(outline);

    /// <summary>Builds an object that figures have to walk around.</summary>
    /// <param name="bearing">Clockwise rotation in degrees. At 0, the front of the object faces south.</param>
    public void BuildObstacle(Vector2 spot, float bearing, Action model, float scale = 1)
    {
        int firstCorner = Shape.Vertices.Length;
        float floor = TerrainHeight(spot);
        BuildAt(spot.AtHeight(floor), bearing, model, scale);
        walkableGround.AddObstacle(Shape.Vertices[firstCorner..], floor, bearing);
    }

    /// <param name="bearing">Direction from the centre in degrees: 0 is north, and 90 is east.</param>
    public void BuildObstacleFacingCentre(float bearing, float distance, Action model, float scale = 1) =>
        BuildObstacle(Polar(bearing, distance), bearing, model, scale);

    /// <summary>Builds an object, but does not change the walkable ground.</summary>
    public void BuildAt(Vector3 position, float bearing, Action model, float scale = 1) =>
        Shape.AddPlaced(position, Turns.Euler(pitch: 0, yaw: bearing), scale, model);

    public void BuildScaled(float scale, Action model) => BuildAt(Vector3.Zero, bearing: 0, model, scale);

    public void BuildRaised(Func<Vector2, float> heightAt, Action model)
    {
        Floor.AddChanged(() => buildings.AddChanged(model, Lift), Lift);

        Vertex Lift(Vertex corner) => corner with { Position = corner.Position + Up(heightAt(corner.Position.XZ())) };
    }

    public void BuildInto(Shape shape, Action model)
    {
        var previousShape = Shape;
        Shape = shape;
        model();
        Shape = previousShape;
    }

    /// <summary>Creates a prop, but does not show it. <see cref="PlaceProp"/> adds visible copies.</summary>
    public Prop CreateProp(string propName, Action model, bool isDetail = false)
    {
        var prop = new Prop(propName, new Shape(), isDetail);
        BuildInto(prop.Shape, model);
        return prop;
    }

    public Prop[] CreateProps(string propName, int count, Action model, bool isDetail = false) =>
        [.. Enumerable.Range(1, count).Select(number => CreateProp($"{propName}_{number}", model, isDetail))];

    /// <summary>
    /// Places a copy of a prop that figures have to walk around. Without a bearing, the copy is turned at random.
    /// </summary>
    public void PlaceObstacle(Prop prop, Vector2 spot, float scale = 1, float? bearing = null)
    {
        float yaw = bearing ?? RandomFloat(0, 360);
        float floor = TerrainHeight(spot);
        var position = spot.AtHeight(floor);
        var turn = Turns.Euler(pitch: 0, yaw: yaw);
        PlaceProp(prop, position, scale, turn);

        var obstacle = new Shape();
        obstacle.AddPlaced(position, turn, scale, () => obstacle.Add(prop.Shape));
        walkableGround.AddObstacle(obstacle.Vertices, floor, yaw);
    }

    /// <summary>Places a copy of a prop that figures can walk through. The copy is tilted like the ground.</summary>
    public void PlaceOnSlope(Prop prop, Vector2 spot, float scale = 1)
    {
        var groundNormal = new Vector3(DropPerMetre(Vector2.UnitX), 1, DropPerMetre(Vector2.UnitY));
        var front = Polar(RandomFloat(0, 360), 1).AtHeight(0);
        PlaceProp(prop, spot.AtHeight(TerrainHeight(spot)), scale, Turns.Along(groundNormal, front));

        float DropPerMetre(Vector2 direction) =>
            TerrainHeight(spot - direction / 2) - TerrainHeight(spot + direction / 2);
    }

    /// <summary>
    /// Places a copy of a prop, but does not change the walkable ground. Without a rotation, the copy is turned at
    /// random.
    /// </summary>
    public void PlaceProp(Prop prop, Vector3 position, float scale = 1, Quaternion? turn = null) =>
        placedProps.Add(new PlacedProp(prop, position, turn ?? Turns.Euler(pitch: 0, yaw: RandomFloat(0, 360)), scale));

    public void AnimateProp(Prop prop, XElement mover) => animatedProps.Add(new AnimatedProp(prop, mover));

    /// <summary>
    /// Returns random free positions. The caller can place an obstacle at each position before the next one is chosen.
    /// </summary>
    /// <param name="count">Largest number of positions. There are fewer if there is not enough space.</param>
    /// <param name="nearest">Smallest distance from the centre, in metres.</param>
    /// <param name="furthest">Largest distance from the centre, in metres.</param>
    /// <param name="room">Radius in metres of the free circle around each position.</param>
    /// <param name="suits">Returns false for positions that must not be used.</param>
    public IEnumerable<Vector2> RandomSpots(
        int count,
        float nearest,
        float furthest,
        float room,
        Func<Vector2, bool>? suits = null
    )
    {
        const int triesPerSpot = 30;
        var found = new List<Vector2>();
        for (int tries = 0; tries < count * triesPerSpot && found.Count < count; tries++)
        {
            var spot = Polar(RandomFloat(0, 360), RandomFloat(nearest, furthest));
            if (suits != null && !suits(spot))
                continue;
            if (found.Exists(other => Vector2.Distance(other, spot) < room * 2) || !IsFree(spot, room))
                continue;

            found.Add(spot);
            yield return spot;
        }
    }

    public void BuildTurningPart(string partName, Vector3 hub, Vector3 degrees, float seconds, Action model)
    {
        var tween = $"""<TurnTween to="{Text(degrees)}" duration="{(int)seconds}" ease="linear" style="loop" />""";
        AddMovingPart(partName, hub, model, XElement.Parse(tween));
    }

    /// <summary>Builds a part that drifts back and forth, such as a balloon.</summary>
    public void BuildDriftingPart(
        string partName,
        Vector3 point,
        Vector2 metresEastAndUp,
        Vector2 speedEastAndUp,
        Action model
    )
    {
        var mover = new XElement(
            "Rulemovement",
            Number("x_length", metresEastAndUp.X),
            Number("x_speed", speedEastAndUp.X),
            Number("y_length", metresEastAndUp.Y),
            Number("y_speed", speedEastAndUp.Y)
        );
        AddMovingPart(partName, point, model, mover);
    }

    public void BuildWavingCloth(string partName, Vector3 point, int speed, Action model)
    {
        var mover = new XElement("Cloth", Number("scale", 1), Number("speed", speed));
        AddMovingPart(partName, point, model, mover);
    }

    /// <param name="halo">Radius in metres of the visible glow around the lamp. 0 for no glow.</param>
    public void AddLamp(Vector3 point, int colour, float range, float intensity = 1, float halo = 0.9f) =>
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

    public void AddFlickeringLamp(Vector3 point, int colour, float range, float intensity, float halo)
    {
        AddLamp(point, colour, range, intensity, halo);

        // Start each lamp with a different brightness. Otherwise, neighbouring lamps would flicker at the same time.
        float startShare = 0.9f + lamps.Count * 0.37f % 0.8f;
        var flicker = new XElement(
            "Lighting",
            new XAttribute("flashingFlg", true),
            Number("lighting", intensity * startShare),
            Number("minLight", intensity * 0.82f),
            Number("maxLight", intensity * 1.06f)
        );
        lamps[^1].Add(flicker);
    }

    /// <param name="template">Name of a file in Prefabs/Ambience, such as "fire".</param>
    public void AddAmbience(string template, Vector3 point, float bearing = 0) =>
        effectsAndMarkers.Add(
            new XElement(
                "use",
                new XAttribute("template", $"Prefabs/Ambience/{template}"),
                Position(point),
                Rotation(bearing)
            )
        );

    /// <summary>Marks a position at which the game can place an object, such as an NPC.</summary>
    public void AddMarker(string id, Vector3 point, float bearing) =>
        effectsAndMarkers.Add(new XElement("object", new XAttribute("id", id), Position(point), Rotation(bearing)));

    private void AddMovingPart(string partName, Vector3 point, Action model, XElement mover)
    {
        var prop = CreateProp(partName, model);
        var placement = Matrix4x4.CreateTranslation(point) * Shape.Placement;
        movingParts.Add(new MovingPart(prop, placement, mover));
    }

    private static XAttribute Number(string key, float value) => new(key, MathF.Round(value, 2));

    private static XAttribute Rotation(float bearing) => new("rotation", Text(Up(bearing)));

    private static string Text(Vector3 point)
    {
        return $"{Rounded(point.X)} {Rounded(point.Y)} {Rounded(point.Z)}";

        // Without "+ 0", a tiny negative number would be written as "-0".
        static string Rounded(float value) =>
            (Math.Round(value, 4) + 0).ToString(System.Globalization.CultureInfo.InvariantCulture);
    }

    private XAttribute Position(Vector3 point) => new("position", Text(Vector3.Transform(point, Shape.Placement)));

    private sealed record PlacedProp(Prop Prop, Vector3 Position, Quaternion Turn, float Scale);

    private sealed record MovingPart(Prop Prop, Matrix4x4 Placement, XElement Mover);

    private sealed record AnimatedProp(Prop Prop, XElement Mover);
}
