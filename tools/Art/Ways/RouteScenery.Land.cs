/*
 * Shapes and paints the ground around a route, together with the liquid or clouds below it.
 * AddLandAndLiquid starts the work: AddTerrainMesh lays out a grid, and a height method and a
 * paint method supply the values at its corners. Those methods build on shared measures: the
 * distance from the route and its landmarks, the share of a chasm, and a blend of nearby route
 * heights. Height and paint use the same ChasmShareAt, so bare rock appears where the land drops.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed partial class RouteScenery
{
    private void AddLandAndLiquid()
    {
        // Above the clouds there is no land mesh, because the clearings stand on platforms there.
        if (!IsAboveClouds)
        {
            AddTerrainMesh(site.Floor, cellSize: 1, spot =>
                site.Floor.VertexAt(spot.AtHeight(LandHeightAt(spot)), paint: LandPaintAt(spot))
            );
        }

        AddTerrainMesh(site.Liquid, cellSize: 1.7f, spot =>
            site.Liquid.VertexAt(spot.AtHeight(LiquidHeightAt(spot)), paint: LiquidPaintAt(spot))
        );
    }

    /// <summary>
    /// Negative inside the route. Without bridges, the middle of a bridge counts as outside, so a
    /// stream can pass below it.
    /// </summary>
    private float DistanceFromRoute(Vector2 spot, bool includesBridges = true)
    {
        float distance = route.Clearings.Min(clearing => clearing.DistanceOutside(spot));
        foreach (var passage in route.Passages)
        {
            if (includesBridges || !passage.IsBridge)
                distance = MathF.Min(distance, passage.DistanceOutside(spot));
        }

        return distance;
    }

    /// <summary>
    /// The appended maximum keeps Min from throwing if there is no landmark.
    /// </summary>
    private float DistanceFromLandmarks(Vector2 spot) =>
        route.LandmarkSpots.Select(landmark => landmark.DistanceOutside(spot)).Append(float.MaxValue).Min();

    /// <summary>
    /// Returns 0 on the land, 1 at the bottom of a chasm, and values in between on the slopes of the chasm.
    /// </summary>
    private float ChasmShareAt(Vector2 spot)
    {
        // The centre of this circle is 4.5 m from the cliff edge, so the circle reaches 2.5 m into
        // the clearing. The margin in the result keeps the clearing solid.
        float distanceFromChasm = Vector2.Distance(spot, route.ChasmCentre) - 7;
        foreach (var bridge in route.Passages.Where(passage => passage.IsBridge))
        {
            var fromBridge = bridge.DistanceFromCentre(spot);
            float unevenEdge = (Noise(spot, size: 6, seed: 4) - 0.5f) * 3;
            // The stream runs at right angles to the bridge. It is about 2.6 m wide on each side
            // of the bridge's middle, with uneven banks, and extends 34 m to the left and right.
            float distanceFromStream = MathF.Max(fromBridge.Along - 2.6f + unevenEdge, fromBridge.Across - 34);
            distanceFromChasm = MathF.Min(distanceFromChasm, distanceFromStream);
        }

        float distance = DistanceFromRoute(spot, includesBridges: false);
        float share = SmoothStep(0.6f, -0.8f, distanceFromChasm);
        if (style.HasIslands)
        {
            float offShore = SmoothStep(2, 3.6f, distance - Noise(spot, size: 4, seed: 5) * 2);
            // Up to 4 m from the route, the noise is multiplied by 0, so no islands rise there.
            // From 8 m on, noise above 0.56 leaves an island.
            float betweenIslands = SmoothStep(
                0.56f,
                0.48f,
                Noise(spot, size: 11, seed: 6) * SmoothStep(4, 8, distance)
            );
            share = MathF.Max(share, offShore * betweenIslands);
        }

        // Land stays solid up to this margin around clearings, paths and stairs. Near the cliff
        // edge, the chasm can begin 0.5 m outside and be complete at 1.7 m. At 6 m or more from
        // the cliff edge, it begins at 1.3 m.
        float solidMargin = float.Lerp(0.5f, 1.3f, SmoothStep(3.5f, 6, Vector2.Distance(spot, route.CliffEdge)));
        return share
            * SmoothStep(solidMargin, solidMargin + 1.2f, distance)
            * SmoothStep(0, 1.4f, DistanceFromLandmarks(spot));
    }

    private float LandHeightAt(Vector2 spot)
    {
        float distance = DistanceFromRoute(spot);
        if (IsAboveClouds)
            return distance < 1 ? route.HeightAt(spot) : RouteHeightNear(spot) - style.LiquidDepth;

        float smallHills = Noise(spot, size: 5, seed: 2) * 0.9f * SmoothStep(1.5f, 5, distance);
        float largeHills = Noise(spot, size: 16, seed: 3) * 4 * SmoothStep(9, 36, distance);
        float hills = (smallHills + largeHills) * SmoothStep(-0.5f, 2, DistanceFromLandmarks(spot));
        float ground = RouteHeightNear(spot) + Land.GroundHeight - (style.IsWalled ? Land.PavingDepth : 0.02f);
        // The bottom is an absolute height, 0.7 m below the liquid, so the liquid covers it
        // however high the route is nearby.
        return float.Lerp(ground + hills, -style.LiquidDepth - 0.7f, ChasmShareAt(spot));
    }

    private float RouteHeightNear(Vector2 spot)
    {
        float sum = 0;
        float weights = 0;
        foreach (var clearing in route.Clearings)
            AddToAverage(clearing.DistanceOutside(spot), clearing.Height);
        foreach (var passage in route.Passages)
        {
            float along = passage.DistanceAlong(spot);
            float height = passage.HeightAt(along, withArch: false);

            // Lower the land below stairs. Otherwise, the land would be visible between the steps.
            if (passage.Rise != 0)
            {
                // Stairs of 8.5 m have their SlopeEnd at 7.3 m, so the land below them is lowered
                // by the full 0.25 m between 2.6 and 6.9 m.
                float stairsShare =
                    SmoothStep(1.6f, 2.6f, along) * SmoothStep(passage.SlopeEnd + 0.6f, passage.SlopeEnd - 0.4f, along);
                height -= 0.25f * stairsShare;
            }

            AddToAverage(passage.DistanceOutside(spot), height);
        }

        return sum / weights;

        void AddToAverage(float distance, float height)
        {
            // The nearest part of the route dominates, but heights blend without a jump. Up to 0.9
            // m away, the weight is 1 / 0.15³, about 296. At 2.9 m, it is 1 / 2.15³, about 0.1.
            // Adding 0.15 prevents a division by zero.
            float weight = 1 / MathF.Pow(MathF.Max(distance - 0.9f, 0) + 0.15f, 3);
            sum += weight * height;
            weights += weight;
        }
    }

    /// <summary>
    /// Returns 1 on the track, which is the bare ground where people walk from clearing to clearing. Returns 0 beside
    /// the track, and values in between at its edges.
    /// </summary>
    private float TrackShareAt(Vector2 spot)
    {
        var distancesFromTracks = route.Clearings.Zip(route.Clearings.Skip(1), (from, to) =>
            DistanceFromLine(from.Centre, to.Centre)
        );
        var distancesFromClearings = route.Clearings.Select(clearing =>
            Vector2.Distance(spot, clearing.Centre) - clearing.Radius * 0.4f
        );
        // An arena has no lines between clearings, but its one clearing still gives Min a value.
        float distance = distancesFromTracks.Concat(distancesFromClearings).Min();
        return SmoothStep(1.4f + Noise(spot, size: 2.5f, seed: 31) * 2, 0.8f, distance);

        float DistanceFromLine(Vector2 from, Vector2 to)
        {
            var line = to - from;
            float share = Math.Clamp(Vector2.Dot(spot - from, line) / line.LengthSquared(), 0, 1);
            return Vector2.Distance(spot, from + line * share);
        }
    }

    private Paint LandPaintAt(Vector2 spot)
    {
        float turfNoise = Noise(spot, size: 7, seed: 20) * 0.6f + Noise(spot, size: 2, seed: 23) * 0.4f;
        var turf = style.Turf.Dark.MixedWith(style.Turf.Light, SmoothStep(0.3f, 0.7f, turfNoise));
        var track = style.TrackPaint * (0.85f + 0.3f * Noise(spot, size: 1.6f, seed: 33));
        var rock = style.Palette.Rock * (0.6f + 0.4f * Noise(spot, size: 1.2f, seed: 34));
        float chasmShare = ChasmShareAt(spot);
        // The order matters: rock covers turf and track, and the dark liquid colour covers rock.
        // The share of rock reaches 1 at a chasm share of just 0.2.
        return turf.MixedWith(track, TrackShareAt(spot))
            .MixedWith(rock, chasmShare * 5)
            .MixedWith(style.Liquid.Dark, SmoothStep(0.5f, 1, chasmShare));
    }

    private float LiquidHeightAt(Vector2 spot)
    {
        float clouds = IsAboveClouds ? Noise(spot, size: 9, seed: 2) * 4 - 2 : 0;
        return -style.LiquidDepth + clouds;
    }

    private Paint LiquidPaintAt(Vector2 spot)
    {
        // Clouds use the same noise here as in LiquidHeightAt, so the light paint lies on their
        // crests.
        float noise = Noise(spot, size: IsAboveClouds ? 9 : 3.2f, seed: 2);
        return style.Liquid.Dark.MixedWith(style.Liquid.Light, SmoothStep(0.3f, 0.72f, noise));
    }

    private void AddTerrainMesh(Shape shape, float cellSize, Func<Vector2, Vertex> cornerAt)
    {
        const int largeCellsAtEachEdge = 10;
        int smallColumns = (int)(extent.X / cellSize);
        int smallRows = (int)(extent.Y / cellSize);
        int columns = smallColumns + largeCellsAtEachEdge;
        int rows = smallRows + largeCellsAtEachEdge;
        var corners = new Vertex?[columns * 2 + 1, rows * 2 + 1];
        // Stores each corner, so that a repeated request for it returns the same vertex instead of
        // creating another.
        shape.Sheet(columns * 2, rows * 2, (column, row) => corners[column, row] ??= cornerAt(SpotOf(column, row)));

        Vector2 SpotOf(int column, int row)
        {
            var gridSpot = new Vector2(LineAt(column - columns, smallColumns), LineAt(row - rows, smallRows));
            var randomOffset = new Vector2(CellRandom(column, row, 1) - 0.5f, CellRandom(column, row, 2) - 0.5f);
            return gridSpot + randomOffset * cellSize * 0.3f;
        }

        float LineAt(int index, int smallCells)
        {
            int distance = Math.Abs(index);
            // The outer cells grow, so that ten of them reach far out. The first adds 0.4 m, and
            // by the tenth the extra distance is 0.4 * 10^2.3, about 80 m.
            float extraDistance = 0.4f * MathF.Pow(Math.Max(distance - smallCells, 0), 2.3f);
            return MathF.Sign(index) * (distance * cellSize + extraDistance);
        }
    }
}
