using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static class Valour
{
    private const float BareGroundRadius = 9.4f;

    private static readonly Vector2 MoundCentre = new(0, 20);
    private static readonly Paint Poppy = 0xA80C10;
    private static readonly Palette Daybreak = new(
        Stone: 0xA89C90,
        OtherStone: 0x888490,
        Rock: 0x80808A,
        Cover: 0x6C8444,
        Cloth: 0xA8242C,
        Paint.Glowing(0xFFC25A)
    );

    public static Site Build()
    {
        var site = new Site("valour", Daybreak, Polygon.Regular(sides: 14, radius: 16), seed: 23)
        {
            TerrainHeight = HeightAt,
        };
        site.AddTerrain(GroundPaintAt);
        AddStoneRing(site);
        AddMemorial(site);
        AddRowsOfSwords(site);
        AddCamp(site);
        AddMeadow(site);
        site.AddMountains(distance: 95, height: 14, foot: 0x4C6450, peak: 0x6C7C60);
        site.AddMountains(distance: 165, height: 52, foot: 0x5C5C88, peak: 0xB0A0B4);
        return site;
    }

    private static float HeightAt(Vector2 spot)
    {
        float away = spot.Length();
        float hills =
            (Noise(spot, size: 19, seed: 6) - 0.3f) * 4.5f * SmoothStep(20, 42, away) + 4 * SmoothStep(38, 90, away);
        return Land.GroundHeight + hills + 1.6f * SmoothStep(6, 2, Vector2.Distance(spot, MoundCentre));
    }

    private static float ShareOfEarthAt(Vector2 spot) =>
        SmoothStep(
            BareGroundRadius + 1.6f,
            BareGroundRadius - 2.6f,
            spot.Length() + Noise(spot, size: 2.6f, seed: 41) * 3.4f
        ) * (0.55f + 0.45f * Noise(spot, size: 3.4f, seed: 42));

    private static Paint GroundPaintAt(Vector2 spot) =>
        Blend(0x446838, 0x607C44, SmoothStep(0.35f, 0.65f, Noise(spot, size: 7, seed: 50)))
            .MixedWith(0x385C44, SmoothStep(0.55f, 0.75f, Noise(spot, size: 2.4f, seed: 51)) * 0.6f)
            .MixedWith(Blend(0x70604C, 0x84745C, Noise(spot, size: 1.6f, seed: 52)), ShareOfEarthAt(spot));

    private static void AddStoneRing(Site site)
    {
        site.AddPavingRings([1.5f, 2.1f, 2.9f], length: 1.2f, (ring, spot) =>
            ring == 1 && Noise(spot, size: 1.4f, seed: 44) > 0.62f
                ? null
                : site.RandomStonePaint() * (ring == 0 ? 0.7f : 0.85f)
        );
        site.Floor.AddEmblem("swords", Up(Land.InlayHeight), radius: 1.35f);
        var pathStones = Land.Flagstones(reach: 15, size: 0.95f)
            .Where(stone => stone.Centre is { Y: > 3.2f } && MathF.Abs(stone.Centre.X) < 1.3f);
        foreach (var stone in pathStones)
            site.AddPavingStone(stone.Inset(0.05f), site.RandomStonePaint() * 0.8f);
    }

    private static void AddMemorial(Site site)
    {
        site.BuildObstacle(MoundCentre, bearing: 0, () =>
        {
            foreach (float bearing in EvenBearings(count: 9, first: 12))
            {
                site.BuildAt(
                    Polar(bearing, 1.5f).AtHeight(-0.2f),
                    bearing,
                    () => site.AddRock(site.RandomFloat(0.8f, 1.2f)),
                    scale: 1.2f
                );
            }
            site.BuildAt(Up(-0.4f), bearing: 0, () => site.AddRock(1.3f), scale: 1.7f);
            site.BuildAt(Up(0.9f), bearing: 6, () => site.AddSword(Steel, Gold), scale: 4.2f);
        });
        site.BuildObstacleFacingCentre(bearing: 0, distance: 15.2f, () =>
            site.AddStairs(width: 3.2f, steps: 2, landing: 0.8f)
        );
        foreach (int side in BothSides)
            site.BuildObstacleFacingCentre(bearing: side * 9, distance: 15.8f, site.AddBrazier);

        // Don't turn the flagpoles, so that all flags wave in the same direction.
        foreach (var (number, bearing) in new[] { -38, -18, 15, 34 }.Index())
        {
            site.BuildObstacle(Polar(bearing, 15.2f), bearing: 0, () =>
                site.AddFlagpole($"flag{number}", height: 3.7f)
            );
        }
    }

    private static void AddRowsOfSwords(Site site)
    {
        Prop[] swords =
        [
            site.CreateProp("old_sword", () => site.AddSword(0x8C8C94, Timber)),
            site.CreateProp("rusty_sword", () => site.AddSword(0x8C6850, Iron)),
            site.CreateProp("helmed_sword", () =>
            {
                site.AddSword(0x9CA0AC, Gold);
                site.Shape.With(Iron).Ball(Up(1.62f), new(0.22f, 0.26f, 0.24f), sides: 8, bands: 4, lowest: 0);
            }),
        ];
        foreach (int side in BothSides)
        {
            foreach (var (row, reach) in EvenlySpaced(first: 16.2f, last: 21.6f, count: 4).Index())
            {
                var bearings = EvenlySpaced(first: 42 + row % 2 * 3, last: 84, count: 8)
                    .Select(bearing => side * bearing);
                foreach (float bearing in bearings)
                {
                    site.PlaceObstacle(
                        site.PickRandom(swords),
                        Polar(bearing, reach),
                        scale: site.RandomFloat(0.85f, 1.05f),
                        bearing: bearing + site.RandomFloat(-25, 25)
                    );
                }
            }
        }
    }

    private static void AddCamp(Site site)
    {
        site.BuildObstacleFacingCentre(bearing: -97, distance: 18.4f, () =>
            site.AddTent(cloth: 0xA8242C, stripe: 0xE0D4BC)
        );
        site.BuildObstacleFacingCentre(bearing: 98, distance: 18.6f, () =>
            site.AddTent(cloth: 0x2B4E92, stripe: 0xE0D4BC)
        );
        site.BuildObstacleFacingCentre(bearing: -112, distance: 16.8f, site.AddCratesAndBarrel);
        site.BuildObstacleFacingCentre(bearing: 112, distance: 17, site.AddCart);
        foreach (float bearing in (float[])[136, 158, 202, 224])
            site.BuildObstacleFacingCentre(bearing, distance: 16.5f, () => site.AddFence(5));
    }

    private static void AddMeadow(Site site)
    {
        AddTreesAndRocks(site);
        AddPoppiesAndGrass(site);
    }

    private static void AddTreesAndRocks(Site site)
    {
        var birch = site.CreateProps("birch", count: 2, () => site.AddTree(Plants.Green));
        var golden = site.CreateProp("golden_tree", () => site.AddTree(Plants.Golden));
        var birchSpots = site.RandomSpots(count: 44, nearest: 26, furthest: 56, room: 2.2f, spot =>
            !WouldHideMound(spot) && !Land.WouldHideFighters(spot, height: 6)
        );
        foreach (var spot in birchSpots)
        {
            site.PlaceObstacle(
                site.RandomFloat() < 0.75f ? site.PickRandom(birch) : golden,
                spot,
                scale: site.RandomFloat(0.9f, 1.4f)
            );
        }
        var rocks = site.CreateProps("rock", count: 2, () => site.AddRock(site.RandomFloat(0.6f, 0.95f)));
        var rockSpots = site.RandomSpots(count: 20, nearest: 16.6f, furthest: 40, room: 1.2f, spot =>
            !Land.WouldHideFighters(spot, height: 1)
        );
        foreach (var spot in rockSpots)
            site.PlaceObstacle(site.PickRandom(rocks), spot, scale: site.RandomFloat(0.5f, 1.2f));
    }

    private static void AddPoppiesAndGrass(Site site)
    {
        var poppies = site.CreateProps("poppies", count: 2, () => site.AddFlowers(Poppy, blooms: 8, heart: 0x24080C));
        var poppySpots = site.RandomSpots(count: 240, nearest: 8.5f, furthest: 26, room: 0.4f, spot =>
            ShareOfEarthAt(spot) < 0.15f && Noise(spot, size: 5, seed: 60) > 0.42f
        );
        foreach (var spot in poppySpots)
            site.PlaceOnSlope(site.PickRandom(poppies), spot, scale: site.RandomFloat(0.9f, 1.3f));

        var alwaysVisibleTufts = site.CreateProp("tufts", () =>
            site.AddGrass(root: 0x34542C, tip: 0x7C9444, radius: 0.6f, tufts: 12, height: 0.28f)
        );
        var tuftSpots = site.RandomSpots(count: 80, nearest: 9, furthest: 22, room: 0.7f, spot =>
            ShareOfEarthAt(spot) < 0.5f
        );
        foreach (var spot in tuftSpots)
            site.PlaceOnSlope(alwaysVisibleTufts, spot);

        var pebbles = site.CreateProp("pebbles", site.AddPebbles, isDetail: true);
        foreach (var spot in site.RandomSpots(count: 30, nearest: 3.5f, furthest: 12, room: 0.7f))
            site.PlaceOnSlope(pebbles, spot, scale: 0.7f);
        var grass = site.CreateProps(
            "grass",
            count: 2,
            () => site.AddGrass(root: 0x446434, tip: 0x98A858, radius: 1.15f, tufts: 40, height: 0.36f),
            isDetail: true
        );
        var grassSpots = site.RandomSpots(count: 480, nearest: 5, furthest: 28, room: 0.45f, spot =>
            ShareOfEarthAt(spot) < 0.45f
        );
        foreach (var spot in grassSpots)
            site.PlaceOnSlope(site.PickRandom(grass), spot, scale: site.RandomFloat(0.8f, 1.15f));
    }

    private static bool WouldHideMound(Vector2 spot) => MathF.Abs(spot.X) < 9 && spot.Y > 0;
}
