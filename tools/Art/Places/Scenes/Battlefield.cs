namespace Orvane.Art.Places;

internal static class Battlefield
{
    private const float CircleRadius = 8.4f;
    private const float CampDistance = 30;

    private static readonly Vector2 TerrainStretch = new(2, 1);
    private static readonly Vector2 GroundRadii = new(36, 11.5f);
    private static readonly Paint Blue = 0x2450A4;
    private static readonly Paint Red = 0xA4242A;
    private static readonly Paint Canvas = 0xC4B89C;

    public static Site Build()
    {
        var outline = new Polygon([
            .. Polygon.Regular(sides: 20, radius: 1).Corners.Select(corner => corner * GroundRadii),
        ]);
        var site = new Site("battlefield", Palette.Fields, outline, seed: 32)
        {
            TerrainHeight = HeightAt,
            Start = new(-CampDistance, 0),
        };
        Land.AddTerrainMesh(site.Floor, cell: 0.7f, spot =>
            site.Floor.VertexAt(
                (spot * TerrainStretch).AtHeight(HeightAt(spot * TerrainStretch)),
                paint: GroundPaintAt(spot * TerrainStretch)
            )
        );
        AddStoneCircle(site);
        AddCamp(site, side: -1, Blue);
        AddCamp(site, side: 1, Red);
        AddWoods(site);
        AddHeath(site);
        site.AddMountains(distance: 98, height: 17, foot: 0x3A4836, peak: 0x5E6840);
        site.AddMountains(distance: 165, height: 50, foot: 0x34345C, peak: 0xA090B0);
        return site;
    }

    /// <summary>
    /// Approximate distance to the walkable ground in metres. Negative for positions on the walkable ground.
    /// </summary>
    private static float DistanceBeyondGround(Vector2 spot) =>
        ((spot / (GroundRadii + new Vector2(4, 1))).Length() - 1) * 15;

    private static float DistanceFromCamp(Vector2 spot) =>
        Vector2.Distance(new(MathF.Abs(spot.X), spot.Y), new(CampDistance, 0));

    private static float HeightAt(Vector2 spot) =>
        Land.GroundHeight
        + Noise(spot, size: 15, seed: 5)
            * 4.5f
            * SmoothStep(4, 22, DistanceBeyondGround(spot))
            * SmoothStep(-30, 4, spot.Y)
        - Land.PavingDepth * SmoothStep(CircleRadius + 0.8f, CircleRadius - 1.5f, spot.Length());

    private static float ShareOfEarthAt(Vector2 spot)
    {
        float fray = Noise(spot, size: 2.8f, seed: 31) * 2.4f;
        float road =
            SmoothStep(1.8f + fray, 1.2f, MathF.Abs(spot.Y - MathF.Sin(spot.X * 0.21f)))
            * SmoothStep(CampDistance + 4, CampDistance, MathF.Abs(spot.X));
        return MathF.Max(
            road,
            MathF.Max(
                SmoothStep(CircleRadius + 0.8f + fray, CircleRadius, spot.Length()),
                SmoothStep(5 + fray, 4, DistanceFromCamp(spot))
            )
        );
    }

    private static Paint GroundPaintAt(Vector2 spot)
    {
        var grass = Blend(0x506638, 0x767C40, SmoothStep(0.35f, 0.65f, Noise(spot, size: 7, seed: 20)))
            .MixedWith(0x5E4C4C, SmoothStep(0.6f, 0.78f, Noise(spot, size: 4, seed: 23)) * 0.55f);
        var earth = Blend(0x66543F, 0x847054, Noise(spot, size: 1.8f, seed: 33))
            .MixedWith(0x302820, SmoothStep(CircleRadius - 1, CircleRadius - 2.4f, spot.Length()));
        return grass.MixedWith(earth, ShareOfEarthAt(spot));
    }

    private static void AddStoneCircle(Site site)
    {
        site.AddPavingRings([2.2f, 2.8f, 4, 5.2f, 6.4f, 7, CircleRadius], length: 1.4f, (ring, spot) =>
            ring is 1 or 5
                ? (site.RandomStonePaint() * 0.6f).MixedWith(spot.X < 0 ? Blue : Red, 0.6f)
                : site.RandomStonePaint() * 0.78f
        );

        // Don't paint the star golden, because a golden giant appears on it, and would be hard to see.
        site.Floor.With(0x5C6478).FlatStar(Up(Land.InlayHeight), rays: 8, outer: 2, inner: 0.9f);
        foreach (int side in BothSides)
        {
            site.BuildObstacleFacingCentre(bearing: side * 13, distance: 13, () =>
                site.AddObelisk(Paint.Glowing(side < 0 ? 0x3C8CF0 : 0xF03C28, glow: 0.5f))
            );
            site.BuildObstacleFacingCentre(bearing: side * 31, distance: 14.2f, () =>
                site.AddPillar(height: side < 0 ? 3.6f : 2.4f, isWhole: side < 0)
            );
            site.BuildObstacleFacingCentre(bearing: side * 23, distance: 12.6f, site.AddBrazier);
            site.BuildObstacleFacingCentre(bearing: side * 160, distance: 13.4f, () =>
                site.AddWall(length: 4.4f, height: 1.1f, ruin: 0.8f)
            );
        }

        site.BuildObstacle(new(0, 15.5f), bearing: 0, () => site.AddWall(length: 9, height: 3.4f, ruin: 0.55f));
    }

    private static void AddCamp(Site site, int side, Paint colour)
    {
        Vector2 Spot(float away, float north) => new(side * away, north);
        site.AddPavingRings(
            [0.1f, 1.3f, 2.4f, 2.9f],
            length: 1.2f,
            (ring, _) => (site.RandomStonePaint() * 0.7f).MixedWith(colour, ring == 2 ? 0.75f : 0.1f),
            Spot(CampDistance, north: 0)
        );
        Vector2[] tents =
        [
            Spot(away: 26, north: 10.6f),
            Spot(away: 31, north: 8.8f),
            Spot(away: 35.6f, north: 6),
            Spot(away: 46, north: 2),
        ];
        foreach (var spot in tents)
        {
            site.BuildObstacle(
                spot,
                bearing: side * 20,
                () => site.AddTent(colour, Canvas),
                scale: site.RandomFloat(1, 1.15f)
            );
        }
        Vector2[] banners =
        [
            Spot(away: 28.4f, north: 7.3f),
            Spot(away: 33.4f, north: 4.8f),
            Spot(away: 22.5f, north: 9.4f),
            Spot(away: 15, north: 11),
        ];
        foreach (var spot in banners)
            site.BuildObstacle(spot, bearing: 0, () => site.AddBanner(colour));

        site.BuildObstacle(Spot(away: 26.5f, north: 4.6f), bearing: 0, site.AddCampfire);
        site.BuildObstacle(Spot(away: 37, north: -3.4f), bearing: side * 60, site.AddCratesAndBarrel);
        site.BuildObstacle(Spot(away: 31, north: -8), bearing: side * 70, site.AddCart);
        site.BuildObstacle(Spot(away: 19, north: 11.2f), bearing: side * 8, () => site.AddFence(5));
        site.BuildObstacle(Spot(away: 24.5f, north: -9.4f), bearing: side * -16, () => site.AddFence(5));
        site.BuildObstacle(Spot(away: 18, north: -10.9f), bearing: side * -9, () => site.AddFence(4));
        var bones = site.CreateProp($"bones_{side + 1}", site.AddBones);
        Vector2[] boneSpots = [Spot(away: 12, north: -5), Spot(away: 18, north: 6), Spot(away: 20, north: -6.5f)];
        foreach (var spot in boneSpots)
            site.PlaceOnSlope(bones, spot);

        Vector2[] swords =
        [
            Spot(away: 11.5f, north: 11.4f),
            Spot(away: 13, north: -11.2f),
            Spot(away: 17, north: 10.6f),
        ];
        foreach (var spot in swords)
        {
            site.BuildObstacle(spot, bearing: site.RandomFloat(0, 60), () =>
                site.BuildAt(Up(0.9f), bearing: 0, () => site.AddSword(Palette.Steel, colour), scale: 0.9f)
            );
        }
    }

    private static void AddWoods(Site site)
    {
        var pine = site.CreateProp("pine", () => site.AddPine(dark: 0x1F4236, light: 0x4A7848));
        Prop[] trees =
        [
            pine,
            pine,
            site.CreateProp("golden_tree", () => site.AddTree(Plants.Golden)),
            site.CreateProp("dead_tree", () => site.AddDeadTree(bark: 0x4A3C34, tips: 0x7C6C58)),
        ];
        var treeSpots = site.RandomSpots(count: 90, nearest: 17, furthest: 62, room: 1.8f, spot =>
            DistanceBeyondGround(spot) is > 4 and < 30 && spot.Y > -2
        );
        foreach (var spot in treeSpots)
            site.PlaceObstacle(site.PickRandom(trees), spot, scale: site.RandomFloat(0.9f, 1.4f));

        var rocks = site.CreateProps("rock", count: 3, () => site.AddRock(site.RandomFloat(0.6f, 0.95f)));
        var rockSpots = site.RandomSpots(count: 36, nearest: 13, furthest: 46, room: 1.2f, spot =>
            DistanceBeyondGround(spot) is > 1 and < 9
        );
        foreach (var spot in rockSpots)
            site.PlaceObstacle(site.PickRandom(rocks), spot, scale: site.RandomFloat(0.5f, 1.2f));

        var bush = site.CreateProp("bush", () => site.AddBush(Plants.Golden with { Dark = Plants.Green.Dark }));
        var bushSpots = site.RandomSpots(count: 44, nearest: 13, furthest: 46, room: 0.7f, spot =>
            DistanceBeyondGround(spot) is > 0.3f and < 6
        );
        foreach (var spot in bushSpots)
            site.PlaceObstacle(bush, spot, scale: site.RandomFloat(0.8f, 1.3f));
    }

    private static void AddHeath(Site site)
    {
        bool Grows(Vector2 spot) =>
            DistanceBeyondGround(spot) < 6
            && EvenBearings(3).All(bearing => ShareOfEarthAt(spot + Polar(bearing, 0.7f)) < 0.45f);
        var heather = site.CreateProp("heather", () => site.AddFlowers(0xB07CC8));
        var heatherSpots = site.RandomSpots(count: 70, nearest: 9, furthest: 42, room: 0.5f, spot =>
            Grows(spot) && Noise(spot, size: 4, seed: 23) > 0.55f
        );
        foreach (var spot in heatherSpots)
            site.PlaceOnSlope(heather, spot);

        var tufts = site.CreateProp("tufts", () =>
            site.AddGrass(root: 0x34482C, tip: 0x7C8840, radius: 0.6f, tufts: 12, height: 0.28f)
        );
        foreach (var spot in site.RandomSpots(count: 110, nearest: 9, furthest: 42, room: 0.7f, Grows))
            site.PlaceOnSlope(tufts, spot);
        var grass = site.CreateProps(
            "grass",
            count: 2,
            () => site.AddGrass(root: 0x465C32, tip: 0x9CA050, radius: 1.15f, tufts: 40, height: 0.32f),
            isDetail: true
        );
        foreach (var spot in site.RandomSpots(count: 480, nearest: 9, furthest: 46, room: 0.55f, Grows))
            site.PlaceOnSlope(site.PickRandom(grass), spot, scale: site.RandomFloat(0.8f, 1.15f));
        var pebbles = site.CreateProp("pebbles", site.AddPebbles, isDetail: true);
        var pebbleSpots = site.RandomSpots(count: 30, nearest: 9, furthest: 35, room: 0.8f, spot =>
            ShareOfEarthAt(spot) > 0.5f && DistanceFromCamp(spot) > 3.6f
        );
        foreach (var spot in pebbleSpots)
            site.PlaceOnSlope(pebbles, spot, scale: 0.8f);
    }
}
