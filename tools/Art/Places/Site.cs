using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>
/// A mesh that a place stores only once but shows at many positions. If <paramref name="IsDetail"/> is true, the game
/// hides the prop at low quality levels.
/// </summary>
internal sealed record Prop(string Name, Shape Shape, bool IsDetail);

/// <summary>
/// A place that is being built, such as the town. The methods in the Kit folder add houses, trees and other objects to
/// <see cref="Shape"/>. They build each object at the origin, with its front to the south, where the camera is. The
/// Build… and Place… methods of this class move the objects to their positions. Obstacles also reduce the walkable
/// ground.
/// </summary>
internal sealed partial class Site
{
    private readonly string name;
    private readonly Random random;
    private readonly WalkableGround walkableGround;

    /// <summary>All solid objects that are not props and don't move.</summary>
    private readonly Shape buildings = new();

    private readonly List<PlacedProp> placedProps = [];
    private readonly List<MovingPart> movingParts = [];
    private readonly List<AnimatedProp> animatedProps = [];

    /// <summary>Layout elements of the land template: effects and markers.</summary>
    private readonly List<XElement> landElements = [];

    private readonly List<XElement> lamps = [];

    /// <param name="name">Name of the generated model and templates.</param>
    /// <param name="palette">Colours of the objects from the Kit folder.</param>
    /// <param name="outline">The walkable ground before obstacles are added.</param>
    /// <param name="seed">Seed of all random numbers, so that every build gives the same place.</param>
    public Site(string name, Palette palette, Polygon outline, int seed)
    {
        this.name = name;
        Palette = palette;
        walkableGround = new WalkableGround(outline);
        random = new Random(seed);
        Shape = buildings;
    }

    public Palette Palette { get; }

    /// <summary>
    /// The mesh to which objects are currently added: the buildings, or a prop that is being created.
    /// </summary>
    public Shape Shape { get; private set; }

    /// <summary>Land and paving. It receives shadows, but casts none.</summary>
    public Shape Floor { get; } = new();

    /// <summary>Mountains and other scenery that is too far away to cast or receive shadows.</summary>
    public Shape Horizon { get; } = new();

    /// <summary>Water, lava and clouds. The game draws them without surface grain.</summary>
    public Shape Liquid { get; } = new();

    /// <summary>
    /// Beams of light in the air. <see cref="Vertex.Openness"/> is the brightness of the light at a vertex.
    /// </summary>
    public Shape LightShafts { get; } = new();

    public Func<Vector2, float> TerrainHeight { get; init; } = _ => 0;

    /// <summary>
    /// Returns the height at which figures walk. Unlike <see cref="TerrainHeight"/>, it includes paving and bridges.
    /// </summary>
    public Func<Vector2, float> WalkHeight { get; init; } = _ => 0;

    /// <summary>Position at which players arrive.</summary>
    public Vector2 Start { get; init; } = new(0, -7);

    public float RandomFloat(float min = 0, float max = 1) => float.Lerp(min, max, random.NextSingle());

    public T PickRandom<T>(params IReadOnlyList<T> choices) => choices[random.Next(choices.Count)];

    /// <summary>
    /// Returns a random mix of the palette's two stone colours, so that stones don't all look the same.
    /// </summary>
    public Paint RandomStonePaint()
    {
        float otherStoneShare = RandomFloat() * RandomFloat(0.3f, 1.3f);
        return Palette.Stone.MixedWith(Palette.OtherStone, otherStoneShare) * RandomFloat(0.93f, 1.05f);
    }

    /// <summary>True if there is no obstacle within this radius of a position.</summary>
    public bool IsFree(Vector2 spot, float radius) => walkableGround.IsFree(spot, radius);

    /// <summary>
    /// Adds walkable ground. Players may not be able to reach it at first, for example because it is behind a closed
    /// gate.
    /// </summary>
    public void AddWalkableArea(Polygon outline) => walkableGround.AddArea(outline);

    /// <summary>Builds an object on the land. Figures have to walk around it.</summary>
    /// <param name="bearing">Clockwise rotation of the object in degrees. At 0, its front faces south.</param>
    /// <param name="model">Adds the object to <see cref="Shape"/>, at the origin.</param>
    /// <param name="scale">Factor for the size of the object.</param>
    public void BuildObstacle(Vector2 spot, float bearing, Action model, float scale = 1)
    {
        int firstCorner = Shape.Vertices.Length;
        float floor = TerrainHeight(spot);
        BuildAt(spot.AtHeight(floor), bearing, model, scale);
        walkableGround.AddObstacle(Shape.Vertices[firstCorner..], floor, bearing);
    }

    /// <summary>
    /// Builds an obstacle at a distance from the centre of the place. Its front faces the centre.
    /// </summary>
    /// <param name="bearing">Direction from the centre, in degrees: 0 is north, and 90 is east.</param>
    public void BuildObstacleFacingCentre(float bearing, float distance, Action model, float scale = 1) =>
        BuildObstacle(Polar(bearing, distance), bearing, model, scale);

    /// <summary>
    /// Builds an object at a point. This does not change the walkable ground, so use it for parts of larger objects,
    /// and for objects that players cannot reach.
    /// </summary>
    public void BuildAt(Vector3 position, float bearing, Action model, float scale = 1) =>
        Shape.AddPlaced(position, Turns.Euler(pitch: 0, yaw: bearing), scale, model);

    public void BuildScaled(float scale, Action model) => BuildAt(Vector3.Zero, bearing: 0, model, scale);

    /// <summary>
    /// Runs a method that builds something on flat land, and then lifts each new vertex by the height at its position.
    /// Lamps and effects are not lifted.
    /// </summary>
    public void BuildRaised(Func<Vector2, float> height, Action model)
    {
        Floor.AddChanged(() => buildings.AddChanged(model, Lift), Lift);

        Vertex Lift(Vertex corner) => corner with { Position = corner.Position + Up(height(corner.Position.XZ())) };
    }

    /// <summary>
    /// Changes <see cref="Shape"/> to another mesh, such as the floor, while a method runs. So everything that the
    /// method builds is added to that mesh.
    /// </summary>
    public void BuildInto(Shape shape, Action model)
    {
        var previousShape = Shape;
        Shape = shape;
        model();
        Shape = previousShape;
    }

    /// <summary>Creates a prop, but does not show it yet. The Place… methods add visible copies.</summary>
    public Prop CreateProp(string propName, Action model, bool isDetail = false)
    {
        var prop = new Prop(propName, new Shape(), isDetail);
        BuildInto(prop.Shape, model);
        return prop;
    }

    /// <summary>
    /// Creates several props with the same method. They differ because the method uses random numbers.
    /// </summary>
    public Prop[] CreateProps(string propName, int count, Action model, bool isDetail = false) =>
        [.. Enumerable.Range(1, count).Select(number => CreateProp($"{propName}_{number}", model, isDetail))];

    /// <summary>
    /// Places a copy of a prop on the land, as an obstacle that figures have to walk around. Without a bearing, the
    /// copy is turned at random.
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

    /// <summary>
    /// Places a copy of a prop on the land, tilted like the ground and turned at random. Figures can walk through the
    /// copy.
    /// </summary>
    public void PlaceOnSlope(Prop prop, Vector2 spot, float scale = 1)
    {
        var groundNormal = new Vector3(SlopeAlong(Vector2.UnitX), 1, SlopeAlong(Vector2.UnitY));
        var front = Polar(RandomFloat(0, 360), 1).AtHeight(0);
        PlaceProp(prop, spot.AtHeight(TerrainHeight(spot)), scale, Turns.Along(groundNormal, front));

        // Returns how far the land falls over one metre in this direction.
        float SlopeAlong(Vector2 direction) =>
            TerrainHeight(spot - direction / 2) - TerrainHeight(spot + direction / 2);
    }

    /// <summary>
    /// Places a copy of a prop at a point. This does not change the walkable ground. Without a rotation, the copy is
    /// turned at random.
    /// </summary>
    public void PlaceProp(Prop prop, Vector3 position, float scale = 1, Quaternion? turn = null) =>
        placedProps.Add(new PlacedProp(prop, position, turn ?? Turns.Euler(pitch: 0, yaw: RandomFloat(0, 360)), scale));

    /// <summary>
    /// Adds a layout component to the node that contains all copies of a prop. The component animates these copies.
    /// </summary>
    public void AnimateProp(Prop prop, XElement mover) => animatedProps.Add(new AnimatedProp(prop, mover));

    /// <summary>
    /// Returns random free positions between two distances from the centre of the place. There can be fewer than
    /// <paramref name="count"/>. Each position is only chosen when the caller's loop reaches it. So the caller can
    /// place an obstacle there before the next position is chosen.
    /// </summary>
    /// <param name="count">Number of positions wanted.</param>
    /// <param name="nearest">Smallest distance from the centre, in metres.</param>
    /// <param name="furthest">Largest distance from the centre, in metres.</param>
    /// <param name="room">
    /// Radius in metres of the free circle around each position. These circles don't overlap.
    /// </param>
    /// <param name="suits">Returns false for positions that must not be used. Null to allow all free positions.</param>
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

    /// <summary>Builds a part that keeps turning around a point.</summary>
    /// <param name="partName">Name of the part's node in the model.</param>
    /// <param name="hub">
    /// Centre of the rotation. <paramref name="model"/> builds the part with this point at the origin.
    /// </param>
    /// <param name="degrees">
    /// How far the part turns around each axis within <paramref name="seconds"/>, in degrees.
    /// </param>
    /// <param name="seconds">Duration of the rotation.</param>
    /// <param name="model">Builds the part.</param>
    public void BuildTurningPart(string partName, Vector3 hub, Vector3 degrees, float seconds, Action model)
    {
        var tween = $"""<TurnTween to="{Text(degrees)}" duration="{(int)seconds}" ease="linear" style="loop" />""";
        AddMovingPart(partName, hub, model, XElement.Parse(tween));
    }

    /// <summary>Builds a part that drifts back and forth, such as a boat.</summary>
    /// <param name="partName">Name of the part's node in the model.</param>
    /// <param name="point">
    /// Position of the part. <paramref name="model"/> builds the part with this point at the origin.
    /// </param>
    /// <param name="metres">How far the part moves to the east (x) and up (y).</param>
    /// <param name="speed">Speed of the movement to the east (x) and up (y), in metres per second.</param>
    /// <param name="model">Builds the part.</param>
    public void BuildDriftingPart(string partName, Vector3 point, Vector2 metres, Vector2 speed, Action model)
    {
        var mover = new XElement(
            "Rulemovement",
            Number("x_length", metres.X),
            Number("x_speed", speed.X),
            Number("y_length", metres.Y),
            Number("y_speed", speed.Y)
        );
        AddMovingPart(partName, point, model, mover);
    }

    /// <summary>
    /// Builds a piece of cloth that waves in the wind. The waves are always six metres long. For a small flag, build a
    /// large one and scale it down. This also makes the waves smaller.
    /// </summary>
    /// <param name="speed">Speed of the waves in radians per second.</param>
    public void BuildWavingCloth(string partName, Vector3 point, int speed, Action model)
    {
        var mover = new XElement("Cloth", Number("scale", 1), Number("speed", speed));
        AddMovingPart(partName, point, model, mover);
    }

    /// <summary>Adds a light that shines in all directions and has a visible glow.</summary>
    /// <param name="colour">Colour as 0xRRGGBB.</param>
    /// <param name="range">How far the light reaches, in metres.</param>
    /// <param name="halo">Size of the glow around the light, or 0 for none.</param>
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

    /// <summary>
    /// Adds an ambient effect. The template is the name of a file in Prefabs/Ambience, such as "fire".
    /// </summary>
    public void AddAmbience(string template, Vector3 point, float bearing = 0) =>
        landElements.Add(
            new XElement(
                "use",
                new XAttribute("template", $"Prefabs/Ambience/{template}"),
                Position(point),
                Rotation(bearing)
            )
        );

    /// <summary>
    /// Adds an empty object that marks a position and a direction. Scenes can place other objects there.
    /// </summary>
    public void AddMarker(string id, Vector3 point, float bearing) =>
        landElements.Add(new XElement("object", new XAttribute("id", id), Position(point), Rotation(bearing)));

    private void AddMovingPart(string partName, Vector3 point, Action model, XElement mover)
    {
        var prop = CreateProp(partName, model);
        var placement = Matrix4x4.CreateTranslation(point) * Shape.Placement;
        movingParts.Add(new MovingPart(prop, placement, mover));
    }

    private static XAttribute Number(string key, float value) => new(key, MathF.Round(value, 2));

    private static XAttribute Rotation(float bearing) => new("rotation", Text(Up(bearing)));

    /// <summary>Converts a vector to the format of layouts: "1.5 0 -2".</summary>
    private static string Text(Vector3 point)
    {
        return $"{Rounded(point.X)} {Rounded(point.Y)} {Rounded(point.Z)}";

        // Adding zero turns -0 into 0.
        static string Rounded(float value) =>
            (Math.Round(value, 4) + 0).ToString(System.Globalization.CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Creates the position attribute of a lamp, effect or marker. The point is relative to the object that is being
    /// built, but the attribute is relative to the place.
    /// </summary>
    private XAttribute Position(Vector3 point) => new("position", Text(Vector3.Transform(point, Shape.Placement)));

    private sealed record PlacedProp(Prop Prop, Vector3 Position, Quaternion Turn, float Scale);

    /// <summary>A part that has its own node in the model, and the layout component that moves the node.</summary>
    private sealed record MovingPart(Prop Prop, Matrix4x4 Placement, XElement Mover);

    private sealed record AnimatedProp(Prop Prop, XElement Mover);
}
