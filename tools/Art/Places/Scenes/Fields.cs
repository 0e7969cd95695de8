namespace Orvane.Art.Places;

/// <summary>
/// A ruined sun temple in autumn meadows, with a pond to the east, a mill to the west and the town's castle far ahead.
/// </summary>
internal static class Fields
{
    private const float Plaza = 8.6f;
    private const float PondLevel = -0.4f;

    private static readonly Vector2 Pond = new(23.5f, 9);
    private static readonly Vector2 Mill = new(-17, 43);

    public static Site Compose()
    {
        var site = new Site("fields", Palette.Fields, Polygon.Regular(14, 16), seed: 11) { Height = Height };
        site.Terrain(Turf);
        Water(site);
        Paving(site);
        Ruins(site);
        Farm(site);
        Woods(site);
        Meadow(site);
        site.Mountains(95, 15, 0x2C5038, 0x46703E);
        site.Mountains(165, 50, 0x24385C, 0x8898BC);
        site.Into(site.Horizon, () => site.At(new(30, 8, 112), 10, () => site.Castle(Houses.BlueRoof), 0.55f));
        return site;
    }

    private static float OffRoad(Vector2 spot) =>
        MathF.Abs(spot.X - 3 * MathF.Sin(spot.Y * 0.13f) * Ramp(12, 30, MathF.Abs(spot.Y + 4) - 8));

    private static float OffPond(Vector2 spot) => Vector2.Distance(spot, Pond) + (Noise(spot, 5, 8) - 0.5f) * 3;

    private static float Height(Vector2 spot)
    {
        float away = spot.Length();
        float hills =
            (Noise(spot, 17, 3) - 0.3f) * 5 * Ramp(19, 40, away)
            + 4 * Ramp(35, 90, away)
            + 2 * Ramp(14, 2, Vector2.Distance(spot, Mill));
        float land =
            Land.Level
            + hills * (0.55f + 0.45f * Ramp(1, 9, OffRoad(spot)))
            - Land.Bed * Ramp(Plaza + 0.8f, Plaza - 1.5f, away);
        return float.Lerp(
            land * Ramp(6, 13, OffPond(spot)) + Land.Level * Ramp(13, 6, OffPond(spot)),
            -1.2f,
            Ramp(6.6f, 3.2f, OffPond(spot))
        );
    }

    private static float Bareness(Vector2 spot)
    {
        float fray = Noise(spot, 2.5f, 31) * 2.2f;
        float trodden = MathF.Max(
            Ramp(Plaza + 0.6f + fray, Plaza - 0.2f, spot.Length()),
            Ramp(1.3f + fray, 0.9f, OffRoad(spot))
        );
        return MathF.Max(trodden, Ramp(6.8f, 5.6f, OffPond(spot)));
    }

    private static Paint Turf(Vector2 spot)
    {
        var grass = Blend(0x4C6C3A, 0x6C8442, Ramp(0.35f, 0.65f, Noise(spot, 7, 20)))
            .Towards(0x3E6040, Ramp(0.55f, 0.75f, Noise(spot, 2.4f, 23)) * 0.6f);
        grass = grass.Towards(0x888448, Ramp(0.58f, 0.72f, Noise(spot, 13, 27)) * 0.7f);
        var earth = Blend(0x72604A, 0x8C7A5C, Noise(spot, 1.6f, 33)).Towards(0x302820, Ramp(7.6f, 6.2f, spot.Length()));
        return grass.Towards(earth, Bareness(spot));
    }

    private static void Water(Site site)
    {
        const int cells = 18;
        site.Liquid.Sheet(cells, cells, (column, row) =>
        {
            var spot = Pond + new Vector2(column - cells / 2, row - cells / 2) * 0.85f;
            var water = Blend(0x5C9488, 0x24587C, Ramp(PondLevel + 0.1f, -1.2f, Height(spot)))
                .Towards(0x5890B0, Ramp(0.5f, 0.8f, Noise(spot, 1.5f, 9)));
            return site.Liquid.At(spot.Lifted(PondLevel), paint: water with { Gloss = 0.9f });
        });
        foreach (float bearing in Around(11))
        {
            var pad = (Pond + Polar(bearing + site.Roll(0, 30), site.Roll(2.2f, 4))).Lifted(PondLevel + 0.03f);
            site.Liquid.With(0x4C7C3C).Lathe(pad, 8, (site.Roll(0.2f, 0.38f), 0), (0, 0));
            if (site.Roll() < 0.4f)
                site.Liquid.With(0xE8A0B8).Star(pad + Up(0.05f), 6, 0.2f, 0.1f);
        }
    }

    private static void Paving(Site site)
    {
        site.PaveRings([2.1f, 2.6f, 3.8f, 5, 5.6f, 6.8f, 7.9f, 9], 1.45f, (ring, spot) =>
            ring >= 6 && Noise(spot, 2.5f, 40) > 1.34f - ring * 0.12f
                ? null
                : (site.AnyStone() * (ring is 1 or 4 ? 0.66f : 0.84f)).Towards(
                    site.Palette.Cover,
                    Ramp(0.5f, 0.8f, Noise(spot, 3, 41)) * ring * 0.07f
                )
        );
        site.Floor.With(0x987A44).Star(Up(Land.Inlay + 0.006f), 4, 1.95f, 0.5f);
        site.Floor.With(0x6E7382).Star(Up(Land.Inlay), 4, 1.45f, 0.6f, 45);
        foreach (var stone in Land.Flagstones(22, 1.05f).Where(stone => stone.Middle.Length() > 9.7f))
        {
            if (
                OffRoad(stone.Middle) < site.Roll(0.3f, 1.9f)
                || site.Roll() < 0.12f * Ramp(13, 9, stone.Middle.Length())
            )
            {
                site.Slab(stone.Shrunk(0.04f), site.AnyStone() * 0.82f);
            }
        }
    }

    private static void Ruins(Site site)
    {
        foreach (int side in BothSides)
        {
            site.Put(new(side * 2.7f, 15.9f), 0, () => site.Pillar(3.1f, radius: 0.62f));
            site.PutFacing(side * 19, 15.5f, () => site.Banner());
            site.PutFacing(side * 22, 16.9f, () => site.Wall(5, 3.6f, ruin: 0.5f));
            site.PutFacing(side * 36, 15.8f, () => site.Pillar(side < 0 ? 3.8f : 2.2f, isWhole: side < 0));
            site.PutFacing(side * 47, 15.2f, site.Lantern);
            site.PutFacing(side * 98, 15.8f, () => site.Pillar(side < 0 ? 1.7f : 3.4f, isWhole: side > 0));
            site.PutFacing(side * 118, 16, () => site.Wall(5.4f, 1.5f, ruin: 0.75f));
        }

        site.Arch(new(0, 3.55f, 15.9f), 2.2f, 1, 1.35f);
        site.Brush.Upright(new(0, 7.7f, 15.9f), () => SunDisc(site));
        site.PutFacing(-55, 16.4f, () => site.Wall(6.3f, 2.7f, ruin: 0.7f));
        site.PutFacing(-76, 15.8f, () => site.Pillar(3.6f));
        site.PutFacing(-87, 15.7f, site.Wares);
        site.PutFacing(58, 15.9f, site.FallenPillar);
        site.PutFacing(84, 16.2f, () => site.Wall(4.5f, 1.8f, ruin: 0.7f));
        var rubble = site.Props("rubble", 2, site.Rubble);
        foreach (var spot in site.Scatter(14, 15.8f, 19.5f, 0.8f, spot => Bareness(spot) < 0.2f))
            site.Plant(site.Pick(rubble), spot);
    }

    private static void SunDisc(Site site)
    {
        foreach (float roll in Around(2))
        {
            site.Brush.Placed(default, Turns.Euler(0, 0, roll), 1, () =>
            {
                site.Brush.With(Palette.Gold).Star(Up(0.04f), 12, 1.15f, 0.62f);
                site.Brush.With(Paint.Glowing(0xE08C2C, 0.15f)).Ball(default, new(0.5f, 0.22f, 0.5f), 12, 3, lowest: 0);
            });
        }
    }

    private static void Farm(Site site)
    {
        site.Put(Mill, -25, site.Windmill);
        site.Put(Mill + new Vector2(-8, 0), -15, () => site.House(5.5f, 1, 0xD6C8A8, 0xA8482C, showsGable: false));
        site.PutFacing(-138, 17, site.Cart);
        foreach (float bearing in (float[])[143, 162, 198])
            site.PutFacing(bearing, 16.6f, () => site.Fence(5));
        var stack = site.Prop("haystack", () =>
            site
                .Brush.With(0xA4884A)
                .Lathe(default, 9, (1, -0.4f), (1.15f, 0.5f), (0.9f, 1.3f), (0.4f, 1.85f), (0, 2.1f))
        );
        foreach (
            var spot in site.Scatter(5, 28, 42, 1.6f, spot => Vector2.Distance(spot, Mill) < 15 && OffRoad(spot) > 5)
        )
        {
            site.Plant(stack, spot, site.Roll(0.7f, 1));
        }
    }

    private static void Woods(Site site)
    {
        bool Suits(Vector2 spot, float height) =>
            OffRoad(spot) > 3.2f && OffPond(spot) > 6.5f && !Land.HidesPlay(spot, height);
        bool BlocksView(Vector2 spot) => BearingOf(spot) is > -30 and < -15 or > 8 and < 25 && spot.Length() > 20;

        var orange = site.Props("orange_tree", 2, () => site.Tree(Nature.Orange));
        Prop[] others =
        [
            site.Prop("golden_tree", () => site.Tree(Nature.Golden)),
            site.Prop("green_tree", () => site.Tree(Nature.Green)),
        ];
        var pine = site.Prop("pine", () => site.Pine(0x1F4A3A, 0x4F8A50));
        foreach (float bearing in (float[])[-104, -68, -42, 38, 53, 104])
            site.Plant(site.Pick(orange), Polar(bearing, site.Roll(19, 20.5f)), site.Roll(1, 1.25f));
        foreach (var spot in site.Scatter(46, 21, 52, 2.1f, spot => Suits(spot, 6) && !BlocksView(spot)))
            site.Plant(site.Pick(Noise(spot, 14, 60) > 0.5f ? orange : others), spot, site.Roll(0.9f, 1.4f));
        foreach (
            var spot in site.Scatter(60, 30, 80, 1.8f, spot =>
                Suits(spot, 8) && !BlocksView(spot) && Noise(spot, 18, 61) > 0.48f
            )
        )
        {
            site.Plant(pine, spot, site.Roll(1, 1.6f));
        }

        var rocks = site.Props("rock", 3, () => site.Rock(site.Roll(0.6f, 0.95f)));
        foreach (var spot in site.Scatter(26, 16.6f, 40, 1.3f, spot => Suits(spot, 1)))
            site.Plant(site.Pick(rocks), spot, site.Roll(0.5f, 1.3f));
        foreach (float bearing in Around(13))
        {
            site.Plant(
                site.Pick(rocks),
                Pond + Polar(bearing + site.Roll(0, 20), site.Roll(5.2f, 6.2f)),
                site.Roll(0.3f, 0.8f)
            );
        }
        Prop[] bushes =
        [
            site.Prop("bush", () => site.Bush(Nature.Green, berries: 0xD8443A)),
            site.Prop("autumn_bush", () => site.Bush(Nature.Golden with { Dark = Nature.Green.Dark })),
        ];
        foreach (var spot in site.Scatter(36, 16.4f, 25, 0.7f, spot => Suits(spot, 0.5f)))
            site.Plant(site.Pick(bushes), spot, site.Roll(0.8f, 1.3f));
    }

    private static void Meadow(Site site)
    {
        Prop[] flowers =
        [
            .. new Paint[] { 0xF0E8D0, 0xE8607C, 0x8C86F0 }.Select(
                (petals, i) => site.Prop($"flowers_{i}", () => site.Flowers(petals))
            ),
        ];
        foreach (
            var spot in site.Scatter(64, 10, 22, 0.45f, spot => Bareness(spot) < 0.2f && Noise(spot, 4, 70) > 0.5f)
        )
        {
            site.Sow(flowers[(int)(Noise(spot, 7, 71) * 7) % 3], spot);
        }

        // The only grass that the low quality levels keep.
        var tufts = site.Prop("tufts", () => site.Grass(0x2C4C2C, 0x6C8C40, radius: 0.6f, tufts: 12, height: 0.28f));
        foreach (var spot in site.Scatter(80, 10, 22, 0.7f, spot => Bareness(spot) < 0.5f))
            site.Sow(tufts, spot);
        var grass = site.Props(
            "grass",
            2,
            () => site.Grass(0x3C6032, 0x8CA64E, radius: 1.15f, tufts: 40, height: 0.34f),
            isDetail: true
        );
        foreach (
            var spot in site.Scatter(520, 10, 28, 0.45f, spot =>
                Around(3).All(bearing => Bareness(spot + Polar(bearing, 0.7f)) < 0.45f)
            )
        )
        {
            site.Sow(site.Pick(grass), spot, site.Roll(0.8f, 1.15f));
        }
        var reeds = site.Prop(
            "reeds",
            () => site.Grass(0x3F6A34, 0xA8A848, radius: 0.5f, tufts: 9, height: 1.1f),
            isDetail: true
        );
        foreach (var spot in site.Scatter(18, 17, 32, 0.35f, spot => OffPond(spot) is > 5 and < 5.9f))
            site.Sow(reeds, spot);
        var pebbles = site.Prop("pebbles", site.Pebbles, isDetail: true);
        foreach (var spot in site.Scatter(24, 9, 24, 0.8f, spot => Bareness(spot) > 0.5f))
            site.Sow(pebbles, spot, 0.8f);
    }
}
