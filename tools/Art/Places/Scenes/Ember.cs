namespace Orvane.Art.Places;

/// <summary>
/// An island of cracked basalt in a lava lake, with a horned gate to the north and the volcano behind it.
/// </summary>
internal static class Ember
{
    private const float LavaLevel = -0.55f;
    private const float Crust = 15.4f;

    private static readonly Paint Heat = Paint.Glowing(0xD8380C, 0.45f);

    public static Site Compose()
    {
        var site = new Site("ember", Palette.Ember, Polygon.Regular(14, 15.6f), seed: 31) { Height = Height };
        site.Terrain(Ash, cell: 1);
        Land.Spread(site.Liquid, 1.4f, spot => site.Liquid.At(spot.Lifted(LavaLevel), paint: Lava(spot)));
        Slag(site);
        Plates(site);
        Gate(site);
        Wastes(site);
        Volcano(site, new(-38, -2, 100));
        site.Mountains(115, 30, 0x1C1828, 0x38304A);
        foreach (float bearing in Around(6, 30))
        {
            site.Lamp(Polar(bearing, 19.5f).Lifted(1.2f), 0xFF6A28, 9, 1.1f, halo: 0);
            site.Fit("lava", Polar(bearing + 10, 20.5f).Lifted(LavaLevel));
        }

        return site;
    }

    private static float Height(Vector2 spot)
    {
        float away = spot.Length();
        float shore = away - Noise(spot, 5, 2) * 3.5f;
        float island = MathF.Max(Ramp(17.6f, 15.4f, shore), Ramp(5.5f, 3.5f, MathF.Abs(spot.X)) * Ramp(0, 5, spot.Y));
        float beyond = Ramp(0.36f, 0.5f, Noise(spot, 15, 5) + Ramp(25, 70, away) * 0.12f) * Ramp(20.5f, 25, shore);
        float level = Land.Level - Land.Bed * Ramp(Crust + 0.5f, Crust - 1.5f, away);
        return float.Lerp(-1.3f, level, MathF.Max(island, beyond))
            + beyond * Noise(spot, 9, 6) * 4 * Ramp(24, 50, away);
    }

    private static Paint Ash(Vector2 spot) =>
        Blend(0x383544, 0x524E5E, Noise(spot, 3, 8)).Towards(Heat, Ramp(-0.15f, -1.1f, Height(spot)));

    private static Paint Lava(Vector2 spot)
    {
        float flow = Noise(spot, 2.6f, 12);
        return Blend(Paint.Glowing(0x8A1406, 0.3f), Paint.Glowing(0xF02C0A, 0.55f), Ramp(0.25f, 0.5f, flow))
            .Towards(Paint.Glowing(0xFF5014, 0.7f), Ramp(0.5f, 0.75f, flow));
    }

    private static void Slag(Site site)
    {
        var floes = Land.Flagstones(30, 1.25f)
            .Where(floe => Height(floe.Middle) < -0.9f && Noise(floe.Middle, 4, 13) > site.Roll(0.36f, 0.62f));
        foreach (var floe in floes.Select(floe => floe.Shrunk(site.Roll(0.04f, 0.2f))))
        {
            var heart = site.Liquid.At(floe.Middle.Lifted(LavaLevel + 0.14f), paint: 0x2C1C24) with
            {
                Normal = Vector3.UnitY,
            };
            Corner Rim(Vector2 spot) =>
                heart with
                {
                    Position = spot.Lifted(LavaLevel + 0.05f),
                    Paint = Paint.Glowing(0x58140C, 0.15f),
                };
            foreach (var (from, to) in floe.Edges)
                site.Liquid.Triangle(heart, Rim(from), Rim(to));
        }
    }

    private static void Plates(Site site)
    {
        const float seal = 3.6f;
        site.PaveRings([1.5f, 2.6f, seal], 1.5f, (ring, _) => site.AnyStone() * (ring == 1 ? 0.75f : 1));
        site.Into(site.Floor, () =>
        {
            site.Floor.With(Heat).Band(Up(Land.Inlay), 2.6f, 0.08f);
            site.Floor.Star(Up(Land.Inlay), 7, 1.25f, 0.45f);
            foreach (float bearing in Around(12))
                site.Rune(Polar(bearing, 2.05f).Lifted(Land.Inlay), bearing, 0.65f);
        });

        int start = site.Floor.Corners.Length;
        foreach (var plate in Land.Flagstones(Crust, 1.5f))
        {
            var fitted = plate.Cut(-Vector2.Normalize(plate.Middle), -seal + 0.05f).WithoutEdgesUnder(0.1f);
            if (fitted.Area > 0.2f)
                site.Slab(fitted, site.AnyStone(), bevel: 0.08f);
        }

        // Heat shows in the joints along a few winding veins, so that most of the ground stays calm.
        foreach (ref var corner in site.Floor.Corners[start..])
        {
            float vein = Ramp(0.06f, 0.012f, MathF.Abs(Noise(corner.Position.Spot(), 9, 15) - 0.5f));
            corner.Paint =
                corner.Position.Y < 0
                    ? corner.Paint.Towards(site.Palette.Accent, vein)
                    : corner.Paint.Towards(0x5C3C40, vein * 0.4f);
        }
    }

    private static void Gate(Site site)
    {
        site.Put(new(0, 15.2f), 0, () => site.Stairs(6.4f, 3, 3));
        foreach (int side in BothSides)
        {
            site.Put(new(side * 4.2f, 17.6f), 0, () =>
            {
                site.Wall(2, 1.8f, course: 0.6f, thickness: 2);
                site.Brush.Facets(() =>
                    site.Brush.Shaded(
                        () =>
                            site.Brush.Spike(
                                Up(1.6f),
                                new(side * 2.4f, 5.5f, 0),
                                new(-side * 2.6f, 8.6f, 0),
                                0.95f,
                                0.95f,
                                steps: 8,
                                sides: 6
                            ),
                        (point, _) => site.Palette.Rock.Towards(Heat, Ramp(5, 9, point.Y))
                    )
                );
            });
            site.Put(new(side * 4.4f, 14.9f), 0, site.Brazier);
            site.PutFacing(side * 27, 15.5f, () => site.Banner());
        }

        site.Put(new(0, 18.3f), 0, () =>
            site.At(Up(0.8f), 0, () => site.Skull(site.Palette.Accent, isHorned: true), 2.8f)
        );
    }

    private static void Columns(Site site)
    {
        Vector2[] spots =
        [
            default,
            .. Around(6).Select(bearing => Polar(bearing, 0.86f)),
            .. Around(3, 30).Select(bearing => Polar(bearing, 1.5f)),
        ];
        foreach (var spot in spots)
        {
            float height = site.Roll(0.55f, 1.1f) * (2.6f - spot.Length() * 1.25f);
            site.Brush.Shaded(
                () =>
                    site.Brush.Facets(() =>
                        site
                            .Brush.With(site.AnyStone() * 0.85f)
                            .Lathe(
                                spot.Lifted(0),
                                6,
                                (0.48f, -1.2f),
                                (0.48f, 0.1f),
                                (0.48f, height - 0.06f),
                                (0.41f, height),
                                (0, height)
                            )
                    ),
                (point, paint) =>
                    point.Y < -1 ? Heat
                    : point.Y > height - 0.01f ? paint * 1.25f
                    : paint
            );
        }
    }

    private static void Wastes(Site site)
    {
        var columns = site.Props("columns", 3, () => Columns(site));
        foreach (float bearing in (float[])[-162, -131, -100, -72, -41, 43, 66, 97, 127, 170])
        {
            site.Plant(
                site.Pick(columns),
                Polar(bearing, 17.3f),
                MathF.Abs(bearing) > 120 ? 0.65f : site.Roll(0.95f, 1.25f)
            );
        }
        foreach (var spot in site.Scatter(44, 22, 60, 2.6f, spot => !Land.HidesPlay(spot, 6) && MathF.Abs(spot.X) > 5))
            site.Plant(site.Pick(columns), spot, site.Roll(0.8f, 1.3f) * spot.Length() / 22);

        var trees = site.Props("dead_tree", 2, () => site.DeadTree(0x2C2830, 0x583430));
        foreach (float bearing in (float[])[-113, -56, 54, 74])
            site.Plant(site.Pick(trees), Polar(bearing, 16.5f), site.Roll(0.9f, 1.1f));
        foreach (var spot in site.Scatter(18, 24, 50, 1.5f, spot => Height(spot) > -0.1f && !Land.HidesPlay(spot, 5)))
            site.Plant(site.Pick(trees), spot, site.Roll(1, 1.6f));

        var shards = site.Prop("shards", () => site.Crystals(0x241A34, Paint.Glowing(0xC82C18, 0.3f)));
        var rocks = site.Props("rock", 2, () => site.Rock());
        foreach (var spot in site.Scatter(14, 15.6f, 17, 0.6f))
            site.Plant(shards, spot, site.Roll(0.35f, 0.6f));
        foreach (var spot in site.Scatter(50, 16, 34, 0.8f))
            site.Plant(site.Pick(rocks), spot, site.Roll(0.4f, 0.9f) - MathF.Min(Height(spot), 0) * 0.5f);
        var bones = site.Prop("bones", site.Bones);
        foreach (var spot in site.Scatter(5, 8, 14, 2))
            site.Sow(bones, spot);
    }

    private static void Volcano(Site site, Vector3 foot)
    {
        const int columns = 64;
        (float Radius, float Height)[] slope = [(0, 27), (6, 31), (9, 27), (15, 19), (24, 11), (36, 4), (52, -2)];
        site.Horizon.Facets(() => site.Horizon.Sheet(columns, slope.Length - 1, (column, row) =>
            {
                int line = column % columns;
                bool flows = row == 0 || Hash(line, 0, 21) > 0.58f + row * 0.075f;
                float swell = flows ? 0.95f : 0.92f + 0.2f * Hash(line, row, 23);
                var spot = Polar((line + Hash(line, row, 22) * 0.8f) * 360 / columns, slope[row].Radius * swell);
                return site.Horizon.At(
                    foot + spot.Lifted(slope[row].Height),
                    paint: flows ? site.Palette.Accent : 0x1C1828
                );
            }));
        site.Fit("eruption", foot + Up(30));
    }
}
