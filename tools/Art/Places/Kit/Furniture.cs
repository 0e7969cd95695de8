using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Furniture
{
    public static void AddBanner(this Site site, Paint? cloth = null)
    {
        site.AddStone(Up(0.12f), new(0.5f, 0.35f, 0.5f));
        site.Shape.With(Timber).Rod(Vector3.Zero, Up(4.2f), radius: 0.065f, endRadius: 0.05f);
        site.Shape.With(Gold).Lathe(Up(4.2f), sides: 4, (0.03f, 0), (0.11f, 0.13f), (0, 0.45f));
        site.BuildAt(new(0, 4.05f, -0.1f), bearing: 0, () => site.AddBannerCloth(cloth));
    }

    /// <summary>
    /// Adds a rod at height 0, and a cloth that hangs down from it. Use <see cref="Site.BuildAt"/> to raise both.
    /// </summary>
    public static void AddBannerCloth(this Site site, Paint? cloth = null)
    {
        const int rows = 6;
        const int gold = 0xD9A23C;
        var shape = site.Shape;
        var paint = cloth ?? site.Palette.Cloth;
        shape.With(Timber).Rod(new(-0.68f, 0, 0), new(0.68f, 0, 0), radius: 0.04f, sides: 5);

        AddStrip(left: -0.84f, right: 0, top: 0, bottom: 0.94f, paint, rows);
        AddStrip(left: -0.84f, right: 0, top: 0.94f, bottom: 1, gold, steps: 1);
        AddStrip(left: -1, right: -0.84f, top: 0, bottom: 1, gold, rows);
        AddStrip(left: 0, right: 0.84f, top: 0, bottom: 0.94f, paint, rows);
        AddStrip(left: 0, right: 0.84f, top: 0.94f, bottom: 1, gold, steps: 1);
        AddStrip(left: 0.84f, right: 1, top: 0, bottom: 1, gold, rows);

        for (int index = 0; index < 8; index++)
            shape.Triangle(StarCorner(Vector2.Zero), StarCorner(StarOffset(index)), StarCorner(StarOffset(index + 1)));

        // "across" is -1 at the left edge of the cloth and 1 at the right edge. "down" is 0 at the top and 1 at the
        // bottom.
        Vector3 PointAt(float across, float down) =>
            new(across * 0.56f, -down * (2.15f - MathF.Abs(across) * 0.32f), -0.05f * down * MathF.Sin(down * 5));

        Vertex CornerAt(float across, float down, Paint cornerPaint, float distanceInFront = 0)
        {
            var shadedPaint = (cornerPaint * (1 - 0.18f * down)) with { SwayOrDye = down * 0.9f };
            return shape.VertexAt(PointAt(across, down) - Vector3.UnitZ * distanceInFront, paint: shadedPaint);
        }

        void AddStrip(float left, float right, float top, float bottom, Paint stripPaint, int steps) =>
            shape.Sheet(
                columns: 1,
                steps,
                (column, row) =>
                    CornerAt(column == 0 ? left : right, float.Lerp(bottom, top, (float)row / steps), stripPaint),
                bothSides: true
            );

        Vertex StarCorner(Vector2 offset) => CornerAt(offset.X, 0.42f - offset.Y, 0xEBC05C, distanceInFront: 0.055f);

        Vector2 StarOffset(int index)
        {
            bool isTip = index % 2 == 0;
            return Polar(index * 45, 1) * (isTip ? new Vector2(0.6f, 0.27f) : new Vector2(0.2f, 0.07f));
        }
    }

    public static void AddPennant(this Site site)
    {
        var shape = site.Shape;
        shape.With(Gold).Rod(Vector3.Zero, Up(1.7f), radius: 0.05f, endRadius: 0.03f, sides: 4);
        shape.Sheet(
            columns: 4,
            rows: 1,
            (column, row) =>
                shape.VertexAt(
                    new(column * 0.42f, 1.3f + (row - 0.5f) * (0.65f - column * 0.15f), 0.12f * MathF.Sin(column * 2)),
                    paint: site.Palette.Cloth with
                    {
                        SwayOrDye = column / 4f,
                    }
                ),
            bothSides: true
        );
    }

    /// <param name="flagName">
    /// Name by which the game finds the flag to make it wave. Each flag of a place needs a different name.
    /// </param>
    public static void AddFlagpole(this Site site, string flagName, float height)
    {
        const int steps = 10;
        const float clothScale = 0.22f;
        site.AddStone(Up(0.15f), new(0.6f, 0.4f, 0.6f));
        site.Shape.With(Timber).Rod(Vector3.Zero, Up(height), radius: 0.08f, endRadius: 0.055f);
        site.Shape.With(Gold).Lathe(Up(height), sides: 5, (0.04f, 0), (0.13f, 0.14f), (0, 0.5f));
        site.BuildAt(Up(height - 0.8f), bearing: 0, () => site.BuildWavingCloth(flagName, Vector3.Zero, speed: 4, () =>
                {
                    foreach (var (paint, lower) in new[] { ((Paint)0xD8CCB0, -1), (site.Palette.Cloth, 0) })
                    {
                        site.Shape.With(paint)
                            .Sheet(
                                steps,
                                rows: 1,
                                (column, row) =>
                                {
                                    float along = (float)column / steps;
                                    int rise = lower + row;
                                    float notch = column == steps && rise == 0 ? 0.6f : 0;
                                    return site.Shape.VertexAt(
                                        new Vector3(along * 2.8f - notch, rise * (0.62f - 0.22f * along), 0)
                                            / clothScale
                                    );
                                },
                                bothSides: true
                            );
                    }
                }), clothScale);
    }

    public static void AddBunting(this Site site, Vector3 from, Vector3 to)
    {
        var shape = site.Shape;
        Paint[] colours = [site.Palette.Cloth, 0xE6D8B4, 0x34609E, 0xE0A838];
        Vector3[] knots =
        [
            .. EvenlySpaced(first: 0, last: 1, count: (int)(Vector3.Distance(from, to) / 0.5f))
                .Select(share => Vector3.Lerp(from, to, share) - Up(2.2f * share * (1 - share))),
        ];
        shape.With(Timber).Tube([.. knots.Select(knot => new Ring(knot, radius: 0.015f))], sides: 3, Vector3.UnitY);
        for (int i = 1; i < knots.Length; i++)
        {
            var left = shape.With(colours[i % 4]).VertexAt(knots[i - 1]);
            var right = shape.VertexAt(Vector3.Lerp(knots[i - 1], knots[i], 0.8f));
            var tip = shape.VertexAt(
                Vector3.Lerp(knots[i - 1], knots[i], 0.4f) - Up(0.42f),
                paint: shape.Paint with
                {
                    SwayOrDye = 1,
                }
            );
            shape.Triangle(left, right, tip);
            shape.Triangle(right, left, tip);
        }
    }

    public static void AddLantern(this Site site)
    {
        var shape = site.Shape;
        site.AddStone(Up(0.14f), new(0.42f, 0.36f, 0.42f));

        // Pole and roof.
        shape.With(Iron).Lathe(Vector3.Zero, sides: 6, (0.12f, 0.3f), (0.055f, 0.6f), (0.045f, 2.35f), (0.17f, 2.48f));
        shape.BuildFaceted(() =>
            shape.Lathe(Vector3.Zero, sides: 4, (0, 2.9f), (0.36f, 2.9f), (0.1f, 3.12f), (0, 3.32f))
        );
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape.Rod(
                Polar(bearing, 0.17f).AtHeight(2.46f),
                Polar(bearing, 0.26f).AtHeight(2.9f),
                radius: 0.022f,
                sides: 3
            );
        }

        // Glowing glass.
        shape.With(Paint.Glowing(0xFFB84A, glow: 0.7f)).Lathe(Vector3.Zero, sides: 4, (0.15f, 2.48f), (0.24f, 2.9f));
        site.AddLamp(Up(2.68f), colour: 0xFFC46A, range: 8);
    }

    public static void AddBrazier(this Site site)
    {
        var shape = site.Shape;

        shape
            .With(site.RandomStonePaint())
            .Lathe(Vector3.Zero, sides: 8, (0.5f, -0.1f), (0.5f, 0.2f), (0.28f, 0.35f), (0.22f, 0.85f));
        shape.With(Iron).Lathe(Vector3.Zero, sides: 8, (0.2f, 0.82f), (0.5f, 1), (0.6f, 1.25f), (0.5f, 1.25f));
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape.Spike(
                Polar(bearing, 0.48f).AtHeight(1),
                Polar(bearing, 0.75f).AtHeight(1.25f),
                Polar(bearing, 0.6f).AtHeight(1.6f),
                width: 0.07f,
                thickness: 0.07f,
                steps: 2
            );
        }

        shape.With(Paint.Glowing(0xE8400C, glow: 0.6f)).Lathe(Vector3.Zero, sides: 8, (0.5f, 1.22f), (0, 1.34f));
        site.AddAmbience("fire", Up(1.35f));
        site.AddFlickeringLamp(Up(1.9f), colour: 0xFFA850, range: 8, intensity: 0.9f, halo: 1.1f);
    }

    public static void AddTorch(this Site site, Vector3 point)
    {
        site.Shape.With(Iron)
            .Rod(point + new Vector3(0, -0.75f, 0.45f), point, radius: 0.04f, endRadius: 0.07f, sides: 5);
        site.Shape.Lathe(point, sides: 6, (0.06f, -0.12f), (0.17f, 0.1f));
        site.Shape.With(site.Palette.Glow).Ball(point + Up(0.12f), new(0.13f, 0.16f, 0.13f), sides: 6, bands: 3);
        site.AddAmbience("torch", point + Up(0.2f));
        site.AddFlickeringLamp(
            point + new Vector3(0, 0.3f, -0.3f),
            colour: 0xFFA850,
            range: 9,
            intensity: 1.3f,
            halo: 1.1f
        );
    }

    public static void AddCampfire(this Site site)
    {
        foreach (float bearing in EvenBearings(8))
        {
            site.Shape.With(site.Palette.Rock * site.RandomFloat(0.8f, 1.1f))
                .Ball(Polar(bearing, 0.65f).AtHeight(0.08f), new(0.24f, 0.2f, 0.22f), sides: 5, bands: 3);
            site.Shape.With(Timber)
                .Rod(
                    Polar(bearing, 0.45f).AtHeight(0),
                    Polar(bearing + 90, 0.08f).AtHeight(0.5f),
                    radius: 0.06f,
                    sides: 4
                );
        }

        site.AddAmbience("fire", Up(0.3f));
        site.AddFlickeringLamp(Up(1), colour: 0xFF9A40, range: 7, intensity: 1.2f, halo: 1.2f);
    }

    public static void AddCrate(this Site site, Vector3 foot, float bearing, float size) =>
        site.BuildAt(
            foot + Up(size / 2),
            bearing,
            () =>
            {
                var shape = site.Shape;
                shape.With(Wood * 0.8f).Box(Vector3.Zero, new(0.92f));
                shape.With(Wood * 1.15f).Beam(new(-0.4f, -0.4f, 0), new(0.4f, 0.4f, 0), width: 0.14f, depth: 0.97f);
                foreach (int side in BothSides)
                {
                    shape.Box(Up(side * 0.42f), new(1, 0.14f, 1));
                    shape.Box(new(side * 0.43f, 0, -0.43f), new(0.15f, 1, 0.15f));
                    shape.Box(new(side * 0.43f, 0, 0.43f), new(0.15f, 1, 0.15f));
                }
            },
            size
        );

    public static void AddBarrel(this Site site, Vector3 foot)
    {
        var shape = site.Shape;
        shape
            .With(Wood * site.RandomFloat(0.85f, 1.05f))
            .Lathe(
                foot,
                sides: 9,
                (0.33f, 0),
                (0.42f, 0.3f),
                (0.42f, 0.65f),
                (0.33f, 0.98f),
                (0.29f, 0.92f),
                (0, 0.92f)
            );
        foreach (float height in (float[])[0.24f, 0.63f])
            shape.With(Iron).Lathe(foot, sides: 9, (0.435f, height), (0.435f, height + 0.08f));
    }

    public static void AddCratesAndBarrel(this Site site)
    {
        site.AddCrate(new(-0.4f, 0, 0.2f), bearing: site.RandomFloat(-10, 10), size: 0.95f);
        site.AddCrate(new(-0.35f, 0.95f, 0.2f), bearing: site.RandomFloat(15, 40), size: 0.62f);
        site.AddBarrel(new(0.62f, 0, 0.3f));
        site.BuildAt(new(0.3f, 0, -0.5f), bearing: 0, () =>
            site
                .Shape.With(0xB89C6A)
                .Loft(
                    [
                        new(Vector3.Zero, radius: 0.26f),
                        new(Up(0.25f), radius: 0.33f),
                        new(Up(0.55f), radius: 0.1f),
                        new(Up(0.68f), radius: 0.17f),
                    ],
                    sides: 7
                )
        );
    }

    /// <summary>The fence runs from west to east.</summary>
    public static void AddFence(this Site site, float length)
    {
        Vector3[] posts =
        [
            .. EvenlySpaced(first: -length / 2, last: length / 2, count: (int)(length / 1.6f) + 1)
                .Select(x => new Vector3(x, 0, site.RandomFloat(-0.08f, 0.08f))),
        ];
        foreach (var post in posts)
        {
            site.Shape.With(Wood * site.RandomFloat(0.7f, 0.9f))
                .Beam(post - Up(0.2f), post + new Vector3(site.RandomFloat(-0.06f, 0.06f), 1.05f, 0), width: 0.16f);
        }
        foreach (var (from, to) in posts.Zip(posts.Skip(1)))
        {
            foreach (float height in (float[])[0.4f, 0.8f])
            {
                site.Shape.With(Wood * site.RandomFloat(0.9f, 1.1f))
                    .Beam(
                        from + Up(height + site.RandomFloat(-0.05f, 0.05f)),
                        to + Up(height),
                        width: 0.13f,
                        depth: 0.06f
                    );
            }
        }
    }

    public static void AddCart(this Site site)
    {
        var shape = site.Shape;

        // Floor.
        shape.With(Wood * 0.8f).Box(Up(0.7f), new(2.2f, 0.12f, 1.2f));

        // Board, shaft and wheel.
        foreach (int side in BothSides)
        {
            shape.With(Wood).Box(new(0, 0.95f, side * 0.6f), new(2.3f, 0.36f, 0.08f));
            shape.Beam(new(1, 0.68f, side * 0.45f), new(2.3f, 0.05f, side * 0.4f), width: 0.09f);
            shape.BuildUpright(new(-0.2f, 0.56f, side * 0.74f), () =>
            {
                shape
                    .With(Timber)
                    .Lathe(
                        Vector3.Zero,
                        sides: 10,
                        (0.45f, -0.05f),
                        (0.58f, -0.05f),
                        (0.58f, 0.05f),
                        (0.45f, 0.05f),
                        (0.45f, -0.05f)
                    );
                foreach (float bearing in EvenlySpaced(first: 0, last: 120, count: 3))
                    shape.With(Wood).Box(Vector3.Zero, new(1, 0.06f, 0.08f), Turns.Euler(pitch: 0, yaw: bearing));
            });
        }

        // Hay.
        shape
            .With(0xC9A244)
            .Ball(Up(0.85f), new(1.05f, 0.75f, 0.58f), sides: 8, bands: 3, lowest: 0, squareness: 2.8f);
    }

    public static void AddTent(this Site site, Paint cloth, Paint stripe)
    {
        const int panels = 12;
        const int doorPanel = 5;
        foreach (var (panel, bearing) in EvenBearings(panels, first: 15).Index())
        {
            site.Shape.With(panel % 2 == 0 ? cloth : stripe);
            var tentPanel = new TentPanel(site.Shape, bearing);
            tentPanel.AddRoof();

            // Darken the walls, because the roof throws a shadow on them.
            site.Shape.Paint *= 0.92f;
            if (panel == doorPanel)
                tentPanel.AddDoor();
            else
                tentPanel.AddWall();
        }

        site.BuildAt(Up(3.3f), bearing: 0, site.AddPennant, scale: 0.6f);
    }
}
