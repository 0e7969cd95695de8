using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>What farmers, goblins, spiders and the old people have left beside the roads of the marches.</summary>
internal static class Marches
{
    private static readonly Paint Straw = 0xD2A848;
    private static readonly Paint Hide = 0xA07C50;
    private static readonly Paint Silk = 0xC8D0D8;
    private static readonly Paint Soot = 0x2C2624;

    /// <summary>
    /// A patch of corn, 1.2 by 1.8 m, whose ears face the camera. Standing, it reaches up to a man's thighs.
    /// </summary>
    public static void Corn(this Site site, bool stands)
    {
        var shape = site.Brush;
        Corner Lit(Vector3 point, Paint paint) => shape.At(point, paint: paint) with { Normal = Vector3.UnitY };
        float breadth = stands ? 0.085f : 0.045f;
        foreach (var (stalk, x) in Steps(-0.6f, 0.6f, 9).SelectMany(x => Enumerable.Repeat(x, stands ? 6 : 5)).Index())
        {
            var foot = new Vector3(
                x + site.Roll(-0.07f, 0.07f),
                -0.04f,
                (stalk % 6 - 2.5f) * 0.3f + site.Roll(-0.1f, 0.1f)
            );
            var way = stands
                ? new Vector3(site.Roll(-0.1f, 0.16f), site.Roll(0.5f, 0.68f), site.Roll(-0.06f, 0.06f))
                : Polar(site.Roll(50, 80), 0.7f).Lifted(site.Roll(0.06f, 0.12f));
            var side = Vector3.Normalize(Vector3.Cross(way, stands ? Vector3.UnitZ : Vector3.UnitY));
            var paint = Straw * (site.Roll(0.85f, 1.1f) * (stands ? 1 : 0.85f));
            Corner Ear(float along, float across) =>
                Lit(
                    foot + way * along + side * across,
                    (paint * (0.75f + along * 0.3f)) with
                    {
                        Sway = stands ? 0.5f * along : 0,
                    }
                );
            shape.Triangle(
                Lit(foot + side * 0.05f, Straw * 0.45f),
                Lit(foot - side * 0.05f, Straw * 0.45f),
                Ear(0.8f, 0)
            );
            shape.Triangle(Ear(0.6f, 0), Ear(0.85f, -breadth), Ear(0.85f, breadth));
            shape.Triangle(Ear(0.85f, breadth), Ear(0.85f, -breadth), Ear(1.2f, 0));
        }
    }

    /// <summary>Cut corn, bound and stood up.</summary>
    public static void Sheaf(this Site site)
    {
        var shape = site.Brush;
        shape
            .With(Straw * 0.8f)
            .Loft([new(default, 0.34f), new(Up(0.5f), 0.19f), new(Up(0.98f), 0.42f) { Paint = Straw * 1.1f }], 9);
        shape.With(0x9C3C2C).Lathe(Up(0.44f), 9, (0.21f, 0), (0.215f, 0.1f));
        foreach (float bearing in Around(9))
        {
            shape
                .With(Straw * site.Roll(1, 1.2f))
                .Spike(
                    Polar(bearing, 0.22f).Lifted(0.85f),
                    Polar(bearing, 0.38f).Lifted(1.1f),
                    Polar(bearing, 0.56f).Lifted(1.16f),
                    0.09f,
                    0.09f,
                    steps: 2,
                    sides: 4
                );
        }
    }

    public static void Haystack(this Site site) =>
        site
            .Brush.With(Straw * 0.8f)
            .Lathe(default, 10, (1, -0.3f), (1.2f, 0.45f), (0.95f, 1.25f), (0.45f, 1.8f), (0, 2.05f));

    public static void Scarecrow(this Site site)
    {
        var shape = site.Brush;
        shape.With(Timber).Rod(Up(-0.2f), Up(2), 0.06f);
        shape.With(0x9C3C2C).Loft([new(Up(0.8f), 0.38f), new(Up(1.3f), 0.27f), new(Up(1.62f), 0.14f)], 7);
        shape.Mirrored(() =>
        {
            shape.With(0x9C3C2C).Rod(new(0.1f, 1.52f, 0), new(0.78f, 1.44f, 0), 0.12f, 0.15f);
            foreach (float fall in (float[])[0, 0.12f, -0.1f])
                shape.With(Straw).Rod(new(0.76f, 1.44f, 0), new(1.05f, 1.4f - fall, fall), 0.05f, 0.01f, 4);
            shape.With(Soot).Ball(new(0.08f, 1.9f, -0.18f), new(0.04f), 5, 2);
        });
        shape.With(0xD0B078).Ball(Up(1.86f), new(0.22f, 0.24f, 0.22f), 8, 5);
        shape.With(0x5C4430).Lathe(Up(1.98f), 9, (0.46f, -0.04f), (0.2f, 0.04f), (0.13f, 0.4f), (0, 0.42f));
    }

    /// <summary>Sharpened trunks along x.</summary>
    public static void Palisade(this Site site, float length)
    {
        var shape = site.Brush;
        foreach (float x in Steps(-length / 2, length / 2, (int)(length / 0.42f)))
        {
            var (foot, top) = (
                new Vector3(x, -0.3f, 0),
                new Vector3(x + site.Roll(-0.08f, 0.08f), site.Roll(1.9f, 2.5f), site.Roll(-0.1f, 0.1f))
            );
            shape.With(Wood * site.Roll(0.65f, 0.85f)).Rod(foot, top, 0.2f, 0.18f);
            shape.With(Wood * 1.25f).Rod(top, top + Up(0.42f), 0.18f, 0.01f);
        }

        foreach (float height in (float[])[0.75f, 1.5f])
            shape.With(Timber * 0.8f).Box(new(0, height, -0.2f), new(length + 0.3f, 0.13f, 0.12f));
    }

    /// <summary>Patched hides over crossed poles, with a skull above the way in.</summary>
    public static void HideTent(this Site site, Paint? patch = null)
    {
        const int panels = 9;
        var shape = site.Brush;
        foreach (var (panel, bearing) in Around(panels, 180f / panels).Index())
        {
            Vector3 On(float turn, float reach, float height) =>
                Polar(bearing + turn * 360 / panels, reach).Lifted(height);
            var hide = Hide * site.Roll(0.75f, 1.05f);
            var lower = panel % 4 == 1 ? patch ?? site.Palette.Cloth : hide * 0.95f;
            shape.With(hide).Face(On(0, 0.22f, 2.9f), On(1, 0.22f, 2.9f), On(1, 1.05f, 1.5f), On(0, 1.05f, 1.5f));
            shape
                .With(panel == panels / 2 ? Soot : lower)
                .Face(On(0, 1.05f, 1.5f), On(1, 1.05f, 1.5f), On(1, 1.9f, -0.15f), On(0, 1.9f, -0.15f));
            shape.With(Timber).Rod(On(0, 1.95f, -0.1f), On(0, -0.4f, 3.7f), 0.065f, 0.04f, 4);
        }

        site.At(new(0, 1.55f, -1.25f), 0, () => site.Skull(Paint.Glowing(0xE8600C, 0.4f), isHorned: true), 0.5f);
    }

    public static void Totem(this Site site)
    {
        var shape = site.Brush;
        shape.With(Timber).Rod(Up(-0.2f), Up(2.9f), 0.13f, 0.09f);
        shape.With(Timber * 1.2f).Rod(new(-0.8f, 2.05f, 0), new(0.8f, 2.15f, 0), 0.07f);
        site.At(new(0, 2.5f, -0.05f), 0, () => site.Skull(Paint.Glowing(0xE8600C, 0.4f), isHorned: true), 0.75f);
        site.At(new(0, 1.35f, -0.1f), 6, () => site.Skull(Soot, isHorned: false), 0.5f);
        foreach (var (index, x) in Steps(-0.7f, 0.7f, 4).Index())
        {
            var paint = (index % 2 == 0 ? site.Palette.Cloth : 0xD8A038) with { Sway = 0.6f };
            shape.With(paint).Face(new(x - 0.11f, 2.05f, -0.1f), new(x + 0.11f, 2.05f, -0.1f), new(x, 1.3f, -0.16f));
            shape.Face(new(x, 1.3f, -0.16f), new(x + 0.11f, 2.05f, -0.1f), new(x - 0.11f, 2.05f, -0.1f));
        }
    }

    public static void Watchtower(this Site site)
    {
        var shape = site.Brush;
        shape.With(Timber);
        foreach (float bearing in Around(4, 45))
        {
            shape.Rod(Polar(bearing, 1.9f).Lifted(-0.4f), Polar(bearing, 1.3f).Lifted(5.2f), 0.15f, 0.11f);
            shape.Rod(Polar(bearing, 1.75f).Lifted(0.6f), Polar(bearing + 90, 1.5f).Lifted(2.8f), 0.07f, sides: 4);
        }

        shape.With(Wood).Box(Up(3.1f), new(2.6f, 0.2f, 2.6f));
        foreach (float bearing in Around(4))
        {
            site.At(Polar(bearing, 1.2f).Lifted(3.55f), bearing, () =>
                site.Brush.With(Wood * 0.85f).Box(default, new(2.5f, 0.5f, 0.1f))
            );
        }
        foreach (float bearing in Around(4))
        {
            site.At(Up(5), bearing, () =>
                site
                    .Brush.With(Hide * site.Roll(0.8f, 1))
                    .Face(new(-1.7f, -0.1f, -1.7f), Up(1.5f), new(1.7f, -0.1f, -1.7f))
            );
        }
        site.At(new(0, 3.3f, -1.35f), 0, () => site.Hanging());
    }

    /// <summary>A windmill that has burnt out: the sails still turn.</summary>
    public static void BurntMill(this Site site)
    {
        var shape = site.Brush;
        shape.With(site.Palette.OtherStone * 0.6f).Lathe(default, 10, (2.9f, -1.5f), (2.6f, 1.7f), (2.4f, 1.7f));
        foreach (var (panel, bearing) in Around(10, 18).Index())
        {
            Vector3 On(float turn, float reach, float height) => Polar(bearing + turn, reach).Lifted(height);
            float top =
                panel % 3 == 0 ? 3.4f
                : panel % 3 == 1 ? 5.2f
                : 6.3f;
            var wall = ((Paint)0x8C7C68).Towards(Soot, 0.35f + 0.25f * (panel % 3));
            shape
                .With(wall)
                .Sheet(
                    1,
                    2,
                    (column, row) =>
                        shape.At(
                            On(column * 36, 2.45f - row * 0.17f * top / 2.6f, 1.6f + row * (top - 1.6f) / 2),
                            paint: wall.Towards(Soot, row * 0.5f)
                        ),
                    bothSides: true
                );
            shape.With(Soot).Rod(On(0, 2.45f, 1.2f), On(0, 1.95f, top + site.Roll(0.4f, 1.5f)), 0.12f, 0.07f, 5);
        }

        shape.With(Paint.Glowing(0xB02808, 0.5f)).Opening(new(0, 0, -2.78f), 0.6f, 1.5f);
        shape.With(Soot).Rod(new(0, 6, 1.6f), new(0, 6, -2.9f), 0.24f);
        shape.Rod(new(-1.9f, 5.8f, 0), new(1.9f, 6.1f, 0), 0.16f);
        site.Turning("burnt_sails", new(0, 6, -2.8f), new(0, 0, 360), 40, () =>
        {
            foreach (var (index, angle) in Around(4, 20).Index())
            {
                site.Brush.Placed(default, Turns.Euler(0, 0, angle), 1, () =>
                {
                    float length = index == 2 ? 2.6f : 5;
                    site.Brush.With(Soot).Beam(default, Up(length), 0.2f);
                    foreach (float height in Steps(1.3f, length - 0.1f, index == 2 ? 3 : 6))
                        site.Brush.With(Timber * 0.7f).Box(new(0.55f, height, 0), new(1.2f, 0.09f, 0.09f));
                    if (index == 0)
                        site.Brush.With(0x8C7C60).Box(new(0.6f, 2.3f, 0.06f), new(1.05f, 1.6f, 0.04f));
                });
            }
        });
        site.Fit("fire", new(0.9f, 1.7f, -1.4f));
        site.Fit("smoke", Up(5.5f));
        site.Flame(new(0, 1.6f, -3.6f), 0xFF8838, 9, 1.2f, 1);
    }

    /// <summary>Turns in the stream below, its face to the south.</summary>
    public static void WaterWheel(this Site site)
    {
        var shape = site.Brush;
        foreach (int side in BothSides)
            shape.With(Timber).Beam(new(side * 0.5f, -2.5f, 0.7f), new(0, 0.5f, 0.7f), 0.24f);
        shape.Rod(new(0, 0, 1.4f), new(0, 0, -0.8f), 0.16f);
        site.Turning("water_wheel", default, new(0, 0, -360), 14, () => site.Brush.Upright(default, () =>
            {
                foreach (float height in (float[])[-0.4f, 0.4f])
                {
                    site.Brush.With(Wood * 0.9f)
                        .Lathe(
                            Up(height),
                            16,
                            (1.75f, -0.06f),
                            (2.05f, -0.06f),
                            (2.05f, 0.06f),
                            (1.75f, 0.06f),
                            (1.75f, -0.06f)
                        );
                    foreach (float bearing in Steps(0, 135, 4))
                        site.Brush.With(Timber).Box(Up(height), new(3.8f, 0.09f, 0.14f), Turns.Euler(0, bearing));
                }

                foreach (float bearing in Around(12))
                {
                    site.Brush.With(Wood)
                        .Box(Polar(bearing, 2.1f).Lifted(0), new(0.08f, 1, 0.6f), Turns.Euler(0, bearing));
                }
            }));
    }

    public static void CharredBeams(this Site site)
    {
        foreach (var (index, bearing) in Around(5, site.Roll(0, 60)).Index())
        {
            var foot = Polar(bearing, 0.85f).Lifted(0);
            site.Brush.With(index % 2 == 0 ? Soot : Timber * 0.6f)
                .Beam(foot, new Vector3(-foot.X * 0.2f, 0.75f + 0.1f * index, -foot.Z * 0.2f), 0.2f);
        }

        site.Brush.With(Paint.Glowing(0xE8400C, 0.5f)).Ball(Up(0.05f), new(0.45f, 0.14f, 0.45f), 7, 2, lowest: 0);
    }

    public static void Sacks(this Site site)
    {
        foreach (
            var (x, z, height) in new[]
            {
                (-0.4f, 0.1f, 0f),
                (0.42f, 0.2f, 0),
                (0.02f, -0.45f, 0),
                (0.05f, 0.1f, 0.55f),
            }
        )
        {
            site.At(new(x, height, z), site.Roll(0, 90), () =>
                site
                    .Brush.With(((Paint)0xB89C6A) * site.Roll(0.85f, 1))
                    .Loft([new(default, 0.34f), new(Up(0.28f), 0.42f), new(Up(0.6f), 0.13f), new(Up(0.74f), 0.2f)], 7)
            );
        }
    }

    /// <summary>A worn millstone leaning on a block.</summary>
    public static void OldMillstone(this Site site)
    {
        site.Stone(new(0, 0.2f, 0.5f), new(1, 0.5f, 0.6f), 3);
        site.Brush.Placed(new(0, 0.62f, 0), Turns.Euler(-62, 10), 1, () =>
        {
            site.Brush.With(site.Palette.Stone)
                .Lathe(default, 14, (0.16f, 0.12f), (0.16f, -0.12f), (0.8f, -0.12f), (0.8f, 0.12f), (0.16f, 0.12f));
            foreach (float bearing in Around(8))
            {
                site.Brush.With(site.Palette.OtherStone * 0.6f)
                    .Stroke(Polar(bearing, 0.22f).Lifted(0.125f), Polar(bearing + 16, 0.74f).Lifted(0.125f), 0.05f);
            }
        });
    }

    /// <summary>An orb web that hangs upright at the origin and faces south.</summary>
    public static void Web(this Site site, float width, float height)
    {
        const int rays = 11,
            rings = 5;
        var shape = site.Brush;
        Vector3 On(int ray, float share) =>
            new(
                MathF.Sin(ray * MathF.Tau / rays) * width / 2 * share,
                MathF.Cos(ray * MathF.Tau / rays) * height / 2 * share,
                0.12f * MathF.Sin(ray * 2.3f) * share
            );
        void Strand(Vector3 from, Vector3 to, float thick)
        {
            var side = Vector3.Normalize(Vector3.Cross(to - from, Vector3.UnitZ)) * thick / 2;
            var paint = Silk with { Sway = 0.25f, Glow = 0.06f };
            shape.With(paint).Face(from - side, from + side, to + side, to - side);
            shape.Face(to - side, to + side, from + side, from - side);
        }

        for (int ray = 0; ray < rays; ray++)
        {
            Strand(default, On(ray, 1.15f), 0.045f);
            for (int ring = 1; ring <= rings; ring++)
                Strand(On(ray, ring / (rings + 0.4f)), On(ray + 1, (ring - 0.18f) / (rings + 0.4f)), 0.032f);
        }
    }

    /// <summary>Whoever is in there has stopped struggling.</summary>
    public static void Cocoon(this Site site, float length = 1.5f)
    {
        var shape = site.Brush;
        shape
            .With(Silk * 0.9f)
            .Loft(
                [
                    new(default, 0.05f),
                    new(Up(length * 0.2f), 0.26f),
                    new(Up(length * 0.6f), 0.33f),
                    new(Up(length * 0.88f), 0.2f),
                    new(Up(length), 0.05f),
                ],
                8
            );
        foreach (float height in Steps(0.18f, 0.85f, 5))
        {
            shape
                .With(Silk * 1.15f)
                .Lathe(
                    Up(length * height),
                    8,
                    (0.37f - MathF.Abs(height - 0.5f) * 0.3f, 0),
                    (0.36f - MathF.Abs(height - 0.5f) * 0.3f, 0.07f)
                );
        }
    }

    public static void Eggs(this Site site)
    {
        foreach (var (index, bearing) in Around(7).Index())
        {
            float size = site.Roll(0.2f, 0.36f);
            site.Brush.With(Silk.Towards(Paint.Glowing(0x9CD87C, 0.35f), index % 3 * 0.4f))
                .Ball(
                    Polar(bearing, index == 0 ? 0 : 0.42f).Lifted(size * 0.7f + (index == 0 ? 0.2f : 0)),
                    new(size, size * 1.25f, size),
                    7,
                    4
                );
        }
    }

    public static void Toadstools(this Site site, Paint cap)
    {
        foreach (var (index, bearing) in Around(5, site.Roll(0, 70)).Index())
        {
            float height = 0.75f / (1 + index * 0.35f);
            site.At(Polar(bearing, index * 0.13f).Lifted(0), bearing, () =>
            {
                site.Brush.With(0xC8C4B0).Rod(Up(-0.05f), Up(height), height * 0.16f, height * 0.11f);
                site.Brush.With(cap)
                    .Lathe(
                        Up(height),
                        8,
                        (height * 0.5f, -0.08f * height),
                        (height * 0.4f, height * 0.22f),
                        (0, height * 0.36f)
                    );
                site.Brush.With(cap * 0.5f).Lathe(Up(height), 8, (0, -0.04f), (height * 0.5f, -0.08f * height));
            });
        }
    }

    /// <summary>A raised stone with glowing runes on its southern face.</summary>
    public static void Menhir(this Site site, float height)
    {
        var shape = site.Brush;
        float girth = 0.42f + height * 0.09f;
        var lean = new Vector3(site.Roll(-0.06f, 0.06f), 0, site.Roll(-0.04f, 0.04f)) * height;
        shape.Facets(() =>
            shape.Shaded(
                () =>
                    shape
                        .With(site.AnyStone() * 0.95f)
                        .Loft(
                            [
                                new(Up(-0.4f), girth * 1.25f, girth * 0.8f, girth * 0.8f) { Squareness = 3 },
                                new(Up(height * 0.45f) + lean / 2, girth, girth * 0.66f, girth * 0.6f)
                                {
                                    Squareness = 3,
                                },
                                new(Up(height * 0.9f) + lean, girth * 0.78f, girth * 0.5f, girth * 0.5f)
                                {
                                    Squareness = 3,
                                },
                                new(Up(height) + lean, girth * 0.4f, girth * 0.25f, girth * 0.3f),
                            ],
                            7
                        ),
                (point, paint) => paint.Towards(site.Palette.Cover, Ramp(height * 0.86f, height, point.Y) * 0.8f)
            )
        );
        foreach (float rise in Steps(height * 0.35f, height * 0.75f, Math.Max(1, (int)(height / 0.95f))))
        {
            shape
                .With(site.Palette.Accent)
                .Placed(
                    new Vector3(0, rise, -girth * (0.86f - rise / height * 0.26f)) + lean * rise / height,
                    Turns.Euler(-86),
                    1,
                    () => site.Rune(default, 0, 0.2f + height * 0.09f)
                );
        }
    }

    /// <summary>Two raised stones and one across them.</summary>
    public static void Trilithon(this Site site, float height)
    {
        foreach (int side in BothSides)
            site.At(new(side * height * 0.4f, 0, 0), side * 4, () => site.Menhir(height));
        site.Brush.Shaded(
            () => site.Stone(Up(height + 0.2f), new(height * 1.25f, 0.75f, 1.1f), 1.5f),
            (point, paint) => paint.Towards(site.Palette.Cover, Ramp(height + 0.4f, height + 0.56f, point.Y) * 0.7f)
        );
    }

    /// <summary>A cave between boulders.</summary>
    public static void Den(this Site site)
    {
        site.At(Up(0.3f), 0, () => site.Rock(1.6f), 2.1f);
        foreach (int side in BothSides)
            site.At(new(side * 2.2f, 0, -0.9f), side * 50, () => site.Rock(1.3f), 1.1f);
        site.Brush.With(0x14181C).Opening(new(0, -0.3f, -2.5f), 1, 1.1f);
        site.Brush.Mirrored(() =>
            site
                .Brush.With(Paint.Glowing(0xE8C040, 0.8f))
                .Ball(new(0.17f, 0.85f, -2.55f), new(0.07f, 0.045f, 0.02f), 5, 2)
        );
        site.At(new(1, 0, -3), 30, site.Bones, 1.4f);
    }

    /// <summary>What is left of something large.</summary>
    public static void Ribs(this Site site)
    {
        site.Brush.With(Ivory * 0.85f).Rod(new(0, 0.14f, -1), new(0, 0.1f, 1.1f), 0.09f, 0.05f);
        foreach (float z in Steps(-0.75f, 0.75f, 5))
        {
            site.Brush.Mirrored(() =>
                site
                    .Brush.With(Ivory * 0.9f)
                    .Spike(
                        new(0.02f, 0.1f, z),
                        new(0.72f, 0.5f, z),
                        new(0.32f, 1.05f - MathF.Abs(z) * 0.3f, z + 0.05f),
                        0.085f,
                        0.085f,
                        steps: 4,
                        sides: 5
                    )
            );
        }
        site.At(new(0, 0, -1.45f), 0, () => site.Skull(0x1C1620, isHorned: true), 0.6f);
    }
}
