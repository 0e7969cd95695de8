using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed partial class RouteScenery
{
    /// <summary>
    /// Covers the land beside the route with copies of "crop". At the edge of the route, uses "trampledCrop" instead.
    /// </summary>
    public void AddCropField(Prop crop, Prop trampledCrop, float columnSpacing, float rowSpacing)
    {
        var halfPatch = new Vector2(0, rowSpacing / 2);
        for (float x = -extent.X; x < extent.X; x += columnSpacing)
        {
            for (float z = -extent.Y; z < extent.Y; z += rowSpacing)
            {
                var spot = new Vector2(x, z);
                float distance = MathF.Min(DistanceFromRoute(spot - halfPatch), DistanceFromRoute(spot + halfPatch));
                if (!CanGrowCrop(spot, distance))
                    continue;

                bool isTrampled = distance < 0.7f;
                if (isTrampled && (IsNextToPassage(spot) || site.RandomFloat() < 0.25f))
                    continue;

                float yaw = isTrampled ? site.RandomFloat(-30, 30) : site.RandomFloat(-8, 8);
                site.PlaceProp(
                    isTrampled ? trampledCrop : crop,
                    spot.AtHeight(LandHeightAt(spot) - 0.03f),
                    scale: 1,
                    Turns.Euler(pitch: 0, yaw: yaw)
                );
            }
        }

        bool CanGrowCrop(Vector2 spot, float distance)
        {
            bool isLane = MathF.Abs(spot.X % 13) < 0.9f || Noise(spot, size: 15, seed: 50) > 0.66f;
            bool isBesideRoute = distance is > -1.7f and < 11;
            return !isLane && isBesideRoute && ChasmShareAt(spot) == 0 && IsFree(spot, radius: 0.6f);
        }

        bool IsNextToPassage(Vector2 spot) => route.Passages.Any(passage => passage.DistanceOutside(spot) < 2.2f);
    }

    private void AddProps()
    {
        var lowProps = style.LowProps(site);
        var tallProps = style.TallProps(site);
        var groundProps = style.GroundProps(site);
        var edgeProps = style.EdgeProps?.Invoke(site) ?? lowProps;
        foreach (var (index, spot) in route.Clearings.SelectMany(clearing => clearing.Obstacles).Index())
            site.PlaceObstacle(lowProps[(index + 1) % lowProps.Length], spot, scale: 0.8f);

        var tallSpots = RandomSpots(count: IsAboveClouds ? 22 : 110, room: IsAboveClouds ? 4 : 1.9f, spot =>
            DistanceFromRoute(spot) < 24 && !WouldHideFighters(spot, height: 6.5f) && IsOutsideChasms(spot)
        );
        foreach (var spot in tallSpots)
            PlaceOnLand(site.PickRandom(tallProps), spot, scale: site.RandomFloat(0.85f, 1.15f));
        if (IsAboveClouds)
            return;

        // A dense row of props shows players where the walkable ground ends.
        foreach (var spot in RandomSpots(count: style.IsWalled ? 30 : 260, room: 0.75f, CanHaveEdgeProp))
            PlaceOnLand(site.PickRandom(edgeProps), spot, scale: site.RandomFloat(0.55f, 0.85f));

        var landSpots = RandomSpots(count: 50, room: 1.4f, spot =>
            DistanceFromRoute(spot) is > 3.5f and < 12 && IsOutsideChasms(spot)
        );
        foreach (var spot in landSpots)
            PlaceOnLand(site.PickRandom(edgeProps), spot, scale: site.RandomFloat(0.7f, 1.25f));

        var groundSpots = RandomSpots(count: groundProps.Length * 55, room: 0.55f, spot =>
            DistanceFromRoute(spot) < 7 && ChasmShareAt(spot) == 0 && TrackShareAt(spot) < 0.15f
        );
        foreach (var spot in groundSpots)
            site.PlaceOnSlope(site.PickRandom(groundProps), spot);
    }

    private void PlaceOnLand(Prop prop, Vector2 spot, float scale) =>
        site.PlaceProp(prop, spot.AtHeight(LandHeightAt(spot) - 0.05f), scale);

    private bool IsOutsideChasms(Vector2 spot) => IsAboveClouds || ChasmShareAt(spot) < 0.12f;

    private bool CanHaveEdgeProp(Vector2 spot)
    {
        float edgeDistance = style.IsWalled ? 2.4f : 1.3f;
        return DistanceFromRoute(spot) - edgeDistance is > 0 and < 1.1f
            && ChasmShareAt(spot) < 0.5f
            && Vector2.Distance(spot, route.CliffEdge) > 4
            && route.Passages.All(passage => Vector2.Distance(spot, passage.GatePosition) > 3.8f);
    }

    /// <summary>
    /// Returns true if an object at this position would hide fighters from the camera, which is in the south.
    /// </summary>
    private bool WouldHideFighters(Vector2 spot, float height) =>
        EvenlySpaced(first: 0, last: height * 1.7f, count: 7)
            .Any(north => DistanceFromRoute(spot + new Vector2(0, north)) < 2.6f);

    /// <param name="count">Largest number of positions. There are fewer if there is not enough space.</param>
    /// <param name="room">Radius of a circle around each position, in metres. These circles do not overlap.</param>
    /// <param name="suits">Returns false for positions that must not be used.</param>
    private List<Vector2> RandomSpots(int count, float room, Func<Vector2, bool> suits)
    {
        const int triesPerSpot = 40;
        var found = new List<Vector2>();
        for (int tries = 0; tries < count * triesPerSpot && found.Count < count; tries++)
        {
            var direction = new Vector2(site.RandomFloat(-1, 1), site.RandomFloat(-1, 1));
            var spot = direction * (extent + new Vector2(14));
            bool isApart = found.TrueForAll(other => Vector2.Distance(other, spot) > room * 2);
            if (isApart && IsFree(spot, room * 0.6f) && suits(spot))
                found.Add(spot);
        }

        return found;
    }
}
