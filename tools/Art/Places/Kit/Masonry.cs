namespace Orvane.Art.Places;

/// <summary>Walls, pillars, arches and towers in the stone of the palette.</summary>
internal static class Masonry
{
    /// <summary>One hewn stone, set a little askew.</summary>
    public static void Stone(this Site site, Vector3 centre, Vector3 size, float askew = 1.5f, Quaternion? turn = null)
    {
        var wobble = Turns.Euler(site.Roll(-askew, askew), site.Roll(-askew, askew), site.Roll(-askew, askew));
        site.Brush.With(site.AnyStone())
            .Block(centre, size, (turn ?? Quaternion.Identity) * wobble, MathF.Min(0.06f, size.Y / 4));
    }

    /// <summary>Courses of stones along x. A ruin has lost that share of its height, most of all at the ends.</summary>
    public static void Wall(
        this Site site,
        float length,
        float height,
        float ruin = 0,
        float course = 0.45f,
        float thickness = 0.75f
    )
    {
        int seed = (int)site.Roll(0, 1000);
        int count = (int)MathF.Round(length / (course * 2));
        float Top(float x) =>
            height
            * (1 - ruin * (Noise(new(x, 0), 2.2f, seed) * 0.8f + MathF.Pow(MathF.Abs(x) * 2 / length, 2) * 0.7f));
        for (int row = 0; row * course < height - 0.01f; row++)
        {
            var inner = Enumerable
                .Range(1, count - 1 + row % 2)
                .Select(joint => (joint - row % 2 * 0.5f + site.Roll(-0.14f, 0.14f)) / count);
            float[] joints = [.. inner.Prepend(0).Append(1).Select(share => (share - 0.5f) * length)];
            foreach (
                var (left, right) in joints
                    .Zip(joints.Skip(1))
                    .Where(pair => row == 0 || row * course < Top((pair.First + pair.Second) / 2))
            )
            {
                var centre = new Vector3((left + right) / 2, (row + 0.5f) * course - 0.05f, 0);
                bool isBare = ruin > 0 && (row + 1) * course >= Top(centre.X);
                site.Brush.Shaded(
                    () =>
                        site.Stone(
                            centre,
                            new(right - left, course, thickness * site.Roll(0.94f, 1.08f)),
                            0.6f + ruin * 3
                        ),
                    (point, paint) =>
                        isBare && point.Y > centre.Y + course * 0.42f ? paint.Towards(site.Palette.Cover, 0.7f) : paint
                );
            }
        }
    }

    /// <summary>A large wall facing south, whose stones are only painted on: far cheaper than laying them.</summary>
    public static void Rampart(this Site site, float length, float height, float course = 0.7f)
    {
        var shape = site.Brush;
        shape.With(site.Palette.OtherStone * 0.8f).Box(new(0, height / 2, 0.52f), new(length, height, 1));
        for (int row = 0; row * course < height - 0.01f; row++)
        {
            var (low, high) = (row * course + 0.018f, MathF.Min((row + 1) * course, height) - 0.018f);
            for (float x = -length / 2 - row % 2 * course; x < length / 2 - 0.1f; x += course * 2)
            {
                var (left, right) = (
                    MathF.Max(x, -length / 2) + 0.018f,
                    MathF.Min(x + course * 2, length / 2) - 0.018f
                );
                float z = site.Roll(-0.05f, -0.02f);
                shape
                    .With(site.AnyStone())
                    .Face(new(left, low, z), new(left, high, z), new(right, high, z), new(right, low, z));
            }
        }
    }

    public static void Battlements(this Site site, float length, float height)
    {
        site.Stone(new(0, height, 0.4f), new(length, 0.35f, 1.5f), 0);
        foreach (float x in Steps(0.7f - length / 2, length / 2 - 0.7f, (int)(length / 1.5f)))
            site.Stone(new(x, height + 0.5f, 0), new(0.9f, 0.75f, 0.55f), 0.5f);
    }

    public static void Pillar(this Site site, float height, bool isWhole = true, float radius = 0.5f)
    {
        site.Stone(Up(0.15f), new(radius * 3.1f, 0.5f, radius * 3.1f), 0.5f);
        site.Stone(Up(0.5f), new(radius * 2.5f, 0.22f, radius * 2.5f), 0.5f);
        int drums = (int)MathF.Ceiling((height - 0.6f) / 1.1f);
        float each = (height - 0.6f) / drums;
        for (int drum = 0; drum < drums; drum++)
            site.At(Up(0.6f + drum * each), site.Roll(-5, 5), () => site.Drum(radius * (1 - drum * 0.025f), each));
        if (!isWhole)
        {
            site.Brush.With(site.Palette.Cover)
                .Ball(Up(height - 0.03f), new(radius * 0.85f, 0.16f, radius * 0.85f), 7, 2, lowest: 0);
            return;
        }

        site.Stone(Up(height + 0.1f), new(radius * 2.3f, 0.22f, radius * 2.3f), 0.3f);
        site.Stone(Up(height + 0.35f), new(radius * 2.9f, 0.3f, radius * 2.9f), 0.3f);
    }

    public static void FallenPillar(this Site site)
    {
        foreach (float x in Steps(-1.6f, 0.7f, 3))
        {
            site.Brush.Placed(new(x, 0.36f, site.Roll(-0.15f, 0.15f)), Turns.Euler(90, site.Roll(78, 102)), 1, () =>
                site.Drum(0.46f, 1)
            );
        }
    }

    public static void Rubble(this Site site)
    {
        foreach (float bearing in Around(3, site.Roll(0, 120)))
        {
            site.Stone(
                Polar(bearing, site.Roll(0.3f, 0.6f)).Lifted(0.12f),
                new Vector3(0.7f, 0.4f, 0.5f) * site.Roll(0.6f, 1.1f),
                14,
                Turns.Euler(0, bearing)
            );
        }
    }

    /// <summary>A half circle of wedges over an opening, springing from that point, with a larger keystone.</summary>
    public static void Arch(this Site site, Vector3 spring, float radius, float thickness, float depth, int stones = 11)
    {
        float middle = radius + thickness / 2;
        foreach (float angle in Steps(-90 + 90f / stones, 90 - 90f / stones, stones))
        {
            var size = new Vector3(
                MathF.PI * (middle + thickness * 0.25f) / stones,
                thickness,
                depth * site.Roll(0.95f, 1.05f)
            );
            var place = Polar(angle, middle);
            site.Stone(
                spring + new Vector3(place, 0),
                MathF.Abs(angle) < 1 ? size * new Vector3(1.1f, 1.45f, 1.15f) : size,
                0.6f,
                Turns.Euler(0, 0, -angle)
            );
        }
    }

    /// <summary>The face of a round-headed door, window or niche.</summary>
    public static void Opening(this Shape shape, Vector3 sill, float radius, float spring) =>
        shape.Face([
            sill - Vector3.UnitX * radius,
            .. Steps(-90, 90, 7).Select(angle => sill + Up(spring) + new Vector3(Polar(angle, radius), 0)),
            sill + Vector3.UnitX * radius,
        ]);

    /// <summary>A flight that rises to the north, on to a landing of that depth.</summary>
    public static void Stairs(this Site site, float width, int steps, float landing)
    {
        for (int step = 0; step < steps; step++)
        {
            float depth = (steps - step) * 0.55f + landing;
            int count = (int)(width / 1.6f) + step % 2;
            foreach (float x in Steps((width / count - width) / 2, (width - width / count) / 2, count))
            {
                site.Stone(
                    new(x, step * 0.28f + 0.13f, step * 0.55f + depth / 2),
                    new(width / count, 0.3f, depth),
                    0.1f
                );
            }
        }
    }

    public static void Balustrade(this Site site, float length)
    {
        site.Stone(Up(0.08f), new(length, 0.26f, 0.5f), 0);
        site.Stone(Up(0.86f), new(length, 0.18f, 0.42f), 0);
        site.Stone(new(-length / 2, 0.52f, 0), new(0.55f, 1.15f, 0.6f), 0);
        site.Brush.Ball(new(-length / 2, 1.25f, 0), new(0.2f), 7, 4);
        foreach (float x in Steps(0.65f - length / 2, length / 2 - 0.65f, (int)(length / 0.55f) - 1))
        {
            site.Brush.With(site.AnyStone())
                .Loft(
                    [new(new(x, 0.2f, 0), 0.08f), new(new(x, 0.4f, 0), 0.15f), new(new(x, 0.8f, 0), 0.07f)],
                    6,
                    false,
                    false
                );
        }
    }

    /// <summary>A round tower under a pointed roof with a pennant.</summary>
    public static void Turret(this Site site, Vector3 foot, float radius, float height, Paint roof) =>
        site.At(foot, 0, () =>
        {
            var shape = site.Brush;
            int courses = (int)MathF.Min(height / 0.8f, 9);
            foreach (float low in Steps(0, height - height / courses, courses))
            {
                float Girth(float at) => radius * (1 + 0.14f * Ramp(height * 0.3f, 0, at));
                shape
                    .With(site.AnyStone())
                    .Lathe(default, 14, (Girth(low), low), (Girth(low + height / courses), low + height / courses));
            }

            float eaves = height + radius * 0.7f;
            shape
                .With(site.Palette.Stone)
                .Lathe(default, 14, (radius, height - radius * 0.25f), (radius * 1.2f, height), (radius * 1.2f, eaves));
            shape.With(roof * 0.7f).Lathe(Up(eaves), 14, (radius, 0), (radius * 1.45f, 0));
            foreach (
                var (tier, (low, high)) in new[] { (1.45f, 0.95f), (1.02f, 0.55f), (0.62f, 0.24f), (0.3f, 0) }.Index()
            )
            {
                shape
                    .With(roof * (0.92f + tier * 0.07f))
                    .Lathe(Up(eaves + tier * radius * 0.62f), 14, (radius * low, 0), (radius * high, radius * 0.64f));
            }
            site.At(Up(eaves + radius * 2.4f), 0, site.Pennant, radius * 0.55f);
            foreach (float bearing in Around(7))
            {
                site.At(default, bearing, () =>
                    shape
                        .With(Paint.Glowing(0xC98A3C, 0.25f))
                        .Opening(new(0, height + radius * 0.14f, -radius * 1.21f), radius * 0.1f, radius * 0.26f)
                );
            }
        });

    /// <summary>Towers round a hall, about 40 m wide, to be seen from afar.</summary>
    public static void Castle(this Site site, Paint roof)
    {
        site.Brush.With(site.Palette.Stone).Box(Up(2), new(34, 16, 6));
        site.Brush.Box(new(0, 8, 4), new(15, 20, 8));
        foreach (float x in Steps(-16, 16, 17))
            site.Brush.Box(new(x, 10.5f, -2.6f), new(1.1f, 1.1f, 0.8f));
        foreach (
            var (x, z, radius, height) in new[]
            {
                (0, 5, 4f, 33),
                (-8, 0, 2.6f, 24),
                (8, 1, 2.8f, 27),
                (3, -4, 2, 19),
                (-17, 0, 2.7f, 18),
                (17, 0, 2.7f, 19),
            }
        )
        {
            site.Turret(new(x, -6, z), radius, height, roof);
        }
    }

    /// <summary>A tapering stone with glowing runes down its face.</summary>
    public static void Obelisk(this Site site, Paint glow)
    {
        var shape = site.Brush;
        site.Stone(Up(0.2f), new(1.5f, 0.5f, 1.5f), 0);
        shape.Facets(() => shape.With(site.Palette.OtherStone * 0.8f).Lathe(default, 4, (0.74f, 0.4f), (0.5f, 3.4f)));
        shape.Facets(() =>
            shape.With(Palette.Gold).Lathe(default, 4, (0.5f, 3.3f), (0.6f, 3.35f), (0.6f, 3.5f), (0, 4.1f))
        );
        shape.With(glow);
        foreach (float height in Steps(1, 2.8f, 4))
        {
            shape.Placed(new(0, height, height * 0.057f - 0.565f), Turns.Euler(-86.8f), 1, () =>
                site.Rune(default, 0, 0.46f)
            );
        }
    }

    private static void Drum(this Site site, float radius, float height)
    {
        var (shape, stone) = (site.Brush, site.AnyStone());
        shape.With(stone * 0.75f).Lathe(default, 10, (0, 0), (radius * 0.9f, 0), (radius, 0.06f));
        shape.Facets(() => shape.With(stone).Lathe(default, 10, (radius, 0.06f), (radius, height - 0.06f)));
        shape.Lathe(default, 10, (radius, height - 0.06f), (radius * 0.9f, height), (0, height));
    }
}
