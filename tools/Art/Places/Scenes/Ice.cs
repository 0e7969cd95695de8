namespace Orvane.Art.Places;

/// <summary>
/// A frozen lake in a snowed-in pass, under a crystal as high as a tower; beside it a wyrm's ribs and a hunters' camp.
/// </summary>
internal static class Ice
{
    /// <summary>The radius of the clear ice in the middle, into which the shrine's keepers cut their sign.</summary>
    private const float Eye = 3.5f;

    private static readonly Paint CrystalRoot = Paint.Glowing(0x143C68, 0.04f);

    public static Site Compose()
    {
        var site = new Site("ice", Palette.Ice, Polygon.Regular(14, 16), seed: 23) { Height = Height };
        site.Terrain(Snow, cell: 0.95f);
        Lake(site);
        Shrine(site);
        site.PutFacing(-58, 18.2f, () => Ribs(site));
        site.PutFacing(60, 18, () => site.Tent(0x8A5E3C, 0xB89C74));
        site.PutFacing(50, 15.6f, site.Campfire);
        site.PutFacing(71, 16, site.Wares);
        Wilds(site);
        site.Mountains(70, 26, 0x34466C, 0xCAD8EE);
        site.Mountains(130, 62, 0x5A74A4, 0xD8E4F4);
        return site;
    }

    private static float OffShore(Vector2 spot) => spot.Length() - 7 - Noise(spot, 6, 4) * 7;

    private static float Height(Vector2 spot)
    {
        float away = spot.Length();
        float drifts = Noise(spot, 5, 2) * 1.1f * Ramp(16.5f, 21, away) + Noise(spot, 16, 3) * 7 * Ramp(24, 55, away);
        return float.Lerp(Land.Level - Land.Bed, 0.06f, Ramp(-1, 0.9f, OffShore(spot))) + drifts;
    }

    private static Paint Snow(Vector2 spot)
    {
        float blown = Noise(new(spot.X * 0.4f + spot.Y * 0.2f, spot.Y), 1.5f, 9);
        return Blend(0x84A4D8, 0xB0C8F0, Ramp(0.25f, 0.7f, blown * 0.6f + Noise(spot, 7, 10) * 0.4f));
    }

    private static void Lake(Site site)
    {
        foreach (var floe in Land.Flagstones(16, 2.1f).Where(floe => OffShore(floe.Middle) < 1.2f))
        {
            var deep = Blend(0x40628C, 0x5480A8, site.Roll());
            var ice = deep.Towards(0x8CACD4, Ramp(-5.5f, 1, OffShore(floe.Middle)) * site.Roll(0.7f, 1)) with
            {
                Gloss = 0.6f,
                Metal = 0.12f,
            };
            var fitted = floe.Cut(-Vector2.Normalize(floe.Middle), 0.1f - Eye).WithoutEdgesUnder(0.1f);
            if (fitted.Area > 0.15f)
                site.Slab(fitted, ice, joint: 0xB8D8FC);
        }

        Snowflake(site.Floor);
    }

    private static void Snowflake(Shape floor)
    {
        floor.Shaded(
            () => floor.Lathe(Up(0.025f), 48, (Eye + 0.15f, 0), (Eye * 0.6f, 0), (0, 0)),
            (point, _) => Blend(0x2C4C78, 0x5480A8, Ramp(1, Eye + 0.5f, point.Length())) with { Gloss = 0.6f }
        );
        floor.With(0x9CC4E8).Band(Up(Land.Inlay), Eye + 0.12f, 0.16f);
        foreach (float bearing in Around(6))
        {
            floor.Stroke(Polar(bearing, 0.5f).Lifted(Land.Inlay), Polar(bearing, 3.1f).Lifted(Land.Inlay), 0.13f);
            floor.Stroke(Polar(bearing, 0.9f).Lifted(Land.Inlay), Polar(bearing + 60, 0.9f).Lifted(Land.Inlay), 0.09f);
            foreach (var (from, side) in new[] { (1.5f, -1), (1.5f, 1), (2.3f, -1), (2.3f, 1) })
            {
                floor.Stroke(
                    Polar(bearing, from).Lifted(Land.Inlay),
                    (Polar(bearing, from) + Polar(bearing + side * 50, 1.3f / from)).Lifted(Land.Inlay),
                    0.09f
                );
            }
        }
    }

    private static void Shrine(Site site)
    {
        site.Put(new(0, 15.2f), 0, () => site.Stairs(6.4f, 3, 2));
        site.Put(new(0, 20), 20, () => site.Crystals(CrystalRoot, site.Palette.Accent, count: 9), scale: 4);
        site.Lamp(new(0, 2.5f, 16.5f), 0x50F0E0, 9, 0.45f, halo: 0);
        site.Fit("glitter", new(0, 3, 18));
        foreach (int side in BothSides)
        {
            site.PutFacing(side * 15, 16, () => site.Pillar(3.6f, isWhole: side > 0));
            site.PutFacing(side * 23, 15.4f, () => site.Banner());
            site.PutFacing(side * 31, 16.6f, () => site.Wall(3.6f, 2.3f, ruin: 0.7f));
            site.PutFacing(side * 104, 15.8f, () => site.Pillar(1.8f, isWhole: false));
        }
    }

    private static void Ribs(Site site)
    {
        var shape = site.Brush.With(Palette.Ivory);
        foreach (float x in Steps(-3.6f, 2.4f, 6))
        {
            float size = 1 - MathF.Abs(x + 0.2f) * 0.1f;
            foreach (int side in BothSides)
            {
                shape.Spike(
                    new(x, -0.5f, side * 1.3f),
                    new(x, 2.6f * size, side * 3 * size),
                    new(x + 0.3f, 4.4f * size, side * 0.35f),
                    0.3f,
                    0.22f,
                    Vector3.UnitX,
                    steps: 7,
                    sides: 6
                );
            }
        }

        shape.Placed(new(4.8f, -0.25f, -0.6f), Turns.Euler(0, 10, -12), 2.2f, () =>
            site.Skull(site.Palette.Accent, isHorned: true)
        );
    }

    private static void Wilds(Site site)
    {
        var crystals = site.Props("crystals", 2, () => site.Crystals(CrystalRoot, site.Palette.Accent));
        foreach (float bearing in (float[])[-150, -122, -90, -76, 40, 86, 120, 158, 187])
        {
            site.Plant(
                site.Pick(crystals),
                Polar(bearing, 16.2f),
                MathF.Abs(bearing) > 130 ? 0.55f : site.Roll(0.85f, 1.2f)
            );
        }
        foreach (var spot in site.Scatter(10, 22, 42, 2, spot => !Land.HidesPlay(spot, 5)))
            site.Plant(site.Pick(crystals), spot, site.Roll(1.2f, 2.4f));

        var crags = site.Props("crag", 3, () => site.Rock(site.Roll(1, 1.5f)));
        foreach (var spot in site.Scatter(22, 27, 46, 3.2f, spot => !Land.HidesPlay(spot, 8)))
            site.Plant(site.Pick(crags), spot, site.Roll(2, 4));
        var pines = site.Props("pine", 2, () => site.Pine(0x173E44, 0x2F6A62, site.Palette.Cover));
        foreach (
            var spot in site.Scatter(72, 19.5f, 58, 1.5f, spot =>
                !Land.HidesPlay(spot, 7) && MathF.Abs(BearingOf(spot)) > 9
            )
        )
        {
            site.Plant(site.Pick(pines), spot, site.Roll(0.8f, 1.45f));
        }
        foreach (var spot in site.Scatter(34, 16.2f, 25, 0.9f))
            site.Plant(site.Pick(crags), spot, site.Roll(0.3f, 0.85f));

        var pebbles = site.Prop("pebbles", site.Pebbles);
        foreach (var spot in site.Scatter(10, 10, 18, 1, spot => OffShore(spot) > 0.8f))
            site.Sow(pebbles, spot);
        var stalks = site.Prop(
            "stalks",
            () => site.Grass(0x6A6458, 0xB8A47C, radius: 0.45f, tufts: 6, height: 0.38f),
            isDetail: true
        );
        foreach (
            var spot in site.Scatter(70, 10, 24, 0.5f, spot => OffShore(spot) > 1.2f && Noise(spot, 4, 30) > 0.48f)
        )
        {
            site.Sow(stalks, spot);
        }
    }
}
