using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The arena has no stands in the south, because they would hide the fighters from the camera.</summary>
internal static class Arena
{
    private const float Radius = 12;
    private const int SectionCount = 36;
    private const int Tiers = 5;
    private const float TierDepth = 1.15f;
    private const float TierRise = 0.62f;
    private const float WallHeight = 1.7f;

    private static readonly Paint Sand = 0xC4A36E;
    private static readonly Paint Blue = 0x2B4E92;
    private static readonly Paint Red = 0xB02A2C;

    public static Site Build()
    {
        var site = new Site("arena", Palette.Town, Polygon.Regular(sides: 16, radius: Radius - 0.3f), seed: 77)
        {
            Start = new(-4.8f, -3.6f),
        };
        AddFloor(site);
        AddStands(site);
        AddSpectators(site);
        AddTentsOutside(site);
        site.AddMountains(distance: 150, height: 26, foot: 0x8C9A78, peak: 0xC8C4C0);
        return site;
    }

    private static bool IsTowardsCamera(float bearing) => bearing is > 120 and < 240;

    private static void AddFloor(Site site)
    {
        site.AddTerrain(
            spot =>
                spot.Length() > Radius + 1
                    ? Blend(0x8C8468, 0x6F8448, SmoothStep(17, 26, spot.Length()))
                    : Sand.MixedWith(
                        0x9C7A4C,
                        Noise(spot, size: 2.6f, seed: 5) * 0.55f + SmoothStep(9, Radius + 1, spot.Length()) * 0.35f
                    ),
            cell: 1.1f
        );
        site.AddPavingRings([Radius, Radius + 1.2f, Radius + 2.4f], length: 1.7f, (_, _) =>
            site.RandomStonePaint() * 0.85f
        );
        var marks = site.Floor.With(0xE2D2AC);
        marks.FlatRing(Up(Land.InlayHeight), radius: 2.7f, width: 0.12f, sides: 48);
        marks.FlatRing(Up(Land.InlayHeight), radius: 9.6f, width: 0.1f, sides: 72);

        // The starting positions have white rings, because coloured rings on the ground warn of attacks.
        foreach (int side in BothSides)
            marks.FlatRing(new(side * 4.8f, Land.InlayHeight, side * 3.6f), radius: 1.05f, width: 0.12f, sides: 28);

        site.Floor.With(0xA8824E).FlatStar(Up(Land.InlayHeight), rays: 8, outer: 2.3f, inner: 0.9f);

        var pebbles = site.CreateProps("pebbles", count: 2, site.AddPebbles, isDetail: true);
        foreach (var spot in site.RandomSpots(count: 22, nearest: 7, furthest: Radius - 0.8f, room: 0.4f))
            site.PlaceOnSlope(site.PickRandom(pebbles), spot, scale: site.RandomFloat(0.5f, 0.9f));
    }

    private static void AddStands(Site site)
    {
        const float front = Radius + 0.9f;
        const float back = front + (Tiers + 1) * TierDepth;

        var railSection = site.CreateProp("balustrade", () => site.AddBalustrade(SectionWidthAt(front)));
        var standSection = site.CreateProp("bay", () =>
        {
            site.AddWall(length: SectionWidthAt(front), WallHeight);
            for (int tier = 1; tier <= Tiers; tier++)
            {
                float height = SeatHeight(tier);
                site.Shape.With(site.Palette.Stone * (tier % 2 == 0 ? 0.92f : 0.8f))
                    .Box(
                        new(0, height / 2, tier * TierDepth - 0.2f),
                        new(SectionWidthAt(front + (tier + 0.5f) * TierDepth), height, TierDepth)
                    );
            }

            site.BuildAt(new(0, 0, back - front - 0.4f), bearing: 0, () =>
                site.AddPaintedWall(length: SectionWidthAt(back), height: SeatHeight(Tiers) + 1.4f)
            );
        });
        foreach (var (index, bearing) in EvenBearings(SectionCount, first: 180f / SectionCount).Index())
        {
            site.PlaceObstacle(
                IsTowardsCamera(bearing) ? railSection : standSection,
                Polar(bearing, front),
                scale: 1,
                bearing
            );
            if (!IsTowardsCamera(bearing) && index % 2 == 0)
            {
                site.BuildAt(
                    Polar(bearing, back - 1.3f).AtHeight(SeatHeight(Tiers)),
                    bearing,
                    () => site.AddBanner(bearing > 180 ? Blue : Red),
                    scale: 1.3f
                );
            }
        }

        foreach (int side in BothSides)
        {
            foreach (float bearing in (float[])[20, 50, 80, 110])
            {
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: Radius + 0.25f, () =>
                    site.AddBanner(side < 0 ? Blue : Red)
                );
            }
            foreach (float bearing in (float[])[6, 65, 126, 160])
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: Radius + 0.1f, site.AddBrazier);
            site.AddTurret(
                Polar(side * 119, back - 2.6f).AtHeight(0),
                radius: 2.4f,
                height: 5.4f,
                side < 0 ? Blue : Red
            );
        }
    }

    private static float SectionWidthAt(float distanceFromCentre) =>
        2 * distanceFromCentre * MathF.Tan(MathF.PI / SectionCount) + 0.04f;

    private static void AddSpectators(Site site)
    {
        const int seats = 6;
        const float seatWidth = 0.92f;
        var rows = site.CreateSpectatorRows(seats, seatWidth, distance: Radius + 0.55f + 3 * TierDepth);
        for (int tier = 1; tier <= Tiers; tier++)
        {
            float distance = Radius + 0.55f + tier * TierDepth;
            int count = (int)(float.DegreesToRadians(224) * distance / (seats * seatWidth));
            for (int row = 0; row < count; row++)
            {
                float bearing = (row + 0.5f) * 224 / count - 112;
                site.PlaceProp(
                    site.PickRandom(rows),
                    Polar(bearing, distance).AtHeight(SeatHeight(tier)),
                    scale: 1,
                    Turns.Euler(pitch: 0, yaw: bearing)
                );
            }
        }
    }

    private static void AddTentsOutside(Site site)
    {
        foreach (int side in BothSides)
        {
            foreach (var (bearing, distance) in (ReadOnlySpan<(float, float)>)[(172, 33), (154, 35), (138, 32)])
            {
                site.BuildObstacleFacingCentre(
                    bearing: side * bearing,
                    distance,
                    () => site.AddTent(side < 0 ? Blue : Red, 0xE0D4BC),
                    scale: 1.5f
                );
                site.BuildObstacleFacingCentre(
                    bearing: side * (bearing - 7),
                    distance: distance - 1,
                    () => site.AddBanner(side < 0 ? Blue : Red),
                    scale: 1.6f
                );
            }
        }

        var trees = site.CreateProps("tree", count: 2, () => site.AddTree(Plants.Green, isFar: true));
        var treeSpots = site.RandomSpots(count: 20, nearest: 39, furthest: 52, room: 3.4f, spot =>
            MathF.Abs(BearingOf(spot)) > 118
        );
        foreach (var spot in treeSpots)
            site.PlaceObstacle(site.PickRandom(trees), spot, scale: site.RandomFloat(1.3f, 1.9f));
    }

    private static float SeatHeight(int tier) => WallHeight - 0.9f + tier * TierRise;
}
