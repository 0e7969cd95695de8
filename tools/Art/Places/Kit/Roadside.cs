/*
 * Builds farm and mill props in a Site: corn, a sheaf, a haystack, a scarecrow, a burnt windmill,
 * a water wheel, charred beams, sacks and a millstone. The methods add to site.Shape around the
 * local origin, mostly from a few turned outlines, rods and boxes. AddBurntMill and AddCorn split
 * their work over private helpers, which share positions and paints with them. Moving parts go
 * through site.BuildTurningPart, so what is built inside its callback turns while the rest stands
 * still. The private paints here serve the whole partial class.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Roadside
{
    private static readonly Paint Straw = 0xD2A848;
    private static readonly Paint Hide = 0xA07C50;
    private static readonly Paint Silk = 0xC8D0D8;
    private static readonly Paint Soot = 0x2C2624;

    public static void AddCorn(this Site site, bool stands)
    {
        const int columns = 9;
        int stalksInColumn = stands ? 6 : 5;
        // Counts on across the columns on purpose, because it picks the row below.
        int stalk = 0;
        foreach (float x in EvenlySpaced(first: -0.6f, last: 0.6f, columns))
        {
            for (int i = 0; i < stalksInColumn; i++)
            {
                // Spreads the stalks over six rows from -0.75 to 0.75. Standing corn fills six per
                // column. Flattened corn has five, so the empty row shifts from column to column
                // and leaves no bare line.
                float z = (stalk % 6 - 2.5f) * 0.3f;
                var foot = new Vector3(x + site.RandomFloat(-0.07f, 0.07f), -0.04f, z + site.RandomFloat(-0.1f, 0.1f));
                var direction = stands ? UprightDirection() : FlatDirection();
                AddStalk(site, foot, direction, stands);
                stalk++;
            }
        }

        // The vector's length also sets the stalk's size, since AddStalk measures along it without
        // normalizing.
        Vector3 UprightDirection() =>
            new(site.RandomFloat(-0.1f, 0.16f), site.RandomFloat(0.5f, 0.68f), site.RandomFloat(-0.06f, 0.06f));

        // Bearings between 50 and 80 degrees lay the stalks roughly the same way, as if pressed
        // down together.
        Vector3 FlatDirection() => Polar(site.RandomFloat(50, 80), 0.7f).AtHeight(site.RandomFloat(0.06f, 0.12f));
    }

    private static void AddStalk(Site site, Vector3 foot, Vector3 direction, bool stands)
    {
        var shape = site.Shape;
        // A standing stalk is nearly parallel to Y, so a cross product with Y would be close to
        // zero and could not be normalized; Z is used instead. For a lying stalk Y makes the side
        // level, so the ear lies flat.
        var side = Vector3.Normalize(Vector3.Cross(direction, stands ? Vector3.UnitZ : Vector3.UnitY));
        float earWidth = stands ? 0.085f : 0.045f;
        var earPaint = Straw * (site.RandomFloat(0.85f, 1.1f) * (stands ? 1 : 0.85f));
        var stalkPaint = Straw * 0.45f;
        // The stalk ends at 0.8, inside the ear, which spans 0.6 to 1.2. That way the two look
        // joined although they share no corner.
        shape.Triangle(
            CornerAt(foot + side * 0.05f, stalkPaint),
            CornerAt(foot - side * 0.05f, stalkPaint),
            EarCorner(along: 0.8f, across: 0)
        );
        shape.Triangle(EarCorner(0.6f, 0), EarCorner(0.85f, -earWidth), EarCorner(0.85f, earWidth));
        shape.Triangle(EarCorner(0.85f, earWidth), EarCorner(0.85f, -earWidth), EarCorner(1.2f, 0));

        // The normal points up, so that the corn is lit like the ground.
        Vertex CornerAt(Vector3 point, Paint paint) =>
            shape.VertexAt(point, paint: paint) with
            {
                Normal = Vector3.UnitY,
            };

        Vertex EarCorner(float along, float across)
        {
            // Along is a share of the direction and goes up to 1.2. Brightness grows with it from
            // 0.93 to 1.11 over the ear. Sway grows to 0.6 at the tip when the corn stands and is
            // 0 when it lies.
            var paint = (earPaint * (0.75f + along * 0.3f)) with { SwayOrDye = stands ? 0.5f * along : 0 };
            return CornerAt(foot + direction * along + side * across, paint);
        }
    }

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
        // The binding sits at the narrow waist, 0.44 to 0.54 up. Its radius is slightly larger
        // than the waist's 0.19, so the straw does not hide it.
        shape.With(0x9C3C2C).Lathe(Up(0.44f), sides: 9, (0.21f, 0), (0.215f, 0.1f));
        foreach (float bearing in EvenBearings(9))
        {
            // The ears start inside the top of the sheaf and bend outwards over its edge, which
            // hides where they begin.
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

    /// <summary>
    /// The outline starts 0.3 under the ground, bulges to 1.2 and closes at radius 0 on top.
    /// </summary>
    public static void AddHaystack(this Site site) =>
        site
            .Shape.With(Straw * 0.8f)
            .Lathe(Vector3.Zero, sides: 10, (1, -0.3f), (1.2f, 0.45f), (0.95f, 1.25f), (0.45f, 1.8f), (0, 2.05f));

    public static void AddScarecrow(this Site site)
    {
        var shape = site.Shape;

        // Pole and dress.
        shape.With(Timber).Rod(Up(-0.2f), Up(2), radius: 0.06f);
        shape
            .With(0x9C3C2C)
            .Loft(
                [new(Up(0.8f), radius: 0.38f), new(Up(1.3f), radius: 0.27f), new(Up(1.62f), radius: 0.14f)],
                sides: 7
            );

        // The scarecrow's sleeves, straw hands and eyes.
        shape.AddMirrored(() =>
        {
            shape.With(0x9C3C2C).Rod(new(0.1f, 1.52f, 0), new(0.78f, 1.44f, 0), radius: 0.12f, endRadius: 0.15f);
            foreach (float fall in (float[])[0, 0.12f, -0.1f])
            {
                // The straws start inside the sleeve's end at 0.78. Fall shifts a tip in both
                // height and depth, so the three spread like fingers.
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
            // The eye's centre is about 0.91 of the way out to the surface of the head below, so
            // part of it sticks out. Move it if the head's size changes.
            shape.With(Soot).Ball(new(0.08f, 1.9f, -0.18f), new(0.04f), sides: 5, bands: 2);
        });

        // Head and hat.
        shape.With(0xD0B078).Ball(Up(1.86f), new(0.22f, 0.24f, 0.22f), sides: 8, bands: 5);
        shape.With(0x5C4430).Lathe(Up(1.98f), sides: 9, (0.46f, -0.04f), (0.2f, 0.04f), (0.13f, 0.4f), (0, 0.42f));
    }

    public static void AddBurntMill(this Site site)
    {
        var shape = site.Shape;
        // The stone foot widens below the ground and ends in a flat rim from 2.6 in to 2.4. The
        // burnt walls stand in that rim, starting at 2.45 and 0.1 below its top.
        shape
            .With(site.Palette.OtherStone * 0.6f)
            .Lathe(Vector3.Zero, sides: 10, (2.9f, -1.5f), (2.6f, 1.7f), (2.4f, 1.7f));
        AddBurntWalls(site);
        // The stone is about 2.76 thick from the centre at ground level, so at -2.78 the glowing
        // doorway lies just outside it.
        shape
            .With(Paint.Glowing(0xB02808, glow: 0.5f))
            .ArchedOpening(new(0, 0, -2.78f), radius: 0.6f, straightHeight: 1.5f);
        // The shaft's height of 6 and front end near -2.9 must match the pivot in AddBurntSails,
        // or the sails would hang free.
        shape.With(Soot).Rod(new(0, 6, 1.6f), new(0, 6, -2.9f), radius: 0.24f);
        // Still painted Soot from the line above.
        shape.Rod(new(-1.9f, 5.8f, 0), new(1.9f, 6.1f, 0), radius: 0.16f);
        AddBurntSails(site);
        site.AddAmbience("fire", new(0.9f, 1.7f, -1.4f));
        site.AddAmbience("smoke", Up(5.5f));
        site.AddFlickeringLamp(new(0, 1.6f, -3.6f), colour: 0xFF8838, range: 9, intensity: 1.2f, halo: 1);
    }

    private static void AddBurntWalls(Site site)
    {
        var shape = site.Shape;
        foreach (var (panel, bearing) in EvenBearings(count: 10, first: 18).Index())
        {
            Vector3 PointAt(float turn, float reach, float height) => Polar(bearing + turn, reach).AtHeight(height);
            // Heights repeat in threes to make a broken outline. The ten panels close with number
            // 9 next to number 0, both 3.4 high, which leaves one wider breach.
            float top =
                panel % 3 == 0 ? 3.4f
                : panel % 3 == 1 ? 5.2f
                : 6.3f;
            var wall = ((Paint)0x8C7C68).MixedWith(Soot, 0.35f + 0.25f * (panel % 3));
            // Two rows give three heights: 1.6, halfway and top. The reach shrinks with the top,
            // so taller panels lean in further: a top of 5.2 ends at 1.77. The soot share goes 0,
            // 0.5, 1, so the torn edge is fully black. The inside is drawn as well because it
            // shows over the low panels.
            shape
                .With(wall)
                .Sheet(
                    columns: 1,
                    rows: 2,
                    (column, row) =>
                        shape.VertexAt(
                            PointAt(
                                turn: column * 36,
                                reach: 2.45f - row * 0.17f * top / 2.6f,
                                height: 1.6f + row * (top - 1.6f) / 2
                            ),
                            paint: wall.MixedWith(Soot, row * 0.5f)
                        ),
                    bothSides: true
                );
            // A charred post covers the seam where the panel begins and sticks out 0.4 to 1.5
            // above that panel.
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

    private static void AddBurntSails(Site site)
    {
        // Parts are built around the pivot as origin. One full turn about Z, the line of the
        // shaft, takes 40 seconds.
        site.BuildTurningPart("burnt_sails", new(0, 6, -2.8f), new(0, 0, 360), seconds: 40, () =>
        {
            foreach (var (index, angle) in EvenBearings(count: 4, first: 20).Index())
            {
                site.Shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: angle), scale: 1, () =>
                {
                    // Sail 2 is broken off: 2.6 long with three slats at 1.3, 1.9 and 2.5, where
                    // the others have six up to 4.9.
                    float length = index == 2 ? 2.6f : 5;
                    site.Shape.With(Soot).Beam(Vector3.Zero, Up(length), width: 0.2f);
                    // The slats are centred at 0.55 and 1.2 wide, so they lie to one side of the
                    // spar and just cross it.
                    foreach (float height in EvenlySpaced(first: 1.3f, last: length - 0.1f, count: index == 2 ? 3 : 6))
                        site.Shape.With(Timber * 0.7f).Box(new(0.55f, height, 0), new(1.2f, 0.09f, 0.09f));
                    // One sail still has a scrap of cloth, from 1.5 to 3.1.
                    if (index == 0)
                        site.Shape.With(0x8C7C60).Box(new(0.6f, 2.3f, 0.06f), new(1.05f, 1.6f, 0.04f));
                });
            }
        });
    }

    /// <summary>
    /// Adds a water wheel with its axle at height 0. Use <see cref="Site.BuildAt"/> to raise it out of the ground.
    /// </summary>
    public static void AddWaterWheel(this Site site)
    {
        var shape = site.Shape;

        // Frame and axle.
        foreach (int side in BothSides)
            shape.With(Timber).Beam(new(side * 0.5f, -2.5f, 0.7f), new(0, 0.5f, 0.7f), width: 0.24f);
        shape.Rod(new(0, 0, 1.4f), new(0, 0, -0.8f), radius: 0.16f);

        // The wheel is modelled around the vertical axis, where Lathe and Polar apply directly,
        // and BuildUpright then stands it up around Z. The negative angle reverses the turning
        // direction.
        site.BuildTurningPart("water_wheel", Vector3.Zero, new(0, 0, -360), seconds: 14, () =>
            site.Shape.BuildUpright(Vector3.Zero, () =>
            {
                foreach (float height in (float[])[-0.4f, 0.4f])
                {
                    // The outline returns to its first point, which closes the rim into a solid
                    // ring.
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
                    // A bar crosses the whole wheel and makes two spokes, so four bars up to 135
                    // degrees give eight. Going on to 360 would double them.
                    foreach (float bearing in EvenlySpaced(first: 0, last: 135, count: 4))
                    {
                        site.Shape.With(Timber)
                            .Box(Up(height), new(3.8f, 0.09f, 0.14f), Turns.Euler(pitch: 0, yaw: bearing));
                    }
                }

                foreach (float bearing in EvenBearings(12))
                {
                    // A paddle is 1 long along the axle, so it spans both rims, which lie at -0.4
                    // and 0.4.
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

    public static void AddCharredBeams(this Site site)
    {
        foreach (var (index, bearing) in EvenBearings(count: 5, first: site.RandomFloat(0, 60)).Index())
        {
            // A beam leans over the centre and ends a fifth of its foot's distance beyond it. The
            // ends rise by 0.1 from beam to beam, so they cross without all meeting in one point.
            var foot = Polar(bearing, 0.85f).AtHeight(0);
            site.Shape.With(index % 2 == 0 ? Soot : Timber * 0.6f)
                .Beam(foot, new Vector3(-foot.X * 0.2f, 0.75f + 0.1f * index, -foot.Z * 0.2f), width: 0.2f);
        }

        site.Shape.With(Paint.Glowing(0xE8400C, glow: 0.5f))
            .Ball(Up(0.05f), new(0.45f, 0.14f, 0.45f), sides: 7, bands: 2, lowest: 0);
    }

    public static void AddSacks(this Site site)
    {
        (float X, float Z, float Height)[] sacks =
        [
            (-0.4f, 0.1f, 0f),
            (0.42f, 0.2f, 0),
            (0.02f, -0.45f, 0),
            (0.05f, 0.1f, 0.55f),
        ];
        // Three sacks stand on the ground. The fourth starts at 0.55, below their tops at 0.74, so
        // it looks settled between them instead of floating.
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

    public static void AddMillstone(this Site site)
    {
        site.AddStone(new(0, 0.2f, 0.5f), new(1, 0.5f, 0.6f), askew: 3);
        // The stone leans on the block behind it. Its lower edge ends up at about 0.62 - 0.8 *
        // sin(62) = -0.09, slightly in the ground. The grooves are built in the same callback so
        // that they tilt with it.
        site.Shape.AddPlaced(new(0, 0.62f, 0), Turns.Euler(pitch: -62, yaw: 10), scale: 1, () =>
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
                // The grooves lie 0.005 above the face at 0.12, or the face would hide them. Their
                // outer ends are turned by 16 degrees for the slant and stay inside the rim at
                // 0.8.
                site.Shape.With(site.Palette.OtherStone * 0.6f)
                    .FlatLine(
                        Polar(bearing, 0.22f).AtHeight(0.125f),
                        Polar(bearing + 16, 0.74f).AtHeight(0.125f),
                        width: 0.05f
                    );
            }
        });
    }
}
