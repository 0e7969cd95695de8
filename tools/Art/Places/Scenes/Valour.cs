using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// An old field of honour at daybreak: poppies round the trodden turf, the swords of the fallen in their ranks, and a
/// giant's blade on the mound to the north.
/// </summary>
internal static class Valour
{
    private const float Turf = 9.4f;

    private static readonly Vector2 Mound = new(0, 20);
    private static readonly Paint Poppy = 0xA80C10;
    private static readonly Palette Daybreak = new(
        0xA89C90,
        0x888490,
        0x80808A,
        0x6C8444,
        0xA8242C,
        Paint.Glowing(0xFFC25A)
    );

    public static Site Compose()
    {
        var site = new Site("valour", Daybreak, Polygon.Regular(14, 16), seed: 23) { Height = Height };
        site.Terrain(Ground);
        Ring(site);
        Memorial(site);
        Ranks(site);
        Camp(site);
        Meadow(site);
        site.Mountains(95, 14, 0x4C6450, 0x6C7C60);
        site.Mountains(165, 52, 0x5C5C88, 0xB0A0B4);
        return site;
    }

    private static float Height(Vector2 spot)
    {
        float away = spot.Length();
        float hills = (Noise(spot, 19, 6) - 0.3f) * 4.5f * Ramp(20, 42, away) + 4 * Ramp(38, 90, away);
        return Land.Level + hills + 1.6f * Ramp(6, 2, Vector2.Distance(spot, Mound));
    }

    private static float Bareness(Vector2 spot) =>
        Ramp(Turf + 1.6f, Turf - 2.6f, spot.Length() + Noise(spot, 2.6f, 41) * 3.4f)
        * (0.55f + 0.45f * Noise(spot, 3.4f, 42));

    private static Paint Ground(Vector2 spot) =>
        Blend(0x446838, 0x607C44, Ramp(0.35f, 0.65f, Noise(spot, 7, 50)))
            .Towards(0x385C44, Ramp(0.55f, 0.75f, Noise(spot, 2.4f, 51)) * 0.6f)
            .Towards(Blend(0x70604C, 0x84745C, Noise(spot, 1.6f, 52)), Bareness(spot));

    private static void Ring(Site site)
    {
        site.PaveRings([1.5f, 2.1f, 2.9f], 1.2f, (ring, spot) =>
            ring == 1 && Noise(spot, 1.4f, 44) > 0.62f ? null : site.AnyStone() * (ring == 0 ? 0.7f : 0.85f)
        );
        site.Floor.Emblem("swords", Up(Land.Inlay), 1.35f);
        foreach (
            var stone in Land.Flagstones(15, 0.95f)
                .Where(stone => stone.Middle is { Y: > 3.2f } && MathF.Abs(stone.Middle.X) < 1.3f)
        )
        {
            site.Slab(stone.Shrunk(0.05f), site.AnyStone() * 0.8f);
        }
    }

    private static void Memorial(Site site)
    {
        site.Put(Mound, 0, () =>
        {
            foreach (float bearing in Around(9, 12))
                site.At(Polar(bearing, 1.5f).Lifted(-0.2f), bearing, () => site.Rock(site.Roll(0.8f, 1.2f)), 1.2f);
            site.At(Up(-0.4f), 0, () => site.Rock(1.3f), 1.7f);
            site.At(Up(0.9f), 6, () => site.Sword(Steel, Gold), 4.2f);
        });
        site.PutFacing(0, 15.2f, () => site.Stairs(3.2f, 2, 0.8f));
        foreach (int side in BothSides)
            site.PutFacing(side * 9, 15.8f, site.Brazier);

        // They all fly the way of the wind, whichever way their poles were set up.
        foreach (var (number, bearing) in new[] { -38, -18, 15, 34 }.Index())
            site.Put(Polar(bearing, 15.2f), 0, () => site.Standard($"flag{number}", 3.7f));
    }

    private static void Ranks(Site site)
    {
        Prop[] swords =
        [
            site.Prop("old_sword", () => site.Sword(0x8C8C94, Timber)),
            site.Prop("rusty_sword", () => site.Sword(0x8C6850, Iron)),
            site.Prop("helmed_sword", () =>
            {
                site.Sword(0x9CA0AC, Gold);
                site.Brush.With(Iron).Ball(Up(1.62f), new(0.22f, 0.26f, 0.24f), 8, 4, lowest: 0);
            }),
        ];
        foreach (int side in BothSides)
        {
            foreach (var (row, reach) in Steps(16.2f, 21.6f, 4).Index())
            {
                foreach (float bearing in Steps(42 + row % 2 * 3, 84, 8).Select(bearing => side * bearing))
                {
                    site.Plant(
                        site.Pick(swords),
                        Polar(bearing, reach),
                        site.Roll(0.85f, 1.05f),
                        bearing + site.Roll(-25, 25)
                    );
                }
            }
        }
    }

    private static void Camp(Site site)
    {
        site.PutFacing(-97, 18.4f, () => site.Tent(0xA8242C, 0xE0D4BC));
        site.PutFacing(98, 18.6f, () => site.Tent(0x2B4E92, 0xE0D4BC));
        site.PutFacing(-112, 16.8f, site.Wares);
        site.PutFacing(112, 17, site.Cart);
        foreach (float bearing in (float[])[136, 158, 202, 224])
            site.PutFacing(bearing, 16.5f, () => site.Fence(5));
    }

    private static void Meadow(Site site)
    {
        bool BlocksView(Vector2 spot) => MathF.Abs(spot.X) < 9 && spot.Y > 0;
        var birch = site.Props("birch", 2, () => site.Tree(Nature.Green));
        var golden = site.Prop("golden_tree", () => site.Tree(Nature.Golden));
        foreach (var spot in site.Scatter(44, 26, 56, 2.2f, spot => !BlocksView(spot) && !Land.HidesPlay(spot, 6)))
            site.Plant(site.Roll() < 0.75f ? site.Pick(birch) : golden, spot, site.Roll(0.9f, 1.4f));
        var rocks = site.Props("rock", 2, () => site.Rock(site.Roll(0.6f, 0.95f)));
        foreach (var spot in site.Scatter(20, 16.6f, 40, 1.2f, spot => !Land.HidesPlay(spot, 1)))
            site.Plant(site.Pick(rocks), spot, site.Roll(0.5f, 1.2f));

        var poppies = site.Props("poppies", 2, () => site.Flowers(Poppy, 8, heart: 0x24080C));
        foreach (
            var spot in site.Scatter(240, 8.5f, 26, 0.4f, spot => Bareness(spot) < 0.15f && Noise(spot, 5, 60) > 0.42f)
        )
        {
            site.Sow(site.Pick(poppies), spot, site.Roll(0.9f, 1.3f));
        }

        // The only grass that the low quality levels keep.
        var tufts = site.Prop("tufts", () => site.Grass(0x34542C, 0x7C9444, radius: 0.6f, tufts: 12, height: 0.28f));
        foreach (var spot in site.Scatter(80, 9, 22, 0.7f, spot => Bareness(spot) < 0.5f))
            site.Sow(tufts, spot);
        var pebbles = site.Prop("pebbles", site.Pebbles, isDetail: true);
        foreach (var spot in site.Scatter(30, 3.5f, 12, 0.7f))
            site.Sow(pebbles, spot, 0.7f);
        var grass = site.Props(
            "grass",
            2,
            () => site.Grass(0x446434, 0x98A858, radius: 1.15f, tufts: 40, height: 0.36f),
            isDetail: true
        );
        foreach (var spot in site.Scatter(480, 5, 28, 0.45f, spot => Bareness(spot) < 0.45f))
            site.Sow(site.Pick(grass), spot, site.Roll(0.8f, 1.15f));
    }
}
