namespace Orvane.Art.Places;

/// <summary>The paints of foliage, in its depth and in the sun.</summary>
internal readonly record struct Shades(Paint Dark, Paint Light);

/// <summary>Trees, rocks, grass and crystals.</summary>
internal static class Nature
{
    public static readonly Shades Green = new(0x2C5434, 0x7EA048);
    public static readonly Shades Orange = new(0x98442A, 0xE0903C);
    public static readonly Shades Golden = new(0x7C5A26, 0xD0A844);
    public static readonly Shades Blossom = new(0xA4506A, 0xE8A8B4);

    private static readonly Paint Bark = 0x6B4A34;

    /// <param name="isFar">Nobody comes near enough to tell its leaves apart.</param>
    public static void Tree(this Site site, Shades leaves, bool isFar = false)
    {
        int Fewer(int count) => isFar ? count / 4 : count;
        var shape = site.Brush.With(Bark);
        var crown = Polar(site.Roll(0, 360), 0.35f).Lifted(3.7f);
        var root = new Ring(Up(-0.3f), 0.48f) { Paint = Bark * 0.7f };
        shape.Tube([root, new(Up(0.4f), 0.27f), new(new(-crown.X / 3, 1.5f, 0), 0.2f), new(crown, 0.12f)], 7);
        foreach (float bearing in Around(4, site.Roll(0, 90)))
        {
            shape.Spike(
                Up(0.4f),
                Polar(bearing, 0.35f).Lifted(0.08f),
                Polar(bearing, 0.85f).Lifted(-0.12f),
                0.15f,
                0.15f,
                steps: 2
            );
            shape.Spike(
                Up(1.95f),
                Polar(bearing + 30, 0.7f).Lifted(2.3f),
                Polar(bearing + 30, 1.3f).Lifted(3.3f),
                0.1f,
                0.1f,
                steps: 2
            );
        }

        site.Foliage(crown + Up(0.85f), 1.2f, crown, 1.6f, leaves, sides: isFar ? 7 : 9, sprigs: Fewer(44));
        foreach (float bearing in Around(6, site.Roll(0, 60)))
        {
            var centre = crown + Polar(bearing, site.Roll(1.1f, 1.4f)).Lifted(site.Roll(-0.4f, 0.45f));
            site.Foliage(centre, site.Roll(0.78f, 1.05f), crown, 1.6f, leaves, sides: isFar ? 6 : 8, sprigs: Fewer(34));
        }
    }

    public static void Bush(this Site site, Shades leaves, Paint? berries = null)
    {
        foreach (float bearing in Around(3))
        {
            float radius = site.Roll(0.42f, 0.6f);
            var centre = Polar(bearing, 0.4f).Lifted(radius * 0.55f);
            site.Foliage(centre, radius, Up(0.2f), 0.7f, leaves, sides: 7, sprigs: 18);
            foreach (float side in berries == null ? [] : Around(4, bearing))
            {
                site.Brush.With(berries ?? default)
                    .Ball(
                        centre + Polar(side, radius * 0.7f).Lifted(radius * site.Roll(0.5f, 0.7f)),
                        new(0.085f),
                        4,
                        2
                    );
            }
        }
    }

    public static void Pine(this Site site, Paint dark, Paint light, Paint? snow = null)
    {
        const int boughs = 8;
        var shape = site.Brush;
        shape.With(Bark * 0.85f).Rod(Up(-0.4f), Up(1.6f), 0.26f, 0.17f);
        for (int tier = 0; tier < 5; tier++)
        {
            var (height, radius, first) = (1.1f + tier * 0.95f, 1.75f - tier * 0.29f, site.Roll(0, 90));
            var needles = dark.Towards(light, 0.15f + tier * 0.12f) with { Sway = 0.2f };
            var top = (snow ?? needles.Towards(light, 0.6f)) with { Sway = 0.2f };
            (float Reach, float Rise, Paint Paint)[] rows =
            [
                (0, 1.65f, top),
                (0.7f, 0.32f, snow == null ? needles * 1.1f : top),
                (0.76f, 0.2f, needles),
                (1, -0.18f, needles * 1.15f),
                (0, 0.2f, dark * 0.5f),
            ];
            shape.Sheet(boughs * 2, rows.Length - 1, (column, row) =>
            {
                float notch = column % 2 * rows[row].Reach;
                var spot = Polar(
                    first + column % (boughs * 2) * 180f / boughs,
                    radius * rows[row].Reach * (1 - notch * 0.25f)
                );
                return shape.At(spot.Lifted(height + rows[row].Rise + notch * 0.22f), paint: rows[row].Paint);
            });
        }
    }

    public static void DeadTree(this Site site, Paint bark, Paint tips)
    {
        var shape = site.Brush.With(bark);
        shape.Spike(Up(-0.3f), new(0.7f, 2, 0.2f), new(-0.4f, 4.4f, 0), 0.4f, 0.4f, tipPaint: tips, steps: 5, sides: 6);
        foreach (var (index, bearing) in Around(5, site.Roll(0, 70)).Index())
        {
            var fork = new Vector3(0.22f, 1.5f + index * 2 % 5 * 0.33f, 0.08f);
            var elbow = fork + Polar(bearing, site.Roll(1.1f, 1.6f)).Lifted(0.3f);
            shape.Spike(fork, elbow, elbow + Polar(bearing + 40, 0.3f).Lifted(1.3f), 0.15f, 0.15f, tipPaint: tips);
            shape.Spike(
                Up(0.45f),
                Polar(bearing, 0.4f).Lifted(0.1f),
                Polar(bearing, 1).Lifted(-0.1f),
                0.17f,
                0.17f,
                steps: 2
            );
        }
    }

    /// <summary>A boulder about two metres wide, chiselled by a few planes, with the palette's cover on top.</summary>
    public static void Rock(this Site site, float height = 0.8f)
    {
        var cuts = Around(11)
            .Select(bearing =>
                (
                    Way: Vector3.Normalize(Polar(bearing * 4, 1).Lifted(site.Roll(-0.1f, 1.6f))),
                    Limit: site.Roll(0.62f, 0.88f)
                )
            )
            .ToList();
        Vector3 Chiselled(Vector3 point) =>
            cuts.Aggregate(point, (rest, cut) => rest - cut.Way * MathF.Max(Vector3.Dot(rest, cut.Way) - cut.Limit, 0));

        var rock = new Shape { Faceted = true };
        rock.Changed(
            () => rock.Ball(default, Vector3.One, 9, 4, lowest: -35),
            corner =>
                corner with
                {
                    Position = Chiselled(corner.Position) * new Vector3(1.25f, height * 1.2f, 1.05f) + Up(0.12f),
                }
        );
        foreach (ref var corner in rock.Finish().Corners)
        {
            var stone = site.Palette.Rock * (0.85f + 0.22f * corner.Position.Y / height);
            corner.Paint = stone.Towards(site.Palette.Cover, Ramp(0.6f, 0.85f, corner.Normal.Y) * 0.85f);
        }

        site.Brush.Add(rock);
    }

    public static void Pebbles(this Site site)
    {
        foreach (var (index, bearing) in Around(4).Index())
        {
            var size = new Vector3(1, 0.55f, 0.8f) * 0.27f / (1 + index * 0.7f);
            site.Brush.With(site.Palette.Rock * site.Roll(0.9f, 1.3f))
                .Ball(
                    Polar(bearing, index * 0.12f + 0.15f).Lifted(0.02f),
                    size,
                    5,
                    2,
                    Turns.Euler(0, bearing),
                    lowest: -30
                );
        }
    }

    /// <summary>
    /// Single blades over a disc, lit like the ground that they grow from. For details, which are drawn from both
    /// sides.
    /// </summary>
    public static void Grass(this Site site, Paint root, Paint tip, float radius, int tufts, float height = 0.3f)
    {
        var shape = site.Brush;
        Corner Lit(Vector3 point, Paint paint) => shape.At(point, paint: paint) with { Normal = Vector3.UnitY };
        for (int tuft = 0; tuft < tufts; tuft++)
        {
            var foot = Polar(site.Roll(0, 360), radius * MathF.Sqrt(site.Roll())).Lifted(-0.03f);
            foreach (float bearing in Around(4, site.Roll(0, 90)))
            {
                var side = Polar(bearing + 90, 0.04f).Lifted(0);
                var end = foot + Polar(bearing, height * site.Roll(0.2f, 0.6f)).Lifted(height * site.Roll(0.6f, 1.25f));
                shape.Triangle(
                    Lit(foot - side, root),
                    Lit(end, (tip * site.Roll(0.9f, 1.08f)) with { Sway = 0.6f }),
                    Lit(foot + side, root)
                );
            }
        }
    }

    /// <summary>
    /// A clump of broad leaves and blooms, low enough to walk through and large enough for every quality level.
    /// </summary>
    public static void Flowers(this Site site, Paint petals, int blooms = 6, int heart = 0xF0B030)
    {
        var shape = site.Brush;
        foreach (float bearing in Around(blooms, site.Roll(0, 60)))
        {
            var foot = Polar(bearing, site.Roll(0.1f, 0.45f)).Lifted(0);
            var head = foot + Up(site.Roll(0.15f, 0.23f));
            foreach (float leaf in Around(3, bearing))
            {
                shape
                    .With(Green.Dark.Towards(Green.Light, site.Roll(0.3f, 0.6f)))
                    .Face(
                        foot,
                        foot + Polar(leaf - 30, 0.15f).Lifted(0.1f),
                        foot + Polar(leaf, 0.28f).Lifted(0.11f),
                        foot + Polar(leaf + 30, 0.15f).Lifted(0.1f)
                    );
            }

            foreach (float petal in Around(5, bearing))
            {
                Corner Rim(float side) =>
                    shape.At(head + Polar(petal + side, 0.125f).Lifted(0.02f), paint: petals) with
                    {
                        Normal = Vector3.UnitY,
                    };
                shape.Triangle(shape.At(head, paint: heart) with { Normal = Vector3.UnitY }, Rim(-27), Rim(27));
            }
        }
    }

    /// <summary>A cluster about two metres high, glowing more towards its points.</summary>
    public static void Crystals(this Site site, Paint root, Paint tip, int count = 6)
    {
        site.Crystal(2.1f, 0.3f, root, tip);
        foreach (float bearing in Around(count, site.Roll(0, 60)))
        {
            site.Brush.Placed(
                Polar(bearing, 0.25f).Lifted(-0.1f),
                Turns.Euler(site.Roll(18, 48), bearing),
                site.Roll(0.35f, 0.72f),
                () => site.Crystal(2.1f, 0.36f, root, tip)
            );
        }
    }

    public static void Crystal(this Site site, float height, float radius, Paint root, Paint tip)
    {
        var shape = site.Brush;
        Corner On(float bearing, float reach, float rise, float light) =>
            shape.At(
                Polar(bearing, radius * reach).Lifted(height * rise),
                paint: (root.Towards(tip, rise) * light) with
                {
                    Gloss = 0.8f,
                }
            );
        foreach (var (side, bearing) in Around(6).Index())
        {
            float light = 0.58f + side * 5 % 3 * 0.21f;
            float next = bearing + 60;
            shape.Quad(
                On(bearing, 0.7f, 0, light),
                On(next, 0.7f, 0, light),
                On(next, 1, 0.76f, light),
                On(bearing, 1, 0.76f, light)
            );
            shape.Triangle(
                On(bearing, 1, 0.76f, light * 1.35f),
                On(next, 1, 0.76f, light * 1.35f),
                On(0, 0, 1, light * 1.7f)
            );
        }
    }

    /// <summary>A lump of leaves or cloud, lit partly as the whole crown round <paramref name="heart"/> that it belongs
    /// to.</summary>
    public static void Foliage(
        this Site site,
        Vector3 centre,
        float radius,
        Vector3 heart,
        float spread,
        Shades paints,
        int sides,
        int sprigs = 0
    )
    {
        var lump = new Shape();
        int seed = (int)site.Roll(0, 1000);
        lump.Changed(() => lump.Ball(default, Vector3.One, sides, sides * 6 / 10), corner => Grown(corner, 0));
        for (int sprig = 0; sprig < sprigs; sprig++)
        {
            // Leaves that lie like shingles and lift their tips, to break the ball's outline.
            float height = 1 - 1.5f * (sprig + 0.5f) / sprigs;
            var way = Polar(sprig * 137.5f, MathF.Sqrt(1 - height * height)).Lifted(height);
            float lighter = site.Roll(0.04f, 0.26f);
            lump.Changed(
                () =>
                    lump.Placed(
                        way,
                        Turns.Along(way, Polar(site.Roll(0, 360), 0.6f).Lifted(-1)),
                        site.Roll(0.26f, 0.38f),
                        () =>
                            lump.Face(
                                new(0, -0.05f, -0.7f),
                                new(-0.55f, 0.15f, 0.1f),
                                new(0, 0.32f, 0.9f),
                                new(0.55f, 0.15f, 0.1f)
                            )
                    ),
                corner => Grown(corner, lighter)
            );
        }

        site.Brush.Add(lump);

        Corner Grown(Corner corner, float lighter)
        {
            var way = Vector3.Round(corner.Position * 1000) / 1000;
            float swell = Noise(new Vector2(way.X + way.Y * 1.7f, way.Z - way.Y), 0.55f, seed);
            var point = centre + way * new Vector3(1, 0.82f, 1) * radius * (0.74f + 0.52f * swell);
            float light =
                Ramp(-spread * 0.8f, spread * 1.1f, point.Y - heart.Y) * 0.65f
                + MathF.Max(way.Y, 0) * 0.15f
                + (swell - 0.5f) * 0.3f;
            var normal = Vector3.Normalize(way + (point - heart) / spread * 0.6f);
            var paint = paints.Dark.Towards(paints.Light, light + lighter) with { Sway = 0.3f };
            return corner with { Position = point, Normal = normal, Paint = paint };
        }
    }
}
