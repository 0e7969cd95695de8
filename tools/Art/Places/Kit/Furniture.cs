using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>What people have left standing about: banners, lamps, wares and graves.</summary>
internal static class Furniture
{
    public static void Banner(this Site site, Paint? cloth = null)
    {
        site.Stone(Up(0.12f), new(0.5f, 0.35f, 0.5f));
        site.Brush.With(Timber).Rod(default, Up(4.2f), 0.065f, 0.05f);
        site.Brush.With(Gold).Lathe(Up(4.2f), 4, (0.03f, 0), (0.11f, 0.13f), (0, 0.45f));
        site.At(new(0, 4.05f, -0.1f), 0, () => site.Hanging(cloth));
    }

    /// <summary>A banner's cloth with its border and star, hanging from a rod at the origin.</summary>
    public static void Hanging(this Site site, Paint? cloth = null)
    {
        const int rows = 6;
        var shape = site.Brush;
        Vector3 On(float across, float down) =>
            new(across * 0.56f, -down * (2.15f - MathF.Abs(across) * 0.32f), -0.05f * down * MathF.Sin(down * 5));
        Corner Woven(float across, float down, Paint paint, float before = 0) =>
            shape.At(
                On(across, down) - Vector3.UnitZ * before,
                paint: (paint * (1 - 0.18f * down)) with
                {
                    Sway = down * 0.9f,
                }
            );
        void Strip(float left, float right, float top, float bottom, Paint paint, int steps) =>
            shape.Sheet(
                1,
                steps,
                (column, row) => Woven(column == 0 ? left : right, float.Lerp(bottom, top, (float)row / steps), paint),
                bothSides: true
            );

        shape.With(Timber).Rod(new(-0.68f, 0, 0), new(0.68f, 0, 0), 0.04f, sides: 5);
        foreach (float left in (float[])[-0.84f, 0])
        {
            Strip(left, left + 0.84f, 0, 0.94f, cloth ?? site.Palette.Cloth, rows);
            Strip(left, left + 0.84f, 0.94f, 1, 0xD9A23C, 1);
            Strip(left < 0 ? -1 : 0.84f, left < 0 ? -0.84f : 1, 0, 1, 0xD9A23C, rows);
        }

        Corner OfStar(Vector2 offset) => Woven(offset.X, 0.42f - offset.Y, 0xEBC05C, before: 0.055f);
        Corner Point(int index) =>
            OfStar(Polar(index * 45, 1) * (index % 2 == 0 ? new Vector2(0.6f, 0.27f) : new Vector2(0.2f, 0.07f)));
        for (int index = 0; index < 8; index++)
            shape.Triangle(OfStar(default), Point(index), Point(index + 1));
    }

    public static void Pennant(this Site site)
    {
        var shape = site.Brush;
        shape.With(Gold).Rod(default, Up(1.7f), 0.05f, 0.03f, 4);
        shape.Sheet(
            4,
            1,
            (column, row) =>
                shape.At(
                    new(column * 0.42f, 1.3f + (row - 0.5f) * (0.65f - column * 0.15f), 0.12f * MathF.Sin(column * 2)),
                    paint: site.Palette.Cloth with
                    {
                        Sway = column / 4f,
                    }
                ),
            bothSides: true
        );
    }

    /// <summary>A tall pole from which a long swallow-tailed flag flies to the east.</summary>
    public static void Standard(this Site site, string flagName, float height)
    {
        const int steps = 10;
        const float grain = 0.22f;
        site.Stone(Up(0.15f), new(0.6f, 0.4f, 0.6f));
        site.Brush.With(Timber).Rod(default, Up(height), 0.08f, 0.055f);
        site.Brush.With(Gold).Lathe(Up(height), 5, (0.04f, 0), (0.13f, 0.14f), (0, 0.5f));
        site.At(Up(height - 0.8f), 0, () => site.Billowing(flagName, default, 4, () =>
                {
                    foreach (var (paint, lower) in new[] { ((Paint)0xD8CCB0, -1), (site.Palette.Cloth, 0) })
                    {
                        site.Brush.With(paint)
                            .Sheet(
                                steps,
                                1,
                                (column, row) =>
                                {
                                    var (along, rise) = ((float)column / steps, lower + row);
                                    float notch = column == steps && rise == 0 ? 0.6f : 0;
                                    return site.Brush.At(
                                        new Vector3(along * 2.8f - notch, rise * (0.62f - 0.22f * along), 0) / grain
                                    );
                                },
                                bothSides: true
                            );
                    }
                }), grain);
    }

    /// <summary>A sagging line of little flags.</summary>
    public static void Bunting(this Site site, Vector3 from, Vector3 to)
    {
        var shape = site.Brush;
        Paint[] colours = [site.Palette.Cloth, 0xE6D8B4, 0x34609E, 0xE0A838];
        Vector3[] knots =
        [
            .. Steps(0, 1, (int)(Vector3.Distance(from, to) / 0.5f))
                .Select(share => Vector3.Lerp(from, to, share) - Up(2.2f * share * (1 - share))),
        ];
        shape.With(Timber).Tube([.. knots.Select(knot => new Ring(knot, 0.015f))], 3, Vector3.UnitY);
        for (int i = 1; i < knots.Length; i++)
        {
            var (left, right) = (
                shape.With(colours[i % 4]).At(knots[i - 1]),
                shape.At(Vector3.Lerp(knots[i - 1], knots[i], 0.8f))
            );
            var tip = shape.At(
                Vector3.Lerp(knots[i - 1], knots[i], 0.4f) - Up(0.42f),
                paint: shape.Paint with
                {
                    Sway = 1,
                }
            );
            shape.Triangle(left, right, tip);
            shape.Triangle(right, left, tip);
        }
    }

    public static void Lantern(this Site site)
    {
        var shape = site.Brush;
        site.Stone(Up(0.14f), new(0.42f, 0.36f, 0.42f));
        shape.With(Iron).Lathe(default, 6, (0.12f, 0.3f), (0.055f, 0.6f), (0.045f, 2.35f), (0.17f, 2.48f));
        shape.Facets(() => shape.Lathe(default, 4, (0, 2.9f), (0.36f, 2.9f), (0.1f, 3.12f), (0, 3.32f)));
        foreach (float bearing in Around(4, 45))
            shape.Rod(Polar(bearing, 0.17f).Lifted(2.46f), Polar(bearing, 0.26f).Lifted(2.9f), 0.022f, sides: 3);
        shape.With(Paint.Glowing(0xFFB84A, 0.7f)).Lathe(default, 4, (0.15f, 2.48f), (0.24f, 2.9f));
        site.Lamp(Up(2.68f), 0xFFC46A, 8);
    }

    public static void Brazier(this Site site)
    {
        var shape = site.Brush;
        shape.With(site.AnyStone()).Lathe(default, 8, (0.5f, -0.1f), (0.5f, 0.2f), (0.28f, 0.35f), (0.22f, 0.85f));
        shape.With(Iron).Lathe(default, 8, (0.2f, 0.82f), (0.5f, 1), (0.6f, 1.25f), (0.5f, 1.25f));
        foreach (float bearing in Around(4, 45))
        {
            shape.Spike(
                Polar(bearing, 0.48f).Lifted(1),
                Polar(bearing, 0.75f).Lifted(1.25f),
                Polar(bearing, 0.6f).Lifted(1.6f),
                0.07f,
                0.07f,
                steps: 2
            );
        }
        shape.With(Paint.Glowing(0xE8400C, 0.6f)).Lathe(default, 8, (0.5f, 1.22f), (0, 1.34f));
        site.Fit("fire", Up(1.35f));
        site.Flame(Up(1.9f), 0xFFA850, 8, 0.9f, 1.1f);
    }

    /// <summary>In a bracket on a wall behind the point.</summary>
    public static void Torch(this Site site, Vector3 point)
    {
        site.Brush.With(Iron).Rod(point + new Vector3(0, -0.75f, 0.45f), point, 0.04f, 0.07f, 5);
        site.Brush.Lathe(point, 6, (0.06f, -0.12f), (0.17f, 0.1f));
        site.Brush.With(site.Palette.Accent).Ball(point + Up(0.12f), new(0.13f, 0.16f, 0.13f), 6, 3);
        site.Fit("torch", point + Up(0.2f));
        site.Flame(point + new Vector3(0, 0.3f, -0.3f), 0xFFA850, 9, 1.3f, 1.1f);
    }

    public static void Campfire(this Site site)
    {
        foreach (float bearing in Around(8))
        {
            site.Brush.With(site.Palette.Rock * site.Roll(0.8f, 1.1f))
                .Ball(Polar(bearing, 0.65f).Lifted(0.08f), new(0.24f, 0.2f, 0.22f), 5, 3);
            site.Brush.With(Timber)
                .Rod(Polar(bearing, 0.45f).Lifted(0), Polar(bearing + 90, 0.08f).Lifted(0.5f), 0.06f, sides: 4);
        }

        site.Fit("fire", Up(0.3f));
        site.Flame(Up(1), 0xFF9A40, 7, 1.2f, 1.2f);
    }

    public static void Crate(this Site site, Vector3 foot, float bearing, float size) =>
        site.At(
            foot + Up(size / 2),
            bearing,
            () =>
            {
                var shape = site.Brush;
                shape.With(Wood * 0.8f).Box(default, new(0.92f));
                shape.With(Wood * 1.15f).Beam(new(-0.4f, -0.4f, 0), new(0.4f, 0.4f, 0), 0.14f, 0.97f);
                foreach (int side in BothSides)
                {
                    shape.Box(Up(side * 0.42f), new(1, 0.14f, 1));
                    shape.Box(new(side * 0.43f, 0, -0.43f), new(0.15f, 1, 0.15f));
                    shape.Box(new(side * 0.43f, 0, 0.43f), new(0.15f, 1, 0.15f));
                }
            },
            size
        );

    public static void Barrel(this Site site, Vector3 foot)
    {
        var shape = site.Brush;
        shape
            .With(Wood * site.Roll(0.85f, 1.05f))
            .Lathe(foot, 9, (0.33f, 0), (0.42f, 0.3f), (0.42f, 0.65f), (0.33f, 0.98f), (0.29f, 0.92f), (0, 0.92f));
        foreach (float height in (float[])[0.24f, 0.63f])
            shape.With(Iron).Lathe(foot, 9, (0.435f, height), (0.435f, height + 0.08f));
    }

    public static void Wares(this Site site)
    {
        site.Crate(new(-0.4f, 0, 0.2f), site.Roll(-10, 10), 0.95f);
        site.Crate(new(-0.35f, 0.95f, 0.2f), site.Roll(15, 40), 0.62f);
        site.Barrel(new(0.62f, 0, 0.3f));
        site.At(new(0.3f, 0, -0.5f), 0, () =>
            site
                .Brush.With(0xB89C6A)
                .Loft([new(default, 0.26f), new(Up(0.25f), 0.33f), new(Up(0.55f), 0.1f), new(Up(0.68f), 0.17f)], 7)
        );
    }

    public static void Fence(this Site site, float length)
    {
        Vector3[] posts =
        [
            .. Steps(-length / 2, length / 2, (int)(length / 1.6f) + 1)
                .Select(x => new Vector3(x, 0, site.Roll(-0.08f, 0.08f))),
        ];
        foreach (var post in posts)
        {
            site.Brush.With(Wood * site.Roll(0.7f, 0.9f))
                .Beam(post - Up(0.2f), post + new Vector3(site.Roll(-0.06f, 0.06f), 1.05f, 0), 0.16f);
        }
        foreach (var (from, to) in posts.Zip(posts.Skip(1)))
        {
            foreach (float height in (float[])[0.4f, 0.8f])
            {
                site.Brush.With(Wood * site.Roll(0.9f, 1.1f))
                    .Beam(from + Up(height + site.Roll(-0.05f, 0.05f)), to + Up(height), 0.13f, 0.06f);
            }
        }
    }

    public static void Cart(this Site site)
    {
        var shape = site.Brush;
        shape.With(Wood * 0.8f).Box(Up(0.7f), new(2.2f, 0.12f, 1.2f));
        foreach (int side in BothSides)
        {
            shape.With(Wood).Box(new(0, 0.95f, side * 0.6f), new(2.3f, 0.36f, 0.08f));
            shape.Beam(new(1, 0.68f, side * 0.45f), new(2.3f, 0.05f, side * 0.4f), 0.09f);
            shape.Upright(new(-0.2f, 0.56f, side * 0.74f), () =>
            {
                shape
                    .With(Timber)
                    .Lathe(
                        default,
                        10,
                        (0.45f, -0.05f),
                        (0.58f, -0.05f),
                        (0.58f, 0.05f),
                        (0.45f, 0.05f),
                        (0.45f, -0.05f)
                    );
                foreach (float bearing in Steps(0, 120, 3))
                    shape.With(Wood).Box(default, new(1, 0.06f, 0.08f), Turns.Euler(0, bearing));
            });
        }

        shape.With(0xC9A244).Ball(Up(0.85f), new(1.05f, 0.75f, 0.58f), 8, 3, lowest: 0, squareness: 2.8f);
    }

    public static void Tent(this Site site, Paint cloth, Paint stripe)
    {
        var shape = site.Brush;
        foreach (var (panel, bearing) in Around(12, 15).Index())
        {
            Vector3 On(float turn, float reach, float height) => Polar(bearing + turn, reach).Lifted(height);
            shape.With(panel % 2 == 0 ? cloth : stripe).Face(On(0, 0, 3.5f), On(0, 0.8f, 2.6f), On(30, 0.8f, 2.6f));
            shape.Face(On(0, 0.8f, 2.6f), On(0, 1.85f, 1.95f), On(30, 1.85f, 1.95f), On(30, 0.8f, 2.6f));
            shape.Face(
                On(0, 1.85f, 1.95f),
                On(0, 1.86f, 1.72f),
                On(15, 1.82f, 1.58f),
                On(30, 1.86f, 1.72f),
                On(30, 1.85f, 1.95f)
            );
            void Wall() => shape.Face(On(0, 1.6f, 2), On(0, 1.78f, -0.1f), On(30, 1.78f, -0.1f), On(30, 1.6f, 2));
            shape.Paint *= 0.92f;
            if (panel != 5)
            {
                Wall();
                continue;
            }

            // The door: two flaps drawn aside, and the light of a lantern on the ground behind them.
            shape.Face(
                On(0, 1.64f, 2),
                On(0, 1.82f, -0.1f),
                On(5, 1.8f, -0.1f),
                On(8, 1.71f, 0.9f),
                On(15, 1.62f, 1.98f)
            );
            shape.Face(
                On(15, 1.62f, 1.98f),
                On(22, 1.71f, 0.9f),
                On(25, 1.8f, -0.1f),
                On(30, 1.82f, -0.1f),
                On(30, 1.64f, 2)
            );
            shape.Shaded(Wall, (point, _) => Paint.Mix(Paint.Glowing(0x9A5A26, 0.12f), 0x3E241C, point.Y / 2));
            shape.With(Paint.Glowing(0xFFC46A)).Ball(On(15, 1.72f, 1.15f), new(0.08f, 0.11f, 0.08f), 6, 4);
        }

        site.At(Up(3.3f), 0, site.Pennant, 0.6f);
    }

    /// <summary>Point down, and about as long as a man.</summary>
    public static void Sword(this Site site, Paint blade, Paint hilt)
    {
        var shape = site.Brush;
        Ring Edge(float height, float width) => new(Up(height), width, width / 3, width / 3) { Squareness = 2 };
        shape.Facets(() =>
            shape.With(blade).Loft([Edge(-0.05f, 0.01f), Edge(0.2f, 0.1f), Edge(1.25f, 0.115f)], 4, arc: (0, 360))
        );
        shape.With(hilt).Block(Up(1.28f), new(0.56f, 0.09f, 0.11f), bevel: 0.025f);
        shape.Ball(Up(1.68f), new(0.07f), 6, 3);
        shape.With(hilt * 0.6f).Rod(Up(1.3f), Up(1.65f), 0.04f, sides: 5);
    }

    /// <summary>About a metre wide, resting on its jaw.</summary>
    public static void Skull(this Site site, Paint eyes, bool isHorned)
    {
        var shape = site.Brush;
        shape.With(Ivory).Ball(Up(0.56f), new(0.5f, 0.44f, 0.52f), 10, 6, squareness: 2.4f);
        shape.Block(new(0, 0.26f, -0.32f), new(0.52f, 0.26f, 0.5f), bevel: 0.08f);
        foreach (float x in Steps(-0.18f, 0.18f, 4))
            shape.Rod(new(x, 0.18f, -0.5f), new(x, -0.02f, -0.52f), 0.06f, 0.025f, 4);
        shape.With(0x1C1620).Face(new(-0.06f, 0.27f, -0.58f), new(0, 0.4f, -0.58f), new(0.06f, 0.27f, -0.58f));
        shape.Mirrored(() =>
        {
            shape
                .With(0x1C1620)
                .Ball(new(0.21f, 0.53f, -0.45f), new(0.16f, 0.12f, 0.08f), 7, 3, Turns.Euler(0, -18, 20));
            shape.With(eyes).Ball(new(0.2f, 0.52f, -0.52f), new(0.07f, 0.05f, 0.03f), 5, 2);
            shape.With(Ivory).Rod(new(0.04f, 0.59f, -0.52f), new(0.4f, 0.72f, -0.38f), 0.06f, 0.07f, 5);
            if (isHorned)
            {
                shape
                    .With(Ivory * 0.8f)
                    .Spike(
                        new(0.35f, 0.75f, 0),
                        new(1.15f, 0.75f, 0),
                        new(0.85f, 1.65f, -0.25f),
                        0.19f,
                        0.19f,
                        tipPaint: Timber,
                        steps: 6,
                        sides: 7
                    );
            }
        });
    }

    public static void Bones(this Site site)
    {
        site.At(default, site.Roll(-50, 50), () => site.Skull(0x1C1620, isHorned: false), 0.24f);
        foreach (var (x, z, bearing) in new[] { (0.3f, -0.25f, 65), (0.5f, -0.4f, 5), (-0.75f, 0.2f, 110) })
        {
            var from = new Vector3(x, 0.06f, z);
            var to = from + Polar(bearing, 0.5f).Lifted(0);
            Ring On(float share, float radius) => new(Vector3.Lerp(from, to, share), radius);
            site.Brush.With(Ivory * 0.8f).Tube([On(0, 0.06f), On(0.2f, 0.028f), On(0.8f, 0.028f), On(1, 0.06f)], 4);
        }
    }

    public static void Tomb(this Site site)
    {
        site.Stone(Up(0.1f), new(1.5f, 0.3f, 2.7f), 0);
        site.Stone(Up(0.55f), new(1.1f, 0.7f, 2.3f), 0);
        site.Stone(Up(1), new(1.35f, 0.24f, 2.5f), 0.5f, Turns.Euler(0, site.Roll(-7, 7)));
        site.Brush.Placed(new(0, 1.15f, -0.85f), Turns.Euler(90), 1, () => site.Sword(Steel, Gold));
        site.Candles(new(0.85f, 0, -1.3f));
    }

    public static void Candles(this Site site, Vector3 foot)
    {
        foreach (float bearing in Around(3, site.Roll(0, 120)))
        {
            var (stand, height) = (foot + Polar(bearing, 0.15f).Lifted(0), site.Roll(0.2f, 0.5f));
            site.Brush.With(Paint.Glowing(0xD8BC88, 0.12f)).Rod(stand, stand + Up(height), 0.055f, sides: 5);
            site.Brush.With(site.Palette.Accent).Lathe(stand + Up(height), 4, (0, 0), (0.04f, 0.05f), (0, 0.17f));
        }
    }
}
