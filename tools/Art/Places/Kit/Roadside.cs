using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// Objects beside the routes of chapter 1: those of farmers, goblins and spiders, and old standing stones.
/// </summary>
internal static class Roadside
{
    private static readonly Paint Straw = 0xD2A848;
    private static readonly Paint Hide = 0xA07C50;
    private static readonly Paint Silk = 0xC8D0D8;
    private static readonly Paint Soot = 0x2C2624;

    /// <summary>
    /// Adds a patch of corn, 1.2 m wide and 1.8 m long. If it stands, it reaches up to the thighs of a hero. Otherwise
    /// it is trampled.
    /// </summary>
    public static void AddCorn(this Site site, bool stands)
    {
        const int columns = 9;
        int stalksInColumn = stands ? 6 : 5;
        int stalk = 0;
        foreach (float x in EvenlySpaced(first: -0.6f, last: 0.6f, columns))
        {
            for (int i = 0; i < stalksInColumn; i++)
            {
                float z = (stalk % 6 - 2.5f) * 0.3f;
                var foot = new Vector3(x + site.RandomFloat(-0.07f, 0.07f), -0.04f, z + site.RandomFloat(-0.1f, 0.1f));
                var direction = stands ? UprightDirection() : FlatDirection();
                AddStalk(site, foot, direction, stands);
                stalk++;
            }
        }

        Vector3 UprightDirection() =>
            new(site.RandomFloat(-0.1f, 0.16f), site.RandomFloat(0.5f, 0.68f), site.RandomFloat(-0.06f, 0.06f));

        Vector3 FlatDirection() => Polar(site.RandomFloat(50, 80), 0.7f).AtHeight(site.RandomFloat(0.06f, 0.12f));
    }

    /// <summary>Adds a stalk and its ear, which are flat triangles that face the camera.</summary>
    private static void AddStalk(Site site, Vector3 foot, Vector3 direction, bool stands)
    {
        var shape = site.Shape;
        var side = Vector3.Normalize(Vector3.Cross(direction, stands ? Vector3.UnitZ : Vector3.UnitY));
        float earWidth = stands ? 0.085f : 0.045f;
        var earPaint = Straw * (site.RandomFloat(0.85f, 1.1f) * (stands ? 1 : 0.85f));
        var stalkPaint = Straw * 0.45f;
        shape.Triangle(
            CornerAt(foot + side * 0.05f, stalkPaint),
            CornerAt(foot - side * 0.05f, stalkPaint),
            EarCorner(along: 0.8f, across: 0)
        );
        shape.Triangle(EarCorner(0.6f, 0), EarCorner(0.85f, -earWidth), EarCorner(0.85f, earWidth));
        shape.Triangle(EarCorner(0.85f, earWidth), EarCorner(0.85f, -earWidth), EarCorner(1.2f, 0));

        // The normal points up, so that corn is as bright as the ground.
        Corner CornerAt(Vector3 point, Paint paint) => shape.At(point, paint: paint) with { Normal = Vector3.UnitY };

        // Along is 0 at the foot of the stalk. The top of the ear is brighter and sways more.
        Corner EarCorner(float along, float across)
        {
            var paint = (earPaint * (0.75f + along * 0.3f)) with { Sway = stands ? 0.5f * along : 0 };
            return CornerAt(foot + direction * along + side * across, paint);
        }
    }

    /// <summary>Adds a sheaf of cut corn.</summary>
    public static void AddSheaf(this Site site)
    {
        var shape = site.Shape;
        shape
            .With(Straw * 0.8f)
            .Loft(
                [
                    new(Vector3.Zero, radius: 0.34f),
                    new(Up(0.5f), radius: 0.19f),
                    new(Up(0.98f), radius: 0.42f) { Paint = Straw * 1.1f },
                ],
                sides: 9
            );
        shape.With(0x9C3C2C).Lathe(Up(0.44f), sides: 9, (0.21f, 0), (0.215f, 0.1f));
        foreach (float bearing in EvenBearings(9))
        {
            shape
                .With(Straw * site.RandomFloat(1, 1.2f))
                .Spike(
                    Polar(bearing, 0.22f).AtHeight(0.85f),
                    Polar(bearing, 0.38f).AtHeight(1.1f),
                    Polar(bearing, 0.56f).AtHeight(1.16f),
                    width: 0.09f,
                    thickness: 0.09f,
                    steps: 2,
                    sides: 4
                );
        }
    }

    /// <summary>Adds a haystack.</summary>
    public static void AddHaystack(this Site site) =>
        site
            .Shape.With(Straw * 0.8f)
            .Lathe(Vector3.Zero, sides: 10, (1, -0.3f), (1.2f, 0.45f), (0.95f, 1.25f), (0.45f, 1.8f), (0, 2.05f));

    /// <summary>Adds a scarecrow with a hat.</summary>
    public static void AddScarecrow(this Site site)
    {
        var shape = site.Shape;
        shape.With(Timber).Rod(Up(-0.2f), Up(2), radius: 0.06f);
        shape
            .With(0x9C3C2C)
            .Loft(
                [new(Up(0.8f), radius: 0.38f), new(Up(1.3f), radius: 0.27f), new(Up(1.62f), radius: 0.14f)],
                sides: 7
            );
        shape.Mirrored(() =>
        {
            shape.With(0x9C3C2C).Rod(new(0.1f, 1.52f, 0), new(0.78f, 1.44f, 0), radius: 0.12f, endRadius: 0.15f);
            foreach (float fall in (float[])[0, 0.12f, -0.1f])
            {
                shape
                    .With(Straw)
                    .Rod(
                        new(0.76f, 1.44f, 0),
                        new(1.05f, 1.4f - fall, fall),
                        radius: 0.05f,
                        endRadius: 0.01f,
                        sides: 4
                    );
            }
            shape.With(Soot).Ball(new(0.08f, 1.9f, -0.18f), new(0.04f), sides: 5, bands: 2);
        });
        shape.With(0xD0B078).Ball(Up(1.86f), new(0.22f, 0.24f, 0.22f), sides: 8, bands: 5);
        shape.With(0x5C4430).Lathe(Up(1.98f), sides: 9, (0.46f, -0.04f), (0.2f, 0.04f), (0.13f, 0.4f), (0, 0.42f));
    }

    /// <summary>Adds a row of pointed trunks, from west to east.</summary>
    public static void AddPalisade(this Site site, float length)
    {
        var shape = site.Shape;
        foreach (float x in EvenlySpaced(first: -length / 2, last: length / 2, count: (int)(length / 0.42f)))
        {
            var foot = new Vector3(x, -0.3f, 0);
            var top = new Vector3(
                x + site.RandomFloat(-0.08f, 0.08f),
                site.RandomFloat(1.9f, 2.5f),
                site.RandomFloat(-0.1f, 0.1f)
            );
            shape.With(Wood * site.RandomFloat(0.65f, 0.85f)).Rod(foot, top, radius: 0.2f, endRadius: 0.18f);
            shape.With(Wood * 1.25f).Rod(top, top + Up(0.42f), radius: 0.18f, endRadius: 0.01f);
        }

        foreach (float height in (float[])[0.75f, 1.5f])
            shape.With(Timber * 0.8f).Box(new(0, height, -0.2f), new(length + 0.3f, 0.13f, 0.12f));
    }

    /// <summary>Adds a goblins' tent of animal hides over crossed poles, with a skull above its entrance.</summary>
    public static void AddHideTent(this Site site, Paint? patch = null)
    {
        const int panels = 9;
        var shape = site.Shape;
        foreach (var (panel, bearing) in EvenBearings(panels, first: 180f / panels).Index())
        {
            Vector3 PointAt(float turn, float reach, float height) =>
                Polar(bearing + turn * 360 / panels, reach).AtHeight(height);
            var hide = Hide * site.RandomFloat(0.75f, 1.05f);
            var lower = panel % 4 == 1 ? patch ?? site.Palette.Cloth : hide * 0.95f;
            shape
                .With(hide)
                .Face(
                    PointAt(turn: 0, reach: 0.22f, height: 2.9f),
                    PointAt(turn: 1, reach: 0.22f, height: 2.9f),
                    PointAt(turn: 1, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 0, reach: 1.05f, height: 1.5f)
                );
            shape
                .With(panel == panels / 2 ? Soot : lower)
                .Face(
                    PointAt(turn: 0, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 1, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 1, reach: 1.9f, height: -0.15f),
                    PointAt(turn: 0, reach: 1.9f, height: -0.15f)
                );
            shape
                .With(Timber)
                .Rod(
                    PointAt(turn: 0, reach: 1.95f, height: -0.1f),
                    PointAt(turn: 0, reach: -0.4f, height: 3.7f),
                    radius: 0.065f,
                    endRadius: 0.04f,
                    sides: 4
                );
        }

        site.BuildAt(
            new(0, 1.55f, -1.25f),
            bearing: 0,
            () => site.AddSkull(Paint.Glowing(0xE8600C, glow: 0.4f), isHorned: true),
            scale: 0.5f
        );
    }

    /// <summary>Adds a pole with two skulls and strips of cloth.</summary>
    public static void AddTotem(this Site site)
    {
        var shape = site.Shape;
        shape.With(Timber).Rod(Up(-0.2f), Up(2.9f), radius: 0.13f, endRadius: 0.09f);
        shape.With(Timber * 1.2f).Rod(new(-0.8f, 2.05f, 0), new(0.8f, 2.15f, 0), radius: 0.07f);
        site.BuildAt(
            new(0, 2.5f, -0.05f),
            bearing: 0,
            () => site.AddSkull(Paint.Glowing(0xE8600C, glow: 0.4f), isHorned: true),
            scale: 0.75f
        );
        site.BuildAt(new(0, 1.35f, -0.1f), bearing: 6, () => site.AddSkull(Soot, isHorned: false), scale: 0.5f);
        foreach (var (index, x) in EvenlySpaced(first: -0.7f, last: 0.7f, count: 4).Index())
        {
            var paint = (index % 2 == 0 ? site.Palette.Cloth : 0xD8A038) with { Sway = 0.6f };
            shape.With(paint).Face(new(x - 0.11f, 2.05f, -0.1f), new(x + 0.11f, 2.05f, -0.1f), new(x, 1.3f, -0.16f));
            shape.Face(new(x, 1.3f, -0.16f), new(x + 0.11f, 2.05f, -0.1f), new(x - 0.11f, 2.05f, -0.1f));
        }
    }

    /// <summary>Adds a wooden watchtower with a roof of hides.</summary>
    public static void AddWatchtower(this Site site)
    {
        var shape = site.Shape;
        shape.With(Timber);
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape.Rod(
                Polar(bearing, 1.9f).AtHeight(-0.4f),
                Polar(bearing, 1.3f).AtHeight(5.2f),
                radius: 0.15f,
                endRadius: 0.11f
            );
            shape.Rod(
                Polar(bearing, 1.75f).AtHeight(0.6f),
                Polar(bearing + 90, 1.5f).AtHeight(2.8f),
                radius: 0.07f,
                sides: 4
            );
        }

        shape.With(Wood).Box(Up(3.1f), new(2.6f, 0.2f, 2.6f));
        foreach (float bearing in EvenBearings(4))
        {
            site.BuildAt(Polar(bearing, 1.2f).AtHeight(3.55f), bearing, () =>
                site.Shape.With(Wood * 0.85f).Box(Vector3.Zero, new(2.5f, 0.5f, 0.1f))
            );
        }
        foreach (float bearing in EvenBearings(4))
        {
            site.BuildAt(Up(5), bearing, () =>
                site
                    .Shape.With(Hide * site.RandomFloat(0.8f, 1))
                    .Face(new(-1.7f, -0.1f, -1.7f), Up(1.5f), new(1.7f, -0.1f, -1.7f))
            );
        }
        site.BuildAt(new(0, 3.3f, -1.35f), bearing: 0, () => site.AddBannerCloth());
    }

    /// <summary>Adds a burning windmill with broken walls. What is left of its sails still turns.</summary>
    public static void AddBurntMill(this Site site)
    {
        var shape = site.Shape;
        shape
            .With(site.Palette.OtherStone * 0.6f)
            .Lathe(Vector3.Zero, sides: 10, (2.9f, -1.5f), (2.6f, 1.7f), (2.4f, 1.7f));
        AddBurntWalls(site);
        shape.With(Paint.Glowing(0xB02808, glow: 0.5f)).ArchedOpening(new(0, 0, -2.78f), radius: 0.6f, spring: 1.5f);
        shape.With(Soot).Rod(new(0, 6, 1.6f), new(0, 6, -2.9f), radius: 0.24f);
        shape.Rod(new(-1.9f, 5.8f, 0), new(1.9f, 6.1f, 0), radius: 0.16f);
        AddBurntSails(site);
        site.AddAmbience("fire", new(0.9f, 1.7f, -1.4f));
        site.AddAmbience("smoke", Up(5.5f));
        site.AddFlickeringLamp(new(0, 1.6f, -3.6f), colour: 0xFF8838, range: 9, intensity: 1.2f, halo: 1);
    }

    /// <summary>Adds the walls, which are black at the top and broken at different heights.</summary>
    private static void AddBurntWalls(Site site)
    {
        var shape = site.Shape;
        foreach (var (panel, bearing) in EvenBearings(count: 10, first: 18).Index())
        {
            Vector3 PointAt(float turn, float reach, float height) => Polar(bearing + turn, reach).AtHeight(height);
            float top =
                panel % 3 == 0 ? 3.4f
                : panel % 3 == 1 ? 5.2f
                : 6.3f;
            var wall = ((Paint)0x8C7C68).MixedWith(Soot, 0.35f + 0.25f * (panel % 3));
            shape
                .With(wall)
                .Sheet(
                    columns: 1,
                    rows: 2,
                    (column, row) =>
                        shape.At(
                            PointAt(
                                turn: column * 36,
                                reach: 2.45f - row * 0.17f * top / 2.6f,
                                height: 1.6f + row * (top - 1.6f) / 2
                            ),
                            paint: wall.MixedWith(Soot, row * 0.5f)
                        ),
                    bothSides: true
                );
            shape
                .With(Soot)
                .Rod(
                    PointAt(turn: 0, reach: 2.45f, height: 1.2f),
                    PointAt(turn: 0, reach: 1.95f, height: top + site.RandomFloat(0.4f, 1.5f)),
                    radius: 0.12f,
                    endRadius: 0.07f,
                    sides: 5
                );
        }
    }

    /// <summary>Adds four turning sails. One is broken, and only one still has some cloth.</summary>
    private static void AddBurntSails(Site site)
    {
        site.BuildTurningPart("burnt_sails", new(0, 6, -2.8f), new(0, 0, 360), seconds: 40, () =>
        {
            foreach (var (index, angle) in EvenBearings(count: 4, first: 20).Index())
            {
                site.Shape.Placed(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: angle), scale: 1, () =>
                {
                    float length = index == 2 ? 2.6f : 5;
                    site.Shape.With(Soot).Beam(Vector3.Zero, Up(length), width: 0.2f);
                    foreach (float height in EvenlySpaced(first: 1.3f, last: length - 0.1f, count: index == 2 ? 3 : 6))
                        site.Shape.With(Timber * 0.7f).Box(new(0.55f, height, 0), new(1.2f, 0.09f, 0.09f));
                    if (index == 0)
                        site.Shape.With(0x8C7C60).Box(new(0.6f, 2.3f, 0.06f), new(1.05f, 1.6f, 0.04f));
                });
            }
        });
    }

    /// <summary>Adds a turning water wheel that faces south. Its axle is at the origin.</summary>
    public static void AddWaterWheel(this Site site)
    {
        var shape = site.Shape;
        foreach (int side in BothSides)
            shape.With(Timber).Beam(new(side * 0.5f, -2.5f, 0.7f), new(0, 0.5f, 0.7f), width: 0.24f);
        shape.Rod(new(0, 0, 1.4f), new(0, 0, -0.8f), radius: 0.16f);
        site.BuildTurningPart("water_wheel", Vector3.Zero, new(0, 0, -360), seconds: 14, () =>
            site.Shape.BuildUpright(Vector3.Zero, () =>
            {
                foreach (float height in (float[])[-0.4f, 0.4f])
                {
                    site.Shape.With(Wood * 0.9f)
                        .Lathe(
                            Up(height),
                            sides: 16,
                            (1.75f, -0.06f),
                            (2.05f, -0.06f),
                            (2.05f, 0.06f),
                            (1.75f, 0.06f),
                            (1.75f, -0.06f)
                        );
                    foreach (float bearing in EvenlySpaced(first: 0, last: 135, count: 4))
                    {
                        site.Shape.With(Timber)
                            .Box(Up(height), new(3.8f, 0.09f, 0.14f), Turns.Euler(pitch: 0, yaw: bearing));
                    }
                }

                foreach (float bearing in EvenBearings(12))
                {
                    site.Shape.With(Wood)
                        .Box(
                            Polar(bearing, 2.1f).AtHeight(0),
                            new(0.08f, 1, 0.6f),
                            Turns.Euler(pitch: 0, yaw: bearing)
                        );
                }
            })
        );
    }

    /// <summary>Adds burnt beams that lean against each other over glowing embers.</summary>
    public static void AddCharredBeams(this Site site)
    {
        foreach (var (index, bearing) in EvenBearings(count: 5, first: site.RandomFloat(0, 60)).Index())
        {
            var foot = Polar(bearing, 0.85f).AtHeight(0);
            site.Shape.With(index % 2 == 0 ? Soot : Timber * 0.6f)
                .Beam(foot, new Vector3(-foot.X * 0.2f, 0.75f + 0.1f * index, -foot.Z * 0.2f), width: 0.2f);
        }

        site.Shape.With(Paint.Glowing(0xE8400C, glow: 0.5f))
            .Ball(Up(0.05f), new(0.45f, 0.14f, 0.45f), sides: 7, bands: 2, lowest: 0);
    }

    /// <summary>Adds four sacks.</summary>
    public static void AddSacks(this Site site)
    {
        (float X, float Z, float Height)[] sacks =
        [
            (-0.4f, 0.1f, 0f),
            (0.42f, 0.2f, 0),
            (0.02f, -0.45f, 0),
            (0.05f, 0.1f, 0.55f),
        ];
        foreach (var (x, z, height) in sacks)
        {
            site.BuildAt(new(x, height, z), bearing: site.RandomFloat(0, 90), () =>
                site
                    .Shape.With(((Paint)0xB89C6A) * site.RandomFloat(0.85f, 1))
                    .Loft(
                        [
                            new(Vector3.Zero, radius: 0.34f),
                            new(Up(0.28f), radius: 0.42f),
                            new(Up(0.6f), radius: 0.13f),
                            new(Up(0.74f), radius: 0.2f),
                        ],
                        sides: 7
                    )
            );
        }
    }

    /// <summary>Adds a millstone that leans against a block.</summary>
    public static void AddMillstone(this Site site)
    {
        site.AddStone(new(0, 0.2f, 0.5f), new(1, 0.5f, 0.6f), askew: 3);
        site.Shape.Placed(new(0, 0.62f, 0), Turns.Euler(pitch: -62, yaw: 10), scale: 1, () =>
        {
            site.Shape.With(site.Palette.Stone)
                .Lathe(
                    Vector3.Zero,
                    sides: 14,
                    (0.16f, 0.12f),
                    (0.16f, -0.12f),
                    (0.8f, -0.12f),
                    (0.8f, 0.12f),
                    (0.16f, 0.12f)
                );
            foreach (float bearing in EvenBearings(8))
            {
                site.Shape.With(site.Palette.OtherStone * 0.6f)
                    .FlatLine(
                        Polar(bearing, 0.22f).AtHeight(0.125f),
                        Polar(bearing + 16, 0.74f).AtHeight(0.125f),
                        width: 0.05f
                    );
            }
        });
    }

    /// <summary>Adds an upright spider web that faces south.</summary>
    public static void AddSpiderWeb(this Site site, float width, float height)
    {
        const int rays = 11;
        const int rings = 5;
        var shape = site.Shape;
        Vector3 PointAt(int ray, float share) =>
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
            Strand(Vector3.Zero, PointAt(ray, share: 1.15f), thick: 0.045f);
            for (int ring = 1; ring <= rings; ring++)
            {
                Strand(
                    PointAt(ray, share: ring / (rings + 0.4f)),
                    PointAt(ray: ray + 1, share: (ring - 0.18f) / (rings + 0.4f)),
                    thick: 0.032f
                );
            }
        }
    }

    /// <summary>Adds the cocoon of something that a spider has caught.</summary>
    public static void AddCocoon(this Site site, float length = 1.5f)
    {
        var shape = site.Shape;
        shape
            .With(Silk * 0.9f)
            .Loft(
                [
                    new(Vector3.Zero, radius: 0.05f),
                    new(Up(length * 0.2f), radius: 0.26f),
                    new(Up(length * 0.6f), radius: 0.33f),
                    new(Up(length * 0.88f), radius: 0.2f),
                    new(Up(length), radius: 0.05f),
                ],
                sides: 8
            );
        foreach (float height in EvenlySpaced(first: 0.18f, last: 0.85f, count: 5))
        {
            shape
                .With(Silk * 1.15f)
                .Lathe(
                    Up(length * height),
                    sides: 8,
                    (0.37f - MathF.Abs(height - 0.5f) * 0.3f, 0),
                    (0.36f - MathF.Abs(height - 0.5f) * 0.3f, 0.07f)
                );
        }
    }

    /// <summary>Adds seven spider eggs, some of which glow.</summary>
    public static void AddSpiderEggs(this Site site)
    {
        foreach (var (index, bearing) in EvenBearings(7).Index())
        {
            float size = site.RandomFloat(0.2f, 0.36f);
            site.Shape.With(Silk.MixedWith(Paint.Glowing(0x9CD87C, glow: 0.35f), index % 3 * 0.4f))
                .Ball(
                    Polar(bearing, index == 0 ? 0 : 0.42f).AtHeight(size * 0.7f + (index == 0 ? 0.2f : 0)),
                    new(size, size * 1.25f, size),
                    sides: 7,
                    bands: 4
                );
        }
    }

    /// <summary>Adds five toadstools of different heights.</summary>
    public static void AddToadstools(this Site site, Paint cap)
    {
        foreach (var (index, bearing) in EvenBearings(count: 5, first: site.RandomFloat(0, 70)).Index())
        {
            float height = 0.75f / (1 + index * 0.35f);
            site.BuildAt(Polar(bearing, index * 0.13f).AtHeight(0), bearing, () =>
            {
                site.Shape.With(0xC8C4B0)
                    .Rod(Up(-0.05f), Up(height), radius: height * 0.16f, endRadius: height * 0.11f);
                site.Shape.With(cap)
                    .Lathe(
                        Up(height),
                        sides: 8,
                        (height * 0.5f, -0.08f * height),
                        (height * 0.4f, height * 0.22f),
                        (0, height * 0.36f)
                    );
                site.Shape.With(cap * 0.5f).Lathe(Up(height), sides: 8, (0, -0.04f), (height * 0.5f, -0.08f * height));
            });
        }
    }

    /// <summary>Adds a standing stone with glowing runes on its southern side.</summary>
    public static void AddStandingStone(this Site site, float height)
    {
        var shape = site.Shape;
        float thickness = 0.42f + height * 0.09f;
        var lean = new Vector3(site.RandomFloat(-0.06f, 0.06f), 0, site.RandomFloat(-0.04f, 0.04f)) * height;
        shape.BuildFaceted(() =>
            shape.BuildPainted(
                () =>
                    shape
                        .With(site.RandomStonePaint() * 0.95f)
                        .Loft(
                            [
                                new(Up(-0.4f), Side: thickness * 1.25f, Front: thickness * 0.8f, Back: thickness * 0.8f)
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height * 0.45f) + lean / 2,
                                    thickness,
                                    Front: thickness * 0.66f,
                                    Back: thickness * 0.6f
                                )
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height * 0.9f) + lean,
                                    Side: thickness * 0.78f,
                                    Front: thickness * 0.5f,
                                    Back: thickness * 0.5f
                                )
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height) + lean,
                                    Side: thickness * 0.4f,
                                    Front: thickness * 0.25f,
                                    Back: thickness * 0.3f
                                ),
                            ],
                            sides: 7
                        ),
                (point, paint) =>
                    paint.MixedWith(site.Palette.Cover, SmoothStep(height * 0.86f, height, point.Y) * 0.8f)
            )
        );
        var runeHeights = EvenlySpaced(
            first: height * 0.35f,
            last: height * 0.75f,
            count: Math.Max(1, (int)(height / 0.95f))
        );
        foreach (float rise in runeHeights)
        {
            shape
                .With(site.Palette.Glow)
                .Placed(
                    new Vector3(0, rise, -thickness * (0.86f - rise / height * 0.26f)) + lean * rise / height,
                    Turns.Euler(pitch: -86),
                    scale: 1,
                    () => site.AddRune(Vector3.Zero, bearing: 0, size: 0.2f + height * 0.09f)
                );
        }
    }

    /// <summary>Adds two standing stones with a third one across them.</summary>
    public static void AddStoneGateway(this Site site, float height)
    {
        foreach (int side in BothSides)
            site.BuildAt(new(side * height * 0.4f, 0, 0), bearing: side * 4, () => site.AddStandingStone(height));
        site.Shape.BuildPainted(
            () => site.AddStone(Up(height + 0.2f), new(height * 1.25f, 0.75f, 1.1f), askew: 1.5f),
            (point, paint) =>
                paint.MixedWith(site.Palette.Cover, SmoothStep(height + 0.4f, height + 0.56f, point.Y) * 0.7f)
        );
    }

    /// <summary>Adds the entrance of a cave between boulders. Two eyes glow inside.</summary>
    public static void AddCave(this Site site)
    {
        site.BuildAt(Up(0.3f), bearing: 0, () => site.AddRock(1.6f), scale: 2.1f);
        foreach (int side in BothSides)
            site.BuildAt(new(side * 2.2f, 0, -0.9f), bearing: side * 50, () => site.AddRock(1.3f), scale: 1.1f);
        site.Shape.With(0x14181C).ArchedOpening(new(0, -0.3f, -2.5f), radius: 1, spring: 1.1f);
        site.Shape.Mirrored(() =>
            site
                .Shape.With(Paint.Glowing(0xE8C040, glow: 0.8f))
                .Ball(new(0.17f, 0.85f, -2.55f), new(0.07f, 0.045f, 0.02f), sides: 5, bands: 2)
        );
        site.BuildAt(new(1, 0, -3), bearing: 30, site.AddBones, scale: 1.4f);
    }

    /// <summary>Adds the ribs, the spine and the horned skull of a large animal.</summary>
    public static void AddRibcage(this Site site)
    {
        site.Shape.With(Ivory * 0.85f).Rod(new(0, 0.14f, -1), new(0, 0.1f, 1.1f), radius: 0.09f, endRadius: 0.05f);
        foreach (float z in EvenlySpaced(first: -0.75f, last: 0.75f, count: 5))
        {
            site.Shape.Mirrored(() =>
                site
                    .Shape.With(Ivory * 0.9f)
                    .Spike(
                        new(0.02f, 0.1f, z),
                        new(0.72f, 0.5f, z),
                        new(0.32f, 1.05f - MathF.Abs(z) * 0.3f, z + 0.05f),
                        width: 0.085f,
                        thickness: 0.085f,
                        steps: 4,
                        sides: 5
                    )
            );
        }
        site.BuildAt(new(0, 0, -1.45f), bearing: 0, () => site.AddSkull(0x1C1620, isHorned: true), scale: 0.6f);
    }
}
