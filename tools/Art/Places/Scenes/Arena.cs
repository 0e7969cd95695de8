using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// A ring of sand under full stands. Towards the camera they are left out, so that they never hide a fighter.
/// </summary>
internal static class Arena
{
    private const float Radius = 12;
    private const int Bays = 36;
    private const int Tiers = 5;
    private const float TierDepth = 1.15f,
        TierRise = 0.62f,
        WallHeight = 1.7f;

    private static readonly Paint Sand = 0xC4A36E;
    private static readonly Paint Blue = 0x2B4E92;
    private static readonly Paint Red = 0xB02A2C;

    public static Site Compose()
    {
        var site = new Site("arena", Palette.Town, Polygon.Regular(16, Radius - 0.3f), seed: 77)
        {
            Start = new(-4.8f, -3.6f),
        };
        Ring(site);
        Stands(site);
        Crowd(site);
        Camp(site);
        site.Mountains(150, 26, 0x8C9A78, 0xC8C4C0);
        return site;
    }

    private static bool IsOpen(float bearing) => bearing is > 120 and < 240;

    private static void Ring(Site site)
    {
        site.Terrain(spot =>
            spot.Length() > Radius + 1
                ? Blend(0x8C8468, 0x6F8448, Ramp(17, 26, spot.Length()))
                : Sand.Towards(0x9C7A4C, Noise(spot, 2.6f, 5) * 0.55f + Ramp(9, Radius + 1, spot.Length()) * 0.35f)
        );
        site.PaveRings([Radius, Radius + 1.2f, Radius + 2.4f, Radius + 3.6f, Radius + 4.8f], 1.7f, (_, _) =>
            site.AnyStone() * 0.85f
        );
        var chalk = site.Floor.With(0xE2D2AC);
        chalk.Band(Up(Land.Inlay), 2.7f, 0.12f, 48);
        chalk.Band(Up(Land.Inlay), 9.6f, 0.1f, 72);

        // Where the two begin. A ring of colour would read as a warning.
        foreach (int way in BothSides)
            chalk.Band(new(way * 4.8f, Land.Inlay, way * 3.6f), 1.05f, 0.12f, 28);

        site.Floor.With(0xA8824E).Star(Up(Land.Inlay), 8, 2.3f, 0.9f);

        var pebbles = site.Props("pebbles", 2, site.Pebbles, isDetail: true);
        foreach (var spot in site.Scatter(22, 7, Radius - 0.8f, 0.4f))
            site.Sow(site.Pick(pebbles), spot, site.Roll(0.5f, 0.9f));
    }

    private static void Stands(Site site)
    {
        static float Bay(float distance) => 2 * distance * MathF.Tan(MathF.PI / Bays) + 0.04f;
        const float front = Radius + 0.9f,
            back = front + (Tiers + 1) * TierDepth;
        var rail = site.Prop("balustrade", () => site.Balustrade(Bay(front)));
        var bay = site.Prop("bay", () =>
        {
            site.Wall(Bay(front), WallHeight);
            for (int tier = 1; tier <= Tiers; tier++)
            {
                float height = HeightOf(tier);
                site.Brush.With(site.Palette.Stone * (tier % 2 == 0 ? 0.92f : 0.8f))
                    .Block(
                        new(0, height / 2, tier * TierDepth - 0.2f),
                        new(Bay(front + (tier + 0.5f) * TierDepth), height, TierDepth)
                    );
            }

            site.At(new(0, 0, back - front - 0.4f), 0, () => site.Rampart(Bay(back), HeightOf(Tiers) + 1.4f));
        });
        foreach (var (index, bearing) in Around(Bays, 180f / Bays).Index())
        {
            site.Plant(IsOpen(bearing) ? rail : bay, Polar(bearing, front), 1, bearing);
            if (!IsOpen(bearing) && index % 2 == 0)
            {
                site.At(
                    Polar(bearing, back - 1.3f).Lifted(HeightOf(Tiers)),
                    bearing,
                    () => site.Banner(bearing > 180 ? Blue : Red),
                    1.3f
                );
            }
        }

        foreach (int way in BothSides)
        {
            foreach (float bearing in (float[])[20, 50, 80, 110])
                site.PutFacing(way * bearing, Radius + 0.25f, () => site.Banner(way < 0 ? Blue : Red));
            foreach (float bearing in (float[])[6, 65, 126, 160])
                site.PutFacing(way * bearing, Radius + 0.1f, site.Brazier);
            site.Turret(Polar(way * 119, back - 2.6f).Lifted(0), 2.4f, 5.4f, way < 0 ? Blue : Red);
        }
    }

    private static void Crowd(Site site)
    {
        const int seats = 6;
        const float apart = 0.92f;
        var rows = site.Crowd(
            seats,
            apart,
            Radius + 0.7f + 3 * TierDepth,
            Red,
            Blue,
            0x4E7A3C,
            0xD8C8A0,
            0xC88430,
            0x6A4488
        );
        for (int tier = 1; tier <= Tiers; tier++)
        {
            float distance = Radius + 0.7f + tier * TierDepth;
            int count = (int)(float.DegreesToRadians(224) * distance / (seats * apart));
            for (int row = 0; row < count; row++)
            {
                float bearing = (row + 0.5f) * 224 / count - 112;
                site.Hang(site.Pick(rows), Polar(bearing, distance).Lifted(HeightOf(tier)), 1, Turns.Euler(0, bearing));
            }
        }
    }

    /// <summary>
    /// Stands behind whoever ends a fight at the open side, farther out than the fight's camera ever is.
    /// </summary>
    private static void Camp(Site site)
    {
        foreach (int way in BothSides)
        {
            foreach (var (bearing, distance) in (ReadOnlySpan<(float, float)>)[(172, 33), (154, 35), (138, 32)])
            {
                site.PutFacing(way * bearing, distance, () => site.Tent(way < 0 ? Blue : Red, 0xE0D4BC), 1.5f);
                site.PutFacing(way * (bearing - 7), distance - 1, () => site.Banner(way < 0 ? Blue : Red), 1.6f);
            }
        }

        var trees = site.Props("tree", 2, () => site.Tree(Nature.Green, isFar: true));
        foreach (var spot in site.Scatter(20, 39, 52, 3.4f, spot => MathF.Abs(BearingOf(spot)) > 118))
            site.Plant(site.Pick(trees), spot, site.Roll(1.3f, 1.9f));
    }

    private static float HeightOf(int tier) => WallHeight - 0.9f + tier * TierRise;
}
