namespace Orvane.Art.Places;

/// <summary>
/// The ruined court of a palace at sundown: a ring of pillars round a floor with eight posts for the fighters.
/// </summary>
internal static class Court
{
    private const float Radius = 18;
    private const float Posts = 10.5f;

    private static readonly Palette Sandstone = new(
        0x968874,
        0x787070,
        0x7E6C62,
        0x74763C,
        0x9C2830,
        Paint.Glowing(0xFFB04A)
    );

    public static Site Compose()
    {
        var site = new Site("court", Sandstone, Polygon.Regular(16, Radius - 1.2f), seed: 71) { Height = Height };
        site.Terrain(Earth);
        Floor(site);
        Colonnade(site);
        Benches(site);
        Outskirts(site);
        site.Mountains(95, 16, 0x54403C, 0x86644C);
        site.Mountains(165, 46, 0x483C58, 0xA88488);
        return site;
    }

    private static float Height(Vector2 spot) =>
        Land.Level
        - Land.Bed * Ramp(Radius + 1, Radius - 1, spot.Length())
        + (Noise(spot, 15, 4) - 0.3f) * 6 * Ramp(23, 44, spot.Length());

    private static Paint Earth(Vector2 spot) =>
        Blend(0x6C6438, 0x8C7A48, Noise(spot, 5, 12))
            .Towards(0x4C5830, Ramp(0.55f, 0.75f, Noise(spot, 3, 13)) * 0.7f)
            .Towards(0x483A2C, Ramp(Radius + 1, Radius - 2, spot.Length()));

    private static void Floor(Site site)
    {
        Paint red = 0x5E4240;
        site.PaveRings(
            [2.8f, 3.4f, 4.8f, 6.2f, 7.6f, 9, 9.5f, 11.5f, 12, 13.5f, 15, 16.5f, Radius],
            1.8f,
            (ring, spot) =>
                ring >= 9 && Noise(spot, 2.5f, 40) > 1.5f - ring * 0.07f ? null
                : ring is 1 or 6 or 8 ? red * site.Roll(0.9f, 1.1f)
                : (site.AnyStone() * 0.82f).Towards(
                    site.Palette.Cover,
                    Ramp(0.55f, 0.85f, Noise(spot, 3, 41)) * ring * 0.05f
                )
        );
        site.Floor.With(red).Star(Up(Land.Inlay), 8, 2.6f, 1.1f, 22.5f);
        site.Floor.With(0x847048).Star(Up(Land.Inlay + 0.006f), 8, 2.1f, 0.7f);
        foreach (float bearing in Around(8))
        {
            var post = Polar(bearing, Posts).Lifted(Land.Inlay);
            site.Floor.With(0x847048).Band(post, 0.75f, 0.09f, 24);
            site.Floor.With(red).Star(post, 4, 0.6f, 0.2f, bearing);
        }

        var pebbles = site.Prop("pebbles", site.Pebbles, isDetail: true);
        foreach (var spot in site.Scatter(26, 12, 22, 0.8f))
            site.Sow(pebbles, spot, 0.8f);
    }

    // The camera looks north, so the southern pillars have fallen.
    private static void Colonnade(Site site)
    {
        foreach (int side in BothSides)
        {
            foreach (float bearing in (float[])[9, 27, 45, 63, 81, 99])
            {
                bool isWhole = bearing < 20 || site.Roll() < 0.6f;
                site.PutFacing(side * bearing, 16.4f, () =>
                    site.Pillar(isWhole ? 4.2f : site.Roll(1.6f, 2.8f), isWhole, 0.58f)
                );
            }

            foreach (float bearing in (float[])[117, 135, 153, 171])
                site.PutFacing(side * bearing, 16.8f, () => site.Pillar(site.Roll(0.8f, 1.4f), isWhole: false, 0.58f));
            foreach (float bearing in (float[])[36, 72])
                site.PutFacing(side * bearing, 16.8f, () => site.Banner());
            foreach (float bearing in (float[])[18, 54, 90, 144])
                site.PutFacing(side * bearing, 16.6f, site.Brazier);
            foreach (float bearing in (float[])[20, 42, 66, 90])
            {
                site.PutFacing(side * bearing, 19.4f, () =>
                    site.Wall(6.6f, 4.6f - bearing / 40, ruin: 0.35f + bearing / 250)
                );
            }
            site.PutFacing(side * 126, 18.4f, site.FallenPillar);
        }

        site.Arch(new(0, 4.65f, 16.2f), 2.1f, 0.95f, 1.3f);
        site.Put(new(0, 18), 0, () => site.Stairs(6, 4, 4));
    }

    /// <summary>Three steps of old stone under the walls, full of people. Towards the camera there are none.</summary>
    private static void Benches(Site site)
    {
        const float front = 17.5f,
            depth = 0.8f,
            rise = 0.55f;
        var people = site.Crowd(4, 0.76f, front + depth, 0xB02A2C, 0x2B4E92, 0x4E7A3C, 0xD8C8A0, 0xC88430);
        var bay = site.Prop("bench", () =>
        {
            for (int step = 0; step < 3; step++)
            {
                site.Brush.With(site.Palette.Stone * (step % 2 == 0 ? 0.9f : 0.78f))
                    .Block(new(0, (step + 1) * rise / 2, step * depth), new(3.3f, (step + 1) * rise, depth));
            }
        });
        foreach (float bearing in Around(36).Where(bearing => bearing is > 10 and < 102 or > 258 and < 350))
        {
            site.Plant(bay, Polar(bearing, front), 1, bearing);
            for (int step = 0; step < 3; step++)
            {
                var seats = Polar(bearing, front + step * depth).Lifted((step + 1) * rise);
                site.Hang(site.Pick(people), seats, 1.05f, Turns.Euler(0, bearing));
            }
        }
    }

    private static void Outskirts(Site site)
    {
        var rubble = site.Props("rubble", 2, site.Rubble);
        foreach (var spot in site.Scatter(22, 17.4f, 23, 0.8f))
            site.Plant(site.Pick(rubble), spot);
        var rocks = site.Props("rock", 2, () => site.Rock(site.Roll(0.6f, 0.95f)));
        foreach (var spot in site.Scatter(24, 20, 42, 1.3f))
            site.Plant(site.Pick(rocks), spot, site.Roll(0.6f, 1.6f));
        Prop[] trees =
        [
            site.Prop("tree", () => site.Tree(Nature.Golden)),
            site.Prop("dead_tree", () => site.DeadTree(0x54402E, 0x80684C)),
        ];
        foreach (var spot in site.Scatter(34, 22, 52, 2.2f, spot => !Land.HidesPlay(spot * 0.85f, 6)))
            site.Plant(site.Pick(trees), spot, site.Roll(0.9f, 1.4f));
        var tufts = site.Prop("tufts", () => site.Grass(0x4C4C28, 0xA09448, radius: 0.6f, tufts: 12, height: 0.32f));
        foreach (var spot in site.Scatter(130, 16, 27, 0.6f))
            site.Sow(tufts, spot);
    }
}
