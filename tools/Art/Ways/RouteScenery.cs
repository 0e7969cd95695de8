using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed partial class RouteScenery
{
    /// <summary>Height of the pattern that decorates the centre of a clearing, in metres above the ground.</summary>
    public const float InlayHeight = Land.InlayHeight;

    private readonly Route route;
    private readonly RouteStyle style;
    private readonly Site site;

    private readonly Vector2 extent;

    private readonly List<(Vector2 Centre, float Radius)> occupied = [];

    /// <param name="name">
    /// Name for the generated files. Usually the name of the route, such as "fields_a". If a chapter of the campaign
    /// shows the same route in different colours, the files for this chapter need another name, such as "fields_a_3".
    /// </param>
    public RouteScenery(string name, Route route, RouteStyle style)
    {
        this.route = route;
        this.style = style;
        occupied.AddRange(route.LandmarkSpots.Select(spot => (spot.Centre, LandmarkSpot.Radius)));
        var farthestClearing = route.Clearings.Select(clearing => Vector2.Abs(clearing.Centre)).Aggregate(Vector2.Max);
        extent = farthestClearing + new Vector2(17);

        int seedOfChapter = name == route.Name ? 0 : name.Sum(letter => letter);
        int seed = Array.IndexOf(Route.All, route) + 60 + seedOfChapter;
        site = new Site(name, style.Palette, route.Clearings[0].Outline, seed)
        {
            TerrainHeight = LandHeightAt,
            WalkHeight = route.HeightAt,
            Start = route.Start,
        };
    }

    public Site Site => site;

    /// <summary>Only routes above the clouds have both walls and islands.</summary>
    private bool IsAboveClouds => style.IsWalled && style.HasIslands;

    public Site Build()
    {
        AddWalkableAreas();
        AddLandAndLiquid();
        var flagstones = Land.Flagstones(reach: 12, size: style.IsWalled ? 1.4f : 1.15f).ToList();
        foreach (var clearing in route.Clearings)
            site.BuildRaised(_ => clearing.Height, () => PaveClearing(clearing, flagstones));
        AddBraziersAndBanners(route.Clearings[^1]);
        foreach (var passage in route.Passages)
            BuildPassage(passage);
        site.AddAmbience("drop", route.CliffEdge.AtHeight(route.Clearings[1].Height), route.CliffBearing);

        style.AddLandmarks?.Invoke(this);
        if (route.Place is "fields" or "ice")
            AddDriftingObjects();
        if (style.Breakables != "" && !style.IsWalled)
        {
            foreach (var clearing in route.Clearings)
                AddBreakables(clearing);
        }

        AddProps();
        if (!IsAboveClouds)
            site.AddMountains(distance: 95, height: 34, style.Palette.Rock * 0.6f, style.Palette.Cover);
        return site;
    }

    /// <summary>
    /// Builds an object beside a clearing. Does nothing if there is already a landmark at this position.
    /// </summary>
    /// <param name="clearing">Index of the clearing.</param>
    /// <param name="bearing">Direction from the centre of the clearing, in degrees clockwise from north.</param>
    /// <param name="distance">Distance from the edge of the clearing, in metres.</param>
    /// <param name="room">Radius in which no plants grow, in metres.</param>
    /// <param name="turn">Clockwise rotation in degrees. At 0, the front of the object faces the clearing.</param>
    public void AddBesideClearing(
        int clearing,
        float bearing,
        float distance,
        Action model,
        float room = 2,
        float scale = 1,
        float turn = 0
    )
    {
        var origin = route.Clearings[clearing];
        var spot = origin.Centre + Polar(bearing, origin.Radius + distance);
        bool isLandmarkThere = Array.Exists(route.LandmarkSpots, landmark =>
            landmark.DistanceOutside(spot) < room * 0.6f
        );
        if (isLandmarkThere)
            return;

        occupied.Add((spot, room));
        site.BuildAt(spot.AtHeight(LandHeightAt(spot)), bearing + turn, model, scale);
    }

    private bool IsFree(Vector2 spot, float radius) =>
        occupied.TrueForAll(other => Vector2.Distance(other.Centre, spot) > other.Radius + radius);

    private void AddWalkableAreas()
    {
        foreach (var (passage, nextClearing) in route.Passages.Zip(route.Clearings.Skip(1)))
        {
            site.AddWalkableArea(passage.Section(0, Passage.GapStart));
            foreach (var area in passage.WalkableAreasBehindGate)
                site.AddWalkableArea(area);
            site.AddWalkableArea(nextClearing.Outline);
        }
    }

    private void AddDriftingObjects()
    {
        foreach (var (number, bridge) in route.Passages.Where(passage => passage.IsBridge).Index())
        {
            foreach (int side in BothSides)
            {
                var spot = bridge.PointAt(bridge.Length / 2, side * site.RandomFloat(4.6f, 6.4f));
                site.BuildDriftingPart(
                    $"afloat_{number}_{(side < 0 ? "west" : "east")}",
                    spot.AtHeight(-style.LiquidDepth - 0.05f),
                    metresEastAndUp: new(1.6f, 0.1f),
                    speedEastAndUp: new(0.22f, 0.09f),
                    route.Place == "ice" ? AddFloe : AddDriftwood
                );
            }
        }
    }

    private void AddFloe() =>
        site.Shape.With(site.Palette.Cover).Lathe(Vector3.Zero, sides: 6, (0.9f, -0.2f), (0.95f, 0.16f), (0, 0.2f));

    private void AddDriftwood()
    {
        site.Shape.With(Palette.Wood * 0.7f)
            .Rod(new(-0.9f, 0.08f, 0), new(0.9f, 0.08f, 0.2f), radius: 0.17f, endRadius: 0.14f);
        site.Shape.With(0x5C8C44).Lathe(new(0.3f, 0.03f, -0.55f), sides: 8, (0.34f, 0), (0, 0.02f));
        site.Shape.With(0xE8A0B8).FlatStar(new(0.3f, 0.07f, -0.55f), rays: 6, outer: 0.2f, inner: 0.1f);
    }

    /// <summary>
    /// Adds up to two breakable objects, such as crates, beside a clearing, but not south of it, where they would hide
    /// fighters from the camera.
    /// </summary>
    private void AddBreakables(Clearing clearing)
    {
        float[] bearings = [82, -82, 38, -38, 60, -60, 12, -12];
        var places = bearings
            .Select(bearing => (Bearing: bearing, Spot: clearing.Centre + Polar(bearing, clearing.Radius + 1)))
            .Where(place => CanHaveBreakable(place.Spot))
            .Take(2)
            .ToList();
        foreach (var (bearing, spot) in places)
        {
            occupied.Add((spot, 1.1f));
            site.AddAmbience($"break_{style.Breakables}", spot.AtHeight(clearing.Height), bearing);
        }

        bool CanHaveBreakable(Vector2 spot) =>
            DistanceFromRoute(spot) > 0.85f
            && Vector2.Distance(spot, route.CliffEdge) > 4.5f
            && route.Passages.All(passage => Vector2.Distance(passage.GatePosition, spot) > 3.4f)
            && IsFree(spot, radius: 0.4f);
    }

    private void AddBraziersAndBanners(Clearing clearing)
    {
        foreach (float bearing in (float[])[-22.5f, 22.5f, -67.5f, 67.5f])
        {
            var spot = clearing.Centre + Polar(bearing, clearing.Radius + 2.1f);
            bool isInNorth = MathF.Abs(bearing) < 45;
            site.BuildAt(spot.AtHeight(clearing.Height), bearing, isInNorth ? site.AddBrazier : () => site.AddBanner());
        }
    }
}
