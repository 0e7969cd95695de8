using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The top of a tower above the clouds at nightfall: a dial of gold runes, obelisks, and a gate of turning rings.
/// </summary>
internal static class Tower
{
    private const float Radius = 17;
    private const int Sides = 24;
    private const float CloudLevel = -13;

    private static readonly Vector3 Moon = new(16, 20, 72);
    private static readonly Shades Cloud = new(0x4C5084, 0xC0B0C8);

    public static Site Compose()
    {
        var site = new Site("tower", Palette.Tower, Polygon.Regular(12, Radius - 1.4f), seed: 53);
        Dial(site);
        Rim(site);
        RingGate(site);
        Heights(site);
        return site;
    }

    private static void Dial(Site site)
    {
        Paint night = 0x404664;
        site.Floor.With(night * 0.6f).Lathe(Up(-0.1f), Sides, (Radius + 0.4f, 0), (0, 0));
        site.PaveRings([2.6f, 3.8f, 5, 6.3f, 7.6f, 8.9f, 10.2f, 11.5f, 12.8f, 14.2f, 15.6f, Radius], 1.9f, (ring, _) =>
            (
                ring switch
                {
                    0 or 2 or 7 => night,
                    3 or 8 => 0x5A5080,
                    5 or 10 => 0x48628A,
                    _ => site.AnyStone() * 0.9f,
                }
            ) * site.Roll(0.9f, 1.08f)
        );
        site.Into(site.Floor, () =>
        {
            var (floor, height) = (site.Floor.With(site.Palette.Accent with { Glow = 0.2f }), Land.Inlay);
            foreach (var (radius, runes) in new[] { (4.4f, 20), (10.85f, 48) })
            {
                floor.Band(Up(height), radius - 0.6f, 0.07f, 72);
                floor.Band(Up(height), radius + 0.62f, 0.07f, 72);
                foreach (float bearing in Around(runes))
                    site.Rune(Polar(bearing, radius).Lifted(height), bearing, 0.75f);
            }

            floor.With(Gold).Star(Up(height + 0.008f), 4, 2.45f, 0.55f);
            floor.With(Gold * 0.8f).Star(Up(height), 4, 1.7f, 0.6f, 45);
            foreach (float bearing in Around(8))
            {
                floor
                    .With(Gold * 0.9f)
                    .Stroke(Polar(bearing, 5.05f).Lifted(height), Polar(bearing, 10.25f).Lifted(height), 0.08f);
                floor.Star(Polar(bearing, 7.6f).Lifted(height + 0.008f), 4, 0.6f, 0.2f, bearing);
            }
        });
    }

    private static void Rim(Site site)
    {
        float side = 2 * (Radius - 0.3f) * MathF.Tan(MathF.PI / Sides);
        var rail = site.Prop("balustrade", () => site.Balustrade(side));
        foreach (float bearing in Around(Sides, 7.5f).Where(bearing => bearing is > 10 and < 350))
            site.Plant(rail, Polar(bearing, Radius - 0.3f), 1, bearing);
        site.Brush.With(site.Palette.Stone)
            .Lathe(
                default,
                Sides,
                (Radius - 0.4f, -1.6f),
                (Radius + 0.5f, -0.7f),
                (Radius + 0.5f, -0.02f),
                (Radius - 0.2f, -0.02f)
            );
        site.Brush.With(site.Palette.OtherStone)
            .Lathe(default, Sides, (Radius - 3, CloudLevel - 4), (Radius - 3, -5), (Radius - 0.4f, -1.6f));

        var obelisk = site.Prop("obelisk", () => site.Obelisk(site.Palette.Accent));
        foreach (int way in BothSides)
        {
            foreach (float bearing in (float[])[30, 60, 90, 120])
                site.Plant(obelisk, Polar(way * bearing, 15.6f), bearing < 90 ? 1 : 0.4f, way * bearing);
            foreach (float bearing in (float[])[45, 75, 105])
                site.PutFacing(way * bearing, 15.9f, () => site.Banner());
            site.PutFacing(way * 15, 15.4f, site.Brazier);
            site.PutFacing(way * 150, 15.6f, site.Brazier);
        }
    }

    private static void RingGate(Site site)
    {
        const float ring = 3.3f;
        site.Put(new(0, 15), 0, () => site.Stairs(6.4f, 3, 5));
        site.Brush.With(site.Palette.Rock)
            .Lathe(new(0, 0, 19), 8, (0, -7), (2.4f, -3), (4.4f, -0.6f), (4.4f, 0), (0, 0));
        site.At(new(0, 0.7f + ring, 19), 0, () =>
        {
            site.Arch(default, ring - 0.45f, 0.9f, 1.1f);
            site.Brush.Placed(default, Turns.Euler(0, 0, 180), 1, () => site.Arch(default, ring - 0.45f, 0.9f, 1.1f));
            foreach (float angle in Around(22, 180f / 22 + 90))
            {
                site.Brush.With(site.Palette.Accent)
                    .Upright(new(Polar(angle, ring), -0.66f), () => site.Rune(default, angle, 0.58f));
            }
            site.Turning("outer_ring", default, new(0, 360, 0), 14, () => Hoop(site, 2.5f, Turns.Euler(70)));
            site.Turning("inner_ring", default, new(360, 0, 0), 9, () => Hoop(site, 1.95f, Turns.Euler(30, 0, 60)));
            site.Turning("heart", default, new(0, -360, 0), 20, () =>
                site.Brush.Facets(() =>
                    site
                        .Brush.With(site.Palette.Accent)
                        .Lathe(default, 6, (0, -1.3f), (0.65f, -0.2f), (0.65f, 0.2f), (0, 1.3f))
                )
            );
            site.Lamp(new(0, 0, -1), 0xFFB860, 9, 0.8f, halo: 3.2f);
            site.Fit("glitter", default);
        });
    }

    private static void Hoop(Site site, float radius, Quaternion turn) =>
        site.Brush.Placed(default, turn, 1, () =>
            site
                .Brush.With(Gold)
                .Lathe(
                    default,
                    28,
                    (radius, -0.12f),
                    (radius, 0.12f),
                    (radius - 0.14f, 0.12f),
                    (radius - 0.14f, -0.12f),
                    (radius, -0.12f)
                )
        );

    private static void Heights(Site site)
    {
        Land.Spread(site.Liquid, 2.2f, spot =>
        {
            float billow = Noise(spot, 6, 2);
            var paint = Cloud.Dark.Towards(Cloud.Light, Ramp(0.3f, 0.9f, billow));
            return site.Liquid.At((spot * 2.4f).Lifted(CloudLevel - 3 + billow * 5), paint: paint);
        });
        site.Shine.Upright(Moon, () => site.Shine.With(0xFFF4C8).Lathe(default, 32, (4.5f, 0), (0, 0)));
        site.Fit("moon", Moon);
        var clouds = site.Props("cloud", 2, () =>
        {
            foreach (float x in Steps(-1.7f, 1.7f, 5))
            {
                site.Foliage(
                    new(x, 0, site.Roll(-0.6f, 0.6f)),
                    site.Roll(0.9f, 1.3f) - MathF.Abs(x) * 0.28f,
                    default,
                    1,
                    Cloud,
                    sides: 12
                );
            }
        });
        foreach (var spot in site.Scatter(56, 25, 120, 5))
        {
            site.Hang(
                site.Pick(clouds),
                spot.Lifted(CloudLevel + site.Roll(0, 2)),
                site.Roll(2.5f, 4) + spot.Length() / 30
            );
        }

        var spire = site.Prop("spire", () => site.Turret(default, 2.6f, 18, 0x443C7C));
        foreach (
            var (bearing, distance, scale) in new[]
            {
                (-32, 48, 0.9f),
                (-22, 84, 1.25f),
                (27, 58, 1),
                (40, 40, 0.7f),
                (-70, 44, 1),
                (85, 50, 1.1f),
                (170, 70, 1),
            }
        )
        {
            site.Hang(spire, Polar(bearing, distance).Lifted(CloudLevel - 4), scale, Quaternion.Identity);
        }

        var isle = site.Prop("isle", () =>
        {
            site.Brush.Placed(default, Turns.Euler(180), 1, () => site.Rock(1.7f));
            site.Brush.With(site.Palette.Stone)
                .Lathe(default, 8, (0.7f, 0.1f), (1.15f, 0.3f), (1.15f, 0.55f), (0, 0.55f));
            site.At(Up(0.55f), 0, () => site.Crystals(0x6A4A2C, site.Palette.Accent), 0.65f);
        });
        foreach (var spot in site.Scatter(16, 22, 40, 3))
            site.Hang(isle, spot.Lifted(spot.Y < 0 ? site.Roll(-7, -4) : site.Roll(-4, 1.5f)), site.Roll(0.7f, 1.4f));
    }
}
