using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

// The three territories of Valour. A giant fell there, and each keeps a piece of his arms: the sword, the helmet, the
// shield.
internal static partial class Keep
{
    private static readonly Paint Snow = 0x9CB8E4,
        Heat = Paint.Glowing(0xD8380C, 0.4f);

    /// <summary>A lawn with poppies on either side of the way.</summary>
    public static Site Field() =>
        Compose(
            new(
                "keep_1",
                "swords",
                Palette.Fields,
                Houses.BlueRoof,
                new(0x4C7034, 0x8CA048),
                new(0x1E5468, 0x3C8C98),
                0x8898BC
            )
            {
                Floor = new(
                    Courses,
                    (site, spot) =>
                        MathF.Abs(spot.X) switch
                        {
                            < 2.2f => site.AnyStone().Towards(site.Palette.Cloth, 0.55f) * 0.8f,
                            < 3.4f => site.AnyStone().Towards(Gold, 0.2f) * 0.8f,
                            _ => spot.Y < Front || spot.Length() < 6.6f || Noise(spot, 3, 9) > 0.6f
                                ? site.AnyStone() * 0.88f
                                : null,
                        },
                    spot => spot.Y < Front ? 0x54504C : Blend(0x365628, 0x587238, Noise(spot, 2.6f, 5))
                )
                {
                    Inlay = Meadow,
                },
                Wonder = GiantsSword,
                Guardian = site =>
                {
                    site.At(Up(-0.6f), 0, () => site.Rock(1.3f), 1.7f);
                    site.Brush.Placed(Up(0.6f), Turns.Euler(-10, 0, 14), 2.1f, () => site.Sword(0xA0A4AC, Gold));
                },
                Stores = site =>
                {
                    site.Barrel(new(-0.5f, 0, 0));
                    site.Crate(new(0.5f, 0, 0), 8, 0.9f);
                },
                Growth = site => site.Tree(site.Pick(Nature.Green, Nature.Orange)),
            }
        );

    /// <summary>Snow has drifted over the court, and the fountain has frozen.</summary>
    public static Site Snows() =>
        Compose(
            new(
                "keep_2",
                "snowflake",
                Palette.Ice,
                0x8E2C34,
                new(0x84A4D8, 0xB0C8F0),
                new(0x40628C, 0x7CA4D0),
                0xD8E4F4
            )
            {
                Floor = new(
                    Diamonds,
                    (site, spot) =>
                    {
                        if (spot.Length() < 7 + Noise(spot, 4, 12) * 5)
                            return Blend(0x3C648C, 0x7CA8D0, site.Roll()) with { Gloss = 0.7f, Metal = 0.12f };
                        float drift = Noise(spot, 4, 9) * Ramp(1, 7, MathF.Abs(spot.X));
                        return drift > 0.5f
                            ? null
                            : (site.AnyStone() * 0.8f).Towards(Snow, Ramp(0.25f, 0.5f, drift) * 0.6f);
                    },
                    spot => Blend(0x84A4D8, Snow, Noise(spot, 2, 10)),
                    spot => spot.Length() < 12 ? 0xB8D8FC : 0x40506C
                )
                {
                    Inlay = Drifts,
                },
                Wonder = GiantsHelmet,
                Guardian = site =>
                    site.At(Up(-0.4f), 0, () => site.Crystals(0x143C68, Paint.Glowing(0x48C4C4, 0.2f)), 1.7f),
                Stores = site =>
                {
                    site.Brush.With(Snow).Ball(default, new(1.3f, 0.42f, 0.7f), 9, 3, lowest: 0);
                    site.At(new(0.4f, 0, 0), 0, () => site.Crystals(0x143C68, Paint.Glowing(0x48C4C4, 0.2f), 4), 0.5f);
                },
                Growth = site => site.Pine(0x173E44, 0x2F6A62, site.Palette.Cover),
            }
        );

    /// <summary>The ground has burst in rings round the spot where the shield came down.</summary>
    public static Site Crater() =>
        Compose(
            new(
                "keep_3",
                "flame",
                Palette.Ember with
                {
                    Stone = 0x686274,
                    OtherStone = 0x504C5E,
                },
                0x6E1C22,
                new(0x34303E, 0x58505E),
                new(Paint.Glowing(0x701408, 0.3f), Paint.Glowing(0xFF5410, 0.6f)),
                0x58406C
            )
            {
                Floor = new(
                    ground => Flags(ground, 1.7f),
                    (site, spot) => (site.AnyStone() * 0.8f).Towards(0x742C28, 0.35f * Warmth(spot)),
                    spot => ((Paint)0x2C2430).Towards(Heat, Warmth(spot)),
                    spot => ((Paint)0x241C28).Towards(Heat, Warmth(spot))
                )
                {
                    Gap = spot => 0.03f + 0.14f * Warmth(spot),
                },
                Wonder = GiantsShield,
                Guardian = site =>
                {
                    (float X, float Z, float Height)[] columns =
                    [
                        (0, 0, 2.6f),
                        (-0.9f, 0.3f, 1.9f),
                        (0.9f, 0.2f, 1.6f),
                        (-0.4f, -0.8f, 1.2f),
                        (0.5f, -0.7f, 0.8f),
                    ];
                    foreach (var (x, z, height) in columns)
                    {
                        site.Brush.Shaded(
                            () =>
                                site.Brush.Facets(() =>
                                    site
                                        .Brush.With(site.AnyStone())
                                        .Lathe(
                                            new(x, 0, z),
                                            6,
                                            (0.52f, -0.8f),
                                            (0.52f, height - 0.08f),
                                            (0.44f, height),
                                            (0, height)
                                        )
                                ),
                            (point, paint) => paint.Towards(Heat, Ramp(0.6f, -0.1f, point.Y))
                        );
                    }

                    site.Fit("lava", default);
                },
                Stores = site =>
                {
                    site.At(new(-0.4f, 0, 0), 20, () => site.Rock(), 0.55f);
                    site.At(new(0.5f, 0, 0), 0, () => site.Crystals(0x241A34, Paint.Glowing(0xC82C18, 0.3f), 4), 0.5f);
                },
                Growth = site => site.DeadTree(0x2C2430, 0x5A3430),
            }
        );

    /// <summary>From 0 to 1: along a few veins, and in a ring about the seal.</summary>
    private static float Warmth(Vector2 spot) =>
        MathF.Max(
            Ramp(0.05f, 0.015f, MathF.Abs(Noise(spot, 8, 12) - 0.5f)),
            Ramp(0.9f, 0.2f, MathF.Abs(spot.Length() + Noise(spot, 3, 13) * 3 - 8.8f))
        );

    private static void Meadow(Site site)
    {
        var poppies = site.Props("poppies", 2, () => site.Flowers(0xB01410, 8, heart: 0x24080C));
        var tufts = site.Prop("tufts", () => site.Grass(0x34542C, 0x7C9444, radius: 0.55f, tufts: 12, height: 0.24f));
        foreach (var spot in Lawn(site, 150, 0.45f))
            site.Hang(site.Roll() < 0.45f ? site.Pick(poppies) : tufts, spot.Lifted(-0.01f), site.Roll(0.8f, 1.15f));
        var grass = site.Prop(
            "grass",
            () => site.Grass(0x446434, 0x98A858, radius: 1, tufts: 34, height: 0.28f),
            isDetail: true
        );
        foreach (var spot in Lawn(site, 90, 0.6f))
            site.Hang(grass, spot.Lifted(-0.02f));
    }

    private static IEnumerable<Vector2> Lawn(Site site, int count, float room) =>
        site.Scatter(count, 6.8f, 20, room, spot =>
            MathF.Abs(spot.X) is > 3.9f and < Side - 0.7f
            && spot.Y is > Front + 1 and < Back - 1
            && Noise(spot, 3, 9) < 0.58f
        );

    private static void Drifts(Site site)
    {
        var drift = site.Props("drift", 2, () =>
            site
                .Brush.With(Snow)
                .Ball(default, new(site.Roll(0.9f, 1.5f), 0.17f, site.Roll(0.5f, 0.8f)), 10, 2, lowest: 0)
        );
        foreach (
            var spot in site.Scatter(40, 8, 20, 0.8f, spot =>
                MathF.Abs(spot.X) is > 5 and < Side - 1 && spot.Y is > Front and < Back
            )
        )
        {
            site.Hang(site.Pick(drift), spot.Lifted(-0.03f), site.Roll(0.8f, 1.3f));
        }

        // Nobody has come for the arms of those who lost.
        Prop[] arms =
        [
            site.Prop("lost_sword", () =>
                site.Brush.Placed(Up(0.06f), Turns.Euler(90), 1.1f, () => site.Sword(0x8494B0, Timber))
            ),
            site.Prop("lost_shield", () => site.Brush.Placed(Up(0.02f), Turns.Euler(5), 1, () =>
                {
                    site.Brush.With(Iron).Lathe(default, 14, (0.5f, -0.05f), (0.5f, 0.03f), (0.42f, 0.06f));
                    site.Brush.With(Timber).Lathe(default, 14, (0.42f, 0.06f), (0.14f, 0.12f));
                    site.Brush.With(Gold).Lathe(default, 10, (0.14f, 0.1f), (0.1f, 0.17f), (0, 0.18f));
                })),
        ];
        foreach (
            var spot in site.Scatter(26, 6, 20, 1, spot =>
                MathF.Abs(spot.X) is > 3 and < Side - 2 && spot.Y > Front && spot.Y < 15
            )
        )
        {
            site.Hang(site.Pick(arms), spot.Lifted(0), site.Roll(0.9f, 1.1f));
        }

        // The ice has cracked under those who fought on it.
        site.Floor.With(0xD0E8FF);
        foreach (float bearing in Around(6, 14))
        {
            var from = Polar(bearing, 5);
            foreach (var (step, reach) in Steps(6, 9, 4).Index())
            {
                var to = Polar(bearing + site.Roll(-9, 9), reach);
                site.Floor.Stroke(from.Lifted(Land.Inlay), to.Lifted(Land.Inlay), 0.06f - step * 0.01f);
                site.Floor.Stroke(
                    to.Lifted(Land.Inlay),
                    (to + Polar(bearing + 50 - step * 30, 0.9f)).Lifted(Land.Inlay),
                    0.04f
                );
                from = to;
            }
        }
    }

    /// <summary>Its point is in the ground and its hilt within reach of anybody tall enough.</summary>
    private static void GiantsSword(Site site)
    {
        Vector3 point = new(3.9f, -0.3f, 0.9f),
            hilt = new(-3.6f, 2, -0.5f);
        site.Brush.Placed(point, Turns.Along(hilt - point, new(0.1f, 0.7f, -1)), 4.6f, () => site.Sword(Steel, Gold));
        site.Footing((75, 3.6f, 0.9f), (100, 4.4f, 0.7f), (-65, 2.2f, 0.8f), (-100, 3.4f, 0.6f));
        foreach (
            var (x, z, lean) in new[] { (-2.2f, -1.5f, 8), (-0.6f, -1.7f, -7), (1.2f, -1.5f, 5), (2.6f, -1.3f, -9) }
        )
        {
            site.Brush.Placed(new(x, 0, z), Turns.Euler(0, lean * 3, lean), 0.95f, () => site.Sword(0x8C8C94, Timber));
        }
        var poppies = site.Prop("wreath", () => site.Flowers(0xB01410, 8, heart: 0x24080C));
        foreach (float x in Steps(-4.6f, 4.6f, 17))
            site.Hang(poppies, new(x, 0, Back - 0.6f + site.Roll(-0.5f, 0.9f)), site.Roll(1.1f, 1.6f));
    }

    /// <summary>
    /// It has lain there for so long that the snow covers its crown, and yet something looks out of it.
    /// </summary>
    private static void GiantsHelmet(Site site)
    {
        var shape = site.Brush;
        Paint steel = new(Paint.Rgb(0x5C7090), 0.5f, 0.5f),
            ice = Paint.Glowing(0x58E0E0, 0.8f);
        shape.Placed(new(0, 0.2f, 0.5f), Turns.Euler(-12, 8, 6), 1, () =>
        {
            shape.Shaded(
                () =>
                {
                    shape.With(steel).Ball(Up(0.9f), new(1.9f, 2, 2), 16, 7, lowest: -30, squareness: 2.4f);
                    shape.With(Gold * 0.85f).Lathe(Up(1.05f), 18, (2.02f, -0.2f), (2.08f, 0), (2, 0.26f));
                    shape.With(steel * 1.2f).Block(new(0, 1.5f, -1.85f), new(0.36f, 2.2f, 0.5f), Turns.Euler(16), 0.1f);
                },
                (point, paint) =>
                    paint.Towards(Snow, Ramp(1.9f, 2.4f, point.Y + Noise(point.Spot() * 2, 1.5f, 6) * 0.8f))
            );
            shape.Mirrored(() =>
            {
                shape
                    .With(0x0C1420)
                    .Ball(new(0.78f, 0.62f, -1.68f), new(0.62f, 0.24f, 0.24f), 8, 4, Turns.Euler(0, -22, 8));
                shape.With(ice).Ball(new(0.74f, 0.62f, -1.9f), new(0.3f, 0.1f, 0.08f), 7, 3, Turns.Euler(0, -22, 8));
                shape
                    .With(Ivory)
                    .Spike(
                        new(1.8f, 1.3f, 0),
                        new(4, 1.2f, -0.2f),
                        new(3.7f, 3.1f, -0.8f),
                        0.5f,
                        0.5f,
                        tipPaint: 0x8C9CB8,
                        steps: 8,
                        sides: 8
                    );
            });
        });
        shape.With(Snow).Ball(new(0, -0.1f, 0.4f), new(4.2f, 0.6f, 1.9f), 16, 3, lowest: 0);
        foreach (
            var (x, z, size) in new[]
            {
                (-3.6f, -0.6f, 0.8f),
                (3.7f, -0.5f, 0.95f),
                (2.2f, -1.3f, 0.45f),
                (-2.4f, -1.2f, 0.5f),
            }
        )
        {
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0x143C68, Paint.Glowing(0x58D8E0, 0.25f), 5), size);
        }
        site.Lamp(new(0, 1, -2.2f), 0x70F0F0, 8, 0.8f, halo: 0.6f);
        site.Fit("glitter", new(0, 1.5f, -0.5f));
    }

    /// <summary>It leans where it was dropped, and burns where it was struck.</summary>
    private static void GiantsShield(Site site)
    {
        var shape = site.Brush;
        Paint iron = new(Paint.Rgb(0x5C4C5C), 0.5f, 0.45f),
            molten = Paint.Glowing(0xF05010, 0.7f);
        shape.Placed(new(0, 1.5f, 0.9f), Turns.Euler(32, 0, 5), 1, () => shape.Upright(default, () =>
            {
                shape.With(Gold * 0.8f).Lathe(default, 26, (2.75f, -0.2f), (2.85f, 0), (2.75f, 0.2f), (2.4f, 0.2f));
                shape.With(iron).Lathe(default, 26, (2.4f, 0.12f), (1.5f, 0.36f));
                shape.With(0x6E1C22).Lathe(default, 26, (1.5f, 0.38f), (0.7f, 0.52f));
                shape.With(Gold).Ball(Up(0.5f), new(0.72f, 0.4f, 0.72f), 12, 4, lowest: 0);
                foreach (float bearing in Around(12, 15))
                {
                    shape
                        .With(Gold)
                        .Ball(Polar(bearing, 2.08f).Lifted(0.24f), new(0.13f, 0.1f, 0.13f), 6, 2, lowest: 0);
                }
                shape.With(molten);
                foreach (
                    var (from, over, to) in new[]
                    {
                        (20f, 38f, 30f),
                        (110, 92, 104),
                        (165, 180, 172),
                        (238, 222, 236),
                        (300, 318, 312),
                    }
                )
                {
                    Vector3 At(float bearing, float reach) => Polar(bearing, reach).Lifted(0.58f - reach * 0.155f);
                    shape.Rod(At(from, 0.75f), At(over, 1.5f), 0.06f, 0.09f, 4);
                    shape.Rod(At(over, 1.5f), At(to, 2.4f), 0.09f, 0.13f, 4);
                }
            }));
        shape.With(molten).Ball(new(0, -0.05f, -1.1f), new(2.9f, 0.16f, 0.75f), 18, 2, lowest: 0);
        site.Footing((-95, 3.6f, 0.9f), (95, 3.7f, 1), (-120, 3, 0.6f), (125, 3.1f, 0.5f));
        site.Fit("lava", new(0, 0.1f, -0.9f));
        site.Lamp(new(0, 1.4f, -2.2f), 0xFF7830, 9, 1.1f, halo: 0.5f);
    }
}
